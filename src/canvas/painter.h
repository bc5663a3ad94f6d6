#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <string_view>
#include <vector>

#include "canvas/canvas.h"
#include "canvas/color.h"
#include "canvas/drawing_attributes.h"
#include "canvas/font.h"
#include "canvas/geometry.h"
#include "canvas/text_options.h"

namespace platform {
class Region;
}

namespace canvas {

class KlBitmap;
class KlFreeObject;
class SavedAttributes;

// In device units; 0: square.
struct CornerRadii {
  std::int32_t x = 0;
  std::int32_t y = 0;
};

// Draws on one canvas, with the line, the fill and the font that are set. World coordinates (Wd)
// are for charts; the device coordinates (Dv) that they lead to are what each kind of painter
// defines.
//
// Between beginDrawing() and endDrawing(); outside of that nothing is drawn. What is drawn never
// fails: a file that cannot be written is an error of endDrawing().
class KlPainter : public foundation::KlObject {
 public:
  ~KlPainter() noexcept override;
  KlPainter(const KlPainter&) = delete;
  KlPainter& operator=(const KlPainter&) = delete;

  KlCanvas& getCanvas() const { return *canvas_; }
  KlTGISystem& graphicsSystem() const { return canvas_->graphicsSystem(); }
  // Draws as screens do: arcs, clips, pictures. Printed pages, metafiles and bitmaps too.
  virtual bool isScreenPainter() const { return false; }

  // A drawing pass, with the results of the canvas's.
  virtual int beginDrawing();
  virtual int endDrawing();

  // What the next operations draw with.
  virtual void setLineAttributes(const KlLineAttributes& line);
  const KlLineAttributes& getLineAttributes() const { return line_; }
  // Gradients run over `gradientRect`, without one over each shape.
  virtual void setFillAttributes(const KlFillAttributes& fill, const RectDv& gradientRect = {});
  const KlFillAttributes& getFillAttributes() const { return fill_; }
  // Result::noFont for null.
  virtual void setFont(KlFont* font);
  KlFont* getFont() const { return font_.get(); }
  void setFontAngle(int angle);
  // Puts line and fill back when the result goes out of scope.
  [[nodiscard]] SavedAttributes saveAttributes();
  // An index for a colour that is needed in this pass only.
  std::int32_t getNextTempColorIndex(KlColor color);
  // The next lines lie beside their coordinates, not half on each side: below 0 towards smaller
  // ones, above 0 towards larger ones. Set it back to 0.
  void setLineAlignmentDirections(int x, int y) { lineAlignment_ = {x, y}; }

  // In device units. The width is one of KlLineAttributes, by default the current one.
  static constexpr int currentLine = -32768;
  virtual double getLineWidthDv(int width = currentLine);
  double getUnitLineWidthDv();

  // Shapes. `flags` are those of RectFlag.
  RectDv rectWdToDv(RectWd rect, std::uint32_t flags = 0);
  // A radius of 0 is the client's default; one below 0 counts pixels of the screen.
  void drawRectWd(const RectWd& rect, std::uint32_t flags, std::int32_t radius = 0);
  // Also with a LineFlag.
  void drawLineWd(PointWd from, PointWd to, std::uint32_t flags = 0);
  // Two lines, `gap` to both sides of a horizontal or vertical one.
  void drawDoubleLineWd(PointWd from, PointWd to, int gap);
  // `flags` are PolygonFlag. With `edges`, only those lines from point i to point i + 1 are drawn
  // for which edges[i] is set.
  void drawPolylineWd(std::span<const PointWd> points, std::uint32_t flags = 0,
                      std::span<const bool> edges = {});
  void drawEllipseWd(const RectWd& rect);
  // Degrees, clockwise from the right.
  void drawArcWd(const RectWd& rect, int start, int sweep);
  // Also with a FrameFlag.
  void draw3DFrameWd(const RectWd& rect, std::uint32_t flags);

