#pragma once

#include "api/commands/object_kind.h"

// The attributes of a client are those of its services, a table for each.
namespace api {

// The `before` of a table whose rows work on a service.
template <class Service>
int toService(Call& call, uint32_t /*needs*/) {
  call.object = &Service::of(&call.system);
  return Result::ok;
}

// Dates, numbers, files and errors.
extern const Attributes kClientBaseAttributes;

}  // namespace api
