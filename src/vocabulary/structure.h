#pragma once

#include <cstdint>

#include "vocabulary/attribute.h"
#include "vocabulary/marking.h"
#include "vocabulary/project.h"

namespace vocabulary {

enum class StructureKind : int32_t { tree = 1, net = 2 };

// A project stands for its net.
struct StructureAttr : Names<StructureAttr, ObjectAttr> {
  static constexpr Get<StructureKind> kind{1};
  static constexpr Both<Identification> linkIDs{4};  // once, before the first link is made
  static constexpr Get<bool> hasCycles{5};           // and finds their links
  static constexpr Get<LinkAttr> firstCycleLink{6};
  static constexpr Get<LinkAttr> nextCycleLink{7};
  static constexpr Both<int> stored1591{1591};

  // Start nodes have level 1, any other node lies one below the lowest of its predecessors. Asking
  // for the count starts a walk: each `nextLevel` leaves the nodes of one level in the collection,
  // and none behind the last.
  static constexpr Get<int> levelCount{1616};
  static constexpr Get<int> levelCountFromEnd{1618};  // the end nodes have level 1
  static constexpr Get<Filled<CollectionAttr>> nextLevel{1617};

  // These add to the collection. Without the links that cause cycles the net has none. A redundant
  // link runs beside another one or beside a longer way; a needless one is either.
  static constexpr Get<Filled<CollectionAttr>> linksCausingCycles{1810};
  static constexpr Get<Filled<CollectionAttr>> redundantLinks{1535};
  static constexpr Get<Filled<CollectionAttr>> needlessLinks{1576};
  static constexpr Get<LinkAttr> firstRedundantLink{1533};
  static constexpr Get<LinkAttr> firstNeedlessLink{1577};
  static constexpr Get<LinkAttr> nextFoundLink{1534, 1578};  // after either of the two
};

enum class BundlePart : int32_t { node = 1256, link = 1257 };

// What the node and the links of a bundle tell in their own chart. They are set by the names of
// ChartNodeAttr and ChartLinkAttr.
struct BundleAttr : Names<BundleAttr, ObjectAttr> {
  static constexpr Get<BundlePart> part{1281};
  static constexpr Get<MarkType> markType{1182};
  static constexpr Get<HighlightAttr> firstHilite{1176};
  static constexpr Get<HighlightAttr> nextHilite{1177};

  static constexpr Get<Filled<PositionAttr>> position{123};  // of the node

  // Of a link.
  static constexpr Get<NodeAttr> successor{1};
  static constexpr Get<NodeAttr> predecessor{2};
  static constexpr Get<NodeAttr> bundleNode{1299};
  static constexpr Get<NodeAttr> outerEnd{1300};
  static constexpr Get<Filled<PositionAttr>> annotationCell{1232, 6};
  static constexpr Get<Filled<PositionAttr>> presentOffsets{1233};
};

}  // namespace vocabulary
