/*
 * Exercises the formats that lay out text fields in layers, boxes and lines, through handles that
 * refer to parts of a chart. Layer field tests mostly start from a shared stage that gives the
 * task bar a second field, while box and line tests build their own formats on a plain chart.
 * Setters work on const handles because the state lives in the chart, so a change made through one
 * handle is visible through another. Field indices shift when a field is removed, and several
 * tests pin down what a handle answers once its field, format or chart is gone.
 */
#include <gtest/gtest.h>

#include "looks.h"

namespace gantt {
namespace {

using namespace support;
using enum YcFormatFieldInnerPosition;

YcLayerFormatField label(YcGantt& chart) { return milestone(chart).Format().FormatField(1); }
YcLayerFormatField inBar(YcGantt& chart) { return task(chart).Format().FormatField(0); }

// Copying field 0 gives the task a field 1, because a new field takes the next index. Both fields
// read kName, so font, margin and line count have text to act on.
const Stage kLabels{.shape = [](YcGantt& chart) {
  addMaps(chart);
  const YcLayerFormatField above =
      task(chart).Format().CopyFormatField(YcFormatFieldPosition::ycOutsideAbove, 0);
  above.SetTextDataFieldIndex(kName);
  inBar(chart).SetTextDataFieldIndex(kName);
}};

// Depends on the copy that kLabels makes, so shape the chart with that stage first.
YcLayerFormatField aboveBar(YcGantt& chart) { return task(chart).Format().FormatField(1); }

TEST(LayerFormatField, PropertiesShowAndAreSaved) {
  // Constant text is drawn when no data field is set, and -1 unsets it. Without this step the same
  // property is expected to stay invisible, since the data wins.
  const auto withoutData = [](YcGantt& chart) { label(chart).SetTextDataFieldIndex(-1); };
  // A right margin moves the text only if the text rests against the right edge.
  const auto toTheRight = [](YcGantt& chart) {
    aboveBar(chart).SetAlignment(YcFormatFieldAlignment::ycFFARight);
  };
  // The width must not follow the text here, or a minimum of 40 might change nothing. Starting at
  // 1 with right-aligned text makes the growth visible.
  const auto wide = [](YcGantt& chart) {
    milestone(chart).SetLabelSizeDependence(YcLabelSizeDependence::ycTextHeightAndWidthIndependent);
    label(chart).SetMinimumWidth(1);
    label(chart).SetAlignment(YcFormatFieldAlignment::ycFFARight);
  };
  // 200 characters cannot fit into the bar, so text is cut off and suppressing it changes the
  // picture.
  const auto tooLong = [](YcGantt& chart) {
    inBar(chart).SetTextDataFieldIndex(-1);
    inBar(chart).SetConstantText(std::string(200, 'x'));
    inBar(chart).SetTruncatedTextSuppressed(false);
  };
  checkProperties(
      kLabels, {
                   PROPERTY(label, TextDataFieldIndex, kStart, kShows),
                   PROPERTY(label, ConstantText, "say \"hi\"", kShows).after(withoutData),
                   PROPERTY(label, ConstantText, "behind the data", kInvisible),
                   PROPERTY(aboveBar, Alignment, YcFormatFieldAlignment::ycFFABottomRight, kShows),
                   PROPERTY(label, MinimumWidth, 40, kShows).after(wide),
                   PROPERTY(label, LeftMargin, 9, kShows).after([](YcGantt& chart) {
                     label(chart).SetLeftMargin(2);
                   }),
                   PROPERTY(aboveBar, RightMargin, 9, kShows).after(toTheRight),
                   PROPERTY(aboveBar, TopMargin, 9, kShows),
                   PROPERTY(aboveBar, BottomMargin, 9, kShows),
                   PROPERTY(aboveBar, TextLineCount, 3, kShows),
                   PROPERTY(aboveBar, TextFont,
                            (TextFont{"Courier New", 20, true, true, true, true}), kShows),
                   PROPERTY(label, TextFontColor, 0xFFC00000, kShows),
                   PROPERTY(inBar, Priority, -9, kInvisible),
                   PROPERTY(inBar, TruncatedTextSuppressed, true, kShows).after(tooLong),
                   MAPPED(aboveBar, TextFont, "Fonts"),
                   MAPPED(label, TextFontColor, "Colors"),
                   MAPPED(aboveBar, TextLineCount, "Numbers"),
               });
  // Together with the accepted values above, these mark the limits: a margin of 9 passes and 10 is
  // refused. A quote is not forbidden as such, since say "hi" passes while a text with one leading
  // quote does not. "Colors" exists but is the wrong kind of map for a font.
  checkRefusals(kLabels,
                {
                    REFUSED(label, ConstantText, "a,b", YcIllegalCharsFoundException),
                    REFUSED(label, ConstantText, "\"a", YcIllegalCharsFoundException),
                    REFUSED(label, TextFont, TextFont{"a,b"}, YcIllegalCharsFoundException),
                    REFUSED(label, TextDataFieldIndex, -5, YcIndexOutOfRangeException),
                    REFUSED(label, Alignment, YcFormatFieldAlignment{30}, YcOutOfRangeException),
                    REFUSED(label, MinimumWidth, 100, YcOutOfRangeException),
                    REFUSED(label, TopMargin, 10, YcOutOfRangeException),
                    REFUSED(label, TextLineCount, 10, YcOutOfRangeException),
                    REFUSED(label, Priority, 10, YcOutOfRangeException),
                    REFUSED(label, TextFontMapName, "Colors", YcInvalidMapTypeException),
                });
}

TEST(LayerFormat, LosesItsSeparatorsOnlyWhenAFieldIsInserted) {
  YcGantt chart(testLookWith("[Layer_Format_1]\nLayoutString=[[$00//$01]]\n"));
  // The equals sign ties the match to the start of a stored value, so a layout found in the middle
  // of a longer one does not count.
  const auto hasLayout = [&](const std::string& layout) {
    return chart.ConfigurationStorage().Configuration.find('=' + layout) != std::string::npos;
  };
  const YcLayerFormat format = task(chart).Format();
  EXPECT_TRUE(hasLayout("[[$00//$01]]"));
  // The copy stands to the left of field 1 but gets index 2, because fields 0 and 1 keep theirs.
  // The double separator becomes a single one on each side of $02.
  EXPECT_EQ(format.CopyFormatField(YcFormatFieldPosition::ycLeftOf, 1).Index(), 2);
  EXPECT_TRUE(hasLayout("[[$00/$02/$01]]"));
}

TEST(LayerFormat, ShowsThatAFieldIsRemoved) {
  YcGantt chart = chartOn(kLabels);
  // The field is tied to a map and a data field before it goes, so the reload also covers the
  // removal of a field with such references.
  aboveBar(chart).SetTextFontDataFieldIndex(kName);
  aboveBar(chart).SetTextFontMapName("Fonts");
  const std::string before = chart.RenderPng();
  task(chart).Format().RemoveFormatField(1);
  EXPECT_TRUE(chart.RenderPng() != before);
  expectSameWhenReloaded(kLabels, chart, "removed field");
}

TEST(LayerFormatField, CountsTheLinesThatANodeNeeds) {
  YcGantt chart = chartOn(kLabels);
  const YcNode survey = chart.NodeByID("1");
  EXPECT_EQ(inBar(chart).CalculateLineCount(survey), 1);
  // The longer name has to wrap in the bar, which takes the count from 1 to more than 2. Update
  // hands the edited record to the chart before the lines are counted again.
  survey.SetDataField(kName, "Survey the ground and the old walls");
  survey.Update();
  EXPECT_GT(inBar(chart).CalculateLineCount(survey), 2);
  // An empty node handle yields -1 instead of an exception.
  EXPECT_EQ(inBar(chart).CalculateLineCount({}), -1);
}

TEST(BoxFormat, AllItsHandlesFollowTheFields) {
  YcGantt chart(testLook());
  const YcBoxFormat format = chart.BoxFormatCollection().Add("Note");
  const YcBoxFormatField first = format.FormatField(0);
  EXPECT_EQ(first.MinimumWidth(), 50);
  first.SetMinimumWidth(200);
  // 200 is the largest minimum width, so the refused 201 must leave the 200 that the copy takes
  // over below.
  EXPECT_THROW(first.SetMinimumWidth(201), YcOutOfRangeException);
  EXPECT_THROW(format.RemoveFormatField(0), YcLastFieldCannotBeRemovedException);
  // Field 0 is the sole field so far, so 1 is no valid neighbour to copy from.
  EXPECT_THROW(format.CopyFormatField(ycInnerLeftOf, 1), YcOutOfRangeException);
  EXPECT_THROW(format.CopyFormatField(YcFormatFieldInnerPosition{2}, 0), YcOutOfRangeException);

  const YcBoxFormatField copy = format.CopyFormatField(ycInnerLeftOf, 0);
  EXPECT_EQ(copy.Index(), 1);
  EXPECT_EQ(copy.MinimumWidth(), 200);
  copy.SetMinimumWidth(7);
  EXPECT_FALSE(copy == first);

  // Removal through a fresh handle moves the copy from index 1 to 0. Its width of 7 proves that
  // the old handle still follows the same field and not the same index.
  chart.BoxFormatCollection().FormatByName("Note").RemoveFormatField(0);
  EXPECT_EQ(copy.Index(), 0);
  EXPECT_EQ(copy.MinimumWidth(), 7);
  EXPECT_TRUE(copy == format.FormatField(0));
  // A handle to a removed field still answers Index with -1, while its other members throw.
  EXPECT_EQ(first.Index(), -1);
  EXPECT_THROW(first.MinimumWidth(), YcFormatOutOfScopeException);
  EXPECT_THROW(format.FormatField(1), YcOutOfRangeException);

  chart.BoxFormatCollection().Remove("Note");
  EXPECT_THROW(copy.SetMinimumWidth(1), YcFormatOutOfScopeException);
}

TEST(Formats, TheStandardOnesStayForWhatIsYetToCome) {
  YcGantt chart;
  using Stays = YcStandardElementCannotBeDeletedException;
  EXPECT_THROW(chart.BoxFormatCollection().Remove("Standard"), Stays);
  EXPECT_THROW(chart.LineFormatCollection().Remove("Standard"), Stays);
  // Renaming is refused with a different exception type than removal.
  EXPECT_THROW(chart.BoxFormatCollection().FormatByName("Standard").SetName("Mine"),
               YcElementCannotBeDeletedNorRenamedException);
}

TEST(BoxFormat, RemembersItsSeparatorsWhileItHasOneField) {
  YcGantt chart(testLook());
  // Looks the format up anew at each call, so the setting must be kept by the chart and not by a
  // handle.
  const auto note = [&] { return chart.BoxFormatCollection().FormatByName("Note"); };
  EXPECT_TRUE(chart.BoxFormatCollection().Add("Note").FieldsSeparatedByLines());
  note().SetFieldsSeparatedByLines(false);
  const YcGantt saved(chart.ConfigurationStorage());
  EXPECT_FALSE(saved.BoxFormatCollection().FormatByName("Note").FieldsSeparatedByLines());
  note().CopyFormatField(ycInnerBelow, 0);
  EXPECT_FALSE(note().FieldsSeparatedByLines());
  note().SetFieldsSeparatedByLines(true);
  // Removes field 1 while the loop stands at field 0, so the iterator has to cope with a format
  // that shrinks under it.
  for (const YcBoxFormatField& field : note()) {
    if (field.Index() == 0) note().RemoveFormatField(1);
  }
  EXPECT_TRUE(note().FieldsSeparatedByLines());
}

TEST(BoxFormatField, HasTheMembersOfItsType) {
  YcGantt chart(testLook());
  const YcBoxFormatField field = chart.BoxFormatCollection().Add("Note").FormatField(0);
  field.SetMaximumTextLineCount(1);
  // The two limits push each other: a minimum of 3 lifts the maximum from 1 to 3, and a maximum of
  // 2 then lowers the minimum to 2.
  field.SetMinimumTextLineCount(3);
  EXPECT_EQ(field.MaximumTextLineCount(), 3);
  field.SetMaximumTextLineCount(2);
  EXPECT_EQ(field.MinimumTextLineCount(), 2);
  EXPECT_THROW(field.SetMaximumTextLineCount(21), YcOutOfRangeException);
  EXPECT_THROW(field.GraphicsHeight(), YcInvalidFieldTypeException);
  EXPECT_THROW(field.SetType(YcFormatFieldType{'%'}), YcOutOfRangeException);

  // Changing the type swaps the usable members: the graphics height is now accepted and the text
  // members throw.
  field.SetType(YcFormatFieldType::ycFFTGraphics);
  field.SetGraphicsHeight(200);
  EXPECT_THROW(field.TextFont(), YcInvalidFieldTypeException);
  EXPECT_THROW(field.SetTextFontColor(0xFF000000), YcInvalidFieldTypeException);
}

TEST(AppearanceHandles, OutlastTheirOwnersAndTheirControl) {
  // The optional lets the test destroy the chart while the handles live on.
  std::optional<YcGantt> chart = chartOn(kLabels);
  const YcLayer layer = milestone(*chart);
  const YcLayerFormat format = layer.Format();
  const YcLayerFormatField field = label(*chart);
  auto fields = format.begin();
  const YcMap map = chart->MapCollection().FirstMap();
  const YcMapEntry entry = map.FirstMapEntry(), unset = map.CreateEntry();
  auto entries = map.begin();
  const YcLinkAppearance links = chart->LinkAppearanceCollection().FirstLinkAppearance();

  chart->LayerCollection().Remove("Milestone");
  chart->MapCollection().Remove(map.Name());
  EXPECT_FALSE(layer || format || field || map || entry || unset);
  EXPECT_EQ(format.FormatFieldCount(), 0);
  EXPECT_THROW(format.FormatField(0), YcObjectDisposedException);
  EXPECT_THROW(field.TextFont(), YcFormatOutOfScopeException);
  EXPECT_THROW(unset.SetDataFieldValue("A"), YcObjectDisposedException);
  // The milestone had a field 1, as label uses it, so this step reaches the end only because the
  // layer is gone.
  EXPECT_TRUE(++fields == format.end());
  EXPECT_TRUE(++entries == map.end());

  chart.reset();
  EXPECT_THROW(layer.Height(), YcObjectDisposedException);
  // With the chart gone the field reports a disposed object, where it reported a format out of
  // scope before.
  EXPECT_THROW(field.Index(), YcObjectDisposedException);
  EXPECT_THROW(entry.Color(), YcObjectDisposedException);
  EXPECT_THROW(links.SetVisible(false), YcObjectDisposedException);
}

TEST(LineFormatCollection, DropsTheFieldsAndMapsOfAnotherControl) {
  YcGantt other(testLook());
  addMaps(other);
  // The extra field exists in this control alone, so its index means nothing to the second chart.
  const YcDataTableField added =
      other.DataTableCollection().DataTableByIndex(0).DataTableFieldCollection().Add("Site");
  other.DataTableCollection().Update();
  const YcLineFormat format = other.LineFormatCollection().Add("Dates");
  format.FormatField(0).SetTextFontColorMapName("Colors");
  format.FormatField(0).SetTextFontColorDataFieldIndex(kName);
  format.FormatField(0).SetPatternColorDataFieldIndex(added.DataFieldIndex());
  // A map that a format names cannot be removed.
  EXPECT_THROW(other.MapCollection().Remove("Colors"), YcElementCannotBeDeletedException);

  YcGantt chart(testLook());
  // The second chart has no "Colors" map and no added field, so both references are dropped, while
  // kName is known there and survives.
  const YcLineFormatField field =
      chart.LineFormatCollection().AddBySpecification(format.Specification()).FormatField(0);
  EXPECT_EQ(field.TextFontColorMapName(), "");
  EXPECT_EQ(field.TextFontColorDataFieldIndex(), kName);
  EXPECT_EQ(field.PatternColorDataFieldIndex(), -1);
}

}  // namespace
}  // namespace gantt
