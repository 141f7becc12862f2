/*
 * Brings pictures into a CDrawImage and writes them out again: load, replace, paste, drop, relink,
 * embed, shrink, export and copy to a folder. A new file is opened into a separate CImageFile
 * first, and only when that succeeded does TakePicture or EmbedFile put it into m_data, where
 * file, link state and file status must change together. PictureKeepsPlace guards such an exchange
 * and has to exist before the file is swapped. Shrinking works the same way: Reduced builds a
 * complete changed copy of m_data, and TakeReduced swaps it in. Undo steps are taken only by
 * EditContent and AcceptDrop.
 */
#include "editor/document/ProfileInfo.h"
#include "editor/drawobj/EditHost.h"
#include "editor/drawobj/StoredValues.h"
#include "editor/drawobj/Transaction.h"
#include "editor/image/DrawImage.h"
#include "imaging/KvcFile.h"
#include "imaging/Picture.h"
#include "imaging/effects/Effects.h"
#include "platform/DropInfo.h"
#include "platform/Paths.h"
#include "platform/UnitMap.h"
#include "platform/WriteFile.h"

#include <QDir>

using namespace Qt::StringLiterals;

// Where a picture comes from and where it goes. Whatever fails leaves the old picture.

namespace {

// Opens a file without touching the object, so a caller can return the error while the old picture
// is still in place. A linked file is opened where it lies; otherwise its contents are copied in.
// Metafiles and CAD files are turned away by extension before anything is read.
Result<CImageFile> openedFile(const QString &path, bool linked)
{
    if (IsMetafileExt(path) || IsCadFileExt(path))
        return Error(ErrorCode::NotSupported, u"メタファイルとの差し替えはできません"_s);
    CImageFile file;
    const Result<> opened = linked ? file.Open(path) : file.SetFromFileCopy(path);
    if (!opened)
        return Error(opened.error().code, u"画像ファイルの読み込みに失敗しました[%1]"_s.arg(path));
    return file;
}

// A plan keeps the point by which it is placed.
Result<QByteArray> EncodePlan(const QImage &image, double perMetre, QPoint anchor)
{
    // One page is all that goes into the new container: pixels, resolution and anchor. Layouts
    // that the former container held are not carried over, which is why Reduced refuses plans that
    // have them.
    picture::PageInfo info;
    info.size = image.size();
    info.perMetre = perMetre;
    info.anchor = anchor;
    KvcWriter writer;
    const Result<int> page = writer.addPage(info, image);
    return page ? writer.bytes() : page.error();
}

} // namespace

QStringList CDrawImage::GetFileFilters() const
{
    return {u"画像ファイル (%1)"_s.arg(ImageFilePatterns()), u"すべてのファイル (*)"_s};
}

QString CDrawImage::GetWorkingFilePath() const
{
    // The file's own path comes first; the resolved tag text only serves when that one is empty.
    const QString path = m_data.file.GetFilePath(GetFileName(GetTagText()));
    return path.isEmpty() ? ResolvePath(GetTagText()) : path;
}

// The common last step of loading and pasting, which cannot fail: whatever can go wrong must be
// settled before the call. The path is stored in the tag as given and resolved only to reach the
// disk.
void CDrawImage::TakePicture(const QString &path, CImageFile file, bool linked)
{
    Invalidate(); // the new one may not cover all of it
    // Must come before m_data.file is replaced, since it has to see the old picture, and lives
    // until all fields below are set.
    const PictureKeepsPlace keep(*this);
    m_data.file = std::move(file);
    m_data.linked = linked;
    m_data.gone = false;
    m_data.keepsStoredDisplay = false;
    m_data.linkRecord = MakeLinkRecord(path);
    m_data.dataSize = 0;
    // HasNewerFile later compares the file on disk with this status, so it has to be noted with
    // each new picture.
    m_data.fileStatus.SetFromFile(ResolvePath(path));
    m_data.placed = true;
    SetTagText(path);
    SetFillOn(false);
}

Result<> CDrawImage::LoadPictureFile(const QString &path, bool linked)
{
    Result<CImageFile> file = openedFile(ResolvePath(path), linked);
    if (!file)
        return file.error();
    // The page shown so far is kept if the new file has it: page 2 counts from 0, so it needs
    // three pages. With fewer, the page with which the file was opened stays.
    if (GetPage() < file->GetPages().size())
        file->SetPage(GetPage(), GetLayer());
    TakePicture(path, *std::move(file), linked);
    return {};
}

