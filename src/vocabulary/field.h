#pragma once

#include <cstdint>

#include "vocabulary/attribute.h"
#include "vocabulary/format.h"
#include "vocabulary/highlight.h"
#include "vocabulary/marking.h"

namespace vocabulary {

// A gauge has no code that callers see.
enum class FieldKind : int32_t {
  gauge = 0,
  text = 1,
  symbol = 2,
  filler = 4,
  legendNode = 6,
  legendLink = 7,  // a legend field while it shows a link
};

enum class HorizontalAlignment : int8_t { left = -3, right = -2, center = -1 };
enum class VerticalAlignment : int8_t { center = -1, top = 1, bottom = 2 };

// What becomes of a text that does not fit. The first six are for screens and pictures; other
// outputs take wrapWords for those that mind words and paths, else clipWords.
enum class CutMode : int16_t {
  trimNone = 0,
  trimCharacters = 1,
  trimWords = 2,
  ellipsisCharacters = 3,
  ellipsisWords = 4,
  ellipsisPath = 5,
  wrapWords = 1230,  // the rest of a word goes to the next line
  clipWords = 1231,  // the rest of a word is dropped
  keepWordsComplete = 1236,
  reduceFont = 1567,  // down to the smallest font size; then it is cut
  reduceFontAndSuppress = 1581,
};
inline constexpr CutMode kUsualCutMode = CutMode::wrapWords;

// Whether a text may run out of its object.
enum class TextOverflow : uint8_t { none = 0, intoFreeSpace = 1, asFarAsNeeded = 2 };

// What a text field shows in place of a data field.
struct PseudoField {
  static constexpr int32_t constantText = -1;
  static constexpr int32_t rowNumber = -2;
  static constexpr int32_t columnNumber = -3;
  static constexpr int32_t date = -4;  // of a grid's or line's place
  static constexpr int32_t endDate = -5;
  static constexpr int32_t startDate = -6;
};

// Values with a meaning of their own.
struct FieldValue {
  static constexpr int32_t widthOfContent = 1;
  static constexpr int32_t byDefault = -9999;  // the state symbols and their size
};

// Of one field of a format. Lengths are 1/100 mm. A data field is the index of a container times
// 10000 plus that of its entry, or −1.
struct FieldAttr : Names<FieldAttr> {
  // Fields of all kinds.
  static constexpr Both<FieldKind> kind{1163};
  static constexpr Get<FieldKind> kindToo{27};
  static constexpr Both<int> userValue{200};
  static constexpr Both<Chars> userText{1117};
  static constexpr Both<int> topMargin{1184, 2};
  static constexpr Both<int> leftMargin{1185, 3};
  static constexpr Both<int> rightMargin{1186, 4};
  static constexpr Both<int> bottomMargin{1187, 5};
  static constexpr Set<int> allMargins{27};
  static constexpr Both<VerticalAlignment> verticalAlignment{25};
  static constexpr Both<HorizontalAlignment> horizontalAlignment{26};
  static constexpr Both<Chars> fontName{1269, 7};
  static constexpr Both<int> fontStyle{1270, 8};  // 1 + bold 1, italic 2, underlined 4, struck 8
  static constexpr Both<int> fontSize{1271, 9};   // points
  static constexpr Both<int> smallestFontSize{1568};
  static constexpr Both<int> fontColor{14};
  static constexpr Both<int> fillPattern{1631};  // a FillPattern
  static constexpr Both<int> fillColor{1403, 1125};
  static constexpr Both<int> patternBackgroundColor{1827};
  static constexpr Both<int> fillColors{100, Through{102}};  // these two, and a third
  static constexpr Both<MarkType> markType{1180};

  // Text and symbol fields.
  static constexpr Both<int> dataField{6};  // for texts also a PseudoField
  static constexpr Both<int> width{10};     // or FieldValue::widthOfContent
  static constexpr Both<ObjectAttr> graphic{1026};

  // The same, as the column that shows a hierarchy.
  static constexpr Both<int> levelField{1306};
  static constexpr Both<int> levelOffset{1307};
  static constexpr Both<int> indentWidth{1308};
  static constexpr Both<bool> showsTree{1432};
  static constexpr Both<bool> treeKeepsFrame{1436};
  static constexpr Both<HighlightAttr> treeLineHilite{1446};
  static constexpr Both<int> expandedSymbol{1433};  // a handle, 0 or FieldValue::byDefault
  static constexpr Both<int> collapsedSymbol{1434};
  static constexpr Both<int> stateSymbolSize{1442};
  static constexpr Both<StateSymbolMode> stateSymbolMode{1601};  // reads as 0 or 1

  // Text fields.
  static constexpr Both<Chars> constantText{15};
  static constexpr Both<Chars> dateFormat{34};
  static constexpr Set<int> numberOffset{1420};  // added to row and column numbers
  static constexpr Both<int> symbolDataField{1309};
  static constexpr Both<int> lineCount{12};
  static constexpr Both<int> minLineCount{1406};
  static constexpr Both<int> maxLineCount{1407};
  static constexpr Both<int> lineSpacing{13};
  static constexpr Both<int> lineSpacingPercent{1161};
  static constexpr Both<bool> wordWrap{19};
  static constexpr Both<CutMode> cutMode{1229};
  static constexpr Both<TextOverflow> overflow{32};
  static constexpr Both<bool> repeatText{1126};
  static constexpr Both<int> repeatDistance{1127};  // up to 0: minus so many pixels
  static constexpr Both<int> rotation{1638};
  static constexpr Both<int> priority{1};  // in sharing out the width of a bar
  static constexpr Both<int> editable{1574};
  static constexpr Both<int> expandsPagePlaceholders{1615};
  static constexpr Both<int> chartTextEntry{1824};  // of the chart's record, which gets the text
  static constexpr Get<int, ObjectAttr> textWidth{1625};  // for a record, node, link or box
  static constexpr Get<int, NodeAttr> linesNeeded{1723};

  // Symbol fields.
  static constexpr Both<int> symbolWidth{28};
  static constexpr Both<int> symbolHeight{29, 1006};
  static constexpr Both<Chars> graphicsFile{30};
  static constexpr Both<int> graphicWidth{1004};
  static constexpr Both<int> graphicHeight{1005};
  static constexpr Both<ObjectAttr> markedGraphic{44};
  static constexpr Both<ObjectAttr> unmarkedGraphic{45};

  // Legend fields.
  static constexpr Both<NodeAttr> legendNode{20};
  static constexpr Both<LinkAttr> legendLink{1072};

  // Asking for these is answered with a code that says so.
  static constexpr Get<int> retired{11, 16};
  static constexpr Get<int> retiredOfTexts{31};
  static constexpr Get<int> retiredInNodes{17, 18};
  static constexpr Get<int> retiredInBoxes{21, Through{24}};
};

}  // namespace vocabulary
