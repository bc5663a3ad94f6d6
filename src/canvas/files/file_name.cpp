/*
 * Splits paths at their last slash and last point, to add an extension where there is none.
 */
#include "canvas/files/file_name.h"

namespace canvas {

std::size_t baseNameStart(std::u16string_view path) {
  return path.find_last_of(u"/\\") + 1;  // 0 when there is none
}

std::size_t extensionStart(std::u16string_view path) {
  const std::size_t point = path.rfind(u'.');
  // A point before the last slash belongs to a directory: "a.b/plan" has no extension.
  return point == path.npos || point < baseNameStart(path) ? path.size() : point;
}

foundation::KlString withExtension(std::u16string_view path, std::u16string_view extension) {
  foundation::KlString name(path);
  if (extensionStart(path) == path.size()) name.append(extension);
  return name;
}

}  // namespace canvas
