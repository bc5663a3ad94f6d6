#include "platform/ui/system_settings.h"

#include <cstddef>
#include <iterator>

namespace platform {

Argb systemColor(int number) {
  static constexpr Argb colors[] = {
      0xFFC8C8C8,  // scroll bar
      0xFF000000,  // desktop
      0xFF99B4D1,  // title of the active window
      0xFFBFCDDB,  // title of other windows
      0xFFF0F0F0,  // menu
      0xFFFFFFFF,  // window
      0xFF646464,  // window frame
      0xFF000000,  // menu text
      0xFF000000,  // window text
      0xFF000000,  // title text
      0xFFB4B4B4,  // border of the active window
      0xFFF4F7FC,  // border of other windows
      0xFFABABAB,  // room for documents
      0xFF0078D7,  // selection
      0xFFFFFFFF,  // selected text
      0xFFF0F0F0,  // button
      0xFFA0A0A0,  // shadow of a button
      0xFF6D6D6D,  // disabled text
      0xFF000000,  // button text
      0xFF000000,  // title text of other windows
      0xFFFFFFFF,  // highlight of a button
      0xFF696969,  // dark shadow
      0xFFE3E3E3,  // light edge
      0xFF000000,  // text of a tool tip
      0xFFFFFFE1,  // tool tip
  };
  const auto index = static_cast<std::size_t>(number);
  return index < std::size(colors) ? colors[index] : 0xFF000000;
}

}  // namespace platform
