#pragma once

#include "app/base/elements/element_usage.h"
#include "app/base/watched.h"

namespace app {

class KlBAListItemObList;

// Whether what an element shows depends on the data records.
enum class EnumMappingStatus { unknown = 0, dependsOnData = 1, constant = 2 };

// Something of the configuration that has a name. Most operations are there for the classes below
// it, and do nothing here.
class KlBANamedObject {
 public:
  KlBANamedObject() = default;
  virtual ~KlBANamedObject() = default;
  KlBANamedObject& operator=(const KlBANamedObject&) = delete;

  const Text& getName() const { return name_; }
  virtual void setName(TextView name) { name_ = name; }

  // Name and further texts in one, separated by semicolons.
  virtual Text getQualifiedName() const { return {}; }
  virtual void setQualifiedName(TextView) {}

  virtual void setModified(bool) {}
  virtual bool isModified() const { return false; }
  virtual bool needsSaving() const { return false; }

  virtual bool isEqual(const KlBANamedObject& other) const { return name_ == other.name_; }
  virtual void copyTrailingStrings(KlBANamedObject&) const {}  // into the other one

  // References to other elements, by the type of those.
  virtual void handleRefElementUsage(KlBAElementUsageDescriptor&) {}
  virtual Text getRefElementName(ElementType, const ElementReferencingStruct& = {}) const {
    return {};
  }
  virtual void setRefElementName(ElementType, TextView /*name*/,
                                 const ElementReferencingStruct& = {}) {}
  static constexpr int kUnresolvedField = -999;
  virtual int getRefDataFieldIndex(ElementType, const ElementReferencingStruct& = {}) const {
    return kUnresolvedField;
  }
  virtual void setRefDataFieldIndex(ElementType, int /*index*/,
                                    const ElementReferencingStruct& = {}) {}

  // The next item of a qualified name, without quotes around it; moves the position behind it.
  static Text getNextItem(TextView text, std::size_t& position, char16_t separator = u';');
  static Text removeEnclosingQuotes(TextView text);

  const LifeToken& lifeToken() const { return lifeToken_; }

 protected:
  KlBANamedObject(const KlBANamedObject&) = default;

 private:
  Text name_;
  LifeToken lifeToken_;
};

// An element of a KlBAListItemObList.
class KlBAListItemObject : public KlBANamedObject {
 public:
  KlBAListItemObject() = default;
  explicit KlBAListItemObject(TextView qualifiedName) {
    KlBAListItemObject::setQualifiedName(qualifiedName);
  }
  KlBAListItemObject(const KlBAListItemObject& other);

  // All but the name, which comes along only when asked for. The mapping status starts anew.
  void copy(const KlBAListItemObject& other, bool withName);

  const Text& getIDString() const { return idString_; }
  virtual void setIDString(TextView text) { idString_ = text; }
  const Text& getSecondText() const { return secondText_; }  // a description or tags

  ElementType getElementType() const { return elementType_; }
  void setElementType(ElementType type) { elementType_ = type; }
  int getElementSubType() const { return elementSubType_; }
  virtual void setElementSubType(int subType) { elementSubType_ = subType; }

  bool isSelected() const { return selected_; }
  void setSelected(bool selected) { selected_ = selected; }

  virtual EnumMappingStatus getMappingStatus() const { return mappingStatus_; }
  void setMappingStatus(EnumMappingStatus status) { mappingStatus_ = status; }

  Text getQualifiedName() const override;
  void setQualifiedName(TextView text) override;  // missing parts become empty
  bool isEqual(const KlBANamedObject& other) const override;

  // The element of the list that this one refers to; null when there is none.
  virtual KlBAListItemObject* getReferenceElement(ElementType elementType,
                                                  const KlBAListItemObList& list,
                                                  const ElementReferencingStruct& = {});
  // Elements of that type may have changed or gone: forget pointers to them. No type means all.
  virtual void invalidateReferenceElements(ElementType) {}

  virtual bool isElementActive() const { return true; }
  // Takes over the role of the standard element from the other one, and values that it lacks.
  virtual void completeFromElement(KlBAListItemObject&) {}
  virtual void rescale(int, int) {}

 private:
  Text idString_;
  Text secondText_;
  ElementType elementType_ = kNoElementType;
  int elementSubType_ = -1;
  bool selected_ = false;
  EnumMappingStatus mappingStatus_ = EnumMappingStatus::unknown;
};

}  // namespace app
