/*
 * Brings pictures, drawings, texts and objects onto the page by drop, by paste and from files, and
 * looks at what arrives and at what goes out to the clipboard. Drop plays a whole drag on the
 * viewport, and Picture writes a file for it. The clipboard belongs to the whole application, so a
 * test fills it before it pastes. Where a command opens a modal box, a timer that answers it is
 * started first. Lengths on the page are tenths of a millimetre.
 */
#include "editor/commands/Cmd.h"
#include "editor/document/LinkedFiles.h"
#include "editor/document/ProductList.h"
#include "editor/frames/Captions.h"
#include "editor/image/MetaObj.h"
#include "editor/text/DrawEdit.h"
#include "editor/view/InsertObjects.h"
#include "editor/view/KindsOfObjects.h"
#include "editor/view/ViewFixture.h"
#include "platform/Metafile.h"

#include <QApplication>
#include <QClipboard>
#include <QDropEvent>
#include <QFileDialog>
#include <QFileInfo>
#include <QMessageBox>
#include <QMimeData>
#include <QTemporaryDir>
#include <QTimer>

using namespace Qt::StringLiterals;

// What comes from and goes to other programs.
class ExchangeTest : public DrawViewTest
{
protected:
    static constexpr int copy = Cmd::Copy, cut = Cmd::Cut, paste = Cmd::Paste;

    // Takes a point of the page and returns the action the view settled on. Enter and move come
    // before the drop, as in a real drag. The data stays the caller's, unlike data given to the
    // clipboard, which takes it over.
    Qt::DropAction Drop(QMimeData &data, QPoint doc, Qt::KeyboardModifiers modifiers = {})
    {
        const QPointF at = view.DocToClient(doc);
        const Qt::DropActions offered = Qt::MoveAction | Qt::CopyAction | Qt::LinkAction;
        QDragEnterEvent enter(at.toPoint(), offered, &data, Qt::LeftButton, modifiers);
        QCoreApplication::sendEvent(view.viewport(), &enter);
        EXPECT_TRUE(enter.isAccepted());
        QDragMoveEvent move(at.toPoint(), offered, &data, Qt::LeftButton, modifiers);
        QCoreApplication::sendEvent(view.viewport(), &move);
        QDropEvent drop(at, offered, &data, Qt::LeftButton, modifiers);
        drop.setDropAction(Qt::MoveAction); // as text editors propose it
        QCoreApplication::sendEvent(view.viewport(), &drop);
        return drop.dropAction();
    }
    // Writes a plain red file into the temporary folder and returns its full path. A subfolder in
    // the name must exist already, since saving doesn't create it.
    QString Picture(const QString &name, QSize size)
    {
        QImage picture(size, QImage::Format_RGB32);
        picture.fill(Qt::red);
        EXPECT_TRUE(picture.save(folder.filePath(name)));
        return folder.filePath(name);
    }
    QTemporaryDir folder;
};

TEST_F(ExchangeTest, FilesThatComeTogetherLieSideBySide)
{
    // 96 pixels come to 254 units, so 3000 pixels would be 7938, far longer than the 4200 of an A3
    // page. Four of the small ones, 1323 each at full size, would take 5292 in one row, which is
    // too long as well.
    for (const QSize size : {QSize(500, 300), QSize(3000, 2000)}) { // these get smaller
        QStringList paths;
        for (int i = 0; i < 4; ++i)
            paths += Picture(u"%1-%2.png"_s.arg(size.width()).arg(i), size);
        InsertFiles(view, paths, {4000, 2800});
        const CDrawObjList placed = view.GetSelection();
        ASSERT_EQ(placed.size(), 4);
        const Rect page(QPoint(), view.GetDocument()->GetExtent());
        for (const CDrawObj *one : placed) {
            const QRectF place = one->GetPositionRef().toRectF();
            EXPECT_TRUE(page.toRectF().contains(place));
            EXPECT_NEAR(place.width() / place.height(), double(size.width()) / size.height(), 0.01);
            for (const CDrawObj *other : placed)
                EXPECT_TRUE(one == other || !place.intersects(other->GetPositionRef().toRectF()));
        }
    }
}

