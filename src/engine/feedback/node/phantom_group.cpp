/*
 * Ties members into a tree by their masters and answers questions about the whole tree from one
 * index at its topmost member. The first question builds the index, a change of master or a
 * destructor drops that of the old tree, and joining or describe updates it in place. A member has
 * to leave the index with the same node and limits that it entered with, so describe changes them
 * only in between.
 */
#include "engine/feedback/node/phantom_group.h"

#include <vector>

namespace engine {

// An index that is dropped comes back with the next question; so this allocates nothing.
GroupMember::~GroupMember() {
  top().index_.reset();
  if (master_) master_->slaves_.erase(this);
  for (GroupMember* const slave : slaves_) slave->master_ = nullptr;
}

template <class Visit>
void GroupMember::visitWithSlaves(const Visit& visit) {
  for (std::vector<GroupMember*> open{this}; !open.empty();) {
    GroupMember& member = *open.back();
    open.pop_back();
    visit(member);
    open.insert(open.end(), member.slaves_.begin(), member.slaves_.end());
  }
}

GroupMember& GroupMember::top() {
  GroupMember* member = this;
  while (member->master_) member = member->master_;
  return *member;
}

GroupMember::Index& GroupMember::index() {
  GroupMember& owner = top();
  if (!owner.index_) {
    Index all;
    owner.visitWithSlaves([&](GroupMember& member) { member.enter(all); });
    owner.index_ = std::move(all);
  }
  return *owner.index_;
}

void GroupMember::enter(Index& index) {
  index.byNode[node_].insert(this);
  for (const Bound bound : {Bound::start, Bound::end}) ++index.limits[int(bound)][limits_[bound]];
}

void GroupMember::leave(Index& index) {
  index.byNode[node_].erase(this);
  for (const Bound bound : {Bound::start, Bound::end}) {
    auto& counts = index.limits[int(bound)];
    // A count of zero is removed, because sharesLimit takes the number of entries for the number
    // of different limits. Having no limit counts as one of them.
    if (--counts[limits_[bound]] == 0) counts.erase(limits_[bound]);
  }
}

bool GroupMember::setMaster(GroupMember* master) {
  if (master == this) master = nullptr;
  for (const GroupMember* above = master; above; above = above->master_) {
    if (above == this) return false;
  }
  top().index_.reset();
  if (master_) std::exchange(master_, nullptr)->slaves_.erase(this);
  if (!master) return true;

  // The index is fetched before the member is tied in; built afterwards, it would already hold the
  // members that are entered below.
  Index& group = master->index();
  master->slaves_.insert(this);
  master_ = master;
  visitWithSlaves([&, &owner = top()](GroupMember& member) {
    // If two have joined a topmost member with serial 0, the next gets 3 and its slaves get 4 and
    // up.
    member.serial_ = owner.serial_ + ++owner.joined_;
    member.enter(group);
  });
  return true;
}

void GroupMember::describe(const KlObject* node, const TimeLimits& limits) {
  std::optional<Index>& group = top().index_;
  if (group) leave(*group);
  node_ = node;
  limits_ = limits;
  if (group) enter(*group);
}

GroupMember* GroupMember::findMemberFor(const KlObject& node) {
  const auto& byNode = index().byNode;
  const auto found = byNode.find(&node);
  return found == byNode.end() || found->second.empty() ? nullptr : *found->second.begin();
}

bool GroupMember::sharesLimit(Bound bound) { return index().limits[int(bound)].size() == 1; }

}  // namespace engine
