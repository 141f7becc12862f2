/*
 * Offers a menu of test commands that call the engine and the program's numbered services and show
 * what came out. One table of rows is the source of it all: AddDeveloperMenu turns it into
 * commands and menu text, and BindDeveloperMenu ties each row's function to its id. When a command
 * runs, a new Bench gathers the active view with its image, page and layer, and the row works
 * through that. A failed call throws, which skips the rest of the row, and the error is shown at
 * the one place where rows are started.
 */
#include "retouch/app/DeveloperMenu.h"

#include "common/FileDialog.h"
#include "common/FirstOperationDlg.h"
#include "common/Messages.h"
#include "common/commands/CommandRegistry.h"
#include "imaging/PictureLibrary.h"
#include "imaging/engine/Histogram.h"
#include "imaging/engine/tools/Stroke.h"
#include "platform/Settings.h"
#include "retouch/app/DeveloperFigures.h"
#include "retouch/app/FOTENZAApp.h"
#include "retouch/app/MainFrame.h"
#include "retouch/canvas/FOTENZAView.h"
#include "retouch/commands/Cmd.h"
#include "retouch/commands/LengthUnits.h"
#include "retouch/panels/InfoBars.h"

#include <QDir>
#include <QElapsedTimer>
#include <QImageReader>
#include <QSaveFile>
#include <QThread>

using namespace Qt::StringLiterals;
using namespace engine;

namespace retouch {

namespace {

// What a row works on: the image in front, and a way to say what came out.
struct Bench
{
    CFOTENZAApp &app;
    Engine &engine;
    CQXImageManager &images;
    CFOTENZAView *view;
    // The caller fills the four members above; these three are worked out from them, each from the
    // one before. The order of declaration is therefore the order of evaluation and has to stay.
    // Without a view the image is None, and page and layer are what the engine answers for that.
    ImageId image = view ? view->GetImage() : ImageId::None;
    PageId page = images.GetActivePage(image);
    LayerId layer = images.GetActiveLayer(page);

