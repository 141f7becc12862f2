/*
 * Writes objects to a file and reads them back in one fixed order: signature, preview, resolution,
 * version, objects, then optional blocks with what the objects need from their board. Saving works
 * on clones, so the board's objects keep their state. Loading gives objects that stand on no page
 * yet; importing loads them, hands their sounds to the board and inserts them. Writer and reader
 * must change together, as the fields before the blocks have no tags.
 */
#include "editor/document/ObjectFile.h"

#include "editor/document/InsertClones.h"
#include "editor/document/MultiDoc.h"
#include "editor/document/PageFile.h"
#include "editor/document/PageRenderer.h"
#include "editor/document/ProfileInfo.h"
#include "editor/drawobj/SerializeData.h"
#include "editor/drawobj/StoredTags.h"
#include "editor/frames/ProductFrames.h"
#include "platform/Dib.h"
#include "platform/WriteFile.h"

#include <QBuffer>
#include <QFileInfo>
#include <QSaveFile>

using namespace Qt::StringLiterals;

namespace {

constexpr QSize previewSize(150, 150);
// Must stay at 700 or more: LoadObjectFile rescales objects of lower versions.
constexpr int newestVersion = 1000;

QString signature()
{
    return u"ZARNO_OBJECT_FILE VER1.0"_s;
}

// Up to the preview; the archive then stands behind it.
Result<QByteArray> readHead(CArchive &ar)
{
    // The stored string is one length byte, 0x18 = 24, and 24 characters, hence 25 bytes. Peek
    // leaves them in place, so they are skipped after the check.
    if (ar.Peek(25) != "\x18" + signature().toLatin1())
        return Error(ErrorCode::CannotDecode, u"読み込んだファイルが壊れています！"_s);
    ar.ReadBytes(25);
    return ar.ReadBlob();
}

// What belongs to the objects and lies beside them on a board. It stands behind them, where other programs stop.
void writeSurroundings(CArchive &ar, const CDrawDoc &page, const CDrawObjList &objects)
{
    CSerializeDataList blocks;
    if (objects.Any(&CDrawObj::IsActionButton))
        blocks.SetSerializeData(StoredTag::PageExclusiveButtons, PackButtons(page.Settings().exclusiveButtons));
    const CMultiDoc *board = page.GetBoard();
    // A local copy; of its sounds only those in the used set are written.
    CSoundMng held = board ? board->Sounds() : CSoundMng();
    if (const QSet<QString> used = GatherHeldFiles(objects, held); !used.isEmpty()) {
        QBuffer buffer;
        buffer.open(QIODevice::WriteOnly);
        CArchive sounds(&buffer);
        held.Write(sounds, used);
        (void)sounds.Close();
        blocks.SetSerializeData(StoredTag::ClickSounds, buffer.data());
    }
    if (objects.Any(&CDrawObj::IsImageGuideBox)) {
        const QSize paper = page.GetBackInfo().paper;
        blocks.SetValue<double>(StoredTag::TaxRate, OptionsOf(page).taxRate);
        // Width goes in the upper 16 bits and height in the lower: 297 by 210 becomes 297 * 65536
        // + 210 = 19464402. readSurroundings splits it the same way.
        blocks.SetValue(StoredTag::PaperSize, quint32(paper.width()) << 16 | quint32(paper.height()));
    }
    if (!blocks.IsEmpty())
        blocks.Serialize(ar);
}

void readSurroundings(CArchive &ar, ObjectFile &file)
{
    // When nothing follows the objects the list stays empty, every lookup below finds nothing and
    // the file still loads.
    CSerializeDataList blocks;
    if (ar.BytesLeft() > 0)
        blocks.Serialize(ar);
    if (const QByteArray *buttons = blocks.FindSerializeData(StoredTag::PageExclusiveButtons))
        file.exclusiveButtons = UnpackButtons(*buttons);
    if (const QByteArray *bytes = blocks.FindSerializeData(StoredTag::ClickSounds)) {
        CArchive sounds(*bytes);
        file.sounds.Read(sounds);
    }
    std::optional<QSize> paper;
    if (const std::optional<quint32> size = blocks.Value<quint32>(StoredTag::PaperSize))
        paper = QSize(int(*size >> 16), int(*size & 0xFFFF));
    // Called even without stored values; the frame then gets empty optionals.
    for (const auto &object : file.objects)
        if (auto *frame = dynamic_cast<CImageGuideBox *>(object.get()))
            frame->SetFormerBoard(blocks.Value<double>(StoredTag::TaxRate), paper);
}

} // namespace

