/*
 * Keeps small pictures of materials in one file and finds them by title. The file has a head of
 * 256 bytes, a 32-bit count and then, for each entry, a path field of 256 bytes and a BMP as a
 * blob. Entries hold the BMP bytes as they were stored, and a picture is decoded only when image()
 * is called.
 */
#include "imaging/MaterialIndex.h"

#include "imaging/Picture.h"
#include "platform/Archive.h"
#include "platform/Cp932.h"
#include "platform/WriteFile.h"

#include <QSaveFile>
#include <QtEndian>

namespace {

constexpr int headSize = 256, pathSize = 256;

// Some writers cut 40 bytes off the end, which is the picture's top. What is left of it is shown.
QByteArray withoutCutRows(QByteArray bmp)
{
    constexpr int pixelsAt = 10, widthAt = 18, heightAt = 22, bitsAt = 28, headersSize = 54;
    if (bmp.size() < headersSize)
        return {};
    const auto number = [&](int at) { return qint64(qFromLittleEndian<qint32>(bmp.constData() + at)); };
    // BMP rows are padded to 4 bytes: 50 pixels of 24 bits give (1200 + 31) / 32 * 4 = 152. If 40
    // of 7600 bytes are missing, 49 whole rows remain and the height is lowered from 50 to 49.
    const qint64 row = (number(widthAt) * qFromLittleEndian<quint16>(bmp.constData() + bitsAt) + 31) / 32 * 4;
    const qint64 rows = row > 0 ? (bmp.size() - number(pixelsAt)) / row : 0;
    // A negative height, which marks rows stored from the top, never passes this test and stays as
    // it is.
    if (rows > 0 && rows < number(heightAt))
        qToLittleEndian(qint32(rows), bmp.data() + heightAt);
    return bmp;
}

} // namespace

QString MaterialIndex::Entry::title() const
{
    const QString name = path.mid(std::max(path.lastIndexOf(u'\\'), path.lastIndexOf(u'/')) + 1);
    const qsizetype dot = name.lastIndexOf(u'.');
    // A dot at the very start is part of the name and begins no extension.
    return dot > 0 ? name.first(dot) : name;
}

QImage MaterialIndex::Entry::image() const
{
    return picture::decode(withoutCutRows(bmp)).value_or(QImage());
}

Result<MaterialIndex> MaterialIndex::load(const QString &path)
{
    const Result<QByteArray> bytes = picture::Source(path).bytes();
    if (!bytes)
        return bytes.error();
    CArchive ar(*bytes);
    ar.ReadBytes(headSize);
    MaterialIndex index;
    for (auto left = ar.Get<quint32>(); left && ar.BytesLeft() > pathSize; --left) {
        const QByteArray name = ar.ReadBytes(pathSize);
        const QByteArray bmp = ar.ReadBlob();
        // The closing zero byte makes sure that indexOf below finds an end of the name.
        if (!ar.ok() || !name.endsWith('\0'))
            break; // what was whole so far serves
        index.m_entries.append({Cp932::decode(name.first(name.indexOf('\0'))), bmp});
    }
    return index;
}

Result<> MaterialIndex::save(const QString &path) const
{
    QSaveFile file(path);
    if (!file.open(QIODevice::WriteOnly))
        return WriteFailure(file);
    CArchive ar(&file);
    ar.WriteBytes(QByteArray(headSize, '\0'));
    ar << quint32(m_entries.size());
    for (const Entry &entry : m_entries) {
        // Cutting at 255 bytes leaves room for the zero byte that load() insists on.
        ar.WriteBytes(Cp932::encodeCut(entry.path, pathSize - 1).leftJustified(pathSize, '\0'));
        ar.WriteBlob(entry.bmp);
    }
    // The archive is closed before the commit, so a failed write leaves the old file in place.
    if (const Result<> written = ar.Close(); !written)
        return written;
    return CommitFile(file);
}

Result<> MaterialIndex::add(const QString &material, const QImage &small)
{
    Result<QByteArray> bmp = picture::encode(small, PictureKind::Bmp);
    if (!bmp)
        return bmp.error();
    m_entries.append({material, *std::move(bmp)});
    return {};
}

// Exact titles are tried on all entries first, or "Wood" could find an earlier "Wood 2". The
// second pass minds upper and lower case, and an empty name matches the first entry there. The
// pointer leads into the list and may not outlive a call of add().
const MaterialIndex::Entry *MaterialIndex::find(const QString &name) const
{
    for (const Entry &entry : m_entries)
        if (entry.title().compare(name, Qt::CaseInsensitive) == 0)
            return &entry;
    for (const Entry &entry : m_entries)
        if (const QString title = entry.title(); title.contains(name) || name.contains(title))
            return &entry;
    return nullptr;
}
