#pragma once

#include <langinfo.h>
#include <locale.h>

#include <string>

namespace foundation {

// What the user of the process has chosen by LC_ALL, LC_TIME or LANG; read once.
locale_t userLocale();

// The locale's D_FMT or T_FMT in the letters of DatePatterns: "dd'.'MM'.'yyyy".
std::u16string patternOfLocale(nl_item which, locale_t locale = userLocale());

}  // namespace foundation