  virtual void drawLineDv(PointDv from, PointDv to, unsigned style = 0) = 0;
  virtual void drawRectDv(const RectDv& rect, std::uint32_t flags, CornerRadii radii = {});
  virtual void drawPolygonDv(std::span<const PointDv> points, std::uint32_t flags = 0,
                             std::span<const bool> edges = {}) = 0;
  virtual void drawEllipseDv(const RectDv& rect, bool fill = true) = 0;
  virtual void drawArcDv(const RectDv& /*rect*/, int /*start*/, int /*sweep*/) {}
  CornerRadii getCornerRadiiDv(std::int32_t radius, std::uint32_t flags) const;
  // Where the outline of a rounded rectangle crosses the row (takeX) or the column of a point. The
  // point's own coordinate for painters that do not round.
  virtual std::int32_t getRoundedEdgeCoord(PointDv point, bool takeX, const RectWd& /*rect*/,
                                           std::uint32_t /*flags*/, std::int32_t /*radius*/) {
    return takeX ? point.x : point.y;
  }

  // Result::notImplemented from painters that have no path.
  virtual void moveTo(PointDv point);
  virtual void lineTo(PointDv point);

  // The marking of selected objects, for painters that show one: see frameGrowth, HandleFlag and
  // MarkingOverlay.
  void drawMarkingFrameWd(const RectWd& rect, std::uint32_t flags);
  void drawMarkingHandlesWd(const RectWd& rect, std::uint32_t flags);
  void drawMarkingOverlayWd(const RectWd& rect, std::uint32_t flags, int overlay);
  virtual void drawMarkingFrameDv(const RectDv& /*rect*/, int /*growth*/) {}
  virtual void drawMarkingHandlesDv(const RectDv& /*rect*/, HandleFlag) {}
  virtual void drawMarkingOverlayDv(const RectDv& /*rect*/, int /*overlay*/) {}

  // Texts. The width leaves out `lessDv` device units.
  virtual std::int32_t getTextWidthWd(std::u16string_view text, int lessDv = 0);
  virtual double measureTextWidthDv(std::u16string_view text);
  // With another font, and without a painter (null) from the font alone.
  static std::int32_t measureTextWidthWd(KlPainter* painter, KlFont& font, std::u16string_view text,
                                         double aspect = 1.0);
  // How many characters fit into a width.
  std::size_t fitTextLength(std::u16string_view text, std::int32_t width);
  virtual void drawTextDv(std::u16string_view text, PointDv at, TextAnchor anchor = {}) = 0;
  void drawTextLineWd(std::u16string_view text, PointWd at);
  // The result is the rectangle that the text takes, with textReportsRect; else the given one.
  RectWd drawTextLineInRectWd(std::u16string_view text, const RectWd& rect, std::uint32_t flags);
  virtual RectWd drawTextInRectWd(std::u16string_view text, const RectWd& rect,
                                  const TextOptions& options);
  virtual RectDv drawTextInRectDv(std::u16string_view text, const RectDv& rect,
                                  const TextOptions& options);

  // Pictures, for files that refer to them by name (ZMF) or hold their pixels (EPS); others raise
  // Result::notImplemented.
  virtual void drawBitmap(std::u16string_view fileName, PointWd corner, SizeWd size);
  virtual void drawBitmap(const KlBitmap& bitmap, const AreaDv& target);

  // What `draw` draws into an area can be read on a mirrored canvas, too: there it is turned back.
  virtual void drawReadable(const RectDv& /*area*/, const std::function<void()>& draw) { draw(); }

  // Clips. The results are for restoreClip; painters without clips answer null and draw everything.
  using Clip = std::shared_ptr<const platform::Region>;
  enum Combine { replaceClip = 0, intersectClip = 1, excludeFromClip = 4 };
  // A rectangle of zeros removes the clip.
  Clip setClipRectWd(const RectWd& rect, Combine how = intersectClip);
  virtual Clip setClipRect(const RectDv& /*rect*/, Combine = intersectClip) { return nullptr; }
  virtual Clip removeClip() { return nullptr; }
  virtual void restoreClip(const Clip&) {}

