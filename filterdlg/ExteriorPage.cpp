/*
 * Lets the user pick a picture that stands in front of a photograph and keeps its place in whole
 * thousandths of the photograph. The strip holds the path, m_mirrored the switch and m_values the
 * numbers of the place; GetValues lays them together, so the path must be asked there and not in
 * m_values. boxOf turns the numbers into a box, standOf turns a box into a foot and a size within
 * the visible part, and put writes these back as numbers. The signal changed tells of new values,
 * boxChanged that the frame in the preview must follow.
 */
#include "common/DialogParts.h"
#include "common/Look.h"
#include "common/ThumbnailCtrl.h"
#include "filterdlg/OwnPages.h"
#include "filterdlg/PictureStrip.h"
#include "imaging/Picture.h"
#include "imaging/filters/Composite.h"
#include "platform/FileResults.h"

#include <QCheckBox>
#include <QListWidget>
#include <QPainter>

using namespace Qt::StringLiterals;

namespace {

const QString root = u"ext/front"_s, rooms = u"pictures"_s, fileKey = u"FrontStyleName"_s;
constexpr double fenceRatio = 5; // what is longer stands across the whole photograph: no car, sofa or shrub is

// On one line of ground; of long fences the middle.
QImage drawnOnTheGround(const QString &path, int side)
{
    const Result<QImage> whole = picture::decode(path);
    if (!whole)
        return {};
    // A picture more than twice as wide as high gives only its middle: of 1000 by 100 pixels, the
    // 200 by 100 that begin at x = 400. Shrunk whole, it would be a thin line in the square cell.
    const int part = std::min(whole->width(), whole->height() * 2);
    const QImage image = picture::resized(whole->copy((whole->width() - part) / 2, 0, part, whole->height()),
                                          picture::fitted({part, whole->height()}, side));
    QImage cell(side, side, QImage::Format_ARGB32_Premultiplied);
    cell.fill(Qt::transparent);
    // Centred across but set down on the lower edge, so that pictures of different heights share
    // one ground line. The unnamed painter ends with this statement, before the cell is returned.
    QPainter(&cell).drawImage((side - image.width()) / 2, side - image.height(), image);
    return cell;
}

// Large pictures are read once, not at each opening of the dialog.
QImage onTheGround(const QString &path, int side)
{
    static const FileResults kept(u"thumbnails"_s);
    // The side belongs to the key, so that a cell of another size is not taken for this one.
    const QString key = FileResults::KeyOf(path, "ground " + QByteArray::number(side));
    if (const Result<QImage> known = picture::decode(kept.Get(key)))
        return *known;
    const QImage cell = drawnOnTheGround(path, side);
    // A picture that cannot be read gives a null cell; it is returned but not kept, so the next
    // call tries the file again.
    if (const Result<QByteArray> bytes = picture::encode(cell, PictureKind::Png); bytes && !cell.isNull())
        kept.Put(key, *bytes);
    return cell;
}

QSize sizeOf(const QVariantMap &values)
{
    const QString file = values.value(fileKey).toString();
    // A name found in both places means the picture under root.
    const QString outside = library::find(file, root), path = outside.isEmpty() ? library::find(file, rooms) : outside;
    const Result<picture::Info> info = path.isEmpty() ? Result<picture::Info>(ErrorCode::NoSuchFile)
                                                      : picture::probe(path);
    return info && !info->pages.isEmpty() ? info->pages[0].size : QSize();
}

// In shares of the photograph.
QRectF boxOf(const QVariantMap &values, QSize picture, QSize photo)
{
    const auto share = [&](const QString &key) { return values.value(key).toDouble() / 1000; };
    // The image is made for its size alone; its pixels are never filled. The factor of 1000 is the
    // one that put and MoveBox multiply by.
    const QRectF place = placeOf({QImage(picture, QImage::Format_Alpha8), false, share(u"FrontLeft"_s),
                                  share(u"FrontBottom"_s), share(u"FrontWidth"_s)},
                                 photo);
    // The photograph must not be empty, since its sides are divisors here; both callers check that
    // first.
    return QTransform::fromScale(1.0 / photo.width(), 1.0 / photo.height()).mapRect(place);
}

// Fences and hedges run along the photograph, plants stand in it.
bool isFence(QSize picture)
{
    // With 200 pixels of height a fence begins at a width of 1000. An empty picture counts as a
    // fence too, which keeps put away from the division by its height.
    return picture.isEmpty() || picture.width() >= picture.height() * fenceRatio;
}

// The middle of its lower edge, and the width of a fence or the height of a plant, in shares of what is seen.
struct Stand
{
    QPointF foot;
    double size;
};

// The box and seen are both shares of the whole photograph. If 0.25 to 0.75 of its width is seen,
// a box centred at 0.5 gets a foot at (0.5 - 0.25) / 0.5 = 0.5.
Stand standOf(const QRectF &box, QSize picture, const QRectF &seen)
{
    return {{(box.center().x() - seen.left()) / seen.width(), (box.bottom() - seen.top()) / seen.height()},
            isFence(picture) ? box.width() / seen.width() : box.height() / seen.height()};
}

void put(QVariantMap &values, const Stand &stand, QSize picture, const PictureGround &photo)
{
    const QRectF &seen = photo.visible;
    // A plant keeps its height, so its width goes through pixels. Size 0.5 on a fully seen
    // photograph of 600 by 400 is 200 pixels high; a picture of 200 by 400 is then 100 wide, a
    // share of 0.167. With its foot in the middle, across becomes 167 and left 417.
    const double width = isFence(picture) ? stand.size * seen.width()
                                          : stand.size * seen.height() * photo.pixels.height() * picture.width() /
                                                picture.height() / photo.pixels.width();
    // At least 1, because a width of 0 stands for the usual place.
    const int across = std::max(1, qRound(width * 1000));
    const int left = qRound((seen.left() + stand.foot.x() * seen.width() - width / 2) * 1000);
    const int bottom = qRound((seen.top() + stand.foot.y() * seen.height()) * 1000);
    const bool usual = across == 1000 && left == 0 && bottom == 1000; // needs no numbers
    values[u"FrontWidth"_s] = usual ? 0 : across;
    values[u"FrontLeft"_s] = usual ? 0 : left;
    values[u"FrontBottom"_s] = usual ? 0 : bottom;
}

} // namespace

