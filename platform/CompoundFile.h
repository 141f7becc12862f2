#pragma once

#include <QByteArray>
#include <QByteArrayView>
#include <QString>

// The streams at the top of a compound document, the form in which other programs' data lie inside files. Null when
// there is none of that name, or the document is damaged there.
QByteArray ReadCompoundStream(QByteArrayView document, const QString &name);
