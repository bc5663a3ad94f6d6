#pragma once

#include "engine/feedback/phantom.h"

// The shapes that stretch from where a drag started to the pointer.
namespace engine {

class Rubber : public YcPhantom {
 protected:
  using YcPhantom::YcPhantom;

  // From the start to the pointer, or between the middles of their cells.
  RectWd stretch();

 private:
  bool canFlip() const override { return true; }
  bool followsPixelInEachView() const override { return true; }
};

class YcRubberRect : public Rubber {
  KL_CLASS(239, 239, YcPhantom::classId)

 public:
  explicit YcRubberRect(YcChart& chart) : Rubber(chart) {}
  PhantomKind getKind() const override { return PhantomKind::rubberRect; }

 private:
  Figure buildFigure(YcView& view) override;
};

// A horizontal or vertical one runs through the pointer, from edge to edge of the view.
class YcRubberLine : public Rubber {
  KL_CLASS(240, 240, YcPhantom::classId)

 public:
  explicit YcRubberLine(YcChart& chart) : Rubber(chart) {}
  PhantomKind getKind() const override { return PhantomKind::rubberLine; }

  LineDirection direction = LineDirection::free;
  // Where such a line ends before it reaches the edges.
  static constexpr PointWd atEdge{-1, -1};
  PointWd lineStart = atEdge;
  PointWd lineEnd = atEdge;

 private:
  Figure buildFigure(YcView& view) override;
  RectWd acrossView(const YcView& view, Axis axis) const;
};

}  // namespace engine
