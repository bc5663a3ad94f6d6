// Two crews have weeks of their own. Each bar skips the days off of its crew, which its row shows,
// and the scheduler counts them too. It writes crew_calendars.png into the folder that it is given.
#include <gantt/gantt.h>

#include <fstream>

using namespace gantt;
using namespace std::chrono;

namespace {

constexpr int kCrew = 7;  // the field "Team" of the built-in table

DateTime march(int day) { return local_days{2027y / 3 / day}; }

// Only the configuration says which field names the calendar of an activity.
YcGantt chartWithCrews() {
  YcConfigurationStorage storage = YcGantt().ConfigurationStorage();
  std::string& text = storage.Configuration;
  const std::string key = "CalendarFieldID=";
  const std::size_t value = text.find(key, text.find("[EncryptedDataFieldIDs]")) + key.size();
  text.replace(value, text.find('\n', value) - value, std::to_string(kCrew));
  return YcGantt(storage);
}

void addCrew(YcGantt& chart, const std::string& name, YcWeekday offFrom, YcWeekday offTo) {
  const YcCalendar calendar = chart.CalendarCollection().Add(name);
  const YcWorkday dayOff = calendar.WorkdayCollection().CreateWorkday("Day off");
  const YcWorkweek week = calendar.WorkweekCollection().CreateWorkweek("Week");
  week.AddWorkday(dayOff, offFrom, offTo);
  calendar.AddWorkweek(week, march(1), local_days{2028y / 1 / 1});
}

// Each row has the days off of the calendar that its activity names, in place of the weekends.
void shadeDaysOff(YcGantt& chart) {
  const YcCalendarGrid daysOff = chart.CalendarGridCollection().Add("Days off");
  daysOff.SetCalendarNameDataFieldIndex(kCrew);
  daysOff.SetBackgroundColor(0xFFE3E9F2);
  daysOff.SetVisible(true);
  chart.NodeLevelLayout().SetCalendarGridName("Days off");
  chart.NodeLevelLayout().SetCalendarGridsVisible(true);
  chart.TimeScaleCollection().Active().Section(0).CalendarGrid(0).SetVisible(false);
}

}  // namespace

int main(int count, char** arguments) {
  YcGantt chart = chartWithCrews();
  chart.SetSize(1000, 200);
  chart.SetVisibleProjectStart(march(1));
  chart.SetVisibleProjectEnd(march(29));
  chart.TimeScaleCollection().Active().Section(0).SetUnitWidth(530);  // 5.3 mm for a day
  chart.SetNodesUseCalendars(true);
  addCrew(chart, "Site", YcWeekday::ycSaturday, YcWeekday::ycSunday);
  addCrew(chart, "Ferry", YcWeekday::ycTuesday, YcWeekday::ycWednesday);
  shadeDaysOff(chart);

  const struct {
    const char* name;
    int days;
    const char* crew;
  } tasks[] = {{"Load the steel", 3, "Ferry"},
               {"Cross over", 2, "Ferry"},
               {"Unload", 2, "Site"},
               {"Raise the mast", 6, "Site"},
               {"Bring tools back", 4, "Ferry"}};
  int id = 0;
  for (const auto& task : tasks) {
    chart.InsertNodeRecord(
        {std::to_string(++id), task.name, march(1), {}, task.days, {}, {}, task.crew});
    if (id > 1) chart.InsertLinkRecord({std::to_string(id - 1), std::to_string(id)});
  }
  chart.EndLoading();
  chart.Scheduler().ScheduleProject(march(1), kNoDate);

  const std::string folder = count > 1 ? arguments[1] : ".";
  std::ofstream(folder + "/crew_calendars.png", std::ios::binary) << chart.RenderPng();
}
