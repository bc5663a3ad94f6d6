#pragma once

#include <cstdint>

namespace vocabulary {

enum class LinkKind : int32_t {
  standard = 1,
  legend = 100,  // drawn on request only
  inTree = 118,  // in old files: a standard link of the project's tree
  inNet = 119,   // a standard link of the project's net
};

}  // namespace vocabulary
