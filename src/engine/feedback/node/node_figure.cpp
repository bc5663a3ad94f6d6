// What a node phantom looks like.

#include <algorithm>

#include "engine/core/chart/chart.h"
#include "engine/core/views/view.h"
#include "engine/feedback/node/node_phantom.h"
#include "engine/feedback/node/phantom_links.h"
#include "engine/feedback/node/phantom_row.h"
#include "engine/layers/bar_pieces.h"
#include "engine/layers/layer_definition.h"
#include "engine/raster/areas/box.h"

namespace engine {
namespace {

constexpr int32_t kLimitMarkerPixels = 30;
constexpr int32_t kSubjectFringe = 8;  // pixels, for thick lines and markings

// A line with a head at each end; the two point at each other.
void addDoubleArrow(Figure& figure, const RectDv& line, Axis run, bool doubled) {
  // Swapping the coordinates turns the unit step along the line into one across it, so the same
  // code serves both axes.
  const PointDv ahead = run == Axis::x ? PointDv{1, 0} : PointDv{0, 1};
  const PointDv aside{ahead.y, ahead.x};
  const auto second = doubled ? std::optional(aside) : std::nullopt;
  // One of the two differences is zero on an axis-parallel line, so the sum is its length. A tenth
  // of that is the size of a head: 60 pixels give 6, 20 give 3 and 200 give 10.
  const int32_t size = std::clamp((line.x2 - line.x1 + line.y2 - line.y1) / 10, 3, 10);
  const PointDv from{line.x1, line.y1}, to{line.x2, line.y2};
  figure.addStroke({from, to}, second);
  // The heads lie outside of the line, so the figure is longer than it. With a line from x 10 to
  // 70 the size is 6, and the barbs end at x 4 and x 76.
  for (const auto& [tip, outwards] : {std::pair(from, -size), {to, size}}) {
    for (const int32_t sideways : {-size, size}) {
      figure.addStroke({tip,
                        {tip.x + outwards * ahead.x + sideways * aside.x,
                         tip.y + outwards * ahead.y + sideways * aside.y}},
                       second);
    }
  }
}

}  // namespace

bool YcPhantomNode::canFlip() const { return !limits_.lower && !limits_.upper && !doublesLines(); }

Figure YcPhantomNode::buildFigure(YcView& view) {
  Figure figure;
  // Has to come first: it settles the phantom, which may change row_, and fills landing_, drop_
  // and progress_.dates. The ruler and the helpers below read those as they are.
  const RectWd rect = getRect();
  if (!grab_ || rect == RectWd{}) return figure;
  const std::optional<TimeRuler> ruler = grab_->times ? findRuler() : std::nullopt;

  if (showsListMembers()) {
    addListMembers(figure, view);
  } else if (jumpsBetweenCells()) {
    // Away from a link nothing is shown, the node's own links included.
    if (dropsOnLinksOnly && !drop_.isOnLink) return figure;
    addDropMarker(figure, view);
  } else if (ruler && ruler->grid && barOf(node_.get(), *getChart())) {
    addPeriods(figure, view, *ruler);
  } else {
    if (ruler) addLimitMarkers(figure, view, *ruler);
    if (isSubjectInPlace() && view.getKind() == ViewKind::chart) {
      addSubject(figure, view);
    } else {
      figure.addOutline({clippedRect(view.getCanvas().rectWdToDv(rect)), grab_->roundCorners,
                         grab_->cornerRadius},
                        doublesLines());
    }
  }

  // At a drop the rectangle may have shrunk to the line of an arrow, so the links are built around
  // the drop point instead of its middle.
  const PointWd centre =
      jumpsBetweenCells() ? drop_.point
                          : PointWd{along(rect, Axis::x).middle(), along(rect, Axis::y).middle()};
  Figure links = figureOfLinks(*this, centre, view);
  for (const Figure::Stroke& line : links.strokes) figure.addStroke(clippedLine(line));
  std::ranges::move(links.objects, std::back_inserter(figure.objects));
  return figure;
}

void YcPhantomNode::addListMembers(Figure& figure, const YcView& view) const {
  const KlCanvas& canvas = view.getCanvas();
  // The members are stored relative to the pointer, and land moves the outline by the place of the
  // list. Taking the corner of the outline off again yields that place, at a drop point as well:
  // landed at 160 with around.x1 at -40 gives 200.
  const PointWd pointer{landing_->rect.x1 - grab_->around.x1, landing_->rect.y1 - grab_->around.y1};
  const auto pixelOf = [&](PointWd point) {
    return canvas.wdToDv({pointer.x + point.x, pointer.y + point.y});
  };
  for (const RectWd& rect : grab_->list.rects) {
    figure.addOutline({clippedRect(canvas.rectWdToDv(moved(rect, pointer)))});
  }
  for (const Line& line : grab_->list.lines) {
    figure.addStroke(clippedLine({pixelOf(line.start), pixelOf(line.end)}));
  }
}

void YcPhantomNode::addDropMarker(Figure& figure, const YcView& view) const {
  const RectDv rect = view.getCanvas().rectWdToDv(landing_->rect);
  for (const Axis axis : bothAxes) {
    if (!drop_.onTrack[axis] || !showsDropArrow) continue;
    return addDoubleArrow(figure, rect, across(axis), doublesLines());
  }
  figure.addOutline({rect}, doublesLines());
}

// One outline in each grid row that the dates reach, as far as the view shows those.
void YcPhantomNode::addPeriods(Figure& figure, const YcView& view, const TimeRuler& ruler) const {
  const KlCanvas& canvas = view.getCanvas();
  const Span shown = along(canvas.getRectWd(), Axis::x);
  const LayerDates window{ruler.band.worldToTime(shown.from).time,
                          ruler.band.worldToTime(shown.to, INT32_MAX).time};
  const BarSite site{barOf(node_.get(), *getChart())->getLayerData(), ruler.band, row_.get()};
  BarParts parts(site, {{progress_.dates->start, progress_.dates->end}}, window);
  while (const std::optional<BarPart> part = parts.next()) {
    if (ruler.grid->isGridRowHidden(part->gridRow)) continue;
    // layerHeight counts from the centre line: -10 to 10 in a grid row centred at 300 becomes 290
    // to 310.
    const RectWd rect = moved(rectOf(Axis::x, part->x, grab_->layerHeight),
                              {0, ruler.grid->getGridRowCenter(part->gridRow)});
    figure.addOutline({clippedRect(canvas.rectWdToDv(rect))});
  }
}

// A limit of the whole group veils all that lies beyond it, once; any other only a patch.
void YcPhantomNode::addLimitMarkers(Figure& figure, const YcView& view, const TimeRuler& ruler) {
  const TimeLimits limits = limitsInWork();
  const RectDv area = drawingAreaOf(view);
  for (const Bound bound : {Bound::start, Bound::end}) {
    if (!limits[bound]) continue;
    const bool isShared = group_.sharesLimit(bound);
    if (isShared && group_.getMaster()) continue;
    const auto [x, y] = view.getCanvas().wdToDv(
        {ruler.xOf(*limits[bound]), along(landing_->rect, Axis::y).middle()});
    // For a start limit at x 200 a patch spans 170 to 230 and is cut to 170 to 200; a shared veil
    // runs from the left edge of the area to 200.
    RectDv veil = isShared ? area : widened(RectDv{x, y, x, y}, kLimitMarkerPixels);
    (bound == Bound::start ? veil.x2 : veil.x1) = x;
    // A shared limit outside of the area can leave nothing to veil: with the area at 0 to 800, the
    // veil of a start limit at -50 would end before it begins.
    if (veil.x1 > veil.x2) continue;
    figure.shades.push_back({clamped(veil, widened(area, kLimitMarkerPixels)),
                             bound == Bound::start ? Side::right : Side::left, !isShared});
  }
}

// The subject

bool YcPhantomNode::isSubjectInPlace() const {
  if (!showsSubject || usesXorDrawing()) return false;
  return dynamic_cast<YcBox*>(subject_.get()) ||
         (barOf(subject_.get(), *getChart()) && findTimeBand());
}

// It is centred on the pointer, unless that cannot leave the row of the bar.
int32_t YcPhantomNode::subjectLine(const YcCompoundObj& subject) const {
  // The row of the dragged bar goes before that of the subject. Without either, the pointer
  // decides even here.
  if (!traitsOf(constraintMode).alongY()) {
    const YcCompoundObj* const own = barOf(node_.get(), *getChart());
    if (const YcBand* const row = own && own->getRow() ? own->getRow() : subject.getRow()) {
      return row->getCenter();
    }
  }
  return current_.world.y;
}

// Null without a chart, a bar as subject or a time band. The callers keep the result for as long
// as they use its bar().
std::unique_ptr<BarInPhantomRow> YcPhantomNode::placeSubject() {
  YcCompoundObj* const bar = getChart() ? barOf(subject_.get(), *getChart()) : nullptr;
  YcTimeBand* const times = bar ? findTimeBand() : nullptr;
  if (!times) return nullptr;
  return std::make_unique<BarInPhantomRow>(*bar, *times, subjectLine(*bar), phantomLayer.get());
}

RectWd YcPhantomNode::getLayerArea() {
  const std::unique_ptr<BarInPhantomRow> placed = placeSubject();
  return placed ? placed->bar().getExtentOfLayers({}).value_or(RectWd{}) : RectWd{};
}

void YcPhantomNode::addSubject(Figure& figure, const YcView& view) {
  const KlCanvas& canvas = view.getCanvas();
  RectWd extent = landing_->rect;
  if (const std::unique_ptr<BarInPhantomRow> placed = placeSubject()) {
    const YcCompoundObj& bar = placed->bar();
    // An empty bounding box would enter the union as a rectangle at the origin and stretch it that
    // far.
    extent = unite(extent, bar.getBoundingBox() == RectWd{} ? extent : bar.getBoundingBox());
    YcLayerDef* const layer[] = {phantomLayer.get()};
    // A phantom layer that the bar already has gets no outline of its own.
    const bool isExtra = phantomLayer && !bar.findLayerObj(layer[0]);
    if (const auto rect = isExtra ? bar.getExtentOfLayers(layer) : std::nullopt) {
      figure.addOutline({canvas.rectWdToDv(*rect),
                         static_cast<uint32_t>(phantomLayer->cornerMask) * cornerTopLeft,
                         phantomLayer->cornerRadius});
    }
  }
  // The drawing is put off until the figure is shown. The function holds this, so the figure must
  // not outlive the phantom.
  figure.objects.push_back({widened(canvas.rectWdToDv(extent), kSubjectFringe),
                            [this](YcView& shown) { drawSubject(shown); }});
}

// The application may have changed anything since the figure was built.
void YcPhantomNode::drawSubject(YcView& view) {
  const Ref<KlObject> subject = subject_;
  if (const std::unique_ptr<BarInPhantomRow> placed = placeSubject()) {
    placed->bar().drawItself(view);
  } else if (auto* const box = dynamic_cast<YcBox*>(subject.get()); box && box->getFormat()) {
    // The rows of a table share their format, which has to be fitted to one that lies in the chart.
    auto* const original = dynamic_cast<YcBox*>(node_.get());
    (original && !box->isPlaced() ? original : box)->bandObject().fitFormatToBox(false);
    // getRect could settle the phantom here and swallow a change that followPointer has yet to
    // report; peekRect lands on a copy.
    box->drawInRaster(view, peekRect());
  }
}

}  // namespace engine
