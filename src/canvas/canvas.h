#pragma once

#include <array>
#include <cmath>
#include <cstdint>

#include "canvas/geometry.h"
#include "canvas/output_type.h"
#include "foundation/core/object.h"
#include "foundation/core/rounding.h"
#include "foundation/core/text.h"

namespace foundation {
class KlSystem;
}

namespace platform {
class Graphics;
}

namespace canvas {

class KlPainter;
class KlPrinterProperties;
class KlTGISystem;

// What everything is drawn on: a view's window or bitmap, a printed page, a file. It knows where
// its drawing area lies on the device and which part of the world it shows; a painter draws on it.
//
//   canvas->prepareOutput(properties, size)        printed and exported pages only
//   while (canvas->beginDrawing() ... endDrawing())
//   canvas->endDocument()
//
// Painters call these three themselves. One thread at a time uses a canvas.
class KlCanvas : public foundation::KlObject {
 public:
  ~KlCanvas() noexcept override;
  KlCanvas(const KlCanvas&) = delete;
  KlCanvas& operator=(const KlCanvas&) = delete;

  foundation::KlSystem* getSystem() const { return system_; }
  KlTGISystem& graphicsSystem() const { return graphicsSystem_; }

  static constexpr foundation::ClassId screenClass = 44, printerClass = 66;
  bool isScreenCanvas() const { return isA() == screenClass; }
  bool isPrinterCanvas() const { return isA() == printerClass; }
  // What a visitor works with, and no page or file.
  bool isWindow() const { return isScreenCanvas() && !has(preview); }

  // An OutputType. The kind is the type without the page mode.
  std::int32_t getOutputType() const { return outputType_; }
  std::int32_t getOutputKind() const { return outputType_ & ~pageMode; }
  void setOutputType(std::int32_t type);
  // The canvas takes over their output type. Null detaches the old ones.
  void setPrinterProperties(KlPrinterProperties* properties);
  KlPrinterProperties* getPrinterProperties() const { return properties_.get(); }

  enum Flag : std::uint32_t {
    preview = 1 << 0,        // a screen canvas that shows printed pages
    parentCanvas = 1 << 1,   // shows the background between the views that it holds
    fitsWindow = 1 << 2,     // the zoom follows the window
    paintsAtOnce = 1 << 3,   // outside of the window's paint message
    isotropicZoom = 1 << 4,  // see setIsotropicZoom
    windowInvalidation = 1 << 5,
    enhancedDrawing = 1 << 6,  // smooth lines, and clips
    hasBorders = 1 << 7,
    bordersCrossMargins = 1 << 8,  // they run past frame distances
    hasMargins = 1 << 9,
    usesPageMode = 1 << 10,
    yUpwards = 1 << 11,
    supportsAlpha = 1 << 12,  // set by beginDrawing, like the next one
    supportsGradients = 1 << 13,
    // Callers of the engine's interface set these and read them back. Nothing goes by them.
    drawsFrame = 1 << 14,
    directInvalidation = 1 << 15,
    stored1168 = 1 << 16,
  };
  bool has(Flag flag) const { return (flags_ & flag) != 0; }
  void set(Flag flag, bool on) { flags_ = on ? flags_ | flag : flags_ & ~flag; }
  bool isMonochrome() const;

  // Whether what is drawn gets mirrored. The canvas itself, and all that draws on it, counts from
  // left to right; so do clips and the places of the drawing area.
  bool isRightToLeft() const;

  // From the world to the device and back. The two are no exact inverses: the first rounds down,
  // the second up. Results beyond 32 bits become the nearest that these hold.
  PointDv wdToDv(PointWd point) const;
  PointWd dvToWd(PointDv point) const;
  RectDv rectWdToDv(const RectWd& rect) const;
  RectWd rectDvToWd(const RectDv& rect) const;
  // Lengths, without any origin.
  std::int32_t lengthWdToDvX(std::int32_t length) const { return lengthWdToDv(x_, length); }
  std::int32_t lengthWdToDvY(std::int32_t length) const { return lengthWdToDv(y_, length); }
  std::int32_t lengthDvToWdX(std::int32_t length) const { return lengthDvToWd(x_, length); }
  std::int32_t lengthDvToWdY(std::int32_t length) const { return lengthDvToWd(y_, length); }

  // Scrolling, on six levels (−1 to 4) that add up. Level −1 also moves the point from which the
  // rounding to device units counts.
  void setOrigin(int level, PointWd position);
  PointWd getOrigin(int level) const;
  PointWd getOriginWd() const { return {x_.origin, y_.origin}; }  // of all levels
  // What the drawing area shows.
  RectWd getRectWd() const;
  // Its size, less the margins of the page.
  SizeWd getExtentWd() const;
  void setExtentWd(SizeWd extent);

