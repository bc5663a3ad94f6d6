#pragma once

#include <map>
#include <optional>
#include <span>
#include <variant>

#include "app/base/dates/date_reader.h"
#include "app/data/decimal_marks.h"
#include "app/data/field_value.h"
#include "app/data/interface/csv.h"
#include "app/data/interface/definition.h"
#include "app/engine_names.h"
#include "wrapper/data.h"

namespace app {

// Brings values into records and out again, by the types of their fields. Dates are kept as times,
// floating-point numbers as doubles, and everything else as texts.
class RecordTransfer {
 public:
  explicit RecordTransfer(const GfClient& client);
  RecordTransfer(const RecordTransfer&) = delete;
  RecordTransfer& operator=(const RecordTransfer&) = delete;
  // Of the file that the texts are from, for one of its tables, and of the one for which they are
  // meant, if that is another. They stay with the caller.
  void setDecimalMarks(int table, const DecimalMarks& marks) {
    setDecimalMarks(table, marks, marks);
  }
  void setDecimalMarks(int table, const DecimalMarks& marks, const DecimalMarks& written) {
    table_ = table;
    marks_ = &marks;
    written_ = &written;
  }

  // The line of a data file. What is no date or number stays as a text, and is written as it came;
  // the first such field is answered.
  const GqDefinitionField* copyInterfaceRecordToDataContainer(const GqTableInfo& table,
                                                              const CsvRow& values,
                                                              GfDataContainer& record) const;
  // Whether the record has what it would get from this text, in both files.
  bool holds(const GfDataContainer& record, const GqDefinitionField& field, TextView text) const;
  // As a file has the value. It looks like another one of its column, as far as it reads back so.
  Text textOf(const GqDefinitionField& field, const GfDataContainer& record,
              TextView like = {}) const;

  // The record of another document with the same tables, value by value.
  void copyRecord(const GqTableInfo& table, const GfDataContainer& source,
                  GfDataContainer& record) const;

  // The values of an application. Converting gives nothing for one that doesn't fit its field.
  struct ClockTime {
    uint32_t localSeconds;  // since the start of the client's first year
  };
  // A view is one of the given value, and lasts no longer.
  using Stored = std::variant<TextView, Text, double, ClockTime>;
  std::optional<Stored> convert(const GqDefinitionField& field, const FieldValue& value) const;
  static void store(GfDataContainer& record, int field, const Stored& value);
  // All fields of the table; empty values too.
  static void store(GfDataContainer& record, const GqTableInfo& table,
                    std::span<const Stored> values);
  FieldValue load(const GqDefinitionField& field, const GfDataContainer& record) const;

 private:
  std::optional<Stored> convertText(const GqDefinitionField& field, TextView text,
                                    char16_t decimalMark) const;
  bool holds(const GfDataContainer& record, const GqDefinitionField& field, TextView text,
             char16_t decimalMark) const;
  bool readsBack(const GfDataContainer& record, const GqDefinitionField& field,
                 TextView number) const;
  std::optional<Stored> convertDate(std::chrono::local_seconds date) const;
  const DateReader& readerOf(const GqDefinitionField& field) const;
  std::optional<std::chrono::local_seconds> dateIn(const GfDataContainer& record, int field) const;
  Text plainTextOf(const GqDefinitionField& field, const GfDataContainer& record) const;
  char16_t markFor(const GqDefinitionField& field, TextView text) const;
  Text amountLike(const GqDefinitionField& field, TextView like, Text number) const;

  int table_ = 0;
  const DecimalMarks* marks_ = nullptr;
  const DecimalMarks* written_ = nullptr;
  std::chrono::local_seconds origin_;
  int firstYear_;                              // of the hundred that years of two digits mean
  using Readers = std::map<Text, DateReader>;  // by the formats that have occurred
  mutable Readers readers_;
  mutable const Readers::value_type* lastReader_ = nullptr;
};

// Whether a text is a date or a number of this field, which is none for texts.
bool isValueOf(const GqDefinitionField& field, TextView text);

// Fixed-point numbers are texts, and may have a decimal comma. Nothing for a field that isn't
// there.
std::optional<double> readNumber(const GfEntries& object, int field);
// The amount that such a text of an object begins with, as the others of its column are meant.
std::optional<double> readAmount(const GfEntries& object, int field, TextView text);

// For messages.
Text toDisplayText(const FieldValue& value);

}  // namespace app
