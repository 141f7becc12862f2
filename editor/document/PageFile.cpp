/*
 * Turns one page into the body of a board file and back, settings first and objects after them.
 * The fields carry no names, so ReadPage and WritePage must pass them in the same order; reading
 * also branches on the version of the archive to follow older layouts. Ids, guides, button groups
 * and a photographic background travel as tagged data in the extra part of the settings. Both
 * directions share the PageFileContext of the archive, through which the reader reports the master
 * page and repairs. Old settings are updated and the paper is checked before the objects are
 * settled on the page.
 */
#include "editor/document/PageFile.h"

#include "editor/document/MultiDoc.h"
#include "editor/document/PageRenderer.h"
#include "editor/document/PlanInfo.h"
#include "editor/drawobj/DrawObjList.h"
#include "editor/drawobj/FillImages.h"
#include "editor/drawobj/StoredTags.h"
#include "editor/drawobj/StoredValues.h"
#include "editor/image/DrawImage.h"
#include "editor/show/SoundMng.h"
#include "imaging/Picture.h"
#include "imaging/PictureLibrary.h"
#include "platform/Dib.h"
#include "platform/PaperTable.h"

#include <QCryptographicHash>

using namespace Qt::StringLiterals;

namespace {

// Bytes of one text style record. The reader skips these records and the writer fills them with
// zeros.
constexpr int textStyleSize = 152;
constexpr QSize slideSize(1920, 1080);
constexpr quint32 productDisplayMark = 0x10000000; // always written

// --- Small records inside the page

QString backgroundText(const BACKPROPEX &back)
{
    // Behind the prefix come ten numbers: gradation on, its kind, three parts of each colour, the
    // kind of background and the middle point. backgroundFromText finds them by position, so their
    // order must not change.
    const CGradationInfo &g = back.gradation;
    const auto rgb = [](const QColor &c) { return u"%1,%2,%3"_s.arg(c.red()).arg(c.green()).arg(c.blue()); };
    return u"B-P-EX,%1,%2,%3,%4,%5,%6"_s.arg(int(back.gradationOn))
        .arg(int(g.kind))
        .arg(rgb(g.color1), rgb(g.color2))
        .arg(int(back.kind))
        .arg(g.midPoint);
}

std::optional<BACKPROPEX> backgroundFromText(const QString &text)
{
    if (!text.startsWith("B-P-EX"_L1))
        return {};
    // The prefix has six characters and the comma is the seventh. Fields that are missing count as
    // 0, colour parts are masked to a byte and the kinds are clamped, so a damaged text still
    // gives usable values.
    const QStringList fields = text.mid(7).split(u',');
    const auto number = [&](int i) { return fields.value(i).toInt(); };
    const auto color = [&](int i) { return QColor(number(i) & 255, number(i + 1) & 255, number(i + 2) & 255); };
    BACKPROPEX back;
    back.gradationOn = number(0);
    back.gradation = {GradationKind(std::clamp(number(1), 0, 11)), color(2), color(5), number(9)};
    back.kind = PageBackground(std::clamp(number(8), 0, 3));
    return back;
}

QByteArray packGuides(const QList<GuideLine> &guides)
{
    // A guide takes 16 bytes: four 32-bit numbers for direction, x, y and lock.
    QByteArray bytes;
    for (const GuideLine &guide : guides) {
        const qint32 record[] = {guide.vertical, guide.position.x(), guide.position.y(), guide.locked};
        bytes.append(reinterpret_cast<const char *>(record), sizeof record);
    }
    return bytes;
}

// Two guides take 32 bytes, or 36 with a count in front; 36 leaves 4 when divided by 16, and
// reading then starts at byte 4. An incomplete record at the end is ignored.
QList<GuideLine> unpackGuides(const QByteArray &bytes)
{
    QList<GuideLine> guides;
    // Some programs put the count before the lines.
    for (qsizetype at = bytes.size() % 16 == 4 ? 4 : 0; at + 16 <= bytes.size(); at += 16) {
        qint32 record[4];
        std::memcpy(record, bytes.constData() + at, sizeof record);
        guides.append({record[0] != 0, {record[1], record[2]}, record[3] != 0});
    }
    return guides;
}

using StoredIds = std::array<PageId, 2>; // of the page, and of its origin

QByteArray packIds(const CDrawDoc &page)
{
    const PageId origin = page.GetOrigin();
    // An origin on the same board is stored as none; only one that is not found there is written
    // down.
    const bool isHere = page.GetBoard() && page.GetBoard()->FindPage(origin);
    const StoredIds ids{IdInFiles(page.GetId()), isHere ? PageId::None : IdInFiles(origin)};
    return QByteArray(reinterpret_cast<const char *>(ids.data()), sizeof ids);
}

void takeIds(CDrawDoc &page, const QByteArray &bytes)
{
    StoredIds ids;
    // A record of another length is ignored as a whole, and the page keeps the ids it has.
    if (bytes.size() != sizeof ids)
        return;
    std::memcpy(ids.data(), bytes.constData(), sizeof ids);
    SetIdInFiles(page.GetId(), ids[0]);
    page.SetOrigin(ids[1]);
}

QString orderText(const QList<int> &order)
{
    // Each number is followed by a comma, the last one too: 3 and 7 become "3,7,". orderFromText
    // relies on this.
    QString text;
    for (const int id : order)
        text += QString::number(id) + u',';
    return text;
}

QList<int> orderFromText(const QString &text)
{
    QList<int> order;
    // What stands behind the last comma is dropped, as it may be cut off: "3,7,12" gives 3 and 7.
    // Without a comma the order is empty.
    for (const QString &id : text.left(text.lastIndexOf(u',') + 1).split(u',', Qt::SkipEmptyParts))
        order.append(id.toInt());
    return order;
}

// A photograph behind a page would take 30 MB as DIB. Programs that know only DIBs find a small one; where they put
// another in its place, the photograph no longer counts.
QByteArray checkSum(const QByteArray &dib)
{
    return QCryptographicHash::hash(dib, QCryptographicHash::Md5);
}

QByteArray dibFor(const QByteArray &photo)
{
    const Result<picture::Info> info = picture::probe(photo);
    if (!info || info->pages.isEmpty())
        return {};
    // The longer side becomes 800 pixels: a photograph of 4000 by 3000 gives 800 by 600.
    const QSize size = info->pages[0].size.scaled(800, 800, Qt::KeepAspectRatio);
    return toDib(picture::decode(photo, {.size = size}).value_or(QImage()));
}

// As the slide show would show the page, so that a viewer needs no objects.
QByteArray slidePictureOf(const CDrawDoc &page)
{
    const Result<QImage> image = renderPageInto(page, page.GetExtent().scaled(slideSize, Qt::KeepAspectRatio));
    return image ? picture::encode(*image, PictureKind::Png).value_or(QByteArray()) : QByteArray();
}

// How many text styles the program of that version wrote behind the page's settings.
int textStyleCount(int version)
{
    // The count decides how many bytes ReadPage skips, so a wrong one would shift every field
    // behind it. Version 410 has five styles, although other versions below 430 have four.
    if (version >= 509)
        return 9;
    if (version >= 491)
        return 6;
    return version >= 430 || version == 410 ? 5 : 4;
}

// A run of words and texts that means nothing any more.
void passReservedRun(CArchive &ar)
{
    // The 56 zeros match what the reading branch takes: 44 bytes, four empty texts with one length
    // byte each, and 8 bytes more.
    if (ar.IsStoring()) {
        ar.WriteBytes(QByteArray(56, '\0'));
        return;
    }
    ar.ReadBytes(3 * 2 + 8 + 4 + 3 * 2 + 8 + 8 + 2 * 2);
    QString text;
    for (int i = 0; i < 4; ++i)
        ar >> text;
    ar.ReadBytes(4 * 2);
}

// --- What older versions meant

PageBackground backgroundBefore(const BACKINFO &back)
{
    // For pages without background properties of their own, the kind follows from the other
    // settings. An image goes before a gradation, and a gradation before the colour; plain white
    // counts as no background.
    if (!back.image.isEmpty())
        return PageBackground::Image;
    if (back.back.gradationOn)
        return PageBackground::Gradation;
    return back.color == QColor(Qt::white) ? PageBackground::None : PageBackground::Colour;
}

void updateOldSettings(PageSettings &s, int version)
{
    if (version <= 801 && s.kind != PageKind::Normal &&
        (s.name.startsWith(u"表紙ページ"_s) || s.name.startsWith(u"マスターページ"_s)))
        s.name = u"ページ"_s;
    if (version <= 530) {
        // Up to version 530 the paper is the single sheet, and the orientation tells how it is
        // used. A sheet of 210 by 297 becomes 297 by 210 for 1, 420 by 297 for 2 and 210 by 891
        // for 3.
        QSize &paper = s.back.paper;
        if (s.back.orientation == 1)
            paper.transpose();
        else if (s.back.orientation == 2)
            paper.rwidth() *= 2;
        else if (s.back.orientation == 3)
            paper.rheight() *= 3;
    }
    // Spacing is in millimetres and the offset in tenths of one, so the limit is ten grid steps:
    // with a spacing of 10, an offset beyond 1000 is dropped.
    const PageGrid &grid = s.back.grid;
    if (version <= 800 || std::abs(s.gridOffset.x()) > grid.spacingX * 100 ||
        std::abs(s.gridOffset.y()) > grid.spacingY * 100)
        s.gridOffset = {};
}

// Objects of the oldest boards lie in pixels, and some classes only settle once all are there.
void settleObjects(CDrawDoc &page, std::vector<std::unique_ptr<CDrawObj>> objects, int version)
{
    // The document is set first, and old units are converted with the resolution from the page's
    // settings. Therefore ReadPage must have set those before it calls this.
    for (const auto &object : objects) {
        object->SetDocument(&page);
        if (version < 700)
            object->ConvertOldUnits(page.Settings().back.resolution);
    }
    page.SetObjects(std::move(objects));
    // The walk starts over as soon as an object reports a change, because the list may have become
    // another one. It ends when a whole pass changes nothing, so FixUpAfterLoad must answer false
    // once an object is settled.
    for (bool again = true; again;) {
        again = false;
        for (CDrawObj *object : page.GetObjects())
            if ((again = object->FixUpAfterLoad()))
                break;
    }
    // The next object that is made may get the number of a group that is missing.
    for (CDrawObj *object : page.GetObjects())
        if (const CDrawObj *group = page.FindObject(quint16(object->GetGroupId()));
            object->IsGrouped() && (!group || !group->IsGroup()))
            object->SetGroupId(-1);
    // Texts keep the box that the file gives them; groups have none of their own.
    for (CDrawObj *object : page.GetObjects())
        if (object->IsGroup())
            object->Layout();
}

// To measure a name of millions of letters, as tabs and lists do, would take minutes.
QString readName(CArchive &ar)
{
    // The whole text is taken from the archive and shortened afterwards, so the next field is
    // still read from its right place.
    constexpr qsizetype longest = 255;
    QString name;
    ar >> name;
    return name.left(longest);
}

} // namespace

