/*
 * Lays out a label format inside and around a bar, in coordinates whose origin is the bar's top
 * left corner, so what stands left of it or above it has negative positions. The frame takes the
 * bar's size and splits it among its members; then each enclosing group puts its other members
 * around the bar, from the inside outwards. The sizes found in the partitions are read as their
 * natural ones and then overwritten, so they have to be measured before each run.
 */
#include "engine/layers/labels/label_layout.h"

#include <algorithm>
#include <ranges>
#include <vector>

#include "engine/formats/fields/text_field.h"
#include "engine/layers/labels/width_sharing.h"
#include "engine/layers/layer_format.h"
#include "foundation/core/kind_cast.h"

namespace engine {
namespace {

using Partitions = std::span<const Ref<YcFmtPartition>>;

void setRect(YcFmtPartition& partition, PointWd corner, SizeWd size) {
  partition.position = corner;
  partition.size = size;
}

YcTextField* asText(YcFmtPartition& partition) {
  return partition.isA() == YcTextField::classId ? static_cast<YcTextField*>(&partition) : nullptr;
}

bool isSymbolField(const YcFmtPartition& partition) {
  const auto* const leaf = kindCast<const YcFmtLeaf>(&partition);
  return leaf && leaf->getKind() == FieldKind::symbol;
}

// Lowers the font of a text until one line, or with `allLines` all of them, fit into its height.
void fitFont(YcFmtPartition& partition, bool allLines) {
  YcTextField* const text = asText(partition);
  if (!text) return;
  // Needs the final size of the text. A height of 600 with margins of 50 above and below leaves
  // 500, so two lines get 250 each. The lower bounds of 1 prevent a division by zero and a font
  // height below 1.
  const int32_t room = text->size.height - text->margins.top - text->margins.bottom;
  text->setFontHeightWd(std::max(room / (allLines ? std::max(text->getLineCount(), 1) : 1), 1));
}

// Serves a single run, since the right end found for a bar is not reset.
class LabelPlacer {
 public:
  LabelPlacer(YcLayerFormat& format, const LabelledBar& bar)
      : format_(format),
        bar_(bar.size),
        record_(bar.record),
        node_(bar.node),
        roomForLinks_(bar.roomForLinks) {}

  // From the frame outwards: each group that holds it puts its other members around it.
  void run() {
    YcFmtPartition* middle = format_.getFramePartition();
    fill(*middle, {0, 0}, bar_);
    for (; middle->getParent(); middle = middle->getParent()) {
      YcFmtContainer& group = *middle->getParent();
      const Partitions members = group.getChildren();
      // Members before the inner partition go left or above, those after it right or below.
      const std::size_t index =
          std::ranges::find(members, middle, &Ref<YcFmtPartition>::get) - members.begin();
      if (group.orientation == Axis::x) {
        placeLeftAndRight(members.first(index), members.subspan(index + 1));
      } else {
        placeAboveAndBelow(members.first(index), members.subspan(index + 1));
      }
      // Follows the placement, as the group becomes the rectangle around its placed members and
      // then the middle of the next group.
      RectWd all = middle->getRect();
      for (const Ref<YcFmtPartition>& member : members) all = unite(all, member->getRect());
      setRect(group, {all.x1, all.y1}, {widthOf(all), heightOf(all)});
    }
  }

 private:
  void placeLeftAndRight(Partitions left, Partitions right) {
    int32_t x = -roomForLinks_.left;
    // Backwards, so that the last member is next to the bar: with 100 for links and widths of 300
    // and 200, the second begins at -300 and the first at -600.
    for (const auto& partition : std::views::reverse(left)) {
      x -= partition->size.width;
      placeBeside(*partition, x);
    }
    // Rows that an inner group put above or below may have moved the right end: a bar of 1000 with
    // 100 for links gives 1100, but with a row of 1500 it is 1500.
    x = std::max(rightEnd_, bar_.width + roomForLinks_.right);
    for (const auto& partition : right) {
      placeBeside(*partition, x);
      x += partition->size.width;
    }
  }

  void placeAboveAndBelow(Partitions above, Partitions below) {
    int32_t y = 0;
    for (const auto& partition : std::views::reverse(above)) {
      y -= partition->size.height;
      placeAlong(*partition, y);
    }
    y = bar_.height;
    for (const auto& partition : below) {
      placeAlong(*partition, y);
      y += partition->size.height;
    }
  }

  // A field, or a stack of them, at an end of the bar.
  void placeBeside(YcFmtPartition& partition, int32_t x) {
    const bool fitted = format_.heightMode == LabelExtent::ofBar;
    const int32_t width = partition.size.width;
    const int32_t height = fitted ? bar_.height : partition.size.height;
    // Centred on the bar: a field 600 high at a bar of 400 begins at -100.
    setRect(partition, {x, (bar_.height - height) / 2}, {width, height});
    if (fitted) fitFont(partition, false);

    const Partitions stack = partition.getChildren();
    int32_t y = partition.position.y;
    for (const auto& field : stack) {
      // Divided inside the loop, so that a field without members causes no division by zero. A
      // height of 400 for three gives 133 each, and the remainder stays free at the bottom.
      const auto share = static_cast<int32_t>(height / std::ssize(stack));
      setRect(*field, {x, y}, {width, fitted ? share : field->size.height});
      if (fitted) fitFont(*field, false);
      y += field->size.height;
    }
  }

