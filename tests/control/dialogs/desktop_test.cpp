#include <gtest/gtest.h>

#include "support/control/plans.h"

namespace gantt {
namespace {

using namespace support;

YcInput keyInput(int key) { return {.Kind = YcInputKind::ycKeyDown, .Key = key}; }
constexpr int kEnter = 13, kF1 = 112;

TEST(Desktop, ADialogLiesOverTheChartUntilItIsAnswered) {
  YcGantt chart = smallPlan();
  EXPECT_FALSE(chart.OpenAboutBox());
  const std::string bare = chart.RenderPng();
  std::vector<int> helped;
  chart.YcHelpRequested([&](auto& event) { helped.push_back(static_cast<int>(event.DialogType)); });
  chart.SetInputSource([&](auto) {
    EXPECT_TRUE(chart.RenderDesktopPng() != bare && chart.RenderPng() == bare);
    return keyInput(helped.empty() ? kF1 : kEnter);
  });
  EXPECT_TRUE(chart.OpenAboutBox());
  EXPECT_EQ(helped, std::vector{5100});
  EXPECT_TRUE(chart.RenderDesktopPng() == bare);
}

TEST(Desktop, ItsPictureGrowsAroundADialog) {
  YcGantt chart(testLook());
  chart.SetSize(100, 50);
  chart.SetInputSource([&](auto) {
    EXPECT_GT(Png(chart.RenderDesktopPng()).width(), 200);
    return std::nullopt;
  });
  EXPECT_FALSE(chart.OpenAboutBox());
}

TEST(Desktop, TheSourceMayThrowOrDestroyTheControl) {
  auto chart = std::make_unique<YcGantt>();
  chart->SetInputSource([](auto) -> YcInput { throw std::domain_error("gone"); });
  EXPECT_ANY_THROW(chart->OpenAboutBox());

  int asked = 0;
  chart->SetInputSource([&](auto) { return ++asked, chart = nullptr, YcInput(); });
  EXPECT_FALSE(chart->OpenAboutBox());
  EXPECT_EQ(asked, 1);
}

TEST(Desktop, TheSourceIsNeverAskedFromWithinItself) {
  YcGantt chart = smallPlan();
  const ScratchFolder folder;
  int asked = 0;
  chart.SetInputSource([&](auto) {
    if (++asked == 1) {
      EXPECT_ANY_THROW(chart.Open(folder / "missing.csv"));
    }
    return keyInput(kEnter);
  });
  EXPECT_TRUE(chart.OpenAboutBox());
  EXPECT_EQ(asked, 1);
}

TEST(Desktop, DialogsEndWhenTheSourceReopensTheChart) {
  YcGantt chart = smallPlan();
  const ScratchFolder folder;
  chart.ExportConfiguration(folder / "plan.ini");
  chart.SetInputSource([&](auto) {
    chart.ImportConfiguration(folder / "plan.ini");
    return keyInput(kEnter);
  });
  EXPECT_FALSE(chart.OpenAboutBox());
}

}  // namespace
}  // namespace gantt
