/*
 * Checks curves as a whole, from the attributes and data containers set through the interface to
 * the computed points, the drawing and the identification by position. The fixture holds a chart
 * of forty days with one histogram cell; tests change a curve through its handle and look at the
 * result through inEngine, valuesOf or a recorded drawing. Values are computed from the
 * containers, the arithmetic and the curve below, so several tests change one of these and ask
 * again. The curve made from bars has a Gantt chart of its own.
 */
#include "engine/scales/curves/curve.h"

#include <gtest/gtest.h>

#include "engine/core/chart/chart.h"
#include "points.h"
#include "support/gantt.h"
#include "support/scale_chart.h"

namespace engine {
namespace {

using namespace support;

// Day n lies at x = 100 n, value v at y = 1000 − 100 v.
Seconds day(int number) { return localTime(2014, 1, 1 + number); }

struct Curves : testing::Test, ScaleChart {
  Curves() : ScaleChart(day(0), day(40), 100) {}

  // Gives the engine's own object behind a handle, for what the attributes do not tell.
  YcCurve& inEngine(Handle curve) const { return client.engineObject<YcCurve>(curve); }
  std::vector<double> valuesOf(Handle curve) const {
    std::vector<double> values;
    for (const CurvePoint& point : inEngine(curve).getPoints()) values.push_back(point.value);
    return values;
  }
  // Hands the result code back instead of checking it, because some tests expect a refusal.
  int modify(Handle curve, CurveOperation operation, Seconds from = 0, Seconds to = 0,
             double value = 0) {
    return ycModifyCurveDataDouble(client, curve, int(operation), int32_t(from), int32_t(to), 0,
                                   value);
  }
  // Changes one entry of the container of values, not the curve itself; the index counts from 0.
  void write(const Object<CurveAttr>& curve, int index, int32_t value) {
    check(ycWriteDCEntry(client, curve.get(CurveAttr::values), index, int(EntryCode::integer),
                         value, nullptr));
  }
  ChartSettings& settings() { return client.engineObject<YcChart>(chart).settings; }

