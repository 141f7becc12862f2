#pragma once

#include "imaging/engine/tools/ToolElement.h"

#include <QObject>

namespace engine {

// A command or tool that a number stands for in menus and shortcuts.
struct PluginCommand
{
    PluginKind kind = PluginKind::Command;
    int element = 1;
    QString name; // of the plug-in
    bool operator==(const PluginCommand &) const = default;
};

// What changed about the program, for tools and panels.
enum class Update {
    ActiveImage = 1,
    ActivePage = 2,
    EditTarget = 4,
    Guides = 32,
    Page = 64,
    PaintColors = 0x100,
    LengthUnit = 0x200,
    DocumentOpened = 0x400,
    ImageReleased = 0x800,
    ViewSettings = 0x1000,
    Look = 0x2000,
};

// Input of a view for the tool in hand.
struct ViewEvent
{
    enum Kind { Press, Move, Release, Hover, Key, Leave } kind = Hover;
    ImageId image = ImageId::None;
    PageId page = PageId::None;
    ToolEvent pointer = {};
    int key = 0;
};

// The tool in hand, what reaches it, and the numbers of plug-in commands.
class CQXEventManager : public QObject
{
    Q_OBJECT

public:
    explicit CQXEventManager(Engine &engine);
    ~CQXEventManager() override;

    // Commands have 20000 to 20999, tools 21000 to 21999 in the order of their groups. A number given in an earlier
    // run stays: settings and recorded actions name it.
    Result<PluginCommand> GetCommandInfo(int id) const;    // 601 when nothing has that number
    int FindCommandID(const PluginCommand &command) const; // 0 = none
    Result<> AddPluginCommandInfo(int id, const PluginCommand &command);
    void AssignCommandIDs();

    bool StartTool(const QString &plugin, int element); // false: there is none, or the last one still waits
    bool EndTool();
    bool ApplyTool();
    void CancelTool();
    void StepToolBack(); // what its last drag did, or all of it when there was one
    // What the tool shows on a page without being done, as a transformation. Commands settle it first: else they would
    // become a part of its undo step, and Esc would take them back as well.
    bool HasToolBegun(ImageId image) const;
    // False: it could not be applied.
    bool SettleTool() { return !m_tool || m_pressed || !m_tool->hasBegun() || ApplyTool(); }
    const ToolElement *CurrentTool() const { return m_element; }
    Tool *tool() const { return m_tool.get(); }
    PageId toolPage() const { return m_page; }    // that it works on
    ParamSet &toolOptions() { return m_options; } // of the tool in hand; each tool keeps its own
    void KeepToolOptions();                       // also for the next run, with the values of the application
    ToolContext contextFor(ImageId image, PageId page) const { return {m_engine, image, page, m_options}; }

    // Answers 0 when it was handled, 16 when nobody wanted it, else the error.
    int NotifyEvent(const ViewEvent &event);
    void NotifyUpdate(Update what, ImageId image = ImageId::None, PageId page = PageId::None);

signals:
    void updated(Update what, ImageId image, PageId page);
    void toolChanged();
    void overlayChanged(PageId page);

private:
    Engine &m_engine;
    QList<std::pair<int, PluginCommand>> m_ids;
    const ToolElement *m_element = nullptr;
    std::unique_ptr<Tool> m_tool;
    ParamSet m_options;
    ImageId m_image = ImageId::None;
    PageId m_page = PageId::None;
    bool m_pressed = false;
};

} // namespace engine
