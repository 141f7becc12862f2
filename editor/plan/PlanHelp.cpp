#include "editor/plan/PlanHelp.h"

#include "common/Look.h"
#include "editor/image/DrawImage.h"
#include "editor/view/DrawView.h"

double PlanScaleAt(const CDrawDoc &page, QPoint at)
{
    const CDrawObjList &objects = page.GetObjects();
    for (auto it = objects.crbegin(); it != objects.crend(); ++it)
        if (const auto *plan = dynamic_cast<const CDrawImage *>(*it); plan && plan->IsShown() && plan->HitInside(at))
            if (const std::optional<double> scale = plan->GetPlanScale())
                return *scale;
    return 100;
}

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
