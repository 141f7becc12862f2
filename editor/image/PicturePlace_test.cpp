/*
 * Exchanges the file behind a picture on a page and checks where the object lies afterwards, which
 * part it shows and at what scale. The fixture's helpers form a chain: Write makes a file that
 * shows a chosen part of an imagined house, Place puts it on the page, and Exchange writes the
 * next version and brings it in by one of six ways. Exchange may replace both the board and the
 * page, so a test goes on with the object it returns and with the page as it is then. Lengths of
 * the house are in millimetres, those on the page in 0.1 mm.
 */
#include "dxfmeta/DxfFixture.h"
#include "editor/document/MultiDoc.h"
#include "editor/image/CadDrawings.h"
#include "editor/image/MetaObj.h"
#include "imaging/KvcFile.h"
#include "imaging/effects/Effects.h"
#include "platform/DropInfo.h"
#include "platform/WriteFile.h"

#include <QPainter>
#include <QTemporaryDir>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

// The kinds differ in what their file tells of its place in the house: a PNG carries a resolution
// and no point of reference, a KVC also an anchor, the metafile its corner and the DXF its
// coordinates. Failure traces print kinds and ways as numbers counted from 0, so a new entry in
// the middle shifts the meaning of those traces.
enum class Kind { Picture, PictureWithAnchor, Metafile, Dxf };
enum class Way { Menu, Drop, ChangedLink, ReopenedBoard, MissingFile, Embedding };

