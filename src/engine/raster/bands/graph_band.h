#pragma once

#include <functional>
#include <unordered_map>

#include "engine/raster/bands/band.h"
#include "engine/raster/bands/sorted_objects.h"

namespace engine {

class YcBandGrid;

// The room that the objects of a band need on the two sides of its centre line.
struct HalfWidths {
  int32_t before = 0;
  int32_t after = 0;

  static HalfWidths of(const YcGraphObject& object, Axis axis);
  int32_t sum() const { return limited(int64_t{before} + after); }
  void widen(HalfWidths other) {
    before = std::max(before, other.before);
    after = std::max(after, other.after);
  }
  void widen(int32_t half) { widen({half, half}); }
  void equalize() { widen(std::max(before, after)); }
  bool operator==(const HalfWidths&) const = default;
};

enum class BandAlignment : uint8_t { start = 0, end = 1, center = 2 };

enum class ContentKinds : uint8_t { none = 0, linkCells = 1, others = 2, cells = 4, scales = 16 };
VOCABULARY_FLAGS(ContentKinds);

// The band of nodes, bars, boxes and link sections. They are centred on one line, and the band is
// as wide as they and its sub-bands need, but no narrower than it is asked to be.
class YcGraphObjBand : public YcBand {
  KL_CLASS(22, 22, 52)

 public:
  explicit YcGraphObjBand(YcChart* chart = nullptr, Axis axis = Axis::row,
                          BandType type = BandType::content);
  ~YcGraphObjBand() noexcept override;

  // Frames first, the overlap bar last, the others in the order of their cross bands. Those of a
  // rank are in its node band.
  const SortedObjects& objects() const { return objects_; }
  void addGraphObj(YcGraphObject& object) override;
  void removeGraphObj(YcGraphObject& object) override;
  void changedPosition(YcGraphObject& object) override;
  void removeGraphObjects() override;  // of its sub-bands too
  void sortObjects() override;
  int getObjectCount() const override { return objects_.size(); }
  std::vector<Ref<YcGraphObject>> getObjects() const override { return objects_.copy(); }
  bool isEmpty(Depth depth = Depth::own) const override;  // an overlap bar does not count
  bool hasMarkedObjects() const override;
  void notifyDependents(Depth depth, int32_t value) override;
  virtual ContentKinds getContentKinds(const ObjectSet* except = nullptr) const;

  // Width.
  int32_t getCenter() const override;
  void setCenterLine(int32_t line) { centerLine_ = toLocal(line); }
  int32_t getWidth() const override;
  void setWidth(int32_t width) override;
  void calcMaxWidth() override;
  int32_t adjustWidth() override;
  void moveBy(int32_t delta) override;
  HalfWidths getHalfWidths() const { return halves_; }
  void widenHalfWidths(int32_t half);
  void setHalfWidths(int32_t half);  // asks for twice that width
  bool isSymmetric() const override { return symmetric_; }
  void setSymmetric(bool symmetric) { symmetric_ = symmetric; }
  BandAlignment getAlignment() const { return alignment_; }
  void setAlignment(BandAlignment alignment);
  bool isVerticalAligned() const override { return verticalAligned_; }
  void setVerticalAligned(bool aligned) override { verticalAligned_ = aligned; }

  // A sub-band with an offset lies that far from its parent's centre line and takes no room. A
  // temporary one goes when the parent finds it empty and without users.
  static constexpr int32_t noTrackOffset = INT32_MAX;
  static constexpr int32_t temporaryTrack = -INT32_MAX;
  int32_t getTrackOffset() const;
  void setTrackOffset(int32_t offset);
  PackingState optimizationState = PackingState::unpacked;

  // Searches. Those drawn later are found first.
  //
  // The last object that passes the test, of those that may reach into a range of x; null without
  // one. The test changes none. A crowded row takes O(log n) for each that it asks.
  YcGraphObject* findLastNear(Span x, const std::function<bool(YcGraphObject&)>& test);
  // False when no bar of a row reaches into that range. Links ask again and again, mostly of rows
  // with a single bar.
  bool mayHaveBarsIn(Span x) const;
  Hit identify(const RectWd& rect) override;
  void forgetReaches();  // a bar has another box, though the layout stamp stays
  YcGraphObject* getObjectInCrossband(const YcBand& cross) override;
  YcGraphObject* getObjectInCrossrange(Span range, const ObjectSet* except = nullptr) override;
  YcGraphObject* getObjectInRect(const RectWd& rect) override;
  int32_t getFrom(const YcBand& cross) override { return getExtentIn(cross).from; }
  int32_t getTo(const YcBand& cross) override { return getExtentIn(cross).to; }
  // While it is on, getFrom and getTo remember their answers until the band moves.
  void setExtentCache(bool on);
  OverlapRoom getOverlapRoom(YcBand& predecessor) override;

  // A grid cuts the band, and its sub-bands with it, into rows. Fewer than two count as none.
  YcBandGrid* getBandGrid() const;  // the one that serves it
  YcBandGrid* getOwnBandGrid() const;
  void setBandGrid(YcBandGrid* grid);
  int getNumberOfGridRows() const;
  int32_t getGridRowCenter(int row) const;
  int getGridRowAt(int32_t coordinate) const;
  bool isGridRowHidden(int row) const;
  int32_t getGridRowHeight(int row) const;

  YcHilite* getDefaultHilite(bool alternate) const override;
  void draw(YcView& view, Span painted, Span visible) override;

  void fields(Fields& fields) override;
  void reorganize() override;

 protected:
  bool takesRoom() const override {
    return getTrackOffset() == noTrackOffset && YcBand::takesRoom();
  }
  bool isDrawn() const;
  void drawObjects(YcView& view, Span painted, Span visible);
  void drawSubBands(YcView& view, Span painted, Span visible);
  // For bands that leave their objects to their sub-bands.
  YcGraphObject* askSubBandsForCrossband(const YcBand& cross);
  YcGraphObject* askSubBandsForCrossrange(Span range, const ObjectSet* except);
  // A band that was saved while hidden has not told its width.
  void measureIfUnknown();
  static bool hasTrackOffset(const YcBand& subBand);
  void placeTracks();

 private:
  struct SubBandRoom;
  struct Extras;

  static bool isSlanted(const YcGraphObject& object);
  const YcBandGrid* findGridWithRows() const;
  std::vector<Ref<YcGraphObject>> neighboursToTell(const YcGraphObject& cell) const;
  void addObjectExtent(YcGraphObject& object);
  void shrinkWithout(HalfWidths needed);
  Extras& extras();
  void measureSections();
  int32_t computeSectionExtent() const;
  bool holdsBarRows() const;
  SubBandRoom arrangeSubBands(Span inner);
  int32_t makeRoomFor(Span taken, Span inner);
  Span getExtentIn(const YcBand& cross);
  Span measureExtentIn(const YcBand& cross);
  bool measureOverlapRoom(YcBand& predecessor, int32_t& room);
  Span getOrderedPart() const;
  template <class Ask>
  YcGraphObject* askPortBands(Span range, Ask ask) const;
  Hit identifyOwnObject(const RectWd& rect);

  BandAlignment alignment_ = BandAlignment::center;
  bool symmetric_;
  HalfWidths halves_;
  SortedObjects objects_;
  std::unique_ptr<Extras> extras_;  // what few bands have
  struct {
    uint32_t stamp = 0;  // of the chart's layout
    Span x;
  } mutable reachOfBars_;  // if they are few
  int32_t centerLine_ = 0;
  bool verticalAligned_ = false;
  bool widthUnknown_ = false;
};

}  // namespace engine
