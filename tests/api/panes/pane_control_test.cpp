/*
 * Exercises panes, the scrollable windows onto a Gantt chart: their attributes, bars, steps,
 * limits, followers, callbacks and trace file. The fixture wraps pane handles as AnyObject, so the
 * attribute tables used for chart objects work on them too, and gives each test a chart with one
 * pane of 400 × 200 pixels. Rectangles are in pixels, but scroll positions are in chart units,
 * with Gantt::pixel to convert between them. Bars don't exist until addBars has run, so tests that
 * need a bar or the size of a page call it first.
 */
#include "api/panes/pane_control.h"

#include <gtest/gtest.h>

#include "scratch_folder.h"
#include "support/attribute_cases.h"
#include "support/gantt.h"

namespace support {
namespace {

// Lets AnyObject reach the pane functions. The lambdas capture nothing, so they convert to plain
// function pointers, and they take the client from the object they are given.
constexpr Functions kPaneFunctions{
    nullptr, paneDestroy,
    [](const AnyObject& pane, int32_t id, int32_t value, YcText text) {
      return paneSetAttr(pane.client, pane, id, value, text);
    },
    [](const AnyObject& pane, int32_t id, int32_t* value, int32_t size, char16_t* buffer) {
      return paneGetAttr(pane.client, pane, id, value, size, buffer);
    }};

// The chart is 2100 × 1230 pixels.
struct Panes : testing::Test {
  // paneCreate comes first because it supplies the view that viewOf looks up. The view is then put
  // at the first cell in full zoom, which keeps the conversion from pixels to chart units the same
  // for each pane made here.
  AnyObject addPane(int width, int height) {
    AnyObject made{&kPaneFunctions, client};
    check(paneCreate(client, gantt.chart, parent, 0, &made.handle));
    viewOf(made).set(ViewAttr::startAt, gantt.cell(1, 1)).set(ViewAttr::zoomTo, kFullZoom);
    check(paneSetRect(client, made, 10, 20, width, height));
    return made;
  }
  Object<ViewAttr> viewOf(const AnyObject& of) {
    return client.object<ViewAttr>(of.read(PaneAttr::view).number);
  }
  // The pane hands out the address of the bar as an integer. Nothing is copied, so the reference
  // must not be used after the bar is gone.
  const PaneScrollBar& barOf(int32_t attribute) {
    int64_t bar = 0;
    check(paneGetPtrAttr(client, pane, attribute, &bar));
    return *reinterpret_cast<const PaneScrollBar*>(bar);
  }
  // Returns the bare result, for calls that are meant to fail; leftAfter insists on success and
  // then reads where the pane has ended up.
  int scroll(PaneScroll option, int32_t value = 0) {
    return paneScrollByOption(client, pane, static_cast<int>(option), value);
  }
  int32_t leftAfter(PaneScroll option, int32_t value = 0) {
    check(scroll(option, value));
    return pane.read(PaneAttr::left).number;
  }
  // Recalculating after the bars are set brings their rectangles and pages up to date before a
  // test reads them.
  void addBars() {
    check(paneSetScrollBars(client, pane, 2, -2, 1));
    check(scroll(PaneScroll::recalculate));
  }

