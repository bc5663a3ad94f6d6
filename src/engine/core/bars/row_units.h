#pragma once

#include <map>
#include <vector>

#include "engine/core/bars/first_fit.h"
#include "engine/raster/bands/band.h"

// What packing and the search for overlaps have in common.
namespace engine {

class YcBarChart;
class YcCompoundObj;

Touching getTouchingRule(const YcBarChart& chart);

// As the chart measures bars for its sub-rows.
BarExtent getOverlapExtent(const YcBarChart& chart, const YcCompoundObj& bar);

// A bar, or the bars of one sub-row code, which count as one.
struct YcCompoundObjCluster {
  PackItem item;
  std::vector<YcCompoundObj*> members;
};

// Gathers bars into such units, in the order of their first members.
class RowUnits {
 public:
  explicit RowUnits(const YcBarChart& chart) : chart_(chart) {}

  void add(YcCompoundObj& bar, const BarExtent& extent);
  std::vector<YcCompoundObjCluster> take() { return std::move(units_); }

 private:
  const YcBarChart& chart_;
  std::vector<YcCompoundObjCluster> units_;
  std::map<int32_t, std::size_t> clusters_;  // their places, by code
};

// Shows a hidden row for a scope, so that its bars can be measured.
class [[nodiscard]] RevealRow {
 public:
  explicit RevealRow(YcBand& row);
  ~RevealRow();
  RevealRow(const RevealRow&) = delete;
  RevealRow& operator=(const RevealRow&) = delete;

 private:
  YcBand& row_;
  const Occupancy occupancy_;
  const bool hiddenFlag_;
};

}  // namespace engine