QVariantMap ForegroundValuesFor(QVariantMap values, const PictureGround &from, const PictureGround &to)
{
    const QSize picture = sizeOf(values);
    // If one of the sizes is unknown the values go back unchanged. A fence keeps its share of the
    // visible width, a plant its share of the visible height.
    if (!picture.isEmpty() && !from.pixels.isEmpty() && !to.pixels.isEmpty())
        put(values, standOf(boxOf(values, picture, from.pixels), picture, from.visible), picture, to);
    return values;
}

ExteriorPage::ExteriorPage(const FilterKind &kind, const FilterPicture &picture)
    : FilterPage(kind), m_photo{picture.pixels, picture.visible}, m_folders(new QListWidget),
      m_mirrored(new QCheckBox(u"反転(&M)"_s))
{
    m_folders->setFixedWidth(132);
    m_folders->setFrameShape(QFrame::NoFrame);
    SoftenSelection(*m_folders);
    const auto add = [this](const QString &name, const QString &folder) {
        auto *item = new QListWidgetItem(Icon(u"folder"_s), name, m_folders);
        item->setData(Qt::UserRole, folder);
    };
    add(u"前景画像"_s, root);
    for (const QString &group : library::groups(root))
        add(u"　"_s + group, root + u'/' + group);
    // The index of the row that is added next; SetValues selects it for pictures of rooms.
    m_roomsRow = m_folders->count();
    add(u"室内"_s, rooms);
    for (const QString &group : library::groups(rooms))
        add(u"　"_s + group, rooms + u'/' + group);
    PictureStrip::Options options{.cell = {82, 82}, .look = onTheGround, .caption = kind.caption};
    m_pictures = new PictureStrip(options);
    m_pictures->setFixedWidth(222);
    m_pictures->SetFolder(root);
    m_folders->setCurrentRow(0);

    InRow(this, {m_folders, m_pictures}, 0, QMargins());
    // Connected after the first row is selected, so ShowFolder does not run during construction;
    // the strip has its folder already.
    connect(m_folders, &QListWidget::currentRowChanged, this, &ExteriorPage::ShowFolder);
    connect(m_pictures, &PictureStrip::chosen, this, &ExteriorPage::PlaceNewPicture);
    connect(m_mirrored, &QCheckBox::toggled, this, &FilterPage::changed);
}

