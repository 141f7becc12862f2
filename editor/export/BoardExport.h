#pragma once

#include <QStringList>

class CMultiDoc;
class QWidget;

// Asks when some of these files, which would leave the house with the board, lie elsewhere.
bool MayTakeAlong(const CMultiDoc &board, const QStringList &files, QWidget *parent);

// Saving a board as slides or as web pages, with its questions, progress and messages. Each answers what was done, for
// the status bar; "" for nothing.
QString SaveAsPptx(const CMultiDoc &board, const QString &path, QWidget *parent);
QString SaveAsHtml(const CMultiDoc &board, const QString &path, QWidget *parent);
// These ask for the file first.
QString ExportPptxWithDialog(const CMultiDoc &board, QWidget *parent);
QString ExportHtmlWithDialog(const CMultiDoc &board, QWidget *parent);
