#pragma once

#include <string>

#include "gantt/enums/appearance.h"
#include "gantt/enums/formats.h"
#include "gantt/handle.h"
#include "gantt/values.h"

// The fields of the formats in gantt/format.h. All four classes have these rules:
//
// - A change shows in the next picture.
// - A field shows a text or a graphic. The members marked "text" or "graphics", and those under the
//   heading "Text", throw YcInvalidFieldTypeException for the other type.
// - Lengths are mm, as long as "FormatsMMFactor" has its default. A number outside of its range
//   throws YcOutOfRangeException, and a text with a comma YcIllegalCharsFoundException.
// - A data field is −1 for none; one that doesn't exist throws YcIndexOutOfRangeException.
// - The name of a map is empty for none. An unknown one throws YcElementDoesNotExistException, one
//   of another type YcInvalidMapTypeException.
// - A handle follows its field when others are removed. Once the field or its format is gone, the
//   members throw YcFormatOutOfScopeException.
namespace gantt {

class YcNode;

// One text of a layer's label.
class YcLayerFormatField : public Handle {
 public:
  std::string FormatName() const;
  int Index() const;  // −1 once the field is gone

  // ---- What it shows

  int TextDataFieldIndex() const;  // no pseudo field
  void SetTextDataFieldIndex(int field) const;
  std::string ConstantText() const;  // shown without a data field
  void SetConstantText(const std::string& text) const;

  // ---- Size and place

  YcFormatFieldAlignment Alignment() const;
  void SetAlignment(YcFormatFieldAlignment alignment) const;
  // 0 to 99 mm. It holds with ycTextHeightAndWidthIndependent only.
  int MinimumWidth() const;
  void SetMinimumWidth(int width) const;
  // 0 to 9 mm.
  int LeftMargin() const;
  void SetLeftMargin(int margin) const;
  int RightMargin() const;
  void SetRightMargin(int margin) const;
  int TopMargin() const;
  void SetTopMargin(int margin) const;
  int BottomMargin() const;
  void SetBottomMargin(int margin) const;

  // ---- Text

  int TextLineCount() const;  // 0 to 9
  void SetTextLineCount(int count) const;
  int TextLineCountDataFieldIndex() const;
  void SetTextLineCountDataFieldIndex(int field) const;
  std::string TextLineCountMapName() const;  // a ycNumberMap
  void SetTextLineCountMapName(const std::string& name) const;
  // The lines that the text of this node needs; −1 for an empty handle, and before the layer shows.
  int CalculateLineCount(const YcNode& node) const;
  int Priority() const;  // −9 to 9; decides which field gives way in a short bar
  void SetPriority(int priority) const;
  bool TruncatedTextSuppressed() const;  // a text that does not fit is left out
  void SetTruncatedTextSuppressed(bool suppressed) const;

  gantt::TextFont TextFont() const;
  void SetTextFont(const gantt::TextFont& font) const;
  int TextFontDataFieldIndex() const;
  void SetTextFontDataFieldIndex(int field) const;
  std::string TextFontMapName() const;  // a ycFontMap
  void SetTextFontMapName(const std::string& name) const;
  Argb TextFontColor() const;  // every colour but 0 becomes opaque
  void SetTextFontColor(Argb color) const;
  int TextFontColorDataFieldIndex() const;
  void SetTextFontColorDataFieldIndex(int field) const;
  std::string TextFontColorMapName() const;  // a ycColorMap
  void SetTextFontColorMapName(const std::string& name) const;
};

// One cell of a kind of table row.
class YcTableFormatField : public Handle {
 public:
  std::string FormatName() const;
  int Index() const;  // −1 once the field is gone

  // ---- What it shows

  YcFormatFieldType Type() const;
  void SetType(YcFormatFieldType type) const;
  // No pseudo field. In "StandardListCaption" it is saved only for a column without a title.
  int TextDataFieldIndex() const;
  void SetTextDataFieldIndex(int field) const;
  std::string ConstantText() const;  // shown without a data field
  void SetConstantText(const std::string& text) const;
  std::string GraphicsFileName() const;
  void SetGraphicsFileName(const std::string& file) const;
  // A field with a map: set that first, since without one the field's texts are names of files.
  int GraphicsFileNameDataFieldIndex() const;
  void SetGraphicsFileNameDataFieldIndex(int field) const;
  std::string GraphicsFileNameMapName() const;  // a ycGraphicsFileMap
  void SetGraphicsFileNameMapName(const std::string& name) const;
  bool TextAndGraphicsCombined() const;  // a text field shows the picture too
  void SetTextAndGraphicsCombined(bool combined) const;
  bool MultiState() const;  // a click steps through the entries of its map
  void SetMultiState(bool multiState) const;

