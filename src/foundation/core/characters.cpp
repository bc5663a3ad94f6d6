#include "foundation/core/characters.h"

#include <locale.h>
#include <wctype.h>

namespace foundation {
namespace {

locale_t unicode() {
  static const locale_t locale = ::newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
  return locale;
}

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
