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
  shape_ = foundation::parseDateTemplate(replaceAll(withNarrowSigns(format), u"J", u"Y"),
                                         foundation::DatePatterns::usualIn(language));
  std::size_t done = 0, endOfLast = 0;
  for (const foundation::DateToken& token : shape_.tokens) {
    literals_.append(shape_.text, done, token.position - done);
    done = token.position + token.length;
    if (token.field == Unit::longDate) {
      units_.insert(units_.end(), {Unit::day, Unit::month, Unit::year});
      signs_ += u"   ";
    } else if (isNumberOrMonth(token)) {
      if (token.field == Unit::year) yearDigits_ = token.length;
      units_.push_back(token.field == Unit::hourOfTwelve ? Unit::hour : token.field);
      signs_ += signIn(TextView(shape_.text).substr(endOfLast, token.position - endOfLast));
      endOfLast = done;
    }
  }
  literals_.append(shape_.text, done);
}

bool DateForm::has(Unit unit) const { return std::ranges::count(units_, unit) > 0; }

bool DateForm::namesDate() const {
  return std::ranges::any_of(units_, [](Unit unit) { return unit <= Unit::day; });
}

bool DateForm::namesWholeDate() const {
  return has(Unit::year) && has(Unit::month) && has(Unit::day);
}

bool DateForm::hasDayFirst() const {
  return !has(Unit::month) || !has(Unit::day) ||
         std::ranges::find(units_, Unit::day) < std::ranges::find(units_, Unit::month);
}

bool DateForm::hasDayFirstWithPoints() const {
  const auto first = std::ranges::find_if(units_, [](Unit unit) { return unit <= Unit::day; });
  const auto day = std::ranges::find(units_, Unit::day);
  return hasDayFirst() || (*first != Unit::month && signs_[day - units_.begin()] != u'.');
}

bool DateForm::beginsWithTime() const { return !units_.empty() && units_.front() > Unit::day; }

// As the format writes it

namespace {

// Months and weekdays are words unless they have two letters.
bool isWord(const foundation::DateToken& token) {
  return token.isPrefixed ||
         ((token.field == Unit::month || token.field == Unit::day) && token.length != 2);
}

bool isOfTime(const foundation::DateToken& token) {
  return token.field >= Unit::hour && token.field <= Unit::second;
}

int monthIn(const FoundDateWord& word, int formerMonth) {
  const std::vector<int> months = word.valuesOf(Unit::month);
  return months.size() == 1 ? months.front()
                            : std::ranges::count(months, formerMonth) * formerMonth;
}

}  // namespace

bool DateForm::namesWeekday() const {
  return std::ranges::any_of(shape_.tokens, [](const foundation::DateToken& token) {
    return token.field == Unit::longDate || (token.field == Unit::day && isWord(token));
  });
}

// Nothing for a number that isn't written so: years have all their digits, and so has what stands
// right before another number.
std::optional<DatePart> DateForm::numberAt(TextView text, std::size_t at,
                                           const foundation::DateToken& token) const {
  const std::size_t end = token.position + token.length;
  const bool isFollowed = std::ranges::count(shape_.tokens, end, &foundation::DateToken::position);
  std::size_t length = 0;
  while (length < token.length && at + length < text.size() && isDigit(text[at + length])) ++length;
  const bool goesOn = at + length < text.size() && isDigit(text[at + length]);
  const bool isWhole = length == token.length;
  const bool isRight = isFollowed ? isWhole : !goesOn && (isWhole || token.field != Unit::year);
  if (length == 0 || !isRight || token.field > Unit::second) return std::nullopt;
  const Unit unit = token.field == Unit::hourOfTwelve ? Unit::hour : token.field;
  return DatePart{unit, at, length, valueOf(text.substr(at, length), unit)};
}

