/*
 * Edits a photo frame on three tabs: its style and picture, the fill around it, and its place with
 * the transparency. The place lives in m_place as shares of the whole picture, while the fields
 * show millimetres and percent and the stored values hold pixels and thousandths. Beside it
 * m_usual remembers where the chosen frame would lie by itself, which tells whether the user has
 * moved it. SetValues fills the controls with m_filling set, so that their signals stay quiet
 * until it is done; user changes go out through Tell.
 */
#include "common/ColorButton.h"
#include "common/DialogParts.h"
#include "common/Look.h"
#include "common/NumEdit.h"
#include "common/ThumbnailCtrl.h"
#include "filterdlg/OwnPages.h"
#include "filterdlg/PictureStrip.h"
#include "imaging/Gradation.h"
#include "imaging/Picture.h"
#include "imaging/filters/Frames.h"
#include "platform/ColorRef.h"
#include "platform/Language.h"

#include <QFileInfo>
#include <QGridLayout>
#include <QLabel>
#include <QLineEdit>
#include <QPainter>
#include <QSlider>
#include <QStackedWidget>
#include <QTabWidget>

using namespace Qt::StringLiterals;

namespace {

constexpr QSize cell(64, 48), tile(48, 48);
enum Style { Shape = 1, Solid = 2, Design = 3 };
// The numbers are stored as fill_type and are also the indices of the panels and names in
// MakeFillPage.
enum Fill { Color, Gradation, Pattern, Texture };
const QString widthKey = u"PictureWidth"_s, heightKey = u"PictureHeight"_s; // of the picture that a preset is from

QString folderOf(int style)
{
    return style == Solid ? u"photo/solid"_s : style == Design ? u"photo/design"_s : u"photo/shape"_s;
}

// Only shapes have a place of their own; the others fill the picture.
bool isShape(const QString &frame)
{
    // The name of the folder that holds the file decides, in any case: "photo/Shape/a.png" is a
    // shape.
    return QFileInfo(frame).dir().dirName().compare(u"shape"_s, Qt::CaseInsensitive) == 0;
}

// Sizes are stored in thousandths and positions in whole pixels, so a place comes back slightly
// off: a width of 0.66667 returns as 0.667.
constexpr double rounding = 0.003; // of stored places

bool areNear(const QRectF &one, const QRectF &two)
{
    const auto near = [](double a, double b) { return std::abs(a - b) < rounding; };
    return near(one.x(), two.x()) && near(one.y(), two.y()) && near(one.width(), two.width()) &&
           near(one.height(), two.height());
}

// Where a frame lies in a photograph with these sides, in shares of them: all over it. But circles, stars
// and hearts, about as high as wide, keep their shape.
QRectF usualPlace(const QString &frame, QSizeF sides)
{
    const QRectF whole(0, 0, 1, 1);
    // Empty sides must not reach the divisions below.
    if (!isShape(frame) || sides.isEmpty())
        return whole;
    const QImage shape = picture::decode(frame).value_or(QImage());
    // The opening is the area where alpha is below 128. It counts as about square if its sides
    // differ by at most a fifth of the longer one: 200 x 170 does (30 against 40), 200 x 150 does
    // not (50 against 40).
    const QSize opening = areaBelow(shape.convertToFormat(QImage::Format_Alpha8), 128).size();
    if (opening.isEmpty() ||
        std::abs(opening.width() - opening.height()) > std::max(opening.width(), opening.height()) / 5)
        return whole;
    // The short side of the shape's image gets the length of the photograph's short side. An image
    // of 400 x 400 in 1200 x 800 is scaled by 2 and takes 0.667 of the width and all of the
    // height, with its left edge at 0.167 after centring.
    const double scale = std::min(sides.width(), sides.height()) / std::min(shape.width(), shape.height());
    QRectF place(0, 0, shape.width() * scale / sides.width(), shape.height() * scale / sides.height());
    place.moveCenter(whole.center());
    return place;
}

// From shares of one rectangle to those of the picture, and back.
QRectF placeInside(const QRectF &part, const QRectF &place)
{
    return {part.x() + place.x() * part.width(), part.y() + place.y() * part.height(), place.width() * part.width(),
            place.height() * part.height()};
}
// The way back; the part must have a width and a height, as both are divisors.
QRectF sharesOf(const QRectF &part, const QRectF &place)
{
    return {(place.x() - part.x()) / part.width(), (place.y() - part.y()) / part.height(), place.width() / part.width(),
            place.height() / part.height()};
}

// The frame is fitted to the seen part, measured in pixels so that its proportions count, and the
// result is turned into shares of the whole picture.
QRectF usualPlace(const QString &frame, const PictureGround &ground)
{
    const QRectF &seen = ground.visible;
    return placeInside(
        seen, usualPlace(frame, QSizeF(seen.width() * ground.pixels.width(), seen.height() * ground.pixels.height())));
}

// Reads the stored form: positions in pixels, sizes in thousandths of the picture. On a width of
// 800, position 200 and size 500 give 0.25 and 0.5. Missing values give the whole picture.
QRectF placeOf(const QVariantMap &values, QSize pixels)
{
    const auto number = [&](const QString &key, int otherwise) { return values.value(key, otherwise).toDouble(); };
    return {number(u"ed_SizePositionX"_s, 0) / std::max(1, pixels.width()),
            number(u"ed_SizePositionY"_s, 0) / std::max(1, pixels.height()), number(u"ed_SizeImageW"_s, 1000) / 1000,
            number(u"ed_SizeImageH"_s, 1000) / 1000};
}

// The reverse of placeOf: 0.25 of 800 pixels is stored as 200. Positions are clamped before they
// are rounded, as a number beyond the range of int cannot be converted.
void putPlace(QVariantMap &values, const QRectF &place, QSize pixels)
{
    constexpr double farthest = 1e6; // damaged presets may name any place
    const auto at = [=](double share, int side) { return qRound(std::clamp(share * side, -farthest, farthest)); };
    values[u"ed_SizePositionX"_s] = at(place.x(), pixels.width());
    values[u"ed_SizePositionY"_s] = at(place.y(), pixels.height());
    values[u"ed_SizeImageW"_s] = qRound(place.width() * 1000);
    values[u"ed_SizeImageH"_s] = qRound(place.height() * 1000);
}

CThumbnailCtrl *makeGrid()
{
    auto *grid = new CThumbnailCtrl;
    grid->SetCellSize(tile);
    grid->SetCaptionLines(0);
    return grid;
}

// The layout has to be a QVBoxLayout, since AddColor casts it to one when it adds rows to the
// panel.
QWidget *panelWith(const QWidgetList &widgets)
{
    auto *panel = new QWidget;
    auto *layout = new QVBoxLayout(panel);
    layout->setContentsMargins({});
    for (QWidget *widget : widgets)
        layout->addWidget(widget);
    return panel;
}

} // namespace

