#include <gtest/gtest.h>

#include <nlohmann/json.hpp>

#include "app/model/document/project.h"
#include "app/settings/node_edit_data.h"
#include "control/dialogs/dialog_host.h"
#include "support/controls/gallery.h"
#include "support/interaction/user.h"
#include "support/ui/grids.h"
#include "ui/dialogs/records/record_dialog.h"

namespace gantt {
namespace {

using namespace support;
using controls::Key;
using Json = nlohmann::json;

constexpr int kValues = 1, kVisibleColumn = 2;
enum LinkField { kPredecessor, kSuccessor, kType, kLag };
constexpr char16_t kNextRecord[] = u"Show next marked activity";

YcConfigurationStorage withEditableIds() {
  YcConfigurationStorage storage = YcGantt().ConfigurationStorage();
  const std::size_t line = storage.InterfaceDefinition.find("1;ID;");
  storage.InterfaceDefinition.replace(storage.InterfaceDefinition.find(";0001", line), 5, ";0101");
  return storage;
}

class RecordEditor : public InteractionTest {
 protected:
  explicit RecordEditor(const YcConfigurationStorage& storage = testLook())
      : InteractionTest(storage) {
    control().project().getNodeEditData().setSortEntries(false);
    chart.YcNodeModified([this](auto&) { ++modified; });
  }

  void markAll() {
    for (const char* id : {"1", "2", "3"}) chart.NodeByID(id).SetMarked(true);
  }
  Script& enter(int row, controls::TextView text) {
    return script.cell(kValues, row).key(controls::keyOf('A'), {.control = true}).type(text);
  }
  FieldValue field(const char* id, int index) { return chart.NodeByID(id).DataField(index); }
  ui::RyDCEditDialog& dialog() {
    return dynamic_cast<ui::RyDCEditDialog&>(*script.find(u"Cancel").window());
  }
  void picture(const char* name) {
    script.look([=, this] {
      expectTidy(dialog());
      writeGalleryPicture(dialog(), name);
    });
  }

