#pragma once

#include "imaging/engine/Engine.h"

#include <QDialog>

class CQXCharEdit;
class QCheckBox;
class QComboBox;
class QGridLayout;
class QLabel;
class QPushButton;
class QRadioButton;

namespace retouch {

// One recorded action over many pictures: where they come from, where they go, and what happens on errors.
class CBatchProcessDlg : public QDialog
{
    Q_OBJECT
public:
    // before: what was chosen the last time
    CBatchProcessDlg(engine::Engine &engine, const QString &action, const engine::BatchOptions &before, QWidget *owner);

    const engine::BatchOptions &GetOptions() const { return m_option; } // after OK
    void accept() override;

private:
    // A folder or file that has to be chosen with a button; a hint stands in its place until then.
    struct PathField
    {
        QLabel *label, *shown;
        QPushButton *browse;
        QString path = {};
    };
    PathField MakePath(QGridLayout &grid, const QString &label, const QString &button);
    void ShowPath(const PathField &field, bool needed, int hint);

    QWidget *MakeSource();
    QWidget *MakePages();
    QWidget *MakeErrors();
    QWidget *MakeAfter();
    QWidget *MakeFile();
    void FillActions(const QString &chosen);
    void FillFormats();
    void ShowOptions();
    void ChooseFolder(PathField &field, int prompt);
    void ChooseLog();
    void ArrangeNameFields();
    void Follow(); // fields that make no sense are out of reach, and OK waits for the folders

    engine::Engine &m_engine;
    engine::BatchOptions m_option;
    QComboBox *m_actions, *m_sourceKind, *m_after, *m_format;
    QCheckBox *m_ignoreOpen, *m_ignoreSaveAs, *m_hideDialogs, *m_subfolders, *m_keepHierarchy, *m_close, *m_numbers,
        *m_changeType;
    QRadioButton *m_allPages, *m_nameFirst, *m_numberFirst, *m_log;
    PathField m_source, m_destination, m_logFile;
    QLabel *m_nameLabel, *m_plus;
    QWidget *m_nameRow;
    CQXCharEdit *m_name, *m_serial;
    QLabel *m_formatLabel;
    QPushButton *m_ok;
};

} // namespace retouch
