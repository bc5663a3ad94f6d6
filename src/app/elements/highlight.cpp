/*
 * Describes the values of a highlight in one list of keys, and brings what older configurations
 * contain into the present form. The constructor picks a key table by kind, and the base class
 * works from it. After reading, readExtras fills gaps by the name of the section and turns solid
 * fills into a plain coloured area, so what an absent value means depends on where it stood.
 * isElementActive and completeFromElement share one list of slots, by which one appearance takes
 * the standard role from another. RyAttributeEx, at the end, passes requests on to the highlights
 * it holds.
 */
#include "app/elements/highlight.h"

#include <algorithm>

#include "app/base/configuration/ini_file.h"
#include "app/settings/symbolic_names.h"
#include "vocabulary/format.h"
#include "wrapper/appearance.h"

namespace app {
namespace {

using H = RyHighlight;
using Kind = HighlightKind;
using Names = YCDefineContext;

// One bit for each kind: nodeAppearance is 4 and link is 7, so this mask is 0x10 | 0x80 = 0x90.
constexpr Variants kFramed = variantsOf(Kind::nodeAppearance, Kind::link);
// A negated mask also has the bits of numbers that no kind uses yet, so a new kind gets these keys
// unless it is excluded here.
constexpr Variants kLined = ~variantsOf(Kind::histogram);
constexpr Variants kFilled = ~variantsOf(Kind::box);
constexpr Variants kInLegend = kFramed | variantsOf(Kind::layer, Kind::box);
constexpr Variants kRaised = kFramed | variantsOf(Kind::grid, Kind::layer);
constexpr Variants kSeparated = ~variantsOf(Kind::layer, Kind::histogram);
constexpr ElementType kMaps = ElementType::map;

// readExtras compares the stored text with this one, so it must be the spelling that the
// configurations use.
constexpr TextView kSolidFill = u"YC_SOLID_PATTERN";
constexpr TextView kNoFillPattern = u"YC_NO_PATTERN";

// clang-format off
constexpr Key kHighlightKeys[] = {
    {.slot = kIdSlot, .name = u"HighlightID", .keepsEmpty = true, .variants = kFramed},
    {.slot = H::kLineThickness, .name = u"LineThickness", .ifEmpty = u"1",
     .limits = {1, INT16_MAX}, .variants = kLined},
    {.slot = H::kLineType, .name = u"LineType", .ifEmpty = u"YC_SOLID", .names = Names::lineType,
     .variants = kLined},
    {.slot = H::kLineColor, .name = u"LineColor", .kind = Key::color, .variants = kLined},
    {.slot = H::kLineColorField, .name = u"LineColorField", .kind = Key::dataField,
     .variants = kLined},
    {.slot = H::kLineColorFieldMap, .name = u"LineColorFieldMap", .refersTo = kMaps,
     .variants = kLined},
    {.slot = H::kLegendText, .name = u"Legendtext", .variants = kInLegend},
    {.slot = H::kVisibleInLegend, .name = u"VisibleInLegend", .fresh = u"YES",
     .missing = u"YC_YES", .variants = kInLegend},
    {.slot = H::kFormatName, .name = u"FormatName", .refersTo = ElementType::nodeFormat,
     .keepsEmpty = true, .variants = kFramed},
    {.slot = H::k3DEffect, .name = u"3DEffect", .names = Names::onOff, .variants = kRaised},
    {.slot = H::kLineWidth, .name = u"LineWidth", .variants = kFilled},
    {.slot = H::kFillPattern, .name = u"FillPattern", .fresh = kNoFillPattern,
     .ifEmpty = kNoFillPattern, .names = Names::fillPattern, .variants = kFilled},
    {.slot = H::kFillPatternField, .name = u"FillPatternField", .kind = Key::dataField,
     .variants = kFilled},
    {.slot = H::kFillPatternFieldMap, .name = u"FillPatternFieldMap", .refersTo = kMaps,
     .variants = kFilled},
    {.slot = H::kPatternBackground, .name = u"PatternBackground", .kind = Key::color,
     .variants = kFilled},
    {.slot = H::kPatternBackgroundField, .name = u"PatternBackgroundField", .kind = Key::dataField,
     .variants = kFilled},
    {.slot = H::kPatternBackgroundFieldMap, .name = u"PatternBackgroundFieldMap", .refersTo = kMaps,
     .variants = kFilled},
    {.slot = H::kBackgroundColor, .name = u"BackgroundColor", .kind = Key::color,
     .variants = kFilled},
    {.slot = H::kBackgroundColorField, .name = u"BackgroundColorField", .kind = Key::dataField,
     .variants = kFilled},
    {.slot = H::kBackgroundColorFieldMap, .name = u"BackgroundColorFieldMap", .refersTo = kMaps,
     .variants = kFilled},
    {.slot = H::kSeparationLineColor, .name = u"SeparationLineColor", .kind = Key::color,
     .variants = kSeparated},
    {.slot = H::kModificationAllowed, .name = u"ModificationAllowed", .variants = kFramed},
    {.slot = H::kStrikeThrough, .name = u"StrikeThrough", .variants = kFramed},
    {.slot = H::kStrikeThroughColor, .name = u"StrikeThroughColor", .kind = Key::color,
     .variants = kFramed},
    {.slot = H::kFrameShape, .name = u"FrameShape", .ifEmpty = u"YC_RECTANGLE",
     .names = Names::frameShape, .variants = kFramed},
    {.slot = H::kShowInnerFrame, .name = u"ShowInnerFrame", .variants = kFramed},
    {.slot = H::kShadow, .name = u"Shadow", .variants = kFramed},
    {.slot = H::kShadowColor, .name = u"ShadowColor", .kind = Key::color, .variants = kFramed},
    {.slot = H::kDoubleFeature, .name = u"DoubleFeature", .variants = kFramed},
    {.slot = H::kPileDepth, .name = u"PileDepth", .variants = kFramed},
    {.slot = H::kPileSeparationColor, .name = u"PileSeparationColor", .kind = Key::color,
     .variants = kFramed},
    {.slot = H::kFilterName, .name = u"FilterName", .refersTo = ElementType::filter,
     .keepsEmpty = true, .variants = kFramed},
    {.slot = H::kPosition},
};
// clang-format on

// Some kinds stand in the section of their owner, under its name.
const KeyTable& highlightKeys(Kind kind) {
  // Both tables have the same slots and differ only in the key of the name: HighlightName here,
  // the default Name below. kShowInnerFrame is 29, so the slots from 30 on, such as the legend
  // text, do not count when highlights are compared.
  static const KeyTable& apart = *new KeyTable(
      kHighlightKeys, {.lastCompared = H::kShowInnerFrame, .nameKey = u"HighlightName"});
  static const KeyTable& within =
      *new KeyTable(kHighlightKeys, {.lastCompared = H::kShowInnerFrame});
  // Bits 1, 3, 5 and 6, together 106. A layer has bit 2, which is 4; 4 & 106 is 0, so it gets the
  // table with HighlightName.
  constexpr Variants kWithin = variantsOf(Kind::grid, Kind::box, Kind::ribbon, Kind::histogram);
  return variantsOf(kind) & kWithin ? within : apart;
}

// Other appearances leave out what they do not change; the standard one has to have all of these.
constexpr Slot kNeededByStandard[] = {
    H::kFormatName,          H::k3DEffect,    H::kLineType,        H::kFillPattern,
    H::kStrikeThrough,       H::kFrameShape,  H::kShowInnerFrame,  H::kShadow,
    H::kDoubleFeature,       H::kPileDepth,   H::kLineWidth,       H::kLineColor,
    H::kSeparationLineColor, H::kShadowColor, H::kBackgroundColor, H::kPatternBackground,
};

bool isCalendarGridSection(TextView section) {
  return section.find(u"CalendarGrid") != TextView::npos;
}

// Start and content must both fit: "HISTOGRAM_1_Ribbon" passes, "HISTOGRAM_1" and "Ribbon_1" do
// not.
bool isRibbonSection(TextView section) {
  return (section.starts_with(u"TimeScale") || section.starts_with(u"HISTOGRAM")) &&
         section.find(u"Ribbon") != TextView::npos;
}

// What a section without a pattern has meant.
TextView impliedFillPattern(TextView section, bool isStandard) {
  // YC_NIL is neither empty nor solid, so readExtras does not convert the colours of an appearance
  // that merely leaves the pattern out.
  if (section.starts_with(u"NET") || section.starts_with(u"WBS")) {
    return isStandard ? kSolidFill : u"YC_NIL";
  }
  // A section that starts with HISTOGRAM is solid only if it is that of a ribbon; every TimeScale
  // section is.
  const bool solid =
      section.starts_with(u"LINK") || section.starts_with(u"TimeScale") || isRibbonSection(section);
  return solid ? kSolidFill : kNoFillPattern;
}

}  // namespace

RyHighlight::RyHighlight(HighlightKind kind) : RyAttribute(highlightKeys(kind)) { setKind(kind); }
RyHighlight::RyHighlight(const RyHighlight&) = default;
// Any kind would do here, since both tables are built from the same keys.
const KeyTable& RyHighlight::keyTable() { return highlightKeys(Kind::nodeAppearance); }
RyHighlight::~RyHighlight() = default;

// Every shape other than none counts as a frame, also an empty value, which the key table takes as
// a rectangle.
bool RyHighlight::isFramed() const {
  return getYCValue<FrameShape>(kFrameShape) != FrameShape::none;
}

// Framing replaces whatever shape there was by a rectangle, so a caller that wants to keep another
// shape has to ask isFramed first.
void RyHighlight::setFramed(bool framed) {
  setYCDefineString(kFrameShape, framed ? FrameShape::rectangle : FrameShape::none);
}

void RyHighlight::setDefaults(int subType) {
  RyAttribute::setDefaults(subType);
  // The base class has to come first, because its defaults would otherwise replace the three
  // colours set below.
  if (subType != static_cast<int>(ElementType::tableHighlight)) return;
  setString(kBackgroundColor, u"RGB(255,255,255)");
  setString(kLineColor, u"RGB(0,0,0)");
  setString(kSeparationLineColor, u"RGB(0,0,0)");
}

std::vector<DataBinding> RyHighlight::collectDataBindings() const {
  std::vector<DataBinding> bindings;
  const auto bind = [&](Slot field, Slot map, MapKind kind, std::int32_t attribute) {
    bindField(bindings, field, {.kind = kind, .map = {map}, .property = {attribute}});
  };
  // Each field goes to the same engine attribute as the fixed value beside it. kBackgroundColor
  // colours the pattern, hence fillColor; the colour of the area is patternBackgroundColor.
  bind(kBackgroundColorField, kBackgroundColorFieldMap, MapKind::colorWithAlpha,
       HighlightAttr::fillColor);
  bind(kLineColorField, kLineColorFieldMap, MapKind::color, HighlightAttr::lineColor);
  bind(kPatternBackgroundField, kPatternBackgroundFieldMap, MapKind::colorWithAlpha,
       HighlightAttr::patternBackgroundColor);
  bind(kFillPatternField, kFillPatternFieldMap, MapKind::pattern, HighlightAttr::fillPattern);
  return bindings;
}

// The stored texts are tested, not what they count as: an empty line type is a gap here, although
// it counts as YC_SOLID elsewhere.
bool RyHighlight::isElementActive() const {
  const Text& filter = getString(kFilterName);
  return (filter.empty() || filter == kAlways) &&
         std::none_of(std::begin(kNeededByStandard), std::end(kNeededByStandard),
                      [this](Slot slot) { return getString(slot).empty(); });
}

void RyHighlight::completeFromElement(KlBAListItemObject& other) {
  // A cast of a reference, so an element of another class throws std::bad_cast before anything has
  // changed.
  auto& former = dynamic_cast<RyHighlight&>(other);
  for (const Slot slot : kNeededByStandard) {
    // Values that this one has are kept. What is empty in both stays empty.
    if (getString(slot).empty()) setString(slot, former.getString(slot));
  }
  // The former one gives up the ID before this one takes it, so the two never carry kStandardId
  // together. With kNever as its filter it no longer applies to anything.
  former.setIDString({});
  former.setString(kFilterName, kNever);
  setIDString(kStandardId);
  setString(kFilterName, kAlways);
}

// The chart matters only for a new engine highlight, which engine_ then owns. An existing one is
// returned whatever chart is given.
GfHighlight& RyHighlight::getOrCreateGfHighlight(GfChart& chart) {
  return engine_.main() ? *engine_.main() : engine_.setMain(std::make_unique<GfHighlight>(chart));
}

GfObject* RyHighlight::getGfObject() const { return engine_.main(); }

void RyHighlight::releaseGfObjects() { engine_.releaseCopies(); }

// One row of the table serves all kinds and names nodeFormat. Without this exception the
// FormatName of a link would be sought among the formats of nodes.
ElementType RyHighlight::referredTypeOf(const Key& key) const {
  return key.slot == kFormatName && getKind() == Kind::link ? ElementType::linkFormat
                                                            : key.refersTo;
}

// Needs the slots and the section name to be filled already. The pattern is settled first, as the
// colours depend on it, and a colour for the area is implied only after a solid fill has had its
// chance to give one.
void RyHighlight::readExtras(KlBAIniFile&) {
  if (getKind() == Kind::box) return;  // it has no fill, not even an implied one
  const Text& section = getSectionName();
  if (getString(kFillPattern).empty()) {
    setString(kFillPattern, impliedFillPattern(section, getIDString() == kStandardId));
  }
  // Kept in a variable because the next line overwrites the pattern, while both branches below
  // still depend on it.
  const bool solid = getString(kFillPattern) == kSolidFill;
  if (solid) setString(kFillPattern, kNoFillPattern);

  // A ribbon copies its colour to the area and keeps it as background colour too; its fields and
  // maps are left alone.
  if (solid && isRibbonSection(section)) {
    setString(kPatternBackground, getString(kBackgroundColor));
  } else if (solid) {
    convertSolidFill();
  }
  if (getString(kPatternBackground).empty()) setString(kPatternBackground, impliedFill());
  // A type or a colour shows that a line is wanted. With neither, the empty type would count as
  // YC_SOLID.
  if (isCalendarGridSection(section) && getString(kLineType).empty() &&
      getString(kLineColor).empty()) {
    setString(kLineType, u"YC_NONE");
  }
  // An empty shape would count as YC_RECTANGLE and give the link a frame.
  if (section.starts_with(u"LINK") && getString(kFrameShape).empty()) {
    setString(kFrameShape, u"YC_NONE");
  }
}

// Without a colour the engine fills in black, on which no label of a ribbon and no bar is seen.
Text RyHighlight::impliedFill() const {
  // The order of choice is the section's own background colour, then a grey: 192 for a ribbon, 240
  // for a calendar grid. Other sections get an empty text, which leaves their area without a
  // colour.
  const bool isRibbon = isRibbonSection(getSectionName());
  if (!isRibbon && !isCalendarGridSection(getSectionName())) return {};
  if (const Text& color = getString(kBackgroundColor); !color.empty()) return color;
  return isRibbon ? u"RGB(192,192,192)" : u"RGB(240,240,240)";
}

// Older configurations fill an area with a solid pattern, whose colour is the background colour.
// Now the area has no pattern, and the colour behind it shows.
void RyHighlight::convertSolidFill() {
  // Both are copied first, since the two slots change roles at the end. With "RGB(1,2,3)" as
  // background colour, kPatternBackground ends up with "RGB(1,2,3)".
  Text area = getString(kBackgroundColor);
  Text pattern = getString(kPatternBackground);
  // This has to precede the fallback below: a standard appearance with only a pattern colour gets
  // a white area, while any other gets an area in that colour.
  if (getIDString() == kStandardId) {
    if (area.empty()) area = u"YC_WHITE";
    if (pattern.empty()) pattern = u"YC_BLACK";
  }
  if (area.empty()) area = pattern;  // the only colour that there is
  const auto takeOver = [&](Slot to, Slot from) {
    // A field or map that the area already has takes precedence and stays.
    if (!getString(to).empty()) return;
    setString(to, getString(from));
    pattern.clear();
  };
  takeOver(kPatternBackgroundField, kBackgroundColorField);
  takeOver(kPatternBackgroundFieldMap, kBackgroundColorFieldMap);
  setString(kPatternBackground, area);
  setString(kBackgroundColor, pattern);
}

// Null in two cases: there is no highlight at this index, or it has no engine highlight yet.
GfHighlight* RyAttributeEx::getGfHighlight(int index) const {
  const RyHighlight* highlight = getHighlight(index);
  return highlight ? highlight->getGfHighlight() : nullptr;
}

// A negative index means this attribute itself. For any other the caller must know that a
// highlight exists, since a reference cannot express that there is none.
RyAttribute& RyAttributeEx::ownerOfSlots(int highlightIndex) {
  if (highlightIndex < 0) return *this;
  return *getHighlight(highlightIndex);
}

// Keeps both names equal. A class without a first highlight just gets its own name.
void RyAttributeEx::setName(TextView name) {
  RyAttribute::setName(name);
  if (RyHighlight* highlight = getHighlight()) highlight->setName(name);
}

}  // namespace app
