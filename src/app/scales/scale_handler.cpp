/*
 * Connects the scales of one axis with the chart engine. Binding copies the cells and creates the
 * axis, which then survives each change of scale; installing picks a scale, creates engine scales
 * for the places that are on, sets their bounds and lets the sections enter the axis. Removal runs
 * the other way, and the axis goes last because the band and the sections refer to it. Derived
 * classes supply ranges, engine scales and grid areas through virtual methods. The bounds shown
 * are kept apart from those of the axis, since a time axis may be wider than what is shown.
 */
#include "app/scales/scale_handler.h"

#include <algorithm>
#include <optional>

#include "app/base/configuration/ini_file.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/raster/cells.h"
#include "app/model/chart/raster/chart_areas.h"
#include "app/model/chart/update_suspension.h"
#include "app/scales/scale_math.h"
#include "app/settings/client.h"
#include "app/settings/global_data.h"
#include "app/settings/settings_data.h"
#include "app/settings/tools.h"
#include "wrapper/chart.h"
#include "wrapper/project.h"
#include "wrapper/scales.h"

namespace app {
namespace {

constexpr TextView kCurrentScaleKey = u"CurrentScaleName";

// The copy doesn't depend on how long the caller's position lives. Null for no position or one
// without band numbers, which leaves that place off.
std::unique_ptr<GfPosition> copyOfCell(GfChart& chart, const GfPosition* position) {
  const std::optional<BandNumbers> bands = position ? position->getBandNumbers() : std::nullopt;
  if (!bands) return nullptr;
  auto cell = std::make_unique<Cell>(chart, bands->column, bands->row);
  cell->set(PositionAttr::addressing, BandAddressing::both);
  return cell;
}

// The start or end of an axis, a section, a scale or a band, by the names of its two kinds.
template <class TimeName, class ValueName>
struct BoundName {
  TimeName time;
  ValueName value;
  bool ofTime;

