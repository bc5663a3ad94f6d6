#include "api/typed/rows.h"

#include <deque>
#include <ranges>
#include <vector>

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

// What the C interface takes in place of a row's number: its cell in the time column.
class RowCell {
 public:
  RowCell(YcClientId client, YcHandle chart, int32_t row) : client_(client) {
    ycCreatePosition(client, chart, int32_t(PositionKind::cell), &handle_);
    ycSetPosition(client, 0, handle_, int32_t(Coordinates::bandNumbers), 1, row);
    ycGetNextRasterPosition(client, handle_, int32_t(BandSearch::timeColumns),
                            int32_t(Placement::atStart), handle_);
    ycSetPositionAttr(client, handle_, PositionAttr::addressing, int32_t(BandAddressing::row));
  }
  ~RowCell() { ycDeletePosition(client_, handle_); }
  RowCell(const RowCell&) = delete;
  RowCell& operator=(const RowCell&) = delete;

  operator YcHandle() const { return handle_; }

 private:
  YcClientId client_;
  YcHandle handle_ = 0;
};

struct Setting {
  int32_t attribute;
  int32_t value;
};

int setInTurn(YcClientId client, Handle chart, int32_t first, int32_t count,
              std::initializer_list<Setting> settings) {
  return inTurn(std::views::iota(first, first + count), [&](int32_t row) {
    const RowCell cell(client, chart, row);
    return inTurn(settings, [&](const Setting& setting) {
      return ycSetBandAttr(client, cell, setting.attribute, setting.value);
    });
  });
}

int changeRows(YcClientId clientId, Handle chartHandle, int32_t first, int32_t count,
               const auto& change) {
  return command("ycSetBandAttr", clientId, {}, [&](YcClient& client) {
    auto& chart = client.find<YcChart>(chartHandle);
    for (int32_t row = first; row < first + count; ++row) change(client, rowOf(chart, row));
  });
}

void setLines(YcClient& client, YcBand& row, const RowLines& lines) {
  using enum BandPart;
  row.setOwnHilite(startSeparator, client.findOrNull<YcHilite>(lines.startSeparatorHilite));
  row.setOwnHilite(endSeparator, client.findOrNull<YcHilite>(lines.endSeparatorHilite));
  row.look.separators = lines.separators;
}

}  // namespace

int insertRows(YcClientId clientId, YcHandle chartHandle, int32_t below, int32_t count,
               int32_t* inserted) {
  *inserted = 0;
  if (isTraced()) {
    const RowCell next(clientId, chartHandle, below);
    return inTurn(std::views::iota(0, count), [&](int) {
      const int result = ycInsertBand(clientId, chartHandle, int32_t(BandKind::row),
                                      int32_t(Placement::before), next);
      if (result == Result::ok) ++*inserted;
      return result;
    });
  }
  return command("ycInsertBand", clientId, {}, [&](YcClient& client) {
    auto& chart = client.find<YcChart>(chartHandle);
    YcBand* const next = chart.getRaster().getBandByNo(Axis::row, below + 1);
    for (; *inserted < count; ++*inserted)
      chart.getRaster().updateBandWidth(chart.createBand(Axis::row, Placement::before, next));
  });
}

int setRowShape(YcClientId clientId, YcHandle chart, int32_t first, int32_t count,
                const RowShape& shape) {
  if (isTraced()) {
    return setInTurn(clientId, chart, first, count,
                     {{BandAttr::deleteEmptiedRow, shape.deleteEmptied},
                      {BandAttr::rowHeight, shape.height},
                      {BandAttr::rowMargins, shape.margins},
                      {BandAttr::separatorsInTimeArea, shape.separatorsInTimeArea},
                      {BandAttr::markType, int32_t(shape.markType)}});
  }
  return changeRows(clientId, chart, first, count, [&](YcClient&, YcBand& row) {
    if (shape.height < 0 || shape.margins < 0) refuse(Result::outOfRange);
    shape.deleteEmptied ? row.removeUser() : row.keepWhenEmptied();
    row.getRaster().setBandSize(row, shape.height);
    row.getRaster().setBandMargin(row, std::nullopt, shape.margins);
    row.changeLook([&] {
      row.look.separatorsInTimeArea = shape.separatorsInTimeArea;
      row.setMarkType(shape.markType);
    });
  });
}

