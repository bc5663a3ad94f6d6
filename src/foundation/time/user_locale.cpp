/*
 * Asks the C library for the user's locale and translates its answers into weekday numbers and
 * date patterns. The locale is opened once and shared by all callers, so none of them may free it.
 * Patterns are built code by code from a table, with everything else quoted as literal text.
 */
#include "foundation/time/user_locale.h"

#include <algorithm>
#include <cerrno>
#include <cstdint>
#include <cstdio>
#include <cstdlib>
#include <iterator>
#include <new>
#include <string_view>

#include "foundation/core/code_page.h"

namespace foundation {
namespace {

constexpr struct {
  std::u16string_view code;
  std::u16string_view letters;
} codes[] = {
    {u"%d", u"dd"},
    {u"%e", u"d"},
    {u"%m", u"MM"},
    {u"%y", u"yy"},
    {u"%Y", u"yyyy"},
    {u"%b", u"MMM"},
    {u"%B", u"MMMM"},
    {u"%a", u"ddd"},
    {u"%A", u"dddd"},
    {u"%H", u"HH"},
    {u"%I", u"hh"},
    {u"%M", u"mm"},
    {u"%S", u"ss"},
    {u"%p", u"tt"},
    {u"%Z", u""},
    {u"%D", u"MM'/'dd'/'yy"},
    {u"%F", u"yyyy'-'MM'-'dd"},
    {u"%T", u"HH':'mm':'ss"},
    {u"%r", u"hh':'mm':'ss' 'tt"},
};

std::u16string asLiteral(char16_t character) {
  // A quote inside quotes is doubled, hence four in a row.
  return character == u'\'' ? std::u16string(u"''''") : std::u16string{u'\'', character, u'\''};
}

// The first one in the environment that can't be loaded.
const char* nameOfMissingLocale() {
  // LC_ALL comes first because it overrides the others, LANG last because it only fills in for
  // them.
  for (const char* const variable : {"LC_ALL", "LC_COLLATE", "LC_TIME", "LC_CTYPE", "LANG"}) {
    const char* const name = std::getenv(variable);
    const bool isGiven = name && *name;
    const locale_t found = isGiven ? ::newlocale(LC_ALL_MASK, name, nullptr) : nullptr;
    if (isGiven && !found) return name;
    if (found) ::freelocale(found);
  }
  return "";
}

}  // namespace

locale_t userLocale() {
  static const locale_t locale = [] {
    // Cleared so that ENOMEM below can only come from this call. The exception leaves the static
    // unset, and the next call tries again.
    errno = 0;
    if (const locale_t chosen = ::newlocale(LC_ALL_MASK, "", nullptr)) return chosen;
    if (errno == ENOMEM) throw std::bad_alloc();
    std::fprintf(stderr, "The locale \"%s\" is not installed: texts are sorted as in \"C\".\n",
                 nameOfMissingLocale());
    return ::newlocale(LC_ALL_MASK, "C", nullptr);
  }();
  return locale;
}

bool isPlainLocale(locale_t locale) {
  return std::string_view(::nl_langinfo_l(D_FMT, locale)) == "%m/%d/%y";
}

// The locale counts from a day of its own choice.
int firstWeekdayOfLocale(locale_t locale) {
  constexpr std::uint32_t kCountsFromMonday = 19971201;
  // The library returns this number in place of a pointer, so the pointer's value is the date
  // itself.
  const auto origin = static_cast<std::uint32_t>(
      reinterpret_cast<std::uintptr_t>(::nl_langinfo_l(_NL_TIME_WEEK_1STDAY, locale)));
  const int first = *::nl_langinfo_l(_NL_TIME_FIRST_WEEKDAY, locale);
  // Counted from a Sunday, 2 is Monday: (2 + 5) % 7 + 1 = 1. Counted from a Monday, 1 is: (1 + 6)
  // % 7 + 1 = 1.
  return (first + (origin == kCountsFromMonday ? 6 : 5)) % 7 + 1;
}

std::u16string patternOfLocale(nl_item which, locale_t locale) {
  const std::u16string whole = fromUtf8(::nl_langinfo_l(which, locale));
  std::u16string pattern;
  for (std::u16string_view rest = whole; !rest.empty();) {
    const auto* const known =
        std::ranges::find_if(codes, [rest](const auto& one) { return rest.starts_with(one.code); });
    const bool isCode = known != std::end(codes);
    // A code that the table lacks falls apart into quoted single characters, its "%" included.
    pattern += isCode ? std::u16string(known->letters) : asLiteral(rest.front());
    rest.remove_prefix(isCode ? known->code.size() : 1);
  }
  return pattern;
}

}  // namespace foundation
