/*
 * Keeps a user's symbol as grid codes with a reference point, an optional built-in symbol and
 * child symbols, and draws and archives it. Drawing ends in drawAround, which paints the built-in
 * symbol, then the children by recursion, and its own figures last, on top. Children may form
 * cycles, so both the drawing and the search in includes guard against endless loops.
 */
#include "canvas/symbols/user_symbol.h"

#include <unordered_set>

#include "canvas/painter.h"
#include "canvas/symbols/symbol_painter.h"
#include "foundation/core/fields.h"

namespace canvas {

KlUserSymbol::KlUserSymbol(foundation::KlSystem* system)
    : KlFreeObject(system),
      grid_(foundation::make<foundation::KlMatrix>(101, 9999, 5050, 2)),
      children_(foundation::make<foundation::KlOrdCltn>()) {}

int KlUserSymbol::addPoint(std::int32_t code) {
  // The same limit as in drawFigures, which ignores codes after the first 100. Separators count
  // towards it too.
  if (points_.size() >= maximumPoints) return Result::cannotGrow;
  if (const int error = grid_->isValidCell(code)) return error;
  points_.push_back(code);
  return 0;
}

int KlUserSymbol::addSeparator() {
  if (points_.size() >= maximumPoints) return Result::cannotGrow;
  points_.push_back(0);
  return 0;
}

int KlUserSymbol::setSymbolNumber(std::int32_t number) {
  // Tests the stored number, not the new one: a negative number can be set once and then stays.
  if (symbolNumber_ < 0) return 8;
  symbolNumber_ = number;
  return 0;
}

int KlUserSymbol::setReferencePoint(std::int32_t code) { return grid_->setCurrent(code); }

PointWd KlUserSymbol::getReferenceOffset() const {
  const foundation::KlMatrix::Cell point = grid_->decompose(getReferencePoint());
  // Reference 7030 gives -20, 20.
  return {50 - point.row, 50 - point.column};
}

void KlUserSymbol::addChildSymbol(KlUserSymbol* symbol) { children_->add(symbol); }

bool KlUserSymbol::includes(const KlUserSymbol& other) const {
  // Starting with this symbol makes it include itself. A child is followed when first seen, so
  // cycles end.
  std::unordered_set<const KlUserSymbol*> seen{this};
  for (std::vector<const KlUserSymbol*> open{this}; !open.empty();) {
    const KlUserSymbol* const symbol = open.back();
    open.pop_back();
    for (const foundation::KlObject* const member : *symbol->children_) {
      const auto* const child = dynamic_cast<const KlUserSymbol*>(member);
      if (child && seen.insert(child).second) open.push_back(child);
    }
  }
  return seen.contains(&other);
}

KlUserSymbol* KlUserSymbol::getFirstChild() {
  return dynamic_cast<KlUserSymbol*>(children_->getFirst());
}

// Goes on from the place the collection has reached, so getFirstChild comes first. A member of
// another class also gives null.
KlUserSymbol* KlUserSymbol::getNextChild() {
  return dynamic_cast<KlUserSymbol*>(children_->getNext());
}

void KlUserSymbol::drawAround(KlPainter& painter, PointWd center, SizeWd size,
                              std::int32_t reference) {
  // Reached again through its own children, the symbol draws nothing the second time.
  if (drawing_) return;
  struct Mark {
    explicit Mark(bool& flag) : flag(flag) { flag = true; }
    // Also runs when drawing throws; otherwise the symbol would stay blocked.
    ~Mark() { flag = false; }
    bool& flag;
  } const mark(drawing_);

  if (symbolNumber_ < 0) {
    // Negated in 64 bits, as the lowest 32-bit number has no positive counterpart there.
    const auto id = static_cast<std::int32_t>(-std::int64_t{symbolNumber_});
    KlSymbolPainter::drawSymbol(painter, id, center, size, reference);
  }
  for (foundation::KlObject* const member : *children_) {
    auto* const child = dynamic_cast<KlUserSymbol*>(member);
    if (!child) continue;
    // The parent's reference keeps both grids aligned. A child whose grid lacks that point uses
    // its own.
    const bool shared = child->grid_->isValidCell(reference) == 0;
    child->drawAround(painter, center, size, shared ? reference : child->getReferencePoint());
  }
  KlSymbolPainter::drawFigures(painter, points_, {*grid_, reference, center, size});
}

void KlUserSymbol::drawYourself(KlObject*, KlObject*, KlPainter& painter, PointWd corner,
                                SizeWd size) {
  const PointWd center{corner.x + size.width / 2, corner.y + size.height / 2};
  draw(painter, centerOfPixel(painter.getCanvas(), center), size);
}

void KlUserSymbol::fields(foundation::Fields& f) {
  KlFreeObject::fields(f);
  const foundation::Archive& archive = f.archive();
  std::int32_t unused = 0;
  if (f.loading() && archive.isVersionBefore(28, 4, 1998)) {
    // Read and dropped, so that the fields after it are found at their places.
    f.i32(unused).since(19, 2, 1998).i32(unused);
  }
  f.elements(points_, [&f](std::int32_t& code) { f.i32(code); });
  if (points_.size() > maximumPoints) archive.corrupted();

  if (f.loading() && archive.isVersionBefore(14, 3, 1996)) {
    std::int32_t reference = 0, maximum = 0;
    // Older archives hold two numbers instead of the grid; they are applied to the one made by the
    // constructor.
    f.i32(reference).i32(maximum);
    grid_->setCurrent(reference);
    grid_->setMaximum(maximum);
  } else {
    f.required(grid_);
  }
  // Where the last drawing stood.
  std::int32_t start = 0, end = 0;
  // Start and end are written as 0 and ignored on loading, but keep their places in the archive.
  f.i32(start).i32(end).i32(symbolNumber_).required(children_);
}

}  // namespace canvas
