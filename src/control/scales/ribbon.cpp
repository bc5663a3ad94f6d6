/*
 * Ties the members of a time scale's ribbon to its slots. A row joins a kind, which reads and
 * writes, with a check, such as a list of allowed enumerators or a function. Many slots may be
 * empty, and the ribbon then goes by its type; some kinds therefore ask the ribbon what it shows,
 * and others treat setting a value as a change even if it reads the same already.
 */
#include "control/base/date_formats.h"
#include "control/scales/scale_rows.h"
#include "gantt/time_scale.h"

namespace gantt {

using namespace detail;

namespace {

using enum YcRibbonType;
using enum YcRibbonPosition;
using enum YcRibbonTickPosition;
using enum YcUnitSeparation;
using enum YcHorizontalRibbonTextAlignment;

// Only the enumerators listed here are accepted, so a new ribbon type has to be added to this list
// as well.
constexpr auto kRibbonType =
    kOfRibbon.row(Symbol{{RyRibbon::kType}},
                  OneOf<YcInvalidRibbonTypeException, ycYearRibbon, ycQuarterRibbon, ycMonthRibbon,
                        ycWeekRibbon, ycDayRibbon, ycHourRibbon, ycMinuteRibbon, ycSecondRibbon,
                        ycShiftRibbon, ycFiscalYearRibbon, ycFiscalQuarterRibbon>{});

// With an empty slot the ribbon goes by its type, whatever is read: any value is a change then.
struct SymbolOverType : Symbol {
  // If the slot is empty but reads as left aligned, setting left aligned still stores it.
  // Otherwise the setting would be skipped and the alignment would go on following the ribbon's
  // type.
  bool holds(Bound& ribbon, int value) const {
    return !at.read(ribbon).empty() && read(ribbon) == value;
  }
};

constexpr auto kRibbonSeparation =
    kOfRibbon.row(SymbolOverType{{{RyRibbon::kUnitSeparation}}},
                  OneOf<YcInvalidUnitSeparationException, ycUSNone, ycUSFullLine, ycUSTick>{});

constexpr auto kRibbonAlignment =
    kOfRibbon.row(SymbolOverType{{{RyRibbon::kTextAlignment}}},
                  OneOf<YcInvalidTextAlignmentException, ycRTLeftAligned, ycRTRightAligned,
                        ycRTHorCenterAligned, ycRTAtTickAligned>{});

// Any text but these two means the top.
struct PlaceOfRibbon {
  using Bound = ElementBinding;
  // The position is stored as a word, not as a number, so the words in read and write have to
  // match.
  static constexpr Place at{RyRibbon::kPositions};

