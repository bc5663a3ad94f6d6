// A user without a plan, and an application that refuses, throws and deletes when it likes.
#include <random>
#include <stdexcept>

#include "app/interaction/editing/in_place_editor.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/document/project.h"
#include "support/interaction/full_scene.h"
#include "wrapper/chart.h"
#include "wrapper/collections.h"
#include "wrapper/nodes.h"

namespace support {
namespace {

using namespace gantt;

// Draws its decisions from one seeded generator, so a run can be repeated with the same seed. One
// more or one less draw anywhere changes what follows. The handlers draw from it as well, so the
// course also depends on which events the chart raises.
class Monkey : public User {
 public:
  Monkey(unsigned seed, const std::string& configuration)
      : User(withEverything(configuration)), random_(seed) {
    // A generic lambda, as the events have different arguments but share a ReturnStatus.
    const auto answer = [this](auto& args) { interfere(args.ReturnStatus); };
    chart.YcNodeModifying(answer);
    chart.YcNodeCreating(answer);
    chart.YcLinkCreating(answer);
    chart.YcLinkDeleting(answer);
    chart.YcDataRecordDeleting(answer);
    chart.YcGroupModifying(answer);
    chart.YcGroupsMarking(answer);
    chart.YcBoxModifying(answer);
    chart.YcBoxCreating(answer);
    chart.YcDateLineModifying(answer);
    chart.YcNodeLeftClicking(answer);
    chart.YcGroupLeftClicking(answer);
    chart.YcFieldSelecting(answer);
    chart.YcInPlaceEditorShowing(answer);
    chart.YcNodeResizeStarting([this](auto&) {
      if (oneIn(8)) deleteSomething();
    });
    chart.YcNodeModified([this](auto&) {
      // Counted so that the test can tell a busy run from one in which nothing happened.
      ++changes;
      if (oneIn(20)) deleteSomething();
    });
    chart.YcErrorOccurred([](auto&) {});
  }

  void act() {
    try {
      // One step in twelve is the application's. The exception that interfere throws has to come
      // through the chart to this place; a type that the catch does not match ends the test.
      oneIn(12) ? actAsApplication() : actAsUser();
    } catch (const std::domain_error&) {
    }
  }

  // Of the engine's objects.
  int countOf(app::Criterion kind) {
    // Searches the engine's own objects and not the public collections, so that the two can be
    // compared at the end. Plain nodes are looked up in the whole project, the other kinds in the
    // chart.
    return inside([&](auto&) {
      app::GfProject& project = control().project();
      app::GfSetCollection found(project);
      app::GfObjectSelector selector(project);
      kind == app::Criterion::plainNodes
          ? selector.lookIn(app::SelectorSource::project, &project)
          : selector.lookIn(app::SelectorSource::chart, &control().chart().getGfChart());
      selector.select(kind);
      return found.add(selector);
    });
  }

  int changes = 0;

 private:
  // Gives 0 to limit - 1, so the limit must be greater than zero.
  int below(int limit) { return static_cast<int>(random_() % limit); }
  bool oneIn(int chances) { return below(chances) == 0; }
  template <class T>
  T anyOf(std::initializer_list<T> values) {
    // A value named twice is twice as likely, which the callers use; the list must not be empty.
    return values.begin()[below(values.size())];
  }

  // Mostly where the bars and their table rows are.
  Point somewhere() {
    // One point in fifty may be anywhere from -32768 to 32767. Of the rest a sixth is spread over
    // the window, and the others hit one of six rows within 6 pixels of its middle, 63 + 30 * n.
    if (oneIn(50)) return {below(65536) - 32768, below(65536) - 32768};
    if (oneIn(6)) return {below(1000), below(500)};
    return {oneIn(5) ? below(200) : 430 + below(250), 63 + 30 * below(6) + below(13) - 6};
  }

  void actAsUser() {
    using enum app::KeyCode;
    const Keys keys{oneIn(8), oneIn(8)};
    const Point at = somewhere();
    // Numbers 9 to 13 have no case of their own, so five of fourteen steps are complete drags.
    switch (below(14)) {
      case 0:
        // Without a release the drag stays open, and the steps that follow run into it.
        return press(at, keys);
      case 1:
        return release(at, keys);
      case 2:
        return hover(at, keys);
      case 3:
        return click(at, keys);
      case 4:
        return click(at), click(at), typeSomething();
      case 5:
        return oneIn(2) ? rightClick(at) : doubleClick(at);
      case 6:
        return key(anyOf({escape, left, up, right, down, f2, f4}), keys);
      case 7:
        return key(anyOf({c, c, v, v, x}), {keys.shift, true});
      case 8:
        // Deletes something in the middle of a drag, possibly the very thing that is being
        // dragged.
        return press(at, keys), hover(somewhere(), keys), deleteSomething(), release(somewhere());
      default:
        return drag(at, somewhere(), keys, below(3));
    }
  }

