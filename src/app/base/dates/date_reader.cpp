#include "app/base/dates/date_reader.h"

#include <algorithm>
#include <array>

#include "app/base/texts/number_format.h"
#include "foundation/core/characters.h"
#include "foundation/time/names.h"

namespace app {
namespace {

using namespace std::chrono_literals;
using std::chrono::days;
using Unit = DateReader::Unit;
using Part = DateReader::Part;

constexpr std::size_t kShortestMonth = 3;
constexpr std::size_t kSeconds = 6;  // ":30:15"

bool isLetter(char16_t unit) { return foundation::isAlphanumeric(unit) && !isDigit(unit); }

std::size_t countEqual(TextView a, TextView b) {
  const auto ends = std::ranges::mismatch(
      a, b, [](char16_t x, char16_t y) { return x == y || foldCase(x) == foldCase(y); });
  return ends.in1 - a.begin();
}

// A quarter counts with its word too: without it the date would be the first of the year.
bool isNumberOrMonth(const foundation::DateToken& token) {
  if (token.field == Unit::month || token.field == Unit::quarter) return true;
  return token.field <= Unit::second && !token.isPrefixed &&
         (token.field != Unit::day || token.length == 2);
}

TextView between(TextView text, const Part& part, const Part& next) {
  const std::size_t end = part.start + part.length;
  return text.substr(end, next.start - end);
}

// By which two parts are divided: a blank only where nothing else does.
char16_t signIn(TextView gap) {
  const TextView sign = trim(gap);
  return !sign.empty() ? sign.front() : gap.empty() ? u'\0' : u' ';
}

// As in "2027-W09-1", where it stands before the number.
bool isWeekSign(TextView text) {
  return text.size() > 1 && foldCase(text[0]) == foldCase(u'W') && isDigit(text[1]);
}

}  // namespace

TextView withoutFraction(TextView text) {
  TextView time = text;
  while (!time.empty() && isDigit(time.back())) time.remove_suffix(1);
  const bool hasFraction =
      time.size() < text.size() && (time.ends_with(u'.') || time.ends_with(u','));
  if (!hasFraction || time.size() < kSeconds + 1) return text;
  time.remove_suffix(1);
  const TextView seconds = time.substr(time.size() - kSeconds);
  return seconds[0] == u':' && seconds[3] == u':' ? time : text;
}

std::shared_ptr<const DateWords> englishAndGermanDateWords() {
  static const auto& words = *new auto([] {
    using namespace foundation;
    DateWords all{{u"am", Unit::hourOfTwelve, 0}, {u"pm", Unit::hourOfTwelve, 1},
                  {u"o'clock", Unit::hour},       {u"Uhr", Unit::hour},
                  {u"Week", Unit::week},          {u"KW", Unit::week}};
    for (const Language language : {Language::english, Language::german}) {
      for (int month = 1; month <= 12; ++month) {
        all.push_back({Text(getMonthName(month, language)), Unit::month, month});
        all.push_back({Text(getMonthAbbreviation(month, language)), Unit::month, month});
      }
      for (int day = 1; day <= 7; ++day)
        all.push_back({Text(getDayName(day, language)), Unit::day, day});
    }
    return std::make_shared<const DateWords>(std::move(all));
  }());
  return words;
}

// The format

DateReader::DateReader(TextView format, int firstYear, std::shared_ptr<const DateWords> words,
                       foundation::Language language)
    : firstYear_(firstYear),
      words_(std::move(words)),
      hasNumberedWords_(std::ranges::any_of(*words_, [](const DateWord& word) {
        return !word.text.empty() && isDigit(word.text.front());
      })) {
  takeFormat(format, language);
}

void DateReader::takeFormat(TextView format, foundation::Language language) {
  const foundation::DateTemplate parsed = foundation::parseDateTemplate(
      replaceAll(format, u"J", u"Y"), foundation::DatePatterns::usualIn(language));
  endsPeriod_ = parsed.endOfPeriod;
  std::size_t done = 0, endOfLast = 0;
  for (const foundation::DateToken& token : parsed.tokens) {
    literals_.append(parsed.text, done, token.position - done);
    done = token.position + token.length;
    if (token.field == Unit::longDate) {
      units_.insert(units_.end(), {Unit::day, Unit::month, Unit::year});
      signs_ += u"   ";
    } else if (isNumberOrMonth(token)) {
      if (token.field == Unit::year) yearDigits_ = token.length;
      units_.push_back(token.field == Unit::hourOfTwelve ? Unit::hour : token.field);
      signs_ += signIn(TextView(parsed.text).substr(endOfLast, token.position - endOfLast));
      endOfLast = done;
    }
  }
  literals_.append(parsed.text, done);
}

bool DateReader::has(Unit unit) const { return std::ranges::count(units_, unit) > 0; }

bool DateReader::namesDate() const {
  return std::ranges::any_of(units_, [](Unit unit) { return unit <= Unit::day; });
}

bool DateReader::namesWholeDate() const {
  return has(Unit::year) && has(Unit::month) && has(Unit::day);
}

bool DateReader::beginsWithTime() const { return !units_.empty() && units_.front() > Unit::day; }

// Words

// The longest word at the start of a text, or all that begin with what stands there.
struct DateReader::Word {
  std::size_t length = 0;
  bool isWhole = false;
  std::optional<int> month = {};    // 0 for several
  std::optional<int> weekday = {};  // likewise
  std::optional<int> half = {};
  bool mayBeOther = false;
};

// For a weekday one letter is enough, since a format can show just that. So it is for the "T" of
// "2027-12-24T08:30".
DateReader::Word DateReader::findWord(TextView text, int formerMonth) const {
  Word found;
  for (const DateWord& word : *words_) {
    const std::size_t length = countEqual(text, word.text);
    if (length == 0) continue;
    const bool isWhole = length == word.text.size();
    const bool isCut = length < text.size() && isLetter(text[length]) && isLetter(text[length - 1]);
    const std::size_t shortest = word.unit == Unit::month ? kShortestMonth : 1;
    if (isCut || (!isWhole && (length < shortest || isDigit(text[0])))) continue;
    const auto rank = std::pair(isWhole, length), best = std::pair(found.isWhole, found.length);
    if (rank < best) continue;
    if (rank > best) found = {.length = length, .isWhole = isWhole};
    const auto take = [&](std::optional<int>& number, int meant = 0) {
      const int first = number.value_or(word.value);
      const bool isMeant = first == meant || word.value == meant;
      number = first == word.value ? first : isMeant ? meant : 0;
    };
    if (word.unit == Unit::month) {
      take(found.month, formerMonth);
    } else if (word.unit == Unit::hourOfTwelve) {
      found.half = word.value;
    } else {
      found.mayBeOther = true;
      if (word.unit == Unit::day) take(found.weekday);
    }
  }
  return found;
}

// "-5.3.27" is no date.
bool DateReader::mayStandBetween(TextView text, std::size_t at) const {
  const char16_t before = at > 0 ? text[at - 1] : u'\0';
  const bool leadsNumber = at + 1 < text.size() && isDigit(text[at + 1]);
  if (text[at] == u'-' && leadsNumber) return foundation::isAlphanumeric(before);
  return isSpace(text[at]) || TextView(u".,;:/-'").find(text[at]) != TextView::npos ||
         literals_.find(text[at]) != Text::npos;
}

// Numbers

// Colons stand in times of day.
bool DateReader::areOfOneTime(TextView text, const Part& number, const Part& next) const {
  const bool isSignOfTime = has(Unit::hour) || literals_.find(u':') == Text::npos;
  return isSignOfTime && between(text, number, next) == u":";
}

// What the numbers of a date stand for, in their order.
std::optional<std::vector<Unit>> DateReader::dateUnitsOf(TextView text,
                                                         const std::vector<Part>& all,
                                                         bool namesMonth) const {
  std::vector<Part> numbers;
  for (auto part = all.begin(); part != all.end(); ++part) {
    const bool isOfTime = (part != all.begin() && areOfOneTime(text, part[-1], *part)) ||
                          (part + 1 != all.end() && areOfOneTime(text, *part, part[1]));
    if (!isOfTime) numbers.push_back(*part);
  }
  std::vector<Unit> units;
  std::ranges::copy_if(units_, std::back_inserter(units), [&](Unit unit) {
    return unit <= Unit::day && !(namesMonth && unit == Unit::month);
  });
  const std::size_t whole = namesMonth ? 2 : 3;
  if (numbers.size() < whole) return units;
  const auto isDotted = [&](std::size_t i) { return text[numbers[i].start - 1] == u'.'; };

  const auto isYear = [&](std::size_t i) { return numbers[i].length == 4; };
  const bool beginsWithYear = !units.empty() && units.front() == Unit::year;
  // As "14 Jun 21", where the format has only the month and the year.
  const bool isWholeDate = numbers.size() == whole && !namesWholeDate() && !has(Unit::hour);
  const bool lacksOnlyYear = has(Unit::day) && has(Unit::month) && !has(Unit::year);
  const bool endsWithYear =
      isYear(whole - 1) || isWholeDate || (beginsWithYear && yearDigits_ == 4);
  if (isYear(0) && !beginsWithYear) {
    units = {Unit::year, Unit::month, Unit::day};
  } else if (!isYear(0) && numbers[0].length < 4 && endsWithYear &&
             (beginsWithYear || units.size() < whole)) {
    if (lacksOnlyYear && (namesMonth || !isDotted(2) || signs_[1] == u'.')) {
      units.push_back(Unit::year);
    } else if (namesMonth || isDotted(2)) {
      units = {Unit::day, Unit::month, Unit::year};
    } else {
      return std::nullopt;
    }
  }
  if (namesMonth) std::erase(units, Unit::month);
  return units;
}

// "241227 0830" as "24 12 27 08 30".
std::vector<Part> DateReader::withoutRuns(const std::vector<Part>& numbers,
                                          const std::vector<Unit>& dates) const {
  std::vector<Part> split;
  split.reserve(6);
  for (const Part& run : numbers) {
    const std::size_t first = split.size();
    const bool isOfDate =
        beginsWithTime() ? &numbers.back() - &run < std::ssize(dates) : first < dates.size();
    if (run.length < 4 || (run.length == 4 && isOfDate)) {
      split.push_back(run);
      continue;
    }
    const std::size_t dateCount = dates.size() - std::min(first, dates.size());
    for (const std::size_t yearDigits : {yearDigits_, 6 - yearDigits_}) {
      const std::size_t ofDate = dateCount == 0 ? 0 : 2 * (dateCount - 1) + yearDigits;
      const std::size_t ofTime = run.length - ofDate;
      if (ofTime != 0 && ofTime != 4 && ofTime != 6) continue;
      for (std::size_t at = 0; at < run.length; at += split.back().length) {
        const std::size_t place = split.size();
        const bool isYear = place < dates.size() && dates[place] == Unit::year;
        split.push_back({run.unit, run.start + at, isYear ? yearDigits : 2, 0});
      }
      break;
    }
    if (split.size() == first) split.push_back(run);
  }
  return split;
}

int DateReader::valueOf(TextView digits, Unit unit) const {
  const int value = toInt(digits);
  return unit == Unit::year && digits.size() == 2
             ? firstYear_ + (value + 100 - firstYear_ % 100) % 100
             : value;
}

// What colons join is the time of day, and without them what is more than a date.
bool DateReader::nameNumbers(TextView text, std::vector<Part>& numbers,
                             std::vector<Unit> dates) const {
  const auto joined = [&](const Part& a, const Part& b) { return areOfOneTime(text, a, b); };
  auto time = std::ranges::adjacent_find(numbers, joined);
  auto timeEnd = time;
  if (time != numbers.end()) {
    for (++timeEnd; timeEnd != numbers.end() && joined(timeEnd[-1], *timeEnd);) ++timeEnd;
  }
  const auto withoutWeeks = [&] {
    std::erase_if(dates, [](Unit unit) { return unit == Unit::week || unit == Unit::quarter; });
  };
  if (std::ssize(numbers) - (timeEnd - time) < std::ssize(dates)) withoutWeeks();
  if (time == timeEnd && numbers.size() > dates.size()) {
    time = numbers.begin() + (beginsWithTime() ? 0 : dates.size());
    timeEnd = beginsWithTime() ? numbers.end() - dates.size() : numbers.end();
  }
  if (timeEnd - time > 3) return false;

  const std::size_t dateCount = numbers.size() - (timeEnd - time);
  if (dateCount > dates.size()) return false;
  if (dateCount == 1 && dates.size() > 1) dates = {Unit::day};
  if (dateCount < dates.size()) std::erase(dates, Unit::year);

  constexpr Unit kTimes[] = {Unit::hour, Unit::minute, Unit::second};
  auto date = dates.begin();
  for (auto number = numbers.begin(); number != numbers.end(); ++number) {
    const bool isOfTime = number >= time && number < timeEnd;
    number->unit = isOfTime ? kTimes[number - time] : *date++;
    const bool isYear = number->unit == Unit::year;
    if (isYear ? number->length != 2 && number->length != 4 : number->length > 2) return false;
    number->value = valueOf(text.substr(number->start, number->length), number->unit);
  }
  return true;
}

struct DateReader::Reading {
  std::vector<Part> parts;
  std::optional<int> weekday;
};

std::optional<std::vector<Part>> DateReader::partsOf(TextView text) const {
  std::optional<Reading> reading = readingOf(text);
  const bool isDate = reading && !reading->parts.empty();
  return isDate ? std::optional(std::move(reading->parts)) : std::nullopt;
}

std::optional<DateReader::Reading> DateReader::readingOf(TextView text, int formerMonth) const {
  text = withoutFraction(text);
  std::vector<Part> parts;
  std::optional<int> weekday;
  std::optional<Part> month, likelyMonth, half;
  for (std::size_t at = 0; at < text.size();) {
    if (isWeekSign(text.substr(at)) && !has(Unit::week)) return std::nullopt;
    const bool mayBeWord = isDigit(text[at]) ? hasNumberedWords_ : isLetter(text[at]);
    const Word word = mayBeWord ? findWord(text.substr(at), formerMonth) : Word();
    if (word.length > 0) {
      // In French "mar" is a Tuesday too.
      std::optional<Part>& kept = word.mayBeOther ? likelyMonth : month;
      if (word.month && kept && kept->value != *word.month) return std::nullopt;
      if (word.month) kept = Part{Unit::month, at, word.length, *word.month};
      if (word.weekday.value_or(0) != 0 && !word.month) weekday = word.weekday;
      if (word.half) half = Part{Unit::hourOfTwelve, at, word.length, *word.half};
      at += word.length;
    } else if (isDigit(text[at])) {
      const std::size_t start = at;
      while (at < text.size() && isDigit(text[at])) ++at;
      parts.push_back({Unit::year, start, at - start, 0});
    } else if (!mayStandBetween(text, at++)) {
      return std::nullopt;
    }
  }
  if (!month) month = likelyMonth;

  const std::optional<std::vector<Unit>> dates = dateUnitsOf(text, parts, month.has_value());
  if (!dates) return std::nullopt;
  parts = withoutRuns(parts, *dates);
  if (!nameNumbers(text, parts, *dates)) return std::nullopt;
  if (month) parts.push_back(*month);
  if (half) parts.push_back(*half);
  if (parts.empty() && !weekday) return std::nullopt;
  std::ranges::sort(parts, {}, &Part::start);
  return Reading{std::move(parts), weekday};
}

bool DateReader::isDividedLike(TextView text) const {
  const Text narrow = withNarrowSigns(text);
  const std::optional<std::vector<Part>> parts = partsOf(narrow);
  const Part* former = nullptr;
  std::size_t place = 0;
  for (const Part& part : parts.value_or(std::vector<Part>())) {
    if (part.unit > Unit::day) continue;
    while (place < units_.size() && units_[place] > Unit::day) ++place;
    if (place == units_.size() || units_[place] != part.unit) return false;
    if (former && signIn(between(narrow, *former, part)) != signs_[place]) return false;
    former = &part;
    ++place;
  }
  return former;
}

// The date

// By their units.
class DateReader::Values {
 public:
  Values() = default;
  explicit Values(Time time) {
    const auto day = std::chrono::floor<days>(time);
    const std::chrono::year_month_day date(day);
    const std::chrono::hh_mm_ss clock(time - day);
    (*this)[Unit::year] = static_cast<int>(date.year());
    (*this)[Unit::month] = static_cast<int>(static_cast<unsigned>(date.month()));
    (*this)[Unit::day] = static_cast<int>(static_cast<unsigned>(date.day()));
    (*this)[Unit::hour] = static_cast<int>(clock.hours().count());
    (*this)[Unit::minute] = static_cast<int>(clock.minutes().count());
    (*this)[Unit::second] = static_cast<int>(clock.seconds().count());
  }

