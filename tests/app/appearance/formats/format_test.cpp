/*
 * Checks a format's settings and the lists that run parallel to its layout, one entry a field.
 * Formats are read from settings text, where older keys are converted, and then changed field by
 * field, which must shift layout and lists together. For tables, filler fields are collapsed into
 * spans and expanded again, and a deleted cell passes its columns to its neighbours.
 */
#include "app/appearance/formats/format.h"

#include <gtest/gtest.h>

#include "app/appearance/formats/table_spans.h"
#include "app/base/configuration/ini_file.h"

namespace app {
namespace {

using F = RyFormat;

RyFormat formatOf(const std::string& keys, const std::string& section = "Format_1") {
  KlBAIniFile ini = KlBAIniFile::scratch(fromUtf8("[" + section + "]\nFormatName=F\n" + keys));
  RyFormat format;
  format.readSettings(ini, fromUtf8(section));
  return format;
}

std::string textOf(const RyFormat& format, Slot slot) { return toUtf8(format.getString(slot)); }

TEST(Format, ConvertsOlderSections) {
  // Three bare numbers are one colour, which gets quotes because of its commas. An old fill colour
  // moves to the pattern background unless a key such as FieldPatternBackgroundColorFields is
  // present. An old BitmapFilenames entry goes by the field's type: to the files for a symbol, to
  // the texts otherwise.
  const struct {
    const char* keys;
    Slot slot;
    const char* value;
    const char* section = "Format_1";
  } cases[] = {
      {"", F::kLayoutString, "[[$00]]"},
      {"LayoutString=[$00]", F::kLayoutString, "[[$00]]"},
      {"FieldColors=1,2,3,YC_RED", F::kFieldPatternBackgroundColors, "\"RGB(1,2,3)\",YC_RED"},
      {"FieldColors=YC_RED\nFieldPatternBackgroundColorFields=3", F::kFieldPatternBackgroundColors,
       ""},
      {"FieldFillPatterns=YC_SOLID_PATTERN", F::kFieldFillPatterns, "YC_NO_PATTERN"},
      {"MinFieldWidth=YC_OPTIMIZED", F::kMinFieldWidth, "YC_OPTIMIZED"},
      {"MinFieldWidth=YC_OPTIMIZED", F::kMinFieldWidth, "3000", "Layer_Format_1"},
      {"LayoutString=[[@00/$01]]\nBitmapFilenames=a.png,Hi", F::kNewBitmapFilenames, "a.png,"},
      {"LayoutString=[[@00/$01]]\nBitmapFilenames=a.png,Hi", F::kFieldTexts, ",Hi"},
      {"LayoutString=[[$00/@01]]\nFields=4,5", F::kBitmapFilenameFields, "-1,5"},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(textOf(formatOf(c.keys, c.section), c.slot), c.value) << c.keys;
  }
}

TEST(Format, AnEmptiedTextStaysEmptyAndAnEmbeddedOneLeavesOtherKeysAlone) {
  KlBAIniFile ini = KlBAIniFile::scratch(u"[F]\nFormatName=F\nBitmapFilenames=Hi\nIndentWidth=7\n");
  RyFormat format(nullptr, FormatKeys::embedded);
  format.readSettings(ini, u"F");
  // The empty text must be written out, or the old BitmapFilenames would supply Hi again on the
  // next reading. The embedded format leaves IndentWidth to the section, so clearing it does not
  // affect the 7.
  format.setString(F::kFieldTexts, {});
  format.setString(F::kIndentWidth, {});
  format.writeSettings(ini, u"F");
  format.readSettings(ini, u"F");
  EXPECT_EQ(textOf(format, F::kFieldTexts), "");
  EXPECT_EQ(textOf(format, F::kIndentWidth), "7");
}

TEST(Format, APatternWithoutBackgroundIsNotTakenForAnOldFill) {
  RyFormat format = formatOf("LayoutString=[[$00/$01]]");
  format.replaceString(F::kFieldColors, u"RGB(1,2,3)", 1);
  KlBAIniFile ini = KlBAIniFile::scratch();
  // The written section has to be told from an older one, or reading it would move the colour to
  // the pattern background.
  format.writeSettings(ini, u"F", true);
  format.readSettings(ini, u"F");
  EXPECT_EQ(textOf(format, F::kFieldColors), ",\"RGB(1,2,3)\"");
  EXPECT_EQ(toUtf8(format.getString(F::kFieldPatternBackgroundColors, 1)), "");
}

TEST(Format, ItsListsFollowTheFields) {
  const RyFormat before = formatOf(
      "LayoutString=[[$00//$01//$02]]\nFields=5,6,7\nFieldTexts=a,\"b,b\",c\nFieldFonts=Arial\n"
      "DateOutputFormat=ALL:DD.MM");
  RyFormat format(before);
  // The new field becomes 02 and the former 02 becomes 03, so the data fields and texts get a copy
  // of 01's entry in between: 5,6,7 turns into 5,6,6,7.
  EXPECT_EQ(format.insertField({FieldPosition::splitBelow, 1, NewField::copyOfReference,
                                Numbering::inOrder, true}),
            2);
  EXPECT_EQ(textOf(format, F::kLayoutString), "[[$00//($01--$02)//$03]]");
  EXPECT_EQ(textOf(format, F::kFields), "5,6,6,7");
  EXPECT_EQ(textOf(format, F::kFieldTexts), "a,\"b,b\",\"b,b\",c");
  EXPECT_TRUE(format.deleteField(2));
  EXPECT_TRUE(format.isEqual(before));

  EXPECT_EQ(format.insertField({FieldPosition::left, 0}), 0);
  EXPECT_EQ(textOf(format, F::kFields), "-1,5,6,7");
  EXPECT_EQ(textOf(format, F::kFieldFonts), ",Arial");
  EXPECT_EQ(textOf(format, F::kDateOutputFormat), "ALL:DD.MM");

  format.setFieldType(3, FormatFieldType::symbol);
  EXPECT_TRUE(format.swapFields(3, 1));
  EXPECT_EQ(textOf(format, F::kLayoutString), "[[$00/@01/$02/$03]]");
  EXPECT_EQ(textOf(format, F::kFields), "-1,7,6,5");
  EXPECT_EQ(textOf(format, F::kFieldFonts), ",,,Arial");
}

TEST(Format, RefusalsChangeNothing) {
  RyFormat full = formatOf("");
  ensureTableColumnFillers(full, 100'000);
  EXPECT_EQ(full.getNoOfFields(), kMaxFormatFields);

  // Tried are a format with no room left, a field that does not exist, a position that is refused
  // and a layout with a bracket too many.
  const std::pair<RyFormat, FieldInsertion> cases[] = {
      {full, {FieldPosition::right, 0}},
      {formatOf(""), {FieldPosition::right, 1}},
      {formatOf(""), {FieldPosition{5}, 0}},
      {formatOf("LayoutString=[[$00]]]"), {FieldPosition::right, 0}},
  };
  for (const auto& [before, insertion] : cases) {
    RyFormat format(before);
    EXPECT_EQ(format.insertField(insertion), -1);
    EXPECT_FALSE(format.swapFields(0, 1));
    EXPECT_TRUE(format.isEqual(before));
  }
}

TEST(Format, ATemplateGetsItsSecondField) {
  RyFormat format = formatOf("LayoutString=[[$d]]$00\nFields=4\nFieldFonts=Arial");
  // The symbolic $d becomes field 00 and the old 00 becomes 01, taking data field 4 with it. The
  // new field starts without data, as -1, but with the same font.
  format.convertPositionTemplate();
  EXPECT_EQ(textOf(format, F::kLayoutString), "[[$00]]$01");
  EXPECT_EQ(textOf(format, F::kFields), "-1,4");
  EXPECT_EQ(textOf(format, F::kFieldFonts), "Arial,Arial");
}

RyFormat collapsedRow(const std::string& layout) {
  RyFormat format =
      formatOf("LayoutString=" + layout + "\nMinFieldWidth=1000,2000,3000\nNoOfTableColumns=3");
  // The single widths are kept apart, since a cell of 3000 cannot tell that it was made of 1000
  // and 2000.
  format.setString(F::kColumnWidths, u"1000,2000,3000");
  collapseTableFillers(format);
  return format;
}

std::string cellsOf(const RyFormat& format) {
  return textOf(format, F::kLayoutString) + " " + textOf(format, F::kMinFieldWidth) + " " +
         textOf(format, F::kFieldSpans);
}

TEST(TableSpans, FillersBecomeSpansAndFillersAgain) {
  // A field takes in the fillers to its right: in the first case 1000 and 2000 become 3000 with
  // span 2, and $02 is renumbered to 01.
  const std::pair<std::string, std::string> cases[] = {
      {"[[$00//%01//$02]]", "[[$00//$01]] 3000,3000 2,1"},
      {"[[$00/$01/%02]]", "[[$00/$01]] 1000,5000 1,2"},
      {"[[@00//%01//%02]]", "[[@00]] 6000 3"},
  };
  for (const auto& [layout, cells] : cases) {
    RyFormat format = collapsedRow(layout);
    EXPECT_EQ(cellsOf(format), cells);
    expandTableSpans(format, Numbering::inOrder, hasVisibleSeparators(fromUtf8(layout)));
    EXPECT_EQ(cellsOf(format), layout + " 1000,2000,3000 ");
  }
  EXPECT_EQ(textOf(collapsedRow("[[%00]]"), F::kLayoutString), "[[%00]]");
}

TEST(TableSpans, CellsHandTheirColumnsOn) {
  // Collapsed, 00 spans two columns and 01 one. Only 00 has a column to give away, so an insertion
  // beside 01 is refused and one beside 00 splits 3000 into 1000 and 2000.
  RyFormat format = collapsedRow("[[$00/%01/$02]]");
  EXPECT_EQ(insertFieldWithSpans(format, {FieldPosition::left, 1}), -1);
  EXPECT_EQ(insertFieldWithSpans(format, {FieldPosition::left, 0}), 0);
  EXPECT_EQ(cellsOf(format), "[[$00/$01/$02]] 1000,2000,3000 1,1,1");

  insertFieldWithSpans(format, {FieldPosition::splitBelow, 1, NewField::copyOfReference});
  // Field 03 has both stacked fields to its left, so 01 and 02 each get its column: 2000 + 3000 =
  // 5000. Deleting 01 then hands on nothing, as 02 already covers the same columns.
  EXPECT_TRUE(deleteFieldWithWidthTransfer(format, 3));
  EXPECT_EQ(cellsOf(format), "[[$00/($01-$02)]] 1000,5000,5000 1,2,2");
  EXPECT_TRUE(deleteFieldWithWidthTransfer(format, 1));
  EXPECT_EQ(cellsOf(format), "[[$00/$01]] 1000,5000 1,2");

  insertFieldWithSpans(format, {FieldPosition::lineBelow, 0});
  EXPECT_EQ(cellsOf(format), "[[($00/$01)-$02]] 1000,5000,6000 1,2,3");
  // The column of 00 goes to 01 in the same line, 1000 + 5000, and not to 02, which already spans
  // all three.
  EXPECT_TRUE(deleteFieldWithWidthTransfer(format, 0));
  EXPECT_EQ(cellsOf(format), "[[$00-$01]] 6000,6000 3,3");
}

}  // namespace
}  // namespace app