bool NamesAClass(QByteArrayView bytes)
{
    // After a match, at most 64 bytes are copied into an archive of their own to read the name. A
    // name that the registry does not know may be chance, so the search goes on one byte further.
    constexpr QByteArrayView newClass("\xFF\xFF\0\0", 4); // then the name with its length in front
    for (qsizetype at = 0; (at = bytes.indexOf(newClass, at)) >= 0; ++at) {
        CArchive ar(
            bytes.sliced(at + newClass.size()).first(std::min<qsizetype>(bytes.size() - at - 4, 64)).toByteArray());
        if (ArchiveRegistry::Knows(ar.ReadBytes(ar.Get<quint16>())))
            return true;
    }
    return false;
}

QByteArray PackButtons(const QList<QList<quint16>> &groups)
{
    // All numbers have 16 bits. The groups {5, 6} and {9} become 2, 2, 5, 6, 1, 9: the number of
    // groups, then each group with its size in front. No groups give no bytes at all.
    QByteArray bytes;
    const auto put = [&](quint16 n) { bytes.append(reinterpret_cast<const char *>(&n), 2); };
    if (!groups.isEmpty())
        put(quint16(groups.size()));
    for (const QList<quint16> &group : groups) {
        put(quint16(group.size()));
        for (const quint16 id : group)
            put(id);
    }
    return bytes;
}

