/*
 * Declares dialogs that gather folders and options for batch jobs on boards. Derived constructors
 * add rows with the protected helpers of BatchDialog and then call Finish. The getters read the
 * widgets directly, so the dialog must still exist when the caller asks for the result.
 */
#pragma once

#include "common/Dialog2.h"
#include "common/NumEdit.h"

#include <QButtonGroup>
#include <QCheckBox>
#include <QLineEdit>

class QFormLayout;

// Asks for folders of boards. OK waits until everything that counts is given.
class BatchDialog : public CDialog2
{
    Q_OBJECT
protected:
    BatchDialog(const QString &title, QWidget *parent);
    QLineEdit *AddFolder(const QString &label); // its parent holds the button too
    QCheckBox *AddCheck(const QString &text, bool on);
    // The edit must not be null and must live as long as the dialog, since UpdateOk keeps looking
    // at it.
    void Need(QLineEdit *edit);
    void Finish(); // after the last field
    void UpdateOk();

    QFormLayout *m_form;

private:
    // Pointers only; the widgets belong to the form.
    QList<QLineEdit *> m_needed;
};

// One folder, with or without those below it.
class BoardFolderDlg : public BatchDialog
{
    Q_OBJECT
public:
    QString GetFolder() const { return m_folder->text().trimmed(); }
    bool WithSubFolders() const { return m_subFolders->isChecked(); }

protected:
    BoardFolderDlg(const QString &title, const QString &subFolders, QWidget *parent);

private:
    // Declared in the order of the rows: the constructor's initialisers add them, and these run in
    // declaration order.
    QLineEdit *m_folder;
    QCheckBox *m_subFolders;
};

class CUpdateMappingDlg : public BoardFolderDlg
{
    Q_OBJECT
public:
    explicit CUpdateMappingDlg(QWidget *parent = nullptr);
};

class CPrintAll : public BoardFolderDlg
{
    Q_OBJECT
public:
    explicit CPrintAll(QWidget *parent = nullptr);
};

class CUpdateDirMapping : public BoardFolderDlg
{
    Q_OBJECT
public:
    explicit CUpdateDirMapping(QWidget *parent = nullptr);
    // The id of the checked button, 0 to 3.
    int GetMode() const { return m_modes->checkedId(); } // as CUnitMap::Mode

private:
    QButtonGroup *m_modes;
};

class CTemplateCopyDlg : public BatchDialog
{
    Q_OBJECT
public:
    explicit CTemplateCopyDlg(QWidget *parent = nullptr);
    QString GetSource() const { return m_source->text().trimmed(); }
    QString GetDestination() const; // the source when its plans are overwritten

private:
    // Swapping these two would swap their rows as well.
    QLineEdit *m_source, *m_destination;
    QCheckBox *m_overwrite;
};

class CDmtToBmpDlg : public BatchDialog
{
    Q_OBJECT
public:
    explicit CDmtToBmpDlg(QWidget *parent = nullptr);
    QString GetBoardFolder() const { return m_boards->text().trimmed(); }
    QString GetBitmapFolder() const { return m_bitmaps->text().trimmed(); }
    int GetResolution() const { return m_resolution->GetInt(); } // percent
    // When this is true the resolution field is disabled, but GetResolution still reads it.
    bool WithThumbnailSize() const { return m_thumbnails->isChecked(); }
    bool WithSubFolders() const { return m_subFolders->isChecked(); }

private:
    QLineEdit *m_boards, *m_bitmaps;
    CNumEdit *m_resolution;
    QCheckBox *m_thumbnails, *m_subFolders;
};
