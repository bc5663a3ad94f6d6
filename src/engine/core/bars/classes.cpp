/*
 * Makes bar charts and their nodes known to the class factory that is passed in.
 */
#include "engine/core/bars/classes.h"

#include "engine/core/bars/bar_chart.h"
#include "engine/core/bars/bar_node.h"
#include "foundation/core/factory.h"

namespace engine {

void registerBarClasses(ClassFactory& factory) {
  factory.add<YcBarChart>();
  factory.add<YcBarNode>();
}

}  // namespace engine
