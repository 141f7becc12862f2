#include "editor/dialogs/properties/ObjTextPage.h"

#include "common/DialogParts.h"
#include "common/Look.h"

#include <QButtonGroup>
#include <QCheckBox>
#include <QFormLayout>
#include <QGroupBox>
#include <QLabel>
#include <QRadioButton>

using namespace Qt::StringLiterals;

CObjTextPage::CObjTextPage(const ObjPageOptions &options, QWidget *parent) : CObjPropPage(parent), m_options(options)
{
    auto *layout = new QGridLayout(this);
    layout->setSpacing(Space::around);
    layout->addWidget(MakeFontGroup(), 0, 0);
    layout->addWidget(MakePlaceGroup(), 0, 1);
    layout->addWidget(MakeMarginGroup(), 1, 0);
    layout->addWidget(MakeFitGroup(), 1, 1);
    layout->setColumnStretch(2, 1);
    layout->setRowStretch(2, 1);

    if (!options.textStyleEditable) {
        for (QWidget *field :
             std::initializer_list<QWidget *>{m_font.bold, m_font.underline, m_font.lineSpacing, m_vAlign, m_hAlign})
            field->setEnabled(false);
        for (CNumEdit *margin : m_margins)
            margin->setEnabled(false);
        for (QAbstractButton *fit : m_fit->buttons())
            fit->setEnabled(false);
    }
}

QWidget *CObjTextPage::MakeFontGroup()
{
    m_font.face->setMinimumWidth(200);
    m_font.color->SetDocumentColors(m_options.documentColors);
    auto *group = new QGroupBox(u"文字"_s);
    auto *form = new QFormLayout(group);
    form->addRow(u"フォント(&F):"_s, m_font.face);
    form->addRow(
        MakeLabel(u"サイズ(&S):"_s, m_font.size),
        InRow({{m_font.size, 1}, new QLabel(u"pt"_s), Space::rows, m_font.bold, m_font.italic, m_font.underline},
              Space::inside));
    form->addRow(u"カラー(&C):"_s, m_font.color);
    form->addRow(u"文字間(&M):"_s, m_font.charSpacing);
    form->addRow(u"行間(&N):"_s, m_font.lineSpacing);
    return group;
}

QWidget *CObjTextPage::MakePlaceGroup()
{
    m_hAlign = new QComboBox;
    m_hAlign->addItems({u"左揃え"_s, u"中央揃え"_s, u"右揃え"_s});
    m_vAlign = new QComboBox;
    m_vAlign->addItems({u"上揃え"_s, u"中央揃え"_s, u"下揃え"_s});
    m_halfWidth = new QCheckBox(u"半角文字"_s);
    auto *group = new QGroupBox(u"配置"_s);
    auto *form = new QFormLayout(group);
    form->addRow(u"水平(&H):"_s, m_hAlign);
    form->addRow(u"垂直(&V):"_s, m_vAlign);
    form->addRow(m_halfWidth);
    return group;
}

QWidget *CObjTextPage::MakeMarginGroup()
{
    auto *group = new QGroupBox(u"内部の余白"_s);
    auto *grid = new QGridLayout(group);
    const QString captions[] = {u"左(&L):"_s, u"上(&T):"_s, u"右(&R):"_s, u"下(&B):"_s};
    for (int i = 0; i < 4; ++i) {
        m_margins[size_t(i)] = MakeNumber(0, 500, u"mm"_s);
        grid->addWidget(MakeLabel(captions[i], m_margins[size_t(i)]), i / 2, i % 2 * 2);
        grid->addWidget(m_margins[size_t(i)], i / 2, i % 2 * 2 + 1);
    }
    return group;
}

QWidget *CObjTextPage::MakeFitGroup()
{
    auto *group = new QGroupBox(u"自動調整"_s);
    auto *column = new QVBoxLayout(group);
    m_fit = new QButtonGroup(this);
    for (const auto &[mode, caption] : {std::pair{TextFit::None, u"なし(&D)"_s},
                                        {TextFit::BoxFollowsText, u"図形調整(&P)"_s},
                                        {TextFit::TextShrinks, u"フォント調整(&O)"_s}}) {
        auto *button = new QRadioButton(caption);
        m_fit->addButton(button, int(mode));
        column->addWidget(button);
    }
    return group;
}

void CObjTextPage::LoadProperties(const PROPINFO &info)
{
    m_font.Show(info.GetCharAttributes());
    if (!info.pointSize && m_options.smallestSize)
        m_font.size->SetSmallest(*m_options.smallestSize);
    m_hAlign->setCurrentIndex(info.hAlign ? int(*info.hAlign) : -1);
    m_vAlign->setCurrentIndex(info.vAlign ? int(*info.vAlign) : -1);
    const std::optional<double> margins[] = {info.marginLeft, info.marginTop, info.marginRight, info.marginBottom};
    for (size_t i = 0; i < 4; ++i)
        ShowNumber(m_margins[i], margins[i]);
    SelectButton(*m_fit, info.fitMode ? std::optional(int(*info.fitMode)) : std::nullopt);
    m_halfWidth->setVisible(info.halfWidthUpright.has_value());
    m_halfWidth->setChecked(info.halfWidthUpright.value_or(false));
}

void CObjTextPage::StoreProperties(PROPINFO &info) const
{
    m_font.Take(info);
    if (m_hAlign->currentIndex() >= 0)
        info.hAlign = HAlign(m_hAlign->currentIndex());
    if (m_vAlign->currentIndex() >= 0)
        info.vAlign = VAlign(m_vAlign->currentIndex());
    std::optional<double> *margins[] = {&info.marginLeft, &info.marginTop, &info.marginRight, &info.marginBottom};
    for (size_t i = 0; i < 4; ++i)
        TakeNumber(m_margins[i], *margins[i]);
    if (m_fit->checkedButton())
        info.fitMode = TextFit(m_fit->checkedId());
    if (!m_halfWidth->isHidden())
        info.halfWidthUpright = m_halfWidth->isChecked();
}