TEST_F(ExchangeTest, PhotographsThatComeTogetherAreEquallyHigh)
{
    const QStringList paths{Picture(u"a.png"_s, {4000, 3000}), Picture(u"b.png"_s, {800, 1200})};
    InsertFiles(view, paths, {4000, 2800});
    ASSERT_EQ(view.GetSelection().size(), 2);
    const Rect first = view.GetSelection().first()->GetPositionRef(),
               last = view.GetSelection().last()->GetPositionRef();
    EXPECT_EQ(first.height(), last.height());
    EXPECT_EQ(first.top, last.top);

    // The last one in the selection gives the size: here the first photograph, so the second one
    // has to change.
    view.Select({Objects().last(), Objects().first()}); // which leads
    EXPECT_TRUE(commands.execute(Cmd::SameSize));
    EXPECT_EQ(Objects().last()->GetPositionRef().size(), first.size());
    // The upright picture has 800 × 1200 pixels and the target is 4:3, so 800 × 600 of them are
    // shown, cut out of the middle: (1200 − 600) / 2 = 300 to 900.
    const Rect crop = static_cast<const CDrawImage *>(Objects().last())->GetCrop();
    EXPECT_EQ(crop, Rect(0, 300, 800, 900)) << "nothing is stretched";

    const int revision = view.GetDocument()->GetRevision();
    EXPECT_TRUE(commands.execute(Cmd::SameSize));
    EXPECT_EQ(view.GetDocument()->GetRevision(), revision) << "they have it already";
    // Without its crop the picture has the right size but the wrong proportions, so comparing
    // sizes alone can't tell that nothing is to be done.
    static_cast<CDrawImage *>(Objects().last())->SetCrop({});
    EXPECT_TRUE(commands.execute(Cmd::SameSize));
    EXPECT_NE(view.GetDocument()->GetRevision(), revision) << "a stretched one of this size is cropped";
}

TEST_F(ExchangeTest, PhotographsStaySideBySideWhenTheyGetOneSize)
{
    const QString across = Picture(u"a.png"_s, {1200, 800}), upright = Picture(u"b.png"_s, {600, 800});
    for (const int count : {3, 30}) {
        QStringList paths(count, across);
        // Pictures 1, 4, 7 and so on are upright. Objects()[0] then lies across and Objects()[1]
        // is upright, which the index isUpright below relies on.
        for (int i = 1; i < count; i += 3)
            paths[i] = upright;
        view.Select(Objects());
        commands.execute(Cmd::Delete);
        InsertFiles(view, paths, {1500, 1000});
        CDrawObjList photographs = Objects();
        for (const bool isUpright : {false, true}) { // the one that leads
            // Goes to the end of the selection, where the one that gives the size stands. The
            // second round starts from what the first one left.
            photographs.move(photographs.indexOf(Objects()[isUpright]), count - 1);
            view.Select(photographs);
            EXPECT_TRUE(commands.execute(Cmd::SameSize));
            const Rect page({}, view.GetDocument()->GetExtent()), first = photographs.first()->GetPositionRef();
            for (const CDrawObj *one : photographs) {
                EXPECT_EQ(one->GetPositionRef().size(), first.size());
                EXPECT_TRUE(page.contains(one->GetPositionRef()));
                for (const CDrawObj *other : photographs)
                    EXPECT_TRUE(one == other || !one->GetPositionRef().intersects(other->GetPositionRef()));
            }
        }
    }
}

TEST_F(ExchangeTest, AnotherPictureIsLookedForBesideTheOneThatItReplaces)
{
    QDir(folder.path()).mkdir(u"plans"_s);
    InsertFiles(view, {Picture(u"plans/a.png"_s, {1200, 800})}, {1500, 1000});
    QTimer::singleShot(0, &view, [this] {
        auto *dialog = qobject_cast<QFileDialog *>(QApplication::activeModalWidget());
        ASSERT_TRUE(dialog);
        EXPECT_EQ(dialog->directory(), QDir(folder.filePath(u"plans"_s)));
        dialog->reject();
    });
    EXPECT_TRUE(commands.execute(Cmd::ReplacePicture));
}

TEST_F(ExchangeTest, PicturesForOtherProgramsSayHowLargeTheyAre)
{
    CDrawDoc &page = *view.GetDocument();
    for (const int mm : {20, 280}) {
        view.Select(AddTo<CDrawRect>(page, {100, 100, 100 + 10 * mm, 100 + 10 * mm}));
        EXPECT_TRUE(commands.execute(copy));
        const QImage picture = QApplication::clipboard()->image();
        // Pixels divided by pixels per millimetre give the size in millimetres: 1.04 × 20 = 20.8
        // and 1.04 × 280 = 291.2, each within 1. The factor 0.0254 below turns dots per metre into
        // dots per inch.
        EXPECT_NEAR(picture.width() / (picture.dotsPerMeterX() / 1000.0), 1.04 * mm, 1) << "with its margin";
        EXPECT_GT(picture.dotsPerMeterX() * 0.0254, 190) << "for paper";
    }
}

