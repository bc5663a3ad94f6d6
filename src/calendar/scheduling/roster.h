/*
 * Holds references to members in order of arrival and, apart from them, a list of those that
 * changed. Each member carries its own place in both, so it is found without a search; removal
 * leaves null there, which keeps the other places and a running walk valid.
 */
#pragma once

#include <algorithm>
#include <cstddef>
#include <utility>
#include <vector>

#include "foundation/core/object.h"

namespace calendar {

// The activities or links of a project in the order in which they came, with a walk over those that
// changed. Members can go while the walk goes on.
template <class Member>
class Roster {
 public:
  void add(Member* member) {
    member->place_ = members_.size();
    members_.emplace_back(member);
  }
  void remove(Member* member) {
    if (const std::size_t turn = std::exchange(member->changeTurn_, 0))
      changed_[turn - 1] = nullptr;
    members_[member->place_] = nullptr;
    // Of ten members, the sixth to go closes the gaps.
    if (++gaps_ > members_.size() / 2) closeGaps();
  }
  void clear() {
    // Members held elsewhere would otherwise keep a turn in a list that is gone, and noteChange
    // would pass them over.
    forgetChanges();
    *this = {};
  }
  std::size_t size() const { return members_.size() - gaps_; }

  void noteChange(Member& member) {
    if (member.changeTurn_) return;
    changed_.push_back(&member);
    // One more than its place, as 0 means unchanged.
    member.changeTurn_ = changed_.size();
  }
  void forgetChanges() {
    for (Member* const member : changed_)
      if (member) member->changeTurn_ = 0;
    changed_.clear();
  }
  Member* getFirstChanged() {
    std::erase(changed_, nullptr);
    std::ranges::sort(changed_, {}, [](const Member* member) { return member->place_; });
    // Sorting has moved the entries, and remove relies on these turns.
    for (std::size_t place = 0; place < changed_.size(); ++place)
      changed_[place]->changeTurn_ = place + 1;
    next_ = 0;
    return getNextChanged();
  }
  Member* getNextChanged() {
    while (next_ < changed_.size()) {
      if (Member* const member = changed_[next_++]) return member;
    }
    return nullptr;
  }

  // The action must not add or remove members, as either can move the elements under the loop.
  void forEach(const auto& action) const {
    for (const foundation::Ref<Member>& member : members_) {
      if (member) action(*member);
    }
  }

 private:
  void closeGaps() {
    std::erase(members_, nullptr);
    for (std::size_t place = 0; place < members_.size(); ++place) members_[place]->place_ = place;
    gaps_ = 0;
  }

  std::vector<foundation::Ref<Member>> members_;  // null where one has gone
  std::size_t gaps_ = 0;
  std::vector<Member*> changed_;  // likewise
  std::size_t next_ = 0;
};

}  // namespace calendar
