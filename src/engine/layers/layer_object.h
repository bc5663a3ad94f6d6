#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/geometry.h"
#include "foundation/core/entry_text.h"
#include "foundation/core/time_unit.h"
#include "vocabulary/marking.h"

namespace calendar {
class GsCalendar;
}
namespace canvas {
class KlPainter;
}
namespace foundation {
class KlString;
}

namespace engine {

class DataRecord;
class YcAreaObject;
class YcBand;
class YcFmtField;
class YcHilite;
class YcLayerDef;
class YcTimeBand;
class YcView;
class PortCode;
struct BarPart;

// From a start to an end; start 0 means no dates.
struct LayerDates {
  Seconds start = 0;
  Seconds end = 0;

  bool isEmpty() const { return start == 0 && end == 0; }
  bool operator==(const LayerDates&) const = default;
};

// What tells a layer its dates.
struct LayerData {
  const DataRecord& record;
  calendar::GsCalendar* calendar = nullptr;
  TimeUnit unit = TimeUnit::day;  // of durations
};

// All that the layers of one bar need to find their places.
struct BarSite {
  LayerData data;
  YcTimeBand& timeBand;
  YcBand* row = nullptr;
  YcAreaObject* node = nullptr;                     // for the fields of labels
  std::optional<Sides<int32_t>> roomForLinks = {};  // beside labels; else that which links take now
};

// The rectangle of a layer without its label.
struct LayerGeometry {
  RectWd rect;
  bool cutLeft = false;  // by the start of the time band
  bool cutRight = false;
};

// A layer definition at one node: it turns the node's data into dates, the dates into a rectangle,
// and answers for that rectangle. It measures anew at every question; its compound object
// remembers. Where there is nothing to see (no dates, or outside of the time band) there is no
// rectangle.
class YcLayerObj : public KlObject {
  KL_CLASS(2301, 2301)

 public:
  explicit YcLayerObj(YcLayerDef* definition = nullptr, int32_t rowOffset = 0);
  ~YcLayerObj() noexcept override;
  YcLayerObj(const YcLayerObj&) = delete;
  YcLayerObj& operator=(const YcLayerObj&) = delete;

  YcLayerDef& getLayerDef() const { return *definition_; }
  // By drawing priority. Result::notFound when the other is no layer object; 1 for null.
  int compare(const KlObject* other) const override;

  LayerDates getDates(const LayerData& data) const;

  // A bar that is wrapped over grid rows has the box of all its parts, or with `fromEndToEnd` the
  // rectangle from where it starts to where it ends.
  std::optional<LayerGeometry> calcGeometry(const BarSite& site, LayerDates dates,
                                            bool fromEndToEnd = false) const;
  std::optional<RectWd> getRectangle(const BarSite& site, bool fromEndToEnd = false) const;
  RectWd getRectOf(const BarSite& site, const BarPart& part) const;
  struct Boxes {
    RectWd body;
    RectWd withLabel;
  };
  std::optional<Boxes> getBoxes(const BarSite& site) const;
  std::optional<RectWd> getBoundingBox(const BarSite& site) const;  // with its label
  // Fits the label format to the layer or a part of it, and answers how far it reaches beyond.
  Sides<int32_t> fitLabel(const BarSite& site, const RectWd& rect) const;
  // Fits it to this layer, and answers where its origin lies.
  std::optional<PointWd> layOutLabel(const BarSite& site) const;
  // Those fields of the label that show anything.
  std::vector<RectWd> getLabelBoxes(const BarSite& site) const;
  // The y of its middle in a grid row of the row band.
  int32_t getCenterLine(const YcBand* row, int gridRow = 0) const;
  std::optional<PointWd> getPortPosition(const BarSite& site, PortCode code) const;

  // Which part of the layer the rectangle hits, or none.
  HotRegion identify(const BarSite& site, const RectWd& search, bool withLabel) const;
  // What the field of its label under the rectangle answers, or null; `name` gets its name.
  KlObject* identifyField(const BarSite& site, KlPainter& painter, const RectWd& search,
                          KlString& name) const;

  // With `interrupt`, non-work time shows as the definition says.
  void draw(YcView& view, const BarSite& site, const YcHilite& hilite, bool interrupt);

  // At most one field of the label is marked. Type none removes the mark.
  // Result::unknownField when the label has no such field.
  void markField(MarkType type, std::u16string_view name);
  YcFmtField* getMarkedField() const;  // null without one
  MarkType getFieldMarkType() const;   // byFormat is answered as the field has it

  void fields(Fields& fields) override;

  int32_t rowOffset;             // added to the vertical offset of the definition
  bool alternativeFlag = false;  // drawn with the alternative highlights
  MarkType getMarkType() const { return extras_ ? extras_->markType : MarkType::none; }
  void setMarkType(MarkType type);
  // The caller's, for a field that is being edited.
  int64_t getEditValue() const { return extras_ ? extras_->editValue : 0; }
  void setEditValue(int64_t value);

 private:
  // What few layers have.
  struct Extras {
    MarkType markType = MarkType::none;
    MarkType fieldMarkType = MarkType::none;
    EntryText markedFieldName;
    int64_t editValue = 0;
  };
  Extras& extras();
  void setLayerDef(YcLayerDef* definition);
  std::optional<LayerGeometry> findBody(const BarSite& site, bool fromEndToEnd) const;

  Ref<YcLayerDef> definition_;
  std::unique_ptr<Extras> extras_;
};

}  // namespace engine
