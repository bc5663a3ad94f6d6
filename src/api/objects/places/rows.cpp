/*
 * Reads and changes the rows of a chart by number, many at a time, with one command or query
 * around each function's work. Numbers from callers are one less than the raster's band numbers,
 * so they are raised on the way in and lowered on the way out. While the client has a trace,
 * changes are also shown as the equivalent calls of the handle interface, with a ShownCell
 * standing for the row. The functions that set attributes share changeRows, which gives their
 * callback a RowChange for each row.
 */
#include "api/typed/rows.h"

#include <deque>
#include <memory>
#include <vector>

#include "api/commands/shown_calls.h"
#include "api/objects/places/band_attributes.h"
#include "api/typed/nodes.h"
#include "engine/core/project/placing.h"
#include "engine/core/project/project_node.h"
#include "engine/graph/chart_node.h"
#include "engine/raster/position.h"
#include "engine/raster/raster.h"
#include "vocabulary/position.h"

namespace api {
namespace {

// Callers count rows from 1; the raster has one more fixed band before them.
YcBand& rowOf(YcChart& chart, int32_t number) {
  // Row 1 is band 2 of the row axis, row 7 is band 8. The same shift is written out wherever a
  // band number is used directly.
  return needBand(chart.getRaster().getBandByNo(Axis::row, number + 1));
}

// What a trace shows in place of a row's number, as the engine's interface takes it: a cell in the
// time column.
class ShownCell {
 public:
  // Only shows calls: a cell position is created, put in the row, moved to the time columns and
  // told to address its row. After that, band attributes shown on this cell are those of the row.
  ShownCell(YcClient& client, Handle chart, int32_t row) : client_(client) {
    showCall(client, "ycCreatePosition", chart, int32_t(PositionKind::cell), cell_);
    showCall(client, "ycSetPosition", 0, cell_, int32_t(Coordinates::bandNumbers), 1, row);
    showCall(client, "ycGetNextRasterPosition", cell_, int32_t(BandSearch::timeColumns),
             int32_t(Placement::atStart), cell_);
    api::showSetting(client, "ycSetPositionAttr", cell_, PositionAttr::addressing,
                     int32_t(BandAddressing::row));
  }
  operator Handle() const { return cell_; }
  void showSetting(int32_t attribute, int32_t value) const {
    api::showSetting(client_, "ycSetBandAttr", cell_, attribute, value);
  }
  // Not done by a destructor, so whoever makes a cell must call this once the last call that uses
  // it has been shown.
  void showEnd() const { showCall(client_, "ycDeletePosition", cell_); }

 private:
  YcClient& client_;
  const ShownObject cell_;
};

// Null without a trace.
using Cell = std::unique_ptr<const ShownCell>;
Cell cellOf(YcClient& client, Handle chart, int32_t row) {
  return client.line ? std::make_unique<ShownCell>(client, chart, row) : nullptr;
}
void showEnd(const Cell& cell) {
  if (cell) cell->showEnd();
}

// Sets attributes of a row.
struct RowChange {
  // Each setting is shown before it is made, so a trace has the call even if making it fails. The
  // members are references and hold only during the callback of changeRows.
  YcClient& client;
  YcBand& row;
  const Cell& cell;

  // The type identity keeps `value` out of deduction: Value comes from the setting alone, and the
  // argument is converted to it.
  template <class Name, class Value>
  void set(const BandSetting<Name, Value>& setting, std::type_identity_t<Value> value) const {
    show(setting.attribute, int32_t(value));
    setting.set(row, value);
  }
  void setHilite(int32_t attribute, BandPart part, Handle hilite) const {
    show(attribute, hilite);
    row.setOwnHilite(part, client.findOrNull<YcHilite>(hilite));
  }
  void setLines(const RowLines& lines) const {
    setHilite(BandAttr::startSeparatorHilite, BandPart::startSeparator, lines.startSeparatorHilite);
    setHilite(BandAttr::endSeparatorHilite, BandPart::endSeparator, lines.endSeparatorHilite);
    set(kSeparators, lines.separators);
  }

