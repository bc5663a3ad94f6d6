/*
 * Drags bars of a Gantt with node phantoms and compares the dates that the phantoms report,
 * written as text. The tables run through `expectDrags`, which builds a new scene for each case,
 * lets the case adjust it, grabs the bar once and then moves the pointer from step to step. The
 * later tests do the same by hand where they need several phantoms, another calendar or a band
 * that moves. A pixel is six minutes wide, so the pointer's times are multiples of that.
 */
#include <gtest/gtest.h>

#include <functional>
#include <vector>

#include "calendar/time_math.h"
#include "drag_scene.h"

namespace support {
namespace {

struct DraggedDates : testing::Test, DragScene {};

// The bar runs from Monday 08:00 to Tuesday 16:00, and is grabbed at Monday 10:00.
struct Setting : DragScene {
  Setting(DragMode mode, bool withCalendar)
      : node(bar(2, "Mon 08:00", "Tue 16:00", withCalendar ? office.handle : 0)),
        phantom(phantomOf(node, mode)) {}

  void stepOf(int hours) const { phantom.set(NodePhantomAttr::timeUnitCount, hours); }
  void frame(const std::string& from, const std::string& to) const {
    const auto corner = [&](const std::string& text, int32_t y) {
      // The corners are given in world coordinates, so the pixel is scaled to world units and
      // counted from the left edge.
      return positionAt(chart, Coordinates::world, left + pixelOf(text) * pixel, y);
    };
    phantom.set(NodePhantomAttr::setLimitRect,
                rectBetween(chart, corner(from, 1), corner(to, 3000)));
  }
  void snap(IntervalSnapping what) const {
    phantom.set(NodePhantomAttr::intervalCalendar, office)
        .set(NodePhantomAttr::intervalSnapping, what);
  }
  // The bar in row 4 supplies the two dates to snap to. The unit becomes a minute because in hours
  // a date such as 09:42 would be rounded away. At pointer Wed 12:12 the end, at Fri 10:12, is
  // nearer to its notch than the start is, so the bar moves on by 12 minutes.
  void notches(const std::string& first, const std::string& second) const {
    layer.set(LayerAttr::leftNotched, true).set(LayerAttr::rightNotched, true);
    chart.set(ChartAttr::addNotchSource, bar(4, first, second, 0));
    node.set(NodeAttr::timeUnit, TimeUnit::minute);
    phantom.set(NodePhantomAttr::snapsToNotches, true);
  }

