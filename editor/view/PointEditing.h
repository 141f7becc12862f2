#pragma once

#include <QString>

class CDrawPoly;
class CDrawView;

// The selected figure shows its points, which are moved, added and removed one by one. A shape becomes such a figure
// for the time being.
class PointEditing
{
public:
    explicit PointEditing(CDrawView &view) : m_view(view) {}

    CDrawPoly *Figure() const; // null while no points are edited
    bool CanBegin() const;
    void Begin();
    void Resume(CDrawPoly &figure); // after an undo step brought it back
    void End();
    void DeleteCurrentPoint();
    QString GetPrompt() const; // for the status bar

private:
    CDrawView &m_view;
    quint64 m_since = 0;      // the undo step after which nothing has changed yet
    bool m_converted = false; // it was a shape before
};
