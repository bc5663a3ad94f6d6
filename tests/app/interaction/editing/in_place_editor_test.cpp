/*
 * Checks the editor that opens over a table cell or the label of a bar: where it opens, what text
 * it shows, how it reads typed text and when it refuses. Typist opens it on whatever lies under a
 * pixel, hands it text and reads both the text shown and the stored field. The editor stays open
 * after text is stored, so a test can type again or walk on to the next field. Most expectations
 * refer to node 2, whose row is at y = 93 in the plain chart.
 */
#include "app/interaction/editing/in_place_editor.h"

#include "app/appearance/layers/layer_handler.h"
#include "app/appearance/tables/band_box.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/document/project.h"
#include "app/model/records/records.h"
#include "app/views/bar_view.h"
#include "support/interaction/user.h"

namespace support {
namespace {

using namespace gantt;
using app::TextView;
using Direction = app::RyInPlaceEditor::Direction;

const std::string kInTables = "[Parameter]\nBARShowInPlaceEditorOnTable=YES\n";
// One x inside each of the first four columns, which end at 196, 270, 344 and 400.
constexpr int kColumnX[] = {100, 230, 300, 370};

class Typist : public User {
 public:
  // Counts the question before a change apart from the report after it. A test that sets its own
  // YcNodeModifying handler takes the place of the first counter, while the second goes on.
  explicit Typist(const YcConfigurationStorage& storage) : User(storage) {
    chart.YcNodeModifying([this](auto&) { ++asked; });
    chart.YcNodeModified([this](auto&) { ++told; });
  }
  explicit Typist(const std::string& changes = "") : Typist(testLookWith(kInTables + changes)) {}

  app::RyInPlaceEditor& editor() const { return mouse().getInPlaceEditor(); }
  void openCell(int column, int y = 93) {
    const Point cell{kColumnX[column], y};
    inside([&](auto&) {
      // Node and object are dereferenced without a check, so the point has to lie on a cell of an
      // existing row.
      const app::Hit hit = app::identifyObjects(control().view(), cell);
      editor().open({control().chart(), *hit.node, *hit.object, hit.field}, cell);
    });
  }
  bool type(TextView text) {
    return inside([&](auto&) { return editor().setCurrentFieldText(text); });
  }
  std::string shown() const { return app::toUtf8(editor().getCurrentFieldText()); }
  FieldValue field(int index) const { return chart.NodeByID("2").DataField(index); }