// The box is not in the page's own layout; CFilterDlg puts it in the row of the buttons.
QWidget *ExteriorPage::GetSwitch()
{
    return m_mirrored;
}

// The chosen picture stays until another one is chosen.
void ExteriorPage::ShowFolder(int row)
{
    const QString before = m_pictures->GetPath();
    m_pictures->SetFolder(m_folders->item(row)->data(Qt::UserRole).toString());
    m_pictures->SetPath(before);
}

// Fences and hedges start across all that is seen; all else is half as high at most, and half as wide. Both stand at
// the lower edge.
void ExteriorPage::PlaceNewPicture(const QString &)
{
    // The path comes from the strip through GetValues, so the argument is not needed.
    const QSize picture = sizeOf(GetValues());
    const QSizeF seen(m_photo.pixels.width() * m_photo.visible.width(),
                      m_photo.pixels.height() * m_photo.visible.height());
    // The share of the visible height that the picture fills when it is as wide as what is seen, 1
    // at most. With 600 by 400 seen, a picture of 800 by 400 gives 0.75; half of that is 150
    // pixels high and 300 wide.
    const double height = seen.isEmpty() || picture.isEmpty()
                              ? 1
                              : std::min(1.0, seen.width() / seen.height() * picture.height() / picture.width());
    put(m_values, {{0.5, 1}, isFence(picture) ? 1 : height / 2}, picture, m_photo);
    emit boxChanged();
    emit changed();
}

QVariantMap ExteriorPage::GetValues() const
{
    QVariantMap values = m_values;
    values[fileKey] = m_pictures->GetPath();
    values[u"FrontChek"_s] = int(m_mirrored->isChecked());
    return values;
}

void ExteriorPage::SetValues(const QVariantMap &values)
{
    // Without the blocker, setChecked would send changed before the path below is set.
    const QSignalBlocker quiet(m_mirrored);
    m_values = values;
    m_mirrored->setChecked(values.value(u"FrontChek"_s).toInt() == 1);
    const QString file = values.value(fileKey).toString();
    // The third part from the end names the library when the file lies in a group:
    // pictures/group/file. Backslashes are turned first so that both spellings of a path match.
    const bool ofRoom = QString(file).replace(u'\\', u'/').section(u'/', -3, -3) == rooms;
    m_folders->setCurrentRow(ofRoom ? m_roomsRow : 0);
    // Only after the row is selected: ShowFolder puts the earlier path back and would undo this
    // one.
    m_pictures->SetPath(file);
    if (file.isEmpty())
        PlaceNewPicture({});
    emit boxChanged();
    emit changed();
}

QString ExteriorPage::WhyNotReady() const
{
    return m_pictures->GetPath().isEmpty() ? u"前景画像を選択して下さい。"_s
           : !m_pictures->HasPicture()     ? u"画像が見つかりません。"_s
                                           : QString();
}

std::optional<QRectF> ExteriorPage::GetBox() const
{
    // The size follows the path in the strip, the place follows m_values. Without either size
    // there is no box to draw.
    const QSize picture = sizeOf(GetValues());
    return picture.isEmpty() || m_photo.pixels.isEmpty() ? std::nullopt
                                                         : std::optional(boxOf(m_values, picture, m_photo.pixels));
}

void ExteriorPage::MoveBox(const QRectF &box)
{
    // The height is not kept, as it follows from the width and the picture's proportions.
    // boxChanged is not sent, since the preview has moved the box itself.
    m_values[u"FrontLeft"_s] = qRound(box.left() * 1000);
    m_values[u"FrontBottom"_s] = qRound(box.bottom() * 1000);
    m_values[u"FrontWidth"_s] = std::max(1, qRound(box.width() * 1000));
    emit changed();
}
