/*
 * Describes box and line formats to the element dialogs through one shared function, in which the
 * type alone decides how the editor and the preview differ.
 */
#include "ui/elements/formats/formats.h"

#include "ui/elements/base/assignment_dialog.h"
#include "ui/elements/formats/format_dialog.h"

namespace ui {
namespace {

using app::RyFormat;

ElementKind formatsOf(app::ElementType type) {
  ElementKind kind{.type = type, .leastCount = 1};
  kind.edit = [type](RyEditorHelper& list, app::RyAttribute& copy) {
    return RyFormatModify(list.context(), static_cast<RyFormat&>(copy), {type}).edit();
  };
  kind.sample = [type](ElementPane& pane) {
    // The preview gets a function instead of a format, so that asking again yields the row that is
    // current then. The pane has to outlive it.
    return std::make_shared<RyFormatPreview>(pane.list().context().chart, [type, &pane] {
      return RyFormatPreview::Use{.format = static_cast<const RyFormat*>(pane.getCurrent()),
                                  .numbersFields = type == app::ElementType::boxFormat};
    });
  };
  return kind;
}

}  // namespace

ElementKind boxFormats() { return formatsOf(app::ElementType::boxFormat); }
ElementKind lineFormats() { return formatsOf(app::ElementType::lineFormat); }

}  // namespace ui
