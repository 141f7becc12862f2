#pragma once

#include "editor/dialogs/properties/ObjPropPage.h"

class DrawingPreview;
class QTableWidget;

// The colours of a vector drawing: each can be drawn as another one.
class CMetaPage : public CObjPropPage
{
    Q_OBJECT
public:
    explicit CMetaPage(const ObjPageOptions &options, QWidget *parent = nullptr);
    void LoadProperties(const PROPINFO &info) override;
    void StoreProperties(PROPINFO &info) const override { info.drawingColors = m_replaced; }

private:
    void FillList();
    void OnRowClicked(int row, int column);
    void SetReplacement(quint32 color, quint32 replacement);

    QList<quint32> m_used; // 0x00BBGGRR, as in the drawing
    QMap<quint32, quint32> m_replaced;
    DrawingPreview *m_preview;
    QTableWidget *m_list;
};
