#pragma once

#include "imaging/ThumbnailLoader.h"
#include "pickers/ItemText.h"

#include <QCheckBox>
#include <QDialog>
#include <QListWidget>

// Products below one another: each with its picture, and beside it what tells it from the others.
class CItemsView : public QListWidget
{
    Q_OBJECT
public:
    explicit CItemsView(QWidget *parent = nullptr);
    void AddLine(const QString &text, const QString &pictureKey);
    ThumbnailLoader &Pictures() { return m_pictures; }

private:
    class Delegate;
    ThumbnailLoader m_pictures;
};

// "商品画像変更": a product, and those that may take its place.
class CMainDlg : public QDialog
{
    Q_OBJECT
public:
    // otherFrames: how many more show the same product. The user may change them too.
    CMainDlg(const RelatedItems &items, int otherFrames, QWidget *parent = nullptr);
    ~CMainDlg() override;

    ItemId GetChosenItem() const;
    bool ChangesOthers() const { return m_others->isChecked(); }

private:
    void FillRows();

    const RelatedItems m_items;
    std::shared_ptr<CabinetReader> m_cabinet;
    CItemsView *m_view;
    QCheckBox *m_others;
};

struct ChangeRelParam
{
    QWidget *parentWindow = nullptr;
    QString albumFolder = {};    // as FindRelatedItems wants it
    QString sourceItemText = {}; // the record of the product that is shown
    int otherFrames = 0;

    QString resultItemText = {}; // the record of the chosen one
    bool changeOthers = false;
};
// Lets the user choose. False when all stays as it is: nothing else was chosen, or there is nothing to choose from,
// which the user has been told.
bool kvChangeRel_Execute(ChangeRelParam &param);
