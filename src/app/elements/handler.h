#pragma once

#include <memory>
#include <type_traits>

#include "app/base/elements/named_list.h"
#include "app/elements/attribute.h"
#include "app/elements/engine_context.h"

namespace app {

class RyBarChart;

// Owns one list of attributes of one type, and keeps it in the sections "Base_1", "Base_2" and so
// on. Who has several lists has several handlers. Classes derive from ElementHandler below.
//
// A copy has copies of the elements, and is not registered.
class RyHandler {
 public:
  static constexpr int kNoLimit = -1;

  struct Description {
    ElementType type;
    TextView baseName = {};  // a list that is an attribute's part is told by its owner
    int limit = kNoLimit;
    // The holder's walks over all handlers reach it. Not for parts: their owners pass the walks on.
    bool registers = false;
  };

  virtual ~RyHandler();
  RyHandler& operator=(const RyHandler&) = delete;

  ElementType getElementType() const { return list_.getElementType(); }
  virtual int getMaximumElementCount() const { return limit_; }
  RyGlobalDataHolder* getGlobalDataHolder() const { return holder_; }  // a part may have none
  const LifeToken& lifeToken() const { return lifeToken_; }

  // --- The elements. ---

  KlBAListItemObList& getElementList() { return list_; }
  const KlBAListItemObList& getElementList() const { return list_; }
  int size() const { return static_cast<int>(list_.size()); }
  bool isEmpty() const { return list_.isEmpty(); }
  int indexOf(const RyAttribute& element) const { return list_.getIndexByObject(&element); }

  // These four make an element that is not in the list. An empty name leaves the one it has.
  virtual std::unique_ptr<RyAttribute> newElement() const = 0;
  virtual std::unique_ptr<RyAttribute> cloneElement(const RyAttribute& source) const = 0;
  virtual std::unique_ptr<RyAttribute> newElementWithDefaults(TextView name,
                                                              int subType = kNoSubType) const;
  virtual std::unique_ptr<RyAttribute> cloneElementNamed(const RyAttribute& source,
                                                         TextView name) const;

  RyAttribute& addElement(std::unique_ptr<RyAttribute> element);  // at the end
  // Adds one with defaults, and a name such as "NewLayer1". Needs the holder.
  RyAttribute& createNewElement(int subType = kNoSubType);
  void deleteElement(RyAttribute& element);
  void deleteAllElements();
  RyAttribute& replaceElement(RyAttribute& element, std::unique_ptr<RyAttribute> by);
  // Leaves an empty list. What the chart shows may need the former elements until it is updated.
  KlBAListItemObList::Elements takeElements();
  void copyElements(const RyHandler& other);  // in place of its own

  // The first of that subtype from the index on, which moves behind it; null when there is none.
  RyAttribute* getNextElement(int& index, int subType = kNoSubType) const;
  RyAttribute* searchElement(const GfObject& engineObject) const;
  bool isEqual(const RyHandler& other) const { return list_.isEqual(other.list_); }
  // One that may not be deleted.
  virtual bool isEssentialElement(TextView name) const { return isNameFixed(name); }
  // One that may not even be renamed, since new elements of other lists name it.
  virtual bool isNameFixed(TextView /*name*/) const { return false; }

  // --- The configuration. An element keeps its sections, with all that people wrote into them,
  // when its place in the list changes. Those of a removed element go when the list is written. ---

  const Text& getSectionBaseName() const { return baseName_; }
  void setSectionBaseName(TextView name) { baseName_ = name; }
  Text getElementSectionName(int index) const { return numberedSection(baseName_, index + 1); }
  // Whether an element of such a list, this one or one of another owner, would have that section.
  bool isSectionOfItsKind(TextView section) const;

  // Replaces the list, up to the first section that gives no element. False when none did. A
  // message names those behind it. They stay in the configuration, and are read again once nothing
  // is missing before them.
  virtual bool readSettings(KlBAIniFile& ini);
  virtual void writeSettings(KlBAIniFile& ini);
  virtual void writeInteractiveSettings(KlBAIniFile& ini);
  void writeInteractiveChanges(KlBAIniFile& ini);  // the same, only after noteInteractiveChange
  // Null when the section gives none.
  virtual std::unique_ptr<RyAttribute> readElement(KlBAIniFile& ini, TextView section);
  void writeElement(KlBAIniFile& ini, RyAttribute& element);  // one of the list
  // How many elements have sections: as many as were read, or written since.
  int getStoredCount() const { return storedCount_; }

  void noteChange() { changed_ = true; }  // writing and importing do so themselves
  bool hasChanged() const { return changed_; }
  void noteInteractiveChange() { changedInteractively_ = true; }
  bool hasInteractiveChanges() const { return changedInteractively_; }

  // --- References of the elements. Their tables of keys say which they have. ---

