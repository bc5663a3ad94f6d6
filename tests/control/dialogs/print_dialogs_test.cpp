#include <gtest/gtest.h>

#include <deque>
#include <functional>

#include "support/control/plans.h"

namespace gantt {
namespace {

using namespace support;

struct PrintDialogsOfAControl : testing::Test {
  static constexpr int kEnter = 13, kEscape = 27;

  PrintDialogsOfAControl() {
    chart.SetDialogFolder(folder / "");
    chart.SetInputSource([this](auto until) -> std::optional<YcInput> {
      shown = chart.RenderDesktopPng();
      if (isPrinting(until)) return ++polls, YcInput{};
      if (inputs.empty()) return {};
      const YcInput next = inputs.front();
      inputs.pop_front();
      return next;
    });
  }

  static bool isPrinting(std::optional<std::chrono::steady_clock::time_point> until) {
    return until && *until <= std::chrono::steady_clock::now();
  }
  static YcInput key(int code) { return {.Kind = YcInputKind::ycKeyDown, .Key = code}; }
  static YcInput alt(char letter) {
    return {.Kind = YcInputKind::ycKeyDown, .Alt = true, .Key = letter};
  }
  static YcInput typed(const char* text) { return {.Kind = YcInputKind::ycText, .Text = text}; }

