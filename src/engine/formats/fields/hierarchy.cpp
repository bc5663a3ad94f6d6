/*
 * Draws the lines and state symbols that place a table row in a tree, and finds such a symbol
 * under a rectangle. Both tasks first build a short-lived TreeRow, which ties the object's row and
 * column to the tree lines of its bar chart; where none can be built they do nothing. The level
 * comes from the record by way of Hierarchy::getLevel, and TreeRow::offsetOf turns it into a
 * horizontal position for drawing and finding alike. Hierarchy also stores its settings and picks
 * the symbol for a collapsed or expanded row.
 */
#include "engine/formats/fields/hierarchy.h"

#include <algorithm>
#include <optional>

#include "canvas/painter.h"
#include "canvas/pictures/free_object.h"
#include "engine/core/bars/bar_chart.h"
#include "engine/core/bars/tree_lines.h"
#include "engine/formats/fields/field.h"
#include "engine/formats/format.h"
#include "engine/formats/format_system.h"
#include "engine/formats/stored_values.h"
#include "engine/raster/areas/area_object.h"
#include "engine/raster/bands/band.h"
#include "engine/raster/raster.h"

namespace engine {
namespace {

// What a row shows besides its lines.
struct RowState {
  bool symbol = false;
  bool childLine = false;
};

// The symbol and the line to the children are independent: `never` gives the line alone,
// `withoutChildLine` the symbol alone, `always` both. Any other mode gives neither.
constexpr RowState stateOf(StateSymbolMode mode) {
  return {mode == StateSymbolMode::always || mode == StateSymbolMode::withoutChildLine,
          mode == StateSymbolMode::always || mode == StateSymbolMode::never};
}

// One row of a table in the column of a field that shows the tree.
class TreeRow {
 public:
  // Nothing unless it is all that. `left` is where the object's format begins.
  static std::optional<TreeRow> of(const YcFmtField& field, const DataRecord* record,
                                   YcGraphObject* object, std::optional<int32_t> left) {
    // A field that shows no tree skips the cast and with it the whole chain, since each later step
    // depends on the one before.
    auto* const area = field.hierarchy.showsTree ? dynamic_cast<YcAreaObject*>(object) : nullptr;
    YcBand* const row = area ? area->getRow() : nullptr;
    auto* const chart = row ? dynamic_cast<YcBarChart*>(row->getChart()) : nullptr;
    const int level = field.getLevel(record);
    if (!chart || level < 0) return {};
    // Drawing passes the place where the format is being painted; finding has none and takes the
    // area's own left edge.
    const int32_t x = (left ? *left : area->getBoundingBox().x1) + field.position.x;
    // One unit further in, so that a field that begins right on a column's edge is looked up
    // inside that column.
    const YcBand* const column = chart->getRaster().getBandAt(Axis::column, x + 1);
    if (!column) return {};
    return TreeRow(field, *area, chart->treeLines(), *row, *column, level);
  }

  int level() const { return level_; }
  Span span() const { return row_.span(); }
  bool isCollapsed() const { return area_.isCollapsed(); }
  bool continues(int level) const { return lines_.getTreeLineState(column_, row_, level); }
  bool hasLineFromAbove() const {
    return level_ - 1 > field_.hierarchy.levelOffset ||
           row_.getRaster().getBandNo(row_) > lines_.getFirstRowNumber(column_);
  }

  // A forced mode beats the rest, asked in the order row, format, field. Otherwise a row followed
  // by a deeper one has its child line, and its symbol unless one of the three says `never`. A row
  // without children follows the first mode other than `withChildren`, now asked from field to
  // row, and has no child line. So a forced `always` on the row shows a symbol even where there
  // are no children.
  RowState determineState() const {
    const auto ofRow = static_cast<StateSymbolMode>(area_.styleBits);
    const StateSymbolMode ofFormat = field_.getFormat()->getSharedFormat()->stateSymbolMode;
    const StateSymbolMode ofField = field_.hierarchy.stateMode;
    constexpr auto forced = static_cast<uint8_t>(StateSymbolMode::forced);
    for (const StateSymbolMode mode : {ofRow, ofFormat, ofField}) {
      if (uint8_t(mode) & forced) return stateOf(StateSymbolMode(uint8_t(mode) & ~forced));
    }
    const auto modes = {ofField, ofFormat, ofRow};
    if (lines_.getNextTreeLevel(column_, row_) > level_) {
      return {std::ranges::count(modes, StateSymbolMode::never) == 0, true};
    }
    for (const StateSymbolMode mode : modes) {
      if (mode != StateSymbolMode::withChildren) return {stateOf(mode).symbol, false};
    }
    return {};
  }