  // ---- Size and place

  YcFormatFieldAlignment Alignment() const;
  void SetAlignment(YcFormatFieldAlignment alignment) const;
  int GraphicsHeight() const;  // graphics; 0 to 99 mm
  void SetGraphicsHeight(int height) const;
  // 0 to 9 mm.
  int LeftMargin() const;
  void SetLeftMargin(int margin) const;
  int RightMargin() const;
  void SetRightMargin(int margin) const;
  int TopMargin() const;
  void SetTopMargin(int margin) const;
  int BottomMargin() const;
  void SetBottomMargin(int margin) const;
  // Text; 0 to 25. Each takes the other along when it passes that.
  int MinimumTextLineCount() const;
  void SetMinimumTextLineCount(int count) const;
  int MaximumTextLineCount() const;
  void SetMaximumTextLineCount(int count) const;

  // ---- Text

  gantt::TextFont TextFont() const;
  void SetTextFont(const gantt::TextFont& font) const;
  int TextFontDataFieldIndex() const;
  void SetTextFontDataFieldIndex(int field) const;
  std::string TextFontMapName() const;  // a ycFontMap
  void SetTextFontMapName(const std::string& name) const;
  Argb TextFontColor() const;  // every colour but 0 becomes opaque
  void SetTextFontColor(Argb color) const;
  int TextFontColorDataFieldIndex() const;
  void SetTextFontColorDataFieldIndex(int field) const;
  std::string TextFontColorMapName() const;  // a ycColorMap
  void SetTextFontColorMapName(const std::string& name) const;

  // ---- The fill. The colours keep their alpha.

  // Reads the colour of the pattern, and sets that of the area too.
  Argb BackgroundColor() const;
  void SetBackgroundColor(Argb color) const;
  int BackgroundColorDataFieldIndex() const;
  void SetBackgroundColorDataFieldIndex(int field) const;
  std::string BackgroundColorMapName() const;  // a ycColorMap
  void SetBackgroundColorMapName(const std::string& name) const;
  Argb PatternBackgroundColorAsARGB() const;  // of the area
  void SetPatternBackgroundColorAsARGB(Argb color) const;
  int PatternBackgroundColorDataFieldIndex() const;
  void SetPatternBackgroundColorDataFieldIndex(int field) const;
  std::string PatternBackgroundColorMapName() const;  // a ycColorMap
  void SetPatternBackgroundColorMapName(const std::string& name) const;
  Argb PatternColorAsARGB() const;
  void SetPatternColorAsARGB(Argb color) const;
  int PatternColorDataFieldIndex() const;
  void SetPatternColorDataFieldIndex(int field) const;
  std::string PatternColorMapName() const;  // a ycColorMap
  void SetPatternColorMapName(const std::string& name) const;
  YcFillPattern PatternEx() const;
  void SetPatternEx(YcFillPattern pattern) const;
  int PatternExDataFieldIndex() const;
  void SetPatternExDataFieldIndex(int field) const;
  std::string PatternExMapName() const;  // a ycPatternMap
  void SetPatternExMapName(const std::string& name) const;
  YcFillPatternSingleColored Pattern() const;  // the same value, in a smaller type
  void SetPattern(YcFillPatternSingleColored pattern) const;
};

// One part of a box. Each box has a text of its own for it.
class YcBoxFormatField : public Handle {
 public:
  std::string FormatName() const;
  int Index() const;  // −1 once the field is gone

  // ---- What it shows

  YcFormatFieldType Type() const;
  void SetType(YcFormatFieldType type) const;

  // ---- Size and place

  YcFormatFieldAlignment Alignment() const;
  void SetAlignment(YcFormatFieldAlignment alignment) const;
  int MinimumWidth() const;  // 0 to 200 mm
  void SetMinimumWidth(int width) const;
  int GraphicsHeight() const;  // graphics; 0 to 200 mm
  void SetGraphicsHeight(int height) const;
  // Text; 0 to 20. Each takes the other along when it passes that.
  int MinimumTextLineCount() const;
  void SetMinimumTextLineCount(int count) const;
  int MaximumTextLineCount() const;
  void SetMaximumTextLineCount(int count) const;

