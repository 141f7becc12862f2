#pragma once

#include "editor/dialogs/DialogCommands.h"
#include "editor/dialogs/DialogFixture.h"
#include "editor/view/ViewFixture.h"

// A new board in a view, with every command that opens a dialog.
class DialogTest : public DrawViewTest
{
protected:
    DialogTest()
    {
        BindDialogCommands(commands, [this] { return &view; });
    }

    // Runs a command and does something with the dialog that it opens, then presses OK.
    void Run(int command, const std::function<void(QDialog &)> &edit)
    {
        AnswerNextDialog(edit);
        EXPECT_TRUE(commands.execute(command));
    }
};
