/*
 * Carries out the public histogram calls on the histogram and handler objects of one control. A
 * handle holds an ElementBinding that ties a control to a histogram, and call() hands that binding
 * to the lambda which does the work. Scale limits and row colours go to the histogram itself,
 * while visibility, the current histogram and creation go through the control's histogram handler.
 * Calls that depend on the finished chart, such as reading value ranges, scrolling and fitting,
 * first run endLoading on the control. The collection works in the same way through a
 * HistogramList bound to the same handler.
 */
#include "gantt/histogram.h"

#include <algorithm>

#include "app/calendars/interval_text.h"
#include "app/histograms/histogram_handler.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/raster/chart_histograms.h"
#include "app/views/histogram_commands.h"
#include "control/base/look_properties.h"
#include "control/gantt/session.h"
#include "control/histograms/histogram_binding.h"

namespace gantt {

using namespace detail;

namespace {

RyHistogram& histogramOf(ElementBinding& binding) { return binding.as<RyHistogram>(); }

RyHistogramHandler& histogramsOf(ActXBaseControl& control) {
  return control.chart().histograms().provideHandler();
}

void showShading(ElementBinding& histogram, Place) {
  histogramsOf(histogram.control()).showTimeScaleGridForHistogram(true, histogramOf(histogram));
}

constexpr Slots kShading{showShading};
constexpr Look kRowLook;

// Getter and setter are template arguments, so one definition serves both ends of the scale. The
// bool that the rescale method returns is dropped here; SetMinYValue and SetMaxYValue make the
// same calls and hand it on.
template <int (RyHistogram::*get)() const, bool (RyHistogram::*rescale)(int)>
constexpr Property kEndOfScale{Accessors<ElementBinding, int>{
    [](ElementBinding& histogram) { return (histogramOf(histogram).*get)(); },
    [](ElementBinding& histogram, int value) { (histogramOf(histogram).*rescale)(value); }}};

// Gives no range for a histogram that isn't installed into the chart, and then `read` isn't run at
// all. Loading is ended before that test, so the answer reflects the chart after loading.
template <class Read>
std::optional<YcValueRange> rangeWhileShown(const YcHistogram& handle, const Read& read) {
  return call(handle, [&](ElementBinding& binding) -> std::optional<YcValueRange> {
    binding.control().endLoading();
    if (!histogramOf(binding).isInstalledIntoChart()) return std::nullopt;
    const ValueRange range = read(histogramOf(binding));
    return YcValueRange{range.lowest, range.highest};
  });
}

// Turns an alignment into a share of the pane's height: 0 for top, 1 for bottom, and 0.5 for
// whatever else comes in.
double placeDownThePane(YcVerticalAlignment alignment) {
  if (alignment == YcVerticalAlignment::ycTopAligned) return 0;
  return alignment == YcVerticalAlignment::ycBottomAligned ? 1 : 0.5;
}

class HistogramList final : public ElementList {
 public:
  using ElementList::ElementList;

