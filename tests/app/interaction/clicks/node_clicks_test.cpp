#include "app/interaction/clicks/node_clicks.h"

#include "app/interaction/editing/in_place_editor.h"
#include "support/interaction/user.h"

namespace support {
namespace {

using namespace gantt;
using app::KeyCode;
using app::Point;

constexpr Point kFirstBar{464, 63};
constexpr Point kSecondBar{541, 93};
constexpr Point kSecondName{100, 93};
constexpr Point kThirdName{100, 123};
constexpr Point kWeekend{657, 63};

class Clicks : public InteractionTest {
 protected:
  std::string marked() {
    std::string ids;
    for (const YcNode& node : chart.NodeCollection()) ids += node.Marked() ? node.ID() : "";
    return ids;
  }
  void groupByTeam() {
    chart.UpdateNodeRecord({"1", "Survey", march(1), march(6), 5, 100, "", "x"});
    chart.UpdateNodeRecord({"2", "Foundations", march(8), march(20), 10, 40, "", "x"});
    chart.UpdateNodeRecord({"3", "Handover", march(22), march(22), 0, 0, "", "y"});
    chart.SetArrangement(YcArrangementType::ycArrangementTypeGroupwise);
    chart.SetGroupingField(0, kTeam);
    chart.GroupNodes(true);
  }
  Point signInRow(int y) {
    return inside([&](app::RyMouseHandler& mouse) {
      Point at{0, y};
      while (at.x < 100 && !isOnCollapseSign(identifyObjects(mouse.view(), at), mouse.view()))
        ++at.x;
      return at;
    });
  }
  bool isEditing() { return mouse().getInPlaceEditor().isOpen(); }

