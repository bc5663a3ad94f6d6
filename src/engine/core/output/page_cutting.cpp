/*
 * Cuts a row of band lengths into pages, filling each as far as it goes. cutIntoPages asks
 * fillPage for the end of one page after the other, and that takes pieces from pieceAt until the
 * room is used up or a mark ends the page. Each page takes at least one piece, even one that is
 * too long, and so the loops end.
 */
#include "engine/core/output/page_cutting.h"

#include <algorithm>

namespace engine {
namespace {

struct NextPiece {
  PagePiece piece;
  int64_t needed;  // with the margins that come with it
  PagePlace end;
};

// The whole unit if it fits or cannot be cut here, else one of its parts.
NextPiece pieceAt(std::span<const PageUnit> units, PagePlace place, bool opensPage, int64_t room) {
  const PageUnit& unit = units[place.unit];
  const PagePlace nextUnit{place.unit + 1};
  const bool cuttable = !unit.parts.empty() && unit.leastLength < room;
  if (place.part == 0 && (unit.length <= room || !cuttable)) return {unit, unit.length, nextUnit};

  PagePiece part = unit.parts[place.part];
  // Margins count once on each page with parts of the unit: with margins of 10, two parts of 40 on
  // one page need 50 and 40.
  const int64_t needed = int64_t{part.length} + (opensPage || place.part == 0 ? unit.margins : 0);
  if (place.part + 1 < unit.parts.size()) return {part, needed, {place.unit, place.part + 1}};
  // The end of the last part is also that of the unit, so the stronger mark holds.
  part.after = std::max(part.after, unit.after);
  return {part, needed, nextUnit};
}

struct PageEnd {
  PagePlace place;
  bool atMark = false;
  std::optional<int32_t> tooLong = {};
};

PageEnd fillPage(std::span<const PageUnit> units, PagePlace start, int64_t room,
                 bool honoursBreaks) {
  std::optional<PagePlace> wanted;
  PagePlace place = start;
  while (place.unit < units.size()) {
    const auto [piece, needed, end] = pieceAt(units, place, place == start, room);
    room -= needed;
    if (room < 0 && place == start) return {end, false, piece.length};
    // Falls back to the last allowed break, and the pieces after it are taken again on the next
    // page.
    if (room < 0) return {wanted.value_or(place), wanted.has_value()};
    place = end;
    if (honoursBreaks && piece.after == PageBreak::forced) return {place, true};
    if (honoursBreaks && piece.after == PageBreak::allowed) wanted = place;
  }
  return {place};
}

}  // namespace

PageCuts cutIntoPages(std::span<const PageUnit> units, int32_t pageLength, bool honoursBreaks) {
  PageCuts cuts{.starts{PagePlace{}}, .tooLong{}};
  while (cuts.starts.back().unit < units.size()) {
    const PageEnd end = fillPage(units, cuts.starts.back(), pageLength, honoursBreaks);
    cuts.starts.push_back(end.place);
    if (end.atMark && end.place.unit < units.size()) ++cuts.breaks;
    if (!cuts.tooLong) cuts.tooLong = end.tooLong;
  }
  return cuts;
}

}  // namespace engine
