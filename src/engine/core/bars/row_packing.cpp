#include "engine/core/bars/row_packing.h"

#include <algorithm>
#include <map>
#include <optional>

#include "engine/core/bars/bar_chart.h"
#include "engine/core/bars/bar_node.h"
#include "engine/core/bars/row_units.h"
#include "engine/core/bars/sub_rows.h"
#include "engine/core/chart/suspension.h"
#include "engine/core/project/placing.h"
#include "engine/layers/compound.h"
#include "engine/layers/overlap.h"
#include "engine/layout/link_layouter.h"
#include "engine/layout/routing.h"
#include "engine/raster/bands/graph_band.h"
#include "engine/raster/raster.h"

namespace engine {
namespace {

using Bars = std::vector<YcCompoundObj*>;

// Which bars are to lie where.
struct RowPlan {
  std::vector<Bars> subRows;
  Bars unplaced;  // in the row itself
  // Its place counts as a change in every packing.
  bool hasClusters = false;
};

bool isUsable(const BarExtent& extent) {
  const auto& [box, dates] = extent;
  if (box.x1 <= 0 && box.x2 <= 0) return false;
  return box.x1 < box.x2 || (box.x1 == box.x2 && dates.start != 0 && dates.start <= dates.end);
}

void append(Bars& bars, const Bars& more) { bars.insert(bars.end(), more.begin(), more.end()); }

std::vector<Bars> packUnits(const YcBarChart& chart, std::vector<YcCompoundObjCluster> units) {
  std::ranges::sort(units, [](const YcCompoundObjCluster& a, const YcCompoundObjCluster& b) {
    if (isPackedBefore(a.item, b.item)) return true;
    return !isPackedBefore(b.item, a.item) && a.members[0]->hash() < b.members[0]->hash();
  });
  std::vector<PackItem> items;
  items.reserve(units.size());
  for (const YcCompoundObjCluster& unit : units) items.push_back(unit.item);
  const std::vector<int> places =
      packSubRows(items, getTouchingRule(chart), chart.barSettings.groupBySortKey);

  std::vector<Bars> subRows(places.empty() ? 0 : std::ranges::max(places) + 1);
  for (int i = 0; i < std::ssize(units); ++i) {
    append(subRows[places[i]], units[i].members);
    for (YcCompoundObj* bar : units[i].members) {
      bar->setRowLayer(places[i] + 1);
      YcBarNode& node = *bar->getBarNode();
      if (node.subRowCode == SubRowCode::automatic) node.sequence = i;
    }
  }
  return subRows;
}

// The bars whose codes name a sub-row join those that were packed.
void addFixedBars(std::vector<Bars>& subRows, std::map<int32_t, Bars>& fixed) {
  const Bars &first = fixed[SubRowCode::firstRow], &last = fixed[SubRowCode::lastRow];
  subRows.resize(std::max<std::size_t>(subRows.size(), !first.empty() + !last.empty()));
  if (!first.empty()) append(subRows.front(), first);
  if (!last.empty()) append(subRows.back(), last);
  if (const Bars& above = fixed[SubRowCode::ownRowAbove]; !above.empty()) {
    subRows.insert(subRows.begin(), above);
  }
  if (const Bars& below = fixed[SubRowCode::ownRowBelow]; !below.empty()) subRows.push_back(below);
}

RowPlan planRow(const YcBarChart& chart, YcBand& row) {
  const RevealRow reveal(row);
  RowPlan plan;
  RowUnits units(chart);
  std::map<int32_t, Bars> fixed;
  for (YcCompoundObj* bar : barsOfRow(row)) {
    const BarExtent extent = getOverlapExtent(chart, *bar);
    const int32_t code = isUsable(extent) ? getSubRowCodeOf(*bar) : SubRowCode::firstRow;
    if (code >= SubRowCode::ownRowBelow && code < SubRowCode::automatic) {
      fixed[code].push_back(bar);
    } else {
      units.add(*bar, extent);
      plan.hasClusters |= code != SubRowCode::automatic;
    }
  }
  plan.subRows = packUnits(chart, units.take());
  addFixedBars(plan.subRows, fixed);
  plan.unplaced = fixed[SubRowCode::unplaced];
  return plan;
}

bool changesRow(const YcBarChart& chart, YcBand& row, const RowPlan& plan) {
  const auto* const overlapBar = static_cast<YcOverlapBar*>(chart.getOverlapBar(row));
  const bool overlapBarHasPlace = overlapBar && overlapBar->getLayerDef() &&
                                  overlapBar->getLayerDef()->getVerticalOffset() != 0;
  if (plan.hasClusters || (overlapBarHasPlace && !plan.subRows.empty())) return true;

  std::vector<YcGraphObjBand*> present = subRowsOf(row);
  std::erase_if(present, [](const YcBand* band) { return band->isEmpty(Depth::withSubBands); });
  for (std::size_t i = 0; i < plan.subRows.size(); ++i) {
    const auto liesThere = [&](const YcCompoundObj* bar) { return bar->getRow() == present[i]; };
    if (i >= present.size() || !std::ranges::all_of(plan.subRows[i], liesThere)) return true;
  }
  return false;
}

// Takes all bars out of the sub-rows of a row, and at its end measures the row and routes their
// links anew. Meanwhile nothing is laid out, routed or repainted.
class RowRebuild {
 public:
  RowRebuild(YcBarChart& chart, YcBand& row) : chart_(chart), row_(row), bars_(barsOfRow(row)) {}

