/*
 * Builds the two boxes above and below a chart from nine small boxes in the settings: the first
 * row goes to the top, the other two to the bottom. For each side the small boxes are described,
 * scaled row by row, joined into one layout text and then filled. The field names tie this
 * together: the layout mentions them, and the filling looks them up, so both take them from
 * BorderBox::fieldName. The legend has to be made before the layouts, because its box takes its
 * layout from it.
 */
#include "app/appearance/legend/border_area.h"

#include <algorithm>

#include "app/appearance/box.h"
#include "app/appearance/formats/format_translation.h"
#include "app/appearance/legend/border_layout.h"
#include "app/appearance/legend/legend.h"
#include "app/appearance/maps/data_mapping.h"
#include "app/model/chart/bar_chart.h"
#include "app/settings/border/text_plot_data.h"
#include "app/settings/client.h"
#include "app/settings/global_data.h"
#include "vocabulary/drawing.h"
#include "wrapper/appearance.h"
#include "wrapper/chart.h"
#include "wrapper/core/put_back.h"

namespace app {
namespace {

constexpr int kBoxesPerRow = std::tuple_size_v<BorderRow>;
constexpr int kUsualPictureSize = 3000;
constexpr int kUsualLegendWidth = 16000;
constexpr double kShareOfWidth = 0.95;
constexpr int kMostTitleLines = 20;
constexpr int kMargin = 130;  // between a frame and what stands in it

// One of the nine boxes, as far as it shows anything.
struct BorderBox {
  enum class Kind { empty, text, picture, legend };

  RyTextPlotEditData& settings;
  int index;
  Kind kind = Kind::empty;
  // The position in this list, not the line number, gives a line its field name.
  std::vector<int> lines = {};  // those that have a text and a font
  int width = 0;
  // Tells scaleBorderRow which boxes may shrink further to make room for the others.
  bool hasOwnWidth = false;
  double scale = 1;

