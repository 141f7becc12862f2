/*
 * Implements a button that shows a drawing, a picture or a text, or else a sign for its action.
 * Its parts exist all the time; GetContentKind decides which one counts as content, and
 * FindContent hands it out. New content, a new position and a changed bevel or corner lead to
 * PlaceContent, which fits the content to the face again. Draw paints face and content, or in a
 * show the separate look of a switch. There m_pressed carries the state: a plain button has it
 * while held down, a switch takes it from the board's slide log through Refresh.
 */
#include "editor/show/HyperLinkBtnObj.h"

#include "editor/document/MultiDoc.h"
#include "editor/document/ObjectFile.h"
#include "editor/document/PageRenderer.h"
#include "editor/document/ProfileInfo.h"
#include "editor/drawobj/DrawContext.h"
#include "editor/drawobj/EditHost.h"
#include "editor/drawobj/OutlinePainter.h"
#include "editor/drawobj/StoredValues.h"
#include "editor/drawobj/Transaction.h"
#include "editor/frames/ImageGroup.h"
#include "editor/image/MetaObj.h"
#include "editor/show/ButtonSigns.h"
#include "editor/text/DrawEdit.h"
#include "editor/text/LinkedText.h"
#include "imaging/Picture.h"
#include "platform/DropInfo.h"
#include "platform/Paths.h"

using namespace Qt::StringLiterals;

namespace {
const ArchiveClass<CHyperLinkImgBtn> registration("CHyperLinkImgBtn");

// As boards of old hold buttons that show a sign.
class PlainButton : public CHyperLinkImgBtn
{
public:
    PlainButton() { SetSwitch(false); }
    // Records of this class name end after the form when loaded, so reading the name, the switch
    // or the parts would run into what follows. Storing writes the full record.
    void Serialize(CArchive &ar) override { ar.IsStoring() ? CHyperLinkImgBtn::Serialize(ar) : SerializeForm(ar); }
};
const ArchiveClass<PlainButton> plainRegistration("CHyperLinkBtnObj");

// TrackHandle tests for these three as one range, so they must stay neighbours, with the bevel
// first and the arrow last.
constexpr int bevelHandle = Handle::Adjust3, cornerHandle = Handle::Adjust4, arrowHandle = Handle::Adjust5;

// Actions that lead to a file. OnPlaced asks for one only if the action has an entry here.
const QHash<int, QString> fileFilters{
    {PageTarget::Help, u"ヘルプファイル (*.pdf *.docx *.doc *.txt *.hlp)"_s},
    {PageTarget::Information, u"情報ファイル (*.pdf *.docx *.doc *.txt)"_s},
    {PageTarget::Document, u"ドキュメントファイル (*.pdf *.docx *.doc *.txt)"_s},
    {PageTarget::Sound, u"サウンドファイル (*.wav *.mp3)"_s},
    {PageTarget::Video, u"ビデオファイル (*.mp4 *.mov *.wmv *.avi *.mpg *.mpeg)"_s},
};
} // namespace

// The order of the parts is fixed: 0 picture, 1 drawing, 2 text, 3 group. Picture() and Text()
// cast by index without a check, and Serialize unpacks the array in the same order.
CHyperLinkImgBtn::CHyperLinkImgBtn()
    : m_parts{std::make_unique<CDrawImage>(), std::make_unique<CMetaObj>(), std::make_unique<CDrawEdit>(),
              std::make_unique<CImageGroup>()}
{
    SetKind(ObjectKind::LinkButton);
}

CHyperLinkImgBtn::CHyperLinkImgBtn(const Rect &position, CDrawDoc *document) : CHyperLinkImgBtn()
{
    SetPosition(position);
    SetDocument(document);
    m_switch = false;
}

void CHyperLinkImgBtn::InitDefaults(const CProfileInfo &)
{
    SetFillColor(QColor(255, 200, 117));
}

void CHyperLinkImgBtn::SerializeForm(CArchive &ar)
{
    CDrawObj::Serialize(ar);
    // Storing writes every field, loading only reads those that the file's version has. From
    // version 540 come shape and corner, but no arrow values, which stay as they were.
    const auto since = [&](int first) { return ar.IsStoring() || ar.Version() >= first; };
    ButtonData &b = m_button;
    ar.Field<quint32>(b.action).Field<double>(b.bevel);
    if (since(539))
        ar.Field<quint32>(b.shape).Field<double>(b.corner);
    if (since(541))
        ar.Field<double>(b.arrowHeadWidth).Field<double>(b.arrowShaft);
    OutlineChanged();
}

