#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <vector>

#include "engine/core/data/data_record.h"
#include "engine/formats/highlight.h"
#include "engine/graph/graph_object.h"
#include "engine/raster/bands/band.h"
#include "foundation/core/time_unit.h"
#include "foundation/tables/reference_object.h"
#include "vocabulary/grid.h"
#include "vocabulary/result.h"

namespace canvas {
class KlPainter;
}

namespace engine {

class YcFreeAnnotation;
class YcNumericBand;
class YcTimeBand;

// One drawing of a grid or line: where it goes, and the part of the world that is painted.
struct GridPass {
  YcView& view;
  KlPainter& painter;
  RectWd clip;
};

// What is drawn across the diagram along a time band or a numeric band, its axis band: grids and
// value lines. It covers areas, each from one band of the crossing direction to another, and can
// write up to three labels at each of its lines.
class YcGridAndLineBase : public YcGraphObject, public KlRObj, public DataCarrier {
  KL_CLASS(2137, 2137, YcGraphObject::classId)

 public:
  ~YcGridAndLineBase() noexcept override;
  using YcGraphObject::getSystem;

  // Axis::x along a time band, with upright lines; Axis::y along a numeric band.
  Axis getDirection() const { return direction_; }
  YcBand* getAxisBand() const { return axisBand_; }

  // An area is drawn once it has both ends. It loses an end with the band.
  struct Area {
    YcBand* from = nullptr;
    YcBand* to = nullptr;
    bool operator==(const Area&) const = default;
  };
  std::vector<Area> getAreas() const;  // those with both ends
  bool hasAreas() const { return getFromBand() != nullptr; }
  // The outermost bands of all areas, and the stretch from one to the other.
  YcBand* getFromBand() const;
  YcBand* getToBand() const;
  std::optional<Span> getOuterLimits() const;  // nothing while the axis band is missing or hidden

  // A corner of an area is a cell. All corners lie in one axis band, else `otherAxisBand`;
  // one of the wrong kind is Result::notATimeBand. Errors change nothing.
  static constexpr int otherAxisBand = Result::noLinkChannel;
  void addGridOrLineArea(const Crossing& from, const Crossing& to);
  void removeGridOrLineArea(const Crossing& from, const Crossing& to);
  // These two move the ends of the first area, or begin it.
  void setAreaFromBands(const Crossing& corner) { setFirstAreaEnd(&Area::from, corner); }
  void setAreaToBands(const Crossing& corner) { setFirstAreaEnd(&Area::to, corner); }
  Crossing cornerAt(YcBand* areaBand) const;
  // A walk through the areas, for callers that ask one at a time.
  std::optional<Area> getFirstArea();
  std::optional<Area> getNextArea();
  // Leaves all its bands.
  virtual void removeFromRaster();

  struct Label {
    Ref<YcFreeAnnotation> annotation;  // null until needed
    NinePoint place = kNoLabel;
    bool vertical = false;
    bool clipped = true;                // stays within the range of the axis band
    uint16_t currentDataContainer = 0;  // the one that callers address

    bool isShown() const;
  };
  std::array<Label, 3> labels;
  YcFreeAnnotation& createAnnotation(Label& label);  // unless it has one

  // What labels of time grids and date lines can show: the time of the line that is being drawn,
  // or the start and the end of the interval; and the time that durations count from, or 0.
  Seconds getLastDrawnTime() const { return lastDrawnTime_; }
  Seconds getCurrentTime() const { return currentTime_; }
  virtual Seconds getReferenceTime() const { return 0; }

  YcHilite* getHilite() const override;
  DataRecord& dataRecord() override { return data_; }
  const DataRecord& getData() const { return data_; }
  // Whether dragged bars snap to its lines.
  virtual bool isSnapTarget() const { return false; }
  // All that tells what it looks like; not its place.
  virtual void copyAttributesTo(YcGridAndLineBase& other) const;

  int32_t getWidth() const override { return 0; }
  int32_t getHeight() const override { return 0; }
  void setBand(YcBand& band) override;
  void clearBand(YcBand& band) override;
  YcBand* getRow() const override { return axisBand_; }
  YcBand* getColumn() const override { return axisBand_; }
  YcBand* getRowOrColumn(Axis) const override { return axisBand_; }
  bool occupiesSpaceIn(const YcBand& band) const override { return &band == axisBand_; }
  void drawPrioritized(YcView& view, const RectWd& painted) override;

  void detach() override { removeFromRaster(); }
  void fields(Fields& fields) override;

  HiliteSlot hilite;
  // In folded sections: whether lines at the borders of ranges have the full height, and whether
  // the lines of days lie flat, between the rows.
  FoldedBorders multiUnitLineMode = FoldedBorders::fullLines;
  FoldedDayLines lineStyleMode = FoldedDayLines::betweenRows;
  CollapseMarking collapseMarking = CollapseMarking::bySection;
  // Which label, and which of the data containers, callers address.
  int32_t currentAnnotation = 0;
  uint16_t currentDataContainer = 0;

 protected:
  YcGridAndLineBase(KlSystem* system, Axis direction);

  virtual void drawObject(const GridPass& pass) = 0;  // with its highlight applied
  static void applyHilite(KlPainter& painter, const YcHilite& hilite);

  // The axis band, if it is of that kind and can convert.
  const YcTimeBand* getTimeBand() const;
  const YcNumericBand* getNumericBand() const;

  // An upright line, or a strip, in every area, with its labels. `openEnd`: it goes on beyond x.to.
  void drawAcrossAreas(const GridPass& pass, Span x, bool openEnd = false);
  // The labels of a line, as far as they fit into `room` along it and keep clear of each other.
  void drawAnnotations(const GridPass& pass, int32_t line, int32_t room);
  // Puts the labels that are shown to a line, and answers their boxes.
  std::vector<RectWd> placeAnnotations(int32_t line) const;
  // One of them, and how far it moves along the line to be clear of others.
  RectWd placeAnnotation(const Label& label, int32_t line, int32_t shift) const;
  virtual int32_t getShiftOf(const Label& /*label*/) const { return 0; }
  bool isLineOrAnnotationVisible(int32_t x, Span visible) const;
  void setDrawnTimes(Seconds first, Seconds second) const;

  // Files from before November 1997 have few of the fields, and in another order.
  static bool isEarlyFile(const Fields& fields);
  void bandFields(Fields& fields);
  void areaFields(Fields& fields);

 private:
  void setFirstAreaEnd(YcBand* Area::*end, const Crossing& corner);
  void checkBand(const YcBand* band) const;
  bool usesBand(const YcBand* band) const;
  void enter(YcBand* band);
  void leaveIfUnused(YcBand* band);
  void labelFields(Fields& fields);

  void invalidate();

  const Axis direction_;
  YcBand* axisBand_ = nullptr;  // bands are not held
  std::vector<Area> areas_;
  std::size_t areaCursor_ = 0;
  DataRecord data_;
  mutable Seconds lastDrawnTime_ = 0;
  mutable Seconds currentTime_ = 0;
};

}  // namespace engine
