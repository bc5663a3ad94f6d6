/*
 * Builds and takes down a chart, and works out what its settings, drawing priorities and shared
 * parts mean for it. The chart owns its raster and helper objects, and many methods here pass a
 * call on to one of them, adding what concerns the chart as a whole. Link settings are looked up
 * in the chart first and then in the defaults of its chart system. A hit test asks the front of
 * the draw list, then the raster, then the back of the draw list. shutDown() may run twice, since
 * the destructor calls it too.
 */
#include "engine/core/chart/chart.h"

#include <algorithm>

#include "canvas/pictures/included_graphic.h"
#include "engine/core/chart/blinking.h"
#include "engine/core/chart/border_boxes.h"
#include "engine/core/chart/chart_hilites.h"
#include "engine/core/chart/chart_system.h"
#include "engine/core/chart/chart_tables.h"
#include "engine/core/chart/draw_list.h"
#include "engine/core/chart/parent_chart.h"
#include "engine/core/data/data_container.h"
#include "engine/core/output/chart_output.h"
#include "engine/core/project/project.h"
#include "engine/core/project/project_link.h"
#include "engine/core/project/project_node.h"
#include "engine/core/views/phantom.h"
#include "engine/core/views/view.h"
#include "engine/formats/fields/legend_field.h"
#include "engine/formats/fields/symbol_field.h"
#include "engine/formats/format.h"
#include "engine/graph/chart_node.h"
#include "engine/layers/compound.h"
#include "engine/layout/link_layouter.h"
#include "engine/links/chart_link.h"
#include "engine/links/link_section.h"
#include "engine/raster/areas/area_object.h"
#include "engine/raster/bands/graph_band.h"
#include "engine/raster/free_places.h"
#include "engine/raster/raster.h"
#include "engine/raster/raster_search.h"
#include "engine/scales/notches.h"
#include "foundation/collections/set.h"
#include "foundation/core/guards.h"
#include "foundation/core/kind_cast.h"
#include "foundation/time/base_system.h"

