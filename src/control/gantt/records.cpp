/*
 * Implements the record calls of YcGantt: inserting, updating, deleting, finding and splitting
 * records, and emptying or resetting the chart. The public methods enter the control through call
 * and hand over to shared helpers, with TableKind::mainData for nodes and TableKind::relation for
 * links. Values are converted for the application and passed to the project or a RecordWriter, and
 * the resulting object comes back as a public handle. Updates and deletions end loading first,
 * while insertions don't ask for that. Reloading the configuration goes through the session
 * instead, because it replaces the control itself.
 */
#include "app/model/records/records.h"
#include "app/base/texts/text_encoding.h"
#include "app/data/data_table_handler.h"
#include "app/data/interface.h"
#include "app/data/interface/csv_interface.h"
#include "app/grouping/rows/logic_node.h"
#include "app/interaction/mouse_handler.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/nodes/arrangement.h"
#include "app/model/chart/nodes/node_collections.h"
#include "app/model/chart/update_suspension.h"
#include "app/model/document/project.h"
#include "app/model/links/link.h"
#include "app/model/records/logic_module.h"
#include "app/settings/parameters.h"
#include "app/views/bar_view.h"
#include "control/data/collections.h"
#include "control/data/record_binding.h"
#include "control/gantt/session.h"

#include "app/model/records/record_writer.h"

