#pragma once

#include <array>
#include <functional>
#include <optional>
#include <span>
#include <vector>

#include "engine/graph/graph_object.h"
#include "engine/raster/bands/band.h"
#include "foundation/tables/reference_object.h"
#include "vocabulary/frame.h"

namespace canvas {
class KlInclGraphic;
}
namespace foundation {
class KlSet;
}

namespace engine {

class YcBox;
class YcStructNode;

// A rectangle around a part of a chart, from a first to a last row and column: it moves and grows
// with them. They are the bands of its members, of its box and of the rectangle that it was given.
// Clicks go through it; only identifyFrame finds it.
class YcFrame : public YcGraphObject, public KlRObj {
  KL_CLASS(1600, 1600, 27)

 public:
  explicit YcFrame(KlSystem* system = nullptr);
  ~YcFrame() noexcept override;
  using KlRObj::getSystem;
  ClassId getApiType() const override { return YcFrame::classId; }
  virtual FrameKind getKind() const { return FrameKind::plain; }
  YcChart* getChart() const;  // its owner

  // The four bands. It lies in each of them, like any graph object.
  YcBand* getBand(Axis axis, Edge edge) const {
    return (edge == Edge::start ? first_ : last_)[axis];
  }
  Crossing getFirstBands() const { return first_; }
  Crossing getLastBands() const { return last_; }
  std::array<YcBand*, 4> getAllBands() const {
    return {first_.row, last_.row, first_.column, last_.column};
  }
  bool hasAllBands() const { return first_.row && first_.column && last_.row && last_.column; }
  virtual void setBorderBand(Axis axis, Edge edge, YcBand* band);
  void setBands(Crossing first, Crossing last);
  virtual void clearBands();
  // Finds them anew. Result::wrongClass for a member that is no node, link or box.
  virtual void setFrameRect();
  void setExplicitBands(Crossing first, Crossing last);  // count from the next setFrameRect on
  void remeasureBands();  // after a change of the room that it needs in them

  // Members: chart nodes and boxes. A link widens the frame once, and is forgotten.
  virtual bool hasMembers() const;
  bool hasMember(const KlObject& object) const;
  KlSet& getMemberSet();
  virtual std::vector<YcStructNode*> getNodes() const;
  void addMembers(std::span<KlObject* const> members);
  void removeMembers(std::span<KlObject* const> members);

  // The caption. A box belongs to one frame.
  YcBox* getBox() const { return box_.get(); }
  virtual void setBox(YcBox* box);
  virtual RectWd getBoxBoundingBox() const;
  struct Overhang {
    int32_t length = 0;  // of the box, beyond the frame's last band
    YcBand* band = nullptr;
  };
  virtual Overhang getBoxOverhang(Axis axis) const;

  // Twice the distance of its lines from the edges of its bands.
  Sides<int32_t> margins;
  KlInclGraphic* getGraphic() const { return graphic_.get(); }
  void setGraphic(KlInclGraphic* graphic);
  YcHilite* getHilite() const override;
  YcHilite* getOwnHilite() const { return hilite_.get(); }
  void setHilite(YcHilite* hilite);
  void addHilite(YcHilite* hilite);     // Result::highlightAssigned
  void removeHilite(YcHilite* hilite);  // Result::highlightNotAssigned
  // For a frame of another chart, `hiliteThere` finds what stands for a highlight of this one.
  virtual void copyAttributesTo(YcFrame& target,
                                const std::function<YcHilite*(YcHilite*)>& hiliteThere = {});

  // What layouts ask of the frames of clusters.
  struct ClusterOptions {
    FrameSizing sizing = FrameSizing::fitted;
    uint8_t anchorPosition = 1;
    int32_t anchorOutside = 0;
    bool stickyAnchor = false;
  };
  ClusterOptions clusterOptions;
  virtual int32_t getSpaceInBand(const YcBand& /*border*/) const { return 0; }
  virtual int getLevelInBand(const YcBand& /*border*/) const { return -1; }
  virtual void shiftLevel(int /*delta*/) {}
  virtual Crossing nearestCellInside(Crossing cell) const { return cell; }  // for its box
  virtual bool hasAnchorContainer() const { return false; }  // its borders make room for the box

  RectWd getBoundingBox() const override;  // all 0 without all bands
  UpdateBox getUpdateBox() const override;
  int32_t getWidth() const override { return 0; }
  int32_t getHeight() const override { return 0; }
  void setBand(YcBand& /*band*/) override {}
  void clearBand(YcBand& band) override;
  YcBand* getRow() const override { return first_.row; }
  YcBand* getColumn() const override { return first_.column; }
  YcBand* getRowOrColumn(Axis axis) const override { return first_[axis]; }
  bool occupiesSpaceIn(const YcBand& /*band*/) const override { return false; }
  int getRelativePriority() const override { return 0; }
  // Before all other objects; an inner frame before the one around it.
  int compare(const KlObject* other) const override;
  void draw(YcView& /*view*/, YcBand& /*band*/) override {}  // the raster draws it, once
  void drawItself(YcView& view) override;
  virtual void drawTitle(YcView& /*view*/) {}  // over the links that cross it

  void detach() override;
  void fields(Fields& fields) override;
  void reorganize() override;

 protected:
  // The first and the last ones, which it has no more afterwards.
  std::pair<Crossing, Crossing> takeExplicitBands();

 private:
  std::optional<RectWd> uniteMembers();
  void releaseBox();
  void invalidate();

  Crossing first_;  // the bands hold the frame, and tell it when they let go
  Crossing last_;
  PerAxis<BandRef> explicitFirst_;
  PerAxis<BandRef> explicitLast_;
  Ref<KlSet> members_;  // null until the first one
  Ref<YcBox> box_;
  Ref<KlInclGraphic> graphic_;
  HiliteSlot hilite_;
};

}  // namespace engine
