/*
 * Plays a user's way through the Border Area page and then reads the boxes of the chart. The calls
 * on the script only line up steps; they run when ShowPropertyPages opens the dialog, so they have
 * to be written before it. Steps given to look run in between, while the dialog is open, and see
 * or change the chart at that moment. In these tests ShowPropertyPages answers true if the user's
 * edits changed the chart, and false if OK had nothing to write.
 */
#include <gtest/gtest.h>

#include "control/dialogs/dialog_host.h"
#include "support/control/plans.h"
#include "support/controls/script.h"

namespace gantt {
namespace {

using namespace support;
using enum YcBorderBoxPosition;
using enum YcBorderBoxType;

// Opens the page, on which a box is a button with a word for what it shows.
struct BorderAreaPage : testing::Test {
  // The order of the members matters: the folder outlives the chart that uses it, and the script
  // needs the desktop of a chart that already exists.
  BorderAreaPage() { chart.SetDialogFolder(folder / ""); }

  YcBorderBox box(YcBorderBoxPosition position) { return chart.BorderArea().BorderBox(position); }
  Script& open(controls::TextView shownBox) { return user.click(u"Border Area").click(shownBox); }

  ScratchFolder folder;
  YcGantt chart = smallPlan();
  Script user{detail::DnSessionContent::of(chart)->dialogHost().desktop};
};

TEST_F(BorderAreaPage, EditsTheLinesOfABox) {
  // The dialog counts lines from 1 and the chart from 0, so "3." is Text(2). Home and Enter take
  // the first of the project details, which Add inserts as "&[Current page]" behind "Page ".
  open(u"...").click(u"Text").type(u"3.", u"Page ").click(u"Project details");
  user.key(controls::Key::home).key(controls::Key::enter);
  user.click(u"Add").type(u" of 7").click(u"Font for line 3").click(u"Bold").click(u"OK");
  // The first OK closes only the dialog of the box. Until the page itself is confirmed, the chart
  // still has an empty box.
  user.click(u"OK").look([&] { EXPECT_EQ(box(ycBBXPTopLeft).Type(), ycBBXTNothing); });
  // The box is now found by the word "Text". Its texts are cleared, but Cancel drops that, and the
  // line from before must survive the final OK.
  open(u"Text").click(u"Clear all texts").click(u"Cancel").click(u"OK");
  EXPECT_TRUE(chart.ShowPropertyPages());
  EXPECT_EQ(box(ycBBXPTopLeft).Type(), ycBBXTText);
  EXPECT_EQ(box(ycBBXPTopLeft).Text(2), "Page &[Current page] of 7");
  EXPECT_TRUE(box(ycBBXPTopLeft).TextFont(2).Bold && !box(ycBBXPTopLeft).TextFont(0).Bold);
}

// Settings count from the side where lines begin.
TEST(BorderAreaPageFromRightToLeft, NamesSidesAsTheUserSeesThem) {
  YcGantt chart = smallPlan(testLookWith("[Settings]\nRightToLeft=YES"));
  Script user(detail::DnSessionContent::of(chart)->dialogHost().desktop);
  // With lines that run from right to left, the side that the user calls "Left" is the one that
  // the chart stores as ycBBXARight.
  user.click(u"Border Area").click(u"...").click(u"Text").click(u"Left").type(u"1.", u"Plan");
  user.click(u"OK").click(u"OK");
  EXPECT_TRUE(chart.ShowPropertyPages());
  EXPECT_EQ(chart.BorderArea().BorderBox(ycBBXPTopLeft).Alignment(),
            YcBorderBoxAlignment::ycBBXARight);
}

TEST_F(BorderAreaPage, KeepsWhatTheProgramWritesMeanwhile) {
  // Runs after "Plan" is typed and before it is confirmed. Both texts must be there afterwards, so
  // OK may write only what the user edited, not the whole border area as it was at the start.
  const auto write = [this] {
    box(ycBBXPTopCentered).SetType(ycBBXTText);
    box(ycBBXPTopCentered).SetText(0, "Draft");
  };
  open(u"...").click(u"Text").type(u"1.", u"Plan").look(write).click(u"OK").click(u"OK");
  EXPECT_TRUE(chart.ShowPropertyPages());
  EXPECT_EQ(box(ycBBXPTopLeft).Text(0), "Plan");
  EXPECT_EQ(box(ycBBXPTopCentered).Text(0), "Draft");

  // Here the user edits nothing, so OK must not bring back "Draft".
  user.look([this] { box(ycBBXPTopCentered).SetText(0, "Final"); }).click(u"OK");
  EXPECT_FALSE(chart.ShowPropertyPages());
  EXPECT_EQ(box(ycBBXPTopCentered).Text(0), "Final");
}

TEST_F(BorderAreaPage, WantsAPictureThatIsThere) {
  writeBytes(folder / "logo.png", chart.RenderPng());
  // Without a file the dialog of the box refuses to close, which is why the script can go on to
  // "Browse..." in it.
  open(u"...").click(u"Graphics").click(u"OK").expectMessage(u"not specified or not existent");
  user.click(u"Browse...")
      .type(u"File name:", u"logo.png")
      .key(controls::Key::enter)
      .click(u"OK")
      .click(u"OK");
  EXPECT_TRUE(chart.ShowPropertyPages());
  // Only "logo.png" was typed, but the box holds the full path. The expected path is made
  // canonical because the scratch folder may be reached through a link.
  EXPECT_EQ(box(ycBBXPTopLeft).GraphicsFileName(),
            std::filesystem::canonical(folder / "logo.png").string());
}

TEST(BorderArea, ABoxKeepsWhatItsDialogDoesNotOffer) {
  YcGantt chart(
      testLookWith("[TextPlotBox1]\nContents=TEXTWITHGRAPHICS\nGraphicsFile=logo.png\n"
                   "ObjectWidth=2550\n[TextPlotBox2]\nContents=TITLE\n"));
  // The whole configuration is compared, so an entry lost from either box would show, such as the
  // object width of the first.
  const YcConfigurationStorage before = chart.ConfigurationStorage();
  Script user(detail::DnSessionContent::of(chart)->dialogHost().desktop);
  user.click(u"Border Area").click(u"Title").click(u"OK").click(u"OK");
  EXPECT_FALSE(chart.ShowPropertyPages());
  EXPECT_EQ(chart.ConfigurationStorage(), before);
}

TEST_F(BorderAreaPage, EditsTheLegend) {
  open(u"...").click(u"Legend").click(u"Legend attributes...").click(u"Legend title visible");
  // 10.1 is refused and the focus stays in the field, so 2.5 is typed without naming it again. The
  // chart keeps hundredths: 2.5 becomes 250.
  user.type(u"Top margin:", u"10.1").click(u"OK").expectMessage(u"too high").type(u"2.5");
  user.click(u"Fixed to columns").look([&] {
    EXPECT_TRUE(user.find(u"Columns:").isEnabled() && !user.find(u"Rows:").isEnabled());
  });
  // One OK each for the legend attributes, the box and the page.
  user.type(u"Columns:", u"2").click(u"OK").click(u"OK").click(u"OK");
  EXPECT_TRUE(chart.ShowPropertyPages());
  const YcBorderBox legend = box(ycBBXPLegend);
  EXPECT_TRUE(legend.LegendTitleVisible());
  EXPECT_EQ(legend.LegendElementsTopMargin(), 250);
  EXPECT_EQ(legend.LegendElementsMaximumColumnCount(), 2);
}

}  // namespace
}  // namespace gantt
