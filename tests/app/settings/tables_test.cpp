// What holds for the tables of all records.

#include <gtest/gtest.h>

#include <map>

#include "app/settings/border/text_plot_data.h"
#include "app/settings/configured.h"
#include "app/settings/graphic_attributes.h"
#include "app/settings/layout_attributes.h"
#include "app/settings/master_settings.h"
#include "app/settings/node_edit_data.h"
#include "app/settings/parameters.h"
#include "app/settings/project_data.h"
#include "app/settings/schedule_data.h"
#include "app/settings/settings_data.h"

namespace app {
namespace {

// The Stranger keys stand for entries the tables do not know; they have to survive when a record
// is written back into the same sections.
constexpr TextView kStart =
    u"[ProjectData]\nProjectStart=01.01.2024;00:00:00;\nStranger=1\n"
    u"[Scheduler]\nDurationField=3\n[Parameter]\nStranger=2\n";

// Reads one text into a full set of records. The constructor body runs after all members exist, so
// all() may hand out their addresses there. nodeEdit is built from parameters and therefore has to
// stay declared after it.
struct Records : Configured {
  explicit Records(TextView text) : Configured(text) {
    for (SettingsRecord* record : all()) read(*record);
  }

  // The order is fixed, so the same index picks the same kind of record in two different Records
  // objects. The pointers live only as long as this object.
  std::vector<SettingsRecord*> all() {
    return {&holder.getSettingsData(),
            &holder.getGraphicAttributesData(),
            &holder.getMasterSettingsData(),
            &parameters,
            &project,
            &layout,
            &schedule,
            &nodeEdit,
            &font,
            &boxes,
            &boxes.getLegendData(),
            boxes.getTextPlotEditData(4)};
  }

  RyParameterData parameters{&holder};
  RyProjectData project{holder};
  RyLayoutAttributesData layout{&holder};
  RyScheduleData schedule{holder};
  RyNodeEditData nodeEdit{parameters};
  KlBAFontData font;
  RyTextPlotData boxes{holder};
};

// Gives the value another text that it can hold.
bool changeSomehow(const SettingValue& value) {
  // A value's type is not known here, so texts of many forms are tried in turn. Kinds such as YES
  // and NO come in pairs: if the value already holds one, the other still counts as a change.
  constexpr TextView kTexts[] = {u"YC_TOP_OBJECT",
                                 u"YC_MINUTE",
                                 u"YC_TOP_BORDER",
                                 u"YES:7",
                                 u"RY_BP_OVERLAID",
                                 u"RY_TABLE_DBL_CLICKED",
                                 u"PRED_SUCC_PAIR",
                                 u"LEVEL",
                                 u"RGB(1,2,3)",
                                 u"17.05.2024;08:30:00;",
                                 u"700",
                                 u"1",
                                 u"YES",
                                 u"NO",
                                 u"RY_NO_EDITOR",
                                 u"2.500000"};
  const Text before = value.format();
  // A text is accepted only if it comes back unaltered from format() and differs from the old one;
  // otherwise the old text is restored before the next attempt.
  for (const TextView text : kTexts) {
    value.parse(text);
    if (value.format() == text && text != before) return true;
    value.parse(before);
  }
  // For these last forms it is enough that the text is held exactly; it may equal the previous
  // one.
  for (const TextView text : {u"Courier,700,1,12,0,1,RGB(1,2,3)", u"'|'", u"7"}) {
    value.parse(text);
    if (value.format() == text) return true;
  }
  return false;
}

// Takes one record at a time: changes each value that is both read and written, writes the table,
// reads the resulting contents into a second set and compares. A fresh set per round keeps the
// changes of one record out of the next.
TEST(SettingsTables, EachValueThatIsWrittenReadsBackEqual) {
  int tested = 0;
  for (std::size_t which = 0; which < Records(kStart).all().size(); ++which) {
    Records records(kStart);
    SettingsRecord& record = *records.all()[which];
    std::map<Text, Text> written;
    const auto forEachKey = [](SettingsRecord& from, const auto& visit) {
      for (const SettingsSection& section : from.table()) {
        for (const SettingKey& key : section.settings) {
          if (key.use == SettingKey::Use::readAndWritten && !key.key.empty()) {
            visit(Text(section.name) + u'/' + key.key, key.value);
          }
        }
      }
    };
    forEachKey(record, [&](const Text& name, const SettingValue& value) {
      EXPECT_TRUE(changeSomehow(value)) << toUtf8(name);
      // emplace reports false for a section and key already seen. Two values under one key would
      // overwrite each other in the file.
      EXPECT_TRUE(written.emplace(name, value.format()).second) << "twice: " << toUtf8(name);
    });
    {
      // The block destroys the ini object before contents() is read below.
      KlBAIniFile ini(records.holder);
      writeTable(ini, record.table());
    }

    Records again(records.contents());
    forEachKey(*again.all()[which], [&](const Text& name, const SettingValue& value) {
      EXPECT_EQ(toUtf8(value.format()), toUtf8(written[name])) << toUtf8(name);
      ++tested;
    });
    EXPECT_EQ(again.stored(u"ProjectData", u"Stranger"), u"1");
    EXPECT_EQ(again.stored(u"Parameter", u"Stranger"), u"2");
  }
  // Guards against passing without comparing anything, for instance if the filter on key.use let
  // no key through.
  EXPECT_GT(tested, 350);
}

// Writing unmodified records must leave the contents identical, character for character. After a
// setter the new value is stored, and writing clears the modified flag, so a second write would
// again have nothing to do.
TEST(SettingsTables, ARecordIsWrittenOnlyAfterAChange) {
  Records records(kStart);
  const Text before = records.contents();
  records.write(records.layout);
  records.write(records.project);
  records.write(records.nodeEdit);
  records.write(records.holder.getGraphicAttributesData());
  EXPECT_EQ(records.contents(), before);

  records.layout.setBarRowMargins(30);
  records.write(records.layout);
  EXPECT_EQ(records.stored(u"LayoutAttributes", u"BarRowMargins"), u"30");
  EXPECT_FALSE(records.layout.isModified());
}

// Both 0 and barPaneColor are ids this record does not answer to: setting them is ignored without
// marking the record modified. A known id reaches the same value as the typed getter.
TEST(SettingsTables, AnUnknownIdReadsEmptyAndChangesNothing) {
  RyGraphicAttributesData graphics;
  for (const int id : {0, SettingId::barPaneColor}) {
    graphics.setStringValue(id, u"x");
    EXPECT_EQ(graphics.getStringValue(id), u"");
  }
  EXPECT_FALSE(graphics.isModified());

  graphics.setStringValue(SettingId::nodeMarkColor, u"RGB(1,2,3)");
  EXPECT_EQ(graphics.getNODNodeMarkColor(), u"RGB(1,2,3)");
  EXPECT_TRUE(graphics.isModified());
}

}  // namespace
}  // namespace app
