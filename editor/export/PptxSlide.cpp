/*
 * Turns one page of a board into the XML of a slide, or of a slide layout if it is a master page,
 * and puts it into the package together with its relations. Write goes through the markup in
 * order: ground, objects, transition, timing. An object is recorded as drawn parts, and these end
 * up as shapes, groups or pictures; sounds, films and metafiles take ways of their own. The
 * methods share one XML writer, one list of relations and the state of the current object, so the
 * order of calls is the order of the elements. Elements stay open as long as the variable returned
 * by Open lives, which is why so many blocks have braces.
 */
#include "editor/export/PptxSlide.h"

#include "editor/document/MultiDoc.h"
#include "editor/document/PageRenderer.h"
#include "editor/drawobj/DrawPoly.h"
#include "editor/drawobj/DrawRect.h"
#include "editor/export/WebLinks.h"
#include "editor/image/DrawImage.h"
#include "editor/show/DibEffect.h"
#include "editor/show/MMediaObj.h"
#include "platform/Paths.h"

#include <QFileInfo>

using namespace Qt::StringLiterals;

namespace {

// Added to the object's own number, which keeps it clear of id 1 at the head of the shape tree:
// object 5 becomes 2005.
constexpr int firstObjectId = 2000;
constexpr char embeddedMedia[] = "http://schemas.microsoft.com/office/2007/relationships/media";
constexpr char embeddedMediaUri[] = "{DAA4B4D4-6D71-4841-9C94-3DE7FCFB9230}";
constexpr char embeddedMediaSpace[] = "http://schemas.microsoft.com/office/powerpoint/2010/main";
// 254 units of the page give 200 pixels, so an area 1270 units wide becomes 1000 pixels wide.
constexpr double pixelsPerUnit = 200 / 254.0; // of what comes as a picture
constexpr size_t mostFigures = 300;           // more than anybody edits one by one

// By the number of the transition on the board: the element and its attributes.
struct Transition
{
    const char *element;
    // A second pair needs the first one filled: WritePptxTransition tests second first and then
    // passes attribute on unchecked.
    const char *attribute = nullptr, *value = nullptr, *second = nullptr, *secondValue = nullptr;
};
// The position is the number, so entries can't be moved. Entry 0 means no transition, and its
// empty element name is not written.
constexpr Transition transitions[] = {
    {""},
    {"p:pull", "dir", "d"},
    {"p:pull"},
    {"p:pull", "dir", "r"},
    {"p:pull", "dir", "u"},
    {"p:pull", "dir", "ld"},
    {"p:pull", "dir", "lu"},
    {"p:pull", "dir", "rd"},
    {"p:pull", "dir", "ru"},
    {"p:strips", "dir", "ld"},
    {"p:strips", "dir", "lu"},
    {"p:strips", "dir", "rd"},
    {"p:strips", "dir", "ru"},
    {"p:fade"},
    {"p:fade"},
    {"p:fade"},
    {"p:zoom", "dir", "in"},
    {"p:zoom"},
    {"p:dissolve"},
    {"p:dissolve"},
    {"p:wipe", "dir", "r"},
    {"p:wipe", "dir", "d"},
    {"p:split", "dir", "in"},
    {"p:split"},
    {"p:split", "orient", "vert", "dir", "in"},
    {"p:split", "orient", "vert"},
    {"p:wipe", "dir", "d"},
    {"p:wipe"},
    {"p:wipe", "dir", "r"},
    {"p:wipe", "dir", "u"},
    {"p:circle"},
    {"p:diamond"},
    {"p:plus"},
    {"p:wheel", "spokes", "1"},
    {"p:wheel", "spokes", "2"},
    {"p:wheel", "spokes", "3"},
    {"p:wheel", "spokes", "4"},
    {"p:wheel", "spokes", "8"},
};
// WritePptxTransition checks its index against transitionCount alone, so a shorter table would be
// read past its end.
static_assert(std::size(transitions) == transitionCount);

// Null means that the target is no command of the show; MakeLink then looks for a particular page.
const char *ShowAction(int target)
{
    switch (target) {
    case PageTarget::Next:
        return "nextslide";
    case PageTarget::Previous:
        return "previousslide";
    case PageTarget::First:
    case PageTarget::Home:
        return "firstslide";
    case PageTarget::Last:
        return "lastslide";
    case PageTarget::LastShown:
        return "lastslideviewed";
    case PageTarget::EndOfShow:
        return "endshow";
    default:
        return nullptr;
    }
}

// The page whose ground shows: a master page lends its own, unless it has none.
const CDrawDoc &GroundOf(const CDrawDoc &page)
{
    // Callers rely on getting a reference to the page itself when no master lends a ground: Write
    // compares addresses to see whose ground it is.
    const CDrawDoc *master = page.IsMasterPage() ? nullptr : page.GetBoard()->GetAppliedMasterPage(&page);
    return master && master->Settings().back.back.kind != PageBackground::None ? *master : page;
}

} // namespace

