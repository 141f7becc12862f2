/*
 * Drives the plan tools of the editor with simulated clicks, drags, keys and commands, and checks
 * the objects that come to lie on the page. The fixture's helpers pick a tool, send the input and
 * hand back what is then selected, so a test mostly goes from drawing to reading that object, then
 * changes something and checks what should have followed. Places on the page are tenths of a
 * millimetre on paper; a length of the house is places times scale denominator divided by 10, so
 * 300 places at 1:100 are 3000 mm. Many direct changes run in a Transaction, and followers are
 * checked after its commit.
 */
#include "common/Messages.h"
#include "dxfmeta/DxfFixture.h"
#include "editor/commands/Cmd.h"
#include "editor/document/PageRenderer.h"
#include "editor/document/ProfileInfo.h"
#include "editor/drawobj/ConnectObj.h"
#include "editor/drawobj/DrawRect.h"
#include "editor/drawobj/FloorPlan.h"
#include "editor/drawobj/HousingObj.h"
#include "editor/drawobj/MeasureLine.h"
#include "editor/drawobj/RegisteredShapes.h"
#include "editor/drawobj/StoredValues.h"
#include "editor/drawobj/WallFollowers.h"
#include "editor/image/MetaObj.h"
#include "editor/plan/PlanTool.h"
#include "editor/plan/WallFixture.h"
#include "editor/text/DrawEdit.h"
#include "editor/view/EditSession.h"
#include "editor/view/InsertObjects.h"
#include "editor/view/Snapping.h"
#include "imaging/Picture.h"
#include "platform/WriteFile.h"

#include <QApplication>
#include <QDialog>
#include <QPdfDocument>
#include <QPdfWriter>
#include <QTemporaryDir>
#include <QTimer>

using namespace Qt::StringLiterals;

namespace {

// The view, the tools, the commands and the board come from WallTest; what is added here are whole
// sequences of input. The returned pointers are to objects that lie on the page, not copies, so
// they show later changes. Tests that undo or paste often fetch their objects again from Objects()
// or by id, because a pointer taken before need not name what lies there afterwards.
struct PlanTools : WallTest
{
    // While something is being drawn, its last point follows the pointer, so the move brings that
    // point to the place before the click fixes it. Both events get the same modifiers; otherwise
    // Shift would hold the side straight in what is shown but not in what is set, or the other way
    // round.
    void MoveAndClick(QPoint at, Qt::KeyboardModifiers m = {})
    {
        Move(at, m);
        Click(at, m);
    }
    // Sends the press without a release. For the tools here that is enough: one press takes back
    // one step, or leaves the tool when no step is left to take back.
    void RightClick(QPoint at) { Send(QEvent::MouseButtonPress, at, Qt::RightButton, {}); }
    // What happens in the dialog that the next step opens.
    template <class Use>
    void InDialog(const Use &use)
    {
        // The timer must be started before the step that opens the dialog, since a modal dialog
        // does not return until it is closed. Its own event loop then runs this function. The
        // callable is captured by value because InDialog has long returned by that time.
        QTimer::singleShot(0, &view, [use] {
            auto *dialog = qobject_cast<QDialog *>(QApplication::activeModalWidget());
            // A failed ASSERT leaves just this lambda, not the test around it. If the next step
            // opens no dialog, the timer fires at a later turn of the event loop and reports the
            // failure here.
            ASSERT_TRUE(dialog);
            use(*dialog);
        });
    }

    // ---- What is drawn with the pointer. Null when the tool made nothing else.
    CHousingObj *DrawWall(CHousingObj::WallForm form, const QList<QPoint> &points)
    {
        // The form is kept in the tool and stays there after the wall is finished, so it is set
        // before the first click and holds for later walls until somebody sets another. Tests that
        // choose the wall tool without this helper set the form themselves.
        static_cast<CHousingTool *>(tools.FindTool(ToolId::Wall))->SetForm(form);
        tools.SetCurrent(ToolId::Wall);
        for (const QPoint at : points)
            MoveAndClick(at);
        // A continuous wall takes as many corners as it is given, so it has to be told that it is
        // finished. The other forms end by themselves with their last click: the second for a
        // single wall or a room, the third for a curved one.
        if (form == CHousingObj::Continuous)
            Key(Qt::Key_Return);
        return dynamic_cast<CHousingObj *>(view.GetSingleSelection());
    }
    // One click without a drag gives a door of the usual width, about 900 mm in reality. On the
    // page that depends on the scale: 90 places at 1:100, 180 at 1:50 and 45 at 1:200.
    CHousingObj *DrawDoor(QPoint at)
    {
        tools.SetCurrent(ToolId::Fitting);
        MoveAndClick(at);
        return dynamic_cast<CHousingObj *>(view.GetSingleSelection());
    }
    // With three clicks the first two are measured and the third places the line, so the object
    // has two points. Return ends it, as a chain may go on: after the placing click, further
    // clicks add further points.
    CMeasureLine *Measure(const QList<QPoint> &points) // the last one says where the line lies
    {
        tools.SetCurrent(ToolId::DimensionLine);
        for (const QPoint at : points)
            MoveAndClick(at);
        Key(Qt::Key_Return);
        return dynamic_cast<CMeasureLine *>(view.GetSingleSelection());
    }

    // ---- What lies there at once
    CDrawObj *InsertDrawing(const QString &name, const QByteArray &width, const QByteArray &height)
    {
        // The drawing is a single DXF line from 0,0 to the given width and height, in millimetres
        // of the house, so its box has exactly that size. "8000" by "6000" becomes 800 by 600
        // places at 1:100. A name that is used again overwrites the earlier file in the folder.
        const QString path = folder.filePath(name);
        EXPECT_TRUE(WriteFile(path, groups("0 SECTION|2 ENTITIES|0 LINE|8 0|10 0|20 0|11 " + width + "|21 " + height +
                                           "|0 ENDSEC|0 EOF")));
        // Accepts the import dialog with its defaults. It is queued before InsertFiles for the
        // same reason as in InDialog, but here a missing dialog is no failure.
        QTimer::singleShot(0, &view, [] {
            if (auto *dialog = qobject_cast<QDialog *>(QApplication::activeModalWidget()))
                dialog->accept();
        });
        InsertFiles(view, {path}, {1200, 900});
        return view.GetSingleSelection();
    }
    // Runs the change between opening and committing one Transaction. Callers that need the result
    // of one change for the next, as PutDrawing does, use two calls, so that the second reads what
    // the first has settled.
    void Change(const auto &how) // as one step
    {
        Transaction step(view);
        how();
        step.commit();
    }
    CDrawObj *PutDrawing(const QString &name, const QByteArray &width, const QByteArray &height, QPoint at,
                         double scale)
    {
        CDrawObj *made = InsertDrawing(name, width, height);
        // The wanted scale is reached by a factor and not set outright, because the object's own
        // denominator and the scale at which its plan is shown need not be the same number. With
        // 100 for both and 50 wanted, 100 * 50 / 100 gives 50. The plan scale is dereferenced
        // without a check, so the drawing must have one.
        Change([&] { made->SetScaleDenominator(made->GetScaleDenominator() * scale / *made->GetPlanScale()); });
        // Comes after the scaling, in a step of its own, because the size is read here: a drawing
        // of 8000 mm that went to 1:50 is now 1600 places wide, and that size has to be kept while
        // it is moved.
        Change([&] { made->MoveTo(Rect(at, made->GetPositionRef().size())); });
        return made;
    }
    CDrawImage *PutPlan(const Rect &place, double scale)
    {
        // Makes a picture that counts as a plan without any file behind it. Marking it as a scaled
        // image comes first, then its denominator is stored.
        auto *plan = Put<CDrawImage>(place);
        plan->SetScaleImage(true);
        // The qualified name calls the setter of the base class and passes by any override in
        // CDrawImage. The tests rely on the picture still lying exactly in the given place
        // afterwards, whatever scale it was given.
        plan->CDrawObj::SetScaleDenominator(scale);
        return plan;
    }
    // A folder of its own for each fixture object, so files of one test do not meet those of
    // another. It is removed with its contents when the fixture is destroyed.
    const QTemporaryDir folder;
};

constexpr int undo = Cmd::Undo, redo = Cmd::Redo, selectAll = Cmd::SelectAll, group = Cmd::Group, cancel = Cmd::Cancel;

} // namespace

// Gives the real length in millimetres between the first two points, measured straight on the
// page: 364 places at 1:100 are 364 * 100 / 10 = 3640. Further points of a chain and typed lengths
// are not looked at, so it tells where the points lie, not what number is written.
double Reads(const CMeasureLine *line)
{
    return QLineF(line->GetPoints()[0].at, line->GetPoints()[1].at).length() * line->GetScaleDenominator() / 10;
}

// Two sides get typed lengths while the clicks merely point the way; the third side comes from
// closing the figure on its first point. At 1:100 a typed 3000 mm is 300 places, so corners fall
// on (500,500), (800,500) and (800,700), which makes the expected box of 300 by 200.
TEST_F(PlanTools, PolygonTakesTypedLengths)
{
    ASSERT_TRUE(commands.execute(Cmd::DimensionPolygon));
    MoveAndClick({500, 500});
    Type("3000");
    // The pointer is 400 places to the right and 10 too low. Shift takes the 10 away and the typed
    // length overrules the 400, so the corner is set at (800,500).
    MoveAndClick({900, 510}, Qt::ShiftModifier); // straight to the right
    Type("2000");
    // Seen from the corner at (800,500) this is 10 to the right and 400 down, which Shift makes
    // upright. The typed 2000 mm end at (800,700).
    MoveAndClick({810, 900}, Qt::ShiftModifier);
    EXPECT_TRUE(Objects().isEmpty()); // nothing before it is finished
    // A click on the first point closes the polygon and finishes it; no fourth corner is added, as
    // the three sides below show.
    MoveAndClick({500, 500});
    ASSERT_EQ(Objects().size(), 1);
    const auto *figure = dynamic_cast<const CDrawRect *>(view.GetSingleSelection());
    ASSERT_TRUE(figure);
    EXPECT_EQ(figure->GetKind(), ObjectKind::MeasurePolygon);
    EXPECT_EQ(figure->GetPositionRef().size(), QSize(300, 200));
    ASSERT_EQ(figure->GetMeasureInfo().sides.size(), 3);
    // Given lengths are kept in millimetres on paper, not in places and not in reality: 2000 mm at
    // 1:100 are 20 mm.
    EXPECT_EQ(figure->GetMeasureInfo().sides[1].givenLength, 20);
    EXPECT_EQ(tools.CurrentId(), ToolId::Select);
    // One undo takes the whole polygon away: the corners set on the way are no steps of their own
    // once it is finished.
    EXPECT_TRUE(commands.execute(undo));
    EXPECT_TRUE(Objects().isEmpty());
}

TEST_F(PlanTools, ReturnSetsASideOfAnyLengthInTheDirectionThatIsCaught)
{
    // Settings made by default have the grid switched on, unlike those with which the fixture
    // starts. The tests that speak of the grid begin this way; the others leave it off so that
    // clicks stay near where they were sent.
    Snap() = {};
    ASSERT_TRUE(commands.execute(Cmd::DimensionPolygon));
    MoveAndClick({910, 910});
    // The move gives the direction, the typed text the length, and Return sets the point without
    // any click. The pointer may be much farther away than the side is long.
    const auto side = [this](QPoint towards, const QString &length) {
        Move(towards);
        Type(length);
        Key(Qt::Key_Return);
    };
    side({1500, 930}, u"3600"_s);  // the grid keeps it level
    side({1276, 1500}, u"1820"_s); // and this one upright, which begins beside it
    {
        // Catches the message instead of showing it. The guard lives just for this block, and
        // comparing the whole list makes sure that the short length brought up exactly one
        // message.
        const MessageAnswers answers;
        side({900, 1100}, u"100"_s);
        EXPECT_EQ(answers.texts, QStringList(u"100mm以下の値は入力できません！"_s));
    }
    Move({910, 1092});
    Key(Qt::Key_Backspace);
    Key(Qt::Key_Return); // nothing typed: finished
    const CDrawObj *figure = view.GetSingleSelection();
    ASSERT_TRUE(figure);
    // The typed 3600 and 1820 mm are 360 and 182 places at 1:100. The refused 100 mm left no trace
    // in the figure.
    EXPECT_EQ(figure->GetPositionRef().size(), QSize(360, 182));
}

// Every form is drawn with the clicks it needs and then judged by the same checks. The curved one
// is a half circle: its chord runs from (500,500) to (900,500) and the third click at (700,300) is
// the top of an arc with a radius of 200, hence a place 400 wide and 200 high.
TEST_F(PlanTools, WallsOfEveryForm)
{
    struct Case
    {
        CHousingObj::WallForm form;
        QList<QPoint> clicks;
        bool doubleClick;
        Rect place;
    };
    auto &tool = static_cast<CHousingTool &>(*tools.FindTool(ToolId::Wall));
    for (const Case &c :
         {Case{CHousingObj::AroundRoom, {{500, 500}, {900, 800}}, false, {500, 500, 900, 800}},
          Case{CHousingObj::Continuous, {{500, 500}, {900, 500}, {900, 700}}, true, {500, 500, 900, 700}},
          Case{CHousingObj::Single, {{500, 500}, {900, 500}}, false, {500, 500, 900, 500}},
          Case{CHousingObj::Curved, {{500, 500}, {900, 500}, {700, 300}}, false, {500, 300, 900, 500}}}) {
        tool.SetForm(c.form);
        tools.SetCurrent(ToolId::Wall);
        for (const QPoint at : c.clicks)
            MoveAndClick(at);
        // Of these forms the continuous one has no last click of its own. A double click on the
        // corner that was just set ends it, which DrawWall does with Return instead.
        if (c.doubleClick)
            PressAgain(c.clicks.last());
        const auto *wall = dynamic_cast<const CHousingObj *>(view.GetSingleSelection());
        ASSERT_TRUE(wall) << c.form;
        const Rect place = wall->GetPositionRef();
        // Each rectangle, grown by 4, must contain the top left corner of the other. Taken
        // together this bounds the difference to 4 places in both directions and on both axes,
        // which one containment alone would not do.
        EXPECT_TRUE(place.grown(4).contains(c.place.topLeft()) && c.place.grown(4).contains(place.topLeft())) << c.form;
        EXPECT_NEAR(place.width(), c.place.width(), 6) << c.form;
        EXPECT_NEAR(place.height(), c.place.height(), 6) << c.form;
        // 150 mm are 15 places at 1:100, half of them on either side of the middle line. A level
        // wall has a place of no height at all but an outline 15 high, so the outline has to
        // exceed the place.
        EXPECT_GT(wall->GetOutlineBounds().height(), place.height() + 5) << c.form; // 150 mm thick
        EXPECT_EQ(tools.CurrentId(), ToolId::Select);
    }
    // A corner follows its handle.
    auto *wall = static_cast<CHousingObj *>(view.GetSingleSelection());
    // The selection is still the curved wall of the last round. Handles of a wall count from 1,
    // its points from 0, so handle 1 moves point 0.
    Drag(wall->GetHandle(1), {400, 600});
    EXPECT_NEAR(wall->GetWallPoints()[0].x(), 400, 4);
}

// Undo has two meanings here: while something is being drawn it takes back the last click,
// otherwise the last step of the document. The test draws two rectangles and undoes one, so that
// there is a finished step below and a step to redo above, and neither may be touched by the
// drawing.
TEST_F(PlanTools, UndoWhileDrawingTakesTheLastPointBack)
{
    Draw(rectangle, {100, 100}, {300, 200});
    Draw(rectangle, {400, 100}, {600, 200});
    EXPECT_TRUE(commands.execute(undo));
    // Needed because three points are clicked below: a single wall would be finished by the second
    // click and there would be nothing left to take back.
    static_cast<CHousingTool *>(tools.FindTool(ToolId::Wall))->SetForm(CHousingObj::Continuous);
    for (const int id :
         std::initializer_list<int>{Cmd::Polyline, ToolId::Wall, Cmd::DimensionPolygon, ToolId::DimensionLine}) {
        tools.SetCurrent(id);
        for (const QPoint at : {QPoint(1000, 500), {2000, 500}, {2000, 1000}})
            MoveAndClick(at);
        // A redo is available from the rectangle that was undone, and yet the command must refuse
        // while the tool is busy, since redoing would change the page beneath an unfinished
        // object.
        EXPECT_TRUE(board.Undo().CanRedo());
        EXPECT_FALSE(commands.execute(redo)) << "it would give up the drawing";
        // Three clicks need three undos. The tool is busy before each of them, and the last one
        // leaves the tool altogether; the remaining rectangle shows that none of them reached the
        // document.
        for (int points = 3; points > 0; --points) {
            EXPECT_TRUE(tools.IsBusyIn(view)) << int(id);
            EXPECT_TRUE(commands.execute(undo));
        }
        EXPECT_EQ(tools.CurrentId(), ToolId::Select) << int(id);
        EXPECT_EQ(Objects().size(), 1) << "what was there before stays";
    }
}

// A typed length seldom ends on the grid or on a whole place: 2745 mm are 274.5 places at 1:100.
// The next wall must still begin exactly there, though it is clicked beside that end with the grid
// on.
TEST_F(PlanTools, AWallGoesOnWhereATypedLengthEndsAlsoWithTheGridOn)
{
    Snap() = {};
    static_cast<CHousingTool *>(tools.FindTool(ToolId::Wall))->SetForm(CHousingObj::Single);
    tools.SetCurrent(ToolId::Wall);
    MoveAndClick({1000, 1000});
    Move({1500, 1000});
    Type(u"2745"_s);
    Key(Qt::Key_Return);
    const QPointF end = static_cast<CHousingObj *>(view.GetSingleSelection())->GetWallPoints().last();
    // Makes the case worth testing: if the end lay on whole places, rounding would go unnoticed in
    // the comparison at the end.
    ASSERT_NE(end, end.toPoint()) << "on no grid";
    tools.SetCurrent(ToolId::Wall);
    MoveAndClick({1276, 1002});
    MoveAndClick({1276, 1500});
    // Compares the points themselves without a tolerance. A gap of half a place would be too small
    // to see on paper, but the two walls would no longer meet.
    EXPECT_EQ(static_cast<CHousingObj *>(view.GetSingleSelection())->GetWallPoints().first(), end);
}

// A room has two corners, so the typed numbers are its width and then its height. The first Return
// keeps the width and the second finishes the room. The pointer tells to which side they go: from
// (1500,1500) to the left by 364 and down by 273 places.
TEST_F(PlanTools, ARoomTakesItsWidthAndThenItsHeight)
{
    static_cast<CHousingTool *>(tools.FindTool(ToolId::Wall))->SetForm(CHousingObj::AroundRoom);
    tools.SetCurrent(ToolId::Wall);
    MoveAndClick({1500, 1500});
    Move({1000, 1700}); // to the left and down
    Type(u"3640"_s);
    Key(Qt::Key_Return);
    Type(u"2730"_s);
    Key(Qt::Key_Return);
    const CDrawObj *room = view.GetSingleSelection();
    ASSERT_TRUE(room);
    // A room drawn to the left may have its edges the wrong way round, so the place is normalized
    // before it is compared.
    EXPECT_EQ(room->GetPositionRef().normalized(), Rect(1500 - 364, 1500, 1500, 1500 + 273));
    EXPECT_EQ(room->GetInfoText(), u"壁 / 長さ 3,640 × 2,730 mm / 厚さ 150 mm"_s);
}

// A click without a drag puts a pillar centred on the pointer, in the scale of the plan beneath
// it. 24 places at 1:50 are 24 * 50 / 10 = 120 mm, so the plan has to be there first.
TEST_F(PlanTools, AClickSetsUpAPillar)
{
    PutPlan({500, 500, 1500, 1500}, 50);
    tools.SetCurrent(ToolId::Pillar);
    Click({1000, 1000});
    ASSERT_TRUE(view.GetSingleSelection());
    EXPECT_EQ(view.GetSingleSelection()->GetPositionRef(), Rect(988, 988, 1012, 1012));
}

// The first wall is a half circle around (1000,1000) with a radius of 400, and the drag begins and
// ends close to it. Its box is 80 by 80, and the opening takes the width of 80, not the diagonal
// of about 113.
TEST_F(PlanTools, DoorsStandInCurvedWalls)
{
    const QPoint centre(1000, 1000);
    const CHousingObj *wall = DrawWall(CHousingObj::Curved, {{600, 1000}, {1400, 1000}, {1000, 600}});
    tools.SetCurrent(ToolId::Fitting);
    Drag({1230, 670}, {1310, 750});
    const auto *door = dynamic_cast<CHousingObj *>(view.GetSingleSelection());
    ASSERT_TRUE(wall && door);
    const QLineF opening = door->GetOpening();
    // Both posts have to lie on the middle line of the arc, thus 400 from the centre. The opening
    // between them is a straight chord.
    for (const QPointF post : {opening.p1(), opening.p2()})
        EXPECT_NEAR(QLineF(centre, post).length(), 400, 2);
    EXPECT_NEAR(opening.length(), 80, 3);
    EXPECT_FALSE(FloorPlan(*view.GetDocument()).GetBody(*wall).contains(opening.center()));

    // An arc with a radius of 182 around (2000,1500), and a window as wide as that radius. Such a
    // chord spans 60 degrees and its middle is 182 * cos 30 = 157.6 from the centre, 24 places
    // below the top of the arc. A cut along the chord would leave the top standing, so the arc
    // itself has to open.
    const CHousingObj *bay = PutWall(CHousingObj::Curved, {{1818, 1500}, {2182, 1500}, {2000, 1318}});
    EXPECT_TRUE(FloorPlan(*view.GetDocument()).GetBody(*bay).contains(QPointF(2000, 1318)));
    EXPECT_NEAR(PutOpening({1909, 1270, 2091, 1452})->GetOpening().length(), 182, 1);
    EXPECT_FALSE(FloorPlan(*view.GetDocument()).GetBody(*bay).contains(QPointF(2000, 1318))) << "as wide as its radius";
}

