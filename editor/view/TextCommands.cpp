/*
 * Binds the commands for bold, italic, underline and alignment, each with an action and a state.
 * Both start from the properties at the caret: a switch turns its value round, a choice sets a
 * fixed one. An action fills in just its own field and hands it to the text being edited or else
 * to the selection.
 */
#include "editor/commands/Cmd.h"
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
    // One object that is not art text is enough: with a text box and an art text selected, bold
    // stays available. A single protected object blocks everything.
    return selection.AnyHasText() && !selection.AnyProtected() &&
           (italic || !std::ranges::all_of(selection, isArtText));
}

CommandState StateOf(CDrawView &view, const std::function<bool(const PROPINFO &)> &set, bool italic = false)
{
    // The first value says whether the command can be used, the second whether it appears set.
    // Without properties at the caret it appears unset.
    const std::optional<PROPINFO> shown = PropertiesAtCaret(view);
    return {CanFormat(view.GetSelection(), italic), shown && set(*shown)};
}

void BindSwitch(const CommandBinder &binder, int command, PROPINFO::Field<bool> PROPINFO::*field)
{
    binder.BindChange(
        command,
        [field](CDrawView &view) {
            const std::optional<PROPINFO> shown = PropertiesAtCaret(view);
            PROPINFO format;
            // A missing value counts as off, so the first press turns the format on for the whole
            // text concerned.
            format.*field = !(shown && ((*shown).*field).value_or(false));
            Format(view, format);
        },
        [field](CDrawView &view) {
            // Comparing the member pointer tells italic from the other switches, so it alone
            // remains available for art texts.
            return StateOf(
                view, [field](const PROPINFO &shown) { return (shown.*field).value_or(false); },
                field == &PROPINFO::italic);
        });
}

template <class Value>
void BindChoice(const CommandBinder &binder, int command, PROPINFO::Field<Value> PropFields::*field, Value value)
{
    binder.BindChange(
        command,
        [field, value](CDrawView &view) {
            PROPINFO format;
            format.*field = value;
            Format(view, format);
        },
        [field, value](CDrawView &view) {
            // A field without a value equals no choice, so none of its commands appears set.
            // Choosing the same value again does not take it back.
            return StateOf(view, [field, value](const PROPINFO &shown) { return shown.*field == value; });
        });
}

} // namespace

void BindTextCommands(const CommandBinder &binder)
{
    BindSwitch(binder, Cmd::Bold, &PROPINFO::bold);
    BindSwitch(binder, Cmd::Italic, &PROPINFO::italic);
    BindSwitch(binder, Cmd::Underline, &PROPINFO::underline);
    // The three commands of each direction compare the same field with different values, so at
    // most one of them appears set.
    BindChoice(binder, Cmd::TextLeft, &PROPINFO::hAlign, HAlign::Left);
    BindChoice(binder, Cmd::TextCentre, &PROPINFO::hAlign, HAlign::Centre);
    BindChoice(binder, Cmd::TextRight, &PROPINFO::hAlign, HAlign::Right);
    BindChoice(binder, Cmd::TextTop, &PROPINFO::vAlign, VAlign::Top);
    BindChoice(binder, Cmd::TextMiddle, &PROPINFO::vAlign, VAlign::Centre);
    BindChoice(binder, Cmd::TextBottom, &PROPINFO::vAlign, VAlign::Bottom);
}
