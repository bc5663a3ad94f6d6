#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "app/engine_names.h"
#include "app/filters/filter.h"
#include "app/histograms/curve_values.h"
#include "app/model/chart/nodes/filter_entry.h"
#include "wrapper/nodes.h"

namespace app {

class RyBarChart;
class RyCurve;
class RyLayerBase;
class RyLogicNode;

// What one record adds to a curve: a value for some time.
struct RecordShare {
  GfNode::Block time;
  double value = 1;
  RyLayerBase* layer = nullptr;  // whose bar takes that time; without one, two dates say it

  bool operator==(const RecordShare&) const = default;
};

// The nodes of a chart for the filters of many curves, which read each field once. It serves while
// nobody changes them.
class NodesToCount {
 public:
  struct Entry {
    const RyLogicNode* node;
    FilteredObject fields;
  };
  explicit NodesToCount(const RyBarChart& chart) : chart_(chart) {}
  std::span<const Entry> all();  // taken from the chart at the first call

 private:
  const RyBarChart& chart_;
  std::optional<std::vector<Entry>> entries_;
};

// Finds the shares of records in a curve that is determined by dates or by a layer. It serves for
// one run of records: what is the same for all is looked up once.
class RecordShares {
 public:
  RecordShares(RyBarChart& chart, RyCurve& curve, VisibleTime visible);

  // Nothing when it has none.
  std::optional<RecordShare> find(const GfNode& node) const { return find(node, node); }
  std::optional<RecordShare> find(const GfNode& node, const FilteredObject& fields) const;

 private:
  GfNode::Block timeByDates(const GfNode& node) const;
  GfNode::Block timeByLayer(const GfNode& node, const FilteredObject& fields) const;

  RyBarChart& chart_;
  const FilterEntry filter_;
  const VisibleTime visible_;
  const bool byDates_;
  const int startField_;
  const int endField_;
  const int valueField_;
  RyLayerBase* layer_ = nullptr;  // null unless it is one that counts
  std::optional<FilterEntry> filterOfLayer_;
  bool skipsGroups_ = false;
};

}  // namespace app
