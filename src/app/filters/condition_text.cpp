/*
 * Translates the text of a condition into subconditions and writes subconditions back as text.
 * Reading eats its way forward: a step gets the remaining text by reference and cuts off what it
 * has understood, and the next step goes on from there, so the order of the calls is the grammar.
 * The compiler handles one field and one comparison per round and stops at the first fault. The
 * writer shares the tables of keywords and type letters with the reader, so a change to a table or
 * a mark must suit both directions.
 */
#include "app/filters/condition_text.h"

#include <algorithm>
#include <limits>
#include <utility>

#include "app/filters/literals.h"
#include "app/settings/tools.h"

namespace app {
namespace {

constexpr TextView kConnectors = u"&|";
constexpr TextView kFilterPrefix = u"<FILTER>'";
constexpr TextView kInvalidOperator = u"<invalid_operator>";

// A word that stands for a field.
struct FieldKeyword {
  TextView word;
  // An int is a fixed code of FilterField. An AdditionalField has a code that only the catalog
  // knows, so it must go through codeOf before it is compared.
  std::variant<int, AdditionalField> meaning;
};

// The first word for a meaning is the one that is written.
constexpr FieldKeyword kFieldKeywords[] = {
    {u"INPUTBOX", FilterField::kInputBox},
    {u"A\"?\"", FilterField::kInputBox},
    {u"D\"?\"", FilterField::kInputBox},
    {u"I\"?\"", FilterField::kInputBox},
    {u"F\"?\"", FilterField::kInputBox},
    {u"TODAY", FilterField::kToday},
    {u"SB_GRPLVL", FilterField::kSummaryBarLevel},
    {u"GRPLVL", FilterField::kSummaryBarLevel},
    {u"BAR_GROUP_LEVEL", AdditionalField::groupingLevel},
    {u"BAR_GROUP_COLLAPSED", AdditionalField::groupCollapsed},
    {u"BAR_GROUP_NODES_BELOW", AdditionalField::nodesInSeparateRows},
    {u"BAR_GROUP_NODES_OVERLAID", AdditionalField::nodesOverlaid},
    {u"BAR_GROUP_ROW", AdditionalField::rowNumberInGroup},
    {u"BAR_GROUP_IS_GROUP", AdditionalField::groupOrSummaryNode},
    {u"NODE_READONLY", AdditionalField::nodeReadOnly},
    {u"LINK_DIRECTION", AdditionalField::linkDirection},
};

// Behind the operator, a letter has the field read as another type than its own.
struct TypeLetter {
  char16_t letter;
  FilterType type;
};
// Read from letter to type and written from type to letter, so a letter or a type may stand here
// only once. The types none and filter have no letter.
constexpr TypeLetter kTypeLetters[] = {{u'A', FilterType::string},
                                       {u'D', FilterType::date},
                                       {u'I', FilterType::integer},
                                       {u'F', FilterType::fixedPoint},
                                       {u'P', FilterType::real}};

int codeOf(const FieldKeyword& keyword, const FieldCatalog& catalog) {
  const int* code = std::get_if<int>(&keyword.meaning);
  return code ? *code : catalog.getCode(std::get<AdditionalField>(keyword.meaning));
}

// Looks at the start of the text only and takes the first row that fits. A new word that begins
// with another one must therefore stand before it.
const FieldKeyword* parseKeyword(TextView text) {
  for (const FieldKeyword& keyword : kFieldKeywords) {
    if (text.starts_with(keyword.word)) return &keyword;
  }
  return nullptr;
}

const FieldKeyword* keywordFor(int code, const FieldCatalog& catalog) {
  // Without this, a catalog that answers kNone for an additional field would have an unset field
  // written as that keyword.
  if (code == FilterField::kNone) return nullptr;
  for (const FieldKeyword& keyword : kFieldKeywords) {
    if (codeOf(keyword, catalog) == code) return &keyword;
  }
  return nullptr;
}

bool skipPrefix(TextView& text, TextView prefix) {
  if (!text.starts_with(prefix)) return false;
  text.remove_prefix(prefix.size());
  return true;
}

TextView takeFirst(TextView& text, std::size_t length) {
  // A length of npos is cut down to the whole text, so the result of a failed search can be passed
  // in directly.
  length = std::min(length, text.size());
  return std::exchange(text, text.substr(length)).substr(0, length);
}

// "[12]"; no digits mean 0.
std::optional<int> takeFieldNumber(TextView& text) {
  if (!skipPrefix(text, u"[")) return {};
  const int number = takeInteger(text);
  // The largest int is refused as a number. On a fault the text may already be cut, so a caller
  // that wants to try something else must pass a copy.
  if (number == std::numeric_limits<int>::max() || !skipPrefix(text, u"]")) return {};
  return number;
}

// Each step takes what it reads from the text, and answers nothing when that is faulty.
class ConditionCompiler {
 public:
  explicit ConditionCompiler(const FieldCatalog& catalog) : catalog_(catalog) {}

