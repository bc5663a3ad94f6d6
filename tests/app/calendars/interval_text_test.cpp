/*
 * Checks splitting the info text of an interval into fields and joining them again. What the
 * fields mean depends on the interval type. Joining writes one normalized form, and splitting that
 * form must give the same fields, so saving repeatedly changes nothing further.
 */
#include "app/calendars/interval_text.h"

#include <gtest/gtest.h>

namespace app {
namespace {

TEST(IntervalText, SplitsAndJoins) {
  using enum IntervalType;
  // Times of day may come as six numbers, as four without seconds, or as three with just a start,
  // which then lasts until 24,00,00. A date without a time starts at 00:00:00 but ends at
  // 24:00:00, so the last day counts in full. Without a start date nothing is kept. A shift text
  // containing a comma is quoted again on joining.
  const struct {
    IntervalType type;
    Text info;
    IntervalFields fields;
    Text joined;
  } cases[] = {
      {daysOfYear, u"YC_JANUARY,1", {u"YC_JANUARY", u"1"}, u"YC_JANUARY,1,,"},
      {weekdays, u"YC_MONDAY,YC_FRIDAY,x", {u"YC_MONDAY", u"YC_FRIDAY"}, u"YC_MONDAY,YC_FRIDAY"},
      {timeOfDay, u"8,1,2,16,3,4", {u"8,1,2", u"16,3,4"}, u"8,1,2,16,3,4"},
      {timeOfDay, u"8,0,17,0", {u"8,0,00", u"17,0,00"}, u"8,0,00,17,0,00"},
      {timeOfDay, u"08,00,30", {u"08,00,30", u"24,00,00"}, u"08,00,30,24,00,00"},
      {shift,
       u"8,YC_HOUR,\"Early, A\"",
       {u"8", u"YC_HOUR", u"Early, A"},
       u"8,YC_HOUR,\"Early, A\""},
      {shift, u"2, YC_DAYS", {u"2", u"YC_DAY"}, u"2,YC_DAY,"},
      {dates, u"24.12.2015", {u"24.12.2015;00:00:00"}, u"24.12.2015;00:00:00,"},
      {shiftDates,
       u"24.12.2015;08:00:00,26.12.2015",
       {u"24.12.2015;08:00:00", u"26.12.2015;24:00:00"},
       u"24.12.2015;08:00:00,26.12.2015;24:00:00"},
      {dates, u",26.12.2015", {}, u""},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(splitIntervalInfo(c.type, c.info), c.fields) << toUtf8(c.info);
    EXPECT_EQ(joinIntervalInfo(c.type, c.fields), c.joined) << toUtf8(c.info);
    EXPECT_EQ(splitIntervalInfo(c.type, c.joined), c.fields) << toUtf8(c.info);
  }
}

}  // namespace
}  // namespace app