// A frame in its usual place gets the usual place of the new picture, worked out afresh because
// the proportions may differ. One that was moved keeps its shares of the seen part: the right half
// of what was seen becomes the right half of what is seen now.
QVariantMap FrameValuesFor(QVariantMap values, const PictureGround &from, const PictureGround &to)
{
    const QString frame = values.value(u"style_name"_s).toString();
    const QRectF place = placeOf(values, from.pixels);
    const bool usual = areNear(place, usualPlace(frame, from));
    putPlace(values, usual ? usualPlace(frame, to) : placeInside(to.visible, sharesOf(from.visible, place)), to.pixels);
    return values;
}

// The tabs must be added in this order, as GetBox knows the size page by its index 2. Until
// SetValues brings a frame, the place is all that is seen.
PhotoFramePage::PhotoFramePage(const FilterKind &kind, const FilterPicture &picture)
    : FilterPage(kind), m_mm(QSizeF(picture.pixels) * picture.mmPerPixel), m_pixels(picture.pixels),
      m_tabs(new QTabWidget), m_visible(picture.visible), m_place(picture.visible)
{
    m_tabs->setDocumentMode(true);
    m_tabs->tabBar()->setProperty("plain", true);
    m_tabs->addTab(MakeStylePage(picture), InLanguage(u"スタイル", u"Style"));
    m_tabs->addTab(MakeFillPage(), InLanguage(u"塗りつぶし", u"Fill"));
    m_tabs->addTab(MakeSizePage(), InLanguage(u"サイズ", u"Size"));
    InColumn(this, {m_tabs}, 0, QMargins());
    // The box exists while the size tab is in front, so a change of tabs makes it come or go.
    connect(m_tabs, &QTabWidget::currentChanged, this, &FilterPage::boxChanged);
}

