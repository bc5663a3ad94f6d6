#include "api/typed/rows.h"

#include <deque>
#include <memory>
#include <vector>

#include "api/commands/shown_calls.h"
#include "api/objects/places/places.h"
#include "api/typed/nodes.h"
#include "engine/core/project/placing.h"
#include "engine/core/project/project_node.h"
#include "engine/graph/chart_node.h"
#include "engine/raster/raster.h"
#include "vocabulary/position.h"

namespace api {
namespace {

// Callers count rows from 1; the raster has one more fixed band before them.
YcBand& rowOf(YcChart& chart, int32_t number) {
  return needBand(chart.getRaster().getBandByNo(Axis::row, number + 1));
}

// What a trace shows in place of a row's number, as the C interface takes it: a cell in the time
// column.
class ShownCell {
 public:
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
void show(const Cell& cell, int32_t attribute, int32_t value) {
  if (cell) [[unlikely]]
    cell->showSetting(attribute, value);
}
void showEnd(const Cell& cell) {
  if (cell) cell->showEnd();
}

int changeRows(YcClientId clientId, Handle chartHandle, int32_t first, int32_t count,
               const auto& change) {
  return command(kSeveral, clientId, {}, [&](YcClient& client) {
    auto& chart = client.find<YcChart>(chartHandle);
    for (int32_t row = first; row < first + count; ++row) {
      const Cell cell = cellOf(client, chartHandle, row);
      change(client, rowOf(chart, row), cell);
      showEnd(cell);
    }
  });
}

void setOverlay(YcClient& client, YcBand& row, const Cell& cell, Handle hilite) {
  show(cell, BandAttr::overlaidHilite, hilite);
  row.setOwnHilite(BandPart::overlay, client.findOrNull<YcHilite>(hilite));
}

void setLines(YcClient& client, YcBand& row, const Cell& cell, const RowLines& lines) {
  using enum BandPart;
  show(cell, BandAttr::startSeparatorHilite, lines.startSeparatorHilite);
  row.setOwnHilite(startSeparator, client.findOrNull<YcHilite>(lines.startSeparatorHilite));
  show(cell, BandAttr::endSeparatorHilite, lines.endSeparatorHilite);
  row.setOwnHilite(endSeparator, client.findOrNull<YcHilite>(lines.endSeparatorHilite));
  show(cell, BandAttr::separators, int32_t(lines.separators));
  row.look.separators = lines.separators;
}

}  // namespace

int insertRows(YcClientId clientId, YcHandle chartHandle, int32_t below, int32_t count,
               int32_t* inserted) {
  *inserted = 0;
  return command(kSeveral, clientId, {}, [&](YcClient& client) {
    auto& chart = client.find<YcChart>(chartHandle);
    YcBand* const next = chart.getRaster().getBandByNo(Axis::row, below + 1);
    const Cell cell = cellOf(client, chartHandle, below);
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

int getNodesInRows(YcClientId clientId, YcHandle chartHandle, int32_t first, int32_t last,
                   std::vector<YcHandle>* nodes) {
  return query(blind(kReading), clientId, {}, [&](YcClient& client) {
    auto& chart = client.find<YcChart>(chartHandle);
    for (int32_t row = first; row <= last; ++row) {
      for (const YcProjectNode* const node : collectNodesInRow(rowOf(chart, row)))
        nodes->push_back(handleOf(node));
    }
  });
}

int setRowShape(YcClientId clientId, YcHandle chart, int32_t first, int32_t count,
                const RowShape& shape) {
  return changeRows(clientId, chart, first, count, [&](YcClient&, YcBand& row, const Cell& cell) {
    if (shape.height < 0 || shape.margins < 0) refuse(Result::outOfRange);
    show(cell, BandAttr::deleteEmptiedRow, shape.deleteEmptied);
    shape.deleteEmptied ? row.removeUser() : row.keepWhenEmptied();
    show(cell, BandAttr::rowHeight, shape.height);
    row.getRaster().setBandSize(row, shape.height);
    show(cell, BandAttr::rowMargins, shape.margins);
    row.getRaster().setBandMargin(row, std::nullopt, shape.margins);
    row.changeLook([&] {
      show(cell, BandAttr::separatorsInTimeArea, shape.separatorsInTimeArea);
      row.look.separatorsInTimeArea = shape.separatorsInTimeArea;
      show(cell, BandAttr::markType, int32_t(shape.markType));
      row.setMarkType(shape.markType);
    });
  });
}

int setRowLines(YcClientId clientId, YcHandle chart, int32_t first, int32_t count,
                const RowLines& lines) {
  return changeRows(clientId, chart, first, count,
                    [&](YcClient& client, YcBand& row, const Cell& cell) {
                      row.changeLook([&] { setLines(client, row, cell, lines); });
                    });
}

int setRowLook(YcClientId clientId, YcHandle chart, int32_t number, const RowLook& look) {
  return changeRows(clientId, chart, number, 1,
                    [&](YcClient& client, YcBand& row, const Cell& cell) {
                      row.changeLook([&] {
                        setOverlay(client, row, cell, look.overlaidHilite);
                        setLines(client, row, cell, look.lines);
                        show(cell, BandAttr::pageBreak, int32_t(look.pageBreak));
                        row.look.pageBreak = look.pageBreak;
                      });
                    });
}

int setRowOverlay(YcClientId clientId, YcHandle chart, int32_t first, int32_t count,
                  YcHandle hilite) {
  return changeRows(clientId, chart, first, count,
                    [&](YcClient& client, YcBand& row, const Cell& cell) {
                      row.changeLook([&] { setOverlay(client, row, cell, hilite); });
                    });
}

int moveRows(YcClientId clientId, YcHandle chartHandle, std::span<const int32_t> rows,
             int32_t above) {
  return command(kSeveral, clientId, {}, [&](YcClient& client) {
    auto& chart = client.find<YcChart>(chartHandle);
    std::vector<Ref<YcBand>> bands;
    bands.reserve(rows.size());
    for (const int32_t row : rows) bands.emplace_back(&rowOf(chart, row));

    std::deque<ShownCell> cells;  // they stay in their rows
    if (client.line) {
      cells.emplace_back(client, chartHandle, above);
      for (const int32_t row : rows) cells.emplace_back(client, chartHandle, row);
    }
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
    YcStructNode* const node = client.find<YcProjectNode>(nodeHandle).getChartNode(chart);
    if (!node) refuse(Result::unknownChartKind);
    placeChartNodeInCell(*node, &rowOf(chart, row),
                         chart.getRaster().getFirstBand(Axis::column, BandType::time),
                         Reroute::yes);
    showEnd(cell);
  });
}

}  // namespace api
