#pragma once

namespace vocabulary {

// The units of ycScrollView and ycGetViewScrollDistance.
enum class ScrollUnit {
  percent = 1,  // of what is visible
  bands = 2,
  pixels = 3,
  retired = 4,
};

enum class ScrollAxis { horizontal = 1, vertical = 2 };

}  // namespace vocabulary
