/*
 * Draws the text of a field, or finds out whether all of it fits. For each call a TextDrawing is
 * made, which takes the text and its room before it looks for lines, since both depend on the
 * record, the output and the symbol. A screen painter may get the whole text at once; otherwise
 * the lines are found here, left in the field as views, and placed one by one, with the painter
 * turned for a text that runs up or down. Tree lines come last, because they depend on where the
 * symbol or the text ended.
 */
#include <algorithm>
#include <cmath>

#include "canvas/files/zmf_painter.h"
#include "canvas/painter.h"
#include "engine/core/chart/chart.h"
#include "engine/core/output/chart_output.h"
#include "engine/core/output/page_texts.h"
#include "engine/formats/fields/text_field.h"
#include "engine/formats/format.h"
#include "engine/formats/format_system.h"
#include "engine/graph/graph_object.h"
#include "foundation/core/characters.h"
#include "foundation/core/rounding.h"

namespace engine {
namespace {

constexpr std::u16string_view cutSign = u"...";

bool showsCutSign(CutMode mode) {
  return mode == CutMode::ellipsisCharacters || mode == CutMode::ellipsisWords ||
         mode == CutMode::ellipsisPath;
}

// For painters that neither wrap nor trim.
CutMode ownModeFor(CutMode mode) {
  // These two modes are obeyed by the line breaking here; the others fall back to plain wrapping,
  // and findLines adds the sign for a cut afterwards where the mode wants one.
  const bool isOwn = mode == CutMode::clipWords || mode == CutMode::keepWordsComplete;
  return isOwn ? mode : CutMode::wrapWords;
}

uint32_t getTextFlags(const YcTextField& field, CutMode cutMode) {
  constexpr std::pair<CutMode, TextFlag> cuts[] = {
      {CutMode::trimCharacters, textTrimCharacter},
      {CutMode::trimWords, textTrimWord},
      {CutMode::ellipsisCharacters, textTrimCharacterEllipsis},
      {CutMode::ellipsisWords, textTrimWordEllipsis},
      {CutMode::ellipsisPath, textTrimPath},
      {CutMode::reduceFont, textShrinks},
      {CutMode::reduceFontAndSuppress, textOrNothing}};
  uint32_t flags = 0;
  // At most one entry matches. Modes that are not in the table, such as clipWords, add no flag for
  // cutting.
  for (const auto& [mode, flag] : cuts) {
    if (cutMode == mode) flags |= flag;
  }
  if (field.horAlignment == HorizontalAlignment::center) flags |= textCentered;
  if (field.horAlignment == HorizontalAlignment::right) flags |= textRight;
  if (field.verAlignment == VerticalAlignment::center) flags |= textMiddle;
  if (field.verAlignment == VerticalAlignment::bottom) flags |= textBottom;
  if (field.overflowMode != TextOverflow::none) flags |= textUnclipped;
  if (!field.wordWrap) flags |= textUnwrapped;
  return flags;
}

// Whether no other partition stands left of it, and right of it.
Sides<bool> freeSidesOf(const YcFmtPartition& field) {
  Sides<bool> free{.left = true, .right = true};
  // Climbs to the root. Only parents that set their parts side by side count: there the part has
  // to be the first for a free left side, and the last for a free right one. In a row of A, B and
  // C, a field that fills C is free on the right only. One level that fails settles that side.
  for (const YcFmtPartition* part = &field; part->getParent(); part = part->getParent()) {
    if (part->getParent()->orientation != Axis::x) continue;
    free.left &= part->getParent()->getChildren().front() == part;
    free.right &= part->getParent()->getChildren().back() == part;
  }
  return free;
}

}  // namespace

// One text field in one drawing. Screens and pictures wrap and trim most texts themselves; for
// all others the lines are found here.
class TextDrawing {
 public:
  TextDrawing(YcTextField& field, const FormatPaint& paint)
      : field_(field),
        paint_(paint),
        painter_(paint.painter),
        canvas_(paint.painter.getCanvas()),
        font_(field.getFont()),
        level_(field.getLevel(paint.record)) {
    // Must come before any measuring, since widths and heights depend on the canvas.
    font_.adaptToCanvas(canvas_);
  }

