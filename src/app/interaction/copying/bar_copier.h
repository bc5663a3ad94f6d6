#pragma once

#include <cstddef>
#include <list>
#include <memory>
#include <string>
#include <vector>

#include "app/engine_names.h"
#include "app/interaction/copying/new_nodes.h"
#include "vocabulary/node.h"

namespace app {

class RyBarChart;
class RyDataRecordCollection;
class RyLogicNode;

// The clipboard of a chart: copies of the records of some nodes, and of the links between them.
// What it does costs by those nodes and their links, not by the size of the chart.
class RyBarCopier {
 public:
  explicit RyBarCopier(RyBarChart& chart);
  ~RyBarCopier();

  // Both forget what was copied before, and take a folded phase with all that it hides.
  void copyMarked();
  void cut();  // deletes the nodes, each unless the application refuses
  bool isEmpty() const;
  std::size_t size() const { return nodes_.size(); }

  // New nodes with new IDs come before or after the target, in the order of their former rows, and
  // in its group. In an outline, those whose parent was copied too go below the copy of that. The
  // application may refuse each node and link; a link goes with either end. Answers the new nodes.
  std::vector<RyLogicNode*> paste(RyLogicNode& target, TreePlace place);

 private:
  struct CopiedLink {
    std::unique_ptr<RyNode> record;
    std::size_t predecessor;  // among the copied nodes
    std::size_t successor;
  };
  using PastedNodes = std::vector<Watched<RyLogicNode>>;

  void collectLinks(const std::vector<RyLogicNode*>& nodes);
  PastedNodes pasteNodes(RyLogicNode& target, TreePlace place);
  void pasteLinks(const PastedNodes& pasted);

  RyBarChart& chart_;
  Watched<RyDataRecordCollection> table_;  // that the nodes came from
  std::vector<NewNode> nodes_;
  std::vector<CopiedLink> links_;
};

// Those of all who share a chart. When they hold too much, those go that nobody has used for
// longest, but never the latest few.
class Clipboards {
 public:
  explicit Clipboards(RyBarChart& chart) : chart_(chart) {}

  RyBarCopier& of(const std::string& user);

 private:
  struct Own {
    Own(std::string user, RyBarChart& chart) : user(std::move(user)), copier(chart) {}
    std::string user;
    RyBarCopier copier;
  };

  RyBarChart& chart_;
  std::list<Own> all_;  // the one that was used last is the first
};

}  // namespace app
