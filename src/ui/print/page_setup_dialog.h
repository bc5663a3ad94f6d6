#pragma once

#include "ui/print/page_setup.h"
#include "ui/print/print_session.h"

namespace ui {

// Scaling, contents, footer and margins of the printed pages.
class PageSetupDialog final : public PrintSessionDialog {
 public:
  // With `onApplied` it serves a preview: it has an Apply button, and refuses what can't be
  // printed.
  explicit PageSetupDialog(const PrintSession& session, std::function<void()> onApplied = {});

  // Drops all edits, and shows the layout as it is now.
  void reload();
  // Somebody else has changed the scaling or the paper. Other edits stay.
  void reloadScaling();

 private:
  // A limit of the time scale keeps its date while it is switched off.
  struct TimeLimit {
    uint32_t PageSetup::*setting;
    uint32_t date = 0;
    Control* picker = nullptr;
  };

  Layout content() override;
  std::vector<Layout> buttons() override;
  bool isModified() const override { return setup_ != stored_; }
  bool commit() override;
  void refresh() override { justCorrected_ = false; }

  Layout scalingGroup();
  Layout tableSettings();
  Refusal takeColumnList(const Text& typed);
  Layout diagramSettings();
  Layout optionsGroup();
  Layout footerGroup();
  Layout marginsGroup();
  Layout currentGroup();
  Layout pageCountField(int& count);
  Layout marginField(PageSetup::Side side);
  std::vector<Layout> timeLimitRow(const SuppliedText& caption, TimeLimit& limit);
  template <class T>
  std::vector<Choice<T>> choicesOf(const SuppliedText& list, const std::vector<T>& values) const;

  void showTable(bool shown);
  bool scalesBy(vocabulary::Scaling scaling) const { return setup_.scaling == scaling; }
  bool canAlign() const;
  char16_t decimalSign() const;  // as the chart's numbers have it
  bool correctMargin(PageSetup::Side side);
  void measurePages();

  std::function<void()> onApplied_;
  PageSetup stored_;
  PageSetup setup_;
  int columnCount_ = 0;  // for when the table is switched on
  int foldingForm_ = 0;  // and the folding marks
  TimeLimit start_{&PageSetup::startTime};
  TimeLimit end_{&PageSetup::endTime};
  std::array<Control*, 4> marginFields_{};
  bool justCorrected_ = false;  // by the present input, so that the user has not seen it yet
  int currentZoom_ = 0;
  Size currentPages_;
};

}  // namespace ui
