#pragma once

#include <QStringList>

#include <functional>

class QMimeData;

// The files among what was dropped or lies on the clipboard.
QStringList FilesOf(const QMimeData &data);
// Its text. Some programs give it as HTML only.
QString TextOf(const QMimeData &data);

// Answers again and again whether the clipboard holds something. Another program that copied and is busy now can let
// its asker wait for seconds, so it is asked once for each copy, and seldom while it gives no answer.
std::function<bool()> ClipboardQuestion(std::function<bool(const QMimeData &)> holds);
