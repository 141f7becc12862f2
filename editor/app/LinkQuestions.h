#pragma once

#include "common/Messages.h"

#include <QString>

class CMultiDoc;
class QWidget;

// Before a board goes to paper or into another file: pictures whose files changed are shown as they are now, and the
// user decides about files that are missing. clicked: also sounds and documents that a click brings. False: not now.
bool GoOnWithLinks(QWidget *owner, const CMultiDoc &board, const QString &question, bool clicked = false);

// Files that a board was to take in, but could not.
void TellWhatStaysLinked(QWidget *owner, const QStringList &files);

// Files that the board only names, and that others who open it there cannot read. Each is told once. True: the board
// shall hold them.
bool AskToShowOthers(QWidget *owner, const CMultiDoc &board, QStringList &known);

// Slides are often shown on another computer, which lacks linked films and sounds. Yes: the file shall hold them.
Reply AskForMediaInFile(QWidget *owner, const CMultiDoc &board);
