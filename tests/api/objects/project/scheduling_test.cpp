/*
 * Schedules three bars, A, B and C, lasting 2, 5 and 1 days, and checks the dates, floats and bar
 * positions that result. The fixture tells the project which record entries hold its data and
 * places the bars at day 20, so a bar still at 20 has not been scheduled. Tests add links, set a
 * start and call run, which gives the changed nodes or the error as text.
 */
#include <gtest/gtest.h>

#include "support/gantt.h"
#include "support/plan.h"
#include "vocabulary/structure.h"

namespace support {
namespace {

// Without a calendar all days are work days.
class Schedule : public testing::Test {
 protected:
  enum Entry { duration = 3, totalFloat, notBefore };

  Schedule() {
    // Lags are read from the same entry number as durations, so a link whose record has 3 there
    // waits three days.
    gantt.project.set(ProjectAttr::earlyStartField, Gantt::startEntry)
        .set(ProjectAttr::earlyEndField, Gantt::endEntry)
        .set(ProjectAttr::durationField, duration)
        .set(ProjectAttr::totalFloatField, totalFloat)
        .set(ProjectAttr::startNotEarlierThanField, notBefore)
        .set(ProjectAttr::lagField, duration);
    int row = 2;
    for (const auto& [name, days] : {std::pair("A", 2), {"B", 5}, {"C", 1}}) {
      const auto bar = gantt.addBar(row++, 20, 21);
      write(bar.get(NodeAttr::dataContainer), duration, days);
      plan.name(bar, name);
    }
  }

  void write(Handle record, int entry, int32_t value, EntryCode code = EntryCode::integer) const {
    check(ycWriteDCEntry(gantt.client, record, entry, int32_t(code), value, nullptr));
  }
  int32_t read(char node, int entry, EntryCode code) {
    int32_t value = 0;
    check(ycReadDCEntry(gantt.client, plan.node(node).get(NodeAttr::dataContainer), entry,
                        int32_t(code), &value, 0, nullptr));
    return value;
  }
  int startDayOf(char node) {
    // The value goes through uint32_t so that seconds beyond the range of int32_t do not turn
    // negative. 259200 seconds after day 0 give day 3.
    return int(uint32_t(read(node, Gantt::startEntry, EntryCode::seconds)) - Gantt::secondsOf(0)) /
           86400;
  }
  // The nodes that have changed.
  std::string run(Handle what) {
    const auto changed = plan.collect("");
    const int result = ycScheduleProject(gantt.client, what, changed);
    return result == Result::ok ? plan.namesOf(changed) : "error " + std::to_string(result);
  }

  Gantt gantt;
  // Declared after gantt because it is built from gantt.project, and members are initialized in
  // the order of declaration.
  Plan plan{gantt.project};
};

TEST_F(Schedule, WritesDatesAndFloatsAndMovesTheBars) {
  plan.addLinks("AB AC");
  const auto lag = gantt.record(0, 0);
  write(lag, duration, 3);
  plan.link("AC").set(LinkAttr::dataContainer, lag);
  gantt.project.set(ProjectAttr::start, Gantt::textOf(1));
  gantt.paint();

  // A takes days 1 to 3 and B 3 to 8, which ends the project. C waits for the lag, 3 + 3 = 6, and
  // ends at 7, which leaves it a float of 1.
  EXPECT_EQ(run(gantt.project), "A B C");
  EXPECT_EQ(startDayOf('B'), 3);
  EXPECT_EQ(startDayOf('C'), 6);
  EXPECT_EQ(read('C', totalFloat, EntryCode::integer), 1);
  EXPECT_EQ(gantt.project.get(ProjectAttr::end), Gantt::textOf(8));
  EXPECT_EQ(plan.node('B').in(gantt.chart).get(ChartNodeAttr::layerWidth, gantt.layer),
            5 * Gantt::dayWidth);
  EXPECT_NEAR(gantt.paint().boxOf(Gantt::barColor).value().right, Gantt::xOf(8), 1);

  EXPECT_EQ(run(gantt.project), "");
  check(plan.link("AC").remove());
  write(plan.node('C').get(NodeAttr::dataContainer), notBefore, int32_t(Gantt::secondsOf(2)),
        EntryCode::seconds);
  // Without its link C could start at day 1, but notBefore holds it at 2. A and B keep their dates
  // and are not reported.
  EXPECT_EQ(run(gantt.project), "C");
  EXPECT_EQ(startDayOf('C'), 2);
}

TEST_F(Schedule, OfAStructureLeavesTheOtherNodesAlone) {
  const auto net = gantt.project.create<StructureAttr>(StructureKind::net);
  plan.addLinks("BA", net);
  plan.addLinks("AB");
  gantt.project.set(ProjectAttr::start, Gantt::textOf(0));
  // Just the link BA of the net counts: B takes days 0 to 5, then A follows. Had AB from the
  // project counted too, there would be a cycle.
  EXPECT_EQ(run(net), "A B");
  EXPECT_EQ(startDayOf('A'), 5);
  EXPECT_EQ(startDayOf('C'), 20);
}

TEST_F(Schedule, WritesNothingWhenItFails) {
  plan.addLinks("AB BA");
  // The missing start is reported ahead of the cycle, which shows up as 680 once a start is set.
  EXPECT_EQ(run(gantt.project), "error 681");
  gantt.project.set(ProjectAttr::start, Gantt::textOf(0));
  EXPECT_EQ(run(gantt.project), "error 680");
  EXPECT_EQ(startDayOf('C'), 20);

  plan.link("BA").set(LinkAttr::successor, 0);
  EXPECT_EQ(run(gantt.project), "A B C");
  // A project without nodes succeeds even though it has no start.
  EXPECT_EQ(run(gantt.client.create<ProjectAttr>()), "");
}

}  // namespace
}  // namespace support
