/*
 * Connects the public handles of groups with the grouping operations of the chart: a call on a
 * handle reaches a binding, which looks up the live group and hands it to an operation. A single
 * group is bound through the record of its heading node. A collection is bound to a selection,
 * which takes its groups from a source, either the subgroups of a parent or a given list, and
 * filters them by the chosen state. Choice and cursor live in that binding, so SelectGroups()
 * decides what later counts and walks through it deliver, while a search by name ignores the
 * choice.
 */
#include "control/grouping/groups.h"

#include <algorithm>

#include "app/grouping/group.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/operations/arranging.h"
#include "app/grouping/operations/group_names.h"
#include "app/grouping/operations/selection.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/nodes/node_collections.h"
#include "control/base/marking.h"
#include "control/data/collections.h"
#include "control/data/record_binding.h"
#include "control/gantt/session.h"

namespace gantt {

using namespace detail;

namespace {

// The record of a group. It stands for whichever group that record heads.
class GroupBinding final : public RecordBinding {
 public:
  using RecordBinding::RecordBinding;

  RyGroupHandler& groups() const { return chart().getGroupHandler(); }
  // Looks the group up anew on every call, so no pointer is kept across a regrouping. The
  // dereference relies on refuseAsGone() not returning.
  RyBarGroup& group() const {
    if (!find()) refuseAsGone();
    return *find();
  }
  const void* identity() const override { return find(); }

 private:
  // Goes from the record to its logic node and on to the group that node heads. Null comes out
  // when the record is gone, has no node, or has a node that heads no group.
  RyBarGroup* find() const {
    // The call has to name the base class: identity() of this class calls find(), so an
    // unqualified call would recurse without end.
    const RyLogicNode* const node = RecordBinding::identity() ? object().getLogicNode() : nullptr;
    return node ? node->getHeadedGroup() : nullptr;
  }
};

// Neither the node nor its record is tested here, so the group must have both. groupHandle() turns
// the root away before it gets this far.
std::shared_ptr<GroupBinding> bindGroup(ActXBaseControl& control, const RyBarGroup& group) {
  return std::make_shared<GroupBinding>(control, *group.getNode()->getRecord());
}

// Code and displayed string count alike, and the first match in list order wins. A group whose
// string fits is therefore taken before a later one whose code fits.
RyBarGroup* findByName(const std::vector<RyBarGroup*>& groups, const Text& name) {
  const auto found = std::ranges::find_if(groups, [&](const RyBarGroup* group) {
    return group->getCode() == name || getGroupString(*group) == name;
  });
  return found == groups.end() ? nullptr : *found;
}

// In the order of YcGroupSelectionType.
constexpr GroupChoice kGroupChoices[] = {GroupChoice::all,      GroupChoice::collapsed,
                                         GroupChoice::expanded, GroupChoice::selected,
                                         GroupChoice::visible,  GroupChoice::invisible};

class GroupSelection : public Binding, public Walkable {
 public:
  using Binding::Binding;

  // The type serves as an index into kGroupChoices, so 1 gives collapsed. An unknown value, also a
  // negative one, which the cast makes huge, leaves no choice at all, and the selection is then
  // empty instead of complete: the result is 0.
  int select(YcGroupSelectionType type) {
    const auto index = static_cast<std::size_t>(type);
    choice_ = index < std::size(kGroupChoices) ? std::optional(kGroupChoices[index]) : std::nullopt;
    // Has to follow the new choice, since beginWalk() takes its list of groups at this moment.
    cursor_ = beginWalk();
    return count();
  }
  virtual int count() const { return std::ssize(chosen()); }
  virtual RyBarGroup* byName(const Text& name) const = 0;
  // The list is fixed when the walk begins. Groups that are formed or change their state later
  // don't enter a walk under way.
  std::shared_ptr<Walk> beginWalk() override {
    const std::vector<RyBarGroup*> groups = chosen();
    return walkOver(control(), std::vector<Watched<RyBarGroup>>(groups.begin(), groups.end()),
                    bindGroup);
  }

 protected:
  // Starts with all groups, so a fresh collection can be counted and walked without
  // SelectGroups(). Without a value it matches nothing.
  std::optional<GroupChoice> choice_ = GroupChoice::all;

 private:
  virtual std::vector<RyBarGroup*> all() const = 0;

