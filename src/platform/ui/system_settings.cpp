#include "platform/ui/system_settings.h"

#include <cstddef>
#include <iterator>

#include "platform/graphics/display.h"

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

int systemMetric(int number) {
  enum Metric {
    screenWidth = 0,
    screenHeight = 1,
    verticalBarWidth = 2,
    horizontalBarHeight = 3,
    thumbHeight = 9,
    thumbWidth = 10,
    arrowHeight = 20,
    arrowWidth = 21,
    edgeWidth = 45,
    edgeHeight = 46,
    dragWidth = 68,  // how far the mouse moves before something is dragged
    dragHeight = 69,
    allScreensWidth = 78,
    allScreensHeight = 79,
    remoteDisplay = 0x1000,
  };
  switch (number) {
    case screenWidth:
    case allScreensWidth:
      return Display::current().pixels.width;
    case screenHeight:
    case allScreensHeight:
      return Display::current().pixels.height;
    case verticalBarWidth:
    case horizontalBarHeight:
    case thumbHeight:
    case thumbWidth:
    case arrowHeight:
    case arrowWidth:
      return 17;
    case edgeWidth:
    case edgeHeight:
      return 2;
    case dragWidth:
    case dragHeight:
      return 4;
    case remoteDisplay:
      return Display::current().remote;
    default:
      return 0;
  }
}

}  // namespace platform
