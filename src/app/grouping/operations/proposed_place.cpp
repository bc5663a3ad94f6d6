/*
 * Writes a proposed place into a node's record and later decides whether that proposal still
 * stands. The constructor notes the former place before it overwrites it, and end compares the
 * record with the text read back then.
 */
#include "app/grouping/operations/proposed_place.h"

#include <optional>

#include "app/grouping/group_handler.h"
#include "app/grouping/rows/logic_node.h"
#include "app/grouping/tree/group_tree.h"
#include "app/model/records/place_fields.h"

namespace app {

ProposedPlace::ProposedPlace(RyGroupHandler& groups, RyLogicNode& node, const OutlinePlace& place)
    : groups_(groups), node_(&node) {
  const PlaceFields fields(groups.tree().project());
  const bool isNew = !groups.holdsNode(node);
  groups.tree().writtenPlaces().note(node, isNew ? std::nullopt : std::optional(fields.read(node)));
  fields.write(node, place);
  told_ = fields.read(node);
}

bool ProposedPlace::end(const GfDCUser* before, const RyLogicNode* parent) const {
  RyLogicNode* const node = node_.get();
  if (!node) return false;
  WrittenPlaces& written = groups_.tree().writtenPlaces();
  const PlaceFields fields(groups_.tree().project());
  // A missing note, or another text that does not lead to the given parent either, means that the
  // record was changed meanwhile. It is then left as it is.
  if (!written.has(*node) || (fields.read(*node) != told_ && !fields.isBelow(*node, parent))) {
    written.forget(*node);
    return false;
  }
  if (before) fields.copy(*before, *node);
  return true;
}

}  // namespace app