QList<QList<quint16>> UnpackButtons(const QByteArray &bytes)
{
    CArchive ar(bytes);
    QList<QList<quint16>> groups;
    // Checking the archive in both loops ends them at the first missing number, whatever count was
    // read. A record that is cut off gives no groups instead of half of them.
    for (int count = bytes.isEmpty() ? 0 : ar.Get<quint16>(); count > 0 && ar.ok(); --count) {
        QList<quint16> group;
        for (int members = ar.Get<quint16>(); members > 0 && ar.ok(); --members)
            group.append(ar.Get<quint16>());
        groups.append(group);
    }
    return ar.ok() ? groups : QList<QList<quint16>>();
}

QSet<QString> GatherHeldFiles(const CDrawObjList &objects, CSoundMng &files)
{
    QSet<QString> used;
    for (CDrawObj *object : objects)
        object->VisitFiles([&](const UsedFile &file) {
            if (file.use == UsedFile::Content || file.use == UsedFile::Target)
                return;
            // The name counts as used even if the object holds no bytes for it; the bytes are
            // added only where there are some.
            used += file.path;
            if (!file.held.isEmpty())
                files.Add(file.path, file.held);
        });
    return used;
}

void HandOutHeldFiles(CDrawObj &object, const CSoundMng &files)
{
    // A picture with held bytes gets what unpack answers in place of its file name; without them
    // the name stays as it was read.
    for (const effects::EffectPicture &used : EffectPicturesIn(&object))
        if (const QByteArray held = files.GetSoundData(*used.file); !held.isEmpty())
            *used.file = library::unpack(*used.file, used.library, held);
    const QString &texture = object.GetStyle().texture.file;
    if (object.GetFillType() != FillKind::Texture || texture.isEmpty())
        return;
    const QByteArray held = files.GetSoundData(texture);
    object.HoldTexture(held.isEmpty() ? ReadOwnPicture(texture) : held);
}

