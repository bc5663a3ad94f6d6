#pragma once

#include <cstdint>
#include <vector>

#include "engine/graph/chart_node.h"
#include "engine/links/chart_link.h"

namespace engine {

class YcLayerDef;
class YcLayerObj;

// What a legend shows of a node or a link: a sample that is drawn wherever it is asked for.
class LegendEntry {
 public:
  virtual SizeWd getLegendSize() = 0;
  virtual void drawLegendEntry(KlPainter& painter, PointWd corner) = 0;

 protected:
  ~LegendEntry() = default;
};

// A node that lies in no band. It looks like its layers, and without layers like its format.
class YcLegendNode : public YcStructNode, public LegendEntry {
  KL_CLASS(163, 163, chartNodeKind, YcStructNode::classId, KlFreeObject::classId)

 public:
  YcLegendNode();  // for loading
  YcLegendNode(YcChart& chart, KlObject& owner);
  ~YcLegendNode() noexcept override;

  KlObject* getOwner() const;

  // At most one for each definition, in the order of their drawing priorities.
  void addLayer(YcLayerDef& definition);
  void removeLayer(const YcLayerDef& definition);
  void removeAllLayers();
  // A walk from the lowest layer to the highest; null at the end.
  YcLayerDef* getFirstLayerDef();
  YcLayerDef* getNextLayerDef();

  SizeWd getLegendSize() override;
  void drawLegendEntry(KlPainter& painter, PointWd corner) override;

  YcFormat* getFormat() const override;  // without one of its own the default format
  HotRegion identifyHotRegion(PointWd) const override { return HotRegion::none; }
  // The rectangle counts from the corner of the sample.
  KlObject* identifyField(KlPainter& painter, const RectWd& rect, KlString& name) override;

  void fields(Fields& fields) override;

 protected:
  void layerFields(Fields fields);

 private:
  void readOldFields(Fields& fields);

  std::vector<Ref<YcLayerObj>> layers_;
  std::size_t layersWalked_ = 0;
};

// The same; old files have their layers in this class.
class YcBarLegendNode : public YcLegendNode {
  KL_CLASS(1708, 1708, YcLegendNode::classId, chartNodeKind, YcStructNode::classId,
           KlFreeObject::classId)

 public:
  using YcLegendNode::YcLegendNode;
  void fields(Fields& fields) override;
};

// A link that is never routed: a short line with its two port symbols and the fields of its format.
class YcLegendLink : public YcChartLink, public LegendEntry {
  KL_CLASS(1608, 1608, YcChartLink::classId)

 public:
  YcLegendLink();  // for loading
  explicit YcLegendLink(YcChart& chart);

  SizeWd getLegendSize() override;
  void drawLegendEntry(KlPainter& painter, PointWd corner) override;
};

}  // namespace engine
