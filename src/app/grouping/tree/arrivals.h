#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <set>
#include <utility>

#include "app/grouping/group.h"

namespace app {

struct RankShift;

using GroupPlace = std::pair<int, Text>;  // its level and its key

// In which order the groups have come that no level sorts. That of values outlasts filters and
// sorts, and the tasks with which they came; groups of records have the order of these. All refer
// to the ranks of the records.
class Arrivals {
 public:
  // Of two groups, the one that stands first has the smaller number.
  uint64_t numberOf(const RyBarGroup& group) const;
  // For a group of values. If it is new, it gets the rank of the record with which it comes.
  uint64_t numberOf(int level, const Text& key, uint64_t rank);
  void setNumber(const RyBarGroup& group, uint64_t number);
  // Around a change of the value; another group may get the former one.
  void rename(RyBarGroup& group, const std::function<void()>& work);
  void follow(RankShift shift);  // of the tasks
  void keepOnly(const std::set<GroupPlace>& groups);
  void forgetAll() { numbers_.clear(); }

 private:
  std::map<GroupPlace, uint64_t> numbers_;
};

}  // namespace app
