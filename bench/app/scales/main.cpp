// How curves, overload calendars and the calendars of rows grow with their numbers.
#include <memory>

#include "app/calendars/calendar_handler.h"
#include "app/histograms/histogram_handler.h"
#include "app/model/chart/raster/cells.h"
#include "app/model/chart/update_suspension.h"
#include "bench/growth.h"
#include "support/app/dated_chart.h"
#include "wrapper/chart.h"
#include "wrapper/view.h"

namespace {

using namespace app;
using support::DatedChart;

constexpr int kDays = 3600;
constexpr int kWidth = 1250, kHeight = 800;

const Text kTenYears = u"[ProjectData]\nProjectEnd=01.01.2034;00:00:00;\n";

// The calendar declared here is the one that overloadRanges names for its results, so both names
// must agree.
const Text kHistogram = kTenYears +
                        uR"(
[LayoutAttributes]
BarHistogram=YES
BarHistogramVerScale=YES
[Calendar_1]
Name=Overload
)";

// Field 7 of a record names the calendar of its row. It is the team, which loadRows fills with
// Team0, Team1 and so on.
const Text kRowCalendars = kTenYears +
                           uR"(
[Parameter]
CalendarFieldID=7
[NodeLevel_1]
Name=Nodes
CalendarGrid=FromScale
CalendarGridVisible=YES
[TimeScale_1Section_1CalendarGrid_1]
Visible=NO
UseHighlight=YES
)";

// The standard histogram, with a load from the bars that is held against its set curve.
struct Loaded : DatedChart {
  // The curves are members with initializers, so they exist before this body sets their
  // attributes.
  explicit Loaded(int bars = 0, int barDays = 5) : DatedChart(kHistogram) {
    loadCurve.setCurveDeterminationType(Determination::layer);
    loadCurve.setString(RyCurve::kLayerName, u"Task");
    loadCurve.setString(RyCurve::kFillReference2Curve, limit.getName());
    curves.installCurves();
    for (int i = 0; i < bars; ++i) addNode(bar(i, i, barDays));
    endLoading();
  }
  static support::Task bar(int id, int place, int days) {
    // Steps of seven days spread the bars, and the remainder keeps each within kDays: bar 1 of 5
    // days runs from 8 to 13, and the latest possible start is 3,595, with its end at 3,600.
    const int start = 1 + place * 7 % (kDays - days);
    return task(toText(id), start, start + days);
  }

  // The next two members are initialized from this one and must stay below it.
  RyCurveHandler& curves = chart().getHistogramHandler()->at(0)->getCurveHandler();
  RyCurve& limit = *curves.at(0);
  RyCurve& loadCurve = curves.addWithDefaults(u"Load");
};

void loadCurve(const char* name, int barDays) {
  bench::growth(
      name, 15000,
      [barDays](int n) {
        // The plan is built while the work is prepared, so the work itself is only the update of
        // the curves.
        return [plan = std::make_shared<Loaded>(n, barDays)] { plan->curves.updateCurves(); };
      },
      1);
}

void changedRecords(const char* name, int bars) {
  constexpr int kChanges = 200;
  bench::growth(
      name, bars,
      [](int n) {
        return [plan = std::make_shared<Loaded>(n)] {
          // Both the place and the length differ from the loaded bar: bar 0 goes from 1 to 6 over
          // to 8 to 14. The number of changes stays at 200 whatever the number of bars.
          for (int i = 0; i < kChanges; ++i) plan->updateNode(Loaded::bar(i, i + 1, 6));
        };
      },
      1, kChanges);
}

// Writes values an hour apart that alternate between 5 and 0, so each pair makes one peak of an
// hour. All of them share one suspension of updates.
void setHourlyValues(Loaded& plan, RyCurve& curve, int count) {
  const uint32_t start = plan.at("01.01.");
  plan.chart().updates().whileSuspended([&] {
    for (int i = 0; i < count; ++i)
      plan.curves.setValues(curve, start + i * 3600, i % 2 ? u"0" : u"5");
  });
}

void setValues() {
  bench::growth("setValues under one suspension", 10000, [](int n) {
    return [n, plan = std::make_shared<Loaded>()] { setHourlyValues(*plan, plan->limit, n); };
  });
}

void overloadRanges() {
  bench::growth("overload ranges into their calendar", 5000, [](int n) {
    auto plan = std::make_shared<Loaded>();
    RyCurve& curve = plan->curves.addWithDefaults(u"Peaks");
    curve.setString(RyCurve::kFillReference2Curve, plan->limit.getName());
    // Two values for each range: 5,000 ranges take 10,000 hours, or about 417 days, well within
    // the ten years of the project.
    setHourlyValues(*plan, curve, 2 * n);
    curve.setString(RyCurve::kOverloadResultsCalendarName, u"Overload");
    return [plan] {
      plan->curves.updateOverloadResultsCalendars();
      // Asking the calendar brings any work that it puts off until the first question into the
      // measurement.
      plan->calendars().find(u"Overload")->isWorktime(plan->at("02.01."));
    };
  });
}

// Ten rows to each calendar.
std::shared_ptr<DatedChart> chartWithCalendars(int rows) {
  auto plan = std::make_shared<DatedChart>(kRowCalendars);
  // loadRows derives the names from the row number in the same way. Rows 0 to 9 use Team0, and row
  // 9,999 of 10,000 uses Team999, the last one made.
  for (int i = 0; i < rows / 10; ++i) plan->calendars().addWithDefaults(u"Team" + toText(i));
  return plan;
}

void loadRows(DatedChart& plan, int rows) {
  for (int i = 0; i < rows; ++i) {
    // Starts repeat after 50 rows, and each bar lasts seven days, so more rows do not make the
    // chart span more time.
    plan.addNode(DatedChart::task(toText(i), 1 + i % 50, 8 + i % 50, 0, u"Team" + toText(i / 10)));
  }
  plan.endLoading();
}

void rowCalendars() {
  bench::growth(
      "rows with a calendar grid each", 10000,
      [](int n) { return [n, plan = chartWithCalendars(n)] { loadRows(*plan, n); }; }, 1);
  bench::growth(
      "a window of them", 10000,
      [](int n) {
        auto plan = chartWithCalendars(n);
        loadRows(*plan, n);
        auto window = std::make_shared<GfChartView>(plan->chart().getGfChart());
        window->set(ViewAttr::window, kNoWindow);
        window->resize({0, 0, kWidth, kHeight});
        // Starts the view at the middle row, so that half of the rows lie above the window.
        const Cell middle(plan->chart().getGfChart(), 1, n / 2);
        window->set(ViewAttr::startAt, &middle);
        window->set(ViewAttr::zoomTo, kFullZoom);
        // The work holds the plan as well as the window, because the window shows the plan's chart
        // and must not outlive it.
        const auto paint = [plan, window] {
          support::Picture(kWidth, kHeight, [&](int64_t context) { window->repaintHDC(context); });
        };
        // Paints once in advance, so that what only a first paint has to do is not measured.
        paint();
        return paint;
      },
      1, 1);
}

}  // namespace

int main() {
  loadCurve("load curve of short bars", 5);
  // These bars last 1,800 days and start on days 1 to 1,800, so all of them overlap in the middle.
  // Of the bars of 5 days, about 21 out of 15,000 overlap at a time.
  loadCurve("load curve of long bars", kDays / 2);
  changedRecords("changed records under a small histogram", 500);
  changedRecords("changed records under a large one", 30000);
  setValues();
  overloadRanges();
  rowCalendars();
}
