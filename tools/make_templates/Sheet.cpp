/*
 * Turns placements in millimetres into objects on a board's page, whose coordinates are tenths of
 * a millimetre. The Sheet methods build an object, set it up, hand it over to the page and, apart
 * from Switch, return a reference to what the page now owns. Product frames and switches take
 * their data from the sample products, looked up by number and passed on as drop records. A
 * picture or product that cannot be had ends the program, so no half-filled template comes out.
 * NewBoard makes the board with its first page, from which AddPage takes the paper for further
 * ones.
 */
#include "Sheet.h"

#include "editor/document/ProfileInfo.h"
#include "editor/frames/EquipMarks.h"
#include "editor/frames/ProductFrames.h"
#include "editor/show/HyperLinkBtnObj.h"
#include "platform/Each.h"

#include <QTemporaryDir>

using namespace Qt::StringLiterals;

namespace {

constexpr double lineUnit = 0.3514; // mm in a point

QPoint units(QPointF mm)
{
    return (mm * 10).toPoint();
}
Rect units(const QRectF &mm)
{
    return Rect(units(mm.topLeft()), (mm.size() * 10).toSize());
}

// Finds the product whose second entry equals the number and writes its drop record; record stays
// untouched until there is a match. The samples are read once in a run, and a failed reading
// leaves an empty list, so that any number then ends in qFatal.
QString photograph(const QString &number, QString &record)
{
    static const std::vector<SampleProduct> products = ReadSampleProducts().value_or({});
    for (const SampleProduct &product : products) {
        if (product.contents[1].Contents != number)
            continue;
        CDropInfo drop;
        drop.AddItem(u"No"_s, u"1"_s);
        drop.AddItem(u"ファイル名"_s, product.file);
        for (const InfoContent &content : product.contents)
            drop.AddItem(content.InfoName, content.Contents);
        drop.AddItem(u"リンクフラグ"_s, u"FALSE"_s); // the template holds its pictures
        record = drop.GetText();
        return product.file;
    }
    qFatal("no product %s", qPrintable(number));
}

} // namespace

CDrawEdit &Sheet::Text(const QRectF &place, const QString &text, const Type &type)
{
    constexpr double inset = 0.7; // of texts in their boxes: they shall stand at the edges of pictures and lines
    // A place of 50 by 10 becomes a box of 51.4 by 11.4.
    const QRectF box = place.adjusted(-inset, -inset, inset, inset);
    auto edit = std::make_unique<CDrawEdit>(units(box), &m_page);
    edit->InitDefaults(m_page.GetBoard()->DefaultAttributes());
    edit->SetLineOn(false);
    edit->SetFillOn(false);
    edit->SetMargins({});
    edit->SetFitMode(TextFit::None);
    edit->SetWrapped(true);
    TEXTSTYLEINFO style;
    style.font.face = u"ＭＳ Ｐゴシック"_s;
    style.font.SetBold(type.bold);
    style.font.SetPointSize(type.points);
    style.pointSize = type.points;
    style.color = toColorRef(type.color);
    style.hAlign = qint32(type.align);
    // Wider spacing for texts that are likely to run over several lines: those with a line break
    // or a place taller than 15 mm.
    if (text.contains(u'\n') || place.height() > 15)
        style.lineSpacing = 140;
    edit->SetTextStyle(style);
    edit->SetHorizontalAlignment(type.align);
    edit->SetTextAndStyle(text, style);
    edit->SetPosition(units(box));
    // The page takes ownership and edit is empty from here on, so further work goes through the
    // reference.
    auto &added = static_cast<CDrawEdit &>(*m_page.Add(std::move(edit)));
    if (text.contains(u'{'))
        added.FollowPlan(text);
    return added;
}

CDrawRect &Sheet::Area(const QRectF &box, const QColor &fill)
{
    auto area = std::make_unique<CDrawRect>(units(box), &m_page, ObjectKind::Rectangle);
    area->SetFillOn(true);
    area->SetFillColor(fill);
    area->SetLineOn(false);
    return static_cast<CDrawRect &>(*m_page.Add(std::move(area)));
}

// The width comes in millimetres and is set in points: 0.7 / 0.3514 is about 2.
CDrawRect &Sheet::Line(QPointF from, QPointF to, const QColor &color, double width)
{
    const QPoint a = units(from), b = units(to);
    auto line = std::make_unique<CDrawRect>(Rect(a.x(), a.y(), b.x(), b.y()), &m_page, ObjectKind::Line);
    line->SetLineColor(color);
    line->SetLineWidth(width / lineUnit);
    return static_cast<CDrawRect &>(*m_page.Add(std::move(line)));
}

CDrawImage &Sheet::Picture(const QRectF &box, const QString &file, double middle)
{
    CDrawImage &picture = Whole(box, file);
    const QSize whole = picture.GetCrop().size();
    // Always cropped, if only by a pixel: what a user puts in its place fills that, too.
    const QSize size = box.size().scaled(whole - QSize(1, 1), Qt::KeepAspectRatio).toSize();
    const int top = std::clamp(int(whole.height() * middle) - size.height() / 2, 0, whole.height() - size.height());
    picture.SetCrop(Rect(QPoint((whole.width() - size.width()) / 2, top), size));
    return picture;
}

