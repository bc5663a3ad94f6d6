// How an attribute refers to other elements and to data fields.

#include <algorithm>
#include <utility>

#include "app/base/texts/number_text.h"
#include "app/elements/attribute.h"
#include "app/elements/handler.h"

namespace app {

// Searches this attribute's own keys first, then depth first the attributes it owns; owned lists
// are passed over. The type none asks for a key that names a data field. The result has a null
// owner if nothing fits, which the callers below must test.
RyAttribute::Reference RyAttribute::findReference(ElementType type,
                                                  const ElementReferencingStruct& which) const {
  const auto fits = [this, type](const Key& key) {
    return type == ElementType::none ? key.kind == Key::dataField : referredTypeOf(key) == type;
  };
  const auto referenceAt = [this, &which](const Key& key) {
    // The item counts only for a list key; any other key is addressed as a whole. The const_cast
    // lets the setters share this const search.
    return Reference{const_cast<RyAttribute*>(this), key.slot, key.list ? which.item : kWholeSlot};
  };
  // With kAllSlots the first fitting key in table order wins. A given slot is looked at alone, and
  // a key there that does not fit leaves the search to the owned parts.
  if (which.slot == kAllSlots) {
    for (const Key& key : keys_->keys()) {
      if (fits(key)) return referenceAt(key);
    }
  } else if (const Key* key = keys_->find(which.slot); key && fits(*key)) {
    return referenceAt(*key);
  }
  for (const OwnedPart& part : ownedParts()) {
    if (!part.attribute) continue;
    if (const Reference found = part.attribute->findReference(type, which); found.owner) {
      return found;
    }
  }
  return {};
}

Text RyAttribute::getRefElementName(ElementType type, const ElementReferencingStruct& which) const {
  const Reference at = findReference(type, which);
  return at.owner ? at.owner->getString(at.slot, at.item) : Text();
}

void RyAttribute::setRefElementName(ElementType type, TextView name,
                                    const ElementReferencingStruct& which) {
  const Reference at = findReference(type, which);
  if (at.owner) at.owner->replaceString(at.slot, name, at.item);
}

// The type is ignored, as data fields are searched with none. kUnresolvedField says that there is
// no such key at all, while -1 is the default handed to the reading of a key that was found.
int RyAttribute::getRefDataFieldIndex(ElementType, const ElementReferencingStruct& which) const {
  const Reference at = findReference(ElementType::none, which);
  return at.owner ? at.owner->getIntWithDefault(at.slot, at.item, -1) : kUnresolvedField;
}

void RyAttribute::setRefDataFieldIndex(ElementType, int index,
                                       const ElementReferencingStruct& which) {
  const Reference at = findReference(ElementType::none, which);
  if (at.owner) at.owner->replaceInt(at.slot, index, at.item);
}

KlBAListItemObject* RyAttribute::getReferenceElement(ElementType type,
                                                     const KlBAListItemObList& list,
                                                     const ElementReferencingStruct& which) {
  const Reference at = findReference(type, which);
  if (!at.owner) return nullptr;
  // The cache belongs to the attribute that holds the slot, which may be an owned part. The name
  // is read from the slot only for a new entry, so later calls rely on found_ having been cleared
  // when the reference changed.
  const auto [entry, isNew] = at.owner->found_.try_emplace({at.slot, at.item});
  Found& found = entry->second;
  if (isNew) found.name = at.owner->getString(at.slot, at.item);
  KlBAListItemObject* element = found.element.get();
  // The remembered element serves only while it exists, comes from the same list and still bears
  // the name. A search that found nothing leaves null here and is therefore repeated on the next
  // call.
  if (!element || found.list != &list || element->getName() != found.name) {
    element = list.getObjectByName(found.name, Match::exact);
    found.list = &list;
    found.element = element;
  }
  return element;
}

// Everything in found_ goes, whatever the type, because its entries are filed by slot and item
// alone. The type is just handed on to the parts.
void RyAttribute::invalidateReferenceElements(ElementType type) {
  found_.clear();
  for (const OwnedPart& part : ownedParts()) {
    part.attribute ? part.attribute->invalidateReferenceElements(type)
                   : part.list->invalidateReferenceElements(type);
  }
}

std::vector<std::pair<Slot, int>> RyAttribute::collectNamedFields() const {
  std::vector<std::pair<Slot, int>> fields;
  for (const Key& key : keys_->keys()) {
    if (key.kind != Key::dataField) continue;
    // A single name is wrapped in a vector to share the loop, so even an empty one yields a pair.
    for (const Text& name : key.list ? getItems(key.slot) : std::vector{getString(key.slot)})
      fields.emplace_back(key.slot, key.numberOf(name));
  }
  return fields;
}

// The exception butNotIn holds for this attribute's own slots and is not passed to the parts,
// whose slots are numbered by their own key tables.
bool RyAttribute::refersToField(int field, Slot butNotIn) const {
  const auto isThat = [&](const auto& named) {
    return named.second == field && named.first != butNotIn;
  };
  // The collected fields are kept for a revision_, so a change to a field slot has to show in
  // revision_ to be seen here.
  const auto& fields = namedFields_.get(revision_, [this] { return collectNamedFields(); });
  return std::ranges::any_of(fields, isThat) ||
         std::ranges::any_of(ownedParts(), [&](const OwnedPart& part) {
           return part.attribute ? part.attribute->refersToField(field)
                                 : part.list->refersToField(field);
         });
}

void RyAttribute::handleUsageOfKey(KlBAElementUsageDescriptor& descriptor, const Key& key) {
  std::vector<Text> names = key.list ? getItems(key.slot) : std::vector{getString(key.slot)};
  bool renamed = false;
  // The operator |= does not short-circuit, so every name is handled even after one was renamed.
  for (Text& name : names) renamed |= handleUsageOfName(descriptor, name);
  if (!renamed) return;
  key.list ? setItems(key.slot, names) : setString(key.slot, names.front());
}

void RyAttribute::handleRefElementUsage(KlBAElementUsageDescriptor& descriptor) {
  if (descriptor.elementType == ElementType::none) return;
  for (const Key& key : keys_->keys()) {
    if (referredTypeOf(key) == descriptor.elementType && isOfVariant(key)) {
      handleUsageOfKey(descriptor, key);
    }
  }
  if (isPartOfDataStructure(descriptor.elementType)) {
    // Between keepFieldNames and restoreFieldIndexes the fields are known by these names. A
    // renaming in that time must reach them, or the restoring would look up the former name. They
    // are changed in place, so the answer is not needed.
    for (auto& [place, name] : fieldNames_) handleUsageOfName(descriptor, name);
  }
  for (const OwnedPart& part : ownedParts()) {
    // Once the descriptor is answered, the remaining parts need not be asked.
    if (isAnswered(descriptor)) return;
    part.attribute ? part.attribute->handleRefElementUsage(descriptor)
                   : part.list->handleElementUsage(descriptor);
  }
}

void RyAttribute::keepFieldNames(const DataFieldNames& tables) {
  fieldNames_.clear();
  const auto keep = [&](Place place, const Text& index) {
    // Only a text that begins with a digit is taken as an index; others, such as "-1" or an empty
    // one, get no entry and stay as they are.
    if (KlBATool::beginsWithDigit(index)) {
      fieldNames_[place] = tables.getCombinationByEncryptedYcDCEntry(toInt(index));
    }
  };
  for (const Key& key : keys_->keys()) {
    if (key.kind != Key::dataField) continue;
    if (!key.list) {
      keep({key.slot, kWholeSlot}, getString(key.slot));
      continue;
    }
    int item = 0;
    // The item number advances for skipped items too, so each name keeps its position: "7,x,9"
    // fills places 0 and 2.
    for (const Text& index : getItems(key.slot)) keep({key.slot, item++}, index);
  }
}

void RyAttribute::restoreFieldIndexes(const DataFieldNames& tables) {
  // The exchange leaves fieldNames_ empty, so a second restoring without a new keepFieldNames
  // writes nothing.
  for (const auto& [place, name] : std::exchange(fieldNames_, {})) {
    replaceInt(place.first, tables.getEncryptedYcDCEntryByCombination(name), place.second);
  }
}

// Takes two calls, first toNames with the tables as they are, then the other direction with the
// changed ones. A slot with 7 whose field has moved to 9 then holds 9. In between, the slots keep
// their old numbers.
void RyAttribute::convertFieldReferences(const DataFieldNames& tables, FieldConversion direction) {
  direction == FieldConversion::toNames ? keepFieldNames(tables) : restoreFieldIndexes(tables);
  for (const OwnedPart& part : ownedParts()) {
    part.attribute ? part.attribute->convertFieldReferences(tables, direction)
                   : part.list->convertFieldsOfElements(tables, direction);
  }
}

}  // namespace app
