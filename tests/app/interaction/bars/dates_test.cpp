#include "gantt/calendar.h"
#include "gantt/date_line.h"
#include "gantt/info_window.h"
#include "gantt/layer.h"
#include "gantt/time_scale.h"
#include "scenes.h"

namespace support {
namespace {

using namespace gantt;
using app::Action;

void markFirstTwo(YcGantt& chart) {
  chart.SetSelectedNodesMovingTogether(true);
  for (const char* id : {"1", "2"}) chart.NodeByID(id).SetMarked(true);
}

void closeFrom(YcGantt& chart, DateTime day) {
  const YcCalendar calendar = chart.CalendarCollection().Active();
  const YcInterval closed = calendar.IntervalCollection().Add("Closed");
  closed.SetCalendarProfileName("<NONWORK>");
  closed.SetStartDateTime(day);
  calendar.Update();
}

TEST(BarDates, FollowThePointerInWorkTime) {
  const Scene steps = kPlain.with("[ProjectData]\nTimeUnitsPerStep=5");
  const Scene noCalendars = kPlain.with("[LayoutAttributes]\nAssignCalendarToNode=NO");
  const DragCase cases[] = {
      {"two days on", kPlain, {10.5, 1}, {12.5, 1}, "123, 2: 10-24 10", "modified 2 moved; "},
      {"back over a weekend", kPlain, {9.5, 1}, {4.5, 1}, "123, 2: 3-17 10", "modified 2 moved; "},
      {"over the change to summer time",
       noCalendars,
       {10.5, 1},
       {32.5, 1},
       "123, 2: 30-40 10",
       "modified 2 moved; "},
      {"less than half a day", kPlain, {10.5, 1}, {10.9, 1.2}, "123", ""},
      {"in steps of a week", steps, {9.5, 1}, {13.5, 1}, "123, 2: 15-27 10", "modified 2 moved; "},
      {"the end", kPlain, {19.8, 1}, {22.8, 1}, "123, 2: 8-23 11", "modified 2 end; "},
      {"the end into a weekend",
       kPlain,
       {19.8, 1},
       {13.8, 1},
       "123, 2: 8-13 5",
       "modified 2 end; "},
      {"the end into a Monday", kPlain, {19.8, 1}, {15.1, 1}, "123, 2: 8-16 6", "modified 2 end; "},
      {"the start", kPlain, {8.2, 1}, {10.2, 2}, "123, 2: 10-20 8", "modified 2 start; "},
      {"the start into a Friday",
       kPlain,
       {8.2, 1},
       {12.8, 1},
       "123, 2: 12-20 6",
       "modified 2 start; "},
      {"drawn from a Friday into a Monday",
       kPlain,
       {5.6, 4},
       {8.3, 4},
       "1234, 4: 5-9 2",
       "created 4; ",
       {},
       [](YcGantt& chart) { chart.SetInteractionMode(YcInteractionMode::ycStamp); }},
      {"the end before the start", kPlain, {19.8, 1}, {2, 1}, "123, 2: 8-9 1", "modified 2 end; "},
      {"the end with the shift key",
       kPlain,
       {19.8, 1},
       {22.8, 1},
       "123, 2: 11-25 10",
       "modified 2 moved; ",
       User::kShift},
      {"a milestone", kPlain, {22, 2}, {24, 2}, "123, 3: 24-24", "modified 3 moved; "},
      {"in a group", kTeams, {9.5, 2}, {11.5, 2}, "1234, 2: 10-17 5 x", "modified 2 moved; "},
      {"in the outline",
       kOutline,
       {9.5, 3},
       {11.5, 3},
       "abcdef, a: 8-17 7 1, c: 10-17 5 1.2, d: 10-17 5 1.2.1",
       "modified d moved; "},
      {"all that are marked",
       kPlain,
       {3.5, 0},
       {10.5, 0},
       "123, 1: 8-13 5, 2: 15-27 10",
       "modified 2 moved; modified 1 moved; ",
       {},
       markFirstTwo},
      {"all but one for which the calendar has not enough work",
       kPlain,
       {3.5, 0},
       {5.5, 0},
       "123, 1: 3-10 5",
       "modified 1 moved; ",
       {},
       [](YcGantt& chart) {
         markFirstTwo(chart);
         closeFrom(chart, march(20));
       }},
      {"a task of a folded phase that is marked, too",
       kOutline,
       {9.5, 1},
       {16.5, 1},
       "abcdef, a: 15-20 5 1, b: 15-20 5 1.1, c: 15-20 5 1.2, d: 15-20 5 1.2.1",
       "modified d moved; modified b moved; ",
       {},
       [](YcGantt& chart) {
         chart.SetSelectedNodesMovingTogether(true);
         chart.NodeByID("c").SuperGroup().SetCollapsed(true);
         for (const char* id : {"b", "c"}) chart.NodeByID(id).SetMarked(true);
       }},
      {"only the end of one of them",
       kPlain,
       {19.8, 1},
       {22.8, 1},
       "123, 2: 8-23 11",
       "modified 2 end; ",
       {},
       markFirstTwo},
  };
  checkDrags(cases);
}

TEST(BarDates, AMovedBarKeepsItsDuration) {
  const auto change = [](int start, int end, FieldValue duration) {
    return [=](YcGantt& chart) {
      // Values that don't agree stay as they are given when all three are new.
      chart.UpdateNodeRecord({"2", "Foundations", march(1), march(2), 99, 40});
      chart.UpdateNodeRecord({"2", "Foundations", march(start), march(end), duration, 40});
    };
  };
  const std::string moved = "modified 2 moved; ";
  const DragCase cases[] = {
      {"with an old duration",
       kPlain,
       {10.5, 1},
       {12.5, 1},
       "123, 2: 10-13 3",
       moved,
       {},
       change(8, 20, 3)},
      {"with one of 0",
       kPlain,
       {10.5, 1},
       {12.5, 1},
       "123, 2: 10-24 10",
       moved,
       {},
       change(8, 20, 0)},
      {"with a cost in its place",
       kPlain,
       {10.5, 1},
       {12.5, 1},
       "123, 2: 10-24 850",
       moved,
       {},
       change(8, 20, 850)},
      {"with a cost, and another end",
       kPlain,
       {19.8, 1},
       {22.8, 1},
       "123, 2: 8-23 11",
       "modified 2 end; ",
       {},
       change(8, 20, 850)},
      {"off a weekend", kPlain, {14, 1}, {16, 1}, "123, 2: 15-17 2", moved, {}, change(13, 15, 0)},
  };
  checkDrags(cases);
}

// On two days, work ends at noon.
TEST(BarDates, GoToTheDayThatIsPointedAtBesideHalfDaysAndBack) {
  using namespace std::chrono_literals;
  const struct {
    const char* what;
    double from, to;
    int start, end, days;
  } cases[] = {
      {"dropped behind a half day", 9.5, 16.5, 15, 18, 3},
      {"dropped on one", 9.5, 12.5, 11, 17, 3},
      {"the end behind one", 10.8, 18.8, 8, 19, 8},
      {"the end on one", 10.8, 11.8, 8, 12, 4},
  };
  for (const auto& c : cases) {
    Dragger user(kPlain);
    const YcCalendar calendar = user.chart.CalendarCollection().Active();
    for (const int day : {11, 24}) calendar.AddNonWorkInterval(march(day) + 12h, march(day + 1));
    user.chart.UpdateNodeRecord({"2", "Foundations", march(8), march(11), 3, 40});
    const auto dates = [&] {
      const YcNode node = user.chart.NodeByID("2");
      return std::tuple(node.DataField(kStart), node.DataField(3), node.DataField(4));
    };
    user.drag(user.at({c.from, 1}), user.at({c.to, 1}));
    EXPECT_EQ(dates(),
              std::tuple(FieldValue(march(c.start)), FieldValue(march(c.end)), FieldValue(c.days)))
        << c.what;
    user.drag(user.at({c.to, 1}), user.at({c.from, 1}));
    EXPECT_EQ(dates(), std::tuple(FieldValue(march(8)), FieldValue(march(11)), FieldValue(3)))
        << c.what << ", and back";
  }
}

// The planner wants the days back, whoever moves the task.
TEST(BarDates, AMovedTaskMakesUpForANewHoliday) {
  for (const bool drags : {true, false}) {
    Dragger user(kPlain);
    const YcCalendar calendar = user.chart.CalendarCollection().Active();
    calendar.AddNonWorkInterval(march(12), march(13));
    calendar.Update();
    const YcNode node = user.chart.NodeByID("2");
    if (drags) {
      user.drag(user.at({10.5, 1}), user.at({11.5, 1}));
    } else {
      node.SetDataField(kStart, march(9));
      node.Update();
    }
    EXPECT_EQ(user.outcome(), "123, 2: 9-24 10") << drags;
  }
}

TEST(BarDates, ACrewThatNeverRestsMakesUpForANewHolidayToo) {
  YcGantt chart(testLook());
  const YcCalendar always = chart.CalendarCollection().CreateCalendar("Always");
  chart.CalendarCollection().SetActive(always);
  chart.InsertNodeRecord({"1", "Tunnel", march(1), march(11), 10});
  chart.EndLoading();
  always.AddNonWorkInterval(march(5), march(6));
  always.Update();
  const YcNode tunnel = chart.NodeByID("1");
  tunnel.SetDataField(kStart, march(2));
  tunnel.Update();
  EXPECT_EQ(tunnel.DataField(kEnd), FieldValue(march(13)));
}

TEST(BarDates, AHandlerMayWantAnotherStart) {
  Dragger user(kPlain);
  user.chart.YcNodeModifying([](auto& event) { event.Node.SetDataField(kStart, march(15)); });
  user.drag(user.at({10.5, 1}), user.at({11.5, 1}));
  EXPECT_EQ(user.outcome(), "123, 2: 15-27 10");
}

// Wherever it was grabbed: the first day lands on the nearest one, or else on the next work day.
TEST(BarDates, StartOverWhereTheBarWasDropped) {
  const std::pair<double, int> drops[] = {{2.3, 10}, {4.4, 12}, {4.7, 12}, {5.4, 15}, {-2.4, 5}};
  for (const auto& [way, day] : drops) {
    for (const double from : {9.3, 13.4, 15.2, 18.4}) {
      Dragger user(kPlain);
      user.drag(user.at({from, 1}), user.at({from + way, 1}));
      EXPECT_EQ(user.chart.NodeByID("2").DataField(kStart), FieldValue(march(day)))
          << from << " by " << way;
    }
  }
}

TEST(BarDates, KeepTheHourOfTheDay) {
  using namespace std::chrono_literals;
  const auto visit = [](int day, std::chrono::hours start, std::chrono::hours end) {
    return [=](YcGantt& chart) {
      chart.TimeScaleCollection().Active().Section(0).SetUnitWidth(4 * 286);
      chart.UpdateNodeRecord(
          {"2", "Visit", march(day) + start, march(day) + end, FieldValue(), 40});
    };
  };
  const Scene summerTime = kPlain.with(
      "[LayoutAttributes]\nAssignCalendarToNode=NO\n"
      "[Settings]\nObserveDST=YES\nDSTAutomatism=NO\nTimeZoneBias=-60\n"
      "DSTStartDateAndTime=3,1,7,2,0\nDSTEndDateAndTime=10,5,7,3,0");
  const DragCase cases[] = {
      {"two days on",
       kPlain,
       {2.4, 1},
       {4.4, 1},
       "123, 2: 4h8-4h12",
       "modified 2 moved; ",
       {},
       visit(2, 8h, 12h)},
      {"in the afternoon, over a weekend",
       kPlain,
       {4.7, 1},
       {8.7, 1},
       "123, 2: 8h14-8h20",
       "modified 2 moved; ",
       {},
       visit(4, 14h, 20h)},
      {"the end",
       kPlain,
       {2.82, 1},
       {3.82, 1},
       "123, 2: 2h8-3h20",
       "modified 2 end; ",
       {},
       visit(2, 8h, 20h)},
      {"a milestone",
       kPlain,
       {2.6, 1},
       {5.6, 1},
       "123, 2: 5h14-5h14",
       "modified 2 moved; ",
       {},
       visit(2, 14h, 14h)},
      {"what is pushed together from the afternoon on is no milestone",
       kPlain,
       {4.8, 1},
       {1.5, 1},
       "123, 2: 2h13-3 1",
       "modified 2 end; ",
       {},
       [](YcGantt& chart) {
         chart.UpdateNodeRecord({"2", "Visit", march(2) + 13h, march(5), 3, 40});
       }},
      {"to the day on which the clocks change",
       summerTime,
       {6.4, 1},
       {7.4, 1},
       "123, 2: 7h8-7h12",
       "modified 2 moved; ",
       {},
       visit(6, 8h, 12h)},
      {"away from it",
       summerTime,
       {7.4, 1},
       {8.4, 1},
       "123, 2: 8h8-8h12",
       "modified 2 moved; ",
       {},
       visit(7, 8h, 12h)},
      {"but for the start of an afternoon that is pulled past its end",
       kPlain,
       {2.6, 1},
       {4.6, 1},
       "123, 2: 2-3 1",
       "modified 2 start; ",
       {},
       [&](YcGantt& chart) {
         visit(2, 13h, 24h)(chart);
         chart.UpdateNodeRecord({"2", "Visit", march(2) + 13h, march(3), 1, 40});
       }},
  };
  checkDrags(cases);
}

// The weekends of the 6th, the 13th and the 20th take no room, and bars count each day.
TEST(BarDates, TakeTheStepThatLooksNearestBesideHiddenTime) {
  using namespace std::chrono_literals;
  const Scene noCalendars = kPlain.with("[LayoutAttributes]\nAssignCalendarToNode=NO");
  const auto hide = [](YcGantt& chart) {
    chart.TimeScaleCollection().Active().Section(0).SetNonWorkIntervalsCollapsed(true);
  };
  const auto drawWith = [=](YcGantt& chart) {
    hide(chart);
    chart.SetInteractionMode(YcInteractionMode::ycStamp);
  };
  const auto visit = [=](YcGantt& chart) {
    hide(chart);
    chart.TimeScaleCollection().Active().Section(0).SetUnitWidth(4 * 286);
    chart.UpdateNodeRecord({"2", "Visit", march(4) + 10h, march(4) + 20h, FieldValue(), 40});
  };
  const std::string moved = "modified 2 moved; ", end = "modified 2 end; ";
  const DragCase cases[] = {
      {"before Monday's line",
       noCalendars,
       {9.5, 1},
       {16.2, 1},
       "123, 2: 15-25 10",
       moved,
       {},
       hide},
      {"on Monday's line",
       noCalendars,
       {3.5, 0},
       {10.2, 0},
       "123, 1: 8-13 5",
       "modified 1 moved; ",
       {},
       hide},
      {"in work time", kPlain, {9.5, 1}, {16.2, 1}, "123, 2: 15-27 10", moved, {}, hide},
      {"with its hour", noCalendars, {4.6, 1}, {8.4, 1}, "123, 2: 8h10-8h20", moved, {}, visit},
      {"an end behind Friday", noCalendars, {19.7, 1}, {15.1, 1}, "123, 2: 8-13 5", end, {}, hide},
      {"and one on Monday", noCalendars, {19.7, 1}, {15.6, 1}, "123, 2: 8-16 8", end, {}, hide},
      {"drawn", noCalendars, {13, 4}, {22, 4}, "1234, 4: 15-20 5", "created 4; ", {}, drawWith},
  };
  checkDrags(cases);
}

// From midnight on. The clocks go back from 3 to 2, and a record can't tell the two hours apart.
TEST(BarDates, ASlotKeepsItsHourWhenTheClocksGoBack) {
  using namespace std::chrono_literals;
  const DateTime night = march(245);  // October 31
  User user(testLookWith(std::string(kInHours) +
                         "[LayoutAttributes]\nAssignCalendarToNode=NO\n"
                         "[Settings]\nObserveDST=YES\nDSTAutomatism=NO\nTimeZoneBias=-60\n"
                         "DSTStartDateAndTime=3,5,7,2,0\nDSTEndDateAndTime=10,5,7,3,0\n"));
  user.chart.DeleteNodeRecord({"2"});
  user.chart.TimeScaleCollection().Active().Section(0).SetUnitWidth(30'000);
  user.chart.SetVisibleProjectStart(night - 2h);
  user.chart.SetVisibleProjectEnd(night + 12h);
  const YcNode slot = user.chart.InsertNodeRecord({"4", "Backup", night, night + 1h});
  const int width = user.xOf(night + 1h) - user.xOf(night), y = user.yOf("4");
  const int left = user.chart.ComponentRect(YcComponentType::ycDiagramComponent).Left;
  for (const int hour : {1, 2, 3, 4}) {
    const int x = left + slot.GetPositionInView(YcViewReferencePoint::ycVRPTopLeft,
                                                YcNodeReferencePoint::ycNRPCenterCenter)
                             ->X;
    user.drag({x, y}, {x + width, y});
    EXPECT_EQ(slot.DataField(kStart), FieldValue(night + std::chrono::hours(hour)));
    EXPECT_EQ(slot.DataField(kEnd), FieldValue(night + std::chrono::hours(hour + 1)));
  }
}

std::string infoAt(Dragger& user, Spot from, Spot to) {
  user.press(user.at(from));
  user.hover(user.at(to));
  return user.inside(
      [](const app::RyMouseHandler& mouse) { return app::toUtf8(mouse.getInfoText()); });
}

TEST(BarDates, AreToldByTheInfoWindowBeforeTheRelease) {
  for (const double from : {8.2, 10.5, 19.8}) {
    for (const double way : {-5.6, -1.2, 1.9, 4.5, 7.0}) {
      Dragger user(kPlain);
      EXPECT_EQ(infoAt(user, {from, 1}, {from + way, 1}), "");
      user.chart.InfoWindow().SetVisible(true);
      user.chart.SetDateOutputFormat("DD");
      const std::string info = infoAt(user, {from, 1}, {from + way, 1});
      user.release(user.at({from + way, 1}));
      const auto dayIn = [&](NodeField field) {
        const auto date = std::get<DateTime>(user.chart.NodeByID("2").DataField(field));
        const std::string day = std::to_string((date - march(0)) / std::chrono::days(1));
        return (day.size() < 2 ? "0" : "") + day;
      };
      EXPECT_EQ(info, dayIn(kStart) + " – " + dayIn(kEnd)) << from << " " << way;
    }
  }
}

TEST(BarDates, AreToldWithTheTimeUnlessTheyAreWholeDays) {
  Dragger user(kPlain.with(kInHours));
  user.chart.InfoWindow().SetVisible(true);
  user.chart.SetDateOutputFormat("DD");
  EXPECT_EQ(infoAt(user, {10.5, 1}, {11, 1}), "08 13:00 – 08 23:00");
  EXPECT_EQ(infoAt(user, {10.5, 1}, {11.5, 1}), "09 00:00 – 09 10:00");
}

TEST(BarDates, AreToldAsTheCalendarOfAnotherGroupMakesThem) {
  Dragger user(kTeams.with("[Calendar]\nCalendarForNodeFieldId=7\n[Calendar_2]\nName=z"));
  user.chart.InfoWindow().SetVisible(true);
  user.chart.SetDateOutputFormat("DD");
  const Spot from{9.5, 4}, to{11.5, 6};
  EXPECT_EQ(infoAt(user, from, to), "10 – 15");
  user.release(user.at(to));
  EXPECT_EQ(user.outcome(), "1243, 3: 10-15 5 z");
}

TEST(BarDates, AreToldInTheFormatsOfTheInfoWindow) {
  Dragger user(kPlain);
  const YcInfoWindow window = user.chart.InfoWindow();
  window.SetVisible(true);
  window.SetOutputFormatForCenterDate("DD.MM. hh");
  window.SetOutputFormatForDuration("C3 days C2 \\h");
  EXPECT_EQ(infoAt(user, {10.5, 1}, {13.5, 1}), "18.03. 00\n14 days 0 h");

  window.SetOutputFormatForDuration("C3 d");
  window.SetOutputFormatForCenterDate("XC3");
  window.SetReferenceDate(march(20));
  window.SetUseReferenceDate(true);
  EXPECT_EQ(infoAt(user, {10.5, 1}, {13.5, 1}), "-2\n14 d");

  user.chart.SetInteractionMode(YcInteractionMode::ycStamp);
  EXPECT_EQ(infoAt(user, {10, 2}, {16, 2}), "-7\n6 d");
}

TEST(BarDates, GoBeyondTheEndOfAScaleThatFollowsTheNodes) {
  Dragger user(Scene{});
  user.drag({541, 93}, {541 + 21 * 11, 93});
  EXPECT_EQ(user.outcome(), "123, 2: 29-41 10");
  user.drag({541 + 21 * 11, 93}, {541, 93});
  EXPECT_EQ(user.outcome(), "123") << "there it can be grabbed again";
  user.chart.SetInteractionMode(YcInteractionMode::ycStamp);
  user.drag({514 + 35 * 11, 160}, {514 + 37 * 11, 160});
  EXPECT_EQ(user.outcome(), "1234, 4: 43-45 2");
}

TEST(BarDates, KeepToSnapTargetsAndOrders) {
  using namespace std::chrono_literals;
  const auto snapToLine = [](YcGantt& chart) {
    chart.SetUseSnapTargetsInInteractions(true);
    const YcDateLine line = chart.DateLineCollection().Add("Deadline");
    line.SetDate(march(24));
    line.SetSnapTarget(true);
    line.SetVisible(true);
    chart.DateLineCollection().Update();
  };
  const auto stampToLine = [&](YcGantt& chart) {
    snapToLine(chart);
    chart.SetInteractionMode(YcInteractionMode::ycStamp);
  };
  const Scene sticky =
      kPlain.with("[BarParameter]\nNotchingThreshold=15\n[Parameter]\nNotchingThreshold=15");
  const Scene fromAfar =
      kPlain.with("[BarParameter]\nNotchingThreshold=100\n[Parameter]\nNotchingThreshold=100");
  const Scene ordered = kPlain.with("[Layer_1]\nValidity=[2]<[3]^DD.MM.YYYY;hh:mm$");
  const Scene valid = kPlain.with("[Consistency]\nValidity=[4]<12");
  const DragCase cases[] = {
      {"to a date line",
       sticky,
       {19.8, 1},
       {22.8, 1},
       "123, 2: 8-24 12",
       "modified 2 end; ",
       {},
       snapToLine},
      {"right on a line, which lies near the end, too",
       fromAfar,
       {3.5, 0},
       {26.5, 0},
       "123, 1: 24-31 5",
       "modified 1 moved; ",
       {},
       snapToLine},
      {"with the end right on it",
       fromAfar,
       {3.5, 0},
       {19.5, 0},
       "123, 1: 17-24 5",
       "modified 1 moved; ",
       {},
       snapToLine},
      {"a new node's end",
       sticky,
       {16, 4},
       {22.8, 4},
       "1234, 4: 16-24 6",
       "created 4; ",
       {},
       stampToLine},
      {"not with the shift key",
       sticky,
       {16, 4},
       {22.8, 4},
       "1234, 4: 16-23 5",
       "created 4; ",
       User::kShift,
       stampToLine},
      {"nor to an hour of a day",
       sticky,
       {19.8, 1},
       {22.8, 1},
       "123, 2: 8-23 11",
       "modified 2 end; ",
       {},
       [&](YcGantt& chart) {
         snapToLine(chart);
         chart.DateLineCollection().DateLineByName("Deadline").SetDate(march(23) + 14h);
         chart.DateLineCollection().Update();
       }},
      {"nor from afar",
       sticky,
       {13.2, 4},
       {18.7, 4},
       "1234, 4: 15-19 4",
       "created 4; ",
       {},
       stampToLine},
      {"the end follows the start",
       ordered,
       {1.2, 0},
       {15, 0},
       "123, 1: 6-9 1",
       "modified 1 start; "},
      {"an invalid record", valid, {19.8, 1}, {24.8, 1}, "123", ""},
  };
  checkDrags(cases);
}

// One task, with the symbol of the milestones at the day when it is due.
Scene withDueDate() {
  const auto load = [](YcGantt& chart) {
    chart.SetSize(1000, 240);
    chart.InsertNodeRecord({"1", "Survey", march(1), march(6), 5, 0, {}, {}, march(17)});
    chart.EndLoading();
  };
  return {kPlain.configuration + "[Layer_3]\nFilterName=Tasks\nDates=8,8\n",
          load,
          {"202;", "1;Due;8;O4:YYYY-MM-DD hh:mm:ss;0101\n202;"}};
}

TEST(BarDates, OfLayersWithDatesOfTheirOwn) {
  const Scene whole = withDueDate();
  const Scene singly = whole.with("[BarParameter]\nMoveNodeAlways=NO");
  const Scene leading = singly.with("[Layer_1]\nMoveDependentLayers=Milestone");
  const std::string limit = "[Layer_1]\nMaximumEndDateField=8";
  const Scene limited = singly.with(limit);
  const auto markWithAnother = [](YcGantt& chart) {
    chart.InsertNodeRecord({"2", "Permit", march(1), march(6), 5, 0});
    chart.EndLoading();
    markFirstTwo(chart);
  };
  const std::string moved = "modified 1 moved; ";
  const DragCase cases[] = {
      {"all together", whole, {3.5, 0}, {10.5, 0}, "1, 1: 8-13 5 due 24", moved},
      {"by the one under the pointer", whole, {17, 0}, {22, 0}, "1, 1: 4-11 5 due 22", moved},
      {"the bar alone", singly, {3.5, 0}, {10.5, 1}, "1, 1: 8-13 5 due 17", moved},
      {"the symbol alone", singly, {17, 0}, {19, 0}, "1, 1: 1-6 5 due 19", moved},
      {"with the shift key", singly, {17, 0}, {24, 0}, "1, 1: 8-13 5 due 24", moved, User::kShift},
      {"with a follower", leading, {3.5, 0}, {10.5, 0}, "1, 1: 8-13 5 due 24", moved},
      {"up to a limit", limited, {3.5, 0}, {24.5, 0}, "1, 1: 10-17 5 due 17", moved},
      {"also when it only goes along",
       whole.with(limit),
       {3.5, 1},
       {24.5, 1},
       "12, 1: 10-17 5 due 26, 2: 22-27 5 due ",
       "modified 1 moved; modified 2 moved; ",
       {},
       markWithAnother},
      {"and back to one",
       whole.with("[Layer_1]\nMinimumStartDateField=8"),
       {3.5, 1},
       {-2.5, 1},
       "12, 2: -2-5 5 due ",
       "modified 2 moved; ",
       {},
       markWithAnother},
      {"its end too", limited, {5.8, 0}, {24.5, 0}, "1, 1: 1-17 12 due 17", "modified 1 end; "},
  };
  checkDrags(cases);
}

// It takes three days, from the 16th on. A setup or a float shares one of its dates.
TEST(BarDates, LeaveATaskOfOneDayWhereAnEdgePassesAnother) {
  const Scene scene{kPlain.configuration, withDueDate().load, withDueDate().definition};
  const auto with = [](DateTime start, FieldValue end, int days, int otherStart, int otherEnd,
                       int otherDay) {
    return [=](YcGantt& chart) {
      const YcLayer other = chart.LayerCollection().Add("Other");
      other.SetStartDataFieldIndex(otherStart);
      other.SetEndDataFieldIndex(otherEnd);
      chart.LayerCollection().Update();
      chart.UpdateNodeRecord({"1", "Milling", start, end, days, 0, {}, {}, march(otherDay)});
    };
  };
  const auto setup = [&](int day) { return with(march(16), march(19), 3, kDue, kStart, day); };
  const auto slack = [&](int day) { return with(march(16), march(19), 3, kEnd, kDue, day); };
  const auto withoutEnd = with(march(16), FieldValue(), 3, kDue, kStart, 10);
  const std::string start = "modified 1 start; ", end = "modified 1 end; ";
  const DragCase cases[] = {
      {"setup", scene, {15.9, 0}, {24.9, 0}, "1, 1: 18-19 1 due 10", end, {}, setup(10)},
      {"float", scene, {19.1, 0}, {10.1, 0}, "1, 1: 16-17 1 due 25", start, {}, slack(25)},
      {"no setup", scene, {16.1, 0}, {15.1, 0}, "1, 1: 15-19 4 due 16", start, {}, setup(16)},
      {"no float", scene, {18.9, 0}, {19.9, 0}, "1, 1: 16-20 4 due 19", end, {}, slack(19)},
      {"no end yet", scene, {15.9, 0}, {17.9, 0}, "1, 1: 18- 3 due 10", end, {}, withoutEnd},
  };
  checkDrags(cases);
}

// Their end dates name the last day of work, which the picture shows in full.
TEST(BarDates, OfBarsThatGoThroughTheirLastDay) {
  const Scene through = kPlain.with("[Layer_1]\nAddOneUnitToSecondDate=YES");
  const auto endsOnFriday = [](YcGantt& chart) {
    chart.UpdateNodeRecord({"2", "Foundations", march(11), march(12), 1, 40});
  };
  const std::string moved = "modified 2 moved; ", end = "modified 2 end; ";
  const DragCase cases[] = {
      {"over a weekend", through, {12, 1}, {13, 1}, "123, 2: 12-15 1", moved, {}, endsOnFriday},
      {"back", through, {12, 1}, {9, 1}, "123, 2: 8-9 1", moved, {}, endsOnFriday},
      {"the end", through, {12.8, 1}, {15.8, 1}, "123, 2: 11-15 2", end, {}, endsOnFriday},
      {"its own start",
       through,
       {11.2, 1},
       {12.2, 1},
       "123, 2: 12-12 0",
       "modified 2 start; ",
       {},
       endsOnFriday},
  };
  checkDrags(cases);
}

TEST(BarDates, InHours) {
  const auto load = [](YcGantt& chart) {
    chart.SetSize(1000, 240);
    chart.InsertNodeRecord({"1", "Survey", march(1), march(3), 48, 0});
    chart.EndLoading();
  };
  Dragger user(
      {kPlain.with("[ProjectData]\nTimeUnit=YC_HOUR\nTimeStepUnit=YC_HOUR\nTimeUnitsPerStep=6")
           .configuration,
       load});
  user.drag(user.at({2, 0}), user.at({3.5, 0}));
  EXPECT_EQ(user.outcome(), "1, 1: 2h12-4h12 48");
}

TEST(BarDates, InWorkDaysOfEightHours) {
  using namespace std::chrono_literals;
  const auto load = [](YcGantt& chart) {
    const YcCalendar office = chart.CalendarCollection().CreateCalendar("Office");
    const YcWorkday day = office.WorkdayCollection().CreateWorkday("Day");
    day.AddNonWorkInterval(0h, 8h);
    day.AddNonWorkInterval(16h, 24h);
    office.AddWorkday(day, march(-30), march(60));
    office.SetSecondsPerWorkday(8 * 3600);
    chart.CalendarCollection().SetActive(office);
    chart.SetSize(1000, 240);
    chart.InsertNodeRecord({"1", "Survey", march(8) + 8h, march(14), 6, 0});
    chart.EndLoading();
  };
  const Scene office{kPlain.configuration, load};
  const DragCase cases[] = {
      {"one day on", office, {10.5, 0}, {11.5, 0}, "1, 1: 9h8-15 6", "modified 1 moved; "},
      {"two back", office, {10.5, 0}, {8.5, 0}, "1, 1: 6h8-12 6", "modified 1 moved; "},
      {"one day more", office, {13.8, 0}, {14.8, 0}, "1, 1: 8h8-15 7", "modified 1 end; "},
  };
  checkDrags(cases);
}

TEST(BarDates, TheSchedulerSharesTheFateOfTheDraggedNode) {
  const Scene scheduled = kPlain.with(
      "[BarMenuItems]\nAutoSchedule=YES\n[Scheduler]\nScheduleStart=01.03.2027;00:00:00;");
  const auto loadWithShortSummary = [](YcGantt& chart) {
    kOutline.load(chart);
    chart.UpdateNodeRecord({"c", "Task", march(8), march(13), 1, 0, "1.2"});
  };
  const Scene outline{kOutline.with("[BarMenuItems]\nAutoSchedule=YES").configuration,
                      loadWithShortSummary};
  const DragCase cases[] = {
      {"the successor follows",
       scheduled,
       {5.8, 0},
       {8.8, 0},
       "123, 1: 1-9 6, 2: 9-23 10",
       "modified 2 schedule; modified 1 end; "},
      {"summaries are left to their bars",
       outline,
       {12.8, 3},
       {10.8, 3},
       "abcdef, c: 8-11 3 1.2, d: 8-11 3 1.2.1",
       "modified d end; "},
      {"it puts a moved node back", scheduled, {10.5, 1}, {12.5, 1}, "123", ""},
  };
  checkDrags(cases);
}

TEST(BarDates, OfSeveralNodesOnlyTheRefusedOneStays) {
  Dragger user(kPlain);
  markFirstTwo(user.chart);
  user.refuses = [](const std::string& id) { return id == "1"; };
  user.drag(user.at({10.5, 1}), user.at({17.5, 1}));
  EXPECT_EQ(user.outcome(), "123, 2: 15-27 10");
  EXPECT_EQ(user.events, "modifying 1 moved; modifying 2 moved; modified 2 moved; ");
}

TEST(BarDates, AThrowingHandlerTakesBackThoseThatWereAcceptedBefore) {
  Dragger user(kPlain);
  markFirstTwo(user.chart);
  const Snapshot before = user.snapshot();
  user.refuses = [](const std::string& id) {
    return id == "2" ? throw std::logic_error("no") : false;
  };
  EXPECT_THROW(user.drag(user.at({10.5, 1}), user.at({17.5, 2.4})), std::logic_error);
  EXPECT_TRUE(areSame(user.snapshot(), before));
  EXPECT_EQ(user.events, "modifying 1 moved; modifying 2 moved; ");
}

TEST(BarDates, OtherRequestsBetweenPressAndReleaseHold) {
  Dragger user(kPlain);
  user.refuses = [](const std::string&) { return true; };
  user.press(user.at({10.5, 1}));
  user.refuses = [](const std::string&) { return false; };
  user.chart.UpdateNodeRecord({"2", "Piles", march(9), march(23), 10, 40});
  user.refuses = [](const std::string&) { return true; };
  user.release(user.at({12.5, 1}));
  EXPECT_EQ(user.chart.NodeByID("2").DataField(kName), FieldValue("Piles"));
  EXPECT_EQ(user.outcome(), "123, 2: 9-23 10");

  user.refuses = [](const std::string&) { return false; };
  user.press(user.at({10.5, 1}));
  user.chart.SetZoomFactor(80);
  user.release(user.at({12.5, 1}));
  EXPECT_EQ(user.outcome(), "123, 2: 11-25 10") << "the grab stays at its date";

  user.chart.SetZoomFactor(100);
  user.press(user.at({15.5, 1}));
  user.chart.NodeByID("2").Delete();
  user.events.clear();
  user.release(user.at({17.5, 1}));
  EXPECT_EQ(user.events, "");
}

TEST(BarDates, ALiveDragShowsEachMoveAndCanAskAboutIt) {
  Dragger user(kPlain);
  user.useLiveUpdates();
  user.chart.SetInInteractionEventsEnabled(true);
  const Snapshot before = user.snapshot();
  user.press(user.at({10.5, 1}));
  user.hover(user.at({12.5, 1}));
  EXPECT_EQ(user.outcome(), "123, 2: 10-24 10");
  EXPECT_NE(user.chart.RenderPng(), before.picture);
  user.refuses = [](const std::string&) { return true; };
  user.hover(user.at({11.5, 1}));
  EXPECT_EQ(user.outcome(), "123");
  user.refuses = [](const std::string&) { return false; };
  user.hover(user.at({12.5, 1}));
  user.key(app::KeyCode::escape);
  EXPECT_TRUE(areSame(user.snapshot(), before));
  EXPECT_EQ(user.events, "modifying 2 moved; modifying 2 moved; modifying 2 moved; ");
}

TEST(BarPress, BeginsWhatSettingsAndMoveModesAllow) {
  const auto mode = [](YcNodeMoveMode mode, const char* id = "2") {
    return [=](YcGantt& chart) { chart.NodeByID(id).SetMoveMode(mode); };
  };
  using enum YcNodeMoveMode;
  const Spot body{10.5, 1}, end{19.8, 1};
  const struct {
    const char* what;
    Scene scene;
    Spot spot;
    Action action;
    int browserMoves;
    std::function<void(YcGantt&)> before = [](YcGantt&) {};
    app::KeyState keys = {};
  } cases[] = {
      {"the body", kPlain, body, Action::moveNode, 9},
      {"the start", kPlain, {8.2, 1}, Action::resizeLeft, 2},
      {"the end", kPlain, end, Action::resizeRight, 4},
      {"a bar of two pixels",
       kPlain,
       {1.5, 0},
       Action::moveNode,
       9,
       [](YcGantt& chart) {
         chart.TimeScaleCollection().Active().Section(0).SetUnitWidth(26);  // a pixel for a day
         chart.UpdateNodeRecord({"1", "Delivery", march(1), march(3), 2});
       }},
      {"one of two layers", kPlain.with("[BarParameter]\nMoveNodeAlways=NO"), body,
       Action::moveLayer, 1},
      {"rows are fixed", kPlain, body, Action::moveNodeInRow, 1,
       [](YcGantt& chart) { chart.SetVerticalNodeMovementAllowed(false); }},
      {"only sideways", kPlain, body, Action::moveNodeInRow, 1, mode(ycNodeMoveModeX)},
      {"only up and down", kPlain, body, Action::moveNodeVertical, 8, mode(ycNodeMoveModeY)},
      {"its end then", kPlain, end, Action::none, 0, mode(ycNodeMoveModeY)},
      {"a fixed one is marked too", kPlain, body, Action::none, 0,
       [&](YcGantt& chart) { markFirstTwo(chart), mode(ycNodeMoveModeNoMove, "1")(chart); }},
      {"a copy", kPlain, body, Action::copyNode, 0, [](YcGantt&) {}, User::kControl},
      {"no new nodes", kPlain.with("[Parameter]\nAllowNewNodes=NO"), body, Action::moveNode, 9,
       [](YcGantt&) {}, User::kControl},
      {"the summary bar of a group", kTeams, {10.5, 0}, Action::moveGroupInDiagram, 8},
      {"that of an outline", kOutline, {10.5, 0}, Action::moveNodeVertical, 8},
      {"a table row", kPlain, {kInTable, 1}, Action::none, 0},
  };
  for (const auto& c : cases) {
    Dragger user(c.scene);
    c.before(user.chart);
    user.press(user.at(c.spot), c.keys);
    EXPECT_EQ(user.mouse().getRunningAction(), c.action) << c.what;
    const auto phantom = user.mouse().getPhantomDescription();
    EXPECT_EQ(phantom ? static_cast<int>(phantom->modificationType) : 0, c.browserMoves) << c.what;
  }
}

TEST(BarPress, DescribesTheBarToTheBrowserAndLeavesThePicture) {
  User user;
  const std::string picture = user.chart.RenderPng();
  for (const int x : {541, 643}) {
    user.press({x, 93});
    const app::PixelArea area = user.mouse().getPhantomDescription().value().area;
    EXPECT_NEAR(area.x, 110, 1);
    EXPECT_NEAR(area.width, 132, 1);
    EXPECT_NEAR(area.y, 37, 1);
    EXPECT_NEAR(area.height, 16, 1);
    EXPECT_EQ(user.chart.RenderPng(), picture);
  }
}

TEST(BarPress, DescribesAllBarsThatGoAlong) {
  User user(testLookWith("[Parameter]\nMoveAllSelectedNodes=YES\n"));
  for (const char* const id : {"1", "2"}) user.chart.NodeByID(id).SetMarked(true);
  user.press({541, 93});
  const std::vector<app::PixelArea> others = user.mouse().getPhantomDescription().value().others;
  ASSERT_EQ(others.size(), 1);
  EXPECT_NEAR(others[0].x, 33, 1);
  EXPECT_NEAR(others[0].width, 55, 1);
  EXPECT_NEAR(others[0].y, 7, 1);
}

}  // namespace
}  // namespace support
