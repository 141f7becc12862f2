/*
 * Saves a board as slides or as web pages and talks to the user on the way. The functions with a
 * dialog ask for a path and hand it to the ones that save; those put their questions, run the
 * export with progress, and then show either the failure or what was left out. An empty text goes
 * back up when somebody declines or the export fails, otherwise a line for the status bar. Between
 * calls only the last folder of each kind is remembered.
 */
#include "editor/export/BoardExport.h"

#include "common/Messages.h"
#include "common/ProgressDlg.h"
#include "common/SaveError.h"
#include "editor/dialogs/page/OutputDialogs.h"
#include "editor/document/LinkedFiles.h"
#include "editor/export/HtmlExportDlg.h"
#include "editor/export/PptxExport.h"

#include <QDir>

using namespace Qt::StringLiterals;

namespace {

// Beside the board, unless the last one of its kind went elsewhere.
QString AskForTarget(const CMultiDoc &board, const QString &title, const QString &extension, const QString &filters,
                     QString &folder, QWidget *parent)
{
    FileDialogRequest request = MakeOutputRequest(board, folder, extension);
    request.title = title;
    request.filters = filters;
    const QString path = PromptFileName(parent, request);
    // A cancelled dialog leaves the remembered folder as it was.
    if (!path.isEmpty())
        folder = QFileInfo(path).path();
    return path;
}

void TellLeftOut(const QStringList &media, QWidget *parent)
{
    if (!media.isEmpty())
        AppMessageBox(parent, u"変換できない動画・音声がありました。\n%1"_s.arg(media.join(u'\n')),
                      QMessageBox::Warning);
}

} // namespace

bool MayTakeAlong(const CMultiDoc &board, const QStringList &files, QWidget *parent)
{
    // Without files from elsewhere the answer is yes and no question appears.
    const QStringList others = FilesFromElsewhere(board, files);
    return others.isEmpty() || AskYesNo(parent, u"ボードからリンクしている次のファイルも、一緒に保存します。\n"
                                                u"%1\n\n続けますか？"_s.arg(others.join(u'\n'))) == Reply::Yes;
}

QString SaveAsPptx(const CMultiDoc &board, const QString &path, QWidget *parent)
{
    const Result<QStringList> done = WithProgress(parent, u"スライドページを出力しています"_s,
                                                  [&](const Progress &step) { return ExportPptx(board, path, step); });
    // A failure has to end here: the list in done may be read only after a success.
    if (ShowSaveFailure(parent, done, path))
        return {};
    TellLeftOut(*done, parent);
    if (const QStringList files = FilesBehindLinks(board); !files.isEmpty())
        AppMessageBox(parent, u"次のリンク先は、ほかのパソコンでは開けません。\n\n"_s + files.join(u'\n'));
    return u"%1 に保存しました。"_s.arg(path);
}

QString SaveAsHtml(const CMultiDoc &board, const QString &path, QWidget *parent)
{
    const QString folder = HtmlFolder(path);
    // Asked before anything is written. A folder that is absent or empty needs no question.
    if (!QDir(folder).isEmpty() &&
        AskYesNo(parent, u"フォルダ [%1] は既に存在します。\n上書きしますか？"_s.arg(folder), Reply::No) != Reply::Yes)
        return {};
    // Pages take the files behind links along, whereas slides only warn about them after saving.
    if (!MayTakeAlong(board, FilesBehindLinks(board), parent))
        return {};
    CHTMLExportDlg dialog(parent);
    if (dialog.exec() != QDialog::Accepted)
        return {};
    const Result<QStringList> done = WithProgress(parent, u"HTMLデータを保存しています"_s, [&](const Progress &step) {
        return ExportHtml(board, path, dialog.GetOptions(), step);
    });
    if (ShowSaveFailure(parent, done, folder))
        return {};
    TellLeftOut(*done, parent);
    return u"%1 に保存しました。"_s.arg(folder + u"/index.html"_s);
}

QString ExportPptxWithDialog(const CMultiDoc &board, QWidget *parent)
{
    static QString folder; // of the last one since the program started
    const QString path = AskForTarget(board, u"パワーポイントファイルとして保存"_s, u".pptx"_s,
                                      u"パワーポイントファイル(*.pptx)|*.pptx||"_s, folder, parent);
    return path.isEmpty() ? QString() : SaveAsPptx(board, path, parent);
}

QString ExportHtmlWithDialog(const CMultiDoc &board, QWidget *parent)
{
    // Apart from the one for slides, so each kind of export returns to its own folder.
    static QString folder;
    const QString path = AskForTarget(board, u"Webページとして保存"_s, u".html"_s,
                                      u"HTMLファイル(*.html;*.htm)|*.html;*.htm||"_s, folder, parent);
    if (path.isEmpty())
        return {};
    // Replaces what AskForTarget has just stored, and does so before saving, so the choice is
    // remembered even if a later question is declined.
    folder = QFileInfo(HtmlFolder(path)).path(); // not inside of one that is replaced
    return SaveAsHtml(board, path, parent);
}