// The order matters: crop and natural size depend on the page, so the page is set first, then the
// crop is reset, then the size follows. The object starts as an empty rectangle at the point, set
// through the base class to pass by this class's own SetPosition.
Result<> CDrawImage::PlacePictureFile(const QString &path, QPoint at, bool linked, int page)
{
    if (const Result<> loaded = LoadPictureFile(path, linked); !loaded)
        return loaded;
    m_data.file.SetPage(page, 0);
    CDrawLayout::SetPosition(Rect(at, QSize()));
    ShowWholePicture();
    FitToNativeSize();
    if (IsScaleImage())
        CalcNativeSize();
    return {};
}

Result<> CDrawImage::ReplacePicture(const QString &path)
{
    // TakePicture has a guard of its own, but that one ends before the page is reset. This one
    // spans both, so that the place is settled for the first page too.
    const PictureKeepsPlace keep(*this);
    const Result<> loaded = LoadPictureFile(path, IsLinked());
    if (loaded)
        m_data.file.SetPage(0, 0);
    return loaded;
}

Result<> CDrawImage::ImportDib(const QImage &image, bool resetAttributes)
{
    // Pasted pixels are encoded as PNG so that the board holds them like any embedded file. The
    // name given to TakePicture is only a label, as nothing is linked.
    const Result<QByteArray> png = picture::encode(image, PictureKind::Png);
    if (!png)
        return png.error();
    CImageFile file;
    if (const Result<> set = file.SetFromData(*png); !set)
        return set;
    TakePicture(u"埋めこみ.png"_s, std::move(file), false);
    if (resetAttributes)
        ResetToDefaults();
    return {};
}

// One that is not there yet keeps what the board shows.
void CDrawImage::MoveLink(const QString &path)
{
    // On success TakePicture has already set the tag, so it is set here only when the file could
    // not be read.
    if (!RelinkPicture(path))
        SetTagText(path);
}

bool CDrawImage::SelectPage(int page, int layer)
{
    const QList<picture::PageInfo> &pages = m_data.file.GetPages();
    // Layer 0 is accepted even on a page without layers; any higher one must exist, so layer 2
    // needs three of them.
    if (page < 0 || page >= pages.size() || layer < 0 || (layer > 0 && layer >= pages[page].layers.size()))
        return false;
    const PictureKeepsPlace keep(*this);
    m_data.file.SetPage(page, layer);
    ForgetStoredDisplay();
    return true;
}

// Asks before the transaction begins, so cancelling leaves no undo step. A missing link is
// relinked and keeps its page, while a replacement starts at the first page and stays linked or
// embedded as it was.
bool CDrawImage::EditContent(EditHost *view, int)
{
    if (!view)
        return false;
    const bool missing = IsLinkMissing();
    const QString path = ResolvePath(GetPictureObject()->GetTagText());
    FileQuestion question;
    question.title = missing ? u"リンク先の画像を探す"_s : u"画像の差し替え"_s;
    question.folder = GetFolderPath(path);
    question.name = missing ? GetFileName(path) : QString();
    question.filters = GetFileFilters();
    const std::optional<QString> chosen = view->ChooseFile(question);
    if (!chosen)
        return false;
    Transaction change(view);
    const Result<> taken = missing ? RelinkPicture(*chosen) : ReplacePicture(*chosen);
    if (!taken) {
        // The old picture is still there, so the step is dropped rather than leaving an undo that
        // changes nothing.
        change.forget();
        view->ShowMessage(taken.error().text);
        return false;
    }
    SetDocModified();
    Invalidate(view);
    change.commit();
    return true;
}

bool CDrawImage::ReloadPicture()
{
    // An embedded picture has no file to read again, so the answer is merely whether there is one.
    if (!IsLinked())
        return IsLoaded();
    const bool loaded = bool(RelinkPicture(GetTagText()));
    Invalidate();
    return loaded;
}

bool CDrawImage::HasNewerFile()
{
    if (!IsLinked() || GetTagText().isEmpty() || IsGroup())
        return false;
    const QString path = ResolvePath(GetTagText()), found = FindLinkedFile(path);
    // Unchanged means loaded, not failed, and matching the noted status. Without a valid status
    // there is nothing to compare, and the picture counts as unchanged.
    const bool same = IsLoaded() && (IsMetafile() || !HasFailed()) &&
                      (!m_data.fileStatus.IsValid() || m_data.fileStatus.IsSameFile(path));
    // A changed picture counts as there only once it is whole. While another program is still
    // writing it, gone is set and the answer is false; when it is complete, gone is cleared and
    // the answer is true, so CheckLinkUpdate reads it then.
    const bool there = !found.isEmpty() && (same || IsMetafile() || picture::isWhole(found));
    if (std::exchange(m_data.gone, !there) != !there) // paper would lack it: the screen says so in time
        Invalidate();
    return !same && there;
}

