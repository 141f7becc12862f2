/*
 * Leads the input of views to the tool in hand and keeps the numbers of plug-in commands.
 * StartTool makes a tool and loads its options, NotifyEvent hands it presses, moves, releases and
 * keys, and EndTool applies unfinished work before it stores the options and drops the tool.
 * m_image and m_page hold the place of the last event passed on, and applying, cancelling and
 * stepping back work there. m_pressed is true from a press the tool took until its release or a
 * cancel.
 */
#include "imaging/engine/EventManager.h"

#include "imaging/engine/Engine.h"

using namespace Qt::StringLiterals;

namespace engine {

CQXEventManager::CQXEventManager(Engine &engine) : m_engine(engine) {}
CQXEventManager::~CQXEventManager() = default;

Result<PluginCommand> CQXEventManager::GetCommandInfo(int id) const
{
    for (const auto &[number, command] : m_ids)
        if (number == id)
            return command;
    return Error(EngineError::NoPluginCommand);
}

int CQXEventManager::FindCommandID(const PluginCommand &command) const
{
    for (const auto &[number, known] : m_ids)
        if (known == command)
            return number;
    return 0;
}

Result<> CQXEventManager::AddPluginCommandInfo(int id, const PluginCommand &command)
{
    // The number must be free, so GetCommandInfo has one answer at most. Whether the command
    // already has another number isn't checked here; AssignCommandIDs asks FindCommandID for that.
    if (id < 20000 || id > 21999 || command.name.isEmpty() || GetCommandInfo(id))
        return ErrorCode::BadArgument;
    m_ids.append({id, command});
    return {};
}

// The key under which a number is remembered between runs. It contains the kind as an integer, so
// renumbering PluginKind would lose the remembered numbers.
static QString keyOf(const PluginCommand &command)
{
    return u"%1 %2 %3"_s.arg(int(command.kind)).arg(command.name).arg(command.element);
}

// Works in two passes over all commands, filters and tools. The first takes over remembered
// numbers that lie in the right thousand and are still free; a missing one reads as 0 and fails
// that test. The second gives the rest the lowest free number and remembers it.
void CQXEventManager::AssignCommandIDs()
{
    CQXPluginManager &plugins = m_engine.plugins;
    const auto remembered = m_engine.params.CreateParamSet(u"PluginCommandIDs"_s);
    if (!remembered)
        return;
    QList<PluginCommand> all;
    for (const PluginKind kind : {PluginKind::Command, PluginKind::Filter})
        for (const QString &name : plugins.QueryPluginIDs(kind))
            for (int i = 1; plugins.QueryPluginElInfo(kind, name, i); ++i)
                all.append({kind, i, name});
    for (const ToolElement &tool : plugins.tools())
        all.append({PluginKind::Tool, tool.number, tool.plugin});
    const auto first = [](const PluginCommand &command) { return command.kind == PluginKind::Tool ? 21000 : 20000; };
    // Remembered numbers first, so that nothing new takes one of them.
    for (const PluginCommand &command : std::as_const(all))
        if (const int id = paramOr(m_engine.params, *remembered, keyOf(command), 0);
            id >= first(command) && id < first(command) + 1000)
            (void)AddPluginCommandInfo(id, command);
    for (const PluginCommand &command : std::as_const(all)) {
        if (FindCommandID(command))
            continue;
        // With 20000 and 20001 taken, a new filter gets 20002.
        int id = first(command);
        while (GetCommandInfo(id))
            ++id;
        (void)AddPluginCommandInfo(id, command);
        (void)m_engine.params.CreateParam(*remembered, keyOf(command), ParamType::Int32, id);
    }
}

// Names the parameter set of one tool, such as "ToolOptions qxTBrush 1".
static QString optionsOf(const ToolElement &tool)
{
    return u"ToolOptions %1 %2"_s.arg(tool.plugin).arg(tool.number);
}

void CQXEventManager::KeepToolOptions()
{
    if (!m_element || m_options.params.isEmpty())
        return;
    if (const auto set = m_engine.params.CreateParamSet(optionsOf(*m_element)))
        (void)m_engine.params.SetContent(*set, m_options.params);
}

bool CQXEventManager::StartTool(const QString &plugin, int element)
{
    const ToolElement *wanted = m_engine.plugins.tool(plugin, element);
    if (!wanted)
        return false;
    // Choosing the tool in hand again changes nothing, so its unfinished work stays.
    if (wanted == m_element)
        return true;
    // Has to come before m_element changes, because EndTool stores the options under the old
    // element's name.
    if (!EndTool())
        return false;
    m_element = wanted;
    m_tool = wanted->make();
    m_options = defaultsOf(wanted->params);
    const CQXParamManager &params = m_engine.params;
    // Kept values replace the defaults by name. An option without a kept value keeps its default,
    // and a kept value whose option is gone is ignored.
    if (const auto kept = params.QueryParamSet(optionsOf(*wanted))) {
        const ParamValues values(wanted->params, params.Content(*kept).value_or(ParamSet()));
        for (Param &option : m_options.params)
            option.value = values.all().value(option.name, option.value);
    }
    emit toolChanged();
    return true;
}

bool CQXEventManager::EndTool()
{
    if (!m_tool)
        return true;
    // When the work can't be applied, the tool stays in hand with it, and StartTool fails as well.
    if (m_tool->isBusy() && !ApplyTool())
        return false;
    // Needs m_element, so it comes before the reset.
    KeepToolOptions();
    m_tool.reset();
    m_element = nullptr;
    m_pressed = false;
    return true;
}

bool CQXEventManager::ApplyTool()
{
    if (!m_tool)
        return false;
    // Counts as success, or EndTool could never let go of a busy tool whose page was closed.
    if (m_engine.images.GetParentImage(m_page) == ImageId::None) { // its page went: nothing is left to apply
        CancelTool();
        return true;
    }
    ToolContext context = contextFor(m_image, m_page);
    const bool done = bool(Answer([&] { m_tool->apply(context); }));
    // Sent after a failure too, since the tool may have changed what it shows before it failed.
    emit overlayChanged(m_page);
    return done;
}

void CQXEventManager::CancelTool()
{
    if (!m_tool)
        return;
    ToolContext context = contextFor(m_image, m_page);
    m_tool->cancel(context);
    // The rest of the drag is ignored: NotifyEvent answers Cancelled to moves and to the release
    // when nothing is pressed.
    m_pressed = false;
    emit overlayChanged(m_page);
}

void CQXEventManager::StepToolBack()
{
    ToolContext context = contextFor(m_image, m_page);
    // During a drag, or when the tool has no step to take back, everything is cancelled. Without a
    // tool, CancelTool does nothing.
    if (!m_tool || m_pressed || !m_tool->stepBack(context))
        return CancelTool();
    emit overlayChanged(m_page);
}

bool CQXEventManager::HasToolBegun(ImageId image) const
{
    return m_tool && m_tool->hasBegun() && m_engine.images.GetParentImage(m_page) == image;
}

// First turns away what can't reach a tool, then settles work on another page, and only then makes
// the new page current and calls the tool. Paths that end in CancelTool or ApplyTool return early,
// as those announce the overlay themselves.
int CQXEventManager::NotifyEvent(const ViewEvent &event)
{
    if (!m_tool || event.page == PageId::None)
        return int(ErrorCode::Cancelled);
    if (m_engine.images.GetParentImage(event.page) == ImageId::None)
        return EngineError::NoSuchObject; // closed under the pointer
    if (event.page != m_page && m_tool->isBusy() && event.kind != ViewEvent::Press)
        return int(ErrorCode::Cancelled); // the pointer passes over another page meanwhile
    // A press on another page applies what was begun on the old one, or cancels it if that fails
    // or nothing was begun. It must happen before m_page changes, because both calls work on
    // m_page.
    if (event.page != m_page && m_tool->isBusy() && !(m_tool->hasBegun() && ApplyTool()))
        CancelTool();
    m_image = event.image;
    m_page = event.page;
    ToolContext context = contextFor(event.image, event.page);
    // Pixels tell themselves that they changed; what lies over them is painted anew only when it looks different.
    const auto shown = [this] { return std::tuple(m_tool->overlay(), m_tool->handles(), m_tool->status()); };
    // Presses, releases and keys always announce the overlay. For the frequent other events, its
    // look is compared before and after.
    const bool onlyMoves = event.kind != ViewEvent::Press && event.kind != ViewEvent::Release &&
                           event.kind != ViewEvent::Key;
    const auto before = onlyMoves ? std::optional(shown()) : std::nullopt;
    Result<> done;
    switch (event.kind) {
    case ViewEvent::Press:
        if (m_pressed && event.pointer.button == Qt::RightButton) {
            CancelTool();
            return 0;
        }
        if (event.pointer.button == Qt::RightButton && !m_tool->takesRightButton())
            return int(ErrorCode::Cancelled);
        done = Answer([&] { m_tool->press(context, event.pointer); });
        // A failed press is undone at once and leaves m_pressed false, so the moves after it don't
        // reach the tool.
        if (!done)
            m_tool->cancel(context);
        m_pressed = bool(done);
        break;
    case ViewEvent::Move:
        if (!m_pressed)
            return int(ErrorCode::Cancelled);
        done = Answer([&] { m_tool->move(context, event.pointer); });
        break;
    case ViewEvent::Release:
        // Clears the flag before the tool is called, so the drag is over even if release fails.
        if (!std::exchange(m_pressed, false))
            return int(ErrorCode::Cancelled);
        done = Answer([&] { m_tool->release(context, event.pointer); });
        if (!done && !m_tool->isBusy()) // else the user tries again
            m_tool->cancel(context);
        break;
    case ViewEvent::Key:
        // Esc is taken only when there is something to give up; otherwise the tool gets it as an
        // ordinary key.
        if (event.key == Qt::Key_Escape && (m_pressed || m_tool->isBusy())) {
            CancelTool();
            return 0;
        }
        if ((event.key == Qt::Key_Return || event.key == Qt::Key_Enter) && m_tool->isBusy())
            return ApplyTool() ? 0 : 1;
        if (!m_tool->key(context, event.key, event.pointer.modifiers))
            return int(ErrorCode::Cancelled);
        break;
    default:
        break;
    }
    if (!before || *before != shown())
        emit overlayChanged(event.page);
    return done ? 0 : done.error().code;
}

void CQXEventManager::NotifyUpdate(Update what, ImageId image, PageId page)
{
    // Comes before the signal, so listeners find the tool already cancelled. Work on other images
    // goes on.
    if (what == Update::ImageReleased && image == m_image)
        CancelTool();
    emit updated(what, image, page);
}

} // namespace engine
