#include "editor/plan/PlanHelp.h"

#include "common/Look.h"
#include "editor/view/DrawView.h"

CMeasurePolyDlg *OpenPlanDialog(CDrawView &view, CMeasurePolyDlg::Mode mode, double scale)
{
    auto *dialog = new CMeasurePolyDlg(mode, scale, &view);
    dialog->setWindowFlag(Qt::Tool);
    dialog->setAttribute(Qt::WA_ShowWithoutActivating);
    dialog->adjustSize();
    const QPoint corner = view.viewport()->mapToGlobal(view.viewport()->rect().topRight());
    dialog->move(corner + QPoint(-dialog->width() - Space::around, Space::around));
    dialog->show();
    return dialog;
}
