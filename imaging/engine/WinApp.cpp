/*
 * Makes the default names of images, pages and layers from the shared text table, and tells which
 * action items need a window.
 */
#include "imaging/engine/WinApp.h"

#include "imaging/engine/ActionManager.h"

namespace engine {

QString CqxWinApp::GetDefaultNameTemplate(NameKind kind) const
{
    const TextTable &texts = TextTable::shared();
    // Looked up by NameKind, so the order must follow that enum: Image takes 798, QuickMask 154.
    constexpr int ids[] = {798, 144, 139, 137, 145, 138, 154};
    const QString text = texts.text(ids[int(kind)]);
    return kind == NameKind::Copy ? QStringLiteral("%s") + text : text;
}

QString CqxWinApp::DefaultName(NameKind kind, int number) const
{
    return GetDefaultNameTemplate(kind).replace(QStringLiteral("%d"), QString::number(number));
}

bool CqxWinApp::NeedsWindow(const ActionItem &item) const
{
    return item.kind == ActionItem::MenuCommand && item.commandId != ActionItem::StopCommand;
}

QString CqxWinApp::NameOf(const ActionItem &item) const
{
    return item.name;
}

} // namespace engine
