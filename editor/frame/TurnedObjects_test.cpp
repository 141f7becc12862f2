/*
 * Checks that turned objects stay in place while something else about them changes: their size, a
 * pulled side, repeated quarter turns, an exchanged file or growing content. The fixture joins a
 * property bar to the view of WallTest, so that sizes can be changed and positions read as a user
 * would. Each test notes sides, places or corners first, makes the change, and compares. Many
 * measures are fractions on purpose, since rounding would not show with whole numbers.
 */
#include "common/NumEdit.h"
#include "dxfmeta/DxfFixture.h"
#include "editor/drawobj/DrawRect.h"
#include "editor/drawobj/HousingObj.h"
#include "editor/drawobj/MeasureLine.h"
#include "editor/frame/PropertyBar.h"
#include "editor/image/DrawImage.h"
#include "editor/plan/WallFixture.h"
#include "editor/text/DrawEdit.h"
#include "editor/text/DrawGrid.h"
#include "editor/view/EditSession.h"
#include "editor/view/InsertObjects.h"
#include "platform/WriteFile.h"

#include <QApplication>
#include <QDialog>
#include <QTemporaryDir>
#include <QTimer>

using namespace Qt::StringLiterals;

namespace {

struct TurnedObjects : WallTest
{
    TurnedObjects() : bar(commands) { bar.SetView(&view); }

    // The opening is 80 by 80 with its middle at the given point.
    CHousingObj *PutDoor(QPoint at) { return PutOpening(Rect(at - QPoint(40, 40), QSize(80, 80))); }
    double Shown(const QString &tip)
    {
        for (const CNumEdit *edit : bar.findChildren<CNumEdit *>())
            if (edit->toolTip() == tip)
                return edit->GetValue();
        // No box has this tip. The tests compare two readings, so a wrong tip would give -1 both
        // times and pass unseen.
        return -1;
    }
    void Type(const QString &tip, double value)
    {
        // Only the signal is sent, and the number in the box is not set first. What the bar does
        // on a commit is thereby run directly.
        for (CNumEdit *edit : bar.findChildren<CNumEdit *>())
            if (edit->toolTip() == tip)
                emit edit->valueCommitted(value);
    }

    CPropertyBar bar;
};

// Those that lie where they were.
int Staying(const QList<QLineF> &before, const QList<QLineF> &now)
{
    // Both ends must agree in the same order, so a side that lies in its old place but runs the
    // other way does not count.
    return int(std::ranges::count_if(now, [&](const QLineF &side) {
        return std::ranges::any_of(before, [&](const QLineF &was) {
            return QLineF(was.p1(), side.p1()).length() < 0.01 && QLineF(was.p2(), side.p2()).length() < 0.01;
        });
    }));
}

} // namespace

TEST_F(TurnedObjects, StayAtTheirNeighboursWhenTheyGetAnotherSize)
{
    // The pointer to a member lets one function fill either the width or the height. The sheet
    // takes 700 where the bar takes 70, as the bar shows a tenth of the board's units.
    const auto sheet = [this](std::optional<int> PROPINFO::*field) {
        return [this, field] {
            PROPINFO info;
            info.*field = 700;
            EditSession(view).Commit(info);
        };
    };
    const auto command = [this](int number) {
        return [this, number] {
            // The cast relies on the room being the only selected object at this moment. The
            // square added to the selection is 700 by 700, so it serves for equal widths and equal
            // heights alike. Afterwards the room is selected alone again, for the bar to show its
            // position.
            CHousingObj *room = static_cast<CHousingObj *>(view.GetSingleSelection());
            view.Select(Put<CDrawRect>({3000, 100, 3700, 800}), true);
            commands.execute(number);
            view.Select(room);
        };
    };
    const std::pair<const char *, std::function<void()>> ways[] = {
        {"width on the bar", [this] { Type(u"幅"_s, 70); }}, {"height on the bar", [this] { Type(u"高さ"_s, 70); }},
        {"width in the sheet", sheet(&PROPINFO::width)},     {"height in the sheet", sheet(&PROPINFO::height)},
        {"equal widths", command(Cmd::SameWidth)},           {"equal heights", command(Cmd::SameHeight)},
    };
    for (const double angle : {0., 90., 180., 270., 30., 300.})
        for (const auto &[name, change] : ways) {
            SCOPED_TRACE(std::to_string(angle) + ' ' + name);
            view.ClearSelection();
            // Each round starts from an empty page, so that the squares and rooms of earlier
            // rounds cannot be snapped to or counted.
            view.GetDocument()->SetObjects({});
            // The room measures 500.4 by 300.3. A side rounded to 300 on the way would miss the
            // limit of 0.01 below.
            CHousingObj *room = PutWall(CHousingObj::AroundRoom, {{1000, 1000}, {1500.4, 1300.3}});
            room->SetAngle(angle);
            view.Select(room);
            const QList<QLineF> before = room->GetSides();
            const double x = Shown(u"X位置"_s), y = Shown(u"Y位置"_s);
            change();
            const QList<QLineF> now = room->GetSides();
            const double wide = now[0].length(), high = now[1].length();
            // Which side a command changes may depend on the angle, so both outcomes pass: 700 by
            // 300.3 or 500.4 by 700. In either case the other side must keep its fraction.
            EXPECT_TRUE(std::abs(wide - 700) < 0.01 ? std::abs(high - 300.3) < 0.01
                                                    : std::abs(wide - 500.4) < 0.01 && std::abs(high - 700) < 0.01)
                << wide << " x " << high;
            // When one measure of a rectangle grows from a fixed side, that side stays, the
            // opposite one moves and the two between get longer. Growing from the middle would
            // leave none in place.
            EXPECT_EQ(Staying(before, now), 1);
            // The shown position is compared only at quarter turns; at 30 and 300 degrees the
            // sides alone are checked.
            if (std::fmod(angle, 90) == 0) {
                EXPECT_EQ(Shown(u"X位置"_s), x);
                EXPECT_EQ(Shown(u"Y位置"_s), y);
            }
        }
}

