#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <utility>
#include <vector>

#include "app/base/dates/date_format.h"
#include "app/base/elements/named_object.h"
#include "app/elements/data_binding.h"
#include "app/elements/keys.h"
#include "app/elements/references.h"
#include "app/elements/transient.h"
#include "app/engine_names.h"

namespace app {

class KlBAIniFile;
class RyAttribute;
class RyHandler;
enum class YCDefineContext;

constexpr int kWholeSlot = -1;  // in place of the index of an item
constexpr int kNoSubType = -1;

// Something that an attribute owns, and that has sections of its own: one attribute or one list.
struct OwnedPart {
  RyAttribute* attribute = nullptr;
  RyHandler* list = nullptr;
  Text section;           // of a list: the base name of its sections
  bool required = false;  // without it (a list: without a section) the owner is not read either
};

// A named element of the configuration, with one section. Its values are texts in numbered slots,
// written back as they came; keys.h shows how a class declares them.
//
// A class below this one lists its slots and its parts, and adds typed accessors. It needs no code
// for reading, writing, comparing or following references, and its copy constructor is the default
// one (see transient.h). A copy works without handler and chart.
class RyAttribute : public KlBAListItemObject {
 public:
  explicit RyAttribute(const KeyTable& keys = KeyTable::empty());
  RyAttribute(const RyAttribute&) = default;

  const KeyTable& getKeyTable() const { return *keys_; }
  bool isOfVariant(const Key& key) const { return key.variants & variantsOf(variant_); }

  // --- Values. A slot that the class does not have reads as empty; setting it throws. ---

  const Text& getString(Slot slot) const;
  Text getString(Slot slot, int item) const;
  std::vector<Text> getItems(Slot slot) const;
  // An empty text counts as its key says, or as the default given here. Otherwise the number at its
  // start counts, or 0.
  int getInt(Slot slot, int item = kWholeSlot) const;
  int getIntWithDefault(Slot slot, int defaultValue) const;
  int getIntWithDefault(Slot slot, int item, int defaultValue) const;
  double getDoubleWithDefault(Slot slot, double defaultValue) const;
  bool evaluateYesNoString(Slot slot, int item = kWholeSlot) const;
  // Of a symbolic name. An unknown one counts as an empty text.
  template <class Value = int>
  Value getYCValue(Slot slot) const {
    return static_cast<Value>(keys_->at(slot).symbolOf(getString(slot)));
  }
  int getYCValue(Slot slot, int defaultValue) const;
  std::uint32_t getColorAsARGB(Slot slot) const;  // 0: empty or transparent

  // All others go through the first. Each marks the attribute modified.
  void setString(Slot slot, TextView text);
  void replaceString(Slot slot, TextView text, int item);
  void setItems(Slot slot, const std::vector<Text>& items);
  void setInt(Slot slot, int value);
  void replaceInt(Slot slot, int value, int item);
  // By the names of the key if it has some, and else as "YES" or "NO".
  void setYesNoString(Slot slot, bool value, int item = kWholeSlot);
  // By its name among those of the key.
  template <class Value>
  void setYCDefineString(Slot slot, Value value) {
    setYCDefineString(slot, keys_->at(slot).names, static_cast<int>(value));
  }
  void setYCDefineString(Slot slot, YCDefineContext category, int value);
  void setColorAsARGB(Slot slot, std::uint32_t color);
  void clearAllStrings();

  // Converts a number that is stored times a factor to another factor, which is left to the caller
  // to store. False when there is nothing to convert.
  bool rescaleByFactor(Slot valueSlot, Slot factorSlot, int newFactor);

  // Grows with each change of a value; for Derived members.
  std::uint64_t revision() const { return revision_; }

  // Names it "GeneratedElement" and gives the slots their fresh values. Parts are not touched.
  virtual void setDefaults(int subType = kNoSubType);

  void setModified(bool modified) override { modified_ = modified; }
  bool isModified() const override { return modified_; }
  bool needsSaving() const override;  // this one or a part
  bool isEqual(const KlBANamedObject& other) const override;
  // Equal also in the slots that take no part in that, so that both are stored alike.
  bool hasSameSettings(const RyAttribute& other) const;
  // For a copy that is edited while its source changes from `former` to `present`: takes over what
  // has changed there, unless that has changed here too. The parts stay as they are.
  virtual void followChanges(const RyAttribute& former, const RyAttribute& present);
  // The slots that take no part in equality, also those of the parts.
  void copyTrailingStrings(KlBANamedObject& target) const override;

  // --- Its section, and those of its parts. ---

  // False, and nothing is read, when the section gives no name; also false without a required part.
  // `nameKey` is for sections that keep the name under another key than the class does.
  virtual bool readSettings(KlBAIniFile& ini, TextView section, TextView nameKey = {});
  // False when there was nothing to write.
  virtual bool writeSettings(KlBAIniFile& ini, TextView section, bool force = false);
  // Only what a user can change with the mouse, of the parts too.
  virtual void writeInteractiveSettings(KlBAIniFile& ini, TextView section);
  // Last read or written; empty for a new one. Its handler knows where it moves.
  const Text& getSectionName() const { return section_; }
  void setSectionName(TextView section) { section_ = section; }
  // For a value that the engine refuses: "[DateLine_1] Date=soon can't be used."
  Text explainUnusable(Slot slot) const;
  // What that section lacks, or one that it needs: such as "[Layer_3] is missing".
  Text explainMissing(KlBAIniFile& ini, TextView section);
  // It, and those of the parts; of a list the first.
  std::vector<Text> getSectionsFor(TextView section);

