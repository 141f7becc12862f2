/*
 * Turns files, products, pictures, drawings and text into objects of a page. The functions for
 * files and products open a Transaction, make the objects while collecting faults as text, settle
 * their places, add and select them, commit, and show the faults last in one message. Those for a
 * single picture, drawing or text build one object and leave the adding to the view's PutIntoPage.
 * Makers hand back an object or an error, where Cancelled means that the user declined and is
 * passed over in silence. Sizes are in tenths of a millimetre.
 */
#include "editor/view/InsertObjects.h"

#include "common/Messages.h"
#include "common/SessionPrinter.h"
#include "editor/document/MultiDoc.h"
#include "editor/document/ObjectFile.h"
#include "editor/document/ProfileInfo.h"
#include "editor/frames/FrameGrid.h"
#include "editor/frames/ProductFrames.h"
#include "editor/image/CadDrawings.h"
#include "editor/image/MetaObj.h"
#include "editor/image/PlanScale.h"
#include "editor/show/MMediaObj.h"
#include "editor/text/DrawEdit.h"
#include "editor/view/DrawView.h"
#include "editor/view/MultiPageDlg.h"
#include "imaging/Picture.h"
#include "imaging/PictureLibrary.h"
#include "pickers/DrawingDialogs.h"
#include "platform/Paths.h"

#include <QMimeData>

using namespace Qt::StringLiterals;

