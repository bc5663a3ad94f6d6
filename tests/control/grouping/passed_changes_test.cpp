/*
 * Checks that a plan keeps a consistent outline however its tasks are changed: through handles,
 * whole records, direct writing, dragging, keys or event handlers. plan() builds nine tasks from a
 * Structure, a test changes them, and outlineOf() turns the result into one line of text to
 * compare. The first two tests draw their changes from a seeded generator in Visitor, so that a
 * failure can be repeated from its seed; the later ones apply named changes and compare with a
 * known outline. Changes between SuspendUpdate(true) and SuspendUpdate(false) form one run, for
 * which the expected codes can differ from those of single changes.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <functional>
#include <map>
#include <random>

#include "team_plan.h"

// Several visitors look at one plan, each in a control of his own: what one changes is passed on to
// the others.
namespace support {
namespace {

using namespace gantt;

using Records = std::map<std::string, FieldValues>;

// Copies the data of each node, also of those that a filter hides, so that a later change of the
// chart leaves the copy alone. The map sorts by ID as text, which is the order of numbers only
// while all IDs have the same length.
Records recordsOf(const YcGantt& chart) {
  Records records;
  for (const YcNode& node : chart.NodeCollection()) records[node.ID()] = node.AllData();
  return records;
}

// Gives "10=1 11=1.1 " with a space after each entry, which the expected texts must have too. A
// node without a text in the field gives "11= ", so that top tasks in a plan with parents show
// nothing behind the sign.
std::string outlineOf(const YcGantt& chart) {
  std::string text;
  for (const auto& [id, values] : recordsOf(chart)) {
    const auto* const value = std::get_if<std::string>(&values[kCode]);
    text += id + "=" + (value ? *value : "") + " ";
  }
  return text;
}

// How the data tell who is below whom: by codes such as "1.2", or by the IDs of parents.
struct Structure {
  // Goes behind the [Grouping] section in plan(), so it may open sections of its own.
  const char* settings;
  std::array<const char*, 9> values;  // of the nodes "10" to "18"
  // Also serves as an index: false picks the first entry of places and rows in the test of direct
  // writing, true the second.
  bool namesParents;
};
// Both describe the same tree: 11 and 12 below 10, 13 below 12, 16 and 17 below 15, with 14 and 18
// alone at the top. An empty parent stands for a place at the top.
constexpr Structure kStructures[] = {
    {"", {"1", "1.1", "1.2", "1.2.1", "2", "3", "3.1", "3.2", "4"}, false},
    {"[Parameter]\nStructureType=PARENT-CHILD\n"
     "[EncryptedDataFieldIDs]\nWBSParentNodeFieldID=6\nWBSChildNodeFieldID=0\n",
     {"", "10", "10", "12", "", "", "15", "15", ""},
     true},
};

// Every third node is done.
YcGantt plan(const Structure& structure = kStructures[0]) {
  YcGantt chart(testLookWith(std::string("[Grouping]\nGroupingOn=YES\n") + structure.settings));
  for (int id = 10; const char* value : structure.values) {
    // 12, 15 and 18 get 100. A filter up to "99" thus hides one child, one phase and the last
    // task.
    const int done = id % 3 == 0 ? 100 : 0;
    chart.InsertNodeRecord({std::to_string(id), "", march(id), march(id + 2), 2, done, value, ""});
    ++id;
  }
  chart.EndLoading();
  return chart;
}

// "100" lets all nodes of plan() pass, "99" hides those that are done, and "-1" hides all, as no
// node has less than 0. Hidden nodes stay in NodeCollection(), so outlineOf() still lists them.
void showOnlyDoneUpTo(YcGantt& chart, const char* percent) {
  const YcFilter filter = chart.FilterCollection().Add("Open");
  require(filter, kDone, YcOperator::ycIntLessOrEqual, percent);
  chart.SetDataFilter(filter);
}

// Presses on the centre of one bar and releases 6 above the centre of the other, so that the drop
// counts as before the target and not on it. Both bars need a position in the view, as value() is
// taken without a check.
void dragAbove(YcGantt& chart, const std::string& id, const std::string& target) {
  const YcRect diagram = chart.ComponentRect(YcComponentType::ycDiagramComponent);
  const auto barOf = [&](const std::string& task) {
    return chart.NodeByID(task)
        .GetPositionInView(YcViewReferencePoint::ycVRPTopLeft,
                           YcNodeReferencePoint::ycNRPCenterCenter)
        .value();
  };
  // Taken once from the dragged bar and used for both requests: the drag is purely vertical and
  // leaves the dates alone.
  const std::string x = std::to_string(diagram.Left + barOf(id).X);
  const auto post = [&](const char* command, int y) {
    chart.HandleRequest({{"gantt.cmd", command}, {"gantt.x", x}, {"gantt.y", std::to_string(y)}});
  };
  post("mouseldown", diagram.Top + barOf(id).Y);
  post("mouselup", diagram.Top + barOf(target).Y - 6);
}

// One user with a chart and a random generator of his own. Two visitors with the same seed and
// structure make the same changes as long as both draw equally often, so a draw that depends on
// what is visible would part them.
class Visitor {
 public:
  // Keeps only a reference to the structure, which must outlive the visitor.
  Visitor(const Structure& structure, unsigned seed)
      : chart(plan(structure)), structure_(structure), random_(seed) {}

  YcGantt chart{testLook()};

  static constexpr int kSteps = 2;  // the first kinds of change: to the right and to the left
  // Makes one random change. With firstKind 0 the kinds run from 0 to 7, with kSteps from 2 to 7,
  // which leaves out the steps to the right and left. 6 and 7 both end in the default, so a new
  // task is twice as likely as any other kind.
  void change(int firstKind = 0) {
    // Deletions can empty the plan, and any() would then divide by zero.
    if (chart.NodeCollection().Count() == 0) return;
    const YcNode node = any();
    switch (firstKind + random_() % (8 - firstKind)) {
      case 0:
        node.OutlineIndent();
        break;
      case 1:
        node.OutlineOutdent();
        break;
      case 2:
        node.Delete();
        break;
      case 3:
        // The value comes from a node drawn at random, so it is mostly in use already, and a task
        // may even be told to stand below itself or below one of its own children.
        node.SetDataField(kCode, anyValue());
        node.Update();
        break;
      case 4:
        node.SetDataField(kDone, random_() % 2 ? 100 : 0);
        node.Update();
        break;
      case 5:
        chart.SetDirectDataWritingModeEnabled(true);
        node.SetDataField(kCode, anyValue());
        node.Update();
        // Turned off again, or the later changes of this visitor would be written directly as
        // well.
        chart.SetDirectDataWritingModeEnabled(false);
        break;
      default:
        // An ID that the chart doesn't know makes UpdateNodeRecord add a task, here at a place
        // that another one may hold.
        chart.UpdateNodeRecord(
            {std::to_string(++lastId_), "", march(1), march(3), 2, 0, anyValue(), ""});
    }
  }

  void changeSeveral(int steps, bool inOneRun) {
    if (inOneRun) chart.SuspendUpdate(true);
    for (; steps > 0; --steps) change();
    if (inOneRun) chart.SuspendUpdate(false);
    // Comes after the run has ended and also closes the loading of tasks that the default kind has
    // added.
    chart.EndLoading();
  }

  // In any order, as they come from the net.
  void passOn(const Records& before, YcGantt& other) {
    // Finds the difference between the two states and writes it to the other chart as records. The
    // other chart thus learns what the data are now, but not which steps led there.
    std::vector<std::pair<std::string, FieldValues>> changed;
    const Records now = recordsOf(chart);
    for (const auto& [id, values] : before) {
      // Empty values mark a deletion. A node that exists has fields, so the two can't be confused.
      if (!now.contains(id)) changed.push_back({id, {}});
    }
    for (const auto& [id, values] : now) {
      // Besides the node that was changed, this catches those that the chart numbered anew because
      // of it.
      if (!before.contains(id) || before.at(id) != values) changed.push_back({id, values});
    }
    std::ranges::shuffle(changed, random_);
    // One run for all: within it a child may come before its parent, and two tasks may share a
    // code until the last record has arrived.
    other.SuspendUpdate(true);
    // The casts to void give both branches one type, as the two calls needn't return the same.
    for (const auto& [id, values] : changed)
      values.empty() ? void(other.DeleteNodeRecord({id})) : void(other.UpdateNodeRecord(values));
    other.SuspendUpdate(false);
  }

 private:
  // A value in the form that the structure expects: the ID of a possible parent, or the code of
  // some node.
  FieldValue anyValue() { return structure_.namesParents ? any().ID() : any().DataField(kCode); }
  // Needs at least one node. The collection also holds what a filter hides, so the draw doesn't
  // depend on the filter.
  YcNode any() {
    const YcNodeCollection nodes = chart.NodeCollection();
    return *std::next(nodes.begin(), random_() % nodes.Count());
  }

  const Structure& structure_;
  std::mt19937 random_;
  // New tasks start at "51", away from "10" to "18". With at most 36 changes per visitor in these
  // tests the IDs keep two digits.
  int lastId_ = 50;
};

// By codes, each of the two may have a filter. For other steps: --gtest_shuffle --gtest_repeat=100.
TEST(PassedChanges, OfAnOutlineGiveTheSameOutlineInEveryControl) {
  constexpr int kRuns = 20;
  // Without shuffling the seeds are 0 to 19. With it each random seed gets a block of its own,
  // such as 140 to 159 for 7, so that repeated runs don't try the same steps again.
  const int first = GTEST_FLAG_GET(shuffle) ? testing::UnitTest::GetInstance()->random_seed() : 0;
  for (int seed = first * kRuns; seed < (first + 1) * kRuns; ++seed) {
    const Structure& structure = kStructures[seed % std::size(kStructures)];
    Visitor visitor(structure, seed);
    YcGantt other = plan(structure);
    // Even seeds work with codes, and among them 0, 2, 4 and 6 go through the four cases: no
    // filter, one for the visitor, one for the other, one for both. Odd seeds work with parents
    // and have no filter.
    if (seed / 2 % 2 && !structure.namesParents) showOnlyDoneUpTo(visitor.chart, "99");
    if (seed / 4 % 2 && !structure.namesParents) showOnlyDoneUpTo(other, "99");
    for (int round = 0; round < 8; ++round) {
      // Must be read before the change, as passOn() compares against it.
      const Records before = recordsOf(visitor.chart);
      // One, two or three changes in turn, in one run in odd rounds. Round 1, for example, makes
      // two changes in a run, and round 3 a single one.
      visitor.changeSeveral(1 + round % 3, round % 2);
      visitor.passOn(before, other);
      // Stops at the first difference, because each round builds on the outline of the one before.
      ASSERT_EQ(outlineOf(other), outlineOf(visitor.chart))
          << "seed " << seed << " round " << round;
    }
  }
}

// Two visitors make the same changes, one of them behind a filter, and must end with the same
// data.
TEST(PassedChanges, MakeTheSameOfAPlanWhateverAFilterShowsOfIt) {
  for (unsigned seed = 0; seed < 24; ++seed) {
    const Structure& structure = kStructures[seed % std::size(kStructures)];
    Visitor all(structure, seed), some(structure, seed);
    // Seeds that divide by three hide the whole plan, the others only what is done.
    showOnlyDoneUpTo(some.chart, seed % 3 == 0 ? "-1" : "99");
    const YcFilter filter = some.chart.DataFilter();
    for (int step = 0; step < 12; ++step) {
      // Steps 4 and 9 work without the filter and the next step sets it again, so that changes
      // made in both states follow each other.
      some.chart.SetDataFilter(step % 5 == 4 ? YcFilter() : filter);
      const bool inOneRun = step % 3 == 0;
      for (Visitor* const visitor : {&all, &some}) {
        if (inOneRun) visitor->chart.SuspendUpdate(true);
        // Draws from 2 to 7 only, so neither visitor indents or outdents here.
        for (int i = 0; i < 3; ++i) visitor->change(Visitor::kSteps);
        if (inOneRun) visitor->chart.SuspendUpdate(false);
        visitor->chart.EndLoading();
        const YcCalendar calendar = visitor->chart.CalendarCollection().Active();
        // Steps 3, 7 and 11 add free days, in step 3 from the 11th to the 13th. They lie among the
        // dates of the plan, so tasks that are hidden have to be scheduled like the others.
        if (step % 4 == 3) calendar.AddNonWorkInterval(march(step + 8), march(step + 10));
        calendar.Update();
      }
      SCOPED_TRACE("seed " + std::to_string(seed) + " step " + std::to_string(step));
      ASSERT_EQ(outlineOf(some.chart), outlineOf(all.chart));
      // The outline comes first because it is readable when it differs. This covers the remaining
      // fields too, such as dates.
      ASSERT_TRUE(recordsOf(some.chart) == recordsOf(all.chart));
    }
  }
}

// Writes the whole record back with one field changed. "4.1" puts the task, which has children,
// below 18.
void changeCodeOfFirst(YcGantt& chart) {
  FieldValues values = chart.NodeByID("10").AllData();
  values[kCode] = "4.1";
  chart.UpdateNodeRecord(values);
}

// The same change by four ways and with four filters must move 11, 12 and 13 together with 10.
TEST(ChangedCode, TakesTheChildrenAlongThroughEveryDoorAndFilter) {
  const struct {
    const char* what;
    void (*change)(YcGantt&);
  } doors[] = {
      {"update", changeCodeOfFirst},
      {"handle",
       [](YcGantt& chart) {
         const YcNode first = chart.NodeByID("10");
         first.SetDataField(kCode, "4.1");
         first.Update();
       }},
      {"written directly",
       [](YcGantt& chart) {
         chart.SetDirectDataWritingModeEnabled(true);
         const YcNode first = chart.NodeByID("10");
         first.SetDataField(kCode, "4.1");
         first.Update();
       }},
      {"in a run",
       [](YcGantt& chart) {
         chart.SuspendUpdate(true);
         changeCodeOfFirst(chart);
         chart.SuspendUpdate(false);
       }},
  };
  // None, one that lets all pass, one that hides a child, and one that hides the parent as well.
  for (const char* const filter : {"", "100", "99", "-1"}) {
    for (const auto& door : doors) {
      YcGantt chart = plan();
      // An empty text means that no filter is set at all.
      if (*filter) showOnlyDoneUpTo(chart, filter);
      door.change(chart);
      // In a run the others keep their codes.
      const bool isNumbered = std::string(door.what) != "in a run";
      // Outside a run the gap closes: 10 leaves the top, so 14, 15 and 18 become 1, 2 and 3, and
      // 10 below 18 becomes 3.1. In a run 18 stays 4 and 10 gets the 4.1 that was written.
      EXPECT_EQ(outlineOf(chart),
                isNumbered ? "10=3.1 11=3.1.1 12=3.1.2 13=3.1.2.1 14=1 15=2 16=2.1 17=2.2 18=3 "
                           : "10=4.1 11=4.1.1 12=4.1.2 13=4.1.2.1 14=2 15=3 16=3.1 17=3.2 18=4 ")
          << door.what << ", filter " << filter;
    }
  }
}

// A program that numbers a plan anew writes one place after the other, so that two tasks have the
// same for a while.
TEST(ChangedOutline, HasThePlacesThatAreWrittenDirectlyTogether) {
  // The first row swaps the phases 1 and 3 with all that is below them: while 10 has got its "3",
  // 15 still has one too. The second puts 10 below 15 and 14 below 10.
  const std::array<const char*, 9> places[] = {
      {"3", "3.1", "3.2", "3.2.1", "2", "1", "1.1", "1.2", "4"},
      {"15", "10", "10", "12", "10", "", "15", "15", ""},
  };
  // The IDs from the top down without a space, so "151617..." is 15, 16, 17 and so on.
  const char* const rows[] = {"151617141011121318", "151011121314161718"};
  // Different ways to make the chart take up what was written; each must lead to the same result.
  const struct {
    const char* what;
    void (*follow)(YcGantt&);
  } ways[] = {
      {"one update", [](YcGantt& chart) { chart.NodeByID("18").Update(); }},
      {"an update for each",
       [](YcGantt& chart) {
         for (const YcNode& node : chart.NodeCollection()) node.Update();
       }},
      {"one update after the mode has ended",
       [](YcGantt& chart) {
         chart.SetDirectDataWritingModeEnabled(false);
         chart.NodeByID("18").Update();
       }},
      {"new groups", [](YcGantt& chart) { chart.GroupNodes(false), chart.GroupNodes(true); }},
      {"another change before",
       [](YcGantt& chart) {
         // The two steps cancel each other, but they make the chart work with the written places
         // before the update.
         chart.NodeByID("18").OutlineIndent();
         chart.NodeByID("18").OutlineOutdent();
         chart.NodeByID("18").Update();
       }},
  };
  for (const Structure& structure : kStructures) {
    for (const auto& way : ways) {
      YcGantt chart = plan(structure);
      chart.SetDirectDataWritingModeEnabled(true);
      const auto& written = places[structure.namesParents];
      // Writes all places without an update in between, since the chart must not judge a
      // half-finished outline.
      for (int id = 10; const char* place : written)
        chart.NodeByID(std::to_string(id++)).SetDataField(kCode, place);
      way.follow(chart);
      for (int id = 10; const char* place : written) {
        const FieldValue value = chart.NodeByID(std::to_string(id)).DataField(kCode);
        // An empty text that was written is expected back as a value that holds nothing, not as an
        // empty string.
        EXPECT_EQ(value, *place ? FieldValue(place) : FieldValue()) << way.what << ", " << id;
        ++id;
      }
      EXPECT_EQ(orderOf(chart), rows[structure.namesParents]) << way.what;
    }
  }
}

// The child takes the place of its phase, so that the last task stays where it is.
TEST(ChangedOutline, NumbersATaskWhoseStepIsRefusedAfterAHandlerHasDeletedAPhase) {
  YcGantt chart = plan();
  chart.GroupNodes(false);
  for (const YcNode& node : chart.NodeCollection()) node.Delete();
  // The IDs equal the codes, so the outline below shows old and new side by side. No task has the
  // code "4", so those with "4.2", "4.3" and "4.4" stand at the top.
  for (const char* const code : {"1", "4.2", "4.2.2", "4.3", "4.4"})
    chart.InsertNodeRecord({code, "Task", march(1), march(2), 1, 0, code});
  chart.EndLoading();
  chart.GroupNodes(true);
  chart.SetEventsSecurityCheck(false);
  chart.YcNodeModifying([&](auto& event) {
    // Removes the phase while the step of "4.4" is still undecided, and then refuses that step.
    chart.DeleteNodeRecord({"4.2"});
    event.ReturnStatus = YcReturnStatus::ycRetStatFalse;
  });
  EXPECT_FALSE(chart.NodeByID("4.4").OutlineIndent());
  // The refusal undoes only the step. The deletion stays and the plan is counted: "4.2.2" moves up
  // to second place, and "4.3" and "4.4" follow as 3 and 4.
  EXPECT_EQ(outlineOf(chart), "1=1 4.2.2=2 4.3=3 4.4=4 ");
}

// The codes have gaps on purpose. A chart that numbered them in spite of the refusal would show 1,
// 1.1, 2 and 3.
TEST(ChangedOutline, KeepsTheCodesThatItWasGivenWhenAMoveIsRefused) {
  const std::pair<const char*, std::function<void(YcGantt&)>> moves[] = {
      {"dragged", [](YcGantt& chart) { dragAbove(chart, "30", "20"); }},
      {"dragged out of its phase", [](YcGantt& chart) { dragAbove(chart, "10.10", "10"); }},
      {"indented", [](YcGantt& chart) { chart.NodeByID("30").OutlineIndent(); }},
      {"outdented", [](YcGantt& chart) { chart.NodeByID("10.10").OutlineOutdent(); }},
  };
  for (const auto& [what, move] : moves) {
    YcGantt chart(testLookWith(kOutline));
    for (const char* const code : {"10", "10.10", "20", "30"})
      chart.InsertNodeRecord({code, "Task", march(1), march(2), 1, 0, code});
    chart.EndLoading();
    int questions = 0;
    chart.YcNodeModifying([&](auto& event) {
      ++questions;
      event.ReturnStatus = YcReturnStatus::ycRetStatFalse;
    });
    move(chart);
    // Without this the test would also pass if the move had never begun, as the codes would be the
    // same.
    EXPECT_EQ(questions, 1) << what;
    EXPECT_EQ(outlineOf(chart), "10=10 10.10=10.10 20=20 30=30 ") << what;
  }
}

// While the application is asked, a record tells the place to which its task would go.
TEST(ChangedOutline, FindsTheParentOfANewTaskAlsoWhileThatIsAskedAbout) {
  // Each code lies directly below the task that is being moved: "1.1" belongs under 10, "1.2.1"
  // under 12 and "3.2" under 15. The parent must be found by its present place, not by the one it
  // is asked about.
  const struct {
    const char* what;
    void (*move)(YcGantt&);
    const char* code;
  } cases[] = {
      {"a phase is dragged", [](YcGantt& chart) { dragAbove(chart, "10", "17"); }, "1.1"},
      {"one in it is dragged", [](YcGantt& chart) { dragAbove(chart, "12", "10"); }, "1.2.1"},
      {"a phase is indented", [](YcGantt& chart) { chart.NodeByID("15").OutlineIndent(); }, "3.2"},
  };
  for (const auto& c : cases) {
    const auto insert = [&](YcGantt& chart) {
      chart.InsertNodeRecord({"19", "", march(1), march(3), 2, 0, c.code, ""});
      chart.EndLoading();
    };
    // One chart gets the new task in peace, the other in the middle of a move that is then
    // refused. Both must end alike.
    YcGantt expected = plan(), chart = plan();
    insert(expected);
    chart.SetVerticalNodeMovementAllowed(true);
    chart.YcNodeModifying([&](auto& event) {
      insert(chart);
      event.ReturnStatus = YcReturnStatus::ycRetStatFalse;
    });
    c.move(chart);
    EXPECT_EQ(outlineOf(chart), outlineOf(expected)) << c.what;
  }
}

// The handler gives the new copy of 18 the place of 17, which would push others on, and then
// refuses it. Neither the copy nor a shifted code may remain.
TEST(ChangedOutline, LosesACopyThatAHandlerMovesAndThenRefuses) {
  for (const Structure& structure : kStructures) {
    YcGantt chart = plan(structure);
    chart.SetEventsSecurityCheck(false);
    const std::string before = outlineOf(chart);
    chart.YcNodeCreating([&](auto& event) {
      // Fetched from the chart by its ID, so the handler works on the node as any other code
      // would.
      const YcNode copy = chart.NodeByID(event.Node.ID());
      copy.SetDataField(kCode, chart.NodeByID("17").DataField(kCode));
      copy.Update();
      event.ReturnStatus = YcReturnStatus::ycRetStatFalse;
    });
    // The keys act on what is marked.
    chart.NodeByID("18").SetMarked(true);
    for (const char* const key : {"67", "86"})
      chart.HandleRequest({{"gantt.cmd", "key"}, {"gantt.key", key}, {"gantt.control", "1"}});
    EXPECT_EQ(outlineOf(chart), before);
  }
}

// Both a new record and a changed node take a code that another task holds.
TEST(ChangedCode, ThatIsInUseMovesTheOthersOnAlsoThoseThatAFilterHides) {
  for (const char* const filter : {"", "99", "-1"}) {
    YcGantt chart = plan();
    if (*filter) showOnlyDoneUpTo(chart, filter);
    chart.UpdateNodeRecord({"20", "", march(1), march(3), 2, 0, "2", ""});
    chart.EndLoading();
    const YcNode last = chart.NodeByID("18");
    last.SetDataField(kCode, "1.1");
    last.Update();
    // 20 takes "2" first, so 14 becomes 3, 15 becomes 4 and 18 becomes 5. Then 18 goes to "1.1"
    // and 11 and 12 move on to 1.2 and 1.3, with 13 following its parent to 1.3.1.
    EXPECT_EQ(outlineOf(chart), "10=1 11=1.2 12=1.3 13=1.3.1 14=3 15=4 16=4.1 17=4.2 18=1.1 20=2 ")
        << "filter " << filter;
  }
}

// Of two that share a code, the later record goes before: 17 before 16, also when 18 takes the code
// of 15 in the same run.
TEST(ChangedCode, ThatSeveralShareAfterARunIsCountedByTheOrderOfRecords) {
  YcGantt chart = plan();
  chart.SuspendUpdate(true);
  // Afterwards 16 and 17 share "3.2", and 15 and 18 share "3".
  for (const auto& [id, code] : {std::pair("16", "3.2"), std::pair("18", "3")}) {
    FieldValues values = chart.NodeByID(id).AllData();
    values[kCode] = code;
    chart.UpdateNodeRecord(values);
  }
  chart.SuspendUpdate(false);
  // 18 comes before 15 and keeps the 3, so 15 becomes 4. The codes of 16 and 17 begin with 3, so
  // these two are now below 18, 17 as 3.1 and 16 as 3.2.
  EXPECT_EQ(outlineOf(chart), "10=1 11=1.1 12=1.2 13=1.2.1 14=2 15=4 16=3.2 17=3.1 18=3 ");
}

TEST(ChangedCode, TakesTheTasksBelowAlongWhicheverOfThemEndsWithAPoint) {
  // The cases keep references to these two, so they must be declared before them.
  const Structure withPoints{
      "", {"1.", "1.1.", "1.2.", "1.2.1.", "2.", "3.", "3.1.", "3.2.", "4."}, false};
  const Structure padded{"[Parameter]\nStructureCodeDelimiters=1000\n",
                         {"1100", "1110", "1120", "1121", "2000", "3000", "3100", "3200", "4000"},
                         false};
  // The rest of a child's code must be joined with exactly one point: "5." gives "5.1" and not
  // "5..1", and "5" gives "5.1." for a child that was "1.1.".
  const struct {
    const Structure& structure;
    const char* code;
    const char* outline;
  } cases[] = {
      {kStructures[0], "5.", "10=5. 11=5.1 12=5.2 13=5.2.1 14=2 15=3 16=3.1 17=3.2 18=4 "},
      {withPoints, "5", "10=5 11=5.1. 12=5.2. 13=5.2.1. 14=2. 15=3. 16=3.1. 17=3.2. 18=4. "},
      // Codes of one length can't: "1110" would become "510".
      {padded, "5000", "10=5000 11=1110 12=1120 13=1121 14=2000 15=3000 16=3100 17=3200 18=4000 "},
  };
  for (const auto& [structure, code, outline] : cases) {
    YcGantt chart = plan(structure);
    FieldValues values = chart.NodeByID("10").AllData();
    values[kCode] = code;
    // In a run the other tasks keep their codes, which leaves the joined ones visible as they were
    // made.
    chart.SuspendUpdate(true);
    chart.UpdateNodeRecord(values);
    chart.SuspendUpdate(false);
    EXPECT_EQ(outlineOf(chart), outline);
  }
}

// The handler moves 14 from the top to third place below 15 and lets the change that called it go
// on. Both must be counted together afterwards.
TEST(ChangedOutline, IsCountedAlsoWhenAHandlerMakesARunOfItsOwn) {
  const struct {
    const char* what;
    void (*change)(YcGantt&);
    const char* outline;
  } cases[] = {
      {"a code that is in use",
       [](YcGantt& chart) {
         const YcNode last = chart.NodeByID("18");
         last.SetDataField(kCode, "1.1");
         last.Update();
       },
       "10=1 11=1.2 12=1.3 13=1.3.1 14=2.3 15=2 16=2.1 17=2.2 18=1.1 "},
      {"a step within another run",
       [](YcGantt& chart) {
         // The run of the handler lies inside this one, so its end must not end the outer run.
         chart.SuspendUpdate(true);
         chart.NodeByID("18").OutlineIndent();
         chart.SuspendUpdate(false);
       },
       "10=1 11=1.1 12=1.2 13=1.2.1 14=2.3 15=2 16=2.1 17=2.2 18=2.4 "},
  };
  for (const auto& c : cases) {
    YcGantt chart = plan();
    chart.YcNodeModifying([&](const auto&) {
      FieldValues values = chart.NodeByID("14").AllData();
      values[kCode] = "3.3";
      chart.SuspendUpdate(true);
      chart.UpdateNodeRecord(values);
      chart.SuspendUpdate(false);
    });
    c.change(chart);
    // With 14 gone from the top, 15 becomes 2 and 14 becomes 2.3. In the second case 18 steps
    // below 15 and, being behind 14, gets 2.4.
    EXPECT_EQ(outlineOf(chart), c.outline) << c.what;
  }
}

// Without the two records, deleting 14 would leave a gap that 15 and 18 close as 2 and 3. The
// records say "3" and "4" in the same run, and what was written counts.
TEST(Deletion, LeavesTheCodesThatTheSameRunHasWritten) {
  YcGantt chart = plan();
  const Records records = recordsOf(chart);
  chart.SuspendUpdate(true);
  chart.DeleteNodeRecord({"14"});
  for (const char* const id : {"15", "18"}) chart.UpdateNodeRecord(records.at(id));
  chart.SuspendUpdate(false);
  EXPECT_EQ(outlineOf(chart), "10=1 11=1.1 12=1.2 13=1.2.1 15=3 16=3.1 17=3.2 18=4 ");
  // Outside a run the plan is counted again: 11 and 12 move up to the top as 1 and 2, and 15 and
  // 18 follow as 3 and 4, which closes the old gap.
  chart.DeleteNodeRecord({"10"});
  EXPECT_EQ(outlineOf(chart), "11=1 12=2 13=2.1 15=3 16=3.1 17=3.2 18=4 ");
}

// A deleted parent hands its children to its own parent, but not those that got another one
// earlier in the run.
TEST(Deletion, LeavesTheParentsThatTheSameRunHasGiven) {
  const struct {
    const char* gone;
    void (*change)(YcGantt&);
    const char* outline;
  } cases[] = {
      {"10", [](YcGantt& chart) { chart.NodeByID("12").OutlineOutdent(); },
       "11= 12= 13=12 14= 15= 16=15 17=15 18= "},
      {"12",
       [](YcGantt& chart) {
         FieldValues values = chart.NodeByID("13").AllData();
         values[kCode] = "11";
         chart.UpdateNodeRecord(values);
       },
       "10= 11=10 13=11 14= 15= 16=15 17=15 18= "},
  };
  for (const auto& c : cases) {
    YcGantt chart = plan(kStructures[1]);
    chart.SuspendUpdate(true);
    c.change(chart);
    // Comes after the change, so the deletion must look at the new parents. In the second case 13
    // stays below 11, though its old parent 12 would have left it to 10.
    chart.DeleteNodeRecord({c.gone});
    chart.SuspendUpdate(false);
    EXPECT_EQ(outlineOf(chart), c.outline);
  }
}

}  // namespace
}  // namespace support
