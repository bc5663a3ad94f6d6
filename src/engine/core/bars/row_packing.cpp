/*
 * Spreads the bars of a row over sub-rows, or brings them together again. optimizeRowBand has
 * planRow decide where each bar goes while all still lie in place, lets changesRow compare that
 * with the present state, and then carries it out. Both public functions go through rebuildRow,
 * which takes all bars out, calls back to have them placed, and afterwards measures the row and
 * routes the links. Plans and lists of bars must therefore be made before it is called.
 */
#include "engine/core/bars/row_packing.h"

#include <algorithm>
#include <functional>
#include <map>
#include <optional>
#include <ranges>

#include "engine/core/bars/bar_chart.h"
#include "engine/core/bars/bar_node.h"
#include "engine/core/bars/row_units.h"
#include "engine/core/bars/sub_rows.h"
#include "engine/core/chart/chart_system.h"
#include "engine/core/chart/suspension.h"
#include "engine/core/project/placing.h"
#include "engine/layers/compound.h"
#include "engine/layers/overlap.h"
#include "engine/layout/link_layouter.h"
#include "engine/layout/routing.h"
#include "engine/raster/bands/graph_band.h"
#include "engine/raster/raster.h"
#include "foundation/core/guards.h"

namespace engine {
namespace {

using Bars = std::vector<YcCompoundObj*>;

// Which bars are to lie where.
struct RowPlan {
  // From top to bottom.
  std::vector<Bars> subRows;
  Bars unplaced;             // in the row itself
  bool hasClusters = false;  // with them every packing counts as a change
};

// An extent without width is a milestone and needs a start date that is not after its end. One at
// 50-50 without a start is refused, as is any extent that ends left of its start.
bool isUsable(const BarExtent& extent) {
  const auto& [box, dates] = extent;
  if (box.x1 <= 0 && box.x2 <= 0) return false;
  return box.x1 < box.x2 || (box.x1 == box.x2 && dates.start != 0 && dates.start <= dates.end);
}

void append(Bars& bars, const Bars& more) { bars.insert(bars.end(), more.begin(), more.end()); }

std::vector<Bars> packUnits(const YcBarChart& chart, std::vector<YcCompoundObjCluster> units) {
  // Units and items must keep the same order from here on, since places[i] is used for units[i].
  std::ranges::stable_sort(units, isPackedBefore, &YcCompoundObjCluster::item);
  std::vector<PackItem> items;
  items.reserve(units.size());
  for (const YcCompoundObjCluster& unit : units) items.push_back(unit.item);
  const std::vector<int> places =
      packSubRows(items, getTouchingRule(chart), chart.barSettings.groupBySortKey);

  // Sub-rows count from 0, so the highest place plus one is their number. With no units there is
  // no maximum to take.
  std::vector<Bars> subRows(places.empty() ? 0 : std::ranges::max(places) + 1);
  for (int i = 0; i < std::ssize(units); ++i) {
    append(subRows[places[i]], units[i].members);
    for (YcCompoundObj* bar : units[i].members) {
      bar->setRowLayer(places[i] + 1);
      YcBarNode& node = *bar->getBarNode();
      // The position in this packing is kept for bars that are placed automatically; bars of
      // clusters keep the sequence they had.
      if (node.subRowCode == SubRowCode::automatic) node.sequence = i;
    }
  }
  return subRows;
}

// The bars whose codes name a sub-row join those that were packed.
void addFixedBars(std::vector<Bars>& subRows, std::map<int32_t, Bars>& fixed) {
  // These references stay valid although the lookups below may insert into the map, as a std::map
  // does not move its elements.
  const Bars &first = fixed[SubRowCode::firstRow], &last = fixed[SubRowCode::lastRow];
  // Bars for the first and the last sub-row need two of them: one packed sub-row grows to two,
  // while three stay three.
  subRows.resize(std::max<std::size_t>(subRows.size(), !first.empty() + !last.empty()));
  if (!first.empty()) append(subRows.front(), first);
  if (!last.empty()) append(subRows.back(), last);
  // The separate sub-rows are added last; earlier, front() and back() above would have meant them.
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
    // A bar without a usable extent goes to the first sub-row, where it takes no part in the
    // packing and blocks no room.
    const int32_t code = isUsable(extent) ? getSubRowCodeOf(*bar) : SubRowCode::firstRow;
    if (code >= SubRowCode::ownRowBelow && code < SubRowCode::automatic) {
      fixed[code].push_back(bar);
    } else {
      units.add(*bar, extent);
      // Any code other than the automatic one marks a cluster here, because the fixed codes have
      // been sorted out above.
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
  // Empty sub-rows have no counterpart in the plan and would shift the indices compared below.
  std::erase_if(present, [](const YcBand* band) { return band->isEmpty(Depth::withSubBands); });
  for (std::size_t i = 0; i < plan.subRows.size(); ++i) {
    const auto liesThere = [&](const YcCompoundObj* bar) { return bar->getRow() == present[i]; };
    // The size is tested first because liesThere reads present[i].
    if (i >= present.size() || !std::ranges::all_of(plan.subRows[i], liesThere)) return true;
  }
  return false;
}

// Nothing is measured meanwhile, and there is memory to put all of them back.
void takeOutAndPlace(YcBarChart& chart, const Bars& bars, const std::function<void()>& place) {
  YcRaster& raster = chart.getRaster();
  const MemoryReserve::Use memory(chart.getChartSystem().reserve);
  const OverrideSuspension unmeasured(chart, Updates::layout);
  // Sub-rows stay when their last bar leaves; which of them go is left to `place`, through
  // removeEmptySubRows.
  const KeepEmptiedBands keep(raster);
  for (YcCompoundObj* bar : std::views::reverse(bars))
    raster.removeGraphObject(*bar, bar->getRow());
  place();
}

// Takes all bars out of a row for `place` to put them back, then measures the row once and routes
// their links anew.
void rebuildRow(YcBarChart& chart, YcBand& row, const std::function<void()>& place) {
  // Declared first so that it runs last, once drawing is no longer suspended and routing no longer
  // held.
  const OnExit repaint([&chart] { chart.invalidateAll(); });
  const OverrideSuspension quiet(chart, Updates::drawing);
  const HoldRouting hold(chart);
  const Bars bars = barsOfRow(row);
  // Links are detached while the bars still have their places.
  for (const YcCompoundObj* bar : bars) detachNodeLinks(*bar->getBarNode());
  takeOutAndPlace(chart, bars, place);
  // The layout suspension of takeOutAndPlace has ended by now, so this asks about one set by a
  // caller. The sub-rows come first, then the row that contains them.
  if (!chart.isLayoutSuspended()) {
    for (YcGraphObjBand* subRow : subRowsOf(row)) subRow->calcMaxWidth();
    chart.getRaster().remeasureBand(&row);
  }
  for (const YcCompoundObj* bar : bars) rerouteNodeLinks(*bar->getBarNode());
}

void removeEmptySubRows(YcBand& row) {
  // The list is a copy, so deleting bands does not disturb the loop.
  const std::vector<YcGraphObjBand*> subRows = subRowsOf(row);
  for (YcBand* subRow : std::views::reverse(subRows)) row.getRaster().deleteBandIfEmpty(subRow);
}

void putInto(YcBand& band, const Bars& bars) {
  for (YcCompoundObj* bar : bars) band.getRaster().insertGraphObject(*bar, &band);
}

}  // namespace

bool optimizeRowBand(YcBarChart& chart, YcBand& row, bool trackChanges) {
  auto* const band = dynamic_cast<YcGraphObjBand*>(&row);
  // Only a top-level content row can be packed; a sub-row is refused.
  if (!band || !row.isRow() || row.getParentBand() || !row.is(BandType::content)) return false;
  const RowPlan plan = planRow(chart, row);
  // Without trackChanges the result is false even though the row is rebuilt.
  const bool changed = trackChanges && changesRow(chart, row, plan);

  rebuildRow(chart, row, [&] {
    // All bars are out at this point, so the old sub-rows are empty and make way for those of the
    // plan.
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
    // A bar in the row itself goes back there whatever its code; the code matters only for bars in
    // sub-rows.
    const int32_t code = getSubRowCodeOf(*bar);
    (bar->getRow() == &row             ? unplaced
     : code == SubRowCode::ownRowAbove ? above
     : code == SubRowCode::ownRowBelow ? below
                                       : middle)
        .push_back(bar);
  }

  YcGraphObjBand& common = *subRows.front();
  std::optional<HoldBand> keep;
  // The hold carries the first sub-row through removeEmptySubRows. It is released without bars for
  // it only if a separate sub-row will exist, so the row keeps at least one.
  if (!middle.empty() || (above.empty() && below.empty())) keep.emplace(&common);
  rebuildRow(chart, row, [&] {
    removeEmptySubRows(row);
    if (keep) {
      common.setSymmetric(chart.getSubRowMarginMode());
      common.optimizationState = PackingState::unpacked;
      common.setMargins(0);
      putInto(common, middle);
    }
    if (!above.empty()) {
      // Inserted around the common sub-row, so the order is above, common, below, as after
      // packing.
      YcGraphObjBand& own = insertSubRow(row, false, Placement::atStart);
      keepApart(own, SubRowCode::ownRowAbove);
      putInto(own, above);
    }
    if (!below.empty()) {
      YcGraphObjBand& own = insertSubRow(row, false, Placement::atEnd);
      keepApart(own, SubRowCode::ownRowBelow);
      putInto(own, below);
    }
    putInto(row, unplaced);
  });
}

}  // namespace engine
