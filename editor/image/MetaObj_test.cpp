/*
 * Tests what happens to a DXF drawing on a board when it is saved, reopened, reloaded, recoloured,
 * given effects or a shadow, exported, captioned and broken apart. The fixture writes a small plan
 * of a house to a temporary folder, reads it at 1:100 and puts it on the first page as its only
 * object. Many checks render the corner of the page that holds the drawing and count pixels by
 * colour or compare them with an earlier image. To revise the linked file a test calls Write, and
 * then reopens the board or calls ReloadPicture so that the drawing takes up the change.
 */
#include "dxfmeta/DxfFixture.h"
#include "editor/document/MultiDoc.h"
#include "editor/document/PageRenderer.h"
#include "editor/drawobj/DrawObjList.h"
#include "editor/drawobj/PropInfo.h"
#include "editor/frames/Captions.h"
#include "editor/image/CadDrawings.h"
#include "editor/image/MetaObj.h"
#include "editor/image/PlanScale.h"
#include "editor/text/DrawEdit.h"
#include "imaging/effects/Effects.h"

#include <QTemporaryDir>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

// A house of 12 x 9 m, drawn in millimetres: red walls, a green garden, a filled pillar and a text.
QByteArray house(double width = 12000)
{
    // The width goes into the garden's line and into the stated extent, so a wider house gets a
    // larger sheet while its red walls stay where they are.
    const QByteArray w = QByteArray::number(width);
    return dxf(
        {.entities = "0 LINE|8 walls|10 1000|20 1000|11 11000|21 1000|0 LINE|8 walls|10 1000|20 1000|11 1000|21 8000"
                     "|0 LINE|8 garden|10 0|20 0|11 " +
                     w +
                     "|21 9000|0 CIRCLE|8 walls|10 6000|20 4000|40 1500"
                     "|0 SOLID|8 walls|10 3000|20 3000|11 4000|21 3000|12 3000|22 6000|13 4000|23 6000"
                     "|0 TEXT|8 walls|10 7000|20 6000|40 1200|1 Plan",
         .tables = "0 TABLE|2 LAYER|0 LAYER|2 walls|70 0|62 1|370 50|0 LAYER|2 garden|70 0|62 3|0 ENDTAB",
         .header = "9 $EXTMIN|10 0|20 0|9 $EXTMAX|10 " + w + "|20 9000"});
}

QByteArray houseWith(const QByteArray &entities)
{
    QByteArray drawing = house();
    // The new entities go right behind the heading, whose nine characters are skipped, and so
    // before those of the house. They must already be in the form that groups() gives.
    return drawing.insert(drawing.indexOf("ENTITIES\n") + 9, entities);
}

class Drawings : public testing::Test
{
protected:
    // The file has to exist before it is read. If reading fails, the drawing stays null and the
    // test body does not run.
    void SetUp() override
    {
        board.OnNewDocument();
        page = board.GetFirstShownPage();
        Write(house());
        const Result<Metafile> read = kvMetaMake(path, options);
        ASSERT_TRUE(read);
        // Only the corner of this small rectangle matters: PlaceDrawing gives the object the size
        // that follows from the drawing and its scale.
        auto object = std::make_unique<CMetaObj>(Rect(300, 200, 310, 210), page);
        object->SetLineOn(false);
        object->PlaceDrawing(*read, path, true, options);
        // The page owns the object from here on; the fixture keeps a plain pointer to it.
        drawing = static_cast<CMetaObj *>(page->Add(std::move(object)));
    }
    void Write(const QByteArray &bytes) const
    {
        // Opening for writing empties the file, so a revision replaces the former one completely.
        QFile file(path);
        ASSERT_TRUE(file.open(QIODevice::WriteOnly) && file.write(bytes) == bytes.size());
    }
    // Saves the board as it is now and reads it into a fresh document; the board of the fixture
    // stays open and unchanged. The checks are EXPECT, since ASSERT cannot be used in a function
    // that returns a value.
    std::unique_ptr<CMultiDoc> Reopened()
    {
        const QString file = folder.filePath(u"board.dmt"_s);
        EXPECT_TRUE(board.OnSaveDocument(file));
        auto copy = std::make_unique<CMultiDoc>();
        EXPECT_TRUE(copy->OnOpenDocument(file));
        return copy;
    }
    QImage Rendered() const { return Rendered(*page); }
    static QImage Rendered(const CDrawDoc &shown) // the corner with the drawing
    {
        // One common format lets images be compared directly, pixel by pixel.
        return renderPage(shown, 100)->copy(0, 0, 700, 500).convertToFormat(QImage::Format_RGB32);
    }
    static int Count(const QImage &image, auto &&like)
    {
        int count = 0;
        for (int y = 0; y < image.height(); ++y)
            for (int x = 0; x < image.width(); ++x)
                count += like(QColor(image.pixel(x, y)));
        return count;
    }
    // A small lead of red is enough, so the pale edges of smoothed lines count too: (255, 240,
    // 240) is red, while white and grey are not.
    static bool IsRed(const QColor &c) { return c.red() > c.green() + 8; }

