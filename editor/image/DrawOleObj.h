#pragma once

#include "editor/drawobj/DrawObj.h"
#include "editor/drawobj/ObjPages.h"
#include "platform/Metafile.h"

#include <mutex>

// The picture that the other program left of its document: a drawing or an image, or neither.
struct OlePicture
{
    Metafile drawing;
    QImage image;
    bool isNull() const { return drawing.isNull() && image.isNull(); }
};

// A document of another program inside an OLE object: its bytes are kept and written back.
class CDrawItem : public CObject
{
public:
    const char *ClassName() const override { return "CDrawItem"; }
    void Serialize(CArchive &ar) override;

    const OlePicture &GetPicture() const; // read when it is first asked for, on any thread
    bool IsLinked() const;                // to a file; the object's tag text names it

    QByteArray bytes; // the whole record, with the compound document at its end

private:
    QByteArray ReadStream(const QString &name) const;

    mutable std::once_flag m_read;
    mutable OlePicture m_picture;
};

// A part of another program's document on a page.
class CDrawOleObj : public CDrawObj
{
public:
    CDrawOleObj()
    {
        SetKind(ObjectKind::Ole);
        SetKeepRatio(true);
    }

    const char *ClassName() const override { return "CDrawOleObj"; }
    void Serialize(CArchive &ar) override;
    void ConvertOldUnits(double dpi) override;
    void CopyAttributesTo(CDrawObj &target) const override;
    ObjectClasses GetClasses() const override { return ObjectClass::Ole; }
    void Draw(DrawContext &context) const override;
    int GetPageMask() const override { return ObjPage::Fill | ObjPage::Line | ObjPage::Size; }
    int GetContextMenuIndex() const override { return ObjMenu::OleObject; }
    QString GetInfoText() const override;

    // Where the whole picture lies, of which the object's place shows a part.
    QRectF GetFullRect() const;
    void TrackCropHandle(int handle, QPoint to, EditHost *view) override;

private:
    QSize m_extent;
    Rect m_fullRect, m_fullRectOf;     // the whole picture when the object's place was the second; it follows that
    std::shared_ptr<CDrawItem> m_item; // never changes: copies share it
};
