#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <unordered_map>
#include <variant>
#include <vector>

#include "platform/graphics/bitmap.h"
#include "platform/graphics/brush.h"
#include "platform/graphics/graphics.h"
#include "platform/graphics/path.h"

namespace platform {

// How logical coordinates lead to those of the device that the picture was made for.
struct GdiMapping {
  enum Mode { text = 1, isotropic = 7, anisotropic = 8 };  // the others have fixed extents
  int mode = text;
  Matrix world;
  PointF windowOrigin;
  PointF windowExtent{1, 1};
  PointF viewportOrigin;
  PointF viewportExtent{1, 1};

  bool hasFreeExtents() const { return mode == isotropic || mode == anisotropic; }
  Matrix matrix() const;
};

struct GdiTextState {
  Argb color = 0xFF000000;
  Argb background = 0xFFFFFFFF;
  bool opaque = true;
  int align = 0;
};

struct GdiPen {
  static constexpr std::uint32_t dashMask = 0xF, invisible = 5, capMask = 0x300, capShift = 8;

  std::uint32_t style = 0;
  double width = 0;
  Argb color = 0xFF000000;
};

struct GdiFont {
  double height = 0;  // negative: of the em square, else of the line
  double angle = 0;   // in degrees, against the clock
  int style = 0;      // as of Font::make
  std::u16string family = u"Arial";
  std::uint8_t charset = 0;
};

// Nothing is drawn with a brush of transparent colour.
using GdiObject = std::variant<std::monostate, GdiPen, Brush, GdiFont>;

// Shapes that fill a box, in the order of their records in an EMF.
enum class GdiBox { ellipse, rectangle, roundRectangle, arc, chord, pie };

// What combines a picture with what is there.
enum class RasterOperation : std::uint32_t {
  copy = 0x00CC0020,
  keepDark = 0x008800C6,    // "and": white leaves what is there
  keepBright = 0x00EE0086,  // "or": black leaves what is there
  invert = 0x00660046,      // black leaves what is there
  brush = 0x00F00021,       // the selected brush in place of a picture
  black = 0x00000042,
  white = 0x00FF0062,
};

// Draws what the records of EMF and WMF say, and keeps the state that they change. All coordinates
// are logical ones.
class GdiPlayer {
 public:
  // `toTarget` leads from the device that the picture was made for to the coordinates of
  // `graphics`, where the picture fills `target`.
  GdiPlayer(Graphics& graphics, const Matrix& toTarget, const RectF& target);

  GdiMapping& mapping() { return state_.mapping; }
  GdiTextState& text() { return state_.text; }
  const GdiFont& font() const { return state_.font; }
  void save();
  void restore(int which);  // negative: so many states back; else the number of the state
  void clipTo(const RectF& rect, Combine how);
  void resetClip();

  void define(std::uint32_t number, GdiObject object);
  void forget(std::uint32_t number) { objects_.erase(number); }
  void select(std::uint32_t number);
  void select(const GdiObject& object);

  void moveTo(PointF to);
  // `onwards` from where the last line ended.
  void drawLines(std::span<const PointF> points, bool onwards);
  void drawCurves(std::span<const PointF> points, bool onwards);
  void drawPolygons(std::span<const std::vector<PointF>> polygons);
  // A round rectangle has corners of the size `from`. Arcs run against the clock, from the
  // direction of one point to that of the other.
  void drawBox(GdiBox shape, const RectF& box, PointF from, PointF to);

  // Shapes between beginPath() and endPath() are not drawn, but make a path.
  void beginPath();
  void endPath() { recording_ = false; }
  void closeFigure() { path_.closeFigure(); }
  void drawPath(bool filled, bool outlined);
  void clipToPath();

  // `advances` has a width for each code unit; else the font decides. `clip` may be null.
  void drawText(std::u16string text, PointF at, std::vector<double> advances, const RectF* clip,
                bool rightToLeft = false);
  void drawImage(const Bitmap& image, const RectF& target, const RectF& source,
                 RasterOperation operation);
  // With less than full alpha (255) the image shines through.
  void blendImage(const Bitmap& image, const RectF& target, const RectF& source, int alpha);
  void fillRectangle(const RectF& rect, RasterOperation operation);
  void fillRectangle(const RectF& rect, const Brush& brush);

  // The box around all that was drawn so far.
  RectF reach() const { return reach_.value_or(RectF()); }

 private:
  struct State {
    GdiMapping mapping;
    GdiTextState text;
    GdiPen pen;
    Brush brush = Argb{0xFFFFFFFF};
    GdiFont font;
    PointF position;
    std::shared_ptr<const Path> clipPath;
    int graphicsState = 0;
  };

  void useMapping();
  void noteReach(const RectF& box);
  void finishShape(bool filled);

  Graphics& graphics_;
  SavedState saved_;
  Matrix toTarget_;
  RectF area_;
  Region wholeClip_;
  State state_;
  std::vector<State> states_;
  std::unordered_map<std::uint32_t, GdiObject> objects_;
  Path path_;
  bool recording_ = false;
  std::optional<RectF> reach_;
};

}  // namespace platform
