#include <gtest/gtest.h>
#include <unistd.h>

#include <algorithm>
#include <fstream>

#include "app/base/texts/path_text.h"
#include "app/settings/client.h"
#include "app/settings/global_data.h"
#include "app/settings/project_data.h"
#include "platform/ui/controls/edit.h"
#include "platform/ui/controls/label.h"
#include "support/app/chart_fixture.h"
#include "support/controls/gallery.h"
#include "support/controls/script.h"
#include "ui/print/preview_pages.h"
#include "ui/print/print_actions.h"
#include "ui/print/print_progress.h"

namespace ui {
namespace {

using app::PrintDialog;
using S = app::PrintSettings;
namespace fs = std::filesystem;

std::string bytesOf(const fs::path& file) {
  std::ifstream in(file, std::ios::binary);
  return {std::istreambuf_iterator<char>(in), {}};
}

// The output of a command that reads a PDF and writes to the file that follows it.
std::string convertPdf(const std::string& command, const fs::path& pdf,
                       const char* extension = "") {
  const std::string out = pdf.string() + ".out";
  EXPECT_EQ(std::system((command + ' ' + pdf.string() + ' ' + out).c_str()), 0);
  return bytesOf(out + extension);
}

auto pagesIn(const fs::path& pdf) { return std::ranges::count(convertPdf("pdftotext", pdf), '\f'); }

// A chart of two pages across and three down.
struct PrintDialogs : testing::Test {
  PrintDialogs() {
    std::vector<support::Task> tasks;
    for (int n = 1; n <= 110; ++n) tasks.push_back({digitsOf(n), 1 + n % 20, 5 + n % 20});
    plan.load(tasks);
    fs::create_directory(folder);
    print.synchronizeSettings();
    layout().set(PageLayoutAttr::scaling, vocabulary::Scaling::zoom);
    layout().set(PageLayoutAttr::orientation, vocabulary::PageOrientation::portrait);
    print.takeOverSettings();
  }
  ~PrintDialogs() override { fs::remove_all(folder); }

  app::QuoPrintControl printer() { return {print, plan.chart()}; }
  wrapper::GfPageLayout& layout() { return print.pageLayout(); }
  bool open(PrintDialog dialog) {
    return runPrintAction({desktop, plan.holder, &plan.view, folder}, printer(), dialog);
  }
  void printIntoPdf() {
    user.look([this] { layout().set(PageLayoutAttr::outputFile, app::fromPath(pdf)); });
  }
  void photograph(const char* name) {
    user.look([=, this] {
      support::expectTidy(*desktop.windows().back());
      support::writeGalleryPicture(*desktop.windows().back(), name);
    });
  }

  template <class Kind>
  std::vector<Kind*> all() {
    std::vector<Kind*> found;
    for (Control* const one : desktop.windows().front()->descendants()) {
      if (auto* const wanted = dynamic_cast<Kind*>(one)) found.push_back(wanted);
    }
    return found;
  }
  PreviewPages& pages() { return *all<PreviewPages>().at(0); }
  auto middleOfPage(int index) {
    return [=, this] {
      const Rect page = pages().grid().rectOf(index), window = pages().boundsOnDesktop();
      return Point{window.x + page.x + page.width / 2, window.y + page.y + page.height / 2};
    };
  }
  void expectStatus(const Text& selection, const Text& counts) {
    user.look([=, this] {
      EXPECT_EQ(all<Label>().at(0)->shownText(), selection);
      EXPECT_EQ(all<Label>().at(1)->shownText(), counts);
    });
  }
  Text focusedText() { return dynamic_cast<Edit&>(*desktop.getFocus()).text(); }

