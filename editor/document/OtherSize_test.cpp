/*
 * Checks that objects keep their look when a group around them is resized and when their page gets
 * another paper. Each kind of object is made anew, filled with text and outlined, then drawn
 * before and after the change. Since pictureOf brings the area to the same picture width whatever
 * its size on the page, the two pictures can be compared pixel by pixel, and difference gives the
 * deviation as a share of the ink. The limits leave room for rounding and for line widths that do
 * not shrink exactly.
 */
#include "editor/document/BoardFixture.h"
#include "editor/document/EveryObjectFixture.h"
#include "editor/document/OtherPaper.h"
#include "editor/document/PageRenderer.h"
#include "editor/document/ProfileInfo.h"
#include "editor/frames/ImageGroup.h"
#include "editor/text/DrawGlyph.h"
#include "editor/text/LineCallouts.h"
#include "editor/text/PartsTables.h"

#include <QInputMethodEvent>
#include <QPainter>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

// An area of a page in the same size, however large it is there.
QImage pictureOf(const CDrawDoc &page, const Rect &area)
{
    // The height follows the proportions of the area, and the finished picture is reduced to 128
    // pixels across. The reduction blurs shifts of a pixel or so, which would otherwise count as
    // large differences along thin lines.
    QImage image(640, 640 * area.height() / area.width(), QImage::Format_Grayscale8);
    image.fill(Qt::white);
    QPainter painter(&image);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.scale(double(image.width()) / area.width(), double(image.height()) / area.height());
    painter.translate(-area.topLeft());
    PageOptions options;
    options.purpose = DrawContext::Purpose::Export;
    paintPage(painter, page, options);
    painter.end();
    return image.scaledToWidth(image.width() / 5, Qt::SmoothTransformation);
}

// As a part of all that is drawn.
double difference(const QImage &a, const QImage &b)
{
    // Ink is measured in the first picture alone and starts at 1, so that a blank one does not
    // divide by zero. If everything drawn vanishes from the second picture, the result is close to
    // 1.
    double sum = 0, ink = 1;
    for (int y = 0; y < std::min(a.height(), b.height()); ++y)
        for (int x = 0; x < a.width(); ++x) {
            // Rounded proportions can make one picture a row higher, therefore the loop stops at
            // the lower one.
            sum += std::abs(a.constScanLine(y)[x] - b.constScanLine(y)[x]);
            ink += 255 - a.constScanLine(y)[x];
        }
    return sum / ink;
}

using Makers = std::vector<std::pair<std::string, std::function<std::unique_ptr<CDrawObj>(CDrawDoc *)>>>;

Makers allKinds()
{
    static constexpr Rect place(300, 300, 900, 700);
    Makers makers;
    for (const QByteArray &name : EveryObject::Classes())
        if (name != "CMMediaObj" && name != "CMovieObj") // without a film they are a hairline
            makers.emplace_back(name.toStdString(), [name](CDrawDoc *) { return EveryObject::Make(name, place, 1); });
    for (const ObjectKind kind : {ObjectKind::RoundRect, ObjectKind::Callout, ObjectKind::Arrow, ObjectKind::Ellipse})
        makers.emplace_back("shape " + std::to_string(int(kind)),
                            [kind](CDrawDoc *page) { return std::make_unique<CDrawRect>(place, page, kind); });
    for (int kind = int(CalloutKind::Rounded); kind <= int(CalloutKind::Ellipse); ++kind)
        makers.emplace_back("callout " + std::to_string(kind), [kind](CDrawDoc *page) {
            // A callout starts from its top left corner and gets its size as if the user had
            // dragged the opposite corner there.
            auto callout = MakeCallout(CalloutKind(kind), place.topLeft(), page);
            callout->TrackHandle(Handle::BottomRight, place.bottomRight(), nullptr);
            callout->OnPlaced(nullptr, place.bottomRight());
            return callout;
        });
    makers.emplace_back("list", [](CDrawDoc *page) { return std::make_unique<CListTable>(place, page); });
    makers.emplace_back("sums", [](CDrawDoc *page) {
        auto table = std::make_unique<CTotalTable>(place, page);
        table->FollowProducts();
        return table;
    });
    return makers;
}

