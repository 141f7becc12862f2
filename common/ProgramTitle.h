#pragma once

#include <QStringList>

class QHBoxLayout;

// How users know the program. Only its main window has the name in its title: the toolkit's own name for programs
// stands behind the title of every dialog, and cuts those of small ones.
void SetProgramName(const QString &name);
QString ProgramName();

// The head of a program's version box: its picture, its name in large letters, and lines below it.
QHBoxLayout *MakeProgramTitle(const QString &icon, const QStringList &lines);
