/*
 * Carries out what a chart does as a whole: bands and rows, nodes and links, files and printing.
 * Methods turn wrappers into handles, call the engine, and turn the handles that come back into
 * wrappers again. Many queries drop the result code and return what their variables started with
 * if the call fails, while actions mostly return the code. Links are routed or removed only in
 * kinds of chart that route them, and this kind is read once and then remembered in kind_. Objects
 * that come from a file are wrapped after loading and kept in loaded_.
 */
#include "wrapper/chart.h"

#include <algorithm>
#include <iterator>

#include "api/typed/links.h"
#include "api/typed/nodes.h"
#include "api/typed/rows.h"
#include "wrapper/appearance.h"
#include "wrapper/collections.h"
#include "wrapper/core/family.h"
#include "wrapper/loading.h"
#include "wrapper/nodes.h"
#include "wrapper/places.h"
#include "wrapper/printing.h"
#include "wrapper/project.h"

namespace wrapper {
namespace {

constexpr Family kCharts{ObjectType::chart, ycCreateChart, ycDeleteChart, ycSetChartAttr,
                         ycGetChartAttr};
constexpr Family kBands{.set = ycSetBandAttr, .get = ycGetBandAttr};

// Stands for a whole row by its cell in column 1, for calls that want a position rather than a
// number.
struct RowCell : GfCellPosition {
  RowCell(GfChart& chart, int row) : GfCellPosition(chart) { setViaBandNumbers(1, row); }
};

BandSearch searchFor(BandKind kind) { return static_cast<BandSearch>(kind); }  // they count alike

}  // namespace

GfChart::GfChart(GfProject& project, ChartKind kind) : Typed(kCharts, project, int32_t(kind)) {}
GfChart::GfChart(GfClient& client, Handle handle)
    : Typed(kCharts, client, handle, Ownership::refers) {}
GfChart::~GfChart() = default;

int GfChart::update(const GfObject* objects) {
  // Refuses an object without a handle, which would otherwise be passed on as 0 and look like no
  // particular object at all.
  if (objects && objects->getHandle() == 0) return Result::wrongObject;
  return call(ycUpdateChart, getHandle(), handleOf(objects));
}

// Bands

int GfChart::insertBand(BandKind kind, Placement placement, const GfPosition* reference) {
  return call(ycInsertBand, getHandle(), int32_t(kind), int32_t(placement), handleOf(reference));
}

// Without an address the whole chart is searched. The count stays 0 if the call fails without
// setting it.
int32_t GfChart::deleteEmptyBands(EmptyBands which, const GfObject* address) {
  int32_t count = 0;
  call(ycDeleteEmptyBands, handleOf(address ? address : this), int32_t(which), &count);
  return count;
}

AspectOf<BandAttr> GfChart::band(const GfObject& address) const {
  return {address, {.family = &kBands}};
}

int GfChart::insertRows(int below, int count) {
  int32_t inserted = 0;
  call(api::insertRows, getHandle(), below, count, &inserted);
  return inserted;
}

// Spans a rectangle of cells from the first row to the last, both included: first 5 and count 3
// give rows 5 to 7, as 5 + 3 − 1 = 7. It expects a count of at least 1.
int GfChart::deleteEmptyRows(int first, int count) {
  GfRect rows(*this, RectKind::cells);
  rows.setPositions(RowCell(*this, first), RowCell(*this, first + count - 1));
  return deleteEmptyBands(EmptyBands::rows, &rows);
}

void GfChart::moveRows(std::span<const int> rows, int above) {
  call(api::moveRows, getHandle(), rows, above);
}

// Entry i of the answer belongs to node i, so the nodes must not be null. The answer is sized by
// the nodes before it is filled; if fewer spans are found, the rest keep their initial values. The
// engine must not find more than there are nodes.
std::vector<BarSpan> GfChart::getBarSpans(std::span<GfNode* const> nodes) const {
  std::vector<Handle> handles;
  handles.reserve(nodes.size());
  for (const GfNode* const node : nodes) handles.push_back(node->getHandle());
  std::vector<api::BarSpan> found;
  call(api::getSpansOf, getHandle(), handles, &found);
  std::vector<BarSpan> spans(nodes.size());
  std::ranges::transform(found, spans.begin(), [](const api::BarSpan& span) {
    return BarSpan{span.start, span.end, span.hasDuration};
  });
  return spans;
}

BandNumbers GfChart::getLastBands() const {
  BandNumbers last;
  call(api::getLastBands, getHandle(), &last.column, &last.row);
  return last;
}

GfChart::Corners GfChart::getCorners(BandNumbers first, BandNumbers last) const {
  api::Corners found{};
  const api::CellRange cells{first.column, first.row, last.column, last.row};
  call(api::getCornersOf, getHandle(), cells, &found);
  return {{found.left, found.top}, {found.right, found.bottom}};
}

// Handles without a GfNode wrapper are left out, so there can be fewer nodes than the rows hold.
// The order of the engine is kept.
std::vector<GfNode*> GfChart::getNodesInRows(int first, int last) const {
  std::vector<Handle> handles;
  call(api::getNodesInRows, getHandle(), first, last, &handles);
  std::vector<GfNode*> nodes;
  nodes.reserve(handles.size());
  for (const Handle handle : handles) {
    if (auto* const node = wrapperOf<GfNode>(handle)) nodes.push_back(node);
  }
  return nodes;
}

std::vector<GfChart::PlacedBar> GfChart::getBarsInRow(int row, int32_t from, int32_t to) const {
  std::vector<api::PlacedBar> found;
  call(api::getBarsInRow, getHandle(), row, from, to, &found);
  std::vector<PlacedBar> bars;
  // The names bind to the members of api::PlacedBar by position, so they have to follow its order.
  for (const auto& [handle, left, top, right, bottom] : found) {
    if (auto* const node = wrapperOf<GfNode>(handle))
      bars.push_back({node, {left, top}, {right, bottom}});
  }
  return bars;
}

void GfChart::setRowShape(int first, int count, const RowShape& shape) {
  call(api::setRowShape, getHandle(), first, count, shape);
}

void GfChart::setRowLines(int first, int count, const RowLines& lines) {
  call(api::setRowLines, getHandle(), first, count, lines);
}

void GfChart::setRowLook(int row, const RowLook& look) {
  call(api::setRowLook, getHandle(), row, look);
}

void GfChart::setRowOverlay(int first, int count, const GfHighlight& highlight) {
  call(api::setRowOverlay, getHandle(), first, count, highlight.getHandle());
}

int GfChart::getNextRasterPosition(const GfPosition* from, BandSearch bands, Placement step,
                                   GfPosition& target) const {
  return call(ycGetNextRasterPosition, handleOf(from), int32_t(bands), int32_t(step),
              target.getHandle());
}

// Any packing other than unpack is written as packAndCompare, and the state is read only
// afterwards, since it tells how that packing went. Unpacking needs no question: the answer is
// unpacked.
PackingState GfChart::optimizeBand(const GfPosition& row, RowPacking packing) {
  const bool packs = packing != RowPacking::unpack;
  band(row).set(BandAttr::packRow, packs ? RowPacking::packAndCompare : packing);
  return packs ? band(row).get(BandAttr::packingState) : PackingState::unpacked;
}

// After inserting, looks for the new band by taking one step from the reference in the direction
// of the placement. A row inserted right behind row 4, for instance, is the next one from there,
// row 5. If the insertion fails, position_ stays as it was constructed.
GfBand::GfBand(GfChart& chart, BandKind kind, Placement placement, const GfPosition* reference)
    : Typed(position_, {.family = &kBands}), position_(chart) {
  if (chart.insertBand(kind, placement, reference) != Result::ok) return;
  chart.getNextRasterPosition(reference, searchFor(kind), placement, position_);
}

// Nodes and links

int GfChart::removeNode(const GfObject& nodes) {
  return call(ycRemoveNode, getHandle(), nodes.getHandle());
}

// The kind is asked for on the first call only, so later calls cost nothing; this relies on a
// chart keeping its kind.
bool GfChart::routesLinks() const {
  if (!kind_) kind_ = get(ChartAttr::kind);
  return kind_ != ChartKind::tree && kind_ != ChartKind::parent;
}

// In a chart that does not route links this succeeds without doing anything, so callers need not
// tell the kinds apart.
int GfChart::routeLink(const GfObject& links, const GfPosition* through) {
  if (!routesLinks()) return Result::ok;
  return call(ycRouteLink, getHandle(), links.getHandle(), handleOf(through));
}

void GfChart::settleLinks() { call(api::settleLinks, getHandle()); }

int GfChart::insertGraphicNode(const GfObject* reference, NetPlace place, const GfObject& node) {
  return call(ycInsertGraphicNode, getHandle(), handleOf(reference), int32_t(place),
              node.getHandle());
}

int GfChart::removeLink(const GfObject& links) {
  return routesLinks() ? call(ycRemoveLink, getHandle(), links.getHandle()) : Result::ok;
}

// Works for net and tree charts only, and returns null for other kinds or when no handle comes
// back.
std::unique_ptr<GfChart> GfChart::generateSubChart(const GfCollection* nodes,
                                                   const GfStructure* structure) {
  const ChartKind kind = get(ChartAttr::kind);
  if (kind != ChartKind::net && kind != ChartKind::tree) return nullptr;
  Handle handle = 0;
  call(ycGenerateSubChart, getHandle(), handleOf(nodes), handleOf(structure), &handle);
  if (handle == 0) return nullptr;
  std::unique_ptr<GfChart> chart;
  if (kind == ChartKind::net) chart = std::make_unique<GfNetChart>(*getClient(), handle);
  if (kind == ChartKind::tree) chart = std::make_unique<GfTreeChart>(*getClient(), handle);
  // A wrapper made from a handle merely refers to its chart. This one was created for the caller,
  // so the wrapper has to take it over, or nobody would delete it.
  chart->takeOwnership();
  return chart;
}

// Files and paper

int GfChart::saveChartObjects(TextView fileName, ChartGroups groups) const {
  return callForFile(ycSaveChartObjects, getHandle(), Text(fileName).c_str(), int32_t(groups));
}

// The load runs inside dropMembersThatVanishIn, because replacing can remove objects that this
// wrapper still holds as members. Only afterwards are the chart's objects wrapped, so that the new
// ones are found, and loaded_ keeps those wrappers alive.
int GfChart::loadChartObjects(TextView fileName, ChartGroups groups, bool replace) {
  int result = Result::ok;
  dropMembersThatVanishIn([&] {
    result =
        call(ycLoadChartObjects, getHandle(), Text(fileName).c_str(), int32_t(groups), replace);
  });
  std::ranges::move(wrapObjectsOf(*this), std::back_inserter(loaded_));
  return result;
}

int GfChart::print(const GfPrinter& printer, std::span<const PageRange> pages) {
  return print(printer.getHandle(), {}, pages);
}

int GfChart::print(TextView printerName, std::span<const PageRange> pages) {
  // Passed in place of a printer's handle to say that the name counts.
  constexpr Handle kPrinterByName = 1;
  return print(kPrinterByName, printerName, pages);
}

// An output lasts no longer than the page layout that it was begun with.
void GfChart::endOutput() {
  // The layout has to be read before it is cleared, as it is put back afterwards. It is held as a
  // plain code, so no wrapper for it is needed.
  const Handle layout = getCode(ChartAttr::pageLayout);
  set(ChartAttr::pageLayout, nullptr);
  set(ChartAttr::pageLayout, Code{layout});
}

// Both public overloads end here. The ranges are flattened into pairs closed by 0, 0: pages 2 to 4
// and 7 to 7 become 2, 4, 7, 7, 0, 0. Without ranges a null pointer is passed instead of a list
// that holds only the end mark.
int GfChart::print(Handle printer, TextView name, std::span<const PageRange> pages) {
  std::vector<int32_t> pairs;
  for (const PageRange& range : pages) pairs.insert(pairs.end(), {range.first, range.last});
  pairs.insert(pairs.end(), {0, 0});
  return callForFile(ycPrintChart, getHandle(), printer, Text(name).c_str(),
                     pages.empty() ? nullptr : pairs.data());
}

}  // namespace wrapper
