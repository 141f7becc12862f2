#include "imaging/engine/ActionManager.h"

#include "imaging/engine/Engine.h"
#include "platform/Each.h"
#include "platform/Paths.h"
#include "platform/WriteFile.h"

#include <QDir>
#include <QFile>
#include <QJsonArray>
#include <QJsonDocument>
#include <QKeySequence>
#include <QUrl>

using namespace Qt::StringLiterals;

namespace engine {

using EngineError::NoSuchObject;

namespace {

constexpr auto suffix = ".qxAction"_L1;
constexpr qint64 largestFile = 32 << 20;
constexpr int mostItems = 10000;

QJsonObject toJson(const ActionItem &item)
{
    return {{u"kind"_s, int(item.kind)},        {u"name"_s, item.name},       {u"hasDialog"_s, item.hasDialog},
            {u"showDialog"_s, item.showDialog}, {u"enabled"_s, item.enabled}, {u"keyword"_s, item.keyword},
            {u"plugin"_s, item.plugin},         {u"element"_s, item.element}, {u"commandId"_s, item.commandId},
            {u"params"_s, toJson(item.params)}};
}

std::optional<ActionItem> itemFrom(const QJsonObject &json)
{
    const int kind = json.value(u"kind"_s).toInt(-1);
    if (kind < ActionItem::Command || kind > ActionItem::SelectTool)
        return {};
    ActionItem item;
    item.kind = ActionItem::Kind(kind);
    item.name = json.value(u"name"_s).toString().left(CQXActionManager::NameLimit);
    item.hasDialog = json.value(u"hasDialog"_s).toBool();
    item.showDialog = json.value(u"showDialog"_s).toBool();
    item.enabled = json.value(u"enabled"_s).toBool(true);
    item.keyword = json.value(u"keyword"_s).toString();
    item.plugin = json.value(u"plugin"_s).toString();
    item.element = json.value(u"element"_s).toInt(1);
    item.commandId = json.value(u"commandId"_s).toInt(-1);
    item.params = paramSetFromJson(json.value(u"params"_s).toObject()).value_or(ParamSet{});
    return item;
}

// Values of the program's own commands are texts in the language in which they were recorded. Their names are keys, the
// English ones.
ParamSet inLanguage(ParamSet set, Language from, Language to)
{
    const TextTable &texts = TextTable::shared();
    for (Param &param : set.params) {
        param.name = texts.translated(param.name, Language::Japanese, Language::English);
        if (param.type == ParamType::Text)
            param.value = texts.translated(param.value.toString(), from, to);
    }
    return set;
}

} // namespace

CQXActionManager::CQXActionManager(Engine &engine) : m_engine(engine) {}
CQXActionManager::~CQXActionManager() = default;

CQXActionManager::Action *CQXActionManager::find(ActionId id)
{
    const auto found = m_actions.find(id);
    return found == m_actions.end() ? nullptr : &found->second;
}

// Files

QStringList FilesOf(const ParamSet &opened)
{
    QStringList files;
    for (const int count = opened.value(u"File count"_s).toInt(); files.size() < count;) {
        const QString file = opened.value(u"File%1"_s.arg(files.size() + 1)).toString();
        if (file.isEmpty())
            break;
        files += file;
    }
    return files;
}

QString CQXActionManager::pathOf(const QString &name) const
{
    // Names may hold what file names cannot. Letters of other alphabets would take nine characters each.
    QByteArray kept = " ()";
    for (int byte = 0x80; byte <= 0xff; ++byte)
        kept += char(byte);
    const auto path = [&](const QByteArray &as) {
        return m_folder + u'/' + QString::fromUtf8(QUrl::toPercentEncoding(name, as, ".")) + suffix;
    };
    const QString before = path(" ()"); // as they were written at first
    return QFileInfo::exists(before) ? before : path(kept);
}

QStringList CQXActionManager::QueryActions() const
{
    return Each<QStringList>(
        QDir(m_folder).entryList({u"*"_s + suffix}, QDir::Files, QDir::Name),
        [&](const QString &file) { return QUrl::fromPercentEncoding(file.chopped(suffix.size()).toUtf8()); });
}

QString CQXActionManager::nameInUse(const QString &name) const
{
    for (const QString &known : QueryActions())
        if (known.compare(name, Qt::CaseInsensitive) == 0)
            return known;
    return {};
}

Result<> CQXActionManager::write(const Action &action, const QString &path) const
{
    auto items = Each<QJsonArray>(action.items, [](const ActionItem &item) { return toJson(item); });
    const QJsonObject json{
        {u"format"_s, u"action"_s},       {u"version"_s, 1},
        {u"name"_s, action.name},         {u"language"_s, action.language == Language::English ? u"en"_s : u"ja"_s},
        {u"shortcut"_s, action.shortcut}, {u"items"_s, items}};
    if (!QDir().mkpath(QFileInfo(path).path()))
        return ErrorCode::CannotOpen;
    return WriteFile(path, QJsonDocument(json).toJson());
}

Result<CQXActionManager::Action> CQXActionManager::read(const QString &path) const
{
    const Result<QByteArray> bytes = ReadFile(path, largestFile);
    if (!bytes)
        return bytes.error();
    const QJsonObject json = QJsonDocument::fromJson(*bytes).object();
    if (json.value(u"format"_s) != u"action"_s || json.value(u"version"_s).toInt() != 1 ||
        !json.value(u"items"_s).isArray() || json.value(u"items"_s).toArray().size() > mostItems)
        return ErrorCode::CannotDecode;
    Action action;
    action.name = json.value(u"name"_s).toString().left(NameLimit);
    action.language = json.value(u"language"_s) == u"en"_s ? Language::English : Language::Japanese;
    if (const QKeySequence keys(json.value(u"shortcut"_s).toString()); keys.count() == 1)
        action.shortcut = keys.toString();
    for (const QJsonValue &value : json.value(u"items"_s).toArray())
        if (const auto item = itemFrom(value.toObject()))
            action.items.append(*item);
    return action;
}

Result<ActionId> CQXActionManager::LoadAction(const QString &name)
{
    const QString known = nameInUse(name);
    if (known.isEmpty())
        return ErrorCode::NoSuchFile;
    for (const auto &[id, action] : m_actions)
        if (action.name == known)
            return id;
    auto action = read(pathOf(known));
    if (!action)
        return action.error();
    action->name = known;
    const ActionId id{++m_last};
    m_actions.emplace(id, *action);
    return id;
}

Result<ActionId> CQXActionManager::CreateAction(const QString &name)
{
    const QString wanted = name.trimmed();
    if (wanted.isEmpty() || wanted.size() > NameLimit || !nameInUse(wanted).isEmpty())
        return ErrorCode::BadArgument;
    Action action;
    action.name = wanted;
    action.language = GetLanguage();
    if (auto saved = save(action); !saved)
        return saved.error();
    const ActionId id{++m_last};
    m_actions.emplace(id, action);
    return id;
}

Result<> CQXActionManager::DeleteAction(ActionId id, bool forGood)
{
    const Action *action = find(id);
    if (!action)
        return Error(NoSuchObject);
    if (forGood && !QFile::remove(pathOf(action->name)))
        return ErrorCode::CannotWrite;
    if (m_recording == id)
        m_recording = ActionId::None;
    m_actions.erase(id);
    return {};
}

ActionInfo CQXActionManager::GetActionInfo(ActionId id) const
{
    const Action *action = find(id);
    return action ? ActionInfo{int(action->items.size()), action->shortcut} : ActionInfo{};
}

QString CQXActionManager::GetActionName(ActionId id) const
{
    const Action *action = find(id);
    return action ? action->name : QString();
}

Result<> CQXActionManager::UpdateAction(ActionId id, const ActionInfo &info, const QString &name)
{
    Action *action = find(id);
    if (!action)
        return Error(NoSuchObject);
    const QString wanted = name.trimmed(), known = nameInUse(wanted);
    if (wanted.isEmpty() || wanted.size() > NameLimit || (!known.isEmpty() && known != action->name))
        return ErrorCode::BadArgument;
    // The shortcut first: when it is taken, nothing has changed yet.
    if (info.shortcut != action->shortcut)
        for (const QString &other : QueryActions())
            if (const auto stored = read(pathOf(other));
                !info.shortcut.isEmpty() && other != action->name && stored && stored->shortcut == info.shortcut)
                return Error(EngineError::ShortcutTaken);
    Action changed = *action;
    changed.name = wanted;
    changed.shortcut = info.shortcut;
    if (auto saved = save(changed); !saved)
        return saved;
    if (pathOf(wanted) != pathOf(action->name))
        QFile::remove(pathOf(action->name));
    *action = changed;
    return {};
}

// Items

Result<ActionItem> CQXActionManager::GetActionItemInfo(ActionId id, int number) const
{
    const Action *action = find(id);
    if (!action || number < 1 || number > action->items.size())
        return Error(NoSuchObject);
    return action->items.at(number - 1);
}

// Changes the items and the file together, or neither.
template <class Change>
static Result<> changeItems(QList<ActionItem> &items, const Change &change, const std::function<Result<>()> &save)
{
    const QList<ActionItem> before = items;
    change();
    auto saved = save();
    if (!saved)
        items = before;
    return saved;
}

Result<> CQXActionManager::RecordActionItem(ActionId id, int position, const ActionItem &item)
{
    Action *action = find(id);
    if (!action)
        return Error(EngineError::NothingRecorded);
    if (position < 0 || position > action->items.size() + 1 || action->items.size() >= mostItems)
        return ErrorCode::BadArgument;
    const int at = position ? position - 1 : int(action->items.size());
    ActionItem own = item;
    own.name = own.name.left(NameLimit);
    if (action->language != GetLanguage() && own.keyword != u"Plug-in"_s)
        own.params = inLanguage(own.params, GetLanguage(), action->language);
    if (auto done = changeItems(
            action->items, [&] { action->items.insert(at, own); }, [&] { return save(*action); });
        !done)
        return done;
    m_engine.app().OnActionEvent(CqxWinApp::ActionEvent::ItemRecorded, at + 1);
    return {};
}

Result<> CQXActionManager::UpdateActionItem(ActionId id, int number, const ActionItem &item)
{
    Action *action = find(id);
    if (!action || number < 1 || number > action->items.size())
        return Error(NoSuchObject);
    return changeItems(
        action->items, [&] { action->items[number - 1] = item; }, [&] { return save(*action); });
}

Result<> CQXActionManager::DeleteActionItem(ActionId id, int number)
{
    Action *action = find(id);
    if (!action || number < 1 || number > action->items.size())
        return Error(NoSuchObject);
    return changeItems(
        action->items, [&] { action->items.removeAt(number - 1); }, [&] { return save(*action); });
}

Result<> CQXActionManager::MoveActionItem(ActionId id, int number, int position)
{
    Action *action = find(id);
    if (!action || number < 1 || number > action->items.size() || position < 1 || position > action->items.size())
        return Error(NoSuchObject);
    return changeItems(
        action->items, [&] { action->items.move(number - 1, position - 1); }, [&] { return save(*action); });
}

void CQXActionManager::RecordPlugin(PluginKind kind, const Element &element, const ParamSet &params)
{
    if (m_recording == ActionId::None || !element.recordable)
        return;
    ActionItem item;
    item.kind = kind == PluginKind::Tool ? ActionItem::SelectTool : ActionItem::Command;
    item.name = element.name.in();
    item.hasDialog = element.asks();
    item.keyword = u"Plug-in"_s;
    item.plugin = element.plugin;
    item.element = element.number;
    item.params = params;
    RecordCommand(item);
}

void CQXActionManager::RecordCommand(const ActionItem &item)
{
    if (m_recording == ActionId::None)
        return;
    if (const auto done = RecordActionItem(m_recording, 0, item); !done)
        emit failed(done.error());
}

// Recording and playing

ActionState CQXActionManager::GetActionState(ActionId id) const
{
    const Action *action = find(id);
    return action ? action->state : ActionState::Idle;
}

Result<> CQXActionManager::BeginRecordAction(ActionId id)
{
    Action *action = find(id);
    if (!action)
        return Error(NoSuchObject);
    if (m_recording != ActionId::None || action->state != ActionState::Idle)
        return Error(EngineError::Busy);
    action->state = ActionState::Recording;
    m_recording = id;
    m_engine.app().OnActionEvent(CqxWinApp::ActionEvent::Recording, 0);
    return {};
}

Result<> CQXActionManager::StopAction(ActionId id)
{
    Action *action = find(id);
    if (!action)
        return Error(NoSuchObject);
    if (m_recording == id)
        m_recording = ActionId::None;
    if (std::exchange(action->state, ActionState::Idle) != ActionState::Idle)
        m_engine.app().OnActionEvent(CqxWinApp::ActionEvent::Ended, 0);
    return {};
}

Result<> CQXActionManager::play(const ActionItem &item, Language recorded, ImageId image, QStringList &playing,
                                const Progress &progress)
{
    CqxWinApp &app = m_engine.app();
    if (!item.enabled)
        return {};
    const bool ask = item.showDialog && item.hasDialog && !(m_batch && m_batch->hideSettingDialogs);
    switch (item.kind) {
    case ActionItem::MenuCommand:
        if (item.commandId == ActionItem::StopCommand) // nobody could go on from there in a batch
            return m_batch ? app.AfterDisabled(item) : Result<>(ErrorCode::Cancelled);
        return app.ExecuteActionItem(item, {}, image);
    case ActionItem::PlayAction: {
        const auto other = LoadAction(item.keyword);
        return other ? playAll(*find(*other), playing, progress) : Result<>(other.error());
    }
    case ActionItem::SelectTool:
        return m_engine.events.StartTool(item.plugin, item.element) ? Result<>()
                                                                    : Result<>(Error(EngineError::NoPluginCommand));
    default:
        break;
    }
    if (item.keyword != u"Plug-in"_s) {
        ActionItem own = item;
        own.showDialog = ask;
        own.params = inLanguage(item.params, recorded, GetLanguage());
        return app.ExecuteActionItem(own, own.params, image);
    }
    const PluginKind kind = m_engine.plugins.filter(item.plugin, item.element) ? PluginKind::Filter
                                                                               : PluginKind::Command;
    if (!m_engine.plugins.QueryPluginElInfo(kind, item.plugin, item.element))
        return Error(EngineError::NoPluginCommand);
    if (!m_engine.plugins.State(kind, item.plugin, item.element, image).enabled)
        return app.AfterDisabled(item);
    ParamSet params = item.params;
    if (ask) {
        const auto asked = app.AskParams(*m_engine.plugins.QueryPluginElInfo(kind, item.plugin, item.element), params);
        if (!asked)
            return ErrorCode::Cancelled;
        params = *asked;
    }
    const auto done = m_engine.plugins.Run(kind, item.plugin, item.element, image, ParamSource::Given, params,
                                           progress ? progress : app.ShowWork(app.NameOf(item)));
    return done ? Result<>() : done.error();
}

Result<> CQXActionManager::playAll(const Action &action, QStringList &playing, const Progress &progress)
{
    if (playing.contains(action.name) || playing.size() > 50)
        return ErrorCode::BadArgument; // it would play itself for ever
    playing.append(action.name);
    const QList<ActionItem> items = action.items;
    const Language language = action.language;
    bool first = playing.size() == 1; // of all steps
    for (int i = 0; i < items.size(); ++i) {
        const ActionItem &item = items.at(i);
        if (!item.enabled)
            continue;
        const auto own = m_batch ? playForBatch(item, std::exchange(first, false)) : std::nullopt;
        // As by hand, each step is for the image that is in front by then.
        const Result<> done = own ? *own
                                  : play(item, language, m_engine.images.GetActiveImage(), playing,
                                         partOf(progress, i, int(items.size())));
        if (!done && m_batch && item.kind != ActionItem::PlayAction && !done.error().is(ErrorCode::Cancelled)) {
            const Error &error = done.error();
            return Error(error.code,
                         InLanguage(u"手順%1「%2」: %3", u"Step %1 \"%2\": %3")
                             .arg(QString::number(i + 1), m_engine.app().NameOf(item),
                                  error.text.isEmpty() ? m_engine.app().GetErrorText(error.code) : error.text));
        }
        if (!done)
            return done;
    }
    playing.removeLast();
    return {};
}

Result<> CQXActionManager::PlayOn(ActionId id, ImageId image, const Progress &progress)
{
    const Action *action = find(id);
    if (!action)
        return Error(NoSuchObject);
    m_engine.images.SetActiveImage(image);
    if (m_batch)
        if (const Result<> planned = planJob(*action, image); !planned)
            return planned;
    const auto over = qScopeGuard([this] { endJob(); });
    QStringList playing;
    return playAll(*action, playing, progress);
}

Result<> CQXActionManager::PlayActionItem(ActionId id, int number)
{
    const auto item = GetActionItemInfo(id, number);
    if (!item)
        return item.error();
    (void)m_engine.events.SettleTool();
    QStringList playing{find(id)->name};
    return play(*item, find(id)->language, m_engine.images.GetActiveImage(), playing, {});
}

Result<> CQXActionManager::PlayAction(ActionId id, int from)
{
    Action *action = find(id);
    if (!action)
        return Error(NoSuchObject);
    if (action->state != ActionState::Idle)
        return Error(EngineError::Busy);
    if (from < 1 || from > action->items.size())
        return ErrorCode::BadArgument;
    action->state = ActionState::Playing;
    m_engine.app().OnActionEvent(CqxWinApp::ActionEvent::Playing, from);
    QMetaObject::invokeMethod(
        this, [=, this] { playNext(id, from); }, Qt::QueuedConnection);
    return {};
}

void CQXActionManager::playNext(ActionId id, int number)
{
    const Action *action = find(id);
    if (!action || action->state != ActionState::Playing)
        return; // stopped meanwhile
    m_engine.app().OnActionEvent(CqxWinApp::ActionEvent::ItemPlaying, number);
    const Result<> done = PlayActionItem(id, number);
    if (!done && done.error().code != int(ErrorCode::Cancelled))
        emit failed(done.error());
    if (done && find(id) && number < find(id)->items.size())
        QMetaObject::invokeMethod(
            this, [=, this] { playNext(id, number + 1); }, Qt::QueuedConnection);
    else
        (void)StopAction(id);
}

// Exchange

Result<QString> CQXActionManager::ImportAction(const QString &path)
{
    auto action = read(path);
    if (!action)
        return action.error();
    if (action->name.trimmed().isEmpty())
        action->name = QFileInfo(path).completeBaseName();
    action->name = FreeName(action->name.trimmed().left(NameLimit - 6),
                            [&](const QString &name) { return !nameInUse(name).isEmpty(); });
    action->shortcut.clear(); // it may mean something else here
    if (auto saved = save(*action); !saved)
        return saved.error();
    return action->name;
}

Result<> CQXActionManager::ExportAction(const QString &path, const QString &name) const
{
    const QString known = nameInUse(name);
    if (known.isEmpty())
        return ErrorCode::NoSuchFile;
    auto action = read(pathOf(known));
    return action ? write(*action, path) : action.error();
}

} // namespace engine
