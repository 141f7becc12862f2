#include "editor/frame/PropertyBar.h"

#include "common/Combos.h"
#include "common/Look.h"
#include "common/NumEdit.h"
#include "common/PrinterInfo.h"
#include "editor/document/DrawDoc.h"
#include "editor/frame/ColorMenuButton.h"
#include "editor/frame/CommandRegistry.h"
#include "editor/view/DrawView.h"
#include "editor/view/EditSession.h"

#include <QLabel>

using namespace Qt::StringLiterals;

namespace {

// The controls that stand between the commands, by the numbers they have in the bar's table.
enum Control {
    LabelX = 36541,
    LabelY = 36542,
    LabelWidth = 36543,
    LabelHeight = 36544,
    X = 33245,
    Y = 33246,
    Width = 33249,
    Height = 36277,
    Angle = 36265,
    FillColor = 36262,
    LineColor = 33262,
    ShadowColor = 33297,
    TextColor = 33260,
    BackColor = 36448,
    FontName = 33251,
    FontSize = 33252,
    PaperName = 36274,
    PaperLabelWidth = 33289,
    PaperLabelHeight = 33290,
    PaperWidth = 33287,
    PaperHeight = 33288,
};

struct Label
{
    int id;
    const char16_t *text;
};
constexpr Label labels[] = {{LabelX, u"X"},       {LabelY, u"Y"},           {LabelWidth, u"幅"},
                            {LabelHeight, u"高"}, {PaperLabelWidth, u"幅"}, {PaperLabelHeight, u"高"}};

struct ColorControl
{
    int id;
    ColourTarget target;
    const char *icon;
    const char16_t *tip;
};
constexpr ColorControl colorControls[] = {
    {FillColor, ColourTarget::Fill, "fill-color", u"塗りつぶし色"},
    {LineColor, ColourTarget::Line, "line-color", u"線色"},
    {ShadowColor, ColourTarget::Shadow, "shadow-color", u"影色"},
    {TextColor, ColourTarget::Text, "text-color", u"テキスト色"},
    {BackColor, ColourTarget::PageBackground, "background-color", u"背景色"},
};

constexpr int fontSizes[] = {5,  6,  7,  8,  9,  10, 12, 14, 16, 18, 20, 24, 28,
                             32, 36, 40, 44, 48, 54, 60, 66, 72, 80, 88, 96};
constexpr double mmPerPoint = 0.3514; // of line widths

// Arrow heads by their place in the menu: 0 none, 1 to 5 at the end, 6 to 10 at both ends.
PROPINFO arrows(int index)
{
    // width, length and centre in percent of the line width
    constexpr std::array<std::array<int, 3>, 5> styles{
        {{300, 300, 300}, {300, 300, 100}, {500, 500, 300}, {300, 500, 500}, {300, 0, 0}}};
    PROPINFO info;
    const auto head = [&](bool on, int style) {
        PROPINFO::Head head;
        head.kind = !on ? LineEnd::None : style == 4 ? LineEnd::Round : LineEnd::Arrow;
        head.width = styles[size_t(style)][0];
        head.length = styles[size_t(style)][1];
        head.centre = styles[size_t(style)][2];
        return head;
    };
    const int style = (index + 4) % 5;
    info.endHead = head(index > 0, style);
    info.startHead = head(index > 5, style);
    return info;
}

} // namespace

CPropertyBar::CPropertyBar(CommandRegistry &commands) : m_commands(commands)
{
    setObjectName(u"PropertyBar"_s);
    setWindowTitle(u"プロパティバー"_s);
}

CPropertyBar::~CPropertyBar() = default;

void CPropertyBar::SetView(CDrawView *view)
{
    if (view == m_view)
        return;
    if (m_view)
        m_view->disconnect(this);
    m_session.reset();
    m_view = view;
    if (view) {
        m_session = std::make_unique<EditSession>(*view);
        connect(view, &CDrawView::selectionChanged, this, &CPropertyBar::Refresh);
        connect(view, &CDrawView::pageChanged, this, &CPropertyBar::Refresh);
    }
    Refresh();
}

void CPropertyBar::Refresh()
{
    if (m_session && m_session->IsPreviewing())
        return;
    BarKind kind = BarKind::Page;
    if (m_view && m_view->GetSelection().size() > 1)
        kind = BarKind::MultiSelection;
    else if (m_view && m_view->GetSingleSelection())
        kind = BarKind(int(m_view->GetSingleSelection()->GetPropertyBarKind()));
    if (kind != m_kind)
        Build(kind);
    setEnabled(m_view && m_view->GetDocument());
    if (!isEnabled())
        return;
    m_filling = true;
    if (kind == BarKind::Page)
        ShowPage();
    else if (const std::optional<PROPINFO> info = SelectionProperties(*m_view))
        ShowSelection(*info);
    m_filling = false;
}

