#pragma once

#include <QPointer>
#include <QTabBar>
#include <QTimer>

class QLineEdit;
class QToolButton;

// A strip of tabs that can be renamed in place, moved by dragging, and copied with Ctrl; also into the strip of another
// window. Its owner decides what may go where, and does it.
class CCustomTabCtrl : public QTabBar
{
    Q_OBJECT
public:
    explicit CCustomTabCtrl(QWidget *parent = nullptr);

    void EditLabel(int index); // a double click on the current tab does the same
    bool IsEditing() const { return m_edit; }
    int GetDraggedTab() const { return m_dragged; } // -1 while nothing is dragged out of this strip
    // The strip out of which something is dragged; null for other drags.
    static CCustomTabCtrl *SourceOf(const QDropEvent &event);

signals:
    void dropped(CCustomTabCtrl *source, int tab, int before, bool copy);

protected:
    // The text that is renamed, without what the label adds to it.
    virtual QString GetItemName(int index) const { return tabText(index); }
    virtual bool Rename(int index, const QString &name) = 0; // false keeps the edit box open
    virtual bool MayDrop(const CCustomTabCtrl &source, int tab, int before, bool copy) const = 0;

    void mousePressEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    void mouseDoubleClickEvent(QMouseEvent *event) override;
    void dragEnterEvent(QDragEnterEvent *event) override;
    void dragMoveEvent(QDragMoveEvent *event) override;
    void dragLeaveEvent(QDragLeaveEvent *) override { EndDragOver(); }
    void dropEvent(QDropEvent *event) override;
    void paintEvent(QPaintEvent *event) override;
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    int InsertionAt(QPoint at) const;
    bool ShowMark(); // false when the dragged tab may not go to the pointer's place
    void SetMark(int before);
    QToolButton *ScrollButton(Qt::ArrowType direction) const; // null when there is nothing more on that side
    void ScrollAtEnd();
    void EndDragOver();
    void EndEdit(bool keep);

    QPoint m_pressed;
    int m_pressedTab = -1, m_dragged = -1;
    int m_mark = -1; // where the dragged tab would go
    QPoint m_dragAt;
    QPointer<CCustomTabCtrl> m_dragSource;
    bool m_dragCopies = false;
    QTimer m_scroll{this}; // runs while something is dragged over the strip
    QPointer<QLineEdit> m_edit;
    int m_edited = -1;
    bool m_ending = false;
};
