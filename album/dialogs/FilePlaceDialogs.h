#pragma once

#include "album/cabinet/MissingFiles.h"

#include <QComboBox>
#include <QDialog>
#include <QLineEdit>

class QCheckBox;

namespace album {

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

} // namespace album
