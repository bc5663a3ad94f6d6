/*
 * Works out the extents of a cell around the centres of its row and column, and draws it. One set
 * of extents follows the alignment of the bands and gives the bounding box; the other runs through
 * the middle ports and gives the outer box. Sizes from a format are taken only after it has been
 * fitted to this cell's texts, because cells can share a format. Suppressed cells use fixed
 * extents instead, and dummy cells use stored ones.
 */
#include "engine/raster/areas/cell.h"

#include "engine/core/chart/chart.h"
#include "engine/core/chart/chart_system.h"
#include "engine/core/project/project_node.h"
#include "engine/core/views/view.h"
#include "engine/formats/format.h"
#include "engine/links/port_code.h"
#include "engine/raster/bands/graph_band.h"
#include "foundation/core/fields.h"

namespace engine {
namespace {

// Half the size of a suppressed cell: as a point, and as the frame of a node, which keeps as much
// room around it again.
constexpr int32_t kHalfPoint = 2;
constexpr int32_t kHalfFrame = 70;

constexpr Sides<int32_t> onAllSides(int32_t extent) { return {extent, extent, extent, extent}; }

// The port of a side that lies on the centre line of the band.
PortCode alignedPort(Side side, const YcBand* band) {
  // A missing band, or one that is no graph band, counts as centred.
  const auto* const graphBand = dynamic_cast<const YcGraphObjBand*>(band);
  const BandAlignment alignment = graphBand ? graphBand->getAlignment() : BandAlignment::center;
  return PortCode(side, alignment == BandAlignment::start ? -PortCode::maxOffset
                        : alignment == BandAlignment::end ? PortCode::maxOffset
                                                          : 0);
}

}  // namespace

YcCell::YcCell(KlSystem* system) : YcAreaObject(system) {}
YcCell::~YcCell() noexcept = default;

void YcCell::setBand(YcBand& band) {
  bands_[band.getOrientation()] = &band;
  // The second band to be set completes the crossing, so the first one has to learn that the
  // cell's position has changed.
  if (const Ref<YcBand>& other = bands_[across(band.getOrientation())]) {
    other->changedPosition(*this);
  }
}

void YcCell::clearBand(YcBand& band) { bands_[band.getOrientation()] = nullptr; }

bool YcCell::isInShownBands() const {
  return isPlaced() && !bands_.row->isHidden() && !bands_.column->isHidden();
}

YcFormat* YcCell::getFormat() const {
  YcFormat* const own = getOwnFormat();
  return own ? own : &YcChartSystem::of(getSystem()).getDefaultFormat();
}

bool YcCell::hasSuppressedFrame() const {
  // Either band leads to the chart. A cell in no band has no frame and shrinks to a point.
  const YcBand* const band = bands_.row ? bands_.row.get() : bands_.column.get();
  return band && band->getChart()->settings.framesCollapsedNodes &&
         dynamic_cast<const YcProjectNode*>(getOwner());
}

// Others may have had it since.
const YcFormat& YcCell::fitFormat() const {
  // Not null here: a plain cell falls back on the default format, and the dummy cell overrides the
  // methods that call this one. The fit lasts only until another user fits the same format.
  YcFormat* const format = getFormat();
  format->updateContentDrivenWidths(&getDC(), const_cast<YcCell*>(this));
  return *format;
}

int32_t YcCell::getWidth() const { return isSuppressed() ? 0 : fitFormat().getTotalWidth(); }
int32_t YcCell::getHeight() const { return isSuppressed() ? 0 : fitFormat().getTotalHeight(); }

Sides<int32_t> YcCell::getHalfExtents() const {
  // The box of a suppressed node reaches 2 × 70 = 140 to each side, twice as far as the frame
  // drawn in it.
  if (isSuppressed()) return onAllSides(hasSuppressedFrame() ? 2 * kHalfFrame : kHalfPoint);
  // The top port lies on the column's line and settles left and right; the right port lies on the
  // row's line and settles top and bottom.
  return fitFormat().getPortPosition(alignedPort(Side::top, getColumn()),
                                     alignedPort(Side::right, getRow()));
}

Sides<int32_t> YcCell::getPortDistances() const {
  if (isSuppressed()) return onAllSides(hasSuppressedFrame() ? kHalfFrame : kHalfPoint);
  return fitFormat().getPortPosition(PortCode(Side::top), PortCode(Side::right));
}

RectWd YcCell::around(const Sides<int32_t>& extents) const {
  // Both bands must be set, which callers test with isPlaced.
  const int32_t x = bands_.column->getCenter();
  const int32_t y = bands_.row->getCenter();
  return {x - extents.left, y - extents.top, x + extents.right, y + extents.bottom};
}

RectWd YcCell::getBoundingBox() const {
  if (!isPlaced()) return {};
  RectWd box = around(getHalfExtents());
  // A hidden band flattens only its own direction; the other keeps its range.
  if (bands_.column->isHidden()) box.x1 = box.x2 = 0;
  if (bands_.row->isHidden()) box.y1 = box.y2 = 0;
  return box;
}

UpdateBox YcCell::getUpdateBox() const {
  // The distance of 1000 from the limit leaves room for widening the box without overflow.
  constexpr int32_t farOut = INT32_MAX - 1000;
  UpdateBox update{getBoundingBox(), getOwnHilite() ? getOwnHilite()->getLineThickness() : 0};
  if (getFormat() && getFormat()->hasOverflowingTextField()) {
    update.box.x1 = -farOut;
    update.box.x2 = farOut;
    update.plain = false;
  }
  return update;
}

RectWd YcCell::getOuterBox() const {
  if (!isPlaced()) return {};
  const Sides<int32_t> distances = getPortDistances();
  // Distances of 30 to the left and 50 to the right give 50 on both sides, a width of 100.
  const int32_t x = std::max(distances.left, distances.right);
  const int32_t y = std::max(distances.top, distances.bottom);
  return around({x, y, x, y});
}

bool YcCell::overlapsRange(Span range, Axis axis) const {
  return isPlaced() && overlaps(range, bands_[axis]->span()) &&
         YcAreaObject::overlapsRange(range, axis);
}

void YcCell::draw(YcView& view, YcBand& band) {
  // Both bands hold the cell and may ask it to draw; answering only the row paints it once.
  if (bands_.row == &band) YcAreaObject::draw(view, band);
}

void YcCell::drawItself(YcView& view) {
  if (isHidden() || !isInShownBands()) return;
  if (view.showsOutlines) drawOutline(view, Color::grey, Color::yellow);
  if (!isSuppressed()) {
    drawIn(view, getBoundingBox());
  } else if (hasSuppressedFrame()) {
    KlPainter& painter = view.getPainter();
    painter.setLineAttributes({});
    // Takes the extra room off again: a box 280 wide becomes a frame 140 wide. Other suppressed
    // cells draw nothing.
    painter.drawRectWd(widened(getBoundingBox(), -kHalfFrame), allEdges | noFill);
  }
}

void YcCell::fields(Fields& fields) {
  YcAreaObject::fields(fields);
  if (fields.loading() && fields.archive().isVersionBefore(13, 4, 1993)) {
    // Older files have one more byte here; it must be skipped, or the bands would be read from the
    // wrong place.
    fields.archive().readUChar();
  }
  fields.ref(bands_.row).ref(bands_.column);
}

Sides<int32_t> YcDummyCell::getHalfExtents() const {
  // The room is shared out evenly: extents of 10 left and 30 right give 20 on each side.
  return {getWidth() / 2, getHeight() / 2, getWidth() / 2, getHeight() / 2};
}

Sides<int32_t> YcDummyCell::getPortDistances() const { return onAllSides(kHalfPoint); }

void YcDummyCell::fields(Fields& fields) {
  YcCell::fields(fields);
  // Saved charts have this order of sides, so it must stay.
  fields.i32(extents.top).i32(extents.bottom).i32(extents.left).i32(extents.right);
}

}  // namespace engine
