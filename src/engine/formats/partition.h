#pragma once

#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

#include "engine/core/geometry.h"
#include "engine/formats/paint.h"
#include "foundation/core/text.h"
#include "vocabulary/field.h"

namespace engine {

class PortCode;
class YcFmtContainer;
class YcFmtLeaf;
class YcFormat;
class YcShape;

// No measure within a format is larger, so that they can be added without care: 100 metres.
constexpr int32_t boundedLength(int64_t length) {
  return static_cast<int32_t>(std::clamp<int64_t>(length, -10'000'000, 10'000'000));
}

// Where a partition stands in the layout definition `before[above[frame]below]after`. The groups
// that hold several of these count as the first.
enum class FormatRegion : int32_t {
  unknown = 0,  // in files of before October 1997
  above = 1,
  frame = 2,
  below = 3,
  after = 4,
  before = 5,
};

// A rectangle of a format's layout: a field, a filler, or a group of them. A layout first measures
// the whole tree and then places it. Positions count from the format's top left corner.
class YcFmtPartition : public KlObject {
  KL_CLASS(1, YcFmtPartition::kind)

 public:
  static constexpr ClassId kind = 76;

  YcFmtPartition(const YcFmtPartition&) = delete;
  YcFmtPartition& operator=(const YcFmtPartition&) = delete;

  PointWd position;
  SizeWd size;
  // Along which axis its children follow each other. A leaf has the other one than its parent.
  Axis orientation = Axis::y;
  FormatRegion region = FormatRegion::before;
  bool separationLine = false;  // between it and its next sibling

  YcFormat* getFormat() const { return format_; }
  void setFormat(YcFormat* format);  // also of all below it
  YcFmtContainer* getParent() const { return parent_; }
  virtual std::span<const Ref<YcFmtPartition>> getChildren() const { return {}; }
  RectWd getRect(PointWd origin = {}) const;

  // Takes the size that it needs.
  virtual void calcMinimalExt() = 0;
  // Goes to a corner and grows beyond the measured size, or shrinks.
  virtual void adjustExtension(PointWd corner, SizeWd extra);

  // The first leaf that the rectangle overlaps, or null.
  virtual YcFmtLeaf* identify(const RectWd& rect);

  // A format draws the backgrounds of all its partitions, then their contents, then their lines.
  virtual void drawBackground(const FormatPaint&) {}
  virtual TextCut drawContents(const FormatPaint&) { return TextCut::none; }
  virtual void drawLines(const FormatPaint& paint) { drawSeparationLine(paint); }
  // What drawContents would answer; nothing is drawn.
  virtual TextCut measureContents(const FormatPaint&) { return TextCut::none; }

  // The edges of its region at which it lies.
  Sides<bool> getEdgeMask() const;
  // The painter's flags for a frame that keeps clear of the lines around this partition.
  uint32_t getEdgeCode() const;

  void fields(Fields& fields) override;

 protected:
  YcFmtPartition() = default;
  void drawSeparationLine(const FormatPaint& paint) const;

 private:
  friend class YcFmtContainer;

  YcFormat* format_ = nullptr;  // not held
  YcFmtContainer* parent_ = nullptr;
};

// Partitions side by side, or one below the other.
class YcFmtContainer : public YcFmtPartition {
  KL_CLASS(71, YcFmtPartition::kind)

 public:
  YcFmtContainer() = default;
  ~YcFmtContainer() noexcept override;

  std::span<const Ref<YcFmtPartition>> getChildren() const final { return children_; }
  void add(Ref<YcFmtPartition> child);
  // The other one takes over the child's place, orientation and separation line.
  void replace(const YcFmtPartition& child, Ref<YcFmtPartition> other);
  // Error emptyContainer without any.
  int countChildren() const;

  void calcMinimalExt() override;
  // Fillers share all the extra room along the orientation; without them the others do.
  void adjustExtension(PointWd corner, SizeWd extra) override;

 protected:
  void placeChildren(PointWd corner, SizeWd room, int32_t extra);

 private:
  std::vector<Ref<YcFmtPartition>> children_;
};

// The container inside the frame's shape.
class YcFramePartition : public YcFmtContainer {
  KL_CLASS(31, YcFmtPartition::kind)

 public:
  YcFramePartition();
  ~YcFramePartition() noexcept override;

  FrameShape getShapeType() const { return shapeType_; }
  YcShape& getShape() const { return *shape_; }
  void setShapeType(FrameShape type);  // with a new shape; error unknownShape changes nothing
  bool drawShape = true;               // labels of bars have none

  void calcMinimalExt() override;
  void adjustExtension(PointWd corner, SizeWd extra) override;
  void drawLines(const FormatPaint&) override {}

  // Where a link is attached, in the coordinates of the format.
  PointWd getPortPoint(PortCode port) const;

  void fields(Fields& fields) override;

 private:
  FrameShape shapeType_ = FrameShape::rectangle;
  Ref<YcShape> shape_;
};

// A partition with a name.
class YcFmtLeaf : public YcFmtPartition {
  KL_CLASS(1, YcFmtLeaf::kind, YcFmtPartition::kind)

 public:
  static constexpr ClassId kind = 80;

  const KlString& getName() const { return *name_; }
  void setName(std::u16string_view name) { name_ = make<KlString>(name); }
  virtual FieldKind getKind() const = 0;

  int32_t columnSpan = 1;  // of a table
  Effect3D effect3D = Effect3D::none;

  YcFmtLeaf* identify(const RectWd& rect) override;
  // All that both kinds of leaves have, but for name and place in the tree.
  virtual void copyAttributesTo(YcFmtLeaf& target) const;

  void fields(Fields& fields) override;

 protected:
  YcFmtLeaf() = default;
  virtual void drawLeafFrame(const FormatPaint& paint) const;  // when it is raised

 private:
  Ref<KlString> name_ = make<KlString>();
};

// Empty room. In a table row it gives its column to the field before it.
class YcFmtFiller : public YcFmtLeaf {
  KL_CLASS(67, YcFmtLeaf::kind, YcFmtPartition::kind)

 public:
  FieldKind getKind() const override { return FieldKind::filler; }
  void calcMinimalExt() override { size = {}; }
  void drawLines(const FormatPaint& paint) override;
};

std::vector<YcFmtLeaf*> leavesOf(YcFmtPartition& top);  // from left to right in the definition

// Visits a partition and all below it, parents first.
template <class Visit>
void forEachPartition(YcFmtPartition& partition, Visit&& visit) {
  visit(partition);
  for (const Ref<YcFmtPartition>& child : partition.getChildren()) forEachPartition(*child, visit);
}

}  // namespace engine
