// Whatever was printed and exported before, and with which settings: an output is that of a new
// chart.

#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <vector>

#include "support/control/random_changes.h"

namespace support {
namespace {

using namespace gantt;
using enum YcPrintOutputFormat;

// The random steps change the chart and the printer, and print() compares on the way. The links
// form a chain, from 100 to 101 up to 119 to 120. Differences are collected as text instead of
// being asserted at once, because the search for a shorter list of steps has to run failing plans
// many times.
class Plan : public RandomPlan {
 public:
  explicit Plan(const Variant& variant) : RandomPlan(variant) {
    for (int i = 0; i < 40; ++i) chart.InsertNodeRecord(task(i, std::to_string(i + 1), "T"));
    for (int i = 0; i < 20; ++i) chart.InsertLinkRecord({100 + i, 101 + i});
    chart.EndLoading();
    printer.SetTableTimeScaleOnAllPages(true);
  }

  // Taken from the chart of the base class, which is complete before this member is initialised
  // and before the constructor's body uses it.
  YcPrinter printer = chart.Printer();
  std::string differences;

  // The fresh copy has the same content but no earlier outputs, so a difference between the two
  // comes from what this chart did before. The format's number is noted to tell which output it
  // was.
  void print(YcPrintOutputFormat format) {
    YcGantt fresh = freshCopyOf(chart);
    if (outputOf(chart, format) != outputOf(fresh, format))
      differences += " format " + std::to_string(int(format));
  }