  // --- References. Without a slot the first one to that type is meant. What the attribute itself
  // does not have is looked for in the attributes that it owns, in their order. ---

  void handleRefElementUsage(KlBAElementUsageDescriptor& descriptor) override;
  Text getRefElementName(ElementType type, const ElementReferencingStruct& = {}) const override;
  void setRefElementName(ElementType type, TextView name,
                         const ElementReferencingStruct& = {}) override;
  // −1 for an empty slot. The type makes no difference.
  int getRefDataFieldIndex(ElementType type, const ElementReferencingStruct& = {}) const override;
  void setRefDataFieldIndex(ElementType type, int index,
                            const ElementReferencingStruct& = {}) override;
  // Is searched once, and again when that element has gone or was renamed.
  KlBAListItemObject* getReferenceElement(ElementType type, const KlBAListItemObList& list,
                                          const ElementReferencingStruct& = {}) override;
  void invalidateReferenceElements(ElementType type) override;
  bool refersToField(int field, Slot butNotIn = kAllSlots) const;  // this one or a part
  // Data fields and tables count as used, and can be renamed, only between the two conversions.
  // Items that are empty, negative or no number stay as they are.
  virtual void convertFieldReferences(const DataFieldNames& tables, FieldConversion direction);

  // --- The engine. ---

  // What it takes from the data of each record; worked out once after a change.
  const std::vector<DataBinding>& getDataBindings() const;
  EnumMappingStatus getMappingStatus() const override;  // by these; the parts do not count

  virtual GfObject* getGfObject() const { return nullptr; }
  // Whether that is its engine object. A class with copies of it answers for those too.
  virtual bool isShownBy(const GfObject& object) const { return &object == getGfObject(); }
  // What it owns, in the order of their sections.
  std::vector<OwnedPart> ownedParts() const;
  // Deletes the copies of its engine objects that were made for data, and those of the parts.
  virtual void releaseGfObjects();
  // Grids, date lines and sections enter or leave the engine. True when this one or a part did.
  virtual bool updateEngineRegistration(bool registered);

 protected:
  // What the attribute owns, with their sections for this section of its own:
  //   return {{.attribute = &highlight_, .section = Text(section) + u"_Highlight"}};
  virtual std::vector<OwnedPart> parts(TextView /*section*/) { return {}; }

  // For what fits no row of the table. The first two find the own section selected and come right
  // after its keys; the third comes when the parts are read too.
  virtual void readExtras(KlBAIniFile&) {}
  virtual void writeExtras(KlBAIniFile&) const {}
  virtual void afterReading() {}
  // For those two: the subtype as the key "Type". A name of another category leaves it as it is.
  void readSubType(KlBAIniFile& ini, YCDefineContext category);
  void writeSubType(KlBAIniFile& ini, YCDefineContext category) const;

  virtual std::vector<DataBinding> collectDataBindings() const { return {}; }
  // Adds the binding with the data field of that slot or item, if there is one.
  void bindField(std::vector<DataBinding>& bindings, Slot fieldSlot, DataBinding binding) const;

  virtual void slotChanged(Slot) {}
  void noteChange();  // of something that is no slot

  // Chooses among the keys by their `variants`; 0 at first.
  void setVariant(auto variant) { variant_ = static_cast<int>(variant); }
  int getVariant() const { return variant_; }
  virtual ElementType referredTypeOf(const Key& key) const { return key.refersTo; }
  virtual bool isIdCompared() const { return true; }
  virtual TextView getFileDateFormat() const { return kDefaultDateFormat; }

 private:
  using Place = std::pair<Slot, int>;  // slot and item
  struct Found {
    const KlBAListItemObList* list;
    Text name;
    Watched<KlBAListItemObject> element;
  };
  struct Reference {
    RyAttribute* owner = nullptr;
    Slot slot = kAllSlots;
    int item = kWholeSlot;
  };

  bool hasSameTrailingStrings(const RyAttribute& other) const;
  void readKey(KlBAIniFile& ini, const Key& key);
  void writeKey(KlBAIniFile& ini, const Key& key) const;
  // `type` none: a data field.
  Reference findReference(ElementType type, const ElementReferencingStruct& which) const;
  void handleUsageOfKey(KlBAElementUsageDescriptor& descriptor, const Key& key);
  std::vector<std::pair<Slot, int>> collectNamedFields() const;
  void keepFieldNames(const DataFieldNames& tables);
  void restoreFieldIndexes(const DataFieldNames& tables);

  const KeyTable* keys_;
  std::vector<Text> values_;  // by the rows of the table
  int variant_ = 0;
  bool modified_ = false;
  std::uint64_t revision_ = 0;
  Text section_;
  std::map<Place, Text> fieldNames_;  // between the two conversions
  Transient<std::map<Place, Found>> found_;
  Derived<std::vector<DataBinding>> bindings_;
  Derived<std::vector<std::pair<Slot, int>>> namedFields_;  // and the slots that name them
};

// "Layer" and 3 give "Layer_3".
Text numberedSection(TextView baseName, int number);

}  // namespace app
