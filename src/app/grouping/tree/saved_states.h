#pragma once

#include <climits>
#include <functional>
#include <map>
#include <set>
#include <unordered_map>
#include <vector>

#include "app/engine_names.h"

namespace app {

class GroupTree;
class RyBarGroup;

// What a group keeps from one tree to the next.
struct GroupInfo {
  static constexpr int kLast = INT_MAX;  // the place of what has none saved

  Text key;
  bool collapsed = false;
  bool nodesBelow = true;
  bool nodesOverlaid = false;
  bool rowNumbersActive = false;
  int index = 0;                        // in its parent
  std::map<Text, int> rowNumbers = {};  // of its members, by their IDs
  bool invisible = false;               // no text keeps this

  int rowNumberOf(const Text& id) const;
  bool operator==(const GroupInfo&) const = default;
};

// As `A|x,0101,2,12,1,17,0;B,1100,3`: the key, the four switches, the index, and with row numbers
// each ID and its number. A text that holds "," or ";" stands in quotes, and its own are doubled.
Text getGroupStatesText(const std::vector<GroupInfo>& states);
// Reading ends at the first entry that is incomplete.
std::vector<GroupInfo> parseGroupStatesText(TextView text);

// The states of the groups by their keys. They apply only with persistence; then the levels keep
// them as texts, which go into the configuration.
class SavedStates {
 public:
  explicit SavedStates(GroupTree& tree) : tree_(tree) {}

  // From the levels, for a new tree.
  void load();
  const GroupInfo* find(int level, const Text& key) const;
  // Groups that `work` makes begin as those of the tree are, also without persistence, or as they
  // were before a filter hid them. The tree is this one or that of another chart.
  void withStatesOf(const GroupTree& tree, const std::function<void()>& work);
  void forgetHiddenGroups() { beforeFilter_.clear(); }

  // The user has changed a group's state or the order in it. saveChanged saves the levels
  // concerned.
  void noteChange(const RyBarGroup& group);
  bool hasChanges() const { return !changed_.empty(); }
  void saveChanged();
  void saveAll();
  // Forgets them for both kinds of grouping.
  void clearAllGroupStates();

 private:
  struct Level {
    Text text;
    std::unordered_map<Text, GroupInfo> states;
  };
  using Levels = std::map<int, Level>;
  static constexpr int kHierarchy = -1;  // all its depths are saved as one level

  static Levels statesOf(const GroupTree& tree);
  std::vector<int> levelsInUse() const;
  void save(int level);
  void keep(int level, Text text, std::vector<GroupInfo> states);

  GroupTree& tree_;
  Levels levels_;
  Levels beforeFilter_;
  const Levels* lent_ = nullptr;  // for `work`
  std::set<int> changed_;
};

}  // namespace app
