#pragma once

#include <span>
#include <unordered_set>
#include <vector>

#include "app/engine_names.h"
#include "app/model/selection/selection.h"

namespace app {

class RyLink;

// The selected links of a chart, and the commands that select along links.
class LinkSelection {
 public:
  explicit LinkSelection(RyBarChart& chart) : chart_(chart) {}

  bool isSelected(const RyLink& link) const;
  std::vector<RyLink*> links() const;

  // Replacing clears the selected nodes too.
  void selectLink(RyLink& link, SelectMode mode = SelectMode::replace);
  void deselectLink(RyLink& link);
  void clearLinkSelection();
  void selectAllLinks();
  void selectLinksOfSelection();  // adds those between selected nodes

  void takeOver(const LinkSelection& former);

  // In place of the selected nodes.
  void selectLinkEndNodes(std::span<RyLink* const> links);
  // In place of all that is selected: the links that others make needless, and those of cycles.
  void selectStructureLinks();
  void selectStructurePath(bool withNodes);

  // These add nodes, and the links between all selected ones: all that come before or after the
  // selected nodes, and all on the paths between them.
  enum class Direction { predecessors, successors };
  void selectConnectedNodes(Direction direction);
  void selectRelatedNodes();

 private:
  void markLink(RyLink& link, bool marked);
  void clearAll();

  RyBarChart& chart_;
  std::unordered_set<RyLink*> links_;
};

}  // namespace app
