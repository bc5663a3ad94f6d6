#include "engine/core/bars/row_units.h"

#include <algorithm>

#include "engine/core/bars/bar_chart.h"
#include "engine/core/bars/bar_node.h"
#include "engine/core/data/data_container.h"
#include "engine/core/project/project_system.h"
#include "engine/layers/compound.h"

namespace engine {

Touching getTouchingRule(const YcBarChart& chart) {
  const bool strict = YcProjectSystem::of(chart.getSystem()).overlapCompareMode ==
                      YcProjectSystem::touchingBarsOverlap;
  return strict ? Touching::always : Touching::ifDatesOverlap;
}

namespace {

// Not the order in which the bars came to the row: that depends on what was done to the chart. What
// has no record goes last, and clusters after all single bars.
constexpr int64_t kWithoutRecord = int64_t{1} << 61;
constexpr int64_t kClusters = int64_t{1} << 62;

int64_t numberOfRecord(const YcBarNode& node) {
  const YcDataContainer* const record = node.getDC();
  return record ? static_cast<int64_t>(record->getNumber()) : kWithoutRecord;
}

}  // namespace

// The arrow that comes to the next bar has room beside a text.
BarExtent getOverlapExtent(const YcBarChart& chart, const YcCompoundObj& bar) {
  const OverlapMeasure measure = chart.getSubRowMeasure();
  RectWd box = bar.getExtent(measure.mode, measure.withSymbols);
  if (measure.mode == ExtentMode::withLabels && box.x2 > bar.getLayerBox().x2)
    box.x2 = limited(int64_t{box.x2} + chart.getPortSymbolSize());
  return {box, bar.getDates()};
}

void RowUnits::add(YcCompoundObj& bar, const BarExtent& extent) {
  const YcBarNode& node = *bar.getBarNode();
  if (node.subRowCode == SubRowCode::automatic) {
    units_.push_back({{extent, node.rowKey, numberOfRecord(node)}, {&bar}});
    return;
  }
  // A cluster is always measured with its labels.
  const RectWd box = bar.getExtent(ExtentMode::withLabels, chart_.getSubRowMeasure().withSymbols);
  const int32_t key = chart_.barSettings.clusterBySubRowCode ? node.subRowCode : node.rowKey;
  const auto [place, isNew] = clusters_.try_emplace(node.subRowCode, units_.size());
  const int64_t sequence = kClusters + numberOfRecord(node);
  if (isNew) units_.push_back({{{box, extent.dates}, key, sequence}, {}});

  YcCompoundObjCluster& cluster = units_[place->second];
  BarExtent& all = cluster.item.extent;
  all.box = unite(all.box, box);
  all.dates = {std::min(all.dates.start, extent.dates.start),
               std::max(all.dates.end, extent.dates.end)};
  cluster.item.key = std::max(cluster.item.key, key);
  cluster.item.sequence = std::min(cluster.item.sequence, sequence);
  cluster.members.push_back(&bar);
}

// Its followers stay where they are: only the x of its bars, and their y among each other, count.
RevealRow::RevealRow(YcBand& row)
    : row_(row), occupancy_(row.getOccupancy()), hiddenFlag_(row.getHiddenFlag()) {
  if (occupancy_ != Occupancy::hidden && !hiddenFlag_) return;
  row_.setOccupancy(Occupancy::occupied);
  row_.setHiddenFlag(false);
  row_.adjustWidth();
}

RevealRow::~RevealRow() {
  if (occupancy_ != Occupancy::hidden && !hiddenFlag_) return;
  row_.setOccupancy(occupancy_);
  row_.setHiddenFlag(hiddenFlag_);
  row_.adjustWidth();
}

}  // namespace engine
