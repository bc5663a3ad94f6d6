#pragma once

#include <exception>

#include "ui/print/print_session.h"

namespace ui {

// Tells which page is being printed or exported, and has the button to stop that. The host can draw
// it between two pages; nobody waits for input.
class PrintProgress final : public Dialog {
 public:
  explicit PrintProgress(const PrintSession& session);

  // Runs a print, and answers its result. Without the option there is no window.
  int runDuring(const std::function<int()>& print);

  // While pages are printed, painting the chart costs as much as beginning anew.
  static bool isOpenOn(const Desktop& desktop);

 private:
  static int32_t beforePage(int32_t page, int32_t pages, int64_t progress);
  void tell(int page, int pages);

  Layout content() override;
  std::vector<Layout> buttons() override;

  const PrintSession& session_;
  Text text_;
  Desktop::Clock::time_point nextPoll_{};
  std::exception_ptr failure_;  // of the host; it must not travel through the engine
};

}  // namespace ui
