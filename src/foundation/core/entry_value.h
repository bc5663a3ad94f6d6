#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <cstring>
#include <iterator>
#include <optional>
#include <string_view>
#include <utility>

#include "foundation/core/entry_text.h"
#include "foundation/core/object.h"
#include "foundation/core/time_unit.h"

namespace foundation {

// Tells an entry's text whenever that is read: for one that changes often, and mostly unread.
class TextSource {
 public:
  virtual std::u16string_view text() const = 0;  // good until it is next asked
  virtual void replaced() = 0;                   // the entry has another value now, or has ended

 protected:
  ~TextSource() = default;
};

// One entry of a record, in 16 bytes: nothing, a text, an integer, a time, a number or an object. A
// large project has ten for each node, and most of their texts are so short that they have room
// here. A text ends at its first zero. That of a source counts as any other, and a copy keeps it.
class EntryValue {
 public:
  EntryValue() noexcept = default;
  explicit EntryValue(std::u16string_view text) : kind_(Kind::shortText) {
    text = text.substr(0, text.find(u'\0'));
    if (text.size() > std::size(room_)) {
      store(Kind::longText, EntryText(text).release());
    } else {
      std::ranges::copy(text, room_);
      length_ = static_cast<std::uint8_t>(text.size());
    }
  }
  EntryValue(std::int32_t integer) noexcept { store(Kind::integer, integer); }
  EntryValue(Seconds time) noexcept { store(Kind::time, time); }
  EntryValue(double number) noexcept { store(Kind::number, number); }
  explicit EntryValue(KlObject* object) noexcept {  // null is nothing
    KlObject::reference(object);
    if (object) store(Kind::object, object);
  }
  explicit EntryValue(TextSource& source) noexcept { store(Kind::told, &source); }

  EntryValue(const EntryValue& other) : length_(other.length_), kind_(other.kind_) {
    if (kind_ == Kind::told) {
      kind_ = Kind::none;
      EntryValue(other.text()).swap(*this);
      return;
    }
    std::ranges::copy(other.room_, room_);
    if (kind_ == Kind::longText) store(kind_, EntryText(other.text()).release());
    if (kind_ == Kind::object) KlObject::reference(as<KlObject*>());
  }
  EntryValue(EntryValue&& other) noexcept { swap(other); }
  EntryValue& operator=(EntryValue other) noexcept { return swap(other), *this; }
  ~EntryValue() {
    if (kind_ == Kind::longText) delete[] as<char16_t*>();
    if (kind_ == Kind::object) KlObject::unreference(as<KlObject*>());
    if (kind_ == Kind::told) as<TextSource*>()->replaced();
  }

  bool isText() const {
    return kind_ == Kind::shortText || kind_ == Kind::longText || kind_ == Kind::told;
  }
  // Each is empty, or null, for an entry of another kind. A short text moves with the entry.
  std::u16string_view text() const {
    if (kind_ == Kind::longText) return as<const char16_t*>();
    if (kind_ == Kind::told) return as<const TextSource*>()->text();
    return {room_, kind_ == Kind::shortText ? length_ : 0u};
  }
  std::optional<std::int32_t> integer() const { return ifKind<std::int32_t>(Kind::integer); }
  std::optional<Seconds> time() const { return ifKind<Seconds>(Kind::time); }
  std::optional<double> number() const { return ifKind<double>(Kind::number); }
  KlObject* object() const { return kind_ == Kind::object ? as<KlObject*>() : nullptr; }

 private:
  enum class Kind : std::uint8_t { none, shortText, longText, told, integer, time, number, object };

  template <class T>
  void store(Kind kind, T value) noexcept {
    std::memcpy(room_, &value, sizeof value);
    kind_ = kind;
  }
  template <class T>
  T as() const {
    T value;
    std::memcpy(&value, room_, sizeof value);
    return value;
  }
  template <class T>
  std::optional<T> ifKind(Kind kind) const {
    return kind_ == kind ? std::optional(as<T>()) : std::nullopt;
  }
  // As bytes, for no value points into its entry.
  void swap(EntryValue& other) noexcept {
    std::byte own[sizeof(EntryValue)];
    std::memcpy(own, static_cast<void*>(this), sizeof own);
    std::memcpy(static_cast<void*>(this), static_cast<void*>(&other), sizeof own);
    std::memcpy(static_cast<void*>(&other), own, sizeof own);
  }

  alignas(double) char16_t room_[7]{};  // a short text, or the bytes of any other value
  std::uint8_t length_ = 0;
  Kind kind_ = Kind::none;
};
static_assert(sizeof(EntryValue) == 16);

}  // namespace foundation
