#pragma once

#include "editor/dialogs/properties/ObjPropPage.h"
#include "editor/drawobj/ObjPages.h"

// The attributes of one object, of several, or of new ones. Only what the user changes is told afterwards.
//     CObjPropertySheet sheet(u"線分"_s, parent);
//     sheet.AddPages(ObjPage::Line | ObjPage::Arrows, info, {});
//     if (const std::optional<PROPINFO> changes = sheet.Ask())
//         use(*changes);
class CObjPropertySheet : public CPropertySheet2
{
    Q_OBJECT
public:
    using CPropertySheet2::CPropertySheet2;

    static int KnownPages(); // every page that there is
    void AddPages(int mask, const PROPINFO &info, const ObjPageOptions &options);
    QList<CObjPropPage *> GetPages() const { return PagesAs<CObjPropPage>(); }
    // None when everything is as it was.
    std::optional<PROPINFO> GetChanges() const;
    std::optional<PROPINFO> Ask() { return exec() == Accepted ? GetChanges() : std::nullopt; }

protected:
    // Other attributes in the same pages; changes count from here on.
    void ShowProperties(const PROPINFO &info);

private:
    PROPINFO m_shown; // what the pages showed at first
};
