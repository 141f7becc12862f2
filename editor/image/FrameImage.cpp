#include "editor/image/FrameImage.h"

#include "editor/drawobj/DrawContext.h"
#include "editor/drawobj/PropInfo.h"

using namespace Qt::StringLiterals;

namespace {

const ArchiveClass<CFrameImage> registration("CFrameImage");

// The window of a frame's picture: what is black around its middle. Empty: there is none.
QRectF windowOf(const QImage &picture)
{
    const int x = picture.width() / 2, y = picture.height() / 2;
    const auto isBlack = [&](int column, int row) {
        return picture.valid(column, row) && (picture.pixel(column, row) & RGB_MASK) == 0;
    };
    if (!isBlack(x, y))
        return {};
    int left = x, right = x, top = y, bottom = y;
    while (isBlack(left - 1, y))
        --left;
    while (isBlack(right + 1, y))
        ++right;
    while (isBlack(x, top - 1))
        --top;
    while (isBlack(x, bottom + 1))
        ++bottom;
    const double width = picture.width(), height = picture.height();
    return {left / width, top / height, (right + 1 - left) / width, (bottom + 1 - top) / height};
}

void copyPlaceAndShadow(const PROPINFO &from, PROPINFO &to)
{
    const auto copy = [&](auto... fields) { ((to.*fields = from.*fields), ...); };
    copy(&PROPINFO::left, &PROPINFO::top, &PROPINFO::width, &PROPINFO::height);
    copy(&PROPINFO::angle, &PROPINFO::slantX, &PROPINFO::slantY, &PROPINFO::locked);
    copy(&PROPINFO::shadowStyle, &PROPINFO::shadowColor, &PROPINFO::shadowTransparency, &PROPINFO::shadowBlur);
    copy(&PROPINFO::shadowOffsetX, &PROPINFO::shadowOffsetY, &PROPINFO::shadowAngle, &PROPINFO::shadowHeight);
}

} // namespace

void CFrameImage::Serialize(CArchive &ar)
{
    CDrawImage::Serialize(ar);
    if (ar.IsStoring())
        ar.WriteObject(m_inner.get());
    else
        m_inner = ar.ReadObjectAs<CDrawObj>();
}

void CFrameImage::ConvertOldUnits(double dpi)
{
    CDrawImage::ConvertOldUnits(dpi);
    if (m_inner)
        m_inner->ConvertOldUnits(dpi);
}

bool CFrameImage::CopyAttributesTo(CDrawObj &target, AttachedObjects *attached) const
{
    if (!CDrawImage::CopyAttributesTo(target, attached))
        return false;
    if (auto *frame = dynamic_cast<CFrameImage *>(&target))
        frame->m_inner = m_inner ? m_inner->Snapshot() : nullptr;
    return true;
}

void CFrameImage::SetDocument(CDrawDoc *document)
{
    CDrawImage::SetDocument(document);
    if (m_inner)
        m_inner->SetDocument(document);
}

// The picture lies in the window and turns with the frame.
void CFrameImage::Draw(DrawContext &context) const
{
    if (!IsShown())
        return;
    CDrawImage::Draw(context);
    if (!m_inner)
        return;
    const PainterState state(context.painter);
    context.painter.setTransform(GetTransform(), true);
    m_inner->Draw(context);
}

void CFrameImage::GetPropData(PROPINFO &info) const
{
    CDrawImage::GetPropData(info);
    if (!m_inner)
        return;
    const PROPINFO frame = info;
    m_inner->GetPropData(info);
    copyPlaceAndShadow(frame, info);
    info.kind = frame.kind;
}

void CFrameImage::SetPropData(const PROPINFO &info)
{
    if (!m_inner)
        return CDrawImage::SetPropData(info);
    PROPINFO frame, picture = info;
    copyPlaceAndShadow(info, frame);
    copyPlaceAndShadow({}, picture);
    picture.shadowStyle = ShadowKind::None;
    CDrawImage::SetPropData(frame);
    m_inner->SetPropData(picture);
    FitInnerImage();
}

const CDrawImage *CFrameImage::GetPictureObject() const
{
    const auto *image = dynamic_cast<const CDrawImage *>(m_inner.get());
    return image ? image : this;
}

void CFrameImage::SetInnerImage(std::unique_ptr<CDrawObj> image)
{
    m_inner = std::move(image);
    FitInnerImage();
}

void CFrameImage::SetPosition(const Rect &position)
{
    CDrawImage::SetPosition(position);
    FitInnerImage();
}

void CFrameImage::FitInnerImage()
{
    if (!m_inner || !IsLoaded())
        return;
    if (!m_window)
        m_window = windowOf(GetImageFile().Decode().value_or(QImage()));
    const Rect place = GetPositionRef().normalized();
    const QPoint corner(int(place.width() * m_window->left()), int(place.height() * m_window->top()));
    const QSize size(int(place.width() * m_window->width()), int(place.height() * m_window->height()));
    m_inner->SetPosition(Rect(place.topLeft() + corner, size));
}
