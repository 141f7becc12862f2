#pragma once

#include "filterdlg/FilterPage.h"

#include <QCheckBox>

class CColorItemButton;
class CNumEdit;
class CThumbnailCtrl;
class QButtonGroup;
class QCheckBox;
class QListWidget;
class QSlider;
class QStackedWidget;
class QTabWidget;

// The values of a plant or a fence for another picture: it stands at the same spot of what is seen there.
QVariantMap ForegroundValuesFor(QVariantMap values, const PictureGround &from, const PictureGround &to);

// Plants, fences and gates in front of a house: a folder, a picture in it, and its place on the photograph.
class ExteriorPage : public FilterPage
{
    Q_OBJECT
public:
    ExteriorPage(const FilterKind &kind, const FilterPicture &picture);
    QVariantMap GetValues() const override;
    void SetValues(const QVariantMap &values) override;
    QString WhyNotReady() const override;
    QWidget *GetSwitch() override;
    std::optional<QRectF> GetBox() const override;
    bool KeepsShape() const override { return true; }
    void MoveBox(const QRectF &box) override;

private:
    void ShowFolder(int row);
    void PlaceNewPicture(const QString &path);

    PictureGround m_photo;
    QListWidget *m_folders;
    PictureStrip *m_pictures;
    QCheckBox *m_mirrored;
    int m_roomsRow = 0;
    QVariantMap m_values;
};

// The values of a frame for another picture. It lies there as usual unless the user gave it a place.
QVariantMap FrameValuesFor(QVariantMap values, const PictureGround &from, const PictureGround &to);

// A frame chosen by its picture, what fills the area around it, and the place of a cut-out shape.
class PhotoFramePage : public FilterPage
{
    Q_OBJECT
public:
    PhotoFramePage(const FilterKind &kind, const FilterPicture &picture);
    QVariantMap GetValues() const override;
    void SetValues(const QVariantMap &given) override;
    QString WhyNotReady() const override;
    std::optional<QRectF> GetBox() const override; // of a shape, while the sizes are in front
    bool KeepsShape() const override { return m_keepsShape->isChecked(); }
    void MoveBox(const QRectF &box) override;

private:
    QWidget *MakeStylePage(const FilterPicture &picture);
    QWidget *MakeFillPage();
    QWidget *MakeSizePage();
    CColorItemButton *AddColor(QWidget *panel, const QString &label);
    bool IsShape() const;
    void ShowStyle(int style);
    void ShowGradations(int chosen);
    void ShowPatterns(const QString &chosen);
    QRectF UsualPlace() const; // of the chosen frame, until the user moves it
    void FollowFrame();
    void ShowPlace();
    void SizeTyped(CNumEdit *edit);
    void Tell();

    QSizeF m_mm; // of the picture on the page
    QSize m_pixels;
    QTabWidget *m_tabs;
    QButtonGroup *m_styles, *m_fills;
    PictureStrip *m_frames, *m_textures;
    QStackedWidget *m_fillPanels;
    CColorItemButton *m_color, *m_start, *m_end, *m_front, *m_back;
    CThumbnailCtrl *m_gradations, *m_patterns;
    QWidget *m_sizes;
    CNumEdit *m_x, *m_y, *m_width, *m_height, *m_widthShare, *m_heightShare, *m_transparency;
    QCheckBox *m_keepsShape;
    QSlider *m_seeThrough;
    QRectF m_visible, m_place, m_usual; // shares of the picture
    int m_middle = 50;
    bool m_filling = false;
};
