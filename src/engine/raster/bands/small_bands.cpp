/*
 * Implements three bands that take their place from something else. The adjust band fills what the
 * diagram lacks beside the border boxes, the centre band copies the end of its rank, and the port
 * band centres itself on a port's point. Each computes this in adjustWidth; the centre band can
 * also be told to follow at once. The rank and port are held by plain pointers, which their owners
 * must clear.
 */
#include "engine/raster/bands/small_bands.h"

#include <algorithm>

#include "engine/core/chart/border_boxes.h"
#include "engine/core/chart/chart.h"
#include "engine/core/chart/chart_hilites.h"
#include "engine/core/views/view.h"
#include "engine/links/port.h"
#include "engine/raster/areas/box.h"
#include "engine/raster/fixed_bands.h"
#include "engine/raster/raster.h"
#include "foundation/core/fields.h"

namespace engine {

YcAdjustBand::YcAdjustBand(YcChart* chart, Axis axis) : YcBand(chart, axis, BandType::adjust) {}

YcAdjustBand::~YcAdjustBand() noexcept = default;

void YcAdjustBand::setMinimumBox(YcBox* box) {
  minimumBox_ = box;
  // Outside the layout only the box is noted, and the next adjustWidth takes it into account.
  if (isLayoutActive()) getRaster().adjustBandWidth(this);
}

void YcAdjustBand::forgetMinimumBox() { minimumBox_ = nullptr; }

int32_t YcAdjustBand::getTreeOverlap() const {
  if (!chart_->isTreeChart() || isRow()) return 0;
  const BandList& columns = getRaster().bands(Axis::column);
  int index = columns.indexOf(*this) - 1;
  // The walk starts at the column before this band and goes back as long as columns overlap. If
  // the last column lies from 400 to 700 and the one before it ends at 900, the reach is 900, and
  // a band starting at 700 is overlapped by 200.
  int32_t reach = columns.at(index)->to();
  for (; index > 0 && columns.at(index)->getOverlap() != 0; --index) {
    const int32_t end = columns.at(index - 1)->to();
    if (end == columns.at(index)->from()) break;
    reach = std::max(reach, end);
  }
  return reach - from();
}

// The boxes at the sides stand between those at the top and at the bottom.
int64_t YcAdjustBand::neededWidth() const {
  // The extent of all other bands in this direction. The sums are made in 64 bits, since adding
  // several box heights could overflow 32; adjustWidth limits the result.
  const int64_t others = int64_t{getRaster().getExtent(getOrientation())} - extent();
  if (!isRow()) {
    // With a minimum box 1000 wide and other columns of 800, 200 are needed, or the tree overlap
    // if that is greater.
    return std::max<int64_t>((minimumBox_ ? minimumBox_->getWidth() : 0) - others,
                             getTreeOverlap());
  }
  int64_t needed = minimumBox_ ? minimumBox_->getHeight() : 0;
  for (const BorderSide side : {BorderSide::top, BorderSide::bottom}) {
    for (const auto& box : chart_->borderBoxes().on(side)) needed += box->getHeight();
  }
  return needed - others;
}

int32_t YcAdjustBand::adjustWidth() {
  // A diagram larger than its boxes makes the needed width negative; the band's own width and 0
  // are then the lower bounds.
  return resizeTo(std::max({limited(neededWidth()), getWidth(), 0}));
}

YcHilite* YcAdjustBand::getHilite(bool alternate) const { return getDefaultHilite(alternate); }

YcHilite* YcAdjustBand::getDefaultHilite(bool) const { return chart_->hilites().band.get(); }

// On paper, the frame of a bar chart also closes the diagram off from the room that is left.
void YcAdjustBand::draw(YcView& view, Span, Span) {
  const ChartSettings& settings = chart_->settings;
  if (!chart_->isBarChart() || !chart_->isOutputActive()) return;
  if (!settings.frameShown || settings.frameColor == Color::none || extent() == 0) return;

  const Axis axis = getOrientation();
  const YcRaster& raster = getRaster();
  // The line runs from the end of the last fixed band in the other direction to the start of that
  // direction's adjust band, so it covers just the diagram.
  const int32_t start = raster.getBandAtIndex(across(axis), fixedBandsOf(across(axis)) - 1)->to();
  const int32_t end = raster.getAdjustBand(across(axis)).from();
  KlPainter& painter = view.getPainter();
  painter.setLineAttributes({.color = settings.frameColor});
  painter.drawLineWd(pointOf(axis, from(), start), pointOf(axis, from(), end));
}

void YcAdjustBand::fields(Fields& f) {
  YcBand::fields(f);
  if (f.since(14, 12, 1999).absent()) f.link(chart_);
  f.ref(minimumBox_);
}

YcCenterBand::YcCenterBand(YcChart* chart, Axis axis, YcBand* rank)
    : YcGraphObjBand(chart, axis, BandType::center), partner_(rank) {
  width_ = usualWidth;
}

void YcCenterBand::followPartner() {
  if (!partner_) return;
  // A rank ending at 1000 puts a band of width 250 at 1000 to 1250, with its centre line at 1125.
  // The span must be set first, because from() is read for the centre line.
  setSpan({partner_->to(), partner_->to() + getWidth()});
  setCenterLine(from() + getWidth() / 2);
}

int32_t YcCenterBand::adjustWidth() {
  followPartner();
  // The result is 0 even if the band has moved or changed its extent.
  return 0;
}

void YcCenterBand::fields(Fields& f) {
  YcGraphObjBand::fields(f);
  YcBand* partner = partner_;  // a loaded one is told by its rank
  f.link(partner);
}

YcPortBand::YcPortBand(YcChart* chart, Axis axis, BandType type, YcPort* port)
    : YcGraphObjBand(chart, axis, type), port_(port) {}

// Places the band around the port's point, or around the parent's centre if there is no point.
// Half widths of 30 and 50 at a centre of 500 give 460 to 540, with the centre line at 490. A
// hidden band shrinks to nothing at the parent's centre. The result is how far the end has moved,
// not the change of extent.
int32_t YcPortBand::adjustWidth() {
  const YcBand* const parent = getParentBand();
  if (!parent || !port_) return 0;
  HalfWidths halves = isLayoutActive() ? getHalfWidths() : HalfWidths{0, provisionalTrackExtent};
  if (isHidden()) halves = {};
  const std::optional<PointWd> point = isHidden() ? std::nullopt : port_->findPoint();
  const int32_t center = point ? along(*point, getOrientation()) : parent->getCenter();
  const int32_t oldEnd = to();
  setSpan({center - halves.sum() / 2, center + halves.sum() / 2});
  setCenterLine(from() + halves.before);
  return to() - oldEnd;
}

void YcPortBand::setRecalcNeeded(RecalcState state) {
  if (getParentBand()) getParentBand()->setRecalcNeeded(state);
}

bool YcPortBand::isSelfHidden() const {
  // Without a parent the band counts as hidden and, below, as unoccupied, so it is not drawn.
  return !getParentBand() || getParentBand()->isSelfHidden();
}

bool YcPortBand::isOccupied() const { return getParentBand() && getParentBand()->isOccupied(); }

bool YcPortBand::isEqual(const KlObject* other) const {
  const auto* const band = dynamic_cast<const YcPortBand*>(other);
  // Only the spans are compared: bands of different ports are equal if they lie in the same place.
  return band && band->span() == span();
}

void YcPortBand::fields(Fields& f) {
  YcGraphObjBand::fields(f);
  f.link(port_);
}

}  // namespace engine
