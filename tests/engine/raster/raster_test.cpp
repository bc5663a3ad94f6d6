#include "engine/raster/raster.h"

#include <gtest/gtest.h>

#include <random>

#include "engine/core/chart/suspension.h"
#include "engine/core/project/project.h"
#include "engine/raster/areas/cell.h"
#include "engine/raster/bands/net_bands.h"
#include "engine/raster/raster_growth.h"
#include "engine/raster/raster_search.h"
#include "foundation/core/error.h"
#include "scratch_folder.h"
#include "support/raster_scene.h"

namespace engine {
namespace {

using support::Block;
using support::RasterScene;
constexpr Axis rows = Axis::row;
constexpr Axis columns = Axis::column;

// Appends bands by their letters; 'f' is a band that holds something.
void build(RasterScene& scene, std::string_view letters) {
  YcBand& column = scene.addColumn();
  for (const char letter : letters) {
    if (letter == 'O') scene.add(rows, BandType::opening);
    if (letter == 'X') scene.add(rows, BandType::closing);
    if (letter == 'R') scene.add(rows, BandType::rank);
    if (letter == 'n') scene.add(rows, BandType::content);
    if (letter == 'f') scene.put(scene.add(rows, BandType::rank), column, 10, 10);
  }
}

TEST(Raster, NumbersItsBands) {
  const struct {
    const char* added;
    bool linkBands;
    const char* letters;
    std::vector<int> numbers;
    std::vector<int> indexOfNumber;
  } cases[] = {
      {"", false, "FFAFF", {0, 1, 2, 3, 4}, {0, 1, 2, 3, -1}},
      {"nOnnn", false, "FFnOnnnAFF", {0, 1, 2, 3, 3, 4, 5, 6, 7, 8}, {0, 1, 2, 4, 5, 6, 7, 8, -1}},
      {"ORRXRR",
       true,
       "FFORCRCXRCRCAFF",
       {0, 1, 2, 2, 2, 3, 3, 4, 4, 4, 5, 5, 6, 6, 7},
       {0, 1, 3, 5, 8, 10, 13, -1}},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.letters);
    RasterScene scene(ChartKind::net);
    scene.chart->settings.links.hasLinkBands = c.linkBands;
    build(scene, c.added);
    EXPECT_EQ(scene.letters(rows), c.letters);
    EXPECT_EQ(scene.numbers(rows), c.numbers);
    for (int number = 0; number < std::ssize(c.indexOfNumber); ++number) {
      EXPECT_EQ(scene.raster.getBandByNo(rows, number),
                scene.raster.getBandAtIndex(rows, c.indexOfNumber[number]));
    }
    EXPECT_EQ(scene.raster.getBandByNo(rows, -1), nullptr);
  }
}

TEST(Raster, SearchesLookForTypesAndStopAtOthers) {
  RasterScene scene(ChartKind::net);
  build(scene, "RRXRR");
  YcRaster& raster = scene.raster;
  const auto at = [&](int index) { return raster.getBandAtIndex(rows, index); };
  EXPECT_EQ(raster.getNextBand(rows, at(3), BandType::rank), at(5));
  EXPECT_EQ(raster.getNextBand(rows, at(3), BandType::rank, BandType::closing), nullptr);
  EXPECT_EQ(raster.countBandsBetween(*at(2), *at(6), BandType::rank), 3);
}

TEST(Raster, GrowsByAllThatIsMissingOrNotAtAll) {
  RasterScene scene;
  EXPECT_EQ(ensureBandNo(scene.raster, rows, 0), 2);
  EXPECT_EQ(scene.letters(rows), "FFnnAFF");
  ensureCell(scene.raster, 1, 4);
  EXPECT_EQ(scene.letters(rows) + scene.letters(columns), "FFnnnAFFFnAF");
  ensureWorldPoint(scene.raster, {-2500, 0});
  EXPECT_EQ(scene.letters(columns), "FnnnnAF");
  ensureWorldPoint(scene.raster, {5500, 2000000000});
  EXPECT_EQ(scene.letters(columns), "FnnnnAF");
  EXPECT_EQ(scene.chart->getExtent(), (SizeWd{4000, 3000}));
}

TEST(Raster, RemembersWhereRowsWereBeforeOthersCameAndWent) {
  RasterScene scene;
  scene.raster.insertBands(40, rows, Placement::atStart);
  const BandList& list = scene.raster.bands(rows);
  std::vector<Ref<YcBand>> before;
  for (YcBand* const row : list) before.emplace_back(row);
  const uint64_t changes = list.changes();

  std::mt19937 random(1);
  for (int change = 0; change < 60; ++change) {
    YcBand* const row = scene.raster.getBandByNo(rows, 2 + static_cast<int>(random() % 30));
    if (random() % 2) {
      scene.raster.insertBands(1, rows, Placement::before, row);
    } else {
      EXPECT_TRUE(scene.raster.deleteBandIfEmpty(row));
    }
  }
  ASSERT_TRUE(list.remembers(changes));
  int left = 0;
  for (int then = 0; then < std::ssize(before); ++then) {
    const int now = list.indexOf(*before[then]);
    if (now < 0) continue;
    ++left;
    EXPECT_EQ(list.indexAt(changes, now), then);
    EXPECT_EQ(list.indexSince(changes, then), now);
  }
  EXPECT_GT(left, 10);
  for (int now = 1; now < list.size(); ++now)  // new ones count with a neighbour
    EXPECT_LE(list.indexAt(changes, now - 1), list.indexAt(changes, now));
}

TEST(Raster, RefusesBandsBeyondItsLimit) {
  RasterScene scene;
  const OverrideSuspension suspended(*scene.chart, Updates::layout | Updates::drawing);
  scene.raster.insertBands(100000, rows, Placement::atStart);
  EXPECT_EQ(scene.raster.bands(rows).size(), YcRaster::maxBands);
  EXPECT_TRUE(scene.isSeamless());
  EXPECT_EQ(scene.raster.insertBands(5, rows, Placement::atEnd), nullptr);
  try {
    scene.addRow();
    FAIL();
  } catch (const KlError& error) {
    EXPECT_EQ(error.getErrorCode(), Result::tooManyBands);
  }
}

TEST(Raster, GivesEachRankOneCenterBand) {
  RasterScene scene(ChartKind::net);
  scene.addRow(1000);
  scene.addRow(0);
  YcBand& last = scene.addRow(1000);
  scene.chart->settings.links.hasLinkBands = true;
  scene.raster.addLinkBands();
  scene.raster.addLinkBands();
  EXPECT_EQ(scene.letters(rows), "FFRCRCRCAFF");
  EXPECT_EQ(last.span(), (Span{1250, 2250}));

  const YcBand* const first = scene.raster.insertBands(2, rows, Placement::before, &last);
  EXPECT_EQ(first, scene.raster.getBandAtIndex(rows, 6));
  EXPECT_EQ(scene.letters(rows), "FFRCRCRCRCRCAFF");
  EXPECT_EQ(last.from(), 3750);
  EXPECT_TRUE(scene.isSeamless());
}

TEST(Raster, ACenterBandLeavesOnlyWithItsRank) {
  RasterScene scene(ChartKind::net);
  scene.chart->settings.links.hasLinkBands = true;
  YcBand& rank = scene.addRow();
  const Ref<Block> node = scene.put(rank, scene.addColumn(), 500, 400);
  YcBand* const track = scene.raster.insertBand(rows, BandType::link, Placement::atEnd, &rank);
  track->setWidth(120);
  scene.raster.updateBandWidth(track);
  EXPECT_EQ(scene.raster.getHeight(), 400 + 120 + 250);

  EXPECT_TRUE(scene.raster.deleteBandIfEmpty(track));
  EXPECT_FALSE(scene.raster.deleteBandIfEmpty(scene.raster.getBandAtIndex(rows, 3)));
  EXPECT_EQ(scene.letters(rows), "FFRCAFF");
  EXPECT_EQ(scene.raster.getHeight(), 400 + 250);
  scene.takeOut(*node);
  EXPECT_EQ(scene.letters(rows) + scene.letters(columns), "FFAFFFAF");
  EXPECT_TRUE(scene.isSeamless());
}

TEST(Raster, KeepsRoomInTheRanksForACellBetweenThem) {
  class Tall : public YcCell {
    using YcCell::YcCell;
    int32_t getHeight() const override { return 1050; }
  };
  RasterScene scene(ChartKind::net);
  scene.chart->settings.links.hasLinkBands = true;
  scene.raster.deleteEmptiedBands = {false, false};
  YcBand& column = scene.addColumn();
  YcBand& first = scene.addRow(100);
  YcBand* const center = scene.raster.getBandAtIndex(rows, 3);
  const auto cell = make<Tall>(&scene.client.system());
  scene.raster.insertGraphObject(*cell, &column);
  scene.raster.insertGraphObject(*cell, center);
  EXPECT_EQ(scene.letters(rows), "FFRCRCAFF");
  YcBand& second = *scene.raster.getBandAtIndex(rows, 4);
  EXPECT_GE(std::min(first.extent(), second.extent()), 400);

  YcBand& between = *scene.raster.insertBand(rows, BandType::rank, Placement::after, &first);
  EXPECT_EQ(between.getObjectCount(), 1);
  EXPECT_EQ(second.getObjectCount(), 0);
  scene.raster.removeGraphObject(*cell, center);
  EXPECT_EQ(first.getObjectCount() + between.getObjectCount(), 0);
  EXPECT_EQ(column.getObjectCount(), 1);
  EXPECT_TRUE(scene.isSeamless());
}

TEST(Raster, DeletesEmptyBands) {
  const struct {
    const char* added;
    std::optional<Placement> where;
    int count;
    const char* left;
  } cases[] = {
      {"OnnX", {}, 1, "OnX"},
      {"OnfnX", {}, 2, "ORX"},
      {"OOnXnX", {}, 1, "OOnXX"},
      {"nnfnfn", Placement::atStart, 2, "RnRn"},
      {"nnfnfn", Placement::atEnd, 1, "nnRnR"},
      {"nnn", Placement::atStart, 3, ""},
  };
  for (const auto& c : cases) {
    RasterScene scene(ChartKind::net);
    build(scene, c.added);
    EXPECT_EQ(scene.raster.deleteEmptyBands(rows, c.where), c.count) << c.added;
    EXPECT_EQ(scene.letters(rows), std::string("FF") + c.left + "AFF") << c.added;
  }
}

TEST(Raster, TheOnlyRankOfAClusterCollapsesAndStays) {
  RasterScene scene(ChartKind::net);
  scene.add(rows, BandType::opening);
  YcBand& rank = scene.addRow(500);
  scene.add(rows, BandType::closing);
  EXPECT_FALSE(scene.raster.deleteBandIfEmpty(&rank));
  EXPECT_EQ(scene.letters(rows), "FFORXAFF");
  EXPECT_EQ(scene.raster.getHeight(), 0);
}

TEST(Raster, ABandStaysWhileItHasUsersOrIsKept) {
  RasterScene scene;
  YcBand& row = scene.addRow(120);
  YcBand& below = scene.addRow(100);
  YcBand& column = scene.addColumn();
  column.keepWhenEmptied();
  for (int user = 0; user < 300; ++user) row.addUser();
  { const HoldBand held(&column); }
  scene.takeOut(*scene.put(row, column, 10, 10));
  for (int user = 0; user < 299; ++user) row.removeUser();
  EXPECT_FALSE(scene.raster.deleteBandIfEmpty(&row));
  row.removeUser();
  EXPECT_TRUE(scene.raster.deleteBandIfEmpty(&row));
  EXPECT_EQ(below.span(), (Span{0, 100}));
  EXPECT_FALSE(column.goesWhenEmptied());
  EXPECT_EQ(scene.raster.deleteEmptyBands(columns), 1);
  EXPECT_EQ(scene.letters(columns), "FAF");
}

TEST(Raster, TellsTheClientOfANewExtent) {
  static std::vector<ExtentChange> told;
  RasterScene scene;
  YcBand& row = scene.addRow();
  YcBand& below = scene.addRow(100);
  YcBand& column = scene.addColumn(1000);
  scene.put(row, column, 10, 400);
  told.clear();
  scene.chart->getChartSystem().callbacks.extentChanged = [](int, int, ExtentChange which) {
    told.push_back(which);
    return 0;
  };
  const Ref<Block> taller = scene.put(row, column, 10, 600);
  EXPECT_EQ(below.from(), 600);
  scene.takeOut(*taller);
  EXPECT_EQ(below.from(), 400);
  EXPECT_EQ(told, (std::vector{ExtentChange::height, ExtentChange::height}));
}

TEST(Raster, ColumnsOfTreesSlideIntoTheirPredecessors) {
  enum Nodes { none, inOneRow, inTwoRows };
  const struct {
    int overlap;
    Nodes nodes;
    int32_t start;
  } cases[] = {{50, inTwoRows, 500}, {50, inOneRow, 600}, {0, inTwoRows, 1000}, {50, none, 1000}};
  for (const auto& c : cases) {
    RasterScene scene(ChartKind::tree);
    class Node : public YcCell {
      using YcCell::YcCell;
      RectWd getBoundingBox() const override {
        return isPlaced() ? widened({getColumn()->getCenter(), getRow()->getCenter(),
                                     getColumn()->getCenter(), getRow()->getCenter()},
                                    300)
                          : RectWd{};
      }
      Sides<int32_t> getHalfExtents() const override { return {300, 300, 300, 300}; }
    };
    YcBand* const levels[] = {&scene.addRow(1000), &scene.addRow(1000)};
    YcBand* const places[] = {&scene.addColumn(1000), &scene.addColumn(1000)};
    for (int i = 0; c.nodes != none && i < 2; ++i) {
      const auto node = make<Node>(&scene.client.system());
      scene.raster.insertGraphObject(*node, places[i]);
      scene.raster.insertGraphObject(*node, levels[c.nodes == inTwoRows ? i : 0]);
    }
    places[1]->setOverlap(c.overlap);
    scene.raster.recalcLayout(columns);
    EXPECT_EQ(places[1]->from(), c.start) << c.overlap << " " << c.nodes;
    EXPECT_EQ(scene.raster.getWidth(), c.start + 1000);
    scene.raster.recalcBands(columns);
    EXPECT_TRUE(scene.isSeamless());
  }
}

TEST(Raster, TellsWhatLiesAtAPoint) {
  RasterScene scene;
  YcBand& first = scene.addColumn(1000);
  YcBand& second = scene.addColumn(600);
  const YcRaster& raster = scene.raster;
  EXPECT_EQ(raster.getBandAt(columns, -5), &first);
  EXPECT_EQ(raster.getBandAt(columns, 1000), &first);
  EXPECT_EQ(raster.getBandsAt(columns, 1000), (std::vector{&first, &second}));
  EXPECT_EQ(raster.getBandAt(columns, 1601), nullptr);
  const struct {
    int32_t x;
    Span range;
  } cases[] = {{-2500, {-3000, -2000}}, {1200, {1000, 1600}}, {2700, {2600, 3600}}};
  for (const auto& c : cases) {
    EXPECT_EQ(getRangeAt(raster, columns, c.x), c.range);
  }

  YcBand& row = scene.addRow(500);
  const Ref<Block> below = scene.put(row, second, 400, 200);
  const Ref<Block> above = scene.put(row, second, 100, 100);
  EXPECT_EQ(identifyAt(raster, {1300, 250, 1300, 250}).object, above.get());
  EXPECT_EQ(identifyAt(raster, {1150, 250, 1150, 250}).object, below.get());
  EXPECT_FALSE(identifyAt(raster, {1050, 250, 1050, 250}));
  EXPECT_FALSE(identifyAt(raster, {1300, 250, 1300, 250}, {.linksOnly = true}));
}

// Rows come, go, move, hide and change their height, with layout running or suspended.
TEST(Raster, KeepsRanksCenterBandsAndClusterBordersInAFile) {
  RasterScene scene;
  scene.chart->settings.links.hasLinkBands = true;
  scene.add(rows, BandType::opening);
  YcBand& rank = scene.add(rows, BandType::rank);
  scene.add(rows, BandType::closing);
  scene.raster.insertBand(rows, BandType::link, Placement::atEnd, &rank)->setWidth(100);
  rank.setWidth(600);
  scene.raster.recalcBands(rows);

  const ScratchFolder folder;
  const std::u16string file = (folder / "ranks.chart").u16string();
  Handle project = 0;
  support::check(ycSaveProject(scene.client, scene.project, file.c_str()));
  support::check(ycLoadProject(scene.client, file.c_str(), 0, &project));

  YcRaster& loaded = scene.client.engineObject<YcProject>(project).getCharts()[0]->getRaster();
  loaded.recalcBands(rows);
  ASSERT_EQ(loaded.bands(rows).size(), scene.raster.bands(rows).size());
  for (const YcBand* band : scene.raster.bands(rows)) {
    const YcBand& copy = *loaded.getBandAtIndex(rows, scene.raster.getBandIndex(*band));
    EXPECT_EQ(copy.isA(), band->isA());
    EXPECT_EQ(copy.span(), band->span());
    EXPECT_EQ(copy.subBands().size(), band->subBands().size());
    EXPECT_EQ(loaded.getBandNo(copy), scene.raster.getBandNo(*band));
  }
}

TEST(Raster, StaysInOrderWhateverHappens) {
  for (const ChartKind kind : {ChartKind::bar, ChartKind::net}) {
    for (unsigned seed = 1; seed <= 6; ++seed) {
      SCOPED_TRACE(seed);
      std::mt19937 random(seed);
      RasterScene scene(kind);
      scene.chart->settings.links.hasLinkBands = kind == ChartKind::net && seed % 2;
      YcBand& column = scene.addColumn(1000);
      column.getNodeBand()->keepWhenEmptied();
      std::vector<Ref<Block>> blocks;
      const auto anyBlock = [&] { return blocks.begin() + random() % blocks.size(); };
      const auto anyRow = [&] { return (*anyBlock())->getRow()->getRootBand(); };
      const auto anySide = [&] { return random() % 2 ? Placement::before : Placement::after; };

      for (int step = 0; step < 400; ++step) {
        switch (blocks.size() < 3 ? 0 : random() % 8) {
          case 0:
          case 1:
          case 2: {
            YcBand* const beside = blocks.empty() ? nullptr : anyRow();
            YcBand& row = *scene.chart->createBand(rows, anySide(), beside);
            if (random() % 3 == 0) scene.setHidden(row, true);
            blocks.push_back(scene.put(row, column, 200, 100 + 2 * (random() % 200)));
            break;
          }
          case 3: {
            const auto leaving = anyBlock();
            scene.takeOut(**leaving);
            blocks.erase(leaving);
            break;
          }
          case 4:
            if (kind == ChartKind::bar) {
              const Ref<YcBand> moved[] = {anyRow(), anyRow(), anyRow()};
              scene.raster.moveBands(moved, anySide(), *anyRow());
            }
            break;
          case 5:
            scene.setHidden(*anyRow(), random() % 2);
            break;
          case 6:
            scene.raster.setBandMargin(*anyRow(), Edge::start, random() % 50);
            break;
          default:
            scene.chart->setLayoutState(random() % 3 != 0);
        }
        if (scene.chart->isLayoutSuspended()) continue;
        ASSERT_TRUE(scene.isSeamless()) << step;
        for (const Ref<Block>& block : blocks) {
          ASSERT_EQ(column.getObjectInCrossband(*block->getRow()), block.get()) << step;
          if (block->getRow()->isHidden()) continue;
          const RectWd inside = widened(block->getBoundingBox(), -1);
          ASSERT_EQ(identifyAt(scene.raster, inside).object, block.get()) << step;
        }
      }
    }
  }
}

}  // namespace
}  // namespace engine