namespace {

constexpr int step = 50;          // from one object to the next in a pile
// Counted in UTF-8, where a kana or kanji usually takes three bytes, so about 1000 of them fit.
constexpr int maxDropText = 3000; // bytes

// Plans and CAD drawings keep their scale.
void placeOnPage(CDrawObj &object, const CDrawDoc &page, QPoint at, bool keepsSize = false)
{
    object.SetPosition(PlaceOnPage(object.GetPositionRef().size(), page, at, keepsSize));
}

// Chosen when the caller still holds the picture by its own type. Through a CDrawObj reference, as
// in InsertObject, the overload above runs, and what is larger than the page is reduced.
void placeOnPage(CDrawImage &image, const CDrawDoc &page, QPoint at)
{
    placeOnPage(image, page, at, image.IsScaleImage() || IsCadFileExt(image.GetTagText()));
}

// Photographs get one height, at which any two of them stand side by side, and smaller where they must; others stay a
// pile then, as their size may have a meaning.
void placeFilesInRows(const std::vector<std::unique_ptr<CDrawObj>> &objects, const CDrawDoc &page, QPoint at)
{
    // One text, sound or plan among the files is enough to make this false, and then no size is
    // changed.
    const bool photographs = std::ranges::all_of(objects, [](const auto &object) {
        const auto *image = dynamic_cast<const CDrawImage *>(object.get());
        return image && !image->IsScaleImage();
    });
    std::vector<QSizeF> natural;
    double height = 0, widest = 0;
    for (const auto &object : objects) {
        // At least 1 by 1, because the height is a divisor below.
        const QSizeF size = object->GetPositionRef().normalized().size().expandedTo({1, 1});
        natural.push_back(size);
        height = std::max(height, size.height());
        widest = std::max(widest, size.width() / size.height());
    }
    // The widest shape decides: on a page 2970 wide the bound for one picture is (2970 - 150) / 2
    // = 1410, so with a widest shape of 3:2 the common height is at most 940. The three gaps are
    // one between the two pictures and one at either side.
    height = std::min(height, (page.GetExtent().width() - 3 * gapInRows) / 2 / widest);
    // Photographs shrink by 5 % a round until PlaceInRows finds room. Other objects have the same
    // sizes in every round, so they leave after the first, whether they were placed or not. If
    // nothing fits, the positions from before remain.
    for (double scale = 1; scale > 0.02; scale *= 0.95) {
        QList<QSize> sizes;
        for (const QSizeF &size : natural)
            sizes += (photographs ? size * (scale * height / size.height()) : size).toSize().expandedTo({1, 1});
        const QList<Rect> places = PlaceInRows(sizes, page, at);
        for (qsizetype i = 0; i < places.size(); ++i)
            objects[size_t(i)]->SetPosition(places[i]);
        if (!places.isEmpty() || !photographs)
            return;
    }
}

// Products that come together lie in rows beside what is on the page, smaller if there is no other room. On a full page
// they cover something, and too many of them stay a pile.
void placeTogether(const CDrawObjList &products, const CDrawDoc &page, QPoint at)
{
    const double scale = GetFrameScale(page);
    const Rect whole({}, page.GetExtent()), printed = whole.grown(-int(140 * scale)); // printers leave the edge white
    QList<CoveredPlace> taken;
    for (const CDrawObj *object : page.GetSeenObjects()) {
        const CDrawObj *owner = object->GetRelatedObject();
        const Rect place = object->GetBoundRect();
        // The products themselves are no obstacles, nor are objects related to them, which are
        // looked up by their owner. Neither is what the page regards as its ground, which would
        // otherwise leave no free place.
        if (object->IsShown() && !products.contains(const_cast<CDrawObj *>(owner ? owner : object)) &&
            !page.IsGround(place))
            taken += CoveredPlace{place.grown(int(50 * scale))};
    }
    QList<QSize> sizes;
    for (const CDrawObj *product : products)
        sizes += product->GetPositionRef().normalized().size();
    const int count = int(products.size());
    // Every size is tried without covering anything before covering is allowed, so a smaller block
    // in free room is preferred to a larger one on top of something.
    for (const bool mayCover : {false, true}) {
        for (const double size : GetFrameSizes()) {
            QSize cell;
            for (int i = 0; i < count; ++i) {
                // Always reckoned from the sizes saved at the start, so that the factors do not
                // multiply from round to round. The cell is measured after the resize, since it
                // has to hold the largest product with its captions.
                products[i]->MoveTo(Rect(products[i]->GetPositionRef().normalized().topLeft(), sizes[i] * size));
                cell = cell.expandedTo(static_cast<const CDrawPart *>(products[i])->GetRectWithCaptions().size());
            }
            const int gap = int(100 * scale * size);
            cell += QSize(gap, gap);
            for (int rows = 1; rows <= count; ++rows) {
                // Rounded up: 5 products in 2 rows give 3 in a row. The gap is part of the cell,
                // so the block drops the one after the last column and row.
                const int inRow = (count + rows - 1) / rows;
                const QSize block(inRow * cell.width() - gap, rows * cell.height() - gap);
                if (block.width() > printed.width() || block.height() > printed.height())
                    continue;
                const Rect room = FindLeastCovered(printed, at, block, taken);
                if (!mayCover && std::ranges::any_of(taken, [&](const auto &o) { return o.place.intersects(room); }))
                    continue;
                for (int i = 0; i < count; ++i) {
                    // Captions may reach beyond the frame, so the corner of the whole is brought
                    // to the cell's corner, not the corner of the frame. With 3 in a row, product
                    // 4 goes to column 1 of row 1, counted from 0.
                    const QPoint from = static_cast<const CDrawPart *>(products[i])->GetRectWithCaptions().topLeft();
                    const QPoint cornerOf(i % inRow * cell.width(), i / inRow * cell.height());
                    const QPoint by = room.topLeft() + cornerOf - from;
                    products[i]->Offset(by.x(), by.y());
                }
                return;
            }
        }
    }
}

// Frames near the lower edge move up together, so that their prices are printed.
void keepCaptionsOnPage(const CDrawObjList &frames, const CDrawDoc &page)
{
    Rect all;
    for (const CDrawObj *frame : frames)
        all = all | static_cast<const CDrawPart *>(frame)->GetRectWithCaptions();
    // The way up is limited by the upper edge: with 60 too much below and 40 free above, the
    // frames move by 40. A result of 0 or less means that nothing sticks out or that there is no
    // room to move.
    const int up = std::min(all.bottom - page.GetExtent().height(), all.top);
    if (up <= 0)
        return;
    for (CDrawObj *frame : frames) {
        frame->Offset(0, -up);
        static_cast<CDrawPart *>(frame)->LayoutCaptions(true);
    }
}

// 0 for a file of one page; none when the user wants none.
std::optional<int> choosePage(CDrawView &view, const QString &path)
{
    const Result<picture::Info> info = picture::probe(path);
    // A file that cannot be probed passes as one page, so that the attempt to load it afterwards
    // can give the reason.
    if (!info || info->pages.size() < 2)
        return 0;
    CMultiPageDlg dialog(path, info->pages, &view);
    return dialog.exec() == QDialog::Accepted ? std::optional(dialog.GetPage()) : std::nullopt;
}

// A CAD drawing may ask for its scale and layers first.
Result<std::unique_ptr<CDrawObj>> makeDrawing(CDrawView &view, const QString &path, QPoint at, double planScale)
{
    const CProfileInfo &defaults = view.GetBoard().DefaultAttributes();
    // The scale options matter for plans alone; without a plan scale the drawing is read with the
    // defaults for the board.
    DxfOptions options{.textMode = boardTextMode, .monochrome = defaults.blackToLine};
    if (planScale > 0) { // as other plans, which lie before it at 1:100
        options.scale = 100;
        options.fullSize = true;
    }
    const CDrawDoc &page = *view.GetDocument();
    // The page's extent is divided by 10 to give millimetres: 2970 becomes 297.
    const DrawingPlace place{QSizeF(page.GetExtent()) / 10, PlanScaleAt(page, at)};
    const Result<Metafile> read = IsCadFileExt(path)
                                      ? OpenCadDrawing(&view, path, place, defaults.chooseLayers, options)
                                      : Metafile::load(path);
    if (!read)
        return read.error();
    auto drawing = std::make_unique<CMetaObj>(Rect(at, {10, 10}), view.GetDocument());
    // Set before InitDefaults, because plans take other defaults than pictures.
    drawing->SetScaleImage(planScale > 0);
    drawing->InitDefaults(defaults);
    drawing->PlaceDrawing(*read, path, drawing->IsLinked(), options);
    // Comes after PlaceDrawing, which reads the drawing at 1:100; the wanted denominator is then
    // applied to the object that already has its content.
    if (planScale > 0)
        drawing->SetScaleDenominator(planScale);
    placeOnPage(*drawing, page, at);
    return std::unique_ptr<CDrawObj>(std::move(drawing));
}

// Movies and sounds differ in class and starting size only. If loading fails, the object is
// dropped with its pointer and the page has not been touched.
template <class Media>
Result<std::unique_ptr<CDrawObj>> makeMedia(CDrawView &view, const QString &path, QPoint at, QSize size)
{
    auto media = std::make_unique<Media>(Rect(at, size), view.GetDocument());
    if (const Result<> loaded = media->LoadMedia(path, view.GetBoard().DefaultAttributes().linkObjects); !loaded)
        return loaded.error();
    placeOnPage(*media, *view.GetDocument(), at);
    return std::unique_ptr<CDrawObj>(std::move(media));
}

Result<std::unique_ptr<CDrawObj>> makeFromFile(CDrawView &view, const QString &path, QPoint at, double planScale)
{
    CDrawDoc *page = view.GetDocument();
    // The extension alone decides the kind, and the first test that matches wins. A text keeps its
    // corner at the point and is not centred on it as the other kinds are.
    if (IsTextFileExt(path)) {
        auto text = std::make_unique<CDrawEdit>(Rect(at, {700, 100}), page);
        text->InitDefaults(view.GetBoard().DefaultAttributes());
        if (const Result<> linked = text->LinkTextFile(path); !linked)
            return linked.error();
        return std::unique_ptr<CDrawObj>(std::move(text));
    }
    if (IsMetafileExt(path) || IsCadFileExt(path))
        return makeDrawing(view, path, at, planScale);
    if (IsMovieFileExt(path))
        return makeMedia<CMovieObj>(view, path, at, {320, 200});
    if (IsSoundFileExt(path))
        return makeMedia<CSoundObj>(view, path, at, {CSoundObj::usualSize, CSoundObj::usualSize});
    if (!IsImageFileExt(path))
        return Error(ErrorCode::CannotDecode, u"このファイルは未サポートです"_s);
    const std::optional<int> chosen = choosePage(view, path);
    // Cancelled, not a fault: InsertFiles goes on to the next file without a message.
    if (!chosen)
        return Error(ErrorCode::Cancelled);
    auto image = std::make_unique<CDrawImage>(Rect(at, {10, 10}), page);
    image->SetScaleImage(planScale > 0); // plans have defaults of their own
    image->InitDefaults(view.GetBoard().DefaultAttributes());
    const bool linked = image->IsLinked() && !library::isInstalled(path); // other computers have others
    if (const Result<> placed = image->PlacePictureFile(path, at, linked, *chosen); !placed)
        return placed.error();
    if (planScale > 0)
        image->SetScaleDenominator(planScale);
    placeOnPage(*image, *page, at);
    return std::unique_ptr<CDrawObj>(std::move(image));
}

} // namespace

