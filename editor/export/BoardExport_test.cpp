/*
 * Builds small boards in memory, exports them to pptx packages, web pages, images and layout files
 * in a temporary folder, and judges the results by reading the written files back. The fixture
 * gives each test a fresh board and folder, and its helpers number the ordinary pages from 1,
 * after the master pages. Slide tests unzip the package and query the XML as text, while web tests
 * search the generated scripts or run them through nodejs. Places are given in tenths of a
 * millimetre, so one unit is 3600 of the length units in slide XML, and most expected numbers
 * follow from that factor. Tests that need ffmpeg or nodejs skip themselves when the program
 * cannot be run.
 */
#include "editor/document/BoardFixture.h"
#include "editor/document/EveryObjectFixture.h"
#include "editor/document/LinkedFiles.h"
#include "editor/document/PageRenderer.h"
#include "editor/drawobj/DrawGroup.h"
#include "editor/drawobj/DrawRect.h"
#include "editor/drawobj/PropInfo.h"
#include "editor/export/HtmlExport.h"
#include "editor/export/LayoutFiles.h"
#include "editor/export/OutlinePicture.h"
#include "editor/export/PageExport.h"
#include "editor/export/PartRecorder.h"
#include "editor/export/PptxExport.h"
#include "editor/image/FrameImage.h"
#include "editor/show/HyperLinkBtnObj.h"
#include "editor/show/MMediaObj.h"
#include "editor/show/SoundMng.h"
#include "editor/text/DrawEdit.h"
#include "editor/text/DrawGrid.h"
#include "platform/UnzipFixture.h"
#include "platform/WriteFile.h"
#include "tests/SourceFile.h"

#include <QDir>
#include <QFile>
#include <QProcess>
#include <QRandomGenerator>
#include <QRegularExpression>
#include <QTemporaryDir>
#include <QXmlStreamReader>

#include <chrono>
#include <filesystem>
#include <gtest/gtest.h>
#ifdef Q_OS_UNIX
#include <csignal>
#include <sys/resource.h>
#endif

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

// The value of an attribute in every element of that name.
QStringList Values(const QByteArray &xml, const QString &element, const QString &attribute)
{
    // The list has one entry for each matching element, and a missing attribute counts as an empty
    // string. Two calls for the same element therefore give lists whose indices match, which
    // CheckPackage needs to pair targets with their modes.
    QStringList values;
    QXmlStreamReader reader(xml);
    // Without namespace processing the names are compared as written, prefix included, so callers
    // pass "p:sld" or "r:id" just as they stand in the file.
    reader.setNamespaceProcessing(false);
    while (!reader.atEnd())
        if (reader.readNext() == QXmlStreamReader::StartElement && reader.qualifiedName() == element)
            values += reader.attributes().value(attribute).toString();
    // The loop also ends at the first syntax error, so malformed XML would otherwise pass for a
    // merely shorter list. Empty input is an error here too, as it has no root element.
    EXPECT_FALSE(reader.hasError()) << qPrintable(reader.errorString());
    return values;
}

// What makes strict readers refuse a file: parts without a type or that are not there, and ids that mean nothing.
void CheckPackage(const QMap<QString, QByteArray> &parts)
{
    // The type list names parts in two ways: an Override for a single part and a Default for all
    // parts with one extension. The checks go both ways: each Override must have its part, and
    // each part must have a type.
    const QByteArray types = parts[u"[Content_Types].xml"_s];
    const QStringList known = Values(types, u"Override"_s, u"PartName"_s),
                      extensions = Values(types, u"Default"_s, u"Extension"_s);
    // Names in the type list begin with a slash and names in the package do not, so
    // "/ppt/presentation.xml" is looked up without its first character.
    for (const QString &part : known)
        EXPECT_TRUE(parts.contains(part.mid(1))) << qPrintable(part);
    static const QRegularExpression reference(u"r:(?:id|embed|link)=\"([^\"]+)\""_s);
    for (const auto &[name, xml] : parts.asKeyValueRange()) {
        const QFileInfo place(name);
        // XML parts need an Override of their own, since the general type for the extension would
        // not tell a slide from a layout. Everything else, including the type list itself, only
        // has to have a known extension.
        if (name.endsWith(u".xml"_s) && name != u"[Content_Types].xml")
            EXPECT_TRUE(known.contains(u'/' + name)) << qPrintable(name);
        else
            EXPECT_TRUE(extensions.contains(place.suffix())) << qPrintable(name);
        if (!name.endsWith(u".xml"_s))
            continue;
        const QByteArray relations = parts.value(place.path() + u"/_rels/"_s + place.fileName() + u".rels"_s);
        // Empty bytes must not reach Values, which would report them as broken XML.
        const QStringList ids = relations.isEmpty() ? QStringList() : Values(relations, u"Relationship"_s, u"Id"_s);
        for (const auto &match : reference.globalMatch(QString::fromUtf8(xml)))
            EXPECT_TRUE(ids.contains(match.captured(1))) << qPrintable(name + u' ' + match.captured(1));
        // removeDuplicates returns how many entries it took out, so 0 means that no two shapes of
        // this part share an id. The same id may occur again on another slide.
        QStringList shapes = Values(xml, u"p:cNvPr"_s, u"id"_s);
        EXPECT_EQ(shapes.removeDuplicates(), 0) << qPrintable(name);
    }
    for (const auto &[name, xml] : parts.asKeyValueRange()) {
        if (!name.endsWith(u".rels"_s))
            continue;
        const QStringList targets = Values(xml, u"Relationship"_s, u"Target"_s),
                          modes = Values(xml, u"Relationship"_s, u"TargetMode"_s);
        // Targets are relative to the folder of the part, not to that of the relations, hence two
        // steps up: ppt/slides/_rels/slide1.xml.rels gives ppt/slides. From there
        // "../slideLayouts/slideLayout1.xml" is cleaned to ppt/slideLayouts/slideLayout1.xml, the
        // form in which parts are keyed.
        const QString folder = QFileInfo(QFileInfo(name).path()).path();
        // External targets are addresses outside of the package and are not looked up. An internal
        // relation has an empty mode or one other than External, so its target must be a part.
        for (qsizetype i = 0; i < targets.size(); ++i)
            EXPECT_TRUE(modes[i] == u"External" || parts.contains(QDir::cleanPath(folder + u'/' + targets[i])))
                << qPrintable(name + u' ' + targets[i]);
    }
}

