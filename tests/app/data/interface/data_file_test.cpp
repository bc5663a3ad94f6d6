/*
 * Checks how the text of a data file is assigned to tables and how its form is recognised, kept or
 * refused. readDataText() hands over line after line and returns the form, which writeDataText()
 * takes to write new records in the same way. The form comes from the first lines, compared with
 * the fields of the definition, and reasonToRefuse() tells when they don't fit together. The last
 * test converts exported project rows, for which the converter remembers earlier ones.
 */
#include "app/data/interface/data_file.h"

#include <gtest/gtest.h>

#include "app/data/interface/definition_text.h"
#include "app/data/interface/project_export.h"

namespace app {
namespace {

constexpr TextView kThreeTables =
    u"CSV;;;\n1;One;0;A1\n1;Two;1;A1\n2;One;0;A1\n3;One;0;A1\n201;Tasks\n202;Links\n203;More\n";

// Without data if the text holds nothing but blanks.
struct Read {
  std::string records;  // each as table@line:values+surplus
  std::optional<ReadData> data;
};

Read read(TextView text, Dialect dialect = Dialect::standard, TextView definition = kThreeTables) {
  Read result;
  result.data = readDataText(
      text, readGeneratedDefinition(definition), dialect, u';', [&](const DataLine& line) {
        // Titles and section marks arrive here as well, but are left out of the result.
        if (line.kind != DataLine::Kind::record) return;
        result.records += std::to_string(line.table) + "@" + std::to_string(line.number) + ":";
        for (const Text& value : line.values) result.records += toUtf8(value) + "|";
        // Values behind the last field of the table are not split but kept as one text.
        result.records += line.surplus.empty() ? " " : "+" + toUtf8(line.surplus) + " ";
      });
  return result;
}

TEST(DataFile, ReadsEveryLayout) {
  const struct {
    TextView text;
    std::string records;
    Dialect dialect = Dialect::standard;
  } cases[] = {
      {u"\n  \na,x;b;surplus\n;;\nc\n****\nd;\n", "0@3:a,x|b|+surplus 0@5:c|| 1@7:d| "},
      {u"CSV,Planner,1.0,ANSI\na;x,b\n****\nd", "0@2:a;x|b| 1@4:d| "},
      {u"CSV-1;Import;\n", "0@1:CSV-1|Import| "},
      {u"**** More ****\nm\n**** Tasks ****\r\na;b\n**** Lost ****\nx\n",
       "2@2:m| 0@4:a|b| -1@6:x| "},
      {u"**** Tasks ****\na;b\nc;d", "0@2:a|b| 0@3:c|| "},
      {u"**** tasks ****;;;\na;b\n**** LINKS ****,,\nd\n", "0@2:a|b| 1@4:d| "},
      {u"a;b\n****;;\nd\n", "0@1:a|b| 1@3:d| "},
      {u"**** Tasks ****\nOne;Two\na;b\n**** Links ****\n\"One\"\n", "0@3:a|b| 1@5:One| "},
      {u"sep=,\nOne,Two\na,b;c\n", "0@3:a|b;c| "},
      {u"a;\"b\nc\"\rd;e\r\n", "0@1:a|b\nc| 0@3:d|e| "},
      {u"First,Second\na,b", "0@2:a|b| ", Dialect::titledColumns},
      {u"**** Links ****\nd\n", "1@2:d| ", Dialect::titledColumns},
  };
  for (const auto& c : cases)
    EXPECT_EQ(read(c.text, c.dialect).records, c.records) << toUtf8(c.text);
  EXPECT_FALSE(read(u" \r\n").data);
}

TEST(DataFile, ListedLinksHaveNoRecordsInTheFile) {
  // Here the predecessors are listed with the tasks, so what follows the **** belongs to no table.
  const Text definition = Text(kThreeTables) + u"102;PREDECESSOR_LIST;1";
  EXPECT_EQ(read(u"x;y\n****\nd", Dialect::standard, definition).records, "0@1:x|y| ");
}

TEST(DataFile, KeepsItsFormWhileThatWouldBeRecognised) {
  const Definition definition = readGeneratedDefinition(kThreeTables);
  // A bare **** is used if a header or a record of the first table comes before it. Starting with
  // it would not be recognised, so x with a record for table 1 only gets named sections for all
  // three tables. Table 2 needs a name in any case, as a bare mark would lead to table 1. The
  // value v;w is quoted even between commas, since its semicolon could be taken for the separator
  // next time, unless a sep= line settles that.
  const struct {
    TextView loaded;
    std::vector<int> tables;  // each gets this value
    TextView value;
    TextView saved;
  } cases[] = {
      {u"x", {0, 1}, u"v", u"v;\r\n****\r\nv;\r\n"},
      {u"MPX,P,1,\nx", {1}, u"v", u"MPX,P,1,\n****\nv,\n"},
      {u"x", {1}, u"v", u"**** Tasks ****\r\n**** Links ****\r\nv;\r\n**** More ****\r\n"},
      {u"MPX,P,1,\nx", {0, 2}, u"v", u"MPX,P,1,\nv,\n**** More ****\nv,\n"},
      {u"x", {}, {}, u"**** Tasks ****\r\n**** Links ****\r\n**** More ****\r\n"},
      {u"One;Two\nx", {}, {}, u"One;Two\n"},
      {u"a,b\nc,", {0}, u"v,w", u"\"v,w\",\n"},
      {u"a,b\nc,", {0}, u"v;w", u"\"v;w\",\n"},
      {u"sep=\t\nx", {0}, u"v;w", u"sep=\t\nv;w\t\n"},
  };
  for (const auto& c : cases) {
    // Takes only the form of the loaded text. Its records are not written again.
    const Text saved = writeDataText(definition, read(c.loaded).data->form, Dialect::standard, u';',
                                     DataTextWriter::Start::anew, [&](DataTextWriter& writer) {
                                       for (const int table : c.tables)
                                         writer.writeRecord(table, {Text(c.value)});
                                     });
    EXPECT_EQ(toUtf8(saved), toUtf8(c.saved));
  }
}

// Four values are given for two titles. The empty ones behind the titles are left out, but c is
// kept in a third column without a title.
TEST(DataFile, HasNoMoreColumnsThanTitlesUnlessTheyHoldSomething) {
  const Definition definition = readGeneratedDefinition(kThreeTables);
  const Text saved = writeDataText(definition, read(u"One;Two\nx").data->form, Dialect::standard,
                                   u';', DataTextWriter::Start::anew, [](DataTextWriter& writer) {
                                     writer.writeRecord(0, {u"a", u"", u"", u""});
                                     writer.writeRecord(0, {u"b", u"", u"c", u""});
                                   });
  EXPECT_EQ(toUtf8(saved), "One;Two\na;\nb;;c\n");
}

TEST(DataFileForm, FollowsFromTheFirstLines) {
  // Start and Done accept only dates and integers, which gives the recognition something to test a
  // separator or a title line against.
  constexpr TextView kDated =
      u"CSV;;;\n1;ID;0;A1\n1;Name;1;A1\n1;Start;2;O4:YYYY-MM-DD\n1;Done;3;I1\n201;Tasks\n";
  const Definition definition = readGeneratedDefinition(kDated);
  // The separator 0 means that the standard semicolon holds. In 1,a;b,2027-03-01 only the comma
  // puts a date where Start belongs. Titles needn't be the names of the fields, as Nr;Task;Begin
  // 1;Done shows, but a column in the wrong place is refused: Lead stands where Start should be,
  // with the date one column further on.
  const struct {
    TextView text;
    char16_t separator;
    TextView head = {};
    std::string refusal = {};  // a part of it
  } cases[] = {
      {u"1;a;2027-03-01\n2\n", 0},
      {u"1;a,b;2027-03-01\n2, 3\n", 0},
      {u"1;a, 2027-03-01, 7;;\n", 0},
      {u"1,a;b,2027-03-01\n2,c;d,2027-03-01\n", u','},
      {u"1\ta, b; c\t\t50\n2\td, e; f\t\t\n", u'\t'},
      {u"\"1\"\t\"a\"\n\t\n\"2\"\t\"b\"\n", u'\t'},
      {u"1;a;2027-03-01\n\t\n2;b;2027-03-08\n", 0},
      {u"1,a;b,2027-03-01\n2,c,\nTotal 2\n", u',', {}, "\"Total 2\""},
      {u"Plan 2027\nID,Name,Start\n1,a,2027-03-01\n", u',', {}, "\"Plan 2027\""},
      {u"Nr;Task;Begin 1;Done\n1;a;2027-03-01;7\n", 0, u"Nr;Task;Begin 1;Done"},
      {u"ID,Task,Begin\n1,a,2027-03-01\n", u',', u"ID,Task,Begin"},
      {u"Sum;a;soon;7\n1;b;2027-03-01;7\n", 0},
      {u"A7;a;soon;much\n1;b;2027-03-01;7\n", 0},
      {u"ID;Name;Start;Done;Notes\n", 0, u"ID;Name;Start;Done;Notes"},
      {u"ID;Start;Name\n", 0, u"ID;Start;Name", "\"Start\""},
      {u"No;Task;Lead;Begin\n1;a;Kim;2027-03-01\n", 0, {}, "\"Lead\""},
      {u"No;Task;Lead;Done\n1;a;Kim;7\n", 0},
      {u"No;Task;Begin;Done\n1;a;2027-03-01;yes\n2;a;soon;\n", 0, u"No;Task;Begin;Done"},
      {u"{3F-A},a,2027-03-01\n", u','},
      {u"[A]\tb\n", u'\t'},
      {u"<5;a;2027-03-01\n", 0},
      {u" <plan>\n<task a=\"1;2\"/>\n", 0, {}, "web page"},
      {u"{\"id\":1,\"name\":\"a\"}\n", u',', {}, "like JSON"},
      {u"MPX-1,a;b\nMPX-2,c\n", u','},
      {u"sep=,\n****\n1,2\n", u',', u"sep=,"},
  };
  for (const auto& c : cases) {
    const auto form = recogniseForm(c.text, definition, Dialect::standard, u';');
    EXPECT_EQ(form->separator, c.separator) << toUtf8(c.text);
    EXPECT_EQ(form->head, c.head) << toUtf8(c.text);
    // Gets the same text and settings as the recognition, so both have to agree on what the file
    // is.
    const auto refusal = reasonToRefuse(c.text, definition, Dialect::standard, u';');
    EXPECT_EQ(refusal.has_value(), !c.refusal.empty()) << toUtf8(c.text);
    // An empty expectation is found in any text, so for accepted files the comparison above
    // decides.
    EXPECT_NE(toUtf8(refusal.value_or(Text())).find(c.refusal), std::string::npos)
        << toUtf8(c.text);
  }
}

TEST(DataFile, TablesWithoutNamesKeepTheirRecordsApart) {
  // The definition names no tables, so empty section names are told apart by their order.
  EXPECT_EQ(
      read(u"****  ****\na\n****  ****\nb\n", Dialect::standard, u"CSV;;;\n1;A;0;A1\n2;A;0;A1")
          .records,
      "0@2:a| 1@4:b| ");
}

TEST(ProjectExport, ShortensDurationsAndNumbersSubProjects) {
  // Wide enough for column 178, the last one that is looked at. Column 3 is the only date.
  GqTableInfo table(0);
  for (int id = 0; id < 210; ++id) {
    table.createField({.name = toText(id),
                       .id = id,
                       .type = id == 3 ? DataFieldType::dateTime : DataFieldType::string});
  }
  ProjectExportConverter converter;
  // Columns that aren't given stay empty, and the converter is the same for all calls, so their
  // order matters.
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
  // NA is removed from the date but stays in the text column beside it. 3 fdays? becomes 3d with
  // 40 in the next column, and 5 Mins becomes 5m.
  EXPECT_EQ((CsvRow{main[2], main[3], main[4], main[5], main[21], main[43], main[44], main[148],
                    main[178]}),
            (CsvRow{u"NA", u"", u"0", u"12", u"", u"3d", u"40", u"5m", u"1"}));
  // Main has the number 7 and names Sub.MPP as its sub project, so number 2 within Sub becomes
  // 7.2. This works only because Main was converted before.
  EXPECT_EQ(converted({{0, u"Sub"}, {6, u"2"}})[6], u"7.2");
  // No earlier record has named a project called Other, so its number stays as it is.
  EXPECT_EQ(converted({{0, u"Other"}, {6, u"2"}})[6], u"2");
}

}  // namespace
}  // namespace app
