#pragma once

#include <QStringList>

class QWidget;

namespace album {

// Tells that something went well, in the middle of the window, and goes by itself. The first line may say what it is
// about.
void ShowNotice(QWidget *owner, const QString &text, const QString &about = {});

// "次のファイルは...": what happened to these files.
void TellOfFiles(QWidget *owner, const QString &what, const QStringList &files);
void TellFilesAreMissing(QWidget *owner);

} // namespace album
