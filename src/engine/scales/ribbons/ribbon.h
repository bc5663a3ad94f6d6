#pragma once

#include <cstdint>

#include "canvas/font.h"
#include "engine/core/data/data_container.h"
#include "engine/core/geometry.h"
#include "engine/formats/highlight.h"
#include "foundation/tables/reference_object.h"
#include "vocabulary/ribbon.h"

namespace canvas {
class KlPainter;
}

namespace engine {

// What ribbons of all kinds can be told, and that has no effect on anything else. Intervals count
// the ribbon's units and are kept as they were given; drawing takes them as at least 1.
struct RibbonSettings {
  HiliteSlot hilite;
  RibbonFrame frame = RibbonFrame::all;
  bool frame3D = false;
  int32_t majorInterval = 10;
  int32_t minorInterval = 1;
  int32_t minimumTickDistance = 0;  // pixels of one unit, below which minor ticks are left out
  Ref<YcDataContainer> texts;       // date texts, or one text for each annotation or row
  RibbonTextFormat textFormat = RibbonTextFormat::none;
  TickTextAlignment alignment = TickTextAlignment::left;
  RibbonTextFit textFit = RibbonTextFit::cut;
  bool drawEvents = false;  // the application may draw it; not archived
};

// One strip of a scale: the months of a time scale, or a column of values. Its height is measured
// across the scale, whichever way that runs.
class YcRibbon : public KlObject, public KlRObj, public RibbonSettings {
  KL_CLASS(2101, 2101)

 public:
  ClassId getApiType() const override { return YcRibbon::classId; }

  KlFont& getFont() const { return *font_; }  // Arial of 8 points at first
  YcHilite* getHilite() const;                // without one of its own the default highlight

  int32_t getHeight() const { return height_; }
  int32_t getMinimumHeight() const;  // for its font and its ticks
  // The font shrinks where the height is too small for it, unless `force`.
  void setHeight(int32_t height, bool force = false);
  // The height grows to the minimum; with `force` it also shrinks to it.
  virtual void setFontSize(int points, bool force = false);

  // The setters raise the height to the minimum, and tell whether they had to.
  UnitSeparation getTextPosition() const { return separation_; }
  bool setTextPosition(UnitSeparation separation);
  TickSide getTickPosition() const { return tickSide_; }
  bool setTickPosition(TickSide side);

  // All settings but the kind.
  virtual void copyTo(YcRibbon& target) const;
  void fields(Fields& fields) override;

  RibbonKind kind;
  KlString title;

 protected:
  YcRibbon(RibbonKind kind, KlSystem* system);

  int32_t getMajorInterval() const { return std::max(majorInterval, 1); }
  int32_t getMinorInterval() const { return std::max(minorInterval, 1); }
  bool raiseToMinimumHeight();
  void takeFontSize(int points);
  KlString getText(int entry) const;  // of its own texts; empty without them

  // The ribbon's font as a painter shows it.
  struct ShownFont {
    int32_t heightDv;
    int32_t height;
    bool readable;  // else the ribbon has no texts
  };
  ShownFont selectFont(KlPainter& painter);
  uint32_t getTextFitFlag() const;

  enum class Background { fill, frame, both };
  void drawBackground(KlPainter& painter, const RectWd& rect, Background parts) const;
  void drawFlatBackground(KlPainter& painter, const RectWd& rect, Background parts) const;

  static constexpr int32_t kDoubleLineGap = 10;
  static constexpr int32_t kLongTick = 180;
  static constexpr int32_t kShortTick = 90;
  static constexpr int32_t kTickRoom = 230;  // from the edge to the texts beside long ticks
  bool ticksAtStart() const { return tickSide_ == TickSide::above || tickSide_ == TickSide::left; }
  bool hasShortTicks() const { return separation_ == UnitSeparation::ticks; }
  bool hasTickLines() const { return separation_ != UnitSeparation::none; }
  // The stretch across the ribbon that a tick takes.
  Span tickSpan(Span across, int32_t length) const;
  Span majorTickSpan(Span across) const;

 private:
  uint32_t getFrameEdges() const;

  Ref<KlFont> font_;
  int32_t fontHeight_ = 0;  // that it has room for; the font rounds it to points
  int32_t height_ = 500;
  UnitSeparation separation_ = UnitSeparation::fullLines;
  TickSide tickSide_ = TickSide::below;
};

}  // namespace engine
