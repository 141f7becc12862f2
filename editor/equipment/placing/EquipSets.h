#pragma once

#include "editor/drawobj/DrawObjList.h"
#include "editor/equipment/placing/PlacingPanel.h"
#include "editor/equipment/placing/PointData.h"
#include "platform/DropInfo.h"
#include "platform/Result.h"

class CDrawImage;
class CDrawView;
class CImageGroup;
class CImageGuideBox;

// A set is a group whose members are products that are sold together. One of them is its base: the set has that one's
// mark and line.

// ---- On its way onto a plan
QString GetSetModel(const std::vector<CDropInfo> &parts);
QList<EquipSetRow> MakeSetRows(const std::vector<CDropInfo> &parts, const CEquipInfo &mark);
Result<CImageGuideBox *> PlaceSet(CDrawImage &plan, const std::vector<CDropInfo> &products,
                                  const QList<EquipSetRow> &parts, const CPointData &mark);
CImageGroup *MakeSetOnPlan(const CDrawImage &plan, const CDrawObjList &members, QPoint mark);

// ---- Members
bool IsSetOfProducts(const CDrawObj *object);                        // a group that holds equipment
QList<CImageGuideBox *> CollectEquipMembers(const CImageGroup &set); // of inner groups too, the base first
CImageGuideBox *FindBaseEquipGroup(const CImageGroup &set);
void SetBaseItem(CImageGroup &set, const CImageGuideBox &base); // members with a role of their own keep it

// The set takes mark and line from its base, and the marks of an outdoor unit line up below that mark.
void RelayoutEquipGroup(CImageGroup &set);
// So many sets more: each member gets as many marks as one set has of it.
bool AddSets(CImageGroup &set, int count);
// So many pieces of a member in each set.
void SetPiecesOfOneSet(CImageGuideBox &member, int pieces);

// Makes a set of products, as one undo step. Several that could be its base: the user says which, or calls it off.
bool CanBecomeSet(const CDrawObjList &objects);
CImageGroup *GroupEquipFrames(CDrawView &view, const CDrawObjList &objects);
// Products that belong to a set by nature stay together, others are released. False: no set of that kind.
bool UngroupEquipGroup(CImageGroup &set, CDrawObjList &released);
