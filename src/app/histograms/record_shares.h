#pragma once

#include <cstdint>
#include <optional>

#include "app/engine_names.h"
#include "app/histograms/curve_values.h"

namespace app {

class RyBarChart;
class RyCurve;
class RyLayerBase;

// What one record adds to a curve.
struct RecordShare {
  double value = 1;
  // Along its bar of this layer, or without one between these times.
  RyLayerBase* layer = nullptr;
  uint32_t start = 0;
  uint32_t end = 0;
};

// Finds the shares of records in a curve that is determined by dates or by a layer. It serves for
// one run of records: what is the same for all is looked up once.
class RecordShares {
 public:
  RecordShares(RyBarChart& chart, RyCurve& curve, VisibleTime visible);

  std::optional<RecordShare> find(const GfNode& node) const;  // nothing when it has none
  void addToCurve(const GfNode& node, const RecordShare& share) const;

 private:
  bool findDates(const GfNode& node, RecordShare& share) const;
  bool hasBarOfLayer(const GfNode& node) const;

  RyBarChart& chart_;
  RyCurve& curve_;
  const VisibleTime visible_;
  const bool byDates_;
  const int startField_;
  const int endField_;
  const int valueField_;
  RyLayerBase* layer_ = nullptr;  // null unless it is one that counts
  bool skipsGroups_ = false;
};

}  // namespace app
