/*
 * Turns the comparison value of a filter into text and back. The writer visits the operand and
 * gives each type its own marks: quotes for strings, # for dates, brackets for fields and braces
 * for lists. The parser chooses by the first character and takes each value off the front of a
 * view, so that lists can read one item after the other. Both sides have to keep to the same
 * notation, or a written value cannot be read again.
 */
#include "control/filters/comparison_value.h"

#include <algorithm>
#include <charconv>
#include <utility>

#include "app/data/data_table_handler.h"
#include "app/filters/literals.h"
#include "app/settings/tools.h"

namespace gantt::detail {
namespace {

using namespace app;

constexpr TextView kTodayValue = u"<TODAY>";
constexpr TextView kInvalidValue = u"<INVALID>";

// One overload for each type an operand can hold. Single operands and lists come back through the
// same object, so nested values are written alike.
struct ComparisonValueWriter {
  const RyDataTableHandler& tables;

  Text operator()(std::monostate) const { return Text(kInvalidValue); }
  Text operator()(std::int64_t number) const { return toText(number); }
  Text operator()(FixedPoint number) const { return fixedPointText(number); }
  Text operator()(const Text& string) const { return RyTool::quoteString(string); }
  // All digits that count, and never an exponent.
  Text operator()(double number) const {
    // takeNumber reads only digits and points, so 1e+300 would end at the e. Such a number is
    // written out with its 301 digits instead; 400 characters hold any finite double, as the
    // longest need fewer than 330.
    const Text usual = exactDoubleText(number);
    if (usual.find(u'e') == Text::npos) return usual;
    char digits[400];
    return Text(digits,
                std::to_chars(digits, std::end(digits), number, std::chars_format::fixed).ptr);
  }
  Text operator()(const FilterDate& date) const {
    return u'#' + convertDateToDateString(date.time) + u'#';
  }
  Text operator()(const FilterField& field) const {
    // Today has a code but no column in the tables, so it is written as a word.
    if (field.code == FilterField::kToday) return Text(kTodayValue);
    return u'[' + tables.getCombinationByEncryptedYcDCEntry(field.code) + u']';
  }
  Text operator()(const SingleOperand& single) const { return std::visit(*this, single); }
  Text operator()(const OperandList& list) const {
    Text text;
    for (const SingleOperand& item : list.items)
      text += (text.empty() ? u"" : u",") + (*this)(item);
    return u'{' + text + u'}';
  }
};

// Each step takes what it reads from the text, and answers nothing when that is faulty.
class ComparisonValueParser {
 public:
  explicit ComparisonValueParser(const RyFilter& filter) : filter_(filter) {}

  // Answers one value and leaves the view behind it. Blanks in front are skipped, and an empty
  // text is faulty.
  std::optional<SingleOperand> takeSingle(TextView& text) const {
    text = trimLeft(text);
    if (text.empty()) return {};
    if (equalIgnoringCase(text.substr(0, kTodayValue.size()), kTodayValue)) {
      text.remove_prefix(kTodayValue.size());
      return fieldOperand(FilterField::kToday);
    }
    switch (text.front()) {
      case u'[':
        return takeField(text);
      case u'"':
        return takeString(text);
      case u'#':
        return takeDateValue(text);
      default:
        return takeNumber(text);
    }
  }

  // All items have the type of the first.
  std::optional<Operand> readSet(TextView items) const {
    OperandList list;
    // For "1, 2" it takes 1, removes the comma and takes 2. After a last comma, as in "1,",
    // another item is due and the set is refused; no items at all give an empty list.
    for (bool more = !trimLeft(items).empty(); more;) {
      std::optional<SingleOperand> item = takeSingle(items);
      if (!item) return {};
      if (list.items.empty()) list.type = getType(*item);
      if (getType(*item) != list.type) return {};
      list.items.push_back(std::move(*item));

      items = trimLeft(items);
      more = items.starts_with(u',');
      // Something other than a comma follows the item, as in "1 2".
      if (!more && !items.empty()) return {};
      items.remove_prefix(more ? 1 : 0);
    }
    return list;
  }

