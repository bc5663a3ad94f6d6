/*
 * Measures, places, searches, draws and stores the tree of rectangles that makes a format's
 * layout. calcMinimalExt works from the leaves up and leaves in each size what a partition needs;
 * adjustExtension then works from the top down, adds the extra room to those sizes and sets the
 * positions. A second placing needs a new measurement first, or the extra would be added twice.
 * Containers hold their children, while a child's pointers to parent and format are plain ones,
 * which add, replace, setFormat and the destructor keep up.
 */
#include "engine/formats/partition.h"

#include <algorithm>

#include "canvas/painter.h"
#include "engine/formats/format.h"
#include "engine/formats/format_system.h"
#include "engine/formats/highlight.h"
#include "engine/formats/shapes/shape.h"
#include "engine/formats/stored_values.h"
#include "foundation/core/rounding.h"

namespace engine {
namespace {

bool isFiller(const YcFmtPartition& partition) { return partition.isA() == YcFmtFiller::classId; }

// How the children of a container share the room that none of them needs.
class Shares {
 public:
  // Must be built before a child is placed, since it sums the measured sizes. countChildren
  // reports an empty container, so that children_ is no zero divisor later.
  Shares(const YcFmtContainer& container, int32_t extra)
      : axis_(container.orientation), extra_(extra), children_(container.countChildren()) {
    for (const Ref<YcFmtPartition>& child : container.getChildren()) {
      if (isFiller(*child)) ++fillers_;
      needed_ += along(child->size, axis_);
    }
    const YcFormat* const format = container.getFormat();
    proportional_ = extra != 0 && needed_ > 0 && format &&
                    YcFormatSystem::of(format->getSystem()).spaceDistribution ==
                        SpaceDistribution::proportional;
  }

  // What the divisions leave over goes to nobody.
  int32_t of(const YcFmtPartition& child) const {
    // Fillers take all: 100 among three gives 33 each and the fields nothing. Without fillers,
    // fields of 100 and 300 share 40 as 20 and 20, or proportionally as 10 and 30.
    if (fillers_ > 0) return isFiller(child) ? extra_ / fillers_ : 0;
    if (!proportional_) return extra_ / children_;
    return boundedLength(
        truncToInt32(float(along(child.size, axis_)) / float(needed_) * float(extra_)));
  }

