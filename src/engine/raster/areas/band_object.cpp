/*
 * Places an object by one band of its own and a span of bands across it, and fits its format to
 * the rectangle that results. The size that the format needs and the kind of format decide how far
 * the rectangle follows the bands. Drawing computes the box, then fits the format, then picks the
 * part of a high row that is in sight; the last two keep this order because fitting resets that
 * part. Without a band, a format or a span the box is empty and nothing is drawn.
 */
#include "engine/raster/areas/band_object.h"

#include <algorithm>

#include "engine/core/chart/chart.h"
#include "engine/core/views/view.h"
#include "engine/formats/table_format.h"
#include "engine/raster/areas/box.h"
#include "engine/raster/raster.h"
#include "foundation/core/fields.h"

namespace engine {

SizeWd neededSizeOf(const YcFormat& format) {
  // The kind decides the static casts, so a format must report the kind that matches its class.
  switch (format.getKind()) {
    case FormatKind::box: {
      const auto& box = static_cast<const YcBoxFormat&>(format);
      return {box.getOuterWidth(), box.getOuterHeight()};
    }
    case FormatKind::table:
      return {format.getTotalWidth(), static_cast<const YcTableFormat&>(format).getRowHeight()};
    default:
      return {format.getTotalWidth(), format.getTotalHeight()};
  }
}

YcBandObj::YcBandObj(KlSystem* system, YcBand* first, YcBand* last)
    : YcAreaObject(system), first_(first), last_(last) {}

YcBandObj::~YcBandObj() noexcept = default;

// Bands

void YcBandObj::setBand(YcBand& band) {
  // Further bands are ignored until clearBand has released this one.
  if (band_) return;
  band_ = &band;
  invalidateMarkedBand();
}

void YcBandObj::clearBand(YcBand& band) {
  if (band_ != &band) return;
  // Runs while band_ is still set, as in setBand.
  invalidateMarkedBand();
  band_ = nullptr;
}

void YcBandObj::setSpan(YcBand* first, YcBand* last) {
  first_ = first;
  last_ = last;
}

YcBand* YcBandObj::getRowOrColumn(Axis axis) const {
  if (!band_) return nullptr;
  return band_->getOrientation() == axis ? band_ : first_.get();
}

// Geometry

int32_t YcBandObj::getWidth() const {
  return band_ && !band_->isRow() && getFormat() ? neededSizeOf(*getFormat()).width : 0;
}

int32_t YcBandObj::getHeight() const {
  return band_ && band_->isRow() && getFormat() ? neededSizeOf(*getFormat()).height : 0;
}

// On a page, a box beside the diagram also reaches over the padding above that.
int32_t YcBandObj::getSpanStart() const {
  // Needs band_ and first_; getBoundingBox tests both before it calls this.
  if (band_->isRow() || !band_->getChart()->isOutputActive()) return first_->from();
  const BandList& rows = band_->getRaster().bands(Axis::row);
  // Applies only if the span starts at rows.at(1) and the last sub-band before it is empty. If
  // that one starts at 0 and the span at 40, the box starts at 0.
  const YcBand* const above = first_ == rows.at(1) ? rows.first()->getLastSubBand() : nullptr;
  return above && above->isEmpty() ? above->from() : first_->from();
}

RectWd YcBandObj::getBoundingBox() const {
  const YcFormat* const format = getFormat();
  if (!band_ || band_->isHidden() || !format || !first_ || !last_) return {};
  const Axis axis = band_->getOrientation();
  const FormatKind kind = format->getKind();
  const SizeWd needed = neededSizeOf(*format);

  // The rows of a table share their format, which takes the width of whichever is drawn.
  const bool stretches = kind == FormatKind::table || (kind != FormatKind::box && !band_->isRow());
  const int32_t start = getSpanStart();
  // Formats that do not stretch get at least the length they need. In a row with a span from 100
  // to 180 and a needed width of 120, a plain format gets 120 and reaches 220, while a table keeps
  // 80. A widthLimit of 90 then cuts the 120 to 90, even below the need.
  int32_t length = std::max(last_->to() - start, stretches ? 0 : along(needed, across(axis)));
  if (band_->isRow() && widthLimit > 0) length = std::min(length, widthLimit);

  Span crosswise = band_->span();
  if (kind == FormatKind::box || !band_->isRow()) {
    // Centred on the band, whose own extent no longer counts: with the centre at 50 and a need of
    // 30 the box runs from 35 to 65.
    const int32_t half = along(needed, axis) / 2;
    crosswise = {band_->getCenter() - half, band_->getCenter() + half};
  }
  return rectOf(axis, crosswise, {start, start + length});
}

void YcBandObj::fitFormatToBox(bool invalidate, bool keepTableHeight) {
  YcFormat* const format = getFormat();
  if (!format || !band_ || !first_) return;
  // The format can be shared, so a part left from another row must not remain.
  format->partInSight.reset();
  if (format->getKind() == FormatKind::table) {
    auto& table = static_cast<YcTableFormat&>(*format);
    keepTableHeight ? table.adjustToBand(*first_) : table.fitToRow(*first_, band_->extent());
  } else if (format->getKind() == FormatKind::box) {
    const RectWd box = getBoundingBox();
    SizeWd wanted = neededSizeOf(*format);
    const Axis run = across(band_->getOrientation());
    // Across the band the needed size stays; along the span the length of the box replaces it. In
    // a row, a need of 60 by 20 and a box 90 long give 90 by 20. If the format has that size
    // already, neither a relayout nor a repaint follows.
    along(wanted, run) = along(box, run).length();
    if (wanted == SizeWd{format->getTotalWidth(), format->getTotalHeight()}) return;
    format->relayout(wanted.width, wanted.height);
  }
  if (invalidate) band_->getChart()->invalidateGraphObject(this);
}

void YcBandObj::keepInSight(const KlCanvas& canvas) {
  YcFormat* const format = getFormat();
  if (!format || format->getKind() != FormatKind::table || !band_ || !band_->isRow()) return;
  const Span seen = along(canvas.getRectWd(), Axis::y);
  const int32_t height = band_->extent(), needed = neededSizeOf(*format).height;
  // Also ensures that height exceeds needed, without which the bounds of the clamps below could
  // cross.
  if (height <= std::max(seen.length(), needed)) return;
  // At an end of the row that is just in sight, its texts go out with it.
  format->partInSight = Span{std::clamp(seen.from - band_->from(), 0, height - needed),
                             std::clamp(seen.to - band_->from(), needed, height)};
}

// Drawing

void YcBandObj::draw(YcView& view, YcBand& band) {
  // Other bands may pass the call on, but only its own band draws it.
  if (isInBand(band)) YcAreaObject::draw(view, band);
}

void YcBandObj::drawItself(YcView& view) {
  if (isHidden()) return;
  const RectWd rect = getBoundingBox();
  if (widthOf(rect) == 0) return;
  // Done at each drawing, since another row may have fitted the shared format to itself. No
  // repaint is asked for, as this is already one.
  fitFormatToBox(false);
  keepInSight(view.getCanvas());
  // A box draws itself, and gets the rectangle computed here.
  if (auto* const box = dynamic_cast<YcBox*>(getOwner())) {
    box->drawInRaster(view, rect);
  } else {
    drawIn(view, rect);
  }
}

void YcBandObj::fields(Fields& fields) {
  YcAreaObject::fields(fields);
  // The span is held by reference, its own band only linked, since that band holds this object.
  fields.link(band_).ref(first_).ref(last_);
}

}  // namespace engine