    // Must stay before the path, which is made from it when the fixture is constructed.
    QTemporaryDir folder;
    const QString path = folder.filePath(u"house.dxf"_s);
    // The garden is hidden but still counts for the size, as the extent in the header includes it.
    const DxfOptions options{.hiddenLayers = {u"garden"_s}, .scale = 100, .textMode = boardTextMode};
    CMultiDoc board;
    CDrawDoc *page = nullptr;
    CMetaObj *drawing = nullptr;
};

} // namespace

TEST_F(Drawings, ALinkedOneComesBackAsItWasChosenAndKeepsItsScaleWhenItGrows)
{
    // 12000 mm at 1:100 are 120 mm on paper, and a unit of the page is 0.1 mm.
    EXPECT_NEAR(drawing->GetPositionRef().width(), 1200, 10) << "12 m at 1:100";
    PROPINFO blue;
    // Red is in the lowest byte of these colours, so this turns red into blue.
    blue.drawingColors = QMap<quint32, quint32>{{0x0000FF, 0xFF0000}};
    drawing->SetPropData(blue);
    const QImage before = Rendered();
    const auto same = Reopened();
    const auto *read = dynamic_cast<const CMetaObj *>(same->GetFirstShownPage()->GetObjects().first());
    ASSERT_TRUE(read && read->IsLoaded());
    EXPECT_EQ(Rendered(*same->GetFirstShownPage()), before);

    const Rect place = drawing->GetPositionRef();
    // The saved board still holds the narrow version; the wider one comes from the linked file
    // when the board is opened. The corner and the height must stay, and only the width doubles.
    Write(house(24000));
    const auto grown = Reopened();
    const Rect wider = grown->GetFirstShownPage()->GetObjects().first()->GetPositionRef();
    EXPECT_EQ(wider.topLeft(), place.topLeft());
    EXPECT_NEAR(wider.width(), 2400, 10);
    EXPECT_NEAR(wider.height(), place.height(), 1);

    QFile::remove(path);
    EXPECT_FALSE(grown->GetFirstShownPage()->GetObjects().first()->IsEmpty());
    // Embedding works without the file, from what the drawing has loaded. The board opened next
    // can therefore only find it in itself.
    EXPECT_TRUE(drawing->EmbedFile());
    EXPECT_TRUE(dynamic_cast<CMetaObj *>(Reopened()->GetFirstShownPage()->GetObjects().first())->IsLoaded());
}