void AddPptxGroupHead(XmlWriter &xml, int id, const char *name)
{
    const auto head = xml.Open("p:nvGrpSpPr");
    xml.Add("p:cNvPr", {{"id", id}, {"name", name}});
    xml.Add("p:cNvGrpSpPr");
    xml.Add("p:nvPr");
}

// The tree is itself a group and takes id 1; its properties stay empty because it has no place or
// size of its own.
void AddPptxTreeHead(XmlWriter &xml)
{
    AddPptxGroupHead(xml, 1, "");
    xml.Add("p:grpSpPr");
}

// Paints in the coordinates of the area onto a transparent image. The longer side is held to 5000
// pixels: 10000 by 2000 units at 200/254 would exceed that, so the scale drops to 0.5 and the
// image is 5000 by 1000.
QImage PaintArea(const QRectF &area, double pixelsPerUnit, const std::function<void(QPainter &)> &paint)
{
    constexpr double longest = 5000;
    const double scale = std::min(pixelsPerUnit, longest / std::max({area.width(), area.height(), 1.0}));
    // A level or upright line has an area without height or width; it still needs one pixel, as
    // nothing can be painted on an empty image.
    const QSize size = (area.size() * scale).toSize().expandedTo({1, 1});
    QImage image(size, QImage::Format_ARGB32_Premultiplied);
    image.fill(Qt::transparent);
    QPainter painter(&image);
    painter.setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform);
    // The scale is taken again from the rounded size, so that the area fills the image exactly.
    // The lower bound of 1 avoids dividing by zero.
    painter.scale(size.width() / std::max(area.width(), 1.0), size.height() / std::max(area.height(), 1.0));
    painter.translate(-area.topLeft());
    paint(painter);
    return image;
}

// The smaller ratio makes the whole page fit, and m_corner centres it, in units of the page. A
// slide of 12192000 by 6858000 and a page of 2000 by 1500 give ratios of 6096 and 4572; with 4572
// the slide is about 2667 units wide, so the corner is (333, 0). m_corner is computed from m_emu,
// which therefore has to be declared before it in the class.
PptxSlide::PptxSlide(PptxPackage &package, const PptxBoard &board, const CDrawDoc &page)
    : m_package(package), m_board(board), m_page(page),
      m_emu(std::min(double(board.size.width()) / page.GetExtent().width(),
                     double(board.size.height()) / page.GetExtent().height())),
      m_corner(qRound((board.size.width() / m_emu - page.GetExtent().width()) / 2),
               qRound((board.size.height() / m_emu - page.GetExtent().height()) / 2))
{}

// The first call after WriteObject has set m_objectId hands out the object's own id, and later
// calls count up from m_nextId. So the outermost shape or group carries the object's id, and what
// lies in it gets fresh ones.
int PptxSlide::NextId()
{
    const int own = std::exchange(m_objectId, -1);
    return own != -1 ? own : m_nextId++;
}

