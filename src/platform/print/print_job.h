#pragma once

#include <filesystem>
#include <memory>
#include <string>

#include "platform/graphics/pdf_document.h"
#include "platform/output_file.h"
#include "platform/print/printer.h"

namespace platform {

// Prints pages as a PDF: into a file, or to the printer through the spooler's "lp". Between
// construction and end the context has a Graphics. A job that is not ended is cancelled, and leaves
// nothing behind. Failures throw std::system_error.
class PrintJob {
 public:
  // An empty `output` prints.
  PrintJob(PrinterContext& printer, std::u16string title, const std::filesystem::path& output);
  ~PrintJob();
  PrintJob(const PrintJob&) = delete;
  PrintJob& operator=(const PrintJob&) = delete;

  void startPage();
  void endPage();
  void end();

 private:
  PrinterContext& printer_;
  std::u16string title_;
  std::filesystem::path spooled_;  // the temporary file on its way to "lp"
  std::unique_ptr<OutputFile> file_;
  std::unique_ptr<PdfDocument> document_;
};

}  // namespace platform
