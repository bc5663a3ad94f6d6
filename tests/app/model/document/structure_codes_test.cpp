/*
 * Loads an outline that is given by codes and checks that recalculateWBSCode numbers it anew,
 * either below one node or throughout.
 */
#include "app/model/document/structure_codes.h"

#include <gtest/gtest.h>

#include "app/grouping/rows/logic_node.h"
#include "support/app/chart_fixture.h"

namespace app {
namespace {

TEST(StructureCodes, FollowTheOutlineBelowANodeOrEverywhere) {
  const support::ChartFixture flat;
  // This plan has no hierarchy to number, so the result is false.
  EXPECT_FALSE(flat.project().structureCodes().recalculateWBSCode());

  support::ChartFixture plan(
      u"[Grouping]\nGroupingOn=YES\nArrangement=2\n[Hierarchy_1]\nBarHierarchyBy=YES:6");
  plan.load({{.id = u"a", .code = u"3"},
             {.id = u"b", .code = u"3.7"},
             {.id = u"c", .code = u"3.7.4"},
             {.id = u"d", .code = u"3.7.5"},
             {.id = u"e", .code = u"8"}});
  const auto allCodes = [&] {
    Text all;
    for (const TextView id : {u"a", u"b", u"c", u"d", u"e"}) {
      all += plan.node(id).getRecord()->getText(support::PlanField::code) + u';';
    }
    return toUtf8(all);
  };
  StructureCodes& codes = plan.project().structureCodes();
  // The given node keeps its own code 3.7, while its children turn from 3.7.4 and 3.7.5 into 3.7.1
  // and 3.7.2.
  EXPECT_TRUE(codes.recalculateWBSCode(&plan.node(u"b")));
  EXPECT_EQ(allCodes(), "3;3.7;3.7.1;3.7.2;8;");
  EXPECT_TRUE(plan.node(u"c").getRecord()->getNodeFlag(NodeFlag::modified));
  // Without a node the top level is numbered too: 3 becomes 1, 8 becomes 2, and the codes below
  // take over the new beginning.
  EXPECT_TRUE(codes.recalculateWBSCode());
  EXPECT_EQ(allCodes(), "1;1.1;1.1.1;1.1.2;2;");
}

}  // namespace
}  // namespace app
