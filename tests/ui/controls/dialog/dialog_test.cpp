/*
 * Tests the dialog's controls in two layers. The first tests call the conversion of typed text
 * directly, for spin values and for whole numbers. The last one drives a sheet with a scripted
 * user: the steps are queued first and run inside the modal call, with checks between them. It
 * follows a value from the typed text through the staged copy to the layer, which changes only
 * when the commit goes through.
 */
#include "ui/controls/dialog/dialog.h"

#include <gtest/gtest.h>

#include "app/appearance/layers/layer_handler.h"
#include "app/base/messenger.h"
#include "app/model/chart/bar_chart.h"
#include "support/app/chart_fixture.h"
#include "support/controls/script.h"
#include "ui/controls/dialog/property_page.h"
#include "ui/controls/dialog/spin.h"
#include "ui/controls/dialog/values.h"

namespace ui {
namespace {

using Layer = app::RyLayerBase;

// Values are whole hundredths of a millimetre: 1230 is 12.30 mm, and the maximum of 10000 is
// 100.00 mm.
const KlBASpinControlInfo kMillimetres{.format = u"%5.2f mm", .factor = 100, .maximum = 10000};

// Gives the value and its text as "1230=12.30 mm", or the message when the text was refused, so
// that one string covers both outcomes.
std::string shownAfterTyping(const KlBASpinControlInfo& info, TextView typed) {
  const auto read = readSpinValue(info, typed, app::KlBADDXErrorHandler());
  const int* const value = std::get_if<int>(&read);
  return value ? std::to_string(*value) + '=' + app::toUtf8(formatSpinValue(info, *value))
               : app::toUtf8(std::get<Text>(read));
}

TEST(Spin, ReadsNumbersWithTheirUnit) {
  // The limits are no multiples of the step, so the usable range is -10 to 90. That is why "-15"
  // is too low although it equals the minimum.
  const KlBASpinControlInfo tens{.format = u"%ld%%", .step = 10, .minimum = -15, .maximum = 95};
  // A comma serves as decimal point, and case and outer blanks don't matter: " +1,005MM " is 100.5
  // hundredths, rounded to 101. Other units of length are converted, so 1.5 cm gives 1500, and
  // 60mm gives 6000 in a format of thousandths of a centimetre.
  const struct {
    KlBASpinControlInfo info;
    TextView typed;
    const char* outcome;
  } cases[] = {
      {kMillimetres, u"12.3", "1230=12.30 mm"},
      {kMillimetres, u" +1,005MM ", "101=1.01 mm"},
      {kMillimetres, u"200", "Value \"200\" is too high.\n\nThe maximum value is \"100.00 mm\"."},
      {kMillimetres, u"1.5 cm", "1500=15.00 mm"},
      {{.format = u"%5.3f cm", .factor = 1000, .maximum = 50000}, u"60mm", "6000=6.000 cm"},
      {kMillimetres, u"12.3 in", "Inserted unit \"in\" is not allowed.\n\nTake unit of \"mm\"."},
      {kMillimetres, u"  ", "No value is available."},
      {kMillimetres, u"mm", "No value is available."},
      {kMillimetres, u"1.5e+1mm", "1500=15.00 mm"},
      {{.format = u"%3.1d", .maximum = 9}, u"7", "7=7"},
      {tens, u"30", "30=30%"},
      {tens, u"-15", "Value \"-15\" is too low.\n\nThe minimum value is \"-10%\"."},
      {tens, u"99999999999999",
       "Value \"99999999999999\" is too high.\n\nThe maximum value is \"90%\"."},
      {{.maximum = 9}, u"1.5", "Inserted unit \".5\" is not allowed.\n\nTake no unit."},
      {{.format = u"% d"}, u"0", "Format string is wrong. Please report to HALVOREN."},
  };
  for (const auto& one : cases) EXPECT_EQ(shownAfterTyping(one.info, one.typed), one.outcome);
  // A step goes to the next multiple of ten, not ten further: 33 becomes 40 or 30. From 90 there
  // is no way up, as 100 is above 95, while 500 is brought back to 90.
  EXPECT_EQ(stepSpinValue(tens, 33, 1), 40);
  EXPECT_EQ(stepSpinValue(tens, 33, -1), 30);
  EXPECT_EQ(stepSpinValue(tens, 90, 1), std::nullopt);
  EXPECT_EQ(stepSpinValue(tens, 500, 1), 90);
}

TEST(TypedValues, TakeOnlyWholeTexts) {
  int whole = 0;
  // A true result of take() means that the text was refused. "100" is a whole number, but fails
  // the condition given here.
  const TypedValue integer = typedInteger(value(whole), [](double number) { return number < 100; });
  for (const TextView text : {u"", u"1-2", u"+", u"+-1", u"1.5", u"1e5", u"100"})
    EXPECT_TRUE(integer.take(Text(text)));
  EXPECT_FALSE(integer.take(u" -12 "));
  EXPECT_EQ(whole, -12);
}

// A sheet of one page.
class HeightSheet final : public KlBADialog, private KlBABasePPGDialog {
 public:
  HeightSheet(const DialogContext& context, Layer& layer)
      : KlBADialog(context, u"Layer", DialogId::about, {.apply = true}),
        KlBABasePPGDialog(u"Height", DialogId::about),
        layer_(layer) {}

