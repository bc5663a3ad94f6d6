/*
 * Keeps the layers of a bar sorted by drawing priority, works out its dates from them and ties it
 * to a row band and a time band. Adding or removing layers normally ends in layersChanged, which
 * clears the old place, tells the row and asks for a repaint. Dates and boxes are remembered
 * between calls, so a setter that affects them has to reset them. Layers loaded from a file are
 * adopted only after the whole archive is read.
 */
#include "engine/layers/compound.h"

#include <algorithm>
#include <tuple>

#include "calendar/calendar.h"
#include "engine/core/bars/bar_chart.h"
#include "engine/core/bars/bar_node.h"
#include "engine/core/chart/chart_system.h"
#include "engine/core/chart/draw_list.h"
#include "engine/layers/layer_format.h"
#include "engine/raster/bands/graph_band.h"
#include "engine/raster/bands/time_band.h"
#include "engine/raster/frame.h"
#include "engine/raster/raster.h"
#include "foundation/collections/sorted.h"
#include "foundation/core/fields.h"
#include "foundation/core/kind_cast.h"
#include "foundation/time/base_system.h"

namespace engine {
namespace {

int priorityOf(const Ref<YcLayerObj>& layer) { return layer->getLayerDef().getDrawingPriority(); }

}  // namespace

YcCompoundObj::YcCompoundObj(KlSystem* system) : YcAreaObject(system) {}

YcCompoundObj::~YcCompoundObj() noexcept = default;

// Made on first use; the extra layer of a bar shown elsewhere is kept in it too.
YcCompoundObj::Mouse& YcCompoundObj::mouse() {
  if (!mouse_) mouse_ = std::make_unique<Mouse>();
  return *mouse_;
}

YcBarChart* YcCompoundObj::getChart() const { return node_ ? &node_->getBarChart() : nullptr; }

// Layers

YcLayerObj* YcCompoundObj::findLayerObj(const YcLayerDef* definition) const {
  // Compares definitions by address and gives null when the bar has no layer for this one.
  const auto found =
      std::ranges::find(layers_, definition, [](auto& layer) { return &layer->getLayerDef(); });
  return found == layers_.end() ? nullptr : found->get();
}

void YcCompoundObj::insertLayer(Ref<YcLayerObj> layer) {
  // The search relies on the list being sorted already. Equal priorities go behind those present:
  // another 3 among 1, 3 and 5 gets index 2.
  const auto place = std::ranges::upper_bound(layers_, priorityOf(layer), {}, priorityOf);
  layers_.insert(place - layers_.begin(), std::move(layer));
}

void YcCompoundObj::addLayer(YcLayerDef& definition) {
  YcLayerDef* const one[] = {&definition};
  addLayers(one);
}

void YcCompoundObj::addLayers(LayerFilter definitions) {
  for (YcLayerDef* definition : definitions) {
    if (!findLayerObj(definition)) insertLayer(make<YcLayerObj>(definition, layerLevel_));
  }
  // Called once for the whole batch, and also when each definition had its layer already.
  layersChanged();
}

// The result tells whether other layers were replaced, not whether anything changed: filling an
// empty bar gives false, just as an identical list does. The old boxes are still remembered after
// the list is cleared, so addLayers can repaint the old place.
bool YcCompoundObj::setLayers(std::vector<YcLayerDef*> definitions) {
  if (!std::ranges::is_sorted(definitions, {}, &YcLayerDef::getDrawingPriority)) {
    std::ranges::stable_sort(definitions, {}, &YcLayerDef::getDrawingPriority);
  }
  const auto definitionOf = [](const Ref<YcLayerObj>& layer) { return &layer->getLayerDef(); };
  if (std::ranges::equal(definitions, layers_, {}, {}, definitionOf)) return false;
  const bool hadOthers = !layers_.empty();
  layers_.clear();
  addLayers(definitions);
  return hadOthers;
}

void YcCompoundObj::removeLayer(const YcLayerDef& definition) {
  if (layers_.remove(findLayerObj(&definition))) layersChanged();
}

void YcCompoundObj::removeAllLayers(bool relayout) {
  layers_.clear();
  // Without relayout the row is not told and no room is measured; the bar is merely repainted.
  if (relayout) return layersChanged();
  leavePlace();
  if (YcBarChart* const chart = getChart()) chart->invalidateGraphObject(this);
}

void YcCompoundObj::resortLayer(const YcLayerDef& definition) {
  // The reference keeps the layer alive between removal and insertion. The other layers must be in
  // order, as only this one is moved; nothing is repainted here.
  const Ref<YcLayerObj> layer = findLayerObj(&definition);
  if (layers_.remove(layer)) insertLayer(layer);
}

void YcCompoundObj::leavePlace() {
  // The rectangle has to be read before the reset drops it. An empty one means that the bar has no
  // known place, so there is nothing to repaint.
  const RectWd lastSeen = measured_.boxes ? measured_.boxes->bounding.value_or(RectWd{}) : RectWd{};
  resetGeometry();
  YcBarChart* const chart = row_ ? getChart() : nullptr;
  if (chart && lastSeen != RectWd{}) chart->invalidateRectWd(lastSeen, 0, true);
}

void YcCompoundObj::layersChanged() {
  leavePlace();
  YcBarChart* const chart = getChart();
  if (!row_ || !chart) return;
  row_->changedPosition(*this);
  if (!chart->isLayoutSuspended()) {
    // The row band is remeasured only if the needed room differs from what it was last told, which
    // spares the whole band for a change that fits. While layout is suspended this is left out,
    // but the repaint below is still requested.
    measures().room = measureRoom();
    if (measured_.room != toldRoom_) chart->getRaster().remeasureBand(row_);
  }
  chart->invalidateGraphObject(this);
}

void YcCompoundObj::labelsMoved() {
  const auto hasLabel = [](const Ref<YcLayerObj>& layer) -> bool {
    return layer->getLayerDef().getLabelFormat();
  };
  // A bar without a labelled layer keeps its geometry. Room is not measured again here.
  if (!row_ || std::ranges::none_of(layers_, hasLabel)) return;
  leavePlace();
  if (YcBarChart* const chart = getChart()) chart->invalidateGraphObject(this);
}

bool YcCompoundObj::setAlternativeHilites(bool on) {
  bool any = false;
  for (const Ref<YcLayerObj>& layer : layers_) {
    // Layers without an alternative keep their flag. The result says that some layer has one, even
    // if its flag was already at this value.
    if (!layer->getLayerDef().getAlternativeHilite()) continue;
    layer->alternativeFlag = on;
    any = true;
  }
  return any;
}

void YcCompoundObj::setLayerLevel(int32_t level) {
  // Remembered as well as passed on, because layers added later start with this level.
  layerLevel_ = level;
  for (const Ref<YcLayerObj>& layer : layers_) layer->rowOffset = level;
  resetGeometry();
}

std::vector<YcLayerObj*> YcCompoundObj::selectLayers(LayerFilter filter) const {
  const YcLayerDef* const extra = getExtraLayer() ? &getExtraLayer()->getLayerDef() : nullptr;
  std::vector<YcLayerObj*> selected;
  // An empty filter means the bar's own layers, then the extra one unless its definition is among
  // them. Otherwise the result follows the order of the filter, definitions without a layer drop
  // out, and a layer of the bar takes precedence over an extra one for the same definition.
  if (filter.empty()) {
    selected.reserve(layers_.size() + 1);
    for (const Ref<YcLayerObj>& layer : layers_) selected.push_back(layer.get());
    if (extra && !findLayerObj(extra)) selected.push_back(getExtraLayer());
  }
  for (const YcLayerDef* definition : filter) {
    if (YcLayerObj* const layer = findLayerObj(definition)) {
      selected.push_back(layer);
    } else if (extra && definition == extra) {
      selected.push_back(getExtraLayer());
    }
  }
  return selected;
}

// Dates

void YcCompoundObj::setCalendar(calendar::GsCalendar* calendar) {
  calendar_ = calendar;
  resetGeometry();
}

void YcCompoundObj::setTimeUnit(TimeUnit unit) {
  timeUnit_ = unit;
  resetGeometry();
}

LayerData YcCompoundObj::getLayerData() const { return {getDC(), calendar_.get(), timeUnit_}; }

std::optional<BarSite> YcCompoundObj::getSite() const {
  // A site needs a complete time band but not a row, which may be null in the result. The site
  // refers to the band and the bar, so it should be used only while both are in place.
  if (!timeBand_ || !timeBand_->isComplete()) return std::nullopt;
  return BarSite{getLayerData(), *timeBand_, row_, const_cast<YcCompoundObj*>(this)};
}

LayerDates YcCompoundObj::getTimeRange(LayerFilter filter, bool useCalendar) const {
  std::vector<YcLayerObj*> layers = selectLayers(filter);
  // A filter that matches nothing falls back to the unfiltered selection. Layers without dates are
  // passed over, so 10 to 20 and 15 to 40 give 10 to 40, whatever empty layers lie between.
  if (layers.empty()) layers = selectLayers({});
  const LayerData data = useCalendar ? getLayerData() : LayerData{getDC(), nullptr, timeUnit_};
  LayerDates range;
  for (const YcLayerObj* layer : layers) {
    const LayerDates dates = layer->getDates(data);
    if (dates.isEmpty()) continue;
    range = {range.isEmpty() ? dates.start : std::min(range.start, dates.start),
             std::max(range.end, dates.end)};
  }
  return range;
}

LayerDates YcCompoundObj::getDates() const {
  const YcChart* const chart = getChart();
  const uint32_t stamp = chart ? chart->getChangeStamp() : 0;
  Measures& known = measures();
  // A new change stamp of the chart makes the remembered range stale. Without a chart the stamp is
  // 0 and does not discard it.
  if (std::exchange(known.datesStamp, stamp) != stamp) known.dates.reset();
  if (!known.dates) known.dates = getTimeRange();
  return *known.dates;
}

int32_t YcCompoundObj::getDuration(LayerFilter filter) const {
  const LayerDates range = getTimeRange(filter);
  // A date of 0 stands for a missing one. Both ends are rounded to the time unit before the work
  // between them is counted, so the result agrees with the rounded dates.
  if (range.start == 0 || range.end == 0) return 0;
  const LocalClock& clock = KlBaseSystem::of(getSystem()).clock;
  return getWorkBetween(calendar::roundTime(clock, timeUnit_, range.start),
                        calendar::roundTime(clock, timeUnit_, range.end));
}

int32_t YcCompoundObj::getWorkBetween(Seconds from, Seconds to) const {
  // The calendar takes the later time first. Without one the difference is formed in 64 bits, so
  // 100 to 40 gives -60 instead of wrapping around.
  return calendar_ ? calendar_->calcDuration(to, from, TimeUnit::second)
                   : limited(int64_t{to} - from);
}

// Bands

void YcCompoundObj::setBand(YcBand& band) {
  if (band.isRow()) {
    // Moving to another row puts the bar back to level 0; setting the same row again leaves level
    // and geometry alone.
    if (std::exchange(row_, &band) != &band) setLayerLevel(0);
  } else {
    if (!band.isKindOf(YcTimeBand::classId)) fail(Result::noTimeBand, nullptr, "");
    timeBand_ = static_cast<YcTimeBand*>(&band);
    resetBoxes();
    // Layers tell only the bars in a time band of a new priority.
    if (!std::ranges::is_sorted(layers_, {}, priorityOf))
      std::ranges::stable_sort(layers_, {}, priorityOf);
  }
  invalidateIfMarked(band);
}

void YcCompoundObj::clearBand(YcBand& band) {
  invalidateIfMarked(band);
  if (band.isRow()) {
    row_ = nullptr;
  } else {
    timeBand_ = nullptr;
  }
  resetBoxes();
}

// Places the bar in other bands for a while. The new values are prepared in this object and then
// exchanged with those of the bar, so the object holds the real place meanwhile.
YcCompoundObj::Elsewhere::Elsewhere(YcCompoundObj& bar, YcBand& row, YcTimeBand& timeBand,
                                    YcLayerDef* extraLayer)
    : bar_(&bar),
      row_(&row),
      timeBand_(&timeBand),
      extraLayer_(extraLayer ? make<YcLayerObj>(extraLayer, bar.layerLevel_) : nullptr) {
  exchange();
}

// Consists of swaps, so a second call puts everything back. The measurements travel along, which
// keeps those of the real place intact. Both rows must forget their reaches, since one loses the
// bar and the other gains it.
void YcCompoundObj::Elsewhere::exchange() {
  std::swap(bar_->row_, row_);
  std::swap(bar_->timeBand_, timeBand_);
  std::swap(bar_->mouse().extraLayer, extraLayer_);
  std::swap(bar_->measured_, measured_);
  std::swap(bar_->toldRoom_, toldRoom_);
  for (YcBand* const row : {bar_->row_, row_}) {
    if (auto* const bars = kindCast<YcGraphObjBand>(row)) bars->forgetReaches();
  }
}

void YcCompoundObj::invalidateIfMarked(YcBand& band) const {
  const BandMarking wanted = band.isRow() ? BandMarking::row : BandMarking::column;
  // Only a bar whose marking extends over its band needs the band repainted.
  if (getBandMarking() == wanted && isMarked() && band.getChart()) {
    band.getChart()->invalidateBand(*band.getRootBand());
  }
}

YcBand* YcCompoundObj::getColumn() const { return timeBand_; }

YcBand* YcCompoundObj::getRowOrColumn(Axis axis) const {
  return axis == Axis::column ? timeBand_ : row_;
}

bool YcCompoundObj::occupiesSpaceIn(const YcBand& band) const {
  return &band == row_ || &band == timeBand_;
}

int YcCompoundObj::compare(const KlObject* object) const {
  if (!object || !object->isKindOf(YcGraphObject::classId)) {
    fail(Result::notFound, this, "YcCompoundObj::compare");
  }
  // Frames come before bars and other kinds of objects after them.
  if (object->isA() != classId) return object->isKindOf(YcFrame::classId) ? 1 : -1;
  const auto rankOf = [](const YcCompoundObj& bar) {
    const LayerDates dates = bar.getDates();
    // Higher priority comes first, then the earlier start, then the later end: from the same
    // start, a bar ending at 50 precedes one ending at 30. The end is widened before it is negated
    // because seconds are unsigned and would wrap.
    return std::tuple(-bar.getDrawingPriority(), dates.start, -int64_t{dates.end});
  };
  const auto order = rankOf(*this) <=> rankOf(static_cast<const YcCompoundObj&>(*object));
  return order < 0 ? -1 : order > 0 ? 1 : 0;
}

YcFormat* YcCompoundObj::getFormat() const {
  return getOwnFormat() ? getOwnFormat() : &YcChartSystem::of(getSystem()).getDefaultFormat();
}

YcLayerFormat* YcCompoundObj::getOwnLayerFormat() const {
  // Null both without an own format and with one of another type.
  return dynamic_cast<YcLayerFormat*>(getOwnFormat());
}

// Files keep one or two layers in two references, and more in a collection in the upper one.
void YcCompoundObj::fields(Fields& f) {
  YcAreaObject::fields(f);
  Ref<KlObject> lower, upper;
  // A single layer goes into the lower reference. With more than two the lower one stays null and
  // the collection holds them.
  if (layers_.size() > 2) {
    const auto all = make<KlSortedCltn>();
    for (const Ref<YcLayerObj>& layer : layers_) all->add(layer.get());
    upper = all;
  } else if (!layers_.empty()) {
    lower = layers_.front();
    if (layers_.size() == 2) upper = layers_.back();
  }
  // Files too old to contain a time unit keep this value; newer ones overwrite it below.
  if (f.loading()) timeUnit_ = TimeUnit::second;
  f.ref(upper).link(row_).link(timeBand_);
  f.since(26, 3, 1994).ref(calendar_).i8(timeUnit_);
  f.since(17, 5, 1994).i32(interruptSwitch);
  f.since(7, 11, 1994).i32(layerLevel_).i32(rowLayer_);
  f.since(22, 8, 1995).i32(hotRegionMargin);
  f.since(17, 12, 1999).ref(lower);
  if (!f.loading()) return;
  // The captured references keep the stored objects alive until then. Waiting matters because
  // insertion needs the priority from each layer's definition, which may be read later than the
  // bar.
  f.archive().whenLoaded([this, lower, upper, &archive = f.archive()] {
    for (KlObject* stored : {lower.get(), upper.get()}) adoptLoadedLayers(stored, archive);
  });
}

// Takes a collection or a single layer, and null as nothing. Insertion by priority restores the
// order whichever reference a layer came from; an object of another class marks the archive as
// corrupted.
void YcCompoundObj::adoptLoadedLayers(KlObject* stored, const Archive& archive) {
  const auto adopt = [&](KlObject* object) {
    auto* const layer = dynamic_cast<YcLayerObj*>(object);
    if (!layer) archive.corrupted();
    insertLayer(layer);
  };
  if (const auto* const collection = dynamic_cast<KlOrdCltn*>(stored)) {
    for (KlObject* member : *collection) adopt(member);
  } else if (stored) {
    adopt(stored);
  }
}

}  // namespace engine