void CPropertyBar::Build(BarKind kind)
{
    clear();
    m_numbers.clear();
    m_colors.clear();
    m_kind = kind;
    const std::vector<BarInfo> &all = bars();
    const auto info = std::find_if(all.begin(), all.end(), [kind](const BarInfo &bar) { return bar.kind == kind; });
    if (info == all.end())
        return;
    for (const QString &word : info->entries.split(u' ')) {
        const int id = word.toInt();
        if (word == u"/")
            addSeparator();
        else if (QWidget *control = MakeControl(id))
            addWidget(control);
        else if (m_commands.isBound(id))
            addAction(m_commands.action(id));
    }
    // Groups whose commands are not there yet leave no empty places.
    QAction *last = nullptr;
    for (QAction *action : actions()) {
        if (action->isSeparator() && (!last || last->isSeparator()))
            removeAction(action);
        else
            last = action;
    }
}

QWidget *CPropertyBar::MakeControl(int id)
{
    for (const Label &label : labels) {
        if (label.id == id) {
            auto *widget = new QLabel(QString::fromUtf16(label.text));
            widget->setForegroundRole(QPalette::PlaceholderText);
            widget->setContentsMargins(Space::inside, 0, Space::inside, 0);
            return widget;
        }
    }
    switch (id) {
    case X:
    case Y:
    case Width:
    case Height:
    case Angle:
    case PaperWidth:
    case PaperHeight:
        return MakeNumber(id);
    case FontName: {
        m_font = new CFontCombo;
        m_font->setFixedWidth(150);
        m_font->setToolTip(u"フォント選択"_s);
        connect(m_font, &CFontCombo::fontChosen, this, [this](const QString &name) {
            PROPINFO info;
            info.face = name;
            Commit(info);
        });
        connect(m_font, &CFontCombo::fontHovered, this, [this](const QString &name) {
            PROPINFO info;
            if (!name.isEmpty())
                info.face = name;
            Preview(info);
        });
        return m_font;
    }
    case FontSize: {
        m_size = new CComboBox2;
        m_size->setEditable(true);
        m_size->setInsertPolicy(QComboBox::NoInsert);
        m_size->setFixedWidth(60);
        m_size->setToolTip(u"フォントサイズ"_s);
        for (const int size : fontSizes)
            m_size->addItem(QString::number(size));
        const auto apply = [this] {
            const int points = m_size->currentText().remove(u'+').toInt();
            if (m_filling || points <= 0)
                return;
            PROPINFO info;
            info.pointSize = points;
            Commit(info);
        };
        connect(m_size, &QComboBox::activated, this, apply);
        connect(m_size->lineEdit(), &QLineEdit::returnPressed, this, apply);
        return m_size;
    }
    case PaperName:
        return MakePaperCombo();
    default:
        return MakeColor(id);
    }
}

QWidget *CPropertyBar::MakeNumber(int id)
{
    auto *edit = new CNumEdit;
    edit->SetDecimals(1);
    edit->SetUnit(id == Angle ? u"°"_s : u"mm"_s);
    edit->setFixedWidth(82);
    if (id == Angle)
        edit->SetRange(-359, 359);
    else if (id == X || id == Y)
        edit->SetRange(-100000, 100000);
    else
        edit->SetRange(id == PaperWidth || id == PaperHeight ? 1 : 0.1, 100000);
    edit->setToolTip(m_commands.action(id) ? m_commands.action(id)->toolTip() : QString());
    connect(edit, &CNumEdit::valueCommitted, this, [this, id](double value) { ApplyNumber(id, value); });
    m_numbers.insert(id, edit);
    return edit;
}