  void typeSomething() {
    inside([&](app::RyMouseHandler& mouse) {
      app::RyInPlaceEditor& editor = mouse.getInPlaceEditor();
      // The clicks before may not have opened an editor, and then there is nothing to type into.
      if (editor.isOpen())
        editor.setCurrentFieldText(anyOf<app::TextView>({u"7", u"x", u"10.03.27"}));
    });
  }

  void actAsApplication() {
    using enum YcInteractionMode;
    // The arrow is chosen half of the time, since the other tools leave fewer chances to move a
    // bar.
    chart.SetInteractionMode(oneIn(2) ? ycArrow
                                      : anyOf({ycStamp, ycHammer, ycPencil, ycPencil, ycScissor,
                                               ycInsertCurvePoint, ycCreateBox}));
    chart.SetWorldViewVisible(oneIn(3));
    // Fills up to six nodes again, or the deletions would soon leave an empty chart. The number
    // keeps counting, so an ID does not come back after its node was deleted.
    while (chart.NodeCollection().Count() < 6) {
      const int number = ++inserted_, start = anyOf({1, 2, 8});
      chart.InsertNodeRecord({"n" + std::to_string(number), "New", march(start), march(start + 14),
                              10, 0, std::to_string(1000 + number), anyOf({"x", "y"})});
    }
    chart.EndLoading();
    chart.RenderPng();
  }

  // The three are drawn independently, so a handler may refuse, delete and throw in the same call.
  // Throwing comes last because it would skip the others.
  void interfere(YcReturnStatus& status) {
    if (oneIn(6)) status = YcReturnStatus::ycRetStatFalse;
    if (oneIn(10)) deleteSomething();
    if (oneIn(20)) throw std::domain_error("no");
  }

  void deleteSomething() {
    // The count is checked first, so that an empty collection is not asked for its first box.
    if (oneIn(6))
      return void(chart.BoxCollection().Count() > 0 &&
                  chart.BoxCollection().Remove(chart.BoxCollection().FirstBox().Name()));
    if (const YcLink link = chart.LinkCollection().FirstLink(); link && oneIn(4))
      return void(link.Delete());
    const std::vector<std::string> ids = rows();
    // Picks from the first five rows at most. The list is known to hold something here, which
    // below needs for its limit.
    if (!ids.empty()) chart.NodeByID(ids[below(std::min<int>(ids.size(), 5))]).Delete();
  }

  std::mt19937 random_;
  int inserted_ = 0;
};

enum class Rows { plain, groups, outline };
// The parameters are the arrangement of the rows, whether updates are live, and a configuration
// text.
class RandomInput : public testing::TestWithParam<std::tuple<Rows, bool, const char*>> {};

TEST_P(RandomInput, LeavesNothingBehind) {
  const auto [rows, live, configuration] = GetParam();
  // Another seed can be set from outside; without it the seed is 1, and an ordinary run repeats
  // the same steps.
  const char* const seed = std::getenv("GANTT_SEED");
  Monkey monkey(seed ? std::stoi(seed) : 1, configuration);
  YcGantt& chart = monkey.chart;
  chart.SetArrangement(YcArrangementType::ycArrangementTypeGroupwise);
  chart.SetGroupingField(0, kTeam);
  if (rows == Rows::outline) chart.SetArrangement(YcArrangementType::ycArrangementTypeHierarchical);
  chart.GroupNodes(rows != Rows::plain);
  if (live) monkey.useLiveUpdates();

  for (int step = 0; step < 600; ++step) monkey.act();
  // The last step may have left a drag open, which has to end before the checks.
  monkey.key(app::KeyCode::escape);
  EXPECT_GT(monkey.changes, 0);
  EXPECT_EQ(monkey.mouse().getRunningAction(), app::Action::none);
  // A link that was only on show during a drag and got left behind would make the engine's number
  // the greater one.
  EXPECT_EQ(monkey.countOf(app::Criterion::links), chart.LinkCollection().Count());
  // Grouping is taken back first, so that there is one row for each node and the numbers can be
  // compared.
  chart.GroupNodes(false);
  EXPECT_EQ(monkey.countOf(app::Criterion::plainNodes), chart.NodeCollection().Count());
  EXPECT_EQ(std::ssize(monkey.rows()), chart.NodeCollection().Count());
  EXPECT_EQ(monkey.countOf(app::Criterion::phantoms), 0);
}

// Three arrangements, each with and without live updates, make six runs.
INSTANTIATE_TEST_SUITE_P(, RandomInput,
                         testing::Combine(testing::Values(Rows::plain, Rows::groups, Rows::outline),
                                          testing::Bool(), testing::Values("")));
// Two more runs use the configuration kInHours, both with live updates.
INSTANTIATE_TEST_SUITE_P(InHours, RandomInput,
                         testing::Combine(testing::Values(Rows::plain, Rows::outline),
                                          testing::Values(true), testing::Values(kInHours)));

}  // namespace
}  // namespace support
