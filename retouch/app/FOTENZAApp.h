#pragma once

#include "imaging/engine/Engine.h"
#include "imaging/engine/tools/HandleBox.h"
#include "retouch/app/BoardTrip.h"
#include "retouch/app/ImageFiles.h"
#include "retouch/app/MovedParts.h"
#include "retouch/commands/AppOptions.h"

#include <QObject>

class CommandRegistry;
class StatusWork;
struct CommandState;
struct CommandTables;

namespace retouch {

class CFOTENZAView;
class CMainFrame;
struct ImageCommand;
struct ImageContext;

// The retouch program: its engine, its window and the open images.
class CFOTENZAApp : public QObject, public engine::CqxWinApp
{
    Q_OBJECT
public:
    CFOTENZAApp();
    ~CFOTENZAApp() override;

    engine::Engine &GetEngine() { return m_engine; }
    CMainFrame &MainFrame() const { return *m_frame; }
    CommandRegistry &Commands() const { return *m_commands; }
    ImageFiles &Files() { return m_files; }
    BoardTrip &Trip() { return m_trip; }
    MovedParts &Moved() { return m_moved; }

    AppOptions &GetOptions() { return m_options; }
    void TellMessages();
    void ApplyOptions(const AppOptions &options); // language, colours and what else shows at once

    // ---- Images and their files
    // Files to open or to print, or a picture that the board editor hands over. False: all was printing.
    bool TakeCommandLine(const QStringList &words);
    QList<QStringList> TakeWaiting() { return std::exchange(m_waiting, {}); } // that the user was not free for
    CFOTENZAView *ShowImage(engine::ImageId image);                           // in a window of its own
    CFOTENZAView *ViewOf(engine::ImageId image) const;                        // the first; null without any
    static void Activate(CFOTENZAView &view);
    void NewImage();
    Result<> MakeImage(const QString &title, const engine::PageSpec &first);
    bool CloseAll();
    void Record(int command, const engine::ParamSet &params = {}, bool hasDialog = false); // into the action

    // ---- What the engine asks for
    bool OpenImageDocument(engine::ImageId image) override;
    bool CloseImage(engine::ImageId image) override;
    QList<engine::ImageId> GetOpenImages() const override;
    Result<> PrintPages(engine::ImageId image, const engine::ParamSet &params) override;
    Result<> PrintFile(const QString &path); // all its pages, without a question
    Result<> AddToAlbum(engine::ImageId image) override;
    bool HasScanner() const override;
    Result<QImage> Scan() override; // one page
    void Obey(const engine::ViewWish &wish) override;
    std::optional<engine::TextLayer> EditText(const engine::TextLayer &text) override;

    // Off, commands take what their dialogs would propose: the way of tests and of work without a user.
    void ShowDialogs(bool on) { m_asks = on; }
    bool ShowsDialogs() const { return m_asks; }
    // On the image in front. What is given already is not asked again, unless it is to be looked at.
    // False when it could not run or the user did not want it.
    bool RunCommand(const ImageCommand &command, const engine::ParamSet &given = {}, bool ask = true);

    // What recorded actions ask for
    void OnActionEvent(ActionEvent event, int item) override;
    Result<> ExecuteActionItem(const engine::ActionItem &item, const engine::ParamSet &params,
                               engine::ImageId image) override;
    bool NeedsWindow(const engine::ActionItem &item) const override;
    Result<> AfterDisabled(const engine::ActionItem &item) override;
    std::optional<engine::ParamSet> AskParams(const engine::Element &element,
                                              const engine::ParamSet &suggested) override;
    Progress ShowWork(const QString &name) override;
    QString GetErrorText(int code) const override;
    QString GetCommandKeyword(int id) const override;
    QString NameOf(const engine::ActionItem &item) const override;
    int DispatchPluginAPI(int id, const QVariantList &arguments, QVariant *answer) override;
    // What numbered services leave until another one ends it.
    struct ServiceState
    {
        std::vector<std::unique_ptr<StatusWork>> work; // levels of progress
        QString boxOwner;                              // "": there is no frame over the image
        engine::HandleBox box;
    };
    ServiceState &Services() { return m_services; }

    void ChooseFirstOperation(); // at the start, when nothing else is to be opened

    // Runs a command or filter of the engine on the image in front.
    void RunElement(const engine::PluginCommand &command);

private:
    std::unique_ptr<CMainFrame> BuildWindow();
    void RenewWindow();
    void BindDocumentCommands();
    void BindRecentFiles();
    void BindPrinting();
    void BindOptions();
    QImage ThumbnailOf(const QString &path, QSize size) const; // for file dialogs, as far as the options allow
    void BindImageCommands();
    void BindViewCommands();
    void BindElements();
    void JoinChoices(); // menus show a dot at the one that holds
    Result<> RunOnPages(const engine::PluginCommand &command, const engine::Element &element, CFOTENZAView &view);
    bool ShowMarkedPage(CFOTENZAView &view); // false: the user does not want to go on
    void RunBatch();
    void ShowReport(const engine::BatchReport &report, const engine::BatchOptions &options);
    void BindActions();
    void BindAids();
    void ShowWindowList();
    Result<> Travel(int command, engine::ImageId image); // Undo or Redo
    void ClearHistory();                                 // of all images
    bool HasOtherView(const CFOTENZAView &view) const;   // of the same image
    Result<> BeginImage(engine::PageSpec spec, const std::function<Result<>(engine::ImageId, engine::PageId)> &finish);
    Result<> PasteNewImage();
    bool AskFor(const ImageCommand &command, ImageContext &context); // its parameters; false: cancelled
    std::optional<engine::ParamSet> AskForFiles(const ImageCommand &command, const ImageContext &context);
    void GiveUp(const Error &error);
    bool ReplaceMarkedPages(const ImageCommand &command, engine::ImageId image);
    // Work on one marked page after the other, each in front and without the marks, in recorded actions, too.
    void ShowPasted(CFOTENZAView &view);
    Result<> OnEachMarkedPage(engine::ImageId image, const std::function<Result<>()> &work);
    std::optional<engine::ParamSet> AskForPage(const ImageCommand &command, const ImageContext &context);
    void Bind(int command, std::function<void(CFOTENZAView &)> run, std::function<bool(CFOTENZAView &)> possible = {},
              const Caption &otherwise = {}); // of the image in front

    engine::Engine m_engine;
    AppOptions m_options;
    ImageFiles m_files;
    BoardTrip m_trip;
    MovedParts m_moved;
    QList<QStringList> m_waiting;
    int m_newImages = 0;
    bool m_asks = false;
    // How recorded commands of the program itself are done again, by keyword.
    QHash<QString, std::function<Result<>(const engine::ParamSet &, engine::ImageId, bool ask)>> m_players;
    ServiceState m_services;
    engine::BatchOptions m_batch; // as they were chosen last
    Result<> m_outcome;           // of the menu command that an action plays
    bool m_sameParams = true;     // marked pages share what one dialog asked
    std::unique_ptr<CommandTables> m_tables;
    std::unique_ptr<CommandRegistry> m_commands;
    std::unique_ptr<CMainFrame> m_frame;
};

QString OpenFilters(engine::Engine &engine); // all formats that can be opened, for file dialogs
// Of a command that needs an image.
::CommandState StateWithImage(bool there, bool possible = true);

} // namespace retouch