std::optional<DateForm::Reading> DateForm::readAsWritten(TextView text, int formerMonth) const {
  Reading reading;
  std::size_t at = 0, done = 0;
  const auto passSigns = [&](std::size_t end) {
    for (; done < end && at < text.size(); ++done, ++at)
      if (foldCase(text[at]) != foldCase(shape_.text[done])) return false;
    return true;
  };
  for (auto token = shape_.tokens.begin(); token != shape_.tokens.end(); ++token) {
    if (!passSigns(token->position)) return std::nullopt;
    if (at == text.size()) {
      const bool lacksTime = std::all_of(token, shape_.tokens.end(), isOfTime) &&
                             std::none_of(shape_.tokens.begin(), token, isOfTime);
      return lacksTime && at > 0 ? std::optional(reading) : std::nullopt;
    }
    if (isWord(*token)) {
      const FoundDateWord word = findDateWord(*words_, text.substr(at), token->field,
                                              token->isPrefixed ? TextView::npos : token->length);
      if (word.length == 0) return std::nullopt;
      if (token->field == Unit::month)
        reading.parts.push_back({Unit::month, at, word.length, monthIn(word, formerMonth)});
      if (token->field == Unit::hourOfTwelve)
        reading.parts.push_back({token->field, at, word.length, word.meanings.front()->value});
      if (token->field == Unit::day) reading.weekdays = word.valuesOf(Unit::day);
      at += word.length;
    } else if (const std::optional<DatePart> number = numberAt(text, at, *token)) {
      reading.parts.push_back(*number);
      at += number->length;
    } else {
      return std::nullopt;
    }
    done = token->position + token->length;
  }
  const bool isWhole = passSigns(shape_.text.size()) && done == shape_.text.size();
  return isWhole && at == text.size() && at > 0 ? std::optional(reading) : std::nullopt;
}

bool DateForm::couldWrite(TextView text) const {
  return readAsWritten(withNarrowSigns(text), 0).has_value();
}

// As people write it

// "-5.3.27" is no date.
bool DateForm::mayStandBetween(TextView text, std::size_t at) const {
  const char16_t before = at > 0 ? text[at - 1] : u'\0';
  const bool leadsNumber = at + 1 < text.size() && isDigit(text[at + 1]);
  if (text[at] == u'-' && leadsNumber) return foundation::isAlphanumeric(before);
  return isSpace(text[at]) || TextView(u".,;:/-'").find(text[at]) != TextView::npos ||
         literals_.find(text[at]) != Text::npos;
}

std::optional<DateForm::Pieces> DateForm::piecesOf(TextView text) const {
  Pieces pieces;
  for (std::size_t at = 0; at < text.size();) {
    if (isWeekSign(text.substr(at)) && !has(Unit::week)) return std::nullopt;
    const bool mayBeWord = isDigit(text[at]) ? hasNumberedWords_ : foundation::isLetter(text[at]);
    FoundDateWord word = mayBeWord ? findDateWord(*words_, text.substr(at)) : FoundDateWord();
    // As in "2027-12-24T08:30", or behind the number of a Japanese month. It is no weekday.
    const bool isSign =
        word.length == 1 && word.means(Unit::day) && at > 0 && isDigit(text[at - 1]);
    if (isSign) {
      if (text[at] != u'T' && literals_.find(text[at]) == Text::npos) return std::nullopt;
      ++at;
    } else if (word.length > 0) {
      pieces.words.push_back({at, std::move(word)});
      at += pieces.words.back().found.length;
    } else if (isDigit(text[at])) {
      const std::size_t start = at;
      while (at < text.size() && isDigit(text[at])) ++at;
      pieces.numbers.push_back({Unit::year, start, at - start, 0});
    } else if (!mayStandBetween(text, at++)) {
      return std::nullopt;
    }
  }
  return pieces;
}

// Colons join numbers to a time of day. Without them it is the number before "o'clock" or "pm",
// with the one that a point joins to it.
void DateForm::markTime(TextView text, Pieces& pieces) const {
  std::vector<DatePart>& numbers = pieces.numbers;
  const auto isJoined = [&](std::size_t next, TextView sign) {
    return next > 0 && next < numbers.size() &&
           between(text, numbers[next - 1], numbers[next]) == sign;
  };
  const bool hasColons = has(Unit::hour) || literals_.find(u':') == Text::npos;
  bool isMarked = false;
  for (std::size_t i = 1; hasColons && i < numbers.size(); ++i) {
    if (!isJoined(i, u":")) continue;
    numbers[i - 1].unit = numbers[i].unit = Unit::hour;
    isMarked = true;
  }
  if (isMarked) return;
  for (const Word& word : pieces.words) {
    if (!word.found.means(Unit::hour) && !word.found.means(Unit::hourOfTwelve)) continue;
    const auto next = std::ranges::lower_bound(numbers, word.start, {}, &DatePart::start);
    const std::size_t last = next - numbers.begin() - 1;
    if (next == numbers.begin()) continue;
    numbers[last].unit = Unit::hour;
    if (isJoined(last, u".") && !isJoined(last - 1, u".")) numbers[last - 1].unit = Unit::hour;
  }
  // "24.12. 08.30", and "24 Dec 08.30".
  const std::size_t last = numbers.size() - 1;
  const bool hasMonth = std::ranges::any_of(
      pieces.words, [](const Word& word) { return word.found.means(Unit::month); });
  if (numbers.size() + hasMonth >= 4 && numbers[last].length == 2 && isJoined(last, u".") &&
      numbers[last - 1].start > 0 && isSpace(text[numbers[last - 1].start - 1]))
    numbers[last - 1].unit = numbers[last].unit = Unit::hour;
}

