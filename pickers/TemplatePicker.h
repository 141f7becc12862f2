#pragma once

#include "imaging/ThumbnailLoader.h"

#include <QDialog>

class CFolderTree;
class CThumbnailCtrl;
class QLabel;
class QListWidget;
class QPushButton;

// Chooses a template by its picture: from a folder, or from the favourites.
class CLayoutPicker : public QDialog
{
    Q_OBJECT
public:
    CLayoutPicker(const QString &folder, const QStringList &favourites, QWidget *parent = nullptr);

    const QString &GetTemplate() const { return m_chosen; } // after OK
    const QStringList &GetFavourites() const { return m_favourites; }

private:
    void BuildLayout();
    void FillTemplateList();
    void FillPageList(const QString &path);
    void FillFavourites();
    void ShowFavourite();
    void AddFavorite();
    void RemoveFavorite();
    void UpdateButtons();
    void Open(const QString &path);

    QStringList m_favourites; // paths
    QString m_chosen;
    ThumbnailLoader m_pictures;
    CFolderTree *m_tree;
    QListWidget *m_favouriteList;
    CThumbnailCtrl *m_templates, *m_pages;
    QLabel *m_pagesTitle;
    QPushButton *m_add, *m_remove, *m_open;
};

// The chosen template, "" when the user cancelled. Favourites that the user added or removed are in the list after
// either end.
QString OpenTemplateDialog(QWidget *parent, const QString &folder, QStringList &favourites, const QString &title = {});
