/*
 * Writes a board as a PowerPoint package. The export first settles one slide size from the extent
 * that most pages share, then writes the frame of fixed parts: content types, presentation,
 * master, theme and the relationships between them. After that the pages are written in parallel,
 * the leading master pages as layouts and the rest as slides. The frame names those parts before
 * they exist, so file names, relationship ids and counts have to agree between the functions here
 * and the numbering of the pages. Failures to write gather in the package and come out when it is
 * finished; the target file is replaced by the commit at the end.
 */
#include "editor/export/PptxExport.h"

#include "editor/document/MultiDoc.h"
#include "editor/export/PptxSlide.h"
#include "platform/WriteFile.h"

#include <QSaveFile>

using namespace Qt::StringLiterals;

// The parts that every file has, and those that list the others.

namespace {

constexpr char mainSpace[] = "http://schemas.openxmlformats.org/presentationml/2006/main";
constexpr char drawingSpace[] = "http://schemas.openxmlformats.org/drawingml/2006/main";
constexpr char relationSpace[] = "http://schemas.openxmlformats.org/officeDocument/2006/relationships";
// Just above 2^31, too large for a signed int. The master takes the number before it and the
// layouts count up from it, since masters and layouts share one range of ids.
constexpr quint32 firstLayoutId = 2'147'483'649;
// Slide ids below 256 are not valid in presentations.
constexpr int firstSlideId = 256;

constexpr std::pair<const char *, const char *> contentTypes[] = {
    {"rels", "application/vnd.openxmlformats-package.relationships+xml"},
    {"xml", "application/xml"},
    {"png", "image/png"},
    {"jpg", "image/jpeg"},
    {"emf", "image/x-emf"},
    {"mpg", "video/mpeg"},
    {"mpeg", "video/mpeg"},
    {"avi", "video/avi"},
    {"wmv", "video/x-ms-wmv"},
    {"mov", "video/quicktime"},
    {"qt", "video/quicktime"},
    {"mp4", "video/mp4"},
    {"m2t", "video/mp2t"},
    {"wav", "audio/wav"},
    {"mp3", "audio/mpeg"},
    {"wma", "audio/x-ms-wma"},
    {"mid", "audio/midi"},
    {"rmi", "audio/midi"},
    {"aiff", "audio/aiff"},
};

QByteArray ContentTypes(int slides, int layouts)
{
    XmlWriter xml;
    xml.BeginDocument();
    const auto types = xml.Open("Types", {{"xmlns", "http://schemas.openxmlformats.org/package/2006/content-types"}});
    for (const auto &[extension, type] : contentTypes)
        xml.Add("Default", {{"Extension", extension}, {"ContentType", type}});
    const auto part = [&](const QString &name, const char *kind) {
        xml.Add("Override", {{"PartName", u"/ppt/"_s + name},
                             {"ContentType",
                              u"application/vnd.openxmlformats-officedocument.%1+xml"_s.arg(QLatin1StringView(kind))}});
    };
    part(u"presentation.xml"_s, "presentationml.presentation.main");
    part(u"slideMasters/slideMaster1.xml"_s, "presentationml.slideMaster");
    part(u"theme/theme1.xml"_s, "theme");
    for (int i = 1; i <= layouts; ++i)
        part(u"slideLayouts/slideLayout%1.xml"_s.arg(i), "presentationml.slideLayout");
    for (int i = 1; i <= slides; ++i)
        part(u"slides/slide%1.xml"_s.arg(i), "presentationml.slide");
    return xml.Finish();
}

// Slide ids and relationship ids run side by side: rId1 is the master, so the third slide (i = 2)
// gets id 258 and rId4, which AddFrame ties to slides/slide3.xml.
QByteArray Presentation(int slides, QSize size)
{
    XmlWriter xml;
    xml.BeginDocument();
    const auto root = xml.Open("p:presentation",
                               {{"xmlns:a", drawingSpace}, {"xmlns:r", relationSpace}, {"xmlns:p", mainSpace}});
    {
        const auto masters = xml.Open("p:sldMasterIdLst");
        xml.Add("p:sldMasterId", {{"id", firstLayoutId - 1}, {"r:id", "rId1"}});
    }
    {
        const auto list = xml.Open("p:sldIdLst");
        for (int i = 0; i < slides; ++i)
            xml.Add("p:sldId", {{"id", firstSlideId + i}, {"r:id", u"rId%1"_s.arg(i + 2)}});
    }
    xml.Add("p:sldSz", {{"cx", size.width()}, {"cy", size.height()}});
    xml.Add("p:notesSz", {{"cx", size.width()}, {"cy", size.height()}});
    return xml.Finish();
}

// An empty page in white.
void AddEmptyContent(XmlWriter &xml, bool ground)
{
    const auto content = xml.Open("p:cSld");
    // Only the master has a ground of its own; a layout without one shows the master's.
    if (ground) {
        const auto background = xml.Open("p:bg");
        const auto properties = xml.Open("p:bgPr");
        {
            const auto fill = xml.Open("a:solidFill");
            xml.Add("a:srgbClr", {{"val", "ffffff"}});
        }
        xml.Add("a:effectLst");
    }
    const auto tree = xml.Open("p:spTree");
    AddPptxTreeHead(xml);
}

QByteArray Master(int layouts)
{
    XmlWriter xml;
    xml.BeginDocument();
    const auto root = xml.Open("p:sldMaster",
                               {{"xmlns:a", drawingSpace}, {"xmlns:r", relationSpace}, {"xmlns:p", mainSpace}});
    AddEmptyContent(xml, true);
    xml.Add("p:clrMap", {{"bg1", "lt1"},
                         {"tx1", "dk1"},
                         {"bg2", "lt2"},
                         {"tx2", "dk2"},
                         {"accent1", "accent1"},
                         {"accent2", "accent2"},
                         {"accent3", "accent3"},
                         {"accent4", "accent4"},
                         {"accent5", "accent5"},
                         {"accent6", "accent6"},
                         {"hlink", "hlink"},
                         {"folHlink", "folHlink"}});
    {
        const auto list = xml.Open("p:sldLayoutIdLst");
        // Two layouts get the ids 2147483649 and 2147483650 with rId1 and rId2; AddFrame gives the
        // same rIds to their files.
        for (int i = 0; i < layouts; ++i)
            xml.Add("p:sldLayoutId", {{"id", firstLayoutId + quint32(i)}, {"r:id", u"rId%1"_s.arg(i + 1)}});
    }
    const auto styles = xml.Open("p:txStyles");
    // Sizes are in hundredths of a point: 4400 is 44 points.
    for (const auto &[style, size] : {std::pair("p:titleStyle", 4400), {"p:bodyStyle", 2000}, {"p:otherStyle", 1800}}) {
        const auto text = xml.Open(style);
        const auto level = xml.Open("a:lvl1pPr", {{"algn", "l"}});
        const auto look = xml.Open("a:defRPr", {{"sz", size}});
        {
            const auto fill = xml.Open("a:solidFill");
            xml.Add("a:schemeClr", {{"val", "tx1"}});
        }
        xml.Add("a:latin", {{"typeface", "+mn-lt"}});
        xml.Add("a:ea", {{"typeface", "+mn-ea"}});
    }
    return xml.Finish();
}

// Stands in for layouts when a board has no master pages: a slide has to refer to a layout, and a
// layout to a master.
QByteArray EmptyLayout()
{
    XmlWriter xml;
    xml.BeginDocument();
    const auto root = xml.Open("p:sldLayout",
                               {{"xmlns:a", drawingSpace}, {"xmlns:r", relationSpace}, {"xmlns:p", mainSpace}});
    AddEmptyContent(xml, false);
    const auto colors = xml.Open("p:clrMapOvr");
    xml.Add("a:masterClrMapping");
    return xml.Finish();
}

QByteArray Theme()
{
    XmlWriter xml;
    xml.BeginDocument();
    const auto root = xml.Open("a:theme", {{"xmlns:a", drawingSpace}, {"name", u"Office テーマ"_s}});
    const auto elements = xml.Open("a:themeElements");
    {
        const auto scheme = xml.Open("a:clrScheme", {{"name", "Office"}});
        constexpr std::pair<const char *, const char *> colors[] = {
            {"a:dk1", "000000"},     {"a:lt1", "FFFFFF"},     {"a:dk2", "1F497D"},     {"a:lt2", "EEECE1"},
            {"a:accent1", "4F81BD"}, {"a:accent2", "C0504D"}, {"a:accent3", "9BBB59"}, {"a:accent4", "8064A2"},
            {"a:accent5", "4BACC6"}, {"a:accent6", "F79646"}, {"a:hlink", "0000FF"},   {"a:folHlink", "800080"},
        };
        for (const auto &[name, value] : colors) {
            const auto color = xml.Open(name);
            xml.Add("a:srgbClr", {{"val", value}});
        }
    }
    {
        const auto scheme = xml.Open("a:fontScheme", {{"name", "Office"}});
        for (const char *name : {"a:majorFont", "a:minorFont"}) {
            const auto fonts = xml.Open(name);
            xml.Add("a:latin", {{"typeface", "Calibri"}});
            xml.Add("a:ea", {{"typeface", u"ＭＳ Ｐゴシック"_s}});
            xml.Add("a:cs", {{"typeface", ""}});
        }
    }
    const auto scheme = xml.Open("a:fmtScheme", {{"name", "Office"}});
    const auto fill = [&] {
        const auto solid = xml.Open("a:solidFill");
        xml.Add("a:schemeClr", {{"val", "phClr"}});
    };
    // The format asks for at least three entries in each of these lists, for subtle, moderate and
    // intense styles.
    const auto three = [&](const char *name, const std::function<void(int)> &add) {
        const auto list = xml.Open(name);
        for (int i = 0; i < 3; ++i)
            add(i);
    };
    three("a:fillStyleLst", [&](int) { fill(); });
    three("a:lnStyleLst", [&](int i) {
        // At 12,700 to a point these are 0.75, 2 and 3 points.
        constexpr int widths[] = {9525, 25400, 38100};
        const auto line = xml.Open("a:ln", {{"w", widths[i]}});
        fill();
    });
    three("a:effectStyleLst", [&](int) {
        const auto style = xml.Open("a:effectStyle");
        xml.Add("a:effectLst");
    });
    three("a:bgFillStyleLst", [&](int) { fill(); });
    return xml.Finish();
}

void AddFrame(PptxPackage &package, int slides, int masters, QSize size)
{
    // The master needs a layout to list even without master pages; EmptyLayout then fills that
    // place.
    const int layouts = std::max(1, masters);
    package.AddPart(u"[Content_Types].xml"_s, ContentTypes(slides, layouts));
    PptxRelations start;
    start.Add(u"rId1"_s, "officeDocument", u"ppt/presentation.xml"_s);
    package.AddPart(u"_rels/.rels"_s, start.ToXml());
    package.AddPart(u"ppt/presentation.xml"_s, Presentation(slides, size));
    PptxRelations presentation;
    presentation.Add(u"rId1"_s, "slideMaster", u"slideMasters/slideMaster1.xml"_s);
    for (int i = 1; i <= slides; ++i)
        presentation.Add(u"rId%1"_s.arg(i + 1), "slide", u"slides/slide%1.xml"_s.arg(i));
    package.AddPart(u"ppt/_rels/presentation.xml.rels"_s, presentation.ToXml());
    package.AddPart(u"ppt/slideMasters/slideMaster1.xml"_s, Master(layouts));
    PptxRelations master;
    for (int i = 1; i <= layouts; ++i)
        master.Add(u"rId%1"_s.arg(i), "slideLayout", u"../slideLayouts/slideLayout%1.xml"_s.arg(i));
    // The theme takes the id after the last layout, so with three layouts it is rId4 and cannot
    // meet theirs.
    master.Add(u"rId%1"_s.arg(layouts + 1), "theme", u"../theme/theme1.xml"_s);
    package.AddPart(u"ppt/slideMasters/_rels/slideMaster1.xml.rels"_s, master.ToXml());
    package.AddPart(u"ppt/theme/theme1.xml"_s, Theme());
    // Layouts made from master pages are written together with the slides in ExportPptx. Adding
    // the empty one as well would put slideLayout1.xml into the package twice.
    if (masters > 0)
        return;
    PptxRelations layout;
    layout.Add(u"rId1"_s, "slideMaster", u"../slideMasters/slideMaster1.xml"_s);
    package.AddPart(u"ppt/slideLayouts/slideLayout1.xml"_s, EmptyLayout());
    package.AddPart(u"ppt/slideLayouts/_rels/slideLayout1.xml.rels"_s, layout.ToXml());
}

} // namespace