QWidget *CPropertyBar::MakeColor(int id)
{
    const auto row = std::find_if(std::begin(colorControls), std::end(colorControls),
                                  [id](const ColorControl &c) { return c.id == id; });
    if (row == std::end(colorControls))
        return nullptr;
    const ColourTarget target = row->target;
    auto *button = new CBCGPColorMenuButtonEx(target, Icon(QString::fromLatin1(row->icon)));
    button->setToolTip(QString::fromUtf16(row->tip));
    using Button = CBCGPColorMenuButtonEx;
    connect(button, &Button::colorChosen, this, [=, this](const QColor &color) { ApplyColor(target, color, false); });
    connect(button, &Button::colorHovered, this, [=, this](const QColor &color) { ApplyColor(target, color, true); });
    connect(button, &Button::noneChosen, this, [=, this] { ApplyNone(target); });
    connect(button, &Button::shadowChosen, this, [this](ShadowKind kind) {
        PROPINFO info;
        info.shadowStyle = kind;
        Commit(info);
    });
    connect(button, &Button::dashChosen, this, [this](int dash) {
        m_session->Commit([dash](CDrawObj &object) {
            object.SetLineOn(true);
            object.SetPenStyle((object.GetPenStyle() & ~0xF) | dash);
        });
    });
    connect(button, &Button::widthChosen, this, [this](double mm) {
        PROPINFO info;
        info.lineOn = true;
        info.lineWidth = mm / mmPerPoint;
        Commit(info);
    });
    connect(button, &Button::arrowChosen, this, [this](int index) { Commit(arrows(index)); });
    const auto gradation = [](CDrawObj &object, int kind) {
        ObjectStyle style = object.GetStyle();
        style.fillOn = true;
        style.fillKind = FillKind::Gradation;
        style.gradation.kind = GradationKind(kind);
        object.SetStyle(style);
    };
    connect(button, &Button::gradationChosen, this,
            [=, this](int kind) { m_session->Commit([=](CDrawObj &object) { gradation(object, kind); }); });
    connect(button, &Button::gradationHovered, this, [=, this](int kind) {
        if (kind < 0)
            m_session->Cancel();
        else
            m_session->Preview([=](CDrawObj &object) { gradation(object, kind); });
    });
    const auto fileFill = [](FillKind kind, const QString &path) {
        PROPINFO info;
        info.fillKind = kind;
        (kind == FillKind::Pattern ? info.patternFile : info.textureFile) = path;
        return info;
    };
    connect(button, &Button::fileFillChosen, this,
            [=, this](FillKind kind, const QString &path) { Commit(fileFill(kind, path)); });
    connect(button, &Button::fileFillHovered, this, [=, this](FillKind kind, const QString &path) {
        Preview(path.isEmpty() ? PROPINFO() : fileFill(kind, path));
    });
    connect(button, &Button::moreWanted, this, &CPropertyBar::propertiesWanted);
    m_colors.insert(id, button);
    return button;
}

QWidget *CPropertyBar::MakePaperCombo()
{
    m_paper = new CComboBox2;
    m_paper->setFixedWidth(180);
    m_paper->setToolTip(u"用紙サイズ"_s);
    connect(m_paper, &QComboBox::activated, this, &CPropertyBar::ApplyPaper);
    return m_paper;
}

void CPropertyBar::ShowSelection(const PROPINFO &info)
{
    const CDrawObjList &selection = m_view->GetSelection();
    const bool editable = selection.All(&CDrawObj::IsEditable);
    const auto number = [this](int id, const std::optional<double> &value, bool enabled) {
        CNumEdit *edit = m_numbers.value(id);
        if (!edit || edit->hasFocus())
            return;
        edit->setEnabled(enabled);
        if (value)
            edit->SetValue(*value);
        else
            edit->Clear();
    };
    const auto mm = [](const std::optional<int> &units) { return units ? std::optional(*units / 10.0) : std::nullopt; };
    number(X, mm(info.left), editable);
    number(Y, mm(info.top), editable);
    number(Width, mm(info.width), editable);
    number(Height, mm(info.height), editable);
    number(Angle, info.angle ? std::optional(std::fmod(360 - *info.angle, 360)) : std::nullopt,
           editable && selection.All(&CDrawObj::CanRotate));
    const auto color = [this](int id, const std::optional<QColor> &value, bool enabled) {
        if (CBCGPColorMenuButtonEx *button = m_colors.value(id)) {
            button->SetColor(value.value_or(QColor()));
            button->setEnabled(enabled);
        }
    };
    color(FillColor, info.fillColor, editable && selection.Any(&CDrawObj::CanFill));
    color(LineColor, info.lineColor, editable);
    color(ShadowColor, info.shadowColor, editable && selection.Any(&CDrawObj::CanHaveShadow));
    color(TextColor, info.textColor, editable);
    if (m_font) {
        m_font->SetFontName(info.face.value_or(QString()));
        m_font->setEnabled(editable);
    }
    if (m_size) {
        m_size->setEditText(info.pointSize ? QString::number(*info.pointSize) : QString());
        m_size->setEnabled(editable);
    }
}

void CPropertyBar::ShowPage()
{
    const BACKINFO &back = m_view->GetDocument()->Settings().back;
    if (m_paper) {
        m_paper->clear();
        m_paper->addItems(CPrinterInfo::GetPaperNamesOrBuiltIn(back.printerName));
        // Boards of other machines name papers differently: their size tells.
        const bool known = m_paper->findText(back.paperName) >= 0;
        m_paper->setCurrentText(known ? back.paperName : CPrinterInfo::GetPaperName(back.printerName, back.paper * 10));
    }
    const bool own = CPrinterInfo::IsUserDefinedPaper(m_paper ? m_paper->currentText() : back.paperName);
    for (const auto &[id, value] :
         {std::pair{int(PaperWidth), back.paper.width()}, {int(PaperHeight), back.paper.height()}}) {
        if (CNumEdit *edit = m_numbers.value(id)) {
            edit->SetValue(value);
            edit->setEnabled(own);
        }
    }
    if (CBCGPColorMenuButtonEx *button = m_colors.value(BackColor))
        button->SetColor(back.color);
}