TEST_F(TurnedObjects, KeepTheirOtherMeasuresWhenASideIsPulled)
{
    for (const double angle : {0., 90., 30.})
        for (const int handle : {Handle::Right, Handle::Left, Handle::Top, Handle::Bottom}) {
            SCOPED_TRACE(std::to_string(angle) + ' ' + std::to_string(handle));
            view.ClearSelection();
            view.GetDocument()->SetObjects({});
            CHousingObj *room = PutWall(CHousingObj::AroundRoom, {{1000.3, 1000.4}, {1500.5, 1400.1}});
            // Placed while the room is still upright, when its wall runs along y = 1000.4 and the
            // point is easy to name. The turn comes afterwards.
            const CHousingObj *door = PutDoor({1130, 1000});
            view.Select(room);
            PROPINFO turned;
            turned.angle = angle;
            EditSession(view).Commit(turned);
            const QList<QLineF> before = room->GetSides();
            // Used as an index below. For Right and Left it is 1, so side 1 must keep its length
            // and side 0 must grow; for Top and Bottom it is the reverse.
            const bool across = handle == Handle::Right || handle == Handle::Left;
            const QPoint grip = room->GetHandle(handle), middle = room->GetPositionRef().center();
            // Pulls straight away from the middle at any angle, by a third of the distance: about
            // 83 for Left and Right and 67 for Top and Bottom. Both leave a margin over the 40
            // asked for below.
            Drag(grip, grip + (grip - middle) / 3);
            const QList<QLineF> now = room->GetSides();
            EXPECT_NEAR(now[across].length(), before[across].length(), 0.001);
            EXPECT_GT(now[!across].length(), before[!across].length() + 40);
            EXPECT_EQ(Staying(before, now), 1);
            // The door was put 1130 - 1000.3 = 129.7 from the start of side 0. Pulling Left moves
            // that start away from the door by as much as the side grows, so the growth is added;
            // with the other handles the distance stays.
            const double from = QLineF(now[0].p1(), door->GetOpening().center()).length();
            EXPECT_NEAR(from, handle == Handle::Left ? now[0].length() - before[0].length() + 129.7 : 129.7, 0.1);
        }
}

TEST_F(TurnedObjects, LieWhereTheyLayAfterFourQuarterTurns)
{
    // Rooms that share a wall, a partition, openings, a shape, a text and a measure line are
    // turned together. Their odd and broken measures put centres between whole units, where
    // rounding in each turn would add up.
    CHousingObj *room = PutWall(CHousingObj::AroundRoom, {{500, 500}, {1001, 800.3}});
    PutWall(CHousingObj::AroundRoom, {{1001, 500}, {1364.7, 800.3}});
    PutWall(CHousingObj::Single, {{636.75, 500}, {636.75, 800.3}});
    PutWall(CHousingObj::Continuous, {{500, 800.3}, {500, 1001}, {700, 1001}});
    PutDoor({800, 500});
    PutDoor({1001, 650});
    Put<CDrawRect>({700, 600, 791, 640});
    Put<CDrawEdit>({850, 600, 990, 651});
    auto *line = Put<CMeasureLine>();
    // Both ends carry the id of the first room, so the line is tied to it and is not just lying at
    // these points.
    line->SetPoints({{{500, 500}, {}, 0, room->GetId()}, {{1001, 500}, {}, 0, room->GetId()}});
    const auto places = [this] {
        std::vector<std::pair<Rect, double>> all;
        for (const CDrawObj *object : Objects())
            all.emplace_back(object->GetPositionRef(), object->GetAngle());
        return all;
    };
    const auto before = places();
    // The right turns start from what the left turns left behind and are held against the same
    // first places, so an error of either round shows. The comparison has no tolerance.
    for (const int command : {Cmd::RotateLeft, Cmd::RotateRight}) {
        for (int turn = 0; turn < 4; ++turn) {
            // The selection is made anew before each turn, so that all objects are turned every
            // time.
            view.Select(Objects());
            ASSERT_TRUE(commands.execute(command));
        }
        const auto now = places();
        for (size_t i = 0; i < now.size(); ++i) {
            const Rect &is = now[i].first, &was = before[i].first;
            EXPECT_EQ(is, was) << i << ": " << is.left - was.left << ' ' << is.top - was.top << ' '
                               << is.right - was.right << ' ' << is.bottom - was.bottom;
            EXPECT_EQ(now[i].second, before[i].second) << i;
        }
    }
}

