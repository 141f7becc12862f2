/*
 * Runs one placement from its start to the change in the document. A Begin method resets the state
 * through Start, fills a new panel and shows it; then clicks or a dragged figure give open points,
 * which Fix turns into fixed marks with a look of their own. The document stays untouched until
 * Finish, which ends the placement and then makes all changes in one transaction. Plan and frame
 * are kept as ids and looked up again, because they may go while the panel is open. Panel and
 * painting are brought up to date from the same state after each step.
 */
#include "editor/equipment/placing/PlacingTool.h"

#include "common/Look.h"
#include "common/Messages.h"
#include "editor/document/MultiDoc.h"
#include "editor/document/ProfileInfo.h"
#include "editor/drawobj/DrawContext.h"
#include "editor/drawobj/Transaction.h"
#include "editor/equipment/lists/EquipRoomDlg.h"
#include "editor/equipment/placing/EquipSets.h"
#include "editor/equipment/placing/FramesAroundPlan.h"
#include "editor/equipment/placing/ProductMarks.h"
#include "editor/equipment/placing/ProductPlacement.h"
#include "editor/frames/ProductFrames.h"
#include "editor/frames/ProductText.h"
#include "editor/view/DrawView.h"
#include "editor/view/InsertObjects.h"
#include "imaging/FileThumbnail.h"
#include "platform/Text.h"

#include <QPainter>

using namespace Qt::StringLiterals;

namespace {

// Level with another point or below it, whichever is nearer.
QPoint alignedTo(QPoint other, QPoint at)
{
    // From (100, 100), a point at (180, 130) is 80 across and 30 down, so it becomes (180, 100);
    // one at (120, 190) becomes (100, 190). Equal distances count as level.
    const bool isFlat = std::abs(at.x() - other.x()) >= std::abs(at.y() - other.y());
    return isFlat ? QPoint(at.x(), other.y()) : QPoint(other.x(), at.y());
}

// The sums are made of the marks: who signs them has to know when the album said more.
QString tellMissingPieces(const std::vector<CDropInfo> &products, const QList<int> &placed)
{
    // A product is listed only if its count reached mostMarks and more were ordered; fewer pieces
    // below that limit are not reported. An index beyond the end of placed reads as 0.
    QStringList missing;
    for (size_t i = 0; i < products.size(); ++i)
        if (const int wanted = PiecesOf(products[i].GetValue(u"数量"_s)), now = placed.value(qsizetype(i));
            now >= mostMarks && now < wanted)
            missing += u"%1: %2個のうち%3個"_s.arg(products[i].GetValue(u"品番"_s), FormatIntWithCommas(wanted),
                                                   QString::number(now));
    if (missing.isEmpty())
        return {};
    // The list is put in last, so that a %1 inside a part number is not taken for a place to fill.
    return u"図面に一度に配置できるのは、%1個までです。配置した分だけが合計に入ります。\n\n%2\n\n"
           u"図面の外にドロップすると、すべての数量で配置できます。"_s.arg(mostMarks)
               .arg(missing.join(u'\n'));
}

struct Outcome
{
    CDrawObj *made = nullptr;
    QString fault = {}, missing = {}; // what the user is told
    bool hasRoom = true;
};

// More than one product means a set, which gets the first mark; room and quantity are not used
// then, since each row has its own. Neither products nor marks may be empty. On an error the
// result has only the fault, and made stays null.
Outcome placeProducts(CDrawImage &plan, const std::vector<CDropInfo> &products, const QList<EquipSetRow> &parts,
                      const CPointDataList &marks, const QString &room, int quantity)
{
    const bool isSet = products.size() > 1;
    const Result<CImageGuideBox *> placed = isSet ? PlaceSet(plan, products, parts, marks.first())
                                                  : PlaceProduct(plan, products.front(), marks, room, quantity);
    if (!placed)
        return {.fault = FaultOf(placed.error(), products.front().GetFile())};
    QList<int> pieces;
    for (const EquipSetRow &part : parts)
        pieces += part.quantity;
    // For a single product the frame tells how many pieces it really got.
    if (!isSet)
        pieces = {(*placed)->GetQuantity()};
    return {.made = *placed, .missing = tellMissingPieces(products, pieces), .hasRoom = MakeRoomFor(**placed, plan)};
}

// A frame without any becomes a piece of equipment by its first one.
void addMarks(CImageGuideBox &frame, const CDrawImage *plan, const CPointDataList &marks, const QString &room,
              int quantity)
{
    for (const CPointData &mark : marks) {
        CEquipInfo look = mark.equipment.value_or(frame.GetEquipInfo());
        look.roomName = room;
        // Asked again for each mark, because the first one can change the answer: it links the
        // frame to the plan, makes it equipment and becomes the anchor. The marks after it are
        // then added.
        if (frame.IsEquipmentFrame()) {
            frame.AddMarks({mark.at}, &look);
            continue;
        }
        if (plan)
            frame.SetLinkId(plan->GetSerialId());
        frame.MakeEquipment(look);
        frame.SetAnchor(mark.at);
    }
    // The quantity counts new pieces only. With two marks and a quantity of 5, three more are set
    // beside.
    if (const int rest = quantity - int(marks.size()); rest > 0)
        frame.AddMarksBeside(rest);
}

// Gives a null pixmap if no thumbnail can be made of the file.
QPixmap pictureOf(const CDrawDoc &page, const CDropInfo &product)
{
    const auto picture = MakeFileThumbnail(page.ResolvePath(product.GetFile()), {.side = 160});
    return picture ? QPixmap::fromImage(picture->image) : QPixmap();
}

} // namespace

