#pragma once

#include "imaging/engine/Element.h"
#include "imaging/engine/ImageManager.h"

#include <QObject>

namespace engine {

// One step of a recorded action. It owns its parameters: copying an item copies them.
struct ActionItem
{
    enum Kind { Command = 0, MenuCommand = 1, PlayAction = 2, SelectTool = 3 };
    static constexpr int StopCommand = 33557; // a menu command that ends the playing

    Kind kind = Command;
    QString name; // as the panel shows it; of PlayAction: the action
    bool hasDialog = false, showDialog = false, enabled = true;
    QString keyword; // of the command; "Plug-in" for the engine's own elements
    QString plugin;
    int element = 1, commandId = -1;
    ParamSet params;
    bool operator==(const ActionItem &) const = default;
};

// What a recorded "open" brings; it may count more files than it names.
QStringList FilesOf(const ParamSet &opened);

struct ActionInfo
{
    int itemCount = 0;
    QString shortcut; // as QKeySequence writes it
};

enum class ActionState : quint8 { Idle, Playing, Recording };

struct BatchOptions
{
    enum Source : quint8 { Folder, OpenImages };
    enum After { Nothing, SaveInPlace, SaveElsewhere };
    enum Naming : quint8 { KeepName, NameAndNumber, NumberAndName };
    enum OnError : quint8 { Stop, Log };

    QString actionName;
    bool ignoreOpenCommand = true; // many actions begin with it, and the batch brings its own pictures
    bool ignoreSaveAsCommand = false, hideSettingDialogs = true;
    Source sourceKind = Folder;
    QString sourceFolder;
    bool includeSubfolders = false;
    bool allPages = false; // else as the action goes
    After afterProcessing = Nothing;
    QString destFolder;
    bool keepFolderHierarchy = false;
    bool closeAfterProcessing = true; // else the pictures stay open in windows
    bool overwrite = false;           // files that are already at the destination
    Naming namingMode = KeepName;
    QString fixedName, serialStart = QStringLiteral("1");
    bool changeFileType = false;
    Format format;
    OnError errorMode = Stop;
    QString logFile;
    bool operator==(const BatchOptions &) const = default;
};

struct BatchReport
{
    struct Failure
    {
        QString file;
        Error error;
    };
    int done = 0;
    QStringList written;
    QList<Failure> failures;
    QList<Failure> losses; // files that were saved without all that they had
    QStringList renamed;   // new files that got another name, because there was one already
};

// Recorded actions: stored one file each, played on any image, run over folders.
class CQXActionManager : public QObject
{
    Q_OBJECT

public:
    static constexpr int NameLimit = 100, TypedNameLimit = 50;
    explicit CQXActionManager(Engine &engine);
    ~CQXActionManager() override;
    void InitManager(const QString &folder) { m_folder = folder; }

    QStringList QueryActions() const;
    Result<ActionId> LoadAction(const QString &name);
    Result<ActionId> CreateAction(const QString &name);
    Result<> DeleteAction(ActionId action, bool forGood); // false: only released
    ActionInfo GetActionInfo(ActionId action) const;
    QString GetActionName(ActionId action) const;
    Result<> UpdateAction(ActionId action, const ActionInfo &info, const QString &name); // 1110: the key is taken

    ActionState GetActionState(ActionId action) const;
    Result<> BeginRecordAction(ActionId action);
    Result<> StopAction(ActionId action);
    // One event after another: the window stays alive, and stopping works between items.
    Result<> PlayAction(ActionId action, int from = 1);
    Result<> PlayActionItem(ActionId action, int number);
    Result<> PlayOn(ActionId action, ImageId image, const Progress &progress = {}); // all items, then returns

