/*
 * Edits lists of styles, one item at a time: the captions below pictures, and the arrows of air
 * flow. Each sheet holds its own copy of the styles. LoadItem turns the style of an item into
 * properties for the pages, StoreItem writes the changes back into the copy, and the caller
 * fetches it with GetStyles. The index of an item is the only link between its name and its style,
 * so both have to keep the same order.
 */
#include "editor/dialogs/properties/CaptionStyleSheet.h"

#include "editor/dialogs/properties/ObjTextPage.h"
#include "editor/dialogs/properties/StyleProperties.h"
#include "editor/frames/Captions.h"

using namespace Qt::StringLiterals;

namespace {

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
    // The pointer to member picks which name of a caption is shown, so one loop serves both modes.
    // m_lines gets one entry for each name.
    const auto list = mode == Mode::EquipmentFrames ? &CaptionKind::ofEquipment : &CaptionKind::ofFrames;
    for (const CaptionKind &kind : CaptionsIn(list)) {
        m_lines += kind.line;
        names += QString::fromUtf16((kind.*list).name);
    }
    AddItems(names, ObjPage::Fill | ObjPage::Line | ObjPage::Text, plainFills());
}

PROPINFO CGuideTextPropSheet::LoadItem(int index)
{
    const CaptionLine line = m_lines[index];
    const CaptionStyle &style = m_styles[line];
    PROPINFO info;
    info.SetStyle(style.box);
    LoadTextStyle(info, style.text);
    // Quantity and room of equipment share their lines with others.
    const bool isFixed = m_mode == Mode::EquipmentFrames &&
                         (line == CaptionLine::Other || line == CaptionLine::Inserted);
    if (isFixed)
        info.hAlign = line == CaptionLine::Other ? HAlign::Left : HAlign::Right;
    // Set both ways, since the item loaded before may have switched it off.
    for (CObjPropPage *page : GetPages())
        if (auto *text = qobject_cast<CObjTextPage *>(page))
            text->EnableHorizontalAlign(!isFixed);
    return info;
}

void CGuideTextPropSheet::StoreItem(int index, const PROPINFO &changes)
{
    CaptionStyle &style = m_styles[m_lines[index]];
    ApplyChanges(style.box, changes);
    ApplyChanges(style.text, changes);
}

CWindflowsPropSheet::CWindflowsPropSheet(const QString &caption, const Styles &styles, QWidget *parent)
    : StyleListSheet(caption, parent), m_styles(styles)
{
    ObjPageOptions options;
    options.fillKinds = FillKind::None | FillKind::Solid | FillKind::Gradation;
    options.positionEditable = options.angleEditable = false;
    // The position of a caption here is its index into m_styles.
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
    // The pages get the size times ten: a width of 12 becomes 120 here, and StoreItem divides it
    // back to 12.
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
