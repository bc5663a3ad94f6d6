#pragma once

#include <cstddef>
#include <functional>
#include <span>

namespace platform {

// Takes the bytes of a file one after the other: into an OutputFile, or into memory. What it throws
// ends the writing and reaches the caller.
using ByteSink = std::function<void(std::span<const std::byte>)>;

}  // namespace platform
