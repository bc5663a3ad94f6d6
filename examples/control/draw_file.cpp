// Draws a CSV file in the columns of the built-in tables: draw_file INPUT OUTPUT...
// An output whose name ends in ".pdf" gets pages, any other one PNG.

#include <gantt/gantt.h>

#include <algorithm>
#include <array>
#include <iostream>

namespace {

using namespace gantt;
using namespace std::chrono;

constexpr int kStart = 2, kEnd = 3, kCode = 6;  // fields of the built-in table

// What can't be read as a date stays as a text.
bool hasBar(const YcNode& node) {
  const FieldValue start = node.DataField(kStart), end = node.DataField(kEnd);
  return std::holds_alternative<DateTime>(start) && std::holds_alternative<DateTime>(end) &&
         start <= end;
}

void open(YcGantt& chart, const std::string& file, const char* dateFormat) {
  const YcDataTable tasks = chart.DataTableCollection().DataTableByName("Maindata");
  for (const int field : {kStart, kEnd}) {
    tasks.DataTableFieldCollection().DataTableFieldByIndex(field).SetDateFormat(dateFormat);
  }
  chart.Open(file);
}

// It also reads 1.3.2027 and 1 Mar 2027.
constexpr const char* kUsualDates = "YYYY-MM-DD hh:mm:ss";

// The one by which most activities get a bar: 3/8/2027 can mean two days. A sheet may be refused
// where its dates are no dates in a format.
const char* findDateFormat(const std::string& file) {
  constexpr const char* formats[] = {kUsualDates, "MM/DD/YYYY", "DD/MM/YYYY"};
  const auto countBars = [&](const char* format) -> std::ptrdiff_t {
    YcGantt chart;
    chart.YcErrorOccurred([](auto&) {});
    chart.SuspendUpdate(true);  // it is never seen
    try {
      open(chart, file, format);
    } catch (const std::exception&) {
      return 0;
    }
    const YcNodeCollection all = chart.NodeCollection();
    return std::count_if(all.begin(), all.end(), hasBar);
  };
  std::array<std::ptrdiff_t, std::size(formats)> bars;
  std::ranges::transform(formats, bars.begin(), countBars);
  return formats[std::ranges::max_element(bars) - bars.begin()];
}

bool isBelowAnother(const YcNode& node) {
  const FieldValue code = node.DataField(kCode);
  const std::string* const text = std::get_if<std::string>(&code);  // none when it is empty
  return text && text->find('.') != text->npos;
}

YcSection showTimeScale(const YcGantt& chart, const char* name) {
  const YcTimeScaleCollection scales = chart.TimeScaleCollection();
  scales.SetActive(scales.TimeScaleByName(name));
  return scales.Active().Section(0);
}

// Chooses the time scale by the length of the plan, and narrows its days until the picture is at
// most 1920 pixels wide.
void fitTimeScale(YcGantt& chart) {
  constexpr weeks kMargin{1};  // that it has before and behind the bars
  const DateTime start = chart.VisibleProjectStart(), end = chart.VisibleProjectEnd();
  const DateTime firstDay = floor<days>(start + kMargin), lastDay = floor<days>(end - kMargin - 1s);
  if (lastDay - firstDay < days{2}) {
    showTimeScale(chart, "Hours");
    chart.SetVisibleProjectStart(firstDay);
    return chart.SetVisibleProjectEnd(lastDay + days{1});
  }

  constexpr double kRoom = 38'000;  // all lengths are 1/100 mm
  constexpr double kDayForWeeks = 100, kDayForMonths = 25, kDayForQuarters = 10;
  const DateTime endOfLabels =
      end + std::clamp<DateTime::duration>((end - start) / 10, weeks{1}, years{1});
  chart.SetVisibleProjectEnd(endOfLabels);
  const double day = kRoom / ceil<days>(endOfLabels - start).count();
  const YcSection section = showTimeScale(chart, day >= kDayForWeeks ? "Days" : "Months");
  section.SetUnitWidthEx(day >= kDayForWeeks ? std::min(day, section.UnitWidthEx()) : day);
  if (day >= kDayForMonths) return;

  const YcRibbon years = section.Ribbon(0), quarters = section.Ribbon(1);
  quarters.SetType(YcRibbonType::ycQuarterRibbon);
  section.DateLineGrid(0).SetUnit(YcGridUnit::ycGridUnitYear);
  if (day >= kDayForQuarters) return;
  years.SetDateOutputFormat("YY");
  quarters.SetPosition(YcRibbonPosition::ycRPNone);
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
  chart.SuspendUpdate(true);  // until the arrangement is known
  const char* const dateFormat = findDateFormat(arguments[1]);
  if (dateFormat != kUsualDates) std::cout << "Dates are read as " << dateFormat << '\n';
  open(chart, arguments[1], dateFormat);
  const YcNodeCollection all = chart.NodeCollection();
  if (std::none_of(all.begin(), all.end(), hasBar)) {
    throw std::runtime_error(
        "No activity has a start and an end. A line reads: 1;Name;2027-01-04;2027-01-23");
  }
  if (std::any_of(all.begin(), all.end(), isBelowAnother)) chart.GroupNodes(true);
  chart.SuspendUpdate(false);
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
