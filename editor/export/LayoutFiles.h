#pragma once

#include "editor/export/PageExport.h"

#include <QString>

class CMultiDoc;
class QWidget;

// The pictures and texts that a board shows, as files: for everybody who goes on working with them elsewhere.
bool HasLayoutFiles(const CMultiDoc &board);
// Copies them into a new folder with one folder for each page, and answers it. After a failure nothing is left.
Result<QString> SaveLayoutFiles(const CMultiDoc &board, const QString &folder, const Progress &progress = {});
void SaveLayoutWithDialog(const CMultiDoc &board, QWidget *parent);
