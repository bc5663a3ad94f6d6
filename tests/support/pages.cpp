/*
 * Fills a chart with a chain of bars, gives it a title box and a page layout, and draws single
 * pages of it through a preview that has no window.
 */
#include "support/pages.h"

#include <cmath>

namespace support {

std::vector<Object<NodeAttr>> addStaircase(const Gantt& gantt, int days, double step) {
  constexpr int length = 5;
  std::vector<Object<NodeAttr>> bars;
  // Layout stays off while the rows are filled, and is turned on once at the end.
  gantt.chart.set(ChartAttr::layoutOn, false);
  for (int task = 0; task < gantt.rows; ++task) {
    const int row = Gantt::scaleRow + 1 + task;
    // With 40 days and a step of 3 the starts wrap after 33 days: the eleventh bar starts at 31,
    // and the twelfth at 1 again. At least a day stays free at either end, and `days` has to be
    // above 7.
    const double start = 1 + std::fmod(task * step, days - length - 2);
    const std::string name = "Task " + std::to_string(task + 1);
    gantt.addTableRow(row, {name.begin(), name.end()});
    bars.push_back(gantt.addBar(row, start, start + length));
    if (task > 0) gantt.addLink(bars[task - 1], bars[task]);
  }
  gantt.chart.set(ChartAttr::layoutOn, true);
  return bars;
}

Object<BoxAttr> addTitle(const Gantt& gantt, BorderSide side, const std::u16string& text) {
  const auto format = gantt.chart.create<FormatAttr>(FormatKind::box);
  format.set(FormatAttr::layoutDefinition, u"[[$00]]");
  format.field(u"00").set(FieldAttr::dataField, Gantt::nameEntry).set(FieldAttr::width, 3000);
  const auto box = gantt.chart.create<BoxAttr>(BoxMode::free)
                       .set(BoxAttr::format, format)
                       .set(BoxAttr::dataContainer, gantt.record(0, 0, text))
                       .set(BoxAttr::addHilite, gantt.look(kTitleColor));
  // The attribute counts the sides from 0, beginning with the top.
  gantt.chart.set(ChartAttr::addBorderBox[int(side) - int(BorderSide::top)], box);
  return box;
}

Object<PageLayoutAttr> newPageLayout(const Object<ChartAttr>& chart) {
  const auto layout = chart.create<PageLayoutAttr>()
                          .set(PageLayoutAttr::margin[0], 1000)
                          .set(PageLayoutAttr::scaling, Scaling::zoom);
  chart.set(ChartAttr::pageLayout, layout);
  return layout;
}

Picture previewPage(const Object<ChartAttr>& chart, int row, int column, int width, int height) {
  const auto preview = chart.create<ViewAttr>(ViewKind::preview);
  check(ycSetViewPtrAttr(chart.client, preview, ViewAttr::window, kNoWindow));
  check(ycResizeView(chart.client, preview, 0, 0, width, height));
  preview.set(ViewAttr::pageRow, row).set(ViewAttr::pageColumn, column);
  Picture page(chart.client, preview, width, height);
  // The picture holds its own pixels, so the preview can go.
  check(preview.remove());
  return page;
}

}  // namespace support
