#pragma once

#include <cstdint>
#include <map>
#include <optional>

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
  // Somebody has scrolled there. Where the chart is too short for that in its window, or hides rows
  // that he has seen, the view returns as soon as that shows another part of it, or once a filter
  // is lifted and no more groups are folded than then. It stays while only the chart changes.
  ScrollPosition chosen;
  ScrollDirections notReached = ScrollDirections::none;
  ChartSurvey window{};  // so much of the chart it has shown

  // What decides which of its rows a chart shows.
  struct RowChoice {
    Text filter;
    Text condition = {};  // which the user may change while he looks through it
    bool manual = false;
    bool operator==(const RowChoice&) const = default;
  };
  RowChoice rows = {};
  int folded = 0;  // groups
  int foldedWhenChosen = 0;
  // Where more than those were folded when a search began: it leads back to what was in view then.
  std::optional<PlaceInRows> beforeSearch = {};

  // Where the time scale began for somebody who is at its start; 0 while he isn't. When a visitor
  // moves the start out of sight, as by a slip in the year, that is his `leftDate` until it
  // returns.
  uint32_t start = 0;

  Text scale = {};
  // Until somebody scrolls that way: the date that he has seen in the middle, which has to be there
  // in a new time scale, and where the view returns to with a former one.
  std::optional<uint32_t> middle = {};
  std::map<Text, uint32_t> leftDates = {};

  // Goes where somebody has led another view of the same chart.
  void takeOver(const ViewPlace& leader, ScrollDirections directions);
  // The same place in a chart that replaces its own.
  ViewPlace among(const SameNodes& same) const;
};

}  // namespace app
