/*
 * Edits the effect, offsets, spacing, border and color of art text beside a sample letter. Show
 * fills the fields from a style, GetStyle reads them back, and ShowSample paints from GetStyle, so
 * the fields must be filled before it runs. A spacing between two choices, or the color of a style
 * that stays plain, is returned as it came in.
 */
#include "editor/dialogs/text/GlyphOption.h"

#include "common/ColorButton.h"
#include "common/DialogParts.h"
#include "common/Look.h"
#include "common/NumEdit.h"
#include "editor/text/DrawGlyphPaths.h"
#include "platform/ColorRef.h"

#include <QCheckBox>
#include <QComboBox>
#include <QFormLayout>
#include <QLabel>
#include <QLineEdit>
#include <QPainter>

using namespace Qt::StringLiterals;

namespace {

constexpr int spacings[] = {90, 95, 100, 105, 110}; // percent
// Offsets are stored in tenths of a millimetre: 7 is shown as 0.7.
constexpr double unitsPerMm = 10;
constexpr quint32 visibleBehindLetters = 0xA0A0A0; // most are black

// Gives the place of the nearest choice: 97 is 2 away from 95 and 3 from 100, so place 1. The
// items of the combo box must keep the order of spacings.
int placeOfSpacing(int percent)
{
    return int(std::ranges::min_element(spacings, {}, [&](int one) { return std::abs(one - percent); }) - spacings);
}

const NumberRule offsets{-100, 100, 1};

} // namespace

CGlyphOption::CGlyphOption(const GlyphStyle &style, int spacing, double pointSize, QWidget *parent)
    : CDialog2(parent), m_carried(style), m_spacingBefore(spacing), m_pointSize(pointSize),
      m_effect(new QButtonGroup(this)), m_offsetX(new CNumEdit(offsets, u"mm"_s)),
      m_offsetY(new CNumEdit(offsets, u"mm"_s)), m_spacing(new QComboBox), m_border(new QComboBox),
      m_hollow(new QCheckBox(u"アウトライン文字"_s)), m_color(new CColorItemButton), m_sample(new QLabel)
{
    setWindowTitle(u"オプションの指定"_s);
    m_spacing->addItems({u"より狭く"_s, u"狭く"_s, u"標準"_s, u"広く"_s, u"より広く"_s});
    m_border->addItems({u"なし"_s, u"極細線"_s, u"細線"_s, u"中太線"_s, u"太線"_s, u"極太線"_s});
    m_sample->setFixedSize(220, 220);
    m_sample->setFrameShape(QFrame::StyledPanel);

    auto *form = new QFormLayout;
    form->setVerticalSpacing(Space::rows);
    form->addRow(MakeRadioRow(
        m_effect,
        {{GlyphStyle::None, u"なし"_s}, {GlyphStyle::Shadow, u"影文字"_s}, {GlyphStyle::Solid, u"立体文字"_s}}));
    form->addRow(u"水平:"_s, m_offsetX);
    form->addRow(u"垂直:"_s, m_offsetY);
    form->addRow(u"文字間隔:"_s, m_spacing);
    form->addRow(u"縁取り:"_s, m_border);
    form->addRow(m_hollow);
    form->addRow(u"オプション色:"_s, m_color);
    QPushButton *initial = MakeButton(u"初期設定"_s);
    form->addRow(initial);

    auto *columns = InRow({form, {m_sample, 0, Qt::AlignTop}}, Space::around);
    MakeColumn(this, {columns, MakeOkCancel(this)})->setSizeConstraint(QLayout::SetFixedSize);

    GlyphStyle shown = style;
    // Only the shown copy gets this color; m_carried keeps the style as given, so GetStyle can
    // hand it back.
    if (style == GlyphStyle())
        shown.color = visibleBehindLetters;
    // Comes before the connections below, so filling the fields sets off no redraws; Show draws
    // once itself.
    Show(shown, spacing);
    connect(m_effect, &QButtonGroup::idClicked, this, &CGlyphOption::EffectChosen);
    // Connects to the line edit inside, so the sample follows the typing. The spacing has no
    // connection, as a single letter cannot show it.
    for (const CNumEdit *offset : {m_offsetX, m_offsetY})
        connect(offset->findChild<QLineEdit *>(), &QLineEdit::textChanged, this, &CGlyphOption::ShowSample);
    connect(m_border, &QComboBox::currentIndexChanged, this, &CGlyphOption::ShowSample);
    connect(m_hollow, &QCheckBox::toggled, this, &CGlyphOption::ShowSample);
    connect(m_color, &CColorItemButton::colorChosen, this, &CGlyphOption::ShowSample);
    connect(initial, &QPushButton::clicked, this, [this] {
        GlyphStyle plain;
        plain.color = toColorRef(m_color->GetColor());
        Show(plain, 100);
    });
}

