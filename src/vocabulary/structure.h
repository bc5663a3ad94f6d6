#pragma once

#include <cstdint>

#include "vocabulary/attribute.h"
#include "vocabulary/project.h"

namespace vocabulary {

enum class StructureKind : int32_t { tree = 1, net = 2 };

// A project stands for its net.
struct StructureAttr : Names<StructureAttr, ObjectAttr> {
  static constexpr Get<StructureKind> kind{1};
  static constexpr Both<Identification> linkIDs{4};  // once, before the first link is made
  static constexpr Get<bool> hasCycles{5};           // and finds their links
  static constexpr Get<LinkAttr> firstCycleLink{6};
  static constexpr Get<LinkAttr> nextCycleLink{7};
  static constexpr Both<int> stored1591{1591};
};

}  // namespace vocabulary
