#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>
#include <utility>

#include "foundation/core/object.h"

namespace foundation {

// The sum of all units.
std::uint32_t hashOf(std::u16string_view text);

// The number at the start of a text, 0 without one; clamped to its type.
std::int32_t leadingInteger(std::u16string_view text);
double leadingNumber(std::u16string_view text);

// The text of the engine: UTF-16 units, counted from 0. Used by value; as an object it can stand in
// collections and archives.
//
// Narrow texts are UTF-8. A negative count means "up to the end" throughout.
class KlString : public KlObject {
  KL_CLASS(3, 3)

 public:
  KlString() = default;
  KlString(std::u16string_view text) : text_(text) {}
  KlString(const char16_t* text) : text_(text ? text : u"") {}  // null is an empty text
  KlString(std::string_view utf8);
  KlString(const char* utf8) : KlString(std::string_view(utf8)) {}
  // A copy of a borrowing string owns its text; an assignment to one writes into the buffer.
  KlString(const KlString& other) : KlObject(other), text_(other.text_) {}
  KlString(KlString&& other) noexcept
      : KlObject(other),
        text_(std::move(other.text_)),
        borrowed_(std::exchange(other.borrowed_, nullptr)),
        capacity_(other.capacity_) {}
  KlString& operator=(const KlString& other) { return assign(other.text_), *this; }

  // A text in the caller's own buffer of `capacity` units, the closing zero included. Every change
  // appears in the buffer; one that does not fit is Result::bufferTooSmall, names the size needed,
  // and changes nothing.
  static KlString borrow(char16_t* buffer, std::size_t capacity);
  bool hasBuffer() const { return capacity_ > 0; }

  std::size_t length() const { return text_.size(); }
  bool isEmpty() const { return text_.empty(); }
  const char16_t* getText() const { return text_.c_str(); }
  std::u16string_view view() const { return text_; }
  operator std::u16string_view() const { return text_; }
  std::string toUtf8() const;

  // Where the character before `index` begins, 0 at the start; −1 outside the text.
  int prevCharIndex(int index) const;

  std::int32_t toLong() const { return leadingInteger(text_); }
  double toDouble() const { return leadingNumber(text_); }

  // −1, 0 or 1, by the values of the units.
  int compareString(std::u16string_view other) const;
  int compareNoCase(std::u16string_view other) const;
  bool isEqualNoCase(std::u16string_view other) const { return compareNoCase(other) == 0; }
  friend bool operator==(const KlString& a, const KlString& b) { return a.text_ == b.text_; }
  friend bool operator==(const KlString& a, std::u16string_view b) { return a.text_ == b; }
  friend bool operator==(const KlString& a, const char16_t* b) { return a.text_ == b; }

  // Position of the first match that starts within `window` units from `start` on, or exactly
  // behind them; −1 when there is none.
  int find(std::u16string_view needle, int start = 0, int window = -1) const;
  int findOneOf(std::u16string_view set, int start = 0) const;
  // Answers the number of replacements; a replacement is not searched again.
  int replaceAll(std::u16string_view needle, std::u16string_view replacement, int start = 0);

  void clear() { assign({}); }
  void assign(std::u16string_view text);
  void append(std::u16string_view text, int count = -1);
  // Formats with a single conversion, see formatNumber.
  void appendLong(std::int64_t value, std::string_view format = "%ld");
  void appendDouble(double value, std::string_view format = "%f");

  void insertString(std::size_t position, std::u16string_view text);  // past the end: appends
  // Writes over the text from a position on; `width` cuts the written part or fills it with blanks.
  void overwriteAt(std::size_t position, std::u16string_view text, int width = -1,
                   bool pad = false);
  void remove(std::size_t position, int count = -1);
  void trimLeft();  // blanks only
  void trimRight();
  void reverse();  // by characters
  void toUpper();
  void toLower();

  KlString left(int count) const;
  KlString right(int count) const;  // a negative count gives an empty text
  KlString subString(int start, int count = -1) const;

  void fields(Fields& fields) override;
  bool isEqual(const KlObject* other) const override;
  int compare(const KlObject* other) const override;
  std::uint32_t hash() const override { return hashOf(text_); }

 private:
  template <class Edit>
  void change(std::size_t newLength, Edit edit);

  std::u16string text_;
  char16_t* borrowed_ = nullptr;
  std::size_t capacity_ = 0;  // of the borrowed buffer
};

}  // namespace foundation
