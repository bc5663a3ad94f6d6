#pragma once

#include <vector>

#include "control/base/binding.h"
#include "gantt/node.h"

namespace app {
class RyDataTable;
class RyLink;
class RyLogicNode;
}  // namespace app

// How the collections of records, nodes and links are made.
namespace gantt::detail {

YcDataRecordCollection recordsOfTable(ActXBaseControl& control, RyDataTable& table);
YcNodeCollection allNodes(ActXBaseControl& control);
YcNodeCollection nodesOfGroup(ActXBaseControl& control, const std::vector<RyLogicNode*>& nodes);
YcLinkCollection allLinks(ActXBaseControl& control);
YcLinkCollection theseLinks(ActXBaseControl& control, const std::vector<RyLink*>& links);

}  // namespace gantt::detail
