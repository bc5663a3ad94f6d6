#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "canvas/canvas.h"

namespace platform {
struct Rect;
class Window;
}  // namespace platform

namespace canvas {

// The canvas of a view. Draws into a window, or into a device context or graphics object of the
// caller; in preview mode it shows printed pages.
class KlScreenCanvas : public KlCanvas {
  KL_CLASS(44, 44)

 public:
  // 0 and −9999 are no window.
  explicit KlScreenCanvas(foundation::KlSystem* system, std::int64_t window = 0,
                          bool preview = false);
  ~KlScreenCanvas() noexcept override;

  std::int64_t getWindow() const { return window_; }
  void setWindow(std::int64_t window) { window_ = window; }

  // What the caller wants drawn on in place of the window: a device context by its handle, or the
  // graphics of another canvas. Both come back as they were.
  struct Target {
    std::int64_t context = 0;
    platform::Graphics* graphics = nullptr;
  };
  void setOutsideTarget(const Target& target);
  const Target& getOutsideTarget() const { return target_; }

  // Shows the pages of an output; a size is needed for other types than the printer.
  void setPreviewProperties(KlPrinterProperties* properties, std::int32_t outputType, SizeWd size);

  // Moves the contents of the window, and invalidates what comes into sight.
  void scrollWindowDv(int dx, int dy);

  // Inverts the pixels of what is drawn into. False when there are none.
  bool invertRectDv(const RectDv& rect);

  // Lines of one pixel, both ends included, whose colour is flipped into the pixels of the window:
  // drawn twice, they are gone. These three do nothing without a window.
  void flipLinesDv(std::span<const PointDv> points, std::int32_t color, std::uint8_t lineType);
  void flipRectDv(const RectDv& rect, std::int32_t color, std::uint8_t lineType);
  void updateWindow();  // has it paint what is invalid

  void setDeviceRect(const AreaDv& area) override;
  void invalidateRectDv(const RectDv& rect) override;
  void setAdditionalUpdateArea(foundation::KlObject* key, char axis, const RectWd& rect) override;
  void removeAdditionalUpdateArea(foundation::KlObject* key) override;
  int beginDrawing() override;
  int endDrawing() override;
  void endDocument() override;

 protected:
  void finishGeometryChange() override;
  std::int32_t pageMarginWd(Side side, bool mirrored) const override;
  void areaErased(const AreaDv& area) override;
  AreaDv mirroredArea() const override;  // a window is mirrored as a whole

 private:
  struct UpdateArea {
    foundation::Ref<foundation::KlObject> key;
    char axis;
    RectWd rect;
  };
  struct Pass;

  platform::Window* window() const;  // null when it is gone
  platform::Rect inWindow(int left, int top, int right, int bottom) const;
  void updateScale();
  platform::Graphics* openTarget(Pass& pass) const;
  platform::Graphics& openBuffer(Pass& pass, platform::Graphics& target) const;
  void copyBuffer(const Pass& pass) const;

  std::int64_t window_;
  Target target_;
  std::vector<UpdateArea> updateAreas_;
  std::unique_ptr<Pass> pass_;  // what a drawing pass needs
};

}  // namespace canvas
