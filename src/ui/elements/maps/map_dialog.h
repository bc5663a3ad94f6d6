#pragma once

#include "ui/elements/maps/map_entries.h"

namespace ui {

// From which data field a property comes, and through which map.
class RyMapDialog final : public KlBADialog {
 public:
  RyMapDialog(EditContext& context, app::MapKind kind, const MapValue& present);

  MapValue getMapping() const {
    return {field_, field_ < 0 ? Text() : map_, static_cast<int>(kind_)};
  }

 private:
  Layout content() override;
  void refresh() override;
  std::vector<Text> mapNames() const;  // the first is empty
  void showEntries();

  EditContext& editing_;
  app::MapKind kind_;
  int field_;
  Text map_;
  std::unique_ptr<MapEntries> entries_;
  RyAssignmentDialogGridCtrl preview_;
};

// For RyGridCtrl::editMap and HighlightDialog::editMapping. Nothing after Cancel.
std::optional<MapValue> editMapReference(EditContext& context, const MapValue& present);

}  // namespace ui
