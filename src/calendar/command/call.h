#pragma once

#include <cstdint>
#include <functional>
#include <string_view>

#include "calendar/command/gs_command.h"
#include "calendar/command/gs_system.h"

namespace calendar {

// A command that runs. It fails with a KlError, whose code is the answer to the caller.
struct Call {
  GsCommand code;
  GsCommandParams& params;
  GsSystem& system;
  GsClient& client;

  [[noreturn]] static void refuse(int error) { foundation::fail(error, nullptr, ""); }

  // The object that the command works on. GsResult::unknownObject when the handle names none,
  // wrongType for another type.
  template <class T>
  T& target() const {
    KlObject* const object = system.handles().findObject(params.object);
    if (!object) refuse(GsResult::unknownObject);
    return cast<T>(object, GsResult::wrongType);
  }
  // Another object that the caller names. GsResult::badArgument when the handle names none.
  template <class T>
  T& get(std::int32_t handle, int wrongTypeError = GsResult::badArgument) const {
    return cast<T>(system.handles().getObjFromHandle(handle), wrongTypeError);
  }

  // The value, which has to be in a range: else GsResult::outOfRange.
  std::int32_t valueWithin(std::int32_t least, std::int32_t most) const;
  // The text as a date in the format of the client; 0 for an empty one. GsResult::noDate for one
  // that names no date.
  Seconds date() const;

  // GsResult::noRoomForAnswer when the caller has given no room for the answer. No date leaves the
  // text empty.
  std::int32_t& newHandle() const { return room(params.newHandle); }
  std::int32_t& result() const { return room(params.result); }
  std::int64_t& longResult() const { return room(params.longResult); }
  void answer(std::u16string_view text) const;
  void answerDate(Seconds date) const;
  void answerHandle(KlObject* object) const;

 private:
  template <class T>
  static T& room(T* answer) {
    if (!answer) refuse(GsResult::noRoomForAnswer);
    return *answer;
  }
  template <class T>
  static T& cast(KlObject* object, int error) {
    T* const typed = dynamic_cast<T*>(object);
    if (!typed) refuse(error);
    return *typed;
  }
};

// Runs a command for the client that the caller names, one at a time, and answers 0 or the code of
// its failure.
std::int32_t serve(GsCommand code, GsCommandParams& params,
                   const std::function<void(const Call&)>& run);

// Of the low byte of a code. Result::unknownTimeUnit for other units than day, hour, minute and
// second.
inline TimeUnit toTimeUnit(std::int32_t code) {
  return GsTimeUnit(static_cast<TimeUnit>(code & 0xff)).getUnit();
}

}  // namespace calendar
