#pragma once

#include <optional>
#include <vector>

#include "engine/layers/drawing/bar_shapes.h"
#include "engine/layers/layer_object.h"
#include "engine/raster/bands/time_band.h"

// A calendar cuts a bar into pieces, and a folded time axis wraps each piece over the grid rows of
// its row band, in parts. Drawing, labels and hits all go by these.
namespace engine {

class YcGraphObjBand;

// The band, if it is cut into grid rows.
const YcGraphObjBand* withGridRows(const YcBand* row);

struct TimeSpot {
  int32_t x;  // outside of the time band its nearer edge
  TimePlace place;
  int gridRow;  // 0 without grid rows
};
TimeSpot spotOf(const BarSite& site, Seconds time);
// An end on the border between two periods lies at the right end of the earlier one.
TimeSpot spotOfEnd(const BarSite& site, LayerDates dates);

struct BarPiece {
  LayerDates dates;
  ClosedEnds ends = {};
  bool work = true;
};

// From the first work of a bar to its last; nothing when it has none.
std::optional<LayerDates> trimmedToWork(calendar::GsCalendar& calendar, LayerDates bar);
// Work and non-work in turn, as far as they reach into the window.
std::vector<BarPiece> splitAtNonWork(calendar::GsCalendar& calendar, LayerDates bar,
                                     LayerDates window);

struct BarPart {
  Span x;
  int gridRow;
  LayerDates dates;
  ClosedEnds ends;  // an end that the time band cuts off is open
};

// The parts of a piece that are to be seen, one after the other. Without grid rows there is at most
// one. With them, those that lie outside of the window are left out.
class BarParts {
 public:
  static constexpr LayerDates always{0, UINT32_MAX};

  BarParts(const BarSite& site, const BarPiece& piece, LayerDates window = always);
  std::optional<BarPart> next();

 private:
  Seconds endOfRow(Seconds time) const;

  const BarSite& site_;
  const YcGraphObjBand* const grid_;
  const BarPiece piece_;
  Seconds from_;
  Seconds until_;
  bool done_;
};

}  // namespace engine
