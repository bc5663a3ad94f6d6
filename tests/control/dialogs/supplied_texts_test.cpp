/*
 * Answers each request of the control for a text with the number of that text between signs, then
 * drives the control through its output, dialogs and printing and looks for the numbers in what
 * appears. The fixture's handler fills asked; painted texts, tool tips, status lines, a printed
 * file and returned texts fill seen. Dialog walks record their steps first and then open the
 * dialog that plays them. The test at the end runs the walks on one chart and compares asked with
 * seen and with the header, which makes sense only after the last walk.
 */
#include <gtest/gtest.h>

#include <regex>
#include <set>

#include "app/base/dates/date_reader.h"
#include "app/base/dialogs/input_messages.h"
#include "app/base/texts/refusal_text.h"
#include "app/model/document/project.h"
#include "app/settings/border/text_plot_data.h"
#include "app/settings/global_data.h"
#include "app/settings/node_edit_data.h"
#include "app/settings/tools.h"
#include "command_output.h"
#include "control/dialogs/dialog_host.h"
#include "platform/ui/controls/common/file_dialog.h"
#include "support/interaction/full_scene.h"
#include "support/ui/grids.h"
#include "ui/controls/dialog/spin.h"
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
  // Layouts arrive already broken into lines. A mark is found later only if it lies within one
  // line, since each line gets a line break of its own.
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
  // The comma belongs to the pattern: an entry without one, as the last of an enumeration may be,
  // is not counted.
  static const std::regex entry("= (\\d+),");
  std::set<int> numbers;
  for (std::sregex_iterator one(part.begin(), part.end(), entry), end; one != end; ++one) {
    numbers.insert(std::stoi((*one)[1]));
  }
  return numbers;
}

