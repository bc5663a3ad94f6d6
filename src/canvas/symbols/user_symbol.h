#pragma once

#include <cstdint>
#include <vector>

#include "canvas/pictures/free_object.h"
#include "foundation/collections/matrix.h"
#include "foundation/collections/ordered.h"

namespace canvas {

// A symbol that users define: closed figures (filled) and open ones (lines) on a SymbolGrid, on top
// of a built-in symbol and of further symbols.
class KlUserSymbol : public KlFreeObject {
  KL_CLASS(4002, 4002, 4001)

 public:
  explicit KlUserSymbol(foundation::KlSystem* system = nullptr);

  static constexpr std::size_t maximumPoints = 100;

  // A point of the figure; a negative code starts a new open one. 0, or Result::cannotGrow when the
  // list is full, Result::cellOffGrid for a code off the grid.
  int addPoint(std::int32_t code);
  int addSeparator();  // closes the figure; 0 or Result::cannotGrow

  // Below 0: the built-in symbol of that number is drawn first. Such a number stays: 8.
  int setSymbolNumber(std::int32_t number);
  std::int32_t getSymbolNumber() const { return symbolNumber_; }
  // The grid point that lies at the centre of the box; 0 or Result::cellOffGrid.
  int setReferencePoint(std::int32_t code);
  std::int32_t getReferencePoint() const { return grid_->getCurrent(); }
  PointWd getReferenceOffset() const;  // from the centre of the grid

  void addChildSymbol(KlUserSymbol* symbol);
  bool includes(const KlUserSymbol& other) const;  // itself, or one of its children does
  KlUserSymbol* getFirstChild();
  KlUserSymbol* getNextChild();  // null at the end

  // With the line and the fill of the painter, and the reference point at `center`.
  void draw(KlPainter& painter, PointWd center, SizeWd size) {
    drawAround(painter, center, size, getReferencePoint());
  }
  void drawYourself(foundation::KlObject* view, foundation::KlObject* container, KlPainter& painter,
                    PointWd corner, SizeWd size) override;

  void fields(foundation::Fields& fields) override;

 private:
  void drawAround(KlPainter& painter, PointWd center, SizeWd size, std::int32_t reference);

  std::vector<std::int32_t> points_;
  std::int32_t symbolNumber_ = 0;
  foundation::Ref<foundation::KlMatrix> grid_;
  foundation::Ref<foundation::KlOrdCltn> children_;
  bool drawing_ = false;  // symbols may hold each other
};

}  // namespace canvas
