#include "control/base/element.h"
#include "control/dialogs/dialog_host.h"
#include "ui/elements/show_dialog.h"

namespace gantt::detail {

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

}  // namespace gantt::detail
