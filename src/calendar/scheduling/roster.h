#pragma once

#include <algorithm>
#include <cstddef>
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
    members_[member->place_] = nullptr;
    if (++gaps_ > members_.size() / 2) closeGaps();
  }
  void clear() {
    members_.clear();
    gaps_ = 0;
  }

  Member* getFirstChanged() {
    next_ = 0;
    return getNextChanged();
  }
  Member* getNextChanged() {
    while (next_ < members_.size()) {
      Member* const member = members_[next_++].get();
      if (member && member->changed) return member;
    }
    return nullptr;
  }

  void forEach(const auto& action) const {
    for (const foundation::Ref<Member>& member : members_) {
      if (member) action(*member);
    }
  }
  std::vector<Member*> all() const {
    std::vector<Member*> all;
    all.reserve(members_.size());
    forEach([&](Member& member) { all.push_back(&member); });
    return all;
  }

 private:
  void closeGaps() {
    const auto isGap = [](const foundation::Ref<Member>& member) { return !member; };
    next_ -= static_cast<std::size_t>(
        std::count_if(members_.begin(), members_.begin() + std::ptrdiff_t(next_), isGap));
    std::erase_if(members_, isGap);
    for (std::size_t place = 0; place < members_.size(); ++place) members_[place]->place_ = place;
    gaps_ = 0;
  }

  std::vector<foundation::Ref<Member>> members_;  // null where one has gone
  std::size_t gaps_ = 0;
  std::size_t next_ = 0;
};

}  // namespace calendar
