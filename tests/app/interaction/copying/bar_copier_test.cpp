#include "app/interaction/copying/bar_copier.h"
#include "support/interaction/user.h"

namespace support {
namespace {

using namespace gantt;
using app::KeyCode;
using Ids = std::vector<std::string>;

class Clipboard : public InteractionTest {
 protected:
  void mark(const Ids& ids) {
    for (const YcNode& node : chart.NodeCollection()) node.SetMarked(false);
    for (const std::string& id : ids) chart.NodeByID(id).SetMarked(true);
  }
  Ids marked() {
    Ids ids = rows();
    std::erase_if(ids, [&](const std::string& id) { return !chart.NodeByID(id).Marked(); });
    return ids;
  }
  void copy(const Ids& ids) {
    mark(ids);
    key(KeyCode::c, kControl);
  }
  void paste(const std::string& target, bool after = false) {
    mark({target});
    key(KeyCode::v, {.shift = after, .control = true});
  }
  void write(const std::string& id, int field, const char* value) {
    const YcNode node = chart.NodeByID(id);
    node.SetDataField(field, value);
    node.Update();
  }
};

TEST_F(Clipboard, PastesNodesInTheirOrderWithTheLinksBetweenThem) {
  copy({"2", "1"});
  paste("3");
  paste("1", /*after=*/true);
  EXPECT_EQ(rows(), (Ids{"1", "6", "7", "2", "4", "5", "3"}));
  EXPECT_EQ(chart.NodeByID("7").DataField(kName), FieldValue("Foundations"));
  EXPECT_TRUE(chart.LinkByID("4|5") && chart.LinkByID("6|7"));

  copy({"3"});
  paste("3");
  EXPECT_EQ(chart.NodeCollection().Count(), 8);
  EXPECT_EQ(chart.LinkCollection().Count(), 3);
}

TEST_F(Clipboard, MarksWhatItHasPasted) {
  paste("1");
  copy({"1", "2"});
  key(KeyCode::v, kControl);
  EXPECT_EQ(marked(), (Ids{"4", "5"}));
  key(KeyCode::v, {.shift = true, .control = true});
  EXPECT_EQ(rows(), (Ids{"4", "5", "6", "7", "1", "2", "3"}));
  EXPECT_EQ(marked(), (Ids{"6", "7"}));
  mark({});
  key(KeyCode::v, kControl);
  EXPECT_EQ(rows().size(), 7);
}

TEST_F(Clipboard, TheLatestCopiesOfManyStay) {
  chart = YcGantt(testLook());
  addStaircase(chart, 5000);
  for (const YcNode& node : chart.NodeCollection()) node.SetMarked(true);
  const auto hasCopy = [&](int user) {
    return inside([&](app::RyMouseHandler& mouse) {
      return !mouse.clipboards().of(std::to_string(user)).isEmpty();
    });
  };
  for (int user = 1; user <= 9; ++user) {
    inside([&](auto& mouse) { return mouse.key(KeyCode::c, kControl, std::to_string(user)); });
  }
  for (int user = 9; user > 1; --user) EXPECT_TRUE(hasCopy(user)) << user;
  EXPECT_FALSE(hasCopy(1));
}

TEST_F(Clipboard, WhatWasCutCanBePasted) {
  mark({"1", "2"});
  key(KeyCode::x, kControl);
  EXPECT_EQ(rows(), Ids{"3"});
  paste("3", /*after=*/true);
  EXPECT_EQ(rows(), (Ids{"3", "4", "5"}));
  EXPECT_TRUE(chart.LinkByID("4|5"));

  YcGantt loaded(support::testLook());
  loaded.SetSize(1000, 240);
  for (const YcNode& node : chart.NodeCollection()) loaded.InsertNodeRecord(node.AllData());
  loaded.InsertLinkRecord({"4", "5"});
  mark({});
  EXPECT_TRUE(areSame(chart.RenderPng(), loaded.RenderPng()));
}

TEST_F(Clipboard, ARefusedNodeTakesOnlyItsOwnLinksAlongAndTheEventsFindTheOthers) {
  chart.InsertLinkRecord({"2", "3"});
  chart.EndLoading();
  chart.YcNodeCreating([](auto& args) {
    if (args.Node.DataField(kName) == FieldValue("Survey"))
      args.ReturnStatus = YcReturnStatus::ycRetStatFalse;
  });
  std::string told;
  chart.YcNodeCreated([&](auto& args) {
    told += args.Node.ID() + ":" + std::to_string(args.Node.OutgoingLinks().Count()) + " ";
  });
  copy({"1", "2", "3"});
  paste("1");
  EXPECT_EQ(told, "4:1 5:0 ");
  EXPECT_EQ(chart.LinkCollection().Count(), 3);
}

TEST_F(Clipboard, AHandlerMayDeleteTheTargetOrAllRecords) {
  copy({"1", "2"});
  chart.YcNodeCreating([&](auto&) { chart.DeleteNodeRecord({"3"}); });
  paste("3");
  EXPECT_EQ(rows(), (Ids{"1", "2", "4"}));
  chart.YcNodeCreating([&](auto&) { chart.Reset(YcResetAction::ycEmptyAllDataTables); });
  paste("1");
  EXPECT_EQ(rows(), Ids{});
}

TEST_F(Clipboard, ACopyThatTheFilterHidesTakesNoRow) {
  copy({"1", "2"});
  const YcFilter filter = chart.FilterCollection().Add("Open");
  const YcFilterSubCondition open = filter.AddSubCondition(-1);
  open.SetDataFieldIndex(kDone);
  open.SetOperator(YcOperator::ycIntLess);
  open.SetComparisonValueAsString("100");
  chart.SetDataFilter(filter);
  paste("2", /*after=*/true);
  EXPECT_EQ(yOf("5") - yOf("2"), 30);
  EXPECT_EQ(yOf("3") - yOf("5"), 30);
  chart.SetDataFilter({});
  EXPECT_TRUE(chart.LinkByID("4|5"));
  EXPECT_EQ(rows().size(), 5u);
}

TEST_F(Clipboard, ListsOfSuccessorsNameTheCopies) {
  chart =
      YcGantt(testLookWith("[Parameter]\nRelationType=SUCCESSOR_LIST\n"
                           "[EncryptedDataFieldIDs]\nIF_RL1=-1\nIF_RL2=7\nIF_RL3=-1\nIF_RL4=-1"));
  for (const auto& [id, successors] : {std::pair("1", "2;3"), {"2", "3"}, {"3", ""}}) {
    chart.InsertNodeRecord({id, "", march(1), march(6), 5, 0, "", successors});
  }
  chart.EndLoading();
  copy({"1", "2"});
  paste("3");
  chart.EndLoading();
  EXPECT_EQ(chart.LinkCollection().Count(), 4);
  EXPECT_EQ(chart.NodeByID("4").DataField(kTeam), FieldValue("5"));
  EXPECT_EQ(chart.NodeByID("5").DataField(kTeam), FieldValue());
  EXPECT_EQ(chart.NodeByID("5").OutgoingLinks().Count(), 0);
}

TEST_F(Clipboard, CopiesJoinTheGroupOfTheTarget) {
  for (const auto& [id, team] : {std::pair("1", "x"), {"2", "x"}, {"3", "y"}})
    write(id, kTeam, team);
  chart.SetArrangement(YcArrangementType::ycArrangementTypeGroupwise);
  chart.SetGroupingField(0, kTeam);
  chart.GroupNodes(true);
  copy({"3"});
  paste("2");
  EXPECT_EQ(chart.NodeByID("4").DataField(kTeam), FieldValue("x"));
  EXPECT_EQ(rows(), (Ids{"1", "4", "2", "3"}));
  copy({"1", "2", "3"});
  paste("1", /*after=*/true);
  EXPECT_EQ(rows(), (Ids{"1", "5", "6", "7", "4", "2", "3"}));
}

TEST_F(Clipboard, CopiesGetTheirCodesInTheOutline) {
  for (const auto& [id, code] : {std::pair("1", "1"), {"2", "1.1"}, {"3", "2"}})
    write(id, kCode, code);
  chart.SetArrangement(YcArrangementType::ycArrangementTypeHierarchical);
  chart.GroupNodes(true);
  copy({"3"});
  paste("2");
  EXPECT_EQ(chart.NodeByID("4").DataField(kCode), FieldValue("1.1"));
  EXPECT_EQ(chart.NodeByID("2").DataField(kCode), FieldValue("1.2"));
  copy({"2", "3"});
  paste("1", /*after=*/true);
  EXPECT_EQ(rows(), (Ids{"1", "4", "2", "5", "6", "3"}));
  EXPECT_EQ(chart.NodeByID("6").DataField(kCode), FieldValue("3"));
}

// Also after the originals have gone. What is folded needs no mark of its own.
TEST_F(Clipboard, ABranchKeepsItsShape) {
  const auto outline = [&] {
    std::string text;
    for (const std::string& id : rows()) {
      const YcNode node = chart.NodeByID(id);
      text += std::get<std::string>(node.DataField(kCode)) + " " +
              std::get<std::string>(node.DataField(kName)) + "; ";
    }
    return text;
  };
  const std::string branch = "Survey; 1.1 Foundations; 1.1.1 Deeper; 1.2 Beside; ";
  const struct {
    const char* folded;
    Ids marked;
  } cases[] = {{"", {"1", "2", "4", "5"}}, {"2", {"1", "2", "5"}}, {"1", {"1"}}};
  for (const auto& [folded, marked] : cases) {
    chart = smallPlan();
    for (const auto& [id, code] : {std::pair("1", "1"), {"2", "1.1"}, {"3", "2"}})
      write(id, kCode, code);
    chart.InsertNodeRecord({"4", "Deeper", march(8), march(9), 1, 0, "1.1.1"});
    chart.InsertNodeRecord({"5", "Beside", march(8), march(9), 1, 0, "1.2"});
    chart.SetArrangement(YcArrangementType::ycArrangementTypeHierarchical);
    chart.GroupNodes(true);
    if (*folded) chart.NodeByID(folded).SuperGroup().SetCollapsed(true);
    ASSERT_EQ(outline(), "1 " + branch + "2 Handover; ");
    mark(marked);
    key(KeyCode::x, kControl);
    EXPECT_EQ(outline(), "1 Handover; ");
    paste("3");
    EXPECT_EQ(outline(), "1 " + branch + "2 Handover; ");
    paste("3", /*after=*/true);
    EXPECT_EQ(outline(),
              "1 " + branch + "2 Handover; 3 Survey; 3.1 Foundations; 3.1.1 Deeper; 3.2 Beside; ");
  }
}

}  // namespace
}  // namespace support
