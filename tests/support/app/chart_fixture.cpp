/*
 * Opens a complete document in memory and gives tests short ways to fill, change and inspect it.
 * The constructor merges a test's changes into the configuration, hands that to the holder and
 * opens the project from its definition. Records then go in through the project in a loading
 * phase, while later updates and deletions go through a RecordWriter. The reading methods turn
 * rows, times and the painted chart into values that are easy to compare.
 */
#include "support/app/chart_fixture.h"

#include <algorithm>
#include <stdexcept>

#include "app/appearance/tables/table_handler.h"
#include "app/base/configuration/ini_file.h"
#include "app/calendars/calendar_handler.h"
#include "app/data/record.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/chart/nodes/node_placement.h"
#include "app/model/chart/raster/diagram_rows.h"
#include "app/model/links/link.h"
#include "app/model/records/chart_objects.h"
#include "app/model/records/logic_module.h"
#include "app/model/records/record_writer.h"
#include "app/model/records/records.h"
#include "app/settings/client.h"
#include "wrapper/chart.h"
#include "wrapper/view.h"

namespace support {
namespace {

using namespace app;

// Takes lines such as "[LayoutAttributes]" and "BarNoOfInitialRows=5". A key belongs to the
// section last named; a line that is neither is skipped. The first "=" splits, so a value may
// contain others.
void writeChanges(KlBAIniFile& ini, TextView changes) {
  while (!changes.empty()) {
    const std::size_t end = std::min(changes.find(u'\n'), changes.size());
    const TextView line = trim(changes.substr(0, end));
    // The last line may lack a line break: end is then the size, and end + 1 has to be cut back,
    // as a view must not be shortened by more than its length.
    changes.remove_prefix(std::min(end + 1, changes.size()));
    if (line.starts_with(u'[')) {
      ini.setSection(line.substr(1, line.size() - 2));
    } else if (const std::size_t sign = line.find(u'='); sign != line.npos) {
      ini.writeString(line.substr(0, sign), line.substr(sign + 1));
    }
  }
}

}  // namespace

std::chrono::local_seconds planDay(int day) {
  using namespace std::chrono;
  // Day 4 is 4 March 2027; zero and negative days fall before March.
  return local_days{2027y / March / 1} + days(day - 1);
}

Task::operator RecordValue() const {
  // The order is that of the fields in the definition. A task from day 1 to day 4 gets the
  // duration 3.
  return FieldValues{
      id, name.empty() ? id : name, planDay(start), planDay(end), end - start, done, code, team};
}

// messenger_ comes from holder, which is declared before it and so exists already. The view is set
// before the configuration is read, and its first recorded error explains a document that does not
// open.
ChartFixture::ChartFixture(const Texts& texts) : messenger_(holder.getMessenger()) {
  KlBAIniFile configuration = KlBAIniFile::scratch(texts.configuration);
  writeChanges(configuration, texts.changes);
  holder.setCurrentView(&view);
  holder.readConfigurationContentsFromMemory(u"plan.ini", configuration.getContents());
  holder.initialize();
  project_ = std::make_unique<RyMultiProject>(holder);
  if (!project_->open(texts.definition)) {
    throw std::runtime_error("the document does not open: " +
                             (view.errors.empty() ? "" : view.errors.front()));
  }
}

// Members are destroyed after this body, the project before the view. A test's handler may refer
// to locals that are already gone, so it must not be called by then.
ChartFixture::~ChartFixture() { view.onEvent = nullptr; }

RyLogicNode* ChartFixture::addNode(const RecordValue& values) {
  return static_cast<RyLogicNode*>(project_->insertRecord(TableKind::mainData, values));
}

RyLink* ChartFixture::addLink(TextView predecessor, TextView successor, TextView type, int lag) {
  const FieldValues values{Text(predecessor), Text(successor), Text(type), lag};
  return static_cast<RyLink*>(project_->insertRecord(TableKind::relation, values));
}

// Nodes go in before links, so that both ends of a link exist, and the loading phase ends once for
// the whole batch.
void ChartFixture::load(const std::vector<Task>& tasks, const std::vector<Link>& links) {
  for (const Task& task : tasks) addNode(task);
  for (const Link& link : links) addLink(link.predecessor, link.successor);
  endLoading();
}

RyLogicNode* ChartFixture::updateNode(const RecordValue& values) {
  RyDataRecordCollection& nodes =
      *project_->records().getRecordCollectionByContext(TableKind::mainData);
  const RyNode* const record =
      RecordWriter(chart()).refreshRecord(nodes, values, RecordWriter::Needs::chartObject).record;
  return record ? record->getLogicNode() : nullptr;
}

// An unknown ID is passed over silently, unlike in node().
void ChartFixture::deleteNode(TextView id) {
  if (RyLogicNode* const node = findNode(id))
    RecordWriter(chart()).deleteObjectAtLast(*node->getRecord());
}

RyLogicNode* ChartFixture::findNode(TextView id) const {
  return project_->records().getNodeByID(id);
}

RyLogicNode& ChartFixture::node(TextView id) const {
  RyLogicNode* const found = findNode(id);
  if (!found) throw std::runtime_error("there is no node " + toUtf8(id));
  return *found;
}

// An unknown ID throws, through node(); 0 means a known node without a position.
int ChartFixture::rowOf(TextView id) const {
  return chart().placement().positionOf(node(id)).value_or(0);
}

// Entry 0 is the first diagram row, whatever its number in the raster. With A and B in it and
// nothing in the next, the result starts "A+B", "". A bar without a record shows as "?".
std::vector<std::string> ChartFixture::rows() const {
  std::vector<std::string> rows(chart().rows().getNoOfDiagramRows());
  int row = chart().rows().getFirstDiagramRow();
  for (std::string& joined : rows) {
    std::vector<std::string> ids;
    for (const GfNode* const bar : chart().placement().getNodesInRow(row++)) {
      const RyNode* const record = recordOf(*bar);
      ids.push_back(record ? toUtf8(record->getIDString()) : "?");
    }
    std::ranges::sort(ids);
    for (const std::string& id : ids) joined += (joined.empty() ? "" : "+") + id;
  }
  return rows;
}

uint32_t ChartFixture::seconds(int day) const {
  // OLE dates count days from 30 December 1899, which makes 1 March 2027 day 46447; day 4 becomes
  // 46450.
  constexpr int kOleDateOfDayOne = 46447;
  return chart().getClient().DATE2Seconds(kOleDateOfDayOne + day - 1);
}

Picture ChartFixture::picture(int width, int height) const {
  // Pending calendar intervals and table rows are brought up to date first, as the picture is
  // painted directly. The view needs no real window, because it paints into the context that
  // Picture provides.
  project_->getCalendarHandler().applyPendingIntervals();
  chart().getTableHandler().makeAllRows();
  GfChartView window(chart().getGfChart());
  window.set(ViewAttr::window, kNoWindow);
  window.resize({0, 0, width, height});
  return Picture(width, height, [&](int64_t context) { window.repaintHDC(context); });
}

}  // namespace support
