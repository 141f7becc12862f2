#pragma once

#include "editor/dialogs/properties/ObjPropPage.h"

class CColorItemButton;
class PictureChoices;
class ShadowPreview;

// The shadow of an object: none, one beside it, or one thrown onto the floor.
class CShadowDlg : public CObjPropPage
{
    Q_OBJECT
public:
    explicit CShadowDlg(const ObjPageOptions &options, QWidget *parent = nullptr);
    void LoadProperties(const PROPINFO &info) override;
    void StoreProperties(PROPINFO &info) const override;

private:
    QWidget *MakeCommonGroup();
    void ShowStyle();
    void UpdatePreview();

    ObjPageOptions m_options;
    PictureChoices *m_style;
    CColorItemButton *m_color;
    CNumEdit *m_transparency, *m_blur, *m_offsetX, *m_offsetY, *m_angle, *m_height;
    QWidget *m_common, *m_drop, *m_cast;
    ShadowPreview *m_preview;
};
