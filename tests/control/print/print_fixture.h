/*
 * Builds a filled chart whose printing can be observed from outside: a scratch folder holds the
 * list of printers, and an "lp" script found first on PATH logs its arguments there. Tests change
 * the chart or its printer, then read the result through pages() as text or picturesOfPages() as
 * images, both of which print to the same PDF. The environment is changed only while a fixture
 * lives.
 */
#pragma once

#include <gtest/gtest.h>
#include <stdlib.h>

#include <cstdio>
#include <optional>
#include <vector>

#include "support/control/plans.h"

namespace gantt {

// Gives a variable of the environment a value for a scope.
class Variable {
 public:
  Variable(const char* name, const std::string& value) : name_(name) {
    // Copied, because setenv may invalidate what getenv pointed to.
    if (const char* const former = ::getenv(name)) former_ = former;
    ::setenv(name, value.c_str(), 1);
  }
  ~Variable() { former_ ? ::setenv(name_, former_->c_str(), 1) : ::unsetenv(name_); }
  Variable(const Variable&) = delete;

 private:
  const char* name_;
  std::optional<std::string> former_;
};

inline std::string outputOf(const std::string& command) {
  std::string output;
  FILE* const pipe = ::popen(command.c_str(), "r");
  // The byte is an int so that 0xFF in a picture differs from EOF.
  for (int byte; (byte = std::fgetc(pipe)) != EOF;) output += static_cast<char>(byte);
  ::pclose(pipe);
  return output;
}

inline bool contains(const std::string& text, const std::string& part) {
  return text.find(part) != text.npos;
}

// 90 rows over 60 days, the printers "Office" and "Plotter", and an "lp" that notes its arguments.
struct PrintedPlan : testing::Test {
  PrintedPlan() {
    support::writeBytes(folder / "printers", "[Office]\n[Plotter]\npaper = A3\nmargin = 4.2\n");
    setSpooler("echo \"$@\" >>" + folder / "spooled");
    fill(chart);
    chart.YcErrorOccurred([this](auto& event) { errors.push_back(event.Text); });
  }

  static void fill(YcGantt& plan) {
    using support::march;
    plan.SetVisibleProjectStart(march(1));
    plan.SetVisibleProjectEnd(march(61));
    for (int row = 1; row <= 90; ++row) {
      const std::string id = std::to_string(row);
      // Starts run 1, 4, ... 52 and begin again at row 19, so the links form five chains of 18
      // tasks.
      const int day = 1 + (row - 1) % 18 * 3;
      plan.InsertNodeRecord({id, "Task" + id + "x", march(day), march(day + 3), 3, 40});
      if (day > 1) plan.InsertLinkRecord({std::to_string(row - 1), id});
    }
  }

  void setSpooler(const std::string& script) {
    support::writeBytes(folder / "lp", "#!/bin/sh\n" + script + "\n");
    std::filesystem::permissions(folder / "lp", std::filesystem::perms::owner_all);
  }

  // Prints, and answers the text of each page.
  std::vector<std::string> pages() {
    EXPECT_EQ(chart.PrintToPdf(pdf), YcPrintResultState::ycPrintingSucceeded)
        << testing::PrintToString(errors);
    std::vector<std::string> texts(1);
    for (const char character : outputOf("pdftotext -layout " + pdf + " -")) {
      character == '\f' ? void(texts.emplace_back()) : texts.back().push_back(character);
    }
    // pdftotext ends each page with a form feed, so two pages leave three strings, the last of
    // them no page.
    texts.pop_back();
    return texts;
  }

  std::string picturesOfPages() {
    const std::size_t count = pages().size();
    EXPECT_EQ(printer.CurrentHorizontalPagesCount() * printer.CurrentVerticalPagesCount(), count);
    return outputOf("pdftoppm -r 25 " + pdf);
  }

  // The order of the members matters: the variables need the folder's path and must be set before
  // the chart is constructed.
  support::ScratchFolder folder;
  const std::string pdf = folder / "plan.pdf";
  Variable printers{"GANTT_PRINTERS", folder / "printers"};
  Variable path{"PATH", folder / "" + ":" + ::getenv("PATH")};
  std::vector<std::string> errors;
  YcGantt chart{support::testLook()};
  YcPrinter printer = chart.Printer();
};

}  // namespace gantt
