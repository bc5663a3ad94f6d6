// The collections of nodes and of links.
#include <algorithm>

#include "app/grouping/rows/logic_node.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/nodes/node_collections.h"
#include "app/model/chart/nodes/node_placement.h"
#include "app/model/document/project.h"
#include "app/model/links/link.h"
#include "app/model/records/records.h"
#include "app/model/selection/selection.h"
#include "control/data/collections.h"
#include "control/data/record_binding.h"
#include "wrapper/collections.h"

namespace gantt {

using namespace detail;

namespace {

using WatchedRecords = std::vector<Watched<RyNode>>;

// Keeps the records, not the nodes or links themselves, and watches them, since a selection can
// outlive its records.
template <class Object>
WatchedRecords watchRecordsOf(const std::vector<Object*>& objects) {
  WatchedRecords records;
  records.reserve(objects.size());
  for (const Object* const object : objects) records.emplace_back(object->getRecord());
  return records;
}

// A list of records that is found on demand. It has three states: nothing chosen yet, which
// becomes all records at first use; a list held as it was found; and the marked ones, which are
// found anew at each use. The derived classes say what a selection type finds.
template <class Public>
class RecordSelection : public Binding, public Walkable {
 public:
  using Binding::Binding;
  // There is no single object behind a selection, so each one is identified by itself.
  const void* identity() const override { return this; }

  void hold(WatchedRecords records) {
    records_ = std::move(records);
    // The old cursor walks over the former records.
    cursor_ = nullptr;
  }
  int select(YcSelectionType type) {
    hold(find(type));
    // Has to be set before the walk begins, because `beginWalk` asks `records`. After a change
    // from ycSelected to ycAll, the old flag would put the marked records back in place of all.
    followsMarks_ = type == YcSelectionType::ycSelected;
    cursor_ = beginWalk();
    return count();
  }
  // Entries whose record is gone are left out, so the count can fall without a new selection.
  int count() { return static_cast<int>(std::ranges::count_if(records(), &Watched<RyNode>::get)); }
  std::shared_ptr<Walk> beginWalk() override {
    return walkOver(control(), records(), bindRecord<Public>);
  }

 private:
  virtual WatchedRecords find(YcSelectionType type) = 0;

  // While marks are followed, each call replaces the list: with two nodes marked and then a third,
  // the count goes from 2 to 3 without another `select`. A reference from an earlier call then
  // shows the new list.
  const WatchedRecords& records() {
    if (!records_) records_ = find(YcSelectionType::ycAll);
    if (followsMarks_) records_ = find(YcSelectionType::ycSelected);
    return *records_;
  }

  // Without a value nothing was chosen yet; an empty list is a choice that found nothing and
  // doesn't turn into all records.
  std::optional<WatchedRecords> records_;
  bool followsMarks_ = false;
};

class NodeSelection final : public RecordSelection<YcNode> {
 public:
  using RecordSelection::RecordSelection;
  // The list was handed in and can't be found again by type, so `SelectNodes` must not replace it.
  bool isOfGroup = false;

 private:
  WatchedRecords find(YcSelectionType type) override {
    switch (type) {
      case YcSelectionType::ycAll:
        return watchRecordsOf(project().records().getAllNodes());
      case YcSelectionType::ycAllVisible:
        return watchRecordsOf(visibleNodes());
      case YcSelectionType::ycSelected:
        return watchRecordsOf(chart().selection().nodes());
      default:
        return {};
    }
  }

  std::vector<RyLogicNode*> visibleNodes() const {
    // Loading has to end first, so that the chart's nodes and their rows are up to date.
    control().endLoading();
    // A copy, so sorting by row leaves the chart's own order alone.
    std::vector<RyLogicNode*> nodes = chart().nodes().getNodeCollection();
    chart().placement().sortNodesByRowNumber(nodes);
    return nodes;
  }
};

class LinkSelection final : public RecordSelection<YcLink> {
 public:
  using RecordSelection::RecordSelection;

 private:
  WatchedRecords find(YcSelectionType type) override {
    if (type == YcSelectionType::ycAll) return watchRecordsOf(project().records().getAllLinks());
    // Other types, ycSelected among them, find no links.
    if (type != YcSelectionType::ycAllLinksInCycles &&
        type != YcSelectionType::ycAllLinksCausingCycles) {
      return {};
    }
    GfOrderedCollection found(project());
    const GfNetStructure net = GfNetStructure::ofProject(project());
    if (type == YcSelectionType::ycAllLinksCausingCycles) {
      net.fill(StructureAttr::linksCausingCycles, found);
    } else if (net.get(StructureAttr::hasCycles)) {
      // Asked only where the net has cycles; otherwise `found` stays empty.
      net.getLinksInCycles(found);
    }
    return watchRecordsOf(found.items<RyLink>());
  }
};

}  // namespace

// Collects nothing yet; the nodes are found at first use.
YcNodeCollection detail::allNodes(ActXBaseControl& control) {
  return handleFor<YcNodeCollection>(std::make_shared<NodeSelection>(control));
}

// The list is fixed here: nodes that join the group later are not in it.
YcNodeCollection detail::nodesOfGroup(ActXBaseControl& control,
                                      const std::vector<RyLogicNode*>& nodes) {
  const auto selection = std::make_shared<NodeSelection>(control);
  selection->hold(watchRecordsOf(nodes));
  selection->isOfGroup = true;
  return handleFor<YcNodeCollection>(selection);
}

YcLinkCollection detail::allLinks(ActXBaseControl& control) {
  return handleFor<YcLinkCollection>(std::make_shared<LinkSelection>(control));
}

// These links are only the start: unlike the nodes of a group, they give way to links of the whole
// project once `SelectLinks` is called.
YcLinkCollection detail::theseLinks(ActXBaseControl& control, const std::vector<RyLink*>& links) {
  const auto selection = std::make_shared<LinkSelection>(control);
  selection->hold(watchRecordsOf(links));
  return handleFor<YcLinkCollection>(selection);
}

GANTT_WALK(YcNodeCollection, NodeSelection, YcNode, Node)

int YcNodeCollection::Count() const {
  return call(*this, [](NodeSelection& nodes) { return nodes.count(); });
}

int YcNodeCollection::SelectNodes(YcSelectionType selection) const {
  return call(*this, [&](NodeSelection& nodes) {
    // For a group only ycAll is accepted, and it just counts the held list, without finding
    // anything or moving the cursor.
    if (!nodes.isOfGroup) return nodes.select(selection);
    if (selection != YcSelectionType::ycAll) refuse<YcThisSelectionNotAllowedForGroupsException>();
    return nodes.count();
  });
}

GANTT_WALK(YcLinkCollection, LinkSelection, YcLink, Link)

int YcLinkCollection::Count() const {
  return call(*this, [](LinkSelection& links) { return links.count(); });
}

int YcLinkCollection::SelectLinks(YcSelectionType selection) const {
  return call(*this, [&](LinkSelection& links) { return links.select(selection); });
}

}  // namespace gantt
