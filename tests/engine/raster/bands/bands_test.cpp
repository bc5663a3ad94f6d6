#include <gtest/gtest.h>

#include <algorithm>

#include "engine/raster/bands/bar_bands.h"
#include "engine/raster/bands/net_bands.h"
#include "engine/raster/bands/numeric_band.h"
#include "engine/raster/bands/table_band.h"
#include "engine/raster/bands/time_band.h"
#include "foundation/core/error.h"
#include "support/raster_scene.h"

namespace engine {
namespace {

using support::Block;
using support::RasterScene;

template <class Action>
int errorOf(Action action) {
  try {
    action();
    return Result::ok;
  } catch (const KlError& error) {
    return error.getErrorCode();
  }
}

YcGraphObjBand& addSubRow(RasterScene& scene, YcBand& row, bool symmetric) {
  auto& subRow = static_cast<YcGraphObjBand&>(
      *scene.raster.insertBand(Axis::row, BandType::content, Placement::atEnd, &row));
  subRow.setSymmetric(symmetric);
  return subRow;
}

TEST(Band, MarginsMoveItsEndAndItsSubBands) {
  RasterScene scene(ChartKind::net);
  YcBand& rank = scene.addRow(100);
  EXPECT_EQ(rank.setMargin(Edge::start, 50), 50);
  EXPECT_EQ(rank.span(), (Span{0, 150}));
  EXPECT_EQ(rank.getNodeBand()->span(), (Span{50, 150}));
  EXPECT_EQ(rank.getNodeBand()->setMargin(Edge::end, 20), 40) << "a symmetric band has two";

  scene.chart->setLayoutState(false);
  EXPECT_EQ(rank.setMargin(Edge::end, 30), 0);
  scene.chart->setLayoutState(true);
  EXPECT_EQ(rank.span(), (Span{0, 220}));
}

TEST(Band, CountsItsMarks) {
  RasterScene scene;
  YcBand& row = scene.addRow();
  row.setMarkType(MarkType::counted);
  row.setMarkType(MarkType::counted);
  row.setMarkType(MarkType::none);
  EXPECT_EQ(row.getMarkType(), MarkType::counted);
  row.setMarkType(MarkType::none);
  EXPECT_EQ(row.getMarkType(), MarkType::none);
  EXPECT_EQ(errorOf([&] { row.setOverlap(101); }), Result::invalidOverlap);
}

TEST(SuperRow, StacksItsSubRowsAndCentresThem) {
  RasterScene scene;
  scene.addRow(2000);
  YcBand& column = scene.addColumn();
  YcBand& row = scene.addRow(700);
  YcBand& upper = addSubRow(scene, row, false);
  scene.put(upper, column, 10, 400);
  EXPECT_EQ(upper.span(), (Span{2150, 2550}));

  YcBand& lower = addSubRow(scene, row, false);
  const Ref<Block> bar = scene.put(lower, column, 10, 500);
  EXPECT_EQ(row.span(), (Span{2000, 2900}));
  EXPECT_EQ(lower.span(), (Span{2400, 2900}));
  EXPECT_EQ(row.getObjectInCrossband(column)->getRow(), &upper);

  scene.setHidden(row, true);
  EXPECT_EQ(scene.raster.getHeight(), 2000);
  scene.setHidden(row, false);
  scene.takeOut(*bar);
  EXPECT_EQ(row.subBands().size(), 1u);
  EXPECT_EQ(upper.span(), (Span{2150, 2550}));
}

TEST(SuperRow, ASingleSymmetricSubRowFillsIt) {
  RasterScene scene;
  YcBand& row = scene.addRow(700);
  YcBand& subRow = addSubRow(scene, row, true);
  scene.put(subRow, scene.addColumn(), 10, 400);
  EXPECT_EQ(subRow.span(), (Span{0, 700}));
  row.setWidth(0);
  scene.raster.remeasureBand(&row);
  EXPECT_EQ(subRow.span(), (Span{0, 400}));
}

// Like a bar whose dates can't be read.
struct Unreadable : Block {
  Unreadable() : Block(100, 100) {}
  int compare(const KlObject* other) const override {
    if (isBroken) fail(Result::badDateText, this, "");
    return Block::compare(other);
  }
  bool isBroken = false;
};

TEST(GraphBand, KnowsWhatKnowsItWhateverFails) {
  RasterScene scene(ChartKind::net);
  YcBand& row = scene.addRow();
  YcBand& column = scene.addColumn();
  YcBand& wide = scene.addColumn();
  const auto isIn = [](const YcBand& band, const YcGraphObject& object) {
    return std::ranges::any_of(band.getObjects(), [&](auto& each) { return each == &object; });
  };
  for (int i = 0; i < 3; ++i) scene.put(row, column, 100, 100);
  const auto object = make<Unreadable>();
  scene.raster.insertGraphObject(*object, &row, &column);

  object->isBroken = true;
  EXPECT_EQ(errorOf([&] { row.getNodeBand()->changedPosition(*object); }), Result::badDateText);
  EXPECT_EQ(errorOf([&] { row.getNodeBand()->sortObjects(); }), Result::badDateText);
  EXPECT_TRUE(isIn(row, *object) && object->getRow());
  EXPECT_EQ(row.getObjectCount(), 4);

  const auto late = make<Unreadable>();
  late->isBroken = true;
  EXPECT_EQ(errorOf([&] { scene.raster.insertGraphObject(*late, &wide, &row); }),
            Result::badDateText);
  EXPECT_FALSE(isIn(wide, *late) || isIn(row, *late) || late->getRow() || late->getColumn());
  object->isBroken = false;
  scene.takeOut(*object);
}

TEST(GraphBand, KeepsTracksBesideItsCentreLineAndDropsTemporaryOnes) {
  RasterScene scene;
  YcBand& row = scene.addRow(1000);
  YcBand& subRow = addSubRow(scene, row, true);
  const auto addTrack = [&](int32_t offset) {
    const auto track = make<YcGraphObjBand>(scene.chart.get(), Axis::row, BandType::link);
    track->setTrackOffset(offset);
    subRow.insertSubBand(*track, Placement::atEnd);
    track->setExtent(120);
    return track;
  };
  const auto placed = addTrack(500);
  const auto unused = addTrack(YcGraphObjBand::temporaryTrack);
  const auto used = addTrack(YcGraphObjBand::temporaryTrack);
  used->addUser();
  scene.raster.updateBandWidth(&row);
  EXPECT_EQ(placed->span(), (Span{940, 1060}));
  EXPECT_EQ(row.extent(), 1000);
  EXPECT_FALSE(unused->isInRaster());
  EXPECT_TRUE(used->isInRaster());
}

TEST(GraphBand, MirrorsTheRoomOfItsSubBandsOnlyOnce) {
  RasterScene scene;
  YcBand& column = scene.addColumn(100);
  YcBand& track = *scene.raster.insertBand(Axis::column, BandType::link, Placement::atEnd, &column);
  track.setWidth(300);
  for (int round = 0; round < 3; ++round) {
    scene.raster.remeasureBand(&column);
    EXPECT_EQ(column.extent(), 500);
    EXPECT_EQ(track.span(), (Span{column.from() + 200, column.to()}));
  }
}

TEST(GraphBand, FindsObjectsByRange) {
  RasterScene scene(ChartKind::net);
  YcBand& row = scene.addRow();
  std::vector<Ref<Block>> blocks;
  for (int i = 0; i < 9; ++i) blocks.push_back(scene.put(row, scene.addColumn(1000), 400, 10));
  for (int i = 0; i < 9; ++i) {
    EXPECT_EQ(row.getObjectInCrossrange({i * 1000 + 600, i * 1000 + 900}), blocks[i].get());
    EXPECT_EQ(row.getObjectInCrossrange({i * 1000 - 100, i * 1000 + 400}), blocks[i].get());
    EXPECT_EQ(row.getObjectInCrossrange({i * 1000 + 700, i * 1000 + 1300}), nullptr);
  }
  const ObjectSet except{blocks[1].get(), blocks[2].get(), blocks[3].get()};
  EXPECT_EQ(row.getObjectInCrossrange({1000, 5000}, &except), blocks[4].get());
}

TEST(RankBand, TakesProvisionalWidthsWhileLayoutIsSuspended) {
  RasterScene scene(ChartKind::net);
  scene.chart->setLayoutState(false);
  auto& rank = static_cast<YcRankBand&>(scene.addRow(500));
  YcBand& next = scene.addRow(500);
  for (int track = 0; track < 11; ++track) {
    scene.raster.insertBand(Axis::row, BandType::link, Placement::atEnd, &rank);
  }
  EXPECT_EQ(rank.getLastSubBand()->span(), (Span{30000, 30300}));
  EXPECT_EQ(next.from(), 30600);

  rank.keepFlag = true;
  scene.chart->setLayoutState(true);
  EXPECT_FALSE(rank.isEmpty());
  EXPECT_EQ(next.span(), (Span{0, 500}));
}

TEST(TableBand, FollowsItsWidestCellAndStaysInPlaceWhileHidden) {
  RasterScene scene;
  scene.addColumn(1000);
  YcBand& column = scene.add(Axis::column, BandType::table);
  YcBand& next = scene.addColumn(100);
  YcBand& row = scene.addRow();
  scene.put(row, column, 301, 10);
  EXPECT_EQ(column.extent(), 302);
  scene.takeOut(*scene.put(row, column, 900, 10));
  EXPECT_EQ(column.extent(), 302);

  column.setWidth(400);
  scene.raster.setBandMargin(column, Edge::start, 50);
  scene.raster.setBandMargin(column, Edge::end, 30);
  EXPECT_EQ(column.span(), (Span{1000, 1500}));
  scene.setHidden(column, true);
  for (int i = 0; i < 3; ++i) scene.raster.recalcBands(Axis::column);
  EXPECT_EQ(next.from(), 1000);
  scene.setHidden(column, false);
  EXPECT_EQ(column.span(), (Span{1000, 1500}));
  EXPECT_EQ(next.from(), 1500);
}

class TimeBand : public testing::Test {
 protected:
  static constexpr Seconds day = 86400;
  static constexpr Seconds start = 3547843200;
  static constexpr Seconds end = start + 7 * day;

