/*
 * Runs whole print jobs, into a PDF file or to the spooler, and looks at the results from outside:
 * with pdfinfo and pdftotext, or through a script that stands in for lp. A job draws through its
 * PrinterContext page by page and takes effect with end(); if it is destroyed before that, no file
 * remains.
 */
#include "platform/print/print_job.h"

#include <gtest/gtest.h>
#include <stdlib.h>

#include <system_error>

#include "command_output.h"
#include "file_size_limit.h"
#include "scratch_folder.h"

namespace platform {
namespace {

// The graphics are fetched anew after startPage(), since the context has none once a job has
// ended.
void printPage(PrintJob& job, PrinterContext& printer, std::u16string_view text) {
  job.startPage();
  printer.graphics()->drawText(text, Font::make(u"Arial", 14), 0xFF000000, PointF{10, 10});
  job.endPage();
}

class PrintJobTest : public testing::Test {
 protected:
  const ScratchFolder folder;
  PrinterContext printer{{.name = u"Büro 2", .unprintableMargin = 500}, {.paper = 1, .copies = 2}};
};

TEST_F(PrintJobTest, WritesAPdfWithAllPages) {
  {
    PrintJob job(printer, u"Plan", folder / "plan.pdf");
    printPage(job, printer, u"First page");
    printPage(job, printer, u"Zweite Seite: Übergabe");
    job.end();
  }
  EXPECT_EQ(printer.graphics(), nullptr);
  const std::string file = (folder / "plan.pdf").string();
  const std::string information = outputOf("pdfinfo " + file);
  EXPECT_NE(information.find("Title:           Plan\n"), std::string::npos) << information;
  EXPECT_NE(information.find("Pages:           2\n"), std::string::npos) << information;
  // The fixture's paper 1 is Letter, 8.5 x 11 inches at 72 points each: 612 x 792.
  EXPECT_NE(information.find("612 x 792 pts"), std::string::npos) << information;
  EXPECT_EQ(outputOf("pdftotext " + file + " -"), "First page\n\n\fZweite Seite: Übergabe\n\n\f");
  EXPECT_EQ(folder.names(), std::vector<std::string>{"plan.pdf"});
}

TEST_F(PrintJobTest, LeavesNothingWhenItIsCancelledOrFails) {
  {
    PrintJob job(printer, u"Plan", folder / "plan.pdf");
    printPage(job, printer, u"First page");
  }
  EXPECT_TRUE(folder.names().empty());
  {
    // The error may come from a page or only from end(), depending on when the bytes reach the
    // disk, so both stand inside the check.
    const FileSizeLimit limit(1000);
    PrintJob job(printer, u"Plan", folder / "plan.pdf");
    EXPECT_THROW(
        {
          printPage(job, printer, u"First page");
          job.end();
        },
        std::system_error);
  }
  EXPECT_TRUE(folder.names().empty());
}

// With a program in place of the spooler's, which writes down what it is called with.
TEST_F(PrintJobTest, HandsTheFileToTheSpooler) {
  // The loop leaves the last argument, the path of the document, in "last". Its first five bytes
  // are logged while the script runs, which proves that the file was there for lp to read.
  folder.write("lp",
               "#!/bin/sh\nfor last; do printf '%s\\n' \"$last\"; done >\"$LP_LOG\"\n"
               "head -c 5 \"$last\" >>\"$LP_LOG\"\n");
  std::filesystem::permissions(folder / "lp", std::filesystem::perms::owner_all);
  std::filesystem::create_directory(folder / "spool");
  const std::string path = ::getenv("PATH");
  ::setenv("PATH", (folder.path().string() + ":" + path).c_str(), 1);
  ::setenv("LP_LOG", (folder / "log").c_str(), 1);
  ::setenv("TMPDIR", (folder / "spool").c_str(), 1);

  // Quotes, a semicolon, a dollar sign and backticks have to arrive unchanged as one argument,
  // which they would not if a shell read the command.
  const std::u16string title = u"Plan \"A\"; rm -rf '$HOME' `id`";
  PrintJob job(printer, title);
  printPage(job, printer, u"Page");
  job.end();
  const std::string log = folder.read("log");
  EXPECT_TRUE(
      log.starts_with("-d\nBüro 2\n-t\nPlan \"A\"; rm -rf '$HOME' `id`\n-n\n2\n"
                      "-o\nmedia=Letter\n" +
                      (folder / "spool").string()))
      << log;
  EXPECT_TRUE(log.ends_with("/document.pdf\n%PDF-")) << log;

  // An exit status other than 0 must reach the caller as an exception from end().
  folder.write("lp", "#!/bin/sh\nexit 1\n");
  {
    PrintJob refused(printer, title);
    printPage(refused, printer, u"Page");
    EXPECT_THROW(refused.end(), std::system_error);
  }
  ::setenv("PATH", path.c_str(), 1);
  ::unsetenv("TMPDIR");
}

}  // namespace
}  // namespace platform
