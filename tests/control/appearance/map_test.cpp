/*
 * Checks how maps turn a node's data into colors, patterns, heights and fonts, and which rules
 * their entries keep. Property and refusal rows run against a stage whose bars and label look up
 * their keys in several maps, and its update step makes changed entries show. The remaining tests
 * mostly build a chart of their own and work on entry handles, which refer to shared entries and
 * throw once these are gone.
 */
#include <gtest/gtest.h>

#include "looks.h"

namespace gantt {
namespace {

using namespace support;

// Returns the handle of the new entry, so a caller can set the value in the same statement. The
// key goes through the same check as any later change, so a duplicate or a full map throws here.
YcMapEntry addEntry(const YcMap& map, const std::string& key) {
  const YcMapEntry entry = map.CreateEntry();
  entry.SetDataFieldValue(key);
  return entry;
}

YcMap colors(YcGantt& chart) { return chart.MapCollection().MapByName("Colors"); }

// The result looks the entry up anew at each call, so one accessor serves whichever chart a row is
// tried on. It keeps only the pointer to the name, which must therefore outlive it, as a literal
// does.
auto entryOf(const char* map) {
  return [map](YcGantt& chart) { return chart.MapCollection().MapByName(map).FirstMapEntry(); };
}

// Layer and label take their keys from kName, so a changed entry alters a bar or its text. Nothing
// is linked to "Texts", "Numbers" or "Pictures", which is why their rows below expect no visible
// change.
const Stage kMappedBars{.shape =
                            [](YcGantt& chart) {
                              addMaps(chart);
                              chart.LayerCollection().Remove("Done");
                              chart.MapCollection().Add("Texts").SetType(YcMapType::ycTextMap);
                              addEntry(chart.MapCollection().MapByName("Texts"), "Survey");
                              // This entry has a filter as its key. It gives the
                              // ConsiderFilterEntries row something to show, since switching that
                              // on must change the picture.
                              addEntry(colors(chart), "<FILTER>Tasks").SetColor(0xFF00C000);
                              task(chart).SetBackgroundColorDataFieldIndex(kName);
                              task(chart).SetBackgroundColorMapName("Colors");
                              task(chart).SetPatternDataFieldIndex(kName);
                              task(chart).SetPatternMapName("Patterns");
                              task(chart).SetHeightDataFieldIndex(kName);
                              task(chart).SetHeightMapName("Lengths");
                              const YcLayerFormatField label = task(chart).Format().CopyFormatField(
                                  YcFormatFieldPosition::ycOutsideRightOf, 0);
                              label.SetTextDataFieldIndex(kName);
                              label.SetTextFontDataFieldIndex(kName);
                              label.SetTextFontMapName("Fonts");
                            },
                        .update = [](YcGantt& chart) { chart.MapCollection().Update(); }};

TEST(Map, EntriesShowAfterUpdateAndAreSaved) {
  const auto color = entryOf("Colors"), pattern = entryOf("Patterns"), length = entryOf("Lengths"),
             font = entryOf("Fonts"), number = entryOf("Numbers"), text = entryOf("Texts"),
             picture = entryOf("Pictures");
  // Commas and outer spaces are in the values because they must survive saving. A negative length
  // is accepted, and the color 0x800000FF has an alpha of 0x80, so transparency is covered too.
  checkProperties(kMappedBars,
                  {
                      PROPERTY(color, DataFieldValue, "a,b", kShowsAfterUpdate),
                      PROPERTY(color, Color, 0x800000FF, kShowsAfterUpdate),
                      PROPERTY(color, LegendText, "Late, very", kInvisible),
                      PROPERTY(pattern, Pattern, YcFillPattern::ycWavePattern, kShowsAfterUpdate),
                      PROPERTY(length, Millimeter, 1500, kShowsAfterUpdate),
                      PROPERTY(length, Millimeter, -5, kShowsAfterUpdate),
                      PROPERTY(font, FontName, "Courier New", kShowsAfterUpdate),
                      PROPERTY(font, FontSize, 6, kShowsAfterUpdate),
                      PROPERTY(font, FontBody, YcFontBody::ycBoldItalic, kShowsAfterUpdate),
                      PROPERTY(number, Number, -7, kInvisible),
                      PROPERTY(text, Text, " one, two ", kInvisible),
                      PROPERTY(picture, GraphicsFileName, "a b,c.png", kInvisible),
                      PROPERTY(colors, ConsiderFilterEntries, true, kShowsAfterUpdate),
                  });
  // The type rows differ in their reason: ycAnyMap and 5 are no types a map can have, while
  // ycTextMap is one but comes too late, because a layer already uses "Colors". Use by a layer or
  // label also blocks renaming and removal. In keys and texts a quotation mark is refused although
  // a comma is not.
  checkRefusals(
      kMappedBars,
      {
          REFUSED(color, DataFieldValue, "Handover", YcElementNameAlreadyInSpecificationException),
          REFUSED(color, DataFieldValue, "\"a\",b", YcIllegalCharsFoundException),
          REFUSED(text, Text, "say \"hi\"", YcIllegalCharsFoundException),
          REFUSED(colors, Type, YcMapType::ycAnyMap, YcInvalidMapTypeException),
          REFUSED(colors, Type, YcMapType{5}, YcInvalidMapTypeException),
          REFUSED(colors, Type, YcMapType::ycTextMap, YcElementTypeCannotBeChangedException),
          REFUSED(colors, Name, "Colours", YcElementCannotBeDeletedNorRenamedException),
          refusalRow<YcElementCannotBeDeletedException>(
              "a map of a label", [](YcGantt& chart) { chart.MapCollection().Remove("Fonts"); }),
      });
}

// Row backgrounds and date lines look up the same map by node name, so recoloring one entry must
// change either picture after an update.
TEST(Map, RowsAndTheirLinesFollowItsEntries) {
  const auto colorRows = [](YcGantt& chart) {
    chart.NodeLevelLayout().SetRowBackGroundColorDataFieldIndex(kName);
    chart.NodeLevelLayout().SetRowBackGroundColorMapName("Colors");
  };
  const auto colorLines = [](YcGantt& chart) {
    const YcDateLineGrid weeks = chart.DateLineGridCollection().Add("Weeks");
    weeks.SetUnit(YcGridUnit::ycGridUnitWeek);
    weeks.SetVisible(true);
    weeks.SetLineColorDataFieldIndex(kName);
    weeks.SetLineColorMapName("Colors");
    chart.NodeLevelLayout().SetDateLineGridName("Weeks");
    chart.NodeLevelLayout().SetDateLineGridsVisible(true);
  };
  // The two lambdas have different types, so both are converted to Step to fit in one list. The
  // stage refers to the current one by reference and must not outlive its turn of the loop.
  for (const auto& use : {Step(colorRows), Step(colorLines)}) {
    const Stage stage{.shape = [&](YcGantt& chart) { addMaps(chart), use(chart); },
                      .update = kMappedBars.update};
    checkProperties(stage, {PROPERTY(entryOf("Colors"), Color, 0xFF0000FF, kShowsAfterUpdate)});
  }
}

// The key is text while the field holds a double, so the green bar appears only if 12.5 is turned
// into exactly "12.5". Trailing zeros, as in "12.500000", would miss the entry.
TEST(Map, FindsANumberWithoutTheZerosAtItsEnd) {
  YcGantt chart(testLook());
  const YcDataTableField rate =
      chart.DataTableCollection().FirstDataTable().DataTableFieldCollection().Add("Rate");
  rate.SetType(YcDataTableFieldType::ycDataTableFieldDoubleType);
  loadSmallPlan(chart);
  addEntry(chart.MapCollection().Add("Rates"), "12.5").SetColor(0xFF00C000);
  const YcLayer bars = chart.LayerCollection().LayerByName("Task");
  bars.SetBackgroundColorDataFieldIndex(rate.DataFieldIndex());
  bars.SetBackgroundColorMapName("Rates");
  const YcNode node = chart.NodeByID("2");
  node.SetDataField(rate.DataFieldIndex(), 12.5);
  node.Update();
  const Png png(chart.RenderPng());
  // The pixels are compared without alpha, so the entry's 0xFF00C000 is looked for as 0x00C000.
  EXPECT_TRUE(png.boxOf(0x00C000, {0, 0, png.width(), png.height()}));
}

// Handles are compared by the entry they refer to, and a change through one is seen through the
// other, even when it is the key.
TEST(Map, AllHandlesOfAnEntrySeeTheSame) {
  YcGantt chart(testLook());
  const YcMap map = chart.MapCollection().Add("Colors");
  const YcMapEntry one = addEntry(map, "A"), other = map.GetMapEntry("A");
  one.SetColor(0xFF102030);
  other.SetLegendText("Late");
  EXPECT_EQ(other.Color(), 0xFF102030);
  EXPECT_EQ(one.LegendText(), "Late");
  EXPECT_TRUE(one == other);
  EXPECT_FALSE(one == addEntry(map, "B"));
  one.SetDataFieldValue("C");
  EXPECT_EQ(other.DataFieldValue(), "C");

  // An entry can be deleted only through its own map: the copy refuses it although it holds an
  // entry with the same key "C". An empty handle and an entry that has no key yet are refused as
  // well.
  EXPECT_FALSE(chart.MapCollection().Copy("Colors", "Copy").DeleteEntry(one));
  EXPECT_FALSE(map.DeleteEntry({}));
  EXPECT_FALSE(map.DeleteEntry(map.CreateEntry()));
  EXPECT_TRUE(map.DeleteEntry(one));
  // Reusing the key of a deleted entry must not bring old handles back to life, so the next line
  // still throws.
  addEntry(map, "C");  // another one
  EXPECT_THROW(other.SetDataFieldValue("C"), YcObjectDisposedException);

  // Removing a map also ends its entries, even for a handle taken before.
  const YcMapEntry last = map.FirstMapEntry();
  chart.MapCollection().Remove("Colors");
  EXPECT_THROW(last.Color(), YcObjectDisposedException);
}

// Values of a foreign type are ignored when set and read as a default: the number 4 comes back as
// 0. A map without a set type already takes colors, so making it a color map keeps its entry,
// whereas the change from colors to patterns empties it.
TEST(Map, HasTheMembersOfItsTypeOnly) {
  YcGantt chart(testLook());
  const YcMap map = chart.MapCollection().Add("Map");
  const YcMapEntry entry = addEntry(map, "A");
  entry.SetColor(0xFF102030);
  entry.SetNumber(4);
  EXPECT_EQ(entry.Color(), 0xFF102030);
  EXPECT_EQ(entry.Number(), 0);
  EXPECT_EQ(entry.Pattern(), YcFillPattern::ycNoPattern);

  map.SetType(YcMapType::ycColorMap);
  EXPECT_EQ(map.Count(), 1);
  map.SetType(YcMapType::ycPatternMap);
  EXPECT_EQ(map.Count(), 0);
  EXPECT_EQ(addEntry(map, "A").Color(), 0xFF000000);
}

// A text without an entry is no error, but an entry whose file is missing is one. The fourth place
// in the format's lists links a picture to the map "Lights", which knows "red" only.
TEST(Map, NeedNotHaveAPictureForEachText) {
  YcGantt chart =
      smallPlan(testLookWith("[Table_1_Format_2]\nFieldCombifield=NO,NO,NO,"
                             "YES\nBitmapFilenameFields=-1,-1,-1,7\nMapNames=,,,Lights\n"
                             "[Map_1]\nName=Lights\nType=GraphicsFileMap\n1=red,missing.png\n"));
  std::string errors;
  chart.YcErrorOccurred([&](YcErrorOccurredEventArgs& error) { errors += error.Text; });
  // The errors add up over both turns, so "blue" has to come first, and the comparison after "red"
  // also proves that the message came just once.
  for (const auto& [team, expected] :
       {std::pair("blue", ""), std::pair("red", "File \"missing.png\" not found!")}) {
    const YcNode node = chart.NodeByID("1");
    node.SetDataField(kTeam, team);
    node.Update();
    chart.RenderPng();
    EXPECT_EQ(errors, expected);
  }
}

TEST(Map, HoldsAtMost150EntriesAndMayLoseThemInALoop) {
  YcGantt chart(testLook());
  const YcMap map = chart.MapCollection().Add("Map");
  // Keys "0" to "149" fill the map, so "150" is the entry too many.
  for (int i = 0; i < 150; ++i) addEntry(map, std::to_string(i));
  EXPECT_EQ(messageOf<YcMaxCountReachedException>([&] { addEntry(map, "150"); }),
            "The maximum count (150) of map entries is reached. It is not possible to create "
            "another map entry.");
  // Renaming adds no entry and so still works in a full map.
  map.GetMapEntry("7").SetDataFieldValue("seven");

  int deleted = 0;
  // Deleting the current entry must not make the loop skip the next one. Each success adds 1, so a
  // skipped entry would leave the sum below 150.
  for (const YcMapEntry& entry : map) deleted += map.DeleteEntry(entry);
  EXPECT_EQ(deleted, 150);
  EXPECT_EQ(map.Count(), 0);
}

// Adding tells "a" from "A", but renaming ignores case. SelectMaps returns how many maps fit and
// also limits what FirstMap walks through, so "A" comes first although "a" was added earlier.
TEST(MapCollection, ComparesNamesExactlyButForRenaming) {
  YcGantt chart(testLook());
  const YcMapCollection maps = chart.MapCollection();
  maps.Add("a");
  maps.Add("A").SetType(YcMapType::ycTextMap);
  EXPECT_EQ(maps.SelectMaps(YcMapType::ycTextMap), 1);
  EXPECT_EQ(maps.FirstMap().Name(), "A");
  EXPECT_EQ(maps.SelectMaps(YcMapType::ycAnyMap), 2);

  maps.Remove("A");
  EXPECT_EQ(maps.MapByIndex(0).Name(), "a");
  // "A" has been removed by now, so the name can only clash with this map's own "a".
  EXPECT_THROW(maps.MapByIndex(0).SetName("A"), YcElementNameAlreadyInSpecificationException);
  EXPECT_EQ(messageOf<YcElementEmptyNameNotAllowedException>([&] { maps.Add(""); }),
            "A map name is required. Please specify a name.");
}

}  // namespace
}  // namespace gantt