TEST_F(Drawings, ARevisionInAnotherUnitKeepsPlaceAndScale)
{
    struct Case
    {
        const char *name;
        // The unit that the header states, as a value of $INSUNITS; 0 states none.
        int named;
        // How many millimetres a unit of the coordinates really is. In the last case this
        // contradicts the header, and the size must follow the coordinates.
        double mm;
    };
    for (const Case &c : std::initializer_list<Case>{{"centimetres", 5, 10},
                                                     {"metres", 6, 1000},
                                                     {"inches", 1, 25.4},
                                                     {"centimetres, unsaid", 0, 10},
                                                     {"metres, unsaid", 0, 1000},
                                                     {"millimetres that claim to be inches", 1, 1}})
        for (const double width : {12000, 9000}) { // a wing is gone, and comes back
            // The same house in other numbers: 12000 mm are 1200 in centimetres and about 472.44
            // in inches. The format 'f' keeps exponents out of the file.
            const auto across = QByteArray::number(width / c.mm, 'f'), down = QByteArray::number(9000 / c.mm, 'f');
            Write(dxf({.entities = "0 LINE|8 walls|10 0|20 0|11 " + across + "|21 " + down,
                       .header = "9 $INSUNITS|70 " + QByteArray::number(c.named)}));
            // Reopened first, so that the saved board still holds the drawing as it was before
            // this revision. Both ways of taking up the file then start from the same state. The
            // drawing is kept from one case to the next, so each revision follows the unit and
            // width of the one before.
            const auto reopened = Reopened();
            ASSERT_TRUE(drawing->ReloadPicture());
            for (const CDrawObj *plan :
                 {reopened->GetFirstShownPage()->GetObjects().first(), static_cast<CDrawObj *>(drawing)}) {
                // At 1:100 the width on the page is a tenth of the millimetres: 1200 units for
                // 12000 and 900 for 9000.
                EXPECT_NEAR(plan->GetPositionRef().width(), width / 10, 5) << c.name;
                EXPECT_NEAR(plan->GetPlanScale().value_or(0), 100, 1) << c.name;
            }
        }
}

TEST_F(Drawings, RecolouredNothingOfTheOldColourIsLeft)
{
    // Makes sure that there was red to begin with; otherwise finding none later would prove
    // nothing.
    EXPECT_GT(Count(Rendered(), IsRed), 1000);
    PROPINFO green;
    green.drawingColors = QMap<quint32, quint32>{{0x0000FF, 0x00FF00}};
    drawing->SetPropData(green);
    EXPECT_EQ(Count(Rendered(), IsRed), 0);
}

