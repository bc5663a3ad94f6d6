// What somebody looks at stays where it is in his window, whatever happens to the plan, until he
// scrolls or it goes.

#include <gtest/gtest.h>

#include <algorithm>
#include <functional>
#include <map>
#include <nlohmann/json.hpp>
#include <set>

#include "support/control/random_changes.h"

namespace support {
namespace {

using namespace gantt;
using enum YcComponentType;

constexpr int kRowHeight = 30;
// A bar placed at 9 thus has its row flush with the upper edge of the view. Placed at -10, its row
// starts at -19 and is cut off there.
constexpr int kAboveBar = 9;  // in its row

// The tasks of phase "3" are "3.1" to "3.9", by their first codes.
class Window {
 public:
  // Makes 30 phases, each followed by nine tasks: i = 0 gives "1", i = 141 gives "15.1" on day 21
  // and i = 299 gives "30.9". The days start again after 40, so no task made here ends after day
  // 44.
  explicit Window(const YcConfigurationStorage& look = testLook()) : chart(look) {
    chart.SetSize(900, 400);
    for (int i = 0; i < 300; ++i) {
      const std::string phase = std::to_string(i / 10 + 1);
      insert(i % 10 ? phase + '.' + std::to_string(i % 10) : phase, i % 40);
    }
    chart.EndLoading();
    chart.GroupNodes(true);
  }

  // Each fifth task is a milestone.
  void insert(const std::string& code, int day) {
    const int length = code.ends_with(".5") ? 0 : 5;
    // The code serves as ID and as the last field too. A test that writes another kCode moves the
    // task, but still finds it by its first code.
    chart.InsertNodeRecord(
        {code, "Task " + code, march(day), march(day + length), length, 0, code});
  }
  // An empty phase stands for all groups. A phase that no group has for its ID changes nothing.
  void fold(const std::string& phase, bool on) {
    for (const YcGroup& group : chart.GroupCollection())
      if (phase.empty() || group.ID() == phase) group.SetCollapsed(on);
  }
  void filter(const char* name) {
    chart.SetDataFilter(name ? chart.FilterCollection().FilterByName(name) : YcFilter());
  }
  void scrollTo(const std::string& task, YcPoint place) {
    chart.NodeByID(task).SetPositionInView(YcViewReferencePoint::ycVRPTopLeft,
                                           YcNodeReferencePoint::ycNRPTopLeft, place.X, place.Y);
  }
  void scrollBy(int lines) {
    // Pane 6 with vertical set is the scroll bar whose position isAtAnEnd reads from the reply.
    chart.HandleRequest({{chart.ID() + ".cmd", "scroll"},
                         {chart.ID() + ".pane", "6"},
                         {chart.ID() + ".vertical", "1"},
                         {chart.ID() + ".lines", std::to_string(lines)}});
  }

  // Nothing for a task that has no row of its own.
  std::optional<YcPoint> placeOf(const YcNode& task) {
    YcGroup phase = task.SuperGroup();
    // A phase is a task too, and its group bears its ID. That group is passed over, since a folded
    // phase keeps its own row: with "15" folded, "15" has a place and "15.1" has none.
    if (phase && phase.ID() == task.ID()) phase = phase.SuperGroup();
    for (; phase; phase = phase.SuperGroup())
      if (phase.Collapsed()) return {};
    return task.GetPositionInView(YcViewReferencePoint::ycVRPTopLeft,
                                  YcNodeReferencePoint::ycNRPTopLeft);
  }
  // A task without a row gets a place far from those that the tests expect, so that comparing it
  // with one of them fails.
  YcPoint placeOf(const std::string& task) {
    return placeOf(chart.NodeByID(task)).value_or(YcPoint{-9999, -9999});
  }

