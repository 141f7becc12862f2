/*
 * Moves a list window's connections from one board to the next; repeated changes merely restart
 * the timer, so a single-shot one refills the list once.
 */
#include "editor/equipment/lists/FollowBoard.h"

#include "editor/document/MultiDoc.h"
#include "editor/view/DrawView.h"

#include <QTimer>

void FollowBoard(QObject &window, QPointer<CDrawView> &shown, CDrawView *view, QTimer &refresh)
{
    if (shown)
        shown->GetBoard().disconnect(&window);
    shown = view;
    if (!view)
        return;
    const auto soon = [&refresh] { refresh.start(); };
    QObject::connect(&view->GetBoard(), &CMultiDoc::undoChanged, &window, soon);
    QObject::connect(&view->GetBoard(), &CMultiDoc::pagesChanged, &window, soon);
}
