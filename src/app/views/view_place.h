#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <vector>

#include "app/base/texts/text.h"
#include "app/views/panes.h"
#include "app/views/place_in_rows.h"
#include "vocabulary/flags.h"

namespace app {

// Those in which a view scrolls.
enum class ScrollDirections : uint32_t {
  none = 0,
  time = 1,
  rows = 2,
  values = 4,  // of the histograms
  leftTable = 8,
  rightTable = 16,
};
VOCABULARY_FLAGS(ScrollDirections);

// How far a view has scrolled. It is told in terms that hold while the chart changes.
struct ScrollPosition {
  uint32_t leftDate = 0;  // at the left edge of the diagram; 0: its start
  PlaceInRows top = {};
  std::optional<int32_t> histogramTop = {};  // nothing: the foot of the first histogram is shown
  int32_t leftTable = 0;                     // to the right of its left edge
  int32_t rightTable = 0;

  // In which directions the two differ.
  ScrollDirections differencesFrom(const ScrollPosition& other) const;
  void takeOver(const ScrollPosition& other, ScrollDirections directions);
};

// Where somebody looks, and all that brings him back there.
struct ViewPlace {
  ScrollPosition position;
  // Somebody has scrolled there. Where the chart is too short for that in its window, the view
  // returns as soon as that shows another part of it, and stays while only the chart changes.
  ScrollPosition chosen;
  ScrollDirections notReached = ScrollDirections::none;
  ChartSurvey window{};  // so much of the chart it has shown
  Text scale;            // and in this time scale
  // Until somebody scrolls that way: the date that a new time scale was to have in the middle, and
  // where the view returns to with a former scale.
  std::optional<uint32_t> middle;
  std::map<Text, uint32_t> leftDates;

  struct FilterInUse {
    Text name;
    Text condition = {};  // which the user may change while he looks through it
    bool manual = false;
    bool operator==(const FilterInUse&) const = default;
  };
  FilterInUse filter;  // for which the position holds
  // Where the view returns to with a former filter, or without one.
  struct Former {
    FilterInUse filter;
    ScrollPosition chosen;
    // Those in which nobody has scrolled since.
    ScrollDirections directions = ScrollDirections::time | ScrollDirections::rows;
  };
  static constexpr std::size_t kMostFormer = 10;  // the first ones count
  std::vector<Former> former;

  // The same place in a chart that replaces its own.
  ViewPlace among(const SameNodes& same) const;
};

}  // namespace app
