/*
 * Draws links with the pencil, deletes them with the scissors and checks the links, events and
 * records that result. The fixture writes its events into one string, so a comparison covers their
 * number, their order and the links they name. Refused gestures are recognised by a snapshot that
 * stays the same. Several tests take away an end of the link during the drag or from a handler,
 * where a release must not produce a link.
 */
#include "support/interaction/user.h"

namespace support {
namespace {

using namespace gantt;
using app::Point;

// These points fit the fixture's chart, whose rows are 30 pixels apart with their middles at 63,
// 93 and 123.
constexpr Point kOnSecondBar{541, 93};
constexpr Point kOnMilestone{668, 123};
constexpr Point kOnLink{496, 63};

class Links : public InteractionTest {
 protected:
  // The pencil is the tool from the start; a test that needs another one has to switch.
  Links() {
    chart.SetInteractionMode(YcInteractionMode::ycPencil);
    chart.YcLinkCreating([this](auto& args) { told += "creating " + args.Link.ID() + ";"; });
    chart.YcLinkCreated([this](auto& args) { told += "created " + args.Link.ID() + ";"; });
  }
  std::string told;
};

TEST_F(Links, ADragWithThePencilLinksTwoBars) {
  const Snapshot before = snapshot();
  press(kOnSecondBar);
  hover(kOnMilestone);
  EXPECT_EQ(app::getPublicInteractionMode(mouse().getRunningAction()), 1101);
  // Without live updates the hover leaves both records and picture alone, so the link comes into
  // being with the release.
  EXPECT_TRUE(areSame(snapshot(), before));
  release(kOnMilestone);

  ASSERT_TRUE(chart.LinkByID("2|3"));
  EXPECT_EQ(chart.LinkByID("2|3").SuccessorNode().ID(), "3");
  EXPECT_EQ(told, "creating 2|3;created 2|3;");
  YcGantt loaded = smallPlan();
  loaded.InsertLinkRecord({"2", "3"});
  // A link drawn by hand has to look exactly like one that was loaded as a record.
  EXPECT_TRUE(areSame(chart.RenderPng(), loaded.RenderPng()));
}

TEST_F(Links, WhatCannotBeLinkedIsRefusedBeforeAnyEvent) {
  const struct {
    const char* what;
    Point from, to;
  } cases[] = {{"linked already", {464, 63}, kOnSecondBar},
               {"itself", kOnSecondBar, {600, 93}},
               {"empty space", kOnSecondBar, {800, 63}},
               {"a table row", kOnSecondBar, {100, 123}}};
  // One snapshot serves the four cases, since none of them may change anything for the next.
  const Snapshot before = snapshot();
  for (const auto& c : cases) {
    drag(c.from, c.to);
    EXPECT_TRUE(areSame(snapshot(), before)) << c.what;
    EXPECT_EQ(told, "") << c.what;
  }
}

TEST(LinksWithNumbers, TwoBarsCanBeLinkedTwiceAndARefusalGivesTheNumberBack) {
  YcConfigurationStorage storage = YcGantt().ConfigurationStorage();
  std::string& definition = storage.InterfaceDefinition;
  // Gives links a number of their own in the interface definition. The text searched for has to be
  // there, because insert throws when find returns npos.
  definition.insert(definition.find("2;Lag;3"), "2;Number;4;I10;0001\n");
  definition += "\n402;4\n";
  User user(YcGantt{storage});
  user.chart.SetSize(1000, 240);
  addStaircase(user.chart, 2);
  user.chart.SetInteractionMode(YcInteractionMode::ycPencil);
  std::string offered;
  user.chart.YcLinkCreating([&](auto& args) {
    // The first offer is refused, so number 1 is free again for the second drag and the third gets
    // 2. Together that reads 112. The check for an empty string has to come before the ID is
    // appended.
    if (offered.empty()) args.ReturnStatus = YcReturnStatus::ycRetStatFalse;
    offered += args.Link.ID();
  });
  const auto barOf = [&](const char* id) {
    const auto start = std::get<DateTime>(user.chart.NodeByID(id).DataField(kStart));
    return Point{user.xOf(start) + 8, user.yOf(id)};
  };
  for (int turn = 0; turn < 3; ++turn) user.drag(barOf("1"), barOf("2"));
  EXPECT_EQ(offered, "112");
  EXPECT_EQ(user.chart.NodeByID("2").IncomingLinks().Count(), 2);
}

TEST_F(Links, AParentInTheOutlineIsNeitherEnd) {
  // Code 1.1 puts node 2 below node 1, which becomes a parent, while node 3 stands alone.
  for (const auto& [id, code] : {std::pair("1", "1"), {"2", "1.1"}, {"3", "2"}}) {
    const YcNode node = chart.NodeByID(id);
    node.SetDataField(kCode, code);
    node.Update();
  }
  chart.SetArrangement(YcArrangementType::ycArrangementTypeHierarchical);
  chart.GroupNodes(true);
  // The parent is tried as the beginning and then as the end. The third drag starts from its child
  // and shows that the same target does accept a link.
  drag({560, yOf("1")}, {xOf(march(22)), yOf("3")});
  drag({xOf(march(22)), yOf("3")}, {560, yOf("1")});
  EXPECT_EQ(told, "");
  drag({560, yOf("2")}, {xOf(march(22)), yOf("3")});
  EXPECT_EQ(told, "creating 2|3;created 2|3;");
}

TEST_F(Links, ALiveDragShowsALinkThatIsNoRecord) {
  useLiveUpdates();
  const Snapshot before = snapshot();
  press(kOnSecondBar);
  hover(kOnMilestone);
  // The link on show is in the picture but not in the collection, at the node or in the records.
  // Over empty space it has to vanish again without a trace.
  EXPECT_EQ(chart.LinkCollection().Count(), 1);
  EXPECT_EQ(chart.NodeByID("3").IncomingLinks().Count(), 0);
  EXPECT_EQ(snapshot().records, before.records);
  EXPECT_TRUE(snapshot().picture != before.picture);
  hover({800, 63});
  EXPECT_TRUE(areSame(snapshot(), before));

  hover(kOnMilestone);
  // The target goes while the link to it is on show, so the release has nothing left to connect.
  EXPECT_TRUE(chart.DeleteNodeRecord({"3"}));
  release(kOnMilestone);
  EXPECT_EQ(told, "");
}

TEST_F(Links, AHandlerMayDeleteAnEnd) {
  // Takes the place of the fixture's handler, which is why nothing is told of the creating either.
  chart.YcLinkCreating([&](auto&) { chart.DeleteNodeRecord({"3"}); });
  drag(kOnSecondBar, kOnMilestone);
  EXPECT_EQ(chart.LinkCollection().Count(), 1);
  EXPECT_EQ(told, "");
}

TEST_F(Links, AClickTellsOfTheLinksAtItsPointAndTheScissorsDelete) {
  chart.YcLinkLeftClicking([&](auto& args) {
    for (const YcLink& link : args.LinkCollection) told += "clicked " + link.ID() + ";";
  });
  chart.YcLinkDeleted([&](auto&) { told += "deleted;"; });
  click(kOnLink);
  chart.SetInteractionMode(YcInteractionMode::ycScissor);
  // A double click with the scissors spares the link; the single click after it deletes. The
  // scissors do not report a click, so the log has just one.
  doubleClick(kOnLink);
  EXPECT_EQ(chart.LinkCollection().Count(), 1);
  click(kOnLink);
  EXPECT_EQ(chart.LinkCollection().Count(), 0);
  EXPECT_EQ(told, "clicked 1|2;deleted;");
}

// Where a fork begins, two links are a pixel apart.
TEST(LinksSideBySide, TheToolDeletesOneThatAClickNames) {
  User user(YcGantt{testLook()});
  user.chart.SetSize(400, 200);
  for (int i = 0; i < 3; ++i)
    user.chart.InsertNodeRecord({std::to_string(i), "Task", march(1 + i * 5), march(5 + i * 5)});
  for (const char* const successor : {"1", "2"}) user.chart.InsertLinkRecord({"0", successor});
  user.chart.EndLoading();
  std::string named, deleted;
  user.chart.YcLinkLeftClicking([&](auto& args) {
    for (const YcLink& link : args.LinkCollection) named += link.ID() + " ";
  });
  user.chart.YcLinkDeleting([&](auto& args) {
    deleted = args.Link.ID();
    // Refusing keeps both links in place, so that each point is tested against the same picture.
    args.ReturnStatus = YcReturnStatus::ycRetStatFalse;
  });
  int places = 0;
  const int bar = user.xOf(march(5)), row = user.yOf("0");
  // Goes over 60 points around the end of the bar. The arrow collects the links reported at a
  // point, and the scissors then have to choose one of them. Where neither finds a link both
  // strings are empty and the comparison holds.
  for (int x = bar; x < bar + 10; ++x) {
    for (int y = row - 3; y < row + 3; ++y) {
      named.clear(), deleted.clear();
      user.chart.SetInteractionMode(YcInteractionMode::ycArrow);
      user.click({x, y});
      user.chart.SetInteractionMode(YcInteractionMode::ycScissor);
      user.click({x, y});
      places += !named.empty();
      EXPECT_NE(named.find(deleted), named.npos) << x - bar << ", " << y - row << ": " << named;
    }
  }
  // Guards against a grid that misses the links altogether and would pass without testing
  // anything.
  EXPECT_GT(places, 0);
}

}  // namespace
}  // namespace support
