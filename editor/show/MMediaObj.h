#pragma once

#include "editor/drawobj/DrawObj.h"
#include "editor/drawobj/ObjPages.h"
#include "imaging/Picture.h"

// A sound or a movie on a page: a linked file, or one that the board holds.
class CMMediaObj : public CDrawObj
{
public:
    CMMediaObj() : CMMediaObj(Rect(), nullptr) {}
    CMMediaObj(const Rect &position, CDrawDoc *document) : CDrawObj(position, document) { SetKeepRatio(true); }

    const char *ClassName() const override { return "CMMediaObj"; }
    void Serialize(CArchive &ar) override;
    void CopyAttributesTo(CDrawObj &target) const override;
    void Draw(DrawContext &context) const override;
    Abilities GetAbilities() const override { return Ability::OfferConnections; }
    int GetPageMask() const override { return ObjPage::Size; }
    QString GetInfoText() const override;

    struct MediaData
    {
        qint32 playMode = 0; // 0 on a click, 1 when the page comes
        bool repeat = false;
        bool linked = true;
        QString albumItemText;
        QByteArray bytes; // of the file, when it is not linked
    };
    const MediaData &GetMediaData() const { return m_media; }
    void SetOptions(int playMode, bool repeat);

    // ---- The file
    // Takes another one. Fails, and changes nothing, when it cannot be played.
    virtual Result<> LoadMedia(const QString &path, bool linked);
    picture::Source GetPlaySource() const; // the board's own copy, else the file
    bool IsLoaded() const override { return !GetTagText().isEmpty(); }
    virtual bool IsMissing() const;
    bool IsLinked() const override { return m_media.linked; }
    bool EmbedFile() override;
    bool AcceptDrop(const CDropInfo &drop, EditHost *view) override;
    bool CanCollectFile() const override { return IsLoaded() && !IsWebVideo() && !IsMissing(); }
    Result<> CopyFileToFolder(const QString &folder) override;
    QString GetAlbumItemText() const override { return m_media.albumItemText; }
    void SetAlbumItemText(const QString &text) override { m_media.albumItemText = text; }

    void OnDoubleClick(EditHost *view, QPoint at) override; // plays it

protected:
    MediaData m_media;
};

class CSoundObj : public CMMediaObj
{
public:
    CSoundObj() : CSoundObj(Rect(), nullptr) {}
    CSoundObj(const Rect &position, CDrawDoc *document);
    const char *ClassName() const override { return "CSoundObj"; }
    ObjectClasses GetClasses() const override { return ObjectClass::Sound; }
    int GetContextMenuIndex() const override { return ObjMenu::Sound; }
    bool IsAcceptedFile(const QString &path) const override;
    void Draw(DrawContext &context) const override;       // a loudspeaker
    void TrackHandle(int, QPoint, EditHost *) override {} // it keeps its size
    static constexpr int usualSize = 256;
    static constexpr QColor ground{0x2F, 0x6F, 0x8F};
    static constexpr double corner = 1 / 6.0; // of the shorter side
};

// It shows one of its pictures until it plays. A movie of a web service is its address and that picture.
class CMovieObj : public CMMediaObj
{
public:
    CMovieObj() : CMovieObj(Rect(), nullptr) {}
    CMovieObj(const Rect &position, CDrawDoc *document);
    const char *ClassName() const override { return "CMovieObj"; }
    ObjectClasses GetClasses() const override;
    int GetContextMenuIndex() const override { return ObjMenu::Movie; }
    void CopyAttributesTo(CDrawObj &target) const override;
    void Draw(DrawContext &context) const override;

    bool IsAcceptedFile(const QString &path) const override;
    Result<> LoadMedia(const QString &path, bool linked) override; // and takes the movie's size
    bool IsMissing() const override { return !IsWebVideo() && CMMediaObj::IsMissing(); }

    const QImage &GetStill() const { return m_still; }
    void SetStill(const QImage &still);
    static Result<QImage> MakeStill(const picture::Source &movie);
    // What it shows at the moment, in place of the still. A null picture ends that. It is no change of the board.
    void SetFrame(const QImage &frame);

protected:
    void StoreExtraData(CSerializeDataList &list) const override;
    void LoadExtraData(const CSerializeDataList &list) override;

private:
    QImage m_still, m_frame;
    QByteArray m_stored; // the still, as boards keep it
};
