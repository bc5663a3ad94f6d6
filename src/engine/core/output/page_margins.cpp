/*
 * Reserves the space around the chart on a page and draws what stands there: title, footers, and
 * crop or folding marks. Both reservedPageMargins and drawPageDecorations build a MarginTexts from
 * the current settings, so that the heights set aside are those drawn with. Fonts or gaps must
 * therefore change for both together. Texts that are too wide are shortened when drawn and never
 * take a second line.
 */
#include "engine/core/output/page_margins.h"

#include <algorithm>
#include <optional>
#include <span>

#include "canvas/print/page_marks.h"
#include "engine/core/chart/chart.h"
#include "engine/core/output/chart_output.h"
#include "engine/core/output/page_texts.h"
#include "engine/core/views/clip.h"
#include "foundation/core/guards.h"

namespace engine {
namespace {

constexpr int32_t kTextGap = 200;  // between the chart and a text
constexpr std::size_t kTextsInLine = 3;

// The stored style is one more than that of the font, hence the subtraction.
Ref<KlFont> pageFontOf(KlSystem* system, const PageText& text) {
  return make<KlFont>(system, Color::black, text.fontSize, text.fontName, text.fontStyle - 1);
}

// The tallest font among the texts that are not empty, or 0 if all are, so that an unused line
// takes no space.
int32_t lineHeightOf(KlSystem* system, std::span<const PageText> line) {
  int32_t height = 0;
  for (const PageText& text : line) {
    if (!text.text.isEmpty()) height = std::max(height, pageFontOf(system, text)->getHeightWd());
  }
  return height;
}

// The lines above and below the chart. Without any of their own, the first footer is the line with
// number, description and date.
struct MarginTexts {
  explicit MarginTexts(YcChart& chart) {
    const PageSettings& settings = chart.output().settings();
    title = settings.title;
    footers = settings.footers;
    // Title and footers are all empty here, so the line in the first footer is the only text, and
    // drawing can take `line` for it.
    if (!settings.hasPageText()) {
      line = pageLineOf(chart);
      footers.front() = {line->text(), "Arial"};
    }
    titleHeight = lineHeightOf(chart.getSystem(), {&title, 1});
    for (std::size_t line = 0; line < footerHeights.size(); ++line) {
      footerHeights[line] = lineHeightOf(
          chart.getSystem(), std::span(footers).subspan(line * kTextsInLine, kTextsInLine));
    }
  }

  // The gap belongs to a text and vanishes with it. Two footer lines share one: heights of 400 and
  // 400 give 1000.
  static int32_t withGap(int32_t height) { return height > 0 ? height + kTextGap : 0; }
  int32_t top() const { return withGap(titleHeight); }
  int32_t bottom() const { return withGap(footerHeights[0] + footerHeights[1]); }

  PageText title;
  std::array<PageText, 6> footers;
  std::optional<PageLine> line;  // the first footer, when it is that
  int32_t titleHeight;
  std::array<int32_t, 2> footerHeights{};
};

// As much of a text as there is room for; a sign stands for what is left out.
KlString shortened(KlPainter& painter, const KlString& text, int32_t room) {
  if (painter.getTextWidthWd(text) <= room) return text;
  constexpr std::u16string_view sign = u"…";
  KlString start = text.left(int(painter.fitTextLength(text, room - painter.getTextWidthWd(sign))));
  start.append(sign);
  return start;
}

// Number and date keep their room.
KlString shortened(KlPainter& painter, PageLine line, int32_t room) {
  // Only the description gives way. If the line is 1000 wide with a room of 900, a description of
  // 300 is cut to 200.
  const int32_t excess = painter.getTextWidthWd(line.text()) - room;
  if (excess > 0) {
    line.description =
        shortened(painter, line.description, painter.getTextWidthWd(line.description) - excess);
  }
  return line.text();
}

void drawMarginTexts(YcChart& chart, KlPainter& painter, const MarginTexts& texts) {
  KlCanvas& canvas = painter.getCanvas();
  // The texts keep their size whatever the zoom of the chart; the guard sets that zoom again on
  // leaving.
  const OnExit zoomBack([&canvas, zoom = canvas.getZoom()] { canvas.setZoom(zoom); });
  canvas.setZoom(1.0);
  const PointWd corner = canvas.getOriginWd();
  const SizeWd page = canvas.getExtentWd();
  const int32_t indent = texts.line && chart.output().settings().showsCropMarks ? kTextGap : 0;

  // `place` counts from 0 at the left to 2 at the right.
  const auto draw = [&](const PageText& text, std::size_t place, int32_t y) {
    if (text.text.isEmpty()) return;
    painter.setFont(pageFontOf(chart.getSystem(), text).get());
    const int32_t room = page.width - indent;
    // The line is already composed, while other texts still have their placeholders replaced, and
    // must be measured after that.
    const KlString shown = texts.line
                               ? shortened(painter, *texts.line, room)
                               : shortened(painter, expandPagePlaceholders(chart, text.text), room);
    const int32_t spare = page.width - painter.getTextWidthWd(shown);
    // With 600 to spare and no indent, the three places start at 0, 300 and 600: left, centred and
    // right.
    painter.drawTextLineWd(shown, {corner.x + indent + int32_t(place) * spare / 2, corner.y + y});
  };
  // The title starts above the corner by its height and the gap, which is what the top margin has
  // been widened by.
  draw(texts.title, 1, -texts.top());
  for (std::size_t index = 0; index < texts.footers.size(); ++index) {
    const int32_t linesAbove = index < kTextsInLine ? 0 : texts.footerHeights[0];
    draw(texts.footers[index], index % kTextsInLine, page.height + kTextGap + linesAbove);
  }
}

}  // namespace

Sides<int32_t> reservedPageMargins(YcChart& chart) {
  const PageSettings& settings = chart.output().settings();
  Sides<int32_t> margins;
  if (settings.foldingMarks > 0) {
    const int32_t filingEdge = settings.foldingMarks == 'C' ? 0 : 2000;
    margins = {500 + filingEdge, 500, 500, 500};
  } else if (settings.showsCropMarks) {
    margins = {300, 300, 300, 300};
  }
  const MarginTexts texts(chart);
  margins.top += texts.top();
  margins.bottom = std::max(margins.bottom, texts.bottom());
  return margins;
}

void drawPageDecorations(YcChart& chart, KlPainter& painter, const RectWd& page) {
  const PageSettings& settings = chart.output().settings();
  // The decorations lie outside the area of the chart, where a clip to it would swallow them.
  const Clip unclipped(painter, painter.removeClip());
  const MarginTexts texts(chart);
  drawMarginTexts(chart, painter, texts);
  if (settings.foldingMarks > 0) {
    // The marks get the heights of the texts too, so these must come from the same MarginTexts
    // that was drawn.
    drawPosterMarks(painter, settings.foldingMarks, texts.top(), texts.bottom(),
                    {0, 0, chart.getWidth(), chart.getHeight()}, page);
  } else if (settings.showsCropMarks) {
    drawCropMarks(painter);
  }
}

void crossOutPage(KlPainter& painter) {
  const AreaDv sheet = painter.getCanvas().getRectDv();
  // The right and bottom edges lie one dot past the sheet, so the lines end one dot before them.
  const RectDv corners{sheet.x, sheet.y, sheet.right() - 1, sheet.bottom() - 1};
  painter.setLineAttributes({});
  painter.drawLineDv({corners.x1, corners.y1}, {corners.x2, corners.y2});
  painter.drawLineDv({corners.x2, corners.y1}, {corners.x1, corners.y2});
}

}  // namespace engine