// The files show a part of a house, in its millimetres from the upper left corner of its walls.
class ExchangedPicture : public testing::Test
{
protected:
    void SetUp() override
    {
        board->OnNewDocument();
        page = board->GetFirstShownPage();
    }
    // The parameter part is the piece of the house that the file shows; it may begin at negative
    // coordinates or lie quite outside the walls. The title becomes the file name, so writing the
    // same title and kind again replaces the former version.
    QString Write(Kind kind, const QRectF &part, const QString &title, double pixelsPerMm = 0.1) const
    {
        const QString path = folder.filePath(title + (kind == Kind::Picture             ? u".png"_s
                                                      : kind == Kind::PictureWithAnchor ? u".kvc"_s
                                                      : kind == Kind::Metafile          ? u".emf"_s
                                                                                        : u".dxf"_s));
        if (kind == Kind::Dxf) {
            // Makes the group codes of one end of a LINE: number 0 gives 10 and 20, number 1 gives
            // 11 and 21. The y is negated because it grows upwards in a DXF, while the parts here
            // count it downwards.
            const auto point = [](int number, QPointF at) {
                return "|1" + QByteArray::number(number) + " " + QByteArray::number(at.x()) + "|2" +
                       QByteArray::number(number) + " " + QByteArray::number(-at.y());
            };
            // A single diagonal from corner to corner is enough, since it gives the drawing
            // exactly the extent of the part.
            EXPECT_TRUE(WriteFile(
                path, dxf({.entities = "0 LINE|8 0" + point(0, part.topLeft()) + point(1, part.bottomRight())})));
        } else if (kind == Kind::Metafile) {
            // Divided by 100, the sheet is drawn at 1:100 like the pixel pictures below. Its
            // corner goes along, so that two versions with different corners can be laid over each
            // other.
            MetafileRecorder recorder(part.size() / 100, MetaSheet{part.topLeft() / 100});
            QPainter(&recorder).drawLine(QPointF(), QPointF(part.width(), part.height()));
            EXPECT_TRUE(WriteFile(path, recorder.finish().emf()));
        } else {
            // The size is rounded to whole pixels: the house of 9000 by 6000 becomes 900 by 600 at
            // 0.1 pixels per mm, and a part of 10 by 8 still gets one pixel each way.
            QImage image((part.size() * pixelsPerMm).toSize(), QImage::Format_RGB32);
            image.fill(Qt::white);
            // A metre of paper at 1:100 is 100'000 mm of the house, so 0.1 pixels per mm make
            // 10'000 pixels per metre.
            const double perMetre = pixelsPerMm * 100'000; // drawn at 1:100
            if (kind == Kind::Picture) {
                EXPECT_TRUE(picture::save(image, path, {.perMetre = perMetre}));
            } else {
                KvcWriter writer;
                // The anchor is the point 500, 500 of the house, counted in pixels from the corner
                // of this version. It names the same spot in whatever part is written and may lie
                // outside the image: for a part that begins at 1500, 1000 and 0.04 pixels per mm
                // it is -40, -20.
                EXPECT_TRUE(writer.addPage({.size = image.size(),
                                            .perMetre = perMetre,
                                            .anchor = ((QPointF(500, 500) - part.topLeft()) * pixelsPerMm).toPoint()},
                                           image));
                EXPECT_TRUE(writer.save(path));
            }
        }
        return path;
    }
    // A scale of 0 places a picture without a plan scale; otherwise it is the denominator, 50 for
    // 1:50. The page takes ownership, and the pointer returned is a borrowed one that ends with
    // the object.
    CDrawImage *Place(Kind kind, const QString &path, int scale)
    {
        std::unique_ptr<CDrawImage> plan;
        if (kind == Kind::Picture || kind == Kind::PictureWithAnchor) {
            plan = std::make_unique<CDrawImage>(Rect(), page);
            plan->SetScaleImage(scale > 0);
            EXPECT_TRUE(plan->PlacePictureFile(path, {1000, 700}, true));
        } else {
            // A DXF gets its scale here, while it is read. That is why it is left out where the
            // other kinds turn on scaling and set their denominator below.
            const DxfOptions options{.scale = scale, .textMode = boardTextMode};
            const Result<Metafile> read = kind == Kind::Dxf ? ReadCadDrawing(path, options) : Metafile::load(path);
            EXPECT_TRUE(read);
            auto drawing = std::make_unique<CMetaObj>(Rect(1000, 700, 1010, 710), page);
            drawing->SetScaleImage(kind == Kind::Metafile && scale > 0);
            drawing->PlaceDrawing(*read, path, true, options);
            plan = std::move(drawing);
        }
        if (scale > 0 && kind != Kind::Dxf)
            plan->SetScaleDenominator(scale);
        return static_cast<CDrawImage *>(page->Add(std::move(plan)));
    }
    // The object afterwards, in the board that was opened anew for it.
    CDrawImage *Exchange(
        CDrawImage *object, Way way, const std::function<QString(const QString &)> &revise,
        const std::function<void(CDrawImage &)> &changeWhileMissing = [](CDrawImage &) {})
    {
        // Read first, as the object may be gone later. Ways that overwrite the linked file need
        // its name without the extension, which Write appends again.
        const QString title = QFileInfo(object->GetTagText()).completeBaseName();
        // The time of the new version is set 100 seconds ahead, because both versions may be
        // written within the same tick of the file system's clock and would then look equally old.
        // Setting it needs an open file, and ReadWrite opens it without emptying it.
        const auto write = [&](const QString &name) {
            const QString path = revise(name);
            QFile file(path);
            EXPECT_TRUE(file.open(QIODevice::ReadWrite) &&
                        file.setFileTime(QDateTime::currentDateTime().addSecs(100), QFile::FileModificationTime));
            return path;
        };
        // Both ways save the board while the old version is still in place. Then the file is
        // either overwritten or removed before the board is opened anew, so that the loaded object
        // meets the change and not the running one.
        if (way == Way::ReopenedBoard || way == Way::MissingFile) {
            const QString saved = folder.filePath(u"board.dmt"_s);
            EXPECT_TRUE(board->OnSaveDocument(saved));
            if (way == Way::MissingFile)
                EXPECT_TRUE(QFile::remove(object->GetTagText()));
            else
                write(title);
            // Must be taken before the board is replaced: that destroys the old document, and the
            // object and page pointers into it with it. The id is what finds the object again.
            const quint16 id = object->GetId();
            board = std::make_unique<CMultiDoc>();
            EXPECT_TRUE(board->OnOpenDocument(saved));
            page = board->GetFirstShownPage();
            object = dynamic_cast<CDrawImage *>(page->FindObject(id));
            EXPECT_TRUE(object);
            // The order matters: the object has to be known as missing first, then the caller's
            // change is made to it, and then the file comes back and the link check has to pick it
            // up.
            if (way == Way::MissingFile) {
                EXPECT_TRUE(object->IsLinkMissing());
                changeWhileMissing(*object);
                write(title);
                EXPECT_TRUE(object->CheckLinkUpdate());
            }
            return object;
        }
        // Menu and drop bring in a file of another name; a changed link and embedding find the new
        // version under the old one. In a second exchange by menu or drop, "new" is itself
        // overwritten.
        const QString path = write(way == Way::Menu || way == Way::Drop ? u"new"_s : title);
        if (way == Way::Menu)
            EXPECT_TRUE(object->ReplacePicture(path));
        else if (way == Way::Drop)
            EXPECT_TRUE(
                object->AcceptDrop(CDropInfo(u"<No>1<ファイル名>"_s + path + u"<リンクフラグ>FALSE"_s), nullptr));
        else if (way == Way::ChangedLink)
            EXPECT_TRUE(object->ReloadPicture());
        else
            EXPECT_TRUE(object->EmbedFile());
        return object;
    }