  support::ChartFixture plan{u"[Layer_Format_3]\nLayoutString=[[$00]]$01\nFields=-1,1"};
  app::RyPrintControl& print = plan.holder.getPrintControl();
  const fs::path folder = testing::TempDir() + "print-dialogs-" + std::to_string(::getpid());
  const fs::path pdf = folder / "printed.pdf";
  Desktop desktop;
  support::Script user{desktop};
};

constexpr Modifiers kControl{.control = true};
const Text kSixPages = u"6 pages in 3 rows and 2 columns";

TEST_F(PrintDialogs, PageSetupWritesOnlyAtOk) {
  Text before;
  user.look([&] { before = print.getSettings(); });
  photograph("page_setup");
  user.type(u"Zoom factor:", u"50").click(u"Show crop marks").click(u"Cancel");
  EXPECT_FALSE(open(PrintDialog::pageSetup));
  EXPECT_EQ(print.getSettings(), before);

  user.type(u"Zoom factor:", u"62,5").click(u"Show table").click(u"Show diagram");
  user.click(u"Time scale start:").click(u"OK");
  EXPECT_TRUE(open(PrintDialog::pageSetup));
  EXPECT_EQ(printer().getCurrentZoomFactor(), 62.5);
  EXPECT_FALSE(print.stored().printsDiagram);
  EXPECT_EQ(print.stored().tableColumns, -1) << "one of both stays";
  EXPECT_EQ(layout().get(PageLayoutAttr::startTime), 0u) << "it is off without a diagram";
}

TEST_F(PrintDialogs, PageSetupCorrectsNumbersAndStaysOpen) {
  user.type(u"Zoom factor:", u"0").look([this] { EXPECT_EQ(focusedText(), u"1.0"); });
  user.type(u"80").type(u"Left:", u"20").key(Key::enter);
  user.look([this] { EXPECT_EQ(focusedText(), u"19.9"); });
  user.type(u"Left:", u"25").click(u"OK").look([this] { EXPECT_EQ(focusedText(), u"19.9"); });
  user.type(u"Left:", u"2").key(Key::up).key(Key::enter);
  EXPECT_TRUE(open(PrintDialog::pageSetup));
  EXPECT_EQ(layout().get(PageLayoutAttr::margin[0]), 2100);
  EXPECT_EQ(layout().get(PageLayoutAttr::zoom), 80000);
}

TEST_F(PrintDialogs, PageSetupTakesOnlyColumnsOfTheTable) {
  user.look([this] { print.settings().showsTableColumnRange.value = true; }).click(u"Cancel");
  open(PrintDialog::pageSetup);
  const Text columns = u"Table columns (e.g. 1-5;7):";
  user.type(columns, u"abc").click(u"OK").expectMessage(u"out of range 1 to");
  user.type(columns, u"1-2;3").click(u"OK");
  EXPECT_TRUE(open(PrintDialog::pageSetup));
  EXPECT_EQ(layout().getWithText(PageLayoutAttr::tableColumns).text, u"1-2;3");
}

TEST_F(PrintDialogs, ATimeScaleThatEndsBeforeItsStartIsRefused) {
  user.click(u"Time scale start:").key(Key::tab).type(u"01.05.27 00:00:00");
  user.click(u"Time scale end:").key(Key::tab).type(u"01.03.27 00:00:00").key(Key::enter);
  user.expectMessage(u"not correct").click(u"Time scale end:").click(u"OK");
  EXPECT_TRUE(open(PrintDialog::pageSetup));
  EXPECT_GT(layout().get(PageLayoutAttr::startTime), 0u);
  EXPECT_EQ(layout().get(PageLayoutAttr::endTime), 0u);
}

TEST_F(PrintDialogs, LimitsOfTheTimeScaleAreAtFirstTheEndsOfTheProject) {
  plan.addNode(support::Task{u"A name that reaches beyond the end", 92, 92});
  plan.endLoading();
  app::RyProjectData& project = plan.project().getProjectData();
  project.setAutoProjectEndFlag(true);
  user.click(u"Time scale start:").click(u"Time scale end:").click(u"OK");
  EXPECT_TRUE(open(PrintDialog::pageSetup));
  EXPECT_EQ(layout().get(PageLayoutAttr::startTime), project.getUnifiedVisibleProjectStart());
  EXPECT_EQ(layout().get(PageLayoutAttr::endTime), project.getUnifiedVisibleProjectEnd());
}

TEST_F(PrintDialogs, MarginsCanBeInInches) {
  print.set(&S::showsMarginsInInches, true);
  user.type(u"Left:", u"20").key(Key::enter).look([this] { EXPECT_EQ(focusedText(), u"7.96"); });
  user.type(u"Left:", u"1,5").click(u"OK");
  EXPECT_TRUE(open(PrintDialog::pageSetup));
  EXPECT_EQ(layout().get(PageLayoutAttr::margin[0]), 3750);
}

TEST_F(PrintDialogs, ThePreviewShowsThePagesOfThePdf) {
  constexpr Size kSize{420, 594};
  platform::Bitmap fifth;
  photograph("print_preview");
  expectStatus(u"", kSixPages);
  user.doubleClickAt(middleOfPage(4));
  expectStatus(u"Page 5 selected (in row 3, column 1)", kSixPages);
  user.look([&] {
    fifth = pages().printout().paint(4, kSize, {0, 0, kSize.width, kSize.height}).bitmap;
  });
  user.click(u"Next").look([this] { EXPECT_FALSE(user.find(u"Next").isEnabled()); });
  printIntoPdf();
  user.click(u"Previous").click(u"Print...").click(u"Print").click(u"Close");
  EXPECT_TRUE(open(PrintDialog::preview));
  ASSERT_EQ(pagesIn(pdf), 1);

  // The bars are the only blue thing on the page.
  std::string rgb = convertPdf("pdftoppm -singlefile -scale-to-x 420 -scale-to-y 594", pdf, ".ppm");
  rgb.erase(0, rgb.size() - 3 * kSize.width * kSize.height);
  int inBoth = 0, inOne = 0;
  for (int at = 0; at < kSize.width * kSize.height; ++at) {
    const Argb shown = fifth.pixel(at % kSize.width, at / kSize.width);
    const int blue = (int(shown & 0xFF) - int(shown >> 16 & 0xFF) > 30) +
                     (uint8_t(rgb[3 * at + 2]) - uint8_t(rgb[3 * at]) > 30);
    inBoth += blue == 2;
    inOne += blue == 1;
  }
  EXPECT_GT(inBoth, 2 * inOne);
}

TEST_F(PrintDialogs, ASinglePageIsZoomedByTypingAndByTheWheel) {
  const auto expectWidth = [this](int pixels) {
    user.look([=, this] { EXPECT_EQ(pages().grid().page.width, pixels); });
  };
  user.click(u"Show single page").type(u"Zoom", u"50").key(Key::enter);
  expectWidth(396);
  user.type(u"Zoom", u"195").key(Key::enter).step([this] {
    return support::Script::Inputs{{.kind = Input::Kind::wheel,
                                    .at = support::middleOf(pages()),
                                    .held = kControl,
                                    .notches = -1}};
  });
  user.look([this] { EXPECT_EQ(focusedText(), u"210%"); });
  expectWidth(1666);
  photograph("print_preview_zoomed");
  user.key(Key::escape);
  EXPECT_FALSE(open(PrintDialog::preview));
}

TEST_F(PrintDialogs, EachPageHasItsOwnPicture) {
  platform::Bitmap first;
  user.click(u"Show single page").look([&] {
    first = support::pictureOf(*desktop.windows().back());
  });
  user.click(u"Next").look([&] {  // its bars are others
    const platform::Bitmap second = support::pictureOf(*desktop.windows().back());
    const Rect page = pages().grid().rectOf(0), window = pages().boundsOnDesktop();
    int differences = 0;
    for (int y = window.y + page.y + 20; y < window.y + page.bottom(); ++y)
      for (int x = window.x + page.x; x < window.x + page.right(); ++x)
        differences += first.pixel(x, y) != second.pixel(x, y);
    EXPECT_GT(differences, 500);
  });
  user.click(u"Close");
  EXPECT_FALSE(open(PrintDialog::preview));
}

TEST_F(PrintDialogs, ADraggedAreaFillsThePrintedPage) {
  user.click(u"Show single page").drag(middleOfPage(0), {-100, 50});
  photograph("print_preview_area");
  printIntoPdf();
  user.click(u"Print area...").click(u"Print").click(u"Overview");
  user.look([this] { EXPECT_FALSE(pages().printout().hasPrintArea()); });
  expectStatus(u"Page 1 selected (in row 1, column 1)", kSixPages);
  user.click(u"Close");
  EXPECT_TRUE(open(PrintDialog::preview));
  EXPECT_EQ(pagesIn(pdf), 1);
  EXPECT_EQ(convertPdf("pdftotext", pdf).find("Task"), std::string::npos);
}

TEST_F(PrintDialogs, AnAreaIsForgottenWithItsPreview) {
  const auto textOfPages = [this] {
    EXPECT_EQ(printer().printWithoutDialog(app::fromPath(pdf)), 0);
    return convertPdf("pdftotext", pdf);
  };
  const std::string whole = textOfPages();
  user.click(u"Show single page").drag(middleOfPage(0), {-100, 50}).click(u"Close");
  EXPECT_FALSE(open(PrintDialog::preview));
  EXPECT_EQ(textOfPages(), whole);
}

TEST_F(PrintDialogs, ARangeOfRowsLeavesTheOthersOutUntilADoubleClick) {
  user.click(u"Page setup...").click(u"Repeat title/table/time scale/legend").click(u"OK");
  user.look([this] { print.settings().dragRectCompatibility.value = true; });
  user.click(u"Show single page").drag(middleOfPage(0), {10, 100});
  user.look([this] { EXPECT_EQ(pages().printout().rows(), 1); }).doubleClickAt(middleOfPage(0));
  user.look([this] { EXPECT_EQ(pages().printout().rows(), 3); }).click(u"Close");
  open(PrintDialog::preview);
}

TEST_F(PrintDialogs, MarkedPagesAreOfferedByTheExtendedDialog) {
  print.set(&S::usesExtendedPrintDialog, true);
  user.clickAt(middleOfPage(3)).clickAt(middleOfPage(0));
  for (const int page : {1, 2, 4, 2}) user.clickAt(middleOfPage(page), kControl);
  printIntoPdf();
  user.click(u"Print...").look([this] {
    EXPECT_EQ(dynamic_cast<Edit&>(user.find(u"Page numbers")).text(), u"1-2, 5");
    support::writeGalleryPicture(*desktop.windows().front(), "print_preview_marks");
  });
  user.click(u"Print").click(u"Close");
  EXPECT_TRUE(open(PrintDialog::preview));
  EXPECT_EQ(pagesIn(pdf), 3);
}

TEST_F(PrintDialogs, ThePreviewFollowsItsPageSetupAndFitsOnePage) {
  user.click(u"Page setup...").look([this] { EXPECT_FALSE(user.find(u"Print...").isEnabled()); });
  user.type(u"Zoom factor:", u"60").click(u"Apply");
  expectStatus(u"", u"4 pages in 2 rows and 2 columns");
  user.click(u"Repeat title/table/time scale/legend").type(u"Zoom factor:", u"9999").click(u"OK");
  user.expectMessage(u"unprintable layout").click(u"Cancel");
  user.look([this] { EXPECT_EQ(layout().get(PageLayoutAttr::zoom), 60000); });
  user.click(u"Fit to single page");
  expectStatus(u"", u"");
  user.click(u"Close");
  EXPECT_FALSE(open(PrintDialog::preview));
  EXPECT_EQ(printer().getCurrentVerticalPageCount(), 1);
  EXPECT_EQ(layout().get(PageLayoutAttr::scaling), vocabulary::Scaling::zoom);
}

TEST_F(PrintDialogs, AChartThatLeavesRoomOnItsOnlyPageCanFillIt) {
  constexpr int kSmall = 20'000;
  layout().set(PageLayoutAttr::zoom, kSmall);
  layout().set(PageLayoutAttr::fitsTimeScale, false);
  print.takeOverSettings();
  expectStatus(u"", u"");
  user.click(u"Fit to single page").click(u"Close");
  open(PrintDialog::preview);
  EXPECT_GT(layout().get(PageLayoutAttr::zoom), kSmall);
}

TEST_F(PrintDialogs, ThePreviewMayPrintWithoutADialog) {
  print.settings().printsDirectlyFromPreview.value = true;
  printIntoPdf();
  user.click(u"Show single page").click(u"Print").click(u"Overview");
  user.look([this] { EXPECT_EQ(pagesIn(pdf), 1); }).click(u"Print");
  user.look([this] { EXPECT_EQ(pagesIn(pdf), 6); });
  user.key(Key{16}, {.shift = true, .control = true}).click(u"Print").click(u"Cancel");
  user.click(u"Close");
  EXPECT_TRUE(open(PrintDialog::preview));
}

TEST_F(PrintDialogs, TheProgressIsShownBetweenPagesAndCanBeStopped) {
  std::vector<std::string> shown;
  int most = 100;
  desktop.now = [time = Desktop::Clock::time_point()]() mutable {
    return time += std::chrono::seconds(1);
  };
  const Desktop::InputSource plain = desktop.source;
  desktop.source = [&, plain](auto until) -> std::optional<controls::Input> {
    if (!PrintProgress::isOpenOn(desktop)) return plain(until);
    EXPECT_TRUE(until && *until <= desktop.now()) << "it must not wait";
    TopWindow& window = *desktop.windows().back();
    support::expectTidy(window);
    if (shown.empty()) support::writeGalleryPicture(window, "print_progress");
    for (Control* const one : window.descendants()) {
      if (auto* const label = dynamic_cast<Label*>(one)) {
        shown.push_back(app::toUtf8(label->shownText()));
      }
    }
    if (std::ssize(shown) < most) return controls::Input();
    return controls::Input{.kind = controls::Input::Kind::keyDown, .key = Key::escape};
  };
  printIntoPdf();
  user.click(u"Print");
  EXPECT_TRUE(open(PrintDialog::print));
  ASSERT_EQ(shown.size(), 6u);
  EXPECT_EQ(shown.at(1), "Printing page 2 of 6 on\nprinted.pdf");

  shown.clear();
  most = 2;
  fs::remove(pdf);
  printIntoPdf();
  user.click(u"Print");
  EXPECT_FALSE(open(PrintDialog::print));
  EXPECT_EQ(shown.size(), 2u);
  EXPECT_FALSE(fs::exists(pdf));
}

TEST_F(PrintDialogs, ThePreviewHidesTheProgressOfItsOwnPrints) {
  const auto expectShown = [&](bool shown) {
    user.look([=, this] { EXPECT_EQ(print.settings().showsProgress, shown); });
  };
  for (const bool shift : {false, true, false}) {
    user.key(Key::f2, {.shift = shift, .alt = true});
    expectShown(shift);
  }
  user.click(u"Close");
  EXPECT_FALSE(open(PrintDialog::preview));
  EXPECT_TRUE(print.settings().showsProgress);
}

TEST_F(PrintDialogs, APageThatOtherPaperDoesNotHaveIsNotPrinted) {
  user.doubleClickAt(middleOfPage(5)).click(u"Print...");
  user.key(keyOf('P'), {.alt = true}).type(u"A").type(u"A").click(u"Print");  // A5, A2
  user.expectMessage(u"out of range 1 to 2");
  expectStatus(u"", u"2 pages in 2 rows and 1 columns");
  user.click(u"Close");
  EXPECT_FALSE(open(PrintDialog::preview));
}

TEST_F(PrintDialogs, ThePdfPrinterAsksForAFile) {
  user.click(u"Print").type(u"File name:", u"plan").click(u"Save");
  EXPECT_TRUE(open(PrintDialog::print));
  EXPECT_EQ(pagesIn(folder / "plan.pdf"), 6);
  user.click(u"Print").click(u"Cancel");
  EXPECT_FALSE(open(PrintDialog::print));
}

TEST_F(PrintDialogs, AFailedPrintIsTold) {
  user.look(
      [this] { layout().set(PageLayoutAttr::outputFile, app::fromPath(folder / "no/such.pdf")); });
  user.click(u"Print").expectMessage(u"No such file");
  EXPECT_FALSE(open(PrintDialog::print));
}

TEST_F(PrintDialogs, AnIntegratingHostChoosesTheOutput) {
  print.settings().integrationMode = true;
  user.click(u"Options...").click(u"Export as Metafile").click(u"GIF bitmap");
  photograph("output_options");
  user.click(u"OK");
  photograph("print_preview_picture");
  user.click(u"Export...").type(u"File name:", u"plan").click(u"Save");
  EXPECT_TRUE(open(PrintDialog::preview));
  EXPECT_TRUE(bytesOf(folder / "plan.gif").starts_with("GIF"));
}

}  // namespace
}  // namespace ui
