#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <optional>
#include <vector>

#include "engine/core/data/data_container.h"
#include "engine/formats/highlight.h"
#include "engine/graph/graph_object.h"
#include "engine/raster/bands/band.h"
#include "engine/scales/curves/curve_blocks.h"
#include "engine/scales/curves/curve_shape.h"
#include "foundation/tables/reference_object.h"
#include "vocabulary/result.h"

namespace canvas {
class KlPainter;
}

namespace engine {

// Values over time, in the cell of a numeric band and a time band: a line or a staircase, which can
// be stacked on another curve and filled to the axis, to a numeric line or to a curve.
//
// Its points come from two data containers, or it has points of its own. They are computed when
// they are asked for and something that they depend on has changed. While the chart suspends the
// updates of curves, a change of the arithmetic is no such reason.
class YcCurve : public YcGraphObject, public KlRObj, public CurveArithmetic {
  KL_CLASS(1606, 1606, YcGraphObject::classId)

 public:
  explicit YcCurve(KlSystem* system, CurveKind kind = CurveKind::line);
  ~YcCurve() noexcept override;
  using YcGraphObject::getSystem;
  ClassId getApiType() const override { return classId; }

  // Where the points come from. Without a source they stay as they are.
  YcDataContainer* getTimeDataContainer() const { return times_.get(); }
  YcDataContainer* getValueDataContainer() const { return values_.get(); }
  void setTimeDataContainer(YcDataContainer* times);
  void setValueDataContainer(YcDataContainer* values);
  std::optional<CurvePoints> readDataContainers() const;  // nothing when one is missing
  bool writeToDataContainers(const CurvePoints& points);  // false unless both store their entries
  bool hasSetPoints() const { return setPoints_.has_value(); }
  YcCurveDataset& changeSetPoints();  // its own points; made when missing
  void dropSetPoints() { setPoints_.reset(); }

  // `stackedOnItself`, and no change, when the curve would come to lie on itself.
  static constexpr int stackedOnItself = Result::nodeAboveItself;
  YcCurve* getStackRefCurve() const { return base_.get(); }
  void setStackRefCurve(YcCurve* base);

  const CurvePoints& getPoints() const;
  std::optional<CurveExtents> getExtents() const;
  bool needsRecalculation() const;
  void invalidatePoints() { ++sourceStamp_; }  // also while updates are suspended

  // The second fill shows the overload, in the fill mode of that name.
  enum Fill { firstFill, secondFill };
  struct FillReference {
    FillKind kind = FillKind::none;
    Ref<KlObject> object;  // a YcNumericLine or a YcCurve
  };
  const FillReference& getFillReference(Fill fill) const { return fills_[fill]; }
  void setFillReference(Fill fill, FillReference reference);

  // Where it rises above its second reference and where it comes back, in turns. The walks are for
  // callers that ask one at a time, and end with nothing.
  std::optional<PointWd> getOverloadPosition(bool first);
  std::optional<CurvePoint> getOverloadPoint(bool first);

  // Points are marked by their entries. The results tell whether anything changed.
  bool markPoint(int32_t entry, MarkType type);
  bool unmarkPoint(int32_t entry);  // below 0: all
  int32_t getFirstMarkedPoint();    // −1 at the end
  int32_t getNextMarkedPoint();

  // The entry of one of the two points around x; −1 without points. Outside the curve, the first.
  enum class Neighbour { nearest = 0, before = 1, after = 2 };
  int32_t identifyPoint(PointWd at, Neighbour which) const;
  // Nothing while it lacks a band; for the second one also while a band is hidden.
  std::optional<CurveCell> getCell() const;
  std::optional<CurveCell> getShownCell() const;
  // Its line over a stretch of x, with one more point on each side.
  CurveOutline buildWorldPoints(Span x) const;

  // It lies in its bands without being one of their objects.
  void setBands(const Crossing& bands);
  void setBand(YcBand& band) override;
  void clearBand(YcBand& band) override;
  YcBand* getRow() const override { return bands_.row.get(); }
  YcBand* getColumn() const override { return bands_.column.get(); }
  YcBand* getRowOrColumn(Axis axis) const override { return bands_[axis].get(); }
  bool occupiesSpaceIn(const YcBand& band) const override { return &band == getColumn(); }
  bool isPlaced() const override { return getColumn() != nullptr; }

  RectWd getBoundingBox() const override;  // empty with fewer than two points
  UpdateBox getUpdateBox() const override;
  int32_t getWidth() const override;
  int32_t getHeight() const override;
  // Its line; if the chart says so, also its fills.
  KlObject* identify(const RectWd& rect) override;
  YcHilite* getHilite() const override;
  int getRelativePriority() const override { return -1; }
  void drawPrioritized(YcView& view, const RectWd& painted) override;

  void detach() override;
  void fields(Fields& fields) override;

  CurveKind kind;
  HiliteSlot hilite;
  HiliteSlot secondHilite;
  CurveFillMode fillMode = CurveFillMode::plain;
  bool pointsFromDataContainers = true;
  CurveSteps steps;  // of the blocks that it is given

 private:
  // All that the points depend on, besides the arithmetic.
  struct Inputs {
    uint64_t sourceStamp;
    uint64_t timeWrites;
    uint64_t valueWrites;
    bool fromContainers;
    uint64_t baseComputations;
    CurveKind kind;
    CurveKind baseKind;
    CurveStacking stacking;
    bool operator==(const Inputs&) const = default;
  };
  struct Computed {
    CurvePoints points;
    std::optional<CurveExtents> extents;
    bool inTimeOrder = true;
    uint64_t computations = 0;
    std::optional<Inputs> inputs;
    CurveArithmetic arithmetic;
  };
  YcChart* getChart() const;
  Inputs getInputs(const YcChart* chart) const;
  bool isStale(const YcChart* chart) const;
  void compute(const YcChart* chart) const;
  bool liesOnItself() const;
  void settingFields(Fields& fields);
  void markFields(Fields fields);

  struct FilledArea {
    std::vector<PointWd> polygon;
    const YcHilite* hilite;
    bool isOverload = false;
  };
  std::vector<FilledArea> getFilledAreas(const Polyline& line, Span x) const;
  // Over a stretch of x, or without one in times and values. Empty when there is none to be seen.
  Polyline getReferenceLine(Fill fill, const Polyline& line, std::optional<Span> x) const;
  std::vector<Vertex> findOverloads(bool inWorld) const;
  std::optional<Vertex> walkOverloads(bool first, bool inWorld);
  void drawMarkedPoints(KlPainter& painter, const CurveOutline& outline) const;

  PerAxis<BandRef> bands_;
  Ref<YcDataContainer> times_;
  Ref<YcDataContainer> values_;
  mutable std::optional<YcCurveDataset> setPoints_;
  uint64_t sourceStamp_ = 0;
  Ref<YcCurve> base_;
  std::array<FillReference, 2> fills_;
  mutable Computed computed_;

  std::map<int32_t, MarkType> marks_;
  int32_t markCursor_ = -1;
  std::vector<Vertex> overloads_;
  std::size_t overloadCursor_ = 0;
};

}  // namespace engine
