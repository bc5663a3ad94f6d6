#pragma once

#include <cstdint>
#include <vector>

#include "engine/core/geometry.h"
#include "foundation/core/object.h"
#include "vocabulary/marking.h"

namespace foundation {
class KlOrdCltn;
class KlSystem;
}  // namespace foundation

namespace engine {

class YcBand;
class YcChart;
class YcFreeOC;
class YcHilite;
class YcView;

// What has to be repainted when an object changes.
struct UpdateBox {
  RectWd box;
  int lineWidth = 0;  // of its outline, as in KlLineAttributes
  bool plain = true;  // it is the bounding box
};

// Whatever lies in the bands of a raster or is drawn across them: bars, cells, links, frames,
// scales, grids and curves. It is shown or hidden, marked or not, and drawn either with its band
// or, when it has a drawing priority, by the chart. Coordinates are world units.
//
// The operations that say "required" raise Result::notImplemented in a class that lacks them.
class YcGraphObject : public KlObject {
  KL_CLASS(27, 27)

 public:
  explicit YcGraphObject(KlSystem* system = nullptr);
  ~YcGraphObject() noexcept override;
  YcGraphObject(const YcGraphObject&) = delete;
  YcGraphObject& operator=(const YcGraphObject&) = delete;

  KlSystem* getSystem() const { return system_; }

  // Geometry. The first three are required.
  virtual RectWd getBoundingBox() const;
  virtual int32_t getWidth() const;
  virtual int32_t getHeight() const;
  virtual UpdateBox getUpdateBox() const { return {getBoundingBox()}; }
  virtual RectWd getOuterBox() const { return getBoundingBox(); }
  // The room that it needs on each side of its bands' centre lines. An odd unit goes after them.
  virtual Sides<int32_t> getHalfExtents() const;
  // Touching is no overlap. Axis::row compares y, Axis::column x.
  virtual bool overlapsRect(const RectWd& rect) const;
  virtual bool overlapsRange(Span range, Axis axis) const;
  // Forgets what it has measured.
  virtual void resetGeometry() {}

  // Its bands, which the raster tells it. The first six are required.
  virtual void setBand(YcBand& band);
  virtual void clearBand(YcBand& band);
  virtual YcBand* getRow() const;
  virtual YcBand* getColumn() const;
  virtual YcBand* getRowOrColumn(Axis axis) const;
  virtual bool occupiesSpaceIn(const YcBand& band) const;
  virtual bool isPlaced() const { return getRow() && getColumn(); }
  // It is one of its bands, or one that it reaches into.
  virtual bool liesInBand(const YcBand& band) const;
  int getBandNumber(YcChart& chart, Axis axis) const;  // −1 without that band
  // In net charts a band tells its objects who comes and goes.
  virtual void noteObjectAdded(YcGraphObject& /*object*/, YcBand& /*band*/) {}
  virtual void noteObjectRemoved(YcGraphObject& /*object*/, YcBand& /*band*/) {}
  // The order in a band: frames first, overlap bars last, else that of the crossing bands.
  // Result::notFound when the other is no graph object.
  int compare(const KlObject* other) const override;

  // The sub-row of its row, counted from 1; required.
  virtual int getRowLayer() const;
  virtual void setRowLayer(int subRow);
  // How far it is shifted down from the centre line of its row.
  virtual int32_t getLayerLevel() const { return 0; }
  virtual void setLayerLevel(int32_t /*level*/) {}
  // Of link sections: the stretch of their track that they take.
  virtual Span getTrackRange() const { return {}; }
  // Of link annotations: where one at `position` may go when it is to move by `delta`.
  virtual int32_t getAnnotationLimit(int32_t /*position*/, int32_t /*delta*/) { return 0; }

  // Whether its format shows data that change while a chart is printed, and the news of a change.
  virtual bool isCountedInBand() const { return false; }
  virtual void notifyFormat(int32_t /*value*/) {}
  // Whether it shows a box that heads a collapsed group.
  virtual bool isCollapsed() const { return false; }

