/*
 * Stores and loads a chart's tables of hilites, formats or boxes, and builds the factory with the
 * classes of the engine. Storing takes the legend nodes out of the formats' fields for as long as
 * the archiver writes. Loading either adopts the loaded table whole or merges it into the chart's
 * own, then cuts the ties of those objects that ended up outside of it.
 */
#include "engine/core/chart/archivers.h"

#include <algorithm>
#include <iterator>
#include <utility>
#include <vector>

#include "calendar/api_objects.h"
#include "canvas/canvas_classes.h"
#include "engine/core/bars/classes.h"
#include "engine/core/chart/chart.h"
#include "engine/core/chart/chart_tables.h"
#include "engine/core/chart/parent_chart.h"
#include "engine/core/data/classes.h"
#include "engine/core/output/page_layout.h"
#include "engine/core/project/classes.h"
#include "engine/formats/classes.h"
#include "engine/formats/fields/legend_field.h"
#include "engine/formats/format.h"
#include "engine/graph/chart_node.h"
#include "engine/graph/classes.h"
#include "engine/layers/classes.h"
#include "engine/links/classes.h"
#include "engine/netchart/net/classes.h"
#include "engine/netchart/tree/tree_chart.h"
#include "engine/netchart/tree/tree_node.h"
#include "engine/raster/areas/box.h"
#include "engine/raster/areas/classes.h"
#include "engine/raster/classes.h"
#include "engine/scales/classes.h"
#include "foundation/archive/archiver.h"
#include "foundation/archive/foundation_classes.h"
#include "foundation/core/factory.h"
#include "foundation/core/guards.h"

namespace engine {
namespace {

// A class is known to this factory only if one of these functions or the calls below add it, so a
// new archived class needs a place in one of them.
ClassFactory makeEngineClasses() {
  ClassFactory factory;
  for (const auto add :
       {registerFoundationClasses, registerCanvasClasses, calendar::registerCalendarClasses,
        registerDataClasses, registerFormatClasses, registerGraphClasses, registerLayerClasses,
        registerRasterClasses, registerAreaClasses, registerFreeObjectClasses, registerLinkClasses,
        registerScaleClasses, registerBarClasses, registerNetClasses, registerProjectClasses}) {
    add(factory);
  }
  factory.add<YcChart>();
  factory.add<YcParentChart>();
  factory.add<YcWBSChart>();
  factory.add<YcWBSNode>();
  factory.add<YcPageLayout>();
  return factory;
}

Ref<KlObjectTable>& tableOf(YcChart& chart, ChartObjects group) {
  // Indexed by the value of the group, so the order must be that of the enumerators of
  // ChartObjects.
  constexpr ChartTable tables[] = {ChartTable::hilites, ChartTable::formats, ChartTable::boxes};
  return chart.tables()[tables[int(group)]];
}

using LegendSamples = std::vector<std::pair<YcLegendNodeField*, Ref<YcChartNode>>>;

LegendSamples legendSamplesOf(const YcChart& chart) {
  LegendSamples samples;
  for (const Ref<YcBoxFormat>& format : chart.objectsOf<YcBoxFormat>(YcFormat::classId)) {
    for (YcFmtLeaf* const leaf : format->getFieldList()) {
      auto* const field = dynamic_cast<YcLegendNodeField*>(leaf);
      // Only fields that have a node are noted, so putting back touches no others. The Ref in each
      // pair keeps the node alive while its field has let go of it.
      if (field && field->getLegendNode()) samples.emplace_back(field, field->getLegendNode());
    }
  }
  return samples;
}

}  // namespace

const ClassFactory& engineClasses() {
  // Made at the first call and not destroyed at exit, so the reference holds for the rest of the
  // program.
  static const ClassFactory& classes = *new ClassFactory(makeEngineClasses());
  return classes;
}

void storeChartObjects(YcChart& chart, ChartObjects group, KlArchiver& archiver) {
  const LegendSamples samples =
      group == ChartObjects::formats ? legendSamplesOf(chart) : LegendSamples();
  // Set up before the first node is taken out, so that the nodes return even if storing throws. It
  // reads the samples when it ends, so they must be declared before it.
  const OnExit putBack([&] {
    for (const auto& [field, node] : samples) field->setLegendNode(node.get());
  });
  for (const auto& [field, node] : samples) field->setLegendNode(nullptr);
  const Ref<KlObject> table = tableOf(chart, group);
  // Without a table something else keeps the group's place, for the sake of those that follow.
  archiver.startStore(table ? table.get() : make<KlString>().get());
}

int loadChartObjects(YcChart& chart, ChartObjects group, KlArchiver& archiver, bool replace) {
  Ref<KlObjectTable>& table = tableOf(chart, group);
  Ref<KlObjectTable> loaded;
  // The archive is read into a table of its own; after a failure nothing below has touched the
  // chart's.
  if (const int failure = chart.loadTable(archiver, loaded, replace)) return failure;
  // Done on the table as it was read, before any merging.
  if (group == ChartObjects::formats) chart.tables().keepLoadedBoxes(*loaded);
  if (!table) {
    table = loaded;
    return Result::ok;
  }
  // Holds the objects of both tables before the merge, as either side may lose: an old object may
  // be replaced, or a loaded one not taken. The references keep the losers alive until the loop
  // below has dealt with them.
  std::vector<Ref<KlObject>> objects = table->objects();
  std::ranges::copy(loaded->objects(), std::back_inserter(objects));
  const bool fits = table->isA() == loaded->isA();
  if (fits) table->merge(*loaded, replace);
  // What has no place there may be in use: it must not know the chart for longer than that lives.
  for (const Ref<KlObject>& object : objects) {
    // Membership after the merge decides. If the tables are of different kinds nothing was merged,
    // so the old objects stay and the loaded ones are let go, unless the chart's table holds them
    // too.
    if (table->contains(object.get())) continue;
    if (auto* const box = dynamic_cast<YcBox*>(object.get())) box->withdraw();
    ChartTables::letGo(*object);
  }
  return fits ? Result::ok : Result::otherKindOfTable;
}

}  // namespace engine
