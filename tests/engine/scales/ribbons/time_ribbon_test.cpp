/*
 * Draws time ribbons over short ranges of local time and compares their labels and tick places
 * with values that can be worked out by hand. Heading puts one ribbon on a time scale; its draw
 * methods record either the whole axis or a window of it, and comparing the two shows whether
 * scrolling changes anything. Most x values are days since the start times the width of a day.
 * Where two ribbons are stacked, the record lists the texts of the upper one first. Within a test,
 * attributes stay set until they are changed again.
 */
#include "engine/scales/ribbons/time_ribbon.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "support/scale_chart.h"
#include "vocabulary/client.h"

namespace engine {
namespace {

using namespace support;
using Places = std::vector<int32_t>;

// One ribbon over the whole axis.
struct Heading : ScaleChart {
  Heading(Seconds start, Seconds end, int32_t dayWidth, RibbonKind kind)
      : ScaleChart(start, end, dayWidth), scale(addTimeScale()), ribbon(addRibbon(scale, kind)) {}

  Drawing draw() const { return record(scale); }
  Drawing draw(int32_t from, int32_t to) const { return record(scale, RectWd{from, 0, to, 2000}); }

  Object<ScaleAttr> scale;
  Object<RibbonAttr> ribbon;
};

TEST(TimeRibbon, MonthsStandAtTheirLocalMidnightInEveryWindow) {
  const Heading months(localTime(2014, 1, 1), localTime(2014, 12, 1), 100, RibbonKind::month);
  // From April to October each line is an hour early because of summer time: 1 April is 90 days
  // in, and 9000 - 100 / 24 is cut to 8995. In November the hour is back, giving 30400.
  EXPECT_EQ(months.draw().uprightLines(),
            (Places{0, 3100, 5900, 8995, 11995, 15095, 18095, 21195, 24295, 27295, 30400}));
  const Drawing spring = months.draw(9500, 16000);
  // The ticks just outside the window on both sides are drawn too. April begins left of the window
  // but still gets its label, since most of the month is in view.
  EXPECT_EQ(spring.uprightLines(), (Places{8995, 11995, 15095, 18095}));
  EXPECT_EQ(spring.texts(), "Apr|May|Jun");
}

TEST(TimeRibbon, WritesTheTextsOfItsKind) {
  using enum RibbonKind;
  using enum RibbonTextFormat;
  const struct {
    RibbonKind kind;
    RibbonTextFormat format;
    const char* english;
    const char* german;
  } cases[] = {
      {year, unchanged, "2015", "2015"},
      {quarter, unchanged, "1", "1"},
      {month, monthAndYear, "Mar'15", "Mär'15"},
      {week, weekNumber, "10", "10"},
      {week, weekTextAndNumber, "CW 10", "KW 10"},
      {day, weekdayLetter, "T", "D"},
      {day, fullDate, "03.05.2015", "05.03.2015"},
      {day, dayOfMonth, "05", "05"},
      {hour, unchanged, "07", "07"},
      {minute, unchanged, "07:00", "07:00"},
      {second, unchanged, "00", "00"},
  };
  // The chart itself is only a host here. The ribbons are never put on a scale, and their text
  // method is called with a hand-made tick.
  ScaleChart sheet(1, 2, 1);
  for (const auto& c : cases) {
    const auto handle =
        sheet.chart.create<RibbonAttr>(c.kind).set(RibbonAttr::textFormat, c.format);
    // The prefix is set for each kind, but it shows only for minutes, as 07:00 instead of 00.
    handle.set(RibbonAttr::hourPrefix, true);
    for (const auto& [language, text] : {std::pair{1, c.english}, {2, c.german}}) {
      // The language belongs to the shared system object, not to the ribbon, so it has to be set
      // again before each text.
      KlBaseSystem::of(&sheet.client.system()).setLanguage(language);
      // This is a Thursday, hence T and the German D. A day and month that differ, 5 and 3, reveal
      // whether the full date puts them in the right order.
      const Tick tick{localTime(2015, 3, 5, 7), 0, 0, Tick::labelled};
      EXPECT_EQ(sheet.client.engineObject<YcTimeRibbon>(handle).getMajorTickString(tick).toUtf8(),
                text);
    }
  }
}

TEST(TimeRibbon, NamesFiscalYearsByTheirEnd) {
  const Heading years(localTime(2014, 3, 1), localTime(2015, 12, 31), 10, RibbonKind::month);
  years.ribbon.set(RibbonAttr::majorInterval, 12).set(RibbonAttr::dateFormat, u"YYYY");
  // The reference month sets where years begin. The year from October 2013 to September 2014 is
  // called 2014, so a range that ends in December 2015 reaches into 2016.
  years.ribbon.set(RibbonAttr::referenceTime, localTime(2010, 10, 1));
  EXPECT_EQ(years.draw().texts(), "2014|2015|2016");
  // From 1 March to 1 October are 214 days, or 2140 units, less the hour of summer time: 2139.
  EXPECT_EQ(years.draw().uprightLines(370), (Places{2139, 5789}));
  years.ribbon.set(RibbonAttr::referenceTime, localTime(2010, 1, 1));
  EXPECT_EQ(years.draw().texts(), "2014|2015");

  // Half years are named by the month they begin in. The last one has only 91 days, or 910 units,
  // in the range and drops its year; the rest of the first, 310 units, gets no label.
  years.ribbon.set(RibbonAttr::majorInterval, 6).set(RibbonAttr::dateFormat, u"MMM YYYY");
  years.ribbon.set(RibbonAttr::referenceTime, localTime(2010, 4, 1));
  EXPECT_EQ(years.draw().texts(), "Apr 2014|Oct 2014|Apr 2015|Oct") << "months keep their names";
}

TEST(TimeRibbon, ThinsItsTextsAlikeInEveryWindow) {
  const Heading days(localTime(2014, 1, 1), localTime(2014, 3, 1), 150, RibbonKind::day);
  days.ribbon.set(RibbonAttr::majorInterval, 1);
  const std::vector<Drawn> all = days.draw().only(Drawn::Kind::text);
  // Days are 150 wide and every third one is labelled, so labels are 450 units apart.
  EXPECT_TRUE(days.draw().texts().starts_with("01|04|07|10|")) << days.draw().texts();
  for (int32_t from = 0; from < 4500; from += 150) {
    const std::vector<Drawn> shown = days.draw(from, from + 1500).only(Drawn::Kind::text);
    ASSERT_GE(shown.size(), 2u);
    for (const Drawn& text : shown) {
      // Dividing by 450 turns a place into the index of its label on the whole axis. If thinning
      // were counted from the edge of the window, labels would jump while scrolling, and this
      // would fail.
      EXPECT_EQ(text.text, all.at(text.points[0].x / 450).text) << from;
    }
  }
}

TEST(TimeRibbon, LabelsTheSameHoursEachDay) {
  for (const auto& [dayWidth, texts] :
       {std::pair{1500, "00|08|16|00|08|16"}, {1900, "00|06|12|18|00|06|12|18"}}) {
    const Heading hours(localTime(2014, 1, 6), localTime(2014, 1, 8), dayWidth, RibbonKind::hour);
    EXPECT_EQ(hours.draw().texts(), texts) << dayWidth;
  }
}

TEST(TimeRibbon, TextsInTheMiddleOfDaysHaveRoomAtEachMagnification) {
  // Going through each width in single steps catches a rounding error that would leave a centred
  // label without room at just a few of them.
  for (int32_t dayWidth = 100; dayWidth < 900; ++dayWidth) {
    const Heading days(localTime(2014, 3, 1), localTime(2014, 3, 15), dayWidth, RibbonKind::day);
    days.ribbon.set(RibbonAttr::majorInterval, 1).set(RibbonAttr::dateFormat, u"DD");
    days.ribbon.set(RibbonAttr::textAlignment, TickTextAlignment::center);
    ASSERT_GE(days.draw().only(Drawn::Kind::text).size(), 2u) << dayWidth;
  }
}

TEST(TimeRibbon, NumbersHaveRoomWhereTheyAreLong) {
  const Heading days(localTime(2014, 1, 1), localTime(2014, 4, 20), 150, RibbonKind::day);
  days.ribbon.set(RibbonAttr::majorInterval, 1).set(RibbonAttr::numbering, Numbering::withZero);
  // The last day has number 108. Its three digits decide the step for the whole axis, so even 0
  // and 7 are seven days apart, although two-digit dates at this width stand every third day.
  EXPECT_EQ(days.draw().texts(), "0|7|14|21|28|35|42|49|56|63|70|77|84|91|98|105");
}

// From 26 February to 20 June, with so many world units for each day.
TEST(TimeRibbon, LabelsAreWholeOrShorterOrLeftOut) {
  using enum RibbonKind;
  using enum RibbonTextFit;
  const struct {
    RibbonKind kind;
    const char16_t* format;
    int32_t dayWidth;
    const char* texts;
    // With a default here, only the row that tests another fit has to name it.
    RibbonTextFit fit = cut;
  } cases[] = {
      {month, u"MMM YYYY", 200, "Feb|Mar 2027|Apr 2027|May 2027|Jun 2027"},
      {month, u"MMM YYYY", 60, "Mar 2027|Apr 2027|May 2027|Jun"},
      {month, u"MMM YYYY", 45, "Mar|Apr|May|Jun"},  // February would have no room
      {month, u"MMM YYYY", 15, "Apr"},              // for a quarter
      {month, u"MMM YYYY", 30, "", leftOut},
      {month, u"MM/YYYY", 30, "03|04|05|06"},
      {month, u"YYYY-MM", 30, "2027-04"},  // for a quarter, too
      {month, u"TM", 25, "Marc|April|May"},
      {week, u"DD", 40, "26|08|22|05|19|03|17|31"},
      {week, u"DD", 10, "Apr"},  // nobody could tell these days apart
      {quarter, u"Q/YYYY", 10, "1|2"},
  };
  for (const auto& c : cases) {
    // A format is shortened as far as the room demands. At 60 units a day March has 1860 and is
    // written in full, June has 19 days or 1140 units and loses its year, and the three days of
    // February get nothing. At 45 no month can keep its year.
    const Heading scale(localTime(2027, 2, 26), localTime(2027, 6, 20), c.dayWidth, c.kind);
    scale.ribbon.set(RibbonAttr::dateFormat, c.format).set(RibbonAttr::textFit, c.fit);
    EXPECT_EQ(scale.draw().texts(), c.texts) << KlString(c.format).toUtf8() << c.dayWidth;
  }
}

// "Jun 2027" alone is narrower than the twenty days at its end.
TEST(TimeRibbon, TextsInTheMiddleKeepClearOfTheLinesBesideThem) {
  // June has 19 days in this range: 1254 units at the first width and 1330 at the second. The
  // margin on both sides of a centred text decides between them.
  for (const auto& [dayWidth, last] : {std::pair{66, "|Jun"}, {70, "|Jun 2027"}}) {
    const Heading months(localTime(2027, 3, 1), localTime(2027, 6, 20), dayWidth,
                         RibbonKind::month);
    months.ribbon.set(RibbonAttr::dateFormat, u"MMM YYYY")
        .set(RibbonAttr::textAlignment, TickTextAlignment::center);
    EXPECT_TRUE(months.draw().texts().ends_with(last)) << dayWidth;
  }
}

TEST(TimeRibbon, NamesYearsAndHalvesOfThemWhereItsUnitsHaveNoRoom) {
  // Six units a day leave about 180 for a month, so the labels change to larger units. Weeks
  // become half years, the first of them named February because the range begins there; the
  // leading blanks of the format are kept.
  for (const auto& [kind, format, texts] :
       {std::tuple{RibbonKind::month, u"MMM YYYY", "2027|2028|2029"},
        {RibbonKind::week, u"  DD", "  Feb|  Jul|  Jan|  Jul|  Jan|  Jul"},
        {RibbonKind::day, u"DDD, DD MMM YYYY", "2027|2028|2029"}}) {
    const Heading scale(localTime(2027, 2, 22), localTime(2029, 12, 10), 6, kind);
    scale.ribbon.set(RibbonAttr::dateFormat, format).set(RibbonAttr::textFit, RibbonTextFit::cut);
    EXPECT_EQ(scale.draw().texts(), texts);
  }
}

TEST(TimeRibbon, MonthsAboveDaysGiveWayToYearsAboveMonths) {
  // Both ribbons change together. November has 1500 units at the first width, enough for month and
  // year, but 1200 at the second. There the upper ribbon turns to years and the lower one to
  // months, although dates of weeks alone would still fit at 40.
  for (const auto& [dayWidth, texts] :
       {std::pair{50, "Nov 2027|Dec 2027|Jan 2028|01|15|29|13|27|10|24"},
        {40, "2027|2028|Nov|Dec|Jan"}}) {
    Heading months(localTime(2027, 11, 1), localTime(2028, 2, 1), dayWidth, RibbonKind::month);
    months.ribbon.set(RibbonAttr::dateFormat, u"MMM YYYY");
    months.addRibbon(months.scale, RibbonKind::week).set(RibbonAttr::dateFormat, u"DD");
    EXPECT_EQ(months.draw().texts(), texts) << dayWidth;
  }
}

TEST(TimeRibbon, DatesAboveTimesGiveWayToMonthsAboveDays) {
  // The same holds over several levels: a full date fits in 2400 units but not in 800, where the
  // upper ribbon names months and the lower one days. At 40 both move up once more.
  for (const auto& [dayWidth, start] : {std::pair{2400, "01.11.2027|02.11.2027|"},
                                        {800, "Nov 2027|Dec 2027|Jan 2028|01|02|"},
                                        {40, "2027|2028|Nov|Dec|Jan"}}) {
    Heading days(localTime(2027, 11, 1), localTime(2028, 2, 1), dayWidth, RibbonKind::day);
    days.ribbon.set(RibbonAttr::dateFormat, u"DD.MM.YYYY").set(RibbonAttr::majorInterval, 1);
    days.addRibbon(days.scale, RibbonKind::hour).set(RibbonAttr::dateFormat, u"hh");
    EXPECT_TRUE(days.draw().texts().starts_with(start)) << days.draw().texts().substr(0, 50);
  }
}

TEST(TimeRibbon, LabelsAMonthThatBeginsOnAHiddenWeekend) {
  Heading months(localTime(2014, 1, 27), localTime(2014, 2, 12), 500, RibbonKind::month);
  months.section.set(SectionAttr::calendar, months.addWorkWeek());
  EXPECT_EQ(months.draw().texts(), "Jan|Feb");
  // 1 February 2014 is a Saturday and has no place of its own. Its line stands where the five
  // visible days of January end, 5 * 500, which is also where Monday the 3rd begins.
  EXPECT_EQ(months.draw().uprightLines(), Places{2500});

  // The kind can change in place; the handle and the calendar stay as they are. Twelve working
  // days give twelve labels and lines.
  months.ribbon.set(RibbonAttr::kind, RibbonKind::day);
  EXPECT_EQ(months.draw().texts(), "27|28|29|30|31|03|04|05|06|07|10|11");
  EXPECT_EQ(months.draw().uprightLines().size(), 12u);
}

TEST(TimeRibbon, ContinuesFromTheSectionBeforeUnlessItRestarts) {
  Heading months(localTime(2014, 1, 1), localTime(2014, 3, 1), 100, RibbonKind::month);
  const auto later = months.addRibbon(months.scale, RibbonKind::month,
                                      months.addSection(localTime(2014, 1, 15), 200));
  // The second section begins in the middle of January, so by default its ribbon doesn't repeat
  // the name.
  EXPECT_EQ(months.draw().texts(), "Jan|Feb");
  later.set(RibbonAttr::alwaysShowsFirstText, true);
  EXPECT_EQ(months.draw().texts(), "Jan|Jan|Feb");
  // The extra label brings no line at the seam, 1400. February is at 14 * 100 + 17 * 200 = 4800,
  // since the days from the 15th on are twice as wide.
  EXPECT_EQ(months.draw().uprightLines(), (Places{0, 4800}));
}

TEST(TimeRibbon, ShowsTheFirstPeriodOfAFoldedRange) {
  const Heading hours(localTime(2014, 1, 6), localTime(2014, 1, 20), 2400, RibbonKind::hour);
  ScaleChart::foldWeeks(hours.section);
  hours.ribbon.set(RibbonAttr::majorInterval, 12).set(RibbonAttr::minorInterval, 12);
  // Folded, a whole week takes the width of one day. The ribbon shows the first day of each week,
  // so the two Mondays give lines at 0 and 2400, each with its noon 1200 further on.
  EXPECT_EQ(hours.draw().uprightLines(), (Places{0, 1200, 2400, 3600}));
  hours.ribbon.set(RibbonAttr::kind, RibbonKind::day).set(RibbonAttr::majorInterval, 1);
  EXPECT_EQ(hours.draw().texts(), "06|13");
}

TEST(TimeRibbon, HasItsOwnClockOnlyWhileItDraws) {
  const Heading hours(localTime(2014, 7, 1, 8), localTime(2014, 7, 1, 10), 24000, RibbonKind::hour);
  EXPECT_EQ(hours.draw().texts(), "08|09");
  // Without summer time the clock is an hour behind, and the offset adds three: 8 becomes 8 - 1 +
  // 3 = 10.
  hours.ribbon.set(RibbonAttr::daylightSaving, DaylightSaving::ignored)
      .set(RibbonAttr::timeOffset, 3 * 3600);
  EXPECT_EQ(hours.draw().texts(), "10|11");
  // The clock is shared by all that uses this system. A ribbon that left its own settings there
  // would shift the times of everything drawn after it.
  const LocalClock& clock = KlBaseSystem::of(&hours.client.system()).clock;
  EXPECT_TRUE(clock.daylightSaving);
  EXPECT_EQ(clock.offset, 0);
}

TEST(TimeRibbon, TicksThatAreTooDenseBecomeAStripOrAreLeftOut) {
  const Heading minutes(localTime(2014, 1, 1), localTime(2014, 1, 2), 144, RibbonKind::minute);
  const auto strip = [&] { return minutes.draw().boxes(Drawn::Kind::fill).back(); };
  // Minor ticks that would merge are replaced by one filled box as high as they are long.
  EXPECT_EQ(strip().y2 - strip().y1, 90);  // a pixel holds ten minutes
  EXPECT_EQ(minutes.draw().uprightLines(90), Places{});
  // Every fifth minute is still only half a unit from the next, so now the major ticks merge too
  // and the strip takes their length, 180.
  minutes.ribbon.set(RibbonAttr::majorInterval, 5);
  EXPECT_EQ(strip().y2 - strip().y1, 180);
  EXPECT_EQ(minutes.draw().uprightLines(), Places{});

  const Heading days(localTime(2014, 1, 6), localTime(2014, 1, 13), 100, RibbonKind::day);
  EXPECT_EQ(days.draw().uprightLines(90).size(), 6u);
  // The minimum is one more than the width of a day, so the six minor ticks go, while the major
  // one at 0 stays.
  days.ribbon.set(RibbonAttr::minimumTickDistance, 101);
  EXPECT_EQ(days.draw().uprightLines(), Places{0});
}

TEST(TimeRibbon, AlignsItsTextsBetweenItsTicks) {
  const Heading days(localTime(2014, 1, 1), localTime(2014, 1, 4), 2000, RibbonKind::day);
  days.ribbon.set(RibbonAttr::majorInterval, 1);
  using enum TickTextAlignment;
  // The text at index 1 is that of the second day, from 2000 to 4000. The tolerance leaves room
  // for the margin and the width of the text.
  for (const auto& [alignment, x] : {std::pair{left, 2000}, {center, 3000}, {right, 4000}}) {
    days.ribbon.set(RibbonAttr::textAlignment, alignment);
    EXPECT_NEAR(days.draw().only(Drawn::Kind::text).at(1).points[0].x, x, 450) << int(alignment);
  }
}

TEST(TimeRibbon, ALabelThatWouldLeaveTheViewMovesWithinItsDay) {
  const Heading days(localTime(2014, 1, 1), localTime(2014, 1, 4), 4000, RibbonKind::day);
  days.ribbon.set(RibbonAttr::majorInterval, 1);
  using enum TickTextAlignment;
  for (const auto alignment : {left, center, right}) {
    days.ribbon.set(RibbonAttr::textAlignment, alignment);
    const int32_t usual = days.draw().only(Drawn::Kind::text).at(1).points[0].x;
    // Each of these views lies wholly within the second day, 4000 to 8000, so its label must be
    // found in all of them.
    for (int32_t from = 4000; from <= 7000; from += 100) {
      const std::vector<Drawn> texts = days.draw(from, from + 1000).only(Drawn::Kind::text);
      const auto own = std::ranges::find(texts, u"02", &Drawn::text);
      ASSERT_NE(own, texts.end());
      const int32_t x = own->points[0].x;
      EXPECT_GE(x, from);
      EXPECT_LT(x, from + 1000);
      // A label whose usual place is in the first half of the view has room there and must not be
      // moved.
      if (usual > from && usual < from + 500) {
        EXPECT_EQ(x, usual) << from;
      }
    }
  }
}

// It would read as the first of what is in sight.
// Of the first day, no half is left where a view begins.
TEST(TimeRibbon, TheFirstDayOfAWeekStaysThereButItsNumberMoves) {
  const Heading weeks(localTime(2027, 3, 1), localTime(2027, 3, 15), 1000, RibbonKind::week);
  // The number of a week holds for all its days and may slide along with the view. A date names
  // only the day the week begins with, so it must not turn up beside another day.
  for (const auto& [format, moves] : {std::pair{u"DD", false}, {u"DD MMM", false}, {u"WW", true}}) {
    weeks.ribbon.set(RibbonAttr::dateFormat, format);
    for (const int32_t from : {200, 3000}) {
      const std::vector<Drawn> texts = weeks.draw(from, 5000).only(Drawn::Kind::text);
      ASSERT_EQ(texts.size(), moves ? 1u : 0u) << KlString(format).toUtf8() << from;
      for (const Drawn& text : texts) EXPECT_GE(text.points[0].x, from);
    }
  }
}

TEST(TimeRibbon, TimesOfDayGiveWayToDaysAndMonths) {
  const struct {
    RibbonKind kind;
    const char16_t* format;
    int32_t dayWidth;
    const char* start;
  } cases[] = {
      {RibbonKind::hour, u"hh", 3000, "00|04|08"},
      {RibbonKind::hour, u"hh", 400, "01|02|03"},
      {RibbonKind::hour, u"hh", 100, "01|08|15"},
      {RibbonKind::hour, u"hh", 10, "Apr"},
      {RibbonKind::minute, u"mm", 3000, "00|04|08"},
      {RibbonKind::minute, u"hh:mm", 3000, "00:00"},
      {RibbonKind::minute, u"hh:mm", 400, "01|02|03"},
  };
  // Coarser units are tried until a label fits. Hours at 100 units a day become every seventh day;
  // at 10 units March has only 310 and stays empty, so the first label is April. Minutes without
  // an hour in their format turn into hours.
  for (const auto& c : cases) {
    const Heading scale(localTime(2027, 3, 1), localTime(2027, 7, 1), c.dayWidth, c.kind);
    scale.ribbon.set(RibbonAttr::majorInterval, 1).set(RibbonAttr::dateFormat, c.format);
    EXPECT_TRUE(scale.draw().texts().starts_with(c.start))
        << KlString(c.format).toUtf8() << c.dayWidth << ": " << scale.draw().texts().substr(0, 50);
  }
}

TEST(TimeRibbon, TextsOfDaysHaveRoomWhereWeekendsAreHidden) {
  for (int32_t dayWidth = 90; dayWidth <= 200; dayWidth += 10) {
    Heading days(localTime(2014, 1, 6), localTime(2014, 7, 1), dayWidth, RibbonKind::day);
    days.section.set(SectionAttr::calendar, days.addWorkWeek());
    days.ribbon.set(RibbonAttr::majorInterval, 1).set(RibbonAttr::dateFormat, u"DD.MM.");
    const std::string texts = days.draw().texts();
    // The step is one or two working weeks, so labels stay on Mondays. A step that counted only
    // visible days could drift through the week.
    EXPECT_TRUE(texts.starts_with("06.01.|13.01.|") || texts.starts_with("06.01.|20.01.|"))
        << dayWidth << ": " << texts.substr(0, 50);
  }
}

TEST(TimeRibbon, TextsMakeWayForTheTitle) {
  const Heading days(localTime(2014, 1, 1), localTime(2014, 1, 6), 500, RibbonKind::day);
  days.ribbon.set(RibbonAttr::majorInterval, 1).set(RibbonAttr::title, u"Shifts");
  EXPECT_EQ(days.draw().texts(), "Shifts|03|04|05");
  // The title covers the first two days. Their labels are left out, and their ticks are drawn with
  // the short length of 90, though each day is a major tick here.
  EXPECT_EQ(days.draw().uprightLines(90), (Places{0, 500}));
}

TEST(TimeRibbon, ShowsAnnotationsAndTheIntervalsOfACalendar) {
  const auto day = [](int number) { return localTime(2014, 1, number); };
  Heading notes(day(6), day(16), 500, RibbonKind::annotation);
  notes.ribbon.set(RibbonAttr::annotations, notes.addData({day(1), day(7), day(10), day(12)}));
  notes.ribbon.set(RibbonAttr::texts, notes.addData({u"early", u"A", u"B"}));
  EXPECT_EQ(notes.draw().texts(), "A|B");
  // The 1st lies before the range, and the 12th has no text, so neither draws a line. The texts
  // still belong to their times by index: "A" goes with the 7th.
  EXPECT_EQ(notes.draw().uprightLines(), (Places{500, 2000}));
  notes.ribbon.set(RibbonAttr::textAlignment, TickTextAlignment::left);
  EXPECT_NEAR(notes.draw().only(Drawn::Kind::text).at(0).points[0].x, 600, 30);

  const auto edges = [&] {
    Places places;
    for (const RectDv& box : notes.draw().boxes(Drawn::Kind::fill))
      places.insert(places.end(), {box.x1, box.x2});
    return places;
  };
  notes.ribbon.set(RibbonAttr::calendar, notes.addWorkWeek())
      .set(RibbonAttr::kind, RibbonKind::calendar);
  // The first pair is the background of the whole ribbon. Then come the working week, the weekend
  // from 2500 to 3500 and the three working days that remain.
  EXPECT_EQ(edges(), (Places{0, 5000, 0, 2500, 2500, 3500, 3500, 5000}));
}

TEST(TimeRibbon, TheNameOfAShiftStaysInSight) {
  Heading shifts(localTime(2014, 1, 6), localTime(2014, 1, 20), 1000, RibbonKind::shift);
  const auto night = shifts.project.create<IntervalAttr>()
                         .set(IntervalAttr::userCode, 0)
                         .set(IntervalAttr::startSeconds, localTime(2014, 1, 7))
                         .set(IntervalAttr::endSeconds, localTime(2014, 1, 17));
  shifts.ribbon.set(RibbonAttr::texts, shifts.addData({u"Night"}))
      .set(RibbonAttr::calendar, shifts.addWorkWeek().set(CalendarAttr::addNonWorkInterval, night));
  // The shift covers 1000 to 11000, so each view lies within it. The weekend inside it must not
  // split it into two names, and the one name keeps to the first 1500 units of the view.
  for (int32_t from = 1000; from <= 9000; from += 500) {
    const std::vector<Drawn> texts = shifts.draw(from, from + 2000).only(Drawn::Kind::text);
    ASSERT_EQ(texts.size(), 1u) << from;
    EXPECT_GE(texts[0].points[0].x, from);
    EXPECT_LT(texts[0].points[0].x, from + 1500);
  }
}

TEST(TimeRibbon, FinishesAtTheEndOfTimeAndWithAnyInterval) {
  for (int kind = int(RibbonKind::year); kind <= int(RibbonKind::second); ++kind) {
    // The end is 23296 seconds below 2^32, so one more step of a day would no longer fit into 32
    // unsigned bits. A loop that waits for a tick past the end could wrap around and run on.
    Heading far(localTime(2036, 12, 20), 4294943999, 300, RibbonKind(kind));
    const auto row = far.addRow(100);
    const auto grid = far.addGrid(GridKind::dateLines, row, row).set(GridAttr::unit, kind);
    for (const int32_t interval : {1, 0, -5, INT32_MAX}) {
      // This attribute takes values that make no sense as a step, zero and negative ones among
      // them; drawing has to cope with them.
      far.ribbon.set(RibbonAttr::uncheckedMajorInterval, interval);
      EXPECT_FALSE(far.draw().drawn.empty());
      const Drawing lines = far.record(grid.set(GridAttr::period, interval));
      // Lines of the grid are required only up to single hours, 12.5 units apart at this width.
      // Finer units or a huge period may rightly draw none. The comparison relies on the kinds
      // being ordered from year to second.
      const bool hasRoom = interval <= 1 && kind <= int(RibbonKind::hour);
      EXPECT_TRUE(!hasRoom || !lines.drawn.empty()) << kind;
    }
  }
}

}  // namespace
}  // namespace engine
