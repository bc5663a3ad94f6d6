#pragma once

#include <optional>
#include <vector>

#include "platform/print/printer.h"
#include "platform/ui/controls/desktop.h"

namespace controls {

struct PageRange {
  int first;  // from 1
  int last;
  bool operator==(const PageRange&) const = default;
};

// Between ranges and a text such as "1-3, 7". Nothing for another text, or a page that isn't there.
std::optional<std::vector<PageRange>> readPageRanges(TextView text, int pageCount);
Text writePageRanges(const std::vector<PageRange>& ranges);

// What the user chooses in the print dialog.
struct PrintChoice {
  enum class Scope { all, pages, currentPage, selection };

  Text printer = {};  // an unknown one stands for the default printer
  platform::DeviceSettings settings = {};
  Scope scope = Scope::all;
  std::vector<PageRange> pages = {};
};

struct PrintOffer {
  int pageCount = 0;  // with 0 it only sets the printer up
  int mostRanges = 10;
  bool currentPage = false;
  bool selection = false;
};

// The answer has all its settings. Without a printer it says so, and answers nothing.
std::optional<PrintChoice> choosePrinter(Desktop& desktop, const platform::Printers& printers,
                                         const PrintOffer& offer, PrintChoice choice);

}  // namespace controls
