/*
 * Takes the selected nodes, or one link, through an edit in the view and then puts the accepted
 * changes into effect. Copies of the records are made before the view gets the list, so that later
 * steps can compare the new values with the former ones. Each entry's state then tells how it
 * fared: waiting, refused or applied. An object may disappear while its change is being handled,
 * which is why entries are asked for their object again after such calls.
 */
#include "app/model/selection/edits.h"

#include <algorithm>
#include <array>

#include "app/chart_view.h"
#include "app/data/interface.h"
#include "app/data/record.h"
#include "app/grouping/operations/ordering.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/nodes/node_changes.h"
#include "app/model/chart/nodes/node_collections.h"
#include "app/model/chart/raster/chart_histograms.h"
#include "app/model/chart/update_suspension.h"
#include "app/model/document/project.h"
#include "app/model/links/link.h"
#include "app/model/records/carrier.h"
#include "app/model/records/records.h"
#include "app/model/selection/record_events.h"
#include "app/model/selection/selection.h"
#include "app/settings/parameters.h"

namespace app {
namespace {

// Gives each entry that waits to `apply`, which says whether it was accepted. True when any was.
template <class Object, class Apply>
bool applyEach(RyDCList<Object>& edits, const Apply& apply) {
  using State = typename RyDC<Object>::State;
  bool any = false;
  for (RyDC<Object>& edit : edits) {
    // Entries that are already decided, such as the untouched ones that editSelectedNodes marks,
    // are passed over and do not count for the result.
    if (edit.state != State::waiting || !edit.object.get()) continue;
    edit.state = State::refused;  // also for a handler that applies the list again, or throws
    if (!apply(edit)) continue;
    edit.state = State::applied;
    any = true;
  }
  return any;
}

bool applyNodeEdit(RyBarChart& chart, RyDC<RyLogicNode>& edit, EditKind kind) {
  RyMultiProject& project = chart.getProject();
  RyLogicNode& node = *edit.object.get();
  if (kind.newRecords && !kind.confirmed &&
      askDataRecordCreate(project, node) == EventStatus::refused) {
    return false;
  }
  // With a confirmed edit, or with no former values to compare, the change is just announced.
  // Otherwise positionNodeAndNotify can still turn it down, and nothing below is done.
  if (!edit.before || kind.confirmed) {
    chart.changes().nodeChanged(node, edit.before.get());
  } else if (!chart.changes().positionNodeAndNotify(node, *edit.before, kind.modification)) {
    return false;
  }
  // The node may have gone during the calls above, so the reference must not be used before this
  // check. The edit counts as applied all the same.
  if (!edit.object.get()) return true;

  project.records().registerNodeID(node);
  project.records().markRecordModified(node,
                                       kind.newRecords ? NodeFlag::inserted : NodeFlag::modified);
  edit.filteredOut = !chart.nodes().contains(node);
  if (chart.isGrouped() && !edit.filteredOut) sortGroupOfNode(chart.getGroupHandler(), node);
  return true;
}

// New records have no former values, so they are never untouched and go through applyEdits even if
// nothing was typed.
bool isUntouched(const RyDC<RyLogicNode>& edit) {
  return edit.object.get() && edit.before && haveSameValues(*edit.object.get(), *edit.before);
}

template <class Object>
bool isAnyGone(RyDCList<Object>& edits) {
  return std::ranges::any_of(edits, [](const RyDC<Object>& edit) { return !edit.object.get(); });
}

}  // namespace

std::shared_ptr<GfDCUser> copyRecords(RyMultiProject& project, const GfDCUser& object) {
  return std::make_shared<RyDCCarrier>(project, object);
}

// Goes by the tables that the object has a record in: one that only the copies have makes no
// difference.
bool haveSameValues(const GfDCUser& object, const GfDCUser& copies) {
  for (int table = 0; table <= object.getClient()->getHighestContext(); ++table) {
    GfDataContainer* const record = object.getDataContainer(table);
    if (record && !record->areAllEntriesEqual(copies.getDataContainer(table))) return false;
  }
  return true;
}

void applyEdits(RyBarChart& chart, RyDCList<RyLogicNode>& edits, EditKind kind) {
  NodeCollections& nodes = chart.nodes();
  const auto losesItsFilter = [&] {
    return !nodes.getKeepActiveNodeFilter() && !nodes.getDataFilterName().empty();
  };
  chart.updates().whileChanging(edits.size(), [&] {
    // Once all curves are due, nobody exchanges what each node has added to them.
    const bool areMany = edits.size() > 100 && 4 * edits.size() > nodes.getAllNodes().size();
    // Both limits must be passed: 200 edits among 700 nodes are many, as 800 is more than 700, but
    // among 800 nodes they are not.
    if (areMany) chart.histograms().updateAllHistogramCurves();
    if (kind.newRecords && losesItsFilter()) nodes.freezeFilter();
    if (applyEach(edits, [&](auto& edit) { return applyNodeEdit(chart, edit, kind); })) {
      chart.getProject().setModified(true);
    }
    if (losesItsFilter() && nodes.hasFilterResultChanged()) nodes.freezeFilter();
    nodes.freezeUnlessFilterKept();
  });
}

void applyEdits(RyBarChart& chart, RyDCList<RyLink>& edits) {
  RyMultiProject& project = chart.getProject();
  applyEach(edits, [&](RyDC<RyLink>& edit) {
    RyLink& link = *edit.object.get();
    if (edit.before && confirmRecordChange(project, link, *edit.before, Modification::anything) ==
                           EventStatus::refused) {
      return false;
    }
    project.records().insertLink(link);
    return true;
  });
}

// Compares the ID parts as numbers, the first part first, so 9 comes before 10. The first part
// without a field ends the key, and the rest stays 0. Nodes with equal keys keep their order from
// the selection.
void sortByIDs(const RyMultiProject& project, std::vector<RyLogicNode*>& nodes) {
  using Key = std::array<int, std::size(kIdParts)>;
  std::vector<std::pair<Key, RyLogicNode*>> keyed;
  for (RyLogicNode* const node : nodes) {
    Key key{};
    for (std::size_t part = 0; part < key.size(); ++part) {
      const int field = project.getInterface().getEncryptedYcDCEntry(kIdParts[part]);
      if (field < 0) break;
      key[part] = toInt(node->readEntry(field).value_or(Text()));
    }
    keyed.emplace_back(key, node);
  }
  std::stable_sort(keyed.begin(), keyed.end(),
                   [](const auto& a, const auto& b) { return a.first < b.first; });
  for (std::size_t i = 0; i < nodes.size(); ++i) nodes[i] = keyed[i].second;
}

EditOutcome editSelectedNodes(RyBarChart& chart, Edited what) {
  RyMultiProject& project = chart.getProject();
  const bool isNew = what == Edited::created;
  std::vector<RyLogicNode*> nodes = chart.selection().nodes();
  if (nodes.empty()) return {};
  sortByIDs(project, nodes);
  RyDCList<RyLogicNode> edits;
  for (RyLogicNode* const node : nodes) {
    edits.add(*node, isNew ? nullptr : copyRecords(project, *node));
  }

  EditOutcome outcome{.confirmed = chart.getView() && chart.getView()->editRecords(edits, isNew)};
  if (outcome.confirmed) {
    for (RyDC<RyLogicNode>& edit : edits) {
      // Marked as applied beforehand, so that applyEach leaves them alone and no change is
      // announced for them.
      if (isUntouched(edit)) edit.state = RyDC<RyLogicNode>::State::applied;
    }
    applyEdits(chart, edits, {.newRecords = isNew});
  }
  if (isAnyGone(edits)) {
    // The first entry decides for new records. Its state is still waiting when the view was
    // cancelled, or refused when the creation was turned down; in both cases the node is not to be
    // kept and its ID is released.
    outcome = {.confirmed = true, .keep = false};
  } else if (isNew && edits[0].state != RyDC<RyLogicNode>::State::applied) {
    outcome.keep = false;
    project.records().releaseLastNodeID();
  }
  return outcome;
}

// The answer tells whether the view confirmed the edit, not whether the change was then accepted.
bool editLink(RyBarChart& chart, RyLink& link) {
  RyDCList<RyLink> edits;
  edits.add(link, copyRecords(chart.getProject(), link));
  const bool confirmed = chart.getView() && chart.getView()->editRecords(edits);
  if (confirmed) applyEdits(chart, edits);
  return confirmed;
}

}  // namespace app
