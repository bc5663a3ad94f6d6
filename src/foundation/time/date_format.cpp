/*
 * Writes times by a parsed template, either at once with timeToString or step by step together
 * with a derived format. setup and setLanguage build the template from the format's text, and both
 * ways of writing then split the time with localTimeOf and take the fields from numberOf and
 * wordOf. For flowing text beginFlowingText comes first, then appendTokenText for as long as
 * getTokenKind answers a field. The progress is kept in the FlowingText, so the format itself
 * stays unchanged.
 */
#include "foundation/time/date_format.h"

#include <algorithm>
#include <atomic>
#include <iterator>
#include <utility>

#include "foundation/core/code_page.h"
#include "foundation/core/fields.h"

namespace foundation {
namespace {

// Atomic, so that formats made in different threads get different numbers; the first is 1.
std::uint32_t nextSerial() {
  static std::atomic<std::uint32_t> last{0};
  return ++last;
}

std::u16string digits(int number, int width) {
  char16_t buffer[12];
  char16_t* const end = std::end(buffer);
  char16_t* start = end;
  // Fills the buffer from its end and pads with zeros: 5 in width 2 gives "05", 0 in width 1 gives
  // "0". The width is a minimum, so 2015 in width 2 keeps its four digits.
  for (; number > 0 || end - start < width; number /= 10) {
    *--start = static_cast<char16_t>(u'0' + number % 10);
  }
  return {start, end};
}

// A field that the format lacks passes, so only fields that are present can be refused.
bool hasLength(const DateToken* token, std::size_t length, std::size_t otherLength) {
  return !token || token->length == length || token->length == otherLength;
}

// Months and weekdays are words unless they have two letters.
bool isWord(const DateToken& token) {
  return (token.field == DateField::month || token.field == DateField::day) && token.length != 2;
}

// Tells which fields stop continueFlowingText. Without a prefix these are the words and all from
// sign on; with one, those from quarter to hourOfTwelve, and only if they are to be handed back.
// The comparisons depend on the order of the values in DateField.
bool isLeftToDerived(const DateToken& token, bool handBackPrefixed) {
  if (token.field >= DateField::longDate) return true;
  if (!token.isPrefixed) return token.field >= DateField::sign || isWord(token);
  return handBackPrefixed && token.field >= DateField::quarter &&
         token.field <= DateField::hourOfTwelve;
}

}  // namespace

KlDateFormat::KlDateFormat(KlSystem* system)
    : system_(system), serial_(nextSerial()), formatText_(new KlString()) {}

KlDateFormat::KlDateFormat(KlSystem* system, std::u16string_view text, bool isParseFormat)
    : KlDateFormat(system) {
  setup(text, isParseFormat);
}

void KlDateFormat::setup(std::u16string_view text, bool isParseFormat) {
  KlBaseSystem& base = settings();
  // Parsed into a local and checked before any member is assigned, so that a refused text leaves
  // the format as it was.
  DateTemplate parsed = parseDateTemplate(text, base.getDatePatterns());
  if (isParseFormat && !(hasLength(parsed.find(DateField::day), 2, 2) &&
                         hasLength(parsed.find(DateField::month), 2, 3) &&
                         hasLength(parsed.find(DateField::year), 2, 4))) {
    fail(Result::badDateText, this, "KlDateFormat::setup");
  }
  formatText_ = new KlString(text);
  template_ = std::move(parsed);
  isParseFormat_ = isParseFormat;
  language_ = base.language();
  variableParsing_ = base.getVariableParsing();
}

void KlDateFormat::setLanguage(int language) {
  if (language != int(Language::english) && language != int(Language::german))
    fail(Result::unknownLanguage, this, "KlDateFormat::setLanguage");
  language_ = static_cast<Language>(language);
  // formatText_ is still the text as it was given, so patterns put in for "TS" and "TT" earlier
  // can be replaced by the current ones.
  template_ = parseDateTemplate(*formatText_, settings().getDatePatterns());
}

KlString KlDateFormat::timeToString(Seconds time) const {
  if (time == 0) return {};
  const DateToken* year = template_.find(DateField::year);
  // numberOf has no digits for other year lengths, and the field would come out blank.
  if (!hasLength(year, 2, 4)) fail(Result::badDateText, this, "KlDateFormat::timeToString");

  const LocalTime local = localTimeOf(time);
  std::u16string text;
  text.reserve(template_.text.size());
  // The end of the part of the template already dealt with; the characters between it and the next
  // token are copied as they stand.
  std::size_t done = 0;
  for (const DateToken& token : template_.tokens) {
    text.append(template_.text, done, token.position - done);
    done = token.position + token.length;
    if (token.field == DateField::longDate) {
      // Goes in at its full length, unlike the fields below, which are fitted to their letters.
      text += wordOf(token.field, local);
    } else if (token.field >= DateField::sign || template_.find(token.field) != &token) {
      text.append(template_.text, token.position, token.length);
    } else {
      std::u16string field = isWord(token) ? wordOf(token.field, local) : numberOf(token, local);
      // Cuts or fills with blanks to the width of the letters: a weekday of six letters becomes
      // three in a field of three, and gets three blanks in a field of nine.
      field.resize(token.length, u' ');
      text += field;
    }
  }
  text.append(template_.text, done);
  return KlString(text);
}

KlDateFormat::LocalTime KlDateFormat::localTimeOf(Seconds time) const {
  const LocalClock& clock = settings().clock;
  const Seconds local = clock.getLocalSeconds(time);
  // Local seconds count from the time origin: 90061 is one day and 3661 seconds, so the day after
  // the origin at 01:01:01.
  const DayNumber day = clock.getOriginDayNumber() + local / 86400;
  const int seconds = static_cast<int>(local % 86400);
  // Midnight ends the day before: 86400 local seconds are written as 24:00 of the origin day, not
  // 00:00 of the next.
  if (template_.endOfPeriod && seconds == 0) {
    return {day - 1, dateFromJulianDay(day - 1), 24, 0, 0};
  }
  return {day, dateFromJulianDay(day), seconds / 3600, seconds / 60 % 60, seconds % 60};
}

std::u16string KlDateFormat::numberOf(const DateToken& token, const LocalTime& time) const {
  switch (token.field) {
    case DateField::year:
      if (token.length == 2) return digits(yearBehindWeek(time) % 100, 2);
      return token.length == 4 ? digits(yearBehindWeek(time), 1) : u"";
    case DateField::quarter:
      return digits(quarterOf(time.date.month), 1);
    case DateField::month:
      return digits(time.date.month, 2);
    case DateField::week:
      return digits(settings().clock.weeks.weekNumber(time.day), 2);
    case DateField::day:
      return digits(time.date.day, 2);
    case DateField::hour:
      return digits(time.hour, 2);
    case DateField::hourOfTwelve:
      // Maps 0, 12 and 24 to 12, and 13 to 1.
      return digits((time.hour + 11) % 12 + 1, 2);
    case DateField::minute:
      return digits(time.minute, 2);
    case DateField::second:
      return digits(time.second, 2);
    default:
      return u"";
  }
}

// Weekday and long date follow the client's language, the month abbreviation that of this format,
// which setLanguage can change on its own.
std::u16string KlDateFormat::wordOf(DateField field, const LocalTime& time) const {
  const Language language = settings().language();
  const std::u16string dayName(getDayName(dayOfWeek(time.day), language));
  switch (field) {
    case DateField::quarter:
      return digits(quarterOf(time.date.month), 1);
    case DateField::month:
      return std::u16string(getMonthAbbreviation(time.date.month, language_));
    case DateField::day:
      return dayName;
    case DateField::longDate:
      return writeLongDate(time, dayName, getMonthName(time.date.month, language));
    default:
      return u"";
  }
}

std::u16string KlDateFormat::writeLongDate(const LocalTime& time, std::u16string_view weekday,
                                           std::u16string_view month) const {
  // The first match wins, so longer fields must stand before their own beginnings: with "d" ahead
  // of "dd", the fifth would be written "55" instead of "05".
  const std::pair<std::u16string_view, std::u16string> fields[] = {
      {u"dddd", std::u16string(weekday)},   {u"MMMM", std::u16string(month)},
      {u"yyyy", digits(time.date.year, 1)}, {u"yy", digits(time.date.year % 100, 2)},
      {u"MM", digits(time.date.month, 2)},  {u"dd", digits(time.date.day, 2)},
      {u"d", digits(time.date.day, 1)},
  };
  // Kept in a string of its own because getDatePatterns answers by value and `rest` points into
  // it.
  const std::u16string pattern = settings().getDatePatterns().longDate;
  std::u16string text;
  bool isQuoted = false;
  for (std::u16string_view rest = pattern; !rest.empty();) {
    const auto* const field = std::ranges::find_if(
        fields, [&](const auto& one) { return !isQuoted && rest.starts_with(one.first); });
    if (field != std::end(fields)) {
      text += field->second;
      rest.remove_prefix(field->first.size());
      continue;
    }
    if (rest.front() == u'\'') {
      // The quote itself is dropped, and between quotes letters are not fields: "d 'de' MMMM"
      // gives "5 de March".
      isQuoted = !isQuoted;
    } else {
      text += rest.front();
    }
    rest.remove_prefix(1);
  }
  return text;
}

// The last days of December can lie in the first week of the next year, "01/2015", and the first
// days of January in the last week of the one before, "53/2009".
int KlDateFormat::yearBehindWeek(const LocalTime& time) const {
  const int year = time.date.year;
  const DateToken* weekToken = template_.find(DateField::week);
  const DateToken* yearToken = template_.find(DateField::year);
  // The year follows the week only if no month is given and it stands before the week or close
  // behind. With a week of two letters at position 0, a year at position 4 belongs to it, one at 5
  // does not.
  const bool belongTogether = weekToken && yearToken && !template_.find(DateField::month) &&
                              yearToken->position < weekToken->position + weekToken->length + 3;
  if (!belongTogether) return year;
  const int week = settings().clock.weeks.weekNumber(time.day);
  if (time.date.month == 12 && week == 1) return year + 1;
  // A week above 50 in January can only be one of the year before.
  return time.date.month == 1 && week > 50 ? year - 1 : year;
}

KlDateFormat::FlowingText KlDateFormat::beginFlowingText(Seconds time,
                                                         bool handBackPrefixed) const {
  FlowingText flowing{localTimeOf(time), handBackPrefixed, 0, {}};
  // Text ahead of the first field, or the whole template if it has no fields.
  const std::size_t end =
      template_.tokens.empty() ? template_.text.size() : template_.tokens.front().position;
  flowing.text = template_.text.substr(0, end);
  continueFlowingText(flowing);
  return flowing;
}

std::optional<DateField> KlDateFormat::getTokenKind(const FlowingText& flowing) const {
  if (flowing.token >= template_.tokens.size()) return std::nullopt;
  return template_.tokens[flowing.token].field;
}

// Writes the numbers this format can supply by itself and stops at a field for the derived format
// or at the end. Each pass moves on, because appendToken raises flowing.token.
void KlDateFormat::continueFlowingText(FlowingText& flowing) const {
  while (flowing.token < template_.tokens.size()) {
    const DateToken& token = template_.tokens[flowing.token];
    if (isLeftToDerived(token, flowing.handBackPrefixed)) return;
    appendToken(flowing,
                std::u16string_view(numberOf(token, flowing.time)).substr(0, token.length));
  }
}

void KlDateFormat::appendTokenText(FlowingText& flowing, std::u16string_view fieldText) const {
  // Throws when no field is left, so ask getTokenKind before each call.
  const DateToken& token = template_.tokens.at(flowing.token);
  std::u16string text(fieldText);
  if (text.empty()) {
    text = wordOf(token.field, flowing.time);
    // Words are shortened to their letters but not filled up, unlike in timeToString.
    if (token.field == DateField::day) text.resize(std::min(text.size(), token.length));
  } else if (!token.isPrefixed) {
    // A full month name in a field of three letters is replaced by the abbreviation instead of
    // being cut. Texts for prefixed fields skip this branch and keep their length.
    const bool isMonth = token.field == DateField::month && token.length == 3 &&
                         text == getMonthName(flowing.time.date.month, language_);
    if (isMonth) text = wordOf(DateField::month, flowing.time);
    text.resize(std::min(text.size(), token.length));
  }
  appendToken(flowing, text);
  continueFlowingText(flowing);
}

// Also the characters up to the next token.
void KlDateFormat::appendToken(FlowingText& flowing, std::u16string_view text) const {
  const std::vector<DateToken>& tokens = template_.tokens;
  // Taken before the token is raised, while `end` needs the next one; the characters between the
  // two are those that follow the field.
  const std::size_t start = tokens[flowing.token].position + tokens[flowing.token].length;
  ++flowing.token;
  const std::size_t end =
      flowing.token < tokens.size() ? tokens[flowing.token].position : template_.text.size();
  flowing.text += text;
  flowing.text.append(template_.text, start, end - start);
}

void KlDateFormat::fields(Fields& f) {
  // Comes first in both directions, since setup needs it when loading. The template is not stored
  // but parsed again from the text.
  f.i32(isParseFormat_);
  if (!f.loading()) {
    f.ref(formatText_);
    return;
  }
  Archive& archive = f.archive();
  // Has to be set before setup, which looks up the client's settings through it.
  system_ = archive.getSystem();
  if (archive.isVersionBefore(1, 1, 2004)) {
    // Older archives hold plain characters and one more than the count; the text ends at the first
    // zero.
    const std::string bytes = archive.readChars(archive.readElementCount() + 1);
    setup(decode(CodePage::windows1252, bytes.substr(0, bytes.find('\0'))), isParseFormat_);
  } else {
    const Ref<KlString> text = archive.load<KlString>();
    if (!text) archive.corrupted();
    // The captured Ref keeps the text alive until the archive calls back.
    archive.whenLoaded([this, text] { setup(*text, isParseFormat_); });
  }
}

}  // namespace foundation