// One level and one upright wall meet at (1400,1000). The test follows a door through clicking,
// drawing, mirroring, dragging, copying and changing its kind, and looks at both the opening in
// the wall body and the lines that are drawn where the walls meet.
TEST_F(PlanTools, WallsRunIntoEachOtherAndDoorsOpenThem)
{
    const CHousingObj *level = DrawWall(CHousingObj::Single, {{500, 1000}, {1500, 1000}}),
                      *upright = DrawWall(CHousingObj::Single, {{1400, 1000}, {1400, 1500}});
    tools.SetCurrent(ToolId::Fitting);
    // The settings are put aside because the grid is wanted for this one click. Everything after
    // it needs the free pointer again.
    const SnapSettings free = Snap();
    Snap() = {}; // the next point of the grid is the corner
    Click({1400, 1045});
    Snap() = free;
    // In the upright wall the opening has both posts at x = 1400. A door of 90 places in the level
    // wall around the same spot would have them 45 to the left and right.
    EXPECT_NEAR(static_cast<CHousingObj *>(view.GetSingleSelection())->GetOpening().x1(), 1400, 2)
        << "in the wall that was clicked, however near the other one is";
    EXPECT_TRUE(commands.execute(Cmd::Delete));
    tools.SetCurrent(ToolId::Fitting);
    Drag({800, 1030}, {880, 990});
    auto *door = dynamic_cast<CHousingObj *>(view.GetSingleSelection());
    ASSERT_TRUE(level && upright && door);
    // Builds the floor plan anew for each question, as the door has moved in between. The check at
    // (600,1000) guards against an empty answer: a wall without any body would otherwise count as
    // open everywhere.
    const auto opensAt = [&](QPointF at) {
        const FloorPlan plan(*view.GetDocument());
        EXPECT_TRUE(plan.GetBody(*level).contains(QPointF(600, 1000)));
        return !plan.GetBody(*level).contains(at);
    };
    // Looks at both posts, so a door that stands askew in the level wall does not pass.
    const auto standsInWall = [&] {
        return std::abs(door->GetOpening().y1() - 1000) < 2 && std::abs(door->GetOpening().y2() - 1000) < 2;
    };
    EXPECT_TRUE(standsInWall());
    EXPECT_TRUE(opensAt({840, 1000}));
    EXPECT_GT(door->GetOutlineBounds().bottom(), 1050) << "it opens to the side on which it was drawn";
    // The lines are turned into strokes one place wide before they are tested. A path counts as
    // intersecting also where its filled inside meets the rectangle, so without this a spot within
    // the outline would count as a line.
    const auto hasLineAt = [&](const CHousingObj &wall, const QRectF &spot) {
        return QPainterPathStroker(QPen(Qt::black, 1))
            .createStroke(FloorPlan(*view.GetDocument()).GetLines(wall))
            .intersects(spot);
    };
    EXPECT_FALSE(hasLineAt(*upright, {1395, 996, 10, 8})) << "its end";
    // The level wall is 15 thick, so its lower edge runs at y = 1007.5, inside this spot. Between
    // the edges of the upright wall that line has to be missing, or the two would look shut off
    // from each other.
    EXPECT_FALSE(hasLineAt(*level, {1397, 1004, 6, 8})) << "where the other one goes on";
    view.GetDocument()->FindObject(upright->GetId())->SetPrintable(false);
    // With false as second argument the plan leaves out what is not printed. The upright wall is
    // such an object now, so the edge of the level one must be closed again.
    EXPECT_TRUE(QPainterPathStroker(QPen(Qt::black, 1))
                    .createStroke(FloorPlan(*view.GetDocument(), false).GetLines(*level))
                    .intersects({1397, 1004, 6, 8}))
        << "nothing goes on there in print";
    view.GetDocument()->FindObject(upright->GetId())->SetPrintable(true);
    // This spot holds the upper edge at y = 992.5, on the side away from the upright wall. It
    // stays, whatever joins from below.
    EXPECT_TRUE(hasLineAt(*level, {1397, 990, 6, 8}));

    // Either command turns the door to the other side of the wall, and given twice it brings it
    // back. A leaf 80 places long reaches to about 920 above or 1080 below the wall, hence the
    // limits of 950 and 1050.
    for (const int other : {Cmd::FlipVertical, Cmd::Rotate180}) {
        EXPECT_TRUE(commands.execute(other));
        EXPECT_TRUE(standsInWall()) << "it opens to the other side";
        EXPECT_LT(door->GetOutlineBounds().top(), 950);
        EXPECT_TRUE(commands.execute(other));
        EXPECT_GT(door->GetOutlineBounds().bottom(), 1050);
    }

    const QPoint grip = door->GetPositionRef().center();
    // The drag goes 6 places off the wall as well as 200 along it. The door keeps the 200 and
    // drops the 6; its opening goes from 800..880 to 1000..1080, and the old spot closes.
    Drag(grip, grip + QPoint(200, 6));
    EXPECT_TRUE(standsInWall());
    EXPECT_TRUE(opensAt({1040, 1000}));
    EXPECT_FALSE(opensAt({840, 1000}));
    const QPoint copied = door->GetPositionRef().center();
    Drag(copied, {1400, 1250}, Qt::ControlModifier);
    EXPECT_NEAR(static_cast<CHousingObj *>(view.GetSingleSelection())->GetOpening().x1(), 1400, 2)
        << "a copy stands in the wall to which it is brought";
    EXPECT_TRUE(commands.execute(Cmd::Delete));
    // A double click goes on to the next kind of door or window. After three of them it is a
    // sliding window, which has no leaf: its box is just as thick as the wall, 15 places.
    for (int i = 0; i < 3; ++i) // a sliding window: as thick as the wall
        door->OnDoubleClick(&view, {});
    EXPECT_TRUE(standsInWall());
    EXPECT_NEAR(door->GetPositionRef().normalized().height(), 15, 1);
    const QPoint held = door->GetPositionRef().center();
    Drag(held, held - QPoint(100, 0));
    EXPECT_TRUE(opensAt({940, 1000})) << "it can be moved by its middle";
    tools.SetCurrent(ToolId::Fitting);
    Drag({1200, 1030}, {1300, 990});
    EXPECT_EQ(view.GetSingleSelection()->GetKindWord(), door->GetKindWord()) << "windows come in series";
    door->SetLineColor(Qt::red);
    // At the end the door is also looked for on the rendered page. A pixel counts when its red
    // exceeds its green by more than 100, which leaves out white, black and grey and still takes
    // the softened edges of thin lines.
    const QImage paper = renderPage(*view.GetDocument(), 200)->convertToFormat(QImage::Format_RGB32);
    int red = 0;
    for (int y = 0; y < paper.height(); ++y)
        for (int x = 0; x < paper.width(); ++x)
            red += qRed(paper.pixel(x, y)) > qGreen(paper.pixel(x, y)) + 100;
    EXPECT_GT(red, 20);
}

// A window starts so close to the end of its wall that the post and the corner are both within
// reach. The corner has to win, as that is what one wants to measure from; the far post shows that
// posts are caught where no corner is near.
TEST_F(PlanTools, CornersOfWallsAreCaughtBeforePostsBesideThem)
{
    const CHousingObj *wall = PutWall(CHousingObj::Continuous, {{500, 1000}, {1500, 1000}}),
                      *window = Put<CHousingObj>({507, 995, 687, 1005}, ObjectKind::Fitting);
    QPoint near = window->GetOpening().p1().toPoint(), far = window->GetOpening().p2().toPoint();
    // Which end of the opening comes first is not taken for granted, so the two are put in order
    // by their distance from the wall's corner.
    if (near.x() > far.x())
        std::swap(near, far);
    ASSERT_LT((near - QPoint(500, 1000)).manhattanLength(), 12);
    EXPECT_EQ(Snapping(view).ToObjectPoint(near, Snapping::Ends)->at, QPoint(500, 1000));
    EXPECT_EQ(Snapping(view).ToObjectPoint(far, Snapping::Ends)->at.toPoint(), far);
    // A dimension line with an end at the same corner, tied to nothing. The snap must still name
    // the wall, since a line that is tied to another dimension would not follow when the wall
    // moves.
    Put<CMeasureLine>()->SetPoints({{{500, 1000}, {}, 0, -1}, {{500, 2000}, {}, 0, -1}});
    EXPECT_EQ(Snapping(view).ToObjectPoint({500, 1000}, Snapping::Ends)->object, wall->GetId())
        << "the next dimension line there follows the wall, too";
}

// Grouping must not put the walls out of reach: dimension lines catch on the ends of a wall inside
// the group, and after a double click on the group the wall can be moved alone, with its door and
// the measured points.
TEST_F(PlanTools, AFlatThatIsAGroupIsMeasuredAndChangedAsWellAsBefore)
{
    CHousingObj *wall = DrawWall(CHousingObj::Single, {{1000, 500}, {1000, 1500}});
    const CHousingObj *door = DrawDoor({1000, 1000});
    ASSERT_TRUE(commands.execute(selectAll));
    ASSERT_TRUE(commands.execute(group));
    view.ClearSelection();

    // A reference to the points of the line on the page, not a copy, so the checks further down
    // see where they went after the wall was moved.
    const auto &points = Measure({{1005, 503}, {996, 1495}, {1200, 1000}})->GetPoints();
    ASSERT_EQ(points.size(), 2);
    EXPECT_EQ(points[0].at, wall->GetWallPoints()[0].toPoint());
    EXPECT_EQ(points[1].at, wall->GetWallPoints()[1].toPoint());

    const double before = door->GetOpening().center().x();
    // Opens the group at the wall. Without it the drag would move the group as a whole instead of
    // the wall in it.
    DoubleClick({1000, 700});
    Drag({1000, 700}, {1182, 700});
    ASSERT_EQ(view.GetSingleSelection(), wall);
    EXPECT_GT(wall->GetWallPoints()[0].x(), 1100);
    // The door has to move sideways by as much as the wall did. The difference to the old places
    // is compared, because the exact way depends on where the drag was caught.
    EXPECT_NEAR(door->GetOpening().center().x() - before, wall->GetWallPoints()[0].x() - 1000, 10);
    EXPECT_EQ(points[1].at, wall->GetWallPoints()[1].toPoint());
    {
        Transaction change(view);
        wall->Offset(91, 0); // as the property sheet does
        change.commit();
    }
    EXPECT_NEAR(door->GetOpening().center().x() - before, wall->GetWallPoints()[0].x() - 1000, 10);
}

// Every way to change a wall, with and without what stands in it, at 1:50.
TEST_F(PlanTools, WhateverIsDoneToAWallItKeepsItsDoorsAndMeasuredPoints)
{
    // A wall of some form with two spots on its middle line. In the oblique one, which is 1000
    // long, they lie at 0.2 and 0.7 of the way: (1000,700) + 0.2 * (800,600) = (1160,820). The
    // window of the round one is about 400 from the centre at (1400,1000).
    struct Form
    {
        const char *name;
        CHousingObj::WallForm form;
        QList<QPointF> points;
        QPoint door, window;
    };
    const Form forms[] = {
        {"level", CHousingObj::Single, {{1000, 1000}, {1900, 1000}}, {1200, 1000}, {1650, 1000}},
        {"upright", CHousingObj::Single, {{1500, 600}, {1500, 1433.4}}, {1500, 800}, {1500, 1200}},
        {"oblique", CHousingObj::Single, {{1000, 700}, {1800, 1300}}, {1160, 820}, {1560, 1120}},
        {"bent", CHousingObj::Continuous, {{1000, 700}, {1700, 700}, {1700, 1400}}, {1250, 700}, {1700, 1000}},
        {"round", CHousingObj::Curved, {{1000, 1000}, {1800, 1000}, {1400, 600}}, {1400, 600}, {1780, 870}},
        {"room", CHousingObj::AroundRoom, {{1000, 700}, {1900, 1300}}, {1250, 700}, {1900, 1000}},
    };
    // Both helpers return a function to be run later, once the objects of a round are there. The
    // number and the property values are therefore captured by copy.
    const auto with = [this](const PROPINFO &info) { return [this, info] { EditSession(view).Commit(info); }; };
    const auto command = [this](int number) { return [this, number] { commands.execute(number); }; };
    // Each of these names the one property that is to change and leaves the others unset, as when
    // a single field of the property sheet is filled in.
    PROPINFO moved, turned, sized;
    moved.left = 1300;
    turned.angle = 33;
    sized.width = 1100;
    std::vector<std::pair<std::string, std::function<void()>>> ways = {
        {"arrow key", [this] { Key(Qt::Key_Down); }},
        {"typed place", with(moved)},
        {"typed angle", with(turned)},
        {"typed width", with(sized)},
        {"mirrored in a group",
         [&] {
             commands.execute(group);
             commands.execute(Cmd::FlipHorizontal);
             commands.execute(Cmd::Ungroup);
         }},
    };
    // The captions of these commands become the names under which a failing round is reported.
    // With the five ways above there are sixteen, and six forms with and without the doors
    // selected make 186 rounds, as the typed width is left out when everything is selected.
    for (const int number :
         {Cmd::RotateLeft, Cmd::RotateRight, Cmd::Rotate180, Cmd::FlipHorizontal, Cmd::FlipVertical, Cmd::AlignLeft,
          Cmd::AlignMiddle, Cmd::AlignBottom, Cmd::DistributeCentres, Cmd::DistributeTop, Cmd::SameHeight})
        ways.emplace_back(commands.caption(number).toStdString(), command(number));

    for (const Form &form : forms)
        for (const bool all : {false, true})
            for (const auto &[name, change] : ways) {
                if (all && name == "typed width") // that of a door counts, too
                    continue;
                SCOPED_TRACE(form.name + (": " + name) + (all ? ", all selected" : ""));
                CDrawDoc &page = *view.GetDocument();
                // The selection is emptied before the objects are, so that it does not name any
                // that are gone. Each round then starts from a bare page.
                view.ClearSelection();
                page.SetObjects({});
                auto *wall = Put<CHousingObj>();
                wall->SetScaleDenominator(50);
                wall->SetKindWord(form.form);
                wall->SetWallThickness(150);
                wall->SetWallPoints(form.points);
                // Box, scale and kind are set before the opening joins the wall. The box is 160
                // square around the wanted spot, so its centre is on the middle line and its width
                // is the 160 that every way of changing the wall must keep.
                CHousingObj *openings[2];
                for (const int i : {0, 1}) {
                    const QPoint at = i ? form.window : form.door;
                    openings[i] = Put<CHousingObj>(Rect(at - QPoint(80, 80), QSize(160, 160)), ObjectKind::Fitting);
                    openings[i]->SetScaleDenominator(50);
                    openings[i]->SetKindWord(i ? 4 : 0);
                    openings[i]->JoinWall(CHousingObj::Joining::New);
                }
                auto *line = Put<CMeasureLine>();
                const QPoint corner = form.points[0].toPoint(), post = openings[0]->GetOpening().p1().toPoint();
                // The line is tied by id to both: its first point to the corner of the wall, its
                // second to a post of the door.
                line->SetPoints({{corner, {}, 0, wall->GetId()}, {post, {}, 0, openings[0]->GetId()}});
                // Two more objects, so that aligning, distributing and making equal have something
                // to go by. They are taken out of the selection again for the typed values and for
                // the mirrored group, which are about the wall.
                CDrawObj *box = Put<CDrawRect>({700, 400, 900, 450}), *last = Put<CDrawRect>({2200, 1300, 2300, 1800});
                view.Select(box);
                view.Select(wall, true);
                for (CDrawObj *object : std::initializer_list<CDrawObj *>{openings[0], openings[1], line})
                    if (all)
                        view.Select(object, true);
                view.Select(last, true);
                if (name.starts_with("typed") || name.starts_with("mirrored")) {
                    view.Deselect(box);
                    view.Deselect(last);
                }
                const QByteArray before = StateOf(board);
                change();
                for (const CHousingObj *opening : openings) {
                    const QLineF gap = opening->GetOpening();
                    // The stroke makes a band around the middle line in which the middle of the
                    // opening must lie, 2 places to either side. In the round wall the opening is
                    // a chord: at a radius of 400 and a width of 160 its middle is 400 - 391.9 =
                    // 8.1 off the arc, which needs the wider band of 10.
                    QPainterPathStroker middle(QPen(Qt::black, form.form == CHousingObj::Curved ? 20 : 4));
                    EXPECT_TRUE(middle.createStroke(wall->GetMiddleLine()).contains(gap.center()))
                        << opening->GetKindWord() << " at " << gap.center().x() << ", " << gap.center().y();
                    // At 1:50 the 150 mm of the wall are 30 places, so even the middle of the
                    // chord in the round wall would be within the body if that were not opened.
                    EXPECT_FALSE(FloorPlan(page).GetBody(*wall).contains(gap.center()));
                    EXPECT_NEAR(gap.length(), 160, 2);
                }
                const std::vector<CMeasureLine::Point> &points = line->GetPoints();
                EXPECT_TRUE(wall->GetCornerAt(points[0].at)) << points[0].at.x() << ", " << points[0].at.y();
                const QLineF gap = openings[0]->GetOpening();
                // The door may have been mirrored or turned, and then its posts have changed
                // places. The measured point has to be at one of them, whichever that is now.
                EXPECT_LT(std::min(QLineF(gap.p1(), points[1].at).length(), QLineF(gap.p2(), points[1].at).length()),
                          4);
                // Undoing as far as possible has to bring back the state byte for byte. That
                // includes the doors and the line, which were moved as followers and not by the
                // user.
                while (board.Undo().CanUndo())
                    commands.execute(undo);
                EXPECT_TRUE(StateOf(board) == before);
            }
}

// In an upright wall the width of a window runs down the page. Typing 260 must lengthen the gap
// from its upper end at 955 and leave it in the wall, not widen the box across it.
TEST_F(PlanTools, AWindowStaysInAnUprightWallWhenItsWidthIsTyped)
{
    PutWall(CHousingObj::Single, {{1000, 500}, {1000, 1500}});
    CHousingObj *window = PutOpening({955, 955, 1045, 1045}, 4);
    view.Select(window);
    PROPINFO info;
    info.width = 260;
    EditSession(view).Commit(info);
    // The gap is a line, so its rectangle has no width; it is normalized because either post may
    // be the upper one.
    const QRectF gap = QRectF(window->GetOpening().p1(), window->GetOpening().p2()).normalized();
    EXPECT_NEAR(gap.left(), 1000, 0.1);
    EXPECT_NEAR(gap.top(), 955, 0.1) << "as the left end of one in a level wall";
    EXPECT_NEAR(gap.height(), 260, 0.1);
}

// Several selected objects are mirrored about the middle of them together. The walls span 500 to
// 1500, so the axis is x = 1000 and the upright wall goes from 500 to 1500. Mirrored each about
// its own middle, it would stay where it is and the flat would fall apart.
TEST_F(PlanTools, AFlatIsMirroredAsOnePictureAlsoWithoutAGroup)
{
    static_cast<CHousingTool *>(tools.FindTool(ToolId::Wall))->SetForm(CHousingObj::Single);
    for (const auto &[from, to] : {std::pair{QPoint(500, 500), QPoint(1500, 500)}, {{500, 500}, {500, 1200}}}) {
        tools.SetCurrent(ToolId::Wall);
        Drag(from, to);
    }
    tools.SetCurrent(ToolId::Fitting);
    MoveAndClick({500, 700});
    tools.SetCurrent(ToolId::DimensionLine);
    for (const QPoint at : {QPoint(500, 500), QPoint(1500, 500), QPoint(900, 400)})
        MoveAndClick(at);
    Key(Qt::Key_Return);
    ASSERT_TRUE(commands.execute(selectAll));
    ASSERT_TRUE(commands.execute(Cmd::FlipHorizontal));
    const CDrawObjList objects = Objects();
    ASSERT_EQ(objects.size(), 4);
    EXPECT_EQ(objects[1]->GetPositionRef(), Rect(1500, 500, 1500, 1200));
    EXPECT_NEAR(static_cast<const CHousingObj &>(*objects[2]).GetOpening().center().x(), 1500, 1);
    EXPECT_NEAR(static_cast<const CHousingObj &>(*objects[2]).GetOpening().center().y(), 700, 1);
    const auto &points = static_cast<const CMeasureLine &>(*objects[3]).GetPoints();
    // The first measured point was at the left corner and is now at the right one. The points keep
    // their order, so the line runs backwards.
    EXPECT_EQ(QLineF(points[0].at, points[1].at), QLineF(1500, 500, 500, 500));
}

