/*
 * Fills tables of date texts with default words and writes dates and durations with the words of
 * such a table. timeToString walks through the tokens of the format: wordOf looks up names, while
 * durationOf writes signs and the parts of the distance to a reference time. The table is the
 * given one or comes from the owner. The only state kept between calls, apart from the owner, is
 * the cache of months that need a fourth letter.
 */
#include "engine/scales/date_text.h"

#include <algorithm>
#include <string>

#include "engine/core/chart/chart.h"
#include "engine/core/data/data_container.h"
#include "foundation/core/format_number.h"

namespace engine {
namespace {

constexpr std::size_t kShortMonth = 3;  // letters, "MMM"

// Each part is what is left after the divisors before it, modulo its own.
KlString durationPart(const YcDataContainer& table, int part, Seconds duration, int digits) {
  // With divisors 60, 60 and 24, a duration of 3725 has the parts 5, 2 and 1: 3725 % 60, then 62 %
  // 60, then 1 % 24.
  Seconds value = 0;
  for (int i = 0; i <= part; ++i) {
    const int32_t divisor = table.getLongValue(DateTextEntry::divisor(i));
    // A divisor of 0 or less is passed over, which avoids dividing by 0; a part whose own divisor
    // is such stays 0.
    if (divisor <= 0) continue;
    if (i == part) value = duration % static_cast<Seconds>(divisor);
    duration /= static_cast<Seconds>(divisor);
  }
  return KlString(formatNumber("%0" + std::to_string(digits) + "u", int64_t{value}));
}

}  // namespace

void fillDefaultDateTexts(YcStoredDC& table, Language language) {
  const bool german = language == Language::german;
  for (int month = 1; month <= 12; ++month) {
    table.setStringValue(DateTextEntry::month(month), getMonthName(month, language));
  }
  for (int day = 1; day <= 7; ++day) {
    table.setStringValue(DateTextEntry::weekday(day), getDayName(day, language));
  }
  constexpr const char16_t* quarters[][2] = {{u"1st Quarter", u"1. Quartal"},
                                             {u"2nd Quarter", u"2. Quartal"},
                                             {u"3rd Quarter", u"3. Quartal"},
                                             {u"4th Quarter", u"4. Quartal"}};
  for (int quarter = 1; quarter <= 4; ++quarter) {
    // The bool picks the column: 0 is English, 1 German.
    table.setStringValue(DateTextEntry::quarter(quarter), quarters[quarter - 1][german]);
  }
  table.setStringValue(DateTextEntry::week, german ? u"KW" : u"Week");
  table.setStringValue(DateTextEntry::hour, german ? u"Uhr" : u"o'clock");
  table.setStringValue(DateTextEntry::am, u"am");
  table.setStringValue(DateTextEntry::pm, u"pm");
  // With 10 for each divisor the parts are the decimal digits of the duration, lowest first: 1234
  // gives 4, 3, 2, 1.
  for (int entry = DateTextEntry::divisor(0); entry < DateTextEntry::count; ++entry) {
    table.setTimeValue(entry, 10);
  }
}

YcDateFormat::YcDateFormat(KlSystem* system, std::u16string_view text, KlObject* owner,
                           bool isParseFormat)
    : KlDateFormat(system, text, isParseFormat), owner_(owner) {}

// A chart answers for itself; any other owner leads to the texts in the settings. Null without an
// owner, and then timeToString leaves the writing to the base.
const YcDataContainer* YcDateFormat::ownersTable() const {
  if (const auto* const chart = dynamic_cast<const YcChart*>(owner_)) return chart->getDateTexts();
  return owner_ ? dynamic_cast<const YcDataContainer*>(settings().calendarTexts.get()) : nullptr;
}

KlString YcDateFormat::timeToString(Seconds time, const YcDataContainer* table, Seconds reference,
                                    Seconds shownAs) const {
  if (time == 0) return {};
  if (shownAs == 0) shownAs = time;
  if (!table) table = ownersTable();
  if (!table) return timeToString(shownAs);

  FlowingText flowing = beginFlowingText(shownAs, true);
  while (getTokenKind(flowing)) {
    const DateToken& token = getTemplate().tokens[flowing.token];
    // Depends on the order of DateField: words stand before `sign`, durations from there on, and
    // longDate is the one word among the later fields.
    const bool isWord = token.field < DateField::sign || token.field == DateField::longDate;
    // Words follow `shownAs`, which flowing.time was made from; durations take the real time.
    const KlString text = isWord ? wordOf(token.field, flowing.time, *table)
                                 : durationOf(token, time, reference, *table);
    const std::size_t start = flowing.text.size();
    appendTokenText(flowing, text);
    const bool isShortMonth =
        token.field == DateField::month && !token.isPrefixed && token.length == kShortMonth;
    // text has a fourth letter whenever this is true: for a name of three letters both counts in
    // needsFourthLetter are equal.
    if (isShortMonth && needsFourthLetter(flowing.time.date.month, *table))
      flowing.text.insert(start + kShortMonth, 1, text.view()[kShortMonth]);
  }
  return KlString(flowing.text);
}

// A fourth letter where it tells a month from one that begins alike: "juin" and "juil".
bool YcDateFormat::needsFourthLetter(int month, const YcDataContainer& table) const {
  AlikeMonths& known = alikeMonths_;
  // The cache holds one table, known by its number and write count, so any write to the table or a
  // change of table has the letters worked out again.
  if (known.table != table.getNumber() || known.written != table.getWriteCount()) {
    known = {table.getNumber(), table.getWriteCount(), {}};
    std::array<std::u16string, 12> names;
    for (int index = 0; index < 12; ++index)
      names[index] = table.getSubString(DateTextEntry::month(index + 1));
    const auto countSame = [&](const std::u16string& name, std::size_t letters) {
      return std::ranges::count_if(names, [&](const std::u16string& other) {
        return other.starts_with(name.substr(0, letters));
      });
    };
    for (int index = 0; index < 12; ++index) {
      const std::u16string& name = names[index];
      // "jui" begins two names but "juin" only one, so the fourth letter helps. Names that are
      // still alike after four letters gain nothing and stay short.
      known.needLetter[index] = countSame(name, kShortMonth + 1) < countSame(name, kShortMonth);
    }
  }
  return known.needLetter[month - 1];
}

bool YcDateFormat::names(DateField field) const {
  return std::ranges::find(getTemplate().tokens, field, &DateToken::field) !=
         getTemplate().tokens.end();
}

KlString YcDateFormat::wordOf(DateField field, const LocalTime& time,
                              const YcDataContainer& table) const {
  switch (field) {
    case DateField::quarter:
      return table.getSubString(DateTextEntry::quarter(quarterOf(time.date.month)));
    case DateField::month:
      return table.getSubString(DateTextEntry::month(time.date.month));
    case DateField::week:
      return table.getSubString(DateTextEntry::week);
    case DateField::day:
      return table.getSubString(DateTextEntry::weekday(dayOfWeek(time.day)));
    case DateField::hour:
      return table.getSubString(DateTextEntry::hour);
    case DateField::hourOfTwelve:
      // Hour 0 is am and hour 12 is pm.
      return table.getSubString(time.hour < 12 ? DateTextEntry::am : DateTextEntry::pm);
    case DateField::longDate:
      return KlString(writeLongDate(time, wordOf(DateField::day, time, table),
                                    wordOf(DateField::month, time, table)));
    default:
      return {};
  }
}

// The day on which the clocks change counts as a whole one.
Seconds YcDateFormat::distanceOf(Seconds time, Seconds reference) const {
  // Without a reference the time is itself the duration.
  if (reference == 0) return time;
  const LocalClock& clock = settings().clock;
  // Put in order so that the distance is never negative by direction; durationOf writes the sign
  // on its own.
  const auto [from, to] = std::minmax(time, reference);
  return clock.getLocalSeconds(to) - clock.getLocalSeconds(from);
}

KlString YcDateFormat::durationOf(const DateToken& token, Seconds time, Seconds reference,
                                  const YcDataContainer& table) const {
  if (token.field == DateField::sign)
    return time > reference ? u"+" : time < reference ? u"-" : u"";
  if (token.field == DateField::minus) return time < reference ? u"-" : u"";
  if (token.field < DateField::counter0) return {};
  // The field's place after counter0 is the index of the part, and the token's length without its
  // "C" the number of digits: "C00" writes part 0 with two.
  return durationPart(table, static_cast<int>(token.field) - static_cast<int>(DateField::counter0),
                      distanceOf(time, reference), static_cast<int>(token.length) - 1);
}

}  // namespace engine
