/*
 * Fetches texts, refreshes the layout and measures pages for the dialogs of a print action, and
 * gives those dialogs their OK and Cancel buttons and F1 help.
 */
#include "ui/print/print_session.h"

namespace ui {

Text PrintSession::text(const SuppliedText& text) const {
  Text shown(text.builtIn);
  if (host.supplyText) host.supplyText(text.number, shown);
  return shown;
}

void PrintSession::refreshLayout() const {
  const wrapper::QuietErrors quiet(*chart.getClient());
  printer.refreshLayout();
}

int PrintSession::measure(const ChartAttr::Get<int>& what) const {
  const wrapper::QuietErrors quiet(*chart.getClient());
  // Negative answers become 0 too, so callers have just one value to test.
  return std::max(chart.get(what), 0);
}

std::vector<Layout> PrintSessionDialog::buttons() {
  return {okButton(textOf(PrintText::ok)), cancelButton(textOf(PrintText::cancel))};
}

bool PrintSessionDialog::keyDown(const Input& input) {
  if (input.key != Key::f1) return Dialog::keyDown(input);
  const auto& showHelp = session_.host.showHelp;
  if (showHelp && !session_.settings().integrationMode) showHelp(static_cast<int>(id()));
  // F1 counts as handled even when no help is shown.
  return true;
}

}  // namespace ui