 private:
  // What stands between the first character and the closing one.
  static std::optional<TextView> takeEnclosed(TextView& text, char16_t closing) {
    // Searches behind the opening character, as it may be the same as the closing one. Of
    // "[A:B],1" the end is 4, the answer "A:B" and the rest ",1".
    const std::size_t end = text.find(closing, 1);
    if (end == TextView::npos) return {};
    return std::exchange(text, text.substr(end + 1)).substr(1, end - 1);
  }

  std::optional<SingleOperand> fieldOperand(int code) const {
    // A field without a type, or one that is itself a filter, cannot be compared with.
    const FilterType type = filter_.getCodeTypeForFieldID(code);
    if (type == FilterType::none || type == FilterType::filter) return {};
    return FilterField{code, type, Text(type == FilterType::date ? kDayMask : TextView())};
  }

  std::optional<SingleOperand> takeField(TextView& text) const {
    const std::optional<TextView> name = takeEnclosed(text, u']');
    if (!name) return {};
    // A name without its table would be read as the number 0, which is the first field.
    const bool isNumber = toText(toInt(*name)) == *name;
    if (!isNumber && name->find(u':') == TextView::npos) return {};
    return fieldOperand(filter_.getDataTableHandler().getEncryptedYcDCEntryByCombination(*name));
  }

  // A line break would not come back from a saved configuration.
  static std::optional<SingleOperand> takeString(TextView& text) {
    // A backslash skips the character after it, so an escaped quote does not end the string. With
    // a backslash at the very end, the position passes the size, which the next test catches.
    std::size_t end = 1;
    while (end < text.size() && text[end] != u'"') end += text[end] == u'\\' ? 2 : 1;
    if (end >= text.size() || text.find_first_of(u"\r\n") < end) return {};
    text.remove_prefix(1);
    return takeQuotedString(text);
  }

  std::optional<SingleOperand> takeDateValue(TextView& text) const {
    std::optional<TextView> date = takeEnclosed(text, u'#');
    if (!date) return {};
    // The text ## is a date without a time, not a fault.
    if (date->empty()) return FilterDate();
    const auto time = takeDate(*date, filter_.getBaseYear()).time;
    if (!time) return {};
    return FilterDate{time};
  }

  static std::optional<SingleOperand> takeNumber(TextView& text) {
    if (!isDigit(text.front()) && text.front() != u'-') return {};
    // Without a further character npos comes back, and the minimum makes it the whole rest. Of
    // "-3.5,7" the number is "-3.5" and the rest ",7".
    const std::size_t end = std::min(text.find_first_not_of(u"0123456789.", 1), text.size());
    TextView number = std::exchange(text, text.substr(end)).substr(0, end);
    const bool isWhole = number.find(u'.') == TextView::npos;
    const double value = takeDouble(number);
    constexpr double kMost = 9e18;
    // Casting a double beyond the range of 64 bits is undefined, so it is held at 9e18, just below
    // the limit of about 9.22e18.
    if (isWhole) return static_cast<std::int64_t>(std::clamp(value, -kMost, kMost));
    return value;
  }

  const RyFilter& filter_;
};

}  // namespace

Text comparisonValueText(const RyFilter& filter, const Operand& value) {
  return std::visit(ComparisonValueWriter{filter.getDataTableHandler()}, value);
}

std::optional<Operand> parseComparisonValue(const RyFilter& filter, TextView text) {
  const ComparisonValueParser parser(filter);
  text = trimRight(trimLeft(text));
  // The default operand is the one that the writer shows as this word.
  if (equalIgnoringCase(text, kInvalidValue)) return Operand();
  if (!text.starts_with(u'{')) return parser.takeSingle(text);
  if (!text.ends_with(u'}')) return {};
  // Both braces are there by now, so the text has at least two characters and the length cannot
  // wrap.
  return parser.readSet(text.substr(1, text.size() - 2));
}

}  // namespace gantt::detail
