#pragma once

#include "canvas/pictures/free_object.h"
#include "engine/formats/format_user.h"
#include "engine/raster/areas/band_object.h"
#include "foundation/tables/reference_object.h"
#include "vocabulary/box.h"

namespace engine {

class CopyMap;
class YcFrame;
class YcPosition;

// Texts and pictures in a format: a title, a legend, a row of a table. Its band object shows it in
// the raster and has its format, data, highlights and marks; a container can show it anywhere.
//
// Results are 0 or a code of Result.
class YcBox : public KlFreeObject, public KlRObj, public DataCarrier, public FormatUser {
  KL_CLASS(100, 100, KlFreeObject::classId)

 public:
  explicit YcBox(KlSystem* system, BoxMode mode = BoxMode::free);
  ~YcBox() noexcept override;
  // Of the class for that mode.
  static Ref<YcBox> create(KlSystem* system, BoxMode mode);
  ClassId getApiType() const override { return classId; }
  const KlRObj* getRefObj() const final { return this; }
  using KlRObj::getSystem;

  YcChart* getChart() const;  // null for the box that new ones are copies of
  BoxMode getMode() const { return mode_; }
  YcBandObj& bandObject() const { return *bandObject_; }
  // The frame whose caption it is; that sets null before it ends. Another frame loses the box.
  YcFrame* getClusterFrame() const { return frame_; }
  void setClusterFrame(YcFrame* frame);

  DataRecord& dataRecord() override { return bandObject_->dataRecord(); }
  YcFormat* getFormat() const { return bandObject_->getFormat(); }
  // Its bands follow both.
  void setBoxFormat(YcFormat* format);
  void setDataContainer(YcDataContainer* container, int index);
  // What its format needs.
  int32_t getWidth() const;
  int32_t getHeight() const;

  // Boxes of the modes inRow and inColumn: into a cell, and on to another one.
  int placeInBands(YcBand* row, YcBand* column);
  int extendToBand(YcBand* row, YcBand* column);
  bool isPlaced() const { return bandObject_->getBand(); }
  // Also of a caption that lies at a point of its frame, and in no cell.
  RectWd getBoundingBox() const;
  void removeFromRaster();  // also from a border
  // The cells at its two ends.
  void getPositionFirst(YcPosition& position) const;
  void getPositionLast(YcPosition& position) const;

  // The rows of a table form groups by the number that their first field with data shows; −1
  // without one. Collapsing hides the deeper rows that follow; groups among them keep their state.
  int32_t getLevel() const;
  void collapse();
  void expand();
  bool collapsed = false;

  int getFieldRect(RectWd& rect, std::u16string_view name);
  // What the field under the rectangle answers, or null; `name` gets the name of the field.
  KlObject* identifyField(KlPainter& painter, const RectWd& rect, KlString& name);
  // The same within the node or link that a legend field shows; Result::wrongFieldKind is thrown
  // for any other field.
  KlObject* identifyLegendField(std::u16string_view legendField, KlPainter& painter,
                                const RectWd& rect, KlString& name);

  // Everything but its place. For another chart `copies` tells which of its formats and highlights
  // stand for those of this one; it may be null.
  virtual void copyTo(YcBox& target, const CopyMap* copies) const;
  void setPriority(int16_t priority);  // of drawing
  void invalidate(bool bordersOnly = false) const;

  // Its band object asks it to paint itself there.
  virtual void drawInRaster(YcView& view, const RectWd& rect) { bandObject_->drawIn(view, rect); }
  // In a container it has the size of its format.
  using KlFreeObject::drawYourself;
  void drawYourself(KlObject* view, KlObject* container, KlPainter& painter, PointWd corner,
                    SizeWd size) override;
  SizeWd adjustExtent(KlObject* view, KlObject* container, int mode, SizeWd size) override;
  KlObject* getContentObject() override;
  KlObject* getBandObject() override { return bandObject_.get(); }

  // Before it is deleted: it leaves the raster, its frame and the chart's lists.
  void withdraw();
  void fields(Fields& fields) override;
  void reorganize() override;

  // Kept for its attributes.
  int16_t dcIndex = 0;
  MarkType fieldMarkBeforeEditing = MarkType::none;
  bool stored1702 = false;
  std::size_t hilitesWalked = 0;

 private:
  YcFormat* currentFormat() const override { return getFormat(); }
  const DataRecord* shownRecord() const override { return &bandObject_->getDC(); }
  YcGraphObject* drawnObject() const override { return bandObject_.get(); }
  void takeInstance(YcFormat& format) override { showFormat(&format, true); }
  void showFormat(YcFormat* format, bool keepFieldData);

  bool liesInCells() const { return mode_ == BoxMode::inRow || mode_ == BoxMode::inColumn; }
  Axis getOwnAxis() const { return mode_ == BoxMode::inColumn ? Axis::column : Axis::row; }
  void setPositionAt(YcPosition& position, YcBand* spanned) const;
  void leaveLastBand();
  void refitFrames();
  void showGroup(bool show);
  void copyHilitesTo(YcBox& target, const CopyMap* copies) const;

  Ref<YcBandObj> bandObject_;
  YcFrame* frame_ = nullptr;
  BoxMode mode_;
};

}  // namespace engine
