#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/core/data/entry_texts.h"
#include "engine/core/geometry.h"
#include "foundation/core/entry_value.h"
#include "foundation/core/object_count.h"
#include "foundation/core/text.h"
#include "foundation/core/time_unit.h"
#include "foundation/tables/reference_object.h"
#include "vocabulary/data.h"

namespace foundation {
class KlDateFormat;
class KlDoubleFormat;
}  // namespace foundation

namespace engine {

class YcDCChangeFunctor;
class YcHilite;

// The data of an object: entries counted from 0, each a text, an integer, a double, a time or an
// object. Any entry can be read as any kind; one that is not there reads as empty, or as 0.
class YcDataContainer : public KlObject, public KlRObj {
 public:
  static constexpr ClassId apiType = 63;
  bool isKindOf(ClassId kind) const override { return kind == apiType || KlObject::isKindOf(kind); }
  ClassId getApiType() const override { return apiType; }
  const KlRObj* getRefObj() const final { return this; }
  virtual DataContainerKind getKind() const = 0;
  // Records stand in the order of their numbers: that in which they came, unless the application
  // numbers them.
  uint64_t getNumber() const { return number_; }
  void setNumber(uint64_t number) { number_ = number; }

  // Unless a class knows better, all entries are texts, and an empty one is none.
  virtual EntryKind getEntryKind(int index) const;
  bool isTextEntry(int index) const { return getEntryKind(index) == EntryKind::text; }
  bool isTimeEntry(int index) const { return getEntryKind(index) == EntryKind::time; }
  bool isDoubleEntry(int index) const { return getEntryKind(index) == EntryKind::number; }

  // A text entry; empty for any other. Good until the container is next read or written.
  virtual std::u16string_view getSubString(int index) const = 0;
  // Any entry as a text. Times are written in `format`, or else the client's date format, with the
  // names of months and days from `calendarTexts`; doubles in the client's number format.
  virtual KlString getEntryText(int index, const KlDateFormat* format = nullptr,
                                const YcDataContainer* calendarTexts = nullptr) const;
  // The same, but doubles are written in this format.
  virtual KlString getNumberText(int index, const KlDoubleFormat* format) const;
  // Texts are read by the client's date format, or by their leading number.
  virtual Seconds getTimeValue(int index) const;
  virtual int32_t getLongValue(int index) const;  // a double gives the nearest, halves up
  virtual double getDoubleValue(int index) const;
  std::optional<Seconds> getTimeEntry(int index) const;                 // of a time entry only
  virtual KlObject* getObject(int /*index*/) const { return nullptr; }  // of an object entry only

  virtual int getNoOfEntries() const { return 0; }  // a supplied container does not know

  // Not 0 once the entries have been written, until somebody clears it.
  virtual int32_t isInvalid() const { return 1; }
  virtual void setInvalid(int32_t value);
  // Grows whenever they are written, or are said to be: for those who keep what they have read.
  virtual uint32_t getWriteCount() const { return 0; }

  // Whether the compared entry, or any if that is negative, differs from the compared container's.
  virtual bool compareDC() const;
  int32_t comparedEntry = -1;
  YcDataContainer* getComparedWith() const {
    return extras_ ? extras_->comparedWith.get() : nullptr;
  }
  void setComparedWith(YcDataContainer* other);

  void detach() override { setComparedWith(nullptr); }

 protected:
  explicit YcDataContainer(KlSystem* system) : KlRObj(system) {}

  // What few containers have.
  struct Extras {
    Ref<YcDataContainer> comparedWith;
    std::vector<std::pair<int, YcDCChangeFunctor*>> functors;  // by entry
    bool countsHighlightUses = false;
  };
  Extras& extras();
  std::unique_ptr<Extras> extras_;

 private:
  uint64_t number_ = foundation::ObjectCount::last();
};

// Is told what happens to a stored container.
class YcDCChangeFunctor : public KlObject {
  KL_CLASS(1401)

 public:
  virtual void entryChanged(YcDataContainer&, int /*index*/) {}
  virtual void containerDeleted(YcDataContainer&) {}
  void fields(Fields&) override {}
};

// A container that keeps its entries itself.
class YcStoredDC : public YcDataContainer {
  KL_CLASS(64, apiType)

 public:
  explicit YcStoredDC(KlSystem* system) : YcDataContainer(system) {}
  ~YcStoredDC() noexcept override;
  DataContainerKind getKind() const override { return DataContainerKind::stored; }

  EntryKind getEntryKind(int index) const override;
  std::u16string_view getSubString(int index) const override;
  KlString getEntryText(int index, const KlDateFormat* format = nullptr,
                        const YcDataContainer* calendarTexts = nullptr) const override;
  KlString getNumberText(int index, const KlDoubleFormat* format) const override;
  Seconds getTimeValue(int index) const override;
  int32_t getLongValue(int index) const override;
  double getDoubleValue(int index) const override;
  KlObject* getObject(int index) const override;
  int getNoOfEntries() const override { return static_cast<int>(entries_.size()); }

  // Each makes the entries up to its own, and answers `ok`, or `badIndex` for a negative index or
  // one beyond `mostEntries`.
  static constexpr int mostEntries = 1 << 20;
  int setStringValue(int index, std::u16string_view text);
  int setLongValue(int index, int32_t value) { return write(index, value); }
  int setTimeValue(int index, Seconds time) { return write(index, time); }
  int setDoubleValue(int index, double value) { return write(index, value); }
  int setObject(int index, KlObject* object);
  int setSource(int index, TextSource* source);  // not held; null writes an empty text
  int copyEntry(int index, const YcStoredDC& source, int sourceIndex);

  // Replaces all entries by the pieces of a text; an empty text is one empty piece.
  void setAllEntries(char16_t separator, std::u16string_view text);
  void copyEntries(const YcStoredDC& source);
  KlString joinEntries(char16_t separator) const;  // as they are shown

  // Whether highlights may be stored, and count as being in use while they are.
  bool countsHighlightUses() const { return extras_ && extras_->countsHighlightUses; }
  void setCountsHighlightUses(bool on);

  int32_t isInvalid() const override { return invalid_; }
  void setInvalid(int32_t value) override;
  uint32_t getWriteCount() const override { return writeCount_; }
  bool compareDC() const override;

  // Functors are not held.
  void registerChangeFunctor(int index, YcDCChangeFunctor& functor);
  void unregisterChangeFunctor(const YcDCChangeFunctor& functor);

  void fields(Fields& fields) override;

 private:
  friend class YcDCEntry;

  const EntryValue& at(int index) const;
  int write(int index, EntryValue entry);
  void clear();
  YcHilite* countedHighlight(const EntryValue& entry) const;
  void addUse(const EntryValue& entry) const;
  void removeUse(const EntryValue& entry) const;

  std::vector<EntryValue> entries_;
  uint32_t writeCount_ = 0;
  int32_t invalid_ = 1;
};

}  // namespace engine