// Return in a field has done its work there: the next keys are for the page again.
void CPropertyBar::keyPressEvent(QKeyEvent *event)
{
    if (m_view && (event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter))
        m_view->setFocus();
    else
        QToolBar::keyPressEvent(event);
}

void CPropertyBar::Commit(const PROPINFO &attributes)
{
    if (m_session && !m_filling)
        m_session->Commit(attributes);
}

void CPropertyBar::Preview(const PROPINFO &attributes)
{
    if (m_session && !m_filling)
        m_session->Preview(attributes);
}

void CPropertyBar::ApplyNumber(int id, double value)
{
    if (m_filling || !m_session)
        return;
    if (id == PaperWidth || id == PaperHeight) {
        ApplyPaper();
        return;
    }
    PROPINFO info;
    const int units = qRound(value * 10);
    switch (id) {
    case X:
        info.left = units;
        break;
    case Y:
        info.top = units;
        break;
    case Width:
        info.width = units;
        break;
    case Height:
        info.height = units;
        break;
    case Angle:
        info.angle = std::fmod(720 - value, 360);
        break;
    }
    if (id == Angle) {
        m_session->Commit([angle = *info.angle](CDrawObj &object) { object.SetAngle(angle); });
        return;
    }
    m_session->Commit(
        [this, info](CDrawObj &object) { object.MoveTo(info.GetPosition(object.GetPositionRef()), m_view); });
}

void CPropertyBar::ApplyColor(ColourTarget target, const QColor &color, bool preview)
{
    if (!m_session)
        return;
    if (target == ColourTarget::PageBackground) {
        if (preview || !color.isValid())
            return;
        m_view->PushUndo();
        PageSettings settings = m_view->GetDocument()->Settings();
        settings.back.color = color;
        settings.back.back.kind = PageBackground::Colour;
        m_view->GetDocument()->SetSettings(settings);
        return;
    }
    PROPINFO info;
    if (color.isValid()) {
        switch (target) {
        case ColourTarget::Fill:
            info.fillKind = FillKind::Solid;
            info.fillColor = color;
            break;
        case ColourTarget::Line:
            info.lineOn = true;
            info.lineColor = color;
            break;
        case ColourTarget::Shadow:
            info.shadowColor = color;
            break;
        case ColourTarget::Text:
            info.textColor = color;
            break;
        case ColourTarget::PageBackground:
            break;
        }
    }
    const auto change = [info, target](CDrawObj &object) {
        // A colour for a shadow that is not there yet makes one.
        if (target == ColourTarget::Shadow && object.CanHaveShadow() && !object.HasShadow())
            object.SetShadowStyle(ShadowKind::Drop);
        EditSession::SetAttributes(object, info);
    };
    if (!preview)
        m_session->Commit(change);
    else if (color.isValid())
        m_session->Preview(info);
    else
        m_session->Cancel();
}

void CPropertyBar::ApplyNone(ColourTarget target)
{
    if (target == ColourTarget::PageBackground) {
        m_view->PushUndo();
        PageSettings settings = m_view->GetDocument()->Settings();
        settings.back.back.kind = PageBackground::None;
        m_view->GetDocument()->SetSettings(settings);
        return;
    }
    PROPINFO info;
    if (target == ColourTarget::Fill)
        info.fillKind = FillKind::None;
    if (target == ColourTarget::Line)
        info.lineOn = false;
    if (target == ColourTarget::Shadow)
        info.shadowStyle = ShadowKind::None;
    Commit(info);
}

void CPropertyBar::ApplyPaper()
{
    if (m_filling || !m_view || !m_paper)
        return;
    BACKINFO back = m_view->GetDocument()->GetBackInfo();
    back.paperName = m_paper->currentText();
    QSize size = CPrinterInfo::GetPaperSizeByName(back.printerName, back.paperName) / 10;
    if (CPrinterInfo::IsUserDefinedPaper(back.paperName) || size.isEmpty())
        size = {m_numbers.value(PaperWidth)->GetInt(), m_numbers.value(PaperHeight)->GetInt()};
    else if ((size.width() > size.height()) != (back.orientation == 1))
        size.transpose();
    if (size == back.paper && back.paperName == m_view->GetDocument()->GetBackInfo().paperName)
        return;
    m_view->PushUndo();
    back.paper = size;
    back.paperKind = CPrinterInfo::GetPaperIdOrBuiltIn(back.printerName, size * 10);
    m_view->GetDocument()->SetBackInfo(back, true);
}
