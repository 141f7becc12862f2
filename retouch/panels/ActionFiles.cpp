/*
 * Moves recorded actions to and from files: chooseFile asks for a path, starting in the documents
 * folder, and the engine's action manager does the reading or writing.
 */
#include "retouch/panels/ActionFiles.h"

#include "common/FileDialog.h"
#include "common/Messages.h"
#include "platform/Paths.h"

#include <QStandardPaths>

using namespace engine;

namespace retouch {

static QString chooseFile(QWidget *owner, int title, bool save, const QString &name = {})
{
    const TextTable &texts = TextTable::shared();
    FileDialogRequest request;
    request.save = save;
    request.title = texts.text(title);
    request.folder = QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation);
    request.name = name;
    request.filters = texts.text(318) + u'|';
    return PromptFileName(owner, request);
}

// Both no choice and a failure give an empty name, but a failure has been shown by then.
QString ImportActionFile(Engine &engine, QWidget *owner)
{
    const QString path = chooseFile(owner, 320, false);
    if (path.isEmpty())
        return {};
    const auto name = engine.actions.ImportAction(path);
    return ShowFailure(owner, name, path) ? QString() : *name;
}

// The action's name, passed through AsFileName, is proposed as the file name.
void ExportActionFile(Engine &engine, const QString &name, QWidget *owner)
{
    const QString path = chooseFile(owner, 319, true, AsFileName(name));
    if (!path.isEmpty())
        ShowFailure(owner, engine.actions.ExportAction(path, name), path);
}

} // namespace retouch
