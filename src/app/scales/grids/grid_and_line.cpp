/*
 * Keeps a grid or line in step with its objects in the engine: a main object, and copies stored in
 * engine_ under the address of their owner. install creates the main object and writes the
 * settings; apply writes later changes and does nothing before that. applyToGroup finds or makes
 * the copy for a row and fills it with the row's look, labels and visibility. nodes_ holds these
 * rows, so that removeGfObjects and forgetNode can tell them before a copy goes. Derived classes
 * supply the engine object and add settings and data of their own.
 */
#include "app/scales/grids/grid_and_line.h"

#include <utility>

#include "app/appearance/formats/format_translation.h"
#include "app/appearance/formats/formats_highlights.h"
#include "app/appearance/maps/data_mapping.h"
#include "app/appearance/maps/map_handler.h"
#include "app/base/texts/number_text.h"
#include "app/data/data_table_handler.h"
#include "app/data/relationships.h"
#include "app/elements/engine_settings.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/raster/chart_areas.h"
#include "app/model/chart/raster/components.h"
#include "app/model/document/project.h"
#include "app/settings/global_data.h"
#include "app/settings/symbolic_names.h"
#include "vocabulary/drawing.h"
#include "wrapper/appearance.h"
#include "wrapper/chart.h"
#include "wrapper/grids.h"

