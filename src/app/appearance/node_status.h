#pragma once

#include <cstddef>
#include <vector>

// Which appearances of a list apply to a node. Nodes of one status look the same, apart from what
// maps give.
namespace app {

class KlBAListItemObject;
class KlBAListItemObList;
class RyFormat;
class RyHighlight;

struct NodeStatus {
  // The places in the list, ascending. The first appearance applies to all, and is not named here.
  std::vector<int> applying = {};
  int groupLevel = 0;  // from 1: it heads a group on that level of grouping
  bool hierarchyParent = false;
  bool collapsed = false;  // the group that it heads, of either kind
  // These set rows apart that are laid out differently, and choose no appearance.
  int groupingMode = 0;
  bool showsTree = false;
  int groupTitleField = -1;

  bool operator==(const NodeStatus&) const = default;

  struct Hash {
    std::size_t operator()(const NodeStatus& status) const;
  };
};

// Whether an appearance is that of a kind of group. Its ID chooses it then, not its filter.
bool isAppearanceOfGroups(const KlBAListItemObject& appearance);

// In the order of the list, and behind them the appearances for its group's level and for collapsed
// groups. A later one is laid over the earlier ones.
std::vector<RyHighlight*> getApplyingHighlights(const NodeStatus& status,
                                                const KlBAListItemObList& appearances);

// The last of them that names a format decides. Without one it is "Standard", or the first format.
// Null when there are no formats.
RyFormat* getFormatByStatus(const NodeStatus& status, const KlBAListItemObList& appearances,
                            const KlBAListItemObList& formats);

}  // namespace app