  // Everything that follows is turned within a frame of that corner and size; angle 0 ends that.
  struct Rotation {
    int angle = 0;  // 90, 180 or 270 degrees
    PointWd corner;
    SizeWd size;
  };
  void setRotation(const Rotation& rotation) { rotation_ = rotation; }
  bool isRotated() const { return rotation_.angle != 0; }
  PointWd rotatePoint(PointWd point) const;

  // Two symbols for the border of each side: left 0 and 1, top 2 and 3, right 4 and 5, bottom 6
  // and 7. The areas are those of the last pass.
  static constexpr int splitBarSymbols = 8;
  void setSplitBarSymbol(int index, KlFreeObject* symbol);
  KlFreeObject* getSplitBarSymbol(int index) const;
  void setSplitBarArea(int index, const RectWd& area);
  int findSplitBarArea(const RectWd& rect) const;  // −1 when there is none

  // A child window that drawing has hidden, and its place; showSavedWindow brings it back.
  struct SavedWindow {
    std::int64_t window = 0;
    RectDv place;
  };
  SavedWindow savedWindow;
  void showSavedWindow();
  // In place of a text that is being edited: gives the editor's window the font, and keeps it as
  // the saved one where the canvas hides such windows.
  void placeEditor(std::int64_t window, const RectDv& place);

  // For files that keep what is shown together with what it belongs to (ZMF).
  virtual void beginObjectRecord(int /*kind*/, std::u16string_view /*text*/, const RectDv&) {}
  virtual void setObjectId(std::int32_t /*id*/) {}

  std::int32_t viewOption = 0;  // of the view; painters do not look at it

 protected:
  explicit KlPainter(KlCanvas* canvas);

  // What the base's drawRectDv stands on: a filled box, unless noFill is set; with allEdges also
  // its frame.
  virtual void drawFillSimpleRectDv(const RectDv& rect, std::uint32_t flags) = 0;

  // At the end of a pass: gives the graphics of the canvas back as beginDrawing() got it.
  virtual void restoreGraphics() {}

  // Set by every change; painters clear them when they have taken it over.
  bool lineChanged_ = true;
  bool fillChanged_ = true;
  bool fontChanged_ = true;

  const RectDv& gradientRect() const { return gradientRect_; }
  PointDv lineAlignment() const { return lineAlignment_; }

 private:
  void drawEdgesDv(const RectDv& rect, std::uint32_t flags);

  foundation::Ref<KlCanvas> canvas_;
  KlLineAttributes line_;
  KlFillAttributes fill_;
  RectDv gradientRect_;
  foundation::Ref<KlFont> font_;
  std::int32_t nextTempColor_ = Color::firstTemporary;
  PointDv lineAlignment_;
  Rotation rotation_;
  std::array<foundation::Ref<KlFreeObject>, splitBarSymbols> symbols_;
  std::array<RectWd, splitBarSymbols> splitBarAreas_{};
  std::vector<PointDv> points_;  // of drawPolylineWd, kept for its memory
};

class SavedAttributes {
 public:
  explicit SavedAttributes(KlPainter& painter)
      : painter_(painter), line_(painter.getLineAttributes()), fill_(painter.getFillAttributes()) {}
  ~SavedAttributes() {
    painter_.setLineAttributes(line_);
    painter_.setFillAttributes(fill_);
  }
  SavedAttributes(const SavedAttributes&) = delete;
  SavedAttributes& operator=(const SavedAttributes&) = delete;

 private:
  KlPainter& painter_;
  const KlLineAttributes line_;
  const KlFillAttributes fill_;
};

inline SavedAttributes KlPainter::saveAttributes() { return SavedAttributes(*this); }

}  // namespace canvas
