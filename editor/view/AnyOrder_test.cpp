#include "editor/document/ProfileInfo.h"
#include "editor/view/ViewFixture.h"

#include <random>

// Presses, keys and commands in an order that nobody planned.
class AnyOrderTest : public DrawViewTest
{
protected:
    // What the page shows, for comparing.
    QString Page() const
    {
        QString all;
        for (const CDrawObj *object : Objects()) {
            const Rect r = object->GetPositionRef();
            all += QStringLiteral("%1: %2 %3 %4 %5 %6 %7\n")
                       .arg(int(object->GetKind()))
                       .arg(r.left)
                       .arg(r.top)
                       .arg(r.right)
                       .arg(r.bottom)
                       .arg(object->GetAngle())
                       .arg(object->GetText());
        }
        return all;
    }
    void Act()
    {
        static constexpr int ids[] = {
            32772, 32774, 32771, 32782, 33133, 33090, 32807, 33095, 33089, 36601, 36393, 36395, // tools
            57643, 57643, 57644, 57632, 57634, 57635, 57637, 57642, 33135, 32831, 32768,        // editing
            33169, 33146, 33147, 32777, 32778, 32779, 32780, 32856, 33141, 32867,               // order
            32836, 33148, 33149, 33412, 33414, 33366, 33367, 33150, 33138, 33407, 33568,        // flags, turning
            33087, 33087, 33134, 33299, 33199, 33198, 32789, 32826, 33123, 33253};
        const QPoint at(Pick(4200), Pick(2970));
        const Qt::KeyboardModifiers keys = std::array<
            Qt::KeyboardModifiers, 6>{Qt::NoModifier,    Qt::NoModifier,      Qt::NoModifier,
                                      Qt::ShiftModifier, Qt::ControlModifier, Qt::AltModifier}[size_t(Pick(6))];
        const QPoint near = !Objects().isEmpty() && Pick(3) ? NearObject() : at;
        switch (Pick(12)) {
        case 0:
        case 1:
            commands.execute(ids[Pick(12)]);
            Drag(at, {Pick(4200), Pick(2970)}, keys);
            break;
        case 2:
        case 3:
            commands.execute(ids[Pick(int(std::size(ids)))]);
            break;
        case 4:
            Press(near, keys);
            Move(at, keys);
            commands.execute(ids[Pick(int(std::size(ids)))]); // in the middle of a drag
            Release(at, keys);
            break;
        case 5:
        case 6:
        case 7:
            Drag(near, at, keys);
            break;
        case 8:
            Click(near, keys);
            break;
        case 9:
            Click(near, keys);
            Send(QEvent::MouseButtonDblClick, near, Qt::LeftButton, keys);
            Release(near, keys);
            break;
        case 10:
            Send(QEvent::MouseButtonPress, near, Qt::RightButton, keys);
            Send(QEvent::MouseButtonRelease, near, Qt::RightButton, keys);
            break;
        default:
            Key(std::array{Qt::Key_Left, Qt::Key_Down, Qt::Key_Escape, Qt::Key_Return,
                           Qt::Key_Backspace}[size_t(Pick(5))]);
            Key(0, {}, QStringLiteral("あ"));
        }
    }
    QPoint NearObject()
    {
        CDrawObj *object = Objects()[Pick(int(Objects().size()))];
        return Pick(2) ? object->GetPositionRef().center() : object->GetHandle(1 + Pick(8));
    }
    int Pick(int below) { return int(random() % unsigned(below)); }

    std::mt19937 random;
};

TEST_F(AnyOrderTest, UndoLeadsBackToTheBeginningAndRedoForthAgain)
{
    board.DefaultAttributes().undoDepth = 100000;
    for (unsigned seed = 1; seed <= 5; ++seed) {
        random.seed(seed);
        for (int i = 0; i < 60; ++i)
            Act();
        commands.execute(32768);
        view.EndEditing();
        const QString end = Page();
        int steps = 0;
        for (; board.Undo().CanUndo(); ++steps)
            commands.execute(undo);
        ASSERT_EQ(Page(), QString()) << seed;
        for (; steps > 0; --steps)
            commands.execute(redo);
        ASSERT_EQ(Page(), end) << seed;
        while (board.Undo().CanUndo())
            commands.execute(undo);
        board.Undo().Clear();
    }
}
