#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <unordered_map>
#include <vector>

#include "app/base/watched.h"
#include "app/engine_names.h"
#include "app/grouping/operations/outline.h"
#include "foundation/collections/hash_table.h"
#include "foundation/collections/pointer_table.h"

namespace app {

class RyBarChart;
class RyLogicNode;
class RyMultiProject;
class RyNode;

// Finds a node's place in the hierarchy from its level number, its parent's ID or its structure
// code, as the parameter "StructureType" says. It remembers the nodes that it has been asked about.
class HierarchyPlacement {
 public:
  explicit HierarchyPlacement(RyMultiProject& project) : project_(project) {}

  // For a node that is new or whose values have changed. What names no parent is at the top.
  TreeSpot determineParent(RyLogicNode& node);
  // Has the group handler put it there.
  void placeExistingNode(RyBarChart& chart, RyLogicNode& node);
  // Whether a late node gets the place at which arrangeBufferedNodes would put it.
  bool findsPlaceOfLateNode(const RyLogicNode& node) const;
  // Those that have looked for such a parent in vain, and still name it. Each is told once.
  std::vector<Watched<RyLogicNode>> takeOrphansOf(const RyLogicNode& node);
  // Before it is placed: the nodes that are going to be below it. These are its orphans, and what
  // lies below an older node of the same code or ID.
  std::vector<Watched<RyLogicNode>> childrenOfLateNode(const RyLogicNode& node);
  // Begins anew with these nodes.
  void arrangeBufferedNodes(RyBarChart& chart, std::vector<RyLogicNode*> nodes);
  // Whether two of the nodes had the same code then, or one that came later and another. So it is
  // where parents lay below each other in a circle.
  bool isAmbiguous() const { return isAmbiguous_; }

  // As it is looked up: without blanks around it, and with "TrimStructureCode" without zeros
  // behind.
  Text normalizeStructureCode(TextView code) const;
  // Whether a text that somebody types can be the code of this node: it looks like one, or leads to
  // a parent.
  bool canBeCode(TextView typed, const RyLogicNode& node) const;
  bool haveSameCode(const RyLogicNode& a, const RyLogicNode& b) const;
  // After a node has got another code, or another ID for its children.
  void updateCodeMapEntry(RyLogicNode& node);
  // Before a node is no longer found by having been counted. One that has come since goes before.
  void rememberCounted(RyLogicNode& node);
  // Whether it names a parent that isn't there.
  bool waitsForParent(const RyLogicNode& node) const;
  // Whether nodes name such a parent by this ID.
  bool isParentAwaited(const Text& id) const;
  // The level of what is at the top: that of the first node, if it is 0.
  int getTopLevel() const { return 1 - levelOffset_; }
  // The value by which the records of its children name a node; empty when they don't.
  Text getParentID(const GfDCUser& node) const;
  // For a node that gets its first child. A copy has none of its own: see clearParentID.
  void provideParentID(RyLogicNode& node);
  // A copied record leaves to the original what names that, unless it is a key.
  void clearParentID(RyNode& record) const;
  // After a node has got another one: its children go on naming it, and others can. False when it
  // hasn't. O(n).
  bool followParentID(RyLogicNode& node, const GfDCUser& before);
  // Who of these nodes names the one names the other now, and is answered.
  std::vector<RyLogicNode*> renameParent(std::span<RyLogicNode* const> nodes, TextView formerID,
                                         TextView id);

 private:
  struct Known {
    Watched<RyLogicNode> node;
    Text value;                // of its field; when that has changed, the entry no longer counts,
    unsigned arrangement = 0;  // nor does one from before the last arrangement
  };

  bool doNodesNameParents() const;
  void beginAnew();
  TreeSpot determineParentByLevel(const RyLogicNode& node);
  TreeSpot determineParentByParentID(RyLogicNode& node);
  TreeSpot determineParentByStructureCode(RyLogicNode& node);
  bool isAtTopWithoutCode(const RyLogicNode& node) const;
  RyLogicNode* findParentByStructureCode(TextView code, RyLogicNode& node);
  template <class GoesBefore>
  TreeSpot spotAmongChildren(RyLogicNode* parent, const RyLogicNode& node, GoesBefore goesBefore);

  bool isBelow(const RyLogicNode& node, TextView key) const;
  Text keyTextOf(const RyLogicNode& node) const;
  Text keyOf(const RyLogicNode& node) const;
  Text normalizeKey(const Text& text) const;
  RyLogicNode* find(const Text& key) const;
  RyLogicNode* findCounted(const Text& key) const;
  RyLogicNode* findParent(const Text& key, RyLogicNode& node);
  RyLogicNode* nodeOf(const Known& known) const;
  void remember(const Text& key, RyLogicNode& node, Text value);
  void forgetDeletedNodes();

  RyMultiProject& project_;
  std::unordered_map<Text, Known> known_;
  std::unordered_map<Text, std::vector<Watched<RyLogicNode>>> orphans_;  // by the key of the parent
  std::size_t asksLeft_ = 0;  // until both forget deleted nodes

  struct Key {
    const RyLogicNode* node;
    Text text;
    Text normalized;
  };
  static std::uint32_t hashOfKey(const Key& key) { return foundation::hashOf(key.node); }
  const Key* findKey(const RyLogicNode& node) const;
  // Of all nodes, one after the other. Each key is asked for several times.
  struct Arrangement {
    std::vector<Key> keys;
    foundation::PointerTable<const Key, hashOfKey> byNode;
    const RyLogicNode* last = nullptr;
  };
  std::optional<Arrangement> arranging_;

  int levelOffset_ = 0;
  bool isFirstRecord_ = true;
  bool isAmbiguous_ = false;
  unsigned timesArranged_ = 0;
};

}  // namespace app
