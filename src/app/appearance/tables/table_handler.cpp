/*
 * Decides which table stands on each side of a chart, puts it there, keeps its rows current and
 * stores the choice. The current table of a side is known only by name, while the installed one is
 * found by asking the tables, so the two can differ until updateTable brings them together. That
 * call installs or removes the table according to the chart's components and then fills it row by
 * row. Changes to single nodes go straight to the installed tables. When reading, the names come
 * before the tables and are completed once the tables are there.
 */
#include "app/appearance/tables/table_handler.h"

#include <algorithm>

#include "app/appearance/tables/band_box.h"
#include "app/base/configuration/ini_file.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/nodes/node_collections.h"
#include "app/model/chart/nodes/node_placement.h"
#include "app/model/chart/raster/cells.h"
#include "app/model/chart/raster/components.h"
#include "app/model/chart/raster/diagram_rows.h"
#include "app/model/chart/update_suspension.h"
#include "app/model/document/project.h"
#include "app/model/selection/selection.h"
#include "app/settings/global_data.h"
#include "app/settings/layout_attributes.h"

namespace app {
namespace {

constexpr TextView kTableSection = u"Table";
// In the order of currentNames_: the left side, then the right.
constexpr TextView kCurrentNameKeys[] = {u"CurrentTableName", u"CurrentRightTableName"};

// Counts up from 1 and stops at the first missing number, so sections 1, 2 and 4 lead to two
// renamings. A section that already has the new name is deleted first to make room.
void renameNumberedSections(KlBAIniFile& ini, TextView oldBase, TextView newBase) {
  for (int number = 1; ini.existsSection(numberedSection(oldBase, number)); ++number) {
    ini.deleteSection(numberedSection(newBase, number));
    ini.renameSection(numberedSection(oldBase, number), numberedSection(newBase, number));
  }
}

}  // namespace

RyTableHandler::RyTableHandler(RyBarChart& chart)
    : ElementHandler({.type = ElementType::table, .baseName = kTableSection, .registers = true},
                     &chart.getGlobalDataHolder()),
      chart_(chart) {}

// The current tables

const Text& RyTableHandler::getCurrentTableName(RyTablePosition side) const {
  // The caller gets a reference, so the empty text has to outlive the call; it is never destroyed.
  static const Text& none = *new Text;
  return side == RyTablePosition::none ? none : currentNames_[static_cast<int>(side)];
}

void RyTableHandler::setCurrentTableName(RyTablePosition side, TextView name) {
  if (side != RyTablePosition::none) currentNames_[static_cast<int>(side)] = name;
}

// A table counts as essential while either side names it as its current one.
bool RyTableHandler::isEssentialElement(TextView name) const {
  return std::ranges::count(currentNames_, name) > 0;
}

void RyTableHandler::createTableSection(RyTablePosition side) {
  const Components& components = chart_.components();
  const TableComponents parts = componentsOfTable(side);
  // The chart's components decide: without the body there is no table on this side, whatever its
  // current name says.
  if (!components.hasComponent(parts.body)) {
    removeTableFromChart(side);
    return;
  }
  TableTitles titles = TableTitles::none;
  if (components.hasComponent(parts.title)) titles |= TableTitles::top;
  if (components.hasComponent(parts.bottomTitle)) titles |= TableTitles::bottom;
  installTable(side, titles);
}

// Answers false when no table is installed on this side. The buffers are swapped before the first
// row and the other one is released only after the last, so it is still there while the rows are
// renewed.
bool RyTableHandler::fillTable(RyTablePosition side) {
  InstalledTable* const table = installedAt(side);
  if (!table) return false;
  chart_.updates().whileSuspended([&] {
    table->swapRowBuffers();
    for (int row = chart_.rows().getFirstDiagramRow(), end = chart_.rows().getFirstFreeRow();
         row < end; ++row) {
      // A diagram row can have several owners, and each gets its own call for that row.
      for (RyLogicNode* const node : chart_.placement().getOwnersOfRow(row)) {
        table->updateTableRowsForNode(*node, row, RowLook::renewed);
      }
    }
    table->releaseOtherBuffer();
    chart_.selection().refreshMarks();
  });
  return true;
}

void RyTableHandler::updateTable(RyTablePosition side) {
  // When the update is deferred, nothing happens now. There is one flag for each side, so the
  // sides can be deferred independently.
  if (chart_.updates().defer(side == RyTablePosition::left ? Update::leftTable
                                                           : Update::rightTable))
    return;
  // fillTable suspends updates once more inside this, so suspensions have to nest.
  chart_.updates().whileSuspended([&] {
    createTableSection(side);
    fillTable(side);
    chart_.updates().updatePanes(PaneUpdate::tables);
  });
}

void RyTableHandler::showTable(RyTablePosition side, bool shown) {
  Components& components = chart_.components();
  // Sets the component in the chart and records the same switch in the layout attributes, so that
  // the two agree.
  const auto show = [&](RyBarChartComponent component, bool on) {
    components.setComponent(component, on);
    chart_.getLayoutAttributesData().setBarComponentSwitch(component, on);
  };
  const auto [title, body, bottomTitle] = componentsOfTable(side);
  if (components.hasComponent(body) == shown) return;
  show(body, shown);
  // A title needs its time scale: with only the upper one shown, the table gets a top title and no
  // bottom title. Hiding the table switches both off.
  show(title, shown && components.hasComponent(RyBarChartComponent::TimeScale));
  show(bottomTitle, shown && components.hasComponent(RyBarChartComponent::BottomTimeScale));
  updateTable(side);
}

// False when the side has no current table or already shows it. Otherwise whatever table stands
// there has to leave first, as a side holds one at a time.
bool RyTableHandler::installTable(RyTablePosition side, TableTitles titles) {
  RyTable* current = getCurrentTable(side);
  if (!current || current->isTableInstalled(side)) return false;
  removeTableFromChart(side);
  return current->installTable(side, titles, chart_);
}

// Asks all tables, not just the current one: after a switch, the table still standing there is no
// longer the current one.
bool RyTableHandler::removeTableFromChart(RyTablePosition side) {
  for (RyTable& table : *this) {
    if (table.removeTableFromChart(side)) return true;
  }
  return false;
}

InstalledTable* RyTableHandler::installedAt(RyTablePosition side) const {
  for (const RyTable& table : *this) {
    if (InstalledTable* installed = table.installedAt(side)) return installed;
  }
  return nullptr;
}

// Visits up to two installations. A table that stands on both sides is visited twice, once for
// each.
void RyTableHandler::forEachInstalled(const auto& visit) const {
  for (const RyTablePosition side : kTablePositions) {
    if (InstalledTable* installed = installedAt(side)) visit(*installed);
  }
}

// Goes by the chart's components and not by the installation, so it can already be true before the
// table is installed.
bool RyTableHandler::getTableIsVisible(RyTablePosition side) const {
  return getCurrentTable(side) && chart_.components().hasComponent(componentsOfTable(side).body);
}

void RyTableHandler::positionTableBoxes(TableBox which, bool shown) {
  forEachInstalled([&](InstalledTable& table) { table.positionTableBox(which, shown); });
}

void RyTableHandler::switchTable(RyTablePosition side, const RyTable& table) {
  // The name has to be set before the update, because installTable looks up the current table by
  // it and then removes the old one.
  setCurrentTableName(side, table.getName());
  noteChange();
  updateTable(side);
}

void RyTableHandler::updateTable(const RyTable& table) {
  updateCaptions(table);
  for (const RyTablePosition side : kTablePositions) {
    if (table.isTableInstalled(side)) updateTable(side);
  }
}

void RyTableHandler::updateCaptions(const RyTable& table) {
  for (const RyTablePosition side : kTablePositions) {
    if (InstalledTable* installed = table.installedAt(side)) installed->updateCaption();
  }
  chart_.updates().updatePanes(PaneUpdate::tables);
}

// The width belongs to the table and not to a side, so a table on both sides has the column
// updated in both places.
void RyTableHandler::setInteractiveColumnWidth(RyTable& table, int column, int width) {
  table.setInteractiveColumnWidth(column, width);
  noteInteractiveChange();
  chart_.updates().holdLayoutIfSuspended();
  for (const RyTablePosition side : kTablePositions) {
    if (InstalledTable* installed = table.installedAt(side)) installed->updateColumnWidth(column);
  }
  chart_.updates().updatePanes(PaneUpdate::tables);
}

void RyTableHandler::optimizeColumnWidth(RyTablePosition side, int column) {
  RyTable* table = getCurrentTable(side);
  InstalledTable* installed = table ? table->installedAt(side) : nullptr;
  if (!installed || column < 0 || column >= installed->getNoOfColumns()) return;
  // Rows that are still awaited are made first, so that they exist when the best width is
  // determined.
  makeAllRows();
  setInteractiveColumnWidth(*table, column, installed->optimizeColumnWidth(column));
}

void RyTableHandler::createLevelAppearances(RyTablePosition side, int level) {
  RyTable* table = getCurrentTable(side);
  if (!table) return;
  // Both calls are made before either result is tested; joined by || the second would be skipped
  // whenever the first succeeds.
  const bool expanded = table->createLevelAppearance(level, RyTable::GroupRows::expanded);
  const bool collapsed = table->createLevelAppearance(level, RyTable::GroupRows::collapsed);
  if (!expanded && !collapsed) return;
  // Written at once, but only when at least one appearance is new.
  KlBAIniFile ini(*getGlobalDataHolder());
  writeElement(ini, *table);
  updateTable(*table);
}

// Rows

void RyTableHandler::updateTableRows(RyLogicNode& node, std::optional<int> row, RowLook look) {
  forEachInstalled([&](InstalledTable& table) { table.updateTableRowsForNode(node, row, look); });
}

void RyTableHandler::releaseUnusedCopies() {
  forEachInstalled([](InstalledTable& table) { table.releaseUnusedCopies(); });
}

RyBandBox* RyTableHandler::getRowOf(RyLogicNode& node, RyTablePosition side) {
  // An awaited row is made first, so a node isn't reported as having no box just because its row
  // was put off.
  if (InstalledTable* const table = installedAt(side)) table->makeAwaitedRow(node);
  return node.getBandBox(side);
}

void RyTableHandler::makeAwaitedRows(int first, int last) {
  // Spares the walk over the nodes when no installed table has anything outstanding.
  if (!hasAwaitedRows()) return;
  for (RyLogicNode* const node : chart_.placement().getOwnersOfRows(first, last))
    forEachInstalled([&](InstalledTable& table) { table.makeAwaitedRow(*node); });
}

void RyTableHandler::makeAllRows() {
  if (!hasAwaitedRows()) return;
  chart_.updates().whileSuspended(
      [this] { forEachInstalled([](InstalledTable& table) { table.makeAllAwaitedRows(); }); });
}

bool RyTableHandler::hasAwaitedRows() const {
  bool some = false;
  forEachInstalled([&](const InstalledTable& table) { some |= table.hasAwaitedRows(); });
  return some;
}

void RyTableHandler::updateTableRowsForNode(RyLogicNode& node) {
  const RyBandBox* box = node.getAnyBandBox();
  const bool isPlaced = box && box->get(BoxAttr::isPlaced);
  const auto isAwaited = [&](RyTablePosition side) { return node.awaitsBandBox(side); };
  // A node that has no placed box and awaits none has no row to renew.
  if (isPlaced || std::ranges::any_of(kTablePositions, isAwaited)) {
    updateTableRows(node, {}, RowLook::renewed);
  }
}

void RyTableHandler::removeNodeFromTables(RyLogicNode& node) {
  forEachInstalled([&](InstalledTable& table) { table.removeRow(node); });
}

void RyTableHandler::update() {
  chart_.updates().whileSuspended(
      [this] { forEachInstalled([](InstalledTable& table) { table.renewRows(); }); });
}

// The configuration

bool RyTableHandler::refersToField(int field) const {
  // A field also matters when its text may take more lines than its usual number. Both numbers
  // default to 1, so a column with neither set doesn't count, while a maximum of 3 against 1 does.
  const auto mayStretchRow = [&](const RyFormat& format) {
    const std::vector<Text> fields = format.getItems(RyFormat::kFields);
    for (int column = 0; column < std::ssize(fields); ++column) {
      if (toInt(fields[column]) == field &&
          format.getIntWithDefault(RyFormat::kFieldMaxNoOfLines, column, 1) >
              format.getIntWithDefault(RyFormat::kFieldNoOfLines, column, 1))
        return true;
    }
    return false;
  };
  return std::ranges::any_of(*this, [&](const RyTable& table) {
    return table.highlights().refersToField(field) ||
           std::ranges::any_of(table.formats(), [&](const RyFormat& format) {
             return format.refersToField(field, RyFormat::kFields) || mayStretchRow(format);
           });
  });
}

std::unique_ptr<RyAttribute> RyTableHandler::newElement() const {
  return std::make_unique<RyTable>(chart_.getInterface(),
                                   chart_.getProject().getDataTableHandler());
}

bool RyTableHandler::initializeDefaultElement(RyAttribute& element) {
  element.setDefaults();
  // Both sides start with the default table.
  currentNames_.fill(element.getName());
  return true;
}

// Older configurations have one table, and no section for it.
void RyTableHandler::beforeReadElements(KlBAIniFile& ini) {
  const Text first = getElementSectionName(0);
  // Converts only if the table's own section is missing and both a first highlight and a first
  // format are there. The renamed sections keep their numbers.
  if (ini.isInMemory() && !ini.existsSection(first) && ini.existsSection(u"BAR_HIGHLIGHT_1") &&
      ini.existsSection(u"BAR_FORMAT_1")) {
    renameNumberedSections(ini, u"BAR_HIGHLIGHT", first + u"_Highlight");
    renameNumberedSections(ini, u"BAR_FORMAT", first + u"_Format");
    ini.setSection(first);
    ini.writeString(u"TableName", kStandardName);
    currentNames_.fill(Text(kStandardName));
    // The names have to go into the configuration as well, since the loop below reads them back
    // from there and overwrites currentNames_.
    writeCurrentTableNames(ini);
  }
  ini.setSection(kTableSection);
  for (std::size_t i = 0; i < currentNames_.size(); ++i) {
    currentNames_[i] = ini.readString(kCurrentNameKeys[i]);
  }
}

void RyTableHandler::afterReadElements() {
  // Normalizing waits until all tables are read.
  for (RyTable& table : *this) table.normalize();
  auto& [left, right] = currentNames_;
  // The left name is settled first because the right side may take it over. Needs at least one
  // table. A right name that is empty or belongs to no table is replaced by the left one.
  if (left.empty()) left = at(0)->getName();
  if (!find(right)) right = left;
}

void RyTableHandler::writeCurrentTableNames(KlBAIniFile& ini) {
  ini.setSection(kTableSection);
  for (std::size_t i = 0; i < currentNames_.size(); ++i) {
    ini.writeString(kCurrentNameKeys[i], currentNames_[i]);
  }
  noteChange();
}

void RyTableHandler::writeSettings(KlBAIniFile& ini) {
  writeCurrentTableNames(ini);
  ElementHandler::writeSettings(ini);
}

void RyTableHandler::writeInteractiveSettings(KlBAIniFile& ini) {
  for (RyTable& table : *this) {
    // Only modified tables that are current on some side are stored here.
    if (!isEssentialElement(table.getName()) || !table.isModified()) continue;
    const Text section = getElementSectionName(indexOf(table));
    // The widths of a table that was never stored would not be read again.
    ini.existsSection(section) ? table.writeInteractiveSettings(ini, section)
                               : writeElement(ini, table);
  }
}

}  // namespace app