void CHyperLinkImgBtn::Serialize(CArchive &ar)
{
    SerializeForm(ar);
    const auto since = [&](int first) { return ar.IsStoring() || ar.Version() >= first; };
    if (since(545))
        ar.Field(m_name);
    if (since(606))
        ar.Field<quint32>(m_switch);
    const auto &[image, metafile, text, group] = m_parts;
    image->Serialize(ar);
    metafile->Serialize(ar);
    if (since(606))
        text->Serialize(ar);
    // Storing takes the first branch whatever the version. When loading, version 607 reads the
    // group through the base class alone, and version 543 reads no group.
    if (since(608))
        group->Serialize(ar);
    else if (ar.Version() >= 544)
        group->CDrawObj::Serialize(ar); // an older group, which had nothing of its own
}

// In old boards a button can show a group whose members lie on the page, where they would cover it. They become its
// drawing. Frames of products stay: lists count them.
bool CHyperLinkImgBtn::FixUpAfterLoad()
{
    const CDrawObj &group = *m_parts[3];
    CDrawDoc &page = *GetDocument();
    if (FindContent() || group.GetId() == 0 || page.FindObject(group.GetId())) // not its own number
        return false;
    // One product frame or button among the members is enough to leave the whole group as it is.
    const CDrawObjList members = AllMembersOf(group);
    if (members.isEmpty() || members.Any(&CDrawObj::IsImageBalloon) || members.Any(&CDrawObj::IsActionButton))
        return false;
    // The drawing is recorded from the members, so this has to come before they are removed from
    // the page.
    m_parts[1] = DrawObjects(page, members);
    PlaceContent();
    for (CDrawObj *member : members)
        page.Remove(member);
    return true;
}

void CHyperLinkImgBtn::ConvertOldUnits(double dpi)
{
    CDrawObj::ConvertOldUnits(dpi);
    // The parts have positions of their own, which need the same conversion as that of the button.
    for (const auto &part : m_parts)
        part->ConvertOldUnits(dpi);
}

void CHyperLinkImgBtn::CopyAttributesTo(CDrawObj &target) const
{
    CDrawObj::CopyAttributesTo(target);
    if (auto *button = dynamic_cast<CHyperLinkImgBtn *>(&target)) {
        button->m_button = m_button;
        button->m_pressed = m_pressed;
        button->m_name = m_name;
        button->m_switch = m_switch;
        // Snapshots give the target parts of its own, so later changes to one button's content do
        // not reach the other.
        for (size_t i = 0; i < m_parts.size(); ++i)
            button->m_parts[i] = m_parts[i]->Snapshot();
        button->OutlineChanged();
    }
}

void CHyperLinkImgBtn::SetDocument(CDrawDoc *document)
{
    CDrawObj::SetDocument(document);
    for (const auto &part : m_parts)
        part->SetDocument(document);
}

Abilities CHyperLinkImgBtn::GetAbilities() const
{
    Abilities abilities = Ability::Default;
    abilities &= ~(Ability::Flip | Ability::Slant | Ability::Texture | Ability::LineWidth | Ability::Transparency);
    // GetShadowStyle makes the same exception for arrows; the two have to agree.
    abilities.setFlag(Ability::Shadow, GetShape() != ButtonShape::Arrow);
    return abilities;
}

ShadowKind CHyperLinkImgBtn::GetShadowStyle() const
{
    return GetShape() == ButtonShape::Arrow ? ShadowKind::None : CDrawObj::GetShadowStyle();
}

// ---- What it does

void CHyperLinkImgBtn::SetAction(int action)
{
    auto link = std::make_unique<CPageLink>();
    link->SetTargetNumber(action);
    SetHyperLink(std::move(link));
    // The action is kept twice: the link says where a click leads, this number picks the sign.
    // When OnPlaced replaces the page link by a file link, the sign therefore stays.
    m_button.action = quint32(action);
}

void CHyperLinkImgBtn::OnPlaced(EditHost *view, QPoint)
{
    const auto filter = fileFilters.constFind(int(m_button.action));
    if (!view || filter == fileFilters.cend())
        return;
    const std::optional<QString> file = view->ChooseFile(
        {FileQuestion::Open, u"ファイルを選択"_s, {}, {}, {*filter, u"すべてのファイル (*)"_s}});
    // Without a file the button keeps the link that it had before.
    if (!file)
        return view->ShowHint(
            u"このボタンには、まだリンク先がありません。［編集］→［リンクとクリック音］で選べます。"_s);
    auto link = std::make_unique<CAppLink>();
    link->SetTarget(*file);
    SetHyperLink(std::move(link));
    SetDocModified();
}