TEST_F(ExchangeTest, ALabelOfAFrameIsNotCut)
{
    auto *label = AddTo<CDrawEdit>(*view.GetDocument(), {0, 0, 900, 400});
    label->SetLabelFlags(CDrawEdit::Label);
    view.Select(label);
    QString told;
    // Started before the command, because the message box holds up execute() until it is answered.
    QTimer::singleShot(0, &view, [&] {
        auto *box = qobject_cast<QMessageBox *>(QApplication::activeModalWidget());
        told = box->text();
        box->accept();
    });
    commands.execute(cut);
    EXPECT_EQ(told, u"このテキストは切り取りできません！"_s);
    EXPECT_EQ(Objects().size(), 1);
}

TEST_F(ExchangeTest, AFolderIsRefusedWithAWord)
{
    QString told;
    QTimer::singleShot(0, &view, [&] {
        auto *box = qobject_cast<QMessageBox *>(QApplication::activeModalWidget());
        told = box->text();
        box->accept();
    });
    QMimeData data;
    data.setUrls({QUrl::fromLocalFile(folder.path())});
    Drop(data, {1500, 1000});
    EXPECT_TRUE(told.contains(QFileInfo(folder.path()).fileName()));
    EXPECT_TRUE(Objects().isEmpty());
}

TEST_F(ExchangeTest, DroppedFilesBecomePicturesOrTakeTheirPlace)
{
    QMimeData one;
    one.setUrls({QUrl::fromLocalFile(Picture(u"一.png"_s, {300, 150}))});
    Drop(one, {1500, 1000});
    ASSERT_EQ(Objects().size(), 1);
    EXPECT_LE((Objects().first()->GetPositionRef().center() - QPoint(1500, 1000)).manhattanLength(), 4);
    const Rect place = Objects().first()->GetPositionRef();

    QMimeData other;
    other.setUrls({QUrl::fromLocalFile(Picture(u"二.png"_s, {300, 150}))});
    Drop(other, {1500, 1000});
    ASSERT_EQ(Objects().size(), 1) << "it takes the other's place";
    EXPECT_TRUE(static_cast<const CDrawImage *>(Objects().first())->IsLinked()) << "and still follows its file";
    EXPECT_EQ(Objects().first()->GetPositionRef().topLeft(), place.topLeft());
    // Brings the first picture back, so that the next drop, of the same file at the same point,
    // differs only by the Ctrl key.
    EXPECT_TRUE(commands.execute(undo));
    EXPECT_EQ(Objects().size(), 1);
    Drop(other, {1500, 1000}, Qt::ControlModifier);
    EXPECT_EQ(Objects().size(), 2) << "with Ctrl it lies beside it";
}

TEST_F(ExchangeTest, PicturesComeOntoThePageWholly)
{
    const QSize page = view.GetDocument()->GetExtent(); // A3
    QMimeData small, photo;
    small.setUrls({QUrl::fromLocalFile(Picture(u"s.png"_s, {300, 150}))});
    // The point is 10 units from the right edge. A picture 300 × 254 / 96 = 794 wide and centred
    // there would stick out by 387, so it has to be moved in until it touches the edge.
    Drop(small, {page.width() - 10, 10});
    const Rect corner = view.GetSingleSelection()->GetPositionRef();
    EXPECT_EQ(corner.right, page.width());
    EXPECT_EQ(corner.top, 0);
    EXPECT_NEAR(corner.width(), 794, 3) << "in its natural size";

    photo.setUrls({QUrl::fromLocalFile(Picture(u"p.png"_s, {6000, 4000}))});
    // At full size 6000 pixels would be 15875 units. The photograph is scaled down to about two
    // thirds of the page's height and pushed against the left and lower edges, which are close to
    // the point.
    Drop(photo, {500, 2500});
    const Rect place = view.GetSingleSelection()->GetPositionRef();
    EXPECT_TRUE(Rect({}, page).contains(place.topLeft()));
    EXPECT_EQ(place.left, 0);
    EXPECT_EQ(place.bottom, page.height());
    EXPECT_NEAR(place.height(), page.height() * 2 / 3, page.height() / 20);
    EXPECT_NEAR(place.width(), place.height() * 1.5, 2);
}

