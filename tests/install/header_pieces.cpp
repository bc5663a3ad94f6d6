// Runs the pieces of code that the headers show, each on a small plan of its own.
#include <gantt/gantt.h>

#include <iomanip>
#include <iostream>
#include <regex>

using namespace gantt;
using namespace std::chrono;

namespace {

// What they take for granted.
const DateTime start = local_days{2027y / 3 / 1}, end = start + weeks{4}, handover = end;
const DateTime newYear = local_days{2027y / 1 / 1}, nextNewYear = local_days{2028y / 1 / 1};
const DateTime goodFriday = local_days{2027y / 3 / 26};
const std::string line = "7,Roof,Ann,2027-03-08,2027-03-13";
// Shared by all pieces and not reset between them, unlike the chart, which is new for each piece.
FieldValues values;
FieldValues::value_type valueFor(const YcDataTableField&) { return {}; }
void showToTheUser(const std::string&) {}
// There is no one to answer, so a piece that asks for input is told at once that there is none.
std::optional<YcInput> nextInputOfTheUser(std::optional<steady_clock::time_point>) { return {}; }

// The two fields get their date type before the first record is inserted, and loading ends only
// after the link.
YcGantt plan() {
  YcGantt chart;
  const YcDataTable tasks = chart.DataTableCollection().DataTableByName("Maindata");
  for (const char* name : {"Planned start", "Planned end"}) {
    tasks.DataTableFieldCollection().Add(name).SetType(
        YcDataTableFieldType::ycDataTableFieldDateTimeType);
  }
  chart.InsertNodeRecord({"1", "Survey", start, start + days{5}, 5, 100, "1", "Builders"});
  chart.InsertNodeRecord({"2", "Walls", start + days{7}, end, 15, 40, "2", "Masons"});
  chart.InsertLinkRecord({"1", "2"});
  chart.EndLoading();
  return chart;
}

const struct {
  const char* place;
  // The included text supplies the entries, each a place and a function without captures.
  void (*run)(YcGantt& chart);
} pieces[] = {
#include "pieces.inc"
};

}  // namespace

// A failing piece does not stop the others, but the exit status becomes 1.
int main() {
  int failures = 0;
  for (const auto& piece : pieces) {
    const auto fail = [&](const std::string& reason) {
      std::cerr << piece.place << ": " << reason << '\n';
      ++failures;
    };
    try {
      YcGantt chart = plan();
      if (std::string_view(piece.place).starts_with("gantt/layer.h")) {
        chart.MapCollection().Add("Teams");  // as gantt/map.h shows
        chart.FilterCollection().Add("Late");
      }
      // Errors reported by event count like exceptions, so one piece can fail several times.
      chart.YcErrorOccurred([&](const auto& error) { fail(error.Text); });
      piece.run(chart);
      // Drawing brings out errors that appear only once the changed chart is shown.
      chart.RenderPng();
    } catch (const std::exception& error) {
      fail(error.what());
    }
  }
  std::cout << "\n" << std::size(pieces) << " pieces have run\n";
  return failures != 0;
}