namespace app {
namespace {

using Base = RyGridAndLineBase;

constexpr Key kGridAndLineKeys[] = {
    {.slot = Base::kModificationAllowed, .name = u"ModificationAllowed", .fresh = u"YES"},
    {.slot = Base::kVisible, .name = u"Visible"},
    {.slot = Base::kVisibleField, .name = u"VisibleField", .kind = Key::dataField},
    {.slot = Base::kVisibleFieldMap, .name = u"VisibleFieldMap", .refersTo = ElementType::map},
    {.slot = Base::kDrawingPriority, .name = u"DrawingPriority", .limits = {INT16_MIN, INT16_MAX}},
    {.slot = Base::kUseReferenceDate, .name = u"UseReferenceDate"},
    {.slot = Base::kReferenceDate, .name = u"ReferenceDate"},
    {.slot = Base::kAdjustToReferenceDate,
     .name = u"AdjustToReferenceDate",
     .names = YCDefineContext::yesNo},
    {.slot = Base::kFormatName, .name = u"FormatName", .refersTo = ElementType::lineFormat},
    {.slot = Base::kHorAlignment,
     .name = u"HorAlignment",
     .ifEmpty = u"YC_CENTER_RIGHT",
     .names = YCDefineContext::referencePoint},
    {.slot = Base::kVerPositions, .name = u"VerPositions"},
    {.slot = Base::kTextRotate, .name = u"TextRotate"},
    {.slot = Base::kFontName, .name = u"FontName"},
    {.slot = Base::kFontBody,
     .name = u"FontBody",
     .ifEmpty = u"YC_REGULAR",
     .names = YCDefineContext::fontStyle},
    {.slot = Base::kFontSize, .name = u"FontSize"},
    {.slot = Base::kFontColor, .name = u"FontColor"},
    {.slot = Base::kTextPosition,
     .name = u"TextPosition",
     .ifEmpty = u"YC_NO",
     .names = YCDefineContext::positionOrNone},
    {.slot = Base::kIdentifiable, .name = u"Identifiable", .names = YCDefineContext::yesNo},
    {.slot = Base::kLeftNotched, .name = u"LeftNotched", .names = YCDefineContext::yesNo},
    {.slot = Base::kCenterNotched, .name = u"CenterNotched", .names = YCDefineContext::yesNo},
    {.slot = Base::kRightNotched, .name = u"RightNotched", .names = YCDefineContext::yesNo},
    {.slot = Base::kText, .name = u"Text"},
};

// clang-format off
constexpr Setting<GridAndLineAttr> kGridAndLineSettings[] = {
    {.slot = Base::kVisible, .attribute = GridAndLineAttr::visible, .as = Conversion::yesNo,
     .otherwise = false, .mapped = true},
    {.slot = Base::kDrawingPriority, .attribute = GridAndLineAttr::priority,
     .adjust = asDrawingPriority},
    {.slot = Base::kIdentifiable, .attribute = GridAndLineAttr::identifiable,
     .as = Conversion::yesNo},
};
// clang-format on

// Calls `set(label)` with each of the object's labels being the current one.
void forEachLabel(GfGridAndLineBase& object, const auto& set) {
  // Which label is current is a state of the object, so it has to be set before each label
  // attribute. Counting down leaves label 0 current at the end.
  for (int label = Base::kLabelCount - 1; label >= 0; --label) {
    object.set(GridAndLineAttr::currentLabel, label);
    set(label);
  }
}

}  // namespace

const KeyTable& RyGridAndLineBase::commonKeys() {
  static const KeyTable& table = *new KeyTable(kGridAndLineKeys);
  return table;
}

RyGridAndLineBase::RyGridAndLineBase(const KeyTable& keys) : RyAttributeEx(keys) {}

// Values and look are copied, but not engine objects, nodes or label format: the new one starts
// uninstalled.
RyGridAndLineBase::RyGridAndLineBase(const RyGridAndLineBase& other)
    : RyAttributeEx(other), highlight_(other.highlight_) {}

// The derived part is already gone here, so only this class's version can run, as the qualified
// name makes plain.
RyGridAndLineBase::~RyGridAndLineBase() { RyGridAndLineBase::removeGfObjects(); }

std::vector<OwnedPart> RyGridAndLineBase::parts(TextView section) {
  return {{.attribute = &highlight_, .section = Text(section)}};
}

void RyGridAndLineBase::afterReading() {
  // Settings can carry this marker where a font name belongs. It is replaced right after reading,
  // so that labels are given a real font.
  if (getString(kFontName) == u"RY_YC_DEFAULT_FONTNAME_STRING") setString(kFontName, u"Arial");
}

NinePoint RyGridAndLineBase::getLabelAlignment(int label) const {
  const Text& name = getString(kHorAlignment);
  const NinePoint middle =
      name.empty() ? NinePoint::right : RyDefineMapper::getValue(name, kNoLabel);
  // Only a place in the middle row will do, because the alignment gives just the column; the row
  // comes from the label.
  if (!evaluateYesNoString(kVerPositions, label) || !isValid(middle) || rowOf(middle) != 1) {
    return kNoLabel;
  }
  // The places lie row by row, three to a row. YC_CENTER_RIGHT has column 2, so labels 0, 1 and 2
  // go to topLeft + 2, + 5 and + 8, down the right side.
  return NinePoint{int(NinePoint::topLeft) + 3 * label + columnOf(middle)};
}

// Its object in the engine

GfObject* RyGridAndLineBase::getGfObject() const { return engine_.main(); }

bool RyGridAndLineBase::isShownBy(const GfObject& object) const {
  bool found = false;
  engine_.forEach([&](const GfObject& own) { found |= &own == &object; });
  return found;
}

void RyGridAndLineBase::install(const EngineContext& context) {
  // A second call keeps the object and only writes the settings again.
  if (!engine_.main()) {
    engine_.setMain(createGfObject(context.chart))
        .set(GridAndLineAttr::hilite, &highlight_.getOrCreateGfHighlight(context.chart));
  }
  // Missing values have to be filled in before applyLook reads them.
  completeDefaults();
  applyLook(context, kAllSlots);
}

void RyGridAndLineBase::install(RyBarChart& chart) {
  install(chart.context());
  // The calendar is found through the chart's project, so the overload that has only the engine
  // context can't assign it.
  applyCalendar(chart, kAllSlots);
}

bool RyGridAndLineBase::apply(RyBarChart& chart, int change) {
  if (!engine_.main()) return false;
  applyLook(chart.context(), change);
  applyCalendar(chart, change);
  return true;
}

void RyGridAndLineBase::applyLook(const EngineContext& context, int change) {
  applyOwnSettings(context, change);
  applySettings<GridAndLineAttr>(kGridAndLineSettings, *this, change, context.client, engine_);
  if (concerns(change, {kHighlightChange})) {
    modifyGfHighlight(context.client, highlight_.engine(), highlight_);
  }
}

bool RyGridAndLineBase::outdatesCopies(int change) const {
  // Visibility and label format can differ from row to row through fields and maps, so one value
  // for all copies won't do; each needs applyToGroup again.
  return engine_.countCopies() > 0 &&
         concerns(change, {kVisible, kVisibleField, kVisibleFieldMap, kFormatName, kMappingChange});
}

void RyGridAndLineBase::showIn(const GfRect& area) {
  if (engine_.main()) engine_.main()->set(GridAndLineAttr::addArea, &area);
}

void RyGridAndLineBase::hide() {
  if (engine_.main()) engine_.main()->set(GridAndLineAttr::removeAllAreas);
}

void RyGridAndLineBase::removeGfObjects() {
  // nodes_ is emptied first, so a forgetNode during the loop finds nothing to do. The copies must
  // still exist here, as each living node is handed its own; a node destroyed earlier reads as
  // null and is skipped.
  for (const auto& [key, watched] : std::exchange(nodes_, {})) {
    if (RyLogicNode* const node = watched.get()) node->forgetGridAndLineBase(*engine_.find(key));
  }
  engine_.releaseAll();
  highlight_.engine().releaseAll();
  labelHighlight_.reset();
  labelFormat_ = {};
}

bool RyGridAndLineBase::updateEngineRegistration(bool registered) {
  const GfGridAndLineBase* const object = engine_.main();
  auto* const chart = object ? dynamic_cast<GfChart*>(object->getParent()) : nullptr;
  if (!chart) return false;
  // Only a visible, placed snap target can be registered. Removal has no such condition, so an
  // object hidden in the meantime can still be taken out.
  if (registered &&
      !(object->get(GridAndLineAttr::isSnapTarget) && object->get(GridAndLineAttr::visible) &&
        object->get(GridAndLineAttr::isPlaced))) {
    return false;
  }
  chart->set(registered ? ChartAttr::addNotchSource : ChartAttr::removeNotchSource, object);
  return true;
}

// Labels

void RyGridAndLineBase::applyLabels(const EngineContext& context, int change, RyFormat* ownFormat) {
  const bool namesFormat = !getString(kFormatName).empty();
  // A named format wins: while there is a name, changes of font and text have no effect on the
  // labels.
  const bool hasNewFormat =
      concerns(change, {kFormatName}) ||
      (!namesFormat && concerns(change, {kFontName, kFontBody, kFontSize, kFontColor, kText}));
  if (hasNewFormat) {
    RyFormat* const format =
        namesFormat ? context.translator.lineFormats().findReferredBy(*this) : ownFormat;
    // Null is stored as well, and then the placement below takes all three labels away.
    labelFormat_ = format;
    if (format) setLabelFormat(context, *format);
  }
  if (concerns(change, {kFormatName, kHorAlignment, kVerPositions, kTextPosition})) {
    if (!labelFormat_.get()) return placeLabels({kNoLabel, kNoLabel, kNoLabel});
    const NinePoint own = RyDefineMapper::getValue(getString(kTextPosition), kNoLabel);
    // A named format can show three labels, chosen by VerPositions; an own format shows one, the
    // first, at TextPosition.
    placeLabels(namesFormat
                    ? std::array{getLabelAlignment(0), getLabelAlignment(1), getLabelAlignment(2)}
                    : std::array{isValid(own) ? own : kNoLabel, kNoLabel, kNoLabel});
  }
  // The angle sits in the fields of the format, so a new format needs it even when TextRotate has
  // not changed.
  if (RyFormat* const format = labelFormat_.get();
      format && (hasNewFormat || change == kTextRotate)) {
    const int angle = evaluateYesNoString(kTextRotate) ? 90 : 0;
    format->engine().forEach(
        [angle](GfFormat& one) { one.field().set(FieldAttr::rotation, angle); });
  }
}

void RyGridAndLineBase::setLabelFormat(const EngineContext& context, RyFormat& format) {
  const GfFormat& engineFormat = format.getOrCreateGfFormat(context.chart, FormatKind::box);
  modifyGfFormat(context, format.engine(), format, kAllSlots, {.datesByTheirFormat = true});
  // It is built once, without line or fill, and shared by the labels of the main object and the
  // copies. removeGfObjects resets it only after these are released, as they point to it.
  if (!labelHighlight_) {
    labelHighlight_ = std::make_unique<GfHighlight>(context.chart);
    labelHighlight_->set(HighlightAttr::lineType, int(LineType::none));
    labelHighlight_->set(HighlightAttr::fillColor, int(Color::none));
  }
  engine_.forEach([&](GfGridAndLineBase& object) {
    forEachLabel(object, [&](int) {
      object.set(GridAndLineAttr::labelFormat, &engineFormat);
      object.set(GridAndLineAttr::labelHilite, labelHighlight_.get());
    });
  });
}

void RyGridAndLineBase::placeLabels(const std::array<NinePoint, kLabelCount>& places) {
  engine_.forEach([&](GfGridAndLineBase& object) {
    forEachLabel(object,
                 [&](int label) { object.set(GridAndLineAttr::labelPlace, places[label]); });
  });
}

// Copies

GfGridAndLineBase& RyGridAndLineBase::provideCopy(RyBarChart& chart, const void* owner) {
  // The owner serves only as a key, so a node or histogram that comes again gets the copy it
  // already has.
  if (GfGridAndLineBase* const known = engine_.find(owner)) return *known;
  // The main object is the model for the copy, so a grid that is drawn by rows alone gets
  // installed at this point.
  if (!engine_.main()) install(chart);
  const GfGridAndLineBase& main = *engine_.main();
  std::unique_ptr<GfGridAndLineBase> copy = createGfObject(chart.getGfChart());
  chart.getGlobalDataHolder().getGfSystem().copyObjectAttr(main, *copy);
  copy->set(GridAndLineAttr::priority, main.get(GridAndLineAttr::priority));
  copy->set(GridAndLineAttr::identifiable, main.get(GridAndLineAttr::identifiable));
  std::vector<EngineProperty> own;
  // Visibility from a data field belongs to the single copy and is listed as its own property;
  // applyToGroup sets it row by row.
  if (getInt(kVisibleField) >= 0) own.push_back({GridAndLineAttr::visible});
  return engine_.add(owner, std::move(copy), std::move(own));
}

std::optional<Text> RyGridAndLineBase::readMappedField(RyBarChart& chart, const RyLogicNode& node,
                                                       Slot fieldSlot, Slot mapSlot) {
  const int field = getInt(fieldSlot);
  // No value means that no field is set, which callers can tell from an empty text. Field 0 is a
  // valid one.
  if (field < 0) return std::nullopt;
  const RyMapHandler& maps = chart.context().maps;
  const RyMapStringToString* const map = maps.findReferredBy(*this, {.slot = mapSlot});
  return maps.mapDataFieldValue(MapKind::text, field, map, &node).text;
}

GfGridAndLineBase& RyGridAndLineBase::applyToGroup(RyBarChart& chart, RyLogicNode& node) {
  GfGridAndLineBase& copy = provideCopy(chart, &node);
  // The entry is assigned and not just inserted, so that a new node at the address of a destroyed
  // one replaces the dead entry.
  nodes_.insert_or_assign(&node, &node);
  copy.set(GridAndLineAttr::hilite,
           getDataDependentGfHighlight(chart.context(), highlight_, highlight_.engine(), &node));
  if (getGridAndLineType() != GridAndLineType::calendarGrid) {
    node.shareIndexesWith(copy);
    node.shareDataRecords(copy);
  }
  applyLabelData(chart, node, copy);
  applyOwnData(chart, node, copy);
  // An empty text, for want of a field or from a blank entry, falls back on the grid's own
  // visibility. A yes in the row shows the copy even where the grid is invisible.
  const Text visible = readMappedField(chart, node, kVisibleField, kVisibleFieldMap).value_or(u"");
  copy.set(GridAndLineAttr::visible,
           visible.empty() ? isVisible() : KlBATool::evaluateYesString(visible));
  node.rememberGridAndLineBase(copy, getGridAndLineType());
  return copy;
}

void RyGridAndLineBase::applyLabelData(RyBarChart& chart, RyLogicNode& node,
                                       GfGridAndLineBase& copy) {
  RyFormat* const format = labelFormat_.get();
  // applyLabels sets the format; until it has found one, there is nothing to fill with the row's
  // data.
  if (!format) return;
  const GfFormat* const mapped =
      modifyGfFormatDataDepending(chart.context(), *format, format->engine(), &node);
  forEachLabel(copy, [&](int) { copy.set(GridAndLineAttr::labelFormat, mapped); });
}

GfGridAndLineBase* RyGridAndLineBase::getCopyOf(const RyLogicNode& node) const {
  return engine_.find(static_cast<const void*>(&node));
}

void RyGridAndLineBase::forgetNode(RyLogicNode& node) {
  if (!nodes_.erase(&node)) return;
  // The node gets a reference to the copy, so it has to let go before the copy is erased. An
  // unknown node has already ended the method above, where getCopyOf could give null.
  node.forgetGridAndLineBase(*getCopyOf(node));
  engine_.erase(&node);
}

std::vector<const GfRect*> areasOfGrids(RyBarChart& chart, bool withHistograms) {
  std::vector<const GfRect*> areas;
  if (chart.components().hasComponent(RyBarChartComponent::Diagram)) {
    areas.push_back(&chart.areas().getDiagramAreaRect());
  }
  if (withHistograms && chart.components().hasComponent(RyBarChartComponent::Histogram)) {
    // The histogram area can be null even where the component is present, and then it is left out.
    // The list holds pointers to the rectangles, not copies of them.
    if (const GfRect* const area = chart.areas().getHistogramAreaRect()) areas.push_back(area);
  }
  return areas;
}

}  // namespace app