// Holds the board and the folder that it is exported to. The folder is declared first and so
// outlives the board, which may refer to files in it until it is destroyed.
class BoardExport : public testing::Test
{
protected:
    // Pages 1 to 3, of which the second is hidden.
    void MakeBoard(int masters)
    {
        // Starts over on every call, so a test may call MakeBoard repeatedly in a loop. References
        // to pages or objects of the earlier board must not be used after that.
        m_board.OnNewDocument();
        while (m_board.GetMasterPageCount() < masters)
            m_board.MakeMasterPage(m_board.AddPage(u"マスター"_s));
        // A new board brings one master page at index 0 and one ordinary page. Without masters the
        // first is deleted, and with more than one the loop above has added the rest. Either way
        // one ordinary page is there, and the two added below make three.
        if (masters == 0)
            m_board.DeletePage(m_board.GetPage(0));
        m_board.AddPage(u"台所 <1> & 居間"_s);
        m_board.AddPage(u"最後"_s);
        for (CDrawDoc *page : m_board.GetPages())
            page->SetPaper({100, 70}, 1);
        // Settings are handed out and taken back as a whole: change a copy and set it again, or
        // use ChangeSettings as later tests do.
        PageSettings hidden = Page(2).Settings();
        hidden.slide.slidePage = false;
        Page(2).SetSettings(hidden);
        // Each master gets a bar 4200 units wide on paper of 1000, so every export also has to
        // cope with an object that reaches far beyond the page.
        for (int i = 0; i < masters; ++i)
            AddTo<CDrawRect>(*m_board.GetPage(i), {0, 0, 4200, 100});
    }
    // Master pages come first in the list of the board, so they are skipped: with three masters
    // Page(1) is GetPage(3), and without any it is GetPage(0). The number must be that of an
    // existing page, as the pointer is not checked.
    CDrawDoc &Page(int number) { return *m_board.GetPage(m_board.GetMasterPageCount() + number - 1); }
    CDrawRect &AddRect(CDrawDoc &page, const Rect &place) { return *AddTo<CDrawRect>(page, place); }
    template <class Link>
    static void Lead(CDrawObj &object, const QString &target)
    {
        // The link has to be in place before its target is set, because the target goes through
        // the object's own GetHyperLink.
        object.SetHyperLink(std::make_unique<Link>());
        object.GetHyperLink()->SetTarget(target);
    }
    static void Lead(CDrawObj &object, int action)
    {
        // This overload takes one of the PageTarget actions, such as Next or Last, instead of an
        // address. The number is set before the link is moved into the object, since the local
        // pointer is empty afterwards.
        auto link = std::make_unique<CPageLink>();
        link->SetTargetNumber(action);
        object.SetHyperLink(std::move(link));
    }
    QString Path(const QString &name) const { return m_folder.filePath(name); }

    QTemporaryDir m_folder;
    CMultiDoc m_board;
};

} // namespace

TEST_F(BoardExport, SlidesAreCompleteWithAnyNumberOfMasterPages)
{
    // No master is the special case, as a slide still needs a layout to refer to. With 3, the last
    // page uses the last master, which shows that layouts are matched to masters and not just
    // taken from the front.
    for (const int masters : {0, 1, 3}) {
        MakeBoard(masters);
        PageSettings last = Page(3).Settings();
        last.masterPage = masters ? m_board.GetMasterPage(masters - 1)->GetId() : PageId::None;
        Page(3).SetSettings(last);
        CDrawRect &figure = AddRect(Page(1), {100, 200, 600, 500});
        figure.SetAngle(30);
        ShapeText text;
        // Holds characters that XML reserves, a line break and text outside of ASCII, so that
        // escaping and encoding are both tested by what is found in the slide below.
        text.text.AppendString(u"窓 < 扉\n¥1,980 & 税"_s, CCharData());
        figure.SetShapeText(text);
        Lead<CWebLink>(figure, u"https://example.jp/?a=1&b=二"_s);
        AddRect(Page(1), {0, 0, 100, 100}).SetHyperLink(std::make_unique<CPageLink>(Page(3).GetId()));
        Page(1)
            .Add(std::make_unique<CMovieObj>(Rect(0, 0, 100, 100), &Page(1)))
            ->SetTagText(u"http://video.example/扉"_s);
        // These bytes are no film at all. The export still has to succeed and leave a consistent
        // package.
        ASSERT_TRUE(WriteFile(Path(u"old.flv"_s), QByteArray("film")));
        AddTo<CMovieObj>(Page(1), {0, 0, 100, 100})->SetTagText(Path(u"old.flv"_s));
        ASSERT_TRUE(ExportPptx(m_board, Path(u"a.pptx"_s)));
        const QMap<QString, QByteArray> parts = Unzip(BytesOf(Path(u"a.pptx"_s)));
        CheckPackage(parts);

        const QByteArray slide = parts[u"ppt/slides/slide1.xml"_s];
        // Angles are in 60000ths of a degree: 30 * 60000 = 1800000. The place follows from 3600
        // per unit: the left edge is 100 * 3600 = 360000 and the width is (600 - 100) * 3600 =
        // 1800000, the same number as the angle only by coincidence.
        EXPECT_EQ(Values(slide, u"a:xfrm"_s, u"rot"_s).value(0), u"1800000");
        EXPECT_EQ(Values(slide, u"a:off"_s, u"x"_s).value(0), u"360000");
        EXPECT_EQ(Values(slide, u"a:ext"_s, u"cx"_s).value(0), u"1800000");
        EXPECT_TRUE(slide.contains("窓 &lt; 扉") && slide.contains("¥1,980 &amp; 税")) << slide.constData();
        const QByteArray relations = parts[u"ppt/slides/_rels/slide1.xml.rels"_s];
        const QStringList targets = Values(relations, u"Relationship"_s, u"Target"_s);
        // Letters outside of ASCII are percent-encoded as UTF-8, while the separators ? and & keep
        // their meaning in the address.
        EXPECT_TRUE(targets.contains(u"https://example.jp/?a=1&b=%E4%BA%8C"_s)) << qPrintable(targets.join(u' '));
        EXPECT_TRUE(targets.contains(u"http://video.example/%E6%89%89"_s)) << qPrintable(targets.join(u' '));
        EXPECT_TRUE(targets.contains(u"slide3.xml"_s)) << qPrintable(targets.join(u' '));
        // The hidden page stays in the package as slide2.xml and is only marked with show="0", so
        // the third page keeps its number and links to slide3.xml remain right.
        EXPECT_EQ(Values(parts[u"ppt/slides/slide2.xml"_s], u"p:sld"_s, u"show"_s), QStringList{u"0"_s});
        // The first relation of a slide is its layout. The layout is the one for the master set
        // above, and layout 1 when the board has no masters.
        EXPECT_EQ(Values(parts[u"ppt/slides/_rels/slide3.xml.rels"_s], u"Relationship"_s, u"Target"_s).value(0),
                  u"../slideLayouts/slideLayout%1.xml"_s.arg(std::max(1, masters)));
    }
}