namespace engine {
namespace {

void advance(uint32_t& stamp) {
  constexpr uint32_t lastStamp = 0xFFFFFFF4;
  // 0xFFFFFFF3 is followed by 0xFFFFFFF4, and that by 1, so counting on never yields 0.
  stamp = stamp < lastStamp ? stamp + 1 : 1;
}

YcSymbolField& symbolOfArea(const YcFormat& format) {
  // The cast is unchecked: this is only for formats such as those of makeAreaFormat(), whose
  // layout "[@a]" names the field.
  return static_cast<YcSymbolField&>(*format.getField(u"a"));
}

void resizeArea(YcFormat& format, int32_t size) {
  symbolOfArea(format).graphicsWidth = symbolOfArea(format).graphicsHeight = size;
  format.requestRelayout();
}

Ref<YcFormat> makeAreaFormat(KlSystem* system) {
  const Ref<YcFormat> format = make<YcBoxFormat>(system);
  format->setLayoutDef(u"[@a]");
  resizeArea(*format, 500);
  return format;
}

}  // namespace

YcChart::YcChart(KlSystem* system) : YcChart(system, false) {}

YcChart::YcChart(KlSystem* system, bool columnsOverlap)
    : KlRObj(system),
      chartSystem_(&YcChartSystem::of(system)),
      tables_(std::make_unique<ChartTables>()),
      hilites_(std::make_unique<ChartHilites>()),
      borderBoxes_(std::make_unique<BorderBoxes>(*this)),
      drawList_(std::make_unique<DrawList>(*this)),
      blinking_(std::make_unique<Blinking>(*this)),
      routingQueue_(std::make_unique<RoutingQueue>()),
      chartNodes_(make<KlSet>()),
      pageLayout_(&chartSystem_->getDefaultPageLayout()),
      areaFormats_{makeAreaFormat(system), makeAreaFormat(system)},
      pageVariables_(make<YcStoredDC>(system)) {
  hilites_->area = make<YcHilite>(system).get();
  // Set before the raster is made, so that the raster finds layout already suspended.
  if (!chartSystem_->defaults.layoutOn) suspended_ = Updates::layout;
  raster_ = make<YcRaster>(*this, columnsOverlap);
  // The system keeps a bare pointer, which the destructor takes out again. A constructor that
  // throws runs no destructor, so the chart enters only when nothing after it can fail.
  chartSystem_->charts_.push_back(this);
}

YcChart::~YcChart() noexcept {
  const MemoryReserve::Use memory(chartSystem_->reserve);
  output_.reset();  // it knows the chart as what it is no more
  // Runs this class's part only. A derived class has to do its own share earlier, as its members
  // are gone by now.
  YcChart::shutDown();
  tables_->clear();
  for (YcView* const view : views_) view->chart_ = nullptr;
  views_.clear();
  drawList_->clear();
  chartNodes_->clear();
  raster_ = nullptr;
  std::erase(chartSystem_->charts_, this);
}

void YcChart::shutDown() {
  for (Phantom* const phantom : chartSystem_->phantoms) phantom->forget(*this);
  tables_->clear(ChartTable::phantoms);  // one may be to show the chart, and hold it
  if (parent_) parent_->removeChild(*this);
  if (output_) output_->endOutput();
  setUpdatesSuspended(Updates::forDeletion, true);
  blinking_->clear();
  routingQueue_->clear();
  if (timeNotchHandler_) timeNotchHandler_->removeAllSources();  // they may hold the chart
  for (const Ref<YcFormat>& format : objectsOf<YcFormat>()) dropLegendSamples(*format);
  // No rows means that the chart has been shut down before, for example by its owner ahead of the
  // destructor.
  if (raster_->bands(Axis::row).size() == 0) return;
  // The boxes go before the bands because each is taken out of a band that must still be there.
  for (const BorderSide side : allBorderSides) removeBorderBoxes(nullptr, side);
  raster_->removeAllBands();
}

YcProject* YcChart::getProject() const { return YcProject::of(*this); }
int32_t YcChart::getWidth() const { return raster_->getWidth(); }
int32_t YcChart::getHeight() const { return raster_->getHeight(); }

// Tables

KlTableManager::TypedTable YcChart::getTable(ClassId id) { return tables_->get(id); }
ClassId YcChart::getClassOfType(int typeCode) { return ChartTables::classOfType(typeCode); }
void YcChart::createObjectTable(ClassId id, int tableType) { tables_->create(id, tableType); }
KlObjectTable* YcChart::findTable(ClassId id) const { return tables_->find(id); }

// Bands and nodes

YcBand* YcChart::createBand(Axis axis, Placement placement, YcBand* reference) {
  return raster_->insertBand(axis, BandType::content, placement, reference);
}

BandType YcChart::getContentBandType() const { return BandType::content; }

void YcChart::placeNode(YcStructNode& node, YcBand& row, YcBand& column) {
  YcAreaObject& object = *node.getCompoundObject();
  // A column that is a sub-band is replaced by its parent, while a row is taken as it is;
  // bandForNodes() then chooses the band in the raster.
  YcBand* const parent = column.getParentBand();
  raster_->insertGraphObject(object, bandForNodes(*raster_, parent ? *parent : column),
                             bandForNodes(*raster_, row));
  chartNodePlaced(node);
  if (object.getBlinkHilite()) addBlinkingObject(object);
}

PerAxis<bool> YcChart::removeNode(YcStructNode& node) {
  const Ref<YcAreaObject> object = node.getCompoundObject();
  // A centre band looks for the object's dummy cells by its row.
  const YcBand* const column = object->getColumn();
  const Axis first =
      column && column->getRootBand()->is(BandType::center) ? Axis::column : Axis::row;
  PerAxis<bool> deleted;
  // If a step throws, the object is taken out along both axes, so that it isn't left in a row
  // without a column or the other way round.
  const OnFailure leavesBoth([&] {
    for (const Axis axis : bothAxes) {
      raster_->removeGraphObject(*object, object->getRowOrColumn(axis));
    }
  });
  for (const Axis axis : {first, across(first)}) {
    deleted[axis] = raster_->removeGraphObject(*object, object->getRowOrColumn(axis));
  }
  removeBlinkingObject(*object);
  return deleted;
}

void YcChart::setOverlap(uint8_t percent) {
  if (percent == overlap_) return;
  for (YcBand* const column : raster_->bands(Axis::column)) {
    if (column->is(BandType::nodesOrLinks)) column->setOverlap(percent);
  }
  // Stored last: if a column throws, the old value stays, and the same call can be repeated
  // instead of returning at once.
  overlap_ = percent;
}

void YcChart::setRowBandFlag(uint8_t alignment) {
  if (std::exchange(rowAlignment_, alignment) == alignment) return;
  for (YcBand* const band : raster_->bands(Axis::row)) {
    auto* const row = dynamic_cast<YcGraphObjBand*>(band);
    if (row && row->is(BandType::nodesOrLinks)) row->setAlignment(BandAlignment{alignment});
  }
}

int32_t YcChart::getDefaultBandSize(Axis axis) const {
  const int32_t size = settings.newBandSize[axis];
  // A setting of 0 means that none was chosen, and the size in freshly made settings is used.
  return size != 0 ? size : ChartSettings{}.newBandSize[axis];
}

int32_t YcChart::getMarkColorIndex() const {
  return settings.markingColor >= 0 ? settings.markingColor : chartSystem_->defaults.markingColor;
}

// Links

void YcChart::setLinkLayouter(YcLinkLayouter* layouter) { linkLayouter_ = layouter; }

LinkCorners YcChart::getLinkCornerStyle(bool resolve) const {
  const LinkCorners own = settings.links.corners;
  const LinkCorners usual = chartSystem_->defaults.linkCorners;
  // Bevelled corners give way only to rounded ones: a chart with bevelled links gets rounded
  // corners if the system's default is rounded, but stays bevelled if that is right-angled.
  const bool yields = own == LinkCorners::byDefault ||
                      (own == LinkCorners::bevelled && usual == LinkCorners::rounded);
  return resolve && yields ? usual : own;
}

int32_t YcChart::getLinkCornerRadius(bool resolve) const {
  constexpr int32_t usualRadius = 150;
  // Right angles have radius 0 whatever the settings say, even without `resolve`.
  if (getLinkCornerStyle() == LinkCorners::rightAngled) return 0;
  const int32_t own = settings.links.cornerRadius;
  if (own != LinkSettings::byDefault || !resolve) return own;
  const int32_t ofClient = chartSystem_->defaults.linkCornerRadius;
  // A negative default counts as not set: with −1 the result is 150.
  return ofClient >= 0 ? ofClient : usualRadius;
}

int32_t YcChart::getLinkTrackWidth(bool resolve) const {
  const ChartDefaults& defaults = chartSystem_->defaults;
  int32_t width = settings.links.trackWidth;
  if (width == LinkSettings::byDefault) {
    width = std::max(defaults.linkTrackWidth, 2 * defaults.linkCornerRadius);
  }
  // A track is at least two corner radii wide, also when the chart sets its width: 200 with a
  // radius of 150 gives 300. A width of −1 comes back unchanged without `resolve`, and at that
  // radius becomes 300 with it.
  return !resolve && width < 0 ? width : std::max(width, 2 * getLinkCornerRadius());
}

int32_t YcChart::getPortSymbolSize() const {
  const int32_t own = settings.links.portSymbolSize;
  return own != LinkSettings::byDefault ? own : chartSystem_->defaults.portSymbolSize;
}

// Objects that the chart draws itself

void YcChart::advanceChangeStamp() {
  advance(layoutStamp_);
  advance(changeStamp_);
}

void YcChart::advanceForRepaint() { advance(changeStamp_); }

void YcChart::setObjectPriority(YcGraphObject& object, int16_t priority) {
  if (priority == object.getDrawingPriority()) return;
  object.setDrawingPriority(priority);
  try {
    priority != 0 ? drawList_->add(object) : drawList_->remove(object);
  } catch (...) {
    // When the list fails, the object leaves it and gets priority 0, so that both agree. Its
    // former priority is not restored.
    drawList_->remove(object);
    object.setDrawingPriority(0);
    throw;
  }
  // A band remembers which of its link sections are its own to draw.
  if (auto* const section = kindCast<YcLinkSection>(&object); section && section->getBand()) {
    section->getBand()->changedPosition(object);
  }
}

void YcChart::addPrioritizedObject(YcGraphObject& object) { drawList_->add(object); }
void YcChart::removePrioritizedObject(YcGraphObject& object) { drawList_->remove(object); }

Hit YcChart::identify(const RectWd& box, ClassId kind) {
  if (const Hit hit = drawList_->identify(box, DrawList::Level::inFront, kind)) {
    // A link is hit from some distance, and would leave a gap in each bar that it crosses.
    const bool crossesBars = isBarChart() && hit.object->isKindOf(YcLinkSection::classId);
    const Hit bar = crossesBars ? identifyAt(*raster_, box, {.rowsOnly = true}) : Hit{};
    // The bar wins over the link only if it stands for a project node; otherwise the link stays
    // the hit.
    return dynamic_cast<const YcProjectNode*>(bar.owner) ? bar : hit;
  }
  // Only bars are asked for by their kind, and they are found through their rows.
  const Hit hit = identifyAt(*raster_, box, {.rowsOnly = kind != 0});
  // A raster hit of negative priority is left to the draw list below. One of priority 0 or more
  // covers what lies behind it, so if it is of the wrong kind the search ends with nothing.
  if (hit && hit.object->getDrawingPriority() >= 0) {
    return kind == 0 || hit.object->isKindOf(kind) ? hit : Hit{};
  }
  return drawList_->identify(box, DrawList::Level::behind, kind);
}

KlObject* YcChart::identifyObject(const RectWd& box, ClassId kind) {
  return identify(box, kind).owner;
}

void YcChart::addBlinkingObject(YcGraphObject& object) { blinking_->add(object); }
void YcChart::removeBlinkingObject(YcGraphObject& object) { blinking_->remove(object); }

// Output

ChartOutput& YcChart::output() const {
  // Made on first use and not in the constructor, where the virtual makeOutput() would not yet
  // reach a derived class.
  if (!output_) output_ = const_cast<YcChart*>(this)->makeOutput();
  return *output_;
}

std::unique_ptr<ChartOutput> YcChart::makeOutput() { return std::make_unique<ChartOutput>(*this); }

void YcChart::setPageLayout(YcPageLayout* layout) {
  if (!layout) layout = &chartSystem_->getDefaultPageLayout();
  // Compared after null has become the default layout, so passing null while the default is in use
  // ends no output.
  if (pageLayout_ == layout) return;
  if (output_) output_->endOutput();
  pageLayout_ = layout;
}

void YcChart::showLinkMarkings(bool shown) {
  if (!getProject() || !hilites_->linkMarking) return;
  for (const YcProjectLink* const link : getProject()->getLinks()) {
    YcChartLink* const own = link->findChartLink(*this);
    if (own && own->isMarked()) own->showMarkingHilite(shown);
  }
}

// Parts that others use

YcTimeNotchHandler& YcChart::getTimeNotchHandler() {
  if (!timeNotchHandler_) timeNotchHandler_ = make<YcTimeNotchHandler>(this);
  return *timeNotchHandler_;
}

void YcChart::followSnapTargets() {
  // Without a handler nothing follows a snap target yet, so none is made just for this.
  if (timeNotchHandler_) timeNotchHandler_->allMayHaveChanged();
}

// The edges of a bar are those of its node.
void YcChart::followSnapTarget(YcGraphObject& object) {
  if (!timeNotchHandler_) return;
  const YcCompoundObj* const bar = asBar(&object);
  const KlObject* const source = bar ? bar->getOwner() : &object;
  if (source) timeNotchHandler_->sourceMayHaveChanged(*source);
}

void YcChart::forgetSnapTarget(KlObject& object) {
  if (timeNotchHandler_) timeNotchHandler_->removeSource(&object);
}

int32_t YcChart::getAreaSize() const { return symbolOfArea(*areaFormats_.row).graphicsWidth; }

void YcChart::setAreaSize(int32_t size) {
  for (const Axis axis : bothAxes) resizeArea(*areaFormats_[axis], size);
}

void YcChart::setBackgroundGraphic(KlInclGraphic* graphic) { backgroundGraphic_ = graphic; }
void YcChart::setDateTexts(YcDataContainer* texts) { dateTexts_ = texts; }

YcDataContainer* YcChart::getDateTexts(bool orDefault) const {
  // Without `orDefault` only the chart's own texts count, and null tells that it has none.
  if (dateTexts_ || !orDefault) return dateTexts_.get();
  const YcProject* const project = getProject();
  if (project && project->getCalendarTextDC()) return project->getCalendarTextDC();
  return dynamic_cast<YcDataContainer*>(KlBaseSystem::of(getSystem()).calendarTexts.get());
}

void YcChart::setTargetText(int index, const KlString& text, int32_t stamp) {
  if (index < 0 || index >= std::ssize(pageVariableStamps_)) return;
  // Stamps 5, 5, 6 for one entry write the first and the third text. Entries start with stamp 0,
  // so a first call with 0 writes nothing.
  if (std::exchange(pageVariableStamps_[index], stamp) != stamp) {
    pageVariables_->setStringValue(index, text);
  }
}

}  // namespace engine
