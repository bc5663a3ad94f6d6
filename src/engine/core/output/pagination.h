#pragma once

#include <optional>
#include <unordered_map>
#include <vector>

#include "engine/core/chart/row_index.h"
#include "engine/core/geometry.h"
#include "engine/core/output/page_cutting.h"
#include "foundation/collections/one_or_many.h"

namespace engine {

class YcBand;
class YcChart;

// What one page shows of the bands of an axis, between the edges that every page repeats.
struct PageStretch {
  Span body;           // where they lie now
  int32_t offset = 0;  // how much further on they lie in the whole chart

  Span content() const { return {body.from + offset, body.to + offset}; }
};

// Cuts a chart into pages between its bands, and shows one page by hiding the bands of the others:
// the raster then shrinks to that page. Going to another page costs as much as the two pages hold.
class Pagination {
 public:
  // Bands outside of a print range are on no page.
  Pagination(YcChart& chart, const RectWd& printRange);
  ~Pagination();

  // Takes the bands as they lie now, while all are shown.
  void measure(Axis axis);
  std::optional<Span> getSavedPosition(const YcBand& band) const;

  // Keeps the cuts for showPage.
  const PageCuts& cut(Axis axis, int32_t pageLength, bool honoursBreaks);
  // Where the pages begin in the whole chart, and where the last one ends.
  std::vector<int32_t> getPageEdges(Axis axis) const;
  // Counted from 1. Nothing for a page that has no bands.
  std::optional<PageStretch> showPage(Axis axis, int32_t page);
  std::optional<RowRange> getShownRows() const;
  void showAll(Axis axis);

 private:
  struct Bands {
    OneOrMany<Ref<YcBand>> bands;
    std::vector<Ref<YcBand>> parts;  // sub-rows
    bool partsLeftOut = false;       // by the print range
  };
  struct Direction {
    std::vector<PageUnit> units;
    std::vector<Bands> bands;  // of each unit
    std::vector<Ref<YcBand>> leftOut;
    PageCuts cuts;
    bool cutDown = false;  // to one page; then these units are shown
    std::size_t firstShown = 0;
    std::size_t endShown = 0;
  };
  struct SavedBand {
    Ref<YcBand> band;
    Span span;
  };

  void save(YcBand& band);
  const YcBand& getLeadingBand(const Direction& direction, int32_t page) const;
  bool isLeftOut(Axis axis, Span span) const;
  void collectColumns(Direction& columns);
  void collectRows(Direction& rows);
  void addSubRows(YcBand& row, PageUnit& unit, Bands& bands) const;
  void hideShownUnits(Direction& direction);
  void showUnit(Bands& unit, std::size_t firstPart, std::size_t endPart, int32_t page);
  void setHidden(YcBand& band, bool hidden);

  YcChart& chart_;
  const RectWd printRange_;
  PerAxis<Direction> directions_;
  std::unordered_map<const YcBand*, SavedBand> saved_;
};

// Whether it is a row with a time scale, which every page repeats.
bool holdsScale(const YcBand& row);

}  // namespace engine
