#include "app/elements/references.h"

namespace app {
namespace {

// The start of the reference that names the element looked for; empty when it names another.
TextView matchingStart(const KlBAElementUsageDescriptor& wanted, TextView reference) {
  if (wanted.elementType == ElementType::dataTableField) {
    return reference == wanted.ownerName + u':' + wanted.name ? reference : TextView();
  }
  if (wanted.elementType == ElementType::dataTable) {
    reference = reference.substr(0, reference.find(u':'));
  }
  // Lists have blanks before their names, as in "Weeks, Months".
  return reference == wanted.name || trimLeft(reference) == wanted.name ? reference : TextView();
}

Text newNameOf(const KlBAElementUsageRenameElementDescriptor& rename) {
  if (rename.elementType != ElementType::dataTableField) return rename.newName;
  const Text& table = rename.newOwnerName.empty() ? rename.ownerName : rename.newOwnerName;
  return table + u':' + rename.newName;
}

}  // namespace

bool handleUsageOfName(KlBAElementUsageDescriptor& descriptor, Text& reference) {
  const std::size_t length = matchingStart(descriptor, reference).size();
  if (length == 0) return false;
  const auto* rename = dynamic_cast<const KlBAElementUsageRenameElementDescriptor*>(&descriptor);
  if (!rename) {
    descriptor.hit = true;
    return false;
  }
  reference.replace(0, length, newNameOf(*rename));
  return true;
}

}  // namespace app
