#pragma once

#include "app/data/field_reference.h"
#include "app/filters/condition.h"

// From the text of a condition to its compiled form, and back.
namespace app {

// What the language must know of the data tables.
class FieldCatalog {
 public:
  virtual ~FieldCatalog() = default;

  virtual FilterType getDataType(int code) const = 0;  // none when there is no such field
  virtual int getCode(AdditionalField field) const = 0;
  // What a field number in the text stands for. A filter for links counts from their table.
  virtual int completeCode(int number) const { return number; }
  virtual int getBaseYear() const = 0;  // see KlBADateTime
};

// The type of a data field, or of what stands in for one.
FilterType getCodeTypeForFieldID(const FieldCatalog& catalog, int code);

struct CompiledCondition {
  RyFilterValueArr values;  // of an invalid text, the subconditions before the fault
  bool valid = true;
};

// An empty text is valid. So is a subcondition with an unknown field or operator: it never matches.
CompiledCondition compileCondition(TextView text, const FieldCatalog& catalog);

// The text that is stored. Compiled again, it passes the same objects.
Text makeCondition(const RyFilterValueArr& values, const FieldCatalog& catalog);

}  // namespace app
