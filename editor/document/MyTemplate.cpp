/*
 * Opens the design in a board of its own, appends copies of each template's normal pages and saves
 * the board under the new path, so the design's own pages stay in front. Names and derived content
 * are renewed once, after the last page is in.
 */
#include "editor/document/MyTemplate.h"

#include "editor/document/Derived.h"
#include "editor/document/MultiDoc.h"
#include "editor/document/OtherPaper.h"
#include "editor/show/SoundMng.h"

using namespace Qt::StringLiterals;

Result<QStringList> BuildMyTemplate(const QString &path, const QString &design, const QStringList &templates)
{
    CMultiDoc board; // its own: the user may have the design open
    if (const Result<OpenReport> opened = board.OnOpenDocument(design); !opened)
        return opened.error();
    const CDrawDoc *first = board.GetFirstShownPage() ? board.GetFirstShownPage() : board.GetPage(0);
    const BACKINFO paper = first ? first->GetBackInfo() : BACKINFO();
    QStringList unread;
    int added = 0;
    for (const QString &name : templates) {
        CMultiDoc source;
        if (!source.OnOpenDocument(name)) {
            unread += name;
            continue;
        }
        board.Sounds().TakeFrom(source.Sounds());
        // A negative index from FindNormalPage ends the loop at once.
        for (int i = source.FindNormalPage(0); i < source.GetPageCount() && i >= 0; ++i) {
            if (source.GetPage(i)->GetKind() != PageKind::Normal)
                continue;
            // Fits the page in memory before it is copied; the source is not saved.
            FitToPaper(*source.GetPage(i), paper);
            const std::shared_ptr<CDrawDoc> page = CMultiDoc::CopyPage(*source.GetPage(i));
            page->SetMaster(board.GetMasterPage(0));
            board.InsertPageObject(board.GetPageCount(), page);
            ++added;
        }
    }
    // Templates that open but hold no normal page end here too, before anything is written.
    if (added == 0)
        return Error(ErrorCode::NoSuchFile, u"テンプレートにページがありません。"_s);
    board.RenumberPageNames();
    RenewDerived(board);
    if (const Result<> saved = board.OnSaveDocument(path); !saved)
        return saved.error();
    return unread;
}
