/*
 * Tries the levels of nodes, the search for circles, and nodes and links that leave a project. The
 * project is changed between two sorts or schedules, or in the middle of a walk, and what the step
 * before has left must not disturb the next one.
 */
#include "calendar/scheduling/project.h"

#include <gtest/gtest.h>

#include "calendar/scheduling/plan.h"
#include "foundation/core/error.h"

namespace calendar {
namespace {

// Gives 0 where sorting succeeds. Exceptions other than KlError pass through.
int errorOfSorting(GsProject& project) {
  try {
    project.arrange();
  } catch (const foundation::KlError& error) {
    return error.getErrorCode();
  }
  return 0;
}

TEST(Project, LevelsRiseWithTheLinksAlsoWithThoseThatComeLater) {
  Plan plan;
  for (const char name : {'A', 'B', 'C', 'D'}) plan.add(name, 1);
  std::string links;
  for (const char* const link : {"AB", "BC", "DA", "DB", "CE", "FD"}) {
    for (const char name : {link[0], link[1]})
      if (name > 'D') plan.add(name, 1);
    plan.link(link[0], link[1]);
    links += link;
    plan.project->arrange();
    // All former links are checked again: DA comes when A, B and C have levels already, and these
    // have to rise above that of D.
    for (std::size_t i = 0; i < links.size(); i += 2)
      EXPECT_LT(plan[links[i]].level, plan[links[i + 1]].level) << links.substr(i, 2);
  }
}

// C leads into a circle of A and B, and D out of it.
TEST(Project, TellsTheLinksOfACycle) {
  Plan plan;
  for (const char name : {'A', 'B', 'C', 'D'}) plan.add(name, 1);
  GsLink& there = plan.link('A', 'B');
  GsLink& back = plan.link('B', 'A');
  plan.link('C', 'A');
  plan.link('B', 'D');
  GsProject& project = *plan.project;
  ASSERT_EQ(errorOfSorting(project), 1104);
  EXPECT_EQ(project.getFirstCycleLink(), &back);
  // The link just returned can leave the project without ending the walk, which goes on to the
  // other link of the circle.
  project.removeLink(&back);
  EXPECT_EQ(project.getNextCycleLink(), &there);
  EXPECT_EQ(project.getNextCycleLink(), nullptr);
  EXPECT_EQ(errorOfSorting(project), 0);
  EXPECT_EQ(project.getFirstCycleLink(), nullptr);
}

// E leads to the circle of A and B that comes with it.
TEST(Project, FindsACycleBehindAnotherNewLink) {
  Plan plan;
  for (const char name : {'A', 'B', 'C', 'D', 'E'}) plan.add(name, 1);
  for (const char* const link : {"AB", "CD", "DE"}) plan.link(link[0], link[1]);
  ASSERT_EQ(errorOfSorting(*plan.project), 0);
  plan.link('E', 'A');
  GsLink& back = plan.link('B', 'A');
  EXPECT_EQ(errorOfSorting(*plan.project), 1104);
  plan.project->removeLink(&back);
  EXPECT_EQ(errorOfSorting(*plan.project), 0);
}

TEST(Project, LinksOutliveTheirEnds) {
  Plan plan;
  plan.add('A', 1);
  plan.add('B', 1);
  GsLink& link = plan.link('A', 'B');
  plan.project->removeNode(&plan['B']);
  EXPECT_EQ(link.predecessor(), &plan['A']);
  EXPECT_EQ(link.successor(), nullptr);
  plan.project->removeNode(&plan['A']);
  EXPECT_EQ(link.predecessor(), nullptr);
}

TEST(Project, ChangedMembersCanGoDuringTheWalk) {
  Plan plan;
  // A fixed end keeps the late dates of F. Without it the end would go from 9:00 to 10:00 with the
  // longer activities, and F would change, too.
  plan.project->given.end = at(5, 16);
  for (char name = 'A'; name <= 'H'; ++name) plan.add(name, 1);
  ASSERT_EQ(plan.scheduler->schedule(*plan.project), 0);
  plan.project->clearNodeMarks();
  for (char name = 'A'; name <= 'H'; ++name)
    if (name != 'F') plan[name].set(&GsNode::duration, 2);
  ASSERT_EQ(plan.scheduler->schedule(*plan.project), 0);
  std::string names;
  GsNode* node = plan.project->getFirstChangedNode();
  for (char name = 'A'; node; ++name) {
    while (node != &plan[name]) ++name;
    names += name;
    // The node leaves before the next one is asked for; the plan still holds it.
    plan.project->removeNode(node);
    node = plan.project->getNextChangedNode();
  }
  EXPECT_EQ(names, "ABCDEGH");
}

TEST(Project, ChangedMembersCanComeBackAfterAReset) {
  Plan plan;
  GsNode& node = plan.add('A', 1);
  plan.scheduler->schedule(*plan.project);
  plan.project->reset();
  EXPECT_FALSE(node.hasChanged());
  // The plan has kept the node over the reset. These two calls only have to go through.
  plan.project->addNode(&node);
  plan.project->removeNode(&node);
}

}  // namespace
}  // namespace calendar
