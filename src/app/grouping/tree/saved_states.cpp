#include "app/grouping/tree/saved_states.h"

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

constexpr std::size_t kSwitchesOfState = 4;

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
    const bool opens = std::exchange(atStart, false) && unit == u'"';
    if (opens) {
      quoted = true;
    } else if (quoted && unit == u'"') {
      quoted = text.starts_with(u'"');
      if (!quoted) continue;
      items.back() += unit;
      text.remove_prefix(1);
    } else if (!quoted && unit == u';') {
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

GroupInfo stateOf(const GroupTree& tree, const RyBarGroup& group) {
  GroupInfo info{.key = group.getGroupKey(),
                 .collapsed = group.isCollapsed(),
                 .nodesBelow = group.areNodesBelow(),
                 .nodesOverlaid = group.areNodesOverlaid(),
                 .rowNumbersActive = group.areRowNumbersActive(),
                 .index = group.entry()->index(),
                 .invisible = group.isInvisible()};
  if (!info.rowNumbersActive) return info;
  const RyInterface& interface = tree.project().getInterface();
  for (int number = 0; const RyLogicNode* node : group.getNodes()) {
    info.rowNumbers[interface.getMainDataIDString(*node)] = number++;
  }
  return info;
}

}  // namespace

int GroupInfo::rowNumberOf(const Text& id) const {
  const auto found = rowNumbers.find(id);
  return found == rowNumbers.end() ? kLast : found->second;
}

Text getGroupStatesText(const std::vector<GroupInfo>& states) {
  Text text;
  for (const GroupInfo& info : states) {
    if (!text.empty()) text += u';';
    text += quotedIfNeeded(info.key) + u',';
    for (const bool on :
         {info.collapsed, info.nodesBelow, info.nodesOverlaid, info.rowNumbersActive}) {
      text += on ? u'1' : u'0';
    }
    text += u',' + toText(info.index);
    for (const auto& [id, number] : info.rowNumbers) {
      text += u',' + quotedIfNeeded(id) + u',' + toText(number);
    }
  }
  return text;
}

std::vector<GroupInfo> parseGroupStatesText(TextView text) {
  std::vector<GroupInfo> states;
  while (!text.empty()) {
    const std::vector<Text> items = takeStateItems(text);
    if (items.size() < 3 || items[1].size() != kSwitchesOfState || items[2].empty()) break;
    const auto isOn = [&](int place) { return items[1][place] == u'1'; };
    GroupInfo& info =
        states.emplace_back(items[0], isOn(0), isOn(1), isOn(2), isOn(3), toInt(items[2]));
    for (std::size_t id = 3; info.rowNumbersActive && id + 1 < items.size(); id += 2) {
      info.rowNumbers[items[id]] = toInt(items[id + 1]);
    }
  }
  return states;
}

void SavedStates::load() {
  changed_.clear();
  for (const int level : levelsInUse()) {
    // What was saved from here is kept as it is: it knows more than its text.
    const Text text = tree_.levelInfo(level)->getSavedGroups();
    if (text != levels_[level].text) keep(level, text, parseGroupStatesText(text));
  }
}

const GroupInfo* SavedStates::find(int level, const Text& key) const {
  const Levels& known = lent_ ? *lent_ : tree_.handler().getPersistence() ? levels_ : beforeFilter_;
  const auto saved = known.find(tree_.isHierarchy() ? kHierarchy : level);
  if (saved == known.end()) return nullptr;
  const auto found = saved->second.states.find(key);
  return found == saved->second.states.end() ? nullptr : &found->second;
}

SavedStates::Levels SavedStates::statesOf(const GroupTree& tree) {
  Levels states;
  if (!tree.root()) return states;
  walkBelow(*tree.root(), [&](const GroupEntry& entry) {
    if (!entry.subgroup) return;
    GroupInfo info = stateOf(tree, *entry.subgroup);
    const int level = tree.isHierarchy() ? kHierarchy : entry.subgroup->getLevel();
    states[level].states.try_emplace(Text(info.key), std::move(info));
  });
  return states;
}

void SavedStates::withStatesOf(const GroupTree& tree, const std::function<void()>& work) {
  if (!tree.root() || lent_) return work();
  Levels states = statesOf(tree);
  for (const auto& [level, hidden] : tree.savedStates().beforeFilter_)
    states[level].states.insert(hidden.states.begin(), hidden.states.end());
  {
    const Restore<const Levels*> lending(lent_, &states);
    work();
  }
  const bool isFiltered = tree_.handler().getChart().nodes().isFiltered();
  beforeFilter_ = isFiltered ? std::move(states) : Levels();
}

void SavedStates::noteChange(const RyBarGroup& group) {
  if (!tree_.handler().getPersistence()) return;
  if (tree_.isHierarchy()) {
    changed_.insert(kHierarchy);
    return;
  }
  if (!group.isRoot()) changed_.insert(group.getLevel());
  if (group.getNoOfSubgroups() > 0) changed_.insert(group.getLevel() + 1);
}

void SavedStates::saveChanged() {
  for (const int level : std::exchange(changed_, {})) save(level);
  KlBAIniFile ini(tree_.project().getGlobalDataHolder());
  tree_.handler().GroupingLevels::writeSettings(ini);
}

void SavedStates::saveAll() {
  for (const int level : levelsInUse()) save(level);
}

void SavedStates::clearAllGroupStates() {
  levels_.clear();
  changed_.clear();
  const RyGroupHandler& handler = tree_.handler();
  for (int level = 0; level < handler.getNoOfGroupingLevels(); ++level) {
    handler.getLevelInfo(level)->setSavedGroups({});
  }
  handler.getHierarchyLevelInfo()->setSavedGroups({});
}

std::vector<int> SavedStates::levelsInUse() const {
  if (!tree_.handler().getPersistence() || !tree_.root() || !tree_.levelInfo(0)) return {};
  if (tree_.isHierarchy()) return {kHierarchy};
  std::vector<int> levels(tree_.handler().getNoOfGroupingLevels());
  std::iota(levels.begin(), levels.end(), 0);
  return levels;
}

void SavedStates::save(int level) {
  RyBarGroupLevelInfo* const info = tree_.levelInfo(level);
  std::vector<GroupInfo> states;
  walkBelow(*tree_.root(), [&](const GroupEntry& entry) {
    if (entry.subgroup && (level == kHierarchy || entry.subgroup->getLevel() == level))
      states.push_back(stateOf(tree_, *entry.subgroup));
  });
  // A chart that has no data yet must not wipe out what waits for them.
  if (!info || states.empty()) return;
  Text text = getGroupStatesText(states);
  info->setSavedGroups(text);
  keep(level, std::move(text), std::move(states));
}

void SavedStates::keep(int level, Text text, std::vector<GroupInfo> states) {
  Level& saved = levels_[level] = {std::move(text), {}};
  for (GroupInfo& info : states) saved.states.try_emplace(Text(info.key), std::move(info));
}

}  // namespace app
