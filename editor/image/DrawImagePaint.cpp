/*
 * Paints a picture object and what stands in for it: the base layout, a notice in the editor, or a
 * template's placeholder. Draw chooses the branch, and DrawPicture fetches pixels through
 * GetShownPixels and maps the crop onto the place on the page. On screen the pixels may arrive
 * later, and a callback then repaints the area. For output, GetOutputSize and PrepareOutput let
 * decoding happen beforehand, and GetShownPixels picks up the result.
 */
#include "editor/document/DrawDoc.h"
#include "editor/document/PicturesAhead.h"
#include "editor/document/ProfileInfo.h"
#include "editor/drawobj/OutlinePainter.h"
#include "editor/image/DrawImage.h"
#include "imaging/effects/Effect.h"
#include "platform/FontSubstitution.h"
#include "platform/Paths.h"

using namespace Qt::StringLiterals;

namespace {

constexpr int largestOutputSide = 7000; // pixels of a picture in print
constexpr QColor stillLoading(240, 240, 240), missingText(110, 110, 110), missingFrame(190, 190, 190);

// Of the whole picture, no finer than the device shows it.
QSize shownSize(const CDrawImage &picture, const CImageFile &file, double pixelsPerUnit)
{
    // Each side is limited by itself: 2000 x 1000 units at 0.5 pixels per unit want 1000 x 500,
    // and a file of 800 x 600 gives 800 x 500. DrawPicture therefore scales x and y separately.
    const QSizeF onDevice = picture.GetWholeRect().size() * pixelsPerUnit;
    return onDevice.toSize().boundedTo(file.GetInfo().size()).expandedTo({1, 1});
}

} // namespace

void CDrawImage::Draw(DrawContext &context) const
{
    if (!IsShown())
        return;
    // An object without a picture and without a path is drawn by the base alone. A picture that is
    // loaded but gone is still drawn where no aids are shown, while with aids it gives way to the
    // notice.
    if ((IsFillOn() && CanFill()) || (!IsLoaded() && GetTagText().isEmpty())) {
        CDrawLayout::Draw(context);
        if (IsTemplatePlaceholder() && context.ShowsEmptyFields())
            DrawPlaceholder(context);
    } else if (IsLoaded() && !(m_data.gone && context.ShowsAids())) {
        const OutlineLook look = GetOutlineLook();
        ObjectStyle solid = GetStyle(); // a picture casts the shadow of an area
        solid.fillOn = true;
        solid.fillKind = FillKind::Solid;
        DrawShadow(context, {solid, look.outline, look.box, look.turn, look.open, look.roundShadow});
        DrawPicture(context);
        if (IsLineOn())
            DrawOutlineStroke(context, look);
    } else if (context.ShowsAids()) {
        DrawNotice(context, m_data.gone ? u"画像が見つかりません"_s : u"画像を表示できません"_s);
    }
    DrawAnchorCross(context);
}

QImage CDrawImage::GetShownPixels(DrawContext &context, const CImageFile &file) const
{
    const PictureLook look = GetLook();
    const QSize shown = shownSize(*this, file, context.PicturePixelsPerUnit());
    if (context.OnScreen()) {
        CDrawDoc *page = GetDocument();
        // The callback holds the id and not this object, which may be deleted before the pixels
        // are ready. If the id is no longer found, the area noted at the time of the request is
        // repainted.
        return file.GetDisplay(shown, look, page, [page, id = GetId(), area = GetBoundRect()] {
            const CDrawObj *object = page->FindObject(id);
            page->InvalidateArea(object ? object->GetBoundRect() : area);
        });
    }
    if (context.purpose == DrawContext::Purpose::Thumbnail)
        return file.GetPreview(shown, look);
    const QSize size = picture::fitted(shown, largestOutputSide);
    if (const std::optional<QImage> ready = context.ahead ? context.ahead->Take(*this, size) : std::nullopt)
        return *ready;
    return file.Decode(size, look).value_or(QImage());
}

QSize CDrawImage::GetOutputSize(double pixelsPerUnit) const
{
    // Must follow the same steps as the output branch of GetShownPixels, since that asks for the
    // prepared picture by this size.
    return ShowsPicture() ? picture::fitted(shownSize(*this, m_data.file, pixelsPerUnit), largestOutputSide) : QSize();
}

std::function<QImage()> CDrawImage::PrepareOutput(QSize size) const
{
    // File, size and look are captured by value and the object itself is not, so the function can
    // run later without touching it. A failed decode gives a null image.
    return [file = m_data.file, size, look = GetLook()] { return file.Decode(size, look).value_or(QImage()); };
}

