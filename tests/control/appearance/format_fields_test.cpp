// The fields of tables, boxes and grid lines, where they show.
#include <gtest/gtest.h>

#include "looks.h"

namespace gantt {
namespace {

using namespace support;

// The helpers from here on look their object up in the chart they are given. The property rows
// below name such a helper instead of holding an object, so a row can be applied to any chart that
// has the format.
YcTableFormatCollection kindsOfRows(YcGantt& chart) {
  return chart.TableCollection().Active().TableFormatCollection();
}
YcTableFormat rows(YcGantt& chart) { return kindsOfRows(chart).FormatByName("StandardList"); }
YcTableFormat parents(YcGantt& chart) { return kindsOfRows(chart).FormatByName("Hierarchy"); }
YcTableFormatField cell(YcGantt& chart) { return rows(chart).FormatField(0); }
YcTableFormatField caption(YcGantt& chart) {
  return kindsOfRows(chart).FormatByIndex(0).FormatField(0);
}

// Relies on a format named Note, which the shape of the box test adds before it uses this helper.
YcBoxFormat note(YcGantt& chart) { return chart.BoxFormatCollection().FormatByName("Note"); }
YcBoxFormatField inBox(YcGantt& chart) { return note(chart).FormatField(0); }

// Relies on a line format named Dates; the stage of the line test brings it in its configuration.
YcLineFormatField atLine(YcGantt& chart) {
  return chart.LineFormatCollection().FormatByName("Dates").FormatField(0);
}

// With both colours, a pattern shows.
void hatch(const auto& field) {
  field.SetPatternEx(YcFillPattern::ycCrossPattern);
  field.SetPatternColorAsARGB(0xFF808080);
  field.SetPatternBackgroundColorAsARGB(0xFFFFFF80);
}

// Takes the pattern away, so that a change of the background color alone can be seen.
void fillPlainly(const auto& field) {
  field.SetPatternEx(YcFillPattern::ycNoPattern);
  field.SetBackgroundColor(0xFFE0E0E0);
}

// The shapes of the tests hatch the field first, so the row for BackgroundColor has to return to a
// plain fill. Since fillPlainly sets that color itself, it must run before the tested value is
// set. The other rows change parts of the pattern and keep the hatching. The colors have an alpha
// of 0x80, so transparency is tested along with them.
#define FILL_ROWS(way)                                                          \
  PROPERTY(way, BackgroundColor, 0x800000FF, kShows).after([](YcGantt& chart) { \
    fillPlainly(way(chart));                                                    \
  }),                                                                           \
      PROPERTY(way, PatternColorAsARGB, 0x800000FF, kShows),                    \
      PROPERTY(way, PatternBackgroundColorAsARGB, 0x800000FF, kShows),          \
      PROPERTY(way, PatternEx, YcFillPattern::ycWavePattern, kShows),           \
      PROPERTY(way, Pattern, YcFillPatternSingleColored::ycSingleColoredAeroGlassPattern, kShows)

// The parentheses around TextFont keep the commas inside its braces from splitting the macro's
// argument.
#define TEXT_ROWS(way)                                                  \
  PROPERTY(way, TextFont, (TextFont{"Courier New", 16, true}), kShows), \
      PROPERTY(way, TextFontColor, 0xFFC00000, kShows)

TEST(TableFormat, PropertiesShowAndAreSaved) {
  // The codes 1, 1.1 and 1.2 put the last two nodes below the first. With grouping switched on
  // there is a parent row, without which the properties of parents would have nothing to show on.
  const Stage outline{.load = [](YcGantt& chart) {
    chart.SetSize(1000, 240);
    chart.InsertNodeRecord({"1", "House", march(8), march(22), 5, 0, "1"});
    chart.InsertNodeRecord({"2", "Roof", march(8), march(20), 10, 40, "1.1"});
    chart.InsertNodeRecord({"3", "Handover", march(22), march(22), 0, 0, "1.2"});
    chart.EndLoading();
    chart.GroupNodes(true);
  }};
  checkProperties(outline, {
                               PROPERTY(rows, FieldsSeparatedByLines, false, kShows),
                               PROPERTY(rows, SeparationLineColor, 0xFFC00000, kShows),
                               PROPERTY(rows, ThreeDEffect, true, kShows),
                               PROPERTY(rows, IndentColumn, 2, kShows),
                               PROPERTY(rows, IndentWidth, 900, kShows),
                               PROPERTY(parents, CollapseColumn, 2, kShows),
                           });
  // An unknown filter and an unsuitable one are told apart: None does not exist, while Tasks
  // exists but is refused for these two formats. The next test uses Tasks on another format.
  // GraphicsHeight is refused because the field does not hold graphics; asGraphics further down
  // sets the type first for that reason.
  checkRefusals(
      {},
      {
          REFUSED(rows, IndentColumn, 5, YcColumnNoOutOfRangeException),
          REFUSED(rows, FilterName, "None", YcElementDoesNotExistException),
          REFUSED(rows, FilterName, "Tasks", YcInvalidFilterTypeException),
          REFUSED(parents, FilterName, "Tasks", YcInvalidFilterTypeException),
          REFUSED(cell, MaximumTextLineCount, 26, YcOutOfRangeException),
          REFUSED(cell, GraphicsHeight, 5, YcInvalidFieldTypeException),
          REFUSED(cell, BackgroundColorDataFieldIndex, -5, YcIndexOutOfRangeException),
          refusalRow<YcFormatNameDoesNotExistException>(
              "an unknown name", [](YcGantt& chart) { kindsOfRows(chart).FormatByName("None"); }),
          refusalRow<YcOutOfRangeException>(
              "an unknown index", [](YcGantt& chart) { kindsOfRows(chart).FormatByIndex(99); }),
      });
}

TEST(TableFormat, AFilterChoosesTheRowsThatHaveIt) {
  const auto marked = [](YcGantt& chart) { return kindsOfRows(chart).FormatByName("Marked"); };
  // The section creates the format Marked and gives it a filter, so that another filter moves its
  // look to other rows.
  checkProperties({.configuration = "[Table_1_Highlight_9]\nHighlightName=Marked\n"
                                    "FormatName=Parent\nFilterName=Tasks\n"},
                  {PROPERTY(marked, FilterName, "Milestones", kShows)});

  YcGantt chart = smallPlan();
  const YcTableFormat usual = kindsOfRows(chart).FormatByName("StandardList");
  const std::string all = usual.FilterName();
  const std::string picture = chart.RenderPng();
  // Setting the filter the format already has, or an empty name, must neither change the name that
  // is read back nor the picture.
  for (const std::string& name : {all, std::string()}) {
    usual.SetFilterName(name);
    EXPECT_EQ(usual.FilterName(), all);
    EXPECT_TRUE(areSame(chart.RenderPng(), picture)) << '"' << name << '"';
  }
}

TEST(TableFormat, ItsLinesShowInTheRowsOfGroups) {
  constexpr uint32_t kLines = 0x12E834;
  // Each format appears with its own way of grouping: Hierarchy with the outline codes, Subtitle_1
  // with groups built from a field. The nodes below serve both, for they have the codes 1 and 1.1
  // and share the value Masons.
  const std::pair<const char*, const char*> cases[] = {
      {"Hierarchy", "[Grouping]\nGroupingOn=YES\n"},
      {"Subtitle_1",
       "[Grouping]\nGroupingOn=YES\nArrangement=1\n[NodeLevel_1]\nSortGroupsBy=YES:0/A\n"},
  };
  for (const auto& [kind, grouping] : cases) {
    YcGantt chart(testLookWith(grouping));
    chart.SetSize(1000, 240);
    chart.InsertNodeRecord({"1", "House", march(1), march(6), 5, 0, "1", "Masons"});
    chart.InsertNodeRecord({"2", "Roof", march(1), march(6), 5, 0, "1.1", "Masons"});
    chart.EndLoading();
    // The setter takes a color with alpha, while boxOf searches for one without it, so 0x12E834 is
    // set as 0xFF12E834.
    kindsOfRows(chart).FormatByName(kind).SetSeparationLineColor(0xFF000000 | kLines);
    EXPECT_TRUE(Png(chart.RenderPng()).boxOf(kLines, {0, 0, 1000, 240})) << kind;
  }
}

TEST(TableFormatField, WithoutAColorReadsThatOfAllFieldsAndCanBeBlack) {
  // kSlate is the AllForegroundColor of the configuration: 31, 41 and 51 are 0x1F, 0x29 and 0x33.
  constexpr Argb kSlate = 0xFF1F2933, kBlack = 0xFF000000;
  YcGantt chart = smallPlan(
      testLookWith("[Table_1_Format_2]\nAllForegroundColor=RGB(31,41,51)\nForegroundColor=\n"));
  EXPECT_EQ(cell(chart).TextFontColor(), kSlate);
  cell(chart).SetTextFont({.Size = 14, .Bold = true});
  const std::string before = chart.RenderPng();
  // Black must count as a color of the field's own and not as a missing one, or the field would go
  // on showing kSlate.
  cell(chart).SetTextFontColor(kBlack);
  EXPECT_EQ(cell(chart).TextFontColor(), kBlack);
  // EXPECT_TRUE keeps the bytes of both PNG files out of the failure message.
  EXPECT_TRUE(chart.RenderPng() != before);
}

TEST(TableFormat, CountsColumnsFromOne) {
  YcGantt chart(testLook());
  // The pairs run in order on one chart: -5 raises no exception and reads back as the 4 set just
  // before it, whereas 0 and -1 are taken as they are.
  for (const auto& [given, read] : {std::pair{4, 4}, {-5, 4}, {0, 0}, {-1, -1}}) {
    rows(chart).SetCollapseColumn(given);
    EXPECT_EQ(rows(chart).CollapseColumn(), read) << given;
  }
}

TEST(TableFormatField, PropertiesShowAndAreSaved) {
  // The type comes first, since a field that does not hold graphics refuses a height. The height
  // of 4 differs from the 20 tested below, so the change shows.
  const auto asGraphics = [](YcGantt& chart) {
    cell(chart).SetType(YcFormatFieldType::ycFFTGraphics);
    cell(chart).SetGraphicsHeight(4);
  };
  const auto withPicture = [](YcGantt& chart) { cell(chart).SetGraphicsFileName(pictureFile()); };
  // The index -1 detaches the field from its data, which lets the constant text appear. It needs
  // more than one line, otherwise a larger maximum would change nothing.
  const auto longTexts = [](YcGantt& chart) {
    cell(chart).SetTextDataFieldIndex(-1);
    cell(chart).SetConstantText("A text that needs much more than one line of this column");
  };
  // With the text aligned to the right, a change of the right margin moves it.
  const auto wholeMargins = [](YcGantt& chart) {
    cell(chart).SetRightMargin(2);
    cell(chart).SetAlignment(YcFormatFieldAlignment::ycFFARight);
  };
  // The maps have to exist before the MAPPED rows can refer to them by name, and the hatching
  // gives the pattern rows something to change.
  const auto shape = [](YcGantt& chart) {
    addMaps(chart);
    hatch(cell(chart));
  };
  checkProperties({.shape = shape},
                  {
                      FILL_ROWS(cell),
                      TEXT_ROWS(cell),
                      PROPERTY(caption, ConstantText, "Activity", kShows),
                      PROPERTY(caption, TextFontColor, 0xFFC00000, kShows),
                      PROPERTY(cell, TextDataFieldIndex, kId, kShows),
                      PROPERTY(cell, Type, YcFormatFieldType::ycFFTGraphics, kShows),
                      PROPERTY(cell, GraphicsFileName, pictureFile(), kShows).after(asGraphics),
                      PROPERTY(cell, GraphicsHeight, 20, kShows).after(asGraphics),
                      PROPERTY(cell, TextAndGraphicsCombined, true, kShows).after(withPicture),
                      PROPERTY(cell, MultiState, true, kInvisible),
                      PROPERTY(cell, Alignment, YcFormatFieldAlignment::ycFFABottomRight, kShows),
                      PROPERTY(cell, RightMargin, 9, kShows).after(wholeMargins),
                      PROPERTY(cell, TopMargin, 9, kShows),
                      PROPERTY(cell, MinimumTextLineCount, 3, kShows).after([](YcGantt& chart) {
                        // The maximum is raised first, so that a minimum of 3 lines fits below it.
                        cell(chart).SetMaximumTextLineCount(3);
                      }),
                      PROPERTY(cell, MaximumTextLineCount, 3, kShows).after(longTexts),
                      MAPPED(cell, TextFont, "Fonts"),
                      MAPPED(cell, TextFontColor, "Colors"),
                      MAPPED(cell, BackgroundColor, "Colors"),
                      MAPPED(cell, PatternColor, "Colors"),
                      MAPPED(cell, PatternBackgroundColor, "Colors"),
                      MAPPED(cell, PatternEx, "Patterns"),
                  });
  checkProperties({.shape =
                       [&](YcGantt& chart) {
                         // A mapped picture needs a field that already holds graphics. The stage
                         // above keeps the field as text for its other rows, so this map gets a
                         // stage of its own.
                         addMaps(chart);
                         asGraphics(chart);
                         cell(chart).SetGraphicsFileName(pictureFile(40));
                       }},
                  {MAPPED(cell, GraphicsFileName, "Pictures")});
}

TEST(TableFormat, TurnsTextsWithEachWayToCutThem) {
  // The keys are appended to the section opened last, [Table_1_Format_2], which therefore has to
  // stay at the end of the text.
  const auto drawn = [](const std::string& keys) {
    return smallPlan(
               testLookWith("[LayoutAttributes]\nBarRowHeight=3000\n[Table_1_Format_2]\n" + keys))
        .RenderPng();
  };
  const std::string upright = "FieldRotationAngles=90\nFieldWrapMode=";
  const std::string cut = drawn(upright + "YC_TRIM_CHARS");
  // Upright text has to look the same whether it is trimmed or wrapped. The comparison below shows
  // that the rotation takes effect at all; without it, two equal pictures would prove little.
  EXPECT_TRUE(cut == drawn(upright + "YC_WRAP_WORDS"));
  EXPECT_TRUE(cut != drawn("FieldWrapMode=YC_TRIM_CHARS"));
}

TEST(BoxFormatField, PropertiesShowAndAreSaved) {
  const auto shape = [](YcGantt& chart) {
    const YcBoxFormat format = chart.BoxFormatCollection().Add("Note");
    // Adds a second field below the first. The box needs it for its text number 1, and the
    // separating lines need two fields to stand between.
    format.CopyFormatField(YcFormatFieldInnerPosition::ycInnerBelow, 0);
    hatch(inBox(chart));
    const YcBox box = chart.BoxCollection().Add("Note");
    box.SetFormatName("Note");
    box.SetFieldText(0, "Permit");
    box.SetFieldText(1, "is late");
  };
  // A box field has no file name of its own in these tests: the text of field 0 names the picture
  // once the field is of the graphics type.
  const auto namingFile = [](YcGantt& chart) {
    chart.BoxCollection().FirstBox().SetFieldText(0, pictureFile());
  };
  const auto asGraphics = [=](YcGantt& chart) {
    // The order matters: the text names the file, the type turns the field into graphics, and only
    // then can the height be set.
    namingFile(chart);
    inBox(chart).SetType(YcFormatFieldType::ycFFTGraphics);
    inBox(chart).SetGraphicsHeight(5);
  };
  checkProperties(
      {.shape = shape},
      {
          FILL_ROWS(inBox),
          TEXT_ROWS(inBox),
          PROPERTY(note, FieldsSeparatedByLines, false, kShows),
          PROPERTY(inBox, Type, YcFormatFieldType::ycFFTGraphics, kShows).after(namingFile),
          PROPERTY(inBox, GraphicsHeight, 20, kShows).after(asGraphics),
          PROPERTY(inBox, Alignment, YcFormatFieldAlignment::ycFFABottomRight, kShows),
          PROPERTY(inBox, MinimumWidth, 80, kShows),
          PROPERTY(inBox, MinimumTextLineCount, 3, kShows),
      });
}

TEST(BoxFormatField, IsHatchedOnTheColorOfItsBox) {
  YcGantt chart;
  const YcBoxFormatField field = chart.BoxFormatCollection().Add("Note").FormatField(0);
  field.SetMinimumWidth(40);
  // The pattern gets a color but no background color, so the space between its strokes has to come
  // from the box.
  field.SetPatternEx(YcFillPattern::ycFDiagonalPattern);
  field.SetPatternColorAsARGB(0xFFFF8000);
  const YcBox box = chart.BoxCollection().Add("Note");
  box.SetFormatName("Note");
  // A blue border, so that black found in the picture cannot come from the line of the box.
  box.SetLineColor(0xFF0000FF);
  chart.BoxCollection().Update();
  const Png picture(chart.RenderPng());
  EXPECT_TRUE(picture.boxOf(0xFF8000, {0, 0, 10'000, 10'000}));
  // Black would mean that the missing background color was painted as 0.
  EXPECT_FALSE(picture.boxOf(0, {0, 0, 10'000, 10'000}));
}

TEST(LineFormatField, ShowsTheDatesOfItsLinesWhereItOnlyHasAFormatForThem) {
  YcGantt chart;
  const YcLineFormatField label = chart.LineFormatCollection().Add("Dates").FormatField(0);
  const YcDateLineGrid weeks = chart.TimeScaleCollection().Active().Section(0).DateLineGrid(0);
  weeks.SetFormatName("Dates");
  weeks.SetAnnotationAtCenter(true);
  weeks.SetVisible(true);
  // The grid is already visible with its format at this point, so the next picture can differ only
  // by the date format.
  const std::string blank = chart.RenderPng();
  label.SetDateOutputFormat("DD.MM.");
  const std::string dated = chart.RenderPng();
  EXPECT_NE(dated, blank);
  label.SetConstantText("Week");
  EXPECT_NE(chart.RenderPng(), dated);
  label.SetConstantText("");
  // Equality with the dated picture shows that the constant text covered the date for a while and
  // left nothing behind.
  EXPECT_EQ(chart.RenderPng(), dated);
}

TEST(LineFormatField, PropertiesShowAndAreSaved) {
  const auto shape = [](YcGantt& chart) {
    // This works because the configuration of the stage already holds the format Dates, with which
    // the grid below is labeled.
    hatch(atLine(chart));
    const YcDateLineGrid weeks = chart.TimeScaleCollection().Active().Section(0).DateLineGrid(0);
    weeks.SetFormatName("Dates");
    weeks.SetAnnotationAtCenter(true);
    weeks.SetVisible(true);
  };
  const Stage labeled{
      "[LINE_FORMAT_1]\nFormatName=Dates\nLayoutString=[[$00]]\nFields=YC_USE_DATE\n"
      "MinFieldWidth=YC_OPTIMIZED\nDateOutputFormat=ALL:DD.MM.\n",
      shape};
  // The configuration binds the field to the date through YC_USE_DATE. Detached with -1, it shows
  // the constant text instead.
  const auto withoutDate = [](YcGantt& chart) { atLine(chart).SetTextDataFieldIndex(-1); };
  checkProperties(labeled, {
                               FILL_ROWS(atLine),
                               TEXT_ROWS(atLine),
                               PROPERTY(atLine, ConstantText, "Monday", kShows).after(withoutDate),
                               PROPERTY(atLine, DateOutputFormat, "MMM DD, YYYY", kShows),
                               PROPERTY(atLine, TextLineCount, 3, kShows),
                           });
  // The removal is refused because the shape gave Dates to a date line grid. A line count of 3 is
  // accepted above, while 10 is out of range.
  checkRefusals(labeled,
                {
                    REFUSED(atLine, DateOutputFormat, "C", YcNoValidDateFormatException),
                    REFUSED(atLine, TextLineCount, 10, YcOutOfRangeException),
                    refusalRow<YcElementCannotBeDeletedException>(
                        "a format in use",
                        [](YcGantt& chart) { chart.LineFormatCollection().Remove("Dates"); }),
                });
}

}  // namespace
}  // namespace gantt
