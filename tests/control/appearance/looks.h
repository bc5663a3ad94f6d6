#pragma once

#include "support/control/property_test.h"

// What the tests of layers, links, maps and formats share.
namespace gantt {

inline YcLayer task(YcGantt& chart) { return chart.LayerCollection().LayerByName("Task"); }
inline YcLayer milestone(YcGantt& chart) {
  return chart.LayerCollection().LayerByName("Milestone");
}

// A small picture, which lasts as long as the tests do.
std::string pictureFile(int pixels = 16);

// "Colors", "Patterns", "Lengths", "Fonts", "Numbers" and "Pictures". Each has entries for
// the names "Foundations" and "Handover".
void addMaps(YcGantt& chart);

// The two rows of a property that comes from the name of each node. Each is tried with the other
// one in place.
#define MAPPED(way, Name, map)                                                      \
  PROPERTY(way, Name##MapName, map, kShows).after([](YcGantt& chart) {              \
    way(chart).Set##Name##DataFieldIndex(kName);                                    \
  }),                                                                               \
      PROPERTY(way, Name##DataFieldIndex, kName, kShows).after([](YcGantt& chart) { \
        way(chart).Set##Name##MapName(map);                                         \
      })

}  // namespace gantt
