/*
 * Ties the public members of a date line, and of the collection of such lines, to slots of the
 * element behind them. Each row pairs a way to read and write a slot with a check, and a change
 * made through kOfGrid goes to showGridOrLineChange. Date and AlwaysAtCurrentDate share one slot,
 * which holds either a date or the kToday marker, so setting one alters what the other reads.
 */
#include "gantt/date_line.h"

#include "app/base/dates/date_time.h"
#include "app/model/chart/bar_chart.h"
#include "app/scales/grids/date_line.h"
#include "app/settings/tools.h"
#include "control/base/shown_text.h"
#include "control/gantt/session.h"
#include "control/scales/grid_rows.h"

namespace gantt {

using namespace detail;

namespace {

// The flag has no slot of its own: it is on exactly while the date slot holds the marker.
bool isAtCurrentDate(ElementBinding& line) {
  return line.object().getString(RyDateLine::kDate) == kToday;
}

// The slot is also the line's date, so switching off puts a time text in the default date format
// in place of the marker instead of emptying it.
void putAtCurrentDate(ElementBinding& line, bool always) {
  line.object().setString(
      RyDateLine::kDate,
      always ? Text(kToday) : KlBADateTime::getTimenowString(kDefaultDateFormat));
}

// A line that follows the current date does not hold a date, even if it reads as that very one.
// Setting that date therefore counts as a change and replaces the marker by a fixed date.
struct DateOfLine : detail::Date {
  bool holds(Bound& line, DateTime date) const {
    return !isAtCurrentDate(line) && read(line) == date;
  }
};

// The empty date is refused, so Date cannot be used to clear the slot.
void checkDateOfLine(Binding&, DateTime date) { checkRange(date != kNoDate); }

// What has changed in its lines shows already.
class DateLineList final : public ElementList {
 public:
  using ElementList::ElementList;
  // Does the whole update only while the handler reports that its lines wait; otherwise the call
  // does nothing.
  void update() override {
    if (control().chart().getDateLineHandler().doLinesWait()) ElementList::update();
  }
};

constexpr auto kDateOfLine = kOfGrid.row(DateOfLine{{{RyDateLine::kDate}}}, &checkDateOfLine);
// The accessors name no slot, so the change is announced explicitly as one of the date slot.
constexpr Property kAtCurrentDate{
    Accessors<ElementBinding, bool>{isAtCurrentDate, putAtCurrentDate}, Unchecked{},
    kOfGrid.shown(RyDateLine::kDate)};

}  // namespace

GANTT_GRID_OR_LINE(YcDateLine)
GANTT_SPECIFICATION(YcDateLine)
GANTT_PUT_IN_ORDER(YcDateLine)
GANTT_PROPERTY(YcDateLine, Identifiable, bool, kOfGrid.yesNo(RyDateLine::kIdentifiable))
GANTT_PROPERTY(YcDateLine, SnapTarget, bool, kOfGrid.yesNo(RyDateLine::kCenterNotched))

GANTT_PROPERTY(YcDateLine, Date, DateTime, kDateOfLine)
GANTT_PROPERTY(YcDateLine, AlwaysAtCurrentDate, bool, kAtCurrentDate)
GANTT_PROPERTY(YcDateLine, DateDataFieldIndex, int,
               kOfGrid.row(FieldIndex{{RyDateLine::kDateField}, FieldIndex::refused}))

GANTT_PROPERTY(YcDateLine, Text, std::string, kOfGrid.row(ShownText{{{RyDateLine::kText}}}))
GANTT_PROPERTY(YcDateLine, LabelPosition, YcLabelPosition,
               kOfGrid.symbol(RyDateLine::kTextPosition, Symbol::asEmpty))
GANTT_PROPERTY(YcDateLine, TurningAnnotationEnabled, bool, kOfGrid.yesNo(RyDateLine::kTextRotate))
GANTT_PROPERTY(YcDateLine, Font, TextFont,
               kOfGrid.font(RyDateLine::kFontName, RyDateLine::kFontBody, RyDateLine::kFontSize))
GANTT_PROPERTY(YcDateLine, FontColor, Argb,
               kOfGrid.row(ColorValue{.at{RyDateLine::kFontColor}, .ifEmpty = ColorValue::kBlack}))

GANTT_GRIDS_OR_LINES(DateLine)
GANTT_ADMIN(YcDateLineCollection)

YcDateLineCollection YcGantt::DateLineCollection() const {
  // The list has to be a DateLineList, since a plain ElementList would run the full update even
  // when no lines wait.
  return handleFor<YcDateLineCollection>(call(*this, [](ActXBaseControl& control) {
    return std::make_shared<DateLineList>(control, control.chart().getDateLineHandler());
  }));
}

}  // namespace gantt
