/*
 * Copies the pages of a design that are not normal ones into a board, fits them to the board's
 * paper, removes the pages they replace and gives the remaining pages their new masters.
 */
#include "editor/document/TemplateDesign.h"

#include "editor/document/MultiDoc.h"
#include "editor/document/OtherPaper.h"
#include "editor/show/SoundMng.h"

void TakeTemplateDesign(CMultiDoc &board, const CMultiDoc &design)
{
    board.Sounds().TakeFrom(design.Sounds());
    const BACKINFO paper = board.GetTemplateBackInfo();
    const bool masters = design.GetMasterPageCount() > 0, covers = design.GetCoverPageCount() > 0;
    QList<CDrawDoc *> old;
    QList<std::pair<CDrawDoc *, int>> staying; // with the places of their master pages, where the new ones will be
    for (CDrawDoc *page : board.GetPages()) {
        // With masters but no covers in the design, the board's covers stay and are given new
        // masters like its normal pages.
        if ((masters && page->IsMasterPage()) || (covers && page->IsCoverPage()))
            old += page;
        else if (masters)
            staying += {page, board.GetPageIndex(board.GetAppliedMasterPage(page))};
    }
    for (int i = 0; i < design.GetPageCount(); ++i) {
        if (design.GetPage(i)->GetKind() == PageKind::Normal)
            continue;
        const std::shared_ptr<CDrawDoc> page = CMultiDoc::CopyPage(*design.GetPage(i));
        board.InsertPageObject(board.GetPageCount(), page);
        FitToPaper(*page, paper);
    }
    for (CDrawDoc *page : old)
        board.DeletePage(page);
    // Comes last: the places count only once the old masters are gone and the new ones have moved
    // up.
    for (const auto &[page, place] : staying)
        page->SetMaster(board.GetMasterPage(place));
}
