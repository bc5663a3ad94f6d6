#pragma once

#include <optional>

#include "engine/raster/bands/band.h"
#include "foundation/core/time_unit.h"
#include "foundation/tables/reference_object.h"
#include "vocabulary/position.h"

namespace engine {

class YcProjectNode;
class YcStructure;

// The numbers of YcRaster::getBandNo. Callers count rows one lower.
using BandNumbers = PerAxis<int>;

// Whether a cluster's opening or closing band answers itself, or the band behind it does.
enum class ClusterBorders { skipped, kept };

YcBand& needBand(YcBand* band);                         // Result::noBand for null
PointWd insideOf(const YcChart& chart, PointWd point);  // the nearest point of its raster

// Names a place in a chart, and converts it between pixels, world coordinates, bands, band numbers
// and times. In a chart that extends itself, a position makes the bands that it needs.
//
// What a kind cannot do is Result::notImplemented; a band that is not there Result::noBand.
class YcPosition : public KlObject, public KlRObj {
  KL_CLASS(235, 235)

 public:
  ClassId getApiType() const override { return YcPosition::classId; }
  const KlRObj* getRefObj() const final { return this; }
  virtual PositionKind getKind() const = 0;
  YcChart* getChart() const;  // its owner

  virtual void setPositionViaDv(YcView& view, YcRaster& raster, PointDv point);
  virtual void setPositionViaWd(YcRaster& raster, PointWd point);
  virtual void setPositionViaBands(Crossing bands);
  virtual void setPositionViaBandNo(YcRaster& raster, BandNumbers numbers);  // below 0: as it is
  virtual void assertToChart(YcChart& chart);  // a point moves into the raster

  virtual PointWd getWorldPosition(ClusterBorders borders = ClusterBorders::kept) const;
  virtual Crossing getRasterPosition(const YcRaster& raster,
                                     ClusterBorders borders = ClusterBorders::skipped) const;
  virtual BandNumbers getBandNoPosition(const YcRaster& raster) const;
  // Beyond the bands the numbers go on, in steps of the default size.
  virtual BandNumbers getVirtualBandNoPosition(const YcRaster& raster) const {
    return getBandNoPosition(raster);
  }
  // The part of the world that it stands for when objects are selected by it.
  virtual RectWd getArea(const YcRaster& raster) const;

  // Result::noTimeBand outside of one.
  virtual Seconds getTime(YcChart& chart) const;
  virtual void setTime(YcChart& chart, Seconds time);
  // Result::rowNotNumeric outside of one.
  virtual double getValue(YcChart& chart) const;
  virtual void setValue(YcChart& chart, double value);

  PointDv devicePoint;           // the last one that it was given
  PointWd stored{32767, 32767};  // two numbers of the caller's own
  BandAddressing bandToWorldMode = BandAddressing::both;
  CellAnchor anchor = CellAnchor::center;
  bool cellFlag = false;  // a node that is placed here goes between two ranks
  int32_t crossBoundaries =
      1;  // not 0: a band that is inserted here goes outside of cluster borders
  bool resolveSubView = true;  // pixels of a parent view mean those of its child there
  bool addresses(Axis axis) const;

 protected:
  explicit YcPosition(KlSystem* system) : KlRObj(system) {}
};

// A world point. The bands may move on beneath it.
class YcPointPosition : public YcPosition {
  KL_CLASS(236, 235)

 public:
  explicit YcPointPosition(KlSystem* system = nullptr) : YcPosition(system) {}
  PositionKind getKind() const override { return PositionKind::point; }

  void setWorldPoint(PointWd point);  // as it is
  void setCachedTime(std::optional<Seconds> time) { time_ = time; }

  void setPositionViaDv(YcView& view, YcRaster& raster, PointDv point) override;
  void setPositionViaWd(YcRaster& raster, PointWd point) override;
  void setPositionViaBands(Crossing bands) override;
  void setPositionViaBandNo(YcRaster& raster, BandNumbers numbers) override;
  void assertToChart(YcChart& chart) override;

