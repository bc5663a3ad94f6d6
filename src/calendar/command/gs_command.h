#pragma once

#include <cstdint>

#include "foundation/core/text.h"
#include "vocabulary/scheduling_commands.h"

namespace calendar {

using namespace vocabulary;

// What a command gets and gives. Handles are 0 for none; fields that a command does not use stay
// as they are.
struct GsCommandParams {
  std::int32_t client = 0;
  std::int32_t object = 0;  // the one that the command works on, or the owner of a new one
  std::int32_t kind = 0;    // of a new object
  std::int32_t attribute = 0;
  std::int32_t value = 0;
  std::int32_t value2 = 0;
  std::int32_t* newHandle = nullptr;
  std::int32_t* result = nullptr;
  std::int64_t longValue = 0;
  std::int64_t* longResult = nullptr;
  foundation::KlString text{};  // for a text result one that borrows the caller's buffer
};

// The one way into the scheduling library from outside: runs a command and answers 0 or
// the GsResult of the failure. Any thread may call; one command runs at a time.
std::int32_t gsExecuteCommand(GsCommand code, GsCommandParams& params);

}  // namespace calendar
