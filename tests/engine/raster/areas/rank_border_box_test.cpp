#include "engine/raster/areas/rank_border_box.h"

#include <gtest/gtest.h>

#include "engine/core/chart/chart_system.h"
#include "foundation/core/boxes.h"
#include "foundation/time/time.h"
#include "support/gantt.h"
#include "support/grid_scene.h"

namespace engine {
namespace {

struct RankBorderBoxTest : testing::Test, support::GridScene {
  const support::Object<BoxAttr> boxHandle = handle.create<BoxAttr>(BoxMode::rankBorder);
  YcLayoutRankBorderBox& box = client.engineObject<YcLayoutRankBorderBox>(boxHandle);

  ~RankBorderBoxTest() override { chart.ranks.clear(); }

  YcLayoutRankBandElement& addRank(Ref<KlObject> value, YcBand* band = nullptr) {
    auto& rank = *chart.ranks.emplace_back(make<YcLayoutRankBandElement>(value.get(), band));
    box.makeRankTitle(rank);
    return rank;
  }
};

TEST_F(RankBorderBoxTest, TakesTitlesFromItsDataThenFromTheClientThenFromTheValue) {
  const auto names = project.create<DataContainerAttr>(DataContainerKind::stored);
  support::check(ycSetAllTCEntries(client, names, u';', u"none;;two"));
  boxHandle.set(BoxAttr::dataContainer, names);
  chart.getChartSystem().callbacks.rankTitle = [](int32_t, int32_t, int32_t, int32_t number,
                                                  const char16_t*, char16_t* title) -> int32_t {
    title[0] = u'I';
    return number != 1;
  };
  EXPECT_EQ(addRank(make<KlInteger>(2)).getTitle(box), u"two");
  EXPECT_EQ(addRank(make<KlInteger>(1)).getTitle(box), u"I");
  EXPECT_EQ(addRank(make<KlInteger>(7)).getTitle(box), u"7");
  EXPECT_EQ(addRank(make<KlString>(u"Design")).getTitle(box), u"Design");
  EXPECT_EQ(addRank(nullptr).getTitle(box), u"");

  const auto& dated = addRank(make<KlTime>(&client.system(), support::Gantt::secondsOf(0)));
  boxHandle.set(BoxAttr::titleDateFormat, u"DD.MM.");
  EXPECT_EQ(dated.getTitle(box), u"05.01.");
  EXPECT_EQ(chart.ranks[0]->getTitle(box), u"two");
}

TEST_F(RankBorderBoxTest, PartsItsStripWhereRanksEndAndNumbersTheirShownBands) {
  const auto format = handle.create<FormatAttr>(FormatKind::box);
  format.set(FormatAttr::layoutDefinition, u"[[$t-$n]]").set(FormatAttr::allMargins, 0);
  format.field(u"t").set(FieldAttr::fontColor, Color::red);
  format.field(u"n").set(FieldAttr::fontColor, Color::blue);
  boxHandle.set(BoxAttr::format, format).set(BoxAttr::lineColor, Color::green);
  chart.addBorderBox(&box, BorderSide::bottom);
  const int frame = paint().count(0x00FF00);

  addRank(make<KlString>(u"Design"), columns[0]).bands.emplace_back(columns[1]);
  addRank(make<KlString>(u"Build"), columns[2]).bands.emplace_back(columns[3]);
  boxHandle.set(BoxAttr::numbering, 1);
  const support::Picture picture = paint();
  const int height = heightOf(box.bandObject().getBoundingBox()) / pixel;
  EXPECT_NEAR(picture.count(0x00FF00) - frame, 2 * height, 6);
  const auto titles = picture.boxOf(0xFF0000);
  const auto numbers = picture.boxOf(0x0000FF);
  ASSERT_TRUE(titles && numbers);
  EXPECT_LT(titles->bottom, numbers->top);
  EXPECT_NEAR(numbers->right, 3500 / pixel, 5);
}

}  // namespace
}  // namespace engine