TEST_F(BoardExport, PagesOfOtherSizesFillTheSlideAndLieInItsMiddle)
{
    MakeBoard(1);
    // A square, an upright and a wide page on one square slide: the second has room left at its
    // sides, the third has to shrink to a quarter and has room above and below.
    Page(1).SetPaper({100, 100}, 1);
    Page(2).SetPaper({50, 100}, 1);
    Page(3).SetPaper({400, 200}, 1);
    CDrawObj &ofMaster = *m_board.GetPage(0)->GetObjects().first();
    ofMaster.SetPosition({0, 0, 100, 100});
    for (const int page : {1, 2, 3})
        AddRect(Page(page), {100, 100, 300, 200});
    ASSERT_TRUE(ExportPptx(m_board, Path(u"a.pptx"_s)));
    const QMap<QString, QByteArray> parts = Unzip(BytesOf(Path(u"a.pptx"_s)));
    CheckPackage(parts);
    const int unit = 3600, slide = 1000 * unit;
    // The rectangle of a page was added last and so is the last element in the slide. That makes
    // last() find it, whatever the master page and the export put before it.
    const auto last = [&](int page, const QString &element, const QString &what) {
        const QByteArray xml = parts[u"ppt/slides/slide%1.xml"_s.arg(page)];
        return Values(xml, element, what).last().toInt();
    };
    // Page 2 is 500 units wide on a slide of 1000, which leaves 250, a quarter of the slide, on
    // each side. Page 3 is 4000 by 2000 and is scaled by 1/4 to 1000 by 500, so its rectangle
    // starts at 100 / 4 from the left and at 250 + 100 / 4 from the top.
    EXPECT_EQ(last(1, u"a:off"_s, u"x"_s), 100 * unit);
    EXPECT_EQ(last(2, u"a:off"_s, u"x"_s), slide / 4 + 100 * unit);
    EXPECT_EQ(last(2, u"a:ext"_s, u"cx"_s), 200 * unit);
    EXPECT_EQ(last(3, u"a:off"_s, u"x"_s), 100 * unit / 4);
    EXPECT_EQ(last(3, u"a:off"_s, u"y"_s), slide / 4 + 100 * unit / 4);

    // An object from 600 to 700 lies beyond the paper of page 2, which ends at 500, but would show
    // in the margin of the slide. A covering shape has to come last, beginning at the right edge
    // of the page: 250 + 500 = 750 units, or 3/4 of the slide. Each object is put back afterwards,
    // so that the second round does not pass because of the first.
    for (CDrawObj *beside : {&ofMaster, Page(2).GetObjects().first()}) { // paper would not show it
        beside->SetPosition({600, 0, 700, 100});
        ASSERT_TRUE(ExportPptx(m_board, Path(u"b.pptx"_s)));
        const QByteArray covered = Unzip(BytesOf(Path(u"b.pptx"_s)))[u"ppt/slides/slide2.xml"_s];
        EXPECT_EQ(Values(covered, u"a:off"_s, u"x"_s).last().toInt(), slide * 3 / 4);
        beside->SetPosition({0, 0, 100, 100});
    }

    // Pages 2 and 3 now share the size 400 by 200, and the slide takes their width of 4000 units
    // although the first page is only 1000 wide.
    Page(2).SetPaper({400, 200}, 1); // an upright cover does not make all others small
    ASSERT_TRUE(ExportPptx(m_board, Path(u"c.pptx"_s)));
    const QByteArray presentation = Unzip(BytesOf(Path(u"c.pptx"_s)))[u"ppt/presentation.xml"_s];
    EXPECT_EQ(Values(presentation, u"p:sldSz"_s, u"cx"_s).last().toInt(), 4000 * unit);
}

TEST_F(BoardExport, PhotographsAreNoFinerThanTheirPlaceShows)
{
    MakeBoard(1);
    QImage photo(2000, 1000, QImage::Format_RGB32);
    photo.fill(Qt::darkCyan);
    auto image = std::make_unique<CDrawImage>(Rect(), &Page(1));
    ASSERT_TRUE(image->ImportDib(photo));
    // 508 by 254 units are 2 by 1 inches. The expected 440 by 220 pixels thus amount to 220 per
    // inch, where the photograph itself has 1000.
    image->SetPosition({0, 0, 508, 254});
    Page(1).Add(std::move(image));
    ASSERT_TRUE(ExportPptx(m_board, Path(u"a.pptx"_s)));
    // Counting the pictures matters, because the comparison of sizes would pass without one being
    // in the package at all.
    int pictures = 0;
    for (const auto &[name, file] : Unzip(BytesOf(Path(u"a.pptx"_s))).asKeyValueRange())
        if (name.startsWith(u"ppt/media/"_s)) {
            EXPECT_EQ(QImage::fromData(file).size(), QSize(440, 220));
            ++pictures;
        }
    EXPECT_EQ(pictures, 1);
}

TEST_F(BoardExport, SlidesKeepTheirTimingAndSounds)
{
    const QString bell = Path(u"bell.mp3"_s);
    // Makes a real sound of 0.2 seconds, since the export has to convert it. The result of execute
    // is negative when the program cannot be started and nonzero when it fails, and both skip the
    // test.
    if (QProcess::execute(u"ffmpeg"_s,
                          {u"-loglevel"_s, u"quiet"_s, u"-f"_s, u"lavfi"_s, u"-i"_s, u"sine=d=0.2"_s, bell}))
        GTEST_SKIP() << "ffmpeg is not installed";
    MakeBoard(1);
    Page(1).ChangeSettings([](PageSettings &settings) {
        settings.slide.transition = 30;
        settings.slide.advanceOnClick = false;
        settings.slide.advanceAutomatically = true;
        settings.slide.secondsUntilAdvance = 2;
    });
    Page(2).ChangeSettings([&](PageSettings &settings) {
        settings.slide.soundFile = bell;
        settings.slide.repeatSound = true;
    });
    Page(3).ChangeSettings([](PageSettings &settings) { settings.slide.stopPreviousSound = true; });
    // This file has the name of a sound but not its contents. The export is expected to go through
    // all the same and to return the name in its list of what it could not include.
    ASSERT_TRUE(WriteFile(Path(u"noise.mp3"_s), QByteArray("x")));
    m_board.AddPage(u"4"_s)->ChangeSettings(
        [&](PageSettings &settings) { settings.slide.soundFile = Path(u"noise.mp3"_s); });
    const Result<QStringList> done = ExportPptx(m_board, Path(u"a.pptx"_s));
    ASSERT_TRUE(done);
    EXPECT_EQ(*done, QStringList(u"noise.mp3"_s));
    const QMap<QString, QByteArray> parts = Unzip(BytesOf(Path(u"a.pptx"_s)));
    CheckPackage(parts);
    const auto has = [&](int slide, const char *text) {
        const QByteArray &xml = parts[u"ppt/slides/slide%1.xml"_s.arg(slide)];
        EXPECT_TRUE(xml.contains(text)) << xml.constData();
    };
    // The wait is written in milliseconds, so 2 seconds become 2000. Slide 2 starts a looping
    // sound and slide 3 only ends the one that is playing.
    has(1, "<p:transition spd=\"med\" advClick=\"0\" advTm=\"2000\"><p:circle/></p:transition>");
    has(2, "<p:transition spd=\"med\"><p:sndAc><p:stSnd loop=\"1\"><p:snd r:embed=");
    has(3, "<p:transition spd=\"med\"><p:sndAc><p:endSnd/></p:sndAc></p:transition>");
    // The mp3 has to arrive converted: RIFF are the first four bytes of a wave file.
    EXPECT_TRUE(parts[u"ppt/media/3000.wav"_s].startsWith("RIFF"));
}

TEST_F(BoardExport, EveryKindOfObjectBecomesAValidSlide)
{
    EveryObject::Fill(m_board);
    ASSERT_TRUE(ExportPptx(m_board, Path(u"a.pptx"_s)));
    CheckPackage(Unzip(BytesOf(Path(u"a.pptx"_s))));
}

