/*
 * Works out which appearances are laid over each other for a node's status, and which format
 * results. getFormatByStatus goes through the list that getApplyingHighlights builds, so the order
 * in which appearances are taken there also decides the format. The hash lets statuses serve as
 * keys of a map.
 */
#include "app/appearance/node_status.h"

#include <cstring>

#include "app/appearance/formats/format.h"
#include "app/base/elements/named_list.h"
#include "app/elements/highlight.h"

namespace app {
namespace {

// A level without an appearance of its own has that of the first.
KlBAListItemObject* appearanceOfLevel(const KlBAListItemObList& appearances, TextView id,
                                      int level) {
  // The result is null if the first level has no appearance either.
  KlBAListItemObject* own = appearances.getObjectByIDString(numberedSection(id, level));
  return own ? own : appearances.getObjectByIDString(numberedSection(id, 1));
}

// Every row of a table asks for each appearance. A comparison of views goes unit by unit.
bool startsWith(TextView text, TextView start) {
  // The comparison of sizes has to come first, as it keeps memcmp within the text.
  return text.size() >= start.size() &&
         std::memcmp(text.data(), start.data(), start.size() * sizeof(char16_t)) == 0;
}

}  // namespace

std::size_t NodeStatus::Hash::operator()(const NodeStatus& status) const {
  std::size_t hash = 0;
  const auto mix = [&hash](int value) { hash = hash * 1'000'003 + value; };
  for (const int place : status.applying) mix(place);
  mix(status.groupLevel);
  // The two flags take the lowest bits: mode 1 with both set gives 7. The tree and the title field
  // are left out, so statuses that differ only in them share a hash, and the comparison tells them
  // apart.
  mix(status.groupingMode * 4 + status.hierarchyParent * 2 + status.collapsed);
  return hash;
}

bool isAppearanceOfGroups(const KlBAListItemObject& appearance) {
  const Text& id = appearance.getIDString();
  return startsWith(id, kGroupedLevelId) || startsWith(id, kCollapsedLevelId) ||
         startsWith(id, kHierarchyId);
}

std::vector<RyHighlight*> getApplyingHighlights(const NodeStatus& status,
                                                const KlBAListItemObList& appearances) {
  std::vector<RyHighlight*> highlights;
  const auto take = [&highlights](KlBAListItemObject* one) {
    if (one) highlights.push_back(static_cast<RyHighlight*>(one));
  };
  take(appearances.getObjectByIndex(0));
  for (const int place : status.applying) {
    // Place 0 was taken above and must not be laid on twice.
    if (place > 0) take(appearances.getObjectByIndex(place));
  }
  // Grouping goes before hierarchy: a node that heads a group on a level gets no appearance of the
  // hierarchy, even if it is a parent there.
  if (status.groupLevel > 0) {
    take(appearanceOfLevel(appearances, kGroupedLevelId, status.groupLevel));
    if (status.collapsed) {
      take(appearanceOfLevel(appearances, kCollapsedLevelId, status.groupLevel));
    }
  } else {
    if (status.hierarchyParent) take(appearances.getObjectByIDString(kHierarchyId));
    if (status.collapsed) take(appearances.getObjectByIDString(kHierarchyCollapsedId));
  }
  return highlights;
}

RyFormat* getFormatByStatus(const NodeStatus& status, const KlBAListItemObList& appearances,
                            const KlBAListItemObList& formats) {
  Text name;
  for (const RyHighlight* appearance : getApplyingHighlights(status, appearances)) {
    const Text& own = appearance->getString(RyHighlight::kFormatName);
    // If the first appearance names A, the second none and the third B, the result is B.
    if (!own.empty()) name = own;
  }

  KlBAListItemObject* format = formats.getObjectByName(name, Match::exact);
  if (!format) format = formats.getObjectByName(u"Standard", Match::exact);
  return static_cast<RyFormat*>(format ? format : formats.getObjectByIndex(0));
}

}  // namespace app
