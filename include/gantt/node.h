#pragma once

#include <optional>

#include "gantt/enums/control.h"
#include "gantt/record.h"

namespace gantt {

class YcGroup;
class YcLinkCollection;

// An activity: a record of the nodes' table, as the chart shows it. From YcGantt::InsertNodeRecord,
// NodeByID and NodeCollection.
class YcNode : public RecordHandle {
 public:
  YcDataRecord DataRecord() const;
  YcLinkCollection IncomingLinks() const;
  YcLinkCollection OutgoingLinks() const;
  // The group that holds it; for a parent in an outline, its own. Empty when there is none.
  YcGroup SuperGroup() const;

  // Whether it is selected.
  bool Marked() const;
  void SetMarked(bool marked) const;
  // Where a user may drag it. A value that is no mode is ignored.
  YcNodeMoveMode MoveMode() const;
  void SetMoveMode(YcNodeMoveMode mode) const;

  // Whether the picture shows its row from top to bottom.
  bool NodeRowInView() const;
  // Pixels from a point of the diagram's visible area to a point of the node, or of its row while
  // its bar is out of sight or missing. Nothing while the chart doesn't show the node.
  std::optional<YcPoint> GetPositionInView(YcViewReferencePoint ofView,
                                           YcNodeReferencePoint ofNode) const;
  // Scrolls until it lies there, as far as the chart reaches. Its dates stay.
  void SetPositionInView(YcViewReferencePoint ofView, YcNodeReferencePoint ofNode, int x,
                         int y) const;

  // In an outline: makes it a child of the sibling before it, or a sibling of its parent. False
  // when it stays, as it does where its new parent would be one that a data filter hides.
  bool OutlineIndent() const;
  bool OutlineOutdent() const;
};

// A relation between two nodes. From YcGantt::InsertLinkRecord, LinkByID and LinkCollection.
class YcLink : public RecordHandle {
 public:
  YcDataRecord DataRecord() const;
  YcNode PredecessorNode() const;
  YcNode SuccessorNode() const;
};

// Nodes as they were when they were selected, without those that have been deleted since. Unless
// others are selected, these are all that there are when the collection is first asked.
class YcNodeCollection : public Handle {
 public:
  // Answers the new count. `ycAllVisible` gives those in the chart, from the top down; `ycSelected`
  // follows the marked ones. The nodes of a group take only `ycAll`.
  int SelectNodes(YcSelectionType selection) const;

  int Count() const;
  Iterator<YcNode> begin() const;
  Iterator<YcNode> end() const;
  // The same walk in steps; both answer an empty handle behind the last.
  YcNode FirstNode() const;
  YcNode NextNode() const;
};

// The same for links.
class YcLinkCollection : public Handle {
 public:
  // Answers the new count. `ycAllVisible` and `ycSelected` give none.
  int SelectLinks(YcSelectionType selection) const;

  int Count() const;
  Iterator<YcLink> begin() const;
  Iterator<YcLink> end() const;
  YcLink FirstLink() const;
  YcLink NextLink() const;
};

}  // namespace gantt
