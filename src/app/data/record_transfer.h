#pragma once

#include <memory>
#include <optional>
#include <variant>

#include "app/data/field_value.h"
#include "app/data/interface/csv.h"
#include "app/data/interface/definition.h"
#include "app/engine_names.h"
#include "wrapper/data.h"

namespace app {

// Brings values into records and out again, by the types of their fields. Dates are kept as times,
// floating-point numbers as doubles, and everything else as texts.
//
// While it lives, the client may have the date format of some field, and may be quiet about errors:
// do nothing else with the engine meanwhile.
class RecordTransfer {
 public:
  explicit RecordTransfer(GfProject& project);
  ~RecordTransfer();

  // The line of a data file. What is no date or number stays as a text, and is written as it came;
  // the first such field is answered.
  const GqDefinitionField* copyInterfaceRecordToDataContainer(const GqTableInfo& table,
                                                              const CsvRow& values,
                                                              GfDataContainer& record);
  void copyDataContainerToInterfaceRecord(const GqTableInfo& table, const GfDataContainer& record,
                                          CsvRow& values);

  // The record of another document with the same tables, value by value.
  void copyRecord(const GqTableInfo& table, const GfDataContainer& source, GfDataContainer& record);

  // The values of an application. Converting gives nothing for one that doesn't fit its field.
  struct Time {
    uint32_t seconds;
    EntryCode code;
  };
  using Stored = std::variant<Text, double, Time>;
  std::optional<Stored> convert(const GqDefinitionField& field, const FieldValue& value);
  static void store(GfDataContainer& record, int field, const Stored& value);
  FieldValue load(const GqDefinitionField& field, const GfDataContainer& record) const;

 private:
  std::optional<Stored> convertText(const GqDefinitionField& field, TextView text);
  std::optional<Stored> convertDateText(const GqDefinitionField& field, TextView text);
  std::optional<Stored> convertDate(std::chrono::local_seconds date) const;
  Text textOf(const GqDefinitionField& field, const GfDataContainer& record);
  void useDateFormatOf(const GqDefinitionField& field);
  std::chrono::local_seconds origin() const;

  GfProject& project_;
  GfClient& client_;
  std::optional<QuietErrors> quiet_;
  std::optional<Text> clientsFormat_;  // once it has been replaced
  Text format_;
  std::unique_ptr<GfDataContainer> scratch_;
};

// Fixed-point numbers are texts, and may have a decimal comma. Nothing for a field that isn't
// there.
std::optional<double> readNumber(const GfEntries& object, int field);

// For messages.
Text toDisplayText(const FieldValue& value);

}  // namespace app
