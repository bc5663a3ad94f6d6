/*
 * Tests dialogs that are drawn by the control itself and fed by an input source. While a dialog is
 * open, the source is called whenever the dialog needs input; a key or text goes on to the dialog,
 * and an empty answer ends it unconfirmed. Within the source the tests render the desktop, parse
 * the reply meant for a web page, or disturb the control by throwing, destroying it or loading a
 * configuration. What they collect there is compared once the dialog has returned.
 */
#include <gtest/gtest.h>

#include <nlohmann/json.hpp>

#include "support/control/plans.h"

namespace gantt {
namespace {

using namespace support;

YcInput keyInput(int key) { return {.Kind = YcInputKind::ycKeyDown, .Key = key}; }
constexpr int kTab = 9, kEnter = 13, kEscape = 27, kUp = 38, kDown = 40;
constexpr int kF1 = 112, kF2 = 113, kF4 = 115;

TEST(Desktop, ADialogLiesOverTheChartUntilItIsAnswered) {
  YcGantt chart = smallPlan();
  // Without a source nobody could answer, so the dialog does not open.
  EXPECT_FALSE(chart.OpenAboutBox());
  const std::string bare = chart.RenderPng();
  std::vector<int> helped;
  chart.YcHelpRequested([&](auto& event) { helped.push_back(static_cast<int>(event.DialogType)); });
  chart.SetInputSource([&](auto) {
    EXPECT_TRUE(chart.RenderDesktopPng() != bare && chart.RenderPng() == bare);
    // The first call answers F1, which raises the help event and leaves the dialog open. The next
    // one sees that and answers Enter.
    return keyInput(helped.empty() ? kF1 : kEnter);
  });
  EXPECT_TRUE(chart.OpenAboutBox());
  EXPECT_EQ(helped, std::vector{5100});
  EXPECT_TRUE(areSame(chart.RenderDesktopPng(), bare));
}

TEST(Desktop, ItsPictureGrowsAroundADialog) {
  YcGantt chart(testLook());
  // The chart is smaller than the dialog, so the picture of the desktop has to become wider than
  // the 100 pixels set here.
  chart.SetSize(100, 50);
  chart.SetInputSource([&](auto) {
    EXPECT_GT(Png(chart.RenderDesktopPng()).width(), 200);
    return std::nullopt;
  });
  EXPECT_FALSE(chart.OpenAboutBox());
}

TEST(Desktop, TheSourceMayThrowOrDestroyTheControl) {
  auto chart = std::make_unique<YcGantt>();
  // The exception must come out of OpenAboutBox, to whoever opened the dialog.
  chart->SetInputSource([](auto) -> YcInput { throw std::domain_error("gone"); });
  EXPECT_ANY_THROW(chart->OpenAboutBox());

  int asked = 0;
  // The source destroys the control and still returns an input. The dialog must end as not
  // confirmed, without asking again.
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
      // A failed Open inside the source has to throw at once. Reporting it in a dialog would ask
      // the source again, and asked would become 2.
      EXPECT_ANY_THROW(chart.Open(folder / "missing.csv"));
    }
    return keyInput(kEnter);
  });
  EXPECT_TRUE(chart.OpenAboutBox());
  EXPECT_EQ(asked, 1);
}

// A page keeps a text field at the caret, and the visitor's own clipboard in step.
TEST(Desktop, ThePageHearsOfTheCaretAndOfWhatIsCopied) {
  YcGantt chart = smallPlan();
  const auto withControl = [](int letter, const char* text = "") {
    return YcInput{.Kind = YcInputKind::ycKeyDown, .Control = true, .Key = letter, .Text = text};
  };
  // F2 opens the editor, "Söller" is pasted and "!" typed, then all of it is selected and copied,
  // and "New" is pasted over it.
  std::vector<YcInput> inputs{
      keyInput(kF2),    withControl('V', "Söller"), {.Kind = YcInputKind::ycText, .Text = "!"},
      withControl('A'), withControl('C'),           withControl('V', "New")};
  std::vector<bool> hasCaret;
  std::string copied;
  chart.SetInputSource([&](auto until) -> std::optional<YcInput> {
    const auto dialog = nlohmann::json::parse(chart.DialogReply(until, {}))["dialog"];
    hasCaret.push_back(!dialog["caret"].is_null());
    // Appended and not assigned, so a copy reported twice would show.
    if (!dialog["copied"].is_null()) copied += dialog["copied"];
    if (inputs.empty()) return std::nullopt;
    // Takes the first input out of the list and returns it.
    return std::exchange(inputs, {inputs.begin() + 1, inputs.end()}).front();
  });
  chart.EditNode(chart.NodeByID("2"));
  // Seven entries for six inputs, as the last call finds the list empty. Only the first, before
  // F2, has no caret.
  EXPECT_EQ(hasCaret, (std::vector{false, true, true, true, true, true, true}));
  EXPECT_EQ(copied, "Söller!");
}