CPlacingTool::~CPlacingTool()
{
    delete m_panel;
}

// Ends what was going on, resets the state and makes the panel. The callers fill in their own
// values afterwards, since Start would wipe them, and call Show last.
CPlacingPanel *CPlacingTool::Start(CDrawView &view, const CDrawImage *plan)
{
    view.EndEditing();
    view.ClearSelection();
    view.Tools().SetCurrent(ToolId::Select); // ends another placement
    view.Tools().SetCurrent(GetId());
    view.Tools().WorkIn(view);
    m_products.clear();
    // Ids instead of pointers, so that a deleted plan or frame is noticed when it is looked up. -1
    // stands for none.
    m_plan = plan ? plan->GetId() : -1;
    m_existing = -1;
    m_before = 0;
    m_frames.reset();
    m_clicked.clear();
    m_fixed.clear();
    m_figure.reset();
    m_drawing = false;
    m_ordered = m_wanted = 1;

    const CProfileInfo &options = view.GetBoard().DefaultAttributes();
    auto *panel = new CPlacingPanel(options.markSizes, options.equipmentColors, LoadRoomNames());
    m_panel = panel;
    panel->SetMark(MakeMark(*view.GetDocument(), plan));
    // However it goes, with its board too, nobody is left with a tool that has nothing to place.
    QObject::connect(panel, &QObject::destroyed, &view.Tools(), [this, tools = &view.Tools()] {
        if (!m_panel && tools->CurrentId() == GetId())
            tools->SetCurrent(ToolId::Select);
    });
    const auto redraw = [this, &view] {
        UpdatePanel();
        view.viewport()->update();
    };
    // The view is the context of these connections, so none of them fires once it is gone.
    QObject::connect(panel, &CPlacingPanel::placeWanted, &view, [this, &view] { Place(view); });
    QObject::connect(panel, &CPlacingPanel::finishWanted, &view, [this, &view] { Finish(view); });
    QObject::connect(panel, &CPlacingPanel::resetWanted, &view, [this, &view] { Reset(view); });
    QObject::connect(panel, &CPlacingPanel::cancelWanted, &view, [this, &view] { End(view); });
    // Open points and the figure belong to the old method and are dropped; fixed marks stay.
    QObject::connect(panel, &CPlacingPanel::methodChanged, &view, [this, redraw] {
        m_clicked.clear();
        m_figure.reset();
        SpreadPieces();
        redraw();
    });
    QObject::connect(panel, &CPlacingPanel::arrangementChanged, &view, redraw);
    QObject::connect(panel, &CPlacingPanel::quantityChanged, &view, [this, redraw] {
        const int quantity = m_panel->GetQuantity();
        // With three marks standing, 5 asks for two more. A value of 3 or less sets m_wanted back
        // to 1, and the quantity then follows the marks.
        m_wanted = quantity > CountMarks() ? quantity : 1;
        SpreadPieces();
        redraw();
    });
    return panel;
}

