/*
 * Keeps a dialog with the current page open while the chart is printed or exported, and lets the
 * user cancel. runDuring() hooks beforePage() into the client; from there tell() renews the text
 * and handles waiting input.
 */
#include "ui/print/print_progress.h"

#include "app/base/texts/path_text.h"
#include "platform/ui/controls/label.h"
#include "vocabulary/client.h"
#include "wrapper/core/client.h"
#include "wrapper/core/put_back.h"

namespace ui {

using vocabulary::ClientAttr;

PrintProgress::PrintProgress(const PrintSession& session)
    : Dialog(session.dialogs.desktop, session.host.caption), session_(session) {}

bool PrintProgress::isOpenOn(const Desktop& desktop) {
  // Only the last window in the list counts, and an empty list has none to look at.
  return !desktop.windows().empty() &&
         dynamic_cast<const PrintProgress*>(desktop.windows().back()) != nullptr;
}

int PrintProgress::runDuring(const std::function<int()>& print) {
  if (!session_.settings().showsProgress) return print();
  wrapper::GfClient& client = *session_.chart.getClient();
  client.set(ClientAttr::cancelPageCallback, reinterpret_cast<int64_t>(&beforePage));
  client.set(ClientAttr::cancelPageData, reinterpret_cast<int64_t>(this));
  // The client holds a bare pointer to this dialog, so the callback is removed however the method
  // is left, by an exception too.
  const app::OnExit restore(
      [&] { wrapper::putBack([&] { client.set(ClientAttr::cancelPageCallback, int64_t{0}); }); });
  int result = 0;
  runMeanwhile([&] { result = print(); });
  // What beforePage() caught is thrown on here, once the output has come back.
  if (failure_) std::rethrow_exception(failure_);
  return result;
}

// Not 0 stops the output. The page is 0 at its start and at its end.
int32_t PrintProgress::beforePage(int32_t page, int32_t pages, int64_t progress) {
  auto& self = *reinterpret_cast<PrintProgress*>(progress);
  if (page == 0) return 0;
  try {
    self.tell(page, pages);
  } catch (...) {
    // An exception must not pass through the client that calls this, so it is kept, and the answer
    // stops the output.
    self.failure_ = std::current_exception();
  }
  return self.hasEnded() || self.failure_;
}

void PrintProgress::tell(int page, int pages) {
  constexpr std::chrono::milliseconds kBetweenPictures{100};
  const Desktop::Clock::time_point now = home().now();
  // Pages that follow too quickly return at once, without new text or a look at the input.
  if (now < nextPoll_) return;
  const bool prints = session_.printer.goesToPrinter();
  const Text file = session_.layout().get(PageLayoutAttr::outputFile);
  text_ = fillPlaces(session_.text(prints ? PrintText::printingPage : PrintText::exportingPage),
                     {digitsOf(page), digitsOf(pages)}) +
          u'\n' +
          (file.empty() ? session_.layout().get(PageLayoutAttr::printerName)
                        : app::fromPath(app::toPath(file).filename()));
  const auto returnToPaper = session_.host.keepEndOfScale();
  home().update();
  // A press on Cancel gets through here, and beforePage() then finds the dialog ended.
  home().poll();
  returnToPaper();
  // The pause counts from the end of the update: one that starts at 0 and takes 30 ms allows the
  // next at 130 ms.
  nextPoll_ = home().now() + kBetweenPictures;
}

Layout PrintProgress::content() {
  // The label asks for the text through a function, so it can follow what tell() writes.
  return label([this] { return text_; });
}

std::vector<Layout> PrintProgress::buttons() {
  return {cancelButton(session_.text(PrintText::cancel))};
}

}  // namespace ui
