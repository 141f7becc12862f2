#pragma once

#include "editor/drawobj/DrawLayout.h"
#include "editor/drawobj/FileStatusEx.h"
#include "imaging/effects/Effect.h"

#include <array>

// What the catalogue knows about a picture.
struct CAMInfo
{
    struct Attribute
    {
        QString name;
        qint32 first = 0, second = 0;
        bool operator==(const Attribute &) const = default;
    };
    qint32 kind = 0, firstCode = -1, secondCode = -1, itemNumber = 0;
    QString name;
    QList<Attribute> attributes;

    void Serialize(CArchive &ar);
    bool operator==(const CAMInfo &) const = default;
};

// A picture on a page: a linked file, or one that the board holds.
class CDrawImage : public CDrawLayout
{
public:
    CDrawImage() { SetKind(ObjectKind::Image); }

    const char *ClassName() const override { return "CDrawImage"; }
    void Serialize(CArchive &ar) override;
    void ConvertOldUnits(double dpi) override;
    bool CopyAttributesTo(CDrawObj &target, AttachedObjects *attached = nullptr) const override;
    ObjectClasses GetClasses() const override { return ObjectClass::Image; }
    void Draw(DrawContext &context) const override;

    bool IsLinked() const override { return m_data.linked; }
    void SetLinked(bool on) override { m_data.linked = on; }
    const QByteArray &GetPictureBytes() const { return m_data.picture; } // the file as it is; empty when linked
    void SetPictureBytes(const QByteArray &bytes) { m_data.picture = bytes; }
    const effects::CEffectList &GetEffectList() const { return m_data.effects; }

protected:
    // Everything that the stored picture has, copied as one value. The bytes are shared.
    struct ImageData
    {
        bool linked = false;
        QByteArray picture;
        qint32 page = 0, layer = 0, dataSize = 0;
        Rect cropPixels, cropFrame, fullFrame;
        bool transparent = false;
        quint32 keyColour = 0xFF0000;
        bool scaleImage = false, placed = true;
        QPoint anchorOffset;
        effects::CEffectList effects;
        QByteArray linkRecord = QByteArray(412, '\0');
        double rotatedAt = 0;
        QSize movedSize{-1, -1};
        bool fitPaperDpi = false;
        CFileStatusEx fileStatus;
        CAMInfo amInfo;
        CSerializeData extraData;
    };
    ImageData m_data;

    void StoreExtraData(CSerializeDataList &list) const override;
    void LoadExtraData(const CSerializeDataList &list) override;
    void DrawNamed(DrawContext &context, const QString &kind) const; // until the content can be drawn

private:
    void SerializePicture(CArchive &ar);
    void ReadOldEffects(CArchive &ar);
};
