#pragma once

#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "vocabulary/chart.h"
#include "vocabulary/layouter.h"
#include "vocabulary/rows.h"
#include "wrapper/places.h"

namespace wrapper {

class GfPrinter;

// Pages count from 1.
struct PageRange {
  int32_t first;
  int32_t last;
};

// From the first to the last of the dates by which the layers of a bar are drawn; a start of 0
// without dates. A layer with a duration may end elsewhere.
struct BarSpan {
  uint32_t start = 0;
  uint32_t end = 0;
  bool hasDuration = false;
};

// Rows and columns, and all that is shown in them.
class GfChart : public Typed<GfObject, ChartAttr> {
 public:
  using Parent = GfProject;
  GfChart(GfProject& project, ChartKind kind);
  GfChart(GfClient& client, Handle handle);
  ~GfChart() override;

  // Has an object, a collection or a selector repainted; without one, everything.
  int update(const GfObject* objects = nullptr);

  // `reference` is a position in the band beside which the new one goes.
  int insertBand(BandKind kind, Placement placement, const GfPosition* reference = nullptr);
  // Of the whole chart, or those that a position or a rectangle addresses. Answers their number.
  int32_t deleteEmptyBands(EmptyBands which, const GfObject* address = nullptr);
  // The bands that a position, a rectangle or a collection of those addresses.
  AspectOf<BandAttr> band(const GfObject& address) const;

  // Rows by their numbers, which is cheap for very many. The first two answer how many it were.
  int insertRows(int below, int count);
  int deleteEmptyRows(int first, int count);
  void moveRows(std::span<const int> rows, int above);
  BandNumbers getLastBands() const;
  struct Corners {
    Point topLeft, bottomRight;
  };
  Corners getCorners(BandNumbers first, BandNumbers last) const;   // of an area of cells
  std::vector<GfNode*> getNodesInRows(int first, int last) const;  // from the top down
  struct PlacedBar {
    GfNode* node;
    Point topLeft, bottomRight;
  };
  // As far as they reach between two x coordinates.
  std::vector<PlacedBar> getBarsInRow(int row, int32_t from, int32_t to) const;
  void setRowShape(int first, int count, const RowShape& shape);
  void setRowLines(int first, int count, const RowLines& lines);
  void setRowLook(int row, const RowLook& look);
  void setRowOverlay(int first, int count, const GfHighlight& highlight);

  std::vector<BarSpan> getBarSpans(std::span<GfNode* const> nodes) const;

  // Moves `target` to the first or last band of a kind, or to the one beside `from`.
  int getNextRasterPosition(const GfPosition* from, BandSearch bands, Placement step,
                            GfPosition& target) const;
  // Packs the bars of a row into sub-rows, or undoes that. Only packing answers a state.
  PackingState optimizeBand(const GfPosition& row, RowPacking packing);

  // `nodes` and `links` may be collections or selectors. Only net and bar charts route links.
  int removeNode(const GfObject& nodes);
  int routeLink(const GfObject& links, const GfPosition* through = nullptr);
  int removeLink(const GfObject& links);
  void settleLinks();  // before the chart is shown after changes

  // Of a net chart: into a free cell near the reference node, or without one in a corner.
  int insertGraphicNode(const GfObject* reference, NetPlace place, const GfObject& node);

  // The names of the ranges of ChartAttr that have one id for each side.
  template <class Name>
  static constexpr Name onSide(const Name& name, BorderSide side) {
    return name[static_cast<int32_t>(side) - static_cast<int32_t>(BorderSide::top)];
  }

  // Of a net or tree chart: one with the nodes of a collection or structure. Null when it fails.
  std::unique_ptr<GfChart> generateSubChart(const GfCollection* nodes,
                                            const GfStructure* structure);

  int saveChartObjects(TextView fileName, ChartGroups groups) const;
  // What is new gets wrappers, which this one keeps. Wrappers of what is replaced lose their
  // handles.
  int loadChartObjects(TextView fileName, ChartGroups groups, bool replace);

  // Without ranges, all pages.
  int print(const GfPrinter& printer, std::span<const PageRange> pages = {});
  int print(TextView printerName, std::span<const PageRange> pages = {});
  // Gives back the rows and times that the page painted last has hidden, and the scale as it was.
  void endOutput();

 private:
  bool routesLinks() const;
  int print(Handle printer, TextView name, std::span<const PageRange> pages);

  std::vector<std::unique_ptr<GfObject>> loaded_;
  mutable std::optional<ChartKind> kind_;  // asked for with every link
};

using GfTreeChart = OfKind<GfChart, ChartKind::tree>;
using GfNetChart = OfKind<GfChart, ChartKind::net>;
using GfBarChart = OfKind<GfChart, ChartKind::bar>;
using GfParentChart = OfKind<GfChart, ChartKind::parent>;

// A new band, and a position that stays in it. The band outlasts this object.
class GfBand : public AspectOf<BandAttr> {
 public:
  GfBand(GfChart& chart, BandKind kind, Placement placement, const GfPosition* reference = nullptr);
  GfCellPosition& getPosition() { return position_; }

 private:
  GfCellPosition position_;
};

template <BandKind kind>
struct BandOfKind : GfBand {
  BandOfKind(GfChart& chart, Placement placement, const GfPosition* reference = nullptr)
      : GfBand(chart, kind, placement, reference) {}
};
using GfRowBand = BandOfKind<BandKind::row>;
using GfColumnBand = BandOfKind<BandKind::column>;

}  // namespace wrapper
