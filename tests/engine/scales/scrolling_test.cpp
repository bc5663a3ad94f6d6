/*
 * Draws 300 random charts, each once whole and once only through a window, and compares what
 * starts inside that window. A round builds a sheet, gives its ribbon and its date grid the same
 * unit, interval and reference, records both, and reduces the drawings to sets with marksOf. Lines
 * must match exactly, while texts have some freedom near the window's ends.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <random>
#include <set>
#include <tuple>

#include "support/scale_chart.h"

namespace support {
namespace {

using Mark = std::tuple<Drawn::Kind, int32_t, int32_t, int32_t, std::u16string>;

// The upright lines or the texts that start between two x.
std::set<Mark> marksOf(Drawn::Kind kind, const Drawing& drawing, int32_t from, int32_t to) {
  // A set, so neither the order of drawing nor duplicates affect the comparison.
  std::set<Mark> marks;
  for (const Drawn& one : drawing.drawn) {
    const canvas::RectDv box = one.bounds();
    const bool counts = one.kind == kind && (kind == Drawn::Kind::text || box.x1 == box.x2);
    if (counts && box.x1 > from && box.x1 < to) {
      marks.emplace(one.kind, box.x1, box.y1, box.y2, one.text);
    }
  }
  return marks;
}

// Ribbons and grids draw only what a window shows, and must not change while it is scrolled. Only
// a text that would be cut at one of its ends may move.
TEST(Scrolling, ChangesNeitherRibbonsNorGrids) {
  // The seed is fixed, so the round number in a failure names the same chart when this program
  // runs again.
  std::mt19937 random(3);
  const auto oneOf = [&](std::initializer_list<int32_t> values) {
    return values.begin()[random() % values.size()];
  };
  for (int round = 0; round < 300; ++round) {
    SCOPED_TRACE(round);
    // Days 10 to 23 plus 30 days: charts from March and October reach past the usual European
    // clock change, those from December past New Year.
    const uint32_t start = localTime(2014, oneOf({3, 10, 12}), 10 + random() % 14, oneOf({0, 7}));
    ScaleChart sheet(start, start + 30 * 86400, oneOf({400, 700, 2400}));
    const int32_t axisForm = oneOf({0, 1, 2});
    if (axisForm == 1) sheet.section.set(SectionAttr::calendar, sheet.addWorkWeek());
    if (axisForm == 2) ScaleChart::foldWeeks(sheet.section);

    const int32_t unit =
        oneOf({int(TimeUnit::month), int(TimeUnit::week), int(TimeUnit::day), int(TimeUnit::hour)});
    const int32_t interval = oneOf({1, 2, 5, 6, 7});
    const auto scale = sheet.addTimeScale();
    const auto ribbon = sheet.addRibbon(scale, RibbonKind{unit});
    ribbon.set(RibbonAttr::majorInterval, interval);
    if (random() % 2) ribbon.set(RibbonAttr::textAlignment, TickTextAlignment::center);
    const auto row = sheet.addRow(700);
    sheet.addBandGrid(row, 100);
    const auto grid = sheet.addGrid(GridKind::dateLines, row, row);
    grid.set(GridAttr::unit, unit).set(GridAttr::period, interval);
    if (random() % 3 == 0) {
      const uint32_t reference = start + random() % 1'000'000;
      ribbon.set(RibbonAttr::referenceTime, reference).set(RibbonAttr::alignsToReference, true);
      grid.set(GridAttr::referenceTime, reference).set(GridAttr::alignsToReference, true);
    }

    const int32_t width = row.as<BandAttr>().get(BandAttr::columnExtent);
    const int32_t from = random() % width;
    // With a width of 900, `to` lies 1 to 300 behind `from`, but never beyond 900.
    const int32_t to = std::min<int32_t>(from + 1 + random() % (width / 3), width);
    for (const Handle object : {scale.handle, grid.handle}) {
      const Drawing all = sheet.record(object);
      const Drawing seen = sheet.record(object, canvas::RectWd{from, 0, to, 3000});
      const auto lines = [&](const Drawing& drawing) {
        return marksOf(Drawn::Kind::line, drawing, from + 1, to - 1);
      };
      EXPECT_EQ(lines(seen), lines(all));
      constexpr int32_t kWidestText = 600;
      // Texts starting more than 600 before the right end must be just as in the whole drawing:
      // for a window from 1000 to 1900, those between 1001 and 1300. In a narrow window this range
      // is empty and the check holds by itself.
      const std::set<Mark> whole =
          marksOf(Drawn::Kind::text, all, from + 1, std::max(to - kWidestText, from + 1));
      const std::set<Mark> texts = marksOf(Drawn::Kind::text, seen, from + 1, to - 1);
      EXPECT_TRUE(std::ranges::includes(texts, whole));
      // Allows one additional text for each end of the window.
      EXPECT_LE(texts.size(), marksOf(Drawn::Kind::text, all, from + 1, to - 1).size() + 2);
    }
  }
}

}  // namespace
}  // namespace support
