/*
 * Divides a picture among the components of a chart, in a grid of three columns and six rows with
 * a title above and a legend below. A Grid measures the contents for one given choice of scroll
 * bars, then hands out width and height from a remainder that shrinks with each claim, so earlier
 * claims win when room is short. Since bars take room themselves, layOutPanes builds several grids
 * before it settles on a choice. Views docked at a side come afterwards: roomBeside tells what
 * they leave of a picture, and dockView widens a finished layout by the same amount.
 */
#include "app/views/pane_layout.h"

#include <algorithm>
#include <cmath>

namespace app {
namespace {

using enum RyBarChartComponent;

// The grid. Top title and legend lie above and below it, across all columns.
enum GridColumn { kLeft, kMiddle, kRight, kGridColumns };
// These values index kGrid and rows_; from top to bottom the rows follow one of the two orders
// below.
enum GridRow {
  kTitles,
  kBody,
  kAdditional,
  kBottomTitles,
  kHistogramScale,
  kHistograms,
  kGridRows
};
constexpr RyBarChartComponent kGrid[kGridRows][kGridColumns] = {
    {ListTitle, TimeScale, RightListTitle},
    {List, Diagram, RightList},
    {AdditionalList, AdditionalDiagram, None},
    {BottomListTitle, BottomTimeScale, BottomRightListTitle},
    {HistogramHorScaleTitle, HistogramHorScale, None},
    {HistogramVerScale, Histogram, None},
};
using RowOrder = std::array<GridRow, kGridRows>;
constexpr RowOrder kHistogramsBelow{kTitles,       kBody,           kAdditional,
                                    kBottomTitles, kHistogramScale, kHistograms};
constexpr RowOrder kHistogramsAbove{kHistogramScale, kHistograms, kTitles,
                                    kBody,           kAdditional, kBottomTitles};

// A row or a column of the grid.
struct Lane {
  bool used = false;
  // The largest content among the components in the lane, without sashes and gutter.
  int content = 0;
  int sashBefore = 0;
  int sashAfter = 0;
  int gutter = 0;  // for a scroll bar, at its end
  int start = 0;
  int size = 0;

  int trim() const { return sashBefore + sashAfter + gutter; }
  // An unused lane asks for nothing, even if it was given a sash.
  int need() const { return used ? content + trim() : 0; }
  // A lane in a small picture can be narrower than its own sashes and gutter, hence the limit at
  // 0.
  int innerSize() const { return std::max(size - trim(), 0); }
  // With size 100, a sash of 4 and content 98, only 96 are left, so the lane is cut although its
  // size exceeds its content.
  bool isCut() const { return used && innerSize() < content; }
};

// The components that hold the scroll bars; None for one that is not shown.
struct Bars {
  RyBarChartComponent diagramHorizontal = None;
  RyBarChartComponent diagramVertical = None;
  RyBarChartComponent histogramHorizontal = None;
  RyBarChartComponent histogramVertical = None;
  RyBarChartComponent leftTable = None;
  RyBarChartComponent rightTable = None;

  // Not to be asked about None, which would match any bar that is not shown. Callers filter with
  // isOn first.
  bool hasHorizontal(RyBarChartComponent c) const {
    return c == diagramHorizontal || c == histogramHorizontal || c == leftTable || c == rightTable;
  }
  bool hasVertical(RyBarChartComponent c) const {
    return c == diagramVertical || c == histogramVertical;
  }
};

// Lowers the room by what it grants. Of a room of 30, a wish for 50 gets 30 and leaves 0 for
// whoever comes next; a negative wish gets 0. The room itself must not be negative.
int takeFrom(int& room, int wanted) {
  const int taken = std::clamp(wanted, 0, room);
  room -= taken;
  return taken;
}

int shareOf(int whole, double share) {
  return static_cast<int>(std::lround(whole * std::clamp(share, 0.0, 1.0)));
}

bool isBesideColumns(ComponentSide side) {
  return side == ComponentSide::left || side == ComponentSide::right;
}

// The sizes of all lanes, for one choice of scroll bars.
class Grid {
 public:
  // The order matters: sashes depend on the measured contents, and dividing needs contents, sashes
  // and gutters. The wishes are kept by reference and must outlive the grid.
  Grid(const PaneWishes& wishes, Bars bars) : wishes_(wishes), bars_(bars) {
    measureContents();
    addSashes();
    divideWidth();
    divideHeight();
  }

