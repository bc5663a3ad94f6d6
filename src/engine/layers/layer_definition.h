#pragma once

#include <cstdint>

#include "engine/core/data/data_record.h"
#include "engine/core/geometry.h"
#include "engine/formats/highlight.h"
#include "foundation/tables/reference_object.h"
#include "vocabulary/layer.h"

namespace canvas {
class KlFreeObject;
}

namespace engine {

class CopyMap;
class YcBarChart;
class YcLayerFormat;
class YcUserSymbol;

enum class BarEnd { left, right };

// The settings of a layer that are plain values. Whoever changes one that shows calls
// YcLayerDef::invalidateUsers.
struct LayerSettings {
  // Where a node's data tell the dates. A duration goes before an end date.
  DataField startDateField{-1};
  DataField endDateField{-1};
  DataField durationField{-1};
  DataField completionField{-1};  // percent; the bar ends there
  DataField lowerLimitField{-1};  // how far the mouse may drag the layer
  DataField upperLimitField{-1};
  bool endDateIsLastUnit = false;  // such as the last day of work, to whose end the bar reaches
  bool completionInWorkTime = true;
  bool drawZeroLength = true;

  NonWorkShape nonWorkShape = NonWorkShape::empty;
  RoundCorners cornerMask = RoundCorners::none;
  int32_t cornerRadius = 0;
  int32_t startInset = 0;  // by which the bar is drawn shorter
  int32_t endInset = 0;
  int32_t hotRegionWidth = 300;  // of the zones at its ends
  int32_t legendSampleWidth = 1000;
  int32_t legendOffsetX = 0;
  // Decoration: the layer takes no part in marking, hits and overlaps.
  bool noColourMarking = false;
  bool applicationDrawing = false;
  bool leftNotched = false;  // its start, and its end, are time notches of the chart
  bool rightNotched = false;
};

// One layer of the bars of a chart: a rectangle or a line between two dates, or a symbol at one.
// Each node that shows it has a YcLayerObj for it.
class YcLayerDef : public KlObject, public KlRObj, public LayerSettings {
  KL_CLASS(2300, 2300)

 public:
  explicit YcLayerDef(KlSystem* system, LayerKind kind = LayerKind::rectangle);
  ~YcLayerDef() noexcept override;
  YcLayerDef(const YcLayerDef&) = delete;
  YcLayerDef& operator=(const YcLayerDef&) = delete;

  ClassId getApiType() const override { return classId; }
  const KlRObj* getRefObj() const final { return this; }
  YcBarChart* getChart() const;  // whose table has it; else null
  bool isSymbol() const { return layerType == LayerKind::symbol; }

  // These two also give the rows of its users their new heights.
  int32_t getHeight() const { return height_; }
  void setHeight(int32_t height);
  int32_t getVerticalOffset() const { return verticalOffset_; }  // down from the row's centre line
  void setVerticalOffset(int32_t offset);

  // The layers of a node are drawn from the lowest priority to the highest.
  int8_t getDrawingPriority() const { return drawingPriority_; }
  void setDrawingPriority(int8_t priority);

  // Highlights. Without one of its own the first two answer the default highlight; the
  // alternative ones, for the second phase of blinking, may be null.
  YcHilite& getHilite() const { return hilite_.orDefault(getSystem()); }
  void setHilite(YcHilite* hilite);
  YcHilite& getNonWorkHilite() const { return nonWorkHilite_.orDefault(getSystem()); }
  void setNonWorkHilite(YcHilite* hilite);
  YcHilite* getAlternativeHilite() const { return alternativeHilite_.get(); }
  void setAlternativeHilite(YcHilite* hilite) { alternativeHilite_ = hilite; }
  YcHilite* getAlternativeNonWorkHilite() const { return alternativeNonWorkHilite_.get(); }
  void setAlternativeNonWorkHilite(YcHilite* hilite) { alternativeNonWorkHilite_ = hilite; }

  YcLayerFormat* getLabelFormat() const { return labelFormat_.get(); }
  void setLabelFormat(YcLayerFormat* format);

  // What a symbol layer shows: its graphic, else its user symbol, else the built-in symbol.
  KlFreeObject* getGraphicObject() const { return graphic_.get(); }
  void setGraphicObject(KlFreeObject* object);
  YcUserSymbol* getUserSymbol() const { return userSymbol_.get(); }
  void setUserSymbol(YcUserSymbol* symbol);
  int32_t getSymbolType() const { return symbolType_; }
  // A number that is no built-in symbol names a user symbol of the project; an unknown one
  // changes nothing.
  void setSymbolType(int32_t type);

  // The symbol layer that shows that a bar goes on beyond that end of the time band: its own,
  // else the chart's. Null without both.
  YcLayerDef* getContinuationLayer(BarEnd end) const;
  void setContinuationLayer(BarEnd end, YcLayerDef* symbolLayer);
  bool showsContinuation() const;

  // How many layer objects refer to it.
  int getUseCount() const { return useCount_; }
  // Has the nodes repainted that show it, unless drawing is suspended.
  void invalidateUsers();

  // Everything but the kind, the continuation, the snapping and the alternative highlights. For
  // another chart `copies` tells what stands for the source's format and highlights there.
  void copyAttributesFrom(const YcLayerDef& source, const CopyMap* copies);

  // Lets go of other layers and of its graphic, which may hold this one in turn.
  void dropReferences();
  int64_t getClientValue() const override { return userValue_; }
  void setClientValue(int64_t value) override { userValue_ = value; }
  void fields(Fields& fields) override;

  LayerKind layerType;
  LayerShape shape = LayerShape::rectangle;
  // Percent of a symbol's size by which it lies right of its date and below its line.
  int32_t horizontalRefOffset = 0;
  int32_t verticalRefOffset = 0;
  Continuation continuationSymbols = Continuation::byChart;
  mutable bool drawsGraphic = false;  // just now; a legend in the graphic may show this layer
  bool snapToWorkTime = false;        // dates in non-work time move inwards

 private:
  friend class YcLayerObj;  // counts itself

  void recalcRowsOfUsers();
  void copySymbolFrom(const YcLayerDef& source);
  void graphicFields(Fields& fields);

  int32_t height_ = 0;
  int32_t verticalOffset_ = 0;
  int32_t symbolType_ = 1;
  int8_t drawingPriority_ = 0;
  int useCount_ = 0;
  int64_t userValue_ = 0;
  HiliteSlot hilite_;
  HiliteSlot nonWorkHilite_;
  HiliteSlot alternativeHilite_;
  HiliteSlot alternativeNonWorkHilite_;
  Ref<YcLayerFormat> labelFormat_;
  Ref<YcUserSymbol> userSymbol_;
  Ref<KlFreeObject> graphic_;
  Ref<YcLayerDef> leftContinuation_;
  Ref<YcLayerDef> rightContinuation_;
};

}  // namespace engine
