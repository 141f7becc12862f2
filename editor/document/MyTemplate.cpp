#include "editor/document/MyTemplate.h"

#include "editor/document/MultiDoc.h"
#include "editor/drawobj/DrawObjList.h"
#include "editor/show/SoundMng.h"

using namespace Qt::StringLiterals;

namespace {

// The pages to which they lead stay behind.
void RemovePageLinks(const CDrawDoc &page)
{
    for (CDrawObj *object : page.GetObjects())
        if (object->HasHyperLinks() && object->GetHyperLink()->GetKind() == CHyperLink::Page &&
            object->GetHyperLink()->GetPageNo() < PageTarget::Next)
            object->RemoveHyperLinks();
}

} // namespace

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
        for (int i = source.FindNormalPage(0); i < source.GetPageCount() && i >= 0; ++i) {
            if (source.GetPage(i)->GetKind() != PageKind::Normal)
                continue;
            const std::shared_ptr<CDrawDoc> page = CMultiDoc::CopyPage(*source.GetPage(i));
            page->SetBackInfo(paper, true);
            PageSettings settings = page->Settings();
            settings.masterPage = board.GetMasterPageCount() > 0 ? 0 : -1;
            page->SetSettings(settings);
            RemovePageLinks(*page);
            board.InsertPageObject(board.GetPageCount(), page);
            ++added;
        }
    }
    if (added == 0)
        return Error(ErrorCode::NoSuchFile, u"テンプレートにページがありません。"_s);
    board.RenumberPageNames();
    if (const Result<> saved = board.OnSaveDocument(path); !saved)
        return saved.error();
    return unread;
}
