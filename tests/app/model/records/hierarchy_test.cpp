/*
 * Loads small tables of records into a chart and compares the tree that their codes, levels or
 * parent fields build, written as one line of IDs with a point for each level below the first. The
 * fixture gets the source of the tree as a StructureType; a test loads a text, may place, rename
 * or delete single records afterwards, and then reads the outline or the saved file. The last two
 * tests need no chart: they compose codes from numbers and strip zeros from their ends.
 */
#include <gtest/gtest.h>

#include "app/data/interface.h"
#include "app/data/structure_code.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/operations/outline.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/records/hierarchy_placement.h"
#include "app/model/records/logic_module.h"
#include "app/model/records/place_fields.h"
#include "app/model/records/records.h"
#include "app/settings/layout_attributes.h"
#include "app/settings/parameters.h"
#include "support/app/data_fixture.h"

namespace app {
namespace {

// The fields: ID, code, level, parent, order.
class Outline : public support::DataFixture {
 public:
  // The test's own parameters go in front of the fixed sections, so that a bare key such as
  // StructureCodeDelimiters=A.1 doesn't end up in [Hierarchy_1].
  explicit Outline(StructureType type, const Text& parameters = {})
      : DataFixture(
            u"1;ID;0;A9\n1;Code;1;A9\n1;Level;2;I9\n1;Parent;3;A9\n1;Order;4;I9\n101;NO;1;2\n401;0",
            parameters +
                u"\n[EncryptedDataFieldIDs]\nWBSParentNodeFieldID=3\nWBSChildNodeFieldID=0\n"
                u"[Grouping]\nGroupingOn=YES\nArrangement=2\n[Hierarchy_1]\nBarHierarchyBy=YES:1") {
    // Set here, so that the type holds before a test loads its first record.
    project().getParameterData().setStructureType(type);
  }

  // The IDs from the top down, each behind a point for every level below the first.
  std::string outline() const {
    // The assignment in the loop's condition climbs from a node to its parent until there is none,
    // and each step adds a point: C below B below A becomes "..C ". Rows with an empty ID are left
    // out, and the blank behind each ID is why the expected texts end with one.
    const RyGroupHandler& groups = chart().getGroupHandler();
    std::string text;
    for (const std::string& id : rows()) {
      if (id.empty()) continue;
      for (const RyLogicNode* above = &node(fromUtf8(id)); (above = groups.getParentOf(*above));)
        text += '.';
      text += id + " ";
    }
    return text;
  }

