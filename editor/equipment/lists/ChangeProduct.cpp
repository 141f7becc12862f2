/*
 * Swaps the product of a selected frame, and on request of the equal frames on the board, for a
 * related one from its album. ChangeProductImage gathers the frames first, because the picker has
 * to know how many others there are, then changes them within one transaction. Any failure leaves
 * before the commit, so either all the frames change or none does.
 */
#include "editor/equipment/lists/ChangeProduct.h"

#include "editor/document/MultiDoc.h"
#include "editor/drawobj/DrawObjList.h"
#include "editor/drawobj/Transaction.h"
#include "editor/frames/ImageGuideBox.h"
#include "editor/frames/ProductFrames.h"
#include "editor/frames/ProductText.h"
#include "editor/view/DrawView.h"
#include "pickers/RelatedItemPicker.h"
#include "platform/DropInfo.h"

using namespace Qt::StringLiterals;

namespace {

CImageGuideBox *chosenFrame(const CDrawView &view)
{
    auto *frame = SelectedAs<CImageGuideBox>(view);
    return frame && IsImageFrame(frame) && !frame->IsMarkOnlyFrame() ? frame : nullptr;
}

// Those of all pages that show the product of a frame, the frame itself first.
QList<CImageGuideBox *> framesLike(CMultiDoc &board, CImageGuideBox &frame)
{
    // Taken once before anything changes; comparing identities after the first swap would no
    // longer find the others.
    const QStringList wanted = IdentityOf(frame);
    QList<CImageGuideBox *> frames{&frame};
    for (CDrawObj *object : board.CollectProductObjects())
        if (auto *other = dynamic_cast<CImageGuideBox *>(object);
            other && other != &frame && other->IsEditable() && IdentityOf(*other) == wanted)
            frames += other;
    return frames;
}

// The whole product: what the new one does not know is not that of the old one. Room, quantity and place in a set stay.
bool change(CImageGuideBox &frame, const CDropInfo &product, const QString &record, CDrawView &view)
{
    // Room and old data are read before AcceptDrop, which may overwrite them with those of the new
    // product.
    const QString room = frame.GetRoomName();
    const CImageGuideInfo before = frame.GetGuideInfo();
    if (!frame.AcceptDrop(product, &view))
        return false;
    // Starts empty rather than from the old data, so no value of the old product lingers.
    CImageGuideInfo info;
    info.SetFromDropItem(product);
    info.SetValue(ProductKey::Quantity, before.GetValue(ProductKey::Quantity));
    if (before.GetValue(ProductKey::Role) == ProductRole::Base && info.GetValue(ProductKey::Role).isEmpty())
        info.SetValue(ProductKey::Role, ProductRole::Base.toString()); // its set would fall apart
    frame.SetRoomName(room);
    frame.SetProduct(info);
    frame.SetAlbumItemText(record);
    frame.UpdateEquipTexts(&view);
    frame.SetDocModified();
    return true;
}

} // namespace

bool CanChangeProduct(const CDrawView &view)
{
    const CImageGuideBox *frame = chosenFrame(view);
    return frame && !CDropInfo(frame->GetAlbumItemText()).GetValue(u"アルバムパス"_s).isEmpty();
}

void ChangeProductImage(CDrawView &view)
{
    CImageGuideBox *frame = chosenFrame(view);
    if (!frame)
        return;
    const QList<CImageGuideBox *> frames = framesLike(view.GetBoard(), *frame);
    // The frame itself is in the list, so three equal frames are offered as two others.
    ChangeRelParam param{
        .parentWindow = &view, .sourceItemText = frame->GetAlbumItemText(), .otherFrames = int(frames.size()) - 1};
    if (!kvChangeRel_Execute(param))
        return;
    // Equal frames may lie on other pages, which a step limited to this page would not cover.
    Transaction step(view, param.changeOthers ? UndoScope::Board : UndoScope::Page);
    const std::vector<CDropInfo> products = SplitDropRecords(param.resultItemText);
    // The chosen frame stands first, so first(1) is just that one.
    for (CImageGuideBox *each : param.changeOthers ? frames : frames.first(1)) {
        if (products.empty() || !change(*each, products.front(), param.resultItemText, view))
            return; // told; all is as it was
    }
    step.commit();
}