bool CDrawImage::EmbedFile()
{
    // This also brings m_data.gone up to date, which is tested below.
    CheckLinkUpdate(); // the board shows what it holds from now on
    // Metafiles answer true as well, but stay linked.
    if (!IsLinked() || IsMetafile())
        return true;
    if (m_data.gone)
        return false;
    CImageFile file;
    if (!file.SetFromFileCopy(ResolvePath(GetTagText())))
        return false;
    // The copy is a new CImageFile, so the page and layer in use have to be chosen again.
    file.SetPage(GetPage(), GetLayer());
    const PictureKeepsPlace keep(*this);
    m_data.file = std::move(file);
    m_data.linked = false;
    return true;
}

bool CDrawImage::CanOptimise() const
{
    // The second test leaves out objects that answer with another object's picture, such as
    // frames.
    return ShowsPicture() && GetPictureObject() == this;
}

void CDrawImage::TakeReduced(ImageData reduced)
{
    m_data = std::move(reduced);
    // Reduced wrote the resolution for the present size into the file, so any other scale would
    // resize the picture again. For a plan it has taken the scale out, so the plan keeps its own.
    if (!IsScaleImage()) // the picture tells its resolution itself
        CDrawLayout::SetScaleDenominator(100);
}

// What effects lay somewhere on a picture stays there when only a part of it is left, smaller by a factor.
static void moveEffects(const effects::CEffectList &list, QSize whole, const Rect &part, double factor)
{
    // The list is const, but the effects it points to are changed in place.
    for (const auto &effect : list) {
        if (auto *frame = dynamic_cast<effects::CPhotoFrame *>(effect.get())) {
            // Pixels of the old picture become pixels of the part: with x 300, a part starting at
            // 100 and a factor of 0.5, the new x is 100.
            frame->x = ToWhole((double(frame->x) - part.left) * factor);
            frame->y = ToWhole((double(frame->y) - part.top) * factor);
            frame->width = ToWhole(frame->width * factor);
            frame->height = ToWhole(frame->height * factor);
        } else if (auto *painting = dynamic_cast<effects::CPictorial *>(effect.get())) {
            painting->x = ToWhole(painting->x * factor);
            painting->y = ToWhole(painting->y * factor);
        } else if (auto *composite = dynamic_cast<effects::CComlay *>(effect.get());
                   composite && part.size() != whole) {
            auto &[width, folder, picture, bottom, left] = composite->values; // in thousandths of the picture
            // The default has to be written out, because after the cut it would mean the width of
            // the part instead of the former picture.
            if (width <= 0) { // as wide as the picture, at its lower edge
                width = bottom = 1000;
                left = 0;
            }
            // Being shares, these do not depend on the factor, only on the cut. In a picture 2000
            // wide, left 500 is pixel 1000; in a part that starts at 400 and is 1000 wide, it
            // becomes 600.
            left = ToWhole((left / 1000.0 * whole.width() - part.left) * 1000 / part.width());
            bottom = ToWhole((bottom / 1000.0 * whole.height() - part.top) * 1000 / part.height());
            // At least 1, since 0 would be read as the default above.
            width = std::max(1, ToWhole(double(width) * whole.width() / part.width()));
        }
    }
}