void PageGrid::Serialize(CArchive &ar)
{
    // The archive stores colours as 32-bit numbers, so they pass through these two variables and
    // are taken back after loading. All other fields go directly in both directions.
    quint32 main = toColorRef(color), division = toColorRef(divisionColor);
    ar.Field<qint32>(shown).Field<qint32>(printed).Field<qint32>(style).Field<quint32>(main).Field<quint32>(division);
    ar.Field<double>(spacingX).Field<double>(spacingY).Field<double>(divisionWidth).Field<double>(lineWidth);
    if (ar.IsLoading()) {
        color = fromColorRef(main);
        divisionColor = fromColorRef(division);
        style = GridStyle(std::clamp(int(style), 0, 3));
        for (double *spacing : {&spacingX, &spacingY})
            if (!(*spacing > 0))
                *spacing = 10;
    }
}

bool ReadPage(CArchive &ar, CDrawDoc &page, EQUIPPLANINFO &plan)
{
    auto &context = ar.ContextAs<PageFileContext>();
    context.document = &page;
    const int version = ar.Version();
    // This view starts where the page starts. Later it serves to look through the bytes that the
    // settings have used up.
    const QByteArrayView rest = ar.Peek(ar.BytesLeft());
    // Settings are collected in a copy, so a body that fails halfway does not leave the page with
    // half of them. The ids are the exception: takeIds gives them to the page at once.
    PageSettings s = page.Settings();
    BACKINFO &back = s.back;

    if (version >= 1000) {
        s.extra.Serialize(ar);
        if (const QByteArray *guides = s.extra.FindSerializeData(StoredTag::PageGuides))
            s.guides = unpackGuides(*guides);
        if (const QByteArray *buttons = s.extra.FindSerializeData(StoredTag::PageExclusiveButtons))
            s.exclusiveButtons = UnpackButtons(*buttons);
        if (const QByteArray *ids = s.extra.FindSerializeData(StoredTag::PageIds))
            takeIds(page, *ids);
        // Unpacked records leave the extra data, since from here on the fields hold their values
        // and WritePage makes the records anew.
        s.extra.RemoveSerializeData(StoredTag::PageIds);
        s.extra.RemoveSerializeData(StoredTag::PageGuides);
        s.extra.RemoveSerializeData(StoredTag::PageExclusiveButtons);
    }
    if (version >= 603)
        s.imageLayout.Serialize(ar);
    if (version >= 510)
        s.imageOrder = ar.ReadBlob();
    if (version >= 518)
        back.grid.Serialize(ar);
    back.color = fromColorRef(ar.Get<quint32>());
    if (version >= 507) {
        QString printer; // of that day: an opened board follows the system's one
        ar >> printer >> back.secondPrinterText;
    }
    if (version >= 490) {
        back.imageMode = BackgroundImageMode(std::clamp(ar.Get<qint32>(), 0, 2));
        back.imageWord = ar.Get<qint32>();
        back.image = ar.ReadBlob();
        // The record holds the checksum of the small DIB and then the photograph. If the sum fits
        // the image just read, nobody has replaced that image, and the photograph takes its place.
        if (const QByteArray *photo = s.extra.FindSerializeData(StoredTag::BackgroundPhoto))
            if (const QByteArray sum = checkSum(back.image); photo->startsWith(sum))
                back.image = photo->mid(sum.size());
        s.extra.RemoveSerializeData(StoredTag::BackgroundPhoto);
    }
    if (version >= 500)
        s.name = readName(ar);
    const auto flags = ar.Get<quint16>();
    s.rulersShown = flags & 0x8000;
    s.guidesShown = flags & 0x4000;
    back.resolution = std::max<int>(ar.Get<quint16>(), 1);
    ar.Get<quint16>();
    back.orientation = ar.Get<quint16>();
    for (QPoint &pair : s.carriedPairs)
        ar >> pair.rx() >> pair.ry();
    back.paperName = readName(ar);
    ar >> back.paper.rwidth() >> back.paper.rheight();
    // Up to version 440 the kind is looked up from the size, with 0 if nothing suitable is found.
    // Versions 441 to 449 keep the kind that the page already had.
    if (version >= 450)
        back.paperKind = ar.Get<quint16>();
    else if (version <= 440)
        back.paperKind = std::max(0, CPaperTable::GetBuiltInPaperId(back.paper * 10));
    QString text;
    ar >> text;
    const std::optional<BACKPROPEX> properties = backgroundFromText(text);
    ar >> text;
    // The text is read in either case to keep the place in the archive, but counts only in files
    // that hold plan information.
    if (context.planInfo)
        plan = EQUIPPLANINFO::FromText(text);
    if (context.headOnly) {
        page.SetSettings(s);
        return ar.ok();
    }
    ar >> text;
    s.frameOrder = orderFromText(text);
    SerializePlace(ar, s.gridOffset);
    for (QString &folder : s.folders)
        ar >> folder;
    ar.Get<quint16>();
    s.productDisplay = ar.Get<quint32>() & ~productDisplayMark;
    passReservedRun(ar);
    // For the newest versions these are 9 * 152 + 166 = 1534 bytes, as many as WritePage fills
    // with zeros.
    ar.ReadBytes(textStyleCount(version) * textStyleSize + 52 + 44 + 70);
    s.carriedWord = ar.Get<quint16>();
    ar.Get<quint32>();
    bool cover = false;
    int &masterPage = context.masterPage = 0;
    if (version >= 534) {
        cover = ar.Get<qint32>();
        masterPage = ar.Get<qint32>();
        // Versions 534 to 599 store a mere yes or no here: anything but 0 means the first master
        // page, 0 means none.
        if (version < 600)
            masterPage = masterPage ? 0 : -1;
    }
    const bool master = version >= 535 && ar.Get<qint32>();
    s.kind = master ? PageKind::Master : cover ? PageKind::Cover : PageKind::Normal;
    // A master page has no other one behind it, whatever number was stored. Being a master also
    // goes before being a cover.
    if (master)
        masterPage = -1;
    if (version >= 536)
        s.slide.Serialize(ar, true);
    if (version >= 601)
        s.printed = ar.Get<qint32>();
    if (NamesAClass(rest.first(rest.size() - ar.BytesLeft()))) // a wrong length made a setting swallow objects
        ar.FailDamaged();
    if (!ar.ok()) // such a setting would make the next file damaged as well
        return false;

    // The older rule looks at the image and the colour, so it can be applied only after these have
    // been read.
    back.back = properties.value_or(BACKPROPEX());
    if (!properties)
        back.back.kind = backgroundBefore(back);
    updateOldSettings(s, version);
    if (!IsPaperSize(back.paper)) { // what was read is no page
        context.repaired = true;
        // Each side is brought into the range from 1 to the largest side, and the context
        // remembers that the page was repaired.
        back.paper = back.paper.expandedTo({1, 1}).boundedTo({LargestPaperSide, LargestPaperSide});
    }
    page.SetSettings(s);
    settleObjects(page, ReadObjects(ar), version);
    return true;
}

