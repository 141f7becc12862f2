#pragma once

#include <QImage>
#include <QListView>
#include <QSet>

#include <functional>
#include <optional>

class QMimeData;
class ThumbnailLoader;

// One picture of a grid. Without a picture of its own it gets the one of its file, in the background.
struct CThumbnailObj
{
    QString path = {};
    QString caption = {};
    QImage picture = {};
    QVariant data = {}; // for the owner: a page, an id
};

// What a model may tell beyond the caption (display role) and the picture (decoration role).
enum ThumbnailRole {
    ThumbnailKey = Qt::UserRole, // for the loader: the path of a file, or what another maker of it knows
    ThumbnailNumber,             // a text that stands before the caption and steps back
    ThumbnailMarks,              // a list of icon names for the picture's upper right corner
    ThumbnailFaded,              // true for a file that is not there
    ThumbnailIcon,               // the name of the icon that stands for a missing picture
};

// What comes from outside the grid, or from another one: files, items of another album.
struct ThumbnailDrops
{
    std::function<Qt::DropAction(const QDropEvent &)> offer; // Qt::IgnoreAction: not here
    std::function<void(const QDropEvent &, int before)> take;
};

// A grid of pictures with captions: pages, marks, templates, frames, files of an album.
// Owners with many items or a list of their own set their model, with the roles above.
class CThumbnailCtrl : public QListView
{
    Q_OBJECT

public:
    explicit CThumbnailCtrl(QWidget *parent = nullptr);

    void SetCellSize(const QSize &picture); // 96 × 96 at first
    QSize GetCellSize() const { return m_cell; }
    void SetCaptionLines(int lines); // 0 for pictures alone
    void SetShadows(bool on);
    void SetOutlines(bool on) { m_outlines = on; } // around the pictures; signs do without
    void SetEmptyText(const QString &text);        // what to do next, shown while there is nothing else
    void SetLoader(ThumbnailLoader *loader);       // another one than for pictures: boards, movies
    void RenewPicture(const QString &key);         // what it shows has changed, or may be there again
    void SetSpread(bool on);                       // cells share the width that is left

    // Items of the grid's own list. Positions outside the list add at the end or find nothing.
    int AddItem(CThumbnailObj item) { return InsertItem(-1, std::move(item)); }
    int InsertItem(int before, CThumbnailObj item);
    bool RemoveItem(int index);
    void RemoveAllItems();
    int GetCount() const;
    const CThumbnailObj *GetItem(int index) const;
    void SetPicture(int index, const QImage &picture);
    void SetCaption(int index, const QString &caption);

    int GetSelectedIndex() const; // the first one, -1 when none is
    QList<int> GetSelectedIndexes() const;
    int GetSelectedCount() const;
    QString GetSelectedPath() const;
    bool SelectItem(int index);
    void SelectItemByPath(const QString &path);
    int HitTest(const QPoint &position) const;

    // Lets the user put items into another order. The question is asked while dragging; without it every place is
    // good. The grid has moved its own items when itemsMoved comes.
    void SetRearrangeable(bool on, std::function<bool(const QList<int> &items, int before)> mayMove = {});
    void SetCopyable(bool on) { m_copyable = on; } // with Ctrl; the owner makes the copies
    // What is dragged out of the grid; the files of the items when nothing is set.
    void SetDragData(std::function<QMimeData *(const QList<int> &)> make) { m_dragData = std::move(make); }
    void SetDrops(ThumbnailDrops drops);

signals:
    void itemSelected(int index); // by click or key; -1 for none
    // Under the pointer, also when something else came there: by scrolling, or because items changed. What was selected
    // without the mouse counts for itself until that moves again: -1.
    void itemHovered(int index);
    void deletionWanted(); // by key
    void itemsMoved(const QList<int> &items, int before);
    void itemsCopied(const QList<int> &items, int before);

protected:
    void paintEvent(QPaintEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    void leaveEvent(QEvent *event) override;
    void wheelEvent(QWheelEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;
    void updateGeometries() override;
    void startDrag(Qt::DropActions actions) override;
    void dragEnterEvent(QDragEnterEvent *event) override;
    void dragMoveEvent(QDragMoveEvent *event) override;
    void dragLeaveEvent(QDragLeaveEvent *event) override;
    void dropEvent(QDropEvent *event) override;
    void selectionChanged(const QItemSelection &selected, const QItemSelection &deselected) override;

private:
    class Items;
    class Painter;
    void hover(std::optional<QPoint> pointer);
    QPixmap dragPicture() const;
    void resizeCells();
    int insertionAt(const QPoint &position) const;
    QRect insertionLine() const;
    QList<int> m_dragged;

    Items *m_items;
    ThumbnailLoader *m_loader;
    std::function<bool(const QList<int> &, int)> m_mayMove;
    std::function<QMimeData *(const QList<int> &)> m_dragData;
    ThumbnailDrops m_drops;
    QSet<QString> m_failed; // files without a picture; they are not asked for again
    QString m_emptyText;
    QSize m_cell{96, 96};
    int m_captionLines = 1;
    std::optional<QPoint> m_pointer; // while it counts
    int m_hovered = -1, m_insertion = -1;
    bool m_shadows = false, m_outlines = true, m_spread = false, m_rearrangeable = false;
    bool m_copyable = false;
};
