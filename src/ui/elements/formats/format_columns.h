#pragma once

#include "app/elements/highlight.h"
#include "ui/elements/base/columns.h"
#include "ui/elements/formats/edited_format.h"

namespace ui {

class EditContext;

// One row of the format dialog.
struct FormatField {
  EditedFormat& owner;
  int number;
  app::RyHighlight fill{};  // serves the pattern dialog

  app::RyFormat& format() { return owner.format(); }
  app::FormatFieldType type() { return format().getFieldType(number); }
};

// What can be edited about the fields of such a format.
Columns<FormatField> formatColumns(EditContext& context, const EditedFormat& format);

}  // namespace ui
