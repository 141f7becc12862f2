#pragma once

#include "albumdb/InfoDatabases.h"
#include "common/Dialog2.h"
#include "common/ListCtrlEx.h"

namespace album {

// The entries of a dictionary: added, named, deleted and put into order. OK keeps all of it, Cancel nothing.
class DictionaryDlg : public CDialog2
{
    Q_OBJECT
public:
    void accept() override;
    const std::vector<std::pair<QString, QString>> &GetRenamed() const { return m_renamed; } // from, to; in this order

protected:
    struct Texts
    {
        QString title, list, create, newName, taken;
    };
    DictionaryDlg(CKdDatabase &dictionary, Texts texts, QWidget *parent);

    bool HoldsWork() const override { return m_entries != m_saved; }
    class List;
    virtual bool AskForNew(DictionaryItemRecord &) { return true; } // named already
    virtual void ShowEntry(DictionaryItemRecord *) {}               // null: none is selected
    void Start();                                                   // after the last part is there
    QStringList NamesWithout(const DictionaryItemRecord *entry) const;
    DictionaryItemRecord *Current();

    CKdDatabase &m_dictionary;
    const Texts m_texts;
    std::vector<DictionaryItemRecord> m_entries, m_saved;
    std::vector<std::pair<QString, QString>> m_renamed;
    List *m_list;
    QHBoxLayout *m_columns;
    QPushButton *m_delete, *m_rename;

private:
    void New();
    void Delete();
    void Rename(int row, const QString &name);
    void Fill(int current);
    void TakeOrder();
};

// "情報辞書": information items with the values that are offered for them.
class CInfoDictionaryDlg : public DictionaryDlg
{
    Q_OBJECT
public:
    explicit CInfoDictionaryDlg(CKdDatabase &dictionary, QWidget *parent = nullptr);

protected:
    bool AskForNew(DictionaryItemRecord &entry) override;
    void ShowEntry(DictionaryItemRecord *entry) override;

private:
    void NewValue();
    void DeleteValue();
    void ChangeValue(int row, const QString &value);

    CListCtrlEx *m_values;
    QPushButton *m_newValue, *m_deleteValue, *m_changeValue;
};

// "カテゴリ辞書": how files can be related.
class CCategoryDictionaryDlg : public DictionaryDlg
{
    Q_OBJECT
public:
    explicit CCategoryDictionaryDlg(CKdDatabase &dictionary, QWidget *parent = nullptr);
};

} // namespace album
