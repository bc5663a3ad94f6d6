#pragma once

#include "engine/feedback/phantom.h"

namespace engine {

class YcFrame;

// The outline of a frame and of its box, with the top left corner at the pointer.
class YcPhantomFrame : public YcPhantom {
  KL_CLASS(1900, 1900, YcPhantom::classId)

 public:
  explicit YcPhantomFrame(YcChart& chart);
  ~YcPhantomFrame() noexcept override;
  PhantomKind getKind() const override { return PhantomKind::frame; }

  Ref<YcFrame> frame;
  RectWd getRect() override { return frame ? outline_ : RectWd{}; }  // zeros until it is drawn

 private:
  bool isDrawable() const override { return bool(frame); }
  Figure buildFigure(YcView& view) override;

  RectWd outline_;
};

}  // namespace engine
