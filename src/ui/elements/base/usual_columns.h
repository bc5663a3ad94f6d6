#pragma once

#include "ui/elements/base/editor_helper.h"

// Columns that several kinds have.
namespace ui {

Column<app::RyAttribute> nameColumn(RyEditorHelper& list);
Column<app::RyAttribute> indexColumn(RyEditorHelper& list);  // counts from 0

// The subtype of elements. It can't be changed while others use the element, and only after a
// question where that loses its settings.
struct TypeChange {
  std::function<bool(app::RyAttribute&)> losesSettings = {};  // never, without one
  std::function<void(app::RyAttribute&)> afterwards = {};
};
Column<app::RyAttribute> typeColumn(RyEditorHelper& list, Choices<int> types,
                                    TypeChange change = {});

// The name of an element of another kind, or none, with a button that administers those.
Column<app::RyAttribute> referenceColumn(RyEditorHelper& list, TextView heading,
                                         app::ElementType type, SlotItem at);
Column<app::RyAttribute> updateBehaviorColumn(RyEditorHelper& list, SlotItem at);

// The name of one of these filters, with a button that administers all. New ones are for records of
// that table.
template <class Row>
Column<Row> filterColumn(EditContext& context,
                         std::type_identity_t<std::function<Value<Text>(Row&)>> name,
                         const Choices<Text>& filters,
                         app::TableKind table = app::TableKind::mainData) {
  return Column<Row>::choice(u"Filter", name, filters)
      .button(context.chooser<Row>(app::ElementType::filter, name, filters, int(table)));
}

// Whether the element is local, or kept as a template too.
Column<app::RyAttribute> storageColumn(RyEditorHelper& list);

}  // namespace ui
