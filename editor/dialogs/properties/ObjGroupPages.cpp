/*
 * Reuses the line and fill pages for the box around a group. The box is taken out of the record as
 * a record of its own, the base class shows or fills that one, and storing puts it back. The
 * margin has no place in the base page and goes straight between its field and info.groupBox.
 */
#include "editor/dialogs/properties/ObjGroupPages.h"

#include "common/NumEdit.h"

using namespace Qt::StringLiterals;

namespace {

ObjPageOptions plainFills(ObjPageOptions options)
{
    options.fillKinds = FillKind::None | FillKind::Solid;
    return options;
}

} // namespace

CObjGroupFramePage::CObjGroupFramePage(const ObjPageOptions &options, QWidget *parent)
    : CObjLinePage(WithoutTransparency(options), parent), m_margin(MakeNumber(0, 5000, u"mm"_s, 2))
{
    m_margin->setFixedWidth(140);
    AddDetail(u"オフセット(&O):"_s, m_margin);
}

void CObjGroupFramePage::LoadProperties(const PROPINFO &info)
{
    CObjLinePage::LoadProperties(info.GetGroupBox());
    ShowNumber(m_margin, info.groupBox.margin);
}

void CObjGroupFramePage::StoreProperties(PROPINFO &info) const
{
    // Starts from the box in info, since controls that are empty leave attributes as they are.
    PROPINFO box = info.GetGroupBox();
    CObjLinePage::StoreProperties(box);
    info.SetGroupBox(box);
    TakeNumber(m_margin, info.groupBox.margin);
}

CObjGroupFillPage::CObjGroupFillPage(const ObjPageOptions &options, QWidget *parent)
    : CObjFillPage(plainFills(options), parent)
{}

void CObjGroupFillPage::StoreProperties(PROPINFO &info) const
{
    PROPINFO box = info.GetGroupBox();
    CObjFillPage::StoreProperties(box);
    info.SetGroupBox(box);
}
