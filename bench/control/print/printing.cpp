// How printing and export grow with the rows of a chart.

#include <sys/resource.h>

#include <map>

#include "bench/growth.h"
#include "support/control/plans.h"

namespace {

using namespace gantt;

// Chains of linked bars over sixty days.
YcGantt& planOf(int rows) {
  // The map lives until the program ends, so measures that ask for the same number of rows share
  // one chart, and the first of them builds it. References into a std::map stay valid when other
  // sizes are added.
  static std::map<int, YcGantt> plans;
  const auto [plan, isNew] = plans.try_emplace(rows);
  // For a size that is already there, isNew is false and the loop doesn't run.
  for (int row = 1; isNew && row <= rows; ++row) {
    const std::string id = std::to_string(row);
    // Eighteen rows make one chain: row 1 starts on day 1, row 2 on day 4, row 18 on day 52, and
    // row 19 is back on day 1.
    const int day = 1 + (row - 1) % 18 * 3;
    plan->second.InsertNodeRecord(
        {id, "Task " + id, support::march(day), support::march(day + 3), 3, 40});
    // A bar on day 1 begins a chain, so row 19 gets no link from row 18.
    if (day > 1) plan->second.InsertLinkRecord({std::to_string(row - 1), id});
  }
  plan->second.EndLoading();
  return plan->second;
}

// All bars lead to the first two.
YcGantt& starOf(int rows) {
  static std::map<int, YcGantt> plans;
  const auto [plan, isNew] = plans.try_emplace(rows);
  for (int row = 1; isNew && row <= rows; ++row) {
    // The two goals start on day 4, when the bars of the other rows have ended, so the links lead
    // forward in time.
    const int day = row <= 2 ? 4 : 1;
    plan->second.InsertNodeRecord({row, "Task", support::march(day), support::march(day + 3)});
    for (const char* const goal : {"1", "2"}) {
      if (row > 2) plan->second.InsertLinkRecord({std::to_string(row), goal});
    }
  }
  plan->second.EndLoading();
  return plan->second;
}

// Opens the preview, and presses Alt with each of the letters. Each step gets its picture.
void preview(YcGantt& plan, std::string letters) {
  // The function takes one letter off the front at each call and draws first, so even without
  // letters there is one picture. It must be set before the preview opens, which asks it for
  // input.
  plan.SetInputSource([&](auto) -> std::optional<YcInput> {
    plan.RenderDesktopPng();
    if (letters.empty()) return {};
    const char letter = letters.front();
    letters.erase(0, 1);
    return YcInput{.Kind = YcInputKind::ycKeyDown, .Alt = true, .Key = letter};
  });
  plan.OpenPrintPreview();
  // The function refers to this call's own letters, and the plan lives on in the map, so it has to
  // be taken away again.
  plan.SetInputSource(nullptr);
}

// Linux gives ru_maxrss in kilobytes. It is the peak since the program started and never falls, so
// a small case after a large one shows the peak of the large one.
long peakMegabytes() {
  rusage usage;
  getrusage(RUSAGE_SELF, &usage);
  return usage.ru_maxrss / 1024;
}

}  // namespace

int main() {
  constexpr int kRows = 5000;
  const support::ScratchFolder folder;
  const auto measure = [&](const char* name, YcScalingMode scaling, auto work) {
    const auto prepare = [&](int rows) {
      YcGantt& plan = planOf(rows);
      // The plan is shared and keeps the mode of the case before, so each case sets its own again.
      plan.Printer().SetScalingMode(scaling);
      plan.Printer().SetTableTimeScaleOnAllPages(scaling == YcScalingMode::ycZoomFactor);
      return [&] { work(plan); };
    };
    bench::growth(name, kRows, prepare, 1);
    std::printf("%-44s %9ld MB at most so far\n", "", peakMegabytes());
  };

  measure("zoom for one page", YcScalingMode::ycFitToPageCount,
          [](YcGantt& plan) { plan.Printer().CurrentZoomFactor(); });
  measure("opening the preview", YcScalingMode::ycZoomFactor,
          [](YcGantt& plan) { preview(plan, ""); });
  measure("the preview, and turning 20 pages", YcScalingMode::ycZoomFactor,
          [](YcGantt& plan) { preview(plan, 'S' + std::string(20, 'N')); });
  measure("one PNG at 100 dpi", YcScalingMode::ycFitToPageCount, [&](YcGantt& plan) {
    plan.ExportToFile(folder / "plan.png", YcPrintOutputFormat::ycPNG);
  });
  measure("PDF with the table on each page", YcScalingMode::ycZoomFactor, [&](YcGantt& plan) {
    // A print that failed early would look fast, so it ends the program and gives no time.
    if (plan.PrintToPdf(folder / "plan.pdf") != YcPrintResultState::ycPrintingSucceeded) {
      std::abort();
    }
  });
  const auto printStar = [&](int rows) {
    // The star is built when this function is made, outside the printing that it does when called.
    return [&plan = starOf(rows), &folder] { plan.PrintToPdf(folder / "star.pdf"); };
  };
  bench::growth("PDF with all links at two bars", kRows, printStar, 1);
  const auto drawStar = [&](int rows) {
    return [&plan = starOf(rows), &folder] {
      plan.ExportToFile(folder / "star.png", YcPrintOutputFormat::ycPNG);
    };
  };
  bench::growth("PNG with all links at two bars", kRows, drawStar, 1);
}
