/*
 * Adds to the general chart what bars need: a table of layer definitions, overlap bars, sub-rows
 * and measures for links. A new band passes from createBand to bandInserted, which drops the
 * cached tree lines and may give a top-level content row its overlap bar. A node is led from the
 * row it was meant for to the sub-row of its code before YcChart places it. Settings left at
 * byDefault stay so in storage and are resolved against the defaults of the chart system when they
 * are read.
 */
#include "engine/core/bars/bar_chart.h"

#include <algorithm>

#include "engine/core/bars/bar_node.h"
#include "engine/core/bars/sub_rows.h"
#include "engine/core/bars/tree_lines.h"
#include "engine/core/chart/chart_system.h"
#include "engine/core/project/project_system.h"
#include "engine/core/project/project_tables.h"
#include "engine/formats/table_format.h"
#include "engine/layers/compound.h"
#include "engine/layers/overlap.h"
#include "engine/raster/areas/band_object.h"
#include "engine/raster/bands/bar_bands.h"
#include "engine/raster/bands/time_band.h"
#include "engine/raster/free_places.h"
#include "engine/raster/raster.h"
#include "foundation/core/fields.h"
#include "foundation/core/kind_cast.h"
#include "vocabulary/object_type.h"

namespace engine {
namespace {

int setIfLayersShowIt(MarkType& setting, MarkType type) {
  using enum MarkType;
  constexpr MarkType shown[] = {frame,         inverted, handles,    none,           color,
                                handlesInside, darkened, brightened, brightenedMore, frameInside};
  // A type outside the list leaves the old setting as it was.
  if (std::ranges::count(shown, type) == 0) return Result::outOfRange;
  setting = type;
  return Result::ok;
}

// Works on a copy, so the setting stays byDefault and follows later changes of the client's
// default.
OverlapMeasure resolved(OverlapMeasure measure, bool defaultCountsTexts) {
  if (measure.mode == ExtentMode::byDefault) {
    measure.mode = defaultCountsTexts ? ExtentMode::withLabels : ExtentMode::layers;
  }
  return measure;
}

bool isInSuperRow(const YcBand& band) {
  return band.getParentBand() && band.getParentBand()->isA() == YcBarSuperRowBand::classId;
}

}  // namespace

YcBarChart::YcBarChart(KlSystem* system)
    : YcChart(system), treeLines_(std::make_unique<TreeLines>(*this)) {
  settings.links.priority = -1;
  settings.links.bandOption = 1;
}

YcBarChart::~YcBarChart() noexcept {
  for (const Ref<YcLayerDef>& layer : objectsOf<YcLayerDef>()) layer->dropReferences();
  // An object that is still held elsewhere can outlive the chart, and must not keep a pointer to
  // it as its manager.
  for (KlRObj* object : engine::objectsOf<KlRObj>(layerDefs_.get())) {
    object->setTableManager(nullptr);
  }
  deleteTable(layerDefs_);
}

OverlapMeasure YcBarChart::getOverlapBarMeasure() const {
  return resolved(barSettings.forOverlapBars, getChartSystem().defaults.overlapBarsCountTexts);
}

OverlapMeasure YcBarChart::getSubRowMeasure() const {
  return resolved(barSettings.forSubRows, getChartSystem().defaults.rowOverlapsCountTexts);
}

// Layer definitions

KlTableManager::TypedTable YcBarChart::getTable(ClassId id) {
  if (id != YcLayerDef::classId) return YcChart::getTable(id);
  // Asking creates the table, so a later createObjectTable fails with tableExists. findTable looks
  // without creating.
  if (!layerDefs_) layerDefs_ = createTable(library);
  return {layerDefs_.get(), static_cast<int>(ObjectType::layer), Result::unknownLayer};
}

ClassId YcBarChart::getClassOfType(int typeCode) {
  return typeCode == static_cast<int>(ObjectType::layer) ? YcLayerDef::classId
                                                         : YcChart::getClassOfType(typeCode);
}

void YcBarChart::createObjectTable(ClassId id, int tableType) {
  if (id != YcLayerDef::classId) return YcChart::createObjectTable(id, tableType);
  // Relies on fail not returning; otherwise the next line would replace the existing table.
  if (layerDefs_) fail(Result::tableExists, nullptr, "");
  layerDefs_ = createTable(tableType);
}

KlObjectTable* YcBarChart::findTable(ClassId id) const {
  return id == YcLayerDef::classId ? layerDefs_.get() : YcChart::findTable(id);
}

int YcBarChart::setLayerMarkType(MarkType type) { return setIfLayersShowIt(layerMarkType_, type); }

int YcBarChart::setLayerFieldMarkType(MarkType type) {
  return setIfLayersShowIt(layerFieldMarkType_, type);
}

YcLayerDef& YcBarChart::getContinuationDef(BarEnd end) {
  constexpr int32_t leftTriangle = 6, rightTriangle = 5;
  Ref<YcLayerDef>& layer = continuationDefs_[static_cast<int>(end)];
  // The triangle is made on the first request and then kept, so changes to the returned layer
  // last. After setContinuationDef with null, the next request makes a new triangle.
  if (!layer) {
    layer = make<YcLayerDef>(getSystem(), LayerKind::symbol);
    layer->setSymbolType(end == BarEnd::left ? leftTriangle : rightTriangle);
  }
  return *layer;
}

void YcBarChart::setContinuationDef(BarEnd end, YcLayerDef* symbolLayer) {
  continuationDefs_[static_cast<int>(end)] = symbolLayer;
}

// Overlap bars

void YcBarChart::setOverlapLayerDef(YcLayerDef* definition) { overlapLayerDef_ = definition; }

YcGraphObject* YcBarChart::getOverlapBar(YcBand& row) const {
  const YcBand* const root = row.getRootBand();
  if (!root->isKindOf(YcGraphObjBand::classId)) return nullptr;
  // The overlap bar is looked for in the last place alone. With another object behind it the row
  // counts as having none, and updateOverlapBar would add a second.
  YcGraphObject* const last = static_cast<const YcGraphObjBand*>(root)->objects().last();
  return last && last->isA() == YcOverlapBar::classId ? last : nullptr;
}

void YcBarChart::updateOverlapBar(YcBand& band, YcLayerDef* definition) {
  YcBand& row = *band.getRootBand();
  YcRaster& raster = getRaster();
  // Must exist before the old bar is removed: the row may be empty until the new one is inserted.
  const KeepEmptiedBands keep(raster);
  if (YcGraphObject* const old = getOverlapBar(row)) raster.removeGraphObject(*old, &row);
  if (definition) raster.insertGraphObject(*make<YcOverlapBar>(getSystem(), definition), &row);
  invalidateBand(row);
}

// Bands and nodes

YcTimeBand* YcBarChart::findTimeBand() const {
  for (YcBand* column : getRaster().bands(Axis::column)) {
    if (column->is(BandType::time)) return static_cast<YcTimeBand*>(column);
  }
  return nullptr;
}

int32_t YcBarChart::getTimeBandOffset() const {
  const YcTimeBand* const band = findTimeBand();
  // If the first column ends at 3000 and the time band starts at 8000, this is 5000. If the time
  // band is itself the first column, the result is its start minus its own end.
  return band ? band->from() - getRaster().getBandAtIndex(Axis::column, 0)->to() : 0;
}

int YcBarChart::countTableColumns() const {
  const YcTimeBand* const band = findTimeBand();
  // The index equals the number of columns before the band: a time band in third place has index
  // 2, so 2 table columns. Without a time band every column counts.
  return band ? getRaster().getBandIndex(*band) : getRaster().bands(Axis::column).size();
}

YcBand* YcBarChart::createBand(Axis axis, Placement placement, YcBand* reference) {
  YcBand* const band = YcChart::createBand(axis, placement, reference);
  // setSubRowMarginMode works on bands that exist at that time, so a new band takes the mode here.
  if (auto* const graphBand = kindCast<YcGraphObjBand>(band)) {
    graphBand->setSymmetric(getSubRowMarginMode());
  }
  if (band) bandInserted(*band);
  return band;
}

void YcBarChart::bandInserted(YcBand& band) {
  treeLines_->clear();
  // Sub-rows are left out because the overlap bar lives in their root band, where getOverlapBar
  // finds it for them too.
  const bool holdsBars = band.isRow() && band.is(BandType::content) && !band.getParentBand();
  if (overlapLayerDef_ && holdsBars && !getOverlapBar(band)) {
    updateOverlapBar(band, overlapLayerDef_.get());
  }
}

void YcBarChart::noteBandRemoved(YcBand&) { treeLines_->clear(); }
void YcBarChart::noteTableChanged() { treeLines_->clear(); }

void YcBarChart::placeNode(YcStructNode& node, YcBand& row, YcBand& column) {
  if (!column.is(BandType::time)) fail(Result::noTimeBand, nullptr, "");
  YcBand* const barRow = bandForNodes(getRaster(), row);
  if (!barRow) fail(Result::noBand, nullptr, "");
  YcBand& subRow = getSubRowBand(*this, *barRow, getSubRowCodeOf(*node.getCompoundObject()));
  // An empty sub-row may still have the height that removeNode kept for it; from 0 it can fit the
  // new node.
  if (isInSuperRow(subRow) && subRow.isEmpty()) subRow.setWidth(0);
  YcChart::placeNode(node, subRow, column);
}

PerAxis<bool> YcBarChart::removeNode(YcStructNode& node) {
  auto* const subRow = kindCast<YcGraphObjBand>(node.getRow());
  // True just for the last object of a packed sub-row that would go when emptied, and with the row
  // layout off. The null test of subRow has to stand before the conditions that use it.
  const bool keepsHeight = !barSettings.rowLayoutActive && subRow && isInSuperRow(*subRow) &&
                           subRow->optimizationState != PackingState::unpacked &&
                           subRow->goesWhenEmptied() && subRow->getObjectCount() == 1;
  // Turns the present extent into the set height while the node is still there to give it.
  if (keepsHeight) subRow->setWidth(subRow->extent());
  // A named local, so that the hold lasts until YcChart::removeNode has returned.
  const HoldBand hold(keepsHeight ? subRow : nullptr);
  return YcChart::removeNode(node);
}

void YcBarChart::setSubRowGap(int32_t gap) {
  // exchange stores the new gap and returns the old one: setting 200 over 200 ends here, without
  // measuring any row again.
  if (std::exchange(subRowGap_, gap) == gap) return;
  for (YcBand* row : getRaster().bands(Axis::row)) {
    if (row->is(BandType::content) && applySubRowGap(*row, gap)) getRaster().remeasureBand(row);
  }
}

void YcBarChart::setSubRowMarginMode(bool on) {
  YcChart::setSubRowMarginMode(on);
  for (const YcBand* row : getRaster().bands(Axis::row)) {
    if (row->isA() != YcBarSuperRowBand::classId) continue;
    for (YcGraphObjBand* subRow : subRowsOf(*row)) {
      if (subRow->optimizationState == PackingState::unpacked) subRow->setSymmetric(on);
    }
  }
  getRaster().recalcBands(Axis::column);
}

int32_t YcBarChart::getRowBandHeight(YcBand& row) const {
  int32_t height = row.getWidth();
  // Other rows answer their plain width, without margins.
  if (!row.is(BandType::content)) return height;
  for (const Ref<YcGraphObject>& object : row.getObjects()) {
    const auto* const cell = dynamic_cast<YcBandObj*>(object.get());
    if (!cell || !cell->isInBand(row)) continue;
    if (const auto* const format = dynamic_cast<YcTableFormat*>(cell->getFormat())) {
      height = std::max(height, format->getRowHeight());
    }
  }
  // With a width of 500, formats that ask for 700 and 400, and margins of 50 on both edges, the
  // height is 700 + 50 + 50 = 800.
  return height + row.getMargin(Edge::start) + row.getMargin(Edge::end);
}

// Links

YcLinkLayouter* YcBarChart::getLinkLayouter(bool useDefault) {
  // Asks with false, so that the default comes from the project system's layouter for this class.
  YcLinkLayouter* const own = YcChart::getLinkLayouter(false);
  return own || !useDefault ? own : YcProjectSystem::of(getSystem()).getLinkLayouter(classId);
}

int32_t YcBarChart::getLinkCornerRadius(bool resolve) const {
  constexpr int32_t inBands = 60, ofConnectors = 150;
  constexpr int32_t asConnectorsHaveIt = -2;
  const int32_t radius = settings.links.cornerRadius;
  if (getLinkCornerStyle() == LinkCorners::rightAngled) return 0;
  // Unresolved, the caller gets the setting as stored, special values included; right-angled
  // corners answer 0 either way.
  if (!resolve) return radius;
  if (radius == LinkSettings::byDefault) return inBands;
  if (radius != asConnectorsHaveIt) return radius;
  const int32_t clients = getChartSystem().defaults.linkCornerRadius;
  // Reached for -2 alone: a client's default of 100 gives 100, a negative one gives 150.
  return clients < 0 ? ofConnectors : clients;
}

int32_t YcBarChart::getLinkTrackWidth(bool resolve) const {
  constexpr int32_t usual = 120;
  const ChartDefaults& defaults = getChartSystem().defaults;
  int32_t width = settings.links.trackWidth;
  if (width == LinkSettings::byDefault) {
    // A default corner radius of 80 needs 160 for two corners, so a default track width of 100 is
    // raised to 160.
    width = std::max(2 * defaults.linkCornerRadius, defaults.linkTrackWidth);
  }
  // Tested again, since the maximum of the defaults can itself come out as byDefault.
  if (width == LinkSettings::byDefault) return resolve ? usual : width;
  // Negative widths pass unchanged. Others leave room for two corners: with a radius of 60, a
  // width of 100 becomes 120.
  return width < 0 ? width : std::max(width, 2 * getLinkCornerRadius());
}

int32_t YcBarChart::getPortSymbolSize() const {
  const int32_t own = settings.links.portSymbolSize;
  // A symbol spans at most two tracks: a size of 300 with tracks of 120 becomes 240.
  return std::min(own == LinkSettings::byDefault ? getChartSystem().defaults.portSymbolSize : own,
                  2 * getLinkTrackWidth());
}

// Files

void YcBarChart::fields(Fields& f) {
  // The base class's fields come first, and the order of the calls must stay as it is, with a new
  // field at the end under its own since. Bar settings that are not listed, such as
  // rowLayoutActive, are not passed on here.
  YcChart::fields(f);
  f.ref(layerDefs_);
  f.since(9, 8, 1995).i16(barSettings.workTimeMode);
  f.since(4, 2, 1997).ref(overlapLayerDef_);
  f.since(5, 8, 1998).i32(layerMarkType_);
  f.since(10, 8, 1998).i32(layerFieldMarkType_);
  f.since(16, 9, 1998).i32(barSettings.labelPlacement);
  f.since(1, 10, 1998).ref(continuationDefs_[0]).ref(continuationDefs_[1]);
  f.since(1, 10, 1998).i32(barSettings.continuationSymbols);
  f.since(25, 2, 1999).i32(subRowGap_);
  f.since(1, 10, 2005).i32(barSettings.ignoreRowGroups);
}

void YcBarChart::reorganize() {
  YcChart::reorganize();
  // The table is null until it is first asked for, created or read.
  if (layerDefs_) registerTableObjects(*layerDefs_);
}

}  // namespace engine
