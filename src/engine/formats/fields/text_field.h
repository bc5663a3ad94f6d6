#pragma once

#include <cstdint>
#include <optional>
#include <string_view>
#include <vector>

#include "canvas/text_options.h"
#include "engine/formats/fields/field.h"
#include "engine/formats/fields/text_lines.h"

namespace foundation {
class KlDateFormat;
}

namespace engine {

// Shows the value of a data field, a constant text, a running number or a date, and perhaps a small
// symbol before it.
class YcTextField : public YcFmtField {
  KL_CLASS(68, YcFmtField::classId, YcFmtLeaf::kind, YcFmtPartition::kind)

 public:
  YcTextField();
  ~YcTextField() noexcept override;

  FieldKind getKind() const override { return FieldKind::text; }

  // What it says.
  int32_t dataField = PseudoField::constantText;
  KlString constantText;
  int32_t numberOffset = 0;     // added to row and column numbers
  int16_t chartTextEntry = -1;  // the entry of the chart's own record that gets the text
  const KlString& getDateFormatText() const;  // empty: the client's standard format
  void setDateFormat(std::u16string_view text);
  // Valid until the next call.
  std::u16string_view getText(const DataRecord* record, YcGraphObject* object) const;
  YcDataContainer* getDataContainer(const DataRecord* record) const override;

  // The symbol: from a data field; with −1 the fixed one; with other negative values none.
  int32_t symbolDataField = -1;
  Ref<KlFreeObject> symbol;
  KlFreeObject* getSymbol(const DataRecord* record) const;
  int32_t getSymbolSize() const;

  // How it is set.
  int32_t fieldWidth = 100;  // or FieldValue::widthOfContent
  bool wordWrap = true;
  CutMode cutMode = kUsualCutMode;
  TextOverflow overflowMode = TextOverflow::none;
  bool repeatText = false;     // a single line, all along the field
  int32_t repeatDistance = 0;  // in world units; up to 0: minus so many device units
  int16_t rotation = 0;        // degrees
  bool isUpright() const { return rotation == 90 || rotation == 270; }

  // The distance between lines, in world units and in percent of the font's height.
  int getLineSpacing() const { return lineSpacing_; }
  int getLineSpacingPercent() const { return lineSpacingPercent_; }
  void setLineSpacing(int16_t distance);
  void setLineSpacingPercent(int16_t percent);

  // 0 lines hide the text. With a minimum below the maximum the count follows the data.
  int getLineCount() const { return lineCount_; }
  int getMinLineCount() const { return minLineCount_; }
  int getMaxLineCount() const { return maxLineCount_; }
  bool isFlexible() const { return minLineCount_ < maxLineCount_; }
  void setLineCount(int16_t count);  // all three
  void setMinLineCount(int16_t count);
  void setMaxLineCount(int16_t count);
  void chooseLineCount(int count);  // within the two: for an instance of a format
  // What a record needs at the present width: within the two, and up to any limit.
  int calcLineCount(const DataRecord* record, YcGraphObject* object) const;
  int countLines(const DataRecord* record, YcGraphObject* object, int limit) const;
  int32_t getTextHeight() const;  // of all its lines

  // The width that a record needs, with symbol, indentation and margins. The field remembers it for
  // calcMinimalExt. The painter may be null.
  int32_t calcNaturalWidth(const DataRecord* record, KlPainter* painter, YcGraphObject* object);
  // Of the remembered text alone, in the smallest font that its cut mode allows.
  int32_t getMinimalWidth(const DataRecord* record, KlPainter* painter, YcGraphObject* object);
  void forgetTextWidth() { measured_.reset(); }
  // The part of the field that the text of a record takes, with its symbol.
  RectWd getTextRect(const DataRecord* record, YcGraphObject* object, PointWd origin);
  bool isContentDriven() const override { return fieldWidth == FieldValue::widthOfContent; }
  void updateContentWidth(const DataRecord* record, YcGraphObject* object) override {
    calcNaturalWidth(record, nullptr, object);
  }

  void calcMinimalExt() override;
  TextCut drawContents(const FormatPaint& paint) override;
  TextCut measureContents(const FormatPaint& paint) override;
  KlObject* identifyObject(const KlCanvas* canvas, const DataRecord* record, const RectWd& rect,
                           YcGraphObject* object) override;
  int32_t contentTop() const override;

  void copyAttributesTo(YcFmtLeaf& target) const override;
  void fields(Fields& fields) override;
  void reorganize() override;

 protected:
  int32_t stateSymbolMeasure() const override { return symbolSizeOfFont(); }

 private:
  friend class TextDrawing;

  struct MeasuredWidths {
    int32_t text;
    int32_t beforeText;  // indentation and symbol, and what a tree adds to the margin
  };

  const KlDateFormat& dateFormat() const;
  int32_t symbolSizeOfFont() const;
  int16_t percentOfFont(int16_t distance) const;
  int16_t partOfFont(int16_t percent) const;
  void lineSpacingField(Fields& fields);
  LineRules lineRules(int32_t width, int lineCount) const;
  std::u16string_view textOfObject(YcGraphObject& object) const;
  bool isCutByPainter() const;
  TextOptions measuringOptions() const;  // for what painters cut
  int32_t measureText(std::u16string_view text, KlPainter* painter) const;
  int32_t getSymbolWidth(const KlCanvas* canvas, int level) const;  // with the indentation
  // In a tree, texts have a distance of their own from the left, in place of the margin.
  int32_t getTreeDistance() const;
  RectWd getTextRoom(PointWd origin = {}) const;  // also for its symbol
  RectWd getSymbolRect(KlFreeObject& shown, const KlCanvas* canvas, int level) const;

  Ref<KlDateFormat> dateFormat_;
  int16_t lineSpacing_ = 0;
  int16_t lineSpacingPercent_ = 0;
  int16_t lineCount_ = 1;
  int16_t minLineCount_ = 1;
  int16_t maxLineCount_ = 1;
  std::optional<MeasuredWidths> measured_;
  mutable KlString text_;  // these two are kept for their memory
  mutable std::vector<std::u16string_view> lines_;
};

// Null for any other leaf.
inline YcTextField* asText(YcFmtLeaf* leaf) {
  return leaf && leaf->getKind() == FieldKind::text ? static_cast<YcTextField*>(leaf) : nullptr;
}

}  // namespace engine