// Not a weekday that begins alike: in French "mar" is a Tuesday too. The month stands behind the
// day, or before a day and a whole year.
bool DateForm::isMonth(const Word& word, const Pieces& pieces) const {
  const std::vector<DatePart>& numbers = pieces.numbers;
  const auto isClear = [](const Word& each) {
    return each.found.means(Unit::month) && !each.found.means(Unit::day);
  };
  if (isClear(word) || !word.found.means(Unit::month)) return isClear(word);
  if (std::ranges::any_of(pieces.words, isClear)) return false;
  const auto ofDate = [](const DatePart& number) { return number.unit != Unit::hour; };
  const auto next = std::ranges::lower_bound(numbers, word.start, {}, &DatePart::start);
  const auto before = std::count_if(numbers.begin(), next, ofDate);
  const auto behind = std::count_if(next, numbers.end(), ofDate);
  const bool beginsDate = behind == 1 && !hasDayFirst();
  const bool beginsWholeDate = behind > 0 && behind < 3 && numbers.back().length == 4;
  return before == 1 || (before == 0 && (beginsDate || beginsWholeDate));
}

// Whether what could be a whole date has a time without colons in it, as "14 08.30", "24.12. 09"
// and "24.12. 9", but not "24.12.09".
bool DateForm::holdTime(TextView text, const std::vector<DatePart>& numbers,
                        std::size_t ofDate) const {
  if (!has(Unit::hour) || ofDate == 0) return has(Unit::second);
  if (!namesDate()) return false;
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
  std::ranges::copy_if(all, std::back_inserter(numbers),
                       [](const DatePart& part) { return part.unit != Unit::hour; });
  std::vector<Unit> units;
  std::ranges::copy_if(units_, std::back_inserter(units), [&](Unit unit) {
    return unit <= Unit::day && !(namesMonth && unit == Unit::month);
  });
  if (namesMonth && !namesDate()) units = {Unit::day};
  const std::size_t whole = namesMonth ? 2 : 3;
  if (numbers.size() < whole) return units;
  const auto isDotted = [&](std::size_t i) { return text[numbers[i].start - 1] == u'.'; };

  const auto isYear = [&](std::size_t i) {
    return numbers[i].length == 4 && text[numbers[i].start] != u'0';
  };
  const bool beginsWithYear = !units.empty() && units.front() == Unit::year;
  // As "14 Jun 21", where the format has only the month and the year.
  const bool isWholeDate = numbers.size() == whole && !namesWholeDate() &&
                           !(numbers.size() == all.size() && holdTime(text, numbers, units.size()));
  // "24.12. 09" beside a whole date, and "24 Dec 09" beside one without a year.
  const DatePart& last = numbers.back();
  const auto followsBlank = [&](std::size_t i) { return isSpace(text[numbers[i].start - 1]); };
  const bool mayBeHour = has(Unit::hour) && numbers.size() == all.size() && !isYear(0) &&
                         last.length == 2 && followsBlank(numbers.size() - 1) &&
                         toInt(text.substr(last.start, last.length)) < 24;
  const bool mayBeYear = has(Unit::year) ? !namesMonth && !followsBlank(1) : isWholeDate;
  if (numbers.size() == whole && mayBeHour && mayBeYear) return std::nullopt;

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

// Whether numbers without colons can be: in "22/03" and "20.3." they can't, nor in a "3.5.27" whose
// first number is the day.
bool DateForm::canBeTime(TextView text, const std::vector<DatePart>& numbers, std::size_t first,
                         std::size_t end) const {
  for (std::size_t next = std::max<std::size_t>(first, 1); next < numbers.size() && next <= end;
       ++next) {
    const TextView gap = between(text, numbers[next - 1], numbers[next]);
    const bool isWithin = next > first && next < end;
    if (gap.size() == 1 && TextView(isWithin ? u"/-" : u"/-.").find(gap[0]) != gap.npos)
      return false;
    if (next != first && std::ranges::any_of(gap, foundation::isLetter)) return false;
  }
  const DatePart& last = numbers[end - 1];
  return !text.substr(last.start + last.length).starts_with(u'.');
}

// What is marked is the time of day, and without that what is more than a date.
bool DateForm::nameNumbers(TextView text, std::vector<DatePart>& numbers,
                           std::vector<Unit> dates) const {
  const auto isMarked = [](const DatePart& number) { return number.unit == Unit::hour; };
  auto time = std::ranges::find_if(numbers, isMarked);
  auto timeEnd = std::find_if_not(time, numbers.end(), isMarked);
  if (std::any_of(timeEnd, numbers.end(), isMarked)) return false;
  const auto withoutWeeks = [&] {
    std::erase_if(dates, [](Unit unit) { return unit == Unit::week || unit == Unit::quarter; });
  };
  if (std::ssize(numbers) - (timeEnd - time) < std::ssize(dates)) withoutWeeks();
  if (time == timeEnd && numbers.size() > dates.size()) {
    time = numbers.begin() + (beginsWithTime() ? 0 : dates.size());
    timeEnd = beginsWithTime() ? numbers.end() - dates.size() : numbers.end();
    if (!canBeTime(text, numbers, time - numbers.begin(), timeEnd - numbers.begin())) return false;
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
  std::optional<Reading> reading = readAsWritten(text, formerMonth);
  return reading ? reading : readFreely(text, formerMonth);
}

std::optional<DateForm::Reading> DateForm::readFreely(TextView text, int formerMonth) const {
  std::optional<Pieces> pieces = piecesOf(text);
  if (!pieces) return std::nullopt;
  markTime(text, *pieces);

  Reading reading;
  std::vector<DatePart>& parts = reading.parts;
  std::optional<DatePart> month, half;
  for (const auto& [start, word] : pieces->words) {
    if (isMonth({start, word}, *pieces)) {
      const int value = monthIn(word, formerMonth);
      if (month && month->value != value) return std::nullopt;
      month = DatePart{Unit::month, start, word.length, value};
    } else if (word.means(Unit::day)) {
      reading.weekdays = word.valuesOf(Unit::day);
    } else if (word.means(Unit::hourOfTwelve)) {
      half = DatePart{Unit::hourOfTwelve, start, word.length, word.meanings.front()->value};
    }
  }

  parts = std::move(pieces->numbers);
  const std::optional<std::vector<Unit>> dates = dateUnitsOf(text, parts, month.has_value());
  if (!dates) return std::nullopt;
  parts = withoutRuns(parts, *dates);
  if (!nameNumbers(text, parts, *dates)) return std::nullopt;
  if (!std::ranges::all_of(pieces->words, [&](const Word& word) { return suits(word, parts); }))
    return std::nullopt;
  if (month) parts.push_back(*month);
  if (half) parts.push_back(*half);
  if (parts.empty() && reading.weekdays.empty()) return std::nullopt;
  std::ranges::sort(parts, {}, &DatePart::start);
  return reading;
}

// "Week" and "o'clock" need a number of that unit beside them.
bool DateForm::suits(const Word& word, const std::vector<DatePart>& numbers) const {
  const bool isHour = word.found.means(Unit::hour);
  if (!isHour && !word.found.means(Unit::week)) return true;
  const auto next = std::ranges::lower_bound(numbers, word.start, {}, &DatePart::start);
  const auto isMeant = [&](const DatePart& number) {
    return isHour ? number.unit > Unit::day : number.unit == Unit::week;
  };
  return (next != numbers.end() && isMeant(*next)) ||
         (next != numbers.begin() && isMeant(next[-1]));
}

bool DateForm::isDividedLike(TextView text) const {
  const Text narrow = withNarrowSigns(text);
  const std::optional<std::vector<DatePart>> parts = partsOf(narrow);
  const bool hasYear = parts && std::ranges::count(*parts, Unit::year, &DatePart::unit) > 0;
  const auto isLeftOut = [&](Unit unit) {
    return unit > Unit::day || (unit == Unit::year && !hasYear);
  };
  if (namesTime() && !namesDate())
    return parts &&
           std::ranges::all_of(*parts, [](const auto& part) { return part.unit > Unit::day; });
  const DatePart* former = nullptr;
  std::size_t place = 0;
  for (const DatePart& part : parts.value_or(std::vector<DatePart>())) {
    if (part.unit > Unit::day) continue;
    while (place < units_.size() && isLeftOut(units_[place])) ++place;
    if (place == units_.size() || units_[place] != part.unit) return false;
    if (former && signIn(between(narrow, *former, part)) != signs_[place]) return false;
    former = &part;
    ++place;
  }
  return former;
}

}  // namespace app
