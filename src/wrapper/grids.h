#pragma once

#include <optional>

#include "vocabulary/curve.h"
#include "vocabulary/grid.h"
#include "vocabulary/identify.h"
#include "wrapper/data.h"

// What is drawn along the axes: grids, single lines and curves.
namespace wrapper {

// Grids and lines go without IDs.
class GfGridAndLineBase : public Typed<GfDCUser, GridAndLineAttr> {
 public:
  int setID(int32_t) override { return Result::ok; }
  int setID(TextView) override { return Result::ok; }

 protected:
  using Typed::Typed;
};

class GfGrid : public Typed<GfGridAndLineBase, GridAttr> {
 public:
  using Parent = GfChart;
  GfGrid(GfChart& chart, GridKind kind);
  GfGrid(GfClient& client, Handle handle);
};

using GfDateLineGrid = OfKind<GfGrid, GridKind::dateLines>;
using GfNumericGrid = OfKind<GfGrid, GridKind::numericLines>;
using GfCalendarGrid = OfKind<GfGrid, GridKind::calendar>;

// A line at one date or value.
class GfValueLine : public Typed<GfGridAndLineBase, ValueLineAttr> {
 public:
  explicit GfValueLine(GfChart& chart, ValueLineKind kind = ValueLineKind::date);
  GfValueLine(GfClient& client, Handle handle);
};

// Values over time.
class GfCurve : public Typed<GfObject, CurveAttr> {
 public:
  GfCurve(GfChart& chart, CurveKind kind);
  GfCurve(GfClient& client, Handle handle);

  // The operations that take no times or nodes; CurveOperation::generate takes a calendar.
  int modify(CurveOperation operation, const GfCalendar* calendar = nullptr);
  // Adds a value between two times; with a calendar, in its work time only.
  int addBlock(uint32_t start, uint32_t end, const GfCalendar* calendar, double value);
  // The same along one layer of a node's bar: in the work time of this calendar, or without one in
  // that of the node's, or throughout.
  enum class NodeCalendar { observed, ignored };
  int addNodeBlock(const GfNode& node, const GfLayer& layer, const GfCalendar* calendar,
                   double value);
  int addNodeBlock(const GfNode& node, const GfLayer& layer, NodeCalendar use, double value);

  // The entry of a point next to a pixel in the curve's data containers.
  std::optional<int32_t> identifyPoint(const GfView& view, Point pixel,
                                       CurvePointSearch search) const;

 private:
  int addNodeBlock(const GfNode& node, const GfLayer& layer, Handle calendar, double value);
};

}  // namespace wrapper
