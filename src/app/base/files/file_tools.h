#pragma once

#include "app/base/files/file_access.h"
#include "app/base/texts/text.h"

// Names of files, and what can be done with them. Names may hold slashes or backslashes.
namespace app::KlBATool {

bool isPathRelative(TextView path);

// Whether a text is an address of the web. One that begins with "file://" is none, and becomes the
// path it stands for.
bool isValidURL(Text& text);

// The folder of the library that holds this code.
Text getModuleFileName(bool withSlash);

// Over the target, if there is one. The cause of a failure; Cause::none when it worked.
FileError::Cause copyFileAndMakeWritable(TextView source, TextView target);

}  // namespace app::KlBATool
