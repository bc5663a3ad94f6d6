#include <gtest/gtest.h>

#include "support/attribute_cases.h"
#include "support/plan.h"
#include "vocabulary/structure.h"

namespace support {
namespace {

TEST(Project, HasItsAttributes) {
  Client client;
  const auto project = client.create<ProjectAttr>();
  expectReadings(project, {{1, u""},
                           {2, 0},
                           {41, 5},
                           {50, 0, 402},
                           {1086, 1},
                           {1087, 1159},
                           {1099, 0, 402},
                           {1111, 1},
                           {1247, 8},
                           {1450, -1},
                           {1468, 0, 4}});
  expectAttributes(project, {{1, u"Bridge"},
                             {1, u"", 6},
                             {2, 2},
                             {2, 1, 23},
                             {3, 4, 1},
                             {3, 3},
                             {4, 2},
                             {4, 2, 23},
                             {5, 3},
                             {6, 2},
                             {7, 2},
                             {8, 2},
                             {9, 2},
                             {10, 2},
                             {1051, 3},
                             {41, 8},
                             {41, 4, 5},
                             {139, project, 2},
                             {1086, 65538, 0, 2},
                             {1087, 2003 * 10000 + 15},
                             {1111, 77},
                             {1247, 78},
                             {1099, u"01.07.2014;12:00:00;"},
                             {1480, u"02.07.2014;12:00:00;"},
                             {1461, 7},
                             {1461, 300, 5},
                             {1450, 255, 0, -1},
                             {1468, 3},
                             {1469, 9},
                             {1474, 1},
                             {1477, 2, 5},
                             {1110, 1, 4}});
  expectReadings(project, {{1470, 9}});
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
  expectReadings(tree, {{1, 1}, {4, 0}, {5, 0}, {6, 0}, {1591, 1}});
  expectAttributes(tree, {{4, 3}, {4, 1, 23}, {1591, 5}, {200, -7}, {1, 2, 4}});
  EXPECT_EQ(project.as<StructureAttr>().get(StructureAttr::kind), StructureKind::net);

  Object<StructureAttr> none;
  EXPECT_EQ(project.tryCreate(3, none), Result::badStructureKind);
  EXPECT_EQ(project.create<NodeAttr>(1).as<StructureAttr>().tryGet(1), Result::wrongClass);
}

TEST(Structure, ListsTheLinksOnAndBetweenCycles) {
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
  for (int left = net.read(countAttribute).number; left >= 0; --left) {
    net.get(StructureAttr::nextLevel, nodes);
    levels += plan.namesOf(nodes) + (left > 0 ? "|" : "");
  }
  return levels;
}

TEST(Structure, TellsItsLevelsAndTheLinksThatItCouldDoWithout) {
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
  expectReadings(plan.project.as<StructureAttr>(),
                 {{1533, links[0]}, {1534, links[2]}, {1578, 0}, {1577, links[0]}});
}

TEST(Structure, AWalkOverItsLevelsPassesOverDeletedNodesAndThenEnds) {
  Client client;
  Plan plan(client);
  plan.addLinks("AB AC");
  const auto net = plan.project.as<StructureAttr>();
  const auto nodes = plan.collect("C");
  const auto step = [&] { return net.get(StructureAttr::nextLevel, nodes), plan.namesOf(nodes); };
  EXPECT_EQ(step(), "C");
  expectReadings(
      net, {{1616, 2}, {1618, 2}, {1617, 0, 30}, {1810, 0, 30}, {1535, 0, 30}, {1576, 0, 30}});
  EXPECT_EQ(ycGetStructureAttr(client, net, StructureAttr::levelCount, nullptr, 0, nullptr),
            Result::noResultPointer);

  net.get(StructureAttr::levelCount);
  check(plan.node('B').remove());
  plan.node('X');  // with the handle that has become free
  EXPECT_EQ(step(), "A");
  EXPECT_EQ(step(), "C");
  EXPECT_EQ(step(), "");
  check(ycAddToCltn(client, nodes, plan.node('A'), nullptr));
  EXPECT_EQ(step(), "A");
}

TEST(Structure, KeepsTrackOfANodeWithManyPredecessors) {
  Client client;
  Plan plan(client);
  const std::string names = "abcdefghijklmnopqrstuvwxyz";
  for (const char name : names) plan.addLinks(std::string{name, 'Z'});
  const Plan::Node hub = plan.node('Z');
  EXPECT_EQ(hub.get(NodeAttr::predecessor[25]), plan.node('z'));

  const Plan::Link first = plan.link("aZ");
  plan.addLinks("aZ");
  check(plan.node('b').remove());
  plan.link("cZ").set(LinkAttr::predecessor, plan.node('A'));
  check(first.remove());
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
  EXPECT_EQ(plan.link("AD").trySet(LinkAttr::successor, plan.node('C')), Result::linkRefused);
  EXPECT_EQ(plan.link("AB").trySet(LinkAttr::predecessor, plan.node('C')), Result::linkRefused);
  EXPECT_EQ(plan.link("AD").get(LinkAttr::successor), plan.node('D'));
  EXPECT_EQ(plan.node('A').in(tree).get(NodeAttr::successorCount), 2);

  plan.link("AD").set(LinkAttr::predecessor, plan.node('C'));
  EXPECT_EQ(plan.node('D').in(tree).get(NodeAttr::predecessor[0]), plan.node('C'));
}

}  // namespace
}  // namespace support
