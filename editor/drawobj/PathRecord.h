#pragma once

#include "editor/drawobj/PathDiagram.h"

class CArchive;
class OldUnits;

// A stored outline: a count of 16 bits, then each point with its type. Longer ones are refused when they are stored.
void SerializePath(CArchive &ar, CPathDiagram &path);
void ConvertPath(CPathDiagram &path, const OldUnits &units);