// At 1:200, half a place of the page is 10 mm of the house.
TEST_F(PlanTools, AFlatBetweenWholePlacesStaysAsLargeAsItIs)
{
    // Walls between whole places, as typed lengths leave them. Mirroring and turning must carry
    // the fractions along: the inner wall is 136.5 from the left one, and rounding either wall
    // would change that.
    CHousingObj *room = PutWall(CHousingObj::AroundRoom, {{500.25, 500.25}, {1000, 800.5}}),
                *inner = PutWall(CHousingObj::Single, {{636.75, 500.25}, {636.75, 800.5}});
    // Takes the smallest of the four distances, since the commands turn the room and any side may
    // come to be the near one. The other direction cannot be mistaken for it: there the middle of
    // the inner wall is 150.125 from both sides.
    const auto apart = [&] { // the inner wall from the nearest outer one
        const QPointF middle = inner->GetMiddleLine().boundingRect().center();
        const QRectF around = room->GetMiddleLine().boundingRect();
        return std::min({middle.x() - around.left(), around.right() - middle.x(), middle.y() - around.top(),
                         around.bottom() - middle.y()});
    };
    // Eight commands in a row on the same walls. An error of rounding in one step would add up,
    // which the tolerance of 0.001 would show.
    for (const int command : {Cmd::FlipHorizontal, Cmd::RotateLeft, Cmd::FlipVertical, Cmd::RotateLeft, Cmd::RotateLeft,
                              Cmd::FlipHorizontal, Cmd::Rotate180, Cmd::RotateLeft}) {
        view.Select({room, inner});
        ASSERT_TRUE(commands.execute(command));
        EXPECT_NEAR(apart(), 136.5, 0.001) << command;
    }
    const double left = room->GetMiddleLine().boundingRect().left();
    // The size is given in whole places but the corner of the walls is not on one. The size has to
    // be taken exactly, and the left edge must keep its fraction.
    room->MoveTo(Rect(room->GetPositionRef().topLeft(), QSize(910, 637))); // as typed
    EXPECT_NEAR(room->GetMiddleLine().boundingRect().width(), 910, 0.001);
    EXPECT_NEAR(room->GetMiddleLine().boundingRect().height(), 637, 0.001);
    EXPECT_NEAR(room->GetMiddleLine().boundingRect().left(), left, 0.001) << "the next room begins there";

    view.Select({room, inner}); // also while it stands obliquely
    ASSERT_TRUE(commands.execute(group));
    CDrawObj *flat = view.GetSingleSelection();
    flat->SetAngle(30);
    const double length = room->GetSides()[0].length(), size = flat->GetPositionRef().width();
    // Three sizes in turn while the group stands at 30 degrees, each taken from the rounded result
    // of the one before: 0.7 * 1.3 * 0.9 makes 0.819 of the first width.
    for (const double factor : {0.7, 1.3, 0.9}) {
        Transaction change(view);
        flat->MoveTo(Rect(flat->GetPositionRef().topLeft(), (QSizeF(flat->GetPositionRef().size()) * factor).toSize()));
        change.commit();
    }
    EXPECT_NEAR(room->GetSides()[0].length(), length * flat->GetPositionRef().width() / size, 1);
    // What changes is the scale, not the house. With L places at 1:100 the side is L * 10 mm long,
    // and shorter walls with a larger denominator must still give that number.
    EXPECT_NEAR(room->GetSides()[0].length() * room->GetScaleDenominator() / 10, length * 10, 0.1);
    flat->SetAngle(0);

    // Opens the group by a double click on the inner wall. The new wall that is drawn meanwhile
    // has to become a member, though it was made by a tool and not by grouping.
    flat->OnDoubleClick(&view, ToPlace(inner->GetMiddleLine().pointAtPercent(0.5)));
    const QPoint middle = room->GetPositionRef().center();
    const CHousingObj *added = DrawWall(CHousingObj::Single, {middle, middle + QPoint(90, 0)});
    view.CloseOpenGroups();
    EXPECT_TRUE(added && added->GetTopGroup() == flat) << "what is drawn in an opened group belongs to it";
    view.Select(flat);
    ASSERT_TRUE(commands.execute(Cmd::Ungroup));

    // Shown twice: the copy lies over the walls from which it was made.
    const CDrawObj *bed = Put<CDrawRect>(Rect(room->GetPositionRef().center(), QSize(90, 200)));
    const Rect before = room->GetPositionRef(), bedBefore = bed->GetPositionRef();
    ASSERT_TRUE(commands.execute(selectAll));
    // The pasted group lies exactly over the walls and the bed it was copied from. Giving it
    // another scale must not take these along, although they are within its outline.
    ASSERT_TRUE(commands.execute(Cmd::Copy) && commands.execute(Cmd::Paste) && commands.execute(group));
    Transaction change(view);
    view.GetSingleSelection()->SetScaleDenominator(200);
    change.commit();
    EXPECT_EQ(room->GetPositionRef(), before);
    EXPECT_EQ(bed->GetPositionRef(), bedBefore);
}

TEST_F(PlanTools, AMirroredWallShowsItsDoorAsAMirrorDoes)
{
    // Finds the corner of the door's box at which it is hinged: the top left one, moved to the
    // right or to the bottom by the mirror flags, and then put through the turn of the door. One
    // point thus shows both the place of the door and the way it opens.
    const auto hinge = [](const CHousingObj &door) {
        const QRectF box = door.GetPositionRef().toRectF();
        return door.GetTransform().map(QPointF(door.GetMirrors() & Mirror::Horizontal ? box.right() : box.left(),
                                               door.GetMirrors() & Mirror::Vertical ? box.bottom() : box.top()));
    };
    for (const auto &[form, to] : {std::pair{CHousingObj::Single, QPointF(1900, 1000)},
                                   {CHousingObj::Single, QPointF(1700, 1500)},
                                   {CHousingObj::AroundRoom, QPointF(1900, 1400)}})
        for (const int command : {Cmd::FlipHorizontal, Cmd::FlipVertical})
            for (const bool withDoor : {false, true}) {
                view.ClearSelection();
                view.GetDocument()->SetObjects({});
                CHousingObj *wall = PutWall(form, {{1000, 1000}, to});
                // The door stands at 0.3 of the side and not in its middle, so that a mirrored
                // door must be somewhere else. On the level wall from 1000 to 1900 it goes from
                // 1270 to 1630.
                const QPoint at = wall->GetSides().first().pointAt(0.3).toPoint();
                CHousingObj *door = PutOpening(Rect(at - QPoint(45, 45), QSize(90, 90)));
                auto *length = Put<CMeasureLine>();
                const QLineF side = wall->GetSides().first();
                length->SetPoints(
                    {{side.p1().toPoint(), {}, 0, wall->GetId()}, {side.p2().toPoint(), {}, 0, wall->GetId()}});
                length->PlaceLines({1450, 800});
                // Offsets are taken from the middle of the wall, which mirroring leaves in place.
                // The expected results are then found by turning the sign of one coordinate.
                const QPointF middle = wall->GetPositionRef().toRectF().center(), by = hinge(*door) - middle,
                              lines = length->GetHandle(3) - middle;
                view.Select(wall);
                // The result has to be the same whether the door was selected too or merely
                // follows its wall; a door that is moved by both would end up in the wrong place.
                if (withDoor)
                    view.Select(door, true);
                ASSERT_TRUE(commands.execute(command));
                const auto mirrored = [&, command = command](QPointF at) {
                    return middle +
                           (command == Cmd::FlipHorizontal ? QPointF(-at.x(), at.y()) : QPointF(at.x(), -at.y()));
                };
                EXPECT_LT(QLineF(hinge(*door), mirrored(by)).length(), 3) << form << " " << to.y() << withDoor;
                const QPointF place = length->GetHandle(3), stays = middle + lines;
                // A level wall flipped top to bottom looks as before, since the axis is the wall
                // itself. Its dimension line then stays on its side; in the other cases it is
                // mirrored with the wall.
                const bool lies = to.y() == 1000 && command == Cmd::FlipVertical; // where it was
                EXPECT_LT(QLineF(place, lies ? stays : mirrored(lines)).length(), 3) << form << " " << command;
            }
}

// A door or window that is turned or mirrored alone has to stay in its wall, here an oblique one.
// It may change sides or posts, but not its centre and not its direction.
TEST_F(PlanTools, DoorsAndWindowsThatAreTurnedOrMirroredStayWhereTheyStand)
{
    PutWall(CHousingObj::Single, {{1000, 1000}, {1900, 1300}});
    for (const int kind : {0, 4}) {
        CHousingObj *part = PutOpening({1400, 1100, 1500, 1200}, kind);
        const QLineF before = part->GetOpening();
        view.Select(part);
        for (const int command : {Cmd::FlipHorizontal, Cmd::FlipVertical, Cmd::RotateLeft, Cmd::Rotate180}) {
            ASSERT_TRUE(commands.execute(command));
            const QLineF now = part->GetOpening();
            EXPECT_LT(QLineF(before.center(), now.center()).length(), 2) << kind << ": " << command;
            // The sine is near zero for an angle of 0 as well as of 180 degrees, so an opening
            // with its posts exchanged passes and one that stands across the wall does not.
            EXPECT_LT(std::abs(std::sin(qDegreesToRadians(before.angleTo(now)))), 0.01) << kind << ": " << command;
        }
        part->Delete();
    }
}

// A door is pushed back instead of cut short. Clicked at x = 1980 it would reach from 1935 to
// 2025, past the inner face of the next wall, so it has to end at that face and begin 90 before
// it.
TEST_F(PlanTools, ADoorKeepsItsWidthHoweverNearItComesToACorner)
{
    CHousingObj *wall = DrawWall(CHousingObj::Continuous, {{1000, 500}, {2000, 500}, {2000, 1000}});
    const CHousingObj *door = DrawDoor({1980, 500});
    const auto expectAt = [&](double from, double to) {
        const QLineF gap = door->GetOpening();
        EXPECT_NEAR(std::min(gap.x1(), gap.x2()), from, 2);
        EXPECT_NEAR(std::max(gap.x1(), gap.x2()), to, 2);
        EXPECT_NEAR(gap.center().y(), 500, 2);
    };
    // Half of the 15 places of the upright wall lie before its middle line at x = 2000, so the
    // free part of the level wall ends at 1992.5.
    const double corner = 2000 - 7.5; // where the other wall begins
    expectAt(corner - 90, corner);
    const auto drag = [&](QPoint by) {
        const QPoint at = door->GetPositionRef().center();
        Drag(at, at + by);
    };
    drag({-400, 0});
    expectAt(corner - 490, corner - 400);
    // From 1502.5..1592.5 this would bring the door to 1962.5..2052.5. It has to stop at the
    // corner with its full width.
    drag({460, 0});
    expectAt(corner - 90, corner);

    view.Select(wall);
    Drag(wall->GetHandle(1), {1940, 500});
    // The level wall is now 60 long, from 1940 to 2000, and the door is 90 wide. It fits nowhere,
    // so it keeps its width and stands around the middle of the wall at 1970.
    expectAt(1970 - 45, 1970 + 45);
    Drag(wall->GetHandle(1), {1000, 500});
    expectAt(corner - 90, corner);

    drag({-400, 0});
    const QByteArray before = StateOf(board);
    Press({1300, 500});
    // The wall is moved twice and then back to where it was taken, all within one press. Door and
    // wall have to be worked out from the state at the press; otherwise what the door went through
    // on the way would remain.
    for (const QPoint by : {QPoint(20, 300), {0, 100}, {0, 0}})
        Move(QPoint(1300, 500) + by);
    Release({1300, 500});
    EXPECT_TRUE(StateOf(board) == before) << "a wall that is brought back has its door where that was";
}

// A copy of a flat has to hold its windows at the same places as the original, and a group of
// walls takes along the window standing in them although that was not selected.
TEST_F(PlanTools, WallsAreCopiedAndGroupedWithTheirWindows)
{
    CHousingObj *room = DrawWall(CHousingObj::AroundRoom, {{500, 500}, {1500, 1100}}),
                *inner = DrawWall(CHousingObj::Single, {{1200, 500}, {1200, 1100}});
    tools.SetCurrent(ToolId::Fitting);
    Drag({700, 530}, {800, 490});
    const auto *window = static_cast<CHousingObj *>(view.GetSingleSelection());
    const double before = window->GetOpening().center().x() - room->GetPositionRef().left;
    // Moved off the middle of the wall by 4 places, as somebody may do by hand. The copy must not
    // be put right again.
    const_cast<CHousingObj *>(window)->SetPosition(window->GetPositionRef().translated(0, 4));
    ASSERT_TRUE(commands.execute(selectAll));
    ASSERT_TRUE(commands.execute(Cmd::Copy));
    ASSERT_TRUE(commands.execute(Cmd::Paste));
    EXPECT_EQ(view.GetSelection().size(), 3) << "all that was pasted is chosen";
    QList<QPointF> inRoom;
    // The opening of either window is taken relative to the corner of its own room. In the pasted
    // selection the room comes first and the window last, as they lie on the page.
    for (const CHousingObj *one : {window, static_cast<const CHousingObj *>(view.GetSelection().last())}) {
        const auto &objects = one == window ? CDrawObjList{room} : view.GetSelection();
        inRoom += one->GetOpening().center() - objects.first()->GetPositionRef().topLeft();
    }
    EXPECT_EQ(inRoom[0], inRoom[1]) << "also what was put aside by hand";
    ASSERT_TRUE(commands.execute(Cmd::Delete));

    view.Select(CDrawObjList{room, inner});
    ASSERT_TRUE(commands.execute(group));
    ASSERT_TRUE(commands.execute(Cmd::FlipHorizontal));
    // Before, the window was this far from the left wall; mirrored it has to be as far from the
    // right one.
    EXPECT_NEAR(room->GetPositionRef().right - window->GetOpening().center().x(), before, 5);
}

// The clicks miss the corners of the picture by two or three places. The first round runs with
// snapping to objects off and the room must not match the picture; the command at the end of the
// round switches it, so in the second round it has to match exactly.
TEST_F(PlanTools, WallsCatchOnThePlanThatTheyTrace)
{
    const Rect outline(1372, 939, 2828, 2031);
    Put<CDrawImage>(outline);
    for (const bool onObjects : {false, true}) {
        EXPECT_EQ(board.DefaultAttributes().snapToObjects, onObjects);
        const CHousingObj *room = DrawWall(CHousingObj::AroundRoom, {{1375, 937}, {2826, 2034}});
        ASSERT_TRUE(room);
        EXPECT_EQ(room->GetPositionRef() == outline, onObjects);
        commands.execute(undo);
        commands.execute(Cmd::SnapToObjects);
    }
}

// Points that are clicked a little beside the corners of the rectangle go onto them and are tied
// to it by id. The third click places the line, the fourth adds a point on empty paper, which is
// tied to nothing, and the double click ends the chain.
TEST_F(PlanTools, DimensionLineMeasuresObjectsAtTheirScale)
{
    Draw(Cmd::Rectangle, {500, 500}, {1500, 700});
    const Rect box = view.GetSingleSelection()->GetPositionRef();
    const quint16 id = view.GetSingleSelection()->GetId();
    tools.SetCurrent(ToolId::DimensionLine);
    MoveAndClick({502, 502}); // both catch on the corners
    MoveAndClick({1498, 503});
    MoveAndClick({1000, 400});
    MoveAndClick({800, 600});
    PressAgain({800, 600});
    const auto *line = dynamic_cast<const CMeasureLine *>(view.GetSingleSelection());
    ASSERT_TRUE(line);
    ASSERT_EQ(line->GetPoints().size(), 3u);
    EXPECT_EQ(line->GetPoints()[0].at, box.topLeft());
    EXPECT_EQ(line->GetPoints()[1].at, QPoint(box.right, box.top));
    EXPECT_EQ(line->GetPoints()[1].objectId, id);
    EXPECT_EQ(line->GetPoints()[2].objectId, -1);
    EXPECT_EQ(line->GetScaleDenominator(), 100);
    // Turns the size of the letters from points into places on the page, 3.514 tenths of a
    // millimetre each, so 10 points are about 35. The pick below is made 0.7 of that above the
    // line, where the number is written.
    const int text = qRound(line->GetMeasureInfo().textStyle.pointSize * 3.514);
    EXPECT_EQ(view.ObjectAt({1150, line->GetHandle(4).y() - text * 7 / 10}), line) << "it can be picked at its lengths";
    EXPECT_EQ(view.ObjectAt({1150, box.top})->GetId(), id) << "what it measures stays within reach";

    tools.SetCurrent(ToolId::DimensionLine);
    MoveAndClick({2000, 500});
    MoveAndClick({3000, 500});
    // Two points are set and the third one still follows the pointer. The first right click goes
    // back by one point, the second leaves the tool, and no object is left behind.
    RightClick({3000, 500}); // back to the second point
    RightClick({3000, 500}); // and out
    EXPECT_EQ(tools.CurrentId(), ToolId::Select);
    EXPECT_EQ(Objects().size(), 2);
}

// Whatever is drawn beside a plan gets its scale, too: dimension lines, walls, doors and polygons.
// Then the plan is removed and the objects have to hand that scale on by themselves; at the end
// the plan lies on the master page.
TEST_F(PlanTools, WhatIsDrawnAroundAPlanHasItsScaleToo)
{
    for (const double scale : {50.0, 200.0}) {
        CDrawImage *plan = PutPlan({500, 500, 1500, 1500}, scale);
        const auto dimension = [&](int y) { return Measure({{500, y}, {1500, y}, {1000, y - 150}}); };
        EXPECT_EQ(dimension(450)->GetScaleDenominator(), scale) << "beside the picture";
        const CHousingObj *wall = DrawWall(CHousingObj::Single, {{500, 480}, {1500, 480}}),
                          *door = DrawDoor({1000, 480});
        ASSERT_TRUE(wall && door);
        EXPECT_EQ(wall->GetScaleDenominator(), scale);
        EXPECT_NEAR(door->GetOpening().length() * scale / 10, 900, 20) << "a door is no wider on a large plan";

        tools.SetCurrent(Cmd::DimensionPolygon);
        for (const QPoint at : {QPoint(500, 1700), {1500, 1700}, {1500, 2000}})
            MoveAndClick(at);
        Key(Qt::Key_Return);
        // The command switches the editing of points on and off again, so the three rounds look at
        // the polygon as it was finished, with its points open, and closed afterwards.
        for (int times = 0; times < 3; ++times) { // finished, while its points are moved, and afterwards
            ASSERT_TRUE(view.GetSingleSelection());
            EXPECT_EQ(view.GetSingleSelection()->GetScaleDenominator(), scale) << times;
            ASSERT_TRUE(commands.execute(Cmd::EditPoints));
        }
        view.EndEditing();

        view.GetDocument()->Remove(plan);
        // Loops over a copy of the list, because dimension() adds a new line to the page in every
        // round.
        for (const CDrawObj *only : CDrawObjList(Objects())) {
            if (only->GetKind() == ObjectKind::Fitting)
                continue;
            // Hides everything but one object, also the lines that earlier rounds have added, so
            // the scale that is found can come from that one alone.
            for (CDrawObj *object : Objects())
                object->SetShown(object == only);
            EXPECT_EQ(dimension(300)->GetScaleDenominator(), scale) << "what was drawn on it remains a plan";
        }
        for (CDrawObj *object : Objects())
            object->SetShown(true);
        commands.execute(selectAll);
        commands.execute(Cmd::Delete);

        CDrawDoc *master = board.GetAppliedMasterPage(view.GetDocument());
        ASSERT_TRUE(master);
        master->SetObjects({});
        auto behind = std::make_unique<CDrawImage>(Rect(500, 500, 1500, 1500), master);
        behind->SetScaleImage(true);
        behind->CDrawObj::SetScaleDenominator(scale);
        // The master page owns the picture from here on. It is taken off again at the end, so that
        // the next scale starts with a page that has no plan behind it.
        master->Add(std::move(behind));
        EXPECT_EQ(dimension(450)->GetScaleDenominator(), scale) << "on the master page";
        commands.execute(selectAll);
        commands.execute(Cmd::Delete);
        master->SetObjects({});
    }
}

// A grouped flat is made smaller by its handles, plain, within another group, and turned. Smaller
// walls on paper are no smaller house: the written measures stay, the door stays in its wall, and
// the dimension line still counts the 9100 mm of 910 places at 1:100.
TEST_F(PlanTools, AGroupedFlatThatIsMadeSmallerRemainsAsLargeAsItIs)
{
    static_cast<CHousingTool *>(tools.FindTool(ToolId::Wall))->SetForm(CHousingObj::AroundRoom);
    tools.SetCurrent(ToolId::Wall);
    Drag({500, 500}, {1410, 1046});
    const CDrawDoc &page = *view.GetDocument();
    // Ids are kept instead of pointers, since the undo steps further down may put other objects in
    // their place. FindObject is asked again wherever one is needed.
    const auto wall = quint16(view.GetSingleSelection()->GetId());
    const auto door = quint16(DrawDoor({800, 500})->GetId()),
               line = quint16(Measure({{500, 500}, {1410, 500}, {900, 400}})->GetId());
    const auto realWidth = [&] {
        const auto *now = static_cast<const CHousingObj *>(page.FindObject(door));
        return now->GetOpening().length() * now->GetScaleDenominator() / 10;
    };
    const QString measures = page.FindObject(wall)->GetInfoText();
    const double width = realWidth();
    const QByteArray drawn = StateOf(board);
    struct Case
    {
        bool inGroup, turned;
        int handle;
    };
    for (const auto &[inGroup, turned, handle] : {Case{false, false, Handle::BottomRight},
                                                  {true, false, Handle::BottomRight},
                                                  {false, false, Handle::Right},
                                                  {false, true, Handle::Right},
                                                  {true, true, Handle::Bottom},
                                                  {false, true, Handle::TopLeft}}) {
        SCOPED_TRACE(testing::Message() << inGroup << turned << " " << handle);
        ASSERT_TRUE(commands.execute(selectAll));
        ASSERT_TRUE(commands.execute(group));
        if (inGroup) {
            Draw(Cmd::Rectangle, {300, 300}, {1700, 1300});
            ASSERT_TRUE(commands.execute(selectAll));
            ASSERT_TRUE(commands.execute(group));
        }
        if (turned) {
            ASSERT_TRUE(commands.execute(Cmd::RotateRight));
        }
        CDrawObj *flat = view.GetSingleSelection();

        const Rect full = flat->GetPositionRef();
        const QByteArray before = StateOf(board);
        // The handle is pulled towards the centre of the group, which works for a corner as well
        // as for a side and also when the group is turned.
        const QPoint grip = flat->GetHandle(handle), inwards = ToPlace(full.toRectF().center()) - grip;
        Press(grip);
        // Goes almost to the centre and back out. The final size must come from the last place
        // alone; a drag that scaled what it had already scaled would end elsewhere.
        for (const double way : {0.02, 0.4, 0.9, 0.6}) // to and fro
            Move(grip + inwards * way);
        Release(grip + inwards * 0.6);
        EXPECT_LT(flat->GetPositionRef().width(), full.width() * 0.8);
        const auto &walls = static_cast<const CHousingObj &>(*page.FindObject(wall));
        EXPECT_EQ(walls.GetInfoText(), measures);
        EXPECT_NEAR(realWidth(), width, 20);
        EXPECT_EQ(OpeningsOf(walls).size(), 1);
        const auto &dimension = static_cast<const CMeasureLine &>(*page.FindObject(line));
        const QLineF measured(dimension.GetPoints()[0].at, dimension.GetPoints()[1].at);
        EXPECT_NEAR(measured.length() * dimension.GetScaleDenominator() / 10, 9100, 0.01);
        EXPECT_TRUE(walls.GetCornerAt(measured.p1(), 1) && walls.GetCornerAt(measured.p2(), 1));
        commands.execute(undo);
        EXPECT_TRUE(StateOf(board) == before);
        // The number of steps differs from case to case, one or two groupings and perhaps a turn,
        // so it goes back until the state is that of the drawing. The ASSERT ends the loop if
        // there is nothing left to undo.
        while (StateOf(board) != drawn)
            ASSERT_TRUE(commands.execute(undo));
    }
}

