/*
 * Checks that a text is read as a whole number of the wanted unit, or as nothing at all if any
 * part of it is doubtful.
 */
#include "foundation/time/duration_text.h"

#include <gtest/gtest.h>

#include "foundation/core/text.h"

namespace foundation {
namespace {

TEST(DurationText, IsANumberOfUnitsOrNothing) {
  using enum TimeUnit;
  // The text may name its unit in English or German, but it has to be the one asked for: 80h is
  // nothing in days. Zeros after the point are accepted, except in 1.000, which could mean a
  // thousand. Numbers above INT32_MAX give nothing rather than a wrapped value.
  const struct {
    std::u16string_view text;
    TimeUnit unit;
    std::optional<int> duration;
  } cases[] = {
      {u"5", day, 5},
      {u" 12 t ", day, 12},
      {u"+3 Std", hour, 3},
      {u"-3", day, -3},
      {u"5.0", day, 5},
      {u"5,00", day, 5},
      {u"5.000000", day, 5},
      {u"5 days", day, 5},
      {u"5d", day, 5},
      {u"5 Tage", day, 5},
      {u"1 DAY", day, 1},
      {u"80h", hour, 80},
      {u"2147483647", day, INT32_MAX},
      {u"", day, {}},
      {u"days", day, {}},
      {u"2 wks", day, {}},
      {u"80h", day, {}},
      {u"5 days", hour, {}},
      {u"9,5", day, {}},
      {u"9.5", day, {}},
      {u"1.000", day, {}},
      {u"1,200.00", day, {}},
      {u"5-7", day, {}},
      {u"5%", day, {}},
      {u"2147483648", day, {}},
      {u"1. floor", day, {}},
      {u"2027-03-01", day, {}},
  };
  for (const auto& c : cases) EXPECT_EQ(readDuration(c.text, c.unit), c.duration) << KlString(c.text).toUtf8();
}

}  // namespace
}  // namespace foundation
