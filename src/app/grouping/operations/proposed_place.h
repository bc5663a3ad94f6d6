#pragma once

#include "app/base/watched.h"
#include "app/engine_names.h"

namespace app {

class RyGroupHandler;
class RyLogicNode;
struct OutlinePlace;

// A place in the outline about which the application is asked. The record of the node tells it
// meanwhile, and the tree has the former one. After the answer comes `end`, and then whoever moves
// the node, or leaves it where it is, lets the record tell what the tree has: see moveInOutline and
// tellPlace.
class ProposedPlace {
 public:
  ProposedPlace(RyGroupHandler& groups, RyLogicNode& node, const OutlinePlace& place);

  // Gives the record its former place again; a new node has had none. False when the application
  // has sent the node elsewhere: the tree follows the record then, as after any change. It may also
  // have given the parent another ID.
  bool end(const GfDCUser* before, const RyLogicNode* parent) const;

 private:
  RyGroupHandler& groups_;
  Watched<RyLogicNode> node_;
  Text told_;
};

}  // namespace app