  int asked = 0;
  int told = 0;
};

TEST(InPlaceEditor, OpensOverTheCellAndStoresLikeAnUpdate) {
  Typist user;
  YcRect announced;
  user.chart.YcInPlaceEditorShowing([&](auto& args) { announced = args.ObjRectComplete; });
  user.openCell(0);
  const auto input = user.editor().getInput();
  ASSERT_TRUE(input);
  EXPECT_EQ(input->text, u"Foundations");
  EXPECT_EQ(input->rect, (app::PixelArea{0, 78, 196, 30}));
  EXPECT_EQ(input->alignment, app::HorizontalAlignment::left);
  EXPECT_FALSE(input->multiline);
  // The event gets the rectangle of the whole row, 400 wide, while the input covers just the cell,
  // 196 wide. Both are 30 high, from 78 to 108.
  EXPECT_EQ(announced, (YcRect{0, 78, 400, 108}));

  EXPECT_TRUE(user.type(u"Piles\r\nand caps"));
  // The line break typed as two characters is stored as a single one.
  EXPECT_EQ(user.field(kName), FieldValue("Piles\nand caps"));
  EXPECT_EQ(std::pair(user.asked, user.told), std::pair(1, 1));
}

TEST(InPlaceEditor, OpensOnTheMarkedFieldOrOnTheFirstDateBesideIt) {
  using Fields = app::RyInPlaceEditor::Fields;
  // With datesOnly a mark on the name leads to the start date, while a mark on the end date stays
  // where it is, as that is a date already.
  const struct {
    int column;
    Fields which;
    const char* text;
  } cases[] = {{0, Fields::any, "Foundations"},
               {0, Fields::datesOnly, "08.03.27"},
               {2, Fields::datesOnly, "20.03.27"}};
  for (const auto& c : cases) {
    Typist user;
    user.click({kColumnX[c.column], 93});
    user.inside([&](auto&) { user.editor().openOnMarkedField(c.which); });
    EXPECT_EQ(user.shown(), c.text);
  }
}

TEST(InPlaceEditor, OpensInTheSelectedRowWhereNoFieldIsMarked) {
  using Fields = app::RyInPlaceEditor::Fields;
  constexpr app::Point kFirstBar{460, 63};
  // Each case first clicks in the upper row, on the bar if there is no former cell, and then goes
  // down with the key. A former cell passes its column on to the lower row, as with the end date
  // in the third case.
  const struct {
    std::optional<app::Point> formerCell;
    Fields which;
    const char* text;
  } cases[] = {{{}, Fields::any, "Foundations"},
               {{}, Fields::datesOnly, "08.03.27"},
               {app::Point{kColumnX[2], 63}, Fields::any, "20.03.27"},
               {app::Point{kColumnX[0], 63}, Fields::datesOnly, "08.03.27"},
               {app::Point{kColumnX[3], 63}, Fields::any, ""}};
  for (const auto& c : cases) {
    Typist user;
    const auto fields =
        user.chart.DataTableCollection().FirstDataTable().DataTableFieldCollection();
    // Locks the column of the last case. The text then has to stay empty: the editor must not turn
    // to another column when the chosen one can't be edited.
    fields.DataTableFieldByIndex(kDone).SetEditable(false);
    user.click(c.formerCell.value_or(kFirstBar));
    user.key(app::KeyCode::down);
    user.inside([&](auto&) { user.editor().openOnMarkedField(c.which); });
    EXPECT_EQ(user.shown(), c.text);
  }
}

TEST(InPlaceEditor, OpensWhereTheMarksAre) {
  using enum app::KeyCode;
  // Gives -1 where no field is marked, which keeps that apart from the first column with its index
  // 0.
  const auto markedCell = [](Typist& user) {
    const auto field = app::ShownField::marked(user.control().chart());
    return field ? field->getIndex() : -1;
  };
  const app::Point kEnd{kColumnX[2], 63}, kSecondBar{541, 93};
  Typist user;
  user.click(kEnd);
  user.key(down);
  EXPECT_EQ(markedCell(user), 2) << "a key stays in the column";
  user.key(up);
  user.click(kSecondBar);
  EXPECT_EQ(markedCell(user), -1) << "a bar means its task";
  user.inside([&](auto&) { user.editor().openOnMarkedField(app::RyInPlaceEditor::Fields::any); });
  EXPECT_EQ(user.shown(), "Foundations");
}

// That has no row of its own.
TEST(InPlaceEditor, OpensOnTheLabelOfABarBesideOthers) {
  Typist user(
      "ExtendedEditingBehaviour=YES\nIndividualExtensions=YES\n"
      "FunctionKeyF2InvokesInplaceEditor=YES\n[Layer_Format_1]\nFields=1");
  // The same team puts both tasks into one group, and as all nodes of a group share a row, their
  // labels are the only place to edit them.
  for (const char* const id : {"1", "2"}) user.chart.NodeByID(id).SetDataField(kTeam, "Ann");
  user.chart.GroupLevelLayoutCollection().FirstGroupLevelLayout().SetAllNodesInOneRow(true);
  user.chart.SetArrangement(YcArrangementType::ycArrangementTypeGroupwise);
  user.chart.SetGroupingField(0, kTeam);
  user.chart.GroupNodes(true);
  user.click({100, 63});
  ASSERT_TRUE(user.chart.GroupCollection().FirstGroup().Marked());
  EXPECT_EQ(user.editor().takesLetters(), false) << "titles aren't edited";
  // The first step to the right leads from the title to node 1, the second to node 2, so the key
  // has to open the label of the second bar.
  user.key(app::KeyCode::right);
  EXPECT_TRUE(user.chart.NodeByID("1").Marked());
  user.key(app::KeyCode::right);
  EXPECT_EQ(user.editor().takesLetters(), true);
  user.key(app::KeyCode::f2);
  EXPECT_EQ(user.shown(), "Foundations");
}

TEST(InPlaceEditor, ScrollsToTheCellThatTheKeysOpen) {
  Typist user;
  user.openCell(3);
  const int width = user.editor().getInput()->rect.width;
  // Pulls the edge of the table from 402 to 150, which leaves the fourth column out of sight.
  // Going back from the first cell wraps round to that column, and its input must be as wide as
  // before, not cut off.
  user.drag({402, 200}, {150, 200});
  user.click({100, 93});
  user.inside([&](auto&) {
    user.editor().openOnMarkedField(app::RyInPlaceEditor::Fields::any);
    user.editor().changeEditField(Direction::previous);
  });
  EXPECT_EQ(user.editor().getInput()->rect.width, width);
}

TEST(InPlaceEditor, ShowsDatesAsTheTableDoesWithTheirTimes) {
  // A time of day that the format leaves out is added behind the date: 390 minutes give 06:30.
  // Midnight adds nothing, and a format with hours of its own doesn't get them twice. "TW WW" has
  // no day or month to type, so a full date takes its place.
  const struct {
    const char* format;
    DateTime date;
    const char* shown;
  } cases[] = {
      {"DD.MM.YY", march(8), "08.03.27"},
      {"MM/DD/YYYY", march(9) + std::chrono::minutes(390), "03/09/2027 06:30"},
      {"DD.MM. hh:mm", march(9) + std::chrono::minutes(390), "09.03. 06:30"},
      {"MM/DD/YYYY HH:mm TH", march(9) + std::chrono::minutes(390), "03/09/2027 06:30 a.m."},
      {"DD.MM.YY hh:mm", march(9) + std::chrono::minutes(390), "09.03.27 06:30"},
      {"TW WW", march(9) + std::chrono::minutes(390), "09.03.2027 06:30"}};
  for (const auto& c : cases) {
    Typist user;
    user.chart.SetDateOutputFormat(c.format);
    const YcNode node = user.chart.NodeByID("2");
    node.SetDataField(kStart, c.date);
    node.Update();
    user.openCell(1);
    EXPECT_EQ(user.shown(), c.shown);
  }
}

// The field's own format is "YYYY-MM-DD hh:mm:ss".
TEST(InPlaceEditor, ReadsDatesAsTheTableAndTheSettingsWriteThem) {
  // The table's format settles the order of the parts, not the characters between them: 10/3/27 is
  // 10 March under DD.MM.YY, and so is 3/10/27 under MM/DD/YY. A text that starts with a year of
  // four digits is read year first, even under these two.
  const struct {
    const char* format;  // of the dates in the table
    TextView typed;
    DateTime date;
  } cases[] = {
      {"DD.MM.YY", u"2027-03-09 00:00:00", march(9)},
      {"DD.MM.YY", u"2027-3-9", march(9)},
      {"DD.MM.YY", u"10.03.2027;00:00:00;", march(10)},
      {"DD.MM.YY", u"10.3.27", march(10)},
      {"DD.MM.YY", u"10/3/27", march(10)},
      {"DD.MM.YY", u"10.03.27 06:30", march(10) + std::chrono::minutes(390)},
      {"MM/DD/YY", u"3/10/27", march(10)},
      {"YY-MM-DD", u"27/3/10", march(10)},
      {"YY-MM-DD", u"2027-03-10 06:30", march(10) + std::chrono::minutes(390)},
      {"MM/DD/YY", u"2027-03-10", march(10)},
  };
  for (const auto& c : cases) {
    Typist user;
    user.chart.SetDateOutputFormat(c.format);
    user.openCell(1);
    EXPECT_TRUE(user.type(c.typed));
    EXPECT_EQ(user.field(kStart), FieldValue(c.date)) << c.format << ' ' << app::toUtf8(c.typed);
  }
  Typist user;
  user.openCell(1);
  EXPECT_TRUE(user.type(u""));
  // An empty text clears the date, since this field may be empty.
  EXPECT_EQ(user.field(kStart), FieldValue());

  // "4.3.2027" would be the 3rd of April here.
  user.chart.SetDateOutputFormat("MM/DD/YYYY");
  user.openCell(1);
  // There is no month 15, and the text is refused rather than read with day and month swapped.
  EXPECT_FALSE(user.type(u"15.3.2027"));
}

TEST(InPlaceEditor, ReadsADateAsItsColumnShowsItOrAsItsFieldHasIt) {
  // The count runs on past the end of March: 36 - 31 gives 5 April, and 278 gives 3 December.
  const DateTime april5 = march(36), december3 = march(278);
  // Parts that the typed text lacks come from the stored 20 March 2027. So "Apr 2027" keeps the
  // 20th and gives march(51), "04/05" keeps the year, and "25" keeps both month and year.
  const struct {
    // With /e the column shows the day before the stored one, 19 March for the 20th. Typed days
    // are therefore stored one day later, 25 March as march(26), even when they are written in the
    // order of the field.
    const char* column;
    // Serves for texts that don't fit the column. Where both could read the text the column wins:
    // 03.12.2027 is 3 December under DD.MM.YY, although the field puts the month first.
    const char* field;
    const char* shown;
    TextView typed;
    DateTime date;
  } cases[] = {
      {"MM/DD/YYYY", "YYYY-MM-DD", "03/20/2027", u"04/05/2027", april5},
      {"MM/DD", "YYYY-MM-DD", "03/20", u"04/05/2027", april5},
      {"MM/DD", "YYYY-MM-DD", "03/20", u"04/05", april5},
      {"MMM YYYY", "YYYY-MM-DD", "Mar 2027", u"Apr 2027", march(51)},
      {"TW WW", "YYYY-MM-DD", "20.03.27", u"05.04.27", april5},
      {"DD MMM YY", "MM/DD/YYYY", "20 Mar 27", u"04/05/2027", april5},
      {"DD.MM.YY", "MM.DD.YYYY", "20.03.27", u"03.12.2027", december3},
      {"DD.MM.YY", "MM/DD/YYYY", "20.03.27", u"25", march(25)},
      {"DD MMM YY/e", "YYYY-MM-DD", "19 Mar 27", u"25 Mar 27", march(26)},
      {"DD MMM YY/e", "MM/DD/YYYY", "19 Mar 27", u"03/25/2027", march(26)},
      {"DD MMM YY/e", "MM/DD/YYYY", "19 Mar 27", u"2027-03-25", march(26)},
  };
  for (const auto& c : cases) {
    Typist user(std::string("[Table_1_Format_2]\nDateOutputFormat=,,") + c.column + ",\n");
    const auto fields =
        user.chart.DataTableCollection().DataTableByName("Maindata").DataTableFieldCollection();
    fields.DataTableFieldByName("End").SetDateFormat(c.field);
    user.openCell(2);
    EXPECT_EQ(user.shown(), c.shown);
    EXPECT_TRUE(user.type(c.typed));
    EXPECT_EQ(user.field(kEnd), FieldValue(c.date)) << c.column << ' ' << app::toUtf8(c.typed);

    const YcNode node = user.chart.NodeByID("2");
    // The column doesn't show the 9 hours, so they must not slip into the new date: the same text
    // has to give the same midnight as before.
    node.SetDataField(kEnd, march(20) + std::chrono::hours(9));
    node.Update();
    user.openCell(2);
    EXPECT_TRUE(user.type(c.typed));
    EXPECT_EQ(user.field(kEnd), FieldValue(c.date)) << c.column << " hid a time of day";
  }
}

TEST(InPlaceEditor, AFailureWritesNothingAndSaysWhy) {
  // Puts the id into the third column, where "1" collides with another node.
  YcConfigurationStorage storage = testLookWith(kInTables + "[Table_1_Format_2]\nFields=1,2,0,5");
  storage.InterfaceDefinition = YcGantt().ConfigurationStorage().InterfaceDefinition;
  const struct {
    int column;
    TextView text;
    TextView reason;
  } cases[] = {{1, u"soon", u"soon"},     {1, u"31/2/27", u"wrong day"},
               {3, u"4.5", u"Done"},      {2, u"1", u"in use"},
               {2, u"", u"not be empty"}, {0, u"Refused", u"not accepted"}};
  // The replacement throws if the text isn't found, so a changed default definition shows up here
  // and not as a puzzling failure further down.
  storage.InterfaceDefinition.replace(storage.InterfaceDefinition.find("A32;0001"), 8, "A32;0101");
  Typist user(storage);
  // Refuses every change, yet the texts that are wrong in themselves must still report their own
  // reason. Only the last one, a proper name, may report the refusal.
  user.chart.YcNodeModifying(
      [](auto& args) { args.ReturnStatus = YcReturnStatus::ycRetStatFalse; });
  for (const auto& c : cases) {
    user.openCell(c.column);
    // Taken with the editor already open, so that the comparison covers nothing but the attempt to
    // store.
    const Snapshot before = user.snapshot();
    EXPECT_FALSE(user.type(c.text));
    EXPECT_NE(user.editor().getMessage().find(c.reason), TextView::npos)
        << app::toUtf8(user.editor().getMessage());
    EXPECT_TRUE(areSame(user.snapshot(), before));
  }
  EXPECT_EQ(user.told, 0);
}

TEST(InPlaceEditor, AnUntouchedNumberIsNotRounded) {
  YcConfigurationStorage storage = testLookWith(kInTables + "[Settings]\nDoubleOutputFormat=I.DD");
  storage.InterfaceDefinition = YcGantt().ConfigurationStorage().InterfaceDefinition;
  // Lets the field hold decimals. With the default definition it takes whole numbers, and 4.5 is
  // refused.
  storage.InterfaceDefinition.replace(storage.InterfaceDefinition.find("Done;5;I3"), 9,
                                      "Done;5;P10.4");
  Typist user(storage);
  user.chart.UpdateNodeRecord({"2", "Foundations", march(8), march(20), 10, 2.4567});
  // Starts the count afresh, so that events from the setup don't matter.
  user.asked = 0;
  user.openCell(3);
  EXPECT_EQ(user.shown(), "2.46");
  // The text is the one shown, so it counts as no change. Storing it would turn 2.4567 into 2.46,
  // and asking about it would announce a change that isn't one.
  EXPECT_TRUE(user.type(u"2.46"));
  EXPECT_EQ(user.field(kDone), FieldValue(2.4567));
  EXPECT_EQ(user.asked, 0);
}

TEST(InPlaceEditor, ReadsNumbersAsTheCellsShowThem) {
  YcConfigurationStorage storage =
      testLookWith(kInTables + "[Settings]\nDoubleOutputFormat=I.III,DD");
  storage.InterfaceDefinition = YcGantt().ConfigurationStorage().InterfaceDefinition;
  storage.InterfaceDefinition.replace(storage.InterfaceDefinition.find("Done;5;I3"), 9,
                                      "Done;5;P10.4");
  Typist user(storage);
  user.openCell(3);
  EXPECT_TRUE(user.type(u"1.000"));
  EXPECT_EQ(user.field(kDone), FieldValue(1000.0));
  // The point only groups thousands here, so "1.000" is a thousand, while "1.5" has no full group
  // behind the point. It is refused instead of being taken for 15 or for one and a half.
  EXPECT_FALSE(user.type(u"1.5"));
  EXPECT_NE(user.editor().getMessage().find(u"\"Done\" takes a number such as 1.234,5"),
            TextView::npos);
  EXPECT_TRUE(user.type(u"1,5"));
  EXPECT_EQ(user.shown(), "1,50");
}

TEST(InPlaceEditor, StaysClosedWhereEditingIsForbidden) {
  // The first column holds the id, then no field at all, and at last a field that could be edited,
  // but in a table whose editor is off while that of the bars is on.
  for (const char* changes :
       {"[Table_1_Format_2]\nFields=0,2,3,5", "[Table_1_Format_2]\nFields=-1,2,3,5",
        "BARShowInPlaceEditorOnTable=NO\nBARShowInPlaceEditorOnNode=YES"}) {
    Typist user(changes);
    user.openCell(0);
    EXPECT_FALSE(user.editor().isOpen()) << changes;
  }
  Typist user;
  // This cell opens in other tests, so it is the handler's answer alone that keeps the editor
  // shut.
  user.chart.YcInPlaceEditorShowing(
      [](auto& args) { args.ReturnStatus = YcReturnStatus::ycRetStatFalse; });
  user.openCell(0);
  EXPECT_FALSE(user.editor().isOpen());
}

TEST(InPlaceEditor, TheWalkGoesRoundAndPassesWhatCannotBeEdited) {
  Typist user("[Table_1_Format_2]\nFields=1,0,-1,5");
  user.openCell(0);
  // The id and the empty column are passed by, so the walk goes from the name to the 40 in the
  // last column, round to the name, and backwards to the 40 again.
  for (const auto& [direction, text] : {std::pair(Direction::next, "40"),
                                        {Direction::next, "Foundations"},
                                        {Direction::previous, "40"}}) {
    user.inside([&](auto&) { user.editor().changeEditField(direction); });
    EXPECT_EQ(user.shown(), text);
  }
  EXPECT_TRUE(user.type(u"55"));
  EXPECT_EQ(user.field(kDone), FieldValue(55));
}

TEST(InPlaceEditor, PassesByHiddenColumns) {
  Typist user;
  const YcTable table = user.chart.TableCollection().Active();
  const auto open = [&] {
    user.inside([&](auto&) { user.editor().openOnMarkedField(app::RyInPlaceEditor::Fields::any); });
  };
  // These numbers start at 1, so the name and the end date vanish, and the start date and the last
  // column remain.
  for (const int column : {1, 3}) table.SetColumnWidth(column, 0);
  user.key(app::KeyCode::down);
  open();
  for (const char* const text : {"01.03.27", "100", "01.03.27"}) {
    EXPECT_EQ(user.shown(), text);
    user.inside([&](auto&) { user.editor().changeEditField(Direction::next); });
  }
  user.editor().close();
  // The walk has ended on the fourth column, which now vanishes as well, so only the start date is
  // left to open.
  table.SetColumnWidth(4, 0);
  open();
  EXPECT_EQ(user.shown(), "01.03.27") << "the marked cell has been hidden";
}

TEST(InPlaceEditor, EndsWithItsNode) {
  for (const bool byHandler : {false, true}) {
    Typist user;
    user.chart.SetEventsSecurityCheck(false);
    // Accepts whatever arguments come, so that it serves as the handler and can also be called
    // directly.
    const auto remove = [&](auto&&...) { user.chart.DeleteNodeRecord({"2"}); };
    user.chart.YcNodeModifying(remove);
    user.openCell(0);
    // The node goes either before the text is typed or in the middle of storing it, when the
    // handler is asked. Both times the editor has to close and report failure instead of writing
    // to a record that is gone.
    if (!byHandler) remove();
    EXPECT_FALSE(user.type(u"Piles"));
    EXPECT_FALSE(user.editor().isOpen());
    EXPECT_FALSE(user.editor().getInput());
  }
}

TEST(InPlaceEditor, ANewGroupFieldRegroupsButAGroupsOwnIsFixed) {
  Typist user("BARShowInPlaceEditorOnGroupTable=YES\n[Table_1_Format_2]\nFields=7,2,3,5");
  // All three share "x" in the field of the first column, so they form a single group, whose title
  // lies at y = 63.
  for (const char* id : {"1", "2", "3"})
    user.chart.UpdateNodeRecord({id, "", march(1), march(6), 5, 0, "", "x"});
  user.chart.SetArrangement(YcArrangementType::ycArrangementTypeGroupwise);
  user.chart.GroupNodes(true);
  user.openCell(0, 63);
  EXPECT_FALSE(user.editor().isOpen());
  // The same column that stays shut in the title opens in the row of a task. With "y" node 2
  // leaves the others, which makes two groups.
  user.openCell(0, user.yOf("2"));
  EXPECT_TRUE(user.type(u"y"));
  EXPECT_EQ(user.chart.GroupCollection().Count(), 2);
}

TEST(InPlaceEditor, TheRecordOfAGroupIsAskedAboutToo) {
  Typist user("BARShowInPlaceEditorOnGroupTable=YES\n[Table_1_Format_3]\nFields=1,2,3,-1");
  user.chart.UpdateNodeRecord({"1", "Survey", march(1), march(6), 5, 0, "", "x"});
  user.chart.SetArrangement(YcArrangementType::ycArrangementTypeGroupwise);
  user.chart.GroupNodes(true);
  int told = 0;
  user.chart.YcGroupModified([&](auto&) { ++told; });
  // The handler finds the new value already in the record, which is how it can refuse one name and
  // accept another.
  user.chart.YcDataRecordModifying([](auto& args) {
    if (args.DataRecord.DataField(kName) == FieldValue("Never"))
      args.ReturnStatus = YcReturnStatus::ycRetStatFalse;
  });
  // Rows are 30 pixels high, so this is the title just above node 1.
  user.openCell(0, user.yOf("1") - 30);
  EXPECT_TRUE(user.type(u"Masons"));
  EXPECT_FALSE(user.type(u"Never"));
  EXPECT_EQ(user.shown(), "Masons");
  EXPECT_EQ(told, 1);
}

TEST(InPlaceEditor, AParentInTheOutlineIsEditedButForTheDatesOfItsBar) {
  Typist user("[Table_1_Format_4]\nFields=1,2,3,4\n");  // the last is the duration
  // Code 1.1 puts node 3 beneath node 2, and code 1 puts node 2 ahead of node 1. The parent is
  // thus in the first row, at y = 63, and it is still the node that field() reads.
  for (const auto& [id, code] : {std::pair("1", "2"), {"2", "1"}, {"3", "1.1"}}) {
    const YcNode node = user.chart.NodeByID(id);
    node.SetDataField(kCode, code);
    node.Update();
  }
  user.chart.GroupNodes(true);
  user.openCell(0, 63);
  EXPECT_TRUE(user.type(u"Phase"));
  EXPECT_EQ(user.field(kName), FieldValue("Phase"));
  for (const int column : {1, 2, 3}) {
    user.openCell(column, 63);
    EXPECT_FALSE(user.editor().isOpen()) << column;
  }
  // The visible summary bar is what locks the dates: once it is hidden, the same cell opens.
  user.chart.SetSummaryBarsVisible(-1, false);
  user.openCell(1, 63);
  EXPECT_TRUE(user.editor().isOpen());
}

TEST(InPlaceEditor, EditsTheLabelOfABar) {
  Typist user("BARShowInPlaceEditorOnNode=YES\n[Layer_Format_1]\nFields=1");
  user.inside([&](auto&) {
    app::RyBarChart& chart = user.control().chart();
    user.editor().open(
        {chart, *chart.getProject().records().getNodeByID(u"2"),
         *chart.getLayerHandler().find(u"Task")->getGfObject(), app::getFieldNameByIndex(0)},
        {560, 93});
  });
  ASSERT_TRUE(user.editor().isOpen());
  const app::PixelArea rect = user.editor().getInput()->rect;
  // The input is centred on the bar, not on the pointer at 560. At 11 pixels a day the bar runs
  // from 514 to 646, so its middle is 580.
  EXPECT_NEAR(rect.x + rect.width / 2, 580, 2);
  EXPECT_NEAR(rect.y + rect.height / 2, 93, 2);
  EXPECT_TRUE(user.type(u"Piles"));
  EXPECT_EQ(user.field(kName), FieldValue("Piles"));
}

TEST(InPlaceEditor, AMultiStateFieldStepsAndStaysClosed) {
  Typist user(
      "[Table_1_Format_2]\nFieldMultiStates=YC_NO,YC_NO,YC_NO,YC_YES\n"
      "BitmapFilenameFields=-1,-1,-1,7\nMapNames=,,,Lights\n"
      "[Map_1]\nName=Lights\nType=GraphicsFileMap\n1=red,red.png\n2=green,green.png");
  user.chart.YcErrorOccurred([](auto&) {});  // the files aren't there
  // Each opening sets the next entry of the map at once instead of showing an input, and after the
  // last entry comes the first again.
  for (const char* state : {"red", "green", "red"}) {
    user.openCell(3);
    EXPECT_EQ(user.field(kTeam), FieldValue(state));
    EXPECT_FALSE(user.editor().isOpen());
  }
}

}  // namespace
}  // namespace support
