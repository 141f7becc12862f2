#include "editor/frame/PropertyBar.h"

#include "common/Combos.h"
#include "common/Look.h"
#include "common/Messages.h"
#include "common/NumEdit.h"
#include "common/PrinterInfo.h"
#include "editor/document/MultiDoc.h"
#include "editor/frame/ColorMenuButton.h"
#include "editor/frame/CommandRegistry.h"
#include "editor/frame/PaletteBar.h"
#include "editor/text/DrawGlyph.h"
#include "editor/view/DrawView.h"
#include "editor/view/EditSession.h"
#include "editor/view/UsedColors.h"

#include <QLabel>
#include <QToolButton>
#include <QWidgetAction>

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
    ArtTextStyle = 32917,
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

bool HasEditableLine(const CDrawObjList &objects)
{
    return std::any_of(objects.begin(), objects.end(),
                       [](const CDrawObj *object) { return object->IsEditable() && object->HasLineWidth(); });
}

// "10", or "10+" for several sizes of which 10 is the smallest.
QString SizeText(const CDrawObjList &selection, const PROPINFO &common)
{
    if (common.pointSize)
        return QString::number(*common.pointSize);
    double smallest = 0;
    for (const CDrawObj *object : selection) {
        const double size = object->GetFontSize();
        if (size > 0 && (smallest == 0 || size < smallest))
            smallest = size;
    }
    return smallest > 0 ? QString::number(qRound(smallest)) + u'+' : QString();
}

} // namespace

CPropertyBar::CPropertyBar(CommandRegistry &commands) : m_commands(commands)
{
    setObjectName(u"PropertyBar"_s);
    setWindowTitle(u"プロパティバー"_s);
    BindCommands();
}

CPropertyBar::~CPropertyBar() = default;

// The commands of the bar's controls carry out what stands in them, whoever sends them.
void CPropertyBar::BindCommands()
{
    constexpr int propertySheet = 33485, slantDialog = 36603;
    connect(&m_commands, &CommandRegistry::executed, this, [this] { m_steppedNumber = 0; });
    const auto whileEnabled = [](const auto &find) {
        return [find] {
            const QWidget *control = find();
            return CommandState{control && control->isEnabled()};
        };
    };
    for (const int id : {X, Y, Width, Height, Angle, PaperWidth, PaperHeight}) {
        const auto find = [this, id] { return m_controls.numbers.value(id); };
        m_commands.bind(
            id, [this, id, find] { ApplyNumber(id, find()->GetValue()); }, whileEnabled(find));
    }
    for (const ColorControl &row : colorControls) {
        const auto find = [this, id = row.id] { return m_controls.colors.value(id); };
        m_commands.bind(
            row.id, [this, find, target = row.target] { ApplyColor(target, find()->GetColor()); }, whileEnabled(find));
    }
    m_commands.bind(
        FontName, [this] { ApplyFont(m_controls.font->GetFontName()); },
        whileEnabled([this] { return m_controls.font; }));
    m_commands.bind(
        FontSize, [this] { ApplyFontSize(); }, whileEnabled([this] { return m_controls.size; }));
    m_commands.bind(
        PaperName, [this] { ApplyPaper(); }, whileEnabled([this] { return m_controls.paper; }));

    const auto withLines = [this] { return CommandState{m_view && HasEditableLine(m_view->GetSelection())}; };
    for (const LineCommand kind : {LineCommand::Dash, LineCommand::Width, LineCommand::Arrow}) {
        const int first = int(kind), more = first + LineChoices(kind);
        for (int id = first; id < more; ++id)
            m_commands.bind(
                id, [this, id] { m_session->Commit(LineChange(id)); }, withLines);
        m_commands.bind(
            more, [this] { m_commands.execute(propertySheet); }, withLines);
    }
    // Without a control of their own they drop down their choices, on bars of the user too.
    for (const auto &[id, kind] :
         {std::pair{36263, LineCommand::Dash}, {36264, LineCommand::Width}, {36343, LineCommand::Arrow}}) {
        QAction *action = m_commands.action(id);
        action->setMenu(MakeLineMenu(action->text(), kind, m_commands, this));
        m_commands.bind(
            id, [action] { action->menu()->popup(QCursor::pos()); }, withLines);
    }
    for (const int slant : {36267, 36268}) {
        m_commands.bind(
            slant, [this] { m_commands.execute(slantDialog); },
            [this] { return CommandState{m_commands.action(slantDialog)->isEnabled()}; });
    }
}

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
    if ((m_session && m_session->IsPreviewing()) || m_backgroundBefore)
        return;
    const CDrawDoc *page = m_view ? m_view->GetDocument() : nullptr;
    disconnect(m_pageChanges);
    if (!page) {
        Build(BarKind::Standard); // empty
        return Arrange();
    }
    m_pageChanges = connect(page, &CDrawDoc::settingsChanged, this, &CPropertyBar::Refresh);
    BarKind kind = BarKind::Page;
    if (m_view->GetSelection().size() > 1)
        kind = BarKind::MultiSelection;
    else if (m_view->GetSingleSelection())
        kind = BarKind(int(m_view->GetSingleSelection()->GetPropertyBarKind()));
    if (kind != m_kind)
        Build(kind);
    Arrange();
    m_filling = true;
    if (kind == BarKind::Page)
        ShowPage();
    else if (const std::optional<PROPINFO> info = SelectionProperties(*m_view))
        ShowSelection(*info);
    m_filling = false;
}

