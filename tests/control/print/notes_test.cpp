/*
 * Checks that notes beside bars and dates come out whole, in the right size and on the right page,
 * whatever the printer settings. The fixture fills a chart with 40 rows and four notes, each in
 * its own colour. Tests change the printer, export the pages and find the notes again by colour in
 * the pictures, or by their words in the text of a PDF. Sizes in the chart's window serve as the
 * measure for those on paper.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <vector>

#include "control/print/print_fixture.h"
#include "support/control/plans.h"

namespace gantt {
namespace {

using support::march;
using support::Png;

// At a bar and at a date, at the end of the project and of a page: each in a colour of its own.
struct Notes : testing::Test {
  struct Note {
    const char* node;
    int x, y;  // 1/100 mm, from the bar or from the diagram's corner
    uint32_t color;
  };
  // The order counts: sizesOn() keeps it, and the tests measure the other notes by the first one.
  static constexpr Note notes[] = {{"2", 300, 300, 0xFF0000},
                                   {"40", 9000, 900, 0x00C000},
                                   {"20", 300, 900, 0x0000FF},
                                   {"", 3000, 2500, 0xFF00FF}};

  Notes() {
    for (int row = 1; row <= 40; ++row) {
      chart.InsertNodeRecord({std::to_string(row), "Task", march(8), march(20), 10});
    }
    chart.EndLoading();
    for (const auto& [node, x, y, color] : notes) {
      // The colour makes the name unique, such as Note16711680 for 0xFF0000. Box and box format
      // share it.
      const std::string name = "Note" + std::to_string(color);
      const YcBoxFormatField field = chart.BoxFormatCollection().Add(name).FormatField(0);
      // The upper byte makes the colour opaque, so 0x00C000 becomes 0xFF00C000. The search in the
      // pictures uses the colour without it.
      field.SetBackgroundColor(0xFF000000 | color);
      field.SetMinimumWidth(30);
      const YcBox box = chart.BoxCollection().Add(name);
      box.SetFormatName(name);
      box.SetNodeID(node);
      box.SetXYOffset(x, y);
    }
    chart.BoxCollection().Update();
    printer.SetOrientation(YcOrientation::ycLandscape);
    printer.SetScalingMode(YcScalingMode::ycZoomFactor);
  }

  std::vector<Png> exported(YcPrintOutputFormat format) {
    const support::ScratchFolder folder;
    chart.ExportToFile(folder / "page%d.png", format);
    std::vector<Png> pages;
    // The order of the pages is not defined here. Callers may count pages or search all of them,
    // but not rely on an index.
    for (const auto& file : std::filesystem::directory_iterator(folder / "")) {
      pages.emplace_back(support::readBytes(file.path()));
    }
    return pages;
  }

  // The size of each note; nothing for one that isn't on exactly one of the pages.
  static std::vector<YcRect> sizesOn(const std::vector<Png>& pages) {
    std::vector<YcRect> sizes;
    for (const Note& note : notes) {
      std::vector<YcRect> seen;
      for (const Png& page : pages) {
        const auto box = page.boxOf(note.color, {0, 0, page.width(), page.height()});
        // Left and Top are 0, so Right and Bottom of a size are its width and height.
        if (box) seen.push_back({0, 0, box->Width(), box->Height()});
      }
      // A note cut by a page break shows its colour on two pages. It then gets an empty size,
      // which can't match that of a whole note.
      sizes.push_back(seen.size() == 1 ? seen.front() : YcRect());
    }
    return sizes;
  }

  // Adds a note with a visible line to its bar. The x after the number ends the word, so that a
  // search for Note1x doesn't find Note10x.
  void addLinedNote(const std::string& node, int x, uint32_t lineColor) {
    const YcBox note = chart.BoxCollection().Add("Note of " + node);
    note.SetFieldText(0, "Note" + node + "x");
    note.SetNodeID(node);
    note.SetXYOffset(x, 900);
    note.SetLineColor(0xFF000000 | lineColor);
    note.SetAnchoringLineVisible(true);
    chart.BoxCollection().Update();
  }

  // Declared before the printer, which is initialised from it. The constructor's body needs both.
  YcGantt chart{support::testLook()};
  YcPrinter printer = chart.Printer();
};

TEST_F(Notes, AreWholeInEachOutput) {
  using enum YcPrintOutputFormat;
  // The settings add up, because all cases share one printer. A case has to undo what would
  // disturb it, as the adjusted scale does with the column range "0" of the case before.
  const struct {
    const char* what;
    void (*prepare)(const YcPrinter&);
    YcPrintOutputFormat format = ycPNGObservingPageLayout;
  } outputs[] = {
      {"picture file", [](auto&) {}, ycPNG},
      {"pages", [](auto&) {}},
      {"fewer columns", [](auto& printer) { printer.SetTableColumnRanges("1"); }},
      {"no table", [](auto& printer) { printer.SetTableColumnRanges("0"); }},
      {"scale adjusted to the page",
       [](auto& printer) {
         printer.SetTableColumnRanges("");
         printer.SetMaxHorizontalPagesCount(1);
         printer.SetTimeScaleAdjustment(true);
       }},
      {"table and scale on all pages",
       [](auto& printer) {
         printer.SetTimeScaleAdjustment(false);
         printer.SetTableTimeScaleOnAllPages(true);
       }},
      {"narrow pages", [](auto& printer) { printer.SetZoomFactor(180); }},
      {"fitted to pages",
       [](auto& printer) { printer.SetScalingMode(YcScalingMode::ycFitToPageCount); }},
  };
  chart.SetSize(1200, 1400);
  const std::vector<YcRect> inWindow = sizesOn({Png(chart.RenderPng())});
  // All notes are equally wide in the window, which is why the width of the first one can stand
  // for each of them below.
  for (const YcRect& size : inWindow) EXPECT_NEAR(size.Right, inWindow.front().Right, 1);
  for (const auto& output : outputs) {
    output.prepare(printer);
    const std::vector<YcRect> sizes = sizesOn(exported(output.format));
    // The zoom is measured, not asked for. If the first note is 60 pixels wide in the window and
    // 90 on the page, the zoom is 1.5, and a height of 20 has to become 30, give or take 2.
    const double zoom = double(sizes.front().Right) / inWindow.front().Right;
    EXPECT_GT(zoom, 0) << output.what;
    for (const YcRect& size : sizes) {
      EXPECT_NEAR(size.Right, inWindow.front().Right * zoom, 2) << output.what;
      EXPECT_NEAR(size.Bottom, inWindow.front().Bottom * zoom, 2) << output.what;
    }
  }
}

// With each zoom the last page has another width, down to less than that of a note.
TEST_F(Notes, AreWholeBesideANarrowLastPage) {
  printer.SetTableTimeScaleOnAllPages(true);
  for (int zoom = 100; zoom < 200; zoom += 12) {
    printer.SetZoomFactor(zoom);
    const std::vector<YcRect> sizes =
        sizesOn(exported(YcPrintOutputFormat::ycPNGObservingPageLayout));
    // Without this, notes that are missing everywhere would pass, as their empty sizes are equal.
    EXPECT_GT(sizes.front().Right, 0);
    for (const YcRect& size : sizes) EXPECT_NEAR(size.Right, sizes.front().Right, 2) << zoom;
  }
}

TEST_F(Notes, StandOnThePageOfTheirRow) {
  const support::ScratchFolder folder;
  for (int row = 10; row <= 30; ++row) {
    const std::string id = std::to_string(row);
    chart.UpdateNodeRecord({id, "Task" + id + "x", march(8), march(20), 10});
    addLinedNote(id, 300, 0);
  }
  printer.SetTableTimeScaleOnAllPages(true);
  chart.PrintToPdf(folder / "plan.pdf");
  // pdftotext ends each page with a form feed. The number of form feeds before a word is therefore
  // the index of its page: two of them mean the third page. A word that isn't found gives -1.
  const std::string text = outputOf("pdftotext " + folder / "plan.pdf" + " -");
  const auto pageOf = [&](const std::string& word) {
    const std::size_t place = text.find(word);
    return place == text.npos ? -1 : std::ranges::count(text.substr(0, place), '\f');
  };
  // The rows have to spread over more than one page, or the comparison below would prove nothing.
  EXPECT_LT(pageOf("Task10x"), pageOf("Task30x"));
  for (int row = 10; row <= 30; ++row) {
    const std::string number = std::to_string(row) + "x";
    EXPECT_EQ(pageOf("Note" + number), pageOf("Task" + number)) << number;
  }
}

TEST_F(Notes, HaveALineThatRunsOnOverPages) {
  constexpr uint32_t kLine = 0xFF8000;
  // The note stands 300 mm to the right of its bar, so the line between them has to cross a page
  // break. Its colour must then appear on at least two pages.
  addLinedNote("4", 30000, kLine);
  for (const bool repeatsTable : {false, true}) {
    printer.SetTableTimeScaleOnAllPages(repeatsTable);
    const std::vector<Png> pages = exported(YcPrintOutputFormat::ycPNGObservingPageLayout);
    EXPECT_GE(std::ranges::count_if(
                  pages,
                  [&](const Png& page) {
                    return page.boxOf(kLine, {0, 0, page.width(), page.height()}).has_value();
                  }),
              2)
        << repeatsTable;
  }
}

}  // namespace
}  // namespace gantt
