/*
 * Puts definition texts through their readers and their writer in two grammars: a generated one of
 * separated values led by a record number, and a numbered one of lines such as -6418 NO A10 1
 * Number. Type codes are parsed alone first, then whole texts. kGenerated feeds the tests of
 * reading, of the round trip, of the written lines and of the splicing into a file, so a change to
 * it can shift expectations in all four.
 */
#include <gtest/gtest.h>

#include "app/data/interface/definition_text.h"
#include "app/data/interface/type_code.h"

namespace app {
namespace {

using enum DataFieldType;

// A leading 1, 2 or 4 gives a field to the table at index 0, 1 or 3; no line starts with 3, so
// index 2 has no table. Quoted values may hold the separator and even a line break. The 99 in the
// 101 record and the 5 in the 102 record match no field ID of their tables and are written back as
// -1.
constexpr TextView kGenerated =
    uR"(CSV;Generated;1.1;ANSI
; a comment
1;ID;0;I8;01010;
1;Start:Begin;7;O4:DD.MM.YY;0101;"a;b"
1;Part;2;A-1;unit;00001;"two
[lines]"
1;End;3;"DD.MM.YYYY;hh:mm;";01000;
2;From;0;I8;01010;Tasks:ID
2;To;1;I8;01010;Tasks:ID
4;Rate;0;P12.2;01010;
100;2;7;-1;3;-1
101;PARENT_CHILD;2;99;-1;.;-1
102;PAIR;0;1;5;-1;-1;-1;-1;-1;-1
104;3
106;Row;7
201;Tasks;0;All "tasks"
204;Rates;9;
401;0
401;2
404;0
999;ignored
)";

// A date format sets the length by its own text: YYYYMMDD gives 8, and DD.MM.YY+ also gives 8
// because the plus sign isn't counted. O3 has no format text and gets the default one with length
// 20. The first letter alone doesn't decide: G8.2 is a decimal, but Get DD. is a date format of 7
// characters.
TEST(Definition, TypeCodes) {
  const struct {
    TextView code;
    Grammar grammar;
    DataFieldType type;
    int length, decimals;
    TextView format = {};
  } cases[] = {
      {u"A20", Grammar::generated, string, 20, 0},
      {u"I", Grammar::generated, integer, 0, 0},
      {u"F8.2", Grammar::numbered, fixedPoint, 8, 2},
      {u"S5", Grammar::generated, smallInteger, 5, 0},
      {u"P12.3", Grammar::generated, floatingPoint, 12, 3},
      {u"G9.4", Grammar::numbered, decimal, 9, 4},
      {u"B1", Grammar::generated, binary, 1, 0},
      {u"O3", Grammar::generated, dateTime, 20, 0, kDefaultDateFormat},
      {u"O4:YYYYMMDD", Grammar::generated, dateTime, 8, 0, u"YYYYMMDD"},
      {u"DD.MM.YY+", Grammar::numbered, dateTime, 8, 0, u"DD.MM.YY+"},
      {u"G8.2", Grammar::generated, decimal, 8, 2},
      {u"Get DD.", Grammar::generated, dateTime, 7, 0, u"Get DD."},
  };
  for (const auto& c : cases) {
    GqDefinitionField field;
    parseTypeCode(field, c.code, c.grammar);
    EXPECT_EQ(std::tuple(field.type, field.length, field.decimals, TextView(field.dateFormat)),
              std::tuple(c.type, c.length, c.decimals, c.format))
        << toUtf8(c.code);
  }
}

TEST(Definition, AChangedStandardFormatIsSpelledOut) {
  GqDefinitionField field;
  parseTypeCode(field, u"O2", Grammar::generated);
  EXPECT_EQ(typeCodeOf(field), u"O2");
  // From here on the short code O2 would lose the edited format, so the text has to follow behind
  // O4.
  field.dateFormat = u"DD/MM/YY";
  EXPECT_EQ(typeCodeOf(field), u"O4:DD/MM/YY");
}

TEST(Definition, ReadsTheGeneratedGrammar) {
  const Definition definition = readGeneratedDefinition(kGenerated);
  const GqTableInfo& tasks = *definition.getTable(0);
  const GqDefinitionField& start = tasks.fields()[1];
  // The flags 0101 are one digit short and get a zero at the end. Start:Begin splits at the colon
  // into name and alias, and the quotes keep the semicolon inside the description.
  EXPECT_EQ(std::tuple(start.name, start.alias, start.id, start.description, getFlagsText(start)),
            std::tuple(u"Start", u"Begin", 7, u"a;b", u"01010"));
  EXPECT_EQ(tasks.getFieldByID(2)->extraText, u"unit");
  EXPECT_EQ(tasks.description, u"All \"tasks\"");
  EXPECT_EQ(tasks.getKeyFieldIDs(), (std::vector{0, 2}));
  EXPECT_EQ(tasks.structureType, StructureType::parentChild);
  EXPECT_EQ(tasks.relationType, RelationType::pairs);
  EXPECT_EQ(tasks.getSlotFieldID(PseudoField::title), 7);
  EXPECT_EQ(tasks.getSlotFieldID(PseudoField::successor), 1);
  EXPECT_EQ(tasks.getSlotFieldID(PseudoField::level), kNoField);
  EXPECT_EQ(tasks.getSlotFieldID(PseudoField::linkType), kNoField);
  EXPECT_EQ(tasks.getQualifierFieldID(u"Row"), 7);
  EXPECT_EQ(definition.getTable(2), nullptr);
  EXPECT_EQ(definition.getTable(3)->number, 9);
}

TEST(Definition, ReadsBackEqualWithAnySeparator) {
  for (const char16_t separator : {u';', u',', u'\t'}) {
    Definition definition = readGeneratedDefinition(kGenerated);
    definition.separator = separator;
    // The reader gets nothing but the text, so it has to find the separator from that.
    EXPECT_TRUE(readGeneratedDefinition(writeDefinitionText(definition)) == definition)
        << int(separator);
  }
}

TEST(Definition, WritesTheLinesThatOtherReadersExpect) {
  const Text text = writeDefinitionText(readGeneratedDefinition(kGenerated));
  for (const TextView line :
       {u"CSV;Generated;1.1;ANSI\n;\n;[1: Table at index 0]\n1;ID;0;I8;01010;\n",
        u"\n1;End;3;\"DD.MM.YYYY;hh:mm;\";01000;\n", u"\n100;0;7;-1;2;-1\n",
        u"\n101;PARENT_CHILD;2;-1;-1;.;-1\n", u"\n102;PAIR;0;1;-1;-1;-1;-1;-1;-1;-1\n",
        u"\n; [106: User defined qualifiers]\n106;Row;7\n", u"\n204;Rates;9;\n",
        u"\n401;0\n401;2\n404;0\n"}) {
    EXPECT_NE(text.find(line), text.npos) << toUtf8(line);
  }
}

TEST(Definition, ReadsTheNumberedGrammar) {
  // Fields are numbered by their order within a table, so NO, DU and CO get the IDs 0, 1 and 2.
  // The later lines refer to them by these short codes: 6431 NO makes field 0 the key. The field's
  // name is the text at the end, cut at a comma.
  const Definition definition = readDefinitionOfFile(
      uR"([Other]
x=1
see [Definition] below
6.200 15
: a comment
  264 * * * activities
-6418 NO A10 1 Number, the key
-6418 DU I4 11 Duration
-6418 CO A8 15 Code
  267 * * * links
-6426 PR A10 1 From
-6426 SU A10 11 To
  268 * * * headings
-6425 HD G6.2 2-5 Budget
 6431 NO
 6432 nothing DU
 6436 SU
 6441 LEVELS CO
[Next]
)");
  const GqTableInfo& tasks = *definition.getTable(0);
  EXPECT_EQ(std::tuple(tasks.fields()[0].name, tasks.fields()[0].length),
            std::tuple(u"Number", 10));
  EXPECT_EQ(tasks.getKeyFieldIDs(), std::vector{0});
  EXPECT_EQ(tasks.relationType, RelationType::pairs);
  EXPECT_EQ(tasks.structureType, StructureType::level);
  EXPECT_EQ(tasks.getSlotFieldID(PseudoField::duration), 1);
  EXPECT_EQ(tasks.getSlotFieldID(PseudoField::successor), 1);
  EXPECT_EQ(tasks.getSlotFieldID(PseudoField::group), 2);
  EXPECT_EQ(definition.getTable(2)->fields()[0].name, u"Budget");

  // Without the word LEVELS the 6441 line describes a hierarchy: B, with ID 1, holds the structure
  // code and A, with ID 0, the level.
  const Definition commas =
      readDefinitionOfFile(u"7.000 15\n-6418 A A1 1 a\n-6418 B A1 2 b\n 6441 B, A, none, 1.00");
  EXPECT_EQ(commas.getTable(0)->structureType, StructureType::hierarchy);
  EXPECT_EQ(commas.getTable(0)->getSlotFieldID(PseudoField::structureCode), 1);
  EXPECT_EQ(commas.getTable(0)->getSlotFieldID(PseudoField::level), 0);
  EXPECT_EQ(commas.getTable(0)->structureCode, u"1.00");
}

TEST(Definition, FaultyOnesGiveNothing) {
  Text tooMany = u"CSV;;;\n";
  // Counting from 0 up to and including kMostFields gives one field too many.
  for (int id = 0; id <= GqTableInfo::kMostFields; ++id) tooMany += u"1;F;" + toText(id) + u";A1\n";
  for (const TextView text :
       {TextView(tooMany), TextView(u"CSV;;;\n1;F;10000;A1"), TextView(u"CSV;;;\n1;F;;A1"),
        TextView(u"CSV;;;\n1;F;1;A1\n1;G;1;A1"), TextView(u"CSV;;;\n201;T;100"),
        TextView(u"6.100 15\nxx"), TextView(u"6.300 15\n"), TextView(u"[Definition]\nnothing")}) {
    EXPECT_THROW(readDefinitionOfFile(text), DefinitionError) << toUtf8(text.substr(0, 30));
  }
}

TEST(Definition, TakesItsPlaceAmongOtherSections) {
  const Definition definition = readGeneratedDefinition(kGenerated);
  const Text own = writeDefinitionText(definition, u"\r\n");
  // An existing definition is replaced where it stands, and comments before it and sections around
  // it stay as they were. A file without one gets a [Definition] heading and the text at its end,
  // while an empty file gets the text alone. The new lines end in \r\n even where the rest of the
  // file uses \n.
  const struct {
    Text before, after;
  } cases[] = {
      {u"", own},
      {u"[A]\na=1\n[Definition]\nCSV;;;\n1;Old;0;A1\n[B]\nb=2",
       u"[A]\na=1\n[Definition]\n" + own + u"[B]\nb=2"},
      {u"[A]\na=1", u"[A]\na=1\r\n[Definition]\r\n" + own},
      {u"6.100 15\n-6418 A A1 1 a\n[B]\n", own + u"[B]\n"},
      {u"; by hand\n\nCSV;;;\n1;Old;0;A1\n", u"; by hand\n\n" + own},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(toUtf8(withDefinition(c.before, definition)), toUtf8(c.after));
    // Writing the same definition a second time must change nothing, or a file would grow with
    // each saving.
    EXPECT_EQ(toUtf8(withDefinition(c.after, definition)), toUtf8(c.after));
    EXPECT_TRUE(readDefinitionOfFile(c.after) == definition);
  }
}

}  // namespace
}  // namespace app
