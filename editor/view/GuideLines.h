#pragma once

#include "editor/document/PageSettings.h"
#include "editor/drawobj/Transaction.h"

#include <QPainter>

class CDrawView;

// The guide lines of the page in view: which are selected, and what the mouse does with them. The lines themselves are
// settings of the page; those of its master page show through but cannot be touched.
class CGuideLineMng
{
public:
    explicit CGuideLineMng(CDrawView &view) : m_view(view) {}

    const QList<GuideLine> &Lines() const;
    int HitTest(QPoint at) const; // the index of an own line; -1 for none, and while they are hidden
    bool SelectAt(QPoint at, bool extend);
    void DeselectAll();
    const QList<int> &Selected() const { return m_selected; }

    // Pulled out of a ruler: the new line follows the pointer from here on. False while guide lines are hidden.
    bool BeginFromRuler(bool vertical, QPoint at);
    bool BeginDrag(QPoint at, bool extend);
    void Drag(QPoint at);
    void EndDrag(bool outside); // outside the view: the lines go
    bool IsDragging() const { return m_dragging; }

    void DeleteSelected();
    void SetLocked(bool locked, bool all); // of the selected lines, or of all
    bool HasLocked(bool locked, bool all) const;

    Qt::CursorShape CursorAt(QPoint at) const; // the arrow where there is no line
    void Draw(QPainter &painter) const;        // in pixels of the view

private:
    void Store(const QList<GuideLine> &lines);

    CDrawView &m_view;
    QList<int> m_selected; // indexes
    bool m_dragging = false, m_changed = false;
    bool m_new = false; // the dragged line has just come out of a ruler
    QPoint m_last;
    std::optional<Transaction> m_change; // while a line is dragged
};
