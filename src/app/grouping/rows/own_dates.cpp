#include "app/grouping/rows/own_dates.h"

#include <utility>

#include "wrapper/data.h"

namespace app {

OwnDates::Value OwnDates::valueOf(const GfDCUser& node, int field) {
  const bool isDate =
      node.readNumberEntry(field, EntryCode::kind) == static_cast<int>(EntryKind::time);
  if (isDate) return node.readSecondsEntry(field).value_or(0);
  return node.readEntry(field).value_or(Text());
}

uint32_t OwnDates::dateIn(const GfDCUser& node, int field) const {
  const Value present = valueOf(node, field);
  const auto kept = kept_.find(field);
  const bool isCovered = kept != kept_.end() && kept->second.shown == present;
  const Value& own = isCovered ? kept->second.own : present;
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