void WritePage(CArchive &ar, const CDrawDoc &page, const EQUIPPLANINFO &plan)
{
    auto &context = ar.ContextAs<PageFileContext>();
    const CMultiDoc *board = page.GetBoard();
    // Filled by the first page that is written and used again by the following ones.
    if (board && context.pages.isEmpty())
        context.pages = board->GetPageIds(); // master pages lead the list: they have the same numbers among themselves
    const CDrawDoc *master = board ? board->GetAppliedMasterPage(&page) : nullptr;
    // A copy, because the records and the slide picture below are put into the settings for the
    // file alone.
    PageSettings s = page.Settings();
    const BACKINFO &back = s.back;

    s.extra.SetSerializeData(StoredTag::PageIds, packIds(page));
    s.extra.SetSerializeData(StoredTag::PageGuides, packGuides(s.guides));
    s.extra.SetSerializeData(StoredTag::PageExclusiveButtons, PackButtons(s.exclusiveButtons));
    QByteArray ground = back.image;
    // Must come before the extra data is written, as the photograph travels in there. The checksum
    // is taken of the DIB, which is what ReadPage finds in the image field.
    if (picture::kindByContent(ground) == PictureKind::Jpeg) {
        ground = dibFor(back.image);
        s.extra.SetSerializeData(StoredTag::BackgroundPhoto, checkSum(ground) + back.image);
    }
    s.extra.Serialize(ar);
    ImageLayoutSettings(s.imageLayout).Serialize(ar);
    ar.WriteBlob(s.imageOrder);
    s.back.grid.Serialize(ar);
    ar << toColorRef(back.color) << back.printerName << back.secondPrinterText;
    ar << qint32(back.imageMode) << qint32(back.imageWord);
    ar.WriteBlob(ground);
    ar << s.name << quint16((s.rulersShown ? 0x8000 : 0) | (s.guidesShown ? 0x4000 : 0));
    ar << quint16(back.resolution) << quint16(0) << quint16(back.orientation);
    for (const QPoint &pair : s.carriedPairs)
        ar << pair.x() << pair.y();
    ar << back.paperName << back.paper.width() << back.paper.height() << quint16(back.paperKind);
    ar << backgroundText(back.back) << (context.planInfo ? plan.ToText() : QString()) << orderText(s.frameOrder);
    ar << s.gridOffset.x() << s.gridOffset.y();
    for (const QString &folder : s.folders)
        ar << folder;
    ar << quint16(0) << quint32(s.productDisplay | productDisplayMark);
    passReservedRun(ar);
    ar.WriteBytes(QByteArray(textStyleCount(1000) * textStyleSize + 52 + 44 + 70, '\0'));
    ar << s.carriedWord << quint32(0);
    // The number of the master page is its index on the board, or -1 if none is applied.
    ar << qint32(s.kind == PageKind::Cover) << qint32(master ? board->GetPageIndex(master) : -1)
       << qint32(s.kind == PageKind::Master);
    if (context.slidePictures && page.IsPageShown())
        s.slide.slidePicture = slidePictureOf(page);
    s.slide.Serialize(ar, context.slidePictures);
    ar << qint32(s.printed);
    WriteObjects(ar, page.GetObjects());
}
