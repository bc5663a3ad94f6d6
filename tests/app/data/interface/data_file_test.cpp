#include "app/data/interface/data_file.h"

#include <gtest/gtest.h>

#include "app/data/interface/definition_text.h"
#include "app/data/interface/project_export.h"

namespace app {
namespace {

constexpr TextView kThreeTables =
    u"CSV;;;\n1;A;0;A1\n1;B;1;A1\n2;A;0;A1\n3;A;0;A1\n201;Tasks\n202;Links\n203;More\n";

struct Read {
  std::string records;  // each as table@line:values
  std::optional<DataFileForm> form;
};

Read read(TextView text, Dialect dialect = Dialect::standard, TextView definition = kThreeTables) {
  Read result;
  result.form = readDataText(
      text, readGeneratedDefinition(definition).value(), dialect, u';', [&](const DataLine& line) {
        result.records += std::to_string(line.table) + "@" + std::to_string(line.number) + ":";
        for (const Text& value : line.values) result.records += toUtf8(value) + "|";
        result.records += " ";
      });
  return result;
}

TEST(DataFile, ReadsEveryLayout) {
  const struct {
    TextView text;
    std::string records;
    Dialect dialect = Dialect::standard;
  } cases[] = {
      {u"\n  \na,x;b;surplus\n;;\nc\n****\nd;\n", "0@3:a,x|b| 0@5:c|| 1@7:d| "},
      {u"CSV,Planner,1.0,ANSI\na;x,b\n****\nd", "0@2:a;x|b| 1@4:d| "},
      {u"CSV-1;Import;\n", "0@1:CSV-1|Import| "},
      {u"**** More ****\nm\n**** Tasks ****\r\na;b\n**** Lost ****\nx\n",
       "2@2:m| 0@4:a|b| -1@6:x| "},
      {u"**** Tasks ****\na;b\nc;d", "0@2:a|b| 0@3:c|| "},
      {u"First,Second\na,b", "0@2:a|b| ", Dialect::titledColumns},
      {u"**** Links ****\nd\n", "1@2:d| ", Dialect::titledColumns},
  };
  for (const auto& c : cases)
    EXPECT_EQ(read(c.text, c.dialect).records, c.records) << toUtf8(c.text);
  EXPECT_FALSE(read(u" \r\n").form);
}

TEST(DataFile, ListedLinksHaveNoRecordsInTheFile) {
  const Text definition = Text(kThreeTables) + u"102;PREDECESSOR_LIST;1";
  EXPECT_EQ(read(u"x;y\n****\nd", Dialect::standard, definition).records, "0@1:x|y| ");
}

TEST(DataFile, KeepsItsFormWhileThatHasRoom) {
  const Definition definition = readGeneratedDefinition(kThreeTables).value();
  const struct {
    TextView loaded;
    std::vector<int> tables;
    TextView saved;
  } cases[] = {
      {u"x", {0, 1}, u"v;\r\n****\r\nv;\r\n"},
      {u"MPX,P,1,\nx", {1}, u"MPX,P,1,\r\n****\r\nv,\r\n"},
      {u"x", {1}, u"**** Tasks ****\r\n**** Links ****\r\nv;\r\n**** More ****\r\n"},
      {u"MPX,P,1,\nx",
       {0, 2},
       u"**** Tasks ****\r\nv;\r\n**** Links ****\r\n**** More ****\r\nv;\r\n"},
  };
  for (const auto& c : cases) {
    DataTextWriter writer(definition, *read(c.loaded).form, u';', c.tables);
    for (const int table : c.tables) writer.writeRecord(table, {u"v"});
    EXPECT_EQ(toUtf8(writer.text()), toUtf8(c.saved));
  }
}

TEST(DataFile, TablesWithoutNamesKeepTheirRecordsApart) {
  EXPECT_EQ(
      read(u"****  ****\na\n****  ****\nb\n", Dialect::standard, u"CSV;;;\n1;A;0;A1\n2;A;0;A1")
          .records,
      "0@2:a| 1@4:b| ");
}

TEST(ProjectExport, ShortensDurationsAndNumbersSubProjects) {
  GqTableInfo table(0);
  for (int id = 0; id < 210; ++id) {
    table.createField({.name = toText(id),
                       .id = id,
                       .type = id == 3 ? DataFieldType::dateTime : DataFieldType::string});
  }
  ProjectExportConverter converter;
  const auto converted = [&](std::initializer_list<std::pair<int, TextView>> values) {
    CsvRow row(210);
    for (const auto& [column, value] : values) row[column] = value;
    converter.convert(table, row);
    return row;
  };

  const CsvRow main = converted({{0, u"Main"},
                                 {2, u"NA"},
                                 {3, u"NA"},
                                 {4, u"0 days"},
                                 {5, u"12"},
                                 {6, u"7"},
                                 {21, u"x"},
                                 {43, u"3 fdays?"},
                                 {124, u"C:\\plans\\Sub.MPP"},
                                 {148, u"5 Mins"}});
  EXPECT_EQ((CsvRow{main[2], main[3], main[4], main[5], main[21], main[43], main[44], main[148],
                    main[178]}),
            (CsvRow{u"NA", u"", u"0", u"12", u"", u"3d", u"40", u"5m", u"1"}));
  EXPECT_EQ(converted({{0, u"Sub"}, {6, u"2"}})[6], u"7.2");
  EXPECT_EQ(converted({{0, u"Other"}, {6, u"2"}})[6], u"2");
}

}  // namespace
}  // namespace app
