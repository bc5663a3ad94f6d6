#include "app/model/document/structure_codes.h"

#include <gtest/gtest.h>

#include "app/grouping/rows/logic_node.h"
#include "support/app/chart_fixture.h"

namespace app {
namespace {

TEST(StructureCodes, FollowTheTreeBelowANodeOrEverywhere) {
  support::ChartFixture plan(
      u"[Grouping]\nGroupingOn=NO\nArrangement=2\n[Hierarchy_1]\nBarHierarchyBy=YES:6");
  plan.load({{u"d"}, {u"c"}, {.id = u"b", .code = u"7.7"}, {u"a"}, {u"e"}, {u"f"}});
  StructureCodes& codes = plan.project().structureCodes();
  EXPECT_FALSE(codes.recalculateWBSCode()) << "there is no tree";

  const std::pair<TextView, TextView> childAndParent[] = {
      {u"a", u""}, {u"b", u"a"}, {u"c", u"b"}, {u"d", u"b"}, {u"e", u""}};
  for (const auto& [child, parent] : childAndParent) {
    plan.project().insertNode(plan.node(child), TreePlace::lastChild, plan.findNode(parent));
  }
  const auto allCodes = [&] {
    Text all;
    for (const TextView id : {u"a", u"b", u"c", u"d", u"e", u"f"}) {
      all += plan.node(id).getRecord()->getText(support::PlanField::code) + u';';
    }
    return toUtf8(all);
  };
  EXPECT_TRUE(codes.recalculateWBSCode(&plan.node(u"b")));
  EXPECT_EQ(allCodes(), ";7.7;7.7.1;7.7.2;;;");
  EXPECT_TRUE(plan.node(u"c").getRecord()->getNodeFlag(NodeFlag::modified));
  EXPECT_TRUE(codes.recalculateWBSCode());
  EXPECT_EQ(allCodes(), "1;1.1;1.1.1;1.1.2;2;;");
}

}  // namespace
}  // namespace app
