#pragma once

#include "imaging/Picture.h"
#include "imaging/effects/Effect.h"
#include "platform/Rect.h"
#include "platform/TemporaryFile.h"

#include <QImage>

#include <functional>
#include <memory>
#include <optional>

class QObject;

// What a picture's headers say, as boards store it.
struct SrcImageInfo
{
    int width = 0, height = 0; // pixels, as the camera was held
    int bitCount = 0;
    double resolution = 0; // pixels per metre, 0 = none
    QPoint anchor;         // of plans; (0, 0) = none
    Rect layerRect;        // the part that counts; empty = none
    bool hasTransparency = false;

    QSize size() const { return {width, height}; }
    static constexpr int StoredSize = 46;
    QByteArray ToBytes() const;
    static std::optional<SrcImageInfo> FromBytes(const QByteArray &bytes);
    static SrcImageInfo FromPage(const picture::PageInfo &page);
};

// Which colour of a picture is seen through.
struct KeyColour
{
    QRgb color = 0;
    int range = 1;
    bool operator==(const KeyColour &) const = default;
};

// How an object shows its picture. Equal looks of one picture are made once.
struct PictureLook
{
    std::optional<KeyColour> key = {};
    std::shared_ptr<const effects::CEffectList> effects = {};
    QRectF visible = {0, 0, 1, 1}; // the crop in shares of the picture, where effects lie around it
    QByteArray effectsId = {};

    PictureLook(const std::optional<KeyColour> &color = {}) : key(color) {}
    PictureLook(const std::optional<KeyColour> &color, const effects::CEffectList &list, const QRectF &crop);
};

// The picture of an object: a linked file, or a picture file's own bytes kept in memory. Copies share all of it, also
// what was decoded. Pixels are made when they are needed, as large as they are needed.
class CImageFile
{
public:
    // ---- Where it comes from. What cannot be read leaves everything as it was.
    Result<> Open(const QString &path);            // stays linked
    Result<> SetFromData(const QByteArray &bytes); // a picture file's bytes
    // A file's bytes as boards keep them: photographs as they are, plain bitmaps packed.
    Result<> SetFromFileCopy(const QString &path);
    // The bytes as a board held them, readable or not; they are written back as they are.
    void Restore(const QByteArray &bytes);
    // What a board kept for showing the picture: for one that this program cannot read, or the picture with its
    // effects, finished by this program or another one. Without a copy they are worked out.
    enum class StoredCopy { InNeed, FinishedElsewhere, Finished };
    void SetStoredDisplay(const QByteArray &bytes, const SrcImageInfo &info, StoredCopy kind);
    void Reset() { *this = {}; }

    bool IsEmpty() const { return !m_data; }
    bool IsEmbedded() const { return m_data && m_data->source.isBytes(); }
    // The file is there, or its bytes are.
    bool IsAvailable() const;
    QByteArray GetFileData() const; // the bytes in memory; nothing for a linked file
    // A path under which other programs can read it; an embedded picture is written out once.
    QString GetFilePath(const QString &name) const;

    // ---- What it is
    SrcImageInfo GetInfo() const;
    PictureKind GetKind() const { return m_data ? m_data->info.kind : PictureKind::Unknown; }
    const QList<picture::PageInfo> &GetPages() const;
    int GetPage() const { return m_page; }
    int GetLayer() const { return m_layer; }
    void SetPage(int page, int layer)
    {
        m_page = page;
        m_layer = layer;
    }
    // Boards from before pictures were turned upright hold sizes of the picture as stored.
    void SetUpright(bool on) { m_upright = on; }

    // ---- Pixels
    // Waits. An empty size gives the whole picture; a longest side above the limit is reduced to it.
    Result<QImage> Decode(QSize size = {}, const PictureLook &look = {}) const;
    // For the screen: what is at hand for a picture shown that many pixels large. whenReady follows when there will
    // be a better one.
    QImage GetDisplay(QSize shown, const PictureLook &look, QObject *receiver, std::function<void()> whenReady) const;
    // For small views that are painted at once: the copy at hand when it is fine enough, else a new one. Waits.
    QImage GetPreview(QSize shown, const PictureLook &look) const;
    bool HasFailed(const PictureLook &look) const; // there will never be one

    // The picture with its effects as a file, for the board: made once, in the background when it is asked for early.
    // Empty when it cannot be made. Then the screen shows it, too, wherever whenReady has it painted again.
    void PrepareFinished(QSize size, const PictureLook &look, std::function<void()> whenReady = {}) const;
    QByteArray GetFinished(QSize size, const PictureLook &look) const; // waits

    // As a file of that kind: its own bytes when it is one.
    Result<QByteArray> GetAs(PictureKind kind) const;

private:
    struct Data
    {
        Data(picture::Source from, picture::Info what) : source(std::move(from)), info(std::move(what)) {}
        picture::Source source;
        picture::Info info;
        QByteArray id; // tells one picture from another while the program runs
        QByteArray storedDisplay;
        std::optional<SrcImageInfo> storedInfo;
        StoredCopy storedKind = StoredCopy::InNeed;
        mutable CTemporaryFile::Ptr writtenOut;
    };
    void SetSource(picture::Source source, picture::Info info);
    QByteArray LookId(const PictureLook &look) const;
    QImage FromFinished(QSize size, const PictureLook &look) const;
    Result<QImage> WorkOut(QSize size, const PictureLook &look) const;

    std::shared_ptr<const Data> m_data;
    int m_page = 0, m_layer = 0;
    bool m_upright = true;
};
