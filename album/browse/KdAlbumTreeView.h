#pragma once

#include "albumdb/Types.h"

#include <QTreeWidget>

namespace album {

class CKORDIADoc;

// The albums of a cabinet below its name, the dustbin last. It follows what commands change by itself.
class CKdAlbumTreeView : public QTreeWidget
{
    Q_OBJECT
public:
    explicit CKdAlbumTreeView(CKORDIADoc &cabinet, QWidget *parent = nullptr);

    enum class Node { None, Root, Album, Dustbin };
    struct Target
    {
        Node node = Node::None;
        FolderId album{};
    };
    Target GetSelected() const;
    // What the next command is for: the node under the context menu, else the selected one.
    Target GetTarget() const { return m_context.node == Node::None ? GetSelected() : m_context; }

    void RefreshTree();
    void SelectAlbum(FolderId album);
    void SelectDustbin();
    void Unfold(FolderId album);            // shows the albums below it
    void CreateChildAlbum(FolderId parent); // named by the user at once
    void StartRename(FolderId album);
    QStringList GetPathNames() const; // of the selected album, without the cabinet's

signals:
    void selectedChanged();
    void deleteWanted();
    void contextMenuWanted(int menu, QPoint global);
    void filesDropped(const QMimeData &data, FolderId album);
    void itemsDropped(const QMimeData &data, bool copy, const CKdAlbumTreeView::Target &target);

protected:
    bool event(QEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;
    void contextMenuEvent(QContextMenuEvent *event) override;
    void changeEvent(QEvent *event) override;
    void drawRow(QPainter *painter, const QStyleOptionViewItem &option, const QModelIndex &index) const override;
    void drawBranches(QPainter *painter, const QRect &rect, const QModelIndex &index) const override;
    void paintEvent(QPaintEvent *event) override;
    void startDrag(Qt::DropActions actions) override;
    void dragEnterEvent(QDragEnterEvent *event) override;
    void dragMoveEvent(QDragMoveEvent *event) override;
    void dragLeaveEvent(QDragLeaveEvent *event) override;
    void dropEvent(QDropEvent *event) override;

private:
    class Delegate;
    Target TargetOf(const QTreeWidgetItem *item) const;
    QTreeWidgetItem *Find(FolderId album) const;
    QTreeWidgetItem *FirstWithItems() const;
    Qt::DropAction ActionFor(const QDropEvent &event) const;
    Result<> Rename(QTreeWidgetItem &item, const QString &name);
    void TellAndRenameAgain(FolderId album, const QString &name, const Error &reason);
    void ShowLook();
    void ShowDustbin(); // whether there is something in it

    CKORDIADoc &m_cabinet;
    QTreeWidgetItem *m_dustbin = nullptr;
    Target m_context;
    QString m_refusedName; // to be typed on
    QTreeWidgetItem *m_dropTarget = nullptr;
    QTimer m_open; // the album on which something dragged rests
};

} // namespace album
