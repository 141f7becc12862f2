/*
 * Shows the values of the selection or page in a toolbar and turns edits there into changes of the
 * document. SetView ties the bar to a view; its signals then lead to Refresh, which picks the kind
 * of bar, has Build make or fetch the controls, has Arrange place them and fills in the values. In
 * the other direction, edits and palette choices go to the edit session, or for the paper straight
 * to the document. m_filling keeps the two directions apart, and a running preview holds Refresh
 * back.
 */
#include "editor/frame/PropertyBar.h"

#include "common/Combos.h"
#include "common/Messages.h"
#include "common/NumEdit.h"
#include "common/commands/CommandRegistry.h"
#include "editor/dialogs/page/PaperCombo.h"
#include "editor/dialogs/text/FontSizeCombo.h"
#include "editor/document/DrawDoc.h"
#include "editor/frame/BackgroundSession.h"
#include "editor/frame/ColorMenuButton.h"
#include "editor/view/DrawView.h"
#include "editor/view/EditSession.h"

#include <QWidgetAction>

using namespace Qt::StringLiterals;

namespace {

// "10", or "10+" for several sizes of which 10 is the smallest.
QString SizeText(const CDrawObjList &selection, const PROPINFO &common)
{
    if (common.pointSize)
        return QString::number(*common.pointSize);
    // 0 stands for no size found yet, and objects that report 0 or less are passed over. Sizes 12,
    // 0 and 10.4 give "10+"; with no size above 0 the text is empty.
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
    setMinimumHeight(34); // as high without a board as with one
    BindCommands();
}

CPropertyBar::~CPropertyBar() = default;

void CPropertyBar::SetView(CDrawView *view)
{
    // Null goes on even when m_view is null already: the QPointer clears itself when its view is
    // destroyed, and the sessions still have to go then.
    if (view && view == m_view)
        return;
    if (m_view)
        m_view->disconnect(this);
    // Both sessions were made from the old view, so they end before m_view moves on.
    m_session.reset();
    m_background.reset();
    m_view = view;
    if (view) {
        m_session = std::make_unique<EditSession>(*view);
        m_background = std::make_unique<BackgroundSession>(*view);
        connect(view, &CDrawView::selectionChanged, this, &CPropertyBar::Refresh);
        connect(view, &CDrawView::pageChanged, this, &CPropertyBar::Refresh);
    }
    Refresh();
}

void CPropertyBar::Refresh()
{
    if ((m_session && m_session->IsPreviewing()) || (m_background && m_background->IsPreviewing()))
        return;
    const CDrawDoc *page = m_view ? m_view->GetDocument() : nullptr;
    // Dropped before it is made again below, otherwise repeated refreshes would pile up
    // connections and one settings change would call Refresh several times.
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
    // Runs even when the kind stays, because the special commands can become enabled or disabled
    // from one object to the next.
    Arrange();
    // Commit, Try, ApplyNumber and ApplyPaper do nothing while this is set, so signals from
    // controls that are being filled do not come back as edits.
    m_filling = true;
    if (kind == BarKind::Page)
        ShowPage();
    else if (const std::optional<PROPINFO> info = PropertiesAtCaret(*m_view))
        ShowSelection(*info);
    m_filling = false;
}

// Controls are made once a kind and put back when that kind is selected again.
void CPropertyBar::Build(BarKind kind)
{
    m_kind = kind;
    const auto known = m_built.find(kind);
    // Controls holds pointers, so the copy in m_built refers to the same widgets. For a new kind
    // it starts empty, and MakeControl enters what it makes.
    m_controls = known == m_built.end() ? Controls() : known->second;
    if (known != m_built.end() || kind == BarKind::Standard)
        return;
    const auto info = std::ranges::find_if(bars(), [kind](const BarInfo &bar) { return bar.kind == kind; });
    // A word is "/" for a separator or the number of a command. A control made for that id takes
    // precedence over the command's plain action, and an id with neither adds nothing.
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
    static constexpr int special[] = {Cmd::EditPoints, Cmd::ArtTextStyle, Cmd::ConvertToShapes};
    QList<QAction *> wanted;
    // Starting as true drops a separator at the front. From separator, A, separator, separator, B,
    // separator the loop keeps A, separator, B, separator, and the last one is removed after it.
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

void CPropertyBar::ShowSelection(const PROPINFO &info)
{
    const CDrawObjList &selection = m_view->GetSelection();
    const bool editable = selection.All(&CDrawObj::IsEditable);
    const auto number = [this](int id, const std::optional<double> &value, bool enabled) {
        CNumEdit *edit = m_controls.numbers.value(id);
        // A number that is being typed is left alone, its range and enabled state too.
        if (!edit || edit->IsBeingTyped())
            return;
        edit->setEnabled(enabled);
        edit->Clear(); // all numbers are written alike, however they were typed
        // An empty value does not equal 0.0 and gets LeastSide. The range comes before the value
        // so that a side of 0 is within it.
        if (id == Cmd::ObjectWidth || id == Cmd::ObjectHeight)
            edit->SetRange(value == 0.0 ? 0 : LeastSide, LongestSide); // upright and level lines have such a side
        if (value)
            edit->SetValue(*value);
        if (edit->hasFocus())
            edit->selectAll(); // typing goes on with a new number
    };
    // Objects measure in tenths of a millimetre: 254 is shown as 25.4.
    const auto mm = [](const std::optional<int> &units) { return units ? std::optional(*units / 10.0) : std::nullopt; };
    number(Cmd::PositionX, mm(info.left), editable);
    number(Cmd::PositionY, mm(info.top), editable);
    const bool resizable = editable && !selection.Any(&CDrawObj::KeepsScale);
    // Width and height can be negative, so the sign is dropped: -300 is shown as 30.
    const auto side = [&mm](const std::optional<int> &units) {
        return mm(units ? std::optional(std::abs(*units)) : units);
    };
    number(Cmd::ObjectWidth, side(info.width), resizable);
    number(Cmd::ObjectHeight, side(info.height), resizable);
    // The shown angle runs the other way round: 90 becomes 270. fmod turns the 360 that comes from
    // 0 back into 0.
    number(Cmd::ObjectAngle, info.angle ? std::optional(std::fmod(360 - *info.angle, 360)) : std::nullopt,
           editable && selection.All(&CDrawObj::CanRotate));
    const auto color = [this, &info](int id, const std::optional<QColor> &value, bool enabled) {
        if (CBCGPColorMenuButtonEx *button = m_controls.colors.value(id)) {
            button->SetColor(value.value_or(QColor()));
            button->SetPresent(info);
            button->setEnabled(enabled);
        }
    };
    color(Cmd::FillColor, info.fillColor, editable && selection.Any(&CDrawObj::CanFill));
    color(Cmd::LineColor, info.lineColor, editable);
    color(Cmd::ShadowColor, info.shadowColor, editable && selection.Any(&CDrawObj::CanHaveShadow));
    color(Cmd::TextColor, info.textColor, editable);
    if (m_controls.font) {
        m_controls.font->SetFontName(info.face.value_or(QString()));
        m_controls.font->setEnabled(editable);
    }
    if (m_controls.size) {
        ShowSize(SizeText(selection, info));
        m_controls.size->setEnabled(editable);
    }
}

// Marks the size in the list as well, or the next smaller one that it has.
void CPropertyBar::ShowSize(const QString &text)
{
    // "10+" counts as 10 and an empty text as 0. The loop expects ascending sizes and stops at the
    // first larger one: with 8, 9, 10, 12 in the list, 11 marks 10 and 7 marks none.
    const int points = QString(text).remove(u'+').toInt();
    int row = -1;
    while (row + 1 < m_controls.size->count() && m_controls.size->itemText(row + 1).toInt() <= points)
        ++row;
    m_controls.size->setCurrentIndex(row);
    // Written after the index, because choosing a row puts the row's own text in the field and
    // would lose the plus sign.
    m_controls.size->SetText(text);
}

void CPropertyBar::ShowPage()
{
    const BACKINFO &back = m_view->GetDocument()->Settings().back;
    if (m_controls.paper)
        m_controls.paper->ShowPaper(back);
    const bool own = m_controls.paper && m_controls.paper->IsOwnSize();
    for (const auto &[id, value] :
         {std::pair{int(Cmd::PaperWidth), back.paper.width()}, {int(Cmd::PaperHeight), back.paper.height()}}) {
        if (CNumEdit *edit = m_controls.numbers.value(id)) {
            // Paper sizes go in undivided, unlike the tenths of objects, and ApplyPaper reads them
            // back the same way.
            edit->SetValue(value);
            edit->setEnabled(own);
        }
    }
    if (CBCGPColorMenuButtonEx *button = m_controls.colors.value(Cmd::BackgroundColor)) {
        PROPINFO present;
        present.gradation = back.back.gradation;
        if (back.back.kind == PageBackground::Gradation)
            present.fillKind = FillKind::Gradation;
        button->SetPresent(present);
        button->SetColor(back.color);
    }
}

void CPropertyBar::ReturnToPage()
{
    if (m_view)
        m_view->setFocus();
}

bool CPropertyBar::event(QEvent *event)
{
    // Esc in a field is for the field; the selection stays.
    if (event->type() == QEvent::ShortcutOverride && static_cast<QKeyEvent *>(event)->key() == Qt::Key_Escape) {
        // Once this is accepted, Qt sends Esc as an ordinary key press instead of running a
        // shortcut, and keyPressEvent gets it if the field leaves it unused.
        event->accept();
        return true;
    }
    return QToolBar::event(event);
}

// Return in a field has done its work there, Esc gives up what was typed.
void CPropertyBar::keyPressEvent(QKeyEvent *event)
{
    if (event->key() == Qt::Key_Escape) {
        // The focus goes first, since Refresh passes over a number that is still being typed.
        ReturnToPage();
        Refresh();
    } else if (event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter) {
        ReturnToPage();
        Refresh(); // numbers as the bar writes them
    } else {
        QToolBar::keyPressEvent(event);
    }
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
void CPropertyBar::ApplyNumber(int id, double value)
{
    if (m_filling || !m_session)
        return;
    if (id == Cmd::PaperWidth || id == Cmd::PaperHeight) {
        ApplyPaper();
        return;
    }
    // Steps that follow each other quickly are one to undo.
    constexpr int sameRun = 500; // milliseconds
    // The timer restarts with each step, so a run can last longer than 500 ms: steps at 0, 400 and
    // 800 belong together, one at 1400 begins anew. A step in another field ends the run as well.
    const bool goesOn = m_steppedNumber == id && m_sinceStep.elapsed() < sameRun;
    m_steppedNumber = id;
    m_sinceStep.start();
    if (id == Cmd::ObjectAngle) {
        m_session->Commit(AngleChange(value), goesOn);
        return;
    }
    // The value is taken in tenths: 12.34 becomes 123. A position turns into an offset from where
    // the object is shown, so 20 mm for one at 15 mm moves it by 50.
    const auto change = [this, id, units = qRound(value * 10)](CDrawObj &object) {
        const QPoint at = object.GetShownPlace().topLeft();
        const QSize before = object.GetPositionRef().normalized().size();
        QSize size = before;
        if (id == Cmd::PositionX)
            object.Offset(units - at.x(), 0, m_view);
        else if (id == Cmd::PositionY)
            object.Offset(0, units - at.y(), m_view);
        else
            (id == Cmd::ObjectWidth ? size.rwidth() : size.rheight()) = units;
        // Position changes leave size as it was and skip this. Scaled objects get a size in
        // proportion instead of the one side alone.
        if (size != before)
            object.ResizeTo(object.IsScaled() ? object.InProportion(size) : size, m_view);
    };
    m_session->Commit(change, goesOn);
}

void CPropertyBar::TryFromPalette(PaletteKind kind, const QVariant &choice)
{
    const bool draws = kind == PaletteKind::Shape && m_view && !ChangesShape(*m_view);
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
    // The choice is then a command id, and executing it starts the drawing of that shape.
    if (kind == PaletteKind::Shape && !ChangesShape(*m_view))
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
    PROPINFO info;
    info.pointSize = m_controls.size->GetPoints();
    Commit(info);
}

void CPropertyBar::ApplyPaper()
{
    if (m_filling || !m_view || !m_controls.paper)
        return;
    const BACKINFO before = m_view->GetDocument()->GetBackInfo();
    BACKINFO back = before;
    if (m_controls.paper->IsOwnSize())
        back.paper = {m_controls.numbers.value(Cmd::PaperWidth)->GetInt(),
                      m_controls.numbers.value(Cmd::PaperHeight)->GetInt()};
    m_controls.paper->Apply(back);
    // Nothing is written when the size is equal and the paper was and stays either a listed or an
    // own one. Going from a listed paper to an own size of equal measure does count as a change.
    if (back.paper == before.paper &&
        CPaperTable::IsUserDefinedPaper(before.paperName) == m_controls.paper->IsOwnSize())
        return; // the name that it has may be another machine's
    Transaction change(m_view);
    m_view->GetDocument()->SetBackInfo(back, true);
    change.commit();
}