  virtual void handleElementUsage(KlBAElementUsageDescriptor& descriptor);
  virtual void invalidateReferenceElements(ElementType type);
  // With the indexes back, the elements are written into the holder's configuration.
  virtual void convertDataFieldReferences(const DataFieldNames& tables, FieldConversion direction);
  void convertFieldsOfElements(const DataFieldNames& tables, FieldConversion direction);
  // Whether an element has to be made anew when a value of this field changes.
  virtual bool refersToField(int field) const;

  // --- The chart. ---

  // Lets the chart show the list as it is now.
  virtual void applyToChart(RyBarChart&) {}
  // Before an element is deleted, and after it.
  virtual void releaseChartObjects(RyAttribute&, RyBarChart&) {}
  virtual void updateChart(RyBarChart& chart) { applyToChart(chart); }
  void releaseGfObjects();
  bool switchElements(bool registered);  // updateEngineRegistration; true when any did

 protected:
  RyHandler(const Description& description, RyGlobalDataHolder* holder);
  RyHandler(const RyHandler& other);  // without the elements

  // The steps of readSettings. Older layouts are converted in the first.
  virtual void beforeReadElements(KlBAIniFile&) {}
  // Fills the element that an empty configuration gives; false: there is none.
  virtual bool initializeDefaultElement(RyAttribute&) { return false; }
  virtual void afterReadElements() {}

  // After an element has joined the list, and before one is deleted. Not while the handler is being
  // copied, or ends.
  virtual void elementAdded(RyAttribute&) {}
  virtual void elementLeaves(RyAttribute&) {}

  RyAttribute* elementAt(int index) const {
    return static_cast<RyAttribute*>(list_.getObjectByIndex(index));
  }

 private:
  void reportUnreadSections(KlBAIniFile& ini) const;
  void arrangeSections(KlBAIniFile& ini);
  void writeElements(KlBAIniFile& ini);

  KlBAListItemObList list_;
  Text baseName_;
  int limit_;
  RyGlobalDataHolder* holder_;
  bool registered_ = false;
  int storedCount_ = 0;
  bool changed_ = false;
  bool changedInteractively_ = false;
  LifeToken lifeToken_;
};

// The handler of a list of T, and a range of them:
//
//   class RyMapHandler : public ElementHandler<RyMapStringToString> {
//     explicit RyMapHandler(RyGlobalDataHolder& holder)
//         : ElementHandler({.type = ElementType::map, .baseName = u"Map"}, &holder) {}
//   };
//   for (RyMapStringToString& map : maps) …
//
// It serves as it is for a list that is an attribute's part. Where T cannot be made without
// arguments, the class below overrides newElement.
template <class T>
class ElementHandler : public RyHandler {
 public:
  class Iterator {
   public:
    using value_type = T;
    using difference_type = std::ptrdiff_t;

    Iterator() = default;
    explicit Iterator(KlBAListItemObList::Elements::const_iterator place) : place_(place) {}
    T& operator*() const { return static_cast<T&>(**place_); }
    T* operator->() const { return &**this; }
    Iterator& operator++() { return ++place_, *this; }
    Iterator operator++(int) { return Iterator(place_++); }
    bool operator==(const Iterator&) const = default;

   private:
    KlBAListItemObList::Elements::const_iterator place_;
  };

  explicit ElementHandler(const Description& description, RyGlobalDataHolder* holder = nullptr)
      : RyHandler(description, holder) {}
  ElementHandler(const ElementHandler& other) : RyHandler(other) {
    for (const T& element : other) add(std::make_unique<T>(element));
  }

  Iterator begin() const { return Iterator(getElementList().begin()); }
  Iterator end() const { return Iterator(getElementList().end()); }

  // All three answer null when there is none.
  T* at(int index) const { return static_cast<T*>(elementAt(index)); }
  T* find(TextView name, Match match = Match::exact) const {
    return static_cast<T*>(getElementList().getObjectByName(name, match));
  }
  T* findById(TextView id) const {
    return static_cast<T*>(getElementList().getObjectByIDString(id));
  }
  // The one that another attribute refers to, by that one's cache.
  T* findReferredBy(RyAttribute& user, const ElementReferencingStruct& which = {}) const {
    return static_cast<T*>(user.getReferenceElement(getElementType(), getElementList(), which));
  }

  T& add(std::unique_ptr<RyAttribute> element) {
    return static_cast<T&>(addElement(std::move(element)));
  }
  T& addWithDefaults(TextView name, int subType = kNoSubType) {
    return add(newElementWithDefaults(name, subType));
  }

  std::unique_ptr<RyAttribute> newElement() const override {
    if constexpr (std::is_default_constructible_v<T>) return std::make_unique<T>();
    return nullptr;
  }
  std::unique_ptr<RyAttribute> cloneElement(const RyAttribute& source) const override {
    return std::make_unique<T>(static_cast<const T&>(source));
  }
};

}  // namespace app