 private:
  void show(int32_t attribute, int32_t value) const {
    if (cell) [[unlikely]]
      cell->showSetting(attribute, value);
  }
};

int changeRows(YcClientId clientId, Handle chartHandle, int32_t first, int32_t count,
               const auto& change) {
  return command(kSeveral, clientId, {}, [&](YcClient& client) {
    auto& chart = client.find<YcChart>(chartHandle);
    // A first row of 3 and a count of 2 change rows 3 and 4; a count of 0 or less changes none.
    for (int32_t number = first; number < first + count; ++number) {
      const Cell cell = cellOf(client, chartHandle, number);
      YcBand& row = rowOf(chart, number);
      // Invalidated before and after the change, since a new height or margin can alter the space
      // the row covers, and both the old and the new one need drawing.
      row.invalidate();
      change(RowChange{client, row, cell});
      row.invalidate();
      showEnd(cell);
    }
  });
}

}  // namespace

int insertRows(YcClientId clientId, YcHandle chartHandle, int32_t below, int32_t count,
               int32_t* inserted) {
  *inserted = 0;
  return command(kSeveral, clientId, {}, [&](YcClient& client) {
    auto& chart = client.find<YcChart>(chartHandle);
    // Looked up once, because the band stays the same while its number grows. Each new row goes
    // directly before it, so they stand in the order they were made: with `below` 4 and a count of
    // 2, the new rows are 4 and 5, and the old row 4 becomes 6.
    YcBand* const next = chart.getRaster().getBandByNo(Axis::row, below + 1);
    const Cell cell = cellOf(client, chartHandle, below);
    // The caller's counter is the loop variable and is raised only after a row is complete, so it
    // is right even if the loop is left early.
    for (; *inserted < count; ++*inserted) {
      if (cell) {
        showCall(client, "ycInsertBand", chartHandle, int32_t(BandKind::row),
                 int32_t(Placement::before), *cell);
      }
      chart.getRaster().updateBandWidth(chart.createBand(Axis::row, Placement::before, next));
    }
    showEnd(cell);
  });
}

int getLastBands(YcClientId clientId, YcHandle chartHandle, int32_t* column, int32_t* row) {
  return query(blind(kReading), clientId, {}, [&](YcClient& client) {
    const YcRaster& raster = client.find<YcChart>(chartHandle).getRaster();
    // Looks for the last band of the axis that is of its content type. The column number goes out
    // as the raster has it, while the row loses the fixed band: band 11 is row 10.
    const auto lastOf = [&](Axis axis) {
      return raster.getBandNo(needBand(raster.getLastBand(axis, contentOf(axis))));
    };
    *column = lastOf(Axis::column);
    *row = lastOf(Axis::row) - 1;
  });
}

int getCornersOf(YcClientId clientId, YcHandle chartHandle, const CellRange& cells,
                 Corners* corners) {
  return query(blind(kReading), clientId, {}, [&](YcClient& client) {
    YcRaster& raster = client.find<YcChart>(chartHandle).getRaster();
    const Ref<YcPosition> cell = makePosition(PositionKind::cell, &client.system());
    // One position is reused for both corners. The anchor must be set before the world position is
    // read: the start of the first cell and the end of the last one together enclose the whole
    // range.
    const auto cornerAt = [&](int32_t column, int32_t row, CellAnchor corner) {
      cell->setPositionViaBandNo(raster, {row + 1, column});
      cell->anchor = corner;
      return cell->getWorldPosition();
    };
    const PointWd first = cornerAt(cells.firstColumn, cells.firstRow, CellAnchor::start);
    const PointWd last = cornerAt(cells.lastColumn, cells.lastRow, CellAnchor::end);
    *corners = {first.x, first.y, last.x, last.y};
  });
}

int getNodesInRows(YcClientId clientId, YcHandle chartHandle, int32_t first, int32_t last,
                   std::vector<YcHandle>* nodes) {
  return query(blind(kReading), clientId, {}, [&](YcClient& client) {
    auto& chart = client.find<YcChart>(chartHandle);
    // Both ends count, and a `last` before `first` gives nothing. Handles are appended to what the
    // vector already holds.
    for (int32_t row = first; row <= last; ++row) {
      for (const YcProjectNode* const node : collectNodesInRow(rowOf(chart, row)))
        nodes->push_back(handleOf(node));
    }
  });
}

int getBarsInRow(YcClientId clientId, YcHandle chartHandle, int32_t row, int32_t from, int32_t to,
                 std::vector<PlacedBar>* bars) {
  return query(blind(kReading), clientId, {}, [&](YcClient& client) {
    auto& chart = client.find<YcChart>(chartHandle);
    for (const YcProjectNode* const node : collectNodesInRow(rowOf(chart, row), {from, to})) {
      const YcStructNode* const shown = node->findChartNode(chart);
      const RectWd box = shown ? shown->getBoundingBox() : RectWd{};
      // The nodes collected for the range are tested again by their boxes in this chart. Touching
      // is enough: for 100 to 200, a box from 50 to 100 is reported and one from 201 to 250 is
      // not. Nodes the chart doesn't show are left out.
      if (shown && box.x1 <= to && box.x2 >= from)
        bars->push_back({handleOf(node), box.x1, box.y1, box.x2, box.y2});
    }
  });
}

int setRowShape(YcClientId clientId, YcHandle chart, int32_t first, int32_t count,
                const RowShape& shape) {
  return changeRows(clientId, chart, first, count, [&](const RowChange& row) {
    // Stands before the first setting, so a bad shape is refused without any attribute being
    // changed.
    if (shape.height < 0 || shape.margins < 0) refuse(Result::outOfRange);
    row.set(kDeleteEmptiedRow, shape.deleteEmptied);
    row.set(kRowHeight, shape.height);
    row.set(kRowMargins, shape.margins);
    row.set(kSeparatorsInTimeArea, shape.separatorsInTimeArea);
    row.set(kMarkType, shape.markType);
  });
}

int setRowLines(YcClientId clientId, YcHandle chart, int32_t first, int32_t count,
                const RowLines& lines) {
  return changeRows(clientId, chart, first, count,
                    [&](const RowChange& row) { row.setLines(lines); });
}

int setRowLook(YcClientId clientId, YcHandle chart, int32_t number, const RowLook& look) {
  return changeRows(clientId, chart, number, 1, [&](const RowChange& row) {
    row.setHilite(BandAttr::overlaidHilite, BandPart::overlay, look.overlaidHilite);
    row.setLines(look.lines);
    row.set(kPageBreak, look.pageBreak);
  });
}

int setRowOverlay(YcClientId clientId, YcHandle chart, int32_t first, int32_t count,
                  YcHandle hilite) {
  return changeRows(clientId, chart, first, count, [&](const RowChange& row) {
    row.setHilite(BandAttr::overlaidHilite, BandPart::overlay, hilite);
  });
}

int moveRows(YcClientId clientId, YcHandle chartHandle, std::span<const int32_t> rows,
             int32_t above) {
  return command(kSeveral, clientId, {}, [&](YcClient& client) {
    auto& chart = client.find<YcChart>(chartHandle);
    // All numbers are turned into bands before anything moves, since a move renumbers the rows.
    std::vector<Ref<YcBand>> bands;
    bands.reserve(rows.size());
    for (const int32_t row : rows) bands.emplace_back(&rowOf(chart, row));

    // A deque, because emplace_back leaves the elements it already has where they are. Without a
    // trace it stays empty and the loops over it do nothing.
    std::deque<ShownCell> cells;  // they stay in their rows
    if (client.line) {
      cells.emplace_back(client, chartHandle, above);
      for (const int32_t row : rows) cells.emplace_back(client, chartHandle, row);
    }
    // The first cell is the row above, and each later one is shown as moved after its predecessor.
    // Rows {5, 3} above which stands 1 give "5 after 1", then "3 after 5", the same order as the
    // single move below.
    for (std::size_t i = 1; i < cells.size(); ++i) {
      cells[i].showSetting(BandAttr::moveRowAfter, cells[i - 1]);
    }
    chart.getRaster().moveBands(bands, Placement::after, rowOf(chart, above));
    for (const ShownCell& cell : cells) cell.showEnd();
  });
}

int getRowOf(YcClientId clientId, YcHandle chartHandle, YcHandle nodeHandle, int32_t* row) {
  *row = 0;
  return query(kReading, clientId, {}, [&](YcClient& client) {
    const auto& chart = client.find<YcChart>(chartHandle);
    const auto& node = client.find<YcProjectNode>(nodeHandle);
    // Must come before the chart node is used, which is dereferenced without a test. The row stays
    // at the 0 set at the start.
    if (!node.isShownIn(chart)) return;
    Local<YcCellPosition> position(chart.getSystem());
    node.findChartNode(chart)->getPosition(position);
    *row = position.getBandNoPosition(chart.getRaster()).row - 1;
  });
}

int placeInRow(YcClientId clientId, YcHandle chartHandle, YcHandle nodeHandle, int32_t row) {
  return command(kSeveral, clientId, {}, [&](YcClient& client) {
    auto& chart = client.find<YcChart>(chartHandle);
    const Cell cell = cellOf(client, chartHandle, row);
    if (cell) {
      showSetting(client, "ycSetNodeAttr", chartHandle, nodeHandle, 0, ChartNodeAttr::placeAt,
                  *cell);
    }
    // Unlike findChartNode, this can make the chart node, so a node that wasn't in the chart yet
    // can be placed too.
    YcStructNode* const node = client.find<YcProjectNode>(nodeHandle).getChartNode(chart);
    if (!node) refuse(Result::unknownChartKind);
    placeChartNodeInCell(*node, &rowOf(chart, row),
                         chart.getRaster().getFirstBand(Axis::column, BandType::time),
                         Reroute::yes);
    showEnd(cell);
  });
}

}  // namespace api
