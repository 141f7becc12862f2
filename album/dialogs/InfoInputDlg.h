#pragma once

#include "album/cabinet/KORDIADoc.h"
#include "albumdb/Types.h"
#include "common/Dialog2.h"
#include "common/ListCtrlEx.h"

#include <QDialog>

#include <set>

class QPlainTextEdit;
class StatusProgress;

namespace album {

class CInfoInputList;
class CKORDIADoc;
class ItemViewer;
struct AlbumOptions;

// The information items of a cabinet with the values of a file, each edited as what it is.
class CInfoInputList : public CListCtrlEx
{
    Q_OBJECT
public:
    enum Column { NameColumn, AttributeColumn, ValueColumn };
    explicit CInfoInputList(CKORDIADoc &cabinet, QWidget *parent = nullptr);

    void SetContents(const std::vector<InfoContent> &contents);
    const std::vector<InfoContent> &GetContents() const { return m_contents; }
    bool IsTyped(const QString &infoName) const { return m_typed.contains(infoName); } // since SetContents
    void Retype(const std::vector<InfoContent> &contents); // into those that are still there
    Kind GetCellKind(int row, int column) const override;
    int GetCellTextLimit(int row, int column) const override;
    QModelIndex indexAt(const QPoint &point) const override; // the value, whatever of a row is clicked
    bool TakeEditing();                                      // what is being typed; false: it was refused

    // Whether other files may have the same value. False: the value is refused.
    void SetMayRepeat(std::function<bool(const InfoContent &value)> ask) { m_mayRepeat = std::move(ask); }

signals:
    void valueChanged();
    void editingChanged(bool on); // a value is being typed, and counts once the pointer goes elsewhere

protected:
    void keyPressEvent(QKeyEvent *event) override;
    bool edit(const QModelIndex &index, EditTrigger trigger, QEvent *event) override;
    void closeEditor(QWidget *editor, QAbstractItemDelegate::EndEditHint hint) override;

private:
    bool Commit(int row, const QString &text); // false: refused, with the reason shown
    QStringList ChoicesFor(int row) const;

    CKORDIADoc &m_cabinet;
    std::vector<InfoContent> m_contents;
    std::set<QString> m_typed;
    bool m_refused = false;                   // what was typed last
    std::map<QString, QStringList> m_choices; // of the dictionary
    std::function<bool(const InfoContent &)> m_mayRepeat;
};

// "情報入力": the product data of one file after another, beside the file itself.
class CInfoInputDlg : public QDialog
{
    Q_OBJECT
public:
    CInfoInputDlg(CKORDIADoc &cabinet, const ItemIds &items, int first, const AlbumOptions &options,
                  QWidget *parent = nullptr);
    ItemId GetItem() const; // the one shown

    void done(int result) override;

private:
    void ShowContents();
    bool SaveCurrentFile(); // false: it stays as typed
    // The next file saves without asking, so that a price after the other can be typed.
    bool MayLeave() { return m_list->TakeEditing() && (!m_changed || SaveCurrentFile()); }
    void SetChanged(bool changed);

    CKORDIADoc &m_cabinet;
    ItemViewer *m_viewer;
    CInfoInputList *m_list;
    QPlainTextEdit *m_spec, *m_comment;
    QPushButton *m_save;
    bool m_changed = false;
};

// "情報一括入力": gives many files the same information. Only what the user changes is written.
class CInfoLumpInputDlg : public CDialog2
{
    Q_OBJECT
public:
    CInfoLumpInputDlg(CKORDIADoc &cabinet, const ItemIds &items, StatusProgress &progress, QWidget *parent = nullptr);

    void accept() override;

protected:
    bool HoldsWork() const override;

private:
    Result<> Load();
    std::vector<InfoContent> ChangedContents() const;
    void UpdateOkButton() { m_ok->setEnabled(HoldsWork()); }

    CKORDIADoc &m_cabinet;
    const ItemIds m_items;
    StatusProgress &m_progress;
    CInfoInputList *m_list;
    QPlainTextEdit *m_spec, *m_comment;
    QPushButton *m_ok;
    std::map<QString, QString> m_common; // what all files share, by the name of the information item
    QString m_commonSpec, m_commonComment;
};

} // namespace album
