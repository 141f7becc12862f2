/*
 * Holds the built-in formats, commands, filters and tools and finds them by kind, plug-in name and
 * element number. The queries, Suggest(), State() and Run() all go through find() or all(), which
 * walk the list of one kind. Run() settles the pages first, then the parameters, then opens the
 * transaction, works page by page and commits at the end. Leaving before the commit undoes the
 * pages already done.
 */
#include "imaging/engine/PluginManager.h"

#include "imaging/engine/Engine.h"
#include "imaging/engine/commands/Commands.h"
#include "imaging/engine/filters/Filters.h"

using namespace Qt::StringLiterals;

namespace engine {

CQXPluginManager::CQXPluginManager(Engine &engine) : m_engine(engine)
{
    m_formats = FormatRegistry::builtIn();
    m_commands = colorModeCommands() + sizeCommands() + selectionCommands() + fileCommands();
    m_filters = colorFilters() + detailFilters() + artFilters();
    m_tools = builtInTools();
}

CQXPluginManager::~CQXPluginManager() = default;

// Gives pointers to the elements in place, not copies, so they hold only while the lists stay as
// the constructor filled them. A kind without a list gives an empty result.
QList<const Element *> CQXPluginManager::all(PluginKind kind) const
{
    QList<const Element *> found;
    const auto add = [&](const auto &list) {
        for (const auto &element : list)
            found.append(&element);
    };
    switch (kind) {
    case PluginKind::Format:
        add(m_formats.formats());
        break;
    case PluginKind::Command:
        add(m_commands);
        break;
    case PluginKind::Filter:
        add(m_filters);
        break;
    case PluginKind::Tool:
        add(m_tools);
        break;
    default:
        break;
    }
    return found;
}

const Element *CQXPluginManager::find(PluginKind kind, const QString &plugin, int element) const
{
    for (const Element *candidate : all(kind))
        if (candidate->plugin == plugin && candidate->number == element)
            return candidate;
    return nullptr;
}

QStringList CQXPluginManager::QueryPluginIDs(PluginKind kind) const
{
    QStringList names;
    // A plug-in with several elements appears once, at the place of its first element.
    for (const Element *element : all(kind))
        if (!names.contains(element->plugin))
            names.append(element->plugin);
    return names;
}

Result<PluginInfo> CQXPluginManager::QueryPluginInfo(PluginKind kind, const QString &plugin) const
{
    PluginInfo info{{}, 0, u"1.0"_s};
    for (const Element *element : all(kind)) {
        if (element->plugin != plugin)
            continue;
        // The title comes from the first element that matches; the later ones are only counted. A
        // count of 0 means that the plug-in is unknown.
        if (info.elementCount++ == 0)
            info.title = element->name.in();
    }
    if (!info.elementCount)
        return Error(EngineError::NoSuchObject);
    return info;
}

Result<Element> CQXPluginManager::QueryPluginElInfo(PluginKind kind, const QString &plugin, int element) const
{
    const Element *found = find(kind, plugin, element);
    return found ? Result<Element>(*found) : Result<Element>(Error(EngineError::NoSuchObject));
}

const FilterElement *CQXPluginManager::filter(const QString &plugin, int element) const
{
    // The cast holds because find() searches just the list of the given kind; a null result stays
    // null.
    return static_cast<const FilterElement *>(find(PluginKind::Filter, plugin, element));
}

const ToolElement *CQXPluginManager::tool(const QString &plugin, int element) const
{
    return static_cast<const ToolElement *>(find(PluginKind::Tool, plugin, element));
}

static RunContext contextFor(Engine &engine, ImageId image, PageId page)
{
    return {engine, image, page, engine.images.GetPageTargetLayer(page).layer};
}

ParamSet CQXPluginManager::suggest(PluginKind kind, const Element &element, ImageId image, PageId page) const
{
    // A command may bring its own function that reads the image, such as its present size; without
    // one, and for other kinds, the defaults of the parameter table apply.
    if (kind == PluginKind::Command)
        if (const auto &own = static_cast<const CommandElement &>(element).suggest)
            return own(contextFor(m_engine, image, page));
    return defaultsOf(element.params);
}

ParamSet CQXPluginManager::Suggest(PluginKind kind, const QString &plugin, int element, ImageId image) const
{
    const Element *found = find(kind, plugin, element);
    return found ? suggest(kind, *found, image, m_engine.images.GetActivePage(image)) : ParamSet();
}

CommandState CQXPluginManager::State(PluginKind kind, const QString &plugin, int element, ImageId image) const
{
    const Element *found = find(kind, plugin, element);
    const PageId page = m_engine.images.GetActivePage(image);
    if (!found || !found->usable || (kind == PluginKind::Filter && page == PageId::None))
        return {false};
    // The same rule by which Run() refuses such a command while pages are marked, so the two must
    // change together.
    if (found->batch == BatchMode::OnePage && !m_engine.images.GetMPPSelectPages(image).isEmpty())
        return {false};
    if (kind == PluginKind::Command) {
        const auto *command = static_cast<const CommandElement *>(found);
        // A command with its own update function decides for itself, even without a page;
        // otherwise an active page is enough.
        if (command->update)
            return command->update(contextFor(m_engine, image, page));
        return {page != PageId::None};
    }
    return {};
}

// Errors that concern a single page, by its colours, depth or layer. Run() passes over them when
// pages are marked; with just the active page they are returned as failures.
static bool isSkippable(int code)
{
    return code == EngineError::FilterColorMode || code == EngineError::FilterDepth ||
           code == EngineError::FilterNothing || code == EngineError::FilterText;
}

Result<RunReport> CQXPluginManager::Run(PluginKind kind, const QString &plugin, int element, ImageId image,
                                        ParamSource source, const ParamSet &given, const Progress &progress)
{
    const Element *found = find(kind, plugin, element);
    CQXImageManager &images = m_engine.images;
    if (!found || (kind != PluginKind::Filter && kind != PluginKind::Command))
        return Error(EngineError::NoSuchObject);
    QList<int> pages = images.GetMPPSelectPages(image);
    const bool marked = !pages.isEmpty();
    if (marked && found->batch == BatchMode::OnePage)
        return Error(EngineError::Refused);
    const int active = images.GetPageNo(images.GetActivePage(image));
    // With pages 2, 5 and 7 marked and 5 active, the order becomes 5, 2, 7. The parameters are
    // also suggested from the page that ends up first.
    if (!marked)
        pages = {active};
    else if (const qsizetype i = pages.indexOf(active); i > 0)
        pages.move(i, 0); // what the user sees comes first
    // Such a command handles all pages in a single call, so the loop must run just once.
    if (found->batch == BatchMode::AllPages)
        pages = {pages.first()};

    const auto *filter = kind == PluginKind::Filter ? static_cast<const FilterElement *>(found) : nullptr;
    const auto *command = kind == PluginKind::Command ? static_cast<const CommandElement *>(found) : nullptr;
    ParamSet params = given;
    if (source != ParamSource::Given) {
        // Suggested once, before the loop, so every page of the run gets the same values.
        params = suggest(kind, *found, image, images.GetPage(image, pages.first()));
        if (source == ParamSource::Ask && found->asks()) {
            // The dialog comes before the transaction, so cancelling it leaves nothing to take
            // back.
            const auto asked = m_engine.app().AskParams(*found, params);
            if (!asked)
                return ErrorCode::Cancelled;
            params = *asked;
        }
    }

    std::optional<Transaction> change;
    // A command that handles its own transaction gets none here; filters always run inside this
    // one.
    if (!command || !command->ownTransaction) {
        change.emplace(m_engine.undo, image, found->name.in());
        if (!*change)
            return change->begun().error();
    }
    RunReport report;
    for (int i = 0; i < pages.size(); ++i) {
        const PageId page = images.GetPage(image, pages.at(i));
        // Maps the progress of one page onto the whole run: the second of four pages at 50 percent
        // reports (100 + 50) / 4 = 37.
        const Progress part = progress ? Progress([&, i](int percent) {
            return progress(int((100 * i + percent) / pages.size()));
        })
                                       : Progress();
        Result<> done;
        // A command may run without an image, and then there is no page to load.
        if (filter || image != ImageId::None)
            done = images.LoadPageBody(page, part); // nobody may have looked at it yet
        LayerId target = LayerId::None;
        if (filter) {
            if (done)
                images.FixFloatLayerAutoUpdate(page);
            // Asked for only after the floating layer has been dealt with, so that the filter gets
            // the target that holds from then on.
            target = images.GetPageTargetLayer(page).layer;
            // A mask is grown to the canvas before the filter runs on it.
            if (done && images.GetLayerInfo(target).kind == LayerKind::Mask)
                done = images.GrowLayerToCanvas(target);
            if (done)
                done = applyFilter(images, *filter, params, target, part);
        } else if (done) {
            RunContext context = contextFor(m_engine, image, page);
            context.params = params;
            context.run = i + 1;
            context.runs = int(pages.size());
            context.progress = part;
            // Runs the command inside Answer(), which turns the call into a Result that the check
            // below treats like a filter's.
            done = Answer([&] { return command->run(context); });
        }
        if (!done) {
            if (!marked || !isSkippable(done.error().code))
                return done.error(); // the transaction takes everything back
            // A skipped page is reported by number and name and gets no notice of change; the run
            // goes on and can still commit.
            report.skipped.append({pages.at(i), images.GetPageInfo(page).name});
            continue;
        }
        if (filter)
            images.GetPageTargetLayer(page).kind == TargetKind::Mask
                ? images.NotifyMaskUpdate(page, images.GetLayerNo(target))
                : images.NotifyLayerUpdate(target);
        else if (images.GetPageNo(page))
            images.NotifyPageUpdate(page);
    }
    if (change)
        if (auto done = change->commit(); !done)
            return done.error();
    return report;
}

} // namespace engine
