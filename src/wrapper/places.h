#pragma once

#include <optional>

#include "vocabulary/band.h"
#include "vocabulary/frame.h"
#include "vocabulary/position.h"
#include "wrapper/core/client.h"

namespace wrapper {

struct BandNumbers {
  int32_t column = 0;
  int32_t row = 0;
  bool operator==(const BandNumbers&) const = default;
};

// A place in a chart: a point, or the cell of a row and a column. Numbers that cannot be read are
// kUnreadable; kinds are −1, and the addressing 0.
class GfPosition : public Typed<GfObject, PositionAttr> {
 public:
  static constexpr int32_t kUnreadable = -100000;

  using Parent = GfChart;
  GfPosition(GfChart& chart, PositionKind kind);
  GfPosition(GfClient& client, Handle handle);

  // Pixels and percentages need the view.
  int setCoordinates(Coordinates kind, Point point, const GfView* view = nullptr);
  std::optional<Point> getCoordinates(Coordinates kind, const GfView* view = nullptr) const;

  int setViaWorldCoordinates(Point point) { return setCoordinates(Coordinates::world, point); }
  std::optional<Point> getWorldCoordinates() const { return getCoordinates(Coordinates::world); }
  int setViaDeviceCoordinates(const GfView& view, Point pixel) {
    return setCoordinates(Coordinates::device, pixel, &view);
  }
  std::optional<Point> getDeviceCoordinates(const GfView& view) const {
    return getCoordinates(Coordinates::device, &view);
  }
  int setViaBandNumbers(int32_t column, int32_t row) {
    return setCoordinates(Coordinates::bandNumbers, {column, row});
  }
  std::optional<BandNumbers> getBandNumbers() const;
};

using GfPointPosition = OfKind<GfPosition, PositionKind::point>;
using GfCellPosition = OfKind<GfPosition, PositionKind::cell>;
using GfClusterPosition = OfKind<GfPosition, PositionKind::cluster>;
using GfCurvePointPosition = OfKind<GfPosition, PositionKind::curvePoint>;

// Two corners in a chart.
class GfRect : public Typed<GfObject, RectAttr> {
 public:
  explicit GfRect(GfChart& chart, RectKind kind = RectKind::world);
  GfRect(GfClient& client, Handle handle);

  // Both answer the first failure.
  int setPositions(const GfPosition& from, const GfPosition& to);
  int getPositions(GfPosition* from, GfPosition* to) const;  // fills those that are given
};

// A line around cells or nodes.
class GfFrame : public Typed<GfObject, FrameAttr> {
 public:
  using Parent = GfChart;
  GfFrame(GfChart& chart, FrameKind kind);
  GfFrame(GfClient& client, Handle handle);
};

using GfGraphicFrame = OfKind<GfFrame, FrameKind::plain>;
using GfClusterFrame = OfKind<GfFrame, FrameKind::cluster>;

// Hides a run of rows or columns. It has to be taken out of its chart before it can be deleted.
class GfArea : public Typed<GfObject, AreaAttr> {
 public:
  explicit GfArea(GfChart& chart);
  GfArea(GfClient& client, Handle handle);
};

}  // namespace wrapper
