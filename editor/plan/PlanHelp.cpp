/*
 * Opens the length window at the upper right of a drawing view, above it where the screen leaves
 * room, without taking the keyboard from the view.
 */
#include "editor/plan/PlanHelp.h"

#include "common/Look.h"
#include "editor/view/DrawView.h"

#include <QScreen>
#include <QStyle>

CMeasurePolyDlg *OpenPlanDialog(CDrawView &view, CMeasurePolyDlg::Mode mode, double scale)
{
    auto *dialog = new CMeasurePolyDlg(mode, scale, &view);
    dialog->setWindowFlag(Qt::Tool);
    dialog->setAttribute(Qt::WA_ShowWithoutActivating);
    dialog->adjustSize();
    // Over the bars: what is drawn may lie anywhere on the page.
    const QPoint corner = view.mapToGlobal(view.rect().topRight());
    const int frame = dialog->style()->pixelMetric(QStyle::PM_TitleBarHeight);
    const int top = std::max(corner.y() - dialog->height() - frame - Space::around,
                             view.screen()->availableGeometry().top());
    // The view is the parent and so owns the window; deleting the view deletes it too.
    dialog->move(corner.x() - dialog->width() - Space::around, top);
    dialog->show();
    return dialog;
}
