/*
 * Keeps a pile's format in step with its top node and member count, gives a bundle node its look,
 * and finds the ends and members of a bundle link. A pile has a format of its own, copied from the
 * base format; a change of top, base, count or maximum depth sets the depth on that copy anew and
 * puts it on the top node. The fields() methods load and save in one fixed order, with detours for
 * older archives.
 */
#include "engine/core/project/group_nodes.h"

#include <algorithm>
#include <utility>

#include "engine/core/chart/chart.h"
#include "engine/core/chart/chart_system.h"
#include "engine/formats/fields/text_field.h"
#include "engine/formats/format.h"
#include "engine/formats/highlight.h"
#include "engine/graph/chart_node.h"
#include "engine/raster/areas/area_object.h"
#include "foundation/core/fields.h"

namespace engine {

YcPileNode::YcPileNode(KlSystem* system)
    : YcProjectNode(system), pileFormat_(make<YcNodeFormat>(system)) {}

YcPileNode::~YcPileNode() noexcept = default;

void YcPileNode::setMaxDepth(int16_t depth) {
  if (depth > 0) maxDepth_ = depth;
  updatePileDepth();
}

// The copy overwrites the whole format of the pile, its depth included, so the depth has to be set
// again afterwards.
void YcPileNode::setBaseFormat(YcFormat* format) {
  baseFormat_ = format;
  (format ? *format : YcChartSystem::of(getSystem()).getDefaultFormat()).copyTo(*pileFormat_);
  updatePileDepth();
}

void YcPileNode::addNode(YcStructNode& node) {
  // Counted first, since both branches end in updatePileDepth(), which reads the count.
  ++memberCount_;
  topNode_ ? updatePileDepth() : setTopNode(&node);
}

void YcPileNode::removeNode(YcStructNode& node, YcStructNode* nextTop) {
  --memberCount_;
  topNode_ == &node ? setTopNode(nextTop) : updatePileDepth();
}

void YcPileNode::setTopNode(YcStructNode* node) {
  // Until setBaseFormat() runs below, baseFormat_ is still that of the old top, which gets it back
  // here. The qualified call passes by any override of setFormat().
  if (const Ref<YcStructNode> old = std::exchange(topNode_, node)) {
    old->YcStructNode::setFormat(baseFormat_.get());
  }
  YcFormat* const own = node ? node->getCompoundObject()->getOwnFormat() : nullptr;
  setBaseFormat(own ? own->getSharedFormat() : nullptr);
}

void YcPileNode::updatePileDepth() {
  // The copies behind the top node: 4 members with a maximum of 10 give 3, 20 members give 9, one
  // or none gives 0.
  pileFormat_->setPileDepth(std::max(std::min(memberCount_, maxDepth_) - 1, 0));
  if (topNode_) topNode_->YcStructNode::setFormat(pileFormat_.get());  // which may have grown
}

void YcPileNode::copyAttributesTo(YcProjectNode& target) const {
  YcProjectNode::copyAttributesTo(target);
  if (auto* const pile = dynamic_cast<YcPileNode*>(&target)) pile->setMaxDepth(maxDepth_);
}

void YcPileNode::fields(Fields& f) {
  YcProjectNode::fields(f);
  f.ref(topNode_).i16(memberCount_).ref(baseFormat_).required(pileFormat_).i16(maxDepth_);
}

void YcClusterNode::fields(Fields& f) {
  YcProjectNode::fields(f);
  f.i16(cells.startRow).i16(cells.startColumn).i16(cells.rowSpan).i16(cells.columnSpan);
  Archive& archive = f.archive();
  // The loaded objects are dropped, but must be read to bring the archive to what follows. Such
  // archives hold no collapse fields, so the defaults stay.
  if (f.loading() && archive.isVersionBefore(15, 9, 1997)) {
    // What they kept here is now the net chart's.
    archive.load();
    if (!archive.isVersionBefore(9, 4, 1994) && archive.isVersionBefore(2, 9, 1996)) archive.load();
    return;
  }
  f.i16(collapseAnchor).i16(collapsedOffset.row).i16(collapsedOffset.column);
}

YcBundleNode::YcBundleNode(KlSystem* system, YcChart& chart) : YcProjectNode(system) {
  constexpr int32_t margin = 400;
  YcStructNode* const chartNode = getChartNode(chart);
  // Without a chart node in that chart there is nothing to dress, and the node stays plain.
  if (!chartNode) return;

  const auto format = make<YcNodeFormat>(system);
  format->setTableManager(&chart);
  format->setShapeType(FrameShape::none);
  format->setMargins({margin, margin, margin, margin});
  format->setLayoutDef(u"[[$a]]");
  auto& field = static_cast<YcTextField&>(*format->getField(u"a"));
  field.fieldWidth = 0;
  field.setLineCount(0);
  format->requestRelayout();
  chartNode->setFormat(format.get());

  const auto hilite = make<YcHilite>(system);
  hilite->values.fill[0].index = Color::black;
  chartNode->addHilite(hilite.get());
}

void YcBundleNode::fields(Fields& f) {
  YcProjectNode::fields(f);
  Ref<KlObject> clusterFrame;  // the next layout tells it again
  // The local variable only holds the place in the archive: what is loaded is dropped, and a null
  // reference is saved.
  f.since(22, 4, 1998).ref(clusterFrame);
}

YcBundleNode* YcBundleLink::getBundleNode() const {
  auto* const successor = dynamic_cast<YcBundleNode*>(getSuccessor());
  return successor ? successor : dynamic_cast<YcBundleNode*>(getPredecessor());
}

// The successor alone decides: if it is no bundle node, or missing, the outer end is the link's
// end.
LinkEnd YcBundleLink::getOuterEnd() const {
  return dynamic_cast<YcBundleNode*>(getSuccessor()) ? LinkEnd::start : LinkEnd::end;
}

// A list apart from the set, so that moveBundleEnd() can move the links while it walks them.
// Members of other classes are passed over.
std::vector<YcProjectLink*> YcBundleLink::getMemberLinks() const {
  std::vector<YcProjectLink*> links;
  for (KlObject* member : *members_) {
    if (auto* const link = dynamic_cast<YcProjectLink*>(member)) links.push_back(link);
  }
  return links;
}

void YcBundleLink::fields(Fields& f) {
  YcProjectLink::fields(f);
  f.required(members_);
}

}  // namespace engine
