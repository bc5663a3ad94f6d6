#pragma once

#include <array>

#include "app/chart_types.h"
#include "app/settings/border/text_plot_data.h"
#include "foundation/core/time_unit.h"
#include "ui/dialogs/pages/page.h"

// The pages of the sheet, in their order.
namespace ui {

std::vector<std::unique_ptr<RyBasePPGDialog>> makeChartPages(const PageContext& context);

// The time that is shown, formats, switches, and the configuration as a file.
class ActXGeneralPropPage final : public RyBasePPGDialog {
 public:
  explicit ActXGeneralPropPage(const PageContext& context);

 private:
  Layout content() override;
  Refusal validate() override;

  Layout endOfTime(uint32_t app::DateSpan::*end, Control*& field);
  Layout dateFormats();
  Layout numberFormats();
  void chooseImport();
  void exportNow();

  Staged<app::DateSpan> shownTime_;
  Staged<app::TimeUnit> timeUnit_;
  Control* startField_ = nullptr;
  Control* endField_ = nullptr;
};

// Rows, areas, scroll bars and colours.
class KlAutoBarLayoutPPG final : public RyBasePPGDialog {
 public:
  explicit KlAutoBarLayoutPPG(const PageContext& context);

 private:
  Layout content() override;

  Layout areasGroup();
  Layout scrollBarsGroup();
  Layout colorsGroup();
  void editTrackingSpace();

  enum class Areas { gantt, ganttAndHistogram, histogram };
  Staged<Areas> areas_;
  Staged<std::vector<Text>> trackingSpace_;  // the fill, slot by slot
};

// Which fields the nodes read, how selected ones are marked, and what the user may do with them.
class KlAutoLayoutPPG final : public TablePage {
 public:
  explicit KlAutoLayoutPPG(const PageContext& context);

 private:
  Layout content() override;

  Layout dataGroup();
  Layout marksGroup();
  Layout behaviorOptions();
};

// Which fields the links read.
class KlAutoLinkPPG final : public TablePage {
 public:
  explicit KlAutoLinkPPG(const PageContext& context);

 private:
  Layout content() override;
  Layout dataGroup();
};

// Which fields the scheduler reads and writes.
class KlAutoSchedulePPG final : public RyBasePPGDialog {
 public:
  explicit KlAutoSchedulePPG(const PageContext& context);

 private:
  Layout content() override;
  Layout linkFields();
  bool keyDown(const Input& input) override;
};

// The way to the dialogs of all that is configured.
class KlAutoElementPPG final : public RyBasePPGDialog {
 public:
  explicit KlAutoElementPPG(const PageContext& context);

 private:
  Layout content() override;
};

// What the boxes around a printed chart show.
class RyTextPlotDialog final : public RyBasePPGDialog {
 public:
  explicit RyTextPlotDialog(const PageContext& context);

 private:
  Layout content() override;
  bool isModified() const override;
  void apply() override;

  void editBox(int box);
  void nameBoxes();

  app::RyTextPlotData edited_;
  app::RyTextPlotData former_;  // the chart's when it was copied
  std::array<Control*, app::RyTextPlotData::kBoxes> boxes_{};
};

}  // namespace ui
