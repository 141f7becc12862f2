#pragma once

#include "imaging/engine/Engine.h"

#include <QObject>

class CommandRegistry;
struct CommandTables;

namespace retouch {

class CFOTENZAView;
class CMainFrame;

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

    void OpenFiles(const QStringList &paths);
    bool SaveImage(CFOTENZAView &view);
    bool SaveImageAs(CFOTENZAView &view);
    bool MayClose(CFOTENZAView &view); // asks about changes; false: stay

    // Runs a command or filter of the engine on the image in front.
    void RunElement(const engine::PluginCommand &command);

private:
    void BindDocumentCommands();
    void BindImageCommands();
    void BindViewCommands();
    void BindElements();
    bool Write(CFOTENZAView &view, const QString &path);
    void Bind(int command, std::function<void(CFOTENZAView &)> run,
              std::function<bool(CFOTENZAView &)> possible = {}); // of the image in front

    engine::Engine m_engine;
    std::unique_ptr<CommandTables> m_tables;
    std::unique_ptr<CommandRegistry> m_commands;
    std::unique_ptr<CMainFrame> m_frame;
};

} // namespace retouch
