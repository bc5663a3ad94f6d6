// All layers of the engine together, from the interface to the pixels.

#include <gtest/gtest.h>

#include <thread>

#include "foundation/tables/handle_table.h"
#include "scratch_folder.h"
#include "support/gantt.h"
#include "vocabulary/system.h"

namespace support {
namespace {

// The bars' initializers run before the constructor's body, so both bars exist when addLink joins
// them.
struct SmallPlan : Gantt {
  SmallPlan() {
    addTableRow(2, u"Dig");
    addTableRow(4, u"Build");
    addLink(first, second);
    addDateLine(20);
  }
  const Object<NodeAttr> first = addBar(2, 2, 5);
  const Object<NodeAttr> second = addBar(4, 9, 16);
};

// Both bars have the same colour. Searching only 14 pixels above and below the middle of one row
// keeps the other bar out of the found box.
Picture::Box rowOf(int row) {
  return {0, Gantt::middleOf(row) - 14, 9999, Gantt::middleOf(row) + 14};
}

// The assertion guards the dereferences below, as a missing colour gives no box. It leaves only
// this helper, so the test goes on to its next expectation.
void expectNear(std::optional<Picture::Box> found, Picture::Box expected) {
  ASSERT_TRUE(found);
  EXPECT_NEAR(found->left, expected.left, 1);
  EXPECT_NEAR(found->top, expected.top, 1);
  EXPECT_NEAR(found->right, expected.right, 1);
  EXPECT_NEAR(found->bottom, expected.bottom, 1);
}

Picture::Box barBox(int row, double from, double to) {
  return {Gantt::xOf(from), Gantt::middleOf(row) - 5, Gantt::xOf(to), Gantt::middleOf(row) + 5};
}

TEST(FirstChart, HasBarsLinkAndDateLineWhereTheirDatesSay) {
  const Picture picture = SmallPlan().paint();
  expectNear(picture.boxOf(Gantt::barColor, rowOf(2)), barBox(2, 2, 5));
  expectNear(picture.boxOf(Gantt::barColor, rowOf(4)), barBox(4, 9, 16));
  expectNear(picture.boxOf(Gantt::linkColor),
             {Gantt::xOf(5), Gantt::middleOf(2), Gantt::xOf(9), Gantt::middleOf(4)});
  // The box alone would also fit a link between the other two corners. These two pixels show that
  // it leaves the first bar's end and enters the second one's start.
  EXPECT_EQ(picture.rgbAt(Gantt::xOf(5) + 2, Gantt::middleOf(2)), Gantt::linkColor);
  EXPECT_EQ(picture.rgbAt(Gantt::xOf(9) - 2, Gantt::middleOf(4)), Gantt::linkColor);
  expectNear(picture.boxOf(Gantt::lineColor),
             {Gantt::xOf(20), Gantt::middleOf(2) - 15, Gantt::xOf(20), Gantt::middleOf(4) + 15});
}

TEST(FirstChart, FollowsAChangedDateAfterAnUpdate) {
  const SmallPlan plan;
  // Painting before the change makes the second picture depend on the update, not on a first
  // painting.
  plan.paint();
  check(ycWriteObjectDCEntry(plan.client, plan.second, Gantt::startEntry, int(EntryCode::seconds),
                             Gantt::secondsOf(12), nullptr));
  check(ycUpdateChart(plan.client, plan.chart, plan.second));
  const Picture picture = plan.paint();
  expectNear(picture.boxOf(Gantt::barColor, rowOf(4)), barBox(4, 12, 16));
  EXPECT_NEAR(picture.boxOf(Gantt::linkColor).value().right, Gantt::xOf(12), 1);
}

// Objects without handles are left to the leak sanitizer.
TEST(FirstChart, LeavesNoObjectBehind) {
  using foundation::KlHandleTable;
  // Counts which of the 1000 handles from the first one on still lead to an object. Objects with
  // later handles would not be counted.
  const auto countObjects = [] {
    int count = 0;
    for (int i = 0; i < 1000; ++i) {
      count += KlHandleTable::getRefObjFromHandle(KlHandleTable::firstHandle + i) != nullptr;
    }
    return count;
  };
  const Client keepsTheHandles;
  const int before = countObjects();
  {
    const SmallPlan plan;
    plan.paint();
    // Shows that the count notices the plan's objects; otherwise the equality below could hold
    // without proving anything.
    EXPECT_GT(countObjects(), before + 20);
  }
  EXPECT_EQ(countObjects(), before);
}

TEST(FirstChart, LooksTheSameOnEightThreadsAtOnce) {
  const Picture alone = SmallPlan().paint();
  // Declared after the picture, so the threads are joined before the picture they refer to is
  // destroyed. Each thread builds its own plans and shares only the picture, which it just reads.
  std::vector<std::jthread> threads;
  for (int i = 0; i < 8; ++i) {
    threads.emplace_back([&] {
      for (int round = 0; round < 3; ++round) EXPECT_TRUE(SmallPlan().paint() == alone);
    });
  }
}

TEST(FirstChart, LooksTheSameAfterSavingAndLoading) {
  const ScratchFolder folder;
  const std::u16string file = (folder / "plan").u16string();
  const SmallPlan plan;
  const auto wholeOf = [&](const Object<ChartAttr>& chart) {
    const auto view = chart.create<ViewAttr>(ViewKind::chart);
    check(ycResizeView(chart.client, view, 0, 0, plan.width, plan.height));
    return Picture(chart.client, view, plan.width, plan.height);
  };
  const Picture saved = wholeOf(plan.chart);
  // Two empty pictures would be equal too, so something of the plan must be visible before
  // comparisons mean anything.
  ASSERT_GT(saved.count(Gantt::linkColor), 0);

  for (const FileFormat format : {FileFormat::text, FileFormat::binary, FileFormat::compressedText,
                                  FileFormat::compressedBinary}) {
    plan.client.set(ClientAttr::fileFormat, format);
    check(ycSaveProject(plan.client, plan.project, file.c_str()));
    EXPECT_TRUE(wholeOf(plan.chart) == saved);

    const Client other;
    other.set(ClientAttr::fileFormat, format);
    // The pictures are compared by colour, so the new client gets the same palette entries from 17
    // on before it paints.
    for (int index = 17; index < plan.client.get(ClientAttr::paletteSize); ++index) {
      other.set(ClientAttr::setPaletteColor[index],
                plan.client.get(ClientAttr::paletteColor[index]));
    }
    Handle project = 0, chart = 0;
    int32_t firstID = 1;
    check(ycLoadProject(other, file.c_str(), 0, &project));
    check(ycGetHandleFromSystem(other, project, int(ObjectType::chart), &firstID, &chart));
    EXPECT_TRUE(wholeOf(other.object<ChartAttr>(chart)) == saved) << int(format);
  }
}

}  // namespace
}  // namespace support
