/*
 * Checks how the definition of a table is read, completed and written, with a handler that belongs
 * to no visible table. Sections pass through readSettings into tables, and normalize brings names,
 * widths and fields into the form that the rest relies on. The tests also cover the older sections
 * for bars, the looks of deeper group levels and the samples.
 */
#include <gtest/gtest.h>

#include "app/appearance/appearance.h"
#include "app/appearance/tables/table_handler.h"
#include "app/base/configuration/ini_file.h"
#include "app/data/field_sources.h"
#include "support/app/chart_fixture.h"

namespace app {
namespace {

// A handler of its own, which has read these sections.
struct ReadTables {
  // The handler needs the chart, so plan comes before it in the order of the members. It reads
  // only once they have all been built.
  explicit ReadTables(TextView sections) : ini(KlBAIniFile::scratch(sections)) {
    tables.readSettings(ini);
  }
  RyTable& first() { return *tables.at(0); }

  support::ChartFixture plan;
  KlBAIniFile ini;
  RyTableHandler tables{plan.chart()};
};

std::string namesOf(const RyHandler& list) {
  std::string names;
  for (const auto& element : list.getElementList()) names += toUtf8(element->getName()) + " ";
  return names;
}

// Incomplete on purpose: the current table doesn't exist, two highlights share a name, the
// standard ones have other names or are missing, and the lists are shorter than the three columns.
constexpr TextView kThreeColumns =
    uR"([Table]
CurrentRightTableName=Gone
[Table_1]
TableName=T
StandardCaptionHighlightName=Head
InteractiveColumnWidth=4000
[Table_1_Highlight_1]
HighlightName=Groups
HighlightID=RY_GROUPED
FormatName=Title
[Table_1_Highlight_2]
HighlightName=Groups
[Table_1_Highlight_3]
HighlightName=Head
FormatName=Columns
LineColor=RGB(1,2,3)
[Table_1_Format_1]
FormatName=Title
LayoutString=[[$title]]
Fields=40
[Table_1_Format_2]
FormatName=Columns
LayoutString=[[$00//$01//$02]]
MinFieldWidth=1500,2500
Fields=0,1,2
FieldTexts=,Name
)";

TEST(Table, NormalisingCompletesWhatWasRead) {
  ReadTables read(kThreeColumns);
  // The missing table is replaced while reading, before normalize is called.
  EXPECT_EQ(read.tables.getCurrentTableName(RyTablePosition::right), u"T");
  RyTable& table = read.first();
  table.normalize();

  // Head has become the standard caption, the standard list has been added, and the second Groups
  // is gone.
  EXPECT_EQ(namesOf(table.highlights()), "StandardListCaption StandardList Groups ");
  EXPECT_EQ(namesOf(table.formats()), "StandardListCaption StandardList Title ");
  // 4000 was set for the table, 2500 comes from the caption's second field, and 1000 fills the
  // third, for which neither has a width.
  EXPECT_EQ(table.getString(RyTable::kInteractiveColumnWidth), u"4000,2500,1000");
  // The second field has a fixed text, "Name", so its data field is replaced by -1.
  EXPECT_EQ(table.getStandardCaptionFormat()->getString(RyFormat::kFields), u"0,-1,2");
  EXPECT_EQ(table.getHighlight(u"Groups")->getIDString(), u"RY_GROUPED_LEVEL_1");
  // Groups has no line color of its own and gets that of the caption.
  EXPECT_EQ(table.getHighlight(u"Groups")->getString(RyHighlight::kLineColor), u"RGB(1,2,3)");
  // The title spans the three columns: the first cell is kept and the other two are joined to it.
  EXPECT_EQ(table.getFormat(u"Title")->getLayoutString(), u"[[$00/%01/%02]]");
  EXPECT_EQ(table.getFormat(u"Title")->getString(RyFormat::kFields), kGroupTitleSource);
}

TEST(Table, WithoutSectionsThereIsAStandardOne) {
  ReadTables read(u"");
  EXPECT_EQ(namesOf(read.tables), "Standard ");
  EXPECT_TRUE(read.tables.isEssentialElement(u"Standard"));
  EXPECT_EQ(read.first().getNoOfColumns(), 1);

  read.tables.setInteractiveColumnWidth(read.first(), 0, 2222);
  // The width must survive a reading that replaces the tables, so it is written to the text first.
  read.tables.writeInteractiveChanges(read.ini);
  read.tables.readSettings(read.ini);
  EXPECT_EQ(read.first().getInteractiveColumnWidth(0), 2222);

  read.tables.addWithDefaults(u"New");
  read.tables.writeSettings(read.ini);
  const Text written = read.ini.getContents();
  // Reading and writing once more must not change the text, or a configuration would alter with
  // each saving.
  read.tables.readSettings(read.ini);
  read.tables.writeSettings(read.ini);
  EXPECT_EQ(toUtf8(read.ini.getContents()), toUtf8(written));
}

TEST(Table, AnOldConfigurationBecomesOneTable) {
  ReadTables read(
      u"[BAR_HIGHLIGHT_1]\nHighlightName=Standard\nHighlightID=RY_STANDARD\nFormatName=OfNodes\n"
      u"[BAR_HIGHLIGHT_2]\nHighlightName=Late\nLineColor=YC_RED\n"
      u"[BAR_FORMAT_1]\nFormatName=OfNodes\n[BAR_FORMAT_2]\nFormatName=Late\n");
  // The old sections become the formats and highlights of one table. Reading the same text again
  // must not add them a second time.
  for (int reading = 0; reading < 2; ++reading) {
    EXPECT_EQ(namesOf(read.tables), "Standard ");
    EXPECT_EQ(namesOf(read.first().formats()), "StandardListCaption StandardList Late ");
    EXPECT_EQ(read.first().getHighlight(u"Late")->getString(RyHighlight::kSeparationLineColor),
              u"YC_RED");
    read.tables.readSettings(read.ini);
  }
}

TEST(Table, DeeperLevelsLookLikeTheOneAboveButNotLikeTheFirst) {
  ReadTables read(kThreeColumns);
  RyTable& table = read.first();
  table.normalize();
  table.getFormat(u"Title")->setString(RyFormat::kFieldFonts, u"Top");
  // Levels count from 0. The first has its look from the highlight Groups, so there is nothing to
  // create.
  EXPECT_FALSE(table.createLevelAppearance(0, RyTable::GroupRows::expanded));
  EXPECT_TRUE(table.createLevelAppearance(1, RyTable::GroupRows::expanded));
  const RyHighlight* const look = table.highlights().findById(u"RY_GROUPED_LEVEL_2");
  EXPECT_EQ(look->getString(RyHighlight::kLineColor), u"RGB(1,2,3)");
  RyFormat* second = table.getFormatOf(look);
  ASSERT_TRUE(second);
  // The line color is passed on to level 2, but the fonts of the first title are not.
  EXPECT_EQ(second->getString(RyFormat::kFieldFonts), u"");
  EXPECT_EQ(second->getNoOfFields(), 3);

  second->setString(RyFormat::kFieldFonts, u"Second");
  // Level 3 has no look, so level 4 takes the nearest one above it, that of level 2. From the
  // second level on, the fonts are passed on too.
  EXPECT_TRUE(table.createLevelAppearance(3, RyTable::GroupRows::expanded));
  EXPECT_EQ(table.getFormat(u"Subtitle_4")->getString(RyFormat::kFieldFonts), u"Second");
}

TEST(Table, SamplesHaveTheWidthsOfItsColumns) {
  ReadTables read(kThreeColumns);
  const auto samples = read.first().getAppearanceSamples();
  ASSERT_EQ(samples.size(), 3u);
  // The sample shows the completed widths, although the test hasn't called normalize.
  EXPECT_EQ(samples[2]->getRyFormat().getString(RyFormat::kMinFieldWidth), u"4000,2500,1000");
}

}  // namespace
}  // namespace app
