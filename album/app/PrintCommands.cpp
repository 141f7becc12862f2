/*
 * Binds printing and its setup to commands. Print collects the shown album, or the selection in
 * it, and hands it to the print dialog. Each command that needs a PrinterItemSetting loads it
 * afresh, so what page setup has saved reaches the next print without shared state.
 */
#include "album/app/Commands.h"
#include "album/app/KORDIAApp.h"
#include "album/app/MainFrame.h"
#include "album/browse/ChildFrame.h"
#include "album/commands/Cmd.h"
#include "album/print/PrintDialogs.h"
#include "albumdb/Albums.h"
#include "common/Messages.h"
#include "common/SessionPrinter.h"

using namespace Qt::StringLiterals;

namespace album {

namespace {

void print(CKORDIAApp &app, CChildFrame &cabinet)
{
    PrinterItemSetting setting;
    setting.Load();
    ItemIds items = cabinet.GetView().GetSelectedItemIDs();
    // Without a selection nothing is asked and the stored choice stays. An empty list stands for
    // the whole album, hence the clear() below.
    if (!items.empty()) {
        const std::optional<bool> chosen = AskSelectedOnly(setting.selectedOnly, &app.MainFrame());
        if (!chosen)
            return;
        setting.selectedOnly = *chosen;
        setting.Save();
        if (!setting.selectedOnly)
            items.clear();
    }
    CKdDatabase &db = cabinet.GetCabinet().Db();
    const FolderId album = cabinet.GetView().GetPlace().album;
    const auto albums = CollectItems(db, album, items, app.GetOptions().caption);
    // Collecting may fail with its own error, or succeed and find nothing, which is reported as
    // 20013.
    if (!albums || albums->empty()) {
        ShowError(&app.MainFrame(), albums ? Error(20013) : albums.error());
        return;
    }
    const QString title = LastAlbumName(DB2_GetFNameFromvFolderID(db, album).value_or({}));
    CKdPrintDlg(cabinet.GetCabinet(), title, *albums, setting, !items.empty(), &app.MainFrame()).exec();
}

} // namespace

void BindPrintCommands(CKORDIAApp &app)
{
    app.Bind(Cmd::Print, print);
    app.Bind(Cmd::PrinterSetup, [&app] { SessionPrinter::Choose(&app.MainFrame()); });
    app.Bind(Cmd::PageSetup, [&app] {
        PrinterItemSetting setting;
        setting.Load();
        const QString caption = app.GetOptions().caption;
        // The constant is replaced by readable words for display only.
        CPageSettingsDlg dialog(setting, SessionPaper(), caption == fileNameCaption ? u"ファイル名"_s : caption,
                                &app.MainFrame());
        if (dialog.exec() == QDialog::Accepted)
            dialog.GetSetting().Save();
    });
}

} // namespace album