void CPlacingTool::Show(CDrawView &view)
{
    UpdatePanel();
    view.ShowSidePanel(m_panel);
    if (const CDrawImage *plan = FindPlan(view)) { // none of it lies behind the panel
        // The page moves only if the plan's left edge is cut off and the plan is narrower than the
        // view. A left edge at -40.5 scrolls by -41, so that no part of a pixel stays hidden.
        const QPointF left = view.DocToClient(GetPlanRect(*plan).topLeft());
        const QPointF right = view.DocToClient(GetPlanRect(*plan).bottomRight());
        if (left.x() < 0 && right.x() - left.x() < view.viewport()->width())
            view.ScrollBy({qFloor(left.x()), 0});
    }
    view.setFocus();
    emit view.statusText(GetPrompt());
    view.viewport()->update();
}

void CPlacingTool::BeginFrames(CDrawView &view, CDrawImage &plan, kvc::LayoutKind kind, bool replace)
{
    CPlacingPanel *panel = Start(view, &plan);
    // Set only after Start, which clears it.
    m_frames = {kind, replace};
    panel->ShowFrames(kind == kvc::LayoutKind::TextFrames ? u"テキスト枠"_s : u"設備画像枠"_s);
    CEquipInfo mark;
    mark.markNumber = EquipMark::GetMarkIndex(0, 0); // a disc shows the place
    mark.markWidth = mark.markHeight = 30;
    mark.markColour = toColorRef(lookColours().mark);
    panel->SetMark(mark);
    Show(view);
}

void CPlacingTool::Begin(CDrawView &view, CDrawImage *plan, std::vector<CDropInfo> products)
{
    // Who drags the next product in is done with the one before.
    if (m_panel && !m_frames && !products.empty())
        m_panel->Finish();
    CPlacingPanel *panel = Start(view, plan);
    const CDrawDoc &page = *view.GetDocument();
    // Start has cleared the list, so the new products are moved in after it.
    m_products = std::move(products);
    // If the plan already has a frame for this product, the new marks go to that frame. With three
    // marks there, the first hint asks for number 4.
    if (const CImageGuideBox *existing = plan ? FindSameProductFrame(*plan, m_products) : nullptr) {
        m_existing = existing->GetId();
        m_before = existing->GetMarkCount();
        panel->SetMark(existing->GetEquipInfo());
        panel->KeepMarkAndRoom();
        panel->SetRoom(existing->GetRoomName());
    }
    if (m_products.empty()) {
        panel->ShowMarksAlone();
    } else if (IsSet()) {
        QList<QPixmap> pictures;
        for (const CDropInfo &part : m_products)
            pictures += pictureOf(page, part);
        panel->ShowSet(GetSetModel(m_products), MakeSetRows(m_products, panel->GetMark()), pictures);
    } else {
        CImageGuideInfo info;
        info.SetFromDropItem(m_products.front());
        panel->ShowProduct(info, pictureOf(page, m_products.front()), view.GetBoard().DefaultAttributes().taxRate);
        // Room and quantity of the record count only for a new frame. For an existing one
        // m_ordered and m_wanted stay at 1.
        if (m_existing < 0) {
            panel->SetRoom(info.GetText());
            m_ordered = m_wanted = PiecesOf(info.GetValue(ProductKey::Quantity));
        }
    }
    Show(view);
}

