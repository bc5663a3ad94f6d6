#pragma once

#include <vector>

#include "support/gantt.h"
#include "vocabulary/page_layout.h"

// Charts that take several pages, and ways to look at those.
namespace support {

// Fills all rows: "Task n" in the table, and a bar of five days that starts `step` days after the
// one above, again from the left when it would leave the chart. A link leads from each to the next.
std::vector<Object<NodeAttr>> addStaircase(const Gantt& gantt, int days, double step = 3);

// A box on a border of a chart, filled with kTitleColor.
inline constexpr uint32_t kTitleColor = 0xF0E0A0;
Object<BoxAttr> addTitle(const Gantt& gantt, BorderSide side, const std::u16string& text);

// The chart's page layout from now on: upright A4 at 100 %, which leaves this room for the chart.
inline constexpr int32_t kPageWidth = 19000, kPageHeight = 27700;
Object<PageLayoutAttr> newPageLayout(const Object<ChartAttr>& chart);

// A page as a preview shows it.
Picture previewPage(const Object<ChartAttr>& chart, int row, int column, int width = 630,
                    int height = 891);

}  // namespace support
