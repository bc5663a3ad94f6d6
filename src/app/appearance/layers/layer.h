#pragma once

#include "app/appearance/formats/format.h"
#include "app/elements/highlight.h"
#include "vocabulary/layer_figures.h"
#include "wrapper/appearance.h"

namespace app {

class RyGlobalDataHolder;
class RyLayerBase;

// The thirds of a bar at which the mouse can take hold of it.
enum class RyHotRegionType { none = 0, left = 1, right = 2, leftRight = 3, middle = 4, all = 7 };
enum class HotRegionAction { none = 0, sizeAtStart = 1, sizeAtEnd = 2, move = 3 };

using vocabulary::kGraphicsSymbol;

// An engine layer that knows its definition: the main one, or a copy for certain mapped values.
class RyLayer : public GfLayer {
 public:
  RyLayer(GfChart& chart, LayerKind kind, RyLayerBase& definition)
      : GfLayer(chart, kind), definition_(definition) {}

  RyLayerBase& getLayerBase() const { return definition_; }
  const Text& getFilterName() const;

  // What a copy is called in the legend: the legend texts of its map entries, or the layer's name.
  const Text& getLegendName() const;
  const std::vector<int>& getLegendPlaces() const { return legend_.places; }
  void setLegend(MappedLegend legend) { legend_ = std::move(legend); }

  // Only a layer with the graphics symbol shows one; any other loses its picture.
  void setGraphicsFile(RyGlobalDataHolder& holder, TextView fileName);
  Text getGraphicsFileName() const;  // empty without a picture

 private:
  RyLayerBase& definition_;
  MappedLegend legend_;
};

// One of the rectangles, lines or symbols that bars are made of: which dates it spans, which nodes
// have it, its look, and the format of its label.
class RyLayerBase : public RyAttributeEx {
 public:
  enum : Slot {
    kType = 0,
    kToggleVisible = 1,  // only kept
    kFilterName = 2,
    kValidity = 3,  // a condition that the dates must meet
    kFirstDate = 4,
    kSecondDate = 5,
    kDuration = 6,
    kCompletion = 7,
    kMoveDependentLayers = 8,
    kSizeDependentLayers = 9,
    kMovingHotRegions = 10,
    kSizingHotRegions = 11,
    kAddOneUnitToSecondDate = 12,
    kGraphicsFilename = 13,
    kNonWorkIntervalShape = 14,
    kRectangleLayerShape = 15,
    kObjectDrawEvents = 16,
    kDrawingPriority = 17,
    kMinimumStartDateField = 18,
    kMaximumEndDateField = 19,
    kLeftNotched = 20,
    kRightNotched = 21,
    kHeight = 31,
    kOffset = 32,
    kSymbol = 33,
    kHeightField = 34,
    kOffsetField = 35,
    kSymbolField = 36,
    kHeightFieldMap = 37,
    kOffsetFieldMap = 38,
    kSymbolFieldMap = 39,
    // These take no part in equality.
    kVisible = 41,
    kVisibleInLegend = 42,
    kLegendText = 43,
    kLegendGroup = 44,
    kHorOffsetPercent = 45,
  };
  // Change codes beside the slots.
  static constexpr int kHighlightChanged = 90;
  static constexpr int kFormatChanged = 91;
  static constexpr int kShapeChanged = 92;  // type, symbol, graphics file and rectangle shape

  RyLayerBase();
  RyLayerBase(const RyLayerBase&) = default;

  LayerKind getLayerType() const;
  void setLayerType(LayerKind kind) { setYCDefineString(kType, kind); }
  const Text& getFilterName() const { return getString(kFilterName); }
  const Text& getValidity() const { return getString(kValidity); }

  // Data fields; −1 is none.
  int getFirstDateDCEntry() const { return getInt(kFirstDate); }
  int getSecondDateDCEntry() const { return getInt(kSecondDate); }
  int getDurationDCEntry() const { return getInt(kDuration); }
  int getCompletionDCEntry() const { return getInt(kCompletion); }
  // A layer that is to show how much is done, but has no field for that yet, isn't drawn.
  static constexpr int kFieldNotYetKnown = -999;
  bool lacksCompletion() const { return getCompletionDCEntry() == kFieldNotYetKnown; }
  bool endsWithLastUnit() const { return evaluateYesNoString(kAddOneUnitToSecondDate); }
  void setSecondDateDCEntry(int field) { setInt(kSecondDate, field); }
  void setCompletionDCEntry(int field) { setInt(kCompletion, field); }

