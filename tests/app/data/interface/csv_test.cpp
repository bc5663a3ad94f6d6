/*
 * Checks the splitting of separated text into rows and values, and the writing of rows so that
 * they read back the same. The parser is asked for row after row until it is at the end, and also
 * has to cope with quotes that older files wrote without doubling.
 */
#include "app/data/interface/csv.h"

#include <gtest/gtest.h>

#include <random>

namespace app {
namespace {

std::vector<CsvRow> rowsOf(TextView text) {
  std::vector<CsvRow> rows;
  for (GqCSVLineParser parser(text); !parser.atEnd();) parser.readRow(u';', rows.emplace_back());
  return rows;
}

TEST(Csv, ReadsWellFormedAndOlderQuoting) {
  // A quote counts as the end of a value only where that makes sense. In the third last but one
  // case, "abc is never closed properly, so its quote is an ordinary character and the line ends
  // where it seems to.
  const struct {
    TextView text;
    std::vector<CsvRow> rows;
  } cases[] = {
      {u"a;\"b;c\";d", {{u"a", u"b;c", u"d"}}},
      {u"a;\r\nb\n", {{u"a", u""}, {u"b"}}},
      {uR"(1;"say ""hi""; ok";;)", {{u"1", u"say \"hi\"; ok", u"", u""}}},
      {uR"(1;"say "hi"; ok";x)", {{u"1", u"say \"hi\"; ok", u"x"}}},
      {u"1;5\" pipe;x", {{u"1", u"5\" pipe", u"x"}}},
      {u"1;\"abc;x\n2;\"def\";y", {{u"1", u"\"abc", u"x"}, {u"2", u"def", u"y"}}},
      {u"\"a\r\nb\"\r\nc", {{u"a\r\nb"}, {u"c"}}},
      {u"\"\";\"", {{u"", u"\""}}},
  };
  for (const auto& c : cases) EXPECT_EQ(rowsOf(c.text), c.rows) << toUtf8(c.text);
}

TEST(Csv, CountsTheLinesWithinValues) {
  GqCSVLineParser parser(u"\"a\nb\nc\";d\nnext");
  CsvRow row;
  parser.readRow(u';', row);
  EXPECT_EQ(parser.lineNumber(), 4);
}

TEST(Csv, QuotesOnlyWhatWouldNotReadBack) {
  Text text;
  appendCsvRow(text, CsvRow{u"****", u"****", u" a ", u"say \"hi\"; ok", u""}, u';');
  // **** is quoted because it could pass for a section mark. Blanks at the ends need no quotes.
  EXPECT_EQ(text, uR"("****";****; a ;"say ""hi""; ok";)");
}

TEST(Csv, AnyRowsReadBack) {
  // Consists mostly of characters with a meaning, so that short values already hit the rare
  // combinations.
  constexpr TextView kAlphabet = u"a;\"\"\r\n *";
  // The fixed seed gives the same rows in each run, so a failure can be repeated.
  std::mt19937 random(1);
  std::vector<CsvRow> rows(2000, CsvRow(3));
  Text text;
  for (CsvRow& row : rows) {
    for (Text& value : row) {
      for (unsigned length = random() % 6; length > 0; --length)
        value += kAlphabet[random() % kAlphabet.size()];
    }
    appendCsvRow(text, row, u';');
    // A row is written without its line break, and both kinds may be mixed in one text.
    text += random() % 2 ? u"\r\n" : u"\n";
  }
  EXPECT_EQ(rowsOf(text), rows);
}

TEST(Csv, TheTextOfARecordMayHoldLineBreaks) {
  // The whole text is one record, so a line break needs no quotes and belongs to the value. One at
  // the very end is dropped.
  EXPECT_EQ(splitRecordText(u"1,one\r\ntwo,\"a,b\"", u','), (CsvRow{u"1", u"one\r\ntwo", u"a,b"}));
  EXPECT_EQ(splitRecordText(u"1,last\n", u','), (CsvRow{u"1", u"last"}));
}

TEST(Csv, AHeaderHasItsSeparatorThreeTimes) {
  const auto header = parseHeader(u"MPX,Planner,4.0,ANSI");
  ASSERT_TRUE(header);
  EXPECT_EQ(header->separator, u',');
  EXPECT_EQ(header->program, u"Planner");
  // The character behind CSV is the separator. CSV-1;Import; has the hyphen once and CSV-1-2-3-4
  // four times, so both are ordinary data.
  for (const TextView line :
       {u"CSV", u"CSV-1;Import;", u"CSV-1-2-3-4", u"CSV\"\"\"\"", u"CSV;a;b", u"csv;a;b;"}) {
    EXPECT_FALSE(parseHeader(line)) << toUtf8(line);
  }
}

}  // namespace
}  // namespace app
