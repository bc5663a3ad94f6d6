#pragma once

#include "ui/print/page_setup_dialog.h"
#include "ui/print/preview_pages.h"

namespace ui {

// Shows the pages as they would be printed, and leads to the page setup, the printer and the
// export. It is as large as the desktop, and goes on taking input while its page setup is open.
class PreviewDialog final : public PrintSessionDialog {
 public:
  explicit PreviewDialog(const PrintSession& session);

  bool hasPrinted() const { return printed_; }
  Size naturalSize() const override;

 private:
  Layout content() override;
  std::vector<Layout> buttons() override { return {}; }
  void refresh() override;
  bool keyDown(const Input& input) override;
  bool keyUp(const Input& input) override;
  bool wheel(const Input& input) override;

  Layout buttonRow();
  Layout zoomBox();
  Text zoomText() const;
  void takeZoom(const Text& typed);
  Text selectionText();
  Text countText();
  const SuppliedText& printCaption();

  void showProgress(bool shows);
  void toggleOverview();
  bool canSetUpPages() const;
  void openPageSetup();
  void layoutChanged();
  void print();
  void printOnPaper();

  PreviewPages pages_;
  std::optional<PageSetupDialog> pageSetup_;  // it keeps its place while it is closed
  std::vector<Text> zoomItems_;               // the first one fits the window
  Control* toggleButton_ = nullptr;
  Control* printButton_ = nullptr;
  Modifiers held_;
  std::optional<app::Restore<bool>> hidesProgress_;
  bool printed_ = false;
};

}  // namespace ui
