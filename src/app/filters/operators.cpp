/*
 * Translates between the number that callers use for an operator, its text in a condition, and the
 * wording shown to people. Two tables carry this: kSpellings has the texts of each comparison,
 * kFamilies has the comparisons of a type in the order of their codes. fromCode and code read the
 * same runs, so they undo each other for known codes. A text needs its type to be understood,
 * since "<" is `less` for numbers and `beginsWith` for strings.
 */
#include "app/filters/operators.h"

#include <algorithm>

namespace app {
namespace {

using enum Comparison;

struct Spelling {
  Comparison comparison;
  TextView text;
  TextView symbol;
  TextView words;
  TextView forDates = {};  // in place of both symbol and words
};

// Needs a row for each Comparison, as spellingOf uses what it finds without a test. `less` and
// `greater` stand before the string comparisons that share their texts, so a search by text alone
// finds them first.
constexpr Spelling kSpellings[] = {
    {none, u"", u"", u""},
    {equal, u"=", u"=", u"equal"},
    {notEqual, u"#", u"!=", u"not equal"},
    {less, u"<", u"<", u"less than", u"earlier than"},
    {lessOrEqual, u"-", u"<=", u"less or equal", u"earlier or equal"},
    {greater, u">", u">", u"greater than", u"later than"},
    {greaterOrEqual, u"+", u">=", u"greater or equal", u"later or equal"},
    {beginsWith, u"<", u"begins with", u"begins with"},
    {notBeginsWith, u">", u"does not begin with", u"does not begin with"},
    {contains, u"{", u"contains", u"contains"},
    {notContains, u"}", u"does not contain", u"does not contain"},
    {in, u"in", u"in", u"in"},
    {notIn, u"not_in", u"not in", u"not in"},
};

// Older conditions have it for "equal".
constexpr TextView kOldEqualText = u"~";

// Each type has a run of codes, one for each of its comparisons.
struct OperatorFamily {
  FilterType type;
  int firstCode;
  std::initializer_list<Comparison> comparisons;
};

const std::initializer_list<Comparison> kOfOrderedValues = {
    equal, notEqual, less, lessOrEqual, greater, greaterOrEqual, in, notIn};

// A code is firstCode plus the place in the list, so a list must keep its order and the runs must
// not overlap: real numbers take 33 to 40.
const OperatorFamily kFamilies[] = {
    {FilterType::string,
     1,
     {equal, notEqual, beginsWith, notBeginsWith, contains, notContains, in, notIn}},
    {FilterType::integer, 9, kOfOrderedValues},
    {FilterType::fixedPoint, 17, kOfOrderedValues},
    {FilterType::date, 25, kOfOrderedValues},
    {FilterType::real, 33, kOfOrderedValues},
    {FilterType::filter, 41, {equal, notEqual}},
};

const Spelling& spellingOf(Comparison comparison) {
  return *std::ranges::find(kSpellings, comparison, &Spelling::comparison);
}

}  // namespace

CompOp CompOp::fromCode(int code) {
  for (const auto& [type, first, comparisons] : kFamilies) {
    if (code >= first && code < first + std::ssize(comparisons)) {
      // 28 lies in the run of dates, which begins at 25: place 3, less or equal.
      return {type, comparisons.begin()[code - first]};
    }
  }
  return {};
}

CompOp CompOp::fromText(TextView text, FilterType type) {
  // The text has to be one operator and nothing more: "<=" begins with "<" but isn't equal to it,
  // so no comparison comes back.
  if (text.empty() || getOperatorText(text) != text) return {type};

  const auto family = std::ranges::find(kFamilies, type, &OperatorFamily::type);
  // Without a type it has no code, but is written back as it was.
  if (family == std::end(kFamilies)) {
    const auto spelling = std::ranges::find(kSpellings, text, &Spelling::text);
    return {type, spelling == std::end(kSpellings) ? equal : spelling->comparison};
  }
  for (const Comparison comparison : family->comparisons) {
    if (spellingOf(comparison).text == text) return {type, comparison};
  }
  // A known operator that the type lacks becomes `equal`, such as "{" for integers. Filters, and
  // "~" for real numbers, get none instead.
  const bool meansNothing =
      type == FilterType::filter || (type == FilterType::real && text == kOldEqualText);
  return {type, meansNothing ? none : equal};
}

int CompOp::code() const {
  const auto family = std::ranges::find(kFamilies, type, &OperatorFamily::type);
  if (family == std::end(kFamilies)) return 0;
  const auto place = std::ranges::find(family->comparisons, comparison);
  if (place == family->comparisons.end()) return 0;
  return family->firstCode + static_cast<int>(place - family->comparisons.begin());
}

TextView CompOp::text() const { return spellingOf(comparison).text; }

TextView CompOp::symbol() const {
  const Spelling& spelling = spellingOf(comparison);
  return type == FilterType::date && !spelling.forDates.empty() ? spelling.forDates
                                                                : spelling.symbol;
}

TextView CompOp::words() const {
  const Spelling& spelling = spellingOf(comparison);
  return type == FilterType::date && !spelling.forDates.empty() ? spelling.forDates
                                                                : spelling.words;
}

TextView getOperatorText(TextView text) {
  for (const Spelling& spelling : kSpellings) {
    // The empty text of the first row would match everything, so it is passed over.
    if (!spelling.text.empty() && text.starts_with(spelling.text)) return spelling.text;
  }
  return text.starts_with(kOldEqualText) ? kOldEqualText : TextView();
}

}  // namespace app
