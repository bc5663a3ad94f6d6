#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "engine/core/handles.h"
#include "foundation/core/time_unit.h"

namespace foundation {
class KlDateFormat;
}

namespace engine {

class YcChart;
struct Attribute;

// A caller's text; null is an empty one.
inline std::u16string_view textOf(const char16_t* text) { return text ? text : u""; }

// A caller's room for a text.
struct TextBuffer {
  int32_t size = 0;  // in units, the closing zero included
  char16_t* units = nullptr;
  std::u16string* whole = nullptr;  // in place of those, from api/typed/: takes any text

  // `bufferTooSmall`, and nothing written, when the text does not fit. An empty one always does.
  void write(std::u16string_view text) const;
  // What the caller has put there. A buffer of size 0 can hold a text, but receives none.
  std::u16string_view read() const;
};

// Writes a result, unless the caller does not want it.
template <class T, class Value>
void put(T* out, Value value) {
  if (out) *out = static_cast<T>(value);
}

// Where the caller of a get wants the answer. Any of them may be null.
struct Outputs {
  int32_t* value = nullptr;  // for some attributes also an input
  TextBuffer text{};
  double* number = nullptr;
  int64_t* pointer = nullptr;
};

// The functions whose names end in PtrAttr carry 64 bits, and have attributes of their own.
enum class CallForm : uint8_t { number, pointer };

// One access to an attribute: what the caller gave and, of a get, what he will be answered.
class Call {
 public:
  static Call toSet(KlSystem& system, int32_t id, int32_t value, const char16_t* text = nullptr,
                    double number = 0);
  static Call toSetPointer(KlSystem& system, int32_t id, int64_t pointer);
  static Call toGet(KlSystem& system, int32_t id, const Outputs& outputs);
  // `noResultPointer` for null.
  static Call toGetPointer(KlSystem& system, int32_t id, int64_t* pointer);

  KlSystem& system;
  int32_t id;
  bool sets = false;
  CallForm form = CallForm::number;

  // The inputs. Of a get, `value` and `text()` are what stands where the answer will go.
  int32_t value = 0;
  int64_t pointer = 0;
  double number = 0;
  std::u16string_view text() const { return sets ? textOf(text_) : outputs.text.read(); }
  // The result for a handle in `value` that names an object of the wrong kind.
  int otherKind() const;
  // A time in the form that the client has chosen, see YcCmdSystem::readTimeValue.
  Seconds time() const;
  std::optional<Seconds> timeOrNone() const;

  KlObject* object = nullptr;      // whose attribute it is
  YcChart* chart = nullptr;        // where an attribute belongs to one chart
  KlObject* context = nullptr;     // whatever else the caller named: a layer, a structure
  const Attribute* row = nullptr;  // once it is found
  int32_t index = 0;               // of the id in its range of ids

  // Only what was answered reaches the caller, and only when the access succeeds.
  void answer(int64_t value) { answers_->value = value; }
  void answerText(std::u16string_view text) { answers_->text.emplace(text); }
  void answerNumber(double number) { answers_->number = number; }
  void answerTime(Seconds time, const KlDateFormat* format = nullptr);
  void answerObject(const KlObject* object);
  // There is no such object, time or place: the row says what the caller then gets.
  void answerNothing() { answers_->nothing = true; }

  Outputs outputs;

 private:
  friend struct Attributes;
  struct Answers {
    std::optional<int64_t> value;
    std::optional<std::u16string> text;
    std::optional<double> number;
    bool nothing = false;
  };

  Call(KlSystem& system, int32_t id) : system(system), id(id) {}
  void deliver() const;

  const char16_t* text_ = nullptr;
  Answers* answers_ = nullptr;  // while it runs; outside of it, so that calls are cheap to copy
};

}  // namespace engine