  TextCut draw() {
    // Leaves out the symbol and the tree lines too, and reports no cut.
    if (field_.lineCount_ <= 0 || isTooSmall()) return TextCut::none;
    const std::optional<RectWd> symbol = drawSymbol();
    takeText();
    painter_.setFont(&font_);
    TextCut cut = TextCut::none;
    if (paint_.editor) {
      painter_.placeEditor(paint_.editor,
                           painter_.rectWdToDv(room_, insetVisibleLeft | insetVisibleTop));
    } else if (isLeftToPainter()) {
      drawByPainter();
    } else {
      cut = findLines();
      // Only the lines are drawn turned. The rotation has to be gone again before drawTree, which
      // works with the field's own coordinates.
      if (turned_) painter_.setRotation(*turned_);
      drawLines();
      if (turned_) painter_.setRotation({});
    }
    if (field_.hierarchy.showsTree) drawTree(symbol);
    return cut;
  }

  TextCut measure() {
    takeText();
    if (text_.empty() || field_.lineCount_ <= 0) return TextCut::none;
    if (!isLeftToPainter()) return findLines();
    // The room was not turned for the painter, so an upright text has the height as its length.
    // One unit is allowed for rounding: with a length of 1000 and two lines, a text of two lines
    // and a width of 1001 fits, but a width of 1002 or a third line counts as lost.
    const int32_t length = field_.isUpright() ? heightOf(room_) : widthOf(room_);
    if (length <= 0) return TextCut::textLost;
    const KlFont::Measured needed =
        font_.measureTextInRect(text_, {0, 0, length, 0}, field_.measuringOptions());
    const bool fits = needed.lines <= field_.lineCount_ && widthOf(needed.rect) <= length + 1;
    return fits ? TextCut::none : TextCut::textLost;
  }

 private:
  bool isTooSmall() const {
    return field_.getFormat()->usesTextHeightThreshold() &&
           std::ceil(font_.getHeightDv()) <=
               YcFormatSystem::of(field_.getSystem()).getMinTextHeight();
  }

  bool reducesFont() const {
    return field_.cutMode == CutMode::reduceFont ||
           field_.cutMode == CutMode::reduceFontAndSuppress;
  }

  // Instead of nothing but "...", a short bar shows the first letters of its name. In a table, or
  // of a number, they would pass for another value.
  CutMode getCutMode() const {
    if (text_.empty() || !showsCutSign(field_.cutMode)) return field_.cutMode;
    const bool isInBar = field_.getFormat()->getKind() == FormatKind::layer;
    if (!isInBar || foundation::isDigit(text_.front())) return field_.cutMode;
    // Once turnRoom has run, the width of the room is already the length along the text.
    const bool isTurned = field_.isUpright() && !turned_;
    const int32_t length = isTurned ? heightOf(room_) : widthOf(room_);
    // Room for one letter and the sign. If the letter takes 200 and the sign 150, a bar shorter
    // than 350 shows trimmed letters without the sign.
    const int32_t shortest = textWidth(text_.substr(0, 1)) + textWidth(cutSign);
    return length < shortest ? CutMode::trimCharacters : field_.cutMode;
  }

  // The texts of rectangles do not turn with the painter.
  bool isLeftToPainter() const {
    if (!painter_.isScreenPainter() || (painter_.isRotated() && field_.rotation == 0)) return false;
    // Where the text may overflow, its font is not reduced, so the painter's shrinking is not
    // wanted and the lines are found here.
    return field_.isCutByPainter() || (reducesFont() && field_.overflowMode == TextOverflow::none);
  }

  int32_t textWidth(std::u16string_view text) const {
    return KlPainter::measureTextWidthWd(&painter_, font_, text, 1 / getPixelAspect(&canvas_));
  }

  // Answers its box, even when there is no room to draw it.
  std::optional<RectWd> drawSymbol() {
    KlFreeObject* const symbol = field_.getSymbol(paint_.record);
    if (!symbol) return {};
    const RectWd field = field_.getRect(paint_.origin);
    const RectWd box = moved(field_.getSymbolRect(*symbol, &canvas_, level_), {field.x1, field.y1});
    // The symbol is drawn whole or not at all. With the field ending at 5000 and a right margin of
    // 100, a box up to 4900 is drawn, and one up to 4901 is not.
    if (box.x2 <= field.x2 - field_.margins.right) {
      field_.drawGraphic(*symbol, painter_, box, paint_.hilite, paint_.record);
    }
    return box;
  }

