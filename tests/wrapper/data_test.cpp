/*
 * Tests the data behind the chart, from container entries up to calendars and the scheduler. A
 * container holds the entries, and nodes, carriers and boxes refer to it under a context number,
 * so what is written through one user can be read from the container or through another user that
 * shares it. Entry numbers passed to a user combine the context and the field, context * 10000 +
 * field. The later tests follow links, collections and dictionaries, then let calendars calculate
 * alone and inside a scheduling project that has a client of its own.
 */
#include <algorithm>

#include "wrapper/appearance.h"
#include "wrapper/scheduling.h"
#include "wrapper/studio.h"

namespace wrapper {
namespace {

using Data = Studio;

TEST_F(Data, EntriesOfAnyLengthComeBackWhole) {
  const Text text(100'000, u'ä');
  auto& record = make<GfSetDataContainer>(project);
  GfLogicNode node(project);
  node.setDataContainer(&record, 2);
  // Field 3 in context 2 becomes 2 * 10000 + 3 = 20003. The node needs this combined number, while
  // the container itself knows the entry as plain 3.
  EXPECT_TRUE(node.writeEntry(GfDCUser::encryptGxDCEntry(3, 2), text));
  EXPECT_EQ(node.readEntry(20003), text);
  EXPECT_EQ(record.readEntry(3), text);
  EXPECT_EQ(client.getLastErrorCode(), Result::ok);
}

TEST_F(Data, NodesAndCarriersReadAndWriteAlike) {
  GfLogicNode node(project);
  GfDCCarrier carrier(project);
  GfSymbol symbol(project);
  // The list holds pointers to the common base, so node and carrier run through exactly the same
  // calls.
  for (GfDCUser* user : std::initializer_list<GfDCUser*>{&node, &carrier}) {
    user->setDataContainer(&make<GfSetDataContainer>(project), 0);
    EXPECT_TRUE(user->writeEntry(0, u"01.07.2014;12:00:00;", EntryCode::dateText));
    EXPECT_TRUE(user->writeDoubleEntry(1, 2.5));
    // Not every object may be an entry: the chart is refused, the symbol is accepted.
    EXPECT_FALSE(user->writeObjectEntry(2, &chart));
    EXPECT_TRUE(user->writeObjectEntry(2, &symbol));
    EXPECT_TRUE(user->writeEntry(3, -7));
    // The moment was written as a text but can be read as seconds or as a text again.
    EXPECT_EQ(user->readSecondsEntry(0), 3581665200u);
    EXPECT_EQ(user->readEntry(0, EntryCode::dateText), u"01.07.2014;12:00:00;");
    EXPECT_EQ(user->readDoubleEntry(1), 2.5);
    EXPECT_EQ(user->readObjectEntry(2), &symbol);
    EXPECT_EQ(user->readNumberEntry(3), -7);
    // Text replaces the symbol here. As the last of the three locals declared, symbol is the first
    // to be destroyed.
    EXPECT_TRUE(user->writeEntry(2, u""));
    // 10003 names context 1, which has no container here, 1000003 names context 100, beyond the
    // last one, and -1 names none at all. Reading and writing must both refuse them.
    for (const int32_t field : {10003, 1000003, -1}) {
      EXPECT_FALSE(user->readEntry(field)) << field;
      EXPECT_FALSE(user->writeEntry(field, u"x")) << field;
    }
  }
}

TEST_F(Data, ContainersAreSharedCopiedAndDeletedInAllContexts) {
  auto &own = make<GfSetDataContainer>(project), &related = make<GfSetDataContainer>(project);
  own.writeEntry(0, u"own");
  related.writeEntry(0, u"related");
  GfLogicNode source(project);
  source.setDataContainer(&own, 0);
  source.setDataContainer(&related, 99);

  GfDCCarrier copy(project);
  auto& itsOwn = make<GfSetDataContainer>(project);
  copy.setContextYcDCIndex(0);
  copy.setContextYcDCIndex(5);
  copy.setDataContainer(&itsOwn, 0);
  // Context 0 already has a container, so that one stays and receives the entries. Context 99 has
  // none and gets a new container, which is why it differs from related although its text is the
  // same.
  EXPECT_EQ(copy.copyDataContainers(source), 2);
  EXPECT_TRUE(itsOwn.areAllEntriesEqual(&own));
  EXPECT_NE(copy.getDataContainer(99), &related);
  EXPECT_EQ(copy.readEntry(990000), u"related");
  // Only the container that copying made in context 99 is deleted. The one attached by hand stays
  // in context 0.
  EXPECT_EQ(copy.deleteDataContainers(), 1);
  EXPECT_EQ(copy.getDataContainer(0), &itsOwn);

  GfLogicNode sharer(project);
  sharer.setDataContainer(&itsOwn, 7);
  // Sharing takes over the very same containers and makes the contexts match the source, so
  // context 7, which is empty there, loses its container.
  EXPECT_EQ(sharer.shareDataContainers(source), 2);
  EXPECT_EQ(sharer.getDataContainer(99), &related);
  EXPECT_EQ(sharer.getDataContainer(7), nullptr);
  EXPECT_EQ(sharer.releaseDataContainers(), 2);

  // The new entry 1 exists on one side only, so entry 0 still compares equal while the containers
  // as wholes do not.
  itsOwn.writeEntry(1, 5);
  EXPECT_TRUE(itsOwn.isEntryEqual(&own, 0));
  EXPECT_FALSE(itsOwn.areAllEntriesEqual(&own));
  EXPECT_EQ(client.getLastErrorCode(), Result::ok);
}

TEST_F(Data, ContextsEndAfterTheHundredth) {
  auto &record = make<GfSetDataContainer>(project), &other = make<GfSetDataContainer>(project);
  GfBandBox box(chart);
  box.setDataContainer(&record);
  // Contexts count from 0, so kContexts itself is the first invalid one. 65536 would turn into 0
  // if it were cut to 16 bits, and the call would then hit a valid context instead of failing.
  for (const int context : {GfDCUser::kContexts, 65536}) {
    EXPECT_EQ(box.setDataContainer(&other, context), Result::outOfRange);
    EXPECT_EQ(box.getDataContainer(context), nullptr);
  }
  // The refused calls must not have replaced the container set at the start.
  EXPECT_EQ(box.getDataContainer(), &record);
}

TEST_F(Data, CopyingASharedContainerKeepsItsEntries) {
  auto& record = make<GfSetDataContainer>(project);
  record.writeEntry(0, u"kept");
  GfLogicNode a(project), b(project);
  a.setDataContainer(&record);
  b.shareDataContainers(a);
  // Source and target are the same container here, so an implementation that emptied the target
  // before copying would lose the entries.
  EXPECT_EQ(b.copyDataContainers(a), 1);
  EXPECT_EQ(record.readEntry(0), u"kept");
}

TEST_F(Data, ManySuccessorsAreNoChildren) {
  GfLogicNode node(project);
  std::vector<GfNode*> successors, children;
  // emplace_back() returns the stored pointer, so each successor is remembered and linked in one
  // statement.
  for (int i = 0; i < 2500; ++i) link(node, *successors.emplace_back(&make<GfLogicNode>(project)));
  project.insertNode(node, TreePlace::lastChild, nullptr);
  for (int i = 0; i < 3; ++i) {
    project.insertNode(*children.emplace_back(&make<GfLogicNode>(project)), TreePlace::lastChild,
                       &node);
  }
  // The order of successors is not assumed: the one at index 1000 only has to be among them once.
  EXPECT_EQ(std::ranges::count(successors, node.getSuccessor(1000)), 1);
  EXPECT_EQ(node.getSuccessor(2500), nullptr);
  EXPECT_EQ(node.getSuccessor(-1), nullptr);
  // Children are counted from 0 and apart from successors, so the third one inserted is found
  // despite 2500 links.
  EXPECT_EQ(node.get(NodeAttr::child[2]), children[2]);
  EXPECT_EQ(successors[5]->getPredecessor(0), &node);
}

TEST_F(Data, AWalkPassesMembersWithoutWrappers) {
  GfLogicNode a(project), nameless(project), b(project);
  GfOrderedCollection list(project);
  for (const GfNode* node : {&a, &nameless, &b}) list.add(*node);
  // The wrapper lets go, but the engine's node remains a member. The size therefore stays 3, while
  // items() skips the member and goes on to b instead of stopping there.
  nameless.detach();
  EXPECT_EQ(list.items<GfNode>(), (std::vector<GfNode*>{&a, &b}));
  EXPECT_EQ(list.get(CollectionAttr::size), 3);
  EXPECT_EQ(list.getItem(Walk::last), &b);
}

TEST_F(Data, TheProjectsOwnNetFindsCycles) {
  auto &a = make<GfLogicNode>(project), &b = make<GfLogicNode>(project),
       &c = make<GfLogicNode>(project);
  link(a, b);
  link(b, c);
  {
    const GfNetStructure net = GfNetStructure::ofProject(project);
    EXPECT_FALSE(net.get(StructureAttr::hasCycles));
    // This link closes the circle a, b, c, a while net already exists, so net has to show the
    // current state and not a snapshot.
    link(c, a);
    EXPECT_TRUE(net.get(StructureAttr::hasCycles));
    GfSetCollection links(project);
    net.getLinksInCycles(links);
    EXPECT_EQ(links.items<GfLink>().size(), 3u);
    EXPECT_EQ(a.getSuccessor(0, &net), &b);
  }
  // The end of the net wrapper must not take the project's own net or its nodes with it.
  EXPECT_EQ(a.getParent(), &project);
}

TEST_F(Data, DictionariesKeepTheirPairs) {
  GfStringKeyDictionary byText(client);
  const Text longKey(10'000, u'k');
  byText.add(u"a", 1);
  byText.add(longKey, 2);
  auto pairs = byText.pairs();
  // Sorting makes the comparison independent of the order in which pairs() delivers.
  std::ranges::sort(pairs);
  EXPECT_EQ(pairs, (std::vector<std::pair<Text, int32_t>>{{u"a", 1}, {longKey, 2}}));
  EXPECT_EQ(byText.getKey(2), longKey);
  // A missing text key answers 0, whereas a missing number key answers -1, as checked below.
  EXPECT_EQ(byText.getValue(u"b"), 0);

  GfNumberKeyDictionary byNumber(client);
  byNumber.add(4, 40);
  EXPECT_EQ(byNumber.getKey(40), 4);
  EXPECT_EQ(byNumber.getValue(5), -1);
}

TEST_F(Data, WorkTimeGoesOverFreeTime) {
  const auto interval = [&](TextView start, TextView end) {
    auto& span = make<GfInterval>(project);
    span.set(IntervalAttr::startText, start);
    span.set(IntervalAttr::endText, end);
    return &span;
  };
  GfCalendar calendar(project);
  GfInterval* const days = interval(u"01.07.2014;00:00:00;", u"03.07.2014;00:00:00;");
  calendar.set(CalendarAttr::addNonWorkInterval, days);
  // These four hours lie inside the two free days and still count as work, so the whole interval
  // has 4 working hours.
  calendar.set(CalendarAttr::addWorkInterval,
               interval(u"02.07.2014;08:00:00;", u"02.07.2014;12:00:00;"));
  EXPECT_EQ(calendar.calcWithInterval(*days, TimeUnit::hour), 4);

  GfUniqueTime time(project);
  time.set(TimeAttr::text, u"01.07.2014;00:00:00;");
  // Nothing counts before 08:00 on the second day, so 3 hours added at midnight of the first day
  // end at 11:00 on the second.
  calendar.calcWithTime(Calculation::addDuration, time, TimeUnit::hour, 3);
  EXPECT_EQ(time.get(TimeAttr::text), u"02.07.2014;11:00:00;");
}

TEST_F(Data, TheSchedulerWorksWithACalendarOfTheEngine) {
  auto& holiday = make<GfUniqueTime>(project);
  holiday.set(TimeAttr::text, u"03.02.2014;00:00:00;");
  auto& calendar = make<GfCalendar>(project);
  calendar.set(CalendarAttr::addNonWorkDay, &holiday);

  GfgsClient scheduling(client);
  GfgsProject net(scheduling);
  net.set(GsProjectAttr::timeUnit, TimeUnit::day);
  net.set(GsProjectAttr::start, u"01.02.2014;00:00:00;");
  GfgsNode first(net), second(net);
  GfgsLink relation(net);
  relation.set(GsLinkAttr::predecessor, &first);
  relation.set(GsLinkAttr::successor, &second);
  first.set(GsNodeAttr::duration, 3);
  second.set(GsNodeAttr::duration, 1);
  // The calendar belongs to the fixture's project, not to the scheduling one, and must be accepted
  // all the same.
  EXPECT_EQ(first.set(GsNodeAttr::calendar, &calendar), GsResult::ok);
  EXPECT_EQ(GfgsScheduler(scheduling).schedule(net), GsResult::ok);
  // The first node works on the 1st, 2nd and 4th of February, as the 3rd is a holiday. Its
  // successor can start on the 5th; without the calendar it would be the 4th.
  EXPECT_EQ(second.get(GsNodeAttr::earlyStart), u"05.02.2014;00:00:00;");
  EXPECT_EQ(relation.get(GsLinkAttr::successor), &second);
}

}  // namespace
}  // namespace wrapper
