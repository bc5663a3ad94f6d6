#pragma once

#include <functional>
#include <memory>
#include <unordered_map>
#include <vector>

#include "app/chart_types.h"
#include "app/engine_names.h"

namespace app {

class RyBarChart;
class RyLogicNode;
class RyNode;
class UndoList;

// The records of other tables that a drag writes through its nodes, as when bars show the dates of
// their order. Each is a change of its own: written once, whoever leads to it, and asked about,
// told and taken back as itself. All that lead to it follow.
class RelatedEdits {
 public:
  RelatedEdits(RyBarChart& chart, UndoList& undo) : chart_(chart), undo_(undo) {}

  // The records to which the node leads now are its own to write.
  void note(const RyLogicNode& node, Modification what);
  // Runs what moves the dates of a node, as often as it takes. A record that isn't the node's own
  // stays as it is: the node has only come into that row.
  void writeDates(const RyLogicNode& node, const std::function<void()>& write);
  // The same for the way of the drag, by which a record goes once, whoever leads to it.
  void moveDates(const RyLogicNode& node, const std::function<void()>& move);

  // Asks the application about those that the node has written. False when one is refused.
  bool areAccepted(const RyLogicNode& node);
  // Takes back those whose nodes have all been taken back.
  void keepOnlyThoseOf(const std::vector<RyLogicNode*>& nodes);

  void preview() const;
  void apply() const;
  void report() const;

 private:
  struct Edit;

  const std::vector<Edit*>& ownOf(const RyLogicNode& node);

  RyBarChart& chart_;
  UndoList& undo_;
  std::vector<std::shared_ptr<Edit>> edits_;  // the undo list holds them too
  std::unordered_map<const RyNode*, Edit*> byRecord_;
  std::unordered_map<const RyLogicNode*, std::vector<Edit*>> byNode_;
};

}  // namespace app