// ---- Form

bool CHyperLinkImgBtn::SetShape(int kind)
{
    // Choosing the current shape again returns false and keeps the bevel and corner that the user
    // has set. 0 is the exception: it always goes through and resets the bevel.
    if (kind < 0 || kind > LastShape || (kind > 0 && kind == GetShape()))
        return false;
    m_button.shape = quint32(kind);
    m_button.bevel = kind == ButtonShape::House ? 50 : 20;
    // Only the shapes named here get a starting corner. The others keep the value of the shape
    // before them.
    switch (kind) {
    case ButtonShape::Rounded:
        m_button.corner = 20;
        break;
    case ButtonShape::Ellipse:
    case ButtonShape::Triangle:
    case ButtonShape::House:
        m_button.corner = 100;
        break;
    case ButtonShape::Arrow:
        m_button.corner = m_button.arrowHeadWidth = m_button.arrowShaft = 50;
        break;
    default:
        break;
    }
    FormChanged();
    return true;
}

void CHyperLinkImgBtn::SetBevel(double percent)
{
    // The bevel also sets the rim round the content, which is why FormChanged places the content
    // again.
    m_button.bevel = std::clamp(percent, 0.0, 100.0);
    FormChanged();
}

void CHyperLinkImgBtn::SetCorner(double percent)
{
    m_button.corner = std::clamp(percent, 0.0, 100.0);
    FormChanged();
}

// Files may hold anything.
ButtonForm CHyperLinkImgBtn::GetForm() const
{
    // A NaN fails each comparison and ends at 0, whereas std::clamp would let it through. 150
    // becomes 100 and -3 becomes 0. The stored values stay as they were read, so drawing and
    // handles should take theirs from here.
    const auto percent = [](double v) { return v >= 0 && v <= 100 ? v : v > 100 ? 100.0 : 0.0; };
    return {percent(m_button.bevel), percent(m_button.corner), percent(m_button.arrowHeadWidth),
            percent(m_button.arrowShaft), m_pressed};
}

// ---- Handles

std::vector<int> CHyperLinkImgBtn::GetOwnHandles() const
{
    std::vector<int> handles{bevelHandle};
    if (CButtonObj::Of(GetShape()).HasCorner())
        handles.push_back(cornerHandle);
    if (GetShape() == ButtonShape::Arrow)
        handles.push_back(arrowHandle);
    return handles;
}

QPoint CHyperLinkImgBtn::GetHandle(int handle) const
{
    const QRectF box = GetPositionRef().normalized().toRectF();
    const ButtonForm form = GetForm();
    const auto onPage = [this](double x, double y) { return ToPlace(GetTransform().map(QPointF(x, y))); };
    switch (handle) {
    case bevelHandle:
        // Half the percentage, counted from the top left corner: a bevel of 20 puts the handle a
        // tenth of the way in, 100 puts it in the centre. TrackHandle reverses this with 2 * x.
        return onPage(box.left() + form.bevel / 200 * box.width(), box.top() + form.bevel / 200 * box.height());
    case cornerHandle:
        // Runs from the right end at 0 to the middle at 100, and lies 50 units above the box, away
        // from the bevel handle.
        return onPage(box.right() - form.corner / 200 * box.width(), box.top() - 50);
    case arrowHandle:
        return onPage(box.left() + form.arrowHeadWidth / 100 * box.width(),
                      box.center().y() + form.arrowShaft / 200 * box.height());
    default:
        return CDrawObj::GetHandle(handle);
    }
}

int CHyperLinkImgBtn::HitTest(QPoint at, const EditHost *view, bool selected) const
{
    // The button's own handles are tried before those of the base class, so they win where both
    // overlap; a shadow handle goes before them. DrawHandles shows them for a single selected
    // object only, hence the same count here.
    if (selected && CanBeHit() && !ShadowHandleAt(at, view) && (!view || view->SelectionCount() == 1))
        for (const int handle : GetOwnHandles())
            if (GetHandleRect(handle, view).contains(at))
                return handle;
    return CDrawObj::HitTest(at, view, selected);
}

