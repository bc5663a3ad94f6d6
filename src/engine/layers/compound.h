#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "engine/layers/layer_object.h"
#include "engine/raster/areas/area_object.h"
#include "foundation/collections/one_or_many.h"
#include "vocabulary/bars.h"

namespace engine {

class YcBarChart;
class YcBarNode;
class YcLayerFormat;

// Which layers a question is about; empty for all.
using LayerFilter = std::span<YcLayerDef* const>;

// A bar: the layers of one node, in a row band and a time band, with the node's format on top.
//
// Without bands, with a hidden band or without data all its boxes are zero. It remembers them
// while the chart's layout stamp stays and its row does not move; whoever changes its data calls
// layersChanged.
class YcCompoundObj : public YcAreaObject {
  KL_CLASS(2302, 2302, YcAreaObject::classId, YcGraphObject::classId)

 public:
  explicit YcCompoundObj(KlSystem* system);
  ~YcCompoundObj() noexcept override;

  // The node that owns it, and its chart. Null once that is gone.
  YcBarNode* getBarNode() const { return node_; }
  void setBarNode(YcBarNode* node) { node_ = node; }
  YcBarChart* getChart() const;

  // The layers, from the lowest to the highest: at most one for each definition. Changes give the
  // row its new height, unless layout is suspended.
  std::span<const Ref<YcLayerObj>> getLayerObjs() const { return {layers_.begin(), layers_.end()}; }
  YcLayerObj* findLayerObj(const YcLayerDef* definition) const;  // null without one
  void addLayer(YcLayerDef& definition);
  void addLayers(LayerFilter definitions);
  // Tells whether others had to go for them. A bar that has just these stays as it is.
  bool setLayers(std::vector<YcLayerDef*> definitions);
  void removeLayer(const YcLayerDef& definition);
  void removeAllLayers(bool relayout = true);
  // After a change of the definition's drawing priority.
  void resortLayer(const YcLayerDef& definition);
  // Measures the bar anew, and its row if the bar needs another height now. Both the place where it
  // was and its new one are repainted.
  void layersChanged();
  // The same for a bar that keeps its height, and of which only labels have another place.
  void labelsMoved();
  // Blinking. False when no layer has an alternative highlight.
  bool setAlternativeHilites(bool on);

  calendar::GsCalendar* getCalendar() const { return calendar_.get(); }
  void setCalendar(calendar::GsCalendar* calendar);
  TimeUnit getTimeUnit() const { return timeUnit_; }
  void setTimeUnit(TimeUnit unit);
  int32_t hotRegionMargin = 300;  // the width of its left and right hot regions
  bool blinks = false;            // whenever it lies in the chart
  bool interruptSwitch = true;    // non-work time shows in the layers that have a shape for it

  // What its layers are asked with. No site without a time band.
  LayerData getLayerData() const;
  std::optional<BarSite> getSite() const;
  // The layers that the filter names, in its order, the extra layer among them.
  std::vector<YcLayerObj*> selectLayers(LayerFilter filter) const;

  // Dates: from the earliest start to the latest end. A filter that selects nothing means all.
  LayerDates getTimeRange(LayerFilter filter = {}, bool useCalendar = true) const;
  LayerDates getDates() const;                             // of all layers, as last measured
  int32_t getDuration(LayerFilter filter = {}) const;      // seconds of work, in full time units
  int32_t getWorkBetween(Seconds from, Seconds to) const;  // seconds, by its calendar

  // Boxes.
  RectWd getBoundingBox() const override;  // with labels and the node's format
  RectWd getLayerBox() const;              // the layers alone, decorations left out
  RectWd getInnerRect() const override;    // the one that the chart marks and identifies
  // One of the first two, for the search for overlaps: with labels where they stand once the links
  // of the bar are drawn.
  RectWd getExtent(ExtentMode mode, bool withSymbols) const;
  // Of some layers, from end to end; nothing when none of them is to be seen.
  std::optional<RectWd> getExtentOfLayers(LayerFilter filter) const;
  // What the label of a layer shows under the rectangle; null for nothing.
  const RectWd* findLabelAt(const RectWd& rect) const;
  bool hasLabelAt(const RectWd& rect) const { return findLabelAt(rect) != nullptr; }
  // Fits the node's format to the layers, and answers where its origin lies.
  PointWd layOutNodeFormat() const;
  UpdateBox getUpdateBox() const override;
  int32_t getWidth() const override { return widthOf(getBoundingBox()); }
  int32_t getHeight() const override;
  Sides<int32_t> getHalfExtents() const override;
  void resetGeometry() override;

  // Identification.
  KlObject* identify(const RectWd& rect) override;
  HotRegion getHotRegion(PointWd point) const;
  // The layers under a rectangle, from the top. The second goes on where the last call ended.
  struct LayerHit {
    YcLayerObj* layer = nullptr;
    HotRegion region = HotRegion::none;
  };
  LayerHit identifyFirstLayer(const RectWd& rect, bool withLabels);
  LayerHit identifyNextLayer(const RectWd& rect, bool withLabels);