TEST(Desktop, ThePageHearsWhatHasTheFocus) {
  YcGantt chart = smallPlan();
  std::vector<YcInput> inputs;
  std::vector<std::string> names;
  chart.SetInputSource([&](auto until) -> std::optional<YcInput> {
    // The focus is noted before the next input is given, so there is one name more than there are
    // inputs.
    names.push_back(nlohmann::json::parse(chart.DialogReply(until, {}))["dialog"]["focused"]);
    if (inputs.empty()) return std::nullopt;
    return std::exchange(inputs, {inputs.begin() + 1, inputs.end()}).front();
  });
  // F4 opens the list of modes, Up moves to "Zoom factor", Escape restores the mode from before,
  // and Tab goes on to the next field.
  inputs = {keyInput(kF4), keyInput(kUp), keyInput(kEscape), keyInput(kTab)};
  chart.OpenPageSetup();
  EXPECT_EQ(names, (std::vector<std::string>{"Page Setup, Scaling, Mode: Fit to page counts",
                                             "Fit to page counts", "Zoom factor",
                                             "Page Setup, Scaling, Mode: Fit to page counts",
                                             "Page Setup, Scaling, Maximum width: 1"}));
  names.clear();
  inputs = {keyInput(kDown), keyInput(kTab), keyInput(kTab)};
  chart.EditNode(chart.NodeByID("2"));
  EXPECT_EQ(names,
            (std::vector<std::string>{"Edit Data, Code, Values", "Edit Data, Done, Values, 40",
                                      "Edit Data, Done, Visible, Yes",
                                      "Edit Data, Node \"2\", Mark all fields as 'visible'"}));

  // The program now refuses each change. The first Enter ends the cell, the second confirms the
  // dialog, and the message about the refusal takes the focus.
  chart.YcNodeModifying([](YcNodeModifyingEventArgs& change) {
    change.ReturnStatus = YcReturnStatus::ycRetStatFalse;
  });
  inputs = {keyInput(kF2),
            {.Kind = YcInputKind::ycText, .Text = "!"},
            keyInput(kEnter),
            keyInput(kEnter)};
  chart.EditNode(chart.NodeByID("2"));
  EXPECT_EQ(names.back(), "Message, The change was not accepted., OK");
}

TEST(Desktop, ThePageHearsOfATextThatComesDuringADialog) {
  YcGantt chart = smallPlan();
  const YcRequest press{
      {"gantt.cmd", "doubleclick"}, {"gantt.x", "541"}, {"gantt.y", "93"}, {"gantt.value", "Dig"}};
  std::vector<bool> isLost;
  chart.SetInputSource([&](auto until) -> std::optional<YcInput> {
    // The same request is passed twice. The first time it is the press that opened the dialog, the
    // second time it counts as another that arrives meanwhile, whose text is lost.
    isLost.push_back(nlohmann::json::parse(chart.DialogReply(until, press))["valueLost"]);
    if (isLost.size() == 2) return std::nullopt;
    // An empty input changes nothing, but makes the dialog ask again.
    return YcInput();
  });
  chart.HandleRequest(press);
  EXPECT_EQ(isLost, (std::vector{false, true})) << "the second is never handled";
}

TEST(Desktop, DialogsEndWhenTheSourceReopensTheChart) {
  YcGantt chart = smallPlan();
  const ScratchFolder folder;
  chart.ExportConfiguration(folder / "plan.ini");
  chart.SetInputSource([&](auto) {
    // The import ends the dialog, so the Enter that follows comes too late to confirm it.
    chart.ImportConfiguration(folder / "plan.ini");
    return keyInput(kEnter);
  });
  EXPECT_FALSE(chart.OpenAboutBox());
}

}  // namespace
}  // namespace gantt