void CHyperLinkImgBtn::DrawHandles(QPainter &painter, const EditHost &view) const
{
    CDrawObj::DrawHandles(painter, view);
    if (IsEditable() && view.SelectionCount() == 1)
        for (const int handle : GetOwnHandles())
            DrawHandleMarker(painter, view, handle);
}

void CHyperLinkImgBtn::TrackHandle(int handle, QPoint to, EditHost *view)
{
    if (handle < bevelHandle || handle > arrowHandle) {
        CDrawObj::TrackHandle(handle, to, view);
        return;
    }
    const QRectF box = GetPositionRef().normalized().toRectF();
    // Width and height are divisors below.
    if (box.isEmpty())
        return;
    // The percentages run along the sides of the unturned box, so the turn of the button is taken
    // out of the pointer's position first.
    const QPointF at = GetTransform().inverted().map(QPointF(to));
    const double x = std::clamp((at.x() - box.left()) / box.width() * 100, 0.0, 100.0);
    // Counted from the middle: in a box 200 high, a pointer 50 below the centre gives 50. Points
    // above the centre are negative and end at 0 for the shaft.
    const double y = (at.y() - box.center().y()) / box.height() * 200;
    // Invalidated before and after the change, so that both the old and the new extent are painted
    // again.
    Invalidate(view);
    if (handle == bevelHandle) {
        SetBevel(2 * x);
    } else if (handle == cornerHandle) {
        // At x = 90 the corner becomes 20. Left of the middle the result passes 100, and SetCorner
        // holds it there; SetBevel does the same right of the middle.
        SetCorner(200 - 2 * x);
    } else {
        m_button.arrowHeadWidth = x;
        m_button.arrowShaft = std::clamp(y, 0.0, 100.0);
        // The content area depends on the bevel alone, so the arrow's values need no PlaceContent.
        OutlineChanged();
    }
    Invalidate(view);
    SetDocModified();
}

// ---- Drawing

CPathDiagram CHyperLinkImgBtn::BuildOutlinePath() const
{
    return CPathDiagram::FromPainterPath(
        CButtonObj::Of(GetShape()).GetOutline(GetPositionRef().normalized().toRectF(), GetForm()));
}

void CHyperLinkImgBtn::DrawFace(DrawContext &context) const
{
    if (HasShadow()) {
        // The shadow comes from a copy of the style with a solid fill and no line, so the whole
        // form casts it. m_style itself stays unchanged.
        ObjectStyle style = m_style;
        style.lineOn = false;
        style.fillKind = FillKind::Solid;
        DrawShadow(context, {style, GetOutline(), GetPositionRef(), GetTransform(), false, false});
    }
    CButtonObj::Of(GetShape())
        .Draw(context.painter, GetPositionRef().normalized().toRectF(), GetForm(), GetFillColor(), GetTransform());
}