 private:
  Axis axis_;
  int32_t extra_;
  int children_;
  int fillers_ = 0;
  int64_t needed_ = 0;
  bool proportional_ = false;
};

}  // namespace

// YcFmtPartition

void YcFmtPartition::setFormat(YcFormat* format) {
  // add passes no format on, so this must follow once the tree is complete.
  forEachPartition(*this, [format](YcFmtPartition& partition) { partition.format_ = format; });
}

RectWd YcFmtPartition::getRect(PointWd origin) const {
  const int64_t x = int64_t(origin.x) + position.x;
  const int64_t y = int64_t(origin.y) + position.y;
  return {limited(x), limited(y), limited(x + size.width), limited(y + size.height)};
}

void YcFmtPartition::adjustExtension(PointWd corner, SizeWd extra) {
  position = corner;
  for (const Axis axis : bothAxes) {
    along(size, axis) = boundedLength(int64_t(along(size, axis)) + along(extra, axis));
  }
}

YcFmtLeaf* YcFmtPartition::identify(const RectWd& rect) {
  for (const Ref<YcFmtPartition>& child : getChildren()) {
    if (YcFmtLeaf* const hit = child->identify(rect)) return hit;
  }
  return nullptr;
}

Sides<bool> YcFmtPartition::getEdgeMask() const {
  Sides<bool> edges{true, true, true, true};
  // Climbs as long as the parent belongs to the same region; an edge once lost stays lost. In
  // "($00//$01)--$02", $00 loses the right edge to $01 and its group the bottom one to $02, which
  // leaves left and top.
  for (const YcFmtPartition* part = this; part->parent_ && part->parent_->region == region;
       part = part->parent_) {
    const auto siblings = part->parent_->getChildren();
    const bool stacked = part->parent_->orientation == Axis::y;
    if (siblings.front() != part) (stacked ? edges.top : edges.left) = false;
    if (siblings.back() != part) (stacked ? edges.bottom : edges.right) = false;
  }
  return edges;
}

uint32_t YcFmtPartition::getEdgeCode() const {
  Sides<bool> lines = region == FormatRegion::frame ? getEdgeMask() : Sides<bool>{};
  const bool lineOfParent = parent_ && parent_->separationLine;
  // Its own line lies towards its next sibling, the line of its parent, which follows the other
  // axis, on the remaining side. With orientation y its own is on the right and the parent's at
  // the bottom.
  lines.right |= orientation == Axis::y ? separationLine : lineOfParent;
  lines.bottom |= orientation == Axis::x ? separationLine : lineOfParent;

  uint32_t code = lines.left ? insetLeft : insetVisibleLeft;
  code |= lines.top ? insetTop : insetVisibleTop;
  if (lines.right) code |= insetRight;
  if (lines.bottom) code |= insetBottom;
  return code;
}

void YcFmtPartition::drawSeparationLine(const FormatPaint& paint) const {
  if (!separationLine) return;
  const Axis axis = across(orientation);  // along which the next sibling follows
  const bool evenIfEmpty = isFiller(*this) && format_->getKind() == FormatKind::box;
  // A partition without length has no line, but for a filler in a box format.
  if (along(size, axis) == 0 && !evenIfEmpty) return;
  const YcFramePartition* const frame = format_->getFramePartition();
  // Where the partition ends with the frame, perhaps because a filler behind it got no room, its
  // line would fall on the frame's edge.
  if (frame && along(getRect(), axis).to == along(frame->getRect(), axis).to) return;

  paint.painter.setLineAttributes(paint.hilite.getSeparatorLineStyle(paint.record));
  const RectDv box =
      paint.painter.rectWdToDv(getRect(paint.origin), insetVisibleLeft | insetVisibleTop);
  const PointDv start = axis == Axis::x ? PointDv{box.x2, box.y1} : PointDv{box.x1, box.y2};
  paint.painter.drawLineDv(start, {box.x2, box.y2});
}

void YcFmtPartition::fields(Fields& f) {
  auto direction = static_cast<int8_t>(orientation);
  f.i8(direction).i32(separationLine);
  orientation = direction == static_cast<int8_t>(Axis::y) ? Axis::y : Axis::x;
  storedLengths(f, size.height, size.width, position.x, position.y);
  // Older files hold no region, and the member's default would claim that the partition stands
  // before the frame.
  if (f.loading()) region = FormatRegion::unknown;
  f.since(15, 10, 1997).i32(region);
}

// YcFmtContainer

YcFmtContainer::~YcFmtContainer() noexcept {
  for (const Ref<YcFmtPartition>& child : children_) {
    // A child that others still hold outlives the container, and one that was added elsewhere
    // since has a new parent that must stay.
    if (child->parent_ == this) child->parent_ = nullptr;
  }
}

void YcFmtContainer::add(Ref<YcFmtPartition> child) {
  child->parent_ = this;
  children_.push_back(std::move(child));
}

void YcFmtContainer::replace(const YcFmtPartition& child, Ref<YcFmtPartition> other) {
  // The child must be one of this container, since the result of find is dereferenced at once.
  // This place may hold the last reference to it, so all that is read from it comes before the
  // assignment.
  Ref<YcFmtPartition>& place = *std::find(children_.begin(), children_.end(), &child);
  other->orientation = child.orientation;
  other->region = child.region;
  other->separationLine = child.separationLine;
  other->parent_ = this;
  other->format_ = child.format_;
  place->parent_ = nullptr;
  place->format_ = nullptr;
  place = std::move(other);
}

int YcFmtContainer::countChildren() const {
  if (children_.empty()) {
    fail(Result::emptyContainer, this, "YcFmtContainer::adjustExtension:childCount==0");
  }
  return static_cast<int>(children_.size());
}

void YcFmtContainer::calcMinimalExt() {
  int64_t length = 0;
  int32_t breadth = 0;
  for (const Ref<YcFmtPartition>& child : children_) {
    child->calcMinimalExt();
    length += along(child->size, orientation);
    breadth = std::max(breadth, along(child->size, across(orientation)));
  }
  along(size, orientation) = boundedLength(length);
  along(size, across(orientation)) = breadth;
}

void YcFmtContainer::adjustExtension(PointWd corner, SizeWd extra) {
  // Called for its error alone, before position or size change.
  countChildren();
  YcFmtPartition::adjustExtension(corner, extra);
  placeChildren(corner, size, along(extra, orientation));
}

void YcFmtContainer::placeChildren(PointWd corner, SizeWd room, int32_t extra) {
  const Shares shares(*this, extra);
  const Axis crosswise = across(orientation);
  for (const Ref<YcFmtPartition>& child : children_) {
    SizeWd growth;
    // Read before the child grows, as the share depends on its measured size; the cursor below
    // needs the grown one. With 100 extra in equal shares, children of 200 and 300 grow to 250 and
    // 350, the second starting 250 after the first.
    along(growth, orientation) = shares.of(*child);
    along(growth, crosswise) = along(room, crosswise) - along(child->size, crosswise);
    child->adjustExtension(corner, growth);
    int32_t& cursor = along(corner, orientation);
    cursor = boundedLength(int64_t(cursor) + along(child->size, orientation));
  }
}

// YcFramePartition

YcFramePartition::YcFramePartition() : shape_(createFrameShape(shapeType_)) {}

YcFramePartition::~YcFramePartition() noexcept = default;

void YcFramePartition::setShapeType(FrameShape type) {
  // Made first, so that an unknown type leaves shape_ and shapeType_ as they were.
  shape_ = createFrameShape(type);
  shapeType_ = type;
}

void YcFramePartition::calcMinimalExt() {
  YcFmtContainer::calcMinimalExt();
  // The base has put the need of the children into size; the shape turns it into the outer size.
  size = shape_->calcMinimalExt(size);
}

void YcFramePartition::adjustExtension(PointWd corner, SizeWd extra) {
  countChildren();
  // Not the container's version, which would place the children over the whole frame. They share
  // only what the inner area has beyond the shape's inner extent: with 580 against 500 that is 80.
  YcFmtPartition::adjustExtension(corner, extra);
  const InnerArea inner = shape_->adjustExtension(size);
  placeChildren({corner.x + inner.offset.x, corner.y + inner.offset.y}, inner.size,
                along(inner.size, orientation) - along(shape_->getInnerExtent(), orientation));
}

PointWd YcFramePartition::getPortPoint(PortCode port) const {
  const PointWd point = shape_->getPortPosition(size, port);
  return {position.x + point.x, position.y + point.y};
}

void YcFramePartition::fields(Fields& f) {
  YcFmtContainer::fields(f);
  f.i16(shapeType_).required(shape_);
  f.since(6, 6, 1994).i32(drawShape);
}

// Leaves

YcFmtLeaf* YcFmtLeaf::identify(const RectWd& rect) {
  // Compares in the format's coordinates, without the origin of a drawing.
  return overlaps(rect, getRect()) ? this : nullptr;
}

void YcFmtLeaf::copyAttributesTo(YcFmtLeaf& target) const {
  target.columnSpan = columnSpan;
  target.effect3D = effect3D;
}

void YcFmtLeaf::drawLeafFrame(const FormatPaint& paint) const {
  if (effect3D != Effect3D::raised) return;
  paint.painter.draw3DFrameWd(getRect(paint.origin), getEdgeCode() | raisedFrame);
}

void YcFmtLeaf::fields(Fields& f) {
  YcFmtPartition::fields(f);
  f.required(name_);
  f.since(2, 7, 1993).i32(columnSpan);
  f.since(22, 11, 1995).i16(effect3D);
}

std::vector<YcFmtLeaf*> leavesOf(YcFmtPartition& top) {
  std::vector<YcFmtLeaf*> leaves;
  forEachPartition(top, [&](YcFmtPartition& partition) {
    if (auto* const leaf = dynamic_cast<YcFmtLeaf*>(&partition)) leaves.push_back(leaf);
  });
  return leaves;
}

void YcFmtFiller::drawLines(const FormatPaint& paint) {
  // Only a filler without room in both directions stops here; one of 0 × 80 goes on, and in a box
  // format its line may still be drawn.
  if (size == SizeWd{}) return;
  drawSeparationLine(paint);
  drawLeafFrame(paint);
}

}  // namespace engine
