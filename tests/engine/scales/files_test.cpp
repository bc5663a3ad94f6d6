/*
 * Checks that scales, ribbons, grids, lines and curves survive their files. One test builds a
 * chart with many kinds of objects, paints it, saves and loads its project as text and as binary,
 * and expects the same picture from the loaded chart. The others feed readFrom a short list of
 * numbers under an old version date, through a factory that picks the class by its id, and look at
 * the values the object ends up with.
 */
#include <gtest/gtest.h>

#include "engine/core/chart/chart.h"
#include "engine/core/project/project.h"
#include "engine/scales/classes.h"
#include "engine/scales/curves/curve.h"
#include "engine/scales/grids/numeric_grid.h"
#include "engine/scales/grids/value_lines.h"
#include "engine/scales/ribbons/time_ribbon.h"
#include "scratch_folder.h"
#include "support/old_file.h"
#include "support/scale_chart.h"
#include "vocabulary/field.h"
#include "vocabulary/format.h"

namespace engine {
namespace {

using namespace support;

Seconds june(int day) { return localTime(2014, 6, day); }

void addOneOfEach(ScaleChart& sheet) {
  const auto folded = sheet.addSection(june(16), 1500);
  ScaleChart::foldWeeks(folded);
  const auto calendar = sheet.addWorkWeek();
  const auto scale = sheet.addTimeScale();
  sheet.addRibbon(scale, RibbonKind::month)
      .set(RibbonAttr::dateFormat, u"TM")
      .set(RibbonAttr::frame3D, true);
  sheet.addRibbon(scale, RibbonKind::calendar).set(RibbonAttr::calendar, calendar);
  const auto weeks =
      sheet.addRibbon(scale, RibbonKind::week, folded).set(RibbonAttr::title, u"No.");
  weeks.set(RibbonAttr::numbering, Numbering::withoutZero).set(RibbonAttr::referenceTime, june(24));

  const auto row = sheet.addRow(0);
  sheet.addBandGrid(row, 400).set(GridAttr::rowCalendar, calendar);
  const auto rowNames = sheet.chart.create<ScaleAttr>(ScaleKind::grid);
  sheet.addRibbon(rowNames.set(ScaleAttr::position, sheet.leftOf(row)), RibbonKind::grid);
  const auto shades = sheet.addGrid(GridKind::calendar, row, row).set(GridAttr::calendar, calendar);
  shades.set(GridAttr::hilite, sheet.addHilite(0, 0xC0C0F0));
  sheet.addGrid(GridKind::dateLines, row, row)
      .set(GridAttr::unit, GridUnit::day)
      .set(GridAttr::period, 2);
  sheet.addGrid(GridKind::shifts, row, row).set(GridAttr::calendar, calendar);
  const auto label = sheet.chart.create<FormatAttr>(FormatKind::box);
  label.set(FormatAttr::layoutDefinition, u"[[$00]]").field().set(FieldAttr::width, 1200);
  label.field().set(FieldAttr::dataField, PseudoField::date).set(FieldAttr::dateFormat, u"DD.MM.");
  // 9000 s put the line at 02:30, away from the day lines. The label settings apply to the label
  // that currentLabel names, so the index is set before them.
  sheet.addLine(ValueLineKind::date, row, row)
      .set(ValueLineAttr::date, june(5) + 9000)
      .set(ValueLineAttr::currentLabel, 2)
      .set(ValueLineAttr::labelFormat, label)
      .set(ValueLineAttr::labelVertical, true)
      .set(ValueLineAttr::labelPlace, NinePoint::topRight);

  const auto histogram = sheet.addHistogram(0, 30, 80);
  const ScaleChart::Cell& cell = histogram.cell;
  sheet.addRibbon(sheet.addNumericScale(histogram), RibbonKind::numeric).set(RibbonAttr::factor, 3);
  sheet.addGrid(GridKind::numericLines, cell, cell).set(GridAttr::interval, 7);
  const auto limit =
      sheet.addLine(ValueLineKind::numeric, cell, cell).set(ValueLineAttr::value, 16);
  const auto base =
      sheet.addCurve(cell, CurveKind::step, {{june(2), 2}, {june(8), 5}, {june(14), 1}});
  const auto load =
      sheet.addCurve(cell, CurveKind::line, {{june(2), 1}, {june(8), 9}, {june(14), 3}});
  // On the 8th the load alone gives 9 * 2 = 18, above the limit of 16, so there is an overload to
  // fill in red. On the 2nd and 14th it stays below, even with the base beneath it.
  load.set(CurveAttr::stackedOn, base)
      .set(CurveAttr::fillReference, base)
      .set(CurveAttr::multiplier, 2);
  load.set(CurveAttr::fillMode, CurveFillMode::overload).set(CurveAttr::secondFillReference, limit);
  load.set(CurveAttr::secondHilite, sheet.addHilite(0, 0xFF0000))
      .set(CurveAttr::markPointWithHandles, 1);
}

TEST(ScaleFiles, DrawTheSameAfterLoading) {
  for (const ArchiveMode mode : {ArchiveMode::text, ArchiveMode::binary}) {
    ScaleChart sheet(june(2), june(44), 400, 1000);
    addOneOfEach(sheet);
    const Picture before = sheet.paint(600, 300);
    // Red comes only from the overload fill; without it, two pictures that both lack the curve's
    // fill could pass as equal.
    ASSERT_GT(before.count(0xFF0000), 0);

    const ScratchFolder folder;
    const std::u16string file = (folder.path() / "scales").u16string();
    KlBaseSystem::of(&sheet.client.system()).archiveMode = mode;
    check(ycSaveProject(sheet.client, sheet.project, file.c_str()));
    Handle project = 0;
    check(ycLoadProject(sheet.client, file.c_str(), 0, &project));

    const auto charts =
        sheet.client.engineObject<YcProject>(project).getTable(YcChart::classId).table;
    auto& chart = dynamic_cast<YcChart&>(*charts->getFirstObject());
    // From here the helper works on the loaded chart. The old view shows the saved one, so it is
    // dropped and paint makes another.
    sheet.chart = sheet.client.object<ChartAttr>(chart.getHandle());
    sheet.view = {};
    EXPECT_TRUE(sheet.paint(600, 300) == before);
    // The picture can't show this count. The load curve refers to the limit once, as its second
    // fill reference, and loading must neither lose that nor count it twice.
    EXPECT_EQ(chart.objectsOf<YcNumericLine>(YcValueLine::classId).at(0)->fillReferenceCount, 1);
  }
}

struct OldScaleFiles : testing::Test {
  OldScaleFiles() { registerScaleClasses(factory); }

