/*
 * Fills the command registry with the handlers that show items and edit what is known about them,
 * from slide shows and input dialogs to CSV files, dictionaries and patterns. A handler for a
 * cabinet takes its item IDs from the view or from the albums below the current one, then hands
 * them to a dialog or a database call. Failures come back as Result values and are shown over the
 * main frame. Dictionaries and patterns live in the application's bases, so handlers that change
 * them go on to the open cabinets afterwards, where names or categories have to follow.
 */
#include "album/app/Commands.h"
#include "album/app/KORDIAApp.h"
#include "album/app/MainFrame.h"
#include "album/app/StatusBar.h"
#include "album/browse/ChildFrame.h"
#include "album/cabinet/FileKinds.h"
#include "album/cabinet/InfoCsv.h"
#include "album/cabinet/MissingFiles.h"
#include "album/cabinet/TaskProgress.h"
#include "album/commands/Cmd.h"
#include "album/dialogs/DictionaryDialogs.h"
#include "album/dialogs/FindDlg.h"
#include "album/dialogs/InfoInputDlg.h"
#include "album/dialogs/Notice.h"
#include "album/dialogs/PatternDialogs.h"
#include "album/dialogs/RelationDlg.h"
#include "album/view/ViewDialogs.h"
#include "albumdb/Information.h"
#include "albumdb/Items.h"
#include "albumdb/Relations.h"
#include "common/FileDialog.h"
#include "common/Messages.h"
#include "common/SaveError.h"
#include "platform/CompareKey.h"

using namespace Qt::StringLiterals;