void CDrawImage::DrawPicture(DrawContext &context) const
{
    if (context.content && context.content->TakePicture(context.painter, *this))
        return;
    const QSize pixels = m_data.file.GetInfo().size();
    const Rect crop = GetCrop();
    const QRectF place = GetPositionRef().normalized().toRectF();
    const QImage image = GetShownPixels(context, m_data.file);

    QPainter &painter = context.painter;
    const PainterState state(painter);
    if (image.isNull()) {
        // A null image means failure or unknown size, which earns a notice, or pixels still on
        // their way, which show as flat grey. Off screen nothing is painted.
        if (context.OnScreen() && (pixels.isEmpty() || HasFailed()))
            DrawNotice(context, u"画像を表示できません"_s);
        else if (context.OnScreen())
            painter.fillPath(GetOutline(), stillLoading);
        return;
    }
    // Comes after the branch for null images, because DrawNotice adds the object's transform
    // itself and would otherwise apply it on top of this one.
    PlacePicture(painter);
    constexpr int nearestPixel = 5;
    painter.setRenderHint(QPainter::SmoothPixmapTransform,
                          context.fullQuality && Options().interpolation != nearestPixel);
    // The crop counts pixels of the file, but the image may be smaller. With a file 4000 wide and
    // an image 1000 wide, x is 0.25 and a crop starting at 400 starts at 100 in the image.
    const double x = double(image.width()) / pixels.width(), y = double(image.height()) / pixels.height();
    painter.drawImage(place, image, QRectF(crop.left * x, crop.top * y, crop.width() * x, crop.height() * y));
}

void CDrawImage::PlacePicture(QPainter &painter) const
{
    // Multiplied, so that an opacity already set on the painter stays in force: 0.5 on 0.5 gives
    // 0.25.
    painter.setOpacity(painter.opacity() * OpacityOf(GetTransparency()));
    painter.setTransform(TransformOfPicture(*this), true);
}

// Why there is no picture, and where its file is expected. Only the editor shows it.
void CDrawImage::DrawNotice(DrawContext &context, const QString &text) const
{
    QPainter &painter = context.painter;
    const PainterState state(painter);
    painter.setTransform(GetTransform(), true);
    const QRectF place = GetPositionRef().normalized().toRectF();
    painter.fillRect(place, stillLoading);
    // A pen of width 0 is cosmetic in Qt and stays one pixel wide at every zoom.
    painter.setPen(QPen(missingFrame, 0, Qt::DashLine));
    painter.setBrush(Qt::NoBrush);
    painter.drawRect(place);
    QFont font(installedFace(u"ＭＳ Ｐゴシック"_s));
    const double side = std::min(place.width(), place.height() * 2);
    // The text grows with the place within limits: 800 x 300 units give a side of 600 and a pixel
    // size of 37, and small places still get 12.
    font.setPixelSize(std::clamp(int(side / 16), 12, 60));
    painter.setFont(font);
    painter.setPen(missingText);
    const double margin = font.pixelSize() / 2.0;
    painter.drawText(place.adjusted(margin, margin, -margin, -margin), Qt::AlignCenter | Qt::TextWrapAnywhere,
                     text + u'\n' + ResolvePath(GetTagText()));
}

void CDrawImage::DrawPlaceholder(DrawContext &context) const
{
    CDrawLayout::DrawPlaceholder(context);
    if (!HasEffects())
        return;
    QStringList names;
    for (const auto &effect : GetEffectList())
        names.append(effect->GetName());
    const PainterState state(context.painter);
    context.painter.setTransform(GetTransform(), true);
    QFont font(installedFace(u"ＭＳ ゴシック"_s));
    font.setPixelSize(60);
    context.painter.setFont(font);
    context.painter.setPen(missingText);
    context.painter.drawText(GetPositionRef().normalized().toRectF(), Qt::AlignHCenter | Qt::AlignBottom,
                             names.join(u'\n'));
}

void CDrawImage::DrawAnchorCross(DrawContext &context) const
{
    if (!IsScaleImage() || !context.ShowsAids() || !Options().alignPoints)
        return;
    constexpr int arm = 50;
    const QPoint at = GetAnchorPoint();
    const PainterState state(context.painter);
    context.painter.setPen(QPen(Qt::red, 0));
    context.painter.drawLine(at - QPoint(arm, 0), at + QPoint(arm, 0));
    context.painter.drawLine(at - QPoint(0, arm), at + QPoint(0, arm));
}

Rect CDrawImage::GetBoundRect(const EditHost *view) const
{
    const Rect bounds = CDrawLayout::GetBoundRect(view);
    if (!IsScaleImage())
        return bounds;
    // One unit more than the arm of the cross in DrawAnchorCross, so that repainting this
    // rectangle also wipes the ends of its lines. Both numbers have to change together.
    constexpr int cross = 51;
    const QPoint at = GetAnchorPoint();
    return bounds | Rect(at.x() - cross, at.y() - cross, at.x() + cross, at.y() + cross);
}

void CDrawImage::DrawNamed(DrawContext &context, const QString &kind) const
{
    CDrawLayout::Draw(context);
    const QString file = GetFileName(GetTagText());
    DrawNamedFrame(context, file.isEmpty() ? kind : file);
}