  std::string told;
};

TEST_F(Clicks, MarkAsTheKeysSayAndTellOfEachChange) {
  int changes = 0;
  chart.YcNodesMarked([&](auto&) { ++changes; });
  const struct {
    Point at;
    Keys keys;
    const char* marked;
    int changes;
  } steps[] = {
      {kFirstBar, {}, "1", 1},         {kFirstBar, {}, "1", 1},   {kThirdName, kShift, "123", 2},
      {kSecondBar, kControl, "13", 3}, {kSecondName, {}, "2", 4}, {{800, 63}, kControl, "2", 4},
      {{800, 63}, {}, "", 5},          {kFirstBar, {}, "1", 6},   {kWeekend, {}, "", 7}};
  for (const auto& step : steps) {
    click(step.at, step.keys);
    EXPECT_EQ(marked(), step.marked);
    EXPECT_EQ(changes, step.changes) << step.marked;
  }
}

TEST_F(Clicks, TellTheirKindAndPlaceAndCanBeRefused) {
  const auto note = [&](const char* kind) {
    return [this, kind](YcNodeClickEventArgs& args) {
      told += kind + args.Node.ID() +
              (args.Location == YcLocation::ycInTable ? " table " : " bar ") +
              std::to_string(args.X) + ";";
      args.ReturnStatus = YcReturnStatus::ycRetStatFalse;
    };
  };
  chart.YcNodeLeftClicking(note("left "));
  chart.YcNodeRightClicking(note("right "));
  chart.YcNodeDoubleClicking(note("double "));
  click(kSecondName);
  rightClick(kFirstBar);
  doubleClick(kSecondBar);
  EXPECT_EQ(told, "left 2 table 100;right 1 bar 464;double 2 bar 541;");
  EXPECT_EQ(marked(), "");
}

TEST_F(Clicks, ARightOneMarksWhatAMenuWouldBeAbout) {
  chart.YcNodeLeftClicking([&](auto& args) { told += args.Node.ID(); });
  rightClick(kFirstBar);
  EXPECT_EQ(marked(), "1");
  rightClick(kSecondName);
  EXPECT_EQ(marked(), "2");
  chart.NodeByID("1").SetMarked(true);
  rightClick(kSecondBar);
  EXPECT_EQ(marked(), "12");
  chart.YcNodeRightClicking(
      [](auto& args) { args.ReturnStatus = YcReturnStatus::ycRetStatNoPopup; });
  rightClick(kThirdName);
  EXPECT_EQ(marked(), "12");
  EXPECT_EQ(told, "1");

  groupByTeam();
  rightClick({150, 63});
  EXPECT_TRUE(chart.GroupCollection().FirstGroup().Marked());
}

TEST(ClicksOnFields, TheFunctionKeysOrASecondClickEditThem) {
  constexpr Point kLabel{580, 93}, kDate{230, 93};
  const struct {
    Point at;
    std::optional<KeyCode> key;
    const char* text;
  } cases[] = {{kLabel, {}, "Foundations"},
               {kLabel, KeyCode::f2, "Foundations"},
               {kSecondName, KeyCode::f2, "Foundations"},
               {kSecondName, KeyCode::f4, "08.03.27"},
               {kDate, KeyCode::f4, "08.03.27"}};
  for (const auto& c : cases) {
    User user(testLookWith(
        "[Parameter]\nBARShowInPlaceEditorOnTable=YES\nBARShowInPlaceEditorOnNode=YES\n"
        "ExtendedEditingBehaviour=YES\nFunctionKeyF2InvokesInplaceEditor=YES\n"
        "FunctionKeyF4InvokesInplaceEditor=YES\n[Layer_Format_1]\nFields=1"));
    user.click(c.at);
    c.key ? user.key(*c.key) : user.click(c.at);
    EXPECT_EQ(app::toUtf8(user.mouse().getInPlaceEditor().getCurrentFieldText()), c.text) << c.at.x;
  }
}

// The height of its bar goes by the data.
TEST(ClicksOnFields, ALabelStaysMarkedWhenItsBarChanges) {
  constexpr Point kLabel{580, 93};
  std::string pictures[2];
  for (const bool isMarkedBefore : {false, true}) {
    User user(testLookWith(
        "[Parameter]\nBARShowInPlaceEditorOnNode=YES\nExtendedEditingBehaviour=YES\n"
        "[Layer_Format_1]\nFields=1\n[Layer_1]\nHeight=416,300\nHeightField=7\n"
        "HeightFieldMap=Heights\n[Map_1]\nName=Heights\nType=MillimeterMap\n1=low,300"));
    const YcNode node = user.chart.NodeByID("2");
    if (isMarkedBefore) user.click(kLabel);
    const std::string before = user.chart.RenderPng();
    node.SetDataField(kTeam, "low");
    node.Update();
    EXPECT_NE(user.chart.RenderPng(), before);
    if (!isMarkedBefore) user.click(kLabel);
    pictures[isMarkedBefore] = user.chart.RenderPng();
  }
  EXPECT_EQ(pictures[0], pictures[1]);
}

TEST_F(Clicks, TheHammerDeletesAfterAsking) {
  chart.SetInteractionMode(YcInteractionMode::ycHammer);
  chart.YcDataRecordDeleting([](auto& args) {
    if (args.DataRecord.ID() == "1") args.ReturnStatus = YcReturnStatus::ycRetStatFalse;
  });
  chart.YcNodeDeleted([&](auto& args) { told += args.Node.ID(); });
  click(kFirstBar);
  doubleClick(kSecondBar);
  EXPECT_EQ(told, "");
  drag(kSecondBar, kSecondBar);
  EXPECT_EQ(told, "2");
  EXPECT_EQ(rows(), (std::vector<std::string>{"1", "3"}));
}

TEST_F(Clicks, TheFirstMarksAFieldAndTheSecondEditsIt) {
  chart.SetInPlaceEditingOnNodesInTableEnabled(true);
  chart.YcFieldSelecting([&](auto& args) {
    told += args.Node.ID();
    EXPECT_TRUE(args.FldRectComplete.Left < 100 && args.FldRectComplete.Right > 100);
    EXPECT_GT(args.ObjRectComplete.Width(), args.FldRectComplete.Width());
  });
  click(kSecondName);
  click(kThirdName);
  click(kThirdName, kShift);
  click(kSecondName);
  EXPECT_FALSE(isEditing());
  click(kSecondName);
  EXPECT_TRUE(isEditing());
  EXPECT_EQ(told, "2322");

  key(KeyCode::escape);
  chart.YcFieldSelecting([](auto& args) { args.ReturnStatus = YcReturnStatus::ycRetStatFalse; });
  click(kSecondName);
  EXPECT_FALSE(isEditing());
}

TEST_F(Clicks, TheSignCollapsesAGroupUnlessThatIsRefused) {
  groupByTeam();
  bool allowed = false;
  chart.YcGroupModifying([&](auto& args) {
    told += args.ModificationType == YcGroupModificationTypes::ycGMTMinusPressed ? "-" : "+";
    if (!allowed) args.ReturnStatus = YcReturnStatus::ycRetStatFalse;
  });
  chart.YcGroupModified([&](auto& args) { told += args.Group.Name(); });
  const YcGroup first = chart.GroupCollection().FirstGroup();
  click(signInRow(63));
  EXPECT_FALSE(first.NodesAndGroupsBelowCollapsed());
  allowed = true;
  click(signInRow(63));
  EXPECT_TRUE(first.NodesAndGroupsBelowCollapsed());
  doubleClick({150, 63});
  EXPECT_EQ(told, "--x+x");
}

TEST_F(Clicks, OnAGroupMarkIt) {
  groupByTeam();
  chart.YcGroupLeftClicking([&](auto& args) { told += "click " + args.Group.Name(); });
  chart.YcGroupsMarking([&](auto&) { told += ", marking"; });
  chart.YcGroupsMarked([&](auto&) { told += ", marked"; });
  click({150, 63});
  EXPECT_EQ(told, "click x, marking, marked");
  EXPECT_TRUE(chart.GroupCollection().FirstGroup().Marked());
  click({150, 63});
  EXPECT_EQ(told, "click x, marking, markedclick x") << "it is marked alone already";

  chart.NodeByID("3").SetMarked(true);
  click({150, 63});
  EXPECT_EQ(marked(), "");
  EXPECT_TRUE(chart.GroupCollection().FirstGroup().Marked());
}

TEST_F(Clicks, OnTheRowOfAMemberAreNotOnItsGroup) {
  groupByTeam();
  chart.SetInPlaceEditingOnNodesInTableEnabled(true);
  chart.YcNodeDoubleClicking([&](auto& args) {
    told += args.Node.ID();
    args.ReturnStatus = YcReturnStatus::ycRetStatFalse;
  });
  const Point name{100, yOf("2")};
  click(name);
  EXPECT_EQ(marked(), "2");
  click(name);
  EXPECT_TRUE(isEditing());
  doubleClick(name);
  EXPECT_EQ(told, "2");
}

TEST_F(Clicks, AHandlerMayDeleteWhatWasClicked) {
  chart.SetInPlaceEditingOnNodesInTableEnabled(true);
  chart.YcNodeLeftClicking([](auto& args) { args.Node.Delete(); });
  click(kSecondName);
  chart.YcNodeLeftClicking(nullptr);
  chart.YcFieldSelecting([](auto& args) { args.Node.Delete(); });
  click(kSecondName);
  EXPECT_EQ(rows(), std::vector<std::string>{"1"});
  EXPECT_EQ(marked(), "");
}

TEST_F(Clicks, TheArrowKeysMoveTheSelectionAndKeepItInSight) {
  chart.Reset(YcResetAction::ycEmptyAllDataTables);
  addStaircase(chart, 9);
  for (int step = 0; step < 8; ++step) key(KeyCode::down);
  EXPECT_EQ(marked(), "8");
  EXPECT_TRUE(chart.NodeByID("8").NodeRowInView());
  EXPECT_FALSE(chart.NodeByID("9").NodeRowInView());
  key(KeyCode::up, kShift);
  EXPECT_EQ(marked(), "78");
}

TEST_F(Clicks, ThePageKeysTakeTheMarkAlong) {
  chart.Reset(YcResetAction::ycEmptyAllDataTables);
  addStaircase(chart, 30);
  key(KeyCode::pageDown);
  EXPECT_EQ(marked(), "");
  key(KeyCode::pageUp);
  click({100, yOf("2")});
  const struct {
    KeyCode key;
    const char* marked;
  } steps[] = {{KeyCode::pageDown, "8"}, {KeyCode::down, "9"},   {KeyCode::pageDown, "15"},
               {KeyCode::pageUp, "9"},   {KeyCode::pageUp, "3"}, {KeyCode::pageUp, "1"},
               {KeyCode::pageUp, "1"}};
  for (const auto& step : steps) {
    key(step.key);
    EXPECT_EQ(marked(), step.marked);
    EXPECT_TRUE(chart.NodeByID(step.marked).NodeRowInView());
  }
  for (int page = 0; page < 5; ++page) key(KeyCode::pageDown);
  EXPECT_EQ(marked(), "30");
}

TEST_F(Clicks, TheArrowKeysGoOnFromThePlaceOfWhatWasDeleted) {
  const struct {
    std::string deleted;  // in the order in which they are marked
    KeyCode next;
    std::string marked;
  } cases[] = {
      {"3", KeyCode::down, "4"}, {"3", KeyCode::up, "2"},       {"234", KeyCode::down, "5"},
      {"432", KeyCode::up, "1"}, {"531", KeyCode::down, "2"},   {"1", KeyCode::up, "2"},
      {"6", KeyCode::down, "5"}, {"123456", KeyCode::down, ""},
  };
  for (const auto& one : cases) {
    chart.Reset(YcResetAction::ycEmptyAllDataTables);
    addStaircase(chart, 6);
    for (const char id : one.deleted) click({100, yOf({id})}, kControl);
    key(KeyCode::x, kControl);
    EXPECT_EQ(marked(), "");
    key(one.next);
    EXPECT_EQ(marked(), one.marked) << "after " << one.deleted;
  }
}

TEST(KeysOfSettings, GoOnAsTheSettingsSay) {
  using enum KeyCode;
  const struct {
    const char* setting;
    std::vector<KeyCode> keys;  // on the second name
    const char* expected;       // the marked nodes and column, and the text in the editor
  } cases[] = {
      {"", {enter, insert, escape, left}, "2 0 "},
      {"EnterSelectsNextCellBelow", {enter}, "3 0 "},
      {"EnterSelectsNextCellBelow", {enter, enter}, "3 0 "},
      {"EnterEditsNextCellBelow", {enter}, "3 0 Handover"},
      {"CursorLeftSelectsNextCell", {right, right, left}, "2 1 "},
      {"CursorLeftSelectsNextCell", {left}, "2 0 "},
      {"AlwaysSelectOneFieldTogetherWithTask", {escape}, "2 0 "},
      {"EscapeKeyDeselectsEverything", {escape}, " -1 "},
      {"InsertKeyCreatesNewTask", {insert, f2}, "4 0 "},
  };
  for (const auto& c : cases) {
    User user(testLookWith(
        "[Parameter]\nBARShowInPlaceEditorOnTable=YES\nExtendedEditingBehaviour=YES\n"
        "IndividualExtensions=YES\nFunctionKeyF2InvokesInplaceEditor=YES\nEditNewNode=NO\n" +
        std::string(*c.setting ? c.setting : "Nothing") + "=YES\n"));
    user.click(kSecondName);
    for (const KeyCode key : c.keys) user.key(key);
    std::string state;
    for (const YcNode& node : user.chart.NodeCollection()) state += node.Marked() ? node.ID() : "";
    const auto field = app::ShownField::marked(user.control().chart());
    state += ' ' + std::to_string(field ? field->getIndex() : -1) + ' ';
    state += app::toUtf8(user.mouse().getInPlaceEditor().getCurrentFieldText());
    EXPECT_EQ(state, c.expected) << c.setting;
  }
}

TEST_F(Clicks, TheSpaceBarFoldsTheMarkedGroup) {
  groupByTeam();
  const YcGroup group = chart.GroupCollection().FirstGroup();
  key(KeyCode::down);
  for (const bool folded : {true, false}) {
    key(KeyCode::space);
    EXPECT_EQ(group.Collapsed(), folded);
  }
}

TEST_F(Clicks, WhatIsFoldedAwayIsNoLongerMarked) {
  groupByTeam();
  const YcGroup group = chart.GroupCollection().FirstGroup();
  click({100, yOf("1")});
  click({100, yOf("3")}, kControl);
  EXPECT_EQ(marked(), "13");
  click(signInRow(63));
  ASSERT_TRUE(group.Collapsed());
  EXPECT_EQ(marked(), "3");
  key(KeyCode::x, kControl);
  EXPECT_EQ(chart.NodeCollection().Count(), 2);
}

TEST_F(Clicks, TheArrowKeysWorkWhenAFilterHasHiddenWhatWasMarked) {
  click(kFirstBar);
  chart.SetDataFilter(chart.FilterCollection().FilterByName("Milestones"));
  key(KeyCode::down);
  EXPECT_EQ(marked(), "3");
}

}  // namespace
}  // namespace support
