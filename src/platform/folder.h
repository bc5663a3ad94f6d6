#pragma once

#include <filesystem>
#include <string>
#include <vector>

namespace platform {

// The names of what lies in a folder, but for "." and ".."; none when it can't be read. The
// iterators of std::filesystem would end the process when memory runs out.
std::vector<std::string> namesIn(const std::filesystem::path& folder);

}  // namespace platform