TEST_F(BoardExport, AWebPageNamesOnlyFilesThatAreThere)
{
    MakeBoard(1);
    QImage photo(400, 300, QImage::Format_RGB32);
    photo.fill(Qt::darkCyan);
    for (const int page : {1, 2, 3}) {
        auto image = std::make_unique<CDrawImage>(Rect(0, 200, 400, 500), &Page(page));
        ASSERT_TRUE(image->ImportDib(photo));
        Page(page).Add(std::move(image));
    }
    // The links are chosen so that some must lead elsewhere or vanish: to a hidden page, past a
    // hidden page, to a script, and to an address without a scheme and with a quotation mark in
    // it.
    Lead(AddRect(*m_board.GetPage(0), {0, 0, 100, 100}), PageTarget::Last);
    AddRect(Page(1), {0, 0, 100, 100}).SetHyperLink(std::make_unique<CPageLink>(Page(2).GetId())); // hidden
    Lead(AddRect(Page(1), {0, 0, 100, 100}), PageTarget::Next);
    Lead<CWebLink>(AddRect(Page(1), {0, 0, 100, 100}), u"javascript:alert(1)"_s);
    Lead<CWebLink>(AddRect(Page(1), {0, 0, 100, 100}), u"www.example.jp/\"?a=1&b=2"_s);
    // Each of the 83 letters takes three bytes in UTF-8: 83 * 3 + 4 = 253. Anything that the
    // export puts before the name can push it over the limit, so the name has to be shortened
    // without losing its extension.
    const QString longest = QString(83, u'長') + u".txt"_s; // 253 of the 255 bytes that a name may have
    // Two of the files have the same name in different folders, and the objects that link to them
    // get the same id on different pages. Neither name nor id is enough to tell them apart. Each
    // file contains its own path, which lets the contents be counted later.
    for (const auto &[page, path] : {std::pair{1, u"見積 1.txt"_s}, {3, u"二/見積 1.txt"_s}, {3, longest}}) {
        Lead<CAppLink>(AddRect(Page(page), {0, 0, 100, 100}), Path(path));
        Page(page).GetObjects().back()->SetId(70); // every page counts its own
        ASSERT_TRUE(QDir().mkpath(QFileInfo(Path(path)).path()));
        ASSERT_TRUE(WriteFile(Path(path), path.toUtf8()));
    }
    m_board.GetPage(0)
        ->Add(std::make_unique<CMovieObj>(Rect(0, 0, 100, 100), m_board.GetPage(0)))
        ->SetTagText(u"http://video.example/1"_s);

    const QTemporaryDir elsewhere;
    const QString secret = elsewhere.filePath(u"id_rsa"_s);
    ASSERT_TRUE(WriteFile(secret, QByteArray("x")));
    Lead<CAppLink>(AddRect(*m_board.GetPage(0), {0, 0, 100, 100}), secret);
    // The board is saved into the folder of the linked files first, because what counts as lying
    // elsewhere depends on where the board itself lies.
    ASSERT_TRUE(m_board.OnSaveDocument(Path(u"家.dmt"_s)));
    EXPECT_EQ(FilesFromElsewhere(m_board, FilesBehindLinks(m_board)), QStringList(secret))
        << "those beside the board are expected";

    // A hidden working folder that looks left over from an export two days ago. The end of the
    // test expects it to be gone.
    const QString folder = HtmlFolder(Path(u"家.html"_s)), cutOff = Path(u".tavlo-abcdef"_s);
    ASSERT_TRUE(QDir().mkpath(cutOff));
    std::filesystem::last_write_time(cutOff.toStdString(), std::filesystem::file_time_type::clock::now() - 48h);
    ASSERT_TRUE(QDir().mkpath(folder));
    // These names are just what numbered pictures of an export would be called, so the export has
    // to number around them.
    for (int i = 0; i < 3; ++i) // photographs of the user
        ASSERT_TRUE(WriteFile(folder + u"/%1.png"_s.arg(i), QByteArray("mine")));
    // The second round exports over the first. It must replace its own files while keeping the
    // ones added by hand at the end of the first round, whose names resemble exported ones.
    for (int round = 0; round < 2; ++round) {
        const Result<QStringList> done = ExportHtml(m_board, Path(u"家.html"_s), {});
        ASSERT_TRUE(done) << qPrintable(done.error().text);
        const QStringList files = QDir(folder).entryList(QDir::Files);
        EXPECT_TRUE(files.contains(u"index.html"_s) && !files.contains(u"page2.html"_s));
        EXPECT_EQ(files.contains(u"mine.txt"_s), round == 1); // what users put there stays
        QStringList named;
        // Matches quoted names without a slash, which leaves out addresses on the web. Names are
        // percent-encoded in the pages and have to be decoded before they are compared with the
        // folder.
        static const QRegularExpression name(u"\"([^\"/]+\\.(?:html|js|css|png|jpg|txt))\""_s);
        for (const QString &file : files)
            for (const auto &match : name.globalMatch(QString::fromUtf8(BytesOf(folder + u'/' + file))))
                named += QUrl::fromPercentEncoding(match.captured(1).toLatin1());
        for (const QString &file : std::as_const(named))
            EXPECT_TRUE(files.contains(file)) << qPrintable(file);
        // Page 2 is hidden, so both Last on the master page and Next on page 1 lead to page 3, and
        // the link to the hidden page must not appear.
        const QByteArray first = BytesOf(folder + u"/page1.js"_s);
        EXPECT_EQ(first.count("\"page3.html\""), 3)
            << first.constData(); // the master's link, one of the page, the next
        EXPECT_FALSE(first.contains("javascript"));
        // The address gets a scheme, and its quotation mark is encoded as %22, as it would
        // otherwise end the string in the script.
        EXPECT_TRUE(first.contains("\"http://www.example.jp/%22?a=1&b=2\"")) << first.constData();
        EXPECT_TRUE(BytesOf(folder + u"/page1.html"_s).contains("<title>1ページ</title>"));
        EXPECT_TRUE(first.contains("\"http://video.example/1\"")); // on the master page
        // Three files of the user and one exported picture make 4. The second round adds
        // 20260115.jpg to make 5, while page1.jpg does not match because its name is not all
        // digits.
        EXPECT_EQ(files.filter(QRegularExpression(u"^\\d+\\.(png|jpg)$"_s)).size(), 4 + round)
            << "one picture on two pages, and those of the user";
        for (int i = 0; i < 3; ++i)
            EXPECT_EQ(BytesOf(folder + u"/%1.png"_s.arg(i)), "mine") << i;
        // Compares contents instead of names: a set of two proves that neither file has
        // overwritten the other, however they were renamed.
        QSet<QByteArray> linked;
        for (const QString &file : files.filter(u"見積"_s))
            linked += BytesOf(folder + u'/' + file);
        EXPECT_EQ(linked.size(), 2) << "files of the same name from two folders";
        EXPECT_EQ(files.filter(u"長"_s).filter(u".txt"_s).size(), 1);
        ASSERT_TRUE(WriteFile(folder + u"/mine.txt"_s, QByteArray("x")));
        // Photographs of the user, and a page with the name of one.
        ASSERT_TRUE(WriteFile(folder + u"/20260115.jpg"_s, QByteArray("x")));
        Page(3).SetName(u"20260115.jpg"_s);
        ASSERT_TRUE(WriteFile(folder + u"/page1.jpg"_s, QByteArray("x")));
    }
    // Once page 3 is hidden as well, the files that only it needed have to disappear from the
    // folder, but nothing that the user put there.
    PageSettings hidden = Page(3).Settings();
    hidden.slide.slidePage = false;
    Page(3).SetSettings(hidden);
    ASSERT_TRUE(ExportHtml(m_board, Path(u"家.html"_s), {}));
    const QStringList left = QDir(folder).entryList(QDir::Files);
    EXPECT_TRUE(left.filter(u"page3"_s).isEmpty() && left.filter(u"長"_s).isEmpty()) << qPrintable(left.join(u' '));
    for (const QString &name : {u"0.png"_s, u"1.png"_s, u"2.png"_s, u"mine.txt"_s, u"20260115.jpg"_s, u"page1.jpg"_s})
        EXPECT_TRUE(left.contains(name)) << qPrintable(name);
    EXPECT_FALSE(QFile::exists(cutOff));
    // Choosing the index.html of an earlier export means that very folder. Any other page inside
    // of it, such as mine.html, gets a subfolder of its own.
    EXPECT_EQ(HtmlFolder(folder + u"/index.html"_s), folder) << "replaces the export, and adds none inside of it";
    ASSERT_TRUE(WriteFile(folder + u"/mine.html"_s, QByteArray("x")));
    EXPECT_EQ(HtmlFolder(folder + u"/mine.html"_s), folder + u"/mine"_s);
}