  // With those that the contents call for in this grid.
  Bars neededBars() const {
    const auto bar = [&](RyBarScrollBarMode mode, const Lane& lane,
                         std::initializer_list<RyBarChartComponent> holders) {
      // A bar that is on appears even if nothing is cut; an automatic one needs a cut lane. Either
      // way it goes to the first holder in the list that can carry it, and is dropped if there is
      // none.
      const bool automatic = mode == RyBarScrollBarMode::automatic;
      if (mode != RyBarScrollBarMode::on && !(automatic && lane.isCut())) return None;
      const auto holder = std::ranges::find_if(holders, [&](auto c) { return canHoldBar(c); });
      return holder == holders.end() ? None : *holder;
    };
    const auto& [diagram, histogram] = std::pair(wishes_.diagramBars, wishes_.histogramBars);
    // The values are given by position, so they must keep the order of the fields in Bars.
    return {bar(diagram.horizontal, columns_[kMiddle],
                {BottomTimeScale, AdditionalDiagram, Diagram, Histogram}),
            bar(diagram.vertical, rows_[kBody], {RightList, Diagram, List}),
            bar(histogram.horizontal, columns_[kMiddle], {Histogram}),
            bar(histogram.vertical, rows_[kHistograms], {Histogram, HistogramVerScale}),
            bar(wishes_.tableBars, columns_[kLeft], {BottomListTitle, AdditionalList, List}),
            bar(wishes_.tableBars, columns_[kRight], {BottomRightListTitle, RightList})};
  }

  PaneLayout layout() const {
    PaneLayout layout{.picture = picture_, .paneArea{0, 0, picture_.width, picture_.height}};
    for (int row = 0; row < kGridRows; ++row) {
      for (int column = 0; column < kGridColumns; ++column) {
        const RyBarChartComponent component = kGrid[row][column];
        if (isOn(component))
          layout.panes[component] = placeOf(component, columns_[column], rows_[row]);
      }
    }
    const Lane across{.used = true, .size = picture_.width};
    if (isOn(TopTitle)) layout.panes[TopTitle] = placeOf(TopTitle, across, topTitle_);
    if (isOn(Legend)) layout.panes[Legend] = placeOf(Legend, across, legend_);
    return layout;
  }

 private:
  bool isOn(RyBarChartComponent component) const {
    return component != None && wishes_.contents[component];
  }

  // A second time scale or table may be on, and yet have nothing to show.
  bool canHoldBar(RyBarChartComponent component) const {
    if (!isOn(component)) return false;
    const PixelSize content = *wishes_.contents[component];
    // The right table may hold a bar only if it has some width; the body components below may do
    // so even without any height.
    if (component == RightList) return content.width > 0;
    const bool isBody = component == List || component == Diagram || component == Histogram ||
                        component == HistogramVerScale;
    return content.height > 0 || isBody;
  }

  void measureContents() {
    const auto include = [](Lane& lane, int content, bool hasBar) {
      lane.used = true;
      lane.content = std::max(lane.content, content);
      // One bar reserves its gutter along the whole lane, so that the components of a lane stay
      // aligned.
      if (hasBar) lane.gutter = kScrollBarThickness;
    };
    for (int row = 0; row < kGridRows; ++row) {
      for (int column = 0; column < kGridColumns; ++column) {
        const RyBarChartComponent component = kGrid[row][column];
        if (!isOn(component)) continue;
        // A vertical bar costs width and so burdens the column; a horizontal one costs height and
        // burdens the row.
        include(columns_[column], wishes_.contents[component]->width, bars_.hasVertical(component));
        include(rows_[row], wishes_.contents[component]->height, bars_.hasHorizontal(component));
      }
    }
    if (isOn(TopTitle)) include(topTitle_, wishes_.contents[TopTitle]->height, false);
    if (isOn(Legend)) include(legend_, wishes_.contents[Legend]->height, false);
  }