    // Declared before the board and therefore destroyed after it, so the files still exist while
    // the board is taken down.
    QTemporaryDir folder;
    std::unique_ptr<CMultiDoc> board = std::make_unique<CMultiDoc>();
    // Borrowed from the board, and set again whenever Exchange opens another one.
    CDrawDoc *page = nullptr;
};

constexpr Way ways[] = {Way::Menu, Way::Drop, Way::ChangedLink, Way::ReopenedBoard, Way::MissingFile, Way::Embedding};

} // namespace

// Follows one point of the house through the exchange. Its place on the page is worked out from
// the rectangle of the whole picture before and after, so the check holds for a cropped plan too,
// whose visible part is smaller.
TEST_F(ExchangedPicture, ARevisedPlanLiesOverTheOldOneAndEveryMarkStaysInItsRoom)
{
    struct Revision
    {
        const char *name;
        QRectF part;
        double pixelsPerMm = 0.04;
        bool hasCorner = false; // the same as before: a plain picture does not tell where its own lies
    };
    const QRectF house(0, 0, 9000, 6000);
    const Revision revisions[] = {{"garden on the right", {0, 0, 12000, 6000}, 0.04, true},
                                  {"garden on the left", {-4500, 0, 13500, 6000}},
                                  {"a storey above", {0, -2000, 9000, 8000}},
                                  {"trimmed", {1500, 1000, 6000, 5000}},
                                  {"in finer pixels", house, 0.1, true}};
    const QPointF room(4000, 3000); // where a mark stands
    for (const Kind kind : {Kind::Picture, Kind::PictureWithAnchor, Kind::Metafile, Kind::Dxf})
        for (const int scale : {50, 200})
            for (const Revision &revision : revisions)
                for (const Way way : ways)
                    for (const bool cropped : {false, true}) {
                        // Plain pictures are tried just with revisions that keep their upper left
                        // corner, and cropping just at 1:50. That leaves 306 of 480 rounds.
                        if ((kind == Kind::Picture && !revision.hasCorner) || (cropped && scale == 200))
                            continue;
                        SCOPED_TRACE(testing::Message() << int(kind) << " 1:" << scale << " " << revision.name << " by "
                                                        << int(way) << (cropped ? " cropped" : ""));
                        CDrawImage *plan = Place(kind, Write(kind, house, u"plan"_s, 0.04), scale);
                        // Maps the mark from the part onto the whole picture by proportion. At
                        // 1:50 the house is 1800 units wide and the mark lies 800 from its left
                        // edge. With the garden on the left the part is 13500 mm or 2700 units
                        // wide, and the mark lies at 8500 / 13500 of it, 1700 from the edge. So
                        // that edge has to move 900 to the left for the mark to stay.
                        const auto spot = [&room](const CDrawImage &object, const QRectF &part) {
                            const QRectF whole = object.GetWholeRect();
                            return whole.topLeft() + QPointF((room.x() - part.left()) / part.width() * whole.width(),
                                                             (room.y() - part.top()) / part.height() * whole.height());
                        };
                        if (cropped) { // to the middle of the house
                            // A copy, because both handles are dragged to points measured on the
                            // uncropped plan. A quarter goes from each side, which leaves half the
                            // width and half the height.
                            const Rect all = plan->GetPositionRef();
                            const QPoint side(all.width() / 4, all.height() / 4);
                            plan->CropByHandle(Handle::TopLeft, all.topLeft() + side, {});
                            plan->CropByHandle(Handle::BottomRight, all.bottomRight() - side, {});
                        }
                        // Place and mark are noted before the exchange, since the object itself
                        // may not outlive it.
                        const Rect place = plan->GetPositionRef();
                        const QPointF before = spot(*plan, house);
                        // A plan without a scale counts as 0 here and fails.
                        ASSERT_NEAR(plan->GetPlanScale().value_or(0), scale, 0.01 * scale);
                        plan = Exchange(plan, way, [&](const QString &title) {
                            return Write(kind, revision.part, title, revision.pixelsPerMm);
                        });
                        ASSERT_TRUE(plan);
                        const QPointF after = spot(*plan, revision.part);
                        // Four units are 0.4 mm on the page, or 20 mm of the house at 1:50.
                        EXPECT_NEAR(after.x(), before.x(), 4);
                        EXPECT_NEAR(after.y(), before.y(), 4);
                        EXPECT_NEAR(plan->GetPlanScale().value_or(0), scale, 0.01 * scale);
                        // The trimmed revision begins at 1500, 1000 and so does not contain the
                        // house; for it the mark and the scale are what is checked.
                        if (cropped && revision.part.contains(house)) {
                            EXPECT_LE((plan->GetPositionRef().topLeft() - place.topLeft()).manhattanLength(), 4)
                                << "it shows the same part";
                        }
                        page->SetObjects({});
                    }
}

