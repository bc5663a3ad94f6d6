/*
 * Dates of tasks are checked as whole days in March, converted to seconds by the fixture, from the
 * rounding of a single date up to bars that share fields. A plan is loaded, a date, range or layer
 * operation is run on it, and the stored fields, the visible range or the painted pixels are
 * compared with numbers worked out by hand. Shifts count working days, so the expected values
 * depend on where the weekends lie. SharedPlan adds a second bar to a task, which makes both bars
 * read and write the same fields, in either drawing order.
 */
#include <gtest/gtest.h>

#include "app/appearance/layers/layer_handler.h"
#include "app/calendars/calendar_handler.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/chart/dates/node_dates.h"
#include "app/model/chart/dates/node_layers.h"
#include "app/model/chart/dates/time_range.h"
#include "app/model/chart/dates/time_steps.h"
#include "app/model/chart/nodes/node_placement.h"
#include "app/model/chart/raster/chart_sizes.h"
#include "app/model/chart/update_suspension.h"
#include "app/model/records/carrier.h"
#include "app/settings/parameters.h"
#include "app/settings/project_data.h"
#include "support/app/chart_fixture.h"

namespace app {
namespace {

using support::ChartFixture;
using support::PlanColor;
using support::PlanField;
using Texts = std::vector<std::string>;

constexpr int kMinute = 60;
constexpr int kHour = 3600;

// An end is the midnight at which the last day is over or the next begins, so days 2 to 5 last
// three days.
DateSpan days(const ChartFixture& plan, int start, int end) {
  return {plan.seconds(start), plan.seconds(end)};
}

// Reads the fields themselves, not the dates drawn by the layers. Both must be filled, as the
// optionals are dereferenced unchecked.
DateSpan storedDates(const RyLogicNode& node) {
  return {*node.readSecondsEntry(PlanField::start), *node.readSecondsEntry(PlanField::end)};
}

DateSpan visibleRange(const ChartFixture& plan) {
  const RyProjectData& data = plan.project().getProjectData();
  return {data.getUnifiedVisibleProjectStart(), data.getUnifiedVisibleProjectEnd()};
}

TEST(TimeSteps, RoundToStepsAndUnits) {
  // Two hours to a step put the steps on even hours, while the units stay single hours.
  ChartFixture plan(u"[ProjectData]\nTimeUnit=YC_HOUR\nTimeStepUnit=YC_HOUR\nTimeUnitsPerStep=2");
  const struct {
    int from;
    Rounding rounding;
    RoundTo to;
    int expected;
  } cases[] = {
      {10 * kHour + 59 * kMinute, Rounding::nearest, RoundTo::step, 10 * kHour},
      {11 * kHour, Rounding::nearest, RoundTo::step, 12 * kHour},
      {11 * kHour + 59 * kMinute, Rounding::down, RoundTo::step, 10 * kHour},
      {10 * kHour + 30 * kMinute, Rounding::nearest, RoundTo::unit, 11 * kHour},
      {10 * kHour + 1, Rounding::none, RoundTo::step, 10 * kHour + 1},
  };
  const uint32_t midnight = plan.seconds(1);
  // Halfway is rounded up: 11:00 lies between the steps 10:00 and 12:00 and becomes 12:00, whereas
  // 10:59 falls back to 10:00. Rounding down turns even 11:59 into 10:00.
  for (const auto& c : cases) {
    EXPECT_EQ(roundDateToTimeStep(plan.chart(), midnight + c.from, c.rounding, c.to),
              midnight + c.expected)
        << c.from;
  }
  // A step of zero leaves the value as it is instead of dividing by it.
  EXPECT_EQ(roundToStep(1234, 0, Rounding::nearest), 1234u);
  // The nearest multiple of 4294967295 would be 4294967300, which does not fit into 32 bits, so
  // the lower one is taken.
  EXPECT_EQ(roundToStep(UINT32_MAX, 100, Rounding::nearest), 4294967200u);
}

TEST(TimeRange, IsFittedToTheNodes) {
  ChartFixture plan;
  TimeRange& range = plan.chart().timeRange();
  // Without nodes there is nothing to fit the range to.
  EXPECT_FALSE(range.optimizeTimeScaleStartEnd(2));
  plan.load({{u"A", 8, 10}, {u"B", 15, 20}});
  EXPECT_FALSE(range.optimizeTimeScaleStartEnd(2)) << "only outwards";
  // Force also allows the range to shrink: two days before the earliest start, 8, and two after
  // the latest end, 20, give 6 to 22. At 250 units a day these 16 days are 4000 units wide.
  EXPECT_TRUE(range.optimizeTimeScaleStartEnd(2, {}, {.force = true}));
  EXPECT_EQ(visibleRange(plan), days(plan, 6, 22));
  EXPECT_NEAR(measureChart(plan.chart()).diagramWidth, 16 * 250, 3);
  EXPECT_EQ(plan.view.errors, Texts{});
}

TEST(TimeRange, NeverBecomesEmpty) {
  ChartFixture plan;
  TimeRange& range = plan.chart().timeRange();
  const DateSpan before = visibleRange(plan);
  // An end before the start, a length of zero and a start moved behind the present end are refused
  // even with force, and the old range stays.
  EXPECT_FALSE(range.performStartEndUpdate({plan.seconds(1), 0}, {.force = true}));
  EXPECT_FALSE(range.performStartEndUpdate(days(plan, 9, 9), {.force = true}));
  EXPECT_FALSE(range.performStartEndUpdate({plan.seconds(400), 0}, {.end = false, .force = true}));
  EXPECT_EQ(visibleRange(plan), before);
  // Both ranges lie wholly outside the old one. Moving one end after the other could pass through
  // a reversed range, so the two ends have to be judged together.
  for (const DateSpan elsewhere : {days(plan, 400, 410), days(plan, -100, -80)}) {
    EXPECT_TRUE(range.performStartEndUpdate(elsewhere, {.force = true}));
    EXPECT_EQ(visibleRange(plan), elsewhere);
    // Ten days make 2500 units and twenty make 5000.
    EXPECT_NEAR(measureChart(plan.chart()).diagramWidth,
                (elsewhere.end - elsewhere.start) / 86400.0 * 250, 15);
  }
  EXPECT_EQ(plan.view.errors, Texts{});
}

TEST(NodeDates, ComeFromTheLayers) {
  ChartFixture plan(u"[Layer_2]\nDuration=4");
  // The stored end, day 7, is not what counts: the layer takes its length from field 4. Three
  // working days from day 4 are days 4, 5 and 8, so the bar ends at 9.
  plan.load({{u"Over the weekend", 4, 7}, {u"Milestone", 3, 3}});
  // A duration alone gives no dates, so the node has no start and end at all.
  plan.addNode(FieldValues{u"Undated", u"", {}, {}, 3});
  const NodeDates& dates = plan.chart().dates();
  const RyLogicNode& task = plan.node(u"Over the weekend");
  EXPECT_EQ(dates.getNodeStartEnd(task), days(plan, 4, 9)) << "three days of work";
  EXPECT_EQ(dates.getNodeStartEnd(plan.node(u"Milestone")), days(plan, 3, 3));
  EXPECT_EQ(dates.getNodeStartEnd(plan.node(u"Undated")), std::nullopt);
}

// Several layers draw the same fields, so a shift has to write each field once or the task would
// go too far. The task lasts from 2 to 5. Moved by two working days it starts at 4 and ends at 9,
// behind the weekend. Pulling its end back by 9 stops at the start and leaves a duration of 0.
TEST(NodeDates, AreShiftedInWorkTimeOnceForAllLayers) {
  const struct {
    BarPart part;
    int delta;
    int start, end, duration;
  } cases[] = {
      {BarPart::whole, 2, 4, 9, 3}, {BarPart::whole, 4, 8, 11, 3}, {BarPart::whole, -2, -2, 3, 3},
      {BarPart::end, 2, 2, 9, 5},   {BarPart::start, 1, 3, 5, 2},  {BarPart::end, -9, 2, 2, 0},
  };
  // A new plan for each case keeps the shifts from adding up.
  for (const auto& c : cases) {
    SCOPED_TRACE(testing::Message() << int(c.part) << " by " << c.delta);
    ChartFixture plan;
    plan.load({{u"A", 2, 5}});
    RyLogicNode& node = plan.node(u"A");
    // A shift by nothing reports that nothing changed.
    EXPECT_FALSE(plan.chart().dates().shiftLayers(node, nullptr, c.part, 0));
    EXPECT_TRUE(plan.chart().dates().shiftLayers(node, nullptr, c.part, c.delta));
    EXPECT_EQ(storedDates(node), days(plan, c.start, c.end));
    EXPECT_EQ(node.readNumberEntry(PlanField::duration), c.duration);
  }
}

// Days of March; 0 is none. The weekends begin on days 6, 13 and 20.
struct SharedDates {
  int start, end;
  int duration;
  int from = 0, until = 0;
  int days = -1;  // none

