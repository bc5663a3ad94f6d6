#pragma once

#include <cstdint>
#include <deque>
#include <vector>

#include "app/engine_names.h"
#include "foundation/collections/hash_table.h"
#include "foundation/collections/pointer_table.h"

namespace app {

class RyNode;

// Some of a document's nodes or links, each once, in the order in which they came. It remembers
// their records, so that it finds a chart object that was made anew, and passes over what has gone.
// Adding, removing and asking cost O(1).
class RyFilteredDCUserCollection {
 public:
  RyFilteredDCUserCollection() = default;
  RyFilteredDCUserCollection(const RyFilteredDCUserCollection&) = delete;
  RyFilteredDCUserCollection& operator=(const RyFilteredDCUserCollection&) = delete;

  // An object without a record cannot be a member.
  void addDCUser(const GfDCUser& object);
  void removeDCUser(const GfDCUser& object);
  bool contains(const GfDCUser& object) const;
  void clear();
  std::size_t size() const { return byRecord_.size(); }

  // The chart objects of this class that the records have now.
  template <class T = GfDCUser>
  std::vector<T*> items() const {
    std::vector<T*> all;
    for (GfDCUser* const object : objects()) {
      if (auto* const item = dynamic_cast<T*>(object)) all.push_back(item);
    }
    return all;
  }

 private:
  struct Member {
    const RyNode* address;
    Watched<RyNode> record;  // a new one may have got the address
  };
  static std::uint32_t hashOfMember(const Member& member) {
    return foundation::hashOf(member.address);
  }

  Member* find(const RyNode* record) const;
  void remove(Member* member);
  std::vector<GfDCUser*> objects() const;
  void closeGaps();

  std::deque<Member> members_;  // with gaps where some have left
  foundation::PointerTable<Member, hashOfMember> byRecord_;
};

}  // namespace app
