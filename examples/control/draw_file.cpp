// Draws a CSV file in the columns of the built-in tables: draw_file INPUT OUTPUT...
// An output whose name ends in ".pdf" gets pages, any other one PNG.

#include <gantt/gantt.h>

#include <algorithm>
#include <iostream>

namespace {

using namespace gantt;

constexpr int kStart = 2, kCode = 6;  // fields of the built-in table

bool hasStart(const YcNode& node) { return node.DataField(kStart) != FieldValue{}; }

bool isBelowAnother(const YcNode& node) {
  return std::get<std::string>(node.DataField(kCode)).find('.') != std::string::npos;
}

// Narrows the days until the picture is at most 1920 pixels wide, and coarsens the scale with them.
void fitTimeScale(YcGantt& chart) {
  constexpr double kRoom = 38'000;  // all lengths are 1/100 mm
  constexpr double kDayForWeeks = 100, kDayForMonths = 25, kDayForQuarters = 10;
  chart.SetVisibleProjectEnd(chart.VisibleProjectEnd() + std::chrono::weeks{1});  // for a label
  const auto span = chart.VisibleProjectEnd() - chart.VisibleProjectStart();
  const double day = kRoom / std::chrono::ceil<std::chrono::days>(span).count();
  const YcSection section = chart.TimeScaleCollection().Active().Section(0);
  section.SetUnitWidthEx(std::min(day, section.UnitWidthEx()));
  if (day >= kDayForWeeks) return;

  section.CalendarGrid(0).SetVisible(false);
  const YcRibbon upper = section.Ribbon(0), lower = section.Ribbon(1);
  upper.SetType(YcRibbonType::ycYearRibbon);
  upper.SetDateOutputFormat(day >= kDayForQuarters ? "YYYY" : "YY");
  lower.SetType(day >= kDayForMonths ? YcRibbonType::ycMonthRibbon : YcRibbonType::ycQuarterRibbon);
  lower.SetDateOutputFormat(" MMM");
  if (day < kDayForQuarters) lower.SetPosition(YcRibbonPosition::ycRPNone);
}

bool print(YcGantt& chart, const std::string& file) {
  const YcPrinter printer = chart.Printer();
  printer.SetOrientation(YcOrientation::ycLandscape);
  printer.SetScalingMode(YcScalingMode::ycZoomWithHorizontalFit);
  printer.SetTableTimeScaleOnAllPages(true);
  return chart.PrintToPdf(file) == YcPrintResultState::ycPrintingSucceeded;
}

}  // namespace

int main(int count, char** arguments) try {
  if (count < 3) throw std::invalid_argument("usage: draw_file INPUT OUTPUT...");
  YcGantt chart;
  chart.YcErrorOccurred([](auto& error) { std::cerr << error.Text << '\n'; });
  chart.Open(arguments[1]);
  const YcNodeCollection all = chart.NodeCollection();
  if (std::none_of(all.begin(), all.end(), hasStart)) {
    throw std::runtime_error("No activity has a start. A line reads: 1;Name;2027-01-04;2027-01-23");
  }
  if (std::any_of(all.begin(), all.end(), isBelowAnother)) chart.GroupNodes(true);
  fitTimeScale(chart);
  for (const std::string& file : std::vector<std::string>(arguments + 2, arguments + count)) {
    if (!file.ends_with(".pdf")) {
      chart.ExportToFile(file, YcPrintOutputFormat::ycPNG);
    } else if (!print(chart, file)) {
      return 1;
    }
    std::cout << file << '\n';
  }
} catch (const std::exception& error) {
  std::cerr << error.what() << '\n';
  return 1;
}
