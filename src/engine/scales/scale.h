#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "engine/graph/graph_object.h"
#include "engine/raster/bands/band.h"
#include "engine/scales/scale_section.h"
#include "foundation/axis/axis.h"
#include "vocabulary/scale.h"

namespace engine {

// Shows an axis in a cell of the raster. One of its two bands carries the axis, the other one gives
// it room for its ribbons. Each section of the axis has ribbons of its own.
//
// It keeps no coordinates: after a change of its bands or its axis it only needs a repaint.
class YcScale : public YcGraphObject, public KlRObj {
  KL_CLASS(2116, 2116, YcGraphObject::classId)

 public:
  using YcGraphObject::getSystem;
  ClassId getApiType() const override { return YcScale::classId; }
  virtual ScaleKind getType() const = 0;

  KlAxis* getAxis() const { return axis_.get(); }
  void setAxis(KlAxis* axis) { axis_ = axis; }  // without one nothing is drawn
  YcBand* getAxisBand() const { return bands_[direction_]; }
  YcChart* getChart() const;  // of its bands; null unless it is placed
  // Scales the axis so that the scale gets this length. Result::scaleNotPlaced without bands.
  void setAxisScaleByExtent(int32_t length);

  // Result::noBand when a band is missing, others when they don't suit; nothing changes then.
  void insertInRaster(const Crossing& bands);
  void removeFromRaster();

  // In the order in which they got their first ribbon.
  const std::vector<Ref<YcGraphSection>>& getGraphSections() const { return sections_; }
  YcGraphSection* getGraphSection(const KlSection* axisSection) const;  // null without ribbons
  void removeGraphSection(const KlSection& axisSection);
  void insertRibbon(KlSection* axisSection, Placement place, const YcRibbon* reference,
                    YcRibbon& ribbon);
  // Without a section from all of them.
  void removeRibbon(const KlSection* axisSection, const YcRibbon& ribbon);
  bool containsRibbon(const YcRibbon& ribbon) const;

  // Borders between ribbons and between sections belong to none.
  YcRibbon* identifyRibbon(PointWd point) const;
  // After a change of a ribbon: the first repaints it, the second one lays out the scale.
  void updateRibbon(const YcRibbon& ribbon) const;
  void calcNewExtent();

  void setBand(YcBand& band) override;
  void clearBand(YcBand& band) override;
  YcBand* getRow() const override { return bands_.row; }
  YcBand* getColumn() const override { return bands_.column; }
  YcBand* getRowOrColumn(Axis axis) const override { return bands_[axis]; }
  bool occupiesSpaceIn(const YcBand& band) const override;
  KlObject* identify(const RectWd& rect) override;

  void detach() override { removeFromRaster(); }
  void fields(Fields& fields) override;

  bool stretchesRibbons = false;  // they fill the band
  bool extendsLeft = false;       // of numeric scales: over the columns before its own

 protected:
  YcScale(KlSystem* system, Axis direction);

  int32_t getExtent() const { return extent_; }  // of its thickest section
  bool hasShownBands() const;
  std::vector<YcGraphSection::PlacedRibbon> placeRibbons(const YcGraphSection& section) const;
  void sectionFields(Fields& fields);  // they follow the range of the derived class

  virtual const char* getInsertionName() const = 0;  // for errors
  virtual void checkBands(const Crossing& bands) const = 0;
  virtual Ref<YcGraphSection> createGraphSection(KlSection* axisSection) const = 0;
  // Of a placed scale: where a section lies along the axis, unless nothing of it is shown; the room
  // for the ribbons; and where the first ribbon begins, if that is before this room.
  virtual std::optional<Span> getSectionSpan(const YcGraphSection& section) const = 0;
  virtual Span getRibbonRoom() const;
  virtual std::optional<int32_t> getExtensionStart() const { return std::nullopt; }

 private:
  const Axis direction_;
  Crossing bands_;  // not held
  Ref<KlAxis> axis_;
  std::vector<Ref<YcGraphSection>> sections_;
  int32_t extent_ = 0;
};

// In any chart of its client.
std::vector<Ref<YcScale>> scalesShowing(const YcRibbon& ribbon);

}  // namespace engine
