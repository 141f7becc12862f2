#include "album/app/PrintCommands.h"

#include "album/app/KORDIAApp.h"
#include "album/app/MainFrame.h"
#include "album/browse/ChildFrame.h"
#include "album/commands/Cmd.h"
#include "album/commands/EnableRules.h"
#include "album/print/PageSettingsDlg.h"
#include "album/print/PrintDlg.h"
#include "common/Messages.h"
#include "common/SessionPrinter.h"
#include "common/commands/CommandRegistry.h"

using namespace Qt::StringLiterals;

namespace album {

namespace {

void print(CKORDIAApp &app, CChildFrame &cabinet)
{
    static bool selectedOnly = false; // as chosen last
    ItemIds items = cabinet.GetView().GetSelectedItemIDs();
    if (!items.empty()) {
        const std::optional<bool> chosen = AskSelectedOnly(selectedOnly, &app.MainFrame());
        if (!chosen)
            return;
        selectedOnly = *chosen;
        if (!selectedOnly)
            items.clear();
    }
    const auto albums = CollectItems(cabinet.GetCabinet().Db(), cabinet.GetView().GetPlace().album, items,
                                     app.GetOptions().caption);
    if (!albums || albums->empty()) {
        ShowError(&app.MainFrame(), albums ? Error(20013) : albums.error());
        return;
    }
    PrinterItemSetting setting;
    setting.Load();
    CKdPrintDlg(cabinet.GetCabinet(), *albums, setting, !items.empty(), &app.MainFrame()).exec();
}

} // namespace

void BindPrintCommands(CKORDIAApp &app)
{
    app.Bind(Cmd::Print, [&app](CChildFrame &cabinet) { print(app, cabinet); });
    const auto bind = [&app](int command, std::function<void()> run) {
        app.Commands().bind(command, std::move(run), [&app, command] { return RuleOf(command, app.GetState()); });
    };
    bind(Cmd::PrinterSetup, [&app] { SessionPrinter::Choose(&app.MainFrame()); });
    bind(Cmd::PageSetup, [&app] {
        PrinterItemSetting setting;
        setting.Load();
        const QString caption = app.GetOptions().caption;
        CPageSettingsDlg dialog(setting, SessionPaper(), caption == fileNameCaption ? u"ファイル名"_s : caption,
                                &app.MainFrame());
        if (dialog.exec() == QDialog::Accepted)
            dialog.GetSetting().Save();
    });
}

} // namespace album
