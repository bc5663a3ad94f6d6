/*
 * Checks how sort orders are read from text, edited by index and applied to nodes. Each entry
 * pairs a field index with a direction, and later entries break the ties of earlier ones.
 * Structure codes have their own comparison, which the sorting uses when asked for by TextOrder.
 */
#include "app/data/sort_handler.h"

#include <gtest/gtest.h>

#include "app/data/record.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/chart/nodes/node_collections.h"
#include "support/app/chart_fixture.h"
#include "support/app/data_fixture.h"

namespace app {
namespace {

TEST(SortHandler, ReadsItsTexts) {
  // A missing direction means ascending, and empty entries are dropped. The third value is the
  // first number written in the entry: Level:3/A in X:5/D sorts by field 5 but keeps the 3.
  const struct {
    TextView text;
    std::vector<SortInfo> infos;
  } cases[] = {
      {u"12/D,20004", {{12, u'D', 12}, {20004, u'A', 20004}}},
      {u"  4/d", {{4, u'D', 4}}},
      {u"4/,,-1/D", {{4, u'A', 4}, {-1, u'D', -1}}},
      {u"Level:3/A in X:5/D,6", {{5, u'D', 3}, {6, u'A', 6}}},
      {u"Sort:4/A", {}},
      {u"Sort", {}},
      {u"", {}},
  };
  for (const auto& c : cases) EXPECT_EQ(RySortHandler(c.text).infos(), c.infos) << toUtf8(c.text);
}

TEST(SortHandler, IsEditedByIndex) {
  RySortHandler order;
  // An unusable field or direction leaves what is there, and the result tells whether anything
  // changed. So this call does nothing, and the last one keeps field 7 but turns it to D. Setting
  // index 1 first fills index 0 with -1/A, which shows only on request.
  EXPECT_FALSE(order.setSortInfo(0, -5, u'X'));
  EXPECT_TRUE(order.setSortInfo(1, 7, u'X'));
  EXPECT_TRUE(order.setSortInfo(1, -5, u'D'));
  EXPECT_EQ(order.getSortInfos(), u"7/D");
  EXPECT_EQ(order.getSortInfos(true), u"-1/A,7/D");
  EXPECT_EQ(order.getSortInfo(2), (SortInfo{-1, u' '}));
}

TEST(SortHandler, ComparesStructureCodesPartByPart) {
  // Numeric parts compare by value, so 2 comes before 10. Of two parts in letters the shorter
  // comes first, as B before AA, and a code comes before its own extensions.
  const std::pair<TextView, TextView> ascending[] = {{u"2", u"10"},       {u"A.9", u"A.10"},
                                                     {u"1.2", u"1.2.1"},  {u"1.B", u"1.AA"},
                                                     {u"1.9.9", u"1.10"}, {u"", u"1"}};
  for (const auto& [a, b] : ascending) {
    EXPECT_EQ(compareStructureCodes(a, b, u'.'), -1) << toUtf8(a);
    EXPECT_EQ(compareStructureCodes(b, a, u'.'), 1) << toUtf8(a);
    EXPECT_EQ(compareStructureCodes(a, a, u'.'), 0) << toUtf8(a);
  }
  EXPECT_EQ(compareStructureCodes(u"1-9-1", u"1-10", u'-'), -1);
  EXPECT_EQ(compareStructureCodes(u"1.2.", u"1.2", u'.'), 0);
}

TEST(SortHandler, SortsStablyByTheTypesOfTheFields) {
  support::ChartFixture plan;
  plan.addNode(support::Task{u"A", 5, 15, u"pear", 0, u"1.10"});
  plan.addNode(support::Task{u"B", 1, 10, u"fig", 0, u"1.9"});
  plan.addNode(FieldValues{u"C", u"pear"});
  plan.addNode(support::Task{u"D", 9, 11, u"apple", 0, u"1.9.1"});
  // Takes the nodes afresh in their order A, B, C, D for each call, so no result depends on the
  // sorting before it.
  const auto sorted = [&](TextView text, TextOrder texts = TextOrder::collated) {
    std::vector<RyLogicNode*> nodes = plan.chart().nodes().getAllNodes();
    RySortHandler(text).sort(plan.project().getDataTableHandler(), nodes, texts);
    std::string ids;
    for (const RyLogicNode* const node : nodes) ids += toUtf8(node->getRecord()->getIDString());
    return ids;
  };
  EXPECT_EQ(sorted(u"1"), "DBAC");
  // A and C are both pear and keep their order even when the direction is reversed. Only the
  // second entry in the next case parts them, where C has no value and comes first.
  EXPECT_EQ(sorted(u"1/D"), "ACBD");
  EXPECT_EQ(sorted(u"1/D,2/A"), "CABD");
  EXPECT_EQ(sorted(u"2/D"), "DABC");
  EXPECT_EQ(sorted(u"4"), "CDBA") << "9 before 10";
  EXPECT_EQ(sorted(u"6", TextOrder::structureCodes), "CBDA");
  EXPECT_EQ(sorted(u"77,-1"), "ABCD");
  EXPECT_TRUE(plan.view.errors.empty());
}

TEST(SortHandler, MindsTheFractionsOfNumbers) {
  support::DataFixture data(u"1;ID;0;A9\n1;Cost;1;F10.2\n2;No;0;I9\n201;Tasks\n401;0\n");
  data.loadFile("A;10.5\nB;1,25\nC;1.2\nD;-0.5\nE;-0.75\n");
  std::vector<RyLogicNode*> nodes = data.chart().nodes().getAllNodes();
  RySortHandler(u"1").sort(data.tables(), nodes, TextOrder::collated);
  std::string ids;
  for (const RyLogicNode* const node : nodes) ids += toUtf8(node->getRecord()->getIDString());
  // Cut to whole numbers, 1.2 would tie with 1,25 and -0.5 with -0.75, and the stable sort would
  // then give DEBCA.
  EXPECT_EQ(ids, "EDCBA");
}

}  // namespace
}  // namespace app