 private:
  // With no current histogram the name is empty, which stands for nothing being active.
  Text activeName() const override {
    const RyHistogram* const current = histogramsOf(control()).getCurrentHistogram();
    return current ? current->getName() : Text();
  }
  // The cast is unchecked, so this list must hold nothing but histograms.
  void activate(RyAttribute& histogram) override {
    histogramsOf(control()).setCurrentHistogram(static_cast<RyHistogram&>(histogram));
  }
};

}  // namespace

// The handler goes into the binding along with the histogram, so handles made here for events and
// for new histograms are built alike.
YcHistogram detail::histogramHandle(ActXBaseControl& control, RyHistogram& histogram) {
  return handleFor<YcHistogram>(
      std::make_shared<ElementBinding>(control, histogram, &histogramsOf(control)));
}

std::string YcHistogram::Name() const { return getElementName(*this); }

GANTT_PUT_IN_ORDER(YcHistogram)
GANTT_READ_ONLY(YcHistogram, Visible, bool, Slots{}.yesNo(RyHistogram::kVisible))

void YcHistogram::SetVisible(bool visible) const {
  call(*this, [&](ElementBinding& histogram) {
    histogramsOf(histogram.control()).setHistogramVisible(histogramOf(histogram), visible);
  });
}

GANTT_PROPERTY(YcHistogram, NominalScaleMinimum, int,
               kEndOfScale<&RyHistogram::getStartValue, &RyHistogram::setStartValueAndRescale>)
GANTT_PROPERTY(YcHistogram, NominalScaleMaximum, int,
               kEndOfScale<&RyHistogram::getEndValue, &RyHistogram::setEndValueAndRescale>)

GANTT_PROPERTY(YcHistogram, CalendarGridsVisible, bool,
               kShading.yesNo(RyHistogram::kCalendarGridVisible))
GANTT_PROPERTY(YcHistogram, CalendarName, std::string,
               kShading.reference(RyHistogram::kCalendarName, ElementType::calendar,
                                  static_cast<int>(CalendarType::plain)))
GANTT_PROPERTY(YcHistogram, RowBackgroundColor, Argb, kRowLook.backgroundColor())
GANTT_PROPERTY(YcHistogram, RowPattern, YcFillPattern, kRowLook.pattern())
GANTT_PROPERTY(YcHistogram, RowPatternColor, Argb, kRowLook.patternColor())

bool YcHistogram::SetMinYValue(int value) const {
  return call(*this,
              [&](ElementBinding& it) { return histogramOf(it).setStartValueAndRescale(value); });
}

bool YcHistogram::SetMaxYValue(int value) const {
  return call(*this,
              [&](ElementBinding& it) { return histogramOf(it).setEndValueAndRescale(value); });
}

// The range spans the values of the curves, whereas GetActualScaleValues gives the ends of the
// numeric scale, which may differ from them.
std::optional<YcValueRange> YcHistogram::GetCurrentYValues() const {
  return rangeWhileShown(*this, [](RyHistogram& histogram) {
    RyCurveHandler& curves = histogram.getCurveHandler();
    return ValueRange{curves.getMinYValueForCurves(), curves.getMaxYValueForCurves()};
  });
}

std::optional<YcValueRange> YcHistogram::GetActualScaleValues() const {
  return rangeWhileShown(*this, [](RyHistogram& histogram) {
    return histogram.getNumericScaleHandler().getStartEndValues();
  });
}

bool YcHistogram::ScrollToValue(int value, YcVerticalAlignment alignment) const {
  return call(*this, [&](ElementBinding& it) {
    it.control().endLoading();
    return scrollToValue(it.control().view(), histogramOf(it), value, placeDownThePane(alignment));
  });
}

// A negative gap counts as 0. Scrolling follows only when the range could be fitted, and puts
// startValue at the bottom of the pane; for 20 to 80, that is 20. The result is true only if both
// steps succeed.
bool YcHistogram::FitRangeIntoView(int startValue, int endValue, int gap) const {
  const bool fits = call(*this, [&](ElementBinding& it) {
    it.control().endLoading();
    return fitToValueRange(it.control().view(), histogramOf(it), startValue, endValue,
                           std::max(gap, 0));
  });
  return fits && ScrollToValue(startValue, YcVerticalAlignment::ycBottomAligned);
}

GANTT_ELEMENTS(YcHistogramCollection, YcHistogram, Histogram)
GANTT_ADMIN(YcHistogramCollection)

YcHistogram YcHistogramCollection::Active() const {
  return handleFor<YcHistogram>(call(*this, [](ElementList& list) { return list.getActive(); }));
}

// An empty handle is ignored, so the current histogram stays as it is and can't be cleared this
// way.
void YcHistogramCollection::SetActive(const YcHistogram& histogram) const {
  call(*this, [&](ElementList& list) {
    if (!isNone(histogram)) list.setActive(histogram);
  });
}

// When the handler makes no histogram, the caller gets an empty handle and no exception.
YcHistogram YcHistogramCollection::CreateHistogram(const std::string& name) const {
  return call(*this, [&](ElementList& list) {
    RyHistogram* const made = histogramsOf(list.control()).createAndInsertHistogram(fromUtf8(name));
    return made ? histogramHandle(list.control(), *made) : YcHistogram();
  });
}

bool YcHistogramCollection::DeleteHistogram(const std::string& name) const {
  return call(*this, [&](ElementList& list) { return list.remove(fromUtf8(name)); });
}

YcHistogramCollection YcGantt::HistogramCollection() const {
  return handleFor<YcHistogramCollection>(call(*this, [](ActXBaseControl& control) {
    return std::make_shared<HistogramList>(control, histogramsOf(control));
  }));
}

}  // namespace gantt
