#pragma once

#include <langinfo.h>
#include <locale.h>

#include <string>

namespace foundation {

// What the user of the process has chosen by LC_ALL, LC_TIME or LANG; read once. One that is not
// installed is told on standard error, and the plain one takes its place.
locale_t userLocale();

// "C", which is also that of a process without any of them, says nothing about the user.
bool isPlainLocale(locale_t locale = userLocale());

// From 1 for Monday to 7 for Sunday.
int firstWeekdayOfLocale(locale_t locale = userLocale());

// The locale's D_FMT or T_FMT in the letters of DatePatterns: "dd'.'MM'.'yyyy".
std::u16string patternOfLocale(nl_item which, locale_t locale = userLocale());

}  // namespace foundation
