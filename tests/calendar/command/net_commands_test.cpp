/*
 * Plans small networks of nodes and links through commands and checks dates, lists of changes,
 * cycles and what may be deleted. The fixture adds a scheduler to the Session and lets the project
 * count in hours from 3 June 2013, 8:00. A test makes nodes, links them, calls schedule() and only
 * then reads the computed dates. The lists of changed nodes and of links in a cycle are walked
 * with two attributes, one for the first entry and one for the next.
 */
#include "calendar/command/activity_calls.h"
#include "calendar/command/session.h"

namespace calendar {
namespace {

class NetCommands : public testing::Test {
 protected:
  NetCommands() {
    EXPECT_EQ(gsCreateScheduler(session.client, 0, 0, &scheduler), 0);
    EXPECT_EQ(gsSetProjectAttr(session.client, session.project, 14, 6), 0);
    EXPECT_EQ(gsSetProjectAttr(session.client, session.project, 12, 0, u"03.06.2013;08:00:00;"), 0);
  }
  // Runs while session still exists, because members are destroyed after this body. The client is
  // therefore still there to delete the scheduler.
  ~NetCommands() override { gsDeleteScheduler(session.client, scheduler); }
  int schedule() const { return gsSchedule(session.client, scheduler, session.project); }
  int end(int link, int attribute) const { return session.number(gsGetLinkAttr, link, attribute); }