// Where the sign stands on the face. Signs differ in weight: each form and each sign gets a place that looks centred.
QRectF CHyperLinkImgBtn::GetSignArea() const
{
    const QRectF box = GetPositionRef().normalized().toRectF();
    const ButtonForm form = GetForm();
    const int kind = GetShape(), action = int(m_button.action);
    // x and y are the shares taken away in total, half on each side: 0.35 of a width of 200 takes
    // 35 left and right and leaves 130.
    const auto shrunk = [](const QRectF &r, double x, double y) {
        return r.adjusted(r.width() * x / 2, r.height() * y / 2, -r.width() * x / 2, -r.height() * y / 2);
    };
    QRectF area = CButtonObj::Of(kind).GetFaceRect(box, form);
    const bool right = action == PageTarget::Next || action == PageTarget::Last,
               left = action == PageTarget::Previous || action == PageTarget::First;
    if (kind == ButtonShape::Triangle)
        area.translate(0, -area.height() / 4);
    if (kind == ButtonShape::Arrow && !right)
        area.translate(-area.width() / 6, 0);
    const double margin = kind == ButtonShape::Rounded ? 0.38 : kind == ButtonShape::Ellipse ? 0.45 : 0.35;
    area = shrunk(area, margin, margin);
    // Signs are laid out in a square, as large as the smaller side allows. The corrections below
    // are shares of this side.
    const double side = std::min(area.width(), area.height());
    if (side <= 0)
        return {};
    area = QRectF(area.center() - QPointF(side, side) / 2, QSizeF(side, side));

    const double towards = right ? 1 : -1;
    if ((left || right) && (kind == ButtonShape::Rounded || kind == ButtonShape::Ellipse)) {
        const double room = shrunk(box, margin, margin).width() - side;
        // With a room of 100, Next moves by a part of 40, Last by 25. At bevel 20 and corner 20 a
        // rounded button then shifts Next by 0.8 * 0.4 * 10 = 3.2; an ellipse counts as corner 100
        // and gives 16. At bevel 100 nothing moves.
        const double part = room / (action == PageTarget::Next || action == PageTarget::Previous ? 2.5 : 4);
        area.translate(towards * (100 - form.bevel) / 100 * part / 100 *
                           (kind == ButtonShape::Ellipse ? 100 : form.corner) / 2,
                       0);
    } else if ((right && kind >= ButtonShape::Triangle && kind <= ButtonShape::Bean) ||
               (left && (kind == ButtonShape::Triangle || kind == ButtonShape::House || kind == ButtonShape::Arrow))) {
        area.translate(towards * side / 10, 0);
    }
    switch (action) {
    case PageTarget::Help:
        area = shrunk(area, 0.45, 0.05);
        break;
    case PageTarget::Document:
        area = shrunk(area, 0.3, 0.05);
        break;
    case PageTarget::Sound:
        area.adjust(-side * 0.02, -side * 0.025, side * 0.01, side * 0.0125);
        break;
    case PageTarget::Video:
        area = shrunk(area, 0.03, 0.2);
        area.translate(area.width() * 0.02, -area.height() * 0.05);
        break;
    default:
        break;
    }
    // A pressed sign moves a tenth of its size to the right and down, together with the pressed
    // face from GetForm.
    return m_pressed ? area.translated(area.width() / 10, area.height() / 10) : area;
}

void CHyperLinkImgBtn::DrawSign(DrawContext &context) const
{
    const QPainterPath sign = MakeButtonSign(int(m_button.action), GetSignArea());
    const PainterState state(context.painter);
    const QRectF box = GetPositionRef().normalized().toRectF();
    context.painter.setClipPath(GetTransform().map(CButtonObj::Of(GetShape()).GetFace(box, GetForm())),
                                Qt::IntersectClip);
    context.painter.fillPath(GetTransform().map(sign), Qt::white);
}

void CHyperLinkImgBtn::Draw(DrawContext &context) const
{
    if (!IsShown() || GetPositionRef().normalized().isEmpty())
        return;
    // Outside a show a switch looks like the other buttons.
    if (m_switch && context.InShow())
        return DrawSwitch(context);
    DrawFace(context);
    if (const CDrawObj *content = FindContent())
        DrawContent(context, *content);
    else
        DrawSign(context);
}

// ---- Content

CDrawImage &CHyperLinkImgBtn::Picture() const
{
    return static_cast<CDrawImage &>(*m_parts[0]);
}

CDrawEdit &CHyperLinkImgBtn::Text() const
{
    return static_cast<CDrawEdit &>(*m_parts[2]);
}

CHyperLinkImgBtn::Content CHyperLinkImgBtn::GetContentKind() const
{
    // The order decides when a file fills more than one part: drawing before picture before text.
    // The group in part 3 never counts as content; FixUpAfterLoad can turn it into a drawing.
    return m_parts[1]->IsLoaded()        ? Content::Drawing
           : Picture().IsLoaded()        ? Content::Picture
           : !Text().GetText().isEmpty() ? Content::Text
                                         : Content::None;
}

CDrawObj *CHyperLinkImgBtn::FindContent() const
{
    switch (GetContentKind()) {
    case Content::Drawing:
        return m_parts[1].get();
    case Content::Picture:
        return m_parts[0].get();
    case Content::Text:
        return m_parts[2].get();
    case Content::None:
        break;
    }
    return nullptr;
}

void CHyperLinkImgBtn::ClearContent()
{
    m_parts[0] = std::make_unique<CDrawImage>();
    m_parts[1] = std::make_unique<CMetaObj>();
    m_parts[2] = std::make_unique<CDrawEdit>();
    // The new parts know no document yet. SetDocument passes the button's own on to them.
    SetDocument(GetDocument());
    m_name.clear();
}

bool CHyperLinkImgBtn::IsAcceptedFile(const QString &path) const
{
    return IsImageFileExt(path) || IsTextFileExt(path) || IsMetafileExt(path) || IsCadFileExt(path) ||
           IsObjectFile(path);
}

