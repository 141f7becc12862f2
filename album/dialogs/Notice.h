#pragma once

#include <QString>

class QWidget;

namespace album {

// Tells that something went well, in the middle of the window, and goes by itself.
void ShowNotice(QWidget *owner, const QString &text);

} // namespace album
