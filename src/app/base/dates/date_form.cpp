#include "app/base/dates/date_form.h"

#include <algorithm>

#include "app/base/texts/number_format.h"
#include "foundation/core/characters.h"

namespace app {
namespace {

using Unit = foundation::DateField;

constexpr std::size_t kSeconds = 6;  // ":30:15"

// A quarter counts with its word too: without it the date would be the first of the year.
bool isNumberOrMonth(const foundation::DateToken& token) {
  if (token.field == Unit::month || token.field == Unit::quarter) return true;
  return token.field <= Unit::second && !token.isPrefixed &&
         (token.field != Unit::day || token.length == 2);
}

TextView between(TextView text, const DatePart& part, const DatePart& next) {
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

// The format

DateForm::DateForm(TextView format, int firstYear, std::shared_ptr<const DateWords> words,
                   foundation::Language language)
    : firstYear_(firstYear),
      words_(std::move(words)),
      hasNumberedWords_(std::ranges::any_of(*words_, [](const DateWord& word) {
        return !word.text.empty() && isDigit(word.text.front());
      })) {
  takeFormat(format, language);
}

void DateForm::takeFormat(TextView format, foundation::Language language) {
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

bool DateForm::has(Unit unit) const { return std::ranges::count(units_, unit) > 0; }

bool DateForm::namesDate() const {
  return std::ranges::any_of(units_, [](Unit unit) { return unit <= Unit::day; });
}

bool DateForm::namesWholeDate() const {
  return has(Unit::year) && has(Unit::month) && has(Unit::day);
}

bool DateForm::beginsWithTime() const { return !units_.empty() && units_.front() > Unit::day; }

// "-5.3.27" is no date.
bool DateForm::mayStandBetween(TextView text, std::size_t at) const {
  const char16_t before = at > 0 ? text[at - 1] : u'\0';
  const bool leadsNumber = at + 1 < text.size() && isDigit(text[at + 1]);
  if (text[at] == u'-' && leadsNumber) return foundation::isAlphanumeric(before);
  return isSpace(text[at]) || TextView(u".,;:/-'").find(text[at]) != TextView::npos ||
         literals_.find(text[at]) != Text::npos;
}

// Numbers

// Colons stand in times of day.
bool DateForm::areOfOneTime(TextView text, const DatePart& number, const DatePart& next) const {
  const bool isSignOfTime = has(Unit::hour) || literals_.find(u':') == Text::npos;
  return isSignOfTime && between(text, number, next) == u":";
}

// Whether what could be a whole date has a time without colons in it, as "14 08.30", "24.12. 09"
// and "24.12. 9", but not "24.12.09".
bool DateForm::holdTime(TextView text, const std::vector<DatePart>& numbers,
                        std::size_t ofDate) const {
  if (!has(Unit::hour) || ofDate == 0) return has(Unit::second);
  if (!has(Unit::minute) || numbers.size() > ofDate + 1) return true;
  const auto followsBlank = [&](std::size_t i) { return isSpace(text[numbers[i].start - 1]); };
  const std::size_t last = numbers.size() - 1;
  return beginsWithTime() ? numbers.front().length == 1 || (followsBlank(1) && !followsBlank(last))
                          : numbers.back().length == 1 || (followsBlank(last) && !followsBlank(1));
}

// What the numbers of a date stand for, in their order.
std::optional<std::vector<Unit>> DateForm::dateUnitsOf(TextView text,
                                                       const std::vector<DatePart>& all,
                                                       bool namesMonth) const {
  std::vector<DatePart> numbers;
  for (auto part = all.begin(); part != all.end(); ++part) {
    const bool isOfTime = (part != all.begin() && areOfOneTime(text, part[-1], *part)) ||
                          (part + 1 != all.end() && areOfOneTime(text, *part, part[1]));
    if (!isOfTime) numbers.push_back(*part);
  }
  std::vector<Unit> units;
  std::ranges::copy_if(units_, std::back_inserter(units), [&](Unit unit) {
    return unit <= Unit::day && !(namesMonth && unit == Unit::month);
  });
  if (namesMonth && !namesDate()) units = {Unit::day};
  const std::size_t whole = namesMonth ? 2 : 3;
  if (numbers.size() < whole) return units;
  const auto isDotted = [&](std::size_t i) { return text[numbers[i].start - 1] == u'.'; };

  const auto isYear = [&](std::size_t i) { return numbers[i].length == 4; };
  const bool beginsWithYear = !units.empty() && units.front() == Unit::year;
  // As "14 Jun 21", where the format has only the month and the year.
  const bool isWholeDate = numbers.size() == whole && !namesWholeDate() &&
                           !(numbers.size() == all.size() && holdTime(text, numbers, units.size()));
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
std::vector<DatePart> DateForm::withoutRuns(const std::vector<DatePart>& numbers,
                                            const std::vector<Unit>& dates) const {
  std::vector<DatePart> split;
  split.reserve(6);
  for (const DatePart& run : numbers) {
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

int DateForm::valueOf(TextView digits, Unit unit) const {
  const int value = toInt(digits);
  return unit == Unit::year && digits.size() == 2
             ? firstYear_ + (value + 100 - firstYear_ % 100) % 100
             : value;
}

// What colons join is the time of day, and without them what is more than a date.
bool DateForm::nameNumbers(TextView text, std::vector<DatePart>& numbers,
                           std::vector<Unit> dates) const {
  const auto joined = [&](const DatePart& a, const DatePart& b) {
    return areOfOneTime(text, a, b);
  };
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

std::optional<std::vector<DatePart>> DateForm::partsOf(TextView text) const {
  std::optional<Reading> reading = read(text);
  const bool isDate = reading && !reading->parts.empty();
  return isDate ? std::optional(std::move(reading->parts)) : std::nullopt;
}

std::optional<DateForm::Reading> DateForm::read(TextView text, int formerMonth) const {
  text = withoutFraction(text);
  std::vector<DatePart> parts;
  std::optional<int> weekday;
  std::optional<DatePart> month, likelyMonth, half;
  for (std::size_t at = 0; at < text.size();) {
    if (isWeekSign(text.substr(at)) && !has(Unit::week)) return std::nullopt;
    const bool mayBeWord = isDigit(text[at]) ? hasNumberedWords_ : foundation::isLetter(text[at]);
    const FoundDateWord word =
        mayBeWord ? findDateWord(*words_, text.substr(at), formerMonth) : FoundDateWord();
    if (word.length > 0) {
      // In French "mar" is a Tuesday too.
      std::optional<DatePart>& kept = word.mayBeOther ? likelyMonth : month;
      if (word.month && kept && kept->value != *word.month) return std::nullopt;
      if (word.month) kept = DatePart{Unit::month, at, word.length, *word.month};
      if (word.weekday.value_or(0) != 0 && !word.month) weekday = word.weekday;
      if (word.half) half = DatePart{Unit::hourOfTwelve, at, word.length, *word.half};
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
  std::ranges::sort(parts, {}, &DatePart::start);
  return Reading{std::move(parts), weekday};
}

bool DateForm::isDividedLike(TextView text) const {
  const Text narrow = withNarrowSigns(text);
  const std::optional<std::vector<DatePart>> parts = partsOf(narrow);
  const DatePart* former = nullptr;
  std::size_t place = 0;
  for (const DatePart& part : parts.value_or(std::vector<DatePart>())) {
    if (part.unit > Unit::day) continue;
    while (place < units_.size() && units_[place] > Unit::day) ++place;
    if (place == units_.size() || units_[place] != part.unit) return false;
    if (former && signIn(between(narrow, *former, part)) != signs_[place]) return false;
    former = &part;
    ++place;
  }
  return former;
}

}  // namespace app
