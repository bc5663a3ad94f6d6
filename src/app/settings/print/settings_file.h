#pragma once

#include "app/base/texts/text_encoding.h"

namespace app {

// The lines of a section; empty when it isn't there, or the file can't be read.
Text readSettingsSection(TextView file, TextView section);

// Changes only these keys, and keeps the file's encoding and line ends. False when the file can't
// be read or written: it is as it was then.
bool writeSettingsSection(TextView file, TextView section, TextView settings,
                          Encoding encodingOfNewFile);

}  // namespace app
