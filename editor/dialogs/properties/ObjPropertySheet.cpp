/*
 * Builds the property sheet from a mask of page bits and finds out what the user changed. AddPages
 * makes the tabs from the table and hands over to ShowProperties, which loads each page and at
 * once reads it back into m_shown. GetChanges reads the pages again and drops what equals m_shown,
 * so rounding by the controls counts as no change.
 */
#include "editor/dialogs/properties/ObjPropertySheet.h"

#include "editor/dialogs/GuideOptionDlg.h"
#include "editor/dialogs/properties/EquipMarkPage.h"
#include "editor/dialogs/properties/IGCombinePage.h"
#include "editor/dialogs/properties/MetaPage.h"
#include "editor/dialogs/properties/ObjGroupPages.h"
#include "editor/dialogs/properties/ObjMeasureLinePage.h"
#include "editor/dialogs/properties/ObjPositionPage.h"
#include "editor/dialogs/properties/ObjShadowPage.h"
#include "editor/dialogs/properties/ObjShapePages.h"
#include "editor/dialogs/properties/ObjTermPage.h"
#include "editor/dialogs/properties/ObjTextPage.h"

namespace {

// Gives each page class in the table a function of one signature, since a constructor has no
// address to put there.
template <class Page>
CObjPropPage *make(const ObjPageOptions &options)
{
    return new Page(options);
}

// In the order of the tabs. Some change their place with what else there is.
constexpr struct
{
    int bit;
    const char16_t *title;
    CObjPropPage *(*make)(const ObjPageOptions &options);
    // Both are masks: all of "with" must be in the sheet, and nothing of "without". Paired entries
    // let a page sit in one of two places: GroupFrame comes first in a sheet without Line, and
    // after Shadow in one with it.
    int with = 0, without = 0; // other pages
} pages[] = {
    {ObjPage::GroupFrame, u"枠線", make<CObjGroupFramePage>, 0, ObjPage::Line},
    {ObjPage::GroupFill, u"枠塗りつぶし", make<CObjGroupFillPage>, 0, ObjPage::Line},
    {ObjPage::Fill, u"塗りつぶし", make<CObjFillPage>},
    {ObjPage::Line, u"線", make<CObjLinePage>},
    {ObjPage::Size, u"サイズ", make<CObjPositionPage>},
    {ObjPage::Shadow, u"影", make<CShadowDlg>},
    {ObjPage::GroupFrame, u"枠線", make<CObjGroupFramePage>, ObjPage::Line},
    {ObjPage::GroupFill, u"枠塗りつぶし", make<CObjGroupFillPage>, ObjPage::Line},
    {ObjPage::Arrows, u"矢印", make<CObjTermPage>, 0, ObjPage::Mark},
    {ObjPage::Fold, u"折れ線", make<CObjFoldPage>},
    {ObjPage::Polygon, u"多角形", make<CObjPolygonPage>},
    {ObjPage::Slant, u"斜変形", make<CObjSlantPage>},
    {ObjPage::Leader, u"引出線", make<CGuideOptionDlg>},
    {ObjPage::Colors, u"色変更", make<CMetaPage>},
    {ObjPage::Mark, u"マーク", make<CEquipMarkPage>},
    {ObjPage::MarkColor, u"マーク色", make<CIGCombinePage>},
    {ObjPage::Arrows, u"矢印", make<CObjTermPage>, ObjPage::Mark},
    {ObjPage::Text, u"テキスト", make<CObjTextPage>},
    {ObjPage::MeasureLine, u"寸法線", make<CObjMeasureLinePage>},
};

} // namespace

int CObjPropertySheet::KnownPages()
{
    int mask = 0;
    for (const auto &entry : pages)
        mask |= entry.bit;
    return mask;
}

void CObjPropertySheet::AddPages(int mask, const PROPINFO &info, const ObjPageOptions &options)
{
    for (const auto &entry : pages) {
        if (!(mask & entry.bit) || (entry.with & ~mask) || (entry.without & mask))
            continue;
        AddTab(entry.make(options), QString::fromUtf16(entry.title));
    }
    ShowProperties(info);
}

void CObjPropertySheet::ShowProperties(const PROPINFO &info)
{
    // Starts empty because pages leave out empty controls; values from an earlier call would stay
    // and could hide changes.
    m_shown = PROPINFO();
    for (CObjPropPage *page : GetPages()) {
        page->LoadProperties(info);
        page->StoreProperties(m_shown);
    }
}

std::optional<PROPINFO> CObjPropertySheet::GetChanges() const
{
    PROPINFO info;
    for (const CObjPropPage *page : GetPages())
        page->StoreProperties(info);
    return info.DropSame(m_shown) ? std::optional(info) : std::nullopt;
}
