#pragma once

#include "platform/Result.h"

#include <QStringList>

// Writes a template that has the paper, cover and master pages of a design, and behind them the pages of several
// templates in that order. None of those files changes. Answers the templates that could not be read.
Result<QStringList> BuildMyTemplate(const QString &path, const QString &design, const QStringList &templates);
