#pragma once

#include <cstdint>
#include <list>
#include <optional>
#include <span>
#include <string_view>
#include <vector>

#include "engine/core/geometry.h"
#include "engine/formats/paint.h"
#include "engine/formats/shapes/frame_style.h"
#include "engine/links/port_code.h"
#include "foundation/core/text.h"
#include "foundation/tables/reference_object.h"
#include "vocabulary/field.h"
#include "vocabulary/format.h"

namespace engine {

class FormatUser;
class YcActivationSchema;
class YcChart;
class YcFmtContainer;
class YcFmtField;
class YcFmtLeaf;
class YcFormatInstance;
class YcFormatTemplate;
class YcFramePartition;

// What an object says and in which shape: a tree of fields (see layout_definition.h), a frame
// around some of them, and margins around all. Many objects share one format; its layout is that of
// the last one that it was fitted to.
//
// Setters lay the format out again. Whoever changes a field calls requestRelayout().
class YcFormat : public KlObject, public KlRObj {
  KL_CLASS(39, 39)

 public:
  ~YcFormat() noexcept override;
  YcFormat(const YcFormat&) = delete;
  YcFormat& operator=(const YcFormat&) = delete;

  virtual FormatKind getKind() const = 0;
  YcChart* getChart() const;  // its owner; null for a format of the client's

  // The fields. A new definition makes them all anew. It answers 0, unbalancedParentheses or
  // badLayoutDefinition; after a failure the format has no tree.
  virtual int setLayoutDef(std::u16string_view definition);
  const KlString& getLayoutDef() const { return *layoutDef_; }
  YcFmtContainer* getRoot() const { return root_.get(); }
  YcFramePartition* getFramePartition() const { return frame_; }
  std::span<YcFmtLeaf* const> getFieldList() const { return leaves_; }  // fillers too
  YcFmtLeaf* getLeaf(std::u16string_view name) const;
  YcFmtField* getField(std::u16string_view name) const;  // null for a filler too
  YcFmtField* identifyField(const RectWd& rect) const;   // the first that it overlaps, or null
  // Puts a text field, a symbol field or a filler in the place of a leaf.
  void changeFieldType(YcFmtLeaf& leaf, FieldKind kind);
  void setAllSeparationLines(bool on);
  // A walk for callers: null at the end.
  YcFmtLeaf* getFirstField();
  YcFmtLeaf* getNextField();

  bool hasContentDrivenFields() const;  // whose width is that of what they show
  bool hasOverflowingTextField() const;
  bool hasCollapseFields() const;    // that show a hierarchy
  bool hasFlexibleFields() const;    // whose line count follows the data
  bool hasChartTextEntries() const;  // that hand their text to the chart, with forwardRecord
  void forwardRecord(const DataRecord* record, YcGraphObject* object, int32_t stamp) const;

  // The frame.
  FrameShape getShapeType() const { return shapeType_; }
  void setShapeType(FrameShape type);  // error unknownShape
  const FrameStyle& getFrameStyle() const { return frameStyle_; }
  void setFrameStyle(const FrameStyle& style);
  void setPileDepth(int depth);
  Effect3D getEffect3D() const { return frameStyle_.effect3D; }
  // Of the frame and of all fields. It takes no room, and so nothing is laid out.
  void setEffect3D(Effect3D effect);

  // With the room for a label box.
  Sides<int32_t> getMargins() const;
  int32_t getLeftMargin() const { return getMargins().left; }
  int32_t getTopMargin() const { return margins_.top; }
  int32_t getRightMargin() const { return margins_.right; }
  int32_t getBottomMargin() const { return getMargins().bottom; }
  const Sides<int32_t>& getOwnMargins() const { return margins_; }
  void setMargins(const Sides<int32_t>& margins);

  // The sizes of the last layout.
  int32_t getInnerWidth() const { return innerSize_.width; }
  int32_t getTotalWidth() const;  // with the margins
  int32_t getTotalHeight() const;
  PointWd getFramePosition() const;
  // How far the label of a bar reaches beyond it.
  virtual int32_t getTopOverhang() const { return 0; }
  virtual int32_t getLeftOverhang() const { return 0; }

  // After a change of the format: lays it out at its own size and renews the instances of its
  // users. Between suspendLayout and its resumeLayout, which may nest, that waits for the end.
  void requestRelayout();
  void suspendLayout();
  void resumeLayout();
  bool isLayoutSuspended() const { return suspendCount_ > 0; }
  // For a run of changes that ends with requestRelayout() if any of them asks for it.
  void markForRelayout() { relayoutPending_ = true; }
  bool isRelayoutPending() const { return relayoutPending_; }
  // Fits it to one object; the kinds say what the sizes mean to them. 0 asks for nothing.
  virtual void relayout(int32_t width, int32_t height);
  // Fits the fields whose width follows their contents to one object; false without any.
  bool updateContentDrivenWidths(const DataRecord* record, YcGraphObject* object);

