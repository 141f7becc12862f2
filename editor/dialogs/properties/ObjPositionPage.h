#pragma once

#include "editor/dialogs/properties/ObjPropPage.h"

#include <QHash>

class QCheckBox;

// Where an object lies, how large it is and how it is turned.
class CObjPositionPage : public CObjPropPage
{
    Q_OBJECT
public:
    explicit CObjPositionPage(const ObjPageOptions &options, QWidget *parent = nullptr);
    void LoadProperties(const PROPINFO &info) override;
    void StoreProperties(PROPINFO &info) const override;

private:
    // One of the two sizes: in millimetres and in percent of what it was when the page opened.
    struct Size
    {
        CNumEdit *mm, *percent;
        std::optional<double> base;
    };
    void AddSize(Size &size, Size &other);
    void OnMmChanged(Size &size, Size &other);
    void OnPercentChanged(Size &size, Size &other);
    void OnLockAspect(bool on);
    void RememberSizes();

    ObjPageOptions m_options;
    CNumEdit *m_x, *m_y, *m_angle;
    Size m_height{}, m_width{};
    QHash<const CNumEdit *, std::optional<double>> m_shown; // the fields of both, as they were last brought in line
    QCheckBox *m_lock;
    QWidget *m_place, *m_turn;
    bool m_flippedX = false, m_flippedY = false;
};