// Controls are made once a kind and put back when that kind is selected again.
void CPropertyBar::Build(BarKind kind)
{
    m_kind = kind;
    const auto known = m_built.find(kind);
    m_controls = known == m_built.end() ? Controls() : known->second;
    if (known != m_built.end() || kind == BarKind::Standard)
        return;
    const std::vector<BarInfo> &all = bars();
    const auto info = std::find_if(all.begin(), all.end(), [kind](const BarInfo &bar) { return bar.kind == kind; });
    for (const QString &word : info->entries.split(u' ')) {
        const int id = word.toInt();
        if (word == u"/") {
            m_controls.actions += new QAction(this);
            m_controls.actions.last()->setSeparator(true);
        } else if (QWidget *control = MakeControl(id)) {
            auto *action = new QWidgetAction(this);
            action->setDefaultWidget(control);
            action->setData(id);
            m_controls.actions += action;
        } else if (m_commands.isBound(id)) {
            m_controls.actions += m_commands.action(id);
        }
    }
    m_built[kind] = m_controls;
}

// Leaves out what only other objects can use, and separators with nothing between them.
void CPropertyBar::Arrange()
{
    static constexpr int special[] = {33087, ArtTextStyle, 33517};
    QList<QAction *> wanted;
    bool separated = true;
    for (QAction *action : std::as_const(m_controls.actions)) {
        const int id = action->data().toInt();
        const bool unused = std::find(std::begin(special), std::end(special), id) != std::end(special) &&
                            !m_commands.isEnabled(id);
        if (unused || (action->isSeparator() && separated))
            continue;
        separated = action->isSeparator();
        wanted += action;
    }
    if (!wanted.isEmpty() && separated)
        wanted.removeLast();
    const QList<QAction *> shown = actions();
    if (std::equal(wanted.begin(), wanted.end(), shown.begin(), shown.end()))
        return;
    for (QAction *action : shown)
        removeAction(action);
    addActions(wanted);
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
        m_controls.font = new CFontCombo;
        m_controls.font->setFixedWidth(132);
        m_controls.font->setToolTip(u"フォント選択"_s);
        connect(m_controls.font, &CFontCombo::fontChosen, this, &CPropertyBar::ApplyFont);
        connect(m_controls.font, &CFontCombo::fontHovered, this, [this](const QString &name) {
            PROPINFO info;
            info.face = name;
            Try(!name.isEmpty(), info);
        });
        return m_controls.font;
    }
    case FontSize: {
        m_controls.size = new CComboBox2;
        m_controls.size->setEditable(true);
        m_controls.size->setInsertPolicy(QComboBox::NoInsert);
        m_controls.size->setFixedWidth(58);
        m_controls.size->setToolTip(u"フォントサイズ"_s);
        for (const int size : fontSizes)
            m_controls.size->addItem(QString::number(size));
        connect(m_controls.size, &QComboBox::activated, this, &CPropertyBar::ApplyFontSize);
        connect(m_controls.size->lineEdit(), &QLineEdit::returnPressed, this, &CPropertyBar::ApplyFontSize);
        connect(m_controls.size, &CComboBox2::itemHovered, this, [this](int index) {
            PROPINFO info;
            info.pointSize = m_controls.size->itemText(index).toInt();
            Try(index >= 0, info);
        });
        connect(m_controls.size, &CComboBox2::hoverEnded, this, [this] { Try(false, {}); });
        return m_controls.size;
    }
    case PaperName:
        return MakePaperCombo();
    case ArtTextStyle:
        return MakeStylePalette();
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
    connect(edit, &CNumEdit::valueCommitted, this, [=, this](double value) {
        if (edit->CheckWindowText() == CNumEdit::Check::Good)
            ApplyNumber(id, value);
        else
            RefuseNumber(*edit);
    });
    m_controls.numbers.insert(id, edit);
    return edit;
}

