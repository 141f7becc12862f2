#pragma once

#include "common/FieldPage.h"
#include "retouch/commands/AppOptions.h"

class CColorItemButton;
class QComboBox;

namespace retouch {

// The language of the program, asked for at the first start.
class CLanguageDlg : public QDialog
{
    Q_OBJECT
public:
    explicit CLanguageDlg(QWidget *owner = nullptr);
    Language GetLanguage() const;

private:
    QComboBox *m_list;
};

QString HelpPage(); // in the language of the program

// The options of the program on their pages.
class COptionDlg : public FieldSheet
{
    Q_OBJECT
public:
    COptionDlg(const AppOptions &options, QWidget *owner);
    const AppOptions &GetOptions() const { return m_options; } // after OK

private:
    void AddGeneralPage();
    void AddUnitPage();
    void AddWindowPage();
    void AddGuidePage();
    void AddThumbnailPage();
    void AddMemoryPage();
    void AddHelpButton();
    CColorItemButton *AddColor(FieldPage &page, QBoxLayout *to, const QString &label, QColor AppOptions::*option);

    AppOptions m_options;
    int m_language, m_dotsPerInch, m_shownUnit, m_enlarged;
};

} // namespace retouch