Result<QStringList> ExportPptx(const CMultiDoc &board, const QString &path, const Progress &progress)
{
    // QSaveFile writes beside the target, so leaving early with an error keeps a file that was
    // there before.
    QSaveFile file(path);
    if (!file.open(QIODevice::WriteOnly))
        return WriteFailure(file);
    PptxPackage package(file);
    const int masters = board.GetMasterPageCount(), count = board.GetPageCount();
    QList<const CDrawDoc *> pages;
    for (int i = 0; i < count; ++i)
        pages += board.GetPage(i);
    // Also stops a board without pages. Below this, the range behind the masters has at least one
    // page, which the search for the usual size relies on.
    if (masters == count)
        return Error(ErrorCode::BadArgument, u"マスターページのみでは保存できません！"_s);

    // All slides have the size of most pages, also behind an upright cover; others lie in their middle. PowerPoint
    // knows sides from 1 to 56 inches.
    constexpr double usualEmu = 3600, smallest = 914'400, largest = 51'206'400;
    const auto alike = [&](const CDrawDoc *page) {
        return std::ranges::count(pages.begin() + masters, pages.end(), page->GetExtent(), &CDrawDoc::GetExtent);
    };
    // With equally frequent sizes the first page among them decides: of pages sized A, B, B it is
    // B, of A, B it is A.
    const QSize extent = (*std::ranges::max_element(pages.begin() + masters, pages.end(), {}, alike))->GetExtent();
    // An inch is 914,400 units of the file, or 254 of the board at 3600 each. A page of 200 by 100
    // is enlarged to 9144 each, so that its short side reaches an inch. The upper limit is applied
    // last and wins where a very long page cannot meet both.
    const double emu = std::min(std::max(usualEmu, smallest / std::min(extent.width(), extent.height())),
                                largest / std::max(extent.width(), extent.height()));
    const PptxBoard slides{board.GetPageIds().mid(masters), (QSizeF(extent) * emu).toSize(), board.Sounds()};
    AddFrame(package, count - masters, masters, slides.size);
    const Result<> written = OnAllCores(
        pages,
        [&](const PageCopy &page, int index) -> Result<> {
            // Master pages come first. With two of them, indices 0 and 1 become layouts 1 and 2,
            // and index 2 becomes slide 1.
            PptxSlide(package, slides, *page).Write(index < masters ? index + 1 : index - masters + 1);
            // Failures to add parts stay in the package and come out with Finish, so success here
            // says nothing about the file.
            return {};
        },
        [&](int done, int total) {
            // Stopping the package as well makes sound conversions that are still running give up,
            // since they ask HasFailed.
            const bool goOn = progress(done, total);
            if (!goOn)
                package.Stop();
            return goOn;
        });
    if (!written)
        return written.error();
    // Has to come before the commit: it completes the archive, or brings out the first failure
    // that was noted while pages were written.
    if (const Result<> done = package.Finish(); !done)
        return done.error();
    const Result<> saved = CommitFile(file);
    return saved ? Result<QStringList>(package.LeftOut()) : saved.error();
}
