#pragma once

#include <optional>

#include "vocabulary/phantom.h"
#include "wrapper/places.h"

namespace wrapper {

// An outline that follows the pointer during a drag, and tells where the dragged thing would land:
//
//   GfNodePhantom phantom(chart);
//   phantom.set(NodePhantomAttr::node, &node);
//   phantom.draw(view, pressed, pressedPixel);  // first at the point where it was grabbed
//   phantom.draw(view, pointer);
//   const auto start = phantom.getStartTime();
//
// It changes no data, and is erased at its end.
class GfPhantom : public Typed<GfObject, PhantomAttr> {
 public:
  using Parent = GfChart;
  GfPhantom(GfChart& chart, PhantomKind kind);
  GfPhantom(GfClient& client, Handle handle);

  // Shows it with the pointer at this pixel, or moves it there.
  int draw(const GfView& view, Point pixel);
  // The same after it has been erased and given a new start.
  int draw(const GfView& view, const GfPosition& start, Point pixel);

  int getBoundingRect(GfRect& rect, bool asQuery = false) const {
    return fill(asQuery ? PhantomAttr::queriedRect : PhantomAttr::boundingRect, rect);
  }
};

using GfRubberRectPhantom = Typed<OfKind<GfPhantom, PhantomKind::rubberRect>, RubberAttr>;
using GfRubberLinePhantom = Typed<OfKind<GfPhantom, PhantomKind::rubberLine>, RubberLineAttr>;
using GfCurvePhantom = Typed<OfKind<GfPhantom, PhantomKind::curve>, CurvePhantomAttr>;
using GfFramePhantom = Typed<OfKind<GfPhantom, PhantomKind::frame>, FramePhantomAttr>;
using GfLinkAnnotationPhantom =
    Typed<OfKind<GfPhantom, PhantomKind::linkAnnotation>, LinkPhantomAttr>;

class GfNodePhantom : public Typed<OfKind<GfPhantom, PhantomKind::node>, NodePhantomAttr> {
 public:
  using Typed::Typed;

  // The dates that the bar would get, as of the last draw; seconds. Nothing where there are none.
  std::optional<uint32_t> getStartTime() const;
  std::optional<uint32_t> getEndTime() const;
};

}  // namespace wrapper