// Leaves the object as it is and returns a changed copy of its data. An empty optional means there
// is nothing to gain, an error that it cannot be done.
Result<std::optional<CDrawImage::ImageData>> CDrawImage::Reduced(double dpi, bool withEffects, bool trim) const
{
    if (!CanOptimise() || dpi <= 0)
        return std::optional<ImageData>();
    const CImageFile &file = m_data.file;
    constexpr double unitsPerInch = 254;
    const Rect crop = GetCrop(), place = GetPositionRef().normalized();
    // Board units are tenths of a millimetre, 254 to the inch. A place 2540 wide at 300 dpi needs
    // 3000 pixels, so a crop of 6000 gives 0.5. The smaller factor of the two directions counts.
    double factor = std::min(place.width() * dpi / unitsPerInch / crop.width(),
                             place.height() * dpi / unitsPerInch / crop.height());
    // This also catches factors above 1, so a picture is never enlarged.
    if (factor > 0.99) // a few pixels are not worth blurring all
        factor = 1;
    const SrcImageInfo info = file.GetInfo();
    const QPoint anchor = info.anchor.isNull() ? QPoint(info.width / 2, info.height / 2) : info.anchor;
    withEffects = withEffects && HasEffects();
    // A plan is trimmed only if its anchor lies within the crop, as it would otherwise fall
    // outside the remaining pixels.
    trim = trim && IsCropped() && (!IsScaleImage() || crop.contains(anchor));
    if (factor >= 1 && !trim && !withEffects)
        return std::optional<ImageData>();
    for (const int kind : {1, 2, 4})
        if (IsScaleImage() && HasLayouts(kind))
            return Error(ErrorCode::NotSupported,
                         u"この図面には自動レイアウトの位置が入っているため、最適化できません。"_s);
    const QSize whole = (QSizeF(info.size()) * factor).toSize().expandedTo({1, 1});
    // The key colour is applied even without effects, which is why transparent can be cleared
    // further down.
    const Result<QImage> image = file.Decode(whole, withEffects ? GetLook() : PictureLook(GetKey()));
    if (!image)
        return image.error();
    // Rounds outwards to whole pixels so that no edge is lost, then cuts off what reaches beyond
    // the image.
    const QRect shown =
        QRectF(crop.left * factor, crop.top * factor, crop.width() * factor, crop.height() * factor).toAlignedRect() &
        image->rect();
    const QImage part = trim ? image->copy(shown) : *image;
    // JPEG cannot hold transparency, so a picture with an alpha channel becomes PNG.
    const PictureKind kind = file.GetKind() == PictureKind::Jpeg && !part.hasAlphaChannel() ? PictureKind::Jpeg
                                                                                            : PictureKind::Png;
    // There are 10,000 board units to the metre: 3000 pixels on 2540 units give about 11,811 per
    // metre, which is 300 dpi.
    const double perMetre = shown.width() * 10'000.0 / std::max(1, place.width());
    const QPoint corner = trim ? crop.topLeft() : QPoint();
    // A scale of 200 halves a plan, so half the shown resolution is stored: its natural size
    // doubles, and the scale brings it back to the present one. The anchor is counted from the
    // corner of what is left.
    const Result<QByteArray> bytes = IsScaleImage() ? EncodePlan(part, perMetre * 100 / GetScaleDenominator(),
                                                                 (anchor - corner) * factor)
                                                    : picture::encode(part, kind, {.perMetre = perMetre});
    if (!bytes)
        return bytes.error();
    ImageData reduced = m_data;
    if (const Result<> taken = reduced.file.SetFromData(*bytes); !taken)
        return taken.error();
    reduced.file.SetPage(0, 0);
    reduced.linked = false;
    reduced.keepsStoredDisplay = false;
    reduced.transparent = false; // holes are in the pixels now
    reduced.chosenCrop = {};
    // Once trimmed, the new picture is shown whole; otherwise the same crop is expressed in the
    // new, smaller pixels.
    reduced.cropPixels = trim ? Rect({}, part.size()) : Rect(shown.topLeft(), shown.size());
    reduced.cropFrame = {0, 0, place.width() - 1, place.height() - 1};
    reduced.fullFrame = {0, 0, place.width(), place.height()};
    // They are in the pixels now and would be applied twice if they stayed.
    if (withEffects)
        reduced.effects.RemoveAll();
    moveEffects(reduced.effects, info.size(), trim ? crop : Rect({}, info.size()), factor);
    return std::optional(std::move(reduced));
}

std::optional<CDrawImage::ImageData> CDrawImage::ReducedForSmallBoard() const
{
    if (HasEffects() || m_data.file.GetKind() == PictureKind::Kvc)
        return {};
    const Result<std::optional<ImageData>> reduced = Reduced(GetBoardDpi(), false, true);
    // An error counts as nothing saved. An embedded picture must get smaller in bytes; for a
    // linked one sizes are not compared.
    if (!reduced || !*reduced ||
        (!IsLinked() && (*reduced)->file.GetFileData().size() >= m_data.file.GetFileData().size()))
        return {};
    return *reduced;
}

Result<bool> CDrawImage::Optimise(bool withEffects, bool trim)
{
    Result<std::optional<ImageData>> reduced = Reduced(GetBoardDpi(), withEffects, trim);
    if (!reduced)
        return reduced.error();
    if (!*reduced)
        return false;
    TakeReduced(**std::move(reduced));
    // The frames depend on the crop and picture just exchanged, so they are worked out anew.
    UpdateCropFrames();
    return true;
}