  bool operator==(const SharedDates&) const = default;
  // GoogleTest uses this operator to print both sides when a comparison fails.
  friend std::ostream& operator<<(std::ostream& out, const SharedDates& d) {
    return out << d.start << "-" << d.end << " " << d.duration << ", " << d.from << "-" << d.until
               << " " << d.days;
  }
};

// A plan whose tasks have a second bar, drawn by the fields `from`, `until` and `days` or by those
// of the task itself.
class SharedPlan : public ChartFixture {
 public:
  // These numbers have to match the fields added in definition() and the places of the values in
  // the constructor's record.
  enum Field { from = 9, until = 10, days = 11 };

  SharedPlan(TextView otherBar, bool isBelow, const SharedDates& dates)
      : ChartFixture({.changes = changesFor(otherBar, isBelow), .definition = definition()}) {
    // Turns 0 into an empty field, the counterpart of what read() does with a missing date.
    const auto date = [](int day) {
      return day ? FieldValue(support::planDay(day)) : FieldValue();
    };
    addNode(FieldValues{u"A",
                        u"A",
                        date(dates.start),
                        date(dates.end),
                        dates.duration,
                        0,
                        u"",
                        u"",
                        {},
                        date(dates.from),
                        date(dates.until),
                        dates.days < 0 ? FieldValue() : FieldValue(dates.days)});
    endLoading();
  }

