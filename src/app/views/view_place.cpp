/*
 * Compares and carries over places in a chart by scroll direction, so that views can follow each
 * other in some directions and stay apart in others. A ViewPlace takes over both of its positions
 * and then the fields that belong to rows or time.
 */
#include "app/views/view_place.h"

namespace app {

ScrollDirections ScrollPosition::differencesFrom(const ScrollPosition& other) const {
  ScrollDirections found = ScrollDirections::none;
  if (leftDate != other.leftDate) found |= ScrollDirections::time;
  // Only the distance counts here, whereas takeOver copies the whole place.
  if (top.distance() != other.top.distance()) found |= ScrollDirections::rows;
  if (histogramTop != other.histogramTop) found |= ScrollDirections::values;
  if (leftTable != other.leftTable) found |= ScrollDirections::leftTable;
  if (rightTable != other.rightTable) found |= ScrollDirections::rightTable;
  return found;
}

void ScrollPosition::takeOver(const ScrollPosition& other, ScrollDirections directions) {
  if (has(directions, ScrollDirections::time)) leftDate = other.leftDate;
  if (has(directions, ScrollDirections::rows)) top = other.top;
  if (has(directions, ScrollDirections::values)) histogramTop = other.histogramTop;
  if (has(directions, ScrollDirections::leftTable)) leftTable = other.leftTable;
  if (has(directions, ScrollDirections::rightTable)) rightTable = other.rightTable;
}

void ViewPlace::takeOver(const ViewPlace& leader, ScrollDirections directions) {
  position.takeOver(leader.position, directions);
  chosen.takeOver(leader.chosen, directions);
  // Bits of the given directions come from the leader, the others stay. With time and rows set
  // here, none set there and rows given, time remains.
  notReached = (notReached & ~directions) | (leader.notReached & directions);
  if (has(directions, ScrollDirections::rows)) {
    foldedWhenChosen = leader.foldedWhenChosen;
    beforeSearch = leader.beforeSearch;
  }
  // What follows describes the time scale and would be wrong beside a date of one's own.
  if (!has(directions, ScrollDirections::time)) return;
  start = leader.start;
  scale = leader.scale;
  middle = leader.middle;
  leftDates = leader.leftDates;
}

ViewPlace ViewPlace::among(const SameNodes& same) const {
  ViewPlace place = *this;
  // Both tops and the place before the search are told by nodes, so they are looked up among the
  // new ones; the rest is copied as it is.
  for (PlaceInRows* const top : {&place.position.top, &place.chosen.top}) *top = top->among(same);
  if (beforeSearch) place.beforeSearch = beforeSearch->among(same);
  return place;
}

}  // namespace app
