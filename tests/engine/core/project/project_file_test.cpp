/*
 * Checks that a project survives being archived and loaded again, that a damaged one is refused,
 * and that texts in older layouts still load. The first two tests build a project through the
 * public attributes, then reach the engine object behind it and pass that to roundTrip. The tests
 * of old layouts skip the building and read a handwritten record together with the date that goes
 * with it, then look at the fields the record lacks.
 */
#include <gtest/gtest.h>

#include "engine/core/chart/archivers.h"
#include "engine/core/chart/chart.h"
#include "engine/core/project/group_nodes.h"
#include "engine/core/project/project.h"
#include "engine/core/project/project_link.h"
#include "engine/core/project/scheduling.h"
#include "engine/core/structure/structure.h"
#include "engine/formats/highlight.h"
#include "engine/raster/raster.h"
#include "foundation/error_code.h"
#include "foundation/round_trip.h"
#include "support/gantt.h"
#include "support/plan.h"
#include "vocabulary/structure.h"

namespace engine {
namespace {

TEST(ProjectFile, KeepsNodesLinksStructuresAndSettings) {
  support::Gantt gantt;
  support::Plan plan(gantt.project);
  plan.name(gantt.addBar(2, 1, 3), "A");
  // The bar has already put A into the first chart. This adds it to a second one, which is why the
  // loaded node is expected to have two chart nodes.
  plan.node('A').in(gantt.project.create<ChartAttr>(ChartKind::bar)).set(ChartNodeAttr::rowKey, 4);
  plan.addTree("A(BC)");
  plan.addLinks("AB BC");
  // This link goes into a net of its own, so C ends up in three structures: the main tree, the
  // main net and this one. The link BC stays in the main net, where it is looked up after loading.
  plan.addLinks("CA", gantt.project.create<StructureAttr>(StructureKind::net));
  plan.link("BC").set(LinkAttr::level, 3).set(LinkAttr::timeUnit, TimeUnit::minute);
  plan.link("BC").set(LinkAttr::relationType, 1);
  plan.node('B').set(NodeAttr::fixedPosition, 7).set(NodeAttr::interruptible, false);
  plan.node('B')
      .set(NodeAttr::extraValueType, ExtraValueType::text)
      .set(NodeAttr::extraValue, u"x");
  gantt.project.create<NodeAttr>(NodeKind::cluster).set(NodeAttr::clusterRowSpan, 5);
  gantt.project.create<NodeAttr>(NodeKind::pile).set(NodeAttr::pileMaxDepth, 6);
  gantt.project.set(ProjectAttr::name, u"Bridge, north")
      .set(ProjectAttr::timeUnit, TimeUnit::hour)
      .set(ProjectAttr::lagField, 9)
      .set(ProjectAttr::endNodesEarly, true)
      .set(ProjectAttr::layoutRankField, 20005);

  // Both forms start from the same unchanged project, so they must give the same result.
  for (const ArchiveForm form : {ArchiveForm::text, ArchiveForm::binary}) {
    const Ref<YcProject> loaded = roundTrip(&gantt.client.engineObject<YcProject>(gantt.project),
                                            form, &gantt.client.system(), engineClasses());
    const NodeList nodes = loaded->getNodes();
    // A, B and C come first, then the cluster and the pile. The checks below rely on that order
    // when they index nodes and cast nodes[3] and nodes[4]; a node created earlier would shift
    // them. The size is asserted, not just expected, because the indexing would otherwise run past
    // the end.
    ASSERT_EQ(nodes.size(), 5u);
    EXPECT_EQ(loaded->name, u"Bridge, north");
    EXPECT_EQ(loaded->getScheduling().timeUnit, TimeUnit::hour);
    EXPECT_EQ(loaded->getScheduling().entryOf(ScheduleField::lag), 9);
    EXPECT_TRUE(loaded->getScheduling().endNodesEarly);
    // The field set as 20005 is held by the engine as entry 5.
    EXPECT_EQ(loaded->layoutRankKey.entry, 5);

    EXPECT_EQ(nodes[0]->getChartNodes().size(), 2u);
    EXPECT_TRUE(nodes[0]->isShownIn(*loaded->getCharts()[0]));
    EXPECT_EQ(loaded->getFixedPosition(*nodes[1]), 7);
    EXPECT_EQ(dynamic_cast<KlString&>(*loaded->getExtraValue(*nodes[1])), u"x");
    EXPECT_FALSE(nodes[1]->isInterruptible());
    EXPECT_EQ(dynamic_cast<YcClusterNode&>(*nodes[3]).cells.rowSpan, 5);
    EXPECT_EQ(dynamic_cast<YcPileNode&>(*nodes[4]).getMaxDepth(), 6);

    EXPECT_EQ(loaded->getMainTree().graph().successors(*nodes[0]), (NodeList{nodes[1], nodes[2]}));
    EXPECT_EQ(loaded->getStructuresWith(*nodes[2]).size(), 3u);
    const YcProjectLink& link = *loaded->getMainNet().graph().linksBetween(*nodes[1], *nodes[2])[0];
    EXPECT_EQ(link.level, 3);
    EXPECT_EQ(link.getTimeUnit(), TimeUnit::minute);
    EXPECT_EQ(link.relationType, 1);
    // Links from both nets must point to the loaded project, not to the one they were saved from,
    // and must have received handles.
    for (const YcProjectLink* each : loaded->getLinks()) {
      EXPECT_EQ(each->getProject(), loaded.get());
      EXPECT_NE(each->getHandle(), 0);
    }
  }
}

// Whatever refers to a chart or structure that isn't the project's, a link for instance, would be
// left with it when that goes. And what has two owners would know the one that goes first.
TEST(ProjectFile, WithObjectsThatAreNotItsOwnIsRefused) {
  support::Gantt gantt;
  auto& project = gantt.client.engineObject<YcProject>(gantt.project);
  auto& chart = gantt.client.engineObject<YcChart>(gantt.chart);
  const auto other = gantt.client.create<ProjectAttr>();
  const auto foreign = other.create<ChartAttr>(ChartKind::bar);
  auto& foreignChart = gantt.client.engineObject<YcChart>(foreign);
  // The last case takes the chart's first highlight, so one has to exist by then.
  gantt.look(0);
  const auto setExtraValue = [&](KlObject* value) {
    project.setExtraValue(project.getRootNode(), value);
  };
  // Puts an object into the main net's table of links without regard to its class, which gives it
  // a second owner beside the one it has.
  const auto listAmongLinks = [&](KlObject* object) {
    ObjectID id;
    project.getMainNet().getTable(YcProjectLink::classId).table->addObject(object, id);
  };
  const struct {
    const char* what;
    std::function<void()> damage;
  } cases[] = {
      {"chart", [&] { setExtraValue(&foreignChart); }},
      {"structure", [&] { setExtraValue(YcProject::of(foreignChart)->getStructures()[1]); }},
      {"raster", [&] { setExtraValue(make<YcRaster>(chart).get()); }},
      {"two owners",
       [&] {
         // The cases share one project, and the raster from the case before is still its extra
         // value. It has to go first, or the archive would be refused for that reason and the
         // double ownership would go untested.
         setExtraValue(nullptr);
         listAmongLinks(chart.objectsOf<YcHilite>()[0].get());
       }},
  };
  for (const auto& c : cases) {
    c.damage();
    try {
      // The failure below is reached only if loading succeeds. An error of another type is not
      // caught here and fails the test as well.
      roundTrip(&project, ArchiveForm::text, &gantt.client.system(), engineClasses());
      ADD_FAILURE() << c.what << " was loaded";
    } catch (const KlError& error) {
      EXPECT_EQ(error.getErrorCode(), Result::corruptedArchive) << c.what;
    }
  }
}

template <class Item>
Ref<Item> loadOld(support::Client& client, const char* date, const char* data) {
  return loadText<Item>(data, date, engineClasses(), &client.system());
}

TEST(ProjectFile, OldNodesLackTheLaterFields) {
  support::Client client;
  const auto recent = loadOld<YcProjectNode>(client, "07.09.2015", "#344.1,[3]1,~7,~0,~~6,");
  EXPECT_EQ(recent->callerState, 7);
  EXPECT_EQ(recent->getTimeUnit(), TimeUnit::hour);
  EXPECT_TRUE(recent->isInterruptible());

  // The shorter record has no caller state and no time unit, so the node falls back to 0 and to
  // days, where the one above reads 7 and hours.
  const auto early = loadOld<YcProjectNode>(client, "09.03.1999", "#344.1,[3]1,~~0,~");
  EXPECT_EQ(early->callerState, 0);
  EXPECT_EQ(early->getTimeUnit(), TimeUnit::day);
}

TEST(ProjectFile, OldLinksLackTheLaterFields) {
  support::Client client;
  // Here one number holds two fields: the low byte is the time unit and the next byte the relation
  // type.
  const auto packed =
      loadOld<YcProjectLink>(client, "10.12.1999", "#345.1,[3]1,~~~~4,2,0,0,~~518,");
  EXPECT_EQ(packed->level, 4);
  EXPECT_EQ(packed->layoutCode, 2);
  EXPECT_EQ(packed->getTimeUnit(), TimeUnit::hour);  // 518 is 2 * 256 + 6
  EXPECT_EQ(packed->relationType, 2);

  // The record stops after the level, so the layout code of 1 is the default and not something
  // read.
  const auto early = loadOld<YcProjectLink>(client, "07.10.1993", "#345.1,[3]1,~~~~0,~");
  EXPECT_EQ(early->level, 0);
  EXPECT_EQ(early->layoutCode, 1);
}

}  // namespace
}  // namespace engine