  // The order of these members matters: client refers into gantt, parent is made in its chart, and
  // addPane uses all three, so pane has to stay last.
  const Gantt gantt{40, 200};
  const Client& client = gantt.client;
  const Object<ViewAttr> parent = gantt.chart.create<ViewAttr>(ViewKind::parent);
  const AnyObject pane = addPane(400, 200);
};

TEST_F(Panes, HaveTheirAttributes) {
  expectReadings(pane, {{/*leftLimit*/ 77, 0},
                        {/*rightLimit*/ 79, 29700},
                        {/*bottomLimit*/ 80, 21000},
                        {/*barThickness*/ 1002, 17},
                        {/*coordinates*/ 1009, 2},
                        {/*stepsPerPage*/ 1010, 20},
                        {/*snapPercent*/ 1011, 3},
                        {/*horizontalBar*/ 1005, 0, Result::notAvailable}});
  // The same limit is judged by the coordinates in force: 5000 is kept at first, but once
  // coordinates is 4, a limit of 150 succeeds and reads 100. A topLimit of −1 is likewise moved to
  // 0 and not refused.
  expectAttributes(pane, {{/*rightLimit*/ 17, 5000},
                          {/*topLimit*/ 78, -1, Result::ok, 0},
                          {/*coordinates*/ 1009, 4},
                          {/*rightLimit*/ 17, 150, Result::ok, 100},
                          {/*coordinates*/ 1009, 3, Result::unknownMode},
                          {/*stepsPerPage*/ 1010, 0, Result::outOfRange},
                          {/*snapPercent*/ 1011, 101, Result::outOfRange},
                          {/*scrollCodeData*/ 1013, 5},
                          {/*scrollData*/ 1015, 6},
                          {/*userValue*/ 200, 7},
                          {/*name*/ 1117, u"table"},
                          {/*window*/ 1018, 1, Result::notAvailable},
                          {/*traced*/ 1199, 2, Result::unknownMode},
                          {38, 2, Result::outOfRange},
                          {/*addHorizontalFollower*/ 1003, parent, Result::invalidHandle},
                          {9, 1, Result::unknownAttribute}});
  EXPECT_EQ(scroll(PaneScroll{17}), Result::unknownMode);
  // A view's handle is valid for the client but is no pane, and a pane in turn accepts only a
  // parent view to live in, not the chart's own.
  EXPECT_EQ(paneSetAttr(client, parent, 200, 1), Result::invalidHandle);
  Handle other = 0;
  EXPECT_EQ(paneCreate(client, gantt.chart, gantt.view, 0, &other), Result::wrongViewKind);
}

TEST_F(Panes, PutScrollBarsIntoTheirMargins) {
  const auto rectOf = [&](int32_t attribute) {
    const PaneScrollBar& bar = barOf(attribute);
    return std::array{bar.left, bar.top, bar.right, bar.bottom};
  };
  check(paneSetRect(client, pane, 10, 20, 800, 400));
  addBars();
  // The pane covers 10 to 810 across and 20 to 420 down. With bars 17 thick, the lower one starts
  // at 420 − 17 = 403 and the right one at 810 − 17 = 793, so they don't overlap in the corner.
  EXPECT_EQ(rectOf(1005), (std::array{10, 403, 793, 420}));
  EXPECT_EQ(rectOf(1006), (std::array{793, 20, 810, 403}));
  EXPECT_EQ(barOf(1005).info->maximum, 29700);
  // A page is the width left beside the vertical bar, 793 − 10 = 783 pixels, in chart units.
  EXPECT_NEAR(barOf(1005).info->page, 783 * Gantt::pixel, 2 * Gantt::pixel);

  check(paneSetScrollBars(client, pane, 2, 0, 0));
  EXPECT_EQ(viewOf(pane).get(ViewAttr::margin[3]), 0);
  // The refused call must leave the bars as they were set just before, since the rectangle below
  // still shows the horizontal bar at the top, from 20 to 20 + 17 = 37.
  EXPECT_EQ(paneSetScrollBars(client, pane, 1, 1, 1), Result::unknownMode);
  check(scroll(PaneScroll::recalculate));
  EXPECT_EQ(rectOf(1005), (std::array{10, 20, 793, 37}));
}

TEST_F(Panes, StepAndSnapWithinTheirLimits) {
  addBars();
  check(scroll(PaneScroll::leftTo, 1000));
  // last is the furthest left edge at which a full page still ends at the right limit of 29700.
  const int32_t page = barOf(1005).info->page, last = 29700 - page;
  // A line is a page divided by stepsPerPage, which is 20 unless set.
  EXPECT_EQ(leftAfter(PaneScroll::lineRight), 1000 + page / 20);
  EXPECT_NEAR(leftAfter(PaneScroll::pageRight), 1000 + page / 20 + page, Gantt::pixel);
  EXPECT_EQ(leftAfter(PaneScroll::leftTo, page + 100), page + 100);
  EXPECT_EQ(leftAfter(PaneScroll::pageLeft), Gantt::left);
  // With no room left, a step still succeeds and the pane stays at the edge; a thumb position far
  // too large is cut to last in the same way, and the bar's position agrees.
  EXPECT_EQ(leftAfter(PaneScroll::lineLeft), Gantt::left);
  EXPECT_EQ(leftAfter(PaneScroll::leftToThumb, 99999), last);
  EXPECT_EQ(barOf(1005).info->position, last);

  check(pane.trySet(PaneAttr::rightLimit, 20000));
  EXPECT_NEAR(leftAfter(PaneScroll::recalculate), 20000 - page, Gantt::pixel);
  // The free width is 400 − 17 = 383 pixels, so a thousandth of a page would be about 0.4 pixels,
  // too little to be seen as a step.
  check(pane.trySet(PaneAttr::stepsPerPage, 1000));
  check(scroll(PaneScroll::toLeftEnd));
  EXPECT_EQ(leftAfter(PaneScroll::lineRight), Gantt::left + 46);  // 2.1 pixels at least
}

TEST_F(Panes, TakeTheirLimitsFromPositions) {
  // The limits are not set directly: the pane owns two position objects, and moving them to cells
  // moves its limits.
  const auto setCell = [&](int32_t which, int column, int row) {
    check(ycSetPosition(client, 0, pane.read(which).number, int(Coordinates::bandNumbers), column,
                        row));
  };
  setCell(PaneAttr::startPosition, Gantt::timeColumn, 2);
  setCell(PaneAttr::endPosition, Gantt::timeColumn, 41);
  addBars();
  // The start lies one table width and one row in from the corner of the chart. Rows 2 to 41
  // include both ends, which makes 40 rows.
  const int32_t left = Gantt::left + Gantt::tableWidth, top = Gantt::top + Gantt::rowHeight;
  const int32_t bottom = top + 40 * Gantt::rowHeight;
  expectReadings(pane, {{/*leftLimit*/ 77, left},
                        {/*rightLimit*/ 79, left + 200 * Gantt::dayWidth},
                        {/*topLimit*/ 78, top},
                        {/*bottomLimit*/ 80, bottom},
                        {/*left*/ 1022, left},
                        {/*top*/ 1023, top}});
  check(scroll(PaneScroll::toBottom));
  EXPECT_NEAR(viewOf(pane).get(ViewAttr::bottom), bottom, Gantt::pixel);
  EXPECT_EQ(viewOf(pane).get(ViewAttr::zoom), kFullZoom);
  EXPECT_EQ(pane.read(PaneAttr::left).number, left);

  // Both handles are fetched while the pane still exists. Removing it also removes its position
  // and its view, so neither handle is known afterwards.
  const Handle position = pane.read(PaneAttr::startPosition).number;
  const auto view = viewOf(pane);
  check(pane.remove());
  EXPECT_EQ(ycDeletePosition(client, position), Result::unknownHandle);
  EXPECT_EQ(view.remove(), Result::unknownHandle);
}

// A sum beyond this limit no longer fits into int32_t. The page is therefore compared with the
// width the view itself reports, and a page to the right must land one page in, give or take a
// hundredth.
TEST_F(Panes, ScrollUpToTheLargestLimit) {
  check(paneSetAttr(client, pane, PaneAttr::rightLimit, INT32_MAX));
  addBars();
  const int32_t page = barOf(PaneAttr::horizontalBar).info->page;
  EXPECT_NEAR(page, viewOf(pane).get(ViewAttr::right) - viewOf(pane).get(ViewAttr::left), 1);
  EXPECT_NEAR(leftAfter(PaneScroll::pageRight), page, page / 100);
}

TEST_F(Panes, ThatOutliveTheirChartLeaveStrangersAlone) {
  const auto chart = gantt.project.create<ChartAttr>(ChartKind::bar);
  Handle orphan = 0, position = 0;
  check(paneCreate(client, chart, parent, 0, &orphan));
  check(paneGetAttr(client, orphan, PaneAttr::startPosition, &position));
  check(chart.remove());

  // The pane must not delete by its old handles once the chart is gone, because they may name
  // these new views by now. Destroying the orphan succeeds, and each stranger must still be there
  // to be removed.
  std::vector<Object<ViewAttr>> strangers;  // they get the handles that were given back
  for (int i = 0; i < 8; ++i) strangers.push_back(gantt.chart.create<ViewAttr>(ViewKind::chart));
  EXPECT_EQ(paneSetRect(client, orphan, 0, 0, 10, 10), Result::noSystem);
  EXPECT_EQ(paneDestroy(client, orphan), Result::ok);
  for (const auto& view : strangers) EXPECT_EQ(view.remove(), Result::ok);
}

TEST_F(Panes, LeadTheirFollowers) {
  const AnyObject follower = addPane(300, 200), otherLeader = addPane(300, 200);
  // Only the horizontal direction is linked: the follower takes over the left edge of 4400, while
  // its top stays where it was.
  check(pane.trySet(PaneAttr::addHorizontalFollower, follower.handle));
  check(scroll(PaneScroll::leftTo, 4400));
  check(scroll(PaneScroll::topTo, 2200));
  expectReadings(follower, {{/*left*/ 1022, 4400}, {/*top*/ 1023, Gantt::top}});

  // A follower has one horizontal leader at a time. Joining otherLeader ends the tie to pane, so
  // the move to 8800 no longer reaches it.
  check(otherLeader.trySet(PaneAttr::addHorizontalFollower, follower.handle));
  check(scroll(PaneScroll::leftTo, 8800));
  expectReadings(follower, {{/*left*/ 1022, 4400}});
  check(follower.remove());
  // The leader has to forget a follower that was removed, or this step would reach for a pane that
  // is gone.
  EXPECT_EQ(paneScrollByOption(client, otherLeader, int(PaneScroll::lineRight), 0), Result::ok);
}

TEST_F(Panes, AskTheirCallbacks) {
  // A function pointer can't carry captures, so the callback records into a static vector. It is
  // cleared because a static outlives a repeated run of the test.
  static std::vector<std::array<int, 4>> calls;
  calls.clear();
  const PaneScrollCallback<int32_t> callback = [](YcHandle, int32_t data, ScrollPhase phase,
                                                  ScrollAxis axis, PaneScroll, int32_t from,
                                                  int32_t to) {
    calls.push_back({int(phase), int(axis), from, to});
    return data;
  };
  check(
      paneSetPtrAttr(client, pane, PaneAttr::scrollCallback, reinterpret_cast<int64_t>(callback)));
  // This move goes unrecorded, as callbacks are not enabled until the next line; it merely sets
  // the 220 from which the first recorded step starts.
  check(scroll(PaneScroll::topTo, 220));
  check(pane.trySet(PaneAttr::callbacksEnabled, 1));
  check(scroll(PaneScroll::topTo, 440));
  check(pane.trySet(PaneAttr::scrollData, 7));
  // The callback returns the 7 it was given as data. In the first phase, 31, that stops the
  // scroll: the 7 becomes the result, the top stays at 440 and no call with phase 32 follows.
  EXPECT_EQ(scroll(PaneScroll::topTo, 660), 7);
  EXPECT_EQ(pane.read(PaneAttr::top).number, 440);
  EXPECT_EQ(calls, (decltype(calls){{31, 2, 220, 440}, {32, 2, 220, 440}, {31, 2, 440, 660}}));
}

TEST_F(Panes, TraceTheirSteps) {
  const ScratchFolder folder;
  const auto before = std::filesystem::current_path();
  // The trace goes to panes.ctr in the current directory, so the test moves into a scratch folder.
  // The old content put there shows that tracing starts the file afresh and doesn't append.
  std::filesystem::current_path(folder.path());
  folder.write("panes.ctr", "old");
  addBars();
  check(pane.trySet(PaneAttr::traced, 1));
  check(scroll(PaneScroll::lineDown));
  std::filesystem::current_path(before);
  EXPECT_TRUE(folder.read("panes.ctr").starts_with("paneScroll\n  mode, start, end"));
  EXPECT_NE(folder.read("panes.ctr").find("paneScrollTo 2\n"), std::string::npos);
}

}  // namespace
}  // namespace support
