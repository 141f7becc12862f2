/*
 * Switches one set of property pages between several items, writing the changes of the shown item
 * back before another is loaded or after the sheet was accepted.
 */
#include "editor/dialogs/properties/StyleListSheet.h"

#include <QComboBox>
#include <QVBoxLayout>

StyleListSheet::StyleListSheet(const QString &caption, QWidget *parent)
    : CObjPropertySheet(caption, parent), m_items(new QComboBox)
{
    static_cast<QVBoxLayout *>(layout())->insertWidget(0, m_items, 0, Qt::AlignLeft);
}

void StyleListSheet::AddItems(const QStringList &names, int pages, const ObjPageOptions &options)
{
    m_items->addItems(names);
    AddPages(pages, {}, options);
    ShowProperties(LoadItem(m_shown));
    // Connected last, so that filling the list does not store or load anything.
    connect(m_items, &QComboBox::currentIndexChanged, this, &StyleListSheet::OnSelectItem);
}

void StyleListSheet::OnSelectItem(int item)
{
    // Must run while m_shown still names the old item.
    StoreShown();
    m_shown = item;
    ShowProperties(LoadItem(item));
}

void StyleListSheet::StoreShown()
{
    if (const std::optional<PROPINFO> changes = GetChanges())
        StoreItem(m_shown, *changes);
}

void StyleListSheet::accept()
{
    CObjPropertySheet::accept();
    // The base class may refuse to close.
    if (result() == Accepted)
        StoreShown();
}
