#pragma once

#include <climits>
#include <functional>
#include <map>
#include <vector>

#include "app/engine_names.h"
#include "app/grouping/tree/group_flags.h"

namespace app {

class GroupTree;
class RyBarGroup;

// What a group keeps from one tree to the next.
struct GroupInfo {
  static constexpr int kLast = INT_MAX;  // the place of what has none saved

  GroupFlags flags = {};  // no text keeps `invisible`, and nothing what a drag has forced
  bool rowNumbersActive = false;
  int index = 0;                        // in its parent
  std::map<Text, int> rowNumbers = {};  // of its members, by their IDs

  int rowNumberOf(const Text& id) const;
  bool operator==(const GroupInfo&) const = default;
};

using GroupStates = std::map<Text, GroupInfo>;  // by the groups' keys

// As `A|x,0101,2,12,1,17,0;B,1100,3`: the key, the four switches, the index, and with row numbers
// each ID and its number. A text that holds "," or ";" stands in quotes, and its own are doubled.
Text getGroupStatesText(const GroupStates& states);
// Reading ends at the first entry that is incomplete.
GroupStates parseGroupStatesText(TextView text);

// The states of the groups by their keys, from which new groups start. With persistence the levels
// keep them as texts, which go into the configuration. Without it, they are known only while a
// filter may hide groups.
class SavedStates {
 public:
  explicit SavedStates(GroupTree& tree) : tree_(tree) {}

  void load();  // from the levels, for a new tree
  const GroupInfo* find(int level, const Text& key) const;
  // Groups that `layOut` makes begin as those of the tree are, or as they were before a filter hid
  // them. The tree is this one or that of another chart.
  void withStatesOf(const GroupTree& tree, const std::function<void()>& layOut);
  // For groups that a filter hides.
  void changeFlags(int level, const std::function<GroupFlags(GroupFlags)>& changed);
  void forgetUnlessPersistent();
  void clearAllGroupStates();  // also in the configuration, and for both kinds of grouping

  // The user has changed a group's state or the order in it.
  void noteChange();
  bool hasChanges() const { return hasChanges_; }
  void saveChanged();
  void saveAll();

 private:
  using Levels = std::map<int, GroupStates>;
  static constexpr int kHierarchy = -1;  // all its depths are saved as one level

  int placeOf(int level) const;
  Levels withPresentOnes(Levels known) const;
  std::vector<int> levelsInUse() const;

  GroupTree& tree_;
  Levels levels_;
  bool isLayingOut_ = false;
  bool hasChanges_ = false;
};

}  // namespace app
