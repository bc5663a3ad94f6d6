/*
 * Replaces the real print object in tests. Lines it is given are recorded while the layout is
 * reset, and both ways of output run the function onOutput, which a test can exchange. The printer
 * is declared before the layout because the layout needs its handle.
 */
#pragma once

#include "app/settings/global_data.h"
#include "app/settings/print/print_control.h"
#include "app/settings/print/print_object.h"
#include "wrapper/printing.h"

namespace app {

// Keeps what it is given, and lets a test look at the chart during an output.
struct StandIn : PrintObject {
  explicit StandIn(GfClient& client) : printer(client), layout(client, printer.getHandle()) {}

  GfPageLayout& pageLayout() override { return layout; }
  void setSettings(TextView lines) override {
    layout.set(PageLayoutAttr::reset);
    received.emplace_back(lines);
  }
  Text getSettings() override { return settings; }
  int pcPrintChart(GfChart&, const LegendRefresh& refresh) override { return onOutput(refresh); }
  void measurePages(GfChart&, const LegendRefresh&, const std::function<void()>&) override {}
  void setLanguage(DateLanguage) override {}
  void showOption(PrintDialogOption option) override { options.push_back(option); }
  // Asks for text 213 if it can, then runs the output. The second part of the result is true only
  // if a test has filled in settings.
  DialogResult pcExecuteAction(GfChart&, PrintDialog, const PrintDialogContext& context) override {
    if (context.supplyText) context.supplyText(213, suppliedText);
    return {onOutput(context.refreshLegend), !settings.empty()};
  }

  GfPrinter printer;
  GfPageLayout layout;
  std::vector<Text> received;
  std::vector<PrintDialogOption> options;
  Text settings;
  Text suppliedText;
  std::function<int(const LegendRefresh&)> onOutput = [](auto&) { return 0; };
};

inline StandIn& attachStandIn(RyGlobalDataHolder& holder) {
  holder.getPrintControl().attach(std::make_unique<StandIn>(holder.getGfClient()));
  // The cast holds because the line above has just attached a StandIn. The print control owns it,
  // so the reference must not outlive that.
  return static_cast<StandIn&>(*holder.getPrintControl().getPrintObject());
}

}  // namespace app
