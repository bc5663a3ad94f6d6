/*
 * Puts one table beside the diagram: raster columns for its cells, caption boxes in line with the
 * time scale, and a box per node whose format and highlight come from RowAppearances. A request
 * for a row enters at updateTableRowsForNode, which either lets the node await its box or goes on
 * through makeOrRenewRow and updateTableRow. Setting up runs from columns to captions to widths,
 * because widths are measured on the header box. Taking down runs from rows to captions to formats
 * to columns, because columns can go only when they are empty.
 */
#include "app/appearance/tables/table_in_chart.h"

#include <algorithm>

#include "app/appearance/formats/format_layout.h"
#include "app/appearance/formats/format_translation.h"
#include "app/appearance/tables/band_box.h"
#include "app/appearance/tables/row_appearances.h"
#include "app/appearance/tables/table.h"
#include "app/appearance/tables/tree_column.h"
#include "app/data/data_table_handler.h"
#include "app/data/record.h"
#include "app/data/relationships.h"
#include "app/grouping/group.h"
#include "app/grouping/levels/level.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/nodes/node_collections.h"
#include "app/model/chart/nodes/node_placement.h"
#include "app/model/chart/raster/chart_areas.h"
#include "app/model/chart/raster/components.h"
#include "app/model/chart/raster/diagram_rows.h"
#include "app/model/chart/update_suspension.h"
#include "app/model/document/project.h"
#include "app/model/selection/marked_field.h"
#include "app/model/selection/selection.h"
#include "app/scales/time_scale_handler.h"
#include "app/settings/client.h"
#include "app/settings/layout_attributes.h"
#include "vocabulary/format.h"
#include "wrapper/appearance.h"
#include "wrapper/chart.h"