// With everything selected, the end of a line is still one point and not the corner of the whole
// selection. Pulling it must leave the rectangle alone, for a plain line and for a dimension line.
TEST_F(PlanTools, AnEndThatIsPulledResizesNothingElse)
{
    const CDrawObj *box = Draw(Cmd::Rectangle, {200, 500}, {700, 1500});
    for (const bool measures : {false, true}) {
        if (measures)
            Measure({{1000, 500}, {1004, 1500}, {900, 1000}});
        else
            Draw(Cmd::Line, {1300, 500}, {1304, 1500});
        const QPoint end(measures ? 1004 : 1304, 1500);
        ASSERT_TRUE(commands.execute(selectAll));
        Press(end);
        Move(end + QPoint(30, 100));
        Release(end + QPoint(30, 100));
        EXPECT_EQ(box->GetPositionRef(), Rect(200, 500, 700, 1500)) << measures;
    }
}

// The two plans lie side by side: that of 1:50 from x = 400 to 1300, that of 1:200 from 1600 to
// 2500. A line that is moved from one to the other by its left edge counts in the new scale, and
// keeps it when it then goes below both.
TEST_F(PlanTools, ADimensionCountsInTheScaleOfThePlanOnWhichItIsNow)
{
    for (const int scale : {50, 200})
        PutPlan({scale * 8, 500, scale * 8 + 900, 1500}, scale);
    const CMeasureLine *line = Measure({{500, 700}, {1100, 700}, {900, 600}});
    ASSERT_TRUE(line);
    EXPECT_EQ(line->GetScaleDenominator(), 50);
    ASSERT_TRUE(commands.execute(Cmd::Copy));
    PROPINFO place;
    place.left = 1700;
    EditSession(view).Commit(place);
    EXPECT_EQ(line->GetScaleDenominator(), 200);
    place.top = 1900;
    EditSession(view).Commit(place);
    EXPECT_EQ(line->GetScaleDenominator(), 200) << "beside all plans it remains what it was";

    // The first plan is given a scale as if the line were pasted on another page. The copy goes
    // onto that plan and must count in its 80, not in the 50 with which it was copied.
    view.GetDocument()->GetObjects().first()->CDrawObj::SetScaleDenominator(80); // as that of another page
    ASSERT_TRUE(commands.execute(Cmd::Paste));
    ASSERT_NE(view.GetSingleSelection(), line);
    EXPECT_EQ(view.GetSingleSelection()->GetScaleDenominator(), 80);
}

// The dimension line at the top of a drawing has to follow when that is halved by hand, whether it
// is selected with it or not. It still reads 6000 mm, from its typed length if it has one,
// otherwise from its width.
TEST_F(PlanTools, DimensionsFollowADrawingThatIsResizedByHand)
{
    const QString path = folder.filePath(u"house.dxf"_s);
    ASSERT_TRUE(WriteFile(path, QByteArray("0\nSECTION\n2\nENTITIES\n0\nLINE\n8\n0\n10\n0\n20\n0\n11\n6000\n21\n4000\n"
                                           "0\nENDSEC\n0\nEOF\n")));
    InDialog([](QDialog &dialog) { dialog.accept(); });
    InsertFiles(view, {path}, {1200, 900});
    CDrawObj *plan = view.GetSingleSelection();
    ASSERT_TRUE(plan);
    const Rect full = plan->GetPositionRef();
    CMeasureLine *line = Measure({full.topLeft(), {full.right, full.top}, {full.left + 100, full.top - 100}});
    ASSERT_TRUE(line);
    const QByteArray before = StateOf(board);
    const QPoint corner(full.right, full.bottom);
    for (const bool both : {false, true}) {
        view.ClearSelection();
        view.Select(plan, true);
        if (both)
            view.Select(line, true);
        Drag(corner, corner - QPoint(full.width() / 2, full.height() / 2));
        EXPECT_LT(plan->GetPositionRef().width(), full.width() * 2 / 3);
        EXPECT_NEAR(line->GetPositionRef().width(), plan->GetPositionRef().width(), 1) << both;
        const double given = line->GetPoints()[1].givenLength;
        EXPECT_NEAR((given > 0 ? given : line->GetPositionRef().width()) * line->GetScaleDenominator() / 10, 6000, 20);
        commands.execute(undo);
        EXPECT_TRUE(StateOf(board) == before);
        // After the undo the objects are fetched again: the drawing was inserted first and the
        // line last, so they are found by their order.
        plan = Objects().first();
        line = static_cast<CMeasureLine *>(Objects().last());
    }
}

// A drawing stands upright, its house goes on beside it, and it gets many sizes.
TEST_F(PlanTools, AllThatBelongsToADrawingFollowsItIntoEverySize)
{
    const QString path = folder.filePath(u"house.dxf"_s);
    ASSERT_TRUE(
        WriteFile(path, QByteArray("0\nSECTION\n2\nENTITIES\n0\nLINE\n8\n0\n10\n0\n20\n0\n11\n2735\n21\n7280\n"
                                   "0\nLINE\n8\n0\n10\n455\n20\n3000\n11\n1995\n21\n3000\n0\nENDSEC\n0\nEOF\n")));
    InDialog([](QDialog &dialog) { dialog.accept(); });
    InsertFiles(view, {path}, {1200, 900});
    CDrawObj *plan = view.GetSingleSelection();
    ASSERT_TRUE(plan);
    const auto measure = [&](QPoint from, QPoint to) {
        tools.SetCurrent(ToolId::DimensionLine);
        for (const QPoint at : {from, to, from - QPoint(90, 90)})
            MoveAndClick(at);
        Key(Qt::Key_Return);
        return static_cast<const CMeasureLine *>(view.GetSingleSelection());
    };
    const auto reads = [](const CMeasureLine *line) {
        return QLineF(line->GetPoints()[0].at, line->GetPoints()[1].at).length() * line->GetScaleDenominator() / 10;
    };
    const Rect upright = plan->GetPositionRef();
    EXPECT_NEAR(reads(measure(upright.topLeft(), QPoint(upright.left, upright.bottom))), 7280, 1) << "it is narrow";
    // The y axis of a DXF drawing goes up, that of the page down. The line at a height of 3000 mm
    // is thus 300 places above the lower edge, and its left end at 455 mm is about 46 from the
    // left one.
    const QPoint counter(upright.left + 46, upright.bottom - 300);
    EXPECT_NEAR(reads(measure(counter + QPoint(4, -5), counter + QPoint(149, 3))), 1540, 4) << "a line in it";
    const QPoint spot(upright.left + 103, upright.top + 211);
    EXPECT_EQ(measure(spot, spot + QPoint(57, 2))->GetPositionRef().size(), QSize(57, 0)) << "its lines are on no grid";
    while (Objects().size() > 1)
        ASSERT_TRUE(commands.execute(undo));
    plan = Objects().first();
    view.Select(plan);
    ASSERT_TRUE(commands.execute(Cmd::RotateRight));

    // After the turn the drawing lies on its side. The displayed rectangle is the one that counts
    // for placing things beside it; the position is still that of the upright drawing.
    const Rect house = plan->GetDisplayRect();
    view.GetDocument()->Add(std::make_unique<CDrawRect>(
        Rect(house.left + 5, house.top + 5, house.left + 245, house.top + 95), view.GetDocument()));
    static_cast<CHousingTool *>(tools.FindTool(ToolId::Wall))->SetForm(CHousingObj::AroundRoom);
    tools.SetCurrent(ToolId::Wall);
    Drag({house.right, house.top}, {house.right + 182, house.top + 364});
    const double outside = reads(measure(house.topLeft(), {house.right, house.top}));
    const auto places = [&] {
        QList<QSize> sizes;
        for (const CDrawObj *object : Objects())
            sizes.append(object->GetPositionRef().size());
        return sizes;
    };
    const QList<QSize> before = places();
    for (const int command : {Cmd::ScalePicture200, Cmd::ScalePicture50, Cmd::ScalePicture100}) {
        view.Select(Objects().first());
        ASSERT_TRUE(commands.execute(command));
        // Both heights are those of the position, which the turn does not exchange, so their ratio
        // is the factor by which the drawing has grown. The height is the longer side, 728 places,
        // and gives the smaller error of rounding.
        const double factor = double(plan->GetPositionRef().height()) / before[0].height();
        for (int i : {1, 2, 3})
            EXPECT_NEAR(Objects()[i]->GetPositionRef().width(), before[i].width() * factor, 1) << command << " " << i;
        EXPECT_NEAR(reads(static_cast<const CMeasureLine *>(Objects()[3])), outside, 1);
        EXPECT_NEAR(Objects()[2]->GetPositionRef().left, plan->GetDisplayRect().right, 2);
    }
    // After 200, 50 and again 100 percent the sizes are compared exactly. What belongs to the
    // drawing must not lose a place on the way.
    EXPECT_EQ(places(), before);
}

// Lengths in a drawing are read to within 0.6 mm at every scale. At 1:200 one place on the page is
// 20 mm, so this works only if the points keep the fractions of the lines they were caught on.
TEST_F(PlanTools, ADrawingIsMeasuredAsItIsInEverySize)
{
    const QString path = folder.filePath(u"house.dxf"_s);
    ASSERT_TRUE(
        WriteFile(path, QByteArray("0\nSECTION\n2\nENTITIES\n0\nLINE\n8\n0\n10\n0\n20\n0\n11\n7270\n21\n5565\n"
                                   "0\nLINE\n8\n0\n10\n1000\n20\n1000\n11\n1000\n21\n4640\n0\nENDSEC\n0\nEOF\n")));
    InDialog([](QDialog &dialog) { dialog.accept(); });
    InsertFiles(view, {path}, {1200, 900});
    auto *plan = dynamic_cast<CMetaObj *>(view.GetSingleSelection());
    ASSERT_TRUE(plan);
    for (const double scale : {100., 200., 60.}) {
        plan->SetScaleDenominator(scale);
        const Rect box = plan->GetPositionRef();
        const double unit = 100 / scale;
        // Works out where the inner line of the drawing lies on the page. At 1:200 the unit is
        // 0.5, so 1000 mm from the left are 50 places, and 4640 mm from the bottom are 232.
        const int x = box.left + qRound(100 * unit), top = box.bottom - qRound(464 * unit),
                  low = box.bottom - qRound(100 * unit);
        EXPECT_NEAR(Reads(Measure({box.topLeft(), {box.left, box.bottom}, {box.left - 90, 900}})), 5565, 0.6) << scale;
        EXPECT_NEAR(Reads(Measure({box.topLeft(), {box.right, box.top}, {900, box.top - 90}})), 7270, 0.6) << scale;
        EXPECT_NEAR(Reads(Measure({{x, top}, {x, low}, {x + 90, 900}})), 3640, 0.6) << scale;
        const CHousingObj *traced = DrawWall(CHousingObj::Single, {{x + 3, top + 2}, {x - 2, low + 3}});
        ASSERT_TRUE(traced);
        EXPECT_NEAR(traced->GetMiddleLine().length() * scale / 10, 3640, 0.6) << scale;
        ASSERT_TRUE(commands.execute(Cmd::Delete));
    }
    const QPoint right = plan->GetHandle(Handle::Right);
    plan->BeginTrack(Handle::Right);
    // Half of the drawing is cropped away from the right. The handle has to be announced before it
    // is tracked and finished afterwards, as the view does in a drag.
    plan->TrackCropHandle(Handle::Right, right - QPoint(plan->GetPositionRef().width() / 2, 0), &view);
    plan->TrackFinished(Handle::Right);
    // Goes from millimetres of the house to places on the page by way of the whole rectangle,
    // which includes the cropped half. Its width stands for 7270 mm whatever is visible, and y is
    // subtracted because it grows downwards on the page.
    const auto at = [plan](double x, double y) { // of the house, on the page
        const QRectF whole = plan->GetWholeRect();
        return ToPlace(whole.bottomLeft() + QPointF(x, -y) * whole.width() / 7270);
    };
    const CHousingObj *wall = DrawWall(CHousingObj::Single, {at(1000, 1000), at(1000, 4640)});
    ASSERT_TRUE(wall);
    for (int i = 0; i < 3; ++i) { // small, and large again by hand
        // Down to 1:500 by its scale and back to 1:50 by hand, three times over: 5565 mm at 1:50
        // are the 1113 places to which the corner is dragged. The traced wall must not drift away
        // from its line.
        for (const double scale : {500., 50.}) {
            Transaction change(view);
            view.Select(plan);
            if (scale == 500)
                plan->SetScaleDenominator(plan->GetScaleDenominator() * scale / *plan->GetPlanScale());
            else
                Drag(plan->GetHandle(Handle::BottomRight), plan->GetPositionRef().topLeft() + QPoint(100, 1113));
            change.commit();
            EXPECT_NEAR(*plan->GetPlanScale(), scale, 0.005 * scale);
            EXPECT_NEAR(Reads(Measure({at(0, 0), at(0, 5565), at(-900, 2000)})), 5565, 0.6) << scale;
            // Takes away the dimension line that was just made, so that the next round has just
            // the drawing and the wall.
            view.GetDocument()->Remove(view.GetDocument()->GetObjects().last());
            const QRectF line = wall->GetMiddleLine().boundingRect();
            EXPECT_NEAR(line.height() / plan->GetWholeRect().height() * 5565, 3640, 4) << scale;
        }
    }
}

// Several drawings lie on one page and have to be told apart: the house, a sofa in it, a frame for
// the sheet, later a photo beside it and a site below. What is traced or placed on the house
// follows its scale; the frame and the photo do not.
TEST_F(PlanTools, AHouseInTheFrameOfASheetAndWithASofaInItIsOneHouse)
{
    CDrawObj *house = InsertDrawing(u"house.dxf"_s, "7270", "5565");
    ASSERT_TRUE(house);
    const Rect place = house->GetPositionRef();
    CHousingObj *room = PutWall(CHousingObj::AroundRoom,
                                {place.topLeft(), {double(place.right), double(place.bottom)}});
    CDrawObj *sofa = InsertDrawing(u"sofa.dxf"_s, "1800", "900"), *frame = InsertDrawing(u"frame.dxf"_s, "400", "277");
    ASSERT_TRUE(sofa && frame);
    sofa->MoveTo(Rect(place.center() - QPoint(90, 45), sofa->GetPositionRef().size()));
    frame->MoveTo(Rect({50, 50}, frame->GetPositionRef().size()));
    // The frame is 400 mm wide and comes in at its own size, almost 4000 places, not as a house of
    // 40 cm at 1:100. It surrounds all the rest and yet must not be taken for its plan.
    ASSERT_GT(frame->GetPositionRef().width(), 3900);
    CMeasureLine *side = Measure({place.topLeft(), {place.right, place.top}, {900, place.top - 90}});
    EXPECT_NEAR(Reads(side), 7270, 1);
    for (const bool inFront : {false, true}) {
        // The first round leaves the order alone, as && does not make the call; the second brings
        // the house to the front, above what is drawn on it, and expects that to succeed.
        EXPECT_EQ(inFront && house->BringToFront(), inFront);
        for (const double scale : {50., 100.}) {
            Transaction change(view);
            house->SetScaleDenominator(scale);
            change.commit();
            const QRectF lines = room->GetMiddleLine().boundingRect();
            // 7270 mm are 72700 / 50 = 1454 places at 1:50 and 727 at 1:100. The 1800 mm of the
            // sofa go the same way, to 360 and 180.
            EXPECT_NEAR(lines.width(), 72700 / scale, 1) << scale << inFront;
            EXPECT_NEAR(lines.left(), house->GetPositionRef().left, 1) << scale << inFront;
            EXPECT_NEAR(sofa->GetPositionRef().width(), 18000 / scale, 1) << scale << inFront;
            EXPECT_NEAR(sofa->GetPositionRef().center().x(), house->GetPositionRef().center().x(), 1) << inFront;
            EXPECT_NEAR(Reads(side), 7270, 1) << scale << inFront;
            EXPECT_EQ(frame->GetPositionRef().left, 50);
        }
    }
    // Very small and large again, over something that stands beside it; and the frame gets another size, too.
    const CDrawObj *photo = Put<CDrawRect>(
        Rect(house->GetPositionRef().right + 100, place.top, house->GetPositionRef().right + 300, place.bottom));
    const Rect beside = photo->GetPositionRef(), table = sofa->GetPositionRef();
    // At 1:30 the house is 2423 places wide and covers the photo that stands 100 beside it; at
    // 1:900 it is about 81. Being covered for a while must not make the photo part of the house.
    // In the first round the frame is resized in the same step.
    for (const double scale : {900., 30., 300., 100.}) {
        Transaction change(view);
        house->SetScaleDenominator(scale);
        frame->MoveTo(Rect({50, 50}, frame->GetPositionRef().size() * (scale == 900 ? 0.9 : 1)));
        change.commit();
    }
    EXPECT_EQ(photo->GetPositionRef(), beside);
    CMultiDoc opened;
    ASSERT_TRUE(board.OnSaveDocument(folder.filePath(u"a.dmt"_s)) &&
                opened.OnOpenDocument(folder.filePath(u"a.dmt"_s)));
    const CDrawObj *again = opened.GetPage(board.GetPageIndex(view.GetDocument()))->FindObject(house->GetId());
    ASSERT_TRUE(again);
    // Which plan an object belongs to is written to the file. It has to be, because after the
    // scales above it could not be told from the places alone.
    for (const CDrawObj *object : again->GetDocument()->GetObjects())
        EXPECT_EQ(object->GetPlanId(), view.GetDocument()->FindObject(object->GetId())->GetPlanId());
    EXPECT_EQ(photo->GetPlanId(), NoObject);
    EXPECT_EQ(sofa->GetPlanId(), house->GetId());
    EXPECT_NEAR(sofa->GetPositionRef().left, table.left, 1);
    EXPECT_NEAR(sofa->GetPositionRef().width(), table.width(), 1);
    // The third value is the place on the page, from which the corner (1450,1000) is taken off to
    // get the offset in the house. The first piece thus lies 370 to the right and 274 down.
    for (const auto &[width, height, at] : {std::tuple("1800", "450", QPoint(1820, 1274)),
                                            {"1800", "100", {1500, 1300}},
                                            {"1950", "970", {1733, 1191}}}) { // also thin ones
        CDrawObj *piece = InsertDrawing(u"piece.dxf"_s, width, height);
        piece->MoveTo(
            Rect(house->GetPositionRef().topLeft() + at - QPoint(1450, 1000), piece->GetPositionRef().size()));
        const Rect was = piece->GetPositionRef();
        // A thin piece shows whether fractions are kept: 100 mm are 10 places at 1:100 but 2.5 at
        // 1:400. Rounded to 2 or 3 there, it would come back as 8 or 12, more than the one place
        // allowed.
        for (const double scale : {200., 70., 400., 100.}) {
            Transaction change(view);
            house->SetScaleDenominator(scale);
            change.commit();
        }
        EXPECT_NEAR(piece->GetPositionRef().width(), was.width(), 1) << width << height;
        EXPECT_NEAR(piece->GetPositionRef().height(), was.height(), 1) << width << height;
        piece->Delete();
    }
    const CHousingObj *alone = DrawWall(CHousingObj::Single, {{300, 300}, {1210, 300}});
    ASSERT_TRUE(alone);
    EXPECT_EQ(alone->GetScaleDenominator(), 100) << "a frame is no plan";

    const Rect at = house->GetPositionRef();
    // A plan of the site at 1:200 is put behind the house. The corners of the house must still be
    // measured in its own scale, from the front and the back of it.
    ASSERT_TRUE(PutPlan(at.grown(300), 200)->SendToBack()); // of the site
    for (const auto &[from, to] :
         {std::pair{at.topLeft(), QPoint(at.right, at.top)}, {at.bottomRight(), {at.left, at.bottom}}})
        EXPECT_NEAR(Reads(Measure({from, to, from + QPoint(0, 90)})), 7270, 1);
    view.Select(house);
    Transaction change(view);
    house->SetScaleDenominator(50);
    change.commit();
    const Rect large = house->GetPositionRef();
    CDrawObj *site = InsertDrawing(u"site.dxf"_s, "20000", "15000");
    ASSERT_TRUE(site && site->SendToBack());
    site->MoveTo(Rect(large.topLeft() - QPoint(100, 100), site->GetPositionRef().size()));
    // A door in the lower wall that opens outwards: most of its box lies over the site and just 10
    // places over the house. It has to belong to the house all the same.
    const CHousingObj *door = PutOpening({large.left + 300, large.bottom - 10, large.left + 480, large.bottom + 170});
    EXPECT_NEAR(door->GetOpening().y1(), large.bottom, 2);
    // One plan after the other gets 1:300. Whichever changes, the opening has to stay at the lower
    // edge of the house, where its wall is.
    for (CDrawObj *plan : {site, house}) {
        Transaction other(view);
        plan->SetScaleDenominator(300);
        other.commit();
        EXPECT_NEAR(door->GetOpening().y1(), house->GetPositionRef().bottom, 2) << "it opens onto the site";
    }
    view.Select(house);
    ASSERT_TRUE(commands.execute(Cmd::ResetPicture));
    EXPECT_NEAR(room->GetMiddleLine().boundingRect().width(), house->GetPositionRef().width(), 1);
}

// The site begins far off the page, at (-2000,-3000). Shrunk about that corner, the wall at
// (400,600) would go to (-800,-1200) and be out of sight. It has to go to (200,300), so the
// drawing shrinks towards the corner of the page.
TEST_F(PlanTools, AnotherScaleLeavesOnThePageWhatIsSeenThereOfADrawing)
{
    CDrawObj *site = PutDrawing(u"site.dxf"_s, "60000", "40000", {-2000, -3000}, 100);
    const CHousingObj *wall = PutWall(CHousingObj::Single, {{400, 600}, {800, 600}});
    for (const bool grouped : {false, true}) {
        if (grouped) {
            ASSERT_TRUE(commands.execute(selectAll) && commands.execute(group));
            site = view.GetSingleSelection();
        }
        for (const double factor : {2., 0.5}) {
            Change([&] { site->SetScaleDenominator(site->GetScaleDenominator() * factor); });
            const QPointF end = factor > 1 ? QPointF(200, 300) : QPointF(400, 600);
            EXPECT_LE(QLineF(wall->GetWallPoints()[0], end).length(), 2) << grouped << factor;
        }
    }
}

