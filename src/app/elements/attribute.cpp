/*
 * Keeps the settings of an element as texts, one for each key of its table, and converts them when
 * a typed getter asks. The typed setters turn their values into text and end in setString, which
 * stores a changed text, raises the revision and forgets the references found so far; data
 * bindings are cached against that revision. Comparing, copying, releasing and registering go on
 * into the attributes and lists that ownedParts names, so a derived class takes part by listing
 * them.
 */
#include "app/elements/attribute.h"

#include <algorithm>
#include <stdexcept>

#include "app/base/texts/color_text.h"
#include "app/base/texts/comma_list.h"
#include "app/base/texts/number_text.h"
#include "app/elements/handler.h"
#include "app/settings/symbolic_names.h"

namespace app {

// Row i of the values belongs to key i of the table. The table is only pointed to, so it must
// outlive the attribute and its copies.
RyAttribute::RyAttribute(const KeyTable& keys) : keys_(&keys), values_(keys.keys().size()) {}

const Text& RyAttribute::getString(Slot slot) const {
  // Never deleted, so that a reference to it stays valid even while the program shuts down.
  static const Text& nothing = *new Text;
  if (slot == kIdSlot) return getIDString();
  const int row = keys_->rowOf(slot);
  return row < 0 ? nothing : values_[row];
}

Text RyAttribute::getString(Slot slot, int item) const {
  if (item == kWholeSlot) return getString(slot);
  return KlBATool::getSubStringWithDefault(getString(slot), item);
}

std::vector<Text> RyAttribute::getItems(Slot slot) const {
  return KlBATool::splitList(getString(slot));
}

// The key decides what an empty text counts as, so getInt may differ from getIntWithDefault on the
// same slot.
int RyAttribute::getInt(Slot slot, int item) const {
  const Key* const key = keys_->find(slot);
  if (!key) return 0;
  return item == kWholeSlot ? key->numberOf(getString(slot)) : key->numberOf(getString(slot, item));
}

// The default stands in only for an empty text; one that is present goes through toInt, whatever
// it says.
int RyAttribute::getIntWithDefault(Slot slot, int defaultValue) const {
  const Text& text = getString(slot);
  return text.empty() ? defaultValue : toInt(text);
}

int RyAttribute::getIntWithDefault(Slot slot, int item, int defaultValue) const {
  if (item == kWholeSlot) return getIntWithDefault(slot, defaultValue);
  const Text text = getString(slot, item);
  return text.empty() ? defaultValue : toInt(text);
}

double RyAttribute::getDoubleWithDefault(Slot slot, double defaultValue) const {
  return getString(slot).empty() ? defaultValue : toDouble(getString(slot));
}

bool RyAttribute::evaluateYesNoString(Slot slot, int item) const {
  if (item == kWholeSlot) return KlBATool::evaluateYesString(getString(slot));
  return KlBATool::evaluateYesString(getString(slot, item));
}

// The default serves for each text that the mapper finds no value for, unlike the template, which
// asks the key.
int RyAttribute::getYCValue(Slot slot, int defaultValue) const {
  return RyDefineMapper::getValue(getString(slot)).value_or(defaultValue);
}

std::uint32_t RyAttribute::getColorAsARGB(Slot slot) const {
  constexpr std::uint32_t kOpaqueBlack = 0xFF000000;
  const Text& text = getString(slot);
  return text.empty() || text == u"YC_TRANSPARENT" ? 0 : KlBATool::getGFCOLOR(text, kOpaqueBlack);
}

void RyAttribute::setString(Slot slot, TextView text) {
  // Comes before all checks, so setting the same text again also marks the attribute modified,
  // though its revision stays.
  modified_ = true;
  if (slot == kIdSlot) return setIDString(text);
  const int row = keys_->rowOf(slot);
  if (row < 0) throw std::out_of_range("the attribute has no slot " + std::to_string(slot));
  // Without a real change nothing is recomputed and slotChanged is not called, so an override that
  // sets the same text again doesn't recurse without end.
  if (values_[row] == text) return;
  values_[row] = text;
  noteChange();
  // Comes last, so that an override finds the new text in place and the found references already
  // dropped.
  slotChanged(slot);
}

// A new revision makes the cached data bindings out of date. Found elements are dropped because
// the changed text may be the name they were found by.
void RyAttribute::noteChange() {
  modified_ = true;
  ++revision_;
  found_.clear();
}

void RyAttribute::replaceString(Slot slot, TextView text, int item) {
  if (item == kWholeSlot) return setString(slot, text);
  // Works on a copy, so that setString can still compare the new list with the old one.
  Text list = getString(slot);
  KlBATool::replaceSubString(list, text, item);
  setString(slot, list);
}

void RyAttribute::setItems(Slot slot, const std::vector<Text>& items) {
  setString(slot, KlBATool::joinList(items));
}

void RyAttribute::setInt(Slot slot, int value) { setString(slot, toText(value)); }

void RyAttribute::replaceInt(Slot slot, int value, int item) {
  replaceString(slot, toText(value), item);
}

void RyAttribute::setYesNoString(Slot slot, bool value, int item) {
  const YCDefineContext names = keys_->at(slot).names;
  // Used when the key has no names of its own, which a default YCDefineContext stands for.
  const Text plain = value ? u"YES" : u"NO";
  replaceString(
      slot, names == YCDefineContext() ? plain : RyDefineMapper::getYCDefineString(names, value),
      item);
}

void RyAttribute::setYCDefineString(Slot slot, YCDefineContext category, int value) {
  setString(slot, RyDefineMapper::getYCDefineString(category, value));
}

void RyAttribute::setColorAsARGB(Slot slot, std::uint32_t color) {
  setString(slot, KlBATool::getColorString(color));
}

void RyAttribute::clearAllStrings() {
  for (const Key& key : keys_->keys()) {
    // The ID is no setting and stays. The others go through setString, so slotChanged is called
    // for each one that was not yet empty.
    if (key.slot != kIdSlot) setString(key.slot, {});
  }
}

// Going from factor 10 to 100 turns 57 into 570, and going back divides by 10. The quotient of the
// factors is a whole number, so the result is exact only if one is a multiple of the other;
// dividing also drops a remainder, as 57 from 10 to 1 gives 5.
bool RyAttribute::rescaleByFactor(Slot valueSlot, Slot factorSlot, int newFactor) {
  const int oldFactor = getIntWithDefault(factorSlot, 1);
  if (newFactor < 1 || oldFactor < 1 || oldFactor == newFactor || getString(valueSlot).empty()) {
    return false;
  }
  // In 64 bits, so that the product of two ints can't overflow.
  const std::int64_t value = getInt(valueSlot);
  setString(valueSlot, toText(oldFactor < newFactor ? value * (newFactor / oldFactor)
                                                    : value / (oldFactor / newFactor)));
  return true;
}

void RyAttribute::setDefaults(int subType) {
  setName(u"GeneratedElement");
  setElementSubType(subType);
  for (const Key& key : keys_->keys()) {
    // A slot without a fresh value keeps the text that it has.
    if (!key.fresh.empty()) setString(key.slot, key.fresh);
  }
  modified_ = true;
}

// Listing the parts changes nothing; `parts` hands them out for changing too.
std::vector<OwnedPart> RyAttribute::ownedParts() const {
  return const_cast<RyAttribute*>(this)->parts(section_);
}

// Asks the parts as well, down through all levels, since a part can change without its owner being
// marked.
bool RyAttribute::needsSaving() const {
  const std::vector<OwnedPart> owned = ownedParts();
  return isModified() || std::any_of(owned.begin(), owned.end(), [](const OwnedPart& part) {
           return part.attribute ? part.attribute->needsSaving()
                                 : part.list->getElementList().needsSavingAny();
         });
}

bool RyAttribute::isEqual(const KlBANamedObject& other) const {
  const auto* that = dynamic_cast<const RyAttribute*>(&other);
  // The same table means the same rows, which the comparison of values below relies on.
  if (!that || that->keys_ != keys_ || getName() != that->getName() ||
      (isIdCompared() && getIDString() != that->getIDString()) ||
      getSecondText() != that->getSecondText() || isSelected() != that->isSelected() ||
      getElementType() != that->getElementType() ||
      getElementSubType() != that->getElementSubType()) {
    return false;
  }
  for (std::size_t row = 0; row < values_.size(); ++row) {
    // Slots behind the last compared one take no part in equality; hasSameSettings looks at those
    // too.
    const bool compared = keys_->keys()[row].slot <= keys_->lastCompared();
    if (compared && values_[row] != that->values_[row]) return false;
  }
  const std::vector<OwnedPart> mine = ownedParts(), theirs = that->ownedParts();
  // With both ends given, a different number of parts counts as unequal. A part matches only its
  // own kind, attribute with attribute and list with list.
  return std::equal(mine.begin(), mine.end(), theirs.begin(), theirs.end(),
                    [](const OwnedPart& a, const OwnedPart& b) {
                      return a.attribute ? b.attribute && a.attribute->isEqual(*b.attribute)
                                         : b.list && a.list->isEqual(*b.list);
                    });
}

bool RyAttribute::hasSameSettings(const RyAttribute& other) const {
  // The order matters: the second check follows the parts of both in step without testing their
  // kind, which holds only once isEqual has agreed.
  return isEqual(other) && hasSameTrailingStrings(other);
}

// Of two that are equal.
bool RyAttribute::hasSameTrailingStrings(const RyAttribute& other) const {
  const auto areSame = [](const KlBAListItemObject& a, const KlBAListItemObject& b) {
    return static_cast<const RyAttribute&>(a).hasSameTrailingStrings(
        static_cast<const RyAttribute&>(b));
  };
  const std::vector<OwnedPart> mine = ownedParts(), theirs = other.ownedParts();
  // Compares all rows, as the trailing ones are among them.
  return values_ == other.values_ &&
         std::equal(mine.begin(), mine.end(), theirs.begin(), theirs.end(),
                    [&](const OwnedPart& a, const OwnedPart& b) {
                      if (a.attribute) return areSame(*a.attribute, *b.attribute);
                      const KlBAListItemObList& own = a.list->getElementList();
                      const KlBAListItemObList& others = b.list->getElementList();
                      return std::equal(
                          own.begin(), own.end(), others.begin(), others.end(),
                          [&](const auto& one, const auto& two) { return areSame(*one, *two); });
                    });
}

void RyAttribute::copyTrailingStrings(KlBANamedObject& target) const {
  auto* that = dynamic_cast<RyAttribute*>(&target);
  // Another table may give the same slot number another meaning, so nothing is copied then.
  if (!that || that->keys_ != keys_) return;
  for (const Key& key : keys_->keys()) {
    // Goes through setString, so the target counts as modified even if its texts were the same
    // already.
    if (key.slot > keys_->lastCompared()) that->setString(key.slot, getString(key.slot));
  }
  const std::vector<OwnedPart> mine = ownedParts(), theirs = that->ownedParts();
  // Parts are paired by position. What one side has beyond the other, or of another kind, is
  // passed over.
  for (std::size_t i = 0; i < std::min(mine.size(), theirs.size()); ++i) {
    if (mine[i].attribute && theirs[i].attribute) {
      mine[i].attribute->copyTrailingStrings(*theirs[i].attribute);
    } else if (mine[i].list && theirs[i].list) {
      mine[i].list->getElementList().copyTrailingStringsTo(theirs[i].list->getElementList());
    }
  }
}

const std::vector<DataBinding>& RyAttribute::getDataBindings() const {
  // Since only the revision tells that the bindings are out of date, whatever collectDataBindings
  // reads besides the slots has to call noteChange when it changes.
  return bindings_.get(revision_, [this] { return collectDataBindings(); });
}

EnumMappingStatus RyAttribute::getMappingStatus() const {
  return getDataBindings().empty() ? EnumMappingStatus::constant : EnumMappingStatus::dependsOnData;
}

void RyAttribute::bindField(std::vector<DataBinding>& bindings, Slot fieldSlot,
                            DataBinding binding) const {
  const Text field = getString(fieldSlot, binding.map.item);
  // An empty slot or a negative index such as "-1" means no data field, and so no binding.
  if (!KlBATool::beginsWithDigit(field)) return;
  binding.dataField = toInt(field);
  bindings.push_back(binding);
}

void RyAttribute::releaseGfObjects() {
  // An attribute with engine objects of its own must override this and still call it, or those of
  // its parts remain.
  for (const OwnedPart& part : ownedParts()) {
    part.attribute ? part.attribute->releaseGfObjects() : part.list->releaseGfObjects();
  }
}

bool RyAttribute::updateEngineRegistration(bool registered) {
  bool any = false;
  for (const OwnedPart& part : ownedParts()) {
    // Not a short-circuiting "or": each part has to be switched, even after one has already
    // answered true.
    any |= part.attribute ? part.attribute->updateEngineRegistration(registered)
                          : part.list->switchElements(registered);
  }
  return any;
}

}  // namespace app
