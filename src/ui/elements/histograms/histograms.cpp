/*
 * Describes how the histograms of a chart are listed, created, edited and put back, as a set of
 * columns and callbacks for the general element editor. The editor passes plain attributes and
 * handlers, which the callbacks cast to the histogram types, so they fit no other kind of element.
 * Details that have no column are edited in the histogram dialog.
 */
#include "ui/elements/histograms/histograms.h"

#include <algorithm>

#include "app/histograms/histogram_handler.h"
#include "app/model/chart/bar_chart.h"
#include "ui/elements/base/editor_helper.h"
#include "ui/elements/histograms/histogram_dialog.h"
#include "ui/elements/histograms/texts.h"

namespace ui {
namespace {

using app::ElementType;
using app::RyHistogram;

Columns<RyHistogram> histogramColumns(RyEditorHelper& list) {
  using In = Column<RyHistogram>;
  // Both values share this range, and the columns below also bound each other: the start stays
  // below the end.
  const KlBASpinControlInfo kValues{.minimum = -99999, .maximum = 100000};
  const auto start = number(RyHistogram::kStartValue);
  const auto end = number(RyHistogram::kEndValue);
  return {
      In::check(u"Visible", yesNo(RyHistogram::kVisible)),
      In::spin(u"Start value", start, kValues).below(end).width(90),
      In::spin(u"End value", end, kValues).above(start).width(90),
      In::pattern(u"Pattern", [](RyHistogram& histogram) { return histogram.getHighlight(); })
          .width(90),
      In::choice(u"Calendar", text(RyHistogram::kCalendarName),
                 list.context().names(ElementType::calendar).with(u"<not specified>", {}))
          .width(140),
      In::check(u"Calendar grids visible", yesNo(RyHistogram::kCalendarGridVisible)),
  };
}

// The points that an application has set belong to the curves that it knows.
void clearPoints(RyEditorHelper&, app::RyAttribute& copy) {
  // Just the points go. The curves themselves stay in the new histogram.
  for (app::RyCurve& curve : static_cast<RyHistogram&>(copy).getCurveHandler()) {
    curve.clearPoints();
  }
}

// The one that the user works with stays that.
void keepCurrent(app::RyBarChart& chart, app::RyAttribute& element, app::RyAttribute& original) {
  app::RyHistogramHandler& histograms = *chart.getHistogramHandler();
  // The comparison is by address, so it has to happen while the handler still refers to the
  // original. If another histogram is current, nothing changes.
  if (histograms.getCurrentHistogram() == &original) {
    histograms.setCurrentHistogram(static_cast<RyHistogram&>(element));
  }
}

void showVisibleOnes(app::RyBarChart&, app::RyHandler& handler) {
  auto& histograms = static_cast<app::RyHistogramHandler&>(handler);
  // Takes the first visible histogram in the order of the handler. If none is visible, the handler
  // is left as it is.
  const auto visible = std::ranges::find_if(histograms, &RyHistogram::isVisible);
  if (visible != histograms.end()) histograms.setHistogramVisible(*visible, true);
}

}  // namespace

// With a least count of 1, a chart keeps at least one histogram, which the current one relies on.
ElementKind histograms() {
  return {.type = ElementType::histogram,
          .columns = columnsOf<RyHistogram>(histogramColumns),
          .leastCount = 1,
          .renamesUsers = true,
          .prepareNew = clearPoints,
          .edit =
              [](RyEditorHelper& list, app::RyAttribute& histogram) {
                // The dialog is a temporary that lives until the call returns. Its result tells
                // whether the user confirmed.
                return RyCurveNumericScaleAssignmentDialog(list.context(),
                                                           static_cast<RyHistogram&>(histogram))
                    .doModalWithFont();
              },
          .putBack = showVisibleOnes,
          .takeOver = keepCurrent};
}

}  // namespace ui