// Of large ones, pictures are kept for the screen.
TEST_F(Drawings, LargeOnesLieInTheirPlaceOnEveryScreen)
{
    QByteArray grass;
    for (int i = 0; i < 8000; ++i)
        grass += "0 LINE|8 walls|10 1000|20 1000|11 1100|21 " + QByteArray::number(1000 + i % 100) + '|';
    Write(houseWith(groups(grass)));
    ASSERT_TRUE(drawing->ReloadPicture());
    // Guards the premise: the 8000 short lines are there only to make the metafile large.
    ASSERT_GT(drawing->GetDrawing().emf().size(), 300'000);
    // Draws the surroundings of one fixed point, at a zoom and with a number of device pixels per
    // unit of the screen.
    const auto shown = [&](double zoom, double fineness, DrawContext::Purpose purpose) {
        QImage screen(QSize(600, 400) * fineness, QImage::Format_RGB32);
        screen.setDevicePixelRatio(fineness);
        screen.fill(Qt::white);
        QPainter painter(&screen);
        painter.translate(300.5, 200.5); // the end of a wall in the middle
        painter.scale(zoom, zoom);
        // Transforms apply from the last to the first: this point of the drawing goes to the
        // origin, is zoomed there and lands in the middle of the screen. The wall ends at 11000,
        // 1000 in the file, which is 1100 units from the left and, as y points up there and the
        // sheet is 9000 high, 800 from the top.
        painter.translate(-drawing->GetPositionRef().left - 1100, -drawing->GetPositionRef().top - 800);
        DrawContext context(painter, purpose);
        drawing->Draw(context);
        painter.end();
        // Every screen is brought to the same small size, which evens out differences in smoothing
        // and leaves those of place.
        return screen.scaled(150, 100, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
    };
    for (const double zoom : {0.2, 1.0, 8.0}) {
        for (const double fineness : {1.0, 1.5, 2.0}) {
            // The export serves as the measure for what the screen shows.
            const QImage screen = shown(zoom, fineness, DrawContext::Purpose::Screen),
                         paper = shown(zoom, fineness, DrawContext::Purpose::Export);
            int different = 0;
            for (int y = 0; y < screen.height(); ++y)
                for (int x = 0; x < screen.width(); ++x)
                    different += std::abs(qGreen(screen.pixel(x, y)) - qGreen(paper.pixel(x, y))) > 128;
            // Fewer than 10 of 15000 pixels may differ clearly.
            EXPECT_LT(different, 10) << zoom << ' ' << fineness;
        }
    }
}

TEST_F(Drawings, EffectsChangeItsColoursAndLeaveItSeeThrough)
{
    const QImage before = Rendered();
    const auto isWhite = [](const QColor &c) { return c == Qt::white; };
    ASSERT_TRUE(drawing->CanTakeEffects());
    effects::CEffectList list;
    list.AddTail(std::make_unique<effects::CGrayscale>());
    drawing->SetEffects(list);
    const QImage gray = Rendered();
    EXPECT_GT(Count(before, IsRed), 1000);
    EXPECT_EQ(Count(gray, IsRed), 0);
    // White may change by 2 percent at most: an effect that filled the background would take far
    // more of it.
    EXPECT_NEAR(Count(gray, isWhite), Count(before, isWhite), Count(before, isWhite) / 50);

    // Crops are given in ten-thousandths of the picture, so 5000 is the left half.
    drawing->SetCrop({0, 0, 5000, 10000});
    EXPECT_EQ(drawing->GetPictureView().visible, QRectF(0, 0, 0.5, 1));
    // The crop is undone before saving, because the reopened page is compared with the image of
    // the whole drawing.
    drawing->SetCrop({0, 0, 10000, 10000});
    const QString file = folder.filePath(u"board.dmt"_s);
    CMultiDoc copy;
    ASSERT_TRUE(board.OnSaveDocument(file) && copy.OnOpenDocument(file));
    EXPECT_EQ(Rendered(*copy.GetFirstShownPage()), gray);
    drawing->SetEffects({});
    EXPECT_EQ(Rendered(), before);
}

// Each case changes a copy of the drawing, renders it, breaks it apart and renders again. The
// original stays hidden meanwhile, so that only the copy or its parts are seen.
TEST_F(Drawings, BrokenApartItLooksTheSame)
{
    struct Case
    {
        const char *name;
        std::function<void(CMetaObj &)> change;
    };
    const Case cases[] = {
        {"as it is", [](CMetaObj &) {}},
        {"at 1:120", [](CMetaObj &object) { object.SetScaleDenominator(120); }},
        {"turned", [](CMetaObj &object) { object.SetAngle(30); }},
        {"mirrored", [](CMetaObj &object) { object.Flip(Mirror::Horizontal); }},
        {"see-through", [](CMetaObj &object) { object.SetTransparency(50); }},
        {"cropped",
         [](CMetaObj &object) {
             object.SetCrop({2500, 3000, 7500, 9000});
             object.FitToNativeSize();
         }},
    };
    for (const Case &test : cases) {
        SCOPED_TRACE(test.name);
        auto *object = static_cast<CMetaObj *>(page->Add(drawing->Snapshot()));
        // The copy needs a number of its own, since the original stays on the page. It is also
        // shown explicitly: from the second case on it is taken from a hidden object.
        object->SetId(page->NewObjectId());
        object->SetShown(true);
        drawing->SetShown(false);
        test.change(*object);
        const QImage before = Rendered();
        // Image and scale are taken before the conversion, which puts other objects in place of
        // this one.
        const std::optional<double> scale = object->GetPlanScale();
        CDrawObj *shapes = object->ConvertToShapes(nullptr).value_or(nullptr);
        ASSERT_TRUE(shapes);
        // A scale of exactly 100 is stored as the next larger double. EXPECT_DOUBLE_EQ allows for
        // that, as it accepts neighbouring values. Without a scale both sides are 0.
        EXPECT_DOUBLE_EQ(PlanScaleAt(*page, shapes->GetPositionRef().center()), scale.value_or(0));
        EXPECT_TRUE(shapes->IsScaled()) << "a plan keeps its proportions";
        const QImage after = Rendered();
        ASSERT_EQ(after.size(), before.size());
        int different = 0;
        for (int y = 0; y < after.height(); ++y)
            for (int x = 0; x < after.width(); ++x)
                different += std::abs(qGreen(after.pixel(x, y)) - qGreen(before.pixel(x, y))) > 100;
        const int ink = Count(before, IsRed);
        EXPECT_GT(ink, 1000);
        // Measured against the red pixels, not the whole image, as white paper would hide even a
        // missing wall.
        EXPECT_LT(different, ink / 50);
        if (qEnvironmentVariableIsSet("KEEP_PICTURES")) {
            before.save(u"/tmp/drawings-%1-before.png"_s.arg(QLatin1StringView(test.name)));
            after.save(u"/tmp/drawings-%1-after.png"_s.arg(QLatin1StringView(test.name)));
        }
        // Clears the page for the next case.
        shapes->Delete();
    }
}

TEST_F(Drawings, ItsLinesThrowTheShadowNotTheBoxAroundThem)
{
    CShadowData shadow;
    shadow.style = ShadowKind::Drop;
    shadow.offsetX = shadow.offsetY = 40;
    shadow.color = 0xFF0000; // blue
    shadow.transparency = 0;
    drawing->SetFillOn(false);
    drawing->SetShadow(shadow);
    const int blue = Count(Rendered(), [](const QColor &c) { return c.blue() > c.red() + 100; });
    const int red = Count(Rendered(), IsRed);
    // The shadow of thin lines covers about as much as the lines do; that of the whole box would
    // exceed the upper limit by far.
    EXPECT_GT(blue, red / 3);
    EXPECT_LT(blue, red * 2);
}

TEST_F(Drawings, SavedAsAFileAnEmbeddedOneKeepsItsColoursShadowAndSize)
{
    const auto isBlue = [](const QColor &c) { return c.blue() > c.red() + 100 && c.blue() > c.green() + 100; };
    // Each file gets a folder of its own, as its name always comes from the linked house.dxf. If
    // loading fails, an empty metafile comes back and the checks after it fail.
    const auto saved = [&](const QString &name) {
        const QString target = folder.filePath(name);
        EXPECT_TRUE(QDir().mkpath(target) && drawing->CopyFileToFolder(target));
        return Metafile::load(target + u"/house.emf"_s).value_or(Metafile());
    };
    ASSERT_TRUE(drawing->EmbedFile());
    // Without changes the very same bytes are written.
    EXPECT_EQ(saved(u"plain"_s).emf(), drawing->GetDrawing().emf());

    PROPINFO green;
    green.drawingColors = QMap<quint32, quint32>{{0x0000FF, 0x00FF00}};
    drawing->SetPropData(green);
    CShadowData shadow;
    shadow.style = ShadowKind::Drop;
    shadow.offsetX = shadow.offsetY = 40;
    shadow.color = 0xFF0000;
    shadow.transparency = 0;
    drawing->SetShadow(shadow);
    const Rect place = drawing->GetPositionRef();
    drawing->SetPosition(Rect(place.topLeft(), place.size() * 2));
    drawing->SetAngle(30);
    const Metafile file = saved(u"changed"_s);
    // The size was doubled after the place was noted: 1200 units were 120 mm and are now 240,
    // which is 1200 / 5. Neither the angle nor the shadow may widen the file.
    EXPECT_NEAR(file.sizeMm().width(), place.width() / 5.0, 0.2);
    QImage image(600, 450, QImage::Format_RGB32);
    image.fill(Qt::white);
    QPainter painter(&image);
    file.paint(painter, image.rect());
    painter.end();
    EXPECT_EQ(Count(image, IsRed), 0);
    EXPECT_GT(Count(image, [](const QColor &c) { return c.green() > c.red() + 100 && c.green() > c.blue() + 100; }),
              500);
    EXPECT_GT(Count(image, isBlue), 500);

    // A drawing without a path has no name to take over and is saved under a general one.
    CMetaObj pasted({}, page);
    pasted.PlaceDrawing(drawing->GetDrawing(), {}, false);
    EXPECT_TRUE(pasted.CopyFileToFolder(folder.path()));
    EXPECT_TRUE(QFile::exists(folder.filePath(u"図面.emf"_s)));
}

TEST_F(Drawings, HatchingAndGradationsAreStillThereWhenItIsBrokenApart)
{
    MetafileRecorder recorder({60, 30});
    QPainter painter(&recorder);
    painter.setPen(Qt::NoPen);
    // 6000 x 3000 fills the whole sheet of 60 x 30 mm, at 100 units to the millimetre.
    painter.fillRect(0, 0, 6000, 3000, QBrush(Qt::red, Qt::BDiagPattern));
    painter.end();
    auto *hatched = static_cast<CMetaObj *>(page->Add(std::make_unique<CMetaObj>(Rect(300, 200, 310, 210), page)));
    hatched->SetLineOn(false);
    hatched->PlaceDrawing(recorder.finish(), {}, false);
    drawing->SetShown(false);
    const int before = Count(Rendered(), IsRed);
    ASSERT_GT(before, 100);
    ASSERT_TRUE(hatched->ConvertToShapes(nullptr));
    // Only the amount of red is compared, as the hatching may lie a little differently. A solid
    // area in its place would give far more red, a lost one none.
    EXPECT_NEAR(Count(Rendered(), IsRed), before, before / 5);
}

TEST_F(Drawings, LinesAlongItsEdgeReachOtherPrograms) // which show nothing that lies on the edge of a file
{
    // The recorded file has to be larger than the drawing, so that lines on the drawing's edge lie
    // inside the file.
    EXPECT_GT(RecordObjects(*page, {drawing}).sizeMm().width(), drawing->GetPositionRef().width() / 10.0);
    EXPECT_GT(RecordObjects(*page, {drawing}).sizeMm().height(), drawing->GetPositionRef().height() / 10.0);
}

TEST_F(Drawings, MoreFiguresThanAPageCanHoldStayADrawing)
{
    Write(houseWith(groups("0 LINE|8 walls|10 1000|20 1000|11 1100|21 1000").repeated(70'000)));
    ASSERT_TRUE(drawing->ReloadPicture());
    // Each line would become a figure, more than the page has numbers for. The conversion gives an
    // error before it adds anything, so the drawing is still the only object.
    EXPECT_FALSE(drawing->ConvertToShapes(nullptr));
    EXPECT_EQ(page->GetObjects().size(), 1);
}

TEST_F(Drawings, APointIsStillThereWhenItIsBrokenApart)
{
    // A point has no extent at all, so it survives only because the conversion makes a line one
    // unit long of it.
    Write(dxf({.entities = "0 POINT|62 1|10 5000|20 5000", .header = "9 $EXTMIN|10 0|20 0|9 $EXTMAX|10 9000|20 9000"}));
    ASSERT_TRUE(drawing->LoadPictureFile(path, false));
    ASSERT_GT(Count(Rendered(), IsRed), 0);
    ASSERT_TRUE(drawing->ConvertToShapes(nullptr));
    EXPECT_GT(Count(Rendered(), IsRed), 0);
}

TEST_F(Drawings, TheProductThatItShowsStandsBelowIt)
{
    CImageGuideInfo product;
    product.SetValue(ProductKey::Maker, u"北国"_s);
    product.SetValue(ProductKey::PartNumber, u"K-12"_s);
    product.SetValue(ProductKey::Name, u"システムキッチン"_s);
    product.SetValue(ProductKey::Price, u"12345"_s);
    drawing->SetProduct(product);
    drawing->SetDisplayMask(0xFFFF);
    const auto place = [&](CaptionLine line) {
        const CDrawEdit *caption = drawing->GetCaption(line);
        // A missing caption gives an empty rectangle, so that the comparisons fail instead of
        // reading through a null pointer.
        return caption ? caption->GetPositionRef() : Rect();
    };
    const Rect frame = drawing->GetPositionRef();
    // The captions stand in rows without gaps: the maker right below the frame, then the part
    // number on the left with the price at the right edge, then the name.
    EXPECT_EQ(place(CaptionLine::Maker).topLeft(), QPoint(frame.left, frame.bottom));
    EXPECT_EQ(place(CaptionLine::PartNumber).top, place(CaptionLine::Maker).bottom);
    EXPECT_EQ(place(CaptionLine::Price).right, frame.right);
    EXPECT_EQ(place(CaptionLine::Price).top, place(CaptionLine::PartNumber).top);
    EXPECT_EQ(place(CaptionLine::Name).top, place(CaptionLine::PartNumber).bottom);
    drawing->MoveTo(frame.translated({50, 70}));
    // The captions move with the drawing, by the same 50 and 70 units.
    EXPECT_EQ(place(CaptionLine::Maker).topLeft(), QPoint(frame.left + 50, frame.bottom + 70));
}
