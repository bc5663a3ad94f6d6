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

// By which two parts are divided: a blank only where nothing else does.
char16_t signIn(TextView gap) {
  const TextView sign = trim(gap);
  return !sign.empty() ? sign.front() : gap.empty() ? u'\0' : u' ';
}

}  // namespace

TextView textBetween(TextView text, const DatePart& part, const DatePart& next) {
  const std::size_t end = part.start + part.length;
  return text.substr(end, next.start - end);
}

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
  return hasDayFirst() || (*first == Unit::year && signs_[day - units_.begin()] == u'-');
}

bool DateForm::beginsWithTime() const { return !units_.empty() && units_.front() > Unit::day; }

// As the format writes it

namespace {

// Months and weekdays are words unless they have two letters.
bool isWord(const foundation::DateToken& token) {
  return token.isPrefixed ||
         ((token.field == Unit::month || token.field == Unit::day) && token.length != 2);
}

bool isTimeOfDay(const foundation::DateToken& token) {
  return token.field >= Unit::hour && token.field <= Unit::second;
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
      const bool lacksTime = std::all_of(token, shape_.tokens.end(), isTimeOfDay) &&
                             std::none_of(shape_.tokens.begin(), token, isTimeOfDay);
      return lacksTime && at > 0 ? std::optional(reading) : std::nullopt;
    }
    if (isWord(*token)) {
      const FoundDateWord word = findDateWord(*words_, text.substr(at), token->field,
                                              token->isPrefixed ? TextView::npos : token->length);
      if (word.length == 0) return std::nullopt;
      if (token->field == Unit::month)
        reading.parts.push_back({Unit::month, at, word.length, word.monthNear(formerMonth)});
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

int DateForm::valueOf(TextView digits, Unit unit) const {
  const int value = toInt(digits);
  return unit == Unit::year && digits.size() == 2
             ? firstYear_ + (value + 100 - firstYear_ % 100) % 100
             : value;
}

// All ways

std::optional<std::vector<DatePart>> DateForm::partsOf(TextView text) const {
  std::optional<Reading> reading = read(text);
  const bool isDate = reading && !reading->parts.empty();
  return isDate ? std::optional(std::move(reading->parts)) : std::nullopt;
}

std::optional<DateForm::Reading> DateForm::read(TextView text, int formerMonth) const {
  text = withoutFraction(text);
  std::optional<Reading> reading = readAsWritten(text, formerMonth);
  return reading ? reading : readLoosely(text, formerMonth);
}

bool DateForm::isDividedLike(TextView text, bool mayLackYear) const {
  const Text narrow = withNarrowSigns(text);
  const std::optional<std::vector<DatePart>> parts = partsOf(narrow);
  if (namesTime() && !namesDate())
    return parts &&
           std::ranges::all_of(*parts, [](const auto& part) { return part.unit > Unit::day; });
  const DatePart* former = nullptr;
  std::size_t place = 0;
  for (const DatePart& part : parts.value_or(std::vector<DatePart>())) {
    if (part.unit > Unit::day) continue;
    const auto isLeftOut = [&](Unit unit) {
      return unit > Unit::day || (mayLackYear && unit == Unit::year && part.unit != unit);
    };
    while (place < units_.size() && isLeftOut(units_[place])) ++place;
    if (place == units_.size() || units_[place] != part.unit) return false;
    if (former && signIn(textBetween(narrow, *former, part)) != signs_[place]) return false;
    former = &part;
    ++place;
  }
  return former;
}

}  // namespace app
