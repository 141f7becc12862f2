#pragma once

#include "common/FieldPage.h"
#include "editor/document/ProgramSettings.h"

// Where file dialogs start, which program retouches pictures, and how paths of linked files are replaced.
class CEnvironGeneralDlg : public FieldSheet
{
public:
    CEnvironGeneralDlg(const CEnviron &environment, QWidget *parent);
    const CEnviron &GetEnvironment() const { return m_environment; } // after OK

private:
    struct FolderRow
    {
        QString label;
        FolderOf folder;
        bool switched = true; // the user may leave the folder to the dialog
    };
    void AddFolderPage(const QString &title, const QList<FolderRow> &rows);
    void AddFolder(FieldPage *page, QBoxLayout *group, const FolderRow &row);
    void AddMappingPage();

    CEnviron m_environment;
};
