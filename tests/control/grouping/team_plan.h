/*
 * Gives the grouping tests their settings, two small plans and short texts to compare. A test
 * creates a chart with one of the settings, fills it with loadTeams() or loadOutline(), and then
 * reads the order of nodes with orderOf() or the nesting of groups with treeOf(). Both loaders end
 * with EndLoading().
 */
#pragma once

#include <string>

#include "support/control/plans.h"

namespace support {

// Groups by Team, and below that by Code.
inline const std::string kTwoLevels = R"([Grouping]
GroupingOn=YES
Arrangement=1
[GroupingLevel_2]
Name=Phase
BarGroupBy=YES:6
NodesInOneLine=NO
BarSummaryBarsVisible=YES
)";
// Makes the codes themselves the outline, so "1.1" stands below "1".
inline const std::string kOutline = "[Grouping]\nGroupingOn=YES\nArrangement=2\n";

// The bars of 1 and 2 overlap, and so do those of 5 and 6. Node 4 has no phase.
inline void loadTeams(gantt::YcGantt& chart) {
  chart.SetSize(900, 460);
  chart.InsertNodeRecord({"1", "Survey", march(1), march(9), 6, 100, "Plan", "Red"});
  chart.InsertNodeRecord({"2", "Design", march(4), march(12), 6, 40, "Plan", "Red"});
  chart.InsertNodeRecord({"3", "Walls", march(12), march(19), 5, 10, "Build", "Red"});
  chart.InsertNodeRecord({"4", "Report", march(20), march(24), 3, 0, {}, "Red"});
  chart.InsertNodeRecord({"5", "Roof", march(10), march(18), 6, 70, "Build", "Blue"});
  chart.InsertNodeRecord({"6", "Gutters", march(15), march(26), 9, 0, "Build", "Blue"});
  // Joins two nodes by their IDs, so it follows the records of both.
  chart.InsertLinkRecord({"2", "3"});
  chart.EndLoading();
}

// The parents span their children already.
inline void loadOutline(gantt::YcGantt& chart) {
  // 1 runs from the 1st to the 19th around 2 and 3, and 3 from the 8th to the 19th around 4 and 5.
  // Fitting the parents to their children therefore changes no date.
  chart.SetSize(900, 300);
  chart.InsertNodeRecord({"1", "House", march(1), march(19), 14, 0, "1"});
  chart.InsertNodeRecord({"2", "Design", march(1), march(12), 9, 40, "1.1"});
  chart.InsertNodeRecord({"3", "Shell", march(8), march(19), 9, 0, "1.2"});
  chart.InsertNodeRecord({"4", "Walls", march(8), march(15), 5, 20, "1.2.1"});
  chart.InsertNodeRecord({"5", "Roof", march(12), march(19), 5, 0, "1.2.2"});
  chart.InsertNodeRecord({"6", "Garden", march(20), march(26), 4, 0, "2"});
  chart.EndLoading();
}

// Puts nothing between the IDs: "12" can be 1 and 2 or a single node, so a plan should use IDs of
// one length.
inline std::string idsOf(const gantt::YcNodeCollection& nodes) {
  std::string ids;
  for (const gantt::YcNode& node : nodes) ids += node.ID();
  return ids;
}

// From the top down.
inline std::string orderOf(const gantt::YcGantt& chart) {
  const gantt::YcNodeCollection nodes = chart.NodeCollection();
  // Narrows this collection only to what is visible, so hidden nodes are missing from the text.
  nodes.SelectNodes(gantt::YcSelectionType::ycAllVisible);
  return idsOf(nodes);
}

// As "Red(Plan Build) Blue(Build)".
inline std::string treeOf(const gantt::YcGroupCollection& groups) {
  // Works down the tree by calling itself. A group without groups below gets no brackets, and no
  // groups at all give an empty text.
  std::string text;
  for (const gantt::YcGroup& group : groups) {
    const std::string below = treeOf(group.SubGroups());
    text += (text.empty() ? "" : " ") + group.Name() + (below.empty() ? "" : "(" + below + ")");
  }
  return text;
}
inline std::string treeOf(const gantt::YcGantt& chart) { return treeOf(chart.GroupCollection()); }

}  // namespace support
