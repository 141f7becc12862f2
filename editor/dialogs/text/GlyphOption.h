#pragma once

#include "common/Dialog2.h"
#include "editor/text/GlyphEffects.h"

class CColorItemButton;
class CNumEdit;
class QButtonGroup;
class QCheckBox;
class QComboBox;
class QLabel;

// Shadow, depth and border of an art text, tried out on one letter.
class CGlyphOption : public CDialog2
{
public:
    // spacing: of the characters, in percent. pointSize: as the text is seen, for the letter.
    CGlyphOption(const GlyphStyle &style, int spacing, double pointSize, QWidget *parent = nullptr);

    GlyphStyle GetStyle() const;
    int GetCharSpacing() const;

private:
    void Show(const GlyphStyle &style, int spacing);
    void EffectChosen();
    void ShowSample();

    const GlyphStyle m_carried;
    const int m_spacingBefore;
    const double m_pointSize;
    QButtonGroup *m_effect;
    CNumEdit *m_offsetX, *m_offsetY;
    QComboBox *m_spacing, *m_border;
    QCheckBox *m_hollow;
    CColorItemButton *m_color;
    QLabel *m_sample;
};