namespace app {
namespace {

// A cell through which the attributes of its column are reached.
class ColumnCell : public Cell {
 public:
  ColumnCell(GfChart& chart, int column) : Cell(chart, column, 1) {
    set(PositionAttr::addressing, BandAddressing::column);
  }
};

// With its margins.
int widthOfTextField(const GfFormat& format, const RyFormat& settings, int index,
                     const GfBox& box) {
  const AspectOf<FieldAttr> field = format.field(getFieldNameByIndex(index));
  const int width = field.get(FieldAttr::width);
  // The measured text decides if the engine's format asks for it or if the settings name no
  // minimum width; otherwise the format's own width stands.
  const bool fitsText = width == vocabulary::FieldValue::widthOfContent ||
                        settings.getString(RyFormat::kMinFieldWidth, index).empty();
  // On a screen each letter may take part of a pixel more than it measures.
  const auto onScreen = [](int measured) { return measured + measured / 20 + 30; };
  // A text measured at 1000 gets 1000 + 50 + 30 = 1080 before the margins; a fixed width gets the
  // margins alone.
  return (fitsText ? onScreen(field.get(FieldAttr::textWidth, &box)) : width) +
         field.get(FieldAttr::leftMargin) + field.get(FieldAttr::rightMargin);
}

// In a drawn tree the row's box tells whether its group is collapsed.
void showCollapseSign(RyBandBox& box, const RyBarGroup& group) {
  // A group without level information counts as one that can't be changed, so its box notes the
  // state but shows no symbol for it.
  const bool works = group.getInfo() && group.getInfo()->getAllowInteractiveModifications();
  box.set(BoxAttr::groupState,
          group.isCollapsed() ? GroupState::notedCollapsed : GroupState::notedExpanded);
  const StateSymbolMode mode = works ? StateSymbolMode::always : StateSymbolMode::never;
  box.set(BoxAttr::expandSymbolMode, static_cast<int>(mode));
}

}  // namespace

// The number of columns is taken from the table once, and all loops and boxes here keep to it for
// as long as this lives.
InstalledTable::InstalledTable(RyTable& table, RyTablePosition side, TableTitles titles,
                               RyBarChart& chart)
    : table_(table),
      side_(side),
      chart_(chart),
      columns_(table.getNoOfColumns()),
      appearances_(std::make_unique<RowAppearances>(table, chart)) {
  setRasterColumnCount(columns_);
  if (titles != TableTitles::none) createCaptions(titles);
  sizeColumns();
  // A caption stands beside the time scale, and has no room without it.
  if (const RyScale* scale = chart.getTimeScaleHandler().getCurrRyScale()) {
    positionTableBox(TableBox::header, scale->hasRibbonAt(ScalePlace::top));
    positionTableBox(TableBox::footer, scale->hasRibbonAt(ScalePlace::bottom));
  }
}

// When the whole chart is being destroyed, the boxes of rows and the columns are left to it;
// captions and formats are released in either case.
InstalledTable::~InstalledTable() {
  // Rows that a chart takes along at its end still use their formats, which the engine then keeps.
  const QuietErrors quiet(chart_.getClient());
  const bool chartStays = !chart_.state().destroying;
  if (chartStays) {
    for (RyLogicNode* node : getNodesWithRows()) node->removeBandBox(side_, chart_);
    if (hasAwaitedRows_) {  // another table must not make them
      // A node that only awaits its box need not be in nodes_, which gains entries in
      // makeOrRenewRow alone, so every node of the chart is asked.
      for (RyLogicNode* node : chart_.nodes().getAllNodes()) node->removeBandBox(side_, chart_);
    }
  }
  header_.reset();
  footer_.reset();
  appearances_.reset();
  formerAppearances_.reset();
  if (chartStays) setRasterColumnCount(0);
}

// Columns

int InstalledTable::getRasterColumn(int column) const {
  // Raster columns count from 1. With the diagram in column 4, columns 0 to 2 of a left table are
  // 1 to 3, and column 0 of a right table is 5.
  return (side_ == RyTablePosition::left ? 0 : chart_.rows().getDiagramColumn()) + column + 1;
}

// On the left all that precedes the diagram counts: 3 columns if it is in column 4. On the right
// the engine is asked for its last column, so 6 gives 6 - 4 = 2.
int InstalledTable::countRasterColumns() const {
  const int diagram = chart_.rows().getDiagramColumn();
  if (side_ == RyTablePosition::left) return diagram - 1;
  Cell last(chart_.getGfChart(), diagram, 1);
  const QuietErrors quiet(chart_.getClient());
  chart_.getGfChart().getNextRasterPosition(nullptr, BandSearch::columns, Placement::atEnd, last);
  return std::max(last.column() - diagram, 0);
}

// Columns come and go at the outer edge, since the scale of a histogram stands in the one that is
// next to the diagram. Without a table that one stays, as narrow as in a chart that never had one.
void InstalledTable::setRasterColumnCount(int count) {
  GfChart& chart = chart_.getGfChart();
  const int present = countRasterColumns();
  for (int column = present; column < count; ++column) {
    // The columns are made before any box stands in them, and must also outlast the removal of
    // their last box, or the count would no longer agree with columns_.
    GfColumnBand(chart, side_ == RyTablePosition::left ? Placement::atStart : Placement::atEnd)
        .set(BandAttr::deleteEmptiedColumn, false);
  }
  if (present <= count) return;
  const CellRect surplus(chart, {getRasterColumn(count), 1}, {getRasterColumn(present - 1), 1});
  chart.deleteEmptyBands(EmptyBands::columns, &surplus);
  // Only empty columns are deleted, so the count is taken again to see whether one has stayed.
  if (countRasterColumns() > count) setColumnWidth(count, ChartAreas::kLeastScaleColumnWidth);
}

// The column is not checked against columns_, since setRasterColumnCount passes its count as the
// index: from the constructor of a table with 3 columns that is 3, one past the last. Negative
// widths become 0.
void InstalledTable::setColumnWidth(int column, int width) {
  GfChart& chart = chart_.getGfChart();
  chart.band(ColumnCell(chart, getRasterColumn(column)))
      .set(BandAttr::columnWidth, std::max(width, 0));
}

int InstalledTable::getColumnWidthFromChart(int column) const {
  if (column < 0 || column >= columns_) return 0;
  GfChart& chart = chart_.getGfChart();
  return chart.band(ColumnCell(chart, getRasterColumn(column))).get(BandAttr::columnWidth);
}

// The engine could fit the columns to the caption itself, but not while its layout is suspended.
void InstalledTable::sizeColumns() {
  // Stored widths apply unless the table is to start with defaults, which are worked out from the
  // caption's fields.
  if (!table_.evaluateYesNoString(RyTable::kStartWithDefaults)) {
    for (int column = 0; column < columns_; ++column) updateColumnWidth(column);
    return;
  }
  const RyFormat& caption = *table_.getStandardCaptionFormat();
  const std::optional<FormatLayout> layout = FormatLayout::parse(caption.getLayoutString());
  std::vector<int> widths(columns_);
  for (int field = 0; field < caption.getNoOfFields(); ++field) {
    // Several fields may lie above each other in one grid column, and the widest decides: 800 and
    // 1200 give 1200. Without a readable layout, field n stands for column n. A column that no
    // field reaches ends up with width 0.
    const int column = layout ? layout->getGridPosition(field).column : field;
    if (column >= columns_) continue;
    const bool isShownText = header_ && caption.getFieldType(field) == FormatFieldType::text;
    widths[column] = std::max(
        widths[column], isShownText ? widthOfTextField(*captionFormat_, caption, field, *header_)
                                    : caption.getInt(RyFormat::kMinFieldWidth, field));
  }
  for (int column = 0; column < columns_; ++column) setColumnWidth(column, widths[column]);
}

void InstalledTable::updateColumnWidth(int column) {
  if (column >= 0 && column < columns_) {
    setColumnWidth(column, table_.getInteractiveColumnWidth(column));
  }
}

void InstalledTable::readColumnWidthsFromChart() {
  for (int column = 0; column < columns_; ++column) {
    table_.setInteractiveColumnWidth(column, getColumnWidthFromChart(column));
  }
}

int InstalledTable::optimizeColumnWidth(int column) {
  GfChart& chart = chart_.getGfChart();
  Cell last(chart, 1, 1);
  chart.getNextRasterPosition(nullptr, BandSearch::allRows, Placement::atEnd, last);
  const CellRect cells(chart, {getRasterColumn(column), 1}, {getRasterColumn(column), last.row()});
  setColumnWidth(column, 0);  // fitting only widens
  chart.band(cells).set(BandAttr::columnWidth, BandSize::fitAllCells);
  // The fitted width exists only in the chart; the table's stored width is left as it was, and
  // keeping the new one is up to the caller.
  return getColumnWidthFromChart(column);
}

// Captions

void InstalledTable::createCaptions(TableTitles titles) {
  GfChart& chart = chart_.getGfChart();
  // One format and one highlight serve both caption boxes, so updateCaption reaches the two at
  // once.
  captionFormat_ = std::make_unique<GfTableFormat>(chart);
  captionHighlight_ = std::make_unique<GfHighlight>(chart);
  clearTableHighlight(*captionHighlight_);
  // For a table whose own caption names no colour.
  if (const Text& color = chart_.getLayoutAttributesData().getBarListTitleColor(); !color.empty()) {
    // This comes before updateCaption, so that a colour of the table's own can still replace it.
    captionHighlight_->set(HighlightAttr::patternBackgroundColor,
                           chart_.getClient().getColorIndex(color));
  }
  updateCaption();

  const auto makeBox = [&] {
    auto box = std::make_unique<GfBandBox>(chart);
    box->set(BoxAttr::format, captionFormat_.get());
    box->set(BoxAttr::addHilite, captionHighlight_.get());
    return box;
  };
  // The header is made even if the titles ask only for the bottom one, because sizeColumns
  // measures the caption's texts on it.
  header_ = makeBox();
  if (has(titles, TableTitles::bottom)) footer_ = makeBox();
}

void InstalledTable::updateCaption() {
  const RyHighlight* highlight = table_.getStandardCaptionHighlight();
  const RyFormat* format = table_.getFormatOf(highlight);
  if (!captionFormat_ || !format) return;
  const HiddenErrorMessages hidden(chart_.getClient());
  const FormatLayoutSuspension suspension(*captionFormat_);
  modifyGfFormat(chart_.context(), *captionFormat_, *format, kAllSlots, {.frame = highlight});
  modifyGfHighlight(chart_.getClient(), *captionHighlight_, *highlight);
  // The conversion works on the texts that modifyGfFormat has just set, so it has to follow it.
  chart_.getProject().getDataTableHandler().convertFormatFieldTexts(*captionFormat_,
                                                                    FieldConversion::toNames);
}

GfBandBox* InstalledTable::getTableBox(TableBox which) const {
  return which == TableBox::header ? header_.get() : footer_.get();
}

// A placed box is first taken out of the chart and then placed anew, so hiding is just an early
// return. It also stays out while the chart lacks the title component or that has no area.
void InstalledTable::positionTableBox(TableBox which, bool shown) {
  GfBandBox* box = getTableBox(which);
  if (!box) return;
  if (box->get(BoxAttr::isPlaced)) box->set(BoxAttr::placeAt, nullptr);
  const TableComponents components = componentsOfTable(side_);
  const RyBarChartComponent title =
      which == TableBox::header ? components.title : components.bottomTitle;
  if (!shown || !chart_.components().hasComponent(title)) return;
  if (const std::optional<CellArea> area = chart_.areas().getComponentArea(title)) {
    placeInRow(*box, area->first.row);
  }
}

// The engine draws and finds a box only within the columns that it spans.
void InstalledTable::placeInRow(GfBox& box, int row) const {
  const int first = getRasterColumn(0);
  Cell cell(chart_.getGfChart(), first, row);
  box.set(BoxAttr::placeAt, &cell);
  // Three columns that begin at raster column 5 end at 5 + 3 - 1 = 7.
  cell.moveTo(first + columns_ - 1, row);
  box.set(BoxAttr::extendTo, &cell);
}

// Rows

void InstalledTable::updateTableRowsForNode(RyLogicNode& node, std::optional<int> row,
                                            RowLook look) {
  // Without groups, a node that has a row has its bar there.
  const auto hasBar = [&] {
    return (row && !chart_.isGrouped()) || chart_.placement().isNodeShown(node);
  };
  // Waiting is only for a node that has no box yet, has a bar in the chart and passes canAwaitRow.
  // In every other case the box is made or renewed at once.
  if (node.getBandBox(side_) || !hasBar() || !canAwaitRow(node))
    return makeOrRenewRow(node, row, look);
  updateTreeValues(chart_, table_, node);
  // The given row is not kept: makeAwaitedRow asks for the node's position when the box is made,
  // by which time it may have moved.
  node.awaitBandBox(side_);
  hasAwaitedRows_ = true;
  chart_.updates().updatePanes(PaneUpdate::rows);
}

// The title row of a group would be empty without its box.
bool InstalledTable::canAwaitRow(RyLogicNode& node) {
  if (node.getHeadedGroup()) return false;
  const std::optional<int> height = appearances_->fixedHeightFor(node);
  // The height must be known beforehand and be less than that of a bar's row. If that is 500, a
  // row of 499 can wait, while one of 500, or one without a fixed height, gets its box now.
  return height && *height < chart_.getLayoutAttributesData().getBarRowHeight();
}

void InstalledTable::makeAwaitedRow(RyLogicNode& node) {
  // Nodes that await nothing pass through unchanged, so makeAllAwaitedRows can hand over every
  // node without sorting them first.
  if (!node.awaitsBandBox(side_)) return;
  makeOrRenewRow(node, chart_.placement().positionOf(node), RowLook::renewed);
}

void InstalledTable::makeAllAwaitedRows() {
  if (!hasAwaitedRows_) return;
  for (RyLogicNode* const node : chart_.nodes().getAllNodes()) makeAwaitedRow(*node);
  hasAwaitedRows_ = false;
}

void InstalledTable::makeOrRenewRow(RyLogicNode& node, std::optional<int> row, RowLook look) {
  // Asked before provideBandBox, while the node still awaits its box. A box that exists already
  // and is given no row keeps its place.
  if (!row && node.awaitsBandBox(side_)) row = chart_.placement().positionOf(node);
  GfChart& chart = chart_.getGfChart();
  bool isNew = false;
  RyBandBox& box = node.provideBandBox(side_, chart, &isNew);
  if (isNew) chart_.selection().markNewRow(box);
  // A node may be created at the address of one that is gone. The watched pointer no longer
  // matches then, and the newcomer gets its own arrival number instead of the old one's place in
  // the order.
  if (Shown& shown = nodes_[&node]; shown.node.get() != &node) shown = {&node, ++arrivals_};
  node.shareDataRecords(box);
  // A new box has no format yet, so it is filled even when the look is to be kept.
  if (look == RowLook::renewed || !box.get(BoxAttr::format)) updateTableRow(node, box);
  if (isNew) chart_.markedField().markInNewRow(box);

  if (row) placeInRow(box, *row);
  chart.update(&box);
}

void InstalledTable::updateTableRow(RyLogicNode& node, RyBandBox& box) {
  updateTreeValues(chart_, table_, node);
  if (const RyBarGroup* const group = node.getHeadedGroup()) showCollapseSign(box, *group);
  const RowAppearance appearance = appearances_->provideFor(node);
  if (box.get(BoxAttr::format) != appearance.format) box.set(BoxAttr::format, appearance.format);
  box.set(BoxAttr::replaceHilites, appearance.shared.getGfHighlight());
}

void InstalledTable::removeRow(RyLogicNode& node) {
  // Box and entry go together here; entries that lose their box in another way stay until
  // getNodesWithRows drops them.
  node.removeBandBox(side_, chart_);
  nodes_.erase(&node);
}

std::vector<RyLogicNode*> InstalledTable::getNodesWithRows() {
  // The watched pointer is used and not the key, which may be the address of a node that no longer
  // exists.
  std::erase_if(nodes_, [this](const auto& entry) {
    const RyLogicNode* node = entry.second.node.get();
    return !node || !node->getBandBox(side_) || !node->getBandBox(side_)->get(BoxAttr::format);
  });
  // The map has no order of its own, so the arrival numbers restore it. The result is a separate
  // vector, and callers may change nodes_ while they go through it.
  std::vector<const Shown*> shown;
  for (const auto& [key, entry] : nodes_) shown.push_back(&entry);
  std::ranges::sort(shown, {}, &Shown::arrival);
  std::vector<RyLogicNode*> nodes;
  for (const Shown* entry : shown) nodes.push_back(entry->node.get());
  return nodes;
}

void InstalledTable::releaseUnusedCopies() { appearances_->releaseUnusedCopies(); }

void InstalledTable::swapRowBuffers() {
  // Boxes go on using the former formats until they are renewed. A second swap before
  // releaseOtherBuffer would drop those that are still in use.
  formerAppearances_ =
      std::exchange(appearances_, std::make_unique<RowAppearances>(table_, chart_));
}

void InstalledTable::releaseOtherBuffer() { formerAppearances_.reset(); }

void InstalledTable::renewRows() {
  swapRowBuffers();
  for (RyLogicNode* node : getNodesWithRows()) {
    updateTableRowsForNode(*node, {}, RowLook::renewed);
  }
  for (RyLogicNode* node : chart_.nodes().getAllNodes()) {
    // With the new formats a waiting row may have lost its fixed height or grown too high to wait;
    // going through the same choice again makes its box in that case.
    if (node->awaitsBandBox(side_)) updateTableRowsForNode(*node, {}, RowLook::renewed);
  }
  releaseOtherBuffer();
}

}  // namespace app
