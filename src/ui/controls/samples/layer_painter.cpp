/*
 * Paints samples of lines, fills and layer forms by letting a small chart with a single node draw
 * them, and puts the same looks into words. The draw overloads complete their look and pass it to
 * drawLayer, which creates the Scene when it is first needed and reuses it afterwards. For each
 * sample the Scene sets form and look, fits the dates and the height to the area, updates the
 * chart and returns a bitmap. Because the samples share one Scene, each has to set whatever an
 * earlier one may have left, and painting must not be nested.
 */
#include "ui/controls/samples/layer_painter.h"

#include <algorithm>

#include "app/appearance/layers/layer.h"
#include "app/base/files/download.h"
#include "app/base/texts/resource_text.h"
#include "app/data/field_reference.h"
#include "app/elements/highlight.h"
#include "app/settings/client.h"
#include "app/settings/global_data.h"
#include "app/settings/symbolic_names.h"
#include "ui/controls/pickers/color_picker.h"
#include "ui/controls/samples/sample_chart.h"
#include "wrapper/appearance.h"
#include "wrapper/nodes.h"

namespace ui {

using app::YCDefineContext;
using app::RyDefineMapper::inWords;

// One node with one layer.
class RyLayerPainter::Scene {
 public:
  explicit Scene(app::RyGlobalDataHolder& holder);

  // Nothing when there is no room for it.
  std::optional<platform::Bitmap> render(const LayerSample& sample, Size size, double pixelRatio);

 private:
  static constexpr app::DateSpan kDates = SampleChart::kAnyDates;
  // setForm chooses which of these fields the layer takes its dates from, and fitInto writes the
  // dates into them.
  static constexpr int kFirstDate = 1, kSecondDate = 2, kMiddleDate = 3;  // fields of the record

  app::GfInclGraphic* graphicOf(TextView name);
  void setForm(const LayerSample& sample);
  void setLook(const LineLook& line, const FillLook& fill);
  bool fitInto(const LayerSample& sample, Size size);