TEST_F(BoardExport, EveryClickOnWebPagesLeadsWhereItSays)
{
    MakeBoard(1);
    m_board.AddPage(u"4"_s);
    CDrawDoc &master = *m_board.GetPage(0);
    // All buttons share one place on purpose. The clicks below pick them by their order: 0 to 4
    // are the actions in the order of this loop, 5 the turned button, 6 the web link, and 7 to 9
    // the photograph, sound and film of page 1.
    const auto button = [&](CDrawDoc &page) -> CDrawRect & { return AddRect(page, {0, 0, 100, 100}); };
    for (const int action :
         {PageTarget::Next, PageTarget::Previous, PageTarget::First, PageTarget::Last, PageTarget::LastShown})
        Lead(button(master), action);
    button(master).SetHyperLink(std::make_unique<CPageLink>(Page(3).GetId()));
    master.GetObjects().last()->SetAngle(30);
    Lead<CWebLink>(button(master), u"https://example.jp"_s);
    QImage photo(40, 30, QImage::Format_RGB32);
    photo.fill(Qt::darkCyan);
    auto image = std::make_unique<CDrawImage>(Rect(0, 200, 400, 500), &Page(1));
    ASSERT_TRUE(image->ImportDib(photo));
    Page(1).Add(std::move(image));
    for (const QString &name : {u"bell.wav"_s, u"film.mp4"_s})
        ASSERT_TRUE(WriteFile(Path(name), QByteArray("x")));
    AddTo<CSoundObj>(Page(1), {0, 0, 100, 100})->SetTagText(Path(u"bell.wav"_s));
    AddTo<CMovieObj>(Page(1), {0, 0, 100, 100})->SetTagText(Path(u"film.mp4"_s));
    Page(1).ChangeSettings([&](PageSettings &settings) {
        settings.slide.soundFile = Path(u"bell.wav"_s);
        settings.slide.repeatSound = true;
    });
    Page(3).ChangeSettings([](PageSettings &settings) { settings.slide.stopPreviousSound = true; });
    ASSERT_TRUE(ExportHtml(m_board, Path(u"a.html"_s), {}));

    // What is clicked or pressed, the page that shows then, and what else opens.
    const QList<QStringList> way{{u"7"_s, u"page1"_s, u"1.png"_s},
                                 {u"8"_s, u"page1"_s, u"2.wav"_s},
                                 {u"9"_s, u"page1"_s, u"3.mp4"_s},
                                 {u"4"_s, u"page1"_s, u"0.wav"_s},
                                 {u"3"_s, u"page4"_s, u"♪"_s},
                                 {u"4"_s, u"page1"_s, u"0.wav"_s},
                                 {u"4"_s, u"page4"_s, u"♪"_s},
                                 {u"1"_s, u"page3"_s, {}},
                                 {u"2"_s, u"page1"_s, u"0.wav"_s},
                                 {u"0"_s, u"page3"_s, {}},
                                 {u"0"_s, u"page4"_s, {}},
                                 {u"5"_s, u"page3"_s, {}},
                                 {u"ArrowLeft"_s, u"page1"_s, u"0.wav"_s},
                                 {u"6"_s, u"page1"_s, u"https://example.jp"_s}};
    // The script gets the exported folder followed by all clicks, and is expected to print one
    // line for each: the page, a space and what else opened. The last line has to match too, so a
    // run that stops early fails.
    QStringList arguments{SourceFile("tests/TrialBrowser.js"), Path(u"a"_s)}, expected;
    for (const QStringList &click : way) {
        arguments += click[0];
        expected += click[1] + u' ' + click[2];
    }
    QProcess browser;
    browser.start(u"node"_s, arguments);
    if (!browser.waitForStarted())
        GTEST_SKIP() << "nodejs is not installed";
    ASSERT_TRUE(browser.waitForFinished());
    EXPECT_STREQ(browser.readAllStandardOutput().trimmed().constData(), qPrintable(expected.join(u'\n')))
        << browser.readAllStandardError().constData();
}

TEST_F(BoardExport, AClickOnAMemberOfAGroupFollowsTheLinkOfTheGroupAndNotOneBetweenThem)
{
    MakeBoard(1);
    // Only the group has a link. Its members refer to it by id, so the export has to find the link
    // by way of the group.
    CDrawObj *group = AddTo<CDrawGroup>(Page(1), {100, 100, 900, 500});
    Lead<CWebLink>(*group, u"https://example.jp/sofa"_s);
    QImage photo(400, 300, QImage::Format_RGB32);
    photo.fill(Qt::darkCyan);
    auto image = std::make_unique<CDrawImage>(Rect(100, 100, 500, 500), &Page(1));
    ASSERT_TRUE(image->ImportDib(photo));
    Page(1).Add(std::move(image))->SetGroupId(group->GetId());
    AddRect(Page(1), {500, 100, 900, 500}).SetGroupId(group->GetId());

    ASSERT_TRUE(ExportPptx(m_board, Path(u"a.pptx"_s)));
    const QByteArray slide = Unzip(BytesOf(Path(u"a.pptx"_s)))[u"ppt/slides/slide1.xml"_s];
    // One link for each of the two members. On web pages the photograph must also give up its
    // usual enlargement, and members of one group must not count as covering each other.
    EXPECT_EQ(Values(slide, u"a:hlinkClick"_s, u"r:id"_s).size(), 2) << slide.constData();
    ASSERT_TRUE(ExportHtml(m_board, Path(u"a.html"_s), {}));
    const QByteArray page = BytesOf(Path(u"a/page1.js"_s));
    EXPECT_EQ(page.count("example.jp/sofa"), 2) << page.constData();
    EXPECT_FALSE(page.contains("AddClickImageViewEvent")) << page.constData();
    EXPECT_FALSE(page.contains("Cover(")) << page.constData();

    // The group ends at 900, so the first rectangle touches nothing and needs no cover. The second
    // overlaps the right member and has to catch the clicks there. Its corners appear in
    // millimetres: 800 to 1000 by 300 to 400 units become 80 to 100 by 30 to 40.
    AddRect(Page(1), {1000, 100, 1100, 500}); // beside them
    AddRect(Page(1), {800, 300, 1000, 400});  // in front of one
    ASSERT_TRUE(ExportHtml(m_board, Path(u"a.html"_s), {}));
    const QByteArray covered = BytesOf(Path(u"a/page1.js"_s));
    EXPECT_EQ(covered.count("Cover("), 1) << covered.constData();
    EXPECT_TRUE(covered.contains("Cover([[100.0, 30.0], [80.0, 30.0], [80.0, 40.0], [100.0, 40.0]"))
        << covered.constData();
}

