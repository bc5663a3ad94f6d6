/*
 * Carries a link from its bare record to its place in the chart. The constructor creates the
 * record, sets the ends and looks for a free ID; the caller may then let the user edit it and ask
 * the application, and finishes with enter or drop. Handlers can run between these calls and
 * delete the link, so the methods test for it anew.
 */
#include "app/interaction/links/new_link.h"

#include "app/chart_view.h"
#include "app/data/interface.h"
#include "app/data/record_collection.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/document/project.h"
#include "app/model/links/chart_links.h"
#include "app/model/links/link.h"
#include "app/model/records/logic_module.h"
#include "app/model/records/records.h"
#include "app/model/records/relation_lists.h"
#include "app/model/selection/edits.h"
#include "app/model/selection/record_events.h"

namespace app {

NewLink::NewLink(RyBarChart& chart, RyLogicNode& predecessor, RyLogicNode& successor,
                 const GfDataContainer* values)
    : chart_(&chart),
      link_(chart.getProject().records().insertLinkRecord(Records::NewId::none, values)) {
  if (!get()) return;
  get()->setEnds(predecessor, successor);
  // A link without a free ID is taken back at once, and get then tells the caller that nothing
  // came of it.
  if (!findFreeID()) drop();
}

// The key may be made of the two ends; they are written after the number for that case.
bool NewLink::findFreeID() {
  RyMultiProject& project = chart_->getProject();
  RyNode& record = *get()->getRecord();
  // Two tests have to pass: the key must be free in its table, and, unless the relation type is
  // pairs, no registered link may join the same two IDs. The new link does not find itself,
  // because its ID is registered in enter.
  const auto isFreeWithItsEnds = [&] {
    project.getLogicModule().relations().writeLinkEndIDs(*get());
    if (record.getDataRecordCollection().examineID(record).error != DataError::none) return false;
    const RyInterface& interface = project.getInterface();
    return interface.getRelationType() == RelationType::pairs ||
           !project.records().getLinkByID(interface.getPredecessorIDString(record),
                                          interface.getSuccessorIDString(record));
  };
  if (isFreeWithItsEnds()) return true;
  // The key is tried first without a number, so none is used up needlessly. If one is generated,
  // the second try writes the end IDs again over it, and drop knows that it has to be released.
  tookNumber_ = !project.records().generateIDForRecord(record).empty();
  return tookNumber_ && isFreeWithItsEnds();
}

bool NewLink::editByUser() const {
  RyDCList<RyLink> edits;
  edits.add(*get());
  // Closing the editor with success is not enough, as the link may have gone while it was open.
  return chart_->getView()->editRecords(edits) && get();
}

bool NewLink::isAccepted() const {
  return get() && askDataRecordCreate(chart_->getProject(), *get()) != EventStatus::refused;
}

bool NewLink::enter() const {
  RyLink* const link = get();
  if (!link) return false;
  Records& records = chart_->getProject().records();
  records.setEndsByRecord(*link);  // others may be named there by now
  // Connecting comes before registering the ID and marking the record, so a failure leaves neither
  // of them behind.
  if (!chart_->links().connectLink(*link, *link->getPredecessor(), *link->getSuccessor(),
                                   ChartLinks::Lists::rewritten)) {
    drop();
    return false;
  }
  records.registerLinkID(*link);
  records.markRecordModified(*link, NodeFlag::inserted);
  chart_->getProject().setModified(true);
  return true;
}

void NewLink::drop() const {
  if (!get()) return;
  RyNode& record = *get()->getRecord();
  // The collection is fetched while the record still exists, because it is needed after the record
  // is deleted. The link leaves the chart's collections before its record goes.
  RyDataRecordCollection& collection = record.getDataRecordCollection();
  chart_->links().removeLinkFromCollections(*get());
  collection.deleteDataRecord(record);
  if (tookNumber_) collection.releaseLastUniqueID();
}

}  // namespace app
