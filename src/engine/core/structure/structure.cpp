/*
 * Keeps three views of the same links in step: the table that owns them, the logic structure that
 * joins nodes by them, and one chart structure for each chart that needs its own. Nodes and links
 * are entered in the logic structure first and then in the charts, and they are taken out in the
 * opposite order. The ends stored in a link have to match the logic structure, because removal
 * looks the link up by them. After loading, reorganize checks the chart structures and brings
 * links and table back into line.
 */
#include "engine/core/structure/structure.h"

#include <algorithm>

#include "engine/core/chart/chart.h"
#include "engine/core/handles.h"
#include "engine/core/project/group_nodes.h"
#include "engine/core/project/project.h"
#include "engine/core/structure/chart_structure.h"
#include "engine/netchart/net/cluster_frame.h"
#include "foundation/core/fields.h"
#include "foundation/core/kind_cast.h"
#include "foundation/logic/tree.h"
#include "foundation/tables/handle_table.h"

namespace engine {
namespace {

Ref<KlLogicStructure> makeLogicStructure(StructureKind kind) {
  if (kind == StructureKind::tree) return make<KlTree>();
  if (kind == StructureKind::net) return make<KlNet>();
  refuse(Result::badStructureKind);
}

}  // namespace

// The temporary reference lives until the other constructor is done, and by then logic_ holds one
// of its own.
YcStructure::YcStructure(KlSystem* system, StructureKind kind)
    : YcStructure(system, *makeLogicStructure(kind)) {}

YcStructure::YcStructure(KlSystem* system, KlLogicStructure& logic)
    : KlRObj(system),
      logic_(&logic),
      chartStructures_(make<KlObjectKeyDictionary>()),
      bundleNodes_(make<KlOrdCltn>()) {}

YcStructure::~YcStructure() noexcept {
  for (YcClusterFrame* const frame : clusterFrames) frame->forgetStructure();
  // A link that somebody else holds outlives the table, and must not keep a pointer to this
  // manager.
  for (KlRObj* object : engine::objectsOf<KlRObj>(linkTable_.get()))
    object->setTableManager(nullptr);
  deleteTable(linkTable_);
}

YcProject* YcStructure::getProject() const { return YcProject::of(*this); }

StructureKind YcStructure::getKind() const {
  // The class of the logic structure is the only record of the kind. Whatever is not exactly a
  // KlTree counts as a net.
  return logic_->isA() == KlTree::classId ? StructureKind::tree : StructureKind::net;
}

KlTableManager::TypedTable YcStructure::getTable(ClassId id) {
  if (id != YcProjectLink::classId && id != YcBundleLink::classId) refuse(Result::wrongClass);
  // Asking for the table is enough to make it, with the kind `library`. A caller who wants another
  // kind has to call createLinkTable before that.
  if (!linkTable_) createLinkTable(library);
  // Links and bundles share one table and differ in the type code, and in the error for an unknown
  // handle.
  if (id == YcBundleLink::classId) {
    return {linkTable_.get(), static_cast<int>(ObjectType::bundle), Result::unknownBundle};
  }
  return {linkTable_.get(), static_cast<int>(ObjectType::link), Result::unknownLink};
}

ClassId YcStructure::getClassOfType(int typeCode) {
  if (ObjectType{typeCode} != ObjectType::link) refuse(Result::wrongClass);
  return YcProjectLink::classId;
}

void YcStructure::createLinkTable(int kind) {
  if (linkTable_) refuse(Result::tableExists);
  linkTable_ = createTable(kind, true);
}

LinkList YcStructure::getLinks() const { return objectsOf<YcProjectLink>(linkTable_.get()); }

bool YcStructure::ownsLink(const YcProjectLink& link) const {
  return linkTable_ && linkTable_->contains(&link);
}

void YcStructure::dropLink(YcProjectLink& link) {
  KlHandleTable::forget(link);
  link.setTableManager(nullptr);
  // This comes last because the table may hold the last reference, after which the link must not
  // be touched.
  if (ownsLink(link)) linkTable_->removeObject(&link);
}

NodeGraph YcStructure::graphIn(const YcChart* chart) const {
  const YcChartStructure* const own = chart ? findChartStructure(*chart) : nullptr;
  return own ? own->graph() : graph();
}

bool YcStructure::holds(const YcProjectNode& node) const {
  return graph().contains(node) ||
         std::ranges::any_of(getChartStructures(),
                             [&](YcChartStructure* own) { return own->graph().contains(node); });
}

void YcStructure::addNode(YcProjectNode& node) {
  logic_->addNode(&node);
  for (YcChartStructure* own : getChartStructures()) own->addNode(&node);
}

void YcStructure::removeNode(YcProjectNode& node) {
  // The charts go first, while the logic structure still knows the node.
  for (YcChartStructure* own : getChartStructures()) own->removeNode(node);
  logic_->removeNodeObj(&node);
}

bool YcStructure::canLink(const YcProjectLink& link, YcProjectNode& from, YcProjectNode& to) const {
  const auto* const tree = kindCast<const KlTree>(logic_.get());
  if (!tree) return true;
  // The link itself may already be the parent link of `to`, so that it can be entered anew. Any
  // other parent rules the link out.
  const bool hasOtherParent = tree->getNumPre(&to) > 0 && tree->getParentLink(&to) != &link;
  // In a tree A-B-C a link from C to A is refused although A has no parent, because C lies below
  // A. The comparison of both ends covers a link from a node to itself.
  return !hasOtherParent && &from != &to && !tree->isDescendantOf(&from, &to);
}

void YcStructure::addLink(YcProjectLink& link, const YcChart* keepsTie) {
  // Both ends go in before the link, so that the logic structure and the chart structures know the
  // nodes that it joins.
  addNode(*link.getPredecessor());
  addNode(*link.getSuccessor());
  logic_->addLink(link.getPredecessor(), link.getSuccessor(), &link);
  for (YcChartStructure* own : getChartStructures()) {
    if (&own->getChart() != keepsTie) own->enterLink(link);
  }
}

void YcStructure::removeLink(YcProjectLink& link, const YcChart* keepsTie) {
  for (YcChartStructure* own : getChartStructures()) {
    if (&own->getChart() != keepsTie) own->removeLink(link);
  }
  // Finds the link by its stored ends, so these may be changed only after this call.
  logic_->removeLinkObj(link.getPredecessor(), link.getSuccessor(), &link);
}

void YcStructure::clear() {
  // Walks over a copy of the list, as each call takes an entry out of the dictionary. The bundles
  // have to go while links and nodes are still in place.
  for (YcChartStructure* own : getChartStructures()) removeChartStructure(own->getChart());
  for (YcProjectLink* link : getLinks()) {
    link->removeChartLinks();
    link->setEnds(nullptr, nullptr);
  }
  // getKind reads the old logic structure before the new, empty one replaces it. The links
  // themselves stay in the table, now without ends.
  logic_ = makeLogicStructure(getKind());
}

YcChartStructure* YcStructure::findChartStructure(const YcChart& chart) const {
  return dynamic_cast<YcChartStructure*>(chartStructures_->atKey(&chart));
}

YcChartStructure& YcStructure::getChartStructure(YcChart& chart) {
  if (YcChartStructure* const existing = findChartStructure(chart)) return *existing;
  const auto made = make<YcChartStructure>(*this, chart);
  // The entry keeps the chart structure alive beyond this function, so the reference that is
  // returned holds only until removeChartStructure.
  chartStructures_->addKey(&chart, made.get());
  return *made;
}

// The list is a snapshot, and callers may therefore remove chart structures while they walk over
// it.
std::vector<YcChartStructure*> YcStructure::getChartStructures() const {
  std::vector<YcChartStructure*> all;
  if (chartStructures_->isEmpty()) return all;
  for (const KlObjectKeyAssociation* entry : *chartStructures_) {
    if (auto* const own = dynamic_cast<YcChartStructure*>(entry->getValue())) all.push_back(own);
  }
  return all;
}

void YcStructure::removeChartStructure(const YcChart& chart) {
  YcChartStructure* const own = findChartStructure(chart);
  if (!own) return;
  // Bundles are deleted through their chart structure, so its entry can only be removed
  // afterwards.
  for (YcBundleNode* bundle : own->getBundleNodes()) own->deleteBundleNode(*bundle);
  chartStructures_->removeKey(&chart);
}

bool YcStructure::isTiedIn(const YcChart& chart, const YcProjectLink& link) const {
  const YcChartStructure* const own = findChartStructure(chart);
  return own && own->isTied(link);
}

void YcStructure::fields(Fields& f) {
  f.ref(linkTable_).required(logic_);
  f.since(3, 12, 1997).required(chartStructures_);
  KlRObj::fields(f);
  // This local only takes up the place of the field in the archive. What is read into it is
  // dropped at the end of the function.
  Ref<KlObject> frames;  // they make themselves known again
  f.since(4, 11, 1997).ref(frames);
  f.since(2, 2, 1998).required(bundleNodes_);
  // The checks and repairs need the project and the other loaded objects, so they are put off
  // until reorganize.
  if (f.loading()) f.archive().addToReorganize(this, 1);
}

void YcStructure::reorganize() {
  const auto isForeign = [this](const YcChartStructure* own) {
    // A chart structure must point back to this structure and also be the one filed under its own
    // chart. An entry under a wrong key fails the second test.
    return &own->getStructure() != this || findChartStructure(own->getChart()) != own;
  };
  // Nothing else holds a structure than its project, which comes first.
  if (!getProject() || std::ranges::any_of(getChartStructures(), isForeign)) {
    fail(Result::corruptedArchive, this, "YcStructure::readFrom: corrupted input stream !");
  }
  if (linkTable_) registerTableObjects(*linkTable_);
  // Files may hold links that have forgotten their ends, or that only the logic structure knows.
  for (YcProjectNode* node : graph().nodes()) {
    for (YcProjectNode* successor : graph().successors(*node)) {
      for (YcProjectLink* link : graph().linksBetween(*node, *successor)) {
        // The logic structure decides here: its nodes overwrite the ends that the link brought
        // along. A link that it does not know is not visited and keeps what it has.
        link->setEnds(node, successor);
        if (!ownsLink(*link)) enter(*this, *link);
      }
    }
  }
}

}  // namespace engine