// Goes to another version and back again, and expects place and crop of the start. What the user
// chose must therefore survive a version that cannot show it: the shed begins at 20000, beyond the
// right wall at 9000, and has nothing in common with the cropped part.
TEST_F(ExchangedPicture, APlanIsAsItWasWhenItsVersionComesBack)
{
    const QRectF house(0, 0, 9000, 6000);
    const QRectF others[] = {{0, 0, 6000, 6000}, {500, 500, 10, 8}, {20000, 500, 1000, 3000}}; // no wing, a dot, a shed
    // Plain pictures are left out because they cannot tell that their corner has moved, and
    // embedding because it leaves no file for a second exchange.
    for (const Kind kind : {Kind::PictureWithAnchor, Kind::Metafile, Kind::Dxf})
        for (const QRectF &other : others)
            for (const Way way : {Way::Menu, Way::Drop, Way::ChangedLink, Way::ReopenedBoard, Way::MissingFile})
                for (const bool resized : {false, true})
                    for (const bool cropped : {false, true}) {
                        SCOPED_TRACE(testing::Message() << int(kind) << " " << other.width() << " by " << int(way)
                                                        << (resized ? " resized" : "") << (cropped ? " cropped" : ""));
                        CDrawImage *plan = Place(kind, Write(kind, house, u"plan"_s), 50);
                        const Rect all = plan->GetPositionRef();
                        // The crop below is still measured on the size from before this. It stays
                        // inside the plan, as a third of the old width is less than 0.73 of it.
                        if (resized)
                            plan->MoveTo(Rect(all.topLeft(), all.size() * 0.73));
                        if (cropped)
                            plan->CropByHandle(Handle::TopLeft,
                                               all.topLeft() + QPoint(all.width() / 3, all.height() / 4), {});
                        const Rect place = plan->GetPositionRef(), crop = plan->GetCrop();
                        // The returned object is the one to exchange next, since reopening the
                        // board makes a new one in between.
                        for (const QRectF &part : {other, house})
                            plan = Exchange(plan, way, [&](const QString &title) { return Write(kind, part, title); });
                        ASSERT_TRUE(plan);
                        const Rect now = plan->GetPositionRef(), seen = plan->GetCrop();
                        // Two opposite corners fix a rectangle, so these four differences cover
                        // both the place and the crop.
                        for (const QPoint by :
                             {now.topLeft() - place.topLeft(), now.bottomRight() - place.bottomRight(),
                              seen.topLeft() - crop.topLeft(), seen.bottomRight() - crop.bottomRight()})
                            EXPECT_LE(by.manhattanLength(), 4) << by.x() << " " << by.y();
                        page->SetObjects({});
                    }
}

