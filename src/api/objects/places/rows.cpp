#include "api/objects/places/rows.h"

#include <algorithm>
#include <vector>

#include "api/objects/places/places.h"
#include "engine/core/project/placing.h"
#include "engine/core/project/project_node.h"
#include "engine/graph/chart_node.h"
#include "engine/raster/raster.h"

namespace api {
namespace {

// Callers count rows from 1; the raster has one more fixed band before them.
YcBand& rowOf(YcChart& chart, int32_t number) {
  return needBand(chart.getRaster().getBandByNo(Axis::row, number + 1));
}

// The band is repainted before and after: its lines may get thinner or thicker.
void changeLook(YcBand& row, auto change) {
  row.getChart()->invalidateBand(row);
  change();
  row.getChart()->invalidateBand(row);
}

void shape(YcBand& row, const RowShape& shape) {
  shape.deleteEmptied ? row.removeUser() : row.keepWhenEmptied();
  row.setWidth(shape.height);
  row.getRaster().remeasureBand(&row);
  row.getRaster().setBandMargin(row, std::nullopt, shape.margins);
  changeLook(row, [&] {
    row.look.separatorsInTimeArea = shape.separatorsInTimeArea;
    row.setMarkType(shape.markType);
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
  return command(__func__, clientId, {chartHandle, below, count}, [&](YcClient& client) {
    auto& chart = client.find<YcChart>(chartHandle);
    YcBand& next = rowOf(chart, below);
    for (*inserted = 0; *inserted < count; ++*inserted) {
      chart.getRaster().updateBandWidth(chart.createBand(Axis::row, Placement::before, &next));
    }
  });
}

int deleteEmptyRows(YcClientId clientId, YcHandle chartHandle, int32_t first, int32_t count,
                    int32_t* deleted) {
  return command(__func__, clientId, {chartHandle, first, count}, [&](YcClient& client) {
    auto& chart = client.find<YcChart>(chartHandle);
    *deleted = 0;
    for (int32_t row = first + count; row-- > first;) {
      YcBand& band = rowOf(chart, row);
      if (!band.is(BandType::nodesOrLinks) || !band.isEmpty(Depth::withSubBands)) continue;
      chart.getRaster().deleteBandIfEmpty(&band);
      ++*deleted;
    }
    if (*deleted > 0) chart.invalidateAll();
  });
}

int moveRows(YcClientId clientId, YcHandle chartHandle, std::span<const int32_t> rows,
             int32_t above) {
  return command(__func__, clientId, {chartHandle, above}, [&](YcClient& client) {
    auto& chart = client.find<YcChart>(chartHandle);
    std::vector<Ref<YcBand>> bands;
    bands.reserve(rows.size());
    for (const int32_t row : rows) bands.emplace_back(&rowOf(chart, row));
    chart.getRaster().moveBands(bands, Placement::after, rowOf(chart, above));
  });
}

int getRowOf(YcClientId clientId, YcHandle chartHandle, YcHandle nodeHandle, int32_t* row) {
  return query(__func__, clientId, {chartHandle, nodeHandle, row}, [&](YcClient& client) {
    const auto& chart = client.find<YcChart>(chartHandle);
    const auto& node = client.find<YcProjectNode>(nodeHandle);
    *row = 0;
    if (!node.isShownIn(chart)) return;
    Local<YcCellPosition> position(chart.getSystem());
    node.findChartNode(chart)->getPosition(position);
    *row = position.getBandNoPosition(chart.getRaster()).row - 1;
  });
}

int placeInRow(YcClientId clientId, YcHandle chartHandle, YcHandle nodeHandle, int32_t row) {
  return command(__func__, clientId, {chartHandle, nodeHandle, row}, [&](YcClient& client) {
    auto& chart = client.find<YcChart>(chartHandle);
    YcStructNode* const node = client.find<YcProjectNode>(nodeHandle).getChartNode(chart);
    if (!node) refuse(Result::unknownChartKind);
    placeChartNodeInCell(*node, &rowOf(chart, row),
                         chart.getRaster().getFirstBand(Axis::column, BandType::time),
                         Reroute::yes);
  });
}

int setRowShape(YcClientId clientId, YcHandle chartHandle, int32_t first, int32_t count,
                const RowShape& wanted) {
  return command(__func__, clientId, {chartHandle, first, count}, [&](YcClient& client) {
    auto& chart = client.find<YcChart>(chartHandle);
    for (int32_t row = first; row < first + count; ++row) shape(rowOf(chart, row), wanted);
  });
}

int setRowLines(YcClientId clientId, YcHandle chartHandle, int32_t first, int32_t count,
                const RowLines& lines) {
  return command(__func__, clientId, {chartHandle, first, count}, [&](YcClient& client) {
    auto& chart = client.find<YcChart>(chartHandle);
    for (int32_t row = first; row < first + count; ++row) {
      YcBand& band = rowOf(chart, row);
      changeLook(band, [&] { setLines(client, band, lines); });
    }
  });
}

int setRowLook(YcClientId clientId, YcHandle chartHandle, int32_t row, const RowLook& wanted) {
  return command(__func__, clientId, {chartHandle, row}, [&](YcClient& client) {
    YcBand& band = rowOf(client.find<YcChart>(chartHandle), row);
    changeLook(band, [&] {
      band.setOwnHilite(BandPart::overlay, client.findOrNull<YcHilite>(wanted.overlaidHilite));
      setLines(client, band, wanted.lines);
      band.look.pageBreak = wanted.pageBreak;
    });
  });
}

int setRowOverlay(YcClientId clientId, YcHandle chartHandle, int32_t first, int32_t count,
                  YcHandle handle) {
  return command(__func__, clientId, {chartHandle, first, count, handle}, [&](YcClient& client) {
    auto& chart = client.find<YcChart>(chartHandle);
    auto* const hilite = client.findOrNull<YcHilite>(handle);
    for (int32_t row = first; row < first + count; ++row) {
      YcBand& band = rowOf(chart, row);
      changeLook(band, [&] { band.setOwnHilite(BandPart::overlay, hilite); });
    }
  });
}

}  // namespace api