// A wall runs from the centre of a drawing to its lower right corner, then the drawing is mirrored
// or not and cropped at the upper right. Resetting it brings back the whole at 1:100, and the wall
// has to run between the same two points, also if the drawing was at 1:200 and doubles.
TEST_F(PlanTools, WhatWasTrimmedOffADrawingComesBackAroundWhatIsDrawnOnIt)
{
    for (const bool mirrored : {false, true})
        for (const double scale : {100., 200.}) {
            SCOPED_TRACE(testing::Message() << scale << mirrored);
            commands.execute(selectAll);
            commands.execute(Cmd::Delete);
            auto *house = static_cast<CDrawImage *>(PutDrawing(u"house.dxf"_s, "7280", "5460", {1000, 800}, scale));
            const Rect all = house->GetPositionRef();
            CHousingObj *wall = PutWall(CHousingObj::Single, {ToPlace(all.toRectF().center()), all.bottomRight()});
            wall->SetScaleDenominator(scale);
            Change([&] {
                if (mirrored)
                    house->Flip(Mirror::Horizontal);
                house->CropByHandle(Handle::TopRight, {all.right - 90, all.top + 120}, house->GetMirrors());
                house->SetDocModified();
            });
            view.Select(house);
            ASSERT_TRUE(commands.execute(Cmd::ResetPicture));
            EXPECT_NEAR(*house->GetPlanScale(), 100, 0.1);
            const Rect now = house->GetPositionRef();
            EXPECT_LE((now.topLeft() - all.topLeft()).manhattanLength(), 2);
            EXPECT_LE(QLineF(wall->GetWallPoints()[0], now.toRectF().center()).length(), 2);
            EXPECT_LE(QLineF(wall->GetWallPoints()[1], now.bottomRight()).length(), 2);
        }
}

// The name lies on the sofa and the sofa on the house, the table on the house alone. Then a detail
// is laid over the table, which must go on belonging to the house and not to whatever covers it
// last.
TEST_F(PlanTools, WhatWasDrawnOnAPlanStaysWithItWhateverComesLater)
{
    CDrawObj *house = InsertDrawing(u"house.dxf"_s, "7270", "5565"),
             *sofa = InsertDrawing(u"sofa.dxf"_s, "1800", "900");
    ASSERT_TRUE(sofa && house);
    const QPoint middle = sofa->GetPositionRef().center(), aside = house->GetPositionRef().topLeft() + QPoint(90, 90);
    const CDrawObj *name = Draw(Cmd::Rectangle, middle - QPoint(20, 10), middle + QPoint(20, 10)),
                   *table = Draw(Cmd::Rectangle, aside, aside + QPoint(90, 50));
    CDrawObj *detail = InsertDrawing(u"detail.dxf"_s, "2000", "1500"); // covers the table
    Transaction later(view);
    // Moves the detail so that it begins 20 places before the table in both directions. With 200
    // by 150 places it covers the 90 by 50 of the table entirely.
    detail->Offset(aside.x() - 20 - detail->GetPositionRef().left, aside.y() - 20 - detail->GetPositionRef().top);
    later.commit();
    ASSERT_TRUE(detail->GetPositionRef().contains(table->GetPositionRef()));

    const QList<const CDrawObj *> drawn{sofa, name, table};
    QList<Rect> before;
    for (const CDrawObj *object : drawn)
        before.append(object->GetPositionRef());
    for (const double scale : {200., 100.}) {
        Transaction change(view);
        house->SetScaleDenominator(scale);
        change.commit();
        for (int i = 0; i < drawn.size(); ++i)
            EXPECT_NEAR(drawn[i]->GetPositionRef().width(), before[i].width() * 100 / scale, 1) << scale << i;
        EXPECT_TRUE(sofa->GetPositionRef().contains(name->GetPositionRef()));
    }
}

// The line goes from the upper right corner of one house to the lower left one of the other, and
// just the second house gets other scales. The end at the first must not move, the other follows
// its corner, and the line goes on counting at 1:100.
TEST_F(PlanTools, ADimensionBetweenTwoHousesStaysOnBoth)
{
    const auto put = [&](const QString &name, QPoint at) {
        CDrawObj *house = InsertDrawing(name, "6000", "4000");
        Transaction change(view);
        house->MoveTo(Rect(at, house->GetPositionRef().size()));
        change.commit();
        return house;
    };
    const CDrawObj *left = put(u"left.dxf"_s, {300, 300});
    CDrawObj *right = put(u"right.dxf"_s, {1500, 300});
    const CMeasureLine *line = Measure({{900, 300}, {1500, 700}, {1200, 200}});
    ASSERT_EQ(line->GetPoints()[0].objectId, left->GetId());
    ASSERT_EQ(line->GetPoints()[1].objectId, right->GetId());
    for (const double scale : {50., 200., 100.}) {
        Transaction change(view);
        right->SetScaleDenominator(scale);
        change.commit();
        const Rect now = right->GetPositionRef();
        EXPECT_NEAR(line->GetPoints()[0].at.x(), 900, 0.01) << scale;
        EXPECT_NEAR(line->GetPoints()[1].at.x(), now.left, 1) << scale;
        EXPECT_NEAR(line->GetPoints()[1].at.y(), now.bottom, 1) << scale;
        EXPECT_NEAR(line->GetScaleDenominator(), 100, 0.01) << scale;
    }
}

// Furniture follows the house as a drawing, as a drawing that was resized before, and as a group
// with its name. The bed was made 1.05 times as large, so it counts as 2100 mm and is 21000 / 200
// = 105 places wide at 1:200.
TEST_F(PlanTools, FurnitureOfAnyKindFollowsItsHouse)
{
    CDrawObj *house = InsertDrawing(u"house.dxf"_s, "8000", "6000"),
             *sofa = InsertDrawing(u"sofa.dxf"_s, "1800", "900"), *bed = InsertDrawing(u"bed.dxf"_s, "2000", "1400");
    const auto place = [&](CDrawObj *object, QPoint at, double factor) {
        Transaction change(view);
        object->MoveTo(
            Rect(house->GetPositionRef().topLeft() + at, (QSizeF(object->GetPositionRef().size()) * factor).toSize()));
        change.commit();
    };
    place(sofa, {100, 100}, 1);
    place(bed, {500, 300}, 1.05); // somebody has resized it
    const CDrawObj *name = Draw(Cmd::Rectangle, house->GetPositionRef().topLeft() + QPoint(110, 110),
                                house->GetPositionRef().topLeft() + QPoint(150, 130));
    view.Select({sofa, const_cast<CDrawObj *>(name)});
    ASSERT_TRUE(commands.execute(group));
    const CDrawObj *together = view.GetSingleSelection();
    const int width = together->GetPositionRef().width();
    const auto expectAll = [&](double scale) {
        Transaction change(view);
        house->SetScaleDenominator(scale);
        change.commit();
        EXPECT_NEAR(sofa->GetPositionRef().width(), 18000 / scale, 1);
        EXPECT_NEAR(together->GetPositionRef().width(), width * 100 / scale, 1);
        EXPECT_NEAR(bed->GetPositionRef().width(), 21000 / scale, 1);
    };
    expectAll(200);
    expectAll(100);

    // The last part puts the house itself into a group with a wall. The group then has to take the
    // furniture along, just as the drawing did.
    view.Select(house); // and a drawing in a group
    PutWall(CHousingObj::Single,
            {house->GetPositionRef().topLeft(), house->GetPositionRef().topLeft() + QPoint(800, 0)});
    view.Select({house, Objects().last()});
    ASSERT_TRUE(commands.execute(group));
    house = view.GetSingleSelection();
    ASSERT_TRUE(house->SendToBack());
    expectAll(50);
}

// The lengths written at a figure are kept in millimetres on paper and have to change against the
// scale. The side of 455 places is 45.5 mm at 1:100 and 22.75 at 1:200; times the denominator both
// give 4550.
TEST_F(PlanTools, AFigureOnAPlanShowsTheSameLengthsInEverySize)
{
    CDrawObj *house = InsertDrawing(u"house.dxf"_s, "8000", "6000");
    Snap() = {};
    const QPoint corner = house->GetPositionRef().topLeft() + QPoint(50, 50);
    ASSERT_TRUE(commands.execute(Cmd::DimensionPolygon));
    for (const QPoint by : {QPoint(0, 0), {455, 0}, {455, 273}, {0, 0}})
        MoveAndClick(corner + by);
    const auto *figure = dynamic_cast<const CDrawRect *>(view.GetSingleSelection());
    ASSERT_TRUE(figure && figure->GetKind() == ObjectKind::MeasurePolygon);
    const double before = figure->GetPathDiagram().GetPoint(1).x() - figure->GetPathDiagram().GetPoint(0).x();
    for (const double scale : {200., 70., 100.}) {
        Transaction change(view);
        house->SetScaleDenominator(scale);
        change.commit();
        EXPECT_NEAR(figure->GetMeasureInfo().sides[0].givenLength * scale, before * 10, 0.01) << "as it was drawn";
    }
}

// Two houses of different scale lie close together. At 1:60 the first is 1333 places wide and
// reaches over the second, which begins at 1200, and the line between sofa and wall must not
// change over to that one.
TEST_F(PlanTools, WhatIsMeasuredInAHouseStaysThereWhateverItsFurnitureAndItsNeighbourDo)
{
    CDrawObj *house = PutDrawing(u"house.dxf"_s, "8000", "4000", {200, 200}, 100);
    PutDrawing(u"neighbour.dxf"_s, "8000", "4000", {1200, 200}, 50);
    CDrawObj *sofa = PutDrawing(u"sofa.dxf"_s, "1800", "900", {300, 300}, 100);
    DrawWall(CHousingObj::Single, {{900, 220}, {900, 580}});
    const Rect place = sofa->GetPositionRef();
    const CMeasureLine *gap = Measure({{place.right, place.top}, {900, place.top}, {700, 250}});
    // Compares the reading with the bare distance times 10, which is the same as asking that the
    // line counts at 1:100, wherever its ends are by now.
    const auto expectTrue = [&] {
        EXPECT_NEAR(Reads(gap), QLineF(gap->GetPoints()[0].at, gap->GetPoints()[1].at).length() * 10, 1);
    };
    expectTrue();
    for (const double scale : {60., 100.}) { // over the neighbour, and back
        Transaction change(view);
        house->SetScaleDenominator(scale);
        change.commit();
    }
    EXPECT_NEAR(gap->GetPoints()[1].at.x(), 900, 1);
    expectTrue();
    {
        Transaction wider(view);
        sofa->SetScaleDenominator(sofa->GetScaleDenominator() * 0.8);
        wider.commit();
    }
    expectTrue();

    // This line is tied to no object and is known to belong to the house just by where it lies. It
    // is moved together with the house over the neighbour at 1:50 and must not start to count in
    // that scale.
    const CMeasureLine *free = Measure({{350, 500}, {600, 500}, {400, 550}}); // tied to nothing
    const double before = Reads(free);
    Transaction over(view);
    for (CDrawObj *object : Objects())
        if (object == house || object == free)
            object->Offset(1100, 100);
    over.commit();
    EXPECT_NEAR(Reads(free), before, 1) << "with its house, over the neighbour";
}

// The sofa is a drawing with a scale, so it could be taken for the plan on which the room was
// drawn. The size of the room must stay when the sofa is rescaled, in a corner of it as well as in
// the middle.
TEST_F(PlanTools, ARoomDoesNotBelongToTheSofaInIt)
{
    CHousingObj *room = DrawWall(CHousingObj::AroundRoom, {{500, 500}, {1228, 1046}});
    const QRectF walls = room->GetMiddleLine().boundingRect();
    CDrawObj *sofa = InsertDrawing(u"sofa.dxf"_s, "1800", "900");
    for (const QPoint at : {QPoint(520, 520), QPoint(800, 700)}) {
        Transaction place(view);
        sofa->MoveTo(Rect(at, sofa->GetPositionRef().size()));
        place.commit();
        Transaction wider(view);
        sofa->SetScaleDenominator(sofa->GetScaleDenominator() * 0.8);
        wider.commit();
        EXPECT_EQ(room->GetMiddleLine().boundingRect(), walls);
    }
}

// Between houses of 1:100 and 1:50. Only walls and what has typed lengths know how long they are.
TEST_F(PlanTools, WhatIsMovedKeepsItsSizeAndIsMeasuredWhereItIs)
{
    PutDrawing(u"house.dxf"_s, "8000", "8000", {200, 200}, 100);
    CDrawObj *other = PutDrawing(u"other.dxf"_s, "5000", "5000", {1500, 200}, 50),
             *sofa = PutDrawing(u"sofa.dxf"_s, "1800", "1800", {300, 300}, 100);
    CDrawObj *cupboard = Draw(Cmd::Rectangle, {600, 600}, {720, 660});
    CDrawObj *arrow = Draw(Cmd::Line, {600, 700}, {720, 740});
    const CMeasureLine *width = Measure({{600, 600}, {720, 600}, {650, 550}});
    EXPECT_NEAR(Reads(width), 1200, 1);
    QList<QSize> sizes;
    for (const CDrawObj *object : {sofa, cupboard, arrow})
        sizes.append(object->GetPositionRef().size());
    for (const int by : {1300, -1300}) {
        // Each object is moved in a step of its own, so it arrives alone in the other house and
        // not together with walls that would tell how large it is.
        for (CDrawObj *object : {sofa, cupboard, arrow})
            Change([&] { object->Offset(by, 100); });
        for (int i = 0; const CDrawObj *object : {sofa, cupboard, arrow})
            EXPECT_EQ(object->GetPositionRef().size(), sizes[i++]) << by;
        EXPECT_NEAR(width->GetPoints()[0].at.x(), cupboard->GetPositionRef().left, 1);
        EXPECT_NEAR(Reads(width), by > 0 ? 600 : 1200, 1);
    }

    Change([&] { cupboard->Offset(1300, 0); }); // it belongs to the other house now
    Change([&] { sofa->Offset(1300, 0); });
    const CHousingObj *wall = DrawWall(CHousingObj::Single, {{2400, 250}, {2400, 1100}});
    const Rect place = sofa->GetPositionRef();
    const CMeasureLine *gap = Measure({{place.right, place.top}, {2400, place.top}, {2000, 250}});
    // The line counts in the scale of the room, where a place is 5 mm. The sofa kept its size on
    // the page and is therefore out of scale there, but that must not decide.
    EXPECT_NEAR(Reads(gap), (2400 - place.right) * 5, 1) << "the sofa is out of scale, the room is not";
    // The house goes from 1:50 to 1:100 and halves. The cupboard goes from 120 to 60 places and
    // still reads 600 mm, and the wall from 850 to 425, which shows that they belong to this house
    // now.
    Change([&] { other->SetScaleDenominator(100); });
    EXPECT_NEAR(cupboard->GetPositionRef().width(), 60, 1);
    EXPECT_NEAR(Reads(width), 600, 5);
    EXPECT_NEAR(wall->GetMiddleLine().length(), 425, 1);
}

// Lines that were drawn without any plan below keep their numbers when a drawing of 1:50 is laid
// over them, moved off and deleted, and when one of 1:200 is put behind them.
TEST_F(PlanTools, NumbersStayWhateverComesOverWhatTheyMeasure)
{
    DrawWall(CHousingObj::AroundRoom, {{900, 600}, {1700, 1200}});
    CDrawObj *table = Draw(Cmd::Rectangle, {1200, 900}, {1380, 960});
    const CMeasureLine *wide = Measure({{1200, 900}, {1380, 900}, {1300, 850}}),
                       *room = Measure({{900, 600}, {1700, 600}, {1300, 500}});
    const auto expectTrue = [&](const char *when) {
        EXPECT_NEAR(Reads(wide), 1800, 1) << when;
        EXPECT_NEAR(Reads(room), 8000, 1) << when;
        EXPECT_EQ(table->GetPositionRef().width(), 180) << when;
    };
    expectTrue("as drawn");
    CDrawObj *other = PutDrawing(u"other.dxf"_s, "6000", "6000", {1000, 650}, 50);
    expectTrue("another house lies over it");
    Change([&] { other->Offset(900, 0); });
    expectTrue("and beside it");
    Change([&] { other->Delete(); });
    expectTrue("and is gone");
    CDrawObj *site = PutDrawing(u"site.dxf"_s, "60000", "40000", {100, 100}, 200);
    site->SendToBack();
    expectTrue("on a site");
    // The site has gone to the back and is now the first object, so the room, which was drawn
    // first, is the second.
    view.Select({Objects()[1], table, const_cast<CMeasureLine *>(wide), const_cast<CMeasureLine *>(room)});
    ASSERT_TRUE(commands.execute(group));
    Change([&] { view.GetSingleSelection()->Offset(50, 50); });
    expectTrue("as a whole");
    ASSERT_TRUE(commands.execute(Cmd::Ungroup));
    expectTrue("opened again");
}

// The line was made along the upper edge of the sofa, and then the sofa is moved away within the
// house. When the house goes from 1:100 to 1:50, the line has to grow from 180 to 360 places and
// go on reading 1800 mm.
TEST_F(PlanTools, WhatASofaLeavesBehindBelongsToTheHouse)
{
    CDrawObj *house = PutDrawing(u"house.dxf"_s, "8000", "6000", {200, 200}, 100),
             *sofa = PutDrawing(u"sofa.dxf"_s, "1800", "900", {300, 300}, 100);
    const CMeasureLine *wide = Measure({{300, 300}, {480, 300}, {400, 250}});
    Change([&] { sofa->Offset(350, 200); });
    Change([&] { house->SetScaleDenominator(50); });
    EXPECT_NEAR(QLineF(wide->GetPoints()[0].at, wide->GetPoints()[1].at).length(), 360, 1);
    EXPECT_NEAR(Reads(wide), 1800, 1);
}

// Here the furniture is moved together with its room in one step. The room is 4000 mm wide and
// goes from 400 places at 1:100 to 200 at 1:200, and the sofa is halved with it. A sofa that is
// moved alone keeps its size on the page.
TEST_F(PlanTools, AFlatIsAsLongOnAnotherPlanAlsoWithFurnitureInIt)
{
    const CHousingObj *room = DrawWall(CHousingObj::AroundRoom, {{200, 200}, {600, 500}});
    CDrawObj *sofa = PutDrawing(u"sofa.dxf"_s, "1800", "900", {300, 300}, 100);
    PutDrawing(u"site.dxf"_s, "20000", "20000", {1000, 200}, 200);
    view.Select({const_cast<CHousingObj *>(room), sofa});
    Change([&] {
        for (CDrawObj *object : CDrawObjList(view.GetSelection()))
            object->Offset(1000, 200);
    });
    EXPECT_NEAR(room->GetMiddleLine().boundingRect().width(), 200, 1);
    EXPECT_NEAR(sofa->GetPositionRef().width(), 90, 1);
}

// A table, its dimension and a photo without a scale form one group. When the house goes to 1:200
// the table halves to 90 places, but the photo must stay 100 wide. Moved into the house of 1:50,
// the 90 places read 90 * 50 / 10 = 450 mm.
TEST_F(PlanTools, FurnitureIsMeasuredInItsHouseWhateverItIsGroupedWith)
{
    CDrawObj *house = PutDrawing(u"house.dxf"_s, "8000", "8000", {200, 200}, 100);
    PutDrawing(u"other.dxf"_s, "5000", "5000", {1500, 200}, 50);
    const CDrawObj *table = Draw(Cmd::Rectangle, {400, 400}, {580, 460});
    const CMeasureLine *wide = Measure({{400, 400}, {580, 400}, {450, 350}});
    auto *photo = Put<CDrawImage>(Rect(400, 500, 500, 600));
    view.Select({const_cast<CDrawObj *>(table), const_cast<CMeasureLine *>(wide), photo});
    ASSERT_TRUE(commands.execute(group));
    CDrawObj *together = view.GetSingleSelection();
    Change([&] { house->SetScaleDenominator(200); });
    EXPECT_NEAR(table->GetPositionRef().width(), 90, 1);
    EXPECT_EQ(photo->GetPositionRef().width(), 100);
    EXPECT_NEAR(Reads(wide), 1800, 1);
    Change([&] { together->Offset(1400, 100); });
    EXPECT_NEAR(table->GetPositionRef().width(), 90, 1);
    EXPECT_NEAR(Reads(wide), 450, 1) << "in a house of 1:50";
}

// The sofa is selected and also lies on the house that is selected. It must be halved once, from
// 180 to 90 places, not a second time as a follower; its distance from the left edge goes from 400
// to 200.
TEST_F(PlanTools, AllThatIsSelectedGetsAnotherScaleAsOne)
{
    CDrawObj *house = PutDrawing(u"house.dxf"_s, "8000", "8000", {200, 200}, 100),
             *sofa = PutDrawing(u"sofa.dxf"_s, "1800", "900", {600, 600}, 100);
    const CMeasureLine *wide = Measure({{600, 600}, {780, 600}, {650, 550}});
    view.Select({house, sofa});
    ASSERT_TRUE(commands.execute(Cmd::ScalePicture50));
    EXPECT_NEAR(sofa->GetPositionRef().width(), 90, 1);
    EXPECT_NEAR(sofa->GetPositionRef().left - house->GetPositionRef().left, 200, 1);
    EXPECT_NEAR(Reads(wide), 1800, 1);

    const QPointF end = wide->GetPoints()[0].at;
    Change([&] { sofa->Offset(1000, 100); }); // without what measured it
    // The sofa was moved away without the line that had measured it, and then gets another scale.
    // The line stays where it is and goes on reading 1800 mm.
    Change([&] { sofa->SetScaleDenominator(50); });
    EXPECT_EQ(wide->GetPoints()[0].at, end);
    EXPECT_NEAR(Reads(wide), 1800, 1);
}

// A house that has grown covers what stands beside it, also after everything was grouped, cut or copied.
TEST_F(PlanTools, WhatStandsBesideAPlanIsKnownHoweverBothAreTaken)
{
    for (const QList<int> &steps : {QList{group, int(Cmd::Ungroup)}, {int(Cmd::Cut), int(Cmd::Paste)}}) {
        view.ClearSelection();
        view.GetDocument()->SetObjects({});
        CDrawObj *house = InsertDrawing(u"house.dxf"_s, "8000", "6000");
        {
            Transaction change(view);
            house->MoveTo(Rect({200, 200}, house->GetPositionRef().size()));
            change.commit();
        }
        const QSize size = Draw(Cmd::Rectangle, {1200, 400}, {1400, 500})->GetPositionRef().size();
        for (const double scale : {50., 100.}) {
            Transaction change(view);
            // The objects are taken from the page by their order, because after cut and paste the
            // pointer to the house no longer names the one that lies there.
            Objects().first()->SetScaleDenominator(scale);
            change.commit();
            EXPECT_EQ(Objects().last()->GetPositionRef().size(), size) << steps[0];
            ASSERT_TRUE(commands.execute(selectAll));
            for (const int step : steps)
                ASSERT_TRUE(commands.execute(step));
        }
    }
}

