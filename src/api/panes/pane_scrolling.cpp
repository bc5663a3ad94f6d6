// How panes scroll, and keep within their limits. Scroll bars count in the pane's coordinates.

#include <algorithm>
#include <optional>

#include "api/panes/pane.h"
#include "foundation/core/guards.h"
#include "vocabulary/view.h"

namespace api {
namespace {

using End = Pane::End;

// Gives an attribute of a position another value for a scope.
class [[nodiscard]] PositionSetting {
 public:
  // Reads the old value before it sets the new one, so that the destructor has something to put
  // back. If either call fails, `require` leaves the constructor, and for an unfinished object no
  // destructor runs.
  PositionSetting(YcClientId client, Handle position, int32_t id, auto value)
      : client_(client), position_(position), id_(id) {
    require(ycGetPositionAttr(client, position, id, &before_));
    require(ycSetPositionAttr(client, position, id, static_cast<int32_t>(value)));
  }
  // The result is dropped, since a destructor has nobody to tell. Settings made one after the
  // other in a scope are undone in reverse order.
  ~PositionSetting() { ycSetPositionAttr(client_, position_, id_, before_); }
  PositionSetting(const PositionSetting&) = delete;

 private:
  YcClientId client_;
  Handle position_;
  int32_t id_;
  int32_t before_ = 0;
};

template <class Owner, Ways ways, class Value>
Value positionAttribute(const Pane& pane, Handle position, Attr<Owner, ways, Value> name) {
  int32_t value = 0;
  require(ycGetPositionAttr(pane.client, position, name, &value));
  return static_cast<Value>(value);
}

// A position that addresses just a column can only limit x, one that addresses just a row only y;
// `takeLimitsFromPositions` compares with this to leave the other axis alone.
BandAddressing addressingOf(Axis axis) {
  return axis == Axis::x ? BandAddressing::column : BandAddressing::row;
}
CellAnchor anchorAt(End end) { return end == End::start ? CellAnchor::start : CellAnchor::end; }

PointWd placeOf(const Pane& pane, Handle position) {
  PointWd place;
  require(ycGetPosition(pane.client, pane.view(), position, static_cast<int32_t>(pane.coordinates),
                        &place.x, &place.y));
  return place;
}

// The outer corner of a cell. A row of next to no height stays outside of the limits.
PointWd limitOfCell(const Pane& pane, Handle cell, End end) {
  // The anchor is changed only while the place is read; the cell's position has its own again when
  // the lambda returns.
  const auto corner = [&](End which) {
    const PositionSetting anchor(pane.client, cell, PositionAttr::anchor, anchorAt(which));
    return placeOf(pane, cell);
  };
  const PointWd inner = corner(end == End::start ? End::end : End::start);
  const PointWd outer = corner(end);
  // Measured outwards, so it is positive at both ends. A start cell from 100 to 102 is 2 high and
  // gives the limit 102, while one from 100 to 120 gives 100; an end cell from 500 to 502 gives
  // 500. The x is that of the outer corner either way.
  const int32_t height = end == End::start ? inner.y - outer.y : outer.y - inner.y;
  return {outer.x, height < 3 ? inner.y : outer.y};
}

void takeLimitsFromPositions(Pane& pane) {
  for (const End end : {End::start, End::end}) {
    const Handle position = pane.positionAt(end);
    // Without a position, the limits at this end stay as they were.
    if (position == 0) continue;
    const bool isCell = positionAttribute(pane, position, PositionAttr::kind) == PositionKind::cell;
    const PointWd place = isCell ? limitOfCell(pane, position, end) : placeOf(pane, position);
    const BandAddressing addressing = positionAttribute(pane, position, PositionAttr::addressing);
    for (const Axis axis : bothAxes) {
      if (addressing == addressingOf(across(axis))) continue;
      Span& limits = pane.tracks[axis].limits;
      (end == End::start ? limits.from : limits.to) = along(place, axis);
    }
  }
  const Span x = pane.tracks[Axis::x].limits;
  const Span y = pane.tracks[Axis::y].limits;
  pane.trace(
      "paneRecalcRanges\n  horStartLimit, horEndLimit = %d %d \n"
      "  verStartLimit, verEndLimit = %d %d\n",
      x.from, x.to, y.from, y.to);
}

bool canAlign(const Pane& pane, Axis axis, End end) {
  const Handle position = pane.positionAt(end);
  return position != 0 &&
         positionAttribute(pane, position, PositionAttr::addressing) != addressingOf(axis);
}

// Brings an edge of some views exactly to the pane's position for that end.
void align(const Pane& pane, Axis axis, End end, const std::vector<Ref<Pane>>& followers = {}) {
  const Handle position = pane.positionAt(end);
  // Both settings last until the function returns, so the pane and its followers all scroll to the
  // same edge, and along one axis. After that the position is as it was, but the scroll method or
  // edge mode stays set in the views.
  const PositionSetting oneAxis(pane.client, position, PositionAttr::addressing,
                                addressingOf(axis));
  const PositionSetting outerEdge(pane.client, position, PositionAttr::anchor, anchorAt(end));
  const auto alignView = [&](const Pane& one) {
    if (end == End::start) {
      one.setViewAttribute(ViewAttr::scrollMethod, static_cast<int32_t>(ScrollMethod::movesPixels));
      return one.setViewAttribute(ViewAttr::scrollStartTo, position);
    }
    one.setViewAttribute(ViewAttr::edgeMode, static_cast<int32_t>(EdgeMode::scrolls));
    one.setViewAttribute(ViewAttr::scrollEndTo, position);
  };
  alignView(pane);
  for (const Ref<Pane>& follower : followers) alignView(*follower);
}

struct Step {
  PaneScroll option;
  Axis axis;
  ScrollCode code;
};
// Searched by option, so the order is free. The code decides how a target is found: `other` takes
// the caller's value as it is, the rest calculate it from what is shown. `recalculate` isn't
// listed, because `scroll` handles it before the search.
constexpr Step kSteps[] = {
    {PaneScroll::lineUp, Axis::y, ScrollCode::lineBack},
    {PaneScroll::lineDown, Axis::y, ScrollCode::lineForward},
    {PaneScroll::pageUp, Axis::y, ScrollCode::pageBack},
    {PaneScroll::pageDown, Axis::y, ScrollCode::pageForward},
    {PaneScroll::toTop, Axis::y, ScrollCode::toStart},
    {PaneScroll::toBottom, Axis::y, ScrollCode::toEnd},
    {PaneScroll::topTo, Axis::y, ScrollCode::other},
    {PaneScroll::topToPercent, Axis::y, ScrollCode::other},
    {PaneScroll::topToThumb, Axis::y, ScrollCode::other},
    {PaneScroll::lineLeft, Axis::x, ScrollCode::lineBack},
    {PaneScroll::lineRight, Axis::x, ScrollCode::lineForward},
    {PaneScroll::pageLeft, Axis::x, ScrollCode::pageBack},
    {PaneScroll::pageRight, Axis::x, ScrollCode::pageForward},
    {PaneScroll::toLeftEnd, Axis::x, ScrollCode::toStart},
    {PaneScroll::toRightEnd, Axis::x, ScrollCode::toEnd},
    {PaneScroll::leftTo, Axis::x, ScrollCode::other},
    {PaneScroll::leftToPercent, Axis::x, ScrollCode::other},
    {PaneScroll::leftToThumb, Axis::x, ScrollCode::other},
};

// One movement of a pane, from what it shows when this is made.
class Scrolling {
 public:
  // Limits, shown span and pixel size are read once and don't follow a move. Call-backs rely on
  // that to learn the old start; whoever needs the new place has to make another Scrolling.
  Scrolling(Pane& pane, Step step)
      : pane_(pane),
        step_(step),
        limits_(pane.tracks[step.axis].limits),
        shown_(pane.shown(step.axis)),
        pixel_(pane.pixelSize(step.axis)) {}

