// What a node phantom learns when a drag starts.

#include "calendar/calendar.h"
#include "canvas/drawing_attributes.h"
#include "engine/core/chart/chart.h"
#include "engine/core/data/collections.h"
#include "engine/core/handles.h"
#include "engine/core/project/project_node.h"
#include "engine/feedback/node/node_phantom.h"
#include "engine/feedback/node/phantom_row.h"
#include "engine/layers/layer_definition.h"
#include "engine/layers/layer_dragging.h"
#include "engine/raster/bands/time_band.h"
#include "foundation/core/guards.h"

namespace engine {
namespace {

// Relative to the pointer. grabBar takes it for a bar whose layers have no extent, and puts the
// height of the first layer in place of its own if that is above zero.
constexpr RectWd kUndatedBar{-200, -100, 200, 100};

std::vector<KlObject*> membersOfList(const YcUserCltn& list) {
  std::vector<KlObject*> members;
  // A handle that no longer leads to an object is passed over, so the result can be shorter than
  // the list, or empty.
  for (const Handle handle : list) {
    if (KlObject* const member = objectOf(*list.getSystem(), handle)) members.push_back(member);
  }
  return members;
}

// The outline leaves out the symbols, unless there is nothing else.
std::vector<YcLayerDef*> withoutSymbols(const YcCompoundObj& bar, LayerFilter filter) {
  std::vector<YcLayerDef*> layers;
  for (const YcLayerObj* const layer : bar.selectLayers(filter)) {
    if (!layer->getLayerDef().isSymbol()) layers.push_back(&layer->getLayerDef());
  }
  // With symbols only, the caller's own filter comes back. An empty one stays empty, which stands
  // for all layers.
  return layers.empty() ? std::vector(filter.begin(), filter.end()) : layers;
}

}  // namespace

std::vector<YcLayerDef*> YcPhantomNode::draggedLayers() const {
  std::vector<YcLayerDef*> layers;
  for (const Ref<YcLayerDef>& layer : layers_) layers.push_back(layer.get());
  return layers;
}

void YcPhantomNode::prepareIfStale() {
  // A setting that changes in the middle of a drag waits until the phantom has been erased; before
  // that the grab stays as it is.
  if (!grab_ || (isStale_ && !isDragging_)) prepare();
}

void YcPhantomNode::prepare() {
  // For the length of this method the current pointer is the one at the start of the drag, so that
  // row, time band and ruler are looked up there and not where the pointer is by now.
  const Restore pointer(current_.world, start_.world);
  // The old grab is taken out at once. If the method returns early, grab_ stays empty and
  // prepareIfStale tries again at its next call.
  const std::optional<Grab> before = std::exchange(grab_, std::nullopt);
  landing_.reset();
  limits_ = {};
  followRow();
  timeBand_ = findTimeBand();
  const std::optional<TimeRuler> ruler = findRuler();
  const bool isNode = dynamic_cast<YcProjectNode*>(node_.get());
  // A node in a bar chart cannot be grabbed without a time ruler. grabBar gets *ruler below with
  // no further test.
  if (!isDrawable() || (isNode && getChart()->isBarChart() && !ruler)) return;

  // Where the phantom jumps from cell to cell, the shape is measured from the drop point of the
  // starting cell, not from the raw pointer.
  const PointWd grabbed = jumpsBetweenCells() ? dropAt(start_.world).point : start_.world;
  YcCompoundObj* const bar = barOf(node_.get(), *getChart());
  grab_ = bar ? grabBar(*bar, *ruler, grabbed) : grabShape(grabbed);
  if (keepsGrab && before) keepGrab(*before);

  // The holds are tested once: after this the pointer may be far from the start.
  progress_ = {.beyondLimits = progress_.beyondLimits};
  if (grab_->times) {
    progress_.dates = grab_->times->dates;
    progress_.lastPointer = grab_->times->pointer;
  }
  // grabBar has already described the member through measureBar; for other shapes this is the
  // first time that the group learns of the node.
  group_.describe(node_.get(), limitsInWork());
  isStale_ = false;
}

// The pointer keeps its place in the shape. The dates are those that the bar has now.
void YcPhantomNode::keepGrab(const Grab& before) {
  std::optional<GrabbedTimes> times = grab_->times;
  if (times && before.times) {
    // The offset is the working time from the bar's start to the pointer. With a start of 1000 now
    // and an old offset of 300, the bar is taken at 1300, if all of that is working time.
    times->offset = before.times->offset;
    times->takeAt(workClock().add(times->dates.start, times->offset), *findRuler());
  }
  // Box, corners and list figure come from the old grab; only the times are new. They were copied
  // out above because this assignment overwrites them.
  grab_ = before;
  grab_->times = times;
}

// Its limits, and the duration that a move keeps.
void YcPhantomNode::measureBar(YcCompoundObj& bar, bool withDuration) {
  std::optional<BarInPhantomRow> borrowed;
  if (!bar.isPlaced()) borrowed.emplace(bar, *findTimeBand(), 0, phantomLayer.get());
  const std::vector<YcLayerDef*> layers = draggedLayers();
  const LayerPositions positions = getPositionsOfLayers(bar, layers);
  limits_ = {positions.earliestLimit, positions.latestLimit};
  group_.describe(node_.get(), limitsInWork());
  if (withDuration) {
    duration_ = std::max(
        durationAsDrawn ? getDurationForGeometry(bar, layers) : bar.getDuration(layers), 0);
  }
}

// A bar that is being made starts at the pointer; one that is moved has its middle there.
GrabbedTimes YcPhantomNode::timesOfUndatedBar(const TimeRuler& ruler, PointWd pointer) const {
  const WorkClock work = workClock();
  const Seconds now = ruler.timeAt(pointer);
  const DragTraits traits = traitsOf(constraintMode);
  if (traits.dates != DragTraits::Dates::changeEdge) {
    // With the pointer at 10000 and a duration of 3600 the bar goes from 8200 to 11800, if no time
    // off lies between. The end is counted from the start after next() has moved it.
    const Seconds start = work.next(work.add(now, -duration_ / 2));
    return {{start, work.add(start, duration_)}, pointer, now};
  }
  const Seconds rounded = work.round(now, timeUnit_);
  const Seconds time = traits.edge == Bound::end ? work.next(rounded) : work.previous(rounded);
  // Both dates are the same, so the bar begins without length. The pointer is moved to the x of
  // that time, which makes the offset in grabBar zero.
  return {{time, time}, {ruler.xOf(time), pointer.y}, time};
}

Grab YcPhantomNode::grabBar(YcCompoundObj& bar, const TimeRuler& ruler, PointWd pointer) {
  const Seconds pointerTime = ruler.timeAt(pointer);
  const YcCompoundObj* const subject = barOf(subject_.get(), *getChart());
  // The calendar has to be set before anything is measured, because durations, limits and the
  // offset are counted in working time.
  takeCalendarOf(subject ? *subject : bar);
  // With another duration source the value of an earlier drag is kept, unless it is zero.
  measureBar(bar, durationSource == DurationSource::atEachStart || duration_ == 0);

  const bool liesInChart = bar.isPlaced();
  std::optional<BarInPhantomRow> borrowed;
  // This has to live until the end of the method, as extent, height and time range are all read
  // from the bar below.
  if (!liesInChart) borrowed.emplace(bar, ruler.band, pointer.y, phantomLayer.get());
  const std::vector<YcLayerDef*> layers = draggedLayers();
  const LayerPositions positions =
      getPositionsOfLayers(bar, leavesOutSymbols ? withoutSymbols(bar, layers) : layers);

  Grab grab;
  grab.around = kUndatedBar;
  if (positions.extent) {
    // The box becomes relative to the pointer: an extent from 500 to 900 with the pointer at 600
    // gives -100 to 300.
    grab.around = moved(*positions.extent, {-pointer.x, -pointer.y});
  } else if (!layers.empty() && layers.front()->getHeight() > 0) {
    grab.around = rectOf(Axis::x, along(kUndatedBar, Axis::x),
                         {-layers.front()->getHeight() / 2, layers.front()->getHeight() / 2});
  }
  grab.layerHeight = positions.extent
                         ? getDurationForPositions(bar, pointer, pointer, layers).height
                         : along(grab.around, Axis::y);
  if (const YcLayerDef* const only = positions.onlyLayer;
      only && only->layerType == LayerKind::rectangle) {
    grab.roundCorners = static_cast<uint32_t>(only->cornerMask) * cornerTopLeft;
    grab.cornerRadius = only->cornerRadius;
  }

  // A start of 0 means that the bar has no dates. An end before the start is raised to it, so 5000
  // to 4000 becomes 5000 to 5000.
  const LayerDates dates = bar.getTimeRange(layers);
  grab.times =
      dates.start == 0
          ? timesOfUndatedBar(ruler, pointer)
          : GrabbedTimes{{dates.start, std::max(dates.start, dates.end)}, pointer, pointerTime};
  GrabbedTimes& times = *grab.times;
  const DragTraits traits = traitsOf(constraintMode);
  const bool changesEdge = traits.dates == DragTraits::Dates::changeEdge;
  if (dates.start != 0 && !liesInChart && (changesEdge || subject != &bar)) {
    // The pointer did not hit this bar in the chart, so its distance from the bar means nothing.
    // The bar is taken at the date that the drag changes.
    times.isPickedUp = true;
    times.takeAt(times.dates[traits.draggedDate()], ruler);
  }
  if (times.isMilestone()) duration_ = 0;
  // This comes after takeAt, which may have changed the pointer time. keepGrab hands the offset on
  // to a later grab.
  times.offset = workClock().between(times.dates.start, times.pointer);
  return grab;
}

// Over a time band any shape has the times at its edges for dates.
Grab YcPhantomNode::grabShape(PointWd pointer) {
  Grab grab;
  if (const auto* const list = dynamic_cast<const YcUserCltn*>(node_.get())) {
    grab.list = figureOfList(pointer, membersOfList(*list), *getChart(),
                             showsEachOfList ? getShownLinks() : nullptr);
    grab.around = grab.list.box().value_or(RectWd{});
  } else {
    grab.around = outlineAround(pointer, *node_, *getChart());
  }
  grab.layerHeight = along(grab.around, Axis::y);

  if (const std::optional<TimeRuler> ruler = findRuler()) {
    // The box is relative to the pointer, so its x1 and x2 serve directly as distances from it.
    const auto timeAt = [&](int32_t dx) { return ruler->timeAt({pointer.x + dx, pointer.y}); };
    const DragDates dates{timeAt(grab.around.x1), timeAt(grab.around.x2)};
    grab.times = {dates, pointer, timeAt(0), workClock().between(dates.start, timeAt(0))};
    duration_ = limited(workClock().between(dates.start, dates.end));
  }
  return grab;
}

}  // namespace engine