TEST_F(ExchangeTest, DroppedTextStaysWhereItCameFrom)
{
    QMimeData text;
    text.setText(u"展示場のご案内"_s);
    // Drop proposes a move. Were that accepted, the program the text comes from would delete it
    // there, so the view has to answer with a copy.
    EXPECT_EQ(Drop(text, {1500, 1000}), Qt::CopyAction);
    ASSERT_TRUE(view.GetSingleSelection());
    EXPECT_EQ(view.GetSingleSelection()->GetText(), u"展示場のご案内"_s);
}

TEST_F(ExchangeTest, PasteTakesWhatWasCopiedLast)
{
    QClipboard &clipboard = *QGuiApplication::clipboard();
    Draw(rectangle, {500, 500}, {700, 600});
    EXPECT_TRUE(commands.execute(copy));
    QImage picture(96, 48, QImage::Format_RGB32);
    picture.fill(Qt::blue);
    clipboard.setImage(picture);
    EXPECT_TRUE(commands.execute(paste));
    const auto *image = dynamic_cast<CDrawImage *>(view.GetSingleSelection());
    ASSERT_TRUE(image);
    EXPECT_NEAR(image->GetPositionRef().width(), 254, 2);
    clipboard.setText(u"価格"_s);
    EXPECT_TRUE(commands.execute(paste));
    EXPECT_EQ(view.GetSingleSelection()->GetText(), u"価格"_s);
    // Carries HTML and no plain text, so the words have to be taken out of the markup. The
    // clipboard owns the object afterwards.
    auto *html = new QMimeData;
    html->setHtml(u"<p>床材 <b>オーク</b></p>"_s);
    clipboard.setMimeData(html);
    EXPECT_TRUE(commands.execute(paste));
    EXPECT_EQ(view.GetSingleSelection()->GetText(), u"床材 オーク"_s);
    auto *link = new QMimeData; // as browsers copy it
    // A web address names no local file to insert, so the text has to be pasted although the data
    // holds URLs, too.
    link->setUrls({QUrl(u"https://example.com/"_s)});
    link->setText(u"https://example.com/"_s);
    clipboard.setMimeData(link);
    EXPECT_TRUE(commands.execute(paste));
    EXPECT_EQ(view.GetSingleSelection()->GetText(), u"https://example.com/"_s);
    // With the clipboard empty, paste falls back on the rectangle copied at the start, which has
    // outlasted the pastes in between.
    clipboard.clear();
    EXPECT_TRUE(commands.execute(paste)) << "the objects are still there";
    EXPECT_EQ(view.GetSingleSelection()->GetKind(), ObjectKind::Rectangle);
}

TEST_F(ExchangeTest, WhatAnotherProgramCopiedIsNotReadAtEveryClick)
{
    // Counts how often its contents are fetched. QMimeData hands them out through retrieveData(),
    // while asking which formats there are doesn't go through it.
    struct Copied : QMimeData
    {
        explicit Copied(int &reads) : reads(reads) { setText(u"価格"_s); }
        QVariant retrieveData(const QString &type, QMetaType wanted) const override
        {
            ++reads;
            return QMimeData::retrieveData(type, wanted);
        }
        int &reads;
    };
    int reads = 0;
    QGuiApplication::clipboard()->setMimeData(new Copied(reads));
    // The first refresh after a change of the clipboard may read it. It is the next one, with
    // nothing new to learn, that must not.
    commands.refreshNow();
    reads = 0;
    commands.refreshNow();
    EXPECT_EQ(reads, 0);
    EXPECT_TRUE(commands.action(paste)->isEnabled());
    // The copied data refers to the local counter, so the clipboard has to let go of it before the
    // test ends.
    QGuiApplication::clipboard()->clear();
}

