#include "editor/view/CommandBinder.h"
#include "editor/view/EditSession.h"

// How the selected texts look. While a text is edited, its selected characters only.

namespace {

void Format(CDrawView &view, const PROPINFO &format)
{
    if (CDrawObj *edited = view.GetEditedObject())
        edited->ApplyTextFormat(format, &view);
    else
        view.GetSelection().ApplyTextFormat(format, &view);
}

// Art texts can be slanted, nothing else.
bool CanFormat(const CDrawObjList &selection, bool italic)
{
    const auto isArtText = [](const CDrawObj *object) { return object->GetKind() == ObjectKind::ArtText; };
    return selection.AnyHasText() && !selection.AnyProtected() &&
           (italic || !std::all_of(selection.begin(), selection.end(), isArtText));
}

CommandState StateOf(CDrawView &view, const std::function<bool(const PROPINFO &)> &set, bool italic = false)
{
    const std::optional<PROPINFO> shown = SelectionProperties(view);
    return {CanFormat(view.GetSelection(), italic), shown && set(*shown)};
}

void BindSwitch(const CommandBinder &binder, int command, PROPINFO::Field<bool> PROPINFO::*field)
{
    binder.BindChange(
        command,
        [field](CDrawView &view) {
            const std::optional<PROPINFO> shown = SelectionProperties(view);
            PROPINFO format;
            format.*field = !(shown && ((*shown).*field).value_or(false));
            Format(view, format);
        },
        [field](CDrawView &view) {
            return StateOf(
                view, [field](const PROPINFO &shown) { return (shown.*field).value_or(false); },
                field == &PROPINFO::italic);
        });
}

template <class Value>
void BindChoice(const CommandBinder &binder, int command, PROPINFO::Field<Value> PROPINFO::*field, Value value)
{
    binder.BindChange(
        command,
        [field, value](CDrawView &view) {
            PROPINFO format;
            format.*field = value;
            Format(view, format);
        },
        [field, value](CDrawView &view) {
            return StateOf(view, [field, value](const PROPINFO &shown) { return shown.*field == value; });
        });
}

} // namespace

void BindTextCommands(const CommandBinder &binder)
{
    BindSwitch(binder, 33253, &PROPINFO::bold);
    BindSwitch(binder, 33254, &PROPINFO::italic);
    BindSwitch(binder, 33255, &PROPINFO::underline);
    BindChoice(binder, 33256, &PROPINFO::hAlign, HAlign::Left);
    BindChoice(binder, 33257, &PROPINFO::hAlign, HAlign::Centre);
    BindChoice(binder, 33258, &PROPINFO::hAlign, HAlign::Right);
    BindChoice(binder, 36407, &PROPINFO::vAlign, VAlign::Top);
    BindChoice(binder, 36408, &PROPINFO::vAlign, VAlign::Centre);
    BindChoice(binder, 36409, &PROPINFO::vAlign, VAlign::Bottom);
}
