/*
 * Keeps a handler's list of elements and tells derived classes when it changes. Elements enter
 * through addElement or replaceElement, and elementAdded runs once they are in the list;
 * elementLeaves runs while they are still in it. Section names are not renumbered here when places
 * change: that waits until the list is written.
 */
#include "app/elements/handler.h"

#include <algorithm>

#include "app/base/texts/resource_list.h"
#include "app/settings/global_data.h"

namespace app {
namespace {

constexpr int kNewElementText = 14601;  // "New{Element}"

// The cast is unchecked, so only RyAttributes may be put into the list.
RyAttribute& asAttribute(const std::unique_ptr<KlBAListItemObject>& element) {
  return static_cast<RyAttribute&>(*element);
}

Text withoutDigits(Text text) {
  std::erase_if(text, isDigit);
  return text;
}

}  // namespace

// Being registered implies having a holder, so the destructor needs no null check of its own.
RyHandler::RyHandler(const Description& description, RyGlobalDataHolder* holder)
    : list_(description.type),
      baseName_(description.baseName),
      limit_(description.limit),
      holder_(holder),
      registered_(description.registers && holder) {
  if (registered_) holder_->addHandler(*this);
}

// The copy stays unregistered, so its destructor removes nothing from the holder. Cloning needs a
// virtual method that can't be reached from here, so ElementHandler's copy constructor adds the
// elements.
RyHandler::RyHandler(const RyHandler& other)
    : list_(other.getElementType()),
      baseName_(other.baseName_),
      limit_(other.limit_),
      holder_(other.holder_),
      storedCount_(other.storedCount_),
      changed_(other.changed_),
      changedInteractively_(other.changedInteractively_) {}

RyHandler::~RyHandler() {
  if (registered_) holder_->removeHandler(*this);
}

std::unique_ptr<RyAttribute> RyHandler::newElementWithDefaults(TextView name, int subType) const {
  std::unique_ptr<RyAttribute> element = newElement();
  element->setDefaults(subType);
  if (!name.empty()) element->setName(name);
  return element;
}

std::unique_ptr<RyAttribute> RyHandler::cloneElementNamed(const RyAttribute& source,
                                                          TextView name) const {
  std::unique_ptr<RyAttribute> element = cloneElement(source);
  element->setModified(true);
  // Without a section name, the clone counts as new in arrangeSections and can't claim the section
  // of its source.
  element->setSectionName({});
  if (!name.empty()) element->setName(name);
  return element;
}

RyAttribute& RyHandler::addElement(std::unique_ptr<RyAttribute> element) {
  auto& added = static_cast<RyAttribute&>(list_.AddTail(std::move(element)));
  elementAdded(added);
  return added;
}

KlBAListItemObList::Elements RyHandler::takeElements() {
  // A separate pass before the list is emptied, so each hook still finds all elements in place.
  for (const auto& element : list_) elementLeaves(asAttribute(element));
  return list_.takeAll();
}

// Dropping the returned elements destroys them.
void RyHandler::deleteAllElements() { takeElements(); }

RyAttribute& RyHandler::createNewElement(int subType) {
  const Text name = KlBATool::loadStringWithKeywordReplacements(
      kNewElementText, &holder_->getOrCreateKeywordReplacementsList(getElementType()));
  // Spaces go first, so that uniqueness is checked on the name's final form.
  return addElement(
      newElementWithDefaults(list_.makeUniqueName(replaceAll(name, u" ", {})), subType));
}

void RyHandler::deleteElement(RyAttribute& element) {
  if (indexOf(element) < 0) return;
  elementLeaves(element);
  list_.remove(&element);
}

// The element must be in this list; unlike in deleteElement, that isn't checked before the hook
// runs.
RyAttribute& RyHandler::replaceElement(RyAttribute& element, std::unique_ptr<RyAttribute> by) {
  elementLeaves(element);
  auto& added = static_cast<RyAttribute&>(list_.replace(element, std::move(by)));
  elementAdded(added);
  return added;
}

void RyHandler::copyElements(const RyHandler& other) {
  // Otherwise the source would be emptied before it is read.
  if (&other == this) return;
  deleteAllElements();
  for (const auto& element : other.list_) addElement(cloneElement(asAttribute(element)));
}

// With subtypes 2, 5, 5 and index 0, asking for 5 returns the second element and sets the index to
// 2. When nothing is found, the index stays as it was.
RyAttribute* RyHandler::getNextElement(int& index, int subType) const {
  for (int next = index; RyAttribute* element = elementAt(next); ++next) {
    if (subType == kNoSubType || element->getElementSubType() == subType) {
      index = next + 1;
      return element;
    }
  }
  return nullptr;
}

RyAttribute* RyHandler::searchElement(const GfObject& engineObject) const {
  for (const auto& element : list_) {
    if (asAttribute(element).isShownBy(engineObject)) return &asAttribute(element);
  }
  return nullptr;
}

bool RyHandler::isSectionOfItsKind(TextView section) const {
  // "Layer_12" and "Layer_1" both become "Layer_", so the number doesn't matter.
  return withoutDigits(Text(section)) == withoutDigits(getElementSectionName(0));
}

void RyHandler::handleElementUsage(KlBAElementUsageDescriptor& descriptor) {
  list_.handleElementUsage(descriptor);
}

void RyHandler::invalidateReferenceElements(ElementType type) {
  list_.invalidateReferenceElements(type);
}

bool RyHandler::refersToField(int field) const {
  return std::ranges::any_of(
      list_, [&](const auto& element) { return asAttribute(element).refersToField(field); });
}

void RyHandler::convertFieldsOfElements(const DataFieldNames& tables, FieldConversion direction) {
  for (const auto& element : list_) asAttribute(element).convertFieldReferences(tables, direction);
}

void RyHandler::releaseGfObjects() {
  for (const auto& element : list_) asAttribute(element).releaseGfObjects();
}

bool RyHandler::switchElements(bool registered) {
  bool any = false;
  // The |= doesn't short-circuit, so the elements after the first true answer are updated too.
  for (const auto& element : list_)
    any |= asAttribute(element).updateEngineRegistration(registered);
  return any;
}

}  // namespace app
