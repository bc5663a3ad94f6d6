#pragma once

#include <cstddef>
#include <optional>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "app/grouping/operations/proposed_place.h"
#include "app/interaction/bars/rows/row_pointing.h"
#include "vocabulary/node.h"

namespace app {

class RyDCCarrier;
struct OutlinePlace;
struct TreeSpot;

// Takes nodes, new or not, to a place among the rows, in two steps. First their records get the
// values that tell of the place, so that the application can be asked. Only those that it accepts
// are then moved. They keep the order that they have among themselves.
class RowMove {
 public:
  // New nodes can have parents among them in an outline, which are new as well.
  using Parents = std::unordered_map<const RyLogicNode*, RyLogicNode*>;
  RowMove(RyBarChart& chart, RowTarget target, std::vector<RyLogicNode*> nodes,
          const Parents& parents);

  // Without those that go along with a summary node above them.
  std::vector<RyLogicNode*> nodes() const;
  // The fields of the group or of the outline, for each of nodes() in turn. Answers what that means
  // for the node.
  Modification writeValues(RyLogicNode& node);
  // In an outline these fields have served to ask, and the node has its former ones again until
  // `place`, unless it is new. Only where the application has sent it elsewhere does the chart
  // follow them.
  void takeBackStructureFields(const RyLogicNode& node, const GfDCUser* before) const;
  // Leaves out a node that the application has sent elsewhere.
  void place(const std::unordered_set<const RyLogicNode*>& accepted);

 private:
  struct Traveller {
    Watched<RyLogicNode> node;
    // In an outline: which new node it goes below, and the parts of the code that it gets.
    std::optional<std::size_t> parent = {};
    std::vector<int> numbers = {};
    std::optional<ProposedPlace> proposed = {};
  };

  void findOutlineSpot();
  RyLogicNode* newParentOf(const Traveller& traveller) const;
  RyLogicNode* parentAtTarget() const;
  OutlinePlace placeOf(const Traveller& traveller) const;
  void numberTravellers();
  Modification writeGroupValues(RyLogicNode& node) const;
  Modification writeStructureFields(RyLogicNode& node);
  void placeUngrouped(RyLogicNode& node, const RyLogicNode* previous) const;
  bool isInTargetGroup(const RyLogicNode& node) const;
  void placeInGroup(RyLogicNode& node, const RyLogicNode* previous) const;
  void placeInOutline(const std::unordered_set<const RyLogicNode*>& accepted) const;
  TreeSpot spotFor(const Traveller& traveller, RyLogicNode* previous) const;

  RyBarChart& chart_;
  RyBarGroupingState grouping_;
  RowTarget target_;
  std::vector<Traveller> travellers_;
  std::unordered_map<const RyLogicNode*, std::size_t> indexOf_;
  // In an outline.
  Watched<RyLogicNode> reference_;
  TreePlace placeAtReference_ = TreePlace::lastChild;
  Watched<RyLogicNode> parent_;
  std::vector<int> firstNumbers_;  // the parts of the code that the first node gets
};

// The calendar that a node with these values would have as a member of a group.
const GfCalendar* calendarInGroup(RyBarChart& chart, RyDCCarrier&& values, const RyBarGroup& group);

}  // namespace app
