#include "app/appearance/layers/layer.h"

#include "app/appearance/maps/data_mapping.h"
#include "app/base/configuration/ini_file.h"
#include "app/base/texts/comma_list.h"
#include "app/data/field_reference.h"
#include "app/settings/symbolic_names.h"

namespace app {
namespace {

using L = RyLayerBase;
using Names = YCDefineContext;

constexpr Key kLayerKeys[] = {
    {.slot = L::kType,
     .name = u"Type",
     .fresh = u"YC_RECTANGLE_LAYER",
     .ifEmpty = u"YC_RECTANGLE_LAYER",
     .names = Names::layerType},
    {.slot = L::kToggleVisible, .name = u"ToggleVisible"},
    {.slot = L::kFilterName, .name = u"FilterName", .refersTo = ElementType::filter},
    {.slot = L::kValidity, .name = u"Validity"},
    {.slot = L::kFirstDate, .kind = Key::dataField},
    {.slot = L::kSecondDate, .kind = Key::dataField},
    {.slot = L::kDuration, .name = u"Duration", .kind = Key::dataField},
    {.slot = L::kCompletion, .name = u"Completion", .kind = Key::dataField},
    {.slot = L::kMoveDependentLayers, .name = u"MoveDependentLayers"},
    {.slot = L::kSizeDependentLayers, .name = u"SizeDependentLayers"},
    {.slot = L::kMovingHotRegions,
     .name = u"MovingHotRegions",
     .fresh = u"RY_HR_MIDDLE",
     .missing = u"RY_HR_MIDDLE"},
    {.slot = L::kSizingHotRegions,
     .name = u"SizingHotRegions",
     .fresh = u"RY_HR_LEFTRIGHT",
     .missing = u"RY_HR_LEFTRIGHT"},
    {.slot = L::kAddOneUnitToSecondDate, .name = u"AddOneUnitToSecondDate"},
    {.slot = L::kGraphicsFilename, .name = u"GraphicsFilename"},
    {.slot = L::kNonWorkIntervalShape,
     .name = u"NonWorkIntervalShape",
     .fresh = u"YC_LINE",
     .ifEmpty = u"YC_NIL",
     .names = Names::nonWorkShape},
    {.slot = L::kRectangleLayerShape,
     .name = u"RectangleLayerShape",
     .ifEmpty = u"YC_RECTANGLE",
     .names = Names::layerShape},
    {.slot = L::kObjectDrawEvents, .name = u"ObjectDrawEvents"},
    {.slot = L::kDrawingPriority,
     .name = u"DrawingPriority",
     .fresh = u"0",
     .storage = Key::onlyWritten},
    {.slot = L::kHeight, .name = u"Height", .fresh = u"300", .missing = u"200", .ifEmpty = u"300"},
    {.slot = L::kHeightField, .name = u"HeightField", .kind = Key::dataField},
    {.slot = L::kHeightFieldMap, .name = u"HeightFieldMap", .refersTo = ElementType::map},
    {.slot = L::kSymbol, .name = u"Symbol", .ifEmpty = u"1"},
    {.slot = L::kSymbolField, .name = u"SymbolField", .kind = Key::dataField},
    {.slot = L::kSymbolFieldMap, .name = u"SymbolFieldMap", .refersTo = ElementType::map},
    {.slot = L::kMinimumStartDateField, .name = u"MinimumStartDateField", .kind = Key::dataField},
    {.slot = L::kMaximumEndDateField, .name = u"MaximumEndDateField", .kind = Key::dataField},
    {.slot = L::kLeftNotched, .name = u"LeftNotched", .names = YCDefineContext::yesNo},
    {.slot = L::kRightNotched, .name = u"RightNotched", .names = YCDefineContext::yesNo},
    {.slot = L::kOffset, .name = u"Offset"},
    {.slot = L::kOffsetField, .name = u"OffsetField", .kind = Key::dataField},
    {.slot = L::kOffsetFieldMap, .name = u"OffsetFieldMap", .refersTo = ElementType::map},
    {.slot = L::kVisible, .name = u"Visible", .fresh = u"YES", .missing = u"YES"},
    {.slot = L::kVisibleInLegend, .name = u"VisibleInLegend", .fresh = u"YES", .missing = u"YES"},
    {.slot = L::kLegendText, .name = u"Legendtext"},
    {.slot = L::kLegendGroup, .name = u"Legendgroup"},
    {.slot = L::kHorOffsetPercent, .name = u"HorOffsetPercent", .limits = {-50, 50}},
};
constexpr TextView kDatesKey = u"Dates";  // holds both

const KeyTable& layerKeys() {
  static const KeyTable& table = *new KeyTable(kLayerKeys, {.lastCompared = L::kSymbolFieldMap});
  return table;
}

constexpr struct {
  RyHotRegionType region;
  TextView name;
} kHotRegionNames[] = {
    {RyHotRegionType::none, u"RY_HR_NONE"},     {RyHotRegionType::left, u"RY_HR_LEFT"},
    {RyHotRegionType::right, u"RY_HR_RIGHT"},   {RyHotRegionType::leftRight, u"RY_HR_LEFTRIGHT"},
    {RyHotRegionType::middle, u"RY_HR_MIDDLE"}, {RyHotRegionType::all, u"RY_HR_ALL"},
};

bool covers(RyHotRegionType region, RyHotRegionType third) {
  return static_cast<int>(region) & static_cast<int>(third);
}

}  // namespace

const Text& RyLayer::getFilterName() const { return definition_.getFilterName(); }

const Text& RyLayer::getLegendName() const {
  return legend_.text.empty() ? definition_.getName() : legend_.text;
}

void RyLayer::setGraphicsFile(RyGlobalDataHolder& holder, TextView fileName) {
  const bool showsFile = get(LayerAttr::symbol) == kGraphicsSymbol;
  GfObject* graphic = showsFile ? findGraphic(holder, *getParent(), fileName) : nullptr;
  if (graphic != get(LayerAttr::graphic)) set(LayerAttr::graphic, graphic);
}

Text RyLayer::getGraphicsFileName() const {
  const auto* graphic = dynamic_cast<const GfInclGraphic*>(get(LayerAttr::graphic));
  return graphic ? graphic->get(GraphicAttr::fileName) : Text();
}

RyLayerBase::RyLayerBase() : RyAttributeEx(layerKeys()) { format_.setKind(FormatKind::layer); }

LayerKind RyLayerBase::getLayerType() const {
  const auto kind = getYCValue<LayerKind>(kType);
  return kind == LayerKind::line || kind == LayerKind::symbol ? kind : LayerKind::rectangle;
}

RyHotRegionType RyLayerBase::getHotRegionTypeFromString(TextView name) {
  for (const auto& known : kHotRegionNames) {
    if (known.name == name) return known.region;
  }
  return RyHotRegionType::none;
}

TextView RyLayerBase::getHotRegionStringFromType(RyHotRegionType region) {
  for (const auto& known : kHotRegionNames) {
    if (known.region == region) return known.name;
  }
  return getHotRegionStringFromType(RyHotRegionType::none);
}

RyHotRegionType RyLayerBase::getMovingHotRegion() const {
  return getHotRegionTypeFromString(getString(kMovingHotRegions));
}

void RyLayerBase::setMovingHotRegion(RyHotRegionType region) {
  setString(kMovingHotRegions, getHotRegionStringFromType(region));
}

RyHotRegionType RyLayerBase::getSizingHotRegion() const {
  return getHotRegionTypeFromString(getString(kSizingHotRegions));
}

void RyLayerBase::setSizingHotRegion(RyHotRegionType region) {
  setString(kSizingHotRegions, getHotRegionStringFromType(region));
}

HotRegionAction RyLayerBase::getHotRegionAction(int position) const {
  using enum RyHotRegionType;
  constexpr RyHotRegionType kThirds[] = {left, middle, right};
  const bool isSymbol = getLayerType() == LayerKind::symbol;
  if (!isSymbol && (position < 1 || position > 9)) return HotRegionAction::none;
  const RyHotRegionType third = isSymbol ? middle : kThirds[(position - 1) % 3];

  // The end of a bar that shows a completion follows from that.
  RyHotRegionType sizing = getSizingHotRegion();
  if (sizing == leftRight && getCompletionDCEntry() >= 0) sizing = left;
  if (!covers(sizing, middle) && covers(sizing, third)) {
    return third == left ? HotRegionAction::sizeAtStart : HotRegionAction::sizeAtEnd;
  }
  const RyHotRegionType moving = getMovingHotRegion();
  return covers(moving, middle) || covers(moving, third) ? HotRegionAction::move
                                                         : HotRegionAction::none;
}

void RyLayerBase::completeFormatDefaults() {
  const int fields = format_.getNoOfFields();
  if (fields < 1) return;
  std::vector<Text> alignments = format_.getItems(RyFormat::kFieldVerAlignments);
  alignments.resize(fields);
  for (Text& alignment : alignments) {
    if (alignment.empty()) alignment = u"YC_CENTER";
  }
  const bool modified = format_.isModified();
  format_.setItems(RyFormat::kFieldVerAlignments, alignments);
  for (const Slot extent : {RyFormat::kTextLength, RyFormat::kTextHeight}) {
    if (format_.getString(extent).empty()) format_.setFixedToBar(extent, true);
  }
  format_.setModified(modified);
}

RyLayer& RyLayerBase::createGfObject(GfChart& chart, std::optional<LayerKind> kind) {
  if (engine_.main()) return *engine_.main();
  highlight_.getOrCreateGfHighlight(chart);
  format_.getOrCreateGfFormat(chart, FormatKind::layer);
  return engine_.setMain(std::make_unique<RyLayer>(chart, kind.value_or(getLayerType()), *this));
}

bool RyLayerBase::isShownBy(const GfObject& object) const {
  const auto* layer = dynamic_cast<const RyLayer*>(&object);
  return layer && &layer->getLayerBase() == this;
}

void RyLayerBase::releaseGfObjects() {
  engine_.releaseCopies();
  RyAttributeEx::releaseGfObjects();
}

bool RyLayerBase::isLookMapped() const {
  return !highlight_.getDataBindings().empty() &&
         !(getSymbolType() == kGraphicsSymbol && getLayerType() == LayerKind::symbol);
}

EnumMappingStatus RyLayerBase::getMappingStatus() const {
  const bool mapped =
      !getDataBindings().empty() || !format_.getDataBindings().empty() || isLookMapped();
  return mapped ? EnumMappingStatus::dependsOnData : EnumMappingStatus::constant;
}

std::vector<DataBinding> RyLayerBase::collectDataBindings() const {
  std::vector<DataBinding> bindings;
  const auto bind = [&](Slot field, Slot map, MapKind kind, std::int32_t attribute) {
    bindField(bindings, field, {.kind = kind, .map = {map}, .property = {attribute}});
  };
  bind(kOffsetField, kOffsetFieldMap, MapKind::millimeter, LayerAttr::verticalOffset);
  bind(kHeightField, kHeightFieldMap, MapKind::millimeter, LayerAttr::height);
  if (getLayerType() == LayerKind::symbol) {
    bind(kSymbolField, kSymbolFieldMap, MapKind::layerSymbol, LayerAttr::symbol);
  }
  return bindings;
}

void RyLayerBase::setName(TextView name) {
  RyAttributeEx::setName(name);
  format_.setName(name);
}

void RyLayerBase::setDefaults(int subType) {
  RyAttributeEx::setDefaults(subType);
  highlight_.setString(RyHighlight::kBackgroundColor, u"RGB(255,255,255)");
  highlight_.setString(RyHighlight::kLineType, u"YC_SOLID");
  highlight_.setString(RyHighlight::kLineThickness, u"1");
  highlight_.setString(RyHighlight::kFillPattern, u"YC_NO_PATTERN");
  highlight_.setString(RyHighlight::kPatternBackground, u"RGB(128,128,128)");
  format_.setString(RyFormat::kLayoutString, u"[[$00]]");
  format_.setInt(RyFormat::kBitmapFilenameFields, kNoField);
  completeFormatDefaults();
}

std::vector<OwnedPart> RyLayerBase::parts(TextView section) {
  return {{.attribute = &highlight_, .section = highlightSectionOf(section), .required = true},
          {.attribute = &format_, .section = formatSectionOf(section), .required = true}};
}

void RyLayerBase::readExtras(KlBAIniFile& ini) {
  const Text dates = ini.readString(kDatesKey);
  setString(kFirstDate, KlBATool::getSubStringWithDefault(dates, 0));
  setString(kSecondDate, KlBATool::getSubStringWithDefault(dates, 1));
  setInt(kDrawingPriority, 0);  // the order of the sections decides
}

void RyLayerBase::writeExtras(KlBAIniFile& ini) const {
  ini.writeString(kDatesKey, getString(kFirstDate) + u',' + getString(kSecondDate));
}

}  // namespace app
