#pragma once

#include "editor/dialogs/properties/ObjPropPage.h"

class QButtonGroup;

// How many corners a regular polygon has.
class CObjPolygonPage : public CObjPropPage
{
    Q_OBJECT
public:
    explicit CObjPolygonPage(const ObjPageOptions &options, QWidget *parent = nullptr);
    void LoadProperties(const PROPINFO &info) override;
    void StoreProperties(PROPINFO &info) const override;

private:
    CNumEdit *m_corners;
};

// To which side a corner line turns.
class CObjFoldPage : public CObjPropPage
{
    Q_OBJECT
public:
    explicit CObjFoldPage(const ObjPageOptions &options, QWidget *parent = nullptr);
    void LoadProperties(const PROPINFO &info) override;
    void StoreProperties(PROPINFO &info) const override;

private:
    QButtonGroup *m_side;
    int m_form = 0; // 6 for lines of the second form, whose codes are 6 and 7
};

// How far an object leans.
class CObjSlantPage : public CObjPropPage
{
    Q_OBJECT
public:
    explicit CObjSlantPage(const ObjPageOptions &options, QWidget *parent = nullptr);
    void LoadProperties(const PROPINFO &info) override;
    void StoreProperties(PROPINFO &info) const override;

private:
    CNumEdit *m_y, *m_x;
};