bool CDrawImage::IsAcceptedFile(const QString &path) const
{
    return IsImageFileExt(path);
}

bool CDrawImage::AcceptDrop(const CDropInfo &drop, EditHost *view)
{
    const QString path = drop.GetFile();
    // Metafiles and CAD files pass here although IsAcceptedFile refuses them, so that openedFile's
    // error reaches the user as a message.
    if (!IsImageFileExt(path) && !IsMetafileExt(path) && !IsCadFileExt(path))
        return false;
    Transaction change(view);
    // The link flag and fitPaperDpi change before the replacement is tried, so a failure has to
    // restore everything. The flag must be set first because ReplacePicture loads by it.
    const ImageData before = m_data;
    if (!drop.GetValue(u"リンクフラグ"_s).isEmpty()) // else it goes on as it was
        m_data.linked = drop.IsLinked();
    m_data.fitPaperDpi = drop.IsFitToPaperResolution();
    const Result<> replaced = ReplacePicture(path);
    if (!replaced) {
        m_data = before;
        change.forget();
        if (view)
            view->ShowMessage(replaced.error().text);
        return false;
    }
    if (drop.HasScale() && !IsScaleImage()) { // a plan keeps the scale that it has
        m_data.scaleImage = true;
        CDrawLayout::SetScaleDenominator(drop.GetScale() > 0 ? drop.GetScale() : 100);
        // Noted before the size changes, so that KeepSpots can move what lies on the plan from its
        // old spots to the new ones.
        const PictureSpots before = GetSpots();
        const QPoint centre = GetPositionRef().center();
        FitToNativeSize();
        // The new size is centred where the picture was dropped into place, and only then is the
        // anchor worked out.
        SetPosition(GetPositionRef().translated(centre - GetPositionRef().center()));
        CalcNativeSize();
        KeepSpots(before);
    }
    SetDocModified();
    Invalidate(view);
    change.commit();
    return true;
}

bool CDrawImage::HasLayouts(int kind) const
{
    if (m_data.file.GetKind() != PictureKind::Kvc)
        return false;
    const QByteArray bytes = m_data.file.GetFileData();
    // With no bytes in memory the container is read from its path. One that cannot be opened
    // counts as having no layouts.
    const Result<KvcFile> file = bytes.isEmpty() ? KvcFile::open(GetWorkingFilePath()) : KvcFile::open(bytes);
    return file && !file->layouts(GetPage(), kvc::LayoutKind(kind)).isEmpty();
}

Result<QString> CDrawImage::ExportPictureAs(const QString &path, PictureKind kind) const
{
    if (kind != PictureKind::Bmp && kind != PictureKind::Jpeg && kind != PictureKind::Kvc && kind != PictureKind::Png)
        return ErrorCode::NotSupported;
    // The extension follows the kind, whatever the path had, so callers must use the returned path
    // rather than the one they passed.
    const QString target = QDir(GetFolderPath(path)).filePath(GetFileTitleOnly(path) + picture::extension(kind));
    const Result<> written = WriteFile(target, m_data.file.GetAs(kind));
    return written ? Result<QString>(target) : written.error();
}

Result<> CDrawImage::CopyFileToFolder(const QString &folder)
{
    const QString path = ResolvePath(GetTagText());
    const QString name = path.isEmpty() ? u"画像"_s + picture::extension(m_data.file.GetKind()) : GetFileName(path);
    const QString target = QDir(folder).filePath(AsFileName(name));
    if (folder.isEmpty() || !IsLoaded())
        return ErrorCode::BadArgument;
    if (QFile::exists(target))
        return ErrorCode::CannotWrite;
    // A linked file that is still there is copied directly, without passing through the loaded
    // picture.
    if (IsLinked() && IsAcceptedFile(path) && QFile::exists(path))
        return CopyFileOrFail(path, target, true);
    // The bytes are written as they are when the name fits them.
    if (picture::kindByExtension(target) == m_data.file.GetKind())
        return WriteFile(target, m_data.file.GetAs(m_data.file.GetKind()));
    // When name and contents do not match, the picture is converted, and the name gets the
    // extension of the new kind.
    const Result<QString> exported = ExportPictureAs(target, PictureKind::Kvc);
    return exported ? Result<>() : exported.error();
}
