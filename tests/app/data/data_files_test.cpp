/*
 * Loads short texts as data files into a chart, changes records and compares the saved bytes, so
 * that a file keeps whatever the change didn't touch. Most tests take the same path: a DataFixture
 * gets a definition, loadFile() reads the text, add, change or remove work on the records, and
 * saveFile() returns what would be on disk. Messages gather in the view's errors, which is why
 * tests count them after loading or saving. The last tests leave the texts and look at paths,
 * failing writes and the definition files that describe the tables.
 */
#include <gtest/gtest.h>
#include <signal.h>
#include <sys/resource.h>

#include <fstream>

#include "app/base/files/file_access.h"
#include "app/base/texts/path_text.h"
#include "app/data/interface.h"
#include "app/data/interface/csv_interface.h"
#include "app/data/record_transfer.h"
#include "support/app/data_fixture.h"

namespace app {
namespace {

using namespace std::chrono_literals;
using support::DataFixture;
using Strings = std::vector<std::string>;

// Lines starting with 1, 2 and 3 give the fields of the tables at index 0, 1 and 2, which the 201
// to 203 lines name. The ID of Tasks is an integer, so 01 and 1 are the same key.
constexpr TextView kPlain =
    u"1;ID;0;I8\n1;A;1;A9\n1;B;2;A9\n2;From;0;I8\n2;To;1;I8\n3;Key;0;A9\n"
    u"102;PAIR;0;1\n201;Tasks\n202;Links\n203;More\n401;0\n403;0";
// Day and End differ in their formats: a date in End is the last day that belongs to it, so
// 31.12.2024 there is held as the start of 01.01.2025.
constexpr TextView kTyped =
    u"1;ID;0;A9\n1;Day;1;O4:DD.MM.YYYY\n1;Rate;2;P9\n1;Count;3;I9\n"
    u"1;End;4;\"O4:DD.MM.YYYY;hh:mm:ss;/e\"\n401;0";

TEST(DataFiles, WhatIsSavedComesBackTheSame) {
  const Text definition = u"1;ID;0;A9\n1;A;1;A9\n201;Tasks\n401;0";
  // Each value would be misread if written carelessly: as a separator, a quote, a line break, a
  // section mark or a header. The last one, written in Windows-1252, would be the bytes C3 BC,
  // which read back as the UTF-8 for ü.
  const Text values[] = {u"a;b",  u"5\" pipe",       u"\"",   u" both ends ", u"a\r\nb",
                         u"a\nb", Text(10000, u'x'), u"****", u"CSV;a;b;",    u"Ã¼"};
  // An empty file leaves the form to the defaults, while the other start already brings a
  // separator and a line break that the added records have to follow.
  for (const char* const start : {"", "first;\r\n"}) {
    DataFixture first(definition);
    first.loadFile(start);
    for (const Text& value : values) ASSERT_TRUE(first.addNode(FieldValues{value, value}));
    first.endLoading();
    const std::string saved = first.saveFile();

    DataFixture second(definition);
    ASSERT_TRUE(second.loadFile(saved));
    for (const Text& value : values) {
      EXPECT_EQ(second.valuesOf(second.record(0, value)), (FieldValues{value, value}));
      EXPECT_TRUE(second.findNode(value));
    }
    // Saving once more must not add quotes or change the form, or a file would drift with each
    // save.
    EXPECT_EQ(second.saveFile(), saved);
    EXPECT_EQ(second.view.errors, Strings());
  }
}

TEST(DataFiles, AFileKeepsItsEncoding) {
  using namespace std::string_literals;
  // Windows-1252, UTF-8 without and with a byte order mark, and UTF-16 in little endian. The s
  // suffix keeps the zero bytes of the last one, which would end a C string. The marks are
  // literals of their own because the digit 1 behind them would otherwise count as part of the hex
  // escape.
  for (const std::string& bytes : {"1;M\xFCller;;\r\n"s, "1;M\xC3\xBCller;;\r\n"s,
                                   "\xEF\xBB\xBF"
                                   "1;M\xC3\xBCller;;\r\n"s,
                                   "\xFF\xFE"
                                   "1\0;\0M\0\xFC\0l\0l\0e\0r\0;\0;\0\r\0\n\0"s}) {
    DataFixture data(kPlain);
    data.loadFile(bytes);
    EXPECT_EQ(data.record(0, u"1").getText(1), u"Müller");
    EXPECT_EQ(data.saveFile(), bytes);
  }
}

TEST(DataFiles, StrayBytesAmongUtf8AreReadAsWindows1252AndTold) {
  DataFixture data(kPlain);
  data.loadFile("1;M\xC3\xBCller\n2;Caf\xE9\n3;M\xC3");  // cut off within a letter
  // Both names come out as UTF-8, and the half letter at the end is dropped instead of becoming a
  // letter of its own.
  EXPECT_EQ(data.saveFile(), "1;Müller\n2;Café\n3;M");
  // Two places are damaged, but there is one message, and it names the line of the first.
  ASSERT_EQ(data.view.errors.size(), 1u);
  EXPECT_TRUE(data.view.errors[0].ends_with("The first is in line 2.")) << data.view.errors[0];
}

TEST(DataFiles, AnsiGivesWayToUtf8) {
  DataFixture data(kPlain);
  data.loadFile("1;M\xFCller");
  // Windows-1252 has no Ł and no ź, so the whole file has to change to UTF-8. The mark in front
  // tells readers about it, and the ü of the old record becomes two bytes as well.
  data.addNode(u"2;Łódź");
  EXPECT_EQ(data.saveFile(),
            "\xEF\xBB\xBF"
            "1;Müller\r\n2;Łódź\r\n");
}

TEST(DataFiles, LinksStayLinksAndFurtherTablesGetSections) {
  // The second link names a task 9 that doesn't exist. It is not among the links of the chart, but
  // it stays a record and has to be in the saved file.
  const std::string plain = "1;a;;\r\n2;b;;\r\n****\r\n1;2;\r\n1;9;\r\n";
  DataFixture first(kPlain);
  first.loadFile(plain);
  EXPECT_EQ(first.links(), Strings{"1>2"});
  EXPECT_EQ(first.rows(), (Strings{"1", "2"}));
  EXPECT_EQ(first.saveFile(), plain);

  // The bare **** leads from the first table to the second. With a record in the third one, the
  // saved text has to tell three tables apart, which reading it into a second chart checks.
  first.add(2, u"k");
  DataFixture second(kPlain);
  second.loadFile(first.saveFile());
  EXPECT_EQ(second.links(), Strings{"1>2"});
  // Both links count here, also the one to the missing task.
  EXPECT_EQ(second.records(1).getDataRecordCount(), 2);
  EXPECT_EQ(second.records(2).getDataRecordCount(), 1);
}

TEST(DataFiles, TheStandardSeparatorHoldsWithoutAHeader) {
  // No header names a separator, so the setting decides. With | as separator, a;b is one value and
  // needs no quotes.
  DataFixture data(kPlain, u"[Settings]\nStandardCSVSeparator=|");
  data.loadFile("1|a;b");
  data.addNode(FieldValues{2, u"c"});
  EXPECT_EQ(data.saveFile(), "1|a;b\r\n2|c\r\n");
}

TEST(DataFiles, RefusedRecordsGiveOneMessage) {
  DataFixture data(kPlain);
  EXPECT_TRUE(data.loadFile("1;a\n2;b\n01;c\n;d\n"));
  EXPECT_EQ(data.rows(), (Strings{"1", "2"}));
  EXPECT_EQ(data.view.lastError, DataError::none);
  ASSERT_EQ(data.view.errors.size(), 1u);
  EXPECT_TRUE(data.view.errors[0].ends_with(
      "2 record(s) refused, 0 loaded with unreadable values. What the chart doesn't show is kept "
      "in the file.\nLine 3: Primary key (1) not unique!\nLine 4: Primary key empty!"))
      << data.view.errors[0];
}

TEST(DataFiles, ValuesAreConvertedOrStayTexts) {
  const auto day = [](int year, int month, int day) {
    return FieldValue(std::chrono::local_days(std::chrono::year(year) / month / day));
  };
  const FieldValue none;
  // The values are those of Day, Rate, Count and End. Leading zeros and a percent sign don't keep
  // 0042 and 007% from being 42 and 7, and 000 is 0 while an empty value is none. A text that
  // can't be converted, such as 31.02.2024 or a minute 61, stays as it is and is reported.
  const struct {
    std::string line;
    FieldValues values;  // behind the ID
    bool reported = false;
  } cases[] = {
      {"a;29.02.2024;1,5;0042;", {day(2024, 2, 29), 1.5, 42, none}},
      {"a;1.3.24;0.1234567;007%;", {day(2024, 3, 1), 0.1234567, 7, none}},
      {"a;;;000;31.12.2024", {none, none, 0, day(2025, 1, 1)}},
      {"a;31.02.2024;;;", {u"31.02.2024", none, none, none}, true},
      {"a;01.01.2050;;;", {u"01.01.2050", none, none, none}, true},
      {"a;01.01.1850;;;", {u"01.01.1850", none, none, none}, true},
      {"a;;;;\"01.01.2024;10:61:00;\"", {none, none, none, u"01.01.2024;10:61:00;"}, true},
      {"a;;much;;", {none, u"much", none, none}, true},
  };
  for (const auto& c : cases) {
    DataFixture data(kTyped);
    data.loadFile(c.line);
    FieldValues values = data.valuesOf(data.record(0, u"a"));
    // Drops the ID, which the expected values leave out.
    values.erase(values.begin());
    EXPECT_EQ(values, c.values) << c.line;
    EXPECT_EQ(data.view.errors.size(), c.reported ? 1u : 0u) << c.line;
    // Reading dates in other notations must not leave the client with another date format than its
    // default.
    EXPECT_EQ(data.project().getClient()->get(ClientAttr::dateFormat), kDefaultDateFormat);
  }
}

TEST(DataFiles, AChangedValueIsWrittenLikeTheFormerOne) {
  // 5 July 2024 at midnight. Cases that need a time or another day add to it or subtract from it.
  const std::chrono::local_days friday(std::chrono::year(2024) / 7 / 5);
  // The former value is the pattern: 1.3.24 has no leading zeros and a short year, so the new date
  // is 5.7.24. A time is added if the pattern lacks one but the value needs it, as with 485
  // minutes, which give 08:05. If the former value is no date, as with soon, another record of the
  // column serves as pattern. In End, midnight of the 5th is written as the 4th, in the format of
  // the definition even as 24:00:00.
  const struct {
    std::string line;
    int field;
    FieldValue value;
    std::string saved;
  } cases[] = {
      {"a;31.12.2024;;;", 1, friday, "a;05.07.2024;;;"},
      {"a;1.3.24;;;", 1, friday, "a;5.7.24;;;"},
      {"a;24-12-2024 2:30 pm;;;", 1, friday + std::chrono::hours(9), "a;05-07-2024 9:00 am;;;"},
      {"a;01.03.2024 08:30:00.250;;;", 1, friday + std::chrono::hours(9),
       "a;05.07.2024 09:00:00.000;;;"},
      {"a;1. M\xE4rz 2024;;;", 1, friday, "a;5. Juli 2024;;;"},
      {"a;Mon 01.01.2024;;;", 1, friday, "a;Fri 05.07.2024;;;"},
      {"a;Mo., 01.01.2024;;;", 1, friday, "a;Fr., 05.07.2024;;;"},
      {"a;1. M\xE4rz 2024, Freitag;;;", 1, friday - std::chrono::days(1),
       "a;4. Juli 2024, Donnerstag;;;"},
      {"a;01.01.2024;;;", 1, friday + std::chrono::minutes(485), "a;05.07.2024 08:05;;;"},
      {"a;;;;31.12.2024", 4, friday, "a;;;;04.07.2024"},
      {"a;;;;", 1, friday + std::chrono::hours(8), "a;2024-07-05 08:00:00;;;"},
      {"a;1.3.24;;;", 4, friday, "a;1.3.24;;;\"04.07.2024;24:00:00;\""},
      {"a;;950;;", 2, 1000.5, "a;;1000.5;;"},
      {"a;;950.00;;", 2, 1000, "a;;1000.00;;"},
      {"a;;1,5;;", 2, 0.25, "a;;0,25;;"},
      {"a;;;7%;", 3, 80, "a;;;80%;"},
      {"a;;;7.0;", 3, 80, "a;;;80.0;"},
      {"a,01.01.2024,\"1,200\",,", 2, 1300, "a,01.01.2024,1300,,"},
      {"a;soon;;;\nb;1.3.24;;;", 1, friday, "a;5.7.24;;;\nb;1.3.24;;;"},
      {"a;\"\";;;\nb;\"1.3.24\";;;", 1, friday, "a;\"5.7.24\";;;\nb;\"1.3.24\";;;"},
  };
  for (const auto& c : cases) {
    DataFixture data(kTyped);
    data.loadFile(c.line);
    ASSERT_TRUE(data.change(data.record(0, u"a"), c.field, c.value));
    EXPECT_EQ(data.saveFile(), c.saved);
  }
}

// Each line is one record. What is saved has to read back as what the chart had.
TEST(DataFiles, AmountsAreReadAndWrittenLikeTheOthersOfTheirColumn) {
  // Cost and Rate are defined with two decimals and Weight without any, yet a weight of 1.234 has
  // to keep its three.
  constexpr TextView kAmounts = u"1;ID;0;A9\n1;Cost;1;P9.2\n1;Rate;2;F9.2\n1;Weight;3;P9\n401;0";
  // Three digits behind a single point or comma may be decimals or thousands, so the other amounts
  // decide. Beside 950,55 the text 1.200 means 1200. If that neighbour becomes 7, nothing shows
  // this any more, and 1.200 is rewritten as 1200. In the same way 1.234 gets a fourth decimal and
  // is saved as 1.2340 where three could be taken for thousands.
  const struct {
    std::string file;
    double costOfA;
    int field;  // of b
    FieldValue value;
    std::string saved;
  } cases[] = {
      {"a;850,75;;\nb;;;", 850.75, 1, 12.5, "a;850,75;;\nb;12,5;;"},
      {"a;850,75;;\nb;;;", 850.75, 3, 1.234, "a;850,75;;\nb;;;1,234"},
      {"a;1.200,50;;\nb;7,25;;", 1200.5, 1, 1300.75, "a;1.200,50;;\nb;1300,75;;"},
      {"a;1'200.50;;\nb;1'300;;", 1200.5, 2, 4, "a;1'200.50;;\nb;1'300;4;"},
      {"a;1;32,50;\nb;;47,25;", 1, 2, 47.25, "a;1;32,50;\nb;;47,25;"},
      {"a;1;32,50;\nb;;47,00;", 1, 2, 41.5, "a;1;32,50;\nb;;41,50;"},
      {"a;1;32,5;\nb;;47,5;", 1, 2, 40, "a;1;32,5;\nb;;40;"},
      {"a;1.200;;\nb;950,50;;", 1200, 2, 1.5, "a;1.200;;\nb;950,50;1,5;"},
      {"a;1,200;;\nb;950.50;;", 1200, 1, 12.25, "a;1,200;;\nb;12.25;;"},
      // The only one that shows what the other means goes.
      {"a;1.200;;\nb;950,55;;", 1200, 1, 7, "a;1200;;\nb;7;;"},
      // Weights with points are no thousands beside rates with commas, and don't become any.
      {"a;2.375;8,5;\nb;1;;", 2.375, 1, 2.5, "a;2.375;8,5;\nb;2.5;;"},
      // Others may go, also the last one that disagrees.
      {"a;950,50;;\nb;950.50;;", 950.5, 1, 1.234, "a;950,50;;\nb;1.2340;;"},
      {"a,\"8,5\",,\nb,7 %,,", 8.5, 1, 1.234, "a,\"8,5\",,\nb,\"1,2340%\",,"},
      // Commas between values divide thousands, too.
      {"a,\"850,75\",,\nb,,,", 850.75, 3, 1.234, "a,\"850,75\",,\nb,,,\"1,2340\""},
      {"a,\"1,200\",,\nb,,,", 1200, 1, 1.234, "a,\"1,200\",,\nb,1.234,,"},
  };
  for (const auto& c : cases) {
    DataFixture data(kAmounts);
    data.loadFile(c.file);
    // Checks the reading before anything is changed, as a wrong guess here would make the later
    // comparison meaningless.
    EXPECT_EQ(data.valuesOf(data.record(0, u"a"))[1], FieldValue(c.costOfA)) << c.file;
    ASSERT_TRUE(data.change(data.record(0, u"b"), c.field, c.value));
    EXPECT_EQ(data.saveFile(), c.saved);
    // Compares both records as a whole, so a change to b that gives the text of a another meaning
    // shows up too.
    DataFixture again(kAmounts);
    again.loadFile(c.saved);
    for (const TextView id : {u"a", u"b"})
      EXPECT_EQ(again.valuesOf(again.record(0, id)), data.valuesOf(data.record(0, id))) << c.saved;
  }
}

// Curves, filters and planners read them so.
TEST(DataFiles, AmountsThatStayTextsCountAsTheirColumnMeansThem) {
  // Note is a text column and Cost and Pieces are amounts, so a number can stay a text either by
  // definition or because of a unit behind it.
  constexpr TextView kTexts = u"1;ID;0;A9\n1;Note;1;A20\n1;Cost;2;P9.2\n1;Pieces;3;I9\n401;0";
  // The column itself decides before its neighbours do: 2.375 in Note remains a decimal although
  // Cost holds 8,5. In Pieces, 1.200.300 can only have thousands, so 1.200 pcs counts as 1200.
  const struct {
    std::string file;
    int field;
    double ofA;
  } cases[] = {
      {"a;1.200;;\nb;950,50;;", 1, 1200},         {"a;2.375;;\nb;1.5;;", 1, 2.375},
      {"a;2.375;;\nb;12;8,5;", 1, 2.375},         {"a,\"1,200\",,\nb,7,,", 1, 1200},
      {"a;;1.200 EUR;\nb;;950,50 EUR;", 2, 1200}, {"a;;;1.200\nb;;;7", 3, 0},  // told at opening
      {"a;;;1.200 pcs\nb;;;1.200.300", 3, 1200},
  };
  for (const auto& c : cases) {
    DataFixture data(kTexts);
    data.loadFile(c.file);
    EXPECT_EQ(readNumber(data.record(0, u"a"), c.field), c.ofA) << c.file;
  }
  DataFixture data(kTexts);
  data.loadFile("a;;950,50;\n");
  // The value is set as a number. Taken through the notation of the column, where 950,50 makes the
  // comma the decimal sign, it would turn into 1234.
  ASSERT_TRUE(data.change(data.record(0, u"a"), 2, 1.234));
  EXPECT_EQ(readNumber(data.record(0, u"a"), 2), 1.234) << "a number that no sheet has written";
}

TEST(DataFiles, TheFirstDateOfAColumnIsWrittenLikeThoseOfOthers) {
  // Both columns have the same format, so the short form of Start can serve as pattern for End,
  // which has no date of its own yet.
  DataFixture data(u"1;ID;0;A9\n1;Start;1;O4:DD.MM.YYYY\n1;End;2;O4:DD.MM.YYYY\n401;0");
  data.loadFile("a;1.3.24;");
  ASSERT_TRUE(data.change(data.record(0, u"a"), 2, std::chrono::local_days{2024y / 7 / 5}));
  EXPECT_EQ(data.saveFile(), "a;1.3.24;5.7.24");
}

// The first line with an ID is the one that counts.
TEST(DataFiles, ARecordThatMovesTakesRefusedLinesWithItsIDAlong) {
  DataFixture data(kPlain);
  data.loadFile("1;a\n2;b\n1;refused;;further\n;Total\n3;c\n");
  // Only the accepted record 1 is moved. The refused line with the same ID follows it to the end,
  // while the line without an ID keeps its place behind 2;b.
  RyNode* const moved[] = {&data.record(0, u"1")};
  moved[0]->getDataRecordCollection().moveRecords(moved, Placement::after, data.record(0, u"3"));
  EXPECT_EQ(data.saveFile(), "2;b\n;Total\n3;c\n1;a\n1;refused;;further\n");
}

TEST(DataFiles, NothingOfAnEmptiedPlanGetsIntoTheNextOne) {
  DataFixture data(kPlain);
  data.loadFile("1;a\n;Total\n");
  data.tables().deleteDataRecords({}, RyDataRecordCollection::EngineObjects::deleted);
  data.addNode(u"2;b");
  // The line break of the emptied file remains, but its line without an ID is gone, although that
  // was never a record that could be deleted.
  EXPECT_EQ(data.saveFile(), "2;b;;\n");
}

TEST(DataFiles, ACopyOfADocumentIsSavedLikeThat) {
  DataFixture first(kPlain);
  // Record 1 has more values than the table has fields, and the second line with ID 2 is refused.
  // Neither is visible in the chart, so the copy can't get them from the fields of its records.
  first.loadFile("0;z\n1;a;;further;value\n2;b\n2;c\n3;d;;;;\n****\n1;2;\n");
  EXPECT_TRUE(first.remove(0, u"0"));
  EXPECT_TRUE(first.remove(0, u"3"));
  first.addNode(u"4;e");
  first.endLoading();
  const std::string saved = first.saveFile();
  // The new record is as wide as the removed 3;d;;;; was.
  EXPECT_EQ(saved, "1;a;;further;value\n2;b\n2;c\n4;e;;;;\n****\n1;2;\n");

  DataFixture second(kPlain);
  // Copies from the other project instead of a file, and has to bring along the form, the surplus
  // values and the refused line.
  second.project().loadData(first.project());
  EXPECT_EQ(second.saveFile(), saved);
}

TEST(DataFiles, FieldsThatComeAndGoTakeTheirColumnsAlong) {
  DataFixture data(kPlain);
  data.loadFile("ID;A;B;Further\n1;a;b;f\n2;;;g\n");
  GqTableInfo& table = *data.project().getInterface().getTableInfo(0);
  // B keeps its ID 2, by which its column is found again although it now comes second. A
  // disappears with its values, New gets a column, and Further, which belongs to no field, stays
  // behind them.
  table.replaceFields({{.name = u"ID", .id = 0, .type = DataFieldType::integer},
                       {.name = u"B", .id = 2, .type = DataFieldType::string},
                       {.name = u"New", .id = 3, .type = DataFieldType::string}});
  data.record(0, u"1").writeEntry(3, TextView(u"n"));
  EXPECT_EQ(data.saveFile(), "ID;B;New;Further\n1;b;n;f\n2;;;g\n");
}

TEST(DataFiles, AMissingFileIsEmptyButAnUnreadableOneFails) {
  DataFixture data(kPlain);
  // Nothing has been loaded, so the data file doesn't exist yet. That counts as an empty plan and
  // not as an error.
  EXPECT_TRUE(data.project().loadData(data.dataFile()));
  EXPECT_EQ(data.view.errors, Strings());
  // A folder exists but can't be read as a file, which has to fail with a message.
  EXPECT_FALSE(data.project().loadData(fromPath(data.folder())));
  EXPECT_EQ(data.view.errors.size(), 1u);
}

TEST(DataFiles, AFailedSaveSaysSoAndLeavesTheOldFile) {
  DataFixture data(kPlain);
  data.loadFile("1;old;;\r\n");
  // Long enough to exceed the limit of 50000 bytes that is set below.
  data.addNode(FieldValues{2, Text(100000, u'x')});
  data.endLoading();
  // Opening /dev/full succeeds, but writing to it fails as on a full disk.
  EXPECT_FALSE(data.project().OnSaveDocument(u"/dev/full"));
  EXPECT_FALSE(data.project().OnSaveDocument(fromPath(data.folder() / "missing" / "data.csv")));
  {
    rlimit limit{};
    ::getrlimit(RLIMIT_FSIZE, &limit);
    // Has to come before the limit, since exceeding it raises SIGXFSZ, which by default ends the
    // process. Once the signal is ignored, the write fails with an error instead.
    const auto handler = ::signal(SIGXFSZ, SIG_IGN);
    // Lifts the limit before the former handler returns, and does so at the end of the block, so
    // that the checks below run without the limit.
    const OnExit restore([&] { ::setrlimit(RLIMIT_FSIZE, &limit), ::signal(SIGXFSZ, handler); });
    // The hard limit stays as it is, because a process without privileges couldn't raise it again.
    const rlimit small{50000, limit.rlim_max};
    ::setrlimit(RLIMIT_FSIZE, &small);
    EXPECT_FALSE(data.project().OnSaveDocument(data.dataFile()));
  }
  EXPECT_EQ(data.view.errors.size(), 3u);
  EXPECT_TRUE(data.project().isModified());
  // The third save was aimed at the loaded file itself and broke off, yet the old text is still
  // complete.
  EXPECT_EQ(readFile(toPath(data.dataFile())), "1;old;;\r\n");
}

TEST(DefinitionFiles, AreWrittenAndFoundBesideTheConfiguration) {
  DataFixture data(kPlain);
  const Text written = data.project().getInterface().getDefinitionText();
  KlBAStdioTextFile file;
  data.project().getInterface().getModule().writeDefinitionFile(
      file, fromPath(data.folder() / "a.b.ifd"));
  // Closed before it is read, so that its text is complete on disk.
  file.close();

  RyInterface other(data.holder);
  // Only the last extension is exchanged: a.b.ini leads to a.b.ifd and not to a.ifd.
  ASSERT_TRUE(other.init(fromPath(data.folder() / "a.b.ini"), {}));
  EXPECT_EQ(other.getDefinitionText(), written);

  std::ofstream(data.folder() / "data.csv") << "CSV;a.b;1.0;\n";  // its header names the definition
  KlBAInterface named(data.holder);
  // No definition is called other, so it has to be found by the a.b in the header of the data
  // file, in the working directory.
  named.handleInit(u"other", data.dataFile());
  named.setWorkingDirectory(fromPath(data.folder()));
  ASSERT_TRUE(named.readDefinition());
  EXPECT_EQ(named.getDefinitionText(), written);

  // The stream is a temporary and closes at the end of the statement, so the file is complete when
  // it is read.
  std::ofstream(data.folder() / "a.b.ifd") << "CSV;;;\n1;F;10000;A1";
  EXPECT_FALSE(other.readDefinition());
  // A definition that can't be read leaves the former one in force.
  EXPECT_EQ(other.getDefinitionText(), written);
  ASSERT_EQ(data.view.errors.size(), 1u);
  EXPECT_TRUE(data.view.errors[0].ends_with(
      "a.b.ifd) failed. This line is malformed, or the ID in it is taken or too large: "
      "1;F;10000;A1"));

  // Lines left by an unfinished merge get a message of their own instead of being called
  // malformed.
  std::ofstream(data.folder() / "a.b.ifd")
      << "CSV;;;\n1;F;0;A1\n<<<<<<< mine\n401;0\n=======\n>>>>>>> theirs\n";
  EXPECT_FALSE(other.readDefinition());
  EXPECT_TRUE(data.view.errors.at(1).ends_with("a.b.ifd) failed. A merge of it isn't finished."));
}

}  // namespace
}  // namespace app