void PptxSlide::Write(int number)
{
    const bool layout = m_page.IsMasterPage();
    const CDrawDoc *master = layout ? nullptr : m_page.GetBoard()->GetAppliedMasterPage(&m_page);
    // A layout lies on slides as on pages of its own size; on others its objects are drawn.
    const bool wears = master && master->GetExtent() == m_page.GetExtent();
    // The first relation has a fixed id; the others use the id that Add returns. A layout is
    // numbered by the place of its master page, so a master at index 2 is slideLayout3.xml. A
    // slide without a master still has to name a layout and takes the first.
    if (layout)
        m_relations.Add(u"rId1"_s, "slideMaster", u"../slideMasters/slideMaster1.xml"_s);
    else
        m_relations.Add(
            u"rId1"_s, "slideLayout",
            u"../slideLayouts/slideLayout%1.xml"_s.arg(master ? m_page.GetBoard()->GetPageIndex(master) + 1 : 1));
    m_xml.BeginDocument();
    {
        // A slide that doesn't wear its layout switches the layout's shapes off with showMasterSp.
        // Otherwise they would show in addition to the objects of the master drawn on the slide
        // itself.
        const auto root = m_xml.Open(
            layout ? "p:sldLayout" : "p:sld",
            {{"xmlns:a", "http://schemas.openxmlformats.org/drawingml/2006/main"},
             {"xmlns:r", "http://schemas.openxmlformats.org/officeDocument/2006/relationships"},
             {"xmlns:p", "http://schemas.openxmlformats.org/presentationml/2006/main"},
             {"preserve", layout ? u"1"_s : QString()},
             {"showMasterSp", layout || wears ? QString() : u"0"_s},
             {"show", layout || m_page.IsPageShown() ? QString() : u"0"_s}});
        {
            const auto content = m_xml.Open("p:cSld", {{"name", m_page.GetName()}});
            // The ground of a layout shows on its slides.
            if (layout ? m_page.Settings().back.back.kind != PageBackground::None
                       : !wears || &GroundOf(m_page) == &m_page)
                WritePptxBackground();
            const auto tree = m_xml.Open("p:spTree");
            AddPptxTreeHead(m_xml);
            if (master && !wears)
                WritePptxObjects(*master);
            // Later shapes lie on top: the master's objects come first, then those of the page,
            // and the covers last, since they must hide whatever hangs over.
            WritePptxObjects(m_page);
            CoverBesidePage();
            // Leaving here closes the open elements but adds no part to the package.
            if (m_package.HasFailed())
                return;
        }
        {
            const auto colors = m_xml.Open("p:clrMapOvr");
            m_xml.Add("a:masterClrMapping");
        }
        // The timing needs m_media, which WriteMedia fills while the tree is written, so it can't
        // move further up.
        if (!layout) {
            WritePptxTransition();
            WritePptxTiming();
        }
    }
    const QString folder = layout ? u"ppt/slideLayouts/"_s : u"ppt/slides/"_s;
    const QString name = (layout ? u"slideLayout%1.xml"_s : u"slide%1.xml"_s).arg(number);
    // Finish comes after the block above, when the root element is closed. The relations are
    // turned into XML last because links, pictures and sounds add theirs along the way.
    m_package.AddPart(folder + name, m_xml.Finish());
    m_package.AddPart(folder + u"_rels/"_s + name + u".rels"_s, m_relations.ToXml());
}

// May run twice for one slide, first with the master and then with the page. m_hangsOver gathers
// the result of both runs, and the paper is that of the slide's page even for objects of the
// master.
void PptxSlide::WritePptxObjects(const CDrawDoc &page)
{
    m_recorder = std::make_unique<PartRecorder>();
    const QRectF paper({}, m_page.GetExtent());
    for (const CDrawObj *object : GetShownObjects(page)) {
        m_hangsOver |= !paper.contains(object->GetOutlineBounds());
        if (!m_package.HasFailed())
            WriteObject(*object);
    }
}

// Paper ends where the page does, whatever hangs over its edge. Slides may go on there.
void PptxSlide::CoverBesidePage()
{
    // One of the two is 0, because the constructor makes the page fill the slide in at least one
    // direction. So the strips lie either left and right or above and below.
    const int x = m_corner.x(), y = m_corner.y();
    const Rect page({}, m_page.GetExtent());
    if (m_corner.isNull() || !m_hangsOver)
        return;
    const BACKINFO &ground = GroundOf(m_page).Settings().back;
    constexpr int more = 10; // no line is left at the edge of the slide
    // With x = 333 and page.right = 2000, the left strip runs from -343 to 0. Moved by 2343 it
    // runs from 2000 to 2343, which is 10 units past the edge of the slide at 2333.
    const Rect before = x > 0 ? Rect(-x - more, -more, 0, page.bottom + more)
                              : Rect(-more, -y - more, page.right + more, 0);
    for (const Rect &beside :
         {before, before.translated(x > 0 ? QPoint(page.right + x + more, 0) : QPoint(0, page.bottom + y + more))}) {
        CDrawRect cover(beside, nullptr);
        cover.SetLineOn(false);
        // Beside a picture or a gradation the strips are white, like the margins that
        // PictureOfGround leaves.
        cover.SetFillColor(ground.back.kind == PageBackground::Colour ? ground.color : QColor(Qt::white));
        WriteObject(cover);
    }
}

