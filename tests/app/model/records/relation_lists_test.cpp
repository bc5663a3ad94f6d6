/*
 * Follows links that are written as a list in a field of a task: how the text is split, how link
 * records come from it, and how later changes get back into the text. The parser is tested alone
 * first, with a function that says which tasks exist. The other tests load tasks, change links or
 * tasks, and compare the links and the list, often once more after saving and loading. Where
 * single records are added or links changed by hand, endLoading completes the work before the
 * results are read.
 */
#include <gtest/gtest.h>

#include "app/base/configuration/ini_file.h"
#include "app/data/interface.h"
#include "app/data/relation_list_text.h"
#include "app/model/records/logic_module.h"
#include "support/app/data_fixture.h"

namespace app {
namespace {

using support::DataFixture;
using Strings = std::vector<std::string>;

// The tasks keep their list in field 1. In the links, the fields 1 to 4 are From, To, Type and
// Lag, the numbers that the tests use to read and change them.
constexpr TextView kListTables =
    u"1;ID;0;A9\n1;List;1;A9\n2;No;0;I9\n2;From;1;A9\n2;To;2;A9\n2;Type;3;A2\n2;Lag;4;A9\n"
    u"201;Tasks\n202;Links\n401;0\n";
// The list is in field 1 of the tasks, and 3 and 4 are the fields of the links that take type and
// lag.
const Text kPredecessorLists = Text(kListTables) + u"102;PREDECESSOR_LIST;1;-1;3;4\n";

TEST(RelationListText, ReadsBothNotations) {
  KlBAIniFile ini = KlBAIniFile::scratch(u"[Relationships]\n00String=Own,XY");
  // The setting makes XY a type that the parser knows, which is why "5XY+1" splits into 5, XY and
  // +1.
  RelationTypes types;
  types.readSettings(ini);
  // Decides what the text leaves open. The task 5SS exists, so "5SS" alone names it, while "5SS+2"
  // is no task and becomes a link to 5 with the type SS and the lag +2.
  const auto isNode = [](TextView id, TextView project) {
    return project.empty()
               ? id == u"3" || id == u"5" || id == u"A7" || id == u"A7-3" || id == u"5SS"
               : project == u"P";
  };
  // An expected item lists ID, project, type, lag and the unit of the lag. A text counts as
  // unclear when it can be read in more than one way: in "3,9" only 3 is a task, so the comma may
  // or may not separate. In "9,4" neither part is one, and the whole is taken as an ID.
  const struct {
    TextView list;
    std::vector<ListedLink> items;
  } cases[] = {
      {u"3;5SS+2", {{u"3"}, {u"5", u"", u"SS", u"+2"}}},
      {u"3;;;5;SS;+2", {{u"3"}, {u"5", u"", u"SS", u"+2"}}},
      {u" \";5FS-2 d;A7;XY\" ", {{u"5", u"", u"FS", u"-2", u"d"}, {u"A7", u"", u"XY"}}},
      {u"5SS", {{u"5SS"}}},
      {u"5XY+1;3EA", {{u"5", u"", u"XY", u"+1"}, {u"3", u"", u"EA"}}},
      {u"3;Gone;FF;+1", {{u"3"}, {u"Gone", u"", u"FF", u"+1"}}},
      {u"C:\\x\\Sub.mpp\\4.1EE;3;P;;+1", {{u"4.1", u"Sub", u"EE"}, {u"3", u"P", u"", u"+1"}}},
      {u"3 SS;5FS + 2 d;5ff-1",
       {{u"3", u"", u"SS"}, {u"5", u"", u"FS", u"+2", u"d"}, {u"5", u"", u"ff", u"-1"}}},
      {u"3,5", {{u"3"}, {u"5"}}},
      {u"A7  3, 5;;", {{u"A7"}, {u"3"}, {u"5"}}},
      {u"3,9", {{.id = u"3,9", .isUnclear = true}}},
      {u"3FS+2,5;9,4", {{u"3", u"", u"FS", u"+2,5"}, {u"9,4"}}},
      {u"9,3SS;OPS-7, A7;OPS-7, OPS-8",
       {{.id = u"9,3SS", .isUnclear = true},
        {.id = u"OPS-7, A7", .isUnclear = true},
        {u"OPS-7, OPS-8"}}},
      {u"3FS+x;5;+x",
       {{.id = u"3", .type = u"FS", .isUnclear = true}, {.id = u"5", .isUnclear = true}}},
      {u"A7FS+2d;A7-1;A7B", {{u"A7", u"", u"FS", u"+2", u"d"}, {u"A7-1"}, {u"A7B"}}},
      {u"A7-3FS;A7FS+50%;A7SS, A7FF",
       {{u"A7-3", u"", u"FS"},
        {.id = u"A7FS+50%", .isUnclear = true},
        {.id = u"A7SS, A7FF", .isUnclear = true}}},
      {u"OPS-7;3-OPS;9-OPS", {{u"OPS-7"}, {.id = u"3-OPS", .isUnclear = true}, {u"9-OPS"}}},
  };
  for (const auto& c : cases) {
    std::vector<ListedLink> items = parseRelationList(c.list, u';', types, isNode);
    for (ListedLink& item : items) {
      // Each item carries the piece of the list it was read from. That piece is checked here and
      // then cleared, because the table leaves it empty and the comparison below would fail.
      EXPECT_NE(c.list.find(item.text), TextView::npos) << toUtf8(c.list);
      item.text.clear();
    }
    EXPECT_TRUE(items == c.items) << toUtf8(c.list);
  }
}

TEST(RelationLists, MakeEachLinkOnce) {
  // Runs without and with a key definition for the link table; the links have to be the same.
  for (const Text& key : {Text(), Text(u"402;0")}) {
    DataFixture data(kPredecessorLists + key);
    // Task 7 comes before the tasks it lists, and it names 3 twice, so the links can't be made
    // until endLoading, and then only once each.
    for (const Text record : {u"7;\"3FS+0;5SS+2;9;3\"", u"3", u"5"}) data.addNode(record);
    data.endLoading();
    EXPECT_EQ(data.links(), (Strings{"3>7", "5>7"}));
    const FieldValues plain = data.valuesOf(*data.records(1).begin());
    const FieldValues typed = data.valuesOf(*std::next(data.records(1).begin()));
    // FS and a lag of 0 are the default and leave both fields empty. The number in field 0 isn't
    // compared.
    EXPECT_EQ(FieldValues(plain.begin() + 1, plain.end()), (FieldValues{u"3", u"7", {}, {}}));
    EXPECT_EQ(FieldValues(typed.begin() + 1, typed.end()), (FieldValues{u"5", u"7", u"SS", u"+2"}));

    // 9 was listed all along. Its link appears as soon as the task does, the others aren't made a
    // second time, and the list keeps its wording.
    data.addNode(u"9");
    data.endLoading();
    EXPECT_EQ(data.links(), (Strings{"3>7", "5>7", "9>7"}));
    EXPECT_EQ(data.record(0, u"7").getText(1), u"3FS+0;5SS+2;9;3");
    EXPECT_EQ(data.view.errors, Strings());
  }
}

TEST(RelationLists, FollowTheLinksAndComeBackFromAFile) {
  const Text definition = Text(kListTables) + u"102;SUCCESSOR_LIST;-1;1;3;4\n";
  DataFixture data(definition);
  data.loadFile("A;\"B;C\"\nB\nC\nD");
  // Three changes reach the list of A in turn: a new link to D, the loss of B, and the new ID of
  // C. "B;C" ends up as "E;;;D;SS;+2", in the notation with ID, type and lag as separate parts.
  ASSERT_TRUE(data.project().insertRecord(TableKind::relation, u";A;D;SS;2"));
  EXPECT_TRUE(data.remove(1, u";A;B"));
  data.endLoading();
  ASSERT_TRUE(data.change(data.record(0, u"C"), 0, u"E"));
  EXPECT_EQ(data.links(), (Strings{"A>E", "A>D"}));
  EXPECT_EQ(toUtf8(data.record(0, u"A").getText(1)), "E;;;D;SS;+2");

  DataFixture again(definition);
  // The written list has to give the same links again, with type and lag read from it.
  again.loadFile(data.saveFile());
  EXPECT_EQ(again.links(), (Strings{"A>E", "A>D"}));
  EXPECT_EQ(again.record(1, u"A|D").getText(4), u"+2");
}

// The list of 7 in a plan that has the tasks 1, 2 and 3.
TEST(RelationLists, KeepWhatIsWrittenOfOtherLinksAndPlans) {
  // This definition names no fields for type and lag, so they stand only in the list.
  const Text withoutFields = Text(kListTables) + u"102;PREDECESSOR_LIST;1\n";
  using Change = void (*)(DataFixture&);
  // The changes return nothing because ASSERT_TRUE needs that. When one fails, it leaves only the
  // change itself, and the test goes on to its comparisons.
  const Change link = [](DataFixture& data) {
    ASSERT_TRUE(data.project().insertRecord(TableKind::relation, u";3;7"));
  };
  const Change unlink = [](DataFixture& data) { EXPECT_TRUE(data.remove(1, u";1;7")); };
  const Change rename = [](DataFixture& data) {
    ASSERT_TRUE(data.change(data.record(0, u"1"), 0, u"A"));
  };
  const Change removeNode = [](DataFixture& data) { ASSERT_TRUE(data.remove(0, u"1")); };
  const Change changeLag = [](DataFixture& data) {
    ASSERT_TRUE(data.change(data.record(1, u"1|7"), 4, u"5"));
  };
  // Only the entry that changes is written anew: renaming 1 turns "1FS+2d;OPS-7" into
  // "A;;+2;OPS-7". Other entries keep their text, including blanks and IDs such as OPS-7 that no
  // task here has. A list with commas goes over to semicolons, so "1,2" becomes "1;2;3;;" with the
  // link to 3. Without fields for type and lag the unit stays as well, as in "A;SS;+2d".
  const struct {
    const Text& definition;
    TextView list;
    Change change;
    const char* after;
  } cases[] = {
      {kPredecessorLists, u"OPS-7;1FS+2d; 2 SS;9", link, "OPS-7;1FS+2d; 2 SS;9;3;;"},
      {kPredecessorLists, u"OPS-7;1FS+2d; 2 SS;9", unlink, "OPS-7; 2 SS;9"},
      {kPredecessorLists, u"1FS+2d;OPS-7", rename, "A;;+2;OPS-7"},
      {kPredecessorLists, u"1FS+2d;OPS-7;;", removeNode, "OPS-7;;"},
      {kPredecessorLists, u"2;;;1;SS;+2;OPS-7", changeLag, "2;;;1;SS;+5;OPS-7"},
      {kPredecessorLists, u"1,2", link, "1;2;3;;"},
      {kPredecessorLists, u"1,2", removeNode, "2"},
      {withoutFields, u"OPS-7;1FS+2d;2SS", link, "OPS-7;1FS+2d;2SS;3"},
      {withoutFields, u"1SS+2d;OPS-7", rename, "A;SS;+2d;OPS-7"},
  };
  for (const auto& c : cases) {
    DataFixture data(c.definition);
    data.loadFile("7;\"" + toUtf8(c.list) + "\"\n1\n2\n3\n");
    c.change(data);
    data.endLoading();
    EXPECT_EQ(toUtf8(data.record(0, u"7").getText(1)), c.after);

    const Strings links = data.links();
    DataFixture again(c.definition);
    again.loadFile(data.saveFile());
    // Saving and loading may neither lose a link nor make one from an entry that belongs to
    // another plan.
    EXPECT_EQ(Strings(again.links()).size(), links.size()) << c.after;
  }
}

TEST(RelationLists, TellLagsInOtherUnitsThanThePlan) {
  DataFixture data(kPredecessorLists);
  data.loadFile("7;\"1FS+2w;2 + 2 Tage;3+0w;9+2w\"\n1\n2\n3\n");
  Strings lags;
  for (const RyNode& link : data.records(1)) lags.push_back(toUtf8(link.getText(4)));
  // The lag in weeks can't be taken over, so the link to 1 gets none and is reported. Zero weeks
  // are no lag in whatever unit, and the entry for 9 isn't counted, since there is no such task.
  EXPECT_EQ(lags, (Strings{"", "+2", ""}));
  EXPECT_EQ(data.view.errors, (Strings{"1 link(s) can't be read as they are listed.\n"
                                       "The activity \"7\" lists \"1FS+2w\"."}));
  // The unit that couldn't be read must survive the new ID, or +2w would turn into two units of
  // the plan.
  ASSERT_TRUE(data.change(data.record(0, u"1"), 0, u"A"));
  EXPECT_EQ(toUtf8(data.record(0, u"7").getText(1)), "A;;+2w;2 + 2 Tage;3+0w;9+2w");
}

TEST(RelationLists, ForgetADeletedNode) {
  DataFixture data(kPredecessorLists);
  data.loadFile("A\r\nB;A\r\nC;\"A;;;B;SS;+1\"\r\n");
  // The entry of A goes from both lists together with the empty parts behind it, so "A;;;B;SS;+1"
  // leaves "B;SS;+1".
  ASSERT_TRUE(data.remove(0, u"A"));
  EXPECT_EQ(toUtf8(data.record(0, u"B").getText(1)), "");
  EXPECT_EQ(toUtf8(data.record(0, u"C").getText(1)), "B;SS;+1");

  // The lists no longer name A, so a new task with the same ID gets none of the old links.
  data.addNode(u"A");  // another one
  data.endLoading();
  EXPECT_EQ(data.links(), (Strings{"B>C"}));
}

TEST(RelationLists, SurviveAFileThatGetsAnotherSeparator) {
  const Text definition = kPredecessorLists + u"3;Key;0;A9\n203;More\n403;0\n";
  DataFixture data(definition);
  // The file is separated by commas, and so is the list inside the quotes.
  data.loadFile("CSV,a,b,c\r\nA,\r\nB,\r\nC,\"A,B,,SS,+1\"\r\n");
  EXPECT_EQ(data.links(), (Strings{"A>C", "B>C"}));
  data.add(2, u"k");  // the header leaves no room for a third table

  DataFixture again(definition);
  // Reading the saved text back shows that the lists still fit the separator of the file: both
  // links return, and B|C keeps its lag.
  again.loadFile(data.saveFile());
  EXPECT_EQ(again.links(), (Strings{"A>C", "B>C"}));
  EXPECT_EQ(again.record(1, u"B|C").getText(4), u"+1");
}

TEST(RelationLists, KeepTheirLinksWhenTheyAreWrittenAnew) {
  DataFixture data(kPredecessorLists);
  data.loadFile("A\r\nB;A\r\nC;\"A;;;B;SS;+1\"\r\n");
  // The new text "B" names neither A nor the type and lag of B, but the links A>C and B>C exist.
  // They stay, and the saved file still holds both of them.
  data.change(data.record(0, u"C"), 1, u"B");
  data.change(data.record(0, u"A"), 1, u"C");

  DataFixture again(kPredecessorLists);
  again.loadFile(data.saveFile());
  // The links come back in the order of the tasks whose lists name them: first that of A, then B,
  // then C.
  EXPECT_EQ(again.links(), (Strings{"C>A", "A>B", "B>C", "A>C"}));
  EXPECT_EQ(again.record(1, u"B|C").getText(4), u"+1");
}

TEST(RelationLists, NameNodesOfOtherProjects) {
  Text definition = u"1;ID;0;A9\n1;Project;1;A9\n1;List;2;A9\n401;0\n401;1\n";
  // Nine text fields leave room for the parts of a link between projects; the check at the end
  // finds both projects, the IDs, type, unit and lag in them.
  for (int id = 0; id < 9; ++id) definition += u"2;F" + toText(id) + u";" + toText(id) + u";A9\n";
  DataFixture data(definition + u"102;PREDECESSOR_LIST;2");
  data.project().getInterface().setKind(u"CSV", u"MSPROJECT");
  // An entry without a path means a task of the same project, so "1" is the one in Main. In a path
  // the file name without its ending is the project, so the other entry leads to task 1 of Sub.
  data.loadFile("1;Main\n1;Sub\n2;Main;\"1;C:\\x\\Sub.mpp\\1SS+2d\"");
  EXPECT_EQ(data.links(), (Strings{"1|Main>2|Main", "1|Sub>2|Main"}));
  EXPECT_EQ(data.valuesOf(data.record(1, u"1|Sub|2|Main")),
            (FieldValues{u"Sub", u"Main", {}, u"1", u"1", u"2", u"SS", u"d", u"+2"}));
}

TEST(RelationTypes, AreNormalisedWhenAFileIsLoaded) {
  // "start" is the value by which files give the type SS, and AA is its code in this plan. So
  // "start" is stored as AA, and FS and a lag of 0 are stored as empty fields.
  DataFixture data(Text(kListTables) + u"102;PAIR;1;2;3;4",
                   u"[Relationships]\nSSValueString=start\nSSString=Together,AA");
  data.loadFile("A\nB\nC\n****\n;A;B;start;0\n;A;C;FS;0.5");
  EXPECT_EQ(data.valuesOf(data.record(1, u"A|B")), (FieldValues{{}, u"A", u"B", u"AA", {}}));
  EXPECT_EQ(data.valuesOf(data.record(1, u"A|C")), (FieldValues{{}, u"A", u"C", {}, u"0.5"}));

  // Here the result is the standard code and not the plan's own one: "start" gives SS, an empty
  // text gives FS, and an unknown text comes back unchanged.
  const RyInterface& interface = data.project().getInterface();
  for (const auto& [text, code] :
       {std::pair(u"start", u"SS"), {u"EE", u"FF"}, {u"", u"FS"}, {u"own", u"own"}}) {
    EXPECT_EQ(interface.normaliseRelationType(text), code);
  }
  EXPECT_EQ(data.holder.getRelationships().at(2).name, u"Together");
}

}  // namespace
}  // namespace app
