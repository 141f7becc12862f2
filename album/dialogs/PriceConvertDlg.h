#pragma once

#include "albumdb/Convert.h"

class QWidget;

namespace album {

// Cabinets of former versions know one price: whether it includes the tax. Unknown: the user closed the question.
PriceKind AskPriceKind(QWidget *owner, const QString &cabinet);

} // namespace album