// ---- The page

QImage PptxSlide::PictureOfGround(const CDrawDoc &page) const
{
    const BACKINFO &back = page.Settings().back;
    const bool gradation = back.back.kind == PageBackground::Gradation;
    const QSizeF size = page.GetExtent();
    // A gradation is painted with half as many pixels each way: 2540 units become 1000 pixels
    // instead of 2000.
    const double scale = pixelsPerUnit * (gradation ? 0.5 : 1);
    // The picture itself will do if it has fewer pixels than would be painted: for a page 2540
    // units wide, one of 1200 pixels is returned as it is, while one of 3000 is painted at 2000.
    // With margins this doesn't work, as the slide would stretch it over them too.
    if (!gradation && back.imageMode == BackgroundImageMode::Stretched)
        if (const QImage small = page.GetBackgroundImage();
            m_corner.isNull() && !small.isNull() && small.width() < size.width() * scale)
            return small; // slides stretch it as well
    // The whole slide in units of the page, with the margin on both sides, since the ground of a
    // slide has no place of its own and fills it all.
    const QSizeF slide = size + QSizeF(m_corner.x(), m_corner.y()) * 2;
    QImage image((slide * scale).toSize(), QImage::Format_RGB32);
    image.fill(Qt::white);
    QPainter painter(&image);
    painter.scale(image.width() / slide.width(), image.height() / slide.height());
    painter.translate(m_corner);
    painter.setClipRect(QRectF({}, size));
    // With an empty list of objects and the master switched off, the ground is what remains to be
    // painted. The list must outlive the call because the options hold its address.
    const CDrawObjList none;
    PageOptions options;
    options.purpose = DrawContext::Purpose::Slides;
    options.master = false;
    options.objects = &none;
    paintPage(painter, page, options);
    painter.end();
    return image;
}

// Also runs for a slide whose master has another size; the master's ground is then written into
// the slide. Pictures and gradations go in as one picture, a colour as a plain fill, and other
// kinds as white.
void PptxSlide::WritePptxBackground()
{
    const CDrawDoc &page = GroundOf(m_page);
    const BACKINFO &back = page.Settings().back;
    const auto ground = m_xml.Open("p:bg");
    const auto properties = m_xml.Open("p:bgPr");
    if (back.back.kind == PageBackground::Image || back.back.kind == PageBackground::Gradation) {
        WritePictureFill("a:blipFill", AddImage(PictureOfGround(page)), 1);
    } else {
        WriteSolidFill(back.back.kind == PageBackground::Colour ? back.color : QColor(Qt::white));
    }
    m_xml.Add("a:effectLst");
}

void PptxSlide::WritePptxTransition()
{
    const CSlideShowInfo &show = m_page.Settings().slide;
    // Settings that equal the defaults need no element at all.
    if (show == CSlideShowInfo())
        return;
    const int wait = show.advanceAutomatically ? show.secondsUntilAdvance * 1000 : 0;
    const auto transition = m_xml.Open("p:transition", {{"spd", "med"},
                                                        {"advClick", show.advanceOnClick ? QString() : u"0"_s},
                                                        {"advTm", wait ? QString::number(wait) : QString()}});
    // A number outside the table falls back to entry 0. That has no attributes, and as moves is
    // false, no child element is written for it.
    const bool moves = show.transition > 0 && show.transition < transitionCount;
    const Transition &t = transitions[moves ? show.transition : 0];
    if (t.second)
        m_xml.Add(t.element, {{t.attribute, t.value}, {t.second, t.secondValue}});
    else if (t.attribute)
        m_xml.Add(t.element, {{t.attribute, t.value}});
    else if (moves)
        m_xml.Add(t.element);
    // Must be called while p:transition is still open, as the sound action is a child of it and
    // follows the effect.
    WriteSlideSound();
}