  void takeText() {
    text_ = field_.getText(paint_.record, paint_.object);
    room_ = field_.getTextRoom(paint_.origin);
    // Comes before the symbol's width is added, because the cut of a table is compared with the
    // start of the whole room.
    if (field_.expandsPagePlaceholders || canvas_.getPrinterProperties()) followOutput();
    room_.x1 += field_.getSymbolWidth(&canvas_, level_);
    if (paint_.clip) {
      room_.x1 = std::max(room_.x1, paint_.clip->x1);
      room_.x2 = std::min(room_.x2, paint_.clip->x2);
    }
    // The clip has to be applied before this, as it is given in coordinates that are not turned.
    // The outer range is taken after it, so that it runs along the lying text.
    if (field_.isUpright() && !isLeftToPainter() && !painter_.isRotated()) turnRoom();
    outer_ = along(room_, Axis::x);
  }

  // Lines are found and placed as if they lay; then the painter turns them into the field.
  void turnRoom() {
    const PointWd corner{room_.x1, room_.y1};
    const SizeWd size{widthOf(room_), heightOf(room_)};
    const bool upwards = field_.rotation == 90;
    // A room 400 wide and 3000 high becomes one 3000 wide and 400 high at the same corner. Turning
    // about that corner would carry the text out of the field, so it is shifted back: down by the
    // height if it runs upwards, else right by the width.
    turned_ = {field_.rotation, corner, upwards ? SizeWd{0, size.height} : SizeWd{size.width, 0}};
    room_ = {corner.x, corner.y, corner.x + size.height, corner.y + size.width};
  }

  // What differs while the chart is printed or exported.
  void followOutput() {
    const YcFormat& format = *field_.getFormat();
    YcChart* const chart = format.getChart();
    if (!chart || !chart->isOutputActive()) return;
    if (field_.expandsPagePlaceholders) {
      chart->output().noteTextOfPage();
      // The expanded text is stored in the field, because text_ is only a view and needs an owner.
      field_.text_ = expandPagePlaceholders(*chart, text_);
      text_ = field_.text_;
    }
    const std::optional<int32_t> cut = chart->output().getTableCut();
    // A field that begins before the cut ends its text there, less the margin. For a room from
    // 2000 to 6000, a cut at 5000 and a margin of 50, the text ends at 4950. A field that begins
    // at the cut or behind it keeps its room.
    if (cut && format.getKind() == FormatKind::table && room_.x1 < *cut) {
      room_.x2 = std::min(room_.x2, *cut - field_.margins.right);
    }
  }

  TextOptions painterOptions() const {
    return {getTextFlags(field_, getCutMode()), field_.rotation, field_.lineCount_,
            field_.smallestFontSize};
  }

  void drawByPainter() {
    if (text_.empty()) return;
    TextOptions options = painterOptions();
    // The tree lines need the real bottom of the text, so the painter is asked to report it.
    if (field_.hierarchy.showsTree) options.flags |= textReportsRect;
    const RectWd used =
        painter_.drawTextInRectWd(firstParagraphs(text_, field_.lineCount_), room_, options);
    textBottom_ = used.y2;
  }

  // A text that is too wide may run into the free room beside its object. 0 names no limit.
  void widenForOverflow() {
    YcGraphObject* const object = paint_.object;
    // A turned text keeps to its field, since the limits beside the object run across the chart
    // and not along the text.
    if (field_.overflowMode == TextOverflow::none || !object || turned_) return;
    const int32_t needed = textWidth(text_);
    if (needed <= outer_.length()) return;
    const Sides<bool> free = freeSidesOf(field_);
    const int32_t pixel = canvas_.lengthDvToWdX(1);
    // Leaves a pixel between the text and its neighbour. The range can only grow here, so a
    // neighbour that reaches into the field does not narrow it.
    const auto widen = [&](int32_t left, int32_t right) {
      if (free.left && left != 0) outer_.from = std::min(outer_.from, left + pixel);
      if (free.right && right != 0) outer_.to = std::max(outer_.to, right - pixel);
    };
    // First the room in the object's own track. If the text needs 1800 and has 1000 to 2000, a
    // neighbour at 2600 and a pixel of 10 move the end to 2590. The length of 1590 is still too
    // short, so asFarAsNeeded goes on to the limits set by annotations: to the right, and to the
    // left only if that was not enough.
    const Span beside = object->getTrackRange();
    widen(beside.from, beside.to);
    if (field_.overflowMode != TextOverflow::asFarAsNeeded) return;
    constexpr int32_t farAway = 1'000'000;
    if (needed > outer_.length()) widen(0, object->getAnnotationLimit(outer_.from, farAway));
    if (needed > outer_.length()) widen(object->getAnnotationLimit(outer_.to, -farAway), 0);
  }

