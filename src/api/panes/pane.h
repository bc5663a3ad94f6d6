#pragma once

#include <memory>
#include <vector>

#include "api/commands/client.h"
#include "api/panes/pane_control.h"

namespace api {

// Raises what a function of the interface has answered, unless that is `ok`.
inline void require(int result) {
  if (result != Result::ok) refuse(result);
}

// Where the attribute of a side stands in the ranges of four that views have.
constexpr int indexOf(Side side) {
  return side == Side::left ? 0 : side == Side::top ? 1 : side == Side::right ? 2 : 3;
}

// One pane. It drives its view like any other caller, through the interface.
class Pane : public KlObject, public KlRObj {
 public:
  // Makes its view, as a child of the parent view.
  Pane(YcClient& client, Handle chart, Handle parentView);
  // Leaves its groups, and deletes its view and its positions.
  void destroy();

  struct ScrollBar {
    explicit ScrollBar(bool atStart) : atStart(atStart) {}
    bool atStart;  // at the top, or on the left
    PaneScrollInfo info;
    PaneScrollBar record{&info};
  };
  // Scrolling along one axis.
  struct Track {
    Span limits;
    std::unique_ptr<ScrollBar> bar = {};
    std::vector<Pane*> followers = {};  // they scroll with this one
    Pane* leader = nullptr;
  };
  static constexpr PerAxis<Span> firstLimits{.row{0, 21000}, .column{0, 29700}};
  PerAxis<Track> tracks{.row{firstLimits.row}, .column{firstLimits.column}};
  void addFollower(Axis axis, Pane& follower);  // takes it from the leader that it had
  // For a change of each: a function of the client may destroy any of them meanwhile.
  std::vector<Ref<Pane>> holdFollowers(Axis axis) const;

  // The view. Failures of the interface are raised.
  Handle view() const { return handleOf(view_.get()); }  // 0 once its chart has gone
  int32_t viewAttribute(int32_t id) const;
  void setViewAttribute(int32_t id, int32_t value) const;
  int32_t frameLineWidth(Side side) const;  // 0 where it shows none
  // An aligned pane stays where it is from left to right: its first follower tells how far that
  // has been scrolled.
  const Pane& measured() const;
  // These three count in the pane's coordinates.
  Span shown(Axis axis) const;
  void setStart(Axis axis, int32_t start) const;
  int32_t pixelSize(Axis axis) const;

  // The two positions that give the limits; 0 until they are made.
  enum class End { start, end };
  Handle positionAt(End end) const { return positions_[static_cast<int>(end)]; }
  void makePositions(PositionKind kind);

  // Appends to the trace file, while tracing is on.
  void trace(const char* format, ...) const __attribute__((format(printf, 2, 3)));
  static constexpr char traceFile[] = "panes.ctr";

  const YcClientId client;
  const Handle chart;

  Coordinates coordinates = Coordinates::world;
  PaneAlignment alignment = PaneAlignment::none;
  bool alwaysKeepsWithinLimits = true;
  int32_t stepsPerPage = 20;
  int32_t snapPercent = 3;
  int32_t barThickness;
  BarLayout barLayout = BarLayout::fillsMargin;
  bool traced = false;

  struct Callbacks {
    bool enabled = false;
    bool running = false;
    PaneScrollCodeCallback withCode = nullptr;
    int32_t withCodeData = 0;
    PaneScrollCallback<int32_t> narrow = nullptr;
    int32_t narrowData = 0;
    PaneScrollCallback<int64_t> wide = nullptr;
    int64_t wideData = 0;
  } callbacks;

  // Only kept for the caller.
  int32_t userValue = 0;
  int64_t window = -9999;

 private:
  void leaveGroup(Axis axis);

  Ref<KlObject> view_;  // its handle would name another object after the end of the chart
  Handle positions_[2] = {};
};

// scroll_bars.cpp
void setScrollBar(Pane& pane, Axis axis, bool atStart, bool on);
void placeScrollBar(Pane& pane, Axis axis);

// pane_scrolling.cpp; a call-back's refusal is raised.
void scroll(Pane& pane, PaneScroll option, int32_t value);
void recalculate(Pane& pane);

}  // namespace api
