#pragma once

#include "editor/image/DrawImage.h"

#include <array>

// A picture of a product with its data. Its captions are text boxes of the page, known by their ids.
class CDrawPart : public CDrawImage
{
public:
    CDrawPart() : CDrawPart(Rect(), nullptr) {}
    CDrawPart(const Rect &position, CDrawDoc *document) : CDrawImage(position, document) { SetKind(ObjectKind::Part); }

    const char *ClassName() const override { return "CDrawPart"; }
    void Serialize(CArchive &ar) override;
    bool CopyAttributesTo(CDrawObj &target, AttachedObjects *attached = nullptr) const override;
    void RemapIds(const QHash<quint16, quint16> &newIds) override;

    // Texts and the caption that shows each; NoObject = no caption.
    struct PartData
    {
        QString name, spec, comment, price, partNumber, other, date, maker;
        QString secondUnit, inserted;
        std::array<QString, 5> spare;
        quint16 nameId = NoObject, specId = NoObject, commentId = NoObject, priceId = NoObject, partNumberId = NoObject,
                otherId = NoObject, dateId = NoObject, makerId = NoObject, insertedId = NoObject;
        quint16 captionPosition = 0; // 0 to 11, around the picture
        QList<quint16> relatedImages;
        // Only of the derived class, kept here so that there is one place for product data.
        QString unit, material, albumItemText;
        quint16 unitId = NoObject, materialId = NoObject;
        quint32 displayMask = 0xFFFF; // captions that are shown
    };
    const PartData &GetPartData() const { return m_part; }
    void SetPartData(const PartData &data) { m_part = data; }

    const QString &GetProductName() const { return m_part.name; }
    const QString &GetPriceText() const { return m_part.price; }
    const QString &GetPartNumber() const { return m_part.partNumber; }
    const QString &GetMakerName() const { return m_part.maker; }
    const QString &GetUnit() const { return m_part.unit; }
    const QString &GetMemberName() const { return m_part.material; }

protected:
    void StoreExtraData(CSerializeDataList &list) const override;
    void LoadExtraData(const CSerializeDataList &list) override;

    PartData m_part;
};

// A product picture from the album: with unit, material and a free caption.
class CDrawMP : public CDrawPart
{
public:
    CDrawMP() : CDrawMP(Rect(), nullptr) {}
    CDrawMP(const Rect &position, CDrawDoc *document) : CDrawPart(position, document)
    {
        SetKind(ObjectKind::ProductImage);
    }

    const char *ClassName() const override { return "CDrawMP"; }
    void Serialize(CArchive &ar) override;

    QString GetAlbumItemText() const override { return m_part.albumItemText; }
    void SetAlbumItemText(const QString &text) override { m_part.albumItemText = text; }

protected:
    void StoreExtraData(CSerializeDataList &list) const override;
    void LoadExtraData(const CSerializeDataList &list) override;
};
