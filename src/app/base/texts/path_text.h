#pragma once

#include <filesystem>

#include "app/base/texts/text.h"

namespace app {

// Paths in texts may be written with backslashes.
std::filesystem::path toPath(TextView text);
Text fromPath(const std::filesystem::path& path);

}  // namespace app
