#pragma once

#include "platform/ui/controls/common/file_dialog.h"
#include "ui/controls/dialog/dialog.h"

namespace ui {

// Lets the user choose a file below the folder of the dialogs, and writes its path into a field.
// True when that is another one.
bool browseForFile(const DialogContext& context, TextView title, const std::vector<FileType>& types,
                   Value<Text> path);
bool chooseGraphicsFile(const DialogContext& context, Value<Text> path);

// Why the user may not type that name of a picture; nothing when he may.
Refusal reasonAgainstPicture(const DialogContext& context, const Text& name);

}  // namespace ui
