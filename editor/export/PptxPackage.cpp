/*
 * Collects the parts and media of a presentation in one zip archive, and the relationships by
 * which a part refers to others. Names for media are handed out under a lock, by content or by
 * path, and whoever gets a new name writes the data. The first failure or a stop is kept and
 * decides what Finish returns. Sounds for slides pass through FFmpeg unless they already begin as
 * RIFF data.
 */
#include "editor/export/PptxPackage.h"

#include "editor/export/WebMedia.h"
#include "editor/export/XmlWriter.h"
#include "platform/Paths.h"
#include "platform/TemporaryFile.h"
#include "platform/WriteFile.h"

#include <QCryptographicHash>
#include <QFileInfo>

using namespace Qt::StringLiterals;

namespace {

// Relationship ids begin high to stay clear of fixed ones such as rId1 that callers set
// themselves.
constexpr int firstMedia = 3000, firstRelation = 3000;

} // namespace

void PptxPackage::Note(const Result<> &written)
{
    const std::lock_guard lock(m_mutex);
    if (!written && m_result)
        m_result = written;
}

bool PptxPackage::HasFailed() const
{
    const std::lock_guard lock(m_mutex);
    return !m_result;
}

std::pair<QString, bool> PptxPackage::NameOf(const QByteArray &key, const QString &extension)
{
    const std::lock_guard lock(m_mutex);
    // Looking the key up adds it, so the size already counts it: the first medium gets 3000 + 1 -
    // 1 = 3000.
    QString &name = m_media[key];
    const bool isNew = name.isEmpty();
    if (isNew)
        name = u"media/%1.%2"_s.arg(firstMedia + m_media.size() - 1).arg(extension.toLower());
    return {name, isNew};
}

QString PptxPackage::AddMedia(const QByteArray &bytes, const QString &extension)
{
    if (bytes.isEmpty())
        return {};
    const auto [name, isNew] = NameOf(QCryptographicHash::hash(bytes, QCryptographicHash::Sha1), extension);
    // The lock of NameOf is released before writing, as Note takes the same one.
    if (isNew)
        Note(m_zip.Add(u"ppt/"_s + name, bytes, extension == u"emf" ? ZipWriter::Deflate : ZipWriter::Store));
    return u"../"_s + name;
}

QString PptxPackage::AddMediaFile(const QString &path, const QString &extension)
{
    if (QFile file(path); !OpenToRead(file)) // a board can name any file
        return {};
    // The canonical path makes links and other spellings of one file share an entry.
    const auto [name, isNew] = NameOf(QFileInfo(path).canonicalFilePath().toUtf8(), extension);
    if (isNew)
        Note(m_zip.AddFile(u"ppt/"_s + name, path));
    return u"../"_s + name;
}

QString PptxPackage::AddSlideSound(const QString &name, const picture::Source &source)
{
    // Held through the conversion, so a second slide with the same sound waits and finds the
    // result instead of converting again. Failures are remembered as empty names too.
    const std::lock_guard lock(m_soundMutex);
    if (const auto known = m_slideSounds.constFind(name); known != m_slideSounds.cend())
        return *known;
    Result<QByteArray> sound = IsSoundFileExt(name) ? source.bytes() : ErrorCode::BadArgument;
    if (sound && !sound->startsWith("RIFF")) {
        const QString wave = GetTempFileNameWithExt(u".wav"_s);
        const CTemporaryFile::Ptr original = CTemporaryFile::FromBytes(name, *sound),
                                  converted = CTemporaryFile::Adopt(name, wave);
        const bool done = original && RunFfmpeg(original->Path(), {u"-vn"_s}, wave, [this] { return HasFailed(); });
        sound = done ? ReadFile(wave) : ErrorCode::BadArgument;
        if (!done)
            m_leftOut += GetFileName(name);
    }
    return m_slideSounds[name] = sound ? AddMedia(*sound, u"wav"_s) : QString();
}

Result<> PptxPackage::Finish()
{
    // An archive that missed a part is not completed.
    if (m_result)
        m_result = m_zip.Finish();
    return m_result;
}

QString PptxRelations::Add(const char *type, const QString &target, bool outside)
{
    const QString name = QLatin1StringView(type).startsWith("http"_L1)
                             ? QString::fromLatin1(type)
                             : QLatin1StringView(Office) + QString::fromLatin1(type);
    for (const Relation &known : std::as_const(m_relations))
        if (known.type == name && known.target == target)
            return known.id;
    m_relations += {u"rId%1"_s.arg(firstRelation + m_relations.size()), name, target, outside};
    return m_relations.last().id;
}

// Fixed ids are taken as given, without a search for duplicates; the caller keeps them distinct.
QString PptxRelations::Add(const QString &id, const char *type, const QString &target)
{
    m_relations += {id, QLatin1StringView(Office) + QString::fromLatin1(type), target, false};
    return id;
}

QByteArray PptxRelations::ToXml() const
{
    XmlWriter xml;
    xml.BeginDocument();
    const auto all = xml.Open("Relationships",
                              {{"xmlns", "http://schemas.openxmlformats.org/package/2006/relationships"}});
    for (const Relation &r : m_relations)
        xml.Add("Relationship", {{"Id", r.id},
                                 {"Type", r.type},
                                 {"Target", r.target},
                                 {"TargetMode", r.outside ? u"External"_s : QString()}});
    return xml.Finish();
}
