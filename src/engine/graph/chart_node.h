#pragma once

#include <cstdint>
#include <string_view>

#include "canvas/pictures/free_object.h"
#include "engine/core/geometry.h"
#include "engine/formats/format_user.h"
#include "engine/links/port_code.h"
#include "foundation/collections/one_or_many.h"
#include "vocabulary/marking.h"

namespace foundation {
class KlString;
}  // namespace foundation

namespace engine {

class CopyMap;
class DataRecord;
class YcAreaObject;
class YcBand;
class YcChart;
class YcDataContainer;
class YcFmtField;
class YcFormat;
class YcFrame;
class YcFreeRectOC;
class YcGraphObject;
class YcHilite;
class YcLayerDef;
class YcPort;
class YcPosition;

// The port that one end of a link asks a node for.
struct PortRequest {
  PortCode code;
  LinkEnd kind = LinkEnd::end;
  Axis linkAxis = Axis::row;    // of the bands in which the link mostly runs
  YcLayerDef* layer = nullptr;  // of a bar
  bool create = true;
};

// What a node of the project is in one chart. This is the side that commands see: data, format,
// highlights, and what lies under the mouse.
class YcChartNode : public KlFreeObject {
 public:
  explicit YcChartNode(YcChart* chart = nullptr);

  YcChart* getChart() const { return chart_; }

  virtual YcDataContainer* getDC(int index = 0) const = 0;
  virtual const DataRecord& getDCArray() const = 0;
  virtual void setDCArray(const DataRecord& data) = 0;

  virtual YcFormat* getFormat() const = 0;
  // With `passing`, for a format that stands in for a while: colours and marks of fields stay.
  virtual void setFormat(YcFormat* format, bool passing = false) = 0;

  virtual YcHilite* getHilite() const = 0;
  virtual void addHilite(YcHilite* hilite) = 0;
  virtual void removeHilite(YcHilite* hilite) = 0;

  virtual HotRegion identifyHotRegion(PointWd point) const = 0;
  // What the field under the rectangle answers, or null; `name` gets the name of the field.
  virtual KlObject* identifyField(KlPainter& painter, const RectWd& rect, KlString& name) = 0;

  void fields(Fields& fields) override;

 protected:
  YcChart* chart_;  // not held
};

// The base of bar, net, tree and legend nodes. It owns the area object that draws it (its
// "compound object") and its ports. It is shown either in bands or, freely placed, in a container.
class YcStructNode : public YcChartNode, public FormatUser {
  KL_CLASS(23, 23, 162, KlFreeObject::classId)

 public:
  static constexpr ClassId chartNodeKind = 162;

  explicit YcStructNode(YcChart* chart = nullptr);
  ~YcStructNode() noexcept override;

  YcAreaObject* getCompoundObject() const { return compound_.get(); }
  void setCompoundObject(YcAreaObject* object);

  // Places.
  bool isPlaced() const;  // in a row and a column
  bool isShown() const { return container_ || isPlaced(); }
  YcBand* getRow() const;
  YcBand* getColumn() const;
  // The container of a freely placed node, which holds the node; else null.
  YcFreeRectOC* getPlacementContainer() const { return container_; }
  void setPlacementContainer(YcFreeRectOC* container) { container_ = container; }
  // Sets the position to the node's cell, or to the centre of its container.
  virtual void getPosition(YcPosition& position) const;
  // By the columns; 0 unless both are placed. An error when the other is no structure node.
  int compare(const KlObject* other) const override;

  RectWd getBoundingBox() const;
  RectWd getInnerBox() const;  // without the margins of the format
  // 0, Result::nodeNotPlaced or Result::unknownField. Without a format the rectangle stays.
  int getFieldRect(std::u16string_view fieldName, RectWd& rect) const;

  // As its compound object has them. The setter answers as that one does, and has it repainted.
  MarkType getMarkType() const;
  int setMarkType(MarkType type);
  BandMarking getBandMarking() const;
  bool isSuppressed() const;
  void setSuppressed(bool suppressed);  // a cell makes room for it, or takes its room

  // Set while a subtree or cluster is collapsed into this node.
  bool hasStructureFlag() const { return structureFlag_; }
  virtual void setStructureFlag() { structureFlag_ = true; }
  virtual void clearStructureFlag() { structureFlag_ = false; }
  // The frame around the members of a cluster; null for other nodes.
  virtual YcFrame* getClusterFrame() const { return nullptr; }

  // Ports, in the order of their making.
  const OneOrMany<Ref<YcPort>>& getPorts() const { return ports_; }
  YcPort* getPortByCode(PortCode code) const;
  // The port that fits the request; made, if the request says so, when there is none.
  virtual YcPort* getPort(const PortRequest& request, bool* created = nullptr);
  // False when it is none of this node's ports.
  virtual bool removePort(YcPort& port);
  virtual PointWd getPortPoint(const YcPort& port) const;
  // A link has come or gone there, or they have another symbol.
  virtual void reachOfLinksChangedAt(const YcPort& /*port*/) {}

  // Marking, visibility, highlight and format. For another chart `copies` tells which of its
  // highlights and formats stand for those of this one; it may be null.
  virtual void copyAttributesTo(YcStructNode& target, const CopyMap* copies) const;

  YcDataContainer* getDC(int index = 0) const override;
  const DataRecord& getDCArray() const override;
  void setDCArray(const DataRecord& data) override;
  YcFormat* getFormat() const override;
  void setFormat(YcFormat* format, bool passing = false) override;
  YcHilite* getHilite() const override;
  void addHilite(YcHilite* hilite) override;
  void removeHilite(YcHilite* hilite) override;
  HotRegion identifyHotRegion(PointWd point) const override;
  KlObject* identifyField(KlPainter& painter, const RectWd& rect, KlString& name) override;

  // In a container it has the size of its format.
  using KlFreeObject::drawYourself;
  void drawYourself(KlObject* view, KlObject* container, KlPainter& painter, PointWd corner,
                    SizeWd size) override;
  SizeWd adjustExtent(KlObject* view, KlObject* container, int mode, SizeWd size) override;
  KlObject* getContentObject() override;
  KlObject* getBandObject() override;

  void invalidate();  // has it repainted

  void fields(Fields& fields) override;
  void reorganize() override;

 protected:
  void addPort(YcPort& port);
  // Lays the format out for this node, and answers where its origin lies.
  virtual PointWd fitFormat() const;

  YcFormat* currentFormat() const override;
  const DataRecord* shownRecord() const override { return &getDCArray(); }
  YcGraphObject* drawnObject() const override;
  void takeInstance(YcFormat& format) override { replaceFormat(&format, true); }

 private:
  void replaceFormat(YcFormat* format, bool keepFieldData);
  void remeasureBands();
  void copyFormatTo(YcStructNode& target, const CopyMap* copies) const;

  Ref<YcAreaObject> compound_;
  OneOrMany<Ref<YcPort>> ports_;
  YcFreeRectOC* container_ = nullptr;
  bool structureFlag_ = false;
};

}  // namespace engine
