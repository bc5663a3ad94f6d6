#pragma once

#include <string>
#include <string_view>

#include "platform/graphics/color.h"
#include "platform/graphics/geometry.h"

// What stands in for an operating system's controls and dialogs. desktop.h is the place to start.
namespace controls {

using platform::Argb;
using platform::Point;
using platform::Rect;
using platform::Size;
using Text = std::u16string;
using TextView = std::u16string_view;

// By the codes that browsers give them. Letters and digits have those of their capitals in ASCII.
enum class Key {
  none = 0,
  backspace = 8,
  tab = 9,
  enter = 13,
  escape = 27,
  space = 32,
  pageUp = 33,
  pageDown = 34,
  end = 35,
  home = 36,
  left = 37,
  up = 38,
  right = 39,
  down = 40,
  insert = 45,
  remove = 46,
  f1 = 112,
  f2 = 113,
  f4 = 115,
};
constexpr Key keyOf(char capital) { return static_cast<Key>(capital); }

struct Modifiers {
  bool shift = false;
  bool control = false;
  bool alt = false;
  bool operator==(const Modifiers&) const = default;
};

// One thing that the user does. A key that gives a character comes as keyDown, text and keyUp; a
// double click as press, release, doubleClick and release.
struct Input {
  enum class Kind {
    idle,
    move,
    press,
    doubleClick,
    release,
    rightClick,
    wheel,
    keyDown,
    keyUp,
    text
  };

  Kind kind = Kind::idle;  // nothing but time has passed
  Point at = {};           // on the desktop; a control gets it from its own corner
  Modifiers held = {};
  Key key = Key::none;
  int notches = 0;  // of the wheel; towards the end of a list they are positive
  Text text = {};
};

}  // namespace controls
