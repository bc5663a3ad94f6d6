#pragma once

#include <cstdint>

#include "engine/scales/ribbons/ribbon.h"
#include "foundation/time/number_format.h"

namespace foundation {
class KlNumericAxis;
class KlNumericSection;
}  // namespace foundation

namespace engine {

class YcBandGrid;

struct ValueRange {
  int32_t from = 0;
  int32_t to = 0;
};

// The place of a numeric ribbon within one section of its scale.
struct ValueStrip {
  const KlNumericAxis& axis;
  const KlNumericSection& section;
  ValueRange shown;  // what the scale shows of the section
  struct Painted {
    double from;
    double to;
  } drawn;          // the part of that which is painted
  Span inSight;     // from top to bottom, all that the view shows
  int32_t originY;  // where the axis starts; it runs upwards
  Span x;
};

// A column of a numeric scale: ticks and numbers at regular values, or texts at given values.
class YcNumericRibbon : public YcRibbon {
  KL_CLASS(2120, 2120, YcRibbon::classId)

 public:
  static constexpr ClassId ofAnnotations = 2141;  // loads as one of that kind

  YcNumericRibbon(RibbonKind kind, KlSystem* system);

  // Values are written divided by it, with that many decimals. Result::badCommaFactor unless it is
  // a power of ten.
  int32_t getCommaFactor() const { return commaFactor_; }
  void setCommaFactor(int32_t factor);
  // The height stays as it is.
  void setFontSize(int points, bool /*force*/ = false) override { takeFontSize(points); }

  void draw(KlPainter& painter, const ValueStrip& strip);
  KlString getValueText(double value, const KlNumericAxis& axis) const;

  void copyTo(YcRibbon& target) const override;
  void fields(Fields& fields) override;

  int32_t factor = 1;  // multiplies the values that it writes

  // Not archived.
  int32_t minorTickCount = -1;  // parts of a major interval; below 1 the minor interval counts
  int32_t tickDivisor = 1;      // of both intervals, for steps with decimals
  Ref<KlDoubleFormat> numberFormat;
  Ref<YcDataContainer> annotationValues;
  AnnotationValues annotationUnit = AnnotationValues::absolute;  // percent: of the section

 protected:
  static constexpr int32_t kTextMargin = 25;
  // Where texts stand across the ribbon, and how. `besideTicks` keeps them clear of long ticks.
  Span getTextSpan(Span x, bool besideTicks) const;
  uint32_t getTextFlags() const;
  static RectWd drawText(KlPainter& painter, const KlString& text, Span x, int32_t top,
                         uint32_t flags);
  static void drawTick(KlPainter& painter, Span x, int32_t y);

 private:
  class Drawing;

  int32_t commaFactor_ = 1;
};

// The ribbon of a grid scale: a number or a text for each row of a band grid.
class YcGridRibbon : public YcNumericRibbon {
  KL_CLASS(2140, 2140, YcNumericRibbon::classId, YcRibbon::classId)

 public:
  explicit YcGridRibbon(KlSystem* system) : YcNumericRibbon(RibbonKind::grid, system) {}

  // `top` is where the grid starts. A run of hidden rows is marked by a double line.
  void drawRows(KlPainter& painter, const YcBandGrid& grid, int32_t top, Span x, Span paintedY);
  KlString getRowText(int row) const;

 private:
  class Rows;
};

}  // namespace engine
