/*
 * Reads and writes formats with one set of functions for both directions, so the order of the
 * calls is the order in the file. Loading takes two steps: fields reads the values, the root and
 * the tree and registers the format, then reorganize joins the partitions by that tree and hands
 * the root to setTree. In between, root_ and loadedTree_ hold only raw material.
 */
#include <algorithm>

#include "engine/formats/fields/field.h"
#include "engine/formats/format.h"
#include "engine/formats/layout_definition.h"
#include "engine/formats/shapes/shape.h"
#include "engine/formats/shared_format.h"
#include "engine/formats/stored_values.h"
#include "foundation/logic/tree.h"

// In files the partitions of a format are joined by a KlTree.
namespace engine {
namespace {

Ref<KlTree> treeOf(YcFmtContainer* root) {
  Ref<KlTree> tree = make<KlTree>();
  if (!root) return tree;
  tree->addNode(root);
  forEachPartition(*root, [&](YcFmtPartition& partition) {
    if (partition.getParent()) tree->addSuc(partition.getParent(), &partition, nullptr);
  });
  return tree;
}

// False when the tree holds what no definition gives.
bool adoptChildren(YcFmtContainer& parent, const KlTree& tree, int depth) {
  constexpr int groupsAroundFrame = 4;
  // The parent must still be empty, so a group reached again after it got children ends the walk,
  // as does a tree that is too deep. False can leave part of the tree joined; the caller then
  // gives up the load.
  if (depth > deepestGroup + groupsAroundFrame || !parent.getChildren().empty()) return false;
  for (int i = 0; i < tree.getNumSuc(&parent); ++i) {
    auto* const child = dynamic_cast<YcFmtPartition*>(tree.getSucObjAt(&parent, i));
    if (!child || child->getParent() || child->getFormat()) return false;
    parent.add(child);
    auto* const group = dynamic_cast<YcFmtContainer*>(child);
    if (group && !adoptChildren(*group, tree, depth + 1)) return false;
  }
  return true;
}

void marginFields(Fields f, Sides<int32_t>& margins) {
  storedLengths(f, margins.top, margins.bottom, margins.left, margins.right);
}

}  // namespace

void YcFormat::fields(Fields& f) {
  PointWd framePosition = getFramePosition();
  storedLengths(f, innerSize_.height, innerSize_.width, framePosition.x, framePosition.y);
  frameFields(f);
  treeFields(f);
  f.since(24, 7, 1992).i16(frameStyle_.effect3D);
  frameStyle_.labelFields(f.since(2, 7, 1993));
  marginFields(f.since(10, 2, 1994), margins_);
  f.since(2, 5, 1996).i32(portsAtFrame);
  f.since(2, 7, 1997).i16(markType);
  f.since(1, 10, 1998).i32(noFieldPorts);
  // Worked out for the file only: on loading, the number read ends in this local.
  auto collapseFields = std::ranges::count_if(leaves_, [](const YcFmtLeaf* leaf) {
    const auto* const field = dynamic_cast<const YcFmtField*>(leaf);
    return field && field->hierarchy.showsTree;
  });
  f.since(9, 2, 1999).i16(collapseFields);
  sharingFields(f);
  KlRObj::fields(f);
  // Before the objects that use it.
  if (f.loading()) f.archive().addToReorganize(this, 0);
}

// The dated values lie between older ones, so shadowColor must stay between pileDepth and
// pileSeparationColor.
void YcFormat::frameFields(Fields& f) {
  FrameStyle& style = frameStyle_;
  f.i16(shapeType_).i32(style.doubleFrame).i16(style.lineThickness).i32(style.shadow);
  f.since(21, 4, 1994).i16(style.pileDepth);
  f.i16(style.shadowColor);
  f.since(21, 4, 1994).i16(style.pileSeparationColor);
}

void YcFormat::treeFields(Fields& f) {
  Ref<KlTree> tree = f.loading() ? nullptr : treeOf(root_.get());
  YcFramePartition* frame = frame_;  // a loaded one is found in the tree
  f.ref(layoutDef_).ref(tree).ref(root_).link(frame);
  if (!f.loading()) return;
  // reorganize joins the partitions by this tree later.
  loadedTree_ = tree;
  if (!layoutDef_) layoutDef_ = make<KlString>();
}

void YcFormat::sharingFields(Fields& f) {
  f.since(25, 4, 2003).ref(template_).ref(instance_);
  if (!f.loading()) return;
  // An instance outranks a template: with both in a file the template is dropped, as it is when it
  // refuses this format.
  if (instance_) template_ = nullptr;
  if (template_ && !template_->takeFormat(*this)) template_ = nullptr;
}

void YcFormat::reorganize() {
  // Both members are emptied first, so a second call finds no root and returns.
  const Ref<KlObject> tree = std::exchange(loadedTree_, nullptr);
  Ref<YcFmtContainer> root = std::exchange(root_, nullptr);
  if (!root) return;
  if (!tree || root->getParent() || root->getFormat() ||
      !adoptChildren(*root, static_cast<const KlTree&>(*tree), 0)) {
    fail(Result::corruptedArchive, this, "YcFormat::readFrom: corrupted input stream !");
  }
  // What the frame partition carries replaces the shape type and style that frameFields read.
  forEachPartition(*root, [this](YcFmtPartition& partition) {
    const auto* const frame = dynamic_cast<const YcFramePartition*>(&partition);
    if (!frame) return;
    shapeType_ = frame->getShapeType();
    frameStyle_ = frame->getShape().style;
  });
  setTree(std::move(root));
  if (instance_) instance_->enter(*this);
}

void YcNodeFormat::fields(Fields& f) {
  YcFormat::fields(f);
  // Older files hold a node's margins here at the end, later ones inside YcFormat::fields, so just
  // one of the two places reads them.
  if (f.since(10, 2, 1994).absent()) marginFields(f, margins_);
}

void YcBoxFormat::fields(Fields& f) {
  YcFormat::fields(f);
  storedLengths(f, naturalSize_.height, naturalSize_.width);
}

}  // namespace engine