void PptxSlide::WriteSlideSound()
{
    const CSlideShowInfo &show = m_page.Settings().slide;
    // Stopping the earlier sound wins over a sound file of this page: an action holds one or the
    // other.
    if (show.stopPreviousSound) {
        const auto action = m_xml.Open("p:sndAc");
        m_xml.Add("p:endSnd");
        return;
    }
    const QString sound = show.soundFile.isEmpty()
                              ? QString()
                              : m_package.AddSlideSound(show.soundFile,
                                                        m_board.sounds.GetSource(show.soundFile, m_page));
    // Covers both a page without a sound and a file that could not be added. It is tested before
    // p:sndAc is opened, so no empty action is left behind.
    if (sound.isEmpty())
        return;
    const auto action = m_xml.Open("p:sndAc");
    const auto start = m_xml.Open("p:stSnd", {{"loop", show.repeatSound ? u"1"_s : QString()}});
    m_xml.Add("p:snd", {{"r:embed", m_relations.Add("audio", sound)}, {"name", GetFileName(show.soundFile)}});
}

// Sounds and films wait for a click.
void PptxSlide::WritePptxTiming()
{
    if (m_media.isEmpty())
        return;
    const auto timing = m_xml.Open("p:timing");
    const auto list = m_xml.Open("p:tnLst");
    const auto together = m_xml.Open("p:par");
    const auto root = m_xml.Open("p:cTn",
                                 {{"id", 1}, {"dur", "indefinite"}, {"restart", "never"}, {"nodeType", "tmRoot"}});
    const auto children = m_xml.Open("p:childTnLst");
    // Counts time nodes, which are numbered apart from the shapes: the root has 1 and the media
    // get 2, 3 and so on.
    int id = 1;
    for (const Media &media : std::as_const(m_media)) {
        const auto kind = m_xml.Open(media.sound ? "p:audio" : "p:video");
        const auto node = m_xml.Open("p:cMediaNode", {{"vol", 80000}});
        {
            const auto time = m_xml.Open("p:cTn", {{"id", ++id}, {"fill", "hold"}, {"display", 0}});
            {
                const auto start = m_xml.Open("p:stCondLst");
                // An indefinite delay keeps the node from starting by itself when the slide
                // appears.
                m_xml.Add("p:cond", {{"delay", "indefinite"}});
            }
            if (media.sound) {
                const auto end = m_xml.Open("p:endCondLst");
                const auto condition = m_xml.Open("p:cond", {{"evt", "onStopAudio"}, {"delay", 0}});
                const auto target = m_xml.Open("p:tgtEl");
                m_xml.Add("p:sldTgt");
            }
        }
        const auto target = m_xml.Open("p:tgtEl");
        // This has to be the id written in the p:cNvPr of the picture; it is how the node finds
        // its shape.
        m_xml.Add("p:spTgt", {{"spid", media.shape}});
    }
}

// ---- Objects

std::optional<PptxSlide::Link> PptxSlide::MakeLink(const CDrawObj &object)
{
    // An empty result means that a click does nothing. Relations are added only once a usable
    // target is found, so none is left without a user.
    const CHyperLink *link = LinkOnClick(object);
    if (!link)
        return {};
    const QString target = link->GetTarget();
    switch (link->GetKind()) {
    case CHyperLink::Page: {
        const auto &to = static_cast<const CPageLink &>(*link);
        // Commands of the show need no relation, hence the empty id.
        if (const char *action = ShowAction(to.GetAction()))
            return Link{u""_s, u"ppaction://hlinkshowjump?jump="_s + QString::fromLatin1(action)};
        // The number of a slide is its place in the export plus one: place 4 is slide5.xml. A page
        // that is not among the slides gets no link.
        const qsizetype place = m_board.slides.indexOf(to.GetPage());
        if (place < 0)
            return {};
        // Targets are relative to the folder of the part, and layouts lie in a folder beside that
        // of the slides.
        const QString slide = (m_page.IsMasterPage() ? u"../slides/slide%1.xml"_s : u"slide%1.xml"_s).arg(place + 1);
        return Link{m_relations.Add("slide", slide), u"ppaction://hlinksldjump"_s};
    }
    case CHyperLink::Web: {
        const QString address = WebAddress(target);
        // The last argument marks a target outside the package, here and for files.
        return address.isEmpty() ? std::optional<Link>() : Link{m_relations.Add("hyperlink", address, true), {}};
    }
    case CHyperLink::File: {
        if (target.isEmpty())
            return {};
        // The encoded form of a URL is plain ASCII, so reading it as Latin-1 loses nothing.
        const QUrl url = QUrl::fromLocalFile(object.ResolvePath(target));
        return Link{m_relations.Add("hyperlink", QString::fromLatin1(url.toEncoded()), true),
                    u"ppaction://hlinkfile"_s};
    }
    default:
        return {};
    }
}

