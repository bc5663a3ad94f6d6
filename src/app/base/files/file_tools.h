#pragma once

#include "app/base/files/file_access.h"
#include "app/base/texts/text.h"

// Names of files, and what can be done with them. Names may hold slashes or backslashes.
namespace app::KlBATool {

Text deleteFileExtension(TextView path);  // with its point
Text getFileExtension(TextView path);     // without the point

bool isPathRelative(TextView path);

// Whether a text is an address of the web. One that begins with "file://" is none, and becomes the
// path it stands for.
bool isValidURL(Text& text);

// With all folders above it; also true when it is there already.
bool createDirectories(TextView path);

// The folder of the library that holds this code.
Text getModuleFileName(bool withSlash);

// Overwrites the target; Cause::none when it worked.
FileError::Cause copyFileAndMakeWritable(TextView source, TextView target);

}  // namespace app::KlBATool
