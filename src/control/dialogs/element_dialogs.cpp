/*
 * Opens the dialogs for lists of elements, box containers and time scales. All go through
 * runDialog and change nothing without an input source.
 */
#include "app/appearance/boxes/object_container.h"
#include "control/base/bar_control.h"
#include "control/base/element.h"
#include "control/dialogs/dialog_host.h"
#include "ui/elements/base/edit_context.h"
#include "ui/elements/boxes/box_dialog.h"
#include "ui/elements/show_dialog.h"

namespace gantt::detail {

// Comes from outside with a handle, so it enters through call() and ends loading itself before the
// dialog opens.
bool administer(const Handle& elements) {
  return call(elements, [](ElementList& list) {
    const ElementType type = list.object().getElementType();
    list.control().endLoading();
    return runDialog(list.control(),
                     [&](ActXBaseControl& control, const ui::DialogContext& context) {
                       return ui::showDialog(context, control.chart(), {type}).changed;
                     });
  });
}

// The dialog works on the caller's copy, which is to be taken over only if this answers true.
bool ActXBarControl::editObjectContainer(RyObjectContainer& copy) {
  return runDialog(control_, [&](ActXBaseControl& control, const ui::DialogContext& dialog) {
    ui::EditContext context(dialog, control.chart());
    return ui::RyObjectContainerModify(context, copy).doModalWithFont();
  });
}

void ActXBarControl::editTimeScales() {
  runDialog(control_, [](ActXBaseControl& control, const ui::DialogContext& dialog) {
    return ui::showDialog(dialog, control.chart(), {ElementType::timeScale}).changed;
  });
}

}  // namespace gantt::detail