  const Session session;
  const std::int32_t client = session.client;
  const std::int32_t project = session.project;
  std::int32_t scheduler = 0;
};

TEST_F(NetCommands, ScheduleAndTellWhatChanged) {
  const std::int32_t a = session.makeNode(8);
  const std::int32_t b = session.makeNode(4);
  session.makeLink(a, b);
  ASSERT_EQ(schedule(), 0);
  // The first node takes 8:00 to 16:00, and the second follows with its 4 hours, so the project
  // ends at 20:00.
  EXPECT_EQ(session.text(gsGetNodeAttr, b, 6), "03.06.2013;16:00:00;");
  EXPECT_EQ(session.text(gsGetProjectAttr, project, 13), "03.06.2013;20:00:00;");

  // Empties the list of changes, so that the next run reports only what it changes itself.
  ASSERT_EQ(gsSetProjectAttr(client, project, 19, 0), 0);
  ASSERT_EQ(gsSetNodeAttr(client, b, 5, 6), 0);
  ASSERT_EQ(schedule(), 0);
  EXPECT_EQ(session.number(gsGetProjectAttr, project, 19), b);
  // The longer duration leaves the dates of the first node alone, so the list ends after the
  // second.
  EXPECT_EQ(session.number(gsGetProjectAttr, project, 20), 0);
}

TEST_F(NetCommands, SetUpAnActivityAndTellOfItInOneCall) {
  const std::int32_t a = session.makeNode(8);
  const std::int32_t b = session.makeNode(1);
  session.makeLink(a, b);
  constexpr Seconds hour = 3600;
  GsActivityResults ofA, ofB;
  // The end of the first node, used as input below, exists only after a run.
  ASSERT_EQ(schedule(), 0);
  ASSERT_EQ(gsGetResults(client, a, &ofA), 0);
  ASSERT_EQ(gsSetProjectAttr(client, project, 19, 0), 0);
  // Designated initialisers name just the fields that matter here; the others keep their defaults.
  ASSERT_EQ(gsSetUpActivity(client, b,
                            {.timeUnit = TimeUnit::hour,
                             .duration = 4,
                             .startNotEarlierThan = ofA.early.end + 2 * hour}),
            0);
  ASSERT_EQ(schedule(), 0);
  ASSERT_EQ(gsGetResults(client, b, &ofB), 0);
  // The first node ends at 16:00. The bound moves the second to 18:00, two hours later than the
  // link asks, and 4 hours of work end it at 22:00.
  EXPECT_EQ(ofB.early, (Dates{ofA.early.end + 2 * hour, ofA.early.end + 6 * hour}));
  EXPECT_EQ(ofB.timeUnit, TimeUnit::hour);
  EXPECT_EQ(session.text(gsGetNodeAttr, b, 6), "03.06.2013;18:00:00;");
  std::vector<std::int32_t> changed;
  EXPECT_EQ(gsGetChangedNodes(client, project, &changed), 0);
  EXPECT_EQ(changed, (std::vector{a, b}));  // a has a float now

  // A handle of the wrong kind is refused both as a calendar in the parameters and as the activity
  // itself.
  EXPECT_EQ(gsSetUpActivity(client, b, {.calendar = a}), GsResult::wrongType);
  EXPECT_EQ(gsGetResults(client, project, &ofB), GsResult::wrongType);
}

TEST_F(NetCommands, LinksOfACycleCanBeDeleted) {
  const std::int32_t a = session.makeNode(8);
  const std::int32_t b = session.makeNode(8);
  const std::int32_t there = session.makeLink(a, b);
  const std::int32_t back = session.makeLink(b, a);
  EXPECT_EQ(schedule(), 1104);
  // After the failed run, attribute 15 gives the first link of the cycle and 16 the next. The walk
  // must survive the deletion of the link just read, so that a caller can delete while walking.
  EXPECT_EQ(session.number(gsGetProjectAttr, project, 15), back);
  EXPECT_EQ(gsDeleteLink(client, back), 0);
  EXPECT_EQ(session.number(gsGetProjectAttr, project, 16), there);
  EXPECT_EQ(schedule(), 0);
  EXPECT_EQ(gsDeleteNode(client, b), 0);
  // Deleting a node does not delete its links. The end that pointed to it becomes 0 and the other
  // one stays.
  EXPECT_EQ(end(there, 100), a);
  EXPECT_EQ(end(there, 101), 0);
  EXPECT_EQ(gsDeleteNode(client, a), 0);
  EXPECT_EQ(end(there, 100), 0);
}

TEST_F(NetCommands, EndsOfLinksAreNodesOfTheSameProject) {
  const std::int32_t a = session.makeNode(8);
  const std::int32_t link = session.make(gsCreateLink, 3);
  std::int32_t other = 0;
  std::int32_t stranger = 0;
  ASSERT_EQ(gsCreateProject(client, 0, 0, &other), 0);
  ASSERT_EQ(gsCreateNode(client, other, 0, &stranger), 0);
  // A node of another project gives 6, something that is no node gives 2.
  EXPECT_EQ(gsSetLinkAttr(client, link, 100, stranger), 6);
  EXPECT_EQ(gsSetLinkAttr(client, link, 100, link), 2);
  EXPECT_EQ(gsSetLinkAttr(client, link, 100, a), 0);
  EXPECT_EQ(end(link, 101), 0);
  EXPECT_EQ(gsDeleteProject(client, other), 0);
  // The node went with its project, so its handle is no longer known.
  EXPECT_EQ(gsDeleteNode(client, stranger), 3);
}

TEST_F(NetCommands, ATextThatIsNoDateIsRefused) {
  const std::int32_t node = session.makeNode(8);
  // Day and month need no leading zeros, and slashes are accepted as well as dots.
  for (const char16_t* const text : {u"8/6/2015", u"8.6.2015"})
    ASSERT_EQ(gsSetNodeAttr(client, node, 12, 0, text), 0);
  // Refused in turn for having no numbers, for a letter after the day, for a 31st of June and for
  // hour 25. The date accepted last must still be there afterwards.
  for (const char16_t* const text :
       {u"soon", u"2015-06-1x", u"31.06.2015", u"08.06.2015;25:00:00;"})
    EXPECT_EQ(gsSetNodeAttr(client, node, 12, 0, text), 8) << session.text(gsGetNodeAttr, node, 12);
  EXPECT_EQ(session.text(gsGetNodeAttr, node, 12), "08.06.2015;00:00:00;");
  EXPECT_EQ(gsSetNodeAttr(client, node, 12, 0, u""), 0);
  EXPECT_EQ(session.text(gsGetNodeAttr, node, 12), "");
}

TEST_F(NetCommands, WhatIsUsedStays) {
  const std::int32_t node = session.makeNode(8);
  const std::int32_t calendar = session.make(gsCreateCalendar);
  ASSERT_EQ(gsSetNodeAttr(client, node, 4, calendar), 0);
  EXPECT_EQ(session.number(gsGetNodeAttr, node, 4), calendar);
  // A node still uses the calendar, so it cannot be deleted yet.
  EXPECT_EQ(gsDeleteCalendar(client, calendar), 13);
  // After this call the node's handle is unknown and nothing uses the calendar any more, but the
  // project remains and takes new nodes.
  EXPECT_EQ(gsSetProjectAttr(client, project, 240814141, 0), 0);
  EXPECT_EQ(gsSetNodeAttr(client, node, 5, 1), 3);
  EXPECT_EQ(gsDeleteCalendar(client, calendar), 0);
  EXPECT_EQ(gsDeleteNode(client, session.makeNode(8)), 0);
}

}  // namespace
}  // namespace calendar
