/*
 * Adds the project, its plain and group nodes, its links and both kinds of structure to a class
 * factory, so that it knows these classes.
 */
#include "engine/core/project/classes.h"

#include "engine/core/project/group_nodes.h"
#include "engine/core/project/project.h"
#include "engine/core/structure/chart_structure.h"
#include "engine/core/structure/structure.h"

namespace engine {

void registerProjectClasses(ClassFactory& factory) {
  factory.add<YcProject>();
  factory.add<YcProjectNode>();
  factory.add<YcPileNode>();
  factory.add<YcClusterNode>();
  factory.add<YcBundleNode>();
  factory.add<YcProjectLink>();
  factory.add<YcBundleLink>();
  factory.add<YcStructure>();
  factory.add<YcChartStructure>();
}

}  // namespace engine