    void show(const QString &text) const { AppMessageBox(&app.MainFrame(), text); }
    // The value of a call. What fails is told under the name of the call, and ends the row.
    template <class T>
    T need(const char *call, Result<T> result) const
    {
        // The error keeps its code and gets a new text, for example "MovePage - ErrorCode : 5".
        if (!result)
            throw Failure{Error(result.error().code,
                                u"%1 - ErrorCode : %2"_s.arg(QString::fromLatin1(call)).arg(result.error().code))};
        return Need(std::move(result));
    }
    // What the program does by number, as others would ask for it.
    QVariant ask(const char *call, int service, const QVariantList &values = {}) const
    {
        QVariant answer;
        // Zero means success here. Any other code goes through need and ends the row, so a service
        // whose refusal is a normal outcome is called through DispatchPluginAPI directly instead.
        const int code = app.DispatchPluginAPI(service, values, &answer);
        need(call, code ? Result<>(Error(code)) : Result<>());
        return answer;
    }
    // Makes one undoable change called name. If work fails, need throws before the commit, and the
    // transaction ends uncommitted with its scope. The windows are told only after the commit, so
    // they do not draw a state that may still be taken back.
    template <class Work>
    void step(const QString &name, const char *call, Work work) const
    {
        Transaction change(engine.undo, image, name);
        need("BeginTransaction", change.begun());
        need(call, work());
        need("CommitTransaction", change.commit());
        pageChanged();
    }
    void pageChanged() const
    {
        // Asks for the active page anew, as the work may have changed it since the Bench was
        // filled.
        images.NotifyPageUpdate(images.GetActivePage(image));
        images.NotifyImageUpdate(image);
    }
    QString file(const QString &name) const { return QDir::temp().filePath(name); }
};

// Writes into the temporary folder under a fixed name, so a later run replaces the file of an
// earlier one. QSaveFile puts the new file in place only at commit; if the encoding fails, an
// older file stays whole.
void storePicture(const Bench &b, const QString &name, const QImage &picture)
{
    QSaveFile file(b.file(name));
    if (!file.open(QIODevice::WriteOnly) || !picture.save(&file, "BMP") || !file.commit())
        throw Failure{ErrorCode::CannotWrite};
}

// ---- Colour modes

void changeMode(const Bench &b, ColorMode mode)
{
    // Both options go along with each mode, so that one function serves all six rows of the
    // submenu.
    ConvertOptions options{.colors = 256, .threshold = 128};
    b.step(u"カラーモード"_s, "ChangeColorFormat", [&] {
        return b.images.ChangePageColorFormat(b.image, b.images.GetPageNo(b.page), {mode, 8}, options);
    });
}

// ---- Pages and their marks

void movePage(const Bench &b)
{
    const ImageCreation creation(b.images); // goes afterwards
    const ImageId other = b.need("CreateImage", b.images.CreateImage(ImageKind::Work));
    const auto tell = [&](const QString &when) {
        b.show(u"%1  - PageCount : ActiveImage:%2, TempImage:%3"_s.arg(when)
                   .arg(b.images.GetImageInfo(b.image).pageCount)
                   .arg(b.images.GetImageInfo(other).pageCount));
    };
    {
        // Neither transaction is committed: the end of this block takes the move back in both
        // images. They end in reverse order of declaration, first the one of the source image,
        // then the one of the temporary image.
        Transaction there(b.engine.undo, other, u"カラーモード"_s), here(b.engine.undo, b.image, u"カラーモード"_s);
        b.need("MovePage", b.images.MovePage(b.image, b.images.GetPageNo(b.page), other, 1));
        // Told while both transactions are still open, so the counts are those after the move. The
        // second message, after the block, is there to compare with.
        tell(u"after MovePage"_s);
    }
    tell(u"after Rollback"_s);
}

QString marked(const Bench &b)
{
    QString text;
    for (const int page : b.images.GetMPPSelectPages(b.image))
        text += u"%1  "_s.arg(page);
    return text;
}

// Collects the numbers of the pages that take accepts. Page numbers start at 1, hence the loop up
// to and including pageCount; an image without pages gives an empty list.
QList<int> pagesOf(const Bench &b, const std::function<bool(int)> &take)
{
    QList<int> pages;
    for (int i = 1; i <= b.images.GetImageInfo(b.image).pageCount; ++i)
        if (take(i))
            pages += i;
    return pages;
}

void markPages(const Bench &b, const std::function<bool(int)> &take)
{
    // MarkMode::Set replaces the earlier marks. The row that clears them uses a test that refuses
    // each page, so that an empty list arrives here.
    b.need("SetMPPSelectPages", b.images.SetMPPSelectPages(b.image, pagesOf(b, take), MarkMode::Set));
}

void tryMarkModes(const Bench &b)
{
    // With 6 pages, half is 3: first pages 1, 3 and 5 are marked, then Add and Remove both get 4,
    // 5 and 6, and Invert gets 1, 2 and 3. With 5 pages, half is 2 and the upper part is 3 to 5.
    // The marks are not reset in between, so each mode works on what the one before it left.
    const int half = b.images.GetImageInfo(b.image).pageCount / 2;
    const auto odd = [](int page) { return page % 2 == 1; };
    markPages(b, odd);
    for (const auto &[name, mode] :
         {std::pair{u"追加"_s, MarkMode::Add}, {u"削除"_s, MarkMode::Remove}, {u"反転"_s, MarkMode::Invert}}) {
        const bool upper = mode != MarkMode::Invert;
        // The comparison of two truth values picks the side: pages above half if upper is true,
        // the others if it is false.
        const QList<int> pages = pagesOf(b, [&](int page) { return upper == (page > half); });
        b.need("SetMPPSelectPages", b.images.SetMPPSelectPages(b.image, pages, mode));
        b.show(u"一括選択：%1モード\n%2"_s.arg(name, marked(b)));
    }
}

// ---- Layers

void mergeVisible(const Bench &b)
{
    b.step(u"レイヤ"_s, "CreateLayer", [&] {
        // The flattened copy is taken before the new layer exists, so that this layer has no part
        // in it. The new layer gets the number after the last one: on a page with 3 layers it
        // becomes number 4.
        const LayerRef flat = Need(b.images.CopyFlattenLayers(b.page));
        const LayerId layer = Need(b.images.CreateLayer(b.page, b.images.GetPageInfo(b.page).layerCount + 1,
                                                        {LayerKind::Image, u"合成レイヤ"_s}));
        return b.images.ReplaceTempLayer(layer, flat);
    });
}

// Builds a second image, as large as the page, from repetitions of the active layer. Until keep is
// called, creation removes the image again, so a call that fails halfway leaves nothing behind.
void repeatLayer(const Bench &b)
{
    const PageInfo info = b.images.GetPageInfo(b.page);
    ImageCreation creation(b.images);
    const ImageId image = b.need("CreateImage", b.images.CreateImage());
    const PageId page = b.need(
        "CreatePage", b.images.CreatePage(image, {b.app.DefaultName(CqxWinApp::NameKind::Page), info.size}, 1));
    const LayerId layer = b.need("CreateLayer", b.images.CreateLayer(page, 1, {LayerKind::Image, u"リピート画像"_s}));
    b.need("SetLayerBitmap",
           b.images.SetLayerBitmap(layer, {}, b.images.GetLayerBitmapRepeated(b.layer, QRect({}, info.size))));
    b.images.SetImageFile(image, {}, u"リピート画像"_s);
    // Stands after the last call that can throw through need, and before the image gets a window.
    creation.keep();
    b.app.ShowImage(image);
}

// The pointer to a member function lets both ways of flattening share the step. A failure is told
// as FlattenLayers for either of them.
void flattenWith(const Bench &b, Result<int> (CQXImageManager::*flatten)(PageId, const Progress &))
{
    b.step(u"統合"_s, "FlattenLayers", [&] { return (b.images.*flatten)(b.page, {}); });
}

void paintLikeABrush(const Bench &b)
{
    // Ten squares of 100 pixels, each 20 further down and to the right, so that neighbours
    // overlap: the first starts at (0, 0), the last at (180, 180). No transaction is opened here.
    for (int i = 0; i < 10; ++i) {
        const QRect area(i * 20, i * 20, 100, 100);
        QImage block = b.images.GetLayerBitmap(b.layer, area);
        // The block is read to get an image as the engine hands it out; fill then overwrites all
        // of its pixels.
        block.fill(QColor(127, 127, 127));
        b.need("SetLayerBitmap", b.images.SetLayerBitmap(b.layer, area.topLeft(), block));
        // Each square is announced by itself, as during a stroke, and the whole layer once after
        // the loop.
        b.images.NotifyLayerUpdateRT(b.layer, area);
    }
    b.images.NotifyLayerUpdate(b.layer);
}

// An image of its own that is seen while its pixels come, block by block.
void fillInWindow(const Bench &b, const QString &title, const QImage &picture)
{
    PageSpec spec;
    spec.size = picture.size();
    // QImage counts the bits of a whole pixel: 64 for RGBA64 gives 16 per channel, 32 for an
    // ordinary colour picture gives 8.
    spec.depth = picture.depth() > 32 ? 16 : 8;
    b.need("AttachToNewWindow", b.app.MakeImage(title, spec));
    // MakeImage is used here without an id coming back, so the new layer is found through the
    // active image. That relies on the new image having become the active one; b.image is still
    // the one the row started with.
    const LayerId layer = b.images.GetActiveLayer(b.images.GetActivePage(b.images.GetActiveImage()));
    constexpr int side = 256;
    for (int y = 0; y < picture.height(); y += side)
        for (int x = 0; x < picture.width(); x += side) {
            // Blocks at the right and lower edge are cut to the picture: a width of 600 gives
            // blocks of 256, 256 and 88 pixels.
            const QRect block = QRect(x, y, side, side) & picture.rect();
            b.need("SetLayerBitmap", b.images.SetLayerBitmap(layer, block.topLeft(), picture.copy(block)));
            b.images.NotifyLayerUpdateRT(layer, block);
            // Lets the window paint the blocks that have arrived. Keys and mouse events wait
            // meanwhile, so that they cannot start another command on the half-filled image.
            QCoreApplication::processEvents(QEventLoop::ExcludeUserInputEvents);
        }
    b.images.NotifyLayerUpdate(layer);
}

void openDeep(const Bench &b)
{
    const QString path = PromptFileName(&b.app.MainFrame(),
                                        {.title = u"16bit対応"_s, .filters = OpenFilters(b.engine)});
    // The user cancelled: nothing to report.
    if (path.isEmpty())
        return;
    const QImage picture = QImageReader(path).read();
    if (picture.isNull())
        return ShowError(&b.app.MainFrame(), ErrorCode::CannotDecode, path);
    // The conversion makes the depth 64 for any file, so fillInWindow creates a 16 bit image even
    // from a picture with 8 bits per channel.
    fillInWindow(b, QFileInfo(path).fileName(), picture.convertToFormat(QImage::Format_RGBA64));
}

// ---- Figures over the images

// The window in front and the one behind it.
QList<QWidget *> twoViews(const Bench &b)
{
    // The active view comes first, then the next one in the list, which wraps around: with three
    // views and the last one active, (2 + 1) % 3 gives the first. A single view is returned alone
    // rather than twice.
    const QList<CFOTENZAView *> all = b.app.MainFrame().GetViews();
    QList<QWidget *> views{b.view};
    if (all.size() > 1)
        views += all[(all.indexOf(b.view) + 1) % all.size()];
    return views;
}

void letSee(const Bench &b, int milliseconds)
{
    // Without dialogs the rows run through at full speed.
    if (b.app.ShowsDialogs()) // somebody looks
        QThread::msleep(ulong(milliseconds));
}

void showFigure(const Bench &b, figures::Figure figure, int steps, bool onPixels = false)
{
    for (int step = 1; step <= steps + 1; ++step) {
        const QPainterPath path = step <= steps ? figure(step) : QPainterPath(); // the last one takes it away
        b.view->ShowFigure(onPixels ? figures::OnPixels(path) : path);
        // repaint draws at once. An update would wait for the event loop, which does not run
        // during the pause below, and the steps in between would not be seen.
        b.view->viewport()->repaint();
        letSee(b, 30);
    }
}

// The same sequence as in showFigure, but through a numbered service that is given the view and
// the path. Both views get a step before the pause, so that they move on together. The extra round
// at the end hands over an empty path, which takes the figure away.
void showInBoth(const Bench &b, int service, figures::Figure figure, int steps)
{
    for (int step = 1; step <= steps + 1; ++step) {
        const QPainterPath path = step <= steps ? figure(step) : QPainterPath();
        for (QWidget *view : twoViews(b))
            b.ask("DrawFigure", service, {QVariant::fromValue(view), QVariant::fromValue(path)});
        letSee(b, 30);
    }
}

void convertPlaces(const Bench &b)
{
    QString text;
    for (QWidget *view : twoViews(b)) {
        // Sends the origin of the image to the window and back again. Each line thus shows the
        // place in the window first, then the way back, which can be compared with (0, 0).
        const QVariant client = b.ask("ImageToClientPoint", 897, {QVariant::fromValue(view), QPointF()});
        const QVariant back = b.ask("ClientToImagePoint", 898, {QVariant::fromValue(view), client});
        for (const QPointF at : {client.toPointF(), back.toPointF()})
            text += u"(%1, %2)  "_s.arg(at.x()).arg(at.y());
        text += u'\n';
    }
    b.show(text);
}

// The corners run clockwise from the top left; reshapeBox counts on numbers 1 and 2 being those on
// the right.
const QPolygonF testBox({{100, 100}, {300, 100}, {300, 220}, {100, 220}});
const QString boxOwner = u"TEST"_s;

void showBox(const Bench &b)
{
    // Called without ask, as there may be no box yet and a refusal must not end the row.
    b.app.DispatchPluginAPI(875, {boxOwner}, nullptr); // from the last time
    b.ask("ShowBoundingBox", 874, {boxOwner, testBox});
}

void reshapeBox(const Bench &b)
{
    showBox(b);
    // Only the right side moves: after 20 rounds corner 1 has gone from (300, 100) to (380, 60)
    // and corner 2 from (300, 220) to (340, 300). The box stays on the screen afterwards, until it
    // is hidden by its own row.
    QPolygonF corners = testBox;
    for (int i = 0; i < 20; ++i) {
        corners[1] += QPointF(4, -2);
        corners[2] += QPointF(2, 4);
        b.ask("SetBoundingBox", 877, {corners});
        letSee(b, 30);
    }
}

void hitBox(const Bench &b)
{
    showBox(b);
    // The pointer's place on the screen is turned into one of the viewport, so the result depends
    // on where the pointer stands when the row runs.
    const QVariantList hit =
        b.ask("HitTest", 876, {QPointF(b.view->viewport()->mapFromGlobal(QCursor::pos()))}).toList();
    b.show(u"HittestResult - iPos : %1, iDirection: %2"_s.arg(hit[0].toInt()).arg(hit[1].toInt()));
}

// ---- The options of the brush

constexpr int toolOptionPanel = 2;

// The rows that read or set options of the brush begin with this, so that the brush is the current
// tool and its panel is open. hideBrush closes the panel with the same service, 847, and both
// flags false.
void takeBrush(const Bench &b)
{
    b.ask("SelectTool", 850, {u"qxTBrush"_s, 1});
    b.ask("ShowPanel", 847, {toolOptionPanel, true, true});
}

void tellBrush(const Bench &b)
{
    takeBrush(b);
    const QVariantMap options = b.ask("GetBrushOptionParams", 826).toMap();
    const QString brush = options[u"brush"_s].toString(), name = u"Brush.bmp"_s;
    // An empty brush name stands for the round tip, which has no file and is built from the size.
    // Any other name is loaded from the brush library.
    storePicture(b, name,
                 b.need("GetBrushOptionParams : First", brush.isEmpty() ? roundTip(options[u"size"_s].toDouble(), 1)
                                                                        : library::load(brush, u"brushes"_s)));
    // The option holds the transparency, the message shows the opacity: 25 becomes 75.
    b.show(u"GetBrushOptionParams Succeed.\n Opacity : %1, Brush bitmap saved to \"%2\""_s
               .arg(100 - options[u"transparency"_s].toInt())
               .arg(b.file(name)));
}

void setBrush(const Bench &b)
{
    constexpr int opacity = 60;
    takeBrush(b);
    // The service takes transparency, so an opacity of 60 goes in as 40. The options are set one
    // call at a time; if one fails, those before it have already been passed on.
    b.ask("SetBrushOptionParams", 828, {u"transparency"_s, 100 - opacity});
    b.ask("SetBrushOptionParams", 828, {u"brush"_s, u"hard-40.png"_s});
    b.ask("SetBrushOptionParams", 828, {u"size"_s, 40});
    b.show(u"SetBrushOptionParams Succeed."_s);
}

void hideBrush(const Bench &b)
{
    takeBrush(b);
    // The first argument is merely the name for a failure message: this is service 826, the same
    // that tellBrush reads the options with. They are fetched before the panel closes and shown
    // after it.
    const QVariantMap options = b.ask("ReleaseBrushOptionView", 826).toMap();
    b.ask("CloseSidePanel", 847, {toolOptionPanel, false, false});
    b.show(u"ReleaseBrushOptionView Succeed.\n Opacity : %1, Brush : %2"_s.arg(100 - options[u"transparency"_s].toInt())
               .arg(options[u"brush"_s].toString()));
}

void explainNumbers(const Bench &b)
{
    b.ask("ShowNumRangeErrorMessageBox", 871, {u"1.0001"_s, u"9999.9999"_s});
    b.ask("ShowNumStringErrorMessageBox", 872);
    b.ask("ShowEmptyStringErrorMessageBox", 873);
}

// ---- Selection and histogram

void expandSelection(const Bench &b, int by)
{
    // A positive number widens the selection and a negative one narrows it; the menu uses 10 and
    // -10.
    b.step(u"選択領域拡大"_s, "ExpandMask", [&] { return b.images.ExpandMask(b.page, by); });
}

void makeSelection(const Bench &b)
{
    // 400 pixels from (100, 100) reach up to (499, 499), as the caption of the row says. The
    // single value 205 lies between the two ends of the 8 bit range, so the mask is neither empty
    // nor full.
    QImage shape(400, 400, QImage::Format_Grayscale8);
    shape.fill(205);
    b.step(u"選択範囲"_s, "SetSelection", [&] {
        return b.images.SetSelection(b.page, {100, 100}, shape, MaskOp::Replace);
    });
}

// Writes the counts of all levels, channel after channel, as lines such as "0,123" into a text
// file in the temporary folder. The statistics of a channel follow its levels, and the path is
// shown at the end.
void writeHistogram(const Bench &b, const QString &name)
{
    const auto histogram = b.need("pageHistogram",
                                  pageHistogram(b.images.viewCache(), *b.images.Snapshot(b.page), false));
    QString text;
    for (int channel = 0; channel < histogram.channels; ++channel) {
        text += u"Histogram %1 \n\n"_s.arg(channel);
        // level is counted by hand, as the range loop delivers the counts alone.
        for (int level = 0; const quint64 count : histogram.levels[channel])
            text += u"%1,%2\n"_s.arg(level++).arg(count);
        const auto [low, high] = histogram.occupied(channel);
        text += u"\n\nMean,%1\nSD,%2\nMedian,%3\nSum,%4\nMinLevel,%5\nMaxLevel,%6\n\n\n"_s.arg(histogram.mean(channel))
                    .arg(histogram.deviation(channel))
                    .arg(histogram.median(channel))
                    .arg(histogram.sum(channel))
                    .arg(low)
                    .arg(high);
    }
    QSaveFile file(b.file(name));
    // Shown here rather than thrown, so that the message can name the file; the Failure of
    // storePicture carries just a code.
    if (!file.open(QIODevice::WriteOnly) || file.write(text.toUtf8()) < 0 || !file.commit())
        return ShowError(&b.app.MainFrame(), ErrorCode::CannotWrite, file.fileName());
    b.show(file.fileName());
}

void findQuadrangle(const Bench &b)
{
    // Without a selection the row says so and stops before it reads the mask.
    if (!b.images.IsSelectionEnable(b.page))
        return b.show(u"選択領域が無い"_s);
    QString text = u"EnclosedQuadrangular Coords"_s;
    // The mask is read for the whole page, so the corners found are coordinates of the page. Its
    // values are turned round for enclosingRectangle: 255 goes in as 0, and the 205 of
    // makeSelection as 50.
    QImage selected = b.images.GetLayerBitmap(b.images.GetMask(b.page, 0), {{}, b.images.GetPageInfo(b.page).size});
    selected.invertPixels();
    int number = 0;
    for (const QPoint corner : enclosingRectangle(selected))
        text += u"\n%1:(%2, %3)"_s.arg(++number).arg(corner.x()).arg(corner.y());
    b.show(text);
}

// ---- Perspective and material layers

void setPersType(const Bench &b)
{
    // Missing perspective data is reported but does not end the row: the type is set to 2 either
    // way and then read back from the engine. The other perspective rows build on this, through
    // setVanishingPoints.
    const auto type = b.images.PERS_GetPersType(b.page);
    if (!type)
        b.show(u"パース図情報なし"_s);
    b.need("PERS_SetPersType", b.images.PERS_SetPersType(b.page, 2));
    b.show(u"PERS_GetPersType - PersVPNum : %1"_s.arg(*b.images.PERS_GetPersType(b.page)));
}

void setVanishingPoints(const Bench &b)
{
    setPersType(b);
    const auto list = [&] {
        QString text;
        // Asks for three points, although two are set below. A point the page does not have gives
        // a line with its error instead of ending the row, so the list is complete each time.
        for (int i = 1; i <= 3; ++i) {
            const auto point = b.images.PERS_GetVanishingPoint(b.page, i);
            text += point ? u"消失点%1 :（%2, %3）\n"_s.arg(i).arg(point->x()).arg(point->y())
                          : u"消失点%1 : エラー（%2 : %3）\n"_s.arg(i)
                                .arg(point.error().code)
                                .arg(b.app.GetErrorText(point.error().code));
        }
        b.show(text);
    };
    list();
    // Point 1 goes to (1, 2) and point 2 to (3, 4), values that are easy to recognise in the
    // second list.
    for (int i = 1; i <= 2; ++i)
        b.need("PERS_SetVanishingPoint", b.images.PERS_SetVanishingPoint(b.page, i, QPointF(2 * i - 1, 2 * i)));
    list();
}

void setActivePoint(const Bench &b)
{
    setVanishingPoints(b);
    // Needs the points that setVanishingPoints has just made. The number is then read back from
    // the engine rather than taken from this call.
    b.need("PERS_SetActiveVanishingPoint", b.images.PERS_SetActiveVanishingPoint(b.page, 2));
    b.show(u"アクティブな消失点：%1"_s.arg(
        b.need("PERS_GetActiveVanishingPoint", b.images.PERS_GetActiveVanishingPoint(b.page))));
}

const QString materialName = u"Material.bmp"_s;

// Prepares all that a material layer needs, in this order: the vanishing points of the page, then
// the picture file, as the layer is created from a path. Rows that need such a layer call this
// first, so each run adds another one and shows the messages of setVanishingPoints again.
LayerId makeMaterial(const Bench &b)
{
    QImage picture(256, 256, QImage::Format_RGB32);
    picture.fill(QColor(127, 127, 127));
    setVanishingPoints(b);
    storePicture(b, materialName, picture);
    const LayerId made = b.need("PERS_CreateMaterialLayer",
                                b.images.PERS_CreateMaterialLayer(b.page, {b.file(materialName)}));
    (void)b.images.SetLayerName(made, u"点景レイヤ"_s);
    // The layer was not made within step, so the windows have to be told here.
    b.pageChanged();
    return made;
}

void convertMaterial(const Bench &b)
{
    // The layer is made first, as the argument. If that fails, the message names the call inside
    // makeMaterial and nothing is converted.
    b.need("PERS_ConvertMaterialToImage", b.images.PERS_ConvertMaterialToImage(makeMaterial(b)));
    b.pageChanged();
}

void setMaterialParams(const Bench &b)
{
    const LayerId layer = makeMaterial(b);
    // Reads the values from the engine at each call, so the second message shows what it has kept
    // of those set in between. These reach from 0.000001 to 1000000, to try small and large
    // numbers.
    const auto tell = [&] {
        const auto params = b.need("PERS_GetMatrialParams", b.images.PERS_GetMatrialParams(layer));
        b.show(u"strFilePath : %1\ndEyeAngleX : %2\ndEyeAngleY : %3\ndScale : %4\ndPersScale : %5\n"_s.arg(params.path)
                   .arg(params.horizontalAngle)
                   .arg(params.verticalAngle)
                   .arg(params.scale)
                   .arg(params.perspectiveScale));
    };
    tell();
    b.need("PERS_SetMatrialParams",
           b.images.PERS_SetMatrialParams(layer, {b.file(materialName), 5645.3590034, 8989.54454, 0.000001, 1000000}));
    tell();
}

// ---- Images, values and units

void listImages(const Bench &b)
{
    QString text = u"列挙:\n\n"_s;
    // The service answers with plain numbers, which are turned into ids for the titles. The image
    // of the Bench is not used, so the row also works with no image open.
    for (const QVariant &image : b.ask("GetAppOpenedImages", 832).toList())
        text += u"%1 : %2\n"_s.arg(image.toInt()).arg(b.images.GetImageDocTitle(ImageId(image.toUInt())));
    b.show(text);
}

void pickLayers(const Bench &b)
{
    // The point is fixed: on a page smaller than 498 by 74 pixels it lies outside.
    const QPoint at(497, 73);
    QString text = u"(%1, %2)に含まれるレイヤ \n\n"_s.arg(at.x()).arg(at.y());
    for (const int layer : b.images.PickupLayerAtPoint(b.page, at))
        text += u"%1  "_s.arg(layer);
    b.show(text);
}

void writePicture(const Bench &b, const QString &name, const QImage &picture)
{
    // storePicture throws if it fails, so the path is shown only for a file that has been written.
    storePicture(b, name, picture);
    b.show(b.file(name));
}

void addParams(const Bench &b)
{
    CQXParamManager &params = b.engine.params;
    const auto set = b.need("CreateParamSet", params.CreateParamSet(u"SaveParamTest"_s));
    // One value for each type, several of them too large for the type before: 212 does not fit
    // into INT8, 45678 not into INT16, and 9876543210987 not into 32 bits. A value passed on with
    // the wrong type would therefore show.
    const std::tuple<const char *, ParamType, QVariant> values[] = {
        {"INT8", ParamType::Int8, 123},
        {"UINT8", ParamType::UInt8, 212},
        {"INT16", ParamType::Int16, 12345},
        {"UINT16", ParamType::UInt16, 45678},
        {"INT32", ParamType::Int32, 987654},
        {"UINT32", ParamType::UInt32, 12345678u},
        {"INT64", ParamType::Int64, qlonglong(9876543210987)},
        {"UINT64", ParamType::UInt64, qulonglong(1234567890123456)},
        {"FLOAT", ParamType::Float, 1.234567f},
        {"DOUBLE", ParamType::Double, 9.87654321},
        {"STRING", ParamType::Text, u"文字列のテスト test of string"_s}};
    for (const auto &[name, type, value] : values)
        b.need("CreateParam", params.CreateParam(set, QString::fromLatin1(name), type, value));
}

void convertLengths(const Bench &b)
{
    // At 150 pixels to the inch this is one metre: 5905.51 / 150 is 39.37 inches, or 100
    // centimetres and 1000 millimetres, which makes the list easy to check.
    const LengthValue inch(5905.511811023625, 150);
    QString text = u"%1 pixel = \n\n"_s.arg(inch.dPixels);
    for (const LengthUnit unit : {LengthUnit::Centimetre, LengthUnit::Millimetre, LengthUnit::Inch, LengthUnit::Point,
                                  LengthUnit::Shaku, LengthUnit::ClothShaku})
        text += u"%1 %2\n"_s.arg(PixelsToUnit(inch, unit)).arg(GetUnitName(unit));
    b.show(text);
}

void convertColours(const Bench &b)
{
    const QColor color(200, 120, 40);
    // Sums the channels by weight, on their scale of 0 to 255. For the Y of YUV: 0.299 * 200 +
    // 0.587 * 120 + 0.114 * 40 = 134.8. No offset is added, so U comes out negative here, at about
    // -53.5.
    const auto weighed = [&color](double red, double green, double blue) {
        return red * color.red() + green * color.green() + blue * color.blue();
    };
    QString text = u"RGB(200, 120, 40) → \n"_s;
    // The hue is given in degrees, the other parts of HSB and HLS from 0 to 1: HSB is about (30,
    // 0.8, 0.784). In HLS the lightness stands before the saturation, unlike the usual order of
    // Qt's HSL functions.
    for (const auto &[name, first, second, third] : std::initializer_list<std::tuple<QString, double, double, double>>{
             {u"HSB"_s, color.hsvHueF() * 360, color.hsvSaturationF(), color.valueF()},
             {u"HLS"_s, color.hslHueF() * 360, color.lightnessF(), color.hslSaturationF()},
             {u"XYZ"_s, weighed(0.4305, 0.3415, 0.1784), weighed(0.222, 0.7067, 0.0713),
              weighed(0.0202, 0.1295, 0.9394)},
             {u"YUV"_s, weighed(0.299, 0.587, 0.114), weighed(-0.1686, -0.3311, 0.4997),
              weighed(0.4998, -0.4185, -0.0813)}})
        text += u"\n%1(%2, %3, %4)"_s.arg(name).arg(first).arg(second).arg(third);
    b.show(text);
}

void useClipboard(const Bench &b)
{
    // One box serves as a choice of three: Yes copies, No cuts, and Cancel or any other answer
    // pastes.
    switch (AppMessageBox(&b.app.MainFrame(), u"コピーは[はい]、カットは[いいえ]、貼り付けは[キャンセル]"_s,
                          QMessageBox::Question, QMessageBox::Yes | QMessageBox::No | QMessageBox::Cancel)) {
    case QMessageBox::Yes:
        b.app.Commands().execute(Cmd::Copy);
        break;
    case QMessageBox::No:
        b.app.Commands().execute(Cmd::Cut);
        break;
    default:
        // execute returns false if the command could not run, for which this row has a message of
        // its own.
        if (!b.app.Commands().execute(Cmd::Paste))
            b.show(u"貼り付け不可"_s);
    }
}

// ---- Progress

void showProgress(const Bench &b, int steps, int pause, const QString &text, bool nested = false)
{
    // The title is the text up to its first space, or all of it if there is none.
    b.ask("BeginProgress", 815, {steps, text.section(u' ', 0, 0)});
    bool stopped = false;
    for (int i = 0; i < steps && !stopped; ++i) {
        // Called without ask, since a code other than zero means here that the user wants to stop,
        // which is no failure. The number of the step goes into the text only where it has a place
        // for it.
        stopped = b.app.DispatchPluginAPI(816, {i, text.contains(u"%1"_s) ? text.arg(i) : text}, nullptr);
        letSee(b, pause);
        // Halfway through, at i = 50 of 100, a second progress runs from start to end inside the
        // first. It is not nested itself, so it goes one level deep. If the inner one is stopped,
        // the outer loop goes on until its own next call reports a stop.
        if (nested && i == steps / 2)
            showProgress(b, 100, pause, u"２つめ..."_s);
    }
    // Reached after a stop, too, so that each begin has its end before the message comes up.
    b.ask("EndProgress", 817);
    if (stopped)
        b.show(u"中断しました。"_s);
}

void showWindows(const Bench &b)
{
    const auto main = b.ask("GetMainWindow", 800);
    QVariant document;
    b.app.DispatchPluginAPI(801, {}, &document); // there need not be one
    const auto *window = main.value<QWidget *>(), *shown = document.value<QWidget *>();
    // effectiveWinId gives the id of the nearest native parent; winId would turn the document's
    // widget into a native window just to print a number. A window that is not there is shown as
    // 0.
    b.show(
        u"メインウィンドウハンドル ： 0x%1\nアクティブドキュメントウィンドウハンドル ： 0x%2\n"
        u"メインウィンドウCWnd ： 0x%3\nアクティブドキュメントCWnd ： 0x%4"_s.arg(window ? window->winId() : 0, 0, 16)
            .arg(shown ? shown->effectiveWinId() : 0, 0, 16)
            .arg(quintptr(window), 0, 16)
            .arg(quintptr(shown), 0, 16));
}

void measureRules(const Bench &b)
{
    QElapsedTimer time;
    time.start();
    constexpr int rounds = 1000;
    // refreshNow does the work within the call, so the time covers all the rounds. As there are
    // 1000 of them, the milliseconds shown are also the microseconds of a single round.
    for (int i = 0; i < rounds; ++i)
        b.app.Commands().refreshNow();
    b.show(u"Command update handler %1 times loop : %2 ms"_s.arg(rounds).arg(time.elapsed()));
}

// ---- The table

struct Row
{
    // The number the command is registered, listed in the menu and bound under; it has to be
    // unique among the commands.
    int id;
    const char16_t *menu; // within the developer menu
    const char16_t *caption;
    // A plain function pointer, so a lambda in the table cannot capture anything; what it needs
    // comes through the Bench.
    void (*run)(const Bench &);
    // False keeps the row enabled without a window. Its function must then do without b.view,
    // which may be null.
    bool needsImage = true;
};

const std::vector<Row> &rows()
{
    using B = const Bench &;
    // Built at the first call and kept until the program ends, as the bound commands hold
    // references to its rows. The order is that of the menu, and rows of one submenu have to stand
    // together: AddDeveloperMenu opens a new one whenever the name changes.
    static const std::vector<Row> table = {
        {33315, u"カラーモード", u"フルカラー(&BGRA)", [](B b) { changeMode(b, ColorMode::Rgba); }},
        {33517, u"カラーモード", u"フルカラー(BGR)", [](B b) { changeMode(b, ColorMode::Rgb); }},
        {33316, u"カラーモード", u"グレースケール(&KA)", [](B b) { changeMode(b, ColorMode::GrayAlpha); }},
        {33518, u"カラーモード", u"グレースケール(K)", [](B b) { changeMode(b, ColorMode::Gray); }},
        {33317, u"カラーモード", u"インデックス(&Idx)", [](B b) { changeMode(b, ColorMode::Indexed); }},
        {33318, u"カラーモード", u"モノクロ(K)", [](B b) { changeMode(b, ColorMode::Mono); }},
        {33514, u"ページ", u"MovePageテスト", movePage},
        {33406, u"ページ", u"キャンバスサイズ変更",
         [](B b) {
             b.step(u"キャンバス"_s, "SetPageCanvasSize", [&] {
                 return b.images.SetPageCanvasSize(b.page, {3000, 3000});
             });
         }},
        {33270, u"フロート", u"空作成",
         [](B b) { b.need("CreateEmptyFloatLayer", b.images.CreateEmptyFloatLayer(b.page)); }},
        {33320, u"フロート", u"削除", [](B b) { b.need("DeleteFloatLayer", b.images.DeleteFloatLayer(b.page)); }},
        {33408, u"フロート", u"合成（固定ではない）",
         [](B b) {
             // Without a floating layer the row does nothing and says nothing.
             if (b.images.IsFloatEnable(b.page))
                 b.step(u"カラーモード"_s, "BlendFloatLayerAutoUpdate",
                        [&] { return b.images.BlendFloatLayerAutoUpdate(b.page); });
         }},
        {33067, u"テキスト", u"ラスタライズ",
         [](B b) { b.need("RasterizeTextLayer", b.images.RasterizeTextLayer(b.layer)); }},
        {33142, u"レイヤ", u"合成", mergeVisible},
        {33141, u"レイヤ", u"位置・オフセット移動",
         [](B b) {
             b.step(u"レイヤ"_s, "ChangeLayerPlacement", [&] {
                 return b.images.ChangeLayerPlacement(b.layer, {-300, -300, 600, 600});
             });
             // step announces the page and the image; the layer needs a notice of its own.
             b.images.NotifyLayerUpdate(b.layer);
         }},
        {33143, u"レイヤ", u"統合", [](B b) { flattenWith(b, &CQXImageManager::FlattenLayers); }},
        {33378, u"レイヤ", u"透過を残して統合", [](B b) { flattenWith(b, &CQXImageManager::FlattenLayersST); }},
        {33145, u"レイヤ", u"１，３レイヤ結合",
         [](B b) { b.step(u"レイヤ"_s, "MergeLayers", [&] {
                       return b.images.MergeLayers(b.page, {1, 3});
                   }); }},
        {33386, u"レイヤ", u"リピート画像取得", repeatLayer},
        {33468, u"点景レイヤ", u"作成", [](B b) { makeMaterial(b); }},
        {33469, u"点景レイヤ", u"点景→画像", convertMaterial},
        {33470, u"点景レイヤ", u"パラメータ設定", setMaterialParams},
        {33359, u"複数ページ選択", u"全選択", [](B b) { markPages(b, [](int) { return true; }); }},
        {33358, u"複数ページ選択", u"奇数", [](B b) { markPages(b, [](int page) { return page % 2 == 1; }); }},
        {33357, u"複数ページ選択", u"偶数", [](B b) { markPages(b, [](int page) { return page % 2 == 0; }); }},
        {33364, u"複数ページ選択", u"選択解除", [](B b) { markPages(b, [](int) { return false; }); }},
        {33365, u"複数ページ選択", u"APIテスト",
         [](B b) {
             // Sets the marks in two ways, to compare them: first the even pages with one call,
             // then each page by itself. The second pass gives odd pages true and even pages
             // false, so with 4 pages it asks for 1 and 3 in place of 2 and 4.
             markPages(b, [](int page) { return page % 2 == 0; });
             b.show(u"一括選択\n"_s + marked(b));
             for (int i = 1; i <= b.images.GetImageInfo(b.image).pageCount; ++i)
                 b.images.SetPageMPPSelectState(b.images.GetPage(b.image, i), i % 2 == 1);
             b.show(u"個別選択\n"_s + marked(b));
         }},
        {33366, u"複数ページ選択", u"一括選択モードテスト", tryMarkModes},
        {33131, u"選択範囲", u"生成（100,100)-(499,499)", makeSelection},
        {33589, u"選択範囲", u"選択領域テスト縮小", [](B b) { expandSelection(b, -10); }},
        {33590, u"選択範囲", u"選択領域テスト拡大", [](B b) { expandSelection(b, 10); }},
        {33495, u"画像処理", u"外接四角形検出", findQuadrangle},
        {33498, u"ヒストグラム", u"ページヒストグラム取得", [](B b) { writeHistogram(b, u"Histogram(Page).csv"_s); }},
        {33500, u"ヒストグラム", u"ページヒストグラム取得（選択領域）",
         [](B b) {
             // The check keeps a file named after the selection from being written when there is
             // none.
             b.images.IsSelectionEnable(b.page) ? writeHistogram(b, u"Histogram(Page-Sel).csv"_s)
                                                : b.show(u"選択領域が無い"_s);
         }},
        {33464, u"パースレタッチ", u"パース図情報", [](B b) { setPersType(b); }},
        {33465, u"パースレタッチ", u"消失点設定", [](B b) { setVanishingPoints(b); }},
        {33466, u"パースレタッチ", u"アクティブな消失点設定", setActivePoint},
        {33467, u"パースレタッチ", u"パース図情報破棄",
         [](B b) {
             // Creates a material layer first, so that there is perspective data to discard and a
             // layer that was made with it.
             makeMaterial(b);
             b.need("PERS_PurgePersImageInfo", b.images.PERS_PurgePersImageInfo(b.page));
         }},
        {33360, u"画像情報", u"開いている画像列挙", listImages, false},
        {33438, u"バウンディングボックス", u"描画", showBox},
        {33442, u"バウンディングボックス", u"形状変更", reshapeBox},
        {33440, u"バウンディングボックス", u"ヒットテスト", hitBox},
        {33444, u"バウンディングボックス", u"非表示", [](B b) { b.ask("HideBoundingBox", 875, {boxOwner}); }},
        {33101, u"フィルタプレビュー", u"開始API",
         [](B b) { b.ask("RequestDocViewPreview", 880, {u"qxENegative"_s}); }},
        {33102, u"フィルタプレビュー", u"終了API", [](B b) { b.ask("CancelDocViewPreview", 864); }},
        {33299, u"ウィンドウAPI", u"画像関連付け",
         [](B b) {
             fillInWindow(b, u"テストがぞー"_s, b.images.GetPageThumbNail(b.page, {1024, 1024}));
         }},
        {32991, u"ウィンドウAPI", u"実行", showWindows, false},
        {33533, u"ウィンドウAPI", u"表示・スナップ状態取得",
         [](B b) {
             const QVariantList flags = b.ask("GetViewState", 804).toList();
             b.show(u"ucShowFlags:%1\nucSnapFlags:%2"_s.arg(flags[0].toInt()).arg(flags[1].toInt()));
         }},
        {33534, u"ウィンドウAPI", u"表示・スナップ状態更新",
         [](B b) {
             constexpr int rulersAndGuides = 18, toGuides = 2;
             b.ask("SetViewState", 808, {rulersAndGuides, toGuides});
         }},
        {33405, u"縮小画像", u"作成",
         [](B b) {
             // QSize rounds when it divides: a width of 301 becomes 151.
             fillInWindow(b, u"縮小画像"_s, b.images.GetPageThumbNail(b.page, b.images.GetPageInfo(b.page).size / 2));
         }},
        {33618, u"16bit対応", u"開く", openDeep, false},
        {33165, u"指定座標", u"含まれるレイヤ取得", pickLayers},
        {33217, u"更新通知", u"ブラシ用", paintLikeABrush},
        {33137, u"サムネイル", u"画像",
         [](B b) {
             writePicture(b, u"ImageThumbnail.bmp"_s, b.images.GetImageThumbNail(b.image, {96, 96}));
         }},
        {33138, u"サムネイル", u"ページ",
         [](B b) {
             writePicture(b, u"PageThumbnail.bmp"_s, b.images.GetPageThumbNail(b.page, {96, 96}));
         }},
        {33139, u"サムネイル", u"レイヤ",
         [](B b) {
             writePicture(b, u"LayerThumbnail.bmp"_s, b.images.GetLayerThumbNail(b.layer, {96, 96}));
         }},
        {33148, u"描画", u"直線", [](B b) { showFigure(b, figures::Line, 10); }},
        {33157, u"描画", u"直線（ピクセルスナップ）", [](B b) { showFigure(b, figures::Line, 10, true); }},
        {33153, u"描画", u"連続直線", [](B b) { showFigure(b, figures::Polyline, 10); }},
        {33162, u"描画", u"連続直線（ピクセルスナップ）", [](B b) { showFigure(b, figures::Polyline, 10, true); }},
        {33155, u"描画", u"矩形", [](B b) { showFigure(b, figures::Rectangle, 10); }},
        {33159, u"描画", u"矩形（ピクセルスナップ）", [](B b) { showFigure(b, figures::Rectangle, 10, true); }},
        {33151, u"描画", u"楕円", [](B b) { showFigure(b, figures::Ellipse, 10); }},
        {33160, u"描画", u"楕円（ピクセルスナップ）", [](B b) { showFigure(b, figures::Ellipse, 10, true); }},
        {33451, u"描画", u"複数直線", [](B b) { showFigure(b, figures::Fan, 30); }},
        {33206, u"描画", u"ブラシリージョン", [](B b) { showFigure(b, figures::Brush, 10); }},
        {33168, u"描画", u"リージョン", [](B b) { showFigure(b, figures::Region, 20); }},
        {33480, u"任意ビュー", u"複数直線", [](B b) { showInBoth(b, 890, figures::Fan, 30); }},
        {33477, u"任意ビュー", u"連続直線", [](B b) { showInBoth(b, 888, figures::Polyline, 30); }},
        {33476, u"任意ビュー", u"楕円", [](B b) { showInBoth(b, 887, figures::Ellipse, 10); }},
        {33475, u"任意ビュー", u"線分", [](B b) { showInBoth(b, 886, figures::Line, 10); }},
        {33473, u"任意ビュー", u"選択矩形", [](B b) { showInBoth(b, 885, figures::Rectangle, 10); }},
        {33478, u"任意ビュー", u"リージョン", [](B b) { showInBoth(b, 889, figures::Region, 20); }},
        {33485, u"ビュー", u"取得",
         [](B b) {
             b.ask("SetScrollPosition", 807, {100, 200});
         }},
        {33489, u"ビュー", u"スクロール",
         [](B b) {
             b.ask("Scroll", 857, {100, 200});
         }},
        {33490, u"ビュー", u"ズーム",
         [](B b) {
             b.view->SetZoom(3 * FullSize);
             // Draws the first zoom at once; otherwise the second would replace it before anything
             // was painted.
             b.view->repaint();
             b.view->SetZoom(2 * FullSize);
         }},
        {33491, u"ビュー", u"座標変換", convertPlaces},
        {32988, u"プログレステスト", u"Open/Close", [](B b) { showProgress(b, 100, 50, u"プログレス中 %1..."_s); },
         false},
        {33373, u"プログレステスト", u"多重プログレス", [](B b) { showProgress(b, 100, 10, u"１つめ..."_s, true); },
         false},
        {33350, u"プログレステスト", u"マルチページ一括処理",
         [](B b) { showProgress(b, 50, 100, u"マルチページ一括処理中..."_s); }, false},
        {33060, u"ダイアログ", u"カラーピッカー",
         [](B b) {
             QVariant chosen;
             // Called without ask, so that a code other than zero is shown as Result 0 and not as
             // an error. If no colour comes back, the parts read 0, 0, 0 with 255 for the last.
             const int code = b.app.DispatchPluginAPI(822, {b.images.settings().paint}, &chosen);
             const auto color = chosen.value<QColor>();
             b.show(u"Result : %1, Color : B:%2 G:%3 R:%4 O:%5"_s.arg(int(!code))
                        .arg(color.blue())
                        .arg(color.green())
                        .arg(color.red())
                        .arg(color.alpha()));
         },
         false},
        {33229, u"ダイアログ", u"開くダイアログ", [](B b) { b.app.Commands().execute(Cmd::Open); }, false},
        {33231, u"ダイアログ", u"保存ダイアログ", [](B b) { b.ask("ShowSaveImageDialog", 824); }},
        {33343, u"ダイアログ", u"処理の選択",
         [](B b) { CFirstOperationDlg({}, b.app.GetOptions().recentFiles, &b.app.MainFrame()).exec(); }, false},
        {33394, u"ダイアログ", u"メッセージボックス", explainNumbers, false},
        {33064, u"デバッグ情報", u"アプリケーション情報更新",
         [](B b) {
             // findChildren searches all levels below the main window, so bars nested within other
             // widgets are refreshed, too.
             for (CWorkSpaceBar *bar : b.app.MainFrame().findChildren<CWorkSpaceBar *>())
                 bar->Refresh();
         },
         false},
        {33240, u"クリップボード", u"コピー", useClipboard},
        {33209, u"ブラシオプション", u"表示", [](B b) { takeBrush(b); }, false},
        {33233, u"ブラシオプション", u"状態取得", tellBrush, false},
        {33234, u"ブラシオプション", u"状態設定", setBrush, false},
        {33212, u"ブラシオプション", u"非表示", hideBrush, false},
        {33614, u"ブラシオプション2", u"ステータスヒント変更",
         [](B b) { b.ask("SetStatusHint", 926, {u"テストの文字列を表示してみましょう。"_s}); }, false},
        {33241, u"ツール切り替え", u"ブラシ",
         [](B b) {
             b.ask("SelectTool", 850, {u"qxTBrush"_s, 1});
         },
         false},
        {33271, u"パラメータ", u"カスタムアプリパラメータ追加", addParams, false},
        {33389, u"単位変換", u"長さ", convertLengths, false},
        {33392, u"単位変換", u"色空間", convertColours, false},
        {33348, u"更新ハンドラ", u"時間計測（1000回）", measureRules, false},
        {33374, u"マニュアル対応", u"選択領域リージョン太線化",
         [](B b) {
             // One switch for all views, turned over at each call. Only the active view is asked
             // to repaint; others follow when they are next drawn.
             CFOTENZAView::thickSelection = !CFOTENZAView::thickSelection;
             b.view->viewport()->update();
         }},
        {33436, u"終了", u"終了コマンド（保存確認なし）", [](B b) { b.ask("ExitApplication", 7, {1}); }, false},
        {33435, u"終了", u"終了コマンド", [](B b) { b.ask("ExitApplication", 7); }, false},
        {33434, u"終了", u"強制終了", [](B) { std::_Exit(255); }, false},
    };
    return table;
}

} // namespace

bool HasDeveloperMenu()
{
    // A missing entry gives an invalid value, which reads as false, so the menu stays off unless
    // the setting turns it on.
    return Settings(u"Belcor/DRAVO_R/10.00"_s).value("DeveloperMenu").toBool();
}

void AddDeveloperMenu(CommandTables &tables)
{
    // The menu is described as text, in which the indentation is the level, ">" opens a menu and a
    // bare number is a command. The first rows give "  > " with the name of the submenu, then "
    // 33315" and "    33517" below it.
    QString menus = u"> デバッグ(&D)\n"_s, last;
    for (const Row &row : rows()) {
        tables.commands.push_back({row.id, row.caption});
        // last starts empty, so the first row opens a submenu as well.
        if (const QString menu = QString::fromUtf16(row.menu); menu != last) {
            menus += u"  > "_s + menu + u'\n';
            last = menu;
        }
        menus += u"    %1\n"_s.arg(row.id);
    }
    // Two spaces put these commands directly into the developer menu, beside the submenus and
    // after them.
    for (const int bar : {Cmd::DebugImages, Cmd::DebugSettings})
        menus += u"  %1\n"_s.arg(bar);
    tables.menuBar += menus;
}

void BindDeveloperMenu(CFOTENZAApp &app)
{
    // The handlers below keep a reference to row, which holds because rows() returns a static
    // table that is not changed afterwards.
    for (const Row &row : rows())
        app.Commands().bind(
            row.id,
            [&app, &row] {
                // What a row throws is caught by Answer and shown here, so no row needs error
                // handling of its own.
                ShowFailure(&app.MainFrame(), Answer([&] {
                    // The Bench is filled anew for each run, so a row works on the view that is
                    // active at that moment, not on the one from the time of binding.
                    row.run({app, app.GetEngine(), app.GetEngine().images, app.MainFrame().GetActiveView()});
                }));
            },
            [&app, &row] { return StateWithImage(!row.needsImage || app.MainFrame().GetActiveView()); });
}

} // namespace retouch
