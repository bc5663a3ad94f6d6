/*
 * Keeps the net of one chart in step with the bundling of its links. A tie is recorded twice:
 * carriers_ gives the bundle links of a tied link, and each bundle link lists its members.
 * addBundleMember writes both records and restore clears both, so they must change together.
 * Taking apart runs from deleteBundleLink through release to restore, which puts the members back
 * into the net; then checkBundleSize may end the whole bundle through deleteBundleNode.
 */
#include "engine/core/structure/chart_structure.h"

#include "engine/core/chart/chart.h"
#include "engine/core/handles.h"
#include "engine/core/project/editing.h"
#include "engine/core/project/group_nodes.h"
#include "engine/core/project/project.h"
#include "engine/core/project/project_system.h"
#include "engine/core/structure/structure.h"
#include "engine/layout/link_layouter.h"
#include "engine/layout/routing.h"
#include "engine/links/chart_link.h"
#include "foundation/core/fields.h"
#include "foundation/tables/handle_table.h"

namespace engine {

// The dictionary is made here, and the other constructor delegates to this one, so carriers_ is
// set whichever way the object comes about.
YcChartStructure::YcChartStructure() : carriers_(make<KlObjectKeyDictionary>()) {}

// The net starts as a copy of the structure's own, with no link tied.
YcChartStructure::YcChartStructure(YcStructure& structure, YcChart& chart) : YcChartStructure() {
  structure_ = &structure;
  chart_ = &chart;
  copyFrom(structure.getLogicStructure());
}

std::vector<YcBundleNode*> YcChartStructure::getBundleNodes() const {
  std::vector<YcBundleNode*> bundles;
  for (KlObject* object : structure_->getBundleNodes()) {
    auto* const bundle = dynamic_cast<YcBundleNode*>(object);
    // The structure keeps the bundle nodes of its charts in one list, so only those found in this
    // net belong to this chart.
    if (bundle && findNode(bundle)) bundles.push_back(bundle);
  }
  return bundles;
}

void YcChartStructure::enterLink(YcProjectLink& link) {
  addNode(link.getPredecessor());
  addNode(link.getSuccessor());
  addLink(link.getPredecessor(), link.getSuccessor(), &link);
}

void YcChartStructure::removeLink(YcProjectLink& link) {
  // A tied link is not in this net. Untying it first puts it back, so that the removal finds it
  // and no entry in carriers_ or in a bundle link is left behind.
  untieLink(link);
  removeLinkObj(link.getPredecessor(), link.getSuccessor(), &link);
}

void YcChartStructure::removeNode(YcProjectNode& node) {
  // The structure's graph is asked, not this net's, because tied links are missing here. The
  // structure must therefore still hold the node's links when this is called.
  for (YcProjectLink* link : structure_->graph().links(node)) untieLink(*link);
  removeNodeObj(&node);
}

// The node is put in the structure's list, the project and this net; deleteBundleNode takes it out
// of all three.
YcBundleNode& YcChartStructure::createBundleNode() {
  const auto bundle = make<YcBundleNode>(structure_->getSystem(), *chart_);
  structure_->getBundleNodes().add(bundle.get());
  enter(*structure_->getProject(), *bundle);
  addNode(bundle.get());
  return *bundle;
}

YcBundleLink& YcChartStructure::createBundleLink(YcProjectNode& from, YcProjectNode& to) {
  KlSystem* const system = structure_->getSystem();
  const auto link = make<YcBundleLink>(system);
  enter(*structure_, *link);
  // The defaults are copied first, so that the port symbols set below are not overwritten by them.
  YcProjectSystem::of(system).getDefaultLink().copyAttributesTo(*link);
  YcChartLink& chartLink = link->getChartLink(*chart_);
  chartLink.setPortSymbol(LinkEnd::start, 0);
  chartLink.setPortSymbol(LinkEnd::end, 0);
  // enterLink reads the ends from the link, so they must be set before it.
  link->setEnds(&from, &to);
  enterLink(*link);
  return *link;
}

void YcChartStructure::addBundleMember(YcProjectLink& link, YcBundleLink& carrier) {
  // Only the first carrier takes the link out of the net and the picture. For a link from A to B
  // through bundle X, the call with A-X makes the list and removes A-B; the call with X-B merely
  // adds to it, giving two carriers.
  if (!isTied(link)) {
    carriers_->addKey(&link, new KlOrdCltn);
    removeLinkObj(link.getPredecessor(), link.getSuccessor(), &link);
    if (YcChartLink* const chartLink = link.findChartLink(*chart_)) chartLink->detach();
  }
  getReplacementLinks(link)->add(&carrier);
  carrier.getMembers().add(&link);
}

KlOrdCltn* YcChartStructure::getReplacementLinks(const YcProjectLink& link) const {
  return dynamic_cast<KlOrdCltn*>(carriers_->atKey(&link));
}

bool YcChartStructure::untieLink(YcProjectLink& link) {
  const KlOrdCltn* const carriers = getReplacementLinks(link);
  if (!carriers) return false;
  for (KlObject* object : *carriers) {
    auto* const carrier = dynamic_cast<YcBundleLink*>(object);
    // The carrier that starts at the link's own predecessor is its way into the bundle. For A-B
    // tied through X that is A-X, while X-B starts at X and is passed over.
    if (!carrier || carrier->getPredecessor() != link.getPredecessor()) continue;
    // This removes the list being walked from carriers_, so the loop must not go on afterwards.
    deleteBundleLink(*carrier);
    return true;
  }
  // No carrier leads in from the link's predecessor, so this link alone is put back, without being
  // drawn.
  restore(link, false);
  return true;
}

void YcChartStructure::deleteBundleLink(YcBundleLink& link) {
  const HoldRouting hold(*chart_);
  // The bundle node is read before release, which clears the ends of the link.
  YcBundleNode* const bundle = link.getBundleNode();
  release(link);
  if (!bundle) return;
  // Restored members have also left the carriers on the other side. If A-X carried A-B and A-C,
  // then X-C goes when A-C was its last member, but X-B stays while it still carries D-B. The list
  // of links is a copy, so release may change the net meanwhile.
  for (YcProjectLink* other : graph().links(*bundle)) {
    auto* const carrier = dynamic_cast<YcBundleLink*>(other);
    if (carrier && carrier->getMembers().isEmpty()) release(*carrier);
  }
  checkBundleSize(*bundle);
}

void YcChartStructure::deleteBundleNode(YcBundleNode& node) {
  // Keeps the node alive until the last line, though the lists and tables let go of it before.
  const Ref<YcBundleNode> held = &node;
  const HoldRouting hold(*chart_);
  // The carriers go while the node is still in the net, since its links cannot be found
  // afterwards.
  for (YcProjectLink* link : graph().links(node)) {
    if (auto* const carrier = dynamic_cast<YcBundleLink*>(link)) release(*carrier);
  }
  removeNodeObj(&node);
  structure_->getBundleNodes().removeIdentical(&node);
  node.removeAllChartNodes();
  KlHandleTable::forget(node);
  node.setTableManager(nullptr);
  structure_->getProject()->getTable(node.isA()).table->removeObject(&node);
}

void YcChartStructure::release(YcBundleLink& carrier) {
  const Ref<YcBundleLink> held = &carrier;
  const YcChartLink* const chartLink = carrier.findChartLink(*chart_);
  // This is read now because the chart link is removed below. It decides whether the members are
  // drawn again.
  const bool wasDrawn = chartLink && chartLink->isDrawn();
  removeLinkObj(carrier.getPredecessor(), carrier.getSuccessor(), &carrier);
  carrier.removeChartLinks();
  for (YcProjectLink* member : carrier.getMemberLinks()) {
    // The carrier may only have been waiting for its route.
    const bool isDue = member->hasBothEnds() && member->getPredecessor()->isShownIn(*chart_) &&
                       member->getSuccessor()->isShownIn(*chart_);
    restore(*member, wasDrawn || isDue);
  }
  // The ends were needed above to take the carrier out of the net, so they are cleared only now.
  carrier.setEnds(nullptr, nullptr);
  structure_->dropLink(carrier);
}

void YcChartStructure::restore(YcProjectLink& link, bool draw) {
  // Holds the list, as removeKey drops the dictionary's entry and the loop still reads it. A link
  // that is not tied is left alone.
  const Ref<KlOrdCltn> carriers = getReplacementLinks(link);
  if (!carriers) return;
  carriers_->removeKey(&link);
  for (KlObject* object : *carriers) {
    if (auto* const carrier = dynamic_cast<YcBundleLink*>(object)) {
      // The link leaves all its carriers at once, so releasing the other one later does not
      // restore it a second time.
      carrier->getMembers().remove(&link);
    }
  }
  enterLink(link);
  if (draw) routeLink(*chart_, link);
}

void YcChartStructure::checkBundleSize(YcBundleNode& node) {
  const int before = getNumPre(&node);
  const int after = getNumSuc(&node);
  const int least = chart_->settings.links.bundlingThreshold;
  // With a threshold of 5, two nodes before and two after make 4 and the bundle goes, while two
  // and three stay. One before and nine after go whatever the threshold. The node may be gone
  // after this call.
  if (before < 2 || after < 2 || before + after < least) deleteBundleNode(node);
}

void YcChartStructure::fields(Fields& f) {
  KlNet::fields(f);
  f.link(structure_).link(chart_).required(carriers_);
  // A loaded net without its structure or chart is reported to the archive, since other methods
  // use both without a test.
  if (f.loading() && (!structure_ || !chart_)) f.archive().missingObject();
}

// Searches the nets of the project's structures one by one. A node that is in no project gives
// null.
YcChartStructure* chartStructureOf(const YcBundleNode& node) {
  if (!node.getProject()) return nullptr;
  for (const YcStructure* structure : node.getProject()->getStructures()) {
    for (YcChartStructure* own : structure->getChartStructures()) {
      if (own->findNode(&node)) return own;
    }
  }
  return nullptr;
}

YcChartStructure* chartStructureOf(const YcBundleLink& link) {
  const YcBundleNode* const bundle = link.getBundleNode();
  return bundle ? chartStructureOf(*bundle) : nullptr;
}

}  // namespace engine