  PointWd getWorldPosition(ClusterBorders = ClusterBorders::kept) const override { return point_; }
  Crossing getRasterPosition(const YcRaster& raster,
                             ClusterBorders borders = ClusterBorders::skipped) const override;
  BandNumbers getBandNoPosition(const YcRaster& raster) const override;  // −1 without a band
  BandNumbers getVirtualBandNoPosition(const YcRaster& raster) const override;
  RectWd getArea(const YcRaster& raster) const override;

  // A time that was set reads back exactly, however coarse the scale is.
  Seconds getTime(YcChart& chart) const override;
  void setTime(YcChart& chart, Seconds time) override;

 private:
  PointWd point_;
  PointWd requested_;
  std::optional<PointWd> pixelEnd_;  // of the pixel by which it was set
  std::optional<Seconds> time_;
};

// A row and a column, wherever they move.
class YcCellPosition : public YcPosition {
  KL_CLASS(237, 235, 237)

 public:
  explicit YcCellPosition(KlSystem* system = nullptr) : YcPosition(system) {}
  PositionKind getKind() const override { return PositionKind::cell; }
  Crossing getBands() const { return {bands_.row.get(), bands_.column.get()}; }

  void setPositionViaDv(YcView& view, YcRaster& raster, PointDv point) override;
  void setPositionViaWd(YcRaster& raster, PointWd point) override;
  void setPositionViaBands(Crossing bands) override { bands_ = {bands.row, bands.column}; }
  void setPositionViaBandNo(YcRaster& raster, BandNumbers numbers) override;
  void assertToChart(YcChart& /*chart*/) override {}

  PointWd getWorldPosition(ClusterBorders borders = ClusterBorders::kept) const override;
  Crossing getRasterPosition(const YcRaster&,
                             ClusterBorders = ClusterBorders::skipped) const override {
    return getBands();
  }
  BandNumbers getBandNoPosition(const YcRaster& raster) const override;  // 0 without a band

 private:
  PerAxis<BandRef> bands_;
};

// A cell whose numbers count from the frame of a cluster, once it has a node and a structure.
class YcClusterPosition : public YcCellPosition {
  KL_CLASS(1707, 235, 237, 1707)

 public:
  explicit YcClusterPosition(KlSystem* system = nullptr);
  ~YcClusterPosition() noexcept override;
  PositionKind getKind() const override { return PositionKind::cluster; }

  YcProjectNode* getClusterNode() const { return node_.get(); }
  YcStructure* getClusterStructure() const { return structure_.get(); }
  void setClusterNode(YcProjectNode* node);
  void setClusterStructure(YcStructure* structure);

  void setPositionViaBandNo(YcRaster& raster, BandNumbers numbers) override;
  BandNumbers getBandNoPosition(const YcRaster& raster) const override;

 private:
  Ref<YcProjectNode> node_;
  Ref<YcStructure> structure_;
};

// A point of a curve.
class YcCurvePointPosition : public YcPosition {
  KL_CLASS(1617, 235, 1617)

 public:
  explicit YcCurvePointPosition(KlSystem* system = nullptr) : YcPosition(system) {}
  PositionKind getKind() const override { return PositionKind::curvePoint; }

  Seconds key = 0;
  double value = 0;
  int32_t index = -1;  // among the points of its curve

  void setPositionViaWd(YcRaster& /*raster*/, PointWd /*point*/) override {}
  Seconds getTime(YcChart& /*chart*/) const override { return key; }
  double getValue(YcChart& /*chart*/) const override { return value; }
  void setValue(YcChart& /*chart*/, double given) override { value = given; }
};

// Null for an unknown kind.
Ref<YcPosition> makePosition(PositionKind kind, KlSystem* system);

// What a chart, a rectangle or a position stands for when objects are selected by it. Any other
// object is Result::wrongObject.
struct ReferenceArea {
  YcChart* chart;
  RectWd rect;
};
ReferenceArea resolveReferenceArea(KlObject& reference);

}  // namespace engine