// Gives marks to a frame that is already on the page. Only a single plan is taken; with none or
// several the marks may stand anywhere on the page. m_before is 0 here, by which Finish knows that
// the frame's quantity has to follow its marks.
void CPlacingTool::BeginFrame(CDrawView &view, const CImageGuideBox &frame)
{
    CDrawObjList plans = view.GetDocument()->GetObjects();
    plans.removeIf([](const CDrawObj *object) { return !IsPlan(object); });
    CPlacingPanel *panel = Start(view, plans.size() == 1 ? static_cast<CDrawImage *>(plans.first()) : nullptr);
    m_existing = frame.GetId();
    m_before = 0;
    m_ordered = m_wanted = frame.GetQuantity();
    panel->SetRoom(GetProductRow(frame).room);
    const QImage picture = frame.GetImageFile().Decode(QSize(160, 160)).value_or(QImage());
    panel->ShowProduct(frame.GetGuideInfo(), QPixmap::fromImage(picture), frame.Options().taxRate);
    Show(view);
}

// Null both when there was no plan from the start and when it has been deleted since; m_plan tells
// the two apart.
CDrawImage *CPlacingTool::FindPlan(const CDrawView &view) const
{
    return m_plan < 0 ? nullptr : dynamic_cast<CDrawImage *>(view.GetDocument()->FindObject(quint16(m_plan)));
}

// Without a plan the whole page is open. If the plan was deleted meanwhile, no point is accepted,
// instead of falling back to the page.
bool CPlacingTool::MayStand(const CDrawView &view, QPoint at) const
{
    if (m_plan < 0)
        return Rect({}, view.GetDocument()->GetExtent()).contains(at);
    const CDrawImage *plan = FindPlan(view);
    return plan && IsOnPlan(*plan, at);
}

std::optional<QPoint> CPlacingTool::GetLastMark() const
{
    // Clicked points are newer than fixed ones, because Fix moves them over and empties the list.
    if (!m_clicked.isEmpty())
        return m_clicked.last();
    return m_fixed.isEmpty() ? std::nullopt : std::optional(m_fixed.last().at);
}

// The points of a figure are computed at each call from its two ends and the panel's counts, so a
// new count or spread shows at once and no second list has to be kept in step. Empty until a
// figure is drawn.
QList<QPoint> CPlacingTool::GetPoints() const
{
    const PlacingMethod method = m_panel->GetMethod();
    if (method == PlacingMethod::Points)
        return m_clicked;
    if (!m_figure)
        return {};
    const MarkSpread spread = m_panel->GetSpread();
    const int across = m_panel->GetAcross(), down = m_panel->GetDown();
    // Normalized, so that a drag to the upper left gives the same box as one to the lower right.
    const Rect box = Rect(m_figure->from.x(), m_figure->from.y(), m_figure->to.x(), m_figure->to.y()).normalized();
    switch (method) {
    case PlacingMethod::Line:
        return PointsOnLine(spread, m_figure->from, m_figure->to, across);
    case PlacingMethod::Ellipse:
        // Equal angles mean the whole ellipse. A box of 200 by 100 gives the radii 100 and 50.
        return PointsOnArc(spread, box.center(), 0, 0, box.width() / 2.0, box.height() / 2.0, across);
    case PlacingMethod::Rectangle:
        return PointsOnGrid(spread, box, down, across);
    default:
        return PointsOnRhombus(spread, box, down, across);
    }
}

