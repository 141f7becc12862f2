#pragma once

#include "common/Dialog2.h"
#include "editor/document/PageSettings.h"
#include "imaging/Gradation.h"

#include <QImage>

class CColorItemButton;
class CNumEdit;
class QButtonGroup;
class QCheckBox;
class QComboBox;
class QLabel;
class QLineEdit;
class QPushButton;
class QRadioButton;

// Paper and background of a board: for a new one, for its page setup, and for its background.
class CNewDlg : public CDialog2
{
    Q_OBJECT
public:
    enum class Mode { NewBoard, PageSetup, Background };

    CNewDlg(Mode mode, const BACKINFO &back, QWidget *parent = nullptr);

    void SetFileName(const QString &name); // of a new board
    QString GetFileName() const;
    void SetPageKind(PageKind kind); // "apply to all" is offered for normal pages
    bool GetApplyToAll() const;
    // What was given with what the user changed.
    BACKINFO GetBackInfo() const;

    void accept() override;

private:
    QWidget *MakePaperGroup();
    QWidget *MakeBackgroundGroup();
    void FillPaperList();
    void UpdatePaperSize();
    void UpdateControls();
    void OnOpenBackgroundImage();
    void SetPicture(const QImage &picture);
    void UpdatePreview();

    Mode m_mode;
    BACKINFO m_back;
    QImage m_picture;
    bool m_pictureChanged = false;
    CGradationInfo m_gradation;

    QLineEdit *m_name = nullptr;
    QComboBox *m_printer = nullptr, *m_paper = nullptr;
    QRadioButton *m_upright = nullptr, *m_landscape = nullptr;
    CNumEdit *m_width = nullptr, *m_height = nullptr;
    QButtonGroup *m_kind = nullptr, *m_placement = nullptr;
    CColorItemButton *m_color = nullptr;
    QPushButton *m_gradationButton = nullptr, *m_open = nullptr, *m_ok = nullptr;
    QLabel *m_preview = nullptr;
    QCheckBox *m_applyToAll = nullptr;
};
