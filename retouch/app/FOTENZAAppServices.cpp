/*
 * Answers calls that name a service by number, and links the program with the album program and
 * the scanner. DispatchPluginAPI looks the number up in one table, checks the count of arguments,
 * finds the window meant and runs a small function on a Call, which carries arguments in and the
 * answer out. The returned number is 0 for success or a code for the failure. Work levels, the
 * handle box and its owner are kept in the application's Services between calls, so beginning and
 * ending calls have to be paired by the caller.
 */
#include "common/Messages.h"
#include "common/PanelDock.h"
#include "common/ScanDlg.h"
#include "common/StatusProgress.h"
#include "common/commands/CommandRegistry.h"
#include "common/commands/Menus.h"
#include "imaging/Picture.h"
#include "platform/Each.h"
#include "platform/Folders.h"
#include "retouch/app/FOTENZAApp.h"
#include "retouch/app/MainFrame.h"
#include "retouch/app/StatusBar.h"
#include "retouch/canvas/FOTENZAView.h"
#include "retouch/commands/Cmd.h"

#include <QApplication>
#include <QColorDialog>
#include <QProcess>
#include <QScrollBar>
#include <QStyle>
#include <QTemporaryDir>
#include <QToolBar>

using namespace Qt::StringLiterals;
using namespace engine;

// What the program does for those who know it only by numbers, as the developer menu does. Values come in the order of
// old, without places for answers: there is one answer. A window is a QWidget *, an outline a QPainterPath.

namespace retouch {

namespace {

// These share one range of return values with ErrorCode, and 0 stays free for success.
enum Failure {
    Busy = 4,
    NoService = 100,
    NoElement = 300,
    NoView = 801,
    WrongPanelState = 813,
    NotRecording = 1107,
};

// Lives for one service call. Arguments that were not given read as 0, an empty text or a default
// value, so services can treat them as optional; direct indexing is for those that the table's
// minimum count guarantees.
struct Call
{
    CFOTENZAApp &app;
    Engine &engine;
    CMainFrame &frame;
    CFOTENZAView *view; // the one that was given, else that in front
    QVariantList arguments;
    QVariant answer = {};

