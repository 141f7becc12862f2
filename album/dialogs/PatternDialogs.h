#pragma once

#include "albumdb/InfoDatabases.h"
#include "common/Dialog2.h"

class CListCtrlEx;
class QListWidget;
class QPushButton;

namespace album {

class CKORDIADoc;
class InfoBases;
class ItemChooser;

enum class PatternKind { Information, Category };

// Chooses one of the patterns. Its items are shown beside it.
class CInfoPatternSelectDlg : public QDialog
{
    Q_OBJECT
public:
    CInfoPatternSelectDlg(InfoBases &bases, PatternKind kind, const QString &current, bool newCabinet,
                          QWidget *parent = nullptr);

    QString GetPattern() const; // "" for none

private:
    void ShowItems();

    std::vector<PatternRecord> m_patterns;
    QListWidget *m_names, *m_items;
};

// "情報パターン作成", "カテゴリパターン作成": makes, names and fills patterns. OK keeps all of it, Cancel nothing.
class CCreateInfoPatternDlg : public CDialog2
{
    Q_OBJECT
public:
    CCreateInfoPatternDlg(InfoBases &bases, PatternKind kind, QWidget *parent = nullptr);

    void accept() override;

protected:
    bool HoldsWork() const override { return m_patterns != m_saved; }

private:
    int Current() const;
    void Show(int row);
    void New();
    void Delete();
    void Rename(int row, const QString &name);

    CKdDatabase &m_database;
    const PatternKind m_kind;
    std::vector<PatternRecord> m_patterns, m_saved;
    std::vector<PatternItem> m_dictionary;
    CListCtrlEx *m_names;
    ItemChooser *m_items;
    QPushButton *m_delete, *m_rename;
    bool m_showing = false;
};

// Each asks the user, changes the cabinet and answers whether it did.
bool EditAdditionalItems(CKORDIADoc &cabinet, QWidget *owner); // information items beside those of the pattern
bool ChangeInfoPattern(CKORDIADoc &cabinet, QWidget *owner);
bool ChangeCategoryPattern(CKORDIADoc &cabinet, QWidget *owner);
// Brings an open cabinet into line with its category pattern, which the user has changed.
Result<> FollowCategoryPattern(CKORDIADoc &cabinet);

} // namespace album
