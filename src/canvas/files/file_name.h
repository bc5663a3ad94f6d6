#pragma once

#include <cstddef>
#include <string_view>

#include "foundation/core/text.h"

namespace canvas {

// Where the last part of a path starts. Both kinds of slashes divide it.
std::size_t baseNameStart(std::u16string_view path);

// Where the extension starts, its point included; the length of the path when there is none.
std::size_t extensionStart(std::u16string_view path);

// The path with this extension, unless it has one already.
foundation::KlString withExtension(std::u16string_view path, std::u16string_view extension);

}  // namespace canvas
