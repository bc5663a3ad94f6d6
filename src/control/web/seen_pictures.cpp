#include "control/web/seen_pictures.h"

#include <algorithm>

#include "app/data/record.h"
#include "app/grouping/rows/logic_node.h"
#include "app/interaction/bars/rows/row_pointing.h"
#include "app/interaction/base/mouse_input.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/nodes/node_placement.h"
#include "app/model/links/link.h"
#include "app/views/bar_view.h"
#include "app/views/pointing.h"
#include "app/views/scrolling.h"

namespace gantt::detail {
namespace {

constexpr std::size_t kMostPictures = 16;
constexpr int kNear = 4;

using Layout = SeenPicture::Layout;

// Null where there is none. One that has gone is like no other.
template <class Part>
bool isSame(const Part* then, const Part* now) {
  if (!then || !now) return then == now;
  return then->record.get() && then->record.get() == now->record.get();
}

template <class Pictures>
auto positionOf(const std::string& name, Pictures& pictures) {
  return std::ranges::find_if(pictures, [&](const auto& one) { return one.name.text == name; });
}

}  // namespace

Layout Layout::of(RyBarView& view) {
  constexpr RyBarChartComponent kDiagram = RyBarChartComponent::Diagram;
  Layout layout{.map = PictureMap::of(view),
                .diagram = view.getViewComponent(kDiagram).getViewRect().inner};
  const auto [left, top, width, height] = layout.diagram;
  layout.firstDate = dateAtPixel(view, left);
  layout.lastDate = dateAtPixel(view, left + width);
  RyBarChart& chart = view.getChart();
  const std::optional<PaneMap> pane = PaneMap::of(view, kDiagram);
  if (!pane) return layout;
  for (int y = top; y < top + height;) {
    const std::optional<PointedRow> at = rowAt(view, kDiagram, {left, y});
    if (!at) break;
    const int bottom = pane->pixelOf(pointOfRow(chart, at->row, CellAnchor::end)).y;
    if (bottom <= y) break;  // below the last one
    const std::vector<RyLogicNode*> owners = chart.placement().getOwnersOfRow(at->row);
    if (!owners.empty()) layout.rows.push_back({y, bottom, owners.front()->getRecord()});
    for (GfNode* const node : chart.placement().getNodesInRow(at->row)) {
      const auto* const bar = dynamic_cast<RyLogicNode*>(node);
      const auto first = node->getCoord(chart.getGfChart(), BoxMeasure::topLeft);
      const auto last = node->getCoord(chart.getGfChart(), BoxMeasure::bottomRight);
      if (!bar || !first || !last) continue;
      const Point from = pane->pixelOf(*first), to = pane->pixelOf(*last);
      if (to.x < left || from.x >= left + width) continue;
      layout.bars.push_back(
          {{from.x, from.y, to.x - from.x + 1, to.y - from.y + 1}, bar->getRecord()});
    }
    y = bottom;
  }
  return layout;
}

void SeenPictures::keep(SeenPicture picture, const std::string& seen) {
  std::erase_if(pictures_,
                [&](const SeenPicture& one) { return one.name.text == picture.name.text; });
  for (SeenPicture& one : pictures_) {
    if (one.name.text != seen) one.sums.reset();
  }
  if (pictures_.size() == kMostPictures) {
    const bool isFirstSeen = pictures_.front().name.text == seen;
    pictures_.erase(pictures_.begin() + (isFirstSeen ? 1 : 0));
  }
  pictures_.push_back(std::move(picture));
}

std::size_t SeenPictures::bytes() const {
  std::size_t bytes = 0;
  for (const SeenPicture& one : pictures_) {
    bytes += sizeof one + one.layout->bytes() / one.layout.use_count();
    if (one.sums) bytes += one.sums->bytes();
  }
  return bytes;
}

const SeenPicture* SeenPictures::find(const std::string& name) const {
  const auto found = positionOf(name, pictures_);
  return found == pictures_.end() ? nullptr : &*found;
}

std::vector<platform::Rect> SeenPictures::changesSince(const std::string& name,
                                                       const PictureSums& sums) const {
  const SeenPicture* const seen = find(name);
  return seen && seen->sums ? seen->sums->changesTo(sums) : std::vector{sums.whole()};
}

bool SeenPictures::isSameNow(const std::string& name, Step step, Point pixel, RyBarView& view) {
  const auto seen = positionOf(name, pictures_);
  if (seen == pictures_.end()) return false;
  const Layout &then = *seen->layout, now = Layout::of(view);

  const auto findIn = [](const auto& parts, const auto& isAt) {
    const auto found = std::ranges::find_if(parts, isAt);
    return found == parts.end() ? nullptr : &*found;
  };
  const auto isBarAt = [&](const SeenPicture::Bar& bar) { return contains(bar.area, pixel); };
  const auto isRowAt = [&](const SeenPicture::Row& row) {
    return pixel.y >= row.top && pixel.y < row.bottom;
  };
  if (step == Step::press) {
    const auto isGone = [&](const SeenPicture::PressedLink& one) {
      return std::abs(one.pixel.x - pixel.x) <= kNear && std::abs(one.pixel.y - pixel.y) <= kNear &&
             !one.link.get();
    };
    if (std::ranges::any_of(seen->links, isGone)) return false;
    const Hit hit = identifyObjects(view, pixel);
    if (auto* const link = dynamic_cast<RyLink*>(hit.object)) seen->links.push_back({pixel, link});
  }
  const bool isInDiagram = contains(then.diagram, pixel);
  if (isInDiagram != contains(now.diagram, pixel)) return false;
  if (isInDiagram && step == Step::press) {
    const auto *const bar = findIn(then.bars, isBarAt), *const barNow = findIn(now.bars, isBarAt);
    if (bar || barNow) return isSame(bar, barNow);
  }

  const bool isTimeSame = then.diagram == now.diagram && then.firstDate == now.firstDate &&
                          then.lastDate == now.lastDate;
  return isSame(findIn(then.rows, isRowAt), findIn(now.rows, isRowAt)) &&
         (!isInDiagram || isTimeSame);
}

}  // namespace gantt::detail