  // Legend fields can lead back to the format that is being drawn, which is then left out.
  TextCut draw(const FormatPaint& paint) const;
  TextCut measure(const FormatPaint& paint) const;  // the same answer without drawing
  // Whether texts that are too small to be read are left out.
  virtual bool usesTextHeightThreshold() const { return true; }

  // The distances of a point from the four outer edges: x is that of the first port, y that of
  // the second.
  Sides<int32_t> getPortPosition(PortCode forX, PortCode forY) const;
  PointWd getPortOffset(PortCode port) const;  // from the top left corner
  // The ports that lie level with the lower and with the right end of the first field.
  struct FieldPorts {
    PortCode right;
    PortCode top;
  };
  FieldPorts getFirstFieldPortCodes() const;
  std::optional<int> getHotRegionCode(const YcActivationSchema& schema, PointWd point) const;

  // Of a row that is higher than its view the part that this shows, counted from the row's top:
  // what its fields say stands there. Like the layout, it is that of the last object.
  std::optional<Span> partInSight;

  int32_t portsAtFrame = 1;  // 0: beyond the fields that stand around the frame
  int32_t noFieldPorts = 0;
  MarkType markType = MarkType::handles;  // for objects that are marked by their format
  StateSymbolMode stateSymbolMode = StateSymbolMode::withChildren;

  // Gives the target the same fields and look, with one layout.
  virtual void copyTo(YcFormat& target) const;
  Ref<YcFormat> createCopy() const;  // of the same kind; it has no owner

  // Sharing, see FormatUser. Callers know an instance by the format that it was made from.
  bool isInstance() const { return static_cast<bool>(instance_); }
  bool isUsed() const;  // somebody besides its owner holds it, or one of its instances
  YcFormat* getSharedFormat();
  std::vector<Ref<YcFormat>> collectInstanceFormats() const;

  ClassId getApiType() const override { return YcFormat::classId; }
  void fields(Fields& fields) override;
  void reorganize() override;

 protected:
  explicit YcFormat(KlSystem* system);

  virtual Ref<YcFormat> newOfSameKind() const = 0;
  // Called for each new tree.
  virtual void treeChanged() {}
  // Parses another definition and keeps the leaves of the same names; `added` stands in for a new
  // one of its name. After a failure nothing has changed.
  int rebuild(std::u16string_view definition, YcFmtLeaf* added = nullptr);
  // Measures the tree; then placeTree puts it inside the margins. A tree without leaves has no
  // size.
  SizeWd measureTree();
  void placeTree(PointWd corner, SizeWd extra);
  void setInnerWidth(int32_t width) { innerSize_.width = width; }

  Sides<int32_t> margins_;

 private:
  friend class FormatUser;
  friend class YcFormatTemplate;
  friend class YcNodeFormatCopy;

  void setTree(Ref<YcFmtContainer> root);
  void listLeaves();
  void applyFrameStyle();
  void frameFields(Fields& fields);
  void treeFields(Fields& fields);
  void sharingFields(Fields& fields);
  YcFormatTemplate& ensureTemplate();
  void renewInstances();

  Ref<KlString> layoutDef_;
  Ref<YcFmtContainer> root_;
  Ref<KlObject> loadedTree_;  // until reorganize
  YcFramePartition* frame_ = nullptr;
  std::vector<YcFmtLeaf*> leaves_;
  std::vector<YcFmtLeaf*> leavesByName_;  // a legend has thousands
  std::size_t cursor_ = 0;
  FrameShape shapeType_ = FrameShape::rectangle;
  FrameStyle frameStyle_;
  SizeWd innerSize_;

  std::list<FormatUser*> users_;    // also of its instances
  Ref<YcFormatTemplate> template_;  // once it has had instances
  Ref<YcFormatInstance> instance_;  // when it is one
  uint8_t suspendCount_ = 0;
  bool relayoutPending_ = false;
  mutable bool isBeingDrawn_ = false;
};

// For nodes, and for the annotations of links.
class YcNodeFormat : public YcFormat {
  KL_CLASS(82, classId, YcFormat::classId)

 public:
  explicit YcNodeFormat(KlSystem* system) : YcFormat(system) {}

  FormatKind getKind() const override { return FormatKind::node; }
  void fields(Fields& fields) override;

 protected:
  Ref<YcFormat> newOfSameKind() const override { return make<YcNodeFormat>(getSystem()); }
};

// For titles, legends and other boxes. It grows to the room that it is given.
class YcBoxFormat : public YcFormat {
  KL_CLASS(90, classId, YcFormat::classId)

 public:
  explicit YcBoxFormat(KlSystem* system) : YcFormat(system) {}

  FormatKind getKind() const override { return FormatKind::box; }
  // The total size that it needs, however far it has grown.
  int32_t getOuterWidth() const;
  int32_t getOuterHeight() const;
  // Grows to a total size; it never gets smaller than it needs.
  void relayout(int32_t width, int32_t height) override;
  bool usesTextHeightThreshold() const override { return false; }

  void fields(Fields& fields) override;

 protected:
  Ref<YcFormat> newOfSameKind() const override { return make<YcBoxFormat>(getSystem()); }

 private:
  SizeWd naturalSize_;
};

}  // namespace engine
