#pragma once

#include "editor/drawobj/DrawObj.h"

#include <functional>
#include <memory>
#include <vector>

class CDrawView;

// What was copied last, for all boards. The system's clipboard holds a picture and the texts of the same objects with
// a mark of ours; once another program has put something there, that counts.
class ObjectClipboard
{
public:
    // remove: what has to succeed before the clipboard changes, for cutting.
    static void Copy(const CDrawView &view, const std::function<bool()> &remove = {});
    static bool CanPaste();
    // Pastes objects, else a picture or text of another program. Takes the undo step when there is anything.
    static void Paste(CDrawView &view);
};
