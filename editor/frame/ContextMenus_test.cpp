/*
 * Makes one object of each registered class and checks that every drawing object among them names
 * either no context menu or one that can be built.
 */
#include "common/commands/CommandRegistry.h"
#include "common/commands/Menus.h"
#include "editor/commands/CommandTable.h"
#include "editor/drawobj/DrawObj.h"
#include "platform/Archive.h"

#include <QMenu>

#include <gtest/gtest.h>

TEST(ContextMenus, EveryKindOfObjectHasOne)
{
    CommandRegistry commands{EditorCommands()};
    constexpr int none = -1;
    int kinds = 0;
    for (const QByteArray &name : ArchiveRegistry::Names()) {
        const std::unique_ptr<CObject> made = ArchiveRegistry::Make(name);
        const auto *object = dynamic_cast<const CDrawObj *>(made.get());
        if (!object)
            continue;
        ++kinds;
        const int index = object->GetContextMenuIndex();
        EXPECT_TRUE(index == none || makeContextMenu(index, commands)) << name.constData() << ' ' << index;
    }
    // Without this the test would also pass with an empty registry, having checked nothing.
    EXPECT_GT(kinds, 20);
}