int setRowLines(YcClientId clientId, YcHandle chart, int32_t first, int32_t count,
                const RowLines& lines) {
  if (isTraced()) {
    return setInTurn(clientId, chart, first, count,
                     {{BandAttr::startSeparatorHilite, lines.startSeparatorHilite},
                      {BandAttr::endSeparatorHilite, lines.endSeparatorHilite},
                      {BandAttr::separators, int32_t(lines.separators)}});
  }
  return changeRows(clientId, chart, first, count, [&](YcClient& client, YcBand& row) {
    row.changeLook([&] { setLines(client, row, lines); });
  });
}

int setRowLook(YcClientId clientId, YcHandle chart, int32_t number, const RowLook& look) {
  if (isTraced()) {
    setRowOverlay(clientId, chart, number, 1, look.overlaidHilite);
    setRowLines(clientId, chart, number, 1, look.lines);
    return setInTurn(clientId, chart, number, 1, {{BandAttr::pageBreak, int32_t(look.pageBreak)}});
  }
  return changeRows(clientId, chart, number, 1, [&](YcClient& client, YcBand& row) {
    row.changeLook([&] {
      row.setOwnHilite(BandPart::overlay, client.findOrNull<YcHilite>(look.overlaidHilite));
      setLines(client, row, look.lines);
      row.look.pageBreak = look.pageBreak;
    });
  });
}

int setRowOverlay(YcClientId clientId, YcHandle chart, int32_t first, int32_t count,
                  YcHandle hilite) {
  if (isTraced()) {
    return setInTurn(clientId, chart, first, count, {{BandAttr::overlaidHilite, hilite}});
  }
  return changeRows(clientId, chart, first, count, [&](YcClient& client, YcBand& row) {
    row.changeLook(
        [&] { row.setOwnHilite(BandPart::overlay, client.findOrNull<YcHilite>(hilite)); });
  });
}

int moveRows(YcClientId clientId, YcHandle chartHandle, std::span<const int32_t> rows,
             int32_t above) {
  if (isTraced()) {
    std::deque<RowCell> cells;  // they stay in their rows
    cells.emplace_back(clientId, chartHandle, above);
    for (const int32_t row : rows) cells.emplace_back(clientId, chartHandle, row);
    int result = Result::ok;
    for (std::size_t i = 1; i < cells.size() && result == Result::ok; ++i) {
      result = ycSetBandAttr(clientId, cells[i], BandAttr::moveRowAfter, cells[i - 1]);
    }
    return result;
  }
  return command("ycSetBandAttr", clientId, {}, [&](YcClient& client) {
    auto& chart = client.find<YcChart>(chartHandle);
    std::vector<Ref<YcBand>> bands;
    bands.reserve(rows.size());
    for (const int32_t row : rows) bands.emplace_back(&rowOf(chart, row));
    chart.getRaster().moveBands(bands, Placement::after, rowOf(chart, above));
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
  if (isTraced()) {
    const RowCell cell(clientId, chartHandle, row);
    return ycSetNodeAttr(clientId, chartHandle, nodeHandle, ChartNodeAttr::placeAt, cell);
  }
  return command("ycSetNodeAttr", clientId, {}, [&](YcClient& client) {
    auto& chart = client.find<YcChart>(chartHandle);
    YcStructNode* const node = client.find<YcProjectNode>(nodeHandle).getChartNode(chart);
    if (!node) refuse(Result::unknownChartKind);
    placeChartNodeInCell(*node, &rowOf(chart, row),
                         chart.getRaster().getFirstBand(Axis::column, BandType::time),
                         Reroute::yes);
  });
}

}  // namespace api