// The error's own text goes before the message for its code, and a general sentence stands in if
// there is neither. The file name is appended in brackets unless the reason already contains it,
// so it is not shown twice.
QString FaultOf(const Error &error, const QString &path)
{
    const std::optional<AppMessage> known = GetMessageByCode(error.code);
    const QString name = GetFileName(path), reason = !error.text.isEmpty() ? error.text
                                                     : known               ? known->text
                                                                           : u"読み込みに失敗しました"_s;
    return reason.contains(name) ? reason : u"%1 [%2]"_s.arg(reason, name);
}

Rect PlaceOnPage(QSize size, const CDrawDoc &page, QPoint at, bool keepsSize)
{
    const QSize extent = page.GetExtent();
    // One side that is too long is enough. With a printable area of 2700 by 1800 the box is 1800
    // by 1200, and an object of 4000 by 2000 becomes 1800 by 900.
    if (!keepsSize && (size.width() > extent.width() || size.height() > extent.height()))
        size.scale(SessionPrinter::PrintableArea(extent, page.GetBackInfo().printerName).size() * 2 / 3,
                   Qt::KeepAspectRatio);
    // std::clamp needs a lower bound that is not above the upper one, so a length beyond the room,
    // possible when the size is kept, stays centred on the point. Otherwise, with 400 in a room of
    // 2970, a wanted -100 becomes 0 and 2700 becomes 2570.
    const auto within = [](int wanted, int length, int room) {
        return length > room ? wanted : std::clamp(wanted, 0, room - length);
    };
    return Rect({within(at.x() - size.width() / 2, size.width(), extent.width()),
                 within(at.y() - size.height() / 2, size.height(), extent.height())},
                size);
}

