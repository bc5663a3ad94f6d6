/*
 * Gives a pane its own view and keeps it in step with the panes that follow it along either axis.
 * Work on the view goes through the public interface functions, and a failure there is mostly
 * raised by require. Leader and follower point at each other with plain pointers, so addFollower,
 * leaveGroup and destroy must change both ends together.
 */
#include "api/panes/pane.h"

#include <cstdarg>
#include <cstdio>

#include "foundation/core/guards.h"
#include "vocabulary/chart.h"
#include "vocabulary/view.h"

namespace api {
namespace {

// Of the system's scroll bars.
constexpr int32_t kUsualBarThickness = 17;

int32_t edgeAttribute(Coordinates coordinates, Axis axis, Pane::End end) {
  const bool inPercent = coordinates == Coordinates::percent;
  if (axis == Axis::x) {
    if (end == Pane::End::start) return inPercent ? ViewAttr::leftPercent : ViewAttr::left;
    return inPercent ? ViewAttr::rightPercent : ViewAttr::right;
  }
  if (end == Pane::End::start) return inPercent ? ViewAttr::topPercent : ViewAttr::top;
  return inPercent ? ViewAttr::bottomPercent : ViewAttr::bottom;
}

}  // namespace

Pane::Pane(YcClient& owner, Handle chart, Handle parentView)
    : KlRObj(&owner.system()), client(owner.id()), chart(chart), barThickness(kUsualBarThickness) {
  // The handle is exchanged for a counted reference at once, since view() derives the handle from
  // view_ from then on.
  Handle made = 0;
  require(ycCreateView(client, chart, static_cast<int32_t>(ViewKind::chart), &made));
  view_ = &owner.find(made);
  require(ycSetViewAttr(client, parentView, ViewAttr::addChild, made));
  setViewAttribute(ViewAttr::drawsFrame, false);
}

void Pane::destroy() {
  for (const Axis axis : bothAxes) {
    // The list is emptied before the followers are released, and they lose their leader. This
    // happens before the early return below, so no pane keeps a pointer to this one even when the
    // view has gone.
    for (Pane* follower : std::exchange(tracks[axis].followers, {})) {
      follower->tracks[axis].leader = nullptr;
    }
    leaveGroup(axis);
  }
  const Handle ownView = view();
  if (ownView == 0) return;  // it has gone with the chart, and so have the positions
  for (Handle& position : positions_) {
    if (position != 0) ycDeletePosition(client, std::exchange(position, 0));
  }
  if (const Handle parentView = viewAttribute(ViewAttr::parent)) {
    ycSetViewAttr(client, parentView, ViewAttr::removeChild, ownView);
  }
  // The reference is dropped before the deletion, so view() answers 0 from here on; ownView still
  // has the handle that the deletion needs.
  view_ = nullptr;
  require(ycDeleteView(client, ownView));
}

void Pane::leaveGroup(Axis axis) {
  Pane* const leader = std::exchange(tracks[axis].leader, nullptr);
  if (leader) std::erase(leader->tracks[axis].followers, this);
}

void Pane::addFollower(Axis axis, Pane& follower) {
  // A pane has at most one leader for each axis. Without this step the old leader would keep
  // scrolling it too.
  follower.leaveGroup(axis);
  follower.tracks[axis].leader = this;
  tracks[axis].followers.push_back(&follower);
}

std::vector<Ref<Pane>> Pane::holdFollowers(Axis axis) const {
  const std::vector<Pane*>& followers = tracks[axis].followers;
  return {followers.begin(), followers.end()};
}

int32_t Pane::viewAttribute(int32_t id) const {
  int32_t value = 0;
  require(ycGetViewAttr(client, view(), id, &value));
  return value;
}

void Pane::setViewAttribute(int32_t id, int32_t value) const {
  require(ycSetViewAttr(client, view(), id, value));
}

int32_t Pane::frameLineWidth(Side side) const {
  if (viewAttribute(ViewAttr::frameLineShown[indexOf(side)]) != 1) return 0;
  // A line that is shown counts as at least 1 wide, even when its width attribute is 0.
  return std::max(viewAttribute(ViewAttr::frameLineWidth), 1);
}

const Pane& Pane::measured() const {
  const std::vector<Pane*>& followers = tracks[Axis::x].followers;
  return alignment != PaneAlignment::none && !followers.empty() ? *followers.front() : *this;
}

Span Pane::shown(Axis axis) const {
  const Pane& pane = axis == Axis::x ? measured() : *this;
  return {pane.viewAttribute(edgeAttribute(coordinates, axis, End::start)),
          pane.viewAttribute(edgeAttribute(coordinates, axis, End::end))};
}

void Pane::setStart(Axis axis, int32_t start) const {
  const int32_t edge = edgeAttribute(coordinates, axis, End::start);
  setViewAttribute(edge, start);
  // Followers get the same attribute and value, chosen by this pane's coordinates and not by
  // theirs. Their own followers are not moved from here.
  for (const Ref<Pane>& follower : holdFollowers(axis)) {
    follower->setViewAttribute(edge, start);
  }
}

int32_t Pane::pixelSize(Axis axis) const {
  // Measuring must not make bands.
  int32_t extends = 0;
  require(ycGetChartAttr(client, chart, ChartAttr::autoExtend, &extends));
  Handle position = 0;
  require(ycCreatePosition(client, chart, static_cast<int32_t>(PositionKind::point), &position));
  // Extending is switched off only after the position exists, so a failure to create it leaves the
  // chart unchanged. The clean-up below also runs when a conversion raises an error.
  if (extends) ycSetChartAttr(client, chart, ChartAttr::autoExtend, false);
  const OnExit cleanUp([&] {
    ycDeletePosition(client, position);
    if (extends) ycSetChartAttr(client, chart, ChartAttr::autoExtend, true);
  });

  const auto placeOfPixel = [&](int32_t pixel) {
    PointWd place;
    require(ycSetPosition(client, view(), position, static_cast<int32_t>(Coordinates::device),
                          pixel, pixel));
    require(ycGetPosition(client, view(), position, static_cast<int32_t>(coordinates), &place.x,
                          &place.y));
    return along(place, axis);
  };
  // The size is the distance between two neighbouring pixels: if pixel 1 lies at 35 and pixel 2 at
  // 70, the answer is 35.
  return placeOfPixel(2) - placeOfPixel(1);
}

void Pane::makePositions(PositionKind kind) {
  for (Handle& position : positions_) {
    // Positions that exist are kept, so a later call with another kind does not change them.
    if (position != 0) continue;
    require(ycCreatePosition(client, chart, static_cast<int32_t>(kind), &position));
  }
}

void Pane::trace(const char* format, ...) const {
  // The file is opened and closed for each message, so what was written is on file even if the
  // program stops soon after. If it cannot be opened, the message is dropped.
  std::FILE* const file = traced ? std::fopen(traceFile, "a") : nullptr;
  if (!file) return;
  std::va_list values;
  va_start(values, format);
  std::vfprintf(file, format, values);
  va_end(values);
  std::fclose(file);
}

}  // namespace api
