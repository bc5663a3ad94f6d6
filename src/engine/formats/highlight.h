#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <span>
#include <utility>
#include <vector>

#include "canvas/drawing_attributes.h"
#include "engine/core/geometry.h"
#include "foundation/core/object.h"
#include "foundation/tables/reference_object.h"
#include "vocabulary/highlight.h"

namespace engine {

class DataRecord;
class YcCombiHilite;

// A colour of the palette, and the data field that may name another one for each object.
struct BoundColor {
  int32_t index = Color::unset;
  int32_t field = -1;

  bool operator==(const BoundColor&) const = default;
};

struct HiliteLine {
  static constexpr uint16_t asFrameLine = LineType::asFrameLine;

  BoundColor color{};
  uint16_t type = LineType::unset;
  uint16_t thickness = 0;  // unset

  bool operator==(const HiliteLine&) const = default;
};

// What a highlight sets itself. At the start that is nothing.
struct HiliteValues {
  HiliteLine line{};       // of the frame
  HiliteLine separator{};  // between fields
  HiliteLine strike{{}, LineType::asFrameLine, HiliteLine::asFrameLine};
  std::array<BoundColor, 3> fill{};
  uint16_t fillPattern = FillPattern::unset;
  FieldFill fieldFill = FieldFill::unset;
  StrikePattern strikePattern = StrikePattern::unset;
  uint8_t priority = 0;
  uint8_t auxCode1 = 0;  // these two are only kept for files
  uint8_t auxCode2 = 0;

  // Those of a new client's default highlight.
  static HiliteValues defaults();
  // Takes over all that the other ones set.
  void overlay(const HiliteValues& upper);

  bool operator==(const HiliteValues&) const = default;
};

// The lines and the fill with which an object is drawn. What it leaves unset comes from the
// client's default highlight. Whoever keeps a highlight does so in a HiliteSlot.
class YcHilite : public KlObject, public KlRObj {
  KL_CLASS(93, 93)

 public:
  explicit YcHilite(KlSystem* system) : KlRObj(system) {}
  YcHilite(const YcHilite&) = delete;
  YcHilite& operator=(const YcHilite&) = delete;

  static YcHilite& getDefaultHilite(KlSystem* system);
  bool isDefault() const { return this == &getDefaultHilite(getSystem()); }

  // A change that is to last is followed by updateCombinations(); one for a single drawing is
  // not: `const Restore saved(hilite.values);`.
  HiliteValues values;
  void updateCombinations();

  // What to draw with: unset values are filled in, and with a record colours come from its data
  // fields. A line without a colour has the type none.
  KlLineAttributes getLineStyle(const DataRecord* record = nullptr) const;
  KlLineAttributes getSeparatorLineStyle(const DataRecord* record = nullptr) const;
  KlLineAttributes getStrikeLineStyle(const DataRecord* record = nullptr) const;
  KlFillAttributes getFillStyle(const DataRecord* record = nullptr) const;
  int32_t getLineColor(const DataRecord* record = nullptr) const;
  int32_t getFillColor(int slot, const DataRecord* record = nullptr) const;  // 0 to 2
  uint16_t getLineType() const;
  int getLineThickness() const;
  uint16_t getFillPattern() const;
  StrikePattern getStrikePattern() const;
  FieldFill getFieldFillMode() const;  // plain on a display with a palette
  int getPriority() const;
  // All values with the unset ones filled in.
  HiliteValues withDefaults() const;

  void copyResolvedTo(YcHilite& target) const;
  bool attributesEqual(const YcHilite& other) const;

  // The plain highlights that it is made of, by ascending priority; for a plain one itself.
  virtual std::span<YcHilite* const> getComponents() const { return {&self_, 1}; }
  YcHilite* getLastComponent() const { return getComponents().back(); }
  bool containsComponent(const YcHilite* other) const;
  // Equal combinations are one object. Removing the last component leaves null.
  Ref<YcHilite> combineWith(const YcHilite& other) const;
  Ref<YcHilite> removeComponent(const YcHilite& other) const;

  // For holders that cannot be a HiliteSlot. The first use takes a reference.
  void addUse();
  void removeUse();
  bool isUsed() const { return useCount_ > 0; }
  int32_t getUseCount() const { return useCount_; }

  ClassId getApiType() const override { return classId; }
  int compare(const KlObject* other) const override;  // by priority
  void fields(Fields& fields) override;

 private:
  friend class YcCombiHilite;

  static Ref<YcHilite> combinationOf(std::vector<YcHilite*> components);
  const HiliteValues& defaults() const { return getDefaultHilite(getSystem()).values; }
  int32_t resolveColor(BoundColor color, const DataRecord* record) const;
  KlLineAttributes styleOf(const HiliteLine& line, const DataRecord* record) const;

  YcHilite* const self_ = this;
  int32_t useCount_ = 0;
  // Those that this one is a component of, by their components. They hold it, not it them.
  std::multimap<std::vector<YcHilite*>, YcCombiHilite*> combinations_;
};

// Holds a highlight, or none, and counts as one of its uses.
class HiliteSlot {
 public:
  using element_type = YcHilite;

  HiliteSlot(YcHilite* hilite = nullptr) : hilite_(hilite) {
    if (hilite_) hilite_->addUse();
  }
  HiliteSlot(const HiliteSlot& other) : HiliteSlot(other.hilite_) {}
  HiliteSlot(HiliteSlot&& other) noexcept : hilite_(std::exchange(other.hilite_, nullptr)) {}
  ~HiliteSlot() {
    if (hilite_) hilite_->removeUse();
  }
  HiliteSlot& operator=(HiliteSlot other) noexcept {
    std::swap(hilite_, other.hilite_);
    return *this;
  }

  YcHilite* get() const { return hilite_; }
  YcHilite* operator->() const { return hilite_; }
  YcHilite& operator*() const { return *hilite_; }
  explicit operator bool() const { return hilite_ != nullptr; }
  YcHilite& orDefault(KlSystem* system) const {
    return hilite_ ? *hilite_ : YcHilite::getDefaultHilite(system);
  }
  bool operator==(const HiliteSlot&) const = default;

  // Highlights that lie over each other. False, and no change, for adding one that is there and
  // for removing one that is not.
  bool contains(const YcHilite* hilite) const {
    return hilite_ && hilite_->containsComponent(hilite);
  }
  bool add(YcHilite& hilite);
  bool remove(const YcHilite& hilite);

  // One object reference: `slot.fields(f)`, `slot.fields(f.since(…))`.
  void fields(Fields fields);

 private:
  YcHilite* hilite_;
};

}  // namespace engine
