#pragma once

#include "common/commands/CommandRegistry.h"
#include "editor/view/DrawView.h"
#include "editor/view/ViewCommands.h"

// What the rule of a command may answer with in place of a state: what the command needs. A condition, an object that
// may be null, or a list that may be empty.
template <class Need>
bool IsThere(const Need &need)
{
    if constexpr (requires { need.isEmpty(); })
        return !need.isEmpty();
    else
        return bool(need);
}

// With the reason that the status bar gives where it is not.
template <class Need>
CommandState EnabledIf(const Need &need, const QString &otherwise)
{
    return {IsThere(need), {}, {}, otherwise};
}
inline CommandState NeedsItems(int least)
{
    return EnabledIf(false, QStringLiteral("%1つ以上のオブジェクトを選択すると使えます。").arg(least));
}
// Why a command cannot be used on what is selected.
inline QString WhyNotForSelection(const CDrawView &view)
{
    const CDrawObjList &selection = view.GetSelection();
    return selection.isEmpty() ? QStringLiteral("オブジェクトを選択すると使えます。")
           : selection.AnyProtected()
               ? QStringLiteral("選択中のオブジェクトは、ロックかフィックスを解除すると使えます。")
               : QStringLiteral("選択中のオブジェクトには使えません。");
}

// One change of an object as an undo step. What it covered and what it covers then is painted anew.
template <class Change>
void ChangeObject(CDrawView &view, CDrawObj &object, const Change &change)
{
    Transaction step(view);
    object.Invalidate(&view);
    change();
    object.Invalidate(&view);
    object.SetDocModified();
    step.commit();
}

// What the command files of the view share: rules and handlers that get the view in front, and the undo step.
class CommandBinder
{
public:
    struct ViewRule : std::function<CommandState(CDrawView &)>
    {
        ViewRule() = default;
        template <class Rule>
        ViewRule(const Rule &rule)
            : function([rule](CDrawView &view) {
                  if constexpr (std::is_same_v<std::invoke_result_t<Rule, CDrawView &>, CommandState>)
                      return std::invoke(rule, view);
                  else
                      return CommandState{IsThere(std::invoke(rule, view))};
              })
        {}
    };
    using ViewHandler = std::function<void(CDrawView &)>;

    // program: the options of new boards, which some commands change while no board is open.
    CommandBinder(CommandRegistry &commands, ActiveView view, CProfileInfo *program = nullptr)
        : m_commands(commands), m_view(std::move(view)), m_program(program)
    {}
    CommandRegistry &Commands() const { return m_commands; }
    const ActiveView &View() const { return m_view; }
    CProfileInfo *Program() const { return m_program; }

    // A command of the view; disabled without a board. A rule that gives no reason of its own asks the selection.
    void Bind(int id, const ViewHandler &handler, const ViewRule &rule = {}) const
    {
        m_commands.bind(
            id, [view = m_view, handler] { handler(*view()); },
            [view = m_view, rule] {
                if (!view())
                    return CommandState{false};
                CommandState state = rule ? rule(*view()) : CommandState{};
                if (!state.enabled && state.reason.isEmpty())
                    state.reason = WhyNotForSelection(*view());
                return state;
            });
    }
    // One that changes the page: an undo step, unless all is as it was.
    void BindChange(int id, const ViewHandler &change, const ViewRule &rule = {}) const
    {
        Bind(
            id,
            [change](CDrawView &view) {
                Transaction step(view);
                change(view);
                step.commit();
            },
            rule);
    }

private:
    CommandRegistry &m_commands;
    ActiveView m_view;
    CProfileInfo *m_program;
};

// Rules that many commands share.
template <class Need>
CommandBinder::ViewRule Needs(const Need &need, const QString &otherwise)
{
    return [need, otherwise](CDrawView &view) { return EnabledIf(std::invoke(need, view), otherwise); };
}
inline bool SomethingSelected(const CDrawView &view)
{
    return !view.GetSelection().isEmpty();
}
inline bool FreeSelection(const CDrawView &view) // something is selected and nothing of it protected
{
    return !view.GetSelection().isEmpty() && !view.GetSelection().AnyProtected();
}

void BindEditCommands(const CommandBinder &binder);      // clipboard, delete, duplicate, select
void BindGroupCommands(const CommandBinder &binder);     // group, ungroup
void BindArrangeCommands(const CommandBinder &binder);   // order, align, distribute, same size
void BindFlagCommands(const CommandBinder &binder);      // lock, fix, show, print
void BindTransformCommands(const CommandBinder &binder); // turn, flip, slant
void BindShapeCommands(const CommandBinder &binder);     // points and outlines of figures
void BindTextCommands(const CommandBinder &binder);      // bold, italic, alignment
void BindButtonCommands(const CommandBinder &binder);    // link buttons and their forms
void BindPictureCommands(const CommandBinder &binder);   // replace, crop, scale, reset
void BindEffectCommands(const CommandBinder &binder);    // photo effects
void BindDrawingCommands(const CommandBinder &binder);   // break drawings apart
void BindOptionCommands(const CommandBinder &binder);    // options of the board
void BindDisplayCommands(const CommandBinder &binder);   // grid, rulers, guides, snapping
