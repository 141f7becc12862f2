#pragma once

#include "filterdlg/PresetFile.h"

#include <QComboBox>
#include <QWidget>

#include <functional>

class QHBoxLayout;
class QToolButton;

// The presets at the foot of an effect's values: one is chosen, made, renamed, renewed, deleted, or becomes the one
// with which dialogs open.
class CSectionPage : public QWidget
{
    Q_OBJECT
public:
    // inRow: everything beside each other. `current` answers the values that the dialog shows.
    CSectionPage(const FilterKind &kind, bool inRow, std::function<QVariantMap()> current, QWidget *parent = nullptr);

    PresetFile &File() { return m_file; }
    void SelectSection(const QString &section);
    QString GetCurrentSection() const { return m_list->currentData().toString(); }

signals:
    void chosen(const QVariantMap &values);
    void stored(); // the values that the dialog shows, under the current name

private:
    QToolButton *AddButton(QHBoxLayout *row, const QString &icon, const QString &name, const QString &hint,
                           void (CSectionPage::*work)());
    void Fill(const QString &select);
    void ShowState();
    bool Tell(const Result<> &result);
    std::optional<QString> AskForName(const QString &title, QString name);
    void OnNew();
    void OnDelete();
    void OnRename();
    void OnUpdate();
    void OnSetDefault();

    PresetFile m_file;
    std::function<QVariantMap()> m_current;
    QComboBox *m_list;
    QToolButton *m_rename = nullptr, *m_update = nullptr, *m_delete = nullptr;
};
