#pragma once

#include "imaging/engine/Engine.h"

class QWidget;

namespace retouch {

// Recorded actions as files of their own. Failures are told.
QString ImportActionFile(engine::Engine &engine, QWidget *owner); // its name among the others, "" for none
void ExportActionFile(engine::Engine &engine, const QString &name, QWidget *owner);

} // namespace retouch
