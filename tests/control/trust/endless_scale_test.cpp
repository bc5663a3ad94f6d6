/*
 * Exports a chart whose time scale is drawn in seconds over 67 years, once with a ribbon and once
 * with a line grid, and expects no file of either vector format to reach 20 MB.
 */
#include <gantt/gantt.h>
#include <gtest/gtest.h>

#include <filesystem>
#include <functional>

#include "scratch_folder.h"

namespace gantt {
namespace {

using namespace std::chrono;

// Two billion seconds on five kilometres of paper, as a visitor can ask for.
TEST(EndlessScale, IsAShortFile) {
  const struct {
    const char* what;
    std::function<void(const YcSection&)> setUp;
  } cases[] = {
      {"ticks", [](auto& section) { section.Ribbon(1).SetType(YcRibbonType::ycSecondRibbon); }},
      {"lines",
       [](auto& section) {
         section.DateLineGrid(0).SetUnit(YcGridUnit::ycGridUnitSecond);
         section.DateLineGrid(0).SetVisible(true);
         section.DateLineGrid(0).SetSnapTarget(true);
       }},
  };
  for (const auto& [what, setUp] : cases) {
    YcGantt chart;
    const YcSection section = chart.TimeScaleCollection().Active().Section(0);
    section.SetUnitWidth(20000);
    setUp(section);
    chart.SetVisibleProjectStart(local_days{1971y / 1 / 2});
    // Since 2 January 1971 that makes 24470 days, or 2,114,208,000 seconds, just below what a
    // signed 32-bit number holds.
    chart.SetVisibleProjectEnd(local_days{2037y / 12 / 31});
    const ScratchFolder folder;
    for (const auto format : {YcPrintOutputFormat::ycEMF, YcPrintOutputFormat::ycEPS}) {
      chart.ExportToFile(folder / "plan", format);
      // Measures whatever the export has left in the folder, so the check depends on neither the
      // names nor the number of files.
      for (const auto& file : std::filesystem::directory_iterator(folder.path())) {
        EXPECT_LT(file.file_size(), 20'000'000) << what << ' ' << file.path();
      }
    }
  }
}

}  // namespace
}  // namespace gantt
