/*
 * Takes records through insertion, update, change of key, deletion and saving, and checks that the
 * records, their nodes and links, and the saved file agree after each step. Later tests cover what
 * hangs on a record, such as chart objects and carriers with copies, and the conversion of values
 * to the types of their fields. DataFixture builds a project from a definition text, and its view
 * collects the errors that are reported.
 */
#include <gtest/gtest.h>

#include "app/data/data_files.h"
#include "app/data/interface.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/records/carrier.h"
#include "app/model/records/chart_objects.h"
#include "app/model/records/logic_module.h"
#include "app/model/records/records.h"
#include "support/app/data_fixture.h"

namespace app {
namespace {

using namespace std::chrono;
using support::DataFixture;
using Strings = std::vector<std::string>;

// Tasks are keyed by their ID, and links join two of them by From and To. The third table has
// neither a key nor a name, which makes its insertions fail and its heading in a saved file blank.
constexpr TextView kNodesAndLinks =
    u"1;ID;0;I8\n1;Name;1;A9\n2;From;0;I8\n2;To;1;I8\n3;Note;0;A9\n102;PAIR;0;1\n201;Tasks\n202;"
    u"Links\n401;0";

TEST(Records, ARefusedOneLeavesNothingBehind) {
  DataFixture data(kNodesAndLinks);
  data.addNode(u"2;b");
  // The ID is a whole number, so 02 becomes 2 and collides with the node that is already there.
  // Tasks have two fields: the blank third value of the fourth case passes, and the complaint is
  // about the fourth value, more.
  const struct {
    int table;
    Text value;
    DataError error;
    TextView text;
  } cases[] = {
      {0, u"02;z", DataError::keyNotUnique, u"2"},
      {0, u";z", DataError::keyEmpty, u""},
      {0, u"x;z", DataError::badValue, u"The field \"ID\" takes a whole number, not \"x\"."},
      {0, u"3;z;;more", DataError::badValue,
       u"The table \"Tasks\" has no field for the value \"more\"."},
      {2, u"note", DataError::keyNotDefined, u""},
  };
  for (const auto& c : cases) {
    EXPECT_FALSE(c.table == 0 ? bool(data.addNode(c.value)) : bool(data.add(c.table, c.value)));
    EXPECT_EQ(data.view.lastError, c.error);
    EXPECT_EQ(toUtf8(data.view.lastErrorText), toUtf8(c.text));
  }
  // No node 9 exists, so a link to it is refused too.
  EXPECT_FALSE(data.project().insertRecord(TableKind::relation, u"2;9"));
  data.endLoading();
  EXPECT_EQ(data.saveFile(), "**** Tasks ****\r\n2;b;\r\n**** Links ****\r\n****  ****\r\n");
  EXPECT_EQ(data.rows(), Strings{"2"});
}

TEST(Records, AnUpdateOfAnUnknownOneInsertsItAndADeletionSucceeds) {
  DataFixture data(kNodesAndLinks);
  EXPECT_TRUE(data.updateNode(u"1;a"));
  data.endLoading();
  // The second update must find the node that the first one inserted, not make another.
  EXPECT_EQ(data.updateNode(u"1;b"), &data.node(u"1"));
  EXPECT_EQ(data.record(0, u"1").getText(1), u"b");
  data.deleteNode(u"9");
  EXPECT_FALSE(data.remove(0, u"9"));
  EXPECT_TRUE(data.remove(0, u"1"));
  EXPECT_TRUE(data.project().isEmpty());
}

TEST(Records, ANewKeyMovesTheRecordItsNodeAndItsLinks) {
  DataFixture data(kNodesAndLinks);
  data.loadFile("1;a\n2;b\n****\n1;2");
  RyNode& first = data.record(0, u"1");
  // The ID 2 is taken, so the change is refused and the record keeps its old key.
  EXPECT_FALSE(data.change(first, 0, 2));
  EXPECT_EQ(data.view.lastError, DataError::keyNotUnique);
  EXPECT_EQ(first.getText(0), u"1");

  EXPECT_TRUE(data.change(first, 0, 9));
  // The record and its node stay the same objects and are found under the new ID. The link's own
  // key is built from the keys of its ends, so it has to move from 1|2 to 9|2 as well.
  EXPECT_EQ(&data.record(0, u"9"), &first);
  EXPECT_EQ(data.findNode(u"9"), first.getLogicNode());
  EXPECT_FALSE(data.findNode(u"1") || data.records().getDataRecordByIDString(u"1"));
  EXPECT_EQ(data.project().records().getLinkByID(u"9", u"2"), data.record(1, u"9|2").getLink());
  EXPECT_EQ(data.saveFile(), "9;a\n2;b\n****\n9;2");
}

TEST(Records, NewIDsAreAboveAllNumbers) {
  DataFixture data(u"1;ID;0;A9\n401;0");
  data.loadFile("7\n12\nA99");
  // The highest number read is 12, and A99 doesn't count as one. Each request uses up a number, so
  // the next gives 14. Adding 1 doesn't lower the count, and 99999999999 is too large for an int
  // and leaves it alone, hence 15.
  EXPECT_EQ(data.records().getNewUniqueIDAsNumber(), 13);
  EXPECT_EQ(data.records().getNewUniqueID(), u"14");
  data.addNode(u"1");
  data.addNode(u"99999999999");
  EXPECT_EQ(data.records().getNewUniqueIDAsNumber(), 15);
}

TEST(Records, NoNewOneGetsTheIDOfOneThatHadGoneBeforeTheyWereCopied) {
  DataFixture data(u"1;ID;0;A9\n401;0"), copy(u"1;ID;0;A9\n401;0");
  data.loadFile("7\n12");
  data.deleteNode(u"12");
  // Only record 7 is left to copy. A count made from the copied records would give 8, so the
  // highest number ever used has to be carried over with them.
  copyRecords(data.tables(), copy.tables(), copy.project());
  EXPECT_EQ(copy.records().getDataRecordCount(), 1);
  EXPECT_EQ(copy.records().getNewUniqueID(), u"13");
}

// They share a blank second record until something is written there.
TEST(Records, WhatIsNotedOfOneNodeIsNotedOfNoOther) {
  DataFixture data(kNodesAndLinks);
  RyLogicNode& one = *data.addNode(u"1;a");
  RyLogicNode& other = *data.addNode(u"2;b");
  const int field =
      data.project().getInterface().getAdditionalFieldIndex(AdditionalField::groupingLevel);
  // This write has to give the first node a second record of its own; with the shared one the
  // other node would read 3 as well.
  one.writeEntry(field, 3);
  EXPECT_EQ(one.readNumberEntry(field), 3);
  EXPECT_EQ(other.readNumberEntry(field), 0);
}

TEST(Records, AChartObjectLastsUntilItsLastRelease) {
  DataFixture data(kNodesAndLinks);
  RyNode& record = *data.records().insertDataRecord(u"1");
  GfDCUser& node = provideGfDCUser(data.project(), record, DRObjectType::node);
  // Asking again returns the same object but counts as another use, so two releases are needed.
  // After the first the record still has its chart object, after the second it has none and can be
  // deleted.
  EXPECT_EQ(&provideGfDCUser(data.project(), record, DRObjectType::node), &node);
  EXPECT_EQ(recordOf(node), &record);
  EXPECT_EQ(&secondRecordOf(node)->getDataTable(), data.tables().getPseudoDataTable());
  record.releaseGfDCUser();
  EXPECT_EQ(record.getDRObjectType(), DRObjectType::node);
  record.releaseGfDCUser();
  EXPECT_EQ(record.getGfDCUser(), nullptr);
  EXPECT_TRUE(data.records().deleteDataRecord(record));
  EXPECT_EQ(data.view.errors, Strings());
}

TEST(Records, IDsJoinTheirParts) {
  // The order of the 401 records makes Q the first part of the key and P the second: a;b gets the
  // ID b|a, and ;c gets c| with an empty last part. A link names its start by F1 and F2 but its
  // end by T alone, which therefore holds the whole ID c|.
  DataFixture data(
      u"1;P;0;A9\n1;Q;1;A9\n2;F1;0;A9\n2;F2;1;A9\n2;T;2;A9\n102;PAIR;0;2;-1;-1;-1;1\n401;1\n401;0");
  data.loadFile("a;b\n;c\n****\nb;a;c|");
  EXPECT_EQ(data.links(), Strings{"b|a>c|"});
  EXPECT_EQ(data.valuesOf(data.record(1, u"b|a|c|")), (FieldValues{u"b", u"a", u"c|"}));
}

TEST(Records, ACarrierHoldsCopies) {
  DataFixture data(kNodesAndLinks);
  data.loadFile("1;a");
  RyLogicNode& node = data.node(u"1");
  const int forced =
      data.project().getInterface().getAdditionalFieldIndex(AdditionalField::forcedState);
  node.writeEntry(forced, u"1");
  // The carrier takes the values of this moment, those of additional fields included, so the two
  // writes that follow must not show in it.
  const RyDCCarrier before(data.project(), node);
  node.writeEntry(1, u"changed");
  node.writeEntry(forced, u"2");
  EXPECT_EQ(std::pair(before.readEntry(1), before.readEntry(forced)),
            std::pair(std::optional<Text>(u"a"), std::optional<Text>(u"1")));

  RyDCCarrier other(data.project(), 1);
  EXPECT_TRUE(other.writeEntry(encryptYcDCEntry(0, 1), u"x"));
  // Copying replaces what the carrier held: it now answers with the ID of the source and has no
  // container at index 1.
  other.copyFrom(before);
  EXPECT_EQ(data.project().getInterface().getMainDataIDString(other), u"1");
  EXPECT_EQ(other.getDataContainer(1), nullptr);
}

TEST(FieldValues, TakeTheTypesOfTheirFields) {
  enum { text, whole, real, date, fixed };
  DataFixture data(u"1;T;0;A9\n1;I;1;I9\n1;P;2;P9\n1;D;3;O4:DD.MM.YYYY\n1;F;4;F9.2");
  const RyInterface& interface = data.project().getInterface();
  const local_seconds summer = local_days{2027y / 7 / 1} + 90min;
  const local_seconds leapDay = local_days{2024y / 2 / 29};
  // This value marks the cases that must fail. The loop writes it into the field first, past any
  // conversion, so reading it back proves that a refused value left the field untouched.
  const FieldValue refused = u"refused";
  // A whole number may have blanks, leading zeros or a percent sign around it, but a lone % has no
  // digits and 12abc has too much. 3.0 loses nothing as a whole number and passes, 3.5 would and
  // is refused. A date field takes no plain number.
  const struct {
    int field;
    FieldValue written, read;
  } cases[] = {
      {text, 12, u"12"},        {text, 0.1, u"0.1"},
      {text, u"", {}},          {text, summer, u"01.07.2027;01:30:00;"},
      {whole, u" 007 ", 7},     {whole, 3.0, 3},
      {whole, u" 50 %", 50},    {whole, u"%", refused},
      {whole, 3.5, refused},    {whole, u"12abc", refused},
      {whole, summer, refused}, {real, 2, 2.0},
      {real, u"1,5", 1.5},      {real, 1e-20, 1e-20},
      {real, u"nan", refused},  {fixed, u"2.25", 2.25},
      {fixed, u"7,5%", 7.5},    {fixed, u"x", refused},
      {date, summer, summer},   {date, u"29.02.2024", leapDay},
      {date, {}, {}},           {date, u"soon", refused},
      {date, 5, refused},       {date, local_seconds(local_days{2040y / 1 / 1}), refused},
  };
  for (const auto& c : cases) {
    RyNode record(data.records());
    record.writeEntry(c.field, u"refused");
    EXPECT_EQ(interface.copyOCXDataToDataContainer(0, record, c.field, c.written),
              c.read != refused)
        << &c - cases;
    EXPECT_TRUE(interface.copyDataContainerToOCXData(0, record, c.field) == c.read) << &c - cases;
  }
  // A refusal is told by the returned value alone; the view hears nothing of it.
  EXPECT_EQ(data.view.errors, Strings());
}

TEST(FieldValues, ARefusedRecordChangesNoField) {
  DataFixture data(kNodesAndLinks, u"DataDelimiter='|'");
  RyNode& record = *data.add(0, u"1|a;b");
  // Three values are too many for two fields. The first two would fit, but the whole set is
  // refused before any of them is written. The bar as delimiter is what lets a;b be one value.
  EXPECT_FALSE(
      data.project().getInterface().copyOCXDataToDataContainer(0, record, FieldValues{2, u"c", 3}));
  EXPECT_EQ(data.valuesOf(record), (FieldValues{1, u"a;b"}));
}

TEST(FieldValues, DecimalsHaveAnImpliedPoint) {
  DataFixture data(u"1;ID;0;A9\n1;Sum;1;A9\n1;Unused;2;A9\n1;Last;3;A9\n401;0");
  GqTableInfo& table = *data.project().getInterface().getTableInfo(0);
  table.getFieldByID(1)->type = DataFieldType::decimal;
  table.getFieldByID(1)->decimals = 2;
  table.getFieldByID(2)->defined = false;
  // With two decimals, digits without a mark are read with the point put in, so 0012345 reads as
  // 123.45, while 12,5 brings its own mark and stays as it is. The undefined third field still
  // takes up its place, or z would slip into it. Saving writes the loaded texts back unchanged,
  // and gives the added 17 two decimals.
  data.loadFile("a;0012345;x;z\nb;-5\nc;12,5\nd;");
  for (const auto& [id, sum] :
       {std::pair(u"a", u"123.45"), {u"b", u"-.5"}, {u"c", u"12,5"}, {u"d", u""}})
    EXPECT_EQ(data.record(0, id).getText(1), sum);
  data.addNode(FieldValues{u"e", 17});
  EXPECT_EQ(data.saveFile(), "a;0012345;x;z\nb;-5\nc;12,5\nd;\ne;17,00\n");
}

TEST(Placeholders, AreReplacedWhereTheyAreKnown) {
  const DataFixture data(kNodesAndLinks);
  const RyInterface& interface = data.project().getInterface();
  // The first &[ is never closed before the next one opens, so it stays as text and the inner
  // placeholder is still found. Unknown names and the open one at the end stay too.
  EXPECT_EQ(
      toUtf8(interface.replacePlaceholders(u"&[a&[Current page]/&[Number of pages] &[Other] &[")),
      "&[a{PAGE}/{NUMPAGES} &[Other] &[");
  EXPECT_TRUE(isDigit(interface.replacePlaceholders(u"&[System date]").front()));
}

}  // namespace
}  // namespace app