  // Device units for each world unit: the scale at zoom 1, and the product of both.
  Factors getScale() const { return {x_.scale, y_.scale}; }
  Factors getFactors() const { return {x_.factor(), y_.factor()}; }
  // How far apart upright lines have to lie to be told apart: a pixel, on paper 1/300 inch.
  double getFinestDistanceWdX() const;
  double getZoom() const { return zoom_; }
  Factors getZooms() const { return {x_.zoom, y_.zoom}; }
  void setZoom(double zoom);
  // For each axis; the common zoom becomes the smaller one.
  void setZooms(Factors zooms);
  void zoomTo(double zoom);  // the common one; both axes grow alike. Nothing for 0 and below
  // Makes that part of the world fit into the drawing area, by default the part that it shows now.
  // False when the common zoom stays as it is.
  bool fitZoom(bool atMostOne, SizeWd size = {-1, -1});
  // On: both axes have the common zoom, now and after every change.
  void setIsotropicZoom(bool on);

  // The drawing area on the device, or a part of it.
  enum AreaPart : unsigned { withoutBorders = 1, withoutMargins = 2 };
  AreaDv getRectDv(unsigned parts = 0) const;
  bool containsPointDv(PointDv point) const;  // borders excluded
  void setDeviceSize(SizeDv size);            // −1 leaves a direction as it is
  // A part of the device at that offset; a size of 0 has no limit, and `unchanged` leaves a value.
  static constexpr std::int32_t unchanged = 0x7FFFFFFF;
  void setArea(const AreaDv& area);
  SizeDv getSizeLimit() const { return {x_.sizeLimit, y_.sizeLimit}; }  // as setArea got it
  void recomputeExtentWd();
  // Only canvases with a window do something on these. A position of −1 stays, and a size of −1 is
  // the window's.
  virtual void setDeviceRect(const AreaDv&) {}
  // An x2 or y2 of 0 stands for the end of the drawing area.
  virtual void invalidateRectDv(const RectDv&) {}
  // Repaints a world rectangle whenever the window scrolls along `axis` ('x', 'y', others: both).
  virtual void setAdditionalUpdateArea(foundation::KlObject*, char /*axis*/, const RectWd&) {}
  virtual void removeAdditionalUpdateArea(foundation::KlObject*) {}

  // Frame lines and borders around the drawing area. Each change repaints what it moves.
  struct FrameLines {
    Sides<bool> shown{};
    std::uint16_t width = 0;
    std::int32_t color = Color::black;
    std::uint16_t style = LineType::solid;
    bool operator==(const FrameLines&) const = default;
  };
  static constexpr std::uint16_t defaultWidth = 65535;
  struct Borders {
    enum Look : std::uint8_t { none = 0, raised = 1 };  // all others are flat
    Sides<std::uint8_t> shown{};
    Sides<std::uint16_t> width{defaultWidth, defaultWidth, defaultWidth, defaultWidth};
    std::uint16_t widthByDefault = 4;
    std::int32_t color = Color::lightGrey;  // 0: that of the system's window borders
    bool operator==(const Borders&) const = default;
  };
  const FrameLines& getFrameLines() const { return frameLines_; }
  void setFrameLines(const FrameLines& lines);
  const Borders& getBorders() const { return borders_; }
  void setBorderShown(Side side, std::uint8_t kind);
  void setBorderWidth(Side side, std::uint16_t width);
  void setDefaultBorderWidth(std::uint16_t width);
  void setBorderColor(std::int32_t index) { borders_.color = index; }
  // 0 for a border that is not shown.
  std::uint16_t getBorderWidth(Side side) const;
  std::uint16_t getFrameDistance(Side side) const { return frameDistance_[side]; }
  void setFrameDistance(Side side, std::uint16_t distance);

  // The margin of the page in 1/100 mm of paper; 0 without printer properties. In a drawing pass
  // the first answer for a side stays.
  std::int32_t getMarginWd(Side side, bool mirrored = false) const;

  void setBackgroundColorIndex(std::int32_t index) { backgroundColor_ = index; }  // 0: default
  std::int32_t getBackgroundColorIndex() const { return backgroundColor_; }
  virtual void fillBackgroundDv(const AreaDv& area);
  // Clears a rectangle within the borders, or only notes that it changes.
  void eraseRectDv(const RectDv& rect, bool fillsBackground = true);

  // A drawing pass. Below 0: it cannot be drawn; above 0: the world height of the stripe that is
  // drawn. endDrawing answers 1 while more stripes of the same page are to come.
  virtual int beginDrawing();
  virtual int endDrawing();
  virtual void prepareOutput(KlPrinterProperties* /*properties*/, SizeWd /*size*/) {}
  virtual void endDocument() {}
  // What painters draw on; null outside of a drawing pass.
  platform::Graphics* graphics() const { return graphics_; }
  // The painter that can draw on this canvas.
  foundation::Ref<KlPainter> createPainter();

  // Why an output failed; 0 when it did not. Callers set an error to cancel it: no file is left.
  void setError(std::int32_t code, const foundation::KlString& message);
  std::int32_t getErrorCode() const { return errorCode_; }
  const foundation::KlString& getErrorMessage() const { return errorMessage_; }

