#pragma once

#include <QString>

class QWidget;

// Shows a page of the help in the user's browser.
void OpenHelp(QWidget *owner, const QString &page); // "index.html", or "index.html#print" for a place on it
