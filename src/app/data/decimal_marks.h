#pragma once

#include <map>

#include "app/base/texts/amount_text.h"
#include "app/data/interface/csv.h"
#include "app/data/interface/definition.h"

namespace app {

// What the amounts of a data file mean: the mark before their decimals, column by column. Where
// commas divide the values of a file, they also group the thousands of numbers: "1,200". Without a
// file, the only mark of an amount stands before decimals.
class DecimalMarks {
 public:
  explicit DecimalMarks(char16_t separator = 0) : usual_(separator == u',' ? u'.' : u'\0') {}
  void look(const GqTableInfo& table, const CsvRow& values);  // at a line

  char16_t usual() const { return usual_; }
  // Both 0 for any. The tables are given by their numbers.
  char16_t of(int table, const GqDefinitionField& field) const;
  char16_t ofNewAmounts(int table, const GqDefinitionField& field) const;
  // Whether some numbers could mean something else without the others.
  bool giveMeaning() const;

  // The values of a line get the form in which they mean the same without the file.
  void makePlain(const GqTableInfo& table, CsvRow& values) const;

 private:
  using Columns = std::map<int, DecimalMark>;  // by their entries; not all are there
  const DecimalMark& markOf(int table, const GqDefinitionField& field) const;

  char16_t usual_;
  Columns numbers_;
  Columns texts_;  // they stay as they are written, and change nothing for the numbers
};

}  // namespace app