// Along a line lamps turn with it. Letters and numbers stay as they can be read.
CEquipInfo CPlacingTool::GetLook() const
{
    CEquipInfo look = m_panel->GetMark();
    const int category = EquipMark::GetCategoryOf(look.markNumber);
    if (m_panel->GetMethod() == PlacingMethod::Line && m_figure && (category == 1 || category == 2)) {
        const QPoint way = m_figure->to - m_figure->from;
        // y grows downwards on the page, so it is negated. A line drawn straight down by 100 gives
        // atan2(-100, 0), or -90 degrees, which becomes 270 for a mark that isn't turned itself.
        const double angle = qRadiansToDegrees(std::atan2(-way.y(), way.x())) + look.markAngle;
        look.markAngle = angle < 0 ? angle + 360 : angle;
    }
    // Only this copy is fitted; the panel keeps the mark as it was chosen.
    if (look.flags & CEquipInfo::FitsSize)
        FitMarkSize(look, GetPoints());
    return look;
}

// Along a line or an ellipse stand all pieces that were asked for and have no mark yet.
void CPlacingTool::SpreadPieces()
{
    // With ten pieces wanted and four marks fixed, the count becomes 6. The figures with rows are
    // left alone, because their number comes from two fields.
    const PlacingMethod method = m_panel->GetMethod();
    if ((method == PlacingMethod::Line || method == PlacingMethod::Ellipse) && m_wanted > CountMarks())
        m_panel->SetAcross(m_wanted - int(m_fixed.size()));
}

// Brings quantity, hint and buttons in line with the marks, so it has to follow each change of
// marks, figure or m_wanted. The order of the cases matters: a figure that isn't drawn yet is
// asked for before a next mark is numbered.
void CPlacingTool::UpdatePanel()
{
    const int marks = CountMarks();
    m_panel->SetQuantity(m_wanted, marks); // it follows a figure that gets fewer marks, too
    const PlacingMethod method = m_panel->GetMethod();
    constexpr const char16_t *figures[] = {u"", u"図面の上でドラッグして直線を引く",
                                           u"図面の上でドラッグして矩形を描く", u"図面の上でドラッグして楕円を描く",
                                           u"図面の上でドラッグしてひし型を描く"};
    QString hint, more;
    if (m_frames) {
        hint = m_frames->kind == kvc::LayoutKind::TextFrames
                   ? u"テキスト枠を挿入する位置をクリック後、&lt;OK&gt;ボタンをクリックしてください。"_s
                   : u"設備画像枠を挿入する位置をクリック後、&lt;OK&gt;ボタンをクリックしてください。"_s;
    } else if (IsSet() && marks == 0) {
        hint = u"セットの場所をクリック"_s;
    } else if (method != PlacingMethod::Points && !m_figure) {
        hint = QString::fromUtf16(figures[int(method)]);
    } else if (!m_products.empty() && marks < m_wanted) {
        // Marks from before count too: with three of them and one new mark, the hint asks for
        // number 5.
        hint = u"%1個目の場所をクリック"_s.arg(m_before + marks + 1);
        more = marks ? u"Shift: 前のマークにそろえる"_s : QString();
    } else if (marks == 0) {
        hint = u"マークの場所をクリック"_s;
    } else { // all that were asked for
        hint = m_existing < 0 && !m_products.empty() ? u"「配置完了」で画像枠を配置"_s
                                                     : u"「配置完了」でマークを確定"_s;
        if (!IsSet())
            more = m_figure ? u"描き直すこともできます"_s : u"クリックで数量を追加"_s;
    }
    // The label shows rich text, which is why the hints above write the button's brackets as
    // entities.
    hint = u"<b>%1</b>"_s.arg(hint);
    if (!more.isEmpty())
        hint += u"<br><span style='color:%1'>%2</span>"_s.arg(lookColours().softText.name(), more);
    m_panel->ShowState(hint, !GetPoints().isEmpty(), marks > 0, marks > 0);
}

// ---- The pointer