  int getHeight() const { return getInt(kHeight); }
  void setHeight(int height) { setInt(kHeight, height); }
  int getVerOffset() const { return getInt(kOffset); }
  void setVerOffset(int offset) { setInt(kOffset, offset); }
  int getHorOffsetPercent() const { return getInt(kHorOffsetPercent); }
  int getSymbolType() const { return getInt(kSymbol); }
  void setSymbolType(int symbol) { setInt(kSymbol, symbol); }
  const Text& getImportFilename() const { return getString(kGraphicsFilename); }
  void setImportFilename(TextView name) { setString(kGraphicsFilename, name); }
  NonWorkShape getNonWorkIntervalShape() const {
    return getYCValue<NonWorkShape>(kNonWorkIntervalShape);
  }
  // With its corners: see vocabulary::withCorners.
  LayerShape getRectangleLayerShape() const { return getYCValue<LayerShape>(kRectangleLayerShape); }
  void setRectangleLayerShape(LayerShape shape) { setYCDefineString(kRectangleLayerShape, shape); }

  bool isVisible() const { return evaluateYesNoString(kVisible); }
  void setVisible(bool visible) { setYesNoString(kVisible, visible); }
  bool isVisibleInLegend() const { return evaluateYesNoString(kVisibleInLegend); }
  const Text& getLegendtext() const { return getString(kLegendText); }

  // --- The mouse. ---

  RyHotRegionType getMovingHotRegion() const;
  void setMovingHotRegion(RyHotRegionType region);
  RyHotRegionType getSizingHotRegion() const;
  void setSizingHotRegion(RyHotRegionType region);
  static RyHotRegionType getHotRegionTypeFromString(TextView name);  // `none` for an unknown one
  static TextView getHotRegionStringFromType(RyHotRegionType region);
  // `position` counts the ninths of the bar from 1, row by row.
  HotRegionAction getHotRegionAction(int position) const;

  // --- Its parts, and the engine. ---

  RyFormat& getRyFormat() { return format_; }
  const RyFormat& getRyFormat() const { return format_; }
  GfFormat* getGfFormat() const { return format_.getGfFormat(); }
  using RyAttributeEx::getHighlight;
  RyHighlight* getHighlight(int = 0) override { return &highlight_; }
  // Gives each field of the label a vertical alignment, and ties the label's size to the bar.
  void completeFormatDefaults();

  // The engine layer with its format and highlight, none of them filled; only once.
  RyLayer& createGfObject(GfChart& chart, std::optional<LayerKind> kind = {});
  RyLayer* getGfObject() const override { return engine_.main(); }
  EngineCopies<RyLayer>& engine() { return engine_; }
  bool isShownBy(const GfObject& object) const override;
  void releaseGfObjects() override;
  // Whether the colours of its look can come from data: not those of a picture.
  bool isLookMapped() const;
  EnumMappingStatus getMappingStatus() const override;  // label and look count too

  void setName(TextView name) override;
  void setDefaults(int subType = kNoSubType) override;

  static Text formatSectionOf(TextView section) { return replaceAll(section, u"_", u"_Format_"); }
  static Text highlightSectionOf(TextView section) {
    return replaceAll(section, u"_", u"_Highlight_");
  }

 private:
  std::vector<OwnedPart> parts(TextView section) override;
  void readExtras(KlBAIniFile& ini) override;
  void writeExtras(KlBAIniFile& ini) const override;
  void afterReading() override { completeFormatDefaults(); }
  std::vector<DataBinding> collectDataBindings() const override;

  // The engine's layers use the objects of these two, and end before them.
  RyHighlight highlight_{HighlightKind::layer};
  RyFormat format_{nullptr, FormatKeys::embedded};
  EngineCopies<RyLayer> engine_;
};

}  // namespace app