  void addSashes() {
    const PaneWishes::Sashes& sashes = wishes_.sashes;
    // The sashes beside the tables are taken from the middle column, and only where a table has
    // any width.
    if (columns_[kLeft].content > 0) columns_[kMiddle].sashBefore = sashes.leftTable;
    if (columns_[kRight].content > 0) columns_[kMiddle].sashAfter = sashes.rightTable;
    rows_[kAdditional].sashBefore = sashes.additionalDiagram;
    Lane& histograms = rows_[kHistograms];
    (wishes_.histogramsAbove ? histograms.sashAfter : histograms.sashBefore) = sashes.histogram;
  }

  void divideWidth() {
    int room = wishes_.picture.width;
    const auto giveTable = [&](Lane& table, double ratio) {
      // Without a middle column a table may take all that is left. A negative ratio allows half of
      // what is left, any other a percentage of the whole picture. In a picture 1000 wide, a left
      // table that needs 600 gets 500 with a negative ratio and 300 with a ratio of 30. It never
      // gets more than it needs.
      const int most = !columns_[kMiddle].used ? room
                       : ratio < 0             ? room / 2
                                               : shareOf(wishes_.picture.width, ratio / 100);
      table.size = takeFrom(room, std::min(table.need(), most));
    };
    giveTable(columns_[kLeft], wishes_.leftTableRatio);
    giveTable(columns_[kRight], wishes_.rightTableRatio);
    // The middle column comes last: it fills the rest, or takes just its need if the width adapts,
    // which then makes the picture narrower.
    columns_[kMiddle].size = takeFrom(room, wishes_.adaptsWidth ? columns_[kMiddle].need() : room);

    int x = 0;
    for (Lane& column : columns_) column.start = std::exchange(x, x + column.size);
    picture_.width = std::max(x, 1);
  }

  int histogramHeight(int room) const {
    const Lane& histograms = rows_[kHistograms];
    if (!histograms.used) return 0;
    if (!rows_[kBody].used) return room;
    // A negative ratio means the histograms' own need, up to a third of the picture. Otherwise
    // they get a share of the room that is left: all of it at a ratio of 0, and less the greater
    // the ratio.
    const int wanted = wishes_.heightRatio < 0
                           ? std::min(histograms.need(), wishes_.picture.height / 3)
                           : shareOf(room, 100 / (100 + wishes_.heightRatio));
    return wishes_.adaptsHeight ? std::min(wanted, histograms.need()) : wanted;
  }

  void divideHeight() {
    int room = wishes_.picture.height;
    // Titles, scales and legend are served before the rows that can shrink, in this order when
    // even they don't fit.
    for (Lane* const fixed :
         {&topTitle_, &rows_[kTitles], &rows_[kBottomTitles], &rows_[kHistogramScale], &legend_}) {
      fixed->size = takeFrom(room, fixed->need());
    }
    // The inner call gets the room by value and is finished before takeFrom lowers it.
    rows_[kHistograms].size = takeFrom(room, histogramHeight(room));
    Lane& additional = rows_[kAdditional];
    // Without a wished height, the additional row takes at most half of what the histograms left,
    // so the body keeps the other half. A wished height is limited by the room alone.
    const int ownHeight = std::min(additional.need(), room / 2);
    additional.size =
        takeFrom(room, additional.used ? wishes_.additionalHeight.value_or(ownHeight) : 0);
    rows_[kBody].size = takeFrom(room, wishes_.adaptsHeight ? rows_[kBody].need() : room);

    int y = topTitle_.size;
    // Sizes are final here; the order only decides the starts. Each row begins where the previous
    // one ended, and empty rows take no space.
    for (const GridRow row : wishes_.histogramsAbove ? kHistogramsAbove : kHistogramsBelow) {
      rows_[row].start = std::exchange(y, y + rows_[row].size);
    }
    legend_.start = y;
    picture_.height = std::max(y + legend_.size, 1);
  }

