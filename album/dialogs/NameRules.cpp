/*
 * Checks texts and names and tells the user why one is refused. CheckName stops at the first
 * objection, so one call shows at most one message.
 */
#include "album/dialogs/NameRules.h"

#include "common/Messages.h"
#include "platform/CompareKey.h"
#include "platform/Paths.h"

using namespace Qt::StringLiterals;

namespace album {

bool CheckText(QWidget *owner, const QString &text)
{
    if (!text.contains(u',') && !text.contains(u'<') && !text.contains(u'>'))
        return true;
    AppMessageBox(owner, u"以下の文字を使用することはできません。\n , < >"_s, QMessageBox::Warning);
    return false;
}

// The others must not include the item's own present name, or keeping it would count as taken.
bool CheckName(QWidget *owner, const QString &name, const QStringList &others, const QString &taken)
{
    // Blanks alone count as empty; otherwise the name keeps its outer spaces.
    if (name.trimmed().isEmpty()) {
        ShowError(owner, Error(25));
        return false;
    }
    if (!CheckText(owner, name))
        return false;
    if (std::ranges::any_of(others, [&name](const QString &other) { return SameText(other, name); })) {
        AppMessageBox(owner, taken, QMessageBox::Warning);
        return false;
    }
    return true;
}

QString MakeFreeName(const QString &base, const QStringList &others)
{
    return FreeName(base, [&](const QString &name) { return others.contains(name); }, {.first = 1});
}

} // namespace album