namespace album {

namespace {

// Steps through the selected items; from a single one through all that are shown.
template <class Dialog>
void stepThrough(CKORDIAApp &app, CChildFrame &cabinet)
{
    // The template lets commands with different dialogs share one way of choosing items. A Dialog
    // has to offer this constructor and GetItem, which returns the item it stands at when it
    // closes.
    CKORDIAView &view = cabinet.GetView();
    const ItemIds selected = view.GetSelectedItemIDs();
    // None or one selected gives the whole list of the view; two or more limit the dialog to
    // themselves.
    const ItemIds items = selected.size() > 1 ? selected : view.GetAllItemIDs();
    const std::set<ItemId> &missing = view.GetMissing(); // as the grid has found them: a server may be slow
    // all_of is also true for an empty list, so a view without items ends here too. Past this
    // point there is at least one item, and at least one whose file is not known to be missing.
    if (std::ranges::all_of(items, [&missing](ItemId item) { return missing.contains(item); })) {
        TellFilesAreMissing(&app.MainFrame());
        return;
    }
    // The dialog wants a position, not an ID. With 4, 7 and 9 shown and 7 selected, the list is 4,
    // 7, 9 and the position is 1; with 4 and 9 selected, the list is 4, 9 and the position is 0.
    // This relies on a selected item also being in GetAllItemIDs.
    const auto first = selected.size() == 1 ? std::ranges::find(items, selected.front()) : items.begin();
    Dialog dialog(cabinet.GetCabinet(), items, int(first - items.begin()), app.GetOptions(), &app.MainFrame());
    dialog.exec();
    // A selection of several stays as it was, since moving it to the last item would lose the
    // user's choice.
    if (selected.size() == 1)
        view.SelectItems({dialog.GetItem()}); // where the user has stopped
}

void editMany(CKORDIAApp &app, CChildFrame &cabinet)
{
    // Without a selection this reaches down into the albums below, so the number of items can be
    // far larger than what the grid shows.
    const Result<ItemIds> items = SelectedOrAllItems(cabinet);
    // Two cases end here: the items could not be read, which shows that error, or there are none,
    // which has an error of its own. The notice further down appears only after the dialog was
    // accepted.
    if (!items || items->empty())
        ShowError(&app.MainFrame(), items ? Error(20002) : items.error());
    else if (CInfoLumpInputDlg(cabinet.GetCabinet(), *items, app.MainFrame().Progress(), &app.MainFrame()).exec() ==
             QDialog::Accepted)
        ShowNotice(&app.MainFrame(), u"保存しました。"_s, u"%1個のファイルの情報を"_s.arg(items->size()));
}

// Several selected items, or the album and those below it from a single one on, as far as there is something to see.
void showSlides(CKORDIAApp &app, CChildFrame &cabinet)
{
    QWidget *owner = &app.MainFrame();
    const ItemIds selected = cabinet.GetView().GetSelectedItemIDs();
    // A single selected item does not narrow the show. It only decides where the show starts, in
    // the loop below.
    const Result<ItemIds> items = selected.size() > 1 ? selected : ItemsFromHereDown(cabinet);
    if (ShowFailure(owner, items))
        return;
    // all runs parallel to items: a name that cannot be read becomes an empty string instead of
    // being left out, so that all[i] still belongs to items[i]. files holds only what will be
    // shown and is usually shorter.
    QStringList all, files;
    for (const ItemId item : *items)
        all += DB2_getFilenameFromitemIDDbobj(cabinet.GetCabinet().Db(), item).value_or({});
    const Result<std::set<QString>> there = ExistingFiles(
        all, TaskProgress(app.MainFrame().Progress(), u"ファイルを探しています..."_s));
    // No message here: a search that gives no result simply ends the command.
    if (!there)
        return;
    // This is a position in files, not in items, because the show knows only files.
    int first = 0;
    for (size_t i = 0; i < items->size(); ++i) {
        // Taken before the item's own file is tested. If items 1 to 4 are there, 1 is a sound and
        // 3 is selected, files holds just the file of 2 when 3 is reached, so first becomes 1.
        // Should the file of 3 be left out itself, a later one that is kept takes that position.
        if (!selected.empty() && (*items)[i] == selected.front())
            first = int(files.size());
        const QString &file = all[qsizetype(i)];
        // An unknown file type has no kind at all; sounds and unreadable files have one but give
        // no picture to show. The file must also have been found on disk.
        const std::optional<FileKind> kind = KindOf(file);
        if (kind && kind != FileKind::Sound && kind != FileKind::Unreadable && there->contains(file))
            files += file;
    }
    if (files.isEmpty()) {
        TellFilesAreMissing(owner);
        return;
    }
    CSlideShowDlg show(files, first, app.GetOptions(), owner);
    show.exec();
    // Files that failed are collected by the dialog and told once after it closes, so that the
    // show is not interrupted.
    if (!show.GetFailed().isEmpty())
        TellOfFiles(owner, u"次のファイルは表示できませんでした。"_s, show.GetFailed());
}

void relate(CKORDIAApp &app, CChildFrame &cabinet)
{
    const ItemIds selected = cabinet.GetView().GetSelectedItemIDs();
    CKORDIADoc &document = cabinet.GetCabinet();
    // The dialog starts from one item, so with none or several selected nothing happens.
    if (selected.size() != 1)
        return;
    // Relations need categories; a cabinet without any gets those of a pattern.
    if (DB2_GetAllCategory(document.Db()).value_or({}).empty() &&
        (!ChangeCategoryPattern(document, &app.MainFrame()) ||
         DB2_GetAllCategory(document.Db()).value_or({}).empty())) {
        // Reached when the user left the pattern dialog, or when the categories are still empty
        // after it. That is why they are read a second time above: an accepted dialog alone does
        // not prove that there are any. A failed read counts as no categories.
        AppMessageBox(&app.MainFrame(), u"カテゴリパターンを作成して下さい。"_s, QMessageBox::Warning);
        return;
    }
    CRelationDlg(document, selected.front(), &app.MainFrame()).exec();
}

// What the user sees in the open cabinets is what he has renamed. A name that a cabinet has already stays with that.
void followRenamedItems(CKORDIADoc &cabinet, const std::vector<std::pair<QString, QString>> &renamed)
{
    CKdDatabase &db = cabinet.Db();
    // The items are read again for each pair, so a later pair works on names that an earlier one
    // has set. With the pairs A to B and B to C, in this order, an item A that could be renamed
    // ends as C.
    for (const auto &[from, to] : renamed) {
        for (const InfoItemRecord &item : DB2_GetInfoItemAttr(db).value_or({})) {
            // Read-only cabinets keep their names. The result of the renaming is dropped on
            // purpose, because a refused name leaves the item as it is and the others still have
            // their turn.
            if (!cabinet.IsReadOnly() && SameText(item.InfoName, from))
                (void)RenameInfoItem(db, item.infoID, to);
        }
    }
}

// Pairs of a description and a pattern, divided by bars; a double bar closes the list.
constexpr auto csvFilter = u"テキストファイル(*.csv)|*.csv||";

void exportCsv(CKORDIAApp &app, CChildFrame &cabinet)
{
    const QString path = PromptFileName(&app.MainFrame(), {.save = true,
                                                           .title = u"CSVエクスポート"_s,
                                                           .folder = app.GetOptions().csvFolder,
                                                           .name = cabinet.GetCabinet().GetTitle() + u".csv"_s,
                                                           .filters = QString::fromUtf16(csvFilter)});
    // An empty path means that the user has cancelled.
    if (path.isEmpty())
        return;
    // Kept before writing, so the next dialog opens in this folder even if the export fails.
    // Import uses the same setting.
    app.GetOptions().csvFolder = QFileInfo(path).path();
    TaskProgress progress(app.MainFrame().Progress(), u"ファイル情報書き出し中..."_s);
    const Result<int> written = ExportCsv(cabinet.GetCabinet().Db(), path, progress);
    // ShowSaveFailure tells the failure itself and returns true then, which leaves the notice for
    // the good case.
    if (!ShowSaveFailure(&app.MainFrame(), written, path))
        ShowNotice(&app.MainFrame(), u"CSVエクスポートを終了しました。"_s);
}

QString summaryOf(const CsvReport &report)
{
    // The two counts are told in any case, even as 0. The parts below are added only when they
    // have something to say.
    QString text = u"CSVインポートを終了しました。\n%1点の商品を確認し、%2点の情報を変更しました。"_s
                       .arg(report.products)
                       .arg(report.changed);
    if (report.deleted)
        text += u"\n空欄のセルに合わせて、%1件の情報を削除しました。"_s.arg(report.deleted);
    if (!report.missing.isEmpty())
        text += u"\n\n次の行のファイルは、キャビネットにありませんでした。\n"_s + report.missing.join(u'\n');
    // These rows were not imported, since several products share the picture and the row does not
    // tell which one is meant. The text asks for the product number or name just as the cabinet
    // has it.
    if (!report.open.isEmpty())
        text += u"\n\n次の行は、同じ画像の商品のどれか分からないため、読み込みませんでした。\n"
                u"品番か品名を、キャビネットにあるとおりに入力してください。\n"_s +
                report.open.join(u'\n');
    return text;
}

void importCsv(CKORDIAApp &app, CChildFrame &cabinet)
{
    // Nothing is written to the cabinet before ImportCsv. The steps ahead of it read and check, so
    // each early return leaves the information as it was.
    const QString path = PromptFileName(&app.MainFrame(),
                                        {.title = u"CSVインポート"_s,
                                         .folder = app.GetOptions().csvFolder,
                                         .filters = u"表のファイル(*.csv;*.tsv;*.txt)|*.csv;*.tsv;*.txt||"_s});
    if (path.isEmpty())
        return;
    CKdDatabase &db = cabinet.GetCabinet().Db();
    const Result<CsvTable> table = ReadCsv(path);
    const auto dictionary = LoadDictionary(app.Bases()[InfoDatabase::Information]);
    // The first failure of the three steps ends up in check, in the order table, dictionary,
    // comparison. CheckCsv runs only when the first two have succeeded, so one ShowFailure serves
    // them all, and table may be dereferenced after it.
    const Result<CsvCheck> check = !table        ? table.error()
                                   : !dictionary ? dictionary.error()
                                                 : CheckCsv(db, *table, *dictionary);
    if (ShowFailure(&app.MainFrame(), check, path))
        return;
    if (check->rows == 0) {
        AppMessageBox(&app.MainFrame(), u"選択されたCSVには情報がありません。"_s, QMessageBox::Warning);
        return;
    }
    // A file that names another cabinet is refused outright, while albums that are missing, tested
    // next, are left for the user to decide.
    if (!check->otherCabinet.isEmpty()) {
        AppMessageBox(&app.MainFrame(),
                      u"キャビネットと選択されたcsvが一致していません。\n"
                      u"このCSVは、キャビネット「%1」から書き出されたものです。"_s.arg(check->otherCabinet),
                      QMessageBox::Warning);
        return;
    }
    if (!check->missingAlbums.isEmpty() &&
        AskYesNo(&app.MainFrame(), u"アルバムのパス構成が異なっていますが、続行しますか？"_s) != Reply::Yes)
        return;
    const Result<CsvReport> report = ImportCsv(db, *table,
                                               TaskProgress(app.MainFrame().Progress(), u"情報内容登録中..."_s));
    if (ShowFailure(&app.MainFrame(), report))
        return;
    // The import may have brought information items that the dictionary has to be matched with.
    // When MatchDictionary returns true, the names on show are renewed, before the summary opens.
    if (cabinet.GetCabinet().MatchDictionary())
        app.ShowInfoNames();
    AppMessageBox(&app.MainFrame(), summaryOf(*report));
}

} // namespace

// Bind accepts handlers of three shapes: with the application and a cabinet, with a cabinet alone,
// or with nothing. The lambdas keep a reference to app, so it has to outlive its commands.
void BindInfoCommands(CKORDIAApp &app)
{
    app.Bind(Cmd::Enlarge, stepThrough<CPlayFileDlg>);
    app.Bind(Cmd::SlideShow, showSlides);
    app.Bind(Cmd::EditInfo, stepThrough<CInfoInputDlg>);
    app.Bind(Cmd::EditInfoOfMany, editMany);
    app.Bind(Cmd::ExportCsv, exportCsv);
    app.Bind(Cmd::ImportCsv, importCsv);
    app.Bind(Cmd::Find, [&app](CChildFrame &cabinet) {
        CFindDlg dialog(cabinet.GetCabinet(), cabinet.GetView().GetPlace().album, app.GetOptions(), &app.MainFrame());
        // What was found does not change the selection here; ShowFound puts it into a cabinet of
        // its own.
        if (dialog.exec() == QDialog::Accepted)
            app.ShowFound(cabinet, dialog.GetFound());
    });
    app.Bind(Cmd::Relate, relate);
    app.Bind(Cmd::EditInfoItems,
             [&app](CChildFrame &cabinet) { EditAdditionalItems(cabinet.GetCabinet(), &app.MainFrame()); });
    app.Bind(Cmd::ChangePattern,
             [&app](CChildFrame &cabinet) { ChangeInfoPattern(cabinet.GetCabinet(), &app.MainFrame()); });
    app.Bind(Cmd::ChangeCategoryPattern,
             [&app](CChildFrame &cabinet) { ChangeCategoryPattern(cabinet.GetCabinet(), &app.MainFrame()); });

    // Dictionaries and patterns are the user's, not a cabinet's.
    app.Bind(Cmd::InfoDictionary, [&app] {
        CInfoDictionaryDlg dialog(app.Bases()[InfoDatabase::Information], &app.MainFrame());
        if (dialog.exec() != QDialog::Accepted)
            return;
        // The dictionary comes first, the cabinets follow, and the names on show are renewed last,
        // when the renaming is done. A cancelled dialog leaves before any of this.
        for (CChildFrame *cabinet : app.MainFrame().GetCabinets())
            followRenamedItems(cabinet->GetCabinet(), dialog.GetRenamed());
        app.ShowInfoNames();
    });
    app.Bind(Cmd::CategoryDictionary,
             [&app] { CCategoryDictionaryDlg(app.Bases()[InfoDatabase::Categories], &app.MainFrame()).exec(); });
    app.Bind(Cmd::MakePattern,
             [&app] { CCreateInfoPatternDlg(app.Bases(), PatternKind::Information, &app.MainFrame()).exec(); });
    app.Bind(Cmd::MakeCategoryPattern, [&app] {
        if (CCreateInfoPatternDlg(app.Bases(), PatternKind::Category, &app.MainFrame()).exec() != QDialog::Accepted)
            return;
        // A cabinet that cannot follow has its error shown, and the loop goes on with the next.
        for (CChildFrame *cabinet : app.MainFrame().GetCabinets()) {
            ShowFailure(&app.MainFrame(), FollowCategoryPattern(cabinet->GetCabinet()));
        }
    });
}

} // namespace album