  // Kept for views and charts.
  bool bufferedDrawing = false;  // screen canvases then draw into a bitmap first
  enum RepaintOption : std::uint32_t {
    withoutPhantoms = 1,
    withoutClip = 8,  // and fonts may shrink below 3 device units
    wholeWindow = 16,
  };
  std::uint32_t repaintOptions = 0;          // for one repaint
  std::array<std::int32_t, 7> tileLayout{};  // where bands divide the chart; for ZMF files
  static constexpr std::int32_t unsetCoordinate = -0x7FFFFFFF;
  static constexpr RectWd noBands{unsetCoordinate, unsetCoordinate, 0x7FFFFFFF, 0x7FFFFFFF};
  RectWd visibleBands = noBands;  // set by each drawing pass

 protected:
  KlCanvas(foundation::KlSystem* system, std::int32_t outputType);

  // Around a change of the geometry: the second one repaints what moved since the first.
  void saveGeometry();
  virtual void finishGeometryChange() { savedGeometry_ = {}; }
  struct Geometry {
    bool saved = false;
    AreaDv inner;  // inside the borders
    AreaDv outer;
  };
  const Geometry& savedGeometry() const { return savedGeometry_; }

  virtual std::int32_t pageMarginWd(Side side, bool mirrored) const;
  // Sees every rectangle that eraseRectDv touched.
  virtual void areaErased(const AreaDv&) {}

  void setDeviceOrigin(PointDv origin);
  void setScale(Factors scale);
  // The one way to a surface: it gets mirrored here, unless the canvas that lends it has done so.
  void setGraphics(platform::Graphics* graphics);
  // Whose left and right change places.
  virtual AreaDv mirroredArea() const { return getRectDv(); }

 private:
  struct Axis {
    double factor() const { return zoom * scale; }
    std::int32_t roundingBase() const { return levels[0]; }
    // A view scrolls by whole pixels; the factor may be a trace too small for the last one.
    double basePixel() const { return std::trunc((roundingBase() + 0.001) * factor()); }

    std::int32_t deviceOrigin = 0;
    std::int32_t offset = 0;  // of the drawing area
    std::int32_t size = 0;
    std::int32_t sizeLimit = 0;            // 0: none
    std::array<std::int32_t, 6> levels{};  // −1 to 4
    std::int32_t origin = 0;               // their sum
    std::int32_t extent = 0;
    double scale = 1.0;
    double zoom = 1.0;
  };

  static std::int32_t lengthWdToDv(const Axis& axis, std::int32_t length) {
    return foundation::truncToInt32(length * axis.factor());
  }
  static std::int32_t lengthDvToWd(const Axis& axis, std::int32_t length) {
    return foundation::truncToInt32(length / axis.factor());
  }

  std::int32_t borderDv(Side side) const { return has(hasBorders) ? borderExtent_[side] : 0; }
  // Where the drawing area starts. The border does not count for a coordinate of 0 on an axis that
  // is not scrolled.
  double startDv(const Axis& axis, bool atZero, Side side) const {
    const double start = double(axis.deviceOrigin) + axis.offset;
    return atZero && axis.origin == 0 && axis.roundingBase() == 0 ? start : start + borderDv(side);
  }
  std::int32_t toDv(const Axis& axis, double world, bool atZero, Side side) const {
    const double factor = axis.factor();
    const double shown = world - axis.origin + axis.roundingBase() + 0.001;
    return foundation::truncToInt32(std::floor(shown * factor) - axis.basePixel() +
                                    startDv(axis, atZero, side));
  }
  PointDv wdToDvWithMargins(PointWd point) const;
  double activeMarginWd(Side side) const;
  SizeDv innerSize() const;  // of the drawing area, inside the borders
  template <class T>
  void changeBorder(T& value, const T& newValue, bool changesExtent);

  foundation::KlSystem* const system_;  // not held
  KlTGISystem& graphicsSystem_;
  foundation::Ref<KlPrinterProperties> properties_;
  std::int32_t outputType_ = printerOutput;
  std::uint32_t flags_;
  platform::Graphics* graphics_ = nullptr;
  Axis x_;
  Axis y_;
  double zoom_ = 1.0;
  std::int32_t backgroundColor_ = 0;
  FrameLines frameLines_;
  Borders borders_;
  Sides<std::uint16_t> frameDistance_;
  Sides<std::int16_t> borderExtent_;
  mutable Sides<std::int32_t> margins_{-1, -1, -1, -1};  // −1: not asked yet
  Geometry savedGeometry_;
  std::int32_t errorCode_ = 0;
  foundation::KlString errorMessage_;
};

inline PointDv KlCanvas::wdToDv(PointWd point) const {
  const bool isPage = has(hasMargins) && properties_;
  if (isPage || has(yUpwards)) return wdToDvWithMargins(point);
  return {toDv(x_, point.x, point.x == 0, Side::left), toDv(y_, point.y, point.y == 0, Side::top)};
}

// The canvas for the output type of the properties; null for a type that has none.
foundation::Ref<KlCanvas> createOutputCanvas(foundation::KlSystem* system,
                                             KlPrinterProperties* properties);

}  // namespace canvas