void CGlyphOption::Show(const GlyphStyle &style, int spacing)
{
    SelectButton(*m_effect, style.effect);
    m_offsetX->SetValueClamped(style.offsetX / unitsPerMm);
    m_offsetY->SetValueClamped(style.offsetY / unitsPerMm);
    m_spacing->setCurrentIndex(placeOfSpacing(spacing));
    m_border->setCurrentIndex(style.border);
    m_hollow->setChecked(style.hollow);
    m_color->SetColor(fromColorRef(style.color));
    ShowSample();
}

// At once something is seen of it.
void CGlyphOption::EffectChosen()
{
    const GlyphStyle style = GetStyle();
    if (style.effect != GlyphStyle::None && style.offsetX == 0 && style.offsetY == 0) {
        // With both offsets at zero the effect would not show, so they get one that grows with the
        // text: 24 pt gives 0.7 mm, stored as 7. The floor of 0.1 mm keeps small sizes from
        // rounding to zero.
        const double usual = std::max(0.1, m_pointSize * 0.3514 / 12);
        m_offsetX->SetValueClamped(usual);
        m_offsetY->SetValueClamped(usual);
    }
    ShowSample();
}

GlyphStyle CGlyphOption::GetStyle() const
{
    // Starts from the carried style, so members without a field survive.
    GlyphStyle style = m_carried;
    // checkedId() is -1 when no button is checked.
    style.effect = std::max(m_effect->checkedId(), 0);
    style.offsetX = qRound(m_offsetX->GetValue() * unitsPerMm);
    style.offsetY = qRound(m_offsetY->GetValue() * unitsPerMm);
    style.border = m_border->currentIndex();
    style.hollow = m_hollow->isChecked();
    style.color = toColorRef(m_color->GetColor());
    // If the style was plain and still is, the original goes back, and the color shown in the
    // dialog is not stored.
    return style.IsPlain() && m_carried.IsPlain() ? m_carried : style;
}

// One that stands between the choices stays unless another is chosen.
int CGlyphOption::GetCharSpacing() const
{
    const int chosen = m_spacing->currentIndex();
    // A spacing of 97 is shown as place 1 and comes back as 97 while that place is chosen; place 2
    // gives 100.
    return chosen == placeOfSpacing(m_spacingBefore) ? m_spacingBefore : spacings[chosen];
}

void CGlyphOption::ShowSample()
{
    ShortTextStyle font;
    font.font.face = u"Arial"_s;
    font.pointSize = std::max(1, qRound(m_pointSize));
    const std::vector<QPainterPath> letters = BuildCharacterPaths(u"T"_s, font);
    QImage image(m_sample->contentsRect().size() * devicePixelRatioF(), QImage::Format_RGB32);
    image.fill(Qt::white);
    if (!letters.empty()) {
        const QPainterPath &letter = letters.front();
        const QRectF box = letter.boundingRect();
        QPainter painter(&image);
        painter.setRenderHint(QPainter::Antialiasing);
        painter.translate(image.width() / 2.0, image.height() / 2.0);
        // The letter takes 60% of the image height; the lower bound avoids a division by zero for
        // a flat box.
        const double scale = image.height() * 0.6 / std::max(box.height(), 1.0);
        painter.scale(scale, scale);
        painter.translate(-box.center());
        const GlyphStyle style = GetStyle();
        PaintLayers(painter, LayersBehind(letter, style, m_pointSize));
        // The layers are painted first, as they lie behind the letter; a hollow one has just them
        // and no fill.
        if (!style.hollow)
            painter.fillPath(letter, Qt::black);
    }
    image.setDevicePixelRatio(devicePixelRatioF());
    m_sample->setPixmap(QPixmap::fromImage(image));
}
