#include "canvas/print/page_marks.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "canvas/painter.h"
#include "foundation/core/rounding.h"

namespace canvas {
namespace {

constexpr KlLineAttributes thinLine{0, LineType::solid, 0, 0, 8};

// All in 1/100 mm of the paper.
constexpr double pageHeight = 29700;
constexpr double narrowestPart = 5000;  // that people can fold

// Behind a first strip lies an even number of further parts, so that the last one comes to lie on
// top: strips as wide as a page, and what is left over in two or three equal ones.
std::vector<double> uprightFolds(double width, char form) {
  const double strip = form == 'C' ? 21000 : 19000;
  const double widestStrip = form == 'A' ? 19200 : strip;
  double first = form == 'B' ? 19000 : 21000;
  if (width <= first) return {};
  first = std::min(first, width - 2 * narrowestPart);

  const double rest = width - first;
  const int strips = static_cast<int>(rest / strip) / 2 * 2;
  const double leftOver = rest - strips * strip;
  std::vector<double> parts(strips, strip);
  if (strips > 0 && rest <= strips * widestStrip) {
    parts.assign(strips, rest / strips);
  } else if (strips > 0 && leftOver < 2 * narrowestPart) {
    parts.pop_back();
    parts.insert(parts.end(), 3, (leftOver + strip) / 3);
  } else {
    parts.insert(parts.end(), 2, leftOver / 2);
  }
  std::vector<double> folds{first};
  for (const double part : parts) folds.push_back(folds.back() + part);
  folds.pop_back();  // the edge
  return folds;
}

// Counted from the lower edge.
std::vector<double> levelFolds(double height) {
  std::vector<double> folds;
  for (double fold = 0; height - fold > pageHeight;) {
    const double rest = height - fold;
    fold += rest < pageHeight + narrowestPart ? rest / 2 : pageHeight;
    folds.push_back(fold);
  }
  return folds;
}

// The marks lie on the sides of a rectangle round the chart, and point into it.
class PosterMarks {
 public:
  PosterMarks(KlPainter& painter, char form, std::int32_t marginTop, std::int32_t marginBottom,
              const RectWd& chart, const RectWd& page)
      : painter_(painter), form_(form), zooms_(painter.getCanvas().getZooms()) {
    const std::int32_t filingEdge = form == 'C' ? 0 : across(2000);
    left_ = std::max(chart.x1, page.x1) - across(500) - filingEdge;
    right_ = std::min(chart.x2, page.x2) + across(500);
    top_ = std::max(chart.y1, page.y1) - down(marginTop + 500.0);
    bottom_ = std::min(chart.y2, page.y2) + down(marginBottom + 500.0);
  }

  void drawCorners() const {
    for (const std::int32_t x : {left_, right_}) markTopAndBottom(x);
    for (const std::int32_t y : {top_, bottom_}) markBothSides(y);
  }

  void drawUprightFolds() const {
    for (const double fold : uprightFolds((right_ - left_) * zooms_.x, form_)) {
      markTopAndBottom(left_ + across(fold));
    }
  }

  // An arrow at half the height of the lowest A4 page, where a punch is put.
  void drawMiddleOfFilingEdge() const {
    std::int32_t y = bottom_ - down(pageHeight / 2);
    if (y - down(4000) <= top_) y = top_ + (bottom_ - top_) / 2;
    const std::int32_t half = down(kTick) / 2;
    const PointWd tip{left_ + across(kTick) * 3 / 2, y};
    painter_.drawLineWd({left_, y - half}, tip);
    painter_.drawLineWd({left_, y + half}, tip);
    painter_.drawLineWd({left_, y - half}, {left_, y + half});
  }

  void drawLevelFolds() const {
    for (const double fold : levelFolds((bottom_ - top_) * zooms_.y)) {
      markBothSides(bottom_ - down(fold));
    }
  }

 private:
  // In 1/100 mm of the paper, as all lengths that `across` and `down` take.
  static constexpr double kTick = 150;

  std::int32_t across(double length) const { return foundation::truncToInt32(length / zooms_.x); }
  std::int32_t down(double length) const { return foundation::truncToInt32(length / zooms_.y); }

  void markTopAndBottom(std::int32_t x) const {
    painter_.drawLineWd({x, top_}, {x, top_ + down(kTick)});
    painter_.drawLineWd({x, bottom_}, {x, bottom_ - down(kTick)});
  }
  void markBothSides(std::int32_t y) const {
    painter_.drawLineWd({left_, y}, {left_ + across(kTick), y});
    painter_.drawLineWd({right_, y}, {right_ - across(kTick), y});
  }

  KlPainter& painter_;
  const char form_;
  const Factors zooms_;
  std::int32_t left_, right_, top_, bottom_;
};

}  // namespace

void drawCropMarks(KlPainter& painter) {
  painter.setLineAttributes(thinLine);
  KlCanvas& canvas = painter.getCanvas();
  const double zoom = canvas.getZoom();
  canvas.setZoom(1.0);
  const PointWd origin = canvas.getOriginWd();
  const SizeWd size = canvas.getExtentWd();
  for (const auto& [x, outwardsX] : {std::pair(origin.x, -1), {origin.x + size.width, 1}}) {
    for (const auto& [y, outwardsY] : {std::pair(origin.y, -1), {origin.y + size.height, 1}}) {
      painter.drawLineWd({x, y + 300 * outwardsY}, {x, y + 100 * outwardsY});
      painter.drawLineWd({x + 300 * outwardsX, y}, {x + 100 * outwardsX, y});
    }
  }
  canvas.setZoom(zoom);
}

void drawPosterMarks(KlPainter& painter, char form, std::int32_t marginTop,
                     std::int32_t marginBottom, const RectWd& chart, const RectWd& page) {
  painter.setLineAttributes(thinLine);
  const PosterMarks marks(painter, form, marginTop, marginBottom, chart, page);
  marks.drawCorners();
  marks.drawUprightFolds();
  if (form != 'C') marks.drawMiddleOfFilingEdge();
  marks.drawLevelFolds();
}

}  // namespace canvas