  // Times are unsigned and values signed, both of 32 bits; int64_t holds either without loss, such
  // as a time of 3000000000, which int32_t could not.
  int64_t readFrom(const auto& object) const {
    return ofTime ? int64_t{object.get(time)} : int64_t{object.get(value)};
  }
  // Takes a forwarding reference so that a temporary, such as the band that moveBound looks up,
  // can be written to. The bound has to fit the narrower type.
  void writeTo(auto&& object, int64_t bound) const {
    ofTime ? object.set(time, static_cast<uint32_t>(bound))
           : object.set(value, static_cast<int32_t>(bound));
  }
};
template <class TimeName, class ValueName>
BoundName(TimeName, ValueName, bool) -> BoundName<TimeName, ValueName>;

template <class Names>
auto boundName(bool isStart, bool ofTime) {
  return isStart ? BoundName{Names::startTime, Names::startValue, ofTime}
                 : BoundName{Names::endTime, Names::endValue, ofTime};
}

// Bands call the ends of their value range minimum and maximum, so the names that boundName
// expects don't fit them.
auto bandBoundName(bool isStart, bool ofTime) {
  return isStart ? BoundName{BandAttr::startTime, BandAttr::minValue, ofTime}
                 : BoundName{BandAttr::endTime, BandAttr::maxValue, ofTime};
}

// They stand with the project, not with their sections. One that starts nowhere yet has been read
// only, and so have all.
void writeSectionStarts(const RyScale& scale, TextView dateFormat, KlBAIniFile& ini) {
  std::vector<Text> starts;
  for (const RySection& section : scale.getSectionHandler()) {
    starts.push_back(section.getString(RySection::kStartDate));
  }
  if (std::ranges::count(starts, Text()) > 0) return;
  // A single section needs no stored start; with the list empty, the loop below deletes its key
  // too.
  if (starts.size() == 1) starts.clear();

  const auto keyOf = [](std::size_t index) { return u"StartSection" + toText(int(index) + 1); };
  ini.setSection(u"ProjectData");
  for (std::size_t index = 0; index < starts.size(); ++index) {
    ini.writeString(keyOf(index),
                    RyTool::rewriteDate(starts[index], kDefaultDateFormat, dateFormat));
  }
  // Removes keys left from a longer list: with two starts now and four before, StartSection3 and
  // StartSection4 go, and the failed deletion of StartSection5 ends the loop.
  for (std::size_t index = starts.size(); ini.deleteKey(keyOf(index)); ++index) {
  }
}

}  // namespace

RyScaleHandlerBase::RyScaleHandlerBase(ScaleKind kind, const Description& description,
                                       RyGlobalDataHolder* holder)
    : ElementHandler(description, holder), kind_(kind) {}

RyScaleHandlerBase::RyScaleHandlerBase(const RyScaleHandlerBase& other)
    : ElementHandler(other),
      kind_(other.kind_),
      currentName_(other.currentName_),
      automaticRules_(other.automaticRules_) {}

// Doesn't call uninstall, because its hook beforeUninstalling is virtual and the derived part is
// already gone here. A bound chart has to be alive still, as unbind takes the axis from its band.
RyScaleHandlerBase::~RyScaleHandlerBase() {
  removeScale();
  unbind();
}

// The list and its configuration

std::unique_ptr<RyAttribute> RyScaleHandlerBase::newElement() const {
  return std::make_unique<RyScale>(kind_);
}

bool RyScaleHandlerBase::initializeDefaultElement(RyAttribute& element) {
  element.setDefaults();
  element.setName(u"Standard");
  currentName_ = element.getName();
  return true;
}

bool RyScaleHandlerBase::readSettings(KlBAIniFile& ini) {
  ini.setSection(getSectionBaseName());
  currentName_ = ini.readString(kCurrentScaleKey);
  automaticRules_.clear();
  // Rules are numbered from CalcScale1 without gaps; the first empty one ends the list, so later
  // ones are not read.
  for (;;) {
    Text rule = ini.readString(u"CalcScale" + toText(std::ssize(automaticRules_) + 1));
    if (rule.empty()) break;
    automaticRules_.push_back(std::move(rule));
  }
  const bool found = ElementHandler::readSettings(ini);
  // Only possible after the base class has read the list, as the name is taken from its first
  // scale.
  if (currentName_.empty() && !isEmpty()) currentName_ = at(0)->getName();
  return found;
}

void RyScaleHandlerBase::writeSettings(KlBAIniFile& ini) {
  ini.setSection(getSectionBaseName());
  ini.writeString(kCurrentScaleKey, currentName_);
  ElementHandler::writeSettings(ini);
  // Comes last because it switches the file to another section.
  if (const RyScale* const scale = isOfTime() ? getCurrRyScale() : nullptr) {
    writeSectionStarts(*scale, getGlobalDataHolder()->getSettingsData().getDateIniFileFormat(),
                       ini);
  }
}

void RyScaleHandlerBase::writeCurrentScaleName(KlBAIniFile& ini) {
  if (currentName_.empty()) return;
  ini.setSection(getSectionBaseName());
  ini.writeString(kCurrentScaleKey, currentName_);
  noteChange();
}

void RyScaleHandlerBase::handleElementUsage(KlBAElementUsageDescriptor& descriptor) {
  if (descriptor.mode == KlBAElementUsageDescriptor::Mode::rename &&
      descriptor.elementType == getElementType()) {
    handleUsageOfName(descriptor, currentName_);
  }
  ElementHandler::handleElementUsage(descriptor);
}

bool RyScaleHandlerBase::isEqualHandler(const RyScaleHandlerBase& other) const {
  return isEqual(other) && currentName_ == other.currentName_;
}

// Installing

bool RyScaleHandlerBase::setCurrentScaleName(TextView name) {
  if (name == currentName_) return false;
  currentName_ = name;
  if (!chart_) return true;
  KlBAIniFile ini(chart_->getGlobalDataHolder());
  // Written before installing, since chooseScale may replace currentName_ with the name a rule
  // picks; the file gets the requested one.
  writeCurrentScaleName(ini);
  installCurrentScaleIntoChart();
  return true;
}

bool RyScaleHandlerBase::installCurrentScaleIntoChart(RyBarChart& chart, const GfPosition* top,
                                                      const GfPosition* bottom) {
  // The cells count only for the first call. To use others, drop the binding with uninstall first.
  if (!chart_) bind(chart, top, bottom);
  return installCurrentScaleIntoChart();
}

void RyScaleHandlerBase::bind(RyBarChart& chart, const GfPosition* top, const GfPosition* bottom) {
  chart_ = &chart;
  GfChart& engineChart = chart.getGfChart();
  places_[int(ScalePlace::top)].cell = copyOfCell(engineChart, top);
  places_[int(ScalePlace::bottom)].cell = copyOfCell(engineChart, bottom);
  places_[int(ScalePlace::histograms)].cell = copyOfCell(engineChart, top);

  // Bars need the axis also where no scale shows it.
  Cell inDiagram(engineChart);
  if (!top && !bottom) chart.areas().getNextComponentPosition(inDiagram);
  bandCell_ = copyOfCell(engineChart, top ? top : bottom ? bottom : &inDiagram);

  axis_ = std::make_unique<GfAxis>(chart.getGfProject(),
                                   isOfTime() ? AxisKind::time : AxisKind::numeric);
  const Range range = getAxisRange();
  setAxisBound(Bound::start, range.start);
  setAxisBound(Bound::end, range.end);
  // The band receives the axis once its range is set.
  giveBandTheAxis(axis_.get());
}

void RyScaleHandlerBase::giveBandTheAxis(const GfAxis* axis) {
  if (!bandCell_) return;
  chart_->getGfChart()
      .band(*bandCell_)
      .set(isOfTime() ? BandAttr::timeAxis : BandAttr::numericAxis, axis);
}

// A name chosen by a rule goes before the current one. An exact match is tried first, then one
// that ignores case, then the first scale in the list. Whatever is found becomes the current name,
// so getCurrRyScale agrees with what is shown.
RyScale* RyScaleHandlerBase::chooseScale() {
  const Text automatic = chooseAutomatically(automaticRules_);
  const Text& name = automatic.empty() ? currentName_ : automatic;
  RyScale* scale = find(name);
  if (!scale) scale = find(name, Match::ignoreCase);
  if (!scale) scale = at(0);
  if (scale) currentName_ = scale->getName();
  return scale;
}

bool RyScaleHandlerBase::installCurrentScaleIntoChart() {
  RyScale* const scale = chart_ ? chooseScale() : nullptr;
  if (!scale) return false;
  const auto install = [&] {
    uninstall();
    applyScale(*scale);
    // Walks a copy, because updateGridsInAreas changes shownGrids_ itself.
    for (const GridKind kind : std::set(shownGrids_)) updateGridsInAreas(true, kind);
    afterInstalling();
  };
  installed_ ? chart_->updates().whileSuspended(install) : install();
  return true;
}

// Each engine scale needs the axis before its bounds, and the sections need the finished scales.
// Positions are set last, when everything is in place. If a section throws, installed_ stays
// false, yet removeScale can still clear up through installedScale_.
void RyScaleHandlerBase::applyScale(RyScale& scale) {
  for (const ScalePlace which : {ScalePlace::top, ScalePlace::bottom, ScalePlace::histograms}) {
    Place& place = places_[int(which)];
    if (place.cell) place.scale = createEngineScale(which);
    if (place.scale) place.scale->set(ScaleAttr::axis, axis_.get());
  }
  // Forced, because the engine scales are new and have no bounds yet even where shownBounds_
  // already holds the same numbers.
  moveBounds(getShownRange(), true);

  distributeSectionStarts(scale);
  const ScaleInChart target{*axis_, getEngineScale(ScalePlace::top),
                            getEngineScale(ScalePlace::bottom)};
  installedScale_ = &scale;  // also when a section fails: the others have to leave the axis
  for (RySection& section : scale.getSectionHandler()) section.installIntoAxis(*chart_, target);
  for (const Place& place : places_) {
    if (place.scale) place.scale->set(ScaleAttr::position, place.cell.get());
  }
  installed_ = true;
}

bool RyScaleHandlerBase::uninstall(Binding binding) {
  const bool wasInstalled = installed_;
  // The hook runs while the sections are still in the axis. The removal below happens in any case,
  // which also clears a scale whose installation broke off.
  if (wasInstalled) beforeUninstalling();
  removeScale();
  if (binding == Binding::dropped) unbind();
  return wasInstalled;
}

void RyScaleHandlerBase::removeScale() {
  for (const Place& place : places_) {
    if (place.scale) place.scale->set(ScaleAttr::position, nullptr);
  }
  // Sections leave before the engine scales are deleted, as their installed ribbons hold
  // references to them.
  if (RyScale* const scale = installedScale_.get()) {
    for (RySection& section : scale->getSectionHandler()) section.uninstall();
  }
  for (Place& place : places_) place.scale.reset();
  installedScale_ = {};
  installed_ = false;
}

// Expects removeScale to have run. The band loses the axis before it is deleted, and chart_ is
// cleared last because giveBandTheAxis still uses it. On a handler that was never bound this has
// no effect.
void RyScaleHandlerBase::unbind() {
  giveBandTheAxis(nullptr);
  axis_.reset();
  bandCell_.reset();
  for (Place& place : places_) place.cell.reset();
  shownGrids_.clear();
  shownBounds_ = {};
  chart_ = nullptr;
}

// The scale is taken out of the chart while it still exists; other elements need nothing.
void RyScaleHandlerBase::elementLeaves(RyAttribute& element) {
  if (&element == installedScale_.get()) uninstall();
}

void RyScaleHandlerBase::updateGridsInAreas(bool show, GridKind kind) {
  if (!chart_) return;
  // Remembered even when no scale is installed, so that the next installation shows these grids.
  show ? void(shownGrids_.insert(kind)) : void(shownGrids_.erase(kind));
  const RyScale* const scale = installedScale_.get();
  if (!scale) return;
  const std::vector<const GfRect*> areas = show ? getGridAreas(kind) : std::vector<const GfRect*>();
  for (RyGrid* const grid : scale->grids(kind)) {
    // Hiding first keeps a grid from being laid over the same area twice.
    grid->hide();
    for (const GfRect* const area : areas) grid->showIn(*area);
  }
  chart_->getGfChart().update();
}

// What is in the engine

GfScale* RyScaleHandlerBase::getEngineScale(ScalePlace place) const {
  return places_[int(place)].scale.get();
}

std::vector<GfSection*> RyScaleHandlerBase::getEngineSections() const {
  if (!axis_) return {};
  return axis_->getAll(AxisAttr::firstSection, AxisAttr::nextSection);
}

RyScaleHandlerBase::Range RyScaleHandlerBase::getRangeOf(const GfSection& section) const {
  return {BoundName{SectionAttr::startTime, SectionAttr::startValue, isOfTime()}.readFrom(section),
          BoundName{SectionAttr::endTime, SectionAttr::endValue, isOfTime()}.readFrom(section)};
}

// Both ends count as inside. With sections from 0 to 100 and 100 to 200, the bound 100 belongs to
// the first.
GfSection* RyScaleHandlerBase::getEngineSectionAt(int64_t timeOrValue) const {
  for (GfSection* const section : getEngineSections()) {
    const Range range = getRangeOf(*section);
    if (range.start <= timeOrValue && timeOrValue <= range.end) return section;
  }
  return nullptr;
}

RySection* RyScaleHandlerBase::getSectionOf(const GfSection& section) const {
  const RyScale* const scale = installedScale_.get();
  return scale ? static_cast<RySection*>(scale->getSectionHandler().searchElement(section))
               : nullptr;
}

// Measures the distance between the two ends in the band, cut to the part that is shown. A section
// from 250 to 300 in a scale from 100 to 200 gives start 250 and end 200, thus a negative length,
// which becomes 0.
int RyScaleHandlerBase::getSectionPixelWidth(const GfView& view, const GfSection& section) const {
  const std::optional<BandNumbers> bands = bandCell_ ? bandCell_->getBandNumbers() : std::nullopt;
  if (!bands) return 0;
  const QuietErrors quiet(chart_->getClient());
  GfPointPosition point(chart_->getGfChart());
  const auto pixelAt = [&](int64_t bound) {
    point.setViaBandNumbers(bands->column, bands->row);
    BoundName{PositionAttr::seconds, PositionAttr::value, isOfTime()}.writeTo(point, bound);
    return point.getDeviceCoordinates(view);
  };
  const Range range = getRangeOf(section);
  const std::optional<Point> start = pixelAt(std::max(range.start, getScaleStart()));
  const std::optional<Point> end = pixelAt(std::min(range.end, getScaleEnd()));
  if (!start || !end) return 0;
  // Time runs to the right, but values run upwards while device y grows downwards: a start at y
  // 400 and an end at 150 make 250.
  return std::max(0, isOfTime() ? end->x - start->x : start->y - end->y);
}

// Changes

void RyScaleHandlerBase::noteChangeByUser() {
  noteInteractiveChange();
  if (RyScale* const scale = installedScale_.get()) scale->setModified(true);
}

// The width goes into our section first and from there into the chart. Zero is accepted,
// kWidthLimit itself is not, and a section without an owner stays as it is.
double RyScaleHandlerBase::storeUnitWidth(GfSection& section, double width) {
  const double before = section.getBasicUnitWidth();
  RySection* const owner = getSectionOf(section);
  if (owner && width >= 0 && width < kWidthLimit && width != before) {
    owner->stretchUnitTo(width);
    owner->apply(*chart_, RySection::kBasicUnitWidth);
    noteChangeByUser();
  }
  return before;
}

int64_t RyScaleHandlerBase::getAxisBound(Bound bound) const {
  return boundName<AxisAttr>(bound == Bound::start, isOfTime()).readFrom(*axis_);
}

void RyScaleHandlerBase::setAxisBound(Bound bound, int64_t to) {
  boundName<AxisAttr>(bound == Bound::start, isOfTime()).writeTo(*axis_, to);
}

// Until a bound has been moved, the axis has the answer. Later the two can differ.
int64_t RyScaleHandlerBase::getBound(Bound bound) const {
  if (!axis_) return 0;
  const std::optional<int64_t>& shown = shownBounds_[int(bound)];
  return shown ? *shown : getAxisBound(bound);
}

// Band and scales lie within the axis at all times: it grows before them, and shrinks after them.
bool RyScaleHandlerBase::moveBound(Bound bound, int64_t to, bool force) {
  if (!axis_ || (!force && to == getBound(bound))) return false;
  const bool isStart = bound == Bound::start;
  const bool axisGrows = isStart ? to < getAxisBound(bound) : to > getAxisBound(bound);
  if (axisGrows) setAxisBound(bound, to);
  if (bandCell_) {
    bandBoundName(isStart, isOfTime()).writeTo(chart_->getGfChart().band(*bandCell_), to);
  }
  for (const Place& place : places_) {
    if (place.scale) boundName<ScaleAttr>(isStart, isOfTime()).writeTo(*place.scale, to);
  }
  if (!axisGrows && !isOfTime()) setAxisBound(bound, to);
  shownBounds_[int(bound)] = to;
  return true;
}

// The order keeps the start from passing the end. From 10 to 20 towards 30 to 40, the end goes
// first, or the scale would briefly run from 30 to 20; towards 0 to 5, the start goes first.
bool RyScaleHandlerBase::moveBounds(Range range, bool force) {
  const bool endFirst = range.start >= getScaleEnd();
  bool moved = endFirst && moveBound(Bound::end, range.end, force);
  moved |= moveBound(Bound::start, range.start, force);
  // The call stands before moved, as otherwise a moved start would short-circuit it and leave the
  // end behind.
  return (!endFirst && moveBound(Bound::end, range.end, force)) || moved;
}

}  // namespace app
