#include <algorithm>
#include <unordered_set>

#include "api/objects/places/band_attributes.h"
#include "engine/core/data/dispatcher.h"
#include "engine/formats/table_format.h"
#include "engine/raster/areas/band_object.h"
#include "engine/raster/bands/time_band.h"
#include "engine/raster/raster.h"
#include "engine/raster/rect.h"
#include "foundation/core/error.h"

namespace api {
namespace {

using Bands = std::vector<Ref<YcBand>>;

Bands bandsSpannedBy(const YcRect& rect, Axis axis) {
  YcChart& chart = chartOfPlace(rect);
  const YcBand* first = rect.getBandsAt(rect.first, chart)[axis];
  const YcBand* last = rect.getBandsAt(rect.second, chart)[axis];
  if (!first || !last) return {};
  if (first->compare(*last) > 0) std::swap(first, last);
  const auto between =
      first->getRaster().getBandsBetween(*first->getRootBand(), *last->getRootBand());
  return {between.begin(), between.end()};
}

// The bands that a position, a rectangle or a group of those selects in one direction. Without a
// direction a position tells which of its two it means.
Bands addressedBands(YcClient& client, Handle handle, std::optional<Axis> direction) {
  Bands bands;
  std::unordered_set<const YcBand*> known;
  const bool mayRepeat = isGroup(client.find(handle));
  const auto add = [&](YcBand* band) {
    if (band && (!mayRepeat || known.insert(band).second)) bands.emplace_back(band);
  };
  for (KlObject& object : YcDispatcher(client.system(), handle)) {
    for (const Axis axis : bothAxes) {
      if (direction && direction != axis) continue;
      if (const auto* const position = kindCast<YcPosition>(&object)) {
        if (direction || position->addresses(axis)) {
          add(position->getRasterPosition(chartOfPlace(*position).getRaster())[axis]);
        }
      } else if (const auto* const rect = dynamic_cast<YcRect*>(&object)) {
        for (const Ref<YcBand>& band : bandsSpannedBy(*rect, axis)) add(band.get());
      }
    }
  }
  return bands;
}

struct BandTable {
  const Attributes* attributes;
  std::optional<Axis> direction;
};

std::optional<BandTable> bandTableFor(const Call& call) {
  for (const BandTable table :
       {BandTable{&kRowAttributes, Axis::row}, BandTable{&kColumnAttributes, Axis::column},
        BandTable{&kAddressedBandAttributes, std::nullopt}}) {
    if (table.attributes->has(call)) return table;
  }
  return std::nullopt;
}

// One failure does not keep the value from the other bands; the last one is the result.
int setOnEachBand(const Bands& bands, const Attributes& attributes, const Call& call) {
  int result = Result::ok;
  std::optional<KlError> error;
  for (const Ref<YcBand>& band : bands) {
    try {
      const int code = band->isInRaster() ? attributes.access(*band, call) : Result::noBand;
      if (code == Result::ok) continue;
      result = code;
      error.reset();
    } catch (const KlError& failure) {
      error = failure;
    }
  }
  if (error) throw *error;
  return result;
}

void fitColumnsToCells(const Bands& columns, const Bands& rows, bool hiddenRowsToo) {
  const auto isChosen = [&](const YcBand& band) {
    return std::ranges::any_of(columns, [&](const Ref<YcBand>& column) { return column == &band; });
  };
  for (const Ref<YcBand>& row : rows) {
    if (row->isHidden() && !hiddenRowsToo) continue;
    for (const Ref<YcGraphObject>& object : row->getObjects()) {
      auto* const cells = dynamic_cast<YcBandObj*>(object.get());
      auto* const format = cells ? dynamic_cast<YcTableFormat*>(cells->getFormat()) : nullptr;
      if (!format || !cells->isInBand(*row) || !cells->getFirstBand()) continue;
      format->widenColumnsToTexts(*cells->getFirstBand(), &cells->getDC(), cells, nullptr,
                                  isChosen);
    }
  }
}

// The rows of a group of positions get there in its order.
int moveRows(YcClient& client, Handle handle, Placement placement, Handle targetHandle) {
  if (!isGroup(client.find(handle))) client.find<YcPosition>(handle, Result::unsuitableObject);
  Bands rows = addressedBands(client, handle, Axis::row);
  if (rows.empty()) return Result::noBand;
  YcChart& chart = *rows.front()->getChart();
  if (!chart.isBarChart()) return Result::unknownChartKind;
  if (targetHandle == 0) return Result::noBand;
  const auto& target = client.find<YcPosition>(targetHandle);
  if (target.getChart() != &chart) return Result::foreignObject;
  for (Ref<YcBand>& row : rows) row = row->getRootBand();
  YcRaster& raster = chart.getRaster();
  raster.moveBands(rows, placement, *needBand(target.getRasterPosition(raster).row).getRootBand());
  return Result::ok;
}

int setBandAttribute(YcClient& client, Handle handle, Call call) {
  if (call.id == BandAttr::moveRowBefore)
    return moveRows(client, handle, Placement::before, call.value);
  if (call.id == BandAttr::moveRowAfter)
    return moveRows(client, handle, Placement::after, call.value);
  const std::optional<BandTable> table = bandTableFor(call);
  if (!table) return Result::unknownAttribute;
  const Bands bands = addressedBands(client, handle, table->direction);
  if (bands.empty()) return Result::noBand;

  const bool isWidth = call.id == BandAttr::columnWidth;
  if (isWidth && (call.value == BandSize::fitAllCells || call.value == BandSize::fitShownCells)) {
    fitColumnsToCells(bands, addressedBands(client, handle, Axis::row),
                      call.value == BandSize::fitAllCells);
    return Result::ok;
  }
  if ((isWidth || call.id == BandAttr::rowHeight) && call.value == BandSize::largestOfAll) {
    call.value = 0;
    for (const Ref<YcBand>& band : bands) call.value = std::max(call.value, band->extent());
  }
  // A rectangle takes all marks away at once, however often they were given.
  if (call.id == BandAttr::markType && MarkType{call.value} == MarkType::none &&
      client.tryFind<YcRect>(handle)) {
    for (const Ref<YcBand>& band : bands) band->clearMarks();
  }
  return setOnEachBand(bands, *table->attributes, call);
}

int getBandAttribute(const YcPosition& position, Call call) {
  const YcRaster& raster = chartOfPlace(position).getRaster();
  Crossing bands = position.getRasterPosition(raster, ClusterBorders::kept);
  for (YcBand** band : {&bands.row, &bands.column}) {
    if (!*band || !(*band)->is(BandType::clusterBorder)) continue;
    *band = raster.getNeighbor(**band, Edge::end, BandType::nodesOrLinks | BandType::fixed);
  }
  const std::optional<BandTable> table = bandTableFor(call);
  if (!table) {
    return needBand(bands.column).is(BandType::time) ? Result::unknownAttribute
                                                     : kColumnWithoutTimes;
  }
  const Axis addressed = position.addresses(Axis::row) ? Axis::row : Axis::column;
  call.context = bands.column;
  return table->attributes->access(needBand(bands[table->direction.value_or(addressed)]), call);
}

// Beyond the borders of the clusters that end, or start, with the band.
YcBand* outsideOfClusters(YcBand* band, Placement placement) {
  if (!band) return nullptr;
  const bool after = placement == Placement::after;
  const BandList& list = band->getRaster().bands(band->getOrientation());
  for (int index = list.indexOf(*band); index >= 0; band = list.at(index)) {
    index += after ? 1 : -1;
    const YcBand* const next = list.at(index);
    if (!next || !next->is(after ? BandType::closing : BandType::opening)) break;
  }
  return band;
}

void insertBandOfKind(YcClient& client, YcChart& chart, BandKind kind, Placement placement,
                      Handle positionHandle) {
  bool leavesClusters = chart.isNetChart();
  if (placement == Placement::rightBefore || placement == Placement::rightAfter) {
    placement = placement == Placement::rightBefore ? Placement::before : Placement::after;
    leavesClusters = false;
  }
  YcRaster& raster = chart.getRaster();
  Crossing beside;
  if (placement == Placement::before || placement == Placement::after) {
    const auto& position = client.find<YcPosition>(positionHandle);
    if (position.getChart() != &chart) refuse(Result::foreignObject);
    beside = position.getRasterPosition(raster);
    leavesClusters &= position.crossBoundaries != 0;
  }

  const Axis axis =
      kind == BandKind::row || kind == BandKind::numericRow ? Axis::row : Axis::column;
  const auto insert = [&](BandType type) {
    return raster.insertBand(axis, type, placement, beside[axis]);
  };
  switch (kind) {
    case BandKind::row:
    case BandKind::column:
      if (leavesClusters) beside[axis] = outsideOfClusters(beside[axis], placement);
      raster.updateBandWidth(chart.createBand(axis, placement, beside[axis]));
      break;
    case BandKind::timeColumn:
      raster.updateBandWidth(insert(BandType::time));
      break;
    case BandKind::numericRow:
      raster.updateBandWidth(insert(BandType::numeric));
      break;
    case BandKind::tableColumn:
      raster.updateBandWidth(insert(BandType::table));
      break;
    default:
      refuse(Result::unsuitableBand);
  }
}

int deleteEmptyBandsOfChart(YcRaster& raster, EmptyBands which) {
  constexpr struct {
    EmptyBands which;
    Axis axis;
    std::optional<Placement> where;
  } modes[] = {
      {EmptyBands::rows, Axis::row, {}},
      {EmptyBands::leadingRows, Axis::row, Placement::atStart},
      {EmptyBands::trailingRows, Axis::row, Placement::atEnd},
      {EmptyBands::columns, Axis::column, {}},
      {EmptyBands::leadingColumns, Axis::column, Placement::atStart},
      {EmptyBands::trailingColumns, Axis::column, Placement::atEnd},
  };
  for (const auto& mode : modes) {
    if (mode.which == which) return raster.deleteEmptyBands(mode.axis, mode.where);
  }
  refuse(Result::unknownMode);
}

// A point at the very start of the diagram means its first band, not the fixed one before it.
YcBand* bandToDelete(const YcPosition& position, const YcRaster& raster, Axis axis) {
  if (position.getKind() != PositionKind::point) return position.getRasterPosition(raster)[axis];
  const auto bands = raster.getBandsAt(axis, along(position.getWorldPosition(), axis));
  const auto inner = std::ranges::find_if(bands, [](YcBand* b) { return !b->is(BandType::fixed); });
  return inner != bands.end() ? *inner : bands.empty() ? nullptr : bands.front();
}

int deleteEmptyBandsAt(KlObject& place, YcRaster& raster, EmptyBands which) {
  if (which != EmptyBands::rows && which != EmptyBands::columns) refuse(Result::unknownMode);
  const Axis axis = which == EmptyBands::rows ? Axis::row : Axis::column;
  if (const auto* const position = dynamic_cast<YcPosition*>(&place)) {
    return raster.deleteBandIfEmpty(&needBand(bandToDelete(*position, raster, axis)));
  }
  const Bands bands = bandsSpannedBy(static_cast<YcRect&>(place), axis);
  if (bands.empty()) refuse(Result::noBand);
  int count = 0;
  for (size_t i = bands.size(); i-- > 0;) {
    if (!bands[i]->is(BandType::nodesOrLinks) || !bands[i]->isEmpty(Depth::withSubBands)) continue;
    raster.deleteBandIfEmpty(bands[i].get());
    ++count;
  }
  return count;
}

int deleteEmptyBandsOf(KlObject& object, EmptyBands which) {
  auto* chart = dynamic_cast<YcChart*>(&object);
  int count = 0;
  if (chart && (chart->isBarChart() || chart->isNetChart() || chart->isTreeChart())) {
    count = deleteEmptyBandsOfChart(chart->getRaster(), which);
  } else if (is<YcPointPosition, YcCellPosition, YcRect>(object)) {
    chart = &chartOfPlace(dynamic_cast<KlRObj&>(object));
    count = deleteEmptyBandsAt(object, chart->getRaster(), which);
  } else {
    refuse(Result::unsuitableObject);
  }
  if (count > 0) chart->invalidateAll();
  return count;
}

}  // namespace
}  // namespace api

