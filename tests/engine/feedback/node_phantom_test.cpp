/*
 * Drags phantoms of nodes, lists, rectangles and table rows over a chart and checks the dates,
 * rectangles and pixels that result. The fixture adds one bar and a red phantom of it to a
 * DragScene. A test sets attributes, grabs the phantom at a point, drags it on and then reads
 * attributes back or searches the painted picture for coloured boxes. Tests of the change callback
 * let the engine call back into the fixture, which logs the change and can run a reaction in the
 * middle of the draw.
 */
#include <gtest/gtest.h>

#include <functional>
#include <vector>

#include "drag_scene.h"

namespace support {
namespace {

using canvas::RectWd;
using Changes = std::vector<PhantomChange>;
// The pixel value in a picture where an outline in Color::red was drawn.
constexpr uint32_t kRed = 0xFF0000;

// The members are built before the constructor's body runs, so the view gets its size when the bar
// and its phantom already exist.
struct NodePhantom : testing::Test, DragScene {
  NodePhantom() { check(ycResizeView(client, view, 0, 0, kWidth, height)); }

  // The last argument is the fixture that listenTo registered. The change is logged before the
  // reaction runs, so it stays in the log even if the reaction throws.
  static int32_t onChange(int32_t, int32_t, int32_t changes, void* test) {
    auto& self = *static_cast<NodePhantom*>(test);
    self.heard.push_back(PhantomChange{changes});
    return self.reaction ? self.reaction() : 0;
  }
  // Function and data travel as 64-bit integers and belong together: onChange casts the data back
  // to the fixture without checking it, so one must not be set without the other.
  void listenTo(const TestPhantom& which) {
    check(ycSetPhantomPtrAttr(client, which, NodePhantomAttr::changeCallback,
                              reinterpret_cast<int64_t>(&onChange)));
    check(ycSetPhantomPtrAttr(client, which, NodePhantomAttr::changeCallbackData,
                              reinterpret_cast<int64_t>(this)));
  }
  // The solid line type leaves no gaps, so a box found by colour reaches the outline's corners
  // exactly.
  static TestPhantom inRed(const TestPhantom& which) {
    return which.set(PhantomAttr::lineColor, Color::red)
        .set(PhantomAttr::lineType, LineType::solid);
  }
  Picture picture() const { return {client, view, kWidth, height}; }
  // Slanted lines are smoothed.
  static bool isReddish(const Picture& picture, int x, int y) {
    // Red must exceed blue by more than 60. Pure red gives 255 against 60 and passes, white gives
    // 255 against 315 and does not. Green is ignored.
    const auto isRed = [&](uint32_t rgb) { return rgb >> 16 > (rgb & 0xFF) + 60; };
    // Smoothing can shift the line's colour to a neighbouring pixel, so the ones directly above
    // and below count too.
    return isRed(picture.rgbAt(x, y - 1)) || isRed(picture.rgbAt(x, y)) ||
           isRed(picture.rgbAt(x, y + 1));
  }
  // Wide enough for a bar, whose outline reaches 5 pixels to either side of the row's middle, over
  // the whole width of the view.
  static Picture::Box rowBox(int row) {
    return {0, middleOf(row) - 14, kWidth, middleOf(row) + 14};
  }

