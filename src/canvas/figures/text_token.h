#pragma once

#include <optional>
#include <string_view>

namespace canvas {

// Cuts the next piece out of a text, up to a delimiter, and moves `position` behind that. The piece
// has no blanks around it; an empty one is no piece. A row of blanks is one delimiter.
std::optional<std::u16string_view> nextTextToken(std::u16string_view text, std::size_t& position,
                                                 char16_t delimiter);

}  // namespace canvas
