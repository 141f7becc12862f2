#include "editor/document/TemplateDesign.h"

#include "editor/document/MultiDoc.h"
#include "editor/drawobj/DrawObjList.h"
#include "editor/show/SoundMng.h"

namespace {

std::shared_ptr<CDrawDoc> copyFor(const CDrawDoc &page, const BACKINFO &paper)
{
    std::shared_ptr<CDrawDoc> copy = CMultiDoc::CopyPage(page);
    copy->SetBackInfo(paper, true);
    return copy;
}

} // namespace

void TakeTemplateDesign(CMultiDoc &board, const CMultiDoc &design)
{
    board.Sounds().TakeFrom(design.Sounds());
    const BACKINFO paper = board.GetTemplateBackInfo();
    QHash<const CDrawDoc *, int> masterOf; // by number, which holds for the new master pages too
    for (int i = 0; i < board.GetPageCount(); ++i)
        masterOf[board.GetPage(i)] = board.GetPage(i)->Settings().masterPage;
    for (const PageKind kind : {PageKind::Cover, PageKind::Master}) {
        QList<CDrawDoc *> old, fresh;
        for (int i = 0; i < board.GetPageCount(); ++i) {
            if (board.GetPage(i)->GetKind() == kind)
                old += board.GetPage(i);
        }
        for (int i = 0; i < design.GetPageCount(); ++i) {
            const CDrawDoc &page = *design.GetPage(i);
            if (page.GetKind() != kind)
                continue;
            const int master = page.Settings().masterPage;
            fresh += board.InsertPageObject(board.GetPageCount(), copyFor(page, paper));
            masterOf[fresh.last()] = master;
        }
        if (fresh.isEmpty())
            continue;
        for (CDrawDoc *page : old)
            board.DeletePage(page);
    }
    for (int i = 0; i < board.GetPageCount(); ++i) {
        CDrawDoc *page = board.GetPage(i);
        if (page->IsMasterPage())
            continue;
        PageSettings settings = page->Settings();
        settings.masterPage = masterOf.value(page, -1);
        if (settings.masterPage >= board.GetMasterPageCount())
            settings.masterPage = -1;
        page->SetSettings(settings);
    }
}