  TextCut findLines() {
    std::vector<std::u16string_view>& lines = field_.lines_;
    // Emptied before the early returns, so that drawLines finds no lines of an earlier text. The
    // new ones are views into text_ or signedLine_ and last no longer than these.
    lines.clear();
    if (widthOf(room_) <= 1 && field_.overflowMode == TextOverflow::none) return TextCut::textLost;
    if (text_.empty()) return TextCut::none;
    widenForOverflow();

    const bool singleLine = field_.lineCount_ < 2;
    // A font that would be reduced is not, and then its text keeps to the field.
    LineRules rules = field_.lineRules(
        singleLine && reducesFont() ? widthOf(room_) : outer_.length(), field_.lineCount_);
    const CutMode cutMode = getCutMode();
    const bool signsCut = showsCutSign(cutMode);
    rules.cutMode = ownModeFor(cutMode);
    // The sign is put at the end of the line, so the beginning of the text has to be kept with it.
    rules.keepsEnd &= !signsCut && painter_.isA() != KlZmfPainter::classId;
    const TextWidth measure = [this](std::u16string_view part) { return textWidth(part); };
    TextCut cut = TextCut::none;
    if (singleLine) {
      // A line shorter than the text means that something was lost. With reduceFontAndSuppress
      // such a line is dropped altogether, and nothing is drawn.
      const std::u16string_view line = fitLine(text_, rules, measure);
      if (line.size() < text_.size()) cut = TextCut::textLost;
      if (cut == TextCut::none || field_.cutMode != CutMode::reduceFontAndSuppress) {
        lines.push_back(line);
      }
    } else {
      cut = breakLines(text_, rules, measure, lines);
    }
    // The last line is fitted once more, to make room for the sign. With a width of 1000 and a
    // sign of 90 it gets 910. If nothing remains beside the sign, the line stays as it was,
    // without one.
    rules.width -= signsCut ? textWidth(cutSign) : 0;
    if (cut == TextCut::textLost && signsCut && rules.width > 0 && !lines.empty()) {
      signedLine_ = fitLine(lines.back(), rules, measure);
      signedLine_.append(cutSign);
      lines.back() = signedLine_;
    }
    return cut;
  }

  // It is aligned in the field, and pushed back inside of the room that it may take.
  int32_t startOf(int32_t width) const {
    int32_t x = room_.x1;
    if (field_.horAlignment == HorizontalAlignment::center) x += (widthOf(room_) - width) / 2;
    if (field_.horAlignment == HorizontalAlignment::right) x = room_.x2 - width;
    // The left limit is applied last and wins when the text is wider than the range. A centred
    // text of 1400 in a room from 0 to 1000 would start at -200; with a range from -100 to 1500 it
    // starts at -100.
    return std::max(std::min(x, outer_.to - width), outer_.from);
  }

  void drawLines() {
    const std::vector<std::u16string_view>& lines = field_.lines_;
    // Also protects the block height below, where the size less one would wrap around for no
    // lines.
    if (lines.empty()) return;
    // Rounded up to whole device pixels, then taken back to world units. With a height of 400 and
    // a spacing of 25 percent the step is 500, and three lines make a block of 1400. The position
    // stays a double, so that the rounding of single lines does not add up.
    const double height = std::ceil(font_.getHeightDv()) / canvas_.getFactors().y;
    const double step = height * (100 + field_.lineSpacingPercent_) / 100;
    const int32_t block = boundedLength(truncToInt32(height + step * double(lines.size() - 1)));
    double y = field_.alignIn(room_, {0, block}).y;
    for (const std::u16string_view line : lines) {
      const RectWd box{0, truncToInt32(y), textWidth(line), truncToInt32(y + height)};
      if (field_.repeatText && lines.size() == 1) {
        drawRepeated(line, box);
      } else {
        drawLine(line, moved(box, {startOf(box.x2), 0}));
      }
      textBottom_ = box.y2;
      y += step;
    }
  }