std::unique_ptr<CDrawObj> CHyperLinkImgBtn::DrawObjects(const CDrawDoc &page, const CDrawObjList &objects) const
{
    auto drawing = std::make_unique<CMetaObj>();
    drawing->SetDocument(GetDocument());
    drawing->PlaceDrawing(RecordObjects(page, objects), {}, false);
    // FixUpAfterLoad puts this drawing straight into its part, without the step in AcceptDrop that
    // turns line and fill off.
    drawing->SetLineOn(false);
    drawing->SetFillOn(false);
    return drawing;
}

// The objects of a file as one drawing. Buttons in a button would not work.
Result<std::unique_ptr<CDrawObj>> CHyperLinkImgBtn::DrawObjectFile(const QString &path) const
{
    // The objects are read into a board of their own, which is gone on return. Only the recorded
    // drawing leaves this method.
    CMultiDoc board;
    board.OnNewDocument();
    CDrawDoc &page = *board.GetPage(1);
    const Result<CDrawObjList> read = ImportObjectFile(path, page, {0, 0});
    if (!read)
        return read.error();
    if (page.GetObjects().Any(&CDrawObj::IsActionButton))
        return Error(ErrorCode::NotSupported, u"動作設定ボタンは挿入できません！"_s);
    return DrawObjects(page, page.GetObjects());
}

Result<std::unique_ptr<CDrawObj>> CHyperLinkImgBtn::MakeContent(const QString &path) const
{
    if (IsObjectFile(path))
        return DrawObjectFile(path);
    const bool drawing = IsMetafileExt(path) || IsCadFileExt(path);
    // One pointer serves both kinds, since CMetaObj is a CDrawImage too. AcceptDrop later asks
    // IsMetafile to choose the part.
    std::unique_ptr<CDrawImage> content = std::make_unique<CDrawImage>();
    if (drawing)
        content = std::make_unique<CMetaObj>();
    content->SetDocument(GetDocument());
    const Result<> placed = drawing ? content->ReplacePicture(path) : content->PlacePictureFile(path, {}, false);
    if (!placed)
        return placed.error();
    return std::unique_ptr<CDrawObj>(std::move(content));
}

bool CHyperLinkImgBtn::AcceptDrop(const CDropInfo &drop, EditHost *view)
{
    const QString quickText = drop.GetValue(u"クイックテキスト"_s), file = ResolvePath(drop.GetFile());
    // A quick text that is empty but not null still counts as text, and then no file is read.
    const bool isText = !quickText.isNull() || IsTextFileExt(file);
    if (!isText && !IsAcceptedFile(file))
        return false;
    // Returns true although nothing changes: the drop was meant for this button and has been dealt
    // with. False is kept for files that it does not take at all.
    const auto refuse = [view](const QString &why) {
        if (view && !why.isEmpty())
            view->ShowMessage(why);
        return true;
    };
    std::unique_ptr<CDrawObj> content;
    QString text = quickText;
    if (!isText) {
        if (drop.HasScale())
            return refuse(u"画像から挿入してください！"_s);
        Result<std::unique_ptr<CDrawObj>> made = MakeContent(file);
        if (!made)
            return refuse(made.error().text);
        content = std::move(*made);
        content->SetLineOn(false);
        content->SetFillOn(false);
    } else if (quickText.isNull()) {
        const Result<QString> read = LinkedText::Read(file);
        if (!read)
            return refuse(read.error().text);
        text = *read;
    }
    // Everything that can be refused lies before this point, so a file that cannot be read leaves
    // the old content in place.
    Transaction change(view);
    ClearContent();
    if (isText) {
        // Has to follow ClearContent, which replaces the text part and with it any style set
        // earlier.
        InitTextStyle();
        Text().SetText(text);
    } else {
        m_parts[content->IsMetafile() ? 1 : 0] = std::move(content);
    }
    SetAlbumItemText(drop.GetText());
    PlaceContent();
    Invalidate(view);
    SetDocModified();
    change.commit();
    return true;
}

void CHyperLinkImgBtn::InitTextStyle()
{
    // Without a document or a board the text keeps the style it has.
    if (const CMultiDoc *board = GetDocument() ? GetDocument()->GetBoard() : nullptr)
        Text().ApplyDefaultTextStyle(TextDefaultsOf::Quick, board->DefaultAttributes());
}

