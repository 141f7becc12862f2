#pragma once

#include <QSize>

class QDialog;

// What every dialog gets when it opens, whoever built it: Tab goes through it as it is read, and one that is larger
// than the room for it scrolls above its buttons.
void PrepareDialog(QDialog &dialog, QSize room);
