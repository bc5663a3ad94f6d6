/*
 * Maps level and key of a value group to the rank with which it first came, while groups that
 * stand for a record take that record's current rank and are never stored.
 */
#include "app/grouping/tree/arrivals.h"

#include <vector>

#include "app/data/record.h"
#include "app/data/record_collection.h"
#include "app/grouping/rows/logic_node.h"

namespace app {

uint64_t Arrivals::numberOf(const RyBarGroup& group) const {
  if (!group.ownsGroupNode()) return group.getNode()->getRecord()->getRank();
  const auto known = numbers_.find({group.getLevel(), group.getGroupKey()});
  // An unknown group gets 0 and is not added.
  return known == numbers_.end() ? 0 : known->second;
}

uint64_t Arrivals::numberOf(int level, const Text& key, uint64_t rank) {
  // An existing number wins: a group known with 12 keeps it when a record of rank 30 arrives.
  return numbers_.try_emplace({level, key}, rank).first->second;
}

void Arrivals::setNumber(const RyBarGroup& group, uint64_t number) {
  if (group.ownsGroupNode()) numbers_[{group.getLevel(), group.getGroupKey()}] = number;
}

void Arrivals::follow(RankShift shift) {
  // With a shift of 2 from 5, the numbers 3 and 8 become 3 and 10.
  for (auto& [group, number] : numbers_)
    if (number >= shift.from) number += shift.by;
}

void Arrivals::keepOnly(const std::set<GroupPlace>& groups) {
  std::erase_if(numbers_, [&](const auto& known) { return !groups.contains(known.first); });
}

void Arrivals::rename(RyBarGroup& group, const std::function<void()>& work) {
  // Subgroups are included because their keys may change too. Numbers are taken under the old keys
  // before the work and stored under the new ones after it, so the groups must survive the work.
  std::vector<RyBarGroup*> groups = group.getSubgroups(RyBarGroup::Depth::recursive);
  groups.push_back(&group);
  std::vector<uint64_t> numbers;
  for (const RyBarGroup* const each : groups) {
    numbers.push_back(numberOf(*each));
    numbers_.erase({each->getLevel(), each->getGroupKey()});
  }
  work();
  for (std::size_t index = 0; index < groups.size(); ++index)
    setNumber(*groups[index], numbers[index]);
}

}  // namespace app
