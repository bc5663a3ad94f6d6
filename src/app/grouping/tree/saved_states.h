#pragma once

#include <map>
#include <set>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "app/engine_names.h"

namespace app {

class GroupTree;
class RyBarGroup;

// What a group keeps from one tree to the next.
struct GroupInfo {
  Text key;
  bool collapsed = false;
  bool nodesBelow = true;
  bool nodesOverlaid = false;
  bool rowNumbersActive = false;
  int index = 0;                                  // in its parent
  std::vector<std::pair<Text, int>> rowNumbers = {};  // of its members, by their IDs

  bool operator==(const GroupInfo&) const = default;
};

// As `A|x,0101,2,17,0,12,1;B,1100,3`: the key, the four switches, the index, and with row numbers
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
  bool isInvisible(int level, const Text& key) const;
  // The largest number for those that have none.
  int indexOf(int level, const Text& key) const;
  int rowNumberOf(const RyBarGroup& group, const Text& id) const;

  // The user has changed the state or the order of a group; saveChanged then saves its level.
  void noteChange(const RyBarGroup& group);
  bool hasChanges() const { return !changed_.empty(); }
  void saveChanged();
  void saveAll();
  void clear();  // the texts of the levels too

 private:
  struct State {
    GroupInfo info;
    std::unordered_map<Text, int> rowNumbers;
  };
  struct Level {
    std::unordered_map<Text, State> states;
    std::unordered_set<Text> invisible;  // no text keeps these
  };

  int slotOf(int level) const;
  int noOfSlots() const;
  void save(int slot);
  void take(int slot, std::vector<GroupInfo> states);

  GroupTree& tree_;
  std::map<int, Level> levels_;  // all depths of a hierarchy are one level
  std::set<int> changed_;
};

}  // namespace app
