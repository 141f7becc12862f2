#pragma once

#include "imaging/effects/EffectValues.h"

int EffectCommandOf(effects::FilterType type); // 0: none gives it
