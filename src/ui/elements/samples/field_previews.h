#pragma once

#include "ui/elements/samples/preview.h"

namespace app {
class RyFormat;
class RyLayerBase;
class RyObjectContainer;
enum class FieldPosition;
}  // namespace app

namespace ui {

// A format, with the names of its data fields in the place of data. Its parts are the fields.
class RyFormatPreview final : public RyPreview {
 public:
  struct Use {
    const app::RyFormat* format = nullptr;    // null for none
    const app::RyLayerBase* layer = nullptr;  // whose label it is
    bool numbersFields = false;               // in the place of their names
  };
  RyFormatPreview(app::RyBarChart& chart, std::function<Use()> use)
      : RyPreview(chart), use_(std::move(use)) {}

  // A right click near a side of a field selects that, and inserts another one there if the side is
  // offered.
  std::function<bool(app::FieldPosition side)> offersInsertion = {};
  std::function<void(app::FieldPosition side)> onInsert = {};

  void rightClick(const Input& input) override;
  ToolTip toolTipAt(Point point) override;

 private:
  std::optional<app::FieldPosition> sideAt(Point point) const;
  std::optional<Picture> draw(Size pixels) override;
  Picture drawLabel(Size pixels, const Use& use) const;
  Picture drawBox(Size pixels, const Use& use) const;

  std::function<Use()> use_;
};

// A box with its texts. Its parts are the fields.
class RyObjectContainerPreview final : public RyPreview {
 public:
  using Box = std::function<const app::RyObjectContainer*()>;  // null for none
  RyObjectContainerPreview(app::RyBarChart& chart, Box box)
      : RyPreview(chart), box_(std::move(box)) {}

 private:
  std::optional<Picture> draw(Size pixels) override;

  Box box_;
};

}  // namespace ui