// A door is begun below the house, over the site of 1:500, and ends in the house of 1:50. It takes
// the scale of the house, with and without a wall there. Drawn on the site alone it gets 1:500.
TEST_F(PlanTools, ADoorBelongsToTheHouseAlsoWhenItIsBegunOutside)
{
    PutPlan({200, 200, 2000, 1800}, 500); // the site
    PutPlan({700, 700, 1400, 1200}, 50);
    const auto scaleOfDoor = [&](QPoint from, QPoint to) {
        tools.SetCurrent(ToolId::Fitting);
        Drag(from, to);
        return view.GetSingleSelection()->GetScaleDenominator();
    };
    EXPECT_EQ(scaleOfDoor({900, 1250}, {1080, 1190}), 50);
    PutWall(CHousingObj::AroundRoom, {{700, 700}, {1400, 1200}})->SetScaleDenominator(50);
    EXPECT_EQ(scaleOfDoor({900, 1250}, {1080, 1190}), 50);
    EXPECT_NEAR(static_cast<CHousingObj *>(view.GetSingleSelection())->GetOpening().length(), 180, 1);
    EXPECT_EQ(scaleOfDoor({300, 300}, {480, 320}), 500);
}

TEST_F(PlanTools, WhatWasTracedStaysOnItsOwnDrawing)
{
    const QString path = folder.filePath(u"house.dxf"_s);
    ASSERT_TRUE(WriteFile(path, QByteArray("0\nSECTION\n2\nENTITIES\n0\nLINE\n8\n0\n10\n0\n20\n0\n11\n5000\n21\n4000\n"
                                           "0\nENDSEC\n0\nEOF\n")));
    struct House
    {
        CDrawObj *plan;
        const CHousingObj *room;
        const CMeasureLine *line;
        // Gives the corner of the room relative to its drawing, so the value stays the same when
        // the drawing is moved and grows with it when its scale changes.
        QPointF Corner() const
        {
            return room->GetMiddleLine().boundingRect().topLeft() - plan->GetPositionRef().topLeft();
        }
        double Measure() const
        {
            return QLineF(line->GetPoints()[0].at, line->GetPoints()[1].at).length() * line->GetScaleDenominator() / 10;
        }
    };
    std::vector<House> houses;
    for (const int x : {200, 730}) { // 3 mm apart
        InDialog([](QDialog &dialog) { dialog.accept(); });
        InsertFiles(view, {path}, {x, 500});
        CDrawObj *plan = view.GetSingleSelection();
        ASSERT_TRUE(plan);
        plan->MoveTo(plan->GetPositionRef().translated(QPoint(x, 500) - plan->GetPositionRef().topLeft()));
        const CHousingObj *room = DrawWall(CHousingObj::AroundRoom, {{x + 100, 600}, {x + 400, 800}});
        houses.push_back({plan, room, Measure({{x + 100, 600}, {x + 400, 600}, {x + 200, 520}})});
    }
    {
        Transaction change(view);
        // Both houses get 1:60 in one step. Each becomes 833 places wide, so the first now reaches
        // over the second, which begins at 730, and each room has to follow its own drawing.
        for (const House &house : houses)
            house.plan->SetScaleDenominator(60);
        change.commit();
    }
    for (const House &house : houses) {
        EXPECT_NEAR(house.plan->GetPositionRef().width(), 833, 1);
        // The room was 100 places inside its drawing at 1:100; at 1:60 that is 100 / 0.6, about
        // 167.
        EXPECT_LT(QLineF(house.Corner(), QPointF(100, 100) / 0.6).length(), 2);
        EXPECT_NEAR(house.Measure(), 3000, 1);
    }
    view.Select(houses[1].plan);
    // Now the second drawing is pulled larger by hand. Its own room follows, from 167 to more than
    // 175, and that of the first stays although both lie over each other.
    Drag(houses[1].plan->GetHandle(Handle::BottomRight),
         houses[1].plan->GetHandle(Handle::BottomRight) + QPoint(90, 70));
    EXPECT_LT(QLineF(houses[0].Corner(), QPointF(100, 100) / 0.6).length(), 2);
    EXPECT_GT(houses[1].Corner().x(), 175);
}

// The door is added after the flat was grouped, so it is no member of the group and has to follow
// its wall from outside. Three dimension lines in a row measure the wall up to the door, the door,
// and the rest.
TEST_F(PlanTools, ADoorOfAGroupedFlatGoesIntoEveryScaleWithItsWall)
{
    const CDrawObj *room = DrawWall(CHousingObj::AroundRoom, {{500, 500}, {900, 800}});
    Measure({{500, 500}, {500, 800}, {400, 600}});
    ASSERT_TRUE(commands.execute(selectAll));
    ASSERT_TRUE(commands.execute(group));
    CDrawObj *flat = view.GetSingleSelection();
    tools.SetCurrent(ToolId::Fitting); // added to what is finished
    MoveAndClick({700, 500});
    const auto *door = static_cast<const CHousingObj *>(view.GetSingleSelection());
    const QLineF before = door->GetOpening();
    // Three lines that follow each other, as most people measure.
    const CMeasureLine *left = Measure({{500, 500}, before.p1().toPoint(), {600, 400}}),
                       *width = Measure({before.p1().toPoint(), before.p2().toPoint(), {700, 400}}),
                       *right = Measure({before.p2().toPoint(), {900, 500}, {800, 400}});
    const auto reads = [](const CMeasureLine *line) {
        return QLineF(line->GetPoints()[0].at, line->GetPoints()[1].at).length() * line->GetScaleDenominator() / 10;
    };
    // The wall is 4000 mm long and the door 900 in its middle, which leaves 1550 on either side.
    // The three readings may each be a little off through whole places, but their sum has to be
    // right, as they share their ends.
    const auto expectTrue = [&](double toDoor) {
        EXPECT_NEAR(door->GetOpening().length() * door->GetScaleDenominator() / 10, 900, 12);
        EXPECT_NEAR(reads(left), toDoor, 12);
        EXPECT_NEAR(reads(width), 900, 12);
        EXPECT_NEAR(reads(left) + reads(width) + reads(right), 4000, 1);
    };
    expectTrue(1550);
    view.Select(flat);
    const int top = flat->GetPositionRef().top + flat->GetPositionRef().height() / 2;
    // The handle in the middle of the right side is pulled, but the flat keeps its proportions, so
    // it grows in height as well, evenly to the top and to the bottom.
    Drag(flat->GetHandle(Handle::Right), flat->GetHandle(Handle::Right) + QPoint(300, 0));
    EXPECT_NEAR(flat->GetPositionRef().top + flat->GetPositionRef().height() / 2, top, 1) << "it grows to both sides";
    expectTrue(1550);
    {
        Transaction change(view);
        flat->SetScaleDenominator(100 * 50 / *flat->GetPlanScale());
        change.commit();
    }
    EXPECT_EQ(room->GetPositionRef().size(), QSize(800, 600));
    expectTrue(1550);
    view.Select(const_cast<CHousingObj *>(door));
    PROPINFO aside;
    aside.left = door->GetPositionRef().left + 100;
    EditSession(view).Commit(aside);
    // At 1:50 the door was moved by 100 places, which are 500 mm: 1550 + 500 = 2050. The sum of
    // the three lines is still 4000.
    expectTrue(2050);
}

TEST_F(PlanTools, RoomsAreMeasuredFromWallToWallWithTheGridOn)
{
    Snap() = {};
    auto *room = DrawWall(CHousingObj::AroundRoom, {{500, 500}, {900, 800}});
    // Drawing with the grid on has moved the corners onto it. They are set by hand to places off
    // the grid, so the clicks below have to catch on the walls and cannot be right by the grid
    // alone.
    room->SetWallPoints({{500, 500}, {900, 800}});
    view.ClearSelection();
    // The clicks are on two opposite walls but 12 places apart in height. The line has to run
    // level between the middle lines of the walls and read 4000, not follow the slant.
    const CMeasureLine *width = Measure({{503, 640}, {897, 652}, {700, 700}}),
                       *height = Measure({{700, 497}, {711, 804}, {800, 650}});
    EXPECT_NEAR(Reads(width), 4000, 0.01);
    EXPECT_NEAR(Reads(height), 3000, 0.01);
    Transaction change(view);
    room->SetWallPoints({{500, 500}, {1082, 800}});
    room->SetDocModified();
    change.commit();
    // The right wall has gone from 900 to 1082, which makes 582 places or 5820 mm. Points
    // somewhere along a wall are tied to it as well as those at its corners.
    EXPECT_NEAR(Reads(width), 5820, 0.01) << "they belong to its walls";
    EXPECT_NEAR(Reads(height), 3000, 0.01);

    auto *cupboard = Put<CDrawRect>(Rect(773, 513, 873, 607));
    // From the wall at 500 to the cupboard's corner at 773 are 273 places. The end on the wall
    // goes to the height of that corner, and it must not matter which of the two was clicked
    // first.
    EXPECT_NEAR(Reads(Measure({{502, 611}, {771, 609}, {600, 700}})), 2730, 0.01) << "level with its corner";
    EXPECT_NEAR(Reads(Measure({{771, 609}, {502, 611}, {600, 700}})), 2730, 0.01);
    cupboard->Delete();

    CDrawDoc *master = board.AddPage(u"台紙"_s);
    board.MakeMasterPage(master);
    auto *behind = static_cast<CHousingObj *>(master->Add(std::make_unique<CHousingObj>(Rect(), master)));
    behind->SetWallThickness(150);
    behind->SetWallPoints({{1500, 500}, {1955, 773}});
    // The settings are taken as a copy, changed and given back; altering the copy alone would not
    // put the master page behind this page.
    PageSettings settings = view.GetDocument()->Settings();
    settings.masterPage = master->GetId();
    view.GetDocument()->SetSettings(settings);
    EXPECT_NEAR(Reads(Measure({{1503, 503}, {1951, 498}, {1700, 400}})), 4550, 0.01) << "corner to corner";
    EXPECT_NEAR(Reads(Measure({{1503, 640}, {1951, 633}, {1700, 700}})), 4550, 0.01);
}

// The room reaches from 500 to 1500, so its axis is x = 1000 and an edge at x goes to 2000 - x.
// The sofa and the table form a group within it; mirroring that has to exchange left and right
// edges in the first round and again when the whole house is one group.
TEST_F(PlanTools, AHouseIsMirroredWithAllThatIsInIt)
{
    DrawWall(CHousingObj::AroundRoom, {{500, 500}, {1500, 1100}});
    const CDrawObj *sofa = PutDrawing(u"sofa.dxf"_s, "1800", "900", {1300, 600}, 100),
                   *table = PutDrawing(u"table.dxf"_s, "1000", "1000", {1300, 800}, 100);
    view.Select({const_cast<CDrawObj *>(sofa), const_cast<CDrawObj *>(table)});
    ASSERT_TRUE(commands.execute(group));
    for (const bool isWhole : {false, true}) {
        ASSERT_TRUE(commands.execute(selectAll));
        if (isWhole) {
            ASSERT_TRUE(commands.execute(group));
        }
        // Read anew in each round, because the first one has already put the sofa on the other
        // side.
        const int left = sofa->GetPositionRef().left, right = sofa->GetPositionRef().right;
        ASSERT_TRUE(commands.execute(Cmd::FlipHorizontal)) << isWhole;
        EXPECT_NEAR(sofa->GetPositionRef().left, 2000 - right, 2) << isWhole;
        EXPECT_NEAR(sofa->GetPositionRef().right, 2000 - left, 2) << isWhole;
    }
}

// Moved by 330, the room reaches to 1230 and overlaps the drawing of 1:50 by 30 places. That is a
// neighbour and not its plan: the room keeps counting at 1:100 and does not change when the
// drawing does.
TEST_F(PlanTools, AHouseThatTouchesADrawingOfAnotherScaleRemainsItsOwn)
{
    const CHousingObj *room = DrawWall(CHousingObj::AroundRoom, {{200, 200}, {900, 750}});
    const CDrawObj *bed = Draw(Cmd::Rectangle, {300, 300}, {459, 500});
    const CMeasureLine *wide = Measure({{300, 300}, {459, 300}, {400, 250}});
    CDrawObj *drawing = PutDrawing(u"house.dxf"_s, "8000", "6000", {1200, 200}, 50);
    Change([&] {
        for (CDrawObj *object : Objects()) {
            if (object != drawing)
                object->Offset(330, 50);
        }
    });
    EXPECT_NEAR(Reads(wide), 1590, 5);
    Change([&] { drawing->SetScaleDenominator(drawing->GetScaleDenominator() * 2); });
    EXPECT_NEAR(room->GetMiddleLine().boundingRect().width(), 700, 1);
    EXPECT_EQ(bed->GetPositionRef().width(), 159);

    const CMeasureLine *side = Measure({{1200, 200}, {1600, 200}, {1300, 150}});
    const double before = Reads(side);
    Change([&] { PutPlan({1000, 100, 2500, 1500}, 500)->SendToBack(); });
    Change([&] { drawing->Delete(); });
    // What the line measured is deleted while a plan of 1:500 lies behind it. It has to keep the
    // scale in which it was counting; in that of the plan its reading would be five times as
    // large.
    EXPECT_NEAR(Reads(side), before, 1) << "what it measured is gone";
}

// Lines from furniture and from a pillar to the walls are mirrored with everything else. An end on
// a wall was set level with a corner, and it has to find the same spot on the mirrored wall, so
// the readings stay the same through three commands.
TEST_F(PlanTools, DimensionsOfFurnitureAreMirroredWithTheHouse)
{
    DrawWall(CHousingObj::AroundRoom, {{500, 500}, {1500, 1100}});
    Draw(Cmd::Rectangle, {900, 700}, {1100, 800});
    tools.SetCurrent(ToolId::Pillar);
    Drag({600, 900}, {700, 1000});
    const CMeasureLine *post = Measure({{700, 900}, {1500, 900}, {1300, 850}});
    const double fromPost = Reads(post);
    const CMeasureLine *gap = Measure({{1100, 700}, {1500, 700}, {1300, 650}}),
                       *down = Measure({{1100, 800}, {1100, 1100}, {1150, 900}});
    for (const int command : {Cmd::FlipHorizontal, Cmd::FlipVertical, Cmd::FlipHorizontal}) {
        ASSERT_TRUE(commands.execute(selectAll));
        ASSERT_TRUE(commands.execute(command));
        EXPECT_NEAR(Reads(gap), 4000, 1) << command;
        EXPECT_NEAR(Reads(post), fromPost, 1) << command;
        EXPECT_NEAR(Reads(down), 3000, 1) << command;
    }
}

// From the lower corner of the box at y = 728 to the wall at 1092 are 364 places. The second click
// is 2 beside the upright; were that end to catch on the grid next to it, the line would slant and
// read more than 3640.
TEST_F(PlanTools, AFreeCornerIsMeasuredStraightToTheWallWithTheGridOn)
{
    Snap() = {};
    auto *room = DrawWall(CHousingObj::AroundRoom, {{455, 455}, {1365, 1092}});
    room->SetWallPoints({{455, 455}, {1365, 1092}});
    const CDrawObj *box = Put<CDrawRect>(Rect(1040, 700, 1140, 728));
    EXPECT_NEAR(Reads(Measure({{1040, 728}, {1042, 1090}, {1100, 900}})), 3640, 0.1) << box->GetId();
}

// The outline is one continuous wall whose last point is again the first. Two corners are pulled
// one after the other, so the right wall stands askew in between and is upright again at the end,
// where its door has to be at the old height.
TEST_F(PlanTools, ARoomIsMadeWiderByItsCornersOneAfterTheOther)
{
    Snap() = {};
    CHousingObj *room = PutWall(CHousingObj::Continuous,
                                {{500, 500}, {1200, 500}, {1200, 1000}, {500, 1000}, {500, 500}});
    const CHousingObj *door = PutOpening({1150, 650, 1250, 740});
    const double place = door->GetOpening().center().y();
    for (const int corner : {2, 1}) {
        view.Select(room);
        const QPoint grip = room->GetWallPoints()[corner].toPoint();
        // The hand slips by one place downwards. The corner must stay level with its neighbour all
        // the same, to within 0.01.
        Drag(grip, grip + QPoint(182, 1));
        EXPECT_NEAR(room->GetWallPoints()[corner].y(), grip.y(), 0.01) << "level";
    }
    EXPECT_NEAR(room->GetWallPoints()[1].x(), room->GetWallPoints()[2].x(), 0.01);
    EXPECT_NEAR(door->GetOpening().center().y(), place, 0.5);
}

// Level dimensions remain level, however far what they measure is moved sideways, and hold it all the same.
TEST_F(PlanTools, ADimensionHoldsWhatItMeasuresThroughManySmallMoves)
{
    Draw(Cmd::Rectangle, {500, 500}, {700, 700});
    CDrawObj *second = Draw(Cmd::Rectangle, {1000, 500}, {1200, 700});
    // Two lines measure the same gap. The second finds at its points both the rectangles and the
    // ends of the first line, and has to tie itself to the rectangles.
    const CMeasureLine *gap = Measure({{700, 500}, {1000, 500}, {850, 400}}),
                       *again = Measure({{700, 500}, {1000, 500}, {850, 350}});
    ASSERT_NEAR(Reads(gap), 3000, 1);
    EXPECT_EQ(again->GetPoints()[1].objectId, second->GetId()) << "not the end of the other dimension";
    for (const QPoint by : {QPoint(0, 40), {50, 0}, {50, 0}, {0, -30}, {10, 0}}) {
        Change([&] { second->Offset(by.x(), by.y()); });
        // The first rectangle moves sideways by the numbers that the second moves down, so the gap
        // changes from both ends in separate steps.
        Change([&] { Objects().first()->Offset(by.y(), 0); });
    }
    Change([&] { // as when they are aligned with a third one
        second->Offset(0, 80);
        Objects().first()->Offset(0, 35);
    });
    EXPECT_EQ(gap->GetPoints()[0].at.y(), gap->GetPoints()[1].at.y());
    const QPoint grip = Objects().first()->GetPositionRef().center();
    Drag(grip, grip + QPoint(-40, 270));
    Change([&] { second->Offset(50, 0); });
    // However the two were shifted against each other in height, the line stays level and reads
    // just the distance between the facing sides, ten millimetres a place.
    EXPECT_NEAR(Reads(gap), (second->GetPositionRef().left - Objects().first()->GetPositionRef().right) * 10, 1);
    EXPECT_NEAR(Reads(again), Reads(gap), 1);
}

// The cupboard is moved down by 30 after it was measured, so the line at y = 700 is above it and
// is tied to its left edge from outside. Turned and turned back it must find the 364 places again.
TEST_F(PlanTools, ACupboardThatIsTurnedAndTurnedBackIsAsFarAwayAsBefore)
{
    PutWall(CHousingObj::Single, {{500, 300}, {500, 1200}});
    CDrawObj *cupboard = Draw(Cmd::Rectangle, {864, 700}, {1046, 791});
    const CMeasureLine *gap = Measure({{500, 700}, {864, 700}, {600, 650}});
    ASSERT_NEAR(Reads(gap), 3640, 1);
    Change([&] { cupboard->Offset(0, 30); });
    for (const int command : {Cmd::RotateLeft, Cmd::RotateRight, Cmd::RotateRight, Cmd::RotateLeft}) {
        view.Select(cupboard);
        ASSERT_TRUE(commands.execute(command));
        EXPECT_EQ(gap->GetPoints()[1].at.y(), 700) << "level";
        // The commands go there and back twice. The reading of 3640 mm is asked for whenever the
        // cupboard is not turned; while it is turned, its left edge lies elsewhere.
        EXPECT_NEAR(Reads(gap), cupboard->IsRotated() ? Reads(gap) : 3640, 1);
        CMultiDoc opened; // also from a file
        ASSERT_TRUE(board.OnSaveDocument(folder.filePath(u"a.dmt"_s)));
        ASSERT_TRUE(opened.OnOpenDocument(folder.filePath(u"a.dmt"_s)));
        const CDrawDoc *page = opened.GetPage(board.GetPageIndex(view.GetDocument()));
        // The points are compared with those in a file that was saved and opened again, also in
        // the turned states, so nothing that keeps the line in place may live in memory alone.
        EXPECT_EQ(static_cast<const CMeasureLine *>(page->FindObject(gap->GetId()))->GetPoints(), gap->GetPoints());
    }
}

// Both clicks are at y = 1800, one on a wall and one on a corner. The grid must not pull the end
// on the wall to another height, whichever of the two comes first: 1500 - 910 = 590 places.
TEST_F(PlanTools, AClickThatIsLevelAlreadyStaysLevelWithTheGridOn)
{
    Snap() = {};
    PutWall(CHousingObj::AroundRoom, {{910, 910}, {2366, 2002}});
    Put<CDrawRect>(Rect(1500, 1800, 1700, 1900));
    EXPECT_NEAR(Reads(Measure({{910, 1800}, {1500, 1800}, {1200, 1700}})), 5900, 0.1);
    EXPECT_NEAR(Reads(Measure({{1500, 1800}, {910, 1800}, {1200, 1700}})), 5900, 0.1);
}

// Its outline is the same.
TEST_F(PlanTools, AChainOfDimensionsStaysWhenARoomBelowItIsMirroredOrTurned)
{
    // The first room is a square of 400, so mirrored or turned by quarters it covers the same
    // ground. The chain above it has points at its corners, and these must stay rather than travel
    // with the corner to which they were tied.
    const CHousingObj *room = DrawWall(CHousingObj::AroundRoom, {{500, 500}, {900, 900}});
    DrawWall(CHousingObj::AroundRoom, {{900, 500}, {1200, 900}});
    // Four clicks make three points: the third click says where the chain lies, the fourth goes on
    // from (900,500) to (1200,500).
    const CMeasureLine *chain = Measure({{500, 500}, {900, 500}, {700, 400}, {1200, 500}});
    ASSERT_EQ(chain->GetPoints().size(), 3u);
    const std::vector<CMeasureLine::Point> before = chain->GetPoints();
    for (const int command : {Cmd::FlipHorizontal, Cmd::FlipVertical, Cmd::RotateRight, Cmd::RotateRight}) {
        view.Select(const_cast<CHousingObj *>(room));
        ASSERT_TRUE(commands.execute(command));
        for (size_t i = 0; i < before.size(); ++i)
            EXPECT_LT(QLineF(chain->GetPoints()[i].at, before[i].at).length(), 1) << command << " " << i;
    }
}

