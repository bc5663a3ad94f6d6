/*
 * Checks that date patterns and the first day of the week are taken from a locale of the C
 * library. The German and Japanese locales are compiled into a scratch folder first, so the result
 * does not depend on what is installed.
 */
#include "foundation/time/user_locale.h"

#include <gtest/gtest.h>

#include "command_output.h"
#include "foundation/core/code_page.h"
#include "foundation/time/date_template.h"
#include "scratch_folder.h"

namespace foundation {
namespace {

TEST(UserLocale, TellsHowDatesAreWrittenAndWhenWeeksBegin) {
  constexpr int kMonday = 1, kSunday = 7;
  const struct {
    const char* name;
    const char* shortDate;
    const char* longDate;
    int firstWeekday;
  } cases[] = {
      {"de_DE.UTF-8", "dd'.'MM'.'yyyy", "dddd, d. MMMM yyyy", kMonday},
      {"ja_JP.UTF-8", "yyyy'年'MM'月'dd'日'", "yyyy'年'MM'月'dd'日' dddd", kSunday},
      {"C", "M/d/yyyy", "dddd, MMMM d, yyyy", kSunday},
  };
  const ScratchFolder folder;
  ::setenv("LOCPATH", folder.path().c_str(), 1);
  for (const auto& c : cases) {
    // The C library has this locale built in; the others must exist in the folder before
    // newlocale() looks for them through LOCPATH.
    if (c.name != std::string("C")) {
      // localedef wants the source name without the encoding, de_DE.
      const std::string source = std::string(c.name).substr(0, 5);
      outputOf("localedef -f UTF-8 -i " + source + ' ' + (folder / c.name).string());
    }
    const locale_t locale = ::newlocale(LC_ALL_MASK, c.name, nullptr);
    ASSERT_TRUE(locale) << c.name;
    // The language is English throughout, so the German and Japanese patterns can only come from
    // the locale.
    const DatePatterns patterns = DatePatterns::usualIn(Language::english, locale);
    EXPECT_EQ(toUtf8(patterns.shortDate), c.shortDate) << c.name;
    EXPECT_EQ(toUtf8(patterns.longDate), c.longDate) << c.name;
    EXPECT_EQ(firstWeekdayOfLocale(locale), c.firstWeekday) << c.name;
    ::freelocale(locale);
  }
  ::unsetenv("LOCPATH");
}

}  // namespace
}  // namespace foundation