TEST_F(BoardExport, APhotographOpensOnWebPagesAsItLiesOnTheBoard)
{
    MakeBoard(1);
    QImage photo(400, 400, QImage::Format_RGB32);
    photo.fill(Qt::darkCyan);
    // One red quarter at the upper left makes every turn and mirroring distinguishable. The
    // painter is a temporary that ends with this statement, so the photograph is complete before
    // it is imported.
    QPainter(&photo).fillRect(0, 0, 200, 200, Qt::red);
    const auto add = [&](int at, double angle, Mirrors mirrors) -> CDrawImage & {
        auto image = std::make_unique<CDrawImage>(Rect(at, 100, at + 200, 300), &Page(1));
        EXPECT_TRUE(image->ImportDib(photo));
        image->SetAngle(angle);
        if (mirrors)
            image->Flip(Mirror::Horizontal);
        return static_cast<CDrawImage &>(*Page(1).Add(std::move(image)));
    };
    add(100, 90, {});
    add(300, 0, Mirror::Horizontal);
    add(500, 180, Mirror::Horizontal);
    add(700, 0, Mirror::Horizontal).SetKeyColor(true, Qt::green); // drawn by this program
    CDrawRect &button = AddRect(Page(1), {100, 440, 500, 640});
    button.SetAngle(90);
    Lead<CWebLink>(button, u"https://example.jp"_s);
    ASSERT_TRUE(ExportHtml(m_board, Path(u"a.html"_s), {}));
    // At 254 pixels per inch one pixel is one unit, so places on the board can be used as pixel
    // positions directly.
    const QImage page = renderPage(Page(1), 254).value_or(QImage()); // a pixel for 0.1 mm
    // The opened files are numbered from 1 in the order of adding, and the one with a key colour
    // is a png instead of a jpg. Its middle of each quarter is compared with the same spot on the
    // page. Only a threshold on red is tested, since jpg does not keep colours exactly.
    for (int i = 0; i < 4; ++i) {
        const QImage opened(Path(u"a/%1.%2"_s.arg(i + 1).arg(i == 3 ? u"png"_s : u"jpg"_s)));
        ASSERT_FALSE(opened.isNull()) << i;
        for (const QPoint quarter : {QPoint(50, 50), QPoint(150, 50), QPoint(50, 150), QPoint(150, 150)})
            EXPECT_EQ(opened.pixelColor(quarter * opened.width() / 200).red() > 100,
                      page.pixelColor(QPoint(100 + 200 * i, 100) + quarter).red() > 100)
                << i << ' ' << quarter.x() << ' ' << quarter.y();
    }
    const QByteArray script = BytesOf(Path(u"a/page1.js"_s));
    // The button is written with its place before turning, in millimetres: left 10, top 44, width
    // 40, height 20. The turn follows as a matrix of cosine and sine, which for 90 degrees is [0,
    // 1, -1, 0].
    EXPECT_TRUE(script.contains("10.0, 44.0, 40.0, 20.0, \"https://example.jp\", [0, 1, -1, 0]")) << script.constData();
}

TEST_F(BoardExport, AFilmWithAnUnknownSoundPlaysSilentlyOnWebPages)
{
    const QString film = Path(u"film.avi"_s);
    const QStringList made{u"-loglevel"_s,
                           u"quiet"_s,
                           u"-f"_s,
                           u"lavfi"_s,
                           u"-i"_s,
                           u"testsrc=s=64x48:d=0.2"_s,
                           u"-f"_s,
                           u"lavfi"_s,
                           u"-i"_s,
                           u"sine=d=0.2"_s,
                           u"-c:a"_s,
                           u"pcm_s16le"_s,
                           film};
    if (QProcess::execute(u"ffmpeg"_s, made) != 0)
        GTEST_SKIP() << "ffmpeg is not installed";
    QByteArray bytes = BytesOf(film);
    // In an AVI file the header of the sound stream is marked "auds" and is followed by its "strf"
    // chunk. Eight bytes for the chunk's name and length come before the format number, whose two
    // bytes are then replaced by one that no decoder is expected to know.
    const qsizetype format = bytes.indexOf("strf", bytes.indexOf("auds")) + 8;
    bytes.replace(format, 2, "\x34\x7a");
    ASSERT_TRUE(WriteFile(film, bytes));
    MakeBoard(1);
    AddTo<CMovieObj>(Page(1), {0, 0, 100, 100})->SetTagText(film);
    const Result<QStringList> done = ExportHtml(m_board, Path(u"a.html"_s), {});
    ASSERT_TRUE(done);
    // The export succeeds and reports the film with a note that it was saved without sound.
    EXPECT_EQ(*done, QStringList{u"film.avi (音声なしで保存しました)"_s});
    EXPECT_GT(QFileInfo(Path(u"a/1.mp4"_s)).size(), 0);
}

// The file that it came from lies on somebody else's computer.
TEST_F(BoardExport, TheSoundOfAPageReachesTheWebFromWithinTheBoard)
{
    MakeBoard(1);
    const QString sound = Path(u"bell.wav"_s);
    ASSERT_TRUE(WriteFile(sound, QByteArray("RIFF")));
    // The board takes the sound in before the file is deleted. The settings still name the old
    // path, so the bytes found in the export can only have come from the board.
    ASSERT_TRUE(m_board.Sounds().AddSoundFile(sound));
    ASSERT_TRUE(QFile::remove(sound));
    PageSettings settings = Page(1).Settings();
    settings.slide.soundFile = sound;
    Page(1).SetSettings(settings);
    ASSERT_TRUE(ExportHtml(m_board, Path(u"a.html"_s), {}));
    EXPECT_TRUE(BytesOf(Path(u"a/page1.js"_s)).contains("LayoutAudio(\"0.wav\""));
    EXPECT_EQ(BytesOf(Path(u"a/0.wav"_s)), "RIFF");
}

TEST_F(BoardExport, FilmsThatBrowsersDoNotKnowAreConverted)
{
    const auto make = [this](const QString &coder, const QString &size, const QString &name) {
        return QProcess::execute(u"ffmpeg"_s, {u"-loglevel"_s, u"quiet"_s, u"-f"_s, u"lavfi"_s, u"-i"_s,
                                               u"testsrc=d=0.2:s="_s + size, u"-c:v"_s, coder, Path(name)}) == 0;
    };
    // The first film has a codec to be converted and also an odd width and height, which H.264
    // encoders commonly refuse for ordinary video. The second already is H.264.
    if (!make(u"mpeg4"_s, u"65x49"_s, u"phone.mp4"_s) || !make(u"libx264"_s, u"64x48"_s, u"usual.mp4"_s))
        GTEST_SKIP() << "ffmpeg is not installed";
    MakeBoard(1);
    for (const QString &film : {u"phone.mp4"_s, u"usual.mp4"_s})
        AddTo<CMovieObj>(Page(1), {0, 0, 100, 100})->SetTagText(Path(film));
    ASSERT_TRUE(ExportHtml(m_board, Path(u"a.html"_s), {}));
    // "avc1" marks H.264 video in an mp4 file. The second film must be equal byte for byte, which
    // shows that it was copied and not encoded again.
    EXPECT_TRUE(BytesOf(Path(u"a/1.mp4"_s)).contains("avc1"));
    EXPECT_EQ(BytesOf(Path(u"a/2.mp4"_s)), BytesOf(Path(u"usual.mp4"_s)));
}

