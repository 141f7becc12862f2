/*
 * Turns a plan's table of outlets into arrows, texts and curves on the page of the plan. A first
 * pass over the points reads each outlet, adds its arrow and text, and remembers it in a list; a
 * second pass, if wanted, looks up the parts that each outlet names and joins them with curves.
 * The import asks its questions first and opens a transaction only when there is something to
 * place, so that leaving a question changes nothing.
 */
#include "editor/equipment/placing/WindFlow.h"

#include "common/Messages.h"
#include "editor/document/MultiDoc.h"
#include "editor/document/ProfileInfo.h"
#include "editor/drawobj/DrawPoly.h"
#include "editor/drawobj/DrawRect.h"
#include "editor/drawobj/Transaction.h"
#include "editor/equipment/placing/PlanLayouts.h"
#include "editor/text/DrawEdit.h"
#include "editor/view/DrawView.h"

#include <QInputDialog>
#include <QRegularExpression>
#include <QtMath>

using namespace Qt::StringLiterals;

namespace {

struct Outlet
{
    QString part;  // its number in the table
    int direction; // eighths of a turn, counter-clockwise from the right
    QSize size;    // of its arrow, 0.1 mm
    QPointF at;
    QStringList ends; // parts into which it blows

    QPointF Way() const
    {
        // On the page y grows downwards, hence the minus: direction 2 is 90 degrees and gives (0,
        // -1), which is up.
        const double angle = qDegreesToRadians(direction * 45.0);
        return {std::cos(angle), -std::sin(angle)};
    }
    QPointF Tip() const { return at + Way() * size.width() / 2; }
    QPointF Tail() const { return at - Way() * size.width() / 2; }
};

WindArrowSize sizeOf(const CImageGuideInfo &info)
{
    if (info.GetIntValue(u"スタイル") == 1)
        return WindArrowSize::Void;
    const int size = info.GetIntValue(u"サイズ");
    return size == 0   ? WindArrowSize::Largest
           : size == 1 ? WindArrowSize::Large
           : size == 3 ? WindArrowSize::Small
                       : WindArrowSize::Medium;
}

// From the tip of one arrow to the tail of another, leaving and arriving along them.
QList<QPointF> route(const Outlet &from, const Outlet &to)
{
    const QPointF start = from.Tip(), end = to.Tail();
    const int turn = std::abs(from.direction - to.direction) % 8;
    const double distance = std::hypot(end.x() - start.x(), end.y() - start.y());
    if (turn == 4) { // back again
        // The curve has to swing round. Both middle points lie equally far out along the first
        // arrow: if it blows to the right from (0, 0) with a width of 100 and the end is at (30,
        // 50), beyond is (100, 0), along is 70 and the other point is (100, 50).
        const QPointF beyond = start + from.Way() * from.size.width();
        const QPointF way = from.Way();
        const double along = QPointF::dotProduct(beyond - end, way);
        return {start, beyond, end + way * along, end};
    }
    // The middle points lie on the lines of the arrows, which makes the curve leave and arrive
    // along them. For equal directions and a distance of 800 each is 300 away from its end. In a
    // turn the first one keeps at least half an arrow's width, even if the ends nearly touch.
    const double out = turn == 0 ? distance * 0.375 : std::max(distance / 2, from.size.width() / 2.0);
    const double in = turn == 0 ? distance * 0.375 : distance / 2;
    return {start, start + from.Way() * out, end - to.Way() * in, end};
}

std::unique_ptr<CDrawObj> flowLine(CDrawDoc &page, const QList<QPointF> &points, const ObjectStyle &style)
{
    QPainterPath path(points.first());
    path.cubicTo(points[1], points[2], points[3]);
    auto line = std::make_unique<CDrawPoly>(Rect(), &page, ObjectKind::Bezier);
    line->SetPath(CPathDiagram::FromPainterPath(path));
    ObjectStyle look = style;
    // The style is meant for a line; a filled curve would show the area between its ends.
    look.fillOn = false;
    look.fillKind = FillKind::None;
    line->SetStyle(look);
    return line;
}

} // namespace

