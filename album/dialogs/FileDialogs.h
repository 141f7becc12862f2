#pragma once

#include "album/cabinet/MissingFiles.h"
#include "albumdb/Types.h"

#include <QComboBox>
#include <QDialog>
#include <QLineEdit>
#include <QPointer>

class CQXCharEdit;
class QCheckBox;
class QLabel;

namespace album {

class CKORDIADoc;
class CKORDIAView;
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

// "一括パス変更": where the files are that were moved by other means.
class CEditChangePath : public QDialog
{
    Q_OBJECT
public:
    explicit CEditChangePath(const std::vector<MovedFolder> &moved, QWidget *parent = nullptr);
    int GetChosen() const { return m_moved->currentIndex(); } // of them
    QString GetFolder() const { return m_folder->text().trimmed(); }

private:
    QComboBox *m_moved;
    QLineEdit *m_folder;
};

// "ファイルのプロパティ" of one or several files.
class CFileProperty : public QDialog
{
    Q_OBJECT
public:
    explicit CFileProperty(const QStringList &files, QWidget *parent = nullptr);

    void accept() override;

private:
    const QStringList m_files;
    QCheckBox *m_readOnly;
};

// "ソート" by up to three keys, each field only once.
class CFileSortDlg : public QDialog
{
    Q_OBJECT
public:
    explicit CFileSortDlg(QWidget *parent = nullptr);
    std::vector<SortKey> GetKeys() const;

private:
    void Refill();

    struct Row
    {
        QComboBox *field, *order;
    };
    std::vector<Row> m_rows;
};

// "並べ替え": stays open while the user clicks on the item before which the others are to stand.
class CFileMove : public QDialog
{
    Q_OBJECT
public:
    CFileMove(CKdDatabase &cabinet, CKORDIAView &view, QWidget *parent);

    void accept() override;
    void reject() override;

private:
    std::optional<ItemId> GetTarget() const;

    CKdDatabase &m_cabinet;
    const QPointer<CKORDIAView> m_view;
    const ItemIds m_moved;
};

} // namespace album