bool CHyperLinkImgBtn::EditContent(EditHost *view, int mode)
{
    const Content kind = GetContentKind();
    // Other modes, a missing view and buttons that show a picture or drawing return true with
    // nothing done.
    if (mode != 3 || !view || (kind != Content::None && kind != Content::Text))
        return true;
    Transaction change(view);
    if (kind == Content::None) {
        InitTextStyle();
        SetDocModified();
    }
    const bool edited = view->EditText(&Text());
    if (kind == Content::None && GetContentKind() == kind)
        return false; // the style goes again, too
    PlaceContent();
    Invalidate(view);
    change.commit();
    return edited;
}

void CHyperLinkImgBtn::OnDoubleClick(EditHost *view, QPoint)
{
    CDrawObj *content = FindContent();
    // A text is edited inside the transaction of EditContent. A picture or drawing edits itself
    // and is fitted again only if it answers true. A button that shows its sign opens nothing
    // here.
    if (content == &Text())
        EditContent(view, 3);
    else if (content && content->EditContent(view)) // another picture
        PlaceContent();
    Invalidate(view);
}

void CHyperLinkImgBtn::SetContentProperties(const PROPINFO &info)
{
    CDrawObj *content = FindContent();
    if (!content)
        return;
    content->SetPropData(info);
    PlaceContent(); // a larger text needs more room
    SetDocModified();
}

QRectF CHyperLinkImgBtn::GetContentArea() const
{
    const QRectF box = GetPositionRef().normalized().toRectF();
    // The rim follows the shorter side: at bevel 20 a box of 300 by 100 loses 10 on each side and
    // leaves 280 by 80. At bevel 100 the shorter side shrinks to nothing, and PlaceContent leaves
    // the content where it is.
    const double rim = GetForm().bevel / 200 * std::min(box.width(), box.height());
    return box.adjusted(rim, rim, -rim, -rim);
}

// A picture fills the face as far as its proportions allow; a text is as wide as the face, in the middle of its height.
void CHyperLinkImgBtn::PlaceContent()
{
    const Rect area = Rect::fromRectF(GetContentArea());
    CDrawObj *content = FindContent();
    if (!content || area.isEmpty())
        return;
    if (content == &Text()) {
        // The width is fixed to that of the area, and the height starts at one unit for GrowToText
        // to extend.
        Text().SetPosition({area.left, area.top, area.right, area.top + 1});
        Text().GrowToText();
    } else {
        // A picture of 400 by 200 in an area of 280 by 80 becomes 160 by 80.
        content->SetPosition(Rect({}, content->GetPositionRef().size().scaled(area.size(), Qt::KeepAspectRatio)));
    }
    const Rect place = content->GetPositionRef();
    const QPoint by = area.center() - place.center();
    // Content higher than the area starts at its top edge and runs over at the bottom, so the
    // first lines of a long text stay in view. Centring alone would move a text of 120 in an area
    // of 80 up by 20.
    content->SetPosition(place.translated(by.x(), std::max(by.y(), area.top - place.top)));
}

void CHyperLinkImgBtn::SetPosition(const Rect &position)
{
    // The base class goes first, since PlaceContent works from the new box.
    CDrawObj::SetPosition(position);
    PlaceContent();
}

void CHyperLinkImgBtn::FormChanged()
{
    OutlineChanged();
    PlaceContent();
}

void CHyperLinkImgBtn::DrawContent(DrawContext &context, const CDrawObj &content) const
{
    const PainterState state(context.painter);
    // Set before the transform below, which would otherwise move the clip as well.
    context.painter.setClipPath(GetOutline(), Qt::IntersectClip);
    // Other programs turned the content with the button.
    context.painter.setTransform(content.GetTransform().inverted() * GetTransform(), true);
    content.Draw(context);
}

// Its text in another colour, where its own would vanish on the ground.
std::unique_ptr<CDrawObj> CHyperLinkImgBtn::MakeReadableText(const QColor &ground) const
{
    constexpr int leastContrast = 100; // of 255
    const auto grey = [](const QColor &color) { return qGray(color.rgb()); };
    // Black text on the dark ground, whose grey is 45, differs by too little and turns white.
    // Black on white differs by 255, and nullptr tells the caller to draw the text as it is.
    if (GetContentKind() != Content::Text || std::abs(grey(Text().GetTextColor()) - grey(ground)) >= leastContrast)
        return nullptr;
    // The colour changes on a copy, so the text in the document keeps its own.
    std::unique_ptr<CDrawObj> text = Text().Snapshot();
    text->SetTextColor(grey(ground) > 127 ? Qt::black : Qt::white);
    return text;
}