// The gate for changes: while SetValues or ShowPlace writes into the controls, their signals end
// here.
void PhotoFramePage::Tell()
{
    if (!m_filling)
        emit changed();
}

QWidget *PhotoFramePage::MakeStylePage(const FilterPicture &picture)
{
    auto *page = new QWidget;
    m_styles = new QButtonGroup(this);
    auto *layout = InColumn(page,
                            {MakeRadioRow(m_styles, {{Shape, InLanguage(u"シェイプ", u"Shape")},
                                                     {Solid, InLanguage(u"ソリッド", u"Solid")},
                                                     {Design, InLanguage(u"デザイン", u"Design")}})},
                            Space::rows, QMargins(0, Space::rows, 0, 0));
    PictureStrip::Options options;
    options.cell = cell;
    options.caption = m_kind.caption;
    options.none = InLanguage(u"フレームなし", u"No frame");
    // The sample is fitted into the cell first, and the usual place is then worked out for that
    // small image, so a shape looks as it would when freshly chosen. The place is passed in the
    // stored form, pixels and thousandths. A frame that fails gives an empty image.
    options.look = [sample = SampleOf(picture, cell * 3)](const QString &path, int side) {
        const QImage image = sample().scaled(side, side, Qt::KeepAspectRatio, Qt::SmoothTransformation);
        const QRectF place = usualPlace(path, image.size());
        const auto frame = effects::makeEffect(FilterType::PhtFrm,
                                               {{u"style_name"_s, path},
                                                {u"ed_SizePositionX"_s, qRound(place.x() * image.width())},
                                                {u"ed_SizePositionY"_s, qRound(place.y() * image.height())},
                                                {u"ed_SizeImageW"_s, qRound(place.width() * 1000)},
                                                {u"ed_SizeImageH"_s, qRound(place.height() * 1000)}},
                                               image.size());
        return frame->Apply(image, {}).value_or(QImage());
    };
    m_frames = new PictureStrip(options);
    layout->addWidget(m_frames, 1);
    // idClicked comes from clicks and not from setChecked, so SetValues does not run through here.
    // The strip changes its folder before FollowFrame asks it for the path.
    connect(m_styles, &QButtonGroup::idClicked, this, [this](int style) {
        ShowStyle(style);
        FollowFrame();
        Tell();
    });
    connect(m_frames, &PictureStrip::chosen, this, [this] {
        FollowFrame();
        Tell();
    });
    return page;
}

// Adds a labelled colour button as the next row of the panel, so the order of calls is the order
// on the screen. The panel must come from panelWith.
CColorItemButton *PhotoFramePage::AddColor(QWidget *panel, const QString &text)
{
    auto *button = new CColorItemButton;
    auto *label = MakeLabel(text, button);
    static_cast<QVBoxLayout *>(panel->layout())->addLayout(InRow({label, button, {}}));
    return button;
}

