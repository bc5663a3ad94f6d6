#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/data/data_record.h"
#include "engine/formats/highlight.h"
#include "engine/formats/paint.h"
#include "engine/graph/graph_object.h"

namespace canvas {
class KlInclGraphic;
class KlPainter;
}  // namespace canvas

namespace engine {

class YcFmtField;
class YcFormat;
struct FormatPaint;

// A rectangle that shows data in a format and with a highlight: a table cell, a box, a label, the
// body of a node. Each object can give single fields of its format a colour or a mark.
class YcAreaObject : public YcGraphObject {
  KL_CLASS(56, 56, 27)

 public:
  explicit YcAreaObject(KlSystem* system = nullptr);
  ~YcAreaObject() noexcept override;

  // What it stands for, and what a hit reports: a box, a node, a grid. It is not held; an owner
  // that ends first sets null.
  KlObject* getOwner() const { return owner_; }
  void setOwner(KlObject* owner) { owner_ = owner; }
  KlObject* identify(const RectWd& rect) override;  // touching counts

  // Kinds of objects may have a default.
  virtual YcFormat* getFormat() const { return format_.get(); }
  YcFormat* getOwnFormat() const { return format_.get(); }
  // Another format ends the colours and marks of fields, unless they are kept.
  void setFormat(YcFormat* format, bool keepFieldData = false);
  virtual RectWd getInnerRect() const;  // within the margins of the format

  // The data that it shows; annotations may show those of their owner.
  virtual const DataRecord& getDC() const { return data_; }
  virtual YcDataContainer* getDCAtIndex(int index) const;
  DataRecord& dataRecord() { return data_; }
  void setDC(const DataRecord& data) { data_ = data; }
  void setDCAtIndex(YcDataContainer* container, int index);
  bool isCountedInBand() const override;
  void notifyFormat(int32_t value) override;

  // Highlights lie on top of each other. Adding one twice is Result::highlightAssigned,
  // removing one that is not there Result::highlightNotAssigned.
  YcHilite* getHilite() const override;
  YcHilite* getOwnHilite() const { return hilite_.get(); }
  void setHilite(YcHilite* hilite);
  void addHilite(YcHilite* hilite);
  void removeHilite(YcHilite* hilite);
  // The chart's timer adds and removes this one in turn.
  YcHilite* getBlinkHilite() const;
  void setBlinkHilite(YcHilite* hilite);  // the old one stops showing
  void blinkOn();
  void blinkOff();

  // Background colours of fields, as indexes of the palette; 0 is none. A name that the format
  // lacks is Result::unknownField for all that change a field.
  struct NamedColor {
    std::u16string field;
    int32_t color = 0;
  };
  void setFieldColor(int32_t color, std::u16string_view name);
  void removeFieldColor(std::u16string_view name);
  int32_t getFieldColor(std::u16string_view name) const;
  NamedColor getFirstFieldColor();  // a walk for callers; empty at its end
  NamedColor getNextFieldColor();
  void copyFieldColorsFrom(const YcAreaObject& other);

  // Marks of fields. A type that fields cannot show is Result::outOfRange.
  struct FieldMark {
    std::u16string field;
    MarkType type = MarkType::none;
  };
  void setFieldMarkType(MarkType type, std::u16string_view name);
  MarkType getFieldMarkType(std::u16string_view name) const;
  std::vector<FieldMark> getFieldMarks() const;
  // Marks this field alone.
  void setActiveField(MarkType type, std::u16string_view name);
  // The same for a field of another format that it shows, such as the label of a layer.
  void setOnlyFieldMark(MarkType type, std::u16string_view name);
  YcFmtField* getActiveField() const;
  FieldMark getActiveFieldMark() const;  // without such a field the name is empty
  void copyActiveFieldFrom(const YcAreaObject& other);

  // Where a field lies when the format is drawn in `box`: 0, or Result::unknownField.
  int getFieldRect(const RectWd& box, std::u16string_view name, RectWd& rect) const;
  // What the field under the rectangle answers, or null; `name` gets the name of the field.
  KlObject* identifyField(const RectWd& box, KlPainter& painter, const RectWd& rect,
                          KlString& name);
  // The same for any format that it shows; without such a field the name stays.
  KlObject* identifyFieldOf(const YcFormat& format, PointWd origin, KlPainter& painter,
                            const RectWd& rect, KlString& name);

  // Drawn behind the fields, in place of the fill.
  KlInclGraphic* getBackgroundGraphic() const;
  void setBackgroundGraphic(KlInclGraphic* graphic);
  // Of the window in which a field is being edited; the field that is marked so draws into it.
  int64_t getEditValue() const;
  void setEditValue(int64_t value);
  // Which symbol its tree fields show for expanding and collapsing; two bits.
  uint8_t styleBits = 0;

  MarkType getMarkType() const override;
  YcHilite* getMarkingHilite(YcChart& chart) const override;
  bool isCollapsed() const override;
  YcBand* getRowOrColumn(Axis) const override { return nullptr; }

  // With all its marks. Nothing when that is smaller than two device units both ways.
  // Both take another highlight than its own, if one is given.
  void drawIn(YcView& view, const RectWd& rect, YcHilite* hilite = nullptr);
  // For files that keep the texts of nodes with their places (ZMF): those that the chart names.
  void writeOwnerDataTexts(YcView& view, const RectWd& rect) const;
  // Without a view: the format with the colours of its fields, and no marks.
  void drawFormat(KlPainter& painter, PointWd corner, YcHilite* hilite = nullptr);

  void fields(Fields& fields) override;

 private:
  // What few objects have.
  struct Extras;
  Extras& extras();
  YcFmtField& fieldNamed(std::u16string_view name) const;
  MarkType checkedFieldMark(MarkType type, std::u16string_view name) const;
  void noteFieldMark(MarkType type, std::u16string_view name);
  std::vector<FieldColor> colorsOfFields() const;
  void drawFields(YcView& view, FormatPaint paint);
  void fieldColorFields(Fields& fields);
  void activeFieldFields(Fields& fields);

  KlObject* owner_ = nullptr;
  Ref<YcFormat> format_;
  HiliteSlot hilite_;
  DataRecord data_;
  std::unique_ptr<Extras> extras_;
};

// A temporary colour for a field that is marked as shaded: its background, darker. 0 on paper.
int32_t shadedFieldColor(const YcFmtField& field, const FormatPaint& paint);

// Stands where an area object is needed and none is shown.
class YcDummyAreaObject : public YcAreaObject {
  KL_CLASS(1613, 1613, 56, 27)

 public:
  using YcAreaObject::YcAreaObject;
  RectWd getBoundingBox() const override { return {}; }
  YcBand* getRow() const override { return nullptr; }
  YcBand* getColumn() const override { return nullptr; }
};

}  // namespace engine
