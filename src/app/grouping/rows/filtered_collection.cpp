#include "app/grouping/rows/filtered_collection.h"

#include "app/data/record.h"
#include "app/model/records/chart_objects.h"

namespace app {

void RyFilteredDCUserCollection::addDCUser(const GfDCUser& object) {
  RyNode* const record = recordOf(object);
  if (!record || contains(object)) return;
  if (records_.size() > 2 * places_.size()) closeGaps();
  places_[record] = records_.size();
  records_.emplace_back(record);
}

void RyFilteredDCUserCollection::removeDCUser(const GfDCUser& object) {
  const auto place = places_.find(recordOf(object));
  if (place == places_.end()) return;
  records_[place->second] = {};
  places_.erase(place);
}

// A new record may have the address of a member that has gone.
bool RyFilteredDCUserCollection::contains(const GfDCUser& object) const {
  const auto place = places_.find(recordOf(object));
  return place != places_.end() && records_[place->second].get() != nullptr;
}

void RyFilteredDCUserCollection::clear() {
  records_.clear();
  places_.clear();
}

std::vector<GfDCUser*> RyFilteredDCUserCollection::objects() const {
  std::vector<GfDCUser*> all;
  all.reserve(places_.size());
  for (const Watched<RyNode>& member : records_) {
    const RyNode* const record = member.get();
    if (record && record->getGfDCUser()) all.push_back(record->getGfDCUser());
  }
  return all;
}

void RyFilteredDCUserCollection::closeGaps() {
  std::erase_if(records_, [](const Watched<RyNode>& member) { return !member.get(); });
  places_.clear();
  for (std::size_t place = 0; place < records_.size(); ++place)
    places_[records_[place].get()] = place;
}

}  // namespace app
