#include "editor/dialogs/properties/ObjPropertySheet.h"

#include "common/DialogParts.h"
#include "common/Look.h"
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

#include <QTabWidget>
#include <QVBoxLayout>

using namespace Qt::StringLiterals;

namespace {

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

CObjPropertySheet::CObjPropertySheet(const QString &caption, QWidget *parent) : QDialog(parent), m_tabs(new QTabWidget)
{
    setWindowTitle(caption);
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(Space::around, Space::around, Space::around, Space::around);
    layout->setSpacing(Space::around);
    layout->addWidget(m_tabs);
    layout->addWidget(MakeOkCancel(this));
    connect(m_tabs, &QTabWidget::currentChanged, this, &CObjPropertySheet::ChangePage);
}

int CObjPropertySheet::KnownPages()
{
    int mask = 0;
    for (const auto &entry : pages)
        mask |= entry.bit;
    return mask;
}

void CObjPropertySheet::AddPages(int mask, const PROPINFO &info, const ObjPageOptions &options)
{
    m_changingPage = true;
    for (const auto &entry : pages) {
        if (!(mask & entry.bit) || (entry.with & ~mask) || (entry.without & mask))
            continue;
        CObjPropPage *page = entry.make(options);
        m_tabs->addTab(page, QString::fromUtf16(entry.title));
    }
    m_changingPage = false;
    ShowProperties(info);
}

void CObjPropertySheet::ShowProperties(const PROPINFO &info)
{
    m_shown = PROPINFO();
    for (CObjPropPage *page : GetPages()) {
        page->LoadProperties(info);
        page->StoreProperties(m_shown);
    }
}

QList<CObjPropPage *> CObjPropertySheet::GetPages() const
{
    QList<CObjPropPage *> all;
    for (int i = 0; i < m_tabs->count(); ++i)
        all += static_cast<CObjPropPage *>(m_tabs->widget(i));
    return all;
}

std::optional<PROPINFO> CObjPropertySheet::GetChanges() const
{
    PROPINFO info;
    for (const CObjPropPage *page : GetPages())
        page->StoreProperties(info);
    return info.DropSame(m_shown) ? std::optional(info) : std::nullopt;
}

// A page with a wrong entry stays in front.
void CObjPropertySheet::ChangePage(int index)
{
    if (m_changingPage || index == m_current)
        return;
    m_changingPage = true;
    m_tabs->setCurrentIndex(m_current);
    if (GetPages()[m_current]->Validate()) {
        m_tabs->setCurrentIndex(index);
        m_current = index;
    }
    m_changingPage = false;
}

void CObjPropertySheet::accept()
{
    const QList<CObjPropPage *> all = GetPages();
    if (all.isEmpty() || all[m_current]->Validate())
        QDialog::accept();
}
