/*
 * Carries the flags, order and row numbers of groups from one tree to the next in a map by level
 * and key, and turns them into the texts that the levels hold and back. load() merges those texts
 * into the map, and find() answers from it. withStatesOf() first gathers the present groups of a
 * tree, then runs the layout, then forgets or saves. Flags of present groups replace the
 * remembered ones, while index numbers are dealt out anew in the present order. Texts are read and
 * written just with persistence and for the levels in use.
 */
#include "app/grouping/tree/saved_states.h"

#include <algorithm>
#include <numeric>

#include "app/base/configuration/ini_file.h"
#include "app/data/interface.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/levels/level.h"
#include "app/grouping/rows/logic_node.h"
#include "app/grouping/tree/group_tree.h"
#include "app/grouping/tree/walk.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/nodes/node_collections.h"
#include "app/model/document/project.h"
#include "app/settings/global_data.h"

namespace app {
namespace {

// Has to match the number of switches that getGroupStatesText() writes, since an entry with
// another number ends the reading.
constexpr std::size_t kSwitchesOfState = 4;

// A quote matters only at the start, as takeStateItems() lets none open later: `a"b` stays as it
// is, but `"a` becomes `"""a"`.
Text quotedIfNeeded(TextView item) {
  if (item.find_first_of(u",;") == item.npos && !item.starts_with(u'"')) return Text(item);
  return u'"' + replaceAll(item, u"\"", u"\"\"") + u'"';
}

// Takes the items of one entry off the front of the text.
std::vector<Text> takeStateItems(TextView& text) {
  std::vector<Text> items(1);
  for (bool quoted = false, atStart = true; !text.empty();) {
    const char16_t unit = text.front();
    text.remove_prefix(1);
    // The exchange ends the start of the item with its first unit, whatever that is.
    const bool opens = std::exchange(atStart, false) && unit == u'"';
    if (opens) {
      quoted = true;
    } else if (quoted && unit == u'"') {
      // Inside quotes, a quote followed by another stands for one quote; a single one ends the
      // quoting.
      quoted = text.starts_with(u'"');
      if (!quoted) continue;
      items.back() += unit;
      text.remove_prefix(1);
    } else if (!quoted && unit == u';') {
      // The separator is already off the text, so the next call begins with the next entry.
      break;
    } else if (!quoted && unit == u',') {
      items.emplace_back();
      atStart = true;
    } else {
      items.back() += unit;
    }
  }
  return items;
}

// Gives things their present order. What a filter hides among them keeps its number.
void numberInOrder(const std::vector<int*>& numbers) {
  // The same numbers are only handed out again: 5, 2, 9 become 2, 5, 9, and something hidden with
  // 3 stays between the first two.
  std::vector<int> sorted;
  for (const int* const number : numbers) sorted.push_back(*number);
  std::ranges::sort(sorted);
  for (std::size_t index = 0; index < numbers.size(); ++index) *numbers[index] = sorted[index];
}

// IDs without a number get one above all that are known. With a=0 and b=1 and the members b, c, a,
// c gets 3, because `next` also advances for known IDs; sorted again, b has 0, c has 1 and a has
// 3. Gaps do no harm, as only the order counts. The pointers hold because a map doesn't move its
// elements.
void numberMembers(const RyInterface& interface, const RyBarGroup& group,
                   std::map<Text, int>& numbers) {
  int next = 0;
  for (const auto& [id, number] : numbers) next = std::max(next, number + 1);
  std::vector<int*> inOrder;
  for (const RyLogicNode* const node : group.getNodes())
    inOrder.push_back(
        &numbers.try_emplace(interface.getMainDataIDString(*node), next++).first->second);
  numberInOrder(inOrder);
}

}  // namespace

int GroupInfo::rowNumberOf(const Text& id) const {
  const auto found = rowNumbers.find(id);
  return found == rowNumbers.end() ? kLast : found->second;
}

Text getGroupStatesText(const GroupStates& states) {
  Text text;
  for (const auto& [key, info] : states) {
    if (!text.empty()) text += u';';
    text += quotedIfNeeded(key) + u',';
    // The order is the one in which parseGroupStatesText() reads places 0 to 3.
    for (const bool on : {info.flags.collapsed, info.flags.nodesBelow, info.flags.nodesOverlaid,
                          info.rowNumbersActive}) {
      text += on ? u'1' : u'0';
    }
    text += u',' + toText(info.index);
    for (const auto& [id, number] : info.rowNumbers) {
      text += u',' + quotedIfNeeded(id) + u',' + toText(number);
    }
  }
  return text;
}

GroupStates parseGroupStatesText(TextView text) {
  GroupStates states;
  while (!text.empty()) {
    const std::vector<Text> items = takeStateItems(text);
    if (items.size() < 3 || items[1].size() != kSwitchesOfState || items[2].empty()) break;
    const auto isOn = [&](int place) { return items[1][place] == u'1'; };
    GroupInfo info{.flags = {.collapsed = isOn(0), .nodesBelow = isOn(1), .nodesOverlaid = isOn(2)},
                   .rowNumbersActive = isOn(3),
                   .index = toInt(items[2])};
    // Row numbers are read only if the fourth switch is on, so `k,0000,2,a,5` gives none. An ID at
    // the end without its number is left out.
    for (std::size_t id = 3; info.rowNumbersActive && id + 1 < items.size(); id += 2) {
      info.rowNumbers[items[id]] = toInt(items[id + 1]);
    }
    // If a key comes twice, the first entry counts.
    states.try_emplace(items[0], std::move(info));
  }
  return states;
}

void SavedStates::load() {
  // What is known already is so from here, and more than its text.
  for (const int level : levelsInUse())
    levels_[level].merge(parseGroupStatesText(tree_.levelInfo(level)->getSavedGroups()));
}

// The pointer leads into levels_, so don't keep it beyond a call that replaces or clears the
// states.
const GroupInfo* SavedStates::find(int level, const Text& key) const {
  const auto known = levels_.find(placeOf(level));
  if (known == levels_.end()) return nullptr;
  const auto found = known->second.find(key);
  return found == known->second.end() ? nullptr : &found->second;
}

void SavedStates::withStatesOf(const GroupTree& tree, const std::function<void()>& layOut) {
  // A nested call must not gather from a tree that is only half laid out, so it just runs its
  // layout within the outer one.
  if (!tree.root() || isLayingOut_) return layOut();
  levels_ = tree.savedStates().withPresentOnes(tree.savedStates().levels_);
  {
    // While this is set, saveAll() returns at once. The scope has to end before the call below, or
    // nothing would be saved.
    const Restore layingOut(isLayingOut_, true);
    layOut();
  }
  if (!tree_.handler().getChart().nodes().isFiltered()) forgetUnlessPersistent();
  saveAll();
}

// Changes only what is remembered: groups in the tree have flags of their own, which
// withPresentOnes() writes over these.
void SavedStates::changeFlags(int level, const std::function<GroupFlags(GroupFlags)>& changed) {
  for (auto& [key, info] : levels_[placeOf(level)]) info.flags = changed(info.flags);
}

void SavedStates::forgetUnlessPersistent() {
  if (!tree_.handler().getPersistence()) levels_.clear();
}

void SavedStates::clearAllGroupStates() {
  levels_.clear();
  const RyGroupHandler& handler = tree_.handler();
  for (int level = 0; level < handler.getNoOfGroupingLevels(); ++level) {
    // With the texts left in place, the next load() would bring the states back.
    handler.getLevelInfo(level)->setSavedGroups({});
  }
  handler.getHierarchyLevelInfo()->setSavedGroups({});
}

void SavedStates::noteChange() { hasChanges_ = tree_.handler().getPersistence(); }

void SavedStates::saveChanged() {
  hasChanges_ = false;
  KlBAIniFile ini(tree_.project().getGlobalDataHolder());
  tree_.handler().writeSettings(ini);
}

void SavedStates::saveAll() {
  const std::vector<int> levels = levelsInUse();
  if (isLayingOut_ || levels.empty()) return;
  // Groups that have gone are forgotten, but not those that a filter hides, nor those of a level
  // that has no data yet.
  const bool isFiltered = tree_.handler().getChart().nodes().isFiltered();
  Levels former = std::exchange(levels_, withPresentOnes(isFiltered ? levels_ : Levels()));
  // This merges whole levels. One that has present groups keeps just what was gathered above,
  // while one without any gets its former states back.
  levels_.merge(former);
  for (const int level : levels)
    tree_.levelInfo(level)->setSavedGroups(getGroupStatesText(levels_[level]));
}

int SavedStates::placeOf(int level) const { return tree_.isHierarchy() ? kHierarchy : level; }

// The states that are known, with those of all groups in the tree as they are now.
SavedStates::Levels SavedStates::withPresentOnes(Levels known) const {
  if (!tree_.root()) return known;
  // New groups start behind all known numbers. Say A=0, B=1 and a hidden C=2, and the tree shows
  // B, A and a new D at index 2: D begins with 3+2=5, and numberInOrder() then gives B 0, A 1 and
  // D 5, while C keeps 2.
  int next = 0;
  for (const auto& [place, level] : known)
    for (const auto& [key, info] : level) next = std::max(next, info.index + 1);

  const auto addSubgroups = [&](const RyBarGroup& parent) {
    std::vector<int*> inOrder;
    for (const GroupEntry& entry : parent.entries()) {
      if (!entry.subgroup) continue;
      const RyBarGroup& group = *entry.subgroup;
      const auto [place, isNew] = known[placeOf(group.getLevel())].try_emplace(group.getGroupKey());
      GroupInfo& info = place->second;
      if (isNew) info.index = next + entry.index();
      inOrder.push_back(&info.index);
      info.flags = group.flags();
      // Has to follow the copying of the flags, which would overwrite it.
      info.flags.collapsed = group.isCollapsed();
      info.flags.forced = ForcedState::none;
      info.rowNumbersActive = group.areRowNumbersActive();
      if (info.rowNumbersActive)
        numberMembers(tree_.project().getInterface(), group, info.rowNumbers);
    }
    numberInOrder(inOrder);
  };
  // The walk visits only what is below the root, so the root's own subgroups are done here.
  addSubgroups(*tree_.root());
  walkBelow(*tree_.root(), [&](const GroupEntry& entry) {
    if (entry.subgroup) addSubgroups(*entry.subgroup);
  });
  return known;
}

// An empty answer makes load() and saveAll() do nothing, as without persistence or before the tree
// has a root.
std::vector<int> SavedStates::levelsInUse() const {
  if (!tree_.handler().getPersistence() || !tree_.root() || !tree_.levelInfo(0)) return {};
  if (tree_.isHierarchy()) return {kHierarchy};
  std::vector<int> levels(tree_.handler().getNoOfGroupingLevels());
  std::iota(levels.begin(), levels.end(), 0);
  return levels;
}

}  // namespace app