TEST_F(ExchangeTest, CuttingInATextTakesOnlyWhatIsSelectedThere)
{
    EXPECT_TRUE(commands.execute(Cmd::HorizontalText));
    Click({1000, 500});
    Type(u"床材"_s);
    EXPECT_TRUE(commands.execute(cut));
    ASSERT_EQ(Objects().size(), 1) << "nothing was selected in it";
    EXPECT_EQ(Objects().first()->GetText(), u"床材"_s);
    EXPECT_TRUE(commands.execute(Cmd::SelectAll)); // all
    EXPECT_TRUE(commands.execute(cut));
    ASSERT_EQ(Objects().size(), 1);
    // The emptied text stays an object while it is being edited, and the paste below goes back
    // into it.
    EXPECT_EQ(Objects().first()->GetText(), QString());
    EXPECT_TRUE(commands.execute(paste));
    EXPECT_EQ(Objects().first()->GetText(), u"床材"_s);
}

TEST_F(ExchangeTest, DrawingsComeAsFilesAndFromTheClipboard)
{
    // The sheet is 60 × 40 mm and the line is drawn in hundredths of a millimetre, to 6000, 4000.
    // On the page that makes 600 × 400 units. The inner block ends the painter before finish() is
    // called.
    MetafileRecorder recorder({60, 40});
    {
        QPainter painter(&recorder);
        painter.setPen(QPen(Qt::red, 50));
        painter.drawLine(0, 0, 6000, 4000);
    }
    const QByteArray emf = recorder.finish().emf();
    const QString file = folder.filePath(u"symbol.emf"_s);
    ASSERT_TRUE(WriteFile(file, emf));
    QMimeData one;
    one.setUrls({QUrl::fromLocalFile(file)});
    Drop(one, {1500, 1000});
    auto *copied = new QMimeData;
    copied->setData(u"image/x-emf"_s, emf);
    QGuiApplication::clipboard()->setMimeData(copied);
    EXPECT_TRUE(commands.execute(paste));
    ASSERT_EQ(Objects().size(), 2);
    for (const CDrawObj *object : Objects()) {
        EXPECT_TRUE(object->IsMetafile() && object->IsLoaded());
        EXPECT_EQ(object->GetPositionRef().size(), QSize(600, 400)) << "in its own size";
    }
    // Tables come with their text and as a picture for the screen, too; their drawing stays sharp on paper.
    const auto paste = [&](bool asPicture) {
        // Text and drawing are there in both calls, so the added picture alone decides: with it
        // the drawing is taken, without it the text. The undo keeps the count of two for the end
        // of the test.
        auto *cells = new QMimeData;
        cells->setText(u"床\tオーク"_s);
        cells->setData(u"application/x-openoffice-emf;windows_formatname=\"Image EMF\""_s, emf);
        if (asPicture)
            cells->setImageData(QImage(60, 40, QImage::Format_RGB32));
        QGuiApplication::clipboard()->setMimeData(cells);
        EXPECT_TRUE(commands.execute(ExchangeTest::paste));
        const bool drawing = view.GetSingleSelection()->IsMetafile();
        EXPECT_TRUE(commands.execute(Cmd::Undo));
        return drawing;
    };
    EXPECT_TRUE(paste(true));
    EXPECT_FALSE(paste(false)) << "a text with the drawing of itself";
    // From an album it brings what is known about it.
    QMimeData product;
    const QString record = u"<No>1<ファイル名>%1<品名>流し台<品番>K-12<税込価格>38500"_s.arg(file);
    product.setData(u"application/x-board-items"_s, record.toUtf8());
    Drop(product, {3000, 2000});
    const auto *drawing = dynamic_cast<const CMetaObj *>(view.GetSingleSelection());
    ASSERT_TRUE(drawing);
    ASSERT_TRUE(drawing->GetCaption(CaptionLine::Name));
    EXPECT_EQ(drawing->GetCaption(CaptionLine::Name)->GetText(), u"流し台"_s);
    // One undo has to remove the drawing together with its caption.
    EXPECT_TRUE(commands.execute(Cmd::Undo));
    EXPECT_EQ(Objects().size(), 2);
}

