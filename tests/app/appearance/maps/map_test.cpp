/*
 * Reads two maps from an ini text and checks how their entries are split, looked up and saved. An
 * entry is split by the kind of its map, and mapValue then turns a key into a number or a text,
 * with a legend if the kind has one. The fixture reads the settings into the holder first and
 * fills the handler from them; its holder also supplies the color table that turns colors into the
 * numbers expected here.
 */
#include <gtest/gtest.h>

#include "app/appearance/maps/map_handler.h"
#include "app/base/configuration/ini_file.h"
#include "app/settings/client.h"
#include "app/settings/global_data.h"
#include "vocabulary/drawing.h"

namespace app {
namespace {

// The entries cover the awkward forms: a legend with a comma in quotes, a color as three plain
// numbers, an empty value, and a number too long for an int.
constexpr TextView kMaps = uR"([Map_1]
Name=Colors
1=red,RGB(255,0,0),"Late, very"
2=glass,ARGB(128,255,0,0)
3=triple,0,0,255,Blue
4=number,3,Late
5=empty,
6=nil,YC_NIL
[Map_2]
Name=Others
Type=TextMap
1=hatch,YC_VERTICAL_PATTERN
2=five,5,Five
3=empty,
4=file,file:stop.png
5=font,"Arial,12,YC_BOLD"
6=long,12345678901
)";

class Maps : public testing::Test {
 protected:
  // The given settings follow the maps. The holder must have read and initialized them before an
  // ini file is made from it and the maps are read.
  void open(TextView settings = {}) {
    holder.readConfigurationContentsFromMemory(u"maps.ini", Text(kMaps) + Text(settings));
    holder.initialize();
    KlBAIniFile ini(holder);
    maps.readSettings(ini);
  }
  int indexOf(std::uint32_t color) { return holder.getGfClient().getColorIndex(color); }

  RyGlobalDataHolder holder;
  // Uses the holder for its settings and colors, so it is declared after it.
  RyMapHandler maps{holder, nullptr};
};

TEST_F(Maps, EntriesAreSplitByTheKindOfTheirMap) {
  open();
  using Entry = RyMapStringToString::MapEntry;
  RyMapStringToString& colors = *maps.at(0);
  EXPECT_EQ(*colors.getMapEntry(0), (Entry{u"red", u"RGB(255,0,0)", u"Late, very"}));
  EXPECT_EQ(*colors.getMapEntry(2), (Entry{u"triple", u"RGB(0,0,255)", u"Blue"}));
  EXPECT_EQ(*colors.getMapEntry(3), (Entry{u"number", u"3", u"Late"}));
  EXPECT_EQ(colors.getMapEntry(6), nullptr);

  // The entry is split anew from its full text: as a color "0,0,255" is one value, as a number
  // only the first "0" is, and the rest becomes the legend.
  colors.setKind(MapKind::number);
  EXPECT_EQ(*colors.getMapEntry(2), (Entry{u"triple", u"0", u"0,255,Blue"}));
}

// Without a map the key itself is taken as the value, if it is in range: pattern 6 works and 9
// does not. With a map, an unknown key gives nothing, except for texts, which then stand for
// themselves. Keys are case-sensitive, so "Red" is not "red". The plain color kind drops the alpha
// value that colorWithAlpha keeps.
TEST_F(Maps, KeysGiveValuesAndLegends) {
  open();
  const RyMapStringToString* colors = maps.at(0);
  const RyMapStringToString* others = maps.at(1);
  using enum MapKind;
  const struct {
    MapKind kind;
    const RyMapStringToString* map;
    TextView key;
    MappedValue value;
    TextView legend;
  } cases[] = {
      {color, colors, u"red", {indexOf(0xFFFF0000)}, u"Late, very"},
      {color, colors, u"glass", {indexOf(0xFFFF0000)}, u"glass"},
      {colorWithAlpha, colors, u"glass", {indexOf(0x80FF0000)}, u"glass"},
      {color, colors, u"empty", {indexOf(0xFF000000)}, u"empty"},
      {colorWithAlpha, colors, u"nil", {Color::unset}, u"nil"},
      {color, colors, u"Red", {}, u""},
      {pattern, others, u"hatch", {FillPattern::vertical}, u"hatch"},
      {pattern, others, u"empty", {FillPattern::backwardDiagonal}, u"empty"},
      {pattern, others, u"6", {}, u""},
      {pattern, nullptr, u"6", {FillPattern::cross}, u"6"},
      {pattern, nullptr, u"9", {}, u""},
      {layerSymbol, others, u"five", {5}, u"Five"},
      {layerSymbol, others, u"file", {.text = u"stop.png"}, u"file"},
      {layerSymbol, nullptr, u"abc", {0}, u"0"},
      {layerSymbol, nullptr, u"102100", {}, u""},
      {millimeter, others, u"five", {5}, u""},
      {number, others, u"long", {}, u""},
      {number, nullptr, u"-20", {-20}, u""},
      {text, others, u"unknown", {.text = u"unknown"}, u""},
      {font, others, u"font", {.text = u"Arial,12,YC_BOLD"}, u"font"},
      {font, others, u"unknown", {}, u""},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(std::to_string(static_cast<int>(c.kind)) + " " + toUtf8(c.key));
    // Filled beforehand to show that mapValue clears an old legend where it has none to give.
    MappedLegend legend{u"former", {}};
    const MappedValue value = maps.mapValue(c.kind, c.map, c.key, &legend);
    EXPECT_EQ(value.number, c.value.number);
    EXPECT_EQ(value.text, c.value.text);
    EXPECT_EQ(legend.text, c.legend);
  }
}

// The setting lets numbers stand for colors, both as the value of an entry ("number" gives 3, red)
// and as a key that the map lacks (7, yellow). 17 is beyond the colors that can be named this way.
TEST_F(Maps, ColorNumbersCountOnlyWhenTheyAreAllowed) {
  open(u"[Settings]\nDirectColorsInFields=YES\n");
  EXPECT_EQ(maps.mapValue(MapKind::color, maps.at(0), u"number").number, Color::red);
  EXPECT_EQ(maps.mapValue(MapKind::color, maps.at(0), u"7").number, Color::yellow);
  EXPECT_FALSE(maps.mapValue(MapKind::color, nullptr, u"17").isGiven());
}

TEST_F(Maps, RemovedEntriesStayAwayAfterSaving) {
  open();
  maps.deleteElement(*maps.at(0));
  // The second map has moved up to the first place after the deletion. It loses one of its six
  // entries.
  maps.at(0)->removeKey(u"five");
  const RyMapHandler saved = maps;
  // This file still holds both maps in full, so reading it back would revive the deleted map and
  // the removed key if writing left old lines behind.
  KlBAIniFile ini(holder);
  maps.writeSettings(ini);
  maps.readSettings(ini);
  EXPECT_TRUE(maps.isEqual(saved));
  EXPECT_EQ(maps.at(0)->entries().size(), 5u);
  EXPECT_EQ(maps.at(0)->getKind(), MapKind::text);
}

}  // namespace
}  // namespace app
