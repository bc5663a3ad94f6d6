#include "calendar/scheduling/scheduler.h"

#include <algorithm>
#include <utility>

#include "calendar/scheduling/activity_dates.h"
#include "calendar/scheduling/first_starts.h"
#include "calendar/scheduling/floats.h"
#include "foundation/core/error.h"

namespace calendar {
namespace {

using Marks = Worksheet::Marks;

// One end of the project, and the dates that are computed from there.
struct Side {
  Seconds Dates::*border;
  std::vector<Dates> Worksheet::*dates;
  bool Marks::*mark;
  Dates (*compute)(const Worksheet& sheet, std::uint32_t number, Seconds bound);
  Dates (*computePoint)(const Worksheet& sheet, std::uint32_t number);
  Input<Seconds> GsNode::*constraint;
  SortedNet::Neighbours (SortedNet::*behind)(std::uint32_t) const;  // computed before
  SortedNet::Neighbours (SortedNet::*ahead)(std::uint32_t) const;
  GsScheduler::Option closeUpOption;  // what has nothing behind it moves to its other dates
  const Side* other;
};
extern const Side kEnd;
const Side kStart{
    .border = &Dates::start,
    .dates = &Worksheet::early,
    .mark = &Marks::early,
    .compute = computeEarlyDates,
    .computePoint = computeEarlyPoint,
    .constraint = &GsNode::startNotEarlierThan,
    .behind = &SortedNet::predecessorsOf,
    .ahead = &SortedNet::successorsOf,
    .closeUpOption = GsScheduler::startNodesLate,
    .other = &kEnd,
};
const Side kEnd{
    .border = &Dates::end,
    .dates = &Worksheet::late,
    .mark = &Marks::late,
    .compute = computeLateDates,
    .computePoint = computeLatePoint,
    .constraint = &GsNode::endNotLaterThan,
    .behind = &SortedNet::successorsOf,
    .ahead = &SortedNet::predecessorsOf,
    .closeUpOption = GsScheduler::endNodesEarly,
    .other = &kStart,
};

// New dates concern the dates of the activities ahead, and the floats of all neighbours. Without
// activities ahead, or for a milestone, they concern the other dates.
void changeDates(Worksheet& sheet, const Side& side, std::uint32_t number, const Dates& dates) {
  Dates& kept = (sheet.*side.dates)[number];
  if (kept == dates) return;
  kept = dates;
  sheet.marks[number].floats = true;
  for (const auto& last : (sheet.net.*side.behind)(number)) sheet.marks[last.number].floats = true;
  const SortedNet::Neighbours ahead = (sheet.net.*side.ahead)(number);
  for (const auto& next : ahead) {
    sheet.marks[next.number].*side.mark = sheet.marks[next.number].floats = true;
  }
  if (ahead.empty() || sheet.net.nodes()[number]->getWork() == 0) {
    sheet.marks[number].*side.other->mark = true;
  }
}

void computeMarked(Worksheet& sheet, const Side& side, bool otherDatesAreKnown) {
  const auto compute = [&](std::uint32_t number) {
    if (!std::exchange(sheet.marks[number].*side.mark, false)) return;
    sheet.beginNode(number);
    if (sheet.net.isPoint(number))
      return changeDates(sheet, side, number, side.computePoint(sheet, number));
    Seconds bound = sheet.net.nodes()[number]->*side.constraint;
    // "Not before" a date ahead of the project says nothing.
    if (&side == &kStart && bound < sheet.project.scheduled.start) bound = 0;
    const bool isOutermost = (sheet.net.*side.behind)(number).empty();
    if (!bound && otherDatesAreKnown && isOutermost &&
        sheet.scheduler.hasOption(side.closeUpOption)) {
      bound = (sheet.*side.other->dates)[number].*side.border;
    }
    if (!bound) bound = sheet.project.scheduled.*side.border;
    changeDates(sheet, side, number, side.compute(sheet, number, bound));
  };
  const std::vector<std::uint32_t>& order = sheet.net.order();
  if (&side == &kStart) {
    std::for_each(order.begin(), order.end(), compute);
  } else {
    std::for_each(order.rbegin(), order.rend(), compute);
  }
}

// What starts with the first of several activities follows their dates, which may depend on it in
// turn. Answers whether one of the first starts has turned out to be later.
bool delayFirstStarts(Worksheet& sheet) {
  bool found = false;
  for (const std::uint32_t point : sheet.net.firstStarts()) {
    Seconds first = 0;
    for (const auto& activity : sheet.net.startingWith(point))
      first = earlierOf(first, sheet.early[activity.number].start);
    if (first <= sheet.early[point].start) continue;
    changeDates(sheet, kStart, point, {first, first});
    found = true;
  }
  return found;
}

// Answers whether an activity has to start earlier than was known.
bool applyHolds(Worksheet& sheet) {
  bool found = false;
  if (!sheet.lateFollowsEarly) holdEarliest(sheet);
  for (const Worksheet::Hold& hold : sheet.holds) {
    const Seconds latest = latestStartOf(sheet, hold, sheet.late);
    Seconds& known = sheet.latestStarts[hold.activity];
    if (earlierOf(latest, known) == known) continue;
    known = latest;
    sheet.marks[hold.activity].late = sheet.marks[hold.activity].floats = true;
    sheet.net.nodes()[hold.activity]->isHeld = true;
    found = true;
  }
  return found;
}

void computeDates(Worksheet& sheet, const Side& side, bool otherDatesAreKnown) {
  const bool isEarly = &side == &kStart;
  // Without a circle, each time puts at least one right. Days off may take it a few times.
  std::size_t timesLeft = 4 * sheet.net.firstStarts().size() + 1;
  do {
    if (timesLeft-- == 0) {
      if (otherDatesAreKnown) return;  // there is a plan: only floats may be a little small
      foundation::fail(Result::netHasCycle, nullptr,
                       "GsScheduler: activities wait for their start");
    }
    computeMarked(sheet, side, otherDatesAreKnown);
  } while (isEarly ? delayFirstStarts(sheet) : applyHolds(sheet));
}

// Milestones before all work can turn into others, and back, when durations or links change.
void findFirstMilestones(Worksheet& sheet) {
  const std::vector<GsNode*>& nodes = sheet.net.nodes();
  for (const std::uint32_t number : sheet.net.order()) {
    GsNode& node = *nodes[number];
    if (node.getWork() > 0 && !node.isFirstMilestone) continue;
    const bool isFirst =
        node.getWork() == 0 && node.kind() != GsNode::Kind::firstStart &&
        std::ranges::all_of(sheet.net.predecessorsOf(number), [&](const auto& predecessor) {
          const Relation& relation = predecessor.relation;
          return !relation.bindsDates() ||
                 (relation.lag <= 0 && nodes[predecessor.number]->isFirstMilestone);
        });
    if (std::exchange(node.isFirstMilestone, isFirst) == isFirst) continue;
    sheet.marks[number] = {true, true, true};
  }
}

void setBorder(Worksheet& sheet, const Side& side, Seconds date) {
  if (std::exchange(sheet.project.scheduled.*side.border, date) == date) return;
  for (Marks& marks : sheet.marks) marks.*side.mark = marks.floats = true;
}

// How far the activities reach from their side; 0 without any. Work that was done beyond the side
// makes the project no shorter than nothing.
Seconds getOutermostDate(const Worksheet& sheet, const Side& side) {
  const std::vector<Dates>& all = sheet.*side.dates;
  Seconds outermost = all.empty() ? 0 : sheet.project.scheduled.*side.border;
  for (std::uint32_t number = 0; number < all.size(); ++number) {
    if (sheet.net.isPoint(number)) continue;
    const Seconds date = all[number].*side.other->border;
    const bool isFarther = &side == &kStart ? date > outermost : date < outermost;
    if (isFarther) outermost = date;
  }
  return outermost;
}

// Moves the activities at the side to their other dates, and then what depends on them. Answers
// whether any moved.
bool closeUp(Worksheet& sheet, const Side& side) {
  if (!sheet.scheduler.hasOption(side.closeUpOption)) return false;
  bool moved = false;
  for (Marks& marks : sheet.marks) marks.*side.mark = false;
  for (const std::uint32_t number : sheet.net.order()) {
    const bool isOutermost = !sheet.net.isPoint(number) && (sheet.net.*side.behind)(number).empty();
    if (!isOutermost || sheet.late[number].start <= sheet.early[number].start) continue;
    changeDates(sheet, side, number, (sheet.*side.other->dates)[number]);
    moved = true;
  }
  computeDates(sheet, side, true);
  return moved;
}

void storeDates(const Worksheet& sheet) {
  for (std::uint32_t number = 0; number < sheet.marks.size(); ++number) {
    if (!sheet.marks[number].floats) continue;
    GsNode& node = *sheet.net.nodes()[number];
    node.store(&GsSchedulObject::Results::early, sheet.early[number]);
    node.store(&GsSchedulObject::Results::late, sheet.late[number]);
  }
}

}  // namespace

int GsScheduler::schedule(GsProject& project) {
  Mode now = mode;
  if (now == Mode::automatic) {
    now = project.given.start || !project.given.end ? Mode::forward : Mode::backward;
  }
  const bool forward = now == Mode::forward || now == Mode::forwardOnly;
  if (forward && !project.given.start) return Result::noProjectStart;
  if (!forward && !project.given.end) return Result::noProjectEnd;

  // This scheduler has to know that it was the last one, and the project, too: either may be a new
  // object in the place of an old one.
  const bool continues =
      lastProject_ == &project && lastMode_ == now && project.lastScheduler_ == this;
  project.lastScheduler_ = nullptr;  // until this run is through
  project.failedNode_ = nullptr;

  Worksheet sheet(project, *this, !continues);
  findFirstMilestones(sheet);
  for (const std::uint32_t point : sheet.net.firstStarts()) sheet.marks[point].early = true;
  const Side& near = forward ? kStart : kEnd;
  const Side& far = *near.other;
  setBorder(sheet, near, project.given.*near.border);
  computeDates(sheet, near, false);
  sheet.lateFollowsEarly = forward;
  const Seconds farBorder = project.given.*far.border;
  setBorder(sheet, far, farBorder ? farBorder : getOutermostDate(sheet, near));

  bool movedAgain = false;
  const bool hasOneDirection = now == Mode::forwardOnly || now == Mode::backwardOnly;
  if (hasOneDirection) {
    sheet.*far.dates = sheet.*near.dates;
  } else {
    if (forward) holdMovers(sheet);
    computeDates(sheet, far, true);
    movedAgain = closeUp(sheet, near);
  }
  storeDates(sheet);
  sheet.endNodes();
  if (hasOption(linkDates)) computeLinkDates(sheet);
  hasOneDirection ? clearFloats(sheet) : computeFloats(sheet);
  sheet.endNodes();

  lastProject_ = &project;
  lastMode_ = now;
  if (!movedAgain) project.lastScheduler_ = this;  // else the near dates are no start for a new run
  return 0;
}

}  // namespace calendar
