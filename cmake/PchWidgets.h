#pragma once

#include "cmake/PchCore.h"

#include <QtWidgets/QtWidgets>
