/*
 * Asks and tells the user about files that a board links to, and turns the replies into a decision
 * for the caller. The lists come from the document's functions; here they are sorted, joined into
 * one message and shown. Where a list is empty no message appears, and the function returns what
 * lets the caller go on without a question.
 */
#include "editor/app/LinkQuestions.h"

#include "editor/document/LinkedFiles.h"

#include <QFileInfo>

using namespace Qt::StringLiterals;

bool GoOnWithLinks(QWidget *owner, const CMultiDoc &board, const QString &question, bool clicked)
{
    LinkedFilesState links = RenewLinkedFiles(board);
    if (!links.renewed.isEmpty())
        AppMessageBox(
            owner, u"リンク先のファイルが更新されています。表示を更新します。\n\n%1"_s.arg(links.renewed.join(u'\n')));
    // Joined into the same list, so that one question covers both sorts of missing files.
    if (clicked)
        links.missing += links.missingAtClick;
    // With nothing missing the left side is already true and no question is shown. Otherwise any
    // reply but Yes gives false.
    return links.missing.isEmpty() || AskYesNo(owner, u"リンク先のファイルが見つかりません。\n%1\n\n%2"_s.arg(
                                                          links.missing.join(u'\n'), question)) == Reply::Yes;
}

void TellWhatStaysLinked(QWidget *owner, const QStringList &files)
{
    QStringList gone, others;
    for (const QString &file : files)
        (QFileInfo::exists(file) ? others : gone) += file;
    if (!gone.isEmpty())
        AppMessageBox(
            owner,
            u"リンク先のファイルが消えているため、埋め込み保存できません！\nリンクとして保存します。\n[%1]"_s.arg(
                gone.join(u"]\n["_s)),
            QMessageBox::Warning);
    if (!others.isEmpty())
        AppMessageBox(owner,
                      u"次のファイルは埋め込めないため、リンクのまま保存しました。\n"
                      u"ほかのパソコンで使うときは、一緒に渡してください。\n\n"_s +
                          others.join(u'\n'),
                      QMessageBox::Warning);
}

bool AskToShowOthers(QWidget *owner, const CMultiDoc &board, QStringList &known)
{
    // Gives the files not yet in known and adds them there at once. The list belongs to the
    // caller, so a later call with the same list leaves them out, whatever the user replied.
    const auto takeNew = [&](bool opened) {
        QStringList files = FindHiddenFromOthers(board, opened);
        files.removeIf([&](const QString &file) { return known.contains(file); });
        known += files;
        return files;
    };
    // Runs before the question below: what is told here is then known, and is not offered for
    // embedding as well.
    TellWhatStaysLinked(owner, takeNew(true));
    const QStringList fresh = takeNew(false);
    return !fresh.isEmpty() &&
           AskYesNo(owner, u"次のファイルは、ほかの人には読む権限がありません。\n"
                           u"このボードを開いても表示されません。\n\n%1\n\n"
                           u"ボードに埋め込んで保存しますか？"_s.arg(fresh.join(u'\n'))) == Reply::Yes;
}

Reply AskForMediaInFile(QWidget *owner, const CMultiDoc &board)
{
    const QStringList media = GetLinkedMedia(board);
    return media.isEmpty()
               ? Reply::No
               : AskYesNoCancel(owner, u"リンクされているビデオやサウンドは、ほかのパソコンでは再生できません。\n%1\n\n"
                                       u"リンクしているファイルをすべてスライドに埋め込んで保存しますか？"_s.arg(
                                           media.join(u'\n')));
}
