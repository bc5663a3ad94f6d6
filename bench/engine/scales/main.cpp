// How scales, grids and curves grow. Flat work has a ratio of 1, linear work one of 2.
#include <memory>
#include <random>

#include "bench/growth.h"
#include "engine/scales/curves/curve.h"
#include "engine/scales/grids/band_grid.h"
#include "support/gantt.h"
#include "support/scale_chart.h"

using namespace support;

namespace {

constexpr uint32_t kHour = 3600;
// 365 days of 24 hours, which makes 31536000 seconds.
constexpr uint32_t kYear = 8760 * kHour;
const uint32_t kStart = localTime(2014, 1, 6);

ScaleChart::Points wave(int count, uint32_t distance, double lowest) {
  ScaleChart::Points points;
  // The remainder is taken of i * 7, so the values repeat as lowest, lowest + 1, lowest + 2. Times
  // rise by a fixed distance.
  for (int i = 0; i < count; ++i) points.emplace_back(kStart + i * distance, lowest + i * 7 % 3);
  return points;
}

// The kind is a template argument so that each instance takes the number of bars alone and can be
// handed to growth as it is.
template <CurveKind kind>
auto loadFromBars(int bars) {
  const auto gantt = std::make_shared<Gantt>();
  const auto curve = gantt->chart.create<CurveAttr>(kind);
  curve.set(CurveAttr::pointsFromContainers, false);
  std::mt19937 random(1);
  std::vector<Handle> nodes;
  for (int i = 0; i < bars; ++i) {
    // The range of start days grows with the bars: 1000 bars spread over 240 days in steps of a
    // hundredth. At two days each, about eight overlap at any time, whatever their number. There
    // must be at least one bar.
    const double start = random() % (bars * 24) / 100.0;
    const auto node = gantt->project.create<NodeAttr>(NodeKind::standard);
    nodes.push_back(node.set(NodeAttr::dataContainer, gantt->record(start, start + 2)));
  }
  return [=] {
    for (const Handle node : nodes) {
      check(ycModifyCurveData(gantt->client, curve, int(CurveOperation::addNodeBlock), node,
                              gantt->layer, 0, 1));
    }
    // Reading the peak brings the evaluation of the loaded curve into the work.
    curve.get(CurveAttr::highestValue);
  };
}

auto filledCurve(int points) {
  const auto sheet = std::make_shared<ScaleChart>(kStart, kStart + points * kHour, 240);
  const auto cell = sheet->addHistogram(0, 10, 100).cell;
  const auto reference = sheet->addCurve(cell, CurveKind::line, wave(points, kHour, 0));
  // Its values run from 5 to 7 and those of the reference from 0 to 2, so the two never cross and
  // there is an area to fill along the whole length.
  const auto curve = sheet->addCurve(cell, CurveKind::capacity, wave(points, kHour, 5));
  curve.set(CurveAttr::fillReference, reference).set(CurveAttr::secondFillReference, reference);
  curve.set(CurveAttr::fillMode, CurveFillMode::overload);
  return [=] { sheet->record(curve); };
}

auto headingOfSeconds(int years) {
  const auto sheet = std::make_shared<ScaleChart>(kStart, kStart + years * kYear, 1);
  const auto scale = sheet->addTimeScale();
  sheet->addRibbon(scale, RibbonKind::second);
  // The length is the same for any number of years, so the picture keeps its size while the
  // seconds it stands for multiply.
  scale.set(ScaleAttr::zoomToLength, 22000);
  sheet->paint(1000, 30);
  return [=] { sheet->paint(1000, 30); };
}

auto windowOfAWeek(int years) {
  const auto sheet = std::make_shared<ScaleChart>(kStart, kStart + years * kYear, 3000);
  const auto scale = sheet->addTimeScale();
  for (const RibbonKind kind : {RibbonKind::week, RibbonKind::hour}) sheet->addRibbon(scale, kind);
  const auto cell = sheet->addHistogram(0, 10, 300).cell;
  sheet->addGrid(GridKind::dateLines, cell, cell).set(GridAttr::unit, GridUnit::hour);
  sheet->addGrid(GridKind::calendar, cell, cell).set(GridAttr::calendar, sheet->addWorkWeek());
  // The distance is a whole number, 31536000 / 10000 = 3153 seconds, so the points of one year end
  // about 6000 seconds early.
  sheet->addCurve(cell, CurveKind::capacity, wave(years * 10000, kYear / 10000, 3))
      .set(CurveAttr::fillReference, FillKind::axis);
  sheet->paint(1000, 200);
  sheet->view.set(ViewAttr::leftPercent, 50).set(ViewAttr::zoomTo, kFullZoom);
  // Drawn once more after the move to the middle and the full zoom, so the work repeats a window
  // that has already been shown.
  sheet->paint(1000, 200);
  return [=] { sheet->paint(1000, 200); };
}

auto rowsOfABandGrid(int queries) {
  const auto sheet = std::make_shared<ScaleChart>(kStart, kStart + 2 * kYear, 300);
  ScaleChart::foldWeeks(sheet->section);
  const auto handle =
      sheet->addBandGrid(sheet->addRow(0), 100).set(GridAttr::rowCalendar, sheet->addWorkWeek());
  return [=] {
    const auto& grid = sheet->client.engineObject<engine::YcBandGrid>(handle);
    // The same seven rows are asked for again and again, so the work grows with the queries and
    // not with the grid.
    for (int i = 0; i < queries; ++i) grid.getRowCenterOffset(i % 7);
  };
}

// A change of the curve so far below the top; all curves are read afterwards, as by a picture.
auto changeInAPile(int curves, int depth) {
  const auto sheet = std::make_shared<ScaleChart>(kStart, kStart + kYear, 10);
  const auto cell = sheet->addHistogram(0, 10, 100).cell;
  std::vector<Object<CurveAttr>> pile;
  for (int i = 0; i < curves; ++i) {
    const auto curve = sheet->addCurve(cell, CurveKind::capacity, wave(2000, kHour, 0));
    // The first curve stands on the ground and each later one on its predecessor, so the last is
    // the top of the pile.
    pile.push_back(pile.empty() ? curve : curve.set(CurveAttr::stackedOn, pile.back()));
  }
  // Asks the top, which rests on all the others, before the work begins. There must be at least
  // one curve.
  pile.back().get(CurveAttr::highestValue);
  return [sheet, pile, depth] {
    // Depth counts from the top, starting at 1: with 50 curves, 5 means index 45, which has four
    // curves above it, and 50 means the lowest. It must lie between 1 and the number of curves.
    pile.end()[-depth].set(CurveAttr::multiplier, 2);
    for (const auto& curve : pile) curve.get(CurveAttr::highestValue);
  };
}

}  // namespace

int main() {
  // Every case runs at two starting sizes four times apart, which shows whether a ratio holds as
  // the numbers rise.
  for (const int factor : {1, 4}) {
    bench::growth("load curve from n bars", 1000 * factor, loadFromBars<CurveKind::capacity>);
    bench::growth("the same as a line", 1000 * factor, loadFromBars<CurveKind::line>);
    bench::growth("filled curve of n points", 2000 * factor, filledCurve);
    bench::growth("seconds over n years (flat)", factor, headingOfSeconds, 15, 1);
    bench::growth("a week out of n years (flat)", factor, windowOfAWeek, 9, 1);
    bench::growth("n queries of a band grid", 1000 * factor, rowsOfABandGrid);
    bench::growth("change the lowest of n stacked curves", 50 * factor,
                  [](int curves) { return changeInAPile(curves, curves); });
    bench::growth("change the fifth highest of them", 50 * factor,
                  [](int curves) { return changeInAPile(curves, 5); });
  }
}
