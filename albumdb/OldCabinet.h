#pragma once

#include "albumdb/Types.h"

// Fills an empty cabinet of the present layout from the tables of an earlier one, whose version decides what their
// texts mean. Albums, information items and categories of equal names become one; rows that hang on nothing stay out.
void FillFromOldCabinet(CKdDatabase &old, const QString &version, CKdDatabase &cabinet, const Progress &progress);