QWidget *PhotoFramePage::MakeFillPage()
{
    auto *page = new QWidget;
    m_fills = new QButtonGroup(this);
    auto *kinds = new QGridLayout;
    const QString names[] = {InLanguage(u"カラー(&C)", u"&Color"), InLanguage(u"グラデーション(&G)", u"&Gradation"),
                             InLanguage(u"パターン(&P)", u"&Pattern"), InLanguage(u"テクスチャ(&T)", u"&Texture")};
    // One number gives the button's id, its name and its cell: fill 3 stands in row 1, column 1.
    for (int fill = Color; fill <= Texture; ++fill) {
        auto *button = new QRadioButton(names[fill]);
        m_fills->addButton(button, fill);
        kinds->addWidget(button, fill / 2, fill % 2);
    }
    auto *layout = InColumn(page, {kinds}, Space::rows, QMargins(0, Space::rows, 0, 0));

    m_fillPanels = new QStackedWidget;
    QWidget *color = panelWith({});
    m_color = AddColor(color, InLanguage(u"カラー(&O):", u"C&olor:"));
    static_cast<QVBoxLayout *>(color->layout())->addStretch();
    m_gradations = makeGrid();
    QWidget *gradation = panelWith({m_gradations});
    m_start = AddColor(gradation, InLanguage(u"開始色(&I):", u"F&irst color:"));
    m_end = AddColor(gradation, InLanguage(u"終了色(&E):", u"&End color:"));
    m_patterns = makeGrid();
    QWidget *pattern = panelWith({m_patterns});
    m_front = AddColor(pattern, InLanguage(u"前景色(&F):", u"&Foreground:"));
    m_back = AddColor(pattern, InLanguage(u"背景色(&B):", u"&Background:"));
    PictureStrip::Options options{.cell = tile, .caption = m_kind.caption};
    m_textures = new PictureStrip(options);
    m_textures->SetFolder(u"テクスチャ"_s);
    // The order must be that of Fill, since the id of a button is used as the index of the panel.
    for (QWidget *panel : {color, gradation, pattern, panelWith({m_textures})})
        m_fillPanels->addWidget(panel);
    layout->addWidget(m_fillPanels, 1);

    connect(m_fills, &QButtonGroup::idClicked, this, [this](int fill) {
        m_fillPanels->setCurrentIndex(fill);
        Tell();
    });
    connect(m_color, &CColorItemButton::colorChosen, this, &PhotoFramePage::Tell);
    // The small gradations show these colours and are drawn again with the same one selected.
    // ShowGradations keeps the list quiet, so Tell is called once here.
    for (CColorItemButton *button : {m_start, m_end})
        connect(button, &CColorItemButton::colorChosen, this, [this] {
            ShowGradations(m_gradations->GetSelectedIndex());
            Tell();
        });
    for (CColorItemButton *button : {m_front, m_back})
        connect(button, &CColorItemButton::colorChosen, this, [this] {
            ShowPatterns(m_patterns->GetSelectedPath());
            Tell();
        });
    connect(m_gradations, &CThumbnailCtrl::itemSelected, this, &PhotoFramePage::Tell);
    connect(m_patterns, &CThumbnailCtrl::itemSelected, this, &PhotoFramePage::Tell);
    connect(m_textures, &PictureStrip::chosen, this, &PhotoFramePage::Tell);
    return page;
}

QWidget *PhotoFramePage::MakeSizePage()
{
    auto *page = new QWidget;
    m_sizes = new QWidget;
    auto *grid = new QGridLayout(m_sizes);
    grid->setContentsMargins({});
    // Makes one field and puts it into the grid, with its label to the left if it has one. Low and
    // high are the limits of what may be typed.
    const auto add = [&](int row, int column, const QString &text, const QString &unit, double low, double high) {
        auto *edit = new CNumEdit({low, high, 1}, unit);
        edit->setFixedWidth(84);
        if (!text.isEmpty())
            grid->addWidget(MakeLabel(text, edit), row, column);
        grid->addWidget(edit, row, column + 1);
        // The text also changes when the program sets it; SizeTyped tells that apart by m_filling.
        connect(edit->findChild<QLineEdit *>(), &QLineEdit::textChanged, this, [this, edit] { SizeTyped(edit); });
        return edit;
    };
    constexpr double longest = 1000, mostPercent = 100'000;
    // A frame can be shifted by up to the width or height of the picture in either direction.
    m_x = add(0, 0, InLanguage(u"横(&X):", u"&X:"), u"mm"_s, -m_mm.width(), m_mm.width());
    m_y = add(0, 2, InLanguage(u"縦(&Y):", u"&Y:"), u"mm"_s, -m_mm.height(), m_mm.height());
    m_width = add(1, 0, InLanguage(u"幅(&W):", u"&Width:"), u"mm"_s, 0.1, longest);
    m_widthShare = add(1, 2, {}, u"%"_s, 0.1, mostPercent);
    m_height = add(2, 0, InLanguage(u"高さ(&H):", u"&Height:"), u"mm"_s, 0.1, longest);
    m_heightShare = add(2, 2, {}, u"%"_s, 0.1, mostPercent);
    m_keepsShape = new QCheckBox(InLanguage(u"縦横比を固定する(&A)", u"Keep proportion&s"));
    grid->addWidget(m_keepsShape, 3, 1, 1, 3);
    grid->setColumnStretch(4, 1);
    auto *layout = InColumn(page, {m_sizes}, Space::rows, QMargins(0, Space::rows, 0, 0));
    // SetValues ticks the box before m_usual belongs to the new frame, hence the early return.
    // Switched on by the user, the frame takes its usual size again with its upper left corner
    // kept. Switching off moves nothing, but the box may then change its shape, so boxChanged is
    // sent in both cases.
    connect(m_keepsShape, &QCheckBox::toggled, this, [this](bool on) {
        if (m_filling)
            return;
        if (on)
            m_place.setSize(m_usual.size());
        ShowPlace();
        emit boxChanged();
        Tell();
    });

    auto *label = new QLabel(InLanguage(u"透明度(&T):", u"&Transparency:"));
    m_seeThrough = new QSlider(Qt::Horizontal);
    m_seeThrough->setRange(0, 100);
    m_transparency = new CNumEdit({0, 100}, u"%"_s);
    m_transparency->setFixedWidth(76);
    label->setBuddy(m_transparency);
    layout->addLayout(InRow({label, {m_seeThrough, 1}, m_transparency}));
    layout->addStretch();
    // Slider and field follow each other: a moved slider writes the field, whose change reaches
    // Tell. The blocker below keeps the slider from answering back.
    connect(m_seeThrough, &QSlider::valueChanged, this, [this](int value) { m_transparency->SetValue(value); });
    connect(m_transparency->findChild<QLineEdit *>(), &QLineEdit::textChanged, this, [this] {
        const QSignalBlocker quiet(m_seeThrough);
        // Half-typed text leaves the slider at the last good number, which is the one that
        // GetValues stores.
        if (m_transparency->CheckWindowText() == CNumEdit::Check::Good)
            m_seeThrough->setValue(m_transparency->GetInt());
        Tell();
    });
    return page;
}