namespace gantt {

using namespace detail;

namespace {

// Unlike updateRecord and deleteRecord, this doesn't call endLoading, so a series of insertions
// can be closed by one EndLoading. A null object from the project is reported through
// handleLastError before the handle is made.
template <class Public>
Public insertRecord(ActXBaseControl& control, TableKind kind, const FieldValues& values) {
  const GfDCUser* const object = control.project().insertRecord(kind, toAppValues(values));
  if (!object) control.handleLastError();
  return recordHandle<Public>(control, object);
}

// Loading ends first, so that the writer works on a finished chart. A kind without a table gives
// an empty handle and reports no error. When the writer isn't done, its record is dropped even if
// it returned one, so the caller doesn't get a handle to a failed update.
template <class Public>
Public updateRecord(ActXBaseControl& control, TableKind kind, const FieldValues& values) {
  control.endLoading();
  RyDataRecordCollection* const records =
      control.project().records().getRecordCollectionByContext(kind);
  if (!records) return {};
  const auto [done, record] =
      RecordWriter(control.chart())
          .refreshRecord(*records, toAppValues(values), RecordWriter::Needs::chartObject);
  if (!done) control.handleLastError();
  return recordHandle<Public>(control, done ? record : nullptr);
}

// True means that no such record is left: it also comes back when the table is missing or the
// search finds nothing. False means that the record is still there after the attempt.
bool deleteRecord(ActXBaseControl& control, TableKind kind, const FieldValues& values) {
  control.endLoading();
  RyDataRecordCollection* const records =
      control.project().records().getRecordCollectionByContext(kind);
  if (!records) return true;
  RecordWriter writer(control.chart());
  // Held as Watched and not as a plain pointer because it is asked again after the deletion, which
  // may have destroyed the object. Errors of the search are handled before anything is deleted.
  const Watched<RyNode> record = writer.findRecord(*records, toAppValues(values));
  control.handleLastError();
  if (record.get()) writer.deleteObjectAtLast(*record.get());
  return !record.get();
}

// That of the data file, unless the configuration has another one for records.
char16_t separatorOfRecords(ActXBaseControl& control) {
  // A configured semicolon counts as no setting of its own. With '|' configured the result is '|';
  // with ';' it is whatever separator the interface has for CSV.
  const char16_t configured = control.project().getParameterData().getDataDelimiter();
  return configured != u';' ? configured : control.project().getInterface().getCSVSeparator();
}

// Interaction and loading end before the records go, so that neither continues on deleted nodes.
// `tables` selects what is emptied besides; the rest happens with updates suspended, so the steps
// in between aren't shown one by one.
void deleteNodes(ActXBaseControl& control, RyDataTableHandler::Tables tables) {
  control.mouse().cancelInteraction();
  control.endLoading();
  RyBarChart& chart = control.chart();
  chart.updates().whileSuspended([&] {
    // The name is kept before the filter is lifted, since the same filter is set again by name
    // once the tables are empty. Without a name nothing is restored.
    const Text filter = chart.nodes().getDataFilterName();
    if (chart.nodes().isFiltered()) chart.setDataFilter({});
    resetChart(chart);
    control.project().getDataTableHandler().deleteDataRecords(
        tables, RyDataRecordCollection::EngineObjects::deleted);
    control.project().getParameterData().setLeavesDurationsOut(false);
    if (!filter.empty()) chart.setDataFilter(filter);
  });
}

}  // namespace

// Passes the default selection of tables, whereas ycRemoveNodes switches `others` off.
void detail::emptyAllDataTables(ActXBaseControl& control) { deleteNodes(control, {}); }

YcNode YcGantt::InsertNodeRecord(const FieldValues& values) {
  return call(*this, [&](ActXBaseControl& control) {
    return insertRecord<YcNode>(control, TableKind::mainData, values);
  });
}

YcLink YcGantt::InsertLinkRecord(const FieldValues& values) {
  return call(*this, [&](ActXBaseControl& control) {
    return insertRecord<YcLink>(control, TableKind::relation, values);
  });
}

void YcGantt::EndLoading() {
  call(*this, [](ActXBaseControl& control) { control.endLoading(); });
}

YcNode YcGantt::UpdateNodeRecord(const FieldValues& values) {
  return call(*this, [&](ActXBaseControl& control) {
    return updateRecord<YcNode>(control, TableKind::mainData, values);
  });
}

YcLink YcGantt::UpdateLinkRecord(const FieldValues& values) {
  return call(*this, [&](ActXBaseControl& control) {
    return updateRecord<YcLink>(control, TableKind::relation, values);
  });
}

bool YcGantt::DeleteNodeRecord(const FieldValues& values) {
  return call(*this, [&](ActXBaseControl& control) {
    return deleteRecord(control, TableKind::mainData, values);
  });
}

bool YcGantt::DeleteLinkRecord(const FieldValues& values) {
  return call(*this, [&](ActXBaseControl& control) {
    return deleteRecord(control, TableKind::relation, values);
  });
}

FieldValues YcGantt::SplitRecord(const std::string& line, char separator) const {
  return call(*this, [&](ActXBaseControl& control) {
    // The detour through unsigned char keeps characters above 127 positive: 0xA7 becomes 0x00A7,
    // where a signed char would be widened to 0xFFA7. Zero asks for the separator of the records.
    const char16_t divides =
        separator != 0 ? static_cast<unsigned char>(separator) : separatorOfRecords(control);
    // As files are read: without the mark of UTF-8, and with stray bytes as Windows-1252.
    const std::string_view letters =
        std::string_view(line).substr(markLength(line, Encoding::utf8));
    CsvRow texts = splitRecordText(decodeText(letters, Encoding::utf8), divides);
    const RyInterface& interface = control.project().getInterface();
    const GqTableInfo* const table = interface.getTableInfo(TableKind::mainData);
    // Numbers are rewritten only when the caller leaves the separator to the configuration; with a
    // separator of his own he gets the texts as they were split.
    if (separator == 0 && table) interface.getModule().decimalMarks().makePlain(*table, texts);
    FieldValues values;
    // An empty text becomes an empty FieldValue, not an empty string, so the result keeps one
    // entry for each column.
    for (const Text& value : texts) values.push_back(value.empty() ? FieldValue() : toUtf8(value));
    return values;
  });
}

YcNode YcGantt::NodeByID(const std::string& id) const {
  return call(*this, [&](ActXBaseControl& control) {
    const auto* const node = control.project().records().getNodeByID(fromUtf8(id));
    return lookedUp(id, recordHandle<YcNode>(control, node));
  });
}

YcLink YcGantt::LinkByID(const std::string& id) const {
  return call(*this, [&](ActXBaseControl& control) {
    const auto* const link = control.project().records().getLinkByID(fromUtf8(id));
    return lookedUp(id, recordHandle<YcLink>(control, link));
  });
}

YcNodeCollection YcGantt::NodeCollection() const { return call(*this, allNodes); }
YcLinkCollection YcGantt::LinkCollection() const { return call(*this, allLinks); }

void YcGantt::SuspendUpdate(bool suspend) {
  call(*this, [&](ActXBaseControl& control) { control.suspendUpdate(suspend); });
}

void YcGantt::UpdateRowNumberFields() {
  call(*this, [](ActXBaseControl& control) {
    control.endLoading();
    control.project().getLogicModule().updateRowNumberFields(control.chart());
  });
}

void YcGantt::Reset(YcResetAction action) {
  // Handled before call, because reOpen closes the present control and must not run inside it. The
  // session reopens with the texts it was opened with, not the present settings, and without a
  // data file, so the records aren't carried over.
  if (action == YcResetAction::ycReloadConfiguration) {
    const std::shared_ptr<DnSessionContent> session = DnSessionContent::of(*this);
    return session->reOpen(session->getOpeningTexts(), {});
  }
  call(*this, [&](ActXBaseControl& control) {
    switch (action) {
      case YcResetAction::ycRemoveGroups:
        control.mouse().cancelInteraction();
        control.endLoading();
        // The cast drops the bool result, so that this branch returns void like the others.
        // GroupNodes is the call that reports a failure.
        return void(control.view().groupNodes(false));
      case YcResetAction::ycRemoveNodes:
        return deleteNodes(control, {.others = false});
      case YcResetAction::ycEmptyAllDataTables:
        return emptyAllDataTables(control);
      default:
        refuse<YcOutOfRangeException>();
    }
  });
}

}  // namespace gantt
