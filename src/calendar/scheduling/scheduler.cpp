#include "calendar/scheduling/scheduler.h"

#include <algorithm>
#include <set>
#include <tuple>
#include <utility>

#include "calendar/scheduling/activity_dates.h"
#include "calendar/scheduling/floats.h"
#include "calendar/scheduling/levels.h"

namespace calendar {
namespace {

using Results = GsNode::Results;

// One end of the project, and the dates that are computed from there.
struct Side {
  Seconds Dates::*border;
  KnownDates dates;
  Worksheet::Mark mark;
  Input<Seconds> GsNode::*constraint;
  Dates (*compute)(const Worksheet& sheet, const GsNode& node, KnownDates dates, Seconds bound);
  const std::vector<GsLink*>& (GsNode::*behind)() const;  // computed before
  const std::vector<GsLink*>& (GsNode::*ahead)() const;
  GsNode* (GsLink::*last)() const;  // at the end of a link behind
  GsNode* (GsLink::*next)() const;
  GsScheduler::Option closeUpOption;  // what has nothing behind it moves to its other dates
  GsNode::Kind pointKind;             // goes by the outermost activity behind it
  const Side* other;
};
extern const Side kEnd;
const Side kStart{
    .border = &Dates::start,
    .dates = &Results::early,
    .mark = &GsNode::Marks::early,
    .constraint = &GsNode::startNotEarlierThan,
    .compute = computeEarlyDates,
    .behind = &GsNode::incoming,
    .ahead = &GsNode::outgoing,
    .last = &GsLink::predecessor,
    .next = &GsLink::successor,
    .closeUpOption = GsScheduler::startNodesLate,
    .pointKind = GsNode::Kind::firstStart,
    .other = &kEnd,
};
const Side kEnd{
    .border = &Dates::end,
    .dates = &Results::late,
    .mark = &GsNode::Marks::late,
    .constraint = &GsNode::endNotLaterThan,
    .compute = computeLateDates,
    .behind = &GsNode::outgoing,
    .ahead = &GsNode::incoming,
    .last = &GsLink::successor,
    .next = &GsLink::predecessor,
    .closeUpOption = GsScheduler::endNodesEarly,
    .pointKind = GsNode::Kind::lastEnd,
    .other = &kStart,
};

// Whether no work of others can bind the activity from this side.
bool isOutermost(const GsNode& node, const Side& side) {
  return !node.isPoint() && std::ranges::none_of((node.*side.behind)(), &GsLink::binds);
}

// New dates concern the dates of the activities ahead, and the floats of all neighbours. Answers
// whether they are new.
bool changeDates(Worksheet& sheet, const Side& side, GsNode& node, KnownDates which,
                 const Dates& dates) {
  const Dates former = std::exchange(Worksheet::resultsOf(node).*which, dates);
  if (former == dates && former.reach == dates.reach) return false;
  sheet.markFloats(node);
  for (const GsLink* const link : (node.*side.behind)()) sheet.markFloats(*(link->*side.last)());
  for (const GsLink* const link : (node.*side.ahead)()) {
    GsNode& next = *(link->*side.next)();
    link->binds() ? sheet.mark(next, side.mark) : sheet.markFloats(next);
  }
  return true;
}

// The date that an activity keeps to when nothing else binds it.
Seconds boundOf(const Worksheet& sheet, const Side& side, const GsNode& node,
                bool otherDatesAreKnown) {
  const Seconds border = sheet.project.scheduled.*side.border;
  const Seconds own = node.*side.constraint;
  // "Not before" a date ahead of the project says nothing.
  if (own && (&side == &kEnd || own >= border)) return own;
  const bool closesUp = otherDatesAreKnown && sheet.scheduler.hasOption(side.closeUpOption);
  const Seconds other = node.results().*side.other->dates.*side.border;
  return closesUp && other && isOutermost(node, side) ? other : border;
}

// A point goes by the activity that starts first or ends last by these dates; of equal ones, by the
// first that came, or the last. What has begun ends no later for others, and what waits for the
// point can't be it.
void chooseOutermost(Worksheet& sheet, const Side& side, GsNode& point, KnownDates dates) {
  const bool isStart = &side == &kStart;
  const auto rankOf = [&](const GsLink* link) {
    const GsNode& node = *(link->*side.last)();
    const std::int64_t date = (node.results().*dates).*side.border;
    return std::pair(!isStart && (node.actualStart || node.actualEnd), isStart ? date : -date);
  };
  std::vector<GsLink*> links = (point.*side.behind)();
  if (!isStart) std::ranges::reverse(links);
  while (!links.empty()) {
    const auto first = std::ranges::min_element(links, {}, rankOf);
    point.outermost = *first;
    if (raiseLevels(**first)) return;
    sheet.hasRefused = true;
    links.erase(first);
  }
  if (!point.outermost) return;
  // The others may have left it none: they let go, and choose after it.
  if (!sheet.insisting.insert(&point).second) sheet.project.findLevels();  // tells of the circle
  sheet.forEachNode([&](GsNode& other) {
    if (!sheet.insisting.contains(&other)) other.outermost = nullptr;
    for (const Side* const each : {&kStart, &kEnd}) sheet.mark(other, each->mark);
  });
  chooseOutermost(sheet, side, point, dates);
}

// Answers whether any point goes by another activity than before.
bool updatePoints(Worksheet& sheet, const Side& side, KnownDates dates) {
  bool isAnyNew = false;
  for (std::size_t place = 0; place < sheet.touchedCount(); ++place) {
    GsNode& point = sheet.touched(place);
    if (point.kind() != side.pointKind) continue;
    GsLink* const former = point.outermost;
    chooseOutermost(sheet, side, point, dates);
    if (point.outermost == former) continue;
    isAnyNew = true;
    sheet.mark(point, side.mark);
    for (const GsLink* const link : {former, point.outermost})
      if (link) sheet.mark(*(link->*side.last)(), side.other->mark);
  }
  return isAnyNew;
}

void computeDates(Worksheet& sheet, const Side& side, KnownDates which, bool otherDatesAreKnown) {
  sheet.beginPass(side.mark);
  while (GsNode* const node = sheet.takeNext()) {
    const bool isLeftOut = which == &Results::draft && node->kind() == side.other->pointKind;
    const Seconds bound = boundOf(sheet, side, *node, otherDatesAreKnown);
    const Dates dates = isLeftOut ? Dates() : side.compute(sheet, *node, which, bound);
    if (changeDates(sheet, side, *node, which, dates) && !otherDatesAreKnown)
      sheet.mark(*node, side.other->mark);  // the other dates can follow these
  }
}

// The points of the other side move what they bind. So a draft without them tells what that is.
void computeDatesFirst(Worksheet& sheet, const Side& side) {
  const auto compute = [&](KnownDates which) {
    do computeDates(sheet, side, which, false);  // each choice is better than the former: this ends
    while (updatePoints(sheet, side, which));
  };
  if (sheet.hasNodes(side.other->pointKind)) {
    compute(&Results::draft);
    for (std::size_t place = 0; place < sheet.touchedCount(); ++place)
      sheet.mark(sheet.touched(place), side.mark);
  }
  do compute(side.dates);
  while (updatePoints(sheet, *side.other, &Results::draft));
}

// Milestones before all work can turn into others, and back, when durations or links change.
bool isFirstMilestone(const GsNode& node) {
  return node.getWork() == 0 && std::ranges::all_of(node.incoming(), [](const GsLink* link) {
           return link->predecessor()->level >= link->successor()->level ||
                  !Relation{link->type}.bindsDates() ||
                  (link->lag <= 0 && link->predecessor()->isFirstMilestone);
         });
}

void findFirstMilestones(Worksheet& sheet) {
  std::set<std::pair<int, GsNode*>> open;  // by their levels
  const auto add = [&](GsNode& node) {
    if (node.getWork() == 0 || node.isFirstMilestone) open.insert({node.level, &node});
  };
  for (std::size_t place = 0; place < sheet.touchedCount(); ++place) add(sheet.touched(place));
  while (!open.empty()) {
    GsNode& node = *open.extract(open.begin()).value().second;
    const bool isFirst = isFirstMilestone(node);
    if (std::exchange(node.isFirstMilestone, isFirst) == isFirst) continue;
    for (const Side* const side : {&kStart, &kEnd}) sheet.mark(node, side->mark);
    for (const GsLink* const link : node.outgoing()) add(*link->successor());
  }
}

void setBorder(Worksheet& sheet, const Side& side, Seconds date) {
  if (std::exchange(sheet.project.scheduled.*side.border, date) != date) sheet.markAll(side.mark);
}

// Moves the activities at the side to their other dates, and then what depends on them. Answers
// whether any moved.
bool closeUp(Worksheet& sheet, const Side& side) {
  if (!sheet.scheduler.hasOption(side.closeUpOption)) return false;
  bool moved = false;
  sheet.forEachNode([&](GsNode& node) {
    const auto& [early, late] = std::tie(node.results().early, node.results().late);
    if (!isOutermost(node, side) || late.start <= early.start) return;
    changeDates(sheet, side, node, side.dates, node.results().*side.other->dates);
    moved = true;
  });
  computeDates(sheet, side, side.dates, true);
  return moved;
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

  project.arrange();
  // This scheduler has to know that it was the last one, and the project, too: either may be a new
  // object in the place of an old one.
  const bool continues =
      lastProject_ == &project && lastMode_ == now && project.lastScheduler_ == this;
  project.lastScheduler_ = nullptr;  // until this run is through

  Worksheet sheet(project, *this, !continues);
  sheet.lateFollowsEarly = forward;
  findFirstMilestones(sheet);
  const Side& near = forward ? kStart : kEnd;
  const Side& far = *near.other;
  setBorder(sheet, near, project.given.*near.border);
  computeDatesFirst(sheet, near);
  if (sheet.hasRefused && continues) {  // what is refused depends on former choices: begin anew
    sheet.takeBack();
    return schedule(project);
  }
  const Seconds outermost = sheet.findOutermost(near.dates, near.border);
  const Seconds farBorder = project.given.*far.border;
  setBorder(sheet, far, farBorder ? farBorder : outermost);

  bool movedAgain = false;
  const bool hasOneDirection = now == Mode::forwardOnly || now == Mode::backwardOnly;
  if (hasOneDirection) {
    sheet.copyDates(near.dates, far.dates);
  } else {
    computeDates(sheet, far, far.dates, true);
    movedAgain = closeUp(sheet, near);
  }
  if (hasOption(linkDates)) computeLinkDates(sheet);
  hasOneDirection ? clearFloats(sheet) : computeFloats(sheet);
  sheet.begin(nullptr);
  sheet.keep();

  lastProject_ = &project;
  lastMode_ = now;
  project.isArranged_ = !sheet.hasRefused;
  if (!movedAgain) project.lastScheduler_ = this;  // else the near dates are no start for a new run
  return 0;
}

}  // namespace calendar
