#include "album/app/InfoCommands.h"

#include "album/app/KORDIAApp.h"
#include "album/app/MainFrame.h"
#include "album/app/StatusBar.h"
#include "album/browse/ChildFrame.h"
#include "album/commands/Cmd.h"
#include "album/commands/EnableRules.h"
#include "album/dialogs/DictionaryDialogs.h"
#include "album/dialogs/FindDlg.h"
#include "album/dialogs/InfoInputDlg.h"
#include "album/dialogs/PatternDialogs.h"
#include "album/view/PlayFileDlg.h"
#include "albumdb/Items.h"
#include "common/Messages.h"
#include "common/commands/CommandRegistry.h"

using namespace Qt::StringLiterals;

namespace album {

namespace {

// Steps through the selected items; from a single one through all that are shown.
template <class Dialog>
void stepThrough(CKORDIAApp &app, CChildFrame &cabinet)
{
    CKORDIAView &view = cabinet.GetView();
    const ItemIds selected = view.GetSelectedItemIDs();
    const ItemIds items = selected.size() > 1 ? selected : view.GetAllItemIDs();
    const auto exists = [&cabinet](ItemId item) {
        return QFileInfo::exists(DB2_getFilenameFromitemIDDbobj(cabinet.GetCabinet().Db(), item).value_or({}));
    };
    if (std::none_of(items.begin(), items.end(), exists)) {
        AppMessageBox(&app.MainFrame(), u"ファイルが存在しません。または、正しいメディアが挿入されていません。"_s,
                      QMessageBox::Warning);
        return;
    }
    const auto first = selected.size() == 1 ? std::find(items.begin(), items.end(), selected.front()) : items.begin();
    Dialog dialog(cabinet.GetCabinet(), items, int(first - items.begin()), app.GetOptions(), &app.MainFrame());
    dialog.exec();
    if (selected.size() == 1)
        view.SelectItems({dialog.GetItem()}); // where the user has stopped
}

} // namespace

void BindInfoCommands(CKORDIAApp &app)
{
    app.Bind(Cmd::Enlarge, [&app](CChildFrame &cabinet) { stepThrough<CPlayFileDlg>(app, cabinet); });
    app.Bind(Cmd::EditInfo, [&app](CChildFrame &cabinet) { stepThrough<CInfoInputDlg>(app, cabinet); });
    app.Bind(Cmd::Find, [&app](CChildFrame &cabinet) {
        CFindDlg dialog(cabinet.GetCabinet(), cabinet.GetView().GetPlace().album, &app.MainFrame());
        if (dialog.exec() == QDialog::Accepted)
            app.ShowFound(cabinet, dialog.GetFound());
    });
    app.Bind(Cmd::EditInfoItems,
             [&app](CChildFrame &cabinet) { EditAdditionalItems(cabinet.GetCabinet(), &app.MainFrame()); });
    app.Bind(Cmd::ChangePattern,
             [&app](CChildFrame &cabinet) { ChangeInfoPattern(cabinet.GetCabinet(), &app.MainFrame()); });
    app.Bind(Cmd::ChangeCategoryPattern,
             [&app](CChildFrame &cabinet) { ChangeCategoryPattern(cabinet.GetCabinet(), &app.MainFrame()); });

    // Dictionaries and patterns are the user's, not a cabinet's.
    const auto bind = [&app](int command, std::function<void()> run) {
        app.Commands().bind(command, std::move(run), [&app, command] { return RuleOf(command, app.GetState()); });
    };
    bind(Cmd::InfoDictionary, [&app] {
        if (CInfoDictionaryDlg(app.Bases()[InfoDatabase::Information], &app.MainFrame()).exec() == QDialog::Accepted)
            app.MainFrame().StatusBar().SetCaptionItems(app.Bases().InfoNames());
    });
    bind(Cmd::CategoryDictionary,
         [&app] { CCategoryDictionaryDlg(app.Bases()[InfoDatabase::Categories], &app.MainFrame()).exec(); });
    bind(Cmd::MakePattern,
         [&app] { CCreateInfoPatternDlg(app.Bases(), PatternKind::Information, &app.MainFrame()).exec(); });
    bind(Cmd::MakeCategoryPattern,
         [&app] { CCreateInfoPatternDlg(app.Bases(), PatternKind::Category, &app.MainFrame()).exec(); });
}

} // namespace album
