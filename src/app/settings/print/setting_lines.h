#pragma once

#include <vector>

#include "app/base/texts/text.h"

// Print settings as lines of the form "key=value", in a text or in a section of a file.
namespace app {

struct SettingLine {
  TextView key;    // without the blanks around it
  TextView value;  // as it stands behind the "="
};

// "key=value" and a line feed. Line breaks in the value become blanks, or they would set other
// keys.
Text settingLine(TextView key, Text value);

// Lines without "=" are left out.
std::vector<SettingLine> splitSettingLines(TextView text);

// The lines between "[section]" and the next header. Names of sections and keys ignore case.
TextView findSettingsSection(TextView contents, TextView section);

// The contents with these settings in that section. A key that is there gets the new value, the
// others follow the section's last setting; everything else stays as it is.
Text withSettings(TextView contents, TextView section, TextView settings);

}  // namespace app