bool PhotoFramePage::IsShape() const
{
    return m_styles->checkedId() == Shape;
}

// Shows the frames of a style; the radio button must be checked before, because listeners of
// boxChanged ask GetBox, which looks at it. The fields for the place are of use for shapes only.
void PhotoFramePage::ShowStyle(int style)
{
    m_frames->SetFolder(folderOf(style));
    m_sizes->setEnabled(style == Shape);
    emit boxChanged();
}

// Draws one picture for each kind, so that the index in the list is the number of the kind and can
// be stored as it is. An index out of range is clamped: with nothing selected, -1 becomes 0.
void PhotoFramePage::ShowGradations(int chosen)
{
    // Filling the list again is no choice of the user and must not be reported as one.
    const QSignalBlocker quiet(m_gradations);
    m_gradations->RemoveAllItems();
    for (int kind = 0; kind <= int(GradationKind::FromBottomRight); ++kind) {
        CGradationInfo info;
        info.kind = GradationKind(kind);
        info.color1 = m_start->GetColor();
        info.color2 = m_end->GetColor();
        info.midPoint = m_middle;
        m_gradations->AddItem({{}, {}, CGradation::MakePicture(tile * 2, info), {}});
    }
    m_gradations->SelectItem(std::clamp(chosen, 0, m_gradations->GetCount() - 1));
}

// Draws the library's patterns in the two chosen colours and selects the given one again. Patterns
// that cannot be loaded are left out.
void PhotoFramePage::ShowPatterns(const QString &chosen)
{
    const QSignalBlocker quiet(m_patterns);
    m_patterns->RemoveAllItems();
    const QString folder = u"パターン"_s;
    for (const library::Entry &entry : library::pictures(folder)) {
        Result<QImage> pattern = library::load(entry.path, folder);
        if (!pattern)
            continue;
        // A pattern with one bit per pixel has two colours: index 0 takes the foreground and index
        // 1 the background. Patterns of greater depth keep their own.
        if (pattern->depth() == 1)
            pattern->setColorTable({m_front->GetColor().rgb(), m_back->GetColor().rgb()});
        QImage picture(tile, QImage::Format_RGB32);
        // The brush repeats the pattern over the tile. The painter is a temporary and has finished
        // before the picture is added.
        QPainter(&picture).fillRect(picture.rect(), QBrush(*pattern));
        m_patterns->AddItem({entry.path, entry.title, picture, {}});
    }
    m_patterns->SelectItemByPath(library::find(chosen, folder));
    // A pattern that is no longer in the library is replaced by the first one, if there is any.
    if (m_patterns->GetSelectedIndex() < 0 && m_patterns->GetCount())
        m_patterns->SelectItem(0);
}