  app::RyGlobalDataHolder& holder_;
  // Must stay before the members below: they are built from its chart and project, and are
  // destroyed before it.
  SampleChart sample_;
  app::GfHighlight highlight_{sample_.chart()};
  app::GfLayer layer_{sample_.chart(), app::LayerKind::rectangle};
  app::GfSetDataContainer record_{sample_.project()};
  app::GfLogicNode node_{sample_.project()};
};

RyLayerPainter::Scene::Scene(app::RyGlobalDataHolder& holder) : holder_(holder), sample_(holder) {
  using namespace vocabulary;
  // The objects are linked only once. Later samples change their attributes and the dates in the
  // record, not the links.
  layer_.set(LayerAttr::hilite, &highlight_);
  node_.setDataContainer(&record_);
  node_.in(sample_.chart()).set(ChartNodeAttr::placeAt, &sample_.cell());
  node_.in(sample_.chart()).set(ChartNodeAttr::addLayer, &layer_);
}

// A picture that is not to be had is left out: no message may open while a window is painted.
app::GfInclGraphic* RyLayerPainter::Scene::graphicOf(TextView name) try {
  // Only the name of a file is made absolute. The names of image resources, and an empty one, are
  // passed on as they are.
  if (!name.empty() && !holder_.isImageResource(name)) {
    return holder_.getInclGraphic(
        sample_.chart(),
        holder_.getAbsoluteFilePath(name, app::RyGlobalDataHolder::FileCheck::none));
  }
  return holder_.getInclGraphic(sample_.chart(), name);
} catch (const app::DownloadError&) {
  return nullptr;
}

void RyLayerPainter::Scene::setForm(const LayerSample& sample) {
  using namespace vocabulary;
  const LayerForm& form = sample.form;
  const bool isSymbol = form.kind == LayerKind::symbol;
  // A form without a shape, as fills pass it, is drawn as a rectangle.
  layer_.set(LayerAttr::shape, form.shape == LayerShape{} ? LayerShape::rectangle : form.shape);
  layer_.set(LayerAttr::kind, form.kind);
  // A symbol stands at one date in the middle, while other layers reach from the first date to the
  // second. Both fields are set each time, since the last sample may have been of the other sort.
  layer_.set(LayerAttr::startDateField, isSymbol ? kMiddleDate : kFirstDate);
  layer_.set(LayerAttr::endDateField, isSymbol ? app::kNoField : kSecondDate);
  if (isSymbol) {
    // A graphics file takes precedence over the symbol of the form.
    layer_.set(LayerAttr::symbol, sample.graphicsFile.empty() ? form.symbol : app::kGraphicsSymbol);
    layer_.set(LayerAttr::graphic, graphicOf(sample.graphicsFile));
  }
}

void RyLayerPainter::Scene::setLook(const LineLook& line, const FillLook& fill) {
  using vocabulary::HighlightAttr;
  // All the attributes are set, even those that the sample leaves at their defaults, or the look
  // of the last sample would show through.
  highlight_.set(HighlightAttr::lineType, line.type);
  highlight_.set(HighlightAttr::lineThickness, line.thickness);
  highlight_.set(HighlightAttr::lineColor, line.color);
  highlight_.set(HighlightAttr::fillPattern, fill.pattern);
  highlight_.set(HighlightAttr::fillColor, fill.patternColor);
  highlight_.set(HighlightAttr::patternBackgroundColor, fill.areaColor);
}

// The outline lies half outside of the bar, and so do the ends of some summary bars.
bool RyLayerPainter::Scene::fitInto(const LayerSample& sample, Size size) {
  using namespace vocabulary;
  constexpr int kThickestInPixels = 4;
  constexpr int kLastTypeInPixels = 20;  // the later ones have their thickness in 1/100 mm
  const auto [width, height] = sample_.fit(size);
  if (width < 1) return false;
  // Up to type 20 the thickness is in pixels, is cut to 4 and is converted to the units of the
  // chart. With a width of 3000 for 100 pixels, a thickness of 6 becomes 4 * 3000 / 100 = 120. The
  // division needs an area that is not empty, which drawLayer has checked.
  const int outline = sample.line.type > kLastTypeInPixels
                          ? sample.line.thickness
                          : std::min(sample.line.thickness, kThickestInPixels) * width / size.width;
  // Otherwise the height of the layer, set below, would be negative.
  if (height < outline) return false;

  // What reaches beyond each end: with an outline of 120 and a height of 600 it is 60 for a plain
  // bar and (120 + 600) / 2 = 360 for a summary bar.
  const int64_t overhang = (outline + (isSummaryBar(sample.form.shape) ? height : 0)) / 2;
  constexpr uint32_t kLength = kDates.end - kDates.start;
  // Converts the overhang into time: 60 of a width of 3000 is 2% of the span. The product is
  // formed in 64 bits, as it can exceed 32. The limit of a third keeps the start before the end
  // however narrow the area is.
  const auto margin =
      static_cast<uint32_t>(std::min<int64_t>(overhang * kLength / width, kLength / 3));
  record_.writeSecondsEntry(kFirstDate, kDates.start + margin);
  record_.writeSecondsEntry(kSecondDate, kDates.end - margin);
  record_.writeSecondsEntry(kMiddleDate, kDates.start + kLength / 2);
  // Half of the outline lies above the bar and half below, so a height of 600 with an outline of
  // 120 leaves 480.
  layer_.set(LayerAttr::height, height - outline);
  // Comes last, when form, look, dates and height are all in place for the chart to take up.
  sample_.chart().update(&node_);
  return true;
}

std::optional<platform::Bitmap> RyLayerPainter::Scene::render(const LayerSample& sample, Size size,
                                                              double pixelRatio) {
  setForm(sample);
  setLook(sample.line, sample.fill);
  if (!fitInto(sample, size)) return {};
  return sample_.paint(pixelRatio);
}

RyLayerPainter::RyLayerPainter(app::RyGlobalDataHolder& holder) : holder_(holder) {}
// Defined here because Scene is complete only in this file, and destroying the painter destroys
// its scene.
RyLayerPainter::~RyLayerPainter() = default;

LineLook RyLayerPainter::lineOf(const app::RyHighlight& highlight) const {
  const int color =
      holder_.getGfClient().getColorIndex(highlight.getString(app::RyHighlight::kLineColor));
  // An index of 0 or less stands for no usable colour here and gives black.
  return {highlight.getLineType(), highlight.getLineThickness(),
          color > 0 ? color : vocabulary::Color::black};
}

FillLook RyLayerPainter::fillOf(const app::RyHighlight& highlight) const {
  app::RyClient& client = holder_.getGfClient();
  const Text& patternColor = highlight.getString(app::RyHighlight::kBackgroundColor);
  // Only the pattern's colour falls back to black when it is empty. That of the area keeps
  // whatever index the client gives for an empty text.
  return {highlight.getFillPattern(),
          patternColor.empty() ? vocabulary::Color::black : client.getColorIndex(patternColor),
          client.getColorIndex(highlight.getString(app::RyHighlight::kPatternBackground))};
}

void RyLayerPainter::drawLayer(Graphics& graphics, const Rect& area, const LayerSample& sample,
                               const TextStyle& style) {
  // A painting that begins while another is under way draws nothing, since it would change the
  // shared scene in the middle of its use.
  if (drawing_ || area.empty()) return;
  // An unset pattern or a thickness of 0 means that there is no look to show, so words take its
  // place and no scene is needed.
  if (sample.fill.pattern == vocabulary::FillPattern::unset || sample.line.thickness == 0) {
    return drawText(graphics, notSpecifiedText(), area, style);
  }
  const app::Restore guard(drawing_, true);
  const app::HiddenErrorMessages quiet(holder_.getGfClient());
  if (!scene_) scene_ = std::make_unique<Scene>(holder_);
  const Size size{area.width, area.height};
  // Without room for the sample there is no picture, and the area is left as it is.
  if (const auto picture = scene_->render(sample, size, graphics.pixelRatio())) {
    graphics.drawImage(*picture, {double(area.x), double(area.y)});
  }
}

// A line without a thickness of its own is a thin one.
void RyLayerPainter::draw(Graphics& graphics, const Rect& area, const LineLook& line,
                          const TextStyle& style) {
  // Only a negative thickness becomes 1. A thickness of 0 is passed on, so that drawLayer writes
  // its text instead of a line.
  drawLayer(graphics, area,
            {{vocabulary::LayerKind::line},
             {line.type, line.thickness < 0 ? 1 : line.thickness, line.color}},
            style);
}

// Without a frame a white or empty fill could not be seen.
void RyLayerPainter::draw(Graphics& graphics, const Rect& area, const FillLook& fill,
                          const TextStyle& style) {
  drawLayer(graphics, area, {{}, {vocabulary::LineType::none}, fill}, style);
  // For an unset pattern drawLayer has written a text, which gets no frame. Otherwise the frame is
  // drawn after the picture, so that it lies on top.
  if (fill.pattern == vocabulary::FillPattern::unset || area.empty()) return;
  graphics.drawRectangle({Theme::kFieldLines},
                         toRectF({area.x, area.y, area.width - 1, area.height - 1}));
}

void RyLayerPainter::draw(Graphics& graphics, const Rect& area, const LayerForm& form,
                          const TextStyle& style) {
  constexpr int kBitmapLayerText = 11339, kInvisibleSymbolText = 11340;
  // These two symbols have no look of their own to paint, so a text names them.
  const bool isBitmap = form.symbol == vocabulary::kGraphicsSymbol;
  if (!isBitmap && form.symbol != vocabulary::kInvisibleSymbol) {
    return drawLayer(graphics, area, {form}, style);
  }
  drawText(graphics, app::loadString(isBitmap ? kBitmapLayerText : kInvisibleSymbolText), area,
           style);
}

// As texts

Text RyLayerPainter::textOf(const LineLook& line) const {
  if (line.thickness == 0) return Text(notSpecifiedText());
  const Text color = u", " + holder_.getGfClient().getColorString(line.color);
  // The colour is named only when it differs from that of a default LineLook.
  return inWords(YCDefineContext::lineType, line.type) + u", " + app::toText(line.thickness) +
         (line.color == LineLook().color ? u"" : color);
}

Text RyLayerPainter::textOf(const FillLook& fill) const {
  if (fill.pattern == vocabulary::FillPattern::unset) return Text(notSpecifiedText());
  Text text = inWords(YCDefineContext::fillPattern, fill.pattern);
  // The comparison is of the whole fill, so both colours are named as soon as one of them is
  // unusual, and neither when both are usual. A lone colour would not tell which of the two it is.
  const FillLook usual{.pattern = fill.pattern};
  for (const int color : {fill.patternColor, fill.areaColor}) {
    if (fill != usual) text += u", " + holder_.getGfClient().getColorString(color);
  }
  return text;
}

Text RyLayerPainter::textOf(const LayerForm& form) const {
  using vocabulary::LayerKind;
  // A symbol is given as its number, a line by its layer type, and any other form by its shape, as
  // the kind alone would not tell bars apart.
  if (form.kind == LayerKind::symbol) return app::toText(form.symbol);
  return form.kind == LayerKind::line ? inWords(YCDefineContext::layerType, int(form.kind))
                                      : inWords(YCDefineContext::layerShape, int(form.shape));
}

}  // namespace ui
