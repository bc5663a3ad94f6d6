#include "app/base/elements/named_list.h"

#include <algorithm>
#include <cstring>

#include "app/base/texts/number_text.h"

namespace app {
namespace {

template <class Test>
KlBAListItemObject* findFirst(const KlBAListItemObList& list, Test test) {
  const auto found = std::find_if(list.begin(), list.end(),
                                  [&test](const auto& element) { return test(*element); });
  return found == list.end() ? nullptr : found->get();
}

// Nodes look for their filters, layers and calendars. A comparison of texts goes unit by unit.
bool areSame(TextView a, TextView b) {
  return a.size() == b.size() && std::memcmp(a.data(), b.data(), a.size() * sizeof(char16_t)) == 0;
}

}  // namespace

KlBAListItemObject& KlBAListItemObList::AddHead(std::unique_ptr<KlBAListItemObject> element) {
  element->setElementType(elementType_);
  return **elements_.insert(elements_.begin(), std::move(element));
}

KlBAListItemObject& KlBAListItemObList::AddTail(std::unique_ptr<KlBAListItemObject> element) {
  element->setElementType(elementType_);
  return *elements_.emplace_back(std::move(element));
}

KlBAListItemObject& KlBAListItemObList::replace(const KlBAListItemObject& element,
                                                std::unique_ptr<KlBAListItemObject> by) {
  by->setElementType(elementType_);
  return *(elements_.at(getIndexByObject(&element)) = std::move(by));
}

std::unique_ptr<KlBAListItemObject> KlBAListItemObList::remove(const KlBAListItemObject* element) {
  const int index = getIndexByObject(element);
  if (index < 0) return nullptr;
  std::unique_ptr<KlBAListItemObject> removed = std::move(elements_[index]);
  elements_.erase(elements_.begin() + index);
  return removed;
}

void KlBAListItemObList::swapObjects(int i, int j) {
  if (getObjectByIndex(i) && getObjectByIndex(j)) std::swap(elements_[i], elements_[j]);
}

KlBAListItemObject* KlBAListItemObList::getObjectByName(TextView name, Match match) const {
  if (name.empty()) return nullptr;
  return findFirst(*this, [name, match](const KlBAListItemObject& element) {
    return match == Match::exact ? areSame(element.getName(), name)
                                 : equalIgnoringCase(element.getName(), name);
  });
}

KlBAListItemObject* KlBAListItemObList::getObjectByIDString(TextView id) const {
  if (id.empty()) return nullptr;
  return findFirst(*this, [id](const auto& element) { return element.getIDString() == id; });
}

KlBAListItemObject* KlBAListItemObList::getObjectByIndex(int index) const {
  const bool inside = index >= 0 && static_cast<std::size_t>(index) < elements_.size();
  return inside ? elements_[index].get() : nullptr;
}

KlBAListItemObject* KlBAListItemObList::getObjectByTaggedText(TextView tag) const {
  const Text marked = Text(tag) + u'+';
  return findFirst(*this, [&marked](const KlBAListItemObject& element) {
    return element.getSecondText().find(marked) != Text::npos;
  });
}

int KlBAListItemObList::getIndexByObject(const KlBAListItemObject* element) const {
  const auto found =
      std::find_if(begin(), end(), [element](const auto& e) { return e.get() == element; });
  return found == end() ? -1 : static_cast<int>(found - begin());
}

int KlBAListItemObList::getIndexByName(TextView name, Match match) const {
  const KlBAListItemObject* element = getObjectByName(name, match);
  return element ? getIndexByObject(element) : -1;
}

bool KlBAListItemObList::isNameInUse(TextView name, Match match) const {
  return getObjectByName(name, match) != nullptr;
}

int KlBAListItemObList::getCountByElementSubType(int subType) const {
  return static_cast<int>(std::count_if(begin(), end(), [subType](const auto& element) {
    return element->getElementSubType() == subType;
  }));
}

Text KlBAListItemObList::makeUniqueName(TextView name) {
  if (!isNameInUse(name)) return Text(name);
  std::int64_t number = KlBATool::getTrailingNumber(name, -1);
  const bool numbered = number >= 0;
  if (numbered) {
    while (!name.empty() && isDigit(name.back())) name.remove_suffix(1);
  }
  std::int64_t& counter = numbered ? number : nameCounter_;
  Text candidate;
  do {
    candidate = Text(name) + toText(++counter);
  } while (isNameInUse(candidate));
  return candidate;
}

KlBAListItemObject* KlBAListItemObList::getFirstSelectedObject() const {
  return findFirst(*this, [](const auto& element) { return element.isSelected(); });
}

Text KlBAListItemObList::getSelectedNames() const {
  Text names;
  for (const auto& element : elements_) {
    if (!element->isSelected()) continue;
    if (!names.empty()) names += u',';
    names += element->getName();
  }
  return names;
}

void KlBAListItemObList::selectObjectByName(TextView name) {
  KlBAListItemObject* const former = getFirstSelectedObject();
  if (former && former->getName() == name) return;
  if (former) former->setSelected(false);
  if (KlBAListItemObject* const element = getObjectByName(name, Match::exact))
    element->setSelected(true);
}

bool KlBAListItemObList::isEqual(const KlBAListItemObList& other) const {
  return std::equal(begin(), end(), other.begin(), other.end(),
                    [](const auto& a, const auto& b) { return a->isEqual(*b); });
}

bool KlBAListItemObList::needsSavingAny() const {
  return findFirst(*this, [](const auto& element) { return element.needsSaving(); }) != nullptr;
}

void KlBAListItemObList::invalidateReferenceElements(ElementType elementType) {
  for (const auto& element : elements_) element->invalidateReferenceElements(elementType);
}

bool KlBAListItemObList::copyTrailingStringsTo(KlBAListItemObList& other) const {
  const std::size_t pairs = std::min(size(), other.size());
  for (std::size_t i = 0; i < pairs; ++i) elements_[i]->copyTrailingStrings(*other.elements_[i]);
  return pairs > 0;
}

void KlBAListItemObList::handleElementUsage(KlBAElementUsageDescriptor& descriptor) {
  const bool checks = descriptor.mode == KlBAElementUsageDescriptor::Mode::check;
  for (const auto& element : elements_) {
    element->handleRefElementUsage(descriptor);
    if (checks && descriptor.hit) {
      descriptor.path.push_back({elementType_, element->getName()});
      return;
    }
  }
}

}  // namespace app
