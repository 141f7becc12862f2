#pragma once

#include "editor/dialogs/properties/ObjPropPage.h"

#include <QComboBox>

#include <array>

class CColorItemButton;
class CFontCombo;
class FontSizeCombo;
class QButtonGroup;
class QCheckBox;
class StyleButton;

// Font and colour of a text, its spacings, and how it lies in its box.
class CObjTextPage : public CObjPropPage
{
    Q_OBJECT
public:
    explicit CObjTextPage(const ObjPageOptions &options, QWidget *parent = nullptr);
    void LoadProperties(const PROPINFO &info) override;
    void StoreProperties(PROPINFO &info) const override;
    void EnableHorizontalAlign(bool on) { m_hAlign->setEnabled(on && m_options.textStyleEditable); }

private:
    QWidget *MakeFontGroup();
    QWidget *MakePlaceGroup();
    QWidget *MakeMarginGroup();
    QWidget *MakeFitGroup();

    ObjPageOptions m_options;
    CFontCombo *m_face;
    FontSizeCombo *m_size;
    StyleButton *m_bold, *m_italic, *m_underline;
    CColorItemButton *m_color;
    CNumEdit *m_charSpacing, *m_lineSpacing;
    QComboBox *m_vAlign, *m_hAlign;
    std::array<CNumEdit *, 4> m_margins{}; // left, top, right, bottom
    QButtonGroup *m_fit;
    QCheckBox *m_halfWidth;
};
