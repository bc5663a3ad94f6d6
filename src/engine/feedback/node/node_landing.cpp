// Where a node phantom would land: its rectangle, its dates and its row.

#include <algorithm>

#include "calendar/calendar.h"
#include "engine/core/bars/bar_chart.h"
#include "engine/core/views/view.h"
#include "engine/feedback/node/node_phantom.h"
#include "engine/layers/compound.h"
#include "engine/raster/bands/bar_bands.h"
#include "engine/raster/bands/time_band.h"
#include "engine/raster/raster.h"
#include "engine/scales/notches.h"

namespace engine {
namespace {

// The innermost one; beyond them, the nearest. Null in a row without any.
YcBand* subRowAt(YcBand& row, int32_t y) {
  // Relies on the sub-rows coming in ascending order: the first that ends at or after y wins, and
  // if none does, the last stays in found. With rows 0 to 20 and 20 to 40, y 25 and y 90 both give
  // the second.
  YcBand* found = nullptr;
  for (const Ref<YcBand>& band : row.subBands()) {
    if (!band->is(BandType::nodes)) continue;
    found = band.get();
    if (band->to() >= y) break;
  }
  YcBand* const inner = found ? subRowAt(*found, y) : nullptr;
  return inner ? inner : found;
}

std::optional<Seconds> notchNearTime(Seconds time, int pixels, YcTimeBand& band,
                                     const YcView& view) {
  using enum KlTimeNotchHandler::Direction;
  YcTimeNotchHandler& notches = band.getChart()->getTimeNotchHandler();
  const auto distanceTo = [&](Seconds other) {
    return std::abs(int64_t{band.timeToWorld(other).x} - band.timeToWorld(time).x);
  };
  // Asks one second later, so that a notch exactly at time is found as well. It is then the
  // answer, whatever lies around it.
  const Notch* const here = notches.findNotchBefore(time + 1);
  if (here && here->time == time) return time;
  std::optional<Seconds> nearest;
  for (const auto side : {before, after}) {
    const Notch* const notch =
        notches.findNotchNear(side, time, pixels, band, view.getCanvas(), false);
    if (notch && (!nearest || distanceTo(notch->time) < distanceTo(*nearest)))
      nearest = notch->time;
  }
  return nearest;
}

}  // namespace

// Keeps the landing until something makes it stale. What settle reports is dropped here;
// followPointer passes it on.
RectWd YcPhantomNode::getRect() {
  if (getChart() && !isSettled()) settle();
  return landing_ ? landing_->rect : RectWd{};
}

RectWd YcPhantomNode::peekRect() {
  if (!getChart()) return {};
  prepareIfStale();
  if (isSettled()) return landing_->rect;
  // A copy, since land writes the dates and the pointer's direction into it. This landing leaves
  // landing_, drop_, row_ and targetRows_ alone, so a later settle still sees the change.
  Progress progress = progress_;
  return land(progress).rect;
}

RectWd YcPhantomNode::rectFollowing(const YcPhantomNode& earlier) {
  const RectWd rect = peekRect();
  if (rect == RectWd{} || !traitsOf(constraintMode).alongY() || findGrid() || jumpsBetweenCells()) {
    return rect;
  }
  const auto descentOf = [](const YcPhantomNode& one) {
    return one.current_.world.y - one.start_.world.y;
  };
  // Replaces its own descent by that of the earlier phantom: if that one has gone down 50 and this
  // one 20, the rectangle moves another 30.
  return moved(rect, {0, descentOf(earlier) - descentOf(*this)});
}

// The shift is compared too, so that a follower lands anew once its master's dates have moved on.
bool YcPhantomNode::isSettled() const { return landing_ && landing_->masterShift == masterShift(); }

// The order matters: the row decides whether there is a grid, the time band is remembered for when
// the pointer is over no time column, and the old dates have to be read before land replaces them.
PhantomChange YcPhantomNode::settle() {
  prepareIfStale();
  followRow();
  timeBand_ = findTimeBand();
  const std::optional<DragDates> before = progress_.dates;
  landing_ = land(progress_);
  drop_ = landing_->drop;
  if (!grab_ || !getChart()->isBarChart() || jumpsBetweenCells() || showsListMembers()) {
    return PhantomChange::none;
  }

  // The exchange makes a change of rows count once: settling again at the same point finds no
  // difference.
  const Rows left = std::exchange(targetRows_, rowsAtPointer());
  const DragTraits traits = traitsOf(constraintMode);
  PhantomChange changes = PhantomChange::none;
  if (before && progress_.dates) {
    const bool differ = traits.dates == DragTraits::Dates::changeEdge
                            ? (*before)[traits.edge] != (*progress_.dates)[traits.edge]
                            : before != progress_.dates;
    if (differ) changes |= PhantomChange::dates;
  }
  // A new row hides the change of its sub-row, even when the constraint mode does not report rows.
  if (left.row != targetRows_.row) {
    if (traits.reportsRows()) changes |= PhantomChange::row;
  } else if (left.subRow != targetRows_.subRow) {
    changes |= PhantomChange::subRow;
  }
  return changes;
}

YcPhantomNode::Rows YcPhantomNode::rowsAtPointer() const {
  const int32_t y = current_.world.y;
  YcBand* const row = getChart()->getRaster().getBandAt(Axis::row, y);
  return {row, dynamic_cast<YcBarSuperRowBand*>(row) ? subRowAt(*row, y) : nullptr};
}

YcPhantomNode::Landing YcPhantomNode::land(Progress& progress) const {
  Landing landing{.masterShift = masterShift()};
  if (!grab_) return landing;
  if (jumpsBetweenCells()) {
    landing.drop = dropAt(current_.world);
    landing.rect = rectAtDrop(landing.drop);
    return landing;
  }
  if (showsListMembers()) {
    landing.rect = moved(grab_->around, current_.world);
    return landing;
  }

  RectWd rect = rectAtPointer();
  const std::optional<TimeRuler> ruler = grab_->times ? findRuler() : std::nullopt;
  // Without a ruler the limit rectangle acts on x directly; with one it acts on the dates, through
  // the frame in dateRules.
  if (!ruler) {
    rect = keptInLimitRect(rect, Axis::x);
  } else {
    progress.dates = findDates(progress, *ruler);
    if (traitsOf(constraintMode).alongX()) rect = rectOfDates(rect, *progress.dates, *ruler);
    // addPeriods draws the outlines of a bar from its dates, row by row, so a flat rectangle on
    // grid row 0 is enough.
    if (ruler->grid) rect.y1 = rect.y2 = ruler->grid->getGridRowCenter(0);
  }
  landing.rect = keptInLimitRect(rect, Axis::y);
  return landing;
}

// Places

DropTarget YcPhantomNode::dropAt(PointWd pointer) const {
  DropRules rules = dropRulesFor(node_.get());
  rules.findsLinks = dropsOnLinksOnly;
  return hasLimitRect() ? computeDropPosition(*getChart(), pointer, rules, limitRectWd)
                        : computeDropPosition(*getChart(), pointer, rules);
}

// On a track it shrinks to the line of its arrow.
RectWd YcPhantomNode::rectAtDrop(const DropTarget& drop) const {
  // For a track at x 120 the sides x1 and x2 both become 120 while y keeps the height. A list
  // keeps its full box, from which addListMembers works out its place.
  RectWd rect = moved(grab_->around, drop.point);
  for (const Axis axis : bothAxes) {
    if (!drop.onTrack[axis] || !showsDropArrow || showsListMembers()) continue;
    const int32_t track = along(drop.point, axis);
    rect = rectOf(axis, {track, track}, along(rect, across(axis)));
  }
  return rect;
}

// An edge that is dragged stops at the opposite one.
RectWd YcPhantomNode::rectAtPointer() const {
  const RectWd still = moved(grab_->around, start_.world);
  const RectWd following = moved(grab_->around, current_.world);
  const Sides<bool> follows = traitsOf(constraintMode).follows;
  const auto spanOn = [&](Axis axis, bool fromFollows, bool toFollows) {
    Span span{along(fromFollows ? following : still, axis).from,
              along(toFollows ? following : still, axis).to};
    // With an outline from 90 to 130 and its right edge dragged to 70, the span would be 90 to 70
    // and becomes 90 to 90.
    if (span.length() < 0) span = fromFollows ? Span{span.to, span.to} : Span{span.from, span.from};
    return span;
  };
  return rectOf(Axis::x, spanOn(Axis::x, follows.left, follows.right),
                spanOn(Axis::y, follows.top, follows.bottom));
}

// A milestone that moves keeps the width of its symbol.
RectWd YcPhantomNode::rectOfDates(RectWd rect, DragDates dates, const TimeRuler& ruler) const {
  const bool isSymbol = grab_->times->isMilestone() &&
                        traitsOf(constraintMode).dates != DragTraits::Dates::changeEdge;
  // Both dates of a milestone give the same x. With a symbol 12 wide and the date at 200 the
  // rectangle runs from 194 to 206, or less at the edge of the band.
  const int32_t half = isSymbol ? widthOf(grab_->around) / 2 : 0;
  rect.x1 = std::max(ruler.xOf(dates.start) - half, ruler.band.from());
  rect.x2 = std::min(ruler.xOf(dates.end) + half, ruler.band.to());
  return rect;
}

// What moves as a whole keeps its size.
RectWd YcPhantomNode::keptInLimitRect(RectWd rect, Axis axis) const {
  if (!hasLimitRect()) return rect;
  const Sides<bool> follows = traitsOf(constraintMode).follows;
  const auto [fromFollows, toFollows] = axis == Axis::x ? std::pair(follows.left, follows.right)
                                                        : std::pair(follows.top, follows.bottom);
  const Span limit = along(limitRectWd, axis);
  Span span = along(rect, axis);
  if (fromFollows && toFollows) {
    // The upper bound goes first, so that the start wins when the span is too long. In a limit of
    // 0 to 100, 80 to 120 becomes 60 to 100, and 80 to 230 becomes 0 to 150.
    const int32_t from = std::max(std::min(span.from, limit.to - span.length()), limit.from);
    span = {from, from + span.length()};
  } else if (fromFollows) {
    span.from = std::min(std::max(span.from, limit.from), span.to);
  } else if (toFollows) {
    span.to = std::max(std::min(span.to, limit.to), span.from);
  }
  return rectOf(axis, span, along(rect, across(axis)));
}

// Dates

DateRules YcPhantomNode::dateRules(const TimeRuler& ruler) const {
  DateRules rules{.work = workClock(),
                  .duration = duration_,
                  .unit = timeUnit_,
                  .count = std::max(timeUnitCount, 1),
                  .layers = limitsInWork(),
                  .snapping = intervalCalendar ? intervalSnapping : IntervalSnapping::none,
                  .intervals = intervalCalendar.get(),
                  .axis = ruler.band.getTimeAxis()};
  if (const auto* const bars = dynamic_cast<const YcBarChart*>(getChart())) {
    rules.workTimeMode = bars->barSettings.workTimeMode;
  }
  if (hasLimitRect()) {
    rules.frame = {ruler.timeAt({limitRectWd.x1, limitRectWd.y1}),
                   ruler.timeAt({limitRectWd.x2, limitRectWd.y2})};
  }
  YcTimeBand& band = ruler.band;
  if (notchSnapping && traitsOf(constraintMode).notchSnapping && lastView_) {
    // Captures this and refers to the band, so the rules must not be kept beyond the call in which
    // findDates uses them.
    rules.notchNear = [&](Seconds time) {
      return notchNearTime(time, notchSnapDistance, band, *lastView_);
    };
  }
  return rules;
}

// Seconds of work in the master's calendar.
int64_t YcPhantomNode::masterShift() const {
  // Work, not clock time, is what followers share: with eight-hour days from Monday to Friday, a
  // master dragged from Friday morning to Monday morning has shifted by 28800 seconds.
  if (!group_.getMaster()) return 0;
  const YcPhantomNode& master = group_.getMaster()->phantom();
  if (!master.grab_ || !master.grab_->times || !master.getDates()) return 0;
  const Bound dragged = traitsOf(master.constraintMode).draggedDate();
  return master.workClock().between(master.grab_->times->dates[dragged],
                                    (*master.getDates())[dragged]);
}

// As if it had been taken by its start.
DateDrag YcPhantomNode::dragByMaster(const Progress& progress) const {
  const DragDates dates = grab_->times->dates;
  const WorkClock work = workClock();
  const int64_t shift = masterShift();
  // The follower counts the same shift in its own calendar, so its dates may move by another span
  // of clock time than the master's.
  const DragDates shifted{work.add(dates.start, shift), work.add(dates.end, shift)};
  return {.original = dates,
          .last = *progress.dates,
          .grabbed = {dates.start, dates},
          .now = {shifted.start, shifted},
          .leading = Bound::start,
          .isMilestone = grab_->times->isMilestone()};
}

DateDrag YcPhantomNode::dragByPointer(Progress& progress, const TimeRuler& ruler) const {
  const GrabbedTimes& grabbed = *grab_->times;
  const PointerTimes now = grabbed.timesAt(current_.world, ruler);
  // A pointer that stays at its time keeps the former direction, so a repeated landing gives the
  // same leading edge.
  if (now.pointer != progress.lastPointer) {
    progress.leading = now.pointer > progress.lastPointer ? Bound::end : Bound::start;
  }
  progress.lastPointer = now.pointer;
  return {.original = grabbed.dates,
          .last = *progress.dates,
          .grabbed = {grabbed.pointer, grabbed.dates},
          .now = now,
          .leading = progress.leading,
          .isMilestone = grabbed.isMilestone()};
}

bool YcPhantomNode::isHeld(Progress& progress, Seconds pointer) const {
  if (grab_->times->isPickedUp) return false;
  if (progress.beyondLimits.isUntested() && barOf(subject_.get(), *getChart())) {
    progress.beyondLimits.test(limits_, pointer);
  }
  return progress.beyondLimits.holdsAt(pointer);
}

DragDates YcPhantomNode::findDates(Progress& progress, const TimeRuler& ruler) const {
  const bool follows = group_.getMaster() != nullptr;
  const DateDrag drag = follows ? dragByMaster(progress) : dragByPointer(progress, ruler);
  // A follower is not tested, as it has no pointer of its own. Only the move case heeds the
  // result, and then starts from the last dates.
  const bool held = !follows && isHeld(progress, drag.now.pointer);
  const DragTraits traits = traitsOf(constraintMode);
  const DateRules rules = dateRules(ruler);
  switch (traits.dates) {
    case DragTraits::Dates::move:
      return held ? rules.from(drag.last.start) : moveBar(drag, rules);
    case DragTraits::Dates::moveByEdge:
      return moveBarByEdge(drag, traits.edge, rules);
    case DragTraits::Dates::changeEdge:
      return changeEdge(drag, traits.edge, rules);
    case DragTraits::Dates::stay:
      break;
  }
  return drag.last;
}

// Rows

std::optional<Placement> YcPhantomNode::getInsertPosition(bool asCopy) {
  YcCompoundObj* const bar = getChart() ? barOf(node_.get(), *getChart()) : nullptr;
  if (!bar) return std::nullopt;
  const YcBand* const column = getChart()->getRaster().getBandAt(Axis::column, current_.world.x);
  const Ref<YcBand> subRow = rowsAtPointer().subRow;
  const int32_t y = current_.world.y;
  // rowsAtPointer also gives the nearest sub-row for a pointer beyond them all, hence the check
  // that it really contains y.
  if (!column || !column->is(BandType::time) || !subRow || !subRow->span().contains(y)) {
    return std::nullopt;
  }
  // When moving, the bar leaves its place and does not count as an obstacle to itself. A copy
  // leaves the original there, so it does count.
  const ObjectSet own{bar};
  if (!subRow->getObjectInCrossrange(along(peekRect(), Axis::x), asCopy ? nullptr : &own)) {
    return std::nullopt;
  }
  // In a sub-row from 100 to 140, y 119 means before and y 120 means after.
  return y < subRow->span().middle() ? Placement::before : Placement::after;
}

}  // namespace engine