void CPlacingTool::OnLButtonDown(CDrawView &view, const ToolEvent &event)
{
    if (!m_panel)
        return;
    if (m_panel->GetMethod() != PlacingMethod::Points) {
        // Replaces the figure before it. Both ends start at the same point, so a press without a
        // drag leaves an empty figure, which OnLButtonUp drops.
        m_figure = {event.at, event.at};
        m_drawing = true;
        view.BeginDrag({}); // the page below stays as it is
    } else {
        const std::optional<QPoint> last = event.modifiers & Qt::ShiftModifier ? GetLastMark() : std::nullopt;
        const QPoint at = last ? alignedTo(*last, event.at) : event.at;
        // The aligned point is tested, not the pointer, since aligning can move it off the plan. A
        // set takes one click and ignores further ones.
        if (MayStand(view, at) && (!IsSet() || m_clicked.isEmpty())) {
            m_clicked += at;
            UpdatePanel();
        }
    }
    view.viewport()->update();
}

void CPlacingTool::OnMouseMove(CDrawView &view, const ToolEvent &event)
{
    m_pointer = event.at;
    // The state before is needed for one more redraw when Shift is released; without it the guide
    // line would stay on the page.
    const bool shift = event.modifiers & Qt::ShiftModifier, before = std::exchange(m_shift, shift);
    if (!m_drawing && !shift && !before)
        return; // nothing follows the pointer
    const bool aligns = m_shift && m_panel->GetMethod() == PlacingMethod::Line;
    if (m_drawing)
        m_figure->to = aligns ? alignedTo(m_figure->from, event.at) : event.at;
    view.viewport()->update();
}

void CPlacingTool::OnLButtonUp(CDrawView &view, const ToolEvent &)
{
    if (!m_drawing)
        return;
    m_drawing = false;
    view.EndDrag();
    const auto [from, to] = *m_figure;
    const bool line = m_panel->GetMethod() == PlacingMethod::Line;
    // A plan can be turned, so two opposite corners on it don't prove that the other two are. A
    // line needs only its ends.
    const bool corners = line || (MayStand(view, {from.x(), to.y()}) && MayStand(view, {to.x(), from.y()}));
    const bool empty = line ? from == to : from.x() == to.x() || from.y() == to.y();
    const bool inside = MayStand(view, from) && MayStand(view, to) && corners;
    if (empty || !inside)
        m_figure.reset();
    UpdatePanel();
    view.viewport()->update();
    // An empty figure, as from a plain click, is dropped without a message. The box comes last,
    // when the drag has ended and the panel is up to date.
    if (!empty && !inside)
        AppMessageBox(&view, u"図面内に領域を指定してください！"_s);
}

QCursor CPlacingTool::GetCursor(const CDrawView &view) const
{
    return MayStand(view, view.CursorPosition()) ? Qt::CrossCursor : Qt::ArrowCursor;
}

QString CPlacingTool::GetPrompt() const
{
    return m_plan < 0 ? u"マークの場所をクリックしてください。Enter で配置完了、Esc でキャンセルします。"_s
                      : u"図面の上でマークの場所をクリックしてください。Enter で配置完了、Esc でキャンセルします。"_s;
}

