#include "calendar/scheduling/first_starts.h"

#include <functional>
#include <map>

#include "calendar/scheduling/activity_dates.h"

namespace calendar {
namespace {

// Where activities move at once, the earliest has to do for all of them; else it is null.
const GsLink* findOnlyStarter(const Worksheet& sheet, const GsNode& firstStart,
                              bool earlyDatesAreKnown) {
  const auto dates = earlyDatesAreKnown ? &GsNode::Results::early : &GsNode::Results::late;
  if (sheet.lateFollowsEarly && !sheet.scheduler.hasOption(GsScheduler::startNodesLate))
    return nullptr;
  const auto startOf = [&](const GsLink* link) {
    return std::pair(link->isIdle(), (link->predecessor()->results().*dates).start);
  };
  return *std::ranges::min_element(firstStart.incoming(), {}, startOf);
}

}  // namespace

void bindFirst(Worksheet& sheet, const GsNode& firstStart, bool earlyDatesAreKnown) {
  const Seconds latest = firstStart.results().late.start;
  if (!latest || firstStart.incoming().empty()) return;
  // Those of its activities that are early enough, and how much each still waits for.
  std::map<const GsNode*, int> starters;
  // What has to be in time for which of them, and by when. What others wait for comes last.
  std::map<Worksheet::Turn, std::map<const GsNode*, Dates>, std::greater<>> needs;
  const auto need = [&](const GsNode* starter, GsNode& node, const Dates& limit) {
    const Dates& late = node.results().late;
    if (narrowed(late, limit) == late) return;  // it is in time anyway
    auto& here = needs[sheet.turnOf(node, &GsNode::Marks::late)];
    const auto [known, isNew] = here.try_emplace(starter, late);
    known->second = narrowed(known->second, limit);
    starters[starter] += isNew;
  };

  const GsLink* const only = findOnlyStarter(sheet, firstStart, earlyDatesAreKnown);
  for (const GsLink* const link : firstStart.incoming()) {
    if (only ? link != only : !canBeFirst(*link, latest)) continue;
    GsNode* const starter = link->predecessor();
    need(starter, *starter, {latest, 0});
    if (starters[starter] == 0) return;  // nobody can delay it
  }
  while (!needs.empty()) {
    GsNode& node = *needs.begin()->first.node;
    auto here = std::move(needs.extract(needs.begin()).mapped());
    Dates easiest;
    for (auto& [starter, late] : here) {
      late = computeLateDates(sheet, node, late);
      easiest = {std::max(easiest.start, late.start), std::max(easiest.end, late.end)};
    }
    const bool isBound = here.size() == starters.size();  // none of them does without it
    if (isBound) {
      node.latestToBeFirst = narrowed(node.latestToBeFirst, easiest);
      sheet.mark(node, &GsNode::Marks::late);
    }
    for (const auto& [starter, late] : here) {
      for (const GsLink* const link : node.incoming()) {
        if (isBound && late == easiest) break;
        // Where the way leads through another first start, all that can be that have to be in time.
        if (node.kind() != GsNode::Kind::firstStart || canBeFirst(*link, late.start))
          need(starter, *link->predecessor(), limitByLink(sheet, *link, late));
      }
      if (--starters[starter] == 0) return;
    }
  }
}

}  // namespace calendar
