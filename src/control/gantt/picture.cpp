/*
 * Answers questions about the chart's picture and changes what it shows: its size, zoom, panes and
 * the stretch of time. Members that report on panes go through `currentView`, which ends loading
 * first, so that they match the next picture. The start and end of the time scale share one path,
 * `setScaleEnd`, which either fixes an end at a date or lets it follow the data again. Dates are
 * turned into seconds for the calculation, and the other end gives way only if it is automatic.
 */
#include "app/views/picture.h"

#include <algorithm>
#include <cmath>

#include "app/model/chart/bar_chart.h"
#include "app/model/chart/dates/time_range.h"
#include "app/model/document/project.h"
#include "app/scales/time_scale_handler.h"
#include "app/settings/project_data.h"
#include "app/views/bar_view.h"
#include "app/views/scrolling.h"
#include "app/views/world/world_view.h"
#include "control/base/conversions.h"
#include "control/base/picture.h"
#include "control/gantt/session.h"

namespace gantt {

using namespace detail;

namespace {

constexpr int kLargestSide = 16384;
// Converts between percent and the view's own zoom unit, in both `ZoomFactor` and `SetZoomFactor`.
constexpr int32_t kZoomPerPercent = kFullZoom / 100;

RyBarChartComponent componentOf(YcComponentType type) {
  using enum YcComponentType;
  using enum RyBarChartComponent;
  constexpr std::pair<YcComponentType, RyBarChartComponent> components[] = {
      {ycListComponent, List},
      {ycAdditionalListComponent, AdditionalList},
      {ycListTitleComponent, ListTitle},
      {ycTimeScaleComponent, TimeScale},
      {ycDiagramComponent, Diagram},
      {ycRightListComponent, RightList},
      {ycHistogramVerScaleComponent, HistogramVerScale},
      {ycHistogramComponent, Histogram},
      {ycLegendComponent, Legend},
      {ycTopTitleComponent, TopTitle},
      {ycBottomListTitleComponent, BottomListTitle},
      {ycBottomTimeScaleComponent, BottomTimeScale},
      {ycRightListTitleComponent, RightListTitle},
      {ycBottomRightListTitleComponent, BottomRightListTitle},
  };
  // The search ends in a refusal, so a number cast to the enumeration that matches no entry
  // doesn't reach the view.
  for (const auto& [known, component] : components) {
    if (known == type) return component;
  }
  refuse<YcOutOfRangeException>();
}

// The panes are to show the chart as its next picture will.
RyBarView& currentView(ActXBaseControl& control) {
  control.endLoading();
  return control.view();
}

// The range has to catch up with what is shown before the ends are read, so even a plain read such
// as `VisibleProjectStart` updates it.
DateSpan shownTime(ActXBaseControl& control) {
  control.chart().timeRange().followWhatIsShown();
  const RyProjectData& dates = control.project().getProjectData();
  return {dates.getUnifiedVisibleProjectStart(), dates.getUnifiedVisibleProjectEnd()};
}

enum class ScaleEnd { start, end };

// An automatic end that would come to lie on the wrong side keeps its distance.
void fixScaleEnd(ActXBaseControl& control, ScaleEnd which, DateTime date) {
  const RyProjectData& dates = control.project().getProjectData();
  const bool isStart = which == ScaleEnd::start;
  // Signed 64-bit values are used because `fixed - length` can fall below zero, which would wrap
  // around in the unsigned type of `DateSpan`.
  const int64_t fixed = toSeconds(control, date);
  const DateSpan shown = shownTime(control);
  int64_t other = isStart ? shown.end : shown.start;
  // Equal dates count as the wrong side too, since the scale needs some length.
  if (isStart ? other <= fixed : other >= fixed) {
    const bool givesWay = isStart ? dates.getAutoProjectEndFlag() : dates.getAutoProjectStartFlag();
    if (!givesWay) refuseNaming<YcOutOfRangeException>(u"the start has to lie before the end");
    // Say 1000 to 5000 is shown and the start is fixed at 6000. The end at 5000 would lie before
    // it, so an automatic end moves to 6000 + 4000 = 10000. An end that was fixed doesn't move,
    // and the call is refused above. The result is clamped to what fits into 32 bits.
    const int64_t length = int64_t{shown.end} - shown.start;
    other = std::clamp<int64_t>(isStart ? fixed + length : fixed - length, 1, UINT32_MAX);
  }
  const DateSpan wanted{static_cast<uint32_t>(std::min(fixed, other)),
                        static_cast<uint32_t>(std::max(fixed, other))};
  // Only the end that was asked for becomes fixed. The other one is passed along as part of the
  // span but keeps its own mode.
  checkRange(control.chart().timeRange().fixEnds(wanted, {.start = isStart, .end = !isStart}));
}

// `kNoDate` undoes an earlier fixing. The panes are updated in either case, but not when
// `fixScaleEnd` refuses the date by throwing.
void setScaleEnd(ActXBaseControl& control, ScaleEnd which, DateTime date) {
  const bool isStart = which == ScaleEnd::start;
  if (date == kNoDate) {
    control.chart().timeRange().letFollow({.start = isStart, .end = !isStart});
  } else {
    fixScaleEnd(control, which, date);
  }
  control.view().handlePaneUpdate(PaneUpdate::widths);
}

}  // namespace

void YcGantt::SetSize(int width, int height) {
  // Both sides are checked before either is used, so a bad height doesn't leave a new width
  // behind.
  for (const int side : {width, height}) checkRange(side, 1, kLargestSide);
  DnSessionContent::of(*this)->setSize({width, height});
}

int YcGantt::PixelRatio() const { return DnSessionContent::of(*this)->getPixelRatio(); }

void YcGantt::SetPixelRatio(int percent) {
  checkRange(percent, kLeastPixelRatio, kGreatestPixelRatio);
  DnSessionContent::of(*this)->setPixelRatio(percent);
}

std::string YcGantt::RenderPng() {
  return call(*this, [](ActXBaseControl& control) {
    // Pending changes are finished first, so that the picture contains them.
    control.finishChanges();
    return renderPng(control.view(), Windows::leftOut);
  });
}

bool YcGantt::WorldViewVisible() const {
  return call(*this, [](ActXBaseControl& control) {
    return currentView(control).getWorldView() != nullptr;
  });
}

void YcGantt::SetWorldViewVisible(bool visible) {
  call(*this, [&](ActXBaseControl& control) {
    // The setting has to be in place before the view is told to offer its additional views, as it
    // goes by the settings.
    RyAdditionalView::settingsOf(control.chart(), AdditionalViewType::world).setVisible(visible);
    control.view().offerAdditionalViews();
  });
}

YcRect YcGantt::ComponentRect(YcComponentType component) const {
  return call(*this, [&](ActXBaseControl& control) {
    RyBarView& view = currentView(control);
    const PanePlace& place = view.getViewComponent(componentOf(component)).getViewRect();
    // The inner area of the pane is converted from the view's coordinates to those of the picture,
    // so the result fits what `RenderPng` draws.
    return describe(PictureMap::of(view).inPicture(place.inner));
  });
}

int YcGantt::ZoomFactor() const {
  return call(*this, [](ActXBaseControl& control) {
    // The view can have a zoom between two whole percents. Rounding gives the nearest one, so 49.6
    // percent reads as 50, where a plain cast would give 49.
    return static_cast<int>(std::lround(double(control.view().getZoom()) / kZoomPerPercent));
  });
}

void YcGantt::SetZoomFactor(int percent) {
  // The limit is divided down to percent, so the product below can't exceed `kGreatestZoom`, and
  // the check comes before the multiplication.
  checkRange(percent, 1, kGreatestZoom / kZoomPerPercent);
  call(*this,
       [&](ActXBaseControl& control) { control.view().zoomPanes(percent * kZoomPerPercent); });
}

void YcGantt::ScrollToDate(DateTime date, YcHorizontalAlignment alignment) {
  // The place is a share of the visible width: 0 puts the date at the left edge, 1 at the right.
  // Any other alignment centres it.
  const double place = alignment == YcHorizontalAlignment::ycLeftAligned    ? 0
                       : alignment == YcHorizontalAlignment::ycRightAligned ? 1
                                                                            : 0.5;
  call(*this, [&](ActXBaseControl& control) {
    scrollToDate(currentView(control), toSeconds(control, date), place);
    ++control.view().leads().toDates;
  });
}

DateTime YcGantt::VisibleProjectStart() const {
  return call(*this, [](ActXBaseControl& control) {
    return toDateTime(control, shownTime(control).start);
  });
}

void YcGantt::SetVisibleProjectStart(DateTime date) {
  call(*this, [&](ActXBaseControl& control) { setScaleEnd(control, ScaleEnd::start, date); });
}

DateTime YcGantt::VisibleProjectEnd() const {
  return call(*this,
              [](ActXBaseControl& control) { return toDateTime(control, shownTime(control).end); });
}

void YcGantt::SetVisibleProjectEnd(DateTime date) {
  call(*this, [&](ActXBaseControl& control) { setScaleEnd(control, ScaleEnd::end, date); });
}

}  // namespace gantt