    Result<ActionItem> GetActionItemInfo(ActionId action, int number) const;
    Result<> RecordActionItem(ActionId action, int position, const ActionItem &item); // 0 appends, n inserts at n
    Result<> UpdateActionItem(ActionId action, int number, const ActionItem &item);
    Result<> DeleteActionItem(ActionId action, int number);
    Result<> MoveActionItem(ActionId action, int number, int position);
    // What a plug-in's run adds to the action that is being recorded, if any.
    // What is recorded in its life is taken back unless keep() was called.
    class AllOrNothing
    {
    public:
        explicit AllOrNothing(CQXActionManager &actions)
            : m_actions(actions), m_action(actions.m_recording), m_items(actions.GetActionInfo(m_action).itemCount)
        {}
        ~AllOrNothing()
        {
            while (!m_kept && m_actions.GetActionInfo(m_action).itemCount > m_items)
                if (!m_actions.DeleteActionItem(m_action, m_actions.GetActionInfo(m_action).itemCount))
                    break;
        }
        Q_DISABLE_COPY(AllOrNothing)
        void keep() { m_kept = true; }

    private:
        CQXActionManager &m_actions;
        ActionId m_action;
        int m_items;
        bool m_kept = false;
    };
    void RecordPlugin(PluginKind kind, const Element &element, const ParamSet &params);
    void RecordCommand(const ActionItem &item); // likewise, of the application

    Result<QString> ImportAction(const QString &path); // gives the name, made unique
    Result<> ExportAction(const QString &path, const QString &name) const;

    Result<BatchReport> ExecuteBatchProcess(const BatchOptions &options, const Progress &progress = {});
    bool IsRecording() const { return m_recording != ActionId::None; }
    bool IsBatchRunning() const { return m_batch; }
    // Those that the action of a batch works with: the image of the batch first, then what it has opened.
    QList<ImageId> GetBatchImages() const { return m_job.images; }
    void NotifyBatchUses(ImageId image)
    {
        if (m_batch && image != ImageId::None && !m_job.images.contains(image))
            m_job.images += image;
    }
    // An item of the application has saved only a part of a file's pictures: the batch tells it.
    void NotifyPartSaved() { m_partSaved = true; }
    bool TakePartSaved() { return std::exchange(m_partSaved, false); }

signals:
    void failed(const Error &error); // while recording or playing, after the call for it has returned

private:
    struct Action
    {
        QString name, shortcut;
        Language language = Language::Japanese;
        QList<ActionItem> items;
        ActionState state = ActionState::Idle;
    };
    Action *find(ActionId action);
    const Action *find(ActionId action) const { return const_cast<CQXActionManager *>(this)->find(action); }
    QString pathOf(const QString &name) const;
    QString nameInUse(const QString &name) const;
    Result<> write(const Action &action, const QString &path) const;
    Result<Action> read(const QString &path) const;
    Result<> save(const Action &action) const { return write(action, pathOf(action.name)); }
    Result<> play(const ActionItem &item, Language recorded, ImageId image, QStringList &playing,
                  const Progress &progress);
    Result<> playAll(const Action &action, QStringList &playing, const Progress &progress);
    void playNext(ActionId action, int number);
    QList<ActionItem> allItems(const Action &action, QStringList &seen); // with those of the actions that it plays
    QString wordOf(const ActionItem &item) const;
    bool endsOnItsImage(const QList<ActionItem> &items, bool opensItself, bool copiesItself) const;
    Result<> planJob(const Action &action, ImageId image);
    std::optional<Result<>> playForBatch(const ActionItem &item, bool first); // what a batch does in its own way
    void closeInBatch(ImageId image);
    void endJob();

    Engine &m_engine;
    QString m_folder;
    std::map<ActionId, Action> m_actions;
    quint32 m_last = 0;
    ActionId m_recording = ActionId::None;
    const BatchOptions *m_batch = nullptr;
    // One image of a batch. It brings and closes that itself, and leaves out the steps that did so when they were
    // recorded; other images, such as a logo, are opened and closed.
    struct BatchJob
    {
        QList<ImageId> images, before; // before: those that others have open
        bool opensItself = false, copiesItself = false;
    };
    BatchJob m_job;
    bool m_partSaved = false;
};

} // namespace engine
