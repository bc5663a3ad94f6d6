#pragma once

#include <exception>
#include <string>
#include <string_view>

#include "foundation/core/object.h"
#include "foundation/core/text.h"

namespace foundation {

// Every failure of the engine: a code that callers see as the result of their call, the class of
// the object that failed, and a text. Thrown by value, caught as `const KlError&`.
class KlError : public std::exception {
 public:
  static constexpr ClassId classId = 109;  // also the class of errors without an object

  KlError(int code, const KlObject* origin, std::string_view message);
  KlError(int code, std::string_view message) : KlError(code, nullptr, message) {}

  int getErrorCode() const { return code_; }
  ClassId getClassId() const { return class_; }
  KlString getMessage() const { return KlString(message_); }
  const char* what() const noexcept override { return message_.c_str(); }

  static void* operator new(std::size_t) = delete;

 private:
  int code_;
  ClassId class_;
  std::string message_;
};

}  // namespace foundation