CDrawObj *addFilled(CDrawDoc &page, std::unique_ptr<CDrawObj> made)
{
    // The page takes ownership here, so from now on the object is reached through the pointer that
    // Add returns.
    made->SetTagText({});
    CDrawObj *object = page.Add(std::move(made));
    object->SetId(page.NewObjectId());
    if (object->TakesTyping()) {
        // Committing text as an input method does takes the same way as typing, and ending the
        // edit leaves no object in editing state when it is drawn.
        QInputMethodEvent typed;
        typed.setCommitString(u"リビングのあかりは温かい"_s);
        object->OnEditEvent(typed, nullptr);
        object->EndEdit(nullptr);
    } else if (auto *art = dynamic_cast<CDrawGlyph *>(object)) {
        art->SetText(u"春の光"_s);
    }
    object->SetLineOn(true);
    object->SetLineWidth(4);
    return object;
}

CImageGroup *groupWithSpace(CDrawDoc &page, CDrawObj *object, const Rect &around, double margin)
{
    // This rectangle has neither line nor fill. It only makes the group larger than the object, so
    // that a shift of the object within the group shows up in the picture.
    auto *space = AddTo<CDrawRect>(page, around);
    space->SetId(page.NewObjectId());
    space->SetLineOn(false);
    space->SetFillOn(false);
    CProfileInfo defaults;
    defaults.groupFrame.margin = margin;
    return GroupObjects(page, {object, space}, defaults);
}

} // namespace

TEST(AnyObject, LooksTheSameInAnotherSizeAndWhenItComesBack)
{
    const auto type = [](CImageGroup &group, QSize size) { group.ResizeTo(size); };
    const auto drag = [](CImageGroup &group, QSize size) { // nearly to nothing, and back
        const QPoint corner = group.GetPositionRef().topLeft();
        group.BeginTrack(Handle::BottomRight);
        for (const double way : {0.5, 0.01, 0.1, 1.0})
            group.TrackHandle(Handle::BottomRight, corner + QPoint(size.width(), size.height()) * way, nullptr);
        group.TrackFinished(Handle::BottomRight);
    };
    using Resize = std::function<void(CImageGroup &, QSize)>;
    for (const auto &[way, resize] : {std::pair<const char *, Resize>("typed", type), {"dragged", drag}})
        for (const auto &[kind, make] : allKinds()) {
            SCOPED_TRACE(kind + ", " + way);
            CDrawDoc page;
            page.SetPaper({400, 300}, 1);
            CDrawObj *inner = groupWithSpace(page, addFilled(page, make(&page)), {300, 300, 1500, 900}, 5);
            // The typed run also turns the inner group by 30 degrees, so the outer group has to
            // resize something that lies askew.
            inner->SetAngle(way == std::string("typed") ? 30 : 0);
            CImageGroup *group = groupWithSpace(page, inner, {100, 100, 2500, 1300}, 0);
            const QSize size = group->GetPositionRef().size();
            const QImage before = pictureOf(page, group->GetPositionRef());
            const auto changed = [&] { return difference(before, pictureOf(page, group->GetPositionRef())); };
            for (const double factor : {0.5, 0.25}) {
                // Both factors refer to the first size, not to the one before: the group goes to a
                // half and then to a quarter of it.
                resize(*group, size * factor);
                EXPECT_LT(changed(), 0.35) << factor;
            }
            // Halving only the height distorts the members. Back at the first size the stricter
            // limit applies, since nothing of the distortion may stay behind.
            resize(*group, {size.width(), size.height() / 2});
            resize(*group, size);
            EXPECT_LT(changed(), 0.1);
        }
}

TEST(AnyObject, LooksTheSameOnOtherPaper)
{
    for (const auto &[kind, make] : allKinds()) {
        SCOPED_TRACE(kind);
        CDrawDoc page;
        page.SetPaper({400, 300}, 1);
        if (addFilled(page, make(&page))->IsGroup())
            continue; // without members
        const QImage before = pictureOf(page, Rect({}, page.GetExtent()));
        // Each step starts from the paper of the step before: 400 goes to 200, then to 100, and
        // the last step enlarges fourfold back to 400. Losses on the way down would show there.
        for (const double factor : {0.5, 0.25, 1.0}) {
            BACKINFO back = page.GetBackInfo();
            back.paper = QSize(400, 300) * factor;
            FitToPaper(page, back);
            EXPECT_LT(difference(before, pictureOf(page, Rect({}, page.GetExtent()))), 0.35) << factor;
        }
    }
}
