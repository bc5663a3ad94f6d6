#pragma once

#include <vector>

#include "app/engine_names.h"

// Selected groups, and the keyboard's way through the rows of the tree.
namespace app {

class RyBarChart;
class RyBarGroup;
class RyGroupHandler;
class RyLogicNode;

struct GroupClick {
  bool shift = false;    // adds to the selection
  bool control = false;  // toggles
  bool deselectNodes = false;
  bool fireEvent = false;  // whose handler may cancel
};
// In a hierarchy the group's node is selected with it.
void selectGroup(RyGroupHandler& groups, RyBarGroup& group, GroupClick click = {});
void deselectGroup(RyGroupHandler& groups, RyBarGroup& group);
void deselectAllGroups(RyGroupHandler& groups, bool fireEvent = false);
void setAllGroupsSelected(RyGroupHandler& groups, bool selected);
bool isAnyGroupSelected(const RyGroupHandler& groups);
std::vector<RyBarGroup*> getSelectedGroups(const RyGroupHandler& groups);  // in display order
// That of all selected nodes and groups which was selected last; a group's node stands for it.
RyLogicNode* getLastSelected(const RyBarChart& chart);
// Opens the record editor for them.
void editSelectedGroups(RyGroupHandler& groups);

enum class GroupChoice { all, collapsed, expanded, selected, visible, invisible };
bool matches(const RyBarGroup& group, GroupChoice choice);
// The direct subgroups of `parent`, or of the root, that match.
int getNoOfGroups(const RyGroupHandler& groups, GroupChoice choice,
                  const RyBarGroup* parent = nullptr);

// Whether other members of its group may stand in the same row.
bool isInSharedRow(const RyGroupHandler& groups, const RyLogicNode& node);
enum class ArrowKey { left = 0x25, up = 0x26, right = 0x27, down = 0x28 };
// The one to which a key leads from the title of a group: with the left key the last. Null where no
// bar lies in the row of that.
RyLogicNode* getFirstInSharedRow(const RyGroupHandler& groups, ArrowKey key,
                                 const RyBarGroup& group);
// The member that a key leads to. Left and right go round in a shared row, and otherwise act as up
// and down. Null at the ends of the chart.
RyLogicNode* getNeighbourNode(const RyGroupHandler& groups, ArrowKey key, const RyLogicNode& node);

}  // namespace app
