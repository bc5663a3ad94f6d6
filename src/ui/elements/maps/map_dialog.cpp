/*
 * Lets the user choose the data field and the map that supply a property, above a read-only
 * preview of the map's entries. The choice stays in the dialog's members until the caller fetches
 * it with getMapping, so Cancel leaves the property as it was. The preview shows a copy of the
 * entries, which showEntries has to rebuild whenever the map's name or content may have changed.
 */
#include "ui/elements/maps/map_dialog.h"

#include "app/appearance/maps/map_handler.h"
#include "app/model/document/project.h"
#include "ui/controls/pickers/data_table_combo.h"

namespace ui {

RyMapDialog::RyMapDialog(EditContext& context, app::MapKind kind, const MapValue& present)
    : KlBADialog(context.dialog, u"Configure Mapping", DialogId::configureMapping, {.help = true}),
      editing_(context),
      kind_(kind),
      field_(present.index),
      map_(present.name),
      preview_(context, [this] { return entries_->size(); }) {
  // Until here entries_ is null, while the preview's size function dereferences it. The entries
  // must exist before the grid first asks for its size.
  showEntries();
}

void RyMapDialog::showEntries() {
  entries_ = std::make_unique<MapEntries>(editing_.project().getMapHandler().getMapByName(map_));
}

std::vector<Text> RyMapDialog::mapNames() const {
  // The empty first name makes index 0 of the combo box stand for no map.
  std::vector<Text> names{{}};
  for (const app::RyMapStringToString& map : editing_.project().getMapHandler()) {
    if (map.getKind() == kind_) names.push_back(map.getName());
  }
  return names;
}

// A map of another kind can't be chosen there, and one that has gone is none.
void RyMapDialog::administrateMaps() {
  const std::optional<Text> chosen = editing_.administrate(app::ElementType::map, map_);
  // Gathered after the administration, which can have added, renamed or removed maps.
  const std::vector<Text> names = mapNames();
  const auto isOffered = [&names](const Text& name) { return std::ranges::count(names, name) > 0; };
  if (chosen && isOffered(*chosen)) map_ = *chosen;
  // Tested even when nothing was chosen, because the present map may be the one that was removed.
  if (!isOffered(map_)) map_.clear();
  // Needed even when the name is the same, as the entries behind it may have been edited.
  showEntries();
}

Layout RyMapDialog::content() {
  using In = Column<MapEntry>;
  Columns<MapEntry> columns{
      In::shown(u"Data field entry", [](MapEntry& entry) { return entry.getName(); }).width(150)};
  // These columns also serve the editor of a map, where they can be edited, so each one is locked
  // for the preview.
  for (const In& column : mapValueColumns(editing_, kind_)) {
    columns.push_back(column.editableIf([](MapEntry&) { return false; }));
  }
  preview_.setColumns(bound<MapEntry>(columns, [this](int row) { return entries_->at(row); }));

  const Entries maps{[this] { return static_cast<int>(mapNames().size()); },
                     [this](int index) { return mapNames().at(index); }};
  // The index counts in mapNames(), which is gathered anew for each call. A name that isn't in it
  // gives the index behind the last one.
  const Value<int> map{[this] {
                         const std::vector<Text> names = mapNames();
                         return static_cast<int>(std::ranges::find(names, map_) - names.begin());
                       },
                       [this](int index) {
                         map_ = mapNames().at(index);
                         showEntries();
                       }};
  const FieldOffer fields{.exceptType = app::DataFieldType::dateTime,
                          .pseudoFields = true,
                          .sorted = true,
                          .emptyEntry = true};
  // Without a field, the map can't be chosen and getMapping returns an empty name. map_ keeps its
  // name meanwhile, so it is back as soon as a field is chosen again.
  return column(
      form({{u"Data &field:",
             fieldCombo(editing_.project().getDataTableHandler(), value(field_), fields)},
            {u"Ma&p:", row(combo(maps, map).grow().enabledIf([this] { return field_ >= 0; }),
                           button(u"&Maps...", [this] { administrateMaps(); }))}}),
      group(u"Preview for map entries", place(preview_).grow()).grow());
}

void RyMapDialog::refresh() {
  if (editing_.hasCommitted() && !hasApplied()) noteApplied();
  KlBADialog::refresh();
}

std::optional<MapValue> editMapReference(EditContext& context, const MapValue& present) {
  // The type in the given value must be the number of a map kind; getMapping returns it unchanged.
  RyMapDialog dialog(context, static_cast<app::MapKind>(present.type), present);
  return dialog.doModalWithFont() ? std::optional(dialog.getMapping()) : std::nullopt;
}

decltype(HighlightDialog::editMapping) mappingEditor(EditContext& context) {
  return [&context](app::RyHighlight& highlight, const HighlightDialog::Mapping& at) {
    // It is a copy itself, which uses maps too.
    const EditContext::EditedCopy editing(context, highlight, highlight);
    // The qualification is needed: within its own initializer, the plain name would already mean
    // the variable.
    const Value<MapValue> mapping = ui::mapping(at.field, at.map, at.kind)(highlight);
    if (const auto changed = editMapReference(context, mapping.get())) mapping.set(*changed);
  };
}

}  // namespace ui
