/*
 * Makes single memory allocations fail while a chart loads, changes, draws, prints, saves and
 * opens, and checks that the caller learns of it or still gets the right picture. A first run
 * without failures counts the allocations of a piece of work. That count gives the range of places
 * where later runs, each with a new chart, let memory fail. The last test does the same for the
 * end of a chart.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <optional>

#include "support/control/plans.h"
#include "support/failing_memory.h"

namespace support {
namespace {

using namespace gantt;

const ScratchFolder folder;

std::string loadChangeAndDraw(YcGantt& chart) {
  addStaircase(chart, 6);
  chart.InsertLinkRecord({"1", "2"});
  chart.InsertLinkRecord({"2", "4"});
  chart.EndLoading();
  chart.UpdateNodeRecord({"2", "Later", march(9), march(12)});
  chart.InsertNodeRecord({"7", "Added", march(20), march(40)});
  chart.InsertLinkRecord({"6", "7"});
  return chart.RenderPng();
}

std::string printAndDraw(YcGantt& chart) {
  addStaircase(chart, 2);
  const YcBorderArea border = chart.BorderArea();
  border.BorderBox(YcBorderBoxPosition::ycBBXPTopCentered).SetText(0, "Title");
  border.BorderBox(YcBorderBoxPosition::ycBBXPBottomBottomCentered)
      .SetType(YcBorderBoxType::ycBBXTLegend);
  chart.PrintToPdf(folder / "plan.pdf");
  return chart.RenderPng();
}

std::string saveOpenAndDraw(YcGantt& chart) {
  addStaircase(chart, 2);
  chart.Save(folder / "plan.csv");
  chart.ExportConfiguration(folder / "look.ini");
  chart.Open(folder / "plan.csv");
  chart.GroupNodes(true);
  return chart.RenderPng();
}

class FailedAllocation : public testing::TestWithParam<std::string (*)(YcGantt&)> {};

// OUT_OF_MEMORY_STEP=1 tries each allocation, which takes some minutes.
TEST_P(FailedAllocation, FailsTheCallAndNotTheProcess) {
  const auto work = GetParam();
  std::optional<YcGantt> chart(std::in_place);
  const std::string right = work(*chart);
  // The first run has done whatever is set up once per process, so the count below fits the
  // repeated runs.
  chart.emplace();
  const long all = FailingMemory::countIn([&] { work(*chart); });
  const char* const chosenStep = std::getenv("OUT_OF_MEMORY_STEP");
  // With 5000 allocations the step is 50, which makes 100 tries. The lower bound of 1 matters for
  // a setting that is no number, which atol reads as 0.
  const long step = chosenStep ? std::max(std::atol(chosenStep), 1L) : all / 100;

  int tried = 0, thrown = 0;
  for (long failing = 0; failing < all; failing += step, ++tried) {
    bool told = false;
    chart.emplace();
    chart->YcErrorOccurred([&](auto&) { told = true; });
    std::optional<std::string> picture;
    try {
      // It lives only inside the try block, so memory works again before the handler and the check
      // run.
      const FailingMemory memory(failing);
      picture = work(*chart);
    } catch (const std::exception&) {
      ++thrown;
    }
    // Three endings pass: an exception, which leaves the picture empty, a call of the error
    // handler, or the same picture as without failures.
    EXPECT_TRUE(!picture || told || picture == right) << "allocation " << failing;
  }
  EXPECT_GT(thrown, tried / 2);
  // Earlier failures must leave nothing behind in the process that spoils a later chart.
  chart.emplace();
  EXPECT_TRUE(work(*chart) == right);
}

INSTANTIATE_TEST_SUITE_P(Of, FailedAllocation,
                         testing::Values(loadChangeAndDraw, printAndDraw, saveOpenAndDraw));

TEST(OutOfMemory, LetsAChartEnd) {
  std::optional<YcGantt> chart;
  const auto make = [&] {
    chart.emplace();
    loadChangeAndDraw(*chart);
    chart->GroupNodes(true);
  };
  make();
  const long all = FailingMemory::countIn([&] { chart.reset(); });
  const auto end = [&](long failing, long count) {
    make();
    const FailingMemory memory(failing, count);
    chart.reset();
  };
  // First a whole run of allocations fails from the beginning on, then each one by itself. An
  // exception that left the destructor would end the process, so getting through is the check.
  end(0, 100 * all);
  for (long failing = 0; failing < all; ++failing) end(failing, 1);
}

}  // namespace
}  // namespace support