TEST_F(TurnedObjects, ATurnedPlanLiesStillWhenItsFileIsExchanged)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath(u"house.dxf"_s);
    ASSERT_TRUE(WriteFile(path, dxf({.entities = "0 LINE|8 0|10 0|20 0|11 7270|21 5565"})));
    for (const double angle : {0., 90., 30.}) {
        // Has to be set before InsertFiles: if that opens a modal dialog, the call does not return
        // until the dialog closes, and the timer fires inside the dialog's own event loop to
        // accept it.
        QTimer::singleShot(0, &view, [] {
            if (auto *dialog = qobject_cast<QDialog *>(QApplication::activeModalWidget()))
                dialog->accept();
        });
        InsertFiles(view, {path}, {1201, 900});
        auto *plan = dynamic_cast<CDrawImage *>(view.GetSingleSelection());
        ASSERT_TRUE(plan);
        view.Select(PutWall(CHousingObj::Single, {{500, 500}, {500, 800.3}}), true); // turned as one house
        ASSERT_TRUE(commands.execute(Cmd::Group));
        // The plan is turned as part of the group, so it is also moved about the group's middle
        // and ends at a place with fractions.
        view.GetSingleSelection()->SetAngle(angle);
        ASSERT_TRUE(commands.execute(Cmd::Ungroup));
        const QPointF before = plan->GetExactPlace().center();
        // Five times with the same file, since a small shift in each exchange would add up past
        // the limit.
        for (int i = 0; i < 5; ++i)
            ASSERT_TRUE(plan->ReplacePicture(path));
        EXPECT_LT(QLineF(plan->GetExactPlace().center(), before).length(), 0.001) << angle;
    }
}

TEST_F(TurnedObjects, KeepTheirCornerWhenTheirContentNeedsAnotherSize)
{
    const QTemporaryDir folder;
    const auto photograph = [&](QSize size) {
        // Named by its height, so the two pictures below need different heights; with equal ones
        // the second would overwrite the first.
        const QString path = folder.filePath(u"%1.png"_s.arg(size.height()));
        QImage image(size, QImage::Format_RGB32);
        image.fill(Qt::red);
        EXPECT_TRUE(image.save(path));
        return path;
    };
    for (const double angle : {0., 90., 30.}) {
        SCOPED_TRACE(angle);
        auto *shape = Put<CDrawRect>({500, 500, 1101, 600});
        auto *table = Put<CDrawGrid>({500, 500, 1101, 600});
        table->SetColumnCount(3);
        for (CDrawRect *object : std::initializer_list<CDrawRect *>{shape, table})
            object->SetAngle(angle);
        // The handle is the corner as it lies on the page. In a turned object it differs from the
        // left and top of the upright rectangle.
        const QPoint ofShape = shape->GetHandle(Handle::TopLeft), ofTable = table->GetHandle(Handle::TopLeft);
        ShapeText text = shape->GetShapeText();
        text.fitMode = TextFit::BoxFollowsText;
        // Seven lines of one letter each, too many for a box 100 high, so that it has to grow.
        text.text.AppendString(u"あ\nい\nう\nえ\nお\nか\nき"_s, CCharData());
        shape->SetShapeText(text);
        shape->Layout();
        EXPECT_GT(shape->GetPositionRef().height(), 150);
        // One unit is allowed, as handles are whole points.
        EXPECT_LE((shape->GetHandle(Handle::TopLeft) - ofShape).manhattanLength(), 1);
        table->SetRowCount(9);
        table->FitToCells();
        EXPECT_LE((table->GetHandle(Handle::TopLeft) - ofTable).manhattanLength(), 1);

        auto *picture = Put<CDrawImage>({500, 500, 1100, 900});
        ASSERT_TRUE(picture->ReplacePicture(photograph({600, 400})));
        picture->SetAngle(angle);
        const Rect before = picture->GetDisplayRect();
        // The first picture has the shape of its 600 by 400 frame, the second is nearly square.
        // Fitted into the same height it is about 399 wide, so it must get narrower and stay
        // within the old outline.
        ASSERT_TRUE(picture->ReplacePicture(photograph({400, 401})));
        EXPECT_TRUE(before.grown(1).contains(picture->GetDisplayRect()));
        EXPECT_LT(picture->GetPositionRef().width(), 600);
    }
}