// Changes the size of an object while its file is missing, then brings back the same file. The new
// size has to hold, and the crop has to be the old one, because resizing does not alter which part
// is shown.
TEST_F(ExchangedPicture, WhatIsMissingIsResizedAsIfItWereThere)
{
    const QRectF all(0, 0, 9000, 6000);
    for (const Kind kind : {Kind::Picture, Kind::PictureWithAnchor, Kind::Metafile, Kind::Dxf})
        for (const bool typesScale : {false, true}) {
            SCOPED_TRACE(testing::Message() << int(kind) << typesScale);
            CDrawImage *picture = Place(kind, Write(kind, all, u"plan"_s), kind == Kind::Picture ? 0 : 50);
            const Rect whole = picture->GetPositionRef();
            picture->CropByHandle(Handle::TopLeft, whole.topLeft() + QPoint(whole.width() / 3, 100), {});
            const Rect crop = picture->GetCrop();
            // Kept in floating point so that halving an odd length loses nothing. The lambda below
            // changes it, and by the time of the check it is the expected size.
            QSizeF size = picture->GetPositionRef().size();
            const auto resize = [&](CDrawImage &missing) {
                // Doubling the denominator, say from 50 to 100, halves the object on the page.
                if (typesScale)
                    EXPECT_TRUE(missing.SetScaleDenominator(missing.GetScaleDenominator() * 2));
                else
                    missing.MoveTo(Rect(missing.GetPositionRef().topLeft(), (size / 2).toSize()));
                // An object that keeps to its scale is expected to hold its size against MoveTo,
                // so there the expectation stays. This comes after the move, which would otherwise
                // ask for a quarter of the size.
                if (typesScale || !missing.IsScaleImage())
                    size /= 2;
            };
            picture = Exchange(
                picture, Way::MissingFile, [&](const QString &title) { return Write(kind, all, title); }, resize);
            ASSERT_TRUE(picture);
            const QSizeF off = picture->GetPositionRef().size() - size;
            EXPECT_LE(std::abs(off.width()) + std::abs(off.height()), 2);
            EXPECT_LE((picture->GetCrop().topLeft() - crop.topLeft()).manhattanLength(), 4);
            EXPECT_LE((picture->GetCrop().bottomRight() - crop.bottomRight()).manhattanLength(), 4);
            page->SetObjects({});
        }
}

