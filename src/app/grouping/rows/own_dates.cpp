/*
 * Keeps two values for a covered field: the parent's own, and the one shown in its place. Whether
 * the own values are still covered is found by comparing the record with the shown ones, so a
 * write from elsewhere makes the kept values void without any notice. cover() starts or renews
 * this state, uncover() and showOwn() end it, and reveal() and coverUnlessChanged() translate a
 * set of values without changing it.
 */
#include "app/grouping/rows/own_dates.h"

#include <algorithm>
#include <utility>

#include "wrapper/data.h"

namespace app {

OwnDates::Value OwnDates::valueOf(const GfDCUser& node, int field) {
  const bool isDate =
      node.readNumberEntry(field, EntryCode::kind) == static_cast<int>(EntryKind::time);
  // A date of 0 counts as empty and becomes an empty text, so an empty field compares equal
  // whatever its kind.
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

void OwnDates::write(GfDCUser& node, const Values& values) {
  for (const auto& [field, value] : values) write(node, field, value);
}

bool OwnDates::hasAll(const GfDCUser& node, Value Kept::*which) const {
  // True when nothing is kept, which is why areCoveredIn tests for that first.
  return std::ranges::all_of(
      kept_, [&](const auto& kept) { return valueOf(node, kept.first) == kept.second.*which; });
}

bool OwnDates::areCoveredIn(const GfDCUser& values) const {
  return !kept_.empty() && hasAll(values, &Kept::shown);
}

void OwnDates::cover(GfDCUser& node, const Values& values) {
  // Other values than those shown were given to the parent since they were covered.
  if (!areCoveredIn(node)) kept_.clear();
  given_.clear();
  // A bar may show other fields than before.
  std::erase_if(kept_, [&](const auto& kept) {
    if (std::ranges::count(values, kept.first, &Values::value_type::first) > 0) return false;
    write(node, kept.first, kept.second.own);
    return true;
  });
  for (const auto& [field, value] : values) {
    // If own is 100 and 300 is shown, covering with 400 leaves own at 100. Had somebody written
    // 250 meanwhile, the entries were cleared above and own becomes 250. This must be read before
    // the write below.
    if (!kept_.contains(field)) kept_[field].own = valueOf(node, field);
  }
  write(node, values);
  // Read back from the record, so that later comparisons use the form in which it returns the
  // value.
  for (const auto& [field, value] : values) kept_[field].shown = valueOf(node, field);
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
    // A field that was changed from the shown value keeps its new one.
    if (valueOf(values, field) == kept.shown) write(values, field, kept.own);
  }
}

void OwnDates::noteGiven(const GfDCUser& values) {
  given_.clear();
  for (const auto& [field, kept] : kept_) given_.emplace_back(field, valueOf(values, field));
}

bool OwnDates::showOwn(GfDCUser& node) {
  // uncover must run first: the given values are written afterwards and win over the covered ones.
  const bool changes = uncover(node) || !given_.empty();
  write(node, std::exchange(given_, {}));
  return changes;
}

void OwnDates::coverUnlessChanged(GfDCUser& values) const {
  if (!hasAll(values, &Kept::own)) return;
  for (const auto& [field, kept] : kept_) write(values, field, kept.shown);
}

}  // namespace app
