#include "ui/elements/maps/map_dialog.h"

#include "app/appearance/maps/map_handler.h"
#include "app/model/document/project.h"
#include "ui/controls/pickers/data_table_combo.h"

namespace ui {
namespace {

constexpr int kEntryHeading = 15349;

}  // namespace

RyMapDialog::RyMapDialog(EditContext& context, app::MapKind kind, const MapValue& present)
    : KlBADialog(context.dialog, u"Configure Mapping", DialogId::configureMapping, {.help = true}),
      editing_(context),
      kind_(kind),
      field_(present.index),
      map_(present.name),
      preview_(context, [this] { return entries_->size(); }) {
  showEntries();
}

void RyMapDialog::showEntries() {
  entries_ = std::make_unique<MapEntries>(editing_.project().getMapHandler().getMapByName(map_));
}

std::vector<Text> RyMapDialog::mapNames() const {
  std::vector<Text> names{{}};
  for (const app::RyMapStringToString& map : editing_.project().getMapHandler()) {
    if (map.getKind() == kind_) names.push_back(map.getName());
  }
  return names;
}

Layout RyMapDialog::content() {
  using In = Column<MapEntry>;
  Columns<MapEntry> columns{
      In::shown(kEntryHeading, [](MapEntry& entry) { return entry.getName(); }).width(150)};
  for (const In& column : mapValueColumns(editing_, kind_)) {
    columns.push_back(column.editableIf([](MapEntry&) { return false; }));
  }
  preview_.setColumns(bound<MapEntry>(columns, [this](int row) { return entries_->at(row); }));

  const Entries maps{[this] { return static_cast<int>(mapNames().size()); },
                     [this](int index) { return mapNames().at(index); }};
  const Value<int> map{[this] {
                         const std::vector<Text> names = mapNames();
                         return static_cast<int>(std::ranges::find(names, map_) - names.begin());
                       },
                       [this](int index) {
                         map_ = mapNames().at(index);
                         showEntries();
                       }};
  const auto administrateMaps = [this] {
    editing_.administrate(app::ElementType::map, map_);
    showEntries();
  };
  const FieldOffer fields{.exceptType = app::DataFieldType::dateTime,
                          .pseudoFields = true,
                          .sorted = true,
                          .emptyEntry = true};
  return column(form({{u"Data &field:",
                       fieldCombo(editing_.project().getDataTableHandler(), value(field_), fields)},
                      {u"Ma&p:", row(combo(maps, map).grow(), button(u"&Maps...", administrateMaps))
                                     .enabledIf([this] { return field_ >= 0; })}}),
                group(u"Preview for map entries", place(preview_).grow()).grow());
}

void RyMapDialog::refresh() {
  if (editing_.hasCommitted() && !hasApplied()) noteApplied();
  KlBADialog::refresh();
}

std::optional<MapValue> editMapReference(EditContext& context, const MapValue& present) {
  RyMapDialog dialog(context, static_cast<app::MapKind>(present.type), present);
  return dialog.doModalWithFont() ? std::optional(dialog.getMapping()) : std::nullopt;
}

}  // namespace ui
