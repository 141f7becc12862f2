#pragma once

#include <QString>

#include <vector>

// What stands in the menus and bars, by command number. Captions, keys and icons come from the command table.

extern const char16_t menuBarText[];

// "/" is a separator. A capital letter stands for a block of contextBlockText, ">名前" for the submenu of that
// name in the menu bar, ">名前: 1 2 3" for one with these commands.
struct ContextMenuInfo
{
    std::vector<int> indexes; // what CDrawObj::GetContextMenuIndex answers
    const char16_t *entries;
};
extern const char16_t contextBlockText[];
const std::vector<ContextMenuInfo> &contextMenus();

// The property bars stand under the kinds that the selected objects answer.
enum class BarKind { Standard = -2, Preview = -1, Page = 0, MultiSelection = 1, Shape = 3, Image = 7, Group = 8 };
struct BarInfo
{
    BarKind kind;
    QString title;
    QString entries;
};
const std::vector<BarInfo> &bars();
