#pragma once

#include <memory>
#include <optional>
#include <string_view>
#include <vector>

#include "engine/formats/format_user.h"
#include "engine/links/port_code.h"
#include "vocabulary/marking.h"
#include "vocabulary/routing.h"

namespace canvas {
class KlPainter;
}
namespace foundation {
class KlString;
}

namespace engine {

class DataRecord;
class LinkCounts;
class YcAreaObject;
class YcChart;
class YcFormat;
class YcHilite;
class YcLayerDef;
class YcLinkType;
class YcPort;
class YcProjectLink;
class YcUnqLinkSect;

enum class RoutingState : uint8_t {
  never = 0,
  routed = 1,    // whether or not a path could be drawn
  deferred = 3,  // until the chart routes links again
};

// A project link as one chart shows it: how it looks, which ports it uses, and the head of the
// chain of sections that draws it. Routing it is the business of "engine/layout/routing.h", which
// also gives it its head (setRoutingKind).
class YcChartLink : public KlObject, public FormatUser {
  KL_CLASS(51, 51)

 public:
  YcChartLink();
  explicit YcChartLink(YcChart& chart, YcLinkType* type = nullptr);
  ~YcChartLink() noexcept override;

  YcChart* getChart() const { return chart_; }
  YcUnqLinkSect* getSection() const { return head_.get(); }
  // The new head takes over highlight, port symbols, annotation, visibility and project link.
  void setSection(Ref<YcUnqLinkSect> head);
  // The head knows it. The project link sets null before it lets go of this one.
  YcProjectLink* getProjectLink() const;
  void setProjectLink(YcProjectLink* link);

  // Routing.
  RoutingState getRoutingState() const { return routingState_; }
  void setRoutingState(RoutingState state);
  RoutingKind getLinkKind() const { return kind_; }
  void setLinkKind(RoutingKind kind);                // only the number; see setRoutingKind
  bool isDrawn() const;                              // its head lies in the chart
  void setRouted(bool routed) { routed_ = routed; }  // for files
  // Takes its path out of the chart. Settings and routing state stay.
  void detach() override;
  // The same for a link that is about to go: its head is not brought up to date any more.
  void discardSections();
  bool dropsEmptiedBand = false;  // nets: the next detach deletes the band of its head

  // What is set for each end.
  PortCode getPortCode(LinkEnd end) const { return ends_[int(end)].code; }
  void setPortCode(LinkEnd end, PortCode code) { ends_[int(end)].code = code; }
  // Routing keeps the code, instead of choosing one of the link type's.
  bool isPortFixed(LinkEnd end) const { return portFixed_[int(end)]; }
  void setPortFixed(LinkEnd end, bool fixed) { portFixed_[int(end)] = fixed; }
  int32_t getPortSymbol(LinkEnd end) const { return ends_[int(end)].symbol; }
  void setPortSymbol(LinkEnd end, int32_t symbol);  // also at the port, for which bands make room
  // The layer of a bar at which it starts or ends; null leaves that to the bar.
  YcLayerDef* getLayerDef(LinkEnd end) const { return ends_[int(end)].layer.get(); }
  void setLayerDef(LinkEnd end, YcLayerDef* layer);
  YcPort* getPort(LinkEnd end) const;  // null unless drawn

  YcLinkType* getOwnLinkType() const { return type_.get(); }
  YcLinkType* getLinkType() const;  // without one of its own, the default for the chart's flow
  void setLinkType(YcLinkType* type);

  // Appearance. Only `setVisibility` leaves the repainting to the caller.
  virtual YcHilite* getHilite() const;  // null without one
  virtual void addHilite(YcHilite* hilite);
  virtual void removeHilite(YcHilite* hilite);
  void setOnlyHilite(YcHilite& hilite);
  Visibility getVisibility() const;
  void setVisibility(Visibility visibility);
  bool isSuppressed() const;
  void setSuppressed(bool suppressed);

  // The annotation shows the link's data in a format, and keeps its mark type. Null when the link
  // has never had either.
  YcAreaObject* getAnnotation() const;
  virtual YcFormat* getFormat() const;  // without one of its own, the default
  YcFormat* getOwnFormat() const { return currentFormat(); }
  virtual void setFormat(YcFormat* format);
  const DataRecord* getDCArray() const;
  void setDCArray(const DataRecord& data);
  std::optional<RectWd> getAnnotationBox() const;

  MarkType getMarkType() const;
  bool isMarked() const { return getMarkType() != MarkType::none; }
  void setMarkType(MarkType type);
  // For a marked link, when the chart starts or stops showing its highlight for such links.
  void showMarkingHilite(bool show);

  // Fields of the annotation; see YcAreaObject.
  MarkType getFieldMarkType(std::u16string_view name) const;
  void setFieldMarkType(MarkType type, std::u16string_view name);
  void setActiveField(MarkType type, std::u16string_view name);
  // 0, or Result::linkNotShown without a drawn annotation, or Result::unknownField.
  int getFieldRect(RectWd& rect, std::u16string_view name) const;
  KlObject* identifyField(KlPainter& painter, const RectWd& rect, KlString& name);

  // Nets: where the annotation is to go, as band numbers and as their distance from the node's.
  static constexpr PointWd noLabelPoint{32767, 32767};
  PointWd labelPoint = noLabelPoint;
  struct AnnotationOffsets {
    int32_t columns = 0;
    int32_t rows = 0;
    bool measured = false;
  };
  AnnotationOffsets annotationOffsets;
  void computeAnnotationOffsets(const YcAreaObject& from, bool absolute);

  // A walk along the path for callers. It ends, with nothing, beyond either end.
  PathPoints coordinateMode = PathPoints::all;
  std::optional<PointWd> nextCoordinate(PathStep step);

  void invalidate();
  // The bands of its sections and of its annotation fit themselves to them anew.
  void relayoutBands();

  void fields(Fields& fields) override;
  void reorganize() override;

 private:
  struct End {
    Ref<YcLayerDef> layer;
    int32_t symbol = 0;
    PortCode code;
  };
  struct Walk;

  YcFormat* currentFormat() const override;
  const DataRecord* shownRecord() const override { return getDCArray(); }
  YcGraphObject* drawnObject() const override;
  void takeInstance(YcFormat& format) override { showFormat(&format, true); }
  void showFormat(YcFormat* format, bool keepFieldData);

  void count(int change);
  void portFields(Fields& fields);

  RoutingKind kind_ = RoutingKind::byChart;
  RoutingState routingState_ = RoutingState::never;
  bool routed_ = false;
  bool portFixed_[2] = {};  // by LinkEnd
  YcChart* chart_ = nullptr;
  std::shared_ptr<LinkCounts> counts_;  // the chart's
  Ref<YcUnqLinkSect> head_;
  Ref<YcLinkType> type_;
  End ends_[2];  // by LinkEnd
  std::unique_ptr<Walk> walk_;
};

}  // namespace engine
