/*
 * Works out the codes of an outline from the places in the tree and has the records tell them.
 * follow() writes the entry itself into the record as a value, whose text() is worked out when it
 * is read. Changes in the tree set Mark::codes; renew() takes these marks, counts again and
 * reports the records whose code differs. keepBelow() turns codes into plain text before entries
 * leave, and letChildrenFollow() passes codes written into records on to what lies below.
 * readSettings() must have set the field and the pattern before.
 */
#include "app/grouping/tree/outline_codes.h"

#include <ranges>
#include <unordered_set>
#include <utility>

#include "app/data/record.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/operations/group_finding.h"
#include "app/grouping/rows/logic_node.h"
#include "app/grouping/tree/display_order.h"
#include "app/grouping/tree/group_tree.h"
#include "app/grouping/tree/walk.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/document/project.h"
#include "app/model/records/hierarchy_placement.h"
#include "app/model/records/logic_module.h"
#include "app/model/records/place_fields.h"
#include "app/settings/parameters.h"
#include "wrapper/chart.h"

namespace app {

// Of an entry whose record tells it.

std::u16string_view GroupEntry::text() const {
  const Text code = holder->tree().codes().codeOf(*this);
  // The view returned points into code_, so it is replaced only when the code differs.
  if (code_.text() != code) code_ = foundation::EntryValue(code);
  return code_.text();
}

void GroupEntry::replaced() {
  // Without this follow() would pass over the entry and not write it into the record again.
  tellsCode = false;
  holder->tree().marks().set(*this, Mark::codes);
}

// Counting

void OutlineCodes::renew() {
  // Set before the work, so that a call made from within it returns at once.
  if (std::exchange(present_, Present::inOrder) == Present::inOrder) return;
  ++timesRenewed_;
  if (!tree_.marks().any(Mark::codes)) return;
  const std::vector<GroupEntry*> changed = tree_.marks().takeAll(Mark::codes);
  const std::vector<GroupEntry*> firsts = firstInEachGroup(changed);
  const PlaceFields others(tree_.project());
  const bool isLookedAt = isStructureDataLookedAt(tree_.project());
  // Codes count the siblings before, and what else is told goes by the parent.
  const bool showsCodes = field_ >= 0 && (isLookedAt || others.isAnyoneListening());
  std::vector<Former> followers;
  if (showsCodes) {
    // Fetched before the count below, because the loop at the end compares these codes with the
    // new ones.
    followers = allFrom(firsts, Reach::laterSiblings);
  } else if (others.areAny()) {
    followers = allFrom(inDisplayOrder(changed), Reach::entry);
  }

  // Numbers the siblings from the first changed one on; those before it keep theirs.
  for (GroupEntry* const first : firsts) first->holder->entries_.count(*first);
  tree_.savedStates().noteChange();
  for (GroupEntry* const entry : changed) follow(*entry);
  for (const auto& [entry, code] : followers) {
    const bool hasOtherCode = codeInRecordOf(*entry) != code;
    if (hasOtherCode) others.report(*entry->node);
    const bool hasOtherPlace = !tree_.writtenPlaces().has(*entry->node) && others.write(*entry);
    if ((hasOtherPlace || hasOtherCode) && isLookedAt) tree_.marks().set(*entry, Mark::data);
  }
  if (!isLookedAt) tree_.handler().getChart().getGfChart().update();  // for the texts in tables
}

// With all that lie below them, from the top down.
std::vector<OutlineCodes::Former> OutlineCodes::allFrom(const std::vector<GroupEntry*>& firsts,
                                                        Reach reach) {
  std::vector<Former> all;
  // The mark serves as a sign of what is still to be visited, and the walk clears it. When 1 and
  // 1.2 are both given, the walk from 1 reaches 1.2, which is then skipped.
  for (GroupEntry* const first : firsts) tree_.marks().set(*first, Mark::codes);
  for (GroupEntry* const first : firsts) {
    if (!Marks::has(*first, Mark::codes)) continue;  // it lay below an earlier one
    GroupEntry* entry = first;
    do {
      walkFrom(*entry, [&](GroupEntry& below) {
        tree_.marks().clear(below, Mark::codes);
        all.push_back({&below, codeInRecordOf(below)});
      });
      entry = entry->next();
    } while (entry && reach == Reach::laterSiblings);
  }
  return all;
}

void OutlineCodes::makeWay() {
  // Only wrong codes are worth a count here; a renewal that was merely requested is dropped.
  if (present_ == Present::areWrong) renew();
  present_ = Present::inOrder;
}

void OutlineCodes::acceptLoaded() {
  if (areRequested()) return;
  const PlaceFields others(tree_.project());
  bool areRight = true;
  walkBelow(*tree_.root(), [&](GroupEntry& entry) {
    // The first entry of a group has the whole group numbered before any code in it is compared.
    if (!entry.previous()) entry.holder->entries_.count(entry);
    areRight = areRight && others.areWritten(entry) &&
               (field_ < 0 || codeInRecordOf(entry) == codeOf(entry));
    return areRight;
  });
  // The marks stay, so that a later renew() still sees to them.
  if (!areRight) return;
  for (GroupEntry* const entry : tree_.marks().takeAll(Mark::codes)) follow(*entry);
}

void OutlineCodes::readSettings() {
  const RyParameterData& parameters = tree_.project().getParameterData();
  const int field = parameters.getEncryptedYcDCEntry(PseudoField::structureCode);
  const bool hasCodes = parameters.getStructureType() != StructureType::parentChild &&
                        tableOfEntry(field) == nodeTableOf(tree_.handler());
  // Without a field for codes in the table of the nodes, the checks for field_ >= 0 keep the
  // records from being written.
  field_ = hasCodes ? fieldOfEntry(field) : kNoField;
  pattern_ = StructurePattern(parameters.getStructureCodeDelimiters());
}

Text OutlineCodes::codeOf(const GroupEntry& entry) const {
  std::vector<int> numbers;
  // Collects the numbers from the entry upwards and appends them in reverse. Number 3 in a group
  // with number 2 under number 1 gives 3, 2, 1 and, with points between, the code 1.2.3.
  for (const GroupEntry* above = &entry; above; above = above->holder->entry())
    numbers.push_back(above->number());
  Text code;
  for (int level = 0; const int number : numbers | std::views::reverse)
    pattern_.appendPart(code, level++, number);
  return code;
}

// Records

Text OutlineCodes::codeInRecordOf(const GroupEntry& entry) const {
  return entry.node->getRecord()->getText(field_);
}

void OutlineCodes::follow(GroupEntry& entry) {
  if (entry.tellsCode) return;
  if (tree_.writtenPlaces().has(*entry.node)) {
    // The code written there has not been passed on yet, so the entry keeps waiting with its mark.
    tree_.marks().set(entry, Mark::codes);
  } else if (field_ >= 0) {
    entry.tellsCode = entry.node->getRecord()->writeEntry(field_, entry);
  }
}

void OutlineCodes::keepBelow(GroupEntry& top) {
  if (field_ < 0) return;
  HierarchyPlacement& placement = tree_.project().getLogicModule().hierarchy();
  walkFrom(top, [&](GroupEntry& entry) {
    const Text code = codeOf(entry);
    // The record must not go on telling a code by an entry that is about to lose its place.
    if (entry.tellsCode) entry.node->getRecord()->writeEntry(field_, code);
    if (tree_.isOnDisplay() && codeInRecordOf(entry) == code)
      placement.rememberCounted(*entry.node);
  });
}

std::vector<RyLogicNode*> OutlineCodes::letChildrenFollow() {
  HierarchyPlacement& placement = tree_.project().getLogicModule().hierarchy();
  const auto textIn = [&](const RyLogicNode* node) {
    return tree_.handler().getGroupStringForDCUser(node);
  };
  const auto withoutPointBehind = [&](Text code) {
    if (code.ends_with(tree_.handler().getStructureCodeSeparator())) code.pop_back();
    return code;
  };
  const auto codeIn = [&](const RyLogicNode* node) { return withoutPointBehind(textIn(node)); };
  WrittenPlaces::Formers given = tree_.writtenPlaces().takeAll();
  std::vector<RyLogicNode*> changed;
  for (const auto& [node, former] : given) changed.push_back(node);
  // Nodes whose code is the same as before have nothing to pass on, but they are still returned as
  // changed.
  std::erase_if(given, [&](const auto& each) { return each.second == textIn(each.first); });
  const StructureType type = tree_.project().getParameterData().getStructureType();
  if (given.empty() || !tree_.root() || type != StructureType::hierarchy) return changed;
  std::unordered_set<Text> taken;
  for (const auto& [node, former] : given) taken.insert(codeIn(node));

  WrittenPlaces::Formers formers = given;
  const PlaceFields others(tree_.project());
  std::vector<GroupEntry*> parents;
  for (const auto& [node, former] : given)
    if (GroupEntry* const entry = tree_.entryOf(node)) parents.push_back(entry);
  parents = inDisplayOrder(parents);
  const auto follow = [&](GroupEntry& entry) {
    if (given.contains(entry.node)) return;
    RyLogicNode* const parent = entry.holder->getNode();
    // A code that is worked out goes by the last count.
    const Text former = entry.tellsCode ? codeOf(*entry.holder->entry())
                                        : withoutPointBehind(formers[parent].value_or(Text()));
    Text code = textIn(entry.node);
    // The child is left as it is when its code does not start with the former one of its parent,
    // or when another node has been given that code and the child could belong there.
    if (former.empty() || taken.contains(former) || !code.starts_with(former)) {
      changed.push_back(entry.node);
      return;
    }
    // With the parent changed from 1.2 to 1.5, the child 1.2.7 gets 1.5 and the rest .7, which
    // makes 1.5.7.
    entry.node->getRecord()->writeEntry(field_, codeIn(parent) + code.substr(former.size()));
    placement.updateCodeMapEntry(*entry.node);
    others.report(*entry.node);
    tree_.touch(entry);
    // The child's own former code is what its children are compared with when their turn comes.
    formers.emplace(entry.node, std::move(code));
    parents.push_back(&entry);
  };
  tree_.handler().change([&] {
    // follow() appends to `parents` during the loop, so it goes by index, and each level is done
    // before the one below.
    for (std::size_t index = 0; index < parents.size(); ++index) {
      if (const RyBarGroup* const group = parents[index]->subgroup.get())
        for (GroupEntry& child : group->entries()) follow(child);
    }
  });
  return changed;
}

}  // namespace app
