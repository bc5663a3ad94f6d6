/*
 * Carries one get or set of an attribute between the caller and the code that handles it. The
 * static functions fill in the inputs; the answer functions then collect results in answers_,
 * which has to be set by then, and deliver copies them to the caller's places. Times pass through
 * the command system, which knows the form the client has chosen.
 */
#include "engine/core/call.h"

#include <algorithm>

#include "engine/core/command_system.h"

namespace engine {

void TextBuffer::write(std::u16string_view text) const {
  if (whole) {
    *whole = text;
  } else if (units && text.size() < static_cast<std::size_t>(std::max(size, 0))) {
    *std::copy(text.begin(), text.end(), units) = 0;
  } else if (!text.empty()) {
    fail(Result::bufferTooSmall, nullptr,
         "KlString::internalResize: bufferSize of " + std::to_string(text.size() + 1) + " needed!");
  }
}

std::u16string_view TextBuffer::read() const {
  // Without a usable size the text is read up to its zero; with one, reading stops at the size
  // even if no zero comes.
  if (!units || size <= 0) return textOf(units);
  return {units, std::find(units, units + size, 0)};
}

Call Call::toSet(KlSystem& system, int32_t id, int32_t value, const char16_t* text, double number) {
  Call call(system, id);
  call.sets = true;
  call.value = value;
  call.pointer = value;
  call.number = number;
  call.text_ = text;
  return call;
}

Call Call::toSetPointer(KlSystem& system, int32_t id, int64_t pointer) {
  Call call = toSet(system, id, 0);
  call.form = CallForm::pointer;
  call.pointer = pointer;
  return call;
}

Call Call::toGet(KlSystem& system, int32_t id, const Outputs& outputs) {
  Call call(system, id);
  call.outputs = outputs;
  if (outputs.value) call.value = *outputs.value;
  return call;
}

Call Call::toGetPointer(KlSystem& system, int32_t id, int64_t* pointer) {
  if (!pointer) refuse(Result::noResultPointer);
  Call call = toGet(system, id, {.pointer = pointer});
  call.form = CallForm::pointer;
  return call;
}

Seconds Call::time() const { return YcCmdSystem::of(&system).readRequiredTime(value, text()); }

std::optional<Seconds> Call::timeOrNone() const {
  return YcCmdSystem::of(&system).readTimeValue(value, text());
}

void Call::answerTime(Seconds time, const KlDateFormat* format) {
  YcCmdSystem& commands = YcCmdSystem::of(&system);
  switch (commands.timeMode) {
    case TimeMode::text:
      return answerText(commands.timeText(time, format));
    case TimeMode::seconds:
      return answer(time);
    case TimeMode::object:
      // Here the input value selects a time object, which is changed at once; nothing is left for
      // deliver.
      return commands.timeObject(value).setSeconds(time);
  }
}

void Call::answerObject(const KlObject* object) {
  const Handle handle = handleOf(object);
  handle == 0 ? answerNothing() : answer(handle);
}

void Call::deliver() const {
  if (answers_->text) outputs.text.write(*answers_->text);  // first, as it can fail
  if (answers_->number) put(outputs.number, *answers_->number);
  if (!answers_->value) return;
  // The same answer goes to both places, and the 32-bit one takes it through a narrowing cast.
  put(outputs.value, *answers_->value);
  put(outputs.pointer, *answers_->value);
}

}  // namespace engine
