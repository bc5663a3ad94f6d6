#pragma once

#include <functional>

#include "app/engine_names.h"

namespace app {

class RyBarChart;

// Runs `work` while the chart looks as it does on paper, with or without its diagram, and answers
// what that does. Afterwards chart and views are as they were.
int showOnPaper(RyBarChart& chart, bool withDiagram, const std::function<int()>& work);

// Builds titles and legend anew for a chart of this width, and has the diagram go on as far as
// everything on paper needs. Where each page repeats the table, the width is that of a page, and so
// many of them lie beside each other. It ends the output that has told that.
void layOutPages(RyBarChart& chart, const GfPageLayout& layout, int width, int pages);

}  // namespace app
