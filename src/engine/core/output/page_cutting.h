#pragma once

#include <compare>
#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "vocabulary/band.h"

// Where pages end when they may only end between bands.
namespace engine {

using vocabulary::PageBreak;

struct PagePiece {
  int32_t length = 0;
  PageBreak after = PageBreak::none;
};

// A band, or several that stay together. One with parts may be cut between those.
struct PageUnit : PagePiece {
  std::vector<PagePiece> parts = {};
  int32_t margins = 0;      // around its parts, on each page that has some
  int32_t leastLength = 0;  // with less room than that, it starts on the next page
};

// The start of a part; of a unit without parts that of part 0.
struct PagePlace {
  std::size_t unit = 0;
  std::size_t part = 0;
  auto operator<=>(const PagePlace&) const = default;
};

struct PageCuts {
  std::vector<PagePlace> starts;  // of the pages, and at last the end of all
  int breaks = 0;                 // pages that end at a mark, the last one not counted
  // The length of the first piece that is longer than a page. Each of those has a page of its own.
  std::optional<int32_t> tooLong;

  int32_t pages() const { return static_cast<int32_t>(starts.size()) - 1; }
};

// Fills the pages one after the other. O(n), unless many wanted breaks send pieces on.
PageCuts cutIntoPages(std::span<const PageUnit> units, int32_t pageLength, bool honoursBreaks);

}  // namespace engine