  // Each box has a letter, and its fields count from 1.
  Text fieldName(std::size_t field = 0) const { return char16_t(u'a' + index) + toText(field + 1); }
  int scaled(int length) const { return static_cast<int>(length * scale); }
};

BorderBox describeBorderBox(RyTextPlotData& all, int index) {
  BorderBox box{*all.getTextPlotEditData(index), index};
  RyTextPlotEditData& settings = box.settings;
  // A width from the settings wins if it is above 0 and allowed. For texts it is allowed just with
  // getUseBoxWidth; pictures and legends may always have one.
  const auto show = [&](BorderBox::Kind kind, int usualWidth, bool mayHaveOwnWidth = true) {
    box.kind = kind;
    box.hasOwnWidth = mayHaveOwnWidth && settings.getObjectWidth() > 0;
    box.width = box.hasOwnWidth ? settings.getObjectWidth() : usualWidth;
  };
  switch (settings.getContents()) {
    case TextPlotContents::text:
    case TextPlotContents::textWithGraphics:
      for (int line = 0; line < RyTextPlotEditData::kLines; ++line) {
        const bool hasFont = !settings.getFontData(line)->getFaceName().empty();
        if (hasFont && !settings.getTextLinesText(line).empty()) box.lines.push_back(line);
      }
      // Without a usable line the box stays empty with width 0, and takes no part in the scaling.
      if (box.lines.empty()) break;
      show(BorderBox::Kind::text, all.getLegendData().getMinimalFieldWidth(), all.getUseBoxWidth());
      break;
    case TextPlotContents::graphics:
      if (!settings.getGraphicsFile().empty()) show(BorderBox::Kind::picture, kUsualPictureSize);
      break;
    case TextPlotContents::legend:
      show(BorderBox::Kind::legend, kUsualLegendWidth);
      break;
    default:
      break;
  }
  return box;
}

// Fills the width. Titles that observe their sizes keep them: where that makes the row too wide,
// the boxes to which nobody has given a size share what the others leave.
void scaleBorderRow(std::span<BorderBox> row, int width, bool titlesKeepSizes) {
  double sum = 0;
  for (const BorderBox& box : row) sum += box.width;
  // Each scale stays 1 here. The test also keeps the sum from being a divisor of 0 below.
  if (width == RyTextPlotLegend::kUnscaled || sum <= 0) return;
  const double room = width * kShareOfWidth;
  double given = 0, others = 0;
  for (BorderBox& box : row) {
    const bool keepsSize = titlesKeepSizes && box.kind == BorderBox::Kind::text;
    // Say width is 10000, so room is 9500, with a title of its own width 6000 and a legend of
    // 16000. The title keeps 6000, and the legend gets 9500 / 22000 of its width, about 6909.
    if (!keepsSize) box.scale = room / sum;
    (box.hasOwnWidth ? given : others) += box.width * box.scale;
  }
  // In the example 12909 exceeds 10000, so the legend shrinks to the 3500 that the title leaves of
  // the room. Past this line others is above 0: given alone is below room, which is less than the
  // width.
  if (given + others <= width || given >= room) return;
  for (BorderBox& box : row) {
    if (!box.hasOwnWidth) box.scale *= (room - given) / others;
  }
}

// Two lines of box 0 give "($a1-$a2)", and a picture in box 4 gives "@e1". The legend may be null
// unless the box is of that kind.
Text layoutOfBorderBox(const BorderBox& box, const RyLegend* legend, bool withFillers) {
  Text layout;
  if (box.kind == BorderBox::Kind::picture) return u'@' + box.fieldName();
  if (box.kind == BorderBox::Kind::legend) {
    // With the fillers of the row, it keeps to its side.
    layout = legend->getLayoutString();
    if (!withFillers || layout.empty()) return layout;
    const int column = box.index % kBoxesPerRow;
    // Expects the legend's layout to start and end with these fillers. Box 3 stands in column 0
    // and loses the left one, box 5 in column 2 the right one.
    if (column == 0) layout.erase(0, kLegendLeftFiller.size());
    if (column == kBoxesPerRow - 1) layout.resize(layout.size() - kLegendRightFiller.size());
    return layout;
  }
  for (std::size_t i = 0; i < box.lines.size(); ++i) {
    layout += (i == 0 ? u"($" : u"-$") + box.fieldName(i);
  }
  return layout.empty() ? layout : layout + u')';
}

HorizontalAlignment alignmentOf(const BorderBox& box) {
  switch (box.settings.getAlignment()) {
    case TextPlotAlignment::left:
      return HorizontalAlignment::left;
    case TextPlotAlignment::centered:
      return HorizontalAlignment::center;
    case TextPlotAlignment::right:
      break;
  }
  return HorizontalAlignment::right;
}

// Such a text is shorter on its page than here: "{PAGE}" becomes a number there.
bool isOfPage(TextView text) { return text.find(u'{') != TextView::npos; }

void fillTextLines(RyBarChart& chart, RyBox& target, const BorderBox& box, int width) {
  for (std::size_t i = 0; i < box.lines.size(); ++i) {
    const int line = box.lines[i];
    const int entry = box.index * RyTextPlotEditData::kLines + line;
    const Text text =
        box.settings.getTextLinesText(line, RyTextPlotEditData::Placeholders::replaced);
    target.setFieldText(entry, text);
    setFieldFont(chart, target.getFormat(), box.fieldName(i), *box.settings.getFontData(line));
    AspectOf<FieldAttr> field = target.getFormat().field(box.fieldName(i));
    field.set(FieldAttr::dataField, entry);
    field.set(FieldAttr::horizontalAlignment, alignmentOf(box));
    field.set(FieldAttr::width, width);
    // The placeholders known here have been replaced by now, so a brace counts just if it is still
    // in the text.
    field.set(FieldAttr::maxLineCount, isOfPage(text) ? 1 : kMostTitleLines);
    field.set(FieldAttr::expandsPagePlaceholders, 1);
    field.set(FieldAttr::leftMargin, kMargin);
    field.set(FieldAttr::rightMargin, kMargin);
    // Only the outer lines get these margins, so the lines of one title stand close together.
    if (i == 0) field.set(FieldAttr::topMargin, kMargin);
    if (i + 1 == box.lines.size()) field.set(FieldAttr::bottomMargin, kMargin);
  }
}

// The result can be null, and both callers allow for that. Errors are kept quiet during the
// search.
GfInclGraphic* pictureOf(RyBarChart& chart, const RyTextPlotEditData& settings) {
  const QuietErrors quiet(chart.getClient());
  return findGraphic(chart.getGlobalDataHolder(), chart.getGfChart(), settings.getGraphicsFile());
}

void fillPicture(RyBarChart& chart, RyBox& target, const BorderBox& box) {
  const int height = box.settings.getObjectHeight();
  const int width = box.scaled(box.width);
  AspectOf<FieldAttr> field = target.getFormat().field(box.fieldName());
  int usualHeight = kUsualPictureSize;
  if (GfInclGraphic* picture = pictureOf(chart, box.settings)) {
    field.set(FieldAttr::graphic, picture);
    const int needed = picture->heightAt(width);
    // The height for this width is capped: 2000 stays, 5000 becomes 3000, and 0 or less keeps the
    // usual size. It matters just where the settings give no height.
    if (needed > 0) usualHeight = std::min(needed, usualHeight);
  }
  field.set(FieldAttr::allMargins, kMargin);
  field.set(FieldAttr::horizontalAlignment, alignmentOf(box));
  field.set(FieldAttr::graphicHeight, height);
  field.set(FieldAttr::symbolHeight, height < 1 ? usualHeight : height);
  // An own width never exceeds the scaled one: 4000 at scale 0.5 gives 2000. Without an own width,
  // the 0 is passed on.
  field.set(FieldAttr::graphicWidth, std::min(box.settings.getObjectWidth(), width));
  field.set(FieldAttr::symbolWidth, width);
}

void removeFromBorder(GfChart& chart, RyBox& box) {
  // The error guard below needs a client to refer to.
  if (!chart.getClient()) return;
  const QuietErrors itMayNotBeThere(*chart.getClient());
  chart.set(ChartAttr::removeBorderBox, &box);
}

// Another box that stands at this border comes behind it.
void putAtBorder(GfChart& chart, BorderSide side, RyBox& box) {
  const QuietErrors quiet(*chart.getClient());
  // Asked before the new box is added. As build has taken its own boxes away, a box found here is
  // somebody else's.
  GfBox* other = chart.get(GfChart::onSide(ChartAttr::borderBox, side));
  if (other) chart.set(GfChart::onSide(ChartAttr::removeBorderBoxFrom, side), other);
  chart.set(GfChart::onSide(ChartAttr::addBorderBox, side), &box);
  if (other) chart.set(GfChart::onSide(ChartAttr::addBorderBox, side), other);
}

std::unique_ptr<RyBox> makeBorderBox(RyBarChart& chart) {
  return std::make_unique<RyBox>(chart.getGfChart(), BoxMode::free, RyBox::Use::legend,
                                 &chart.getGfProject());
}

}  // namespace

RyTextPlotLegend::RyTextPlotLegend(RyTextPlotData& settings, RyBarChart& chart)
    : settings_(settings),
      chart_(chart),
      top_(makeBorderBox(chart)),
      bottom_(makeBorderBox(chart)) {}

RyTextPlotLegend::~RyTextPlotLegend() {
  for (RyBox* const box : {top_.get(), bottom_.get()}) {
    // The border must let go of the boxes before the members destroy them, or the chart would keep
    // references to what is gone.
    putBack([&] { removeFromBorder(chart_.getGfChart(), *box); });
  }
}

void RyTextPlotLegend::build(int width) {
  // Both boxes leave the border first. A side that turns out to have no content is then simply not
  // put back.
  removeFromBorder(chart_.getGfChart(), *top_);
  removeFromBorder(chart_.getGfChart(), *bottom_);
  legend_.reset();
  if (settings_.getLegendBoxIndex() >= 0) {
    legend_ = std::make_unique<RyLegend>(chart_, settings_.getLegendData());
  }
  buildPart(BorderSide::top, 0, 1, width);
  buildPart(BorderSide::bottom, 1, 2, width);
}

void RyTextPlotLegend::buildPart(BorderSide side, int firstRow, int rows, int width) {
  const BorderStyle style{settings_.getUseFillerFields(), settings_.getVerticalSeparators()};
  std::vector<BorderBox> boxes;
  std::vector<BorderRow> layouts(rows);
  for (int row = 0; row < rows; ++row) {
    for (int column = 0; column < kBoxesPerRow; ++column) {
      // For the bottom, the last box is (1 + 1) * 3 + 2 = 8.
      boxes.push_back(describeBorderBox(settings_, (firstRow + row) * kBoxesPerRow + column));
      layouts[row][column] = layoutOfBorderBox(boxes.back(), legend_.get(), style.withFillers);
    }
    // Just the row described last is scaled, since each row has to fit the width by itself.
    scaleBorderRow(std::span(boxes).last(kBoxesPerRow), width, settings_.getUseBoxWidth());
  }
  const Text layout = makeBorderLayout(layouts, style);
  if (layout.empty()) return;

  RyBox& target = getBox(side);
  // The first box of the side decides on the background of the whole side.
  const RyTextPlotEditData& first = boxes.front().settings;
  const bool onPicture = first.getContents() == TextPlotContents::textWithGraphics;
  // The boxes are reused from build to build, so a picture from before has to be cleared with
  // null.
  target.set(BoxAttr::backgroundGraphic, onPicture ? pictureOf(chart_, first) : nullptr);
  target.set(BoxAttr::lineColor, chart_.getGfChart().get(ChartAttr::frameColor));
  target.set(BoxAttr::separatorColor, chart_.getGfChart().get(ChartAttr::frameColor));
  {
    GfFormat& format = target.getFormat();
    // Holds back the format's layout while its definition and fields change together. The block
    // ends this before the box goes to the border.
    const FormatLayoutSuspension suspension(format);
    format.set(FormatAttr::layoutDefinition, layout);
    // Values for the fields in general come first; the fill functions then set their own alignment
    // and margins by field name.
    format.field().set(FieldAttr::horizontalAlignment, HorizontalAlignment::center);
    format.field().set(FieldAttr::verticalAlignment, VerticalAlignment::center);
    format.field().set(FieldAttr::allMargins, 0);
    for (const BorderBox& box : boxes) {
      if (box.kind == BorderBox::Kind::text) {
        // The scaled widths are used from here on; the layout text was made without them.
        fillTextLines(chart_, target, box, box.scaled(box.width));
      } else if (box.kind == BorderBox::Kind::picture) {
        fillPicture(chart_, target, box);
      } else if (box.kind == BorderBox::Kind::legend) {
        target.set(BoxAttr::stored1702, true);
        legend_->buildLegend(target, box.scaled(box.width));
      }
    }
  }
  putAtBorder(chart_.getGfChart(), side, target);
  // A ground of 0 means no fill, so it is not looked up as a color.
  const uint32_t ground = getBorderGround(chart_);
  target.set(BoxAttr::fillColor,
             ground == 0 ? int{Color::none} : chart_.getClient().getColorIndex(ground));
}

}  // namespace app
