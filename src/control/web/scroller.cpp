/*
 * Moves one pane to a position that a visitor has asked for, and lets the application refuse or
 * follow it. The three public methods differ in the action that they report and in the function
 * that finds the wanted position from the present range. scroll() does the rest: it turns the
 * range of the view into that of the picture, limits the target, asks, scrolls and reports.
 */
#include "control/web/scroller.h"

#include "app/settings/parameters.h"
#include "app/views/bar_view.h"
#include "control/base/picture.h"
#include "gantt/web.h"

namespace gantt::detail {
namespace {

YcComponentType publicNameOf(RyBarChartComponent leader) {
  using enum YcComponentType;
  switch (leader) {
    case RyBarChartComponent::Diagram:
      return ycDiagramComponent;
    case RyBarChartComponent::List:
      return ycListComponent;
    case RyBarChartComponent::RightList:
      return ycRightListComponent;
    // None ends up here too, but scroll() raises no event for it, so this name then goes nowhere.
    default:
      return ycHistogramComponent;
  }
}

}  // namespace

void Scroller::toPosition(int position) const {
  scroll(YcScrollAction::ycScrollActionSBThumbPosition, [&](ScrollRange) { return position; });
}

// With position 100, a line step of 20 and -3 lines the target is 40. The product has 64 bits, and
// scroll() limits it before it becomes an int.
void Scroller::byLines(int64_t lines) const {
  scroll(
      lines < 0 ? YcScrollAction::ycScrollActionSBLineUp : YcScrollAction::ycScrollActionSBLineDown,
      [&](ScrollRange range) { return range.position + lines * range.lineStep(); });
}

void Scroller::byPages(int64_t pages) const {
  scroll(
      pages < 0 ? YcScrollAction::ycScrollActionSBPageUp : YcScrollAction::ycScrollActionSBPageDown,
      [&](ScrollRange range) { return range.position + pages * range.page; });
}

void Scroller::scroll(YcScrollAction action,
                      const std::function<int64_t(ScrollRange)>& target) const {
  const std::optional<ScrollRange> ofView = getScrollRange(control_.view(), pane_, axis_);
  if (!ofView) return;
  const PictureMap map = pictureOf(control_);
  ScrollRange range = map.turned(*ofView, axis_);
  const int position = range.withinLimits(target(range));
  // The exchange puts the new position into the range, which the turn back below needs. If it
  // equals the old one, for instance at a limit, no event is raised.
  if (position == std::exchange(range.position, position)) return;
  const int positionInView = map.turned(range, axis_).position;

  const bool tells = range.leader != RyBarChartComponent::None &&
                     control_.getFlag(ParameterFlag::scrollEventsEnabled);
  const YcComponentType component = publicNameOf(range.leader);
  const YcScrollOrientation orientation = axis_ == ScrollAxis::horizontal
                                              ? YcScrollOrientation::ycHorizontal
                                              : YcScrollOrientation::ycVertical;
  if (tells) {
    const auto answer = control_.raise([&] {
      return YcScrollingEventArgs{component, orientation, action, position};
    });
    // No answer counts as consent. The event after the scrolling can't refuse any more, so its
    // answer is dropped.
    if (answer && answer->ReturnStatus == YcReturnStatus::ycRetStatFalse) return;
  }
  scrollToPixel(control_.view(), pane_, axis_, positionInView);
  if (tells)
    control_.raise([&] { return YcScrolledEventArgs{component, orientation, action, position}; });
}

}  // namespace gantt::detail
