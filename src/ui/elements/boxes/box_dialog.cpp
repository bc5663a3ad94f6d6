/*
 * Lets the user fill the fields of one box in a grid, with a preview beside it. The constructor
 * makes one entry for each field of the box's format, and content() then builds columns that read
 * and write the box's texts directly through these entries. Grid and preview share one selection:
 * the preview asks the grid for its row, and a click in the preview moves the grid's cell.
 */
#include "ui/elements/boxes/box_dialog.h"

#include "app/appearance/boxes/box_handler.h"
#include "app/appearance/formats/format.h"
#include "app/base/texts/number_text.h"
#include "app/base/texts/resource_text.h"
#include "app/data/interface.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/document/project.h"
#include "ui/controls/pickers/graphics_file.h"
#include "ui/elements/base/edit_context.h"

namespace ui {
namespace {

enum DialogText {
  kText = 11066,
  kGraphics = 11067,
};

// Such as " &[Current page]".
Choices<Text> placeholders(const app::RyInterface& interface) {
  Choices<Text>::List all;
  for (const auto& one : interface.getPlaceholderList()) {
    all.push_back({one->getName(), one->getName()});
  }
  return all;
}

}  // namespace

RyObjectContainerModify::RyObjectContainerModify(EditContext& context, app::RyObjectContainer& box)
    : KlBADialog(context.dialog, app::formatText(u"Edit Box \"%s\"", {box.getName()}),
                 DialogId::editBox, {.help = true}),
      editing_(context),
      grid_(context, [this] { return static_cast<int>(fields_.size()); }),
      preview_(context.chart, [&box] { return &box; }) {
  const app::RyObjectContainerHandler& boxes = context.project().getObjectContainerHandler();
  const app::RyFormat* const format = boxes.getRyFormatForRyObjectContainer(box);
  // A box without a format gets no fields, so the grid is empty. The grid was built before this
  // loop, but counts the entries when asked. The values made later refer to entries in the vector,
  // so it must not grow afterwards.
  for (int number = 0; format && number < format->getNoOfFields(); ++number) {
    fields_.push_back({box, number, format->getFieldType(number) == app::FormatFieldType::symbol});
  }
}

// The name is worked out once and copied into both functions, while the field is held by reference
// and must stay where it is.
Value<Text> RyObjectContainerModify::contentsOf(Field& field) {
  const Text name = app::getFieldNameByIndex(field.number);
  return {[&field, name] { return field.box.texts().getText(name); },
          [&field, name](const Text& to) { field.box.texts().setText(name, to); }};
}

Layout RyObjectContainerModify::content() {
  using In = Column<Field>;
  // Takes any typed text as it stands, so the contents are not limited to the placeholders.
  const auto asTyped = [](const Text& typed) -> std::variant<CellContent, Text> {
    return CellContent(typed);
  };
  const auto isPicture = [](Field& field) { return field.isPicture; };
  const auto chooseFile = [this](Field& field) {
    return chooseGraphicsFile(editing_.dialog, contentsOf(field));
  };
  // Fields are numbered from 0 but shown from 1. Only picture fields check typed text and have a
  // button for choosing a file.
  grid_.setColumns(bound<Field>(
      {In::shown(u"Field", [](Field& field) { return app::toText(field.number + 1); }),
       In::shown(
           u"Field type",
           [](Field& field) { return Text(app::loadString(field.isPicture ? kGraphics : kText)); })
           .width(80),
       In::choice(u"Contents", contentsOf, placeholders(editing_.chart.getInterface()))
           .typedBy(asTyped)
           .refusing([this](Field& field, const Text& typed) {
             return field.isPicture ? reasonAgainstPicture(editing_.dialog, typed) : Refusal();
           })
           .buttonIf(isPicture, chooseFile)
           .takesRest()},
      [this](int row) { return row < std::ssize(fields_) ? &fields_[row] : nullptr; }));

  preview_.selected = [this] { return grid_.getCurrentRow(); };
  // Its format may have got another field since the dialog has opened.
  preview_.onSelect = [this](int field) {
    // The current column is kept, with a negative one raised to 0, so that a click in the preview
    // changes only the row.
    const CellPosition cell{std::max(grid_.getCurrentColumn(), 0), field};
    if (grid_.isValidCell(cell)) grid_.setCurrentCell(cell);
  };
  return column(group(u"Field contents", place(grid_).grow()).grow(),
                group(u"Preview", place(preview_)));
}

}  // namespace ui
