/*
 * Gives a format field its font, inner room, background, marks and stored form. The own font is
 * made on first use, and a lowered copy stands in for it when text has to fit a smaller height;
 * changes of the font go through changeFont, which drops what was derived from the old one.
 * Drawing merges colours from the highlight, the field and the paint call, in rising order of
 * precedence. Copies and files carry the lasting settings, not the lowered font.
 */
#include "engine/formats/fields/field.h"

#include <algorithm>
#include <cmath>

#include "canvas/graphics_system.h"
#include "canvas/painter.h"
#include "engine/formats/fields/legend_field.h"
#include "engine/formats/fields/symbol_field.h"
#include "engine/formats/fields/text_field.h"
#include "engine/formats/format.h"
#include "engine/formats/stored_values.h"
#include "engine/raster/areas/free_objects.h"
#include "foundation/core/guards.h"
#include "foundation/core/rounding.h"
#include "vocabulary/container.h"

namespace engine {
namespace {

constexpr int largestFontSize = 10'000;
constexpr double unitsPerPoint = 35.27777099609375;

const FieldColor* colorOf(const YcFmtField& field, const FormatPaint& paint) {
  // Searched from the end, so the colour that was given last for a field wins.
  const auto found = std::find_if(paint.fieldColors.rbegin(), paint.fieldColors.rend(),
                                  [&](const FieldColor& color) { return color.field == &field; });
  return found == paint.fieldColors.rend() ? nullptr : &*found;
}

// Whether any of the colours that its pattern shows is set.
bool hasOwnFill(const YcFmtField& field) {
  const auto isSet = [](int32_t color) { return color > 0; };
  // This pattern shows the second colour alone, so a first one that is set does not count.
  if (field.fillPattern == FillPattern::solidSecondColor) return isSet(field.fillColors[1]);
  return std::any_of(field.fillColors.begin(),
                     field.fillColors.begin() + KlFillAttributes::colorCountOf(field.fillPattern),
                     isSet);
}

KlFillAttributes fillOf(const YcFmtField& field, const YcHilite& hilite, const FieldColor* given) {
  KlFillAttributes fill = hilite.getFillStyle();
  if (field.fillPattern != FillPattern::unset) fill.pattern = field.fillPattern;
  int32_t* const slots[] = {&fill.color1, &fill.color2, &fill.color3};
  for (std::size_t slot = 0; slot < field.fillColors.size(); ++slot) {
    if (field.fillColors[slot] > 0) *slots[slot] = field.fillColors[slot];
  }
  // The given colour replaces the last one that the pattern uses: with two colours it becomes
  // color2, and color1 stays as it was.
  if (given) *slots[fill.getColorCount() - 1] = given->color;
  return fill;
}

// In files a large number is a height in world units; old ones have all their sizes that way.
void storedFontSize(Fields f, int32_t& points) {
  constexpr int32_t smallestHeight = 141;
  // 10 points are stored as 10, but 200 points as the height 7055, which reads back as 199.98 and
  // is rounded up to 200. An old height of 352 becomes 10 points in the same way. Saving passes
  // through these lines too and ends with the size it began with.
  int32_t size = points < smallestHeight ? points : truncToInt32(points * unitsPerPoint);
  f.i32(size);
  if (size >= smallestHeight) size = truncToInt32(std::ceil(size / unitsPerPoint));
  points = std::clamp(size, 1, largestFontSize);
}

void storedColor(Fields f, int32_t& color) {
  f.i32(color);
  color = Color::fromCaller(color);
}

}  // namespace

YcFmtField::YcFmtField() = default;

YcFmtField::~YcFmtField() noexcept = default;

KlSystem* YcFmtField::getSystem() const { return getFormat() ? getFormat()->getSystem() : nullptr; }

// The font

KlFont& YcFmtField::ownFont() const {
  // Made on demand and not in the constructor, since getSystem has no answer until the field
  // belongs to a format.
  if (!font_) font_ = make<KlFont>(getSystem(), Color::black, defaultFontSize, u"Arial");
  return *font_;
}

const KlFont& YcFmtField::getOwnFont() const { return ownFont(); }

KlFont& YcFmtField::getFont() const { return lowered_ ? *loweredFont_ : ownFont(); }

KlFont& YcFmtField::changeFont() {
  // The lowered copy and the cached height both stem from the old font, and would outlive the
  // change if they were not dropped here.
  lowered_ = false;
  loweredFont_ = nullptr;
  fontHeightCache_ = 0;
  return ownFont();
}

void YcFmtField::setFontName(std::u16string_view name) { changeFont().setFaceName(name); }
void YcFmtField::setFontStyle(int32_t style) { changeFont().setStyle(style); }
void YcFmtField::setFontColor(int32_t color) { changeFont().setColorIndex(color); }

void YcFmtField::setFontSize(int32_t points) {
  fontSize_ = std::clamp(points, 1, largestFontSize);
  fontHeightCache_ = 0;
  // The font has a size of its own that need not be whole. One of 9.8 points rounds to 10 and is
  // left alone when 10 is asked for.
  if (fontSize_ != std::lround(ownFont().getPointSize())) changeFont().setPointSize(fontSize_);
}

int32_t YcFmtField::getFontHeight() const {
  // 0 means not worked out yet. With the fixed factor 10 points give 352; a measured height asks
  // the font for its units and rounds up.
  if (fontHeightCache_ == 0) {
    const KlTGISystem& graphics = KlTGISystem::of(getSystem());
    const bool measured =
        graphics.exactFontHeights || (graphics.lineSpacingFonts && fontSize_ == defaultFontSize);
    fontHeightCache_ = truncToInt32(measured ? std::ceil(fontSize_ * ownFont().getUnitsPerPoint())
                                             : fontSize_ * unitsPerPoint);
  }
  return fontHeightCache_;
}

int32_t YcFmtField::getLineHeight() const {
  // The font may need more room than the nominal height, so a line gets the larger of the two.
  return std::max(getFontHeight(), truncToInt32(fontSize_ * ownFont().getUnitsPerPoint()));
}

void YcFmtField::setFontHeightWd(int32_t height) {
  // This can lower the font but not raise it. If the own height is 352 by both measures, 300
  // switches to the copy, and 400 switches back to the own font. The copy is kept for the next
  // time.
  lowered_ = height < getFontHeight() && height < ownFont().getHeightWd();
  if (!lowered_) return;
  if (!loweredFont_) loweredFont_ = make<KlFont>(ownFont());
  loweredFont_->setHeightWd(std::max(height, 1), true);
}

// Geometry

SizeWd YcFmtField::withMargins(SizeWd content) const {
  // Added in 64 bits, so that large margins cannot overflow before the sum is bounded.
  return {boundedLength(int64_t(content.width) + margins.left + margins.right),
          boundedLength(int64_t(content.height) + margins.top + margins.bottom)};
}

RectWd YcFmtField::getContentRect(PointWd origin) const {
  RectWd rect = getRect(origin);
  if (getFormat() && getFormat()->partInSight) {
    // The part in sight counts from the origin and cuts the field before the margins come off. A
    // field from 0 to 1000 with 200 to 600 in sight and margins of 10 leaves 210 to 590, so
    // content is aligned within what can be seen.
    rect.y1 = std::max(rect.y1, origin.y + getFormat()->partInSight->from);
    rect.y2 = std::min(rect.y2, origin.y + getFormat()->partInSight->to);
  }
  return {rect.x1 + margins.left, rect.y1 + margins.top, rect.x2 - margins.right,
          rect.y2 - margins.bottom};
}

PointWd YcFmtField::alignIn(const RectWd& room, SizeWd content) const {
  // Content larger than the room has no spare, so it starts at the left or top edge whatever the
  // alignment. Content of 40 centred in 100 moves by 30.
  const SizeWd spare{std::max(widthOf(room) - content.width, 0),
                     std::max(heightOf(room) - content.height, 0)};
  PointWd corner{room.x1, room.y1};
  if (horAlignment == HorizontalAlignment::center) corner.x += spare.width / 2;
  if (horAlignment == HorizontalAlignment::right) corner.x += spare.width;
  if (verAlignment == VerticalAlignment::center) corner.y += spare.height / 2;
  if (verAlignment == VerticalAlignment::bottom) corner.y += spare.height;
  return corner;
}

int32_t YcFmtField::contentHeight() const {
  // A symbol size of 0 or more is taken as set, but no wider than the indent. A negative one gives
  // two thirds of the symbol measure, so 300 makes 200. Neither exceeds the height of the room.
  const int32_t wanted = hierarchy.symbolSize >= 0
                             ? std::min(hierarchy.symbolSize, hierarchy.indentWidth)
                             : stateSymbolMeasure() * 2 / 3;
  return std::min(wanted, heightOf(getContentRect()));
}

int32_t YcFmtField::contentTop() const {
  const RectWd room = getContentRect();
  // Counts from the top of the field, hence the position comes off. A room that starts 5 below it,
  // 100 high with content of 40, gives 35.
  return room.y1 - position.y + (heightOf(room) - contentHeight()) / 2;
}

double getPixelAspect(const KlCanvas* canvas) {
  // Without a canvas, or if both directions zoom alike, a square in world units is also one on the
  // device.
  if (!canvas || canvas->has(KlCanvas::isotropicZoom)) return 1;
  return canvas->getFactors().y / canvas->getFactors().x;
}

RectWd fitSymbol(KlFreeObject& graphic, PointWd corner, int32_t side, const KlCanvas* canvas) {
  constexpr int32_t probe = 1000;
  // Asks the graphic how high it would be at a width of 1000, to learn its proportions. With a
  // side of 300 and an aspect of 1, a height of 2000 gives 150 by 300, moved right by 75; a height
  // of 500 gives 300 by 150, moved down by 75.
  const int64_t height =
      graphic.adjustExtent(nullptr, nullptr, int(ExtentRule::heightByWidth), {probe, probe}).height;
  const int32_t room = boundedLength(truncToInt32(side * getPixelAspect(canvas)));
  const SizeWd size = height > probe ? SizeWd{limited(int64_t(room) * probe / height), side}
                                     : SizeWd{room, limited(side * height / probe)};
  return moved({0, 0, size.width, size.height},
               {corner.x + (room - size.width) / 2, corner.y + (side - size.height) / 2});
}

// Drawing

void YcFmtField::drawBackground(const FormatPaint& paint) {
  if (size.width == 0 || size.height == 0) return;
  const FieldColor* const given = colorOf(*this, paint);
  const bool shaded =
      region == FormatRegion::frame && paint.hilite.getFieldFillMode() == FieldFill::shaded;
  // Without a colour of its own, a given one or a shaded frame, the field paints no fill and what
  // lies beneath stays visible. The frame of the leaf is drawn either way.
  if (given || shaded || hasOwnFill(*this)) {
    paint.painter.setLineAttributes({.width = 0, .type = LineType::none});
    paint.painter.setFillAttributes(fillOf(*this, paint.hilite, given));
    const uint32_t flags = insetVisibleLeft | insetVisibleTop;
    paint.painter.drawRectWd(getRect(paint.origin), shaded ? flags | shadedBox : flags);
  }
  drawLeafFrame(paint);
}

void YcFmtField::drawLeafFrame(const FormatPaint& paint) const {
  if (!hierarchy.hidesEdges()) YcFmtLeaf::drawLeafFrame(paint);
}

void YcFmtField::drawGraphic(KlFreeObject& graphic, KlPainter& painter, const RectWd& box,
                             const YcHilite& hilite, const DataRecord* record) const {
  // Should drawing the graphic lead back to this field, the inner call returns at once instead of
  // going on without end. The flag is restored on leaving.
  if (drawsGraphic_ || widthOf(box) < 1 || heightOf(box) < 1) return;
  const Restore drawing(drawsGraphic_, true);
  // A highlight of the graphic's own replaces that of the field as a whole; if its line colour is
  // unset, the font colour steps in.
  const YcHilite* const own = ownHiliteOf(graphic);
  KlLineAttributes line = own ? own->getLineStyle() : hilite.getLineStyle(record);
  if (own && own->values.line.color.index == Color::unset) line.color = ownFont().getColorIndex();
  painter.setLineAttributes(line);
  painter.setFillAttributes(own ? own->getFillStyle() : hilite.getFillStyle(record));
  graphic.drawYourself(nullptr, nullptr, painter, {box.x1, box.y1}, {widthOf(box), heightOf(box)});
}

void YcFmtField::drawMark(MarkType type, KlPainter& painter, PointWd origin,
                          const YcHilite* hilite) const {
  const RectWd content = getContentRect(origin);
  const uint32_t edges = getEdgeCode();
  switch (type) {
    case MarkType::frame:
    case MarkType::frameInside:
      painter.setLineAttributes(hilite ? hilite->getLineStyle() : KlLineAttributes{});
      // The frame grows outwards by 2 or inwards by 2, and shares one word of flags with the code
      // of the edges.
      return painter.drawMarkingFrameWd(content,
                                        edges | frameGrowth(type == MarkType::frame ? 2 : -2));
    case MarkType::inverted:
    case MarkType::darkened:
    case MarkType::brightened:
      return painter.drawMarkingOverlayWd(content, edges, static_cast<int>(type));
    case MarkType::handles:
    case MarkType::handlesInside:
      painter.setLineAttributes({.width = 0, .type = LineType::none});
      painter.setFillAttributes(hilite ? hilite->getFillStyle()
                                       : KlFillAttributes{.color1 = Color::standard});
      return painter.drawMarkingHandlesWd(
          content, edges | (type == MarkType::handles ? handlesOutside : handlesInside));
    case MarkType::shaded:
      // A raised field looks pressed in when marked; the others get a grey box without fill.
      if (effect3D == Effect3D::raised) {
        return painter.draw3DFrameWd(getRect(origin), edges | sunkenFrame);
      }
      painter.setLineAttributes({.color = Color::grey});
      return painter.drawRectWd(getRect(origin), edges | allEdges | noFill);
    default:
      return;
  }
}

// Copies and files

void YcFmtField::copyAttributesTo(YcFmtLeaf& target) const {
  YcFmtLeaf::copyAttributesTo(target);
  auto* const field = dynamic_cast<YcFmtField*>(&target);
  // A leaf of another kind has taken what leaves have in common, and has no place for the rest.
  if (!field) return;
  // The target gets a font object of its own, so a later change to one field does not show in the
  // other. It starts without a lowered font, since that depends on the height the source was last
  // given.
  field->font_ = font_ ? make<KlFont>(*font_) : nullptr;
  field->loweredFont_ = nullptr;
  field->lowered_ = false;
  field->fontSize_ = fontSize_;
  field->fontHeightCache_ = fontHeightCache_;
  field->margins = margins;
  field->horAlignment = horAlignment;
  field->verAlignment = verAlignment;
  field->fillPattern = fillPattern;
  field->fillColors = fillColors;
  field->markType = markType;
  field->hierarchy = hierarchy;
  field->priority = priority;
  field->smallestFontSize = smallestFontSize;
  field->expandsPagePlaceholders = expandsPagePlaceholders;
  field->editable = editable;
  field->userText = userText;
}

void YcFmtField::fields(Fields& f) {
  // The same calls read and write, so their order is the file format. A value added later needs a
  // date of its own, by which older files are known to lack it.
  YcFmtLeaf::fields(f);
  f.i8(horAlignment).i8(verAlignment);
  storedLengths(f, margins.bottom, margins.left, margins.right, margins.top);
  fontFields(f);
  storedColor(f.since(5, 3, 1997), fillColors[0]);
  f.since(2, 7, 1997).i16(markType);
  storedText(f.since(4, 8, 1997), userText);
  f.since(4, 8, 1997).i32(userData);

  // The number of the level field is stored in two parts, the entry here and the container much
  // further down. They are put together at the end, once both have been read.
  StoredDataField level(hierarchy.levelField);
  f.since(6, 5, 1998).i16(level.field.entry);
  hierarchy.fields(f);
  f.since(24, 8, 2000).i32(smallestFontSize);
  f.since(26, 3, 2001).i32(editable);
  f.since(22, 5, 2002).i32(priority);
  f.since(10, 8, 2004).i32(expandsPagePlaceholders);
  furtherFillFields(f.since(1, 4, 2005));
  f.since(27, 6, 2005).i16(level.field.container);
  if (f.loading()) hierarchy.levelField = level.number();
}

void YcFmtField::fontFields(Fields& f) {
  // Saving makes the font if nobody has asked for it yet, so that it gets stored. Without a format
  // there is no system to make it in, and font_ is written as it is.
  if (!f.loading() && getFormat()) ownFont();
  f.ref(font_);
  // Files older than the first date have the effect at this place, unless they are older than the
  // second as well.
  if (f.since(22, 11, 1995).absent()) f.since(24, 7, 1992).i32(effect3D);
  storedFontSize(f.since(17, 5, 1994), fontSize_);
}

void YcFmtField::furtherFillFields(Fields f) {
  std::vector further{fillColors[1], fillColors[2]};
  f.u16(fillPattern).elements(further, [&](int32_t& color) { storedColor(f, color); });
  // The file may bring another number of colours. Surplus ones are dropped and lacking ones become
  // 0, which counts as not set, so the copy fits the two slots behind the first.
  further.resize(2);
  std::ranges::copy(further, fillColors.begin() + 1);
}

Ref<YcFmtLeaf> newField(FieldKind kind, std::u16string_view name) {
  const Ref<YcFmtLeaf> leaf = [kind]() -> YcFmtLeaf* {
    switch (kind) {
      case FieldKind::text:
        return new YcTextField;
      case FieldKind::symbol:
        return new YcSymbolField;
      case FieldKind::filler:
        return new YcFmtFiller;
      case FieldKind::gauge:
        return new YcGaugeField;
      default:
        // A kind not named above also ends up as a legend field, so the result is not null.
        return new YcLegendNodeField;
    }
  }();
  leaf->setName(name);
  return leaf;
}

}  // namespace engine