// Lays the rows out from 0, 0 first and moves the whole block to its place at the end, when its
// size is known. The places come back in the order of the sizes, which placeFilesInRows relies on
// to match them by index.
QList<Rect> PlaceInRows(const QList<QSize> &sizes, const CDrawDoc &page, QPoint at, int inRow)
{
    const Rect area = page.GetRoom(gapInRows, gapInRows);
    QList<Rect> places;
    QSize block;
    int left = 0, top = 0, bottom = 0;
    for (const QSize &size : sizes) {
        // The first of a row never wraps, so one that is wider than the room cannot leave an empty
        // row. Three of 400 in a width of 1000 start at 0 and 450; the third would reach 1300 and
        // opens a new row.
        if (left > 0 && (inRow ? places.size() % inRow == 0 : left + size.width() > area.width())) {
            left = 0;
            top = bottom + gapInRows;
        }
        places += Rect(QPoint(left, top), size);
        bottom = std::max(bottom, top + size.height());
        block = block.expandedTo({left + size.width(), bottom});
        left += size.width() + gapInRows;
    }
    // Besides reporting that there is no room, this keeps the bounds of the clamps below in order.
    if (block.width() > area.width() || block.height() > area.height())
        return {};
    const QPoint corner(std::clamp(at.x() - block.width() / 2, area.left, area.right - block.width()),
                        std::clamp(at.y() - block.height() / 2, area.top, area.bottom - block.height()));
    for (Rect &place : places)
        place = place.translated(corner);
    return places;
}

