#pragma once

#include "ui/controls/dialog/dialog.h"

namespace ui {

// Lets the user choose one of the files that file dialogs show. True when that is another one.
bool chooseGraphicsFile(const DialogContext& context, Value<Text> path);

}  // namespace ui