    int whole(int i) const { return arguments.value(i).toInt(); }
    QString text(int i) const { return arguments.value(i).toString(); }
    template <class T>
    T value(int i) const
    {
        return arguments.value(i).value<T>();
    }
    // Returns 0 so that a service can set its answer and report success in one statement.
    int tell(const QVariant &value)
    {
        answer = value;
        return 0;
    }
    static int code(const Result<> &done) { return done ? 0 : done.error().code; }
};

int wrong()
{
    return int(ErrorCode::BadArgument);
}

// ---- Colours, lengths and recording

int setColor(Call &call, QColor EngineSettings::*which)
{
    EngineSettings &settings = call.engine.images.settings();
    // The answer is the former colour, so it is taken before the new one is stored.
    call.answer = settings.*which;
    settings.*which = QColor(call.value<QColor>(0).rgb()); // always opaque
    call.engine.events.NotifyUpdate(Update::PaintColors);
    return 0;
}

int askColor(Call &call)
{
    const QColor color = QColorDialog::getColor(call.value<QColor>(0), &call.frame);
    // The dialog returns an invalid colour when the user leaves it without choosing.
    return color.isValid() ? call.tell(color) : int(ErrorCode::Cancelled);
}

// Numbers outside the list of units fall back to the unit of the options.
LengthUnit unitOf(const Call &call, int i)
{
    const int unit = call.whole(i);
    return unit >= 0 && unit < lengthUnitCount ? LengthUnit(unit) : call.app.GetOptions().Unit(); // -1: the user's
}

int convertLength(Call &call)
{
    // Converts by way of pixels: argument 2 is the length, 0 its unit, 3 the unit of the answer.
    // The table asks for four arguments, which the direct indexing relies on.
    LengthValue value(call.arguments[2].toDouble());
    UnitToPixels(value, unitOf(call, 0), call.arguments[1].toDouble());
    return call.tell(PixelsToUnit(value, unitOf(call, 3)));
}

int recordStep(Call &call)
{
    const auto kind = PluginKind(call.whole(0));
    const auto element = call.engine.plugins.QueryPluginElInfo(kind, call.text(1), call.whole(2));
    // The element is checked before the recording, so an unknown one gives NoElement even when
    // nothing is being recorded.
    if (!element)
        return NoElement;
    if (!call.engine.actions.IsRecording())
        return NotRecording;
    // If the number in argument 3 leads to no parameter set, the step is recorded with the
    // element's defaults.
    const auto values = call.engine.params.Content(ParamSetId(call.value<quint32>(3)));
    call.engine.actions.RecordPlugin(kind, *element, values.value_or(defaultsOf(element->params)));
    return 0;
}

// ---- Progress; levels lie within each other

int beginWork(Call &call)
{
    // A total below 1 is raised to 1. The new level goes on top of the stack, and setWork and
    // endWork act on the top one.
    const int total = std::max(1, call.whole(0));
    call.app.Services().work.push_back(std::make_unique<StatusWork>(call.frame.Progress(), call.text(1), total));
    return 0;
}

int setWork(Call &call)
{
    auto &work = call.app.Services().work;
    // Without a level there is nothing to set and the call succeeds. With one, a false from Set
    // reaches the caller as Cancelled, which is its sign to stop.
    return work.empty() || work.back()->Set(call.whole(0), call.text(1)) ? 0 : int(ErrorCode::Cancelled);
}

int endWork(Call &call)
{
    // An end without a beginning is passed over, so the stack is not popped while empty.
    if (auto &work = call.app.Services().work; !work.empty())
        work.pop_back();
    return 0;
}

// ---- Windows of images

int quit(Call &call)
{
    // The window stays open while work is in progress, as that work still reports to it.
    if (call.frame.Progress().IsRunning())
        return Busy;
    constexpr int withoutQuestions = 1;
    if (call.whole(0) == withoutQuestions)
        for (const ImageId image : call.app.GetOpenImages())
            call.engine.undo.NotifyModifiedStateUpdate(image, true);
    // The answer tells whether the window did close; the return value is 0 either way.
    return call.tell(call.frame.close());
}

// Bits of one number, used alike by tellAids and setAids: 18 means guides and rulers, 16 rulers
// alone.
enum Shown { Guides = 2, Rulers = 16 };

int tellAids(Call &call)
{
    const ViewAids &aids = call.view->GetAids();
    return call.tell(QVariantList{aids.rulers * Rulers + aids.guides * Guides, aids.snaps});
}

int setAids(Call &call)
{
    call.view->SetAids({(call.whole(0) & Rulers) != 0, (call.whole(0) & Guides) != 0, call.whole(1)});
    return 0;
}

int scrollTo(Call &call)
{
    // A scroll bar keeps its value within its own range, so places beyond the image end at its
    // edge.
    call.view->horizontalScrollBar()->setValue(call.whole(0));
    call.view->verticalScrollBar()->setValue(call.whole(1));
    return 0;
}

int zoom(Call &call)
{
    const Zoom zoom = std::clamp<Zoom>(call.whole(0), smallestZoom, largestZoom);
    // A second argument is the point handed to ZoomTo; without it the zoom is simply set.
    call.arguments.size() > 1 ? call.view->ZoomTo(zoom, call.value<QPointF>(1)) : call.view->SetZoom(zoom);
    return 0;
}

int showFigure(Call &call)
{
    call.view->ShowFigure(call.value<QPainterPath>(0)); // none takes it away
    // Painted at once and not at the next turn of the event loop, so the outline follows a caller
    // that stays busy.
    call.view->viewport()->repaint();
    return 0;
}

int openImages(Call &call)
{
    return call.tell(Each<QVariantList>(call.app.GetOpenImages(), [](const ImageId image) { return quint32(image); }));
}

// ---- A frame with handles over the image in front. It has one owner, who alone can take it away

int drawBox(Call &call)
{
    const HandleBox &box = call.app.Services().box;
    QPainterPath path = box.path();
    // Divided by the scale, the handles keep 9 pixels on the screen: at a scale of 0.5 they are 18
    // image pixels wide.
    const double side = 9.0 / call.view->GetScale();
    for (const QPointF &handle : box.handles())
        path.addRect(QRectF(handle - QPointF(side, side) / 2, QSizeF(side, side)));
    call.view->ShowFigure(path);
    call.view->viewport()->repaint();
    return 0;
}

int showBox(Call &call)
{
    // The names are bound by position, so the order of the members of Services matters here.
    auto &[work, owner, box] = call.app.Services();
    // While a box has an owner, a second one is refused, even under the same name; reshapeBox
    // changes the present one.
    if (!owner.isEmpty())
        return Busy;
    // The name must not be empty, because an empty owner means that there is no box.
    if (call.text(0).isEmpty() || call.value<QPolygonF>(1).size() != 4)
        return wrong();
    owner = call.text(0);
    box.corners = call.value<QPolygonF>(1);
    return drawBox(call);
}

int hideBox(Call &call)
{
    QString &owner = call.app.Services().boxOwner;
    // Without an owner the call succeeds and still clears the figure over the image.
    if (!owner.isEmpty() && owner != call.text(0))
        return wrong();
    owner.clear();
    call.view->ShowFigure({});
    return 0;
}

int reshapeBox(Call &call)
{
    // Needs a box that is shown and exactly four corners; otherwise the old shape stays.
    if (call.app.Services().boxOwner.isEmpty() || call.value<QPolygonF>(0).size() != 4)
        return wrong();
    call.app.Services().box.corners = call.value<QPolygonF>(0);
    return drawBox(call);
}

// What lies under a place of the window, and the direction in which it pulls, clockwise from the upper left.
int hitBox(Call &call)
{
    enum Hit { Nowhere, Inside, Corner = 100, Side = 110 };
    if (call.app.Services().boxOwner.isEmpty())
        return call.tell(QVariantList{Nowhere, -1});
    // The place comes in window coordinates and is compared in those of the image, so the reach of
    // 8 screen pixels is divided by the scale.
    const int grip = call.app.Services().box.hit(call.view->ClientToImagePointFp(call.value<QPointF>(0)),
                                                 8.0 / call.view->GetScale());
    // Grips 0 to 7 go around the box, corners even and sides odd: grip 4 gives 102, grip 3 gives
    // 111. Grip 8 is the inside, and a miss has to be a number above 8.
    const int hit = grip < 8 ? (grip % 2 ? Side : Corner) + grip / 2 : grip == 8 ? Inside : Nowhere;
    return call.tell(QVariantList{hit, grip < 8 ? grip : -1});
}

// ---- A filter that stays to be seen

const QString previewName = u"ServicePreview"_s;

int endPreview(Call &call)
{
    // The view lets go of the preview before it is deleted. Without a preview both steps do
    // nothing.
    call.view->ShowPreview(nullptr);
    delete call.view->findChild<FilterPreview *>(previewName);
    return 0;
}

int beginPreview(Call &call)
{
    // The former preview goes first, so it is gone even when the new one cannot begin.
    endPreview(call);
    const FilterElement *filter = call.engine.plugins.filter(call.text(0), std::max(1, call.whole(1)));
    if (!filter)
        return NoElement;
    const CQXImageManager &images = call.engine.images;
    auto begun = FilterPreview::begin(call.engine.images, *filter, defaultsOf(filter->params),
                                      images.GetActiveLayer(call.view->GetPage()));
    if (!begun)
        return begun.error().code;
    FilterPreview *preview = begun->release();
    // The view becomes the parent, so the preview released above is deleted with it if endPreview
    // is not called.
    preview->setParent(call.view);
    preview->setObjectName(previewName);
    call.view->ShowPreview(preview);
    return 0;
}

// ---- The tool in hand and its options

int tellTool(Call &call)
{
    const ToolElement *tool = call.engine.events.CurrentTool();
    // With no tool in hand the answer is an empty name and 0, not a failure.
    return call.tell(tool ? QVariantList{tool->plugin, tool->number} : QVariantList{QString(), 0});
}

int endTool(Call &call)
{
    // Told before the tool is ended, because afterwards it is no longer the current one. The
    // answer is there even when the tool refuses to end.
    tellTool(call);
    return call.engine.events.EndTool() ? 0 : Busy;
}

int tellOptions(Call &call)
{
    const ToolElement *tool = call.engine.events.CurrentTool();
    return tool ? call.tell(ParamValues(tool->params, call.engine.events.toolOptions()).all()) : NoElement;
}

int setOption(Call &call)
{
    // The name has to match exactly. The loop works on the live options, so the new value holds
    // from here on.
    for (Param &param : call.engine.events.toolOptions().params)
        if (param.name == call.text(0)) {
            param.value = call.arguments[1];
            emit call.engine.events.toolChanged(); // its page shows them anew
            return 0;
        }
    return wrong();
}

// ---- Panels

// Tool options, layers, pages, masks, navigator and histogram, from 2; 1 would be that of an element from outside.
PanelDock *panelOf(const Call &call, int i)
{
    const QString names[] = {u"ToolOptions"_s, u"Layers"_s, u"Pages"_s, u"Masks"_s, u"Navigator"_s, u"Histogram"_s};
    // Number 2 is the first name and 7 the last; others give null, and so does an argument that is
    // missing.
    const int number = call.whole(i) - 2;
    return number >= 0 && number < int(std::size(names)) ? call.frame.findChild<PanelDock *>(names[number]) : nullptr;
}

// Sides of the window are bits from here on.
const std::pair<int, Qt::DockWidgetArea> sides[] = {{0x1000, Qt::LeftDockWidgetArea},
                                                    {0x2000, Qt::TopDockWidgetArea},
                                                    {0x4000, Qt::RightDockWidgetArea},
                                                    {0x8000, Qt::BottomDockWidgetArea}};

int sizePanel(Call &call, PanelDock &panel)
{
    // A floating panel has no side of the window to be sized against.
    if (panel.isFloating())
        return WrongPanelState;
    // Panels at the left or right get a new width, those at the top or bottom a new height.
    const bool beside = call.frame.dockWidgetArea(&panel) & (Qt::LeftDockWidgetArea | Qt::RightDockWidgetArea);
    call.frame.resizeDocks({&panel}, {call.whole(1)}, beside ? Qt::Horizontal : Qt::Vertical);
    return 0;
}

int dockPanel(Call &call, PanelDock &panel)
{
    // The side must be exactly one of the four bits; a combination is refused. The checks come
    // before the first change, so a refused call leaves the panel where it was.
    const auto side = std::find_if(std::begin(sides), std::end(sides),
                                   [&](const auto &side) { return side.first == call.whole(1); });
    PanelDock *beside = panelOf(call, 2);
    if (side == std::end(sides) || beside == &panel)
        return wrong();
    panel.setFloating(false);
    // The panel enters its side first and is then split off below its neighbour, if one was named.
    call.frame.addDockWidget(side->second, &panel);
    if (beside)
        call.frame.splitDockWidget(beside, &panel, Qt::Vertical);
    panel.show();
    return 0;
}

int floatPanel(Call &call, PanelDock &panel)
{
    panel.setFloating(true);
    if (const QRect place = call.value<QRect>(1); !place.isEmpty()) // else where it was last
        panel.setGeometry(place);
    panel.show();
    return 0;
}

int joinPanels(Call &call, PanelDock &panel)
{
    // A panel cannot be joined with itself, so both numbers must name different panels.
    PanelDock *other = panelOf(call, 1);
    if (!other || other == &panel)
        return wrong();
    call.frame.tabifyDockWidget(other, &panel);
    panel.show();
    return 0;
}

int tellPanel(Call &call, PanelDock &panel)
{
    // Stays 0 when the panel lies at none of the four sides.
    int side = 0;
    for (const auto &[bit, area] : sides)
        if (area == call.frame.dockWidgetArea(&panel))
            side = bit;
    const bool floats = panel.isFloating(), hidesItself = false;
    // The order is fixed for callers: in front, docked, hiding itself, floating, side, sharing its
    // place with others as tabs.
    return call.tell(QVariantList{panel.IsInFront(), !floats, hidesItself, floats, side,
                                  !call.frame.tabifiedDockWidgets(&panel).isEmpty()});
}

int tellPanelPlace(Call &call, PanelDock &panel)
{
    // In screen coordinates, unlike geometry(), which for a docked panel counts from the window.
    return call.tell(QRect(panel.mapToGlobal(QPoint()), panel.size()));
}

int movePanel(Call &call, PanelDock &panel)
{
    if (!panel.isFloating())
        return WrongPanelState;
    panel.setGeometry(call.value<QRect>(1));
    return 0;
}

int showPanel(Call &call, PanelDock &panel)
{
    const bool shown = call.whole(1), inFront = call.whole(2);
    // Showing without the wish to be in front just makes the panel visible; hiding goes through
    // SetInFront whatever argument 2 says.
    inFront || !shown ? panel.SetInFront(shown) : panel.show();
    return 0;
}

// Makes a table entry out of a function that needs a panel: argument 0 is resolved here once, and
// an unknown panel is refused before Work runs.
template <int (*Work)(Call &, PanelDock &)>
int withPanel(Call &call)
{
    PanelDock *panel = panelOf(call, 0);
    return panel ? Work(call, *panel) : wrong();
}

// ---- Menus and bars

int showMenu(Call &call)
{
    const auto menu = makeContextMenu(call.whole(0), call.app.Commands());
    if (!menu)
        return wrong();
    // Returns once the menu has closed; the point is one of the screen.
    menu->exec(call.value<QPoint>(1));
    return 0;
}

int showAsMenu(Call &call)
{
    auto *content = call.value<QWidget *>(0);
    if (!content)
        return wrong();
    // A change of parent hides the widget, so it has to be shown again below. As a popup it closes
    // when the user clicks elsewhere, and from now on it belongs to the frame.
    content->setParent(&call.frame, Qt::Popup);
    content->move(call.value<QPoint>(1));
    content->show();
    return 0;
}

int placeOfButton(Call &call)
{
    QAction *command = call.app.Commands().action(call.whole(0));
    for (const QToolBar *bar : call.frame.findChildren<QToolBar *>())
        if (const QWidget *button = command ? bar->widgetForAction(command) : nullptr)
            return call.tell(button->geometry());
    return wrong();
}

// The values fill the places marked %s from left to right, one for each value, so the text of this
// number must have as many. The answer is the button that was pressed.
int showMessage(Call &call, int number, const QStringList &values = {})
{
    QString text = call.app.GetErrorText(number);
    for (const QString &value : values)
        text.replace(text.indexOf(u"%s"_s), 2, value);
    return call.tell(int(AppMessageBox(&call.frame, text, QMessageBox::Warning)));
}

// ---- The table

struct Service
{
    QList<int> ids;
    QList<int> ofView; // the same with a window of an image first; null is the one in front
    int arguments;     // at least
    bool needsView;
    int (*run)(Call &);
};

// For services that work without a window of an image; their view may be null, so the function
// must not use it.
Service plain(QList<int> ids, int arguments, int (*run)(Call &))
{
    return {std::move(ids), {}, arguments, false, run};
}

// For services that need a view, which is made sure of before they run.
Service ofView(QList<int> ids, QList<int> withView, int arguments, int (*run)(Call &))
{
    return {std::move(ids), std::move(withView), arguments, true, run};
}

const std::vector<Service> &services()
{
    using C = Call &;
    // Built at the first call and kept. The entries are searched from the top and the first match
    // answers, so an id should stand in one place only. The lambdas capture nothing, as they have
    // to turn into plain function pointers.
    static const std::vector<Service> table = {
        // The program
        plain({1}, 1, [](C c) { return setColor(c, &EngineSettings::paint); }),
        plain({2}, 1, [](C c) { return setColor(c, &EngineSettings::background); }),
        plain({3}, 1, [](C c) { return c.tell(c.app.Commands().execute(c.whole(0))); }),
        plain({4}, 0, [](C c) { return c.tell(c.engine.images.settings().paint); }),
        plain({5}, 0, [](C c) { return c.tell(c.engine.images.settings().background); }),
        plain({7}, 0, quit),
        plain({12}, 4, convertLength),
        plain({13}, 1, [](C c) { return c.tell(GetUnitName(unitOf(c, 0))); }),
        plain({14}, 0, [](C c) { return c.tell(offeredUnitCount); }),
        plain({15}, 0, [](C c) { return c.app.Commands().refreshNow(), c.tell(false); }),
        plain({16}, 0,
              [](C c) { return c.engine.actions.IsRecording() ? c.tell(int(ActionState::Recording)) : NotRecording; }),
        plain({17}, 4, recordStep),
        plain({18}, 0, [](C c) { return c.tell(c.app.Commands().action(Cmd::BatchPages)->isChecked()); }),
        plain({19}, 0,
              [](C c) {
                  const CQXActionManager &actions = c.engine.actions;
                  // 0 means not recording, 1 recording, and 2 a batch that runs meanwhile.
                  return c.tell(!actions.IsRecording() ? 0 : actions.IsBatchRunning() ? 2 : 1);
              }),
        plain({822}, 1, askColor),
        plain({833}, 1, [](C c) { return c.tell(c.app.GetErrorText(c.whole(0))); }),
        plain({856}, 1, [](C c) { return c.tell(int(AppMessageBox(&c.frame, c.text(0)))); }),
        plain({866}, 1, [](C c) { return ShowError(&c.frame, Error(c.whole(0))), 0; }),
        plain({871}, 2,
              [](C c) {
                  return showMessage(c, 30, {c.text(0), c.text(1)});
              }),
        plain({872}, 0, [](C c) { return showMessage(c, 26); }),
        plain({873}, 0, [](C c) { return showMessage(c, 25); }),
        plain({926}, 1, [](C c) { return c.frame.StatusPanes().ShowHint(c.text(0)), 0; }),
        // Progress
        plain({815, 830}, 2, beginWork),
        plain({816}, 1, setWork),
        plain({817}, 0, endWork),
        plain({923}, 1, [](C c) { return c.tell(c.frame.Progress().SetEnabled(c.whole(0))); }),
        // Windows, and images in them
        plain({800}, 0, [](C c) { return c.tell(QVariant::fromValue<QWidget *>(&c.frame)); }),
        ofView({801}, {}, 0, [](C c) { return c.tell(QVariant::fromValue(c.view->parentWidget())); }),
        ofView({834}, {}, 0, [](C c) { return c.tell(QVariant::fromValue<QWidget *>(c.view)); }),
        plain({835}, 0,
              [](C c) {
                  // A modal dialog in front comes before the frame, so that a window opened over
                  // the answer is not shut out by it.
                  QWidget *dialog = QApplication::activeModalWidget();
                  return c.tell(QVariant::fromValue<QWidget *>(dialog ? dialog : &c.frame));
              }),
        ofView({}, {836}, 0, [](C c) { return CFOTENZAApp::Activate(*c.view), 0; }),
        ofView(
            {}, {838}, 0,
            [](C c) {
                return c.tell(QVariantList{quint32(c.view->GetImage()), c.engine.images.GetPageNo(c.view->GetPage())});
            }),
        plain({829}, 1, [](C c) { return c.app.OpenImageDocument(ImageId(c.whole(0))) ? 0 : wrong(); }),
        plain({832}, 0, openImages),
        ofView({824, 915}, {}, 0,
               [](C c) { return c.app.Files().SaveAs(*c.view, c.text(0)) ? 0 : int(ErrorCode::Cancelled); }),
        ofView({}, {929}, 1, [](C c) { return c.code(c.engine.images.SetActivePage(c.view->GetImage(), c.whole(0))); }),
        // What a window shows
        ofView({803}, {891}, 0,
               [](C c) {
                   return c.tell(QVariantList{c.view->VisiblePart(), c.view->GetZoom()});
               }),
        ofView({804}, {895}, 0, tellAids),
        ofView({808}, {896}, 2, setAids),
        ofView({807}, {892}, 2, scrollTo),
        ofView({821}, {}, 0, [](C c) { return c.view->viewport()->update(), 0; }),
        ofView({857}, {893}, 2,
               [](C c) {
                   return c.view->ScrollBy({c.whole(0), c.whole(1)}), 0;
               }),
        ofView({858}, {894}, 1, zoom),
        plain({859}, 0, [](C c) { return c.tell(QVariant::fromValue<QList<Zoom>>(CZoomRatioArray())); }),
        ofView({861}, {}, 0, [](C c) { return c.view->FitOnWindow(), c.tell(c.view->GetZoom()); }),
        ofView({909}, {910}, 0, [](C c) { return c.tell(c.view->viewport()->geometry()); }),
        // Places in it
        ofView({818, 900}, {897, 901}, 1,
               [](C c) { return c.tell(c.view->ImageToClientPointFp(c.value<QPointF>(0))); }),
        ofView({819, 904}, {898, 905}, 1,
               [](C c) { return c.tell(c.view->ClientToImagePointFp(c.value<QPointF>(0))); }),
        ofView({820, 848, 849}, {}, 1, [](C c) { return c.tell(c.view->SnapToGuides(c.value<QPointF>(0))); }),
        // Over it
        ofView({860, 867, 868, 869, 870, 884, 902}, {885, 886, 887, 888, 889, 890}, 0, showFigure),
        ofView({874}, {}, 2, showBox),
        ofView({875}, {}, 1, hideBox),
        ofView({876}, {}, 1, hitBox),
        ofView({877}, {}, 1, reshapeBox),
        plain({878}, 0, [](C c) { return c.tell(c.app.Services().box.corners); }),
        plain({879}, 0, [](C c) { return c.tell(!c.app.Services().boxOwner.isEmpty()); }),
        ofView({863, 880}, {}, 1, beginPreview),
        ofView({864, 903, 907}, {}, 0, endPreview),
        // Tools
        plain({850}, 2, [](C c) { return c.engine.events.StartTool(c.text(0), c.whole(1)) ? 0 : NoElement; }),
        plain({899}, 0, endTool),
        plain({908}, 0, tellTool),
        plain({826, 827, 917}, 0, tellOptions),
        plain({828, 919, 924}, 2, setOption),
        // Panels, menus and bars
        plain({839}, 2, withPanel<dockPanel>),
        plain({840}, 1, withPanel<floatPanel>),
        plain({841}, 2, withPanel<joinPanels>),
        plain({843}, 1, withPanel<tellPanel>),
        plain({844}, 1, withPanel<tellPanelPlace>),
        plain({845}, 2, withPanel<movePanel>),
        plain({846}, 2, withPanel<sizePanel>),
        plain({837, 847}, 3, withPanel<showPanel>),
        plain({913}, 1, placeOfButton),
        plain({920}, 2, showMenu),
        plain({921}, 2, showAsMenu),
        plain({922}, 0, [](C c) { return c.tell(c.frame.style()->pixelMetric(QStyle::PM_MenuPanelWidth)); }),
    };
    return table;
}

} // namespace

// Refusals before the service runs leave the answer untouched; after that it is written even when
// the service reports a failure.
int CFOTENZAApp::DispatchPluginAPI(int id, const QVariantList &arguments, QVariant *answer)
{
    for (const Service &service : services()) {
        const bool ofView = service.ofView.contains(id);
        if (!ofView && !service.ids.contains(id))
            continue;
        // The window counts as one more argument: scrolling needs two as 807, but three as 892.
        if (arguments.size() < service.arguments + ofView)
            return wrong();
        // The window is cut off the front, so a service finds its own arguments from 0 whichever
        // id was used.
        Call call{*this, m_engine, *m_frame, m_frame->GetActiveView(), arguments.mid(ofView)};
        // A null window keeps the view in front. A widget that is not an image view gives null,
        // which ends in NoView below.
        if (auto *given = ofView ? arguments[0].value<QWidget *>() : nullptr)
            call.view = qobject_cast<CFOTENZAView *>(given);
        if (service.needsView && !call.view)
            return NoView;
        const int code = service.run(call);
        if (answer)
            *answer = call.answer;
        return code;
    }
    return NoService;
}

// The album program takes the file into the cabinet in front. One that runs already gets it from this start.
// Albums hold files, so that changes are saved first.
Result<> CFOTENZAApp::AddToAlbum(ImageId image)
{
    // Needs a window for the image and leave to ask, since saving may put questions to the user.
    CFOTENZAView *view = ViewOf(image);
    if (!m_asks || !view)
        return ErrorCode::NotInThisBuild;
    if (m_engine.undo.IsModified(image) && !m_files.Save(*view))
        return ErrorCode::Cancelled;
    // Read after the save, so that a name given there is the one the album gets.
    const QString path = m_engine.images.GetImageFilePath(image);
    const QString album = QCoreApplication::applicationDirPath() + u"/DRAVO_A"_s;
    // Starts the program from this program's own folder and does not wait for it; the result tells
    // only whether it started.
    return QProcess::startDetached(album, {path}) ? Result<>() : ErrorCode::NotInThisBuild;
}

bool CFOTENZAApp::HasScanner() const
{
    return HasScannerProgram();
}

Result<QImage> CFOTENZAApp::Scan()
{
    std::optional<ScanRequest> request = AskForScan(m_frame.get(), m_frame->Progress(), {});
    if (!request)
        return ErrorCode::Cancelled;
    // The folder and the scanned file are removed when this function returns, so the picture is
    // decoded into memory before that.
    const QTemporaryDir folder(Folders::temporary() + u"/XXXXXX"_s);
    request->folder = folder.path();
    request->format = u"png"_s;
    // One page is asked for, as only the first of the list is used.
    request->onePage = true;
    const Result<QStringList> pages = ScanBeside(m_frame->Progress(), *request);
    return pages ? picture::decode(pages->first()) : pages.error();
}

} // namespace retouch
