#pragma once

#include "editor/drawobj/PropInfo.h"

struct TextStyleSet;

// Between the attributes that the property pages edit and the default styles of new objects.
void LoadTextStyle(PROPINFO &info, const TextStyleSet &text);
void ApplyChanges(ObjectStyle &style, const PROPINFO &changes);
void ApplyChanges(TextStyleSet &text, const PROPINFO &changes);
