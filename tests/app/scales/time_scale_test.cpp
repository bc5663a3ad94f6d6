/*
 * Checks the time scales of a chart from their configuration to what the chart engine shows. The
 * handler holds the scales and one of them is current; its sections and ribbons are definitions,
 * each with a counterpart in the engine once installed. Tests therefore look at both sides: the
 * text of a setting and the value of the engine's object. Sections share the visible time, January
 * 2024 unless a test says otherwise.
 */
#include <gtest/gtest.h>

#include "app/base/configuration/ini_file.h"
#include "app/calendars/calendar_handler.h"
#include "app/scales/time_scale_handler.h"
#include "app/settings/project_data.h"
#include "support/app/dated_chart.h"
#include "wrapper/scales.h"

namespace app {
namespace {

using support::DatedChart;
using Strings = std::vector<std::string>;

// The first is RGB(18,52,86), the ribbon background that sectionText writes, so its pixels reveal
// a scale built from that text.
constexpr uint32_t kHourRibbonColor = 0x123456, kWeekendColor = 0xF1F2F4;

// Writes a section and one ribbon for it. The extra keys go between the section's name and the
// ribbon's heading, so they belong to the section; they must not open a section of their own. It
// starts and ends with a line break, which allows texts to be joined.
Text sectionText(int scale, int number, const Text& keys = {}) {
  const Text name = u"TimeScale_" + toText(scale) + u"Section_" + toText(number);
  return u"\n[" + name + u"]\nName=S" + toText(number) + u'\n' + keys + u"\n[" + name +
         u"Ribbon_1]\nName=R\nType=YC_WEEK\nFillPattern=YC_NO_PATTERN\n"
         u"PatternBackground=RGB(18,52,86)\n";
}

const Text kHours =
    u"\n[TimeScale_2]\nName=Hours" + sectionText(2, 1, u"BasicUnit=YC_HOUR\nBasicUnitWidth=10");

struct Scales : DatedChart {
  using DatedChart::DatedChart;
  RyTimeScaleHandler& scales() const { return chart().getTimeScaleHandler(); }
  // Looks in the scale that is current at the time of the call. A reference taken before a switch
  // of scales stays with the former one.
  RySection& section(int index = 0) const { return *scales().getCurrRyScale()->getSection(index); }
  // Reads the starts from the engine's sections and not from the definitions, so a change shows up
  // here only after it was installed or refreshed.
  std::vector<std::string> starts() const {
    std::vector<std::string> all;
    for (const GfSection* const one : scales().getEngineSections()) {
      all.push_back(text(one->get(SectionAttr::startTime)));
    }
    return all;
  }
};

TEST(TimeScale, WithoutAConfigurationHasMonthsAndDays) {
  // The second argument takes the place of the usual configuration, which would bring a scale of
  // its own.
  const Scales plan({}, u"[Settings]");
  ASSERT_EQ(plan.scales().getCurrScaleName(), u"Standard");
  const RyScale& scale = *plan.scales().getCurrRyScale();
  EXPECT_EQ(scale.getRibbon(0, 0)->getGfRibbon()->get(RibbonAttr::kind), RibbonKind::month);
  EXPECT_EQ(scale.getRibbon(0, 1)->getGfRibbon()->get(RibbonAttr::kind), RibbonKind::day);
  // The generated names count from 1, while the indices of getRibbon count from 0.
  EXPECT_EQ(scale.getRibbon(0, 1)->getName(), u"StandardSection_1Ribbon_2");
  EXPECT_EQ(plan.view.errors, Strings());
}

TEST(TimeScale, SectionsShareTheVisibleTime) {
  const Text three = sectionText(1, 2) + sectionText(1, 3);
  // The 30 days from 1 to 31 January are split into three parts of ten.
  EXPECT_EQ(Scales(three).starts(), (Strings{"01.01.", "11.01.", "21.01."}));

  Scales plan(three +
              u"[ProjectData]\nStartSection1=01.01.2024;00:00:00;\n"
              "StartSection2=05.01.2024;00:00:00;");
  // With the second start given, the third section halves what is left: the 26 days from the 5th
  // to the 31st make 13, which leads to the 18th.
  EXPECT_EQ(plan.starts(), (Strings{"01.01.", "05.01.", "18.01."}));
  plan.scales().getCurrRyScale()->setStartDateForCurrentAndCheckOtherSections(
      plan.project(), plan.section(1), u"20.01.2024;00:00:00;");
  // Both later sections now have starts of their own, in rising order, so redistributing has to
  // keep them.
  plan.section(2).setStartTime(plan.project(), plan.at("25.01."));
  plan.scales().refreshSectionStartDates(RyTimeScaleHandler::Starts::redistributed);
  EXPECT_EQ(plan.starts(), (Strings{"01.01.", "20.01.", "25.01."}));

  // Returns the former start. The engine shows the new one after the scale has been installed
  // again.
  EXPECT_EQ(plan.scales().setSectionStart(*plan.section(1).getGfSection(), plan.at("09.01.")),
            plan.at("20.01."));
  plan.scales().installCurrentScaleIntoChart();
  EXPECT_EQ(plan.starts(), (Strings{"01.01.", "09.01.", "25.01."}));
  // The 10th lies between the starts on the 9th and the 25th, so the second section covers it.
  EXPECT_EQ(plan.scales().getEngineSectionAt(plan.at("10.01.")), plan.section(1).getGfSection());

  plan.scales().getCurrRyScale()->setStartDateFromIndex(plan.project(), 1, u"15.01.2024;00:00:00;");
  plan.scales().refreshSectionStartDates(RyTimeScaleHandler::Starts::asTheyAre);
  EXPECT_EQ(plan.starts(), (Strings{"01.01.", "15.01.", "25.01."}));
  EXPECT_EQ(plan.view.errors, Strings());
}

TEST(TimeScale, IsChosenByTheLengthOfTheProjectOrByItsName) {
  const Text rules = kHours +
                     u"[TimeScale]\nCurrentScaleName=Hours\nCalcScale1=24,Hours\n"
                     "CalcScale2=720,Days\n";
  // From 1 to 31 January are 720 hours, exactly the limit of the second rule, so Days wins over
  // the named Hours. One second more, as in the next check, and no rule fits; then the name
  // decides.
  EXPECT_EQ(Scales(rules).scales().getCurrScaleName(), u"Days");
  EXPECT_EQ(
      Scales(rules + u"[ProjectData]\nProjectEnd=31.01.2024;00:00:01;").scales().getCurrScaleName(),
      u"Hours");
  // Names are compared without regard to case, and the name is reported as it is defined. An
  // unknown name leads to the scale that the chart has anyway.
  EXPECT_EQ(Scales(kHours + u"[TimeScale]\nCurrentScaleName=hOURS").scales().getCurrScaleName(),
            u"Hours");
  EXPECT_EQ(Scales(kHours + u"[TimeScale]\nCurrentScaleName=Gone").scales().getCurrScaleName(),
            u"Days");
}

TEST(TimeScale, SwitchingShowsTheOtherOneAndLeavesNothingBehind) {
  Scales plan(kHours);
  plan.load({DatedChart::task(u"A", 2, 9)});
  const support::Picture days = plan.picture();
  ASSERT_GT(days.count(kWeekendColor), 0);
  const Handle before = plan.highestFreeHandle();

  // Days is the current scale already, so there is nothing to switch and the result is false.
  EXPECT_FALSE(plan.scales().setCurrentScaleName(u"Days"));
  EXPECT_TRUE(plan.scales().setCurrentScaleName(u"Hours"));
  EXPECT_GT(plan.picture().count(kHourRibbonColor), 0);
  EXPECT_EQ(plan.picture().count(kWeekendColor), 0);
  // Even rounds choose "days" and odd ones "Hours". The count of 101 makes the last round an even
  // one, so the loop ends on the scale that the first picture shows.
  for (int i = 0; i < 101; ++i) plan.scales().setCurrentScaleName(i % 2 ? u"Hours" : u"days");
  EXPECT_TRUE(plan.scales().uninstall());
  EXPECT_TRUE(plan.scales().installCurrentScaleIntoChart());
  EXPECT_TRUE(areSame(plan.picture(), days));
  // After so many switches and a removal, a handle that was not given back would show here.
  EXPECT_EQ(plan.highestFreeHandle(), before);
  EXPECT_EQ(plan.view.errors, Strings());
}

TEST(TimeScale, ItsEndsMoveAndItsAxisOnlyGrows) {
  Scales plan;
  RyTimeScaleHandler& scales = plan.scales();
  // The result says whether something changed; 1 January is the start already.
  EXPECT_FALSE(scales.setStartDate(plan.at("01.01.")));
  EXPECT_TRUE(scales.setStartDate(plan.at("08.01.")));
  EXPECT_TRUE(scales.setEndDate(plan.at("01.03.")));
  // The start moved to the 8th, but the axis still begins on the 1st, since it does not shrink.
  // The earlier date set next does extend it.
  EXPECT_EQ(plan.text(scales.getGfAxis()->get(AxisAttr::startTime)), "01.01.");
  EXPECT_TRUE(scales.setStartDate(plan.at("01.12.2023")));
  EXPECT_TRUE(scales.setEndDate(plan.at("15.01.")));
  EXPECT_EQ(plan.starts(), Strings{"01.12.2023"});
  // The same holds at the other end: the axis stays at 1 March, while the visible scale goes back
  // to 15 January.
  EXPECT_EQ(plan.text(scales.getGfAxis()->get(AxisAttr::endTime)), "01.03.");
  EXPECT_EQ(plan.text(scales.getEngineScale(ScalePlace::top)->get(ScaleAttr::endTime)), "15.01.");
  EXPECT_EQ(plan.view.errors, Strings());
}

TEST(TimeScale, WidthsChangeForAllSectionsOrForNone) {
  Scales plan(sectionText(1, 2, u"BasicUnit=YC_SECOND\nBasicUnitWidth=1000"));
  const auto widthOf = [&](int index) {
    return plan.section(index).getString(RySection::kBasicUnitWidth);
  };
  // Doubling would suit the first section but not the second, with its 1000 per second. So the
  // whole request is refused, and neither this nor the negative width may leave a trace in the
  // settings.
  EXPECT_FALSE(plan.scales().scaleAllSectionWidths(2));
  EXPECT_FALSE(plan.scales().setSectionUnitWidth(*plan.section(0).getGfSection(), -1));
  EXPECT_EQ(widthOf(0), u"250");
  EXPECT_FALSE(plan.scales().hasInteractiveChanges());

  // 250 * 0.001 is 0.25 for the first section, and 1000 * 0.001 is the 1 that is written for the
  // second.
  EXPECT_TRUE(plan.scales().scaleAllSectionWidths(0.001));
  EXPECT_EQ(plan.section(0).getGfSection()->getBasicUnitWidth(), 0.25);
  KlBAIniFile ini = KlBAIniFile::scratch();
  plan.scales().writeInteractiveChanges(ini);
  // Changes are stored under the name of the section, which has to be selected before its keys are
  // read.
  ini.setSection(u"TimeScale_1Section_2");
  EXPECT_EQ(ini.readString(u"BasicUnitWidth"), u"1");
}

TEST(TimeScale, ARefinedUnitIsStored) {
  Scales plan(u"[ProjectData]\nProjectEnd=01.01.2024;10:00:00;");
  // 3e9 per day is too wide, so the unit becomes an hour with 3e9 / 24 = 1.25e8. Definition and
  // engine must agree on it, or saving would pair the new width with the old unit.
  EXPECT_TRUE(plan.scales().setSectionUnitWidth(*plan.section().getGfSection(), 3e9));
  EXPECT_EQ(plan.section().getString(RySection::kBasicUnit), u"YC_HOUR");
  EXPECT_EQ(plan.section().getGfSection()->get(SectionAttr::timeUnit), TimeUnit::hour);
  EXPECT_EQ(plan.section().getGfSection()->getBasicUnitWidth(), 1.25e8);
}

TEST(TimeScale, CollapsesTheTimeWithoutWork) {
  Scales plan;
  plan.load({DatedChart::task(u"A", 2, 16)});
  // Draws anew for each call. The result of boxOf is dereferenced without a check, so a task has
  // to be in sight.
  const auto barWidth = [&] {
    const support::Picture::Box bar = *plan.picture().boxOf(support::PlanColor::task);
    return bar.right - bar.left;
  };
  const int whole = barWidth();
  plan.section().setYesNoString(RySection::kCollapse, true);
  plan.section().apply(plan.chart(), RySection::kCollapse);
  // From the 2nd to the 16th are 14 days, and two weekends take away 4 of them.
  EXPECT_NEAR(barWidth(), whole * 10 / 14, 2);
  // The bar gets its full width back through this notification alone; the setting of the section
  // is not changed here.
  plan.scales().notifyCalendar(CalendarUser::collapsing);
  EXPECT_EQ(barWidth(), whole);
}

TEST(TimeScale, BarsHaveTheirPlacesAlsoWithoutAVisibleScale) {
  Scales plan(u"[LayoutAttributes]\nBarTimeScale=NO\nBarListTitle=NO");
  plan.load({DatedChart::task(u"A", 2, 16)});
  // Places along the time come from the scale, so it has to be installed even when the layout does
  // not show it. A bar of two weeks covers well over 500 pixels.
  EXPECT_GT(plan.picture().count(support::PlanColor::task), 500);
  EXPECT_EQ(plan.view.errors, Strings());
}

TEST(Ribbon, StandsWhereItSaysWithItsValues) {
  Scales plan(
      uR"(
    [LayoutAttributes]
    BarBottomTimeScale=YES
    [TimeScale_1Section_1Ribbon_1]
    Positions=None
    [TimeScale_1Section_1Ribbon_2]
    Positions=Bottom
    Borderline=10101
    [TimeScale_1Section_1Ribbon_3]
    Name=Minutes
    Type=YC_MINUTE
    UnitSeparation=YC_TICKS_ABOVE
    AdjustMajorTicksToRefTime=YC_YES
    UseReferenceDate=YES
    ReferenceDate=03.01.2024;00:00:00;
    [TimeScale_1Section_1Ribbon_4]
    Name=Wrong
    Type=YC_SOLID)");
  const RyScale& scale = *plan.scales().getCurrRyScale();
  EXPECT_EQ(scale.getRibbon(0, 0)->getGfRibbon(), nullptr);
  // YC_SOLID is not a type of ribbon, so the definition stays but gets no counterpart in the
  // engine. The first ribbon has none either, because its position is None.
  EXPECT_EQ(scale.getRibbon(0, 3)->getGfRibbon(), nullptr);
  EXPECT_TRUE(scale.hasRibbonAt(ScalePlace::bottom));
  const GfRibbon& bottom = *scale.getRibbon(0, 1)->getGfRibbon();
  EXPECT_EQ(bottom.get(RibbonAttr::tickSide), TickSide::above);
  EXPECT_EQ(bottom.get(RibbonAttr::frame), RibbonFrame{10101});

  RyRibbon& minutes = *scale.getRibbon(0, 2);
  // Used again after apply() below, so applying has to change the engine's ribbon in place and not
  // put another one there.
  const GfRibbon& shown = *minutes.getGfRibbon();
  // The combined value YC_TICKS_ABOVE is taken apart: the side goes to the tick position and the
  // ticks to the separation.
  EXPECT_EQ(minutes.getString(RyRibbon::kTickPosition), u"YC_ABOVE");
  EXPECT_EQ(shown.get(RibbonAttr::separation), UnitSeparation::ticks);
  EXPECT_EQ(shown.get(RibbonAttr::majorInterval), 15);
  EXPECT_TRUE(shown.get(RibbonAttr::alignsToReference));
  EXPECT_EQ(plan.text(shown.get(RibbonAttr::referenceTime)), "03.01.");

  // Changed before apply() so that both settings arrive together. With the reference date off, the
  // engine's ribbon must have no reference time, which tryGet shows as an empty optional.
  minutes.setYesNoString(RyRibbon::kUseReferenceDate, false);
  minutes.setString(RyRibbon::kType, u"YC_DAY");
  minutes.apply(plan.chart(), RyRibbon::kType);
  EXPECT_EQ(shown.get(RibbonAttr::kind), RibbonKind::day);
  // The interval of the major ticks follows the type: 15 for minutes, 7 for days.
  EXPECT_EQ(shown.get(RibbonAttr::majorInterval), 7);
  EXPECT_EQ(plan.view.errors, Strings());
  EXPECT_EQ(shown.tryGet(RibbonAttr::referenceTime), std::nullopt);
}

TEST(TimeScale, ComesBackFromSavingAndFromItsPortableText) {
  // Values that need converting. YES:Other holds a switch and a calendar name in one, and a week
  // is not kept as a basic unit but read as a day.
  Scales plan(u"[TimeScale_1Section_1]\nCollapseCalendarName=YES:Other\nBasicUnit=YC_WEEK");
  EXPECT_EQ(plan.section().getString(RySection::kBasicUnit), u"YC_DAY");
  support::savedText(plan.scales());
  // The list names its element type because the handlers are of different classes and meet only as
  // RyHandler pointers. The parts are tried before the whole, so a failure points to the part it
  // comes from.
  for (RyHandler* const part : std::vector<RyHandler*>{
           &plan.section().getRibbonHandler(), plan.section().getGridHandler(GridKind::calendar),
           &plan.scales().getCurrRyScale()->getSectionHandler()}) {
    EXPECT_TRUE(support::survivesPortableText(*part));
  }
  EXPECT_TRUE(support::survivesPortableText(plan.scales()));
  EXPECT_TRUE(support::survivesSaving(plan.scales()));
  // The switch taken from the combined value has to outlast the round trips, and the definitions
  // read back must still be fit to install.
  EXPECT_TRUE(plan.section().evaluateYesNoString(RySection::kCollapse));
  EXPECT_TRUE(plan.scales().installCurrentScaleIntoChart());
  EXPECT_EQ(plan.view.errors, Strings());
}

}  // namespace
}  // namespace app
