#pragma once

#include <cstdint>

#include "engine/formats/fields/field.h"

namespace canvas {
class KlInclGraphic;
}

namespace engine {

// Shows a graphic in its proportions. The first of these that is set decides which: the graphics
// for marked and unmarked objects, a fixed graphic, a data field, a file.
class YcSymbolField : public YcFmtField {
  KL_CLASS(69, YcFmtField::classId, YcFmtLeaf::kind, YcFmtPartition::kind)

 public:
  YcSymbolField();
  ~YcSymbolField() noexcept override;

  FieldKind getKind() const override { return FieldKind::symbol; }

  // The room that it asks for.
  int32_t graphicsWidth = 0;  // or FieldValue::widthOfContent
  int32_t graphicsHeight = 0;
  // Of the graphic in it: the height, else the width; with neither it is as high as the field.
  SizeWd graphicSize;

  Ref<KlFreeObject> markedGraphic;
  Ref<KlFreeObject> unmarkedGraphic;
  Ref<KlFreeObject> graphic;
  int32_t dataField = -1;  // holds a graphic, or the name of a file
  const KlString& getGraphicsFile() const { return graphicsFile_; }
  // 0, or unreadableGraphic: then it has no file.
  int setGraphicsFile(std::u16string_view name);
  YcDataContainer* getDataContainer(const DataRecord* record) const override;

  // Finds the width of an object's graphic, and remembers it for calcMinimalExt.
  int32_t updateAutoWidth(const DataRecord* record, YcGraphObject* object);
  bool isContentDriven() const override { return graphicsWidth == FieldValue::widthOfContent; }
  void updateContentWidth(const DataRecord* record, YcGraphObject* object) override {
    updateAutoWidth(record, object);
  }

  void calcMinimalExt() override;
  TextCut drawContents(const FormatPaint& paint) override;
  KlObject* identifyObject(const KlCanvas* canvas, const DataRecord* record, const RectWd& rect,
                           YcGraphObject* object) override;

  void copyAttributesTo(YcFmtLeaf& target) const override;
  void fields(Fields& fields) override;

 private:
  KlFreeObject* chooseGraphic(const DataRecord* record, const YcGraphObject* object);
  KlFreeObject* graphicOfFile(std::u16string_view name);
  RectWd roomFor(const DataRecord* record) const;
  SizeWd sizeIn(KlFreeObject& shown, SizeWd room) const;
  RectWd layoutGraphic(KlFreeObject* shown, const DataRecord* record, const KlCanvas* canvas) const;

  KlString graphicsFile_;
  Ref<KlInclGraphic> includedGraphic_;  // of the last file
  int32_t autoWidth_ = 0;
};

// Keeps room for one line, and shows nothing.
class YcGaugeField : public YcFmtField {
  KL_CLASS(70, YcFmtField::classId, YcFmtLeaf::kind, YcFmtPartition::kind)

 public:
  FieldKind getKind() const override { return FieldKind::gauge; }
  void calcMinimalExt() override;
  void drawBackground(const FormatPaint&) override {}
};

}  // namespace engine
