/*
 * Checks how a chart takes in, corrects, refuses and gives back its records, and how handles and
 * collections behave while these change. The tests build a chart of their own, mostly with
 * testLook or smallPlan, and share no state. Changes arrive as whole records through the Insert
 * and Update methods, or field by field through SetDataField, where they wait for Update. What
 * came of them is then read back through AllData, lookups by ID, or a picture. The rules for dates
 * are kept in tables of cases that one loop plays through.
 */
#include <gtest/gtest.h>

#include <map>

#include <concepts>

#include "support/control/plans.h"

namespace support {
namespace {

using namespace gantt;

// Lists the IDs in the order of the walk, with a space after each one, the last included: "1 2 3
// ". A collection with a selection lists only what is selected.
template <class Collection>
std::string idsOf(const Collection& collection) {
  std::string ids;
  for (const auto& item : collection) ids += item.ID() + ' ';
  return ids;
}

// {id, "Survey"} is a record, or doesn't compile.
static_assert(!std::constructible_from<FieldValues, long long, const char*>);

// Input is converted on the way in: the number 7 becomes the text "7", a date given as text a
// DateTime, and "5" a number. Fields that weren't given are empty. The table has eight fields, so
// index 8 is the first beyond the end, and a wrong index throws at once, not at Update.
TEST(Records, FieldsReadAsTheirTypes) {
  YcGantt chart(testLook());
  const YcNode node = chart.InsertNodeRecord({7, "Müller", "2027-03-01 08:30:00", march(200), "5"});
  // 510 minutes are the 8:30 of the text.
  const FieldValues values{"7", "Müller", march(1) + std::chrono::minutes(510), march(200), 5, {},
                           {},  {}};
  EXPECT_EQ(node.AllData(), values);
  EXPECT_THROW(node.DataField(8), YcIndexOutOfRangeException);
  EXPECT_THROW(node.SetDataField(-1, 0), YcIndexOutOfRangeException);
}

TEST(Records, LinesOfAFileAreSplitAtItsSeparators) {
  const FieldValues values{"1", "a;b,c", {}, "d"};
  YcGantt chart(testLook());
  EXPECT_EQ(chart.SplitRecord("1;\"a;b,c\";;d"), values);
  EXPECT_EQ(chart.SplitRecord("1,\"a;b,c\",,d", ','), values);
  // The same word in UTF-8, as the single byte E9, which isn't valid UTF-8 there, and in UTF-8
  // behind a byte order mark; all three must be read alike.
  const FieldValues cafe{"1", "caf\u00E9"};
  for (const char* const line : {"1;caf\u00E9", "1;caf\xE9", "\uFEFF1;caf\u00E9"})
    EXPECT_EQ(chart.SplitRecord(line), cafe);
  const ScratchFolder folder;
  writeBytes(folder / "plan.csv", "ID,Name\n1,Survey\n");
  // Opening a file with commas makes the comma the separator for later calls that name none.
  // Before it, the semicolon was used.
  chart.Open(folder / "plan.csv");
  EXPECT_EQ(chart.SplitRecord("1,\"a;b,c\",,d"), values);
  const YcGantt configured(testLookWith("[Settings]\nStandardCSVSeparator=,"));
  EXPECT_EQ(configured.SplitRecord("1,\"a;b,c\",,d"), values);
}

// Handles of one node share its pending values: the copy sees the new name at once, but a handle
// looked up afresh still reads the old one.
TEST(Records, AWrittenFieldWaitsForUpdate) {
  const YcGantt chart = smallPlan();
  const YcNode node = chart.NodeByID("1");
  const YcNode copy = node;
  node.SetDataField(kName, "New");
  EXPECT_EQ(copy.DataField(kName), FieldValue("New"));
  EXPECT_EQ(chart.NodeByID("1").DataField(kName), FieldValue("Survey"));
  // A value that can't be converted is refused right here and leaves the pending name alone, which
  // the copy then writes.
  EXPECT_THROW(node.SetDataField(kStart, "soon"), YcOutOfRangeException);
  EXPECT_TRUE(copy.Update());
  // The Update through the copy has already written everything, so nothing is pending and the
  // result is false.
  EXPECT_FALSE(node.Update());
  EXPECT_EQ(chart.NodeByID("1").DataField(kName), FieldValue("New"));
}

// Start, end and duration; day 1 is a Monday.
TEST(Records, StartEndAndDurationAgreeAfterAChange) {
  using namespace std::chrono_literals;
  const FieldValue none;
  // The fields that differ between before and given count as the wish, and the rest follows from
  // them. Ends are exclusive and weekends don't count: from day 3, five days of work are 3, 4, 5,
  // 8 and 9, so the end is day 10. An end on day 20 makes 15 days. Without a duration the plain
  // span moves along: 1 to 6 becomes 8 to 13. The same goes for a fair at a weekend, whose two
  // days aren't working days: 6 to 8 becomes 13 to 15.
  const struct {
    const char* what;
    FieldValues before, given, after;
  } cases[] = {
      {"a new start", {march(1), march(6), 5}, {march(3), march(6), 5}, {march(3), march(10), 5}},
      {"a new end", {march(1), march(6), 5}, {march(1), march(20), 5}, {march(1), march(20), 15}},
      {"a new duration", {march(1), march(6), 5}, {march(1), march(6), 6}, {march(1), march(9), 6}},
      {"a start and an end",
       {march(1), march(6), 5},
       {march(8), march(11), 5},
       {march(8), march(11), 3}},
      {"an end and a duration",
       {march(1), march(6), 5},
       {march(1), march(13), 2},
       {march(11), march(13), 2}},
      {"a start and a duration",
       {march(1), march(6), 5},
       {march(3), march(6), 6},
       {march(3), march(11), 6}},
      {"all three", {march(1), march(6), 5}, {march(2), march(4), 9}, {march(2), march(4), 9}},
      {"no duration",
       {march(1), march(6), none},
       {march(3), march(6), none},
       {march(3), march(6), none}},
      {"no duration, and an end before the start",
       {march(1), march(6), none},
       {march(8), march(6), none},
       {march(8), march(13), none}},
      {"a start and a duration that fit the end",
       {march(1), march(6), 5},
       {march(3), march(6), 3},
       {march(3), march(6), 3}},
      {"an end and a duration that fit a start at 8 o'clock",
       {march(1) + 8h, march(6), 5},
       {march(1) + 8h, march(3) + 8h, 2},
       {march(1) + 8h, march(3) + 8h, 2}},
      {"no end", {march(1), none, 5}, {march(3), none, 5}, {march(3), none, 5}},
      {"some hours",
       {march(1) + 12h, march(2), 0},
       {march(3) + 12h, march(2), 0},
       {march(3) + 12h, march(4), 0}},
      {"a milestone", {march(5), march(5), 0}, {march(8), march(5), 0}, {march(8), march(8), 0}},
      {"an end, and no work",
       {march(1), march(6), 5},
       {march(1), march(8), 0},
       {march(8), march(8), 0}},
      {"a start, and an old duration",
       {march(1), march(6), 3},
       {march(8), march(6), 3},
       {march(8), march(11), 3}},
      {"days and hours",
       {march(1) + 8h, march(3) + 12h, 2},
       {march(3) + 8h, march(3) + 12h, 2},
       {march(3) + 8h, march(5) + 12h, 2}},
      {"a show on a Saturday",
       {march(6) + 14h, march(6) + 16h, none},
       {march(7) + 22h, march(6) + 16h, none},
       {march(7) + 22h, march(8), none}},
      {"a fair on a Saturday and a Sunday",
       {march(6), march(8), 2},
       {march(13), march(8), 2},
       {march(13), march(15), 2}},
  };
  // Puts the ID and a name in front, so that the three values land in fields 2 to 4, from where
  // the check below takes them again.
  const auto record = [](const FieldValues& dates) {
    FieldValues values{"1", "Task"};
    values.insert(values.end(), dates.begin(), dates.end());
    return values;
  };
  for (const auto& c : cases) {
    YcGantt chart(testLook());
    chart.InsertNodeRecord(record(c.before));
    chart.EndLoading();
    const YcNode node = chart.UpdateNodeRecord(record(c.given));
    const FieldValues after = node.AllData();
    EXPECT_EQ(FieldValues(after.begin() + 2, after.begin() + 5), c.after) << c.what;
  }
}

TEST(Records, WhoeverGivesATaskWithALengthItsFirstDateGivesItBoth) {
  const FieldValue none;
  // With a length of 5, a start on day 3 gives the end on day 10, and an end on day 10 gives back
  // day 3. Without a length the other date stays empty. The last case is the limit of the rule: an
  // end that is cleared stays empty, although start and length would give one.
  const struct {
    FieldValues before;
    NodeField field;
    FieldValue value;
    FieldValues after;
  } cases[] = {
      {{none, none, 5}, kStart, march(3), {march(3), march(10), 5}},
      {{none, none, 5}, kEnd, march(10), {march(3), march(10), 5}},
      {{march(3), none, none}, kDuration, 5, {march(3), march(10), 5}},
      {{none, none, none}, kStart, march(3), {march(3), none, none}},
      {{march(3), march(10), 5}, kEnd, none, {march(3), none, 5}},
  };
  for (const auto& [before, field, value, after] : cases) {
    YcGantt chart(testLook());
    chart.InsertNodeRecord({"1", "Task", before[0], before[1], before[2]});
    chart.EndLoading();
    const YcNode node = chart.NodeByID("1");
    node.SetDataField(field, value);
    node.Update();
    const FieldValues values = node.AllData();
    // Takes start, end and duration, which relies on kDone coming right after them.
    EXPECT_EQ(FieldValues(values.begin() + kStart, values.begin() + kDone), after) << field;
  }
}

TEST(Records, WhatAHandlerCorrectsMovesTheOtherDates) {
  // The update below moves the start to day 9 and leaves the old end, so the handler meets dates
  // already adjusted to 9, 16 and 5, as the case that only writes a name shows. Its own values are
  // then treated as another change: an end on day 11 leaves days 9 and 10, a duration of 2. An end
  // on day 8 lies before the start, so the whole update is dropped and days 1 to 6 remain.
  const struct {
    const char* what;
    std::map<int, FieldValue> written;
    FieldValues after;
  } cases[] = {
      {"a start", {{kStart, march(15)}}, {march(15), march(20), 5}},
      {"an end", {{kEnd, march(11)}}, {march(9), march(11), 2}},
      {"a start, and the end that it has",
       {{kStart, march(10)}, {kEnd, march(16)}},
       {march(10), march(16), 4}},
      {"a duration", {{kDuration, 2}}, {march(9), march(11), 2}},
      {"a name", {{kName, "Later"}}, {march(9), march(16), 5}},
      {"an end before the start", {{kEnd, march(8)}}, {march(1), march(6), 5}},
  };
  for (const auto& c : cases) {
    // The event for nodes and the one for data records must lead to the same dates.
    for (const bool ofNodes : {true, false}) {
      YcGantt chart(testLook());
      chart.InsertNodeRecord({"1", "Task", march(1), march(6), 5});
      chart.EndLoading();
      // Generic, because the two events hand over different handles. It only sets fields and
      // leaves the Update to the chart, which is in the middle of one.
      const auto correct = [&](const auto& record) {
        for (const auto& [field, value] : c.written) record.SetDataField(field, value);
      };
      if (ofNodes) {
        chart.YcNodeModifying([&](auto& event) { correct(event.Node); });
      } else {
        chart.YcDataRecordModifying([&](auto& event) { correct(event.DataRecord); });
      }
      chart.UpdateNodeRecord({"1", "Task", march(9), march(6), 5});
      const FieldValues after = chart.NodeByID("1").AllData();
      EXPECT_EQ(FieldValues(after.begin() + kStart, after.begin() + kDone), c.after) << c.what;
    }
  }
}

TEST(Records, AKeyMayChangeButNotToOneInUse) {
  const YcGantt chart = smallPlan();
  const YcNode node = chart.NodeByID("1");
  node.SetDataField(kId, "2");
  // The handle reads its pending key before it is accepted.
  EXPECT_EQ(node.ID(), "2");
  EXPECT_EQ(messageOf<YcPrimaryKeyNotUniqueException>([&] { node.Update(); }),
            "Primary key (2) not unique!");
  // The failed Update has thrown the pending key away, so the handle shows the old one and can be
  // used for another try.
  EXPECT_EQ(node.ID(), "1");
  node.SetDataField(kId, "9");
  EXPECT_TRUE(node.Update());
  // After the change the old handle still stands for the same node, now found under the new key
  // only.
  EXPECT_EQ(chart.NodeByID("9"), node);
  EXPECT_FALSE(chart.NodeByID("1"));
}

TEST(Records, APlanThatIsSavedWhileANewKeyIsAskedAboutHasItsLinks) {
  for (const bool refuses : {false, true}) {
    YcGantt chart = smallPlan();
    const ScratchFolder folder;
    chart.YcNodeModifying([&](auto& event) {
      // Saves in the middle of the change, when the node already has its new key but the handler
      // hasn't answered yet. The file must name the link by that key too.
      chart.Save(folder / "plan.csv");
      if (refuses) event.ReturnStatus = YcReturnStatus::ycRetStatFalse;
    });
    const YcNode node = chart.NodeByID("1");
    node.SetDataField(kId, "9");
    node.Update();
    // A refusal takes the new key back, and the link with it, while the file keeps what was true
    // when it was written.
    EXPECT_TRUE(chart.LinkByID(refuses ? "1|2" : "9|2"));
    YcGantt saved(testLook());
    saved.Open(folder / "plan.csv");
    EXPECT_TRUE(saved.LinkByID("9|2"));
  }
}

// Tries bad records one after the other and compares IDs and picture at the end, so that a trace
// left by any of them shows.
TEST(Records, WhatIsRefusedLeavesNothingBehind) {
  YcGantt chart = smallPlan();
  const std::string picture = chart.RenderPng();
  EXPECT_THROW(chart.InsertNodeRecord({"1", "Again"}), YcPrimaryKeyNotUniqueException);
  EXPECT_THROW(chart.InsertNodeRecord({{}, "No ID"}), YcPrimaryKeyIsEmptyException);
  EXPECT_THROW(chart.InsertNodeRecord({"4", "Late", "soon"}), YcOutOfRangeException);
  // A proper date this time, but more than a century away and out of range.
  EXPECT_THROW(chart.InsertNodeRecord({"4", "Too late", march(40000)}), YcOutOfRangeException);
  EXPECT_THROW(chart.UpdateNodeRecord({"1", "Survey", "soon"}), YcOutOfRangeException);
  // The ID of a link is made of its ends, here "1|2", so a second link between the same nodes is a
  // duplicate.
  EXPECT_THROW(chart.InsertLinkRecord({"1", "2"}), YcPrimaryKeyNotUniqueException);
  const YcLink link = chart.LinkByID("1|2");
  for (const char* const id : {"1", "9"}) {  // itself, and nobody
    // A new link with an impossible end gives an empty handle and no exception, whereas moving an
    // existing link to such an end throws at Update.
    EXPECT_FALSE(chart.InsertLinkRecord({"1", id}));
    link.SetDataField(1, id);
    EXPECT_THROW(link.Update(), YcOutOfRangeException);
  }
  // Comes after the other attempts, since from here on the handler turns down the changes of
  // nodes.
  chart.YcNodeModifying([](auto& event) { event.ReturnStatus = YcReturnStatus::ycRetStatFalse; });
  EXPECT_FALSE(chart.UpdateNodeRecord({"1", "Another name"}));
  EXPECT_EQ(idsOf(chart.NodeCollection()), "1 2 3 ");
  EXPECT_EQ(idsOf(chart.LinkCollection()), "1|2 ");
  EXPECT_TRUE(areSame(chart.RenderPng(), picture));
}

TEST(Records, AChangeKeepsTheRulesOfTheConfiguration) {
  // The rule limits field 5, which is Done, to 100; the message names the field instead of its
  // number.
  YcGantt chart(smallPlan(testLookWith("[Consistency]\nValidity=[5]-100\n")));
  const YcNode node = chart.NodeByID("1");
  const FieldValues before = node.AllData();
  // Sets all fields before the one Update, so rules between two fields see them together. Both
  // steps are inside the call that catches, so it doesn't matter which of them throws.
  const auto update = [&](std::initializer_list<std::pair<int, FieldValue>> changes) {
    return messageOf<YcOutOfRangeException>([&] {
      for (const auto& [field, value] : changes) node.SetDataField(field, value);
      node.Update();
    });
  };
  for (const bool direct : {true, false}) {
    chart.SetDirectDataWritingModeEnabled(direct);
    EXPECT_EQ(update({{kDone, 101}}), "\"1\" would break the rule \"[Done] <= 100\".");
    EXPECT_EQ(update({{kEnd, march(-1)}}),
              "\"1\" would break the rule \"[Start] earlier or equal [End]\".");
  }
  // Direct writing is off since the last round of the loop, so start and end can move together.
  // Day 19 is before day 20 and refused; equal days are allowed, and so is an empty end.
  EXPECT_NE(update({{kStart, march(20)}, {kEnd, march(19)}}), "no exception");
  EXPECT_EQ(node.AllData(), before);
  EXPECT_EQ(update({{kStart, march(20)}, {kEnd, march(20)}}), "no exception");
  EXPECT_EQ(update({{kEnd, {}}}), "no exception");
}

// The type FS and a lag of 0 are stored as empty fields, however they arrive: on insertion or when
// written later. Setting the type back to FS empties that field only, and the lag of 2 stays.
TEST(Records, TheUsualLinkHasNoTypeAndNoLag) {
  YcGantt chart = smallPlan();
  const YcLink link = chart.InsertLinkRecord({"2", "3", "FS", 0});
  EXPECT_EQ(link.AllData(), (FieldValues{"2", "3", {}, {}}));
  chart.UpdateLinkRecord({"2", "3", "SS", 2});
  EXPECT_EQ(link.AllData(), (FieldValues{"2", "3", "SS", 2}));
  link.SetDataField(2, "FS");
  link.Update();
  EXPECT_EQ(link.AllData(), (FieldValues{"2", "3", {}, 2}));
}

TEST(Records, UpdatingAnUnknownOneInsertsIt) {
  YcGantt chart = smallPlan();
  // A known ID gives the handle of the node that is there, and an unknown one adds a node.
  EXPECT_EQ(chart.UpdateNodeRecord({"2", "Walls", march(8), march(10)}), chart.NodeByID("2"));
  EXPECT_TRUE(chart.UpdateNodeRecord({"4", "Roof", march(10), march(12)}));
  EXPECT_TRUE(chart.DeleteNodeRecord({"1"}));
  // Deleting what doesn't exist counts as success. Node 1 has taken its link along, so none is
  // left.
  EXPECT_TRUE(chart.DeleteNodeRecord({"unknown"}));
  EXPECT_EQ(idsOf(chart.NodeCollection()), "2 3 4 ");
  EXPECT_EQ(chart.LinkCollection().Count(), 0);
}

TEST(Handles, OutliveTheirObjectsAndTheirControl) {
  // Held by a pointer so that the chart can be destroyed while handles to it are still in use.
  auto chart = std::make_unique<YcGantt>(smallPlan());
  const YcNode node = chart->NodeByID("1");
  const YcLink link = node.OutgoingLinks().FirstLink();
  const YcNodeCollection nodes = chart->NodeCollection();
  EXPECT_EQ(link.SuccessorNode(), chart->NodeByID("2"));
  node.SetDataField(kName, "Pending");
  EXPECT_TRUE(node.Delete());
  // A new node with the same ID doesn't bring the old handle back to life: it was tied to the
  // node, not to its name.
  chart->InsertNodeRecord({"1", "Another"});
  EXPECT_EQ(messageOf<YcObjectDisposedException>([&] { node.ID(); }),
            "Cannot access a disposed object!");
  EXPECT_THROW(link.PredecessorNode(), YcObjectDisposedException);

  auto walk = nodes.begin();
  const YcNode other = *walk;
  other.SetDataField(kName, "Pending");
  // Destroys the chart with a value pending and a walk under way. A handle can still be tested and
  // is false then, but counting or stepping on throws.
  chart = nullptr;
  EXPECT_FALSE(other);
  EXPECT_THROW(nodes.Count(), YcObjectDisposedException);
  EXPECT_THROW(++walk, YcObjectDisposedException);
}

TEST(Handles, TellWhatWasLookedUpInVain) {
  YcGantt chart = smallPlan();
  const YcDataTable table = chart.DataTableCollection().DataTableByName("Maindata");
  // A failed lookup doesn't throw by itself; the first use of its empty handle does, and the
  // message must still name what was looked for.
  const std::function<void()> calls[] = {
      [&] { chart.NodeByID("Attic").ID(); },
      [&] { chart.LinkByID("Attic").ID(); },
      [&] { chart.LayerCollection().LayerByName("Attic").Height(); },
      [&] { chart.GroupCollection().GroupByName("Attic").Name(); },
      [&] { table.DataRecordCollection().DataRecordByID("Attic").ID(); },
      [&] { table.DataTableFieldCollection().DataTableFieldByName("Attic").Type(); },
  };
  for (const auto& call : calls) {
    EXPECT_NE(messageOf<YcNullReferenceException>(call).find("\"Attic\""), std::string::npos);
  }
  // The remembered name plays no part in comparison: the handle equals one made without a lookup.
  EXPECT_EQ(chart.NodeByID("Attic"), YcNode());

  std::string told;
  chart.YcErrorOccurred([&](YcErrorOccurredEventArgs& error) { told += error.Text; });
  // As an argument, such a handle is reported through the error event and then taken as empty,
  // without an exception. The plain empty handle passed further down is a valid way to choose
  // nothing and isn't reported.
  chart.SetDataFilter(chart.FilterCollection().FilterByName("Attic"));
  EXPECT_FALSE(chart.DataFilter());
  const YcTimeScaleCollection scales = chart.TimeScaleCollection();
  for (const char* name : {"Loft", ""}) scales.SetActive(scales.TimeScaleByName(name));
  scales.SetActive({});
  EXPECT_EQ(told,
            "There is nothing named \"Attic\": an empty handle counts in its place."
            "There is nothing named \"Loft\": an empty handle counts in its place.");
}

TEST(Collections, WalksNestAndMayDelete) {
  const YcGantt chart = smallPlan();
  const YcNodeCollection nodes = chart.NodeCollection();
  EXPECT_THROW(nodes.NextNode(), YcNextWithoutFirstOnCollectionException);
  int pairs = 0;
  // The inner walk mustn't disturb the outer one: three nodes times three give 9 pairs.
  for (auto outer = nodes.begin(); outer != nodes.end(); ++outer)
    pairs += std::distance(nodes.begin(), nodes.end());
  EXPECT_EQ(pairs, 9);

  std::string visited;
  for (const YcNode& node : nodes) {
    visited += node.ID();
    // While the walk stands on node 1, it deletes node 2, which would be next, and then node 1
    // itself. The walk must go on to node 3, so "13" is visited.
    if (const YcNode second = chart.NodeByID("2")) second.Delete();
    node.Delete();
  }
  EXPECT_EQ(visited, "13");
  EXPECT_EQ(nodes.Count(), 0);
}

TEST(Collections, SelectMarkedNodesAndLinksInCycles) {
  YcGantt chart = smallPlan();
  const YcNodeCollection nodes = chart.NodeCollection();
  chart.NodeByID("3").SetMarked(true);
  EXPECT_EQ(nodes.SelectNodes(YcSelectionType::ycSelected), 1);
  chart.NodeByID("1").SetMarked(true);
  // The selection follows later marks without another call of SelectNodes, in the order of marking
  // and not of the IDs.
  EXPECT_EQ(idsOf(nodes), "3 1 ");

  chart.InsertLinkRecord({"2", "3"});
  chart.InsertLinkRecord({"3", "2"});
  chart.EndLoading();
  const YcLinkCollection links = chart.LinkCollection();
  // Both links between nodes 2 and 3 are in the cycle, but one of them is enough to cause it. The
  // link 1|2 only leads to it and counts in neither.
  EXPECT_EQ(links.SelectLinks(YcSelectionType::ycAllLinksInCycles), 2);
  EXPECT_EQ(links.SelectLinks(YcSelectionType::ycAllLinksCausingCycles), 1);
  EXPECT_EQ(idsOf(chart.NodeByID("2").IncomingLinks()), "1|2 3|2 ");
}

TEST(Nodes, KeepTheirMoveMode) {
  const YcGantt chart = smallPlan();
  const YcNode node = chart.NodeByID("1");
  EXPECT_EQ(node.MoveMode(), YcNodeMoveMode::ycNodeMoveModeXY);
  for (const int mode : {0, 4, 1, 3, 2}) {
    node.SetMoveMode(YcNodeMoveMode{mode});
    // An unknown mode is ignored without an exception, and the mode set just before must survive
    // it.
    node.SetMoveMode(YcNodeMoveMode{7});
    EXPECT_EQ(node.MoveMode(), YcNodeMoveMode{mode});
  }
}

TEST(Control, ResetEmptiesIt) {
  YcGantt chart = smallPlan();
  chart.Reset(YcResetAction::ycRemoveNodes);
  // Counts can't be negative, so the sum is 0 only if the links have gone with the nodes. The ID 1
  // is free again afterwards.
  EXPECT_EQ(chart.NodeCollection().Count() + chart.LinkCollection().Count(), 0);
  EXPECT_TRUE(chart.InsertNodeRecord({"1", "Again", march(1), march(3)}));
  // Reloading the configuration drops the nodes as well, even the one just inserted.
  chart.Reset(YcResetAction::ycReloadConfiguration);
  EXPECT_EQ(chart.NodeCollection().Count(), 0);
}

}  // namespace
}  // namespace support