// Shifts all coordinates in the file, so that they no longer tell where the drawing belongs; what
// both versions share is the walls of the house and the kitchen. The drawing has to be recognised
// by these, also when the bath has given way to a guest room.
TEST_F(ExchangedPicture, AHouseThatWasMovedInItsFileStaysWhereItIs)
{
    const auto write = [&](const QString &title, QPoint at, const QList<QRect> &rooms) {
        QByteArray lines;
        const auto line = [&](QPoint from, QPoint to) {
            // Group code 10 is the first of the four numbers of a line, so it is also where a new
            // LINE entity on layer 0 begins.
            for (const auto &[code, value] : {std::pair(10, from.x()), {20, from.y()}, {11, to.x()}, {21, to.y()}})
                lines += (code == 10 ? "|0 LINE|8 0|" : "|") + QByteArray::number(code) + ' ' +
                         QByteArray::number(value);
        };
        for (const QRect &room : rooms) {
            // Width and height are added because QRect::bottomRight() lies one short of the edge:
            // 8999, 5999 for the house. Moved by 1000, 500, the house runs from there to 10000,
            // 6500.
            const QPoint from = room.topLeft() + at, to = from + QPoint(room.width(), room.height());
            line(from, {to.x(), from.y()});
            line({to.x(), from.y()}, to);
            line(to, {from.x(), to.y()});
            line({from.x(), to.y()}, from);
        }
        const QString path = folder.filePath(title + u".dxf"_s);
        // Drops the separator in front of the first entity.
        EXPECT_TRUE(WriteFile(path, dxf({.entities = lines.mid(1)})));
        return path;
    };
    // The guest room reaches 3600 to the left of the house and stays within its height. The grown
    // drawing is thus 12600 wide instead of 9000, while its right and bottom edges are still those
    // of the house. Hence the test compares the lower right corner.
    const QRect house(0, 0, 9000, 6000), kitchen(0, 0, 4000, 3000), bath(4000, 0, 2500, 3000),
        guests(-3600, 0, 3600, 4100);
    // After the first two moves the house still overlaps its old coordinates; the third takes it a
    // kilometre and more away.
    for (const QPoint &moved : {QPoint(1000, 500), QPoint(5000, 3000), QPoint(1'000'000, 2'000'000)})
        for (const bool grown : {false, true})
            for (const Way way : ways) {
                SCOPED_TRACE(testing::Message() << moved.x() << (grown ? " grown" : "") << " by " << int(way));
                CDrawImage *plan = Place(Kind::Dxf, write(u"plan"_s, {}, {house, kitchen, bath}), 50);
                const QPoint corner = plan->GetPositionRef().bottomRight();
                plan = Exchange(plan, way, [&](const QString &title) {
                    return write(title, moved, {house, kitchen, grown ? guests : bath});
                });
                ASSERT_TRUE(plan);
                EXPECT_LE((plan->GetPositionRef().bottomRight() - corner).manhattanLength(), 2);
                page->SetObjects({});
            }
}

