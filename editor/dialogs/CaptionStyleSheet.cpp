/*
 * Edits the text styles of caption lines, one at a time, in a property sheet with a box to choose
 * the line. Choosing another line first stores the edits of the old one in m_styles and then shows
 * the new one; accepting stores the last. m_line says which style the pages currently show, so it
 * may change only between these two steps.
 */
#include "editor/dialogs/CaptionStyleSheet.h"

#include "editor/dialogs/ObjTextPage.h"
#include "editor/dialogs/StyleProperties.h"

#include <QComboBox>
#include <QVBoxLayout>

#include <span>

namespace {

// One entry of the box and the line whose style it edits. A fixedAlign replaces the stored
// alignment and locks its control: the first entry for equipment edits the style of Material and
// shows it aligned to the left.
struct Item
{
    const char16_t *name;
    CaptionLine line;
    std::optional<HAlign> fixedAlign = {};
};
constexpr Item frameItems[] = {{u"メーカー名", CaptionLine::Maker}, {u"品番", CaptionLine::PartNumber},
                               {u"品名", CaptionLine::Name},        {u"価格", CaptionLine::Price},
                               {u"単位", CaptionLine::Unit},        {u"部材", CaptionLine::Material},
                               {u"その他", CaptionLine::Other},     {u"スペック", CaptionLine::Spec},
                               {u"コメント", CaptionLine::Comment}, {u"テキスト", CaptionLine::Inserted}};
// Equipment has a quantity, a room and two prices in the places of lines that it does not have.
constexpr Item equipmentItems[] = {{u"数量", CaptionLine::Material, HAlign::Left},
                                   {u"部屋名", CaptionLine::Inserted, HAlign::Right},
                                   {u"メーカー名", CaptionLine::Maker},
                                   {u"品番", CaptionLine::PartNumber},
                                   {u"税込価格", CaptionLine::Price},
                                   {u"税抜価格", CaptionLine::Other},
                                   {u"品名", CaptionLine::Name},
                                   {u"スペック", CaptionLine::Spec},
                                   {u"コメント", CaptionLine::Comment}};

std::span<const Item> itemsOf(CGuideTextPropSheet::Mode mode)
{
    if (mode == CGuideTextPropSheet::Mode::Frames)
        return frameItems;
    return equipmentItems;
}

PROPINFO propertiesOf(const CaptionStyle &style, const Item &item)
{
    PROPINFO info;
    info.SetStyle(style.box);
    LoadTextStyle(info, style.text);
    if (item.fixedAlign)
        info.hAlign = item.fixedAlign;
    return info;
}

} // namespace

// m_line starts with the first item because OnSelectItem, called below, stores into it before
// anything was chosen.
CGuideTextPropSheet::CGuideTextPropSheet(const QString &caption, Mode mode, const Styles &styles, QWidget *parent)
    : CObjPropertySheet(caption, parent), m_mode(mode), m_styles(styles), m_items(new QComboBox),
      m_line(itemsOf(mode).front().line)
{
    for (const Item &item : itemsOf(mode))
        m_items->addItem(QString::fromUtf16(item.name));
    static_cast<QVBoxLayout *>(layout())->insertWidget(0, m_items, 0, Qt::AlignLeft);
    ObjPageOptions options;
    options.fillKinds = FillKind::None | FillKind::Solid;
    AddPages(ObjPage::Fill | ObjPage::Line | ObjPage::Text, propertiesOf(m_styles[m_line], itemsOf(mode).front()),
             options);
    OnSelectItem(0);
    // Connected last: filling the box already changes its index from -1 to 0, when there are no
    // pages yet.
    connect(m_items, &QComboBox::currentIndexChanged, this, &CGuideTextPropSheet::OnSelectItem);
}

void CGuideTextPropSheet::OnSelectItem(int index)
{
    // Has to run before m_line changes, or the edits would go to the newly chosen line.
    StoreItem();
    const Item &item = itemsOf(m_mode)[size_t(index)];
    m_line = item.line;
    ShowProperties(propertiesOf(m_styles[m_line], item));
    for (CObjPropPage *page : GetPages()) {
        if (auto *text = qobject_cast<CObjTextPage *>(page))
            text->EnableHorizontalAlign(!item.fixedAlign);
    }
}

void CGuideTextPropSheet::StoreItem()
{
    // Without changes there is no value, and the style stays untouched.
    if (const std::optional<PROPINFO> changes = GetChanges()) {
        ApplyChanges(m_styles[m_line].box, *changes);
        ApplyChanges(m_styles[m_line].text, *changes);
    }
}

void CGuideTextPropSheet::accept()
{
    CObjPropertySheet::accept();
    // The base class decides whether the sheet is accepted. Only then are the edits of the line in
    // view stored.
    if (result() == Accepted)
        StoreItem();
}
