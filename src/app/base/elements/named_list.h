#pragma once

#include <memory>
#include <utility>
#include <vector>

#include "app/base/elements/named_object.h"

namespace app {

enum class Match { exact, ignoreCase };

// Owns elements of one type, in an order that only its callers change. An empty name matches none.
class KlBAListItemObList {
 public:
  using Elements = std::vector<std::unique_ptr<KlBAListItemObject>>;

  explicit KlBAListItemObList(ElementType elementType = kNoElementType)
      : elementType_(elementType) {}

  ElementType getElementType() const { return elementType_; }
  std::size_t size() const { return elements_.size(); }
  bool isEmpty() const { return elements_.empty(); }
  Elements::const_iterator begin() const { return elements_.begin(); }
  Elements::const_iterator end() const { return elements_.end(); }

  // These stamp the element type of the list on the element, and answer it.
  KlBAListItemObject& AddHead(std::unique_ptr<KlBAListItemObject> element);
  KlBAListItemObject& AddTail(std::unique_ptr<KlBAListItemObject> element);
  // Of one in the list, which ends.
  KlBAListItemObject& replace(const KlBAListItemObject& element,
                              std::unique_ptr<KlBAListItemObject> by);

  // Hands the element over; null when it isn't in the list.
  std::unique_ptr<KlBAListItemObject> remove(const KlBAListItemObject* element);
  void swapObjects(int i, int j);  // nothing when either is outside the list
  void deleteAll() { elements_.clear(); }
  Elements takeAll() { return std::exchange(elements_, {}); }

  KlBAListItemObject* getObjectByName(TextView name, Match match) const;
  KlBAListItemObject* getObjectByIDString(TextView id) const;
  KlBAListItemObject* getObjectByIndex(int index) const;
  // The first one whose second text holds the tag with a "+" behind it.
  KlBAListItemObject* getObjectByTaggedText(TextView tag) const;
  int getIndexByObject(const KlBAListItemObject* element) const;  // −1: not in the list
  int getIndexByName(TextView name, Match match) const;
  bool isNameInUse(TextView name, Match match = Match::ignoreCase) const;
  int getCountByElementSubType(int subType) const;

  // The name itself while it is free, ignoring case. Otherwise its trailing number counts up; a
  // name without one gets the next number of a counter that the list keeps.
  Text makeUniqueName(TextView name);

  KlBAListItemObject* getFirstSelectedObject() const;
  Text getSelectedNames() const;  // with commas between them
  // Selects this one in place of the first that is selected; a name that nobody has selects none.
  void selectObjectByName(TextView name);

  bool isEqual(const KlBAListItemObList& other) const;

  // Hands each operation to every element.
  bool needsSavingAny() const;
  void invalidateReferenceElements(ElementType elementType);
  bool copyTrailingStringsTo(KlBAListItemObList& other) const;  // by position; false without a pair

  // Hands the descriptor to every element; a check stops at the first hit and notes who it was.
  void handleElementUsage(KlBAElementUsageDescriptor& descriptor);

 private:
  ElementType elementType_;
  std::int64_t nameCounter_ = 0;
  Elements elements_;
};

}  // namespace app
