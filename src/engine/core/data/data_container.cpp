/*
 * Reads entries of data containers as whatever kind the caller asks for, and keeps the stored ones
 * up to date. The base class derives its answers from the text that getSubString() returns; the
 * stored container answers from typed values and falls back on the base for texts. Its entry
 * setters all go through write(), which adjusts the use counts of highlights, tells the functors
 * and marks the container as written. What few containers need is in `extras_`, made on first use,
 * so readers must test it for null.
 */
#include "engine/core/data/data_container.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "engine/formats/highlight.h"
#include "engine/scales/date_text.h"
#include "foundation/core/characters.h"
#include "foundation/core/rounding.h"
#include "foundation/time/number_format.h"

namespace engine {
namespace {

// Numbers of different signs are never equal, however small.
bool areNearlyEqual(double a, double b) {
  // The tolerance is absolute, about 2.2e-16: 0.1 + 0.2 equals 0.3, but from 2 upwards
  // neighbouring doubles lie further apart and only identical ones pass. NaN equals nothing.
  return (a < 0) == (b < 0) && std::abs(a - b) <= std::numeric_limits<double>::epsilon();
}

bool isValueKind(EntryKind kind) { return kind != EntryKind::none && kind != EntryKind::text; }

// Times and numbers compare by their values, in the kind of the first.
bool areEqualEntries(const YcDataContainer& a, const YcDataContainer& b, int index) {
  const EntryKind kind = a.getEntryKind(index);
  // The order of the arguments matters: integer 3 equals double 3.4, which reads as 3, but double
  // 3.4 differs from integer 3.
  if (isValueKind(kind)) {
    if (!isValueKind(b.getEntryKind(index))) return false;
    return kind == EntryKind::number
               ? areNearlyEqual(a.getDoubleValue(index), b.getDoubleValue(index))
               : a.getLongValue(index) == b.getLongValue(index);
  }
  // A stored object has the kind `none`, so kind and text alone would make two different objects
  // equal. Objects compare by address.
  return kind == b.getEntryKind(index) && a.getSubString(index) == b.getSubString(index) &&
         a.getObject(index) == b.getObject(index);
}

}  // namespace

EntryKind YcDataContainer::getEntryKind(int index) const {
  return getSubString(index).empty() ? EntryKind::none : EntryKind::text;
}

KlString YcDataContainer::getEntryText(int index, const KlDateFormat*,
                                       const YcDataContainer*) const {
  return getSubString(index);
}

KlString YcDataContainer::getNumberText(int index, const KlDoubleFormat*) const {
  return getEntryText(index);
}

// A text with a sign that the date format does not use gives 0 instead of a guess: under a format
// with dots, "3/8/2027" is not read. Callers cannot tell that 0 from a time of 0; getTimeEntry()
// makes the difference for entries that are times.
Seconds YcDataContainer::getTimeValue(int index) const {
  const std::u16string_view text = getSubString(index);
  const auto format = KlBaseSystem::of(getSystem()).getDateFormat();
  // "3/8/2027" may have the month first.
  const std::u16string_view known = format->getFormat();
  const bool hasOtherSigns = std::ranges::any_of(text, [&](char16_t sign) {
    return !foundation::isAlphanumeric(sign) && sign != u' ' && known.find(sign) == known.npos;
  });
  return text.empty() || hasOtherSigns || !format->isWrittenSo(text) ? 0
                                                                     : format->stringToTime(text);
}

int32_t YcDataContainer::getLongValue(int index) const {
  return leadingInteger(getSubString(index));
}

double YcDataContainer::getDoubleValue(int index) const {
  return leadingNumber(getSubString(index));
}

std::optional<Seconds> YcDataContainer::getTimeEntry(int index) const {
  return isTimeEntry(index) ? std::optional(getTimeValue(index)) : std::nullopt;
}

void YcDataContainer::setInvalid(int32_t) { notImplemented("YcDataContainer::setInvalid"); }

bool YcDataContainer::compareDC() const { notImplemented("YcDataContainer::compareDC"); }

YcDataContainer::Extras& YcDataContainer::extras() {
  if (!extras_) extras_ = std::make_unique<Extras>();
  return *extras_;
}

void YcDataContainer::setComparedWith(YcDataContainer* other) {
  // Without the test, detach() would create the extras merely to store a null.
  if (other != getComparedWith()) extras().comparedWith = other;
}

YcStoredDC::~YcStoredDC() noexcept {
  if (extras_) {
    // The list is taken out first, so a functor may unregister itself while it is told. The
    // entries are still readable at this point, as clear() comes after.
    for (const auto& [index, functor] : std::exchange(extras_->functors, {})) {
      functor->containerDeleted(*this);
    }
  }
  clear();
}

const EntryValue& YcStoredDC::at(int index) const {
  static const EntryValue& none = *new EntryValue;
  // The cast turns a negative index into a huge one, so one comparison covers both ends. The
  // shared empty entry is never destroyed, so references to it stay good to the end of the
  // program.
  return static_cast<std::size_t>(index) < entries_.size() ? entries_[index] : none;
}

EntryKind YcStoredDC::getEntryKind(int index) const {
  const EntryValue& entry = at(index);
  if (entry.isText()) return EntryKind::text;
  if (entry.integer()) return EntryKind::integer;
  if (entry.time()) return EntryKind::time;
  return entry.number() ? EntryKind::number : EntryKind::none;
}

std::u16string_view YcStoredDC::getSubString(int index) const { return at(index).text(); }

KlString YcStoredDC::getEntryText(int index, const KlDateFormat* format,
                                  const YcDataContainer* calendarTexts) const {
  const EntryValue& entry = at(index);
  if (const auto time = entry.time()) {
    if (!format) format = KlBaseSystem::of(getSystem()).getDateFormat();
    // Only this format can take month and day names from a container; with any other,
    // `calendarTexts` has no effect.
    const auto* const withWords = dynamic_cast<const YcDateFormat*>(format);
    return withWords ? withWords->timeToString(*time, calendarTexts) : format->formatTime(*time);
  }
  if (const auto integer = entry.integer()) return KlString(std::to_string(*integer));
  return entry.number() ? getNumberText(index, nullptr) : KlString(entry.text());
}

KlString YcStoredDC::getNumberText(int index, const KlDoubleFormat* format) const {
  const auto number = at(index).number();
  // getEntryText() and this method call each other, but only a double goes one way and only other
  // kinds the other, so it ends.
  if (!number) return getEntryText(index);
  if (!format) format = KlBaseSystem::of(getSystem()).getDoubleFormat();
  return format->doubleToString(*number);
}

Seconds YcStoredDC::getTimeValue(int index) const {
  const EntryValue& entry = at(index);
  if (const auto time = entry.time()) return *time;
  return entry.isText() ? YcDataContainer::getTimeValue(index)
                        : static_cast<Seconds>(getLongValue(index));
}

int32_t YcStoredDC::getLongValue(int index) const {
  const EntryValue& entry = at(index);
  if (const auto integer = entry.integer()) return *integer;
  if (const auto time = entry.time()) return static_cast<int32_t>(*time);
  // Halves go up, also below zero: 2.5 gives 3 and -2.5 gives -2.
  if (const auto number = entry.number()) return truncToInt32(std::floor(*number + 0.5));
  return YcDataContainer::getLongValue(index);
}

double YcStoredDC::getDoubleValue(int index) const {
  if (const auto number = at(index).number()) return *number;
  return isTextEntry(index) ? YcDataContainer::getDoubleValue(index) : getLongValue(index);
}

KlObject* YcStoredDC::getObject(int index) const { return at(index).object(); }

// `entry` is taken by value on purpose: copyEntry() may pass one of this container's own entries,
// which growing the list would move.
int YcStoredDC::write(int index, EntryValue entry) {
  if (index < 0 || index >= mostEntries) return Result::badIndex;
  // With 80 places, all full, writing entry 80 reserves 81 + 80 / 8 = 91, but the size becomes
  // only 81. Skipped places stay empty entries.
  const std::size_t wanted = static_cast<std::size_t>(index) + 1;
  // By itself the list would double, and each of many records be half empty.
  if (wanted > entries_.capacity()) entries_.reserve(wanted + entries_.size() / 8);
  if (wanted > entries_.size()) entries_.resize(wanted);
  // The new use is counted before the old one is given back, so writing the same highlight again
  // does not drop its count in between. After the swap `entry` holds the old value.
  addUse(entry);
  std::swap(entries_[index], entry);
  removeUse(entry);
  if (extras_) {
    // A copy is walked because functors may register or unregister while being told. One taken off
    // meanwhile is still called in this round, so it must still exist.
    for (const auto& [watched, functor] : std::vector(extras_->functors)) {
      if (watched == index) functor->entryChanged(*this, index);
    }
  }
  setInvalid(1);
  return Result::ok;
}

int YcStoredDC::setStringValue(int index, std::u16string_view text) {
  return write(index, EntryValue(text));
}

int YcStoredDC::setObject(int index, KlObject* object) { return write(index, EntryValue(object)); }

int YcStoredDC::setSource(int index, TextSource* source) {
  return write(index, source ? EntryValue(*source) : EntryValue(u""));
}

int YcStoredDC::copyEntry(int index, const YcStoredDC& source, int sourceIndex) {
  return write(index, source.at(sourceIndex));
}

void YcStoredDC::clear() {
  for (const EntryValue& entry : std::exchange(entries_, {})) removeUse(entry);
  setInvalid(1);
}

void YcStoredDC::setAllEntries(char16_t separator, std::u16string_view text) {
  // `text` must not point into this container's own entries, as they are gone after this call.
  clear();
  int index = 0;
  for (const std::u16string_view piece : splitRecord(text, separator)) {
    setStringValue(index++, piece);
  }
}

void YcStoredDC::copyEntries(const YcStoredDC& source) {
  // Clearing first would empty the source too.
  if (&source == this) return;
  clear();
  entries_.reserve(source.entries_.size());
  for (int i = 0; i < source.getNoOfEntries(); ++i) copyEntry(i, source, i);
}

// Separators within an entry are not marked, so setAllEntries() may split the result into more
// entries than there were.
KlString YcStoredDC::joinEntries(char16_t separator) const {
  std::u16string text;
  for (int i = 0; i < getNoOfEntries(); ++i) {
    if (i > 0) text += separator;
    text += getEntryText(i).view();
  }
  return KlString(text);
}

YcHilite* YcStoredDC::countedHighlight(const EntryValue& entry) const {
  return countsHighlightUses() ? dynamic_cast<YcHilite*>(entry.object()) : nullptr;
}

void YcStoredDC::addUse(const EntryValue& entry) const {
  if (YcHilite* const highlight = countedHighlight(entry)) highlight->addUse();
}

void YcStoredDC::removeUse(const EntryValue& entry) const {
  if (YcHilite* const highlight = countedHighlight(entry)) highlight->removeUse();
}

void YcStoredDC::setCountsHighlightUses(bool on) {
  // Uses are given back under the old setting and counted again under the new one; changing the
  // flag first would leave the counts wrong.
  for (const EntryValue& entry : entries_) removeUse(entry);
  if (on != countsHighlightUses()) extras().countsHighlightUses = on;
  for (const EntryValue& entry : entries_) addUse(entry);
}

void YcStoredDC::setInvalid(int32_t value) {
  invalid_ = value;
  // Clearing the mark does not turn the count back, so one reader who resets it hides no change
  // from others that compare counts.
  if (value != 0) ++writeCount_;
}

bool YcStoredDC::compareDC() const {
  const YcDataContainer* const other = getComparedWith();
  // Having nothing to compare counts as no difference.
  if (entries_.empty() || !other) return false;
  if (other->getKind() != DataContainerKind::stored) {
    notImplemented("YcDataContainer::getObject");
  }
  if (comparedEntry >= 0) return !areEqualEntries(*this, *other, comparedEntry);
  for (int i = 0; i < getNoOfEntries(); ++i) {
    if (!areEqualEntries(*this, *other, i)) return true;
  }
  return false;
}

void YcStoredDC::registerChangeFunctor(int index, YcDCChangeFunctor& functor) {
  const std::pair registration(index, &functor);
  auto& functors = extras().functors;
  // One functor may watch several entries, but is listed once for each, so a write tells it once.
  if (std::ranges::count(functors, registration) == 0) functors.push_back(registration);
}

void YcStoredDC::unregisterChangeFunctor(const YcDCChangeFunctor& functor) {
  if (!extras_) return;
  std::erase_if(extras_->functors, [&](const auto& entry) { return entry.second == &functor; });
}

}  // namespace engine