// A picture without a plan scale keeps its place instead. Uncropped, the new one is fitted into
// the old place with its own proportions; cropped, it fills that place. Photo frames that lie on
// the picture have to follow the visible part, and the first version has to bring everything back.
TEST_F(ExchangedPicture, APhotographTakesPlaceAndCropOfTheOldOne)
{
    const QRectF wide(0, 0, 8000, 5000);
    struct Case
    {
        // The size is in millimetres as for Write; whole is the expected size on the page when
        // uncropped, and crop the expected one in pixels of the new picture.
        QSizeF size;
        double pixelsPerMm;
        QSize whole;
        Rect crop;
    };
    // In the third case the place of 400 by 250 needs 312.5 rows of a picture 500 pixels wide, so
    // the crop runs from 93.75 to 406.25, rounded to 94 and 406. In the fourth the full 500 rows
    // need 800 of 2000 columns, from 600 to 1400. Uncropped, that one is 800 wide and so 200 high.
    const Case cases[] = {{wide.size(), 0.2, {800, 500}, {800, 500, 1600, 1000}}, // the final picture after the proof
                          {wide.size(), 0.03, {800, 500}, {120, 75, 240, 150}},   // and the other way round
                          {{5000, 5000}, 0.1, {500, 500}, {0, 94, 500, 406}},     // its middle fills the place
                          {{20000, 5000}, 0.1, {800, 200}, {600, 0, 1400, 500}}};
    for (const Case &c : cases)
        for (const Way way : ways)
            for (const bool cropped : {false, true}) {
                SCOPED_TRACE(testing::Message() << c.size.width() * c.pixelsPerMm << " pixels by " << int(way)
                                                << (cropped ? " cropped" : ""));
                CDrawImage *photo = Place(Kind::Picture, Write(Kind::Picture, wide, u"photo"_s), 0);
                photo->SetPosition(cropped ? Rect(100, 100, 500, 350) : Rect(100, 100, 900, 600));
                if (cropped)
                    photo->SetCrop({400, 250, 800, 500}); // its lower right quarter
                const Rect seen = photo->GetCrop();
                // The side of a square frame, nine tenths of the visible height: 225 for the crop,
                // 450 for the whole picture.
                const int round = seen.height() * 9 / 10;
                effects::CEffectList list;
                // One frame covers exactly the visible part, the other is a square around its
                // middle. The square shows whether an exchange for other proportions would stretch
                // the frames.
                for (const Rect &place : {seen, Rect(seen.center() - QPoint(round, round) / 2, QSize(round, round))}) {
                    auto frame = std::make_unique<effects::CPhotoFrame>();
                    frame->x = place.left;
                    frame->y = place.top;
                    frame->width = place.width();
                    frame->height = place.height();
                    list.AddTail(std::move(frame));
                }
                photo->SetEffects(list);
                photo = Exchange(photo, way, [&](const QString &title) {
                    return Write(Kind::Picture, {{}, c.size}, title, c.pixelsPerMm);
                });
                ASSERT_TRUE(photo);
                EXPECT_EQ(photo->GetPositionRef(), Rect({100, 100}, cropped ? QSize(400, 250) : c.whole));
                const QSize pixels = (c.size * c.pixelsPerMm).toSize();
                EXPECT_EQ(photo->GetCrop(), cropped ? c.crop : Rect({}, pixels));
                QList<Rect> frames;
                // The frames are read in the order in which they were added. The cast to a
                // reference throws if an effect of another type turns up.
                for (const auto &effect : photo->GetEffectList()) {
                    const auto &frame = dynamic_cast<const effects::CPhotoFrame &>(*effect);
                    frames += Rect(frame.x, frame.y, frame.x + frame.width, frame.y + frame.height);
                }
                EXPECT_EQ(frames[0], photo->GetCrop());
                EXPECT_EQ(frames[1].width(), frames[1].height());
                EXPECT_NEAR(frames[1].height(), photo->GetCrop().height() * 0.9, 1) << "as large on the page";
                EXPECT_LE((frames[1].center() - photo->GetCrop().center()).manhattanLength(), 2);

                if (way == Way::Embedding) // its file is gone
                    continue;
                photo = Exchange(photo, way, [&](const QString &title) { return Write(Kind::Picture, wide, title); });
                ASSERT_TRUE(photo);
                EXPECT_EQ(photo->GetPositionRef(), Rect({100, 100}, cropped ? QSize(400, 250) : QSize(800, 500)));
                const Rect back = photo->GetCrop();
                // The detour may pass through a coarser picture: one of its 240 columns covers 3.3
                // of the old 800, so the crop cannot come back to the pixel. The place on the
                // page, checked above, has to be exact.
                EXPECT_LE((back.topLeft() - seen.topLeft()).manhattanLength(), 4) << back.left << " " << back.top;
                EXPECT_LE((back.bottomRight() - seen.bottomRight()).manhattanLength(), 4);
                page->SetObjects({});
            }
}