  CompiledCondition compile(TextView text) const {
    // Only the empty text starts out valid; any other must earn it by being read to its end.
    CompiledCondition result{.values = {}, .valid = text.empty()};
    std::vector<Subcondition>& all = result.values.subconditions;
    while (!text.empty()) {
      const std::optional<FilterField> field = takeField(text, all.empty() ? nullptr : &all.back());
      // The flag is already false here, because an earlier round, if there was one, left text
      // behind.
      if (!field) break;
      // The field has been taken before this search, so a connector inside a filter's name does no
      // harm. In [1]in{"a&b"}|[3]=1 the quoted & is passed over, and the comparison is in{"a&b"}.
      TextView comparison = takeFirst(text, findOutsideQuotes(text, kConnectors));
      std::optional<Subcondition> one = takeComparison(comparison, *field);
      if (!one || !comparison.empty()) break;

      // Set before the connector is taken, so that a text ending in one is invalid: [3]=1& keeps
      // its subcondition, but the flag stays false.
      result.valid = text.empty();
      if (!text.empty()) one->connection = takeFirst(text, 1) == u"|" ? ConnOp::any : ConnOp::all;
      all.push_back(std::move(*one));
    }
    return result;
  }

 private:
  // A subcondition that names no field is about that of the one before it.
  std::optional<FilterField> takeField(TextView& text, const Subcondition* before) const {
    if (skipPrefix(text, kFilterPrefix)) {
      const TextView name = takeFirst(text, text.find(u'\''));
      if (!skipPrefix(text, u"'")) return {};
      return fieldOf(FilterField::kOtherFilter, name);
    }
    if (text.starts_with(u'[')) {
      const std::optional<int> number = takeFieldNumber(text);
      if (!number || *number < 0) return {};
      return fieldOf(*number);
    }
    if (const FieldKeyword* keyword = parseKeyword(text)) {
      const int code = codeOf(*keyword, catalog_);
      // These two make sense only as operands; on the left side they are a fault.
      if (code == FilterField::kInputBox || code == FilterField::kToday) return {};
      text.remove_prefix(keyword->word.size());
      return fieldOf(code);
    }
    if (!before) return {};
    // In [3]>1&<5 the second part is about field 3 too. Its type is looked up afresh, so a type
    // letter in the first part doesn't carry over.
    return fieldOf(before->field.code, before->field.filterName);
  }

  FilterField fieldOf(int number, TextView filterName = {}) const {
    const int code = catalog_.completeCode(number);
    return {code, getCodeTypeForFieldID(catalog_, code), {}, Text(filterName)};
  }

  // All between the field and the connector.
  std::optional<Subcondition> takeComparison(TextView& text, const FilterField& field) const {
    Subcondition one{.field = field};
    // The mark for an invalid operator is read as an empty operator text, the reverse of what
    // subconditionText writes.
    const TextView operatorText = skipPrefix(text, kInvalidOperator)
                                      ? TextView()
                                      : takeFirst(text, getOperatorText(text).size());
    // The letter must be taken before the operator is made, since CompOp::fromText needs the final
    // type. In [3]=A"5" field 3 is compared as a string, whatever its own type.
    one.field.type = takeTypeLetter(text).value_or(field.type);
    one.op = CompOp::fromText(operatorText, one.field.type);

    while (!text.empty() && !beginsOperand(text)) text.remove_prefix(1);
    const FieldKeyword* keyword = parseKeyword(text);
    // Only a box that is the operand itself counts; one inside a list starts with a brace and
    // isn't noticed here.
    if (keyword && codeOf(*keyword, catalog_) == FilterField::kInputBox) {
      one.inputBox = InputBox::open;
    }
    std::optional<Operand> operand = takeOperand(text, one.field.type);
    if (!operand) return {};
    one.operand = std::move(*operand);
    // The field is compared as exactly as its operand says, so it takes over that mask.
    if (one.field.type == FilterType::date) one.field.dateMask = getDateMask(one.operand);

    // A single bracket and a mask behind the operand are dropped. Anything else that is left makes
    // compile stop.
    skipPrefix(text, u"]");
    takeDateMask(text);
    return one;
  }

