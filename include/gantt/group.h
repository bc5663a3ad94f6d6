#pragma once

#include <string>

#include "gantt/enums/control.h"
#include "gantt/node.h"

namespace gantt {

class YcGroupCollection;

// A group of nodes with a row of its own: those that have one value in a level's field, those that
// refer to one record of another table, or in an outline those below one parent.
//
//   chart.SetArrangement(YcArrangementType::ycArrangementTypeGroupwise);
//   chart.GroupNodes(true);
//   chart.GroupCollection().GroupByName("Builders").SetCollapsed(true);
//
// Its record is the related one, the parent's, or else one of its own. That has the dates that its
// nodes span; any other field follows the first of their records until it is written. A related
// record has a bar with its own dates where the level shows summary bars, and a layer has those
// date fields and a filter that wants ycSumBarLevel above 0. A group that loses its last node stays
// for the day, so that others can be dragged into it; that of a related record stays for good.
// `Delete` removes only such an empty one; in an outline it deletes the parent, whose children take
// its place.
//
// The groups are built anew by GroupNodes, by a new data filter and at the end of loading. Look
// them up again then. GroupNodes has them start as their level says, unless the configuration has
// "BarGroupingPersistence"; otherwise they are folded as before. Without that, and without a sort,
// groups that are opened stand in the order of their first records, which others may have become.
class YcGroup : public RecordHandle {
 public:
  YcDataRecord DataRecord() const;
  // The value that its nodes share, a date as in a data file, or the parent's code. A new one is
  // written into all of them. Ignored are an empty name and that of a sibling, and any in an
  // outline or for a key field. One that the field cannot take throws YcOutOfRangeException.
  std::string Name() const;
  void SetName(const std::string& name) const;

  int GroupingLevel() const;   // 0 at the top
  YcGroup SuperGroup() const;  // empty at the top
  YcGroupCollection SubGroups() const;
  // With those of its subgroups, from the top down; in an outline without the parents.
  YcNodeCollection NodeCollection() const;

  // ---- What it shows. These work also where the level allows the user no modifications.

  // Only its own row is left. Packed nodes are overlaid there, unless it has subgroups.
  bool Collapsed() const;
  void SetCollapsed(bool collapsed) const;
  // The same; either way, nodes that share its row are overlaid afterwards.
  bool NodesAndGroupsBelowCollapsed() const;
  void SetNodesAndGroupsBelowCollapsed(bool collapsed) const;
  // Its nodes lie in its own row, and not each in one below it.
  bool NodesArrangedInOneRow() const;
  void SetNodesArrangedInOneRow(bool inOneRow) const;
  // In that row they are packed so that none overlap; otherwise they are drawn over each other.
  bool NodesOptimized() const;
  void SetNodesOptimized(bool optimized) const;
  void ReOptimizeNodes() const;
  // Its own switch: a group below a hidden or collapsed one isn't seen either.
  bool Visible() const;
  void SetVisible(bool visible) const;
  // Whether it is selected.
  bool Marked() const;
  void SetMarked(bool marked) const;
};

// The groups directly below one group, or those at the top, as they are now and from the top down.
// There are none while grouping is off.
class YcGroupCollection : public Handle {
 public:
  // Limits counting and walking, and answers the new count.
  int SelectGroups(YcGroupSelectionType selection) const;

  int Count() const;
  Iterator<YcGroup> begin() const;
  Iterator<YcGroup> end() const;
  // The same walk in steps; both answer an empty handle behind the last.
  YcGroup FirstGroup() const;
  YcGroup NextGroup() const;
  // Whatever is selected; empty when there is none.
  YcGroup GroupByName(const std::string& name) const;
};

}  // namespace gantt
