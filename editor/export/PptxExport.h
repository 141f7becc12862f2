#pragma once

#include "editor/export/PageExport.h"

// The board as slides for PowerPoint: master pages become layouts, all other pages slides whose texts, shapes and
// pictures can be edited there. Hidden pages become hidden slides. Answers the sounds that could not come along.
Result<QStringList> ExportPptx(const CMultiDoc &board, const QString &path, const Progress &progress = {});
