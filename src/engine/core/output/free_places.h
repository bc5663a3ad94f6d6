#pragma once

#include <optional>
#include <unordered_map>

#include "engine/core/geometry.h"
#include "foundation/core/time_unit.h"

namespace engine {

class YcBand;
class YcChart;
class YcFreeRectOC;
class YcRaster;

// What a page shows of the whole chart. Each point of that lies in the share of one page.
struct PagePart {
  PointWd offset;  // how much further on it lies in the whole chart
  std::optional<RectWd> body;
  std::optional<RectWd> share;
};

// Free containers stand at coordinates of the chart. While an output leaves out columns and times,
// stretches the time scale and cuts pages, this keeps each of them in its row and at its date.
//
// One with a clip rectangle belongs to what that encloses, and is whole there: it moves inwards
// where an edge would cut it. A page shows it if it has its middle.
class FreePlaces {
 public:
  explicit FreePlaces(const YcChart& chart);  // while it lies as on the screen
  void measure();                             // as it will be printed, before pages are cut out

  struct Place {
    PointWd position;
    RectWd clip = {};  // zeros for none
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
    Place printed = {};
  };

  std::unordered_map<const YcFreeRectOC*, Free> places_;
};

}  // namespace engine
