#include <gtest/gtest.h>

#include <regex>
#include <set>

#include "app/model/document/control_project.h"
#include "app/print/print_actions.h"
#include "app/settings/border/text_plot_data.h"
#include "app/settings/global_data.h"
#include "app/settings/node_edit_data.h"
#include "app/settings/tools.h"
#include "command_output.h"
#include "control/dialogs/dialog_host.h"
#include "platform/ui/controls/common/file_dialog.h"
#include "support/interaction/full_scene.h"
#include "support/ui/grids.h"
#include "ui/elements/boxes/legend_dialog.h"
#include "ui/elements/show_dialog.h"
#include "ui/print/output_dialogs.h"
#include "ui/print/page_setup_dialog.h"
#include "ui/print/preview_dialog.h"
#include "ui/print/print_progress.h"
#include "vocabulary/output_type.h"

namespace gantt {
namespace {

using namespace support;
using controls::Key;
using controls::Text;

// Draws nothing, and keeps the texts that it should have drawn.
class TextCollector final : public platform::Graphics {
 public:
  std::string texts;

  double dpiX() const override { return 96; }
  double dpiY() const override { return 96; }
  void clear(platform::Argb) override {}
  void drawPath(const platform::Pen&, const platform::Path&) override {}
  void fillPath(const platform::Brush&, const platform::Path&) override {}

 private:
  void drawLayout(const platform::TextLayout& layout, platform::Argb) override {
    for (const auto& line : layout.lines()) texts += platform::toUtf8(layout.text(line)) + '\n';
  }
  void drawPart(const platform::Bitmap&, const platform::RectF&, const platform::RectF&) override {}
};

// The answer to each question is its number, between signs that no built-in text has.
std::string marked(int number) { return "<<" + std::to_string(number) + ">>"; }
Text named(YcTextEntryIndex entry) { return platform::fromUtf8(marked(static_cast<int>(entry))); }

std::set<int> numbersIn(const std::string& text) {
  static const std::regex mark("<<(\\d+)>>");
  std::set<int> numbers;
  for (std::sregex_iterator one(text.begin(), text.end(), mark), end; one != end; ++one) {
    numbers.insert(std::stoi((*one)[1]));
  }
  return numbers;
}

// The numbers in a part of the header that tells programs which texts there are.
std::set<int> numbersOfHeader(bool used) {
  const std::string header = readBytes(TEXT_ENTRIES_HEADER);
  const std::size_t border = header.find("Never asked for");
  const std::string part = used ? header.substr(0, border) : header.substr(border);
  static const std::regex entry("= (\\d+),");
  std::set<int> numbers;
  for (std::sregex_iterator one(part.begin(), part.end(), entry), end; one != end; ++one) {
    numbers.insert(std::stoi((*one)[1]));
  }
  return numbers;
}

class SuppliedTexts : public testing::Test {
 protected:
  SuppliedTexts() {
    chart().SetDialogFolder(folder / "");
    chart().YcStatusLineWritten([this](auto& event) { see(event.Text); });
    chart().YcTextEntrySupplying([this](YcTextEntrySupplyingEventArgs& event) {
      const int number = static_cast<int>(event.ControlIndex);
      EXPECT_FALSE(event.Text.empty()) << number;
      asked.insert(number);
      // A list keeps the number of its items.
      const auto bars = std::ranges::count(event.Text, '|');
      event.Text = marked(number);
      for (int bar = 0; bar < bars; ++bar) event.Text += '|' + marked(number);
    });
  }

  YcGantt& chart() { return user.chart; }
  controls::Desktop& desktop() {
    return detail::DnSessionContent::of(chart())->dialogHost().desktop;
  }
  app::RyGlobalDataHolder& holder() { return user.control().holder(); }

  void see(const std::string& text) { seen.merge(numbersIn(text)); }
  void see(const Text& text) { see(platform::toUtf8(text)); }
  void seeDesktop() {
    TextCollector collector;
    desktop().paint(collector);
    see(collector.texts);
    for (controls::TopWindow* const window : desktop().windows()) {
      for (const controls::Control* const one : window->descendants()) {
        if (one->isShown()) see(one->toolTip);
      }
    }
  }