CDrawImage &Sheet::Picture(const QRectF &box, const QImage &drawing)
{
    // Whole takes a path, so the drawing passes through a file. The folder is deleted on return,
    // so the object must hold the picture itself by then.
    QTemporaryDir folder;
    const QString file = folder.filePath(u"drawing.png"_s);
    drawing.save(file);
    return Whole(box, file);
}

CDrawImage &Sheet::Whole(const QRectF &box, const QString &file)
{
    auto object = std::make_unique<CDrawImage>(units(box), &m_page);
    object->InitDefaults(m_page.GetBoard()->DefaultAttributes());
    if (const Result<> placed = object->PlacePictureFile(file, units(box.topLeft()), false); !placed)
        qFatal("%s", qPrintable(placed.error().text));
    object->SetTagText(QFileInfo(file).fileName()); // its folder says nothing elsewhere
    object->SetLineOn(false);
    // Placing was given only the corner; this sets the size too.
    object->SetPosition(units(box));
    object->UpdateAspectRatio(-1);
    return static_cast<CDrawImage &>(*m_page.Add(std::move(object)));
}

CImageGuideBox &Sheet::Frame(const QString &number, QPointF corner, double side, FrameKind kind,
                             const std::function<void(CImageGuideBox &)> &prepare)
{
    QString record;
    photograph(number, record);
    const QRectF box(corner, QSizeF(side, side));
    auto frame = MakeProductFrame(m_page, CDropInfo(record), units(box.center()), kind);
    if (!frame)
        qFatal("%s", qPrintable(frame.error().text));
    (*frame)->SetPosition(units(box));
    (*frame)->SetAlbumItemText({}); // its place on this machine says nothing elsewhere
    // Runs before the page takes the frame, and before Frame returns, so callers may pass a lambda
    // that refers to their own variables.
    prepare(**frame);
    return *AddProductFrame(m_page, std::move(*frame));
}

CImageGuideBox &Sheet::Product(const QString &number, QPointF corner, double side)
{
    return Frame(number, corner, side, FrameKind::Plain, [](CImageGuideBox &) {});
}

// Marks count from 1 here and from 0 in GetMarkIndex. The place must have at least one point: the
// first becomes the anchor, and the others are added as further marks, so three points give an
// anchor and two marks. The frame is tied to the plan by the plan's serial number.
CImageGuideBox &Sheet::Product(const QString &number, QPointF corner, double side, int mark, const Place &place,
                               const CDrawImage &plan)
{
    constexpr int numbers = 5; // the category of white numbers on a disc
    CImageGuideBox &frame = Frame(number, corner, side, FrameKind::Equipment, [&](CImageGuideBox &made) {
        CEquipInfo info = made.GetEquipInfo();
        info.markNumber = EquipMark::GetMarkIndex(numbers, mark - 1);
        info.markColour = toColorRef(Ink::mark);
        info.colourLinks = quint8(m_page.GetBoard()->DefaultAttributes().sameColorFlags);
        info.markWidth = info.markHeight = 66;
        info.roomName = place.room;
        made.SetEquipInfo(info);
        made.SetLinkId(plan.GetSerialId());
    });
    frame.SetAnchor(units(place.marks.first()));
    auto more = Each<QList<QPoint>>(place.marks.mid(1), [](const QPointF &at) { return units(at); });
    if (!more.isEmpty())
        frame.AddMarks(more);
    frame.UpdateEquipTexts();
    frame.SetPlacedAutomatically(); // further products may get room among them
    return frame;
}

void Sheet::Switch(const QString &number, const QRectF &box)
{
    QString record;
    photograph(number, record);
    auto button = std::make_unique<CHyperLinkImgBtn>(units(box), &m_page);
    button->InitDefaults(m_page.GetBoard()->DefaultAttributes());
    button->SetShape(ButtonShape::Rectangle);
    button->SetBevel(0);
    button->SetFillColor(Ink::paper);
    // The call does the filling, not just a test: the button takes the product as if it had been
    // dropped on it.
    if (!button->AcceptDrop(CDropInfo(record), nullptr))
        qFatal("no button of %s", qPrintable(number));
    button->SetSwitch(true);
    button->SetAlbumItemText(number);
    m_page.Add(std::move(button));
}

std::unique_ptr<CMultiDoc> NewBoard(const QString &name, QSize paper)
{
    auto board = std::make_unique<CMultiDoc>();
    BACKINFO info;
    info.paper = paper;
    // True for paper wider than high; square paper counts as upright.
    info.orientation = paper.width() > paper.height();
    if (paper == QSize(210, 297)) {
        info.paperKind = 9;
        info.paperName = u"A4"_s;
    }
    info.grid.shown = false;
    board->DefaultAttributes().grid.shown = false;
    board->DefaultAttributes().centreLines = false;
    board->DefaultAttributes().taxRate = 10;
    board->OnNewDocument(info);
    // The first page is there only after OnNewDocument.
    board->GetFirstShownPage()->SetName(name);
    return board;
}

// The board must already have a shown page. Its settings are copied rather than referred to, so
// they hold while the board's pages change.
CDrawDoc &AddPage(CMultiDoc &board, const QString &name)
{
    const BACKINFO info = board.GetFirstShownPage()->GetBackInfo();
    return *board.AddPage(name, &info);
}
