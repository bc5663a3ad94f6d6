// Who does what, and when: a row for each person, on whose day the nights are left out. In a web
// page, jobs are dragged by half hours, also to others. It writes shift_plan.png into the folder
// that it is given.
#include <gantt/gantt.h>

#include <fstream>
#include <regex>

using namespace gantt;
using namespace std::chrono;

namespace {

constexpr int kName = 1;  // a field of the built-in table

DateTime may(int day, minutes time = 0h) { return local_days{2027y / 5 / day} + time; }

// At first durations count days, and so do drags. Only the configuration can say otherwise.
YcGantt chartOfHalfHours() {
  YcConfigurationStorage storage = YcGantt().ConfigurationStorage();
  std::string& text = storage.Configuration;
  text = std::regex_replace(text, std::regex("(Time(Step)?Unit)=YC_DAY"), "$1=YC_MINUTE");
  text = std::regex_replace(text, std::regex("TimeUnitsPerStep=1"), "TimeUnitsPerStep=30");
  return YcGantt(storage);
}

void showRowsOfPeople(YcGantt& chart) {
  const YcGroupLevelLayout people = chart.GroupLevelLayoutCollection().FirstGroupLevelLayout();
  people.SetAllNodesInOneRow(true);
  people.SetNodesArrangedOptimized(true);  // jobs at the same time lie below each other
  people.SetSummaryBarsVisible(false);
  chart.SetArrangement(YcArrangementType::ycArrangementTypeGroupwise);
  chart.GroupNodes(true);

  const YcTable table = chart.TableCollection().Active();
  table.SetColumnTitle(1, "Who");
  for (const int column : {2, 3, 4}) table.SetColumnWidth(column, 0);  // hidden
  chart.LayerCollection().LayerByName("Task").Format().FormatField(0).SetTextDataFieldIndex(kName);
}

// These are the hours of each day. A plan with shifts on weekends needs such a calendar, or
// SetNodesUseCalendars(false): else a shift that is dragged to a Friday evening ends on Monday.
void showWorkingHours(const YcGantt& chart) {
  const YcCalendar hours = chart.CalendarCollection().Add("Hours");
  const YcWorkday day = hours.WorkdayCollection().CreateWorkday("Day");
  day.AddNonWorkInterval(0h, 7h);
  day.AddNonWorkInterval(18h, 24h);
  hours.AddWorkday(day, may(1), may(31));
  chart.CalendarCollection().SetActive(hours);

  const YcTimeScaleCollection scales = chart.TimeScaleCollection();
  scales.SetActive(scales.TimeScaleByName("Hours"));
  const YcSection section = scales.Active().Section(0);
  section.SetNonWorkIntervalsCollapsed(true);
  section.SetUnitWidth(900);  // 9 mm for an hour
}

}  // namespace

int main(int count, char** arguments) {
  YcGantt chart = chartOfHalfHours();
  chart.SetSize(1000, 170);
  const struct {
    const char* name;
    DateTime start, end;
    const char* who;
  } jobs[] = {{"Dig the trench", may(3, 8h), may(3, 12h), "Ann"},
              {"Lay the pipes", may(3, 13h), may(3, 17h), "Ann"},
              {"Fetch sand", may(3, 8h), may(3, 10h + 30min), "Bob"},
              {"Fill and compact", may(4, 8h), may(4, 13h), "Bob"},
              {"Water", may(4, 9h), may(4, 11h), "Bob"},
              {"Mend the fence", may(3, 9h), may(4, 12h), "Cem"},
              {"Inspection", may(4, 14h), may(4, 16h), "Ann"}};
  int id = 0;
  for (const auto& job : jobs) {
    chart.InsertNodeRecord(
        {std::to_string(++id), job.name, job.start, job.end, {}, {}, {}, job.who});
  }
  showRowsOfPeople(chart);
  showWorkingHours(chart);
  chart.SetVisibleProjectStart(may(3, 7h));
  chart.SetVisibleProjectEnd(may(4, 18h));

  const std::string folder = count > 1 ? arguments[1] : ".";
  std::ofstream(folder + "/shift_plan.png", std::ios::binary) << chart.RenderPng();
}
