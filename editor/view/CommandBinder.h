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

// One change of an object as an undo step, unless it is still being drawn. What it covered and what it covers then is
// painted anew.
template <class Change>
void ChangeObject(CDrawView &view, CDrawObj &object, const Change &change)
{
    Transaction step(&object == view.GetUnderConstruction() ? nullptr : &view);
    object.Invalidate(&view);
    change();
    object.Invalidate(&view);
    object.SetDocModified();
    step.commit();
}

// Binds commands that work on what is in front, a view or a board. Without one they are disabled.
template <class Target>
class FrontBinder
{
public:
    using InFront = std::function<Target *()>;
    struct Rule : std::function<CommandState(Target &)>
    {
        Rule() = default;
        template <class Answer>
        Rule(const Answer &answer)
            : std::function<CommandState(Target &)>([answer](Target &target) {
                  if constexpr (std::is_same_v<std::invoke_result_t<Answer, Target &>, CommandState>)
                      return std::invoke(answer, target);
                  else
                      return CommandState{IsThere(std::invoke(answer, target))};
              })
        {}
    };
    using Handler = std::function<void(Target &)>;

    FrontBinder(CommandRegistry &commands, InFront front) : m_commands(commands), m_front(std::move(front)) {}

    void Bind(int id, const Handler &handler, const Rule &rule = {}) const
    {
        m_commands.bind(
            id, [front = m_front, handler] { handler(*front()); },
            [front = m_front, rule] {
                Target *target = front();
                return !target ? CommandState{false} : rule ? rule(*target) : CommandState{};
            });
    }

protected:
    CommandRegistry &m_commands;
    InFront m_front;
};

// What the command files of the view share: rules and handlers that get the view in front, and the undo step.
class CommandBinder : public FrontBinder<CDrawView>
{
public:
    // program: the options of new boards, which some commands change while no board is open.
    CommandBinder(CommandRegistry &commands, ActiveView view, CProfileInfo *program = nullptr)
        : FrontBinder(commands, std::move(view)), m_program(program)
    {}
    CommandRegistry &Commands() const { return m_commands; }
    const ActiveView &View() const { return m_front; }
    CProfileInfo *Program() const { return m_program; }

    // A rule that gives no reason of its own asks the selection.
    void Bind(int id, const Handler &handler, const Rule &rule = {}) const
    {
        FrontBinder::Bind(id, handler, [rule](CDrawView &view) {
            CommandState state = rule ? rule(view) : CommandState{};
            if (!state.enabled && state.reason.isEmpty())
                state.reason = WhyNotForSelection(view);
            return state;
        });
    }
    // One that changes the page: an undo step, unless all is as it was.
    void BindChange(int id, const Handler &change, const Rule &rule = {}) const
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
    CProfileInfo *m_program;
};

// Rules that many commands share.
template <class Need>
CommandBinder::Rule Needs(const Need &need, const QString &otherwise)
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
void BindOptionCommands(const CommandBinder &binder);    // options of the board, snapping
void BindDisplayCommands(const CommandBinder &binder);   // grid, rulers, guides, zoom
