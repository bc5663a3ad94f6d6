// Gives the built-in chart another look from code alone. It writes the window as
// restyled_chart.png, and the whole chart with its legend as restyled_sheet.png, into the folder
// that it is given.
#include <gantt/gantt.h>

#include <fstream>

using namespace gantt;
using namespace std::chrono;

namespace {

// Counted from 0, so it is the eighth value of the records in loadPlan. The bar colours, the
// labels and the filters read the same field, so a change to the record layout must be followed
// here.
constexpr int kTeam = 7;  // a field of the built-in table

// Days past 31 run on into April: march(34) is 1 March plus 33 days, which is 3 April.
DateTime march(int day) { return local_days{2027y / 3 / 1} + days{day - 1}; }

void colorBarsByTeam(YcGantt& chart) {
  const YcMap teams = chart.MapCollection().Add("Teams");
  // The type of the list is deduced from its first element, which is why that one alone spells out
  // std::pair. The names must match the team texts in loadPlan letter for letter, because they are
  // the keys of the map.
  for (const auto& [team, color] : {std::pair{"Masons", 0xFFE8A87C},
                                    {"Carpenters", 0xFF9CCB86},
                                    {"Electricians", 0xFF8DB4E2}}) {
    const YcMapEntry entry = teams.CreateEntry();
    entry.SetDataFieldValue(team);
    entry.SetColor(color);
  }

  const YcLayer task = chart.LayerCollection().LayerByName("Task");
  task.SetShape(YcLayerShape::ycAllRoundedRectangleLayer);
  task.SetLineColor(0xFF44506A);
  // The colour of a bar is found in two steps: this field gives the team, and the map named on the
  // next line turns the team into a colour.
  task.SetBackgroundColorDataFieldIndex(kTeam);
  task.SetBackgroundColorMapName("Teams");

  const YcLayer done = chart.LayerCollection().LayerByName("Done");
  done.SetHeight(80);
  done.SetBackgroundColor(0xFF44506A);
  done.SetLineColor(0xFF44506A);
}

void writeTeamsBesideBars(YcGantt& chart) {
  const YcLayerFormat label = chart.LayerCollection().LayerByName("Task").Format();
  // The new field starts as a copy of field 0, so what is not set below stays as it is there.
  const YcLayerFormatField team = label.CopyFormatField(YcFormatFieldPosition::ycOutsideRightOf, 0);
  team.SetTextDataFieldIndex(kTeam);
  team.SetTextFont({.Size = 8, .Italic = true});
  team.SetTextFontColor(0xFF44506A);
  team.SetLeftMargin(6);
}

// Five days a week, and Good Friday off.
void useOfficeCalendar(YcGantt& chart) {
  // The calendar is built from the inside out: a kind of day, then a week that uses it, then the
  // span of dates in which that week holds. It becomes the active one when it is complete.
  const YcCalendar office = chart.CalendarCollection().Add("Office");
  const YcWorkday dayOff = office.WorkdayCollection().CreateWorkday("Day off");
  dayOff.AddNonWorkInterval(0h, 24h);
  const YcWorkweek week = office.WorkweekCollection().CreateWorkweek("Week");
  week.AddWorkday(dayOff, YcWeekday::ycSaturday, YcWeekday::ycSunday);
  office.AddWorkweek(week, local_days{2027y / 1 / 1}, local_days{2028y / 1 / 1});
  // The end is midnight at the start of the 27th, so exactly one day is taken out.
  office.AddNonWorkInterval(march(26), march(27));
  chart.CalendarCollection().SetActive(office);
}

// Ends are exclusive and durations count the working days of the office calendar. Wiring runs from
// the 17th up to the 31st: three days, then four before Good Friday, then two, which makes 9.
void loadPlan(YcGantt& chart) {
  chart.InsertNodeRecord({"1", "Foundations", march(1), march(6), 5, 100, "", "Masons"});
  chart.InsertNodeRecord({"2", "Walls", march(8), march(20), 10, 60, "", "Masons"});
  chart.InsertNodeRecord({"3", "Windows", march(15), march(26), 9, 20, "", "Carpenters"});
  chart.InsertNodeRecord({"4", "Wiring", march(17), march(31), 9, 0, "", "Electricians"});
  chart.InsertNodeRecord({"5", "Roof", march(22), march(34), 9, 0, "", "Carpenters"});
  // Start and end are the same, so this is a point in time. It has no team, as the record stops
  // before that field.
  chart.InsertNodeRecord({"6", "Handover", march(36), march(36)});
  chart.InsertLinkRecord({"1", "2"});
  chart.InsertLinkRecord({"2", "5"});
  chart.InsertLinkRecord({"5", "6"});
  chart.EndLoading();
  // showLoadOf draws its limit up to this date, so the plan has to be loaded before it is called.
  chart.SetVisibleProjectEnd(march(42));
}

void addNote(YcGantt& chart) {
  // The format and the box below are both called "Note" but live in different collections. The box
  // finds its format by that name.
  const YcBoxFormatField field = chart.BoxFormatCollection().Add("Note").FormatField(0);
  field.SetBackgroundColor(0xFFFFF6CC);
  field.SetTextFont({.Size = 9});
  field.SetMinimumWidth(40);

  const YcBox note = chart.BoxCollection().Add("Note");
  note.SetFormatName("Note");
  note.SetFieldText(0, "Cables are ordered");
  // The ID of the Wiring record, to which the box is tied.
  note.SetNodeID("4");
  note.SetReferencePoint(YcBoxReferencePoint::ycBRPTopRight);
  note.SetXYOffset(-700, 700);
  note.SetAnchoringLineVisible(true);
  chart.BoxCollection().Update();
}

void markInspection(YcGantt& chart) {
  const YcDateLine line = chart.DateLineCollection().Add("Inspection");
  line.SetDate(march(12));
  line.SetText("Inspection");
  line.SetLabelPosition(YcLabelPosition::ycLPTopRight);
  line.SetVisible(true);
  chart.DateLineCollection().Update();
}

// The filter is named after the team, so calling this twice for one team would ask for the same
// name again. The caller passes on only the name, by which the curve finds the filter.
YcFilter barsOf(YcGantt& chart, const std::string& team) {
  const YcFilter filter = chart.FilterCollection().Add(team);
  const YcFilterSubCondition isTeam = filter.AddSubCondition(-1);
  isTeam.SetDataFieldIndex(kTeam);
  isTeam.SetOperator(YcOperator::ycStringEqual);
  // The double quotes are part of the value that is handed over, not just C++ syntax.
  isTeam.SetComparisonValueAsString('"' + team + '"');
  return filter;
}

// A strip for each team, which can do one thing at a time.
void showLoadOf(YcGantt& chart, const std::string& team) {
  const YcHistogram histogram = chart.HistogramCollection().CreateHistogram(team);
  histogram.SetNominalScaleMaximum(3);
  histogram.NumericScaleCollection().Active().SetUnitLabel(team);

  const YcCurve limit = histogram.CurveCollection().Add("Limit");
  // The same value at both ends of the visible time gives a level line at 1.
  limit.SetValues(chart.VisibleProjectStart(), "1");
  limit.SetValues(chart.VisibleProjectEnd(), "1");
  limit.SetLineColor(0xFF44506A);

  const YcCurve load = histogram.CurveCollection().CurveByName("Load");
  // Without the filter the curve would take in the bars of other teams too. For the Carpenters,
  // Windows (15 to 26 March) and Roof (from the 22nd) overlap, so their load goes above the limit;
  // the two Masons' bars do not overlap.
  load.SetFilterName(barsOf(chart, team).Name());
  load.SetFillReference2Name("Limit");
  load.SetFillReference2BackgroundColor(0xFFD55E00);
  histogram.SetVisible(true);
}

}  // namespace

int main(int count, char** arguments) {
  YcGantt chart;
  chart.SetSize(960, 420);
  colorBarsByTeam(chart);
  writeTeamsBesideBars(chart);
  useOfficeCalendar(chart);
  loadPlan(chart);
  addNote(chart);
  markInspection(chart);
  // Comes after loadPlan, which sets the end of the visible time that the limits are drawn to.
  for (const char* const team : {"Masons", "Carpenters"}) showLoadOf(chart, team);
  chart.BorderArea()
      .BorderBox(YcBorderBoxPosition::ycBBXPBottomTopLeft)
      .SetType(YcBorderBoxType::ycBBXTLegend);

  const std::string folder = count > 1 ? arguments[1] : ".";
  std::ofstream(folder + "/restyled_chart.png", std::ios::binary) << chart.RenderPng();
  chart.ExportToFile(folder + "/restyled_sheet.png", YcPrintOutputFormat::ycPNG);
}
