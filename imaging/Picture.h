#pragma once

#include "platform/Result.h"

#include <QByteArray>
#include <QColor>
#include <QIODevice>
#include <QImage>
#include <QList>
#include <QPoint>
#include <QRect>
#include <QSize>
#include <QString>
#include <QStringList>

#include <functional>
#include <memory>

enum class PictureKind {
    Unknown = -1,
    Bmp = 0,
    Jpeg = 1,
    Kvc = 2,
    Dxf = 3,
    Jwc = 4,
    Hgl = 5,
    Tiff = 6,
    Emf = 7,
    Wmf = 8,
    Png = 9,
    ObjectFile = 10,
    Gif = 11,
    Pdf = 12,
};

// Picture files, read by content and written by extension. Every function may run on any thread.
namespace picture {

// A file, or its bytes.
class Source
{
public:
    Source(QString path) : m_path(std::move(path)) {}
    Source(const char16_t *path) : m_path(QString::fromUtf16(path)) {}
    Source(QByteArray bytes) : m_bytes(std::move(bytes)), m_isBytes(true) {}
    bool isBytes() const { return m_isBytes; }
    const QString &path() const { return m_path; }
    Result<QByteArray> bytes() const;                // the whole file
    QByteArray head(qsizetype size) const;           // its first bytes; fewer, or none, when it cannot be read
    Result<std::unique_ptr<QIODevice>> open() const; // for those who need parts of it

private:
    QString m_path;
    QByteArray m_bytes;
    bool m_isBytes = false;
};

struct PageInfo
{
    QSize size = {};
    int bits = 0;        // a pixel
    double perMetre = 0; // pixels per metre, 0 when the file gives none
    int orientation = 1; // as cameras count; the size is that of the upright picture
    bool alpha = false;
    QString name = {};
    QStringList layers = {}; // the first entry stands for the merged picture
    QPoint anchor = {};      // (0, 0) = none
    QRect trim = {};         // empty = none
};

struct Info
{
    PictureKind kind = PictureKind::Unknown;
    QList<PageInfo> pages = {};
    bool partly = false; // a damaged file has further pages, which cannot be found
};

struct Want
{
    int page = 0;
    int layer = 0;       // 0 = merged, 1 = the lowest
    QSize size = {};     // the result's exact size; empty = as stored
    QColor over = {};    // valid: flatten transparency on this colour
    bool upright = true; // follow the camera's orientation
    bool deep = false;   // keep 16 bits a channel
};

// Fax is for pictures of two colours; others are deflated then.
enum class TiffPacking { None, Lzw, Deflate, Fax };

struct Write
{
    int quality = -1; // of JPEG; not 1 to 100 = 93
    bool lossless = false;
    double perMetre = 0; // 0 = the picture's own
    TiffPacking tiff = TiffPacking::Deflate;
    bool smallest = false; // JPEG: the same picture in an eighth less, for twice the time
};

PictureKind kindByContent(const Source &source);
PictureKind kindByExtension(const QString &path);
QStringList extensionsOf(PictureKind kind); // ".jpg", ".jpeg" ..., the usual one first
// Kinds that hold pixels and nothing else.
inline const QList<PictureKind> photographs = {PictureKind::Jpeg, PictureKind::Png,  PictureKind::Kvc,
                                               PictureKind::Bmp,  PictureKind::Tiff, PictureKind::Gif};
QString patterns(const QList<PictureKind> &kinds, QLatin1StringView between = QLatin1StringView(";")); // "*.jpg;*.jpeg"
// For file dialogs: all of the kinds together, then each alone, with every extension that it has.
QString fileFilters(const QList<PictureKind> &kinds);
QString extension(PictureKind kind); // "" where nothing is written

Result<Info> probe(const Source &source); // reads headers only
Result<QImage> decode(const Source &source, const Want &want = {});
bool isWhole(const Source &source); // nobody is still writing it; quick where the end of the file tells it
Result<QByteArray> encode(const QImage &image, PictureKind kind, const Write &how = {});
Result<QByteArray> encodePages(const QList<QImage> &pages, PictureKind kind, const Write &how = {}); // Tiff, Kvc
Result<> save(const QImage &image, const QString &path, const Write &how = {});
Result<> savePages(const QList<QImage> &pages, const QString &path, const Write &how = {}); // tif, kvc
Result<> turnFile(const QString &path, int quarterTurnsClockwise);

// Pixels per metre that a decoded picture brought along, 0 for none. A QImage alone always claims some.
double perMetre(const QImage &image);

QImage flattened(const QImage &image, const QColor &ground); // without transparency
QImage resized(const QImage &image, QSize size);
QSize fitted(QSize size, int box, bool enlarge = false); // the longer side becomes box
inline QImage fitted(const QImage &image, int box)
{
    return resized(image, fitted(image.size(), box));
}
QImage withKey(const QImage &image, QRgb key, int range); // pixels near key become transparent

} // namespace picture

// What boards take as a picture: photographs, and the pages of a PDF.
bool IsImageFileExt(const QString &path);
QString ImageFilePatterns(QLatin1StringView between = QLatin1StringView(" "));
