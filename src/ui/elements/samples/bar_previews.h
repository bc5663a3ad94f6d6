#pragma once

#include "ui/elements/samples/preview.h"

namespace app {
class RyDateLine;
class RyLayerBase;
class RyLogicNode;
}  // namespace app

namespace ui {

// One bar, made of layers in the order of their list. Without a node it spans a few days, and its
// labels show the names of their data fields.
class RyLayerPreview final : public RyPreview {
 public:
  struct Bar {
    std::vector<const app::RyLayerBase*> layers = {};
    const app::RyLogicNode* node = nullptr;  // whose dates and data it shows
  };
  RyLayerPreview(app::RyBarChart& chart, std::function<Bar()> bar)
      : RyPreview(chart), bar_(std::move(bar)) {}

 private:
  std::optional<Picture> draw(Size pixels) override;

  std::function<Bar()> bar_;
};

// Date lines in the time that they span.
class RyDateLinePreview final : public RyPreview {
 public:
  using Lines = std::vector<const app::RyDateLine*>;
  RyDateLinePreview(app::RyBarChart& chart, std::function<Lines()> lines)
      : RyPreview(chart), lines_(std::move(lines)) {}

 private:
  std::optional<Picture> draw(Size pixels) override;

  std::function<Lines()> lines_;
};

}  // namespace ui
