/*
 * Compares the records of one table with the texts of a data file, and writes them as texts for
 * another. RecordTransfer does the conversion by field type; added here are the columns that
 * describe links, whose stored form may differ from the file's. The constructor looks these
 * columns up once, and isAsIn and textOf then treat them apart by their index.
 */
#include "app/data/record_values.h"

#include <algorithm>

#include "app/data/interface/csv_interface.h"

namespace app {

// Answers the position among the table's fields, not the field ID. Nothing when the role has no
// entry, or one in another table.
std::optional<std::size_t> columnOf(const RyInterface& interface, const GqTableInfo& table,
                                    PseudoField role) {
  const int entry = interface.getEncryptedYcDCEntry(role);
  if (entry < 0 || tableOfEntry(entry) != table.number) return std::nullopt;
  const auto field = std::ranges::find(table.fields(), fieldOfEntry(entry), &GqDefinitionField::id);
  if (field == table.fields().end()) return std::nullopt;
  return field - table.fields().begin();
}

RecordValues::RecordValues(const RyInterface& interface, const GqTableInfo& table,
                           const GfClient& client, char16_t separator, const DecimalMarks& written)
    : interface_(interface),
      table_(table),
      transfer_(client),
      separator_(separator),
      linkType_(columnOf(interface, table, PseudoField::linkType)),
      lag_(columnOf(interface, table, PseudoField::lag)) {
  transfer_.setDecimalMarks(table.number, interface.getModule().decimalMarks(), written);
  // Without lists, linkLists_ stays empty and textOf replaces no separators.
  if (!isList(interface.getRelationType())) return;
  for (const PseudoField role : {PseudoField::predecessor, PseudoField::successor}) {
    if (const std::optional<std::size_t> column = columnOf(interface, table, role))
      linkLists_.push_back(*column);
  }
}

// The field is an index into the table's fields. A missing link column is an empty optional, which
// equals no index.
bool RecordValues::isAsIn(const GfDataContainer& record, std::size_t field, TextView value) const {
  const GqDefinitionField& definition = table_.fields()[field];
  if (transfer_.holds(record, definition, value)) return true;
  // Links are made with the texts of the chart.
  if (field != linkType_ && field != lag_) return false;
  const Text held = record.readEntry(definition.id).value_or(Text());
  // An empty lag and a text such as isNoLag accepts mean the same.
  return field == linkType_ ? held == interface_.relationTypes().asStored(value)
                            : held.empty() && isNoLag(value);
}

Text RecordValues::textOf(const GfDataContainer& record, std::size_t field, TextView like) const {
  const GqDefinitionField& definition = table_.fields()[field];
  if (!definition.defined) return {};
  Text text = transfer_.textOf(definition, record, like);
  // With ";" in the interface and "," as separator_, "3;5" is written as "3,5".
  if (std::ranges::count(linkLists_, field) > 0)
    std::ranges::replace(text, interface_.getCSVSeparator(), separator_);
  return text;
}

// Undefined fields give empty texts but keep their place, so that columns stay aligned with the
// table.
CsvRow RecordValues::rowOf(const GfDataContainer& record) const {
  CsvRow row;
  for (std::size_t field = 0; field < table_.fields().size(); ++field)
    row.push_back(textOf(record, field));
  return row;
}

}  // namespace app