  Script script{detail::DnSessionContent::of(chart)->dialogHost().desktop};
  int modified = 0;
};

class KeyEditor : public RecordEditor {
 protected:
  KeyEditor() : RecordEditor(withEditableIds()) {}
};

TEST_F(RecordEditor, HoldsTheEditsOfEachRecordUntilOk) {
  markAll();
  const Snapshot before = snapshot();
  const FieldValue start = field("2", kStart);
  for (const bool confirms : {false, true}) {
    script.click(kNextRecord).look([&] {
      EXPECT_TRUE(dialog().header() == u"Node \"2\" (Node 2 of 3)");
    });
    picture("edit_node");
    enter(kName, u"Piles").click(kNextRecord).click(confirms ? u"OK" : u"Cancel");
    EXPECT_EQ(chart.EditMarkedNodes(), confirms);
    EXPECT_EQ(snapshot() == before, !confirms);
    EXPECT_EQ(modified, confirms ? 1 : 0);
  }
  EXPECT_EQ(field("2", kName), FieldValue("Piles"));
  EXPECT_EQ(field("2", kStart), start);
}

TEST_F(RecordEditor, ChecksNumbersAndAppliesDates) {
  enter(kDone, u"abc").click(u"OK").expectMessage(u"\"abc\" is not an integer");
  script.key(Key::escape);
  enter(kDone, u"40").key(Key::enter).key(Key::up, {.control = true});
  script.cell(kValues, kEnd).key(Key::f4).key(Key::up).click(u"Apply");
  script.look([&] { EXPECT_EQ(modified, 1); }).click(u"Close");
  const FieldValue end = field("1", kEnd);
  EXPECT_FALSE(chart.EditNode(chart.NodeByID("1")));
  EXPECT_EQ(field("1", kDone), FieldValue(41));
  EXPECT_NE(field("1", kEnd), end);
}

TEST_F(RecordEditor, ANewStartMovesTheEnd) {
  enter(kDuration, u"-5").click(u"OK").expectMessage(u"\"Duration\" cannot be \"-5\"");
  enter(kDuration, u"5");
  enter(kStart, u"15.03.27").click(u"OK");
  EXPECT_TRUE(chart.EditNode(chart.NodeByID("1")));
  EXPECT_EQ(field("1", kStart), FieldValue(march(15)));
  EXPECT_EQ(field("1", kEnd), FieldValue(march(20)));
}

TEST_F(RecordEditor, WhatTheApplicationRefusesCanBeCorrected) {
  chart.YcNodeModifying([](auto& event) {
    if (event.Node.DataField(kName) == FieldValue("Other")) event.ReturnStatus = {};
  });
  markAll();
  enter(kName, u"Other").click(kNextRecord);
  enter(kName, u"Piles").click(u"OK").expectMessage(u"not accepted").look([&] {
    EXPECT_TRUE(dialog().header() == u"Node \"1\" (Node 1 of 3)");
    EXPECT_EQ(field("1", kName), FieldValue("Survey"));
  });
  enter(kName, u"Tests").click(u"OK");
  const YcRequest onBar{{"gantt.cmd", "doubleclick"}, {"gantt.x", "580"}, {"gantt.y", "93"}};
  EXPECT_EQ(Json::parse(chart.HandleRequest(onBar))["message"], "") << "the dialog has told it";
  EXPECT_EQ(field("1", kName), FieldValue("Tests"));
  EXPECT_EQ(field("2", kName), FieldValue("Piles"));
}

TEST_F(RecordEditor, TellsWhatWasEnteredForARecordThatHasGone) {
  const auto message = [&] {
    return std::string(Json::parse(chart.HandleRequest({{"gantt.cmd", "paint"}}))["message"]);
  };
  const std::string gone = "The record that was being edited has been deleted.";
  for (const char* id : {"2", "3"}) chart.NodeByID(id).SetMarked(true);
  script.look([&] { chart.NodeByID("2").Delete(); }).key(Key::tab);
  enter(kDone, u"30").key(Key::enter);
  enter(kName, u"Oth").look([&] {
    EXPECT_EQ(message(), gone) << "it goes on with the next one";
    chart.NodeByID("3").Delete();
  });
  script.type(u"er");
  chart.EditMarkedNodes();
  EXPECT_EQ(message(), gone + " “Other” was not stored. “30” was not stored.");
  EXPECT_EQ(message(), "");
}

TEST_F(RecordEditor, OpensOnADoubleClickAndRemembersTheVisibleFields) {
  script.cell(kVisibleColumn, kName).click(u"OK");
  const YcConfigurationStorage before = chart.ConfigurationStorage();
  doubleClick({580, 93});
  EXPECT_NE(chart.ConfigurationStorage(), before);
  EXPECT_EQ(modified, 0);
}

TEST_F(RecordEditor, ALinkLeadsOnlyToNodes) {
  picture("edit_link");
  enter(kSuccessor, u"9").key(Key::tab).expectMessage(u"Invalid ID").key(Key::escape);
  enter(kSuccessor, u"3").cell(kValues, kType).key(Key::f4).key(Key::down).key(Key::enter);
  script.click(u"OK");
  const YcLink link = *chart.LinkCollection().begin();
  EXPECT_TRUE(chart.EditLink(link));
  EXPECT_EQ(link.SuccessorNode().ID(), "3");
  EXPECT_EQ(link.DataField(kType), FieldValue("FF"));
}

TEST_F(RecordEditor, ALagStaysBesideARefusedType) {
  enter(kLag, u"7").key(Key::enter);
  enter(kType, u"finish").key(Key::enter);
  script.click(u"OK").expectMessage(u"\"finish\" is no type of links");
  enter(kType, u"FF").key(Key::enter);
  script.click(u"OK");
  const YcLink link = *chart.LinkCollection().begin();
  EXPECT_TRUE(chart.EditLink(link));
  EXPECT_EQ(link.DataField(kLag), FieldValue(7));
  EXPECT_EQ(link.DataField(kType), FieldValue("FF"));
}

TEST_F(RecordEditor, OpensOnADoubleClickOnALink) {
  constexpr Point kOnLink{496, 63};
  enter(kLag, u"2").click(u"OK");
  doubleClick(kOnLink);
  EXPECT_EQ((*chart.LinkCollection().begin()).DataField(kLag), FieldValue(2));
  chart.YcLinkDoubleClicking([](auto& event) { event.ReturnStatus = {}; });
  doubleClick(kOnLink);
}

TEST_F(RecordEditor, EditsTheRecordOfAGroup) {
  chart.SetGroupingField(0, kName);
  chart.SetArrangement(YcArrangementType::ycArrangementTypeGroupwise);
  chart.GroupNodes(true);
  const YcGroup group = chart.GroupCollection().GroupByName("Survey");
  picture("edit_group");
  enter(kName, u"Other");  // which its nodes would not follow
  enter(kTeam, u"Red").click(u"OK");
  EXPECT_TRUE(chart.EditGroup(group));
  EXPECT_EQ(group.DataField(kTeam), FieldValue("Red"));
  EXPECT_EQ(group.Name(), "Survey");
  EXPECT_FALSE(chart.RenderPng().empty());
}

TEST_F(RecordEditor, LeavesTheDatesOfAParentToItsChildren) {
  for (const auto& [id, code] : {std::pair("1", "1"), {"2", "1.1"}, {"3", "2"}}) {
    const YcNode node = chart.NodeByID(id);
    node.SetDataField(kCode, code);
    node.Update();
  }
  chart.GroupNodes(true);
  int asked = 0;
  chart.YcDataRecordModifying([&](auto&) { ++asked; });
  for (const bool showsBar : {true, false}) {
    chart.SetSummaryBarsVisible(-1, showsBar);
    script.cell(kValues, kEnd).key(Key::f4).key(Key::up).click(u"OK");
    chart.EditNode(chart.NodeByID("1"));
    EXPECT_EQ(asked, showsBar ? 0 : 1);
  }
}

TEST_F(KeyEditor, RefusesAnIdThatIsInUse) {
  const YcNode node = chart.NodeByID("2");
  enter(kId, u"1").click(u"OK").expectMessage(u"in use").look([&] { EXPECT_EQ(node.ID(), "2"); });
  enter(kId, u"7").click(u"OK");
  EXPECT_TRUE(chart.EditNode(node));
  EXPECT_EQ(field("1", kName), FieldValue("Survey"));
  EXPECT_EQ(field("7", kName), FieldValue("Foundations"));
}

TEST_F(KeyEditor, RefusesOneNewIdForTwoNodes) {
  markAll();
  enter(kId, u"7").click(kNextRecord);
  enter(kId, u"7").click(u"OK").expectMessage(u"in use").click(u"Cancel");
  EXPECT_FALSE(chart.EditMarkedNodes());
}

class NewNodeEditor : public RecordEditor {
 protected:
  NewNodeEditor() : RecordEditor(testLookWith("[Parameter]\nEditNewNode=YES")) {}
};

TEST_F(NewNodeEditor, DecidesWhetherACopyStays) {
  const Snapshot before = snapshot();
  for (const bool confirms : {false, true}) {
    enter(kName, u"Copy").look([&] { chart.RenderDesktopPng(); });
    script.click(confirms ? u"OK" : u"Cancel");
    drag({580, 93}, {700, 93}, kControl, 2);
    EXPECT_EQ(snapshot().records == before.records, !confirms);
  }
  EXPECT_EQ(rows().size(), 4u);
  EXPECT_EQ(field("4", kName), FieldValue("Copy"));
  EXPECT_EQ(modified, 0);
}

class NewLinkEditor : public RecordEditor {
 protected:
  NewLinkEditor() : RecordEditor(testLookWith("[Parameter]\nEditNewLink=YES")) {}
};

TEST_F(NewLinkEditor, DecidesWhetherTheLinkStaysAndWhereItLeads) {
  chart.SetInteractionMode(YcInteractionMode::ycPencil);
  const Snapshot before = snapshot();
  for (const bool confirms : {false, true}) {
    enter(kSuccessor, u"1").look([&] { chart.RenderDesktopPng(); });
    script.click(confirms ? u"OK" : u"Cancel");
    drag({668, 123}, {541, 93});
    EXPECT_EQ(snapshot() == before, !confirms);
  }
  EXPECT_EQ(chart.LinkByID("3|1").SuccessorNode().ID(), "1");
  EXPECT_EQ(chart.NodeByID("2").IncomingLinks().Count(), 1);
}

TEST(RecordFields, ReadTypedNumbersByTheirKind) {
  using enum ui::FieldKind;
  using Value = app::FieldValue;
  const struct {
    ui::FieldKind kind;
    app::Text typed;
    Value present;
    std::optional<Value> value;
  } cases[] = {
      {integer, u" +12 ", {}, 12},
      {integer, u"1.5", {}, {}},
      {integer, u"99999999999", 1, {}},
      {integer, u"", 1, Value()},
      {integer, u"12 or so", u"kg 3", u"kg 12"},
      {decimal, u"-12,5", {}, -12.5},
      {decimal, u"EUR 13,50", u"EUR 12,50", u"EUR 13,50"},
      {floatingPoint, u"nan", 1.5, {}},
      {floatingPoint, u"", 1.5, 1.5},
      {calendar, u"<not specified>", u"Base", Value()},
  };
  const User user;
  const ui::FieldTexts texts(user.control().project());
  for (const auto& c : cases) {
    EXPECT_TRUE(texts.parse(c.kind, c.typed, c.present) == c.value) << app::toUtf8(c.typed);
  }
}

TEST(RecordFields, ShowAndReadNumbersAsTheCellsDo) {
  using enum ui::FieldKind;
  const User user(testLookWith("[Settings]\nDoubleOutputFormat=I.III,DD"));
  const ui::FieldTexts texts(user.control().project());
  EXPECT_EQ(texts.show(decimal, 1234.5), u"1234,5");
  EXPECT_EQ(ui::formatSpinValue(texts.spinOf(decimal), 123450), u"1234,50");
  EXPECT_EQ(texts.parse(decimal, u"1.234,5", {}), app::FieldValue(1234.5));
  EXPECT_EQ(texts.parse(integer, u"1.000", {}), app::FieldValue(1000));
  EXPECT_EQ(texts.parse(decimal, u"EUR 1.000", u"EUR 2,50"), app::FieldValue(u"EUR 1000"));
  EXPECT_EQ(texts.parse(decimal, u"1.5", {}), std::nullopt);
}

}  // namespace
}  // namespace gantt
