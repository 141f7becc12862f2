#include "editor/equipment/placing/FrameSize.h"

#include "editor/document/MultiDoc.h"
#include "editor/document/ProfileInfo.h"
#include "editor/frames/Captions.h"
#include "editor/frames/ImageGroup.h"
#include "editor/frames/ProductFrames.h"
#include "editor/text/DrawEdit.h"
#include "platform/Each.h"

double GetFrameSize(const CImageGuideBox &frame)
{
    if (frame.IsGroup()) {
        double size = 0;
        for (const CDrawObj *member : static_cast<const CImageGroup &>(frame).GetVisibleMembers())
            if (IsEquipImageFrame(member))
                size = std::max(size, GetFrameSize(static_cast<const CImageGuideBox &>(*member)));
        return size;
    }
    const FrameDefaults &usual = OptionsOf(*frame.GetDocument()).equipmentFrame;
    const QSizeF size = frame.GetExactPlace().normalized().size() / (10 * GetFrameScale(*frame.GetDocument()));
    return std::max(size.width() / usual.width, size.height() / usual.height);
}

int GetGapBeside(const CImageGuideBox &frame)
{
    return int(std::max(50.0, 100 * std::pow(GetFrameSize(frame), 2)) * GetFrameScale(*frame.GetDocument()));
}

void FitCaptionType(CImageGuideBox &frame)
{
    const CDrawDoc &page = *frame.GetDocument();
    const CProfileInfo &options = OptionsOf(page);
    const double scale = GetFrameScale(page), least = 0.72, share = GetFrameSize(frame);
    bool changed = false;
    for (const CaptionKind &kind : CaptionKinds()) {
        const CaptionLine line = kind.line;
        if (line == CaptionLine::Name) // fits by itself
            continue;
        const int usual = qRound(options.equipmentCaptions[line].text.style.pointSize * scale);
        const int fitting = qRound(usual * std::clamp(share * 1.3, least, 1.0));
        CDrawEdit *caption = frame.GetCaption(line);
        const int now = caption ? caption->GetCommonSize().value_or(0) : 0;
        if (now == fitting || now < qRound(usual * least) || now > usual) // somebody chose it
            continue;
        caption->SetFontSize(fitting);
        changed = true;
    }
    if (changed)
        frame.LayoutCaptions(true);
}

// Captions shrink less than pictures: what lies below them gives way.
static void freeCaptions(const CDrawObjList &members)
{
    CDrawObjList below;
    std::ranges::copy_if(members, std::back_inserter(below), IsEquipImageFrame);
    const auto topOf = [](const CDrawObj *member) { return member->GetPositionRef().normalized().top; };
    std::ranges::stable_sort(below, {}, topOf);
    while (!below.isEmpty()) {
        const auto *frame = static_cast<const CImageGuideBox *>(below.takeFirst());
        const Rect picture = frame->GetPositionRef().normalized(), whole = frame->GetRectWithCaptions();
        int down = 0;
        for (const CDrawObj *other : std::as_const(below))
            if (topOf(other) >= picture.bottom && other->GetPositionRef().normalized().intersects(whole))
                down = std::max(down, whole.bottom + 10 - topOf(other));
        for (CDrawObj *other : std::as_const(below))
            if (down > 0 && topOf(other) >= picture.bottom)
                other->Offset(0, down);
    }
}

QSize GetUsualFrameSize(const CDrawDoc &page, double size)
{
    const FrameDefaults &usual = OptionsOf(page).equipmentFrame;
    return (QSizeF(usual.width, usual.height) * 10 * GetFrameScale(page) * size).toSize();
}

void PutPictures(CImageGuideBox &frame, const QList<QRectF> &places)
{
    const CDrawObjList pictures = frame.GetPictures();
    for (qsizetype i = 0; i < pictures.size(); ++i) {
        pictures[i]->MoveExactly(places[i]);
        if (IsEquipImageFrame(pictures[i]))
            FitCaptionType(static_cast<CImageGuideBox &>(*pictures[i]));
    }
    if (!frame.IsGroup())
        return;
    CDrawPart::FitNames(pictures);
    freeCaptions(pictures);
    static_cast<CImageGroup &>(frame).FitToMembers();
}

void ResizeFrame(CImageGuideBox &frame, double size)
{
    const double before = std::max(GetFrameSize(frame), 0.01);
    const QPoint corner = frame.GetPositionRef().normalized().topLeft();
    PutPictures(frame, Each<QList<QRectF>>(frame.GetPictures(), [&](const CDrawObj *picture) {
                    const QPoint way = picture->GetPositionRef().normalized().topLeft() - corner;
                    return QRectF(corner + way * size / before,
                                  picture->GetExactPlace().normalized().size() * (size / before));
                }));
}

void LayOutInRows(const CDrawObjList &frames, int paper, int gap, int inRow)
{
    int pictures = 0;
    for (const CDrawObj *frame : frames)
        pictures += frame->GetPositionRef().normalized().width();
    // Beside a plan there is rather room for one row of smaller pictures than for two.
    const int widest = paper - 4 * gap;
    const double oneRow = double(widest - gap * frames.size()) / std::max(pictures, 1);
    const double size = oneRow < 0.4 || inRow > 0 ? 1 : std::min(oneRow, 1.0);
    for (CDrawObj *object : frames) {
        const QRectF picture = object->GetExactPlace().normalized();
        object->MoveExactly({picture.topLeft(), picture.size() * size});
        FitCaptionType(static_cast<CImageGuideBox &>(*object));
    }
    CDrawPart::FitNames(frames);
    int left = 0, top = 0, bottom = 0, count = 0;
    for (CDrawObj *object : frames) {
        auto *frame = static_cast<CImageGuideBox *>(object);
        const QSize picture = frame->GetPositionRef().normalized().size();
        if (left > 0 && (left + picture.width() > widest || (inRow > 0 && count % inRow == 0))) {
            left = 0;
            top = bottom + gap;
        }
        frame->MoveTo(Rect(QPoint(left, top), picture));
        left += picture.width() + gap;
        bottom = std::max(bottom, frame->GetRectWithCaptions().bottom);
        ++count;
    }
}

void BringTogether(CImageGuideBox &frame)
{
    auto *set = dynamic_cast<CImageGroup *>(&frame);
    if (!set || set->StandsTogether())
        return;
    CDrawObjList products = set->GetVisibleMembers();
    products.removeIf([](const CDrawObj *member) { return !IsEquipImageFrame(member); });
    LayOutInRows(products, set->GetDocument()->GetExtent().width(), set->GetGap());
    set->FitToMembers();
}