  // Filters afresh on each call instead of keeping a result, so a group collapsed after select()
  // is found among the collapsed ones the next time.
  std::vector<RyBarGroup*> chosen() const {
    std::vector<RyBarGroup*> groups = all();
    std::erase_if(groups,
                  [&](RyBarGroup* group) { return !choice_ || !matches(*group, *choice_); });
    return groups;
  }
};

// Without a parent those of the root.
class Subgroups final : public GroupSelection {
 public:
  explicit Subgroups(ActXBaseControl& control, std::shared_ptr<GroupBinding> parent = {})
      : GroupSelection(control), parent_(std::move(parent)) {}

  // The control stands in for the root, which has no binding of its own here.
  const void* identity() const override { return parent_ ? parent_->identity() : &control(); }
  int count() const override {
    // Fetched before the choice is tested, so a parent that is gone is refused even where the
    // count would be 0.
    const RyBarGroup* const group = parent();
    return choice_ ? getNoOfGroups(chart().getGroupHandler(), *choice_, group) : 0;
  }
  // While a filter is active the search runs over the list that getSubgroups() gives and compares
  // code and string. Otherwise the search is left to findSubgroupByString().
  RyBarGroup* byName(const Text& name) const override {
    const RyBarGroup* const group = parent();
    if (group && chart().nodes().isFiltered()) return findByName(group->getSubgroups(), name);
    return group ? findSubgroupByString(*group, name) : nullptr;
  }

 private:
  // Loading is ended before the handler is asked for its root. The root may be null, which
  // byName() and all() answer with nothing found and an empty list.
  const RyBarGroup* parent() const {
    if (parent_) return &parent_->group();
    control().endLoading();
    return chart().getGroupHandler().getRoot();
  }
  std::vector<RyBarGroup*> all() const override {
    const RyBarGroup* const group = parent();
    return group ? group->getSubgroups() : std::vector<RyBarGroup*>();
  }

  std::shared_ptr<GroupBinding> parent_;
};

class GivenGroups final : public GroupSelection {
 public:
  GivenGroups(ActXBaseControl& control, std::span<RyBarGroup* const> groups)
      : GroupSelection(control), groups_(groups.begin(), groups.end()) {}

  RyBarGroup* byName(const Text& name) const override { return findByName(all(), name); }

 private:
  // Groups whose watched pointer has become null drop out, so the count shrinks with them. The
  // rest keep the order in which they were given.
  std::vector<RyBarGroup*> all() const override {
    std::vector<RyBarGroup*> groups;
    for (const Watched<RyBarGroup>& group : groups_) {
      if (group.get()) groups.push_back(group.get());
    }
    return groups;
  }

