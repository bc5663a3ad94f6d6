/*
 * Enters the net chart, its node classes, the cluster frame and the layout classes in a class
 * factory, so a class that callers make through the factory needs its line here.
 */
#include "engine/netchart/net/classes.h"

#include "engine/layout/nets/net_link_layouter.h"
#include "engine/layout/nets/net_node_layouter.h"
#include "engine/netchart/net/cluster_frame.h"
#include "engine/netchart/net/net_chart.h"
#include "engine/netchart/net/net_node.h"
#include "foundation/core/factory.h"

namespace engine {

void registerNetClasses(ClassFactory& factory) {
  factory.add<YcNetChart>();
  factory.add<YcNetNode>();
  factory.add<YcClusterNetNode>();
  factory.add<YcClusterFrame>();
  factory.add<YcNetNodeLayouter>();
  factory.add<YcRightDownLinkLayouter>();
  factory.add<YcLinkOptimizer>();
}

}  // namespace engine
