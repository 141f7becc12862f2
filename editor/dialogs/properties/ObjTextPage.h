#pragma once

#include "editor/dialogs/properties/ObjPropPage.h"
#include "editor/dialogs/text/FontFields.h"

#include <QComboBox>

#include <array>

class QButtonGroup;
class QCheckBox;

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
    FontFields m_font;
    QComboBox *m_vAlign, *m_hAlign;
    std::array<CNumEdit *, 4> m_margins{}; // left, top, right, bottom
    QButtonGroup *m_fit;
    QCheckBox *m_halfWidth;
};
