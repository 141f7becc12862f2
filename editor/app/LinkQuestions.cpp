#include "editor/app/LinkQuestions.h"

#include "common/Messages.h"
#include "editor/document/LinkedFiles.h"

using namespace Qt::StringLiterals;

bool GoOnWithLinks(QWidget *owner, const CMultiDoc &board, const QString &question)
{
    const LinkedFilesState links = RenewLinkedFiles(board);
    if (!links.renewed.isEmpty())
        AppMessageBox(owner,
                      u"リンク画像 [%1] が更新されています。表示を更新します。"_s.arg(links.renewed.join(u"]\n["_s)));
    return links.missing.isEmpty() || AskYesNo(owner, u"リンク先のファイルが見つかりません。\n%1\n\n%2"_s.arg(
                                                          links.missing.join(u'\n'), question));
}

bool WantsMediaInFile(QWidget *owner, const CMultiDoc &board)
{
    const QStringList media = GetLinkedMedia(board);
    return !media.isEmpty() &&
           AskYesNo(owner,
                    u"リンクされているビデオやサウンドは、ほかのパソコンでは再生できません。\n%1\n\n"
                    u"リンクしているファイルをすべてスライドに埋め込んで保存しますか？"_s.arg(media.join(u'\n')));
}
