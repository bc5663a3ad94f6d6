#include <algorithm>

#include "app/base/dates/date_form.h"
#include "app/base/texts/number_format.h"
#include "foundation/core/characters.h"

namespace app {

// A text that the format would not write so. Its words say what the numbers beside them are, and
// the others have the order of the format.
class DateForm::LooseDate {
 public:
  LooseDate(const DateForm& form, TextView text) : form_(form), text_(text) {}

  std::optional<Reading> read(int formerMonth);

 private:
  struct Word {
    std::size_t start;
    FoundDateWord found;

    bool means(Unit unit) const { return found.means(unit); }
    bool isClearlyMonth() const { return means(Unit::month) && !means(Unit::day); }
  };

  bool takeApart();
  bool mayStandAt(std::size_t at) const;
  void markTime();
  bool markTimeWithColons();
  bool isMinuteBehind(const Word& word, const DatePart& number) const;
  bool isMonth(const Word& word) const;

  std::optional<std::vector<Unit>> dateUnits(bool namesMonth) const;
  bool holdTime(const std::vector<DatePart>& numbers, std::size_t ofDate) const;
  bool mayEndWithHour(const std::vector<DatePart>& numbers) const;
  void splitRuns(const std::vector<Unit>& dates);
  bool nameNumbers(std::vector<Unit> dates);
  bool canBeTime(std::size_t first, std::size_t end, bool hasYear) const;
  bool suits(const Word& word) const;

  auto numberBehind(const Word& word) const {
    return std::ranges::lower_bound(numbers_, word.start, {}, &DatePart::start);
  }
  bool followsBlank(const DatePart& number) const {
    return number.start > 0 && isSpace(text_[number.start - 1]);
  }
  bool isJoined(std::size_t number, TextView sign) const {  // to the one before it
    return number > 0 && number < numbers_.size() &&
           textBetween(text_, numbers_[number - 1], numbers_[number]) == sign;
  }

