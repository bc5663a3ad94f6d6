/*
 * Keeps raw copies of what cells held before a write, end to end in one byte buffer; rewinding
 * copies them back newest first, so a cell noted twice ends with its oldest value.
 */
#include "planning-engine/data/journal.h"

#include <cstring>

namespace planning {

void Journal::close() {
  isOpen_ = false;
  entries_.clear();
  bytes_.clear();
}

void Journal::add(void* cells, std::size_t size) {
  const auto* const bytes = static_cast<const std::byte*>(cells);
  entries_.push_back({cells, size});
  bytes_.insert(bytes_.end(), bytes, bytes + size);
}

void Journal::rewindTo(Mark mark) {
  for (; entries_.size() > mark; entries_.pop_back()) {
    const auto [cells, size] = entries_.back();
    const std::size_t rest = bytes_.size() - size;
    std::memcpy(cells, bytes_.data() + rest, size);
    bytes_.resize(rest);
  }
}

}  // namespace planning