void InsertFiles(CDrawView &view, const QStringList &paths, QPoint at, double planScale)
{
    Transaction change(view);
    std::vector<std::unique_ptr<CDrawObj>> made;
    QStringList faults;
    CDrawObjList added;
    // The point moves on with each object that is made, while the rows are to lie around the place
    // that was asked for.
    const QPoint middle = at;
    for (const QString &path : paths) {
        if (path.isEmpty())
            continue;
        if (QFileInfo(path).isDir()) {
            faults += u"フォルダは置けません。中のファイルを選んで置いてください。 [%1]"_s.arg(
                QFileInfo(path).fileName());
            continue;
        }
        if (IsObjectFile(path)) {
            // These objects are selected with the others, but they are neither passed to Add here
            // nor arranged in rows.
            if (const Result<CDrawObjList> objects = ImportObjectFile(path, *view.GetDocument(), at, true))
                added += *objects;
            else
                faults += FaultOf(objects.error(), path);
            continue;
        }
        Result<std::unique_ptr<CDrawObj>> object = makeFromFile(view, path, at, planScale);
        if (object) {
            made.push_back(std::move(*object));
            at += QPoint(step, step);
        } else if (!object.error().is(ErrorCode::Cancelled)) {
            faults += FaultOf(object.error(), path);
        }
    }
    if (made.size() > 1)
        placeFilesInRows(made, *view.GetDocument(), middle);
    for (auto &object : made)
        added.append(view.GetDocument()->Add(std::move(object)));
    if (!added.isEmpty()) {
        view.Select(added);
        view.setFocus(); // the keys are for what has come
    }
    change.commit();
    if (!faults.isEmpty())
        view.ShowMessage(faults.join(u'\n'));
}

void InsertProducts(CDrawView &view, const std::vector<CDropInfo> &products, QPoint at)
{
    Transaction change(view);
    CDrawDoc &page = *view.GetDocument();
    std::vector<std::unique_ptr<CDrawObj>> frames;
    QStringList faults;
    for (const CDropInfo &product : products) {
        const QString path = product.GetFile();
        // A Result needs some value to start with; each branch below replaces it.
        Result<std::unique_ptr<CDrawObj>> made = ErrorCode::Cancelled;
        if (IsMetafileExt(path) || IsCadFileExt(path)) {
            made = makeDrawing(view, path, at, 0);
            if (made) {
                CImageGuideInfo info;
                info.SetFromDropItem(product);
                // The cast holds because makeDrawing creates nothing but a CMetaObj when it
                // succeeds.
                static_cast<CMetaObj &>(**made).SetProduct(info);
            }
        } else if (Result<std::unique_ptr<CImageGuideBox>> frame = MakeProductFrame(page, product, at)) {
            made = std::unique_ptr<CDrawObj>(std::move(*frame));
        } else {
            made = frame.error();
        }
        if (made)
            frames.push_back(std::move(*made));
        else if (!made.error().is(ErrorCode::Cancelled))
            faults += FaultOf(made.error(), path);
    }
    // A single product is centred at its own size. Several are arranged after they have been
    // added, because their cells depend on the captions laid out below.
    if (frames.size() == 1)
        placeOnPage(*frames.front(), page, at, true);
    CDrawObjList added;
    for (auto &frame : frames) {
        added.append(page.Add(std::move(frame)));
        static_cast<CDrawPart *>(added.last())->LayoutCaptions(true);
    }
    if (added.size() > 1)
        placeTogether(added, page, at);
    else
        keepCaptionsOnPage(added, page);
    if (!added.isEmpty())
        view.Select(added);
    change.commit();
    if (!faults.isEmpty())
        view.ShowMessage(faults.join(u'\n'));
}

