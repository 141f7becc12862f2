#include "editor/export/WebMedia.h"

#include "platform/Paths.h"

#include <QFile>
#include <QFileInfo>
#include <QProcess>
#include <QStandardPaths>

using namespace Qt::StringLiterals;

namespace {

// Longer than any film that belongs on a board takes.
constexpr int patience = 30 * 60 * 1000;

// Films above this size are reduced to it, in their proportions and with even sides.
const QString reduced =
    u"scale='min(640,iw)':'min(480,ih)':force_original_aspect_ratio=decrease:force_divisible_by=2"_s;
// Those of odd sides lose their last column or row: the usual coder takes none.
const QString evenSides = u"crop=floor(iw/2)*2:floor(ih/2)*2"_s;

// Phones also write films into .mp4 files that most browsers do not know. The kind of each track stands behind "stsd".
bool HasKnownTracks(const QString &film)
{
    QFile file(film);
    const uchar *data = OpenToRead(file) ? file.map(0, file.size()) : nullptr;
    const QByteArray whole = QByteArray::fromRawData(reinterpret_cast<const char *>(data), data ? file.size() : 0);
    constexpr qsizetype kindAt = 16, kindSize = 4;
    static const QByteArrayList unknown{"hvc1", "hev1", "dvh1", "dvhe", "mp4v", "s263"};
    for (qsizetype at = whole.indexOf("stsd"); at >= 0; at = whole.indexOf("stsd", at + kindSize))
        if (unknown.contains(whole.mid(at + kindAt, kindSize)))
            return false;
    return true;
}

} // namespace

bool RunFfmpeg(const QString &source, const QStringList &how, const QString &target,
               const std::function<bool()> &stopped)
{
    static const QString program = QStandardPaths::findExecutable(u"ffmpeg"_s);
    if (program.isEmpty())
        return false;
    QProcess process;
    process.setStandardOutputFile(QProcess::nullDevice());
    process.setStandardErrorFile(QProcess::nullDevice());
    process.start(program, QStringList{u"-nostdin"_s, u"-y"_s, u"-i"_s, source} + how + QStringList{target});
    constexpr int step = 100;
    for (int waited = 0; !process.waitForFinished(step) && process.state() != QProcess::NotRunning; waited += step) {
        if (stopped() || waited > patience) {
            process.kill();
            process.waitForFinished();
        }
    }
    if (process.exitStatus() == QProcess::NormalExit && process.exitCode() == 0 && QFileInfo(target).size() > 0)
        return true;
    QFile::remove(target);
    return false;
}

Result<std::optional<WebMedia>> ConvertMedia(const QString &source, const QString &folder, const QString &name,
                                             const HtmlOptions &options, const std::atomic<bool> &stop)
{
    const bool sound = IsSoundFileExt(source);
    const QString base = folder + u'/' + name, extension = QFileInfo(source).suffix().toLower();
    const QStringList rates = options.KeepsOriginalSize() ? QStringList() : QStringList{u"-b:a"_s,  u"160k"_s, u"-ar"_s,
                                                                                        u"48000"_s, u"-ac"_s,  u"2"_s};
    const QStringList size = options.KeepsOriginalSize() ? QStringList{u"-vf"_s, evenSides}
                                                         : QStringList{u"-vf"_s, reduced, u"-b:v"_s, u"1000k"_s};
    const bool plays = sound ? extension == u"mp3" || extension == u"wav" : extension == u"mp4";
    WebMedia media;
    const QString usual = sound ? u"mp3"_s : u"mp4"_s;
    const QStringList how = sound ? QStringList{u"-vn"_s, u"-c:a"_s, u"libmp3lame"_s} + rates
                                  : QStringList{u"-c:v"_s, u"libx264"_s, u"-pix_fmt"_s,  u"yuv420p"_s,
                                                u"-c:a"_s, u"aac"_s,     u"-movflags"_s, u"+faststart"_s} +
                                        size + rates;
    const auto stopped = [&stop] { return stop.load(); };
    const auto convert = [&](const QStringList &way, const QString &target) {
        if (RunFfmpeg(source, way, target, stopped))
            return true;
        const bool silent = !sound && !stop && RunFfmpeg(source, way + QStringList{u"-an"_s}, target, stopped);
        media.isSilent |= silent;
        return silent;
    };
    const bool isFit = plays && options.KeepsOriginalSize() && (sound || HasKnownTracks(source));
    if (!isFit && convert(how, base + u'.' + usual)) {
        media.file = name + u'.' + usual;
    } else if (plays) {
        media.file = name + u'.' + extension;
        if (const Result<> copied = CopyFileOrFail(source, folder + u'/' + media.file); !copied)
            return copied.error();
    } else {
        return std::optional<WebMedia>();
    }
    const QString second = sound ? u"ogg"_s : u"webm"_s;
    const QStringList secondHow = sound ? QStringList{u"-vn"_s, u"-c:a"_s, u"libvorbis"_s} + rates : size + rates;
    if (options.otherFormats && convert(secondHow, base + u'.' + second))
        media.other = name + u'.' + second;
    return std::optional(media);
}
