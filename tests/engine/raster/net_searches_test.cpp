#include <gtest/gtest.h>

#include "engine/raster/areas/cell.h"
#include "engine/raster/cluster_borders.h"
#include "engine/raster/frame.h"
#include "engine/raster/free_places.h"
#include "support/raster_scene.h"

namespace engine {
namespace {

using support::RasterScene;

class LevelledFrame : public YcFrame {
 public:
  LevelledFrame(KlSystem* system, int level) : YcFrame(system), level(level) {}
  int getLevelInBand(const YcBand&) const override { return level; }
  int32_t getSpaceInBand(const YcBand&) const override { return 100 * level; }
  void shiftLevel(int delta) override { level += delta; }

  int level;
};

class Net : public testing::Test {
 protected:
  Ref<LevelledFrame> frameFrom(YcBand& border, YcBand& last, int level) {
    const auto frame = make<LevelledFrame>(&scene.client.system(), level);
    frame->setBands({&border, &column}, {&last, &column});
    return frame;
  }
  void putCell(YcBand& row, YcBand& inColumn) {
    const auto cell = make<YcCell>(&scene.client.system());
    raster.insertGraphObject(*cell, &inColumn);
    raster.insertGraphObject(*cell, &row);
  }

  RasterScene scene{ChartKind::net};
  YcRaster& raster = scene.raster;
  YcBand& column = scene.addColumn(1000);
  YcBand& top = scene.addRow(1000);
  YcBand& bottom = scene.addRow(1000);
};

TEST_F(Net, BordersOfClustersStandInTheOrderOfTheirLevels) {
  std::vector<Ref<LevelledFrame>> frames;
  for (const int level : {2, 1, 3, 2}) {
    YcBand& border = getOrInsertClusterBand(raster, top, BandType::opening, level);
    frames.push_back(frameFrom(border, bottom, level));
  }
  EXPECT_EQ(scene.letters(Axis::row), "FFROOORAFF");
  EXPECT_EQ(frames[0]->getRow(), frames[3]->getRow());
  EXPECT_EQ(frames[2]->getRow()->span(), (Span{1300, 1600}));
  EXPECT_EQ(frames[1]->getRow()->span(), (Span{1000, 1100}));
  EXPECT_EQ(bottom.from(), 1000 + 100 + 200 + 300);

  shiftClusterLevels(raster, *frames[1]->getRow(), 2, 5);
  EXPECT_EQ(std::tuple(frames[0]->level, frames[1]->level, frames[3]->level), std::tuple(7, 1, 7));
  frames[2]->clearBands();
  EXPECT_EQ(scene.letters(Axis::row), "FFROORAFF");
}

TEST_F(Net, FramesMoveInwardsWhenTheRankBetweenTwoBordersGoes) {
  YcBand& outer = *raster.insertBand(Axis::row, BandType::opening, Placement::before, &top);
  YcBand& inner = *raster.insertBand(Axis::row, BandType::opening, Placement::after, &top);
  const auto frame = frameFrom(outer, bottom, 1);
  EXPECT_TRUE(raster.deleteBandIfEmpty(&top));
  EXPECT_EQ(frame->getRow(), &inner);
  EXPECT_EQ(scene.letters(Axis::row), "FFORAFF");
}

TEST_F(Net, TheSearchForAFreeCellMakesRanksWhereTheyRunOut) {
  putCell(top, column);
  FreeCellSearch search(raster, {&top, &column});
  EXPECT_EQ(search.search(Axis::row), nullptr);
  EXPECT_EQ(search.cell().row, &bottom);

  putCell(bottom, column);
  search.search(Axis::row);
  EXPECT_EQ(raster.getBandIndex(*search.cell().row), 4);
  EXPECT_EQ(scene.letters(Axis::row), "FFRRRAFF");
}

TEST_F(Net, InsideOfAFrameTheSearchGoesOnInTheNextColumn) {
  YcBand& end = scene.add(Axis::row, BandType::closing);
  scene.addRow(1000);
  const auto frame = frameFrom(top, end, 1);
  putCell(top, column);
  putCell(bottom, column);
  FreeCellSearch search(raster, {&top, &column}, frame.get());
  search.search(Axis::row);
  EXPECT_EQ(search.cell(), (Crossing{&top, raster.getBandAtIndex(Axis::column, 2)}));
  EXPECT_EQ(scene.letters(Axis::column), "FRRAF");
}

TEST_F(Net, ACellBlocksATrack) {
  YcBand& last = scene.addRow(1000);
  EXPECT_TRUE(isTrackFree(&column, &last, &top));
  putCell(bottom, column);
  EXPECT_FALSE(isTrackFree(&column, &last, &top));
  EXPECT_FALSE(isTrackFree(&column, &bottom, &bottom));
  EXPECT_TRUE(isTrackFree(&column, &top, &top));
}

}  // namespace
}  // namespace engine
