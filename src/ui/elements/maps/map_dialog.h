#pragma once

#include "ui/controls/samples/highlight_dialogs.h"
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
  bool isModified() const override { return !(getMapping() == former_); }
  void refresh() override;
  std::vector<Text> mapNames() const;  // the first is empty
  void showEntries();
  void administrateMaps();

  EditContext& editing_;
  app::MapKind kind_;
  int field_;
  Text map_;
  MapValue former_ = getMapping();
  std::unique_ptr<MapEntries> entries_;
  RyAssignmentDialogGridCtrl preview_;
};

// For RyGridCtrl::editMap. Nothing after Cancel.
std::optional<MapValue> editMapReference(EditContext& context, const MapValue& present);
// The same for the dialog of a line or a pattern.
decltype(HighlightDialog::editMapping) mappingEditor(EditContext& context);

}  // namespace ui