  // The comparison is exact: an empty slot or a differently spelled word reads as top.
  int read(Bound& ribbon) const {
    const Text text = at.read(ribbon);
    return static_cast<int>(text == u"None" ? ycRPNone : text == u"Bottom" ? ycRPBottom : ycRPTop);
  }
  // Values other than none and bottom are stored as the top, so the row's OneOf check has to
  // refuse unknown numbers beforehand.
  void write(Bound& ribbon, int value) const {
    const YcRibbonPosition position{value};
    at.write(ribbon, position == ycRPNone ? u"None" : position == ycRPBottom ? u"Bottom" : u"Top");
  }
};

// These read what the ribbon shows, also where its slots are empty.

struct SideOfTicks : Symbol {
  // Replaces reading only; writing still goes to the slot as a symbol.
  int read(Bound& ribbon) const { return static_cast<int>(ribbon.as<RyRibbon>().getTickSide()); }
};

struct UnitsPerTick : Number {
  int read(Bound& binding) const {
    const RyRibbon& ribbon = binding.as<RyRibbon>();
    // The slot picks the getter, and whatever is not the major slot counts as minor. Use this kind
    // for these two slots only.
    return at.slot == RyRibbon::kMajorTicks ? ribbon.getMajorTicks() : ribbon.getMinorTicks();
  }
};

constexpr auto unitsPerTick(Slot slot) { return kOfRibbon.row(UnitsPerTick{{{slot}}}, Range{1}); }

void checkRibbonFormat(Binding&, const std::string& format) { checkShownDates(fromUtf8(format)); }

void checkRibbonCalendar(ElementBinding& ribbon, const std::string& name) {
  // The name that is already set passes without a check, so writing back what was read succeeds
  // even if the calendar would not pass now.
  if (fromUtf8(name) == ribbon.object().getString(RyRibbon::kCalendarName)) return;
  // The kind of calendar allowed depends on the ribbon's present type: a shift ribbon takes shift
  // calendars, the others normal ones. To give a ribbon a shift calendar, set its type first.
  // Changing the type does not check the calendar again.
  const bool showsShifts = ribbon.as<RyRibbon>().getType() == RibbonType::shift;
  const YcCalendarType type =
      showsShifts ? YcCalendarType::ycShiftCalendar : YcCalendarType::ycNormalCalendar;
  checkReferenceElement(ribbon.control(), fromUtf8(name), ElementType::calendar,
                        static_cast<int>(type));
}

}  // namespace

// Here too Pattern and PatternEx are two views of one row, so the one set last decides what both
// read.
GANTT_PROPERTY(YcRibbon, Type, YcRibbonType, kRibbonType)
GANTT_PROPERTY(
    YcRibbon, Position, YcRibbonPosition,
    kOfRibbon.row(PlaceOfRibbon{},
                  OneOf<YcInvalidRibbonPositionException, ycRPNone, ycRPTop, ycRPBottom>{}))
GANTT_PROPERTY(YcRibbon, ReferenceDate, DateTime, kOfRibbon.row(Date{{RyRibbon::kReferenceDate}}))
GANTT_PROPERTY(YcRibbon, UseReferenceDate, bool, kOfRibbon.yesNo(RyRibbon::kUseReferenceDate))
GANTT_PROPERTY(YcRibbon, ObserveDST, YcRibbonObserveDST,
               observeDST(kOfRibbon, RyRibbon::kObserveDST))
GANTT_PROPERTY(YcRibbon, CalendarName, std::string,
               kOfRibbon.row(String{{RyRibbon::kCalendarName}}, &checkRibbonCalendar))

GANTT_PROPERTY(YcRibbon, MajorTicks, int, unitsPerTick(RyRibbon::kMajorTicks))
GANTT_PROPERTY(YcRibbon, MinorTicks, int, unitsPerTick(RyRibbon::kMinorTicks))
GANTT_PROPERTY(YcRibbon, UnitSeparation, YcUnitSeparation, kRibbonSeparation)
GANTT_PROPERTY(YcRibbon, TickPosition, YcRibbonTickPosition,
               kOfRibbon.row(SideOfTicks{{{RyRibbon::kTickPosition}}},
                             OneOf<YcInvalidTickPositionException, ycTPAbove, ycTPBelow>{}))
GANTT_PROPERTY(YcRibbon, TickColor, Argb, kRibbonTickColor)

GANTT_PROPERTY(YcRibbon, DateOutputFormat, std::string,
               kOfRibbon.row(String{{RyRibbon::kDateOutputFormat}}, &checkRibbonFormat))
GANTT_PROPERTY(YcRibbon, TextAlignment, YcHorizontalRibbonTextAlignment, kRibbonAlignment)
GANTT_PROPERTY(YcRibbon, Font, TextFont, kRibbonFont)
GANTT_PROPERTY(YcRibbon, FontColor, Argb, kRibbonFontColor)

GANTT_PROPERTY(YcRibbon, BackgroundColor, Argb, ribbonFill(RyHighlight::kPatternBackground))
GANTT_PROPERTY(YcRibbon, PatternBackgroundColorAsARGB, Argb, kRibbonLook.backgroundColor())
GANTT_PROPERTY(YcRibbon, PatternColorAsARGB, Argb, kRibbonLook.patternColor())
GANTT_PROPERTY(YcRibbon, Pattern, YcFillPatternSingleColored, kRibbonLook.pattern())
GANTT_PROPERTY(YcRibbon, PatternEx, YcFillPattern, kRibbonLook.pattern())

}  // namespace gantt
