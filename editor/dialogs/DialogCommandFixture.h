#pragma once

#include "common/commands/CommandRegistry.h"
#include "editor/commands/CommandTable.h"
#include "editor/dialogs/DialogCommands.h"
#include "editor/dialogs/DialogFixture.h"
#include "editor/dialogs/ObjectDialogs.h"
#include "editor/document/MultiDoc.h"
#include "editor/plan/PlanCommands.h"
#include "editor/view/DrawView.h"

// A new board in a view, with every command that opens a dialog.
class DialogTest : public testing::Test
{
protected:
    DialogTest()
    {
        board.OnNewDocument();
        AddPlanTools(tools);
        BindViewCommands(commands, tools, [this] { return &view; });
        BindDialogCommands(commands, [this] { return &view; });
        view.SetSpecialEditor(EditObjectSpecially);
        view.SetPage(board.GetPage(board.FindNormalPage(0)));
        SnapSettings none;
        none.toGrid = none.toGuides = none.toPaper = false;
        view.SetSnapSettings(none);
    }

    // Runs a command and does something with the dialog that it opens, then presses OK.
    void Run(int command, const std::function<void(QDialog &)> &edit)
    {
        AnswerNextDialog(edit);
        EXPECT_TRUE(commands.execute(command));
    }
    const CDrawObjList &Objects() const { return view.GetDocument()->GetObjects(); }

    CMultiDoc board;
    CommandRegistry commands{EditorCommands()};
    ToolBox tools;
    CDrawView view{board, tools};
};
