#pragma once

#include <optional>

#include "app/settings/interaction/additional_views.h"
#include "app/views/pane_layout.h"
#include "platform/graphics/geometry.h"

namespace platform {
class Graphics;
}

namespace app {

class RyBarChart;
class RyBarView;

// A second view in the chart's picture. It lies beside the panes, over them or in a window, as its
// settings say.
class RyAdditionalView {
 public:
  RyAdditionalView(RyBarView& view, AdditionalViewType type) : view_(view), type_(type) {}
  virtual ~RyAdditionalView() = default;

  AdditionalViewType getType() const { return type_; }
  static RyAdditionalViewData& settingsOf(RyBarChart& chart, AdditionalViewType type);
  RyAdditionalViewData& settings() const;
  bool isFloating() const { return settings().getWindowMode() == AdditionalViewMode::floating; }
  std::optional<Docking> getDocking();
  // For each layout of the panes, which have left it that room if it is docked.
  void arrange(const PixelArea& docked);

  // Its places in the view's picture.
  const PixelArea& getWindow() const { return window_; }  // all of it
  const PixelArea& getArea() const { return area_; }      // where its contents are to be seen
  void moveWindow(const PixelArea& window);               // while it floats; the settings keep it
  PixelArea getCaptionArea() const;                       // empty unless it floats
  PixelArea getCloseBox() const;                          // at the end of the caption

  void paint(platform::Graphics& graphics);

 protected:
  virtual Text getTitle() const = 0;
  virtual PixelSize getWantedSize();  // of the area
  virtual void arrangeContents() = 0;
  virtual void paintContents(platform::Graphics& graphics) = 0;

  RyBarView& view_;
  PixelArea area_;

 private:
  void placeWindow(const PixelArea& docked);
  int getHeightOfEarlierOnes();
  void paintWindow(platform::Graphics& graphics) const;

  AdditionalViewType type_;
  PixelArea window_;
  std::optional<int> roomAbove_;  // until it is moved
};

platform::RectF toRectF(const PixelArea& area);

}  // namespace app
