/*
 * Learns from the lines of a data file which mark its amounts have before their decimals, and
 * applies it to read and rewrite them. Each line passes through look, which sorts what it finds by
 * column into numbers or texts; the answers of of and makePlain rest on the lines seen until then.
 */
#include "app/data/decimal_marks.h"

#include <algorithm>
#include <ranges>

#include "app/data/field_reference.h"

namespace app {
namespace {

// A text counts only if it starts like a number: "-1,5" does, "v1.2" doesn't.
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
    // A value without point or comma tells nothing, so its column may have no mark at all.
    if (mayHoldAmount(field->type, *value) && value->find_first_of(u".,") != Text::npos) {
      Columns& columns = isNumberType(field->type) ? numbers_ : texts_;
      columns[encryptYcDCEntry(field->id, table.number)].look(*value);
    }
  }
}

const DecimalMark& DecimalMarks::markOf(int table, const GqDefinitionField& field) const {
  // Static because the result is a reference, which must outlive the call.
  static const DecimalMark kNone;
  const Columns& columns = isNumberType(field.type) ? numbers_ : texts_;
  const auto mark = columns.find(encryptYcDCEntry(field.id, table));
  return mark == columns.end() ? kNone : mark->second;
}

char16_t DecimalMarks::of(int table, const GqDefinitionField& field) const {
  const char16_t told = markOf(table, field).told();
  return told != 0 ? told : usual_;
}

// In a column without any, that of the others.
char16_t DecimalMarks::ofNewAmounts(int table, const GqDefinitionField& field) const {
  if (const char16_t own = markOf(table, field).ofNewAmounts(usual_)) return own;
  // Only number columns are combined; marks in texts have no say.
  DecimalMark ofFile;
  for (const DecimalMark& mark : numbers_ | std::views::values) ofFile.include(mark);
  return ofFile.told();
}

bool DecimalMarks::giveMeaning() const {
  return std::ranges::any_of(numbers_ | std::views::values,
                             [&](const DecimalMark& mark) { return mark.givesMeaning(usual_); });
}

void DecimalMarks::makePlain(const GqTableInfo& table, CsvRow& values) const {
  auto value = values.begin();
  for (auto field = table.fields().begin(); field != table.fields().end() && value != values.end();
       ++field, ++value) {
    // Texts stay as written, and a value from which withoutGroups can't make a number keeps its
    // form.
    if (!isNumberType(field->type) || !mayHaveGroups(*value)) continue;
    *value = withoutGroups(*value, of(table.number, *field)).value_or(*value);
    // Without a point its last digits would be decimals.
    if (field->type == DataFieldType::decimal && value->find_first_of(u".,") == Text::npos)
      *value += u'.';
  }
}

}  // namespace app