  const DateForm& form_;
  TextView text_;
  // Until they are named, those of the time of day are hours, and all others are years.
  std::vector<DatePart> numbers_;
  std::vector<Word> words_;
};

namespace {

using Unit = foundation::DateField;

bool isOfTime(const DatePart& number) { return number.unit > Unit::day; }

}  // namespace

std::optional<DateForm::Reading> DateForm::readLoosely(TextView text, int formerMonth) const {
  return LooseDate(*this, text).read(formerMonth);
}

std::optional<DateForm::Reading> DateForm::LooseDate::read(int formerMonth) {
  if (!takeApart()) return std::nullopt;
  markTime();

  Reading reading;
  std::optional<DatePart> month, half;
  for (const Word& word : words_) {
    const auto part = [&](Unit unit, int value) {
      return DatePart{unit, word.start, word.found.length, value};
    };
    if (isMonth(word)) {
      const int value = word.found.monthNear(formerMonth);
      if (month && month->value != value) return std::nullopt;
      month = part(Unit::month, value);
    } else if (word.means(Unit::day)) {
      // As in "03月04日", where the day comes first.
      if (word.found.length == 1 && !reading.weekdays.empty()) return std::nullopt;
      reading.weekdays = word.found.valuesOf(Unit::day);
    } else if (word.means(Unit::hourOfTwelve)) {
      half = part(Unit::hourOfTwelve, word.found.meanings.front()->value);
    }
  }

  const std::optional<std::vector<Unit>> dates = dateUnits(month.has_value());
  if (!dates) return std::nullopt;
  splitRuns(*dates);
  if (!nameNumbers(*dates)) return std::nullopt;
  if (!std::ranges::all_of(words_, [&](const Word& word) { return suits(word); }))
    return std::nullopt;
  reading.parts = std::move(numbers_);
  if (month) reading.parts.push_back(*month);
  if (half) reading.parts.push_back(*half);
  if (reading.parts.empty() && reading.weekdays.empty()) return std::nullopt;
  std::ranges::sort(reading.parts, {}, &DatePart::start);
  return reading;
}

// Words and numbers

// "-5.3.27" is no date. Behind a number stand the "T" of "2027-12-24T08:30" and the signs for year,
// month and day, unless "4月6日" would be the 4th of June, or "6日 8.30" the 6th of August.
bool DateForm::LooseDate::mayStandAt(std::size_t at) const {
  const char16_t before = at > 0 ? text_[at - 1] : u'\0';
  const bool leadsNumber = at + 1 < text_.size() && isDigit(text_[at + 1]);
  if (text_[at] == u'-' && leadsNumber) return foundation::isAlphanumeric(before);
  const auto isOneOf = [&](TextView signs) { return signs.find(text_[at]) != TextView::npos; };
  if (isSpace(text_[at]) || isOneOf(u".,;:/-'") || isOneOf(form_.literals_)) return true;
  const bool knowsMonth = form_.hasDayFirst() ? std::ranges::any_of(words_, &Word::isClearlyMonth)
                                              : text_.find_first_of(u"月월") != TextView::npos;
  return isDigit(before) && isOneOf(knowsMonth ? u"T年月日년월일" : u"T");
}

// False for what stands in no date.
bool DateForm::LooseDate::takeApart() {
  for (std::size_t at = 0; at < text_.size();) {
    const bool mayBeWord =
        isDigit(text_[at]) ? form_.hasNumberedWords_ : foundation::isLetter(text_[at]);
    FoundDateWord word =
        mayBeWord ? findDateWord(*form_.words_, text_.substr(at)) : FoundDateWord();
    // Beside a number it is a weekday in "3/17水", but not in "2027-W09-1" and "5d".
    const bool isLetter = word.length == 1 && word.means(Unit::day);
    const bool isBehindNumber = at > 0 && isDigit(text_[at - 1]);
    const bool leadsNumber = at + 1 < text_.size() && isDigit(text_[at + 1]);
    if (isLetter && isBehindNumber && mayStandAt(at)) {
      ++at;
    } else if (isLetter && (isBehindNumber || leadsNumber) && text_[at] < u'一') {
      return false;
    } else if (word.length > 0) {
      words_.push_back({at, std::move(word)});
      at += words_.back().found.length;
    } else if (isDigit(text_[at])) {
      const std::size_t start = at;
      while (at < text_.size() && isDigit(text_[at])) ++at;
      numbers_.push_back({Unit::year, start, at - start, 0});
    } else if (!mayStandAt(at++)) {
      return false;
    }
  }
  return true;
}

bool DateForm::LooseDate::markTimeWithColons() {
  if (!form_.has(Unit::hour) && form_.literals_.find(u':') != Text::npos) return false;
  for (std::size_t i = 1; i < numbers_.size(); ++i)
    if (isJoined(i, u":")) numbers_[i - 1].unit = numbers_[i].unit = Unit::hour;
  return std::ranges::any_of(numbers_, isOfTime);
}

// As in "14 Uhr 30", but not in "14 Uhr 06.04.".
bool DateForm::LooseDate::isMinuteBehind(const Word& word, const DatePart& number) const {
  const std::size_t end = word.start + word.found.length;
  const TextView rest = trim(text_.substr(number.start + number.length));
  return word.means(Unit::hour) && number.length == 2 &&
         trim(text_.substr(end, number.start - end)).empty() &&
         (rest.empty() || rest.starts_with(u','));
}

// Without colons it is the number before "o'clock" or "pm", with those that points join to it or
// one behind the word, or such a pair behind a date: "24.12. 08.30", "24 Dec 08.30".
void DateForm::LooseDate::markTime() {
  if (markTimeWithColons()) return;
  for (const Word& word : words_) {
    if (!word.means(Unit::hour) && !word.means(Unit::hourOfTwelve)) continue;
    std::size_t end = numberBehind(word) - numbers_.begin();
    if (end == 0) continue;
    std::size_t first = end - 1;
    while (isJoined(first, u".")) --first;
    if (first == 0 && end == 3 && form_.namesDate()) first = 2;  // "8.6.14 Uhr"
    if (first + 1 == end && end < numbers_.size() && isMinuteBehind(word, numbers_[end])) ++end;
    for (; first < end; ++first) numbers_[first].unit = Unit::hour;
  }
  const bool hasMonth =
      std::ranges::any_of(words_, [](const Word& word) { return word.means(Unit::month); });
  const std::size_t count = numbers_.size();
  if (count + hasMonth < 4 || !isJoined(count - 1, u".")) return;
  if (numbers_[count - 1].length == 2 && followsBlank(numbers_[count - 2]))
    numbers_[count - 2].unit = numbers_[count - 1].unit = Unit::hour;
}

// And no weekday that begins alike: in French "mar" is a Tuesday, too. The month stands behind the
// day, or before a day and a whole year.
bool DateForm::LooseDate::isMonth(const Word& word) const {
  if (word.isClearlyMonth() || !word.means(Unit::month)) return word.isClearlyMonth();
  if (std::ranges::any_of(words_, &Word::isClearlyMonth)) return false;
  const auto next = numberBehind(word);
  const auto before = next - numbers_.begin() - std::count_if(numbers_.begin(), next, isOfTime);
  const auto behind = numbers_.end() - next - std::count_if(next, numbers_.end(), isOfTime);
  const bool beginsDate = behind == 1 && !form_.hasDayFirst();
  const bool beginsWholeDate = behind > 0 && behind < 3 && numbers_.back().length == 4;
  return before == 1 || (before == 0 && (beginsDate || beginsWholeDate));
}

// "Week" and "o'clock" need a number of that unit beside them.
bool DateForm::LooseDate::suits(const Word& word) const {
  const bool isHour = word.means(Unit::hour);
  if (!isHour && !word.means(Unit::week)) return true;
  const auto isMeant = [&](const DatePart& number) {
    return isHour ? isOfTime(number) : number.unit == Unit::week;
  };
  const auto next = numberBehind(word);
  return (next != numbers_.end() && isMeant(*next)) ||
         (next != numbers_.begin() && isMeant(next[-1]));
}

// What the numbers stand for

// Whether what could be a whole date has a time without colons in it, as "14 08.30", "24.12. 09"
// and "24.12. 9", but not "24.12.09".
bool DateForm::LooseDate::holdTime(const std::vector<DatePart>& numbers, std::size_t ofDate) const {
  if (!form_.has(Unit::hour) || !form_.namesDate()) return false;
  if (!form_.has(Unit::minute) || numbers.size() > ofDate + 1) return true;
  const DatePart& last = numbers.back();
  return last.length == 1 || (followsBlank(last) && !followsBlank(numbers[1]));
}

// As "24 Dec 09".
bool DateForm::LooseDate::mayEndWithHour(const std::vector<DatePart>& numbers) const {
  const DatePart& last = numbers.back();
  return form_.has(Unit::hour) && numbers.size() == numbers_.size() && last.length == 2 &&
         followsBlank(last) && toInt(text_.substr(last.start, last.length)) < 24;
}

// Those of the date, in their order. Nothing where that can't be told.
std::optional<std::vector<Unit>> DateForm::LooseDate::dateUnits(bool namesMonth) const {
  std::vector<DatePart> numbers;
  std::ranges::remove_copy_if(numbers_, std::back_inserter(numbers), isOfTime);
  std::vector<Unit> units;
  std::ranges::copy_if(form_.units_, std::back_inserter(units), [&](Unit unit) {
    return unit <= Unit::day && !(namesMonth && unit == Unit::month);
  });
  if (namesMonth && !form_.namesDate()) units = {Unit::day};
  const std::size_t whole = namesMonth ? 2 : 3;
  if (numbers.size() < whole) return units;

  const auto isYear = [&](std::size_t i) { return numbers[i].length == 4; };
  const auto isDotted = [&](std::size_t i) { return text_[numbers[i].start - 1] == u'.'; };
  const bool beginsWithYear = !units.empty() && units.front() == Unit::year;
  // As "14 Jun 21", where the format has only the month and the year.
  const bool isWholeDate = numbers.size() == whole && !form_.namesWholeDate() &&
                           !(numbers.size() == numbers_.size() && holdTime(numbers, units.size()));
  const bool mayEndWithYear =
      form_.has(Unit::year) ? !namesMonth && !followsBlank(numbers[1]) : isWholeDate;
  if (numbers.size() == whole && !isYear(0) && mayEndWithYear && mayEndWithHour(numbers))
    return std::nullopt;

  const bool lacksOnlyYear =
      form_.has(Unit::day) && form_.has(Unit::month) && !form_.has(Unit::year);
  const bool endsWithYear =
      isYear(whole - 1) || isWholeDate || (beginsWithYear && form_.yearDigits_ == 4);
  if (isYear(0) && !beginsWithYear) {
    units = {Unit::year, Unit::month, Unit::day};
  } else if (!isYear(0) && numbers[0].length < 4 && endsWithYear &&
             (beginsWithYear || units.size() < whole)) {
    if (lacksOnlyYear && (namesMonth || !isDotted(2) || form_.signs_[1] == u'.')) {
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

// "241227 0830" into "24 12 27 08 30".
void DateForm::LooseDate::splitRuns(const std::vector<Unit>& dates) {
  std::vector<DatePart> split;
  split.reserve(6);
  for (const DatePart& run : numbers_) {
    const std::size_t first = split.size();
    const bool isOfDate =
        form_.beginsWithTime() ? &numbers_.back() - &run < std::ssize(dates) : first < dates.size();
    if (run.length < 4 || run.length % 2 != 0 || (run.length == 4 && isOfDate)) {
      split.push_back(run);
      continue;
    }
    const std::size_t dateCount = dates.size() - std::min(first, dates.size());
    for (const std::size_t yearDigits : {form_.yearDigits_, 6 - form_.yearDigits_}) {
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
  numbers_ = std::move(split);
}

// Whether numbers without colons can be: in "22/03" and "20.3." they can't, nor in a "3.5.27" whose
// first number is the day. No month stands among them, as in "08.30 14 Dec 27". Beside a date with
// its year they stand apart, if anything does: in "08.10 25.3.27" they come first.
bool DateForm::LooseDate::canBeTime(std::size_t first, std::size_t end, bool hasYear) const {
  const DatePart& last = numbers_[end - 1];
  if (text_.substr(last.start + last.length).starts_with(u'.')) return false;
  const std::size_t start = numbers_[first].start;
  const std::size_t next = numbers_[std::min(end, numbers_.size() - 1)].start;
  if (std::ranges::any_of(text_.substr(start, next - start), foundation::isLetter)) return false;
  const auto isApart = [&](const DatePart& number) { return followsBlank(number); };
  const std::size_t border = first > 0 ? first : end;
  if (hasYear)
    return isApart(numbers_[border]) ||
           (std::none_of(numbers_.begin() + 1, numbers_.end(), isApart) &&
            (end - first > 1 || !isJoined(border, u".")));
  for (std::size_t i = std::max<std::size_t>(first, 1); i < numbers_.size() && i <= end; ++i) {
    const TextView gap = textBetween(text_, numbers_[i - 1], numbers_[i]);
    const bool isWithin = i > first && i < end;
    const TextView signsOfDate = isWithin ? u"/-" : u"/-.";
    if (gap.size() == 1 && signsOfDate.find(gap[0]) != gap.npos) return false;
  }
  return true;
}

// What is marked is the time of day, and without that what is more than a date.
bool DateForm::LooseDate::nameNumbers(std::vector<Unit> dates) {
  auto time = std::ranges::find_if(numbers_, isOfTime);
  auto timeEnd = std::find_if_not(time, numbers_.end(), isOfTime);
  if (std::any_of(timeEnd, numbers_.end(), isOfTime)) return false;
  if (std::ssize(numbers_) - (timeEnd - time) < std::ssize(dates))
    std::erase_if(dates, [](Unit unit) { return unit == Unit::week || unit == Unit::quarter; });
  if (time == timeEnd && numbers_.size() > dates.size()) {
    time = numbers_.begin() + (form_.beginsWithTime() ? 0 : dates.size());
    timeEnd = form_.beginsWithTime() ? numbers_.end() - dates.size() : numbers_.end();
    const bool hasYear = std::ranges::count(dates, Unit::year) > 0;
    if (!canBeTime(time - numbers_.begin(), timeEnd - numbers_.begin(), hasYear)) return false;
  }
  if (timeEnd - time > 3) return false;

  const std::size_t dateCount = numbers_.size() - (timeEnd - time);
  if (dateCount > dates.size()) return false;
  if (dateCount == 1 && dates.size() > 1) dates = {Unit::day};
  if (dateCount < dates.size()) std::erase(dates, Unit::year);

  constexpr Unit kTimes[] = {Unit::hour, Unit::minute, Unit::second};
  auto date = dates.begin();
  for (auto number = numbers_.begin(); number != numbers_.end(); ++number) {
    const bool isWithinTime = number >= time && number < timeEnd;
    number->unit = isWithinTime ? kTimes[number - time] : *date++;
    const bool isYear = number->unit == Unit::year;
    if (isYear ? number->length != 2 && number->length != 4 : number->length > 2) return false;
    number->value = form_.valueOf(text_.substr(number->start, number->length), number->unit);
  }
  return true;
}

}  // namespace app
