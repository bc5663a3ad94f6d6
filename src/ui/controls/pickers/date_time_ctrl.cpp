/*
 * Runs an edit field for a date or a time of day that can be typed, stepped part by part or picked
 * from a calendar. Typed text outside the range is refused, while steps and calendar days are
 * pulled into it; all of them end in `enter`, which updates date_ and passes it to the bound
 * value. The setters change date_ and the text without checking the range or writing to that
 * value. Stepping and opening the calendar store pending text first, so that they start from what
 * the user has typed. One layout serves the display, the other the texts that callers exchange.
 */
#include "ui/controls/pickers/date_time_ctrl.h"

#include <algorithm>

#include "app/base/dates/date_time.h"
#include "app/base/dates/ole_date.h"
#include "app/base/dialogs/input_messages.h"
#include "app/base/texts/resource_text.h"
#include "app/settings/client.h"
#include "app/settings/global_data.h"
#include "app/settings/master_settings.h"
#include "foundation/time/user_locale.h"
#include "platform/ui/controls/combo_box.h"
#include "platform/ui/controls/icons.h"
#include "ui/controls/dialog/dialog.h"

namespace ui {
namespace {

using namespace std::chrono_literals;
using Unit = foundation::DateField;

std::optional<DateTime> toDate(app::RyGlobalDataHolder& holder, uint32_t seconds) {
  const double date = holder.getGfClient().seconds2DATE(seconds);
  // A DATE of 0 is read as no date, so that exact moment cannot be represented here.
  return date == 0 ? std::nullopt : app::fromOleDate(date);
}

uint32_t toSeconds(app::RyGlobalDataHolder& holder, std::optional<DateTime> date) {
  return date ? holder.getGfClient().DATE2Seconds(app::toOleDate(*date).value_or(0)) : 0;
}

// Round and round within the next larger part, which stays. A day that the new month lacks becomes
// its last one.
DateTime stepped(DateTime from, Unit unit, int count) {
  // The date is split into its day and the time since midnight, so that changing one leaves the
  // other alone.
  const Day day = std::chrono::floor<std::chrono::days>(from);
  const std::chrono::year_month_day date(day);
  const std::chrono::seconds time = from - day;
  const auto turned = [count](auto value, auto step, auto span) {
    // The second modulo keeps the result from being negative: value 0, step 1, count -1 and span
    // 60 give -1, then 59.
    return ((value + count * step) % span + span) % span;
  };
  const auto withMonth = [&](std::chrono::year_month month) {
    // A day past the month's end runs into the next month, and the smaller of the two days brings
    // it back: 31 April counts as 1 May, so 30 April is taken.
    return std::min(Day(month / date.day()), Day(month / std::chrono::last)) + time;
  };
  const auto withTime = [&](std::chrono::seconds step, std::chrono::seconds span) {
    // The whole spans are kept and only the rest turns: one minute up from 10:59:30 keeps 10
    // hours, turns 59:30 into 0:30 and gives 10:00:30.
    return day + time / span * span + turned(time % span, step, span);
  };
  switch (unit) {
    case Unit::year:
      return withMonth((date.year() + std::chrono::years(count)) / date.month());
    case Unit::month:
      // Adding months to a month without a year wraps round, so December plus one is January of
      // the same year.
      return withMonth(date.year() / (date.month() + std::chrono::months(count)));
    case Unit::day: {
      // `first` counts the days since the first of the month. On 30 April it is 29 and the length
      // is 0 + 29 + 1 = 30, so a step up gives 30 % 30 = 0, which is 1 April.
      const std::chrono::days first = day - Day(date.year() / date.month() / 1);
      const std::chrono::days length =
          Day(date.year() / date.month() / std::chrono::last) - day + first + std::chrono::days(1);
      return day - first + turned(first, std::chrono::days(1), length) + time;
    }
    case Unit::hourOfTwelve:
      // Half a day within a whole one swaps the halves: 09:00 becomes 21:00, whether the step goes
      // up or down.
      return withTime(12h, 24h);
    case Unit::hour:
      return withTime(1h, 24h);
    case Unit::minute:
      return withTime(1min, 1h);
    case Unit::second:
      return withTime(1s, 1min);
    default:
      return from;
  }
}

// As the chart has them.
CalendarWords wordsOfCalendar(app::RyGlobalDataHolder& holder) {
  // 7 March 2027 is a Sunday, so adding 0 gives Sunday, 1 Monday and so on. The year matters only
  // for that.
  constexpr Day kSunday(2027y / 3 / 7);
  CalendarWords words;
  for (unsigned month = 0; month < words.months.size(); ++month)
    words.months[month] = app::writeShownDate(holder, Day(2027y / (month + 1) / 1), u"TM");
  for (unsigned day = 0; day < words.weekdays.size(); ++day)
    words.weekdays[day] = app::writeShownDate(holder, kSunday + std::chrono::days(day), u"TD");
  if (!foundation::isPlainLocale())
    words.firstOfWeek = std::chrono::weekday(foundation::firstWeekdayOfLocale());
  return words;
}

}  // namespace

DateTime DateRange::nearest(DateTime date) const {
  // A missing bound falls back to 1 January of year 1 or to the last second of year 9999.
  constexpr DateTime kFirst = Day(1y / 1 / 1), kLast = Day(10000y / 1 / 1) - 1s;
  // The lower bound is applied last, so it wins if the two bounds are crossed.
  return std::max(std::min(date, latest.value_or(kLast)), earliest.value_or(kFirst));
}

RyDateTimeCtrl::RyDateTimeCtrl(app::RyGlobalDataHolder& holder,
                               Value<std::optional<DateTime>> value)
    : Edit(
          {[this] { return getDisplayText(); }, [this](const Text& typed) { return take(typed); }}),
      holder_(holder),
      value_(std::move(value)) {
  // This has to happen in the constructor: it fills typed_, which reader() dereferences without a
  // check.
  setDisplayLayout(holder.getMasterSettingsData().getGenDateInputFormat());
  resetRange();
  popup_.onDismiss = [this] { closeCalendar(); };
  calendar_.onChoose = [this](Day day) { chooseDay(day); };
}

// Its value

void RyDateTimeCtrl::setDisplayLayout(TextView layout, TextView formOfField) {
  displayLayout_ = layout;
  // The reader depends on the layout and is built anew with it; the text is then rewritten, since
  // it still has the old form.
  typed_.emplace(holder_, layout, formOfField);
  setText(getDisplayText());
}

void RyDateTimeCtrl::setDate(std::optional<DateTime> date) {
  date_ = date;
  setText(getDisplayText());
}

void RyDateTimeCtrl::refresh() {
  // The bound value is fetched only while the user has not touched the text. With such a value, a
  // date from setDate lasts only until the next fetch.
  if (value_.get && !isTouched()) date_ = value_.get();
  Edit::refresh();
}

// The result tells callers whether to rewrite the text and report a change. The range is not
// checked here, so callers must have done that.
bool RyDateTimeCtrl::enter(std::optional<DateTime> date) {
  if (date == date_) return false;
  date_ = date;
  if (value_.set) value_.set(date);
  return true;
}

// A text that was only cleared leaves the date, where there must be one.
Refusal RyDateTimeCtrl::take(const Text& typed) {
  using enum app::ValueMessage;
  if (app::trim(typed).empty()) {
    if (mayBeEmpty) enter({});
    return {};
  }
  const std::optional<DateTime> date = typed_->read(typed, date_);
  const app::KlBADDXErrorHandler& reporter = reporterOf(*this);
  if (!date) return reporter.explain(typed_->findFault(typed), typed, displayLayout_);
  // The date that is already set is accepted even outside the range, because the setters do not
  // limit it.
  if (date != date_ && date != range_.nearest(*date)) {
    // The nearest date is the bound that was crossed. With a range up to 31 December 2035, typing
    // 1 January 2040 names that day and gets the "too high" message.
    const DateTime bound = range_.nearest(*date);
    // Two digits of its year could mean another century than those that were typed.
    const bool hasYear = displayLayout_.find(u"YYYY") != Text::npos;
    // "DD.MM.YY" becomes "DD.MM.YYYY". A layout that has four digits already is left alone, as the
    // replacement would double them.
    const Text layout = hasYear ? displayLayout_ : app::replaceAll(displayLayout_, u"YY", u"YYYY");
    return app::formatText(reporter.loadMessage(int(date > bound ? tooHigh : tooLow)),
                           {typed, app::writeShownDate(holder_, bound, layout)});
  }
  enter(date);
  return {};
}

// Texts

Text RyDateTimeCtrl::show(DateTime date) const {
  return app::writeShownDate(holder_, date, displayLayout_);
}

Text RyDateTimeCtrl::getDisplayText() const { return date_ ? show(*date_) : Text(); }

// A time of day alone lies on the day that is set.
std::optional<DateTime> RyDateTimeCtrl::read(TextView text, TextView layout) const {
  const app::DateReader reader(layout, app::firstYearOfDates(holder_));
  return reader.form().namesDate()
             ? reader.read(text)
             : reader.readChange(range_.nearest(date_.value_or(today())), text);
}

Text RyDateTimeCtrl::write(std::optional<DateTime> date, TextView layout) {
  Text text;
  if (!date) return text;
  app::KlBADateTime writer;
  writer.setLocalTime(*date);
  writer.formatDateString(text, layout);
  return text;
}

bool RyDateTimeCtrl::setValueText(TextView text) {
  const bool isEmpty = app::trim(text).empty();
  const std::optional<DateTime> date = isEmpty ? std::nullopt : read(text, valueLayout_);
  // Blank and unreadable texts both give no date. Only the blank one may pass, and only with
  // mayBeEmpty.
  if (!date && !(mayBeEmpty && isEmpty)) return false;
  setDate(date);
  return true;
}

DateRange RyDateTimeCtrl::usualRange() const {
  const int baseYear = holder_.getMasterSettingsData().getGenBaseYear();
  // A negative base year selects fixed bounds. Otherwise the range covers a hundred calendar
  // years: 1950 gives 1 January 1950 to 31 December 2049.
  if (baseYear < 0) return {Day(1970y / 1 / 2), Day(2035y / 12 / 31)};
  return {Day(std::chrono::year(baseYear) / 1 / 1),
          Day(std::chrono::year(baseYear + 99) / 12 / 31)};
}

void RyDateTimeCtrl::setRangeText(const RangeText& bounds) {
  // Both bounds are read before range_ is replaced. For a layout with only a time of day, `read`
  // therefore still uses the old range to find its day.
  range_ = {bounds.minimum.empty() ? usualRange().earliest : read(bounds.minimum, valueLayout_),
            bounds.maximum.empty() ? usualRange().latest : read(bounds.maximum, valueLayout_)};
}

RyDateTimeCtrl::RangeText RyDateTimeCtrl::getRangeText() const {
  return {write(range_.earliest, valueLayout_), write(range_.latest, valueLayout_)};
}

// Numbers

bool RyDateTimeCtrl::setValueNumber(uint32_t seconds) {
  const std::optional<DateTime> date = toDate(holder_, seconds);
  if (!date && !mayBeEmpty) return false;
  setDate(date);
  return true;
}

uint32_t RyDateTimeCtrl::getValueNumber() const { return toSeconds(holder_, date_); }

void RyDateTimeCtrl::setRangeNumber(uint32_t minimum, uint32_t maximum) {
  // 0 asks for the usual bound, while another number that converts to no date leaves that end
  // open.
  range_ = {minimum == 0 ? usualRange().earliest : toDate(holder_, minimum),
            maximum == 0 ? usualRange().latest : toDate(holder_, maximum)};
}

Value<std::optional<DateTime>> asDate(app::RyGlobalDataHolder& holder, Value<uint32_t> seconds) {
  // The seconds accessor is copied into both functions, but the holder is kept by reference and
  // must outlive them.
  return {[=, &holder] { return toDate(holder, seconds.get()); },
          [=, &holder](std::optional<DateTime> date) { seconds.set(toSeconds(holder, date)); }};
}

// The calendar

void RyDateTimeCtrl::openCalendar() {
  // `store` comes last because it acts on the typed text. If it refuses that text, the calendar
  // stays shut.
  if (isCalendarOpen() || !namesDate() || store()) return;
  const auto dayNear = [this](DateTime date) {
    return std::chrono::floor<std::chrono::days>(range_.nearest(date));
  };
  calendar_.words = wordsOfCalendar(holder_);
  // The extreme dates are pulled to the ends of the range, which gives the first and last day to
  // offer.
  calendar_.show(dayNear(date_ ? reader().toShownDay(*date_) : today()), dayNear(DateTime::min()),
                 dayNear(DateTime::max()));
  popup_.open(*this, area());
}

void RyDateTimeCtrl::chooseDay(Day day) {
  // The time of day is kept if the layout shows one: 14:30 stays 14:30 on the chosen day.
  // Otherwise the day starts at midnight.
  const std::chrono::seconds time = date_ && reader().form().namesTime()
                                        ? *date_ - std::chrono::floor<std::chrono::days>(*date_)
                                        : 0s;
  // fromShownDay undoes the toShownDay applied on opening, and only then is the range applied.
  // Choosing the date already set reports no change but still closes the calendar.
  if (enter(range_.nearest(reader().fromShownDay(day + time)))) {
    setText(getDisplayText());
    changed();
  }
  closeCalendar();
}

void RyDateTimeCtrl::closeCalendar() {
  popup_.close();
  // A copy is called, so the callback may replace onCloseUp or destroy the field.
  if (const std::function<void()> tell = onCloseUp) tell();
}

void RyDateTimeCtrl::focusChanged(bool has) {
  if (!has) popup_.close();
  Edit::focusChanged(has);
}

// Input

std::optional<app::DatePart> RyDateTimeCtrl::partAtCaret() const {
  const auto parts = reader().form().partsOf(text());
  if (!parts) return {};
  // The first part that ends at or after the caret is taken. In "20.05.2024", position 2 still
  // belongs to the day and position 3 to the month; beyond all parts the last one counts.
  const auto found = std::ranges::find_if(*parts, [&](const auto& part) {
    return buffer().selectionStart() <= part.start + part.length;
  });
  return found == parts->end() ? parts->back() : *found;
}

void RyDateTimeCtrl::mark(const app::DatePart& part) {
  buffer().select(part.start, part.start + part.length);
}

void RyDateTimeCtrl::step(int count) {
  // The part is found before `store`, which can rewrite the text and move the caret.
  const std::optional<app::DatePart> part = partAtCaret();
  if (store()) return;
  // Without a date, the first step only fills in today, in either direction.
  const DateTime next =
      date_ && part ? stepped(*date_, part->unit, count) : date_.value_or(today());
  if (!enter(range_.nearest(next))) return;
  setText(getDisplayText());
  // The new text may have its parts in other places, so the same unit is looked up again and
  // marked. This lets repeated steps act on one part.
  for (const auto& one : reader().form().partsOf(text()).value_or(std::vector<app::DatePart>())) {
    if (part && one.unit == part->unit) mark(one);
  }
  changed();
}

bool RyDateTimeCtrl::keyDown(const Input& input) {
  if (isCalendarOpen()) {
    const bool closes = input.key == Key::escape || input.key == Key::tab || opensDropDown(input);
    closes ? closeCalendar() : void(calendar_.keyDown(input));
    // Tab closes the calendar but is reported as unhandled, so it can still move the focus. Other
    // keys are consumed while the calendar is open.
    return input.key != Key::tab;
  }
  if (opensDropDown(input)) {
    openCalendar();
  } else if ((input.key == Key::up || input.key == Key::down) && !input.held.alt) {
    step(input.key == Key::up ? 1 : -1);
  } else {
    return Edit::keyDown(input);
  }
  return true;
}

// Typed text is swallowed while the calendar is open, so the field cannot change beneath it.
bool RyDateTimeCtrl::type(TextView text) { return isCalendarOpen() || Edit::type(text); }

void RyDateTimeCtrl::press(const Input& input) {
  if (!buttonArea().contains(input.at)) return Edit::press(input);
  // Without a calendar the button is split at half height: in a field 30 high, y = 14 steps up and
  // y = 15 steps down.
  namesDate() ? openCalendar() : step(input.at.y < bounds().height / 2 ? 1 : -1);
}

void RyDateTimeCtrl::release(const Input& input) {
  Edit::release(input);
  // A selection made by dragging is kept; only a plain click marks the part it hits.
  if (buttonArea().contains(input.at) || buffer().hasSelection()) return;
  if (const auto part = partAtCaret()) mark(*part);
}

void RyDateTimeCtrl::doubleClick(const Input& input) {
  // On the button, the second of two quick clicks counts as another press, so two steps result.
  buttonArea().contains(input.at) ? press(input) : Edit::doubleClick(input);
}

bool RyDateTimeCtrl::wheel(const Input& input) {
  // Without the focus the wheel is left unhandled, so scrolling across the field does not change
  // its date.
  if (!hasFocus() || isCalendarOpen() || input.notches == 0) return false;
  step(input.notches < 0 ? 1 : -1);
  return true;
}

// The picture

bool RyDateTimeCtrl::namesDate() const { return reader().form().namesDate(); }

// Wide enough for the longest names.
Size RyDateTimeCtrl::naturalSize() const {
  // 20 September 2000 is a Wednesday, which has the longest English month and weekday names, and
  // its day and hour take two digits each.
  const Text longest = show(Day(2000y / 9 / 20) + 20h);
  return {measureText(longest, theme().font).width + theme().scaled(14) + buttonWidth(),
          theme().fieldHeight()};
}

void RyDateTimeCtrl::paint(Graphics& graphics) {
  Edit::paint(graphics);
  if (namesDate()) {
    drawIcon(graphics, *this, Icon::calendar, buttonArea(),
             isEnabled() ? Theme::kSoftInk : Theme::kDisabledInk);
    return;
  }
  Rect arrow = inset(buttonArea(), 0, 2);
  // The two arrows share the height, matching the halves that `press` tells apart.
  arrow.height /= 2;
  drawDropArrow(graphics, theme(), arrow, isEnabled(), true);
  arrow.y += arrow.height;
  drawDropArrow(graphics, theme(), arrow, isEnabled());
}

}  // namespace ui
