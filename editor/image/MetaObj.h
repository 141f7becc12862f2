#pragma once

#include "editor/frames/ImageBalloon.h"
#include "platform/Metafile.h"

// A vector drawing on a page: a metafile, or a CAD drawing that became one.
class CMetaObj : public CImageBalloon
{
public:
    CMetaObj() { SetKind(ObjectKind::Metafile); }

    const char *ClassName() const override { return "CMetaObj"; }
    void Serialize(CArchive &ar) override;
    bool CopyAttributesTo(CDrawObj &target, AttachedObjects *attached = nullptr) const override;
    ObjectClasses GetClasses() const override { return CImageBalloon::GetClasses() | ObjectClass::Metafile; }
    void Draw(DrawContext &context) const override;
    bool IsLoaded() const override { return !m_meta.emf.isEmpty(); }
    int GetPageMask() const override;
    void GetPropData(PROPINFO &info) const override;
    void SetPropData(const PROPINFO &info) override;

    struct MetaData
    {
        double widthMm = 0, heightMm = 0;
        QByteArray emf;           // as stored; empty when linked
        QList<qint32> colorFlags; // one for each entry of colors
        ColorMap colors;
        bool captionMigrated = false;
    };
    const MetaData &GetMetaData() const { return m_meta; }
    const Metafile &GetDrawing() const { return m_drawing; }

protected:
    void StoreExtraData(CSerializeDataList &list) const override;
    void LoadExtraData(const CSerializeDataList &list) override;

private:
    MetaData m_meta;
    Metafile m_drawing;
};