  void takeStep();
  // A line step makes targets near an end snap to it.
  void moveTo(int32_t target, std::optional<int32_t> lineStep = {}) {
    pane_.tracks[step_.axis].bar ? moveWithBar(target, lineStep) : moveWithoutBar(target);
  }
  void returnWithinLimits();
  // Up to a pixel too far still counts as within: with a limit of 1000 and a pixel of 10, an end
  // at 1010 passes and 1011 doesn't. The sum is made in 64 bits, so a limit near the largest
  // 32-bit number can't overflow.
  bool endsBeyondLimit() const { return shown_.to > int64_t{limits_.to} + pixel_; }
  Span shown() const { return shown_; }

 private:
  void moveWithBar(int32_t target, std::optional<int32_t> lineStep);
  void moveWithoutBar(int32_t target);
  int64_t targetOfStep(int64_t line, int64_t page) const;
  void move(int32_t target, std::optional<End> alignedTo = {});
  int tell(ScrollPhase phase, int32_t target);

  Pane& pane_;
  const Step step_;
  const Span limits_;
  const Span shown_;
  const int32_t pixel_;
};

// Works in 64 bits, so that a step can't overflow before the caller limits it. The default serves
// `toEnd` and lays the last page against the end limit: 1000 with a page of 300 gives 700. Steps
// with the code `other` don't come here, since `scroll` sends them straight to `moveTo`.
int64_t Scrolling::targetOfStep(int64_t line, int64_t page) const {
  switch (step_.code) {
    case ScrollCode::lineBack:
      return shown_.from - line;
    case ScrollCode::lineForward:
      return shown_.from + line;
    case ScrollCode::pageBack:
      return shown_.from - page;
    case ScrollCode::pageForward:
      return shown_.from + page;
    case ScrollCode::toStart:
      return limits_.from;
    default:
      return limits_.to - page;
  }
}

void Scrolling::takeStep() {
  const int32_t page = shown_.length();
  // A little over two pixels: a pixel size of 15 gives 31. Percentages are whole numbers, so their
  // least step is 1.
  const int32_t leastLine = pane_.coordinates == Coordinates::percent ? 1 : pixel_ * 21 / 10;
  // A share of the page, raised to the least line but held to half a page. With 20 steps per page
  // and a least line of 31, a page of 1000 gives 50; a page of 40 gives 31, cut to 20. A page
  // below 2 gives 0. `stepsPerPage` must not be 0, as it divides.
  const int32_t line = std::min(std::max({page / pane_.stepsPerPage, leastLine, 1}), page / 2);
  const int32_t target = limited(targetOfStep(line, page));
  pane_.trace(
      "paneScroll\n  mode, start, end, viewWidth, paneStartLimit, paneEndLimit, paneWidth = "
      "%d %d %d %d %d %d %d\n  stepCount, pixelAsWd, minDiffLine, diffLine, diffPage, "
      "newViewStart = %d %d %d %d %d %d\n",
      static_cast<int>(step_.option), shown_.from, shown_.to, page, limits_.from, limits_.to,
      limits_.length(), pane_.stepsPerPage, pixel_, leastLine, line, page, target);
  moveTo(target, line);
}

void Scrolling::moveWithBar(int32_t target, std::optional<int32_t> lineStep) {
  // A copy, which the bar gets back only at the end. A scroll that a call-back cancels therefore
  // leaves the bar as it was.
  PaneScrollInfo info = pane_.tracks[step_.axis].bar->info;
  // The farthest start whose page still ends within the range: 0 to 1000 with a page of 300 gives
  // 700. A page longer than the range gives the minimum, which also keeps the bounds of the clamp
  // below in order.
  const int32_t last = std::max(info.maximum - info.page, info.minimum);
  int32_t snap = lineStep ? limited(int64_t{last - info.minimum} * pane_.snapPercent / 100) : 0;
  // An empty `lineStep` compares as less than any number, so the first test keeps out other moves,
  // whose snap is 0. With a range of 0 to 700 for the start and 5 percent, the snap is 35; a line
  // step of 20 lowers it to 19.
  if (lineStep > 0 && lineStep <= snap) snap = *lineStep - 1;  // or no step could leave an end
  pane_.trace(
      "paneScrollTo 1\n  newStartWD, newStartSB, difference, threshold = %d %d %d %d\n"
      "  startSB, endSB, aktPos, thumbSize = %d %d %d %d\n",
      target, target, limited(int64_t{target} - info.position), snap, info.minimum, info.maximum,
      info.position, info.page);

  target = std::clamp(target, info.minimum, last);
  // Snaps only to the end that the move heads for. With a minimum of 0 and a snap of 19, a step of
  // 20 back from 30 aims at 10 and goes on to 0, while one from 40 stops at 20.
  if (target < info.position && target - info.minimum <= snap) target = info.minimum;
  if (target > info.position && last - target <= snap) target = last;
  // When the page covers the whole range, `last` equals the minimum, and the start wins.
  if (target == info.minimum) {
    move(target, End::start);
  } else if (target == last) {
    if (pane_.coordinates == Coordinates::percent) ++target;  // they are rounded down
    move(target, End::end);
  } else {
    move(target);
  }

  info.position = target;
  // Keeps the thumb from being longer than its bar. With limits of 0 to 1000 and a view that shows
  // 0 to 1200, `last` and the target are 0, and the page becomes 1000. The test goes by what was
  // shown before the move.
  if (endsBeyondLimit()) {
    pane_.trace("paneScrollTo Schieberkorrektur\n  end, paneEndLimit, pixelAsWd = %d %d %d\n",
                shown_.to, limits_.to, pixel_);
    info.page = info.maximum - target;
  }
  pane_.trace(
      "paneScrollTo 2\n  newStartWD, newStartSB = %d %d\n"
      "  startSB, endSB, aktPos, thumbSize = %d %d %d %d\n",
      target, target, info.minimum, info.maximum, info.position, info.page);
  // A call-back may have removed it.
  if (const auto& bar = pane_.tracks[step_.axis].bar) bar->info = info;
}

void Scrolling::moveWithoutBar(int32_t wanted) {
  const int32_t last = limits_.to - shown_.length();
  // Overshooting by a pixel is let pass: with `last` at 700 and a pixel of 10, 705 stays and 711
  // becomes 700. The start is tested second, so it wins when the view is longer than the limits.
  int32_t target = wanted > int64_t{last} + pixel_ ? last : wanted;
  if (target < int64_t{limits_.from} - pixel_) target = limits_.from;
  // Nothing would move, so the call-backs aren't told either.
  if (target == shown_.from) return;
  move(target);
  pane_.trace(
      "paneScrollTo 3: missing scollbar, but still scrolled to %d \n  originalNewViewStart, "
      "oldStartWD, paneStartLimit, paneEndLimit, viewWidth = %d %d %d %d %d\n",
      target, wanted, shown_.from, limits_.from, limits_.to, shown_.length());
}

void Scrolling::move(int32_t target, std::optional<End> alignedTo) {
  // An answer other than `ok` leaves here before anything has moved. The one after the move is
  // ignored, as there is nothing left to cancel.
  require(tell(ScrollPhase::before, target));
  if (alignedTo && canAlign(pane_, step_.axis, *alignedTo)) {
    align(pane_, step_.axis, *alignedTo, pane_.holdFollowers(step_.axis));
  } else {
    pane_.setStart(step_.axis, target);
  }
  tell(ScrollPhase::after, target);
}

// The last answer counts.
int Scrolling::tell(ScrollPhase phase, int32_t target) {
  Pane::Callbacks& calls = pane_.callbacks;
  // A call-back may itself scroll the pane. That scroll goes ahead untold, or the two could call
  // each other without end.
  if (!calls.enabled || calls.running) return Result::ok;
  const Restore running(calls.running, true);
  const Handle pane = pane_.getHandle();
  const ScrollAxis axis = step_.axis == Axis::x ? ScrollAxis::horizontal : ScrollAxis::vertical;
  int answer = Result::ok;
  // As later answers replace earlier ones, a 0 from `narrow` or `wide` lets a scroll through that
  // this one refused.
  if (calls.withCode) answer = calls.withCode(pane, calls.withCodeData, phase, axis, step_.code);
  if (calls.narrow) {
    answer = calls.narrow(pane, calls.narrowData, phase, axis, step_.option, shown_.from, target);
  }
  if (calls.wide) {
    answer = calls.wide(pane, calls.wideData, phase, axis, step_.option, shown_.from, target);
  }
  return answer;
}

void Scrolling::returnWithinLimits() {
  pane_.trace(
      "paneCalcScrollBarRange 1\n  start, end, viewWidth, paneStartLimit, paneEndLimit = "
      "%d %d %d %d %d\n",
      shown_.from, shown_.to, shown_.length(), limits_.from, limits_.to);
  const bool startsBefore = shown_.from < int64_t{limits_.from} - pixel_;
  if (!startsBefore && !endsBeyondLimit()) return;
  const FitMode fitMode{pane_.viewAttribute(ViewAttr::fitMode)};
  if (fitMode == FitMode::wholeChart || fitMode == FitMode::usedBands) return;

  // A view of 800 to 1200 in limits of 0 to 1000 goes back to 600. If it shows 1200, the end would
  // ask for -200, so the start limit is taken and the excess lies past the end.
  const int32_t target =
      startsBefore ? limits_.from : std::max(limits_.from, limits_.to - shown_.length());
  pane_.trace(
      "paneCalcScrollBarRange 1B Korrektur\n  start, end, paneStartLimit, paneEndLimit, "
      "changedStart = %d %d %d %d %d\n",
      shown_.from, shown_.to, limits_.from, limits_.to, target);
  moveTo(target);
}

void fillScrollBar(Pane& pane, Axis axis, Span shown) {
  Pane::Track& track = pane.tracks[axis];
  if (!track.bar) return;
  PaneScrollInfo& info = track.bar->info;
  info.minimum = track.limits.from;
  info.maximum = std::max(track.limits.to, info.minimum);
  // Limits of 0 and 0 still get a range of 1, so the next line doesn't take them for an empty one,
  // which has no page.
  if (info.minimum == 0 && info.maximum == 0) info.maximum = 1;
  info.page = info.maximum == info.minimum ? 0 : std::max(shown.length(), 0);
  info.position = shown.from;
}

void recalculateAxis(Pane& pane, Axis axis) {
  const Step step{PaneScroll::recalculate, axis, ScrollCode::other};
  if (pane.tracks[axis].bar) placeScrollBar(pane, axis);
  Scrolling before(pane, step);
  fillScrollBar(pane, axis, before.shown());  // the way back goes by the new limits
  before.returnWithinLimits();

  // Made anew, since `before` still holds the span from before the correction. A call-back may
  // have removed the bar meanwhile; `fillScrollBar` then does nothing.
  const Scrolling after(pane, step);
  const Span limits = pane.tracks[axis].limits;
  const Span shown{after.shown().from, after.endsBeyondLimit() ? limits.to : after.shown().to};
  fillScrollBar(pane, axis, shown);
  pane.trace(
      "paneCalcScrollBarRange 2\n  *startSB, *endSB, start, end, viewWidth, paneStartLimit, "
      "paneEndLimit = %d %d %d %d %d %d %d\n",
      limits.from, limits.to, shown.from, shown.to, shown.length(), limits.from, limits.to);
  pane.trace(
      "paneCalcScrollBarRange 3\n  *startSB, *endSB, start, end, viewWidth, *thumbPos, *thumbSize "
      "= %d %d %d %d %d %d %d\n  horFactor, verFactor, horCorrection, verCorrection = "
      "%10.3f %10.3f 0 0\n",
      limits.from, limits.to, shown.from, shown.to, shown.length(), shown.from, shown.length(), 1.0,
      1.0);
}

}  // namespace

void recalculate(Pane& pane) {
  // Has to come first, because both axes are measured against these limits.
  takeLimitsFromPositions(pane);
  for (const Axis axis : {Axis::x, Axis::y}) {
    if (pane.alwaysKeepsWithinLimits || pane.tracks[axis].bar) recalculateAxis(pane, axis);
  }
  if (pane.alignment != PaneAlignment::start && pane.alignment != PaneAlignment::end) return;
  const End end = pane.alignment == PaneAlignment::start ? End::start : End::end;
  // Calls `align` directly and without followers, so no call-back hears of it and the other panes
  // aren't aligned along with this one.
  if (canAlign(pane, Axis::x, end)) align(pane, Axis::x, end);
}

void scroll(Pane& pane, PaneScroll option, int32_t value) {
  if (option == PaneScroll::recalculate) return recalculate(pane);
  const Step* const step = std::find_if(std::begin(kSteps), std::end(kSteps),
                                        [&](const Step& one) { return one.option == option; });
  if (step == std::end(kSteps)) refuse(Result::unknownMode);
  Scrolling scrolling(pane, *step);
  // The value counts only for steps with the code `other`; the rest ignore it.
  step->code == ScrollCode::other ? scrolling.moveTo(value) : scrolling.takeStep();
}

}  // namespace api
