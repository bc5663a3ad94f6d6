#include "app/data/decimal_marks.h"

#include <algorithm>
#include <ranges>

#include "app/data/field_reference.h"

namespace app {
namespace {

bool mayHoldAmount(DataFieldType type, TextView value) {
  if (type == DataFieldType::string)
    return !value.empty() && (isDigit(value[0]) || value[0] == u'-');
  return isNumberType(type);
}

}  // namespace

void DecimalMarks::look(const GqTableInfo& table, const CsvRow& values) {
  auto value = values.begin();
  for (auto field = table.fields().begin(); field != table.fields().end() && value != values.end();
       ++field, ++value) {
    if (mayHoldAmount(field->type, *value) && value->find_first_of(u".,") != Text::npos)
      (isNumberType(field->type) ? marks_ : ofTexts_)[field->id].look(*value);
  }
}

const DecimalMark& DecimalMarks::of(const GqDefinitionField& field) const {
  static const DecimalMark kNone;
  const auto& marks = isNumberType(field.type) ? marks_ : ofTexts_;
  const auto mark = marks.find(field.id);
  return mark == marks.end() ? kNone : mark->second;
}

void DecimalMarks::tell(DecimalMark& ofFile) const {
  for (const DecimalMark& mark : marks_ | std::views::values) ofFile.include(mark);
}

bool DecimalMarks::giveMeaning(char16_t usual) const {
  return std::ranges::any_of(marks_ | std::views::values,
                             [&](const DecimalMark& mark) { return mark.givesMeaning(usual); });
}

void DecimalMarks::reduceTo(const DecimalMarks& written, char16_t usual) {
  for (auto& [field, mark] : marks_) {
    if (!mark.givesMeaning(usual)) continue;
    const auto other = written.marks_.find(field);
    mark = other == written.marks_.end() ? DecimalMark() : other->second.withoutDoubtful();
  }
}

}  // namespace app
