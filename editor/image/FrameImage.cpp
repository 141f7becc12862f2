/*
 * Puts a frame around a picture: the object's own image is the frame, and m_inner is the object
 * that shows in its window. SetPosition leads to FitInnerImage, which remakes the scaled frame for
 * a new size and places the inner object in the window. Changes to the picture itself give it the
 * whole place for a moment and then fit the frame around the result. Place, turn and shadow belong
 * to the frame. PutIntoFrame adds, exchanges or removes a frame.
 */
#include "editor/image/FrameImage.h"

#include "editor/document/DrawDoc.h"
#include "editor/drawobj/ConvertObject.h"
#include "editor/drawobj/DrawContext.h"
#include "editor/drawobj/PropInfo.h"
#include "editor/drawobj/Transaction.h"

using namespace Qt::StringLiterals;

namespace {

const ArchiveClass<CFrameImage> registration("CFrameImage");

void copyPlaceAndShadow(const PROPINFO &from, PROPINFO &to)
{
    const auto copy = [&](auto... fields) { ((to.*fields = from.*fields), ...); };
    copy(&PROPINFO::left, &PROPINFO::top, &PROPINFO::width, &PROPINFO::height);
    copy(&PROPINFO::angle, &PROPINFO::slantX, &PROPINFO::slantY, &PROPINFO::locked);
    copy(&PROPINFO::shadowStyle, &PROPINFO::shadowColor, &PROPINFO::shadowTransparency, &PROPINFO::shadowBlur);
    copy(&PROPINFO::shadowOffsetX, &PROPINFO::shadowOffsetY, &PROPINFO::shadowAngle, &PROPINFO::shadowHeight);
}

// How an object lies on its page, whatever it shows there.
void passOn(const CDrawImage &from, CDrawImage &to)
{
    // Kept aside, as the copy below may overwrite them: the target keeps its own file, scale and
    // style, with the shadow alone taken over. The CDrawObj version is called by name to leave out
    // what the image classes add.
    const QString file = to.GetTagText();
    const double scale = to.GetScaleDenominator();
    ObjectStyle style = to.GetStyle();
    style.shadow = from.GetStyle().shadow;
    from.CDrawObj::CopyAttributesTo(to);
    to.SetTagText(file);
    to.SetStyle(style);
    to.CDrawObj::SetScaleDenominator(scale);
}

CDrawImage *standIn(CDrawImage &former, std::unique_ptr<CDrawImage> image, const PictureSpots &before)
{
    CDrawImage *added = image.get();
    ReplaceObject(former, std::move(image), nullptr);
    added->Layout();
    added->SetDocModified();
    added->KeepSpots(before);
    return added;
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

bool CFrameImage::FixUpAfterLoad()
{
    if (m_inner) {
        // The window is put back, as fixing up the inner object by itself may move it.
        const Rect window = m_inner->GetPositionRef();
        m_inner->FixUpAfterLoad();
        m_inner->SetPosition(window);
    }
    return CDrawImage::FixUpAfterLoad();
}

void CFrameImage::CopyAttributesTo(CDrawObj &target) const
{
    CDrawImage::CopyAttributesTo(target);
    auto *frame = dynamic_cast<CFrameImage *>(&target);
    if (!frame)
        return;
    frame->m_frame = m_frame;
    frame->m_sides = m_sides;
    // Who works on the picture keeps it while changes are tried out and taken back.
    const bool alike = m_inner && frame->m_inner && qstrcmp(m_inner->ClassName(), frame->m_inner->ClassName()) == 0;
    if (!alike) {
        frame->m_inner = m_inner ? m_inner->Snapshot() : nullptr;
        return;
    }
    m_inner->CopyAttributesTo(*frame->m_inner);
    frame->m_inner->SetPosition(m_inner->GetPositionRef());
}

void CFrameImage::SetDocument(CDrawDoc *document)
{
    CDrawImage::SetDocument(document);
    if (m_inner)
        m_inner->SetDocument(document);
}

QString CFrameImage::GetInfoText() const
{
    return m_inner ? m_inner->GetInfoText() : CDrawImage::GetInfoText();
}

void CFrameImage::GetPropData(PROPINFO &info) const
{
    CDrawImage::GetPropData(info);
    if (!m_inner)
        return;
    // The inner object writes over info, so the frame's values are kept to put back its place,
    // shadow and kind.
    const PROPINFO frame = info;
    m_inner->GetPropData(info);
    copyPlaceAndShadow(frame, info);
    info.kind = frame.kind;
}

void CFrameImage::SetPropData(const PROPINFO &info)
{
    if (!m_inner)
        return CDrawImage::SetPropData(info);
    // Splits the values: frame gets place and shadow with the rest at their defaults, picture gets
    // the reverse. The picture's shadow is turned off, since the frame casts it.
    PROPINFO frame, picture = info;
    copyPlaceAndShadow(info, frame);
    copyPlaceAndShadow({}, picture);
    picture.shadowStyle = ShadowKind::None;
    CDrawImage::SetPropData(frame);
    m_inner->SetPropData(picture);
    FitInnerImage();
}

// ---- The frame

Result<> CFrameImage::SetFrame(const QString &path)
{
    // Decoded and checked before loading, so that an unsuitable file leaves the present frame
    // untouched.
    const Result<QImage> drawing = picture::decode(ResolvePath(path));
    if (!drawing)
        return drawing.error();
    if (pictureFrame(*drawing, drawing->size()).isNull())
        return Error(ErrorCode::NotSupported, u"額縁にできるのは、中央が黒か透明の画像です。[%1]"_s.arg(path));
    const Rect place = GetPositionRef();
    if (const Result<> loaded = LoadPictureFile(path, false); !loaded)
        return loaded;
    SetCrop({});
    // Forgets the size for which m_frame was made; otherwise FitInnerImage, called by SetPosition,
    // would keep the old frame at an unchanged size.
    m_sides = {};
    SetPosition(place); // whatever the proportions of the frame
    return {};
}

PictureFrame CFrameImage::MakeFrame() const
{
    return pictureFrame(GetImageFile().Decode().value_or(QImage()), GetPositionRef().normalized().size());
}

// The picture lies in the window and turns with the frame.
void CFrameImage::DrawPicture(DrawContext &context) const
{
    // Without a ready frame, one is made for this drawing and not kept. The picture is drawn first
    // and the frame over it, so that it shows through the window.
    const PictureFrame frame = m_inner && m_frame.isNull() ? MakeFrame() : m_frame;
    if (!m_inner || frame.isNull())
        return CDrawImage::DrawPicture(context);
    QPainter &painter = context.painter;
    const PainterState state(painter);
    PlacePicture(painter);
    m_inner->Draw(context);
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    painter.drawImage(GetPositionRef().normalized().toRectF(), frame.image);
}

// ---- The picture in it

CDrawImage *CFrameImage::GetPictureObject()
{
    // Gives back this object when there is no inner one or it is no image. Other methods compare
    // the result with this to choose between the plain and the framed way.
    auto *image = dynamic_cast<CDrawImage *>(m_inner.get());
    return image ? image : this;
}

void CFrameImage::SetInnerImage(std::unique_ptr<CDrawObj> image)
{
    m_inner = std::move(image);
    FitInnerImage();
}

std::unique_ptr<CDrawObj> CFrameImage::ReleaseInner()
{
    // Gives the inner object the whole place, as it will stand without a frame; m_inner is null
    // afterwards.
    if (m_inner)
        m_inner->SetPosition(GetPositionRef());
    return std::move(m_inner);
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
    const Rect place = GetPositionRef().normalized();
    // The frame is scaled anew for a new size; a mere move keeps m_frame and shifts the inner
    // object.
    if (m_sides != place.size()) {
        m_frame = MakeFrame();
        m_sides = place.size();
    }
    m_inner->SetPosition(m_frame.isNull() ? place : Rect::fromRectF(m_frame.pictureIn(place.toRectF())));
}

std::optional<QPoint> CFrameImage::GetPixelAt(QPoint at) const
{
    const CDrawImage *picture = GetPictureObject();
    if (picture == this)
        return CDrawImage::GetPixelAt(at);
    // The frame's turn and mirroring are undone before the inner picture is asked. Mirrored about
    // a centre at 300, a spot at 150 becomes 2 * 300 - 150 = 450.
    QPointF spot = GetTransform().inverted().map(QPointF(at));
    const QPointF across = GetPositionRef().normalized().toRectF().center() * 2 - spot;
    if (GetMirrors() & Mirror::Horizontal)
        spot.setX(across.x());
    if (GetMirrors() & Mirror::Vertical)
        spot.setY(across.y());
    return picture->GetPixelAt(spot.toPoint());
}

// Changes the picture as if it stood alone, and puts the frame around what came of it.
template <class Change>
auto CFrameImage::ChangeUnframed(const Change &change)
{
    CDrawImage &picture = *GetPictureObject();
    // The picture has the whole place during the change. The guard runs once the result is made:
    // it takes the place the picture has come to as the frame's own, and SetPosition fits the
    // picture into the window again.
    picture.SetPosition(GetPositionRef());
    const auto refit = qScopeGuard([&] { SetPosition(picture.GetPositionRef()); });
    return change(picture);
}

// Products that lie on the frame keep their spots on the picture.
template <class Exchange>
auto CFrameImage::ExchangeUnframed(const Exchange &exchange)
{
    const PictureSpots framed = GetSpots();
    PictureSpots alone;
    Invalidate();
    const auto done = ChangeUnframed([&](CDrawImage &picture) {
        picture.SetSerialId(GetSerialId()); // it is their plan
        KeepSpots(framed);
        const auto result = exchange(picture);
        // Read while the picture still has the whole place. The guard in ChangeUnframed fits it
        // into the window on return, and KeepSpots then moves the products there from these spots.
        alone = picture.GetSpots();
        return result;
    });
    KeepSpots(alone);
    Invalidate();
    return done;
}

Result<> CFrameImage::ReplacePicture(const QString &path)
{
    if (GetPictureObject() == this)
        return CDrawImage::ReplacePicture(path);
    return ExchangeUnframed([&](CDrawImage &picture) { return picture.ReplacePicture(path); });
}

bool CFrameImage::CheckLinkUpdate()
{
    if (GetPictureObject() == this)
        return CDrawImage::CheckLinkUpdate();
    // Without a newer file it ends here, before the picture and the spots are moved about.
    return GetPictureObject()->HasNewerFile() &&
           ExchangeUnframed([](CDrawImage &picture) { return picture.ReloadPicture(); });
}

bool CFrameImage::EmbedFile()
{
    return GetPictureObject() == this ? CDrawImage::EmbedFile() : GetPictureObject()->EmbedFile();
}

void CFrameImage::ResetToDefaults()
{
    if (GetPictureObject() == this)
        return CDrawImage::ResetToDefaults();
    SetAngle(0);
    SetSlantX(0);
    SetSlantY(0);
    // The place the picture takes by its reset becomes the frame's. Its shadow is turned off
    // again, as that belongs to the frame.
    ChangeUnframed([](CDrawImage &picture) {
        picture.ResetToDefaults();
        picture.SetShadowStyle(ShadowKind::None);
    });
}

bool CFrameImage::AcceptDrop(const CDropInfo &drop, EditHost *view)
{
    if (GetPictureObject() == this)
        return CDrawImage::AcceptDrop(drop, view);
    Transaction change(view);
    const bool taken = ExchangeUnframed([&](CDrawImage &picture) { return picture.AcceptDrop(drop, view); });
    Invalidate(view);
    taken ? change.commit() : change.forget();
    return taken;
}

void CFrameImage::BeginTrack(int handle)
{
    CDrawImage::BeginTrack(handle);
    // Begun at the whole place, as TrackCropHandle works on the picture at that size, too.
    if (GetPictureObject() != this)
        ChangeUnframed([handle](CDrawImage &picture) { picture.BeginTrack(handle); });
}

void CFrameImage::TrackCropHandle(int handle, QPoint to, EditHost *view)
{
    if (GetPictureObject() == this)
        return CDrawImage::TrackCropHandle(handle, to, view);
    if (!IsUnrotated())
        return;
    Invalidate(view);
    ChangeUnframed([&](CDrawImage &picture) { picture.CropByHandle(handle, to, GetMirrors()); });
    Invalidate(view);
}

void CFrameImage::TrackFinished(int handle)
{
    CDrawImage::TrackFinished(handle);
    if (GetPictureObject() != this)
        GetPictureObject()->TrackFinished(handle);
}

Result<> CFrameImage::CopyFileToFolder(const QString &folder)
{
    return m_inner ? m_inner->CopyFileToFolder(folder) : CDrawImage::CopyFileToFolder(folder);
}

QString CFrameImage::GetWorkingFilePath() const
{
    return m_inner ? m_inner->GetWorkingFilePath() : CDrawImage::GetWorkingFilePath();
}

Result<CDrawImage *> PutIntoFrame(CDrawImage &picture, const QString &frame)
{
    const PictureSpots before = picture.GetSpots();
    // Already framed: a new frame goes around the same inner picture and the object stays, while
    // an empty name takes the picture out to replace the framed object.
    if (auto *framed = dynamic_cast<CFrameImage *>(&picture); framed && framed->GetPictureObject() != framed) {
        if (!frame.isEmpty()) {
            const Result<> changed = framed->SetFrame(frame);
            if (!changed)
                return changed.error();
            framed->KeepSpots(before);
            return framed;
        }
        // The cast holds because GetPictureObject gave something other than the frame, so the
        // inner object is a CDrawImage.
        std::unique_ptr<CDrawImage> inner(static_cast<CDrawImage *>(framed->ReleaseInner().release()));
        passOn(*framed, *inner);
        return standIn(*framed, std::move(inner), before);
    }
    if (frame.isEmpty())
        return &picture;
    auto framed = std::make_unique<CFrameImage>(picture.GetPositionRef(), picture.GetDocument());
    // A failure returns before anything on the page has been touched.
    if (const Result<> set = framed->SetFrame(frame); !set)
        return set.error();
    framed->SetLineOn(false);
    passOn(picture, *framed);
    // A copy goes into the frame, as the original stays on the page until standIn exchanges it.
    // The copy then takes the lie and shadow of a fresh image, for the frame has taken over those
    // of the original.
    framed->SetInnerImage(picture.Snapshot());
    passOn(CDrawImage(), *framed->GetPictureObject());
    return standIn(picture, std::move(framed), before);
}
