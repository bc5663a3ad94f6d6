/*
 * Opens a document and fills it, either at one go from a data file or another document, or record
 * by record in a loading phase that the logic module keeps. Both ways hold back the updates of the
 * chart until the records are in. A load at one go always has the chart finished as a whole,
 * whereas the end of a phase first tries to add just the new nodes to what is shown.
 */
#include "app/model/document/project.h"

#include "app/data/interface.h"
#include "app/data/interface/csv_interface.h"
#include "app/data/record_collection.h"
#include "app/grouping/group.h"
#include "app/grouping/group_handler.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/nodes/arrangement.h"
#include "app/model/chart/nodes/node_changes.h"
#include "app/model/chart/nodes/node_collections.h"
#include "app/model/chart/raster/diagram_rows.h"
#include "app/model/chart/update_suspension.h"
#include "app/model/document/duration_column.h"
#include "app/model/records/logic_module.h"
#include "app/model/records/record_writer.h"
#include "app/model/records/records.h"
#include "app/settings/global_data.h"
#include "app/settings/parameters.h"
#include "wrapper/data.h"

namespace app {
namespace {

// `read` answers whether it could.
bool load(RyMultiProject& project, const auto& read) {
  RyBarChart& chart = project.getOrCreateRyBarChart();
  // A phase that is still open ends here, so its records are dealt with before `read` may delete
  // the collections of nodes.
  project.endLoading();
  return chart.updates().whileSuspended(
      [&] {
        const bool done = read(chart);
        // Done after a failed read too, for whatever the chart holds then.
        finishLoading(chart);
        return done;
      },
      Hold::layout, Events::raise);
}

bool readDataFile(RyBarChart& chart, TextView dataFile) {
  RyMultiProject& project = chart.getProject();
  // The call that loads gets only the chart, so the name has to be in the interface before it.
  project.getInterface().setMainFileName(dataFile);
  chart.nodes().deleteNodeCollections();
  // The flag holds until the method is left, on either return, and so also while the durations are
  // examined.
  const Restore loading(chart.state().loading, true);
  if (!project.getLogicModule().loadBarChart(chart)) return false;
  examineDurationColumn(chart);
  return true;
}

// A few new nodes are added to what the chart shows. False when all have to be laid out anew.
bool showInsertedNodes(RyBarChart& chart, bool justNodes) {
  RyLogicModule& records = chart.getProject().getLogicModule();
  // Both answers are fetched before the table is deleted. The list is still needed further down,
  // so it has to outlive that call.
  const auto inserted = records.getInsertedNodeDCTable();
  const bool areMany = records.isLoadingManyNodes();
  records.deleteInsertedNodeDCTable();
  const bool extended = chart.getParameterData().getFlag(ParameterFlag::extendedDataTables);
  if (!inserted) return !extended;
  if (extended && !justNodes) return false;
  if (inserted->empty()) return true;
  const bool showsNothing = chart.rows().getFirstFreeRow() == chart.rows().getFirstDiagramRow();
  // In an outline they go by the codes of the others, which a filter may hide.
  const RyBarGroup* const outline = chart.getGroupHandler().getRoot();
  const bool joinOutline = chart.isOutline() && outline && !outline->entries().empty();
  if (areMany && !(joinOutline && chart.updates().isInRunOfChanges())) return false;
  // An empty chart is laid out as a whole, but an outline can have entries and yet no row, when a
  // filter hides them all. Then `showsNothing` and `joinOutline` are both true, and the new nodes
  // still go in among the hidden ones.
  if (showsNothing && !joinOutline) return false;
  chart.changes().insertDataRecords(*inserted);
  return true;
}

}  // namespace

bool RyMultiProject::open(TextView definition, TextView dataFile) {
  // The definition counts only the first time. A document that has its interface just loads the
  // data file.
  if (!hasInterface()) {
    auto interface = std::make_unique<RyInterface>(getGlobalDataHolder());
    // The interface is handed over only after a successful start, so a failed one leaves the
    // document without any and a later call can try again.
    if (!interface->init(getGlobalDataHolder().getConfigurationName(), dataFile, definition)) {
      return false;
    }
    initInterface(std::move(interface));
    updateSuppliedTexts();
  }
  return loadData(dataFile);
}

bool RyMultiProject::loadData(TextView dataFile) {
  const bool loaded = load(
      *this, [&](RyBarChart& chart) { return dataFile.empty() || readDataFile(chart, dataFile); });
  if (!loaded) return false;
  // Only a successful load resets this; after a failed one the document stays as modified as it
  // was.
  setModified(false);
  return true;
}

Text RyMultiProject::getPathName() const {
  return hasInterface() ? getInterface().getModule().getDataFileName() : Text();
}

void RyMultiProject::loadData(const RyMultiProject& other) {
  // The column of durations is examined only when a data file is read, so the other document's
  // finding is taken over here.
  getParameterData().setLeavesDurationsOut(other.getParameterData().leavesDurationsOut());
  load(*this, [&](RyBarChart& chart) {
    chart.nodes().deleteNodeCollections();
    const Restore loading(chart.state().loading, true);
    const auto copyRecords = [&] {
      getLogicModule().loadBarChart(chart, other.getDataTableHandler());
    };
    if (RyBarChart* const former = other.getRyBarChart()) {
      former->getGroupHandler().withOwnDates(copyRecords);
    } else {
      copyRecords();
    }
    return true;
  });
  getInterface().setMainFileName(other.getInterface().getModule().getDataFileName());
  // Unlike after a data file, changes that the other document hasn't saved count as unsaved here
  // too.
  setModified(other.isModified());
}

bool RyMultiProject::beginLoading() {
  if (!hasInterface()) return false;
  getLogicModule().beginLoading(getOrCreateRyBarChart());
  return true;
}

GfDCUser* RyMultiProject::insertRecord(TableKind kind, const RecordValue& value) {
  RyDataRecordCollection* const table = records().getRecordCollectionByContext(kind);
  if (!table) return nullptr;
  const RyNode* const record = RecordWriter(getOrCreateRyBarChart())
                                   .insertRecord(*table, value, RecordWriter::Needs::chartObject);
  return record ? record->getGfDCUser() : nullptr;
}

void RyMultiProject::endLoading() {
  RyBarChart* const chart = getRyBarChart();
  // Without a chart or an open phase nothing happens, so this may be called at any time, as `load`
  // does.
  if (!chart || !getLogicModule().isLoading()) return;
  chart->updates().whileSuspended(
      [&] {
        // Asked while the phase is still open, since the next call ends it.
        const bool justNodes = getLogicModule().isLoadingJustNodes();
        getLogicModule().endLoading(*chart);
        const bool laysOutAll = !showInsertedNodes(*chart, justNodes);
        if (!laysOutAll) return;
        finishLoading(*chart);
        chart->changes().allChanged(Shared::net);
      },
      Hold::updatesOnly, Events::raise);
}

}  // namespace app
