/*
 * Drags phantoms at random, with fixed seeds so that a failing round can be repeated. The first
 * test combines as many settings, objects and pointer positions as it can and asks for little: no
 * call fails, start and end stay in order, and the final picture equals the first. The second
 * keeps to one bar with known limits and checks each position exactly. Both remove the phantoms
 * after each round, so the next one starts from the same chart.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <random>
#include <vector>

#include "calendar/calendar.h"
#include "drag_scene.h"

namespace support {
namespace {

// Whatever is set and wherever the pointer goes: nothing fails, the dates stay in order, and the
// chart is as it was.
TEST(RandomDrags, LeaveTheChartAsItWas) {
  DragScene s;
  // The 0 stands for no calendar.
  const Handle calendars[] = {0, s.office, newWorkWeek(s)};
  const auto first = s.bar(2, "Mon 08:00", "Tue 16:00", s.office);
  // Starts and ends at the same moment, so its duration is zero.
  const auto milestone = s.bar(3, "Mon 20:00", "Mon 20:00", s.office);
  const auto limited = s.bar(4, "Tue 03:00", "Wed 16:00", 0);
  s.write(limited, s.lowerEntry, "Mon 12:00");
  s.write(limited, s.upperEntry, "Fri 12:00");
  s.addLink(first, milestone);
  s.addLink(milestone, limited);
  const Handle frame = rectBetween(s.chart, s.pointAt("Mon 03:00", 2), s.pointAt("Sat 12:00", 4));
  const Handle objects[] = {first,   milestone,
                            limited, s.addTableRow(2, u"Dig"),
                            frame,   s.project.create<NodeAttr>(NodeKind::standard)};
  // Taken when all objects exist, since only the phantoms may come and go after that.
  const Picture before = s.paint();

  std::mt19937 random(23);
  const auto upTo = [&](int end) { return static_cast<int>(random() % end); };
  // Picks an element from an array or a vector, which must not be empty.
  const auto any = [&](const auto& choices) { return choices[upTo(std::size(choices))]; };
  for (int round = 0; round < 300; ++round) {
    SCOPED_TRACE(round);
    s.chart.set(ChartAttr::workTimeMode, 1 + upTo(4));
    std::vector<TestPhantom> group;
    for (int count = 1 + upTo(3); count > 0; --count) {
      const auto phantom = s.phantomOf(any(objects), DragMode(1 + upTo(10)));
      // The master is picked from the phantoms made earlier in the round. The first has none, and
      // a circle of masters can't arise.
      phantom.set(NodePhantomAttr::calendar, any(calendars))
          .set(NodePhantomAttr::timeUnitCount, upTo(6))
          .set(NodePhantomAttr::intervalCalendar, any(calendars))
          .set(NodePhantomAttr::intervalSnapping,
               upTo(2) ? IntervalSnapping::start : IntervalSnapping::end)
          .set(NodePhantomAttr::subject, upTo(2) ? any(objects) : 0)
          .set(NodePhantomAttr::master, group.empty() ? 0 : any(group).handle)
          .set(PhantomAttr::positioning,
               upTo(6) ? PhantomPositioning::exact : PhantomPositioning::inCells);
      // Cast to plain numbers, so that one list can hold them for trySet.
      for (const int32_t flag :
           {int32_t(NodePhantomAttr::showsLinks), int32_t(NodePhantomAttr::linksAtPorts),
            int32_t(NodePhantomAttr::keepsGrab), int32_t(NodePhantomAttr::durationAsDrawn),
            int32_t(NodePhantomAttr::snapsToNotches), int32_t(NodePhantomAttr::snapsBetweenRows),
            int32_t(NodePhantomAttr::stopsAtClusterBorders),
            int32_t(NodePhantomAttr::dropsOnLinksOnly)}) {
        check(phantom.trySet(flag, upTo(2)));
      }
      if (upTo(3) == 0) phantom.set(NodePhantomAttr::setLimitRect, frame);
      // The row is any of 2 to 4, whether or not the object lies there, so a phantom may also be
      // grabbed beside its object.
      s.grab(phantom, "Mon 14:00", 2 + upTo(3));
      group.push_back(phantom);
    }
    for (int move = 0; move < 4; ++move) {
      // The random divisor makes small x frequent but lets them reach 11899. Both x and y can be
      // negative, which is outside of the view.
      const int x = upTo(12000) / (1 + upTo(30)) - 100, y = upTo(300) - 50;
      for (const TestPhantom& phantom : group) {
        check(ycDrawPhantom(s.client, s.view, phantom, x, y));
        ASSERT_LE(phantom.get(PhantomAttr::startTime), phantom.get(PhantomAttr::endTime));
      }
    }
    // Paints the chart while the phantoms are shown.
    s.paint();
    // In random order a master may go before its slaves or after them.
    std::ranges::shuffle(group, random);
    for (const TestPhantom& phantom : group) check(phantom.remove());
  }
  EXPECT_TRUE(s.paint() == before);
}

TEST(RandomDrags, KeepTheLimitsAndWhatIsNotDragged) {
  using enum DragMode;
  DragScene s;
  // The engine's own calendar, needed to count working time independently of the phantom.
  auto& office = s.client.engineObject<calendar::GsCalendar>(s.office);
  // The bar's dates, which the modes that move one end must leave alone at the other.
  const uint32_t from = s.time("Tue+1 10:00"), to = s.time("Thu+1 14:00");
  const auto node = s.bar(2, "Tue+1 10:00", "Thu+1 14:00", s.office);
  s.write(node, s.lowerEntry, "Wed 11:20");
  s.write(node, s.upperEntry, "Sun+2 10:00");

  std::mt19937 random(5);
  const auto upTo = [&](int end) { return static_cast<int>(random() % end); };
  constexpr DragMode modes[] = {free, byStart, byEnd, start, end};
  constexpr IntervalSnapping snappings[] = {IntervalSnapping::none, IntervalSnapping::start,
                                            IntervalSnapping::end};
  for (int round = 0; round < 150; ++round) {
    SCOPED_TRACE(round);
    const DragMode mode = modes[round % std::size(modes)];
    s.chart.set(ChartAttr::workTimeMode, 1 + upTo(4));
    const auto phantom = s.phantomOf(node, mode)
                             .set(NodePhantomAttr::timeUnitCount, 1 + upTo(5))
                             .set(NodePhantomAttr::intervalCalendar, s.office)
                             .set(NodePhantomAttr::intervalSnapping, snappings[upTo(3)]);
    // Grabbed within the bar, on the second of its three days.
    s.grab(phantom, "Wed+1 12:00");
    for (int move = 0; move < 10; ++move) {
      check(ycDrawPhantom(s.client, s.view, phantom, upTo(6000), s.middleOf(2)));
      const uint32_t first = phantom.get(PhantomAttr::startTime);
      const uint32_t last = phantom.get(PhantomAttr::endTime);
      ASSERT_GE(first, s.time("Wed 11:20"));
      // The upper limit is Sun+2 10:00, but the office calendar has no work at the weekend, so the
      // latest end is the close of the Friday before.
      ASSERT_LE(last, s.time("Fri+2 16:00"));
      if (mode == start || mode == end) {
        // In these two modes one end moves and the other has to stay exactly where the bar has it.
        ASSERT_TRUE(mode == start ? last == to : first == from) << s.datesOf(phantom);
      } else {
        // The other modes shift the bar as a whole and keep its working time: six hours on
        // Tuesday, eight on Wednesday and six on Thursday make twenty.
        ASSERT_EQ(office.calcDuration(last, first, TimeUnit::second), 20 * 3600);
      }
    }
    check(phantom.remove());
  }
}

}  // namespace
}  // namespace support
