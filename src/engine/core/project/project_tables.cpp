/*
 * Finds the table for a class or type of object and makes tables on first use. One constant list
 * drives both directions: getTable goes from a class id to the table, type and error code, and
 * getClassOfType goes from a type code to the class that stands for the type. A table's kind is
 * fixed when it is made, so setTableKind has to come before the first getTable for any class kept
 * there.
 */
#include "engine/core/project/project_tables.h"

#include <algorithm>

#include "calendar/api_objects.h"
#include "engine/core/bars/bar_chart.h"
#include "engine/core/chart/parent_chart.h"
#include "engine/core/data/collections.h"
#include "engine/core/data/supplied_data.h"
#include "engine/core/project/group_nodes.h"
#include "engine/core/selectors/selector.h"
#include "engine/core/structure/structure.h"
#include "engine/layout/nets/net_link_layouter.h"
#include "engine/layout/nets/net_node_layouter.h"
#include "engine/links/link_type.h"
#include "engine/netchart/net/net_chart.h"
#include "engine/netchart/tree/tree_chart.h"
#include "engine/raster/areas/free_objects.h"
#include "foundation/axis/numeric_axis.h"
#include "foundation/axis/time_axis.h"

namespace engine {
namespace {

// The classes of one type of object. The first one stands for them all.
struct ProjectGroup {
  // Several groups may name the same table: nodes and bundles lie together but differ in type and
  // error code.
  ProjectTable table;
  ObjectType type;
  int notFound;
  // Shorter lists are filled up with 0, which is therefore no valid id here.
  std::array<ClassId, 7> classes;
};

// The places left over in the array become 0.
template <class... Classes>
constexpr std::array<ClassId, 7> idsOf{Classes::classId...};

// clang-format off
constexpr ProjectGroup kProjectGroups[] = {
    {ProjectTable::nodes, ObjectType::node, Result::unknownNode,
     idsOf<YcProjectNode, YcClusterNode, YcPileNode>},
    {ProjectTable::dataContainers, ObjectType::dataContainer, Result::noDataContainer,
     {YcDataContainer::apiType, YcStoredDC::classId, YcSuSiDC::classId, YcSuCoDC::classId}},
    {ProjectTable::collections, ObjectType::collection, Result::unknownCollection,
     idsOf<YcUserCltn>},
    {ProjectTable::selectors, ObjectType::selector, Result::unknownSelector,
     idsOf<YcSelector, YcObjectSelector, YcNetworkSelector, YcUsedAttrSelector, YcTreeSelector,
           YcChartSelector, YcProjectSelector>},
    {ProjectTable::nodes, ObjectType::bundle, Result::unknownBundle, idsOf<YcBundleNode>},
    {ProjectTable::charts, ObjectType::chart, Result::noChart,
     idsOf<YcChart, YcBarChart, YcNetChart, YcWBSChart, YcParentChart>},
    {ProjectTable::structures, ObjectType::structure, Result::unknownStructure, idsOf<YcStructure>},
    {ProjectTable::layouters, ObjectType::layouter, Result::unknownLayouter,
     idsOf<YcLinkType, YcNetNodeLayouter, YcLinkOptimizer, YcRightDownLinkLayouter>},
    {ProjectTable::axes, ObjectType::axis, Result::unknownAxis,
     {KlAxis::apiType, KlTimeAxis::classId, KlNumericAxis::classId}},
    {ProjectTable::sections, ObjectType::section, Result::unknownSection,
     {KlSection::apiType, KlTimeSection::classId, KlNumericSection::classId}},
    {ProjectTable::calendars, ObjectType::calendar, Result::unknownCalendar,
     idsOf<calendar::KlCalendar, calendar::KlMergeCalendar>},
    {ProjectTable::profiles, ObjectType::profile, Result::unknownProfile,
     idsOf<calendar::KlProfile, calendar::KlWeekProfile, calendar::KlDayProfile,
           calendar::KlYearProfile, calendar::KlVariableProfile>},
    {ProjectTable::intervals, ObjectType::interval, Result::unknownInterval,
     idsOf<calendar::KlInterval>},
    {ProjectTable::times, ObjectType::time, Result::unknownTime,
     idsOf<calendar::KlRecurrentTime, calendar::KlUniqueTime>},
    {ProjectTable::userSymbols, ObjectType::symbol, Result::unknownSymbol, idsOf<YcUserSymbol>},
    {ProjectTable::graphics, ObjectType::graphic, Result::unknownGraphic, idsOf<YcInclGraphic>},
};
// clang-format on

}  // namespace

// A missing table is made with the `library` kind, so merely asking for one here settles how its
// objects are named. An id that no group lists is refused without making anything.
KlTableManager::TypedTable ProjectTables::getTable(ClassId id) {
  for (const ProjectGroup& group : kProjectGroups) {
    // Without the test for 0, an id of 0 would match the filling of the first group that has fewer
    // than seven classes, here that of the nodes.
    if (id == 0 || std::ranges::find(group.classes, id) == group.classes.end()) continue;
    if (!findTable(group.table)) setTableKind(group.table, library);
    return {findTable(group.table), static_cast<int>(group.type), group.notFound};
  }
  refuse(Result::wrongClass);
}

// The answer is the first class of the group, whatever class an object really has: for profiles it
// is that of KlProfile, even if the table holds a KlWeekProfile.
ClassId ProjectTables::getClassOfType(int typeCode) {
  const ObjectType type{typeCode};
  const auto* const group = std::ranges::find(kProjectGroups, type, &ProjectGroup::type);
  // These types have groups, so that getTable knows their classes, but they are turned down in
  // this direction.
  const bool hasNoIDs =
      type == ObjectType::bundle || type == ObjectType::structure || type == ObjectType::layouter;
  if (group == std::end(kProjectGroups) || hasNoIDs) refuse(Result::wrongClass);
  return group->classes.front();
}

void ProjectTables::setTableKind(ProjectTable table, int kind) {
  // Replacing a table would lose the objects it keeps, hence the refusal even when the kind is the
  // same.
  if (findTable(table)) refuse(Result::tableExists);
  slot(table) = createTable(kind, true);
}

}  // namespace engine