CDrawObjList PlaceWindArrows(CDrawImage &plan, const CPointDataList &outlets, bool withFlowLines)
{
    CDrawDoc &page = *plan.GetDocument();
    const CProfileInfo &options = page.GetBoard()->DefaultAttributes();
    static const QRegularExpression separators(u"[:\"]"_s);
    CDrawObjList made;
    std::vector<Outlet> all;
    for (const CPointData &point : outlets) {
        const CImageGuideInfo &info = point.product;
        const WindArrowSize kind = sizeOf(info);
        const WindArrowDefaults &look = options.windArrows[kind];
        const QSize size(look.width * 10, look.height * 10);
        const Outlet outlet{.part = info.GetValue(ProductKey::PartId),
                            .direction = std::clamp(info.GetIntValue(u"方向"), 0, 7),
                            .size = size,
                            .at = point.at,
                            .ends = info.GetValue(u"終点").split(separators, Qt::SkipEmptyParts)};
        all.push_back(outlet);

        const bool open = kind == WindArrowSize::Void; // blows upwards through an open ceiling
        const Rect place(point.at - QPoint(size.width() / 2, size.height() / 2), size);
        auto arrow = std::make_unique<CDrawRect>(place, &page, open ? ObjectKind::ImageCallout2 : ObjectKind::Arrow);
        ObjectStyle style = look.style;
        style.gradation.color1 = look.color1;
        style.gradation.color2 = info.GetIntValue(u"カラー") > 0 ? 0x007F00 : 0xFF7F7F;
        arrow->SetStyle(style);
        // Directions count counter-clockwise in eighths, this angle the other way in degrees:
        // direction 1 becomes 315. The last % 360 turns the 360 of direction 0 into 0.
        arrow->SetAngle(open ? 270 : (360 - outlet.direction * 45) % 360);
        arrow->SetLock(true);
        made.append(page.Add(std::move(arrow)));

        if (const QString volume = info.GetValue(u"風量"); !volume.isEmpty()) {
            // The text starts without any extent at the lower left corner of the arrow's unturned
            // rectangle, so Layout comes last, when style and words are known.
            auto text = std::make_unique<CDrawEdit>(Rect(place.left, place.bottom, place.left, place.bottom), &page);
            text->InitDefaults(options);
            text->ApplyProfileStyle(options.airVolume, ObjectStyle(text->GetStyle()));
            text->SetText(volume);
            text->Layout();
            made.append(page.Add(std::move(text)));
        }
    }
    if (!withFlowLines)
        return made;
    // An end may name an outlet further down in the table, so this has to wait until the list is
    // complete. From here on it must not grow, as outlets are told apart by their addresses.
    for (const Outlet &from : all) {
        for (const QString &end : from.ends) {
            // The first outlet with that number is taken. A number that is not in the table, or
            // the outlet's own, gives no line.
            const auto to = std::ranges::find(all, end.trimmed(), &Outlet::part);
            if (to != all.end() && &*to != &from)
                made.append(page.AddHead(flowLine(page, route(from, *to), options.flowLine)));
        }
    }
    // AddHead has put the lines before the plan, so the plan has to go to the back again after the
    // last one.
    plan.SendToBack();
    return made;
}

void ImportWindFlow(CDrawView &view, CDrawImage &plan)
{
    const Reply withLines = AskYesNo(&view, u"自動で風の流れを表示しますか？"_s);
    if (withLines == Reply::Cancel)
        return;
    const QStringList names = GetLayoutNames(plan, kvc::LayoutKind::WindFlow);
    int index = 0;
    if (names.size() > 1) {
        bool chosen = false;
        const QString name = QInputDialog::getItem(&view, u"パターン選択"_s, u"パターン:"_s, names, 0, false, &chosen);
        if (!chosen)
            return;
        index = int(names.indexOf(name));
    }
    const CPointDataList outlets = ReadLayout(plan, kvc::LayoutKind::WindFlow, index);
    if (outlets.isEmpty())
        return;
    // Arrows, texts and lines belong to one transaction, which counts only once it is committed.
    Transaction change(view);
    PlaceWindArrows(plan, outlets, withLines == Reply::Yes);
    change.commit();
}