QWidget *CPropertyBar::MakeColor(int id)
{
    const auto row = std::find_if(std::begin(colorControls), std::end(colorControls),
                                  [id](const ColorControl &c) { return c.id == id; });
    if (row == std::end(colorControls))
        return nullptr;
    const ColourTarget target = row->target;
    auto *button = new CBCGPColorMenuButtonEx(target, Icon(QString::fromLatin1(row->icon)), m_commands);
    button->setToolTip(QString::fromUtf16(row->tip));
    using Button = CBCGPColorMenuButtonEx;
    connect(button, &Button::aboutToOpen, this,
            [=, this] { button->SetDocumentColors(UsedColors(m_view->GetBoard())); });
    connect(button, &Button::colorChosen, this, [=, this](const QColor &color) { ApplyColor(target, color); });
    if (target == ColourTarget::PageBackground) {
        ConnectBackground(*button);
    } else {
        const auto hover = [this](bool on, const EditSession::Change &change) {
            on ? m_session->Preview(change) : m_session->Cancel();
        };
        connect(button, &Button::colorHovered, this,
                [=](const QColor &color) { hover(color.isValid(), ColorChange(target, color)); });
        connect(button, &Button::noneChosen, this, [=, this] { m_session->Commit(NoColorChange(target)); });
        connect(button, &Button::shadowChosen, this, [this](ShadowKind kind) {
            PROPINFO info;
            info.shadowStyle = kind;
            Commit(info);
        });
        connect(button, &Button::paletteChosen, this, &CPropertyBar::ChooseFromPalette);
        connect(button, &Button::paletteHovered, this, &CPropertyBar::TryFromPalette);
        connect(button, &Button::paletteTornOff, this, &CPropertyBar::paletteTornOff);
        connect(button, &Button::lineHovered, this, [=](int command) { hover(command != 0, LineChange(command)); });
    }
    m_controls.colors.insert(id, button);
    return button;
}

// The styles of art texts.
QWidget *CPropertyBar::MakeStylePalette()
{
    constexpr PaletteKind kind = PaletteKind::ArtText;
    const PaletteContent styles = MakePalette(kind, m_commands);
    auto *button = new QToolButton;
    button->setDefaultAction(m_commands.action(ArtTextStyle));
    auto *menu = new PaletteMenu({}, styles.entries, styles.cell, button);
    QAction *none = new QAction(styles.none, menu);
    menu->insertAction(menu->actions().first(), none);
    menu->AddTearOff();
    connect(none, &QAction::triggered, this, [this] { ChooseFromPalette(kind, 0); });
    connect(menu, &PaletteMenu::chosen, this, [this](const QVariant &style) { ChooseFromPalette(kind, style); });
    connect(menu, &PaletteMenu::hovered, this, [this](const QVariant &style) { TryFromPalette(kind, style); });
    connect(menu, &PaletteMenu::tornOff, this, [this] { emit paletteTornOff(kind); });
    connect(menu, &QMenu::aboutToShow, this, [this, menu] {
        if (const auto *text = dynamic_cast<CDrawGlyph *>(m_view->GetSingleSelection()))
            menu->Grid()->SetCurrent(text->GetLayoutShape());
    });
    button->setMenu(menu);
    button->setPopupMode(QToolButton::InstantPopup);
    return button;
}

QWidget *CPropertyBar::MakePaperCombo()
{
    m_controls.paper = new CComboBox2;
    m_controls.paper->setFixedWidth(180);
    m_controls.paper->setToolTip(u"用紙サイズ"_s);
    connect(m_controls.paper, &QComboBox::activated, this, &CPropertyBar::ApplyPaper);
    return m_controls.paper;
}