  class Elsewhere;

  // Result::noTimeBand for a column that is no time band.
  void setBand(YcBand& band) override;
  void clearBand(YcBand& band) override;
  YcBand* getRow() const override { return row_; }
  YcBand* getColumn() const override;
  YcBand* getRowOrColumn(Axis axis) const override;
  bool occupiesSpaceIn(const YcBand& band) const override;
  int getRowLayer() const override { return rowLayer_; }
  void setRowLayer(int subRow) override { rowLayer_ = subRow; }
  int32_t getLayerLevel() const override { return layerLevel_; }
  void setLayerLevel(int32_t level) override;
  // Higher drawing priorities first, then earlier starts, then later ends.
  int compare(const KlObject* other) const override;

  YcFormat* getFormat() const override;  // without one of its own the default node format
  void draw(YcView& view, YcBand& band) override;
  void drawItself(YcView& view) override;

  void fields(Fields& fields) override;
  void reorganize() override {}

 private:
  void leavePlace();  // to be measured anew; where it was last seen is repainted

  // The room that it needs above the centre line of its row, and below it.
  struct Room {
    int32_t above = 0;
    int32_t below = 0;
    bool operator==(const Room&) const = default;
  };
  struct Boxes {
    int32_t centerLine = 0;  // of the row, when they were measured
    std::optional<RectWd> bounding;
    std::optional<RectWd> ofLayers;
    std::optional<std::vector<RectWd>> labels;
  };
  struct Measures {
    std::unique_ptr<Boxes> boxes;  // of a bar that was seen
    uint32_t stamp = 0;            // of the layout
    uint32_t datesStamp = 0;       // of changes
    std::optional<LayerDates> dates;
    std::optional<Room> room;
  };
  // What few bars ever have: those on which the mouse was.
  struct Mouse {
    Ref<YcLayerObj> extraLayer;              // see Elsewhere
    const YcLayerDef* identified = nullptr;  // only compared
  };

  YcLayerObj* getExtraLayer() const { return mouse_ ? mouse_->extraLayer.get() : nullptr; }
  Mouse& mouse();
  Measures& measures() const;
  Boxes& boxes() const;  // of a bar in a row
  void resetBoxes() const;
  bool isMeasurable() const;
  using RoomForLinks = std::optional<Sides<int32_t>>;  // as in BarSite
  RectWd measureBoundingBox(bool withSymbols, const RoomForLinks& room = {}) const;
  Room measureRoom() const;
  Room measureRoomOf(const YcLayerDef& layer) const;
  YcLayerFormat* getOwnLayerFormat() const;
  void insertLayer(Ref<YcLayerObj> layer);
  LayerHit identifyLayerBelow(const YcLayerDef* above, const RectWd& rect, bool withLabels);
  void invalidateIfMarked(YcBand& band) const;
  void drawLayer(YcView& view, const BarSite& site, YcLayerObj& layer);
  void drawNodeFormat(YcView& view, YcLayerFormat& format);
  RectWd uniteLayers(bool withSymbols, bool withLabels, const RoomForLinks& room = {}) const;
  void adoptLoadedLayers(KlObject* stored, const Archive& archive);

  TimeUnit timeUnit_ = TimeUnit::day;
  OneOrMany<Ref<YcLayerObj>> layers_;
  std::unique_ptr<Mouse> mouse_;
  Ref<calendar::GsCalendar> calendar_;
  YcBarNode* node_ = nullptr;  // holds this object, as the two bands do
  YcBand* row_ = nullptr;
  YcTimeBand* timeBand_ = nullptr;
  [[no_unique_address]] mutable Measures measured_;  // its last bytes are free
  mutable std::optional<Room> toldRoom_;             // what its row was last told
  int32_t layerLevel_ = 0;
  int32_t rowLayer_ = 0;
};

// For a scope a bar has other bands and an extra layer, to be measured and drawn with them. Neither
// those bands nor its own hear of it. The extra layer is one that is being made with the mouse, or
// null: it counts for boxes and dates, but is not drawn.
class [[nodiscard]] YcCompoundObj::Elsewhere {
 public:
  Elsewhere(YcCompoundObj& bar, YcBand& row, YcTimeBand& timeBand, YcLayerDef* extraLayer);
  ~Elsewhere() { exchange(); }
  Elsewhere(const Elsewhere&) = delete;
  Elsewhere& operator=(const Elsewhere&) = delete;

 private:
  void exchange();

  const Ref<YcCompoundObj> bar_;
  YcBand* row_;
  YcTimeBand* timeBand_;
  Ref<YcLayerObj> extraLayer_;
  Measures measured_;
  std::optional<Room> toldRoom_;
};

// Null for other objects.
inline YcCompoundObj* asBar(YcGraphObject* object) {
  const bool isBar = object && object->isA() == YcCompoundObj::classId;
  return isBar ? static_cast<YcCompoundObj*>(object) : nullptr;
}

}  // namespace engine
