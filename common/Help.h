#pragma once

#include <QString>

class QWidget;

// Shows a page of the help in the user's browser.
void OpenHelp(QWidget *owner, const QString &page); // "index.html", or "index.html#print" for a place on it

// The section of a page that tells of all the words, best in its title; "" for none.
QString FindInHelp(const QString &html, const QString &words);
// Shows that section, or the page from its beginning.
void SearchHelp(QWidget *owner, const QString &page, const QString &words);
