#pragma once

#include "platform/ui/controls/layout.h"

// Dialogs and their controls speak the words of platform/ui/controls. What is the application's is
// named with `app::`, since both have a Point, a Rect and a Key.
namespace ui {
using namespace controls;
}
