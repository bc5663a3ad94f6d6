/*
 * Holds the side of a ribbon that needs no engine: its table of slots, the values that a new one
 * gets, and the answers derived from slots that are empty. The getters read the slots anew at each
 * call, so nothing has to be refreshed after a change. When a configuration is read, readExtras
 * turns older entries into today's slots, and afterReading fills in a colour that depends on the
 * type. What the getters return here is what apply later hands to the engine.
 */
#include "app/scales/ribbon.h"

#include <algorithm>

#include "app/base/configuration/ini_file.h"
#include "app/scales/ribbon_in_scale.h"
#include "app/settings/symbolic_names.h"

namespace app {
namespace {

using Ribbon = RyRibbon;
using Names = YCDefineContext;

// TickPosition, MajorTicks and AdjustToReferenceDate have no ifEmpty. For them an empty slot means
// "not set", and getTickSide, getMajorTicks and readExtras put in a value of their own.
constexpr Key kRibbonKeys[] = {
    {.slot = Ribbon::kModificationAllowed, .name = u"ModificationAllowed", .fresh = u"YES"},
    {.slot = Ribbon::kType, .name = u"Type", .ifEmpty = u"-1", .names = Names::ribbonType},
    {.slot = Ribbon::kDateOutputFormat, .name = u"DateOutputFormat"},
    {.slot = Ribbon::kTextEntryName, .name = u"TextEntryName"},
    {.slot = Ribbon::kMajorTicks, .name = u"MajorTicks"},
    {.slot = Ribbon::kMinorTicks, .name = u"MinorTicks", .fresh = u"1"},
    {.slot = Ribbon::kSerialNumbers, .name = u"SerialNumbers", .ifEmpty = u"YC_OFF"},
    {.slot = Ribbon::kTextAlignment,
     .name = u"TextAlignment",
     .ifEmpty = u"YC_AT_TICK",
     .names = Names::ribbonTextAlignment},
    {.slot = Ribbon::kTickPosition, .name = u"TickPosition", .names = Names::aboveOrBelow},
    {.slot = Ribbon::kFontColor, .name = u"FontColor"},
    {.slot = Ribbon::kFontName, .name = u"FontName"},
    {.slot = Ribbon::kFontBody,
     .name = u"FontBody",
     .ifEmpty = u"YC_REGULAR",
     .names = Names::fontStyle},
    {.slot = Ribbon::kFontSize, .name = u"FontSize"},
    {.slot = Ribbon::kExtent, .name = u"Extent"},
    {.slot = Ribbon::k3DEffect, .name = u"3DEffect", .names = Names::yesNo},
    {.slot = Ribbon::kConversionFactor, .name = u"ConversionFactor"},
    {.slot = Ribbon::kDecimalFraction, .name = u"DecimalFraction"},
    {.slot = Ribbon::kLongDoubleDivisor, .name = u"LongDoubleDivisor", .ifEmpty = u"1"},
    {.slot = Ribbon::kDoubleOutputFormat, .name = u"DoubleOutputFormat", .ifEmpty = u"I"},
    {.slot = Ribbon::kUnitSeparation,
     .name = u"UnitSeparation",
     .ifEmpty = u"YC_TICK",
     .names = Names::unitSeparation},
    {.slot = Ribbon::kBorderline, .name = u"Borderline"},
    {.slot = Ribbon::kPositions, .name = u"Positions", .ifEmpty = u"Top"},
    {.slot = Ribbon::kDescription, .name = u"Description"},
    {.slot = Ribbon::kUseReferenceDate, .name = u"UseReferenceDate"},
    {.slot = Ribbon::kReferenceDate, .name = u"ReferenceDate"},
    {.slot = Ribbon::kCalendarName, .name = u"CalendarName", .refersTo = ElementType::calendar},
    {.slot = Ribbon::kAnnotationStrings, .name = u"AnnotationStrings"},
    {.slot = Ribbon::kAlwaysShowFirstAnnotation, .name = u"AlwaysShowFirstAnnotation"},
    {.slot = Ribbon::kAdjustToReferenceDate,
     .name = u"AdjustToReferenceDate",
     .names = Names::yesNo},
    {.slot = Ribbon::kObserveDST,
     .name = u"ObserveDST",
     .ifEmpty = u"YC_NOT_SET",
     .names = Names::yesNoOrNotSet},
    {.slot = Ribbon::kObjectDrawEvents, .name = u"ObjectDrawEvents", .names = Names::yesNo},
};

// Made at the first call and never deleted, so that ribbons destroyed late in the program's exit
// still find it.
const KeyTable& ribbonKeys() {
  static const KeyTable& table = *new KeyTable(kRibbonKeys);
  return table;
}

// setBorderlines writes these words, and getBorderlines compares the slot with them.
constexpr TextView kBothBorderlines = u"YC_BEFORE_AND_AFTER", kBorderlineBefore = u"YC_BEFORE",
                   kBorderlineAfter = u"YC_AFTER", kNoBorderlines = u"YC_NONE";

// What setDefaults writes for one type. A field left empty here empties the slot, so a fresh month
// ribbon has no major ticks of its own and getMajorTicks goes by the type.
struct FreshRibbon {
  RibbonType type;
  TextView word;  // in its name
  TextView typeName;
  TextView separation;
  TextView alignment;
  TextView dateFormat = {};
  TextView majorTicks = {};
};

// The row of days has to stay first, since freshRibbonOf falls back to it.
constexpr FreshRibbon kFreshRibbons[] = {
    {RibbonType::day, u"Day", u"YC_DAY", u"YC_TICK", u"YC_LEFT", u"DD", u"7"},
    {RibbonType::year, u"Year", u"YC_YEAR", u"YC_FULL_LINE", u"YC_CENTER", u"YYYY"},
    {RibbonType::quarter, u"Quarter", u"YC_QUARTER", u"YC_FULL_LINE", u"YC_CENTER", u"Q"},
    {RibbonType::month, u"Month", u"YC_MONTH", u"YC_FULL_LINE", u"YC_CENTER", u"MMM 'YY"},
    {RibbonType::week, u"Week", u"YC_WEEK", u"YC_FULL_LINE", u"YC_CENTER", u"WW"},
    {RibbonType::hour, u"Hour", u"YC_HOUR", u"YC_TICK", u"YC_LEFT"},
    {RibbonType::minute, u"Minute", u"YC_MINUTE", u"YC_TICK", u"YC_LEFT"},
    {RibbonType::second, u"Second", u"YC_SECOND", u"YC_TICK", u"YC_LEFT"},
    {RibbonType::numeric, u"Numeric", u"YC_NUMERIC", u"YC_TICK", u"YC_RIGHT", {}, u"2"},
};

// A type without a row, such as shift, gets the row of days. As setDefaults writes the type name
// of the row too, the element then becomes a ribbon of days.
const FreshRibbon& freshRibbonOf(RibbonType type) {
  const FreshRibbon* const found = std::ranges::find(kFreshRibbons, type, &FreshRibbon::type);
  return found == std::end(kFreshRibbons) ? kFreshRibbons[0] : *found;
}

// Serves while the slot of the major ticks is empty. A fresh numeric ribbon has "2" there, so the
// 10 counts once that slot is emptied.
int unitsPerMajorTick(RibbonType type) {
  switch (type) {
    case RibbonType::day:
      return 7;
    case RibbonType::minute:
    case RibbonType::second:
      return 15;
    case RibbonType::numeric:
      return 10;
    default:
      return 1;
  }
}

// Ticks are kept multiplied by the divisor, so a default has to be multiplied as well. The product
// is made in 64 bits and then clamped: a divisor of 1,000,000,000 times 10 gives 2,147,483,647
// instead of overflowing.
int timesDivisor(const RyRibbon& ribbon, int units) {
  const int64_t divisor = ribbon.getInt(RyRibbon::kLongDoubleDivisor);
  return static_cast<int>(std::clamp<int64_t>(divisor * units, INT32_MIN, INT32_MAX));
}

}  // namespace

RyRibbon::RyRibbon() : RyAttributeEx(ribbonKeys()) {}

// inScale_ is not taken over: the copy is in no scale until insertIntoScale is called for it.
RyRibbon::RyRibbon(const RyRibbon& other) : RyAttributeEx(other), highlight_(other.highlight_) {}

// Has to stand where InScale is complete, since the header merely declares it and the unique_ptr
// deletes it. The engine's side is taken down while the highlight still exists.
RyRibbon::~RyRibbon() { removeFromScale(); }

// A name known in both categories counts as a time unit, because that one is asked first. An
// unknown name gives none, which keeps the ribbon out of a scale.
RibbonType RyRibbon::getType() const {
  for (const auto category : {YCDefineContext::timeUnit, YCDefineContext::ribbonType}) {
    if (const auto type = RyDefineMapper::getValueIn(category, getString(kType))) {
      return RibbonType{*type};
    }
  }
  return RibbonType::none;
}

// A value in the slot is taken as it stands, with the divisor already in it. For an empty one, a
// numeric ribbon with the divisor 100 gives 10 * 100 = 1000.
int RyRibbon::getMajorTicks() const {
  return getIntWithDefault(kMajorTicks, timesDivisor(*this, unitsPerMajorTick(getType())));
}

// With both slots empty and the divisor 1, a minute ribbon has minor ticks at 5 and major ones at
// 15.
int RyRibbon::getMinorTicks() const {
  return getIntWithDefault(kMinorTicks,
                           timesDivisor(*this, getType() == RibbonType::minute ? 5 : 1));
}

// Whatever is not "Bottom" counts as standing above the diagram, "TopBottom" and an empty slot
// included.
TickSide RyRibbon::getTickSide() const {
  const bool isBelowDiagram = getString(kPositions) == u"Bottom";
  return RyDefineMapper::getValue(getString(kTickPosition),
                                  isBelowDiagram ? TickSide::above : TickSide::below);
}

// A line is there unless the word rules it out, so an empty slot or a frame given by digits counts
// as having both.
RyRibbon::Borderlines RyRibbon::getBorderlines() const {
  const Text& name = getString(kBorderline);
  const bool hasNone = name == kNoBorderlines;
  return {.before = !hasNone && name != kBorderlineAfter,
          .after = !hasNone && name != kBorderlineBefore};
}

// Returns early if the slot already means the same, so that an empty slot or a frame given by
// digits is not replaced by a plain word.
void RyRibbon::setBorderlines(Borderlines lines) {
  if (lines.before == getBorderlines().before && lines.after == getBorderlines().after) return;
  setString(kBorderline, lines.before ? (lines.after ? kBothBorderlines : kBorderlineBefore)
                                      : (lines.after ? kBorderlineAfter : kNoBorderlines));
}

// An empty slot counts as "Top"; "None" matches no place.
bool RyRibbon::wants(ScalePlace place) const {
  const Text& positions = getString(kPositions);
  return positions == u"TopBottom" || (place == ScalePlace::bottom && positions == u"Bottom") ||
         (place == ScalePlace::top && (positions == u"Top" || positions.empty()));
}

// The base class goes first, so that the values of the type replace its general ones.
void RyRibbon::setDefaults(int type) {
  RyAttributeEx::setDefaults(type);
  const FreshRibbon& fresh = freshRibbonOf(RibbonType{type});
  setName(u"Generated " + Text(fresh.word) + u" Ribbon");
  setString(kType, fresh.typeName);
  setString(kUnitSeparation, fresh.separation);
  setString(kTextAlignment, fresh.alignment);
  setString(kDateOutputFormat, fresh.dateFormat);
  setString(kMajorTicks, fresh.majorTicks);
  // The divisor 1 fits the major ticks "2" of the table, which would otherwise mean another number
  // of units.
  if (fresh.type == RibbonType::numeric) {
    setString(kTickPosition, u"YC_RIGHT");
    setString(kExtent, u"2000");
    setString(kLongDoubleDivisor, u"1");
    setString(kDoubleOutputFormat, u"I");
  } else {
    setString(kTickPosition, u"YC_BELOW");
    setString(kExtent, u"500");
    setString(kPositions, u"Top");
    setString(kObjectDrawEvents, u"YC_NO");
  }

  constexpr TextView kGrey = u"RGB(192,192,192)", kLightGrey = u"RGB(224,224,224)";
  // Asks the row and not the argument, so a type that fell back to days gets the lighter grey too.
  highlight_.setString(RyHighlight::kBackgroundColor,
                       fresh.type == RibbonType::day ? kLightGrey : kGrey);
  highlight_.setString(RyHighlight::kPatternBackground, kGrey);
  highlight_.setString(RyHighlight::kFillPattern, u"YC_NO_PATTERN");
}

// The ticks are converted while the slot still holds the old divisor; storing the new one first
// would lose the ratio. When the divisor goes from 1 to 10, ticks of 5 become 50 and still mean
// five units.
void RyRibbon::rescale(int divisorSlot, int divisor) {
  rescaleByFactor(kMajorTicks, divisorSlot, divisor);
  rescaleByFactor(kMinorTicks, divisorSlot, divisor);
  setInt(divisorSlot, divisor);
}

std::vector<OwnedPart> RyRibbon::parts(TextView section) {
  return {{.attribute = &highlight_, .section = Text(section)}};
}

// Older configurations name the side of the ticks together with the separation.
void RyRibbon::readExtras(KlBAIniFile& ini) {
  using enum UnitSeparation;
  // Read before the slot is overwritten below, since the side of the ticks is taken from the old
  // value.
  const UnitSeparation separation = RyDefineMapper::getValue(getString(kUnitSeparation), none);
  if (separation == ticksAbove || separation == ticksBelow || separation == ticksLeft ||
      separation == ticksRight) {
    setString(kUnitSeparation, u"YC_TICK");
  }
  // A side that the configuration names itself wins. For ticksBelow and ticksRight the slot stays
  // empty, and getTickSide decides.
  if (getString(kTickPosition).empty()) {
    if (separation == ticksAbove) setString(kTickPosition, u"YC_ABOVE");
    if (separation == ticksLeft) setString(kTickPosition, u"YC_LEFT");
  }
  if (getString(kAdjustToReferenceDate).empty()) {
    setString(kAdjustToReferenceDate, ini.readString(u"AdjustMajorTicksToRefTime"));
  }
}

// The colour is derived and not a user's change, so the highlight is marked as unmodified again.
void RyRibbon::afterReading() {
  if (getType() == RibbonType::numeric &&
      highlight_.getString(RyHighlight::kSeparationLineColor).empty()) {
    highlight_.setString(RyHighlight::kSeparationLineColor, getString(kFontColor));
    highlight_.setModified(false);
  }
}

}  // namespace app
