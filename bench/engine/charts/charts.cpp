// Painting and printing charts with a bar, a table row and a link in each row.

#include <filesystem>
#include <map>
#include <memory>
#include <optional>

#include "bench/growth.h"
#include "canvas/output_type.h"
#include "support/pages.h"

namespace {

using namespace support;

constexpr int kDays = 180;

// Lets the map below build a chart in place from its number of rows and fill it before anyone sees
// it as const.
struct Staircase {
  explicit Staircase(int rows) : gantt(rows, kDays) { addStaircase(gantt, kDays); }
  const Gantt gantt;
};

const Gantt& chartOf(int rows) {
  static std::map<int, Staircase> charts;
  // The first rows is the key and the second goes to the constructor, which runs only for a new
  // key. Repaints and exports of the same size thus share a chart, with whatever attributes the
  // case before has set.
  return charts.try_emplace(rows, rows).first->second.gantt;
}

auto builds(int rows) {
  // The optional sits behind a pointer because a lambda can't change its own copies. The chart
  // stays in it after the work, so taking it down isn't part of the first run; a further run would
  // first destroy the old chart.
  return [gantt = std::make_shared<std::optional<Gantt>>(), rows] {
    const Gantt& made = gantt->emplace(rows, kDays);
    made.chart.set(ChartAttr::layoutOn, false);
    for (int row = 2; row < rows + 2; ++row) made.addBar(row, row % 100, row % 100 + 1);
    made.chart.set(ChartAttr::layoutOn, true);
  };
}

auto repaints(int rows) {
  const Gantt& gantt = chartOf(rows);
  // Set at each preparation, as the chart is shared. The picture painted after it keeps the work
  // of a first painting out of the time.
  gantt.view.set(ViewAttr::topPercent, 50);
  gantt.paint();
  return [&gantt] {
    for (int picture = 0; picture < 10; ++picture) gantt.paint();
  };
}

auto removesLinks(int count) {
  const auto gantt = std::make_shared<Gantt>(count + 1, kDays);
  std::vector<Object<LinkAttr>> links;
  Handle before = gantt->addBar(2, 0, 1);
  for (int row = 3; row <= count + 2; ++row) {
    const Handle bar = gantt->addBar(row, row % 100, row % 100 + 1);
    // Hands out the previous bar and remembers this one in its place. With a count of 3 there are
    // bars in rows 2 to 5 and links 2-3, 3-4 and 4-5.
    links.push_back(gantt->addLink(std::exchange(before, bar), bar));
  }
  gantt->paint();
  return [gantt, links] {
    for (const Object<LinkAttr>& link : links) check(link.remove());
  };
}

auto exports(int rows, Scaling scaling, const std::filesystem::path& file) {
  // The layout is made outside the timed part, which prints with it and then detaches it from the
  // chart.
  const Gantt& gantt = chartOf(rows);
  const auto layout = newPageLayout(gantt.chart)
                          .set(PageLayoutAttr::scaling, scaling)
                          .set(PageLayoutAttr::repeat, PageRepeat::edges)
                          .set(PageLayoutAttr::outputType, canvas::pngPagesOutput)
                          .set(PageLayoutAttr::bitmapWidth, 200)
                          .set(PageLayoutAttr::outputFile, file.u16string());
  return [&gantt, layout] {
    check(ycPrintChart(gantt.client, gantt.chart, layout, nullptr));
    gantt.chart.set(ChartAttr::pageLayout, 0);  // ends the output
  };
}

}  // namespace

int main() {
  for (const int rows : {500, 5000, 35000})
    bench::growth("build rows with a bar each", rows, builds, 3);
  const std::filesystem::path folder = std::filesystem::temp_directory_path() / "bench-charts";
  // The exports below write into this folder, so it must exist before they start.
  std::filesystem::create_directories(folder);

  for (const int rows : {500, 35000})
    bench::growth("10 pictures of 1920 x 1080, rows", rows, repaints, 5, 10);
  bench::growth("removing links", 5000, removesLinks, 3);
  bench::growth(
      "rows fitted to one page", 2500,
      [&](int rows) { return exports(rows, Scaling::fitToPages, folder / "one.png"); }, 3);
  bench::growth(
      "rows on pages of 40", 2500,
      [&](int rows) { return exports(rows, Scaling::zoomWithHorizontalFit, folder / "page.png"); },
      3);
  std::filesystem::remove_all(folder);
}
