/*
 * Finds what a text field says, how many lines it has and how much room it asks for. The text is a
 * constant, comes from a data record, or is made from the drawn object, and a symbol may stand
 * before it. calcNaturalWidth remembers the measured widths, and calcMinimalExt and getTextRect
 * build on them, so they have to be forgotten when the text or its look changes. Line spacing is
 * kept both as a distance and as a percentage of the font height, and loading restores the
 * percentage from the distance.
 */
#include "engine/formats/fields/text_field.h"

#include <algorithm>
#include <cmath>

#include "canvas/graphics_system.h"
#include "canvas/painter.h"
#include "canvas/pictures/free_object.h"
#include "engine/core/chart/chart.h"
#include "engine/formats/format.h"
#include "engine/formats/stored_values.h"
#include "engine/raster/areas/annotation.h"
#include "engine/scales/date_text.h"
#include "engine/scales/grids/areas_and_labels.h"
#include "foundation/core/rounding.h"

namespace engine {
namespace {

constexpr int32_t gapBehindSymbol = 100;  // half of it lies before the symbol
constexpr int pixelsBehindSymbol = 3;     // at least, as its line is no thinner when zoomed out

const YcDataContainer* dateTextsOf(const YcFormat& format) {
  const YcChart* const chart = format.getChart();
  return chart ? chart->getDateTexts() : nullptr;
}

}  // namespace

YcTextField::YcTextField() = default;

YcTextField::~YcTextField() noexcept = default;

// What it says

const KlString& YcTextField::getDateFormatText() const {
  // Never deleted, so that the reference stays valid until the program ends.
  static const KlString& none = *new KlString;
  return dateFormat_ ? dateFormat_->getFormat() : none;
}

void YcTextField::setDateFormat(std::u16string_view text) {
  // An empty text removes the field's own format, and dateFormat() falls back to the standard one.
  dateFormat_ = text.empty() ? nullptr : make<YcDateFormat>(getSystem(), text, nullptr);
}

YcDataContainer* YcTextField::getDataContainer(const DataRecord* record) const {
  // Pseudo fields have negative numbers and no container.
  return record && dataField >= 0 ? record->containerOf(DataField(dataField)) : nullptr;
}

// The result may be a view into text_, which the next call overwrites; a text entry is a view into
// what its container holds. Use it up, or copy it, before the field is asked for another record.
std::u16string_view YcTextField::getText(const DataRecord* record, YcGraphObject* object) const {
  if (dataField == PseudoField::constantText) return constantText;
  if (dataField < 0) return object ? textOfObject(*object) : u"";
  const YcDataContainer* const container = getDataContainer(record);
  if (!container) return {};

  const int entry = DataField(dataField).entry;
  switch (container->getEntryKind(entry)) {
    case EntryKind::text:
      return container->getSubString(entry);
    case EntryKind::time:
      text_ = container->getEntryText(entry, &dateFormat(), dateTextsOf(*getFormat()));
      return text_;
    default:
      text_ =
          container->getNumberText(entry, KlBaseSystem::of(getSystem()).getStandardDoubleFormat());
      return text_;
  }
}

const KlDateFormat& YcTextField::dateFormat() const {
  return dateFormat_ ? *dateFormat_ : *KlBaseSystem::of(getSystem()).getStandardDateFormat();
}

std::u16string_view YcTextField::textOfObject(YcGraphObject& drawn) const {
  const auto* const annotation = dynamic_cast<const YcFreeAnnotation*>(&drawn);
  // An annotation speaks for its owner. If the owner is no graph object, the text stays empty.
  const auto* const object =
      annotation ? dynamic_cast<const YcGraphObject*>(annotation->getOwner()) : &drawn;
  text_.clear();
  if (dataField == PseudoField::rowNumber || dataField == PseudoField::columnNumber) {
    YcChart* const chart = getFormat()->getChart();
    if (!object || !chart) return {};
    // A row counts one less than its band, a column does not. Band 3 with an offset of 10 gives 12
    // for a row and 13 for a column. The offset is added after the check, so a negative number
    // shows nothing whatever the offset is.
    const int number = dataField == PseudoField::rowNumber
                           ? object->getBandNumber(*chart, Axis::row) - 1
                           : object->getBandNumber(*chart, Axis::column);
    if (number >= 0) text_.appendLong(int64_t(number) + numberOffset);
  } else if (const auto* const grid = dynamic_cast<const YcGridAndLineBase*>(object);
             grid && dataField >= PseudoField::startDate) {
    const Seconds time =
        dataField == PseudoField::endDate ? grid->getCurrentTime() : grid->getLastDrawnTime();
    // Only this kind of format takes the chart's date texts and a reference time; others format
    // the bare time.
    const auto* const withWords = dynamic_cast<const YcDateFormat*>(&dateFormat());
    text_ = withWords
                ? withWords->timeToString(time, dateTextsOf(*getFormat()), grid->getReferenceTime())
                : dateFormat().formatTime(time);
  }
  return text_;
}

// The symbol

KlFreeObject* YcTextField::getSymbol(const DataRecord* record) const {
  // Only -1 stands for the fixed symbol; other negative numbers mean none. From a record, an
  // object that is no KlFreeObject also counts as none.
  if (symbolDataField < 0) return symbolDataField == -1 ? symbol.get() : nullptr;
  const DataField field(symbolDataField);
  const YcDataContainer* const container = record ? record->containerOf(field) : nullptr;
  return container ? dynamic_cast<KlFreeObject*>(container->getObject(field.entry)) : nullptr;
}

int32_t YcTextField::symbolSizeOfFont() const {
  constexpr double heightOfCapitals = 0.7;
  // Rounded to the nearest unit: a font height of 500 gives 350.
  return truncToInt32(getFontHeight() * heightOfCapitals + 0.5);
}

int32_t YcTextField::getSymbolSize() const {
  // With a data field the room is kept even for records without a symbol, so that the texts of all
  // records start at the same place.
  return symbolDataField >= 0 || getSymbol(nullptr) ? symbolSizeOfFont() : 0;
}

int32_t YcTextField::getSymbolWidth(const KlCanvas* canvas, int level) const {
  const int32_t width = boundedLength(truncToInt32(getSymbolSize() * getPixelAspect(canvas)));
  if (width == 0) return hierarchy.getIndent(level);
  // The gap is at least three pixels wide, where there is a canvas to tell. A symbol of 350 with
  // square pixels and no indent takes 450, but 500 if three pixels are 150. Without a symbol only
  // the indent remains, and no gap.
  const int32_t least = canvas ? canvas->lengthDvToWdX(pixelsBehindSymbol) : 0;
  return width + std::max(gapBehindSymbol, least) + hierarchy.getIndent(level);
}

// Counted from the field's corner.
RectWd YcTextField::getSymbolRect(KlFreeObject& shown, const KlCanvas* canvas, int level) const {
  const int32_t side = getSymbolSize();
  // Aligned like the text, as a square of the symbol's size; subtracting the position makes it
  // relative to the field.
  const int32_t top = alignIn(getContentRect(), {0, side}).y - position.y;
  return fitSymbol(shown, {margins.left + hierarchy.getIndent(level) + gapBehindSymbol / 2, top},
                   side, canvas);
}

// Level with the symbol.
int32_t YcTextField::contentTop() const {
  // A centred symbol has the same middle as centred content, so the base class suffices.
  if (verAlignment == VerticalAlignment::center) return YcFmtField::contentTop();
  const int32_t band = symbolSizeOfFont();
  const RectWd room = getContentRect();
  // Sets the middle of the content on the middle of the symbol's band. With a band of 350 and a
  // content of 500, the content starts 75 above the room at the top, and 425 above its lower end
  // at the bottom.
  return verAlignment == VerticalAlignment::top
             ? room.y1 - position.y + (band - contentHeight()) / 2
             : room.y2 - position.y - (band + contentHeight()) / 2;
}

KlObject* YcTextField::identifyObject(const KlCanvas* canvas, const DataRecord* record,
                                      const RectWd& rect, YcGraphObject* object) {
  KlFreeObject* const shown = getSymbol(record);
  // The rectangle has to be counted from the field's corner, as the symbol's is. The text's symbol
  // is asked before the state symbol.
  if (shown && touches(rect, getSymbolRect(*shown, canvas, getLevel(record)))) return shown;
  return identifyStateSymbol(*this, canvas, record, rect, object, 0);
}

// Lines

int16_t YcTextField::percentOfFont(int16_t distance) const {
  // Rounds towards 0, so going there and back can lose a little: at a font height of 350 a
  // distance of 50 gives 14 percent, and these give 49.
  return static_cast<int16_t>(distance * 100 / getFontHeight());
}

int16_t YcTextField::partOfFont(int16_t percent) const {
  return static_cast<int16_t>(int64_t(percent) * getFontHeight() / 100);
}

void YcTextField::setLineSpacing(int16_t distance) {
  lineSpacing_ = distance;
  // Both forms are set together, for the present font. After a change of font the percentage
  // holds, and the distance may be outdated.
  lineSpacingPercent_ = percentOfFont(distance);
}

void YcTextField::setLineSpacingPercent(int16_t percent) {
  lineSpacingPercent_ = percent;
  lineSpacing_ = partOfFont(percent);
}

void YcTextField::setLineCount(int16_t count) {
  lineCount_ = minLineCount_ = maxLineCount_ = count;
}

void YcTextField::setMinLineCount(int16_t count) {
  // The same minimum again leaves a count that chooseLineCount has set. A new one resets the count
  // to it, and raises the maximum if necessary.
  if (count == minLineCount_) return;
  lineCount_ = minLineCount_ = count;
  maxLineCount_ = std::max(maxLineCount_, count);
}

void YcTextField::setMaxLineCount(int16_t count) {
  maxLineCount_ = count;
  // The minimum must not exceed the maximum, because the clamping elsewhere relies on it. With a
  // count of 3, a new maximum of 2 lowers the count to 2.
  minLineCount_ = std::min(minLineCount_, count);
  lineCount_ = std::min(lineCount_, count);
}

void YcTextField::chooseLineCount(int count) {
  // Clamped before the cast, so that a large count cannot overflow the 16 bits.
  lineCount_ = static_cast<int16_t>(std::clamp<int>(count, minLineCount_, maxLineCount_));
}

int YcTextField::calcLineCount(const DataRecord* record, YcGraphObject* object) const {
  // Only answers the count; chooseLineCount is what sets it.
  if (!isFlexible()) return lineCount_;
  return std::clamp<int>(countLines(record, object, maxLineCount_), minLineCount_, maxLineCount_);
}

bool YcTextField::isCutByPainter() const {
  // Relies on the order of the enumerators: every mode from trimNone to ellipsisPath is one that
  // painters know.
  return isUpright() || (cutMode >= CutMode::trimNone && cutMode <= CutMode::ellipsisPath);
}

TextOptions YcTextField::measuringOptions() const {
  return {.flags = wordWrap ? 0u : textUnwrapped};
}

LineRules YcTextField::lineRules(int32_t width, int lineCount) const {
  return {width, lineCount, wordWrap, cutMode, horAlignment == HorizontalAlignment::right};
}

int32_t YcTextField::getTreeDistance() const {
  constexpr int32_t leftOfText = 100;
  // Brings the text to 100 from the field's edge, margin included. A margin of 30 leaves 70 to
  // add; one of 150 gives -50, and the text moves into the margin.
  return hierarchy.showsTree ? leftOfText - margins.left : 0;
}

RectWd YcTextField::getTextRoom(PointWd origin) const {
  RectWd room = getContentRect(origin);
  room.x1 += getTreeDistance();
  return room;
}

int YcTextField::countLines(const DataRecord* record, YcGraphObject* object, int limit) const {
  const std::u16string_view text = getText(record, object);
  const RectWd room = getTextRoom();
  // No canvas is known here, so the gap behind the symbol is counted without its least width in
  // pixels.
  const int32_t length =
      isUpright() ? heightOf(room) : widthOf(room) - getSymbolWidth(nullptr, getLevel(record));
  if (text.empty() || length <= 0) return 0;
  const KlFont& font = getFont();
  // The painter's way of measuring counts the whole text, so the limit is applied afterwards;
  // breakLines is given the limit instead. It uses lines_ as its workspace and overwrites what was
  // there.
  if (isCutByPainter())
    return std::min(font.measureTextInRect(text, {0, 0, length, 0}, measuringOptions()).lines,
                    limit);
  breakLines(
      text, lineRules(length, limit),
      [&font](std::u16string_view part) { return font.getTextWidthWd(part); }, lines_);
  return static_cast<int>(lines_.size());
}

// Sizes

int32_t YcTextField::getTextHeight() const {
  if (lineCount_ <= 0) return 0;
  // Spacing lies only between the lines. Three lines at 25 percent make 350 percent, which is 1400
  // for a line height of 400, as drawLines reckons it. A single line takes the font height instead
  // of the line height.
  const int64_t percent = int64_t(lineSpacingPercent_) * (lineCount_ - 1) + 100 * lineCount_;
  return boundedLength(percent * (lineCount_ > 1 ? getLineHeight() : getFontHeight()) / 100);
}

void YcTextField::calcMinimalExt() {
  const MeasuredWidths measured = measured_.value_or(MeasuredWidths{});
  // A width that follows the content is 0 until calcNaturalWidth has run.
  SizeWd text{isContentDriven() ? measured.text : fieldWidth, getTextHeight()};
  // The length of an upright text becomes the height. What lies before the text is added after the
  // swap, since it still counts across.
  if (isUpright()) std::swap(text.width, text.height);
  const SizeWd all = withMargins({text.width + measured.beforeText, text.height});
  // A side without text takes no room at all, not even for margins, symbol or indent.
  size = {text.width == 0 ? 0 : all.width, text.height == 0 ? 0 : all.height};
}

// With a pixel to spare, since devices round.
int32_t YcTextField::measureText(std::u16string_view text, KlPainter* painter) const {
  text = firstParagraphs(text, maxLineCount_);
  if (text.empty()) return 0;
  const Factors pixel = KlTGISystem::of(getSystem()).getPixelSizeWd();
  const double aspect = getPixelAspect(painter ? &painter->getCanvas() : nullptr);
  KlFont& font = ownFont();
  if (isCutByPainter()) {
    const int32_t width = widthOf(font.measureTextInRect(text, {}, {}).rect);
    return truncToInt32((width + pixel.y) * aspect + 0.5);
  }
  // Has to precede the measuring below, which takes its widths from this font. Without a painter
  // the rules are those of a single line.
  if (painter) font.adaptToCanvas(painter->getCanvas());
  const auto widthOfPart = [&](std::u16string_view part) {
    return KlPainter::measureTextWidthWd(painter, font, part, 1 / aspect);
  };
  const int32_t width = widthForLines(text, lineRules(0, painter ? lineCount_ : 1), widthOfPart);
  return truncToInt32(width + pixel.x);
}

int32_t YcTextField::calcNaturalWidth(const DataRecord* record, KlPainter* painter,
                                      YcGraphObject* object) {
  // Keeps the text apart from what lies before it, because getMinimalWidth needs the text alone.
  // An upright text adds nothing to the width, but its length is remembered, for calcMinimalExt to
  // use as the height.
  measured_ = {boundedLength(measureText(getText(record, object), painter)),
               getSymbolWidth(painter ? &painter->getCanvas() : nullptr, getLevel(record)) +
                   getTreeDistance()};
  return withMargins({(isUpright() ? 0 : measured_->text) + measured_->beforeText, 0}).width;
}

int32_t YcTextField::getMinimalWidth(const DataRecord* record, KlPainter* painter,
                                     YcGraphObject* object) {
  // Remembered widths are used without looking at the record, so for another one they must be
  // forgotten or measured anew first.
  if (!measured_) calcNaturalWidth(record, painter, object);
  if (cutMode != CutMode::reduceFont && cutMode != CutMode::reduceFontAndSuppress) {
    return measured_->text;
  }
  // A size below 1 sets no lower limit, so the text can shrink to nothing. It also keeps the
  // division below from dividing by 0.
  if (smallestFontSize < 1) return 0;
  // A whole-number division: from font size 12 down to 5 the factor is 2, and half the width is
  // asked for. The factor of at least 1 serves fonts that are already smaller than the limit.
  return measured_->text / std::max(getFontSize() / smallestFontSize, 1);
}

RectWd YcTextField::getTextRect(const DataRecord* record, YcGraphObject* object, PointWd origin) {
  const RectWd room = getContentRect(origin);
  if (isUpright() || repeatText) return room;
  if (!isContentDriven()) forgetTextWidth();  // it may be that of another record
  if (!measured_) calcNaturalWidth(record, nullptr, object);
  // Covers symbol and indent too, and is never wider than the room.
  const int32_t width = std::min(measured_->text + measured_->beforeText, widthOf(room));
  const int32_t left = alignIn(room, {width, 0}).x;
  return {left, room.y1, left + width, room.y2};
}

// Copies and files

void YcTextField::copyAttributesTo(YcFmtLeaf& target) const {
  YcFmtField::copyAttributesTo(target);
  YcTextField* const text = asText(&target);
  // A target of another kind gets only what all fields share.
  if (!text) return;
  text->dataField = dataField;
  text->constantText = constantText;
  text->numberOffset = numberOffset;
  text->chartTextEntry = chartTextEntry;
  text->dateFormat_ = dateFormat_;
  text->symbolDataField = symbolDataField;
  text->symbol = symbol;
  text->fieldWidth = fieldWidth;
  text->wordWrap = wordWrap;
  text->cutMode = cutMode;
  text->overflowMode = overflowMode;
  text->repeatText = repeatText;
  text->repeatDistance = repeatDistance;
  text->rotation = rotation;
  text->lineSpacing_ = lineSpacing_;
  text->lineSpacingPercent_ = lineSpacingPercent_;
  text->lineCount_ = lineCount_;
  text->minLineCount_ = minLineCount_;
  text->maxLineCount_ = maxLineCount_;
  // The widths remembered there belong to its former text and look.
  text->forgetTextWidth();
}

void YcTextField::fields(Fields& f) {
  YcFmtField::fields(f);
  // A data field is stored as entry and container, and the two stand far apart in the file. They
  // are joined to one number only after everything has been read.
  StoredDataField data(dataField);
  StoredDataField symbolData(symbolDataField);
  // The order and types from here on are the file format, for loading and saving alike. New values
  // can only be added behind the others, with their date.
  f.i16(data.field.entry);
  lineSpacingField(f);
  storedLengths(f, fieldWidth);
  f.i16(lineCount_).i8(wordWrap);
  storedText(f, constantText);
  f.since(23, 10, 1995).ref(dateFormat_);
  f.since(16, 4, 1996).u8(overflowMode);
  f.since(12, 3, 1997).i32(repeatText).i32(repeatDistance);
  f.since(1, 12, 1997).i16(cutMode);
  f.since(6, 5, 1998).ref(symbol).i16(symbolData.field.entry);
  // Older files have only one count. Newer ones overwrite both limits in the next step, so this
  // must stay before it.
  if (f.loading()) minLineCount_ = maxLineCount_ = lineCount_;
  YcFormat* format = getFormat();  // a loaded field is found by its format
  f.since(19, 11, 1998).i16(minLineCount_).i16(maxLineCount_).link(format);
  f.since(2, 12, 1998).i32(numberOffset);
  f.since(10, 12, 1998).i16(data.field.container);
  f.since(27, 6, 2005).i16(symbolData.field.container);
  if (!f.loading()) return;
  dataField = data.number();
  symbolDataField = symbolData.number();
  // The percentage is worked out later in reorganize, since it needs the format and its font.
  f.archive().addToReorganize(this, 1);
}

// Files have it in world units only. The percentage is what counts: the distance may be that of an
// earlier font.
void YcTextField::lineSpacingField(Fields& f) {
  // If 50 was set at a font height of 350, it is 14 percent. At a height of 700 the same 50 would
  // be 7, so 98 is written instead. The field itself keeps its distance; only the file gets the
  // new one.
  const bool outdated =
      !f.loading() && getFormat() && percentOfFont(lineSpacing_) != lineSpacingPercent_;
  int16_t distance = outdated ? partOfFont(lineSpacingPercent_) : lineSpacing_;
  f.i16(distance);
  if (f.loading()) lineSpacing_ = distance;
}

// A distance that came from a percentage was rounded towards 0; others were set as they are.
void YcTextField::reorganize() {
  if (!getFormat()) return;
  // At a font height of 350, 15 percent was stored as 52, which gives only 14 back. As 14 percent
  // would be 49 and 15 would be 52, it came from 15. A distance of 50 fits neither and keeps 14.
  // For a negative distance the next percentage lies further below 0.
  const int16_t percent = percentOfFont(lineSpacing_);
  const auto next = static_cast<int16_t>(percent + (lineSpacing_ < 0 ? -1 : 1));
  const bool cameFromNext = partOfFont(percent) != lineSpacing_ && partOfFont(next) == lineSpacing_;
  lineSpacingPercent_ = cameFromNext ? next : percent;
}

}  // namespace engine
