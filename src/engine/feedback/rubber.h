#pragma once

#include "engine/feedback/phantom.h"

// The shapes that stretch from where a drag started to the pointer.
namespace engine {

class YcRubberRect : public YcPhantom {
  KL_CLASS(239, 239, YcPhantom::classId)

 public:
  explicit YcRubberRect(YcChart& chart) : YcPhantom(chart) {}
  PhantomKind getKind() const override { return PhantomKind::rubberRect; }

 private:
  Figure buildFigure(YcView& view) override;
  bool canFlip() const override { return true; }
};

// A horizontal or vertical one runs through the pointer, from edge to edge of the view.
class YcRubberLine : public YcPhantom {
  KL_CLASS(240, 240, YcPhantom::classId)

 public:
  explicit YcRubberLine(YcChart& chart) : YcPhantom(chart) {}
  PhantomKind getKind() const override { return PhantomKind::rubberLine; }

  LineDirection direction = LineDirection::free;
  // Where such a line ends before it reaches the edges.
  static constexpr PointWd atEdge{-1, -1};
  PointWd lineStart = atEdge;
  PointWd lineEnd = atEdge;

 private:
  Figure buildFigure(YcView& view) override;
  bool canFlip() const override { return true; }
  RectWd acrossView(const YcView& view, Axis axis) const;
};

}  // namespace engine