CDrawObj *InsertObject(CDrawView &view, std::unique_ptr<CDrawObj> object, QPoint centre)
{
    placeOnPage(*object, *view.GetDocument(), centre);
    return view.PutIntoPage(std::move(object), centre);
}

CDrawObj *InsertPicture(CDrawView &view, const QImage &picture, QPoint centrePoint, const QString &name)
{
    auto image = std::make_unique<CDrawImage>(Rect(centrePoint, {10, 10}), view.GetDocument());
    image->InitDefaults(view.GetBoard().DefaultAttributes());
    if (const Result<> taken = image->ImportDib(picture, true); !taken) {
        view.ShowMessage(taken.error().text);
        return nullptr;
    }
    if (!name.isEmpty())
        image->SetTagText(name);
    constexpr int screen = 3780; // dots on a metre, for pictures that do not say it
    // Pixels to tenths of a millimetre: 1000 pixels at 3780 dots on a metre give 2646, which is
    // 264.6 mm. A density of 0 or less counts as not given.
    const auto units = [](int pixels, int dotsPerMetre) {
        return qRound(pixels * 10000.0 / (dotsPerMetre > 0 ? dotsPerMetre : screen));
    };
    image->SetPosition(Rect(centrePoint, QSize(units(picture.width(), picture.dotsPerMeterX()),
                                               units(picture.height(), picture.dotsPerMeterY()))));
    placeOnPage(*image, *view.GetDocument(), centrePoint);
    return view.PutIntoPage(std::move(image), centrePoint);
}

// Under the names that office programs give them here and on Windows. Texts come with a drawing of themselves; tables
// and figures with texts come as a picture, too.
Metafile DrawingOf(const QMimeData &data)
{
    // Text without a picture is refused here, so that it does not arrive as a drawing of itself.
    if (data.hasText() && !data.hasImage())
        return {};
    for (const QString &format : data.formats()) {
        if (!format.contains("emf"_L1, Qt::CaseInsensitive) && !format.contains("wmf"_L1, Qt::CaseInsensitive) &&
            !format.contains("metafile"_L1, Qt::CaseInsensitive))
            continue;
        // The name of a format does not settle what the bytes are, so both readers try them, and a
        // format that neither can read gives way to the next.
        const QByteArray bytes = data.data(format);
        if (Result<Metafile> drawing = Metafile::fromEmf(bytes))
            return *drawing;
        if (Result<Metafile> drawing = Metafile::fromWmf(bytes))
            return *drawing;
    }
    return {};
}

CDrawObj *InsertDrawing(CDrawView &view, const Metafile &drawing, QPoint centre)
{
    auto object = std::make_unique<CMetaObj>(Rect(centre, {10, 10}), view.GetDocument());
    object->InitDefaults(view.GetBoard().DefaultAttributes());
    object->PlaceDrawing(drawing, {}, false);
    object->SetLineOn(false);
    return InsertObject(view, std::move(object), centre);
}

CDrawObj *InsertText(CDrawView &view, const QString &text, QPoint at)
{
    // Exactly 3000 bytes still pass; longer text is refused as a whole, not cut.
    if (text.toUtf8().size() > maxDropText) {
        view.ShowMessage(u"文字数が制限を超えているため、挿入できません！"_s);
        return nullptr;
    }
    auto box = std::make_unique<CDrawEdit>(Rect(at, {0, 0}), view.GetDocument());
    box->InitDefaults(view.GetBoard().DefaultAttributes());
    box->SetText(text);
    // The box starts without a size, so it is laid out after the text is set and before it goes
    // into the page.
    box->Layout();
    return view.PutIntoPage(std::move(box), at);
}