TEST_F(BoardExport, SwitchesLookAsOnTheBoardWhereNobodyCanTurnThemOn)
{
    MakeBoard(1);
    AddTo<CHyperLinkImgBtn>(Page(1), {100, 100, 700, 600});
    ASSERT_TRUE(ExportHtml(m_board, Path(u"a.html"_s), {}));
    // The page is rendered at the same 150 pixels per inch as the exported picture, so sizes can
    // be compared directly. The button from 100 to 700 by 100 to 600 covers the centre of the
    // page, which makes that pixel belong to it.
    const QImage expected = renderPage(Page(1), 150).value_or(QImage()), page(Path(u"a/page1_image.png"_s));
    ASSERT_EQ(page.size(), expected.size());
    EXPECT_EQ(page.pixelColor(page.rect().center()), expected.pixelColor(expected.rect().center()));
}

TEST_F(BoardExport, APictureTurnsWithItsFrame)
{
    MakeBoard(1);
    QImage drawing(80, 60, QImage::Format_RGB32);
    drawing.fill(Qt::white);
    QPainter(&drawing).fillRect(20, 15, 40, 30, Qt::black);
    ASSERT_TRUE(drawing.save(Path(u"frame.png"_s)));
    auto *picture = AddTo<CDrawImage>(Page(1), {0, 0, 800, 600});
    ASSERT_TRUE(picture->ImportDib(drawing));
    const Result<CDrawImage *> framed = PutIntoFrame(*picture, Path(u"frame.png"_s));
    ASSERT_TRUE(framed);
    // A whole picture is one that is passed on as such instead of being broken down into drawn
    // shapes. Exactly one is expected while the frame is straight.
    const auto isWhole = [](const DrawnPart &part) { return std::holds_alternative<DrawnPart::Picture>(part.what); };
    const std::vector<DrawnPart> straight = PartRecorder().Record(**framed);
    EXPECT_EQ(std::count_if(straight.begin(), straight.end(), isWhole), 1);
    (*framed)->SetAngle(30); // slides turn a whole picture by its own angle, which is none
    const std::vector<DrawnPart> turned = PartRecorder().Record(**framed);
    EXPECT_EQ(std::count_if(turned.begin(), turned.end(), isWhole), 0);
}

TEST_F(BoardExport, TextsOfLargeTablesAndOnTurningGradationsCanBeEdited)
{
    MakeBoard(1);
    auto table = std::make_unique<CDrawGrid>(Rect(0, 0, 4000, 2800), &Page(1));
    ASSERT_TRUE(table->SetColumnCount(8) && table->SetRowCount(50));
    for (int i = 0; i < 400; ++i)
        table->SetItemText(i / 8, i % 8, u"品番"_s);
    PROPINFO letters;
    letters.pointSize = 8;
    table->SetPropData(letters);
    // Halves the table and its letters together: 8 points become 4, which slides write in
    // hundredths as 400.
    table->TakeShare(QRectF({}, table->GetExactPlace().size() / 2), 0.5, nullptr);
    Page(1).Add(std::move(table));
    CDrawRect &figure = AddRect(Page(1), {100, 200, 600, 500});
    figure.SetGradationFill(GradationKind::Fan); // of hundreds of wedges
    ShapeText text;
    text.text.AppendString(u"扇"_s, CCharData());
    figure.SetShapeText(text);
    ASSERT_TRUE(ExportPptx(m_board, Path(u"a.pptx"_s)));
    const QByteArray slide = Unzip(BytesOf(Path(u"a.pptx"_s)))[u"ppt/slides/slide1.xml"_s];
    // The table has 400 cells with this text. They must arrive as letters, not as a picture of the
    // table. The only picture allowed on the slide is the one for the gradation, whose text also
    // has to stay text.
    EXPECT_GT(slide.count("<a:t>品番</a:t>"), 300);
    EXPECT_TRUE(Values(slide, u"a:rPr"_s, u"sz"_s).contains(u"400"_s)) << "as on the page";
    EXPECT_EQ(slide.count("<a:t>扇</a:t>"), 1);
    EXPECT_EQ(slide.count("<a:blipFill"), 1);
}

// Vertical texts are aligned to the right by themselves: that is where their first column stands.
TEST_F(BoardExport, ColumnsOfVerticalTextsBeginAtTheTop)
{
    MakeBoard(1);
    auto text = std::make_unique<CDrawEdit>(Rect(100, 100, 400, 900), &Page(1));
    text->SetDirection(TextDirection::VerticalRightToLeft);
    text->SetText(u"一行目の文章\n二行目"_s);
    text->SetHorizontalAlignment(HAlign::Right);
    Page(1).Add(std::move(text));
    ASSERT_TRUE(ExportPptx(m_board, Path(u"a.pptx"_s)));
    const QByteArray slide = Unzip(BytesOf(Path(u"a.pptx"_s)))[u"ppt/slides/slide1.xml"_s];
    // The two lines are two paragraphs. Right on the board has to become "l" in both, which in a
    // vertical text means the beginning of the column, its top.
    EXPECT_EQ(Values(slide, u"a:pPr"_s, u"algn"_s), (QStringList{u"l"_s, u"l"_s}));
}

// Slides count line ends as part of the dashes, keep the distance between lines above each of them, also above the
// first, and let soft shadows fade to both sides of their edge.
TEST_F(BoardExport, SlidesHaveTheirOwnMeasureOfDashesLinesAndShadows)
{
    MakeBoard(1);
    CDrawRect &figure = AddRect(Page(1), {1000, 1000, 2000, 1500});
    // Line widths are in points, so this gives a line of 10 units, or 1 mm.
    figure.SetLineWidth(10 / UnitsPerPoint);
    figure.SetDash(2); // dots, as far from each other as they are large
    figure.SetFlatEnds(false);
    CShadowData shadow;
    shadow.style = ShadowKind::Drop;
    shadow.blur = 40;
    shadow.offsetX = shadow.offsetY = 0;
    figure.SetShadow(shadow);
    ShapeText text;
    text.text.AppendString(u"窓\n扉"_s, CCharData());
    text.text.SetLineFormat(0, LineAlign::Left, 1.4);
    figure.SetShapeText(text);
    ASSERT_TRUE(ExportPptx(m_board, Path(u"a.pptx"_s)));
    const QByteArray slide = Unzip(BytesOf(Path(u"a.pptx"_s)))[u"ppt/slides/slide1.xml"_s];
    // Dashes and gaps are in thousandths of a percent of the line width, so 100000 is as long as
    // the line is wide. The round ends already make up such a dot, and hardly anything is added to
    // it.
    EXPECT_EQ(Values(slide, u"a:ds"_s, u"d"_s).value(0), u"100100"); // a dot
    EXPECT_EQ(Values(slide, u"a:ds"_s, u"sp"_s).value(0), u"100000");
    // The shadow shrinks to 80%: 1000 units become 800, which is 100 less on each side. The blur
    // then spreads it outwards again to its edge.
    EXPECT_EQ(Values(slide, u"a:outerShdw"_s, u"sx"_s).value(0), u"80000");
    EXPECT_EQ(Values(slide, u"a:outerShdw"_s, u"blurRad"_s).value(0), QString::number(50 * 3600)); // half of the fading
    // The upper margin is normally 25 units. It is reduced by the distance that slides would add
    // above the first line: 0.4 of a line at a spacing of 1.4, converted from points to units and
    // then by 3600. Three units of tolerance allow for rounding.
    const int above = 25 * 3600 - Values(slide, u"a:bodyPr"_s, u"tIns"_s).value(0).toInt();
    EXPECT_NEAR(above, 0.4 * 0.85 * CCharData().m_size * UnitsPerPoint * 3600, 3 * 3600);
}