  std::vector<Watched<RyBarGroup>> groups_;
};

template <class Value>
auto ask(const YcGroup& handle, Value (RyBarGroup::*question)() const) {
  return call(handle, [&](GroupBinding& binding) { return (binding.group().*question)(); });
}

// Handler first, group second: that is the order in which the operations take them, so a function
// such as optimizeRows can be passed as it is.
template <class Operation>
void operate(const YcGroup& handle, const Operation& operation) {
  call(handle, [&](GroupBinding& binding) { operation(binding.groups(), binding.group()); });
}

}  // namespace

YcGroup detail::groupHandle(ActXBaseControl& control, const RyBarGroup* group) {
  return group && !group->isRoot() ? handleFor<YcGroup>(bindGroup(control, *group)) : YcGroup();
}

YcGroupCollection detail::theseGroups(ActXBaseControl& control,
                                      std::span<RyBarGroup* const> groups) {
  return handleFor<YcGroupCollection>(std::make_shared<GivenGroups>(control, groups));
}

// One group

YcDataRecord YcGroup::DataRecord() const {
  return call(*this, [](GroupBinding& it) {
    return recordHandle<YcDataRecord>(it.control(), &it.object());
  });
}

std::string YcGroup::Name() const {
  return call(*this, [](GroupBinding& it) { return toUtf8(getGroupString(it.group())); });
}
void YcGroup::SetName(const std::string& name) const {
  // The operation tells by its result whether the name was taken, and the last error is handled
  // just when it was not.
  call(*this, [&](GroupBinding& it) {
    if (!setGroupString(it.groups(), it.group(), fromUtf8(name))) it.control().handleLastError();
  });
}

// Counted as a filter shows them.
int YcGroup::GroupingLevel() const {
  // Climbs to the root and adds one for each step: a group two steps below it gets kRootLevel + 2.
  // The parents aren't tested for null, so each chain must end at a root.
  return call(*this, [](GroupBinding& it) {
    int level = RyBarGroup::kRootLevel;
    for (const RyBarGroup* above = &it.group(); !above->isRoot(); above = above->getParent())
      ++level;
    return level;
  });
}

// The parent of a topmost group is the root, for which groupHandle() gives an empty handle. A
// caller climbing upwards ends there.
YcGroup YcGroup::SuperGroup() const {
  return call(*this,
              [](GroupBinding& it) { return groupHandle(it.control(), it.group().getParent()); });
}

YcGroupCollection YcGroup::SubGroups() const {
  // The group is looked up at once, so a handle whose group is gone is refused here and not at the
  // first use of the collection.
  return handleFor<YcGroupCollection>(call(*this, [](GroupBinding& it) {
    return std::make_shared<Subgroups>(it.control(), bindGroup(it.control(), it.group()));
  }));
}

YcNodeCollection YcGroup::NodeCollection() const {
  return call(*this, [](GroupBinding& it) {
    return nodesOfGroup(it.control(), it.group().getNodes(RyBarGroup::Depth::recursive));
  });
}

bool YcGroup::Collapsed() const { return ask(*this, &RyBarGroup::isCollapsed); }
void YcGroup::SetCollapsed(bool collapsed) const {
  operate(*this, [&](auto& groups, auto& group) { collapseExpandGroup(groups, group, collapsed); });
}

// Tells nothing about the arrangement of the nodes, which the setter changes as well.
bool YcGroup::NodesAndGroupsBelowCollapsed() const { return Collapsed(); }
void YcGroup::SetNodesAndGroupsBelowCollapsed(bool collapsed) const {
  operate(*this, [&](auto& groups, auto& group) {
    // Both steps belong to one change of the handler. The nodes lose their optimized arrangement
    // in either direction, also when the group is expanded.
    groups.change([&] {
      collapseExpandGroup(groups, group, collapsed);
      arrangeNodesInGroup(groups, group, /*optimized=*/false);
    });
  });
}

bool YcGroup::NodesArrangedInOneRow() const { return !ask(*this, &RyBarGroup::areNodesBelow); }
void YcGroup::SetNodesArrangedInOneRow(bool inOneRow) const {
  operate(*this, [&](auto& groups, auto& group) {
    // The operation can just toggle, so it may run only when the wish differs from the state. The
    // two flags are opposites, hence equality means a difference: nodes below and one row wanted
    // toggles, nodes not below and one row wanted is already so.
    if (group.areNodesBelow() == inOneRow) toggleNodesBelowInOneLine(groups, group);
  });
}

// Optimized and overlaid exclude each other, so the answer is the negated flag of the group.
bool YcGroup::NodesOptimized() const { return !ask(*this, &RyBarGroup::areNodesOverlaid); }
void YcGroup::SetNodesOptimized(bool optimized) const {
  operate(*this, [&](auto& groups, auto& group) { arrangeNodesInGroup(groups, group, optimized); });
}

void YcGroup::ReOptimizeNodes() const { operate(*this, optimizeRows); }

bool YcGroup::Visible() const { return !ask(*this, &RyBarGroup::isInvisible); }
void YcGroup::SetVisible(bool visible) const {
  operate(*this, [&](auto& groups, auto& group) { showGroup(groups, group, visible); });
}

bool YcGroup::Marked() const { return ask(*this, &RyBarGroup::isSelected); }
void YcGroup::SetMarked(bool marked) const {
  call(*this, [&](GroupBinding& binding) {
    markForAll(binding.control(), binding.group().getNode(), [&] {
      marked ? selectGroup(binding.groups(), binding.group(), {.shift = true})
             : deselectGroup(binding.groups(), binding.group());
    });
  });
}

// Collections

GANTT_WALK(YcGroupCollection, GroupSelection, YcGroup, Group)

int YcGroupCollection::SelectGroups(YcGroupSelectionType selection) const {
  return call(*this, [&](GroupSelection& groups) { return groups.select(selection); });
}

int YcGroupCollection::Count() const {
  return call(*this, [](GroupSelection& groups) { return groups.count(); });
}

// Searches regardless of SelectGroups(). Without a match groupHandle() gets null and makes an
// empty handle, which lookedUp() receives along with the name.
YcGroup YcGroupCollection::GroupByName(const std::string& name) const {
  return call(*this, [&](GroupSelection& groups) {
    return lookedUp(name, groupHandle(groups.control(), groups.byName(fromUtf8(name))));
  });
}

// Without a parent the collection begins at the root, and groups further down are reached by
// SubGroups().
YcGroupCollection YcGantt::GroupCollection() const {
  return handleFor<YcGroupCollection>(
      call(*this, [](ActXBaseControl& control) { return std::make_shared<Subgroups>(control); }));
}

}  // namespace gantt