  // Initialized after the base ScaleChart, whose chart it needs. Values from 0 to 10 over a height
  // of 1000 give the 100 for each unit.
  const Cell cell = addHistogram(0, 10, 100).cell;
};

using Values = std::vector<double>;

TEST_F(Curves, AreComputedOnceForEachChange) {
  const auto curve = addCurve(cell, CurveKind::line, {{day(1), 1}, {day(2), 2}, {day(3), 3}});
  curve.set(CurveAttr::accumulates, true).set(CurveAttr::multiplier, 2);
  EXPECT_EQ(valuesOf(curve), (Values{2, 6, 12}));
  // Setting the value an attribute already has must not ask for a new computation.
  curve.set(CurveAttr::multiplier, 2);
  EXPECT_FALSE(inEngine(curve).needsRecalculation());

  chart.set(ChartAttr::suspendUpdates, Updates::curves);
  curve.set(CurveAttr::multiplier, 1).set(CurveAttr::addend, 10);
  // While updates are suspended the old points stay, although two attributes have changed.
  EXPECT_EQ(valuesOf(curve), (Values{2, 6, 12}));
  chart.set(ChartAttr::resumeUpdates, Updates::curves);
  EXPECT_EQ(valuesOf(curve), (Values{11, 13, 16}));

  // Without a container of times the curve keeps its last points, and the new multiplier does not
  // touch them.
  curve.set(CurveAttr::times, 0).set(CurveAttr::multiplier, 5);
  EXPECT_EQ(valuesOf(curve), (Values{11, 13, 16}));
}

TEST_F(Curves, FollowTheirContainerAndTheirBase) {
  const auto base = addCurve(cell, CurveKind::step, {{day(0), 1}, {day(10), 3}});
  // Shares both containers with the base, so a single write has to reach two curves.
  const auto twin =
      chart.create<CurveAttr>(CurveKind::line).set(CurveAttr::times, base.get(CurveAttr::times));
  twin.set(CurveAttr::values, base.get(CurveAttr::values));
  const auto upper =
      addCurve(cell, CurveKind::capacity, {{day(8), 1}}).set(CurveAttr::stackedOn, base);
  const auto top = addCurve(cell, CurveKind::line, {{day(8), 2}}).set(CurveAttr::stackedOn, upper);
  // The step from 1 to 3 falls on day 5, so the base has 3 at day 8: 3 + 1 + 2 = 6. A 4 in its
  // place passes through both curves above and gives 7.
  EXPECT_EQ(valuesOf(top), Values{6});
  write(base, 1, 4);
  EXPECT_EQ(valuesOf(twin), (Values{1, 4}));
  EXPECT_EQ(valuesOf(top), Values{7});

  // Now the upper curve has points at the base's times too: 1 at day 0, 1 + 1 at day 8 and 4 + 1
  // at day 10. The base itself stays as it was.
  settings().curveStacking = CurveStacking::aligned;
  EXPECT_EQ(valuesOf(upper), (Values{1, 2, 5}));
  EXPECT_EQ(valuesOf(base), (Values{1, 4}));
  // The next point to the right, at day 10, comes from the base, and the answer for it is 0.
  EXPECT_EQ(inEngine(upper).identifyPoint({990, 0}, YcCurve::Neighbour::after), 0);

  // The top already rests on the base by way of the upper curve, so this would close a circle. The
  // refusal leaves the attribute unchanged.
  EXPECT_EQ(base.trySet(CurveAttr::stackedOn, top), YcCurve::stackedOnItself);
  EXPECT_EQ(base.get(CurveAttr::stackedOn), 0);
}

TEST_F(Curves, HaveNoSpikesFromHiddenTime) {
  // Day 3 is January 4, 2014, a Saturday, where the curve falls to 0 until Monday.
  constexpr int32_t saturday = 300;
  const auto curve =
      addCurve(cell, CurveKind::capacity, {{day(0), 2}, {day(3), 0}, {day(5), 2}, {day(20), 0}});
  const auto isHitAt = [&](int32_t y) {
    return inEngine(curve).identify({saturday, y, saturday, y}) != nullptr;
  };
  // A y of 900 is the value 1, which only the vertical edge between 2 and 0 passes.
  EXPECT_TRUE(isHitAt(900));
  // With the weekend hidden, both edges of the dip would fall on one x and draw a spike. Only the
  // level of 2, at y = 800, may be hit there.
  section.set(SectionAttr::calendar, addWorkWeek());
  EXPECT_FALSE(isHitAt(900));
  EXPECT_TRUE(isHitAt(800));
}

TEST_F(Curves, TakeBlocksIntoTheirContainersOrTheirOwnPoints) {
  const auto curve = addCurve(cell, CurveKind::capacity, {{day(0), 0}, {day(40), 0}});
  EXPECT_EQ(modify(curve, CurveOperation::addBlock, day(5), day(9), 2), Result::ok);
  // A block without start and end is accepted but changes nothing, as the points below show.
  EXPECT_EQ(modify(curve, CurveOperation::addBlock, 0, 0, 2), Result::ok);
  EXPECT_EQ(courseOf(*inEngine(curve).readDataContainers()),
            (Course{{day(0), 0}, {day(5), 2}, {day(9), 0}, {day(40), 0}}));

  curve.set(CurveAttr::pointsFromContainers, false).set(CurveAttr::multiplier, 2);
  // The curve has no points of its own until they are loaded from the containers.
  EXPECT_EQ(modify(curve, CurveOperation::bake), Result::noSetPoints);
  modify(curve, CurveOperation::loadSetPoints);
  // The block joins the curve's own points before the multiplier: 2, 2 + 0.5 and 0.5 show as 4, 5
  // and 1. The containers keep their four points.
  modify(curve, CurveOperation::addBlock, day(7), day(12), 0.5);
  EXPECT_EQ(valuesOf(curve), (Values{0, 4, 5, 1, 0, 0}));
  EXPECT_EQ(inEngine(curve).readDataContainers()->size(), 4u);
  // Baking writes the computed values into the own points but leaves the multiplier as it is. Once
  // they are stored and read from the containers again, they are doubled a second time: 4, 5, 1
  // become 8, 10, 2.
  modify(curve, CurveOperation::bake);
  modify(curve, CurveOperation::storeSetPoints);
  curve.set(CurveAttr::pointsFromContainers, true);
  EXPECT_EQ(valuesOf(curve), (Values{0, 8, 10, 2, 0, 0}));

  // Replaces what the containers held instead of adding to it; 3 is doubled to 6.
  modify(curve, CurveOperation::generate, day(1), day(2), 3);
  EXPECT_EQ(valuesOf(curve), (Values{6, 0}));
  curve.set(CurveAttr::values, 0);
  EXPECT_EQ(modify(curve, CurveOperation::generate, day(1), day(2), 3), Result::curveNotWritten);
  EXPECT_EQ(modify(curve, CurveOperation::addBlock, day(1), day(2), 3), Result::noCurveContainers);
  EXPECT_EQ(modify(curve, CurveOperation{1366}), Result::unknownMode);
}

TEST(CurveOfBars, TakesTheTimeOfALayerWithOrWithoutTheCalendar) {
  const Gantt gantt;
  const auto calendar = gantt.project.create<CalendarAttr>();
  const auto dayOff = gantt.project.create<TimeAttr>(TimeKind::moment);
  // The moment in the middle of day 2 makes that whole day free.
  calendar.set(CalendarAttr::addNonWorkDay, dayOff.set(TimeAttr::seconds, Gantt::secondsOf(2.5)));
  const auto bar = gantt.addBar(2, 1, 4).set(NodeAttr::calendar, calendar);
  const auto unplaced = gantt.project.create<NodeAttr>(NodeKind::standard);
  const auto curve = gantt.chart.create<CurveAttr>(CurveKind::capacity);
  curve.set(CurveAttr::pointsFromContainers, false);
  // The values are powers of ten, so each digit of a sum tells which call took part.
  const auto add = [&](Handle node, int32_t calendarSwitch, int32_t value) {
    check(ycModifyCurveData(gantt.client, curve, int(CurveOperation::addNodeBlock), node,
                            gantt.layer, calendarSwitch, value));
  };
  add(bar, 0, 1);
  add(bar, kIgnoreNodeCalendar, 10);
  // This node has no data yet and adds nothing, but the call still succeeds. With the record from
  // 3 to 5 it counts in the next one.
  add(unplaced, 0, 1000);
  add(unplaced.set(NodeAttr::dataContainer, gantt.record(3, 5)), 0, 100);
  const auto at = Gantt::secondsOf;
  // At 2 the bar's calendar takes the 1 away while the 10 that ignores it stays; at 3 the sum is 1
  // + 10 + 100.
  EXPECT_EQ(courseOf(gantt.client.engineObject<YcCurve>(curve).getPoints()),
            (Course{{at(1), 11}, {at(2), 10}, {at(3), 111}, {at(4), 100}, {at(5), 0}}));
}

TEST_F(Curves, DrawWhatIsPaintedAndOnePointMore) {
  const auto curve =
      addCurve(cell, CurveKind::capacity,
               {{day(0), 1}, {day(10), 2}, {day(20), 30}, {day(30), 4}, {day(50), 9}});
  const auto lineIn = [&](int32_t from, int32_t to) {
    return record(curve, RectWd{from, 0, to, 1000}).only(Drawn::Kind::polyline).at(0).points;
  };
  // The painted part has no point in it, so the line runs from the point before to the point
  // after. The value 30 would lie far above the cell and is held at its upper edge, y = 0.
  EXPECT_EQ(lineIn(1500, 1800), (std::vector<PointDv>{{1000, 800}, {2000, 800}, {2000, 0}}));
  // The next point, at day 50, is beyond the end of the scale, so the line stops at 4000.
  EXPECT_EQ(lineIn(3500, 4000), (std::vector<PointDv>{{3000, 600}, {4000, 600}}));
}

TEST_F(Curves, PassOverNarrowDipsWhereTheirAreaShowsThem) {
  // Half an hour is about 2 units wide where a day has 100.
  const Seconds soon = day(5) + 1800;
  const auto curve =
      addCurve(cell, CurveKind::capacity, {{day(0), 2}, {day(5), 0}, {soon, 2}, {day(40), 2}});
  // y grows downwards, so y2 is the lowest place the line reaches: 1000 for the value 0, 800 for
  // 2.
  const auto lowest = [&] { return record(curve).only(Drawn::Kind::polyline).at(0).bounds().y2; };
  EXPECT_EQ(lowest(), 1000) << "a limit";
  curve.set(CurveAttr::fillMode, CurveFillMode::overload);
  curve.set(CurveAttr::secondFillReference, FillKind::axis);
  EXPECT_EQ(lowest(), 1000) << "only the overload has an area";
  curve.set(CurveAttr::fillReference, FillKind::axis);
  EXPECT_EQ(lowest(), 800) << "a load";
}

TEST_F(Curves, FillByTheirMode) {
  const auto curve = addCurve(cell, CurveKind::line, {{day(0), 0}, {day(10), 10}, {day(20), 0}});
  const auto limit = addLine(ValueLineKind::numeric, cell, cell).set(ValueLineAttr::value, 4);
  const auto first = addHilite(0, 0x00FF00);
  curve.set(CurveAttr::hilite, first).set(CurveAttr::secondHilite, addHilite(0, 0xFF0000));
  // Lists the filled areas in the order they are drawn, each with its highlight and its range of
  // x.
  const auto fills = [&] {
    std::string all;
    for (const Drawn& area : record(curve).only(Drawn::Kind::polygon)) {
      all += area.fill.color1 == first.get(HighlightAttr::fillColor) ? " first " : " second ";
      all += std::to_string(area.bounds().x1) + "-" + std::to_string(area.bounds().x2);
    }
    return all;
  };
  EXPECT_EQ(fills(), "");
  curve.set(CurveAttr::fillReference, limit);
  EXPECT_EQ(fills(), " first 0-2000");
  curve.set(CurveAttr::fillMode, CurveFillMode::aboveAndBelow);
  // The curve rises 1 in 100 units and so crosses the limit of 4 at 400 and, on its way down, at
  // 1600.
  EXPECT_EQ(fills(), " second 0-400 first 400-1600 second 1600-2000");
  curve.set(CurveAttr::fillMode, CurveFillMode::overload)
      .set(CurveAttr::fillReference, FillKind::axis);
  curve.set(CurveAttr::secondFillReference, limit);
  EXPECT_EQ(fills(), " first 0-2000 second 400-1600");
  // A limit that is not visible fills nothing, yet the overload points below are still measured
  // against it.
  limit.set(ValueLineAttr::visible, false);
  EXPECT_EQ(fills(), " first 0-2000");

  const auto point = chart.create<PositionAttr>(PositionKind::curvePoint);
  curve.get(CurveAttr::firstOverloadPoint, point);
  EXPECT_EQ(point.get(PositionAttr::seconds), day(4));
  // Goes on from the last overload point asked for, here to the end of the overload; asking for
  // the first starts again. After the last one the answer is an error.
  curve.get(CurveAttr::nextOverloadPoint, point);
  EXPECT_EQ(point.get(PositionAttr::seconds), day(16));
  EXPECT_EQ(point.get(PositionAttr::value), 4);
  Value input = point;
  EXPECT_EQ(curve.tryGet(CurveAttr::nextOverloadPoint, input), Result::noOverload);
  EXPECT_EQ(inEngine(curve).getOverloadPosition(true), (PointWd{400, 600}));

  // The times of an overload do not depend on whether it is to be seen.
  inEngine(curve).getRow()->setHiddenFlag(true);
  ASSERT_FALSE(inEngine(curve).getShownCell());
  curve.get(CurveAttr::firstOverloadPoint, point);
  EXPECT_EQ(point.get(PositionAttr::seconds), day(4));
}

TEST_F(Curves, AreHitAndMarkedAtTheirPoints) {
  const auto handle = addCurve(cell, CurveKind::line, {{day(0), 0}, {day(10), 10}, {day(20), 0}});
  handle.set(CurveAttr::fillReference, FillKind::axis);
  YcCurve& curve = inEngine(handle);
  EXPECT_EQ(curve.identify({500, 500, 510, 510}), &curve);
  // Value 2 at day 10 lies below the peak, far from the line. It belongs to the curve only when
  // areas are identified, and a place above the curve does not even then.
  EXPECT_EQ(curve.identify({1000, 800, 1010, 810}), nullptr);
  settings().identifiesCurveAreas = true;
  EXPECT_EQ(curve.identify({1000, 800, 1010, 810}), &curve);
  EXPECT_EQ(curve.identify({100, 100, 110, 110}), nullptr);

  using enum YcCurve::Neighbour;
  EXPECT_EQ(curve.identifyPoint({1200, 900}, before), 1);
  EXPECT_EQ(curve.identifyPoint({1200, 100}, after), 2);
  // Nearest goes by the distance in both directions: x = 1200 is closer to day 10, but down at y =
  // 900 the point of day 20 is nearer, about 806 against 922.
  EXPECT_EQ(curve.identifyPoint({1200, 900}, nearest), 2);
  EXPECT_EQ(curve.identifyPoint({1200, 100}, nearest), 1);
  // To the right of the last point the answer is 0, not 2.
  EXPECT_EQ(curve.identifyPoint({2500, 0}, nearest), 0);

  // No point has the index 77: it is kept and told, but only the frame at the peak is drawn.
  handle.set(CurveAttr::markPointWithHandles, 77).set(CurveAttr::markPointWithFrame, 1);
  EXPECT_EQ(record(handle).boxes(Drawn::Kind::marking), (std::vector<RectDv>{{1000, 0, 1000, 0}}));
  EXPECT_EQ(handle.get(CurveAttr::firstMarkedPoint), 1);
  EXPECT_EQ(handle.get(CurveAttr::nextMarkedPoint), 77);
  // Marks the three points alike, and then no single marked point is told.
  handle.set(CurveAttr::markType, MarkType::handles);
  EXPECT_EQ(record(handle).only(Drawn::Kind::marking).size(), 3u);
  EXPECT_EQ(handle.get(CurveAttr::firstMarkedPoint), -1);
}

TEST_F(Curves, TellTheirRangeOfValuesAlsoAsAGroup) {
  const auto group = client.create<CollectionAttr>(CollectionKind::ordered);
  // The empty curve must not pull the range down to 0.
  for (const Points& points :
       {Points{}, Points{{day(1), 5.5}, {day(2), 7.2}}, Points{{day(1), 6}}}) {
    check(ycAddToCltn(client, group, addCurve(cell, CurveKind::line, points), nullptr));
  }
  // The range is widened to whole numbers: 5.5 goes down to 5 and 7.2 up to 8.
  EXPECT_EQ(group.as<CurveAttr>().get(CurveAttr::lowestValue), 5);
  EXPECT_EQ(group.as<CurveAttr>().get(CurveAttr::highestValue), 8);
}

}  // namespace
}  // namespace engine
