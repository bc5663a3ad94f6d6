/*
 * Keeps one font size in three forms, points, world units and device units, and makes platform
 * fonts from it for drawing and measuring. Points lead: a new face, style or zoom settles the size
 * through getPointSize and derives heights from it, while setHeightWd goes the other way. The
 * stored face name passes through mapFaceName only when a platform font is made. Setters that find
 * a real change raise revision_.
 */
#include "canvas/font.h"

#include <algorithm>
#include <cmath>

#include "canvas/canvas.h"
#include "canvas/figures/arranged_text.h"
#include "canvas/graphics_system.h"
#include "foundation/core/fields.h"
#include "foundation/core/rounding.h"
#include "platform/graphics/text/font_face.h"
#include "platform/graphics/text/text_layout.h"

namespace canvas {
namespace {

// World units in 1/72 inch; all saved heights rest on these very digits.
constexpr double pointSizeWd = 35.27777099609375;

// Up to the next whole unit; a result that was meant to be whole stays.
std::int32_t roundedUp(double value) { return foundation::truncToInt32(std::ceil(value - 1e-9)); }

}  // namespace

// The result views either the caller's characters or static text, so it must not outlive the name
// passed in. Case does not matter for the old names: "@SYSTEM" loses its "@" and becomes Arial.
std::u16string_view mapFaceName(std::u16string_view name) {
  if (name.starts_with(u'@')) name.remove_prefix(1);
  if (name.empty()) return u"Arial";
  static constexpr struct {
    std::u16string_view name;
    std::u16string_view substitute;
  } substitutes[] = {
      {u"MS Sans Serif", u"Arial"}, {u"System", u"Arial"},
      {u"Terminal", u"Arial"},      {u"MS Serif", u"Times New Roman"},
      {u"Courier", u"Courier New"}, {u"Fixedsys", u"Courier New"},
  };
  for (const auto& entry : substitutes) {
    const bool mayMatch = entry.name.size() == name.size();  // spares most names their copy
    if (mayMatch && foundation::KlString(name).isEqualNoCase(entry.name)) return entry.substitute;
  }
  return name;
}

KlFont::KlFont(foundation::KlSystem* system)
    : system_(&KlTGISystem::of(system)), faceName_(foundation::make<foundation::KlString>()) {}

KlFont::KlFont(foundation::KlSystem* system, std::int32_t colorIndex, int size,
               std::u16string_view face, std::int32_t style)
    : KlFont(system) {
  colorIndex_ = colorIndex;
  if (size == 10 && !system_->lineSpacingFonts) {
    // 350 stays as it is, where setPointSize(10) would give 353. getPointSize then answers about
    // 9.92, so a later setPointSize(10) counts as a change.
    setHeightWd(350, true);
  } else if (size > 0) {
    setPointSize(size);
  } else {
    setHeightWd(-size);
  }
  setStyle(style);
  setFaceName(face);
}

void KlFont::setPointSize(int points) {
  if (points == getPointSize()) return;
  points_ = points;
  computeHeights();
}

double KlFont::getPointSize() const {
  if (points_ >= 0) return points_;
  // Files keep only the height, which was rounded up from whole points as a rule.
  const double unitsPerPoint = getUnitsPerPoint();
  const double points = heightWd_ / unitsPerPoint;
  const double whole = std::floor(points);
  // 353 units are 10.006 points; 10 points make 352.78, rounded up 353, so the answer is 10. For
  // 350, 9 points make only 318, and the fraction 9.92 stays.
  return points_ = roundedUp(unitsPerPoint * whole) == heightWd_ ? whole : points;
}

void KlFont::setHeightWd(std::int32_t height, bool exact) {
  if (height == heightWd_) return;
  const double unitsPerPoint = getUnitsPerPoint();
  heightWd_ = height;
  points_ = height / unitsPerPoint;
  if (!exact && !system_->exactFontHeights) {
    // 400 units hold 11.34 points, which become 10, and the height ends as 353.
    points_ = std::floor(points_) - 1;
    heightWd_ = roundedUp(unitsPerPoint * points_);
  }
  // Scales the whole-unit height, whereas computeHeights scales the unrounded one: 10 points at
  // zoom 2 give 706 here and 705.56 there.
  heightDv_ = heightWd_ * zoomFactor_;
  ++revision_;
}

void KlFont::setFaceName(std::u16string_view name) {
  if (name.empty()) name = u"Arial";
  if (*faceName_ == name) return;
  getPointSize();  // by the old face
  faceName_ = foundation::make<foundation::KlString>(name);
  // With lineSpacingFonts a point can be worth another height in each face, so the point size is
  // kept and the heights move.
  computeHeights();
}

void KlFont::setStyle(std::int32_t style) {
  if (style == style_) return;
  // The style enters getUnitsPerPoint too, so points_ must be settled before style_ changes. A
  // font just loaded still has −1 there.
  getPointSize();
  style_ = style;
  computeHeights();
}

void KlFont::setColorIndex(std::int32_t index) {
  if (index == colorIndex_) return;
  colorIndex_ = index;
  ++revision_;
}

void KlFont::setAngle(int angle) {
  if (angle == angle_) return;
  angle_ = static_cast<std::int16_t>(angle);
  ++revision_;
}

void KlFont::computeHeights() {
  const double height = getUnitsPerPoint() * getPointSize();
  heightWd_ = roundedUp(height);
  heightDv_ = height * zoomFactor_;
  ++revision_;
}

void KlFont::adaptToCanvas(const KlCanvas& canvas) {
  const double zoom = canvas.getFactors().y;
  if (zoom == zoomFactor_) return;
  zoomFactor_ = zoom;
  // Starts from points, so that the rounding in heightWd_ is not scaled as well. A height from
  // setDeviceHeight lasts until the zoom changes.
  heightDv_ = getUnitsPerPoint() * getPointSize() * zoom;
  ++revision_;
}

void KlFont::setDeviceHeight(double height) {
  // A height of 13.2 already counts as 14, so that call keeps the fraction and the revision.
  if (height == std::ceil(heightDv_)) return;
  heightDv_ = height;
  ++revision_;
}

bool KlFont::changeDeviceHeight(const KlCanvas& canvas, int delta) {
  const double height = heightDv_ + delta;
  if (height < 3.0 && !(canvas.repaintOptions & KlCanvas::withoutClip)) return false;
  heightDv_ = height;
  heightWd_ = roundedUp(height / zoomFactor_);
  ++revision_;
  return true;
}

double KlFont::getUnitsPerPoint() const {
  if (!system_->lineSpacingFonts) return pointSizeWd;
  // The line spacing at size 1 is the factor: 1.15 would make a point worth 40.57 units. Face and
  // style must therefore be set before heights are derived.
  const platform::Font font = platform::Font::make(mapFaceName(*faceName_), 1, style_);
  return font.lineSpacing() * pointSizeWd;
}

platform::Font KlFont::fontDv(double height) const {
  return platform::Font::ofLineHeight(mapFaceName(*faceName_), height, style_);
}

platform::Font KlFont::fontDv() const { return fontDv(heightDv_); }

platform::Font KlFont::fontWd() const { return fontDv(heightWd_); }

std::int32_t KlFont::getTextWidthWd(std::u16string_view text, double aspect) const {
  if (text.empty()) return 0;
  platform::TextFormat format;
  format.trailingBlanks = text.ends_with(u' ');
  platform::TextLayout& layout = system_->measuringLayout();
  // The layout is shared by the whole graphics system, so its bounds must be read before the next
  // text is arranged.
  layout.arrange(text, fontWd(), {}, format);
  double width = std::ceil(layout.bounds().width);
  // One pixel for each end: bounds of 100.2 become 101, and with pixels 25 units wide 151. An
  // aspect of 2 then gives 75.5, rounded up to 76.
  if (system_->antialiasedTexts) width += 2 * system_->getPixelSizeWd().x;
  return foundation::truncToInt32(std::ceil(width / aspect));
}

KlFont::Measured KlFont::measureTextInRect(std::u16string_view text, const RectWd& rect,
                                           const TextOptions& options) const {
  TextOptions measuring = options;
  measuring.flags |= textReportsRect | textNotDrawn;
  ArrangedText arranged(*system_);
  // World numbers go in as device coordinates along with a font of world height, so the used
  // rectangle comes back in world units.
  arranged.arrange(text, fontWd(), 1, {rect.x1, rect.y1, rect.x2, rect.y2}, measuring);
  const RectDv used = arranged.usedRect();
  return {arranged.lineCount(), {used.x1, used.y1, used.x2, used.y2}};
}

bool KlFont::isEqual(const KlObject* other) const {
  const auto* const font = dynamic_cast<const KlFont*>(other);
  // Device heights count by their rounded-up value, so 13.2 equals 13.9. Fonts that differ only in
  // zoom can therefore be unequal.
  return font && std::ceil(heightDv_) == std::ceil(font->heightDv_) && angle_ == font->angle_ &&
         colorIndex_ == font->colorIndex_ && style_ == font->style_ &&
         *faceName_ == *font->faceName_;
}

std::uint32_t KlFont::hash() const {
  // Uses only values that isEqual compares, so equal fonts share a hash. Height and angle are left
  // out, and fonts differing just there collide.
  return faceName_->hash() + static_cast<std::uint32_t>(colorIndex_ * 3 + style_ * 7);
}

void KlFont::fields(foundation::Fields& f) {
  auto height = static_cast<float>(heightDv_);
  f.i32(heightWd_).f32(height);
  // Saving also cuts the height in memory to float precision, so it matches what the archive
  // holds.
  heightDv_ = height;
  if (f.loading() && f.archive().isVersionBefore(25, 10, 2005)) {
    std::int32_t bits[3] = {};
    f.i32(bits[0]).i32(bits[1]).i32(bits[2]);
    style_ = bits[0] + 2 * bits[1] + 4 * bits[2] + 1;
  } else {
    f.i32(style_);
  }
  f.i32(storedValue_).required(faceName_).i32(colorIndex_);
  f.since(4, 8, 1998).i16(angle_);
  if (f.loading()) {
    // The size must be derived anew from the loaded height, face and style; a cached one would
    // belong to the old state.
    points_ = -1.0;
    ++revision_;
  }
}

}  // namespace canvas
