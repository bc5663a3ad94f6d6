/*
 * Checks time scales at two levels: through editor helpers, which change sections and ribbons
 * directly, and through scripted dialogs, whose effect is read from the chart's properties and
 * pictures. The fixture fixes the visible project to January and February 2024, so that expected
 * start dates can be written out. Scripts are queued before AdminElements opens the dialog.
 * Afterwards the picture is compared with that of a second control made from the same
 * configuration, which has to look alike.
 */
#include <gtest/gtest.h>

#include "app/model/chart/bar_chart.h"
#include "app/scales/time_scale_handler.h"
#include "control/dialogs/dialog_host.h"
#include "support/controls/script.h"
#include "support/interaction/user.h"
#include "support/ui/grids.h"
#include "ui/elements/base/editor_helper.h"
#include "ui/elements/scales/section_lists.h"
#include "ui/elements/scales/sections.h"
#include "ui/elements/scales/time_scales.h"

namespace gantt {
namespace {

using namespace std::chrono;
using namespace support;
using app::RyScale;
using app::RySection;
using controls::Key;

class TimeScales : public InteractionTest {
 protected:
  void SetUp() override {
    chart.SetVisibleProjectStart(local_days{2024y / January / 1});
    chart.SetVisibleProjectEnd(local_days{2024y / March / 1});
  }

