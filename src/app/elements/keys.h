#pragma once

#include <climits>
#include <cstdint>
#include <span>
#include <vector>

#include "app/elements/element_type.h"

// A class of attributes describes its values once, in a table. Reading, writing, defaults, equality
// and all that concerns references follow from it, and so do the values that the public classes and
// the dialogs take.
//
//   class RyLayerBase : public RyAttributeEx {
//    public:
//     enum : Slot { kType = 0, kFilter = 2, kHeight = 31, kHeightField = 34, kHeightMap = 37 };
//     RyLayerBase();
//   };
//
//   constexpr Key kLayerKeys[] = {  // in the order of writing
//       {.slot = RyLayerBase::kType, .name = u"Type", .fresh = u"YC_RECTANGLE_LAYER"},
//       {.slot = RyLayerBase::kFilter, .name = u"FilterName", .refersTo = ElementType::filter},
//       {.slot = RyLayerBase::kHeight, .name = u"Height", .fresh = u"300", .ifEmpty = u"300"},
//       {.slot = RyLayerBase::kHeightField, .name = u"HeightField", .kind = Key::dataField},
//   };
//   const KeyTable& layerKeys() {
//     static const KeyTable& table = *new KeyTable(kLayerKeys, {.lastCompared = kHeightMap});
//     return table;
//   }
//   RyLayerBase::RyLayerBase() : RyAttributeEx(layerKeys()) {}
namespace app {

// The number of one value of an attribute. It is also the code that tells a change of this value.
using Slot = int;

constexpr Slot kAllSlots = -1;  // as a change code: everything
constexpr Slot kIdSlot = -2;    // stands for the element's ID string
constexpr Slot kLastSlot = 150;

// The variants of a class that have a key, such as variantsOf(HighlightKind::curve).
using Variants = std::uint32_t;
constexpr Variants kAllVariants = ~Variants{0};
constexpr Variants variantsOf(auto... variants) {
  return ((Variants{1} << static_cast<int>(variants)) | ...);
}

enum class YCDefineContext;  // see app/settings/symbolic_names.h

struct Limits {
  int least = INT_MIN;
  int most = INT_MAX;
};

struct Key {
  enum Kind : std::uint8_t {
    text,
    color,      // "1,2,3" is read as "RGB(1,2,3)"; in a list each is quoted, but not in the file
    date,       // in the file it has the attribute's getFileDateFormat; "<WORDS>" stay
    dataField,  // the packed index of a data field, which follows when the tables change
  };
  enum Storage : std::uint8_t { readAndWritten, onlyRead, onlyWritten };

  Slot slot;
  TextView name = {};  // of the key in the section; empty: the value is not stored by itself
  Kind kind = text;
  ElementType refersTo = ElementType::none;  // the value is the name of such an element
  bool list = false;                         // a comma list of such values, as of a format's fields
  TextView fresh = {};                       // what setDefaults gives
  TextView missing = {};                     // what an empty or missing key is read as
  TextView ifEmpty = {};                     // what an empty value counts as; a data field as −1
  YCDefineContext names = {};                // it is one of these symbolic names, also yes or no
  Limits limits = {};                        // of a number that somebody sets
  bool keepsEmpty = false;                   // an empty value is written; else it deletes the key
  Variants variants = kAllVariants;          // others read the key, but do not write or follow it
  Storage storage = readAndWritten;
  bool interactive = false;  // one of those that writeInteractiveSettings writes

  // What a value of this key counts as, also an empty one.
  int numberOf(TextView value) const;      // the number at its start, or 0
  int symbolOf(TextView value) const;      // an unknown name counts as an empty value
  bool understands(TextView value) const;  // false where somebody has misspelt a name or a colour
};

// A table is made once and never destroyed: other threads may draw until the process has ended.
class KeyTable {
 public:
  struct Options {
    const KeyTable* base = nullptr;  // its keys come first; a slot that both have is replaced
    Slot lastCompared = kLastSlot;   // later slots take no part in equality
    TextView nameKey = u"Name";
  };

  explicit KeyTable(std::span<const Key> keys) : KeyTable(keys, Options()) {}
  KeyTable(std::span<const Key> keys, const Options& options);

  static const KeyTable& empty();

  const std::vector<Key>& keys() const { return keys_; }
  int rowOf(Slot slot) const;        // −1: the class has no such slot
  const Key* find(Slot slot) const;  // null then
  const Key& at(Slot slot) const;    // throws then
  Slot lastCompared() const { return lastCompared_; }
  TextView nameKey() const { return nameKey_; }

 private:
  std::vector<Key> keys_;
  std::vector<int> rows_;  // by slot, from kIdSlot on
  Slot lastCompared_;
  TextView nameKey_;
};

}  // namespace app
