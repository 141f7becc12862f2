#pragma once

#include <QStringList>

class QHBoxLayout;

// The head of a program's version box: its picture, its name in large letters, and lines below it.
QHBoxLayout *MakeProgramTitle(const QString &icon, const QStringList &lines);
