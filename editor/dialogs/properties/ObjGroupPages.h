#pragma once

#include "editor/dialogs/properties/ObjFillPage.h"
#include "editor/dialogs/properties/ObjLinePage.h"

// The line around the members of a group, and its distance from them.
class CObjGroupFramePage : public CObjLinePage
{
    Q_OBJECT
public:
    explicit CObjGroupFramePage(const ObjPageOptions &options, QWidget *parent = nullptr);
    void LoadProperties(const PROPINFO &info) override;
    void StoreProperties(PROPINFO &info) const override;

private:
    CNumEdit *m_margin;
};

// What lies behind the members of a group: nothing or a colour.
class CObjGroupFillPage : public CObjFillPage
{
    Q_OBJECT
public:
    explicit CObjGroupFillPage(const ObjPageOptions &options, QWidget *parent = nullptr);
    void LoadProperties(const PROPINFO &info) override { CObjFillPage::LoadProperties(info.GetGroupBox()); }
    void StoreProperties(PROPINFO &info) const override;
};