  // `node` has to stay before `phantom`, whose initialiser uses it.
  const Object<NodeAttr> node;
  const TestPhantom phantom;
};

struct DragCase {
  const char* what;
  DragMode mode;
  std::function<void(Setting&)> setUp;
  std::vector<std::pair<const char*, const char*>> steps;  // the pointer, and the dates there
  const char* grabbedAt = "Mon 10:00";
};

void expectDrags(bool withCalendar, std::initializer_list<DragCase> cases) {
  for (const DragCase& c : cases) {
    Setting s(c.mode, withCalendar);
    // A `{}` in the table is an empty function, and calling one would throw.
    if (c.setUp) c.setUp(s);
    s.grab(s.phantom, c.grabbedAt);
    for (const auto& [pointer, dates] : c.steps) {
      EXPECT_EQ(s.drag(s.phantom, pointer), dates) << c.what << ", at " << pointer;
    }
  }
}

auto step(int hours) {
  return [=](Setting& s) { s.stepOf(hours); };
}
// These limits are data fields of the node, whereas `frame` restricts the phantom itself.
auto limits(const char* lower, const char* upper, int hours = 1) {
  return [=](Setting& s) {
    s.write(s.node, Setting::lowerEntry, lower);
    s.write(s.node, Setting::upperEntry, upper);
    s.stepOf(hours);
  };
}
auto frame(const char* from, const char* to) {
  return [=](Setting& s) { s.frame(from, to); };
}
// In a bar with a calendar the borders are weighed in hours of work: a start at Tue 13:00 is 5
// hours past Tue 08:00 and 3 before the end of that day's work, so it goes on to Wed 08:00.
auto snapping(IntervalSnapping what) {
  return [=](Setting& s) { s.snap(what); };
}
auto counting(WorkTimeMode mode, int hours = 1) {
  return [=](Setting& s) {
    s.chart.set(ChartAttr::workTimeMode, mode);
    s.stepOf(hours);
  };
}
// Start and end both fall on the usual grab point, so the pointer's time is also the time asked
// for.
auto milestone(int hours) {
  return [=](Setting& s) {
    s.write(s.node, Setting::startEntry, "Mon 10:00");
    s.write(s.node, Setting::endEntry, "Mon 10:00");
    s.stepOf(hours);
  };
}

using enum DragMode;
// In the office calendar this is 16 hours of work, without a calendar it is 32 hours.
constexpr const char* kUnmoved = "Mon 08:00 - Tue 16:00";

// clang-format off
TEST(DraggedBar, MovesInWorkTime) {
  // The start lies two hours before the pointer. Pointer Fri 14:00 puts it at Fri 12:00, and the
  // 16 hours take 4 on Friday, 8 on Monday and 4 on Tuesday. Pointer Mon 12:24 asks for 10:24,
  // rounded to 10:00, while 12:30 is rounded up to 11:00. `byStart` and `byEnd` drop a part step
  // instead: 5 hours in steps of 2 move the bar by 4. With steps of 5 and 24 working hours left
  // before the limit, the bar stops after 20, at Wed 12:00.
  expectDrags(true, {
    {"plain", free, {},
     {{"Fri 14:00", "Fri 12:00 - Tue+1 12:00"}, {"Sat 12:00", "Mon+1 08:00 - Tue+1 16:00"},
      {"Mon 12:24", "Mon 10:00 - Wed 10:00"}, {"Mon 12:30", "Mon 11:00 - Wed 11:00"},
      {"Mon 10:00", kUnmoved}}},
    {"nearest step", horizontal, step(4),
     {{"Mon 11:54", kUnmoved}, {"Mon 12:00", "Mon 12:00 - Wed 12:00"}}},
    {"no step is one", free, step(0), {{"Mon 11:00", "Mon 09:00 - Wed 09:00"}}},
    {"only the row", vertical, {}, {{"Fri 14:00", kUnmoved}}},
    {"only the bottom", bottom, {}, {{"Fri 14:00", kUnmoved}}},
    {"only the top", top, {}, {{"Fri 14:00", kUnmoved}}},
    {"whole steps of the start", byStart, step(2), {{"Mon 15:00", "Mon 12:00 - Wed 12:00"}}},
    {"whole steps of the end", byEnd, step(2), {{"Tue 07:00", "Mon 12:00 - Wed 12:00"}}},
    {"limits", free, limits("Mon 08:00", "Fri 16:00"),
     {{"Wed+3 12:00", "Thu 08:00 - Fri 16:00"}, {"Tue 10:00", "Tue 08:00 - Wed 16:00"}}},
    {"the last step inside", free, limits("Mon 08:00", "Sat 03:00", 5),
     {{"Wed+3 12:00", "Wed 12:00 - Fri 12:00"}}},
    {"a lower limit", free, limits("Tue 11:00", "Fri+2 16:00", 2),
     {{"Mon 09:00", "Tue 12:00 - Thu 12:00"}}},
    {"limits by the end", byEnd, limits("Mon 08:00", "Fri 16:00"),
     {{"Wed+3 12:00", "Thu 08:00 - Fri 16:00"}}},
    {"frame", free, frame("Tue 10:00", "Fri 12:00"),
     {{"Wed+3 12:00", "Wed 12:00 - Fri 12:00"}, {"Mon 11:00", "Tue 10:00 - Thu 10:00"}}},
    {"start to the nearer border", free, snapping(IntervalSnapping::start),
     {{"Tue 13:00", "Tue 08:00 - Wed 16:00"}, {"Tue 15:00", "Wed 08:00 - Thu 16:00"}}},
    {"end to the border before", free, snapping(IntervalSnapping::end),
     {{"Wed 13:00", "Wed 08:00 - Fri 08:00"}}},
    {"notches", free, [](Setting& s) { s.notches("Wed 09:42", "Fri 10:24"); },
     {{"Wed 12:00", "Wed 09:42 - Fri 09:42"}, {"Wed 12:12", "Wed 10:24 - Fri 10:24"},
      {"Wed 14:00", "Wed 12:00 - Fri 12:00"}}},
    {"grabbed in a gap", free, {},
     {{"Tue 02:00", "Mon 14:00 - Wed 14:00"}, {"Tue 09:00", "Tue 08:00 - Wed 16:00"}}, "Mon 20:00"},
  });
}

// Mon 16:00 and Tue 08:00 have the same work before them, so for a node without duration the
// pointer decides which of the two is answered.
TEST(DraggedBar, AsAMilestoneTakesTheSideOfTheGapThatItIsPutOn) {
  // Two hours to Mon 12:00 are half a step of 4 and round up to Mon 14:00, even under `byStart`,
  // which drops a part step for a bar.
  expectDrags(true, {
    {"hours", free, milestone(1),
     {{"Mon 16:00", "Mon 16:00 - Mon 16:00"}, {"Tue 08:00", "Tue 08:00 - Tue 08:00"},
      {"Wed 11:24", "Wed 11:00 - Wed 11:00"}}},
    {"steps, also by an edge", byStart, milestone(4), {{"Mon 12:00", "Mon 14:00 - Mon 14:00"}}},
  });
}

// The leading end moves by the time on the clock, and the other one follows at 16 hours of work.
TEST(DraggedBar, MovesInElapsedTimeWhereTheChartSaysSo) {
  // Pointer Tue 06:00 is 20 hours on, so a leading end goes from Tue 16:00 to Wed 12:00 and the
  // start becomes Mon 12:00. In the last case the end leads on the way out, 44 hours on to Thu
  // 12:00. On the way back the start is in front and leads, 26 hours after Mon 08:00, at Tue
  // 10:00.
  expectDrags(true, {
    {"led by the start", free, counting(WorkTimeMode::ofEnd, 2),
     {{"Tue 15:00", "Tue 12:00 - Thu 12:00"}}},
    {"led by the end", free, counting(WorkTimeMode::ofStart),
     {{"Tue 06:00", "Mon 12:00 - Wed 12:00"}}},
    {"led by what is in front", byStart, counting(WorkTimeMode::never),
     {{"Wed 06:00", "Tue 12:00 - Thu 12:00"}, {"Tue 12:00", "Tue 10:00 - Thu 10:00"}}},
  });
}

// The other end stays where it is, and the dragged one stops there when no length is left.
TEST(DraggedBar, ChangesOneEnd) {
  // A step counts once nine tenths of it are covered. With steps of 10, Wed 16:00 is 8 working
  // hours on and changes nothing, Fri 10:00 is 18 and gives one step, Fri 11:00 is 19 and already
  // gives two, Fri 12:00. With steps of 4, Wed 15:00 is 7 hours on and gives one step, Wed 12:00.
  expectDrags(true, {
    {"end", end, step(4),
     {{"Wed 15:00", "Mon 08:00 - Wed 12:00"}, {"Wed 16:00", "Mon 08:00 - Wed 16:00"},
      {"Tue 09:00", "Mon 08:00 - Tue 12:00"}, {"Mon 02:00", "Mon 08:00 - Mon 08:00"}}, "Tue 16:00"},
    {"a tenth before the step", endAndBottom, step(10),
     {{"Wed 16:00", kUnmoved}, {"Fri 10:00", "Mon 08:00 - Thu 10:00"},
      {"Fri 11:00", "Mon 08:00 - Fri 12:00"}}, "Tue 16:00"},
    {"start", start, {},
     {{"Mon 16:00", "Tue 08:00 - Tue 16:00"}, {"Fri 10:00", "Tue 16:00 - Tue 16:00"}}, "Mon 08:00"},
    {"limit", end, limits("Mon 08:00", "Thu 13:00"),
     {{"Fri+1 10:00", "Mon 08:00 - Thu 13:00"}}, "Tue 16:00"},
    {"frame", end, frame("Mon 00:00", "Thu 13:00"),
     {{"Fri+1 10:00", "Mon 08:00 - Thu 13:00"}}, "Tue 16:00"},
    {"end to an interval", end, snapping(IntervalSnapping::end),
     {{"Thu 13:00", "Mon 08:00 - Thu 16:00"}, {"Thu 11:00", "Mon 08:00 - Thu 08:00"}}, "Tue 16:00"},
    {"start to an interval", start, snapping(IntervalSnapping::start),
     {{"Tue 11:00", "Tue 08:00 - Tue 16:00"}}, "Mon 08:00"},
    {"end to a notch", end, [](Setting& s) { s.notches("Wed 09:42", "Fri 10:24"); },
     {{"Wed 10:00", "Mon 08:00 - Wed 09:42"}}, "Tue 16:00"},
    {"in elapsed time", end, counting(WorkTimeMode::ofStart, 4),
     {{"Tue 23:00", "Mon 08:00 - Tue 20:00"}}, "Tue 16:00"},
  });
}

// A free move is not rounded to the hour here: pointer Sat 12:24 gives Sat 10:24, and 32 hours
// later Sun 18:24.
TEST(DraggedBar, WithoutACalendarCountsAllTime) {
  // Snapping still goes to the office intervals but weighs elapsed time: Wed 15:00 is 7 hours
  // after Wed 08:00 and 17 before Thu 08:00, so it goes back. In steps of 4 the end moves 80 of
  // its 83 hours, while the start takes its 5 hours as 8.
  expectDrags(false, {
    {"move", free, {}, {{"Mon 10:00", kUnmoved}, {"Sat 12:24", "Sat 10:24 - Sun 18:24"}}},
    {"by the end", byEnd, {}, {{"Tue 10:00", "Tue 08:00 - Wed 16:00"}}},
    {"limits", horizontal, limits("Mon 06:00", "Fri 16:00"),
     {{"Wed+3 12:00", "Thu 08:00 - Fri 16:00"}, {"Mon 03:00", "Mon 06:00 - Tue 14:00"}}},
    {"frame", free, frame("Mon 00:00", "Fri 12:00"), {{"Wed+3 12:00", "Thu 04:00 - Fri 12:00"}}},
    {"interval", free, snapping(IntervalSnapping::start), {{"Wed 17:00", "Wed 08:00 - Thu 16:00"}}},
    {"end", end, step(4), {{"Sat 03:00", "Mon 08:00 - Sat 00:00"}}, "Tue 16:00"},
    {"start", start, step(4), {{"Mon 13:00", "Mon 16:00 - Tue 16:00"}}, "Mon 08:00"},
  });
}
// clang-format on

TEST_F(DraggedDates, OfSlavesFollowTheMasterInTheirOwnCalendars) {
  const auto master = phantomOf(bar(2, "Mon 08:00", "Tue 16:00", office));
  // The slaves take over the master's 8 hours of work and count them in their own calendars:
  // without one, Mon 20:00 becomes Tue 04:00; in office hours, Fri 12:00 becomes Mon+1 12:00.
  const auto allDay =
      phantomOf(bar(3, "Mon 20:00", "Mon 23:00", 0)).set(NodePhantomAttr::master, master);
  const auto third =
      phantomOf(bar(4, "Fri 12:00", "Fri 15:00", office)).set(NodePhantomAttr::master, allDay);
  // The chain already leads from `third` through `allDay` to `master`, so this would close a ring.
  EXPECT_EQ(master.trySet(NodePhantomAttr::master, third), Result::outOfRange);
  for (const auto& phantom : {master, allDay, third}) grab(phantom, "Mon 10:00");

  drag(master, "Tue 10:00");
  EXPECT_EQ(drag(allDay, "Tue 10:00"), "Tue 04:00 - Tue 07:00");
  // The result is not used. `third` is not drawn again after the master has moved, and reading its
  // rectangle takes the place of that draw.
  rectOf(third, chart);
  EXPECT_EQ(datesOf(third), "Mon+1 12:00 - Mon+1 15:00");

  // Removing a master also clears the reference that its slave holds.
  check(allDay.remove());
  EXPECT_EQ(third.get(NodePhantomAttr::master), 0);
}

TEST_F(DraggedDates, StayWhileThePointerIsBeyondTheLimitWhereItStarted) {
  const auto node = bar(2, "Mon 08:00", "Wed 16:00", office);
  // The bar now ends a day past its own limit, and is grabbed there.
  write(node, upperEntry, "Tue 16:00");
  const auto phantom = phantomOf(node).set(NodePhantomAttr::subject, node);
  grab(phantom, "Wed 10:00");
  EXPECT_EQ(drag(phantom, "Thu 10:00"), "Mon 08:00 - Wed 16:00");
  EXPECT_EQ(phantom.get(NodePhantomAttr::upperLimit), time("Tue 16:00"));
  EXPECT_EQ(phantom.get(NodePhantomAttr::lowerLimit), kNoPhantomTime);
}

TEST_F(DraggedDates, GoOnFromWhereTheyAreUnderAnotherCalendar) {
  const auto phantom = phantomOf(bar(2, "Mon 08:00", "Tue 16:00", office));
  grab(phantom, "Mon 10:00");
  drag(phantom, "Wed 10:00");
  // The 16 hours of work are kept, and under this calendar they run through the night, from Wed
  // 20:00 to Thu 12:00.
  phantom.set(NodePhantomAttr::calendar, newWorkWeek(*this));
  EXPECT_EQ(drag(phantom, "Wed 22:00"), "Wed 20:00 - Thu 12:00");
}

TEST_F(DraggedDates, AreFoundWhileThePhantomIsHidden) {
  const auto phantom = phantomOf(bar(2, "Mon 08:00", "Tue 16:00", office));
  grab(phantom, "Mon 10:00");
  phantom.set(PhantomAttr::visibility, PhantomVisibility::hidden)
      .set(NodePhantomAttr::timeUnitCount, 2);
  // The start is asked to be at Wed 09:00, 17 working hours on, which steps of 2 round up to 18.
  EXPECT_EQ(drag(phantom, "Wed 11:00"), "Wed 10:00 - Fri 10:00");
}

TEST_F(DraggedDates, OfANewBarStartAtThePointer) {
  const auto node = project.create<NodeAttr>(NodeKind::standard)
                        .set(NodeAttr::calendar, office)
                        .set(NodeAttr::timeUnit, TimeUnit::hour)
                        .in(chart)
                        .set(ChartNodeAttr::addLayer, layer);
  const auto phantom = phantomOf(node, DragMode::end).set(NodePhantomAttr::onlyLayer, layer);
  // No dates were written for this node, so the grab supplies the start, 09:12 rounded to 09:00,
  // and the pointer the end.
  grab(phantom, "Tue 09:12", 3);
  EXPECT_EQ(drag(phantom, "Thu 12:00", 4), "Tue 09:00 - Thu 12:00");
  EXPECT_EQ(engine::heightOf(rectOf(phantom, chart)), 10 * pixel);
}

TEST_F(DraggedDates, FollowThePointerWhenTheBandMovesUnderIt) {
  const auto phantom = phantomOf(bar(2, "Wed 08:00", "Thu 16:00", 0));
  grab(phantom, "Wed 10:00");
  // The band now starts a day later, so the pixel of Wed 13:00 means Thu 13:00, and the start two
  // hours before it is Thu 11:00.
  cell(timeColumn, 2).as<BandAttr>().set(BandAttr::startTime, textOf(1));
  EXPECT_EQ(drag(phantom, "Wed 13:00"), "Thu 11:00 - Fri 19:00");
}

TEST_F(DraggedDates, StopAtALimitHoweverLittleWorkLiesBehindIt) {
  // Work ends for good on the first Saturday, so just 8 hours of it lie behind the limit, while
  // the pointer goes weeks further.
  const auto oneWeek = project.create<CalendarAttr>(CalendarKind::plain);
  oneWeek.set(CalendarAttr::addNonWorkInterval,
              project.create<IntervalAttr>(IntervalKind::range)
                  .set(IntervalAttr::startSeconds, time("Sat 00:00"))
                  .set(IntervalAttr::endSeconds, calendar::kLastTime));
  const auto node = bar(2, "Mon 08:00", "Tue 16:00", oneWeek);
  write(node, upperEntry, "Fri 16:00");
  const auto phantom = phantomOf(node);
  grab(phantom, "Mon 10:00");
  EXPECT_EQ(drag(phantom, "Wed+3 12:00"), "Thu 08:00 - Fri 16:00");
}

TEST(DraggedBar, StaysInAFrameThatLiesBeyondItsLimit) {
  const Setting s(free, true);
  // `write` takes weekday texts, which cannot name a day before the first Monday, so this limit
  // goes into the container directly. Writing the unchanged start afterwards sets the container on
  // the node again.
  check(ycWriteDCEntry(s.client, s.node.get(NodeAttr::dataContainer), Setting::upperEntry,
                       static_cast<int>(EntryCode::seconds), Setting::secondsOf(-400), nullptr));
  s.write(s.node, Setting::startEntry, "Mon 08:00");
  s.frame("Tue 10:00", "Fri 12:00");
  s.grab(s.phantom, "Mon 10:00");
  // The limit would pull the bar far back, but the frame holds it at its left side, Tue 10:00,
  // although the pointer asks for Wed 08:00.
  EXPECT_EQ(s.drag(s.phantom, "Wed 10:00"), "Tue 10:00 - Thu 10:00");
}

TEST_F(DraggedDates, KeepTheDurationOfTheSubjectIfItIsTakenOnce) {
  const auto phantom = phantomOf(bar(2, "Mon 08:00", "Tue 16:00", office))
                           .set(NodePhantomAttr::durationSource, DurationSource::once)
                           .set(NodePhantomAttr::subject, bar(3, "Mon 08:00", "Mon 11:00", office));
  grab(phantom, "Mon 10:00");
  EXPECT_EQ(drag(phantom, "Wed 10:00"), "Wed 08:00 - Wed 11:00");
  // Setting another subject takes the duration anew, 5 hours in place of 3.
  phantom.set(NodePhantomAttr::subject, bar(4, "Mon 08:00", "Mon 13:00", office));
  EXPECT_EQ(drag(phantom, "Wed 10:00"), "Wed 08:00 - Wed 13:00");
}

TEST_F(DraggedDates, AreTheBarsOwnAlsoWhenTheGrabIsKept) {
  const auto node = bar(2, "Mon 08:00", "Tue 16:00", office);
  const auto phantom = phantomOf(node).set(NodePhantomAttr::keepsGrab, true);
  grab(phantom, "Mon 10:00");
  write(node, startEntry, "Wed 08:00");
  write(node, endEntry, "Wed 16:00");
  phantom.set(PhantomAttr::erase).set(PhantomAttr::startAt, pointAt("Wed 15:00", 2));
  EXPECT_EQ(datesOf(phantom), "Wed 08:00 - Wed 16:00");
  // The start stays two hours before the pointer, as at the first grab. Measured from Wed 15:00 it
  // would be 7 hours before, at Thu 05:00, and so move to the beginning of work at 08:00.
  EXPECT_EQ(drag(phantom, "Thu 12:00"), "Thu 10:00 - Fri 10:00");
}

// The clocks go forward on the first Sunday.
TEST_F(DraggedDates, StayAtMidnightAcrossAChangeOfTheClocks) {
  client.set(ClientAttr::daylightSaving, true)
      .set(ClientAttr::setDaylightStart, u"11.01.2026;02:00:00;");
  const auto localOf = [](const TestPhantom& phantom) {
    return textOfTime(phantom.get(PhantomAttr::startTimeWithoutDst)) + " - " +
           textOfTime(phantom.get(PhantomAttr::endTimeWithoutDst));
  };
  const auto everyDay = project.create<CalendarAttr>(CalendarKind::plain);
  const auto node = bar(2, "Thu 00:00", "Sat 00:00", everyDay);
  node.set(NodeAttr::timeUnit, TimeUnit::day);
  const std::pair<DragMode, const char*> cases[] = {{free, "Tue+1 00:00 - Thu+1 00:00"},
                                                    {byStart, "Tue+1 00:00 - Thu+1 00:00"},
                                                    {end, "Thu 00:00 - Thu+1 00:00"}};
  for (const auto& [mode, dates] : cases) {
    const auto phantom = phantomOf(node, mode);
    grab(phantom, "Fri 12:00");
    drag(phantom, "Wed+1 14:00");
    EXPECT_EQ(localOf(phantom), dates) << int(mode);
    // `endTime` does not include the hour of the changed clocks, so the midnight of Thu+1 reads as
    // Wed+1 23:00.
    EXPECT_EQ(phantom.get(PhantomAttr::endTime), time("Wed+1 23:00"));
  }
}

TEST_F(DraggedDates, OfABarThatTheBandCutsOffDoNotJump) {
  const auto node = bar(2, "Mon 08:00", "Thu 16:00", 0);
  cell(timeColumn, 2).as<BandAttr>().set(BandAttr::startTime, textOf(1));
  const auto phantom = phantomOf(node);
  grab(phantom, "Mon 10:00");  // the pixels now mean a day later
  // Three hours of pointer stay three hours of bar, although its start lies before the first day
  // that the band now shows.
  EXPECT_EQ(drag(phantom, "Mon 13:00"), "Mon 11:00 - Thu 19:00");
}

}  // namespace
}  // namespace support
