#pragma once

#include "app/print/chart_printer.h"
#include "ui/controls/dialog/dialog.h"
#include "ui/print/print_texts.h"

namespace ui {

using vocabulary::ChartAttr;
using vocabulary::PageLayoutAttr;

// What the dialogs of one print action work on. The chart has the page layout meanwhile.
struct PrintSession {
  const DialogContext& dialogs;
  app::QuoPrintControl& printer;
  wrapper::GfChart& chart;
  const app::PrintDialogContext& host;

  wrapper::GfPageLayout& layout() const { return printer.pageLayout(); }
  app::PrintSettings& settings() const { return printer.control().settings(); }
  // The application's own, or else the built-in one.
  Text text(const SuppliedText& text) const;

  // Titles and legend follow a layout that has changed.
  void refreshLayout() const;
  // A count or the zoom of the pages; 0 while the layout can't be printed.
  int measure(const ChartAttr::Get<int>& what) const;
};

// A dialog of a print action: it has that action's texts and help.
class PrintSessionDialog : public KlBADialog {
 protected:
  PrintSessionDialog(const PrintSession& session, TextView caption, DialogId id)
      : KlBADialog(session.dialogs, caption, id), session_(session) {}

  Text textOf(const SuppliedText& text) const { return session_.text(text); }
  std::vector<Layout> buttons() override;
  bool keyDown(const Input& input) override;

  const PrintSession& session_;
};

}  // namespace ui
