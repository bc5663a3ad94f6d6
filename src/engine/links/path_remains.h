#pragma once

namespace engine {

class YcStructNode;
class YcUnqLinkSect;

// Takes out of the chart what stays of a path between two nodes that could be laid, or taken away,
// only in part: sections that no link runs through, empty tracks, and ports without a link.
// Either node may be null.
void removePathRemains(YcUnqLinkSect& head, YcStructNode* from, YcStructNode* to);

}  // namespace engine
