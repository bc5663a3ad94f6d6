#pragma once

#include <cstddef>
#include <string_view>

namespace engine {

// The part of a scale's label to show where only its first `length` characters have room: "Mar" of
// "Mar 2027". Numbers stay whole, and of a word that is cut three letters remain. Empty when the
// rest would say no more than the label beside it, as "Week" would of "Week 12".
std::u16string_view shortenLabel(std::u16string_view label, std::size_t length,
                                 std::u16string_view beside);

}  // namespace engine