QRectF PhotoFramePage::UsualPlace() const
{
    return usualPlace(m_frames->GetPath(), PictureGround{m_pixels, m_visible});
}

// Gives a newly chosen frame its usual place if the old one still lay in its own. A place that the
// user chose stays.
void PhotoFramePage::FollowFrame()
{
    // Compared before m_usual is overwritten, as the question is about the frame of before. The
    // new m_usual is needed even for a moved frame, since fixed proportions are taken from it.
    const bool untouched = areNear(m_place, m_usual);
    m_usual = UsualPlace();
    if (!untouched)
        return;
    m_place = m_usual;
    ShowPlace();
    emit boxChanged();
}

// Writes the place into all six fields. Meanwhile m_filling keeps SizeTyped from taking the new
// texts for typing; it is then put back to what it was, as SetValues calls this in the midst of
// its own filling.
void PhotoFramePage::ShowPlace()
{
    const bool before = std::exchange(m_filling, true);
    const auto show = [](CNumEdit *edit, double value) {
        // A field with the focus that says 50 keeps its text for a value of 50.03, but is
        // rewritten for 60. Otherwise the cursor and half-typed digits would suffer.
        if (!edit->hasFocus() || std::abs(edit->GetValue() - value) > 0.05) // what is being typed stays
            edit->SetValueClamped(value);
    };
    show(m_x, m_place.x() * m_mm.width());
    show(m_y, m_place.y() * m_mm.height());
    show(m_width, m_place.width() * m_mm.width());
    show(m_height, m_place.height() * m_mm.height());
    show(m_widthShare, m_place.width() * 100);
    show(m_heightShare, m_place.height() * 100);
    m_filling = before;
}

// Takes one typed number into m_place and brings the other fields and the preview into line.
// Unfinished or wrong text changes nothing.
void PhotoFramePage::SizeTyped(CNumEdit *edit)
{
    if (m_filling || edit->CheckWindowText() != CNumEdit::Check::Good)
        return;
    const double value = edit->GetValue();
    const bool across = edit == m_width || edit == m_widthShare;
    if (edit == m_x) {
        m_place.moveLeft(value / m_mm.width());
    } else if (edit == m_y) {
        m_place.moveTop(value / m_mm.height());
    } else {
        const double share = edit == m_width    ? value / m_mm.width()
                             : edit == m_height ? value / m_mm.height()
                                                : value / 100;
        // With fixed proportions the usual size is scaled to fit the typed side. If it is 0.667 x
        // 1 and 50 % of the width is typed, the factor is 0.75 and the size becomes 0.5 x 0.75.
        if (m_keepsShape->isChecked())
            m_place.setSize(m_usual.size() * share / (across ? m_usual.width() : m_usual.height()));
        else if (across)
            m_place.setWidth(share);
        else
            m_place.setHeight(share);
    }
    ShowPlace();
    emit boxChanged();
    Tell();
}

// There is a box only for shapes and while the size tab, index 2, is in front.
std::optional<QRectF> PhotoFramePage::GetBox() const
{
    return IsShape() && m_tabs->currentIndex() == 2 ? std::optional(m_place) : std::nullopt;
}

// The box comes from the caller, so boxChanged is not sent back, unlike in SizeTyped.
void PhotoFramePage::MoveBox(const QRectF &box)
{
    m_place = box;
    ShowPlace();
    Tell();
}

// Without a frame there is nothing that could be missing, whatever the fill. A texture matters
// only if it is the chosen fill.
QString PhotoFramePage::WhyNotReady() const
{
    if (m_frames->GetPath().isEmpty())
        return {};
    if (!m_frames->HasPicture())
        return InLanguage(u"スタイル画像が見つかりません。", u"The frame was not found.");
    return m_fills->checkedId() == Texture && !m_textures->HasPicture()
               ? InLanguage(u"背景画像が見つかりません。", u"The picture was not found.")
               : QString();
}

