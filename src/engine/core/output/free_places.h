#pragma once

#include <optional>
#include <unordered_map>
#include <vector>

#include "engine/core/geometry.h"
#include "foundation/core/time_unit.h"

namespace engine {

class YcBand;
class YcChart;
class YcFreeRectOC;
class YcRaster;

// Where pages begin along each axis of the whole chart, and where the last one ends.
using PageEdges = PerAxis<std::vector<int32_t>>;

// What a page shows of the whole chart.
struct PagePart {
  PointWd offset;  // how much further on it lies in the whole chart
  std::optional<RectWd> body;
  const PageEdges& edges;  // empty: this page shows all
  PerAxis<int32_t> place;  // among them, from 1
  bool isOfPoster = false;
};

// Free containers stand at coordinates of the chart. While an output leaves out columns and times,
// stretches the time scale and cuts pages, this keeps each of them in its row and at its date.
//
// One with a clip rectangle belongs to what that encloses, and is whole there: it moves inwards
// where an edge would cut it. One page shows it: that with the row of the object at which it hangs,
// and with its own middle, or the nearest one with room for it. Posters are glued together, and so
// there the middle decides down the chart too. The line to that object runs over all pages.
class FreePlaces {
 public:
  explicit FreePlaces(const YcChart& chart);  // while it lies as on the screen
  void measure();                             // as it will be printed, before pages are cut out
  bool areNone() const { return places_.empty(); }

  struct Place {
    PointWd position;
    RectWd clip = {};     // zeros for none
    bool isShown = true;  // on some page; its line may be on all
    bool isOnPage = true;
  };
  static Place onScreen(const YcFreeRectOC& container);
  // Nothing for a container that has come since.
  std::optional<Place> find(const YcFreeRectOC& container, const PagePart& page) const;

 private:
  // A coordinate within a band, which may move and get another width.
  class InBand {
   public:
    InBand(const YcRaster& raster, Axis axis, int32_t at);
    int32_t get() const;
    int32_t getWithin() const;  // not beyond the band's own edges

   private:
    Ref<YcBand> band_;    // null outside of the raster
    int32_t offset_ = 0;  // from its start, or from its time
    Seconds time_ = 0;    // only in a time band
    bool isAtEnd_ = false;
  };
  struct Corner {
    InBand x;
    InBand y;
  };
  struct Free {
    Ref<YcFreeRectOC> container;
    Corner position;
    Corner clipFrom;
    Corner clipTo;
    Place printed = {};  // in the whole chart, like the next one
    std::optional<PointWd> hangsAt = {};
  };

  static void putOnPage(const Free& free, const PagePart& page, Place& place);

  std::unordered_map<const YcFreeRectOC*, Free> places_;
};

}  // namespace engine
