/*
 * Turns texts into paths and back through UTF-8, where a backslash byte is never part of another
 * letter.
 */
#include "app/base/texts/path_text.h"

#include <algorithm>

namespace app {

std::filesystem::path toPath(TextView text) {
  std::string path = toUtf8(text);
  std::replace(path.begin(), path.end(), '\\', '/');
  return path;
}

Text fromPath(const std::filesystem::path& path) { return fromUtf8(path.native()); }

}  // namespace app
