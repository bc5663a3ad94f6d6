#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <unordered_map>
#include <unordered_set>

#include "engine/feedback/dates/date_rules.h"

namespace engine {

class YcPhantomNode;

// The place of a node phantom among those that move together: each slave follows its master, and a
// master may be a slave in turn. The topmost one keeps an index of all, so that no question costs
// more in a large group. Nobody is held.
class GroupMember {
 public:
  explicit GroupMember(YcPhantomNode& phantom) : phantom_(phantom) {}
  ~GroupMember();  // its slaves are their own masters afterwards
  GroupMember(const GroupMember&) = delete;
  GroupMember& operator=(const GroupMember&) = delete;

  YcPhantomNode& phantom() const { return phantom_; }
  GroupMember* getMaster() const { return master_; }
  // Null or the member itself is none. False, and no change, when that would close a ring.
  bool setMaster(GroupMember* master);
  // What the others know of it.
  void describe(const KlObject* node, const TimeLimits& limits);

  // These are about its whole group.
  GroupMember* findMemberFor(const KlObject& node);  // null without one
  bool sharesLimit(Bound bound);
  bool joinedBefore(const GroupMember& other) const { return serial_ < other.serial_; }

 private:
  struct Index {
    std::unordered_map<const KlObject*, std::unordered_set<GroupMember*>> byNode;
    std::map<std::optional<Seconds>, int> limits[2];  // how many have each; by Bound
  };

  GroupMember& top();
  Index& index();
  void enter(Index& index);
  void leave(Index& index);
  template <class Visit>
  void visitWithSlaves(const Visit& visit);

  YcPhantomNode& phantom_;
  GroupMember* master_ = nullptr;
  std::unordered_set<GroupMember*> slaves_;
  std::optional<Index> index_;  // of a topmost one, once it was asked for
  const KlObject* node_ = nullptr;
  TimeLimits limits_;
  uint64_t serial_ = 0;
  uint64_t joined_ = 0;  // how many have ever come under it
};

}  // namespace engine