// The drags go off the wall by up to 20 places. The door stays in the wall and takes the part
// along it, and the line has to end at the post that is nearer to the start of the wall.
TEST_F(PlanTools, ADimensionStaysAtItsDoorWhenThatIsDraggedBySlantedWays)
{
    DrawWall(CHousingObj::Single, {{500, 800}, {1100, 800}});
    CHousingObj *door = DrawDoor({800, 800});
    const CMeasureLine *line = Measure({{500, 800}, door->GetOpening().p1().toPoint(), {600, 900}});
    for (const QPoint by : {QPoint(100, 20), {-182, 0}, {60, -9}}) {
        const QPoint grip = ToPlace(door->GetPositionRef().toRectF().center());
        Drag(grip, grip + by);
        const QLineF opening = door->GetOpening();
        EXPECT_NEAR(Reads(line), (std::min(opening.x1(), opening.x2()) - 500) * 10, 12) << by.x();
    }
}

// A house has one size, whatever lies on it and wherever its parts are taken.
TEST_F(PlanTools, FurnitureAndWallsKeepTheirRealSizeInEveryPlan)
{
    DrawWall(CHousingObj::AroundRoom, {{500, 500}, {900, 800}});
    Measure({{500, 500}, {500, 800}, {400, 600}});
    ASSERT_TRUE(commands.execute(selectAll));
    ASSERT_TRUE(commands.execute(group));
    CDrawObj *flat = view.GetSingleSelection();
    CDrawObj *cupboard = Draw(Cmd::Rectangle, {820, 520}, {880, 640});
    const CHousingObj *inner = DrawWall(CHousingObj::Single, {{700, 500}, {700, 800}});
    const CMeasureLine *gap = Measure({{700, 500}, {820, 520}, {750, 450}});
    const double before = Reads(gap);
    {
        Transaction change(view);
        flat->SetScaleDenominator(50);
        change.commit();
    }
    EXPECT_EQ(cupboard->GetPositionRef().size(), QSize(120, 240));
    EXPECT_NEAR(inner->GetMiddleLine().length(), 600, 0.01);
    EXPECT_NEAR(Reads(gap), before, 1);

    view.Select({flat, cupboard});
    const double right = flat->GetSnapRect().right - cupboard->GetPositionRef().right;
    ASSERT_TRUE(commands.execute(Cmd::FlipHorizontal));
    // The distance that the cupboard had from the right edge of the flat is the one it must have
    // from the left edge after both were mirrored together.
    EXPECT_NEAR(cupboard->GetPositionRef().left - flat->GetSnapRect().left, right, 1);

    CHousingObj *wall = PutWall(CHousingObj::Single, {{2000, 1500}, {2100, 1500}}); // 1:100, elsewhere
    Transaction change(view);
    wall->MoveTo(
        wall->GetPositionRef().translated(ToPlace(flat->GetPositionRef().toRectF().center()) - QPoint(2050, 1500)));
    change.commit();
    // The wall came with 100 places at 1:100, that is 1000 mm. On the flat of 1:50 it becomes 200
    // places long and takes that scale.
    EXPECT_NEAR(wall->GetMiddleLine().length(), 200, 0.01);
    EXPECT_NEAR(wall->GetScaleDenominator(), 50, 0.01);

    // With its door and its own length.
    wall = PutWall(CHousingObj::Single, {{2000, 1500}, {2200, 1500}});
    const CHousingObj *door = PutOpening({2060, 1460, 2150, 1550});
    auto *length = Put<CMeasureLine>();
    length->SetPoints({{{2000, 1500}, {}, 0, wall->GetId()}, {{2200, 1500}, {}, 0, wall->GetId()}});
    Transaction again(view);
    wall->MoveTo(
        wall->GetPositionRef().translated(ToPlace(flat->GetPositionRef().toRectF().center()) - QPoint(2100, 1400)));
    again.commit();
    EXPECT_NEAR(wall->GetMiddleLine().length(), 400, 0.01);
    // The dimension line is tied to both ends of the wall and goes along with it: 400 places at
    // 1:50 read the same 2000 mm as 200 at 1:100.
    EXPECT_NEAR(Reads(length), 2000, 0.01);
    EXPECT_NEAR(door->GetOpening().length() * door->GetScaleDenominator() / 10, 900, 12);

    // While it is measured from a wall that stays.
    wall = PutWall(CHousingObj::Single, {{2000, 1500}, {2200, 1500}});
    const CHousingObj *outer = PutWall(CHousingObj::Single, {{2000, 1900}, {2200, 1900}});
    length = Put<CMeasureLine>();
    // One end is tied to the wall that is moved, the other to a wall that stays. That must not
    // keep the first from taking the scale of the flat.
    length->SetPoints({{{2000, 1500}, {}, 0, wall->GetId()}, {{2000, 1900}, {}, 0, outer->GetId()}});
    Transaction apart(view);
    wall->MoveTo(
        wall->GetPositionRef().translated(ToPlace(flat->GetPositionRef().toRectF().center()) - QPoint(2100, 1500)));
    apart.commit();
    EXPECT_NEAR(wall->GetMiddleLine().length(), 400, 0.01);

    // Copied with a cupboard, from a page of its own.
    CDrawDoc *page = view.GetDocument(), *other = board.AddPage(u"1:100"_s);
    view.SetPage(other);
    // The 250. and 450. are written as doubles because the points are made in braces from a sum,
    // where a whole number would not be converted.
    PutWall(CHousingObj::Single,
            {{flat->GetPositionRef().left + 250., 700}, {flat->GetPositionRef().left + 450., 700}});
    Put<CDrawRect>(Rect(flat->GetPositionRef().left + 300, 720, flat->GetPositionRef().left + 390, 760));
    PutOpening({flat->GetPositionRef().left + 300, 660, flat->GetPositionRef().left + 390, 750});
    ASSERT_TRUE(commands.execute(selectAll));
    ASSERT_TRUE(commands.execute(Cmd::Copy));
    view.SetPage(page);
    ASSERT_TRUE(commands.execute(Cmd::Paste));
    ASSERT_EQ(view.GetSelection().size(), 3);
    // The page from which they were copied has no plan, so everything there is at 1:100. On the
    // flat of 1:50 the wall goes from 200 to 400 places and the cupboard and the window from 90 to
    // 180.
    for (const CDrawObj *copy : view.GetSelection())
        EXPECT_NEAR(copy->GetPositionRef().normalized().width(), copy->GetKind() == ObjectKind::Wall ? 400 : 180, 2)
            << copy->ClassName();
}

// Runs through 400 corners, widths and scales with uneven fractions, since cutting an opening out
// of a wall body depends on edges that nearly coincide. The window begins right at the corner of
// the room, where most edges meet.
TEST_F(PlanTools, DoorsInCornersOpenTheirWallAtEveryPlace)
{
    for (int i = 0; i < 400; ++i) {
        const QPointF corner(500 + i * 3.7137, 400 + i * 1.9371);
        const double width = 182 + i * 0.731;
        view.ClearSelection();
        view.GetDocument()->SetObjects({});
        CHousingObj *wall = PutWall(CHousingObj::AroundRoom, {corner, corner + QPointF(width * 3, 273)});
        wall->SetScaleDenominator(100 - i * 0.1537);
        const QPoint start = ToPlace(corner);
        const CHousingObj *door = PutOpening({start.x(), start.y() - 5, start.x() + int(width), start.y() + 5}, 4);
        const QPainterPath body = FloorPlan(*view.GetDocument()).GetBody(*wall);
        const QLineF opening = door->GetOpening();
        for (const double part : {0.05, 0.5, 0.95})
            ASSERT_FALSE(body.contains(opening.pointAt(part))) << i;
        // The other three corners must still be part of the body, which tells a proper cut from a
        // body that was lost. The 0.3 keeps the tested point off the middle line itself.
        for (const QPointF end : {QPointF(0, 273), QPointF(width * 3, 0), QPointF(width * 3, 273)})
            ASSERT_TRUE(body.contains(corner + end + QPointF(0.3, 0.3))) << i;
        ASSERT_TRUE(body.contains(corner + QPointF(0.3, 200))) << i;
    }
}

// Pulling the upper left corner lengthens both walls at the end that moves. A door that kept its
// share of the way would shift: the left one, 300 of 455 places down, would go from y = 1000 to
// about 938. It has to stay at 1000.
TEST_F(PlanTools, DoorsStayWhereTheirWallStaysWhenACornerOfTheRoomIsPulled)
{
    CHousingObj *room = DrawWall(CHousingObj::AroundRoom, {{700, 700}, {1246, 1155}});
    const CHousingObj *left = DrawDoor({700, 1000}), *top = DrawDoor({1000, 700});
    const QPointF besideLeft = left->GetOpening().center(), besideTop = top->GetOpening().center();
    view.Select(room);
    Drag(room->GetHandle(Handle::TopLeft), room->GetHandle(Handle::TopLeft) - QPoint(182, 182));
    EXPECT_NEAR(left->GetOpening().center().y(), besideLeft.y(), 1);
    EXPECT_NEAR(top->GetOpening().center().x(), besideTop.x(), 1);
}

// The door stands in the wall that both rooms share, and the second room is drawn later and lies
// above it. A click there has to choose the door.
TEST_F(PlanTools, ADoorIsChosenBeforeTheWallsThatLieOverIt)
{
    DrawWall(CHousingObj::AroundRoom, {{500, 500}, {900, 800}});
    CHousingObj *door = DrawDoor({900, 650});
    DrawWall(CHousingObj::AroundRoom, {{900, 500}, {1300, 800}});
    view.ClearSelection();
    Click({900, 650});
    EXPECT_EQ(view.GetSingleSelection(), door);
}

// The line outlives the wall it measured. A new wall drawn at the same place has to be taken up by
// it, so that moving the new one with an arrow key takes the end of the line along.
TEST_F(PlanTools, AWallThatIsDrawnAnewTakesTheDimensionsOfTheOldOne)
{
    const QList<QPoint> upright{{900, 500}, {900, 900}};
    DrawWall(CHousingObj::Single, upright);
    const CMeasureLine *line = Measure({{500, 500}, {900, 500}, {600, 400}});
    for (int i = 0; i < 2; ++i) { // the second one has the number of the first
        // At first the wall is the first object and the line the second. After the wall was
        // deleted and drawn again it comes after the line, so in the second round it is found at
        // 1.
        view.Select(Objects()[i == 0 ? 0 : 1]);
        ASSERT_TRUE(commands.execute(Cmd::Delete));
        ASSERT_EQ(Objects().size(), 1);
        CDrawObj *wall = DrawWall(CHousingObj::Single, upright);
        wall = view.GetSingleSelection();
        Key(Qt::Key_Right);
        EXPECT_GT(wall->GetPositionRef().left, 900);
        EXPECT_EQ(line->GetPoints()[1].at.x(), wall->GetPositionRef().left);
        ASSERT_TRUE(commands.execute(undo));
        line = static_cast<const CMeasureLine *>(Objects().first());
    }
}

// The door starts 300 along a wall of 800 and is dragged to and fro, between about 300 and 540
// from its start. Grid points are seldom on an oblique wall, so the drag must follow the wall;
// after each one the wall still counts one opening.
TEST_F(PlanTools, ADoorIsDraggedAlongAnObliqueWallAlsoWithTheGridOn)
{
    for (const double degrees : {30., -17., 74.}) {
        Snap() = {};
        view.ClearSelection();
        view.GetDocument()->SetObjects({});
        const QPointF from(800, 1000), along(std::cos(degrees * M_PI / 180), std::sin(degrees * M_PI / 180));
        const CHousingObj *wall = PutWall(CHousingObj::Single, {from, from + along * 800});
        const QPoint middle = (from + along * 300).toPoint();
        CHousingObj *door = PutOpening(Rect(middle - QPoint(45, 45), QSize(90, 90)));
        for (const int by : {140, 97, -161, 53, -90}) {
            const QPoint grip = ToPlace(door->GetPositionRef().toRectF().center());
            Drag(grip, grip + (along * by).toPoint());
            EXPECT_EQ(OpeningsOf(*wall).size(), 1) << degrees << ' ' << by;
        }
    }
}

// The drag runs from 637 to 819 with a hand that slips by three places. The width of 182 and the
// centre at 728 have to be kept although the grid is on.
TEST_F(PlanTools, ADoorIsDrawnAlongItsWallAlsoWithTheGridOn)
{
    Snap() = {};
    DrawWall(CHousingObj::Single, {{455, 910}, {1365, 910}});
    tools.SetCurrent(ToolId::Fitting);
    Drag({637, 912}, {819, 909});
    const auto *door = dynamic_cast<const CHousingObj *>(view.GetSingleSelection());
    ASSERT_TRUE(door);
    EXPECT_NEAR(door->GetOpening().length(), 182, 1);
    EXPECT_NEAR(door->GetOpening().center().x(), 728, 1);

    // Shifts the room through six distances from the grid, 5 to 90 places. In each a door is drawn
    // in the lower and one in the right wall, so both directions are tried where wall and grid do
    // not agree.
    for (int off = 5; off < 91; off += 17) { // walls lie where they were typed
        view.ClearSelection();
        view.GetDocument()->SetObjects({});
        const CHousingObj *room = PutWall(CHousingObj::AroundRoom,
                                          {{455. + off, 455. + off}, {855. + off, 755. + off}});
        for (const auto &[from, to] : {std::pair{QPoint(637, 757 + off), QPoint(738, 753 + off)},
                                       {QPoint(853 + off, 546), QPoint(857 + off, 648)}}) {
            tools.SetCurrent(ToolId::Fitting);
            Drag(from, to);
        }
        EXPECT_EQ(OpeningsOf(*room).size(), 2) << off;
    }
}

// Follows one end of a dimension line through its ties: it goes with the cupboard, is pulled off
// and comes free, is put back and holds again. A duplicate and a line that was moved aside must no
// longer follow.
TEST_F(PlanTools, ACupboardThatIsMovedIsMeasuredWhereItIs)
{
    auto *cupboard = Draw(Cmd::Rectangle, {1000, 500}, {1200, 600});
    const Rect place = cupboard->GetPositionRef();
    CMeasureLine *line = Measure({{500, place.top}, place.topLeft(), {800, 400}});
    ASSERT_EQ(line->GetPoints()[1].objectId, cupboard->GetId());
    const auto expectThere = [&] {
        EXPECT_EQ(line->GetPoints()[0].at, QPoint(500, place.top));
        EXPECT_EQ(line->GetPoints()[1].at, cupboard->GetPositionRef().topLeft());
    };
    view.Select(cupboard);
    Key(Qt::Key_Right);
    EXPECT_GT(cupboard->GetPositionRef().left, place.left);
    expectThere();
    view.Select(line);
    // Both targets are worked out before the first drag, so the second one is beside the corner
    // where the handle was at the start, not beside the place to which it was pulled.
    for (const QPoint to : {QPoint(2000, 700), line->GetHandle(2) + QPoint(4, 3)}) {
        Drag(line->GetHandle(2), to); // away, and back to the corner
        EXPECT_EQ(line->GetPoints()[1].objectId, to.x() == 2000 ? -1 : cupboard->GetId());
    }
    expectThere();
    ASSERT_TRUE(commands.execute(Cmd::Duplicate));
    const auto *copy = static_cast<const CMeasureLine *>(view.GetSingleSelection());
    const std::vector<CMeasureLine::Point> ofAnother = copy->GetPoints();
    view.Select(cupboard);
    PROPINFO wider;
    wider.left = 1300;
    wider.width = 400;
    EditSession(view).Commit(wider);
    expectThere();
    EXPECT_NE(copy, line);
    EXPECT_EQ(copy->GetPoints(), ofAnother) << "a copy is there to measure something else";

    // The whole line is moved down by 300, away from what it measured. From then on the cupboard
    // can move without it.
    PROPINFO aside;
    aside.top = line->GetPositionRef().top + 300;
    view.Select(const_cast<CMeasureLine *>(line));
    EditSession(view).Commit(aside);
    const std::vector<CMeasureLine::Point> elsewhere = line->GetPoints();
    view.Select(cupboard);
    Key(Qt::Key_Right);
    EXPECT_EQ(line->GetPoints(), elsewhere) << "so is one that was moved away";
}

// With the grid on, a group is moved, and its walls must be on grid points afterwards. Then the
// room is shifted off the grid, and an inner wall that is drawn by an unsteady hand must still
// reach exactly from wall to wall.
TEST_F(PlanTools, WallsMeetAlsoAfterAFlatWasMovedAndWithTheGridOn)
{
    Snap() = {};
    auto &tool = static_cast<CHousingTool &>(*tools.FindTool(ToolId::Wall));
    const auto draw = [&](CHousingObj::WallForm form, QPoint from, QPoint to) {
        tool.SetForm(form);
        tools.SetCurrent(ToolId::Wall);
        Drag(from, to);
        return static_cast<CHousingObj *>(view.GetSingleSelection());
    };
    const CHousingObj *room = draw(CHousingObj::AroundRoom, {500, 500}, {1320, 1046});
    tools.SetCurrent(ToolId::Fitting);
    MoveAndClick({800, 500});
    ASSERT_TRUE(commands.execute(selectAll));
    ASSERT_TRUE(commands.execute(group));
    const QPoint grip = room->GetPositionRef().topLeft() + QPoint(150, 0);
    Drag(grip, grip + QPoint(100, 140));
    EXPECT_GT(room->GetPositionRef().left, 500);
    const QRectF now = room->GetMiddleLine().boundingRect();
    // A point that is on the grid is given back unchanged by the snapping, so this asks whether
    // the corner of the walls lies on it.
    EXPECT_EQ(view.SnapPoint(now.topLeft().toPoint()), now.topLeft().toPoint()) << "its walls are on the grid";
    ASSERT_TRUE(commands.execute(Cmd::Ungroup));

    // From wall to wall, by a hand that is not exact, wherever these lie.
    const_cast<CHousingObj *>(room)->Offset(37, 23);
    const QRectF house = room->GetMiddleLine().boundingRect();
    const int x = int(house.center().x());
    // The clicks miss the upper wall by 4 and the lower one by 3 places and are 5 apart sideways.
    // The ends go onto the walls and the wall stands upright.
    CHousingObj *inner = draw(CHousingObj::Single, QPoint(x, int(house.top()) + 4),
                              QPoint(x + 5, int(house.bottom()) - 3));
    EXPECT_EQ(inner->GetWallPoints()[0].y(), house.top());
    EXPECT_EQ(inner->GetWallPoints()[1].y(), house.bottom());
    EXPECT_EQ(inner->GetWallPoints()[0].x(), inner->GetWallPoints()[1].x());
    Drag(inner->GetHandle(2), inner->GetHandle(2) - QPoint(0, 300));
    EXPECT_EQ(inner->GetWallPoints()[0].x(), inner->GetWallPoints()[1].x());
    Drag(inner->GetHandle(2), QPoint(x + 4, int(house.bottom()) + 4));
    EXPECT_EQ(inner->GetWallPoints()[1], QPointF(inner->GetWallPoints()[0].x(), house.bottom()));
    const QPoint middle = ToPlace(QLineF(inner->GetWallPoints()[0], inner->GetWallPoints()[1]).center());
    // Dragged aside by its body, 3 places too low. The ends stay on the upper and lower wall
    // instead of following that slip.
    Drag(middle + QPoint(0, 100), middle + QPoint(182, 103));
    EXPECT_GT(inner->GetWallPoints()[0].x(), x + 90);
    EXPECT_EQ(inner->GetWallPoints()[0].y(), house.top()) << "moved aside, it still reaches from wall to wall";
}

// A group is made smaller and the step undone, then a handle is clicked without pulling it.
// Neither may leave anything behind that would spoil the size typed next.
TEST_F(PlanTools, AnUndoneDragLeavesNoTraceInAGroup)
{
    static_cast<CHousingTool *>(tools.FindTool(ToolId::Wall))->SetForm(CHousingObj::AroundRoom);
    tools.SetCurrent(ToolId::Wall);
    Drag({500, 500}, {1410, 1046});
    tools.SetCurrent(ToolId::Fitting);
    MoveAndClick({800, 500});
    const quint16 room = Objects()[0]->GetId(),
                  name = view.GetDocument()
                             ->Add(std::make_unique<CDrawEdit>(Rect(600, 700, 700, 740), view.GetDocument()))
                             ->GetId();
    ASSERT_TRUE(commands.execute(selectAll));
    ASSERT_TRUE(commands.execute(group));
    const auto corner = [&] { return view.GetSingleSelection()->GetHandle(Handle::BottomRight); };
    Drag(corner(), corner() - QPoint(300, 200));
    // The text keeps its box of 100 by 40 while the walls around it shrink, as letters have a size
    // of their own.
    EXPECT_EQ(view.GetDocument()->FindObject(name)->GetPositionRef().size(), QSize(100, 40)) << "as its letters";
    ASSERT_TRUE(commands.execute(undo));
    ASSERT_TRUE(commands.execute(selectAll));
    Click(corner()); // and one that was none
    PROPINFO size;
    size.width = 1400;
    size.height = 900;
    EditSession(view).Commit(size);
    const auto &wall = static_cast<const CHousingObj &>(*view.GetDocument()->FindObject(room));
    EXPECT_GT(wall.GetPositionRef().width(), 1200);
    // The typed 1400 by 900 has other proportions than the room. The walls grow but keep their 910
    // to 546, so the flat is not distorted.
    EXPECT_NEAR(double(wall.GetPositionRef().width()) / wall.GetPositionRef().height(), 910. / 546, 0.01);
    EXPECT_EQ(OpeningsOf(wall).size(), 1);
}

