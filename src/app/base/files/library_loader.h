#pragma once

#include "app/base/texts/text.h"

namespace app {

struct LoadedLibrary {
  void* handle = nullptr;  // the caller's, for dlsym and dlclose
  Text error;              // why a file of that name could not be loaded; empty when there is none
};

namespace KlBATool {

// Loads a library by its bare file name: from the folder of this library, from the one given, then
// from the folders of PATH that have a full name. A file that can't be loaded is passed over.
LoadedLibrary loadLibraryFromSearchPath(TextView fileName, TextView libraryFolder = {});

}  // namespace KlBATool
}  // namespace app
