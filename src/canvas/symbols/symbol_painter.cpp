/*
 * Paints built-in symbols, and lists of grid codes in general, through a KlPainter. drawSymbol
 * gets the parts from findSymbol, builds grids that map codes to world points, and hands the parts
 * to drawFigures, which splits the codes into figures. The reference must be settled before a grid
 * is built, as the grid fixes its origin then.
 */
#include "canvas/symbols/symbol_painter.h"

#include <algorithm>
#include <array>
#include <numeric>

#include "canvas/painter.h"
#include "canvas/symbols/symbol_data.h"
#include "foundation/collections/matrix.h"
#include "foundation/core/rounding.h"

namespace canvas {
namespace {

constexpr std::size_t maximumCodes = 100;
constexpr std::int32_t center = 5050;

const foundation::KlMatrix& cellsOfSymbols() {
  // Never deleted, so grids that refer to it stay valid until the program ends.
  static const auto& cells = *new foundation::Local<foundation::KlMatrix>(101, 9999, center, 2);
  return cells;
}

}  // namespace

PointWd centerOfPixel(const KlCanvas& canvas, PointWd point) {
  const PointDv pixel = canvas.wdToDv(point);
  // Converts the pixel and its next neighbour back and takes the middle: edges at 100 and 110 give
  // 105.
  const PointWd start = canvas.dvToWd(pixel), end = canvas.dvToWd({pixel.x + 1, pixel.y + 1});
  return {std::midpoint(start.x, end.x), std::midpoint(start.y, end.y)};
}

// 99 points have 98 steps between them, so a width of 980 makes a step 10 units. The matrix is
// kept by reference and must outlive the grid.
SymbolGrid::SymbolGrid(const foundation::KlMatrix& cells, std::int32_t reference, PointWd at,
                       SizeWd size)
    : cells_(cells), at_(at), scaleX_(size.width / 98.0), scaleY_(size.height / 98.0) {
  const foundation::KlMatrix::Cell cell = cells.decompose(reference);
  referenceX_ = cell.row;
  referenceY_ = cell.column;
}

PointWd SymbolGrid::toWorld(std::int32_t code) const {
  const foundation::KlMatrix::Cell cell = cells_.decompose(code);
  // With reference 5050 at x 1000 and steps of 10, code 6050 lands at 1100.
  return {foundation::truncToInt32(at_.x + (cell.row - referenceX_) * scaleX_ + 0.5),
          foundation::truncToInt32(at_.y + (cell.column - referenceY_) * scaleY_ + 0.5)};
}

bool KlSymbolPainter::isValidSymbol(std::int32_t id) { return findSymbol(id).has_value(); }

PointWd KlSymbolPainter::getSymbolOffset(std::int32_t id) {
  return {-50 * pointingSideOfSymbol(id), 0};
}

void KlSymbolPainter::drawSymbol(KlPainter& painter, std::int32_t id, PointWd at, SizeWd size,
                                 std::int32_t reference) {
  const std::optional<SymbolParts> parts = findSymbol(id);
  if (!parts) return;
  if (const int side = pointingSideOfSymbol(id)) {
    // Keeps the y of the reference and moves its x to the edge with the tip: 5050 becomes 9950 for
    // id 3 and 150 for id 6.
    reference = (side > 0 ? 9900 : 100) + cellsOfSymbols().decompose(reference).column;
  }
  const SymbolGrid grid{cellsOfSymbols(), reference, at, size};
  // Shrinks around the middle of the full grid, not around `at`, which may be an edge of the
  // symbol.
  const SymbolGrid smallGrid{
      cellsOfSymbols(), center, grid.toWorld(center), {size.width * 3 / 5, size.height * 3 / 5}};
  const auto draw = [&] {
    for (const SymbolPart& part : {parts->first, parts->second}) {
      drawFigures(painter, part.codes, part.small ? smallGrid : grid, part.filled);
    }
  };
  if (!parts->hasDigit) return draw();
  const PointWd start = grid.toWorld(101), end = grid.toWorld(9999);
  // `draw` refers to locals of this call, so it must not be kept for later.
  painter.drawReadable(painter.getCanvas().rectWdToDv({start.x, start.y, end.x, end.y}), draw);
}

void KlSymbolPainter::drawFigures(KlPainter& painter, std::span<const std::int32_t> codes,
                                  const SymbolGrid& grid, bool filled) {
  // One place more than there are codes, for the point that closes a figure.
  std::array<PointWd, maximumCodes + 1> points;
  std::size_t count = 0;
  const auto finish = [&](bool closed) {
    if (count > 0 && (closed || filled)) {
      if (points[count - 1] != points[0]) points[count++] = points[0];
      painter.drawPolylineWd(std::span(points).first(count));
    } else {
      for (std::size_t i = 1; i < count; ++i) painter.drawLineWd(points[i - 1], points[i]);
    }
    count = 0;
  };
  for (const std::int32_t code : codes.first(std::min(codes.size(), maximumCodes))) {
    // A negative code ends the figure before it and is itself the first point of the next; a 0
    // adds no point.
    if (code <= 0) finish(code == 0);
    if (code != 0) points[count++] = grid.toWorld(code);
  }
  finish(false);
}

}  // namespace canvas
