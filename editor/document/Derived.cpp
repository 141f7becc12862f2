#include "editor/document/Derived.h"

#include "editor/document/MultiDoc.h"
#include "editor/drawobj/Connections.h"
#include "editor/drawobj/DrawObjList.h"
#include "editor/frames/ImageGuideBox.h"
#include "editor/text/DrawEdit.h"
#include "editor/text/PartsTables.h"

QList<CImageGuideBox *> RenewCaptions(const CMultiDoc &board)
{
    QList<CImageGuideBox *> larger;
    for (const CDrawDoc *page : board.GetPages())
        for (CDrawObj *object : CDrawObjList(page->GetObjects())) {
            auto *frame = dynamic_cast<CImageGuideBox *>(object);
            if (frame)
                frame->FollowBoard();
            if (auto *part = dynamic_cast<CDrawPart *>(object); part && part->SettleCaptions() && frame)
                larger += frame;
        }
    return larger;
}

void RenewDerived(CMultiDoc &board)
{
    for (CDrawDoc *page : board.GetPages())
        FollowObjects(*page);
    RenewCaptions(board);
    // Sums may stand on other pages than their products, which are printed and exported without being looked at.
    CTotalTable::RemoveStrayParts(board);
    for (int i = 0; i < board.GetPageCount(); ++i) // a list that grows adds pages
        RenewFields(*board.GetPage(i));
}
