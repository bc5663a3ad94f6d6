/*
 * Checks which format a node gets from its status and the lists of appearances and formats. A
 * status holds the indexes of the appearances that apply, together with facts about grouping and
 * hierarchy. The first test hands getFormatByStatus statuses made by hand, the second one that
 * getVisibilityMask derives from a chart.
 */
#include "app/appearance/node_status.h"

#include <gtest/gtest.h>

#include "app/appearance/formats/format.h"
#include "app/appearance/tables/table_handler.h"
#include "app/elements/handler.h"
#include "app/elements/highlight.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/chart/nodes/applicability.h"
#include "support/app/chart_fixture.h"

namespace app {
namespace {

TEST(NodeStatus, TheLastAppearanceThatNamesAFormatDecides) {
  ElementHandler<RyFormat> formats({.type = ElementType::nodeFormat});
  for (const TextView name : {u"First", u"Standard", u"F", u"G", u"Level", u"Shut", u"Tree"}) {
    formats.add(std::make_unique<RyFormat>()).setName(name);
  }
  ElementHandler<RyHighlight> appearances({.type = ElementType::nodeAppearance});
  const auto add = [&appearances](TextView format, TextView id = {}) {
    RyHighlight& appearance = appearances.addWithDefaults(u"A");
    appearance.setString(RyHighlight::kFormatName, format);
    appearance.setIDString(id);
  };
  // The order of these calls fixes the indexes used in the cases: 0 names no format, 1 is F, 2 is
  // G, 3 names a format that isn't there.
  for (const TextView format : {u"", u"F", u"G", u"Gone"}) add(format);
  add(u"Level", u"RY_GROUPED_LEVEL_1");
  add(u"Shut", u"RY_COLLAPSED_LEVEL_2");
  add(u"Tree", kHierarchyId);
  while (appearances.size() < 120) add(u"F");

  // {2, 3} gives Standard and not G, as the last one that names a format decides even if that
  // format is missing. Level 4 falls back to the look of level 1, and so does a collapsed level 1,
  // since the collapsed look here belongs to level 2.
  const struct {
    NodeStatus status;
    TextView format;
  } cases[] = {
      {{}, u"Standard"},
      {{.applying = {1, 2}}, u"G"},
      {{.applying = {2, 3}}, u"Standard"},
      {{.applying = {46}}, u"F"},
      {{.applying = {2, 119}}, u"F"},
      {{.applying = {2}, .groupLevel = 4}, u"Level"},
      {{.groupLevel = 2, .collapsed = true}, u"Shut"},
      {{.groupLevel = 1, .collapsed = true}, u"Level"},
      {{.hierarchyParent = true, .collapsed = true}, u"Tree"},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(getFormatByStatus(c.status, appearances.getElementList(), formats.getElementList())
                  ->getName(),
              c.format);
  }
}

TEST(NodeStatus, TheMembersOfAGroupKeepTheStandardFormat) {
  support::ChartFixture plan(
      u"[Grouping]\nGroupingOn=YES\n[GroupingLevel_1]\nName=Teams\nBarGroupBy=YES:7\n");
  plan.load({{.id = u"A", .team = u"Design"}});
  RyTable& table = *plan.chart().getTableHandler().at(0);
  const KlBAListItemObList& appearances = table.highlights().getElementList();
  // Levels count from 0 here but from 1 in the IDs. The look must exist, or the test couldn't show
  // that a member ignores it.
  table.createLevelAppearance(0, RyTable::GroupRows::expanded);
  ASSERT_TRUE(appearances.getObjectByIDString(u"RY_GROUPED_LEVEL_1"));

  const NodeStatus status = getVisibilityMask(plan.chart(), plan.node(u"A"), appearances);
  EXPECT_EQ(getFormatByStatus(status, appearances, table.formats().getElementList())->getName(),
            u"StandardList");
}

}  // namespace
}  // namespace app
