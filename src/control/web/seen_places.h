#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "app/views/picture.h"

namespace app {
class RyBarView;
}

namespace gantt::detail {

using namespace app;

// What a visitor has before him. A reply takes its time: meanwhile a row may have moved up to his
// pointer, which he doesn't mean. So each place of a picture has a name, and his page tells the
// names of those that he pointed at. Another process that has opened the same plan gives them the
// same names.
enum class PlaceKind : char {
  pane = 'p',
  dates = 'd',  // of the diagram: the same while no date has moved
  row = 'r',    // across the whole picture
  bar = 'b',    // as far as it is in sight
};

// The topmost place of each kind at one point.
using Spot = std::map<PlaceKind, uint32_t>;

Spot readSpot(std::string_view names);  // "p6 d3735928559 r17"; leaves out what is none

// For a press, the bar that it is on has to be the same; elsewhere in the rows, and for the release
// of a drag, the row and the date, or only the row to which a bar changes.
enum class Step { press, release, changeRow };
bool isSame(const Spot& then, const Spot& now, Step step);

// In pixels of the view.
struct SeenPlaces {
  struct Place {
    PixelArea area;
    PlaceKind kind;
    uint32_t name;
    bool operator==(const Place&) const = default;
  };

  PictureMap map{0, false};  // to the places that the visitor saw
  std::vector<Place> places = {};

  static SeenPlaces of(RyBarView& view);  // as it is now
  bool operator==(const SeenPlaces&) const = default;
  std::size_t bytes() const { return places.size() * sizeof(Place); }
  Spot at(Point pixel) const;
};

std::string nameOf(const SeenPlaces::Place& place);

}  // namespace gantt::detail
