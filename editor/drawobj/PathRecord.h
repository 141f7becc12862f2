#pragma once

#include "editor/drawobj/PathDiagram.h"
#include "editor/drawobj/SerializeData.h"

class CArchive;
class OldUnits;

// A stored outline: a count of 16 bits, then each point with its type. Longer ones are refused when they are stored.
void SerializePath(CArchive &ar, CPathDiagram &path);
// It holds whole places. Control points lie between these: the exact ones stand beside the record.
void StoreExactPath(CSerializeDataList &list, const CPathDiagram &path);
void LoadExactPath(const CSerializeDataList &list, CPathDiagram &path);
void ConvertPath(CPathDiagram &path, const OldUnits &units);
