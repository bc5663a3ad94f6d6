#pragma once

#include <optional>

#include "engine/raster/bands/graph_band.h"

namespace engine {

class TrackIndex;

// A row of a bar chart. Its bars lie in sub-rows, one below the other; boxes and the overlap bar
// lie in the row itself. When those need more room, the sub-rows are centred in it.
class YcBarSuperRowBand : public YcGraphObjBand {
  KL_CLASS(1718, 1718, 22, 52)

 public:
  explicit YcBarSuperRowBand(YcChart* chart = nullptr);

  // After a row that is not, the alternating row colours start anew.
  bool isStriped() const { return striped_; }
  void setStriped(bool striped);

  // Mostly each row has a background and a line below it.
  YcHilite* getOwnHilite(BandPart part) const override;
  void setOwnHilite(BandPart part, YcHilite* hilite) override;

  int32_t adjustWidth() override;
  bool hasMarkedObjects() const override;
  YcGraphObject* getObjectInCrossband(const YcBand& cross) override;
  YcGraphObject* getObjectInCrossrange(Span range, const ObjectSet* except = nullptr) override;
  void draw(YcView& view, Span painted, Span visible) override;

  void fields(Fields& fields) override;

 private:
  int32_t stackSubRows(int32_t start);
  void spreadSubRows(int32_t spare);

  bool striped_ = true;
  HiliteSlot background_;
  HiliteSlot lineBelow_;
};

// A link track of a bar chart: a narrow sub-band of the time band, in which links run vertically.
// It lies where it was put, and keeps its place among the times when the time band is scaled.
class YcBarSubColumnBand : public YcGraphObjBand {
  KL_CLASS(1719, 1719, 22, 52)

 public:
  // Its centre lies at anchor + offset; it is as wide as the chart's link tracks.
  explicit YcBarSubColumnBand(YcChart* chart = nullptr, int32_t anchor = 0, int32_t offset = 0);

  int32_t getAnchor() const { return anchor_; }
  bool isUsedWithin(Span y) const;  // by a link
  // Scales the distance of its centre from `origin`.
  void scaleAbout(int32_t origin, double factor);
  void forgetExactPlace() { exactFrom_.reset(); }

  bool keepFlag = false;  // nothing else keeps it from being empty, not even its sections
  bool isEmpty(Depth depth = Depth::own) const override;
  void addGraphObj(YcGraphObject& object) override;
  void moveBy(int32_t delta) override;
  int32_t adjustWidth() override { return 0; }

 protected:
  bool keepsItsPlace() const override { return true; }

 private:
  TrackIndex* findIndex() const;  // null outside of a time band

  int32_t anchor_;
  std::optional<double> exactFrom_;
};

}  // namespace engine
