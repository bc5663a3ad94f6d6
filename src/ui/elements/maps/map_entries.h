#pragma once

#include "app/appearance/maps/value_map.h"
#include "ui/elements/base/assignment_dialog.h"

namespace ui {

// An entry of a map while it is edited. Its name is the key.
class MapEntry : public app::RyAttribute {
 public:
  enum : app::Slot { kValue = 0, kLegend = 1 };
  MapEntry();
};

class MapEntries : public app::ElementHandler<MapEntry> {
 public:
  explicit MapEntries(const app::RyMapStringToString* map);  // null: none
  void writeTo(app::RyMapStringToString& map) const;
};

// What a map of that kind turns its keys into.
Columns<MapEntry> mapValueColumns(const EditContext& context, app::MapKind kind);

// The entries of one map.
class RyMapModify final : public KlBADialog {
 public:
  RyMapModify(EditContext& context, app::RyMapStringToString& map);

 private:
  Layout content() override;
  bool commit() override;

  app::RyMapStringToString& map_;
  MapEntries entries_;
  bool considersFilters_;
  RyEditorHelper list_;
  ElementPane pane_;
};

}  // namespace ui
