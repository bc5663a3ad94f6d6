#pragma once

#include <memory>

#include "app/views/world/additional_view.h"

namespace app {

// The legend of the bars. Until somebody gives it a size, it has that of its contents; in a smaller
// one they shrink.
class RyLegendView final : public RyAdditionalView {
 public:
  explicit RyLegendView(RyBarView& view);
  ~RyLegendView() override;

 private:
  class Sheet;

  Text getTitle() const override;
  PixelSize getWantedSize() override;
  void arrangeContents() override;
  void paintContents(platform::Graphics& graphics) override;

  std::unique_ptr<Sheet> sheet_;
};

}  // namespace app
