/*
 * Works out from the pointer's place what can be dragged on a time scale or a numeric scale,
 * begins the drag for it, and passes clicks on to the view. Offering and beginning share no stored
 * state: the border or histogram is looked up a second time from the press, so a drag has to begin
 * with the very input for which its action was offered. Where a place is ruled out, the offer
 * comes back empty, which still keeps the input from managers further down the order.
 */
#include "app/interaction/lines/scale_manager.h"

#include <algorithm>

#include "app/histograms/histogram.h"
#include "app/interaction/base/modifiable.h"
#include "app/interaction/lines/scale_drags.h"
#include "app/interaction/mouse_handler.h"
#include "app/model/chart/bar_chart.h"
#include "app/scales/time_scale_handler.h"
#include "app/settings/parameters.h"
#include "app/views/bar_view.h"
#include "app/views/histogram_commands.h"
#include "app/views/scrolling.h"
#include "wrapper/scales.h"

namespace app {
namespace {

constexpr int kSectionStartText = 15673;
constexpr int kSectionWidthText = 15164;
constexpr int kScaleExtentText = 15165;

constexpr int kReachOnScales = 5;   // of a border between sections, and of a numeric scale's ends
constexpr int kMarginOfScale = 10;  // at the edges of its pane nothing is stretched

bool isNumericScale(const Hit& hit) {
  return hit.component == RyBarChartComponent::HistogramVerScale;
}

// The start of the first section is no border.
GfSection* sectionStartingAt(RyBarView& view, int x) {
  // Borders are tried in the order of the sections, so where two lie within reach the first found
  // is taken, even if the second is nearer. With a border at pixel 200, the pointer hits it from
  // 195 to 205.
  const RyTimeScaleHandler& scales = view.getChart().getTimeScaleHandler();
  const std::vector<GfSection*> sections = scales.getEngineSections();
  for (std::size_t i = 1; i < sections.size(); ++i) {
    const uint32_t start = sections[i]->get(SectionAttr::startTime);
    // A start outside the dates of the scale is passed over before its pixel is looked at.
    const bool isOnScale = start >= scales.getScaleStart() && start <= scales.getScaleEnd();
    if (isOnScale && std::abs(pixelOfDate(view, start) - x) <= kReachOnScales) return sections[i];
  }
  return nullptr;
}

}  // namespace

Offer RyScaleInteractionManager::offerOnTimeScale(const MouseInput& input) const {
  const RyScale* const scale = chart().getTimeScaleHandler().getCurrRyScale();
  if (!scale || !isModifiable(*scale, RyScale::kModificationAllowed)) return {};
  if (sectionStartingAt(view(), input.at.x)) {
    // A border that may not be moved offers nothing; it does not fall through to stretching,
    // although the same pixel lies inside a section.
    if (!mouse().getFlag(ParameterFlag::modifySectionStartDate)) return {};
    return Offer{.action = Action::moveSectionStart, .statusText = kSectionStartText};
  }
  const PixelRange pane = timeColumnsOf(view());
  // A pane from 100 to 500 leaves 110 to 489 for stretching.
  const PixelRange inner{pane.from + kMarginOfScale, pane.to - kMarginOfScale - 1};
  if (!mouse().getFlag(ParameterFlag::resizeBasicUnitWidth) || !inner.contains(input.at.x)) {
    return {};
  }
  return Offer{.action = Action::resizeUnitWidth, .statusText = kSectionWidthText};
}

Offer RyScaleInteractionManager::offerOnNumericScale(const MouseInput& input) const {
  using enum ParameterFlag;
  const int y = input.at.y;
  const std::optional<HistogramInView> shown = identifyHistogram(view(), y);
  if (!shown || y == shown->top || y == shown->bottom) return {};
  if (!isModifiable(shown->histogram, RyHistogram::kModificationAllowed)) return {};

  // Halving keeps the two end zones from overlapping in a low histogram. From 100 to 200 the zones
  // are 101 to 105 and 195 to 199, with stretching between them. From 100 to 106 the zone is 3,
  // and pixel 103, which belongs to both, counts as top because the top is tested first.
  const int zone = std::min(kReachOnScales, (shown->bottom - shown->top) / 2);
  const bool atTop = y <= shown->top + zone;
  if (!atTop && y < shown->bottom - zone) {
    if (!mouse().getFlag(resizeNumericBasicUnitWidth)) return {};
    return Offer{.action = Action::resizeNumericUnitWidth, .statusText = kSectionWidthText};
  }
  if (!mouse().getFlag(resizeNumericSectionByChangingBUW)) return {};
  // Shift without its flag falls back to the plain drag of the same end.
  if (input.keys.shift && mouse().getFlag(resizeNumericScaleByChangingMinMax)) {
    return Offer{
        .action = atTop ? Action::dragNumericScaleMaximum : Action::dragNumericScaleMinimum,
        .statusText = kScaleExtentText};
  }
  return Offer{.action = atTop ? Action::dragNumericScaleTop : Action::dragNumericScaleBottom,
               .statusText = kScaleExtentText};
}

std::optional<Offer> RyScaleInteractionManager::determineAction(const MouseInput& input) {
  // No value here lets the next manager be asked, unlike the empty offers of the two methods below
  // it.
  if (!view().getComponentArea(view().getTimeComponent())) return {};
  return isNumericScale(input.hit) ? offerOnNumericScale(input) : offerOnTimeScale(input);
}

std::unique_ptr<Drag> RyScaleInteractionManager::beginDrag(Action action, const MouseInput& press) {
  if (action == Action::moveSectionStart) {
    // The result is used without a test because the offer for this press has already found the
    // border; the histogram below is found again in the same way.
    return beginSectionStartDrag(mouse(), press, *sectionStartingAt(view(), press.at.x));
  }
  if (action == Action::resizeUnitWidth) return beginTimeUnitDrag(mouse(), press);
  return beginNumericUnitDrag(mouse(), action, press, *identifyHistogram(view(), press.at.y));
}

void RyScaleInteractionManager::handleClick(RyClickType type, Action, const MouseInput& input) {
  if (!isNumericScale(input.hit)) {
    const bool isAccepted = accepts(view().eventTimeScaleClick({type, input.at}));
    // The event goes out for each type of click, but the dialog needs a double click that was
    // accepted as well as its parameter. A numeric scale has no dialog here, and the answer to its
    // event is not used.
    const bool edits =
        type == RyClickType::twice && chart().getParameterData().getTimeScaleEditDialogCaller();
    if (isAccepted && edits) view().editTimeScales();
  } else if (const std::optional<HistogramInView> shown = identifyHistogram(view(), input.at.y)) {
    view().eventNumericScaleClick({type, input.at}, shown->histogram);
  }
}

}  // namespace app