  // Converts the record back into the form in which the cases are written. Start, end and the two
  // extra dates may be empty, but the duration must be there.
  SharedDates read() const {
    const RyLogicNode& task = node(u"A");
    const auto day = [&](int field) {
      const uint32_t date = task.readSecondsEntry(field).value_or(0);
      return date ? int(date - seconds(0)) / 86400 : 0;
    };
    // Asks for the text first, as an empty field has to be told apart from a stored 0.
    const bool hasDays = !task.readEntry(days).value_or(Text()).empty();
    return {day(PlanField::start),
            day(PlanField::end),
            *task.readNumberEntry(PlanField::duration),
            day(from),
            day(until),
            hasDays ? *task.readNumberEntry(days) : -1};
  }

 private:
  // The two bars swap places between layer 1 and layer 4 but keep their names, so the tests can
  // find the other bar by name in either order. Field 7, the team, names the calendar of a task.
  static Text changesFor(TextView otherBar, bool isBelow) {
    const TextView task = u"FilterName=Tasks\nDates=2,3";
    return u"[EncryptedDataFieldIDs]\nCalendarFieldID=7\n[Layer_1]\nName=" +
           Text(isBelow ? u"Other\nFilterName=\n" : u"Task\n") + Text(isBelow ? otherBar : task) +
           u"\n[Layer_4]\nType=YC_RECTANGLE_LAYER\nName=" + Text(isBelow ? u"Task\n" : u"Other\n") +
           Text(isBelow ? task : otherBar);
  }
  // Inserts the three extra fields ahead of the first entry with 202, so they stay among the
  // fields of the main table. The text is built once and shared by the plans.
  static const Text& definition() {
    static const Text text = Text(support::kPlanDefinition)
                                 .insert(support::kPlanDefinition.find(u"202;"),
                                         u"1;From;9;O4:YYYY-MM-DD;0101\n"
                                         u"1;Until;10;O4:YYYY-MM-DD;0101\n"
                                         u"1;Days;11;I10;0101\n");
    return text;
  }
};

// Grabbing all moves the task with its second bar, grabbing the other one changes just the fields
// that this bar draws. A longer setup, drawn from field 9 to the start, thus pushes the start from
// 3 to 4 while the end stays at 6, which leaves two days of work. If the setup is moved as a
// whole, the task goes along with its three days and ends at 9.
TEST(NodeDates, AreDecidedByTheBarThatShowsTheTask) {
  constexpr TextView kBand = u"Dates=2,3\nDuration=11", kSetup = u"Dates=9,2",
                     kDrying = u"Dates=3,10", kActual = u"Dates=9,10", kDeadline = u"Dates=2,10";
  constexpr auto whole = BarPart::whole, start = BarPart::start, end = BarPart::end;
  enum Grabbed { all, other };
  const struct {
    const char* what;
    TextView bar;
    SharedDates before;
    Grabbed grabbed;
    BarPart part;
    int delta;
    SharedDates after;
  } cases[] = {
      {"a band with days of its own",
       kBand,
       {2, 5, 3, 0, 0, 8},
       all,
       whole,
       4,
       {8, 11, 3, 0, 0, 8}},
      {"a longer band", kBand, {2, 5, 3, 0, 0, 8}, other, end, 1, {2, 5, 3, 0, 0, 9}},
      {"a band without days", kBand, {2, 5, 3}, other, end, 1, {2, 6, 4}},
      {"a milestone below a band", kBand, {3, 3, 0, 0, 0, 4}, all, whole, 1, {4, 4, 0, 0, 0, 4}},
      {"a setup before a weekend", kSetup, {3, 6, 3, 1}, all, whole, 3, {8, 11, 3, 4}},
      {"a longer setup", kSetup, {3, 6, 3, 1}, other, end, 1, {4, 6, 2, 1}},
      {"the same before a task without an end", kSetup, {3, 0, 3, 1}, other, end, 1, {4, 0, 3, 1}},
      {"a setup that takes its task along", kSetup, {3, 6, 3, 1}, other, whole, 1, {4, 9, 3, 2}},
      {"a longer task behind its setup", kSetup, {3, 6, 3, 1}, all, end, 1, {3, 9, 4, 1}},
      {"drying after a weekend", kDrying, {2, 5, 3, 0, 6}, all, whole, 1, {3, 6, 3, 0, 9}},
      {"earlier drying", kDrying, {2, 5, 3, 0, 6}, other, start, -1, {2, 4, 2, 0, 6}},
      {"work under way", kActual, {2, 5, 3, 3}, all, whole, 1, {3, 6, 3, 4}},
      {"a missed deadline", kDeadline, {8, 11, 3, 0, 4}, all, whole, 1, {9, 12, 3, 0, 5}},
  };
  for (const auto& c : cases) {
    // The drawing order must have no influence on the dates.
    for (const bool isBelow : {false, true}) {
      const SharedPlan plan(c.bar, isBelow, c.before);
      const NodeDates& dates = plan.chart().dates();
      RyLogicNode& node = plan.node(u"A");
      // The dates given already agree with the calendar, so a difference found afterwards comes
      // from the shift.
      EXPECT_FALSE(dates.redateForCalendar(node)) << c.what;
      const GfLayer* const bar = plan.chart().getLayerHandler().find(u"Other")->getGfObject();
      // Without a layer the whole task is shifted.
      dates.shiftLayers(node, c.grabbed == other ? bar : nullptr, c.part, c.delta);
      EXPECT_EQ(plan.read(), c.after) << c.what << (isBelow ? ", the other bar below" : "");
    }
  }
}

TEST(NodeDates, KeepTheLengthOfWhatLeadsToATaskAndOnFromIt) {
  const struct {
    const char* what;
    TextView bar;
    SharedDates before, after;
  } cases[] = {
      {"a setup on a weekend", u"Dates=9,2", {8, 11, 3, 6}, {8, 11, 3, 4}},
      {"drying on a weekend", u"Dates=3,10", {3, 6, 3, 0, 8}, {3, 6, 3, 0, 10}},
      {"a check of its last days", u"Dates=9,3", {4, 9, 3, 7}, {4, 9, 3, 5}},
  };
  for (const auto& c : cases) {
    const SharedPlan plan(c.bar, false, c.before);
    RyCalendarHandler& calendars = plan.project().getCalendarHandler();
    // A calendar without intervals counts weekends as work, so lengths measured with it are plain
    // days.
    calendars.addWithDefaults(u"Always").getIntervalHandler().deleteAllElements();
    RyLogicNode& node = plan.node(u"A");
    node.writeEntry(PlanField::team, TextView(u"Always"));
    // The former state has to be taken while the task still names that calendar, as the old length
    // is measured with it.
    const RyDCCarrier former(plan.project(), node);
    node.writeEntry(PlanField::team, TextView());
    // The setup from 6 to 8 was two days long. With free weekends, two working days before 8 are
    // days 4 and 5, so it now starts at 4. Drying from 6 to 8 ends at 10 for the same reason.
    plan.chart().dates().keepLengths(node, former, node);
    EXPECT_EQ(plan.read(), c.after) << c.what;
  }
}

TEST(NodeLayers, FollowTheirDefinitionsOnceUpdatesRun) {
  ChartFixture plan;
  plan.load({{u"A", 1, 9, {}, 50}});
  RyBarChart& chart = plan.chart();
  chart.updates().whileSuspended([&] {
    chart.getLayerHandler().find(u"Done")->setVisible(false);
    chart.layers().updateLayers();
    // While updates are suspended the request is just noted, so both layers are still there.
    EXPECT_EQ(chart.layers().getLayersOf(plan.node(u"A")).size(), 2u);
  });
  // The hidden layer goes once the suspension ends, without a further call.
  EXPECT_EQ(chart.layers().getLayersOf(plan.node(u"A")),
            std::vector<GfLayer*>{chart.getLayerHandler().find(u"Task")->getGfObject()});
  EXPECT_EQ(plan.picture().count(PlanColor::done), 0);
  EXPECT_TRUE(chart.layers().isLayerDateField(PlanField::end));
  // The progress field sets the length of a bar but holds no date.
  EXPECT_FALSE(chart.layers().isLayerDateField(PlanField::done));
  EXPECT_FALSE(chart.layers().isMappedSizeField(PlanField::id));
}

TEST(NodeLayers, ShowWhereBarsOverlap) {
  constexpr uint32_t kRed = 0xFF0000;
  ChartFixture plan(
      u"[Layer_4]\nName=Overlap\nType=YC_RECTANGLE_LAYER\nDates=2,3\nHeight=100\n"
      u"[Layer_Format_4]\nFormatName=Overlap\nFields=-1\n"
      u"[Layer_Highlight_4]\nHighlightName=Overlap\nFillPattern=YC_NO_PATTERN\nPatternBackground="
      u"RGB(255,0,0)\nLineType=YC_NONE");
  RyBarChart& chart = plan.chart();
  chart.getParameterData().setOverlapLayerName(u"Overlap");
  chart.getParameterData().setFlag(ParameterFlag::overlapLayerEnabled, true);
  plan.load({{u"A", 1, 12}, {u"B", 8, 20}});
  // Each bar has a row of its own, so the days 8 to 12 that they have in common do not count yet.
  EXPECT_EQ(plan.picture().count(kRed), 0);

  chart.placement().moveNodeToRow(plan.node(u"B"), plan.rowOf(u"A"));
  const auto overlap = plan.picture().boxOf(kRed);
  ASSERT_TRUE(overlap);
  // Four common days at 250 units, with 2540 units and 96 pixels to the inch, are about 38 pixels.
  EXPECT_NEAR(overlap->right - overlap->left, 4 * 250 * 96 / 2540.0, 2);

  chart.getParameterData().setFlag(ParameterFlag::overlapLayerEnabled, false);
  // The flag alone does not touch the layers already computed; they have to be applied again.
  chart.layers().applyOverlapLayer();
  EXPECT_EQ(plan.picture().count(kRed), 0);
}

}  // namespace
}  // namespace app