  PanePlace placeOf(RyBarChartComponent component, const Lane& column, const Lane& row) const {
    PanePlace place{.outer{column.start, row.start, column.size, row.size},
                    .inner{column.start + column.sashBefore, row.start + row.sashBefore,
                           column.innerSize(), row.innerSize()},
                    .sashes{column.sashBefore, row.sashBefore, column.sashAfter, row.sashAfter},
                    .horizontalBar = bars_.hasHorizontal(component),
                    .verticalBar = bars_.hasVertical(component)};
    // Only the component that holds the bar reaches over the gutter. In a column from 100, 300
    // wide with a sash of 4 before it and a gutter of 16, the inner area is 280 wide from 104; the
    // outer one is 300 wide with the bar and 284 without.
    if (!place.verticalBar) place.outer.width -= column.gutter;
    if (!place.horizontalBar) place.outer.height -= row.gutter;
    // A place that isn't shown is replaced by an empty one, so its sashes and bars vanish with it.
    return place.isShown() ? place : PanePlace{};
  }

  const PaneWishes& wishes_;
  Bars bars_;
  Lane columns_[kGridColumns];
  Lane rows_[kGridRows];
  Lane topTitle_;
  Lane legend_;
  PixelSize picture_;
};

}  // namespace

// One scroll bar can take the room that calls for another.
PaneLayout layOutPanes(const PaneWishes& wishes) {
  // The first grid has no bars and finds what is cut anyway. Each later one starts from the bars
  // of the one before and chooses anew: a horizontal bar may cut the body's height, and the
  // vertical bar this calls for may then cut a column. The number of rounds is fixed, so bars that
  // keep changing each other can't make this run forever.
  const Bars first = Grid(wishes, {}).neededBars();
  const Bars second = Grid(wishes, first).neededBars();
  return Grid(wishes, Grid(wishes, second).neededBars()).layout();
}

PixelSize roomBeside(const Docking& docking, PixelSize picture) {
  int& length = isBesideColumns(docking.side) ? picture.width : picture.height;
  // A docked view gets at most half: a length of 500 beside a picture 800 wide leaves 400. A
  // negative length takes nothing.
  length -= std::clamp(docking.length, 0, length / 2);
  return picture;
}

void dockView(PaneLayout& layout, const Docking& docking, PixelSize picture) {
  using enum ComponentSide;
  const PixelSize room = roomBeside(docking, picture);
  // One of the two is 0, since docking shortens only one direction.
  const int width = picture.width - room.width, height = picture.height - room.height;
  // Copies of the size before docking; the picture grows below, but the new area is placed by the
  // old size.
  const auto [across, down] = layout.picture;
  const bool isFirst = docking.side == left || docking.side == top;
  const Point shift = isFirst ? Point{width, height} : Point();
  const auto moveAside = [shift](PixelArea& area) {
    area.x += shift.x;
    area.y += shift.y;
  };
  layout.picture = {across + width, down + height};
  moveAside(layout.paneArea);
  // Views docked earlier move along with the panes. The new one is added only afterwards, as its
  // area is already in final coordinates.
  std::ranges::for_each(layout.docked, moveAside);
  // Docking 200 at the left of a layout of 600 by 400 moves everything right by 200 and puts the
  // view at 0, 0 with 200 by 400. At the right it would start at 600 and nothing would move.
  layout.docked.push_back(isBesideColumns(docking.side)
                              ? PixelArea{docking.side == left ? 0 : across, 0, width, down}
                              : PixelArea{0, docking.side == top ? 0 : down, across, height});
  for (PanePlace& pane : layout.panes) {
    // Panes that aren't shown keep their empty place instead of being shifted.
    if (!pane.isShown()) continue;
    moveAside(pane.outer);
    moveAside(pane.inner);
  }
}

}  // namespace app
