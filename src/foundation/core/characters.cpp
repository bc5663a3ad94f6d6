#include "foundation/core/characters.h"

#include <locale.h>
#include <wctype.h>

#include <cerrno>
#include <new>

namespace foundation {
namespace {

// A slim container may have no locale but "C", which knows the cases of ASCII letters only.
locale_t loadUnicode() {
  errno = 0;
  if (const locale_t found = ::newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr)) return found;
  if (errno == ENOMEM) throw std::bad_alloc();
  return ::newlocale(LC_CTYPE_MASK, "C", nullptr);
}

locale_t unicode() {
  static const locale_t locale = loadUnicode();
  return locale;
}

// At once, while there is memory: the C library doesn't try again what has failed.
[[maybe_unused]] const bool triedEarly = [] {
  try {
    unicode();
  } catch (const std::bad_alloc&) {
  }
  return true;
}();

bool isSurrogate(char16_t unit) { return isHighSurrogate(unit) || isLowSurrogate(unit); }

// A mapping that leaves the 16-bit range is none.
char16_t mapped(char16_t unit, wint_t result) {
  return isSurrogate(unit) || result > 0xFFFF ? unit : static_cast<char16_t>(result);
}

}  // namespace

char16_t toUpper(char16_t unit) { return mapped(unit, ::towupper_l(unit, unicode())); }
char16_t toLower(char16_t unit) { return mapped(unit, ::towlower_l(unit, unicode())); }
bool isAlphanumeric(char16_t unit) { return ::iswalnum_l(unit, unicode()) != 0; }

}  // namespace foundation
