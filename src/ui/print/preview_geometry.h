#pragma once

#include <optional>
#include <set>
#include <vector>

#include "platform/ui/controls/common/print_dialog.h"
#include "ui/names.h"

// What the preview works out, without a window.
namespace ui {

// Pages in a window, in pixels. They count from 0, row by row.
struct PageGrid {
  int columns = 0;
  int rows = 0;
  Point corner = {};
  Size page = {};
  int gap = 0;

  Rect rectOf(int index) const;
  // Around pages that are smaller than the gap, half of that counts too.
  std::optional<int> pageAt(Point point) const;
  std::vector<int> pagesTouching(const Rect& area) const;
};

// As large as they fit, and centred. Each has at least a pixel, even if some lie outside then.
PageGrid arrangePages(Size window, int columns, int rows, Size sheet);

// The next multiple of ten that is at least ten away, from 10 to 300.
int steppedZoom(int percent, bool larger);

// Neighbours are joined. The marks count from 0, the ranges from 1.
std::vector<PageRange> rangesOfMarks(const std::set<int>& marks);

Rect rectBetween(Point one, Point other);  // with both
// The band from `start` towards `end` in the proportions of `area`.
Rect proportionalBand(Point start, Point end, const Rect& area, bool staysInside);
// What a band covers of a part of the chart, which is shown in those pixels. Empty for nothing.
Rect bandInChart(const Rect& band, const Rect& pixels, const Rect& part);

}  // namespace ui