void CPropertyBar::ShowSelection(const PROPINFO &info)
{
    const CDrawObjList &selection = m_view->GetSelection();
    const bool editable = selection.All(&CDrawObj::IsEditable);
    const auto number = [this](int id, const std::optional<double> &value, bool enabled) {
        CNumEdit *edit = m_controls.numbers.value(id);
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
    const bool resizable = editable && !selection.Any(&CDrawObj::IsScaleImage);
    number(Width, mm(info.width), resizable);
    number(Height, mm(info.height), resizable);
    number(Angle, info.angle ? std::optional(std::fmod(360 - *info.angle, 360)) : std::nullopt,
           editable && selection.All(&CDrawObj::CanRotate));
    const auto color = [this, &info](int id, const std::optional<QColor> &value, bool enabled) {
        if (CBCGPColorMenuButtonEx *button = m_controls.colors.value(id)) {
            button->SetColor(value.value_or(QColor()));
            button->SetPresent(info);
            button->setEnabled(enabled);
        }
    };
    color(FillColor, info.fillColor, editable && selection.Any(&CDrawObj::CanFill));
    color(LineColor, info.lineColor, editable);
    color(ShadowColor, info.shadowColor, editable && selection.Any(&CDrawObj::CanHaveShadow));
    color(TextColor, info.textColor, editable);
    if (m_controls.font) {
        m_controls.font->SetFontName(info.face.value_or(QString()));
        m_controls.font->setEnabled(editable);
    }
    if (m_controls.size) {
        m_controls.size->setEditText(SizeText(selection, info));
        m_controls.size->setEnabled(editable);
    }
}

void CPropertyBar::ShowPage()
{
    const BACKINFO &back = m_view->GetDocument()->Settings().back;
    if (m_controls.paper) {
        if (m_controls.paper->count() == 0 || m_papersOf != back.printerName) {
            m_papersOf = back.printerName;
            m_controls.paper->clear();
            m_controls.paper->addItems(CPrinterInfo::GetPaperNamesOrBuiltIn(back.printerName));
        }
        // Boards of other machines name papers differently: their size tells.
        const bool known = m_controls.paper->findText(back.paperName) >= 0;
        m_controls.paper->setCurrentText(known ? back.paperName
                                               : CPrinterInfo::GetPaperName(back.printerName, back.paper * 10));
    }
    const bool own = CPrinterInfo::IsUserDefinedPaper(m_controls.paper ? m_controls.paper->currentText()
                                                                       : back.paperName);
    for (const auto &[id, value] :
         {std::pair{int(PaperWidth), back.paper.width()}, {int(PaperHeight), back.paper.height()}}) {
        if (CNumEdit *edit = m_controls.numbers.value(id)) {
            edit->SetValue(value);
            edit->setEnabled(own);
        }
    }
    if (CBCGPColorMenuButtonEx *button = m_controls.colors.value(BackColor)) {
        PROPINFO present;
        present.gradation = back.back.gradation;
        if (back.back.kind == PageBackground::Gradation)
            present.fillKind = FillKind::Gradation;
        button->SetPresent(present);
        button->SetColor(back.color);
    }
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

void CPropertyBar::Try(bool on, const PROPINFO &attributes)
{
    if (!m_session || m_filling)
        return;
    if (on)
        m_session->Preview(attributes);
    else
        m_session->Cancel();
}

// The field goes back to what it stands for.
void CPropertyBar::RefuseNumber(CNumEdit &edit)
{
    if (m_filling)
        return;
    edit.clearFocus(); // else it keeps what was typed
    Refresh();
    AppMessageBox(this, u"正の数を入力して下さい"_s, QMessageBox::Warning);
    edit.setFocus();
    edit.selectAll();
}

void CPropertyBar::ApplyNumber(int id, double value)
{
    if (m_filling || !m_session)
        return;
    if (id == PaperWidth || id == PaperHeight) {
        ApplyPaper();
        return;
    }
    // Steps that follow each other quickly are one to undo.
    constexpr int sameRun = 500; // milliseconds
    const bool goesOn = m_steppedNumber == id && m_sinceStep.elapsed() < sameRun;
    m_steppedNumber = id;
    m_sinceStep.start();
    if (id == Angle) {
        m_session->Commit(AngleChange(value), goesOn);
        return;
    }
    const int units = qRound(value * 10);
    PROPINFO info;
    (id == X ? info.left : id == Y ? info.top : id == Width ? info.width : info.height) = units;
    m_session->Commit(
        [this, info](CDrawObj &object) { object.MoveTo(info.GetPosition(object.GetPositionRef()), m_view); }, goesOn);
}

void CPropertyBar::TryFromPalette(PaletteKind kind, const QVariant &choice)
{
    const bool draws = kind == PaletteKind::Shape && m_view && !ChangesShape(m_view->GetSelection());
    if (!m_session || draws)
        return;
    if (choice.isValid())
        m_session->Preview(PaletteChange(kind, choice));
    else
        m_session->Cancel();
}

void CPropertyBar::ChooseFromPalette(PaletteKind kind, const QVariant &choice)
{
    if (!m_session)
        return;
    if (kind == PaletteKind::Shape && !ChangesShape(m_view->GetSelection()))
        m_commands.execute(choice.toInt());
    else
        m_session->Commit(PaletteChange(kind, choice));
    m_view->activateWindow(); // the palette may float above it
    m_view->setFocus();
}

void CPropertyBar::ApplyFont(const QString &face)
{
    PROPINFO info;
    info.face = face;
    Commit(info);
}

void CPropertyBar::ApplyFontSize()
{
    const int points = m_controls.size->currentText().remove(u'+').toInt();
    if (points <= 0)
        return;
    PROPINFO info;
    info.pointSize = points;
    Commit(info);
}

void CPropertyBar::ApplyColor(ColourTarget target, const QColor &color)
{
    if (!m_session || !color.isValid())
        return;
    if (target != ColourTarget::PageBackground)
        return m_session->Commit(ColorChange(target, color));
    ApplyBackground([color](BACKINFO &back) {
        back.color = color;
        back.back.kind = PageBackground::Colour;
    });
}

// ---- The page's background. What is tried out is no change of the board.

void CPropertyBar::ConnectBackground(CBCGPColorMenuButtonEx &button)
{
    using Button = CBCGPColorMenuButtonEx;
    connect(&button, &Button::aboutToOpen, this, [this](bool &refuse) { refuse = LeaveMasterBackground(); });
    connect(&button, &Button::noneChosen, this,
            [this] { ApplyBackground([](BACKINFO &back) { back.back.kind = PageBackground::None; }); });
    connect(&button, &Button::colorHovered, this, [this](const QColor &color) {
        TryBackground(color.isValid(), [color](BACKINFO &back) {
            back.color = color;
            back.back.kind = PageBackground::Colour;
        });
    });
    const auto gradation = [](const QVariant &kind) {
        return [kind](BACKINFO &back) {
            back.back.kind = PageBackground::Gradation;
            back.back.gradationOn = true;
            back.back.gradation.kind = GradationKind(kind.toInt());
        };
    };
    connect(&button, &Button::paletteChosen, this,
            [=, this](PaletteKind, const QVariant &kind) { ApplyBackground(gradation(kind)); });
    connect(&button, &Button::paletteHovered, this,
            [=, this](PaletteKind, const QVariant &kind) { TryBackground(kind.isValid(), gradation(kind)); });
}

// A master page's background hides the page's own. True: the user was asked, and the choice ends with that.
bool CPropertyBar::LeaveMasterBackground()
{
    const CDrawDoc *master = m_view->GetBoard().GetAppliedMasterPage(m_view->GetDocument());
    if (!master || master->GetBackInfo().back.kind == PageBackground::None)
        return false;
    if (AskOkCancel(this, u"マスターページの背景が適用されています。\nマスターページの適用を解除しますか？"_s)) {
        m_view->PushUndo();
        PageSettings settings = m_view->GetDocument()->Settings();
        settings.masterPage = -1;
        m_view->GetDocument()->SetSettings(settings);
        m_view->viewport()->update();
    }
    return true;
}

void CPropertyBar::TryBackground(bool on, const BackgroundChange &change)
{
    if (!m_view || !m_view->GetDocument())
        return;
    CDrawDoc &page = *m_view->GetDocument();
    const bool modified = m_view->GetBoard().IsModified();
    if (m_backgroundBefore)
        page.SetBackInfo(*std::exchange(m_backgroundBefore, std::nullopt));
    if (on) {
        m_backgroundBefore = page.GetBackInfo();
        BACKINFO back = page.GetBackInfo();
        change(back);
        page.SetBackInfo(back);
    }
    m_view->GetBoard().SetModifiedFlag(modified);
}

void CPropertyBar::ApplyBackground(const BackgroundChange &change)
{
    TryBackground(false, {});
    m_view->PushUndo();
    BACKINFO back = m_view->GetDocument()->GetBackInfo();
    change(back);
    m_view->GetDocument()->SetBackInfo(back);
}

void CPropertyBar::ApplyPaper()
{
    if (m_filling || !m_view || !m_controls.paper)
        return;
    BACKINFO back = m_view->GetDocument()->GetBackInfo();
    back.paperName = m_controls.paper->currentText();
    QSize size = CPrinterInfo::GetPaperSizeByName(back.printerName, back.paperName) / 10;
    if (CPrinterInfo::IsUserDefinedPaper(back.paperName) || size.isEmpty())
        size = {m_controls.numbers.value(PaperWidth)->GetInt(), m_controls.numbers.value(PaperHeight)->GetInt()};
    else if ((size.width() > size.height()) != (back.orientation == 1))
        size.transpose();
    if (size == back.paper && back.paperName == m_view->GetDocument()->GetBackInfo().paperName)
        return;
    m_view->PushUndo();
    back.paper = size;
    back.paperKind = CPrinterInfo::GetPaperIdOrBuiltIn(back.printerName, size * 10);
    m_view->GetDocument()->SetBackInfo(back, true);
}
