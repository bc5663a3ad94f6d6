/*
 * Checks projects and structures through the client interface, from tables of attributes to
 * cycles, levels, redundant links and the refusals of a tree. A Plan builds small graphs from
 * letter pairs, where AB is a link from A to B, and turns answers back into names. A project can
 * itself be read as a structure of kind net, and structures created in it keep their links apart
 * from its own. Walks keep their position inside the structure, so the order of reads matters.
 */
#include <gtest/gtest.h>

#include "support/attribute_cases.h"
#include "support/plan.h"
#include "vocabulary/structure.h"

namespace support {
namespace {

TEST(Project, HasItsAttributes) {
  Client client;
  const auto project = client.create<ProjectAttr>();
  expectReadings(project, {{/*name*/ 1, u""},
                           {/*chartIDs*/ 2, 0},
                           {/*timeUnit*/ 41, 5},
                           {/*start*/ 50, 0, 402},
                           {/*layoutRankKeyType*/ 1086, 1},
                           {/*layoutRankField*/ 1087, 1159},
                           {/*referenceTime*/ 1099, 0, 402},
                           {/*layoutRankDivisor*/ 1111, 1},
                           {/*layoutRankTimeUnit*/ 1247, 8},
                           {/*earlyStartField*/ 1450, -1},
                           {/*lagField*/ 1468, 0, 4}});
  expectAttributes(project, {{/*name*/ 1, u"Bridge"},
                             {/*name*/ 1, u"", 6},
                             {/*chartIDs*/ 2, 2},
                             {/*chartIDs*/ 2, 1, 23},
                             {/*nodeIDs*/ 3, 4, 1},
                             {/*nodeIDs*/ 3, 3},
                             {/*linkIDs*/ 4, 2},
                             {/*linkIDs*/ 4, 2, 23},
                             {/*dataContainerIDs*/ 5, 3},
                             {/*calendarIDs*/ 6, 2},
                             {/*profileIDs*/ 7, 2},
                             {/*axisIDs*/ 8, 2},
                             {/*sectionIDs*/ 9, 2},
                             {/*userSymbolIDs*/ 10, 2},
                             {/*graphicIDs*/ 1051, 3},
                             {/*timeUnit*/ 41, 8},
                             {/*timeUnit*/ 41, 4, 5},
                             {/*calendar*/ 139, project, 2},
                             {/*layoutRankKeyType*/ 1086, 65538, 0, 2},
                             {/*layoutRankField*/ 1087, 2003 * 10000 + 15},
                             {/*layoutRankDivisor*/ 1111, 77},
                             {/*layoutRankTimeUnit*/ 1247, 78},
                             {/*referenceTime*/ 1099, u"01.07.2014;12:00:00;"},
                             {/*statusDate*/ 1480, u"02.07.2014;12:00:00;"},
                             {/*durationField*/ 1461, 7},
                             {/*durationField*/ 1461, 300, 5},
                             {/*earlyStartField*/ 1450, 255, 0, -1},
                             {/*lagField*/ 1468, 3},
                             {/*startNotEarlierThanField*/ 1469, 9},
                             {/*startNodesLate*/ 1474, 1},
                             {/*elasticBackward*/ 1477, 2, 5},
                             {1110, 1, 4}});
  // The 9 given to 1469 in the table above comes back under 1470, so this reading has to follow
  // that table.
  expectReadings(project, {{/*startNotEarlierThanField*/ 1470, 9}});
  for (const int32_t time :
       {int32_t(ProjectAttr::statusDate), int32_t(ProjectAttr::referenceTime)}) {
    check(project.trySet(time, -9999));
    EXPECT_EQ(project.tryGet(time), Result::noReferenceTime);
  }
}

TEST(Structure, HasItsAttributes) {
  Client client;
  const auto project = client.create<ProjectAttr>();
  const auto tree = project.create<StructureAttr>(StructureKind::tree);
  expectReadings(tree, {{/*kind*/ 1, 1},
                        {/*linkIDs*/ 4, 0},
                        {/*hasCycles*/ 5, 0},
                        {/*firstCycleLink*/ 6, 0},
                        {/*stored1591*/ 1591, 1}});
  expectAttributes(tree, {{/*linkIDs*/ 4, 3},
                          {/*linkIDs*/ 4, 1, 23},
                          {/*stored1591*/ 1591, 5},
                          {/*userValue*/ 200, -7},
                          {/*kind*/ 1, 2, 4}});
  EXPECT_EQ(project.as<StructureAttr>().get(StructureAttr::kind), StructureKind::net);

  Object<StructureAttr> none;
  EXPECT_EQ(project.tryCreate(3, none), Result::badStructureKind);
  EXPECT_EQ(project.create<NodeAttr>(1).as<StructureAttr>().tryGet(1), Result::wrongClass);
}

TEST(Structure, ListsTheLinksOnAndBetweenCycles) {
  // In the third case S leads into the cycle A B C and E hangs off it, so SA and CE are left out.
  // In the last, BC joins two cycles and is listed, while DE leads away from both.
  const std::pair<const char*, const char*> cases[] = {
      {"AB BC AC", ""},
      {"AA AB", "AA"},
      {"SA AB BC CA CE", "AB BC CA"},
      {"AB BA BC CD DC DE", "AB BA BC CD DC"},
  };
  for (const auto& [links, onCycles] : cases) {
    Client client;
    Plan plan(client);
    plan.addLinks(links);
    const auto net = plan.project.as<StructureAttr>();
    EXPECT_EQ(net.get(StructureAttr::hasCycles), *onCycles != 0) << links;
    const auto found = plan.collect("");
    // Reading nextCycleLink is what moves the walk on, until it gives the handle 0, so an extra
    // read in the body would skip a link.
    for (Handle link = net.get(StructureAttr::firstCycleLink); link != 0;
         link = net.get(StructureAttr::nextCycleLink)) {
      check(ycAddToCltn(client, found, link, nullptr));
    }
    EXPECT_EQ(plan.namesOf(found), onCycles) << links;
  }
}

// "A|B C": what each step of a walk over the levels yields.
std::string levelsOf(const Plan& plan, int32_t countAttribute) {
  const auto net = plan.project.as<StructureAttr>();
  const auto nodes = plan.collect("");
  std::string levels;
  // Reading the count also starts the walk and fixes its direction, since both counts share
  // nextLevel. The loop takes one step more than there are levels: for AB BC DC the count 3 gives
  // three levels with a bar each, and the step at left 0 adds an empty one.
  for (int left = net.read(countAttribute).number; left >= 0; --left) {
    net.get(StructureAttr::nextLevel, nodes);
    levels += plan.namesOf(nodes) + (left > 0 ? "|" : "");
  }
  return levels;
}

TEST(Structure, TellsItsLevelsAndTheLinksThatItCouldDoWithout) {
  // Levels follow the longest way: in AB BC CD AE ED node E stands beside B, yet counted from the
  // end it stands beside C, directly before D. AD is redundant where A B C D joins the same nodes.
  // For AB BC CA the forward order disregards CA, while the order from the end, A C B, is the one
  // left without AB. In these rows the needless links are those causing cycles together with the
  // redundant ones.
  const struct {
    const char *links, *levels, *fromEnd, *causingCycles, *redundant, *needless;
  } cases[] = {
      {"", "", "", "", "", ""},
      {"AB BC DC", "A D|B|C|", "C|B D|A|", "", "", ""},
      {"AD AB BC CD BD", "A|B|C|D|", "D|C|B|A|", "", "AD BD", "AD BD"},
      {"AB BC CD AE ED", "A|B E|C|D|", "D|C E|B|A|", "", "", ""},
      {"AB BC CA", "A|B|C|", "A|C|B|", "CA", "", "CA"},
      {"BC CB AC AA", "A|C|B|", "B|C|A|", "BC AA", "", "BC AA"},
      {"BC CB SC SE CE", "S|C|B E|", "E|C|B S|", "BC", "SE", "BC SE"},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.links);
    Client client;
    Plan plan(client);
    plan.addLinks(c.links);
    const auto filledBy = [&](int32_t attribute) {
      const auto links = plan.collect("");
      plan.project.as<StructureAttr>().read(attribute, links);
      return plan.namesOf(links);
    };
    EXPECT_EQ(levelsOf(plan, StructureAttr::levelCount), c.levels);
    EXPECT_EQ(levelsOf(plan, StructureAttr::levelCountFromEnd), c.fromEnd);
    EXPECT_EQ(filledBy(StructureAttr::linksCausingCycles), c.causingCycles);
    EXPECT_EQ(filledBy(StructureAttr::redundantLinks), c.redundant);
    EXPECT_EQ(filledBy(StructureAttr::needlessLinks), c.needless);
  }
}

TEST(Structure, OfParallelLinksTheFirstWithTheHighestLevelIsNotRedundant) {
  Client client;
  Plan plan(client);
  std::vector<Handle> links;
  for (const int level : {1, 3, 3}) {
    plan.addLinks("AB");
    links.push_back(plan.link("AB").set(LinkAttr::level, level));
  }
  // Levels 1, 3 and 3 make links[1] the one to keep: links[0] is lower and links[2] ties but comes
  // later. The order of these readings counts: 1533 starts a walk, 1534 and 1578 continue it, and
  // 1577 starts another.
  expectReadings(plan.project.as<StructureAttr>(), {{/*firstRedundantLink*/ 1533, links[0]},
                                                    {/*nextFoundLink*/ 1534, links[2]},
                                                    {/*nextFoundLink*/ 1578, 0},
                                                    {/*firstNeedlessLink*/ 1577, links[0]}});
}

TEST(Structure, AWalkOverItsLevelsPassesOverDeletedNodesAndThenEnds) {
  Client client;
  Plan plan(client);
  plan.addLinks("AB AC");
  const auto net = plan.project.as<StructureAttr>();
  const auto nodes = plan.collect("C");
  const auto step = [&] { return net.get(StructureAttr::nextLevel, nodes), plan.namesOf(nodes); };
  // No count has been read yet, so no walk is under way and the step leaves the collection with
  // the C it was filled with.
  EXPECT_EQ(step(), "C");
  expectReadings(net, {{/*levelCount*/ 1616, 2},
                       {/*levelCountFromEnd*/ 1618, 2},
                       {/*nextLevel*/ 1617, 0, 30},
                       {/*linksCausingCycles*/ 1810, 0, 30},
                       {/*redundantLinks*/ 1535, 0, 30},
                       {/*needlessLinks*/ 1576, 0, 30}});
  EXPECT_EQ(ycGetStructureAttr(client, net, StructureAttr::levelCount, nullptr, 0, nullptr),
            Result::noResultPointer);

  // The last count read above was the one from the end, so this read starts a new walk in forward
  // order.
  net.get(StructureAttr::levelCount);
  check(plan.node('B').remove());
  plan.node('X');  // with the handle that has become free
  // The walk belongs to the nodes as they were when the count was read: B is passed over, and X
  // does not turn up in its place despite having its handle.
  EXPECT_EQ(step(), "A");
  EXPECT_EQ(step(), "C");
  EXPECT_EQ(step(), "");
  // A goes into the emptied collection to tell a step that leaves it alone from one that clears
  // it: after its end the walk no longer touches it.
  check(ycAddToCltn(client, nodes, plan.node('A'), nullptr));
  EXPECT_EQ(step(), "A");
}

TEST(Structure, KeepsTrackOfANodeWithManyPredecessors) {
  Client client;
  Plan plan(client);
  const std::string names = "abcdefghijklmnopqrstuvwxyz";
  // Braces make a string of the two letters; with parentheses the first would be taken as a count,
  // so that 'a' would give 97 times Z.
  for (const char name : names) plan.addLinks(std::string{name, 'Z'});
  const Plan::Node hub = plan.node('Z');
  EXPECT_EQ(hub.get(NodeAttr::predecessor[25]), plan.node('z'));

  const Plan::Link first = plan.link("aZ");
  plan.addLinks("aZ");
  check(plan.node('b').remove());
  plan.link("cZ").set(LinkAttr::predecessor, plan.node('A'));
  check(first.remove());
  // 26 links, plus the second aZ, minus the one that went with b and the first aZ, make 25. Those
  // from d to z keep their order at 0 to 22, the second aZ follows at 23, and cZ, given a new
  // predecessor, has moved to the end.
  EXPECT_EQ(hub.get(NodeAttr::predecessorCount), 25);
  EXPECT_EQ(hub.get(NodeAttr::predecessor[0]), plan.node('d'));
  EXPECT_EQ(hub.get(NodeAttr::predecessor[23]), plan.node('a'));
  EXPECT_EQ(hub.get(NodeAttr::predecessor[24]), plan.node('A'));
  EXPECT_EQ(plan.node('a').get(NodeAttr::successorCount), 1);
  EXPECT_EQ(plan.node('c').get(NodeAttr::successorCount), 0);
}

TEST(Structure, TakesItsLinksAlongAndLetsGoOfItsNodes) {
  Client client;
  Plan plan(client);
  const auto net = plan.project.create<StructureAttr>(StructureKind::net);
  plan.addLinks("AB", net);
  // With in(net) the links of that structure are counted; without it those of the project's own
  // network, which has none here.
  EXPECT_EQ(plan.node('A').in(net).get(NodeAttr::successorCount), 1);
  EXPECT_EQ(plan.node('A').get(NodeAttr::successorCount), 0);
  EXPECT_EQ(net.remove(), Result::ok);
  EXPECT_EQ(plan.link("AB").tryGet(LinkAttr::successor), Result::wrongObject);
  EXPECT_EQ(plan.node('A').remove(), Result::ok);
}

TEST(Structure, ATreeRefusesASecondParentAndACircleWithoutAChange) {
  Client client;
  Plan plan(client);
  const auto tree = plan.project.create<StructureAttr>(StructureKind::tree);
  plan.addLinks("AB BC AD", tree);
  // C already has the parent B.
  EXPECT_EQ(plan.link("AD").trySet(LinkAttr::successor, plan.node('C')), Result::linkRefused);
  // C lies below B, so a link from C to B would close a circle.
  EXPECT_EQ(plan.link("AB").trySet(LinkAttr::predecessor, plan.node('C')), Result::linkRefused);
  EXPECT_EQ(plan.link("AD").get(LinkAttr::successor), plan.node('D'));
  EXPECT_EQ(plan.node('A').in(tree).get(NodeAttr::successorCount), 2);

  // Moving the link is accepted here: D still has one parent, now C, and no circle arises.
  plan.link("AD").set(LinkAttr::predecessor, plan.node('C'));
  EXPECT_EQ(plan.node('D').in(tree).get(NodeAttr::predecessor[0]), plan.node('C'));
}

}  // namespace
}  // namespace support
