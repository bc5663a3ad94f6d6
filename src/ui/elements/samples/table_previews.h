#pragma once

#include "ui/elements/samples/preview.h"

namespace app {
class RyAppearance;
class RyTable;
}  // namespace app

namespace ui {

// The kinds of rows of a table, one below the other. They are its parts. As many as there is room
// for are shown, the selected one among them.
class RyTableAppearancePreview : public RyPreview {
 public:
  using Rows = std::vector<const app::RyAppearance*>;  // that of the caption comes first
  RyTableAppearancePreview(app::RyBarChart& chart, std::function<Rows()> rows)
      : RyPreview(chart), rows_(std::move(rows)) {}

 private:
  std::optional<Picture> draw(Size pixels) override;

  std::function<Rows()> rows_;
};

// Those of one table; null for none.
class RyTablePreview final : public RyTableAppearancePreview {
 public:
  RyTablePreview(app::RyBarChart& chart, std::function<const app::RyTable*()> table);
  ~RyTablePreview() override;

 private:
  std::vector<std::unique_ptr<app::RyAppearance>> samples_;
};

}  // namespace ui
