#include "app/base/elements/named_object.h"

#include <algorithm>

#include "app/base/elements/named_list.h"

namespace app {

Text KlBANamedObject::getNextItem(TextView text, std::size_t& position, char16_t separator) {
  const TextView rest = text.substr(std::min(position, text.size()));
  const TextView item = rest.substr(0, rest.find(separator));
  position = std::min(position + item.size() + 1, text.size());
  return removeEnclosingQuotes(item);
}

Text KlBANamedObject::removeEnclosingQuotes(TextView text) {
  const bool enclosed = text.size() > 1 && text.front() == u'"' && text.back() == u'"';
  return Text(enclosed ? text.substr(1, text.size() - 2) : text);
}

KlBAListItemObject::KlBAListItemObject(const KlBAListItemObject& other) : KlBANamedObject(other) {
  copy(other, false);
}

void KlBAListItemObject::copy(const KlBAListItemObject& other, bool withName) {
  if (withName) KlBANamedObject::setName(other.getName());
  idString_ = other.idString_;
  secondText_ = other.secondText_;
  elementType_ = other.elementType_;
  elementSubType_ = other.elementSubType_;
  selected_ = other.selected_;
  mappingStatus_ = EnumMappingStatus::unknown;
}

Text KlBAListItemObject::getQualifiedName() const {
  return getName() + u';' + idString_ + u';' + secondText_;
}

void KlBAListItemObject::setQualifiedName(TextView text) {
  std::size_t position = 0;
  setName(getNextItem(text, position));
  setIDString(getNextItem(text, position));
  secondText_ = getNextItem(text, position);
}

bool KlBAListItemObject::isEqual(const KlBANamedObject& other) const {
  const auto* item = dynamic_cast<const KlBAListItemObject*>(&other);
  return item && KlBANamedObject::isEqual(other) && idString_ == item->idString_ &&
         secondText_ == item->secondText_ && selected_ == item->selected_ &&
         elementType_ == item->elementType_ && elementSubType_ == item->elementSubType_;
}

KlBAListItemObject* KlBAListItemObject::getReferenceElement(
    ElementType elementType, const KlBAListItemObList& list,
    const ElementReferencingStruct& reference) {
  return list.getObjectByName(getRefElementName(elementType, reference), Match::exact);
}

}  // namespace app