// Sets the id and the link of the current object before anything is written, as the writing
// methods take them from the members. A metafile that is not loaded is drawn and recorded like
// other objects.
void PptxSlide::WriteObject(const CDrawObj &object)
{
    m_objectId = object.GetId() + firstObjectId;
    // Objects of a master drawn on the slide may also share a number with those of the page. If 7
    // comes twice, the first is 2007 and the second gets the next free id.
    if (m_known.contains(m_objectId)) // damaged boards may have a number twice
        m_objectId = m_nextId++;
    m_known += m_objectId;
    m_link = MakeLink(object);
    if (object.IsSoundObject() || object.IsMovieObject())
        WriteMedia(static_cast<const CMMediaObj &>(object));
    else if (object.IsMetafile() && object.IsLoaded())
        WriteMetafile(object);
    else
        WriteParts(object, m_recorder->Record(object));
}

namespace {

// The object as it looks on the page.
QImage PictureOf(const CDrawObj &object, const QRectF &area, const QBrush &ground = Qt::NoBrush,
                 ContentTarget *content = nullptr)
{
    // Without a ground the brush paints nothing and the picture stays transparent. A content
    // target is offered texts, pictures and shadows before they are painted.
    return PaintArea(area, pixelsPerUnit, [&](QPainter &painter) {
        painter.fillRect(area, ground);
        DrawContext context(painter, DrawContext::Purpose::Slides);
        context.content = content;
        object.Draw(context);
    });
}

// Leaves the texts out of a picture.
class WithoutTexts : public ContentTarget
{
    // True claims the text as dealt with, so it isn't painted; the false of the others lets the
    // painting go on.
    bool TakeText(const QPainter &, const CVectText &, const TextFrame &) override { return true; }
    bool TakePicture(const QPainter &, const CDrawImage &) override { return false; }
    bool TakeShadow(const CShadowData &) override { return false; }
};

// What fades towards its edge is drawn as many see-through copies: they become one picture.
void JoinSoftAreas(std::vector<DrawnPart> &parts)
{
    constexpr int fewest = 10;
    // Gives the figure if it has no outline and a plain, see-through fill, otherwise null.
    const auto softArea = [](const DrawnPart &part) -> const DrawnPart::Figure * {
        const auto *figure = std::get_if<DrawnPart::Figure>(&part.what);
        const bool soft = figure && figure->pen.style() == Qt::NoPen && figure->brush.style() == Qt::SolidPattern &&
                          figure->brush.color().alpha() < 255;
        return soft ? figure : nullptr;
    };
    for (auto first = parts.begin(); first != parts.end(); ++first) {
        // If the first part isn't soft, the run is empty and the loop moves on by one.
        const auto last = std::find_if_not(first, parts.end(), softArea);
        if (last - first < fewest)
            continue;
        QRectF area;
        for (auto part = first; part != last; ++part)
            area |= softArea(*part)->path.boundingRect();
        // Painted before the first part is overwritten, since the paths and brushes are still read
        // from the parts.
        const QImage image = PaintArea(area, pixelsPerUnit, [&](QPainter &painter) {
            for (auto part = first; part != last; ++part)
                painter.fillPath(softArea(*part)->path, softArea(*part)->brush);
        });
        // The picture takes the place of the run, which keeps the stacking order: 15 parts with a
        // run of 12 become 4. Erasing makes iterators behind it invalid, so first is set anew to
        // the picture, and the loop goes on with the part after it.
        first->what = DrawnPart::Pixels{image, area, {}};
        first = std::prev(parts.erase(std::next(first), last));
    }
}

} // namespace

