#pragma once

#include <map>
#include <unordered_map>

#include "app/planning/context.h"
#include "app/planning/problem.h"

namespace app::RyResourceScheduler {

// Brings the records of the resource tables into a problem, each when it is first asked for. Timing
// resources of one type that have the same name are one and the same.
class TableResources {
 public:
  TableResources(Context& context, Problem& problem);

  bool isGroup(const RyNode& record) const { return members_.contains(&record); }
  bool isMember(const RyNode& record, const RyNode& group) const;
  // Of the member of a group that has this ID; empty without one.
  Text nameOfMember(const RyNode& group, TextView id) const;
  int groupOf(RyNode& record, int type);     // the number, for a single resource too
  int materialOf(RyNode& record, int type);  // the column

 private:
  struct Member {
    RyNode* record;
    int type;
  };
  using Key = std::pair<int, Text>;  // type and name

  void findGroups();
  std::vector<Member> timingResources() const;
  int columnOf(const Member& member);

  Context& context_;
  Problem& problem_;
  std::unordered_map<const RyNode*, std::vector<Member>> members_;  // by their groups
  std::unordered_map<const RyNode*, const RyNode*> groupOfMember_;
  std::map<Key, int> groups_;
  std::map<Key, int> columnsByName_;
  std::unordered_map<const RyNode*, int> columns_;  // while unused resources are kept
  std::unordered_map<const RyNode*, int> materials_;
};

}  // namespace app::RyResourceScheduler
