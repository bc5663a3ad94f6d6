/*
 * Keeps the state of a dragged node and turns each pointer position into a settled landing. The
 * setters record the node, its subject, calendars and layers; the queries derive from that state
 * which band, grid, clock and limits apply. followPointer drives a drag: it prepares stale state,
 * settles and, when drawing, tells the application what changed. If that empties landing_ again,
 * the phantom settles once more, up to a fixed number of passes.
 */
#include "engine/feedback/node/node_phantom.h"

#include <algorithm>

#include "calendar/calendar.h"
#include "engine/core/chart/chart.h"
#include "engine/core/command_system.h"
#include "engine/core/data/collections.h"
#include "engine/core/project/project.h"
#include "engine/core/project/project_node.h"
#include "engine/core/structure/structure.h"
#include "engine/core/views/view.h"
#include "engine/layers/bar_pieces.h"
#include "engine/layers/compound.h"
#include "engine/layers/layer_definition.h"
#include "engine/raster/areas/box.h"
#include "engine/raster/areas/free_container.h"
#include "engine/raster/bands/graph_band.h"
#include "engine/raster/raster.h"
#include "engine/raster/rect.h"
#include "foundation/core/guards.h"
#include "foundation/time/base_system.h"

namespace engine {
namespace {

// Ends the loop in followPointer when the callback asks for another pass each time.
constexpr int kMostCallbackPasses = 200;

template <class... Classes>
bool isOneOf(const Ref<KlObject>& object) {
  return (dynamic_cast<const Classes*>(object.get()) || ...);
}

}  // namespace

YcPhantomNode::YcPhantomNode(YcChart& chart) : DropPhantom(chart) {}

YcPhantomNode::~YcPhantomNode() noexcept = default;

// Lets go of the bands and of what was measured in the chart; node_ and subject_ stay until letGo.
void YcPhantomNode::leaveChart() {
  fixedTimeBand = timeBand_ = row_ = nullptr;
  targetRows_ = {};
  grab_.reset();
  landing_.reset();
  isDragging_ = false;
}

void YcPhantomNode::letGo() {
  node_ = subject_ = nullptr;
  linkStructure = nullptr;
}

// Settings

void YcPhantomNode::settingChanged() {
  isStale_ = true;
  landing_.reset();
}

void YcPhantomNode::setNode(KlObject* node) {
  node_ = node;
  // A project node keeps the layers, calendar and unit set so far; for anything else they would be
  // left over from an earlier bar.
  if (!isOneOf<YcProjectNode>(node_)) {
    layers_.clear();
    barCalendar_ = nullptr;
    timeUnit_ = TimeUnit::second;
    timeUnitCount = 1;
    timeBand_ = nullptr;
  }
  duration_ = 0;
  row_ = nullptr;
  limits_ = {};
  grab_.reset();
  progress_ = {};
  group_.describe(node, {});
}

void YcPhantomNode::setSubject(KlObject* subject) {
  subject_ = subject;
  // The verdict belongs to the old subject; clearing it makes isHeld test the limits again.
  progress_.beyondLimits = {};
  YcCompoundObj* const bar = getChart() ? barOf(subject, *getChart()) : nullptr;
  if (bar && findTimeBand()) measureBar(*bar, true);
}

void YcPhantomNode::setCalendar(calendar::GsCalendar* calendar) {
  // Compares the calendar in force before and after, so setting the one that the bar already
  // supplies resets nothing.
  const Ref<calendar::GsCalendar> before = ownCalendar_ ? ownCalendar_ : barCalendar_;
  ownCalendar_ = calendar;
  if (before != (ownCalendar_ ? ownCalendar_ : barCalendar_)) calendarChanged();
}

void YcPhantomNode::takeCalendarOf(const YcCompoundObj& bar) {
  if (timeUnit_ != bar.getTimeUnit()) landing_.reset();
  timeUnit_ = bar.getTimeUnit();
  if (barCalendar_ == bar.getCalendar()) return;
  barCalendar_ = bar.getCalendar();
  // A calendar set by setCalendar goes first, so a new one of the bar then has no effect on the
  // landing.
  if (!ownCalendar_) calendarChanged();
}

void YcPhantomNode::calendarChanged() {
  landing_.reset();
  // The limits in work time depend on the calendar, so the group has to be told the new ones in
  // mid-drag.
  if (isDragging_ && grab_ && grab_->times) group_.describe(node_.get(), limitsInWork());
}

void YcPhantomNode::addLayer(YcLayerDef& layer) {
  if (std::ranges::find(layers_, Ref(&layer)) == layers_.end()) layers_.emplace_back(&layer);
}

void YcPhantomNode::removeLayer(YcLayerDef& layer) { std::erase(layers_, Ref(&layer)); }

void YcPhantomNode::clearLayers() { layers_.clear(); }

YcLayerDef* YcPhantomNode::getFirstLayer() {
  // The walk has one position for the whole phantom: a second walk begun before the first ends
  // restarts it.
  layersWalked_ = 0;
  return getNextLayer();
}

YcLayerDef* YcPhantomNode::getNextLayer() {
  return layersWalked_ < layers_.size() ? layers_[layersWalked_++].get() : nullptr;
}

// What follows from them

bool YcPhantomNode::isList() const { return isOneOf<YcUserCltn>(node_); }

bool YcPhantomNode::isDrawable() const {
  return isOneOf<YcProjectNode, YcBox, YcRect, YcFreeRectOC, YcUserCltn>(node_);
}

bool YcPhantomNode::jumpsBetweenCells() const {
  return isInCells() && !isOneOf<YcRect, YcFreeRectOC>(node_);
}

bool YcPhantomNode::hasLimitRect() const {
  return !findGrid() && (widthOf(limitRectWd) > 0 || heightOf(limitRectWd) > 0);
}

const YcStructure* YcPhantomNode::getShownLinks() const {
  if (!showsLinks) return nullptr;
  if (linkStructure) return linkStructure.get();
  const YcProject* const project = getChart()->getProject();
  return project ? &project->getDefaultStructure(*getChart()) : nullptr;
}

const YcGraphObjBand* YcPhantomNode::findGrid() const { return withGridRows(row_.get()); }

// That under the pointer, else that of the bar, else the last one.
YcTimeBand* YcPhantomNode::findTimeBand() const {
  YcBand* band = fixedTimeBand.get();
  if (!band && getChart()->isBarChart() && isOneOf<YcProjectNode>(node_)) {
    band = getChart()->getRaster().getBandAt(Axis::column, current_.world.x);
    const YcCompoundObj* const bar = barOf(node_.get(), *getChart());
    if (!band || !band->is(BandType::time)) band = bar ? bar->getColumn() : nullptr;
    if (!band) band = timeBand_.get();
  }
  // The cast checks nothing, so fixedTimeBand and timeBand_ must hold time bands only.
  return static_cast<YcTimeBand*>(band);
}

std::optional<TimeRuler> YcPhantomNode::findRuler() const {
  YcTimeBand* const band = findTimeBand();
  return band ? std::optional(TimeRuler{*band, findGrid()}) : std::nullopt;
}

WorkClock YcPhantomNode::workClock() const {
  return {KlBaseSystem::of(getSystem()).clock, (ownCalendar_ ? ownCalendar_ : barCalendar_).get()};
}

TimeLimits YcPhantomNode::limitsInWork() const {
  TimeLimits limits = limits_;
  // Both limits move inwards: with work from Monday to Friday, a lower one on Saturday goes on to
  // Monday's first working hour, an upper one back to the end of Friday's.
  if (limits.lower) limits.lower = workClock().next(*limits.lower);
  if (limits.upper) limits.upper = workClock().previous(*limits.upper);
  return limits;
}

std::optional<Seconds> YcPhantomNode::getAnchorTime() const {
  if (!grab_ || !grab_->times) return std::nullopt;
  return grab_->times->dates[traitsOf(constraintMode).draggedDate()];
}

// The pointer

// In a row with a grid y tells the period, and so is free within that row.
YcPhantom::Place YcPhantomNode::constrained(const Place& pointer) const {
  Place place{pointer.world, YcPhantom::constrained(pointer).pixel};
  const DragTraits traits = traitsOf(constraintMode);
  if (!traits.alongX() && current_.world.x != 0) place.world.x = start_.world.x;
  if (!traits.alongY() && current_.world.y != 0) {
    const YcBand* const grid = findGrid();
    place.world.y = grid ? std::clamp(place.world.y, grid->from(), grid->to()) : start_.world.y;
  }
  return place;
}

YcPhantom::Place YcPhantomNode::getCurrent() const {
  return {drop_.onTrack != PerAxis<bool>{} ? drop_.point : current_.world, current_.pixel};
}

void YcPhantomNode::followRow() {
  // A drag that cannot go along y still takes its first row here, and then keeps it.
  if (!getChart()->isBarChart() || (row_.get() && !traitsOf(constraintMode).alongY())) return;
  YcBand* const row = getChart()->getRaster().getBandAt(Axis::row, current_.world.y);
  if (dynamic_cast<YcGraphObjBand*>(row)) row_ = row;
}

void YcPhantomNode::started() {
  isDragging_ = false;
  current_ = start_;
  prepare();
}

void YcPhantomNode::followPointer(YcView& view, Cause cause) {
  // A position may name any point of its pixel. The first draw on that pixel is no movement.
  const PointDv grabbed = view.getCanvas().wdToDv(start_.world);
  if (!isDragging_ && grabbed == current_.pixel && !jumpsBetweenCells()) {
    // Both points take the position that dvToWd gives for the pixel, so the shift is zero as long
    // as the pointer stays on it.
    start_.world = current_.world = view.getCanvas().dvToWd(grabbed);
    isStale_ = true;
  }
  prepareIfStale();
  isDragging_ = true;

  landing_.reset();
  // The callback may take the phantom out of its chart, so each pass asks for the chart again.
  for (int pass = 0; pass < kMostCallbackPasses && getChart() && !landing_; ++pass) {
    const PhantomChange changes = settle();
    if (cause == Cause::draw && changes != PhantomChange::none) callApplication(changes);
  }
}

// Whatever it changes, or its wish for another pass, makes the phantom land anew.
void YcPhantomNode::callApplication(PhantomChange changes) {
  // The flag keeps a draw from within the callback from calling it again.
  if (!changeCallback || isInCallback_) return;
  const Restore calling(isInCallback_, true);
  const int32_t client = YcCmdSystem::of(getSystem()).clientId();
  if (changeCallback(client, getHandle(), static_cast<int32_t>(changes), changeCallbackData) != 0) {
    return landing_.reset();
  }
  const YcCompoundObj* const bar =
      getChart() && showsSubject ? barOf(subject_.get(), *getChart()) : nullptr;
  // The callback may have given the subject another calendar or unit; adopting it can empty
  // landing_ and so bring another pass.
  if (bar) takeCalendarOf(*bar);
}

}  // namespace engine
