/*
 * Asks for the name, size, resolution and colours of a new image, or of a new page if a position
 * to insert it is given. Pixels, millimetres, resolution and paper depend on each other: an edit
 * of one of them reaches Link, which works out the others and then has the estimated memory shown.
 * A change of colour mode goes through FollowColours, which limits depth and background to what
 * the mode allows. GetSpec reads the fields as they stand, for the estimate as well as for the
 * caller.
 */
#include "retouch/dialogs/NewDocDlg.h"

#include "common/DialogParts.h"
#include "common/Edits.h"
#include "common/Look.h"
#include "common/NumEdit.h"
#include "imaging/engine/Texts.h"

#include <QComboBox>
#include <QGridLayout>
#include <QGroupBox>
#include <QLabel>

using namespace Qt::StringLiterals;
using namespace engine;

namespace retouch {

namespace {

constexpr double inch = 25.4; // millimetres
constexpr int mostDots = 999999;

struct Paper
{
    const char *name;
    QSizeF upright;
};
// Sizes in millimetres, upright. The places in this table are the indexes in the paper box, so
// PaperSize can look them up directly.
constexpr Paper papers[] = {{"A5", {148, 210}}, {"A4", {210, 297}}, {"A3", {297, 420}}, {"A2", {420, 594}},
                            {"A1", {594, 840}}, {"B5", {182, 257}}, {"B4", {257, 364}}};

CNumEdit *numberField(double low, double high, const QString &unit, int decimals = 0)
{
    auto *field = new CNumEdit;
    field->SetDecimals(decimals);
    field->SetRange(low, high);
    field->SetUnit(unit);
    field->SetStep(1);
    field->setFixedWidth(112);
    return field;
}

} // namespace

// Gives the size of the uncompressed pixels, each row filled up to a multiple of 4 bytes. 2480 x
// 3508 in full colour at 8 bits has rows of 7440 bytes and comes to 24.89 MB.
double EstimateImageMegabytes(QSize size, Content content, int depth)
{
    if (size.isEmpty())
        return 0;
    // Bits per pixel, indexed by Content, so the order must stay that of the enum.
    constexpr int bits[] = {24, 8, 8, 1};
    // The other modes have no 16-bit form; for them a depth of 16 changes nothing.
    const bool deep = depth == 16 && (content == Content::Color || content == Content::Gray);
    // Adding 31 before the division rounds up to whole groups of 32 bits: 101 pixels of 24 bits
    // are 2424 bits, which makes 76 groups or 304 bytes. The 64-bit type keeps very large sizes
    // from overflowing.
    const qint64 row = (qint64(size.width()) * bits[int(content)] * (deep ? 2 : 1) + 31) / 32 * 4;
    return double(row * size.height()) / (1024 * 1024);
}

CNewDocDlg::CNewDocDlg(const PageSpec &first, std::optional<InsertPosition> position, int largestSide, QWidget *owner)
    : CDialog2(owner), m_name(new CQXCharEdit), m_size(new QGroupBox), m_paper(new QComboBox), m_content(new QComboBox),
      m_depth(new QComboBox), m_background(new QComboBox), m_orientation(new QButtonGroup(this)),
      m_width(numberField(1, largestSide, u"px"_s)), m_height(numberField(1, largestSide, u"px"_s)),
      m_widthMm(numberField(0.1, 1e7, u"mm"_s, 1)), m_heightMm(numberField(0.1, 1e7, u"mm"_s, 1)),
      m_resolution(numberField(1, mostDots, u"ppi"_s)), m_color(first.color)
{
    setWindowTitle(position ? InLanguage(u"新規ページ作成", u"Create A New Page") : InLanguage(u"新規作成", u"New"));
    const auto labelled = [](QGridLayout *grid, const QString &text, QWidget *field, int columns = 1) {
        // The row count is the number of the next free row, so each call starts a new one. The
        // millimetre fields below are then put beside the pixels with the count less one.
        const int row = grid->rowCount();
        grid->addWidget(MakeLabel(text, field), row, 0);
        grid->addWidget(field, row, 1, 1, columns);
    };

    auto *head = new QGridLayout;
    head->setHorizontalSpacing(Space::rows);
    head->setColumnStretch(1, 1);
    m_name->setMaxLength(127);
    m_name->SetFileName(true);
    m_name->setText(first.name);
    m_name->selectAll();
    labelled(head,
             position ? InLanguage(u"ページ名(&N):", u"Page &name:") : InLanguage(u"ファイル名(&N):", u"File &name:"),
             m_name);

    auto *sizes = new QGridLayout(m_size);
    sizes->setHorizontalSpacing(Space::rows);
    sizes->setVerticalSpacing(Space::rows);
    sizes->setColumnStretch(3, 1);
    for (const Paper &paper : papers)
        m_paper->addItem(u"%1  %2 x %3 [mm]"_s.arg(QString::fromLatin1(paper.name))
                             .arg(paper.upright.width(), 0, 'f', 1)
                             .arg(paper.upright.height(), 0, 'f', 1));
    m_paper->addItem(NumberedText(199));
    // The last entry stands for a size of one's own. It lies past the end of the paper table,
    // which is how PaperSize recognises it.
    m_paper->setCurrentIndex(m_paper->count() - 1);
    labelled(sizes, InLanguage(u"用紙(&A):", u"P&aper:"), m_paper, 2);
    const int row = sizes->rowCount();
    sizes->addWidget(new QLabel(InLanguage(u"用紙方向:", u"Orientation:")), row, 0);
    sizes->addLayout(MakeRadioRow(m_orientation, {{0, InLanguage(u"縦(&P)", u"&Portrait")},
                                                  {1, InLanguage(u"横(&L)", u"&Landscape")}}),
                     row, 1, 1, 2);
    m_orientation->button(0)->setChecked(true);
    labelled(sizes, InLanguage(u"幅(&W):", u"&Width:"), m_width);
    sizes->addWidget(m_widthMm, sizes->rowCount() - 1, 2);
    labelled(sizes, InLanguage(u"高さ(&H):", u"&Height:"), m_height);
    sizes->addWidget(m_heightMm, sizes->rowCount() - 1, 2);
    labelled(sizes, InLanguage(u"解像度(&R):", u"&Resolution:"), m_resolution);

    auto *colours = new QGridLayout;
    colours->setHorizontalSpacing(Space::rows);
    colours->setVerticalSpacing(Space::rows);
    colours->setColumnStretch(1, 1);
    for (const Caption &name : {Caption{u"フルカラー"_s, u"Full color"_s}, Caption{u"グレースケール"_s, u"Grayscale"_s},
                                Caption{u"インデックス"_s, u"Index"_s}, Caption{u"モノクロ"_s, u"Monochrome"_s}})
        m_content->addItem(name.in());
    labelled(colours, InLanguage(u"カラーモード(&C):", u"&Color Mode:"), m_content);
    m_depth->addItems(
        {InLanguage(u"8ビット/チャンネル", u"8 Bits/Channel"), InLanguage(u"16ビット/チャンネル", u"16 Bits/Channel")});
    labelled(colours, InLanguage(u"色深度(&D):", u"Bit-&Depth:"), m_depth);
    m_background->addItems({InLanguage(u"白", u"White"), InLanguage(u"背景色", u"Background color"),
                            InLanguage(u"透明", u"Transparency")});
    labelled(colours, InLanguage(u"背景色(&B):", u"&Background Color:"), m_background);
    auto *layout = MakeColumn(this, {head, m_size, colours});

    if (position) {
        auto *place = new QGroupBox(InLanguage(u"挿入位置", u"Insert position"));
        m_position = new QButtonGroup(this);
        place->setLayout(MakeRadioRow(m_position, {{0, InLanguage(u"前(&E)", u"Pre&vious")},
                                                   {1, InLanguage(u"後(&F)", u"N&ext")},
                                                   {2, InLanguage(u"先頭(&I)", u"F&irst")},
                                                   {3, InLanguage(u"末尾(&S)", u"&End")}}));
        // The button ids are the values of InsertPosition; GetPosition casts the checked id back.
        m_position->button(int(*position))->setChecked(true);
        layout->addWidget(place);
    }
    QDialogButtonBox *buttons = MakeOkCancel(this);
    layout->addWidget(buttons);

    // The fields are filled before their signals are connected, so Link does not run on a
    // half-filled dialog. It is called once at the end instead.
    m_width->SetValueClamped(first.size.width());
    m_height->SetValueClamped(first.size.height());
    // The small addition makes up for a rounded value before the fraction is cut off: 11811 *
    // 0.0254 is 299.9994, which alone would give 299, but with it gives 300.
    m_resolution->SetValueClamped(int(first.pxPerMeter * 0.0254 + 0.0127));
    m_content->setCurrentIndex(int(first.content));
    m_depth->setCurrentIndex(first.depth == 16);
    m_background->setCurrentIndex(int(first.background));

    connect(m_name, &QLineEdit::textChanged, this,
            [this, ok = buttons->button(QDialogButtonBox::Ok)] { ok->setEnabled(m_name->IsTextAllowed()); });
    // Listens to the line edit inside each field, so the other fields follow while the user is
    // still typing.
    for (const auto &[field, what] : {std::pair{m_width, Changed::Width},
                                      {m_height, Changed::Height},
                                      {m_widthMm, Changed::Millimetres},
                                      {m_heightMm, Changed::Millimetres},
                                      {m_resolution, Changed::Resolution}})
        connect(field->findChild<QLineEdit *>(), &QLineEdit::textChanged, this, [this, what = what] { Link(what); });
    connect(m_paper, &QComboBox::currentIndexChanged, this, [this] { Link(Changed::Paper); });
    connect(m_orientation, &QButtonGroup::idToggled, this, [this] { Link(Changed::Paper); });
    connect(m_content, &QComboBox::currentIndexChanged, this, &CNewDocDlg::FollowColours);
    connect(m_depth, &QComboBox::currentIndexChanged, this, &CNewDocDlg::ShowEstimate);
    // The paper is still the user's own here, so this keeps the given pixels and fills in the
    // millimetres.
    Link(Changed::Resolution);
    FollowColours();
}

// Millimetres of the chosen paper, turned if landscape is set: A4 gives 297 x 210 then. An empty
// size means that no paper binds the fields.
QSizeF CNewDocDlg::PaperSize() const
{
    const int paper = m_paper->currentIndex();
    if (paper < 0 || paper >= int(std::size(papers)))
        return {};
    const QSizeF upright = papers[paper].upright;
    return m_orientation->checkedId() == 1 ? upright.transposed() : upright;
}

// Works out the fields that depend on the one just changed. Without a paper, typed millimetres set
// the pixels, and otherwise the pixels stay and the millimetres follow. With a paper the
// millimetres are fixed, so a typed width or height sets the resolution, which then gives the
// other side.
void CNewDocDlg::Link(Changed what)
{
    // Setting a field from here changes its text and calls this method again. The flag ends that
    // inner call, which would otherwise work back from rounded values and change what was typed.
    if (m_linking)
        return;
    m_linking = true;
    const QSizeF paper = PaperSize();
    const bool own = paper.isEmpty();
    // 210 mm at 300 ppi is 2480.3 and becomes 2480 pixels.
    const auto pixels = [this](double mm) { return std::round(mm / inch * m_resolution->GetValue()); };
    if (own) {
        if (what == Changed::Millimetres) {
            m_width->SetValueClamped(pixels(m_widthMm->GetValue()));
            m_height->SetValueClamped(pixels(m_heightMm->GetValue()));
        } else {
            m_widthMm->SetValueClamped(m_width->GetValue() * inch / m_resolution->GetValue());
            m_heightMm->SetValueClamped(m_height->GetValue() * inch / m_resolution->GetValue());
        }
    } else {
        // On upright A4 a width of 2480 gives 299.96, so 300 ppi, and from that a height of 3508
        // further down.
        if (what == Changed::Width)
            m_resolution->SetValueClamped(std::round(m_width->GetValue() * inch / paper.width()));
        if (what == Changed::Height)
            m_resolution->SetValueClamped(std::round(m_height->GetValue() * inch / paper.height()));
        // The side being typed is not written back, as its value from the rounded resolution could
        // differ from the user's number.
        if (what != Changed::Width)
            m_width->SetValueClamped(pixels(paper.width()));
        if (what != Changed::Height)
            m_height->SetValueClamped(pixels(paper.height()));
        m_widthMm->SetValueClamped(paper.width());
        m_heightMm->SetValueClamped(paper.height());
    }
    // Millimetres can be typed just without a paper, and a direction matters just with one.
    m_widthMm->setEnabled(own);
    m_heightMm->setEnabled(own);
    for (QAbstractButton *button : m_orientation->buttons())
        button->setEnabled(!own);
    m_linking = false;
    ShowEstimate();
}

void CNewDocDlg::FollowColours()
{
    const auto content = Content(m_content->currentIndex());
    m_depth->setEnabled(content == Content::Color || content == Content::Gray);
    // Transparency is the last background entry, so the number of entries tells whether it is
    // there at the moment.
    const int transparent = int(Background::Transparent);
    if (content == Content::Mono && m_background->count() > transparent) {
        // White is chosen before the entry goes; left to itself, the box would move on to the
        // neighbouring entry.
        if (m_background->currentIndex() == transparent)
            m_background->setCurrentIndex(0);
        m_background->removeItem(transparent);
    } else if (content != Content::Mono && m_background->count() == transparent) {
        // The entry comes back, but is not selected again, even if it was chosen before the change
        // to monochrome.
        m_background->addItem(InLanguage(u"透明", u"Transparency"));
    }
    ShowEstimate();
}

void CNewDocDlg::ShowEstimate()
{
    const PageSpec spec = GetSpec();
    m_size->setTitle(u"%1 : %2 MB"_s.arg(NumberedText(774))
                         .arg(EstimateImageMegabytes(spec.size, spec.content, spec.depth), 0, 'f', 2));
}

PageSpec CNewDocDlg::GetSpec() const
{
    PageSpec spec;
    spec.name = m_name->GetNormalizedText();
    spec.size = {m_width->GetInt(), m_height->GetInt()};
    // Back to pixels per metre, as the specification holds it: 300 ppi gives about 11811.
    spec.pxPerMeter = m_resolution->GetValue() * 39.3700787401575;
    spec.content = Content(m_content->currentIndex());
    // The box keeps its selection while disabled, so a 16 left over from full colour must not
    // count for indexed or monochrome images.
    spec.depth = m_depth->isEnabled() && m_depth->currentIndex() == 1 ? 16 : 8;
    spec.background = Background(std::max(0, m_background->currentIndex()));
    spec.color = m_color;
    return spec;
}

InsertPosition CNewDocDlg::GetPosition() const
{
    // Without a position given to the constructor there is no button group, and Before is just a
    // filler.
    return m_position ? InsertPosition(m_position->checkedId()) : InsertPosition::Before;
}

} // namespace retouch
