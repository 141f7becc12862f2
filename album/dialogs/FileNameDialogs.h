#pragma once

#include "albumdb/Types.h"

#include <QDialog>

class CQXCharEdit;
class QLabel;

namespace album {

class CKORDIADoc;
class ItemViewer;
struct AlbumOptions;

// "ファイル名の変更": files get new names one after another, each shown large.
class CChangeFileNameDlg : public QDialog
{
    Q_OBJECT
public:
    CChangeFileNameDlg(CKORDIADoc &cabinet, const ItemIds &items, int first, const AlbumOptions &options,
                       QWidget *parent = nullptr);

    void done(int result) override;

private:
    void ShowName();
    bool MayLeave();
    bool Rename(); // false: the file keeps its name

    CKORDIADoc &m_cabinet;
    ItemViewer *m_viewer;
    QLabel *m_old, *m_ending;
    CQXCharEdit *m_new;
    QPushButton *m_save;
};

// "ファイルの連番変更": one name for all, and a running number.
class CChangeFileNameWithSerialNumberDlg : public QDialog
{
    Q_OBJECT
public:
    explicit CChangeFileNameWithSerialNumberDlg(const QStringList &files, QWidget *parent = nullptr);
    QString GetName() const;
    QString GetFirstNumber() const;

    void accept() override;

private:
    void Update();

    const QStringList m_files;
    CQXCharEdit *m_name, *m_number;
    QLabel *m_example;
    QPushButton *m_ok;
};

// Whether files whose names are about to change may: asks about read-only ones, refuses in folders that take none.
bool MayRename(QWidget *owner, const QStringList &files);

} // namespace album