TEST_F(BoardExport, GradationsOfSlidesTurnWithTheirShape)
{
    MakeBoard(1);
    for (const GradationKind kind : {GradationKind::SquareRings, GradationKind::Circle, GradationKind::Fan}) {
        CDrawRect &figure = AddRect(Page(1), {1000, 1000, 1400, 1200});
        figure.SetGradationFill(kind);
        figure.SetAngle(90);
    }
    ASSERT_TRUE(ExportPptx(m_board, Path(u"a.pptx"_s)));
    const QMap<QString, QByteArray> parts = Unzip(BytesOf(Path(u"a.pptx"_s)));
    const QByteArray slide = parts[u"ppt/slides/slide1.xml"_s];
    // The pictures have to be 400 by 200, the size of the shape before its turn, and not 200 by
    // 400. They are drawn upright and turned by the slide along with the shape, which stays a
    // rectangle that can be edited.
    EXPECT_EQ(slide.count("<a:blipFill"), 3);
    EXPECT_EQ(slide.count("prst=\"rect\""), 3);
    for (const auto &[name, file] : parts.asKeyValueRange())
        if (name.startsWith(u"ppt/media/"_s)) {
            EXPECT_EQ(QImage::fromData(file).size(), QSize(400, 200)) << qPrintable(name);
        }
}

TEST_F(BoardExport, WhereTwoOutlinesOverlapTheirPictureStaysWhite)
{
    MakeBoard(1);
    AddRect(Page(1), {0, 0, 200, 200}).SetFillColor(Qt::red);
    AddRect(Page(1), {100, 100, 300, 300}).SetFillColor(Qt::red);
    // The three points lie in the first square only, in both, and in the second only. One pixel of
    // the picture is one unit here.
    const QImage outlines = DrawOutlines(Page(1));
    EXPECT_EQ(outlines.pixelColor(50, 50), QColor(Qt::red));
    EXPECT_EQ(outlines.pixelColor(150, 150), QColor(Qt::white));
    EXPECT_EQ(outlines.pixelColor(250, 250), QColor(Qt::red));
}

#ifdef Q_OS_UNIX
TEST_F(BoardExport, AFullDiskLeavesWhatWasThere)
{
    MakeBoard(1);
    QImage noise(500, 500, QImage::Format_RGB32);
    // Random pixels hardly compress, so the picture of 500 by 500 is certain to exceed the limit
    // set below. The fixed seed keeps every run the same.
    QRandomGenerator random(1);
    for (int y = 0; y < 500; ++y)
        random.fillRange(reinterpret_cast<quint32 *>(noise.scanLine(y)), 500);
    auto image = std::make_unique<CDrawImage>(Rect(0, 0, 2000, 2000), &Page(1));
    ASSERT_TRUE(image->ImportDib(noise));
    Page(1).Add(std::move(image));
    CMultiDoc linked; // to a photograph that comes along as it is
    linked.OnNewDocument();
    linked.GetPage(1)->SetPaper({100, 70}, 1);
    ASSERT_TRUE(noise.save(Path(u"photo.png"_s)));
    auto photo = std::make_unique<CDrawImage>(Rect(), linked.GetPage(1));
    ASSERT_TRUE(photo->LoadPictureFile(Path(u"photo.png"_s), true));
    photo->SetPosition({100, 100, 700, 700});
    linked.GetPage(1)->Add(std::move(photo));
    ASSERT_TRUE(WriteFile(Path(u"a.pptx"_s), QByteArray("before")));
    ASSERT_TRUE(QDir().mkpath(Path(u"a"_s)));
    ASSERT_TRUE(WriteFile(Path(u"a/index.html"_s), QByteArray("before")));
    ASSERT_TRUE(WriteFile(Path(u"a_1_最後.png"_s), QByteArray("before"))); // a page that would have room

    rlimit before{};
    ASSERT_EQ(getrlimit(RLIMIT_FSIZE, &before), 0);
    // Only the soft limit is lowered. The hard one keeps its old value, without which the limit
    // could not be raised again at the end.
    const rlimit small{100'000, before.rlim_max};
    // Writing beyond the limit sends SIGXFSZ, which ends the process by default. While it is
    // ignored the write fails with an error instead, and the exports can report it.
    const auto handler = std::signal(SIGXFSZ, SIG_IGN);
    ASSERT_EQ(setrlimit(RLIMIT_FSIZE, &small), 0);
    // All results are collected first and checked after the limit is lifted. An assertion that
    // fails returns from the test at once and would leave the limit in force for all tests that
    // follow.
    const Result<QStringList> slides = ExportPptx(m_board, Path(u"a.pptx"_s));
    const Result<QStringList> pages = ExportHtml(m_board, Path(u"a.html"_s), {});
    const Result<QStringList> photos = ExportHtml(linked, Path(u"a.html"_s), {});
    // Page 3 is nearly empty and would fit, page 1 would not. With page 3 first, its older file
    // must still be kept, so a set of pictures is replaced as a whole or not at all.
    const Result<> pictures = ExportPagesAsImages({&Page(3), &Page(1)}, Path(u"a.png"_s), {});
    const Result<> drawing = ExportImage(Page(1), Path(u"a.emf"_s), {});
    const Result<QString> files = SaveLayoutFiles(m_board, m_folder.path());
    setrlimit(RLIMIT_FSIZE, &before);
    std::signal(SIGXFSZ, handler);
    ASSERT_FALSE(slides);
    ASSERT_FALSE(pages);
    EXPECT_TRUE(slides.error().is(ErrorCode::DiskFull)) << qPrintable(slides.error().text);
    EXPECT_TRUE(pages.error().is(ErrorCode::DiskFull)) << qPrintable(pages.error().text);
    EXPECT_TRUE(!photos && photos.error().is(ErrorCode::DiskFull));
    EXPECT_TRUE(!pictures && pictures.error().is(ErrorCode::DiskFull));
    EXPECT_TRUE(!drawing && drawing.error().is(ErrorCode::DiskFull));
    EXPECT_TRUE(!files && files.error().is(ErrorCode::DiskFull));
    EXPECT_EQ(BytesOf(Path(u"a.pptx"_s)), "before");
    EXPECT_EQ(BytesOf(Path(u"a/index.html"_s)), "before");
    EXPECT_EQ(BytesOf(Path(u"a_1_最後.png"_s)), "before");
    // Hidden entries are listed too, so a temporary file or folder left behind by any of the
    // failed exports would show here.
    EXPECT_EQ(QDir(m_folder.path()).entryList(QDir::AllEntries | QDir::Hidden | QDir::NoDotAndDotDot),
              QStringList({u"a"_s, u"a.pptx"_s, u"a_1_最後.png"_s, u"photo.png"_s}));
}
#endif
