#pragma once

#include <algorithm>
#include <memory>
#include <string_view>
#include <utility>

namespace foundation {

// A text in as little memory as it takes: a large project has ten for each node. It ends at its
// first zero.
class EntryText {
 public:
  explicit EntryText(std::u16string_view text = {}) {
    if (text.empty()) return;
    units_ = std::make_unique_for_overwrite<char16_t[]>(text.size() + 1);
    *std::ranges::copy(text, units_.get()).out = 0;
  }
  EntryText(const EntryText& other) : EntryText(other.view()) {}
  EntryText(EntryText&&) noexcept = default;
  EntryText& operator=(EntryText other) noexcept { return std::swap(units_, other.units_), *this; }

  std::u16string_view view() const {
    return units_ ? std::u16string_view(units_.get()) : std::u16string_view();
  }
  char16_t* release() { return units_.release(); }

 private:
  std::unique_ptr<char16_t[]> units_;  // null for an empty text
};

}  // namespace foundation
