#pragma once

#include <QStringList>

class QWidget;

namespace album {

constexpr int longestItemName = 49, longestValue = 255, longestNumber = 9; // as users type them

// Texts of lists and records cannot hold "," "<" and ">". False, with a message, when one does.
bool CheckText(QWidget *owner, const QString &text);
// The same for a name, which must not be empty nor among the others; taken is what to say then.
bool CheckName(QWidget *owner, const QString &name, const QStringList &others, const QString &taken);
// "新しい情報", then "新しい情報(1)".
QString MakeFreeName(const QString &base, const QStringList &others);

} // namespace album