 private:
  Layout content() override {
    // Both controls edit staged copies; the layer keeps its values until apply() runs in commit().
    return column(check(u"Visible", staged(yesNo(layer_, Layer::kVisible))),
                  form({{u"Height:", spin(staged(number(layer_, Layer::kHeight)), kMillimetres)}}));
  }
  // Both bases are the same object here, so the dialog must be told to ask its page whether
  // something changed.
  bool isModified() const override { return KlBABasePPGDialog::isModified(); }
  bool commit() override {
    if (!app::KlBAMessenger::askUser(u"Really?")) {
      // False keeps the sheet open with its staged values, so the test can press Apply again
      // without typing.
      return app::KlBAMessenger::showError(u"Not applied"), false;
    }
    return apply(), true;
  }

  Layer& layer_;
};

TEST(ApplicationDialog, AppliesStagedValuesAndShowsMessages) {
  support::ChartFixture plan;
  Layer& layer = *plan.chart().getLayerHandler().at(0);
  const int before = layer.getInt(Layer::kHeight);
  Desktop desktop;
  support::Script user(desktop);
  HeightSheet sheet({desktop, plan.holder, &plan.view}, layer);

  // Two clicks bring the box back to its first state, which counts as unmodified.
  user.click(u"Visible").click(u"Visible").look([&] {
    EXPECT_FALSE(user.find(u"Apply").isEnabled());
  });
  // 200 mm exceeds the maximum of 100 mm, so the message comes before commit() can ask its
  // question.
  user.type(u"Height:", u"200").click(u"Apply").expectMessage(u"too high");
  user.type(u"12.3").click(u"Apply").expectMessage(u"Really?", u"No").expectMessage(u"Not applied");
  user.look([&] { EXPECT_EQ(layer.getInt(Layer::kHeight), before); });
  // The height is applied before the box is clicked, so Cancel drops only the later change.
  user.click(u"Apply").expectMessage(u"Really?", u"Yes").click(u"Visible").click(u"Cancel");
  // The steps queued above run in here. Cancel makes the result false, but hasApplied() still
  // tells of the Apply.
  EXPECT_FALSE(sheet.doModalWithFont());
  EXPECT_TRUE(sheet.hasApplied());
  EXPECT_EQ(layer.getInt(Layer::kHeight), 1230);
  EXPECT_TRUE(layer.evaluateYesNoString(Layer::kVisible));
  // With the sheet closed nobody answers, and the question counts as declined.
  EXPECT_FALSE(app::KlBAMessenger::askUser(u"Anybody?"));
}

}  // namespace
}  // namespace ui