  // Somebody takes these steps while the dialog is open, and looks at the desktop all the time.
  using Steps = std::function<void(Script&)>;
  void use(const std::function<void()>& open, const Steps& steps) {
    Script script(desktop());
    steps(script);
    desktop().now = [time = controls::Desktop::Clock::time_point()]() mutable {
      return time += std::chrono::seconds(1);
    };
    desktop().source = [this, plain = desktop().source](auto until) {
      seeDesktop();
      return ui::PrintProgress::isOpenOn(desktop()) ? controls::Input() : plain(until);
    };
    open();
  }
  void useDialog(const std::function<void(const ui::DialogContext&)>& open, const Steps& steps) {
    use(
        [&] {
          detail::runDialog(user.control(), [&](auto&, const ui::DialogContext& context) {
            return open(context), true;
          });
        },
        steps);
  }
  // One of the dialogs for printing. All that they can offer is switched on.
  void usePrint(const std::function<void(const ui::PrintSession&)>& open, const Steps& steps) {
    const auto run = [&](const ui::DialogContext& context) {
      app::RyPrintControl& print = holder().getPrintControl();
      auto& printer = dynamic_cast<app::QuoPrintControl&>(*print.getPrintObject());
      printer.showDialog = [&](auto& engineChart, app::PrintDialog, const auto& host) {
        app::PrintOptions& options = printer.options();
        options.showsSuppressEmptyPages = options.showsAdjustTimeScale = true;
        options.showsFoldingMarks = options.showsPreviewZoomFactor = true;
        options.showsTimeColumnStartEnd = options.showsAdoptTableWidth = true;
        open({context, printer, engineChart, host});
      };
      app::PrintActions(print, user.control().chart())
          .runDialog(app::PrintDialog::preview, context.view);
      printer.showDialog = nullptr;
    };
    useDialog(run, steps);
  }

