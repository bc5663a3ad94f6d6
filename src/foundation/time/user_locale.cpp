#include "foundation/time/user_locale.h"

#include <algorithm>
#include <iterator>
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
  return character == u'\'' ? std::u16string(u"''''") : std::u16string{u'\'', character, u'\''};
}

}  // namespace

locale_t userLocale() {
  static const locale_t locale = [] {
    const locale_t chosen = ::newlocale(LC_ALL_MASK, "", nullptr);
    return chosen ? chosen : ::newlocale(LC_ALL_MASK, "C", nullptr);
  }();
  return locale;
}

std::u16string patternOfLocale(nl_item which, locale_t locale) {
  const std::u16string whole = fromUtf8(::nl_langinfo_l(which, locale));
  std::u16string pattern;
  for (std::u16string_view rest = whole; !rest.empty();) {
    const auto* const known =
        std::ranges::find_if(codes, [rest](const auto& one) { return rest.starts_with(one.code); });
    const bool isCode = known != std::end(codes);
    pattern += isCode ? std::u16string(known->letters) : asLiteral(rest.front());
    rest.remove_prefix(isCode ? known->code.size() : 1);
  }
  return pattern;
}

}  // namespace foundation