// Collects the values of all tabs, also of fills that are not in front. The size of the picture
// goes with them, so that SetValues can convert the place for another one. The place of m_place is
// stored for shapes; other frames get all that is seen.
QVariantMap PhotoFramePage::GetValues() const
{
    const auto colorOf = [](const CColorItemButton *button) { return int(toColorRef(button->GetColor())); };
    QVariantMap values = {
        {u"style_type"_s, m_styles->checkedId()},
        {u"style_name"_s, m_frames->GetPath()},
        {u"fill_type"_s, m_fills->checkedId()},
        {u"fill_color"_s, colorOf(m_color)},
        {u"fill_gradation_style"_s, std::max(0, m_gradations->GetSelectedIndex())},
        {u"fill_gradation_color_begin"_s, colorOf(m_start)},
        {u"fill_gradation_color_end"_s, colorOf(m_end)},
        {u"fill_gradation_middle"_s, m_middle},
        {u"fill_pattern_file_name"_s, m_patterns->GetSelectedPath()},
        {u"fill_pattern_color_fore"_s, colorOf(m_front)},
        {u"fill_pattern_color_back"_s, colorOf(m_back)},
        {u"fill_texture_file_name"_s, m_textures->GetPath()},
        {u"ck_SizeAspect"_s, int(m_keepsShape->isChecked())},
        {u"sl_SizeTrasnsparent"_s, m_seeThrough->value()},
        {widthKey, m_pixels.width()},
        {heightKey, m_pixels.height()},
    };
    // The frame of before stays until one of the new style is chosen.
    putPlace(values, IsShape() || isShape(m_frames->GetPath()) ? m_place : m_visible, m_pixels);
    return values;
}

// Fills the page from stored values in an order that matters: colours before the lists drawn with
// them, the frame before its usual place. Changes are held back until the end and then told once.
void PhotoFramePage::SetValues(const QVariantMap &given)
{
    m_filling = true;
    const QSize other(given.value(widthKey).toInt(), given.value(heightKey).toInt());
    // Values that name the picture they are from are converted to this one, with all of the other
    // taken as seen. Without a size they are used as they are.
    const QVariantMap values = other.isEmpty() ? given : ValuesFor(m_kind.type, given, {other}, {m_pixels, m_visible});
    const auto number = [&](const QString &key, int otherwise = 0) { return values.value(key, otherwise).toInt(); };
    // Stored numbers may be out of range, and button() has nothing to return for an unknown id.
    const int style = std::clamp(number(u"style_type"_s, Shape), int(Shape), int(Design));
    const int fill = std::clamp(number(u"fill_type"_s), int(Color), int(Texture));
    m_styles->button(style)->setChecked(true);
    ShowStyle(style);
    m_frames->SetPath(values.value(u"style_name"_s).toString());
    m_fills->button(fill)->setChecked(true);
    m_fillPanels->setCurrentIndex(fill);
    // The number in each row is the colour for values that lack the key. ShowGradations and
    // ShowPatterns read these buttons, so they come later.
    for (const auto &[button, key, otherwise] : {std::tuple{m_color, u"fill_color"_s, 0xffffff},
                                                 {m_start, u"fill_gradation_color_begin"_s, 0xffffff},
                                                 {m_end, u"fill_gradation_color_end"_s, 0},
                                                 {m_front, u"fill_pattern_color_fore"_s, 0},
                                                 {m_back, u"fill_pattern_color_back"_s, 0xffffff}})
        button->SetColor(fromColorRef(quint32(number(key, otherwise))));
    m_middle = number(u"fill_gradation_middle"_s, 50);
    ShowGradations(number(u"fill_gradation_style"_s));
    ShowPatterns(values.value(u"fill_pattern_file_name"_s).toString());
    m_textures->SetPath(values.value(u"fill_texture_file_name"_s).toString());
    m_keepsShape->setChecked(number(u"ck_SizeAspect"_s) == 1);
    // Presets and new frames take all that is seen.
    const bool placed = number(u"ed_SizePositionX"_s) || number(u"ed_SizePositionY"_s) ||
                        number(u"ed_SizeImageW"_s, 1000) != 1000 || number(u"ed_SizeImageH"_s, 1000) != 1000;
    // Asks the strip for its frame, so SetPath has to come first.
    m_usual = UsualPlace();
    // A stored place of 0, 0, 1000, 1000 counts as not placed, and a round shape then gets its
    // usual place instead of being stretched over the picture.
    m_place = placed ? placeOf(values, m_pixels) : m_usual;
    ShowPlace();
    m_transparency->SetValueClamped(number(u"sl_SizeTrasnsparent"_s));
    // Lowered before the signals, so that listeners find the page complete and further changes are
    // told again.
    m_filling = false;
    emit boxChanged();
    emit changed();
}