  // ---- Text

  gantt::TextFont TextFont() const;
  void SetTextFont(const gantt::TextFont& font) const;
  Argb TextFontColor() const;  // every colour but 0 becomes opaque
  void SetTextFontColor(Argb color) const;

  // ---- The fill. The colours keep their alpha.

  // Reads the colour of the pattern, and sets that of the area too.
  Argb BackgroundColor() const;
  void SetBackgroundColor(Argb color) const;
  Argb PatternBackgroundColorAsARGB() const;  // of the area
  void SetPatternBackgroundColorAsARGB(Argb color) const;
  Argb PatternColorAsARGB() const;
  void SetPatternColorAsARGB(Argb color) const;
  YcFillPattern PatternEx() const;
  void SetPatternEx(YcFillPattern pattern) const;
  YcFillPatternSingleColored Pattern() const;  // the same value, in a smaller type
  void SetPattern(YcFillPatternSingleColored pattern) const;
};

// One text at the lines of a grid.
class YcLineFormatField : public Handle {
 public:
  std::string FormatName() const;
  int Index() const;  // −1 once the field is gone

  // ---- What it shows

  int TextDataFieldIndex() const;  // no pseudo field
  void SetTextDataFieldIndex(int field) const;
  std::string ConstantText() const;  // shown without a data field
  void SetConstantText(const std::string& text) const;
  // Text. One that is empty or malformed throws YcNoValidDateFormatException.
  std::string DateOutputFormat() const;
  void SetDateOutputFormat(const std::string& format) const;

  // ---- Size and place

  YcFormatFieldAlignment Alignment() const;
  void SetAlignment(YcFormatFieldAlignment alignment) const;
  int TextLineCount() const;  // text; 0 to 9
  void SetTextLineCount(int count) const;

  // ---- Text

  gantt::TextFont TextFont() const;
  void SetTextFont(const gantt::TextFont& font) const;
  int TextFontDataFieldIndex() const;
  void SetTextFontDataFieldIndex(int field) const;
  std::string TextFontMapName() const;  // a ycFontMap
  void SetTextFontMapName(const std::string& name) const;
  Argb TextFontColor() const;  // every colour but 0 becomes opaque
  void SetTextFontColor(Argb color) const;
  int TextFontColorDataFieldIndex() const;
  void SetTextFontColorDataFieldIndex(int field) const;
  std::string TextFontColorMapName() const;  // a ycColorMap
  void SetTextFontColorMapName(const std::string& name) const;

  // ---- The fill. The colours keep their alpha.

  // Reads the colour of the pattern, and sets that of the area too.
  Argb BackgroundColor() const;
  void SetBackgroundColor(Argb color) const;
  int BackgroundColorDataFieldIndex() const;
  void SetBackgroundColorDataFieldIndex(int field) const;
  std::string BackgroundColorMapName() const;  // a ycColorMap
  void SetBackgroundColorMapName(const std::string& name) const;
  Argb PatternBackgroundColorAsARGB() const;  // of the area
  void SetPatternBackgroundColorAsARGB(Argb color) const;
  int PatternBackgroundColorDataFieldIndex() const;
  void SetPatternBackgroundColorDataFieldIndex(int field) const;
  std::string PatternBackgroundColorMapName() const;  // a ycColorMap
  void SetPatternBackgroundColorMapName(const std::string& name) const;
  Argb PatternColorAsARGB() const;
  void SetPatternColorAsARGB(Argb color) const;
  int PatternColorDataFieldIndex() const;
  void SetPatternColorDataFieldIndex(int field) const;
  std::string PatternColorMapName() const;  // a ycColorMap
  void SetPatternColorMapName(const std::string& name) const;
  YcFillPattern PatternEx() const;
  void SetPatternEx(YcFillPattern pattern) const;
  int PatternExDataFieldIndex() const;
  void SetPatternExDataFieldIndex(int field) const;
  std::string PatternExMapName() const;  // a ycPatternMap
  void SetPatternExMapName(const std::string& name) const;
  YcFillPatternSingleColored Pattern() const;  // the same value, in a smaller type
  void SetPattern(YcFillPatternSingleColored pattern) const;
};

}  // namespace gantt