// Draws from back to front: the frame of the plan, the figure, the guide line, the fixed marks and
// the open points.
void CPlacingTool::Paint(QPainter &painter, const CDrawView &view) const
{
    if (!m_panel)
        return;
    const PainterState state(painter);
    painter.setRenderHint(QPainter::Antialiasing);
    // Pixels for one unit of the page. At 5 units per pixel this is 0.2, so the gap below is 4 /
    // 0.2 = 20 units and shows as 4 pixels at any zoom.
    const double pixels = 1 / view.UnitsPerPixel();
    if (const CDrawImage *plan = FindPlan(view)) {
        QPolygonF frame;
        const QRectF box = plan->GetPositionRef().normalized().toRectF();
        const double gap = 4 / pixels;
        // The gap is added before the plan's transform, so the frame turns with the plan and keeps
        // its distance.
        for (const QPointF corner : {box.topLeft() + QPointF(-gap, -gap), box.topRight() + QPointF(gap, -gap),
                                     box.bottomRight() + QPointF(gap, gap), box.bottomLeft() + QPointF(-gap, gap)})
            frame += view.DocToClient(plan->GetTransform().map(corner));
        painter.setPen(QPen(lookColours().accent, 2));
        painter.setBrush(Qt::NoBrush);
        painter.drawPolygon(frame);
    }

    const auto draw = [&](QPoint at, const CEquipInfo &look, bool fixed) {
        QRectF box(0, 0, look.markWidth * pixels, look.markHeight * pixels);
        box.moveCenter(view.DocToClient(at));
        // Marks that aren't fixed yet use the outline twin, which tells them from the fixed ones.
        const int mark = fixed ? look.markNumber : EquipMark::GetOutlineTwin(look.markNumber);
        EquipMark::DrawMarkSymbol(painter, box, mark, fromColorRef(look.markColour), look.markLineWidth / 10.0 * pixels,
                                  look.markAngle, EquipMark::planRim * pixels);
    };
    const QPen dashes(lookColours().accent, 1, Qt::DashLine);
    const CEquipInfo look = GetLook();
    if (m_figure) {
        painter.setPen(dashes);
        const QPointF from = view.DocToClient(m_figure->from), to = view.DocToClient(m_figure->to);
        const QRectF box = QRectF(from, to).normalized();
        const QPointF centre = box.center();
        switch (m_panel->GetMethod()) {
        case PlacingMethod::Line:
            painter.drawLine(from, to);
            break;
        case PlacingMethod::Ellipse:
            painter.drawEllipse(box);
            break;
        case PlacingMethod::Rhombus:
            painter.drawPolygon(QPolygonF{{centre.x(), box.top()},
                                          {box.right(), centre.y()},
                                          {centre.x(), box.bottom()},
                                          {box.left(), centre.y()}});
            break;
        default:
            painter.drawRect(box);
        }
    }
    // Where a click with Shift would put the next mark.
    const std::optional<QPoint> last = GetLastMark();
    if (m_panel->GetMethod() == PlacingMethod::Points && m_shift && !IsSet() && last) {
        const QPoint next = alignedTo(*last, m_pointer);
        const QPointF way = view.DocToClient(next) - view.DocToClient(*last);
        const double length = std::hypot(way.x(), way.y());
        // Makes the guide 24 pixels longer at both ends: a way of (100, 0) adds (24, 0). With the
        // pointer on the last mark the length is 0, and there is nothing to divide by.
        const QPointF further = length > 0 ? way / length * 24 : QPointF();
        painter.setPen(dashes);
        painter.drawLine(view.DocToClient(*last) - further, view.DocToClient(next) + further);
        if (MayStand(view, next))
            draw(next, look, false);
    }
    for (const CPointData &mark : m_fixed)
        draw(mark.at, mark.equipment.value_or(look), true);
    for (const QPoint at : GetPoints())
        draw(at, look, false);
}

// ---- What the panel asks for

void CPlacingTool::Fix()
{
    // Taken before the figure is cleared, because the angle along a line comes from it. Each mark
    // keeps this look, so a later change in the panel doesn't touch it.
    const CEquipInfo look = GetLook();
    for (const QPoint at : GetPoints())
        m_fixed.append({.at = at, .equipment = look});
    m_clicked.clear();
    m_figure.reset();
}

void CPlacingTool::Place(CDrawView &view)
{
    Fix();
    UpdatePanel();
    // Gives the page the focus back, so that work goes on there.
    view.setFocus();
    view.viewport()->update();
}

void CPlacingTool::Reset(CDrawView &view)
{
    m_clicked.clear();
    m_fixed.clear();
    m_figure.reset();
    // The user may have changed the quantity, so the number from the start is restored.
    m_wanted = m_ordered;
    UpdatePanel();
    view.viewport()->update();
}