  KlFreeObject* stateSymbol() const {
    if (level_ < 1 || !determineState().symbol) return nullptr;
    return field_.hierarchy.getStateSymbol(isCollapsed(), area_.getSystem());
  }

  // Of the vertical line of a level, from the start of the indentation.
  int32_t offsetOf(int level) const {
    // Half the content height puts the line in the middle of the symbol's square. With a content
    // height of 200 and an indentation of 300, level 1 is at 100 and level 3 at 700. The product
    // is formed in 64 bits because a deep level times a wide indentation can exceed 32.
    return field_.contentHeight() / 2 +
           boundedLength(int64_t(field_.hierarchy.indentWidth) * (level - 1));
  }

 private:
  TreeRow(const YcFmtField& field, YcAreaObject& area, TreeLines& lines, const YcBand& row,
          const YcBand& column, int level)
      : field_(field), area_(area), lines_(lines), row_(row), column_(column), level_(level) {}

  const YcFmtField& field_;
  YcAreaObject& area_;
  TreeLines& lines_;
  const YcBand& row_;
  const YcBand& column_;
  int level_;
};

// The lines at the row's own level; they keep clear of a symbol of that radius.
void drawBranch(KlPainter& painter, const TreeRow& row, PointWd fork, int32_t end,
                std::optional<int32_t> symbolRadius) {
  // Without a symbol the gap is 0 and the lines meet at the fork.
  const int32_t gap = symbolRadius.value_or(0);
  const bool up = row.hasLineFromAbove();
  const bool down = row.continues(row.level());
  if (up) painter.drawLineWd({fork.x, row.span().from}, {fork.x, fork.y - gap});
  if (down) painter.drawLineWd({fork.x, fork.y + gap}, {fork.x, row.span().to});
  // The horizontal line needs something to start from, a vertical line or a symbol; a row with
  // neither gets no loose stroke.
  if ((up || down || symbolRadius) && end > fork.x + gap) {
    painter.drawLineWd({fork.x + gap, fork.y}, {end, fork.y});
  }
}

}  // namespace

// These are defined here, where KlFreeObject is a complete type; the header only declares it.
StateSymbol::StateSymbol() = default;
StateSymbol::StateSymbol(const StateSymbol&) = default;
StateSymbol& StateSymbol::operator=(const StateSymbol&) = default;
StateSymbol::~StateSymbol() = default;

int Hierarchy::getLevel(const DataRecord* record) const {
  if (levelField < 0 || indentWidth < 1 || !record) return -1;
  const DataField field(levelField);
  const YcDataContainer* const container = record->containerOf(field);
  if (!container) return -1;
  // Subtracted in 64 bits so that extreme values cannot overflow. A stored 5 with an offset of 2
  // gives level 3; a stored 0 gives −2, which is raised to −1 and so counts as no level.
  const int64_t level = int64_t(container->getLongValue(field.entry)) - levelOffset;
  return static_cast<int>(std::clamp<int64_t>(level, -1, deepestLevel));
}

int32_t Hierarchy::getIndent(int level) const {
  // Level 0 and a missing level both leave the content at the margin.
  return level < 1 ? 0 : boundedLength(int64_t(indentWidth) * level);
}

KlFreeObject* Hierarchy::getStateSymbol(bool collapsed, KlSystem* system) const {
  const StateSymbol& symbol = collapsed ? collapsedSymbol : expandedSymbol;
  return symbol.byDefault ? YcFormatSystem::of(system).getDefaultStateSymbol(collapsed)
                          : symbol.own.get();
}

// The sequence of calls is the stored layout and has to stay as it is. Note that the collapsed
// symbol comes before the expanded one, but their flags come the other way round.
void Hierarchy::fields(Fields& f) {
  storedLengths(f.since(6, 5, 1998), indentWidth);
  f.since(6, 5, 1998).i32(levelOffset);
  f.since(25, 1, 1999).i32(showsTree);
  f.since(1, 2, 1999).ref(collapsedSymbol.own).ref(expandedSymbol.own);
  // Cleared before the flags are read, so that stored data too old to hold them uses its own
  // symbols instead of keeping the default of true.
  if (f.loading()) expandedSymbol.byDefault = collapsedSymbol.byDefault = false;
  f.since(2, 2, 1999).i32(expandedSymbol.byDefault).i32(collapsedSymbol.byDefault);
  f.since(9, 2, 1999).i32(keepsFrame);
  storedLengths(f.since(18, 2, 1999), symbolSize);
  treeLineHilite.fields(f.since(25, 2, 1999));
}

void drawTreeLines(const YcFmtField& field, const FormatPaint& paint, const TreeLinePlace& place) {
  const std::optional<TreeRow> row = TreeRow::of(field, paint.record, paint.object, paint.origin.x);
  if (!row) return;
  KlPainter& painter = paint.painter;
  const auto saved = painter.saveAttributes();
  const YcHilite& hilite = field.hierarchy.treeLineHilite.orDefault(paint.hilite.getSystem());
  painter.setLineAttributes(hilite.getLineStyle());
  const auto xOf = [&](int level) { return place.across.from + row->offsetOf(level); };
  const auto [top, bottom] = row->span();

  // Lines of the outer levels that go on past this row. Offsets grow with the level, so the first
  // one beyond the right edge ends the loop.
  for (int level = 1; level < row->level() && xOf(level) < place.across.to; ++level) {
    if (row->continues(level)) painter.drawLineWd({xOf(level), top}, {xOf(level), bottom});
  }
  // The line to the children stands at the next level's position. This comes before the return
  // below because a row of level 0 has no branch of its own but can have children.
  const int32_t childX = xOf(row->level() + 1);
  if (childX < place.across.to && !row->isCollapsed() && row->determineState().childLine) {
    // Where the content reaches below the row, the minimum leaves a line of no length instead of
    // one that runs upwards.
    painter.drawLineWd({childX, std::min(place.contentEnd, bottom)}, {childX, bottom});
  }

  const PointWd fork{xOf(row->level()), place.middle};
  if (row->level() < 1 || fork.x >= place.across.to) return;
  const int32_t half = field.contentHeight() / 2;
  // Without extra reach the line ends where the content begins: at level 2, with an indentation of
  // 300 and half a content height of 100, the fork is at 400 and the length 200, which gives 600,
  // the same as getIndent(2).
  const int32_t length = std::max(field.hierarchy.indentWidth - half + place.reach, 0);
  KlFreeObject* const symbol = row->stateSymbol();
  // No wider than the line is long, so the symbol stays off the content in a narrow indentation.
  const int32_t radius = std::min(half, length);
  drawBranch(painter, *row, fork, std::min(fork.x + length, place.across.to),
             symbol ? std::optional(radius) : std::nullopt);
  // A symbol that would cross the right edge is left out, not cut.
  if (!symbol || fork.x + radius > place.across.to) return;
  const RectWd box =
      fitSymbol(*symbol, {fork.x - radius, fork.y - radius}, 2 * radius, &painter.getCanvas());
  field.drawGraphic(*symbol, painter, box, YcHilite::getDefaultHilite(hilite.getSystem()), nullptr);
}

KlFreeObject* identifyStateSymbol(const YcFmtField& field, const KlCanvas* canvas,
                                  const DataRecord* record, const RectWd& rect,
                                  YcGraphObject* object, int32_t start) {
  const std::optional<TreeRow> row = TreeRow::of(field, record, object, {});
  KlFreeObject* const symbol = row ? row->stateSymbol() : nullptr;
  if (!symbol) return nullptr;
  const int32_t side = field.contentHeight();
  // offsetOf gives the middle of the square, so half the side leads back to its left edge; at
  // level 1 that is `start` itself.
  const PointWd corner{start + row->offsetOf(row->level()) - side / 2, field.contentTop()};
  return touches(rect, fitSymbol(*symbol, corner, side, canvas)) ? symbol : nullptr;
}

}  // namespace engine
