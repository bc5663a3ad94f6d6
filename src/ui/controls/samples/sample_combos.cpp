/*
 * Supplies the looks that sample lists offer, and a small framed control that shows one line. The
 * order of each vector is the order of the entries. Line and fill looks set just the member their
 * list is about and keep the defaults for the rest, so a combo box can bind to that member alone.
 */
#include "ui/controls/samples/sample_combos.h"

#include <algorithm>

#include "app/settings/symbolic_names.h"
#include "vocabulary/layer_figures.h"

namespace ui {
namespace {

// Asks `line_` anew at each painting, so it keeps no look that could become outdated. It holds the
// painter by reference, and the painter must outlive it.
class LinePreview final : public Control {
 public:
  LinePreview(RyLayerPainter& painter, std::function<LineLook()> line)
      : painter_(painter), line_(std::move(line)) {}

  Size naturalSize() const override { return {theme().scaled(112), theme().fieldHeight()}; }

 private:
  void paint(Graphics& graphics) override {
    theme().drawBox(graphics, area(), isEnabled() ? Theme::kGround : Theme::kPanel, Theme::kLines);
    painter_.draw(graphics, inset(area(), theme().scaled(6), 3), line_(), textStyle());
  }

  RyLayerPainter& painter_;
  std::function<LineLook()> line_;
};

}  // namespace

std::vector<LineLook> usualLineTypes(NoLine noLine) {
  using vocabulary::LineType;
  std::vector<LineLook> lines{
      {LineType::solid}, {LineType::dashed}, {LineType::dotted}, {LineType::dashDot}};
  // "None" goes to the front, before solid.
  if (noLine == NoLine::offered) lines.insert(lines.begin(), {LineType::none});
  return lines;
}

std::vector<LineLook> usualThicknesses() {
  return {{.thickness = 1}, {.thickness = 2}, {.thickness = 3}, {.thickness = 4}};
}

std::vector<FillLook> usualPatterns() {
  using Pattern = vocabulary::FillPattern;
  std::vector<FillLook> fills;
  for (const int pattern :
       {Pattern::noPattern, Pattern::backwardDiagonal, Pattern::cross, Pattern::diagonalCross,
        Pattern::forwardDiagonal, Pattern::horizontal, Pattern::vertical,
        Pattern::horizontalGradient, Pattern::verticalGradient, Pattern::concave, Pattern::convex,
        Pattern::litFromTop, Pattern::litFromBottom, Pattern::glass}) {
    fills.push_back({pattern});
  }
  // The hatch styles are consecutive numbers, and both ends of the range are included.
  for (int pattern = Pattern::firstHatchStyle; pattern <= Pattern::lastKnownHatchStyle; ++pattern)
    fills.push_back({pattern});
  return fills;
}

// Takes only figures marked as offered, in the order of the table. A symbol figure stands for a
// range: with number 3 and last 5 it adds three forms.
std::vector<LayerForm> usualLayerForms(LayerForms which) {
  using vocabulary::LayerKind;
  std::vector<LayerForm> forms;
  for (const vocabulary::LayerFigure& figure : vocabulary::kLayerFigures) {
    if (!figure.isOffered) continue;
    if (figure.kind == LayerKind::rectangle) {
      if (which.shapes) forms.push_back({.shape = vocabulary::LayerShape{figure.number}});
    } else if (figure.kind == LayerKind::line) {
      if (which.line) forms.push_back({LayerKind::line});
    } else if (which.symbols) {
      for (int symbol = figure.number; symbol <= figure.last; ++symbol)
        forms.push_back({LayerKind::symbol, symbol});
    }
  }
  return forms;
}

Layout linePreview(RyLayerPainter& painter, std::function<LineLook()> line) {
  return std::make_shared<LinePreview>(painter, std::move(line));
}

}  // namespace ui