  ScratchFolder folder;
  YcGantt chart = smallPlan();
  std::deque<YcInput> inputs;
  std::string shown;
  int polls = 0;
};

TEST_F(PrintDialogsOfAControl, CancelLeavesSettingsAndPicture) {
  const std::string picture = chart.RenderPng();
  const double zoom = chart.Printer().CurrentZoomFactor();
  for (const auto open :
       {&YcGantt::OpenPrinterSetup, &YcGantt::OpenPageSetup, &YcGantt::OpenPrintDialog,
        &YcGantt::OpenPrintPreview, &YcGantt::OpenExportDialog}) {
    inputs = {key(kEscape)};
    EXPECT_FALSE((chart.*open)());
    EXPECT_TRUE(inputs.empty() && shown != picture);
    EXPECT_TRUE(areSame(chart.RenderPng(), picture));
    EXPECT_EQ(chart.Printer().CurrentZoomFactor(), zoom);
  }
}

TEST_F(PrintDialogsOfAControl, LeaveTheViewWhereItWasScrolledBeforeAndMeanwhile) {
  chart = YcGantt(testLook());
  addStaircase(chart, 60);
  const auto scroll = [this](int day) {
    chart.ScrollToDate(march(day), YcHorizontalAlignment::ycHorCenterAligned);
  };
  scroll(20);
  const std::string early = chart.RenderPng();
  scroll(40);
  const std::string late = chart.RenderPng();
  for (const auto open : {&YcGantt::OpenPageSetup, &YcGantt::OpenPrintPreview}) {
    for (const bool scrollsMeanwhile : {false, true}) {
      scroll(40);
      int pictures = 0;
      chart.SetInputSource([&](auto) -> std::optional<YcInput> {
        chart.RenderDesktopPng();
        if (scrollsMeanwhile && pictures == 0) scroll(20);
        return ++pictures < 3 ? std::optional(YcInput{}) : std::nullopt;
      });
      (chart.*open)();
      EXPECT_TRUE(areSame(chart.RenderPng(), scrollsMeanwhile ? early : late));
    }
  }
}

TEST_F(PrintDialogsOfAControl, ThePreviewFollowsWhatTheProgramChangesMeanwhile) {
  const std::function<void()> changes[] = {
      [this] {
        chart.UpdateNodeRecord({"50", "Moved", march(2), march(4)});
        chart.DeleteNodeRecord({"40"});
        chart.InsertNodeRecord({"New", "New", march(9), march(19)});
        chart.SetVisibleProjectStart(march(20));
      },
      // The window then moves the end of the time scale, which reached to the end of a page.
      [this] { chart.SetVisibleProjectStart(march(2)); },
      [this] { chart.InsertNodeRecord({"New", "New", march(9), march(390)}); },
  };
  for (const std::function<void()>& change : changes) {
    chart = YcGantt();
    addStaircase(chart, 60);
    chart.Printer().SetScalingMode(YcScalingMode::ycZoomFactor);
    chart.Printer().SetTableTimeScaleOnAllPages(true);
    bool hasChanged = false;
    chart.SetInputSource([&](auto) -> std::optional<YcInput> {
      shown = chart.RenderDesktopPng();
      if (std::exchange(hasChanged, true)) return {};
      change();
      return YcInput{};
    });
    chart.OpenPrintPreview();
    const std::string followed = shown;
    chart.OpenPrintPreview();
    EXPECT_TRUE(areSame(shown, followed)) << &change - changes;
  }
}

TEST_F(PrintDialogsOfAControl, WhatWasConfirmedGoesIntoTheConfiguration) {
  inputs = {alt('T'), alt('B'), key(kEnter)};
  EXPECT_TRUE(chart.OpenPrinterSetup());
  inputs = {alt('L'), typed("3.5"), key(kEnter)};
  EXPECT_TRUE(chart.OpenPageSetup());

  YcGantt next = smallPlan(chart.ConfigurationStorage());
  EXPECT_EQ(next.Printer().Orientation(), YcOrientation::ycPortrait);
  EXPECT_NE(next.Printer().ColorMode(), YcGantt().Printer().ColorMode());
  EXPECT_EQ(next.Printer().AbsoluteLeftMarginInCM(), 3.5);
}

TEST_F(PrintDialogsOfAControl, AnExportGetsItsExtensionAndLeavesThePrinter) {
  inputs = {alt('N'), typed("plan"), alt('T'), typed("J"), key(kEnter)};
  EXPECT_TRUE(chart.OpenExportDialog());
  EXPECT_TRUE(readBytes(folder / "plan.jpg").starts_with("\xFF\xD8"));
  EXPECT_EQ(chart.PrintToPdf(folder / "plan.pdf"), YcPrintResultState::ycPrintingSucceeded);
  EXPECT_TRUE(readBytes(folder / "plan.pdf").starts_with("%PDF"));
}

TEST_F(PrintDialogsOfAControl, DrawingTheProgressLeavesThePagesAsTheyAre) {
  for (const int daysOfPlan : {300, 5}) {
    chart.Reset(YcResetAction::ycRemoveNodes);
    for (int i = 0; i < 300; ++i)
      chart.InsertNodeRecord(
          {std::to_string(i), "Task", march(i % daysOfPlan), march(i % daysOfPlan + 3)});
    inputs = {key(kEnter), alt('N'), typed("drawn"), key(kEnter)};
    polls = 0;
    EXPECT_TRUE(chart.OpenPrintDialog());
    EXPECT_GT(polls, 0);
    chart.PrintToPdf(folder / "plain.pdf");
    EXPECT_TRUE(readBytes(folder / "drawn.pdf") == readBytes(folder / "plain.pdf")) << daysOfPlan;
    std::filesystem::remove(folder / "drawn.pdf");
  }
}

// What the host does while a dialog waits for input.
TEST_F(PrintDialogsOfAControl, TheHostMayUseTheChartMeanwhile) {
  const struct {
    const char* what;
    std::function<void()> act;
  } cases[] = {
      {"another dialog", [&] { EXPECT_FALSE(chart.OpenPageSetup()); }},
      {"an export", [&] { chart.ExportToFile(folder / "plan.png", YcPrintOutputFormat::ycPNG); }},
      {"no panes", [&] { chart.SetSize(1, 1); }},
      {"no nodes", [&] { chart.Reset(YcResetAction::ycRemoveNodes); }},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    chart = smallPlan();
    chart.SetDialogFolder(folder / "");
    inputs = {alt('P'), key(kEnter), alt('N'), typed(c.what), key(kEnter), key(kEscape)};
    chart.SetInputSource([&, acted = false](auto until) mutable -> std::optional<YcInput> {
      if (isPrinting(until)) return YcInput{};
      if (!std::exchange(acted, true)) return c.act(), YcInput{};
      const YcInput next = inputs.front();
      inputs.pop_front();
      return next;
    });
    EXPECT_TRUE(chart.OpenPrintPreview());
    EXPECT_TRUE(readBytes(folder / (c.what + std::string(".pdf"))).starts_with("%PDF"));
  }
}

TEST_F(PrintDialogsOfAControl, ThePreviewHasZoomsAlsoWithoutTheirTexts) {
  chart.YcTextEntrySupplying([](auto& event) { event.Text.clear(); });
  chart.SetInputSource([](auto) { return key(kEscape); });
  EXPECT_FALSE(chart.OpenPrintPreview());
}

TEST_F(PrintDialogsOfAControl, AChartThatTheHostReplacesTakesItsDialogAlong) {
  for (const bool assigns : {true, false}) {
    chart.SetInputSource([&](auto) {
      assigns ? void(chart = smallPlan()) : chart.Reset(YcResetAction::ycReloadConfiguration);
      return YcInput{};
    });
    EXPECT_FALSE(chart.OpenPrintPreview());
    EXPECT_FALSE(chart.RenderPng().empty());
  }
}

}  // namespace
}  // namespace gantt
