/*
 * Shows the intervals of a calendar or profile in a dialog whose columns depend on the owner's
 * type. The constructor reads that type and hands it to intervals(), which puts the profile column
 * first, then the columns for the period, then those for the look. The cells read and write slots
 * of the RyInterval itself, and checks on them keep days within their months and starts before
 * ends. startAnew serves the type columns of calendars and profiles, and resets an owner whose
 * type has changed.
 */
#include "ui/elements/calendars/interval_dialog.h"

#include <algorithm>

#include "app/base/dates/date_time.h"
#include "app/base/messenger.h"
#include "app/base/texts/resource_text.h"
#include "app/calendars/calendar_handler.h"
#include "app/model/document/project.h"
#include "app/settings/date_texts.h"
#include "app/settings/global_data.h"
#include "app/settings/master_settings.h"
#include "ui/elements/calendars/profiles.h"
#include "ui/elements/calendars/texts.h"

namespace ui {
namespace {

using app::ElementType;
using app::IntervalType;
using app::RyCalendar;
using app::RyInterval;
using In = Column<RyInterval>;

// A profile says all there is to say of such a period.
bool isPlain(RyInterval& interval) { return !interval.namesProfile(); }

// The profile

Choices<Text> profileNames(EditContext& context, RyCalendar& calendar, IntervalType type) {
  // The choices are built by a function that holds context and calendar by reference, so both have
  // to outlive the column.
  return Choices<Text>([&context, &calendar, type] {
           RyCalendar& global = context.project().getCalendarHandler().getGlobalCalendar();
           std::vector<Choice<Text>> all;
           // The calendar's own profiles come before the global ones, and a name that is already
           // listed is skipped. If both have a profile "Night", it appears once, provided that its
           // type may apply here.
           for (RyCalendar* const owner : {&calendar, &global}) {
             for (const auto& listed :
                  context.offer(owner->getProfileHandler().getElementList(), owner)) {
               const Text& name = listed->getName();
               if (mayApply(type, static_cast<const app::RyProfile&>(*listed).getType()) &&
                   !std::ranges::count(all, name, &Choice<Text>::value)) {
                 all.push_back({name, name});
               }
             }
           }
           return all;
         })
      .with(u"<Working time>", RyInterval::kWork)
      .with(u"<Nonworking time>", RyInterval::kNonWork);
}

// From the intervals of a calendar the user can get to its profiles. From those of a profile that
// would be the very list that is being edited.
In profileColumn(EditContext& context, RyCalendar& calendar, IntervalType type) {
  // choose() gives nothing after a cancel or when the name is still the same. The interval then
  // stays as it is, and false reports that nothing was changed.
  const auto chooseProfile = [&context, &calendar](RyInterval& interval) {
    const std::optional<Text> chosen =
        RyProfileAssignmentDialog(context, calendar, interval.getProfileName()).choose();
    if (chosen) interval.setString(RyInterval::kProfileName, *chosen);
    return chosen.has_value();
  };
  const In column = In::choice(u"Profile", text(RyInterval::kProfileName, RyInterval::kWork),
                               profileNames(context, calendar, type))
                        .width(140);
  const bool isOfCalendar = type == IntervalType::dates || type == IntervalType::shiftDates;
  return isOfCalendar ? column.button(chooseProfile) : column;
}

// Days of the year

int daysIn(const Text& month) {
  // The lists of months by category decide: a month in category "1" has 31 days, one in "0" has
  // 30, and any other gets 29, since no year is known that could rule out a leap day. An empty
  // month allows 31, so that a day can be chosen before its month.
  const auto isListed = [&](TextView category) {
    return std::ranges::count(textChoices(kMonths, category).list(), month, &Choice<Text>::value) >
           0;
  };
  return month.empty() || isListed(u"1") ? 31 : isListed(u"0") ? 30 : 29;
}

In monthColumn(TextView heading, app::Slot month, app::Slot day) {
  return In::choice(heading, text(month), textChoices(kMonths).with(u"", {}))
      .offersIf([day](RyInterval& interval, const CellContent& name) {
        // A month is offered only if the day chosen beside it fits. With day 31, the months of 30
        // days are left out.
        const int days = daysIn(std::get<Text>(name));
        return interval.getInt(day) <= (days < 30 ? 28 : days);
      })
      .width(100);
}

In dayColumn(TextView heading, app::Slot day, app::Slot month) {
  std::vector<Choice<Text>> days;
  for (int number = 1; number <= 31; ++number) {
    days.push_back({app::toText(number), app::toText(number)});
  }
  return In::choice(heading, text(day), Choices<Text>(std::move(days)).with(u"", {}))
      .offersIf([month](RyInterval& interval, const CellContent& number) {
        // The counterpart of the check in monthColumn: once a month of 30 days is chosen, day 31
        // is no longer offered.
        return app::toInt(std::get<Text>(number)) <= daysIn(interval.getString(month));
      })
      .width(110);
}

// Times of a day

constexpr TextView kSomeDay = u"01.01.1990;";

// The stored "08,30,00" as the date that a picker takes, and back. A day ends at 24:00:00.
In timeColumn(TextView heading, app::Slot slot) {
  const bool isEnd = slot == RyInterval::kEnd;
  const auto asDate = [slot, isEnd](RyInterval& interval) -> Value<Text> {
    return {[&interval, slot] {
              Text time = app::replaceAll(interval.getString(slot), u",", u":");
              // The picker gets the end of a day as midnight. An end stored as "24,00,00" becomes
              // "24:00:00", then "00:00:00", and goes out as "01.01.1990;00:00:00;".
              if (time == u"24:00:00") time = u"00:00:00";
              return Text(kSomeDay) + time + u";";
            },
            [&interval, slot, isEnd](const Text& date) {
              // The time stands between the first and the second semicolon: "01.01.1990;08:30:00;"
              // gives "08:30:00", which is stored as "08,30,00". Without a second semicolon the
              // rest of the text is taken.
              const std::size_t start = date.find(u';') + 1;
              Text time = date.substr(start, date.find(u';', start) - start);
              // Midnight as an end means the end of the day, so it is turned back into 24:00:00.
              // As a start it stays 00:00:00.
              if (isEnd && time == u"00:00:00") time = u"24:00:00";
              interval.setString(slot, app::replaceAll(time, u":", u","));
            }};
  };
  return In::date(heading, asDate, u"hh:mm:ss", ColumnKind::time)
      .shownBy([isEnd](const CellContent& date) {
        // Skips the 11 characters of the day with its semicolon and takes the 8 of hh:mm:ss. This
        // needs dates of the same length as kSomeDay.
        const Text time = std::get<Text>(date).substr(kSomeDay.size(), 8);
        return isEnd && time == u"00:00:00" ? Text(u"24:00:00") : time;
      })
      .width(110);
}

// Dates

using StoredDate = std::optional<std::chrono::local_seconds>;

// A date that would turn the interval around is refused.
bool keepsOrder(EditContext& context, RyInterval& interval, app::Slot slot, const Text& to) {
  constexpr int kStartNotBeforeEnd = 15182, kEndNotAfterStart = 15183;
  // Uses the new text for the slot being edited and the stored one for the other, so that the
  // interval is judged as it would be after the change.
  const auto dateIn = [&](app::Slot one) -> StoredDate {
    const Text& text = one == slot ? to : interval.getString(one);
    if (text.empty()) return std::nullopt;
    return app::KlBADateTime(text, app::kDefaultDateFormat).getLocalTime();
  };
  const StoredDate start = dateIn(RyInterval::kStart), end = dateIn(RyInterval::kEnd);
  // An interval that is open on either side cannot be turned around and passes. Equal dates are
  // refused as well, so an interval with both dates always has some length.
  if (!start || !end || *start < *end) return true;
  app::RyGlobalDataHolder& holder = context.holder();
  const bool isStart = slot == RyInterval::kStart;
  // The message shows the date that was just refused, not the one that it collides with.
  app::KlBAMessenger::showError(app::formatText(
      holder.getText(isStart ? kStartNotBeforeEnd : kEndNotAfterStart),
      {app::writeShownDate(holder, isStart ? *start : *end,
                           holder.getMasterSettingsData().getGenDateInputFormat())}));
  return false;
}

In dateColumn(EditContext& context, TextView heading, app::Slot slot, ColumnKind kind) {
  const Text& format = context.holder().getMasterSettingsData().getGenDateInputFormat();
  return In::date(heading, text(slot), format, kind)
      .allowedIf([&context, slot](RyInterval& interval, const CellContent& date) {
        return keepsOrder(context, interval, slot, std::get<Text>(date));
      })
      .width(140);
}

// The same slots hold different things depending on the type: kStart and kEnd are weekdays, times
// of day or dates. That is why the intervals of one type cannot be read as those of another, and
// why a change of type starts anew.
Columns<RyInterval> periodColumns(EditContext& context, IntervalType type) {
  const auto weekdays = textChoices(kWeekdays).with(u"", {});
  switch (type) {
    case IntervalType::daysOfYear:
      return {dayColumn(u"Day in month (Start)", RyInterval::kStartDay, RyInterval::kStartMonth),
              monthColumn(u"Month (Start)", RyInterval::kStartMonth, RyInterval::kStartDay),
              dayColumn(u"Day in month (End)", RyInterval::kEndDay, RyInterval::kEndMonth),
              monthColumn(u"Month (End)", RyInterval::kEndMonth, RyInterval::kEndDay)};
    case IntervalType::weekdays:
      return {In::choice(u"Weekday (Start)", text(RyInterval::kStart), weekdays).width(110),
              In::choice(u"Weekday (End)", text(RyInterval::kEnd), weekdays).width(110)};
    case IntervalType::timeOfDay:
      return {timeColumn(u"Time (Start)", RyInterval::kStart),
              timeColumn(u"Time (End)", RyInterval::kEnd)};
    case IntervalType::shift:
      return {
          In::spin(u"Duration", number(RyInterval::kDuration), {.minimum = 1, .maximum = 100000})
              .enabledIf(isPlain)
              .width(90),
          In::choice(u"Time unit", text(RyInterval::kDurationUnit, u"YC_HOUR"),
                     textChoices(kDurationUnits))
              .enabledIf(isPlain)
              .width(110),
          In::edit(u"Text", text(RyInterval::kShiftText)).enabledIf(isPlain).width(120)};
    case IntervalType::shiftDates:
    case IntervalType::dates:
      // The end may be left out, which makes an interval without an end. keepsOrder accepts that,
      // because it compares only when both dates are there.
      return {dateColumn(context, u"Start", RyInterval::kStart, ColumnKind::dateTime),
              dateColumn(context, u"End", RyInterval::kEnd, ColumnKind::dateTimeOrNone)};
  }
  // A type without a case above gets no columns for a period, only the profile column and those
  // for the look.
  return {};
}

// The returned kind keeps references to context and calendar, so both have to live as long as the
// list that uses it.
ElementKind intervals(EditContext& context, RyCalendar& calendar, IntervalType type) {
  return {
      .type = ElementType::interval,
      .subType = int(type),
      .columns = [&context, &calendar, type](RyEditorHelper& list) {
        Columns<RyInterval> columns = periodColumns(context, type);
        // Goes in front of the period columns, since a chosen profile disables the columns marked
        // with isPlain.
        columns.insert(columns.begin(), profileColumn(context, calendar, type));
        const auto look = [](RyInterval& interval) { return interval.getHighlight(); };
        columns.push_back(In::check(u"Use graphical attributes", yesNo(RyInterval::kUseHighlight))
                              .enabledIf(isPlain));
        columns.push_back(In::pattern(u"Pattern", look).enabledIf(isPlain).width(80));
        columns.push_back(In::line(u"Line type", look).orNoLine().enabledIf(isPlain).width(80));
        // Joins the typed columns to the rows of the list. The cast holds because a list of this
        // kind contains intervals only.
        return bound<RyInterval>(
            columns, [&list](int row) { return static_cast<RyInterval*>(list.getElement(row)); });
      }};
}

}  // namespace

TypeChange startAnew() {
  using Owner = app::RyCalendarAndProfileBase;
  return {.losesSettings =
              [](app::RyAttribute& owner) {
                // Only intervals count as settings that a new type would lose. An owner without
                // any has nothing to warn about.
                return !static_cast<Owner&>(owner).getIntervalHandler().isEmpty();
              },
          .afterwards =
              [](app::RyAttribute& owner) {
                // The name is copied before setDefaults and put back after it, so that the reset
                // does not cost the owner its name and others can still refer to it. The subtype
                // read here is already the new one, so the defaults fit the new type.
                const Text name = owner.getName();
                owner.setDefaults(owner.getElementSubType());
                owner.setName(name);
              }};
}

// The calendar supplies the profiles that can be named, the owner the intervals that are listed;
// for a calendar's own intervals both are the same object. The owner's subtype is cast straight to
// IntervalType, so the numbers of the calendar and profile types have to agree with that enum. It
// is read once, when the dialog is built.
RyIntervalAssignmentDialog::RyIntervalAssignmentDialog(EditContext& context, RyCalendar& calendar,
                                                       app::RyCalendarAndProfileBase& owner)
    : KlBADialog(context.dialog,
                 context.textOf(kAdministrateElements, ElementType::interval) + u" \"" +
                     owner.getName() + u"\"",
                 DialogId::intervals, {.help = true}),
      intervals_(
          context, intervals(context, calendar, IntervalType{owner.getElementSubType()}),
          [&owner] { return &owner; },
          [](app::RyAttribute& own) -> app::RyHandler& {
            return static_cast<app::RyCalendarAndProfileBase&>(own).getIntervalHandler();
          }) {}

}  // namespace ui
