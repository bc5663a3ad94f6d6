#pragma once

#include "ui/controls/dialog/dialog.h"

namespace ui {

// Lets the user choose a picture below the folder of the dialogs. Answers its path.
std::optional<Text> chooseGraphicsFile(const DialogContext& context, TextView present = {});

// Why the user may not type that name of a picture; nothing when he may.
Refusal reasonAgainstPicture(const DialogContext& context, const Text& name);

}  // namespace ui
