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
    auto *frame = dynamic_cast<CImageGuideBox *>(view.GetSingleSelection());
    return frame && IsImageFrame(frame) && !IsEquipMarkOnlyFrame(frame) && frame->IsEditable() ? frame : nullptr;
}

// Those of all pages that show the product of a frame, the frame itself first.
QList<CImageGuideBox *> framesLike(CMultiDoc &board, CImageGuideBox &frame)
{
    const ProductRow wanted = GetProductRow(frame);
    QList<CImageGuideBox *> frames{&frame};
    for (CDrawObj *object : board.CollectProductObjects()) {
        auto *other = dynamic_cast<CImageGuideBox *>(object);
        if (!other || other == &frame || !other->IsEditable())
            continue;
        const ProductRow row = GetProductRow(*other);
        const bool same = !wanted.partNumber.isEmpty() || (!wanted.name.isEmpty() && row.name == wanted.name);
        if (same && row.partNumber == wanted.partNumber && row.maker == wanted.maker)
            frames += other;
    }
    return frames;
}

bool change(CImageGuideBox &frame, const CDropInfo &product, const QString &record, CDrawView &view)
{
    const QString room = frame.GetRoomName();
    const QString quantity = frame.GetGuideInfo().GetValue(ProductKey::Quantity);
    const bool isBase = frame.GetGuideInfo().GetValue(ProductKey::Role) == ProductRole::Base;
    if (!frame.AcceptDrop(product, &view))
        return false;
    frame.SetAlbumItemText(record);
    frame.SetRoomName(room);
    CImageGuideInfo info = frame.GetGuideInfo();
    info.SetValue(ProductKey::Quantity, quantity);           // another colour, but as many
    if (isBase && info.GetValue(ProductKey::Role).isEmpty()) // its set would fall apart
        info.SetValue(ProductKey::Role, ProductRole::Base.toString());
    frame.SetGuideInfo(info);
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
    ChangeRelParam param{
        .parentWindow = &view, .sourceItemText = frame->GetAlbumItemText(), .otherFrames = int(frames.size()) - 1};
    if (!kvChangeRel_Execute(param))
        return;
    Transaction step(view, param.changeOthers ? UndoScope::Board : UndoScope::Page);
    const std::vector<CDropInfo> products = SplitDropRecords(param.resultItemText);
    for (CImageGuideBox *each : param.changeOthers ? frames : frames.first(1)) {
        if (products.empty() || !change(*each, products.front(), param.resultItemText, view))
            return; // told; all is as it was
    }
    step.commit();
}
