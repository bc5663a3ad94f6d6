#include "app/model/document/consistency.h"

#include <gtest/gtest.h>

#include "app/grouping/rows/logic_node.h"
#include "app/model/records/carrier.h"
#include "support/app/chart_fixture.h"

namespace app {
namespace {

using support::PlanField;
using Correction = RyConsistencyHandler::Correction;

constexpr TextView kByOrder = u"[Consistency]\nDateOrder1=[2]<=[3]\n";
constexpr TextView kByLayer =
    u"[Consistency]\nMinimalLayerWidth=172800\n[Layer_1]\nValidity=[2]<=[3]\n";

// A bar from day 1 to day 5 gets other dates; 0 is none. All time is work time.
struct Moved : support::ChartFixture {
  Moved(TextView rules, int start, int end)
      : ChartFixture(u"[LayoutAttributes]\nAssignCalendarToNode=NO\n" + Text(rules)) {
    load({{u"A", 1, 5}});
    before = std::make_unique<RyDCCarrier>(project(), node(u"A"));
    record = std::make_unique<RyDCCarrier>(project(), node(u"A"));
    record->writeSecondsEntry(PlanField::start, seconds(start));
    end == 0 ? record->writeEntry(PlanField::end, u"")
             : record->writeSecondsEntry(PlanField::end, seconds(end));
  }
  std::unique_ptr<RyDCCarrier> before, record;
  RyConsistencyHandler& handler = chart().getConsistencyHandler();
};

TEST(Consistency, SaysWhichDateHasToFollowWithOrWithoutMessages) {
  const struct {
    const char* what;
    Text rules;
    int start, end;
    std::optional<Correction> correction;
    std::string message = {};
  } cases[] = {
      {"no rules", u"", 8, 5, {}},
      {"in order", Text(kByOrder), 3, 5, {}},
      {"start past the end", Text(kByOrder), 8, 5, Correction{PlanField::end, 3},
       "Date order invalid:  Maindata:End,  Maindata:Start "},
      {"both have moved", Text(kByOrder), 8, 6, {}},
      {"a layer keeps its width", Text(kByLayer), 8, 5, Correction{PlanField::end, 5},
       "Layer invalid: Maindata:End, Maindata:Start "},
      {"end before the start", Text(kByLayer), 1, -1, Correction{PlanField::start, -4},
       "Layer invalid: Maindata:Start, Maindata:End "},
      {"the larger offset wins", Text(kByOrder) + Text(kByLayer), 8, 5,
       Correction{PlanField::end, 5}, "Layer invalid: Maindata:End, Maindata:Start "},
      {"a tie goes to the order",
       Text(kByOrder) + Text(kByLayer) + u"[Consistency]\nMinimalLayerWidth=0", 8, 5,
       Correction{PlanField::end, 3}, "Date order invalid:  Maindata:End,  Maindata:Start "},
      {"a layer without an end", Text(kByLayer), 1, 0, Correction{PlanField::start, 0},
       "Layer invalid: Maindata:Start, Maindata:End "},
      {"symbols are not asked", u"[Layer_3]\nValidity=[2]<=[3]", 8, 5, {}},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    Moved plan(c.rules, c.start, c.end);
    EXPECT_EQ(plan.handler.getDateOrderCorrection(*plan.record, *plan.before), c.correction);
    EXPECT_TRUE(plan.view.errors.empty());
    plan.handler.setShowMessages(true);
    EXPECT_EQ(plan.handler.getDateOrderCorrection(*plan.record, *plan.before), c.correction);
    EXPECT_EQ(plan.view.errors.empty() ? "" : plan.view.errors.back(), c.message);
  }
}

TEST(Consistency, AnInvalidRecordIsReportedOnce) {
  Moved plan(u"[Consistency]\nValidity=[5]<=100", 1, 5);
  EXPECT_TRUE(plan.handler.checkRecord(*plan.before, *plan.record));
  plan.record->writeEntry(PlanField::done, 120);
  plan.handler.setShowMessages(true);
  EXPECT_FALSE(plan.handler.checkRecord(*plan.before, *plan.record));
  EXPECT_FALSE(plan.handler.checkRecord(*plan.before, *plan.record));
  EXPECT_EQ(plan.view.errors, std::vector<std::string>{"Node invalid"});
  EXPECT_EQ(plan.handler.parseDate(u"02.03.2027;00:00:00;"), plan.seconds(2));
  EXPECT_EQ(plan.handler.parseDate(u"soon"), std::nullopt);
}

}  // namespace
}  // namespace app