  void complete() {
    const auto axis = make<KlTimeAxis>(&scene.client.system());
    axis->setStartTime(start - 10 * day);
    axis->setEndTime(end + 10 * day);
    const auto section = make<KlTimeSection>(&scene.client.system());
    section->setStartTime(start - 10 * day);
    section->setBasicUnit(static_cast<int>(TimeUnit::day));
    section->setBasicUnitWidth(300);
    axis->addSection(section.get());
    band.setTimeAxis(axis.get());
    EXPECT_EQ(errorOf([&] { band.timeToWorld(start); }), Result::noStartTime);
    band.setStartTime(start);
    EXPECT_EQ(errorOf([&] { band.moveToEndOfPeriod(start); }), Result::noEndTime);
    EXPECT_EQ(scene.raster.updateBandWidth(&band), 0);
    band.setEndTime(end);
    scene.raster.updateBandWidth(&band);
  }
  Ref<YcBarSubColumnBand> addTrack(int32_t x) {
    scene.chart->settings.links.trackWidth = 120;
    const auto track = make<YcBarSubColumnBand>(scene.chart.get(), x, 0);
    band.insertSubBand(*track, Placement::atEnd);
    return track;
  }

  RasterScene scene;
  YcBand& table = scene.addColumn(4000);
  YcTimeBand& band = static_cast<YcTimeBand&>(scene.add(Axis::column, BandType::time));
};

TEST_F(TimeBand, ConvertsTimes) {
  EXPECT_EQ(errorOf([&] { band.worldToTime(0); }), Result::noTimeAxis);
  complete();
  const struct {
    Seconds time;
    int32_t x;
    TimePlace place;
  } cases[] = {{start + day + day / 2, 4450, TimePlace::inside},
               {start, 4000, TimePlace::inside},
               {end, 6100, TimePlace::inside},
               {start - 1, 4000, TimePlace::before},
               {end + 1, 6100, TimePlace::after}};
  for (const auto& c : cases) {
    EXPECT_EQ(band.timeToWorld(c.time).x, c.x);
    EXPECT_EQ(band.timeToWorld(c.time).place, c.place);
  }
  EXPECT_EQ(band.worldToTime(4450).time, start + day + day / 2);
  EXPECT_EQ(band.worldToTime(3999).time, start);
  EXPECT_EQ(band.worldToTime(6101).time, end);
  EXPECT_FALSE(band.worldToTime(6101).inside);
}

TEST_F(TimeBand, TracksKeepTheirTimes) {
  complete();
  const auto track = addTrack(4450);
  EXPECT_EQ(track->span(), (Span{4390, 4510}));
  EXPECT_TRUE(band.rescaleToWidth(4200));
  EXPECT_EQ(band.span(), (Span{4000, 8200}));
  EXPECT_EQ(track->span(), (Span{4840, 4960}));

  for (const int32_t width : {777, 10001, 313, 4200}) band.rescaleToWidth(width);
  EXPECT_EQ(track->span(), (Span{4840, 4960})) << "scaling back and forth rounds nothing away";
  band.setStartTime(start + day);
  EXPECT_EQ(track->from(), 4240);
  table.setWidth(5000);
  scene.raster.updateBandWidth(&table);
  EXPECT_EQ(track->from(), 5240);
}

TEST_F(TimeBand, RemembersItsWidthWhileItHasNone) {
  complete();
  band.rescaleToWidth(0);
  EXPECT_EQ(band.extent(), 2100);
  scene.setHidden(band, true);
  band.setOccupancy(Occupancy::occupied);
  band.rescaleToWidth(700);
  EXPECT_EQ(band.extent(), 700);
  EXPECT_TRUE(scene.isSeamless());
}

TEST(NumericBand, ConvertsValuesAndWaitsForARangeInOrder) {
  RasterScene scene;
  auto& band = static_cast<YcNumericBand&>(scene.add(Axis::row, BandType::numeric));
  YcBand& below = scene.addRow(100);
  EXPECT_EQ(errorOf([&] { band.valueToWorld(0); }), Result::noNumericAxis);

  const auto axis = make<KlNumericAxis>(&scene.client.system());
  axis->setStartValue(0);
  axis->setEndValue(1000);
  const auto section = make<KlNumericSection>(&scene.client.system());
  section->setStartValue(0);
  section->setBasicUnitWidth(10);
  axis->addSection(section.get());
  band.setNumericAxis(axis.get());
  band.setMaxValue(100);
  scene.raster.updateBandWidth(&band);
  EXPECT_EQ(band.valueToWorld(25), 750);
  EXPECT_EQ(band.worldToValue(1000), 0);
  EXPECT_DOUBLE_EQ(band.worldToValue(400), 60);
  EXPECT_EQ(errorOf([&] { band.valueToWorld(100.001); }), Result::valueOutsideBand);
  EXPECT_EQ(errorOf([&] { band.worldToValue(1001); }), Result::valueOutsideBand);

  band.setMinValue(200);
  scene.raster.recalcBands(Axis::row);
  band.setMaxValue(300);
  scene.raster.recalcBands(Axis::row);
  EXPECT_EQ(below.from(), 1000);
  EXPECT_EQ(band.valueToWorld(225), 750);
  const auto snap = band.getSnapPositions(747);
  EXPECT_EQ(std::pair(snap.firstY, snap.secondY), std::pair(750, 740));
}

}  // namespace
}  // namespace engine