  std::optional<int>& operator[](Unit unit) { return values_.at(static_cast<std::size_t>(unit)); }
  int operator()(Unit unit) const { return values_.at(static_cast<std::size_t>(unit)).value_or(0); }
  bool has(Unit unit) const { return values_.at(static_cast<std::size_t>(unit)).has_value(); }

  std::optional<int> weekday;
  bool hasParts = false;  // and not only a weekday

 private:
  std::array<std::optional<int>, static_cast<std::size_t>(Unit::second) + 1> values_;
};

std::optional<DateReader::Values> DateReader::valuesOf(TextView text, int formerMonth) const {
  const std::optional<Reading> reading = readingOf(withNarrowSigns(text), formerMonth);
  if (!reading) return std::nullopt;
  Values values;
  values.weekday = reading->weekday;
  values.hasParts = !reading->parts.empty();
  for (const Part& part : reading->parts) values[part.unit] = part.value;
  if (values.has(Unit::hourOfTwelve)) {
    const int hour = values(Unit::hour);
    if (hour < 1 || hour > 12) return std::nullopt;
    values[Unit::hour] = hour % 12 + 12 * values(Unit::hourOfTwelve);
  }
  return values;
}

std::optional<DateReader::Time> DateReader::timeOf(const Values& values) const {
  const auto date = std::chrono::year(values(Unit::year)) / values(Unit::month) / values(Unit::day);
  const int hour = values(Unit::hour), minute = values(Unit::minute), second = values(Unit::second);
  const bool isMidnight = hour == 24 && minute == 0 && second == 0;
  if (!date.ok() || (hour > 23 && !isMidnight) || minute > 59 || second > 59) return std::nullopt;
  const days toEnd(endsPeriod_ && !values.has(Unit::hour) ? 1 : 0);
  return std::chrono::local_days(date) + toEnd + std::chrono::hours(hour) +
         std::chrono::minutes(minute) + std::chrono::seconds(second);
}

std::optional<DateReader::Time> DateReader::read(TextView text) const {
  std::optional<Values> values = valuesOf(text);
  if (!values || !values->hasParts) return std::nullopt;
  std::optional<Values> today;
  bool isWithin = false;
  for (const Unit unit : {Unit::year, Unit::month, Unit::day}) {
    if (values->has(unit)) {
      isWithin = true;
    } else if (has(unit) || has(Unit::week) || has(Unit::quarter)) {
      return std::nullopt;
    } else if (isWithin) {
      (*values)[unit] = 1;
    } else {
      if (!today) {
        KlBADateTime now;
        now.setToNow();
        today = Values(now.getLocalTime().value());
      }
      (*values)[unit] = (*today)(unit);
    }
  }
  return timeOf(*values);
}

DateError DateReader::findFault(TextView text) const {
  const std::optional<Values> values = valuesOf(text);
  if (!values || !values->hasParts) return DateError::syntax;
  const auto isWrong = [&](Unit unit, int least, int most) {
    return values->has(unit) && ((*values)(unit) < least || (*values)(unit) > most);
  };
  if (isWrong(Unit::month, 1, 12)) return DateError::month;
  if (isWrong(Unit::second, 0, 59)) return DateError::second;
  if (isWrong(Unit::minute, 0, 59)) return DateError::minute;
  if (isWrong(Unit::hour, 0, 23)) return DateError::hour;
  const std::chrono::month month(values->has(Unit::month) ? (*values)(Unit::month) : 1);
  const std::chrono::day day(values->has(Unit::day) ? (*values)(Unit::day) : 1);
  if (!(month / day).ok()) return DateError::day;  // in no year

  const auto isMissing = [&](Unit unit) { return has(unit) && !values->has(unit); };
  if (isMissing(Unit::year)) return DateError::yearMissing;
  if (isMissing(Unit::month)) return DateError::monthMissing;
  return isMissing(Unit::day) ? DateError::dayMissing : DateError::day;
}

DateReader::Time DateReader::toShownDay(Time time) const {
  return endsPeriod_ && time == std::chrono::floor<days>(time) ? time - days(1) : time;
}

DateReader::Time DateReader::fromShownDay(Time day) const {
  return endsPeriod_ && day == std::chrono::floor<days>(day) ? day + days(1) : day;
}

namespace {

// Where a date was typed anew, and a weekday with it.
std::optional<days> toWeekday(int weekday, DateReader::Time former, DateReader::Time typed) {
  const auto numberOf = [](DateReader::Time time) {
    return int(std::chrono::weekday(std::chrono::floor<days>(time)).iso_encoding());
  };
  if (weekday == numberOf(typed)) return days(0);
  const bool isSameDay = std::chrono::floor<days>(former) == std::chrono::floor<days>(typed);
  if (isSameDay) return days(weekday - numberOf(former));
  return weekday == numberOf(former) ? std::optional(days(0)) : std::nullopt;
}

}  // namespace

std::optional<DateReader::Time> DateReader::readChange(Time before, TextView text) const {
  const Time shown = toShownDay(before);
  const Values former(shown);
  std::optional<Values> values = valuesOf(text, former(Unit::month));
  if (!values) return std::nullopt;
  for (const Unit unit : {Unit::year, Unit::month, Unit::day}) {
    if (!values->has(unit)) (*values)[unit] = former(unit);
  }
  const bool keepsTime = !values->has(Unit::hour) && shown == before;
  bool isSame = values->has(Unit::hour);  // as far as the format tells the time
  for (const Unit unit : {Unit::hour, Unit::minute, Unit::second}) {
    if (keepsTime) (*values)[unit] = has(unit) ? former(unit) : 0;
    if (isSame && !has(unit) && !values->has(unit)) (*values)[unit] = former(unit);
    isSame = isSame && (*values)(unit) == former(unit);
  }
  const std::optional<Time> typed = timeOf(*values);
  if (!typed || !values->weekday) return typed;
  const std::optional<days> shift = toWeekday(*values->weekday, shown, toShownDay(*typed));
  return shift ? std::optional(*typed + *shift) : std::nullopt;
}

}  // namespace app