  YcGantt chart;
};

TEST(PlaceInView, StaysWhileRowsComeAndGo) {
  Window window;
  // The cases share one window and must run in this order: phase "3" is folded before it is
  // unfolded, and "15.1" and then "15.2" have left phase "15" before it is folded itself.
  const struct {
    const char* what;
    const char* stays;
    std::function<void()> change;
  } cases[] = {
      {"tasks are added above", "15.1", [&] { window.insert("2.10", 1), window.insert("31", 1); }},
      {"a phase above is folded", "15.1", [&] { window.fold("3", true); }},
      {"it is unfolded", "15.1", [&] { window.fold("3", false); }},
      {"a phase in view is folded", "15.1", [&] { window.fold("16", true); }},
      {"the first row is deleted", "15.2", [&] { window.chart.NodeByID("15.1").Delete(); }},
      {"the first row moves away", "15.3",
       [&] { window.chart.NodeByID("15.2").SetDataField(kCode, "1.1"); }},
      {"a phase that is half in view is folded", "15", [&] { window.fold("15", true); }},
  };
  window.scrollTo("15.1", {50, -10});
  for (const auto& [what, stays, change] : cases) {
    // Measured anew for each case, so that the pixel of tolerance covers one change and not the
    // sum of all before it.
    const int before = window.placeOf(stays).Y;
    change();
    EXPECT_NEAR(window.placeOf(stays).Y, before, 1) << what;
  }
}

TEST(PlaceInView, IsKeptFromWithinARunOfChanges) {
  Window window;
  window.chart.SuspendUpdate(true);
  for (const char* const task : {"2.10", "2.11", "2.12"}) window.insert(task, 1);
  // Asked for after rows were added above and before updates go on, so the place has to hold among
  // the new rows.
  window.scrollTo("15.1", {50, kAboveBar});
  window.chart.SuspendUpdate(false);
  EXPECT_NEAR(window.placeOf("15.1").Y, kAboveBar, 1);

  window.chart.GroupNodes(false);
  window.chart.SuspendUpdate(true);  // while another plan is loaded
  for (int phase = 1; phase <= 30; ++phase) {
    window.chart.DeleteNodeRecord({std::to_string(phase)});
    for (int i = 1; i <= 9; ++i)
      window.chart.DeleteNodeRecord({std::to_string(phase) + '.' + std::to_string(i)});
  }
  for (int i = 100; i < 300; ++i) window.insert(std::to_string(i), 1);
  window.scrollTo("200", {50, 100});
  window.chart.SuspendUpdate(false);
  EXPECT_NEAR(window.placeOf("200").Y, 100, kAboveBar + 1);
}

TEST(PlaceInView, IsTheDateThatWasAskedForWithItsScale) {
  // How much lies between SuspendUpdate(true) and SuspendUpdate(false): nothing, the change of
  // scale with the scrolling, or also the change back.
  enum class Run { none, whileAsking, toTheEnd };
  const auto look = [](Run run, const char* before, const char* after) {
    Window window{YcConfigurationStorage()};
    YcGantt& chart = window.chart;
    const auto showScale = [&](const char* name) {
      chart.TimeScaleCollection().SetActive(chart.TimeScaleCollection().TimeScaleByName(name));
    };
    // The other tasks end by day 44. This one stretches the plan beyond day 200, which is to come
    // to the left edge.
    window.insert("late", 300);
    showScale(before);
    chart.RenderPng();
    if (run != Run::none) chart.SuspendUpdate(true);
    showScale(after);
    chart.ScrollToDate(march(200), YcHorizontalAlignment::ycLeftAligned);
    if (run == Run::whileAsking) chart.SuspendUpdate(false);
    const std::string picture = run == Run::toTheEnd ? "" : chart.RenderPng();
    showScale(before);
    if (run == Run::toTheEnd) chart.SuspendUpdate(false);
    return std::pair(picture, chart.RenderPng());
  };
  for (const auto& [before, after] :
       {std::pair("Days", "Hours"), std::pair("Hours", "Days"), std::pair("Months", "Days")}) {
    const auto [single, singleBack] = look(Run::none, before, after);
    const auto [run, runBack] = look(Run::whileAsking, before, after);
    // The pictures without a run are the measure: the date has to be reached at the new scale,
    // whether the two calls take effect one by one or together, and going back must end alike too.
    EXPECT_TRUE(areSame(run, single)) << after;
    EXPECT_TRUE(areSame(runBack, singleBack)) << after << ", then " << before;
    EXPECT_TRUE(areSame(look(Run::toTheEnd, before, after).second, singleBack)) << "in one run";
  }
}

TEST(PlaceInView, IsThatOfThePhaseWhoseTasksAreFolded) {
  Window window;
  window.chart.SetSize(900, 120);
  window.scrollTo("15.1", {50, kAboveBar});
  // Folding all phases takes the row of "15.1" away. Its phase has to stand where it stood, though
  // the 14 phases above have lost nine rows each, which is 126 rows or 3780 pixels.
  window.fold("", true);
  EXPECT_NEAR(window.placeOf("15").Y, kAboveBar, 1);
}

TEST(PlaceInView, ReturnsOnceNoMorePhasesAreFolded) {
  // With isSeenBetween the view is laid out after each single fold, without it only once all are
  // done. "30.9" is the last row of the plan, where folding leaves nothing below to fill the view.
  const struct {
    const char* task;
    int first, last;
    bool isSeenBetween;
  } cases[] = {{"15.1", 1, 30, true}, {"15.1", 1, 30, false}, {"30.9", 30, 30, true}};
  for (const auto& [task, first, last, isSeenBetween] : cases) {
    Window window;
    window.scrollTo(task, {50, 60});
    const YcPoint before = window.placeOf(task);
    for (const bool on : {true, false}) {
      for (int phase = first; phase <= last; ++phase) {
        window.fold(std::to_string(phase), on);
        if (isSeenBetween) window.chart.RenderPng();
      }
      window.chart.RenderPng();
    }
    EXPECT_EQ(window.placeOf(task), before) << task;
  }
}

TEST(PlaceInView, IsThatOfAHighRowThatIsFolded) {
  Window window;
  const YcGroup phase = window.chart.NodeByID("15").SuperGroup();
  phase.SetNodesArrangedInOneRow(true);
  phase.SetNodesOptimized(true);
  // The row of "16" starts at 40 - 9 = 31, so the lower end of the high row above fills the first
  // 31 pixels. Folded, that row is only 30 high; with its top at the edge, the bar of "16" comes
  // to 30 + 9 = 39.
  window.scrollTo("16", {50, 40});
  phase.SetCollapsed(true);
  EXPECT_NEAR(window.placeOf("16").Y, kRowHeight + kAboveBar, 1) << "the row below it";
}

TEST(PlaceInView, ReturnsWithTheSizeOfTheWindow) {
  Window window;
  window.scrollTo("28.1", {50, kAboveBar});
  const YcPoint before = window.placeOf("28.1");
  // 300 rows of 30 pixels need 9000, at a tenth of the scale about 900. In the large window all
  // are in view and nothing is left to scroll, so the place of "28.1" has to be remembered apart
  // from the scroll position.
  window.chart.SetZoomFactor(10);
  window.chart.RenderPng();
  window.chart.SetSize(900, 9000);
  window.chart.RenderPng();
  window.chart.SetZoomFactor(100);
  window.chart.SetSize(900, 400);
  EXPECT_EQ(window.placeOf("28.1"), before);

  window.chart.SetZoomFactor(10);
  window.chart.SetSize(900, 9000);
  // Moves nothing that could be seen, yet counts as scrolling: afterwards "1" has to be at the top
  // and not "28.1".
  window.scrollTo("1", {50, kAboveBar});
  window.chart.SetZoomFactor(100);
  window.chart.SetSize(900, 400);
  EXPECT_NEAR(window.placeOf("1").Y, kAboveBar, 1) << "it was asked for while all was in view";
}

TEST(PlaceInView, ReturnsWhenAllThatHasChangedItIsUndone) {
  Window window{YcConfigurationStorage()};
  YcGantt& chart = window.chart;
  const auto showScale = [&](const char* name) {
    chart.TimeScaleCollection().SetActive(chart.TimeScaleCollection().TimeScaleByName(name));
  };
  const YcHistogram load = chart.HistogramCollection().HistogramByName("Load");
  // It leaves the phases, so that they can be unfolded meanwhile.
  require(chart.FilterCollection().Add("Work"), kDuration, YcOperator::ycIntGreater, "0");
  // Each undo sets the value of the start and not the one that its change found, so undoing works
  // in any order. Of two window sizes, the first undo already restores the start and the second
  // repeats it.
  const struct {
    std::string what;
    std::function<void()> change, undo;
  } changes[] = {
      {"months", [&] { showScale("Months"); }, [&] { showScale("Days"); }},
      {"a large window", [&] { chart.SetSize(3000, 9500); }, [&] { chart.SetSize(900, 400); }},
      {"a small window", [&] { chart.SetSize(500, 250); }, [&] { chart.SetSize(900, 400); }},
      {"a small scale", [&] { chart.SetZoomFactor(50); }, [&] { chart.SetZoomFactor(100); }},
      {"a large scale", [&] { chart.SetZoomFactor(250); }, [&] { chart.SetZoomFactor(100); }},
      {"a fold", [&] { window.fold("3", true); }, [&] { window.fold("3", false); }},
      {"all folds", [&] { window.fold("", true); }, [&] { window.fold("", false); }},
      {"a filter", [&] { window.filter("Work"); }, [&] { window.filter(nullptr); }},
      {"a histogram", [&] { load.SetVisible(true); }, [&] { load.SetVisible(false); }},
      {"no outline", [&] { chart.GroupNodes(false); }, [&] { chart.GroupNodes(true); }},
  };
  window.scrollTo("15.1", {50, 60});
  chart.RenderPng();
  // Taken once. All 180 rounds, ten changes with nine others in two orders of undoing, run on the
  // same window, so a drift too small for one round would add up and show.
  const YcPoint before = window.placeOf("15.1");
  for (const auto& first : changes) {
    for (const auto& second : changes) {
      for (const bool isFirstUndoneFirst : {false, true}) {
        if (&first == &second) continue;
        // True undoes the changes in the order in which they were made, false in the reverse
        // order. Here last is the one whose undo comes first.
        const auto& [last, next] =
            isFirstUndoneFirst ? std::tie(first, second) : std::tie(second, first);
        for (const auto* const step : {&first.change, &second.change, &last.undo, &next.undo}) {
          (*step)();
          window.placeOf("15");  // lays out the view
        }
        const YcPoint after = window.placeOf("15.1");
        ASSERT_NEAR(after.X, before.X, 1) << first.what << ", " << second.what;
        ASSERT_NEAR(after.Y, before.Y, 1) << first.what << ", " << second.what;
      }
    }
  }
}

TEST(PlaceInView, StaysWhileRowsGoBehindAPrintPreview) {
  Window window;
  window.scrollTo("15.1", {50, kAboveBar});
  // The first call changes the plan while the preview is open and returns an empty input; each
  // later call returns none. "14.9" lies above "15.1", which would move up by a row if the view
  // did not follow.
  window.chart.SetInputSource([&, isFirst = true](auto) mutable -> std::optional<YcInput> {
    if (!std::exchange(isFirst, false)) return {};
    window.chart.NodeByID("14.9").Delete();
    window.chart.ScrollToDate(march(30), YcHorizontalAlignment::ycLeftAligned);
    return YcInput{};
  });
  window.chart.OpenPrintPreview();
  EXPECT_NEAR(window.placeOf("15.1").Y, kAboveBar, 1);
}

TEST(PlaceInView, ReturnsWithTheTableThatLeftItsRoomToTheDiagram) {
  Window window;
  window.scrollTo("30.9", {50, kAboveBar});
  window.chart.ScrollToDate(march(60), YcHorizontalAlignment::ycRightAligned);
  const std::string before = window.chart.RenderPng();
  const YcTable table = window.chart.TableCollection().Active();
  table.SetVisible(false);
  window.chart.RenderPng();
  // The same date is asked for after each change of the table, so a difference in the pictures
  // points to the rows. Further down nobody scrolls, and the dates have to return by themselves.
  window.chart.ScrollToDate(march(60), YcHorizontalAlignment::ycRightAligned);
  table.SetVisible(true);
  window.chart.ScrollToDate(march(60), YcHorizontalAlignment::ycRightAligned);
  EXPECT_TRUE(areSame(window.chart.RenderPng(), before)) << "the rows";

  table.SetVisible(false);
  window.chart.RenderPng();
  table.SetVisible(true);
  EXPECT_TRUE(areSame(window.chart.RenderPng(), before)) << "the dates";
}

TEST(PlaceInView, ReturnsOnceAFilterIsLifted) {
  Window window;
  window.chart.InsertNodeRecord({"late", "Task", march(300), march(305), 5, 0, "31"});
  window.scrollTo("15.1", {50, -10});
  window.chart.ScrollToDate(march(280), YcHorizontalAlignment::ycLeftAligned);
  const YcPoint before = window.placeOf("15.1");
  const auto lookThrough = [&](const char* filter) {
    window.filter(filter);
    window.chart.RenderPng();
  };
  lookThrough("Milestones");
  // One filter follows another, and the place to return to is that from before the first.
  lookThrough("Summaries");
  lookThrough(nullptr);
  EXPECT_EQ(window.placeOf("15.1"), before);

  lookThrough("Milestones");
  // This task has a length of 0 and keeps its row among the milestones, so it can be scrolled to
  // while the filter is set.
  window.scrollTo("10.5", {50, kAboveBar});
  lookThrough(nullptr);
  EXPECT_NEAR(window.placeOf("10.5").Y, kAboveBar, 1) << "he has scrolled since";
}

TEST(PlaceInView, ReturnsOnceASearchIsOver) {
  Window window;
  const YcFilter search = window.chart.FilterCollection().Add("Search");
  const YcFilterSubCondition name = search.AddSubCondition(-1);
  name.SetDataFieldIndex(1);
  name.SetOperator(YcOperator::ycStringEqual);
  const auto lookFor = [&](const char* text) {
    // The filter stays set and only what it compares with changes, so no call of SetDataFilter
    // marks the start or the end of a search.
    name.SetComparisonValueAsString(text);
    window.chart.RenderPng();
  };
  lookFor("\"*\"");
  window.filter("Search");
  window.scrollTo("15.1", {50, kAboveBar});
  const YcPoint before = window.placeOf("15.1");
  // Leaves "2", "20" to "29" and their tasks, then only phase "27". "15.1" is in neither, so its
  // place has to outlast both.
  lookFor("\"Task 2*\"");
  lookFor("\"Task 27*\"");
  lookFor("\"*\"");
  EXPECT_EQ(window.placeOf("15.1"), before);
}

// What somebody sees, and which of it has been moved since.
struct Sight {
  // By the pixel of the bar's upper edge. The map keeps them from top to bottom, which findFault
  // relies on to try the uppermost first.
  std::map<int, std::string> rows;
  std::set<std::string> moved;
};

Sight lookAt(Window& window) {
  Sight sight;
  const int height = window.chart.ComponentRect(ycDiagramComponent).Height();
  for (const YcNode& node : window.chart.NodeCollection()) {
    const std::optional<YcPoint> place = window.placeOf(node);
    if (place && place->Y > -kRowHeight && place->Y < height) sight.rows[place->Y] = node.ID();
  }
  return sight;
}

bool isAtAnEnd(Window& window) {
  const auto reply = nlohmann::json::parse(window.chart.HandleRequest({}));
  // At the top, or with at most one step left below: with a max of 300 and a page of 13, position
  // 286 counts, as 286 + 13 = 299. Without such a bar there is nothing to scroll, which counts as
  // an end too.
  for (const auto& bar : reply["scrollBars"]) {
    const int position = bar["position"], page = bar["page"], length = bar["max"];
    if (bar["pane"] == 6 && bar["vertical"]) return position == 0 || position + page >= length - 1;
  }
  return true;
}

// The first row that is still there decides, unless the plan ends too early for that. Of one that
// is half in view, this doesn't know whether it is.
std::string findFault(Window& window, const Sight& before) {
  for (const auto& [y, id] : before.rows) {
    const YcNode node = window.chart.NodeByID(id);
    const std::optional<YcPoint> place = node ? window.placeOf(node) : std::nullopt;
    // Deleted, folded, filtered out or moved, a row can't tell whether the view has held still, so
    // the next one down is asked.
    if (!place || before.moved.contains(id)) continue;
    if (std::abs(place->Y - y) <= 1 || isAtAnEnd(window)) return "";
    if (y < 0) continue;
    return id + " goes from " + std::to_string(y) + " to " + std::to_string(place->Y);
  }
  // An empty sight ends here as well. That is how the test below waives the check for someone
  // whose view may move.
  return "";
}

// Two people work on one plan, each with a window of his own.
TEST(PlaceInView, MovesOnlyWithTheOneWhoScrolls) {
  struct Person : Window {
    Sight sight;
    // What has to be in place again once the filter is lifted. None if there is no filter or he
    // has scrolled since.
    std::optional<Sight> beforeFilter;
    bool isFiltered = false;
  };
  Person people[2];
  std::mt19937 dice(1);
  const auto upTo = [&](int last) { return static_cast<int>(dice() % (last + 1)); };
  for (int step = 0; step < 300; ++step) {
    for (Person& person : people) person.sight = lookAt(person);
    Person& one = people[upTo(1)];
    const YcNodeCollection tasks = one.chart.NodeCollection();
    const YcNode node = *std::next(tasks.begin(), upTo(tasks.Count() - 1));
    const std::string task = node.ID();
    const std::string phase = std::to_string(1 + upTo(29));
    const std::string place = phase + '.' + std::to_string(1 + upTo(9));
    const char* what = "";
    switch (upTo(8)) {
      case 0:
      case 1:
        what = "scrolls";
        one.scrollBy(upTo(60) - 30);
        if (lookAt(one).rows != one.sight.rows) one.beforeFilter.reset();
        one.sight = {};
        break;
      case 2:
      case 3:
        what = "folds";
        one.fold(phase, upTo(1));
        break;
      case 4:
        what = "filters";
        one.isFiltered = !one.isFiltered;
        // It may have had no room for the place that he has chosen.
        if (!one.isFiltered && isAtAnEnd(one)) one.sight = {};
        one.filter(one.isFiltered ? "Milestones" : nullptr);
        if (one.isFiltered) {
          one.beforeFilter = one.sight;
        } else if (one.beforeFilter) {
          one.sight = *std::exchange(one.beforeFilter, std::nullopt);
        }
        break;
      case 5:
        what = "zooms";
        one.chart.SetZoomFactor(50 + upTo(100));
        one.sight = {};
        // Empty rather than none: lifting the filter then compares nothing, while with none it
        // would compare the filtered view.
        if (one.beforeFilter) one.beforeFilter = Sight();  // in other pixels
        break;
      case 6:
        what = "inserts";
        for (Person& person : people)
          person.chart.InsertNodeRecord(
              {"new " + std::to_string(step), "New", march(1), march(6), 5, 0, place});
        break;
      case 7:
        what = "deletes";
        for (Person& person : people) person.chart.NodeByID(task).Delete();
        break;
      case 8:
        what = "moves";
        for (Person& person : people) {
          person.sight.moved.insert(task);
          // The place from before the filter is checked only when it is lifted, and by then this
          // row is elsewhere.
          if (person.beforeFilter) person.beforeFilter->moved.insert(task);
          person.chart.NodeByID(task).SetDataField(kCode, place);
        }
        break;
    }
    for (Person& person : people) {
      const std::string fault = findFault(person, person.sight);
      ASSERT_EQ(fault, "") << "step " << step << ": " << (&person == &one ? "he " : "another ")
                           << what << ' ' << task << ' ' << place;
    }
  }
}

}  // namespace
}  // namespace support
