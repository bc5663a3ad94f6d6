#include "app/grouping/rows/own_dates.h"

#include <algorithm>
#include <utility>

#include "wrapper/data.h"

namespace app {

OwnDates::Value OwnDates::valueOf(const GfDCUser& node, int field) {
  const bool isDate =
      node.readNumberEntry(field, EntryCode::kind) == static_cast<int>(EntryKind::time);
  if (const uint32_t date = isDate ? node.readSecondsEntry(field).value_or(0) : 0) return date;
  return isDate ? Text() : node.readEntry(field).value_or(Text());
}

void OwnDates::write(GfDCUser& node, int field, const Value& value) {
  if (const uint32_t* const date = std::get_if<uint32_t>(&value)) {
    node.writeSecondsEntry(field, *date);
  } else {
    node.writeEntry(field, std::get<Text>(value));
  }
}

bool OwnDates::hasAll(const GfDCUser& node, Value Kept::*which) const {
  return std::ranges::all_of(
      kept_, [&](const auto& kept) { return valueOf(node, kept.first) == kept.second.*which; });
}

bool OwnDates::areCoveredIn(const GfDCUser& values) const {
  return !kept_.empty() && hasAll(values, &Kept::shown);
}

// Other values than those shown were given to the parent since they were covered.
void OwnDates::keepOwn(const GfDCUser& node, std::span<const int> fields) {
  if (!areCoveredIn(node)) kept_.clear();
  for (const int field : fields) {
    if (!kept_.contains(field)) kept_[field].own = valueOf(node, field);
  }
}

OwnDates::Value OwnDates::ownValue(const GfDCUser& node, int field) const {
  const auto kept = kept_.find(field);
  return kept != kept_.end() && areCoveredIn(node) ? kept->second.own : valueOf(node, field);
}

bool OwnDates::uncover(GfDCUser& node) {
  const bool changes = areCoveredIn(node) && !hasAll(node, &Kept::own);
  if (changes) reveal(node);
  kept_.clear();
  return changes;
}

void OwnDates::reveal(GfDCUser& values) const {
  for (const auto& [field, kept] : kept_) {
    if (valueOf(values, field) == kept.shown) write(values, field, kept.own);
  }
}

void OwnDates::coverUnlessChanged(GfDCUser& values) const {
  if (!hasAll(values, &Kept::own)) return;
  for (const auto& [field, kept] : kept_) write(values, field, kept.shown);
}

}  // namespace app