  // Only the copies that can be seen.
  void drawRepeated(std::u16string_view line, const RectWd& box) {
    // The box starts at 0, so its end is the width. A width of at least 1 also keeps the step from
    // being 0, by which the lines below divide.
    if (box.x2 < 1) return;
    const int32_t distance = boundedLength(field_.repeatDistance);
    // A positive distance is in world units; a negative one counts pixels, so that -3 leaves three
    // of them.
    const int64_t step =
        int64_t(box.x2) + (distance > 0 ? distance : canvas_.lengthDvToWdX(-distance));
    // Counts the copies after the first. In a range of 1000, a text of 200 with a distance of 50
    // has a step of 250 and three more copies, and the row of 950 is aligned as a whole. The sums
    // are made in 64 bits, since many steps could exceed 32.
    const int64_t copies = std::max<int64_t>((outer_.length() - box.x2) / step, 0);
    const int64_t start = startOf(limited(step * copies + box.x2));
    // The canvas rectangle does not turn with the painter, so a rotated row is bounded by its own
    // range instead.
    const Span seen = painter_.isRotated() ? outer_ : along(canvas_.getRectWd(), Axis::x);
    const int64_t last = std::min(copies, (seen.to - start) / step);
    // The division rounds down to the copy that the edge may cut through. With a step of 250 and
    // an edge 600 behind the start, drawing begins with copy 2, at 500.
    for (int64_t copy = std::max<int64_t>((seen.from - start) / step, 0); copy <= last; ++copy) {
      drawLine(line, moved(box, {limited(start + copy * step), 0}));
    }
  }

  void drawLine(std::u16string_view line, const RectWd& box) {
    if (line.empty()) return;
    if (painter_.isRotated()) return painter_.drawTextLineWd(line, {box.x1, box.y1});
    const TextFlag place = field_.region == FormatRegion::frame ? textInFrame : textOutsideFrame;
    painter_.drawTextInRectWd(line, box, {.flags = place, .maximumLines = 1});
  }

  void drawTree(const std::optional<RectWd>& symbol) {
    const RectWd field = field_.getRect(paint_.origin);
    const int32_t middle = field.y1 + field_.contentTop() + field_.contentHeight() / 2;
    // The state symbol keeps clear of the line between the columns.
    TreeLinePlace place{{field.x1 + canvas_.lengthDvToWdX(2), room_.x2}, middle, middle, 0};
    // The tree line starts below the symbol, or else a pixel below the text; with neither it stays
    // at the middle. A symbol of 200 in a square of 300 leaves a reach of 50 on each side.
    if (symbol) {
      place.contentEnd = middle + heightOf(*symbol) / 2;
      place.reach = (field_.getSymbolSize() - widthOf(*symbol)) / 2;
    } else if (textBottom_) {
      place.contentEnd = *textBottom_ + canvas_.lengthDvToWdY(1);
      place.reach = -canvas_.lengthDvToWdX(1);
    }
    drawTreeLines(field_, paint_, place);
  }

  YcTextField& field_;
  const FormatPaint& paint_;
  KlPainter& painter_;
  const KlCanvas& canvas_;
  KlFont& font_;
  const int level_;

  // May be a view into the field's own text_, which the next getText overwrites, so the text must
  // not be fetched again while this one is in use.
  std::u16string_view text_;
  KlString signedLine_;  // the last one of a text that is cut
  RectWd room_;          // for the text, in its field
  Span outer_;           // the same across, or wider where it overflows
  std::optional<int32_t> textBottom_;
  std::optional<KlPainter::Rotation> turned_;  // of a text that runs up or down its field
};

TextCut YcTextField::drawContents(const FormatPaint& paint) {
  return TextDrawing(*this, paint).draw();
}

// Draws nothing, but finds the lines by the same rules as drawing does and leaves them in the
// field too.
TextCut YcTextField::measureContents(const FormatPaint& paint) {
  return TextDrawing(*this, paint).measure();
}

}  // namespace engine
