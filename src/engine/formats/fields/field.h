#pragma once

#include <array>
#include <cstdint>
#include <string_view>

#include "engine/formats/fields/hierarchy.h"
#include "engine/formats/highlight.h"
#include "engine/formats/partition.h"

namespace canvas {
class KlCanvas;
class KlFont;
}  // namespace canvas

namespace engine {

class YcDataContainer;

// A leaf that shows something inside its margins, perhaps on a background of its own.
class YcFmtField : public YcFmtLeaf {
  KL_CLASS(79, classId, YcFmtLeaf::kind, YcFmtPartition::kind)

 public:
  ~YcFmtField() noexcept override;

  Sides<int32_t> margins;
  HorizontalAlignment horAlignment = HorizontalAlignment::left;
  VerticalAlignment verAlignment = VerticalAlignment::top;
  uint16_t fillPattern = FillPattern::unset;
  std::array<int32_t, 3> fillColors{};  // those above 0 replace the highlight's
  MarkType markType = MarkType::frameInside;
  Hierarchy hierarchy;
  int32_t priority = 0;          // in sharing out the width of a bar
  int32_t smallestFontSize = 0;  // for cut modes that reduce the font; 0: any
  int32_t expandsPagePlaceholders = 0;
  int32_t editable = 1;  // these three are only kept for callers
  int32_t userData = 0;
  KlString userText;

  // The font as it was set.
  const KlFont& getOwnFont() const;
  void setFontName(std::u16string_view name);
  void setFontStyle(int32_t style);
  void setFontColor(int32_t color);
  void setFontSize(int32_t points);
  int32_t getFontSize() const { return fontSize_; }
  int32_t getFontHeight() const;  // of that size, in world units
  int32_t getLineHeight() const;  // of one among several lines, with what the font keeps free
  // The font to draw with: the label of a bar lowers it to fit. Any height from getFontHeight() on
  // gives the own font back.
  KlFont& getFont() const;
  void setFontHeightWd(int32_t height);

  // The record's level in the hierarchy, at most Hierarchy::deepestLevel; −1 when it has none.
  int getLevel(const DataRecord* record) const { return hierarchy.getLevel(record); }
  // The container of a record from which it reads; null when it reads none.
  virtual YcDataContainer* getDataContainer(const DataRecord*) const { return nullptr; }

  // A width that is that of the contents is found anew for each object, before measuring.
  virtual bool isContentDriven() const { return false; }
  virtual void updateContentWidth(const DataRecord*, YcGraphObject*) {}

  // The graphic or state symbol under a rectangle that counts from the field's corner, or null.
  virtual KlObject* identifyObject(const KlCanvas* /*canvas*/, const DataRecord*,
                                   const RectWd& /*rect*/, YcGraphObject*) {
    return nullptr;
  }

  void drawBackground(const FormatPaint& paint) override;
  // Shows it as the active field. The highlight may be null.
  void drawMark(MarkType type, KlPainter& painter, PointWd origin, const YcHilite* hilite) const;

  // With the graphic's own highlight, if it has one.
  void drawGraphic(KlFreeObject& graphic, KlPainter& painter, const RectWd& box,
                   const YcHilite& hilite, const DataRecord* record) const;

  // The rectangle inside the margins.
  RectWd getContentRect(PointWd origin = {}) const;
  // Where content of a size begins in a room, by the alignments.
  PointWd alignIn(const RectWd& room, SizeWd content) const;
  // The square of the state symbol: its side, and its distance from the field's top.
  int32_t contentHeight() const;
  virtual int32_t contentTop() const;

  void copyAttributesTo(YcFmtLeaf& target) const override;
  void fields(Fields& fields) override;

 protected:
  YcFmtField();

  KlSystem* getSystem() const;
  KlFont& ownFont() const;
  SizeWd withMargins(SizeWd content) const;
  // Of what the state symbol takes two thirds, unless it has a size of its own.
  virtual int32_t stateSymbolMeasure() const { return hierarchy.indentWidth; }
  void drawLeafFrame(const FormatPaint& paint) const override;

 private:
  static constexpr int32_t defaultFontSize = 10;

  KlFont& changeFont();
  void fontFields(Fields& fields);
  void furtherFillFields(Fields fields);

  mutable Ref<KlFont> font_;  // made on first use
  Ref<KlFont> loweredFont_;
  bool lowered_ = false;
  mutable bool drawsGraphic_ = false;  // a box may be its own graphic
  int32_t fontSize_ = defaultFontSize;
  mutable int32_t fontHeightCache_ = 0;
};

// By how much a square is wider than high on the device: 1 unless its axes are zoomed apart.
double getPixelAspect(const KlCanvas* canvas);

// The largest box of a graphic's proportions in the middle of a square.
RectWd fitSymbol(KlFreeObject& graphic, PointWd corner, int32_t side, const KlCanvas* canvas);

// A new leaf of a kind, without a format.
Ref<YcFmtLeaf> newField(FieldKind kind, std::u16string_view name);

}  // namespace engine
