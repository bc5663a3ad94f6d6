#pragma once

#include <span>

#include "app/elements/keys.h"

// How each of the three kinds of level stands in its section.
namespace app {

const KeyTable& levelKeysOf(ElementType kind);

// A key like "YES:3/D", which fills a switch and further slots.
struct SwitchedKey {
  enum class Form {
    plain,       // the text is the value of one slot
    groupOrder,  // three fields with their directions
    nodeOrder,   // one field, with its direction in the next slot
  };

  TextView name;
  Slot on;
  Slot value;
  Form form = Form::plain;
  bool onByDefault = true;
};
std::span<const SwitchedKey> switchedKeysOf(ElementType kind);

}  // namespace app
