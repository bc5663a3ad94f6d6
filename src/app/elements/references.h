#pragma once

#include "app/elements/element_type.h"

// How things of the configuration name each other.
namespace app {

// What stands in the place of a filter's name when no filter decides.
constexpr TextView kAlways = u"<ALWAYS>";
constexpr TextView kNever = u"<NEVER>";
constexpr TextView kInterfaceCollapsed = u"<INTERFACE_COLLAPSED>";
// For the appearances of groups, which their ID strings choose.
constexpr TextView kAutomatically = u"<AUTOMATICALLY>";
constexpr bool standsForFilter(TextView name) {
  return name == kAlways || name == kNever || name == kInterfaceCollapsed || name == kAutomatically;
}

// The ID string of the standard element of a list.
constexpr TextView kStandardId = u"RY_STANDARD";

// While the data tables are rebuilt, references to their fields are kept as "Table:Field".
enum class FieldConversion { toNames = 1, toIndexes = 2 };

// The data tables, as far as that conversion needs them.
class DataFieldNames {
 public:
  virtual Text getCombinationByEncryptedYcDCEntry(int entry) const = 0;
  virtual int getEncryptedYcDCEntryByCombination(TextView combination) const = 0;

 protected:
  ~DataFieldNames() = default;
};

// Does what the descriptor asks with one reference to an element of its type: notes the hit, or
// puts the new name in. Data tables and their fields are looked for in "Table:Field". True when the
// reference has changed.
bool handleUsageOfName(KlBAElementUsageDescriptor& descriptor, Text& reference);

// Whether a check has found a user, so that the walk can end.
inline bool isAnswered(const KlBAElementUsageDescriptor& descriptor) {
  return descriptor.mode == KlBAElementUsageDescriptor::Mode::check && descriptor.hit;
}

constexpr bool isPartOfDataStructure(ElementType type) {
  return type == ElementType::dataTable || type == ElementType::dataTableField;
}

}  // namespace app
