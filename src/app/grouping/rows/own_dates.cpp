#include "app/grouping/rows/own_dates.h"

#include <algorithm>
#include <utility>

#include "wrapper/data.h"

namespace app {

OwnDates::Value OwnDates::valueOf(const GfDCUser& node, int field) {
  const bool isDate =
      node.readNumberEntry(field, EntryCode::kind) == static_cast<int>(EntryKind::time);
  if (isDate) return node.readSecondsEntry(field).value_or(0);
  return node.readEntry(field).value_or(Text());
}

// Somebody has given the parent other values since they were covered.
bool OwnDates::isOverwritten(const GfDCUser& node, Fields fields) const {
  return std::ranges::any_of(fields, [&](int field) {
    const auto kept = kept_.find(field);
    return kept != kept_.end() && kept->second.shown != valueOf(node, field);
  });
}

void OwnDates::keepOwn(const GfDCUser& node, Fields fields) {
  const bool areOverwritten = isOverwritten(node, fields);
  for (const int field : fields) {
    if (areOverwritten || !kept_.contains(field)) kept_[field].own = valueOf(node, field);
  }
}

uint32_t OwnDates::dateIn(const GfDCUser& node, Fields fields, int field) const {
  const auto kept = kept_.find(field);
  const bool isCovered = kept != kept_.end() && !isOverwritten(node, fields);
  const Value own = isCovered ? kept->second.own : valueOf(node, field);
  const uint32_t* const date = std::get_if<uint32_t>(&own);
  return date ? *date : 0;
}

bool OwnDates::uncover(GfDCUser& node) {
  bool changed = false;
  for (const auto& [field, kept] : std::exchange(kept_, {})) {
    if (valueOf(node, field) != kept.shown || kept.shown == kept.own) continue;
    if (const uint32_t* const date = std::get_if<uint32_t>(&kept.own)) {
      node.writeSecondsEntry(field, *date);
    } else {
      node.writeEntry(field, std::get<Text>(kept.own));
    }
    changed = true;
  }
  return changed;
}

}  // namespace app
