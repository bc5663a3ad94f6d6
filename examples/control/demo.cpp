// Draws the plan of workshop.h: demo FOLDER
//
// It writes the whole chart as plan.png, what a visitor of a page sees as window.png, and pages for
// paper as plan.pdf.

#include <gantt/gantt.h>

#include <filesystem>
#include <fstream>
#include <iostream>

#include "workshop.h"

namespace {

using namespace workshop;

void writeWindow(YcGantt& chart, const std::string& file) {
  chart.SetSize(900, 420);
  chart.ScrollToDate(dateOf(April / 13), YcHorizontalAlignment::ycHorCenterAligned);
  if (!(std::ofstream(file, std::ios::binary) << chart.RenderPng()).flush()) {
    throw std::runtime_error("can't write " + file);
  }
}

void writePages(YcGantt& chart, const std::string& file) {
  const YcPrinter printer = chart.Printer();
  printer.SetOrientation(YcOrientation::ycLandscape);
  printer.SetScalingMode(YcScalingMode::ycZoomWithHorizontalFit);
  printer.SetTableTimeScaleOnAllPages(true);
  printer.SetPageNumbers(true);
  if (chart.PrintToPdf(file) != YcPrintResultState::ycPrintingSucceeded) {
    throw std::runtime_error("can't write " + file);
  }
}

}  // namespace

int main(int count, char** arguments) try {
  const auto folder = std::filesystem::absolute(count > 1 ? arguments[1] : ".");
  YcGantt chart = makeChart();
  chart.ExportToFile(folder / "plan.png", YcPrintOutputFormat::ycPNG);
  writeWindow(chart, folder / "window.png");
  writePages(chart, folder / "plan.pdf");
  for (const char* const name : {"plan.png", "window.png", "plan.pdf"}) {
    std::cout << (folder / name).string() << '\n';
  }
} catch (const std::exception& error) {
  std::cerr << "demo: " << error.what() << '\n';
  return 1;
}
