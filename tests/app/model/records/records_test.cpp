/*
 * Works on the store of nodes and links of a project, mostly with three tasks that are linked in a
 * chain from 1 to 3. The tests look nodes and links up, number new nodes, and move or delete
 * links, with handlers that refuse a deletion or delete something themselves. Results are read
 * from the lookup, from the number of relation records and from the drawn picture, so that records
 * and chart have to agree.
 */
#include "app/model/records/records.h"

#include <gtest/gtest.h>

#include "app/data/record_collection.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/links/link.h"
#include "app/model/records/logic_module.h"
#include "support/app/chart_fixture.h"

namespace app {
namespace {

using support::PlanField;
using support::RelationField;

struct Chain : support::ChartFixture {
  explicit Chain(TextView changes = {}) : ChartFixture(changes) {}
  // Kept apart from the constructor, so that a test can load other tasks or links into the same
  // fixture.
  void fill() { load({{u"1", 1, 3}, {u"2", 4, 6}, {u"3", 8, 9}}, {{u"1", u"2"}, {u"2", u"3"}}); }
  int count(TableKind kind) const {
    return records.getRecordCollectionByContext(kind)->getDataRecordCount();
  }
  Records& records = project().records();
};

TEST(Records, FindsNodesAndLinksByTheirIds) {
  Chain plan;
  plan.fill();
  // An empty or unknown ID gives null, and so does a link with only one end named. None of these
  // lookups counts as an error, which the last check of this test confirms.
  EXPECT_EQ(plan.records.getNodeByID(u""), nullptr);
  EXPECT_EQ(plan.records.getNodeByID(u"4"), nullptr);
  EXPECT_EQ(plan.records.getLinkByID(u"1", u""), nullptr);
  ASSERT_NE(plan.records.getLinkByID(u"1", u"2"), nullptr);
  EXPECT_EQ(plan.records.getLinkByID(u"2|3")->getSuccessor(), &plan.node(u"3"));
  // Links count at both ends: 2 is the successor of 1 and the predecessor of 3.
  EXPECT_EQ(plan.records.getLinksOfNode(plan.node(u"2")).size(), 2u);
  EXPECT_EQ(plan.view.errors, std::vector<std::string>());
}

TEST(Records, NewNodesGetTheNextFreeNumber) {
  Chain plan;
  plan.fill();
  // The record of 2 serves as the pattern: the copy takes over its start but not its ID, and gets
  // 4 as the first number after 1, 2 and 3.
  RyLogicNode* const copy =
      plan.records.insertNodeRecord(Records::NewId::generate, plan.node(u"2").getRecord());
  EXPECT_EQ(plan.findNode(u"4"), copy);
  EXPECT_EQ(copy->readSecondsEntry(PlanField::start), plan.seconds(4));
  EXPECT_TRUE(copy->getRecord()->getNodeFlag(NodeFlag::inserted));

  // A new ID is written first and then registered. Registering fails while another node holds the
  // ID, here 1; once it succeeds with X, the old entry for 4 has to be gone.
  copy->writeEntry(PlanField::id, u"1");
  EXPECT_FALSE(plan.records.registerNodeID(*copy));
  copy->writeEntry(PlanField::id, u"X");
  EXPECT_TRUE(plan.records.registerNodeID(*copy));
  EXPECT_EQ(plan.findNode(u"X"), copy);
  EXPECT_EQ(plan.findNode(u"4"), nullptr);
}

TEST(Records, ALinkFollowsToTheNodesThatItsRecordNames) {
  Chain plan;
  plan.fill();
  RyLink& link = *plan.records.getLinkByID(u"2", u"3");
  link.getRecord()->writeEntry(fieldOfEntry(RelationField::predecessor), u"1");
  // The link is already in the store. Inserting it again makes it read its ends from the record,
  // so the same object is now found as 1 to 3 and no longer as 2 to 3.
  plan.records.insertLink(link);
  EXPECT_EQ(plan.records.getLinkByID(u"1", u"3"), &link);
  EXPECT_EQ(plan.records.getLinkByID(u"2", u"3"), nullptr);

  // A plan that is loaded with the final links has to look the same, so nothing may remain of the
  // line from 2 to 3.
  Chain fresh;
  fresh.load({{u"1", 1, 3}, {u"2", 4, 6}, {u"3", 8, 9}}, {{u"1", u"2"}, {u"1", u"3"}});
  EXPECT_TRUE(areSame(plan.picture(), fresh.picture()));
}

TEST(Records, DeletingALinkCanBeRefused) {
  Chain plan;
  plan.fill();
  const support::Picture before = plan.picture();
  // Refuses whatever it is asked, for the rest of the test. The second deletion passes false, so
  // the application has no say and the link goes all the same.
  plan.view.onEvent = [](const std::string&, EventStatus& status) {
    status = EventStatus::refused;
  };
  EXPECT_FALSE(plan.records.deleteLink(*plan.records.getLinkByID(u"1|2"), true));
  EXPECT_EQ(plan.count(TableKind::relation), 2);
  EXPECT_TRUE(areSame(plan.picture(), before));

  EXPECT_TRUE(plan.records.deleteLink(*plan.records.getLinkByID(u"1|2"), false));
  EXPECT_EQ(plan.count(TableKind::relation), 1);
  EXPECT_LT(plan.picture().count(support::PlanColor::link), before.count(support::PlanColor::link));
}

TEST(Records, TheApplicationMayDeleteTheLinkThatItIsAskedAbout) {
  Chain plan;
  plan.fill();
  // Deleting node 1 takes the link 1|2 with it while deleteLink is still waiting for the answer.
  // The call must not touch the link after that, yet it reports success, and only 2|3 remains.
  plan.view.onEvent = [&](const std::string& event, EventStatus&) {
    if (event.starts_with("LinkDelete ")) plan.deleteNode(u"1");
  };
  EXPECT_TRUE(plan.records.deleteLink(*plan.records.getLinkByID(u"1|2"), true));
  EXPECT_EQ(plan.count(TableKind::relation), 1);
}

TEST(Records, ADeletedLinkLeavesTheListOfItsNode) {
  // A link that comes from a list has its ends in the fields 1 and 2.
  Chain plan(
      u"[Parameter]\nRelationType=SUCCESSOR_LIST\n"
      u"[EncryptedDataFieldIDs]\nIF_RL1=-1\nIF_RL2=7\nIF_RL3=-1\nIF_RL4=-1");
  plan.load({{.id = u"1", .team = u"2;3"}, {u"2"}, {u"3"}});
  // The list "2;3" of node 1 makes two links, the first of them to 2.
  const std::vector<RyLink*> links = plan.records.getAllLinks();
  ASSERT_EQ(links.size(), 2u);
  EXPECT_TRUE(plan.records.deleteLink(*links.front(), true));
  const Text list = *plan.node(u"1").readEntry(PlanField::team);
  // Only the first entry is compared, since separators may follow it in the list.
  EXPECT_EQ(list.substr(0, list.find(u';')), u"3");
  EXPECT_EQ(list.find(u'2'), list.npos);
}

TEST(Records, TheLinksOfANodeAreReportedWhenAllAreGone) {
  Chain plan;
  plan.fill();
  // With the handler inactive the events arrive without a call of throwEvents.
  plan.view.getEventInfoHandler().setActive(false);
  plan.view.onEvent = [&](const std::string&, EventStatus&) {
    // Both reports have to come after both removals. If each link were reported as soon as it
    // went, the first event would still find one relation.
    EXPECT_EQ(plan.count(TableKind::relation), 0);
  };
  plan.records.removeLinksOfNode(plan.node(u"2"), true, Records::Record::remove);
  EXPECT_EQ(plan.view.eventsNamed("LinkDeleteComplete").size(), 2u);
}

}  // namespace
}  // namespace app