// Finds the simplest form that holds the parts: a single shape or picture, a figure with its text,
// a line with its heads, or else a group. The parts are passed by value because they are joined
// and replaced here.
void PptxSlide::WriteParts(const CDrawObj &object, std::vector<DrawnPart> parts)
{
    JoinSoftAreas(parts);
    if (parts.empty())
        return;
    const QRectF bounds = object.GetBoundRect().normalized().toRectF();
    const auto isText = [](const DrawnPart &part) { return std::holds_alternative<DrawnPart::Text>(part.what); };
    // Texts don't count and stay editable: 310 figures with 2 texts become one picture with the 2
    // texts above it. The picture is drawn anew from the object, not put together from the parts.
    if (parts.size() - std::ranges::count_if(parts, isText) > mostFigures) {
        WithoutTexts others;
        std::erase_if(parts, std::not_fn(isText));
        parts.insert(parts.begin(),
                     DrawnPart{DrawnPart::Pixels{PictureOf(object, bounds, Qt::NoBrush, &others), bounds, {}}});
    }
    if (parts.size() == 1) {
        WritePart(object, parts.front());
        return;
    }
    // A figure with its text is one shape.
    const auto textOf = [&](size_t i) -> const DrawnPart::Text * {
        const auto *figure = std::get_if<DrawnPart::Figure>(&parts[i].what);
        const auto *text = i + 1 < parts.size() ? std::get_if<DrawnPart::Text>(&parts[i + 1].what) : nullptr;
        // The text must be placed by the object's own transform. Among more than two parts the
        // figure must also be the object's outline, so that the text doesn't end up in some other
        // figure of the drawing.
        const bool own = figure && text && text->place == object.GetTransform() &&
                         (parts.size() == 2 || figure->path == object.GetOutline());
        return own ? text : nullptr;
    };
    if (parts.size() == 2 && textOf(0)) {
        WriteFigure(object, parts[0], textOf(0));
        return;
    }
    // The heads of a line belong to it.
    const ObjectStyle &style = object.GetStyle();
    const auto *line = std::get_if<DrawnPart::Figure>(&parts.front().what);
    // Three parts are the line and a head at each end. The recorded heads are dropped, and the
    // style passed to WriteFigure describes them instead.
    if (line && object.IsOpenOutline() && (style.startEnd.IsDrawn() || style.endEnd.IsDrawn()) && parts.size() <= 3 &&
        (dynamic_cast<const CDrawPoly *>(&object) || dynamic_cast<const CDrawRect *>(&object))) {
        DrawnPart whole = parts.front();
        std::get<DrawnPart::Figure>(whole.what).path = object.GetOutline();
        WriteFigure(object, whole, nullptr, &style);
        return;
    }
    const auto group = m_xml.Open("p:grpSp");
    // The group is the first to ask for an id and so gets the object's own.
    AddPptxGroupHead(m_xml, NextId(), "Group");
    {
        const auto properties = m_xml.Open("p:grpSpPr");
        const auto place = m_xml.Open("a:xfrm");
        // The group and the space of its children have the same corner and size, so the children
        // keep their coordinates on the slide unscaled. The least size of 1 keeps a flat object
        // from having an extent of 0.
        const int width = std::max(1, Emu(bounds.width())), height = std::max(1, Emu(bounds.height()));
        WriteCorner("a:off", bounds.topLeft());
        m_xml.Add("a:ext", {{"cx", width}, {"cy", height}});
        WriteCorner("a:chOff", bounds.topLeft());
        m_xml.Add("a:chExt", {{"cx", width}, {"cy", height}});
    }
    // Where a figure has its text, i++ steps onto the text and the loop steps past it: after parts
    // 0 and 1 comes 2, and the text isn't written twice.
    for (size_t i = 0; i < parts.size(); ++i)
        if (const DrawnPart::Text *text = textOf(i))
            WriteFigure(object, parts[i++], text);
        else
            WritePart(object, parts[i]);
}

// Drawings keep their lines.
void PptxSlide::WriteMetafile(const CDrawObj &object)
{
    // Recording takes a list of objects, so this one goes into a list of its own, which also gives
    // the area where the drawing is placed.
    CDrawObjList list{const_cast<CDrawObj *>(&object)};
    WriteDrawing(m_package.AddMedia(RecordObjects(m_page, list).emf(), u"emf"_s),
                 {list.GetUnionRect().normalized().toRectF(), 0, {}});
}