  // A field, or a row of them, above or below the bar.
  void placeAlong(YcFmtPartition& partition, int32_t y) {
    const bool ownWidth = format_.widthMode == LabelExtent::ofText;
    const auto* const field = dynamic_cast<YcFmtField*>(&partition);
    const bool followsContent = field && field->isContentDriven();
    int32_t width = ownWidth ? partition.size.width : bar_.width;
    // With a bar of 1000, a natural width of 1400 is kept in the text mode, while one of 600 grows
    // to 1000.
    if (followsContent) width = std::max(width, bar_.width);

    // Such a field may be wider than the bar without pushing those on the right aside.
    const bool floats = followsContent && format_.heightMode == LabelExtent::ofBar;
    const int32_t x = floats && asText(partition) ? alignedX(*field, width) : 0;
    if (!floats) rightEnd_ = std::max(rightEnd_, width);
    setRect(partition, {x, y}, {width, partition.size.height});
    if (!partition.getChildren().empty()) fillOuterRow(partition);
  }

  // The width passed in is at least that of the bar, so the result is zero or negative: 1400 over
  // a bar of 1000 gives -400 for right and -200 for center.
  int32_t alignedX(const YcFmtField& field, int32_t width) const {
    if (field.horAlignment == HorizontalAlignment::right) return bar_.width - width;
    return field.horAlignment == HorizontalAlignment::center ? (bar_.width - width) / 2 : 0;
  }

  void fillOuterRow(YcFmtPartition& row) {
    const Partitions fields = row.getChildren();
    const bool equalShares = format_.distributionMode == LabelDistribution::none &&
                             format_.widthMode == LabelExtent::ofBar;
    const auto share = static_cast<int32_t>(row.size.width / std::ssize(fields));
    // The natural widths have to be read before the loop overwrites them. Equal shares round down,
    // so 1000 for three fields gives 333 each.
    const std::vector<int32_t> widths =
        equalShares ? std::vector(fields.size(), share) : widthsInRow(fields, row.size.width);
    PointWd at = row.position;
    for (std::size_t i = 0; i < fields.size(); at.x += widths[i++]) {
      setRect(*fields[i], at, {widths[i], row.size.height});
    }
  }

  // Inside of the frame everything takes the room that it is given.
  void fill(YcFmtPartition& partition, PointWd at, SizeWd room) {
    setRect(partition, at, room);
    const Partitions members = partition.getChildren();
    if (members.empty()) return;

    if (partition.orientation == Axis::y) {
      const auto share = static_cast<int32_t>(room.height / std::ssize(members));
      for (const auto& member : members) {
        // In a stack a symbol keeps its own width, while other members span the room.
        fill(*member, at, {isSymbolField(*member) ? member->size.width : room.width, share});
        fitFont(*member, true);
        at.y += share;
      }
      return;
    }
    const std::vector<int32_t> widths = widthsInRow(members, room.width);
    const bool distributed = format_.distributionMode != LabelDistribution::none;
    for (std::size_t i = 0; i < members.size(); at.x += widths[i++]) {
      fill(*members[i], at, {widths[i], room.height});
      fitFont(*members[i], format_.perLineDivision || !distributed);
    }
  }

  std::vector<int32_t> widthsInRow(Partitions members, int32_t total) const {
    return format_.distributionMode == LabelDistribution::none
               ? proportionalWidths(members, total)
               : shareWidth(claimsOf(members), total, format_.distributionMode);
  }

  static std::vector<int32_t> proportionalWidths(Partitions members, int32_t total) {
    int64_t natural = 0;
    for (const auto& member : members) natural += member->size.width;
    std::vector<int32_t> widths;
    for (const auto& member : members) {
      const int32_t own = member->size.width;
      const bool keeps = natural == 0 || isSymbolField(*member);
      // Widths of 300, 600 and 300 in a total of 600 become 150, 300 and 150. Symbols count in the
      // sum but keep their width. The product is formed in 64 bits, as it may exceed 32.
      widths.push_back(keeps ? own : limited(int64_t{total} * own / natural));
    }
    return widths;
  }

  std::vector<WidthClaim> claimsOf(Partitions members) const {
    // Members that are not fields, such as nested groups, rank with the lowest field. Of texts
    // with priorities 0, 0 and 5 only the last claims a minimum width, unless the mode puts texts
    // first.
    int32_t lowest = INT32_MAX;
    for (const auto& member : members) {
      if (const auto* field = dynamic_cast<YcFmtField*>(member.get())) {
        lowest = std::min(lowest, field->priority);
      }
    }
    std::vector<WidthClaim> claims;
    for (const auto& member : members) {
      const auto* const field = dynamic_cast<YcFmtField*>(member.get());
      WidthClaim claim{.natural = member->size.width,
                       .priority = field ? field->priority : lowest,
                       .symbol = isSymbolField(*member)};
      if (YcTextField* const text = asText(*member)) {
        const bool asked =
            claim.priority > lowest || format_.distributionMode == LabelDistribution::textsFirst;
        if (asked) claim.least = text->isUpright() ? claim.natural : widthNeededBy(*text);
      }
      claims.push_back(claim);
    }
    return claims;
  }

  int32_t widthNeededBy(YcTextField& text) const {
    if (!text.isContentDriven()) text.forgetTextWidth();  // it may be that of another node
    return text.getMinimalWidth(record_, nullptr, node_) + text.margins.left + text.margins.right;
  }

  YcLayerFormat& format_;
  const SizeWd bar_;
  const DataRecord* const record_;
  YcGraphObject* const node_;
  const Sides<int32_t> roomForLinks_;
  // Initialised from the bar's size, so it has to be declared after that.
  int32_t rightEnd_ = bar_.width;  // where the fields on the right begin
};

}  // namespace

void placeLabel(YcLayerFormat& format, const LabelledBar& bar) { LabelPlacer(format, bar).run(); }

}  // namespace engine
