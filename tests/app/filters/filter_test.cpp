#include <gtest/gtest.h>

#include "app/base/configuration/ini_file.h"
#include "app/data/data_table_handler.h"
#include "app/elements/portable_text.h"
#include "app/filters/filter_handler.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/links/link.h"
#include "support/app/chart_fixture.h"

namespace app {
namespace {

struct Filters : testing::Test {
  Filters() {
    plan.load({{u"A", 1, 4, u"Alpha", 50}, {u"B", 4, 9, u"beta"}});
    link = plan.addLink(u"A", u"B", u"SS", 2);
    plan.endLoading();
  }

  RyFilter& filterOf(TextView condition, TableKind table = TableKind::mainData) {
    RyFilter& filter = filters.newFilter({}, table);
    filter.setCondition(condition);
    filter.compileCondition();
    return filter;
  }

  std::string passing(const RyFilter& filter) const {
    std::string ids;
    for (const TextView id : {u"A", u"B"}) {
      if (filter.evaluateFilterForDCUser(&plan.node(id))) ids += toUtf8(id);
    }
    return ids;
  }

  support::ChartFixture plan{u"[Filter_3]\nFilterName=Read\nCondition=[1]=\"B*\";\nOptions=xi"};
  RyFilterHandler& filters = plan.project().getFilterHandler();
  RyLink* link = nullptr;
};

TEST_F(Filters, ReadTheFieldsOfNodes) {
  const std::pair<TextView, const char*> cases[] = {
      {u"", "AB"},
      {u"[1]=\"A*\"", "A"},
      {u"[1]=\"Alpha \"", "A"},
      {u"[4]>3", "B"},
      {u"[2]=04.03.2027", "B"},
      {u"[2]<[3]&[5]in{50,60}", "A"},
      {u"[5]=A\"5?\"", "A"},
      {u"BAR_GROUP_IS_GROUP=0&NODE_READONLY=0", "AB"},
      {u"[10003]=0|[4]>0", ""},  // nodes have no record of the table of links
      {u"[4]>0&", ""},
  };
  for (const auto& [condition, ids] : cases) {
    EXPECT_EQ(passing(filterOf(condition)), ids) << toUtf8(condition);
  }
  EXPECT_EQ(plan.view.errors, std::vector<std::string>());
}

TEST_F(Filters, ThoseForLinksCountFromTheirTable) {
  RyFilter& filter = filterOf(u"[2]=\"SS\"&[10003]=2", TableKind::relation);
  EXPECT_TRUE(filter.evaluateFilterForDCUser(link));
  filter.writeCondition();
  EXPECT_EQ(filter.getCondition(), u"[10002]=\"SS\"&[10003]=2");
}

TEST_F(Filters, SurviveSavingEvenWhenFaulty) {
  EXPECT_EQ(passing(*filters.getFilterByName(u"Read")), "B");
  filterOf(u"[2]=\"SS\"", TableKind::relation);
  filterOf(u"[3]=5&");
  KlBAIniFile ini = KlBAIniFile::scratch();
  filters.writeSettings(ini);
  filters.readSettings(ini);

  EXPECT_EQ(filters.getFilterByName(u"Read")->getCondition(), u"[1]=\"B*\"");
  EXPECT_EQ(filters.getFilterByName(u"Read")->getString(RyFilter::kOptions), u"i");
  EXPECT_TRUE(filters.getFilterByName(u"New Filter 0")->evaluateFilterForDCUser(link));
  EXPECT_EQ(filters.getFilterByName(u"New Filter 1")->getCondition(), u"[3]=5&");
  EXPECT_FALSE(filters.getFilterByName(u"New Filter 1")->isValid());

  const Text portable = getElementAsText(filters, u"Read").text;
  filters.deleteFilterByName(u"Read");
  ASSERT_TRUE(createElementFromText(filters, portable).element);
  EXPECT_EQ(passing(*filters.getFilterByName(u"Read")), "B");
}

TEST_F(Filters, FollowFieldsThatAreRenamedAndMove) {
  RyFilter& filter = filterOf(u"[4]in{[5],3}&[2]<TODAY|[8]=[4]");
  RyDataTableHandler& tables = plan.project().getDataTableHandler();
  filter.convertFieldReferences(tables, FieldConversion::toNames);
  KlBAElementUsageRenameElementDescriptor rename;
  rename.elementType = ElementType::dataTableField;
  rename.ownerName = rename.newOwnerName = u"Maindata";
  rename.name = u"Done";
  rename.newName = u"Float";
  filter.handleRefElementUsage(rename);
  filter.convertFieldReferences(tables, FieldConversion::toIndexes);
  EXPECT_EQ(toUtf8(filter.getCondition()), "[4]in{[8],3}&[2]<TODAY^DD.MM.YYYY$|[8]=[4]");
}

TEST_F(Filters, RequestInputOnceAndStayCancelled) {
  RyFilter& filter = filterOf(u"[5]=0&[4]=INPUTBOX");
  int requests = 0;
  filters.setInputRequest([&](const RyFilter&) { ++requests; });
  EXPECT_EQ(passing(filter), "");
  EXPECT_EQ(requests, 1);
  filter.cancelInput();
  EXPECT_EQ(passing(filter), "");
  EXPECT_EQ(requests, 1);
  EXPECT_FALSE(filter.awaitsInput());

  const RyFilter unanswered(filter);
  RyFilterValueArr values = filter.getValueArr();
  values.subconditions[1].operand = SingleOperand(5);
  values.subconditions[1].inputBox = InputBox::answered;
  filter.answerInput(values);
  EXPECT_EQ(passing(filter), "B");
  EXPECT_FALSE(filter.isEqual(unanswered));
  filter.resetInputBoxValues();
  EXPECT_TRUE(filter.awaitsInput());
  EXPECT_TRUE(filter.isEqual(unanswered));
  filter.writeCondition();
  EXPECT_EQ(filter.getCondition(), u"[5]=0&[4]=INPUTBOX");
}

TEST_F(Filters, OnlyThoseAboutLevelsPassSummaryBars) {
  const GfDCUser* node = &plan.node(u"A");
  EXPECT_TRUE(filterOf(u"GRPLVL=2").evaluateForSummaryBar(1, node));
  EXPECT_FALSE(filterOf(u"GRPLVL=2").evaluateForSummaryBar(0, node));
  EXPECT_TRUE(filterOf(u"GRPLVL=2").evaluateForSummaryBar(kNoSummaryBar, node));
  EXPECT_FALSE(filterOf(u"[4]>0").evaluateForSummaryBar(0, node));
}

TEST_F(Filters, AreDescribedInWords) {
  const RyFilter& filter = filterOf(u"[1]in{\"a\",[6]}|[2]-010327&[3]>TODAY&[3]#0");
  EXPECT_EQ(toUtf8(filters.getConditionDisplayText(filter)),
            "[Name] in {\"a\",[Code]} OR  [Start] earlier or equal 01.03.27 00:00 AND  "
            "[End] later than <today> AND  [End] != <no entry> ");
  EXPECT_EQ(filters.getValueDisplayText(filter.getValueArr().getValue(13),
                                        RyFilterHandler::Shown::inCell),
            u"not equal");
  EXPECT_EQ(RyFilterHandler::parsePseudoFieldText(u"  <today>"), FilterField::kToday);
  EXPECT_EQ(RyFilterHandler::parsePseudoFieldText(u"<Today>"), FilterField::kNone);
}

}  // namespace
}  // namespace app