  ScratchFolder folder;
  User user = withEverything();
  std::set<int> asked, seen;
};

using enum YcTextEntryIndex;

std::function<void(Script&)> click(YcTextEntryIndex entry) {
  return [=](Script& script) { script.click(named(entry)); };
}

TEST_F(SuppliedTexts, AppearWhereverTheBuiltInOnesWould) {
  constexpr controls::Modifiers kControl{.control = true};
  const Text ok = named(ycTXEPrctBtOk);

  // Dates, links, and what is written in the chart
  for (int day = 1; day <= 366; day += 6) {
    const auto seconds = static_cast<uint32_t>(day * 86400 + day / 6 % 2 * 43200 + 3600);
    see(app::RyTool::dateULongToShownString(user.control().project(), seconds,
                                            u"TM TD TQ TW Th TH"));
  }
  const YcBorderBox legend = chart().BorderArea().BorderBox(YcBorderBoxPosition::ycBBXPTopCentered);
  legend.SetType(YcBorderBoxType::ycBBXTLegend);
  legend.SetLegendTitle("Key");
  legend.SetLegendTitleVisible(true);
  chart().PrintToPdf(folder / "legend.pdf");
  see(outputOf("pdftotext " + folder / "legend.pdf" + " -"));

  // What the page needs
  see(chart().HandleRequest({{"gantt.cmd", "paint"}, {"gantt.seen", ""}}));
  EXPECT_TRUE(seen.contains(static_cast<int>(ycTXEPageUnreachable)));

  // What the mouse can do
  for (int x = 0; x < 1200; x += 2) {
    for (const int y : {20, 30, 63, 93}) user.hover({x, y});
  }
  for (int y = 250; y < 600; y += 2) user.hover({390, y});
  const YcInfoWindow info = chart().InfoWindow();
  for (const bool withFormats : {false, true}) {
    const std::string format = "DD.MM.YY";
    if (withFormats) info.SetOutputFormatForCenterDate(format);
    if (withFormats) info.SetOutputFormatForDuration("C3");
    user.press({541, 93});
    user.hover({563, 93});
    see(user.mouse().getInfoText());
    user.mouse().cancelInteraction();
  }

  // Records
  user.control().project().getNodeEditData().setSortEntries(false);
  for (const char* id : {"1", "2", "3"}) chart().NodeByID(id).SetMarked(true);
  use([this] { chart().EditMarkedNodes(); },
      [&](Script& script) {
        script.cell(1, kDuration).key(controls::keyOf('A'), kControl).type(u"x").key(Key::enter);
        script.expectMessage(named(ycTXEErrTxtSpinNumberFormatInt), ok);
        script.key(controls::keyOf('A'), kControl).type(u"7").key(Key::enter);
        script.click(named(ycTXEDlgNedIdapply)).click(named(ycTXEDlgNedIdclose));
      });
  use([this] { chart().EditLink(chart().LinkCollection().FirstLink()); },
      [this](Script& script) {
        script.cell(1, 2).clickAt(
            [this] { return pointOf(findGrid(desktop()), ui::CellButton::dropDown)(); });
        script.key(Key::escape).click(named(ycTXEDlgNedIdcancel));
      });
  chart().SetGroupingField(0, kName);
  chart().SetArrangement(YcArrangementType::ycArrangementTypeGroupwise);
  chart().GroupNodes(true);
  use([this] { chart().EditGroup(chart().GroupCollection().GroupByName("Survey")); },
      click(ycTXEDlgNedIdok));
  chart().GroupNodes(false);

  // Settings
  useDialog(
      [this](const ui::DialogContext& context) {
        app::RyTextPlotData& plot = user.control().project().getTextPlotData();
        ui::RyLegendDialog(context, plot.getLegendData()).doModalWithFont();
      },
      click(ycTXEDlgLegIdcancel));
  useDialog(
      [this](const ui::DialogContext& context) {
        ui::showDialog(context, user.control().chart(), {app::ElementType::timeScale});
      },
      click(ycTXEDlgTscIdcancel));

  // Files
  writeBytes(folder / "old", "");
  using Purpose = controls::FileRequest::Purpose;
  const auto chooseFile = [&](Purpose purpose, const Steps& steps) {
    useDialog(
        [=](const ui::DialogContext& context) {
          controls::chooseFile(context.desktop, {.folder = context.fileFolder, .purpose = purpose});
        },
        steps);
  };
  chooseFile(Purpose::open, [&](Script& script) {
    const Text open = named(ycTXEDlgFilIdopen), name = named(ycTXEDlgFilFileName);
    script.click(open).expectMessage(named(ycTXEDlgFilNameMissing), ok);
    script.type(name, u"../x").click(open).expectMessage(named(ycTXEDlgFilOutsideFolder), ok);
    script.type(name, u"new").click(open).expectMessage(named(ycTXEDlgFilNotFound), ok);
    script.click(named(ycTXEPrctBtCancel));
  });
  chooseFile(Purpose::save, [&](Script& script) {
    const Text save = named(ycTXEDlgFilIdsave), name = named(ycTXEDlgFilFileName);
    script.type(name, u"no/x").click(save).expectMessage(named(ycTXEDlgFilNotWritable), ok);
    script.type(name, u"old")
        .click(save)
        .expectMessage(named(ycTXEDlgFilReplace), named(ycTXEDlgMsgYes));
  });
  useDialog([](const ui::DialogContext& context) { controls::chooseFile(context.desktop, {}); },
            [&](Script& script) { script.expectMessage(named(ycTXEDlgFilNoFolder), ok); });
  useDialog([](const ui::DialogContext& context) { controls::askYesOrNo(context.desktop, u"?"); },
            click(ycTXEDlgMsgNo));

  // Printers
  const auto choosePrinter = [&](std::vector<platform::Printer> printers,
                                 const controls::PrintOffer& offer, const Steps& steps) {
    useDialog(
        [&](const ui::DialogContext& context) {
          controls::PrintChoice choice;
          choice.settings.paper = platform::Paper::ownSheet;
          controls::choosePrinter(context.desktop, platform::Printers(printers), offer, choice);
        },
        steps);
  };
  const platform::Printer plotter{.name = u"Plotter", .ownSheet = {91400, 150000}};
  choosePrinter({}, {}, [&](Script& script) {
    script.expectMessage(named(ycTXEPrctMtPrinterNotInstalled), ok);
  });
  choosePrinter({plotter}, {}, click(ycTXEPrctBtCancel));
  choosePrinter({plotter},
                {.pageCount = 6, .mostRanges = 1, .currentPage = true, .selection = true},
                [&](Script& script) {
                  const Text print = named(ycTXEPrctDtPrint), pages = named(ycTXEDlgPrtPageNumbers);
                  script.click(named(ycTXEDlgPrtPages));
                  script.type(pages, u"9").click(print);
                  script.expectMessage(named(ycTXEDlgPrtWrongPages), ok);
                  script.type(pages, u"1,3").click(print);
                  script.expectMessage(named(ycTXEDlgPrtTooManyRanges), ok);
                  script.click(named(ycTXEPrctBtCancel));
                });

  chart().SetWorldViewVisible(true);
  chart().RenderDesktopPng();
  seen.insert(2230);  // its title is in the picture

  seen.insert(static_cast<int>(ycTXEPrctBtClose));  // only the preview has it

  std::set<int> missing;
  std::ranges::set_difference(asked, seen, std::inserter(missing, missing.end()));
  EXPECT_EQ(missing, std::set<int>()) << "asked for, and not shown";
  missing.clear();
  std::ranges::set_intersection(numbersOfHeader(false), asked,
                                std::inserter(missing, missing.end()));
  EXPECT_EQ(missing, std::set<int>()) << "asked for all the same";
}

}  // namespace
}  // namespace gantt
