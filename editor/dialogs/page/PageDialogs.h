#pragma once

#include "editor/document/PageSettings.h"
#include "imaging/Picture.h"

#include <QCheckBox>
#include <QComboBox>
#include <QDialog>
#include <QLineEdit>

class CDrawDoc;
class CMultiDoc;
class QListWidget;

// A new name for a page. The others' names are taken.
class CPageRenameDlg : public QDialog
{
    Q_OBJECT
public:
    CPageRenameDlg(const QString &currentName, const QStringList &otherNames, QWidget *parent = nullptr);
    QString GetName() const { return m_name->text(); }
    void accept() override;

    // What is wrong with a name; "" when it can be used.
    static QString ValidatePageName(const QString &name, const QStringList &otherNames);

private:
    QStringList m_others;
    QLineEdit *m_name;
};

// Boards as people see them in titles and lists: those of one name with their folders.
QStringList NamesOfBoards(const QList<CMultiDoc *> &boards);

// Where a page goes: a board, the place there, and whether a copy does.
class CPageCopyDlg : public QDialog
{
    Q_OBJECT
public:
    CPageCopyDlg(const QList<CMultiDoc *> &boards, CMultiDoc *current, const CDrawDoc &page, QWidget *parent = nullptr);
    CMultiDoc *GetTarget() const { return m_boards.value(m_board->currentIndex()); }
    int GetInsertIndex() const; // among all pages of the target
    bool IsCopy() const { return m_copy->isChecked(); }

private:
    void FillInsertList();

    QList<CMultiDoc *> m_boards;
    PageKind m_kind;
    QComboBox *m_board;
    QListWidget *m_places;
    QCheckBox *m_copy;
};

// Which master page lies behind a page; -1 for none.
class CMasterPageDlg : public QDialog
{
    Q_OBJECT
public:
    CMasterPageDlg(const QStringList &masters, int current, QWidget *parent = nullptr);
    int GetMasterIndex() const { return m_master->count() ? m_master->currentData().toInt() : -1; }
    bool ApplyToAll() const { return m_all->isChecked(); }

private:
    QComboBox *m_master;
    QCheckBox *m_all;
};

// Which page and layer of a picture file is shown.
class CMultiPageDlg2 : public QDialog
{
    Q_OBJECT
public:
    CMultiPageDlg2(const QList<picture::PageInfo> &pages, int page, int layer, QWidget *parent = nullptr);
    int GetPage() const { return m_page->currentIndex(); }
    int GetLayer() const { return std::max(m_layer->currentIndex(), 0); }
    bool ApplyToAllPictures() const { return m_all->isChecked(); }

private:
    void FillLayers(int selected);

    QList<picture::PageInfo> m_pages;
    QComboBox *m_page, *m_layer;
    QCheckBox *m_all;
};
