#pragma once

#include <functional>
#include <vector>

#include "app/base/texts/text.h"

namespace app {

class RelationTypes;

// One item of a node's list of predecessors or successors.
struct ListedLink {
  Text id;            // of the other node
  Text project = {};  // of that node, where the list names it
  Text type = {};
  Text lag = {};
  Text lagUnit = {};
  bool isUnclear = false;  // it says more, which can't be read
  Text text = {};          // as it stands in the list, with its separators

  bool operator==(const ListedLink&) const = default;
};

// Reads both notations, also mixed: "3;5SS+2d;C:\plans\b.mpp\7", and "3;;;5;SS;+2", where type, lag
// and project are pieces of their own. `isNode` tells whether a node has this ID, in this project
// if one is given. Items that name no node are in the answer too. Commas, semicolons and blanks
// divide a piece only where each part is the ID of a node.
using IsListedNode = std::function<bool(TextView id, TextView project)>;
std::vector<ListedLink> parseRelationList(TextView list, char16_t separator,
                                          const RelationTypes& types, const IsListedNode& isNode);

}  // namespace app