// Open points are fixed first, so they count without a press on the place button. Marks and the
// panel's values are copied before End, which drops both; products, kind of frames, ids and counts
// survive it and are read from the members below.
void CPlacingTool::Finish(CDrawView &view)
{
    Fix();
    CPointDataList marks = m_fixed;
    CDrawImage *plan = FindPlan(view);
    if (marks.isEmpty() || (m_plan >= 0 && !plan)) // the plan went meanwhile
        return End(view);
    const QString room = m_panel->GetRoom();
    const int quantity = m_panel->GetQuantity();
    const QList<EquipSetRow> parts = m_panel->GetParts();
    auto *existing = m_existing < 0
                         ? nullptr
                         : dynamic_cast<CImageGuideBox *>(view.GetDocument()->FindObject(quint16(m_existing)));
    End(view);

    Outcome outcome;
    {
        Transaction change(view);
        if (m_frames) {
            // Returns the plan to go on with and gets the marks by pointer, so it has to come
            // before anything uses either.
            plan = &TakeFromFrame(*plan, &marks);
            // The old objects go first; after PlaceFrames the new ones would be deleted with them.
            if (m_frames->replace)
                plan->DeleteBoundObjects(m_frames->kind == kvc::LayoutKind::TextFrames ? BoundObjects::Texts
                                                                                       : BoundObjects::Images);
            PlaceFrames(*plan, m_frames->kind, marks);
        } else if (existing) {
            addMarks(*existing, plan, marks, room, quantity);
            // With a quantity of 5 and two clicks, addMarks has set three more beside, so the
            // frame counts 5 marks here.
            if (m_before == 0)
                existing->SetQuantity(existing->GetMarkCount());
            CDropInfo order;
            order.AddItem(u"品番"_s, existing->GetPartNumber());
            // For a frame that Begin found, m_ordered is 1 and nothing is reported as missing. The
            // number matters for a frame that came through BeginFrame.
            order.AddItem(u"数量"_s, QString::number(m_ordered));
            outcome = {.made = existing, .missing = tellMissingPieces({order}, {existing->GetQuantity()})};
        } else if (m_products.empty()) {
            for (const CPointData &mark : marks)
                PlaceMarkAlone(*view.GetDocument(), mark);
        } else {
            outcome = placeProducts(*plan, m_products, parts, marks, room, quantity);
        }
        // With a fault the change is not committed. The messages below wait until the transaction
        // has gone out of scope.
        if (outcome.fault.isEmpty())
            change.commit();
        if (outcome.made)
            view.SelectWhole(*outcome.made);
    }
    if (!outcome.fault.isEmpty())
        view.ShowMessage(outcome.fault);
    if (!outcome.missing.isEmpty())
        view.ShowMessage(outcome.missing);
    if (!outcome.hasRoom)
        emit view.statusText(NoRoomText());
}

// OnCancel comes first and clears m_panel. If the change of tool leads to OnEndEditing, that finds
// no panel and doesn't finish a second time.
void CPlacingTool::End(CDrawView &view)
{
    OnCancel(view);
    if (view.Tools().CurrentId() == GetId())
        view.Tools().SetCurrent(ToolId::Select);
}

// Marks that were set are kept when editing ends. Frames to be laid out are not made this way, and
// without marks nothing happens.
void CPlacingTool::OnEndEditing(CDrawView &view)
{
    if (m_panel && !m_frames && CountMarks() > 0)
        Finish(view);
}

// Also works without a panel. It drops marks, figure and drag but leaves products, ids and counts
// alone, because Finish still reads them after End.
void CPlacingTool::OnCancel(CDrawView &view)
{
    if (m_panel) {
        qApp->removeEventFilter(m_panel); // keys that already wait are not for it
        m_panel->deleteLater();           // it may be the one that asks
        m_panel->hide();
    }
    m_panel = nullptr;
    if (m_drawing)
        view.EndDrag();
    m_clicked.clear();
    m_fixed.clear();
    m_figure.reset();
    m_drawing = false;
    view.viewport()->update();
}
