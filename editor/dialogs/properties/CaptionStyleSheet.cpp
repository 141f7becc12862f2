#include "editor/dialogs/properties/CaptionStyleSheet.h"

#include "editor/dialogs/properties/ObjTextPage.h"
#include "editor/dialogs/properties/StyleProperties.h"

#include <span>

using namespace Qt::StringLiterals;

namespace {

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
constexpr Item equipmentItems[] = {{u"数量", CaptionLine::Other, HAlign::Left},
                                   {u"部屋名", CaptionLine::Inserted, HAlign::Right},
                                   {u"メーカー名", CaptionLine::Maker},
                                   {u"品番", CaptionLine::PartNumber},
                                   {u"税込価格", CaptionLine::Price},
                                   {u"税抜価格", CaptionLine::Unit},
                                   {u"品名", CaptionLine::Name},
                                   {u"スペック", CaptionLine::Spec},
                                   {u"コメント", CaptionLine::Comment}};

std::span<const Item> itemsOf(CGuideTextPropSheet::Mode mode)
{
    if (mode == CGuideTextPropSheet::Mode::Frames)
        return frameItems;
    return equipmentItems;
}

ObjPageOptions plainFills()
{
    ObjPageOptions options;
    options.fillKinds = FillKind::None | FillKind::Solid;
    return options;
}

} // namespace

CGuideTextPropSheet::CGuideTextPropSheet(const QString &caption, Mode mode, const Styles &styles, QWidget *parent)
    : StyleListSheet(caption, parent), m_mode(mode), m_styles(styles)
{
    QStringList names;
    for (const Item &item : itemsOf(mode))
        names += QString::fromUtf16(item.name);
    AddItems(names, ObjPage::Fill | ObjPage::Line | ObjPage::Text, plainFills());
}

PROPINFO CGuideTextPropSheet::LoadItem(int index)
{
    const Item &item = itemsOf(m_mode)[size_t(index)];
    const CaptionStyle &style = m_styles[item.line];
    PROPINFO info;
    info.SetStyle(style.box);
    LoadTextStyle(info, style.text);
    if (item.fixedAlign)
        info.hAlign = item.fixedAlign;
    for (CObjPropPage *page : GetPages())
        if (auto *text = qobject_cast<CObjTextPage *>(page))
            text->EnableHorizontalAlign(!item.fixedAlign);
    return info;
}

void CGuideTextPropSheet::StoreItem(int index, const PROPINFO &changes)
{
    CaptionStyle &style = m_styles[itemsOf(m_mode)[size_t(index)].line];
    ApplyChanges(style.box, changes);
    ApplyChanges(style.text, changes);
}

CWindflowsPropSheet::CWindflowsPropSheet(const QString &caption, const Styles &styles, QWidget *parent)
    : StyleListSheet(caption, parent), m_styles(styles)
{
    ObjPageOptions options;
    options.fillKinds = FillKind::None | FillKind::Solid | FillKind::Gradation;
    options.positionEditable = options.angleEditable = false;
    AddItems({u"特大"_s, u"大"_s, u"中"_s, u"小"_s, u"吹抜"_s}, ObjPage::Fill | ObjPage::Line | ObjPage::Size, options);
}

PROPINFO CWindflowsPropSheet::LoadItem(int index)
{
    const WindArrowDefaults &arrow = m_styles.at(size_t(index));
    PROPINFO info;
    info.SetStyle(arrow.style);
    info.transparencyAllowed = false;
    info.gradation->kind = GradationKind(arrow.gradation);
    info.gradation->color1 = fromColorRef(arrow.color1);
    info.gradation->color2 = fromColorRef(arrow.color2);
    info.gradation->midPoint = arrow.midPoint;
    info.width = arrow.width * 10;
    info.height = arrow.height * 10;
    return info;
}

void CWindflowsPropSheet::StoreItem(int index, const PROPINFO &changes)
{
    WindArrowDefaults &arrow = m_styles.at(size_t(index));
    ApplyChanges(arrow.style, changes);
    if (changes.gradation) {
        arrow.gradation = int(changes.gradation->kind);
        arrow.color1 = toColorRef(changes.gradation->color1);
        arrow.color2 = toColorRef(changes.gradation->color2);
        arrow.midPoint = changes.gradation->midPoint;
    }
    arrow.width = changes.width.value_or(arrow.width * 10) / 10;
    arrow.height = changes.height.value_or(arrow.height * 10) / 10;
}