  // A hidden object is neither drawn nor identified.
  Visibility getVisibility() const { return visibility_; }
  bool isHidden() const { return visibility_ == Visibility::hidden; }
  virtual void setVisibility(Visibility visibility) { visibility_ = visibility; }
  // A second reason not to be shown: it lies inside of something collapsed.
  bool isSuppressed() const { return suppressed_; }
  virtual void setSuppressed(bool suppressed) { suppressed_ = suppressed; }

  // What it stands for (a node, a box, itself) when the rectangle hits it, else null.
  virtual KlObject* identify(const RectWd& /*rect*/) { return nullptr; }
  // Grids, lines and containers can be told to let the mouse pass.
  bool isIdentifiable() const { return identifiable_; }
  void setIdentifiable(bool identifiable) { identifiable_ = identifiable; }

  // 0: drawn with its band. Others: by the chart, before the bands (below 0) or after them.
  // Once the object is in a chart, YcChart::setObjectPriority changes it.
  int16_t getDrawingPriority() const { return priority_; }
  void setDrawingPriority(int16_t priority) { priority_ = priority; }
  // What its kind adds to ten times the priority that callers give; required.
  virtual int getRelativePriority() const;

  // A band calls these three in turn. With a drawing priority `draw` does nothing.
  virtual void beginDraw() {}
  virtual void draw(YcView& view, YcBand& band);
  virtual void endDraw() {}
  // The chart calls this one, with the part of the world that it paints.
  virtual void drawPrioritized(YcView& view, const RectWd& /*painted*/) { drawItself(view); }
  virtual void drawItself(YcView& /*view*/) {}
  // Without one of its own the default highlight.
  virtual YcHilite* getHilite() const;
  // The bounding box, for views that show outlines only. Colour −1: no fill.
  void drawOutline(YcView& view, int32_t lineColor, int32_t fillColor) const;

  // Marking. The setters answer Result::outOfRange for what an object cannot be given, else 0.
  // They repaint a marked band; repainting the object is the caller's business.
  virtual MarkType getMarkType() const { return markType_; }
  MarkType getOwnMarkType() const { return markType_; }  // byFormat stays byFormat
  bool isMarked() const { return getMarkType() != MarkType::none; }
  int setMarkType(MarkType type);
  BandMarking getBandMarking() const { return bandMarking_; }
  int setBandMarking(BandMarking marking);
  // Table cells have a highlight of their own for it. May be null.
  virtual YcHilite* getMarkingHilite(YcChart& chart) const;
  // Around or over the rectangle, if the view shows marks. byFormat: the object's own type.
  void drawMarking(YcView& view, const RectWd& rect, MarkType type = MarkType::byFormat) const;
  // The same, but handles are left to the view, which draws them on top of all objects.
  void drawOrDeferMarking(YcView& view, const RectWd& rect, MarkType type);

  // Containers that are placed relative to this object. It holds them, and they know it as their
  // reference object. The results tell whether anything changed.
  bool attachObject(YcFreeOC* container);  // takes it from the object that had it
  bool detachObject(YcFreeOC* container);
  bool detachAllObjects();
  std::vector<YcFreeOC*> getAttachedObjects() const;
  YcFreeOC* getFirstAttachedObject();
  YcFreeOC* getNextAttachedObject();
  // Widens the box by theirs; it is not plain any more when that changed it.
  void extendByAttachedObjects(UpdateBox& update) const;

  void fields(Fields& fields) override;

 protected:
  void invalidateMarkedBand() const;

 private:
  KlSystem* system_;         // not held
  Ref<KlOrdCltn> attached_;  // null until the first one
  MarkType markType_ = MarkType::none;
  BandMarking bandMarking_ = BandMarking::none;
  int16_t priority_ = 0;
  Visibility visibility_ = Visibility::shown;
  bool suppressed_ = false;
  bool identifiable_ = true;
};

}  // namespace engine
