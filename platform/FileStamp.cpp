#include "platform/FileStamp.h"

#include <QFile>
#include <QFileInfo>
#include <QStringList>

namespace {

// Not for secrets: it only has to differ when a byte does, and to be done sooner than the file is read.
quint64 contentOf(const QString &path)
{
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly | QIODevice::Unbuffered))
        return 0;
    QByteArray piece(1 << 20, Qt::Uninitialized);
    size_t sum = 0;
    for (qint64 size; (size = file.read(piece.data(), piece.size())) > 0;)
        sum = qHashBits(piece.constData(), size_t(size), sum);
    return sum;
}

} // namespace

FileStamp::FileStamp(const QString &path)
{
    const QFileInfo file(path);
    if (!file.isFile())
        return;
    m_size = file.size();
    m_time = file.lastModified().toMSecsSinceEpoch();
    m_content = contentOf(path);
}

// Copying to and fro, and file servers that round, change the time alone.
FileStamp::Now FileStamp::Compare(const QString &path) const
{
    const QFileInfo file(path);
    if (!file.isFile())
        return m_size < 0 ? Now::Same : Now::Gone;
    const bool same = file.size() == m_size &&
                      (file.lastModified().toMSecsSinceEpoch() == m_time || contentOf(path) == m_content);
    return same ? Now::Same : Now::Changed;
}

QString FileStamp::ToText() const
{
    return QStringLiteral("%1 %2 %3").arg(m_size).arg(m_time).arg(m_content);
}

FileStamp FileStamp::FromText(const QString &text)
{
    const QStringList parts = text.split(u' ');
    FileStamp stamp;
    if (parts.size() == 3) {
        stamp.m_size = parts[0].toLongLong();
        stamp.m_time = parts[1].toLongLong();
        stamp.m_content = parts[2].toULongLong();
    }
    return stamp;
}