void PptxSlide::WriteMedia(const CMMediaObj &object)
{
    const QRectF area = object.GetPositionRef().normalized().toRectF();
    const bool sound = object.IsSoundObject();
    // Some programs show what is transparent in black: the shape rounds the corners.
    const bool plate = sound && !object.IsMissing();
    // The ground fills the corners of a sound's picture, and the roundRect below cuts them off
    // again.
    const QString poster = AddImage(PictureOf(object, area, plate ? QBrush(CSoundObj::ground) : Qt::NoBrush));
    const char *kind = sound ? "audio" : "video";
    QString linked, embedded;
    // A web video is linked by its address and has nothing to embed. If there is no usable address
    // or the media can't be added, the poster remains as a plain picture.
    if (object.IsWebVideo()) {
        if (const QString address = WebAddress(object.GetTagText()); !address.isEmpty())
            linked = m_relations.Add(kind, address, true);
    } else if (IsSoundFileExt(object.GetTagText()) || IsMovieFileExt(object.GetTagText())) {
        // Others have no type there, and would make the whole file unreadable.
        const picture::Source source = object.GetPlaySource();
        const QString extension = QFileInfo(object.GetTagText()).suffix();
        QString media;
        if (!source.isBytes())
            media = m_package.AddMediaFile(source.path(), extension);
        else if (const Result<QByteArray> bytes = source.bytes())
            media = m_package.AddMedia(*bytes, extension);
        // Both relations lead to the same part: one for the audio or video element, one for the
        // p14:media extension.
        if (!media.isEmpty()) {
            linked = m_relations.Add(kind, media);
            embedded = m_relations.Add(embeddedMedia, media);
        }
    }
    // Kept for the timing, because NextId below resets m_objectId.
    const int id = m_objectId;
    const auto shape = m_xml.Open("p:pic");
    {
        const auto head = m_xml.Open("p:nvPicPr");
        {
            const auto name = m_xml.Open("p:cNvPr", {{"id", NextId()}, {"name", GetFileName(object.GetTagText())}});
            if (!linked.isEmpty())
                m_xml.Add("a:hlinkClick", {{"r:id", u""_s}, {"action", "ppaction://media"}});
        }
        {
            const auto locks = m_xml.Open("p:cNvPicPr");
            m_xml.Add("a:picLocks", {{"noRot", 1}, {"noChangeAspect", 1}});
        }
        const auto properties = m_xml.Open("p:nvPr");
        if (!linked.isEmpty()) {
            m_xml.Add(sound ? "a:audioFile" : "a:videoFile", {{"r:link", linked}});
            // Without a link there is nothing to play, so the timing gets no node for this shape.
            m_media += {id, sound};
        }
        if (!embedded.isEmpty()) {
            const auto extensions = m_xml.Open("p:extLst");
            const auto extension = m_xml.Open("p:ext", {{"uri", embeddedMediaUri}});
            m_xml.Add("p14:media", {{"xmlns:p14", embeddedMediaSpace}, {"r:embed", embedded}});
        }
    }
    WritePictureFill("p:blipFill", poster, 1);
    const auto properties = m_xml.Open("p:spPr");
    WriteTransform({area, 0, {}});
    // The corner goes in as a fraction of 100000: 0.1 would be written as 10000.
    if (plate)
        WritePreset("roundRect", {{"adj", qRound(CSoundObj::corner * 100'000)}});
    else
        WritePreset("rect");
}

QString PptxSlide::AddImage(const QImage &image)
{
    constexpr int large = 500 * 500; // from there on photographs as JPEG are much smaller
    // An image with an alpha channel may still be opaque throughout. The scan goes row by row,
    // since rows can be padded, and ends at the first row with a pixel below 255.
    bool opaque = !image.hasAlphaChannel();
    if (!opaque) {
        const QImage alpha = image.convertToFormat(QImage::Format_Alpha8);
        opaque = true;
        for (int y = 0; y < alpha.height() && opaque; ++y)
            opaque = std::all_of(alpha.constScanLine(y), alpha.constScanLine(y) + alpha.width(),
                                 [](uchar a) { return a == 255; });
    }
    // JPEG has no transparency, so it is used for opaque images alone. 500 by 500 pixels is still
    // PNG, 501 by 500 is JPEG.
    const bool photo = opaque && image.width() * image.height() > large;
    const Result<QByteArray> bytes = picture::encode(opaque ? image.convertToFormat(QImage::Format_RGB32) : image,
                                                     photo ? PictureKind::Jpeg : PictureKind::Png);
    // An image that can't be encoded gives an empty name.
    return bytes ? m_package.AddMedia(*bytes, photo ? u"jpg"_s : u"png"_s) : QString();
}
