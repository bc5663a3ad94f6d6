/*
 * Supplies the words in which dates are written, and reads the dates that people type.
 * fillDateTexts() lays out the container from the configuration, and supplyDateTexts() then goes
 * over the same entries, so the order of words has to agree between the two tables here.
 * TypedDates works from the other end: it has the engine write sample dates to learn the words in
 * use, then tries a typed text against the form of its place and some others. formToEdit() uses it
 * to test whether a form can be read back.
 */
#include "app/settings/date_texts.h"

#include <algorithm>

#include "app/base/configuration/ini_file.h"
#include "app/base/dates/date_time.h"
#include "app/base/dates/ole_date.h"
#include "app/base/texts/comma_list.h"
#include "app/base/texts/resource_text.h"
#include "app/base/texts/text_entry_handler.h"
#include "app/settings/client.h"
#include "app/settings/global_data.h"
#include "app/settings/master_settings.h"
#include "app/settings/settings_data.h"
#include "app/settings/tools.h"
#include "foundation/core/characters.h"
#include "wrapper/data.h"

namespace app {
namespace {

constexpr int kJanuaryText = 10311;
constexpr int kMondayText = 10331;
constexpr int kQuartersText = 13308;
constexpr int kCalendarWeekText = 13309;
constexpr int kHourText = 13310;
constexpr int kAmPmText = 13311;

enum class BuiltIn { textEach, oneList };

// Words of one kind. They follow each other in the container as they do here.
struct Words {
  TextView key;
  int count;
  int builtInText;
  BuiltIn form;
};
// The order of the rows fixes the entries: months are 0 to 11, weekdays 12 to 18, quarters 19 to
// 22, then week, hour and the two of AmPmNames at 25 and 26. The radixes follow from 27.
constexpr Words kDateWords[] = {
    {u"MonthNames", 12, kJanuaryText, BuiltIn::textEach},
    {u"WeekDayNames", 7, kMondayText, BuiltIn::textEach},
    {u"QuarterNames", 4, kQuartersText, BuiltIn::oneList},
    {u"CalendarWeekName", 1, kCalendarWeekText, BuiltIn::oneList},
    {u"HourName", 1, kHourText, BuiltIn::oneList},
    {u"AmPmNames", 2, kAmPmText, BuiltIn::oneList},
};
constexpr int kRadixes = 10;
constexpr int kDecimal = 10;

// How many entries the application knows under each of its contexts, counted on from the first.
constexpr int kFirstWordContext = 2200;
// The two words of AmPmNames have a context each, 2205 and 2206, hence seven counts for six rows.
// Both tables have to add up to the same 27 entries.
constexpr int kWordsPerContext[] = {12, 7, 4, 1, 1, 1, 1};

Text builtInWord(const Words& words, int index) {
  if (words.form == BuiltIn::oneList) {
    return KlBATool::getSubStringWithDefault(loadString(words.builtInText), index);
  }
  const TextView text = loadString(words.builtInText + index);
  // Only the part before the first semicolon counts. Without one, find() gives npos and the whole
  // text is taken.
  return Text(text.substr(0, text.find(u';')));
}

// The words of the engine's dates, found by having it write some.
std::shared_ptr<const DateWords> shownDateWords(const RyClient& client) {
  using Unit = foundation::DateField;
  constexpr uint32_t kDay = 24 * 60 * 60, kFirst = 400 * kDay;
  DateWords words = *englishAndGermanDateWords();
  // Marked before the engine's own words are added, so that only the English and German ones carry
  // the mark.
  for (DateWord& word : words) word.isForeign = true;
  const auto add = [&](uint32_t seconds, TextView format, Unit unit, int value = 0) {
    Text word = RyTool::dateULongToShownString(client, seconds, format);
    if (!word.empty()) words.push_back({std::move(word), unit, value});
  };
  // No month is shorter than 28 days, so these 14 samples skip none. Some month comes up twice,
  // which only adds its word again.
  for (uint32_t day = kFirst; day < kFirst + 366 * kDay; day += 28 * kDay) {
    const int month = toInt(RyTool::dateULongToShownString(client, day, u"MM"));
    add(day, u"TM", Unit::month, month);
    add(day, u"TQ", Unit::quarter);
  }
  for (uint32_t day = kFirst; day < kFirst + 7 * kDay; day += kDay) {
    const auto date = std::chrono::floor<std::chrono::days>(
        fromOleDate(client.seconds2DATE(day)).value_or(std::chrono::local_seconds()));
    add(day, u"TD", Unit::day, static_cast<int>(std::chrono::weekday(date).iso_encoding()));
  }
  add(kFirst, u"TW", Unit::week);
  add(kFirst, u"Th", Unit::hour);
  // One sample in each half of the day: 21600 seconds after kFirst for value 0, and 64800 for
  // value 1.
  for (const uint32_t half : {0, 1})
    add(kFirst + (2 * half + 1) * kDay / 4, u"TH", Unit::hourOfTwelve, static_cast<int>(half));
  return std::make_shared<const DateWords>(std::move(words));
}

// Who calls October "10月" writes it before the day, with points, too.
bool hasNumberedMonths(const DateWords& words) {
  return std::ranges::any_of(words, [](const DateWord& word) {
    return word.unit == foundation::DateField::month && isDigit(word.text.front()) &&
           foundation::isLetter(word.text.back());
  });
}

}  // namespace

Text writeShownDate(RyGlobalDataHolder& holder, std::chrono::local_seconds date, TextView format) {
  const RyClient& client = holder.getGfClient();
  // DATE2Seconds() gives 0 for a date outside the engine's time base, which leads to the plain
  // formatting below.
  if (const uint32_t seconds = client.DATE2Seconds(toOleDate(date).value_or(0)))
    return RyTool::dateULongToShownString(client, seconds, format);
  KlBADateTime plain;
  plain.setLocalTime(date);
  Text text;
  plain.formatDateString(text, format);
  return text;
}

namespace {

// It is read again, and tells its day.
bool canBeTyped(RyGlobalDataHolder& holder, TextView form) {
  // Day 24 can't be taken for a month, and 14 hours show whether a form loses the half of the day.
  constexpr std::chrono::local_seconds kSample =
      std::chrono::local_days(std::chrono::year(2027) / 12 / 24) + std::chrono::hours(14);
  const TypedDates typed(holder, form);
  const bool hidesTime = !typed.ofPlace().form().namesTime();
  const auto date = hidesTime ? std::chrono::floor<std::chrono::days>(kSample) : kSample;
  // The sample is also passed as the former date, which fills in whatever the text leaves out. A
  // form without a day could therefore pass the comparison, so tellsDays() is asked as well.
  return typed.ofPlace().form().tellsDays() &&
         typed.read(writeShownDate(holder, date, form), date) == std::optional(date);
}

}  // namespace

Text formToEdit(RyGlobalDataHolder& holder, TextView shown) {
  for (const Text& form : {Text(shown), holder.getSettingsData().getDateOutputFormat(
                                            RyGetDateOutputFormatEnum::wholeDate)}) {
    if (canBeTyped(holder, form)) return form;
  }
  return u"DD.MM.YYYY";
}

Text formWithTime(TextView form, std::chrono::local_seconds date) {
  // Rounding down keeps the time of day from being negative, also before 1970. With DD.MM.YYYY,
  // 14:30:00 adds " hh:mm", 14:30:15 adds " hh:mm:ss", and midnight adds nothing.
  const std::chrono::seconds time = date - std::chrono::floor<std::chrono::days>(date);
  Text whole(form);
  if (time.count() == 0 || DateReader(form).form().namesTime()) return whole;
  return whole + (time % std::chrono::minutes(1) == time.zero() ? u" hh:mm" : u" hh:mm:ss");
}

int firstYearOfDates(const RyGlobalDataHolder& holder) {
  // A negative base year stands for none; 0 is taken as it is.
  const int baseYear = holder.getMasterSettingsData().getGenBaseYear();
  return baseYear < 0 ? DateReader::kUsualFirstYear : baseYear;
}

// Each object built this way gathers the words anew, for which the engine writes more than fifty
// texts. formToEdit() builds one for each form it tests.
TypedDates::TypedDates(RyGlobalDataHolder& holder, TextView form, TextView formOfField)
    : TypedDates(form, formOfField, firstYearOfDates(holder), shownDateWords(holder.getGfClient()),
                 foundation::Language(int(holder.getGfClient().get(ClientAttr::language)))) {}

TypedDates::TypedDates(TextView form, TextView formOfField, int firstYear,
                       const std::shared_ptr<const DateWords>& words, foundation::Language language)
    : ofPlace_(form, firstYear, words, language) {
  const DateForm& place = ofPlace_.form();
  const auto add = [&](TextView format) {
    // If the place shows a time, the other forms have to take one too: beside "DD.MM.YY hh:mm", a
    // field's MM/DD/YYYY becomes "MM/DD/YYYY hh:mm".
    const bool lacksTime = place.namesTime() && !DateReader(format).form().namesTime();
    others_.emplace_back(Text(format) + (lacksTime ? u" hh:mm" : u""), firstYear, words, language);
  };
  if (!formOfField.empty()) add(formOfField);
  if (!place.hasDayFirstWithPoints()) return;
  using Unit = foundation::DateField;
  const bool showsDayFirst = place.has(Unit::month) && place.has(Unit::day) && place.hasDayFirst();
  // The order matters, since read() takes the first form that yields a date. With MM.DD. in front,
  // "4.5." is 5 April; without it, 4 May.
  if (hasNumberedMonths(*words) && !showsDayFirst) add(u"MM.DD.");
  add(u"DD.MM.");
}

std::optional<TypedDates::Time> TypedDates::read(TextView text, std::optional<Time> former) const {
  const DateForm& place = ofPlace_.form();
  // A time of day that the place hides is gone, whichever form the new text has.
  if (former && !place.namesTime()) {
    // The day is cut off as the place shows it and then converted back, since shown and meant day
    // can differ. Without this, a hidden 14:30 in the former date would be carried into the new
    // one.
    const Time shown = ofPlace_.toShownDay(*former);
    former = ofPlace_.fromShownDay(std::chrono::floor<std::chrono::days>(shown));
  }
  const auto readBy = [&](const DateForm& form) {
    return former ? ofPlace_.readChange(*former, text, form) : ofPlace_.read(text, form);
  };
  // A text that fits the place is settled here, even if it yields no date; the other forms aren't
  // asked then.
  if (place.couldWrite(text) || place.isDividedLike(text, /*mayLackYear=*/true))
    return readBy(place);
  for (const DateForm& form : others_) {
    if (!form.isDividedLike(text)) continue;
    if (const std::optional<Time> date = readBy(form)) return date;
  }
  return readBy(place);
}

void fillDateTexts(GfDataContainer& texts, KlBAIniFile& ini) {
  ini.setSection(u"RibbonTextEntry");
  int entry = 0;
  for (const Words& words : kDateWords) {
    const Text configured = ini.readString(words.key);
    for (int i = 0; i < words.count; ++i) {
      // A single word is taken whole, while several are split from one list. Each empty one is
      // replaced by itself, so a list with only three months still leaves nine built-in names.
      const Text word =
          words.count == 1 ? configured : KlBATool::getSubStringWithDefault(configured, i);
      texts.writeEntry(entry++, word.empty() ? builtInWord(words, i) : word);
    }
  }
  for (int i = 0; i < kRadixes; ++i) {
    // The first call starts the list and the later ones continue it, so the order of reading has
    // to stay. A negative number becomes 10.
    const int radix = i == 0 ? ini.readFirstSubInt(u"NumeralSystemRadixes") : ini.readNextSubInt();
    texts.writeEntry(entry++, radix < 0 ? kDecimal : radix);
  }
}

void supplyDateTexts(GfDataContainer& texts, const KlBATextEntryHandler& application) {
  int context = kFirstWordContext;
  int entry = 0;
  for (const int count : kWordsPerContext) {
    // The index starts at 0 in each context while the entry runs on: the third weekday is index 2
    // of context 2201, but entry 14. The present word is handed over, and written back only if the
    // application answers with true.
    for (int i = 0; i < count; ++i, ++entry) {
      Text word = texts.readEntry(entry).value_or(Text());
      if (application.retrieveSuppliedText(context, i, word)) texts.writeEntry(entry, word);
    }
    ++context;
  }
}

}  // namespace app
