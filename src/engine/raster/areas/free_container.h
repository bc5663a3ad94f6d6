#pragma once

#include <optional>
#include <string_view>

#include "canvas/pictures/free_object.h"
#include "engine/core/output/free_places.h"
#include "engine/formats/highlight.h"
#include "engine/graph/graph_object.h"
#include "foundation/tables/reference_object.h"
#include "vocabulary/container.h"

namespace engine {

// Shows a picture, a symbol, a box or a node anywhere in a chart, outside of its cells. It stands
// by itself, or is attached to another object and follows a point of that one's box. The chart
// draws it once it has a drawing priority.
class YcFreeOC : public YcGraphObject, public KlRObj {
  KL_CLASS(1023, 1023, 27)

 public:
  explicit YcFreeOC(KlSystem* system);
  ~YcFreeOC() noexcept override;
  ClassId getApiType() const override { return classId; }
  using YcGraphObject::getSystem;

  // Its owner; for that of a freely placed node, the node's. May be null.
  YcChart* getChart() const;

  KlFreeObject* getFreeObject() const { return object_.get(); }
  void setFreeObject(KlFreeObject* object);
  ExtentRule extentMode = ExtentRule::own;
  NinePoint originCode = NinePoint::center;  // the point of its box that lies at its position

  // YcGraphObject::attachObject sets it. It is not held.
  YcGraphObject* getReferenceObject() const { return reference_; }
  void setReferenceObject(YcGraphObject* object) { reference_ = object; }
  void detachFromReference();
  NinePoint referencePointCode = NinePoint::center;
  PointWd getReferencePoint() const;  // (0, 0) unless it is attached
  bool connectToReference = false;    // by a line

  // Of its frame and that line; null for neither.
  YcHilite* getHilite() const override { return hilite_.get(); }
  void setHilite(YcHilite* hilite) { hilite_ = hilite; }

  // Its priority while it is inserted is the base plus the relative one.
  int16_t priorityBase = 0;
  int getRelativePriority() const override { return 9; }
  bool hasPriority() const { return getDrawingPriority() != 0; }
  void insertIntoChart();
  void removeFromChart();
  void invalidate();  // with its marking

  // Where it is whole; outside of it nothing is drawn or identified. Zeros for none. It lies in the
  // chart as the screen shows that.
  const RectWd& getClipRect() const { return clipRect_; }
  void setClipRect(const RectWd& rect);
  bool clipToBox = false;  // on the screen

  int32_t hotRegionMargin = 100;
  bool reportFreeObject = false;  // a hit and a marking belong to what it shows

  // 0, Result::notFound without an object, wrongClass without a format, or unknownField.
  virtual int getFieldRect(RectWd& rect, std::u16string_view name) const = 0;
  virtual HotRegion identifyHotRegion(PointWd point) const = 0;

  YcBand* getRowOrColumn(Axis) const override { return nullptr; }
  YcBand* getRow() const override { return nullptr; }
  YcBand* getColumn() const override { return nullptr; }

  void fields(Fields& fields) override;

 private:
  void attachToLoaded();

  Ref<KlFreeObject> object_;
  HiliteSlot hilite_;
  YcGraphObject* reference_ = nullptr;
  RectWd clipRect_;
};

// A container with a position and a size. When it is attached, the position is an offset from the
// reference point.
class YcFreeRectOC : public YcFreeOC {
  KL_CLASS(1024, 1024, 1023, 27)

 public:
  explicit YcFreeRectOC(KlSystem* system, PointWd position = {}, SizeWd size = {});

  // As they are stored. `setPlacement` repaints, the others do not.
  PointWd getOffset() const { return position_; }
  SizeWd getOwnSize() const { return size_; }
  void setRect(PointWd offset, SizeWd size);
  void setPlacement(ContainerValues mode, PointWd position, SizeWd size);
  // In the world, and in the size that its object gives it. An edge can move it: see FreePlaces.
  PointWd getPosition() const { return getPlace().position; }
  PointWd getOwnPosition() const;  // whatever the page
  void setPosition(PointWd position);
  SizeWd getSize() const;
  int32_t getWidth() const override { return getSize().width; }
  int32_t getHeight() const override { return getSize().height; }

  RectWd getBoundingBox() const override;
  UpdateBox getUpdateBox() const override;

  KlObject* identify(const RectWd& rect) override;
  HotRegion identifyHotRegion(PointWd point) const override;
  // For a box: what the field under the rectangle answers, or null, and the field's name.
  KlObject* identifyField(KlPainter& painter, const RectWd& rect, KlString& name) const;
  int getFieldRect(RectWd& rect, std::u16string_view name) const override;

  void drawItself(YcView& view) override;

  void fields(Fields& fields) override;

 private:
  FreePlaces::Place getPlace() const;
  bool needsPageClip(const YcChart& chart, const RectWd& box) const;
  void drawFrame(KlPainter& painter, const RectWd& box) const;

  PointWd position_;
  SizeWd size_;
};

}  // namespace engine
