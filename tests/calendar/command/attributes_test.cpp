/*
 * Writes attributes through the C-style commands and reads them back, for numbers, texts and the
 * start of daylight saving. A table drives the numbers: each row names a setter, a getter and the
 * expected result code and value. Refused values must leave the old one in place, while some
 * others are accepted but read back differently. The objects belong to the Session, apart from the
 * scheduler, which the test deletes itself.
 */
#include <functional>

#include "calendar/command/session.h"

namespace calendar {
namespace {

using Set = std::function<int(int client, int object, int attribute, int value, const char16_t*)>;
using Get = std::function<int(int client, int object, int attribute, int* result, int, char16_t*)>;

TEST(SchedulingAttributes, KeepNumbers) {
  const Session session;
  const std::int32_t node = session.makeNode(1);
  const std::int32_t link = session.makeLink(node, session.makeNode(1));
  const std::int32_t interval = session.make(gsCreateInterval);
  const std::int32_t time = session.make(gsCreateTime, 1);
  std::int32_t scheduler = 0;
  ASSERT_EQ(gsCreateScheduler(session.client, 0, 0, &scheduler), 0);

  // One type for the different commands: std::function lets a row hold any setter and getter with
  // these parameters.
  const struct {
    Set set;
    Get get;
    std::int32_t object;
    std::int32_t attribute;
    std::int32_t value;
    int result = 0;    // of the command
    // Defaults to the value written, so it has to be declared after value, which is initialised
    // first.
    int read = value;  // afterwards
  } cases[] = {
      {gsSetNodeAttr, gsGetNodeAttr, node, 5, 12},
      {gsSetNodeAttr, gsGetNodeAttr, node, 14, 7},
      {gsSetNodeAttr, gsGetNodeAttr, node, 14, 4, 1100, 7},
      {gsSetNodeAttr, gsGetNodeAttr, node, 15, 20},
      {gsSetNodeAttr, gsGetNodeAttr, node, 19, 3},
      {gsSetNodeAttr, gsGetNodeAttr, node, 20, 2500},
      {gsSetNodeAttr, gsGetNodeAttr, node, 20, 10001, 7, 2500},
      {gsSetNodeAttr, gsGetNodeAttr, node, 300, -5},
      {gsSetLinkAttr, gsGetLinkAttr, link, 5, -2},
      {gsSetLinkAttr, gsGetLinkAttr, link, 102, 4},
      {gsSetLinkAttr, gsGetLinkAttr, link, 103, 2},
      {gsSetLinkAttr, gsGetLinkAttr, link, 103, 4, 7, 2},
      {gsSetProjectAttr, gsGetProjectAttr, session.project, 14, 6},
      {gsSetSchedulerAttr, gsGetSchedulerAttr, scheduler, 5, 4},
      {gsSetSchedulerAttr, gsGetSchedulerAttr, scheduler, 5, 3, 7, 4},
      {gsSetSchedulerAttr, gsGetSchedulerAttr, scheduler, 19, 1},
      {gsSetSchedulerAttr, gsGetSchedulerAttr, scheduler, 19, 2, 0, 0},
      {gsSetIntervalAttr, gsGetIntervalAttr, interval, 3, 50},
      {gsSetIntervalAttr, gsGetIntervalAttr, interval, 4, 3},
      {gsSetIntervalAttr, gsGetIntervalAttr, interval, 4, 9, 0, 1},
      {gsSetTimeAttr, gsGetTimeAttr, time, 3, 12},
      {gsSetTimeAttr, gsGetTimeAttr, time, 3, 13, 0, 12},
      {gsSetClientAttr, gsGetClientAttr, node, 1, 2},
      {gsSetClientAttr, gsGetClientAttr, node, 4, 1900, 7, 1901},
      {gsSetClientAttr, gsGetClientAttr, node, 1766, -120},
      {gsSetClientAttr, gsGetClientAttr, node, 1774, 6},
  };
  // The rows run in order on the same objects, and a refused row expects what an earlier one left:
  // 10001 for attribute 20 of the node gives 7, and 2500 is still read. Result 0 does not prove
  // that a value was kept: attribute 4 of the interval accepts 9 but reads 1.
  for (const auto& c : cases) {
    EXPECT_EQ(c.set(session.client, c.object, c.attribute, c.value, nullptr), c.result)
        << c.attribute;
    EXPECT_EQ(session.number(c.get, c.object, c.attribute), c.read) << c.attribute;
  }

  // 4,294,967,301 does not fit into 32 bits. The pointer command must keep all of it, while the
  // plain getter for the same attribute gives the low half, 5.
  constexpr std::int64_t wide = (std::int64_t{1} << 32) + 5;
  std::int64_t kept = 0;
  EXPECT_EQ(gsSetObjectPtrAttr(session.client, scheduler, 300, wide), 0);
  EXPECT_EQ(gsGetObjectPtrAttr(session.client, scheduler, 300, &kept), 0);
  EXPECT_EQ(kept, wide);
  EXPECT_EQ(session.number(gsGetSchedulerAttr, scheduler, 300), 5);
  // Session deletes its project and its client only, so the scheduler has to go here.
  EXPECT_EQ(gsDeleteScheduler(session.client, scheduler), 0);
}

TEST(SchedulingAttributes, KeepTexts) {
  const Session session;
  const std::int32_t node = session.makeNode(1);
  const std::int32_t time = session.make(gsCreateTime, 2);
  EXPECT_EQ(session.text(gsGetClientAttr, node, 2), "QuoSchedule 5.4 08.07.2011");
  EXPECT_EQ(session.text(gsGetNodeAttr, node, 12), "");
  ASSERT_EQ(gsSetNodeAttr(session.client, node, 12, 0, u"03.06.2013;12:30:00;"), 0);
  EXPECT_EQ(session.text(gsGetNodeAttr, node, 12), "03.06.2013;12:30:00;");
  // The format belongs to the client and applies when a text is read. The date set before stays
  // the same and merely loses its time of day in the answer.
  ASSERT_EQ(gsSetClientAttr(session.client, node, 3, 0, u"DD.MM.YYYY"), 0);
  EXPECT_EQ(session.text(gsGetNodeAttr, node, 12), "03.06.2013");
  // An empty text is no error; it takes the date away.
  ASSERT_EQ(gsSetNodeAttr(session.client, node, 12, 0, u""), 0);
  EXPECT_EQ(session.text(gsGetNodeAttr, node, 12), "");

  // Rounded to a day, which only the answers are.
  ASSERT_EQ(gsSetTimeAttr(session.client, time, 13, static_cast<int>(3547670400u + 13 * 3600)), 0);
  // Unit 5 is the day, so 13:00 on the 3rd is answered as the 4th.
  ASSERT_EQ(gsSetTimeAttr(session.client, time, 14, 5), 0);
  EXPECT_EQ(session.text(gsGetTimeAttr, time, 12), "04.06.2013");
  EXPECT_EQ(session.number(gsGetTimeAttr, time, 10), 3);
}

TEST(SchedulingAttributes, SetDaylightSavingOfAYear) {
  const Session session;
  const std::int32_t client = session.client;
  // Session switches daylight saving off, and this test needs it.
  ASSERT_EQ(gsSetClientAttr(client, client, 32, 1), 0);
  ASSERT_EQ(gsSetClientAttr(client, client, 3, 0, u"DD.MM.YYYY;hh:mm"), 0);
  // The year goes in through the pointer that other attributes use for their result, and the
  // answer comes back in the buffer. Its 20 characters hold the 16 of the text and the closing
  // zero.
  const auto startIn = [&](std::int32_t year) {
    char16_t buffer[20];
    EXPECT_EQ(gsGetClientAttr(client, client, 30, &year, 20, buffer), 0);
    return foundation::KlString(buffer).toUtf8();
  };
  EXPECT_EQ(startIn(2013), "31.03.2013;02:00");
  // Replaces the start for 2013 alone. The next year still follows the rule of the last Sunday in
  // March, which is the 30th in 2014.
  EXPECT_EQ(gsSetClientAttr(client, client, 30, 0, u"15.04.2013;03:00"), 0);
  EXPECT_EQ(startIn(2013), "15.04.2013;03:00");
  EXPECT_EQ(startIn(2014), "30.03.2014;02:00");
  // April has 30 days, so the text is refused as no date.
  EXPECT_EQ(gsSetClientAttr(client, client, 30, 0, u"31.04.2013;03:00"), 8);
  std::int32_t year = 1900;
  char16_t buffer[20];
  // The year 1900 is out of range, and the answer is an error instead of a date.
  EXPECT_EQ(gsGetClientAttr(client, client, 31, &year, 20, buffer), 7);
  EXPECT_EQ(session.number(gsGetClientAttr, client, 32), 1);
}

}  // namespace
}  // namespace calendar
