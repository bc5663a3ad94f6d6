#pragma once

#include "engine/raster/bands/small_bands.h"

namespace engine {

class YcFrame;

// One rank of a net chart. Its sub-bands lie one behind the other: the node band, which takes all
// objects that the rank is given, and link tracks.
class YcRankBand : public YcGraphObjBand {
  KL_CLASS(356, 356, 22, 52)

 public:
  explicit YcRankBand(YcChart* chart = nullptr, Axis axis = Axis::row);
  ~YcRankBand() noexcept override;

  YcGraphObjBand* getNodeBand() override { return nodeBand_.get(); }
  YcCenterBand* getCenterBand() const { return centerBand_.get(); }  // null without link bands
  YcCenterBand& createCenterBand();
  // The centre band takes its usual width, or none behind a rank without extent.
  void fitCenterBand();
  int32_t getEndWithCenterBand() const { return centerBand_ ? centerBand_->to() : to(); }

  bool keepFlag = false;  // it stays without objects, and its node band then takes no room
  bool isEmpty(Depth depth = Depth::own) const override;
  bool removeSubBand(YcBand& subBand) override;

  void addGraphObj(YcGraphObject& object) override;
  void removeGraphObj(YcGraphObject& object) override;
  void changedPosition(YcGraphObject& object) override;  // refused
  int getObjectCount() const override;
  std::vector<Ref<YcGraphObject>> getObjects() const override;
  ContentKinds getContentKinds(const ObjectSet* except = nullptr) const override;

  void setWidth(int32_t width) override;
  void calcMaxWidth() override;
  int32_t adjustWidth() override;
  void moveBy(int32_t delta) override;

  Hit identify(const RectWd& rect) override;
  Hit identifyAll(const RectWd& rect, Depth depth) override;
  YcGraphObject* getObjectInCrossband(const YcBand& cross) override;
  YcGraphObject* getObjectInCrossrange(Span range, const ObjectSet* except = nullptr) override;
  void draw(YcView& view, Span painted, Span visible) override;

  void fields(Fields& fields) override;
  void reorganize() override;

 private:
  void takeProvisionalWidths();

  Ref<YcGraphObjBand> nodeBand_;
  Ref<YcCenterBand> centerBand_;
};

// The opening or closing border of cluster frames. It holds the frames whose border it is, and is
// as wide as the most demanding of them needs.
class YcClusterBand : public YcBand {
  KL_CLASS(1711, 1711, 52)

 public:
  explicit YcClusterBand(YcChart* chart = nullptr, Axis axis = Axis::row,
                         BandType type = BandType::opening);
  ~YcClusterBand() noexcept override;

  const std::vector<Ref<YcFrame>>& frames() const { return frames_; }
  void addGraphObj(YcGraphObject& frame) override;  // Result::wrongClass for other objects
  void removeGraphObj(YcGraphObject& frame) override;
  void changedPosition(YcGraphObject& /*frame*/) override {}
  void removeGraphObjects() override;
  int getObjectCount() const override { return static_cast<int>(frames_.size()); }
  std::vector<Ref<YcGraphObject>> getObjects() const override;
  bool isEmpty(Depth = Depth::own) const override { return frames_.empty(); }
  // Tells the frames that have this level here.
  void shiftLevelMargins(int level, int delta);

  void setWidth(int32_t width) override;
  void calcMaxWidth() override;
  int32_t adjustWidth() override;

  Hit identify(const RectWd& rect) override;
  YcGraphObject* getObjectInCrossband(const YcBand& cross) override;
  YcGraphObject* getObjectInCrossrange(Span range, const ObjectSet* except = nullptr) override;
  YcGraphObject* getObjectInRect(const RectWd& rect) override;
  int32_t getFrom(const YcBand& cross) override;
  int32_t getTo(const YcBand& cross) override;

  YcHilite* getDefaultHilite(bool alternate) const override;
  void draw(YcView& view, Span painted, Span visible) override;

  void fields(Fields& fields) override;

 private:
  template <class Test>
  YcFrame* findFrame(Test test) const;

  std::vector<Ref<YcFrame>> frames_;
  int32_t contentWidth_ = 0;
};

}  // namespace engine
