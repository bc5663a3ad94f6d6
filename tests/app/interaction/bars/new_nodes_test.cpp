/*
 * Tries the ways in which a user makes new nodes: drawing with the stamp, copying with Control,
 * pasting, and dropping records from outside. Tables give a scene, the two ends of a drag, the
 * expected outcome and the expected events, and `checkDrags` plays them. Other tests steer the
 * pointer themselves, with a handler stepping in for single nodes. In a spot the first number is a
 * day and the second a row, where an offset from the middle chooses the gap above or below.
 */
#include "scenes.h"

namespace support {
namespace {

using namespace gantt;

constexpr double kAbove = -0.35, kBelow = 0.35;

void takeStamp(YcGantt& chart) { chart.SetInteractionMode(YcInteractionMode::ycStamp); }

TEST(NewNodes, AreDrawnWithTheStamp) {
  const Scene forbidden = kPlain.with("[Parameter]\nAllowNewNodes=NO");
  const Scene unconfirmed = kPlain.with("[Parameter]\nEditNewNode=YES");
  // Ends snap to whole days, so 22.6 to 29.7 gives 23-30, and a start on Saturday the 13th shifts
  // to Monday the 15th. From the 13th to the 15th there is no work time, so no node comes of it.
  // The row pressed first counts: in the group case the pointer ends in row 0, yet the node joins
  // y.
  const DragCase cases[] = {
      {"between two rows",
       kPlain,
       {22.6, 1 + kAbove},
       {29.7, 2},
       "1423, 4: 23-30 5",
       "created 4; ",
       {},
       takeStamp},
      {"from a weekend on",
       kPlain,
       {13.2, 4},
       {17, 4},
       "1234, 4: 15-17 2",
       "created 4; ",
       {},
       takeStamp},
      {"in a group",
       kTeams,
       {15, 4 + kBelow},
       {17, 0},
       "12354, 5: 15-17 2 y",
       "created 5; ",
       {},
       takeStamp},
      {"in the outline",
       kOutline,
       {8, 3 + kBelow},
       {10, 3},
       "abcd1ef, 1: 8-10 2 1.2.2",
       "created 1; ",
       {},
       takeStamp},
      {"without a length", kPlain, {13, 0}, {15, 0}, "123", "", {}, takeStamp},
      {"backwards", kPlain, {18, 0}, {15, 0}, "123", "", {}, takeStamp},
      {"not allowed", forbidden, {15, 0}, {18, 0}, "123", "", {}, takeStamp},
      {"the editor is not confirmed", unconfirmed, {15, 0}, {18, 0}, "123", "", {}, takeStamp},
  };
  checkDrags(cases);
}

TEST(NewNodes, AreCopiedWithTheControlKey) {
  const auto markTwo = [](YcGantt& chart) {
    chart.SetSelectedNodesMovingTogether(true);
    // Node 2 is marked first, yet the copy of node 1 gets the lower ID 4: the copies follow the
    // order of the rows.
    for (const char* id : {"2", "1"}) chart.NodeByID(id).SetMarked(true);
  };
  const auto markBranch = [](YcGantt& chart) {
    chart.SetSelectedNodesMovingTogether(true);
    for (const char* id : {"a", "b", "c", "d"}) chart.NodeByID(id).SetMarked(true);
  };
  const Scene sideways = kPlain.with("[BarParameter]\nAllowNodeRowChanges=NO");
  const Scene table = kPlain.with("[BarParameter]\nAllowNodeRowChangesViaTable=YES");
  const app::KeyState key = User::kControl;
  // Two days on turn 8-20 into 10-24, which keeps the 10 work days. In the outline a copy put
  // before f takes its code 3, and f is renumbered to 4, which is reported as a change.
  const DragCase cases[] = {
      {"below the last",
       kPlain,
       {10.5, 1},
       {12.5, 2 + kBelow},
       "1234, 4: 10-24 10",
       "created 4; ",
       key},
      {"only sideways", sideways, {10.5, 1}, {12.5, 2}, "1423, 4: 10-24 10", "created 4; ", key},
      {"by the table",
       table,
       {kInTable, 1},
       {kInTable, kAbove},
       "4123, 4: 8-20 10",
       "created 4; ",
       key},
      {"two",
       kPlain,
       {10.5, 1},
       {17.5, 2 + kBelow},
       "12345, 4: 8-13 5, 5: 15-27 10",
       "created 4; created 5; ",
       key,
       markTwo},
      {"into another group",
       kTeams,
       {9.5, 1},
       {9.5, 4 + kAbove},
       "12534, 5: 8-13 5 y",
       "created 5; ",
       key},
      {"in the outline",
       kOutline,
       {9.5, 4},
       {9.5, 5 + kAbove},
       "abcde1f, 1: 8-13 5 3, f: 8-13 5 4",
       "modified f outline; created 1; ",
       key},
      {"a branch of the outline",
       kOutline,
       {9.5, 1},
       {16.5, 5 + kBelow},
       "abcdef1234, 1: 15-20 5 4, 2: 15-20 5 4.1, 3: 15-20 5 4.2, 4: 15-20 5 4.2.1",
       "created 1; created 2; created 3; created 4; ",
       key,
       markBranch},
      {"a folded branch and a task",
       kOutline,
       {9.5, 3},
       {16.5, 4 + kBelow},
       "abcdef123, 1: 15-20 5 4, 2: 15-20 5 4.1, 3: 15-20 5 5",
       "created 1; created 2; created 3; ",
       key,
       [](YcGantt& chart) {
         chart.SetSelectedNodesMovingTogether(true);
         // Node d is hidden below the folded c and not marked, but is copied with it: c, d and e
         // give 4, 4.1 and 5. Folding also brings e up to row 3, where the drag starts.
         chart.NodeByID("c").SuperGroup().SetCollapsed(true);
         for (const char* id : {"c", "e"}) chart.NodeByID(id).SetMarked(true);
       }},
  };
  checkDrags(cases);
}

TEST(NewNodes, TheKeyCountsAtTheReleaseAndEachCopyIsAskedAbout) {
  Dragger user(kPlain);
  user.press(user.at({10.5, 1}), User::kControl);
  user.release(user.at({12.5, 1}));
  EXPECT_EQ(user.outcome(), "123, 2: 10-24 10");

  user.chart.SetSelectedNodesMovingTogether(true);
  for (const char* id : {"1", "2"}) user.chart.NodeByID(id).SetMarked(true);
  // ID 4 would be the copy of node 1. Refusing it must not stop the copy of node 2, which still
  // comes in as 5.
  user.refuses = [](const std::string& id) { return id == "4"; };
  user.press(user.at({12.5, 1}));
  user.release(user.at({12.5, 2 + kBelow}), User::kControl);
  EXPECT_EQ(user.outcome(), "1235, 2: 10-24 10, 5: 10-24 10");
  EXPECT_EQ(user.chart.LinkCollection().Count(), 1);
}

// The rest of a branch goes below the next one above it, dragged or pasted.
TEST(NewNodes, CloseTheGapOfARefusedPhase) {
  for (const bool pastes : {false, true}) {
    Dragger user(kOutline);
    user.chart.SetSelectedNodesMovingTogether(true);
    user.refuses = [&, copies = 0](const std::string& id) mutable {
      // Copies have numbers as IDs and the originals letters, so just the copies are counted, and
      // the third, that of c, is refused.
      return id.find_first_of("0123456789") == 0 && ++copies == 3;
    };
    for (const char* id : {"a", "b", "c", "d"}) user.chart.NodeByID(id).SetMarked(true);
    if (pastes) {
      user.key(app::KeyCode::c, User::kControl);
      user.click(user.at({9.5, 5}));
      user.key(app::KeyCode::v, {.shift = true, .control = true});
    } else {
      user.drag(user.at({9.5, 1}), user.at({9.5, 5 + kBelow}), User::kControl);
    }
    const std::string last = pastes ? "3" : "4";  // a paste uses the ID of the refused one again
    // The copy of d would have been 4.2.1 under that of c; now it goes under the copy of a as 4.2.
    EXPECT_EQ(user.outcome(),
              "abcdef12" + last + ", 1: 8-13 5 4, 2: 8-13 5 4.1, " + last + ": 8-13 5 4.2");
  }
}

TEST(NewNodes, GoAloneWhereAHandlerSendsThem) {
  Dragger user(kOutline);
  user.chart.SetSelectedNodesMovingTogether(true);
  for (const char* id : {"d", "e"}) user.chart.NodeByID(id).SetMarked(true);
  user.chart.YcNodeCreating([&](auto& event) {
    // The first copy is sent below e, and a record is added in the midst of the drag. The second
    // copy still goes below f as 4, and the code 9 of the added record closes up to 5.
    if (event.Node.ID() != "1") return;
    event.Node.SetDataField(kCode, "2.1");
    user.chart.InsertNodeRecord({"new", "", march(8), march(13), 5, 0, "9"});
  });
  user.drag(user.at({9.5, 4}), user.at({9.5, 5 + kBelow}), User::kControl);
  EXPECT_EQ(user.outcome(), "abcde1f2new, 1: 8-13 5 2.1, 2: 8-13 5 4, new: 8-13 5 5");
}

TEST(NewNodes, AreDroppedFromOutside) {
  // Record 9 ends before it starts and 8 has no readable date, so both are left out. ID 2 is
  // taken, so that record comes in as 8, the next after 7.
  const app::DropList four{{u"9;Backwards;2027-03-09 00:00:00;2027-03-01 00:00:00;5",
                            u"7;Free;2027-03-01 00:00:00;2027-03-06 00:00:00;5",
                            u"2;Taken;2027-03-08 00:00:00;2027-03-10 00:00:00;2", u"8;Bad;soon"},
                           app::DropList::Effect::copy};
  // Both records shift by the same 14 days here, which keeps the distance between them.
  const Scene inTime = kPlain.with("[Parameter]\nBarOLEDragHorizontally=YES");
  const struct {
    Scene scene;
    Spot spot;
    app::Cursor cursor;
    std::string outcome;
  } cases[] = {
      {kPlain, {17.5, kBelow}, app::Cursor::drop, "17823, 7: 1-6 5, 8: 8-10 2"},
      {inTime, {17.5, kBelow}, app::Cursor::drop, "17823, 7: 15-20 5, 8: 22-24 2"},
      {kPlain, {kInTable, 1}, app::Cursor::noDrop, "123"},
      {kPlain.with("[Parameter]\nAllowNewNodes=NO"), {17.5, kBelow}, app::Cursor::noDrop, "123"},
  };
  for (const auto& c : cases) {
    Dragger user(c.scene);
    // The list is offered anew for each case, since a release ends the offer even where nothing
    // may be dropped.
    user.mouse().dropList() = four;
    user.hover(user.at(c.spot));
    EXPECT_EQ(user.mouse().getCursor(), c.cursor);
    user.release(user.at(c.spot));
    EXPECT_EQ(user.outcome(), c.outcome);
    EXPECT_FALSE(user.mouse().dropList().isOffered());
  }
}

}  // namespace
}  // namespace support