  ui::DialogContext dialog{detail::DnSessionContent::of(chart)->dialogHost().desktop,
                           control().holder()};
  ui::EditContext context{dialog, control().chart()};
};

TEST_F(TimeScales, ADoubleClickOnOneOpensTheirDialog) {
  bool isOpen = false;
  // The source is asked once a dialog waits for input; it gives none, which ends the dialog, so
  // the flag tells whether the double click has opened one.
  chart.SetInputSource([&](auto) {
    isOpen = true;
    return std::nullopt;
  });
  const auto opensDialog = [&] {
    isOpen = false;
    doubleClick({700, 20});
    return isOpen;
  };
  EXPECT_TRUE(opensDialog());
  chart.YcTimeScaleDoubleClicking(
      [](auto& event) { event.ReturnStatus = YcReturnStatus::ycRetStatFalse; });
  EXPECT_FALSE(opensDialog());
}

TEST_F(TimeScales, SectionsFollowEachOtherWithoutAGap) {
  ui::RyEditorHelper scales(context, ui::timeScales());
  // Two functions link the levels: the first finds the scale, the second takes the handler of its
  // sections. The cast holds because the elements of the outer helper are scales.
  ui::RyEditorHelper sections(
      context, ui::timeSections(), [&] { return scales.getElement(0); },
      [](app::RyAttribute& scale) -> app::RyHandler& {
        return static_cast<RyScale&>(scale).getSectionHandler();
      },
      &scales);
  const auto starts = [&] {
    std::vector<std::string> all;
    for (int row = 0; row < sections.size(); ++row) {
      all.push_back(app::toUtf8(sections.getElement(row)->getString(RySection::kStartDate)));
    }
    return all;
  };
  using Starts = std::vector<std::string>;
  sections.getElement(0)->setString(RySection::kStartDate, u"01.01.2024;00:00:00;");
  ASSERT_TRUE(sections.addElement(u"Next"));
  sections.getElement(1)->setString(RySection::kStartDate, u"01.02.2024;00:00:00;");
  ASSERT_TRUE(sections.addElement(u"Last"));
  // A new section begins halfway between the start of the last one and the visible end. From 1
  // February to 1 March are 29 days, half of them 14.5, and the start falls on the beginning of
  // that day, 15 February.
  EXPECT_EQ(starts(),
            (Starts{"01.01.2024;00:00:00;", "01.02.2024;00:00:00;", "15.02.2024;00:00:00;"}));

  EXPECT_TRUE(sections.moveElement(2, 1));
  EXPECT_EQ(sections.getElement(1)->getName(), u"Last");
  EXPECT_TRUE(sections.deleteElement(0));
  // Last has taken over the start of the deleted section, so the scale still begins on 1 January.
  EXPECT_EQ(starts(), (Starts{"01.01.2024;00:00:00;", "15.02.2024;00:00:00;"}));
  EXPECT_TRUE(sections.deleteElement(1));
  EXPECT_FALSE(sections.deleteElement(0)) << "one always remains";

  sections.getElement(0)->setString(RySection::kStartDate, u"29.02.2024;00:00:00;");
  ASSERT_TRUE(sections.addElement(u"Within the last day"));
  // Just one day is left, so half of it is a time of day, 12:00, and is kept.
  EXPECT_EQ(starts(), (Starts{"29.02.2024;00:00:00;", "29.02.2024;12:00:00;"}));
}

TEST_F(TimeScales, ARibbonOfAnotherTypeGetsItsUsualFormatAndTicks) {
  RySection section(*control().chart().getTimeScaleHandler().at(0)->getSection(0));
  ui::RyEditorHelper ribbons(
      context, ui::timeRibbons(), [&] { return &section; },
      [](app::RyAttribute& owner) -> app::RyHandler& {
        return static_cast<RySection&>(owner).getRibbonHandler();
      });
  const auto columns = ribbons.kind().columns(ribbons);
  const auto cell = [&](app::TextView heading) {
    const auto column = std::ranges::find(
        columns, heading, [](const ui::BoundColumn& one) { return one.look.heading; });
    return column->at(0);
  };
  const auto formatOfDays = [&](app::TextView formerType, app::TextView formerFormat) {
    // The former type is set before the former format, because a change of type may replace the
    // format; the last change is the one under test.
    cell(u"Type").set(app::Text(formerType));
    cell(u"Date format").set(app::Text(formerFormat));
    cell(u"Type").set(app::Text(u"YC_DAY"));
    return std::get<app::Text>(cell(u"Date format").get());
  };
  EXPECT_EQ(formatOfDays(u"YC_MONTH", u"MM-YY"), u"MM-YY") << "a format of the user's own";
  EXPECT_EQ(formatOfDays(u"YC_MONTH", u"MMM 'YY"), u"DD");
  const YcGantt fresh;
  const auto usual = fresh.TimeScaleCollection().Active().Section(0);
  EXPECT_EQ(formatOfDays(u"YC_MONTH", app::fromUtf8(usual.Ribbon(0).DateOutputFormat())), u"DD");
  EXPECT_EQ(formatOfDays(u"YC_WEEK", app::fromUtf8(usual.Ribbon(1).DateOutputFormat())), u"DD");

  // The same rule for numbers: 7 ticks, usual for days, become the 1 of months, while 3 is a
  // choice of the user and stays.
  const auto ticksOfMonths = [&](int typedForDays) {
    cell(u"Type").set(app::Text(u"YC_DAY"));
    cell(u"Major ticks").set(typedForDays);
    cell(u"Type").set(app::Text(u"YC_MONTH"));
    return std::get<int>(cell(u"Major ticks").get());
  };
  EXPECT_EQ(ticksOfMonths(7), 1) << "as many as days usually have";
  EXPECT_EQ(ticksOfMonths(3), 3);

  const auto refusal = cell(u"Date format").read(u"XX");
  EXPECT_TRUE(std::get<app::Text>(refusal).starts_with(u"The date/time format"));
}

TEST_F(TimeScales, AreShownAfterOk) {
  // Of another control: this one would return to the date that had been seen in its picture.
  const std::string before = User(chart.ConfigurationStorage()).snapshot().picture;
  Script script(dialog.desktop);
  script.click(u"Copy time scale").cell(0, 1);  // the copy is the current one
  script.cell(1, 0, 1).key(Key::f2).key(controls::keyOf('A'), {.control = true});
  script.type(u"5").key(Key::enter).click(u"Add time scale section").click(u"OK");
  EXPECT_TRUE(chart.TimeScaleCollection().AdminElements());
  EXPECT_EQ(chart.TimeScaleCollection().Count(), 2);
  // The 5 typed in the dialog is stored as 500, so the unit there is a hundred times that of the
  // property.
  EXPECT_EQ(chart.TimeScaleCollection().Active().Section(0).UnitWidth(), 500);

  const std::string shown = snapshot().picture;
  EXPECT_TRUE(shown != before);
  EXPECT_TRUE(User(chart.ConfigurationStorage()).snapshot().picture == shown);
}

// With a narrower unit than usual, since the whole scale has to fit the engine's coordinates.
TEST_F(TimeScales, CanCountSeconds) {
  Script script(dialog.desktop);
  // Home goes to the first entry of the list of units, which has to be the one for seconds.
  script.clickAt(cellUnder(dialog.desktop, u"Time unit", 0, 1)).key(Key::f4).key(Key::home);
  script.key(Key::enter).click(u"OK");
  EXPECT_TRUE(chart.TimeScaleCollection().AdminElements());
  EXPECT_LT(chart.TimeScaleCollection().Active().Section(0).UnitWidth(), ui::kUsualUnitWidth);
  EXPECT_TRUE(User(chart.ConfigurationStorage()).snapshot().picture == snapshot().picture);
}

}  // namespace
}  // namespace gantt