  void run(const auto& placeBars) {
    YcRaster& raster = chart_.getRaster();
    const HoldRouting hold(chart_);
    const bool layoutRuns = !chart_.isLayoutSuspended();
    {
      const OverrideSuspension quiet(chart_, Updates::drawing);
      const KeepEmptiedBands keep(raster);
      for (const YcCompoundObj* bar : bars_) detachNodeLinks(*bar->getBarNode());
      rebuild(placeBars);
      if (layoutRuns) measureRow();
      for (const YcCompoundObj* bar : bars_) rerouteNodeLinks(*bar->getBarNode());
    }
    chart_.invalidateAll();
  }

 private:
  void rebuild(const auto& placeBars) {
    const OverrideSuspension unmeasured(chart_, Updates::layout);
    for (auto bar = bars_.rbegin(); bar != bars_.rend(); ++bar) {
      chart_.getRaster().removeGraphObject(**bar, (*bar)->getRow());
    }
    placeBars();
  }

  void measureRow() {
    for (YcGraphObjBand* subRow : subRowsOf(row_)) subRow->calcMaxWidth();
    chart_.getRaster().remeasureBand(&row_);
  }

  YcBarChart& chart_;
  YcBand& row_;
  const Bars bars_;
};

void removeEmptySubRows(YcBand& row) {
  const std::vector<YcGraphObjBand*> subRows = subRowsOf(row);
  for (auto subRow = subRows.rbegin(); subRow != subRows.rend(); ++subRow) {
    row.getRaster().deleteBandIfEmpty(*subRow);
  }
}

void putInto(YcBand& band, const Bars& bars) {
  for (YcCompoundObj* bar : bars) band.getRaster().insertGraphObject(*bar, &band);
}

}  // namespace

bool optimizeRowBand(YcBarChart& chart, YcBand& row, bool trackChanges) {
  auto* const band = dynamic_cast<YcGraphObjBand*>(&row);
  if (!band || !row.isRow() || !row.is(BandType::content)) return false;
  const RowPlan plan = planRow(chart, row);
  const bool changed = trackChanges && changesRow(chart, row, plan);

  RowRebuild(chart, row).run([&] {
    removeEmptySubRows(row);
    band->setSymmetric(false);
    for (const Bars& bars : plan.subRows) {
      putInto(createSubRowBand(chart, row, Placement::atEnd), bars);
    }
    putInto(row, plan.unplaced);
  });
  return changed;
}

void unoptimizeRowBand(YcBarChart& chart, YcBand& row) {
  const std::vector<YcGraphObjBand*> subRows = subRowsOf(row);
  if (subRows.empty()) return;
  Bars above, middle, below, unplaced;
  for (YcCompoundObj* bar : barsOfRow(row)) {
    const int32_t code = getSubRowCodeOf(*bar);
    (bar->getRow() == &row             ? unplaced
     : code == SubRowCode::ownRowAbove ? above
     : code == SubRowCode::ownRowBelow ? below
                                       : middle)
        .push_back(bar);
  }

  YcGraphObjBand& common = *subRows.front();
  std::optional<HoldBand> keep;
  if (!middle.empty() || (above.empty() && below.empty())) keep.emplace(&common);
  RowRebuild(chart, row).run([&] {
    removeEmptySubRows(row);
    if (keep) {
      common.setSymmetric(chart.getSubRowMarginMode());
      common.optimizationState = PackingState::unpacked;
      common.setMargins(0);
      putInto(common, middle);
    }
    if (!above.empty()) {
      YcGraphObjBand& own = insertSubRow(row, false, Placement::atStart);
      own.setMargin(Edge::end, row.getMargin(Edge::end));
      putInto(own, above);
    }
    if (!below.empty()) {
      YcGraphObjBand& own = insertSubRow(row, false, Placement::atEnd);
      own.setMargin(Edge::start, row.getMargin(Edge::start));
      putInto(own, below);
    }
    putInto(row, unplaced);
  });
}

}  // namespace engine