  // Adds one record to a chart that is already loaded, so the node has to find its place without a
  // new load.
  void place(const Text& value) {
    project().getLogicModule().insertRecordObject(*records().insertDataRecord(value),
                                                  TableKind::mainData, chart(), {});
  }
};

constexpr StructureType kByCode = StructureType::hierarchy;
constexpr StructureType kByLevel = StructureType::level;
constexpr StructureType kByParent = StructureType::parentChild;

TEST(Hierarchy, ComesFromCodesLevelsAndParents) {
  const struct {
    StructureType type;
    std::string file, outline;
    Text parameters = {};
  } cases[] = {
      {kByCode, "A;1.10\nB;1\nC;1.2.0\nD;2", "B .C .A D "},
      {kByCode, "A;1.X\nB;1.3.1\nC;1\nD;\nE;1.2", "D C .E .B .A "},
      {kByCode, "A;1.00\nB;10\nC;1.01\nD;10.01", "A .C B .D ", u"StructureCodeDelimiters=1.00"},
      {kByCode, "A;BA.2\nB;B\nC;BA", "B C .A ", u"StructureCodeDelimiters=A.1"},
      {kByLevel, "A;;0\nB;;1\nC;;1\nD;;0", "A .B .C D "},
      {kByLevel, "A;;1\nB;;2\nC;;0\nD;;-5", "A .B C D "},
      {kByParent, "C;;;B\nX;;;A\nB;;;A\nA;;;none", "A .X .B ..C "},
      {kByParent, "C;;;A\nA;;;B\nB;;;A\nS;;;S", "A .C .B S "},
      {kByParent, "C;;;B\nA;;;B\nB;;;A", "A .B ..C "},
      {kByParent, "A\nB;;;A;10\nC;;;A;9\nD;;;A;10", "A .C .B .D ",
       u"[EncryptedDataFieldIDs]\nIF_SP3=4"},
  };
  for (const auto& c : cases) {
    Outline data(c.type, c.parameters);
    data.loadFile(c.file);
    EXPECT_EQ(data.outline(), c.outline) << c.file;
    // A parent that isn't there, a node that names itself and a circle aren't reported as errors
    // either.
    EXPECT_EQ(data.view.errors, std::vector<std::string>()) << c.file;
  }
}

TEST(Hierarchy, ASingleNodeFindsItsPlaceAmongItsSiblings) {
  Outline data(kByCode);
  data.loadFile("A;1\nB;1.2\nC;1.4\nD;1.6\nE;1.10\nF;2");
  for (const Text value : {u"G;1.5", u"H;1.1", u"I;1.11", u"J;1.4"}) data.place(value);
  EXPECT_EQ(data.outline(), "A .H .B .J .C .G .D .E .I F ");
}

TEST(Hierarchy, AParentThatComesLaterHasItsChildrenAsIfAllHadBeenLoaded) {
  Outline data(kByCode), loaded(kByCode);
  data.loadFile("A;1.1");
  // A is a root at first, since no 1 exists. B has to take it over as a child, and C with the same
  // code as A then goes in front of A.
  for (const Text value : {u"B;1", u"C;1.1"}) data.place(value);
  EXPECT_EQ(data.outline(), "B .C .A ");
  loaded.loadFile("A;1.1\nB;1\nC;1.1");
  EXPECT_EQ(data.outline(), loaded.outline());
}

TEST(Hierarchy, SomeSourcesHaveARootOrUnorderedCodes) {
  Outline rooted(kByCode);
  // The kind is set before the load. With this one the record R, which has no code, becomes the
  // root of the others, though it comes second in the file.
  rooted.project().getInterface().setKind(u"CSV", u"MSPROJECTNXF");
  rooted.loadFile("A;1\nR;\nB;1.1\nC;2");
  EXPECT_EQ(rooted.outline(), "R .A ..B .C ");

  Outline unordered(kByCode);
  // Here the codes still give the parent but not the order: 1.2 is placed behind 1.5 because it
  // comes later.
  unordered.project().getInterface().setKind(u"XER");
  unordered.loadFile("A;1\nB;1.5");
  unordered.place(u"C;1.2");
  EXPECT_EQ(unordered.outline(), "A .B .C ");
}

TEST(RowNumberFields, GetTheRowsOfTheirNodes) {
  Outline data(kByCode);
  data.loadFile("A;2\nB;1\nC;1.1");
  data.project().getLayoutAttributesData().setBarNodeRowFieldId(4);
  data.project().getLogicModule().updateRowNumberFields(data.chart());
  // Only the distances between rows are compared, so the number of the first row doesn't matter.
  // The tree is B, C, A, which puts C one row and A two rows below B.
  const auto rowOf = [&](TextView id) { return toInt(data.record(0, id).getText(4)); };
  EXPECT_EQ(rowOf(u"C"), rowOf(u"B") + 1);
  EXPECT_EQ(rowOf(u"A"), rowOf(u"B") + 2);
}

TEST(Hierarchy, ADeletedNodeIsNobodysParent) {
  Outline data(kByParent);
  data.loadFile("A\nB");
  data.deleteNode(u"B");
  // B is named as the parent after it has gone, so C becomes a root and must not be hung below the
  // deleted node.
  data.place(u"C;;;B");
  EXPECT_EQ(data.outline(), "A C ");
}

TEST(Hierarchy, ANewTaskIsNotTakenForAPhaseThatIsStillToCome) {
  Outline data(kByParent);
  data.loadFile("1\n2;;;3");
  // The IDs 1 and 2 exist, but 3 is already named as the parent of 2. Were 3 given to the new
  // record, 2 would become its child, so the number 4 is taken.
  const RyLogicNode* const drawn =
      data.project().records().insertNodeRecord(Records::NewId::generate);
  ASSERT_TRUE(drawn);
  EXPECT_EQ(toUtf8(drawn->getRecord()->getIDString()), "4");
  data.place(u"3");
  EXPECT_EQ(data.outline(), "1 3 .2 ");
}

TEST(Hierarchy, ChildrenGoOnNamingAParentWithANewID) {
  Outline data(kByParent);
  data.loadFile("A\nB;;;A\nC;;;B");
  // The change of the ID field also rewrites the parent field of B, or B would lose its parent at
  // the next load. C names B and stays as it is.
  ASSERT_TRUE(data.change(data.record(0, u"A"), 0, u"Z"));
  EXPECT_EQ(data.outline(), "Z .B ..C ");
  EXPECT_EQ(data.saveFile(), "Z\nB;;;Z\nC;;;B");
}

// The texts are tried on B, which has the code 2 and the child 2.1. "1.A" is no number but leads
// to phase 1, while "2.3" and "2.1.1" would put B below itself or its own child. Blanks around the
// code and a point at its end do no harm, an empty part as in "4..1" does.
TEST(Hierarchy, WhatIsTypedIsACodeOrLeadsToAPhase) {
  const struct {
    Text parameters;
    std::vector<std::pair<TextView, bool>> typed;
  } cases[] = {
      {{},
       {{u"3", true},
        {u" 1.2. ", true},
        {u"1.A", true},
        {u"", true},
        {u"2.A", false},
        {u"2.3", false},
        {u"2.1.1", false},
        {u"Report", false},
        {u"1,2", false},
        {u"4..1", false}}},
      {u"StructureCodeDelimiters=A.1",
       {{u"C.2", true}, {u"1.x", true}, {u"3", false}, {u"C.c", false}}},
  };
  for (const auto& [parameters, typed] : cases) {
    Outline data(kByCode, parameters);
    data.loadFile("A;1\nB;2\nC;2.1");
    for (const auto& [text, isTaken] : typed) {
      const auto reason = PlaceFields(data.project()).explainTyped(data.record(0, u"B"), 1, text);
      // An empty result means that the text is accepted; otherwise it holds the reason for
      // refusing it.
      EXPECT_EQ(!reason, isTaken) << toUtf8(text);
    }
  }
}

TEST(OutlineCodes, TellWhatHasChangedAndReportIt) {
  Outline data(kByCode);
  data.loadFile("A;1;1\nB;1.5;2\nC;1.5.3\nD;4;1");
  EXPECT_EQ(data.saveFile(), "A;1;1\nB;1.5;2\nC;1.5.3\nD;4;1");

  // Renumbering closes the gaps: 1.5 becomes 1.1, its child 1.5.3 becomes 1.1.1 and 4 becomes 2. C
  // had no level and gets 3. Loading alone changes none of this, as the saved file shows before.
  updateStructureCodes(data.chart().getGroupHandler());
  data.view.getEventInfoHandler().throwEvents();
  EXPECT_EQ(data.saveFile(), "A;1;1\nB;1.1;2\nC;1.1.1;3\nD;2;1");
  // A keeps its code and level, so only B, C and D are reported. The events wait until throwEvents
  // is called.
  EXPECT_EQ(data.view.eventsNamed("NodeModifyComplete").size(), 3u);
  // The new codes count for later nodes: D is 2 by now and takes 2.1 as its child.
  data.place(u"E;2.1");
  EXPECT_EQ(data.outline(), "A .B ..C D .E ");
}

TEST(OutlineCodes, CanBeIDsOfParents) {
  Outline data(kByParent);
  // A and B name each other. The outline cuts the circle at A, so the update gives A level 1 and
  // empties its parent field, while B gets level 2 and keeps A.
  data.loadFile("A;;;B\nB;;;A");
  updateStructureCodes(data.chart().getGroupHandler());
  EXPECT_EQ(data.saveFile(), "A;;1;\nB;;2;A");
}

// Letters count from A as zero after one is taken off the number: 27 gives 26, which is 1 * 26 + 0
// and so "BA", and 26 in a pattern of two letters is filled up to "AZ". The pattern 1.00 pads the
// second part to "02", and 1.01 sets the third part right behind the second. Without a pattern,
// points separate the parts.
TEST(StructureCode, FollowsItsPattern) {
  const struct {
    TextView delimiters;
    std::vector<int> numbers;
    TextView code;
  } cases[] = {
      {u"-", {2, 10, 1}, u"2-10-1"}, {u"1.00", {1, 2, 3}, u"1.02.3"}, {u"A.1", {27, 2}, u"BA.2"},
      {u"AA/a", {26, 2}, u"AZ/b"},   {u"1.01", {1, 2, 3}, u"1.23"},   {u"", {1, 2}, u"1.2"},
  };
  for (const auto& c : cases) {
    Text code;
    int level = 0;
    // The code grows in place from one part to the next. The pattern is made anew each time, so
    // all it knows of earlier parts comes from the code and the level.
    for (const int number : c.numbers)
      StructurePattern(c.delimiters).appendPart(code, level++, number);
    EXPECT_EQ(toUtf8(code), toUtf8(c.code));
  }
}

TEST(StructureCode, LosesTheZerosAtItsEnd) {
  const TextView cases[][3] = {
      {u".", u"1.2.0.00", u"1.2"}, {u".", u"1.20", u"1.20"}, {u".", u"10", u"10"},
      {u".", u"0", u"0"},          {u"1.01", u"3.00", u"3"}, {u"1.01", u"3.01", u"3.01"},
      {u"1.00", u"3.10", u"3.10"}, {u".", u"1.2.", u"1.2"},  {u".", u".", u"."},
  };
  for (const auto& [delimiters, code, trimmed] : cases) {
    EXPECT_EQ(toUtf8(trimStructureCode(delimiters, code)), toUtf8(trimmed));
  }
}

}  // namespace
}  // namespace app