bool IsObjectFile(const QString &path)
{
    return path.endsWith(u".pof"_s, Qt::CaseInsensitive);
}

Result<> SaveObjectFile(const CDrawDoc &page, const CDrawObjList &objects, const QString &path)
{
    // The list below only points to these clones, so they must live until the objects are written.
    const std::vector<std::unique_ptr<CDrawObj>> clones = CloneObjects(objects);
    const CDrawObjList list(clones);
    for (CDrawObj *object : list) {
        object->SetLock(false); // placed on another board they can be moved
        object->SetFix(false);
        object->VisitFiles([object](const UsedFile &file) { // colleagues lack them
            if (file.use == UsedFile::Content)
                object->EmbedFile();
        });
    }
    // A failed preview does not stop the save; an empty blob is written in its place.
    const Result<QImage> preview = CreatePageBitmap(page, list, previewSize);

    // Writes go to a temporary file that replaces the old one only on commit, so each return
    // before CommitFile leaves the old file alone.
    QSaveFile file(path);
    if (!file.open(QIODevice::WriteOnly))
        return WriteFailure(file);
    CArchive ar(&file);
    PageFileContext context;
    context.folder = QFileInfo(path).absolutePath();
    ar.SetContext(&context);
    ar << signature();
    ar.WriteBlob(preview ? toDib(*preview) : QByteArray());
    ar << quint32(page.Settings().back.resolution) << quint16(newestVersion);
    WriteObjects(ar, list);
    writeSurroundings(ar, page, list);
    // Closed before the commit, so that a failed write is reported and not committed.
    if (const Result<> written = ar.Close(); !written)
        return written;
    return CommitFile(file);
}

Result<ObjectFile> LoadObjectFile(const QString &path, CDrawDoc &page)
{
    const Result<QByteArray> content = ReadFile(path);
    if (!content)
        return content.error();
    CArchive ar(*content);
    PageFileContext context;
    context.document = &page;
    context.folder = QFileInfo(path).absolutePath();
    if (const CMultiDoc *board = page.GetBoard(); board && !board->GetPathName().isEmpty())
        context.secondFolder = QFileInfo(board->GetPathName()).absolutePath(); // older files count from there
    ar.SetContext(&context);
    const Result<QByteArray> head = readHead(ar);
    if (!head)
        return head.error();
    ObjectFile file;
    // A preview that is empty or cannot be decoded gives a null image; the objects still load.
    file.preview = head->isEmpty() ? QImage() : fromDib(*head).value_or(QImage());
    const auto resolution = ar.Get<quint32>();
    // Set before ReadObjects, which reads through an archive that already has this context.
    context.version = ar.Get<quint16>();
    file.objects = ReadObjects(ar);
    if (!ar.ok()) // half of a group is of no use
        return Error(ErrorCode::CannotDecode, u"読み込んだファイルが壊れています！"_s);
    // Comes before the sounds are handed out, because it fills file.sounds.
    readSurroundings(ar, file);
    for (const auto &object : file.objects)
        HandOutHeldFiles(*object, file.sounds);
    // A stored resolution of 0 falls back to that of the page.
    if (context.version < 700) { // they lie in pixels of their own resolution
        for (const auto &object : file.objects)
            object->ConvertOldUnits(resolution ? double(resolution) : page.Settings().back.resolution);
    }
    return file;
}

Result<CDrawObjList> ImportObjectFile(const QString &path, CDrawDoc &page, QPoint at, bool centred)
{
    Result<ObjectFile> file = LoadObjectFile(path, page);
    if (!file)
        return file.error();
    if (centred) {
        // Measured before the objects are moved away below. A union of 100 by 50 shifts the point
        // by 50 and 25, which puts the middle where the corner would be.
        const Rect all = CDrawObjList(file->objects).GetUnionRect();
        at -= QPoint(all.width() / 2, all.height() / 2);
    }
    ClonePlacement placement;
    placement.topLeft = at;
    placement.exclusiveButtons = file->exclusiveButtons;
    if (CMultiDoc *board = page.GetBoard())
        board->Sounds().TakeFrom(file->sounds);
    const CDrawObjList inserted = InsertClones(page, std::move(file->objects), placement);
    for (CDrawObj *object : inserted)
        if (object->IsGroup()) // a group from a file remembers where it came from
            object->SetTagText(path);
    return inserted;
}
