#pragma once

#include <cstddef>
#include <optional>
#include <span>
#include <string_view>
#include <vector>

#include "platform/graphics/bitmap.h"
#include "platform/graphics/brush.h"
#include "platform/graphics/color.h"
#include "platform/graphics/geometry.h"
#include "platform/graphics/path.h"
#include "platform/graphics/pen.h"
#include "platform/graphics/region.h"
#include "platform/graphics/text/text_layout.h"

namespace platform {

struct ImageOptions {
  std::optional<Argb> transparent = {};  // pixels of this colour are left out
  bool grey = false;
  std::span<const std::byte> jpeg = {};  // its file, if it is one, for documents that can hold it
};

// Draws on a bitmap, a page or a metafile. Coordinates are world units, which the transform maps to
// the target's own; both are the same at the start.
//
// Pixel centres lie on whole coordinates. A filled rectangle (x, y, w, h) covers the columns x to
// x + w - 1, an outline with a pen of one pixel x to x + w. Colours blend over what is there.
// Nothing fails: what lies outside of the target, or has no size, is not drawn.
class Graphics {
 public:
  // `page` maps the coordinates of a fresh Graphics to the device, in whose pixels clips are kept.
  explicit Graphics(const Matrix& page = {}) : page_(page) { state_.page = page; }
  virtual ~Graphics() = default;
  Graphics(const Graphics&) = delete;
  Graphics& operator=(const Graphics&) = delete;

  // Device pixels per inch of paper.
  virtual double dpiX() const = 0;
  virtual double dpiY() const = 0;

  // Pixels for one of the units in which a fresh Graphics draws on a bitmap; see Bitmap.
  virtual double pixelRatio() const { return 1; }

  // save() keeps transform, mirroring, clip, smoothing and hatch origin; restore() brings back the
  // state that save() returned, and forgets those saved after it. SavedState does both.
  int save();
  void restore(int state);

  const Matrix& transform() const { return state_.transform; }
  void setTransform(const Matrix& transform) { state_.transform = transform; }
  // These change world units before that transform does.
  void translate(double x, double y) { setTransform(transform() * Matrix::translation(x, y)); }
  void scale(double x, double y) { setTransform(transform() * Matrix::scaling(x, y)); }

  // Charts that run from right to left are drawn like others, on a mirrored target: left and right
  // of that area, in world units, change places. Texts and images are turned back within their own
  // box, so that they can be read. What is mirrored already stays so.
  void mirror(const RectF& area);
  bool isMirrored() const { return state_.page.xx < 0; }
  // Turns back all that is drawn into a box until the state is restored.
  void turnBack(const RectF& box);

  // The clip is a set of device pixels. A rectangle is given in world units, and covers the same
  // pixels as when it is filled.
  const Region& clip() const { return state_.clip; }
  void setClip(const Region& clip) { state_.clip = clip; }
  void clipTo(const RectF& rect, Combine how = Combine::intersect);
  // In world units. As wide as Region::everything while there is no clip.
  RectF clipBounds() const;

  // Smooth edges of shapes; off at the start. Texts are always smooth.
  bool smoothing() const { return state_.smoothing; }
  void setSmoothing(bool on) { state_.smoothing = on; }

  // A place in world units where the pattern of hatches starts.
  PointF hatchOrigin() const { return state_.hatchOrigin; }
  void setHatchOrigin(PointF origin) { state_.hatchOrigin = origin; }

  // Replaces everything within the clip by the colour.
  virtual void clear(Argb color) = 0;
  // Inverts the colours of what a filled rectangle covers. False where there are no pixels.
  virtual bool invert(const RectF& /*rect*/) { return false; }

  virtual void drawPath(const Pen& pen, const Path& path) = 0;
  void drawLine(const Pen& pen, PointF from, PointF to);
  void drawLines(const Pen& pen, std::span<const PointF> points);
  void drawPolygon(const Pen& pen, std::span<const PointF> points);
  void drawRectangle(const Pen& pen, const RectF& rect);
  void drawEllipse(const Pen& pen, const RectF& box);
  // Angles in degrees, clockwise from the right.
  void drawArc(const Pen& pen, const RectF& box, double start, double sweep);

  // Where figures overlap an even number of times, they leave a hole.
  virtual void fillPath(const Brush& brush, const Path& path) = 0;
  void fillRectangle(const Brush& brush, const RectF& rect);
  void fillPolygon(const Brush& brush, std::span<const PointF> points);
  void fillEllipse(const Brush& brush, const RectF& box);

  // TextLayout measures a text, and can be kept to draw it again.
  void drawText(const TextLayout& layout, Argb color);
  void drawText(std::u16string_view text, const Font& font, Argb color, const RectF& box,
                const TextFormat& format = {});
  // From its top left corner on, unlimited.
  void drawText(std::u16string_view text, const Font& font, Argb color, PointF at) {
    drawText(text, font, color, RectF{at.x, at.y, 0, 0});
  }

  // Fits the part `source` of the image, in its units, into `target`; in its own size the pixels
  // are copied as they are, else smoothly scaled.
  void drawImage(const Bitmap& image, const RectF& target, const RectF& source,
                 const ImageOptions& options = {});
  void drawImage(const Bitmap& image, PointF at);

 protected:
  // From world units to device pixels, mirrored or not. `shift` moves the drawing up and to the
  // left by a part of a pixel (in a mirrored one down or to the right): by a hair for shapes
  // without smoothing, by half a pixel for areas that end where their pixels end.
  Matrix deviceTransform(double shift = 0) const;

  // What drawText and drawImage leave to each kind of target: the text's clip is set, the image's
  // options are applied, and both rectangles have a size.
  virtual void drawLayout(const TextLayout& layout, Argb color) = 0;
  virtual void drawPart(const Bitmap& image, const RectF& target, const RectF& source) = 0;
  // For documents that hold a picture as it is, and beside it a mask of what is transparent. False
  // when the target isn't one, or cannot do it with these options.
  virtual bool holdImage(const Bitmap& /*image*/, const RectF& /*target*/, const ImageOptions&) {
    return false;
  }

 private:
  struct State {
    Matrix transform;
    Matrix page;  // mirrored, or moved to where a mirrored box lies
    Region clip;
    bool smoothing = false;
    PointF hatchOrigin;
  };

  // The device pixels that a filled rectangle covers.
  Rect pixelsOf(const RectF& rect) const;

  const Matrix page_;
  State state_;
  std::vector<State> saved_;
  Path path_;          // reused by the shapes above
  TextLayout layout_;  // reused by drawText
};

// Saves the state of a Graphics and restores it at the end of the scope.
class SavedState {
 public:
  explicit SavedState(Graphics& graphics) : graphics_(graphics), state_(graphics.save()) {}
  ~SavedState() { graphics_.restore(state_); }
  SavedState(const SavedState&) = delete;
  SavedState& operator=(const SavedState&) = delete;

 private:
  Graphics& graphics_;
  int state_;
};

}  // namespace platform
