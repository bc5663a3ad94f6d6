/*
 * Turns a fixed table of activities into a finished chart. Each row becomes a node record, and
 * each code that it follows becomes a link record. Then a histogram compares the load with a limit
 * of two. makeChart runs the steps in the order they need: the visible time is set first, because
 * the limit is drawn between its two ends. Functions and table are inline, so several source files
 * can include the header.
 */
#pragma once

#include <gantt/gantt.h>

#include <optional>

// The plan of a workshop that is being built, through the public classes alone.
namespace workshop {

using namespace gantt;
using namespace std::chrono;

struct Activity {
  std::string code;  // its place in the outline; here also its ID
  std::string name;
  std::optional<month_day> start = {}, end = {};  // a phase has those of its tasks
  int percentDone = 0;
  std::vector<std::string> follows = {};
};

// Rows stand after those that they follow, so both ends of a link are loaded when loadPlan inserts
// it. End dates are exclusive: March / 6 means that the last day of work is the 5th.
inline const Activity kActivities[] = {
    {"1", "Planning"},
    {"1.1", "Survey the site", March / 1, March / 6, 100},
    {"1.2", "Draw the plans", March / 9, March / 18, 100, {"1.1"}},
    {"1.3", "Get the permit", March / 22, March / 27, 100, {"1.2"}},
    {"2", "Shell"},
    {"2.1", "Order timber", March / 22, April / 3, 100, {"1.2"}},
    {"2.2", "Dig and pour", March / 30, April / 6, 80, {"1.3"}},
    {"2.3", "Raise the frame", April / 9, April / 17, 40, {"2.1", "2.2"}},
    {"2.4", "Lay the roof", April / 20, April / 28, 0, {"2.3"}},
    {"3", "Finishing"},
    {"3.1", "Wires and pipes", April / 21, May / 1, 0, {"2.3"}},
    {"3.2", "Doors and windows", April / 22, April / 30, 0, {"2.3"}},
    {"3.3", "Plaster and paint", May / 4, May / 13, 0, {"2.4", "3.1"}},
    {"4", "Move in", May / 17, May / 17, 0, {"3.3"}},
};

inline DateTime dateOf(month_day day) { return local_days{2027y / day}; }

inline void loadPlan(YcGantt& chart) {
  const FieldValue none;
  for (const Activity& one : kActivities) {
    // False for phases, where both are empty, and for "Move in", where both are 17 May. Neither
    // gets a percentage.
    const bool isTask = one.start != one.end;
    chart.InsertNodeRecord({one.code, one.name, one.start ? dateOf(*one.start) : none,
                            one.end ? dateOf(*one.end) : none, none,
                            isTask ? one.percentDone : none, one.code});
    for (const std::string& before : one.follows) chart.InsertLinkRecord({before, one.code});
  }
  chart.EndLoading();
}

inline void dress(YcGantt& chart) {
  chart.GroupNodes(true);
  chart.SetVisibleProjectStart(dateOf(February / 22));
  chart.SetVisibleProjectEnd(dateOf(May / 31));
  // A fixed date, so the picture does not depend on the day on which it is made.
  chart.DateLineCollection().DateLineByName("Today").SetDate(dateOf(April / 13));

  const YcBorderBox title = chart.BorderArea().BorderBox(YcBorderBoxPosition::ycBBXPTopCentered);
  title.SetType(YcBorderBoxType::ycBBXTText);
  title.SetText(0, "A new workshop");
  title.SetTextFont(0, {.Size = 14, .Bold = true});
  title.SetText(1, "Spring 2027");
}

// How many tasks run at a time; there are hands for two.
inline void showLoad(YcGantt& chart) {
  const YcHistogram histogram = chart.HistogramCollection().HistogramByName("Load");
  histogram.SetVisible(true);
  histogram.NumericScaleCollection().Active().SetUnitLabel("Tasks at a time");
  const YcCurve limit = histogram.CurveCollection().Add("Limit");
  // Equal values at both ends give a level line. The load rises above it from 22 to 28 April, when
  // the roof, the wires and the doors are all under way.
  limit.SetValues(chart.VisibleProjectStart(), "2");
  limit.SetValues(chart.VisibleProjectEnd(), "2");
  limit.SetLineColor(0xFF44506A);
  const YcCurve load = histogram.CurveCollection().CurveByName("Load");
  load.SetFillReference2Name("Limit");
  load.SetFillReference2BackgroundColor(0xFFD55E00);
}

inline YcGantt makeChart() {
  YcGantt chart;
  dress(chart);
  loadPlan(chart);
  showLoad(chart);
  return chart;
}

}  // namespace workshop
