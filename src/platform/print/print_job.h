#pragma once

#include <filesystem>
#include <memory>
#include <optional>
#include <string>

#include "platform/graphics/pdf/pdf_document.h"
#include "platform/output_file.h"
#include "platform/print/printer.h"

namespace platform {

// Prints pages as a PDF: into a file, or to the printer through the spooler's "lp". While the job
// lives, the context has a Graphics, whose coordinates start where the printer can print. A job
// that is not ended is cancelled, and leaves nothing behind. Failures throw std::system_error.
class PrintJob {
 public:
  // An empty `output` prints.
  PrintJob(PrinterContext& printer, std::u16string title, const std::filesystem::path& output = {});
  ~PrintJob();
  PrintJob(const PrintJob&) = delete;
  PrintJob& operator=(const PrintJob&) = delete;

  void startPage();
  void endPage();
  // See PdfDocument.
  void drawPart(std::string_view name, const std::function<void()>& draw) {
    document_.drawPart(name, draw);
  }
  void end();

 private:
  // A folder of this job alone, as others must not read what is printed.
  class SpoolFolder;

  void print() const;

  PrinterContext& printer_;
  std::u16string title_;
  std::unique_ptr<SpoolFolder> spool_;  // none when the job goes into a file
  OutputFile file_;
  PdfDocument document_;
};

}  // namespace platform