// The objects are selected together but not grouped. Pulling the handle of the sofa is meant for
// the sofa alone, which goes from 200 to about 300 places; the room must not be stretched with it.
TEST_F(PlanTools, APlanStaysTogetherWhenAllOfItIsSelectedAndAHandleIsPulled)
{
    static_cast<CHousingTool *>(tools.FindTool(ToolId::Wall))->SetForm(CHousingObj::AroundRoom);
    tools.SetCurrent(ToolId::Wall);
    Drag({500, 500}, {1410, 1046});
    const CDrawObj *wall = view.GetSingleSelection();
    CDrawObj *sofa = Draw(Cmd::Rectangle, {700, 700}, {900, 800});
    const Rect before = wall->GetPositionRef();
    ASSERT_TRUE(commands.execute(selectAll));
    Drag(sofa->GetHandle(Handle::Right), sofa->GetHandle(Handle::Right) + QPoint(100, 0));
    EXPECT_GT(sofa->GetPositionRef().width(), 250);
    EXPECT_EQ(wall->GetPositionRef(), before);
}

// The dimension line is drawn after grouping and lies outside the group. When the group is pulled
// smaller, its ends have to stay at corners of the room and its scale must change with it, so that
// it still reads 9100 mm.
TEST_F(PlanTools, ADimensionBesideAGroupedFlatFollowsThatIntoAnotherSize)
{
    static_cast<CHousingTool *>(tools.FindTool(ToolId::Wall))->SetForm(CHousingObj::AroundRoom);
    tools.SetCurrent(ToolId::Wall);
    Drag({500, 500}, {1410, 1046});
    const auto *wall = static_cast<const CHousingObj *>(Objects().first());
    tools.SetCurrent(ToolId::Fitting);
    MoveAndClick({800, 500});
    ASSERT_TRUE(commands.execute(selectAll));
    ASSERT_TRUE(commands.execute(group));
    CDrawObj *flat = view.GetSingleSelection();
    tools.SetCurrent(ToolId::DimensionLine);
    for (const QPoint at : {QPoint(500, 500), QPoint(1410, 500), QPoint(900, 400)})
        MoveAndClick(at);
    Key(Qt::Key_Return);
    const auto *line = static_cast<const CMeasureLine *>(view.GetSingleSelection());
    view.Select(flat);
    Drag(flat->GetHandle(Handle::BottomRight), {1100, 900});
    const QLineF measured(line->GetPoints()[0].at, line->GetPoints()[1].at);
    EXPECT_LT(measured.length(), 800);
    EXPECT_TRUE(wall->GetCornerAt(measured.p1()) && wall->GetCornerAt(measured.p2()));
    EXPECT_NEAR(measured.length() * line->GetScaleDenominator() / 10, 9100, 0.01);
}

// The size that a fresh profile holds counts as not chosen and is adapted to the paper: 10 points
// on 297 by 210 mm, 14 on 420 by 297, which is larger by the root of two. A size that somebody
// set, such as 8, is taken as it is.
TEST_F(PlanTools, DimensionsAreLargerOnLargePaperUnlessTheirSizeWasChosen)
{
    struct Case
    {
        QSize paper;
        int chosen, size;
    };
    const int shipped = CProfileInfo().measureText.pointSize;
    for (const auto &[paper, chosen, size] :
         {Case{{297, 210}, shipped, 10}, Case{{420, 297}, shipped, 14}, Case{{420, 297}, 8, 8}}) {
        BACKINFO back = view.GetDocument()->GetBackInfo();
        back.paper = paper;
        view.GetDocument()->SetBackInfo(back);
        CProfileInfo defaults;
        defaults.measureText.pointSize = chosen;
        CMeasureLine line({}, view.GetDocument());
        line.InitDefaults(defaults);
        EXPECT_EQ(line.GetMeasureInfo().textStyle.pointSize, size);
        EXPECT_GT(line.GetMeasures().extension, size * 0.3514) << "room for them between the lines";
    }
}

// Works on a line that is not on the page and transforms its points directly. The typed length of
// 272 differs on purpose from the 273 places that are drawn, so it shows whether the number itself
// is carried along or measured anew.
TEST_F(PlanTools, ATurnedDimensionLineKeepsWhatItMeasured)
{
    CMeasureLine line({}, view.GetDocument());
    std::vector<CMeasureLine::Point> points(3);
    points[0].at = {100, 100};
    points[1].at = {646, 100};
    points[2].at = {373, 100};
    points[2].givenLength = 272;
    line.SetPoints(points);
    const auto length = [&](size_t point) {
        return QLineF(line.GetPoints()[0].at, line.GetPoints()[point].at).length();
    };
    line.TransformPoints(QTransform().rotate(33));
    EXPECT_NEAR(length(1), 546, 0.01);
    EXPECT_NEAR(line.GetPoints()[2].givenLength, 272, 0.01);
    line.TransformPoints(QTransform::fromScale(2, 2));
    EXPECT_NEAR(length(1), 1092, 0.01);
    EXPECT_NEAR(line.GetPoints()[2].givenLength, 544, 0.01);
    // Stretching in one direction has no single factor by which a typed length could be
    // multiplied. It is set to 0, which means that the length is taken from the drawing.
    line.TransformPoints(QTransform::fromScale(2, 1));
    EXPECT_EQ(line.GetPoints()[2].givenLength, 0) << "measured anew";
}

// A tenth of a millimetre on paper is 20 mm of a house at 1:200.
TEST_F(PlanTools, TypedLengthsAreMeasuredAsTheyWereTypedAtEveryScale)
{
    // Prints the page and reads the text back, so what is checked is the number on paper and not
    // the one in the object. The painter has to be ended before the file is opened, since that is
    // when the writer completes it.
    const auto written = [&](const CMultiDoc &shown) {
        QPdfWriter file(folder.filePath(u"page.pdf"_s));
        QPainter painter(&file);
        paintPage(painter, *shown.GetFirstShownPage(), {});
        painter.end();
        QPdfDocument pdf;
        pdf.load(folder.filePath(u"page.pdf"_s));
        return pdf.getAllText(0).text();
    };
    // A tiny plan far off in the corner, there just for its scale: what is drawn elsewhere on the
    // page takes 1:200 from it.
    PutPlan({0, 0, 10, 10}, 200);
    static_cast<CHousingTool &>(*tools.FindTool(ToolId::Wall)).SetForm(CHousingObj::Continuous);
    tools.SetCurrent(ToolId::Wall);
    MoveAndClick({500, 500});
    for (const auto &[towards, length] : {std::pair{QPoint(1500, 500), u"2730"_s}, {QPoint(636, 1500), u"3645"_s}}) {
        Move(towards, Qt::ShiftModifier);
        Type(length);
        Key(Qt::Key_Return);
    }
    // With nothing typed, Return finishes the wall. Its two sides of 2730 and 3645 mm add up to
    // the 6,375 that the info text must show.
    Key(Qt::Key_Return);
    CDrawObj *wall = view.GetSingleSelection();
    ASSERT_TRUE(wall);
    EXPECT_TRUE(wall->GetInfoText().contains(u"6,375"_s)) << wall->GetInfoText().toStdString();

    // At 1:200 the 2730 mm are 136.5 places and the click is at 137, which would read 2740. The
    // line has to take the typed length over from the side of the wall.
    Measure({{500, 500}, {637, 500}, {550, 400}});
    EXPECT_TRUE(written(board).contains(u"2,730"_s)) << written(board).toStdString();
    {
        Transaction change(view);
        wall->Offset(33, 17);
        change.commit();
    }
    EXPECT_TRUE(written(board).contains(u"2,730"_s)) << written(board).toStdString();
    view.Select(wall, true);
    ASSERT_TRUE(commands.execute(group));
    ASSERT_TRUE(commands.execute(Cmd::RotateLeft)) << "a flat with its dimensions can be turned";
    // The two sides, 136.5 and 182.25 places, have changed directions. The position shows them
    // rounded to whole places while the written lengths stay exact.
    EXPECT_EQ(wall->GetPositionRef().size(), QSize(182, 137));
    EXPECT_TRUE(written(board).contains(u"2,730"_s)) << written(board).toStdString();
    const QString path = folder.filePath(u"flat.dmt"_s);
    ASSERT_TRUE(board.OnSaveDocument(path));
    CMultiDoc again;
    ASSERT_TRUE(again.OnOpenDocument(path));
    EXPECT_TRUE(written(again).contains(u"2,730"_s)) << written(again).toStdString();
}

// A picture with a scale goes to 200 percent, and a flat that was drawn on it and then grouped has
// to go along with its measures unchanged. The rectangle beside the picture stays, and one drawn
// backwards is enlarged without being turned round.
TEST_F(PlanTools, WhatWasDrawnOnAPlanKeepsItsRoomAndItsMeasuresWhenThatGetsAnotherScale)
{
    const QString path = folder.filePath(u"plan.png"_s);
    QImage picture(1000, 500, QImage::Format_RGB32);
    picture.fill(Qt::white);
    // At 10,000 pixels a metre, ten pixels are a millimetre, so 1000 by 500 pixels are 100 by 50
    // mm on paper: the 1000 by 500 places that are expected below.
    ASSERT_TRUE(picture::save(picture, path, {.perMetre = 10'000}));
    auto *plan = Put<CDrawImage>();
    plan->SetScaleImage(true);
    ASSERT_TRUE(plan->PlacePictureFile(path, {500, 500}, true));
    ASSERT_EQ(plan->GetPositionRef(), Rect(500, 500, 1500, 1000));

    auto &tool = static_cast<CHousingTool &>(*tools.FindTool(ToolId::Wall));
    tool.SetForm(CHousingObj::AroundRoom);
    tools.SetCurrent(ToolId::Wall);
    Drag({500, 500}, {1100, 900});
    auto *wall = static_cast<CHousingObj *>(view.GetSingleSelection());
    CHousingObj *door = DrawDoor({800, 500});
    auto *name = Put<CDrawEdit>({600, 600, 700, 640});
    const CDrawObj *beside = Put<CDrawRect>({1600, 500, 1700, 600});
    const CDrawObj *backwards = Put<CDrawRect>({900, 700, 700, 800});
    CMeasureLine *length = Measure({{500, 900}, {1100, 900}, {800, 950}});
    ASSERT_TRUE(wall && door && length);
    for (CDrawObj *object : std::initializer_list<CDrawObj *>{wall, door, length, name})
        view.Select(object, true);
    ASSERT_TRUE(commands.execute(group));
    const QString measures = wall->GetInfoText();
    const QPointF spot = door->GetOpening().center();
    const double wide = door->GetOpening().length();

    view.ClearSelection();
    view.Select(plan, true);
    ASSERT_TRUE(commands.execute(Cmd::ScalePicture200));
    const Rect larger = plan->GetPositionRef();
    ASSERT_EQ(larger.size(), QSize(2000, 1000));
    // Tells where a point of the old plan lies on the larger one: its distance from the old corner
    // at (500,500) is doubled and counted from the new corner.
    const auto now = [&](QPointF at) { return (at - QPointF(500, 500)) * 2 + larger.topLeft(); };
    EXPECT_EQ(wall->GetInfoText(), measures);
    EXPECT_EQ(length->GetScaleDenominator(), 50);
    EXPECT_EQ(length->GetPoints()[1].at - length->GetPoints()[0].at, QPoint(1200, 0));
    EXPECT_LT(QLineF(door->GetOpening().center(), now(spot)).length(), 2);
    EXPECT_NEAR(door->GetOpening().length(), wide * 2, 2);
    // Letters keep their size, so the text is not enlarged, but its centre has to move to the spot
    // on the plan that it named.
    EXPECT_EQ(name->GetPositionRef().size(), QSize(100, 40));
    EXPECT_LT(QLineF(name->GetPositionRef().center(), now({650, 620})).length(), 2);
    EXPECT_EQ(beside->GetPositionRef(), Rect(1600, 500, 1700, 600));
    // Its left edge is greater than its right one, hence a width of -200. Doubled it has to remain
    // negative, or the rectangle would have been flipped.
    EXPECT_EQ(backwards->GetPositionRef().size(), QSize(-400, 200));
}

// Two boards can lie beside each other: what was begun in one is no matter of the other.
TEST_F(PlanTools, WhatWasBegunGoesOnInItsOwnWindow)
{
    NewBoard otherBoard;
    CDrawView other(otherBoard, tools);
    other.resize(800, 600);
    other.SetPage(otherBoard.GetPage(otherBoard.FindNormalPage(0)));
    other.show();
    for (const int id : std::initializer_list<int>{ToolId::DimensionLine, Cmd::DimensionPolygon, Cmd::Polygon}) {
        tools.SetCurrent(id);
        MoveAndClick({2000, 500});
        MoveAndClick({3000, 500});
        const QPointF at = other.DocToClient({500, 500});
        QMouseEvent move(QEvent::MouseMove, at, other.viewport()->mapToGlobal(at), Qt::NoButton, Qt::NoButton, {});
        // Mouse events go to the viewport and keys to the view itself, as Qt delivers them for a
        // scroll area.
        QCoreApplication::sendEvent(other.viewport(), &move);
        QKeyEvent confirm(QEvent::KeyPress, Qt::Key_Return, {});
        QCoreApplication::sendEvent(&other, &confirm);
        other.viewport()->grab();
        EXPECT_TRUE(tools.IsBusyIn(view)) << int(id);
        MoveAndClick({3000, 900});
        Key(Qt::Key_Return);
        EXPECT_TRUE(view.GetSingleSelection()) << int(id);
    }
    EXPECT_EQ(Objects().size(), 3);
    EXPECT_TRUE(other.GetDocument()->GetObjects().isEmpty());

    tools.SetCurrent(Cmd::Polygon);
    MoveAndClick({2000, 500});
    CommandRegistry otherCommands(EditorCommands());
    BindViewCommands(otherCommands, tools, [&other] { return &other; });
    // Cancelling is the exception: it may be given from the other window, whose commands use the
    // same tools, and still ends what was begun in the first.
    EXPECT_TRUE(otherCommands.execute(cancel));
    EXPECT_FALSE(view.GetUnderConstruction());
}

// Each click makes a copy of the selected line through that point, as long as the original. The
// third click is on the line itself and adds nothing, and the right click ends the tool.
TEST_F(PlanTools, LinesAreCopiedThroughClickedPoints)
{
    const CDrawObj *line = Draw(Cmd::Line, {500, 1000}, {900, 1000});
    const Rect place = line->GetPositionRef();
    ASSERT_TRUE(commands.execute(Cmd::ParallelLineByPoints));
    for (const QPoint at : {QPoint(600, 800), QPoint(100, 1300), QPoint(700, place.top)})
        Click(at);
    RightClick({700, 900});
    ASSERT_EQ(Objects().size(), 3); // none on the line itself
    EXPECT_NEAR(Objects()[1]->GetPositionRef().top, 800, 4);
    EXPECT_NEAR(Objects()[2]->GetPositionRef().top, 1300, 4);
    EXPECT_EQ(Objects()[2]->GetPositionRef().width(), place.width());
    // Both copies are gone after one undo, so the whole run of clicks is one step.
    EXPECT_TRUE(commands.execute(undo));
    EXPECT_EQ(Objects().size(), 1);
}

// The first dialog is rejected: then no object may be left on the page and nothing in the undo
// list. The second one is accepted, and a click without a drag gives a figure of 50 by 50 places.
TEST_F(PlanTools, RegisteredShapeAsksForItsFigure)
{
    InDialog([](QDialog &dialog) { dialog.reject(); });
    EXPECT_FALSE(Draw(Cmd::RegisteredShape, {500, 500}, {700, 600}));
    EXPECT_TRUE(Objects().isEmpty());
    EXPECT_FALSE(board.Undo().CanUndo());
    InDialog([](QDialog &dialog) { dialog.accept(); });
    commands.execute(Cmd::RegisteredShape);
    Click({500, 500});
    auto *shape = dynamic_cast<CDrawShape *>(view.GetSingleSelection());
    ASSERT_TRUE(shape);
    EXPECT_EQ(shape->GetPositionRef().size(), QSize(50, 50));

    // To a plain shape and back.
    shape->SetGlyph(*CreateShapeOutline(13));
    const QRectF bounds = shape->GetOutlineBounds();
    // The same command goes both ways, from a registered shape to a plain outline and back. It
    // replaces the object, so the new one is taken from the selection; its outline must be as wide
    // as before.
    EXPECT_TRUE(commands.execute(Cmd::ConvertToRegisteredShape));
    EXPECT_EQ(view.GetSingleSelection()->GetKind(), ObjectKind::FreeOutline);
    EXPECT_TRUE(commands.execute(Cmd::ConvertToRegisteredShape));
    ASSERT_TRUE(dynamic_cast<CDrawShape *>(view.GetSingleSelection()));
    EXPECT_NEAR(view.GetSingleSelection()->GetOutlineBounds().width(), bounds.width(), 1);
    EXPECT_EQ(Objects().size(), 1);
}

// Two overlapping red rectangles with blue lines are combined in four ways. Three spots tell the
// results apart: x = 600 is in the left one alone, 800 in both and 1000 in the right one alone.
TEST_F(PlanTools, CombinedGroupsShowOneFigure)
{
    Draw(Cmd::Rectangle, {500, 500}, {900, 900});
    Draw(Cmd::Rectangle, {700, 500}, {1100, 900});
    for (CDrawObj *object : Objects()) {
        object->SetFillColor(Qt::red);
        object->SetLineColor(Qt::blue);
    }
    Draw(Cmd::Line, {450, 1200}, {1150, 1400}); // a line has no area to add
    commands.execute(selectAll);
    ASSERT_TRUE(commands.execute(group));
    // 127 dots an inch are 5 a millimetre, so a pixel covers two places and x is halved. Row 350
    // is y = 700, halfway down both rectangles.
    const auto colourAt = [this](int x) {
        const QImage page = renderPage(*view.GetDocument(), 127)->convertToFormat(QImage::Format_RGB32);
        return page.pixelColor(x / 2, 350); // two units a pixel
    };
    struct Case
    {
        int command;
        bool left, middle, right;
    };
    for (const Case &c :
         {Case{Cmd::CombineUnion, true, true, true}, Case{Cmd::CombineIntersection, false, true, false},
          Case{Cmd::CombineDifference, true, false, false}, Case{Cmd::CombineExclusive, true, false, true}}) {
        ASSERT_TRUE(commands.execute(c.command));
        EXPECT_EQ(colourAt(600) == QColor(Qt::red), c.left) << c.command;
        EXPECT_EQ(colourAt(800) == QColor(Qt::red), c.middle) << c.command;
        EXPECT_EQ(colourAt(1000) == QColor(Qt::red), c.right) << c.command;
    }
    ASSERT_TRUE(commands.execute(Cmd::CombineIntersection));
    // The common part reaches from 700 to 900. Its frame is looked for just inside both edges and
    // need not be pure blue, as thin lines are softened.
    for (const int edge : {700, 898}) // framed all round, as its shapes were
        EXPECT_GT(colourAt(edge).blue(), 150) << edge;
    EXPECT_TRUE(commands.execute(Cmd::CombineNone));
    EXPECT_EQ(colourAt(700), QColor(Qt::blue)); // the members' own lines again
}

// The connector is drawn from near the right side of one rectangle to near the left side of the
// other and catches on both. After each change its ends must equal connection point 1 of the left
// and point 3 of the right one.
TEST_F(PlanTools, HookConnectorFollowsBothObjects)
{
    const quint16 left = Draw(Cmd::Rectangle, {500, 500}, {700, 700})->GetId(),
                  right = Draw(Cmd::Rectangle, {1200, 900}, {1400, 1100})->GetId();
    const auto *hook = dynamic_cast<const CConnectObj *>(Draw(Cmd::ElbowConnector, {695, 600}, {1205, 1000}));
    ASSERT_TRUE(hook);
    const auto joins = [&] {
        const CDrawDoc &page = *view.GetDocument();
        return hook->GetStart() == page.FindObject(left)->GetConnectionPoints()[1] &&
               hook->GetEnd() == page.FindObject(right)->GetConnectionPoints()[3];
    };
    EXPECT_TRUE(joins());
    Drag({600, 550}, {600, 1500});
    EXPECT_TRUE(joins());
    Drag({1300, 950}, {2000, 600});
    EXPECT_TRUE(joins());
    commands.execute(selectAll);
    // Everything is selected, so the connector is moved itself and also follows its two objects.
    // It must not be moved twice.
    Drag({1950, 600}, {2900, 600}); // farther than it is wide
    EXPECT_TRUE(joins());
    ASSERT_TRUE(commands.execute(group));
    // The turned group gives points that are not on whole places, so here a small difference is
    // allowed instead of asking for equal points.
    view.GetSingleSelection()->SetAngle(90);
    EXPECT_NEAR((hook->GetStart() - view.GetDocument()->FindObject(left)->GetConnectionPoints()[1]).manhattanLength(),
                0, 3);
}

// Each kind of snapping is tried alone: before its command the point comes back as it was given,
// after it the point goes to the object, and the same command switches it off again for the next
// round.
TEST_F(PlanTools, PointsCatchOnPointsOfObjects)
{
    Draw(Cmd::Rectangle, {500, 500}, {900, 900});
    const Rect box = view.GetSingleSelection()->GetPositionRef();
    view.ClearSelection();
    const QPoint centre = box.center(), middle(centre.x(), box.top), corner = box.topLeft();
    for (const auto &[command, at] :
         {std::pair{Cmd::SnapToCentres, centre}, {Cmd::SnapToMiddles, middle}, {Cmd::SnapToEnds, corner}}) {
        EXPECT_EQ(view.SnapPoint(at + QPoint(8, 5)), at + QPoint(8, 5));
        ASSERT_TRUE(commands.execute(command));
        EXPECT_LE((view.SnapPoint(at + QPoint(8, 5)) - at).manhattanLength(), 1) << command;
        ASSERT_TRUE(commands.execute(command));
    }
    Draw(Cmd::Line, {300, 600}, {700, 600});
    view.ClearSelection();
    ASSERT_TRUE(commands.execute(Cmd::SnapToCrossings));
    // The line at y = 600 crosses the left edge of the rectangle. The height is read from the line
    // as it was drawn, in case its ends were moved a little.
    const QPoint cross(box.left, Objects()[1]->GetPositionRef().top);
    EXPECT_LE((view.SnapPoint(cross + QPoint(5, 5)) - cross).manhattanLength(), 1);
}
