#pragma once

#include "filterdlg/FilterPage.h"

class QCheckBox;
class QListWidget;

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
