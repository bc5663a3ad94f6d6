#pragma once

#include <cstdint>
#include <string_view>

#include "engine/graph/chart_node.h"
#include "engine/layers/layer_definition.h"
#include "vocabulary/bars.h"

namespace engine {

class YcBarChart;
class YcBox;
class YcCompoundObj;
class YcLayerObj;
class YcProjectNode;

// A node in a bar chart. Its compound object, the bar, has the layers, the calendar and the time
// unit; the node has the ports and the keys by which rows are packed.
class YcBarNode : public YcStructNode {
  KL_CLASS(1702, 1702, chartNodeKind, YcStructNode::classId, KlFreeObject::classId)

 public:
  YcBarNode();  // for loading
  YcBarNode(YcBarChart& chart, YcProjectNode& node);
  ~YcBarNode() noexcept override;

  YcBarChart& getBarChart() const;
  YcCompoundObj& getBar() const;
  void setDCArray(const DataRecord& data) override;

  YcLayerObj* findLayerObj(const YcLayerDef* definition) const;  // null without one
  // A walk from the highest layer to the lowest; null at the end.
  YcLayerDef* getFirstLayerDef();
  YcLayerDef* getNextLayerDef();
  // Where links start (or end) that name no layer; null without layers.
  YcLayerDef* getEndLayerDef(LinkEnd end) const;

  // These do nothing for a layer that the node lacks. The first two have the bar repainted.
  void setLayerMarkType(const YcLayerDef* definition, MarkType type);
  void setLayerFieldMark(const YcLayerDef* definition, MarkType type, std::u16string_view field);
  // 0, or Result::unknownField.
  int getFieldRect(const YcLayerDef* definition, std::u16string_view field, RectWd& rect) const;
  using YcStructNode::getFieldRect;
  KlObject* identifyField(const YcLayerDef* definition, KlPainter& painter, const RectWd& rect,
                          KlString& name) const;
  using YcStructNode::identifyField;
  HotRegion identifyHotRegion(PointWd point) const override;

  // Ports belong to a layer. The first one on top or bottom of a layer makes the row higher.
  YcPort* getPort(const PortRequest& request, bool* created = nullptr) override;
  bool removePort(YcPort& port) override;
  // On the port's layer, and while that is not to be seen on the first one that is.
  // kNowhere when there is none.
  PointWd getPortPoint(const YcPort& port) const override;
  struct PortSides {
    bool top = false;
    bool bottom = false;
  };
  PortSides getPortSides(const YcLayerDef* definition) const;  // of all layers for null
  // Labels stand beside the bar where its links have turned.
  Sides<int32_t> getRoomForLinks() const;
  void reachOfLinksChangedAt(const YcPort& port) override;

  void getPosition(YcPosition& position) const override;  // the row, never a sub-row
  // Also the layers, within one chart, and calendar, unit and interruption.
  void copyAttributesTo(YcStructNode& target, const CopyMap* copies) const override;
  // Larger row keys first, then larger sequences. An error when the other is no bar node.
  int compare(const KlObject* other) const override;

  YcBox* getBox() const { return box_.get(); }
  void setBox(YcBox* box);

  void fields(Fields& fields) override;

  static constexpr int32_t neverPacked = 9999;
  bool excludedFromOverlapBar = false;
  uint16_t layersWalked = 0;                   // by getNextLayerDef
  int32_t rowKey = 0;                          // bars with larger ones are packed first
  int32_t subRowCode = SubRowCode::automatic;  // or a positive one
  int32_t sequence = neverPacked;              // its place when its row was last packed

 private:
  PointWd fitFormat() const override;
  // Counted from the one at which links look first.
  YcLayerObj& getLayerForLinks(LinkEnd end, std::size_t index) const;
  void portsChangedHeight();

  Ref<YcBox> box_;
};

}  // namespace engine