  static constexpr int kWidth = 1400;
  const Object<NodeAttr> node = bar(2, "Mon 08:00", "Tue 16:00", office);
  // Must stay below node, because members are initialised in the order of their declaration and
  // this one is made from the bar.
  const TestPhantom phantom = inRed(phantomOf(node));
  Changes heard;
  // While it is empty, the callback returns 0.
  std::function<int32_t()> reaction;
};

TEST_F(NodePhantom, TellsTheApplicationWhatADrawHasChanged) {
  using enum PhantomChange;
  // The last three entries expected below belong to the last three drags. The grab and the move by
  // six minutes leave just one row change between them, so six minutes are too few to move the
  // dates.
  listenTo(phantom);
  grab(phantom, "Mon 10:00");
  drag(phantom, "Mon 10:06");
  drag(phantom, "Mon 12:00");
  drag(phantom, "Mon 12:00", 3);
  drag(phantom, "Tue 12:00", 4);
  EXPECT_EQ(heard, (Changes{row, dates, row, row | dates}));

  heard.clear();
  // The new calendar is set while the phantom is shown, without another drag.
  phantom.set(NodePhantomAttr::calendar, newWorkWeek(*this));
  const RectWd queried = rectOf(phantom, chart, PhantomAttr::queriedRect);
  // The grab was two hours after the bar's start, so a pointer at Tue 12:00 means a start at Tue
  // 10:00. The bar's sixteen working hours are still spread over office days here: six on Tuesday,
  // eight on Wednesday, two on Thursday. Asking for queriedRect has not touched these dates.
  EXPECT_EQ(datesOf(phantom), "Tue 10:00 - Thu 10:00");
  EXPECT_EQ(rectOf(phantom, chart), queried);
  // Reading the ordinary rectangle has brought the dates up to date: sixteen hours in the new
  // calendar run without a break from Tue 10:00 to Wed 02:00. The callback hears nothing of it, as
  // no draw took place.
  EXPECT_EQ(datesOf(phantom), "Tue 10:00 - Wed 02:00");
  EXPECT_EQ(heard, Changes{});
}

TEST_F(NodePhantom, SurvivesWhatItsCallbackDoes) {
  const Picture before = picture();
  // Grabbed before the callback is set, so that turn counts the calls of the one drag alone.
  grab(phantom, "Mon 10:00");
  listenTo(phantom);

  int turn = 0;
  reaction = [&] {
    // Odd turns set the new calendar and even ones the office, so the dates differ after each call
    // and the phantom can't settle.
    phantom.set(NodePhantomAttr::calendar, ++turn % 2 ? newWorkWeek(*this) : office);
    return 1;
  };
  drag(phantom, "Tue 10:00");
  // A result of 1 together with changed dates leads to another call. One draw gives up after 200
  // of them instead of looping for ever.
  EXPECT_EQ(turn, 200);

  // An exception in the callback has to arrive as a result of the draw and must not escape through
  // the call.
  reaction = []() -> int32_t { throw std::bad_alloc(); };
  EXPECT_NE(ycDrawPhantom(client, view, phantom, pixelOf("Wed 10:00"), middleOf(3)), Result::ok);

  // The phantom vanishes while it is being drawn, and the 1 would ask for another turn. The draw
  // still has to succeed without touching the removed object.
  reaction = [&] { return check(phantom.remove()), 1; };
  check(ycDrawPhantom(client, view, phantom, pixelOf("Thu 10:00"), middleOf(4)));
  EXPECT_EQ(phantom.tryGet(PhantomAttr::kind), Result::wrongObject);
  // The removal also took the outline off the chart.
  EXPECT_TRUE(areSame(picture(), before));

  const auto second = phantomOf(node);
  listenTo(second);
  // This time the chart goes, and with it the view being drawn in. The node can still be removed
  // afterwards, so it does not end with its chart.
  reaction = [&] { return check(chart.remove()), 0; };
  second.set(PhantomAttr::startAt, pointAt("Mon 10:00", 2));
  check(ycDrawPhantom(client, view, second, pixelOf("Thu 10:00"), middleOf(4)));
  EXPECT_EQ(node.remove(), Result::ok);
}

TEST_F(NodePhantom, ShowsItsLinksAndLimits) {
  const auto successor = bar(5, "Fri 08:00", "Fri 16:00", office);
  addLink(node, successor);
  write(node, upperEntry, "Fri 12:00");
  const Picture before = picture();
  phantom.set(NodePhantomAttr::showsLinks, true).set(NodePhantomAttr::linksAtPorts, true);
  grab(phantom, "Mon 10:00");
  drag(phantom, "Tue 10:00", 3);

  const Picture dragged = picture();
  // The search stops at the bar's end, because the red link starts there and would widen the box.
  EXPECT_EQ(
      dragged.boxOf(kRed, {0, 0, pixelOf("Wed 16:00"), height}),
      (Picture::Box{pixelOf("Tue 08:00"), middleOf(3) - 5, pixelOf("Wed 16:00"), middleOf(3) + 5}));
  // The link runs from the end in row 3 to the successor's start in row 5, so its midpoint lies in
  // the middle of row 4.
  const int halfway = (pixelOf("Wed 16:00") + pixelOf("Fri 08:00")) / 2;
  EXPECT_TRUE(isReddish(dragged, halfway, middleOf(4)));
  // Compares with the picture taken before the drag, in the node's own row, where the bar itself
  // ends long before Friday.
  const auto isVeiled = [&](const char* text) {
    return dragged.rgbAt(pixelOf(text), middleOf(2)) != before.rgbAt(pixelOf(text), middleOf(2));
  };
  // The upper limit is Fri 12:00: an hour before it nothing is changed, on Saturday the chart is
  // covered.
  EXPECT_FALSE(isVeiled("Fri 11:00"));
  EXPECT_TRUE(isVeiled("Sat 06:00"));

  // A slave without that limit leaves a patch of it.
  phantomOf(successor).set(NodePhantomAttr::master, phantom);
  drag(phantom, "Tue 10:00", 2);
  // Saturday was covered as long as the phantom was alone and now looks untouched, while Fri
  // 13:00, an hour past the limit, still differs.
  EXPECT_EQ(picture().rgbAt(pixelOf("Sat 06:00"), middleOf(2)),
            before.rgbAt(pixelOf("Sat 06:00"), middleOf(2)));
  EXPECT_NE(picture().rgbAt(pixelOf("Fri 13:00"), middleOf(2)),
            before.rgbAt(pixelOf("Fri 13:00"), middleOf(2)));
}

TEST_F(NodePhantom, DrawsALinkInItsGroupOnceBetweenThePhantoms) {
  const auto successor = bar(4, "Thu 08:00", "Thu 16:00", office);
  addLink(node, successor);
  const auto slave = phantomOf(successor)
                         .set(NodePhantomAttr::master, phantom)
                         .set(NodePhantomAttr::showsLinks, true)
                         .set(PhantomAttr::lineType, LineType::solid);
  phantom.set(NodePhantomAttr::showsLinks, true);
  for (const auto& each : {phantom, slave}) grab(each, "Mon 10:00");
  for (const auto& each : {phantom, slave}) drag(each, "Tue 10:00");
  // Without linksAtPorts the link joins the middles of the outlines. A day later these are Tue
  // 08:00 to Wed 16:00 with its middle at Wed 00:00, and Fri 08:00 to 16:00 with its middle at Fri
  // 12:00.
  const int halfway = (pixelOf("Wed 00:00") + pixelOf("Fri 12:00")) / 2;
  // Both phantoms show links, yet the master's red is absent here and something is drawn all the
  // same, so the link comes from the slave alone.
  EXPECT_FALSE(isReddish(picture(), halfway, middleOf(3)));
  EXPECT_NE(picture().rgbAt(halfway + 3, middleOf(3)), 0xFFFFFF);

  // The master reaches the place that the slave is about to get.
  slave.set(PhantomAttr::erase).set(NodePhantomAttr::showsLinks, false);
  // The master goes down one row to row 3, which will take the slave from row 4 to row 5. The red
  // link already aims there and crosses the middle of row 4.
  drag(phantom, "Tue 10:00", 3);
  EXPECT_TRUE(isReddish(picture(), halfway, middleOf(4)));
}

TEST_F(NodePhantom, DrawsItsSubjectInPlaceAndLeavesItAsItWas) {
  const auto successor = bar(5, "Fri 08:00", "Fri 16:00", office);
  addLink(node, successor);
  const auto copy = bar(2, "Mon 08:00", "Tue 16:00", 0);
  const auto copiedLink = addLink(copy, successor);
  // Keeps the subject's dates in step with the phantom's, so that the copy is drawn with the dates
  // it would get.
  reaction = [&] {
    write(copy, startEntry, textOfTime(phantom.get(PhantomAttr::startTime)));
    write(copy, endEntry, textOfTime(phantom.get(PhantomAttr::endTime)));
    return 0;
  };
  listenTo(phantom);
  phantom.set(NodePhantomAttr::subject, copy)
      .set(NodePhantomAttr::calendar, office)
      .set(NodePhantomAttr::showsLinks, true);
  // Kept to compare the pointer later: the copy may be shown in row 4 but must not be moved there.
  const engine::YcBand* const ownRow = barOf(*this, copy).getRow();

  grab(phantom, "Mon 10:00");
  drag(phantom, "Tue 10:00", 4);
  const Picture::Box inPlace{pixelOf("Tue 08:00"), middleOf(4) - 5, pixelOf("Wed 16:00"),
                             middleOf(4) + 5};
  // The bar's own colour is sought here, as the subject is painted itself and not as a red
  // outline.
  EXPECT_EQ(picture().boxOf(barColor, rowBox(4)), inPlace);
  EXPECT_EQ(picture().rgbAt(inPlace.right + 5, middleOf(4)), linkColor);
  EXPECT_EQ(barOf(*this, copy).getRow(), ownRow);
  EXPECT_NEAR(rectOf(phantom, chart, NodePhantomAttr::layerArea).y1, worldMiddleOf(4) - 5 * pixel,
              pixel);

  // One that lies in no row has a link without a route.
  copy.set(ChartNodeAttr::removeFromChart).set(ChartNodeAttr::addLayer, layer);
  // Routes the link again now that one of its ends has no row. The phantom then draws the link in
  // its own red instead of the link's colour.
  check(ycRouteLink(client, chart, copiedLink, 0));
  drag(phantom, "Tue 10:00", 4);
  EXPECT_EQ(picture().boxOf(barColor, rowBox(4)), inPlace);
  EXPECT_EQ(picture().rgbAt(inPlace.right + 5, middleOf(4)), kRed);
  EXPECT_FALSE(barOf(*this, copy).getRow());

  // The phantom lets go of the subject first, then the link goes before the bar it hangs on.
  // Nothing in the bar's colour may remain in row 4.
  phantom.set(NodePhantomAttr::subject, 0);
  check(copiedLink.remove());
  check(copy.remove());
  EXPECT_FALSE(picture().boxOf(barColor, rowBox(4)));
}

TEST_F(NodePhantom, OfAListShowsEachMemberOrOneOutline) {
  const auto other = bar(4, "Thu 08:00", "Thu 16:00", office);
  addLink(node, other);
  const auto list = project.create<CollectionAttr>(CollectionKind::ordered);
  for (const Handle member : {node, other}) check(ycAddToCltn(client, list, member, nullptr));
  phantom.set(NodePhantomAttr::node, list);
  // Two hours later and one row down: the list spans Mon 08:00 in row 2 to Thu 16:00 in row 4. The
  // shift is in plain time, as Thu 18:00 is outside of office hours.
  const Picture::Box all{pixelOf("Mon 10:00"), middleOf(3) - 5, pixelOf("Thu 18:00"),
                         middleOf(5) + 5};
  const auto dragged = [&] {
    grab(phantom, "Mon 10:00");
    // A list as a whole has no dates to tell.
    EXPECT_EQ(drag(phantom, "Mon 12:00", 3), "none - none");
    Picture drawn = picture();
    phantom.set(PhantomAttr::erase);
    EXPECT_EQ(drawn.boxOf(kRed), all);
    return drawn;
  };
  // The upper right corner belongs to neither member, so red there proves a single outline round
  // both.
  EXPECT_EQ(dragged().rgbAt(all.right, all.top), kRed);
  phantom.set(NodePhantomAttr::showsEachOfList, true);
  // Drawn one by one the members occupy rows 3 and 5. Row 4 is empty until their link crosses it.
  EXPECT_FALSE(dragged().boxOf(kRed, rowBox(4)));
  phantom.set(NodePhantomAttr::showsLinks, true);
  EXPECT_TRUE(dragged().boxOf(kRed, rowBox(4)));
}

TEST_F(NodePhantom, IsDrawnInsideOfItsClipRectangle) {
  // The corners lie in the middles of rows 2 and 3, so the outline loses its left part and its
  // lower half, while the dates stay whole.
  phantom.set(NodePhantomAttr::clipRect,
              rectBetween(chart, pointAt("Tue 12:00", 2), pointAt("Fri 12:00", 3)));
  grab(phantom, "Mon 10:00");
  EXPECT_EQ(drag(phantom, "Tue 10:00", 3), "Tue 08:00 - Wed 16:00");
  EXPECT_EQ(picture().boxOf(kRed), (Picture::Box{pixelOf("Tue 12:00"), middleOf(3) - 5,
                                                 pixelOf("Wed 16:00"), middleOf(3)}));
}

TEST_F(NodePhantom, CanLeaveTheSymbolsOutOfItsOutline) {
  node.set(ChartNodeAttr::addLayer,
           newLayer(*this, LayerKind::symbol, lineColor).set(LayerAttr::height, 20 * pixel));
  const auto heightOfOutline = [&](bool leavesOut) {
    // Erased and grabbed anew, so that each measurement comes from an outline made with the
    // current setting.
    phantom.set(PhantomAttr::erase).set(NodePhantomAttr::leavesOutSymbols, leavesOut);
    grab(phantom, "Mon 10:00");
    return engine::heightOf(rectOf(phantom, chart));
  };
  EXPECT_EQ(heightOfOutline(false), 20 * pixel);
  EXPECT_EQ(heightOfOutline(true), 10 * pixel);
}

TEST_F(NodePhantom, OutlinesALayerThatItsSubjectDoesNotHaveYet) {
  const auto tall = newLayer(*this, LayerKind::rectangle, lineColor);
  tall.set(LayerAttr::height, 20 * pixel);
  const Picture before = picture();
  // The tall layer is never added to the node. The outline takes its 20 pixels nevertheless, 10 to
  // either side of the middle, where the bar's own would have 5.
  phantom.set(NodePhantomAttr::subject, node).set(NodePhantomAttr::phantomLayer, tall);
  grab(phantom, "Mon 10:00");
  drag(phantom, "Mon 10:00", 4);
  EXPECT_EQ(picture().boxOf(kRed), (Picture::Box{pixelOf("Mon 08:00"), middleOf(4) - 10,
                                                 pixelOf("Tue 16:00"), middleOf(4) + 10}));
  phantom.set(PhantomAttr::erase);
  EXPECT_TRUE(areSame(picture(), before));
}

TEST_F(NodePhantom, OfARectangleHasDatesOverTheTimeBandThatItIsGiven) {
  const auto corner = [&](const char* text, int row) {
    return positionAt(chart, Coordinates::world, left + pixelOf(text) * pixel, worldMiddleOf(row));
  };
  phantom
      .set(NodePhantomAttr::node,
           rectBetween(chart, corner("Mon 06:00", 2), corner("Mon 18:00", 3)))
      .set(NodePhantomAttr::timeBandAt, cell(timeColumn, 2));
  grab(phantom, "Mon 10:00");
  // The rectangle begins four hours before the grabbed point and ends eight hours after it, which
  // from Sat 11:00 gives 07:00 to 19:00.
  EXPECT_EQ(drag(phantom, "Sat 11:00"), "Sat 07:00 - Sat 19:00");
}

TEST_F(NodePhantom, OfATableRowOnlyChangesItsRow) {
  const auto box = addTableRow(2, u"Dig");
  phantom.set(NodePhantomAttr::node, box).set(PhantomAttr::mode, DragMode::vertical);
  // Spans rows 2 to 4, as row 2 begins one rowHeight below top.
  phantom.set(NodePhantomAttr::setLimitRect,
              rectBetween(chart, positionAt(chart, Coordinates::world, 1, top + rowHeight),
                          positionAt(chart, Coordinates::world, 9000, top + 4 * rowHeight)));
  phantom.set(PhantomAttr::startAt, positionAt(chart, Coordinates::device, 50, middleOf(2), view));
  check(ycDrawPhantom(client, view, phantom, 50, middleOf(2)));
  listenTo(phantom);
  // The pointer aims at row 5 and far to the right. The limit holds the box in row 4, and the
  // vertical mode keeps it at the table's left edge.
  check(ycDrawPhantom(client, view, phantom, 300, middleOf(5)));
  EXPECT_EQ(heard, Changes{PhantomChange::row});
  EXPECT_EQ(rectOf(phantom, chart),
            (RectWd{left, top + 3 * rowHeight, left + tableWidth, top + 4 * rowHeight}));
}

TEST_F(NodePhantom, TellsWhereItWouldLieOnAnotherBar) {
  bar(3, "Thu 08:00", "Fri 16:00", office);
  grab(phantom, "Mon 10:00");
  const auto placeAt = [&](const char* text, int y,
                           int32_t attribute = NodePhantomAttr::insertPosition) {
    check(ycDrawPhantom(client, view, phantom, pixelOf(text), y));
    return phantom.read(attribute).number;
  };
  // Two pixels above the middle of the other bar mean before it, two below mean after it.
  EXPECT_EQ(placeAt("Thu 10:00", middleOf(3) - 2), int(Placement::before));
  EXPECT_EQ(placeAt("Thu 10:00", middleOf(3) + 2), int(Placement::after));
  // No bar lies under the pointer on Monday in row 3. In row 2 it is the dragged bar itself, which
  // counts as a neighbour only for a copy.
  EXPECT_EQ(placeAt("Mon 10:00", middleOf(3) + 2), 0);
  EXPECT_EQ(placeAt("Mon 12:00", middleOf(2) + 2), 0);
  EXPECT_EQ(placeAt("Mon 12:00", middleOf(2) + 2, NodePhantomAttr::insertPositionOfCopy),
            int(Placement::after));
}

TEST(NodePhantomOverAGrid, IsWrappedOverThePeriods) {
  constexpr int32_t gridRow = 20 * Gantt::pixel;
  const Gantt gantt(5, 14);
  gantt.section.set(SectionAttr::unitWidth, 24 * Gantt::dayWidth);
  foldWeeks(gantt, 2, gridRow);
  const auto node = gantt.addBar(2, 0.25, 0.75).set(NodeAttr::timeUnit, TimeUnit::hour);
  const auto phantom = gantt.chart.create<PhantomAttr>(PhantomKind::node)
                           .set(NodePhantomAttr::node, node)
                           .set(PhantomAttr::mode, DragMode::horizontal)
                           .set(PhantomAttr::lineColor, Color::red);
  // The middle of a day's strip: the strips are 20 pixels high and begin 30 pixels from the top.
  const auto yOfDay = [](int day) { return 30 + 20 * day + 10; };
  phantom.set(PhantomAttr::startAt,
              positionAt(gantt.chart, Coordinates::device, 170, yOfDay(0), gantt.view));
  check(ycDrawPhantom(gantt.client, gantt.view, phantom, 170, yOfDay(0)));
  check(ycDrawPhantom(gantt.client, gantt.view, phantom, 290, yOfDay(2)));
  // Two strips down are two days, and 120 pixels to the right are twelve hours at 10 pixels each.
  // So 06:00 to 18:00 on Monday becomes Wed 18:00 to Thu 06:00.
  EXPECT_EQ(DragScene::datesOf(phantom), "Wed 18:00 - Thu 06:00");

  check(ycResizeView(gantt.client, gantt.view, 0, 0, 400, 200));
  const Picture picture(gantt.client, gantt.view, 400, 200);
  // The outline is split at midnight: the first part begins at 18:00 in the strip of day 2, the
  // second ends at 06:00 in that of day 3. Each search is cut off between the two strips.
  EXPECT_NEAR(picture.boxOf(kRed, {0, 0, 400, yOfDay(2) + 8})->left, 280, 1);
  EXPECT_NEAR(picture.boxOf(kRed, {0, yOfDay(3) - 8, 400, 200})->right, 160, 1);
}

TEST_F(NodePhantom, NeedsATimeAxis) {
  // Takes the time axis from the band of the time column, so a position there no longer has a time
  // and the phantom can't be grabbed.
  cell(timeColumn, 2).as<BandAttr>().set(BandAttr::timeAxis, 0);
  EXPECT_EQ(phantom.trySet(PhantomAttr::startAt, pointAt("Mon 10:00", 2)), Result::noTimeAxis);
}

}  // namespace
}  // namespace support
