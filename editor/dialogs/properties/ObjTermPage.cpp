#include "editor/dialogs/properties/ObjTermPage.h"

#include "common/ColorButton.h"
#include "common/Combos.h"
#include "common/DialogParts.h"
#include "common/Look.h"
#include "common/NumEdit.h"

using namespace Qt::StringLiterals;

namespace {

int headIndex(const PROPINFO::Head &head)
{
    if (head.kind == LineEnd::None)
        return 0;
    if (head.kind == LineEnd::Round)
        return 5;
    if (head.kind != LineEnd::Arrow || head.length.value_or(0) <= 0 || head.width.value_or(0) == 0 || !head.centre)
        return -1;
    const int centre = *head.centre;
    return centre == 0 ? 1 : centre < 100 ? 2 : centre == 100 ? 3 : 4;
}

} // namespace

LineEnd PresetLineEnd(int index)
{
    constexpr int presets[][4] = {{LineEnd::None, 0, 0, 0},        {LineEnd::Arrow, 500, 1000, 0},
                                  {LineEnd::Arrow, 500, 1000, 50}, {LineEnd::Arrow, 500, 1000, 100},
                                  {LineEnd::Arrow, 500, 500, 200}, {LineEnd::Round, 1000, 0, 0}};
    LineEnd end;
    end.kind = presets[index][0];
    end.width = presets[index][1];
    end.length = presets[index][2];
    end.centre = presets[index][3];
    return end;
}

CObjTermPage::CObjTermPage(const ObjPageOptions &options, QWidget *parent) : CObjPropPage(parent), m_options(options)
{
    InRow(this, {{MakeEnd(m_start, true), 0, Qt::AlignTop}, {MakeEnd(m_end, false), 0, Qt::AlignTop}, {}},
          Space::around);
}

QWidget *CObjTermPage::MakeEnd(End &end, bool start)
{
    end.head = new CTermCombo(start ? CTermCombo::Start : CTermCombo::Finish);
    end.width = MakeNumber(0, 1000, u"％"_s, 0);
    end.length = MakeNumber(0, 1000, u"％"_s, 0);
    end.centre = MakeNumber(0, 200, u"％"_s, 0);
    end.fill = new CColorItemButton;
    end.line = new CColorItemButton;
    for (CColorItemButton *button : {end.fill, end.line})
        button->SetDocumentColors(m_options.documentColors);

    connect(end.head, &QComboBox::activated, this, [this, &end] { OnSelectHead(end); });
    return MakeFieldGroup(start ? u"始点"_s : u"終点"_s, {{start ? u"始点(&B):"_s : u"終点(&E):"_s, end.head},
                                                          {start ? u"幅(&W):"_s : u"幅(&D):"_s, end.width},
                                                          {start ? u"長さ(&L):"_s : u"長さ(&G):"_s, end.length},
                                                          {start ? u"中心(&C):"_s : u"中心(&T):"_s, end.centre},
                                                          {start ? u"色(&A):"_s : u"色(&R):"_s, end.fill},
                                                          {start ? u"線色(&F):"_s : u"線色(&M):"_s, end.line}});
}

void CObjTermPage::OnSelectHead(const End &end)
{
    const int index = end.head->currentIndex();
    if (index < 0)
        return;
    const LineEnd preset = PresetLineEnd(index);
    end.width->SetValue(preset.width);
    end.length->SetValue(preset.length);
    end.centre->SetValue(preset.centre);
    EnableOptions(end);
}

void CObjTermPage::EnableOptions(const End &end)
{
    const int index = end.head->currentIndex();
    const bool on = index != 0, round = index == 5;
    for (QWidget *field : std::initializer_list<QWidget *>{end.width, end.fill, end.line})
        field->setEnabled(on);
    end.length->setEnabled(on && !round);
    end.centre->setEnabled(on && !round);
}

void CObjTermPage::LoadProperties(const PROPINFO &info)
{
    Load(m_start, info.startHead, info);
    Load(m_end, info.endHead, info);
}

void CObjTermPage::StoreProperties(PROPINFO &info) const
{
    Store(m_start, info.startHead);
    Store(m_end, info.endHead);
}

void CObjTermPage::Load(const End &end, const PROPINFO::Head &head, const PROPINFO &info)
{
    end.head->setCurrentIndex(headIndex(head));
    ShowNumber(end.width, head.width);
    ShowNumber(end.length, head.length);
    ShowNumber(end.centre, head.centre);
    // A head without colours of its own has those of the line.
    for (const auto &[button, color] : {std::pair{end.fill, head.fillColor}, {end.line, head.lineColor}})
        button->SetColor(color.value_or(info.lineColor.value_or(Qt::black)));
    EnableOptions(end);
}

void CObjTermPage::Store(const End &end, PROPINFO::Head &head)
{
    if (const int index = end.head->currentIndex(); index >= 0)
        head.kind = PresetLineEnd(index).kind;
    TakeNumber(end.width, head.width);
    TakeNumber(end.length, head.length);
    TakeNumber(end.centre, head.centre);
    if (end.fill->IsChanged())
        head.fillColor = end.fill->GetColor();
    if (end.line->IsChanged())
        head.lineColor = end.line->GetColor();
}
