#pragma once

#include "app/base/texts/text.h"

namespace app {

class KlBAGlobalDataHolder;

// The directories that a configuration names in its section "Settings"; where it names none, the
// current one of the process. "With slash" asks for a slash at the end.
namespace KlBADirManager {

Text getWorkingDirectory(KlBAGlobalDataHolder& holder, TextView configuration, bool withSlash);
Text getInstallDirectory(KlBAGlobalDataHolder& holder, TextView configuration, bool withSlash);
Text readDirectory(KlBAGlobalDataHolder& holder, TextView configuration, TextView key,
                   bool withSlash);
Text getCurrentDirectory(bool withSlash);

bool checkFileExistence(TextView path);  // a folder is no file

}  // namespace KlBADirManager
}  // namespace app