TEST_F(ExchangeTest, AGroupedPlanTakesItsNextVersionAsItWouldAlone)
{
    const auto write = [&](const QString &name, int width, int version) { // of a house, at 1:50
        MetafileRecorder recorder(QSizeF(width, 40), MetaSheet{{}, 50});
        QPainter(&recorder).drawLine(0, 0, width * 100, 4000);
        QFile file(folder.filePath(name));
        // Opened again after writing, because setFileTime() needs an open file. The time lies
        // version seconds ahead, so that a rewritten file is clearly newer.
        EXPECT_TRUE(WriteFile(file.fileName(), recorder.finish().emf()) && file.open(QIODevice::ReadWrite) &&
                    file.setFileTime(QDateTime::currentDateTime().addSecs(version), QFile::FileModificationTime));
        return QUrl::fromLocalFile(file.fileName());
    };
    QMimeData house, garden;
    house.setUrls({write(u"house.emf"_s, 60, 0)});
    garden.setUrls({write(u"garden.emf"_s, 90, 0)});
    Drop(house, {1500, 1000});
    const quint16 plan = Objects().first()->GetId();
    AddTo<CDrawRect>(*view.GetDocument(), {1400, 900, 1500, 1000});
    view.Select(Objects());
    EXPECT_TRUE(commands.execute(Cmd::Group));
    // Looks the plan up by its id each time, as a replacement may be another object. The three
    // objects are the group and its two members. A file 90 mm wide has to show as 900.
    const auto expectPlan = [&](int width) {
        const CDrawObj *now = view.GetDocument()->FindObject(plan);
        EXPECT_EQ(Objects().size(), 3);
        ASSERT_TRUE(now && now->GetTopGroup());
        EXPECT_EQ(now->GetPositionRef().width(), width);
        EXPECT_TRUE(now->GetTopGroup()->GetPositionRef().contains(now->GetPositionRef()));
    };
    EXPECT_TRUE(commands.isEnabled(Cmd::ReplacePicture));
    // The plan reaches from about 1200 to 1800 across and the rectangle from 1400 to 1500, so at
    // 1300 the drop meets the plan alone.
    Drop(garden, {1300, 1000});
    expectPlan(900);
    EXPECT_TRUE(commands.execute(undo));
    expectPlan(600);
    write(u"house.emf"_s, 80, 100);
    EXPECT_EQ(RenewLinkedFiles(board).renewed.size(), 1);
    expectPlan(800);
    // Renewing the file must not cost the redo step. Redo brings the garden at 900, and undo then
    // goes back to the house as renewed, at 800, not to the 600 it had when the garden replaced
    // it.
    for (const int command : {redo, undo}) {
        EXPECT_TRUE(commands.execute(command));
        expectPlan(command == undo ? 800 : 900);
    }
}

TEST_F(ExchangeTest, WhatIsCutComesBackWhole)
{
    const KindsOfObjects kinds(view);
    CDrawDoc &page = *view.GetDocument(), &other = *board.AddPage(u"2"_s);
    for (const auto &[name, id] : kinds.all) {
        SCOPED_TRACE(name.toStdString());
        // Products are counted for the whole board, so an object that loses its product data
        // between the pages lowers the number.
        const qsizetype objects = page.GetObjects().size(), products = ListProducts(board).size();
        view.Select(page.FindObject(id));
        commands.execute(cut);
        EXPECT_EQ(page.FindObject(id), nullptr);
        view.SetPage(&other);
        commands.execute(paste);
        EXPECT_EQ(view.GetSelection().size(), 1);
        EXPECT_EQ(page.GetObjects().size() + other.GetObjects().size(), objects);
        EXPECT_EQ(ListProducts(board).size(), products);
        // Undoes the paste and repeats it, then undoes the paste and the cut together. That ends
        // where this kind started, which the next kind relies on.
        for (const int steps : {1, 2}) {
            for (int i = 0; i < steps; ++i)
                commands.execute(undo);
            if (steps == 1)
                commands.execute(redo);
        }
        EXPECT_TRUE(other.GetObjects().isEmpty());
        view.SetPage(&page);
        EXPECT_EQ(page.GetObjects().size(), objects);
    }
}

TEST_F(ExchangeTest, OtherProgramsSeeWhatIsInAGroup)
{
    Draw(rectangle, {300, 300}, {900, 700})->SetFillColor(Qt::red);
    Draw(ellipse, {1000, 300}, {1600, 700});
    view.Select(Objects());
    EXPECT_TRUE(commands.execute(Cmd::Group));
    EXPECT_TRUE(commands.execute(copy));
    const QImage seen = QGuiApplication::clipboard()->image();
    // The group reaches from 300 to 1600, so a quarter of its width lies at 625, inside the red
    // rectangle, which ends at 900. Half the height is the rectangle's middle.
    EXPECT_EQ(seen.pixelColor(seen.width() / 4, seen.height() / 2), QColor(Qt::red));
}