using namespace api;

int ycSetBandAttr(YcClientId clientId, YcHandle bands, int32_t attribute, int32_t value,
                  YcText text) {
  return command(__func__, clientId, {bands, attribute, value, text}, [&](YcClient& client) {
    return setBandAttribute(client, bands, Call::toSet(client.system(), attribute, value, text));
  });
}

int ycGetBandAttr(YcClientId clientId, YcHandle position, int32_t attribute, int32_t* value,
                  int32_t size, char16_t* buffer) {
  const Outputs outputs{value, {size, buffer}};
  return query(__func__, clientId, {position, attribute, &outputs}, [&](YcClient& client) {
    return getBandAttribute(client.find<YcPosition>(position),
                            Call::toGet(client.system(), attribute, outputs));
  });
}

int ycInsertBand(YcClientId clientId, YcHandle chart, int32_t kind, int32_t relation,
                 YcHandle position) {
  return command(__func__, clientId, {chart, kind, relation, position}, [&](YcClient& client) {
    insertBandOfKind(client, client.find<YcChart>(chart), BandKind{kind}, Placement{relation},
                     position);
  });
}

int ycDeleteEmptyBands(YcClientId clientId, YcHandle handle, int32_t mode, int32_t* count) {
  return command(__func__, clientId, {handle, mode, count}, [&](YcClient& client) {
    KlObject* const object = client.tryFind(handle);
    if (!object) refuse(Result::unknownHandle);
    if (!count) refuse(Result::noResultPointer);
    *count = deleteEmptyBandsOf(*object, EmptyBands{mode});
  });
}