// On: the picture on white, in a frame. Off: half faded on dark. Nothing shines through, since a switch is painted over
// the page each time that it is clicked.
void CHyperLinkImgBtn::DrawSwitch(DrawContext &context) const
{
    constexpr QColor ground(0x2A, 0x2E, 0x35), mark(0xD9, 0x82, 0x2B);
    constexpr double offOpacity = 0.5, frame = 2; // pixels
    QPainter &painter = context.painter;
    const PainterState state(painter);
    const QPainterPath outline = GetOutline();
    painter.setRenderHint(QPainter::Antialiasing);
    painter.fillPath(outline, m_pressed ? Qt::white : ground);
    // Multiplied rather than set, so that an opacity already on the painter still counts.
    painter.setOpacity(painter.opacity() * (m_pressed ? 1 : offOpacity));
    if (const CDrawObj *content = FindContent()) {
        const std::unique_ptr<CDrawObj> readable = MakeReadableText(m_pressed ? Qt::white : ground);
        // As large as the plate allows.
        const QRectF place = content->GetPositionRef().normalized().toRectF();
        const QRectF box = GetPositionRef().normalized().toRectF();
        const double margin = std::min(box.width(), box.height()) / 16;
        // For a box of 320 by 160 the margin is 10, and a picture of 150 by 70 is drawn twice as
        // large. The factor falls below 1 for content larger than the plate. The lower limit of 1
        // avoids a division by zero.
        const double larger = std::min((box.width() - 2 * margin) / std::max(place.width(), 1.0),
                                       (box.height() - 2 * margin) / std::max(place.height(), 1.0));
        const PainterState inner(painter);
        // The clip is set before scaling, so it keeps the true size of the plate. The steps after
        // it then bring the centre of the content onto that of the box.
        painter.setClipPath(outline, Qt::IntersectClip);
        painter.translate(box.center());
        painter.scale(larger, larger);
        painter.translate(-place.center());
        if (content->IsMetafile()) { // dark lines need their paper
            QPainterPath paper;
            paper.addRect(place);
            painter.fillPath(GetTransform().map(paper), Qt::white);
        }
        DrawContent(context, readable ? *readable : *content);
    } else
        painter.fillPath(GetTransform().map(MakeButtonSign(int(m_button.action), GetSignArea())),
                         m_pressed ? GetFillColor() : QColor(Qt::white));
    if (m_pressed) {
        painter.setClipPath(outline, Qt::IntersectClip);
        // The stroke lies half outside the outline, where the clip cuts it off, so the pen is
        // twice as wide as the frame. Dividing by PixelsPerUnit keeps the width in pixels at any
        // zoom: at 0.5 the pen is 8 units wide.
        painter.strokePath(outline, QPen(mark, 2 * frame / context.PixelsPerUnit())); // its inner half
    }
}

// ---- Slide show

void CHyperLinkImgBtn::OnShowPress(EditHost *view, QPoint)
{
    // A switch changes on release alone.
    if (m_switch)
        return;
    m_pressed = true;
    Invalidate(view);
}

void CHyperLinkImgBtn::OnShowRelease(EditHost *view, QPoint)
{
    CMultiDoc *board = GetDocument() ? GetDocument()->GetBoard() : nullptr;
    // The state of a switch lives in the board's log, so without a board there is nothing to
    // change.
    if (m_switch && !board)
        return;
    // If an entry could be removed, the switch was on and is now off; otherwise a new entry turns
    // it on.
    if (m_switch && !board->RemoveLogEntry(*this))
        board->AddLogEntry(*this);
    // Takes the new state of a switch from the log. For a plain button it ends the press.
    Refresh();
    Invalidate(view);
}

void CHyperLinkImgBtn::OnSlideShowChange(EditHost *view)
{
    // This releases switches too; Refresh brings back their state from the log.
    if (std::exchange(m_pressed, false))
        Invalidate(view);
}

bool CHyperLinkImgBtn::Refresh()
{
    const CMultiDoc *board = GetDocument() ? GetDocument()->GetBoard() : nullptr;
    // Only a switch with an entry in the log is on, so for a plain button this is always false.
    const bool on = m_switch && board && board->SlideLog().HasButtonEntry(*this);
    // Stores the new state and tells whether it differs from the one before.
    return std::exchange(m_pressed, on) != on;
}
