#pragma once

#include <QColor>
#include <QString>

class QWidget;

// What drawing and measuring the controls of the look share.

QColor mixed(const QColor &a, const QColor &b, double part);

// The tabs of panels at the edge of a window are the panels' titles.
bool isPanelTitle(const QWidget *tabs);

// What stands in a tab behind a wide space says something about the thing that the tab names, in soft text.
std::pair<QString, QString> partsOf(const QString &tab);
