/*
 * Keeps slots in a deque in order of arrival, and a hash table that points into it by record
 * address. Removing takes a slot out of the table but leaves it in the deque, so the order holds
 * and iteration passes over the gaps.
 */
#include "app/grouping/rows/filtered_collection.h"

#include "app/data/record.h"
#include "app/model/records/chart_objects.h"

namespace app {

void RyFilteredDCUserCollection::addDCUser(const GfDCUser& object) {
  RyNode* const record = recordOf(object);
  if (!record || contains(object)) return;
  // A member found here has lost its record, and a new record got the address. Its slot must leave
  // the table before the new one enters.
  remove(find(record));
  // With 2 members in the table, 4 slots stay as they are, but 5 are closed up.
  if (members_.size() > 2 * byRecord_.size()) closeGaps();
  byRecord_.add(members_.emplace_back(Member{record, record}));
}

void RyFilteredDCUserCollection::removeDCUser(const GfDCUser& object) {
  remove(find(recordOf(object)));
}

bool RyFilteredDCUserCollection::contains(const GfDCUser& object) const {
  const Member* const member = find(recordOf(object));
  return member && member->record.get();
}

void RyFilteredDCUserCollection::clear() {
  byRecord_.clear();
  members_.clear();
}

std::vector<GfDCUser*> RyFilteredDCUserCollection::objects() const {
  std::vector<GfDCUser*> all;
  all.reserve(byRecord_.size());
  for (const Member& member : members_) {
    const RyNode* const record = member.record.get();
    if (record && record->getGfDCUser()) all.push_back(record->getGfDCUser());
  }
  return all;
}

RyFilteredDCUserCollection::Member* RyFilteredDCUserCollection::find(const RyNode* record) const {
  return byRecord_.find(foundation::hashOf(record),
                        [record](const Member& member) { return member.address == record; });
}

// Null is none.
void RyFilteredDCUserCollection::remove(Member* member) {
  if (!member) return;
  byRecord_.remove(*member);
  member->record = {};
}

void RyFilteredDCUserCollection::closeGaps() {
  // Erasing shifts the slots, so the table's pointers into the deque are dropped first and made
  // again afterwards.
  byRecord_.clear();
  std::erase_if(members_, [](const Member& member) { return !member.record.get(); });
  for (Member& member : members_) byRecord_.add(member);
}

}  // namespace app
