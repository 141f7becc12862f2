/*
 * Binds the commands for plans, product files, room names and the two list windows to the
 * registry. Commands that work on a board go through CommandBinder and receive the active view,
 * while those that need none are bound to the registry directly. The handlers hold the environment
 * by reference, so folders and firm details changed in a dialog are there the next time, and the
 * environment has to outlive the commands.
 */
#include "editor/equipment/lists/ListCommands.h"

#include "editor/commands/Cmd.h"
#include "editor/document/MultiDoc.h"
#include "editor/document/ProgramSettings.h"
#include "editor/equipment/lists/ChangeProduct.h"
#include "editor/equipment/lists/EquipInfoDlg.h"
#include "editor/equipment/lists/EquipPlanDlg.h"
#include "editor/equipment/lists/EquipPlanInfoDlg.h"
#include "editor/equipment/lists/EquipRoomDlg.h"
#include "editor/equipment/lists/ImageFrameList.h"
#include "editor/equipment/lists/ProductFiles.h"
#include "editor/frames/ImageBalloon.h"
#include "editor/view/CommandBinder.h"

using namespace Qt::StringLiterals;

namespace {

void ShowPlanInfo(CDrawView &view, std::array<QString, 3> &ownFirm)
{
    EQUIPPLANINFO plan = view.GetBoard().PlanInfo();
    // A board without a plan starts with the user's own firm, kept as three consecutive texts from
    // OwnCompany on.
    if (plan.texts.isEmpty()) {
        plan.texts = QStringList(EQUIPPLANINFO::TextCount);
        for (int i = 0; const QString &text : ownFirm)
            plan.texts[EQUIPPLANINFO::OwnCompany + i++] = text;
    }
    // The totals go into the copy, so cancelling leaves the board as it was.
    plan.ComputeTotals(view.GetBoard());
    CEquipPlanDlg dialog(plan, &view);
    // Confirming a sheet that equals the stored plan makes no undo step and does not mark the
    // board as modified.
    if (dialog.exec() != QDialog::Accepted || dialog.GetPlan() == view.GetBoard().PlanInfo())
        return;
    Transaction change(view);
    view.GetBoard().PlanInfo() = dialog.GetPlan();
    // Whatever was confirmed for the own firm becomes the proposal for the next board without a
    // plan.
    for (int i = 0; QString & text : ownFirm)
        text = view.GetBoard().PlanInfo().texts[EQUIPPLANINFO::OwnCompany + i++];
    view.GetDocument()->SetModifiedFlag(); // pages carry the plan with them
    change.commit();
}

bool HasEquipment(const CDrawView &view)
{
    return std::ranges::any_of(ListProducts(view.GetBoard()),
                               [](const ListedProduct &row) { return row.frame->IsEquipmentFrame(); });
}

// A window that stays open beside the boards and follows the one in front.
template <class Window>
void BindWindow(const CommandBinder &binder, int command, QWidget *parent)
{
    CommandRegistry &commands = binder.Commands();
    // Shared by the handlers below and therefore on the heap until the registry goes. It becomes
    // null by itself when the window is deleted on closing.
    auto *window = new QPointer<Window>;
    QObject::connect(&commands, &QObject::destroyed, [window] { delete window; });
    commands.bind(
        command,
        [window, &commands, view = binder.View(), parent] {
            // The command is a toggle: with the window open, it closes it.
            if (*window)
                return (*window)->close(), void();
            *window = new Window(parent);
            (*window)->setAttribute(Qt::WA_DeleteOnClose);
            (*window)->ShowDocument(view());
            // The window is the context of this connection, which ends with it, so the handler
            // does not run with a null pointer.
            QObject::connect(&commands, &CommandRegistry::refreshed, *window,
                             [window, view] { (*window)->ShowDocument(view()); });
            // Updates the command's state once the window is gone, however it was closed.
            QObject::connect(*window, &QObject::destroyed, &commands, &CommandRegistry::refresh);
            (*window)->show();
            commands.refresh();
        },
        [window, view = binder.View()] {
            // Stays available without a board while the window is open, so that it can still be
            // closed.
            return CommandState{view() || *window, !window->isNull()};
        });
}

} // namespace

void BindListCommands(CommandRegistry &commands, const ActiveView &view, CEnviron &environment, QWidget *window)
{
    const CommandBinder binder(commands, view);
    binder.Bind(Cmd::PlanInfo, [&environment](CDrawView &v) { ShowPlanInfo(v, environment.ownFirm); });
    // Needs no open board. The dialog changes planFolders itself, through the reference.
    commands.bind(Cmd::ExportPlanList,
                  [&environment, window] { CEquipPlanInfoDlg(environment.planFolders, window).exec(); });
    binder.Bind(Cmd::ExportProductCsv, [&environment](CDrawView &v) {
        SaveProductCsvWithDialog(v.GetBoard(), v.GetDocument(), environment.folders[FolderOf::Csv].path, &v);
    });
    binder.Bind(
        Cmd::ExportVm5,
        [&environment](CDrawView &v) { ExportVm5File(v.GetBoard(), environment.folders[FolderOf::Csv].path, &v); },
        Needs(HasEquipment, u"図面に商品を配置すると使えます。"_s));
    // The list itself is edited here, so Cancel discards the changes.
    commands.bind(Cmd::RoomNames, [window] { CEquipRoomDlg({}, CEquipRoomDlg::KeepList::WithOk, window).exec(); });
    binder.Bind(Cmd::ChangeProductPicture, ChangeProductImage,
                Needs(CanChangeProduct, u"保存済みのキャビネットから配置した商品を1つ選択すると使えます。"_s));
    BindWindow<CEquipInfoDlg>(binder, Cmd::ShowProductInfo, window);
    BindWindow<ImageFrameListDlg>(binder, Cmd::ShowPartsList, window);
}
