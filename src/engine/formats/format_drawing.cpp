/*
 * Draws a format in layers and tells where its ports and hot regions lie. draw does the frame with
 * its fields first and then the partitions outside it, with calls to the frame's shape before,
 * between and after. The port methods start from the frame's port points; without a frame they
 * return empty values or plain side ports.
 */
#include <algorithm>

#include "engine/formats/format.h"
#include "engine/formats/hot_regions.h"
#include "engine/formats/partition.h"
#include "engine/formats/shapes/shape.h"
#include "foundation/core/guards.h"

// What a format shows, and where links and the mouse meet it.
namespace engine {
namespace {

template <class Visit>
void visitAllBut(const YcFmtPartition* left, YcFmtPartition& partition, Visit visit) {
  // Leaves out the whole subtree of left; null leaves out nothing. Children come before the group
  // that holds them.
  if (&partition == left) return;
  for (const Ref<YcFmtPartition>& child : partition.getChildren()) visitAllBut(left, *child, visit);
  visit(partition);
}

// No background covers a text of its neighbour, and no text a line.
TextCut drawPartitions(YcFmtPartition& top, const YcFmtPartition* left, const FormatPaint& paint) {
  TextCut worst = TextCut::none;
  visitAllBut(left, top, [&](YcFmtPartition& part) { part.drawBackground(paint); });
  visitAllBut(left, top,
              [&](YcFmtPartition& part) { worst = std::max(worst, part.drawContents(paint)); });
  visitAllBut(left, top, [&](YcFmtPartition& part) { part.drawLines(paint); });
  return worst;
}

// Of the port that lies so far along a side.
int offsetAt(int32_t way, int32_t length) {
  constexpr int64_t half = PortCode::maxOffset;
  // Maps 0 to length onto -maxOffset to +maxOffset: a way of 50 on a length of 200 gives half / 2
  // - half, a quarter along the side. A length of zero is divided as 1.
  return static_cast<int8_t>(way * 2 * half / (length == 0 ? 1 : length) - half);
}

}  // namespace

TextCut YcFormat::draw(const FormatPaint& paint) const {
  // A call that comes back to this format while it is being drawn ends here. Restore resets the
  // flag on leaving the function.
  if (leaves_.empty() || isBeingDrawn_) return TextCut::none;
  const Restore drawing(isBeingDrawn_, true);
  const auto drawShape = [&](ShapeCall call) {
    if (!frame_ || !frame_->drawShape) return;
    frame_->getShape().draw(paint, *this, frame_->getRect(paint.origin), call);
  };
  drawShape(ShapeCall::beforeFields);
  const TextCut inFrame = frame_ ? drawPartitions(*frame_, nullptr, paint) : TextCut::none;
  drawShape(ShapeCall::afterFrameFields);
  const TextCut around = drawPartitions(*root_, frame_, paint);
  drawShape(ShapeCall::last);
  return std::max(inFrame, around);
}

TextCut YcFormat::measure(const FormatPaint& paint) const {
  TextCut worst = TextCut::none;
  for (YcFmtLeaf* const leaf : leaves_) worst = std::max(worst, leaf->measureContents(paint));
  return worst;
}

Sides<int32_t> YcFormat::getPortPosition(PortCode forX, PortCode forY) const {
  if (!frame_) return {};
  // The result holds the distances to all four edges: with a total width of 1000 and x at 300, the
  // left and right ones are 300 and 700.
  const int32_t x = frame_->getPortPoint(forX).x;
  const int32_t y = frame_->getPortPoint(forY).y;
  return {x, y, getTotalWidth() - x, getTotalHeight() - y};
}

PointWd YcFormat::getPortOffset(PortCode port) const {
  if (!frame_) return {};
  PointWd point = frame_->getPortPoint(port);
  constexpr Sides<FormatRegion> regions{FormatRegion::before, FormatRegion::above,
                                        FormatRegion::after, FormatRegion::below};
  const bool besideFrame = std::ranges::any_of(
      leaves_, [&](const YcFmtLeaf* leaf) { return leaf->region == regions[port.side()]; });
  if (portsAtFrame || !besideFrame) return point;

  // Only the coordinate across the port's side moves, to the edge of the inner area: with a left
  // margin of 10 and an inner width of 200, a port on the right gets x 210, one on the left 10.
  const Axis outwards = port.isTopOrBottom() ? Axis::y : Axis::x;
  along(point, outwards) = along(PointWd{getLeftMargin(), getTopMargin()}, outwards) +
                           (port.outwardSign() > 0 ? along(innerSize_, outwards) : 0);
  return point;
}

YcFormat::FieldPorts YcFormat::getFirstFieldPortCodes() const {
  if (noFieldPorts || !frame_ || frame_->getChildren().empty()) {
    return {PortCode(Side::right), PortCode(Side::top)};
  }
  // The ports lie at the far edges of the first child; one as high as the frame gives +maxOffset
  // on the right side.
  const SizeWd first = frame_->getChildren().front()->size;
  return {PortCode(Side::right, offsetAt(first.height, frame_->size.height)),
          PortCode(Side::top, offsetAt(first.width, frame_->size.width))};
}

std::optional<int> YcFormat::getHotRegionCode(const YcActivationSchema& schema,
                                              PointWd point) const {
  return schema.identifyRegion(point, innerSize_, getMargins());
}

}  // namespace engine