  // All the numbers must be read.
  template <class T>
  Ref<T> load(ClassId id, int day, int month, int year, std::deque<int32_t> numbers) {
    // The version date decides which fields readFrom asks for, so the numbers have to match the
    // date as well as the class.
    OldFile file(Archive::encodeVersionDate(day, month, year), std::move(numbers),
                 &client.system());
    const Ref<KlObject> object = factory.getNewObject(id, &client.system());
    object->readFrom(file);
    EXPECT_TRUE(file.numbers.empty());
    // The cast throws std::bad_cast if the id gave another class. The returned Ref is made before
    // the local one lets go, so the object stays alive.
    return &dynamic_cast<T&>(*object);
  }

  const Client client;
  ClassFactory factory;
};

TEST_F(OldScaleFiles, HaveAClassForEachKindOfRibbon) {
  // A frame that no longer counts, two places, height, 3D, separation, ticks between two texts,
  // font height, minor interval; then whether it shows the full date.
  const auto days = load<YcTimeRibbon>(2105, 1, 11, 1994, {0, 0, 0, 610, 1, 4, 2, 300, 1, 1});
  EXPECT_EQ(days->kind, RibbonKind::day);
  // The file says 0 for the frame, and the number is read but has no effect.
  EXPECT_EQ(days->frame, RibbonFrame::all);
  EXPECT_EQ(days->getHeight(), 610);
  // Two ticks between two texts, at a minor interval of 1, put a text at every third tick: 2 + 1 =
  // 3.
  EXPECT_EQ(days->majorInterval, 3);
  EXPECT_EQ(days->textFormat, RibbonTextFormat::fullDate);
}

TEST_F(OldScaleFiles, LackTheLaterFieldsOfGridsAndCurves) {
  // Each starts with visibility, mark type and priority.
  EXPECT_EQ(load<YcNumericLineGrid>(2124, 1, 1, 1997, {1, 4, -8, 200})->unit, 200);
  const auto line = load<YcDateLine>(2107, 12, 5, 1998, {1, 4, -7, 2, 1, 25});
  EXPECT_EQ(line->labels[0].place, NinePoint::center);
  EXPECT_TRUE(line->labels[0].clipped);
  const auto curve = load<YcCurve>(1606, 1, 1, 1998, {1, 4, -1, 216, 1, 0});
  EXPECT_EQ(curve->kind, CurveKind::step);
  EXPECT_EQ(curve->getFillReference(YcCurve::firstFill).kind, FillKind::axis);
}

}  // namespace
}  // namespace engine
