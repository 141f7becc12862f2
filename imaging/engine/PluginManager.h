#pragma once

#include "imaging/engine/FilterElement.h"
#include "imaging/engine/formats/FormatElement.h"
#include "imaging/engine/tools/ToolElement.h"

namespace engine {

struct PluginInfo
{
    QString title;
    int elementCount = 0;
    QString version;
};

// What a run over pages did.
struct RunReport
{
    QList<std::pair<int, QString>> skipped; // page numbers and names where the command cannot work
};

// How parameters come to a run.
enum class ParamSource { Ask, Given, Defaults };

// Every format, command, filter and tool, under the name of its plug-in and the number of its element, from 1.
class CQXPluginManager
{
public:
    explicit CQXPluginManager(Engine &engine);
    ~CQXPluginManager();

    QStringList QueryPluginIDs(PluginKind kind) const;
    Result<PluginInfo> QueryPluginInfo(PluginKind kind, const QString &plugin) const;
    Result<Element> QueryPluginElInfo(PluginKind kind, const QString &plugin, int element) const;
    // The values that a dialog proposes for the active page of an image, such as its present size.
    ParamSet Suggest(PluginKind kind, const QString &plugin, int element, ImageId image) const;

    const FilterElement *filter(const QString &plugin, int element = 1) const;
    const ToolElement *tool(const QString &plugin, int element = 1) const;
    const QList<ToolElement> &tools() const { return m_tools; }
    FormatRegistry &formats() { return m_formats; }

    // Runs a command or filter on the marked pages of an image, else on its active page, as one undo step. Pages
    // where a filter cannot work are skipped and reported; any other failure takes everything back.
    Result<RunReport> Run(PluginKind kind, const QString &plugin, int element, ImageId image,
                          ParamSource source = ParamSource::Defaults, const ParamSet &params = {},
                          const Progress &progress = {});
    CommandState State(PluginKind kind, const QString &plugin, int element, ImageId image) const;

private:
    const Element *find(PluginKind kind, const QString &plugin, int element) const;
    ParamSet suggest(PluginKind kind, const Element &element, ImageId image, PageId page) const;
    QList<const Element *> all(PluginKind kind) const;
    Engine &m_engine;
    FormatRegistry m_formats;
    QList<CommandElement> m_commands;
    QList<FilterElement> m_filters;
    QList<ToolElement> m_tools;
};

} // namespace engine
