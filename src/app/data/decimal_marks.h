#pragma once

#include <map>

#include "app/base/texts/amount_text.h"
#include "app/data/interface/csv.h"
#include "app/data/interface/definition.h"

namespace app {

// Where commas divide the values of a file, they also group the thousands of numbers: "1,200".
constexpr char16_t usualDecimalMark(char16_t separator) { return separator == u',' ? u'.' : u'\0'; }

// How a file writes the amounts in the columns of one table. Those in columns of texts stay as they
// are written, and change nothing for the numbers.
class DecimalMarks {
 public:
  void look(const GqTableInfo& table, const CsvRow& values);  // at a line
  const DecimalMark& of(const GqDefinitionField& field) const;
  void tell(DecimalMark& ofFile) const;

  bool giveMeaning(char16_t usual) const;
  // Where they do, those count that will be told by what is written.
  void reduceTo(const DecimalMarks& written, char16_t usual);

 private:
  std::map<int, DecimalMark> marks_;  // by the ids of fields; not all have one
  std::map<int, DecimalMark> ofTexts_;
};

}  // namespace app
