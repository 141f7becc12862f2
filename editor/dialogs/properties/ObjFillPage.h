/*
 * Edits the fill of an object's area as one page of the property sheet. A record goes in through
 * LoadProperties and the state of the controls comes out through StoreProperties, so the page
 * never handles an object itself.
 */
#pragma once

#include "editor/dialogs/properties/ObjPropPage.h"

class CColorItemButton;
class CThumbnailCtrl;
class GradationPanel;
class PictureChoices;
class QCheckBox;
class QGroupBox;
class QStackedLayout;

// How an area is filled: not at all, with a colour, a gradation, a pattern in two colours or a texture.
class CObjFillPage : public CObjPropPage
{
    Q_OBJECT
public:
    explicit CObjFillPage(const ObjPageOptions &options, QWidget *parent = nullptr);
    void LoadProperties(const PROPINFO &info) override;
    void StoreProperties(PROPINFO &info) const override;

private:
    QWidget *MakePatternPanel();
    QWidget *MakeTexturePanel();
    void OnSelectKind(int kind);
    void ShowKind();
    void OnFillColorChanged(const QColor &color);
    void OnTextureFromFile();
    void FillPatternList(const QString &selected);
    void FillTextureList(const QString &selected);
    void UpdateKindPictures();

    ObjPageOptions m_options;
    PictureChoices *m_kind;
    QCheckBox *m_transparent;
    QGroupBox *m_group;
    QStackedLayout *m_panels;
    GradationPanel *m_gradation;
    CThumbnailCtrl *m_patterns, *m_textures;
    CColorItemButton *m_patternColor1, *m_patternColor2;
    // Empty is a state of its own: objects that differ in colour come with no value, and none may
    // be made up for them.
    std::optional<QColor> m_color;
};
