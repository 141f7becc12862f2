#pragma once

#include "editor/drawobj/DrawObj.h"
#include "editor/drawobj/ObjPages.h"

// A sound or a movie on a page: a linked file, or one that the board holds.
class CMMediaObj : public CDrawObj
{
public:
    CMMediaObj() = default;

    const char *ClassName() const override { return "CMMediaObj"; }
    void Serialize(CArchive &ar) override;
    bool CopyAttributesTo(CDrawObj &target, AttachedObjects *attached = nullptr) const override;
    void Draw(DrawContext &context) const override;
    int GetPageMask() const override { return ObjPage::Size; }
    bool IsLinked() const override { return m_media.linked; }
    bool EmbedFile() override;
    QString GetAlbumItemText() const override { return m_media.albumItemText; }
    void SetAlbumItemText(const QString &text) override { m_media.albumItemText = text; }

    struct MediaData
    {
        qint32 playMode = 0; // 0 on a click, 1 when the page comes
        bool repeat = false;
        bool linked = true;
        QString albumItemText;
        QByteArray bytes; // of the file, when it is not linked
    };
    const MediaData &GetMediaData() const { return m_media; }

protected:
    MediaData m_media;
};

class CSoundObj : public CMMediaObj
{
public:
    CSoundObj();
    const char *ClassName() const override { return "CSoundObj"; }
    ObjectClasses GetClasses() const override { return ObjectClass::Sound; }
    int GetContextMenuIndex(bool) const override { return ObjMenu::Sound; }
};

class CMovieObj : public CMMediaObj
{
public:
    CMovieObj() { SetKind(ObjectKind::Movie); }
    const char *ClassName() const override { return "CMovieObj"; }
    ObjectClasses GetClasses() const override { return ObjectClass::Movie; }
    int GetContextMenuIndex(bool) const override { return ObjMenu::Movie; }
};
