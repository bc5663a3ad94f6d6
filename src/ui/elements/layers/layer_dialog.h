#pragma once

#include "app/appearance/layers/layer.h"
#include "ui/controls/pickers/data_table_combo.h"
#include "ui/controls/samples/sample_combos.h"
#include "ui/elements/base/edit_context.h"
#include "ui/elements/samples/bar_previews.h"

namespace ui {

// Edits one layer, which is its caller's copy: its shape and look, the dates that it spans, its
// label, and how the mouse takes hold of it.
class RyLayerModify final : public KlBADialog {
 public:
  // The overlap layer shows where bars overlap. It has no dates, label or handles of its own.
  RyLayerModify(EditContext& context, app::RyLayerBase& layer, bool isOverlapLayer);

  // True when the user has confirmed it.
  bool edit() { return doModalWithFont(); }

 private:
  // What a symbol does not have. It comes back with the bar.
  struct BarSettings {
    bool hasFixedHeight;
    bool hasFixedWidth;
    app::RyHotRegionType sizing;
  };

  Layout content() override;
  Layout shapes();
  Layout looks();
  Layout dates();
  Layout label();
  Layout handles();

  bool isSymbol() const { return layer_.getLayerType() == app::LayerKind::symbol; }
  bool showsFile() const { return isSymbol() && layer_.getSymbolType() == app::kGraphicsSymbol; }
  Value<LayerForm> form();
  void becomeSymbol(bool isSymbol);
  // Of the two that can end a bar, one is always there.
  Value<int> endField(app::Slot slot, app::Slot other, int usualOther);
  void editLine();
  void editFormat();
  Layout mapped(Layout field, app::RyAttribute& owner, app::Slot dataField, app::Slot map,
                app::MapKind kind);

  EditContext& editing_;
  app::RyLayerBase& layer_;
  const bool isOverlapLayer_;
  std::optional<BarSettings> asBar_;
  bool sizedAtEnd_ = false;  // before it showed what is done
  RyLayerPainter painter_;
  RyLayerPreview preview_;
};

}  // namespace ui
