#include "calendar/scheduling/first_starts.h"

#include <functional>
#include <limits>
#include <map>

#include "calendar/scheduling/activity_dates.h"

namespace calendar {
namespace {

// The earliest of its activities, as far as their dates are known.
const GsLink* findFirst(const Worksheet& sheet, const GsNode& firstStart) {
  const std::vector<GsLink*>& links = firstStart.incoming();
  const auto first = std::ranges::min_element(links, {}, [&](const GsLink* link) {
    const GsNode::Results& results = link->predecessor()->results();
    return link->isIdle() ? std::numeric_limits<Seconds>::max()
                          : (sheet.lateFollowsEarly ? results.early : results.late).start;
  });
  return first == links.end() ? nullptr : *first;
}

}  // namespace

void bindFirst(Worksheet& sheet, const GsNode& firstStart) {
  const Seconds latest = firstStart.results().late.start;
  if (!latest || firstStart.incoming().empty()) return;
  // Of each activity that is early enough: how much it still waits for.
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

  // Where all move at once, one has to do for them.
  const bool isOneEnough =
      !sheet.lateFollowsEarly || sheet.scheduler.hasOption(GsScheduler::startNodesLate);
  const GsLink* const first = findFirst(sheet, firstStart);
  for (const GsLink* const link : firstStart.incoming()) {
    if (isOneEnough ? link != first : !canBeFirst(*link, latest)) continue;
    GsNode* const starter = link->predecessor();
    need(starter, *starter, {latest, 0});
    if (starters[starter] == 0) return;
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
    // On the way through other first starts, one has to do as well.
    const GsLink* const only =
        node.kind() == GsNode::Kind::firstStart ? findFirst(sheet, node) : nullptr;
    for (const auto& [starter, late] : here) {
      for (const GsLink* const link : node.incoming()) {
        if (isBound && late == easiest) break;
        if (!only || link == only)
          need(starter, *link->predecessor(), limitByLink(sheet, *link, late));
      }
      if (--starters[starter] == 0) return;  // nobody can delay it any more
    }
  }
}

}  // namespace calendar