class SuppliedTexts : public testing::Test {
 protected:
  // The members exist before this body runs, so texts asked for while the user's chart was being
  // built are not recorded.
  SuppliedTexts() {
    chart().SetDialogFolder(folder / "");
    // Status texts are taken from the event, so they count without being painted on the desktop.
    chart().YcStatusLineWritten([this](auto& event) { see(event.Text); });
    chart().YcTextEntrySupplying([this](YcTextEntrySupplyingEventArgs& event) {
      const int number = static_cast<int>(event.ControlIndex);
      EXPECT_FALSE(event.Text.empty()) << number;
      asked.insert(number);
      // A list keeps the number of its items, and a sentence the places for values.
      const auto bars = std::ranges::count(event.Text, '|');
      const std::string builtIn = std::exchange(event.Text, marked(number));
      static const std::regex place("%[s1-9]");
      for (std::sregex_iterator one(builtIn.begin(), builtIn.end(), place), end; one != end; ++one)
        event.Text += ' ' + one->str();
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
  // Paints the whole desktop into a collector, then adds the tool tips of the controls that are
  // shown, which spares the scripts from resting the mouse on each of them.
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
  // The steps are recorded before open() is called, because that call returns only when the dialog
  // has closed. The script lives in this function, so whatever open() starts has to be finished
  // when it returns.
  void use(const std::function<void()>& open, const Steps& steps) {
    Script script(desktop());
    steps(script);
    // A clock that moves on by a second each time it is read, so that delays pass without waiting.
    desktop().now = [time = controls::Desktop::Clock::time_point()]() mutable {
      return time += std::chrono::seconds(1);
    };
    // Each request for input is the moment to look: what the previous step left is painted before
    // the next step is fetched. While printing is in progress an empty input is given instead, so
    // that the script's next step is kept for the window that comes after.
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
      app::QuoPrintControl printer(holder().getPrintControl(), user.control().chart());
      printer.runDialog(app::PrintDialog::preview, context.view, [&](const auto& host) {
        app::PrintSettings& settings = printer.control().settings();
        settings.showsSuppressEmptyPages.value = true;
        // Off unless a caller switches it on, as setUpPages() does to type a column range.
        settings.showsTableColumnRange.value = false;
        printer.pageLayout().set(ui::PageLayoutAttr::scaling, vocabulary::Scaling::zoom);
        open({context, printer, printer.engineChart(), host});
      });
    };
    useDialog(run, steps);
  }

  // Each uses a part of the control that has texts.
  void writeOnTheChart();
  void askAsAPage();
  void useTheMouse();
  void editRecords();
  void openSettings();
  void makeMistakes();
  void chooseFiles();
  void choosePrinters();
  void setUpPages();
  void printPages();

  ScratchFolder folder;
  User user = withEverything("[BarParameter]\nResizeNumericSectionByChangingBUW=YES\n");
  // asked holds the numbers that the control has requested, seen those found in something it put
  // out. Both only grow, from one walk to the next.
  std::set<int> asked, seen;
};

using enum YcTextEntryIndex;

const Text ok = named(ycTXEPrctBtOk);

std::function<void(Script&)> click(YcTextEntryIndex entry) {
  return [=](Script& script) { script.click(named(entry)); };
}

void SuppliedTexts::writeOnTheChart() {
  // Goes through 61 days, 1 to 361, in steps of six, which reaches each weekday and each month.
  // day / 6 % 2 alternates between 0 and 1, so day 1 is taken at 01:00, day 7 at 13:00 and day 13
  // at 01:00 again: both halves of the day occur.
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
  // The legend goes to a PDF file, not to a collector, so pdftotext reads it back; the final dash
  // sends its result to standard output.
  see(outputOf("pdftotext " + folder / "legend.pdf" + " -"));
}

void SuppliedTexts::askAsAPage() {
  see(chart().HandleRequest({{"gantt.cmd", "paint"}, {"gantt.seen", ""}}));
  EXPECT_TRUE(seen.contains(static_cast<int>(ycTXEPageUnreachable)));
  // getText() asks the supplying handler and returns its answer, so these two get into asked and
  // seen at once, without a group on the screen.
  for (const int stateOfGroup : {18469, 18470}) see(holder().getText(stateOfGroup));
}

void SuppliedTexts::useTheMouse() {
  // No result is read in these sweeps: what hovering brings out arrives through the status line
  // handler. Steps of two pixels are small enough to touch narrow places too.
  for (int x = 0; x < 1200; x += 2) {
    for (const int y : {20, 30, 63, 93}) user.hover({x, y});
  }
  for (int y = 250; y < 600; y += 2) user.hover({390, y});
  const YcInfoWindow info = chart().InfoWindow();
  info.SetVisible(true);
  // The order matters, as the formats stay set: the first round shows the info texts without them,
  // the second with them.
  for (const bool withFormats : {false, true}) {
    const std::string format = "DD.MM.YY";
    if (withFormats) info.SetOutputFormatForCenterDate(format);
    if (withFormats) info.SetOutputFormatForDuration("C3");
    // Pressing and moving 22 pixels to the right begins a change whose info text can be read.
    // Cancelling it gives the second round the same start.
    user.press({541, 93});
    user.hover({563, 93});
    see(user.mouse().getInfoText());
    user.mouse().cancelInteraction();
  }
}

void SuppliedTexts::editRecords() {
  // Unsorted fields keep their order, so that kDuration is also the row of the duration.
  user.control().project().getNodeEditData().setSortEntries(false);
  for (const char* id : {"1", "2", "3"}) chart().NodeByID(id).SetMarked(true);
  use([this] { chart().EditMarkedNodes(); },
      [&](Script& script) {
        // The refused x leaves the cell in edit, so the correction goes on with Ctrl+A and needs
        // no new click. Apply then keeps the dialog open, and the close button ends it.
        script.cell(1, kDuration)
            .key(controls::keyOf('A'), {.control = true})
            .type(u"x")
            .key(Key::enter);
        script.expectMessage(named(ycTXEErrTxtSpinNumberFormatInt), ok);
        script.key(controls::keyOf('A'), {.control = true}).type(u"7").key(Key::enter);
        script.click(named(ycTXEDlgNedIdapply)).click(named(ycTXEDlgNedIdclose));
      });
  use([this] { chart().EditLink(chart().LinkCollection().FirstLink()); },
      [this](Script& script) {
        // The grid exists only once the dialog is open, so the search for its button is wrapped in
        // a function that runs with the step.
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
}

void SuppliedTexts::openSettings() {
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
}

void SuppliedTexts::makeMistakes() {
  app::KlBADDXErrorHandler reporter;
  reporter.setTextProvider(&holder());
  // Each pair goes wrong in another way: no date at all, a missing year, month or day, month 13,
  // 31 February, hour 25, minute 60 and second 60.
  const std::pair<app::TextView, app::TextView> dates[] = {{u"DD.MM.YY", u"soon"},
                                                           {u"DD.MM.YY", u"15.3."},
                                                           {u"DD.MMM", u"15"},
                                                           {u"DD.MMM", u"March"},
                                                           {u"DD.MM.YY", u"15.13.27"},
                                                           {u"DD.MM.YY", u"31.2.27"},
                                                           {u"DD.MM.YY", u"1.1.27 25:00"},
                                                           {u"DD.MM.YY", u"1.1.27 1:60"},
                                                           {u"DD.MM.YY", u"1.1.27 1:01:60"}};
  for (const auto& [format, typed] : dates) {
    see(reporter.explain(app::DateReader(format).findFault(typed), typed, format));
  }
  const ui::KlBASpinControlInfo plain{.maximum = 9}, withUnit{.format = u"%d mm", .maximum = 9};
  for (const app::TextView typed : {u"", u"10", u"-1", u"5 kg"}) {
    // std::get throws if a value is accepted, so both controls have to refuse all four inputs:
    // nothing typed, more than the maximum of 9, a negative number and a foreign unit.
    see(std::get<Text>(ui::readSpinValue(plain, typed, reporter)));
    see(std::get<Text>(ui::readSpinValue(withUnit, typed, reporter)));
  }
  see(reporter.formatMessageWithText(static_cast<int>(app::ValueMessage::notDecimal), u"x"));
  use([this] { chart().ShowPropertyPages(); },
      [&](Script& script) {
        // The labels of these pages are addressed by their plain wording; only the buttons and
        // messages carry numbers here. Both refusals leave the pages open, hence Cancel at the
        // end.
        script.click(u"General").type(u"Project end:", u"01.01.2020").click(ok);
        script.expectMessage(named(ycTXEErrTxtEndNotLaterThanStart), ok);
        script.type(u"Project start:", u"01.01.2030").click(ok);
        script.expectMessage(named(ycTXEErrTxtStartNotEarlierThanEnd), ok);
        script.click(named(ycTXEPrctBtCancel));
      });
  using Refusal = app::RefusalText;
  for (const int refusal :
       {Refusal::notWhole,       Refusal::notNumber,      Refusal::notDate,
        Refusal::notAccepted,    Refusal::closedPicture,  Refusal::fieldGone,
        Refusal::ruleBroken,     Refusal::wrongOrder,     Refusal::idInUse,
        Refusal::noDuration,     Refusal::idEmpty,        Refusal::invalidData,
        Refusal::recordGone,     Refusal::yearOutOfRange, Refusal::noLinkType,
        Refusal::nothingToPaste, Refusal::partlyAccepted, Refusal::changedMeanwhile,
        Refusal::notEnoughWork,  Refusal::notForTyping}) {
    see(holder().getText(refusal));
  }
}

void SuppliedTexts::chooseFiles() {
  writeBytes(folder / "old", "");
  using Purpose = controls::FileRequest::Purpose;
  const auto chooseFile = [&](Purpose purpose, const Steps& steps) {
    useDialog(
        [=](const ui::DialogContext& context) {
          controls::chooseFile(context.desktop, {.folder = context.fileFolder, .purpose = purpose});
        },
        steps);
  };
  // Each refusal keeps the dialog open, so one script can try no name, a name outside the folder
  // and one that does not exist, and then leave by Cancel.
  chooseFile(Purpose::open, [&](Script& script) {
    const Text open = named(ycTXEDlgFilIdopen), name = named(ycTXEDlgFilFileName);
    script.click(open).expectMessage(named(ycTXEDlgFilNameMissing), ok);
    script.type(name, u"../x").click(open).expectMessage(named(ycTXEDlgFilOutsideFolder), ok);
    script.type(name, u"new").click(open).expectMessage(named(ycTXEDlgFilNotFound), ok);
    script.click(named(ycTXEPrctBtCancel));
  });
  chooseFile(Purpose::save, [&](Script& script) {
    const Text save = named(ycTXEDlgFilIdsave), name = named(ycTXEDlgFilFileName);
    // There is no folder "no", so nothing can be written in it. The last name, old, belongs to the
    // file written above; Yes accepts it and closes the dialog, so no Cancel follows.
    script.type(name, u"no/x").click(save).expectMessage(named(ycTXEDlgFilNotWritable), ok);
    script.type(name, Text(300, u'x')).click(save).expectMessage(named(ycTXEDlgFilNameTooLong), ok);
    script.type(name, u"old")
        .click(save)
        .expectMessage(named(ycTXEDlgFilReplace), named(ycTXEDlgMsgYes));
  });
  useDialog(
      [&](const ui::DialogContext& context) {
        controls::chooseFile(context.desktop, {.folder = context.fileFolder,
                                               .purpose = Purpose::save,
                                               .types = {{u"Pictures", {u"png"}}}});
      },
      [&](Script& script) {
        script.type(named(ycTXEDlgFilFileName), u"plan.pdf").click(named(ycTXEDlgFilIdsave));
        script.expectMessage(named(ycTXEDlgFilEndingAdded), ok);
      });
  useDialog([](const ui::DialogContext& context) { controls::chooseFile(context.desktop, {}); },
            [&](Script& script) { script.expectMessage(named(ycTXEDlgFilNoFolder), ok); });
  useDialog([](const ui::DialogContext& context) { controls::askYesOrNo(context.desktop, u"?"); },
            click(ycTXEDlgMsgNo));
}

void SuppliedTexts::choosePrinters() {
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
  // Of six pages, 9 is out of range, and "1,3" makes two ranges where one is allowed. Then 1 is a
  // good page, so that the 0 copies are what is refused.
  choosePrinter({plotter},
                {.pageCount = 6, .mostRanges = 1, .currentPage = true, .selection = true},
                [&](Script& script) {
                  const Text print = named(ycTXEPrctDtPrint), pages = named(ycTXEDlgPrtPageNumbers);
                  script.click(named(ycTXEDlgPrtPages));
                  script.type(pages, u"9").click(print);
                  script.expectMessage(named(ycTXEDlgPrtWrongPages), ok);
                  script.type(pages, u"1,3").click(print);
                  script.expectMessage(named(ycTXEDlgPrtTooManyRanges), ok);
                  script.type(pages, u"1").type(named(ycTXEDlgPrtCopies), u"0").click(print);
                  script.expectMessage(named(ycTXEDlgWrongWholeNumber), ok);
                  script.click(named(ycTXEPrctBtCancel));
                });
}

void SuppliedTexts::setUpPages() {
  // The returned Restore guards the option, so callers hold it in a variable for as long as their
  // dialog is open.
  const auto switchOn = [](auto& option) {
    return app::Restore(option, std::remove_reference_t<decltype(option)>{true});
  };
  const auto previewWith = [=](auto option) {
    return [=](const ui::PrintSession& session) {
      const auto chosen = switchOn(session.settings().*option);
      session.layout().set(ui::PageLayoutAttr::zoom, 400000);  // that takes several pages
      session.refreshLayout();
      ui::PreviewDialog(session).doModalWithFont();
    };
  };
  // A function, so that the middle is worked out when the drag happens, from the size that the
  // desktop has then.
  const auto middle = [this] {
    return controls::Point{desktop().size.width / 2, desktop().size.height / 2};
  };
  usePrint(previewWith(&app::PrintSettings::showsPreviewZoomFactor), [&](Script& script) {
    script.click(named(ycTXEPrctBtSingle))
        .drag(middle, {-60, 40})
        .click(named(ycTXEPrctBtAll))
        .click(named(ycTXEPrctBtAll));
    script.click(named(ycTXEPrctBtPageLayout)).click(named(ycTXEPrctDtScalingMode));
    script.key(Key::escape).click(named(ycTXEPrctBtApply)).click(named(ycTXEPrctBtCancel));
    script.click(named(ycTXEPrctBtClose));
  });
  usePrint(previewWith(&app::PrintSettings::printsDirectlyFromPreview), click(ycTXEPrctBtClose));
  usePrint(previewWith(&app::PrintSettings::integrationMode), [&](Script& script) {
    for (const YcTextEntryIndex way : {ycTXEPrctDtSendToClipboard, ycTXEPrctDtSendToMetafile}) {
      script.click(named(ycTXEPrctBtOptions)).click(named(way)).click(ok);
    }
    script.click(named(ycTXEPrctBtClose));
  });
  const auto setUpWith = [=](auto option) {
    return [=](const ui::PrintSession& session) {
      const auto chosen = switchOn(session.settings().*option);
      ui::PageSetupDialog(session).doModalWithFont();
    };
  };
  usePrint(setUpWith(&app::PrintSettings::showsMarginsInInches), click(ycTXEPrctBtCancel));
  usePrint([](const ui::PrintSession& session) { ui::exportChart(session, ui::ExportTypes::all); },
           click(ycTXEPrctBtCancel));
  usePrint(setUpWith(&app::PrintSettings::showsTableColumnRange), [&](Script& script) {
    // The range runs backwards, from 15 to 5 March, and is refused. Tab leads from the clicked
    // entry to the field for its date.
    script.click(named(ycTXEPrctDtTimeColumnStart)).key(Key::tab).type(u"15.03.27 00:00:00");
    script.click(named(ycTXEPrctDtTimeColumnEnd)).key(Key::tab).type(u"05.03.27 00:00:00");
    script.click(ok).expectMessage(named(ycTXEPrctMtTimeColumnStartAndEndIncorrect), ok);
    script.click(named(ycTXEPrctBtCancel));
  });
}

void SuppliedTexts::printPages() {
  using vocabulary::OutputType;
  const auto print = [&](OutputType type, const std::string& file, int zoom, int page,
                         const Steps& steps) {
    usePrint(
        [=, this](const ui::PrintSession& session) {
          session.layout().set(ui::PageLayoutAttr::outputType, static_cast<int>(type));
          session.layout().set(ui::PageLayoutAttr::zoom, zoom);
          session.layout().set(ui::PageLayoutAttr::repeat, vocabulary::PageRepeat::edges);
          const std::string path = file.empty() ? file : folder / file;
          session.layout().set(ui::PageLayoutAttr::outputFile, platform::fromUtf8(path));
          controls::PrintChoice choice;
          // Page 0 leaves the choice without a range, so nothing limits the pages.
          if (page > 0) choice.pages = {{page, page}};
          ui::printPages(session, choice);
        },
        steps);
  };
  const auto expect = [&](YcTextEntryIndex message) {
    return [=](Script& script) { script.expectMessage(named(message), ok); };
  };
  constexpr int kUsual = 100000, kHuge = 9999000;
  // These two run through without a step of the user: while the progress is shown, use() hands out
  // empty inputs.
  print(OutputType::printerOutput, "plan.pdf", kUsual, 0, [](Script&) {});
  print(OutputType::pngOutput, "plan.png", kUsual, 0, [](Script&) {});
  print(OutputType::printerOutput, {}, kUsual, 0, click(ycTXEPrctBtCancel));
  // Each of the remaining calls meets one obstacle: page 99, which the plan does not have, a zoom
  // nearly a hundred times the usual one, or a folder that does not exist.
  print(OutputType::printerOutput, "plan.pdf", kUsual, 99, expect(ycTXEPrctMtValueOutOfRange));
  print(OutputType::printerOutput, "plan.pdf", kHuge, 0, expect(ycTXEPrctMtSelectPaperSize));
  print(OutputType::printerOutput, "no/x.pdf", kUsual, 0, expect(ycTXEPrctMtPrintingNotPossible));
  print(OutputType::pngOutput, "no/x.png", kUsual, 0, expect(ycTXEPrctMtExportNotPossible));
}

TEST_F(SuppliedTexts, AppearWhereverTheBuiltInOnesWould) {
  writeOnTheChart();
  askAsAPage();
  useTheMouse();
  editRecords();
  openSettings();
  makeMistakes();
  chooseFiles();
  choosePrinters();
  setUpPages();
  printPages();

  // Rendering makes the control ask for the title, but a finished picture yields no text to
  // search, so the number is entered by hand.
  chart().SetWorldViewVisible(true);
  chart().RenderDesktopPng();
  seen.insert(2230);  // its title is in the picture

  // Lists the numbers that only the first set has, so that a failed comparison with the empty text
  // names them.
  const auto without = [](const std::set<int>& numbers, const std::set<int>& others) {
    std::string rest;
    for (const int number : numbers) {
      if (!others.contains(number)) rest += std::to_string(number) + ' ';
    }
    return rest;
  };
  // A text that is new to the control needs an entry in the used part of the header and a walk
  // that brings it up, or one of these comparisons fails.
  EXPECT_EQ(without(asked, seen), "") << "asked for, and not shown";
  EXPECT_EQ(without(numbersOfHeader(true), asked), "") << "never asked for";
  EXPECT_EQ(without(asked, numbersOfHeader(true)), "") << "asked for all the same";
}

}  // namespace
}  // namespace gantt
