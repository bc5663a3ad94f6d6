#pragma once

#include <span>

#include "app/print/print_options.h"
#include "app/print/print_settings.h"
#include "app/settings/print/print_object.h"
#include "wrapper/chart.h"
#include "wrapper/printing.h"

namespace app {

// The print object of a control. It owns a printer of the engine, lends it to a chart for one
// action, and keeps its settings in texts and files. It draws nothing itself.
//
//   holder.getPrintControl().attach(std::make_unique<QuoPrintControl>(holder.getGfClient()));
class QuoPrintControl final : public PrintObject {
 public:
  static constexpr TextView kDefaultFile = u"ycprint.ini";
  static constexpr TextView kDefaultSection = u"ycprint";

  explicit QuoPrintControl(RyClient& client);
  ~QuoPrintControl() override;

  GfPageLayout& pageLayout() override { return layout_; }
  PrintOptions& options() { return options_; }
  void setLanguage(DateLanguage language) override { options_.language = language; }
  void showOption(PrintDialogOption option) override;

  void setSettings(TextView lines) override { settings_.read(lines); }
  Text getSettings() override { return settings_.write(); }
  // Without the file or the section, the layout has its defaults afterwards.
  void pcReadSettings(TextView file = kDefaultFile, TextView section = kDefaultSection);
  // Result::deviceFailed, and an unchanged file, when that can't be written.
  int pcWriteSettings(TextView file = kDefaultFile, TextView section = kDefaultSection);

  int pcPrintChart(GfChart& chart, const LegendRefresh& refreshLegend) override;
  // The dialogs lie above this layer: without them an action answers Result::unknownAttribute.
  std::function<void(GfChart&, PrintDialog, const PrintDialogContext&)> showDialog;
  DialogResult pcExecuteAction(GfChart& chart, PrintDialog dialog,
                               const PrintDialogContext& context) override;
  void measurePages(GfChart& chart, const LegendRefresh& refreshLegend,
                    const std::function<void()>& ask) override;

  // The steps of an action, for its dialog. The chart has the printer meanwhile.

  // Titles and legend need the width of the pages, and change the zoom that gives it: this goes
  // back and forth until the zoom stands.
  void refreshLayout(GfChart& chart, const LegendRefresh& refreshLegend);
  // To the printer or into a file, as the layout says. Without ranges, all pages.
  int runPrint(GfChart& chart, const LegendRefresh& refreshLegend,
               std::span<const PageRange> pages = {});

  // Whether one of these two runs: what changes the chart now belongs to it.
  bool isAtWork() const { return isAtWork_; }

  // During `work` an integrating host's picture has only the layout's columns and diagram.
  void withPrintedContents(GfChart& chart, const std::function<void()>& work);
  bool goesToPrinter() const;

 private:
  bool lacksPrinter() const;
  bool findPrinter();

  RyClient& client_;
  GfPrinter printer_;
  GfPageLayout layout_;  // the same object: only as a page layout it takes all attributes
  PrintOptions options_;
  PrintSettings settings_;
  bool inAction_ = false;
  bool isAtWork_ = false;
};

}  // namespace app
