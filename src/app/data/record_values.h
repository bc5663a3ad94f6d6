#pragma once

#include <optional>
#include <vector>

#include "app/data/interface.h"
#include "app/data/record_transfer.h"

namespace app {

// Which column of a table's lines has the field with this role; nothing when it is another table's.
std::optional<std::size_t> columnOf(const RyInterface& interface, const GqTableInfo& table,
                                    PseudoField role);

// The values of one table's records as a data file has them, by the positions of their fields.
class RecordValues {
 public:
  // The marks are those of the file, and stay with the caller.
  RecordValues(const RyInterface& interface, const GqTableInfo& table, const GfClient& client,
               char16_t separator, const DecimalMarks& written);

  // Whether this value, read from a file, would still give the record what it has.
  bool isAsIn(const GfDataContainer& record, std::size_t field, TextView value) const;
  // `like` is another value of the column.
  Text textOf(const GfDataContainer& record, std::size_t field, TextView like = {}) const;
  CsvRow rowOf(const GfDataContainer& record) const;

 private:
  const RyInterface& interface_;
  const GqTableInfo& table_;
  RecordTransfer transfer_;
  char16_t separator_;
  std::optional<std::size_t> linkType_;
  std::optional<std::size_t> lag_;
  std::vector<std::size_t> linkLists_;
};

}  // namespace app