  static std::optional<FilterType> takeTypeLetter(TextView& text) {
    if (text.empty() || parseKeyword(text)) return {};
    const auto row = std::ranges::find(kTypeLetters, text.front(), &TypeLetter::letter);
    if (row == std::end(kTypeLetters)) return {};
    text.remove_prefix(1);
    return row->type;
  }

  static bool beginsOperand(TextView text) {
    // The text must not be empty. A string has to start with a quote, a digit or another of these
    // characters, as takeComparison skips whatever comes before them.
    return TextView(u"[-,.{\"0123456789").find(text.front()) != TextView::npos ||
           parseKeyword(text);
  }

  std::optional<Operand> takeOperand(TextView& text, FilterType type) const {
    if (text.empty()) return {};
    if (skipPrefix(text, u"{")) return takeList(text, type);
    if (text.starts_with(u'"') && type != FilterType::string && type != FilterType::none) {
      // Quotes around anything but a string mean nothing.
      const Text content = takeQuotedString(text = text.substr(1));
      TextView rest = content;
      const std::optional<SingleOperand> single = takeSingle(rest, type);
      // The value must fill the quotes; a remainder inside them is a fault.
      return rest.empty() ? single : std::nullopt;
    }
    return takeSingle(text, type);
  }

  // A field on the right side is read as the type of the subcondition.
  std::optional<SingleOperand> takeSingle(TextView& text, FilterType type) const {
    if (!text.starts_with(u'[') && !parseKeyword(text)) return takeConstant(text, type);

    const bool isNumbered = text.starts_with(u'[');
    // Without a mask in the text, a numbered field is compared to the minute and a keyword to the
    // day: [7]=[8] against [7]=TODAY.
    std::optional<FilterField> field = takeReference(text, isNumbered ? kMinuteMask : kDayMask);
    if (!field) return {};
    if (isNumbered) field->code = catalog_.completeCode(field->code);
    // Keywords for levels and other numbers stay integers, while TODAY takes the type of the
    // subcondition. The mask can be fitted only after this, because it depends on the final type.
    if (isNumbered || field->type != FilterType::integer) field->type = type;
    return withFittingMask(std::move(*field));
  }

  std::optional<FilterField> takeReference(TextView& text, TextView defaultMask) const {
    std::optional<int> code;
    if (const FieldKeyword* keyword = parseKeyword(text)) {
      text.remove_prefix(keyword->word.size());
      code = codeOf(*keyword, catalog_);
    } else {
      code = takeFieldNumber(text);
    }
    if (!code) return {};
    return FilterField{*code, getCodeTypeForFieldID(catalog_, *code),
                       Text(takeDateMask(text).value_or(defaultMask))};
  }

  static FilterField withFittingMask(FilterField field) {
    // Masks take part in the comparison of fields, so a leftover one would make equal conditions
    // differ.
    if (field.type != FilterType::date) field.dateMask.clear();
    return field;
  }

  // The operand of an unknown field is kept as a string, so that it can be written back.
  SingleOperand takeConstant(TextView& text, FilterType type) const {
    switch (type) {
      case FilterType::integer:
      case FilterType::filter:
        return takeInteger(text);
      case FilterType::fixedPoint:
        return takeFixedPoint(text);
      case FilterType::real:
        return takeDouble(text);
      case FilterType::date:
        return takeDate(text, catalog_.getBaseYear());
      default:
        break;
    }
    skipPrefix(text, u"\"");
    Text string = takeQuotedString(text);
    // Drops what is left before the next comma, brace or quote, or all of it if there is none.
    takeFirst(text, text.find_first_of(u",}\""));
    return string;
  }

  // An empty item ends the list.
  std::optional<Operand> takeList(TextView& text, FilterType type) const {
    // A brace inside quotes doesn't close the list; without a closing one outside them, the
    // operand is faulty.
    TextView items = takeFirst(text, findOutsideQuotes(text, u"}"));
    if (!skipPrefix(text, u"}")) return {};
    OperandList list{type};
    for (;;) {
      const TextView item = trimLeft(takeFirst(items, findOutsideQuotes(items, u",")));
      // Also the normal end: once the items are used up, the next one is empty. {1,,2} thus gives
      // only 1.
      if (item.empty()) return list;
      list.items.push_back(readListItem(item, type));
      skipPrefix(items, u",");
    }
  }