 private:
  // Puts all that can be compared into one string: the text of an error, the names and bytes of
  // the files, the page counts and the zoom. An output that fails is no fault in itself, as long
  // as the fresh chart fails with the same words.
  static std::string outputOf(YcGantt& chart, YcPrintOutputFormat format) {
    // A folder for each call, so that the listing below finds the files of this output and no
    // older ones.
    const ScratchFolder folder;
    std::string output;
    try {
      chart.ExportToFile(folder / "page%03d", format, format == ycPNGObservingPageLayout ? 200 : 0);
    } catch (const YcExportGraphicsWriteException& error) {
      output = error.what();  // such as a histogram that is taller than the page
    }
    std::vector<std::filesystem::path> files;
    for (const auto& file : std::filesystem::directory_iterator(folder / ""))
      files.push_back(file.path());
    // A directory is listed in no particular order. Unsorted, equal outputs could give different
    // strings.
    std::ranges::sort(files);
    for (const auto& file : files) output += file.filename().string() + readBytes(file);
    const YcPrinter printer = chart.Printer();
    return output + ' ' + std::to_string(printer.CurrentHorizontalPagesCount()) + " x " +
           std::to_string(printer.CurrentVerticalPagesCount()) + " at " +
           std::to_string(printer.CurrentZoomFactor());
  }
};

// clang-format off
constexpr RandomChange<Plan> kChanges[] = {
    CHANGE("pages", plan.print(ycPNGObservingPageLayout)),
    CHANGE("pages", plan.print(ycPNGObservingPageLayout)),
    CHANGE("pages", plan.print(ycPNGObservingPageLayout)),
    CHANGE("pages", plan.print(ycPNGObservingPageLayout)),
    CHANGE("picture", plan.print(plan.oneOf({ycPNG, ycEMF, ycEPS, ycZMF}))),
    CHANGE("picture", plan.print(plan.oneOf({ycWMF, ycEMFPlus}))),
    CHANGE("window", plan.chart.RenderPng()),
    CHANGE("diagram", plan.printer.SetDiagramEnabled(plan.heads())),
    CHANGE("diagram", plan.printer.SetDiagramEnabled(plan.heads())),
    CHANGE("repeated", plan.printer.SetTableTimeScaleOnAllPages(plan.heads())),
    CHANGE("scaling", plan.printer.SetScalingMode(YcScalingMode(plan.upTo(2)))),
    CHANGE("scaling", plan.printer.SetScalingMode(YcScalingMode(plan.upTo(2)))),
    CHANGE("zoom", plan.printer.SetZoomFactor(30 + plan.upTo(150))),
    CHANGE("pages across", plan.printer.SetMaxHorizontalPagesCount(1 + plan.upTo(3))),
    CHANGE("pages down", plan.printer.SetMaxVerticalPagesCount(1 + plan.upTo(3))),
    CHANGE("fitted scale", plan.printer.SetTimeScaleAdjustment(plan.heads())),
    CHANGE("packed anew", plan.printer.SetReOptimizeNodesInGroupsEnabled(plan.heads())),
    CHANGE("columns", plan.printer.SetTableColumnRanges(plan.oneOf({"", "0", "1", "2-3", "1;4"}))),
    CHANGE("table as seen", plan.printer.SetTableWidthAdoptionFromViewOnScreen(plan.heads())),
    CHANGE("from", plan.printer.SetTimeColumnStartDate(plan.oneOf({kNoDate, march(-9), march(8)}))),
    CHANGE("to", plan.printer.SetTimeColumnEndDate(plan.oneOf({kNoDate, march(20), march(90)}))),
    CHANGE("alignment", plan.printer.SetAlignment(YcPrinterAlignment(21 + plan.upTo(8)))),
    CHANGE("padding", plan.printer.SetPagePaddingEnabled(plan.heads())),
    CHANGE("footer", plan.printer.SetPageNumbers(plan.heads())),
    CHANGE("landscape", plan.printer.SetOrientation(YcOrientation(41 + plan.upTo(1)))),
};
// clang-format on

std::string differencesAfter(const Variant& variant, const RandomSteps<Plan>& steps) {
  // Starts from a new plan each time, so the result depends on the variant and the steps alone and
  // a shortened list can be tried in the same way.
  Plan plan(variant);
  for (const RandomStep<Plan>& step : steps) step.take(plan);
  return plan.differences;
}

const Variant kVariants[] = {
    {"Plain", ""},
    {"Teams",
     "[Grouping]\nGroupingOn=YES\nArrangement=1\n[NodeLevel_1]\nSortGroupsBy=YES:0/A\n"
     "[GroupingLevel_1]\nNodesInOneLine=YES\n"},
    {"Histogram",
     "[LayoutAttributes]\nBarHistogram=YES\nBarHistogramVerScale=YES\n"
     "[HISTOGRAM_1]\nVisible=YES\n"},
};

class EarlierOutputs : public testing::TestWithParam<Variant> {};

// For other steps: --gtest_shuffle --gtest_repeat=100.
TEST_P(EarlierOutputs, ChangeNothing) {
  constexpr int kRuns = 3;
  // Without shuffling the seeds are 0, 1 and 2, the same in each run. With shuffling and a random
  // seed of 5 they are 15, 16 and 17, so repeats with other random seeds don't overlap.
  const int first = GTEST_FLAG_GET(shuffle) ? testing::UnitTest::GetInstance()->random_seed() : 0;
  for (int seed = first * kRuns; seed < (first + 1) * kRuns; ++seed) {
    RandomSteps<Plan> steps = randomSteps(kChanges, seed, {});
    const auto differ = [](const auto& some) { return differencesAfter(GetParam(), some); };
    // What is streamed into the assertion is evaluated only when it fails, so the costly
    // shortening doesn't slow down a good run. The function passed to it tells whether a shorter
    // list still shows a difference.
    ASSERT_EQ(differ(steps), "") << "seed " << seed << ", after" << shorten(steps, [&](auto& some) {
      return !differ(some).empty();
    });
  }
}

// The variant's name becomes part of the test's name, so it has to be unique and made of letters
// and digits.
INSTANTIATE_TEST_SUITE_P(Print, EarlierOutputs, testing::ValuesIn(kVariants),
                         [](const auto& info) { return info.param.name; });

}  // namespace
}  // namespace support
