/*
 * Gives access to the fields of a record by setting, by setting and resource type, or by index.
 * Reading and writing both go through indexOf, which replaces an index that the record's table
 * doesn't have by kResSchedNotSet, so callers needn't check first.
 */
#include "app/planning/fields.h"

#include "app/data/data_table.h"
#include "app/data/record.h"
#include "app/data/record_transfer.h"

namespace app::RyResourceScheduler {

bool hasField(const RyDataTable& table, int index) {
  if (index < 0) return false;
  return index < table.getDataTableFieldCount() || table.getDataTableFieldByID(index);
}

int Fields::indexOf(Which which) const {
  // A typed setting holds one index for each resource type, and type_ chooses among them.
  const int index = which.field       ? settings_[*which.field]
                    : which.typeField ? settings_[*which.typeField][type_]
                                      : which.index;
  return hasField(record_.getDataTable(), index) ? index : kResSchedNotSet;
}

Text Fields::text(Which which) const { return record_.getText(indexOf(which)); }

int Fields::integer(Which which) const {
  return record_.readNumberEntry(indexOf(which)).value_or(0);
}

uint32_t Fields::date(Which which) const {
  return record_.readSecondsEntry(indexOf(which)).value_or(0);
}

std::optional<double> Fields::number(Which which) const {
  const int index = indexOf(which);
  const Text written = record_.getText(index);
  const RyDataTableField* const field =
      written.empty() ? nullptr : record_.getDataTable().getDataTableFieldByID(index);
  if (!field) return std::nullopt;

  std::optional<double> value;
  switch (field->getType()) {
    case DataFieldType::string:
      value = readAmount(record_, index, written);
      break;
    case DataFieldType::floatingPoint:
    case DataFieldType::fixedPoint:
    case DataFieldType::decimal:
      value = readNumber(record_, index);
      break;
    default:
      // Whole numbers count only if their text begins with a digit: "12" gives 12, while "-5"
      // gives nothing rather than a negative amount.
      if (isDigit(written.front())) value = integer(index);
  }
  return value && std::isfinite(*value) ? value : std::nullopt;
}

void Fields::writeText(Which which, TextView text) const {
  record_.writeEntry(indexOf(which), text);
}

void Fields::writeInteger(Which which, int value) const {
  record_.writeEntry(indexOf(which), value);
}

void Fields::writeDate(Which which, uint32_t date) const {
  // Zero means no date, as in date(), so an empty text is written instead of a time.
  if (date == 0) return writeText(which, {});
  record_.writeSecondsEntry(indexOf(which), date);
}

}  // namespace app::RyResourceScheduler