  // A field in a list keeps its own type. What follows the value is ignored.
  SingleOperand readListItem(TextView item, FilterType type) const {
    // Tried on a copy, because a failed attempt may have cut the text that is then read as a
    // constant.
    if (TextView rest = item; const std::optional<FilterField> field = takeReference(rest, {})) {
      return withFittingMask(*field);
    }
    // Only the opening quote has to go, since the closing one falls under what is ignored.
    if (type != FilterType::string && type != FilterType::none) skipPrefix(item, u"\"");
    if (type == FilterType::fixedPoint) return roundToFixedPoint(takeDouble(item));
    return takeConstant(item, type);
  }

  // Held by reference, so the catalog must outlive the compiler; compileCondition needs it for one
  // call only.
  const FieldCatalog& catalog_;
};

Text maskText(TextView mask) { return u'^' + Text(mask) + u'$'; }

Text fieldText(const FilterField& field, const FieldCatalog& catalog) {
  // Keywords come before numbers, so a code with a word is never written in brackets. With several
  // words the first row wins: an input box is written as INPUTBOX, not as A"?".
  if (const FieldKeyword* keyword = keywordFor(field.code, catalog)) return Text(keyword->word);
  if (field.code == FilterField::kOtherFilter)
    return Text(kFilterPrefix) + field.filterName + u'\'';
  return u'[' + toText(field.code) + u']';
}

// A new alternative of SingleOperand needs an overload of its own here. Without a fitting one it
// would turn back into a SingleOperand, and the visit would call itself without end.
struct OperandWriter {
  const FieldCatalog& catalog;

  Text operator()(std::monostate) const { return u"<invalid_value>"; }
  Text operator()(std::int64_t number) const { return toText(number); }
  Text operator()(FixedPoint number) const { return fixedPointText(number); }
  Text operator()(double number) const { return exactDoubleText(number); }
  Text operator()(const Text& string) const { return RyTool::quoteString(string); }
  Text operator()(const FilterField& field) const {
    return fieldText(field, catalog) +
           (field.type == FilterType::date ? maskText(field.dateMask) : Text());
  }
  Text operator()(const FilterDate& date) const {
    if (date.time) return convertDateToDateString(date.time) + maskText(date.mask);
    // A date without a time is written as 0 with a mask, as in 0^DD.MM.YYYY$, so that it still
    // reads as a date with its exactness.
    return u'0' + maskText(date.mask.empty() ? kDayMask : date.mask);
  }
  Text operator()(const SingleOperand& single) const { return std::visit(*this, single); }
  Text operator()(const OperandList& list) const {
    Text text;
    for (const SingleOperand& item : list.items)
      text += (text.empty() ? u"" : u",") + (*this)(item);
    return u'{' + text + u'}';
  }
};

Text subconditionText(const Subcondition& one, const FieldCatalog& catalog) {
  Text text = fieldText(one.field, catalog);
  text += one.op.text().empty() ? kInvalidOperator : one.op.text();

  const auto letter = std::ranges::find(kTypeLetters, one.op.type, &TypeLetter::type);
  // The letter is needed only where the operator's type differs from what the catalog says of the
  // field, as that is the type the reader assumes without one.
  if (letter != std::end(kTypeLetters) &&
      one.op.type != getCodeTypeForFieldID(catalog, one.field.code)) {
    text += letter->letter;
    // Else it would read as a typed input box.
    if (one.operand == Operand(SingleOperand(Text(u"?")))) text += u' ';
  }
  // What the user has answered is not stored: the next one is asked again.
  const OperandWriter write{catalog};
  if (one.inputBox != InputBox::none) return text + write(FilterField{FilterField::kInputBox});
  return text + std::visit(write, one.operand);
}

}  // namespace

FilterType getCodeTypeForFieldID(const FieldCatalog& catalog, int code) {
  // The day and the input box have keywords as well, so they must be answered before the last
  // line, which would call them integers.
  if (code == FilterField::kToday) return FilterType::date;
  if (code == FilterField::kOtherFilter) return FilterType::filter;
  if (code == FilterField::kInputBox) return FilterType::none;
  return keywordFor(code, catalog) ? FilterType::integer : catalog.getDataType(code);
}

CompiledCondition compileCondition(TextView text, const FieldCatalog& catalog) {
  return ConditionCompiler(catalog).compile(text);
}

Text makeCondition(const RyFilterValueArr& values, const FieldCatalog& catalog) {
  Text text;
  for (const Subcondition& one : values.subconditions) {
    text += subconditionText(one, catalog);
    // The last one is known by its address, as an equal subcondition may stand earlier. Its
    // connector is left out, because a text that ends in one doesn't compile as valid.
    if (&one == &values.subconditions.back() || one.connection == ConnOp::end) continue;
    text += one.connection == ConnOp::any ? u'|' : u'&';
  }
  return text;
}

}  // namespace app
